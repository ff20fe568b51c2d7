import { savePicture } from './cardpicture';
import { isNewRecord } from './ceremony';
import type { CubeRealmView } from './types';
import { sfx } from './viewkit';

/** The buttons of the ceremony's card, which stays away once it has been closed. */

const STORE = 'vd_kupcer';
/** Cards put away that are remembered. */
const REMEMBERED = 6;

/** Events whose card the player has closed. */
export function readHidden(): Set<number> {
  try {
    const list: unknown = JSON.parse(localStorage.getItem(STORE) ?? '[]');
    return new Set(Array.isArray(list) ? list.filter(Number.isInteger) : []);
  } catch {
    return new Set();
  }
}

function remember({ cfg, cerHide }: CubeRealmView): void {
  if (cfg.demo) return;
  try {
    localStorage.setItem(STORE, JSON.stringify([...cerHide].slice(-REMEMBERED)));
  } catch {
    // Without a store the card comes back at the next visit.
  }
}

export function cerAct(view: CubeRealmView, action: string): void {
  const { kup } = view.s;
  const event = kup?.last[0];
  if (!kup || !event) return;
  if (action === 'save') {
    void savePicture(view, event, isNewRecord(kup, event));
    return;
  }
  if (action === 'x') view.cerHide.add(event.e);
  else if (action === 'open') view.cerHide.delete(event.e);
  else return;
  view.cerE = -1;
  view.hudT = 0;
  sfx(view, 'click');
  remember(view);
}
