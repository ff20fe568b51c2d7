import { readSetting, writeSetting } from '../../settings/store';
import type { Shell } from '../context';

/** The way into the Picture Section, unless the lord has put it away with `?resim=0`; `?resim=1` brings it back. */

const SWITCH = 'vd_resim';

function isOffered(): boolean {
  const asked = new URLSearchParams(location.search).get('resim');
  if (asked === '0' || asked === '1') writeSetting(SWITCH, asked);
  return readSetting(SWITCH) !== '0';
}

export function wirePictures({ ui, watchId, stage }: Shell): void {
  if (watchId !== null || !isOffered()) return;
  const load = () => import('../../modes/pictures/screen');
  ui.windows.tours.resimTour = () => void stage.open(load, ({ openResim }, host) => openResim(host));
}
