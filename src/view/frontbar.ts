/*
 * Keeps at most one way-back bar on the page and rebuilds it only when its key changes, say from
 * 'deep' to '' on leaving the Depths.
 */
import { t } from '../core/i18n';
import { leaveDeep, leaveFront } from './camera';
import type { CityView } from './city';
import { plainBar } from './fights';

/** The bar that leads back from a front or from the Depths. */
export function syncFrontBar(view: CityView): void {
  const deep = !view.lair && view.inDeepCam;
  // A battle in the lair hides both bars, and the Depths go before a front.
  const front = view.lair || deep ? null : view.inFront;
  const key = deep ? 'deep' : front ? `f${front.id}` : '';
  if (key === view.frontKey) return;
  view.frontKey = key;
  view.frontBar?.remove();
  view.frontBar = null;
  if (deep) view.frontBar = plainBar(`⛏️ ${t('maden.view.deep')}`, t('maden.view.back'), () => leaveDeep(view));
  else if (front) {
    view.frontBar = plainBar(`${front.icon} ${front.name}`, t('view.view.frontBack'), () => leaveFront(view));
  }
  if (view.frontBar) document.body.append(view.frontBar);
}
