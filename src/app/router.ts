import { t } from '../core/i18n';
import { type CoachStep, coachStepTaken } from '../windows/advice/intro';
import { closeModal } from '../windows/dialogs/frame';
import type { ActionTable, FrameAction } from './action';
import { cityActions } from './actions/city';
import { frameActions } from './actions/frame';
import { menuActions } from './actions/menu';
import { onlineActions } from './actions/online';
import { settingActions } from './actions/settings';
import type { GameUi } from './gameui';

/**
 * Every button of the interface names an action. What belongs to a window is carried out there; the tables hold the rest:
 * the frame, orders to the city, the settings.
 */

const TABLES: readonly ActionTable[] = [frameActions, cityActions, onlineActions, menuActions, settingActions];

const actions: ReadonlyMap<string, FrameAction> = new Map(TABLES.flatMap((table) => Object.entries(table)));

/** Open a dialog or move the city's camera: they wait while another view owns the screen. */
const DEFERRED = new Set([
  'axOpen',
  'bag',
  'city',
  'cityTour',
  'collection',
  'cosm',
  'daily',
  'events',
  'evGo',
  'focusCity',
  'focusDungeon',
  'focusLair',
  'focusPlot',
  'focusTurtle',
  'focusWB',
  'focusZone',
  'innOpen',
  'keepTour',
  'kk',
  'maps',
  'pvp',
  'reports',
  'resimTour',
  'riraTours',
  'selHero',
  'stats',
  'tab',
  'tzTour',
  'tzWatch',
  'wall',
  'world',
]);

/** Lead out of the management window and the drop-downs to something else. */
const PANEL_CLOSING = new Set([
  'axOpen',
  'chat',
  'deepView',
  'focusCity',
  'focusDungeon',
  'focusLair',
  'focusMon',
  'focusPlot',
  'focusTurtle',
  'focusWB',
  'focusZone',
  'friends',
  'gemShop',
  'heroWatch',
  'kk',
  'moveStart',
  'pvp',
  'realmMap',
  'selHero',
  'skyMap',
  'wall',
  'world',
  'xfer',
]);

/** Answer a note without closing the list of notes. */
const ALERT_KEEPING = new Set([
  'alerts',
  'announce',
  'lairBounty',
  'muster',
  'musterOff',
  'secFix',
  'tactic',
  'tacticDef',
  'wallFix',
]);

const SMALL = '(max-width: 700px), (max-height: 500px)';

function hide(ui: GameUi, element: Element): void {
  if (!element.classList.contains('show')) return;
  element.classList.remove('show');
  ui.dirty = true;
}

function closeAround(ui: GameUi, name: string, element: Element): void {
  // On a small screen the list of places would lie over the place.
  if (ui.nav.contains(element) && name !== 'navMenu' && matchMedia(SMALL).matches) hide(ui, ui.nav);
  if (name !== 'hxMore') hide(ui, ui.more);
  if (PANEL_CLOSING.has(name)) {
    if (ui.leftOpen) ui.closeLeft();
    hide(ui, ui.advice);
    hide(ui, ui.alerts);
  } else if (name !== 'advice' && ui.advice.contains(element)) hide(ui, ui.advice);
  else if (!ALERT_KEEPING.has(name) && ui.alerts.contains(element)) hide(ui, ui.alerts);
}

function trackSetting(ui: GameUi, name: string, value: string, element: Element): void {
  if (name === 'tele' || name === 'ntfPerm' || !element.closest('#menu .sgrp, #menu .svol')) return;
  const state = element.classList.contains('on') ? 'off' : 'on';
  const both = name === 'ntfCat' || name === 'ntfPush';
  ui.track('setting', { k: name, v: both ? `${value}:${state}` : value || state });
}

/** The hint beside the goals that leads to this button. */
function coachStepOf(name: string, value: string): CoachStep | undefined {
  if (name === 'advice') return 'adv';
  if (name === 'navMenu') return 'map';
  return name === 'tab' && value === 'manage' ? 'manage' : undefined;
}

export function routeAction(ui: GameUi, name: string, value: string, element: Element): void {
  if (DEFERRED.has(name) && document.body.classList.contains('axon')) {
    closeModal(ui);
    ui.later(() => ui.act(name, value, element));
    ui.toast(t('axc.later'));
    return;
  }
  ui.dirty = true;
  const step = coachStepOf(name, value);
  if (step) {
    coachStepTaken(step);
    ui.onCoachStep?.(step);
  }
  closeAround(ui, name, element);
  trackSetting(ui, name, value, element);
  const own = ui.actions.get(name);
  if (own) own(value, element);
  else actions.get(name)?.(ui, value, element);
}
