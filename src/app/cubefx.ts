import type { CueName } from '../audio/cues';
import { playCue } from '../audio/mixer';
import { fmtNum, t } from '../core/i18n';
import type { ViewEvent } from '../core/types/events';
import { cubeClock } from '../net/clock';
import type { ToastAction, ToastKind } from '../panels/uitypes';
import { GOAL_MEDALS, HOLD_POINTS } from '../rules/kup/cycle';
import { CUBE_RARES, cubeDay, cubeDefenceName, cubePhaseNumber, cubeTeamLabel, phaseIndex } from '../rules/kup/record';
import type { Shell } from './context';

/** News of the Cube Realm, where a phase may end before its news is read. */

const SAME_NEWS_MS = 30_000;
/** Old the moment their phase is over. */
const OF_THE_PHASE = new Set(['night', 'boss', 'fall', 'rare', 'eye']);

interface News {
  cue?: CueName;
  text: string;
  kind: ToastKind;
  /** The toast leads to the event's panel, or to its view. */
  to: 'open' | 'watch';
}

const toldAt = new Map<string, number>();

function teamOf({ shownCity }: Shell, event: ViewEvent): string {
  const run = shownCity.kup?.run;
  const team = run?.t.find(({ id }) => id === event['team']);
  return run && team ? cubeTeamLabel(run, team) : '';
}

function endText({ shownCity }: Shell): string {
  const last = shownCity.kup?.last[0];
  if (!last) return '';
  const { best, pts, gold, nis } = last;
  return t('kup.toast.end', { best, pts, gold: fmtNum(gold), nis });
}

const NEWS: Readonly<Record<string, (shell: Shell, event: ViewEvent, n: number) => News | null>> = {
  start: () => ({ cue: 'horn', text: t('kup.toast.start'), kind: 'ok', to: 'open' }),
  night: (_shell, event) => {
    const n = cubeDay(phaseIndex(Number(event['i'] ?? 1))) + 1;
    return { text: t('kup.toast.night', { n }), kind: '', to: 'open' };
  },
  boss: () => ({ cue: 'boss', text: t('kup.toast.boss'), kind: 'err', to: 'watch' }),
  fall: (shell, event, n) =>
    n > 0
      ? { cue: 'explode', text: t('kup.toast.fall', { team: teamOf(shell, event), n }), kind: 'err', to: 'open' }
      : null,
  end: (shell) => {
    const text = endText(shell);
    return text ? { cue: 'win', text, kind: 'ok', to: 'open' } : null;
  },
  goal: (_shell, _event, n) =>
    n ? { cue: 'coin', text: t('kup.toast.goal', { nis: GOAL_MEDALS }), kind: 'ok', to: 'open' } : null,
  rare: (_shell, _event, n) => ({
    text: t(`kups.log.rare.${CUBE_RARES[n] ?? CUBE_RARES[0]}`),
    kind: n === 1 ? 'err' : 'ok',
    to: 'watch',
  }),
  eye: (shell, event) => ({ text: t('kup.toast.eye', { team: teamOf(shell, event) }), kind: 'err', to: 'open' }),
  hold: (shell, event) => {
    const text = t('kup.toast.hold', { team: teamOf(shell, event), n: HOLD_POINTS });
    return { cue: 'win', text, kind: 'ok', to: 'open' };
  },
  def: (shell, event, n) => {
    if (n !== 1 && n !== 3) return null;
    const names = { team: teamOf(shell, event), p: cubeDefenceName(Number(event['i'] ?? 0)) };
    return { cue: 'coin', text: t(n === 3 ? 'kup.toast.def3' : 'kup.toast.def', names), kind: 'ok', to: 'watch' };
  },
};

function actionOf({ ui }: Shell, to: News['to']): ToastAction {
  return to === 'open'
    ? { label: t('kup.toast.open'), run: () => ui.openKup() }
    : { label: t('kup.watch'), run: () => ui.act('kupWatch') };
}

export function cubeFx(shell: Shell, event: ViewEvent): void {
  const kind = String(event.k);
  const phase = cubePhaseNumber(cubeClock(shell.session.serverNow()));
  if (OF_THE_PHASE.has(kind) && event['i'] !== phaseIndex(phase)) return;
  const now = performance.now();
  if (now - (toldAt.get(kind) ?? Number.NEGATIVE_INFINITY) < SAME_NEWS_MS) return;
  const news = Object.hasOwn(NEWS, kind) ? NEWS[kind]?.(shell, event, Number(event['n'] ?? 0)) : null;
  if (!news) return;
  toldAt.set(kind, now);
  if (news.cue) playCue(news.cue);
  shell.ui.toast(news.text, news.kind, actionOf(shell, news.to));
}
