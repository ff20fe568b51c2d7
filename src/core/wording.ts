import { t } from './i18n';
import type { Texts } from './language';

/** Finished texts are known by their wording where they carry no key: lines of an older log, and what was said before. */

/** A place for a value; the article before one and what it counts change with it. */
const PLACE = /(?:\b[Aa] )?\{[^}]+\}(?: [a-z]+s\b)?/;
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
  const list = entries.map(([key, text]): Worded => {
    const pieces = text.split(PLACE);
    return { key, text, pieces, length: pieces.join('').length };
  });
  const made = {
    list: list.filter(({ pieces }) => pieces.length > 1).sort((a, b) => b.length - a.length),
    // An article before a value is no part of it.
    names: new Map(entries.map(([key, text]) => [text.replace(/^an? /, ''), key])),
  };
  known.set(texts, made);
  return made;
}

/** A number is no part of the name beside it. */
const VALUE = '(?:an? )?(\\d[\\d.,]*|.*?\\D|)(?: [a-z]+)?';

/** What was said in another language, from the texts of that one; the names in it are looked up too. */
export function reword(said: string, before: Texts): string {
  const { list, names } = wordingsOf(before);
  const name = names.get(said);
  if (name !== undefined) return t(name);
  for (const { key, text, pieces, length } of list) {
    if (length === 0) break;
    if (!pieces.every((piece) => said.includes(piece))) continue;
    const values = new RegExp(`^${pieces.map(quoted).join(VALUE)}$`, 'su').exec(said);
    if (!values) continue;
    const params: Record<string, string> = {};
    [...text.matchAll(/\{(\w+)(#?)/g)].forEach(([, param = '', form], i) => {
      // Of a counted thing only the number is a value.
      if (!form) params[param] ??= reword(values[i + 1] ?? '', before);
    });
    return t(key, params);
  }
  return said;
}
