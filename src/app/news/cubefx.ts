import type { CueName } from '../../art/sound/cues';
import { said, type Words, words } from '../../core/said';
import { lineWords } from '../../core/state/log';
import type { CubeEventRecord } from '../../core/types/cube';
import type { CubeNews, EventOf } from '../../core/types/events';
import type { NewsRow, Told, ToldWay } from '../../core/types/news';
import { GOAL_MEDALS, HOLD_POINTS } from '../../game/cube/cycle';
import {
  CUBE_PHASES,
  CUBE_RARES,
  CUBE_SCHEMA_MAX,
  cubeDay,
  cubeDefenceCalled,
  cubeEventOf,
  cubePhaseNumber,
  cubePhaseStart,
  cubeRareNews,
  cubeRealmOpen,
  cubeTeamCalled,
  phaseIndex,
} from '../../game/cube/record';
import type { ToldCubeNews } from '../../game/step/events';
import { cubeClock } from '../../net/cubeclock';
import { inTime } from '../../settings/patience';
import { MEDALS } from '../../windows/kit/kit';
import type { Shell } from '../context';
import { type NewsSource, sound, tell } from './source';

/** News of the Cube Realm, where a phase may end before its news is read. */

/** Old the moment their phase is over. */
const OF_THE_PHASE: ReadonlySet<CubeNews> = new Set(['night', 'boss', 'down', 'rare', 'eye']);

type CubeEvent = EventOf<'kup'>;

interface Word {
  cue?: CueName;
  text: Words;
  bad?: true;
  /** The toast leads to the event's panel, or to its view. */
  to: keyof typeof WAYS;
}

function teamOf({ city }: NewsSource, event: CubeEvent): Words {
  const run = city.kup?.run;
  const team = run?.t.find(({ id }) => id === event.team);
  return run && team ? cubeTeamCalled(run, team) : '';
}

type Wording = (source: NewsSource, event: CubeEvent, n: number) => Word | null;
/** Its end has a card of its own. */
const NEWS: Readonly<Record<Exclude<ToldCubeNews, 'end'>, Wording>> = {
  start: ({ city }) =>
    city.kup?.q === 0
      ? { text: said('kups.log.idle'), to: 'open' }
      : { cue: 'horn', text: said('kup.toast.start'), to: 'open' },
  night: (_told, event) => {
    const n = cubeDay(phaseIndex(event.i ?? 1)) + 1;
    return { text: said('kup.toast.night', { n }), to: 'open' };
  },
  boss: (_told, _event, n) =>
    n > 0
      ? { cue: 'boss', text: said('kup.toast.boss'), bad: true, to: 'watch' }
      : { cue: 'win', text: said('kups.log.bossDown'), to: 'open' },
  down: (source, event, n) =>
    n > 0
      ? { cue: 'explode', text: said('kup.toast.fall', { team: teamOf(source, event), n }), bad: true, to: 'open' }
      : null,
  goal: (_told, _event, n) =>
    n ? { cue: 'coin', text: said('kup.toast.goal', { nis: GOAL_MEDALS }), to: 'open' } : null,
  rare: (_told, _event, n) => ({
    text: lineWords(cubeRareNews(n)),
    ...(n === 1 && { bad: true }),
    to: CUBE_RARES[n] === 'caravan' ? 'shop' : 'watch',
  }),
  eye: (source, event) => ({ text: said('kup.toast.eye', { team: teamOf(source, event) }), bad: true, to: 'open' }),
  hold: (source, event) => {
    const text = said('kup.toast.hold', { team: teamOf(source, event), n: HOLD_POINTS });
    return { cue: 'win', text, to: 'open' };
  },
  def: (source, event, n) => {
    if (n !== 1 && n !== CUBE_SCHEMA_MAX) return null;
    const names = { team: teamOf(source, event), p: cubeDefenceCalled(event.i ?? 0), n };
    return {
      cue: 'coin',
      text: said(n === CUBE_SCHEMA_MAX ? 'kup.toast.def3' : 'kup.toast.def', names),
      to: 'watch',
    };
  },
};

const WAYS = {
  open: ['kup.toast.open', 'evKup'],
  watch: ['kup.watch', 'kupWatch'],
  shop: ['kup.shop', 'kupShop'],
} as const;

function wayTo(to: keyof typeof WAYS): ToldWay {
  const [label, act] = WAYS[to];
  return { label: said(label), act };
}

// How it ends

const placeOf = (top: unknown): number | undefined =>
  (top as { readonly me?: { readonly rank?: number } | null } | null)?.me?.rank;

/** `place` among all cities, where the server could say it. */
function cubeEnd({ teams, best, pts, gold, xp, nis, heroes }: CubeEventRecord, place?: number): Omit<Told, 'k'> {
  const towers = teams.slice(0, MEDALS.length).map(({ nm, names, fl }, i): NewsRow<Words> => {
    const name = nm === undefined ? names.join(', ') : said(`kups.tn.${nm}`);
    return [words`${MEDALS[i] ?? ''} ${name}`, words`🧱 ${said('result.cube.floors', { n: fl })}`];
  });
  return {
    rank: 'moment',
    title: words`🧊 ${said('kup.name')}`,
    text: said('result.cube.text', { best, pts }),
    gains: [{ icon: '🎖️', text: said('result.cube.medals', { n: nis }) }],
    rows: [
      ...(place ? [[said('result.cube.place'), `#${place}`] as const] : []),
      ...towers,
      [said('result.teamGold'), words`💰 ${gold}`],
      [said('result.xp'), words`⭐ ${Math.round(xp / Math.max(1, heroes))}`],
    ],
  };
}

/** Also for whoever was away when it ended. */
export async function tellCubeEnd({ root, session, ui }: Shell): Promise<void> {
  const last = root.kup?.last[0];
  // It is news until the next one closes: many a lord comes on Saturdays only.
  const phase = cubePhaseNumber(cubeClock(session.serverNow()));
  if (!last || last.e !== cubeEventOf(phase - CUBE_PHASES)) return;
  // Whoever came in the last minutes has nothing to celebrate.
  if (last.heroes === 0 || (last.best === 0 && last.nis === 0)) return;
  const go = wayTo('shop');
  const k = `cube ${last.e}`;
  // The island and the table of all cities are those of the new event from now on.
  if (cubeRealmOpen(phase)) {
    ui.tell({ ...cubeEnd(last), go, k });
    return;
  }
  // Once the server has everything it knows how high his towers are; without it there is a word all the same.
  const top = session.flush().then(() => ui.windows.cube.top?.());
  const place = placeOf(await inTime(top).catch(() => null));
  // The island stands until the next round, with the podium over it.
  ui.tell({ ...cubeEnd(last, place), watch: wayTo('watch'), go, k });
}

export function cubeFx(source: NewsSource, event: CubeEvent): void {
  const { shell } = source;
  if (event.k === 'end') {
    void tellCubeEnd(shell);
    return;
  }
  const now = shell.session.serverNow();
  const phase = cubePhaseNumber(cubeClock(now));
  // That the King has fallen belongs to no phase.
  const passes = OF_THE_PHASE.has(event.k) && event.i !== undefined;
  if (passes && event.i !== phaseIndex(phase)) return;
  const words: Readonly<Partial<Record<CubeNews, Wording>>> = NEWS;
  const news = words[event.k]?.(source, event, event.n ?? 0);
  if (!news) return;
  const { cue, text, bad, to } = news;
  // What is old with its phase is no news after it.
  const until = passes && { until: now + cubePhaseStart(phase + 1) - cubeClock(now) };
  // Of several that fall in one phase, or build, the first speaks for all.
  const k = `cube ${event.k} ${phase}`;
  const isNew = tell(source, { k, rank: 'word', text, go: wayTo(to), ...(bad && { bad }), ...until });
  if (isNew && cue) sound(source, cue);
}
