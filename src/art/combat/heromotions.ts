/*
 * Gives a look and sounds to a skill by choosing one of seven motions, from the skill's kind, its
 * id and the caster's family. A motion runs through once and waits for nothing: it schedules its
 * trails, bursts, decals and sounds as delays counted from the same start, then returns the delay
 * at which its first blow lands. Blow, ring, dust and landing sound share that number, so they
 * stay together when it changes. Points are built in world lengths, which is why heights and
 * speeds are multiplied by U on the way.
 */
import { Vector3 } from 'three';
import { WHITE } from '../../core/color';
import type { Skill } from '../../core/tables/skills';
import { flatDir, UP } from '../effects/points';
import type { ProjectileKind, ShootOptions, Theme } from '../effects/types';
import type { Recipe, RecipeContext } from './recipes/types';
import {
  GUARD_COLORS,
  HEAL_COLORS,
  LOBBED_SKILLS,
  MELEE_FAMILIES,
  RAGE_COLORS,
  SKY_BEAM_SKILLS,
  SKY_ROCK_SKILLS,
} from './tables';
import { cachedTheme, castOrigin, pointAt } from './vocab';

/** What skills look like that have no recipe: seven motions, chosen by what the skill does and who casts it. */

/** Light and dark of what a skill does for friends: it heals, or guards, or enrages. */
export const auraColors = ({ heal, guard }: Pick<Skill, 'heal' | 'guard'>): readonly [number, number] =>
  heal ? HEAL_COLORS : guard ? GUARD_COLORS : RAGE_COLORS;

/** Height of a point above the ground, in hero units. */
const raised = (point: Vector3, height: number): Vector3 => point.clone().addScaledVector(UP, height);

/**
 * The ring starts small at 0.3 and opens to r1, whatever the size of the skill, so callers scale
 * only r1 with R.
 */
const wave = (ctx: RecipeContext, at: Vector3, r1: number, duration: number, alpha: number, delay: number): void =>
  ctx.v.decal(ctx.P.DECAL.SHOCKWAVE, at, { r0: 0.3, r1, duration, alpha, delay, color: ctx.th.edge });

/**
 * Takes no delay, so the rune shows from the start of a motion, as a warning before the blow. The
 * theme can be given because an aura may use other colors than the skill's own.
 */
function rune(ctx: RecipeContext, at: Vector3, r0: number, r1: number, duration: number, spin: number, th = ctx.th) {
  ctx.v.decal(ctx.P.DECAL.RUNE, at, { r0, r1, duration, spin, alpha: 0.7, color: th.edge });
}

/**
 * The mark lies at the target, not at a point of choice, so only motions that land there can use
 * it.
 */
function scorch(ctx: RecipeContext, r0: number, r1: number, duration: number, alpha: number, delay: number): void {
  ctx.v.decal(ctx.P.DECAL.SCORCH, ctx.target, { r0, r1, duration, alpha, delay, color: ctx.th.edge });
}

/**
 * Does nothing unless the skill stuns, so motions can call it without asking. The height is in
 * hero units and becomes a world length here, unlike the one given to raised.
 */
function stars({ v, th, k, U }: RecipeContext, at: Vector3, height: number, delay: number): void {
  if (k.stun) v.burst(th.star, raised(at, height * U), v.n(4), { speed: [0.5, 1.5], delay });
}

// Volleys

/** What is thrown, how it flies, and how it sounds at both ends. */
interface Missile {
  readonly kind: ProjectileKind;
  readonly look: ShootOptions;
  /**
   * Sound names: this one is played at the caster when the shot starts, the next at the aim when
   * it arrives.
   */
  readonly leaves: string;
  readonly lands: string;
}

/**
 * Null means that nothing solid flies, and volley draws a streak of light instead. Lobbed skills
 * are asked for first, so an agile hero's lobbed skill throws a bomb and not a dagger.
 */
function missileOf({ th, fam, k }: RecipeContext): Missile | null {
  if (LOBBED_SKILLS.has(k.id)) {
    const trails = [{ width: 0.25, length: 0.2, color: th.core }];
    const look = { speed: 14, arc: 1.4, scale: 0.8, pitchSpin: 8, tint: th.edge, emissive: 0.3, trails };
    return { kind: 'bomb', look, leaves: 'patlama', lands: 'atesPatlama' };
  }
  // One skill throws daggers whatever its caster's family is; otherwise the family decides.
  const dagger = k.id === 'ga_cards' || fam === 'agile';
  if (!dagger && fam !== 'arrow' && fam !== 'dart') return null;
  const trails = [{ width: 0.12, length: 0.08, color: th.edge }];
  // Daggers and arrows share one flight, but only the dagger rolls about itself.
  const look = { speed: 28, arc: 0.3, scale: 0.9, rollSpin: dagger ? 14 : 0, emissive: 0.4, tint: th.core, trails };
  return dagger
    ? { kind: 'dagger', look, leaves: 'hancerFirlat', lands: 'hancerSaplanma' }
    : { kind: 'arrow', look, leaves: 'okAtis', lands: 'okIsabet' };
}

const volley: Recipe = (ctx) => {
  const { v, P, U, th, from, face, dir, hits } = ctx;
  const hand = castOrigin(ctx);
  // One shot for each hit, from one to eight: with no hits a single shot still flies toward the
  // face point, and twelve hits show eight shots.
  const count = Math.min(8, Math.max(1, hits.length));
  const missile = missileOf(ctx);
  v.burst(th.ring, hand, 1);
  v.burst(th.glow, hand, 1, { sizeMul: 1.2 });
  // A longer volley keeps its rune longer: three shots give 0.84 and eight give 1.24, while the
  // eighth leaves at 0.49.
  rune(ctx, from, 0.9, 1.1, 0.6 + 0.08 * count, 2);
  let first = 0;
  for (let i = 0; i < count; i++) {
    const delay = 0.07 * i;
    const aim = hits[i] ?? face.clone().setY(0.9);
    // Counted from the start of the motion and not of this shot, because the impact and the sound
    // below take it as their delay.
    let lands: number;
    if (missile) lands = v.shoot(missile.kind, hand, aim, { ...missile.look, delay });
    else {
      // Light flies 22 hero units in a unit of time, so an aim 11 units away is reached after 0.5.
      const duration = hand.distanceTo(aim) / (22 * U);
      v.trail(hand, aim, { delay, duration, arc: 0.4, length: 0.3, width: 0.34, color: th.core, intensity: 1.4 });
      lands = delay + duration;
    }
    // The volley counts as landed with its first shot; later ones still play their own impacts.
    if (i === 0) first = lands;
    // Only the first impact is given a point from pointAt; the others pass null, so one volley
    // doesn't ask for up to eight of them.
    P.impact(v, aim, i === 0 ? pointAt(ctx, aim, 0) : null, th, { size: 0.8, delay: lands, dir });
    v.sound(missile?.leaves ?? 'buyuParilti', from, delay, { gain: 0.6 });
    v.sound(missile?.lands ?? 'buyuIsabet', aim, lands, { gain: 0.6 });
  }
  return first;
};

// Strikes

const lunge: Recipe = (ctx) => {
  const { v, P, U, R, th, from, target, lite, voice } = ctx;
  const lands = 0.13;
  const way = flatDir(from, target);
  const heart = raised(target, 0.9 * U);
  // The streak lasts exactly until the blow, so it reaches the target as the impact starts.
  const dash = { duration: lands, length: 0.15, width: 0.55, color: th.edge, intensity: 1.2 };
  v.trail(raised(from, 0.9 * U), heart, dash);
  if (!lite) {
    // Square to the way on the ground, then tilted up: a way of (1, 0, 0) gives about (0, 0.37,
    // 0.93), so this slash stands nearly upright along the lunge.
    const normal = new Vector3(-way.z, 0.4, way.x).normalize();
    const up = { normal, toward: UP, radius: 1.5, arc: 2.8, width: 0.55, delay: 0.078, duration: 0.24 };
    v.slash(heart, { ...up, color: WHITE, intensity: 1.5 });
  }
  // The second slash lies flat and opens with the blow, while the upright one began earlier, at
  // 0.078, together with its swing sound.
  const across = { normal: UP, toward: way, radius: 1.3, arc: 2.6, width: 0.45, delay: lands, duration: 0.26 };
  v.slash(heart, { ...across, color: th.core, intensity: 1.2 });
  P.impact(v, heart, target, th, { size: 1.1, delay: lands });
  wave(ctx, target, R, 0.45, 0.85, lands);
  if (!lite) P.dustRing(v, target, { size: 0.9, delay: lands });
  stars(ctx, heart, 0.5, 0.18);
  v.sound(`hiya${voice}`, from, 0, { gain: 0.7 });
  v.sound('atilma', from);
  v.sound('savurmaAgir', target, 0.078);
  v.sound('vurusAgir', target, lands);
  if (R > 2.5) v.sound('sokDalgasi', target, 0.15, { gain: 0.6 });
  return lands;
};

/**
 * A bomb or a ball of light flies to the target; from the landing on both share the same impact,
 * so each branch has to set the landing time first.
 */
const lob: Recipe = (ctx) => {
  const { v, P, U, R, th, from, target, lite, k } = ctx;
  const hand = castOrigin(ctx, 1.15);
  const aim = raised(target, 0.25 * U);
  const bomb = LOBBED_SKILLS.has(k.id);
  let lands: number;
  if (bomb) {
    const trails = [{ width: 0.3, length: 0.25, color: th.core }];
    const look = { speed: 12, arc: 1.8, scale: 1.3, pitchSpin: 7, tint: th.edge, emissive: 0.35, trails };
    lands = v.shoot('bomb', hand, aim, look);
  } else {
    // At 16 hero units in a unit of time, 8 units take 0.5; 3.2 units would take 0.2 and are held
    // at 0.3, so that a close throw can still be seen.
    lands = Math.max(0.3, hand.distanceTo(aim) / (16 * U));
    // Both trails share duration and arc, which keeps the white core inside the colored one all
    // the way.
    const way = { duration: lands, arc: 1.6 };
    v.trail(hand, aim, { ...way, length: 0.35, width: 0.6, color: th.core, intensity: 1.5 });
    v.trail(hand, aim, { ...way, length: 0.12, width: 0.25, color: WHITE, intensity: 1.2 });
    v.converge(th.inflow, hand, v.n(10), { radius: 0.9, time: 0.15 });
  }
  if (!lite) {
    // The marked area shows from the throw until 0.4 after the landing.
    const area = { r0: 0.9 * R, r1: R, duration: lands + 0.4, color: th.edge, alpha: 0.45 };
    v.decal(P.DECAL.AOE, target, area);
    P.dustRing(v, target, { size: Math.min(1.6, 0.6 + 0.3 * R), delay: lands });
  }
  P.impact(v, aim, target, th, { size: 1.3, delay: lands });
  v.burst(th.spark, aim, v.n(lite ? 6 : 16), { speed: [4, 9], up: 2.5, delay: lands });
  wave(ctx, target, 1.1 * R, 0.5, lite ? 0.5 : 0.85, lands);
  v.sound(bomb ? 'fitil' : 'atesTopu', from, 0, { gain: 0.7 });
  v.sound(bomb ? 'atesPatlama' : 'patlama', target, lands);
  return lands;
};

const skyRock: Recipe = (ctx) => {
  const { v, P, U, R, th, from, target } = ctx;
  // The rock's delay of 0.15 plus its fall of 0.5. Change them together, or the blast parts from
  // the rock.
  const lands = 0.65;
  rune(ctx, target, 0.8 * R, R, 0.75, 3);
  // Starts 14 hero units up and 4 back toward the caster, so the rock comes down slanting, away
  // from him.
  const start = raised(target, 14 * U).addScaledVector(flatDir(from, target), -4 * U);
  const aim = raised(target, 0.3 * U);
  const trails = [
    { width: 1, length: 0.45, color: th.core, intensity: 1.6 },
    { width: 0.4, length: 0.6, color: WHITE, intensity: 1.2 },
  ];
  const rock = { delay: 0.15, duration: 0.5, scale: 2.4, pitchSpin: 5, tint: th.edge, emissive: 0.8, trails };
  v.shoot('bomb', start, aim, rock);
  v.burst(th.glow, aim, 1, { sizeMul: 3.2, delay: lands });
  v.burst(th.spark, aim, v.n(32), { speed: [6, 13], up: 3, delay: lands });
  v.burst(th.star, aim, v.n(4), { speed: [1, 3], sizeMul: 1.4, delay: lands });
  v.burst(P.DEBRIS, aim, v.n(10), { dir: UP, spread: 1, speed: [4, 8], delay: lands });
  scorch(ctx, 0.6 * R, 0.75 * R, 2.6, 0.75, lands);
  wave(ctx, target, 1.25 * R, 0.55, 0.9, lands);
  P.dustRing(v, target, { size: Math.min(2, 0.8 + 0.25 * R), delay: lands });
  v.sound('atesTopu', target, 0.05);
  v.sound('atesPatlama', target, lands);
  v.sound('sokDalgasi', target, lands + 0.03, { gain: 0.8 });
  return lands;
};

const skyBeam: Recipe = (ctx) => {
  const { v, P, U, R, th, target, lite, k } = ctx;
  // The beam's delay of 0.16 plus its fall of 0.06, so these three numbers belong together.
  const lands = 0.22;
  const storm = k.id === 'sh_storm';
  rune(ctx, target, 0.7 * R, 0.9 * R, 0.72, -3);
  const [high, low] = [raised(target, 16 * U), raised(target, 0.1 * U)];
  const fall = { delay: 0.16, duration: 0.06, length: 1, intensity: 2 };
  v.trail(high, low, { ...fall, width: storm ? 0.35 : lite ? 0.6 : 1.1, color: th.core });
  v.trail(high, low, { ...fall, width: 0.25, color: WHITE });
  P.impact(v, raised(target, 0.8 * U), target, th, { size: 1.4, delay: lands });
  const motes = { radius: 0.5 * R, up: 2, jitter: 0.3, delay: lands };
  v.burst(th.mote, target, v.n(lite ? 5 : 14), motes);
  wave(ctx, target, 1.1 * R, 0.5, lite ? 0.5 : 0.85, lands);
  if (!lite) scorch(ctx, 0.4 * R, 0.5 * R, 1.6, 0.5, lands);
  // This skill has a thin bolt and thunder, and returns here so that the usual beam sounds don't
  // play as well.
  if (storm) {
    v.sound('simsek', target, lands);
    v.sound('gokGurultusu', target, lands + 0.1, { gain: 0.7 });
    return lands;
  }
  v.sound('runAktif', target, 0, { gain: 0.6 });
  v.sound('buyuIsabet', target, lands);
  v.sound('sokDalgasi', target, lands + 0.02, { gain: 0.6 });
  return lands;
};

// Around the caster

const nova: Recipe = (ctx) => {
  const { v, P, U, R, th, from, voice } = ctx;
  const lands = 0.12;
  const heart = raised(from, 0.8 * U);
  // The inflow takes as long as the wait for the blow, so it has gathered when the glow bursts.
  v.converge(th.inflow, heart, v.n(12), { radius: 1.4, time: lands });
  v.burst(th.glow, heart, 1, { delay: lands, sizeMul: 2.2 });
  // Almost a full circle, 342 degrees. The radius follows R up to about 4.27 and then stays at
  // 3.2, while the wave below goes on growing.
  const ring = { normal: UP, radius: Math.min(0.75 * R, 3.2), arc: 1.9 * Math.PI, width: 0.6, growth: 0.4 };
  v.slash(raised(from, 0.5 * U), { ...ring, delay: lands, duration: 0.32, color: th.core, intensity: 1.3 });
  wave(ctx, from, R, 0.5, 0.9, lands);
  rune(ctx, from, 0.5 * R, 0.6 * R, 0.9, 2.5);
  const sparks = { flat: true, speed: [5, 10], up: 1, delay: lands } as const;
  v.burst(th.spark, heart, v.n(14 + Math.round(2 * R)), sparks);
  P.dustRing(v, from, { size: Math.min(1.8, 0.5 + 0.25 * R), delay: lands });
  stars(ctx, from, 1.6, 0.17);
  v.sound(`hah${voice}`, from, 0, { gain: 0.6 });
  v.sound('runAktif', from, 0, { gain: 0.6 });
  v.sound('sokDalgasi', from, lands);
  return lands;
};

const aura: Recipe = (ctx) => {
  const { v, U, from, k } = ctx;
  const lands = 0.4;
  // Without this question a skill that does none of the three would get the rage colors, the last
  // choice of auraColors. One that both heals and guards gets the heal colors.
  const th: Theme = k.heal || k.guard || k.rage ? cachedTheme(ctx, ...auraColors(k)) : ctx.th;
  const heart = raised(from, 0.8 * U);
  rune(ctx, from, 1.2, 1.5, 1.2, 2, th);
  v.converge(th.inflow, heart, v.n(16), { radius: 1.8, time: lands });
  v.burst(th.glow, heart, 1, { delay: lands, sizeMul: 2 });
  const motes = { radius: 0.7, up: 1.5, speed: [0.2, 0.8], jitter: 0.5, delay: 0.2 } as const;
  v.burst(th.mote, from, v.n(14), motes);
  v.sound('buyuParilti', from, 0, { gain: 0.7 });
  v.sound('runAktif', from, 0.2, { gain: 0.6 });
  return lands;
};

export const playMotion: Recipe = (ctx) => {
  const { k, fam } = ctx;
  if (k.k === 'volley') return volley(ctx);
  if (k.k === 'nova') return nova(ctx);
  // Any kind that isn't volley, nova or strike ends as an aura, so a new kind needs its own line
  // above this one.
  if (k.k !== 'strike') return aura(ctx);
  // The sky sets are asked before the family, or a melee hero's sky skill would become a lunge.
  if (SKY_ROCK_SKILLS.has(k.id)) return skyRock(ctx);
  if (SKY_BEAM_SKILLS.has(k.id)) return skyBeam(ctx);
  return MELEE_FAMILIES.has(fam) ? lunge(ctx) : lob(ctx);
};
