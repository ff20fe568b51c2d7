import type { GameUi } from '../gameui';
import { isCleanRaid, logFate } from '../news/logwords';
import { mayChat, type Scene } from './voice';

const MOST = 3;
const FADE_AFTER_MS = 7000;
const GONE_AFTER_MS = 8000;

/** Small talk: what only the log knows, each line for a few seconds and only into a silence. */
export function renderFeed(ui: GameUi, scene: Scene): void {
  const fresh = ui.watching ? [] : ui.s.log.filter((entry) => entry.t > ui.lastLogT && entry.kind !== 'info');
  for (const entry of ui.s.log) ui.lastLogT = Math.max(ui.lastLogT, entry.t);
  const silence = mayChat(scene);
  ui.feed.hidden = !silence;
  for (const { msg, kind } of fresh) {
    const fate = logFate(ui.s, msg);
    const billed = (ui.tale.running !== null || ui.tale.bill !== null) && isCleanRaid(msg);
    if (fate === 'cheer' && !billed) ui.triumph(msg);
    if (fate !== 'talk' || !silence) continue;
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
