import { hasText } from '../i18n';
import { type Said, spoken, type Values, type Words } from '../said';
import type { WithRow } from '../tables/tellers';
import type { City, LogEntry, LogKind } from '../types/city';
import type { Hero } from '../types/hero';

/** The log window shows all of it; older entries than these have scrolled out of anybody's memory. */
const LOG_CAP = 120;
const STORY_CAP = 24;

/** A line of the log, or one that is about to stand there. */
export type LogLine = Partial<LogEntry>;

/** A new line: the key of its text and the values in it. */
export interface Line extends Said {
  readonly p: Values;
  readonly more?: Words;
}

/** `more` goes on in the same line. `tellers.ts` says who tells the lord of it. */
export const line = <K extends string>(k: WithRow<K>, p: Values = {}, more: Words = ''): Line => ({
  k,
  p,
  ...(more !== '' && { more }),
});

/** What a line says, in the reader's language where its text still exists. */
export function lineWords({ k, p, more = '', msg }: LogLine): Words {
  // The text may have been removed from the game since.
  if (k === undefined || !p || (msg !== undefined && !hasText(k))) return msg ?? '';
  return more === '' ? { k, p } : [{ k, p }, more];
}
export const lineText = (one: LogLine) => spoken(lineWords(one));

export function pushLog(city: City, news: Line, kind: LogKind): void {
  city.log.push({ t: city.time, kind, ...news, msg: lineText(news) });
  if (city.log.length > LOG_CAP) city.log.splice(0, city.log.length - LOG_CAP);
}

/** Writes a line into a hero's story; pinned lines stay when it grows too long. */
export function heroNote(city: City, hero: Hero, words: Words, pin?: number): void {
  hero.story ??= [];
  hero.story.push({ t: city.time, s: words, m: spoken(words), ...(pin && { p: pin }) });
  while (hero.story.length > STORY_CAP) {
    const oldest = hero.story.findIndex((line) => !line.p);
    if (oldest < 0) break;
    hero.story.splice(oldest, 1);
  }
}
