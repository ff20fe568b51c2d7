/*
 * Puts up the festival's decorations while the city's record says that one is on, and takes them
 * down afterwards. The garlands, globes and firewood are joined into a few still meshes; the
 * flames, the fireworks and the light on the ground change with each update. The group enters the
 * scene only once it is prepared, which may be after the festival has ended. Materials mostly
 * belong to the view, so disposal frees only what was made here.
 */
import { Color, Group, InstancedMesh, Matrix4, Mesh, type MeshBasicMaterial, PlaneGeometry } from 'three';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  joinParts,
  lerpPoint,
  type Parts,
  type Point3,
  rodBetween,
  spherePrim,
} from '../../art/models/kit';
import { polarPoint, SPOKE_ANGLES } from '../../core/map/layout';
import type { City } from '../../core/types/city';
import type { CityView } from '../city';
import { glowSprite } from '../ground/lamps';
import { prepare } from '../hang';
import { FESTIVE_FIRE } from './folkdance';
import { SpeckEmitter } from './specks';

/** A festival on the square: garlands, coloured lanterns on the lamps, a fire to dance around, and fireworks. */

const festivalOn = ({ edicts, wed, time }: City): boolean =>
  Math.max(edicts['festival']?.until ?? 0, wed?.fest ?? 0) > time;

/** The lamps around the square, by what they stand beside: so far from the middle of each road. */
const LAMPS = { r: 8.4, beside: 13.6, y: 2.5 } as const;
/**
 * How far the rope hangs down at its middle: 4 * SAG * f * (1 - f) is 0.45 at f = 0.5 and 0 at
 * both ends.
 */
const SAG = 0.45;
/** Between two flags; every third place has a lantern. */
const STEP = 0.42;
const CLOTHS = [0xd84a3a, 0xf2c23c, 0x3f8fc8, 0x5aa84a, 0xf4ecd8] as const;
const LANTERN = 0xffc45a;
const ROPE = 0x5a4632;

/** On the lamps around the square and on those at the next ring, in coloured paper: they are seen from high above. */
const GLOBE_ROWS = [LAMPS, { r: 13.5, beside: 11 }] as const;
const GLOBES = [0xff6a4a, 0xffc24a, 0x5ac8ff, 0x8ae870, 0xe884ff] as const;
const GLOBE = { r: 0.5, y: 3 } as const;
/** The light that a globe throws on the ground: metres across, and how much stronger than that of a lamp. */
const SHINE = { size: 8, power: 0.65 } as const;

/** Seconds from one to the next, and how it bursts over the castle. */
const ROCKET = {
  every: [1.6, 5],
  y: [15, 20],
  off: 7,
  specks: 48,
  speed: 6.5,
  lives: 1.5,
  gravity: 3.2,
  size: 1.7,
} as const;

const EMBERS = 12;
const EMBER = 0xffa83c;
const POOL = 11;

interface Shapes {
  readonly plain: Parts;
  readonly bright: Parts;
}

/**
 * Lays a rope of short rods from a to b and hangs something at each joint, but nothing at the end,
 * where the next garland begins.
 */
function hangGarland({ plain, bright }: Shapes, a: Point3, b: Point3): void {
  const [dx, dz] = [b[0] - a[0], b[2] - a[2]];
  const ry = Math.atan2(-dz, dx);
  // At least 2, so that even a very short garland has a joint; a rope of 4.2 gets 10 pieces.
  const places = Math.max(2, Math.round(Math.hypot(dx, dz) / STEP));
  let before = a;
  for (let i = 1; i <= places; i++) {
    const f = i / places;
    const [x, y, z] = lerpPoint(a, b, f);
    const at = [x, y - 4 * SAG * f * (1 - f), z] as const;
    plain.push(rodBetween(before, at, 0.016, ROPE));
    before = at;
    if (i === places) return;
    // The half turn about z makes the cones point down, and ry sets the flags along the rope.
    const low = { x, z, ry, rz: Math.PI };
    if (i % 3) {
      const cloth = CLOTHS[i % CLOTHS.length] ?? ROPE;
      // Flattened to a cloth by sz. The cone is 0.4 high and its centre 0.2 below the rope, so its
      // upper edge touches it.
      plain.push(coloredMesh(conePrim(0.19, 0.4, 4), cloth, { ...low, y: at[1] - 0.2, sz: 0.12 }));
    } else bright.push(coloredMesh(conePrim(0.13, 0.24, 6), LANTERN, { ...low, y: at[1] - 0.14 }));
  }
}

const lampsAt = ({ r, beside }: { r: number; beside: number }, y: number): Point3[] =>
  SPOKE_ANGLES.flatMap((road) => [road - beside, road + beside]).map((degrees) => {
    const [x, z] = polarPoint(r, degrees);
    return [x, y, z];
  });

/**
 * One list for the paper globes and for the light below them, so place and colour agree.
 */
const globes = GLOBE_ROWS.flatMap((row) => lampsAt(row, GLOBE.y)).map((at, i) => ({
  at,
  color: GLOBES[i % GLOBES.length] ?? LANTERN,
}));

function garlands(): Shapes {
  const shapes: Shapes = { plain: [], bright: [] };
  const lamps = lampsAt(LAMPS, LAMPS.y);
  lamps.forEach((lamp, i) => {
    // The remainder joins the last lamp to the first and closes the ring.
    hangGarland(shapes, lamp, lamps[(i + 1) % lamps.length] ?? lamp);
  });
  for (const { at, color } of globes) {
    const [x, y, z] = at;
    shapes.bright.push(coloredMesh(spherePrim(GLOBE.r, 8, 6), color, { x, y, z, sy: 1.15 }));
  }
  return shapes;
}

/** Coloured light below the globes, in one draw. */
function shine(look: MeshBasicMaterial): InstancedMesh<PlaneGeometry, MeshBasicMaterial> {
  const flat = new PlaneGeometry(SHINE.size, SHINE.size).rotateX(-Math.PI / 2);
  // A clone, because its opacity and colour are set apart from those of the lamps' own light.
  const mesh = new InstancedMesh(flat, look.clone(), globes.length);
  // White lets each instance's tint come through unchanged.
  mesh.material.color.set(0xffffff);
  const [place, tint] = [new Matrix4(), new Color()];
  globes.forEach(({ at: [x, , z], color }, i) => {
    // Just above the fire's pool of light at 0.06, so that the two flat planes don't share a
    // height.
    mesh.setMatrixAt(i, place.makeTranslation(x, 0.07, z));
    // Deeper than the paper: it lies on the light of the lamps.
    mesh.setColorAt(i, tint.set(color).multiply(tint));
  });
  mesh.renderOrder = 1;
  return mesh;
}

function firewood(): Parts {
  const [fx, fz] = FESTIVE_FIRE;
  return Array.from({ length: 7 }, (_, i) => {
    const turn = (i * Math.PI * 2) / 7;
    const [x, z] = [Math.cos(turn), Math.sin(turn)];
    // Each log leans from 0.55 out on the ground to 0.08 beyond the middle at the top, so that the
    // seven cross there.
    return rodBetween([fx + 0.55 * x, 0.04, fz + 0.55 * z], [fx - 0.08 * x, 0.75, fz - 0.08 * z], 0.07, 0x6a4426);
  });
}

/**
 * Each is x, z, radius and height, measured from the fire's middle.
 */
const FLAMES = [
  [0, 0, 0.32, 1.5],
  [0.26, 0.08, 0.22, 0.95],
  [-0.2, 0.2, 0.22, 1.1],
  [-0.08, -0.27, 0.21, 0.9],
  [0.16, -0.2, 0.17, 0.7],
] as const;
/** Of a flame's height, how much is yellow below its red tip. */
const HOT = 0.45;

const flames = (): Parts =>
  FLAMES.flatMap(([x, z, r, high]) => {
    // The radius that a full cone has at this height, so the yellow part runs into the red without
    // a step: 0.32 narrows to 0.176.
    const neck = r * (1 - HOT);
    return [
      coloredMesh(cylinderPrim(neck, r, HOT * high, 7), 0xffd04a, { x, y: (HOT * high) / 2, z }),
      coloredMesh(conePrim(neck, (1 - HOT) * high, 7), 0xff7420, { x, y: ((1 + HOT) * high) / 2, z }),
    ];
  });

export class Festival {
  private readonly group = new Group();
  private readonly flames: Mesh;
  private readonly shine: InstancedMesh<PlaneGeometry, MeshBasicMaterial> | null = null;
  private readonly sparks: SpeckEmitter;
  private time = 0;
  private nextRocket = 1;

  constructor(private readonly view: CityView) {
    const { plain, bright } = garlands();
    const { lambert, glowMat, town } = view;
    const stands = new Mesh(joinParts([...plain, ...firewood()]), lambert);
    stands.castShadow = true;
    this.flames = new Mesh(joinParts(flames()), glowMat);
    this.flames.userData.noBatch = true;
    const [x, z] = FESTIVE_FIRE;
    // The flames are modelled around their own origin, so they can turn and stretch in place; the
    // firewood has the fire's position built into it.
    this.flames.position.set(x, 0.1, z);
    this.group.add(stands, new Mesh(joinParts(bright), glowMat), this.flames);
    if (town.lampPool) {
      const pool = new Mesh(new PlaneGeometry(POOL, POOL).rotateX(-Math.PI / 2), town.lampPool);
      pool.position.set(x, 0.06, z);
      pool.renderOrder = 1;
      this.shine = shine(town.lampPool);
      this.group.add(pool, this.shine);
    }
    // Room for three bursts, though specks live at most 1.5 seconds and bursts are at least 1.6
    // apart.
    this.sparks = new SpeckEmitter(this.group, 3 * ROCKET.specks);
    const spark = { size: ROCKET.size, map: glowSprite(), transparent: true, depthWrite: false };
    Object.assign(this.sparks.points.material, spark);
    void prepare(view, this.group).then(() => {
      // If the festival ended during the preparation, the view no longer holds this one and the
      // disposed group must stay out.
      if (view.festival === this) view.scene.add(this.group);
      view.invalidate();
    });
  }

  private burst(): void {
    const within = ([from, to]: readonly [number, number]): number => from + (to - from) * Math.random();
    const off = (): number => ROCKET.off * (2 * Math.random() - 1);
    const [x, y, z] = [off(), within(ROCKET.y), off()];
    const color = GLOBES[Math.floor(Math.random() * GLOBES.length)] ?? LANTERN;
    for (let i = 0; i < ROCKET.specks; i++) {
      // An even choice of height, with the flat part from the square root, spreads the specks
      // evenly over a sphere: up 0.6 leaves 0.8 sideways.
      const up = 2 * Math.random() - 1;
      const turn = 2 * Math.PI * Math.random();
      const speed = ROCKET.speed * (0.8 + 0.2 * Math.random());
      const flat = speed * Math.sqrt(1 - up * up);
      const life = ROCKET.lives * (0.6 + 0.4 * Math.random());
      this.sparks.emit(x, y, z, flat * Math.cos(turn), speed * up, flat * Math.sin(turn), life, color, ROCKET.gravity);
    }
    this.nextRocket = this.time + within(ROCKET.every);
  }

  update(dt: number): void {
    this.time += dt;
    const { flames, time, view, sparks } = this;
    // Follows the lamps' light: at their opacity of 0.6 the coloured light has 0.39.
    if (this.shine) this.shine.material.opacity = SHINE.power * (view.town.lampPool?.opacity ?? 0);
    if (time > this.nextRocket) this.burst();
    // The sparks are updated first, so they go on ageing when the sky over the castle is out of
    // view.
    if (sparks.update(dt) && view.inView(0, ROCKET.y[0], 0, 2 * ROCKET.off)) view.drawing.act.anim = true;
    // Runs between about -2 and 2, so the flames' height varies by up to 20 percent and their
    // width by 8.
    const flicker = Math.sin(11 * time) + Math.sin(17.3 * time);
    flames.scale.set(1 + 0.04 * flicker, 1 + 0.1 * flicker, 1 - 0.04 * flicker);
    flames.rotation.y = 0.8 * time;
    const { x, z } = flames.position;
    if (!view.inView(x, 1, z, 3)) return;
    view.drawing.act.anim = true;
    const drift = (): number => Math.random() - 0.5;
    // A chance per frame that gives about 12 embers a second: at 60 frames it is 0.2. One frame
    // emits one at most.
    if (Math.random() < EMBERS * dt) {
      // Embers go to the townsfolk's specks, not to the festival's own, so disposing of the
      // festival doesn't cut them off.
      view.folk.specks.emit(
        x + 0.4 * drift(),
        1.1,
        z + 0.4 * drift(),
        0.5 * drift(),
        1.5,
        0.5 * drift(),
        1.4,
        EMBER,
        0.2,
      );
    }
  }

  dispose(): void {
    this.group.removeFromParent();
    // Frees the geometry only: the materials of these meshes are the view's, except for the cloned
    // one below.
    for (const part of this.group.children) if (part instanceof Mesh) part.geometry.dispose();
    this.shine?.material.dispose();
    this.shine?.dispose();
    this.sparks.points.geometry.dispose();
    this.sparks.points.material.dispose();
  }
}

/** It begins and ends with the city's record. */
export function syncFestival(view: CityView, city: City, dt: number): void {
  // The townsfolk's flag is set on each call, also when there is no festival to update.
  const on = festivalOn(city);
  view.folk.festive = on;
  if (on) {
    view.festival ??= new Festival(view);
    view.festival.update(dt);
  } else if (view.festival) {
    view.festival.dispose();
    // Clearing it lets the next festival be built anew, and tells a preparation still under way
    // not to add its group.
    view.festival = null;
    view.invalidate();
  }
}
