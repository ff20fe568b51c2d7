/*
 * Moves bystanders out of the area a boss is about to hit. `dodge` asks `danger` for a way out for
 * each foe who is free to move and stores it in `fighter.dodging`, with a negative clock that
 * stands for the wait before the leap. `dodgeStep` then advances that clock frame by frame,
 * carries the fighter along the stored way and clears the field on landing, which makes him free
 * to dodge again.
 */
import { foes } from './fighters';
import type { BattleShow } from './show';
import type { BossBrain, ShowFighter } from './types';

/** Who stands where a boss is about to strike, and how he gets out of the way. */

/** The way out, and how far it is. */
type Danger = readonly [ex: number, ez: number, need: number];

const TIME = 0.34;
const MARGIN = 0.03;
const FIRST = 0.08;
const SPREAD = 0.22;
const FARTHEST = 6;
const BEYOND = 0.6;

function inCircle({ x, z, radius, walk }: ShowFighter, cx: number, cz: number, r: number): Danger | null {
  const [dx, dz] = [x - cx, z - cz];
  const d = Math.hypot(dx, dz);
  if (d > r + radius) return null;
  // Takes him BEYOND clear of the edge: with r 3, radius 0.5 and d 2 he goes 2.1 and ends 4.1 from
  // the centre.
  const need = r + radius + BEYOND - d;
  // At the very centre there is no direction to normalise, so his walking angle supplies one.
  return d < 1e-4 ? [Math.cos(walk), Math.sin(walk), need] : [dx / d, dz / d, need];
}

/** `widen` is what a cone gains on each side with every metre. */
function inBand(
  { x, z, radius }: ShowFighter,
  ox: number,
  oz: number,
  { heading, length }: BossBrain,
  half: number,
  widen = 0,
): Danger | null {
  const [fx, fz] = [Math.cos(heading), -Math.sin(heading)];
  const [dx, dz] = [x - ox, z - oz];
  const d = dx * fx + dz * fz;
  // Signed distance from the middle line. Its sign picks the nearer edge, and a step sideways
  // leaves `d` unchanged, so the cone's width worked out here still holds where he lands.
  const across = dz * fx - dx * fz;
  const wide = half + Math.max(0, d) * widen;
  if (d < -radius || d > length + radius || Math.abs(across) > wide + radius) return null;
  const side = across < 0 ? -1 : 1;
  return [-fz * side, fx * side, wide + radius + BEYOND - Math.abs(across)];
}

/** Null for whom the running move can't hit. */
export function danger(brain: BossBrain, fighter: ShowFighter): Danger | null {
  const { move, aimX, aimZ, fromX, fromZ, reach, halfAngle, points } = brain;
  switch (move) {
    case null:
    case 'strike':
    case 'roar':
      return null;
    case 'breath':
      return inBand(fighter, aimX, aimZ, brain, 0.5, Math.tan(halfAngle));
    case 'spikes':
      return inBand(fighter, aimX, aimZ, brain, reach);
    case 'swoop':
      return inBand(fighter, fromX, fromZ, brain, reach);
    case 'charge':
      // The lane is narrower than the circle at its end, which is tried only for those the lane
      // misses.
      return inBand(fighter, fromX, fromZ, brain, 0.6 * reach) ?? inCircle(fighter, aimX, aimZ, reach);
    case 'rain':
      for (const point of points) {
        const found = inCircle(fighter, point.x, point.z, reach);
        if (found) return found;
      }
      return null;
    default:
      return inCircle(fighter, aimX, aimZ, reach);
  }
}

const busy = ({ fixed, down, thrown, dodging, mech, dragged }: ShowFighter): boolean =>
  fixed || down || mech || Boolean(thrown || dodging || dragged);

/** Bystanders leap aside; those whom the record has struck stay. */
export function dodge(show: BattleShow, brain: BossBrain): void {
  const { move, gathered, at } = brain;
  if (!show.monsterFx || move === 'strike' || move === 'roar') return;
  const struck = new Set(gathered.map(({ foe }) => foe));
  let n = 0;
  for (const fighter of foes(show, brain.side)) {
    if (struck.has(fighter) || busy(fighter)) continue;
    const way = danger(brain, fighter);
    if (!way) continue;
    // Spreads the leaps without chance: at pace 1 the first waits about 0.10 seconds, the second
    // about 0.18.
    const delay = FIRST + SPREAD * ((0.37 * n++ + 3.1 * fighter.pace) % 1);
    // He must have landed MARGIN before the blow, or he doesn't start. Even the shortest wait
    // needs `at` to be about 0.45.
    if (delay + TIME > at - MARGIN) continue;
    const [ex, ez, need] = way;
    fighter.dodging = { t: -delay, ex, ez, need: Math.min(FARTHEST, need), x0: fighter.x, z0: fighter.z };
  }
}

function resetPose({ body, bodyY }: ShowFighter): void {
  body.rotation.x = body.rotation.z = 0;
  body.scale.y = Math.abs(body.scale.x);
  body.position.y = bodyY;
}

/** One frame of a leap; true while it moves the fighter. */
export function dodgeStep(show: BattleShow, fighter: ShowFighter, dt: number): boolean {
  const { dodging, body, root, face } = fighter;
  if (!dodging) return false;
  if (fighter.thrown || fighter.fall > 0) {
    fighter.dodging = null;
    return false;
  }
  const before = dodging.t;
  dodging.t += dt;
  if (dodging.t < 0) return false;
  // The clock crosses zero once. The start is read again then, since he may have moved while
  // waiting.
  if (before < 0) {
    dodging.x0 = fighter.x;
    dodging.z0 = fighter.z;
    show.fx.dust(fighter.x, fighter.z, 0.35, undefined, 5);
  }
  const i = Math.min(1, dodging.t / TIME);
  // Quick at first: at half time he has covered three quarters of the way.
  const far = dodging.need * (1 - (1 - i) ** 2);
  const hop = 0.55 * Math.sin(Math.PI * i);
  fighter.x = dodging.x0 + dodging.ex * far;
  fighter.z = dodging.z0 + dodging.ez * far;
  root.position.set(fighter.x, 0.12 + hop, fighter.z);
  const sideways = dodging.ex * Math.sin(face) + dodging.ez * Math.cos(face);
  body.rotation.x = -0.45 * sideways * hop;
  body.rotation.z = 0.15 * hop;
  body.scale.y = Math.abs(body.scale.x) * (1 + 0.12 * Math.sin(2 * Math.PI * i) * (1 - i));
  if (i < 1) return true;
  fighter.dodging = null;
  resetPose(fighter);
  show.fx.dust(fighter.x, fighter.z, 0.4, undefined, 6);
  // The landing frame counts too, because it has still moved him.
  return true;
}
