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

function inCircle({ x, z, rad, walk }: ShowFighter, cx: number, cz: number, r: number): Danger | null {
  const [dx, dz] = [x - cx, z - cz];
  const d = Math.hypot(dx, dz);
  if (d > r + rad) return null;
  const need = r + rad + BEYOND - d;
  return d < 1e-4 ? [Math.cos(walk), Math.sin(walk), need] : [dx / d, dz / d, need];
}

/** `widen` is what a cone gains on each side with every metre. */
function inBand(
  { x, z, rad }: ShowFighter,
  ox: number,
  oz: number,
  { ang, len }: BossBrain,
  half: number,
  widen = 0,
): Danger | null {
  const [fx, fz] = [Math.cos(ang), -Math.sin(ang)];
  const [dx, dz] = [x - ox, z - oz];
  const d = dx * fx + dz * fz;
  const across = dz * fx - dx * fz;
  const wide = half + Math.max(0, d) * widen;
  if (d < -rad || d > len + rad || Math.abs(across) > wide + rad) return null;
  const side = across < 0 ? -1 : 1;
  return [-fz * side, fx * side, wide + rad + BEYOND - Math.abs(across)];
}

/** Null for whom the running move can't hit. */
export function danger(brain: BossBrain, fighter: ShowFighter): Danger | null {
  const { k, cx, cz, x0, z0, r, half, pts } = brain;
  switch (k) {
    case null:
    case 'strike':
    case 'roar':
      return null;
    case 'breath':
      return inBand(fighter, cx, cz, brain, 0.5, Math.tan(half));
    case 'spikes':
      return inBand(fighter, cx, cz, brain, r);
    case 'swoop':
      return inBand(fighter, x0, z0, brain, r);
    case 'charge':
      return inBand(fighter, x0, z0, brain, 0.6 * r) ?? inCircle(fighter, cx, cz, r);
    case 'rain':
      for (const point of pts) {
        const found = inCircle(fighter, point.x, point.z, r);
        if (found) return found;
      }
      return null;
    default:
      return inCircle(fighter, cx, cz, r);
  }
}

const busy = ({ fixed, down, kn, dg, mech, pl }: ShowFighter): boolean =>
  fixed || down || mech || Boolean(kn || dg || pl);

/** Bystanders leap aside; those whom the record has struck stay. */
export function dodge(show: BattleShow, brain: BossBrain): void {
  const { k, pend, at } = brain;
  if (!show.bfx || k === 'strike' || k === 'roar') return;
  const struck = new Set(pend.map(({ b }) => b));
  let n = 0;
  for (const fighter of foes(show, brain.side)) {
    if (struck.has(fighter) || busy(fighter)) continue;
    const way = danger(brain, fighter);
    if (!way) continue;
    const delay = FIRST + SPREAD * ((0.37 * n++ + 3.1 * fighter.sp) % 1);
    if (delay + TIME > at - MARGIN) continue;
    const [ex, ez, need] = way;
    fighter.dg = { t: -delay, ex, ez, need: Math.min(FARTHEST, need), x0: fighter.x, z0: fighter.z };
  }
}

function resetPose({ body, by }: ShowFighter): void {
  body.rotation.x = body.rotation.z = 0;
  body.scale.y = Math.abs(body.scale.x);
  body.position.y = by;
}

/** One frame of a leap; true while it moves the fighter. */
export function dodgeStep(show: BattleShow, fighter: ShowFighter, dt: number): boolean {
  const { dg, body, g, face } = fighter;
  if (!dg) return false;
  if (fighter.kn || fighter.fall > 0) {
    fighter.dg = null;
    return false;
  }
  const before = dg.t;
  dg.t += dt;
  if (dg.t < 0) return false;
  if (before < 0) {
    dg.x0 = fighter.x;
    dg.z0 = fighter.z;
    show.fx.dust(fighter.x, fighter.z, 0.35, undefined, 5);
  }
  const i = Math.min(1, dg.t / TIME);
  const far = dg.need * (1 - (1 - i) ** 2);
  const hop = 0.55 * Math.sin(Math.PI * i);
  fighter.x = dg.x0 + dg.ex * far;
  fighter.z = dg.z0 + dg.ez * far;
  g.position.set(fighter.x, 0.12 + hop, fighter.z);
  const sideways = dg.ex * Math.sin(face) + dg.ez * Math.cos(face);
  body.rotation.x = -0.45 * sideways * hop;
  body.rotation.z = 0.15 * hop;
  body.scale.y = Math.abs(body.scale.x) * (1 + 0.12 * Math.sin(2 * Math.PI * i) * (1 - i));
  if (i < 1) return true;
  fighter.dg = null;
  resetPose(fighter);
  show.fx.dust(fighter.x, fighter.z, 0.4, undefined, 6);
  return true;
}
