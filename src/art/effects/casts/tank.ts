/*
 * Builds three cast effects around shields and broken ground: a shield bash that stuns, a leap
 * that shakes the earth and a protective dome. In each, the main function fixes the geometry and
 * the hits, then hands the drawing to helpers that run only when the place is in view. The bash
 * and the leap also carry the caster along by tween, seen or not, and their arrival is timed to
 * the first hit. Lengths appear in two scales: radius in plain units for decals and bursts, reach
 * multiplied by vfx.unit for hits, areas and distance tests.
 */
import type { Vector3 } from 'three';
import { DECAL, SHAPE } from '../ids';
import { type Point, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { DEBRIS, DUST, dustRing, impact, theme } from '../vocab';
import {
  above,
  along,
  blend,
  facing,
  type SpikeRing,
  shakeIfAsked,
  shieldPoint,
  shout,
  spikeRing,
  stunStars,
  throwRocks,
  toVec,
} from './kit';

/** Shields and shaken ground: the tanks. */

const BULWARK = theme(0xe4f0ff, 0x3f86ff);
/**
 * Used for two of the three spike tints, so it sets the main colour of the broken ground.
 */
const STONE = 0x7f8896;

const SHIELD: ParticlePreset = {
  shape: SHAPE.HEX,
  life: [0.35, 0.5],
  size: [1.1, 1.4],
  grow: 1.6,
  rotate: false,
  color: 0xe8f4ff,
  colorEnd: 0x3f86ff,
};
/**
 * Has additive 0 because dust should cover what is behind it and not brighten it.
 */
const RUBBLE_DUST: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.8, 1.3],
  size: [0.7, 1.1],
  grow: 2,
  drag: 2.4,
  gravity: -0.3,
  spin: [-0.8, 0.8],
  color: 0xcac2b4,
  colorEnd: 0x807868,
  alpha: 0.7,
  additive: 0,
};
const MOTES: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.7, 1.2],
  size: [0.14, 0.22],
  grow: 0.3,
  drag: 0.8,
  gravity: -1.2,
  color: 0xe0f0ff,
  colorEnd: 0x3f86ff,
};
const CELLS: ParticlePreset = {
  shape: SHAPE.HEX,
  life: [0.7, 1.2],
  size: [0.2, 0.34],
  grow: 0.7,
  drag: 0.8,
  gravity: -0.8,
  rotate: false,
  color: 0xd0e6ff,
  colorEnd: 0x4a90ff,
};

/**
 * Distance over the ground only. Height is left out, so a foe on a step or slope counts as near as
 * he looks from above.
 */
const flatWay = (a: Point, b: Point): number => Math.hypot(b.x - a.x, b.z - a.z);

// The shield in the face

const BASH_START = 0.24;
const BASH_TIME = 0.16;
/**
 * The moment of impact, which has to equal BASH_START + BASH_TIME: the run begins at 0.24, takes
 * 0.16 and must end as the blow falls.
 */
const BASH = 0.4;

/**
 * Runs the caster up to the foe and strikes. The damage and the stun are two hits at the same
 * moment, and only the stun carries a duration.
 */
function kalkanDarbesi(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { target, stun = 1.5, caster } = options;
  const from = toVec(options.from);
  const dir = facing(options);
  const far = flatWay(from, target) > 1.15 * vfx.unit;
  // Stops 1.15 units short of the foe, at the caster's own height. From 5 units away he runs 3.85;
  // from 1 unit he stays where he is, as the same sum would push him backward.
  const end = far ? along(vfx, target, dir, -1.15).setY(from.y) : from.clone();
  const chest = above(vfx, target, 0.85);
  if (vfx.isVisibleSegment(from, target, 3)) {
    bashRun(vfx, options, end, dir);
    bashHit(vfx, target, chest, end, dir);
    stunStars(vfx, target, 0.48, stun, 0x9fc8ff);
  }
  if (caster) {
    const run = (p: number): void => {
      // Eases out: halfway through the time he has covered 0.75 of the way, so he bursts forward
      // and slows at the foe. The from vector has to stay unchanged during the run.
      caster.position.lerpVectors(from, end, p * (2 - p));
    };
    // The closing callback puts him exactly on end, the same point returned as endPosition.
    vfx.tween(BASH_TIME, run, BASH_START, () => caster.position.copy(end));
  }
  shakeIfAsked(vfx, options, BASH, 0.3, 0.22);
  return {
    duration: 0.85,
    hits: [
      { time: BASH, position: chest },
      { time: BASH, position: chest, kind: 'stun', duration: stun },
    ],
    endPosition: end,
  };
}

/**
 * Gathers light on the shield, then draws the charge from the shield's place at the start to its
 * place at the end. Trails and dust share the caster's run times, so they travel with him.
 */
function bashRun(vfx: VFXSystem, options: EffectNeeds<'from'>, end: Point, dir: Point): void {
  const { from } = options;
  const shield = shieldPoint(vfx, from, dir);
  const there = shieldPoint(vfx, end, dir);
  vfx.converge(BULWARK.inflow, shield, vfx.n(10), { radius: 1.1, time: 0.2 });
  vfx.burst(SHIELD, shield, 1, { delay: 0.1, sizeMul: 0.7 });
  vfx.decal(DECAL.HEX, from, { r0: 0.8, r1: 1.2, duration: 0.39, color: BULWARK.edge, alpha: 0.8 });
  const run = { delay: BASH_START, duration: BASH_TIME };
  vfx.trail(shield, there, { ...run, length: 0.22, width: 1.5, color: BULWARK.edge, intensity: 0.9 });
  vfx.trail(shield, there, { ...run, length: 0.14, width: 0.5, intensity: 1.3 });
  vfx.line(DUST, from, end, vfx.n(6), { t0: BASH_START, t1: BASH, radius: 0.3, up: 0.6 });
  vfx.sound('sarj', from, 0, { gain: 0.3 });
  shout(vfx, options, 'hup', from, 0.16, 0.8);
  vfx.sound('atilma', from, BASH_START, { gain: 0.8 });
}

/**
 * Puts the main blow at BASH and lets a second shield flash and a wider slash follow at 0.46 and
 * 0.45, like an echo. The slashes start from the caster's end point, while cracks and dust lie
 * under the foe.
 */
function bashHit(vfx: VFXSystem, target: Point, chest: Point, end: Point, dir: Vector3): void {
  const delay = BASH;
  impact(vfx, chest, target, BULWARK, { size: 1.4, dir, delay });
  vfx.burst(SHIELD, chest, 1, { delay, sizeMul: 1.5 });
  vfx.burst(SHIELD, chest, 1, { delay: 0.46, sizeMul: 0.9 });
  vfx.burst(BULWARK.spark, chest, vfx.n(16), { delay, dir, spread: 1, speed: [5, 12] });
  // Blending the direction with up throws the debris forward and over the foe, not flat along the
  // ground.
  vfx.burst(DEBRIS, chest, vfx.n(8), { delay, dir: blend(dir, UP, 0.6), spread: 0.8, speed: [4, 8] });
  const low = above(vfx, end, 0.5);
  const arc = { toward: dir, duration: 0.26, growth: 0.35 };
  vfx.slash(low, { ...arc, radius: 1.7, arc: 2.3, width: 0.7, color: BULWARK.edge, intensity: 1.2, delay });
  vfx.slash(low, { ...arc, radius: 2.4, arc: 1.9, width: 0.45, color: 0xe6f2ff, delay: 0.45 });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 2.4, duration: 0.4, color: BULWARK.core, delay });
  vfx.decal(DECAL.CRACK, target, { r1: 1.1, duration: 1.6, color: 0x5fa0ff, delay });
  dustRing(vfx, target, { size: 1.1, delay });
  vfx.sound('kalkanBlok', target, delay);
  vfx.sound('vurusAgir', target, delay, { gain: 0.7 });
}

// A leap that shakes the ground

const LANDS = 0.48;

/**
 * Leaps toward the target if there is one and shakes the ground where he lands. Without a target
 * he jumps on the spot, and the effect is otherwise the same.
 */
function yerSarsintisi(vfx: VFXSystem, options: EffectNeeds<'from'>): EffectResult {
  const { target, radius = 4.5, stun = 1.2 } = options;
  const { unit } = vfx;
  const from = toVec(options.from);
  const dir = facing(options);
  // Lands 1.6 units short of the target: from 6 units away the leap is 4.4. Anyone nearer than 1.6
  // would give a negative length, so it is held at 0.
  const leap = target ? Math.max(0, flatWay(from, target) / unit - 1.6) : 0;
  const land = along(vfx, from, dir, leap);
  const reach = radius * unit;
  if (vfx.isVisibleSegment(from, land, reach + 2)) {
    takeOff(vfx, options, land, dir, radius);
    quake(vfx, land, dir, radius);
    quakeSpikes(vfx, land, reach);
    throwRocks(vfx, above(vfx, land, 0.2), land, {
      count: 7,
      radius: reach,
      delay: LANDS,
      spread: [0.5, 1.15],
      flight: [0.5, 0.8],
      arc: [2, 3.6],
      size: [0.3, 0.6],
      stick: [0.6, 1.2],
      look: { rollSpin: 4 },
    });
  }
  // A longer leap goes higher: 1.1 units on the spot and about 1.63 for a leap of 4.4.
  leapCaster(vfx, options, from, land, (1.1 + 0.12 * leap) * unit);
  shakeIfAsked(vfx, options, LANDS, 0.5, 0.4);
  return {
    duration: 1.58,
    hits: [
      { time: LANDS, position: land, radius: 0.55 * reach },
      { time: 0.61, position: land, radius: reach },
      { time: 0.61, position: land, radius: reach, kind: 'stun', duration: stun },
    ],
    area: { center: land, radius: reach, start: LANDS, duration: 1.5 },
    endPosition: land,
  };
}

function takeOff(vfx: VFXSystem, options: EffectNeeds<'from'>, land: Point, dir: Point, radius: number): void {
  const { from } = options;
  // Marks the landing circle from the start of the cast and fades just after the impact, so the
  // ground shows the reach before it breaks.
  vfx.decal(DECAL.AOE, land, { r1: radius, duration: 0.53, color: 0x6fa8ff, alpha: 0.9, spin: 0.4 });
  const shield = above(vfx, shieldPoint(vfx, land, dir), 0.9);
  vfx.converge(BULWARK.inflow, shield, vfx.n(12), { radius: 1.4, time: 0.3, delay: 0.08 });
  dustRing(vfx, from, { size: 0.7 });
  vfx.sound('atilma', from, 0, { gain: 0.6 });
  shout(vfx, options, 'hiya', from, 0.12, 0.85);
  vfx.sound('savurmaAgir', land, 0.28, { gain: 0.9 });
}

function quake(vfx: VFXSystem, land: Point, dir: Point, radius: number): void {
  const delay = LANDS;
  vfx.burst(BULWARK.glow, along(vfx, land, dir, 0.7, 0.3), 1, { delay, sizeMul: 3.4 });
  vfx.burst(SHIELD, along(vfx, land, dir, 0.7, 0.4), 1, { delay, sizeMul: 1.6 });
  // The crack is drawn twice. The first grows to full size from 0.48 to 0.68, and the second takes
  // over at 0.68 and holds for 2.5 seconds, so the two times must meet.
  const cracks = { r1: 1.02 * radius, color: 0x5fa0ff };
  vfx.decal(DECAL.CRACK, land, { ...cracks, r0: 0.6, duration: 0.2, delay });
  vfx.decal(DECAL.CRACK, land, { ...cracks, duration: 2.5, delay: 0.68 });
  vfx.decal(DECAL.SHOCKWAVE, land, { r0: 0.4, r1: radius + 1.2, duration: 0.5, color: BULWARK.core, delay });
  const second = { r0: 0.3, r1: 0.7 * radius, duration: 0.6, color: 0xc9bfae, alpha: 0.7 };
  vfx.decal(DECAL.SHOCKWAVE, land, { ...second, delay: 0.56 });
  vfx.burst(DEBRIS, land, vfx.n(22), { delay, dir: UP, spread: 1.1, speed: [5, 11], radius: 0.5 * radius });
  vfx.burst(RUBBLE_DUST, land, vfx.n(12), { delay, flat: true, speed: [3, 7], radius: 0.6, up: 0.6 });
  const rim = { flat: true, speed: [1, 3], radius: 0.8 * radius, shell: true, up: 0.8 } as const;
  vfx.burst(RUBBLE_DUST, land, vfx.n(10), { ...rim, delay: 0.62 });
  const floor = { flat: true, radius: 0.85 * radius, up: 1.5, jitter: 0.6, speed: [0, 0.5] } as const;
  vfx.burst(MOTES, land, vfx.n(24), { ...floor, delay: 0.53 });
  const sparks = { dir: UP, spread: 0.9, speed: [5, 11], radius: 0.4 * radius } as const;
  vfx.burst(BULWARK.spark, land, vfx.n(18), { ...sparks, delay });
  vfx.sound('yerSarsinti', land, delay);
  vfx.sound('tasCarpma', land, delay);
  vfx.sound('kalkanBlok', land, delay, { gain: 0.5 });
  vfx.sound('tasCarpma', land, 0.61, { gain: 0.65, rate: 0.85 });
}

/**
 * Raises two rings of spikes. The outer one comes at 0.61 together with the wide hit. It takes the
 * scaled reach, so a reach of 4.5 puts the rings at 1.89 and 3.78.
 */
function quakeSpikes(vfx: VFXSystem, land: Point, reach: number): void {
  // The type leaves out the four values that differ between rings, so the compiler insists that
  // each call below supplies them.
  const shared: Omit<SpikeRing, 'count' | 'radius' | 'height' | 'delay'> = {
    stagger: 0.004,
    stick: [1.2, 1.7],
    bulk: 0.9,
    lean: 0.4,
    tints: [0xa39a8c, STONE, STONE],
    look: { tintMix: 0.96, emissive: 0.04 },
    // Throws a bit of debris for a spike, using the place and delay passed in, so the staggered
    // spikes do not all spray at once.
    tip: (at, delay) => vfx.burst(DEBRIS, at, 1, { delay, speed: [1, 3], up: 2 }),
  };
  spikeRing(vfx, land, { ...shared, count: 7, radius: 0.42 * reach, height: [0.8, 1.2], delay: 0.51 });
  spikeRing(vfx, land, { ...shared, count: 12, radius: 0.84 * reach, height: [1.1, 1.7], delay: 0.61 });
}

function leapCaster(
  vfx: VFXSystem,
  { caster }: EffectNeeds<'from'>,
  from: Vector3,
  land: Vector3,
  height: number,
): void {
  if (!caster) return;
  const fly = (p: number): void => {
    caster.position.lerpVectors(from, land, p);
    // Must follow the lerp, which also writes y and would wipe out the arc. The sine is 0 at both
    // ends and 1 halfway, so he is at full height in the middle.
    caster.position.y = land.y + Math.sin(Math.PI * p) * height;
  };
  // Ends at LANDS, and the final copy sets him on the ground without rounding left over from the
  // sine.
  vfx.tween(LANDS, fly, 0, () => caster.position.copy(land));
}

// The dome

const RISES = 0.42;

/**
 * Raises a dome around the caster's place at the cast and holds it for hold seconds. The dome
 * stays there, even if he walks away.
 */
function korumaKubbesi(vfx: VFXSystem, options: EffectNeeds<'from'>): EffectResult {
  const { from, radius = 4, hold = 5, allies = [] } = options;
  const dir = facing(options);
  const reach = radius * vfx.unit;
  const end = RISES + hold;
  if (vfx.isVisible(from, reach + 2)) {
    raiseShield(vfx, options, shieldPoint(vfx, from, dir));
    openDome(vfx, from, radius, hold);
    // Pulses once a second, beginning one second after the dome rises. With a hold of 5 they come
    // at 1.42, 2.42, 3.42 and 4.42; stopping 0.4 before the end keeps one from starting as the
    // dome closes. A short hold has none.
    for (let delay = 1.42; delay < end - 0.4; delay++) domePulse(vfx, from, radius, delay);
    // Only draws a sign on allies standing within reach, edge included. The shield itself is the
    // single hit below, which covers the area by radius.
    for (const { position } of allies) if (flatWay(from, position) <= reach) shelter(vfx, position);
    closeDome(vfx, from, radius, end);
  }
  const center = toVec(from);
  return {
    duration: end + 0.4,
    castTime: 0.62,
    hits: [{ time: RISES, position: center, radius: reach, kind: 'shield', duration: hold }],
    area: { center, radius: reach, start: RISES, duration: hold },
  };
}

/**
 * Prepares the cast: light flows into the shield, which flashes at 0.38 with its sounds at 0.37,
 * shortly before the dome starts at 0.42.
 */
function raiseShield(vfx: VFXSystem, options: EffectNeeds<'from'>, shield: Point): void {
  const { from } = options;
  vfx.converge(BULWARK.inflow, shield, vfx.n(14), { radius: 1.6, time: 0.3 });
  vfx.decal(DECAL.HEX, from, { r0: 0.6, r1: 1.6, duration: 0.52, color: BULWARK.edge, alpha: 0.9 });
  vfx.burst(SHIELD, shield, 1, { delay: 0.38, sizeMul: 1.3 });
  vfx.burst(BULWARK.glow, shield, 1, { delay: 0.38, sizeMul: 2.2 });
  dustRing(vfx, from, { size: 1.2, delay: 0.38 });
  vfx.sound('sarj', from, 0, { gain: 0.35 });
  shout(vfx, options, 'hup', from, 0.3, 0.8);
  vfx.sound('kalkanBlok', from, 0.37, { gain: 0.8 });
  vfx.sound('kubbeAcilis', from, 0.37);
}

/**
 * Opens the dome with a hexagon floor in two parts. The first grows from 0.42 to 0.72, and the
 * second then stays for hold. Both have rot 0 and no spin, so the pattern does not jump at the
 * change, and floor and dome end together.
 */
function openDome(vfx: VFXSystem, from: Point, radius: number, hold: number): void {
  const delay = RISES;
  vfx.dome(from, { radius, duration: hold + 0.3, color: 0x5f9bff, delay });
  const floor = { r1: radius, color: 0x6fa8ff, alpha: 0.9, rot: 0 };
  vfx.decal(DECAL.HEX, from, { ...floor, r0: 0.4 * radius, duration: 0.3, delay });
  vfx.decal(DECAL.HEX, from, { ...floor, duration: hold, delay: 0.72 });
  vfx.decal(DECAL.SHOCKWAVE, from, { r0: 0.5, r1: radius + 0.6, duration: 0.45, color: BULWARK.core, delay });
  // The clamp keeps the jitter from going negative when the hold is shorter than 0.6 seconds.
  const cells = { flat: true, radius: 0.85 * radius, up: 0.6, jitter: Math.max(0, hold - 0.6) } as const;
  vfx.burst(CELLS, from, vfx.n(30), { ...cells, speed: [0, 0.3], delay: 0.62 });
  const rim = { flat: true, radius: 0.98 * radius, shell: true, jitter: Math.max(0, hold - 0.5) } as const;
  vfx.burst(MOTES, from, vfx.n(26), { ...rim, speed: [0, 0.2], delay: 0.62 });
}

function domePulse(vfx: VFXSystem, from: Point, radius: number, delay: number): void {
  // Slightly smaller than the standing dome, so the two surfaces do not lie in the same place.
  vfx.dome(from, { radius: 0.99 * radius, duration: 0.55, color: 0x9fc8ff, alpha: 0.45, delay });
  const wave = { r0: 0.5 * radius, r1: 1.03 * radius, duration: 0.5, color: BULWARK.edge, alpha: 0.5 };
  vfx.decal(DECAL.SHOCKWAVE, from, { ...wave, delay });
}

/**
 * Waits until 0.57, when the dome has already begun to open, so the sign on the ally reads as a
 * result of it.
 */
function shelter(vfx: VFXSystem, ally: Point): void {
  const delay = 0.57;
  vfx.burst(SHIELD, above(vfx, ally, 1), 1, { delay, sizeMul: 0.8 });
  vfx.decal(DECAL.SHOCKWAVE, ally, { r0: 0.2, r1: 1.2, duration: 0.35, color: BULWARK.core, alpha: 0.6, delay });
}

/**
 * Sends a wave outward from the dome's edge and scatters cells from its shell, just after the
 * shield has run out at end.
 */
function closeDome(vfx: VFXSystem, from: Point, radius: number, end: number): void {
  const wave = { r0: radius, r1: radius + 1.4, duration: 0.4, color: BULWARK.edge, alpha: 0.7 };
  vfx.decal(DECAL.SHOCKWAVE, from, { ...wave, delay: end + 0.1 });
  const shards = { radius: 0.9 * radius, shell: true, speed: [0.5, 2] } as const;
  vfx.burst(CELLS, above(vfx, from, 1.2), vfx.n(14), { ...shards, delay: end + 0.05 });
  vfx.sound('buyuParilti', from, end, { gain: 0.5 });
}

export const TANK: EffectTable = { kalkanDarbesi, yerSarsintisi, korumaKubbesi };
