/*
 * Builds three cast effects for friends: a healing bond in three pulses, a healing circle on the
 * ground and a horn call that grants a buff. Each one derives its moments from a few constants and
 * small time functions, then uses them both for the queued visuals and for the returned hits, so
 * the two stay in step. The target falls back to the caster's own place for both healing effects.
 * Hits are returned whether or not the cast is in view. Several hits in one result can share a
 * single position vector, so a consumer should not change it in place.
 */
import type { Object3D, Vector3 } from 'three';
import { DECAL, SHAPE } from '../ids';
import type { Point } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { theme } from '../vocab';
import { above, around, facing, focusPoint, shout, toVec } from './kit';

/** Bonds, circles and marches that keep friends on their feet. */

const MENDING = theme(0xd4ffd0, 0x2ecc62);
const ANTHEM = theme(0xfff2b4, 0xffa818);

const BLOOM: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.35, 0.5],
  size: [0.9, 1.2],
  grow: 1.7,
  color: 0xf0ffd8,
  colorEnd: 0x30d070,
  alpha: 0.9,
};
/**
 * A small start with a growth of 4 makes an opening ring. The weaker healing pulses use it, and
 * the last one takes FANFARE instead.
 */
const HALO: ParticlePreset = {
  shape: SHAPE.RING,
  life: [0.35, 0.45],
  size: 0.5,
  grow: 4,
  rotate: false,
  color: 0xe0ffd8,
  colorEnd: 0x30c868,
  alpha: 0.95,
};
const PETALS: ParticlePreset = {
  shape: SHAPE.SHARD,
  life: [0.7, 1.2],
  size: [0.14, 0.24],
  grow: 0.5,
  drag: 1.6,
  gravity: -0.6,
  spin: [-5, 5],
  color: 0xffe9a0,
  colorEnd: 0x6ad88a,
  additive: 0.4,
};
const FANFARE: ParticlePreset = {
  shape: SHAPE.RING,
  life: [0.4, 0.5],
  size: 0.7,
  grow: 4.5,
  rotate: false,
  color: 0xfff6c8,
  colorEnd: 0xffa818,
};
const CROSSES: ParticlePreset = {
  shape: SHAPE.CROSS,
  life: [0.8, 1.3],
  size: [0.34, 0.5],
  grow: 0.7,
  drag: 1,
  gravity: -1.6,
  rotate: false,
  color: 0xb8ffb0,
  colorEnd: 0x28c05a,
};
const SPROUTS: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.7, 1.3],
  size: [0.12, 0.2],
  grow: 0.3,
  drag: 0.8,
  gravity: -1.4,
  color: 0xeaffb0,
  colorEnd: 0x3ad070,
};
const GLITTER: ParticlePreset = {
  shape: SHAPE.STAR,
  life: [0.5, 0.9],
  size: [0.24, 0.4],
  grow: 0.2,
  drag: 1.4,
  gravity: -0.8,
  spin: [-3, 3],
  color: 0xffffff,
  colorEnd: 0xffd870,
};
/**
 * The upward chevrons belong to the march alone and serve its horn blasts, beams and lasting aura.
 */
const COURAGE: ParticlePreset = {
  shape: SHAPE.CHEVRON,
  life: [0.7, 1.1],
  size: [0.4, 0.56],
  grow: 0.8,
  drag: 0.8,
  gravity: -1.8,
  rotate: false,
  color: 0xfff0a8,
  colorEnd: 0xff9a10,
};

// Three pulses of healing for one friend

const PULSES = [0, 1, 2] as const;

/**
 * Sends three pulses from the caster's focus point to the friend, or lets them well up in place
 * when he heals himself.
 */
function sifaBagi(vfx: VFXSystem, options: EffectNeeds<'from'>): EffectResult {
  const { from, target = from } = options;
  const dir = facing(options);
  const focus = focusPoint(vfx, from, dir);
  const chest = above(vfx, target, 0.85);
  // Compares squared lengths: anything nearer than 0.2 units counts as healing oneself, since 0.2
  // squared is 0.04. At a unit of 1, a distance of 0.15 gives 0.0225 and passes, while 0.25 gives
  // 0.0625 and does not.
  const self = toVec(from).distanceToSquared(toVec(target)) < 0.04 * vfx.unit ** 2;
  // The pulses leave at 0.32, 0.62 and 0.92 seconds.
  const sent = (j: number): number => 0.32 + 0.3 * j;
  // For another friend they land at 0.56, 0.86 and 1.16. The 0.24 is the flight time held in
  // ARCH_TIME, so the two must change together. On oneself nothing flies and 0.05 is enough.
  const lands = (j: number): number => sent(j) + (self ? 0.05 : 0.24);
  if (vfx.isVisibleSegment(from, target, 3)) {
    gatherHealing(vfx, options, focus, 0.1);
    vfx.converge(MENDING.inflow, focus, vfx.n(12), { radius: 1.2, time: 0.26 });
    vfx.decal(DECAL.HEAL, from, { r0: 0.6, r1: 1, duration: 0.7, color: MENDING.edge, alpha: 0.7, spin: 1 });
    shout(vfx, options, 'hah', from, 0.26, 0.5);
    const flower = { r0: 0.9, r1: 1.5, duration: 2.06, color: MENDING.edge, alpha: 0.9, spin: 0.8 };
    vfx.decal(DECAL.HEAL, target, { ...flower, delay: 0.32 });
    for (const j of PULSES) {
      // Each band arches higher than the last, by 1.3, 1.65 and 2 units, which keeps the three
      // flights apart. Healing oneself has no path to draw.
      if (!self) healingArch(vfx, focus, chest, 1.3 + 0.35 * j, sent(j));
      healingPulse(vfx, target, chest, lands(j), j);
    }
    const end = lands(2);
    vfx.burst(GLITTER, chest, vfx.n(5), { delay: end, radius: 0.6, speed: [0.3, 1], jitter: 0.3 });
    vfx.line(PETALS, target, above(vfx, target, 2), vfx.n(8), { t0: end, t1: end + 0.35, radius: 0.4 });
  }
  // Built outside the visibility test, with the same lands function that timed the pulses.
  const hits = PULSES.map((j): EffectHit => ({ time: lands(j), position: chest, kind: 'heal' }));
  return { duration: lands(2) + 0.5, hits };
}

function gatherHealing(vfx: VFXSystem, { from }: EffectNeeds<'from'>, focus: Point, delay: number): void {
  vfx.burst(BLOOM, focus, 1, { delay, sizeMul: 0.7 });
  vfx.sound('buyuParilti', from, 0, { gain: 0.35 });
}

const ARCH_TIME = 0.24;

/**
 * Rings the focus point, throws the band and drops petals at the top of the arch. The petals wait
 * half the flight, so they fall as the band passes the middle.
 */
function healingArch(vfx: VFXSystem, focus: Point, chest: Point, arc: number, delay: number): void {
  vfx.burst(HALO, focus, 1, { delay, sizeMul: 0.6 });
  greenBand(vfx, focus, chest, { arc, delay, duration: ARCH_TIME });
  vfx.burst(PETALS, vfx.pathPoint(focus, chest, arc, 0.5), vfx.n(3), {
    delay: delay + ARCH_TIME / 2,
    radius: 0.3,
    speed: [0.2, 0.6],
  });
}

/**
 * Draws two trails on one flight, a wide green one and a thin bright one inside it. Both take the
 * same arc, delay and duration, or the bright core would leave its band.
 */
function greenBand(
  vfx: VFXSystem,
  from: Point,
  to: Point,
  flight: Readonly<Record<'arc' | 'delay' | 'duration', number>>,
): void {
  vfx.trail(from, to, { ...flight, length: 0.2, width: 0.55, color: MENDING.edge, intensity: 0.9 });
  vfx.trail(from, to, { ...flight, length: 0.14, width: 0.18, color: 0xfff6c8, intensity: 1.4 });
}

/** The last pulse is the strong one; each rings higher than the one before. */
function healingPulse(vfx: VFXSystem, target: Point, chest: Point, delay: number, j: number): void {
  // The strong pulse gets larger bursts, seven crosses in place of four and full volume. The sound
  // rates run 1, 1.122 and 1.244.
  const strong = j === 2;
  vfx.burst(BLOOM, chest, 1, { delay, sizeMul: strong ? 1.5 : 1 });
  vfx.burst(strong ? FANFARE : HALO, chest, 1, { delay, sizeMul: strong ? 1.3 : 1 });
  vfx.burst(CROSSES, chest, vfx.n(strong ? 7 : 4), { delay, radius: 0.45, speed: [0.2, 0.8], up: 0.6 });
  vfx.burst(SPROUTS, target, vfx.n(6), { delay, radius: 0.55, flat: true, speed: [0.1, 0.4], up: 0.8 });
  // Starts wide and ends narrow, so the ring closes in on the friend and does not spread from him.
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 1.5, r1: 0.5, duration: 0.4, color: MENDING.core, alpha: 0.45, delay });
  vfx.sound('sifaCani', target, delay, { gain: strong ? 1 : 0.7, rate: 1 + 0.122 * j });
}

// A flower on the ground that heals whoever stands on it

const BLOOMS = 0.42;

/**
 * Carries the circle's measures to the drawing functions. The radius is in plain units and life is
 * in seconds, counted from the blooming.
 */
interface Flower {
  readonly target: Point;
  /** Just above the ground. */
  readonly low: Point;
  readonly radius: number;
  readonly life: number;
}

/**
 * Opens a circle at BLOOMS, heals at even steps for life seconds and then closes it. Ticks are
 * counted from 1, so the first heal comes a full step after the opening.
 */
function yasamCemberi(vfx: VFXSystem, options: EffectNeeds<'from'>): EffectResult {
  const { from, target = from, radius = 4, ticks = 5, life = 5 } = options;
  const dir = facing(options);
  const reach = radius * vfx.unit;
  // By default the heals fall at 1.42, 2.42 and so on to 5.42. With 4 ticks in 6 seconds the step
  // is 1.5 and the first falls at 1.92. With no ticks the loops never call this, so nothing is
  // divided by zero.
  const tickAt = (i: number): number => BLOOMS + (i * life) / ticks;
  if (vfx.isVisibleSegment(from, target, reach + 2)) {
    const focus = focusPoint(vfx, from, dir);
    const low = above(vfx, target, 0.15);
    gatherHealing(vfx, options, focus, 0.12);
    vfx.converge(MENDING.inflow, focus, vfx.n(12), { radius: 1.2, time: 0.24 });
    shout(vfx, options, 'hah', from, 0.12, 0.5);
    // A band flies to the ground only if the circle lies far enough from the hand. Its delay of
    // 0.16 and flight of 0.26 add up to 0.42, so it arrives just as the flower blooms.
    if (focus.distanceTo(low) > 1.5 * vfx.unit) greenBand(vfx, focus, low, { arc: 1.6, delay: 0.16, duration: 0.26 });
    const flower = { target, low, radius, life };
    openCircle(vfx, flower);
    for (let i = 1; i <= ticks; i++) circleTick(vfx, flower, tickAt(i), i);
    const end = BLOOMS + life + 0.45;
    const closing = { r0: radius, r1: 0.3, duration: 0.4, color: MENDING.core, alpha: 0.5 };
    vfx.decal(DECAL.SHOCKWAVE, target, { ...closing, delay: end });
    const last = { flat: true, radius: 0.8 * radius, up: 1.5, speed: [0, 0.5] } as const;
    vfx.burst(GLITTER, low, vfx.n(10), { ...last, delay: end });
  }
  const center = toVec(target);
  const hits: EffectHit[] = [];
  for (let i = 1; i <= ticks; i++) {
    // The radius here is the scaled reach, while the decals above take the plain radius.
    hits.push({ time: tickAt(i), position: center, radius: reach, kind: 'heal', tick: true });
  }
  // The area lasts 0.4 seconds longer than life, so the last tick, which falls exactly at BLOOMS +
  // life, still lies inside it.
  const area = { center, radius: reach, start: BLOOMS, duration: life + 0.4 };
  return { duration: BLOOMS + life + 0.7, castTime: 0.62, hits, area };
}

/**
 * Lays a short opening flower and then a lasting one, with a soft light beneath and particles
 * strewn over the whole life. For a life of 5, the lasting flower and the light both end at 6.12,
 * the duration yasamCemberi returns.
 */
function openCircle(vfx: VFXSystem, { target, low, radius, life }: Flower): void {
  const delay = BLOOMS;
  const opens = 0.45;
  const flower = { color: MENDING.edge, spin: 0.25 };
  vfx.decal(DECAL.HEAL, target, { ...flower, r0: 0.5, r1: radius, duration: opens, rot: 0, delay });
  // The lasting flower takes over where the opening one has turned to.
  const held = { r1: radius, duration: life + 0.25, rot: opens * flower.spin, delay: delay + opens };
  vfx.decal(DECAL.HEAL, target, { ...flower, ...held });
  const light = { r0: 0.5 * radius, r1: 0.95 * radius, duration: life + 0.7, color: 0x6fe6a0, alpha: 0.16 };
  vfx.decal(DECAL.SOFT, target, { ...light, additive: 1, delay });
  const wave = { r0: 0.3, r1: radius + 0.5, duration: 0.55, color: ANTHEM.core, alpha: 0.7 };
  vfx.decal(DECAL.SHOCKWAVE, target, { ...wave, delay });
  vfx.burst(BLOOM, low, 1, { delay, sizeMul: 2.2 });
  vfx.burst(GLITTER, low, vfx.n(8), { delay, flat: true, speed: [2, 5], up: 1.5 });
  // Starts at 0.62, once the circle is mostly open, and takes life as jitter, so a longer circle
  // spreads the same number of particles thinner.
  const spread = { delay: 0.62, flat: true, radius: 0.92 * radius, jitter: life, up: 0.5, speed: [0, 0.3] } as const;
  vfx.burst(SPROUTS, target, vfx.n(70), spread);
  vfx.burst(PETALS, target, vfx.n(24), spread);
  vfx.burst(CROSSES, target, vfx.n(22), { ...spread, sizeMul: 0.85 });
  vfx.sound('sifaCani', target, delay, { gain: 0.9 });
}

/**
 * Draws one heal around its moment: the wave sets out 0.25 early, the glow 0.1, the sound 0.05,
 * and the crosses rise on time. A tick comes no earlier than BLOOMS, so these delays stay above
 * zero.
 */
function circleTick(vfx: VFXSystem, { target, low, radius }: Flower, delay: number, i: number): void {
  const color = i % 2 ? MENDING.core : ANTHEM.core;
  const wave = { r0: 0.4, r1: radius, duration: 0.7, alpha: 0.5, color };
  vfx.decal(DECAL.SHOCKWAVE, target, { ...wave, delay: delay - 0.25 });
  const rise = { flat: true, radius: 0.8 * radius, up: 1.2, speed: [0, 0.4], sizeMul: 1.15 } as const;
  vfx.burst(CROSSES, target, vfx.n(9), { ...rise, delay });
  vfx.burst(BLOOM, low, 1, { sizeMul: 1.6, delay: delay - 0.1 });
  // The rate goes round three steps: 0.945, 1.05, 0.84, then 0.945 again. The wave colour
  // alternates separately, between odd and even ticks.
  vfx.sound('sifaCani', target, delay - 0.05, { gain: 0.55, rate: 0.84 + 0.105 * (i % 3) });
}

// The horn that gives courage to all around

interface Marcher {
  readonly position: Point;
  /** The caster may walk on; the others stay marked where they stood. */
  readonly object?: Object3D;
}

/**
 * The moment the buff counts for all members; the beams and bursts in encourage are written to
 * fall around it.
 */
const BUFF_LANDS = 1.15;

/**
 * Blows the horn, sends a beam to the caster and to each ally, and keeps an aura on them while the
 * buff lasts. No distance is checked here: whoever is in allies receives the buff.
 */
function cesaretMarsi(vfx: VFXSystem, options: EffectNeeds<'from'>): EffectResult {
  const { from, buff = 5, radius = 7, allies = [], caster } = options;
  const dir = facing(options);
  // The caster must stay first, because the index tells encourage whom the horn belongs to and
  // gives the ally number below.
  const members: Marcher[] = [{ position: from, object: caster }, ...allies];
  const seen = vfx.isVisible(from, radius * vfx.unit + 2);
  const horn = above(vfx, focusPoint(vfx, from, dir), 0.7);
  if (seen) blowHorn(vfx, options, horn, radius);
  const hits = members.map(({ position, object }, m): EffectHit => {
    const place = toVec(position);
    if (seen) encourage(vfx, horn, place, m);
    // Not bound to the visibility test, since a member out of view at the cast may be in view
    // later. Without an object the aura stays at the fixed place.
    vfx.attach(object ?? place, (at, index) => marchAura(vfx, at, index), buff, 0.13, { delay: 1.1 });
    // The caster gets -1 and the first ally 0, so the number is the index into options.allies.
    return { time: BUFF_LANDS, position: place, kind: 'buff', duration: buff, ally: m - 1 };
  });
  return { duration: BUFF_LANDS + buff, castTime: BUFF_LANDS, hits };
}

function blowHorn(vfx: VFXSystem, options: EffectNeeds<'from'>, horn: Point, radius: number): void {
  const { from } = options;
  vfx.converge(ANTHEM.inflow, horn, vfx.n(18), { radius: 1.6, time: 0.3, jitter: 0.5 });
  vfx.burst(BLOOM, horn, 1, { delay: 0.1, sizeMul: 0.9 });
  vfx.decal(DECAL.AURA, from, { r0: 1, r1: 2, duration: 1.35, color: ANTHEM.edge, alpha: 0.95, spin: 1.5 });
  // Three blasts follow 0.34 seconds apart, with rings of size 1.2, 1.6 and 2. The last wave is
  // white to mark the peak before the buff lands.
  [0.12, 0.46, 0.8].forEach((delay, p) => {
    const color = p === 2 ? 0xffffff : ANTHEM.core;
    vfx.decal(DECAL.SHOCKWAVE, from, { r0: 0.6, r1: radius, duration: 0.75, alpha: 0.65, color, delay });
    vfx.burst(FANFARE, horn, 1, { delay, sizeMul: 1.2 + 0.4 * p });
    vfx.burst(COURAGE, from, vfx.n(5), { delay, flat: true, radius: 0.9, shell: true, up: 0.8 });
  });
  vfx.burst(GLITTER, horn, vfx.n(10), { radius: 0.6, speed: [0.5, 2], jitter: BUFF_LANDS });
  vfx.sound('marsBorusu', from, 0.05);
  shout(vfx, options, 'hiya', from, 0.75, 0.6);
  vfx.sound('buyuParilti', from, 1.03, { gain: 0.6 });
}

/** A beam comes down on each member, one shortly after the other. */
function encourage(vfx: VFXSystem, horn: Point, place: Vector3, m: number): void {
  const top = above(vfx, place, 2);
  // Members start 0.03 apart, from 0.93 for the caster up to 1.11. The cap at 6 keeps a large
  // group from falling behind the buff at 1.15.
  const delay = 0.93 + 0.03 * Math.min(m, 6);
  // The caster holds the horn and needs no arch. For the others it leaves 0.2 early and takes 0.2,
  // so it reaches the top as the beam starts down.
  if (m > 0) {
    const arch = { arc: 0.8, length: 0.16, width: 0.3, color: ANTHEM.edge, intensity: 1 };
    vfx.trail(horn, top, { ...arch, delay: delay - 0.2, duration: 0.2 });
  }
  const beam = { delay, duration: 0.12 };
  vfx.trail(top, place, { ...beam, length: 0.3, width: 0.7, color: ANTHEM.edge, intensity: 0.8 });
  vfx.trail(top, place, { ...beam, length: 0.22, width: 0.2, intensity: 1.4 });
  const heart = above(vfx, place, 0.9);
  const lands = 1.05;
  vfx.burst(ANTHEM.glow, heart, 1, { delay: lands, sizeMul: 1.6 });
  vfx.burst(FANFARE, heart, 1, { delay: lands, sizeMul: 1.2 });
  vfx.burst(COURAGE, place, vfx.n(4), { delay: lands, flat: true, radius: 0.5, up: 1.4 });
  const wave = { r0: 0.2, r1: 1.7, duration: 0.4, color: ANTHEM.core, alpha: 0.7 };
  vfx.decal(DECAL.SHOCKWAVE, place, { ...wave, delay: lands });
}

/**
 * Called repeatedly with a rising index. Rings come on even calls; at the step of 0.13 given to
 * attach that is one per 0.26 seconds, and as each lasts 0.52 two overlap and the aura has no gap.
 */
function marchAura(vfx: VFXSystem, at: Point, index: number): void {
  if (index % 2 === 0) {
    const ring = { r0: 0.92, r1: 1, duration: 0.52, color: ANTHEM.edge, alpha: 0.6, rot: 0.2 * index };
    vfx.decal(DECAL.AURA, at, ring);
  }
  if (index % 3 === 0) {
    // The angle grows with the index, so successive chevrons rise at different sides of the member
    // and not in one column.
    vfx.burst(COURAGE, around(vfx, at, 2.4 * index, 0.5 * vfx.unit, 0.3), 1, { sizeMul: 0.8 });
  }
}

export const SUPPORT: EffectTable = { sifaBagi, yasamCemberi, cesaretMarsi };
