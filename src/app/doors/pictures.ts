import { readSetting, writeSetting } from '../../settings/store';
import { closeModal } from '../../windows/dialogs/frame';
import type { Shell } from '../context';
import { valeLoads } from './vale';

/** The way into the Picture Section, unless the lord has put it away with `?resim=0`; `?resim=1` brings it back. */

const SWITCH = 'vd_resim';

function isOffered(): boolean {
  const asked = new URLSearchParams(location.search).get('resim');
  if (asked === '0' || asked === '1') writeSetting(SWITCH, asked);
  return readSetting(SWITCH) !== '0';
}

export function wirePictures(shell: Shell): void {
  if (shell.watchId !== null || !isOffered()) return;
  let busy = false;

  async function open(): Promise<void> {
    const { host, view } = shell;
    if (!host || shell.heldFrame || busy || valeLoads() || view.inputLocked) return;
    busy = true;
    try {
      const { openResim } = await import('../../modes/pictures/screen');
      closeModal(shell.ui);
      openResim(host);
    } catch (error) {
      console.error(error);
      shell.failView();
    } finally {
      busy = false;
    }
  }
  shell.ui.windows.tours.resimTour = () => void open();
}
