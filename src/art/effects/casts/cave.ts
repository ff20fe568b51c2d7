/*
 * Builds area attacks that announce themselves before they strike: a boulder, stalactites, a gas
 * cloud and a swarm of bats. Everything is scheduled at the start: `warn` is the number of seconds
 * until the strike, and what belongs to the strike is given that as its delay. Looks are started
 * if the place is in view, while hits are returned in any case. Radii and widths in the options
 * are in units; they go to marks and particles as they are, but are multiplied by `vfx.unit` for
 * hits and tests of visibility.
 */
import { Vector3 } from 'three';
import { clamp } from '../../../core/math';
import { DECAL } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectNeeds, EffectResult, EffectTable } from '../types';
import { DEBRIS, dustRing, impact } from '../vocab';
import { above, anyAngle, around, toVec } from './kit';
import {
  closingRings,
  dropFromCeiling,
  laneWarning,
  openingRipples,
  pathHits,
  type StraightLane,
  shakeUnlessOff,
  sidePoint,
  stepAlong,
  straightLane,
  stunningBlow,
  tickHits,
} from './nature';
import {
  BAT_SHADE,
  BAT_WISP,
  BATS,
  GRIT_FALL,
  PEBBLES,
  POISON_BUBBLES,
  POISON_HAZE,
  POISON_SMOG,
  POISON_THEME,
  ROCK_CHIPS,
  ROCK_DUST,
  SPORES,
  STONE_THEME,
} from './naturelooks';

/** Falling rock, poison and bats. */

const STONE = { tint: 0x7a7066, tintMix: 0.7 } as const;
const STONE_RING = 0xe6d2b0;
const CRACK = 0xa08a6c;
const SHADOW = 0x050403;

/** Grit and pebbles trickle down for as long as the warning lasts. */
function ceilingRain(vfx: VFXSystem, ground: Point, radius: number, warn: number, count: number): void {
  const fall = { flat: true, speed: [0, 0.3] } as const;
  // The jitter spreads the grains over 90% of the warning, and the pebbles below over 85%, so that
  // the last ones still have time to come down. For a warning of 1.7 seconds that is about 1.53
  // and 1.45.
  const grit = { ...fall, radius: 0.7 * radius, up: -2, jitter: 0.9 * warn };
  vfx.burst(GRIT_FALL, above(vfx, ground, 7), vfx.n(count), grit);
  const pebbles = { ...fall, radius: 0.6 * radius, jitter: 0.85 * warn };
  // There are 60% as many pebbles as grains, rounded: 16 grains ask for 10 pebbles, 10 for 6.
  vfx.burst(PEBBLES, above(vfx, ground, 8), vfx.n(Math.round(0.6 * count)), pebbles);
}

/**
 * Everything where a large rock lands, put off by `delay`. `scale` follows the size of the rock
 * and sets the amount and size of the pieces; `radius` follows the area that is struck and sets
 * the marks on the ground. A small rock can thus mark a wide area.
 */
function rockImpact(vfx: VFXSystem, ground: Point, radius: number, delay: number, scale: number): void {
  const at = above(vfx, ground, 0.25);
  const some = (count: number): number => vfx.n(Math.round(count * scale));
  impact(vfx, at, ground, STONE_THEME, { size: 1.2 * scale, delay });
  vfx.burst(ROCK_CHIPS, at, some(20), { delay, dir: UP, spread: 1.15, speed: [4, 10] });
  vfx.burst(DEBRIS, at, some(12), { delay, dir: UP, spread: 1, speed: [5, 9] });
  const dust = { flat: true, speed: [2.5, 6], up: 0.6, radius: 0.3 * radius, sizeMul: scale } as const;
  vfx.burst(ROCK_DUST, at, some(13), { ...dust, delay });
  const plume = { dir: UP, spread: 0.6, speed: [1.5, 3], sizeMul: 1.3 * scale } as const;
  // A second, upright cloud comes 0.08 seconds after the flat one.
  vfx.burst(ROCK_DUST, at, some(5), { ...plume, delay: delay + 0.08 });
  // The wave runs beyond the area that is struck: for a radius of 2.8 it ends at 4.2. The crack
  // below stays within it, at 95%.
  const wave = { r0: 0.4, r1: radius + 1.4, duration: 0.5, color: STONE_RING, alpha: 0.85 };
  vfx.decal(DECAL.SHOCKWAVE, ground, { ...wave, delay });
  const flash = { r0: 0.8 * radius, r1: 1.3 * radius, duration: 0.35, color: 0xffd9a0, alpha: 0.35, additive: 1 };
  vfx.decal(DECAL.SOFT, ground, { ...flash, delay });
  vfx.decal(DECAL.CRACK, ground, { r1: 0.95 * radius, duration: 4, color: CRACK, delay });
  const hole = { r0: 0.55 * radius, r1: 0.8 * radius, duration: 4.5, color: 0x0c0a08, alpha: 0.55 };
  vfx.decal(DECAL.SOFT, ground, { ...hole, delay });
  dustRing(vfx, ground, { size: 1.6 * scale, delay });
}

// The boulder

function kayaDusmesi(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { target, radius = 2.8, warn = 1.7, size = 1, rumble = false } = options;
  const { unit } = vfx;
  // The visible fall is about a third of the warning, kept between 0.3 and 0.55 seconds. The
  // default of 1.7 gives 0.544, a warning of 0.5 gives 0.3, and one of 3 gives 0.55.
  const fall = clamp(0.32 * warn, 0.3, 0.55);
  // Stands outside the test of visibility, so the rumble and the shaking are started even when the
  // place is out of view. The shaking lasts 1.2 seconds or more, however short the warning is.
  if (rumble) {
    vfx.sound('gocukGurultu', target);
    shakeUnlessOff(vfx, options, 0, 0.32, Math.max(1.2, warn));
  }
  // The margin of 8 units lets a rock be seen whose landing place is just outside the picture.
  if (vfx.isVisible(target, (radius + 8) * unit)) {
    boulderWarning(vfx, target, radius, warn);
    boulderFalls(vfx, target, { radius, warn, fall, size });
    rockImpact(vfx, target, radius, warn, size);
    vfx.sound('tasCarpma', target, warn, { gain: 0.9, rate: 0.8 });
    // The boulder crumbles 1.15 seconds after landing, slightly less than its `stick` of 1.3 in
    // `boulderFalls`. Whoever changes one should look at the other, or the chips fly from an empty
    // place.
    const settles = warn + 1.15;
    const top = above(vfx, target, 0.9 * size);
    vfx.burst(ROCK_CHIPS, top, vfx.n(12), { delay: settles, speed: [2, 5], up: 2.5, radius: 0.6 * size });
    vfx.burst(ROCK_DUST, top, vfx.n(5), { delay: settles, speed: [0.5, 1.6], up: 0.5, radius: 0.5 * size });
    vfx.sound('tasCarpma', target, settles, { gain: 0.5, rate: 1.1 });
  }
  // Here `warn` is the moment of impact again: the shaking, the hit below and `rockImpact` have to
  // agree on it. The effect ends 2 seconds later.
  shakeUnlessOff(vfx, options, warn, 0.55 * size, 0.45);
  return {
    duration: warn + 2,
    hits: [{ time: warn, position: toVec(target), radius: radius * unit, kind: 'damage' }],
  };
}

function boulderWarning(vfx: VFXSystem, target: Point, radius: number, warn: number): void {
  // Lasts 0.05 seconds longer than the warning, so that the mark doesn't vanish before the impact
  // covers it.
  vfx.decal(DECAL.AOE, target, { r1: radius, duration: warn + 0.05, color: 0xe8a860, alpha: 0.95, spin: 0.25 });
  vfx.decal(DECAL.SOFT, target, { r0: 0.4, r1: 0.85 * radius, duration: warn, color: SHADOW, alpha: 0.75 });
  closingRings(vfx, target, radius, warn, { from: 1.3, color: 0xd89a5a, lastColor: 0xffe0b0, alpha: 0.8 });
  ceilingRain(vfx, target, radius, warn, 16);
  vfx.sound('tasCarpma', target, 0, { gain: 0.35, rate: 0.7 });
  // Begins 0.04 seconds ahead of the landing. A warning shorter than that would make the delay
  // negative, hence the lower limit of 0.
  vfx.sound('kayaDusmesi', target, Math.max(0, warn - 0.04));
}

/**
 * The measures of one fall, in seconds and units. The rock lands at `warn` and sets out `fall`
 * seconds earlier.
 */
interface Boulder {
  readonly radius: number;
  readonly warn: number;
  /** Seconds that it is seen to fall. */
  readonly fall: number;
  /**
   * Multiplies the scale of the rocks, the width of the trail and the depth to which the boulder
   * sinks in.
   */
  readonly size: number;
}

function boulderFalls(vfx: VFXSystem, target: Point, { radius, warn, fall, size }: Boulder): void {
  const { unit } = vfx;
  // `around` gets its distance in lengths of the world, unlike the radii of particles and marks.
  const reach = radius * unit;
  const ceiling = above(vfx, target, 16);
  // The start is moved by up to 0.6 units along both axes, so that the way down leans a little.
  // This writes into the vector that `above` returned, which therefore mustn't be shared with
  // `rest` or `target`.
  ceiling.x += randomIn(-0.6, 0.6) * unit;
  ceiling.z += randomIn(-0.6, 0.6) * unit;
  // Aims below the ground, so that the boulder ends up partly sunk: 0.7 units deep at size 1.
  const rest = above(vfx, target, -0.7 * size);
  // With little warning it has been falling for a while.
  const delay = warn - fall;
  const trails = [{ width: 2.6 * size, length: 0.26, color: 0x3a342e, intensity: 0.55, additive: 0 }];
  // It turns around its way down, so that it comes to rest where it was seen to fall.
  const look = { scale: randomIn(3.4, 4.1) * size, pitchSpin: 0.4, rollSpin: randomIn(2, 4), stick: 1.3, trails };
  vfx.shoot('rock', ceiling, rest, { delay, duration: fall, ...STONE, ...look });
  // Grit is strewn along the way down during the same span in which the boulder covers it, from
  // its release to its landing.
  vfx.line(GRIT_FALL, ceiling, rest, vfx.n(9), { t0: delay, t1: warn, radius: 0.6 });
  // Two smaller stones follow the boulder. Each is released `fall` seconds before its own landing,
  // so all fall equally long: with the defaults the first of them starts at 1.78 - 0.544 = 1.236.
  // They come down between 35% and 70% of the radius, clear of the middle, where the boulder lies.
  for (const lands of [warn + 0.08, warn + 0.17]) {
    const land = around(vfx, target, anyAngle(), reach * randomIn(0.35, 0.7), 0.1);
    const stone = { scale: randomIn(1.2, 1.8) * size, pitchSpin: randomIn(4, 8), stick: 0.6 };
    vfx.shoot('rock', above(vfx, land, 14), land, { delay: lands - fall, duration: fall, ...STONE, ...stone });
    vfx.burst(ROCK_DUST, land, vfx.n(2), { delay: lands, flat: true, speed: [1, 2.5], up: 0.4, sizeMul: 0.6 });
  }
}

// Stalactites

const STALACTITE = {
  tint: 0x8c8274,
  tintMix: 0.95,
  trails: [{ width: 0.7, length: 0.12, color: 0x9a8c78, intensity: 0.5, additive: 0 }],
} as const;

function tasSarkit(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { target, radius = 2, warn = 1.1 } = options;
  // At least one stone falls, even if the options ask for 0.
  const count = Math.max(1, options.count ?? 4);
  // Quicker than the boulder: 45% of the warning, between 0.15 and 0.32 seconds. The default of
  // 1.1 would give 0.495 and is cut to 0.32; a warning of 0.5 gives 0.225.
  const fall = clamp(0.45 * warn, 0.15, 0.32);
  if (vfx.isVisible(target, (radius + 8) * vfx.unit)) {
    vfx.decal(DECAL.AOE, target, { r1: radius, duration: warn + 0.05, color: 0xd8b48a, alpha: 0.95, spin: -0.3 });
    vfx.decal(DECAL.SOFT, target, { r0: 0.4, r1: 0.7 * radius, duration: warn, color: SHADOW, alpha: 0.6 });
    const closing = { r0: 1.3 * radius, r1: 0.35 * radius, duration: warn, color: 0xffe0b0, alpha: 0.6 };
    vfx.decal(DECAL.SHOCKWAVE, target, closing);
    ceilingRain(vfx, target, radius, warn, 10);
    // The crack of breaking stone comes 0.12 seconds before the fall starts: at 1.1 - 0.32 - 0.12
    // = 0.66 by default, and at once when the warning is too short for that.
    vfx.sound('sarkitKopma', target, Math.max(0, warn - fall - 0.12));
    dropFromCeiling(vfx, target, {
      count,
      radius,
      warn,
      fall,
      stagger: 0.07,
      sway: 0.5,
      sink: 0.35,
      stick: [0.6, 0.9],
      breaks: 0.75,
      first: [3.3, 3.8],
      others: [2.2, 3],
      look: STALACTITE,
      // `dropFromCeiling` decides where and when a stone lands and hands it on, so these callbacks
      // must use the time they are given and not `warn`: stones may land one after the other.
      hit: (land, time, first) => stalactiteHit(vfx, land, time, first),
      shatter: (land, time, size, first) => stalactiteCrumbles(vfx, land, time, size, first),
    });
    const wave = { r0: 0.4, r1: radius + 1, duration: 0.45, color: STONE_RING };
    vfx.decal(DECAL.SHOCKWAVE, target, { ...wave, delay: warn });
    vfx.decal(DECAL.CRACK, target, { r1: 0.9 * radius, duration: 3, color: CRACK, delay: warn });
    const dust = { flat: true, speed: [1, 3], radius: 0.4 * radius, up: 0.3, sizeMul: 0.8 } as const;
    vfx.burst(ROCK_DUST, target, vfx.n(7), { ...dust, delay: warn + 0.05 });
  }
  shakeUnlessOff(vfx, options, warn, 0.35, 0.3);
  // The 0.07 is the `stagger` from above and has to change with it, so that the effect lasts until
  // the late stones are gone: 1.1 + 0.28 + 1.4 = 2.78 seconds for four. The blow itself is timed
  // by `warn` alone, whatever the count.
  return { duration: warn + 0.07 * count + 1.4, hits: stunningBlow(warn, target, radius * vfx.unit, 0.8) };
}

function stalactiteHit(vfx: VFXSystem, land: Point, delay: number, first: boolean): void {
  const low = above(vfx, land, 0.2);
  // The first stone is the largest and gets the stronger impact, about twice the chips and dust,
  // and a louder sound. The others stay below it, so that several landings close together don't
  // drown each other.
  impact(vfx, low, land, STONE_THEME, { size: first ? 1.1 : 0.7, delay });
  const chips = { dir: UP, spread: 1.1, speed: [3, 7], sizeMul: 0.8 } as const;
  vfx.burst(ROCK_CHIPS, low, vfx.n(first ? 10 : 5), { ...chips, delay });
  const dust = { flat: true, speed: [1.5, 3.5], up: 0.5, sizeMul: 0.55 } as const;
  vfx.burst(ROCK_DUST, low, vfx.n(first ? 4 : 2), { ...dust, delay });
  vfx.sound('tasCarpma', land, delay, { gain: first ? 0.9 : 0.55, rate: 1.15 });
}

function stalactiteCrumbles(vfx: VFXSystem, land: Point, delay: number, size: number, first: boolean): void {
  // Breaks up along its whole length and not just at the foot: a stone of size 3.5 sheds pebbles
  // at heights of 0.3, 1.28 and 2.26.
  for (const share of [0, 0.28, 0.56]) {
    const at = above(vfx, land, 0.3 + share * size);
    vfx.burst(PEBBLES, at, vfx.n(4), { delay, speed: [1.5, 4], up: 1, sizeMul: 1.5 });
    vfx.burst(GRIT_FALL, at, 1, { delay, speed: [0.3, 1], sizeMul: 1.4 });
  }
  // One sound stands for all, as the stones crumble at nearly the same time.
  if (first) vfx.sound('tasCarpma', land, delay, { gain: 0.4, rate: 1.3 });
}

// Gas from a vent

const GAS = 0xc8ff7a;

/**
 * A cloud that stays: the warning takes `warn` seconds, then the gas bursts out and hurts in beats
 * for `duration` seconds. The same span is given to the floor marks, the particles, the hits and
 * the `area`, so that what is seen agrees with what hurts. By default it all takes 1.3 + 6 + 1.2 =
 * 8.5 seconds.
 */
function zehirBulutu(vfx: VFXSystem, options: EffectNeeds<'position'>): EffectResult {
  const { position, radius = 4, warn = 1.3, duration = 6 } = options;
  const center = toVec(position);
  if (vfx.isVisible(position, (radius + 4) * vfx.unit)) {
    const vent = above(vfx, position, 0.3);
    gasWarning(vfx, position, vent, radius, warn);
    gasBursts(vfx, position, vent, radius, warn);
    gasFloor(vfx, position, radius, warn, duration);
  }
  // The cloud is attached outside the test above, because it lasts for seconds and may come into
  // view later. It brings a radius of its own, 3 units wider than the gas, in place of that test.
  const follow = { delay: warn, radius: radius + 3 };
  vfx.attach(center, gasCloud(vfx, radius, duration), duration, 0.1, follow);
  const reach = radius * vfx.unit;
  return {
    duration: warn + duration + 1.2,
    hits: tickHits(position, reach, { start: warn, beat: 0.5, lasts: duration }),
    area: { center, radius: reach, start: warn, duration },
  };
}

function gasWarning(vfx: VFXSystem, position: Point, vent: Point, radius: number, warn: number): void {
  vfx.decal(DECAL.AOE, position, { r1: radius, duration: warn + 0.05, color: 0x9aff4a, alpha: 0.9, spin: 0.3 });
  const light = { r0: 0.4, r1: 0.5 * radius, duration: warn, color: 0x9aff4a, alpha: 0.35, additive: 1 };
  vfx.decal(DECAL.SOFT, position, light);
  openingRipples(vfx, position, radius, warn, { base: 0.45, color: GAS, alpha: 0.5 });
  // Jitter over the whole warning lets the vent leak a little at a time instead of in one puff.
  const slow = { speed: [0, 0.4], jitter: warn } as const;
  vfx.burst(POISON_BUBBLES, vent, vfx.n(12), { ...slow, flat: true, radius: 0.25 * radius, up: 1.3 });
  vfx.burst(POISON_SMOG, vent, vfx.n(3), { ...slow, up: 1.4, sizeMul: 0.5 });
  vfx.sound('gazSizinti', position);
  vfx.sound('zehirFokurtu', position, 0.4 * warn, { gain: 0.8, rate: 0.7 });
}

/**
 * The moment the gas breaks out. The caller passes the length of the warning as `delay`, so this
 * joins on where `gasWarning` ends.
 */
function gasBursts(vfx: VFXSystem, position: Point, vent: Point, radius: number, delay: number): void {
  vfx.burst(POISON_THEME.glow, vent, 1, { delay, sizeMul: 3.2 });
  vfx.burst(POISON_SMOG, vent, vfx.n(12), { delay, flat: true, speed: [2, 5.5], up: 0.8, sizeMul: 1.1 });
  vfx.burst(POISON_HAZE, vent, vfx.n(4), { delay, flat: true, speed: [1.5, 3.5], up: 0.5 });
  vfx.burst(POISON_BUBBLES, vent, vfx.n(10), { delay, dir: UP, spread: 0.8, speed: [2, 4] });
  vfx.decal(DECAL.SHOCKWAVE, position, { r0: 0.3, r1: radius + 0.6, duration: 0.6, color: GAS, delay });
  vfx.sound('dumanPuf', position, delay, { gain: 0.6, rate: 0.75 });
}

function gasFloor(vfx: VFXSystem, position: Point, radius: number, delay: number, lasts: number): void {
  // The marks on the floor outlast the gas by 0.6 to 1 second, so that they don't stop before its
  // last wisps.
  const floor = { r0: 0.55 * radius, r1: radius, duration: lasts + 0.8, color: 0x5acf2a, alpha: 0.32 };
  vfx.decal(DECAL.SOFT, position, { ...floor, additive: 1, delay });
  const vortex = { r0: 0.4 * radius, r1: 0.95 * radius, duration: lasts + 0.6, color: 0x9aff4a, alpha: 0.4 };
  vfx.decal(DECAL.VORTEX, position, { ...vortex, additive: 1, spin: 0.35, delay });
  const hole = { r0: 0.4, r1: 1, duration: lasts + 1, color: 0xc8ff6a, alpha: 0.6, additive: 1 };
  vfx.decal(DECAL.SOFT, position, { ...hole, delay });
  // A wave for each full second, 0.2 seconds early: with a warning of 1.3 they start at 2.1, 3.1
  // and so on. Gas that lasts less than a second gets none.
  for (let t = 1; t <= lasts; t++) {
    const pulse = { r0: 0.5 * radius, r1: 1.02 * radius, duration: 0.7, color: 0xb8ff6a, alpha: 0.35 };
    vfx.decal(DECAL.SHOCKWAVE, position, { ...pulse, delay: delay + t - 0.2 });
  }
  // Bubbling is repeated every 1.6 seconds while there is gas: for 5 seconds of it at 1.2, 2.8 and
  // 4.4 after the outbreak.
  for (let t = 1.2; t < lasts; t += 1.6) vfx.sound('zehirFokurtu', position, delay + t, { gain: 0.45, rate: 0.6 });
  // Long clouds hiss once more shortly before their middle; for 6 seconds of gas that is 2.7 after
  // the outbreak.
  if (lasts > 3.5) vfx.sound('gazSizinti', position, delay + 0.45 * lasts, { gain: 0.6 });
}

/**
 * Returns the function that feeds the cloud as time goes by. The vector is made once per cloud and
 * reused on each call, which saves garbage and keeps two clouds apart.
 */
function gasCloud(vfx: VFXSystem, radius: number, duration: number) {
  const vent = new Vector3();
  return (at: Point, index: number, elapsed: number): void => {
    // Grows from 0 to 1 in the first 0.6 seconds and sinks again in the last 0.9. For 6 seconds of
    // gas it is 0.5 at 0.3 and again at 5.55. Past the end it is negative, and then `kept` is
    // false.
    const strength = Math.min(1, elapsed / 0.6) * Math.min(1, (duration - elapsed) / 0.9);
    // Throws the dice anew on every call, so the three layers thin out independently and not all
    // in the same step.
    const kept = (): boolean => Math.random() < strength;
    if (kept()) {
      const smog = { radius: 0.85 * radius, up: randomIn(0.2, 0.9), sizeMul: randomIn(0.9, 1.3) };
      vfx.burst(POISON_SMOG, at, 2, { ...smog, flat: true, speed: [0.2, 0.9] });
    }
    if (index % 2 === 0 && kept()) {
      const haze = { radius: 0.7 * radius, up: randomIn(0.3, 0.8) };
      vfx.burst(POISON_HAZE, at, 1, { ...haze, flat: true, speed: [0.1, 0.5] });
    }
    if (kept()) {
      const spores = { radius: 0.9 * radius, up: randomIn(0.3, 1.2) };
      vfx.burst(SPORES, at, 2, { ...spores, flat: true, speed: [0.1, 0.6] });
    }
    // Bubbles rise on every third call, and don't ask `kept`: the vent works at full strength from
    // beginning to end.
    if (index % 3) return;
    vent.set(at.x, at.y + 0.3 * vfx.unit, at.z);
    vfx.burst(POISON_BUBBLES, vent, 2, { flat: true, radius: 0.5, up: 1.4, speed: [0, 0.4] });
  };
}

// Bats

interface Swarm extends StraightLane {
  /**
   * The full width in units; the hits take half of it to each side.
   */
  readonly width: number;
  /**
   * In units per second.
   */
  readonly speed: number;
}

function yarasaSurusu(vfx: VFXSystem, options: EffectNeeds<'from' | 'to'>): EffectResult {
  const { width = 6, warn = 1.4, speed = 16 } = options;
  const { unit } = vfx;
  const swarm = { ...straightLane(options.from, options.to), width, speed };
  const { lane, start, end } = swarm;
  // Speed in lengths of the world. The steps, the hits and the places of the sounds all use it,
  // which keeps them level with the bats. A way of 24 units at the default speed of 16 takes 1.5
  // seconds.
  const pace = speed * unit;
  const flight = lane.L / pace;
  if (vfx.isVisibleSegment(start, end, (width + 2) * unit)) swarmWarning(vfx, swarm, warn);
  shakeUnlessOff(vfx, options, warn, 0.12, flight);
  const at = new Vector3();
  stepAlong(vfx, { delay: warn, length: lane.L, speed: pace, step: 0.9 * unit }, (s, index) => {
    // Visibility is tested at each step and not once for the flight, because a long lane may be in
    // view just in part.
    if (vfx.isVisible(lane.at(s, at), (width + 4) * unit)) batsPass(vfx, swarm, at, index);
  });
  // The cry of the warning covers the beginning, so the next comes 1.1 seconds into the flight and
  // then every 1.6. It is placed where the swarm will be by then. A flight of 1.1 seconds or less
  // gets none.
  for (let t = 1.1; t < flight; t += 1.6) {
    vfx.sound('yarasaSurusu', lane.at(t * pace, new Vector3()), warn + t, { gain: 0.75 });
  }
  return { duration: warn + flight + 1.5, hits: pathHits(lane, warn, pace, 3 * unit, (width / 2) * unit) };
}

function swarmWarning(vfx: VFXSystem, { lane, start, way, width, speed }: Swarm, warn: number): void {
  const { unit } = vfx;
  const discs = { spacing: 0.7, color: 0xc08aff, alpha: 0.8, spin: 0.3 };
  laneWarning(vfx, lane, { width: width * unit, speed: speed * unit, warn, ...discs }, (at, share) => {
    const ripple = { r0: 0.3 * width, r1: 0.52 * width, duration: 0.5, color: 0xb07cff, alpha: 0.28, additive: 1 };
    // Light runs down the lane twice during the warning, to show which way the swarm will come.
    // With a warning of 1.4 the runs start at 0 and 0.7, and a disc with a share of 1 follows 0.56
    // later. The factor of 0.8 leaves a short pause between them.
    for (const run of [0, 1]) vfx.decal(DECAL.SOFT, at, { ...ripple, delay: ((run + 0.8 * share) * warn) / 2 });
  });
  const gather = { speed: [1, 3], up: 0.6, radius: 0.3 * width, jitter: warn, life: 1 } as const;
  // The bats that gather drift ahead at 40% of the later speed. The clone is needed because
  // scaling would change the direction that the whole swarm uses.
  const vel = way.clone().multiplyScalar(0.4 * speed);
  vfx.burst(BATS, above(vfx, start, 1.6), vfx.n(7), { ...gather, vel });
  vfx.burst(BAT_SHADE, above(vfx, start, 1.5), 2, { jitter: warn, sizeMul: 1.2 });
  vfx.sound('yarasaSurusu', start, Math.max(0, warn - 0.9));
}

/**
 * Scratch vectors for `batsPass`, shared by all swarms. Their contents hold until the next call of
 * `side` or `along`, so nothing may keep them.
 */
const [spot, drift] = [new Vector3(), new Vector3()];

function batsPass(vfx: VFXSystem, { way, width, speed }: Swarm, at: Point, index: number): void {
  const { unit } = vfx;
  // Gives a point beside the lane: `share` is a part of the full width, so -0.5 and 0.5 are its
  // edges.
  const side = (share: number, height: number): Vector3 =>
    sidePoint(spot, at, way, share * width * unit, height * unit);
  const along = (share: number): Vector3 => drift.copy(way).multiplyScalar(speed * share);
  // Bats are sent one by one, since each needs a place, a direction and a size of its own.
  for (let left = vfx.n(6); left > 0; left--) {
    // Called for what it leaves in `drift`, which the next line then changes, so the order
    // matters. At speed 16 it gives between 13.6 and 19.2 units a second. The sideways stray is
    // added to that, while the height is replaced and not added to.
    along(randomIn(0.85, 1.2));
    drift.set(drift.x + randomIn(-1.6, 1.6), randomIn(-0.6, 0.9), drift.z + randomIn(-1.6, 1.6));
    vfx.burst(BATS, side(randomIn(-0.5, 0.5), randomIn(0.5, 2.9)), 1, { vel: drift, sizeMul: randomIn(0.75, 1.35) });
  }
  if (index % 2 === 0) {
    // `side` and `along` write to different vectors, so both can serve the same burst.
    vfx.burst(BAT_SHADE, side(randomIn(-0.25, 0.25), 1.6), 1, { vel: along(0.95), sizeMul: 0.45 * width });
  }
  vfx.burst(BAT_WISP, side(randomIn(-0.4, 0.4), randomIn(0.6, 1.8)), 1, { vel: along(0.3), speed: [0.2, 0.8] });
  // The glow on the ground is left to every third step; at 0.55 seconds each the marks last long
  // enough to overlap at the default speed.
  if (index % 3) return;
  const shade = { r0: 0.35 * width, r1: 0.55 * width, duration: 0.55, color: 0x9a6cff, alpha: 0.3, additive: 1 };
  vfx.decal(DECAL.SOFT, at, shade);
}

/**
 * The keys are the names of the functions, by which the effects are found in the table.
 */
export const CAVE: EffectTable = { kayaDusmesi, tasSarkit, zehirBulutu, yarasaSurusu };
