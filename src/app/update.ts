/*
 * Runs the interface's work at different paces within one frame. Each call of updateUi takes dt
 * off the countdowns kept on the GameUi, or adds it to the dialogs' timers, and work starts when
 * its own time has come: advice and reminders by the second, the HUD more often, slower panels
 * less. The dirty flag brings the whole drawing forward to the next frame. Drawing comes before
 * the queues and the dialogs' refresh, so a dialog that these open is first met by the next
 * frame's drawing.
 */
import { cosmeticName } from '../core/cosmetics';
import { t } from '../core/i18n';
import { buildAdvice } from '../panels/advisor';
import { showDaily } from '../panels/dialogs/daily';
import { showEvents } from '../panels/dialogs/events';
import { tickReplay } from '../panels/dialogs/fight';
import { tickPromise, tickRedo } from '../panels/dialogs/offline';
import { showBag, tickSpeed } from '../panels/dialogs/speed';
import { pxLeft, renderLeft } from '../panels/left/frame';
import { isProtoPanel, protoForced, protoRow, windowStack } from '../panels/proto';
import { renderSide } from '../panels/side/frame';
import { adviceBox } from './advicebox';
import { runQueues } from './autodialogs';
import { renderBanners } from './banners';
import { renderFeed } from './feed';
import type { GameUi } from './gameui';
import { renderQuest } from './goalcard';
import { tickHallCard } from './hallcard';
import { renderHud } from './hud';
import { renderNav } from './nav';

/** Seconds between two looks at the HUD and at the slower panels; any input draws both at once. */
const HUD_INTERVAL = 0.25;
const PANEL_INTERVAL = 1;

/** Tells of a look that the city has unlocked, once. */
function noteCosm(ui: GameUi): void {
  // The first look only takes stock, so looks won earlier raise no toast at the start. Stock is
  // also taken anew while another city is watched, which keeps unlocks of that time silent
  // afterwards.
  const fresh = ui.home.cosm.new ?? [];
  if (ui.watching || !ui.cosmKnown) {
    ui.cosmKnown = new Set(fresh);
    return;
  }
  for (const id of fresh) {
    if (ui.cosmKnown.has(id)) continue;
    ui.cosmKnown.add(id);
    ui.toast(t('cos.toast.new', { name: cosmeticName(id) }), 'ok');
  }
}

function everySecond(ui: GameUi, dt: number): void {
  ui.advT -= dt;
  if (ui.advT <= 0) {
    ui.advT = 1;
    ui.advN = ui.watching ? 0 : buildAdvice(ui.s).length + (ui.callNow() ? 1 : 0);
    noteCosm(ui);
  }
  ui.remT -= dt;
  if (ui.remT <= 0) {
    ui.remT = 1;
    if (!ui.watching) ui.onReminders?.(ui.home);
  }
}

/** The strip that switches the layout of the screen on top. */
function renderProto(ui: GameUi): void {
  if (!protoForced) return;
  // Of the windows that have a key, the one with the highest z counts. Only without one do the
  // dialog, the left panel, the menu and at last the HUD get their turn.
  const open = [...windowStack].filter((w) => w.key()).sort((a, b) => b.z - a.z)[0];
  const key = open?.key() ?? ui.pxModal?.k ?? (ui.leftOpen && pxLeft(ui)) ?? '';
  const panel = key || (ui.menu.classList.contains('show') ? 'settings' : 'hud');
  ui.set(ui.pxEl, isProtoPanel(panel) ? protoRow(panel) : '');
}

function renderAll(ui: GameUi, dt: number): void {
  ui.panelT -= dt;
  ui.hudT -= dt;
  if (!ui.dirty && ui.hudT > 0) return;
  ui.hudT = HUD_INTERVAL;
  // Panels wait for a HUD look even when their own second is over, since this is reached only past
  // the return above.
  const full = ui.dirty || ui.panelT <= 0;
  if (full) ui.panelT = PANEL_INTERVAL;
  renderHud(ui);
  if (ui.leftOpen && full) renderLeft(ui);
  if (ui.advice.classList.contains('show')) ui.set(ui.advice, adviceBox(ui));
  renderSide(ui, full);
  renderBanners(ui);
  renderFeed(ui);
  renderQuest(ui);
  renderNav(ui);
  renderProto(ui);
  ui.fitLc();
  // Cleared last, so a mark set by the drawing itself doesn't cause another round.
  ui.dirty = false;
}

/** Open dialogs with countdowns are drawn anew every second. */
function refreshDialogs(ui: GameUi, dt: number): void {
  // A dialog may have been closed elsewhere; its flag is dropped here, or the next refresh would
  // open it again. During a spin dailyT still grows, so the daily dialog is redrawn in the first
  // frame after it.
  const open = ui.modalOpen;
  if (ui.dailyOpen && !open) ui.dailyOpen = false;
  else if (ui.dailyOpen && (ui.dailyT += dt) > 1 && !ui.spinning) {
    ui.dailyT = 0;
    showDaily(ui, true);
  }
  if (ui.bagOn && !open) {
    ui.bagOn = false;
    ui.cache.delete(ui.hud.lc);
  } else if (ui.bagOn && (ui.bagT += dt) > 1) {
    ui.bagT = 0;
    showBag(ui, true);
  }
  if (ui.eventsOpen && !open) {
    ui.eventsOpen = false;
    ui.cache.delete(ui.hud.lc);
  } else if (ui.eventsOpen && (ui.evT += dt) > 1) {
    ui.evT = 0;
    showEvents(ui, true);
  }
}

/** The interface's share of a frame; `dt` in seconds. */
export function updateUi(ui: GameUi, dt: number): void {
  everySecond(ui, dt);
  renderAll(ui, dt);
  if (ui.replay) tickReplay(ui, dt);
  // A negative speedFor means that there is nothing to tick; 0 still counts.
  if (ui.speedFor >= 0) tickSpeed(ui);
  ui.redoT -= dt;
  if (ui.redoT <= 0) {
    ui.redoT = 1;
    tickRedo(ui);
  }
  runQueues(ui, dt);
  if (ui.promiseT >= 0) tickPromise(ui, dt);
  if (ui.hallCardLv > 0 || ui.hallCardLeft > 0) tickHallCard(ui, dt);
  refreshDialogs(ui, dt);
  ui.checkSelection();
}
