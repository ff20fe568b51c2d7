import { Color } from 'three';
import { clamp } from '../../core/math';
import type { AttackStyle } from '../../core/tables/classes';
import type { Side } from '../../core/types/battle';
import { across, along, type CrowdGround, keepInside, type Spot, setSpot } from './crowdground';

/** The companies of a great battle: a block of soldiers stands in ranks behind every hero. */

/** What a crowd sees of a hero. */
interface CrowdFighter extends Readonly<Spot> {
  readonly radius: number;
  readonly kind: AttackStyle;
  /** Above 0 he has fallen. */
  readonly fall: number;
  readonly hidden: boolean;
}

export type Fighters = readonly (readonly CrowdFighter[])[];
export type Healths = readonly (readonly number[])[];

export interface TroopPlan extends CrowdGround {
  /** At which end of the axis each side stands, -1 or 1. */
  readonly endOf: readonly [number, number];
  /** Widest block, and soldiers of a side at full strength. */
  readonly width: number;
  readonly budget: number;
  /** The wave that a fighter belongs to, and the colour of its pennants. */
  grp?(side: Side, i: number): number;
  tint?(side: Side, wave: number): string;
}

export interface Company {
  readonly side: Side;
  readonly i: number;
  /** Soldiers and health of its hero at the beginning. */
  readonly n: number;
  readonly hp: number;
  /** So many may still stand; healing brings nobody back. */
  cap: number;
  /** Its hero has fallen, or it ran. */
  out: boolean;
  /** Where its hero was seen last. */
  x: number;
  z: number;
  readonly soldiers: Soldier[];
  /** The colour of its pennants, if it carries any. */
  readonly tint: Color | null;
}

export interface Soldier extends Spot {
  readonly c: Company;
  readonly n: number;
  readonly ranged: boolean;
  /** Height of a hop. */
  y: number;
  face: number;
  walk: number;
  /** How much of his walk shows, 0 to 1. */
  mv: number;
  /** His place, seen from the hero: ahead, and aside. */
  readonly ahead: number;
  readonly aside: number;
  st: 'stands' | 'dying' | 'dead' | 'flees' | 'gone';
  /** Seconds in this state; below 0 it has yet to begin. */
  t: number;
  /** The way he falls. */
  readonly tip: 1 | -1;
  readonly ph: number;
  foe: Soldier | null;
  /** A lunge, from 1 down to 0, and seconds until the next. */
  lg: number;
  cd: number;
  /** The next one in his cell of the ground. */
  next: Soldier | null;
}

const FILE = 0.92;
const ROW = 0.86;
const FIRST_ROW = 1.5;
const COMPANY = { least: 2, most: 20 } as const;
/** How much room a soldier takes in a block, and how narrow one may be. */
const ROOM = 2.4;
const NARROWEST = 5;
const WAVE_WIDER = 1.5;
/** Before a wall a block grows wider instead of deeper, as far as the cleared ground reaches. */
const MOST_FILES = 34;

/** The same for the same number on every device: 0 up to 1. */
export function chance(x: number): number {
  const v = Math.sin(12.9898 * x + 78.233) * 43758.5453;
  return v - Math.floor(v);
}

/** Those nearest to the enemy first. */
export function frontFirst({ px, pz, endOf }: TroopPlan, side: Side, soldiers: readonly Soldier[]): Soldier[] {
  const depth = ({ x, z }: Soldier): number => (x * px + z * pz) * endOf[side];
  return [...soldiers].sort((a, b) => depth(a) - depth(b));
}

interface Member {
  readonly i: number;
  /** Towards the enemy, and across. */
  readonly f: number;
  readonly b: number;
  readonly n: number;
}

/** Who stands beyond his own wall begins in the gate's way behind it. */
function startInside(plan: TroopPlan, spot: Spot): void {
  const { wall } = plan.bounds;
  if (wall && along(plan, spot) * wall.dir > wall.a * wall.dir) {
    const back = 1.5 * chance(7 * spot.x + 13 * spot.z);
    setSpot(plan, spot, wall.a - wall.dir * back, 0.35 * across(plan, spot));
  }
  keepInside(plan, spot);
}

/** How many rows there is ground for between a side's last heroes and its wall; who has none waits in the gate's way. */
function rowsBefore({ bounds: { wall } }: TroopPlan, sign: number, front: number): number {
  const room = wall?.dir === sign ? sign * wall.a + front - FIRST_ROW : Number.POSITIVE_INFINITY;
  return room < ROW ? Number.POSITIVE_INFINITY : Math.floor(room / ROW) + 1;
}

/** Adds the block of one wave behind its heroes. */
function raiseBlock(
  plan: TroopPlan,
  side: Side,
  members: readonly Member[],
  companies: ReadonlyMap<number, Company>,
  fighters: readonly CrowdFighter[],
  first: number,
): number {
  const sign = plan.endOf[side];
  const total = members.reduce((sum, { n }) => sum + n, 0);
  const [low, high] = [members[0]?.b ?? 0, members.at(-1)?.b ?? 0];
  const front = Math.min(...members.map(({ f }) => f));
  const wanted = Math.sqrt(ROOM * total) * (plan.grp ? WAVE_WIDER : 1);
  const width = Math.min(plan.width, Math.max(high - low + 3, wanted, NARROWEST));
  const most = rowsBefore(plan, sign, front);
  const wide = Math.max(2, Math.floor(width / FILE) + 1, Math.min(MOST_FILES, Math.ceil(total / most)));
  const rows = Math.ceil(total / wide);
  const files = Math.ceil(total / rows);
  let k = 0;
  for (const member of members) {
    const company = companies.get(member.i);
    if (!company) continue;
    for (let m = 0; m < member.n; m++, k++) {
      const n = first + k;
      const random = chance(n + 977 * side);
      const [file, row] = [Math.floor(k / rows), k % rows];
      const aside =
        (low + high) / 2 + (file - (files - 1) / 2) * FILE + (row % 2 ? 0.23 : -0.23) + (random - 0.5) * 0.24;
      const ahead = front - FIRST_ROW - row * ROW + (chance(3 * n + 1 + 31 * side) - 0.5) * 0.2;
      const soldier: Soldier = {
        c: company,
        n,
        ranged: fighters[member.i]?.kind !== 'melee',
        x: 0,
        z: 0,
        y: 0,
        face: Math.atan2(plan.pz * sign, -plan.px * sign),
        walk: 6 * random,
        mv: 0,
        ahead: ahead - member.f,
        aside: aside - member.b,
        st: 'stands',
        t: 0,
        tip: random < 0.5 ? 1 : -1,
        ph: 6 * random,
        foe: null,
        lg: 0,
        cd: random,
        next: null,
      };
      setSpot(plan, soldier, -sign * ahead, aside);
      startInside(plan, soldier);
      company.soldiers.push(soldier);
    }
  }
  return first + k;
}

/** Gives every hero of a side who stands for many his company. */
export function raiseSide(
  plan: TroopPlan,
  side: Side,
  fighters: readonly CrowdFighter[],
  include: (i: number) => boolean,
  health: readonly number[],
  max: readonly number[],
): Company[] {
  const heroes = fighters.flatMap((_, i) => (include(i) && (health[i] ?? 0) > 0 ? [i] : []));
  const full = clamp(Math.round(plan.budget / Math.max(1, heroes.length)), COMPANY.least, COMPANY.most);
  const waves = new Map<number, Member[]>();
  const companies = new Map<number, Company>();
  for (const i of heroes) {
    const { x, z } = fighters[i] as CrowdFighter;
    const hp = health[i] ?? 0;
    const n = Math.max(1, Math.round(full * Math.min(1, hp / (max[i] || 1))));
    const wave = plan.grp?.(side, i) ?? 0;
    const color = plan.tint?.(side, wave);
    const tint = color ? new Color(color) : null;
    companies.set(i, { side, i, n, hp, cap: n, out: false, x, z, soldiers: [], tint });
    const member = { i, n, f: -plan.endOf[side] * along(plan, { x, z }), b: across(plan, { x, z }) };
    waves.set(wave, [...(waves.get(wave) ?? []), member]);
  }
  let first = 0;
  for (const [, members] of [...waves].sort(([a], [b]) => a - b)) {
    members.sort((a, b) => a.b - b.b);
    first = raiseBlock(plan, side, members, companies, fighters, first);
  }
  return [...companies.values()];
}
