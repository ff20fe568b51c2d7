import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import type { Words } from '../../core/said';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { News, Told, ToldWay } from '../../core/types/news';
import type { Shell } from '../context';

/** Which city an event comes from, and how it is heard and told of. */

export interface NewsSource {
  readonly shell: Shell;
  readonly city: City;
  /** It is the city on screen. */
  readonly here: boolean;
  /** Its lord is elsewhere, or it happened a while ago: words do. */
  readonly quiet: boolean;
}

export interface Spot {
  readonly x: number;
  readonly z: number;
}

/** Nothing when the lord has no such city. */
export function sourceOf(shell: Shell, realm: boolean, quiet = false): NewsSource | null {
  const { root, shownCity } = shell;
  const city = realm ? root.realm : root;
  return city ? { shell, city, here: city === shownCity, quiet } : null;
}

/** Only the city on screen can be heard. */
export function sound({ here, quiet }: NewsSource, cue: CueName, at?: Spot): void {
  if (here && !quiet) playCue(cue, at);
}

/** What a city tells of, without the city. */
type CityNews = Omit<Told, 'w'>;

/** False when he knows it already. */
export const tell = ({ shell, city }: NewsSource, news: CityNews): boolean =>
  shell.ui.tell({ ...news, w: isRealm(city) ? 1 : 0 });

/** It belongs to the name of what may happen again. The home city's time goes on from age to age, as no other does. */
export const minuteOf = ({ shell }: NewsSource): number => Math.floor(shell.root.time / 60);

/** A word of something that may happen again. */
export function say(source: NewsSource, what: string, text: Words, ok = true, go?: ToldWay): void {
  const k = `${what} ${minuteOf(source)}`;
  tell(source, { k, rank: 'word', text, ...(!ok && { bad: true }), ...(go && { go }) });
}

/** It is news for so many seconds of the city. */
export const lasting = ({ shell }: NewsSource, seconds: number): Pick<News, 'until'> => ({
  until: shell.session.serverNow() + 1000 * Math.max(0, seconds),
});
