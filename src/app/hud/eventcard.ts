import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { fmtClock } from '../../core/timefmt';
import type { City, CityEvent } from '../../core/types/city';
import { CITY_EVENTS, eventChoiceCost, isOverpriced } from '../../game/goals/cityevents';
import type { CityEventKind } from '../../game/goals/eventkit';
import { stepOf, toCastle, waitOf } from '../../windows/advice/goalplan';
import { mostSaved, spares } from '../../windows/advice/purse';
import type { GameUi } from '../gameui';

/** The card of the running city event, with its choices, and the answers that the player has left for good. */

/** Seconds that the card's bar measures. */
const BAR_SECONDS = 90;
/** Out of sight its clock is put back after so many seconds, and in time before it runs out. */
const HOLD_S = 30;
const LAST_S = 5;
/** Whoever comes back to it from a window has so long to read it. */
const LEAST_S = HOLD_S + LAST_S;

export class EventCard {
  evKey = '';
  /** The event whose card is unfolded. */
  evOpen = '';
  /** Seconds that it will have left when it is back in sight; -1 while it can be seen. */
  heldAt = -1;
}

/** Writes a text only where it changed: the card itself is built anew only at a change of stage. */
export function setText(element: Element | null | undefined, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}

export function setBar(card: Element, share: number): void {
  const bar = card.querySelector<HTMLElement>('.evbar i');
  const width = `${Math.round(200 * Math.min(1, Math.max(0, share))) / 2}%`;
  if (bar && bar.style.width !== width) bar.style.width = width;
}

const choiceText = (ui: GameUi, kind: CityEventKind, event: CityEvent, i: number): string => {
  const cost = eventChoiceCost(ui.s, event, i);
  return (kind.choices[i]?.label(ui.s, event) ?? '') + (cost > 0 ? ` 💰${fmtNum(cost)}` : '');
};

/** Whether it would take gold from a castle that is nearly paid, or waits for its lord's press. Thieves who aren't paid take more. */
function robsCastle(city: City, { id }: CityEvent, cost: number): boolean {
  if (id === 'thieves') return false;
  const plan = toCastle(city);
  const step = stepOf(plan);
  const sum = step?.key === 'raise:0' ? step.cost : (waitOf(plan)?.saves ?? 0);
  return sum > 0 && mostSaved(city, { cost: sum }) && !spares(city, { cost }, sum);
}

function cardHtml(ui: GameUi, kind: CityEventKind, event: CityEvent, open: boolean, still: boolean): string {
  const head = `<i>${kind.icon}</i><b>${kind.title}</b><span class="t"></span><span class="evx">${open ? '▴' : '▾'}</span>`;
  const bar = '<div class="evbar"><i></i></div>';
  const cls = `evcard${open ? '' : ' evmini'}${still ? ' evstill' : ''}`;
  if (!open) {
    return `<button class="${cls}" data-act="evOpen" title="${esc(t('ui.ev.open'))}">${head}${bar}</button>`;
  }
  const choices = kind.choices.map((_, i) => {
    const cost = eventChoiceCost(ui.s, event, i);
    const gold = cost > 0 && !isOverpriced(ui.s, event, cost) && !robsCastle(ui.s, event, cost) ? ' gold' : '';
    return `<button class="btn sm${gold}" data-act="evChoice" data-v="${i}">${esc(choiceText(ui, kind, event, i))}</button>`;
  });
  const foot = kind.hide
    ? `<button class="btn sm" data-act="evHide" title="${esc(t('ui.ev.hideTitle'))}">🔕 ${t('ui.ev.hide')}</button>`
    : `<label title="${esc(t('ui.ev.rememberTitle'))}"><input type="checkbox">📌 ${t('ui.ev.remember')}</label>`;
  const header = `<button class="evh" data-act="evOpen" title="${esc(t('ui.ev.close'))}">${head}</button>`;
  return `<div class="${cls}">${header}<p>${esc(kind.text(ui.s, event))}</p><div class="acts">${choices.join('')}</div><div class="evf">${foot}</div>${bar}</div>`;
}

function clearCard(ui: GameUi): void {
  if (!ui.eventCard.evKey) return;
  ui.eventCard.evKey = ui.eventCard.evOpen = '';
  ui.set(ui.evSlot, '');
}

export function renderEventCard(ui: GameUi): void {
  const { eventCard } = ui;
  const event = ui.watching === null ? ui.s.cityEvent : null;
  const kind = event && CITY_EVENTS.find(({ id }) => id === event.id);
  if (!event || !kind) {
    clearCard(ui);
    return;
  }
  // Not its end: that moves while nobody plays, and the card must stay as it is.
  const { id } = event;
  const open = eventCard.evOpen === id;
  const key = open ? `${id}+` : id;
  if (key !== eventCard.evKey) {
    const still = eventCard.evKey.replace(/\+$/, '') === id;
    eventCard.evKey = key;
    ui.set(ui.evSlot, cardHtml(ui, kind, event, open, still));
  }
  const card = ui.evSlot.firstElementChild;
  if (!card) return;
  // While its clock waits, it shows what that is put back to.
  const left = Math.max(0, event.until - ui.s.time, eventCard.heldAt);
  setText(card.querySelector('.t'), fmtClock(left));
  setBar(card, left / BAR_SECONDS);
  for (const [i, button] of card.querySelectorAll<HTMLButtonElement>('[data-act=evChoice]').entries()) {
    setText(button, choiceText(ui, kind, event, i));
    button.disabled = eventChoiceCost(ui.s, event, i) > ui.s.treasury;
  }
}

/**
 * `taken`: somebody else speaks in its place. A card that nobody reads makes room for him. Its clock waits meanwhile, and as
 * long as it is `hidden` behind a window.
 */
export function eventGivesWay(ui: GameUi, taken: boolean, hidden: boolean): boolean {
  const { eventCard, s, w } = ui;
  const event = ui.watching === null ? s.cityEvent : null;
  const yields = taken && event !== null && eventCard.evOpen === '';
  const waits = yields || (hidden && event !== null);
  const left = event ? event.until - s.time : 0;
  const lost = eventCard.heldAt < 0 ? 0 : eventCard.heldAt - left;
  const due = !waits || lost > (left > LAST_S ? HOLD_S : 1);
  if (event && due && lost > 0) ui.exec(w, 'evWait', { seconds: lost });
  if (!waits) eventCard.heldAt = -1;
  else if (eventCard.heldAt < 0) eventCard.heldAt = hidden ? Math.max(left, LEAST_S) : left;
  return yields;
}

/** The standing answers, for the settings. */
export function evPrefs(ui: GameUi): string {
  const picks = ui.home.evPick ?? {};
  const rows = CITY_EVENTS.filter(({ id }) => picks[id] !== undefined).map(({ id, icon, title, choices }) => {
    const pick = picks[id] ?? 0;
    const choice = choices[pick];
    const event: CityEvent = { id, until: 0 };
    const answer = pick < 0 ? `🔕 ${t('ui.ev.hidden')}` : (choice?.pick?.() ?? choice?.label(ui.home, event) ?? '?');
    const forget = `<button class="btn sm" data-act="evPickDel" data-v="${id}" title="${esc(t('ui.ev.delTitle'))}">✕</button>`;
    return `<div class="srow"><span>${icon} ${title}</span><span class="muted">${esc(answer)}</span>${forget}</div>`;
  });
  const foot = rows.length
    ? `<div class="srow"><small class="muted">${t('ui.ev.prefsNote')}</small><button class="btn sm" data-act="evPickDel" data-v="*">${t('ui.ev.delAll')}</button></div>`
    : `<div class="muted">${t('ui.ev.prefsNone')}</div>`;
  return `<h3>📋 ${t('ui.ev.prefs')}</h3>${rows.join('')}${foot}`;
}
