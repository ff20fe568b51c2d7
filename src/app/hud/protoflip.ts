import { isProtoPanel, setProto, windowStack } from '../../windows/proto';
import type { GameUi } from '../gameui';
import { renderMenu } from '../menu/menu';

/** Switches a screen to its other layout and draws anew what is open; the value is `panel:1` or `panel:0`. */
export function protoFlip(ui: GameUi, value: string): void {
  const [panel = '', flag] = value.split(':');
  if (panel !== 'all' && !isProtoPanel(panel)) return;
  setProto(panel, flag === '1');
  ui.windows.manage.manageStatic = false;
  ui.windows.heroes.heroesHtml = '';
  for (const element of [ui.leftBody, ui.side, ui.selbar]) ui.cache.delete(element);
  if (ui.modalOpen) ui.pxModal?.re();
  for (const open of windowStack) if (open.key()) open.re();
  if (ui.menu.classList.contains('show')) renderMenu(ui);
  if (panel === 'hud' || panel === 'all') ui.cache = new WeakMap();
  ui.dirty = true;
}
