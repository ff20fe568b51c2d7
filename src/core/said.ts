import { fmtArg, hasText, type Shown, t, unbroken } from './i18n';
import { isRecord } from './outside';
import { HOUR_MS } from './spans';

/**
 * What is kept of something that was said: the key of its text and the values in it. Whoever reads it later reads it in his own
 * language, and whoever wants the gold or the hero in it takes the value.
 */

export interface Said {
  readonly k: string;
  readonly p?: Values;
  /** Which one, where a text holds several. */
  readonly i?: number;
  /** Without the picture that it begins with, or never parted at the end of a line. */
  readonly as?: 'bare' | 'whole';
}
export type Values = Readonly<Record<string, Words>>;

/**
 * A name or a figure stands for itself, whatever the language; several follow one another. A value that is a text of the game,
 * such as a boss's name, is one of these, too. What `t` has finished for the screen doesn't fit here.
 */
export type Words = (string & { readonly text?: 'kept' }) | number | Said | readonly Words[];

/** A text that is said only when somebody reads it. */
export const said = (k: string, p?: Values): Said => (p ? { k, p } : { k });

/** `words`🏆 ${said(name)}``: what stands between texts is kept as it is. */
export function words(between: TemplateStringsArray, ...values: readonly Words[]): Words {
  const all = between.flatMap((text, i): Words[] => [text, values[i] ?? '']).filter((one) => one !== '');
  return all.length === 1 ? (all[0] ?? '') : all;
}

/** One after the other, with a comma between them. */
export const listed = (all: readonly Words[], between = ', '): Words =>
  all.flatMap((one, i): Words[] => (i ? [between, one] : [one]));

/** Small counts as a sentence has them: three goals, 30 goals. */
export const counted = (n: number): Words => (hasText(`game.count.${n}`) ? said(`game.count.${n}`) : n);

const isList = (said: Words): said is readonly Words[] => Array.isArray(said);

const PICTURE = /^\p{Extended_Pictographic}\S* /u;

/** In the language of whoever reads it now. */
export function spoken(said: Words): Shown {
  if (typeof said !== 'object') return fmtArg(said);
  if (isList(said)) return said.map(spoken).join('');
  const { k, p = {}, i, as } = said;
  const text = t(k, Object.fromEntries(Object.entries(p).map(([name, value]) => [name, plain(value)])));
  const one = i === undefined ? text : (text.split('|')[i] ?? '');
  return as === 'bare' ? one.replace(PICTURE, '') : as === 'whole' ? unbroken(one) : one;
}

/** The text itself decides how a figure stands in it. */
const plain = (value: Words): string | number => (typeof value === 'object' ? spoken(value) : value);

/** A thing of the game's tables: what it is called now, and the key of that. */
export interface Named {
  readonly name: Shown;
  readonly nameKey: string;
}
export const named = (nameKey: string): Named => ({ name: t(nameKey), nameKey });
/** Its name, to be kept. */
export const called = (thing: Pick<Named, 'nameKey'> | undefined): Words => (thing ? said(thing.nameKey) : '');
/** "🥁 War Drum ×2". */
export const thingWords = (thing: Named & { readonly icon: string }, n = 1): Words =>
  n > 1 ? words`${thing.icon} ${called(thing)} ×${n}` : words`${thing.icon} ${called(thing)}`;

/** Values under which the gold stands that something is about. */
const GOLD = ['gold', 'bounty', 'fee'];

/** The gold that was spoken of, 0 for none. */
export function goldIn(said: Words): number {
  if (typeof said !== 'object') return 0;
  if (isList(said)) return said.reduce<number>((gold, one) => gold || goldIn(one), 0);
  const { p = {} } = said;
  const own = GOLD.map((name) => p[name]).find((value) => typeof value === 'number');
  return Number(own ?? goldIn(Object.values(p)));
}

/** Which text it is; nothing for a name or a figure. */
export const keyOf = (said: Words | undefined): string | undefined =>
  typeof said === 'object' && !isList(said) ? said.k : undefined;

/** "an hour", "two hours". */
export const hoursWords = (ms: number): Words =>
  ms === HOUR_MS ? said('game.count.hour') : said('game.count.hours', { n: counted(ms / HOUR_MS) });

/** What comes from outside may be anything. */
export function isWords(value: unknown): value is Words {
  if (typeof value === 'string' || typeof value === 'number') return true;
  if (Array.isArray(value)) return value.every(isWords);
  if (!isRecord(value) || typeof value['k'] !== 'string') return false;
  const { p = {} } = value;
  return isRecord(p) && Object.values(p).every(isWords);
}
