import { CLASS_BY_ID } from '../../core/tables/classes';
import { COLOSSUS_STATS } from '../../core/tables/tuning';
import type { Fighter, TimelineEntry } from '../../core/types/battle';
import {
  colossusGroups,
  colossusHp,
  healAmount,
  healTarget,
  isColossus,
  maxOf,
  mergeColossus,
  pilotHp,
  type RoleList,
  unmechPilot,
} from './battlefns';

/** The course that every battle takes: who acts next, pilots who become a Colossus and are thrown out of it, healers. */

const MERGE_TIME = 4;
const MERGE_REST = 0.7;

export interface Crowd<F extends Fighter = Fighter> {
  f: F[];
  /** How many of them came to the battle; Colossi stand behind them. */
  count: number;
  hp: number[];
  max: number[];
  /** When each of them acts again. */
  next: number[];
  roles: RoleList;
}

export interface Melee<C extends Crowd = Crowd> {
  draw: () => number;
  time: number;
  /** Somebody heals, cheers or guards. */
  support: boolean;
  /** Some pilots may merge. */
  colossi: boolean;
  teams: [C, C];
  timeline: TimelineEntry[];
}

export interface Course<B> {
  undecided(battle: B): boolean;
  merge(battle: B, side: 0 | 1): void;
  /** False when nobody is left to strike. */
  turn(battle: B, side: 0 | 1, actor: number): boolean;
}

/** Who acts next; -1 when nobody ever does. */
function nextActor({ teams }: Melee): [side: 0 | 1, actor: number, time: number] {
  let found: [0 | 1, number, number] = [0, -1, Number.POSITIVE_INFINITY];
  for (const side of [0, 1] as const) {
    const { hp, next } = teams[side];
    for (let i = 0; i < hp.length; i++) {
      const time = next[i] ?? Number.POSITIVE_INFINITY;
      if ((hp[i] ?? 0) > 0 && time < found[2]) found = [side, i, time];
    }
  }
  return found;
}

/** A battle of hundreds over its whole time has fewer; whoever strikes without a pause between must not go on for ever. */
const TURNS_MAX = 20_000;

/** One turn after another until the battle is decided or its time is over. */
export function fightOut<B extends Melee>(battle: B, maxT: number, { undecided, merge, turn }: Course<B>): void {
  let merged = !battle.colossi;
  for (let turns = 0; turns < TURNS_MAX && battle.time < maxT && undecided(battle); turns++) {
    const [side, actor, time] = nextActor(battle);
    if (actor < 0) return;
    if (!merged && time >= MERGE_TIME) {
      battle.time = MERGE_TIME;
      merge(battle, 0);
      merge(battle, 1);
      merged = true;
      continue;
    }
    battle.time = time;
    if (!turn(battle, side, actor)) return;
  }
}

/** After a turn he catches his breath. */
export function rest({ draw, time }: Melee, team: Crowd, actor: number): void {
  team.next[actor] = time + (team.f[actor]?.cd ?? 1) * (0.9 + 0.2 * draw());
}

/** Every five living pilots of a side become a Colossus; gives those groups. */
export function mergePilots({ teams, time, timeline }: Melee, side: 0 | 1): readonly (readonly number[])[] {
  const team = teams[side];
  const groups = colossusGroups(team.f, team.hp, team.count);
  for (const group of groups) {
    const giant = mergeColossus(team.f, group);
    const hp = colossusHp(team.hp, group);
    for (const p of group) team.hp[p] = 0;
    const b = team.f.push(giant) - 1;
    team.hp.push(hp);
    team.max.push(maxOf(giant));
    team.next.push(MERGE_TIME + MERGE_REST);
    timeline.push({ t: time, side, a: group[0] ?? 0, b, dmg: 0, crit: false, ko: 1, p: [...group], h: [hp] });
  }
  return groups;
}

/** A fallen Colossus leaves its pilots behind, on foot; gives their places. */
export function throwOutPilots({ teams, time, timeline }: Melee, side: 0 | 1, giant: number): readonly number[] {
  const team = teams[side];
  const pilots = team.f[giant]?.kp ?? [];
  const h: number[] = [];
  for (const p of pilots) {
    const pilot = team.f[p];
    if (!pilot) continue;
    h.push((team.hp[p] = pilotHp(pilot)));
    team.f[p] = unmechPilot(pilot);
    team.next[p] = time + 0.5 * pilot.cd;
  }
  timeline.push({ t: time, side, a: pilots[0] ?? 0, b: giant, dmg: 0, crit: false, ko: 2, p: [...pilots], h });
  return pilots;
}

/** Whom the actor should heal rather than strike a foe, -1 for nobody. */
export function woundedNear({ support }: Melee, team: Crowd, actor: number): number {
  return support && team.roles[actor] === 'heal' ? healTarget(team.hp, team.max, actor, team.count) : -1;
}

/** Fighter a heals his comrade b; false when it would do him no good. */
export function heal({ teams, time, timeline }: Melee, side: 0 | 1, a: number, b: number, amount: number): boolean {
  const team = teams[side];
  const health = team.hp[b] ?? 0;
  const dmg = healAmount(amount, health, team.max[b] ?? health);
  if (dmg <= 0) return false;
  team.hp[b] = health + dmg;
  timeline.push({ t: time, side, a, b, dmg, crit: false, heal: 1 });
  return true;
}

/** Whether a blow strikes double; `least` is the chance of those whose class has none of its own. */
export function strikesDouble({ draw }: Melee, fighter: Fighter, least = 0): boolean {
  return draw() < (isColossus(fighter) ? COLOSSUS_STATS.crit : CLASS_BY_ID[fighter.cls]?.crit || least);
}

/** What is left of the health with which a side came. */
export function healthShare({ f, hp, count }: Crowd): number {
  let [left, whole] = [0, 0];
  for (let i = 0; i < count; i++) {
    left += hp[i] ?? 0;
    whole += f[i]?.hp ?? 0;
  }
  return left / Math.max(1, whole);
}
