/*
 * Plays out a battle between two lists of fighters and gives its timeline, its winner and the
 * health that is left. fightOut picks who acts next and calls the hooks in COURSE; a turn lets
 * engines and due moves act first, then the actor heals or strikes, then he rests. All of them
 * change one shared Battle, in which a fighter is a place in the parallel arrays of his Team and
 * Colossi stand behind the first `count` places. Entries are pushed as things happen, so a replay
 * depends on the order of the pushes. Chance comes from `draw`, and moving a call to it changes
 * every later roll.
 */
import { COLOSSUS_STATS, HEAL_MUL } from '../../core/tables/tuning';
import type { Fighter, TimelineEntry } from '../../core/types/battle';
import {
  anyColossusPilot,
  anySupport,
  buffFactor,
  cleaveTargets,
  healAmount,
  isColossus,
  maxOf,
  other,
  splitColossi,
  supportRoles,
  wardFactor,
} from './battlefns';
import type { WarMove } from './moves';
import { WAR_MOVES } from './moves';
import {
  type Course,
  type Crowd,
  fightOut,
  heal,
  healthShare,
  type Melee,
  mergePilots,
  rest,
  strikesDouble,
  throwOutPilots,
  woundedNear,
} from './turns';

/** Arena fights and raids on cities: two crowds without rows, with lord's moves and siege engines. */

export interface BattleMove {
  s: 0 | 1;
  id: string;
}

export interface EngineEffect {
  /** The engine, for those who watch. */
  k: string;
  /**
   * `hurt` wounds defenders, `breach` makes them take more from blows, and `cover` makes the
   * attackers take less.
   */
  fx: 'hurt' | 'breach' | 'cover';
  /** Fighters of the defending side that a `hurt` strikes. */
  at?: readonly number[];
  /**
   * For `hurt` the share of each target's maximum health, otherwise what a factor of 1 gains or
   * loses: 0.2 makes a breach of 1.2 or a cover of 0.8.
   */
  v: number;
  /**
   * Without it a breach or cover ends at the moment it begins and does nothing.
   */
  dur?: number;
}

interface TwoTeamResult {
  timeline: TimelineEntry[];
  won: boolean;
  hp: [number[], number[]];
}

/** A blow takes so much of its attack. */
export const DAMAGE_SCALE = 0.6;
const WEAKEST_CHANCE = 0.6;

/** A factor that holds until a time. */
interface Spell {
  mul: number;
  until: number;
}

interface Team extends Crowd {
  /** Health at the start, by which the low-health moves judge. */
  total: number;
  /**
   * Set when the first fighter or Colossus of this side is felled, and never taken back. Pilots
   * whose health is set to 0 by merging don't count.
   */
  fallen: boolean;
  blows: Spell;
  taken: Spell;
  /**
   * Kept apart from `taken`, so that a move of the defenders and a breach hold at the same time
   * and multiply.
   */
  breach: Spell;
}

interface Battle extends Melee<Team> {
  started: boolean;
  moves: BattleMove[];
  engines: readonly EngineEffect[];
}

const idle = (): Spell => ({ mul: 1, until: 0 });
const factor = (spell: Spell, time: number): number => (time < spell.until ? spell.mul : 1);
const healthOf = (team: Team): number => team.hp.reduce((sum, hp) => sum + hp, 0);
const stands = (team: Team): boolean => team.hp.some((hp) => hp > 0);

function newTeam(list: readonly Fighter[]): Team {
  return {
    f: [...list],
    count: list.length,
    hp: list.map((f) => f.hp),
    max: list.map(maxOf),
    next: [],
    roles: supportRoles(list),
    total: list.reduce((sum, f) => sum + f.hp, 0),
    fallen: false,
    blows: idle(),
    taken: idle(),
    breach: idle(),
  };
}

/** Merging and breaking change a side's health; its share of the starting total must not jump. */
function keepShare(team: Team, change: () => void): void {
  const before = healthOf(team);
  change();
  // A side that began with 1000, has 600 and gains 300 by merging gets a total of 1500, so it
  // stays at 60%. With no health before the change there is no share to keep.
  if (before > 0) team.total *= healthOf(team) / before;
}

function breakColossus(battle: Battle, side: 0 | 1, giant: number): void {
  keepShare(battle.teams[side], () => throwOutPilots(battle, side, giant));
}

function formColossi(battle: Battle, side: 0 | 1): void {
  keepShare(battle.teams[side], () => mergePilots(battle, side));
}

/** Takes health; true when the fighter fell by it. */
function wound(team: Team, i: number, amount: number): boolean {
  const before = team.hp[i] ?? 0;
  team.hp[i] = Math.max(0, before - amount);
  // Whoever was down already doesn't fall again, so each fall is reported once; a blow of exactly
  // the health left does fell.
  if (before <= 0 || before > amount) return false;
  team.fallen = true;
  return true;
}

/** Strikes several at once; broken Colossi leave their pilots behind. */
function strikeAll(battle: Battle, side: 0 | 1, targets: readonly number[], share: number): number[] {
  const team = battle.teams[side];
  const h: number[] = [];
  const broken: number[] = [];
  for (const i of targets) {
    // At least 1, but never more than is left: a share of 0.25 of 200 takes 50, or 30 from
    // somebody who has only 30.
    const amount = Math.min(team.hp[i] ?? 0, Math.max(1, Math.round((team.max[i] ?? 0) * share)));
    h.push(amount);
    if (wound(team, i, amount) && isColossus(team.f[i])) broken.push(i);
  }
  for (const giant of broken) breakColossus(battle, side, giant);
  // One amount for each target in the same order, as the entry's `p` and `h` must match.
  return h;
}

function living(team: Team): number[] {
  const list: number[] = [];
  for (let i = 0; i < team.hp.length; i++) if ((team.hp[i] ?? 0) > 0) list.push(i);
  return list;
}

function mostDangerous(team: Team, n: number): number[] {
  // Attack per second of rest: 30 every 2 seconds (15) is worse to face than 10 every second.
  // Equals go by place, which keeps the choice repeatable.
  const danger = (i: number) => (team.f[i]?.atk ?? 0) / (team.f[i]?.cd ?? 1);
  return living(team)
    .sort((a, b) => danger(b) - danger(a) || a - b)
    .slice(0, n);
}

function playMove(battle: Battle, side: 0 | 1, id: string, move: WarMove): void {
  const own = battle.teams[side];
  const entry: TimelineEntry = { t: battle.time, side, a: 0, b: 0, dmg: 0, crit: false, mv: id, p: [], h: [] };
  // Recorded first: a Colossus it breaks comes after it.
  battle.timeline.push(entry);
  if (move.fx === 'hurt') {
    const foes = battle.teams[other(side)];
    // Without a number, or with 0, the move strikes everybody who stands.
    entry.p = move.n ? mostDangerous(foes, move.n) : living(foes);
    entry.h = strikeAll(battle, other(side), entry.p, move.v);
  } else if (move.fx === 'heal') {
    entry.p = living(own);
    entry.h = entry.p.map((i) => {
      const max = own.max[i] ?? 0;
      const health = own.hp[i] ?? 0;
      const gain = healAmount(max * move.v, health, max);
      own.hp[i] = health + gain;
      return gain;
    });
  } else {
    const until = battle.time + (move.dur ?? 0);
    // A new spell replaces the one that still holds; the two don't add up.
    if (move.fx === 'atk') own.blows = { mul: 1 + move.v, until };
    else own.taken = { mul: 1 - move.v, until };
  }
}

function triggered(battle: Battle, side: 0 | 1, trig: string, first: boolean): boolean {
  const team = battle.teams[side];
  if (trig === 'open') return first;
  // Any trigger but `open` and `fall` waits until the side has less than half of its total.
  return trig === 'fall' ? team.fallen : healthOf(team) < team.total / 2;
}

function playMoves(battle: Battle, first: boolean): void {
  // Keeps the moves that still wait. They are tried in order on the current state, so one move can
  // bring about the trigger of a later one in the same pass. An unknown id is dropped.
  battle.moves = battle.moves.filter(({ s, id }) => {
    const move = WAR_MOVES[id];
    if (!move) return false;
    if (!triggered(battle, s, move.trig, first)) return move.trig !== 'open';
    playMove(battle, s, id, move);
    return false;
  });
}

function workEngines(battle: Battle): void {
  const [attackers, defenders] = battle.teams;
  for (const { k, fx, at, v, dur } of battle.engines) {
    const entry: TimelineEntry = { t: battle.time, side: 0, a: 0, b: 0, dmg: 0, crit: false, en: k, p: [], h: [] };
    battle.timeline.push(entry);
    const until = battle.time + (dur ?? 0);
    if (fx === 'hurt') {
      // An earlier engine may have felled some of the chosen, so only those who still stand are
      // struck and recorded.
      entry.p = (at ?? []).filter((i) => (defenders.hp[i] ?? 0) > 0);
      entry.h = strikeAll(battle, 1, entry.p, v);
    } else if (fx === 'breach') defenders.breach = { mul: 1 + v, until };
    else attackers.taken = { mul: 1 - v, until };
  }
}

/**
 * False when nobody needs healing or it would do no good; the healer then strikes instead.
 */
function tryHeal(battle: Battle, side: 0 | 1, actor: number): boolean {
  const own = battle.teams[side];
  const target = woundedNear(battle, own, actor);
  return target >= 0 && heal(battle, side, actor, target, (own.f[actor]?.atk ?? 0) * DAMAGE_SCALE * HEAL_MUL);
}

function chooseTarget(battle: Battle, foes: Team): number {
  const list = living(foes);
  // The first draw decides between the weakest and a random foe, and only the random choice takes
  // a second one. An empty list gives -1.
  if (battle.draw() >= WEAKEST_CHANCE) return list[Math.floor(battle.draw() * list.length)] ?? -1;
  return list.reduce((best, i) => ((foes.hp[i] ?? 0) < (foes.hp[best] ?? 0) ? i : best), list[0] ?? -1);
}

function attack(battle: Battle, side: 0 | 1, actor: number): void {
  const own = battle.teams[side];
  const foes = battle.teams[other(side)];
  const fighter = own.f[actor];
  const target = chooseTarget(battle, foes);
  if (!fighter || target < 0) return;
  const giant = isColossus(fighter);
  const crit = strikesDouble(battle, fighter);
  // An attack of 100 with a draw of 0.5 makes 100 * 1 * 0.6 = 60, or 120 when it strikes double.
  // It is rolled once and shared by all blows of this attack.
  let roll = fighter.atk * (0.85 + 0.3 * battle.draw()) * (crit ? 2 : 1) * DAMAGE_SCALE;
  // The roles were worked out for those who came, so a Colossus behind them gets no cheer.
  if (battle.support && actor < own.count) roll *= buffFactor(own.roles, own.hp, actor);
  roll *= factor(own.blows, battle.time);
  const exposed = factor(foes.taken, battle.time) * factor(foes.breach, battle.time);
  const blow = (i: number, share: number, critical: boolean) => {
    const ward = battle.support && i < foes.count ? wardFactor(foes.roles, foes.hp, i) : 1;
    // Unlike the amounts of moves and engines, this may be more than the health that the target
    // has left.
    const dmg = Math.max(1, Math.round(roll * ward * share * exposed));
    const fell = wound(foes, i, dmg);
    battle.timeline.push({ t: battle.time, side, a: actor, b: i, dmg, crit: critical });
    // Comes after the push, so that the timeline shows the blow before the pilots are thrown out.
    if (fell && battle.colossi && isColossus(foes.f[i])) breakColossus(battle, other(side), i);
  };
  blow(target, 1, crit);
  const more = (fighter.cleave ?? 1) - 1;
  if (more > 0) {
    // Listed after the first blow, so pilots whom it threw out of a Colossus can be struck too. A
    // cleave of 3 means two more targets.
    for (const i of living(foes)
      .filter((i) => i !== target)
      .slice(0, more)) {
      blow(i, 1, crit);
    }
  }
  if (!giant) return;
  for (const i of cleaveTargets(foes.f.length, target, (i) => (foes.hp[i] ?? 0) > 0)) {
    blow(i, COLOSSUS_STATS.splash, false);
  }
}

/** Engines and moves come before the blow; false when they ended the fight or felled the actor. */
function playCards(battle: Battle, side: 0 | 1, actor: number): boolean {
  const first = !battle.started;
  battle.started = true;
  if (first) workEngines(battle);
  playMoves(battle, first);
  return stands(battle.teams[0]) && stands(battle.teams[1]) && (battle.teams[side].hp[actor] ?? 0) > 0;
}

/** Whoever has been felled by a move doesn't strike any more. */
function turn(battle: Battle, side: 0 | 1, actor: number): true {
  // No rest is needed here: either the actor is down or the fight is over, and fightOut notices
  // both by itself.
  if (!playCards(battle, side, actor)) return true;
  if (!tryHeal(battle, side, actor)) attack(battle, side, actor);
  rest(battle, battle.teams[side], actor);
  return true;
}

const COURSE: Course<Battle> = {
  undecided: ({ teams: [first, second] }) => stands(first) && stands(second),
  merge: formColossi,
  turn,
};

/** The longest that two parties fight, in seconds. */
export const FIGHT_S = 90;

export function twoTeamBattle(
  draw: () => number,
  ours: readonly Fighter[],
  theirs: readonly Fighter[],
  limit = FIGHT_S,
  moves: readonly BattleMove[] = [],
  engines: readonly EngineEffect[] = [],
): TwoTeamResult {
  const teams: [Team, Team] = [newTeam(ours), newTeam(theirs)];
  const colossi = anyColossusPilot(ours, theirs);
  const support = anySupport(teams[0].roles, teams[1].roles);
  const battle: Battle = {
    draw,
    time: 0,
    support,
    colossi,
    started: false,
    teams,
    moves: [...moves],
    engines,
    timeline: [],
  };
  // Everybody first acts at a random moment within his own pause, so the sides don't strike all at
  // once.
  for (const team of teams) team.next = team.f.map((f) => draw() * f.cd);
  fightOut(battle, limit, COURSE);
  // Must come before the winner is worked out, as healthShare looks only at the places of those
  // who came.
  if (colossi) for (const team of teams) splitColossi(team.f, team.count, team.hp);
  // When time runs out, the greater share of starting health wins, not the greater sum: 300 of 500
  // beats 500 of 1000. A tie goes to our side.
  const won = !stands(teams[1]) || (stands(teams[0]) && healthShare(teams[0]) >= healthShare(teams[1]));
  return { timeline: battle.timeline, won, hp: [teams[0].hp, teams[1].hp] };
}
