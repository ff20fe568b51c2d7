import { t } from '../core/i18n';
import { notYet } from '../panels/notyet';
import type { GameUi } from './gameui';

/** Buttons that lead to windows which aren't built yet, by the hook that will open them and the name it goes by. */
const CLOSED = {
  onWorld: 'hud.world',
  onReports: 'hud.x.reports',
  onWarPlan: 'hud.x.reports',
  onReport: 'hud.x.reports',
  onScoutRaid: 'hud.world',
  onRevenge: 'hud.world',
  onRanks: 'ui.menu.stats',
  onMoonRank: 'hud.events',
  onRivals: 'ui.menu.stats',
  onNeigh: 'ui.menu.stats',
} as const satisfies Partial<Record<keyof GameUi, string>>;

/** A closed door answers the knock; whoever builds its window sets the hook afterwards. */
export function closeDoors(ui: GameUi): void {
  for (const [hook, name] of Object.entries(CLOSED)) {
    ui[hook as keyof typeof CLOSED] = () => notYet(ui, t(name));
  }
}
