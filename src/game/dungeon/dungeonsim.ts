/*
 * Simulates a team fighting its way through the rooms of a dungeon in fixed time steps, on one
 * mutable RunState. dungeonRun places the heroes and spawns the creatures of every room; each
 * dungeonStep then wakes or leaves a camp, lets heroes fight, walk or rest, lets creatures act,
 * lands hazards, restores health and pushes overlapping units apart. Units refer to each other by
 * their index in heroes and mobs, so neither list may be reordered or shortened. Chance is drawn
 * through rand(run), so adding, dropping or moving a draw changes the outcome of existing seeds.
 * runResult repeats the step until the run is done.
 */
import { dist, dist2, fastAtan2, fastCos, fastSin, TAU } from '../../core/math';
import { rand } from '../../core/rand';
import {
  DUNGEON_LV_HIT,
  DUNGEON_LV_HP,
  DUNGEON_MOBS,
  DUNGEON_STEP,
  DUNGEONS,
  type Dungeon,
  type DungeonMob,
  type DungeonRoom,
} from '../../core/tables/dungeons';
import type { RunLate, RunMember, RunResult, RunRole, RunSetup } from '../../core/types/dungeon';

/**
 * A team's way through a dungeon, camp by camp. Everything follows from the setup and its seed: the rules run it to the
 * end when the heroes set out, the viewer steps through it again.
 */

export interface DungeonRunUnit {
  hero: boolean;
  /** Place in the team, or in the list of creatures. */
  i: number;
  /**
   * A hero's class, or the key of a creature in DUNGEON_MOBS.
   */
  type: string;
  x: number;
  z: number;
  face: number;
  hp: number;
  max: number;
  down: boolean;
  /**
   * Index of the camp a creature belongs to; heroes keep -1.
   */
  room: number;
  /**
   * Index into the opposing list, or -1 for nobody, which finds no unit when looked up.
   */
  tgt: number;
  /**
   * Seconds to the next blow. It goes on falling while the unit walks, so someone who arrives late
   * can strike at once.
   */
  cd: number;
  // Heroes
  pot: number;
  /**
   * Seconds left of running away from the point fx, fz; above zero the hero neither heals nor
   * strikes.
   */
  flee: number;
  fx: number;
  fz: number;
  // Creatures
  awake: boolean;
  /**
   * Seconds to the next slam. It stands still during a wind-up.
   */
  slamT: number;
  /**
   * Seconds until a begun slam lands; above zero the creature does nothing else.
   */
  wind: number;
  /**
   * The spot of the slam, fixed when the wind-up starts, so heroes can leave it in time.
   */
  sx: number;
  sz: number;
  called: boolean;
}

/**
 * Effects hold references to the live units, not copies. In a hit, v is the full damage, even
 * beyond the health that was left; in a heal it is what was really restored.
 */
export type RunEffect =
  | { k: 'hit'; a: DungeonRunUnit; b: DungeonRunUnit; v: number; rng: boolean }
  | { k: 'zap'; b: DungeonRunUnit; v: number }
  | { k: 'heal'; a: DungeonRunUnit; b: DungeonRunUnit; v: number }
  | { k: 'pot' | 'down' | 'call'; a: DungeonRunUnit }
  | { k: 'wind'; a: DungeonRunUnit; x: number; z: number; r: number; w: number }
  | { k: 'slam'; a: DungeonRunUnit; x: number; z: number; r: number }
  | { k: 'haz'; x: number; z: number; r: number; w: number; fx: string }
  | { k: 'room'; n: number };

export interface RunState {
  set: RunSetup;
  /**
   * State of the random numbers, started from the seed.
   */
  rng: number;
  t: number;
  room: number;
  /**
   * Index of the next via point on the way to the current room; past the last one the team heads
   * for the room's centre.
   */
  wp: number;
  /**
   * True from the waking of the current camp until it is cleared.
   */
  fight: boolean;
  heroes: DungeonRunUnit[];
  mobs: DungeonRunUnit[];
  done: boolean;
  ok: boolean;
  kills: number;
  key: boolean;
  fx: RunEffect[];
  /** Seconds to the next volley of the map's hazard, and the strikes on their way. */
  hz: number;
  /**
   * Here t is the time until the strike lands, not the time of the run.
   */
  hs: { x: number; z: number; r: number; t: number }[];
}

type ByRole = Readonly<Record<RunRole, number>>;

/** Seconds that a team has. */
export const RUN_TIME_MAX = 720;
/** How far beyond its edge a camp notices heroes. */
const RUN_WAKE_RANGE = 6;
/**
 * Chance that a hero reacts to a danger drawn around him, rolled once for each warning.
 */
const RUN_FLEE_CHANCE: ByRole = { tank: 0.25, melee: 0.6, range: 0.8, buff: 0.8, ward: 0.8, heal: 0.85 };
/**
 * Lower numbers walk further ahead.
 */
const RUN_FORMATION_ORDER: ByRole = { tank: 0, melee: 1, ward: 2, buff: 3, range: 4, heal: 5 };
/** Damage that a tank is spared, and everybody while a ward hero stands. */
const RUN_GUARDS = { tank: 0.35, ward: 0.12 } as const;
/** Drunk at this share of health; gives back that share. */
const RUN_POTION = { at: 0.35, heal: 0.4 } as const;
/**
 * share is taken from the healer's own full health, cd is in seconds, and other is the skill of a
 * healer who is no priest.
 */
const RUN_HEAL = { share: 0.1, cd: 1.6, below: 0.92, range: 14, other: 0.7 } as const;
/** Shares of health a second: always, while a ward hero stands, resting below a share of health, walking. */
const RUN_REGEN = { base: 0.002, ward: 0.003, restBelow: 0.75, rest: 0.04, walk: 0.015 } as const;
/**
 * Factor on the damage of all heroes while a buff hero stands; a second one adds nothing.
 */
const RUN_BUFF = 1.15;
/** The boss leaves the talisman of its own dungeon. */
const RUN_KEY_CHANCE = 0.25;
/** The forest's creatures are written down in a larger measure than those of the later dungeons. */
const COMMON_MEASURE = { hp: 1, hit: 1 };
const OWN_MEASURE: Readonly<Record<string, typeof COMMON_MEASURE>> = { avorman: { hp: 0.21, hit: 0.72 } };
/**
 * A longer reach than this marks a hit as ranged in its effect; the damage is not touched by it.
 */
const RANGED_REACH = 3;
const HERO_RADIUS = 0.55;
/**
 * Added to the radius of slams and hazards, both when heroes decide to run and when the blow
 * lands.
 */
const SLAM_MARGIN = 0.6;
const ROW_GAP = 1.8;
const FILE_GAP = 1.6;
const CALL_RADIUS = 9;

const heroUp = (unit: DungeonRunUnit): boolean => !unit.down;
const healthShare = (unit: DungeonRunUnit): number => unit.hp / unit.max;
const memberOf = (run: RunState, hero: DungeonRunUnit): RunMember | undefined => run.set.team[hero.i];

// How strong the creatures are

/** Small teams meet weaker creatures, but not by as much as they lack. */
const teamSizeFactor = (size: number): number => 0.28 + 0.09 * size;

const powerLevel = (run: RunState): number => run.set.lv ?? 1;
/**
 * Level 1 gives exactly 1, so a setup without a level is unchanged.
 */
const powerFactor = (run: RunState): number => 1 + DUNGEON_LV_HIT * (powerLevel(run) - 1);
/**
 * Damage scales with the reference health, so hits in the tables are shares of a typical hero's
 * health. A team of six has a size factor of 0.28 + 0.54 = 0.82.
 */
const hazardFactor = (run: RunState, dungeon: Dungeon): number =>
  run.set.ref.hp * dungeon.diff * teamSizeFactor(run.set.team.length) * powerFactor(run);

const measureOf = (dungeon: Dungeon): { hp: number; hit: number } => OWN_MEASURE[dungeon.id] ?? COMMON_MEASURE;

/**
 * Health scales with the reference damage instead, so a creature's table value stands for how long
 * it lasts, not for points of health.
 */
function mobHp(run: RunState, dungeon: Dungeon, mob: DungeonMob): number {
  const size = teamSizeFactor(run.set.team.length) * measureOf(dungeon).hp;
  return mob.hp * run.set.ref.dps * dungeon.diff * size * (1 + DUNGEON_LV_HP * (powerLevel(run) - 1));
}

const mobHit = (run: RunState, dungeon: Dungeon, hit: number): number =>
  hit * measureOf(dungeon).hit * hazardFactor(run, dungeon);

// Setting up

function makeUnit(hero: boolean, i: number, type: string, x: number, z: number, face: number, hp: number) {
  const unit: DungeonRunUnit = {
    hero,
    i,
    type,
    x,
    z,
    face,
    hp,
    max: hp,
    down: false,
    room: -1,
    tgt: -1,
    cd: 0,
    pot: 0,
    flee: 0,
    fx: 0,
    fz: 0,
    awake: false,
    slamT: 0,
    wind: 0,
    sx: 0,
    sz: 0,
    called: false,
  };
  return unit;
}

/** Places in two columns behind a point, by the direction the team goes. */
const slotX = (k: number, x: number, dx: number, dz: number): number =>
  x - dx * Math.floor(k / 2) * ROW_GAP - dz * ((k % 2) - 0.5) * FILE_GAP;
/**
 * For a team heading along x, places 0 and 1 lie at z - 0.8 and z + 0.8, and places 2 and 3 lie
 * 1.8 behind them.
 */
const slotZ = (k: number, z: number, dx: number, dz: number): number =>
  z - dz * Math.floor(k / 2) * ROW_GAP + dx * ((k % 2) - 0.5) * FILE_GAP;

function spawnRoom(run: RunState, dungeon: Dungeon, room: DungeonRoom, index: number): void {
  // Creatures face the last via point, where the team comes from. A room without one gives NaN,
  // which is caught below.
  const [fromX, fromZ] = room.via[room.via.length - 1] ?? [Number.NaN, Number.NaN];
  for (const [id, count] of room.mobs) {
    const mob = DUNGEON_MOBS[id];
    if (!mob) continue;
    for (let n = 0; n < count; n++) {
      const angle = rand(run) * TAU;
      // The square root spreads the creatures evenly over the circle; a plain random share would
      // crowd them at its centre.
      const away = Math.sqrt(rand(run)) * room.r;
      const x = room.x + away * fastCos(angle);
      const z = room.z + away * fastSin(angle);
      const face = Number.isNaN(fromX) ? fastAtan2(1, 0) : fastAtan2(fromZ - z, fromX - x);
      const unit = makeUnit(false, run.mobs.length, id, x, z, face, mobHp(run, dungeon, mob));
      unit.room = index;
      // The first slam comes after half to all of its usual interval, so creatures of a kind don't
      // slam in unison.
      if (mob.slam) unit.slamT = mob.slam.every * (0.5 + 0.5 * rand(run));
      unit.cd = rand(run) * mob.cd;
      run.mobs.push(unit);
    }
  }
}

/** A new run at its first moment. */
export function dungeonRun(set: RunSetup): RunState {
  const dungeon = DUNGEONS[set.d];
  const run: RunState = {
    set,
    rng: set.seed | 0,
    t: 0,
    room: 0,
    wp: 0,
    fight: false,
    heroes: [],
    mobs: [],
    done: false,
    ok: false,
    kills: 0,
    key: false,
    fx: [],
    hz: 0.6 * (dungeon?.haz?.every ?? 0),
    hs: [],
  };
  // An unknown dungeon gives a run that is already over, without units, so loops that wait for
  // done still end.
  if (!dungeon) return { ...run, done: true };
  const face = dungeon.face ?? 0;
  const dx = fastCos(face);
  const dz = fastSin(face);
  const [x, z] = dungeon.start;
  for (const [k, member] of set.team.entries()) {
    const hero = makeUnit(true, k, member.c, slotX(k, x, dx, dz), slotZ(k, z, dx, dz), face, member.hp);
    hero.pot = member.pot;
    // These draws come before those of the rooms, so the size of the team also shifts where the
    // creatures stand.
    hero.cd = rand(run) * member.cd;
    run.heroes.push(hero);
  }
  for (const [index, room] of dungeon.rooms.entries()) spawnRoom(run, dungeon, room, index);
  return run;
}

// Moving

/** Walks toward a point and stops at that distance from it. */
function moveUnit(unit: DungeonRunUnit, x: number, z: number, speed: number, stop: number): void {
  const away = dist(unit.x, unit.z, x, z);
  // Also keeps the division below from meeting a distance of zero.
  if (away <= stop || away === 0) return;
  // Never steps past the stopping distance: 5 away with a stop of 1 and 1 to go in this step, the
  // share is 1 / 5.
  const share = Math.min(speed * DUNGEON_STEP, away - stop) / away;
  unit.face = fastAtan2(z - unit.z, x - unit.x);
  unit.x += (x - unit.x) * share;
  unit.z += (z - unit.z) * share;
}

const lookAt = (unit: DungeonRunUnit, at: DungeonRunUnit): void => {
  // On the same spot there is no direction, so the old one is kept.
  if (unit.x !== at.x || unit.z !== at.z) unit.face = fastAtan2(at.z - unit.z, at.x - unit.x);
};

/**
 * Each overlapping pair shares the push equally: heroes 0.5 apart need 1.1, so each moves 0.3. It
 * is a single pass in list order, so a later push can bring back a small overlap until the next
 * step.
 */
function separateUnits(units: readonly DungeonRunUnit[], radiusOf: (unit: DungeonRunUnit) => number): void {
  for (let i = 0; i < units.length; i++) {
    const a = units[i];
    if (!a || a.down) continue;
    const ra = radiusOf(a);
    for (let j = i + 1; j < units.length; j++) {
      const b = units[j];
      if (!b || b.down) continue;
      const room = ra + radiusOf(b);
      const apart2 = dist2(a.x, a.z, b.x, b.z);
      if (apart2 >= room * room) continue;
      const apart = Math.sqrt(apart2);
      const push = (room - apart) / 2;
      // Two units on exactly the same spot are parted along x.
      const dx = apart > 0 ? (b.x - a.x) / apart : 1;
      const dz = apart > 0 ? (b.z - a.z) / apart : 0;
      a.x -= dx * push;
      a.z -= dz * push;
      b.x += dx * push;
      b.z += dz * push;
    }
  }
}

const heroRadius = (): number => HERO_RADIUS;
const mobRadius = (unit: DungeonRunUnit): number => 0.8 * (DUNGEON_MOBS[unit.type]?.r ?? 0);

/** Runs from a point until the danger there is over. */
function startFleeing(run: RunState, hero: DungeonRunUnit, x: number, z: number, r: number, time: number): void {
  const reach = r + SLAM_MARGIN;
  // Heroes out of reach leave before the roll and use up no random number.
  if (dist2(hero.x, hero.z, x, z) > reach * reach) return;
  if (rand(run) >= RUN_FLEE_CHANCE[memberOf(run, hero)?.role ?? 'melee']) return;
  hero.flee = time;
  hero.fx = x;
  hero.fz = z;
}

function fleeStep(hero: DungeonRunUnit, speed: number): void {
  hero.flee -= DUNGEON_STEP;
  const away = dist(hero.fx, hero.fz, hero.x, hero.z);
  // Whoever stands right on the spot turns his back to what he faced.
  const dx = away > 0 ? (hero.x - hero.fx) / away : -fastCos(hero.face);
  const dz = away > 0 ? (hero.z - hero.fz) / away : -fastSin(hero.face);
  // The point 6 away only gives the direction; the hero covers one step toward it at 1.2 times his
  // speed.
  moveUnit(hero, hero.x + 6 * dx, hero.z + 6 * dz, 1.2 * speed, 0);
}

// Blows

function heroStrike(run: RunState, mob: DungeonRunUnit, amount: number, hero: DungeonRunUnit, ranged: boolean): void {
  mob.hp -= amount;
  run.fx.push({ k: 'hit', a: hero, b: mob, v: amount, rng: ranged });
  // Targets are picked among standing creatures, so each one passes this point once and is counted
  // once.
  if (mob.hp > 0) return;
  mob.hp = 0;
  mob.down = true;
  mob.tgt = -1;
  run.kills++;
  run.fx.push({ k: 'down', a: mob });
  // The roll is made only when a boss falls; ordinary kills draw nothing.
  if (DUNGEON_MOBS[mob.type]?.boss && rand(run) < RUN_KEY_CHANCE) run.key = true;
}

const wardStands = (run: RunState): boolean =>
  run.heroes.some((hero) => !hero.down && memberOf(run, hero)?.role === 'ward');

/** Without an attacker it is the map's hazard that strikes. */
function damageHero(
  run: RunState,
  hero: DungeonRunUnit,
  amount: number,
  attacker: DungeonRunUnit | null,
  ranged = false,
): void {
  // An earlier blow in the same step may already have felled him.
  if (hero.down) return;
  const tank = memberOf(run, hero)?.role === 'tank' ? RUN_GUARDS.tank : 0;
  // The two guards are added, not multiplied: a tank beside a ward hero takes 1 - 0.35 - 0.12 =
  // 0.53 of the blow. A ward hero protects himself too.
  const taken = amount * (1 - tank - (wardStands(run) ? RUN_GUARDS.ward : 0));
  hero.hp -= taken;
  run.fx.push(attacker ? { k: 'hit', a: attacker, b: hero, v: taken, rng: ranged } : { k: 'zap', b: hero, v: taken });
  if (hero.hp <= 0) {
    hero.hp = 0;
    hero.down = true;
    hero.tgt = -1;
    run.fx.push({ k: 'down', a: hero });
  } else if (hero.hp <= RUN_POTION.at * hero.max && hero.pot > 0) {
    // A potion can't save anyone from a deadly blow, and one blow triggers one potion at most. At
    // 350 of 1000 health it brings the hero to 750.
    hero.pot--;
    hero.hp = Math.min(hero.max, hero.hp + RUN_POTION.heal * hero.max);
    run.fx.push({ k: 'pot', a: hero });
  }
}

// A hero's step

function healSomebody(run: RunState, hero: DungeonRunUnit): boolean {
  // Looks for the lowest health share below the limit and within range. The healer counts himself,
  // and on a tie the earlier hero in the team wins.
  let weakest: DungeonRunUnit | null = null;
  let least: number = RUN_HEAL.below;
  for (const other of run.heroes) {
    if (other.down || healthShare(other) >= least) continue;
    if (dist2(hero.x, hero.z, other.x, other.z) > RUN_HEAL.range ** 2) continue;
    weakest = other;
    least = healthShare(other);
  }
  // The cooldown stays untouched here, so the healer can strike in this same step.
  if (!weakest) return false;
  const skill = hero.type === 'priest' ? 1 : RUN_HEAL.other;
  // A priest with 1000 health restores up to 100, another healer up to 70, and never beyond the
  // full health of the wounded.
  const amount = Math.min(weakest.max - weakest.hp, hero.max * RUN_HEAL.share * skill);
  weakest.hp += amount;
  hero.cd = RUN_HEAL.cd;
  run.fx.push({ k: 'heal', a: hero, b: weakest, v: amount });
  return true;
}

/** Fighters take the nearest creature, those behind them the one that falls soonest. */
function heroTarget(
  run: RunState,
  hero: DungeonRunUnit,
  role: RunRole,
  awake: readonly DungeonRunUnit[],
): DungeonRunUnit | null {
  // A chosen creature is kept until it falls, even if a better target turns up.
  const held = run.mobs[hero.tgt];
  if (held && !held.down) return held;
  const near = role === 'tank' || role === 'melee';
  let best: DungeonRunUnit | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const mob of awake) {
    if (mob.down) continue;
    const away2 = dist2(hero.x, hero.z, mob.x, mob.z);
    // Each unit of distance counts like one percent of the creature's full health. With a full
    // health of 1000, one at 300 and 10 away scores 400 and loses to one at 350 and 2 away, which
    // scores 370.
    const score = near ? away2 : mob.hp + Math.sqrt(away2) * 0.01 * mob.max;
    if (score < least) [best, least] = [mob, score];
  }
  hero.tgt = best?.i ?? -1;
  return best;
}

function heroAct(run: RunState, hero: DungeonRunUnit, awake: readonly DungeonRunUnit[], aura: number): void {
  const member = memberOf(run, hero);
  if (!member) return;
  hero.cd -= DUNGEON_STEP;
  if (hero.flee > 0) {
    fleeStep(hero, member.sp);
    return;
  }
  // A heal takes the place of the blow, since both share one cooldown.
  if (member.role === 'heal' && hero.cd <= 0 && healSomebody(run, hero)) return;
  const mob = heroTarget(run, hero, member.role, awake);
  if (!mob) return;
  const reach = member.rg + 0.6 * (DUNGEON_MOBS[mob.type]?.r ?? 0);
  if (dist2(hero.x, hero.z, mob.x, mob.z) > reach * reach) {
    // Stops a little inside the reach, so a small shift of the target doesn't make the hero walk
    // again at once.
    moveUnit(hero, mob.x, mob.z, member.sp, 0.9 * reach);
    return;
  }
  lookAt(hero, mob);
  if (hero.cd > 0) return;
  hero.cd = member.cd * (0.92 + 0.16 * rand(run));
  // Damage per second times the cooldown gives one blow, so slow and fast heroes with equal dps
  // deal about the same over time. The spread is 0.85 to 1.15.
  const amount = member.dps * member.cd * aura * (0.85 + 0.3 * rand(run));
  heroStrike(run, mob, amount, hero, member.rg > RANGED_REACH);
}

// A creature's step

function callHelp(run: RunState, dungeon: Dungeon, boss: DungeonRunUnit, call: NonNullable<DungeonMob['call']>): void {
  const mob = DUNGEON_MOBS[call.mob];
  if (!mob) return;
  // Keeps the boss from calling again in later steps.
  boss.called = true;
  run.fx.push({ k: 'call', a: boss });
  for (let k = 0; k < call.n; k++) {
    // Spreads the helpers evenly on a ring around the boss; four of them stand a quarter turn
    // apart.
    const angle = (k / call.n) * TAU;
    const x = boss.x + CALL_RADIUS * fastCos(angle);
    const z = boss.z + CALL_RADIUS * fastSin(angle);
    const unit = makeUnit(false, run.mobs.length, mob.id, x, z, boss.face, mobHp(run, dungeon, mob));
    // Sharing the boss's room means that the camp isn't cleared until the helpers have fallen too.
    unit.room = boss.room;
    // They start awake, but the step has already listed who acts, so they join in from the next
    // one.
    unit.awake = true;
    unit.slamT = mob.slam?.every ?? 0;
    unit.cd = 0.5 + rand(run) * mob.cd;
    run.mobs.push(unit);
  }
}

function mobTarget(run: RunState, unit: DungeonRunUnit, mob: DungeonMob): DungeonRunUnit | null {
  const held = run.heroes[unit.tgt];
  // In each step there is a 2 percent chance of choosing anew, which may land on the same hero
  // again.
  if (held && !held.down && rand(run) >= 0.02) return held;
  let best: DungeonRunUnit | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const hero of run.heroes) {
    if (hero.down) continue;
    const role = memberOf(run, hero)?.role;
    // The lowest score wins. Hunters of the weak treat a healer as if he had 0.25 less health, so
    // one at 0.9 goes before a fighter at 0.7. Others go by squared distance, shortened for tanks:
    // a tank 10 away scores 15 and draws them from a hero 4 away, who scores 16.
    const score = mob.prey
      ? healthShare(hero) - (role === 'heal' ? 0.25 : 0)
      : dist2(unit.x, unit.z, hero.x, hero.z) * (role === 'tank' ? 0.15 : 1);
    if (score < least) [best, least] = [hero, score];
  }
  unit.tgt = best?.i ?? -1;
  return best;
}

function landSlam(run: RunState, dungeon: Dungeon, unit: DungeonRunUnit, slam: NonNullable<DungeonMob['slam']>): void {
  run.fx.push({ k: 'slam', a: unit, x: unit.sx, z: unit.sz, r: slam.r });
  const reach = slam.r + SLAM_MARGIN;
  for (const hero of run.heroes) {
    // Measured from the spot fixed at the wind-up, so a hero who got out in time is spared.
    if (hero.down || dist2(hero.x, hero.z, unit.sx, unit.sz) >= reach * reach) continue;
    damageHero(run, hero, mobHit(run, dungeon, slam.hit), unit);
  }
}

function startSlam(
  run: RunState,
  unit: DungeonRunUnit,
  at: DungeonRunUnit,
  slam: NonNullable<DungeonMob['slam']>,
): void {
  unit.slamT = slam.every * (0.85 + 0.3 * rand(run));
  unit.wind = slam.wind;
  unit.sx = at.x;
  unit.sz = at.z;
  run.fx.push({ k: 'wind', a: unit, x: at.x, z: at.z, r: slam.r, w: slam.wind });
  // A slam's warning replaces an earlier flight if the roll succeeds.
  for (const hero of run.heroes) if (!hero.down) startFleeing(run, hero, at.x, at.z, slam.r, slam.wind);
}

function mobAct(run: RunState, dungeon: Dungeon, unit: DungeonRunUnit): void {
  const mob = DUNGEON_MOBS[unit.type];
  if (!mob || !run.heroes.some(heroUp)) return;
  // A creature that winds up neither moves, strikes nor calls for help until the slam has landed.
  if (mob.slam && unit.wind > 0) {
    unit.wind -= DUNGEON_STEP;
    if (unit.wind <= 0) landSlam(run, dungeon, unit, mob.slam);
    return;
  }
  if (mob.call && !unit.called && healthShare(unit) < mob.call.at) callHelp(run, dungeon, unit, mob.call);
  const hero = mobTarget(run, unit, mob);
  if (!hero) return;
  const away2 = dist2(unit.x, unit.z, hero.x, hero.z);
  if (mob.slam) {
    unit.slamT -= DUNGEON_STEP;
    // With nobody near enough, the timer stays run out and the slam starts as soon as the target
    // comes close.
    if (unit.slamT <= 0 && away2 < (mob.slam.r + mob.range) ** 2) {
      // A boss aims at the spot of his target, other creatures at the ground they stand on.
      startSlam(run, unit, mob.boss ? hero : unit, mob.slam);
      return;
    }
  }
  const reach = mob.range + 0.6;
  unit.cd -= DUNGEON_STEP;
  if (away2 > reach * reach) {
    moveUnit(unit, hero.x, hero.z, mob.speed, 0.85 * reach);
    return;
  }
  lookAt(unit, hero);
  if (unit.cd > 0) return;
  unit.cd = mob.cd * (0.9 + 0.2 * rand(run));
  const amount = mobHit(run, dungeon, mob.hit) * (0.85 + 0.3 * rand(run));
  damageHero(run, hero, amount, unit, mob.range > RANGED_REACH);
}

// The map's own danger

function hazardStep(run: RunState, dungeon: Dungeon, fighting: boolean): void {
  const { haz } = dungeon;
  if (!haz) return;
  // Runs backward because landed strikes are taken out of the list on the way.
  for (let i = run.hs.length - 1; i >= 0; i--) {
    const strike = run.hs[i];
    if (!strike) continue;
    strike.t -= DUNGEON_STEP;
    if (strike.t > 0) continue;
    run.hs.splice(i, 1);
    const reach = strike.r + SLAM_MARGIN;
    for (const hero of run.heroes) {
      if (hero.down || dist2(hero.x, hero.z, strike.x, strike.z) > reach * reach) continue;
      damageHero(run, hero, haz.hit * hazardFactor(run, dungeon), null);
    }
  }
  // Strikes already on their way still land after a fight, but the countdown to new volleys
  // pauses.
  if (!fighting) return;
  run.hz -= DUNGEON_STEP;
  if (run.hz > 0) return;
  run.hz = haz.every * (0.8 + 0.4 * rand(run));
  const left = run.heroes.filter(heroUp);
  for (let n = 0; n < haz.n && left.length > 0; n++) {
    // Taking the hero out of the list keeps one volley from aiming at him twice.
    const [hero] = left.splice(Math.floor(rand(run) * left.length), 1);
    if (!hero) return;
    // Lands up to 1.2 beside the hero on either axis, not exactly on him.
    const x = hero.x + (rand(run) - 0.5) * 2.4;
    const z = hero.z + (rand(run) - 0.5) * 2.4;
    run.hs.push({ x, z, r: haz.r, t: haz.wind });
    run.fx.push({ k: 'haz', x, z, r: haz.r, w: haz.wind, fx: haz.fx });
    for (const other of run.heroes) {
      // Unlike with slams, a hero already running keeps to his first danger, so several circles in
      // a volley don't turn him back and forth.
      if (!other.down && other.flee <= 0) startFleeing(run, other, x, z, haz.r, haz.wind);
    }
  }
}

// From camp to camp

const inRoom = (room: DungeonRoom, hero: DungeonRunUnit): boolean =>
  dist2(hero.x, hero.z, room.x, room.z) <= (room.r + RUN_WAKE_RANGE) ** 2;

function formationWalk(run: RunState, room: DungeonRoom, heroes: DungeonRunUnit[]): void {
  const orderOf = (hero: DungeonRunUnit) => RUN_FORMATION_ORDER[memberOf(run, hero)?.role ?? 'melee'];
  // Sorts a copy, since the order of run.heroes is what indexes refer to. Equal roles keep their
  // order in the team.
  const team = [...heroes].sort((a, b) => orderOf(a) - orderOf(b) || a.i - b.i);
  let cx = 0;
  let cz = 0;
  let slowest = Number.POSITIVE_INFINITY;
  for (const hero of team) {
    cx += hero.x / team.length;
    cz += hero.z / team.length;
    slowest = Math.min(slowest, memberOf(run, hero)?.sp ?? slowest);
  }
  const centre = [room.x, room.z] as const;
  let [x, z] = room.via[run.wp] ?? centre;
  // A point counts as reached by the middle of the team, with more leeway for longer columns: 1.5
  // + 0.9 * 3 = 4.2 for six heroes.
  if (run.wp < room.via.length && dist(cx, cz, x, z) <= 1.5 + 0.9 * Math.ceil(team.length / 2)) {
    run.wp++;
    [x, z] = room.via[run.wp] ?? centre;
  }
  const away = dist(cx, cz, x, z);
  const dx = away > 0 ? (x - cx) / away : 1;
  const dz = away > 0 ? (z - cz) / away : 0;
  for (const [k, hero] of team.entries()) {
    const toX = slotX(k, x, dx, dz);
    const toZ = slotZ(k, z, dx, dz);
    // More than 3 from his place, a hero walks at his own speed to catch up; the rest keep to the
    // slowest.
    const late = dist2(hero.x, hero.z, toX, toZ) > 9;
    moveUnit(hero, toX, toZ, late ? (memberOf(run, hero)?.sp ?? slowest) : slowest, 0.2);
  }
}

function wakeCamp(run: RunState): void {
  run.fight = true;
  for (const mob of run.mobs) if (mob.room === run.room) mob.awake = true;
  run.fx.push({ k: 'room', n: run.room });
}

function leaveCamp(run: RunState, dungeon: Dungeon): void {
  run.fight = false;
  // Victory needs every creature of the dungeon down, not just those of the last camp.
  if (run.mobs.every((mob) => mob.down)) {
    run.done = true;
    run.ok = true;
    return;
  }
  // Held at the last room, so the index stays within the dungeon's list.
  run.room = Math.min(run.room + 1, dungeon.rooms.length - 1);
  run.wp = 0;
}

function regain(heroes: readonly DungeonRunUnit[], share: number): void {
  for (const hero of heroes) if (!hero.down) hero.hp = Math.min(hero.max, hero.hp + hero.max * share * DUNGEON_STEP);
}

function walkOrRest(run: RunState, room: DungeonRoom, heroes: DungeonRunUnit[]): void {
  // One wounded hero is enough to stop the whole team. Resting adds to the usual recovery, so
  // without a ward hero or rgn of his own he gains 4.2 percent a second and climbs from half to
  // three quarters in about six seconds.
  const resting = heroes.some((hero) => healthShare(hero) < RUN_REGEN.restBelow);
  if (!resting) formationWalk(run, room, heroes);
  regain(heroes, resting ? RUN_REGEN.rest : RUN_REGEN.walk);
}

/** A quarter of a second of the run; its effects are for the viewer. */
export function dungeonStep(run: RunState): void {
  // Emptied in place, also on a finished run, so whoever wants to keep effects must copy them
  // before the next step.
  run.fx.length = 0;
  const dungeon = DUNGEONS[run.set.d];
  if (run.done || !dungeon) return;
  run.t += DUNGEON_STEP;
  const heroes = run.heroes.filter(heroUp);
  // Only looked at when a step begins, so a team that falls in one step ends its run in the next.
  if (heroes.length === 0 || run.t >= RUN_TIME_MAX) {
    run.done = true;
    return;
  }
  // Listed before the camp wakes, so newly woken creatures neither act nor count as a fight until
  // the next step.
  const awake = run.mobs.filter((mob) => mob.awake && !mob.down);
  const camp = dungeon.rooms[run.room];
  if (camp && !run.fight && heroes.some((hero) => inRoom(camp, hero))) wakeCamp(run);
  // The second test is needed in the step that wakes a camp: the list above is still empty then,
  // and the camp would count as cleared.
  if (run.fight && awake.length === 0 && !run.mobs.some((mob) => mob.room === run.room && !mob.down)) {
    leaveCamp(run, dungeon);
    if (run.done) return;
  }
  const fighting = awake.length > 0;
  // Read again, since leaving a camp may have moved the run on to the next room.
  const room = dungeon.rooms[run.room];
  if (fighting) {
    const buffed = heroes.some((hero) => memberOf(run, hero)?.role === 'buff');
    for (const hero of heroes) heroAct(run, hero, awake, buffed ? RUN_BUFF : 1);
  } else if (room) walkOrRest(run, room, heroes);
  for (const mob of awake) mobAct(run, dungeon, mob);
  hazardStep(run, dungeon, fighting);
  const ward = wardStands(run) ? RUN_REGEN.ward : 0;
  for (const hero of heroes) {
    // Whoever fell during this step must not regain health, or he would lie there with some left.
    if (hero.down) continue;
    const share = RUN_REGEN.base + (memberOf(run, hero)?.rgn ?? 0) + ward;
    hero.hp = Math.min(hero.max, hero.hp + hero.max * share * DUNGEON_STEP);
  }
  separateUnits(run.heroes, heroRadius);
  separateUnits(run.mobs, mobRadius);
}

/**
 * Names the creature with the most full health still standing in the current room, the first of
 * them on a tie. The remaining share is never shown below 1, so 0.3 percent gives 1 rather than 0.
 */
function lateAt({ mobs, room }: RunState): RunLate | undefined {
  const camp = mobs.filter((mob) => mob.room === room && !mob.down);
  const [first, ...others] = camp;
  if (!first) return undefined;
  const great = others.reduce((best, mob) => (mob.max > best.max ? mob : best), first);
  return { mob: great.type, left: Math.max(1, Math.round(100 * healthShare(great))) };
}

/** How a run ends, worked out at once. */
export function runResult(set: RunSetup): RunResult {
  const run = dungeonRun(set);
  // Ends in any case, since each step adds time and RUN_TIME_MAX closes the run.
  while (!run.done) dungeonStep(run);
  const fallen: number[] = [];
  for (const hero of run.heroes) {
    const member = memberOf(run, hero);
    if (hero.down && member) fallen.push(member.id);
  }
  // Given only when time ran out on a team with someone still standing; after a victory or a
  // complete defeat the field is left out.
  const late = !run.ok && run.heroes.some(heroUp) ? lateAt(run) : undefined;
  return { t: run.t, ok: run.ok, kills: run.kills, fallen, room: run.room, key: run.key, ...(late && { late }) };
}
