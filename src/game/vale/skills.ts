/*
 * Carries out a hero's skill: `useSkill` picks the attack by kind, adds the support part and
 * reports the event, while `rolePulse` gives the passive help of some classes. An attack without a
 * target returns false before anything is changed, so the caller knows not to start a cooldown. A
 * melee strike from afar only begins a dash and leaves its blow in `pend`, with the values
 * `landStrike` takes. `point`, `struck` and `near` are scratch objects reused from call to call,
 * so their contents count only until the next use.
 */
import { dist2, fastAtan2, fastCos, fastSin } from '../../core/math';
import { randRange } from '../../core/rand';
import { SKILL_DMG_MUL } from '../../core/tables/skills';
import { addShot } from './areas';
import { dealDamage, unitsInCircle } from './damage';
import { ROLE_PULSE, SHOT_SPEEDS, SKILL_RULES, STEP, TIME_EPS } from './numbers';
import { edgeDistance, heroAt, isActive, isTargetable, pushEvent, unitById } from './state';
import { applyGuard, applyRage, applyStun, applyTaunt, healUnit } from './status';
import type { HeroUnit, TitanSkill, TitanState, TitanStepInput, Unit } from './types';

/** What the skills of the heroes do, whoever calls for them, and what support classes give the others in passing. */

/** How far from an aimed point a single foe may stand to be meant. */
const MEANT = 4;
const TAUNT_TIME = 4;

function skillDamage(run: TitanState, { hero }: HeroUnit, skill: TitanSkill): number {
  // The number comes from the run's own random state and is drawn only for skills with luck. An
  // additional call would shift every later draw and break replays.
  const luck = skill.luck ? randRange(run, 0.3, 2) : 1;
  return hero.spec.atk * (1 + hero.gm.atk) * (skill.mul ?? 0) * SKILL_DMG_MUL * hero.spec.skp * luck;
}

const skillTargetOk = (hero: HeroUnit, unit: Unit | undefined): unit is Unit =>
  isTargetable(unit) && unit.side !== hero.side;

/** The foe with its rim nearest to a point, if any is nearer than `reach`. */
function nearestFoe(run: TitanState, hero: HeroUnit, x: number, z: number, reach: number): Unit | undefined {
  let choice: Unit | undefined;
  let nearest = reach;
  for (const unit of run.units) {
    if (!skillTargetOk(hero, unit)) continue;
    // Measured to the rim: a foe of radius 3 at distance 5 counts as 2 and beats one of radius 0.5
    // at distance 3, which counts as 2.5. On equal distance the earlier unit stays.
    const d = Math.sqrt((unit.x - x) * (unit.x - x) + (unit.z - z) * (unit.z - z)) - unit.r;
    if (d >= nearest) continue;
    nearest = d;
    choice = unit;
  }
  return choice;
}

function strikeTarget(run: TitanState, hero: HeroUnit, input: TitanStepInput): Unit | undefined {
  const { r } = SKILL_RULES;
  const named = unitById(run, input.tgt);
  if (skillTargetOk(hero, named) && edgeDistance(hero, named) <= r) return named;
  const current = unitById(run, hero.target);
  if (skillTargetOk(hero, current) && edgeDistance(hero, current) <= r) return current;
  // `edgeDistance` leaves out the hero's own radius while `nearestFoe` measures from his centre,
  // so the radius is added to keep the same reach.
  return nearestFoe(run, hero, hero.x, hero.z, r + hero.r);
}

/**
 * Shared by strikes and novas. Nothing called from their loops may start another of them, or the
 * list would change under the loop.
 */
const struck: Unit[] = [];

/** A strike comes down: on everybody around the point, or on the one it was meant for. */
export function landStrike(
  run: TitanState,
  hero: HeroUnit,
  skill: TitanSkill,
  x: number,
  z: number,
  tgt: number,
  dmg: number,
): void {
  const how = `skill:${skill.id}`;
  if (skill.r) unitsInCircle(run, 1, x, z, skill.r, struck);
  else {
    struck.length = 0;
    // Looked up again by id, because a dash may lie between aiming and landing. If the foe is no
    // longer a valid target by then, the blow hits nobody.
    const target = unitById(run, tgt);
    if (skillTargetOk(hero, target)) struck.push(target);
  }
  for (const foe of struck) {
    dealDamage(run, hero, foe, dmg, how);
    // Asked after the damage, since that may just have felled the foe.
    if (skill.stun && isActive(foe)) applyStun(run, foe, skill.stun);
  }
}

const point = { x: 0, z: 0 };

function strike(run: TitanState, hero: HeroUnit, skill: TitanSkill, input: TitanStepInput): boolean {
  let target: Unit | undefined;
  let aimed = input.aim;
  if (aimed) {
    const dx = input.ax - hero.x;
    const dz = input.az - hero.z;
    const d = Math.sqrt(dx * dx + dz * dz);
    // A point too far away is drawn back along the same line to the edge of the reach: at twice
    // the reach, `pull` is 0.5.
    const pull = d > SKILL_RULES.r ? SKILL_RULES.r / d : 1;
    point.x = hero.x + dx * pull;
    point.z = hero.z + dz * pull;
    if (!skill.r) {
      target = nearestFoe(run, hero, point.x, point.z, MEANT);
      // With no foe near the aimed point, a single-target skill falls back to the usual choice of
      // target. An area skill keeps its point, even on empty ground.
      aimed = target !== undefined;
    }
  }
  if (!aimed) {
    target = strikeTarget(run, hero, input);
    if (!target) return false;
    point.x = target.x;
    point.z = target.z;
  }
  // Rolled once, here; a dash carries the finished number along, so changes to the hero on the way
  // do not alter the blow.
  const dmg = skillDamage(run, hero, skill);
  const dx = point.x - hero.x;
  const dz = point.z - hero.z;
  const d = Math.sqrt(dx * dx + dz * dz);
  if (d > 1e-4) hero.face = fastAtan2(dx, dz);
  // Stops 0.2 short of touching. At distance 5, with radii 1 and 0.5, that leaves 3.3, unless the
  // longest dash is shorter. An aimed area has no body to stop at, so the full distance counts.
  const length = Math.min(SKILL_RULES.dash, Math.max(0, d - (target ? target.r + hero.r + 0.2 : 0)));
  const tgt = target ? target.id : -1;
  if (hero.hero.spec.attack !== 'melee' || length <= 0.6) {
    landStrike(run, hero, skill, point.x, point.z, tgt, dmg);
    return true;
  }
  // Rounded up to whole steps, and the speed is taken from the rounded time, so the dash covers
  // exactly `length`. With steps of 0.1, a time of 0.25 becomes 0.3. `TIME_EPS` keeps an exact
  // multiple from gaining a step through rounding error.
  const time = Math.ceil(SKILL_RULES.dashT / STEP - TIME_EPS) * STEP;
  hero.dashT = time;
  hero.dashX = fastSin(hero.face) * (length / time);
  hero.dashZ = fastCos(hero.face) * (length / time);
  hero.mx = 0;
  hero.mz = 0;
  hero.hero.pend = { id: skill.id, tgt, x: point.x, z: point.z, dmg };
  return true;
}

const near: Unit[] = [];

function volley(run: TitanState, hero: HeroUnit, skill: TitanSkill): boolean {
  unitsInCircle(run, 1, hero.x, hero.z, SKILL_RULES.volley, near);
  const first = near[0];
  if (!first) return false;
  const away = (unit: Unit): number => (unit.x - hero.x) * (unit.x - hero.x) + (unit.z - hero.z) * (unit.z - hero.z);
  // Equal distances are settled by id, so the order never depends on how the list was filled.
  near.sort((a, b) => away(a) - away(b) || a.id - b.id);
  // One shot for each foe at most: five shots against three foes become three. Each rolls its own
  // luck.
  const shots = Math.min(skill.n ?? 1, near.length);
  for (let i = 0; i < shots; i++) {
    const foe = near[i];
    if (!foe) break;
    if (i === 0) hero.face = fastAtan2(foe.x - hero.x, foe.z - hero.z);
    addShot(run, {
      x: hero.x,
      z: hero.z,
      tgt: foe.id,
      tx: foe.x,
      tz: foe.z,
      spd: SHOT_SPEEDS.skill,
      dmg: skillDamage(run, hero, skill),
      stun: skill.stun ?? 0,
      src: hero.id,
      hits: 1,
      kind: `skill:${skill.id}`,
      life: 2,
    });
  }
  return true;
}

function skillSupport(run: TitanState, hero: HeroUnit, skill: TitanSkill): void {
  const { heal, guard, gt, rage, rt, ally, taunt, r } = skill;
  if (heal || guard || rage) {
    for (let slot = 0; slot < 4; slot++) {
      const friend = heroAt(run, slot);
      if (!isTargetable(friend)) continue;
      // The hero himself always gets his own gift; others need a skill with `ally` and must stand
      // within it.
      if (friend !== hero && (!ally || dist2(friend.x, friend.z, hero.x, hero.z) > ally * ally)) continue;
      // `heal` is a share of the receiver's full health: 0.2 gives 100 to somebody with 500.
      if (heal) healUnit(run, hero, friend, heal * friend.maxHp);
      if (guard && gt) applyGuard(run, friend, guard, gt);
      if (rage && rt) applyRage(run, friend, rage, rt);
    }
  }
  if (!taunt) return;
  for (const foe of unitsInCircle(run, 1, hero.x, hero.z, r ?? 9, near)) applyTaunt(run, foe, hero.id, TAUNT_TIME);
}

/** True when the skill was used; its cooldown is the caller's to start. */
export function useSkill(run: TitanState, hero: HeroUnit, slot: number, input: TitanStepInput): boolean {
  const skill = hero.hero.spec.sk[slot];
  if (!skill) return false;
  let { x, z } = hero;
  let r = skill.r ?? 0;
  if (skill.k === 'strike') {
    if (!strike(run, hero, skill, input)) return false;
    // Must be read straight after `strike`, which left the place of the blow there.
    x = point.x;
    z = point.z;
  } else if (skill.k === 'volley') {
    if (!volley(run, hero, skill)) return false;
    r = 0;
  } else if (skill.k === 'nova' && skill.mul) {
    // One roll for the whole circle. A nova without `mul` skips this branch and has only its
    // support part.
    const dmg = skillDamage(run, hero, skill);
    const how = `skill:${skill.id}`;
    for (const foe of unitsInCircle(run, 1, x, z, skill.r ?? 3, struck)) {
      dealDamage(run, hero, foe, dmg, how);
      if (skill.stun && isActive(foe)) applyStun(run, foe, skill.stun);
    }
  }
  skillSupport(run, hero, skill);
  hero.swing = 3;
  pushEvent(run, { k: 'skill', src: hero.id, skill: skill.id, x, z, r });
  return true;
}

/** What priests, bards and shamans do for those around them, every few seconds. */
export function rolePulse(run: TitanState, hero: HeroUnit): void {
  const { role, skp } = hero.hero.spec;
  const { r, heal, rage, guard, dur } = ROLE_PULSE;
  // Healers work outside fights too; the other roles pulse only during one.
  if (!role || (role !== 'heal' && !run.fight)) return;
  let patient: HeroUnit | undefined;
  let lowest = 1;
  for (let slot = 0; slot < 4; slot++) {
    const friend = heroAt(run, slot);
    if (!isTargetable(friend) || dist2(friend.x, friend.z, hero.x, hero.z) > r * r) continue;
    if (role === 'buff') applyRage(run, friend, rage, dur);
    else if (role === 'ward') applyGuard(run, friend, guard, dur);
    else if (friend.hp < lowest * friend.maxHp) {
      lowest = friend.hp / friend.maxHp;
      patient = friend;
    }
  }
  if (patient) healUnit(run, hero, patient, patient.maxHp * heal * skp);
}
