import { fmtNum, t } from '../../core/i18n';
import type { OfflineReport } from '../../core/types/report';
import { innLevel } from '../../game/step/away';
import type { MissedLine } from '../../net/ticks';
import type { Shell } from '../context';
import { fightEnd, logFate } from './logwords';
import { say, sourceOf } from './told';

/** A time that nobody lived through leaves only its lines in the log: unless a report tells of it, they are read out. */
export function tellMissed(shell: Shell, lines: readonly MissedLine[]): void {
  const { ui } = shell;
  const { offline } = ui.windows;
  if (offline.due) {
    offline.end = ui.home.time;
    return;
  }
  const go = { label: t('view.main.show'), run: (): void => ui.showTab('log') };
  for (const line of lines) {
    const { msg, kind, realm } = line;
    const source = sourceOf(shell, realm);
    // Of a raid its bill tells, or the feed.
    if (!source || logFate(source.city, line) !== 'said' || fightEnd(line)) continue;
    say(source, msg, kind === 'bad' ? 'err' : 'ok', go);
  }
}

/**
 * A time away that is too short for its report: a slip names the gold, and what the logs say of it is read out, unless he
 * has `heard` it as news that the page before has left.
 */
export function tellShortAbsence(shell: Shell, { cities }: OfflineReport, heard: boolean): void {
  const { root, ui } = shell;
  const gold = Math.round(cities.reduce((sum, { treasury }) => sum + treasury, 0));
  const go = { label: t('view.main.show'), run: (): void => ui.showTab('log') };
  if (gold > 0 && innLevel(root) > 0) ui.news(`${t('ui.offline.title')}: 💰 +${fmtNum(gold)}`, 'ok', go);
  if (heard) return;
  const lines = cities.flatMap(({ world, since = Number.POSITIVE_INFINITY }): MissedLine[] => {
    const { log = [] } = (world === 1 ? root.realm : root) ?? {};
    return log.filter(({ t: at }) => at > since).map((line) => ({ ...line, realm: world === 1 }));
  });
  tellMissed(shell, lines);
}
