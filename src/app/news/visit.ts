import { MINUTE_MS } from '../../core/spans';
import { firstName } from '../../core/tables/names';
import type { Told } from '../../core/types/news';
import { movesBySide } from '../../game/battles/replay';
import { foeCalled } from '../../game/online/foes';
import { DEAD_LOCK_MS } from '../../game/online/war';
import { call } from '../../net/api';
import type { ReportBrief, WarReport } from '../../net/records/reports';
import type { WarState } from '../../net/records/war';
import type { Shell } from '../context';
import { shutBy, tellShutOut } from '../hud/turnedback';
import { hitName, type RaidNews, raidEnd, raidedEnd, reportName } from './ends';
import { toReport } from './status';

/**
 * How a raid has ended is told to the lord's own city, which a page on a visit doesn't live. There he hears it from his reports,
 * in the same words.
 */

/** A raid of his on a city or a caravan, or an attack on his own city. */
const isRaid = ({ side, hit, scout, boss, nest, car }: ReportBrief): boolean =>
  hit !== undefined || (side === 'att' && !scout && !nest && boss === undefined && car !== 2);

function endOf(report: WarReport, { name: lord, session, ui }: Shell): Told {
  const { id, time, hit, foe, won = false, bounced = false, sleep = false, turned, unplayed, rally, cv, land } = report;
  const { fee, stood, timeline = [] } = report;
  const loot = { gold: 0, goods: {}, mats: {}, ...report.loot };
  if (hit !== undefined) {
    const { prize, saved, free, why, defDead = [], ral } = report;
    const battle = { won, loot, prize, fee, saved, free, why, deadDef: [...defDead], timeline: [...timeline] };
    const attack = { foe: foeCalled(foe), rally: ral, land, stood };
    const [shield, now] = [ui.war?.shield ?? 0, session.serverNow()];
    const shut = won && shield > now ? shutBy(ui, shield, now) : [];
    return { k: hitName(hit), ...raidedEnd(attack, battle, shield, now, shut) };
  }
  const { own, att = [], attDead = [], ownDead, who = [] } = report;
  // In a rally others have lost heroes, too. An older report doesn't tell them apart.
  const party = own?.map((place) => att[place]?.name);
  const fallen = ownDead ?? attDead.filter((name) => !party || party.includes(name));
  const car: RaidNews['car'] = cv && (cv.why ?? (won ? 'robbery' : 'repelled'));
  const mates = who.filter(({ name }) => name !== lord).map(({ gold = 0, ...mate }) => ({ ...mate, gold }));
  const fight = { foe, won, bounced, sleep, turned, unplayed, rally, car, mates, land, fee, stood };
  // When they are home he reads where their way is shown.
  const there = { home: undefined, lock: time + DEAD_LOCK_MS };
  const moves = movesBySide(timeline)[0];
  const news = { ...fight, ...there, moves, gold: loot.gold, loot, tac: report.why?.tac, mul: report.mul };
  const { noneLeft } = report;
  return { k: reportName(id), ...raidEnd({ ...news, noneLeft }, fallen.map(firstName)) };
}

/** The way to another city takes no longer, however slow the device. What he has been told at home isn't told again. */
const ON_THE_WAY_MS = 2 * MINUTE_MS;

async function tellRaids(shell: Shell, war: WarState, before: WarState | null): Promise<void> {
  const { lastReport: heard = Number.POSITIVE_INFINITY } = before ?? { lastReport: 0 };
  if ((war.lastReport ?? 0) <= heard) return;
  const answer = await call('fetchWarReports');
  if (answer.err !== undefined) return;
  const since = before ? 0 : war.now - ON_THE_WAY_MS;
  for (const brief of answer.list.filter(({ id, time }) => id > heard && time >= since).reverse()) {
    const report = isRaid(brief) && (await call('fetchWarReport', { id: brief.id }));
    if (!report || report.err !== undefined) continue;
    const watch = toReport(report.id, report.bounced ? undefined : 'war.toast.watch');
    shell.ui.tell({ ...endOf(report, shell), watch });
  }
}

/**
 * Tells of the raids that have ended since `before`, and whom his shield turns away where he hasn't read that with them; without
 * `before` he has only just come, and hears what has ended on his way.
 */
export async function hearOfRaids(shell: Shell, war: WarState, before: WarState | null): Promise<void> {
  if (!before) return tellRaids(shell, war, before);
  const { ui } = shell;
  ui.dangers.fetched++;
  await tellRaids(shell, war, before).finally(() => {
    ui.dangers.fetched--;
  });
  tellShutOut(ui, ui.war ?? war);
}
