/*
 * Three casts for rangers: an arrow that poisons, a trap that is thrown and springs shut, and an
 * arrow that hops along a chain of targets. Each cast works out its whole timeline first, in
 * seconds from its start, then hands positions and delays to small helpers that queue shots,
 * particles, decals and sounds, and returns the duration and the hits. Visibility decides how much
 * is drawn but has no say in times or hits, which are computed either way. Distances are scaled by
 * vfx.unit, so speeds here read as units per second.
 */
import { Vector3 } from 'three';
import { DECAL, SHAPE } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { DEBRIS, dustRing, impact, theme } from '../vocab';
import {
  above,
  anyAngle,
  chainTargets,
  chainVisible,
  facing,
  handPoint,
  pointOnCircle,
  type SpikeRing,
  shakeIfAsked,
  shout,
  sideOf,
  spikeRing,
  toVec,
} from './kit';

/** Poison, traps and arrows that bounce: the rangers. */

const VENOM_LOOK = theme(0xe6ff8a, 0x6fc412);

/**
 * Shared by the draw, the flight, the hit, the cloud and the trap, at a sizeMul between 0.7 and
 * 1.9. A change to the base size or life therefore shows in both the poison arrow and the trap.
 */
const FUMES: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.7, 1.2],
  size: [0.3, 0.5],
  grow: 1.9,
  drag: 2,
  gravity: -0.8,
  spin: [-0.8, 0.8],
  color: 0x9ce030,
  colorEnd: 0x35660c,
  alpha: 0.6,
  additive: 0,
};
/**
 * The one preset of these four with positive gravity: drops fall while fumes, skulls and bubbles
 * rise.
 */
const DRIPS: ParticlePreset = {
  shape: SHAPE.DOT,
  life: [0.4, 0.75],
  size: [0.09, 0.16],
  grow: 0.6,
  drag: 0.4,
  gravity: 9,
  additive: 0,
  color: 0xb8f02a,
  colorEnd: 0x4a8a10,
};
const SKULLS: ParticlePreset = {
  shape: SHAPE.SKULL,
  life: [0.6, 0.9],
  size: [0.24, 0.32],
  grow: 1.3,
  drag: 1,
  gravity: -1.6,
  rotate: false,
  color: 0xc8ff4a,
  colorEnd: 0x4a9a10,
  alpha: 0.95,
};
const BUBBLES: ParticlePreset = {
  shape: SHAPE.BUBBLE,
  life: [0.5, 0.9],
  size: [0.16, 0.3],
  grow: 1.4,
  drag: 1.5,
  gravity: -1.2,
  rotate: false,
  color: 0xe4ff9a,
  colorEnd: 0x6acf1a,
  alpha: 0.95,
};

// The arrow whose poison goes on

const POISON_RELEASE = 0.3;

/**
 * The arrival time sets everything that follows. A chest 9 units from the hand is hit at 0.3 + 9 /
 * 30 = 0.6; with poison 4 in 4 ticks the tick hits come at 1.6, 2.6, 3.6 and 4.6, and the cast
 * ends at 4.9. The 30 has to match the speed in poisonFlight, or impact and hits part from the
 * arrow.
 */
function zehirOku(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, poison = 4, ticks = 4, targetObject } = options;
  const dir = facing(options);
  const hand = handPoint(vfx, from, dir);
  const chest = above(vfx, target, 0.8);
  const time = POISON_RELEASE + hand.distanceTo(chest) / (30 * vfx.unit);
  // Seconds between two ticks. Sounds, tick hits and the flares in poisonCloud all count in it,
  // which keeps them together.
  const beat = poison / ticks;
  if (vfx.isVisibleSegment(from, target, 3)) {
    poisonDraw(vfx, options, hand);
    poisonFlight(vfx, from, hand, chest, time);
    poisonHit(vfx, target, chest, { dir, delay: time, poison });
    for (let j = 1; j <= ticks; j++) vfx.sound('zehirFokurtu', target, time + j * beat, { gain: 0.55 });
  }
  // Attached outside the visibility test, because a targetObject can move while the poison works;
  // without one the cloud stays at the target point. The extra 0.1 leaves room for the last tick,
  // which falls exactly at the end of the poison.
  vfx.attach(targetObject ?? toVec(target), poisonCloud(vfx, beat, ticks), poison + 0.1, 0.13, { delay: time });
  // The arrow's own hit carries no tick flag, and the first tick comes a full beat later, so 4
  // ticks give five hits.
  const hits: EffectHit[] = [{ time, position: chest }];
  for (let j = 1; j <= ticks; j++) hits.push({ time: time + j * beat, position: chest, tick: true });
  return { duration: time + poison + 0.3, castTime: 0.5, hits };
}

/**
 * Every cue here starts before the arrow leaves at POISON_RELEASE; the shout at 0.26 comes just
 * ahead of it.
 */
function poisonDraw(vfx: VFXSystem, options: EffectNeeds<'from'>, hand: Point): void {
  const { from } = options;
  vfx.converge(VENOM_LOOK.inflow, hand, vfx.n(10), { radius: 1, time: 0.22, jitter: 0.06 });
  vfx.burst(FUMES, hand, vfx.n(4), { radius: 0.25, speed: [0.2, 0.6], jitter: 0.25 });
  vfx.burst(DRIPS, hand, vfx.n(3), { speed: [0.3, 1], jitter: 0.25 });
  vfx.decal(DECAL.SOFT, from, { r0: 0.5, r1: 1, duration: 0.5, color: 0x9be024, alpha: 0.35, additive: 1 });
  vfx.sound('yayGerme', from, 0, { gain: 0.7 });
  vfx.sound('zehirFokurtu', from, 0.02, { gain: 0.5 });
  shout(vfx, options, 'hah', from, 0.26, 0.6);
}

const POISON_TRAILS = [
  { width: 0.42, length: 0.14, color: VENOM_LOOK.edge, intensity: 0.9 },
  { width: 0.12, length: 0.1, color: 0xf0ffb0, intensity: 1.3 },
];

/**
 * lands counts from the start of the cast, not from the release. Drips and fumes are strung
 * between t0 and t1, so they keep up with the arrow only while lands agrees with its speed.
 */
function poisonFlight(vfx: VFXSystem, from: Point, hand: Point, chest: Point, lands: number): void {
  const delay = POISON_RELEASE;
  const look = { scale: 1.15, tint: 0xb6ff3a, emissive: 0.55, stick: 0.6, trails: POISON_TRAILS };
  vfx.shoot('arrow', hand, chest, { delay, speed: 30, arc: 0.2, ...look });
  vfx.burst(VENOM_LOOK.ring, hand, 1, { delay, sizeMul: 0.7 });
  vfx.line(DRIPS, hand, chest, vfx.n(7), { t0: delay, t1: lands, radius: 0.08 });
  vfx.line(FUMES, hand, chest, vfx.n(5), { t0: delay, t1: lands, radius: 0.15, sizeMul: 0.7 });
  vfx.sound('okAtis', from, delay, { gain: 0.9 });
}

interface Sting {
  readonly dir: Point;
  readonly delay: number;
  /** Seconds that the poison works. */
  readonly poison: number;
}

/**
 * delay is the arrival time from zehirOku. The two soft decals on the ground take their length
 * from poison, so the stain outlasts the last tick however long the poison is.
 */
function poisonHit(vfx: VFXSystem, target: Point, chest: Point, { dir, delay, poison }: Sting): void {
  impact(vfx, chest, target, VENOM_LOOK, { size: 0.85, dir, delay });
  vfx.burst(SKULLS, chest, vfx.n(5), { delay, speed: [1, 3], sizeMul: 1.7 });
  vfx.burst(DRIPS, chest, vfx.n(12), { delay, speed: [2, 5.5], up: 2.5 });
  vfx.burst(FUMES, chest, vfx.n(7), { delay, speed: [0.5, 2], radius: 0.3 });
  vfx.burst(BUBBLES, chest, vfx.n(4), { delay: delay + 0.05, speed: [0.5, 1.5], sizeMul: 0.8 });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 1.9, duration: 0.4, color: VENOM_LOOK.core, alpha: 0.8, delay });
  vfx.decal(DECAL.SOFT, target, { r0: 0.5, r1: 1.7, duration: poison + 0.5, color: 0x24400a, alpha: 0.85, delay });
  // Smaller than the dark stain beneath and 0.2 seconds shorter, so the glow goes out first and
  // the stain is what remains.
  const glow = { r0: 0.5, r1: 1.35, duration: poison + 0.3, color: 0xa6f02a, alpha: 0.6, additive: 1 };
  vfx.decal(DECAL.SOFT, target, { ...glow, delay });
  vfx.sound('okIsabet', target, delay, { gain: 0.8 });
  vfx.sound('zehirFokurtu', target, delay, { gain: 0.9 });
}

/** What hangs around somebody poisoned, wherever he goes; it flares up with every tick. */
function poisonCloud(vfx: VFXSystem, beat: number, ticks: number) {
  // Scratch vector, overwritten several times in each call. It and flashed belong to the returned
  // callback, so each cast needs a poisonCloud of its own.
  const near = new Vector3();
  // Number of the last tick that flared. It keeps a tick from flaring again, since the callback
  // can run many times within one beat.
  let flashed = 0;
  return (point: Point, index: number, elapsed: number): void => {
    const angle = anyAngle();
    const far = randomIn(0.1, 0.45) * vfx.unit;
    const height = randomIn(0.25, 1.1) * vfx.unit;
    pointOnCircle(near, point, angle, far, height);
    vfx.burst(FUMES, near, 2, { speed: [0.2, 0.7], radius: 0.3, sizeMul: 1.9 });
    // Different divisors and remainders spread the extras out: drips at index 0, 3, 6, bubbles at
    // 1, 5, 9, skulls at 2, 7, 12.
    if (index % 3 === 0) vfx.burst(DRIPS, near, 2, { speed: [0.4, 1.2] });
    if (index % 4 === 1) vfx.burst(BUBBLES, near, 1, { speed: [0.1, 0.5], sizeMul: 0.75 });
    if (index % 5 === 2) vfx.burst(SKULLS, near, 1, { sizeMul: 1.1 });
    // A little early, since the next call may come too late.
    const tick = Math.floor(elapsed / beat + 0.08);
    // With a beat of 1, the added 0.08 lets tick 1 flare from 0.92 on. The first test drops tick 0
    // and repeats. The second stops a flare beyond the last tick, which a short beat would reach
    // because the cloud outlives the poison by 0.1.
    if (tick <= flashed || tick > ticks) return;
    // Jumps to the newest tick instead of adding one, so a call that comes after two missed ticks
    // flares once and does not catch up.
    flashed = tick;
    near.set(point.x, point.y + 0.8 * vfx.unit, point.z);
    vfx.burst(VENOM_LOOK.ring, near, 1, { sizeMul: 1.2 });
    vfx.burst(SKULLS, near, 2, { sizeMul: 1.8 });
    vfx.burst(FUMES, near, vfx.n(7), { speed: [0.8, 2.2], radius: 0.35, sizeMul: 1.8 });
    vfx.burst(BUBBLES, near, vfx.n(2), { speed: [0.3, 1], sizeMul: 0.7 });
    vfx.decal(DECAL.SHOCKWAVE, point, { r0: 0.2, r1: 1.5, duration: 0.4, color: VENOM_LOOK.core, alpha: 0.75 });
  };
}

// The trap

const TRAP_LANDS = 0.6;
const IRON = 0xb9c0a8;

/**
 * The trap springs at landing plus arming, 0.6 + 0.7 = 1.3 by default, and the cast ends at 1.3 +
 * 2 + 0.3 = 3.6. Damage and stun strike at the same moment within the same reach, and the area
 * stays for as long as the stun. Hits, area and spikes take reach, which is already scaled;
 * throwTrap and springTrap take the plain radius.
 */
function dikenTuzagi(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, radius = 3, arm = 0.7, hold = 2 } = options;
  const dir = facing(options);
  const reach = radius * vfx.unit;
  const springs = TRAP_LANDS + arm;
  if (vfx.isVisibleSegment(from, target, reach + 3)) {
    throwTrap(vfx, options, handPoint(vfx, from, dir, 1.3), radius, springs);
    springTrap(vfx, target, radius, springs, hold);
    trapSpikes(vfx, target, reach, springs, hold);
  }
  shakeIfAsked(vfx, options, springs, 0.28, 0.25);
  const position = toVec(target);
  return {
    duration: springs + hold + 0.3,
    castTime: 0.44,
    hits: [
      { time: springs, position, radius: reach },
      { time: springs, position, radius: reach, kind: 'stun', duration: hold },
    ],
    area: { center: position, radius: reach, start: springs, duration: hold },
  };
}

/**
 * The shot starts at 0.14 and lasts 0.46, which adds up to TRAP_LANDS. Change one of them alone
 * and the dust, the jaws and the landing sound miss the moment when the trap touches the ground.
 */
function throwTrap(
  vfx: VFXSystem,
  options: EffectNeeds<'from' | 'target'>,
  hand: Point,
  radius: number,
  springs: number,
): void {
  const { from, target } = options;
  const delay = TRAP_LANDS;
  const trails = [{ width: 0.2, length: 0.12, color: VENOM_LOOK.edge, intensity: 0.8 }];
  const look = { scale: 1.25, pitchSpin: 13, tint: 0x8fb02a, tintMix: 0.8, emissive: 0.15, trails };
  const floor = above(vfx, target, 0.12);
  vfx.shoot('bomb', hand, floor, { delay: 0.14, duration: 0.46, arc: 2.4, ...look });
  dustRing(vfx, target, { size: 0.9, delay });
  vfx.decal(DECAL.TRAP, target, { r0: 0.3, r1: 0.52 * radius, duration: 0.2, color: IRON, rot: 0, delay });
  // The open jaws are two decals end to end: the one above grows from 0.6 to 0.8, and this one
  // holds the same size until the trap springs. Its duration comes to arm - 0.2, so arm has to be
  // longer than 0.2. The fixed rot keeps the picture from turning at the change.
  vfx.decal(DECAL.TRAP, target, { r1: 0.52 * radius, duration: springs - 0.8, color: IRON, rot: 0, delay: 0.8 });
  // Ends 0.05 after the trap springs (0.6 + 0.75 = 1.35 for 1.3), which covers the change to the
  // ring that springTrap draws.
  const ring = { r1: radius, duration: springs - 0.55, color: 0xc8f03a, alpha: 0.9, spin: 0.6 };
  vfx.decal(DECAL.AOE, target, { ...ring, delay });
  vfx.burst(VENOM_LOOK.spark, floor, vfx.n(6), { delay, dir: UP, spread: 1, speed: [2, 5] });
  shout(vfx, options, 'hup', from, 0.09, 0.6);
  vfx.sound('savurma', from, 0.1, { gain: 0.8 });
  vfx.sound('metalCarpma', target, delay, { gain: 0.5 });
  vfx.sound('fitil', target, 0.7, { gain: 0.4 });
}

/**
 * delay is the moment of springing, not of landing; the effects below count from it.
 */
function springTrap(vfx: VFXSystem, target: Point, radius: number, delay: number, hold: number): void {
  const floor = above(vfx, target, 0.12);
  // Begins at 0.52 * radius, the size at which throwTrap leaves the open jaws, and closes to the
  // 0.3 * radius that the next decal holds. For radius 3 that is 1.56 down to 0.9 in 0.1 seconds.
  // The factors must agree across both functions, or the jaws jump.
  const shut = { r0: 0.52 * radius, r1: 0.3 * radius, duration: 0.1, color: 0xdde4c8, rot: 0 };
  vfx.decal(DECAL.TRAP, target, { ...shut, delay });
  vfx.decal(DECAL.TRAP, target, { r1: 0.3 * radius, duration: hold, color: 0x9aa088, rot: 0, delay: delay + 0.1 });
  vfx.burst(VENOM_LOOK.glow, floor, 1, { delay, sizeMul: 2.6 });
  vfx.burst(VENOM_LOOK.star, floor, vfx.n(2), { delay, sizeMul: 1.4, speed: [0.5, 1.5] });
  vfx.burst(VENOM_LOOK.spark, floor, vfx.n(22), { delay, flat: true, speed: [5, 12], up: 3 });
  vfx.burst(DEBRIS, target, vfx.n(12), { delay, dir: UP, spread: 1.1, speed: [4, 9], radius: 0.5 * radius });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.4, r1: radius + 0.8, duration: 0.4, color: VENOM_LOOK.core, delay });
  const moss = { r0: 0.6 * radius, r1: 1.05 * radius, duration: hold + 0.6, color: 0x2e4410, alpha: 0.6 };
  vfx.decal(DECAL.SOFT, target, { ...moss, delay });
  vfx.decal(DECAL.AOE, target, { r1: radius, duration: hold, color: 0x7fc21e, alpha: 0.55, spin: -0.4, delay });
  // Jitter follows hold, 1.6 for a hold of 2, so the bubbling stretches with the stun; the fumes
  // below use the full hold.
  const boil = { flat: true, radius: 0.8 * radius, speed: [0.3, 1.2], up: 0.4, jitter: 0.8 * hold } as const;
  vfx.burst(BUBBLES, floor, vfx.n(14), { ...boil, delay: delay + 0.05 });
  const fumes = { flat: true, radius: 0.85 * radius, speed: [0.1, 0.5], jitter: hold } as const;
  vfx.burst(FUMES, floor, vfx.n(22), { ...fumes, delay: delay + 0.1 });
  vfx.sound('tuzakKapan', target, delay);
  vfx.sound('vurusOrta', target, delay + 0.02, { gain: 0.7 });
  vfx.sound('zehirFokurtu', target, delay + 0.5, { gain: 0.6 });
  vfx.sound('zehirFokurtu', target, delay + 1.3, { gain: 0.5 });
}

/**
 * Spikes come up from the inside out: the inner ring 0.02 after the trap springs, the outer one at
 * 0.07. They stick for about as long as the stun, between 1.75 and 2.1 for a hold of 2.
 */
function trapSpikes(vfx: VFXSystem, target: Point, reach: number, springs: number, hold: number): void {
  // The omitted fields are the ones in which the two rings differ; the spreads below add them.
  const shared: Omit<SpikeRing, 'count' | 'radius' | 'height' | 'delay'> = {
    stagger: 0.008,
    stick: [hold - 0.25, hold + 0.1],
    bulk: 0.75,
    lean: 0.3,
    look: { tintMix: 0.92, emissive: 0.12 },
    tip: (at, delay) => vfx.burst(DRIPS, at, 1, { delay, speed: [0.5, 1.5] }),
  };
  // For radius 3 the rings stand at 1.14 and 2.46 units, both inside the reach that the hits use.
  const inner = { count: 6, radius: 0.38 * reach, height: [0.6, 0.95], delay: springs + 0.02 } as const;
  const outer = { count: 11, radius: 0.82 * reach, height: [0.85, 1.35], delay: springs + 0.07 } as const;
  spikeRing(vfx, target, { ...shared, ...inner, tints: [0x9fc832] });
  spikeRing(vfx, target, { ...shared, ...outer, tints: [0x6f9a1e] });
}

// The arrow that bounces from foe to foe

const BOUNCE_TRAILS = [
  { width: 0.5, length: 0.16, color: VENOM_LOOK.edge, intensity: 1 },
  { width: 0.16, length: 0.2, color: 0xf6ffc0, intensity: 1.5 },
];

/**
 * Walks the chain leg by leg, and each leg starts where and when the one before ended. With no
 * targets there are no hits, and the duration is 0.3 + 0.4 = 0.7.
 */
function sekenOk(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, maxTargets = 5 } = options;
  const { unit } = vfx;
  const dir = facing(options);
  const hand = handPoint(vfx, from, dir);
  const bounces = chainTargets(options, maxTargets).map((point) => above(vfx, point, 0.85));
  const seen = chainVisible(vfx, [from, ...bounces], 3);
  if (seen) bounceDraw(vfx, options, hand);
  // Running time of the arrow, starting at its release. bounceDraw plays the shot sound at the
  // same 0.3, so the two numbers go together.
  let clock = 0.3;
  let last = hand;
  const hits = bounces.map((at, index): EffectHit => {
    const far = last.distanceTo(at);
    // The first leg flies at 36 units per second, later ones at 30. With 9 and then 6 units, the
    // hits come at 0.3 + 0.25 = 0.55 and 0.55 + 0.2 = 0.75. The floor of 0.09 keeps targets that
    // stand close together from being hit in the same instant.
    const duration = Math.max(0.09, far / ((index ? 30 : 36) * unit));
    if (seen) {
      const final = index === bounces.length - 1;
      // The first shot is almost flat. Later hops rise with their length, 0.25 + 0.54 = 0.79 for 6
      // units, up to 1.1 from about 9.4 units on.
      const arc = index ? Math.min(1.1, 0.25 + (0.09 * far) / unit) : 0.15;
      const look = { scale: 1.2, tint: 0xd8ff5a, emissive: 0.75, rollSpin: 22, trails: BOUNCE_TRAILS };
      vfx.shoot('arrow', last, at, { delay: clock, duration, arc, stick: final ? 0.9 : 0, ...look });
      // Points to the next target, or, at the last one, along the leg just flown. The height is
      // dropped so that the sparks fly level.
      const way = new Vector3().subVectors(bounces[index + 1] ?? at, final ? last : at).setY(0);
      // Two points straight above each other, or equal, leave no direction, and normalize would
      // return a zero vector; the side of the shot stands in.
      if (way.lengthSq() < 1e-8) way.copy(sideOf(dir));
      bounce(vfx, at, { dir: way.normalize(), delay: clock + duration, index, final });
    }
    // Comes after the drawing, which still needs the start of this leg, and runs unseen too, since
    // the hit times depend on it.
    clock += duration;
    last = at;
    return { time: clock, position: at, index };
  });
  return { duration: clock + 0.4, castTime: 0.45, hits };
}

function bounceDraw(vfx: VFXSystem, options: EffectNeeds<'from'>, hand: Point): void {
  const { from } = options;
  vfx.converge(VENOM_LOOK.inflow, hand, vfx.n(12), { radius: 1.2, time: 0.24 });
  vfx.burst(VENOM_LOOK.ring, hand, 1, { delay: 0.05, sizeMul: 0.6 });
  vfx.burst(VENOM_LOOK.ring, hand, 1, { delay: 0.17, sizeMul: 0.9 });
  vfx.burst(VENOM_LOOK.glow, hand, 1, { delay: 0.3, sizeMul: 1.2 });
  // Runs from 1.6 in to 0.4, the reverse of the other shockwaves here, to match the inflow at the
  // hand.
  vfx.decal(DECAL.SHOCKWAVE, from, { r0: 1.6, r1: 0.4, duration: 0.3, color: VENOM_LOOK.core, alpha: 0.6 });
  vfx.sound('yayGerme', from, 0, { gain: 0.8 });
  vfx.sound('sarj', from, 0, { gain: 0.35 });
  shout(vfx, options, 'hah', from, 0.26, 0.7);
  vfx.sound('okAtis', from, 0.3);
}

interface Bounce {
  /** Where it flies on to. */
  readonly dir: Point;
  readonly delay: number;
  readonly index: number;
  readonly final: boolean;
}

/** Each bounce rings higher than the one before. */
function bounce(vfx: VFXSystem, at: Point, { dir, delay, index, final }: Bounce): void {
  impact(vfx, at, null, VENOM_LOOK, { size: final ? 1.15 : 0.9, dir, delay });
  vfx.burst(VENOM_LOOK.ring, at, 1, { delay, sizeMul: 1.1 });
  vfx.burst(VENOM_LOOK.spark, at, vfx.n(8), { delay, dir, spread: 0.6, speed: [6, 12] });
  const wave = { r0: 0.2, r1: final ? 2.2 : 1.5, duration: 0.32, color: VENOM_LOOK.core, alpha: 0.7 };
  // Undoes the 0.85 by which sekenOk raised the point, so the wave lies at the target's own
  // height.
  vfx.decal(DECAL.SHOCKWAVE, above(vfx, at, -0.85), { ...wave, delay });
  // Rate 1 at the first target and 1.36 at the fifth.
  vfx.sound('sekme', at, delay, { gain: 0.9, rate: 1 + 0.09 * index });
  vfx.sound('okIsabet', at, delay, { gain: 0.6 });
  if (!final) return;
  vfx.burst(VENOM_LOOK.star, at, vfx.n(2), { delay, sizeMul: 1.4, speed: [0.5, 1.5] });
  vfx.burst(VENOM_LOOK.spark, at, vfx.n(14), { delay, speed: [4, 10], up: 2 });
  vfx.sound('okSaplanma', at, delay, { gain: 0.8 });
}

export const VENOM: EffectTable = { zehirOku, dikenTuzagi, sekenOk };
