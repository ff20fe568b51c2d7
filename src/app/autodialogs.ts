import { playCue } from '../audio/mixer';
import { t } from '../core/i18n';
import { showDaily } from '../panels/dialogs/daily';
import { closeModal } from '../panels/dialogs/frame';
import { DAILY_FLAGS, dailyDone, freezeCount, freezesUsed } from '../rules/daily';
import type { GameUi } from './gameui';

/** Dialogs that nobody asked for open one at a time, in a calm moment, and make room for a siege. */

/** Seconds of calm before the daily rewards open for a player who began with the full guide. */
const NUDGE_CALM = 20;

export const CITY_WINDOWS =
  '#intro, #start, #allywin.show, #allyprof.show, #frwin.show, #pvpwin.show, #xfwin.show, #rankwin.show, #moonwin.show, #racewin.show, #gemwin.show, #kkwin.show, #murwin.show';

/** Something lies over the city that a dialog must not cut into. */
export function overlayBusy(ui: GameUi): boolean {
  const page = document.body.classList;
  return (
    ui.modalOpen ||
    ['axon', 'cine', 'inlair', 'mur-on'].some((name) => page.contains(name)) ||
    document.querySelector(`#world, ${CITY_WINDOWS}`) !== null
  );
}

export const siegeHold = (ui: GameUi): boolean => ui.siege !== null && ui.siege.left > 0;

/** The dialog that opened by itself is still the one on screen. */
export const autoIsOn = (ui: GameUi): boolean =>
  ui.modalOpen && ui.autoModal !== null && ui.pxModal?.k === ui.autoModal.k;

/** A watcher has no rewards of his own to take here. */
export function nudgeWaits(ui: GameUi): boolean {
  const busy = ui.leftOpen || ui.hasSel || ui.moveFrom >= 0 || ui.menu.classList.contains('show');
  return ui.watching !== null || ui.tutorTalk || busy;
}

export function autoDaily(ui: GameUi): void {
  showDaily(ui);
  if (!ui.modalOpen) return;
  ui.autoModal = { k: ui.pxModal?.k ?? 'daily', re: () => autoDaily(ui) };
  ui.modalBox.dataset.auto = '1';
}

/** A siege is near: the dialog goes to the front of the queue and comes back after it. */
function yieldToSiege(ui: GameUi): void {
  const shown = ui.autoModal;
  if (!shown || !siegeHold(ui)) return;
  if (!autoIsOn(ui)) ui.autoModal = null;
  else if (!ui.spinning) {
    closeModal(ui);
    ui.autoQ.unshift(shown);
  }
}

function greetTheDay(ui: GameUi): void {
  ui.nudge = false;
  if (dailyDone(ui.home, DAILY_FLAGS.login)) return;
  const used = freezesUsed(ui.home);
  autoDaily(ui);
  ui.track('daily_open', { auto: true });
  playCue('horn');
  if (used) ui.toast(t('daily.ui.frozeUsed', { n: used, left: freezeCount(ui.home) }), 'ok');
}

/** The next thing that may open now. */
function nextStep(ui: GameUi, dt: number): (() => void) | undefined {
  const waiting = ui.queued.length > 0 || ui.autoQ.length > 0 || ui.nudge;
  if (!waiting || overlayBusy(ui)) return undefined;
  // Out of the queue first: one that fails must not block the others for good.
  const step = ui.queued.shift();
  if (step || siegeHold(ui)) return step;
  const dialog = ui.autoQ.shift();
  if (dialog) return () => dialog.re();
  if (!ui.nudge || ui.holds > 0 || nudgeWaits(ui)) return undefined;
  const calm = ui.nudgeCalm + dt;
  if (!ui.guideFirst || calm >= NUDGE_CALM) return () => greetTheDay(ui);
  return () => {
    ui.nudgeCalm = calm;
  };
}

/** At most one waiting thing a frame. */
export function runQueues(ui: GameUi, dt: number): void {
  yieldToSiege(ui);
  const step = nextStep(ui, dt);
  if (!step) ui.nudgeCalm = 0;
  step?.();
}
