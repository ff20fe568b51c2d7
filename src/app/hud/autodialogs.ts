import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { DAILY_FLAGS, dailyDone, freezeCount, freezesUsed } from '../../game/goals/daily';
import { closeModal } from '../../windows/dialogs/frame';
import { refuse } from '../../windows/press';
import type { AutoDialog } from '../../windows/uitypes';
import { openPanels } from '../../windows/window';
import type { GameUi } from '../gameui';
import { shows } from './hud';
import { isReport, reportWaits, sceneOf, siegeHold } from './scene';
import { mayOpen } from './voice';

/** Dialogs that nobody asked for open one at a time, in a calm moment, and make room for a siege. */

/** Seconds of calm before the daily rewards open for a player who began with the full guide. */
const NUDGE_CALM = 20;

/** So long after his last press. */
const AT_WORK_MS = 8000;

export class CalmMoments {
  /** When the player last pressed something. */
  playedAt = Number.NEGATIVE_INFINITY;
  /** The daily rewards want to be shown, and how long it has been calm. */
  nudge = false;
  nudgeCalm = 0;
  /** Operations that they wait for. */
  holds = 0;
  /** Everything waits for the advisor, who speaks first. */
  unadvised = false;
}

/** A press that was on its way when a dialog opened by itself was meant for something else. */
export const ARM_MS = 400;

export const CITY_WINDOWS = '#intro, #start, [data-window].show, #murwin.show';
const BUSY_PAGE = ['axon', 'to-room', 'cine', 'mur-on'] as const;
const SCREENS = ['world', 'intro', 'start'] as const;
/** Built once, then shown and hidden. */
const COURT = 'kkwin';

/**
 * Something lies over the city that a dialog must not cut into. It is asked in every frame, in which a search through the
 * page would take too long.
 */
export function overlayBusy(ui: GameUi): boolean {
  const page = document.body.classList;
  return (
    ui.modalOpen ||
    ui.view.inBattle === true ||
    BUSY_PAGE.some((name) => page.contains(name)) ||
    SCREENS.some((id) => document.getElementById(id) !== null) ||
    document.getElementById(COURT)?.classList.contains('show') === true ||
    openPanels().length > 0
  );
}

/** The dialog that opened by itself is still the one on screen. */
const autoIsOn = (ui: GameUi): boolean => ui.modalOpen && ui.autoModal !== null && ui.pxModal?.k === ui.autoModal.k;

/** A watcher has no rewards of his own to take here. */
export function nudgeWaits(ui: GameUi): boolean {
  const busy = ui.leftOpen || ui.hasSel || ui.moveFrom >= 0 || ui.menu.classList.contains('show');
  return ui.watching !== null || ui.tutorTalk || busy;
}

export function autoDaily(ui: GameUi): void {
  ui.windows.daily.open();
  if (!ui.modalOpen) return;
  ui.autoModal = { k: ui.pxModal?.k ?? 'daily', re: () => autoDaily(ui) };
}

/** It closes, and comes back first, with all that it had to tell. */
function putBack(ui: GameUi, dialog: AutoDialog): void {
  closeModal(ui);
  dialog.gaveWay?.();
  ui.autoQ.unshift(dialog);
}

/** A siege is near: the dialog comes back after it. */
function yieldToSiege(ui: GameUi): void {
  const shown = ui.autoModal;
  if (!shown || !siegeHold(ui)) return;
  if (!autoIsOn(ui)) ui.autoModal = null;
  else if (!ui.windows.daily.spinning) putBack(ui, shown);
}

function greetTheDay(ui: GameUi): void {
  ui.calm.nudge = false;
  if (dailyDone(ui.home, DAILY_FLAGS.login)) return;
  const used = freezesUsed(ui.home);
  autoDaily(ui);
  ui.track('daily_open', { auto: true });
  playCue('horn');
  if (used) ui.toast(t('daily.ui.frozeUsed', { n: used, left: freezeCount(ui.home) }), 'ok');
}

/** It takes no press before it has been seen for a moment, however long its first picture takes. */
function openByItself(ui: GameUi, open: () => void, card: AutoDialog | null = null): void {
  const { modal, modalBox } = ui;
  const arm = (): void => {
    modal.inert = false;
  };
  requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(arm, ARM_MS)));
  open();
  if (!ui.modalOpen) return;
  modalBox.dataset.auto = '';
  ui.autoModal ??= card;
  // Beside a locked one no press closes it, and of its own buttons each knows whether it was meant.
  modal.inert = modal.dataset.lock === undefined || ui.autoModal !== null;
}

/**
 * The player has begun something while a dialog was only just opening by itself: it returns in a calmer moment. What he has
 * asked for himself stays, and the press is lost to it: then the answer is false.
 */
export function giveWay(ui: GameUi): boolean {
  const { modal, autoModal } = ui;
  if (!modal.inert) return true;
  if (!autoModal) {
    refuse(ui.modalBox);
    return false;
  }
  putBack(ui, autoModal);
  return true;
}

/** One more of what is told by a card in a calm moment, with all that has gathered by then; `card` says how it waits. */
export function openTogether<T>(
  { autoQ }: GameUi,
  waiting: T[],
  one: T,
  show: (all: readonly T[]) => void,
  card: Pick<AutoDialog, 'over' | 'rest'> = {},
): void {
  if (waiting.push(one) > 1) return;
  let all: T[] = [];
  const at = autoQ.findIndex((dialog) => dialog.rest);
  autoQ.splice(at < 0 ? autoQ.length : at, 0, {
    ...card,
    k: 'auto',
    re() {
      all = waiting.splice(0);
      if (all.length > 0) show(all);
    },
    gaveWay: () => void waiting.unshift(...all),
  });
}

/** It has something to tell, and isn't only a word in passing. */
const isNewsWindow = ({ k, over }: AutoDialog): boolean =>
  k === 'offline' || k === 'triumph' || (k === 'auto' && !over?.());

/** Of what waits the one that he is to read first: what has happened in his absence comes before all that has ended since. */
export const nextNewsWindow = ({ autoQ }: GameUi): AutoDialog | undefined =>
  autoQ.find(isReport) ?? autoQ.find(isNewsWindow);

/** He asks for what waits. */
export function openWaiting(ui: GameUi): void {
  const next = nextNewsWindow(ui);
  if (!next) return;
  ui.autoQ = ui.autoQ.filter((dialog) => dialog !== next);
  next.re();
}

/** The player has begun something: it may take him a while to go on. */
const isAtWork = ({ calm, hasSel, moveFrom }: GameUi): boolean =>
  hasSel || moveFrom >= 0 || performance.now() - calm.playedAt < AT_WORK_MS;

/** Only a slip keeps the report of his time away from opening: the others wait until he has read it. */
export const reportIsNext = (ui: GameUi): boolean =>
  reportWaits(ui) && !overlayBusy(ui) && !isAtWork(ui) && mayOpen({ ...sceneOf(ui), slip: false });

/** The next thing that may open now. */
function nextStep(ui: GameUi, dt: number): (() => void) | undefined {
  const waiting = ui.queued.length > 0 || ui.autoQ.length > 0 || (ui.calm.nudge && ui.calm.holds === 0);
  if (!waiting || ui.calm.unadvised || overlayBusy(ui)) return undefined;
  // Out of the queue first: one that fails must not block the others for good.
  const step = ui.queued.shift();
  if (step) return () => openByItself(ui, step);
  // The card of a greater castle goes before them, but not before a first boss, nor while it waits itself for an open panel.
  const castleFirst = ui.castleCard.hallCardLv > 0 && !shows(ui.side) && ui.autoQ[0]?.k !== 'triumph';
  if (castleFirst && !reportWaits(ui)) return undefined;
  const scene = sceneOf(ui);
  // A press or a slip only interrupts the calm: it goes on afterwards, or would never last for one who plays.
  if (!mayOpen(scene)) return mayOpen({ ...scene, hands: false, slip: false }) ? () => {} : undefined;
  const works = isAtWork(ui);
  // A New Age is his own wish, and for his first boss to fall he waits beside the ground's panel.
  const report = works ? -1 : ui.autoQ.findIndex(isReport);
  const free = ({ k, patient }: AutoDialog): boolean =>
    (!works || k === 'dawn' || k === 'triumph') && !(patient && nudgeWaits(ui));
  const next = report < 0 ? ui.autoQ.findIndex(free) : report;
  const [dialog] = next < 0 ? [] : ui.autoQ.splice(next, 1);
  if (dialog) return () => openByItself(ui, () => dialog.re(), dialog);
  if (works) return () => {};
  if (!ui.calm.nudge || ui.calm.holds > 0 || nudgeWaits(ui)) return undefined;
  const calm = ui.calm.nudgeCalm + dt;
  if (!ui.windows.guide.guideFirst || calm >= NUDGE_CALM) return () => openByItself(ui, () => greetTheDay(ui));
  return () => {
    ui.calm.nudgeCalm = calm;
  };
}

/** At most one waiting thing a frame. */
export function runQueues(ui: GameUi, dt: number): void {
  yieldToSiege(ui);
  const step = nextStep(ui, dt);
  if (!step) ui.calm.nudgeCalm = 0;
  step?.();
}
