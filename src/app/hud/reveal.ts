import { buildingLevel, hallLevel } from '../../core/state/city';
import { eventsHot } from '../../windows/dialogs/events';
import type { GameUi } from '../gameui';

/** Parts of the HUD wait for their first reason to be there, so that a new lord isn't met by twenty buttons. */
const REVEAL_RULES = {
  /** The first raid comes near. */
  raid: ({ s }: GameUi) => s.raid.wave > 0 || s.raid.timer < 600,
  /** Something stands besides the castle. */
  adv: ({ home, advice }: GameUi) =>
    home.plots.some((plot, i) => i > 0 && plot.type !== null) || advice.classList.contains('show'),
  ntf: ({ notes, alerts }: GameUi) => notes.length > 0 || alerts.classList.contains('show'),
  ev: (ui: GameUi) => hallLevel(ui.home) >= 2 || eventsHot(ui, ui.home).n > 0,
  /** The lords of the New Realm fight there; until then it waits behind the other doors. */
  pvp: ({ home }: GameUi) => home.realm !== undefined,
  arena: ({ s }: GameUi) => buildingLevel(s, 'arena') > 0,
} as const satisfies Record<string, (ui: GameUi) => boolean>;

type RevealKey = keyof typeof REVEAL_RULES;

/** Whether a part of the HUD has ever had its reason; once shown, it stays. */
export function revealed(
  ui: GameUi,
  key: RevealKey,
  now = !ui.revealedKeys.has(key) && REVEAL_RULES[key](ui),
): boolean {
  if (now) ui.revealedKeys.add(key);
  return ui.revealedKeys.has(key);
}
