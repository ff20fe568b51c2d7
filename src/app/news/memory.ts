import { percent } from '../../core/math';
import { said, words } from '../../core/said';
import type { City } from '../../core/types/city';
import type { NewsDesk } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { extendReport, forgetUndone, joinDesks, newDesk } from '../../game/news/desk';
import { sayAnew } from '../../game/news/spokennews';
import { innLevel } from '../../game/step/away';
import { besidesEarned } from '../../game/step/awayparts';
import { viewEvents } from '../../game/step/events';
import { saveSoon } from '../../net/save';
import type { MissedLine } from '../../net/ticks';
import { readSetting, writeSetting } from '../../settings/store';
import { comeHome } from '../../windows/dialogs/offline';
import type { Shell } from '../context';
import { lineNews } from '../hud/feed';
import { reportWaits } from '../hud/scene';
import { fightEnd, logFate } from './logwords';
import { oldPageDesk } from './oldpage';

/**
 * The lord's desk goes where he goes: it lies in his home city's record. The device keeps a copy of what no save contains yet,
 * as it does with his orders.
 */

const STORE = 'vd_desk_';
const KEEP_EVERY_MS = 1000;

function copyOf(lord: string): NewsDesk {
  try {
    return { ...newDesk(), ...(JSON.parse(readSetting(STORE + lord) || '{}') as Partial<NewsDesk>) };
  } catch {
    return newDesk();
  }
}

const citiesOf = (root: City): City[] => (root.realm ? [root, root.realm] : [root]);

/** Both records of the desk become one, which belongs to this page and to the city. */
function take(shell: Shell, desk: NewsDesk): void {
  const { root, ui } = shell;
  ui.desk = root.desk = joinDesks(desk, { ...newDesk(), ...root.desk }, ui.serverNow());
  sayAnew(ui.desk);
}

function keepCopy({ name, session, ui }: Shell, whole = (desk: NewsDesk): NewsDesk => desk): void {
  let kept: readonly unknown[] = [];
  let read: readonly unknown[] = [ui.desk.told, ui.desk.slips];
  const keep = (): void => {
    const { list, told, slips, losses, heard, chat } = ui.desk;
    // His other devices know only from the city's record what he has read here.
    if (told !== read[0] || slips !== read[1]) saveSoon(session);
    read = [told, slips];
    // Whatever changes on it is another one from then on.
    const parts = [list, told, slips, losses, heard, chat];
    if (parts.every((part, i) => part === kept[i])) return;
    kept = parts;
    writeSetting(STORE + name, JSON.stringify(whole(ui.desk)));
  };
  setInterval(keep, KEEP_EVERY_MS);
  addEventListener('pagehide', keep);
  // What lay before him as he left has been read only by now.
  document.addEventListener('visibilitychange', keep);
}

/** Whoever watches another city hears there what comes meanwhile; at home he goes on from there. */
export function lendDesk(shell: Shell): void {
  const { name, ui } = shell;
  const own = copyOf(name);
  ui.desk = { ...own, list: [], losses: [] };
  const homeward = (desk: NewsDesk): NewsDesk => ({ ...desk, list: desk.list.filter(({ abroad }) => !abroad) });
  keepCopy(shell, (desk) => joinDesks(own, homeward(desk), ui.serverNow()));
}

/** The lord has come: his desk is as he left it, on whatever page and device that was. */
export function openDesk(shell: Shell): void {
  const { name, root, fresh, session, ui } = shell;
  const known = root.desk !== undefined;
  const now = ui.serverNow();
  const own = known ? forgetUndone(copyOf(name), root.sync?.ev ?? 0, now) : oldPageDesk(name, now);
  take(shell, fresh ? newDesk() : own);
  const { desk } = ui;
  const cities = citiesOf(root);
  const heard = cities.map(({ time }, i) => Math.min(desk.heard[i] ?? time, time));
  // A report of the time away tells of it; what happened before this lord had a desk is no news.
  if (!known || (session.offRep && innLevel(root) > 0)) desk.heard = cities.map(({ time }) => time);
  else {
    // The last minutes have been lived through already, and the logs tell of them.
    viewEvents.length = 0;
    desk.heard = heard;
    const lines = cities.flatMap(({ log }, i) =>
      log.filter(({ t: at }) => at > (heard[i] ?? 0)).map((line) => ({ ...line, realm: i === 1 })),
    );
    tellMissed(shell, lines);
  }
  if (session.offRep) comeHome(ui, session.offRep);
  // What it offers is still to be had on this page.
  else session.offRep = desk.list.find(({ report }) => report)?.report ?? null;
  keepCopy(shell);
}

/** The server's record has taken the place of the page's. */
export const rejoinDesk = (shell: Shell): void =>
  take(shell, forgetUndone(shell.ui.desk, shell.root.sync?.ev ?? 0, shell.ui.serverNow()));

/** A time that nobody lived through leaves only its lines in the log: unless a report tells of it, they are read out. */
export function tellMissed({ ui, root }: Shell, lines: readonly MissedLine[]): void {
  if (reportWaits(ui)) {
    const ago = lines.map(({ realm, t: at }) => ((realm && root.realm) || root).time - at);
    if (ago.length > 0) extendReport(ui.desk, root.time - Math.max(...ago), root.time);
    return;
  }
  const go = { label: said('view.main.show'), act: 'tab', v: 'log' };
  for (const { realm, ...line } of lines) {
    const city = realm ? root.realm : root;
    // Of a raid its bill tells, or the feed.
    if (city && logFate(city, line) === 'event' && !fightEnd(line)) ui.tell({ ...lineNews(city, line), go });
  }
}

/**
 * A time away that is too short for its report: a slip names the gold that was earned, and why a work isn't as far as its lord
 * expects. Of loot its own order tells.
 */
export function tellShortAbsence({ root, ui }: Shell, { cities, rate = 1 }: OfflineReport): void {
  const gold = Math.round(cities.reduce((sum, city) => sum + city.treasury - besidesEarned(city), 0));
  if (gold <= 0 || innLevel(root) === 0) return;
  const go = { label: said('view.main.show'), act: 'tab', v: 'log' };
  const slow = rate < 1 && citiesOf(root).some(({ plots }) => plots.some(({ build }) => build));
  const works = slow ? words` · ${said('ui.offline.works', { rate: percent(rate) })}` : '';
  ui.tell({
    k: `away ${Math.round(root.time)}`,
    rank: 'word',
    text: words`${said('ui.offline.title')}: 💰 +${gold}${works}`,
    go,
  });
}
