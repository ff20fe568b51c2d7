/*
 * Sums up the phases logged since a stored mark and turns the sums into one line of news for each
 * team. The mark, an event and a phase in it, is kept in the settings under the account's name.
 * The caller has to read it before markCubeSeen moves it to the latest phase, or nothing would be
 * left to tell.
 */
import { fmtNum, type TextParams, t } from '../../core/i18n';
import type { City } from '../../core/types/city';
import type { CubeRun } from '../../core/types/cube';
import { HOLD_POINTS } from '../../game/cube/cycle';
import { cubeTeamLabel } from '../../game/cube/record';
import { teamById } from '../../game/cube/works';
import { readSetting, writeSetting } from '../../settings/store';
import { cxHead, shareText } from '../kit/kit';
import { button } from '../selection/parts';

/** What the towers went through since the player last looked. */

/** The latest phase that he has seen. */
export interface CubeMark {
  readonly e: number;
  readonly i: number;
}

const SUMS = ['up', 'lost', 'kills', 'fall', 'bd', 'ab', 'tk', 'ks', 'gk', 'cr', 'hd'] as const;
type TeamSums = { id: number } & Record<(typeof SUMS)[number], number>;

interface CubeAway {
  readonly n: number;
  readonly nights: number;
  readonly teams: readonly TeamSums[];
}

/** A single phase may have ended before his eyes. */
const AWAY_PHASES = 2;

export function cubeAwaySummary({ kup }: City, mark: CubeMark | undefined): CubeAway | undefined {
  const run = kup?.run;
  // Without a mark, or with one from another event, the whole log is news. Within the same event
  // only phases after the marked one count: a mark at 7 leaves 8 and later.
  const news = run?.log.filter(({ i }) => !mark || mark.e !== run.e || i > mark.i) ?? [];
  if (news.length < AWAY_PHASES) return undefined;
  const teams = new Map<number, TeamSums>();
  for (const log of news.flatMap(({ t: logs }) => logs)) {
    const sums = teams.get(log.id) ?? ({ id: log.id, ...Object.fromEntries(SUMS.map((key) => [key, 0])) } as TeamSums);
    teams.set(log.id, sums);
    // What was lost is added back, so building and losing are told apart: from 10 to 12 with 3
    // lost makes up = 12 + 3 − 10 = 5. The list of the fallen counts by its length.
    const gained = { ...log, up: Math.max(0, log.f1 + log.lost - log.f0), fall: log.fall.length };
    for (const key of SUMS) sums[key] += gained[key] ?? 0;
  }
  return { n: news.length, nights: news.filter(({ night }) => night).length, teams: [...teams.values()] };
}

const LEAST_SHARE = 0.005;

function teamNews({ boss }: CubeRun, team: TeamSums): string {
  const { up, lost, kills, fall, bd, ab, tk, ks, gk, cr, hd } = team;
  const line = (key: string, cls: string, words: TextParams): string =>
    `<span${cls && ` class="${cls}"`}>${t(`kup.away.${key}`, words)}</span>`;
  // Without a boss, or with a maximum of 0, there is nothing to divide by, and the part stays
  // empty.
  const wound = (key: string, damage: number): string =>
    damage > 0 && boss?.max ? line(key, '', { pct: shareText(damage / boss.max) }) : '';
  // Rounded before it is tested, so that 0.4 alone doesn't bring up a line that would say 0.
  const shot = Math.round(tk);
  const parts = [
    up > 0 && line('up', 'good', { n: up }),
    lost > 0 && line('lost', 'bad', { n: lost }),
    kills > 0 && line('kills', '', { n: fmtNum(kills) }),
    ab + shot > 0 && line('def', '', { a: fmtNum(ab), b: fmtNum(shot) }),
    fall > 0 && line('fall', 'bad', { n: fall }),
    ks > LEAST_SHARE && line('ks', 'bad', { pct: shareText(ks) }),
    hd > 0 && line('hold', 'good', { n: hd * HOLD_POINTS }),
    wound('boss', bd),
    wound('gk', gk),
    wound('cr', cr),
  ].filter(Boolean);
  return parts.join(' · ') || line('calm', 'muted', {});
}

export function cubeAwayHtml(run: CubeRun, { n, nights, teams }: CubeAway): string {
  const seen = button('kupSeen', '', t('kup.away.ok'), { cls: 'sm' });
  const rows = teams.map((sums) => {
    const team = teamById(run, sums.id);
    return team ? `<p class="kup-arow"><b>${cubeTeamLabel(run, team)}</b> ${teamNews(run, sums)}</p>` : '';
  });
  return `<div class="kup-away">${cxHead(t('kup.away.title', { n, nights }), seen)}${rows.join('')}</div>`;
}

// What he has seen is a matter of this device

const STORE = 'vd_cubeseen';

export function cubeSeenMark(account: string): CubeMark | undefined {
  try {
    // Another account's mark on the same device is not taken, and text that can't be parsed ends
    // in the catch: both count as no mark.
    const { a, e, i } = JSON.parse(readSetting(STORE) ?? '{}') as TextParams;
    return a === account && typeof e === 'number' && typeof i === 'number' ? { e, i } : undefined;
  } catch {
    return undefined;
  }
}

let marked = '';

export function markCubeSeen(account: string, run: CubeRun | undefined): void {
  const i = run?.log.at(-1)?.i;
  if (!run || i === undefined) return;
  const mark = JSON.stringify({ a: account, e: run.e, i });
  // The panel calls this at each build; the comparison keeps it from writing the same mark again
  // and again.
  if (mark === marked) return;
  marked = mark;
  writeSetting(STORE, mark);
}
