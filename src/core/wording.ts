import { t } from './i18n';

/** The city's log keeps finished texts: a line of it is known by its wording. */

/** A text as it may stand there, whatever fills its places; the article before one and what it counts change with it. */
function wording(key: string): string {
  const pieces = t(key).split(/(?:\b[Aa] )?\{[^}]+\}(?: [a-z]+s\b)?/);
  return pieces.map((piece) => piece.replace(/[.*+?^$()|[\]\\{}]/g, '\\$&')).join('.*');
}

/** Finds lines that begin like one of these texts. */
export const wordings = (keys: readonly string[]): RegExp => new RegExp(`^(?:${keys.map(wording).join('|')})`, 'u');
