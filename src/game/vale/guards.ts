/*
 * Builds a group of foes from the records in `run.gs` and drives each of them step by step.
 * `spawnGuards` places them and writes each new unit's id into its record, which is how the
 * helpers later find the allies. `guardThink` is the entry for every step: it recovers, then
 * handles stun, a running cast, the role pulse, skills, movement and the plain attack, in that
 * order, and the earlier cases end the step. A damaging skill works through the warnings painted
 * at its start, a supporting one when its cast ends. `foe.mode` holds the skill slot being cast,
 * or -1.
 */
import { clamp, dist2 } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { SKILL_DMG_MUL } from '../../core/tables/skills';
import { attack, foeTarget } from './damage';
import { breakCast, faceToward, headingTo, hunt, stand, startCast, walkToward, warn } from './footwork';
import { levelOf } from './layout';
import { HERO_PACE, HERO_RADIUS, ROLE_PULSE, SKILL_RULES, STEP, TIME_EPS } from './numbers';
import { chance, edgeDistance, heroAt, isFoe, isTargetable, pushEvent, unitById } from './state';
import { applyGuard, applyRage, healUnit } from './status';
import type { FoeUnit, GuardRecord, HeroUnit, TitanSkill, TitanState, Unit } from './types';
import { spawnFoe } from './units';

/** Who waits at the end of a Hidden Passage: heroes like those of the party, on the other side. */

/**
 * Guards fight by a simple mind, so they are tougher and slower than the heroes they were; their skills are announced
 * like a titan's moves.
 */
const GUARD_SCALE = { hp: 4, mel: 1.25, atk: 0.9, spd: 0.9, tele: 1.15 } as const;

/** Between two looks at what skills are ready. */
const RETRY = 0.6;
const SUPPORT_CAST = 0.6;
/** A heal is for when somebody needs it. */
const HURT = 0.7;

/**
 * `foe.g` is the index into `run.gs` given at spawning, so that list must keep its order while
 * guards live.
 */
const recordOf = (run: TitanState, guard: FoeUnit): GuardRecord | undefined => run.gs[guard.foe.g];

export function spawnGuards(run: TitanState, index: number, enc: number): void {
  const arena = levelOf(run).arenas[index];
  if (!arena) return;
  // (fx, fz) is the unit vector from the arena's centre to its `inX`, `inZ` point, and (-fz, fx)
  // lies square to it. Melee guards form a row 3.5 forward and the others one 3.5 back.
  const length = Math.sqrt(dist2(arena.x, arena.z, arena.inX, arena.inZ));
  const fx = (arena.inX - arena.x) / length;
  const fz = (arena.inZ - arena.z) / length;
  const melee = run.gs.filter(({ spec }) => spec.attack === 'melee').length;
  let before = 0;
  let behind = 0;
  run.gs.forEach((record, i) => {
    const close = record.spec.attack === 'melee';
    const count = close ? melee : run.gs.length - melee;
    // Centres each row on the middle, 3.2 apart: three melee guards stand at -3.2, 0 and 3.2, two
    // at -1.6 and 1.6.
    const lateral = ((close ? before++ : behind++) - (count - 1) / 2) * 3.2;
    const depth = close ? 3.5 : -3.5;
    const x = arena.x + fx * depth - fz * lateral;
    const z = arena.z + fz * depth + fx * lateral;
    const guard = spawnGuard(run, record, i, enc, x, z);
    guard.face = headingTo(guard, guard.x + fx, guard.z + fz);
  });
}

function spawnGuard(run: TitanState, record: GuardRecord, i: number, enc: number, x: number, z: number): FoeUnit {
  const { spec, hpf } = record;
  // Dividing by `spec.guard` turns it into extra health: a melee spec with hp 100 and guard 0.5
  // gets 100 * 4 * 1.25 / 0.5 = 1000. The floor of 0.2 limits this to five times and keeps a zero
  // from dividing.
  const full = (spec.hp * GUARD_SCALE.hp * (spec.attack === 'melee' ? GUARD_SCALE.mel : 1)) / Math.max(0.2, spec.guard);
  const body = {
    kind: 'mob',
    look: spec.cls,
    x,
    z,
    r: HERO_RADIUS,
    range: spec.range,
    hp: Math.max(1, full * clamp(hpf, 0.05, 1)),
    atk: spec.atk * GUARD_SCALE.atk,
    cd: spec.cd,
    speed: spec.speed * HERO_PACE * GUARD_SCALE.spd,
  } as const;
  // The first pulse and the first skill depend on `i`, so the guards don't all act in the same
  // step. The pulse comes after 30% of its period for guard 0 and 45% for guard 1.
  const guard = spawnFoe(run, body, {
    def: 'guard',
    enc,
    elite: true,
    mode: -1,
    g: i,
    t: ROLE_PULSE.t * (0.3 + 0.15 * i),
    cds: [1.5 + 0.7 * i + 2 * rand(run), 4 + 3 * rand(run), 7 + 3 * rand(run), 10 + 4 * rand(run)],
  });
  // `spawnFoe` was given only the starting health, which `hpf` may have cut to as little as 5%.
  // The full value is set here so that a guard who starts hurt can be healed up to it.
  guard.maxHp = full;
  record.id = guard.id;
  return guard;
}

/**
 * Calls `act` for the living guards within reach, measured between centres. The guard itself
 * counts at any reach, so a reach of 0 still serves it.
 */
function eachAlly(run: TitanState, guard: FoeUnit, reach: number, act: (ally: Unit) => void): void {
  for (const { id } of run.gs) {
    const ally = unitById(run, id);
    if (!ally?.alive || !isFoe(ally)) continue;
    if (ally === guard || dist2(ally.x, ally.z, guard.x, guard.z) <= reach * reach) act(ally);
  }
}

function anyoneHurt(run: TitanState): boolean {
  return run.gs.some(({ id }) => {
    const ally = unitById(run, id);
    return ally?.alive === true && ally.hp < HURT * ally.maxHp;
  });
}

/**
 * A healer picks the one ally with the lowest share of health. The search starts at 1, so at full
 * health nobody is picked; the heal has to wait until the loop has compared them all.
 */
function guardRolePulse(run: TitanState, guard: FoeUnit, { spec }: GuardRecord): void {
  const { r, heal, rage, guard: ward, dur } = ROLE_PULSE;
  let patient: Unit | undefined;
  eachAlly(run, guard, r, (ally) => {
    if (spec.role === 'buff') applyRage(run, ally, rage, dur);
    else if (spec.role !== 'heal') applyGuard(run, ally, ward, dur);
    else if (ally.hp / ally.maxHp < (patient ? patient.hp / patient.maxHp : 1)) patient = ally;
  });
  if (patient) healUnit(run, guard, patient, patient.maxHp * heal * spec.skp);
}

const skillDamage = ({ spec }: GuardRecord, skill: TitanSkill): number =>
  spec.atk * GUARD_SCALE.atk * (skill.mul ?? 0) * SKILL_DMG_MUL * spec.skp;

/**
 * Takes heroes in slot order, not by distance, so the guard's own target can be left out when more
 * are in reach than `count`.
 */
function volleyTargets(run: TitanState, guard: FoeUnit, count: number): HeroUnit[] {
  const targets: HeroUnit[] = [];
  for (let slot = 0; slot < 4 && targets.length < count; slot++) {
    const hero = heroAt(run, slot);
    if (isTargetable(hero) && edgeDistance(guard, hero) <= SKILL_RULES.volley) targets.push(hero);
  }
  return targets;
}

/** Where the blasts of a skill would land, and how wide; none when nobody is in reach. */
function blasts(run: TitanState, guard: FoeUnit, skill: TitanSkill, target: HeroUnit): { on: Unit[]; r: number } {
  const room = edgeDistance(guard, target);
  switch (skill.k) {
    case 'strike':
      return { on: room > SKILL_RULES.r ? [] : [target], r: Math.max(2.2, skill.r ?? 0) };
    case 'nova': {
      const r = (skill.r ?? 3) + 0.5;
      // A nova starts up to 1 beyond its own radius: without `skill.r` the radius is 3.5 and the
      // target may be 4.5 away.
      return { on: room > r + 1 ? [] : [guard], r };
    }
    case 'volley':
      return { on: volleyTargets(run, guard, Math.max(1, skill.n ?? 1)), r: 1.9 };
    case 'none':
      return { on: [], r: 0 };
  }
}

/**
 * Returns false before changing anything when the skill has no use now, so that `guardSkillTry`
 * can go on to the next slot.
 */
function guardStartSkill(
  run: TitanState,
  guard: FoeUnit,
  record: GuardRecord,
  skill: TitanSkill,
  target: HeroUnit,
): boolean {
  const ab = `g:${skill.id}`;
  if (!skill.mul || skill.k === 'none') {
    if (!skill.heal && !skill.guard && !skill.rage) return false;
    // A skill that only heals waits until a guard is below 70%; one that also shields or enrages
    // does not.
    if (!skill.guard && !skill.rage && !anyoneHurt(run)) return false;
    startCast(run, guard, ab, SUPPORT_CAST, guard.x, guard.z, target.id);
    return true;
  }
  const { on, r } = blasts(run, guard, skill, target);
  if (on.length === 0) return false;
  const dur = GUARD_SCALE.tele * run.sc.tele;
  const aim = skill.k === 'nova' ? guard : target;
  // The cast must exist before `warn` runs, since `warn` notes each warning's id in it and
  // `breakCast` removes the warnings by those ids.
  startCast(run, guard, ab, dur, aim.x, aim.z, target.id);
  // `startCast` keeps the heading in the cast only, so the guard has to be turned here.
  if (aim !== guard) guard.face = headingTo(guard, aim.x, aim.z);
  const dmg = skillDamage(record, skill);
  for (const { x, z } of on) {
    warn(run, guard, { shape: 'circle', x, z, r, dur, dmg, stun: skill.stun ?? 0, kind: skill.k });
  }
  return true;
}

/** The greatest ready skill first; a guard looks again only after a while. */
function guardSkillTry(run: TitanState, guard: FoeUnit, record: GuardRecord, target: HeroUnit): boolean {
  const { foe } = guard;
  if (foe.b > 0) return false;
  // Set before the search, so a look that finds nothing also costs the full wait.
  foe.b = RETRY;
  for (let slot = 3; slot >= 0; slot--) {
    const skill = record.spec.sk[slot];
    if (!skill || (foe.cds[slot] ?? 0) > 0 || !guardStartSkill(run, guard, record, skill, target)) continue;
    foe.mode = slot;
    // The cooldown runs from the start of the cast, so a skill lost to a stun is still spent.
    foe.cds[slot] = skill.cd;
    return true;
  }
  return false;
}

function guardCastTick(run: TitanState, guard: FoeUnit, record: GuardRecord): void {
  const { foe } = guard;
  const cast = foe.cast;
  if (!cast) return;
  stand(guard);
  cast.t += STEP;
  // The tolerance absorbs the rounding of many added steps, which could otherwise make the cast
  // last one step longer.
  if (cast.t < cast.dur - TIME_EPS) return;
  // The slot has to be read before `foe.mode` is cleared.
  const skill = record.spec.sk[foe.mode];
  foe.cast = null;
  foe.mode = -1;
  if (!skill) return;
  const { heal, guard: ward, gt, rage, rt, ally: reach } = skill;
  if (heal || ward || rage) {
    // Without an `ally` reach only the caster gets the support.
    eachAlly(run, guard, reach ?? 0, (ally) => {
      if (heal) healUnit(run, guard, ally, heal * ally.maxHp);
      if (ward && gt) applyGuard(run, ally, ward, gt);
      if (rage && rt) applyRage(run, ally, rage, rt);
    });
  }
  guard.swing = 3;
  pushEvent(run, { k: 'skill', src: guard.id, skill: skill.id, x: cast.x, z: cast.z, r: 0 });
}

function guardAttack(run: TitanState, guard: FoeUnit, { spec }: GuardRecord, target: HeroUnit): void {
  const haste = guard.st.hasteT > 0 ? guard.st.hasteF : 0;
  // Haste divides the wait: 0.25 turns a cooldown of 1 second into 0.8, before the random spread
  // of 8% either way.
  guard.atkT = (spec.cd * randRange(run, 0.92, 1.08)) / (1 + haste);
  const crit = chance(run, spec.crit);
  const dmg = guard.atk * randRange(run, 0.85, 1.15) * (crit ? 2 : 1);
  attack(run, guard, target, spec, dmg, crit);
}

function keepDistance(run: TitanState, guard: FoeUnit, target: HeroUnit, room: number, close: boolean): void {
  // Stops a little inside the range, so a small step by the target doesn't put it out of reach at
  // once. A ranged guard with range 8 closes in to 7.5 and backs off below 2.5.
  if (room > guard.range - (close ? 0.15 : 0.5)) {
    hunt(run, guard, target);
    return;
  }
  if (!close && room < 2.5) {
    walkToward(guard, target.x, target.z, -0.8);
    return;
  }
  stand(guard);
  faceToward(guard, target);
}

function restUp(guard: FoeUnit, { spec }: GuardRecord): void {
  const { foe } = guard;
  for (let slot = 0; slot < 4; slot++) foe.cds[slot] = Math.max(0, (foe.cds[slot] ?? 0) - STEP);
  foe.b = Math.max(0, foe.b - STEP);
  if (spec.regen > 0) guard.hp = Math.min(guard.maxHp, guard.hp + guard.maxHp * spec.regen * STEP);
}

export function guardThink(run: TitanState, guard: FoeUnit): void {
  const { foe } = guard;
  const record = recordOf(run, guard);
  if (!record) return;
  // Comes before the stun check, so cooldowns and regeneration go on during stuns and casts.
  restUp(guard, record);
  if (guard.st.stun > 0) {
    breakCast(run, guard);
    foe.mode = -1;
    stand(guard);
    return;
  }
  if (foe.cast) {
    guardCastTick(run, guard, record);
    return;
  }
  if (foe.aggro === 0) {
    stand(guard);
    return;
  }
  foe.t -= STEP;
  if (foe.t <= TIME_EPS) {
    // Adding the period instead of setting it carries the remainder over, so the pulses don't
    // drift.
    foe.t += ROLE_PULSE.t;
    if (record.spec.role) guardRolePulse(run, guard, record);
  }
  const target = foeTarget(run, guard);
  guard.target = target ? target.id : -1;
  if (!target) {
    stand(guard);
    return;
  }
  if (guardSkillTry(run, guard, record, target)) return;
  const room = edgeDistance(guard, target);
  keepDistance(run, guard, target, room, record.spec.attack === 'melee');
  if (room <= guard.range && guard.atkT <= 0) guardAttack(run, guard, record, target);
}
