/*
 * Plans and builds the gardens in stages and adds them to the scene as a few large meshes. The
 * stages share one GardenPlan and record what they place, so their order decides who gets a
 * contested spot: street things, hedges, beds, then shrubs. Raised parts are joined into a mesh
 * that casts shadows, and the beds into one that doesn't. Extra plants gather in a list meanwhile
 * and go to the wild garden, which is built when the ultra setting first asks for it.
 */
import { InstancedMesh, type Material, type Scene } from 'three';
import { joinParts, placeParts } from '../../art/models/kit';
import { DISTRICT_RING_R, polarPoint, RING_ROADS } from '../../core/map/layout';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import { onQualityChange, quality } from '../../settings/gfx';
import { flowerBeds, hedgeRows, type LaterProp } from './gardenbeds';
import { besideRoad, DISTRICT_HALF, GardenPlan, type GardenRoad, RADIAL_ROADS, RING_HALF } from './gardenplan';
import {
  FLOWER_PALETTES,
  gardenBarrel,
  gardenCrate,
  handCart,
  LEAF_GREENS,
  type Parts,
  PROPS,
  pick,
  placeProp,
  planter,
  shade,
  signpost,
} from './gardenprops';
import { wildGarden } from './gardenwild';

/** Gardens between the roads of the city core: the same on every device, built once, never changed. */

// Yards

const BARREL = 0.66;
/**
 * Angles are in degrees. The functions build their yard around the origin, and streetThings turns
 * and moves it into place.
 */
const YARDS: readonly (readonly [angle: number, radius: number, parts: () => Parts])[] = [
  [175.5, 36.7, cratesAndBarrels],
  [175.2, 30.5, barrelStack],
  [228.6, 36.7, barrelStack],
  [229.4, 30.6, handCart],
];

/**
 * The third crate stands at y 0.6, on top of the first, whose size is 0.6. Change the two
 * together.
 */
function cratesAndBarrels(): Parts {
  return [
    ...gardenCrate(0.6, {}),
    ...gardenCrate(0.52, { x: 0.7, z: 0.1, ry: 0.2 }),
    ...gardenCrate(0.46, { x: 0.1, y: 0.6, z: 0.05, ry: -0.3 }),
    ...gardenBarrel({ x: -0.2, z: 0.75 }),
    ...gardenBarrel({ x: 0.55, z: 0.85 }),
  ];
}

/**
 * The fourth barrel rests on the other three, one BARREL up.
 */
function barrelStack(): Parts {
  return [
    ...gardenBarrel({}),
    ...gardenBarrel({ x: 0.6, z: 0.1 }),
    ...gardenBarrel({ x: 0.3, z: 0.55 }),
    ...gardenBarrel({ x: 0.3, y: BARREL, z: 0.2 }),
    ...gardenCrate(0.5, { x: -0.8, z: 0.2, ry: 0.4 }),
  ];
}

/** Crates and carts by the bazaar, flowers where the roads leave the square, and signs at the crossings. */
function streetThings(plan: GardenPlan): Parts {
  const random = seededRandom(311);
  const parts: Parts = [];
  for (const [angle, radius, yard] of YARDS) {
    const [x, z] = polarPoint(radius, angle);
    // Turned so that the yard's x axis points away from the city centre, give or take 0.3 radians.
    parts.push(...placeParts(yard(), { x, z, ry: (-angle * Math.PI) / 180 + (random() - 0.5) * 0.6 }));
  }
  for (const road of RADIAL_ROADS) {
    for (const side of [-1, 1]) {
      const [x, z] = besideRoad(road, 10.45, side * (road.half + 0.95));
      // A blocked spot is skipped before any random draw, so new obstacles also change the colours
      // of the planters after it.
      if (plan.blocked(x, z, 0.5, 0.25, false)) continue;
      parts.push(...planter(x, z, pick(FLOWER_PALETTES, random), random));
      plan.obst.push({ x, z, r: 0.6 });
    }
  }
  for (const road of RADIAL_ROADS) for (const R of RING_ROADS) parts.push(...crossingSign(plan, road, R));
  return parts;
}

/**
 * Gives at most one sign per crossing: the first side that is free wins, and with both blocked the
 * result is empty.
 */
function crossingSign(plan: GardenPlan, road: GardenRoad, R: number): Parts {
  const { cos, sin, half } = road;
  for (const side of [1, -1]) {
    const [x, z] = besideRoad(road, R + 2.05, side * (half + 0.75));
    if (plan.blocked(x, z, 0.3, 0.25, false)) continue;
    plan.obst.push({ x, z, r: 0.45 });
    return signpost(x, z, Math.atan2(-sin, cos), Math.atan2(side * cos, side * sin));
  }
  return [];
}

// Shrubs at the crossings

const RINGS = [
  [RING_ROADS[0], RING_HALF],
  [RING_ROADS[1], RING_HALF],
  [DISTRICT_RING_R, DISTRICT_HALF],
] as const;

function shrubCorners(plan: GardenPlan, later: LaterProp[]): Parts {
  const random = seededRandom(907);
  const parts: Parts = [];
  const cluster = (x: number, z: number): void => {
    // Three shrubs in about three of ten clusters, otherwise two. The first is the largest and
    // stands in the middle, the others 0.5 to 0.7 away.
    const count = random() < 0.3 ? 3 : 2;
    for (let i = 0; i < count; i++) {
      const size = i === 0 ? 0.48 + 0.14 * random() : 0.34 + 0.12 * random();
      const out = i === 0 ? 0 : 0.5 + 0.2 * random();
      const angle = 2 * Math.PI * random();
      const [px, pz] = [x + out * Math.cos(angle), z + out * Math.sin(angle)];
      const yaw = 2 * Math.PI * random();
      const scale = [size, size * (0.85 + 0.3 * random()), size] as const;
      const leaf = shade(pick(LEAF_GREENS, random), 0.92 + 0.16 * random());
      // The third shrub waits for the wild garden.
      if (i < 2) placeProp(parts, PROPS.shrubClump, px, 0, pz, yaw, scale, leaf);
      else later.push({ prop: PROPS.shrubClump, at: [px, 0, pz], yaw, scale, leaf });
    }
    // One circle stands for the whole cluster, including a third shrub that may not be drawn.
    plan.obst.push({ x, z, r: 1.1 });
  };
  for (const road of RADIAL_ROADS) {
    for (const [R, ringHalf] of RINGS) {
      for (const out of [-1, 1]) {
        for (const side of [-1, 1]) {
          // Tries four places and takes the first free one. At the ring roads they move 0, 0.7,
          // 1.4 and 2.1 away from the ring, at the district ring 0, 0.8, 1.6 and 2.4 away from the
          // radial road. If all are blocked, the corner stays bare.
          const spot = [0, 1, 2, 3]
            .map((k): Point => {
              // Along the outermost ring there is no room farther out or in.
              const [away, along] = R === DISTRICT_RING_R ? [0, 0.8 * k] : [0.7 * k, 0];
              return besideRoad(road, R + out * (ringHalf + 1.25 + away), side * (road.half + 1.25 + along));
            })
            .find(([x, z]) => !plan.blocked(x, z, 0.75));
          if (spot) cluster(...spot);
        }
      }
    }
  }
  return parts;
}

// All of it

export class GardenDressing {
  /**
   * Null until the ultra setting is first on. After that it is kept and merely hidden or shown.
   */
  private wild: InstancedMesh | null = null;
  private readonly plan: GardenPlan;
  private readonly later: LaterProp[] = [];

  constructor(
    private readonly scene: Scene,
    private readonly material: Material,
    private readonly trees: readonly Point[],
    /** Has it drawn with all else that stands around. */
    private readonly spread: (mesh: InstancedMesh) => void,
  ) {
    this.plan = new GardenPlan(trees);
  }

  /**
   * Each yield lets the caller spread the building over time. Run it to the end and just once: the
   * meshes are added after the last planning stage, and a second run would plan around its own
   * leftovers.
   */
  *grow(): Generator<void> {
    const { plan, later } = this;
    const raised = streetThings(plan);
    yield;
    raised.push(...hedgeRows(plan));
    yield;
    const ground = flowerBeds(plan, later);
    yield;
    raised.push(...shrubCorners(plan, later));
    yield;
    this.lay(raised, true);
    yield;
    this.lay(ground);
    // Must follow the beds and shrubs, because the wild garden takes the list they fill.
    this.show(quality().ultra);
    onQualityChange(({ ultra }) => this.show(ultra));
  }

  private lay(parts: Parts, castShadow = false): InstancedMesh {
    const mesh = new InstancedMesh(joinParts(parts), this.material, 1);
    // The new mesh's matrix is still the identity, so the parts stay at the city coordinates they
    // were built with.
    mesh.setMatrixAt(0, mesh.matrix);
    mesh.castShadow = castShadow;
    mesh.receiveShadow = true;
    // The mesh never moves, so three need not rebuild its matrix. A later change of position would
    // have no effect without updateMatrix.
    mesh.matrixAutoUpdate = false;
    this.scene.add(mesh);
    this.spread(mesh);
    return mesh;
  }

  /** Grass and wild flowers are for the richest picture, and grow when it is first chosen. */
  private show(ultra: boolean): void {
    // Built at most once. With ultra off from the start nothing is built here.
    if (ultra) this.wild ??= this.lay(wildGarden(this.plan, this.trees, this.later));
    if (this.wild) this.wild.visible = ultra;
  }
}
