import { Color, Quaternion, Vector3 } from 'three';
import type { Point3 } from '../models/kit';
import type { EffectsEngine } from './engine';
import { tintOf } from './kit';
import { each, idle, lastPart, type Pour, type Slot, take } from './slots';

/** Light and marks that blows leave. */

const rand = Math.random;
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
// Starting them

export function explosion(fx: EffectsEngine, x: number, z: number, r: number, tone = 0xffa040): void {
  const slot = take(fx.shapes.booms);
  slot.r = r;
  slot.dur = 0.32;
  slot.m.position.set(x, 0.3, z);
  slot.m.material.color.set(tone);
  fx.burst(x, z, tone, 10, 5, 0.18);
}

export function ringAt(fx: EffectsEngine, x: number, y: number, z: number, tone: number, r = 2, dur = 0.8): void {
  const slot = take(fx.shapes.rings);
  slot.r = r;
  slot.dur = dur;
  slot.m.position.set(x, y, z);
  slot.m.material.color.set(tone);
}

/** On the ground. */
export const ring = (fx: EffectsEngine, x: number, z: number, tone: number, r?: number, seconds?: number): void =>
  ringAt(fx, x, 0.12, z, tone, r, seconds);

export function swing(
  fx: EffectsEngine,
  x: number,
  z: number,
  yaw: number,
  size: number,
  tone = 0xffffff,
  y = 0.7,
): void {
  const slot = take(fx.shapes.arcs);
  slot.r = size;
  slot.m.position.set(x, y, z);
  slot.m.rotation.y = yaw;
  slot.m.scale.setScalar(size);
  slot.m.material.color.set(tone);
}

export function crescent(
  fx: EffectsEngine,
  from: Point3,
  to: Point3,
  tone: number,
  r: number,
  speed = 16,
  land?: () => void,
): void {
  const slot = idle(fx.shapes.moons);
  if (!slot) {
    land?.();
    return;
  }
  slot.from.set(...from);
  slot.to.set(...to);
  slot.dur = Math.max(0.12, slot.from.distanceTo(slot.to) / speed);
  Object.assign(slot, { t: 0, r, land, roll: 1.2 * (rand() - 0.5) });
  slot.m.material.color.set(tone);
  slot.m.visible = true;
}

export function crack(fx: EffectsEngine, x: number, z: number, r: number): void {
  const slot = take(fx.shapes.cracks);
  slot.r = r;
  slot.m.position.set(x, 0.05, z);
  slot.m.rotation.y = 2 * Math.PI * rand();
  slot.m.scale.setScalar(r);
}

export function pour(
  fx: EffectsEngine,
  from: Point3,
  x1: number,
  z1: number,
  wait = 0,
  r = 0.16,
  land?: () => void,
): void {
  const slot = idle(fx.shapes.pours);
  if (!slot) {
    land?.();
    return;
  }
  slot.from.set(...from);
  Object.assign(slot, { t: 0, dur: 1.3 + 0.3 * rand(), r, x1, z1, wait, hit: false, land });
}

function slick(fx: EffectsEngine, x: number, z: number, r: number): void {
  const slot = take(fx.shapes.slicks);
  slot.r = r;
  slot.dur = 3.5 + rand();
  slot.m.position.set(x, 0.06, z);
}

export function flash(fx: EffectsEngine, x: number, y: number, z: number, tone: number, r = 0.4, sparks = 0): void {
  const slot = take(fx.shapes.flashes);
  slot.r = r;
  slot.dur = 0.12 + 0.04 * r;
  slot.m.position.set(x, y, z);
  slot.m.material.color.set(tone);
  if (sparks <= 0) return;
  const tint = tintOf(tone);
  for (let n = fx.room(sparks); n > 0; n--) {
    const [yaw, pitch, speed] = [2 * Math.PI * rand(), 1.4 * (rand() - 0.3), 5 + 5 * rand()];
    const out = Math.cos(pitch) * speed;
    const v: Point3 = [Math.cos(yaw) * out, Math.sin(pitch) * speed + 1, Math.sin(yaw) * out];
    fx.spawn([x, y, z], v, 0.18 + 0.18 * rand(), 0.05 + 0.12 * r, tint, 14);
  }
}

/** Light that a blow throws on the ground. */
export function flare(fx: EffectsEngine, x: number, z: number, r: number): void {
  const slot = take(fx.shapes.flares);
  slot.r = r;
  slot.m.position.set(x, 0.16, z);
}

/** A sweep of a blade that is seen from afar. */
export function cut(fx: EffectsEngine, x: number, y: number, z: number, yaw: number, r: number): void {
  const slot = take(fx.shapes.cuts);
  slot.r = r;
  slot.m.position.set(x, y, z);
  slot.m.rotation.y = yaw;
}

/** Crack, rings, a wave of dust, stones and smoke. */
export function shock(fx: EffectsEngine, x: number, z: number, r: number, tone = 0xffd090, dustTone = 0x9a8a70): void {
  crack(fx, x, z, Math.min(3.2, 0.6 * r));
  ring(fx, x, z, 0xffffff, 1.05 * r, 0.4);
  ring(fx, x, z, tone, 1.45 * r, 0.85);
  const [red, green, blue] = tintOf(dustTone);
  const count = fx.room(Math.round(20 + 6 * r));
  for (let i = 0; i < count; i++) {
    const angle = (i / count) * 2 * Math.PI + 0.3 * rand();
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const speed = r * (2.4 + 1.2 * rand());
    const k = 0.8 + 0.35 * rand();
    const size = (0.3 + 0.3 * rand()) * Math.min(2, 0.7 + 0.25 * r);
    const at: Point3 = [x + 0.25 * r * cos, 0.15 + 0.25 * rand(), z + 0.25 * r * sin];
    fx.spawn(
      at,
      [speed * cos, 0.3 + 0.8 * rand(), speed * sin],
      0.55 + 0.35 * rand(),
      size,
      [red * k, green * k, blue * k],
      1,
      true,
    );
  }
  fx.rocks(x, z, dustTone, 6 + 2.5 * r, 0.6 * r);
  fx.smoke(x, z, 0.7 * r, dustTone, 6 + 2 * r);
}

// Their frames

export function stepShapes(fx: EffectsEngine, dt: number): void {
  const { shapes } = fx;
  const see = ({ m, r }: Slot) => {
    fx.seen ||= fx.onScreen(m.position, r);
  };
  each(shapes.booms, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.3 + 0.7 * Math.sqrt(p)));
    slot.m.material.opacity = 0.65 * (1 - p);
    see(slot);
  });
  each(shapes.flashes, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.4 + 0.9 * Math.sqrt(p)));
    slot.m.material.opacity = 0.95 * (1 - p);
    see(slot);
  });
  each(shapes.flares, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.7 + 0.3 * Math.sqrt(p)));
    slot.m.material.opacity = 1 - p * p;
    see(slot);
  });
  each(shapes.cuts, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.8 + 0.2 * Math.sqrt(p)));
    slot.m.material.opacity = lastPart(p, 0.45);
    see(slot);
  });
  each(shapes.rings, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.2 + 0.8 * Math.sqrt(p)));
    slot.m.material.opacity = 0.9 * (1 - p);
    see(slot);
  });
  each(shapes.cracks, dt, (slot, p) => {
    slot.m.material.opacity = lastPart(p, 0.7);
    see(slot);
  });
  each(shapes.slicks, dt, (slot, p) => {
    slot.m.scale.setScalar(slot.r * (0.25 + 0.75 * Math.min(1, p / 0.3) ** 0.6));
    slot.m.material.color.lerpColors(SLICK_HOT, SLICK_COLD, Math.min(1, p / 0.6));
    slot.m.material.opacity = 0.85 * lastPart(p, 0.7);
    see(slot);
  });
  each(shapes.arcs, dt, ({ m, r }, p) => {
    m.material.opacity = 0.55 * (1 - p);
    if (fx.onScreen(m.position, r)) fx.shots++;
  });
  stepMoons(fx, dt);
  for (const slot of shapes.pours) if (slot.t < 1) stepPour(fx, slot, dt);
}
function stepMoons(fx: EffectsEngine, dt: number): void {
  each(
    fx.shapes.moons,
    dt,
    ({ m, r, from, to, roll: lean }, p) => {
      m.position.lerpVectors(from, to, p);
      m.position.y += 0.4 * r * Math.sin(Math.PI * p);
      turn.setFromUnitVectors(AHEAD, a.copy(to).sub(from).normalize());
      m.quaternion.copy(turn).multiply(roll.setFromAxisAngle(AHEAD, lean + 0.6 * p));
      m.scale.setScalar(r * (0.75 + 0.35 * p));
      m.material.opacity = lastPart(p, 0.8);
      if (fx.onScreen(m.position, r)) fx.shots++;
      if (rand() >= 0.7 || fx.roomLeft <= 0) return;
      const { x, y, z } = m.position;
      const { r: red, g, b: blue } = m.material.color;
      const at: Point3 = [x + r * (rand() - 0.5), y + 0.6 * r * (rand() - 0.5), z + r * (rand() - 0.5)];
      fx.spawn(at, [0, 0.6, 0], 0.45, 0.1 + 0.05 * r, [red, g, blue], 0);
    },
    (slot) => {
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
  const way = a.set(x1 - from.x, -from.y, z1 - from.z);
  const reach = Math.min(1, p / POUR_REACH);
  const dry = Math.max(0, (p - POUR_RETRACT) / (1 - POUR_RETRACT));
  const wide = r * (0.8 + 0.2 * Math.sin(40 * p)) * (1 - 0.6 * dry);
  m.position.copy(from).addScaledVector(way, dry);
  m.scale.set(wide, Math.max(0.01, way.length() * (reach - dry)), wide);
  m.quaternion.setFromUnitVectors(DOWN, b.copy(way).normalize());
  fx.seen ||= fx.onScreen({ x: from.x, y: from.y / 2, z: from.z }, from.y / 2 + 1);
  if (reach < 1) return;
  if (!slot.hit) {
    slot.hit = true;
    slick(fx, x1, z1, 1.4 + 0.8 * rand());
    const { land } = slot;
    slot.land = undefined;
    land?.();
  }
  if (fx.roomLeft > 3) splash(fx, slot, way, dry);
}

function splash(fx: EffectsEngine, { from, x1, z1 }: Pour, way: Vector3, dry: number): void {
  if (rand() < 0.8) {
    const [angle, out] = [2 * Math.PI * rand(), 1.5 + 2.5 * rand()];
    const v: Point3 = [out * Math.cos(angle), 2 + 3 * rand(), out * Math.sin(angle)];
    fx.spawn([x1, 0.15, z1], v, 0.35 + 0.3 * rand(), 0.08 + 0.08 * rand(), [1, 0.55 + 0.25 * rand(), 0.12], 16);
  }
  if (rand() < 0.25) {
    const grey = 0.42 + 0.18 * rand();
    const at: Point3 = [x1 + 1.6 * (rand() - 0.5), 0.3, z1 + 1.6 * (rand() - 0.5)];
    const v: Point3 = [0.4 * (rand() - 0.5), 1 + 0.8 * rand(), 0.4 * (rand() - 0.5)];
    fx.spawn(at, v, 1.1 + 0.7 * rand(), 0.16 + 0.16 * rand(), [grey, 0.95 * grey, 0.9 * grey], -0.6, true);
  }
  if (rand() < 0.3) {
    const share = dry + (1 - dry) * rand();
    const at: Point3 = [from.x + way.x * share, from.y + way.y * share, from.z + way.z * share];
    fx.spawn(at, [0.8 * (rand() - 0.5), -2, 0.8 * (rand() - 0.5)], 0.5, 0.07 + 0.05 * rand(), [1, 0.65, 0.15], 18);
  }
}
