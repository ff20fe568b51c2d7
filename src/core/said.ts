import { fmtArg, hasText, type Shown, t, unbroken } from './i18n';
import { isRecord } from './outside';
import { HOUR_MS } from './spans';

/**
 * What happened is kept as the key of its text and the values in it, and becomes a sentence only on the screen: so each reader
 * has it in his own language, and the gold or the hero in it needn't be found in a sentence.
 */

export interface Said {
  readonly k: string;
  readonly p?: Values;
  /** Which of its variants, in a text that has several between `|`. */
  readonly i?: number;
  /** `bare`: without the emoji at its beginning; `whole`: never broken over two lines. */
  readonly as?: 'bare' | 'whole';
}
export type Values = Readonly<Record<string, Words>>;

/**
 * Something to be kept: a name or a number, a text of the game by its key, or a list of these, said one after the other. The
 * values of a text are of this type, too. A sentence that `t` has finished for the screen is refused by the compiler.
 */
export type Words = (string & { readonly text?: 'kept' }) | number | Said | readonly Words[];

/** A text of the game, to be kept. */
export const said = (k: string, p?: Values): Said => (p ? { k, p } : { k });

/** Texts with signs between them, to be kept: words`🏆 ${said(key)}`. */
export function words(between: TemplateStringsArray, ...values: readonly Words[]): Words {
  const all = between.flatMap((text, i): Words[] => [text, values[i] ?? '']).filter((one) => one !== '');
  return all.length === 1 ? (all[0] ?? '') : all;
}

/** An enumeration, to be kept. */
export const listed = (all: readonly Words[], between = ', '): Words =>
  all.flatMap((one, i): Words[] => (i ? [between, one] : [one]));

/** A number as a sentence writes it, to be kept: three goals, 30 goals. */
export const counted = (n: number): Words => (hasText(`game.count.${n}`) ? said(`game.count.${n}`) : n);

const isList = (said: Words): said is readonly Words[] => Array.isArray(said);

const PICTURE = /^\p{Extended_Pictographic}\S*\s/u;

/** The finished text for the screen. */
export function spoken(said: Words): Shown {
  if (typeof said !== 'object') return fmtArg(said);
  if (isList(said)) return said.map(spoken).join('');
  const { k, p = {}, i, as } = said;
  const text = t(k, Object.fromEntries(Object.entries(p).map(([name, value]) => [name, plain(value)])));
  const one = i === undefined ? text : (text.split('|')[i] ?? '');
  return as === 'bare' ? one.replace(PICTURE, '') : as === 'whole' ? unbroken(one) : one;
}

/** No text that stands in another one is as long. Those of a stranger's hero could double each time. */
const PART_MAX = 2000;

/** Numbers go into a text as they are: the text decides how they are written. */
const plain = (value: Words): string | number => (typeof value === 'object' ? spoken(value).slice(0, PART_MAX) : value);

/** An entry of the game's tables: its name in the reader's language, and the key of that text. */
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

/** Names of the values that hold the gold. */
const GOLD = ['gold', 'bounty', 'fee'];

/** The first sum of gold among the values, 0 for none. */
export function goldIn(said: Words): number {
  if (typeof said !== 'object') return 0;
  if (isList(said)) return said.reduce<number>((gold, one) => gold || goldIn(one), 0);
  const { p = {} } = said;
  const own = GOLD.map((name) => p[name]).find((value) => typeof value === 'number');
  return Number(own ?? goldIn(Object.values(p)));
}

/** The key of a text; nothing for a name, a number or a list. */
export const keyOf = (said: Words | undefined): string | undefined =>
  typeof said === 'object' && !isList(said) ? said.k : undefined;

/** "an hour", "two hours". */
export const hoursWords = (ms: number): Words =>
  ms === HOUR_MS ? said('game.count.hour') : said('game.count.hours', { n: counted(ms / HOUR_MS) });

/** Whether something from a save or from the server has this type. */
export function isWords(value: unknown): value is Words {
  if (typeof value === 'string' || typeof value === 'number') return true;
  if (Array.isArray(value)) return value.every(isWords);
  if (!isRecord(value) || typeof value['k'] !== 'string') return false;
  const { p = {} } = value;
  return isRecord(p) && Object.values(p).every(isWords);
}
