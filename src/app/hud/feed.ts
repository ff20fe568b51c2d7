import type { City } from '../../core/types/city';
import type { GameUi } from '../gameui';
import { isFarEnd, isFightEnd, isRaidEnd, logFate } from '../news/logwords';
import { fromAfar } from '../news/told';
import { BILL_S, billKey, hasBill } from './raidtale';
import { mayChat, type Scene } from './voice';

const MOST = 3;
const FADE_AFTER_MS = 7000;
const GONE_AFTER_MS = 8000;

type Line = City['log'][number];

/** A bill of the fight whose end the line tells hangs, or is about to. */
function isBilled({ tale, s }: GameUi, { t, msg }: Line): boolean {
  if (hasBill(tale, s, t)) return true;
  // Of a raid that has cost gold the record alone knows enough for one.
  const { last } = s.raid;
  return isRaidEnd(msg) && !s.siege?.active && last !== undefined && t >= last.t && s.time - last.t < BILL_S;
}

/** Whoever hasn't seen a bill while it hung hears the line instead. */
function tellUnbilled(ui: GameUi): void {
  const { unbilled, s } = ui;
  if (!unbilled) return;
  if (logFate(s, unbilled.msg) === 'cheer') ui.triumph(unbilled.msg);
  else ui.news(unbilled.msg, 'err');
  ui.unbilled = null;
}

function followBill(ui: GameUi): void {
  const { unbilled, s, voice, tale } = ui;
  if (!unbilled) return;
  const bill = hasBill(tale, s, unbilled.t) ? tale.bill : null;
  if ((voice.hung.get(billKey(bill ?? s.raid))?.ms ?? 0) > 0) ui.unbilled = null;
  else if (s.time - unbilled.t >= BILL_S) tellUnbilled(ui);
}

/** Of the lord's other city he hears how an attack has ended. */
function hearAfar(ui: GameUi): void {
  const { s, home } = ui;
  const city = s === home ? home.realm : home;
  if (!city || ui.watching !== null) return;
  const heard = Math.min(ui.farLogT, city.time);
  ui.farLogT = Math.max(heard, city.log.at(-1)?.t ?? 0);
  if (ui.farLogT === heard) return;
  for (const { t, msg, kind } of city.log) {
    if (t <= heard || !isFarEnd(msg)) continue;
    const { named, go } = fromAfar(ui, city, msg);
    ui.news(named, kind === 'bad' ? 'err' : 'ok', go);
  }
}

/** Takes in what the log alone has to tell, wherever its lord is; the answer is small talk, for whoever listens. */
export function hearLog(ui: GameUi): Line[] {
  hearAfar(ui);
  followBill(ui);
  const { s } = ui;
  // A city that comes back from the server may be a little younger.
  ui.lastLogT = Math.min(ui.lastLogT, s.time);
  if ((s.log.at(-1)?.t ?? 0) <= ui.lastLogT) return [];
  const fresh = ui.watching ? [] : s.log.filter((entry) => entry.t > ui.lastLogT && entry.kind !== 'info');
  for (const entry of s.log) ui.lastLogT = Math.max(ui.lastLogT, entry.t);
  return fresh.filter((line) => {
    const { msg } = line;
    const fate = logFate(s, msg);
    const ended = isFightEnd(msg) || isRaidEnd(msg);
    // There is one bill, that of the last fight.
    if (ended) tellUnbilled(ui);
    if (ended && isBilled(ui, line)) ui.unbilled = line;
    else if (fate === 'cheer') ui.triumph(msg);
    else if (fate === 'loss' || ended) ui.news(msg, 'err');
    return fate === 'talk';
  });
}

/** Small talk: what only the log knows, each line for a few seconds and only into a silence. */
export function renderFeed(ui: GameUi, scene: Scene): void {
  const lines = hearLog(ui);
  const silence = mayChat(scene);
  ui.feed.hidden = !silence;
  if (!silence) return;
  for (const { msg, kind } of lines) {
    const line = document.createElement('p');
    line.className = kind;
    line.textContent = msg;
    line.title = msg;
    ui.feed.append(line);
    setTimeout(() => {
      line.style.opacity = '0';
    }, FADE_AFTER_MS);
    setTimeout(() => line.remove(), GONE_AFTER_MS);
  }
  while (ui.feed.childElementCount > MOST) ui.feed.firstElementChild?.remove();
}
