import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { ToastAction, ToastKind } from '../../windows/uitypes';
import type { Shell } from '../context';

/** Which city an event comes from, and how it is heard and told of: at once on screen, or from afar. */

export interface Told {
  readonly shell: Shell;
  readonly city: City;
  /** It is the city on screen. */
  readonly here: boolean;
}

export interface Spot {
  readonly x: number;
  readonly z: number;
}

/** Nothing when the lord has no such city. */
export function tellOf(shell: Shell, realm: boolean): Told | null {
  const { root, shownCity } = shell;
  const city = realm ? root.realm : root;
  return city ? { shell, city, here: city === shownCity } : null;
}

/** Only the city on screen can be heard. */
export function sound({ here }: Told, cue: CueName, at?: Spot): void {
  if (here) playCue(cue, at);
}

/** A toast about the other city names it and leads there. */
export function say({ shell, city, here }: Told, text: string, kind: ToastKind, action?: ToastAction): void {
  const { ui } = shell;
  if (here) {
    (ui.news ?? ui.toast).call(ui, text, kind, action);
    return;
  }
  const realm = isRealm(city);
  const name = t(realm ? 'ui.top.toRealm' : 'ui.top.toOldCity');
  ui.toast(`${name}: ${text}`, kind, { label: t('ui.common.go'), run: () => ui.onCity?.(realm ? 1 : 0) });
}
