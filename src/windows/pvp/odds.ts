import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import { FIELD_OWN, FIELD_SIDE } from '../../game/online/pvp';
import type { FieldEntry } from '../../net/records/pvp';

/** How a battle between alliances stands before it begins, by the heroes who really come: the same wherever it is told. */

type Standing = Pick<FieldEntry, 'signed' | 'come'>;

/** So much stronger the enemy is when more heroes of ours are worth a call. */
const STRONGER = 1.1;

/** Of those who have been named so many come; `late`: those of his who won't, as his own city knows best. */
export const comers = ({ signed, come }: Standing, late: number): number =>
  Math.min(signed - late, come?.n ?? Number.POSITIVE_INFINITY);

/** The enemy is stronger than those who come, and there is room for more. */
export const isFew = ({ come }: Standing): boolean => (come?.k ?? 0) > STRONGER && (come?.n ?? 0) < FIELD_SIDE;

/** He has heroes left who would be of use there; `heroes` is how many he has. */
export const couldAdd = (field: Pick<FieldEntry, 'my'> & Standing, heroes: number): boolean =>
  isFew(field) && field.my.length < Math.min(FIELD_OWN, heroes);

/** `signs`: others can still be named; a `note` goes on where a sentence stands. Empty while nobody knows who will meet there. */
export function oddsText(field: Standing, signs: boolean, as: 'f' | 'note' = 'f'): string {
  const { n = 0, k = 0 } = field.come ?? {};
  return k ? t(`pvp.${as}.${signs && isFew(field) ? 'only' : 'come'}`, { n, k: percent(k) }) : '';
}
