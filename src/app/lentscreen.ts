import { Color } from 'three';
import { ambienceIdle, setRainLevel } from '../art/sound/ambience';
import { leaveLair } from '../city/battles/fights';
import { borrow } from '../core/borrow';
import { setGovernorScene } from '../settings/governor';
import { bumpPace, setQuiet } from '../settings/pacer';
import { closeModal } from '../windows/dialogs/frame';
import { closeWindows } from '../windows/window';
import type { Shell } from './context';

/** A room draws with the city's renderer, and the city must get it back as it was. */

type City = Pick<Shell, 'view' | 'ui'>;

/** Notes how the city's picture is drawn; the answer gives the screen back to it. */
export function noteScreen({ view, ui }: City): () => void {
  const { renderer } = view;
  const { shadowMap } = renderer;
  const clear = renderer.getClearColor(new Color());
  const alpha = renderer.getClearAlpha();
  const lent = [
    borrow(view, 'inputLocked'),
    borrow(renderer, 'toneMapping', 'toneMappingExposure', 'outputColorSpace', 'autoClear'),
    borrow(shadowMap, 'enabled', 'type', 'autoUpdate'),
  ];
  return () => {
    setQuiet(false);
    document.body.classList.remove('axon');
    renderer.setRenderTarget(null);
    renderer.setClearColor(clear, alpha);
    for (const giveBack of lent) giveBack();
    shadowMap.needsUpdate = true;
    view.holdPost(false);
    view.invalidate(1000);
    ui.redraw();
    bumpPace('evt', 3000);
  };
}

/** Takes it from the city. `within`: for a room inside the open window, which stays. */
export function takeScreen({ view, ui }: City, within: boolean): void {
  if (view.inLair) leaveLair(view, false);
  if (!within) {
    // The dialog that led here would lie over the room.
    if (ui.modalOpen && !ui.modal.dataset.lock) closeModal(ui);
    closeWindows();
  }
  view.holdPost(true);
  view.inputLocked = true;
  document.body.classList.add('axon');
  setRainLevel(0);
  ambienceIdle();
  // It neither rains in a room nor do townsfolk walk there.
  setGovernorScene(false, true, false);
  bumpPace('cine');
}
