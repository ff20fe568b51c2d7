import { bannerColor } from '../../art/figures/banners';
import { BattleFlags } from '../../art/figures/battleflags';
import type { TroopPlan } from '../../art/figures/company';
import type { BattleTimeline } from '../../art/figures/morale';
import { TroopCrowd } from '../../art/figures/troops';
import type { Side } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { touch } from '../../settings/gfx';
import { other } from './fighters';
import { WALK_SPEED } from './move';
import type { BattleShow } from './show';
import type { ShowFighter, SiegeFormation } from './types';

/** Soldiers around the heroes of a siege, the flags of allied lords, and their courage. */

export class Crowds {
  morale: BattleTimeline | null = null;
  routed = false;
  // Made once, and used again in the next battle
  troops: TroopCrowd | null = null;
  banners: BattleFlags | null = null;
  /** By lord: when his troops set out, when they are called, and how many have been. */
  starts: readonly number[] = [];
  calls: readonly number[] = [];
  called = 0;

  clear(): void {
    this.morale = null;
    this.routed = false;
    this.troops?.clear();
    this.banners?.clear();
    this.starts = this.calls = [];
    this.called = 0;
  }
}

/** Allied lords' troops: how many, how far apart, and over how many seconds they start. */
export function wavesOf(show: BattleShow, { timeline }: BattleRecord, siege: SiegeFormation | null) {
  const m = show.caps.troops && siege ? (show.story?.waves?.length ?? 0) : 0;
  if (m < 2) return { waves: 0, span: 0, spacing: 0 };
  const fought = Math.max(0, (timeline.at(-1)?.t ?? 0) - show.firstBlow) / show.speed;
  const span = Math.min(1.8 * (m - 1), 4.5, 0.25 * fought);
  return { waves: m, span, spacing: Math.min(5.5, 12 / (m - 1), (WALK_SPEED * span) / (m - 1)) };
}

const SPARK = 0xffe8b0;

/** Machines fight alone: their riders may vanish in a Colossus, and nobody would lead their soldiers. */
const standsForMany = ({ structure, fixed, of }: ShowFighter): boolean => !structure && !fixed && !of.mon && !of.mk;

/** From the middle of a battle before the city's gate to the foot of its wall. */
const CITY_WALL = 4.2;

function troopPlan(show: BattleShow, { att, wall }: SiegeFormation, waves: number): TroopPlan {
  const { ax, az, axis, endOf, liteFx } = show;
  const walled = wall !== undefined;
  const full = (touch ? 70 : 150) * (liteFx ? 0.5 : 1);
  const away = endOf[other(att)];
  const near = endOf[att];
  const bounds = walled
    ? { wall: { a: away * (wall - 3.6), dir: away }, camp: { a: near * 2, dir: near, half: 11.5 } }
    : { wall: { a: near * CITY_WALL, dir: away } };
  const plan = {
    ax,
    az,
    px: axis[0],
    pz: axis[1],
    endOf,
    width: walled ? 22 : 14,
    budget: full * (walled ? 1 : 0.5),
  };
  if (waves < 2) return { ...plan, bounds };
  return {
    ...plan,
    bounds,
    grp: (side, i) => (side === att ? Math.max(0, show.sides[side][i]?.wave ?? 0) : 0),
    tint(side, wave) {
      const one = side === att ? show.story?.waves?.[wave] : undefined;
      return one ? bannerColor(one) : '';
    },
  };
}

export function raiseTroops(show: BattleShow, siege: SiegeFormation, waves: number): void {
  const { sides, hp, story, endOf, axis, scene, fx } = show;
  show.crowds.troops ??= new TroopCrowd(scene, (x, z) => fx.burst(x, z, SPARK, 3, 2.5, 0.1, 0.7));
  const max = sides.map((side) => side.map((fighter) => fighter.max));
  const include = (side: Side, i: number): boolean => {
    const fighter = sides[side][i];
    return fighter !== undefined && standsForMany(fighter);
  };
  show.crowds.troops.build(sides, include, hp, max, troopPlan(show, siege, waves));
  if (waves < 2) return;
  const members = Array.from({ length: waves }, (_, k) =>
    sides[siege.att].flatMap((fighter) => (fighter.wave === k ? [fighter.index] : [])),
  );
  const end = endOf[siege.att];
  show.crowds.banners ??= new BattleFlags(scene);
  show.crowds.banners.build(story?.waves ?? [], members, sides[siege.att], [-axis[0] * end, -axis[1] * end]);
}

/** When each lord's troops set out, and when they are called. */
export function planWaves(show: BattleShow, waves: number, span: number, spacing: number): void {
  const { speed } = show;
  const start = (k: number): number => show.crowds.starts[k] ?? 0;
  show.crowds.starts = Array.from(
    { length: waves },
    (_, k) => show.marchAt + Math.max(0, (span * k) / (waves - 1) - (k * spacing) / WALK_SPEED) * speed,
  );
  for (const fighter of show.sides[show.attacker]) if (fighter.wave > 0) fighter.startsAt = start(fighter.wave);
  const c = 0.8 * speed;
  const first = show.clock + 0.9 * speed;
  let before = Number.NEGATIVE_INFINITY;
  show.crowds.calls = show.crowds.starts.map((go, k) => {
    const latest = start(waves - 1) - (waves - 1 - k) * c;
    before = Math.max(before + c, first + k * c, Math.min(go, latest));
    return before;
  });
  show.crowds.called = show.crowds.calls.filter((at) => at < show.clock).length;
}
