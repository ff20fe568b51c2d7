/*
 * Draws short combat effects from pools of meshes that `makeShapes` builds once and adds to the
 * scene hidden. A starting function claims a slot, places and colours its mesh and resets its
 * clock; `stepShapes` then advances the clocks, reshapes and fades the meshes, and hides those
 * that have run out. When a pool is full, most effects cut short its first slot, but crescents and
 * pours skip the drawing and report their landing at once. Beams live apart, in a list on the
 * engine that `stepBeams` ages and writes into instances.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  CircleGeometry,
  Color,
  CylinderGeometry,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  type Object3D,
  PlaneGeometry,
  Quaternion,
  RingGeometry,
  SphereGeometry,
  Vector3,
} from 'three';
import { touch } from '../view/pace/gfx';
import type { EffectsEngine } from './engine';
import {
  arcGeometries,
  commitInstances,
  FX_BUDGET,
  fxCount,
  lineGeometries,
  setInstanceAlong,
  shadowTexture,
  slashArcGeometry,
  tintOf,
} from './kit';

/** Light and marks that blows leave: a fixed number of each, used again and again. */

type Shape = Mesh<BufferGeometry, MeshBasicMaterial>;
type Xyz = readonly [x: number, y: number, z: number];

/** `t` runs from 0 to 1 within `dur`; from 1 on the slot is idle. */
export interface Slot {
  readonly m: Shape;
  t: number;
  dur: number;
  r: number;
}

interface Moon extends Slot {
  from: Vector3;
  to: Vector3;
  roll: number;
  land: (() => void) | undefined;
}

/**
 * `wait` holds back the clock of a slot that is already claimed; `hit` makes the landing happen
 * once.
 */
interface Pour extends Slot {
  from: Vector3;
  x1: number;
  z1: number;
  wait: number;
  hit: boolean;
  land: (() => void) | undefined;
}

/**
 * `id` names the warning that holds the slot now, so an old cancel function can tell that the slot
 * has moved on.
 */
interface Warning extends Slot {
  readonly edge: Shape;
  id: number;
}

/**
 * `bg` shows the whole area faintly from the start, while `m` grows over it.
 */
interface ShapeWarning extends Warning {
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
  readonly warns: readonly Warning[];
  readonly warnS: readonly ShapeWarning[];
  /**
   * Counts for both warning pools. It is raised before use, so the 0 that fresh slots carry is
   * never handed out.
   */
  warnId: number;
  readonly line: ReturnType<typeof lineGeometries>;
}

const rand = Math.random;
/**
 * Scratch objects shared by the step functions, which saves allocations in each frame. Their
 * contents hold only until the next function here writes to them.
 */
const [a, b] = [new Vector3(), new Vector3()];
const turn = new Quaternion();
const roll = new Quaternion();
const AHEAD = new Vector3(1, 0, 0);
const DOWN = new Vector3(0, -1, 0);
/** Burning oil while it spreads, and once it is out. */
const SLICK_HOT = new Color(0xffb030);
const SLICK_COLD = new Color(0x3a2410);
/** Shares of a pour's life: until it reaches the ground, and from where it runs dry. */
const POUR_REACH = 0.15;
const POUR_RETRACT = 0.72;

/**
 * Lays a shape drawn in the XY plane on the ground, facing up. It turns the geometry itself and
 * returns the same object.
 */
const flat = <T extends BufferGeometry>(shape: T): T => shape.rotateX(-Math.PI / 2);

export function makeShapes(scene: Object3D): Shapes {
  const add = (shape: BufferGeometry, look: MeshBasicMaterialParameters, order = 0): Shape => {
    // Geometries are shared within a pool, but each mesh needs its own material because colour and
    // opacity change per slot.
    const mesh = new Mesh(shape, new MeshBasicMaterial({ transparent: true, depthWrite: false, ...look }));
    mesh.visible = false;
    mesh.renderOrder = order;
    // Keeps effects out of raycasts, so that they can't catch a pick meant for what lies behind
    // them.
    mesh.raycast = () => {};
    scene.add(mesh);
    return mesh;
  };
  const pool = <T>(count: number, make: () => T): T[] => Array.from({ length: count }, make);
  // Starting at `t` 1 makes a new slot idle.
  const slot = (m: Shape, dur: number, r = 1): Slot => ({ m, t: 1, dur, r });
  const glow = { blending: AdditiveBlending };
  const both = { side: DoubleSide, ...glow };
  // A negative offset pulls a decal towards the camera in the depth test, which stops it
  // flickering against the ground just below it.
  const above = (factor: number) => ({ polygonOffset: true, polygonOffsetFactor: factor });
  const ball = new SphereGeometry(1, 16, 10);
  const spark = new SphereGeometry(1, 14, 10);
  // The sector runs from -1.1 to 1.1 radians, so it is centred on +x and the yaw alone aims a
  // swing.
  const sweep = flat(new RingGeometry(0.5, 1, 20, 1, -1.1, 2.2));
  const moon = slashArcGeometry();
  const decal = flat(new PlaneGeometry(2, 2));
  const crack = shadowTexture();
  // The shift puts the origin at the top end, with the body along -y. Scaling y thus stretches the
  // stream downwards from its source, and `DOWN` is the matching axis for turning it.
  const stream = new CylinderGeometry(1, 0.7, 1, 8, 1, true).translate(0, -0.5, 0);
  const puddle = flat(new CircleGeometry(1, 20));
  const disc = flat(new CircleGeometry(1, 40));
  const rim = flat(new RingGeometry(0.9, 1, 48));
  const hoop = flat(new RingGeometry(0.85, 1, 32));
  const line = lineGeometries();
  const red = above(-4);
  return {
    booms: pool(20, () => slot(add(ball, { color: 0xffa040, opacity: 0.6 }), 0.3)),
    arcs: pool(40, () => slot(add(sweep, { opacity: 0.5, ...both }), 0.22)),
    moons: pool(8, () => ({
      ...slot(add(moon, { color: 0x60ff9a, vertexColors: true, ...both }, 4), 0.5),
      ...{ from: new Vector3(), to: new Vector3(), roll: 0, land: undefined },
    })),
    cracks: pool(6, () => slot(add(decal, { map: crack, ...above(-2) }, 1), 2.6)),
    pours: pool(12, () => ({
      ...slot(add(stream, { color: 0xffa828, opacity: 0.92, side: DoubleSide }, 3), 1.4, 0.16),
      ...{ from: new Vector3(), x1: 0, z1: 0, wait: 0, hit: false, land: undefined },
    })),
    slicks: pool(12, () => slot(add(puddle, { color: 0xffb030, ...above(-3) }, 1), 4)),
    flashes: pool(touch ? 10 : 24, () => slot(add(spark, glow, 4), 0.14, 0.3)),
    warns: pool(8, () => ({
      ...slot(add(disc, { color: 0xff3020, opacity: 0.3, ...red }, 2), 1),
      ...{ edge: add(rim, { color: 0xff5030, opacity: 0.85, ...red }, 2), id: 0 },
    })),
    warnS: pool(10, () => ({
      ...slot(add(line[0], { color: 0xff3020, opacity: 0.3, ...red }, 2), 1),
      bg: add(line[0], { color: 0xff3020, opacity: 0.12, ...red }, 2),
      edge: add(line[1], { color: 0xff3020, opacity: 0.85, ...red }, 2),
      ...{ id: 0, cone: false, len: 1, width: 1 },
    })),
    rings: pool(16, () => slot(add(hoop, { color: 0xffe066, opacity: 0.8, ...both }), 0.8, 2)),
    warnId: 0,
    line,
  };
}

/** The first that is idle, or the first of all, cut short. */
function take<T extends Slot>(slots: readonly T[]): T {
  const slot = slots.find(({ t }) => t >= 1) ?? slots[0];
  if (!slot) throw new Error('An effect has no slots.');
  // Claims the slot: from here on no search takes it for idle until its clock reaches 1 again.
  slot.t = 0;
  slot.m.visible = true;
  return slot;
}

/**
 * Leaves running slots alone, unlike `take`: moons and pours may carry a `land` callback that
 * would be lost if they were cut short.
 */
const idle = <T extends Slot>(slots: readonly T[]): T | undefined => slots.find(({ t }) => t >= 1);

// Starting them

export function explosion(fx: EffectsEngine, x: number, z: number, r: number, tone: number): void {
  const slot = take(fx.shapes.booms);
  slot.r = r;
  slot.dur = 0.32;
  slot.m.position.set(x, 0.3, z);
  slot.m.material.color.set(tone);
  fx.burst(x, z, tone, 10, 5, 0.18);
}

export function ringAt(fx: EffectsEngine, x: number, y: number, z: number, tone: number, r: number, dur: number): void {
  const slot = take(fx.shapes.rings);
  slot.r = r;
  slot.dur = dur;
  slot.m.position.set(x, y, z);
  slot.m.material.color.set(tone);
}

export function swing(
  fx: EffectsEngine,
  x: number,
  z: number,
  yaw: number,
  size: number,
  tone: number,
  y: number,
): void {
  const slot = take(fx.shapes.arcs);
  slot.r = size;
  slot.m.position.set(x, y, z);
  slot.m.rotation.y = yaw;
  // The step for arcs changes nothing but the opacity, so this size holds for the whole swing.
  slot.m.scale.setScalar(size);
  slot.m.material.color.set(tone);
}

export function crescent(
  fx: EffectsEngine,
  from: Xyz,
  to: Xyz,
  tone: number,
  r: number,
  speed: number,
  land?: () => void,
): void {
  const slot = idle(fx.shapes.moons);
  if (!slot) {
    // With no slot free the flight is skipped, but the landing still has to take effect.
    land?.();
    return;
  }
  slot.from.set(...from);
  slot.to.set(...to);
  // The floor keeps very short flights visible and the duration above zero, since `each` divides
  // by it. At speed 20, a distance of 6 takes 0.3 and a distance of 1 takes 0.12 instead of 0.05.
  slot.dur = Math.max(0.12, slot.from.distanceTo(slot.to) / speed);
  Object.assign(slot, { t: 0, r, land, roll: 1.2 * (rand() - 0.5) });
  slot.m.material.color.set(tone);
  slot.m.visible = true;
}

export function crackAt(fx: EffectsEngine, x: number, y: number, z: number, r: number): void {
  const slot = take(fx.shapes.cracks);
  slot.r = r;
  slot.m.position.set(x, y, z);
  slot.m.rotation.y = 2 * Math.PI * rand();
  // Set once, as the step only fades a crack and never resizes it.
  slot.m.scale.setScalar(r);
}

export function pour(
  fx: EffectsEngine,
  from: Xyz,
  x1: number,
  z1: number,
  wait: number,
  r: number,
  land?: () => void,
): void {
  const slot = idle(fx.shapes.pours);
  if (!slot) {
    land?.();
    return;
  }
  slot.from.set(...from);
  // `t` 0 reserves the slot at once, but the mesh stays hidden until `stepPour` has counted `wait`
  // down.
  Object.assign(slot, { t: 0, dur: 1.3 + 0.3 * rand(), r, x1, z1, wait, hit: false, land });
}

export function slick(fx: EffectsEngine, x: number, z: number, r: number): void {
  const slot = take(fx.shapes.slicks);
  slot.r = r;
  slot.dur = 3.5 + rand();
  slot.m.position.set(x, 0.06, z);
}

export function flash(
  fx: EffectsEngine,
  x: number,
  y: number,
  z: number,
  tone: number,
  r: number,
  sparks: number,
): void {
  const slot = take(fx.shapes.flashes);
  slot.r = r;
  slot.dur = 0.12 + 0.04 * r;
  slot.m.position.set(x, y, z);
  slot.m.material.color.set(tone);
  if (sparks <= 0) return;
  const tint = tintOf(tone);
  for (let n = fx.room(sparks); n > 0; n--) {
    // The pitch runs from -0.42 to 0.98 radians, so most sparks fly upwards. Below, `out` is the
    // level part of the speed, which the yaw splits between x and z.
    const [yaw, pitch, speed] = [2 * Math.PI * rand(), 1.4 * (rand() - 0.3), 5 + 5 * rand()];
    const out = Math.cos(pitch) * speed;
    const v: Xyz = [Math.cos(yaw) * out, Math.sin(pitch) * speed + 1, Math.sin(yaw) * out];
    fx.spawn([x, y, z], v, 0.18 + 0.18 * rand(), 0.05 + 0.12 * r, tint, 14);
  }
}

/** Crack, rings, a wave of dust, stones and smoke. */
export function shock(fx: EffectsEngine, x: number, z: number, r: number, tone: number, dustTone: number): void {
  // The crack stops growing with the blow at 3.2, which a radius of about 5.3 reaches.
  fx.crack(x, z, Math.min(3.2, 0.6 * r));
  fx.ring(x, z, 0xffffff, 1.05 * r, 0.4);
  fx.ring(x, z, tone, 1.45 * r, 0.85);
  const [red, green, blue] = tintOf(dustTone);
  const count = fx.room(Math.round(20 + 6 * r));
  for (let i = 0; i < count; i++) {
    // Spreads the dust evenly around the circle, with up to 0.3 radians of jitter to hide the
    // regular spacing. Dividing by the granted `count`, not the number asked for, keeps the circle
    // closed when there is less room.
    const angle = (i / count) * 2 * Math.PI + 0.3 * rand();
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const speed = r * (2.4 + 1.2 * rand());
    const k = 0.8 + 0.35 * rand();
    const size = (0.3 + 0.3 * rand()) * Math.min(2, 0.7 + 0.25 * r);
    const at: Xyz = [x + 0.25 * r * cos, 0.15 + 0.25 * rand(), z + 0.25 * r * sin];
    fx.spawn(
      at,
      [speed * cos, 0.3 + 0.8 * rand(), speed * sin],
      0.55 + 0.35 * rand(),
      size,
      [red * k, green * k, blue * k],
      1,
    );
  }
  fx.rocks(x, z, dustTone, 6 + 2.5 * r, 0.6 * r);
  fx.smoke(x, z, 0.7 * r, dustTone, 6 + 2 * r);
}

// Warnings: they fill up until the blow lands

function hide(slot: Warning): void {
  slot.t = 1;
  slot.m.visible = slot.edge.visible = false;
  // `hide` serves both warning pools, and only the shaped ones have a background to put out.
  if ('bg' in slot) (slot as ShapeWarning).bg.visible = false;
}

/** Ends this warning, but none that came after it. */
const canceller = (slot: Warning, id: number) => (): void => {
  if (slot.id === id) hide(slot);
};

/**
 * Returns a function that calls the warning off. Calling it late is harmless: it hides the slot
 * again, or does nothing if a newer warning has taken it.
 */
export function warn(fx: EffectsEngine, x: number, z: number, r: number, dur: number, tone: number): () => void {
  const slot = take(fx.shapes.warns);
  const id = ++fx.shapes.warnId;
  Object.assign(slot, { id, r, dur: Math.max(0.1, dur) });
  for (const mesh of [slot.m, slot.edge]) {
    mesh.visible = true;
    mesh.position.set(x, 0.07, z);
    mesh.material.color.set(tone);
  }
  // The edge shows the full radius from the start, while the fill grows towards it. The fill
  // starts at 0.01, as a scale of 0 would leave a matrix that can't be inverted.
  slot.edge.scale.setScalar(r);
  slot.m.scale.setScalar(0.01);
  return canceller(slot, id);
}

interface Area {
  readonly cone: boolean;
  readonly yaw: number;
  readonly len: number;
  readonly width: number;
  readonly fill: BufferGeometry;
  readonly edge: BufferGeometry;
}

/**
 * Shared by cones and lines, which differ only in geometry and scaling. The caller's `yaw` turns
 * the shape's local +x towards the target.
 */
function warnShape(fx: EffectsEngine, x: number, z: number, area: Area, dur: number, tone: number): () => void {
  const { cone, yaw, len, width, fill, edge } = area;
  const slot = take(fx.shapes.warnS);
  const id = ++fx.shapes.warnId;
  // `r` serves here only as the radius for the on-screen test, so it takes the longer side.
  Object.assign(slot, { id, cone, len, width, r: Math.max(len, width), dur: Math.max(0.1, dur) });
  slot.m.geometry = slot.bg.geometry = fill;
  slot.edge.geometry = edge;
  for (const mesh of [slot.m, slot.bg, slot.edge]) {
    mesh.visible = true;
    mesh.position.set(x, 0.07, z);
    mesh.rotation.y = yaw;
    mesh.material.color.set(tone);
    // A cone has to scale alike along x and z or its angle would change; a line takes its length
    // along x and its width along z.
    mesh.scale.set(len, cone ? len : 1, cone ? len : width);
  }
  // Must follow the loop, which has just given the fill its full size.
  growFill(slot, 0);
  return canceller(slot, id);
}

/**
 * A cone grows outwards from its tip, while a line keeps its width and only gets longer: with
 * `len` 8 and `p` 0.5 both reach 4.
 */
function growFill({ m, cone, len, width }: ShapeWarning, p: number): void {
  const grown = Math.max(0.01, len * p);
  m.scale.set(grown, cone ? grown : 1, cone ? grown : width);
}

export function warnCone(
  fx: EffectsEngine,
  x: number,
  z: number,
  yaw: number,
  len: number,
  half: number,
  dur: number,
  tone: number,
) {
  const [fill, edge] = arcGeometries(half);
  return warnShape(fx, x, z, { cone: true, yaw, len, width: 1, fill, edge }, dur, tone);
}

export function warnLine(
  fx: EffectsEngine,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  width: number,
  dur: number,
  tone: number,
) {
  const [fill, edge] = fx.shapes.line;
  // Two equal points would give a length of 0, and with it a flattened mesh.
  const len = Math.hypot(x1 - x0, z1 - z0) || 0.01;
  // The z difference is reversed because a positive turn about y takes +x towards -z. From (0, 0)
  // to (0, 5) the yaw is -π/2, which points +x at +z.
  return warnShape(fx, x0, z0, { cone: false, yaw: Math.atan2(z0 - z1, x1 - x0), len, width, fill, edge }, dur, tone);
}

// Their frames

/** Moves a pool on; `show` draws a running slot, `end` closes it. */
function each<T extends Slot>(
  slots: readonly T[],
  dt: number,
  show: (slot: T, p: number) => void,
  end?: (slot: T) => void,
): void {
  for (const slot of slots) {
    if (slot.t >= 1) continue;
    // Turns elapsed time into a share of the slot's life. The step that crosses 1 no longer draws
    // but closes the slot, and later steps skip it, so `end` runs once per run.
    slot.t += dt / slot.dur;
    if (slot.t < 1) {
      show(slot, slot.t);
      continue;
    }
    slot.m.visible = false;
    end?.(slot);
  }
}

/**
 * Stays at 1 until `from`, then falls evenly to 0 at the end: with `from` 0.7, a `p` of 0.85 gives
 * 0.5.
 */
const lastPart = (p: number, from: number): number => (p < from ? 1 : (1 - p) / (1 - from));

export function stepShapes(fx: EffectsEngine, dt: number): void {
  const { shapes } = fx;
  // Once something has been seen, `||=` skips the remaining on-screen tests. Arcs, moons and beams
  // add to `fx.shots` instead.
  const see = ({ m, r }: Slot) => {
    fx.seen ||= fx.onScreen(m.position, r);
  };
  each(shapes.booms, dt, (slot, p) => {
    // The root makes the blast grow fast at first: a quarter of the way through it is already at
    // 0.65 of its radius.
    slot.m.scale.setScalar(slot.r * (0.3 + 0.7 * Math.sqrt(p)));
    slot.m.material.opacity = 0.65 * (1 - p);
    see(slot);
  });
  each(shapes.flashes, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.4 + 0.9 * Math.sqrt(p)));
    slot.m.material.opacity = 0.95 * (1 - p);
    see(slot);
  });
  each(shapes.rings, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.2 + 0.8 * p));
    slot.m.material.opacity = 0.9 * (1 - p);
    see(slot);
  });
  each(shapes.cracks, dt, (slot, p) => {
    slot.m.material.opacity = lastPart(p, 0.7);
    see(slot);
  });
  each(shapes.slicks, dt, (slot, p) => {
    // The puddle reaches its full size at 0.3 of its life, cools until 0.6 and fades from 0.7 on.
    slot.m.scale.setScalar(slot.r * (0.25 + 0.75 * Math.min(1, p / 0.3) ** 0.6));
    slot.m.material.color.lerpColors(SLICK_HOT, SLICK_COLD, Math.min(1, p / 0.6));
    slot.m.material.opacity = 0.85 * lastPart(p, 0.7);
    see(slot);
  });
  each(shapes.arcs, dt, ({ m, r }, p) => {
    m.material.opacity = 0.55 * (1 - p);
    if (fx.onScreen(m.position, r)) fx.shots++;
  });
  stepWarnings(fx, dt);
  stepMoons(fx, dt);
  // Pours don't go through `each`, because their clock must stand still while they wait.
  for (const slot of shapes.pours) if (slot.t < 1) stepPour(fx, slot, dt);
}

function stepWarnings(fx: EffectsEngine, dt: number): void {
  // `t * dur` is the time elapsed, so the edge blinks at the same rate however long the warning
  // lasts. The result runs from 0 to 1.
  const pulse = ({ t, dur }: Slot) => 0.5 + 0.5 * Math.sin(18 * t * dur);
  // `each` hides only the slot's main mesh, so `hide` is passed as the ending to put out the edge
  // too.
  each(
    fx.shapes.warns,
    dt,
    (slot, p) => {
      slot.m.scale.setScalar(Math.max(0.01, slot.r * p));
      slot.m.material.opacity = 0.18 + 0.2 * p;
      slot.edge.material.opacity = 0.55 + 0.4 * pulse(slot);
      fx.seen ||= fx.onScreen(slot.m.position, slot.r);
    },
    hide,
  );
  each(
    fx.shapes.warnS,
    dt,
    (slot, p) => {
      growFill(slot, p);
      slot.m.material.opacity = 0.16 + 0.22 * p;
      slot.edge.material.opacity = 0.5 + 0.45 * pulse(slot);
      fx.seen ||= fx.onScreen(slot.m.position, slot.r);
    },
    hide,
  );
}

function stepMoons(fx: EffectsEngine, dt: number): void {
  each(
    fx.shapes.moons,
    dt,
    ({ m, r, from, to, roll: lean }, p) => {
      m.position.lerpVectors(from, to, p);
      // Lifts the straight path into a low arc, highest at half way by 0.4 of the radius.
      m.position.y += 0.4 * r * Math.sin(Math.PI * p);
      turn.setFromUnitVectors(AHEAD, a.copy(to).sub(from).normalize());
      // The lean about the moon's own axis is applied first and the turn into the flight direction
      // second; the other order would tilt the path's heading.
      m.quaternion.copy(turn).multiply(roll.setFromAxisAngle(AHEAD, lean + 0.6 * p));
      m.scale.setScalar(r * (0.75 + 0.35 * p));
      m.material.opacity = lastPart(p, 0.8);
      if (fx.onScreen(m.position, r)) fx.shots++;
      // Leaves a trail particle in about 70% of the steps, as long as the budget lasts.
      if (rand() >= 0.7 || fx.roomLeft <= 0) return;
      const { x, y, z } = m.position;
      const { r: red, g, b: blue } = m.material.color;
      const at: Xyz = [x + r * (rand() - 0.5), y + 0.6 * r * (rand() - 0.5), z + r * (rand() - 0.5)];
      fx.spawn(at, [0, 0.6, 0], 0.45, 0.1 + 0.05 * r, [red, g, blue], 0);
    },
    (slot) => {
      // The slot is already idle here, so a crescent started by `land` may take this very slot.
      // Clearing the field before the call keeps the new callback from being wiped.
      const { land } = slot;
      slot.land = undefined;
      land?.();
    },
  );
}

/** It falls, hangs, and runs dry from the top. */
function stepPour(fx: EffectsEngine, slot: Pour, dt: number): void {
  if (slot.wait > 0) {
    slot.wait -= dt;
    fx.seen = true;
    return;
  }
  slot.t += dt / slot.dur;
  const { m, t: p, from, x1, z1, r } = slot;
  m.visible = p < 1;
  if (p >= 1) return;
  // Leads from the source to the ground at y 0. It lives in `a`, which must stay untouched until
  // `splash` has read it.
  const way = a.set(x1 - from.x, -from.y, z1 - from.z);
  const reach = Math.min(1, p / POUR_REACH);
  // Stays 0 until 0.72 of the life and reaches 1 at its end; at `p` 0.86 it is 0.5.
  const dry = Math.max(0, (p - POUR_RETRACT) / (1 - POUR_RETRACT));
  const wide = r * (0.8 + 0.2 * Math.sin(40 * p)) * (1 - 0.6 * dry);
  // Moves the top end down the path while the length shrinks by the same share, so the lower end
  // stays on the ground as the stream runs dry.
  m.position.copy(from).addScaledVector(way, dry);
  m.scale.set(wide, Math.max(0.01, way.length() * (reach - dry)), wide);
  // Normalises a copy in `b`, because the full length of `way` is still needed below.
  m.quaternion.setFromUnitVectors(DOWN, b.copy(way).normalize());
  fx.seen ||= fx.onScreen({ x: from.x, y: from.y / 2, z: from.z }, from.y / 2 + 1);
  if (reach < 1) return;
  if (!slot.hit) {
    slot.hit = true;
    fx.slick(x1, z1, 1.4 + 0.8 * rand());
    const { land } = slot;
    slot.land = undefined;
    land?.();
  }
  // `splash` spawns at most three particles, so this check covers them all.
  if (fx.roomLeft > 3) splash(fx, slot, way, dry);
}

function splash(fx: EffectsEngine, { from, x1, z1 }: Pour, way: Vector3, dry: number): void {
  if (rand() < 0.8) {
    const [angle, out] = [2 * Math.PI * rand(), 1.5 + 2.5 * rand()];
    const v: Xyz = [out * Math.cos(angle), 2 + 3 * rand(), out * Math.sin(angle)];
    fx.spawn([x1, 0.15, z1], v, 0.35 + 0.3 * rand(), 0.08 + 0.08 * rand(), [1, 0.55 + 0.25 * rand(), 0.12], 16);
  }
  if (rand() < 0.25) {
    const grey = 0.42 + 0.18 * rand();
    const at: Xyz = [x1 + 1.6 * (rand() - 0.5), 0.3, z1 + 1.6 * (rand() - 0.5)];
    const v: Xyz = [0.4 * (rand() - 0.5), 1 + 0.8 * rand(), 0.4 * (rand() - 0.5)];
    fx.spawn(at, v, 1.1 + 0.7 * rand(), 0.16 + 0.16 * rand(), [grey, 0.95 * grey, 0.9 * grey], -0.6);
  }
  if (rand() < 0.3) {
    // Picks a point between the dried-up top and the ground, so drips come only from the part of
    // the stream that is still there.
    const share = dry + (1 - dry) * rand();
    const at: Xyz = [from.x + way.x * share, from.y + way.y * share, from.z + way.z * share];
    fx.spawn(at, [0.8 * (rand() - 0.5), -2, 0.8 * (rand() - 0.5)], 0.5, 0.07 + 0.05 * rand(), [1, 0.65, 0.15], 18);
  }
}

// Beams

/** A stretch of light that is gone in a blink. */
export interface Beam {
  readonly from: Vector3;
  readonly to: Vector3;
  /** Bolts from the sky are thicker. */
  readonly steep: boolean;
  /**
   * Elapsed time in the unit of `BEAM_LIFE`, not a share of the life as in `Slot`.
   */
  t: number;
}

const BEAM_LIFE = 0.16;

export function beam(fx: EffectsEngine, from: Xyz, to: Xyz): void {
  // Beyond the budget new beams are dropped; running ones are not cut short.
  if (fx.beamData.length >= fxCount(FX_BUDGET.beams)) return;
  fx.beamData.push({ from: new Vector3(...from), to: new Vector3(...to), steep: from[1] !== to[1], t: 0 });
}

export function thunder(fx: EffectsEngine, x: number, z: number, high: number): void {
  let from: Xyz = [x + 4 * (rand() - 0.5), high, z + 4 * (rand() - 0.5)];
  // Six joined stretches lead down to the target. Each keeps 0.4 of the sideways offset and adds a
  // stray that shrinks with height, and the last ends exactly on the target. From a height of 12
  // the joints lie at 10, 8, 6, 4 and 2, then 0.2.
  for (let i = 1; i <= 6; i++) {
    const left = 1 - i / 6;
    const stray = () => 2.4 * (rand() - 0.5) * left;
    const to: Xyz =
      i === 6 ? [x, 0.2, z] : [x + 0.4 * (from[0] - x) + stray(), high * left, z + 0.4 * (from[2] - z) + stray()];
    beam(fx, from, to);
    from = to;
  }
  fx.burst(x, z, 0xdff8ff, 8, 5, 0.14, 0.3);
}

export function stepBeams(fx: EffectsEngine, dt: number): void {
  const { beamData, beams } = fx;
  // Both the next free place in the list and the instance index. It never passes the reading
  // position, so the list can be packed in place while it is being walked.
  let kept = 0;
  for (const one of beamData) {
    one.t += dt;
    if (one.t > BEAM_LIFE) continue;
    beamData[kept] = one;
    // Thins from twice the base width to once over the beam's life.
    const thick = (2 - one.t / BEAM_LIFE) * (one.steep ? 1.6 : 1);
    const long = one.from.distanceTo(one.to);
    const middle = a.copy(one.from).add(one.to).multiplyScalar(0.5);
    setInstanceAlong(beams, kept, middle, b.copy(one.to).sub(one.from), long, thick);
    if (fx.onScreen(middle, long / 2 + 0.1)) fx.shots++;
    kept++;
  }
  // Cuts off the tail left by expired beams, so that the list and the committed instances agree in
  // number.
  beamData.length = kept;
  commitInstances(beams, kept);
}
