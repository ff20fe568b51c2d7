import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { Result } from '../../windows/dialogs/result';
import type { ToastAction, ToastKind } from '../../windows/uitypes';
import type { Shell } from '../context';

/** Which city an event comes from, and how it is heard and told of: at once on screen, or from afar. */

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

/** `known`: whether it is no news any more by the time that it could be told. */
export function say(
  { shell, city, here }: NewsSource,
  text: string,
  kind: ToastKind,
  action?: ToastAction,
  known?: () => boolean,
): void {
  const { ui } = shell;
  const { named, go } = here ? { named: text, go: action } : fromAfar(ui, city, text);
  if (known) ui.newsUnless(known, named, kind, go);
  else ui.news(named, kind, go);
}

/** News of the other city names it and leads there. */
export function fromAfar({ onCity }: Shell['ui'], city: City, text: string): { named: string; go: ToastAction } {
  const realm = isRealm(city);
  const name = t(realm ? 'ui.top.toRealm' : 'ui.top.toOldCity');
  return { named: `${name}: ${text}`, go: { label: t('ui.common.go'), run: () => onCity?.(realm ? 1 : 0) } };
}

/** The end of something that the lord has waited for; of his other city it names that one and leads there. */
export function ended({ shell: { ui }, city, here }: NewsSource, result: Result, go: ToastAction): void {
  if (here) ui.result({ ...result, go });
  else {
    const far = fromAfar(ui, city, result.title);
    ui.result({ ...result, title: far.named, go: far.go });
  }
}

/** An attack; `k` is the key of the situation that begins in the attacked city. */
export function warn({ shell: { ui }, city, here }: NewsSource, text: string, go?: ToastAction, k?: string): void {
  if (here) ui.alarm(text, go, k);
  else {
    const far = fromAfar(ui, city, text);
    ui.alarm(far.named, far.go);
  }
}
