import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { fmtWhen } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { CubeRun, CubeState, CubeTeam } from '../../core/types/cube';
import {
  BRIDGE_POINTS,
  CUBE_DEFENCE_PRICE,
  cubeGoalAsked,
  cubeGoalsOffered,
  cubeRareOf,
  GOAL_MEDALS,
  rareTip,
} from '../../game/cube/cycle';
import {
  CLOUD_FLOOR,
  CUBE_BRIDGE_PRICE,
  CUBE_DAYS,
  CUBE_DEFENCES,
  CUBE_FREE_LEVEL,
  CUBE_NIGHT_GOALS,
  CUBE_RARES,
  CUBE_SCHEMA_MAX,
  CUBE_SCHEMA_PRICE,
  CUBE_SHAPES,
  CUBE_WEEK_PHASES,
  cubeDay,
  cubeDefenceName,
  cubeEventOf,
  cubeGoalDay,
  cubeGoalLabel,
  cubeIsNight,
  cubePhaseAt,
  cubePhaseStart,
  cubeSchemaLevel,
  cubeTeamLabel,
} from '../../game/cube/record';
import { CUBE_BRIDGE_HELP, CUBE_SPIKE_CAP, cubeSkyTier } from '../../game/cube/round';
import { bridgePairs } from '../../game/cube/works';
import { cubeClock } from '../../net/cubeclock';
import { barHtml, cxHead, cxLine, firstName, good, shareText } from '../kit/kit';
import { button, muted, wide } from '../selection/parts';
import {
  cubePickName,
  cubePieceDesc,
  cubeTierName,
  cubeToWall,
  eyeTeam,
  PICK_MARKS,
  PIECE_ICONS,
  RARE_ICONS,
  SHAPE_ICONS,
} from './words';

/** The sections of the Cube Gate's panel. `ro` while another lord's city is on screen: its buttons are dead. */

export const note = (text: string): string => wide(text, 'muted');
export const section = (title: string, right: string, ...rows: string[]): string =>
  `<div class="kup-sec">${cxHead(title, right)}${rows.join('')}</div>`;

// The goal of the day

const GOAL_TONES = ['bad', 'good'] as const;

function currentGoal({ gl }: CubeRun): string {
  if (!gl) return '';
  const { d, k, n, v = 0, ok } = gl;
  const result = ok === undefined ? 'kup.goal.wait' : ok === 1 ? 'kup.goal.ok' : 'kup.goal.no';
  const goal = t('kup.goal.cur', { d: d + 1, g: cubeGoalLabel(k, n) });
  const tone = ok === undefined ? '' : GOAL_TONES[ok];
  return `<p class="kup-gcur ${tone}">${goal} · <b>${t(result, { v: fmtNum(v) })}</b></p>`;
}

export function cubeGoalHtml(kup: CubeState, run: CubeRun, ro: boolean): string {
  const { gw = 0, gb = 0 } = run;
  const won = gw > 0 ? good(t('kup.goal.won', { n: gw, nis: gb })) : '';
  const day = cubeGoalDay(run);
  if (day >= CUBE_DAYS) return section(t('kup.goal.title'), won, currentGoal(run), note(t('kup.goal.none')));
  const choices = cubeGoalsOffered(run, day).map((goal) => {
    const on = kup.gq === goal;
    const asked = cubeGoalAsked(run, goal, day);
    const label = cubeGoalLabel(goal, on ? Math.min(kup.gn ?? asked, asked) : asked);
    const icon = CUBE_NIGHT_GOALS.includes(goal) ? '🌙' : '☀️';
    return button('kupGoal', on ? -1 : goal, `${icon} ${label}`, { cls: on ? 'sm on' : 'sm', dis: ro });
  });
  const pick = note(t('kup.goal.pick', { d: day + 1, nis: GOAL_MEDALS }));
  const row = `<div class="acts keep kup-gl">${choices.join('')}</div>`;
  return section(t('kup.goal.title'), won, currentGoal(run), pick, row);
}

// What the pool unlocks for the towers

function schemaRow(kup: CubeState, piece: number, ro: boolean): string {
  const level = cubeSchemaLevel(kup.sc, piece);
  const free = CUBE_FREE_LEVEL[piece] ?? 0;
  const gift = free > 0 && level === free && !kup.sc?.[piece] ? ` · ${t('kup.schema.free', { lv: free })}` : '';
  const prices = CUBE_DEFENCE_PRICE[piece]?.slice(1, level + 1).map(fmtNum) ?? [];
  const paid = level > 0 ? ` · ${t('kup.schema.price', { list: prices.join(' / ') })}` : '';
  const price = CUBE_SCHEMA_PRICE[level] ?? 0;
  const right =
    level < CUBE_SCHEMA_MAX
      ? button('kupSchema', piece, t('kup.schema.up', { n: level + 1, cost: fmtNum(price) }), {
          cls: 'sm gold',
          dis: ro || kup.pool < price,
        })
      : good(t('kup.schema.max'));
  const state = `${t('kup.schema.lv', { n: level, max: CUBE_SCHEMA_MAX })}${gift}`;
  const about = `${state}<br>${cubePieceDesc(piece, level)}${paid}`;
  return cxLine(PIECE_ICONS[piece] ?? '', cubeDefenceName(piece), about, right, 'kupdef-row');
}

function bridgeState(run: CubeRun | undefined): string {
  const pairs = run ? bridgePairs(run) : [];
  if (!run || pairs.length === 0) return t('kup.bridge.none', { fl: CLOUD_FLOOR });
  const lines = pairs.map(([a, b]) => {
    const halves = [a.bb ?? 0, b.bb ?? 0] as const;
    const state = halves.every((half) => half >= 1)
      ? `<b class="good">${t('kup.bridge.done')}</b>`
      : t('kup.bridge.prog', { a: shareText(halves[0]), b: shareText(halves[1]) });
    return `${cubeTeamLabel(run, a)} 🌉 ${cubeTeamLabel(run, b)} · ${state}`;
  });
  return lines.join('<br>');
}

function cubeBridgeRow(kup: CubeState, run: CubeRun | undefined, ro: boolean): string {
  const about = t('kup.bridge.fx', { fl: CLOUD_FLOOR, p: shareText(CUBE_BRIDGE_HELP), pt: BRIDGE_POINTS });
  const right = kup.bs
    ? good(t('kup.bridge.open'))
    : button('kupBridge', '', t('kup.bridge.up', { cost: fmtNum(CUBE_BRIDGE_PRICE) }), {
        cls: 'sm gold',
        dis: ro || kup.pool < CUBE_BRIDGE_PRICE,
      });
  const title = t('kup.bridge.title').replace('🌉', '').trim();
  return cxLine('🌉', title, about, right, 'kupdef-row') + (kup.bs ? note(bridgeState(run)) : '');
}

export function cubeSchemaHtml(kup: CubeState, run: CubeRun | undefined, ro: boolean): string {
  const rows = CUBE_DEFENCES.map((_, piece) => schemaRow(kup, piece, ro));
  return section(t('kup.schema.title'), '', ...rows, cubeBridgeRow(kup, run, ro), note(t('kup.schema.note')));
}

// Rare happenings

export function cubeRareHtml(now: number, run: CubeRun | undefined): string {
  const { open, p, i } = cubePhaseAt(cubeClock(now));
  const week = cubeEventOf(p);
  const event = run?.e ?? (open ? week : week + 1);
  const current = run ? run.i : open ? i : -1;
  const inTime = cubeRareOf(event).sort((a, b) => a.i - b.i);
  const rows = inTime.map(({ i: phase, k }) => {
    const state = phase < current ? 'done' : phase === current ? 'now' : '';
    const id = CUBE_RARES[k];
    const when = t(cubeIsNight(phase) ? 'kup.rare.night' : 'kup.rare.day', { n: cubeDay(phase) + 1 });
    const start = cubePhaseStart(event * CUBE_WEEK_PHASES + phase);
    const right =
      state === 'now'
        ? `<b class="good">${t('kup.rare.now')}</b>`
        : muted(state === 'done' ? t('kup.rare.done') : fmtWhen(cubeToWall(start)));
    const about = `${when} · ${id ? rareTip(id) : ''}`;
    return cxLine(RARE_ICONS[k] ?? '', t(`kup.rare.${id}`), about, right, `kup-rare ${state}`);
  });
  return section(t(run || open ? 'kup.rare.title' : 'kup.rare.next'), '', ...rows);
}

// Teams

/** Nights on which the team held out against the King. */
function heldNights({ log }: CubeRun, { id }: CubeTeam): number {
  return log.filter(({ kr, t: teams }) => kr && kr.t >= 0 && teams.some((one) => one.id === id && one.hd)).length;
}

function defenceIcons({ df, od, dk }: CubeTeam): string {
  const icons = CUBE_DEFENCES.flatMap((id, piece) => {
    const built = df[piece] ?? 0;
    const ordered = Math.max(built, od[piece] ?? 0);
    if (ordered === 0) return [];
    const title = `${cubeDefenceName(piece)} · ${t('kup.team.defLv', { n: built, o: ordered })}`;
    const coming = built < ordered ? `→<s>${ordered}</s>` : '';
    const charges = id === 'spike' && built > 0 ? ` (${dk}/${CUBE_SPIKE_CAP[built] ?? 0})` : '';
    return `<span title="${title}">${PIECE_ICONS[piece]} ${built}${coming}${charges}</span>`;
  });
  return icons.length > 0 ? `<div class="kupdef-team">${icons.join('')}</div>` : '';
}

function memberChip({ heroes }: City, team: CubeTeam, id: number, place: number): string {
  const hero = heroes.find((one) => one.id === id);
  const tier = team.w[place] ?? 0;
  const rests = team.rest.includes(id);
  const orders = CUBE_DEFENCES.flatMap((_, piece) => {
    const n = team.od[piece] ?? 0;
    if (team.ob[piece] !== id || n === 0) return [];
    return `${PIECE_ICONS[piece]} ${t('kup.team.ordered', { p: cubeDefenceName(piece), n })}`;
  });
  const facts = [
    hero?.name ?? '?',
    `⛏️ ${cubePickName(tier)}`,
    t('kup.team.kp', { n: fmtNum(team.kp[place] ?? 0) }),
    rests ? t('kup.team.rest') : '',
    orders.join(', '),
  ];
  const icon = (hero && CLASS_BY_ID[hero.cls]?.icon) ?? '🧙';
  const title = esc(facts.filter(Boolean).join(' · '));
  return `<span class="chip kup-mem${rests ? ' rest' : ''}" title="${title}">${icon} ${hero ? esc(firstName(hero)) : '?'}${PICK_MARKS[tier] ?? ''}</span>`;
}

export function cubeTeamRow(city: City, run: CubeRun, team: CubeTeam): string {
  const tier = cubeSkyTier(team.fl);
  const held = heldNights(run, team);
  const shape = t(`kup.shape.${CUBE_SHAPES[team.sh] ?? 'tower'}`);
  const marks = [
    eyeTeam(run) === team.id ? `<span title="${t('kup.team.eye')}">👁️</span>` : '',
    held > 0 ? `<span title="${t('kup.team.held', { n: held })}">👑${held > 1 ? held : ''}</span>` : '',
    `<span class="muted" title="${shape}">${SHAPE_ICONS[team.sh] ?? ''}</span>`,
  ];
  const height = `🏰 ${t('kup.team.fl', { fl: team.fl, tier: cubeTierName(tier) })}`;
  const points = `<b class="goldc" title="${t('kup.team.pts')}">⭐ ${fmtNum(team.pts)}</b>`;
  const members = team.h.map((id, place) => memberChip(city, team, id, place));
  const base = Math.min(1, Math.max(0, team.base));
  const tone = base < 0.35 ? 'red' : base < 0.7 ? 'prog' : '';
  const stand = `<div class="hkbar"><i>🧱</i><em>${t('kup.team.base')}</em>${barHtml(base * 100, tone)}<span>${shareText(base)}</span></div>`;
  return `<div class="kup-team t${tier}">${cxHead(`${cubeTeamLabel(run, team)} ${marks.join(' ')}`, points)}<small>${height}</small>${defenceIcons(team)}<div class="kup-mems">${members.join('')}</div>${stand}</div>`;
}
