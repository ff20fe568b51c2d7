import { t } from '../core/i18n';
import { notYet } from '../panels/notyet';
import type { Ui } from '../panels/ui';
import type { GameUi } from './gameui';

/** Buttons that lead to windows which aren't built yet, by the hook that will open them and the name it goes by. */
const CLOSED = {
  onKeepTab: 'pvp.btn',
  onLike: 'fr.btn',
  onHurry: 'hud.x.shop',
  onWatchFight: 'hud.x.reports',
} as const satisfies Partial<Record<keyof GameUi, string>>;

/** A closed door answers the knock; whoever builds its window sets the hook afterwards. */
export function closeDoors(ui: GameUi): void {
  for (const [hook, name] of Object.entries(CLOSED)) {
    ui[hook as keyof typeof CLOSED] = () => notYet(ui, t(name));
  }
}

/** Goes through the door of a window or a service; where none is built yet, only its name comes back. */
export function goIn<D>(ui: Ui, door: D | null | undefined, name: string, open: (door: D) => void): void {
  if (door) open(door);
  else notYet(ui, t(name));
}
