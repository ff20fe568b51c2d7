import type { City } from '../../core/types/city';
import type { GameUi } from '../gameui';
import { isFightEnd, isRaidEnd, logFate } from '../news/logwords';
import { BILL_S, hasBill } from './raidtale';
import { mayChat, type Scene } from './voice';

const MOST = 3;
const FADE_AFTER_MS = 7000;
const GONE_AFTER_MS = 8000;

type Line = City['log'][number];

/** The bill of a raid hangs for a while; who comes later hears of it like this. */
function billGone({ raid, siege, time }: City, { t, msg }: Line): boolean {
  if (!isRaidEnd(msg)) return false;
  const { last } = raid;
  return !last || t < last.t || time - last.t >= BILL_S || siege?.active === true;
}

/** Takes in what the log alone has to tell, wherever its lord is; the answer is small talk, for whoever listens. */
export function hearLog(ui: GameUi): Line[] {
  const { s, tale } = ui;
  // A city that comes back from the server may be a little younger.
  ui.lastLogT = Math.min(ui.lastLogT, s.time);
  if ((s.log.at(-1)?.t ?? 0) <= ui.lastLogT) return [];
  const fresh = ui.watching ? [] : s.log.filter((entry) => entry.t > ui.lastLogT && entry.kind !== 'info');
  for (const entry of s.log) ui.lastLogT = Math.max(ui.lastLogT, entry.t);
  return fresh.filter((line) => {
    const { msg } = line;
    const fate = logFate(s, msg);
    const billed = isFightEnd(msg) && hasBill(tale, s, line.t);
    if (fate === 'cheer' && !billed) ui.triumph(msg);
    if ((fate === 'loss' && !billed) || billGone(s, line)) ui.news(msg, 'err');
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
