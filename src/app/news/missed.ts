import { t } from '../../core/i18n';
import type { MissedLine } from '../../net/ticks';
import type { Shell } from '../context';
import { fightEnd, logFate } from './logwords';
import { say, tellOf } from './told';

/** A time that nobody lived through leaves only its lines in the log: unless a report tells of it, they are read out. */
export function tellMissed(shell: Shell, lines: readonly MissedLine[]): void {
  const { ui } = shell;
  const { offline } = ui.windows;
  if (offline.due) {
    offline.end = ui.home.time;
    return;
  }
  const go = { label: t('view.main.show'), run: (): void => ui.showTab('log') };
  for (const { msg, kind, realm } of lines) {
    const told = tellOf(shell, realm);
    // Of a raid its bill tells, or the feed.
    if (!told || logFate(told.city, msg) !== 'said' || fightEnd(msg)) continue;
    say(told, msg, kind === 'bad' ? 'err' : 'ok', go);
  }
}
