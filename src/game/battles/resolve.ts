/*
 * Fights a battle between two sides that each have a front and a back row, and reports health,
 * kills, damage and the timeline. The shared turn loop calls back into this code to merge pilots,
 * to take a turn and to ask whether the fight is still open. A turn heals or picks a row, then a
 * target, then strikes; a blow that fells somebody updates the rows, which steers the choices that
 * follow. All chance comes from one stream of draws, so adding, dropping or reordering a draw
 * changes every battle after that point. The rule version switches later rules on, and older
 * versions must keep their own sequence of draws.
 */
import { mulberry32 } from '../../core/rand';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { COLOSSUS_STATS, HEAL_MUL } from '../../core/tables/tuning';
import type { FieldBattleInput, FieldBattleResult, FieldFighter, FieldSide } from '../../core/types/battle';
import {
  anyColossusPilot,
  anySupport,
  buffFactor,
  cleaveTargets,
  effectiveAtk,
  isColossus,
  maxOf,
  other,
  splitColossi,
  supportRoles,
  wardFactor,
} from './battlefns';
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

/**
 * Battles in the open field: a front row that shields a back row, a tactic and a focus for each side.
 * The same input gives the same battle on every device, so replays need no more than the input.
 */

type AttackKind = 'melee' | 'ranged' | 'magic';

/**
 * Each tactic beats the one it maps to, in a circle, so at most one side has the edge.
 */
export const TACTIC_BEATS: Readonly<Record<string, string>> = { charge: 'flank', wall: 'charge', flank: 'wall' };
const seededRng = mulberry32;

const DAMAGE_SCALE = 0.35;
const CHARGE_TIME = 15;
const LUCK = 0.17;
const STONE_LOW = 0.12;
const HOLD_COVER = 0.05;
/** What the texts of tactics and aims tell: seconds of a charge, percent of health and of cover. */
export const STANCE_WORDS = { s: CHARGE_TIME, low: 100 * STONE_LOW, cover: 100 * HOLD_COVER } as const;
const FOCUS_CHANCE = 0.7;
const WEAKEST_CHANCE = 0.55;
const CHAIN = 0.35;
/**
 * Real rows are 0 and 1, so -1 can't be mistaken for one.
 */
const ANY_ROW = -1;
/** In the field luck helps everybody a little. */
const LEAST_CRIT = 0.05;

/**
 * Bolts and rockets count as magic too: they reach any row and jump to a neighbour of the target.
 */
function fieldAttackKind(cls: string): AttackKind {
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
  // Damage per second times health, under a root, so that neither counts alone. An effective
  // attack of 60 with a cooldown of 1 and 600 health gives the root of 36000, about 190; a magic
  // class gets about 199.
  let sum = 0;
  for (const f of list) {
    const weight = fieldAttackKind(f.cls) === 'magic' ? 1.1 : 1;
    sum += Math.sqrt(((effectiveAtk(f) * weight) / f.cd) * f.hp);
  }
  return Math.round(sum);
}

/**
 * The lists run parallel by fighter index. Colossi are appended behind the first `count` places,
 * so whatever adds a fighter must extend each list.
 */
interface Team extends Crowd<FieldFighter> {
  row: number[];
  kind: AttackKind[];
  kills: number[];
  dealt: number[];
  /**
   * Living fighters in row 0. It has to follow each fall, merge, break and opened gate, because it
   * decides when the back row can be reached.
   */
  front: number;
  standing: number;
  /**
   * When the front first emptied: 0 for a side that began without one, null while it has held.
   */
  broke: number | null;
  gateFallen: boolean;
  tac: string;
  focus: string;
  power: number;
  edge: boolean;
}

interface Battle extends Melee<Team> {
  /**
   * Rule version: 2 brings focus, gate and structures, 3 lets the stone wait, 4 adds luck and the
   * focus on the weak.
   */
  v: number;
  stoneFallen: boolean;
}

function newTeam(side: FieldSide, v: number, luck: number, copy: boolean): Team {
  // Colossi join this list during the battle, so it is copied whenever there are pilots; the
  // caller's list must stay as it was.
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
 * Under the first rules the `structure` argument has no effect and marked fighters are targets
 * like the others.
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
  // An empty row returns -1 without a draw. With three candidates the weakest is hit with a chance
  // of 0.55 + 0.45 / 3 = 0.7, as the open choice may land on him too.
  if (!count || battle.draw() < WEAKEST_CHANCE) return weakest;
  let k = Math.floor(battle.draw() * count);
  for (let i = 0; i < team.f.length; i++) if (eligible(battle, team, i, row, structure) && k-- === 0) return i;
  return weakest;
}

/**
 * The highest score is chosen. The factor 1e15 outweighs any usual health, so the stone ranks
 * before the gate, and `snatch` prefers the row with fewer living defenders; health only decides
 * among equals. Within a single row the rank is the same for everyone, which leaves the weakest.
 */
function focusScore(battle: Battle, team: Team, i: number, focus: string): number {
  const fighter = team.f[i];
  const health = team.hp[i] ?? 0;
  if (!fighter) return Number.NEGATIVE_INFINITY;
  if (focus === 'stone') return (fighter.st ?? 0) * 1e15 - health;
  if (focus === 'strong') return fighter.atk / fighter.cd;
  if (focus === 'healer') return team.roles[i] ? -health : Number.NEGATIVE_INFINITY;
  if (focus !== 'snatch') return -health;
  let rank = 0;
  for (let j = 0; j < team.f.length; j++) {
    if (team.row[j] === team.row[i] && alive(team, j) && !isStructure(battle, team, j)) rank++;
  }
  return -rank * 1e15 - health;
}

/** Before the walls are nearly down, those who were sent for the stone still mind its defenders. */
function stoneCanWait(battle: Battle, team: Team, row: number): boolean {
  if (battle.v < 3) return false;
  let defenders = false;
  for (let i = 0; i < team.f.length; i++) {
    // One structure at or below 12% of its full health ends the waiting: a stone of 400 is
    // finished off from 48 down.
    if (eligible(battle, team, i, row, true) && (team.hp[i] ?? 0) <= STONE_LOW * (team.max[i] ?? 0)) return false;
    defenders ||= eligible(battle, team, i, row, false);
  }
  return defenders;
}

function focusChoice(battle: Battle, team: Team, row: number, focus: string): number {
  // -1 means no special wish, and the caller falls back on the plain choice. These cases leave
  // before the draw, so they use up no random number.
  if (!focus || focus === 'hold' || (focus === 'weak' && battle.v < 4)) return -1;
  if (battle.draw() >= FOCUS_CHANCE) return -1;
  if (focus === 'stone' && stoneCanWait(battle, team, row)) return -1;
  let best = Number.NEGATIVE_INFINITY;
  let found = -1;
  for (let i = 0; i < team.f.length; i++) {
    if (!eligible(battle, team, i, row, focus === 'stone')) continue;
    const score = focusScore(battle, team, i, focus);
    // Strictly greater, so the first of equals wins and a score of minus infinity is never picked:
    // without a healer in reach, `healer` finds nobody.
    if (score > best) {
      best = score;
      found = i;
    }
  }
  return found;
}

function chooseIn(battle: Battle, foes: Team, row: number, focus: string): number {
  // From version 2 the focus goes first, then living fighters, and structures only when the row
  // holds nobody else.
  if (battle.v < 2) return plainChoice(battle, foes, row, false);
  const wanted = focusChoice(battle, foes, row, focus);
  if (wanted >= 0) return wanted;
  const fighter = plainChoice(battle, foes, row, false);
  return fighter >= 0 ? fighter : plainChoice(battle, foes, row, true);
}

/**
 * Melee fighters are held up by the front as long as one stands there, save for a quarter of a
 * flanking side's blows. Only ranged and flanking fighters draw here.
 */
function wantedRow(battle: Battle, own: Team, foes: Team, kind: AttackKind): number {
  if (kind === 'magic') return ANY_ROW;
  if (foes.front <= 0) return 1;
  if (kind === 'ranged') return battle.draw() < 0.7 ? 0 : 1;
  return own.tac === 'flank' && battle.draw() < 0.25 ? 1 : 0;
}

/** How much of a blow reaches fighter i. */
function targetFactor(battle: Battle, foes: Team, i: number): number {
  // A wall and a hold multiply in the front row: 0.9 * 0.95 lets 0.855 of the blow through.
  // Colossi sit at or beyond `count` and get no ward.
  let factor = 1;
  if (foes.row[i] === 0) {
    if (foes.tac === 'wall') factor *= 0.9;
    if (battle.v >= 2 && foes.focus === 'hold' && !isStructure(battle, foes, i)) factor *= 1 - HOLD_COVER;
  }
  return battle.support && i < foes.count ? factor * wardFactor(foes.roles, foes.hp, i) : factor;
}

function breakColossus(battle: Battle, side: 0 | 1, giant: number): void {
  const team = battle.teams[side];
  const pilots = throwOutPilots(battle, side, giant);
  for (const p of pilots) {
    const pilot = team.f[p];
    // A pilot inside the Colossus was passed over when the gate opened, so he takes his proper row
    // now.
    if (battle.v >= 2 && pilot?.bh && team.gateFallen) team.row[p] = fieldLine(pilot.cls);
    if (team.row[p] === 0) team.front++;
  }
  team.standing += pilots.length;
}

/** The held-back defenders step to their places. */
function openGate(team: Team): void {
  team.gateFallen = true;
  for (let i = 0; i < team.f.length; i++) {
    const fighter = team.f[i];
    // The fallen are skipped, or they would be counted into the front again.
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
  // Order matters here. Pilots thrown out into the front keep it from counting as broken, so they
  // come before that check; the gate opens after it, so its fall is recorded even if defenders
  // step in at once.
  if (isColossus(team.f[i])) breakColossus(battle, side, i);
  if (wasFront && team.front === 0 && team.broke === null) team.broke = battle.time;
  if (battle.v < 2) return;
  if (team.f[i]?.st === 2) battle.stoneFallen = true;
  if (team.f[i]?.st === 1) openGate(team);
}

/**
 * The tally counts only health really lost, while the timeline keeps the full blow: 50 damage
 * against 10 health credits 10 but records 50. A target already down yields no second kill.
 */
function hit(battle: Battle, side: 0 | 1, actor: number, target: number, dmg: number, crit: boolean): void {
  const own = battle.teams[side];
  const foes = battle.teams[other(side)];
  const before = foes.hp[target] ?? 0;
  const lost = Math.min(before, dmg);
  foes.hp[target] = before - lost;
  own.dealt[actor] = (own.dealt[actor] ?? 0) + lost;
  battle.timeline.push({ t: battle.time, side, a: actor, b: target, dmg, crit });
  if (before <= 0 || before - lost > 0) return;
  own.kills[actor] = (own.kills[actor] ?? 0) + 1;
  fall(battle, other(side), target);
}

function tacticFactor(battle: Battle, own: Team, foes: Team): number {
  let factor = 1;
  if (own.tac === 'charge') factor = battle.time < CHARGE_TIME ? 1.08 : 0.98;
  else if (own.tac === 'wall') factor = 0.97;
  if (own.edge) factor *= 1.04;
  return foes.edge ? factor * 0.98 : factor;
}

function nearestInRow(battle: Battle, foes: Team, target: number, row: number): number {
  for (let d = 1; d < foes.f.length; d++) {
    // The lower index is tried first at equal distance. Places outside the list count as not
    // alive, so the ends need no check.
    for (const i of [target - d, target + d]) {
      if (alive(foes, i) && foes.row[i] === row && !isStructure(battle, foes, i)) return i;
    }
  }
  return -1;
}

function strike(battle: Battle, side: 0 | 1, actor: number, target: number): void {
  const own = battle.teams[side];
  const foes = battle.teams[other(side)];
  const fighter = own.f[actor];
  if (!fighter) return;
  const giant = isColossus(fighter);
  const crit = strikesDouble(battle, fighter, LEAST_CRIT);
  // One roll serves the main target and the neighbours. With an attack of 60, a middling roll and
  // no bonuses it gives 60 * 0.35 = 21, doubled 42, and 19 against the front of a wall.
  let roll = (0.85 + 0.3 * battle.draw()) * (crit ? 2 : 1) * DAMAGE_SCALE * own.power * tacticFactor(battle, own, foes);
  if (battle.support && !giant) roll *= buffFactor(own.roles, own.hp, actor);
  const damage = (i: number, share: number) =>
    Math.max(1, Math.round(fighter.atk * roll * share * targetFactor(battle, foes, i)));
  // The main blow is settled completely, falls included, before neighbours are sought. Defenders
  // who step out of a fallen gate can therefore be caught by the same strike.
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

/**
 * False sends the actor on to strike instead. Structures are not mended, and the amount depends on
 * attack and power, with no roll or tactic in it.
 */
function tryHeal(battle: Battle, side: 0 | 1, actor: number): boolean {
  const own = battle.teams[side];
  const target = woundedNear(battle, own, actor);
  if (target < 0 || isStructure(battle, own, target)) return false;
  return heal(battle, side, actor, target, (own.f[actor]?.atk ?? 0) * DAMAGE_SCALE * HEAL_MUL * own.power);
}

function formColossi(battle: Battle, side: 0 | 1): void {
  const team = battle.teams[side];
  for (const group of mergePilots(battle, side)) {
    // Pilots leave the front and one Colossus enters it. Five pilots become one fighter, so
    // `standing` drops by four.
    for (const p of group) if (team.row[p] === 0) team.front--;
    team.row.push(0);
    team.kind.push('melee');
    team.kills.push(0);
    team.dealt.push(0);
    team.front++;
    team.standing -= group.length - 1;
  }
}

function firstActions(battle: Battle, team: Team): void {
  for (let i = 0; i < team.f.length; i++) {
    if (isStructure(battle, team, i)) {
      // A structure never gets its turn, and it takes no draw for a wait.
      team.next.push(Number.POSITIVE_INFINITY);
      continue;
    }
    const wait = battle.draw() * (team.f[i]?.cd ?? 1);
    // Waits are spread over one cooldown so that fighters don't all act at once; a charging front
    // row waits half as long.
    team.next.push(team.tac === 'charge' && team.row[i] === 0 ? wait * 0.5 : wait);
  }
}

/** One turn; false when nobody is left to strike. */
function turn(battle: Battle, side: 0 | 1, actor: number): boolean {
  const own = battle.teams[side];
  const foes = battle.teams[other(side)];
  if (!tryHeal(battle, side, actor)) {
    const row = wantedRow(battle, own, foes, own.kind[actor] ?? 'melee');
    let target = chooseIn(battle, foes, row, own.focus);
    // The wanted row may be empty, for instance when a ranged fighter aims behind a side that has
    // only a front.
    if (target < 0 && row !== ANY_ROW) target = chooseIn(battle, foes, ANY_ROW, own.focus);
    if (target < 0) return false;
    strike(battle, side, actor, target);
  }
  rest(battle, own, actor);
  return true;
}

const COURSE: Course<Battle> = {
  undecided: ({ teams: [first, second], stoneFallen }) => first.standing > 0 && second.standing > 0 && !stoneFallen,
  merge: formColossi,
  turn,
};

export function fieldBattle(draw: () => number, a: FieldSide, b: FieldSide, maxT = 150, v = 1): FieldBattleResult {
  // Luck is drawn before anything else, and only from version 4. It lies between about 0.84 and
  // 1.19; one side gets it and the other its inverse, so a draw of 0.5 favours nobody.
  const luck = Math.exp(v >= 4 ? LUCK * (2 * draw() - 1) : 0);
  const colossi = anyColossusPilot(a.f, b.f);
  const teams: [Team, Team] = [newTeam(a, v, luck, colossi), newTeam(b, v, 1 / luck, colossi)];
  const [first, second] = teams;
  first.edge = TACTIC_BEATS[a.tac] === b.tac;
  second.edge = TACTIC_BEATS[b.tac] === a.tac;
  const support = anySupport(first.roles, second.roles);
  const battle: Battle = { draw, v, time: 0, support, colossi, stoneFallen: false, teams, timeline: [] };
  firstActions(battle, first);
  firstActions(battle, second);
  fightOut(battle, maxT, COURSE);
  // Health and deeds of Colossi go back to their pilots before the winner is judged.
  if (colossi) for (const team of teams) splitColossi(team.f, team.count, team.hp, team.kills, team.dealt);
  // The first side wins once nobody of the second stands; otherwise it needs survivors and at
  // least an equal share of health, so a tie is its win.
  const won = second.standing <= 0 || (first.standing > 0 && healthShare(first) >= healthShare(second));
  return {
    timeline: battle.timeline,
    won,
    hp: [first.hp, second.hp],
    kills: [first.kills, second.kills],
    dealt: [first.dealt, second.dealt],
    broke: [first.broke, second.broke],
    end: battle.time,
    luck,
  };
}

export function resolveField(input: FieldBattleInput): FieldBattleResult {
  // Without `maxT` or `v` in the input, the defaults of 150 and the first rules apply.
  return fieldBattle(seededRng(input.seed), input.a, input.b, input.maxT, input.v);
}
