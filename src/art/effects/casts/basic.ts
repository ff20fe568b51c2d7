/*
 * Plays short effects for shots, blows, hits, stuns and deaths, and tells the caller when and
 * where they strike. Each function works out its places and times first, then starts particles,
 * marks and sounds if the spot is in view. The result is returned outside that check, so hits keep
 * their times even where nothing is shown. Times are in seconds from the start of the effect, and
 * the delay of an impact has to equal the time of its hit. Heights are multiplied by `vfx.unit` to
 * get lengths of the world.
 */
import { DECAL, SHAPE } from '../ids';
import { flatDir, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { DUST, impact, theme } from '../vocab';
import { faceCaster, handPoint, stunStars, toVec } from './kit';

/** Plain shots and blows, hits, stuns and the end of a creature. */

const SHOT = theme(0xfff1c9, 0xff9a3c);
const BLOW = theme(0xf4faff, 0x8fc4ff);
const HIT = theme(0xfff6e0, 0xffa24a);
const DEATH = theme(0xf0dcff, 0x8a4cff);

/**
 * The smoke and the skulls have negative gravity, the coins a positive one, so souls and gold part
 * from the same spot in opposite ways.
 */
const SOUL_SMOKE: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.7, 1.1],
  size: [0.5, 0.8],
  grow: 2,
  drag: 2.6,
  gravity: -0.9,
  spin: [-1, 1],
  color: 0xc8b0ee,
  colorEnd: 0x6a5294,
  alpha: 0.55,
  additive: 0,
};
const SOUL: ParticlePreset = {
  shape: SHAPE.SKULL,
  life: [0.7, 1],
  size: [0.26, 0.36],
  grow: 1.3,
  gravity: -2.2,
  drag: 0.8,
  rotate: false,
  color: 0xd8b8ff,
  colorEnd: 0x7a3cff,
  alpha: 0.9,
};
const COIN: ParticlePreset = {
  shape: SHAPE.DOT,
  life: [0.7, 0.95],
  size: [0.14, 0.2],
  grow: 0.8,
  gravity: 14,
  additive: 0,
  color: 0xffe066,
  colorEnd: 0xffb020,
  alphaEnd: 0.6,
};

/** A plain arrow. */
function temelAtis(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target } = options;
  const dir = flatDir(from, target);
  faceCaster(options, dir);
  const hand = handPoint(vfx, from, dir);
  const aim = toVec(target).addScaledVector(UP, 0.75 * vfx.unit);
  // Seconds of flight along the straight line: 13 units at 26 a second take 0.5. The impact, its
  // sound and the hit all wait for this, so the 26 must stay equal to the `speed` given to
  // `shoot`.
  const time = hand.distanceTo(aim) / (26 * vfx.unit);
  if (vfx.isVisibleSegment(hand, aim, 2)) {
    const trails = [{ width: 0.1, length: 0.06, color: 0xfff1c9, intensity: 0.8 }];
    vfx.shoot('arrow', hand, aim, { speed: 26, arc: 0.25, scale: 0.85, trails });
    vfx.sound('okAtis', from, 0, { gain: 0.6 });
    impact(vfx, aim, null, SHOT, { size: 0.45, dir, delay: time });
    vfx.sound('okIsabet', target, time, { gain: 0.7 });
  }
  return { duration: time, hits: [{ time, position: aim }] };
}

/** A plain blow. */
function temelVurus(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, color = 0xbfe3ff } = options;
  const dir = flatDir(from, target);
  faceCaster(options, dir);
  const aim = toVec(target).addScaledVector(UP, 0.75 * vfx.unit);
  if (vfx.isVisible(from, 3)) {
    // Tilts the plane of the swing by up to 0.6 radians, about 34 degrees, to either side, so that
    // blows in a row differ. Turning about `dir` keeps the angle between the normal and the
    // direction of the blow. The clone matters, as the turn would otherwise change the shared
    // `UP`.
    const normal = UP.clone().applyAxisAngle(dir, randomIn(-0.6, 0.6));
    const arc = { radius: 0.95, arc: 2.3, width: 0.32, duration: 0.18 };
    vfx.slash(handPoint(vfx, from, dir, 0.85), { normal, toward: dir, ...arc, color });
    vfx.sound('savurma', from, 0, { gain: 0.6 });
    // The blow lands at 0.08, while the swing of 0.18 is still under way. The sound below and the
    // returned hit repeat this number and have to change with it.
    impact(vfx, aim, null, BLOW, { size: 0.45, dir, delay: 0.08 });
    vfx.sound('kilicVurus', target, 0.08, { gain: 0.7 });
  }
  return { duration: 0.2, hits: [{ time: 0.08, position: aim }] };
}

/** A creature bursts into light and smoke; its soul leaves, its gold stays. */
function yaratikOlum(vfx: VFXSystem, { position, coins = 5 }: EffectNeeds<'position'>): EffectResult {
  // Without a view of the place even the sounds are left out; the caller still gets the duration.
  if (vfx.isVisible(position, 3)) {
    const heart = toVec(position).addScaledVector(UP, 0.6 * vfx.unit);
    vfx.burst(DEATH.glow, heart, 1, { sizeMul: 1.6 });
    vfx.burst(SOUL_SMOKE, heart, vfx.n(10), { speed: [1.5, 3.5], radius: 0.3, up: 0.5 });
    vfx.burst(DEATH.spark, heart, vfx.n(10), { speed: [3, 6], up: 2 });
    vfx.burst(DEATH.star, heart, vfx.n(2), { speed: [0.5, 1.5] });
    vfx.burst(SOUL, heart, vfx.n(4), { speed: [0.2, 0.8], radius: 0.25, jitter: 0.25 });
    vfx.burst(COIN, heart, vfx.n(coins), { dir: UP, spread: 0.7, speed: [4, 6.5] });
    vfx.decal(DECAL.SHOCKWAVE, position, { r0: 0.2, r1: 2, duration: 0.45, color: DEATH.core, alpha: 0.8 });
    vfx.decal(DECAL.SOFT, position, { r0: 1, r1: 1.4, duration: 1.2, color: 0x2a1840, alpha: 0.5 });
    vfx.sound('yaratikOlum', position);
    vfx.sound('altinlar', position, 0.25, { gain: 0.6 });
  }
  // The list of hits is empty: a death strikes nobody.
  return { duration: 1, hits: [] };
}

/** Something is hit, by whatever. */
function isabet(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { from, target } = options;
  // An attacker isn't required here. Without one `dir` stays undefined, nobody is turned, and the
  // impact gets no direction.
  const dir = from && flatDir(from, target);
  if (dir) faceCaster(options, dir);
  const aim = toVec(target).addScaledVector(UP, 0.75 * vfx.unit);
  if (vfx.isVisible(target, 2)) {
    impact(vfx, aim, target, HIT, { size: 0.9, dir });
    vfx.burst(HIT.ring, aim, 1, { sizeMul: 0.9 });
    vfx.burst(DUST, target, vfx.n(4), { flat: true, radius: 0.2, speed: [0.8, 1.6], up: 0.3, sizeMul: 0.6 });
    vfx.sound('vurusOrta', target);
  }
  // The hit counts at once, at 0, since whatever flew or swung has already arrived.
  return { duration: 0.45, hits: [{ time: 0, position: aim }] };
}

/** Somebody sees stars. */
function sersem(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { from, target, duration = 1.5, color } = options;
  if (from) faceCaster(options, flatDir(from, target));
  // The ring appears at the head, 1.5 units up, but the hit below is placed at the target's own
  // position.
  const head = toVec(target).addScaledVector(UP, 1.5 * vfx.unit);
  if (vfx.isVisible(target, 2)) {
    vfx.burst(HIT.ring, head, 1, { sizeMul: 0.8 });
    stunStars(vfx, target, 0, duration, color);
    vfx.sound('vurusHafif', target);
  }
  // The effect outlasts the stun by 0.4: with the default of 1.5 it takes 1.9 seconds, while the
  // hit carries 1.5.
  return { duration: duration + 0.4, hits: [{ time: 0, position: toVec(target), kind: 'stun', duration }] };
}

/**
 * The names of the functions are the keys of the table, so renaming one renames the effect.
 */
export const BASIC: EffectTable = { temelAtis, temelVurus, yaratikOlum, isabet, sersem };
