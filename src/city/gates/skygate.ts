/*
 * Builds the sky zone's great isle with its growth, cliff, satellites and clouds, and the gate
 * islets over the home map, then keeps them moving. The constructor gathers scene, outline and one
 * seeded random source in an Isle record, which the helper functions read and draw from in a fixed
 * order. What stands still goes into the scene or through instanced, while satellites and clouds
 * share one group that can be hidden as a whole. Afterwards update runs the moon and the portals
 * on each call, but moves the floating things only when they are in view and a drift step has
 * passed.
 */
import {
  type BufferGeometry,
  type Frustum,
  Group,
  type Material,
  Mesh,
  type Object3D,
  type PerspectiveCamera,
  type Scene,
  Sphere,
  Sprite,
  SpriteMaterial,
  Vector3,
} from 'three';
import { canvasTexture } from '../../art/drawing/paint';
import { crystalCluster } from '../../art/models/buildings/cityprops';
import { keptShape } from '../../art/models/keptshapes';
import { rockClusterGeometry, roundTreeGeometry, tuftGeometry } from '../../art/models/scenery';
import { TIMELESS_PROPS } from '../../art/models/timeless';
import { frontGatePoint, sectorPoint, zoneCentre, zoneDist } from '../../core/map/zonegeo';
import { clamp, segDist, TAU } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { PORTAL_SPOTS, SKY_DECK } from '../../core/tables/worldboss';
import type { Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import type { GroundPictures } from '../ground/pictures';
import { DRIFT_STEP } from '../isle/stage';
import type { DecoItem, InstancedDeco } from '../types';
import { FrostMoon } from './frostmoon';
import { isleTop } from './isletop';
import { portalArchGeometry, portalSwirlTexture, SkyPortal } from './portal';
import { floatingIslandGeometry, gateIsletGeometry, type IslandRing, islandOutline, type Outline } from './rock';

/** The great isle in the sky, far beyond the map, and the three islets whose gates lead there. */

type Random = () => number;

const RADIUS = 192;
/**
 * Heights are metres and widths are shares of the outline. The first ring has width 1, so the
 * cliff begins right at the coast line.
 */
const CLIFF: readonly IslandRing[] = [
  ...[[0.02, 1], [-1.6, 1.012], [-8, 0.97], [-24, 0.86], [-50, 0.68], [-82, 0.46], [-115, 0.24]] as const,
]; // biome-ignore format: rings
const ITEMS = 110;
const SATELLITES = 10;
const CLOUDS = 46;
/** Metres from the isle's middle within which they all float. */
const AROUND = 480;

interface Growth {
  readonly build: () => BufferGeometry;
  readonly weight: number;
  readonly min: number;
  readonly max: number;
}

/** What is strewn along the coast: the isle's own trees and stones, and ruins of the land where time stands still. */
const GROWTH: readonly Growth[] = [
  { build: () => roundTreeGeometry(0xf4ecf2), weight: 3, min: 1.3, max: 2.3 },
  { build: () => roundTreeGeometry(0xa8d0f0), weight: 2, min: 1.2, max: 2 },
  { build: () => crystalCluster(0x8fd0ff), weight: 1.6, min: 1, max: 2.2 },
  { build: () => rockClusterGeometry(0xd0d6e0), weight: 1.6, min: 0.8, max: 2.4 },
  ...(['column', 'obelisk', 'stoneTree', 'floaters'] as const).map((key) => ({ ...TIMELESS_PROPS[key], weight: 0.5 })),
];
/**
 * The weights are shares of this sum, here 10.2, and need not add up to 1.
 */
const TOTAL = GROWTH.reduce((sum, { weight }) => sum + weight, 0);

/** Something that floats: it rises and sinks a little around its height. */
interface Floating {
  /**
   * The sprite or mesh to move, its middle height, and the phase that keeps neighbours from rising
   * together.
   */
  readonly body: Object3D;
  readonly y: number;
  readonly ph: number;
}

interface Isle {
  readonly scene: Scene;
  readonly material: Material;
  readonly instanced: InstancedDeco;
  /**
   * One stream for the whole isle: an extra draw in one helper moves everything that later helpers
   * place.
   */
  readonly random: Random;
  readonly zone: Zone;
  readonly centre: Point;
  readonly outline: Outline;
  readonly arrive: Point;
}

const shadowed = (geometry: BufferGeometry, material: Material): Mesh => {
  const mesh = new Mesh(geometry, material);
  mesh.castShadow = mesh.receiveShadow = true;
  return mesh;
};

/** A point of the isle: an angle, and the metres from its middle. */
const at = ({ centre: [x, z] }: Isle, angle: number, away: number): Point => [
  x + away * Math.cos(angle),
  z + away * Math.sin(angle),
];

// What stands on the isle

function pickGrowth(random: Random): Growth | undefined {
  // Takes weights off until the rest falls below zero. A draw of 0.5 starts at 5.1, leaves 2.1 and
  // then 0.1, and ends at the third entry, the crystals. Rounding could leave no match, so the
  // result may be undefined.
  let left = random() * TOTAL;
  return GROWTH.find(({ weight }) => (left -= weight) < 0);
}

/**
 * The path runs from the arrival point to a depth of 0.55 in the zone. It is lengthened backward
 * by 15 percent, so that the ground behind someone who arrives stays free too, and is 6 metres
 * wide to each side.
 */
function onPath({ zone, arrive: [x0, z0] }: Isle, x: number, z: number): boolean {
  const [x1, z1] = sectorPoint(zone, 0.55, 0);
  const [dx, dz] = [0.15 * (x1 - x0), 0.15 * (z1 - z0)];
  return segDist(x, z, x0 - dx, z0 - dz, x1, z1) < 6;
}

const near = ([x0, z0]: Point, x: number, z: number, reach: number): boolean => Math.hypot(x - x0, z - z0) < reach;

function strew(isle: Isle): void {
  const { random, outline, zone, arrive, instanced } = isle;
  const lists = new Map<Growth, DecoItem[]>(GROWTH.map((growth) => [growth, []]));
  const placed: DecoItem[] = [];
  // Draws places until 110 are good, and gives up after 9000 tries so that a crowded isle cannot
  // hang the loop. The tries that fail still use up random numbers.
  for (let tries = 0; tries < 9000 && placed.length < ITEMS; tries++) {
    const angle = TAU * random();
    // The square root spreads the places evenly over the area: half of the radius is reached at a
    // draw of 0.25, and a quarter of the land lies within it. Without it they would crowd in the
    // middle.
    const [x, z] = at(isle, angle, Math.sqrt(random()) * (outline(angle) - 6));
    if (zoneDist(zone, x, z) < 4 || onPath(isle, x, z) || near(arrive, x, z, 14)) continue;
    if (placed.some((other) => near([other.x, other.z], x, z, 6))) continue;
    const growth = pickGrowth(random);
    if (!growth) continue;
    const item = { x, z, s: growth.min + (growth.max - growth.min) * random(), r: TAU * random() };
    placed.push(item);
    lists.get(growth)?.push(item);
  }
  // The map keeps the order of GROWTH, so kind is the index there. Reordering that table gives a
  // shape another name.
  [...lists].forEach(([{ build }, list], kind) => {
    if (list.length) instanced(keptShape(`great isle ${kind}`, build), list);
  });
}

function growGrass(isle: Isle): void {
  const { random, outline, instanced } = isle;
  const tufts: DecoItem[] = [];
  // Unlike trees, tufts may also grow inside the zone and close together; only the path stays
  // bare, so fewer than 700 can remain.
  for (let i = 0; i < 700; i++) {
    const angle = TAU * random();
    const [x, z] = at(isle, angle, Math.sqrt(random()) * (outline(angle) - 3));
    if (!onPath(isle, x, z)) tufts.push({ x, z, s: 0.8 + 0.7 * random(), r: TAU * random() });
  }
  instanced(tuftGeometry(0xd4e6cc), tufts, false);
}

/** Great crystals along the coast. */
function crownCoast(isle: Isle): void {
  const { random, outline, zone, arrive, instanced } = isle;
  const crystals: DecoItem[] = [];
  for (let tries = 0; tries < 40 && crystals.length < 9; tries++) {
    const angle = TAU * random();
    // Between 5 and 11 metres inside the coast, which keeps the foot of a crystal on land.
    const [x, z] = at(isle, angle, outline(angle) - 5 - 6 * random());
    if (near(arrive, x, z, 30) || zoneDist(zone, x, z) < 4) continue;
    crystals.push({ x, z, s: 4 + 4 * random(), r: TAU * random() });
  }
  if (crystals.length) instanced(crystalCluster(0x9ad8ff), crystals);
}

// What floats around it

function satellites(isle: Isle, around: Group): Floating[] {
  const { random, outline, material } = isle;
  const found: Floating[] = [];
  for (let tries = 0; tries < 80 && found.length < SATELLITES; tries++) {
    const angle = TAU * random();
    // Between 40 and 190 metres beyond the coast. Distances to the others are compared only in
    // plan, since heights differ.
    const [x, z] = at(isle, angle, outline(angle) + 40 + 150 * random());
    if (found.some(({ body: { position } }) => near([position.x, position.z], x, z, 50))) continue;
    const c = 6 + 12 * random();
    // Here both numbers are shares of c, and the heights are multiplied below. With c = 10 the
    // last ring lies near -15 and the apex between -20 and -30, so the point stays below the ring.
    const rings = [[0, 1], [-0.25, 1.02], [-0.6, 0.74], [-1.05, 0.45], [-1.5, 0.2]] as const; // biome-ignore format: rings
    const shape = floatingIslandGeometry(
      islandOutline(c, random, 1.4),
      14,
      rings.map(([height, width]) => [height * c, width]),
      -(2 + random()) * c,
      random,
      true,
    );
    const body = shadowed(shape, material);
    const y = -25 + 60 * random();
    body.position.set(x, y, z);
    body.rotation.y = TAU * random();
    around.add(body);
    found.push({ body, y, ph: TAU * random() });
  }
  return found;
}

const cloudPuffTexture = (random: Random) =>
  canvasTexture(256, 128, (pen) => {
    for (let i = 0; i < 18; i++) {
      const t = 2 * random() - 1;
      // The root narrows the spread of the puffs toward both ends, which gives the cloud an oval
      // outline.
      const v = (2 * random() - 1) * Math.sqrt(1 - t * t) * 0.7;
      const [x, y, r] = [128 + 88 * t, 64 + 34 * v, 18 + 28 * random()];
      const puff = pen.createRadialGradient(x, y, 0, x, y, r);
      puff.addColorStop(0, `rgba(255,255,255,${0.45 + 0.3 * random()})`);
      puff.addColorStop(1, 'rgba(255,255,255,0)');
      pen.fillStyle = puff;
      pen.fillRect(x - r, y - r, 2 * r, 2 * r);
    }
  });

function clouds(isle: Isle, around: Group): Floating[] {
  const { random, outline } = isle;
  const map = cloudPuffTexture(random);
  return Array.from({ length: CLOUDS }, () => {
    const angle = TAU * random();
    // From 12.5 metres inside the coast to 37.5 outside it. With heights from -8 to -53 the clouds
    // gather around the cliff, below the land.
    const [x, z] = at(isle, angle, outline(angle) + 50 * (random() - 0.25));
    const size = 40 + 70 * random();
    const look = { map, transparent: true, opacity: 0.55 + 0.3 * random(), depthWrite: false };
    // Each cloud has a material of its own for its opacity, while the picture is shared.
    const body = new Sprite(new SpriteMaterial(look));
    body.scale.set(size, 0.45 * size, 1);
    const y = -8 - 45 * random();
    body.position.set(x, y, z);
    around.add(body);
    return { body, y, ph: TAU * random() };
  });
}

export class SkyGate {
  /** The islets over the home map; a tap on one is a tap on the zone. */
  readonly gates: readonly Group[];
  /** Where heroes step onto the great isle. */
  readonly arrive: Point;
  private readonly portals: readonly SkyPortal[];
  private readonly sats: readonly Floating[];
  private readonly clouds: readonly Floating[];
  /** Both of them; from the city they are out of sight. */
  private readonly around = new Group();
  private readonly reach = new Sphere();
  private readonly moon: FrostMoon;
  /**
   * Minus infinity lets the first update in view move things at once, whatever the time is.
   */
  private driftedAt = Number.NEGATIVE_INFINITY;

  constructor(
    scene: Scene,
    zone: Zone,
    material: Material,
    instanced: InstancedDeco,
    touch: boolean,
    pictures: GroundPictures,
  ) {
    const arch = portalArchGeometry();
    const swirl = portalSwirlTexture();
    // One portal for each islet, and the last one for the door on the great isle. They share the
    // arch and the painted swirl.
    const portals = Array.from({ length: PORTAL_SPOTS.length + 1 }, () => new SkyPortal(material, arch, swirl));
    this.portals = portals;
    this.gates = PORTAL_SPOTS.map(([x, z], k) => {
      const islet = new Group();
      islet.add(
        shadowed(
          keptShape(`gate islet ${k}`, () => gateIsletGeometry(seededRandom(901 + 37 * k))),
          material,
        ),
      );
      const portal = portals[k];
      if (portal) islet.add(portal.group);
      islet.position.set(x, SKY_DECK, z);
      // Turns the islet's +x away from the middle of the map, so that the path, which comes from
      // -x, begins on the side facing the map.
      islet.rotation.y = -Math.atan2(z, x);
      islet.userData.pick = { kind: 'zone', id: zone.id };
      scene.add(islet);
      return islet;
    });

    // The outline must be drawn first, since the cliff, the growth and the clouds all measure from
    // it.
    const random = seededRandom(7171 + zone.id);
    const centre = zoneCentre(zone);
    const outline = islandOutline(RADIUS, random);
    this.arrive = frontGatePoint(zone);
    const isle: Isle = { scene, material, instanced, random, zone, centre, outline, arrive: this.arrive };
    scene.add(isleTop(centre, zone, outline, this.arrive, pictures));
    // Made without a top, because isleTop supplies the surface from the same outline.
    const cliff = new Mesh(floatingIslandGeometry(outline, 128, CLIFF, -175, random, false), material);
    cliff.position.set(centre[0], 0, centre[1]);
    cliff.receiveShadow = true;
    scene.add(cliff);
    strew(isle);
    growGrass(isle);
    crownCoast(isle);
    const door = portals.at(-1)?.group;
    if (door) {
      // Two metres behind the arrival point, so that heroes appear in front of the gate. The angle
      // is in degrees, and the minus sign turns the gate's x axis along the zone's direction.
      door.position.set(this.arrive[0] - 2 * zone.cos, 0, this.arrive[1] - 2 * zone.sin);
      door.rotation.y = (-zone.angle * Math.PI) / 180;
      scene.add(door);
    }
    this.sats = satellites(isle, this.around);
    this.clouds = clouds(isle, this.around);
    // Has to enclose the farthest satellite: about 220 metres of coast, 190 beyond it and its own
    // size stay below 480. If things float farther out, they would vanish while still in view.
    this.reach.set(new Vector3(centre[0], 0, centre[1]), AROUND);
    scene.add(this.around);
    this.moon = new FrostMoon(scene, ...centre, RADIUS, touch);
  }

  /** Answers whether moon or snow are in the picture, which never stand still. */
  update(
    time: number,
    dt: number,
    tension: number,
    low: boolean,
    pixelRatio: number,
    camera: PerspectiveCamera,
    frustum: Frustum,
    daylight: number,
  ): boolean {
    this.moon.update(dt, time, tension, low, pixelRatio, camera);
    this.portals.forEach((portal, k) => {
      // The phase differs from gate to gate, so they do not pulse in step.
      portal.update(time, 1.7 * k);
    });
    this.around.visible = frustum.intersectsSphere(this.reach);
    // Visibility is settled on each call, but the drift waits for its step. Heights follow from
    // the time itself, so what is left out causes no lag.
    if (!this.around.visible || time - this.driftedAt < DRIFT_STEP) return this.moon.shown;
    this.driftedAt = time;
    for (const { body, y, ph } of this.sats) body.position.y = y + 1.4 * Math.sin(0.3 * time + ph);
    // Clouds take no light by themselves.
    const light = clamp(0.25 + 0.75 * daylight, 0, 1);
    // The same light for all clouds: daylight 0 leaves a quarter, 0.6 gives 0.7, and 1 gives full
    // white.
    for (const { body, y, ph } of this.clouds) {
      body.position.y = y + 2 * Math.sin(0.2 * time + ph);
      if (body instanceof Sprite) body.material.color.setScalar(light);
    }
    return this.moon.shown;
  }

  /**
   * Touches the moon alone; the next update hands control back to its own update.
   */
  hideMoon(): void {
    this.moon.hide();
  }
}
