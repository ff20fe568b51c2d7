/*
 * Turns orders into action for the four heroes, once per step. The hero in slot run.ctl follows
 * the player's input; the others, and he too under auto, get an order of the same shape from
 * heroThink, so one path carries out both. That path tries a dodge, then a skill, then walking and
 * the basic attack. A downed, stunned, rolling or dashing hero drops out before an order is taken.
 */
import { fastAtan2, fastCos, fastSin, turnToward } from '../../core/math';
import { randRange } from '../../core/rand';
import { attack, dealDamage, unitsInCircle } from './damage';
import { neutralInput } from './input';
import { ITEM_FX } from './items';
import { levelOf } from './layout';
import { drinkPotion } from './loot';
import { ROLL, STEP, TIME_EPS } from './numbers';
import { regenerate, tickDowned } from './recovery';
import { landStrike, useSkill } from './skills';
import { chance, edgeDistance, gatesOf, heroAt, isActive, isTargetable, pushEvent, unitById } from './state';
import { applySlow } from './status';
import { heroThink } from './think';
import type { HeroUnit, TitanState, TitanStepInput, Unit } from './types';
import { nextWaypoint } from './walk';

/** The four heroes: one does what the lord's hands say, the others what they think best. */

const TURN = 14;
/** Who holds the attack without naming a foe takes on the nearest one this near. */
const SEEK = 12;
/** Drawing a bow on the run takes longer. */
const MOVING_SHOT = 1.25;
/**
 * A share of full health: with 300 health the auto potion is due below 99.
 */
const AUTO_POTION = 0.33;

/**
 * Shared by all heroes who think for themselves; each order is carried out before the next hero's
 * thinking writes over it.
 */
const thought = neutralInput();

export function controlHeroes(run: TitanState, input: TitanStepInput): void {
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (hero) controlHero(run, hero, input);
  }
  // Looked at after all four have acted. With slot 2 out, the search goes 3, 0, 1; if nobody is
  // active, control stays where it is.
  if (isActive(run.units[run.ctl])) return;
  for (let i = 1; i < 4; i++) {
    const slot = (run.ctl + i) % 4;
    if (!isActive(run.units[slot])) continue;
    takeControl(run, slot);
    return;
  }
}

/**
 * Does not check the slot; controlHeroes passes in one whose hero is active.
 */
export function takeControl(run: TitanState, slot: number): void {
  run.ctl = slot;
  pushEvent(run, { k: 'ctl', slot });
}

function controlHero(run: TitanState, unit: HeroUnit, input: TitanStepInput): void {
  const { hero } = unit;
  if (hero.down) {
    hero.pend = null;
    tickDowned(run, unit);
    return;
  }
  regenerate(run, unit);
  // A strike stored by a skill waits until the dash is over. It lands ahead of the stun check, so
  // a stun does not hold it back.
  if (hero.pend && unit.dashT <= 0) landPending(run, unit);
  if (!isActive(unit)) return;
  if (run.wipeT > 0 || unit.st.stun > 0) {
    unit.mx = 0;
    unit.mz = 0;
    return;
  }
  const led = hero.slot === run.ctl;
  // Stands before the roll check, so a potion can be drunk in the middle of a roll or dash. The
  // automatic one needs a running fight.
  if (led && (input.pot || (input.auto && run.fight && unit.hp < unit.maxHp * AUTO_POTION))) drinkPotion(run, unit);
  if (hero.rollT > 0 || unit.dashT > 0) return;
  let order = input;
  if (!led || input.auto) {
    order = thought;
    heroThink(run, unit, order, led);
  }
  obey(run, unit, order);
}

/**
 * Uses the place, target and damage stored with the strike. It is taken off the hero first, so it
 * lands once; one whose skill id he does not have is dropped.
 */
function landPending(run: TitanState, unit: HeroUnit): void {
  const strike = unit.hero.pend;
  unit.hero.pend = null;
  const skill = unit.hero.spec.sk.find(({ id }) => id === strike?.id);
  if (strike && skill) landStrike(run, unit, skill, strike.x, strike.z, strike.tgt, strike.dmg);
}

/**
 * A dodge takes up the whole step: no skill, walk or attack follows it.
 */
function obey(run: TitanState, unit: HeroUnit, order: TitanStepInput): void {
  const { hero } = unit;
  if (order.dodge && hero.dodgeCd <= 0) {
    dodgeRoll(run, unit, order);
    return;
  }
  const skill = hero.spec.sk[order.sk];
  // The cooldown is charged only if useSkill reports success. A cooldown of 10 with a cdr of 0.2
  // becomes 8. An index outside the skill list means no skill.
  if (skill && (hero.skT[order.sk] ?? 0) <= 0 && useSkill(run, unit, order.sk, order)) {
    hero.skT[order.sk] = skill.cd * (1 - hero.gm.cdr);
    if (unit.dashT > 0) return;
  }
  const length = Math.sqrt(order.mx * order.mx + order.mz * order.mz);
  // Long inputs are cut to length 1, so (3, 4) becomes (0.6, 0.8); shorter ones stay as they are
  // and give a slower walk.
  unit.mx = length > 1 ? order.mx / length : order.mx;
  unit.mz = length > 1 ? order.mz / length : order.mz;
  fight(run, unit, order, length > 0.05);
}

/** The foe that was named, else, while the attack is held, the one he is at or the nearest. */
function chooseTarget(run: TitanState, unit: HeroUnit, order: TitanStepInput): Unit | undefined {
  const named = unitById(run, order.tgt);
  if (isTargetable(named) && named.side === 1) return named;
  if (!order.atk) return undefined;
  const last = unitById(run, unit.target);
  // Staying with the last foe while it is in range stops him from switching whenever another comes
  // a little closer.
  if (isTargetable(last) && last.side === 1 && edgeDistance(unit, last) <= unit.range) return last;
  let nearest: Unit | undefined;
  let closest = Math.max(SEEK, unit.range);
  for (const foe of run.units) {
    if (foe.side !== 1 || !isTargetable(foe)) continue;
    const d = edgeDistance(unit, foe);
    if (d >= closest) continue;
    closest = d;
    nearest = foe;
  }
  return nearest;
}

function fight(run: TitanState, unit: HeroUnit, order: TitanStepInput, moving: boolean): void {
  const target = chooseTarget(run, unit, order);
  unit.target = target ? target.id : -1;
  if (!target) return;
  // He walks up to a foe out of range only while the attack is held and no direction is given; a
  // named foe alone does not make him follow.
  if (edgeDistance(unit, target) > unit.range) {
    if (order.atk && !moving) closeIn(run, unit, target);
    return;
  }
  if (!moving) unit.face = turnToward(unit.face, fastAtan2(target.x - unit.x, target.z - unit.z), TURN * STEP);
  if (unit.atkT <= TIME_EPS) heroAttack(run, unit, target, moving);
}

/**
 * Replaces the walking direction with one to the next waypoint, not straight to the target.
 * Already on that point, he keeps what he had, which avoids dividing by zero.
 */
function closeIn(run: TitanState, unit: HeroUnit, target: Unit): void {
  const { x, z } = nextWaypoint(levelOf(run), gatesOf(run), unit.x, unit.z, target.x, target.z);
  const d = Math.sqrt((x - unit.x) * (x - unit.x) + (z - unit.z) * (z - unit.z));
  if (d < 1e-6) return;
  unit.mx = (x - unit.x) / d;
  unit.mz = (z - unit.z) / d;
}

const burst: Unit[] = [];

/**
 * Without a direction he rolls the way he faces. A strike still pending is lost, and a longer
 * spell of untouchability is not shortened.
 */
function dodgeRoll(run: TitanState, unit: HeroUnit, order: TitanStepInput): void {
  const { hero } = unit;
  const length = Math.sqrt(order.mx * order.mx + order.mz * order.mz);
  hero.rollX = length < 0.05 ? fastSin(unit.face) : order.mx / length;
  hero.rollZ = length < 0.05 ? fastCos(unit.face) : order.mz / length;
  hero.rollT = ROLL.steps * STEP;
  hero.dodgeCd = ROLL.cd;
  hero.pend = null;
  unit.st.iframe = Math.max(unit.st.iframe, ROLL.iframe);
  unit.mx = 0;
  unit.mz = 0;
  pushEvent(run, { k: 'roll', id: unit.id });
  if ((hero.gm.fx & ITEM_FX.nova) === 0) return;
  // With 40 attack and 0.25 from gear this is 1.5 * 40 * 1.25 = 75. The 'nova' kind sets off no
  // weapon effects.
  const dmg = 1.5 * hero.spec.atk * (1 + hero.gm.atk);
  for (const foe of unitsInCircle(run, 1, unit.x, unit.z, 4, burst)) {
    dealDamage(run, unit, foe, dmg, 'nova');
    if (isActive(foe)) applySlow(run, foe, 0.4, 2);
  }
  pushEvent(run, { k: 'proc', src: unit.id, dst: unit.id, fx: 'nova' });
}

function heroAttack(run: TitanState, unit: HeroUnit, target: Unit, moving: boolean): void {
  const { spec, gm } = unit.hero;
  const haste = unit.st.hasteT > 0 ? unit.st.hasteF : 0;
  const slower = moving && spec.attack !== 'melee' ? MOVING_SHOT : 1;
  // The two kinds of haste multiply: 0.25 each turns a cooldown of 1 into 1 / 1.5625 = 0.64, and
  // anything but melee on the run makes that 0.8. A random 8% either way comes on top.
  unit.atkT = ((spec.cd * randRange(run, 0.92, 1.08)) / ((1 + haste) * (1 + gm.haste))) * slower;
  const crit = chance(run, spec.crit + gm.crit);
  const dmg = spec.atk * (1 + gm.atk) * randRange(run, 0.85, 1.15) * (crit ? 2 : 1);
  attack(run, unit, target, spec, dmg, crit);
}
