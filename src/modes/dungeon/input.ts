import { steerOrbit } from '../../art/drawing/orbit';
import type { DungeonView } from './types';

const OWN_TOUCH = 'button, .tzvcards, .tzvloot';

/** What fingers, mouse and keys do, until the signal. */
export function listen(view: DungeonView, leave: () => void, signal: AbortSignal): void {
  steerOrbit(view, { ownTouch: OWN_TOUCH, row: view.hud.cards, leave }, signal);
  view.el.querySelector('.tzvx')?.addEventListener('click', leave, { signal });
}
