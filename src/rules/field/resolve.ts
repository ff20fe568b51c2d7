/*
 * Simulates a fight between two teams as a chain of timed actions. fieldBattle sets up both teams,
 * then repeatedly takes the fighter whose next action is earliest and lets it heal or strike,
 * until a side has fallen, time is up or a key structure breaks. Chosen targets flow through
 * strike, hit and fall, which keep the health, row and standing counts in step and write the
 * timeline. All randomness comes from one draw function, so the number and order of draws are part
 * of the result. The version v switches rules on, and older versions must keep drawing as they do.
 */
import { CLASS_BY_ID } from '../../core/classes';
import { mulberry32 } from '../../core/rand';
import { COLOSSUS_STATS, HEAL_MUL } from '../../core/tuning';
import type {
  FieldBattleInput,
  FieldBattleResult,
  FieldFighter,
  FieldSide,
  TimelineEntry,
} from '../../core/types/battle';
import {
  anyColossusPilot,
  anySupport,
  buffFactor,
  cleaveTargets,
  colossusGroups,
  colossusHp,
  effectiveAtk,
  healAmount,
  healTarget,
  isColossus,
  maxOf,
  mergeColossus,
  pilotHp,
  type RoleList,
  splitColossi,
  supportRoles,
  unmechPilot,
  wardFactor,
} from './battlefns';

/**
 * Battles in the open field: a front row that shields a back row, a tactic and a focus for each side.
 * The same input gives the same battle on every device, so replays need no more than the input.
 */

export type AttackKind = 'melee' | 'ranged' | 'magic';

/**
 * The key beats the value: charge beats flank, wall beats charge and flank beats wall.
 */
export const TACTIC_BEATS: Readonly<Record<string, string>> = { charge: 'flank', wall: 'charge', flank: 'wall' };
export const seededRng = mulberry32;

const DAMAGE_SCALE = 0.35;
const CHARGE_TIME = 15;
const MERGE_TIME = 4;
/**
 * Used as an exponent from version 4 on. At the extremes one side's power is multiplied by about
 * 1.19 and the other's by about 0.84.
 */
const LUCK = 0.17;
const STONE_LOW = 0.12;
const FOCUS_CHANCE = 0.7;
const WEAKEST_CHANCE = 0.55;
const CHAIN = 0.35;
const ANY_ROW = -1;

/**
 * Classes without an attack entry count as melee.
 */
export function fieldAttackKind(cls: string): AttackKind {
  const attack = CLASS_BY_ID[cls]?.attack;
  if (attack === 'bolt' || attack === 'rocket' || attack === 'magic') return 'magic';
  return attack === 'ranged' ? 'ranged' : 'melee';
}

/** The row a class fights in: 0 in front, 1 behind. */
export function fieldLine(cls: string): 0 | 1 {
  return CLASS_BY_ID[cls]?.attack === 'melee' ? 0 : 1;
}

/** The power score of a team. */
export function fieldPower(list: readonly FieldFighter[]): number {
  let sum = 0;
  for (const f of list) {
    const weight = fieldAttackKind(f.cls) === 'magic' ? 1.1 : 1;
    // Damage per second times health, under a root. Effective attack 20, cooldown 2 and health
    // 1000 give 100; a magic fighter with the same numbers gives about 105.
    sum += Math.sqrt(((effectiveAtk(f) * weight) / f.cd) * f.hp);
  }
  return Math.round(sum);
}

/**
 * The arrays share one index per fighter, and timeline entries refer to it. An index must stay
 * valid for the whole battle, so fighters are never removed; they drop to 0 health.
 */
interface Team {
  f: FieldFighter[];
  /** How many of them came to the battle; Colossi stand behind them. */
  count: number;
  hp: number[];
  max: number[];
  row: number[];
  kind: AttackKind[];
  next: number[];
  kills: number[];
  dealt: number[];
  roles: RoleList;
  /**
   * Counts the front-row fighters still up. Every change of row or fall has to adjust it, since
   * wantedRow trusts it.
   */
  front: number;
  standing: number;
  /**
   * The moment the front row first emptied: 0 if there was none at the start, null while it has
   * held.
   */
  broke: number | null;
  gateFallen: boolean;
  tac: string;
  focus: string;
  power: number;
  edge: boolean;
}

interface Battle {
  draw: () => number;
  v: number;
  time: number;
  support: boolean;
  stoneFallen: boolean;
  teams: [Team, Team];
  timeline: TimelineEntry[];
}

function newTeam(side: FieldSide, v: number, luck: number, copy: boolean): Team {
  // Merging and breaking Colossi write to this list, so it is copied then to leave the caller's
  // input intact for replays.
  const f = copy ? [...side.f] : side.f;
  const row: number[] = f.map((x) => (v >= 2 && x.bh ? 1 : fieldLine(x.cls)));
  const front = row.filter((r) => r === 0).length;
  return {
    f,
    count: f.length,
    hp: f.map((x) => x.hp),
    max: f.map(maxOf),
    row,
    kind: f.map((x) => fieldAttackKind(x.cls)),
    next: [],
    kills: f.map(() => 0),
    dealt: f.map(() => 0),
    roles: supportRoles(f),
    front,
    standing: f.length,
    broke: front === 0 ? 0 : null,
    gateFallen: false,
    tac: side.tac,
    focus: side.focus ?? '',
    power: (1 + (side.boost ?? 0)) * luck,
    edge: false,
  };
}

const isStructure = (battle: Battle, team: Team, i: number): boolean => battle.v >= 2 && !!team.f[i]?.st;
const alive = (team: Team, i: number): boolean => (team.hp[i] ?? 0) > 0;

/**
 * From version 2 on, structures and fighters are chosen in separate passes, and the structure flag
 * says which are wanted.
 */
function eligible(battle: Battle, team: Team, i: number, row: number, structure: boolean): boolean {
  if (!alive(team, i) || (row !== ANY_ROW && team.row[i] !== row)) return false;
  return battle.v < 2 || isStructure(battle, team, i) === structure;
}

/** Most often the weakest, else anyone. */
function plainChoice(battle: Battle, team: Team, row: number, structure: boolean): number {
  let count = 0;
  let weakest = -1;
  for (let i = 0; i < team.f.length; i++) {
    if (!eligible(battle, team, i, row, structure)) continue;
    count++;
    if (weakest < 0 || (team.hp[i] ?? 0) < (team.hp[weakest] ?? 0)) weakest = i;
  }
  // An empty choice returns -1 without a draw. Otherwise the weakest is taken at 55%, and the
  // random pick may also land on it: with four candidates its chance is 0.55 + 0.45 / 4, about
  // 66%.
  if (!count || battle.draw() < WEAKEST_CHANCE) return weakest;
  let k = Math.floor(battle.draw() * count);
  for (let i = 0; i < team.f.length; i++) if (eligible(battle, team, i, row, structure) && k-- === 0) return i;
  return weakest;
}

function focusScore(battle: Battle, team: Team, i: number, focus: string): number {
  const fighter = team.f[i];
  const health = team.hp[i] ?? 0;
  if (!fighter) return Number.NEGATIVE_INFINITY;
  // The factor 1e15 puts the structure's rank above any realistic health, so health decides
  // between equal ranks alone.
  if (focus === 'stone') return (fighter.st ?? 0) * 1e15 - health;
  if (focus === 'strong') return fighter.atk / fighter.cd;
  // Negative infinity can't beat the starting best in focusChoice, so fighters without a support
  // role are never picked.
  if (focus === 'healer') return team.roles[i] ? -health : Number.NEGATIVE_INFINITY;
  if (focus !== 'snatch') return -health;
  let rank = 0;
  for (let j = 0; j < team.f.length; j++) {
    if (team.row[j] === team.row[i] && alive(team, j) && !isStructure(battle, team, j)) rank++;
  }
  // Prefers the row with the fewest living fighters, then the weakest within it.
  return -rank * 1e15 - health;
}

/** Before the walls are nearly down, those who were sent for the stone still mind its defenders. */
function stoneCanWait(battle: Battle, team: Team, row: number): boolean {
  if (battle.v < 3) return false;
  let defenders = false;
  for (let i = 0; i < team.f.length; i++) {
    // A structure with 1000 maximum health stops waiting at 120 or less, even if defenders remain.
    if (eligible(battle, team, i, row, true) && (team.hp[i] ?? 0) <= STONE_LOW * (team.max[i] ?? 0)) return false;
    defenders ||= eligible(battle, team, i, row, false);
  }
  return defenders;
}

function focusChoice(battle: Battle, team: Team, row: number, focus: string): number {
  if (!focus || focus === 'hold' || (focus === 'weak' && battle.v < 4)) return -1;
  // The early returns above use no draw. Here 30% of the choices drop the focus and go to
  // plainChoice.
  if (battle.draw() >= FOCUS_CHANCE) return -1;
  if (focus === 'stone' && stoneCanWait(battle, team, row)) return -1;
  let best = Number.NEGATIVE_INFINITY;
  let found = -1;
  for (let i = 0; i < team.f.length; i++) {
    if (!eligible(battle, team, i, row, focus === 'stone')) continue;
    const score = focusScore(battle, team, i, focus);
    if (score > best) {
      best = score;
      found = i;
    }
  }
  return found;
}

function chooseIn(battle: Battle, foes: Team, row: number, focus: string): number {
  if (battle.v < 2) return plainChoice(battle, foes, row, false);
  const wanted = focusChoice(battle, foes, row, focus);
  if (wanted >= 0) return wanted;
  const fighter = plainChoice(battle, foes, row, false);
  // Structures are struck without a stone focus once no ordinary fighter is left in the row.
  return fighter >= 0 ? fighter : plainChoice(battle, foes, row, true);
}

function wantedRow(battle: Battle, own: Team, foes: Team, kind: AttackKind): number {
  if (kind === 'magic') return ANY_ROW;
  // A fallen front opens the back row to melee and ranged fighters without a draw.
  if (foes.front <= 0) return 1;
  if (kind === 'ranged') return battle.draw() < 0.7 ? 0 : 1;
  return own.tac === 'flank' && battle.draw() < 0.25 ? 1 : 0;
}

/** How much of a blow reaches fighter i. */
function targetFactor(battle: Battle, foes: Team, i: number): number {
  let factor = 1;
  if (foes.row[i] === 0) {
    if (foes.tac === 'wall') factor *= 0.9;
    // Wall and hold stack: 0.9 times 0.95 lets 85.5% of a blow through to a front-row fighter.
    if (battle.v >= 2 && foes.focus === 'hold' && !isStructure(battle, foes, i)) factor *= 0.95;
  }
  // Colossi are appended from index count on and have no entry in roles, so wards skip them.
  return battle.support && i < foes.count ? factor * wardFactor(foes.roles, foes.hp, i) : factor;
}

function breakColossus(battle: Battle, side: 0 | 1, giant: number): void {
  const team = battle.teams[side];
  const pilots = team.f[giant]?.kp ?? [];
  const health: number[] = [];
  for (const p of pilots) {
    const pilot = team.f[p];
    if (!pilot) continue;
    const hp = pilotHp(pilot);
    team.hp[p] = hp;
    health.push(hp);
    team.f[p] = unmechPilot(pilot);
    team.next[p] = battle.time + 0.5 * pilot.cd;
    // openGate passes over merged pilots because their health is 0, so a gate that fell meanwhile
    // is made good here.
    if (battle.v >= 2 && pilot.bh && team.gateFallen) team.row[p] = fieldLine(pilot.cls);
    if (team.row[p] === 0) team.front++;
  }
  // fall has already taken the giant off the count, so the pilots are added in full.
  team.standing += pilots.length;
  battle.timeline.push({
    t: battle.time,
    side,
    a: pilots[0] ?? 0,
    b: giant,
    dmg: 0,
    crit: false,
    ko: 2,
    p: [...pilots],
    h: health,
  });
}

/** The held-back defenders step to their places. */
function openGate(team: Team): void {
  team.gateFallen = true;
  for (let i = 0; i < team.f.length; i++) {
    const fighter = team.f[i];
    if (!fighter?.bh || team.row[i] !== 1 || !alive(team, i)) continue;
    team.row[i] = fieldLine(fighter.cls);
    if (team.row[i] === 0) team.front++;
  }
}

function fall(battle: Battle, side: 0 | 1, i: number): void {
  const team = battle.teams[side];
  team.standing--;
  const wasFront = team.row[i] === 0;
  if (wasFront) team.front--;
  // Pilots must be back before the front is tested: if one lands in the front row, the row hasn't
  // broken.
  if (isColossus(team.f[i])) breakColossus(battle, side, i);
  if (wasFront && team.front === 0 && team.broke === null) team.broke = battle.time;
  if (battle.v < 2) return;
  if (team.f[i]?.st === 2) battle.stoneFallen = true;
  if (team.f[i]?.st === 1) openGate(team);
}

function hit(battle: Battle, side: 0 | 1, actor: number, target: number, dmg: number, crit: boolean): void {
  const own = battle.teams[side];
  const foes = battle.teams[side === 0 ? 1 : 0];
  const before = foes.hp[target] ?? 0;
  // Credit stops at the health that was left, while the timeline keeps the full blow: 80 damage on
  // 30 health adds 30 to dealt and shows 80.
  const lost = Math.min(before, dmg);
  foes.hp[target] = before - lost;
  own.dealt[actor] = (own.dealt[actor] ?? 0) + lost;
  battle.timeline.push({ t: battle.time, side, a: actor, b: target, dmg, crit });
  // A target that was already down gives no second kill and doesn't lower the counts again.
  if (before <= 0 || before - lost > 0) return;
  own.kills[actor] = (own.kills[actor] ?? 0) + 1;
  fall(battle, side === 0 ? 1 : 0, target);
}

function tacticFactor(battle: Battle, own: Team, foes: Team): number {
  let factor = 1;
  // Early on, a charging side that also beats the enemy's tactic strikes at 1.08 times 1.04, about
  // 1.12.
  if (own.tac === 'charge') factor = battle.time < CHARGE_TIME ? 1.08 : 0.98;
  else if (own.tac === 'wall') factor = 0.97;
  if (own.edge) factor *= 1.04;
  return foes.edge ? factor * 0.98 : factor;
}

function nearestInRow(battle: Battle, foes: Team, target: number, row: number): number {
  for (let d = 1; d < foes.f.length; d++) {
    // At equal distance the lower index wins.
    for (const i of [target - d, target + d]) {
      if (alive(foes, i) && foes.row[i] === row && !isStructure(battle, foes, i)) return i;
    }
  }
  return -1;
}

function strike(battle: Battle, side: 0 | 1, actor: number, target: number): void {
  const own = battle.teams[side];
  const foes = battle.teams[side === 0 ? 1 : 0];
  const fighter = own.f[actor];
  if (!fighter) return;
  const giant = isColossus(fighter);
  const crit = battle.draw() < (giant ? COLOSSUS_STATS.crit : (CLASS_BY_ID[fighter.cls]?.crit ?? 0.05));
  // The roll is shared by the main blow and its side hits. With attack 100, a middle roll and no
  // other factors, the blow does 35 and a magic chain 12.
  let roll = (0.85 + 0.3 * battle.draw()) * (crit ? 2 : 1) * DAMAGE_SCALE * own.power * tacticFactor(battle, own, foes);
  if (battle.support && !giant) roll *= buffFactor(own.roles, own.hp, actor);
  const damage = (i: number, share: number) =>
    Math.max(1, Math.round(fighter.atk * roll * share * targetFactor(battle, foes, i)));
  hit(battle, side, actor, target, damage(target, 1), crit);
  const row = foes.row[target] ?? 0;
  if (own.kind[actor] === 'magic') {
    const next = nearestInRow(battle, foes, target, row);
    if (next >= 0) hit(battle, side, actor, next, damage(next, CHAIN), false);
  } else if (giant) {
    const near = (i: number) => alive(foes, i) && foes.row[i] === row && !isStructure(battle, foes, i);
    for (const i of cleaveTargets(foes.f.length, target, near)) {
      hit(battle, side, actor, i, damage(i, COLOSSUS_STATS.splash), false);
    }
  }
}

function tryHeal(battle: Battle, side: 0 | 1, actor: number): boolean {
  const own = battle.teams[side];
  // Returning false makes turn go on to a strike, so a healer with nobody to heal attacks.
  if (!battle.support || own.roles[actor] !== 'heal') return false;
  const target = healTarget(own.hp, own.max, actor, own.count);
  if (target < 0 || isStructure(battle, own, target)) return false;
  const health = own.hp[target] ?? 0;
  const raw = (own.f[actor]?.atk ?? 0) * DAMAGE_SCALE * HEAL_MUL * own.power;
  const dmg = healAmount(raw, health, own.max[target] ?? health);
  if (dmg <= 0) return false;
  own.hp[target] = health + dmg;
  battle.timeline.push({ t: battle.time, side, a: actor, b: target, dmg, crit: false, heal: 1 });
  return true;
}

function formColossi(battle: Battle, side: 0 | 1): void {
  const team = battle.teams[side];
  for (const group of colossusGroups(team.f, team.hp, team.count)) {
    const giant = mergeColossus(team.f, group);
    // Must be read before the loop sets the pilots' health to 0.
    const hp = colossusHp(team.hp, group);
    const index = team.f.length;
    for (const p of group) {
      team.hp[p] = 0;
      if (team.row[p] === 0) team.front--;
    }
    team.f.push(giant);
    team.hp.push(hp);
    team.max.push(maxOf(giant));
    team.row.push(0);
    team.kind.push('melee');
    team.next.push(MERGE_TIME + 0.7);
    team.kills.push(0);
    team.dealt.push(0);
    team.front++;
    // Three pilots become one giant, so two leave the standing count.
    team.standing -= group.length - 1;
    const entry = { t: battle.time, side, a: group[0] ?? 0, b: index, dmg: 0, crit: false };
    battle.timeline.push({ ...entry, ko: 1, p: [...group], h: [hp] });
  }
}

/** Who acts next; infinity for those who never do. */
function nextActor(battle: Battle): [side: 0 | 1, actor: number, time: number] {
  let found: [0 | 1, number, number] = [0, -1, Number.POSITIVE_INFINITY];
  for (const side of [0, 1] as const) {
    const { hp, next } = battle.teams[side];
    for (let i = 0; i < hp.length; i++) {
      const time = next[i] ?? Number.POSITIVE_INFINITY;
      // The strict comparison settles ties in favour of side 0, then the lower index, which keeps
      // replays identical.
      if ((hp[i] ?? 0) > 0 && time < found[2]) found = [side, i, time];
    }
  }
  return found;
}

function firstActions(battle: Battle, team: Team): void {
  for (let i = 0; i < team.f.length; i++) {
    if (isStructure(battle, team, i)) {
      // Structures never act, and they use no draw.
      team.next.push(Number.POSITIVE_INFINITY);
      continue;
    }
    // A random part of the cooldown spreads out the first blows. Charging front-row fighters wait
    // half as long.
    const wait = battle.draw() * (team.f[i]?.cd ?? 1);
    team.next.push(team.tac === 'charge' && team.row[i] === 0 ? wait * 0.5 : wait);
  }
}

/** One turn; false when nobody is left to strike. */
function turn(battle: Battle, side: 0 | 1, actor: number): boolean {
  const own = battle.teams[side];
  const foes = battle.teams[side === 0 ? 1 : 0];
  if (!tryHeal(battle, side, actor)) {
    const row = wantedRow(battle, own, foes, own.kind[actor] ?? 'melee');
    let target = chooseIn(battle, foes, row, own.focus);
    // If the wanted row holds no target, the search widens to both rows before the battle is
    // called off.
    if (target < 0 && row !== ANY_ROW) target = chooseIn(battle, foes, ANY_ROW, own.focus);
    if (target < 0) return false;
    strike(battle, side, actor, target);
  }
  // A cooldown of 2 gives a gap between 1.8 and 2.2, counted from the scheduled time.
  own.next[actor] = (own.next[actor] ?? battle.time) + (own.f[actor]?.cd ?? 1) * (0.9 + 0.2 * battle.draw());
  return true;
}

function healthShare(team: Team): number {
  let [left, whole] = [0, 0];
  // Stops at count, so Colossi aren't added on top of their pilots.
  for (let i = 0; i < team.count; i++) {
    left += team.hp[i] ?? 0;
    whole += team.f[i]?.hp ?? 0;
  }
  return left / Math.max(1, whole);
}

export function fieldBattle(draw: () => number, a: FieldSide, b: FieldSide, maxT = 150, v = 1): FieldBattleResult {
  // This draw comes before all others; versions below 4 must not take it, or their battles would
  // change.
  const luck = v >= 4 ? LUCK * (2 * draw() - 1) : 0;
  const colossi = anyColossusPilot(a.f, b.f);
  const teams: [Team, Team] = [newTeam(a, v, Math.exp(luck), colossi), newTeam(b, v, Math.exp(-luck), colossi)];
  const [first, second] = teams;
  first.edge = TACTIC_BEATS[a.tac] === b.tac;
  second.edge = TACTIC_BEATS[b.tac] === a.tac;
  const support = anySupport(first.roles, second.roles);
  const battle: Battle = { draw, v, time: 0, support, stoneFallen: false, teams, timeline: [] };
  firstActions(battle, first);
  firstActions(battle, second);
  let merged = !colossi;
  while (battle.time < maxT && first.standing > 0 && second.standing > 0 && !battle.stoneFallen) {
    const [side, actor, time] = nextActor(battle);
    if (actor < 0) break;
    if (!merged && time >= MERGE_TIME) {
      // The clock stops at the merge and the loop starts over, because the actor just found may
      // now be inside a Colossus.
      battle.time = MERGE_TIME;
      formColossi(battle, 0);
      formColossi(battle, 1);
      merged = true;
      continue;
    }
    battle.time = time;
    if (!turn(battle, side, actor)) break;
  }
  // Has to come before the health shares are compared, since those read the original fighters
  // alone.
  if (colossi) for (const team of teams) splitColossi(team.f, team.count, team.hp, team.kills, team.dealt);
  // When both sides still stand, the larger share of health wins, and a tie goes to the first
  // side.
  const won = second.standing <= 0 || (first.standing > 0 && healthShare(first) >= healthShare(second));
  return {
    timeline: battle.timeline,
    won,
    hp: [first.hp, second.hp],
    kills: [first.kills, second.kills],
    dealt: [first.dealt, second.dealt],
    broke: [first.broke, second.broke],
    end: battle.time,
  };
}

/**
 * The seed, both sides, the time limit and the version settle the whole battle, so a replay must
 * store the version too.
 */
export function resolveField(input: FieldBattleInput): FieldBattleResult {
  return fieldBattle(seededRng(input.seed), input.a, input.b, input.maxT, input.v);
}
