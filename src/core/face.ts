import { clamp } from './math';
import { TOP_HALL } from './tables/buildings';
import { CLASS_BY_ID } from './tables/classes';
import { COSMETIC_BY_ID, type CosSlot } from './tables/cosmetics';
import type { Sex } from './tables/names';
import { SKIN_BY_ID } from './tables/skins';

/**
 * How a lord looks to others: his castle in what it wears, and his strongest hero. It travels as some forty letters, its
 * words parted by strokes, so that every row of a table can carry one.
 */

export interface Face {
  readonly hall: number;
  /** What the castle wears, in the order of `FACE_SLOTS`; empty for its usual look. */
  readonly looks: readonly string[];
  readonly champion: Champion | null;
}

/** Who stands before the castle. */
interface Champion {
  readonly cls: string;
  /** Empty for the usual clothes of his class. */
  readonly skin: string;
  readonly sex: Sex;
}

export const FACE_SLOTS = ['keep', 'banner', 'pattern', 'keepOrn'] as const satisfies readonly CosSlot[];

export function faceText({ hall, looks, champion }: Face): string {
  const { cls, skin, sex } = champion ?? { cls: '', skin: '', sex: '' };
  return [hall, ...looks, cls, skin, sex].join('|');
}

/** Only what the tables know; nothing for a class that doesn't exist. */
export function championOf(cls: string, skin = '', sex = 'm'): Champion | null {
  if (!Object.hasOwn(CLASS_BY_ID, cls)) return null;
  const worn = Object.hasOwn(SKIN_BY_ID, skin) && SKIN_BY_ID[skin]?.cls === cls;
  return { cls, skin: worn ? skin : '', sex: sex === 'f' ? 'f' : 'm' };
}

/** Reads what another lord's server or city has told: a look or a class that isn't in the tables counts for none. */
export function readFace(text: unknown): Face | null {
  if (typeof text !== 'string' || !text) return null;
  const [hall, ...words] = text.split('|');
  const looks = FACE_SLOTS.map((slot, i) => {
    const id = words[i] ?? '';
    return Object.hasOwn(COSMETIC_BY_ID, id) && COSMETIC_BY_ID[id]?.slot === slot ? id : '';
  });
  const [cls = '', skin, sex] = words.slice(FACE_SLOTS.length);
  return { hall: clamp(Math.trunc(Number(hall)) || 1, 1, TOP_HALL), looks, champion: championOf(cls, skin, sex) };
}
