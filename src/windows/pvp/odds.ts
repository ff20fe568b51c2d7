import { dayKey } from '../../core/calendar';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { signUpOpen } from '../../game/online/entry';
import { fieldOdds } from '../../game/online/odds';
import { FIELD_LEAST, FIELD_OWN, FIELD_SIDE, SIGN_UP_ENDS_MS } from '../../game/online/pvp';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarMarch } from '../../net/records/war';
import { hillName } from '../kit/labels';
import { isLate } from './fit';

/** How a battle between alliances stands before it begins, by the heroes who really come: the same wherever it is told. */

type Standing = Pick<FieldEntry, 'signed' | 'come' | 'rivals'>;

/** Shares of power are told in steps. */
const STEP = 0.05;

/** So many heroes of allies won't be there. */
export const alliesOut = ({ come }: Pick<FieldEntry, 'come'>): number =>
  (come?.out ?? []).reduce((sum, { n }) => sum + n, 0);

/** He attacks a hill that no alliance holds. */
export const isGuarded = ({ kind, mine, b }: Pick<FieldEntry, 'kind' | 'mine' | 'b'>): boolean =>
  kind === 'hill' && mine === 'a' && !b;

/**
 * Who comes, by what the server knows of his allies and his own city of his heroes: so many of those whom he has named are `late`.
 * Where others are called up, too, only the server knows who comes.
 */
export function asKnown(field: FieldEntry, late: number): FieldEntry {
  const { come, signed } = field;
  const n = signed - late - alliesOut(field);
  if (!come || come.called || n === come.n) return field;
  // A city that gave no answer is missed without a reason.
  if (n > come.n && come.n + alliesOut(field) + (come.mine ?? 0) < signed) return field;
  const { k, ...rest } = come;
  // Guards are as strong as those who come, however many these are.
  const share = isGuarded(field) ? 1 : come.n / n;
  return {
    ...field,
    come: { ...rest, n, ...(k && n >= FIELD_LEAST && { k: Math.round((k * share) / STEP) * STEP }) },
  };
}

/** So much stronger the enemy is when more heroes of ours are worth a call. */
const STRONGER = 1.1;

/** Of those who have been named so many come; `late`: those of his who won't. */
export const comers = ({ signed, come }: Standing, late: number): number =>
  Math.min(signed - late, come?.n ?? Number.POSITIVE_INFINITY);

/** The enemy is stronger than those who come, and there is room for more. */
export const isFew = ({ come }: Standing): boolean => (come?.k ?? 0) > STRONGER && (come?.n ?? 0) < FIELD_SIDE;

/** Somebody has declared it, or it is the week's and fought today, and he has given no heroes to it, though he still can. */
export const wantsHeroes = ({ kind, state, at, my, signed }: FieldEntry, now: number): boolean =>
  (kind !== 'week' || dayKey(at) === dayKey(now)) &&
  state === 'open' &&
  !my.length &&
  signed < FIELD_SIDE &&
  signUpOpen(at, now);

/** What a battle is for, or against whom, and how soon; as plain text. */
export function declaredText({ kind, hill, mine, a, b, at }: FieldEntry, now: number): string {
  if (kind === 'week') return t('pvp.note.sign.field', { time: durationText(at - SIGN_UP_ENDS_MS - now) });
  const names = { hill: hillName(hill), tag: (mine === 'a' ? b : a)?.tag ?? '', time: durationText(at - now) };
  const [ours, theirs] = kind === 'hill' ? ['hill', 'hillOnUs'] : ['war', 'warOnUs'];
  return t(`pvp.note.${mine === 'a' ? ours : theirs}`, names);
}

/** Who wants a hill of his alliance, as plain text; nothing for any other battle. */
export const attackText = ({ kind, hill, mine, a }: FieldEntry): string =>
  kind === 'hill' && mine === 'b' ? t('pvp.f.attack', { tag: a.tag, hill: hillName(hill) }) : '';

/**
 * A declared battle with room for heroes of his allies, where these help: too few come, or it isn't as good as won. Guards are as
 * strong as those who come, however many these are; others who want the hill aren't.
 */
export const wantsMore = (field: FieldEntry): boolean =>
  field.kind !== 'week' &&
  field.signed < FIELD_SIDE &&
  ((field.mine === 'a' && comers(field, 0) < FIELD_LEAST) ||
    ((field.rivals || !isGuarded(field)) && fieldOdds(field.come?.k ?? 0) < 2));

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
  const { n = 0, k = 0, called } = field.come ?? {};
  // Whoever reads how many have been named wants to know of them, too.
  const key = `${signs && isFew(field) ? 'only' : 'come'}${n < field.signed && !called ? 'Of' : ''}` as const;
  return k ? t(`pvp.${as}.${key}`, { n, of: field.signed, k: percent(k) }) : '';
}

/** How it will probably end; `share`: the enemy's power beside ours. */
export const chanceText = (share: number): string => t('plan.chance', { word: t(`war.riv.win.${fieldOdds(share)}`) });

/** The same while only their lords' power is known: nobody is called up for an attack. */
export const chanceIfAll = (share: number): string =>
  t('pvp.f.chanceAll', { word: t(`war.riv.win.${fieldOdds(share)}`) });

/** Whose heroes of his allies won't be there, and why. */
export const alliesText = ({ come }: Pick<FieldEntry, 'come'>): string =>
  (come?.out ?? []).map(({ by, n, why }) => t(`pvp.f.miss.${why}`, { by: esc(by), n })).join(', ');
