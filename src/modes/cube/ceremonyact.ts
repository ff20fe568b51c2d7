/*
 * Handles the presses on the card and keeps the closed events in the settings. Closing or opening
 * changes the view's `hidden` set and sets the shown event to -1, so that `stepCard` decides
 * afresh; the set is then stored.
 */
import { readSetting, writeSetting } from '../../settings/store';
import { savePicture } from './cardpicture';
import { isNewRecord } from './ceremony';
import { rewind } from './tour';
import type { CubeRealmView } from './view';
import { play } from './viewkit';

/** The buttons of the ceremony's card, which stays away once it has been closed. */

const STORE = 'vd_kupcer';
/** Cards put away that are remembered. */
const REMEMBERED = 6;

/** Events whose card the player has closed. */
export function readHidden(): Set<number> {
  try {
    const list: unknown = JSON.parse(readSetting(STORE) ?? '[]');
    // Text that is not JSON throws and gives an empty set; in a list, whatever is not a whole
    // number is dropped.
    return new Set(Array.isArray(list) ? list.filter(Number.isInteger) : []);
  } catch {
    return new Set();
  }
}

function remember({ options, ceremony: { hidden } }: CubeRealmView): void {
  // A set keeps the order of adding, so the slice keeps the events closed last.
  if (!options.demo && !options.visit) writeSetting(STORE, JSON.stringify([...hidden].slice(-REMEMBERED)));
}

export function pressCard(view: CubeRealmView, action: string): void {
  const { kup } = view.city;
  const event = kup?.last[0];
  if (!kup || !event) return;
  if (action === 'save') {
    void savePicture(view, event, isNewRecord(kup, event));
    return;
  }
  if (action === 'again') {
    play(view, 'click');
    void rewind(view);
    return;
  }
  if (action === 'x') view.ceremony.hidden.add(event.e);
  else if (action === 'open') view.ceremony.hidden.delete(event.e);
  else return;
  // For `open`, this makes `stepCard` build the card anew and count up from zero.
  view.ceremony.event = -1;
  view.hud.wait = 0;
  play(view, 'click');
  remember(view);
}
