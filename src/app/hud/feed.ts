import { foreseeBeast, trophyPicture } from '../../art/pictures/lord';
import { t } from '../../core/i18n';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { showResults } from '../../windows/dialogs/result';
import { splitEmoji } from '../../windows/kit/kit';
import type { GameUi } from '../gameui';
import { fightEnd, isFarEnd, isPlunder, logFate } from '../news/logwords';
import { fromAfar } from '../news/told';
import { noteLoss } from './costs';
import { raidNote } from './raidnote';
import { billKey } from './raidtale';
import { mayChat, type Scene } from './voice';

const MOST = 3;
const FADE_AFTER_MS = 7000;
const GONE_AFTER_MS = 8000;

type Line = City['log'][number];

function tellEnd(ui: GameUi, line: Line): void {
  const { msg } = line;
  if (logFate(ui.s, line) === 'cheer') ui.triumph(msg);
  else {
    ui.news(msg, 'err');
    noteLoss(ui, msg);
  }
}

/** Whoever has read the bill of a fight needs no word of its end. Where there is none, or nobody saw it, the line tells. */
function tellEnds(ui: GameUi): void {
  const { ends, s, tale, voice } = ui;
  const { raid, siege } = s;
  // Before there is peace nothing of it could be told, and the last bill isn't written.
  if (ends.size === 0 || tale.running || tale.thief || raid.active || siege?.active) return;
  const bill = raidNote(ui)?.k;
  for (const [kind, line] of ends) {
    const k = billKey({ kind, wave: (kind === 'siege' ? siege : raid)?.wave ?? 0 });
    const read = (voice.hung.get(k)?.ms ?? 0) > 0;
    if (k === bill && !read) continue;
    ends.delete(kind);
    if (!read) tellEnd(ui, line);
  }
}

/** Of the lord's other city he hears how an attack has ended. */
function hearAfar(ui: GameUi): void {
  const { s, home } = ui;
  const city = s === home ? home.realm : home;
  if (!city || ui.watching !== null) return;
  const heard = Math.min(ui.farLogT, city.time);
  ui.farLogT = Math.max(heard, city.log.at(-1)?.t ?? 0);
  if (ui.farLogT === heard) return;
  for (const line of city.log) {
    const plundered = isPlunder(line);
    if (line.t <= heard || !(plundered || isFarEnd(line))) continue;
    const { msg, kind } = line;
    const { named, go } = fromAfar(ui, city, msg);
    // How the server's own attacks have ended is told with their answer.
    if (!plundered) ui.news(named, kind === 'bad' ? 'err' : 'ok', go);
    if (kind === 'bad') noteLoss(ui, named);
  }
}

/** The first boss has fallen: a card of its own, before all that waits. It leads on to the ground that he barred. */
export function celebrate(ui: GameUi, msg: string): void {
  const { zones, heroes } = ui.s;
  const next = zones.findIndex(({ unlocked }) => !unlocked);
  const { icon = '', name: zone = '' } = cityZones(ui.s)[next] ?? {};
  const gains = [{ icon, text: t('result.nextGround', { zone }) }];
  const go = { label: t('view.main.show'), run: () => ui.act('focusZone', String(next)) };
  const title = t('result.firstBoss');
  const [, text] = splitEmoji(msg);
  const boss = cityZones(ui.s)[zones.findIndex(({ bossKills }) => bossKills > 0)]?.boss ?? '';
  foreseeBeast(boss);
  const victors = heroes.filter(({ name }) => text.includes(name));
  const picture = trophyPicture(boss, victors);
  const re = (): void => showResults(ui, [{ won: true, picture, title, text, gains, go }]);
  ui.autoQ.unshift({ k: 'triumph', re });
}

function hearHere(ui: GameUi): Line[] {
  const { s, ends } = ui;
  // A city that comes back from the server may be a little younger.
  ui.lastLogT = Math.min(ui.lastLogT, s.time);
  if ((s.log.at(-1)?.t ?? 0) <= ui.lastLogT) return [];
  const fresh = ui.watching ? [] : s.log.filter((entry) => entry.t > ui.lastLogT);
  for (const entry of s.log) ui.lastLogT = Math.max(ui.lastLogT, entry.t);
  return fresh.filter((line) => {
    const { msg, kind } = line;
    const fate = logFate(s, line);
    const ended = fightEnd(line);
    if (ended) {
      // Only the last one of its kind can have a bill.
      const before = ends.get(ended);
      if (before) tellEnd(ui, before);
      ends.set(ended, line);
    } else if (fate === 'feat') celebrate(ui, msg);
    else if (fate === 'cheer') ui.triumph(msg);
    else if (fate === 'loss') {
      ui.news(msg, 'err');
      noteLoss(ui, msg);
    } else if (isPlunder(line)) noteLoss(ui, msg);
    return fate === 'talk' && kind !== 'info';
  });
}

/** Takes in what the log alone has to tell, wherever its lord is; the answer is small talk, for whoever listens. */
export function hearLog(ui: GameUi): Line[] {
  hearAfar(ui);
  const talk = hearHere(ui);
  tellEnds(ui);
  return talk;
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
