import type { CueName } from '../../art/sound/cues';
import { fmtNum, t } from '../../core/i18n';
import type { CubeNews, EventOf } from '../../core/types/events';
import { GOAL_MEDALS, HOLD_POINTS } from '../../game/cube/cycle';
import {
  cubeDay,
  cubeDefenceName,
  cubePhaseNumber,
  cubeRareNews,
  cubeTeamLabel,
  phaseIndex,
} from '../../game/cube/record';
import { cubeClock } from '../../net/cubeclock';
import type { ToastAction, ToastKind } from '../../windows/uitypes';
import { say, sound, type Told } from './told';

/** News of the Cube Realm, where a phase may end before its news is read. */

const SAME_NEWS_MS = 30_000;
/** Old the moment their phase is over. */
const OF_THE_PHASE: ReadonlySet<CubeNews> = new Set(['night', 'boss', 'down', 'rare', 'eye']);

type CubeEvent = EventOf<'kup'>;

interface News {
  cue?: CueName;
  text: string;
  kind: ToastKind;
  /** The toast leads to the event's panel, or to its view. */
  to: 'open' | 'watch';
}

/** Of the city that its lord doesn't look at he hears how the event begins, who comes, and what becomes of it. */
export const CUBE_FROM_AFAR: ReadonlySet<CubeNews> = new Set(['start', 'boss', 'down', 'goal', 'hold', 'end']);

const toldAt = new Map<CubeNews, number>();

function teamOf({ city }: Told, event: CubeEvent): string {
  const run = city.kup?.run;
  const team = run?.t.find(({ id }) => id === event.team);
  return run && team ? cubeTeamLabel(run, team) : '';
}

function endText({ city }: Told): string {
  const last = city.kup?.last[0];
  if (!last) return '';
  const { best, pts, gold, nis } = last;
  return t('kup.toast.end', { best, pts, gold: fmtNum(gold), nis });
}

const NEWS: Readonly<Partial<Record<CubeNews, (told: Told, event: CubeEvent, n: number) => News | null>>> = {
  start: () => ({ cue: 'horn', text: t('kup.toast.start'), kind: 'ok', to: 'open' }),
  night: (_told, event) => {
    const n = cubeDay(phaseIndex(event.i ?? 1)) + 1;
    return { text: t('kup.toast.night', { n }), kind: '', to: 'open' };
  },
  boss: () => ({ cue: 'boss', text: t('kup.toast.boss'), kind: 'err', to: 'watch' }),
  down: (told, event, n) =>
    n > 0
      ? { cue: 'explode', text: t('kup.toast.fall', { team: teamOf(told, event), n }), kind: 'err', to: 'open' }
      : null,
  end: (told) => {
    const text = endText(told);
    return text ? { cue: 'win', text, kind: 'ok', to: 'open' } : null;
  },
  goal: (_told, _event, n) =>
    n ? { cue: 'coin', text: t('kup.toast.goal', { nis: GOAL_MEDALS }), kind: 'ok', to: 'open' } : null,
  rare: (_told, _event, n) => ({
    text: cubeRareNews(n).msg,
    kind: n === 1 ? 'err' : 'ok',
    to: 'watch',
  }),
  eye: (told, event) => ({ text: t('kup.toast.eye', { team: teamOf(told, event) }), kind: 'err', to: 'open' }),
  hold: (told, event) => {
    const text = t('kup.toast.hold', { team: teamOf(told, event), n: HOLD_POINTS });
    return { cue: 'win', text, kind: 'ok', to: 'open' };
  },
  def: (told, event, n) => {
    if (n !== 1 && n !== 3) return null;
    const names = { team: teamOf(told, event), p: cubeDefenceName(event.i ?? 0) };
    return { cue: 'coin', text: t(n === 3 ? 'kup.toast.def3' : 'kup.toast.def', names), kind: 'ok', to: 'watch' };
  },
};

function actionOf({ ui }: Told['shell'], to: News['to']): ToastAction {
  return to === 'open'
    ? { label: t('kup.toast.open'), run: () => ui.windows.cube.open() }
    : { label: t('kup.watch'), run: () => ui.act('kupWatch') };
}

export function cubeFx(told: Told, event: CubeEvent): void {
  const { shell } = told;
  const phase = cubePhaseNumber(cubeClock(shell.session.serverNow()));
  if (OF_THE_PHASE.has(event.k) && event.i !== phaseIndex(phase)) return;
  const now = performance.now();
  if (now - (toldAt.get(event.k) ?? Number.NEGATIVE_INFINITY) < SAME_NEWS_MS) return;
  const news = NEWS[event.k]?.(told, event, event.n ?? 0);
  if (!news) return;
  toldAt.set(event.k, now);
  if (news.cue) sound(told, news.cue);
  say(told, news.text, news.kind, actionOf(shell, news.to));
}
