import { t } from './i18n';

/**
 * What is kept of something that was said: the key of its text and the values in it. Whoever reads it later reads it in his own
 * language, and whoever wants the gold or the hero in it takes the value.
 */

export type SaidValue = string | number | Said;

export interface Said {
  readonly k: string;
  readonly p?: Readonly<Record<string, SaidValue>>;
}

/** A text that is said only when somebody reads it. A value that is a text itself, such as a boss's name, is one of these, too. */
export const said = (k: string, p?: Said['p']): Said => (p ? { k, p } : { k });

const spokenValue = (value: SaidValue): string | number => (typeof value === 'object' ? spoken(value) : value);

/** In the language of whoever reads it now. A finished sentence is of an older release. */
export function spoken(words: string | Said): string {
  if (typeof words === 'string') return words;
  const values = Object.entries(words.p ?? {}).map(([name, value]) => [name, spokenValue(value)] as const);
  return t(words.k, Object.fromEntries(values));
}
