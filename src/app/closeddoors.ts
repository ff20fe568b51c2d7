import { t } from '../core/i18n';
import { notYet } from '../panels/notyet';
import type { GameUi } from './gameui';

/** Buttons that lead to windows which aren't built yet, by the hook that will open them and the name it goes by. */
const CLOSED = {
  onKeepTab: 'pvp.btn',
} as const satisfies Partial<Record<keyof GameUi, string>>;

/** A closed door answers the knock; whoever builds its window sets the hook afterwards. */
export function closeDoors(ui: GameUi): void {
  for (const [hook, name] of Object.entries(CLOSED)) {
    ui[hook as keyof typeof CLOSED] = () => notYet(ui, t(name));
  }
}
