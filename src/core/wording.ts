import { t } from './i18n';
import type { Texts } from './language';

/** Finished texts are known by their wording where they carry no key: lines of an older log, and what was said before. */

/** A place for a value; the article before one, its ending and what it counts change with it. */
const PLACE = /(?:\b[Aa] )?\{[^}]+\}(?: [a-z]+s\b|(?:<\/b>)?['’]\p{Ll}+)?/u;
/** The same without what it counts. */
const PLACES = /(?:\b[Aa] )?\{[^}]+\}/g;
const quoted = (piece: string): string => piece.replace(/[.*+?^$()|[\]\\{}]/g, '\\$&');

/** A text as it may stand there, whatever fills its places. */
const wording = (key: string): string => t(key).split(PLACE).map(quoted).join('.*');

/** A line of the log; one of an older release has no key. */
export interface LogLine {
  readonly k?: string | undefined;
  readonly msg: string;
}

/** Knows the lines that have one of these texts. */
export function linesOf(keys: readonly string[]): (line: LogLine) => boolean {
  let worded: RegExp | undefined;
  const begins = (msg: string): boolean => {
    worded ??= new RegExp(`^(?:${keys.map(wording).join('|')})`, 'u');
    return worded.test(msg);
  };
  return ({ k, msg }) => (k === undefined ? begins(msg) : keys.includes(k));
}

interface Worded {
  readonly key: string;
  readonly text: string;
  readonly pieces: readonly string[];
  /** Letters that are always the same. */
  readonly length: number;
}

/** The texts of a language, those that say most first, and whole names by their wording. */
interface Wordings {
  readonly list: readonly Worded[];
  readonly names: ReadonlyMap<string, string>;
}
const known = new WeakMap<Texts, Wordings>();

function wordingsOf(texts: Texts): Wordings {
  const found = known.get(texts);
  if (found) return found;
  const entries = Object.entries(texts);
  const list = entries.map(
    ([key, text]): Worded => ({ key, text, pieces: text.split(PLACE), length: text.replace(PLACES, '').length }),
  );
  const made = {
    // A text of nothing but places would take any name apart.
    list: list
      .filter(({ text, pieces }) => pieces.length > 1 && text.replace(/\{\w+\}/g, '').trim())
      .sort((a, b) => b.length - a.length),
    // An article before a value is no part of it.
    names: new Map(entries.map(([key, text]) => [text.replace(/^an? /, ''), key])),
  };
  known.set(texts, made);
  return made;
}

const NUMBER = '\\d[\\d.,]*';
/** A number is no part of the name beside it. */
const VALUE = `(?:an? )?(${NUMBER}|.*?\\D|)`;

/** What may stand in a place: one of its own two words, or a value with what it counts, be it one or several. */
function standing(place: string, next: string): string {
  const [, one = '', several = ''] = /#([^#]*)#([^}]*)/.exec(place) ?? [];
  const [, counted = ''] = /( [a-z]+?)e?s$/.exec(place) ?? [];
  // Letters that touch it are a unit: 5s, 2h.
  const value = !counted && /^\p{L}/u.test(next) ? `(${NUMBER})` : VALUE;
  // Whatever ending the value had.
  const [, apostrophe = ''] = /((?:<\/b>)?['’])\p{Ll}+$/u.exec(place) ?? [];
  const after = counted ? `${counted}[a-z]*` : apostrophe && `${apostrophe}\\p{Ll}+`;
  return (several ? `(${quoted(one)}|${quoted(several)})` : value) + after;
}

/** A whole text as it may have been said, with a group for each place. */
function saidAs({ text, pieces }: Worded): RegExp {
  const places = text.match(new RegExp(PLACE, 'gu')) ?? [];
  const parts = places.map((place, i) => standing(place, pieces[i + 1] ?? '') + quoted(pieces[i + 1] ?? ''));
  return new RegExp(`^${quoted(pieces[0] ?? '')}${parts.join('')}$`, 'su');
}

const UNITS = ['ui.fmt.thousand', 'ui.fmt.million', 'ui.fmt.billion'];

/** An amount as this language writes it: 25,5B is 25.5K in another one. */
function refigure(amount: string, before: Texts): string {
  if (before['ui.fmt.decimal'] === t('ui.fmt.decimal')) return amount;
  return amount.replace(/^(\d[\d.,]*)(\p{L}*)$/u, (_, figure: string, unit: string) => {
    const swapped = figure.replace(/[.,]/g, (sign) => (sign === '.' ? ',' : '.'));
    return swapped + t(UNITS.find((key) => before[key] === unit) ?? unit);
  });
}

/** Many a title has got its picture from somewhere else. */
const PICTURE = /^\p{Extended_Pictographic}\S* /u;

/** Where one text may end and the next begin: a line of the log can have several. */
const NEXT_TEXT = /[.!?] /g;

function rewordWhole(said: string, before: Texts): string | null {
  const { list, names } = wordingsOf(before);
  const name = names.get(said);
  if (name !== undefined) return t(name);
  for (const worded of list) {
    const { key, text, pieces, length } = worded;
    if (length === 0) break;
    if (!pieces.every((piece) => said.includes(piece))) continue;
    const values = saidAs(worded).exec(said);
    if (!values) continue;
    const params: Record<string, string> = {};
    [...text.matchAll(/\{(\w+)(#?)/g)].forEach(([, param = '', form], i) => {
      // Of a counted thing only the number is a value.
      if (!form) params[param] ??= reword(values[i + 1] ?? '', before);
    });
    return t(key, params);
  }
  return null;
}

/** What was said in another language, from the texts of that one; the names in it are looked up too. */
export function reword(said: string, before: Texts): string {
  const whole = rewordWhole(said, before);
  if (whole !== null) return whole;
  for (const { index } of said.matchAll(NEXT_TEXT)) {
    const first = rewordWhole(said.slice(0, index + 1), before);
    if (first !== null) return `${first} ${reword(said.slice(index + 2), before)}`;
  }
  const [picture = ''] = PICTURE.exec(said) ?? [];
  return picture ? picture + reword(said.slice(picture.length), before) : refigure(said, before);
}
