import { closeModal } from '../windows/dialogs/frame';
import { enter } from '../windows/doors';
import type { Shell } from './context';
import type { GameUi } from './gameui';
import type { PushTap } from './notify/push';

/** Where a notice of the server leads to when the player taps it. */

const LINKS: Readonly<Record<string, (ui: GameUi, tap: PushTap) => void>> = {
  world: (ui) => ui.act('world'),
  rally: (ui, { rally = '' }) => {
    if (Number(rally) > 0) ui.act('rallyJoin', rally);
  },
  // Letters come in through the chat.
  dm: (ui, { uid, name = '?' }) => {
    if (Number(uid) > 0) enter(ui, 'chat', (chat) => chat.openDm(Number(uid), name));
  },
  hunt: (ui) => enter(ui, 'social', (social) => social.openAlly('hunt')),
  rnight: (ui) => enter(ui, 'social', (social) => social.openAlly('war')),
  keep: (ui) => enter(ui, 'pvp', (pvp) => pvp.open('keep', true)),
  kk: (ui) => ui.act('kk'),
  xfer: (ui) => ui.act('xfer'),
};

/** Watchers stay with the city that they look at; while another view has the screen the link waits. */
export function routeDeepLink(shell: Shell, tap: PushTap): void {
  const { ui, watchId, stage } = shell;
  const { go = '' } = tap;
  if (watchId !== null || ui.halted || !Object.hasOwn(LINKS, go)) return;
  if (stage.room) {
    // Whoever watches the war for a keep is where the notice calls him.
    if (go === 'keep' && document.getElementById('klv')) return;
    ui.later(() => routeDeepLink(shell, tap));
    return;
  }
  closeModal(ui);
  LINKS[go]?.(ui, tap);
}
