/*
 * Turns a battle record into a show that is ready for its first frame. startShow works out siege,
 * pace and axis first, then musters both sides, and only then plans what needs fighters: the duel,
 * the last blow, the march. Entries up to t0 are played silently, so that a battle joined late
 * opens with their outcome already applied. The clock is built up in steps whose order matters: t0
 * or the lead of the walk, then the intro before it.
 */
import { ring as ringFx } from '../../art/combat/blows';
import { BattleTimeline, healthPool } from '../../art/figures/morale';
import type { RingWall } from '../../art/figures/ringwall';
import { clamp } from '../../core/math';
import type { TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { addColossi } from '../../game/battles/replay';
import { setUpCamera } from './camera';
import { showCaps } from './caps';
import { planWaves, raiseTroops, wavesOf } from './crowds';
import { Din } from './din';
import { pickDuel } from './duel';
import { other } from './fighters';
import { drawUp } from './front';
import { isBlow, pickFin } from './lastblow';
import { lead, lift, move } from './move';
import { Orders } from './moves';
import { type Muster, musterSide } from './muster';
import { playSilently } from './play';
import type { BattleShow } from './show';
import { Talk } from './talk';
import type { SiegeFormation } from './types';

/** A battle is set up: its ground, its pace, its fighters, and what has happened before anybody looked. */

const DEFAULT_SPEED = 3;
/** A great battle lasts about this many seconds, and a horn and this much waiting come first. */
const PACED = 16;
const INTRO = 3;
/** More names than these hide the fight. */
const NAMED_MOST = 12;
const PRE_ROLL = { steps: 40, dt: 0.1 } as const;

/**
 * Null means no siege, and a record with its own formation is never one. A ready formation passes
 * through as it is; plain true gives one without a wall, with side 1 attacking and the axis
 * pointing from the origin out through the battle.
 */
function siegeOf(res: BattleRecord, siege: boolean | SiegeFormation, inward: readonly [number, number]) {
  if (res.formation || siege === false) return null;
  if (siege !== true) return siege;
  return { px: -inward[0], pz: -inward[1], att: 1, walk: 18 } satisfies SiegeFormation;
}

const lastTime = (timeline: readonly TimelineEntry[]): number => timeline.at(-1)?.t ?? 0;

/** Seconds of battle between a fighter's blow and his next. */
function gapsOf(timeline: readonly TimelineEntry[]): number[] {
  const next = new Map<number, { t: number; gap: number }>();
  const gaps = timeline.map(() => Number.POSITIVE_INFINITY);
  for (let i = timeline.length - 1; i >= 0; i--) {
    const entry = timeline[i];
    if (!entry || !isBlow(entry)) continue;
    const key = entry.side * 4096 + entry.a;
    const after = next.get(key);
    const apart = after ? after.t - entry.t : Number.POSITIVE_INFINITY;
    // Blows struck at the same instant share the gap to the next later one. For blows at 2, 2 and
    // 5 seconds the loop, running from the back, gives infinity, then 3, then 3 again.
    const gap = after && apart < 1e-6 ? after.gap : apart;
    gaps[i] = gap;
    next.set(key, { t: entry.t, gap });
  }
  return gaps;
}

// Time

/** What happened before `t0` is over when the show begins. */
function preRoll(show: BattleShow, { timeline, t0 = 0 }: BattleRecord): void {
  if (t0 <= 0) return;
  for (let entry = timeline[show.next]; entry && entry.t <= t0; entry = timeline[show.next]) {
    // The call gets the entry's own index, and the loop's step then reads the one after it.
    playSilently(show, entry, show.next++, 1);
  }
  show.clock = t0;
}

function planMarch(show: BattleShow, { timeline, t0 = 0 }: BattleRecord): void {
  for (const entry of timeline) {
    if (isBlow(entry)) show.sides[entry.side][entry.a]?.plan.push({ at: entry.t, foe: entry.b });
  }
  if (t0 <= 0) {
    // The lead counts seconds of the show and the clock seconds of battle, so a lead of 4 at speed
    // 2 starts the clock at -8.
    show.clock = -lead(show) * show.speed;
    return;
  }
  // Joined late, they walk 40 × 0.1 = 4 seconds unseen. The bodies are then put straight where the
  // fighters are, at rest, so the first picture shows no jump.
  for (let i = 0; i < PRE_ROLL.steps; i++) move(show, PRE_ROLL.dt);
  for (const side of show.sides) {
    for (const fighter of side) {
      fighter.stride = 0;
      fighter.root.position.x = fighter.x;
      fighter.root.position.z = fighter.z;
      lift(show, fighter, 0);
    }
  }
}

function announce(show: BattleShow, { title, stage, t0 = 0 }: BattleRecord): void {
  if (stage && t0 > 0) return;
  const { ax, az } = show;
  const ground = stage?.ground?.(ax, az, 0) ?? 0;
  if (ground === 0) ringFx(show.fx, ax, az, 0xffd23a, 4, 1);
  show.text([ax, ground + 3.4, az], title, 'arena', 2.5, 0.6);
}

/** What lords and engines will do, and where a wall would break. */
function ordersOf({ ax, az }: BattleShow, record: BattleRecord, siege: SiegeFormation | null): Orders {
  if (!siege) return new Orders(record);
  const { px, pz, wall, att, fire } = siege;
  // A wall at 10 breaks at -10 on the axis when side 1 attacks, and at +10 when side 0 does.
  const end = (wall ?? 0) * (att === 1 ? -1 : 1);
  return new Orders(record, fire, wall === undefined ? null : [ax + px * end, az + pz * end]);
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
  // Works on copies of both lists, so that added colossi stay out of the caller's result;
  // everything below must use `record`, not `result`, for the fighters.
  const [ours, theirs] = addColossi([[...result.ours], [...result.theirs]], timeline);
  const record: BattleRecord = { ...result, ours, theirs };
  // At the origin the distance is 0, and dividing by it would make the direction NaN.
  const far = Math.hypot(ax, az) || 1;
  const inward = [-ax / far, -az / far] as const;
  const siege = siegeOf(record, wanted, inward);
  const firstBlow = timeline[0]?.t ?? 0;
  // Late means that blows have already fallen, which is stricter than the t0 > 0 that muster and
  // camera go by.
  const late = t0 > 0 && t0 >= firstBlow;
  const caps = showCaps(epic, siege !== null, stage !== undefined);
  const great = epic !== undefined && Object.values(caps).some(Boolean);
  // These must be set before ordersOf, which takes the middle of the battle from the show.
  Object.assign(show, {
    record,
    ax,
    az,
    caps,
    firstBlow,
    clock: 0,
    time: 0,
    next: 0,
    endedAt: -1,
    endHold: 0,
    later: [],
  });
  show.hp = [ours.map(({ hp }) => hp), theirs.map(({ hp }) => hp)];
  show.story = great ? epic : null;
  show.attacker = siege?.att ?? epic?.att ?? 0;
  show.orders = ordersOf(show, record, siege);
  show.ringWall = (siege && !stage && caps.pace && ring) || null;
  const paced = caps.pace || (record.formation && !record.speed);
  // A last entry at 32 seconds gives speed 2 and so 16 seconds of show. One at 8 would give 0.5
  // and is raised to 0.8; one at 80 would give 5 and is held at 3.
  show.speed = paced ? clamp(lastTime(timeline) / PACED, 0.8, DEFAULT_SPEED) : (record.speed ?? DEFAULT_SPEED);
  // Without siege or stage the battle lies across the line to the origin: at (30, 40) inward is
  // (-0.6, -0.8) and the axis (0.8, -0.6).
  show.axis = siege ? [siege.px, siege.pz] : (stage?.axis ?? [-inward[1], inward[0]]);
  show.endOf = record.flip ? [1, -1] : [-1, 1];
  const { waves, span, spacing } = wavesOf(show, record, siege);

  show.fullHealth = [healthPool(ours), healthPool(theirs)];
  // Full health and speed are handed over here, so both must be final by now.
  show.crowds.morale = caps.morale
    ? new BattleTimeline(ours, theirs, timeline, won, show.fullHealth, show.speed)
    : null;
  show.talk = new Talk(!caps.talk || late);
  show.din = new Din(late);
  const all = [...ours, ...theirs];
  show.marches = Boolean(record.formation) || siege !== null || all.some(({ mon }) => mon && mon !== 'kolos');
  show.numbered = all.length <= 20;
  const muster: Muster = { siege, waves, spacing, late: t0 > 0 };
  musterSide(show, muster, ours, 0);
  musterSide(show, muster, theirs, 1);
  if (show.named && all.length <= NAMED_MOST) show.marks.name(show.sides);

  show.duel = caps.duel ? pickDuel(show, record) : null;
  // The wall stands at the defenders' end, so its axis is turned to point from the middle towards
  // them.
  const end = show.endOf[other(show.attacker)];
  show.wallLine = siege?.wall === undefined ? null : [show.axis[0] * end, show.axis[1] * end, siege.wall];
  drawUp(show);
  for (const fighter of show.sides.flat()) lift(show, fighter, 0);
  if (caps.troops && siege) raiseTroops(show, siege, waves);
  pickFin(show, record);
  show.gaps = gapsOf(timeline);
  // Must come before planMarch, which leaves the clock at t0 for a battle joined late and
  // otherwise sets it to the start of the walk.
  preRoll(show, record);
  if (show.marches) planMarch(show, record);
  // Taken before the intro is subtracted: with a walk from -10 at speed 2, marchAt stays -10 and
  // the clock goes back to -16, which makes the phase 'intro' for three seconds of show.
  show.marchAt = show.clock;
  if (caps.pace) {
    show.clock -= INTRO * show.speed;
    show.sfx('keepHorn');
  }
  if (waves > 1) planWaves(show, waves, span, spacing);
  announce(show, record);
  setUpCamera(show, siege !== null, siege?.wall, t0 > 0);
  show.marks.update(show.sides);
}
