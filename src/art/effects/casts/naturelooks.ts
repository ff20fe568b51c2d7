/*
 * Builds colour themes and particle presets once, when the module loads. A preset is put together
 * by `look`, either directly or through `cloud`, `chip` or `light`, which pick the shape and may
 * add defaults that the last argument can replace. The results are plain module-wide objects, so
 * whoever needs a variation should spread one into a new object: writing to a preset would change
 * it for every effect that uses it.
 */
import { SHAPE } from '../ids';
import type { ParticlePreset } from '../types';
import { theme } from '../vocab';

/** Fire, water, ice, snow, rock and poison as particles, shared by all dangers of nature. */

export const FIRE_THEME = theme(0xffe9a8, 0xff5a14);
export const WATER_THEME = theme(0xeafcff, 0x3fc4ea);
export const STORM_THEME = theme(0xeaf2ff, 0x6a8aff);
export const ICE_THEME = theme(0xf2fdff, 0x5fb8ff);
export const STONE_THEME = theme(0xf0e2c8, 0x8a7458);
export const POISON_THEME = theme(0xe4ff8a, 0x3fae1a);
/**
 * Starts from the same pale colour as the water theme; only the second colour sets the two apart.
 */
export const FROST_THEME = theme(0xeafcff, 0x3f8cff);

/**
 * Serves both as a range (life, size) and as a start and end colour. The compiler can't tell these
 * apart, so the order of arguments matters: life, size, then colours.
 */
type Pair = readonly [number, number];
/**
 * Leaves out the five fields that `look` takes as arguments of their own, so a preset can't state
 * them twice.
 */
type Rest = Omit<ParticlePreset, 'shape' | 'life' | 'size' | 'color' | 'colorEnd'>;

/**
 * `rest` is spread last. The wrappers below rely on this: whatever they merge into `rest` reaches
 * the preset unchanged.
 */
const look = (
  shape: keyof typeof SHAPE,
  life: Pair,
  size: Pair,
  [color, colorEnd]: Pair,
  rest: Rest,
): ParticlePreset => ({
  shape: SHAPE[shape],
  life,
  size,
  color,
  colorEnd,
  ...rest,
});
/** Smoke covers what lies behind it and turns slowly. */
const cloud = (life: Pair, size: Pair, colors: Pair, rest: Rest): ParticlePreset =>
  look('SMOKE', life, size, colors, { spin: [-0.8, 0.8], additive: 0, ...rest });
/**
 * Tumbles much faster than a cloud, up to 10 either way against 0.8. It sets no `additive`, so
 * chips that should cover what is behind them, such as the rock ones, must pass 0 themselves.
 */
const chip = (life: Pair, size: Pair, colors: Pair, rest: Rest): ParticlePreset =>
  look('SHARD', life, size, colors, { spin: [-10, 10], ...rest });
/**
 * Adds no defaults of its own: a field left out here is left out of the preset too.
 */
const light = (life: Pair, size: Pair, colors: Pair, rest: Rest): ParticlePreset =>
  look('GLOW', life, size, colors, rest);

// Fire

/** The heart of an explosion. */
export const BLAST_CORE = light([0.35, 0.5], [4, 5], [0xfff2c0, 0xff5a14], { grow: 1.6, alpha: 0.95 });
/**
 * Gravity is negative here as in most other puffs and steam, while chunks and drops have it
 * positive; flipping the sign turns the drift around.
 */
export const SMOKE_PUFF = cloud([1.2, 2], [0.9, 1.5], [0xa89a8e, 0x5e5650], {
  grow: 2.2,
  alpha: 0.7,
  drag: 1.6,
  gravity: -1.3,
});
export const FLAME_PUFF = light([0.45, 0.85], [0.6, 1], [0xffd070, 0xe03a10], { grow: 0.5, drag: 1.6, gravity: -3 });
/**
 * Shares its drift fields with no flame: gravity is 5 where the flame has -3, so the two part ways
 * after a burst.
 */
export const CINDERS = light([0.8, 1.4], [0.09, 0.16], [0xffd890, 0xff3a0a], { grow: 0.4, drag: 0.6, gravity: 5 });
/** The narrow column of an eruption. */
export const LAVA_JET = light([0.5, 0.85], [0.45, 0.75], [0xfff0a8, 0xff4a10], {
  grow: 0.7,
  drag: 0.5,
  gravity: 9,
  stretch: 0.04,
});
/** Its gravity times the arcs that are thrown with it. */
export const LAVA_BLOB = light([0.9, 1.4], [0.3, 0.48], [0xffe890, 0xe03a0a], {
  grow: 0.8,
  gravity: 11,
  alphaEnd: 0.5,
});
export const LAVA_SPATTER = light([0.4, 0.8], [0.12, 0.22], [0xffd880, 0xff4a10], {
  grow: 0.5,
  drag: 0.4,
  gravity: 10,
});
export const ASH_CLOUD = cloud([1.8, 3], [1.2, 2], [0x948a84, 0x58504c], {
  grow: 2.2,
  alpha: 0.6,
  drag: 0.7,
  gravity: -1,
});
/**
 * Uses dots rather than `cloud`, so it has to ask for `additive: 0` itself to keep its grey from
 * being added as light.
 */
export const ASH_FALL = look('DOT', [1.6, 2.6], [0.05, 0.09], [0xb8b0a8, 0x807870], {
  alpha: 0.8,
  drag: 1.5,
  gravity: 0.8,
  additive: 0,
});

// Water and storm

export const WATER_BLOB = look('DOT', [0.5, 0.85], [0.2, 0.36], [0xc8f4ff, 0x3a9cd0], {
  grow: 0.7,
  alpha: 0.8,
  gravity: 11,
  additive: 0,
});
/**
 * Same gravity as the blobs above, so drops and blobs thrown together fall at a similar rate;
 * `stretch` is what makes these streaks.
 */
export const WATER_DROPS = look('SPARK', [0.45, 0.8], [0.06, 0.1], [0xeafcff, 0x5ac0ea], {
  grow: 0.5,
  drag: 0.5,
  gravity: 11,
  stretch: 0.05,
});
export const SPRAY_MIST = cloud([0.7, 1.2], [0.7, 1.2], [0xeafaff, 0x9ad0ea], {
  grow: 2,
  alpha: 0.45,
  drag: 2,
  gravity: -0.2,
});
export const FOAM = cloud([0.8, 1.4], [0.4, 0.7], [0xffffff, 0xbfe6f4], {
  grow: 1.5,
  alpha: 0.7,
  drag: 2.5,
  gravity: 0,
});
/**
 * `rotate: false` is set on both bubble presets and on the bats, but on no other shape.
 */
export const BOIL_BUBBLES = look('BUBBLE', [0.35, 0.65], [0.12, 0.26], [0xf2fdff, 0x7ad0ee], {
  grow: 1.6,
  drag: 1.5,
  gravity: -1.6,
  rotate: false,
});
export const STEAM_PUFF = cloud([0.9, 1.6], [0.7, 1.1], [0xffffff, 0xc8dce6], {
  grow: 2.2,
  alpha: 0.5,
  drag: 1.4,
  gravity: -1.8,
});
/**
 * An `additive` of 0.3 lies between the covering clouds at 0 and a pure glow, so the water
 * brightens what is behind it but keeps some body.
 */
export const WATER_JET = light([0.6, 0.95], [0.4, 0.65], [0xd8f8ff, 0x3aa8dc], {
  grow: 1.2,
  alpha: 0.85,
  drag: 0.5,
  gravity: 12,
  stretch: 0.05,
  additive: 0.3,
});
/**
 * Whiter and shorter-lived than the jet around it, at most 0.6 against 0.95, so the bright middle
 * goes out first.
 */
export const JET_CORE = light([0.35, 0.6], [0.5, 0.8], [0xffffff, 0x9ae4ff], { grow: 0.8, alpha: 0.8, gravity: 8 });
/** Swells for as long as the warning lasts. */
export const WAVE_SWELL = light([0.8, 1], [1.6, 2], [0x8ae0ff, 0xeafcff], { grow: 2.4, alpha: 0.15, alphaEnd: 0.7 });
export const STORM_SPARKS = look('SPARK', [0.2, 0.45], [0.06, 0.1], [0xffffff, 0x7a9aff], {
  grow: 0.3,
  drag: 2,
  gravity: 5,
  stretch: 0.05,
});

// Ice and snow

export const FROST_MOTES = look('SNOW', [0.9, 1.5], [0.14, 0.24], [0xffffff, 0xa8dcff], {
  grow: 0.7,
  drag: 1.6,
  gravity: 1.6,
  spin: [-2, 2],
});
/**
 * Leaves `additive` unset, unlike the pebbles and rock chips, which turn it off.
 */
export const ICE_CHIPS = chip([0.5, 0.9], [0.12, 0.24], [0xf2fdff, 0x7accff], { grow: 0.6, drag: 0.8, gravity: 13 });
export const SNOW_PUFF = cloud([0.7, 1.2], [0.6, 1], [0xffffff, 0xc8e0f0], {
  grow: 2.1,
  alpha: 0.75,
  drag: 2.4,
  gravity: -0.1,
});
export const ICE_MIST = cloud([1, 1.7], [0.8, 1.3], [0xe8f8ff, 0xa0d0f0], {
  grow: 2,
  alpha: 0.4,
  drag: 2,
  gravity: 0.1,
});
export const ICE_GLINTS = look('STAR', [0.5, 1], [0.16, 0.28], [0xffffff, 0x8fd8ff], {
  grow: 0.2,
  drag: 2,
  gravity: 0.5,
  spin: [-3, 3],
});
/**
 * Heavy lumps to go with the drifting snow puffs: gravity 12 and little drag, against -0.1 and
 * 2.4.
 */
export const SNOW_CHUNKS = look('DOT', [0.7, 1.2], [0.16, 0.34], [0xffffff, 0xc4dcec], {
  grow: 0.8,
  drag: 0.4,
  gravity: 12,
  additive: 0,
});
export const SNOW_CLOUD = cloud([1.2, 2], [1.3, 2.1], [0xffffff, 0xc0d8ea], {
  grow: 1.9,
  alpha: 0.8,
  drag: 1.6,
  gravity: -0.3,
});
export const ICE_SPLINTERS = chip([0.45, 0.8], [0.3, 0.5], [0xffffff, 0x6ac0ff], { grow: 0.6, drag: 0.8, gravity: 10 });
/**
 * Low drag lets the flakes keep most of the speed they are launched with.
 */
export const BLIZZARD_FLAKES = look('SNOW', [0.6, 1], [0.16, 0.28], [0xffffff, 0xb0e0ff], {
  drag: 0.2,
  gravity: 0.6,
  spin: [-3, 3],
});
/**
 * Has the strongest `stretch` of these presets and names no gravity or drag, so its look depends
 * mainly on the launch speed.
 */
export const BLIZZARD_STREAKS = look('SPARK', [0.3, 0.5], [0.05, 0.09], [0xffffff, 0x9ad4ff], {
  alpha: 0.8,
  stretch: 0.09,
});
export const BLIZZARD_PUFFS = cloud([0.9, 1.4], [1, 1.7], [0xf4fbff, 0xb8d8ee], { grow: 1.7, alpha: 0.4, drag: 0.6 });

// Rock and poison

export const ROCK_DUST = cloud([1.1, 1.8], [1.1, 1.7], [0x958878, 0x4f473f], {
  grow: 2,
  alpha: 0.8,
  drag: 2.2,
  gravity: -0.25,
});
/**
 * Its own `spin` replaces the cloud default of 0.8 either way, and gravity 4.5 pulls it down where
 * other dust hangs.
 */
export const GRIT_FALL = cloud([0.8, 1.3], [0.28, 0.46], [0xb4a690, 0x6a5f52], {
  grow: 1.9,
  alpha: 0.6,
  drag: 0.6,
  gravity: 4.5,
  spin: [-1, 1],
});
export const PEBBLES = chip([0.6, 1], [0.07, 0.13], [0x9a8e7e, 0x5a5148], {
  grow: 0.8,
  drag: 0.2,
  gravity: 14,
  additive: 0,
});
/**
 * The heaviest of the presets at gravity 15, just above the pebbles at 14.
 */
export const ROCK_CHIPS = chip([0.7, 1.1], [0.16, 0.3], [0x8a8072, 0x524a42], {
  grow: 0.7,
  drag: 0.8,
  gravity: 15,
  spin: [-9, 9],
  additive: 0,
});
export const POISON_SMOG = cloud([1.7, 2.7], [1.2, 1.9], [0xa6f05a, 0x3f7e1e], {
  grow: 1.8,
  alpha: 0.55,
  drag: 1.2,
  gravity: -0.3,
  spin: [-0.5, 0.5],
});
/**
 * Drag and gravity match the smog above, so glow and smoke drift together; change them as a pair.
 * The low alpha keeps overlapping glows from washing the smoke out.
 */
export const POISON_HAZE = light([1.3, 2.1], [1.5, 2.3], [0x8aff3a, 0x2a8a10], {
  grow: 1.3,
  alpha: 0.32,
  drag: 1.2,
  gravity: -0.3,
});
export const POISON_BUBBLES = look('BUBBLE', [0.5, 0.9], [0.12, 0.26], [0xd4ff7a, 0x5ac21a], {
  grow: 1.5,
  alpha: 0.9,
  drag: 2,
  gravity: -1.1,
  rotate: false,
});
export const SPORES = light([1.2, 2], [0.07, 0.11], [0xeaff8a, 0x6acf2a], { grow: 0.5, drag: 1, gravity: -0.6 });
/**
 * Dark colours need `additive: 0`: added as light, they would hardly show.
 */
export const BATS = look('BAT', [1, 1.45], [0.55, 0.8], [0x5a4c70, 0x3a3048], {
  alphaEnd: 0.25,
  drag: 0.15,
  rotate: false,
  additive: 0,
});
export const BAT_SHADE = light([0.6, 0.9], [1.6, 2.2], [0xa47cff, 0x4a2a8a], { grow: 1.2, alpha: 0.22, drag: 0.3 });
/**
 * Nearly black, which works only because `cloud` covers instead of adding light.
 */
export const BAT_WISP = cloud([0.7, 1.1], [0.9, 1.4], [0x2a2234, 0x16121c], {
  grow: 1.8,
  alpha: 0.35,
  drag: 2,
  gravity: -0.2,
  spin: [-1, 1],
});

// The frost castle

export const ICE_SHARDS = chip([0.45, 0.8], [0.12, 0.24], [0xf2fdff, 0x6fc4ff], {
  grow: 0.5,
  drag: 1,
  gravity: 13,
  spin: [-12, 12],
});
export const SNOWFLAKES = look('SNOW', [0.6, 1], [0.24, 0.4], [0xffffff, 0x8fd6ff], {
  grow: 0.6,
  drag: 2.5,
  gravity: 1.2,
  spin: [-2, 2],
});
export const FROST_MIST = cloud([0.9, 1.5], [0.7, 1.1], [0xe6f6ff, 0x9fd0f0], {
  grow: 2,
  alpha: 0.45,
  drag: 2.5,
  gravity: -0.3,
  spin: [-0.6, 0.6],
});
/**
 * Cold counterpart of the flame puff, with the same drag of 1.6 and gravity of -3.
 */
export const FROST_GLOW = light([0.4, 0.75], [0.6, 1], [0xbfeaff, 0x1f5cff], {
  grow: 0.3,
  alpha: 0.9,
  drag: 1.6,
  gravity: -3,
});
/**
 * Grows and fades like the core of a fire explosion, but starts larger, at 5 to 6 against 4 to 5.
 */
export const FROST_FLASH = light([0.4, 0.55], [5, 6], [0xf2fcff, 0x2f7dff], { grow: 1.6, alpha: 0.95 });
export const FROST_SPARKS = look('SPARK', [0.5, 0.9], [0.06, 0.1], [0xffffff, 0x8fd8ff], {
  grow: 0.4,
  drag: 1.4,
  gravity: 6,
  stretch: 0.05,
});
export const BREATH_CLOUD = cloud([0.7, 1.1], [1.3, 2], [0xf4fbff, 0x8fc4ee], {
  grow: 1.8,
  alpha: 0.75,
  drag: 1.6,
  gravity: 1.5,
  spin: [-1.2, 1.2],
});
/**
 * Lives about half as long as the breath cloud and is smaller, so the light fades while the cloud
 * still hangs.
 */
export const BREATH_GLOW = light([0.35, 0.6], [1.1, 1.7], [0xdff6ff, 0x2f8cff], {
  grow: 0.8,
  alpha: 0.6,
  drag: 1.2,
  gravity: 3,
});
/**
 * Differs from the ice glints mainly in gravity, -0.4 against 0.5, so these drift the other way.
 */
export const FROST_GLINTS = look('STAR', [0.6, 1.2], [0.18, 0.3], [0xffffff, 0x9fe0ff], {
  grow: 0.2,
  drag: 2,
  gravity: -0.4,
  spin: [-3, 3],
});
