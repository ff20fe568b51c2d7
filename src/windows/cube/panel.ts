/*
 * Puts the panel together as one string of markup, anew at each build. cubePanelHtml gathers the
 * city, its cube state, the run and the time into a Gate and passes that to the functions for the
 * single sections, which change nothing. Their buttons carry an action's name and a value;
 * CubePanel maps these names to orders for the server or to steps of its own. CubePanel also holds
 * what must outlast a build: the mark from which news counts, the ranking and the time it was
 * asked for.
 */
import { esc } from '../../core/esc';
import { ownsCosmetic } from '../../core/formulas/cosmrules';
import { fmtNum, inWords, t } from '../../core/i18n';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { COSMETIC_BY_ID, cosmeticName } from '../../core/tables/cosmetics';
import { fmtLeft, fmtWhen, hoursText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { CubeEventRecord, CubeRun, CubeState, CubeTeam } from '../../core/types/cube';
import { CUBE_MIN_HP, CUBE_MIN_LEVEL, CUBE_PICK_PRICE, cubeCanVolunteer, cubeFocusFee } from '../../game/cube/cycle';
import { cubeLeaving } from '../../game/cube/leaving';
import {
  blankCube,
  CUBE_AUTO_SHARE,
  CUBE_BOSS_TIERS,
  CUBE_GUARD_FOCUS,
  CUBE_JOBS,
  CUBE_KEEP_LEVEL,
  CUBE_KING_NIGHTS,
  CUBE_LOOKS,
  CUBE_MAX_TEAM,
  CUBE_MEDAL_SHOP,
  CUBE_MIN_HEROES,
  CUBE_MIN_TEAM,
  CUBE_PHASES,
  CUBE_PICKS,
  CUBE_QUOTA_SHARE,
  CUBE_SMITH_PRICE,
  CUBE_WARD_MAX,
  CUBE_WARD_PRICE,
  CUBE_WEEK_PHASES,
  type CubeLook,
  caravanHere,
  cubeAllowed,
  cubeDay,
  cubeHeroesInside,
  cubeLimit,
  cubePhaseAt,
  cubePhaseStart,
  cubeQuota,
  cubeQuotaMax,
  cubeTeamCodeName,
  cubeTeamLabel,
  PHASE_MS,
} from '../../game/cube/record';
import { CUBE_CITY_CUT, CUBE_FOCUS_BONUS, CUBE_FOCUS_WANT, CUBE_WARD_STEP } from '../../game/cube/round';
import { cubeClock } from '../../net/cubeclock';
import { type Actions, commands } from '../action';
import { closeModal } from '../dialogs/frame';
import { cxLine, cxRankLine, good, shareText, statChip, statChips } from '../kit/kit';
import { calledText } from '../kit/missed';
import { button, desc, muted, sideHead, wide } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { type CubeMark, cubeAwayHtml, cubeAwaySummary, cubeSeenMark, markCubeSeen } from './away';
import { cubeKingHtml } from './king';
import { cubeGoalHtml, cubeRareHtml, cubeSchemaHtml, cubeTeamRow, note, section } from './sections';
import { cubeOpening, cubePickName, cubeStatus, cubeTiers, cubeToWall } from './words';

/** The Cube Gate: how the event goes, what the lord decides about it, and what its points and medals buy. */

const EMPTY = blankCube();

/**
 * What all sections read, taken once per build so that they agree on the time. The city is the one
 * on show, which need not be the player's home; ro is set while he watches another's and disables
 * the buttons that would give orders.
 */
interface Gate {
  readonly ui: Ui;
  readonly s: City;
  readonly kup: CubeState;
  readonly run: CubeRun | undefined;
  readonly now: number;
  readonly ro: boolean;
}

// How many go, and what they are paid for

const towerList = (run: CubeRun, towers: readonly CubeTeam[]): string =>
  towers.map((team) => `<b>${cubeTeamLabel(run, team)}</b> 🏰 ${team.fl}`).join(', ');

/** Who goes home when this phase ends, and which towers that costs, or would cost at the next press on "−". */
function leavingHtml({ s, kup, run, ro }: Gate, less: number): string {
  const zero = kup.q === 0 ? note(t('kup.q.zero')) : '';
  // Without a run nobody is inside who could go home, and a visitor isn't warned about decisions
  // that aren't his.
  if (!run || ro) return zero;
  const { ids, towers } = cubeLeaving(s, run, cubeLimit(s));
  // Towers that fall at today's limit are taken out, so that the second warning names only those
  // which one more press would add.
  const next = cubeLeaving(s, run, less).towers.filter((team) => !towers.includes(team));
  return [
    ids.length > 0 ? note(t('kup.q.home', { n: ids.length })) : '',
    towers.length > 0 ? wide(t('kup.q.fall', { list: towerList(run, towers) }), 'bad') : '',
    next.length > 0 ? wide(t('kup.q.lower', { list: towerList(run, next) }), 'bad') : '',
    zero,
  ].join('');
}

function quotaHtml(gate: Gate): string {
  const { s, kup, run, ro } = gate;
  const max = cubeQuotaMax(s);
  const called = cubeQuota(s);
  // The stored quota has three meanings: below 0 the number is left to the automatic choice, 0
  // calls everybody home, and above 0 it is the lord's own number.
  const auto = kup.q < 0;
  const inside = cubeHeroesInside(s).length;
  // More may be inside than would be called today: they stay, and the lord goes on from their number.
  const quota = inside <= cubeLimit(s) ? Math.max(called, inside) : called;
  // Numbers between 0 and the smallest team are skipped in both directions. If that team were 5,
  // "−" would lead from 6 to 5 and then to 0, and "+" from 0 straight to 5. Neither goes beyond
  // the maximum.
  const less = quota <= CUBE_MIN_TEAM ? 0 : Math.min(max, quota - 1);
  const more = quota <= 0 ? Math.min(max, CUBE_MIN_TEAM) : quota + 1;
  // At 0 the "−" still works while the choice is automatic, since pressing it then fixes the 0 as
  // the lord's own wish. The "+" is off as long as the city's maximum is below one whole team.
  const buttons = [
    button('kupQ', less, '−', { cls: 'sm', title: t('kup.q.less'), dis: ro || (quota <= 0 && !auto) }),
    `<b>${quota}/${max}</b>`,
    button('kupQ', more, '+', { cls: 'sm', title: t('kup.q.more'), dis: ro || quota >= max || max < CUBE_MIN_TEAM }),
    button('kupQ', -1, t('kup.q.auto'), {
      cls: auto ? 'sm on' : 'sm',
      title: t('kup.q.autoTip', { pct: shareText(CUBE_AUTO_SHARE), n: CUBE_MIN_TEAM }),
      dis: ro,
    }),
  ];
  // Only told when it explains something: a run is on, there is room under the quota, and not one
  // hero of the city is able to go.
  const nobody = run && inside < quota && !s.heroes.some((hero) => cubeCanVolunteer(s, hero));
  return section(
    t('kup.q.title'),
    muted(t('kup.q.inside', { n: inside })),
    `<div class="acts keep">${buttons.join('')}</div>`,
    leavingHtml(gate, less),
    note(t('kup.q.note', { pct: shareText(CUBE_QUOTA_SHARE) })),
    nobody ? wide(calledText(s) || t('kup.q.none', { lv: CUBE_MIN_LEVEL, hp: shareText(CUBE_MIN_HP) }), 'bad') : '',
  );
}

/**
 * In the order of the buttons: "none" first, then one for each of CUBE_JOBS. A new job needs its
 * icon at the same place.
 */
const JOB_ICONS = ['🚫', '🪵', '⛏️', '🧱', '🛡️'] as const;

function incentiveHtml({ s, kup, ro }: Gate): string {
  // "none" is put in front, so a button's place is one more than the value that it sends: place 0
  // sends −1, which means no focus, and place 1 sends 0, the first job.
  const jobs = (['none', ...CUBE_JOBS] as const).map((job, place) => {
    const cls = place - 1 === kup.foc ? 'sm on' : 'sm';
    return button('kupF', place - 1, `${JOB_ICONS[place]} ${t(`kup.f.${job}`)}`, { cls, dis: ro });
  });
  const words = { gold: fmtNum(cubeFocusFee(s)), want: shareText(CUBE_FOCUS_WANT), out: shareText(CUBE_FOCUS_BONUS) };
  const about = t(kup.foc >= 0 ? 'kup.f.cost' : 'kup.f.hint', words);
  const guard = kup.foc === CUBE_GUARD_FOCUS ? ` · ${t('kup.f.guardNote')}` : '';
  return section(
    t('kup.f.title'),
    '',
    `<div class="acts keep">${jobs.join('')}</div>`,
    note(`${about}${guard} · ${t('kup.f.away')}`),
  );
}

// What the city's pool buys

function smithHtml({ kup, ro }: Gate): string {
  const next = kup.wt + 1;
  // Prices are listed by the tier that is bought, so the next tier's own entry is read. Past the
  // end of the list there is none, and the button gives way to the word that the top is reached.
  const cost = CUBE_SMITH_PRICE[next];
  const up =
    cost === undefined
      ? good(t('kup.smith.max'))
      : button('kupSmith', '', t('kup.smith.up', { tier: cubePickName(next), cost: fmtNum(cost) }), {
          cls: 'sm gold',
          dis: ro || kup.pool < cost,
        });
  // Entry 0 stands for having no pick and is left out. As slice moves the rest down by one, i + 1
  // leads back to the real tier for both name and price.
  const list = CUBE_PICKS.slice(1).map((_, i) => `${cubePickName(i + 1)} ${fmtNum(CUBE_PICK_PRICE[i + 1] ?? 0)}`);
  const current = t('kup.smith.cur', { tier: kup.wt > 0 ? cubePickName(kup.wt) : '—' });
  const row = `<div class="kup-up"><span>${current}</span>${up}</div>`;
  return section(
    t('kup.smith.title'),
    '',
    note(t('kup.poolEnds')),
    row,
    note(t('kup.smith.note', { list: list.join(', ') })),
  );
}

function wardHtml({ kup, ro }: Gate): string {
  // Unlike the smith's, this list is read at the present level: entry 0 is the price of going from
  // level 0 to 1.
  const cost = CUBE_WARD_PRICE[kup.ward];
  const up =
    cost === undefined
      ? good(t('kup.ward.max'))
      : button('kupWard', '', t('kup.ward.up', { cost: fmtNum(cost) }), { cls: 'sm gold', dis: ro || kup.pool < cost });
  const level = t('kup.ward.lv', { n: kup.ward, max: CUBE_WARD_MAX });
  const row = `<div class="kup-up"><span>${level}</span>${up}</div>`;
  return section(t('kup.ward.title'), '', row, note(t('kup.ward.note', { pct: shareText(CUBE_WARD_STEP) })));
}

// Teams and rankings

function teamsHtml({ s }: Gate, run: CubeRun): string {
  const rows = run.t.map((team) => cubeTeamRow(s, run, team)).join('');
  // Heroes who wait are not part of a team yet, so they are counted apart from the rows.
  const waiting = run.wait.length;
  const wait = waiting > 0 ? note(t('kup.wait', { n: waiting, min: CUBE_MIN_TEAM })) : '';
  return section(t('kup.teams'), '', rows || note(t('kup.noTeams')), wait);
}

interface TopRow {
  readonly name: string;
  readonly best: number;
  readonly pts: number;
  readonly boss?: number;
}

/** The tallest towers of all cities, best first, and the place of the player's own. */
interface CubeTop {
  readonly rows: readonly TopRow[];
  readonly me?: { readonly rank: number; readonly best: number; readonly pts: number } | null;
}

/**
 * The ranking is kept as unknown, just as the server's answer came, and is null before the first
 * one. This check lets the panel leave the section out until there are rows to show.
 */
const isTop = (answer: unknown): answer is CubeTop =>
  typeof answer === 'object' && answer !== null && 'rows' in answer && Array.isArray(answer.rows);

const TOP_SHOWN = 10;

export function cubeRankHtml({ rows, me }: CubeTop): string {
  const lines = rows.slice(0, TOP_SHOWN).map(({ name, best, pts, boss }, place) => {
    const score = `🏰 ${best} · ⭐ ${fmtNum(pts)}${boss ? ` · 👑${boss}` : ''}`;
    // Places count from 0 here and ranks from 1, hence the + 1. Names come from other players and
    // have to be escaped.
    return cxRankLine(place, esc(name), '', score, me?.rank === place + 1);
  });
  // A player within the first ten is lit up in the list itself; only from rank 11 on does he get a
  // line of his own below it.
  const own =
    me && me.rank > TOP_SHOWN
      ? cxLine(`#${me.rank}`, t('kup.rank.me', { best: me.best, pts: fmtNum(me.pts) }), '', '', 'on')
      : '';
  return section(t('kup.rank'), muted(t('kup.rank.cols')), lines.join('') || note(t('kup.rank.empty')), own);
}

function pastEvent({ e, best, pts, kills, heroes, boss, teams, gold, xp, nis, gw, gb = 0 }: CubeEventRecord): string {
  // An event's number times the phases in a week gives its first phase. The start of that is on
  // the cube's clock and must be turned into wall time before it is shown as a date.
  const date = t('kup.last.date', { date: fmtWhen(cubeToWall(cubePhaseStart(e * CUBE_WEEK_PHASES))) });
  const king = boss ? ` · ${t('kup.last.boss', { n: boss, max: CUBE_BOSS_TIERS.length })}` : '';
  // The first team in the record is named as the winner; nothing here sorts them. An event without
  // teams leaves the line out.
  const winner = teams[0]?.nm;
  const goals = gw ? ` · ${t('kup.last.goals', { n: gw, nis: gb })}` : '';
  const lines = [
    muted(date),
    t('kup.last.row', { best, pts: fmtNum(pts), kills: fmtNum(kills), heroes }) + king,
    winner === undefined ? '' : `🥇 ${cubeTeamCodeName(winner)}`,
    t('kup.last.loot', { gold: fmtNum(gold), xp: fmtNum(xp), nis }) + goals,
  ];
  return `<div class="kup-last">${lines.filter(Boolean).join('<br>')}</div>`;
}

// What medals buy

function buyButton({ kup, ro }: Gate, id: string, cost: number, missing = false): string {
  // Off for a visitor, for something that can't be had, and while the medals fall short of the
  // price; having exactly the price is enough.
  return button('kupBuy', id, t('kup.shop.buy', { cost }), { cls: 'sm', dis: ro || missing || kup.nis < cost });
}

const LOOK_ICONS: Readonly<Record<string, string>> = {
  'pal.ice': '❄️',
  'pal.obsidian': '🌑',
  'pal.gold': '🟨',
  'pk.candy': '🍭',
  'pk.bone': '🦴',
  'pk.crystal': '💎',
  'pk.star': '🌟',
};

function lookRow(gate: Gate, { id, k, cost, kv }: CubeLook): string {
  const { s, kup, ro } = gate;
  const owned = kup.own?.includes(id) ?? false;
  const here = caravanHere(s);
  // k names the field of the cube state that this look fills. As that field holds one id, putting
  // on another look of the same kind takes this one off.
  const on = kup[k] === id;
  // The offer to buy stands unless one of two cases replaces it: a look already owned can be put
  // on, wherever the caravan is, and a caravan look is only announced while the caravan is away.
  let right = buyButton(gate, id, cost);
  if (owned) {
    right = button('kupLook', id, t(on ? 'kup.look.on' : 'kup.look.use'), { cls: on ? 'sm on' : 'sm', dis: ro });
  } else if (kv && !here) right = muted(t('kup.look.kv'));
  const cls = kv && here && !owned ? 'kup-shop kup-kv' : 'kup-shop';
  return cxLine(LOOK_ICONS[id] ?? '🧊', t(`kup.look.${id}`), '', right, cls);
}

function shopHtml(gate: Gate): string {
  const { ui, kup } = gate;
  const items = CUBE_MEDAL_SHOP.map(({ id, cost }) => {
    const item = COSMETIC_BY_ID[id];
    // Ownership is asked of the home city, not of the one on show. An item that the table of
    // cosmetics doesn't know stays listed with a plain icon, but can't be bought.
    const right = ownsCosmetic(ui.home, id) ? good(t('kup.shop.owned')) : buyButton(gate, id, cost, !item);
    return cxLine(item?.icon ?? '🧊', esc(cosmeticName(id)), '', right, 'kup-shop');
  });
  const looks = CUBE_LOOKS.map((look) => lookRow(gate, look));
  return (
    section(t('kup.shop'), muted(`🎖️ ${fmtNum(kup.nis)}`), ...items, note(t('kup.shop.note'))) +
    section(t('kup.look.title'), '', ...looks, note(t('kup.look.note')))
  );
}

// The panel

function figures({ s, kup, run }: Gate, live: boolean): string {
  return statChips(
    run ? statChip('🧊', t('kup.pool'), fmtNum(kup.pool), 'goldc') : '',
    statChip('🎖️', t('kup.nis'), fmtNum(kup.nis)),
    statChip('🏆', t('kup.best'), kup.best),
    live ? statChip('👥', t('kup.inside'), cubeHeroesInside(s).length) : '',
    run ? statChip('⭐', t('kup.pts'), fmtNum(run.pts)) : '',
  );
}

function notes(now: number): string {
  return [
    t('kup.desc', {
      ...hoursText({ from: cubeOpening(now) }),
      min: CUBE_MIN_TEAM,
      max: CUBE_MAX_TEAM,
      h: (CUBE_PHASES * PHASE_MS) / HOUR_MS,
      m: PHASE_MS / MINUTE_MS,
    }),
    t('kup.tiersInfo', { list: cubeTiers() }),
    `${t('kup.ptsInfo', { pct: shareText(CUBE_CITY_CUT) })} ${t('kup.rewardInfo')}`,
    t('kup.bossInfo', { n: inWords(CUBE_KING_NIGHTS.length) }),
  ]
    .map(desc)
    .join('');
}

function statusHtml({ now, run }: Gate, allowed: boolean): string {
  const { open, txt } = cubeStatus(now, run);
  const clock = cubeClock(now);
  // If the phase has no end, the clock itself stands in for it, so the time left comes out as 0.
  const { end = clock } = cubePhaseAt(clock);
  const closes = open ? `<br>${muted(t('kup.st.end', { left: fmtLeft(end - clock) }))}` : '';
  const locked = wide(t('kup.st.locked', { keep: CUBE_KEEP_LEVEL, n: CUBE_MIN_HEROES }), 'kup-st bad');
  const lookIn = open ? '' : note(t('kup.st.lookIn'));
  return `<p class="kup-st"><b>${txt}</b>${closes}</p>${allowed ? lookIn : locked}`;
}

/** What the lord decides while the gate is open; with heroes inside, there is more to decide. */
function decisions(gate: Gate): string[] {
  const { kup, run, now, ro } = gate;
  const { i, left: ms } = cubeStatus(now);
  const goal = run ? cubeGoalHtml(kup, run, ro) : '';
  // Phases count from 0, so this is the last one. Quota, focus and upgrades are no longer offered
  // then; only the goal remains.
  if (i === CUBE_PHASES - 1) return [note(t('kup.st.last')), goal];
  const pool = [smithHtml(gate), wardHtml(gate)];
  // The pool, the focus and the schema belong to a run, so before there is one just the quota is
  // left to decide.
  const inRun = run ? [incentiveHtml(gate), ...pool, cubeSchemaHtml(kup, run, ro), goal] : [];
  const left = fmtLeft(ms);
  return [
    run ? '' : note(t('kup.st.noRun')),
    quotaHtml(gate),
    ...inRun,
    wide(`⏳ ${t('kup.next', { left })}`, 'kup-next'),
  ];
}

function kingHtml({ run, now }: Gate, live: boolean): string {
  const [a, b, c] = CUBE_KING_NIGHTS.map((night) => cubeDay(night) + 1);
  const soon = live && !run?.boss ? note(t('kup.boss.soon', { n: CUBE_KING_NIGHTS.length, a, b, c })) : '';
  // The note on his nights stands only until the run has a boss. His section also appears without
  // one while the gate is open, and stays after closing if there was one.
  return soon + (run && (run.boss || live) ? cubeKingHtml(run, now) : '');
}

/** An open panel asks for the ranking so often. */
const RANKING_MS = 60_000;

async function askRanking(ui: Ui): Promise<void> {
  const { cube } = ui.windows;
  // Noted before the answer is awaited: the panel may be built again meanwhile, and each build
  // would otherwise ask once more.
  cube.rankingAt = ui.serverNow();
  // An empty answer, or no way to ask, leaves the former ranking on show. Setting dirty afterwards
  // asks for a new build, which is what brings the answer into sight.
  cube.ranking = (await cube.top?.()) ?? cube.ranking;
  ui.dirty = true;
}

/** The side panel of the Cube Gate. */
export function cubePanelHtml(ui: Ui): string {
  const { cube } = ui.windows;
  const { s, home, watching } = ui;
  const kup = s.kup ?? EMPTY;
  const { run } = kup;
  const gate: Gate = { ui, s, kup, run, now: ui.serverNow(), ro: watching !== null };
  const allowed = cubeAllowed(s);
  const live = allowed && cubeStatus(gate.now).open;
  // Taken only at the first build of a closed panel, and before markCubeSeen below moves the
  // stored mark. Later builds go on comparing with this older mark, so the news stays until it is
  // confirmed.
  if (!cube.isOpen) {
    cube.isOpen = true;
    cube.newsRead = false;
    cube.newsFrom = cubeSeenMark(ui.account);
  }
  // The time of the last question starts at minus infinity, so the first build in a shared game
  // asks at once.
  if (ui.mp && gate.now - cube.rankingAt >= RANKING_MS) void askRanking(ui);
  const away = cube.newsRead || gate.ro ? undefined : cubeAwaySummary(s, cube.newsFrom);
  // What is marked is the run of the player's home, even if another of his cities is on show; a
  // visit to somebody else marks nothing.
  if (!gate.ro) markCubeSeen(ui.account, home.kup?.run);
  const top = ui.mp ? cube.ranking : undefined;
  // The last event's towers stand until the next one; in its first minutes there is nobody to be seen yet.
  const waits = live && run?.t.length === 0 && run.wait.length > 0;
  const label = waits ? t('kup.lands', { left: fmtLeft(cubeStatus(gate.now).left) }) : t('kup.watch');
  const lively = live && run !== undefined && !waits;
  // With neither a run nor a past event there is nothing to look at, and the button is left out.
  // It turns gold only when somebody is to be seen inside.
  const watch = run || kup.last.length > 0 ? button('kupWatch', '', label, { cls: lively ? 'gold' : '' }) : '';
  const tour = button('kupTour', '', t('kup.tour'), { title: t('kup.tourTitle') });
  return [
    sideHead('🧊', t('kup.name'), t('kup.sub')),
    wide(t('kup.gist')),
    allowed ? '' : muted(t('kup.tourCard')),
    `<div class="acts">${watch}${tour}</div>`,
    statusHtml(gate, allowed),
    run && away ? cubeAwayHtml(run, away) : '',
    figures(gate, live),
    ...(live ? decisions(gate) : []),
    // Whoever has called everybody home can think better of it before the gate opens again.
    allowed && !live && kup.q === 0 ? quotaHtml(gate) : '',
    kingHtml(gate, live),
    allowed ? cubeRareHtml(gate.now, run) : '',
    run ? teamsHtml(gate, run) : '',
    isTop(top) ? cubeRankHtml(top) : '',
    kup.last.length > 0 ? section(t('kup.last'), '', ...kup.last.map(pastEvent)) : '',
    shopHtml(gate),
    notes(gate.now),
  ].join('');
}

/**
 * Keeps the panel's state between builds and answers its buttons. The functions above both read
 * and set these fields, so a field renamed or reset here changes what they show.
 */
export class CubePanel implements UiWindow {
  /** Its panel is open. */
  isOpen = false;
  /** The news of the time away has been read. */
  newsRead = false;
  /**
   * The mark as it was when the panel opened; undefined makes the whole log of the run count as
   * news.
   */
  newsFrom: CubeMark | undefined = undefined;
  /** The tallest towers of all cities, as the server told. */
  ranking: unknown = null;
  /** When it was last asked. */
  rankingAt = Number.NEGATIVE_INFINITY;
  /** Shows the siege of the cube, or a demonstration; absent until it is built. */
  watch!: (demo?: boolean) => void;
  /** Its shop is to come into sight as soon as the panel stands. */
  #toShop = false;
  /** Asks for that ranking. */
  top?: () => Promise<unknown>;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    // Names passed to commands need nothing more done here. The quota and the focus go out under
    // other names and as numbers, since a button's value is text.
    this.actions = {
      ...commands(ui, 'kupBridge', 'kupBuy', 'kupGoal', 'kupLook', 'kupSchema', 'kupSmith', 'kupWard'),
      kupQ: (value) => void ui.order('kupQuota', { n: Number(value) }),
      kupF: (value) => void ui.order('kupFocus', { n: Number(value) }),
      kupSeen: () => {
        this.newsRead = true;
      },
      // The dialog is closed before the panel opens, so that it doesn't cover what the player
      // asked for.
      kupShop: () => {
        closeModal(ui);
        this.openShop();
      },
      evKup: () => {
        closeModal(ui);
        this.open();
      },
    };
  }

  /** Where its medals are spent. */
  openShop(): void {
    // Set before opening, because the shop's rows need not be in the page yet; update does the
    // scrolling once they are.
    this.#toShop = true;
    this.open('kupShop');
  }

  update(): void {
    if (!this.#toShop) return;
    const shop = this.ui.side.querySelector('.kup-shop');
    shop?.scrollIntoView({ block: 'center' });
    // The wish stays alive from one update to the next until the shop is found. It is dropped too
    // if the panel is closed, or a later opening would jump to the shop unasked.
    if (shop || !this.isOpen) this.#toShop = false;
  }

  /** Selects the Cube Gate and opens its panel. It stands in the home city: from the other one the way leads there. */
  open(place = 'kup'): void {
    const { ui } = this;
    // The place is handed on, so that the way to the shop isn't lost when the city changes.
    // Nothing is selected here in that case.
    if (ui.s !== ui.home) {
      ui.onCity?.(0, place);
      return;
    }
    ui.select({ kind: 'kup', id: 0 }, true);
    this.isOpen = true;
  }
}
