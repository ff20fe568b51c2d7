/*
 * Draws the short shows of a fight: plain blows, deaths and the charge before a skill. For a blow,
 * the class picks the look, the places go into shared vectors, and the painter of the weapon
 * family draws it and answers in how many seconds it strikes. As vectors and stroke are shared,
 * plainBlow has to fill them before it calls a painter. Kills reuse two of these vectors, while
 * wind-ups make their own. Whatever is drawn also asks the director to keep the pools running for
 * a while.
 */
import { Vector3 } from 'three';
import { WHITE } from '../../core/color';
import type { Skill } from '../../core/tables/skills';
import { SHAPE } from '../effects/ids';
import { randomIn, UP } from '../effects/points';
import type { VFXSystem } from '../effects/system';
import type { Theme } from '../effects/types';
import { mixColor } from '../models/buildings/kit/color';
import type { HeroCast, HeroEffects } from './hero';
import type { EffectModule } from './module';
import type { WeaponFamily } from './recipes/types';
import { relicRadius } from './relic';
import {
  BEAM_GLOW_OPTS,
  CLASS_BY_COLOR,
  CLASS_FX_STYLE,
  HEAVY_DUST_OPTS,
  KILL_CHAIN_GAP,
  KILL_DUST_OPTS,
  KILL_GLOW_OPTS,
  KILL_SPARK_OPTS,
  SHOT_GLOW_OPTS,
} from './tables';
import { cachedPreset, particlePreset } from './vocab';

/** What happens many times a minute: plain attacks, kills, and the gathering of strength before a skill. */

/** Seconds until most blows land. */
const QUICK = 0.08;

/** A hero's plain attack as its view knows it. */
export interface PlainBlow {
  readonly cls: string;
  /** Tells the class where nobody knows it. */
  readonly color?: number | undefined;
  readonly x: number;
  readonly z: number;
  readonly tx: number;
  readonly tz: number;
  /** Height of whom it strikes. */
  readonly high: number;
  readonly crit?: boolean;
  /** Tip of the weapon. */
  readonly tip?: Vector3 | undefined;
}

/** The blow that is being drawn; there is one at a time, so its places are used again. */
interface Stroke {
  v: VFXSystem;
  P: EffectModule;
  th: Theme;
  U: number;
  crit: boolean;
  /** Size of its impact. */
  size: number;
}

/**
 * Nothing in these places outlasts a call: plainBlow rewrites most of them, the painters fill side
 * and centre, and kills overwrite ground and centre.
 */
const from = new Vector3();
const target = new Vector3();
const dir = new Vector3();
const side = new Vector3();
const centre = new Vector3();
const muzzle = new Vector3();
const ground = new Vector3();

/**
 * Reads the shared target and dir, so it holds only once plainBlow has set them.
 */
const impactAt = ({ v, P, th }: Stroke, size: number, delay: number, onGround = false): void =>
  P.impact(v, target, onGround ? ground : null, th, { size, delay, dir });

/**
 * Returns centre itself, not a copy: the next call moves a place that was got earlier.
 */
const before = (U: number, high: number): Vector3 =>
  centre
    .copy(from)
    .addScaledVector(UP, high * U)
    .addScaledVector(dir, 0.4 * U);

/**
 * The normal lies crosswise to the attack and almost level, so the arc stands upright, with a
 * small random tilt. No other family gives its impact the ground.
 */
function heavy(stroke: Stroke): number {
  const { v, P, th, U, crit, size } = stroke;
  const normal = side.set(-dir.z, randomIn(-0.25, 0.25), dir.x).normalize();
  const arc = { normal, toward: UP, radius: 1.2, arc: 2.2, width: 0.46, duration: 0.22, color: th.core };
  v.slash(before(U, 0.95), arc);
  impactAt(stroke, 1.15 * size, 0.12, true);
  v.burst(P.DUST, ground, v.n(crit ? 6 : 3), HEAVY_DUST_OPTS);
  return 0.12;
}

/**
 * UP is turned about the line of attack by at most 0.6 radians either way, so the cut runs more
 * level than upright and varies from blow to blow.
 */
function blade(stroke: Stroke): number {
  const { v, th, U, size } = stroke;
  const normal = side.copy(UP).applyAxisAngle(dir, randomIn(-0.6, 0.6));
  const arc = { normal, toward: dir, radius: 1.1, arc: 2.4, width: 0.36, duration: 0.2, color: th.core };
  v.slash(before(U, 0.85), arc);
  impactAt(stroke, size, QUICK);
  return QUICK;
}

function agile(stroke: Stroke): number {
  const { v, th, U, size } = stroke;
  before(U, 0.85);
  // Two crossed cuts, 0.07 s apart. Their impacts come at 0.05 and 0.12 s, and the answer is the
  // time of the second.
  for (let i = 0; i < 2; i++) {
    const normal = side.copy(UP).applyAxisAngle(dir, i ? -0.7 : 0.7);
    const arc = { normal, toward: dir, radius: 0.9, arc: 2, width: 0.24, duration: 0.12, intensity: 1.2 };
    v.slash(centre, { ...arc, delay: 0.07 * i, color: i ? th.edge : th.core });
    impactAt(stroke, 0.8 * size, 0.05 + 0.07 * i);
  }
  return 0.12;
}

function arrow(stroke: Stroke, dart = false): number {
  const { v, th, size } = stroke;
  const trails = [{ width: dart ? 0.07 : 0.1, length: 0.06, color: th.core, intensity: 0.8 }];
  const look = dart ? { arc: 0.12, scale: 0.55, tint: 0xe8fff4 } : { arc: 0.25, scale: 0.85, tint: WHITE };
  // The pool works out the flight, so the arrow has to be shot before its impact can be timed.
  const lands = v.shoot('arrow', muzzle, target, { ...look, speed: 26, trails });
  impactAt(stroke, size, lands);
  return lands;
}

function shot(stroke: Stroke): number {
  const { v, P, th, U, size } = stroke;
  // Flight at 70 hero units a second: with U = 1, a target 14 away is hit after 0.2 s. Trail and
  // impact share this time, so the hit comes as the trail ends.
  const lands = muzzle.distanceTo(target) / (70 * U);
  v.burst(th.glow, muzzle, 1, SHOT_GLOW_OPTS);
  v.burst(th.spark, muzzle, v.n(4), { dir, speed: [3, 6], spread: 0.5 });
  v.burst(P.DUST, muzzle, v.n(2), { dir, speed: [0.3, 0.8], spread: 0.6, sizeMul: 0.4 });
  v.trail(muzzle, target, { duration: lands, length: 0.35, width: 0.07, color: th.core, intensity: 1.4 });
  impactAt(stroke, size, lands);
  return lands;
}

function beam(stroke: Stroke): number {
  const { v, th, size } = stroke;
  v.trail(muzzle, target, { duration: 0.05, length: 0.8, width: 0.12, color: th.edge, intensity: 1.6 });
  v.burst(th.glow, muzzle, 1, BEAM_GLOW_OPTS);
  impactAt(stroke, size, 0.05);
  return 0.05;
}

function wave(stroke: Stroke): number {
  const { v, th, U, size } = stroke;
  const lands = muzzle.distanceTo(target) / (20 * U);
  v.line(th.ring, muzzle, target, 3, { t0: 0, t1: lands, sizeMul: 0.45 });
  impactAt(stroke, size, lands);
  return lands;
}

function orb(stroke: Stroke): number {
  const { v, th, U, size } = stroke;
  // Slower than shot and wave: with U = 1, 9 units take 0.5 s.
  const lands = muzzle.distanceTo(target) / (18 * U);
  // The caster's colour around a bright core: orbs are told apart by nothing else.
  v.trail(muzzle, target, { duration: lands, length: 0.3, width: 0.36, color: th.edge, intensity: 1.4 });
  v.trail(muzzle, target, { duration: lands, length: 0.18, width: 0.14, color: th.core, intensity: 1.3 });
  v.line(th.mote, muzzle, target, v.n(5), { t0: 0, t1: lands, radius: 0.08, sizeMul: 0.8 });
  impactAt(stroke, 1.1 * size, lands);
  return lands;
}

function bolt(stroke: Stroke): number {
  const { v, th, size } = stroke;
  v.bolt(muzzle, target, { color: th.edge, width: 0.14, amp: 0.25 });
  impactAt(stroke, size, 0.02);
  return QUICK;
}

/**
 * Every painter answers the seconds until its blow lands. Arrow and dart share one painter and
 * differ by a flag.
 */
const FAMILIES: Readonly<Record<WeaponFamily, (stroke: Stroke) => number>> = {
  blade,
  heavy,
  agile,
  arrow: (stroke) => arrow(stroke),
  dart: (stroke) => arrow(stroke, true),
  shot,
  beam,
  wave,
  orb,
  bolt,
};

/**
 * Refilled for each blow instead of made anew; it is complete only after plainBlow has assigned to
 * it.
 */
const stroke: Partial<Stroke> = {};

/** Answers in how many seconds it lands; null when it has no show. */
export function plainBlow(fx: HeroEffects, blow: PlainBlow): number | null {
  const { vfx: v, P, U } = fx;
  // A colour that is found in the map wins over the class that the blow names.
  const style = CLASS_FX_STYLE[CLASS_BY_COLOR.get(blow.color ?? -1) || blow.cls];
  const th = style && fx.theme(style.light, style.dark);
  // Null makes HeroEffects.basic answer false, which leaves the blow to the caller.
  if (!v || !P || !th) return null;
  const { x, z, tx, tz, high, crit = false, tip } = blow;
  from.set(x, 0, z);
  ground.set(tx, 0, tz);
  // Aims at 0.7 of the height but not below 0.9: a height of 2 gives 1.4, a height of 1 gives 0.9.
  target.set(tx, Math.max(0.9, 0.7 * high), tz);
  dir.set(tx - x, 0, tz - z);
  // On the same spot there is no direction to normalize, and the arcs are built on dir, so a fixed
  // one steps in.
  if (dir.lengthSq() < 1e-6) dir.set(1, 0, 0);
  else dir.normalize();
  // Out of sight nothing is drawn, yet the blow counts as handled. The time is an estimate at 22 a
  // second: 11 away gives 0.5 s.
  if (!v.isVisibleSegment(from, target, 3)) return Math.hypot(tx - x, tz - z) / 22;
  if (tip) muzzle.copy(tip);
  else
    muzzle
      .copy(from)
      .addScaledVector(UP, 1.1 * U)
      .addScaledVector(dir, 0.35 * U);
  const now = Object.assign(stroke, { v, P, th, U, crit, size: crit ? 0.75 : 0.45 });
  const lands = FAMILIES[style.family](now);
  if (crit) v.burst(th.star, target, v.n(2), { speed: [0.5, 1.5], delay: lands, sizeMul: 0.8 });
  fx.keep(lands + 0.6);
  return lands;
}

// Kills

const paler = (fx: HeroEffects, color: number, share: number): Theme | null =>
  fx.theme(mixColor(color, WHITE, share), color);

function smallKill(fx: HeroEffects, v: VFXSystem, P: EffectModule, th: Theme): void {
  const heart = centre.copy(ground).setY(0.5 * fx.U);
  v.burst(th.glow, heart, 1, KILL_GLOW_OPTS);
  v.burst(th.spark, heart, v.n(6), KILL_SPARK_OPTS);
  v.burst(P.DUST, ground, v.n(3), KILL_DUST_OPTS);
  v.decal(P.DECAL.SHOCKWAVE, ground, { r0: 0.2, r1: 1.1, duration: 0.35, color: th.edge, alpha: 0.5 });
  fx.keep(0.8);
}

function greatKill(v: VFXSystem, P: EffectModule, th: Theme, color: number, size: number): void {
  // Grows with the creature up to a limit: size 1 gives 1.8, and from size 4 on it stays at 3.
  const c = Math.min(3, 1.4 + 0.4 * size);
  P.impact(v, centre.copy(ground).setY(1.4 * c), ground, th, { size: c });
  v.decal(P.DECAL.SHOCKWAVE, ground, { r0: 0.4, r1: 2.5 * c, duration: 0.6, color: th.edge, alpha: 0.8 });
  v.decal(P.DECAL.SCORCH, ground, { r0: 1.2 * c, r1: 1.5 * c, duration: 2.5, color, alpha: 0.6 });
  v.burst(P.DEBRIS, ground, v.n(10), { dir: UP, spread: 1.1, speed: [4, 8] });
  P.dustRing(v, ground, { size: c });
}

/** A creature falls; of several at once only the first gets its whole show. */
export function drawKill(fx: HeroEffects, x: number, z: number, color: number, big: boolean, size: number): boolean {
  const { vfx: v, P, U } = fx;
  if (!v || !P) return false;
  ground.set(x, 0, z);
  // True although nothing is drawn: the caller need not draw an unseen death either.
  if (!v.isVisible(ground, (big ? 6 : 3) * U)) return true;
  const th = paler(fx, color, big ? 0.6 : 0.5);
  if (!th) return false;
  // Only a full show moves lastKill, so a long series gets a full one again once the gap has
  // passed. Big creatures skip this check but still set the mark for the small ones after them.
  if (!big && v.time - fx.lastKill < KILL_CHAIN_GAP) {
    smallKill(fx, v, P, th);
    return true;
  }
  fx.lastKill = v.time;
  if (Object.hasOwn(v.skills, 'yaratikOlum'))
    v.cast('yaratikOlum', { from: ground, target: ground, position: ground, coins: big ? 14 : 4 });
  if (big) greatKill(v, P, th, color, size);
  fx.keep(big ? 2.6 : 1.3);
  return true;
}

// Wind-ups

const chargeGlow = ({ core, edge }: Theme) =>
  cachedPreset(`charge:${core}:${edge}`, () =>
    particlePreset(SHAPE.GLOW, edge, core, { size: 0.28, grow: 3.4, alpha: 0.3, alphaEnd: 1 }),
  );

/**
 * From world length to hero units, at least 1: an r of 6 with U = 2 gives 3.
 */
const reachOf = ({ r = 2 }: Skill, U: number): number => Math.max(1, r / U);

/** The hero gathers strength for as long as his skill takes to come. */
export function drawWindUp(fx: HeroEffects, { skill, id, x, z, tx, tz, tip }: HeroCast, seconds: number): void {
  const { vfx: v, P, U } = fx;
  const th = paler(fx, skill.color, 0.55);
  if (!v || !P || !th) return;
  const reach = reachOf(skill, U);
  const feet = new Vector3(x, 0, z);
  // A strike comes down at its target; for other kinds the caster's own place counts.
  const area = skill.k === 'strike' ? new Vector3(tx, 0, tz) : feet;
  if (!v.isVisible(feet, 6 * U) && !v.isVisible(area, (reach + 2) * U)) return;
  const hand = tip ?? new Vector3(x, 1.1 * U, z);
  v.burst(chargeGlow(th), hand, 1, { life: seconds });
  // At least two waves, or the division by waves - 1 would fail. One second gives four, starting
  // at 0, 0.23, 0.47 and 0.7 s; each takes 0.3 s, so the last arrives just as the charge ends.
  const waves = Math.max(2, Math.round(seconds / 0.25));
  for (let i = 0; i < waves; i++) {
    const delay = (i * Math.max(0, seconds - 0.3)) / (waves - 1);
    v.converge(th.inflow, hand, v.n(5), { radius: 1.3, time: 0.3, delay });
  }
  const seal = { r0: 1.1, r1: 1.25, duration: seconds + 0.15, color: th.edge, alpha: 0.7, spin: 1.5 };
  v.decal(P.DECAL.RUNE, feet, seal);
  if (skill.k === 'strike' || skill.k === 'nova') {
    v.decal(P.DECAL.AOE, area, { r1: reach, duration: seconds + 0.08, color: th.edge, alpha: 0.75 });
  }
  if (skill.anc) fx.relic()?.telegraph(skill, x, z, tx, tz, relicRadius(skill, U), seconds);
  fx.aloud('', () => v.sound('sarj', feet, 0, { gain: fx.hooks.follow() === id ? 0.55 : 0.3 }));
  fx.keep(seconds + 0.4);
}
