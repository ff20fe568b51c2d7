/*
 * Builds the fixed pools of meshes that blows draw with, and holds the helpers that run them.
 * Every slot starts hidden and idle; `take` or `idle` picks one, the caller fills in its values,
 * and `each` moves it on until its time is up and hides it. No mesh is added after makeShapes, so
 * a crowded fight reuses slots instead of growing the scene.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  type BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  type Object3D,
  PlaneGeometry,
  RingGeometry,
  SphereGeometry,
  Vector3,
} from 'three';
import { touch } from '../../settings/gfx';
import { lineGeometries, shadowTexture, slashArcGeometry } from './kit';

/** The fixed number of each light and mark that blows leave, used again and again. */

type Shape = Mesh<BufferGeometry, MeshBasicMaterial>;

/** `t` runs from 0 to 1 within `dur`; from 1 on the slot is idle. */
export interface Slot {
  readonly m: Shape;
  t: number;
  /**
   * The length of one run in the unit of the `dt` given to `each`; it must be above zero, as
   * `each` divides by it.
   */
  dur: number;
  r: number;
}

interface Moon extends Slot {
  from: Vector3;
  to: Vector3;
  roll: number;
  land: (() => void) | undefined;
}

export interface Pour extends Slot {
  from: Vector3;
  x1: number;
  z1: number;
  wait: number;
  hit: boolean;
  land: (() => void) | undefined;
}

/**
 * A filled mark with a separate rim. `each` hides only `m`, so whoever ends a warning has to hide
 * `edge` as well.
 */
export interface Warning extends Slot {
  readonly edge: Shape;
  id: number;
}

export interface ShapeWarning extends Warning {
  readonly bg: Shape;
  cone: boolean;
  len: number;
  width: number;
}

export interface Shapes {
  readonly booms: readonly Slot[];
  readonly arcs: readonly Slot[];
  readonly rings: readonly Slot[];
  readonly moons: readonly Moon[];
  readonly cracks: readonly Slot[];
  readonly pours: readonly Pour[];
  readonly slicks: readonly Slot[];
  readonly flashes: readonly Slot[];
  readonly flares: readonly Slot[];
  readonly cuts: readonly Slot[];
  readonly warns: readonly Warning[];
  readonly warnS: readonly ShapeWarning[];
  warnId: number;
  readonly line: ReturnType<typeof lineGeometries>;
}
/**
 * Lays a shape drawn in the xy plane onto the ground, facing up. It turns the geometry in place
 * and returns the same one.
 */
const flat = <T extends BufferGeometry>(shape: T): T => shape.rotateX(-Math.PI / 2);

type Rgba = readonly [number, number, number, number];

/** A flat ring of light, its colours from the inner edge to the outer; what isn't whole fades towards its ends. */
function lightRing(inner: number, from: number, length: number, colors: readonly Rgba[]): BufferGeometry {
  const steps = 32;
  // RingGeometry lists its vertices ring by ring from the inside out, `steps + 1` to a ring. One
  // ring per colour therefore lets the colours below line up: four colours make three bands and 4
  // * 33 = 132 vertices.
  const shape = flat(new RingGeometry(inner, 1, steps, colors.length - 1, from, length));
  const whole = length >= 2 * Math.PI;
  // Zero at both ends of the sweep, rising quickly and falling off over the last 0.4: about 0.66
  // at the middle and 0.31 at 0.8.
  const fade = (at: number): number => at ** 0.6 * Math.min(1, (1 - at) / 0.4) ** 1.5;
  const rgba = colors.flatMap(([r, g, b, a]) =>
    Array.from({ length: steps + 1 }, (_, i) => [r, g, b, whole ? a : a * fade(i / steps)]).flat(),
  );
  // The fourth component gives each vertex its own opacity, which needs a transparent material
  // with `vertexColors`.
  return shape.setAttribute('color', new BufferAttribute(new Float32Array(rgba), 4));
}

export function makeShapes(scene: Object3D): Shapes {
  // Geometries are shared between slots, but each mesh gets its own material, so one effect can
  // fade or change colour alone. `look` is spread last and can override the defaults.
  const add = (shape: BufferGeometry, look: MeshBasicMaterialParameters, order = 0): Shape => {
    const mesh = new Mesh(shape, new MeshBasicMaterial({ transparent: true, depthWrite: false, ...look }));
    mesh.visible = false;
    mesh.renderOrder = order;
    mesh.raycast = () => {};
    scene.add(mesh);
    return mesh;
  };
  const pool = <T>(count: number, make: () => T): T[] => Array.from({ length: count }, make);
  // A `t` of 1 marks the new slot as idle.
  const slot = (m: Shape, dur: number, r = 1): Slot => ({ m, t: 1, dur, r });
  const glow = { blending: AdditiveBlending };
  const both = { side: DoubleSide, ...glow };
  // A negative factor draws the surface as if nearer to the camera, which stops flickering against
  // the ground. Cracks use -2, slicks -3 and warnings -4.
  const above = (factor: number) => ({ polygonOffset: true, polygonOffsetFactor: factor });
  const ball = new SphereGeometry(1, 16, 10);
  const spark = new SphereGeometry(1, 14, 10);
  const sweep = flat(new RingGeometry(0.5, 1, 20, 1, -1.1, 2.2));
  const moon = slashArcGeometry();
  const decal = flat(new PlaneGeometry(2, 2));
  const crack = shadowTexture();
  // An open tube whose top sits at the origin, so stretching it in y lengthens it downwards from
  // where it is placed.
  const stream = new CylinderGeometry(1, 0.7, 1, 8, 1, true).translate(0, -0.5, 0);
  const puddle = flat(new CircleGeometry(1, 20));
  const disc = flat(new CircleGeometry(1, 40));
  // biome-ignore format: one ring a line
  const lit = lightRing(0, 0, 2 * Math.PI, [
    [1, 0.97, 0.8, 1], [1, 0.8, 0.28, 0.85], [1, 0.5, 0.08, 0.45], [1, 0.35, 0.04, 0],
  ]);
  // biome-ignore format: one ring a line
  const cut = lightRing(0.45, -2.3, 3.1, [
    [1, 0.2, 0.02, 0], [1, 0.35, 0.03, 0.8], [1, 0.6, 0.1, 0.8], [1, 0.86, 0.5, 0.9], [1, 1, 0.9, 1], [1, 0.35, 0.03, 0],
  ]);
  const rim = flat(new RingGeometry(0.9, 1, 48));
  const hoop = flat(new RingGeometry(0.85, 1, 32));
  const line = lineGeometries();
  const red = above(-4);
  return {
    booms: pool(20, () => slot(add(ball, { color: 0xffa040, opacity: 0.6 }), 0.3)),
    arcs: pool(40, () => slot(add(sweep, { opacity: 0.5, ...both }), 0.22)),
    moons: pool(8, () => ({
      ...slot(add(moon, { color: 0x60ff9a, vertexColors: true, ...both }, 4), 0.5),
      from: new Vector3(),
      to: new Vector3(),
      roll: 0,
      land: undefined,
    })),
    cracks: pool(6, () => slot(add(decal, { map: crack, ...above(-2) }, 1), 2.6)),
    pours: pool(12, () => ({
      ...slot(add(stream, { color: 0xffa828, opacity: 0.92, side: DoubleSide }, 3), 1.4, 0.16),
      from: new Vector3(),
      x1: 0,
      z1: 0,
      wait: 0,
      hit: false,
      land: undefined,
    })),
    slicks: pool(12, () => slot(add(puddle, { color: 0xffb030, ...above(-3) }, 1), 4)),
    flashes: pool(touch ? 10 : 24, () => slot(add(spark, glow, 4), 0.14, 0.3)),
    flares: pool(3, () => slot(add(lit, { vertexColors: true, side: DoubleSide, ...above(-2) }, 1), 0.9)),
    cuts: pool(3, () => slot(add(cut, { vertexColors: true, side: DoubleSide }, 4), 0.8)),
    warns: pool(8, () => ({
      ...slot(add(disc, { color: 0xff3020, opacity: 0.3, ...red }, 2), 1),
      edge: add(rim, { color: 0xff5030, opacity: 0.85, ...red }, 2),
      id: 0,
    })),
    warnS: pool(10, () => ({
      ...slot(add(line[0], { color: 0xff3020, opacity: 0.3, ...red }, 2), 1),
      bg: add(line[0], { color: 0xff3020, opacity: 0.12, ...red }, 2),
      edge: add(line[1], { color: 0xff3020, opacity: 0.85, ...red }, 2),
      id: 0,
      cone: false,
      len: 1,
      width: 1,
    })),
    rings: pool(16, () => slot(add(hoop, { color: 0xffe066, opacity: 0.8, ...both }), 0.8, 2)),
    warnId: 0,
    line,
  };
}
/** The first that is idle, or the first of all, cut short. */
export function take<T extends Slot>(slots: readonly T[]): T {
  // With all slots running, the first is restarted without its `end` being called. Only `t` and
  // the visibility are reset, so the caller must set duration, size and the rest, or the last
  // run's values stay.
  const slot = slots.find(({ t }) => t >= 1) ?? slots[0];
  if (!slot) throw new Error('An effect has no slots.');
  slot.t = 0;
  slot.m.visible = true;
  return slot;
}

/**
 * Unlike `take`, this neither interrupts a running slot nor starts the one it finds; the caller
 * does that, and handles undefined when all are busy.
 */
export const idle = <T extends Slot>(slots: readonly T[]): T | undefined => slots.find(({ t }) => t >= 1);
/** Moves a pool on; `show` draws a running slot, `end` closes it. */
export function each<T extends Slot>(
  slots: readonly T[],
  dt: number,
  show: (slot: T, p: number) => void,
  end?: (slot: T) => void,
): void {
  for (const slot of slots) {
    // Idle slots are passed over, so `end` runs once for each finished run.
    if (slot.t >= 1) continue;
    slot.t += dt / slot.dur;
    if (slot.t < 1) {
      show(slot, slot.t);
      continue;
    }
    // Hidden before `end` is called: the slot is idle by now, and if `end` takes it again, hiding
    // it afterwards would make the new run invisible.
    slot.m.visible = false;
    end?.(slot);
  }
}

/**
 * Stays at 1 until `from`, then falls evenly to 0 at the end, as for a fade-out: with `from` at
 * 0.6, a `p` of 0.8 gives 0.2 / 0.4 = 0.5.
 */
export const lastPart = (p: number, from: number): number => (p < from ? 1 : (1 - p) / (1 - from));
