/*
 * Draws how bodies take blows and how bosses come, rage and die, and redraws loose particles of
 * the engine. A blow enters through hit, which fills the shared vectors spot and away and then
 * picks one of three sprays by what the body is made of; the sprays read those vectors, so they
 * depend on hit going first. Presets are built from colour tables and asked for by key. Without a
 * stage, hit and soften answer false and rage does nothing, while intro and death fall back on
 * plainer effects through fx.
 */
import { Vector3 } from 'three';
import { DECAL, SHAPE } from '../effects/ids';
import { randomIn, UP } from '../effects/points';
import type { ParticlePreset } from '../effects/types';
import { beam } from './beams';
import { explosion, ring, shock } from './blows';
import type { Gore } from './bosskits';
import { darkened, elementPart, elementTheme } from './elements';
import type { Particle } from './engine';
import type { BossStage, MonsterEffects } from './monster';
import { FX_ELEMENT_COLORS, type FxElement } from './tables';
import { cachedPreset, particlePreset, smokePreset } from './vocab';

/** How monsters take a blow, what lies on the ground afterwards, and how bosses come, rage and die. */

const { DOT, GLOW, SHARD, SMOKE, SPARK, STAR } = SHAPE;

// What a body is made of

type Liquid = 'blood' | 'ichor' | 'dark';

/** Colours of its drops, its mist and its pool. */
const LIQUIDS: Readonly<Record<Liquid, { a: number; b: number; mist: number; pool: number }>> = {
  blood: { a: 0xd8242a, b: 0x7a0c14, mist: 0xb02a30, pool: 0x5a0a10 },
  ichor: { a: 0xa8e03a, b: 0x4a8a1a, mist: 0x86b840, pool: 0x3a6a14 },
  dark: { a: 0x5a3a7a, b: 0x1c1028, mist: 0x4a3460, pool: 0x180e22 },
};

/**
 * Built by exclusion: a new kind of Gore that is neither liquid nor spirit lands here, and SOLIDS
 * does not compile until it has colours for it.
 */
type Solid = Exclude<Gore, Liquid | 'spirit'>;

/** Colours of its chips and its dust; `glow`: the chips shine. */
const SOLIDS: Readonly<Record<Solid, { a: number; b: number; dust: number; glow?: true }>> = {
  stone: { a: 0xa89a86, b: 0x5e5448, dust: 0xb0a28c },
  bone: { a: 0xf0e8d4, b: 0xa89878, dust: 0xd8ccb0 },
  metal: { a: 0xc8d0d8, b: 0x5a626c, dust: 0x8a8e94 },
  ice: { a: 0xeaf8ff, b: 0x6ab8f0, dust: 0xd8ecf8, glow: true },
  crystal: { a: 0xf0e8ff, b: 0x9a7aff, dust: 0xc8b8e8, glow: true },
};

/**
 * Pull and drag of the flying drops and chips. splat reckons with the same two numbers where the
 * drops come down, so a change made only in a preset would part the marks from the drops.
 */
const FALL = 12;
const DRAG = 0.6;
const FLASH = particlePreset(GLOW, 0xffffff, 0xffe0c0, { life: [0.08, 0.12], size: 0.7, grow: 1.5 });
const CRIT_FLASH = particlePreset(STAR, 0xffffff, 0xffd060, { life: [0.16, 0.22], size: 1, grow: 0.5 });
const METAL_SPARK = particlePreset(SPARK, 0xfff4c8, 0xff9a30, {
  life: [0.25, 0.45],
  size: [0.05, 0.08],
  grow: 0.3,
  drag: 1.5,
  gravity: 14,
  stretch: 0.04,
});

/**
 * Three looks of one liquid: 'drop' flies out and lives long enough to land, 'fine' is gone after
 * 0.38 s at most, and 'drip' is the thickest. Both kind and name belong in the key, to keep the
 * looks apart.
 */
const drops = (kind: Liquid, name: 'drop' | 'fine' | 'drip'): ParticlePreset =>
  cachedPreset(`gore:${kind}:${name}`, () => {
    const { a, b } = LIQUIDS[kind];
    // Without additive blending, which can only brighten what lies behind, so that dark liquids
    // stay visible.
    const wet = { gravity: FALL, additive: 0 } as const;
    if (name === 'drop') {
      const look = {
        life: [0.9, 1.2],
        size: [0.024, 0.042],
        grow: 0.8,
        alphaEnd: 0.8,
        drag: DRAG,
        stretch: 0.03,
      } as const;
      return particlePreset(DOT, a, b, { ...wet, ...look });
    }
    if (name === 'fine') {
      const look = {
        life: [0.22, 0.38],
        size: [0.012, 0.02],
        grow: 0.7,
        alphaEnd: 0.4,
        drag: 1.5,
        stretch: 0.03,
      } as const;
      return particlePreset(DOT, a, b, { ...wet, ...look });
    }
    const look = {
      life: [0.9, 1.2],
      size: [0.04, 0.06],
      grow: 0.9,
      alphaEnd: 0.85,
      drag: 0.3,
      stretch: 0.015,
    } as const;
    return particlePreset(DOT, a, b, { ...wet, ...look });
  });

const mist = (kind: Liquid): ParticlePreset =>
  cachedPreset(`gore:${kind}:mist`, () => {
    const color = LIQUIDS[kind].mist;
    const look = { life: [0.3, 0.5], size: [0.2, 0.32], grow: 2.2, alpha: 0.32, drag: 4, gravity: -0.3 } as const;
    return smokePreset(color, darkened(color, 0.6), look);
  });

const chips = (kind: Solid): ParticlePreset =>
  cachedPreset(`gore:${kind}:chip`, () => {
    const { a, b, glow } = SOLIDS[kind];
    const look = {
      life: [0.7, 1.1],
      size: [0.06, 0.13],
      grow: 0.8,
      drag: DRAG,
      gravity: FALL,
      spin: [-14, 14],
    } as const;
    // Shining chips add light and fade away entirely; dull ones cover what is behind them and
    // still have an alpha of 0.8 when their life ends.
    return particlePreset(SHARD, a, b, { ...look, alphaEnd: glow ? 0 : 0.8, additive: glow ? 1 : 0 });
  });

const dustOf = (kind: Solid): ParticlePreset =>
  cachedPreset(`gore:${kind}:dust`, () => {
    const { dust } = SOLIDS[kind];
    // Dust of ice sinks and is a little thinner; the dust of other solids rises, as the sign of
    // its gravity shows.
    const cold = kind === 'ice';
    const look = { life: [0.45, 0.8], size: [0.25, 0.4], grow: 2.6, drag: 3.5 } as const;
    return smokePreset(dust, darkened(dust, 0.7), { ...look, alpha: cold ? 0.35 : 0.42, gravity: cold ? 0.4 : -0.4 });
  });

const glowOf = (element: FxElement, name: 'spirit' | 'cold'): ParticlePreset =>
  cachedPreset(`gore:${element}:${name}`, () => {
    const [light, main] = FX_ELEMENT_COLORS[element];
    // The same glow serves two bodies: scatter uses the larger specks for spirits, chip the
    // smaller ones for bone.
    const size = name === 'spirit' ? ([0.08, 0.16] as const) : ([0.07, 0.12] as const);
    return particlePreset(GLOW, light, main, { life: [0.5, 0.9], size, grow: 0.4, drag: 2.1, gravity: -1.5 });
  });

const wisps = (element: FxElement): ParticlePreset =>
  cachedPreset(`gore:${element}:wisp`, () => {
    const [, main] = FX_ELEMENT_COLORS[element];
    const look = { life: [0.45, 0.75], size: [0.3, 0.45], grow: 2.4, alpha: 0.4, drag: 3, gravity: -0.8 } as const;
    return particlePreset(SMOKE, main, darkened(main, 0.5), { ...look, spin: [-1, 1] });
  });

// Blows

/** A blow as it lands: where, which way the spray flies, how strong. */
interface Wound {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  /**
   * Direction of the blow over the ground. If both parts are zero the spray simply goes upward and
   * the marks fall around the wound, because normalizing a zero vector leaves it zero.
   */
  readonly dx: number;
  readonly dz: number;
  /** About 0.7 to 2.2. */
  readonly strength: number;
  readonly crit: boolean;
}

/**
 * Scratch vectors, made once and overwritten again and again: hit fills spot and away, bleed fills
 * splash. Their values hold only until the next blow or the next call of soften, so a callback
 * that runs later must not read them.
 */
const [spot, away, splash] = [new Vector3(), new Vector3(), new Vector3()];

/**
 * Asks the table itself, so the keys of LIQUIDS decide which way a blow goes in hit.
 */
const isLiquid = (gore: Gore): gore is Liquid => gore in LIQUIDS;

/** Marks on the ground where the drops come down; each needs a place of those that are left. */
function splat(boss: MonsterEffects, { v, U }: BossStage, kind: Liquid, wound: Wound): void {
  const { x, y, z, strength, crit } = wound;
  // The floor of 0.2 keeps the root below real and the flight longer than nothing, even for a
  // wound at or under the ground.
  const high = Math.max(0.2, y / U);
  // 2.9 is the middle of the speeds 1.8 to 4 that bleed gives its drops; 0.6 is the upward part of
  // splash and 0.8 its part over the ground. Whoever changes them in bleed has to follow here.
  const up = 2.9 * 0.6;
  // Time until a drop thrown upward at `up` has come down by `high`. Drag is left out here and
  // counts only in the distance below. From a height of 1 the flight takes 0.58 s and `far` is
  // 1.13.
  const flight = (up + Math.sqrt(up * up + 2 * FALL * high)) / FALL;
  const far = (2.9 * 0.8 * (1 - Math.exp(-DRAG * flight))) / DRAG;
  const [w, t] = [splash.x / 0.8, splash.z / 0.8];
  const lay = (along: number, across: number, r: number, delay: number): void => {
    // boss.splats holds how many marks may still be laid. Each one uses up a place, and once none
    // is left the remaining marks of the blow are skipped while its spray still flies.
    if (boss.splats < 1) return;
    boss.splats--;
    // Turns a place given along and across the spray into world axes. The factor U undoes the
    // division above, since `far` was reckoned from y / U.
    const place = { x: x + (w * along - t * across) * U, y: 0, z: z + (t * along + w * across) * U };
    const look = { r0: 0.35 * r, r1: r, duration: 6, color: LIQUIDS[kind].pool, alpha: 0.75, additive: 0, delay };
    v.decal(DECAL.SOFT, place, look);
  };
  const drip = randomIn(0.1, 0.16) * strength * (crit ? 1.25 : 1);
  // The first mark lies almost under the wound, so it waits only for a plain fall: 0.41 s from a
  // height of 1, plus 0.05 s.
  lay(randomIn(0, 0.15), randomIn(-0.15, 0.15), drip, Math.sqrt((2 * high) / FALL) + 0.05);
  const thrown = randomIn(0.05, 0.1) * strength;
  // The thrown mark appears at about the time and distance of an average drop; a critical blow
  // adds another that may lie up to 1.4 times as far.
  lay(far * randomIn(0.7, 1.1), far * randomIn(-0.2, 0.2), thrown, flight * randomIn(0.9, 1.05));
  if (!crit) return;
  const farther = randomIn(0.06, 0.11) * strength;
  lay(far * randomIn(1, 1.4), far * randomIn(-0.25, 0.25), farther, flight * randomIn(1, 1.15));
}

function bleed(boss: MonsterEffects, stage: BossStage, kind: Liquid, wound: Wound, count: number, size: number): void {
  const { v } = stage;
  const { dx, dz, strength, crit } = wound;
  const side = Math.random() < 0.5 ? -1 : 1;
  // Sends the spray to one side by chance, with a little of the blow's own direction. A blow along
  // +x with side 1 gives (0.45, 0, 0.89), about 63 degrees off its line.
  splash.set(0.45 * dx - 0.9 * side * dz, 0, 0.45 * dz + 0.9 * side * dx).normalize();
  // Only after the flat direction has length 1 can it be cut to 0.8 and lifted by 0.6; the result
  // again has length 1, and splat relies on both shares.
  splash.multiplyScalar(0.8).setY(0.6);
  // At least one particle is asked for, however weak the blow. A share of 4 with a count of 2.8
  // asks for 11.
  const n = (share: number): number => v.n(Math.max(1, Math.round(share * count)));
  const few = v.n(crit ? 2 : 1);
  v.burst(drops(kind, 'drop'), spot, n(4), { dir: splash, spread: 0.55, speed: [1.8, 4], sizeMul: size });
  v.burst(drops(kind, 'fine'), spot, n(5), { dir: splash, spread: 0.35, speed: [3, 6], sizeMul: size });
  v.burst(drops(kind, 'drip'), spot, few, { dir: away, spread: 0.6, speed: [0.2, 0.8] });
  const cloud = { dir: splash, spread: 0.5, speed: [0.5, 1.2], sizeMul: 0.7 + 0.3 * strength } as const;
  v.burst(mist(kind), spot, few, cloud);
  // Has to come after splash is set, as the marks are laid along it.
  splat(boss, stage, kind, wound);
}

function scatter({ v }: BossStage, element: FxElement, { strength }: Wound, count: number, size: number): void {
  const n = v.n(Math.max(1, Math.round(7 * count)));
  v.burst(glowOf(element, 'spirit'), spot, n, { dir: away, spread: 1.1, speed: [1.5, 4], sizeMul: size });
  const cloud = { dir: away, spread: 0.6, speed: [0.5, 1.2], sizeMul: 0.8 + 0.3 * strength } as const;
  v.burst(wisps(element), spot, v.n(2), cloud);
  // Only bodies struck by these two elements also glitter; for the others the spray ends here.
  if (element !== 'star' && element !== 'holy') return;
  const glints = { radius: 0.35 * strength, speed: [0.3, 1], sizeMul: size } as const;
  v.burst(elementPart(element, 'glint'), spot, v.n(3), glints);
}

function chip({ v }: BossStage, kind: Solid, element: FxElement, wound: Wound, count: number, size: number): void {
  const { strength, crit } = wound;
  const n = (share: number): number => v.n(Math.max(1, Math.round(share * count)));
  const flying = { dir: away, spread: 0.85, speed: [2, 5.5], up: 1.4, sizeMul: size } as const;
  // Metal gives fewer chips than the rest and makes up for it with sparks below. Ice and crystal
  // add glints, bone adds specks in the colour of the element, and stone adds nothing.
  v.burst(chips(kind), spot, n(kind === 'metal' ? 3 : 5), flying);
  const cloud = { dir: away, spread: 0.7, speed: [0.5, 1.4], sizeMul: 0.7 + 0.3 * strength } as const;
  v.burst(dustOf(kind), spot, v.n(crit ? 3 : 2), cloud);
  if (kind === 'metal') {
    v.burst(METAL_SPARK, spot, n(8), { dir: away, spread: 1, speed: [4, 9], up: 1.5, sizeMul: size });
  } else if (kind === 'ice' || kind === 'crystal') {
    const glint = elementPart(kind === 'ice' ? 'frost' : 'crystal', 'glint');
    v.burst(glint, spot, n(3), { radius: 0.35 * strength, speed: [0.3, 1] });
  } else if (kind === 'bone') v.burst(glowOf(element, 'cold'), spot, n(4), { dir: away, spread: 1, speed: [1, 2.5] });
}

/** What sprays from a body that is struck. */
export function hit(boss: MonsterEffects, wound: Wound, gore: Gore, element: FxElement): boolean {
  const { stage } = boss;
  if (!stage) return false;
  const { v } = stage;
  const { x, y, z, dx, dz, strength, crit } = wound;
  // A critical blow raises the number of particles, not their size: a strength of 2 counts as 2.8,
  // and the size is 1.25 either way.
  const count = crit ? 1.4 * strength : strength;
  const size = 0.75 + 0.25 * strength;
  spot.set(x, y, z);
  // The added height tilts the spray upward, by about 24 degrees when (dx, dz) has length 1.
  away.set(dx, 0.45, dz).normalize();
  v.burst(FLASH, spot, 1, { sizeMul: 0.7 + 0.3 * strength });
  if (crit) v.burst(CRIT_FLASH, spot, 1, { sizeMul: size });
  // Once liquids and spirits are ruled out, the type of `gore` has narrowed to Solid, which chip
  // needs for its tables.
  if (isLiquid(gore)) bleed(boss, stage, gore, wound, count, size);
  else if (gore === 'spirit') scatter(stage, element, wound, count, size);
  else chip(stage, gore, element, wound, count, size);
  return true;
}

// Small particles of the engine

type SoftKind = 'smoke' | 'chip' | 'spark' | 'glow';
const SOFT_SIZES: Readonly<Record<SoftKind, number>> = { smoke: 1.9, chip: 1.2, spark: 1, glow: 1.8 };

/**
 * Guesses the kind from colour and pull alone. A tint of (0.6, 0.55, 0.5) is grey and becomes
 * smoke under a light pull, a chip from 4 on; (1, 0.5, 0.1) is a glow, or a spark above 6.
 */
function softKind({ tint: [r, g, b], grav }: Particle): SoftKind {
  const most = Math.max(r, g, b);
  const grey = most - Math.min(r, g, b) < 0.28 || most < 0.25;
  if (grey) return grav < 4 ? 'smoke' : 'chip';
  return grav > 6 ? 'spark' : 'glow';
}

function softPreset(kind: SoftKind, color: number, gravity: number): ParticlePreset {
  // The size is 1 because soften hands in the real one with each burst, so particles of different
  // sizes can share a preset.
  const all = { size: 1, gravity };
  switch (kind) {
    case 'smoke':
      return smokePreset(color, darkened(color, 0.8), { ...all, grow: 2.2, alpha: 0.45, drag: 2 });
    case 'chip':
      return particlePreset(SHARD, color, darkened(color, 0.6), {
        ...all,
        grow: 0.4,
        alphaEnd: 0.5,
        spin: [-12, 12],
        additive: 0,
      });
    case 'spark':
      return particlePreset(SPARK, color, darkened(color, 0.7), { ...all, grow: 0.3, stretch: 0.02 });
    case 'glow':
      return particlePreset(GLOW, color, color, { ...all, grow: 0.5 });
  }
}

/** Few shades, so that few presets are needed. */
const shade = (value: number): number => Math.round((Math.min(31, Math.round(31 * value)) / 31) * 255);

/** Takes over a new particle of the engine, for its `soft`: the pools draw it finer. */
export function soften({ stage }: { stage: Pick<BossStage, 'v' | 'U'> | null }, part: Particle): boolean {
  if (!stage) return false;
  const { v, U } = stage;
  const kind = softKind(part);
  // Half of the smoke is dropped, yet the answer is still true, so the caller counts the particle
  // as taken over.
  if (kind === 'smoke' && Math.random() < 0.5) return true;
  const { x, y, z, vx, vy, vz, life, s, grav, tint } = part;
  // Packs the three channels into one number after rounding each to steps of 1/31: a tint of 0.5
  // becomes step 16 and then 132 of 255.
  const color = (shade(tint[0]) << 16) | (shade(tint[1]) << 8) | shade(tint[2]);
  // Rounded so that nearly equal pulls share a preset: 9.8 and 10.2 both count as 10.
  const pull = Math.round(grav);
  const preset = cachedPreset(`soft:${kind}:${color}:${pull}`, () => softPreset(kind, color, pull / U));
  const vel = { x: vx / U, y: vy / U, z: vz / U };
  // Borrows the shared spot, which overwrites the place of the last blow; hit sets it anew each
  // time. Speed, life and size come from the particle itself and not from the preset.
  v.burst(preset, spot.set(x, y, z), 1, { vel, life, sizeMul: (s * SOFT_SIZES[kind]) / U });
  return true;
}

// On the ground

const MARKS: Partial<Record<FxElement, 'scorch' | 'frost' | 'pool'>> = {
  fire: 'scorch',
  earth: 'scorch',
  storm: 'scorch',
  frost: 'frost',
  crystal: 'frost',
  poison: 'pool',
  blood: 'pool',
  water: 'pool',
  void: 'pool',
};

/** What an element leaves where it struck; `radius` in the world. */
export function mark(
  { v, U }: BossStage,
  element: FxElement,
  x: number,
  z: number,
  radius: number,
  delay: number,
  duration = 2.6,
): void {
  const [light, main] = FX_ELEMENT_COLORS[element];
  const r1 = radius / U;
  const place = { x, y: 0, z };
  // An element that is not in MARKS gives undefined here, takes none of the branches and leaves
  // the ground as it was.
  const kind = MARKS[element];
  if (kind === 'scorch') {
    // Storm burns in a dark shade of its own colour, while fire and earth share one brown.
    const color = element === 'storm' ? darkened(main, 0.3) : 0x3a1408;
    v.decal(DECAL.SCORCH, place, { r0: 0.8 * r1, r1, delay, duration, color, alpha: 0.75 });
  } else if (kind === 'frost') {
    v.decal(DECAL.SOFT, place, { r0: 0.8 * r1, r1, delay, duration, color: light, alpha: 0.45, additive: 1 });
  } else if (kind === 'pool') {
    v.decal(DECAL.SOFT, place, { r0: 0.75 * r1, r1, delay, duration, color: darkened(main, 0.6), alpha: 0.6 });
  }
}

// The great moments of a boss

export function intro({ stage, fx }: MonsterEffects, x: number, z: number, radius: number, element: FxElement): void {
  const [, main] = FX_ELEMENT_COLORS[element];
  if (!stage) {
    // The plain ring takes the radius in world measure, so it is not divided by U as it is for the
    // decals below.
    ring(fx, x, z, main, 2.4 * radius, 1.2);
    return;
  }
  const { v, U } = stage;
  const r = radius / U;
  const place = { x, y: 0, z };
  v.decal(DECAL.RUNE, place, { r0: 1.1 * r, r1: 1.3 * r, duration: 2.4, color: main, alpha: 0.75, spin: 1.2 });
  v.decal(DECAL.SHOCKWAVE, place, { r0: 0.5, r1: 3 * r, duration: 0.9, color: main, alpha: 0.8, delay: 0.3 });
  const motes = { radius: 1.2 * r, up: 2, speed: [0.2, 1], jitter: 1.4 } as const;
  v.burst(elementPart(element, 'mote'), place, v.n(36), motes);
}

export function rage(
  { stage }: MonsterEffects,
  x: number,
  z: number,
  radius: number,
  element: FxElement,
  top: number,
): void {
  if (!stage) return;
  const { v, P, U } = stage;
  const [, main] = FX_ELEMENT_COLORS[element];
  const r = radius / U;
  const place = { x, y: 0, z };
  v.burst(elementTheme(stage, element).glow, { x, y: 0.6 * top, z }, 1, { sizeMul: 3 + 0.4 * r });
  // The red wave starts first and runs to 1.4 r; the one in the element's colour follows 0.1 s
  // later and stops at r, so both can be told apart.
  v.decal(DECAL.SHOCKWAVE, place, { r0: 0.5, r1: 1.4 * r, duration: 0.7, color: 0xff3020, alpha: 0.9 });
  v.decal(DECAL.SHOCKWAVE, place, { r0: 0.5, r1: r, duration: 0.55, color: main, alpha: 0.7, delay: 0.1 });
  v.decal(DECAL.RUNE, place, { r0: 0.45 * r, r1: 0.55 * r, duration: 2.2, color: 0xff4020, alpha: 0.7, spin: -2.5 });
  const motes = { radius: 0.5 * r, up: 2.2, speed: [0.3, 1.2], jitter: 1.6 } as const;
  v.burst(elementPart(element, 'mote'), place, v.n(40), motes);
  v.burst(P.DUST, place, v.n(14), { flat: true, speed: [3, 6], radius: 0.3 * r });
}

/** Seconds from the first crack to the last blow. */
const DEATH_BLOW = 0.95;

function plainDeath(boss: MonsterEffects, x: number, z: number, radius: number, color: number): void {
  const { fx } = boss;
  // Called inside each callback, so that an explosion picks its place when it goes off, at most
  // half the radius from the centre on either axis.
  const near = (): number => randomIn(-0.5, 0.5) * radius;
  for (const t of [0.15, 0.4, 0.65]) boss.later(t, () => explosion(fx, x + near(), z + near(), 0.5 * radius, color));
  boss.later(DEATH_BLOW, () => {
    shock(fx, x, z, 2.6 * radius, color);
    beam(fx, [x, 30, z], [x, 0, z]);
  });
}

function pillar(stage: BossStage, x: number, z: number, r: number, element: FxElement, top: number): void {
  const { v, P } = stage;
  const [light, main] = FX_ELEMENT_COLORS[element];
  const th = elementTheme(stage, element);
  const delay = DEATH_BLOW;
  // Three heights over the same spot; top is a world height and is not divided by U. The cast is
  // needed because map on an array gives Vector3[] and not a tuple of three.
  const [ground, heart, sky] = [0, 0.5 * top, 34].map((y) => new Vector3(x, y, z)) as [Vector3, Vector3, Vector3];
  v.burst(th.glow, heart, 1, { sizeMul: 5 + r, delay });
  const up = { delay, duration: 0.12 };
  v.trail(ground, sky, { ...up, length: 0.9, width: 1.4 * r, color: main, intensity: 1.8 });
  v.trail(ground, sky, { ...up, length: 0.8, width: 0.5 * r, color: 0xffffff, intensity: 1.6 });
  // Three waves 0.09 s apart, each smaller and slower than the one before: they end at 3.4 r, 2.7
  // r and 2 r after 0.7, 0.85 and 1 s.
  for (let j = 0; j < 3; j++) {
    const look = { color: j === 1 ? light : main, alpha: 0.95 - 0.2 * j, delay: delay + 0.09 * j };
    v.decal(DECAL.SHOCKWAVE, ground, { ...look, r0: 0.5, r1: r * (3.4 - 0.7 * j), duration: 0.7 + 0.15 * j });
  }
  v.burst(elementPart(element, 'bit'), heart, v.n(40), { speed: [5, 12], up: 3, delay });
  v.burst(th.spark, heart, v.n(36), { speed: [6, 14], up: 2, delay });
  v.burst(P.DEBRIS, ground, v.n(20), { dir: UP, spread: 1.2, speed: [5, 11], delay });
  const smoke = { radius: 0.7 * r, up: 1.6, delay: delay + 0.1, sizeMul: 1.6 };
  v.burst(elementPart(element, 'smoke'), heart, v.n(16), smoke);
  const motes = { radius: 1.2 * r, up: 2.4, speed: [0.3, 1.4], jitter: 2.2, delay: delay + 0.2 } as const;
  v.burst(elementPart(element, 'mote'), ground, v.n(50), motes);
  P.dustRing(v, ground, { size: Math.min(3, 1.4 + 0.35 * r), delay });
}

/** A boss cracks, shines and bursts; answers in how many seconds the last blow comes. */
export function death(
  boss: MonsterEffects,
  x: number,
  z: number,
  radius: number,
  element: FxElement,
  top: number,
): number {
  const { stage } = boss;
  if (!stage) {
    plainDeath(boss, x, z, radius, FX_ELEMENT_COLORS[element][1]);
    return DEATH_BLOW;
  }
  const { v, U } = stage;
  const th = elementTheme(stage, element);
  const near = (): number => randomIn(-0.45, 0.45) * radius;
  for (let i = 0; i < 4; i++) {
    // The cracks come at 0.1, 0.3, 0.5 and 0.7 s, all before the last blow at 0.95 s.
    const delay = 0.1 + 0.2 * i;
    const crack = { x: x + near(), y: randomIn(0.3, 0.9) * top, z: z + near() };
    v.burst(th.glow, crack, 1, { sizeMul: 1.6, delay });
    v.burst(th.spark, crack, v.n(10), { speed: [3, 7], delay });
    v.burst(elementPart(element, 'smoke'), crack, v.n(3), { up: 1, delay: delay + 0.05 });
  }
  const r = radius / U;
  // The inflow takes 0.9 of the time to the last blow, about 0.86 s, so it has gathered at mid
  // height just before the pillar rises from there.
  v.converge(th.inflow, { x, y: 0.5 * top, z }, v.n(30), { radius: 1.6 * r, time: 0.9 * DEATH_BLOW });
  pillar(stage, x, z, r, element, top);
  // Takes the world radius and not r, since mark divides by U itself; passing r would divide
  // twice.
  mark(stage, element, x, z, 1.6 * radius, DEATH_BLOW, 5);
  return DEATH_BLOW;
}
