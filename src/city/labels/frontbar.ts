import { t } from '../../core/i18n';
import { plainBar } from '../battles/fights';
import { leaveDeep, leaveFront } from '../camera';
import type { CityView } from '../city';

/** The bar that leads back from a front or from the Depths. */
export function syncFrontBar(view: CityView): void {
  const { shows } = view;
  const deep = !shows.lair && view.cam.inDeepCam;
  const front = shows.lair || deep ? null : view.cam.inFront;
  const key = deep ? 'deep' : front ? `f${front.id}` : '';
  if (key === shows.frontKey) return;
  shows.frontKey = key;
  shows.frontBar?.remove();
  shows.frontBar = null;
  if (deep) shows.frontBar = plainBar(`⛏️ ${t('maden.view.deep')}`, t('maden.view.back'), () => leaveDeep(view));
  else if (front) {
    shows.frontBar = plainBar(`${front.icon} ${front.name}`, t('view.view.frontBack'), () => leaveFront(view));
  }
  if (!shows.frontBar) return;
  // The city's own boards and windows stay in use meanwhile.
  shows.frontBar.classList.add('afield');
  document.body.prepend(shows.frontBar);
}
