import { esc } from '../core/esc';
import type { GameUi } from './gameui';

/** What is going on right now, under the top of the HUD. */
export function renderBanners(ui: GameUi): void {
  ui.set(ui.banners, ui.netNote && `<div class="banner raid"><span>${esc(ui.netNote)}</span></div>`);
}
