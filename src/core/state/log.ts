import { t } from '../i18n';
import type { City, LogKind } from '../types/city';
import type { Hero } from '../types/hero';

/** The log window shows all of it; older entries than these have scrolled out of anybody's memory. */
const LOG_CAP = 120;
const STORY_CAP = 24;

/** What the log says, and the key of its text, by which the page knows what has happened. */
export interface Line {
  readonly k: string;
  readonly msg: string;
}

/** `more` goes on in the same line. */
export const line = (k: string, params?: Readonly<Record<string, unknown>>, more = ''): Line => ({
  k,
  msg: t(k, params) + more,
});

export function pushLog(city: City, { k, msg }: Line, kind: LogKind): void {
  city.log.push({ t: city.time, msg, kind, k });
  if (city.log.length > LOG_CAP) city.log.splice(0, city.log.length - LOG_CAP);
}

/** Writes a line into a hero's story; pinned lines stay when it grows too long. */
export function heroNote(city: City, hero: Hero, text: string, pin?: number): void {
  hero.story ??= [];
  hero.story.push(pin ? { t: city.time, m: text, p: pin } : { t: city.time, m: text });
  while (hero.story.length > STORY_CAP) {
    const oldest = hero.story.findIndex((line) => !line.p);
    if (oldest < 0) break;
    hero.story.splice(oldest, 1);
  }
}
