import type { GameUi } from '../gameui';
import { smallTalk } from './voice';

const MOST = 4;
const FADE_AFTER_MS = 7000;
const GONE_AFTER_MS = 8000;

/** The newest lines of the city's log, each for a few seconds. */
export function renderFeed(ui: GameUi): void {
  const fresh = ui.watching ? [] : ui.s.log.filter((entry) => entry.t > ui.lastLogT && entry.kind !== 'info');
  for (const entry of ui.s.log) ui.lastLogT = Math.max(ui.lastLogT, entry.t);
  for (const { msg, kind } of smallTalk(ui, fresh).slice(-MOST)) {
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
