import { loadLaterTexts } from '../../core/i18n';
import { stoneCalls } from '../../game/court/court';
import type { CourtDesigner } from '../../modes/court/designer/designer';
import type { DesignerHost } from '../../modes/court/designer/host';
import { call, callOp } from '../../net/api';
import { pressedNow } from '../../net/unanswered';
import { closeModal } from '../../windows/dialogs/frame';
import type { Behind } from '../../windows/doors';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';

/** The Stone Court's window, which loads when its button is first pressed. */

export function hostOf({ session, root, ui, courtViews: views }: Shell): DesignerHost {
  return {
    root,
    exec: (name, ...args) => session.exec(1, name, ...args),
    now: () => session.serverNow(),
    shield: () => ui.war?.shield ?? 0,
    toast: (text) => ui.toast(text),
    views,
    net: {
      async info() {
        const info = await call('courtInfo');
        return info.err === undefined ? info : null;
      },
      async find(wish) {
        const pressed = pressedNow();
        // How they would fare is tried with those whom the stored city knows as his squad.
        if (pressed.meant) await session.flush();
        return callOp('courtOp', 'find', wish, pressed);
      },
      cancel: () => callOp('courtOp', 'cancel', {}),
      bond: (how, to) => callOp('courtOp', how, { to }),
      buyLook: (look) => ui.windows.gems?.ask('kkLook', look),
    },
  };
}

export function stoneCourt(shell: Shell): Behind<'kk'> | undefined {
  const { root, watchId } = shell;
  if (watchId !== null) return;
  let designer: Promise<CourtDesigner> | undefined;

  async function use(step: (designer: CourtDesigner) => void): Promise<void> {
    designer ??= loadLaterTexts()
      .then(() => import('../../modes/court/designer/designer'))
      .then((room) => new room.CourtDesigner(hostOf(shell)))
      .catch((error) => {
        // The next press tries again.
        designer = undefined;
        throw error;
      });
    await shell.stage.fetch(designer, (opened) => {
      // A report or an alarm has led here: it would lie above.
      closeModal(shell.ui);
      closeWindows();
      step(opened);
    });
  }

  return {
    open: () => void use((window) => window.open()),
    openAttack: () => void use((window) => window.openAttack()),
    openLayout: () => void use((window) => window.open('edit')),
    fullTrial: () => void use((window) => window.fullTrial()),
    dot: () => (root.realm && stoneCalls(root.realm) ? 1 : 0),
    replay: (battle, title) => shell.courtReplay?.(battle, title),
  };
}
