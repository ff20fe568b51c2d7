import { t } from '../core/i18n';
import { type Button, buttonOf } from '../windows/action';
import { type CoachStep, coachStepTaken } from '../windows/advice/intro';
import { closeModal } from '../windows/dialogs/frame';
import { counted } from '../windows/press';
import type { ActionTable, FrameAction } from './action';
import { cityActions } from './actions/city';
import { frameActions } from './actions/frame';
import { menuActions } from './actions/menu';
import { onlineActions } from './actions/online';
import { settingActions } from './actions/settings';
import type { GameUi } from './gameui';
import { notePressed } from './hud/agenda';
import { shows } from './hud/hud';

/**
 * Every button of the interface names an action. What belongs to a window is carried out there; the tables hold the rest:
 * the frame, orders to the city, the settings.
 */

export const TABLES: readonly ActionTable[] = [frameActions, cityActions, onlineActions, menuActions, settingActions];

const actions = new Map(
  TABLES.flatMap((table) => Object.entries(table).map(([name, action]) => [name, buttonOf(action)] as const)),
);

/** There is no room for a panel beside the list of places. */
const SMALL = '(max-width: 899px), (max-height: 560px)';

type Manners = Omit<Button, 'run'>;

/** What is known of a button by its name; nothing while its window is still on the way. */
export const buttonNamed = (ui: GameUi, name: string): Button | Button<FrameAction> | undefined =>
  ui.actions.get(name) ?? actions.get(name);

function hide(ui: GameUi, element: Element): void {
  if (!element.classList.contains('show')) return;
  element.classList.remove('show');
  ui.dirty = true;
}

function closeAround(ui: GameUi, name: string, { leaves, stays }: Manners, element: Element): void {
  // On a small screen the list of places would lie over the place.
  if (!stays && ui.nav.contains(element) && name !== 'navMenu' && matchMedia(SMALL).matches) hide(ui, ui.nav);
  if (name !== 'hxMore') hide(ui, ui.more);
  if (leaves) {
    if (ui.leftOpen) ui.closeLeft();
    hide(ui, ui.advice);
    hide(ui, ui.alerts);
    // A card or a flag that was unfolded would lie over what one goes to see.
    ui.eventCard.evOpen = '';
    ui.dangers.picked = { k: '', open: false };
    if (matchMedia(SMALL).matches) ui.goal.questOpen = false;
  } else if (name !== 'advice' && ui.advice.contains(element)) hide(ui, ui.advice);
  else if (!stays && ui.alerts.contains(element)) hide(ui, ui.alerts);
}

function trackSetting(ui: GameUi, name: string, value: string, element: Element): void {
  if (name === 'tele' || name === 'ntfPerm' || !element.closest('#menu .sgrp, #menu .svol')) return;
  const was = element.classList.contains('on') || element.getAttribute('aria-pressed') === 'true';
  const state = was ? 'off' : 'on';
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
  const own = ui.actions.get(name);
  const button = buttonNamed(ui, name);
  if (button?.waits && document.body.classList.contains('axon')) {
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
  notePressed(ui, name, value);
  const lists = [ui.nav, ui.more, ui.advice, ui.alerts].filter(shows);
  closeAround(ui, name, button ?? {}, element);
  trackSetting(ui, name, value, element);
  if (own) own.run(value, element);
  else if (button) actions.get(name)?.run(ui, value, element);
  // Its window is still on the way.
  else void ui.complete.then(() => ui.actions.get(name)?.run(value, element));
  // He still stands before the button that he has pressed too early.
  if (!counted()) for (const list of lists) list.classList.add('show');
}
