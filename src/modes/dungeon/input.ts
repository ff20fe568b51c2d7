import { steerOrbit } from '../../art/drawing/orbit';
import type { DungeonView } from './types';

const OWN_TOUCH = 'button, .tzvcards, .tzvloot';

/** What fingers, mouse and keys do. */
export function listen(view: DungeonView): void {
  steerOrbit(view, { ownTouch: OWN_TOUCH, row: view.hud.cards }, view.host.signal);
}
