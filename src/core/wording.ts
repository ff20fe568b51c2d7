import { t } from './i18n';

/** The city's log keeps finished texts: a line of it is known by its wording. */

/** A place for a value; the article before one and what it counts change with it. */
const PLACE = /(?:\b[Aa] )?\{[^}]+\}(?: [a-z]+s\b)?/;
const quoted = (piece: string): string => piece.replace(/[.*+?^$()|[\]\\{}]/g, '\\$&');

/** A text as it may stand there, whatever fills its places. */
const wording = (key: string): string => t(key).split(PLACE).map(quoted).join('.*');

/** Finds lines that begin like one of these texts. */
export const wordings = (keys: readonly string[]): RegExp => new RegExp(`^(?:${keys.map(wording).join('|')})`, 'u');

/** What was said in another language, from the texts of that one; the names in it are looked up too. */
export function reword(said: string, before: Readonly<Record<string, string>>): string {
  let most = 0;
  let found = said;
  for (const [key, text] of Object.entries(before)) {
    const pieces = text.split(PLACE);
    const { length } = pieces.join('');
    if (length <= most || !pieces.every((piece) => said.includes(piece))) continue;
    const values = new RegExp(`^${pieces.map(quoted).join('(?:an? )?(.*?)(?: [a-z]+)?')}$`, 'su').exec(said);
    if (!values) continue;
    const params: Record<string, string> = {};
    [...text.matchAll(/\{(\w+)(#?)/g)].forEach(([, name = '', form], i) => {
      // Of a counted thing only the number is a value.
      if (!form) params[name] ??= reword(values[i + 1] ?? '', before);
    });
    most = length;
    found = t(key, params);
  }
  return found;
}
