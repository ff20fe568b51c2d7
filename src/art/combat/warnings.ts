/*
 * Shows where a blow will land and how soon. A round, cone or line warning takes a slot from one
 * of two pools, stamps it with the next number of a counter they share, and hands its caller a
 * function that ends it early. From then on stepWarnings grows the fill and pulses the edge until
 * the slot runs out and is hidden.
 */
import type { BufferGeometry } from 'three';
import type { Place } from './attacks';
import type { EffectsEngine } from './engine';
import { arcGeometries } from './kit';
import { each, type ShapeWarning, type Slot, take, type Warning } from './slots';

/** Marks on the ground that fill up until the blow lands. */

function hide(slot: Warning): void {
  slot.t = 1;
  slot.m.visible = slot.edge.visible = false;
  if ('bg' in slot) (slot as ShapeWarning).bg.visible = false;
}

/** Ends this warning, but none that came after it. */
const canceller = (slot: Warning, id: number) => (): void => {
  // Slots are used again, so a late call may meet a newer warning in this one; its number then
  // differs and it stays.
  if (slot.id === id) hide(slot);
};

export function warn(fx: EffectsEngine, x: number, z: number, r: number, dur: number, tone = 0xff3020): () => void {
  const slot = take(fx.shapes.warns);
  const id = ++fx.shapes.warnId;
  Object.assign(slot, { id, r, dur: Math.max(0.1, dur) });
  for (const mesh of [slot.m, slot.edge]) {
    mesh.visible = true;
    mesh.position.set(x, 0.07, z);
    mesh.material.color.set(tone);
  }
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

function warnShape(fx: EffectsEngine, x: number, z: number, area: Area, dur: number, tone: number): () => void {
  const { cone, yaw, len, width, fill, edge } = area;
  const slot = take(fx.shapes.warnS);
  const id = ++fx.shapes.warnId;
  // `r` serves only the test for being on screen, so the longer side will do.
  Object.assign(slot, { id, cone, len, width, r: Math.max(len, width), dur: Math.max(0.1, dur) });
  slot.m.geometry = slot.bg.geometry = fill;
  slot.edge.geometry = edge;
  for (const mesh of [slot.m, slot.bg, slot.edge]) {
    mesh.visible = true;
    mesh.position.set(x, 0.07, z);
    mesh.rotation.y = yaw;
    mesh.material.color.set(tone);
    // Background and edge keep this full size; growFill then shrinks the fill alone.
    mesh.scale.set(len, cone ? len : 1, cone ? len : width);
  }
  growFill(slot, 0);
  return canceller(slot, id);
}

/**
 * A cone grows evenly from its tip, a line only in length, at full width from the start.
 */
function growFill({ m, cone, len, width }: ShapeWarning, p: number): void {
  const grown = Math.max(0.01, len * p);
  m.scale.set(grown, cone ? grown : 1, cone ? grown : width);
}

interface Alarm {
  /** Seconds until the blow. */
  readonly dur: number;
  readonly tone: number;
}

interface ConeWarning extends Alarm {
  readonly yaw: number;
  readonly len: number;
  /** Half its angle. */
  readonly half: number;
}

export function warnCone(fx: EffectsEngine, { x, z }: Place, { yaw, len, half, dur, tone }: ConeWarning) {
  const [fill, edge] = arcGeometries(half);
  return warnShape(fx, x, z, { cone: true, yaw, len, width: 1, fill, edge }, dur, tone);
}

export function warnLine(
  fx: EffectsEngine,
  from: Place,
  to: Place,
  { width, dur, tone }: Alarm & { readonly width: number },
) {
  const [fill, edge] = fx.shapes.line;
  const len = Math.hypot(to.x - from.x, to.z - from.z) || 0.01;
  // A turn about y takes +x toward -z, hence the swapped z: a target straight along +z gives -90
  // degrees.
  const yaw = Math.atan2(from.z - to.z, to.x - from.x);
  return warnShape(fx, from.x, from.z, { cone: false, yaw, len, width, fill, edge }, dur, tone);
}

export function stepWarnings(fx: EffectsEngine, dt: number): void {
  // `t` is the share that has passed, so `t * dur` is seconds: the edge beats about 2.9 times a
  // second, however long the warning lasts.
  const pulse = ({ t, dur }: Slot) => 0.5 + 0.5 * Math.sin(18 * t * dur);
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
