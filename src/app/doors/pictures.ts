import { addressFlag } from '../../settings/store';
import type { Shell } from '../context';

/** The way into the Picture Section, unless the lord has put it away with `?resim=0`; `?resim=1` brings it back. */

export function wirePictures({ ui, watchId, stage }: Shell): void {
  if (watchId !== null || !addressFlag('resim', true)) return;
  const load = async () => (await import('../../modes/pictures/open')).loadResim();
  ui.windows.tours.resimTour = () => void stage.open(load, (make, host) => make(host));
}
