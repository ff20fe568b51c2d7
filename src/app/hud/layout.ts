import { t } from '../../core/i18n';
import { withKey } from '../../settings/keys';
import { tabLabel } from '../../windows/kit/kit';
import { LEFT_TABS } from '../../windows/kit/labels';
import { partOf } from '../../windows/kit/part';
import type { GameUi } from '../gameui';

const tabButtons = (): string =>
  Object.entries(LEFT_TABS)
    .map(([id, label]) => `<button data-act="tab" data-v="${id}">${tabLabel(t(label))}</button>`)
    .join('');

const regions = (): string => `
<div id="tl" class="hud"><div id="hudtl"></div><div id="quest" class="panel"></div><div id="hudlc" class="hcol"></div></div>
<div id="hudtc" class="hud"></div>
<div id="hudtr" class="hud"></div>
<div id="banners"><div id="bnr" role="alert" aria-relevant="additions"></div><div id="sgslot"></div><div id="evslot"></div></div>
<div id="hudbl" class="hud"></div>
<div id="hudbr" class="hud"></div>
<div id="chattab" class="hud"></div>
<div id="feed"></div>
<div id="side" class="panel"></div>
<div id="selbar"></div>
<div id="advice" class="panel"></div>
<div id="alerts" class="panel"></div>
<div id="menu" class="panel"></div>
<div id="nav" class="panel"><div class="zl"></div><div class="mmslot"><p class="acts"><button class="btn sm" data-act="cityZoom" data-v="1" title="${t('world.zoomOut')}">−</button><button class="btn sm" data-act="cityZoom" data-v="-1" title="${t('world.zoomIn')}">+</button></p></div><button class="wx" data-act="navMenu" title="${t('ui.common.close')}">✕</button></div>
<div id="hxmore" class="panel"></div>
<div id="toasts" role="status"></div>
<div id="ufkhall" class="panel"></div>
<div id="left"><div class="win panel">
  <div class="tabs">${tabButtons()}</div>
  <button class="wi cxi wx" data-act="cxDesc" title="${t('ui.sel.descShow')}">i</button><button class="wx" data-act="leftClose" title="${withKey(t('ui.common.close'), 'close')}">✕</button>
  <div class="sub"></div><div class="body"><div class="bin"></div></div>
</div></div>
<div id="modal"><div class="box panel" role="dialog"></div></div>
<div id="pxsw"></div>
<div class="keys"></div>`;

/** Writes the regions of the interface into its layer and keeps them on the object. */
export function writeLayout(ui: GameUi): void {
  ui.root.innerHTML = regions();
  const find = (selector: string): HTMLElement => partOf(ui.root, selector);
  ui.hud = {
    tl: find('#hudtl'),
    lc: find('#hudlc'),
    tc: find('#hudtc'),
    tr: find('#hudtr'),
    bl: find('#hudbl'),
    br: find('#hudbr'),
    chat: find('#chattab'),
  };
  ui.quest = find('#quest');
  ui.banners = find('#bnr');
  ui.sgSlot = find('#sgslot');
  ui.evSlot = find('#evslot');
  ui.feed = find('#feed');
  ui.side = find('#side');
  ui.selbar = find('#selbar');
  ui.advice = find('#advice');
  ui.alerts = find('#alerts');
  ui.menu = find('#menu');
  ui.nav = find('#nav');
  ui.mapSlot = find('.mmslot');
  ui.more = find('#hxmore');
  ui.toasts = find('#toasts');
  ui.hallCard = find('#ufkhall');
  ui.left = find('#left');
  ui.leftSub = find('#left .sub');
  ui.leftBody = find('#left .bin');
  ui.modal = find('#modal');
  ui.modalBox = find('#modal > .box');
  ui.pxEl = find('#pxsw');
  ui.keysEl = find('.keys');
  ui.onScreen.watch(document.documentElement, ...ui.root.querySelectorAll(':scope > *, #tl > *, #banners > *'));
  // A list that has been called up was measured while it rose.
  ui.root.addEventListener('animationend', () => {
    ui.onScreen.stale = true;
  });
  // The strip stays usable above windows that lie outside the interface layer.
  document.body.append(ui.pxEl);
}
