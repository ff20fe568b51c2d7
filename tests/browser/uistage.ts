import { GameUi } from '../../src/app/gameui';
import { placeSpeakers } from '../../src/app/hud/onscreen';
import { listenInWindows } from '../../src/app/hud/windowkeys';
import { TutorialOverlay } from '../../src/app/tutor/overlay';
import { newHero } from '../../src/core/state/hero';
import { newCity } from '../../src/core/state/newcity';
import { cityZones } from '../../src/core/tables/zones';
import { dispatchCommand, type OrderOutcome, packOrder } from '../../src/game/orders/commands';
import { call } from '../../src/net/api';
import { isMeant } from '../../src/net/sync';
import { openModal } from '../../src/windows/dialogs/frame';
import { comeHome } from '../../src/windows/dialogs/offline';
import { gemResult } from '../../src/windows/dialogs/reward';
import { morphHtml } from '../../src/windows/kit/morph';
import { LATER_WINDOWS } from '../../src/windows/laterwindows';
import { lookAtButtons, mayPay } from '../../src/windows/press';
import { PvpPanel } from '../../src/windows/pvp/panel';
import { marketHtml } from '../../src/windows/token/market';
import type { WalletView } from '../../src/windows/token/pieces';
import { addWindows } from '../../src/windows/windows';

/** Runs in the page: the interface over a new city, with the 3D view left out. */

/** Looks that the lord may sell, each with a field for its price. */
function looksForSale(...ids: number[]): string {
  const view = { k: { on: true }, own: [], web: true, now: 0 } as unknown as WalletView;
  return marketHtml(view, { list: [], own: ids.map((id) => ({ id, item: 'fr_void', serial: id })) });
}

const parts = {
  call,
  cityZones,
  comeHome,
  gemResult,
  looksForSale,
  lookAtButtons,
  mayPay,
  morphHtml,
  newHero,
  openModal,
  placeSpeakers,
  PvpPanel,
  TutorialOverlay,
};

declare global {
  interface Window {
    ui: GameUi;
    parts: typeof parts;
  }
}

document.body.innerHTML =
  '<canvas id="game" style="position:fixed;inset:0;width:100%;height:100%"></canvas><div id="ui"></div><div id="box"></div>';
const city = newCity(7);
const view = { selected: null, follow: null, inputLocked: false, focus() {}, invalidate() {} };
const ui = new GameUi(document.querySelector('#ui') as HTMLElement, city, view);
addWindows(ui, LATER_WINDOWS);
ui.exec = (w, name, ...args) =>
  isMeant(name) ? (dispatchCommand(city, w, name, packOrder(name, args[0])) as OrderOutcome<typeof name>) : '';
ui.update(0.05);
listenInWindows(ui, () => false);
Object.assign(window, { ui, parts });
