/*
 * Turns an element's colours into the particle presets and the theme its effects are drawn with. A
 * caller asks elementPart for an element and a part; makePart then builds the preset from the
 * colour table and, for heads and bits, from the shape tables. Presets and themes go through a
 * cache, so they are shared and should not be altered by whoever receives them.
 */
import { WHITE } from '../../core/color';
import { SHAPE, type ShapeId } from '../effects/ids';
import type { ParticlePreset, Theme } from '../effects/types';
import { mixColor } from '../models/buildings/kit/color';
import type { EffectContext } from './recipes/types';
import { FX_ELEMENT_COLORS, type FxElement } from './tables';
import { cachedPreset, cachedTheme, particlePreset, smokePreset } from './vocab';

/** What each element throws about: flames, breath, chips, motes, smoke. */

export const darkened = (color: number, share: number): number => mixColor(0, color, share);

/**
 * Asks for no more of the context than the cache needs, so it also serves callers without a full
 * one. The third, dark colour of an element is left to its smoke.
 */
export const elementTheme = (ctx: Pick<EffectContext, 'P'>, element: FxElement): Theme => {
  const [light, main] = FX_ELEMENT_COLORS[element];
  return cachedTheme(ctx, light, main);
};

/** What leads a thing that falls from the sky, and what flies off where it lands. */
const HEADS: Partial<Record<FxElement, ShapeId>> = {
  star: SHAPE.STAR,
  soul: SHAPE.SKULL,
  frost: SHAPE.SNOW,
};
/**
 * Elements missing here throw sparks, and those missing in HEADS are led by a glow.
 */
const BITS: Partial<Record<FxElement, ShapeId>> = {
  earth: SHAPE.SHARD,
  frost: SHAPE.SHARD,
  crystal: SHAPE.SHARD,
  poison: SHAPE.BUBBLE,
  water: SHAPE.DOT,
  blood: SHAPE.DOT,
  star: SHAPE.STAR,
};

type Part = 'flame' | 'breath' | 'head' | 'bit' | 'mote' | 'smoke' | 'streak' | 'glint';

function makePart(element: FxElement, part: Part): ParticlePreset {
  const [light, main, dark] = FX_ELEMENT_COLORS[element];
  const { GLOW, SPARK, STAR } = SHAPE;
  switch (part) {
    case 'flame':
      return particlePreset(GLOW, light, main, {
        life: [0.35, 0.6],
        size: [0.4, 0.7],
        grow: 1.6,
        drag: 2,
        gravity: -2.5,
      });
    case 'breath':
      return particlePreset(GLOW, light, main, { life: [0.5, 0.62], size: [0.45, 0.75], grow: 3.2, gravity: -0.6 });
    case 'head':
      // A head lives less than a tenth of a second, so a longer fall needs new ones along its
      // path.
      return particlePreset(HEADS[element] ?? GLOW, WHITE, main, { life: [0.07, 0.09], size: 1, grow: 0.3 });
    case 'bit': {
      const shape = BITS[element] ?? SPARK;
      // Solid bits fall three times as hard as sparks: earth throws shards with gravity 9, while
      // an element without an entry in BITS gets sparks with 3.
      const fall = { drag: 1.2, gravity: shape === SPARK ? 3 : 9, spin: [-10, 10] } as const;
      return particlePreset(shape, light, main, { life: [0.55, 0.95], size: [0.16, 0.3], grow: 0.4, ...fall });
    }
    case 'mote':
      return particlePreset(GLOW, light, main, {
        life: [1, 1.7],
        size: [0.12, 0.24],
        grow: 0.2,
        drag: 1.2,
        gravity: -2.2,
      });
    case 'smoke':
      // Both tones are the dark colour mixed with white, so even a nearly black element gives
      // smoke that can be seen.
      return smokePreset(mixColor(dark, WHITE, 0.4), mixColor(dark, WHITE, 0.2), {
        life: [0.9, 1.5],
        alpha: 0.4,
        gravity: -1.2,
      });
    case 'streak':
      return particlePreset(SPARK, WHITE, main, { life: [0.25, 0.4], size: [0.25, 0.4], drag: 3, stretch: 0.05 });
    case 'glint':
      return particlePreset(STAR, WHITE, main, { life: [0.25, 0.4], size: [0.12, 0.2], grow: 0.5 });
  }
}

export const elementPart = (element: FxElement, part: Part): ParticlePreset =>
  cachedPreset(`bf:${element}:${part}`, () => makePart(element, part));
