import { FIRST_TEXTS } from '#firsttexts';
import { fitEnding, isWrittenOut } from './endings';
import { tapOrClick } from './hand';
import { chooseLanguage, LANG_KEY, type Lang, loadCityTexts, loadLateTexts, type Texts } from './language';
import { HOUR_MS } from './spans';
import { keptTogether } from './together';

/** The interface language, fixed at start-up, and every text and number that is shown in it. */

/** A finished text is for the screen: it can't be kept. */
export type Shown = string & { readonly text?: 'shown' };

export type TextParams = Readonly<Record<string, string | number | boolean | null | undefined>>;

export const LANGUAGES: readonly { readonly id: Lang; readonly label: string }[] = [
  { id: 'tr', label: 'Türkçe' },
  { id: 'en', label: 'English' },
];

export const UI_LANG: Lang = chooseLanguage();
export const NUM_LOCALE = UI_LANG === 'en' ? 'en-US' : 'tr-TR';

// Keys come from chat lines and error codes too: a map knows no `constructor`.
const table = new Map(Object.entries(FIRST_TEXTS));

async function learn(texts: Promise<Texts>): Promise<void> {
  const mouse = globalThis.matchMedia?.('(pointer: coarse)').matches === false;
  for (const [key, text] of Object.entries(await texts)) table.set(key, keptTogether(tapOrClick(text, UI_LANG, mouse)));
}

/** The words of the city. Its tables read them while they load, so nothing of the city may load before. */
export const loadTexts = (): Promise<void> => learn(loadCityTexts(UI_LANG));

/** Those of heroes' talk and of late modes: whatever needs them waits for them. */
export const loadLaterTexts = (): Promise<void> => learn(loadLateTexts(UI_LANG));

export function hasText(key: string): boolean {
  return table.has(key);
}

/** A place for a value, and the article before it. */
const PLACE = /(\b[Aa] )?\{(\w+)\}/g;
/** Values that English has an "an" before: an Ember Talisman, an 8% chance. */
const SAID_WITH_AN = /^(?:[aeio]|8|1[18](?!\d))/i;
/** What a value counts, in the words for one and for several: `{n} {n#enemy#enemies}`. */
const FORMS = /\{(\w+)#([^#}]*)#([^#}]*)\}/g;
/** A Turkish ending after a value: `{n}'si`. */
const ENDED = /\{(\w+)\}((?:<\/b>)?['’])(\p{Ll}+)/gu;
const isOne = (value: unknown): boolean => ['1', table.get('game.count.1')].includes(String(value));

/** The text of a key with its placeholders filled; an unknown key is shown as it is. */
export function t(key: string, params?: TextParams): Shown {
  const text = table.get(key) ?? key;
  if (!params) return text;
  const worded = text.replace(FORMS, (whole, name: string, one: string, several: string) => {
    if (!Object.hasOwn(params, name)) return whole;
    return isOne(params[name]) ? one : several;
  });
  const ended = withEndings(worded, params);
  return ended.replace(PLACE, (whole, article = '', name: string) => {
    if (!Object.hasOwn(params, name)) return whole;
    const value = fmtArg(params[name]);
    return (article && UI_LANG === 'en' && SAID_WITH_AN.test(value) ? article.replace(' ', 'n ') : article) + value;
  });
}

/** Turkish says "%33'ü" and "%20'si"; what English writes after an apostrophe never changes. */
function withEndings(text: string, params: TextParams): string {
  if (UI_LANG !== 'tr') return text;
  return text.replace(ENDED, (whole, name: string, between: string, ending: string) => {
    if (!Object.hasOwn(params, name)) return whole;
    const value = fmtArg(params[name]);
    return `{${name}}${isWrittenOut(value) ? between.slice(0, -1) : between}${fitEnding(value, ending)}`;
  });
}

/** Small counts as a sentence has them: three goals, 30 goals. */
export const inWords = (count: number): Shown => table.get(`game.count.${count}`) ?? count.toLocaleString(NUM_LOCALE);

/** How much more: twice the price, three times as common. */
export const timesInWords = (times: number): Shown =>
  times === 2 ? t('game.count.twice') : t('game.count.times', { n: inWords(times) });

/** "an hour", "two hours". */
export const hoursInWords = (ms: number): Shown =>
  ms === HOUR_MS ? t('game.count.hour') : t('game.count.hours', { n: inWords(ms / HOUR_MS) });

/** Where a value stands first in a sentence; after a figure the dot ends none. */
export const capital = (text: string): Shown =>
  text.replace(
    /(^[^\p{L}\d]*|\p{L}[.!?] )(\p{L})/gu,
    (_, before: string, first: string) => before + first.toLocaleUpperCase(NUM_LOCALE),
  );

/** A figure and its unit never part at the end of a line. */
export const unbroken = (text: string): Shown => text.replaceAll(' ', '\u00a0');

/** The alternatives of a text that holds several. */
export function tList(key: string): string[] {
  return t(key).split('|');
}

/** A figure as a sentence has it. */
export function fmtArg(value: unknown): string {
  if (typeof value !== 'number') return String(value);
  return Math.abs(value) >= 1000 ? fmtNum(value) : String(value).replace('.', DECIMAL);
}

const fmtText = (key: string, fallback: string): string => table.get(key) ?? fallback;
const DECIMAL = fmtText('ui.fmt.decimal', '.');
const THOUSAND = fmtText('ui.fmt.thousand', 'K');
const MILLION = fmtText('ui.fmt.million', 'M');
const BILLION = fmtText('ui.fmt.billion', 'B');
/** What the letter behind a compact amount stands for. */
export const UNITS: ReadonlyMap<string, number> = new Map([
  [THOUSAND, 1e3],
  [MILLION, 1e6],
  [BILLION, 1e9],
]);
const grouping = new Intl.NumberFormat(NUM_LOCALE, { maximumFractionDigits: 0 });

function trimmed(value: number, digits: number): string {
  const text = value.toFixed(digits);
  return (digits ? text.replace(/\.?0+$/, '') : text).replace('.', DECIMAL);
}

/** Compact amounts: 1,500 · 25K · 1.23M. */
export function fmtNum(value: number): string {
  const size = Math.abs(value);
  if (size >= 1e9) return trimmed(value / 1e9, size >= 1e10 ? 1 : 2) + BILLION;
  if (size >= 1e6) return trimmed(value / 1e6, size >= 1e7 ? 1 : 2) + MILLION;
  if (size >= 1e4) return trimmed(value / 1e3, size >= 1e5 ? 0 : 1) + THOUSAND;
  return grouping.format(Math.round(value) || 0);
}

export function fmtPct(value: number | string): string {
  return UI_LANG === 'en' ? `${value}%` : `%${value}`;
}

/** Stores the choice and starts the page again; the language never changes while it runs. */
export function setLanguage(id: Lang): void {
  try {
    localStorage.setItem(LANG_KEY, id);
  } catch {
    // The address holds it for this visit; whoever changes that loads the page anew.
    location.search = `lang=${id}`;
    return;
  }
  location.reload();
}
