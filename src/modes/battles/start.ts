import { bannerColor } from '../../art/figures/banners';
import { BattleFlags } from '../../art/figures/battleflags';
import type { TroopPlan } from '../../art/figures/company';
import { BattleTimeline, healthPool } from '../../art/figures/morale';
import type { RingWall } from '../../art/figures/ringwall';
import { TroopCrowd } from '../../art/figures/troops';
import { clamp } from '../../core/math';
import type { TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { addColossi } from '../../game/battles/replay';
import { touch } from '../../settings/gfx';
import { setUpCamera } from './camera';
import { showCaps } from './caps';
import { pickDuel, pickFin } from './epic';
import { other } from './fighters';
import { lead, lift, move, WALK_SPEED } from './move';
import { type Muster, musterSide } from './muster';
import { playSilently } from './play';
import type { BattleShow } from './show';
import type { ShowFighter, Side, SiegeFormation } from './types';

/** A battle is set up: its ground, its pace, its fighters, and what has happened before anybody looked. */

const DEFAULT_SPEED = 3;
/** A great battle lasts about this many seconds, and a horn and this much waiting come first. */
const PACED = 16;
const INTRO = 3;
const PRE_ROLL = { steps: 40, dt: 0.1 } as const;

function siegeOf(res: BattleRecord, siege: boolean | SiegeFormation, inward: readonly [number, number]) {
  if (res.formation || siege === false) return null;
  if (siege !== true) return siege;
  return { px: -inward[0], pz: -inward[1], att: 1, walk: 18 } satisfies SiegeFormation;
}

const lastTime = (timeline: readonly TimelineEntry[]): number => timeline.at(-1)?.t ?? 0;

function setUpEngines(show: BattleShow, res: BattleRecord, siege: SiegeFormation | null): void {
  show.engFire = siege?.eng ?? null;
  show.engLv.clear();
  for (const [kind, level] of res.siege?.eng ?? res.epic?.eng ?? []) show.engLv.set(kind, level);
  show.engQ = res.timeline.flatMap(({ en }, i) => (en === undefined ? [] : [i]));
  show.engN = 0;
  const wall = siege?.wall;
  const end = (wall ?? 0) * (siege?.att === 1 ? -1 : 1);
  show.gateAt = siege && wall !== undefined ? [show.ax + siege.px * end, show.az + siege.pz * end] : null;
}

/** Allied lords' troops: how many, how far apart, and over how many seconds they start. */
function wavesOf(show: BattleShow, res: BattleRecord, siege: SiegeFormation | null) {
  const m = show.cap.troops && siege ? (show.ep?.waves?.length ?? 0) : 0;
  if (m < 2) return { waves: 0, span: 0, spacing: 0 };
  const fought = Math.max(0, lastTime(res.timeline) - show.hit0) / show.speed;
  const span = Math.min(1.8 * (m - 1), 4.5, 0.25 * fought);
  return { waves: m, span, spacing: Math.min(5.5, 12 / (m - 1), (WALK_SPEED * span) / (m - 1)) };
}

/** Seconds of battle between a fighter's blow and his next. */
function gapsOf(timeline: readonly TimelineEntry[]): number[] {
  const next = new Map<number, { t: number; gap: number }>();
  const gaps = timeline.map(() => Number.POSITIVE_INFINITY);
  for (let i = timeline.length - 1; i >= 0; i--) {
    const entry = timeline[i];
    if (!entry || entry.heal || entry.ko || entry.mv !== undefined || entry.en !== undefined) continue;
    const key = entry.side * 4096 + entry.a;
    const after = next.get(key);
    const apart = after ? after.t - entry.t : Number.POSITIVE_INFINITY;
    const gap = after && apart < 1e-6 ? after.gap : apart;
    gaps[i] = gap;
    next.set(key, { t: entry.t, gap });
  }
  return gaps;
}

// Crowds

const SPARK = 0xffe8b0;

const standsForMany = ({ st, fixed, of }: ShowFighter): boolean => !st && !fixed && !of.mon;

function troopPlan(show: BattleShow, { att, wall }: SiegeFormation, waves: number): TroopPlan {
  const { ax, az, axis, sgn, liteFx } = show;
  const walled = wall !== undefined;
  const full = (touch ? 70 : 150) * (liteFx ? 0.5 : 1);
  const away = sgn[other(att)];
  const near = sgn[att];
  const bounds = walled
    ? { wall: { a: away * (wall - 3.6), dir: away }, camp: { a: near * 2, dir: near, half: 11.5 } }
    : { gate: { a: near * 3, half: 3.4 } };
  const plan = { ax, az, px: axis[0], pz: axis[1], sgn, width: walled ? 22 : 14, budget: full * (walled ? 1 : 0.5) };
  if (waves < 2) return { ...plan, bounds };
  return {
    ...{ ...plan, bounds },
    grp: (side, i) => (side === att ? Math.max(0, show.f[side][i]?.wv ?? 0) : 0),
    tint(side, wave) {
      const one = side === att ? show.ep?.waves?.[wave] : undefined;
      return one ? bannerColor(one) : '';
    },
  };
}

function raiseTroops(show: BattleShow, siege: SiegeFormation, waves: number): void {
  const { f, hp, ep, sgn, axis, scene, fx } = show;
  show.troops ??= new TroopCrowd(scene, (x, z) => fx.burst(x, z, SPARK, 3, 2.5, 0.1, 0.7));
  const max = f.map((side) => side.map((fighter) => fighter.max));
  const include = (side: Side, i: number): boolean => {
    const fighter = f[side][i];
    return fighter !== undefined && standsForMany(fighter);
  };
  show.troops.build(f, include, hp, max, troopPlan(show, siege, waves));
  if (waves < 2) return;
  const members = Array.from({ length: waves }, (_, k) =>
    f[siege.att].flatMap((fighter) => (fighter.wv === k ? [fighter.i] : [])),
  );
  const end = sgn[siege.att];
  show.banners ??= new BattleFlags(scene);
  show.banners.build(ep?.waves ?? [], members, f[siege.att], [-axis[0] * end, -axis[1] * end]);
}

// Time

/** What happened before `t0` is over when the show begins. */
function preRoll(show: BattleShow, { timeline, t0 = 0 }: BattleRecord): void {
  if (t0 <= 0) return;
  for (let entry = timeline[show.idx]; entry && entry.t <= t0; entry = timeline[show.idx]) {
    playSilently(show, entry, show.idx++, 1);
  }
  show.t = t0;
}

function planMarch(show: BattleShow, { timeline, t0 = 0 }: BattleRecord): void {
  for (const { heal, ko, mv, en, side, a, b, t: at } of timeline) {
    if (heal || ko || mv !== undefined || en !== undefined) continue;
    show.f[side][a]?.plan.push({ t: at, b });
  }
  if (t0 <= 0) {
    show.t = -lead(show) * show.speed;
    return;
  }
  for (let i = 0; i < PRE_ROLL.steps; i++) move(show, PRE_ROLL.dt);
  for (const side of show.f) {
    for (const fighter of side) {
      fighter.stride = 0;
      fighter.g.position.x = fighter.x;
      fighter.g.position.z = fighter.z;
      lift(show, fighter, 0);
    }
  }
}

function planWaves(show: BattleShow, waves: number, span: number, spacing: number): void {
  const { speed } = show;
  const start = (k: number): number => show.wvGo[k] ?? 0;
  show.wvGo = Array.from(
    { length: waves },
    (_, k) => show.marchT + Math.max(0, (span * k) / (waves - 1) - (k * spacing) / WALK_SPEED) * speed,
  );
  for (const fighter of show.f[show.att]) if (fighter.wv > 0) fighter.go = start(fighter.wv);
  const c = 0.8 * speed;
  const first = show.t + 0.9 * speed;
  let before = Number.NEGATIVE_INFINITY;
  show.wvSay = show.wvGo.map((go, k) => {
    const latest = start(waves - 1) - (waves - 1 - k) * c;
    before = Math.max(before + c, first + k * c, Math.min(go, latest));
    return before;
  });
  show.wvCall = show.wvSay.filter((at) => at < show.t).length;
}

function announce(show: BattleShow, { title, stage, t0 = 0 }: BattleRecord): void {
  if (stage && t0 > 0) return;
  const { ax, az } = show;
  const ground = stage?.ground?.(ax, az, 0) ?? 0;
  if (ground === 0) show.fx.ring(ax, az, 0xffd23a, 4, 1);
  show.text([ax, ground + 3.4, az], title, 'arena', 2.5, 0.6);
}

export function startShow(
  show: BattleShow,
  result: BattleRecord,
  ax: number,
  az: number,
  wanted: boolean | SiegeFormation,
  ring: RingWall | undefined,
): void {
  const { timeline, epic, stage, t0 = 0, won } = result;
  const [ours, theirs] = addColossi([[...result.ours], [...result.theirs]], timeline);
  const res: BattleRecord = { ...result, ours, theirs };
  const far = Math.hypot(ax, az) || 1;
  const inward = [-ax / far, -az / far] as const;
  const siege = siegeOf(res, wanted, inward);
  const hit0 = timeline[0]?.t ?? 0;
  const late = t0 > 0 && t0 >= hit0;
  const cap = showCaps(epic, siege !== null, stage !== undefined);
  const great = epic !== undefined && Object.values(cap).some(Boolean);
  Object.assign(show, { res, ax, az, cap, hit0, t: 0, time: 0, idx: 0, endT: -1, hold: 0, later: [], routed: false });
  show.hp = [ours.map(({ hp }) => hp), theirs.map(({ hp }) => hp)];
  show.ep = great ? epic : null;
  show.att = siege?.att ?? epic?.att ?? 0;
  show.mvAt = [
    [Number.NEGATIVE_INFINITY, 0],
    [Number.NEGATIVE_INFINITY, 0],
  ];
  show.ringWall = (siege && !stage && cap.pace && ring) || null;
  show.speed = cap.pace ? clamp(lastTime(timeline) / PACED, 0.8, 3) : (res.speed ?? DEFAULT_SPEED);
  show.axis = siege ? [siege.px, siege.pz] : (stage?.axis ?? [-inward[1], inward[0]]);
  show.sgn = res.flip ? [1, -1] : [-1, 1];
  setUpEngines(show, res, siege);
  const { waves, span, spacing } = wavesOf(show, res, siege);

  show.pool = [healthPool(ours), healthPool(theirs)];
  show.mo = cap.morale ? new BattleTimeline(ours, theirs, timeline, won, show.pool, show.speed) : null;
  Object.assign(show, { sayT: 0, sayOn: [], said: [], hush: false, cry0: !cap.talk || late });
  const all = [...ours, ...theirs];
  show.march = Boolean(res.formation) || siege !== null || all.some(({ mon }) => mon && mon !== 'kolos');
  show.nums = all.length <= 20;
  const muster: Muster = { siege, waves, spacing, late: t0 > 0 };
  musterSide(show, muster, ours, 0);
  musterSide(show, muster, theirs, 1);
  if (cap.troops && siege) raiseTroops(show, siege, waves);

  show.duel = cap.duel ? pickDuel(show, res) : null;
  const end = show.sgn[other(show.att)];
  show.wallLn = siege?.wall === undefined ? null : [show.axis[0] * end, show.axis[1] * end, siege.wall];
  pickFin(show, res);
  show.gap = gapsOf(timeline);
  preRoll(show, res);
  if (show.march) planMarch(show, res);
  show.marchT = show.t;
  if (cap.pace) {
    show.t -= INTRO * show.speed;
    show.sfx('keepHorn');
  }
  if (waves > 1) planWaves(show, waves, span, spacing);
  announce(show, res);
  setUpCamera(show, siege !== null, siege?.wall, late);
  Object.assign(show, { beatN: 0, cried: late, dinT: 0, coinT: 0, coinK: 0, drumT: 1.2 });
  show.marks.update(show.f);
}
