import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import type { City } from '../../core/types/city';
import { FIELD_LEAST, FIELD_OWN, FIELD_SIDE } from '../../game/online/pvp';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarMarch } from '../../net/records/war';
import { isLate } from './fit';

/** How a battle between alliances stands before it begins, by the heroes who really come: the same wherever it is told. */

type Standing = Pick<FieldEntry, 'signed' | 'come' | 'rivals'>;

/**
 * The same with what his own city knows, and the server only after a while: so many of those whom he has named are `late`. More
 * than have been named come only where the best are called up.
 */
export function asKnown(field: FieldEntry, late: number): FieldEntry {
  const { come, signed } = field;
  const n = signed - late;
  if (!come || come.n > signed || n >= come.n) return field;
  return { ...field, come: { n, ...(come.k && n >= FIELD_LEAST && { k: (come.k * come.n) / n }) } };
}

/** So much stronger the enemy is when more heroes of ours are worth a call. */
const STRONGER = 1.1;

/** Of those who have been named so many come; `late`: those of his who won't. */
export const comers = ({ signed, come }: Standing, late: number): number =>
  Math.min(signed - late, come?.n ?? Number.POSITIVE_INFINITY);

/** The enemy is stronger than those who come, and there is room for more. */
export const isFew = ({ come }: Standing): boolean => (come?.k ?? 0) > STRONGER && (come?.n ?? 0) < FIELD_SIDE;

/** He has heroes left who would be of use there, and can come. */
export const couldAdd = (field: FieldEntry, city: City, marches: readonly WarMarch[], now: number): boolean =>
  isFew(field) &&
  field.signed < FIELD_SIDE &&
  field.my.length < FIELD_OWN &&
  city.heroes.some((hero) => {
    return hero.state !== 'gone' && !field.my.includes(hero.id) && !isLate(city, hero, marches, field.at, now);
  });

/** `signs`: others can still be named; a `note` goes on where a sentence stands. Empty while nobody knows who will meet there. */
export function oddsText(field: Standing, signs: boolean, as: 'f' | 'note' = 'f'): string {
  if (field.rivals) return t(`pvp.${as}.rivals`);
  const { n = 0, k = 0 } = field.come ?? {};
  return k ? t(`pvp.${as}.${signs && isFew(field) ? 'only' : 'come'}`, { n, k: percent(k) }) : '';
}
