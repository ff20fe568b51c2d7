import { polarPoint } from '../../core/map/layout';
import { type Act, begin, type Person, setPose } from './folk';
import type { TownsFolk } from './townsfolk';

/** Townsfolk who dance in a ring around the festival's fire. */

/** Before the castle's steps, clear of the roads. */
export const FESTIVE_FIRE = polarPoint(7.4, 74);

const RING_R = 1.55;
const MOST = 9;
/** The whole ring sways to and fro, so many radians each way. */
const SWAY = 0.3;
const BEAT = 6.5;

const angleOf = (slot: number): number => (slot * Math.PI * 2) / MOST;

export function startDance(town: TownsFolk, who: Person): boolean {
  const taken = new Set(town.folk.map(({ act }) => (act?.k === 'dance' ? act.slot : -1)));
  const slot = Array.from({ length: MOST }, (_, i) => i).find((i) => !taken.has(i));
  if (slot === undefined) return false;
  const [fx, fz] = FESTIVE_FIRE;
  const angle = angleOf(slot);
  const [x, z] = [fx + RING_R * Math.cos(angle), fz + RING_R * Math.sin(angle)];
  const act = begin(who, 'dance', { x, z, yaw: Math.atan2(z - fz, fx - x) }, 25 + 20 * town.rng());
  act.slot = slot;
  return true;
}

/** His face to the fire, with a hop and an arm up on every beat. */
export function dancePose({ crowd, t }: TownsFolk, who: Person, act: Act, dt: number): void {
  const [fx, fz] = FESTIVE_FIRE;
  // He falls in with the others little by little.
  act.say = Math.min(1, act.say + dt / 2);
  const angle = angleOf(act.slot) + SWAY * act.say * Math.sin(t);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  act.x = who.x = fx + RING_R * cos;
  act.z = who.z = fz + RING_R * sin;
  const beat = BEAT * t + who.phase;
  const hop = Math.abs(Math.sin(beat));
  const yaw = Math.atan2(sin, -cos) + 0.35 * Math.sin(beat / 2);
  const arms = 1.2 + 0.5 * Math.sin(beat);
  setPose(crowd, who, 0, arms, 2.4 - arms, Math.sin(beat), 0.08 * Math.sin(beat), 0, yaw);
  crowd.place(who.body, who.x, 0.14 * hop, who.z, yaw, who.size, 0.08 * Math.sin(beat), 0);
}
