import { fastAtan2, fastCos, fastSin, PI } from '../../core/math';
import { sealedArenaOf } from './areas';
import { dangerAt } from './danger';
import { levelOf } from './layout';
import { ROLE_PULSE } from './numbers';
import { fightsClose, type PartyContext, type Role, worthSurrounding } from './party';
import { steerTo, walkTo } from './route';
import { edgeDistance, gatesOf, heroAt, isFoe, isTargetable, unitById } from './state';
import type { FoeUnit, HeroUnit, TitanState, TitanStepInput, Unit } from './types';
import { clampToWalkable, walkableLine } from './walk';

/** Whom a hero fights, and where he stands while he does. */

/** How far from the leader, or from himself when he leads, a hero looks for foes. */
const FOLLOWER_SEARCH = 18;
const AUTO_SEARCH = 24;
/** "Attack my target" without a target means whoever is this near to the leader. */
const LEADERS_FOE = 30;

function leadersTarget(run: TitanState, context: PartyContext, leader: HeroUnit): FoeUnit | undefined {
  // Whom he names is attacked, awake or not.
  const named = unitById(run, leader.target);
  if (isTargetable(named) && isFoe(named)) return named;
  let choice: FoeUnit | undefined;
  let nearest = LEADERS_FOE;
  for (const foe of context.foes) {
    const d = edgeDistance(leader, foe) + leader.r;
    if (d >= nearest) continue;
    nearest = d;
    choice = foe;
  }
  return choice;
}

function inSearch(run: TitanState, hero: HeroUnit, foe: FoeUnit, auto: boolean, leader: HeroUnit, d: number): boolean {
  if (run.cmd === 1 && !auto) return d <= hero.range + 0.2;
  if (d <= 6 || sealedArenaOf(run, hero) >= 0) return true;
  const centre = auto ? hero : leader;
  return edgeDistance(centre, foe) + centre.r <= (auto ? AUTO_SEARCH : FOLLOWER_SEARCH);
}

function costOf(context: PartyContext, hero: HeroUnit, foe: FoeUnit, role: Role): number {
  const boss = foe.kind === 'boss';
  const prey = foe.target;
  let cost = foe.id === hero.hero.ai.tgt ? -3 : 0;
  if (role === 'tank') {
    if (boss) cost -= 60;
    else if (foe.foe.elite) cost -= 25;
    return prey >= 0 && prey !== hero.id ? cost - 10 : cost;
  }
  const far = role !== 'melee';
  if (boss) return cost + (far && context.adds > 0 ? 8 : -25);
  cost += (5 * foe.hp) / foe.maxHp;
  if (prey === hero.id) cost -= 3;
  else if (far && prey >= 1 && prey <= 4 && context.role[prey - 1] === 'support') cost -= 4;
  return foe.foe.elite ? cost - 1.5 : cost;
}

export function pickHeroTarget(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  role: Role,
  auto: boolean,
  leader: HeroUnit,
): FoeUnit | undefined {
  const { ai } = hero.hero;
  let choice = run.cmd === 2 && !auto ? leadersTarget(run, context, leader) : undefined;
  let cheapest = Number.POSITIVE_INFINITY;
  if (!choice) {
    for (const foe of context.foes) {
      const d = edgeDistance(hero, foe);
      if (!inSearch(run, hero, foe, auto, leader, d)) continue;
      const cost = d + costOf(context, hero, foe, role);
      if (cost >= cheapest) continue;
      cheapest = cost;
      choice = foe;
    }
  }
  ai.tgt = choice ? choice.id : -1;
  return choice;
}

/** The distance at which those who shoot feel well. */
export const preferredGap = (hero: HeroUnit): number => Math.max(1, hero.range - 1.2);

const spot = { x: 0, z: 0 };
const SWAYS = [0, 0.5, -0.5, 1, -1] as const;

/** The place at that heading and distance from the target, or the nearest one beside it that is safe and within reach. */
function standPoint(
  run: TitanState,
  hero: HeroUnit,
  target: Unit,
  heading: number,
  distance: number,
  slack: number,
): Readonly<typeof spot> {
  const level = levelOf(run);
  const arena = sealedArenaOf(run, hero);
  spot.x = target.x + fastSin(heading) * distance;
  spot.z = target.z + fastCos(heading) * distance;
  const { x: wishX, z: wishZ } = spot;
  for (const reach of [distance, distance + slack]) {
    for (const sway of SWAYS) {
      const x = target.x + fastSin(heading + sway) * reach;
      const z = target.z + fastCos(heading + sway) * reach;
      if (clampToWalkable(level, gatesOf(run), arena, x, z, hero.r).hit) continue;
      if (dangerAt(run, hero.id, x, z, hero.r + 0.2, 2) > 0) continue;
      spot.x = x;
      spot.z = z;
      return spot;
    }
  }
  spot.x = wishX;
  spot.z = wishZ;
  return spot;
}

/** Round a bend the path leads there first: a place beside the foe would draw him against the rocks. */
const takesPlace = (run: TitanState, hero: HeroUnit, foe: FoeUnit): boolean =>
  worthSurrounding(foe) &&
  (sealedArenaOf(run, hero) >= 0 || walkableLine(levelOf(run), gatesOf(run), hero.x, hero.z, foe.x, foe.z));

const headingFrom = (x: number, z: number, toX: number, toZ: number): number => fastAtan2(toX - x, toZ - z);

function far(hero: Unit, x: number, z: number, distance: number): boolean {
  return (x - hero.x) * (x - hero.x) + (z - hero.z) * (z - hero.z) > distance * distance;
}

function standClose(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  target: FoeUnit,
  role: Role,
  out: TitanStepInput,
): void {
  if (!takesPlace(run, hero, target)) return;
  let heading: number;
  if (role === 'tank') {
    // On the far side of the foe, so that it turns its back on the others.
    heading = far(target, context.px, context.pz, 1)
      ? headingFrom(context.px, context.pz, target.x, target.z)
      : headingFrom(target.x, target.z, hero.x, hero.z);
  } else {
    if (target.target === hero.id && !context.tank) return;
    heading = target.face + PI + (hero.hero.slot % 2 === 0 ? -0.75 : 0.75);
  }
  const distance = target.r + hero.r + Math.min(hero.range, 2.2) * 0.55;
  const { x, z } = standPoint(run, hero, target, heading, distance, Math.max(0, hero.range - 1.2));
  if (far(hero, x, z, 0.7)) steerRound(hero, target, x, z, out);
}

/** Toward a place beside a big foe, round its body instead of against it. */
function steerRound(hero: HeroUnit, target: Unit, x: number, z: number, out: TitanStepInput): void {
  steerTo(out, hero, x, z, 1.5);
  const dx = target.x - hero.x;
  const dz = target.z - hero.z;
  const along = dx * out.mx + dz * out.mz;
  const across = dx * out.mz - dz * out.mx;
  const room = target.r + hero.r;
  if (along <= 0 || Math.abs(across) >= room || !far(hero, x, z, along)) return;
  const d = Math.max(Math.sqrt(dx * dx + dz * dz), 1e-4);
  const side = across >= 0 ? 1 : -1;
  // Across the line to its middle, drawn out a little when already touching it.
  const out1 = d < room + 0.6 ? 0.35 : 0;
  out.mx = (-dz / d) * side - (dx / d) * out1;
  out.mz = (dx / d) * side - (dz / d) * out1;
}

/** The nearest foe that fights hand to hand and has come for this hero. */
function assailant(context: PartyContext, hero: HeroUnit): FoeUnit | undefined {
  let choice: FoeUnit | undefined;
  let nearest = 2.4;
  for (const foe of context.foes) {
    if (foe.target !== hero.id || !fightsClose(foe)) continue;
    const d = edgeDistance(hero, foe);
    if (d >= nearest) continue;
    nearest = d;
    choice = foe;
  }
  return choice;
}

function backOff(hero: HeroUnit, from: FoeUnit, target: FoeUnit, out: TitanStepInput): void {
  steerTo(out, hero, 2 * hero.x - from.x, 2 * hero.z - from.z, 0);
  if (from === target || edgeDistance(hero, target) <= hero.range - 1) return;
  const dx = target.x - hero.x;
  const dz = target.z - hero.z;
  const d = Math.max(Math.sqrt(dx * dx + dz * dz), 1e-4);
  const mx = out.mx + (0.5 * dx) / d;
  const mz = out.mz + (0.5 * dz) / d;
  const length = Math.max(Math.sqrt(mx * mx + mz * mz), 1e-4);
  out.mx = mx / length;
  out.mz = mz / length;
}

/** Behind the tank's foe for those who shoot, at its sides for those who help. */
function rankAngle(context: PartyContext, hero: HeroUnit, role: Role): number {
  const { slot } = hero.hero;
  if (role === 'support') return slot % 2 === 1 ? 1 : -1;
  const rank = context.rank[slot];
  return PI + (rank === 0 ? -0.55 : rank === 1 ? 0.55 : 0);
}

function standOff(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  target: FoeUnit,
  role: Role,
  out: TitanStepInput,
): void {
  const close = assailant(context, hero);
  if (close) {
    backOff(hero, close, target, out);
    return;
  }
  const gap = preferredGap(hero);
  const room = edgeDistance(hero, target);
  const chased = target.target === hero.id;
  if (!takesPlace(run, hero, target)) {
    if (room > hero.range - 0.3) walkTo(run, hero, target.x, target.z, out, 0);
    else if (room < gap - 2.5 && chased && fightsClose(target)) {
      steerTo(out, hero, 2 * hero.x - target.x, 2 * hero.z - target.z, 0);
    }
    return;
  }
  if (chased && !context.tank) {
    if (room < gap - 1.2) steerTo(out, hero, 2 * hero.x - target.x, 2 * hero.z - target.z, 0);
    else if (room > hero.range - 0.2) steerTo(out, hero, target.x, target.z, 0);
    return;
  }
  const { tank } = context;
  const front =
    tank && tank !== hero
      ? headingFrom(target.x, target.z, tank.x, tank.z)
      : headingFrom(context.px, context.pz, target.x, target.z);
  const heading = front + rankAngle(context, hero, role);
  const distance = target.r + hero.r + gap;
  const { x, z } = standPoint(run, hero, target, heading, distance, Math.max(0, hero.range - gap - 0.5));
  if (far(hero, x, z, 1)) steerTo(out, hero, x, z, 2);
}

/** Attacks the target from where this hero does it best. */
export function positionForAttack(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  target: FoeUnit,
  role: Role,
  out: TitanStepInput,
): void {
  out.atk = true;
  out.tgt = target.id;
  if (role === 'tank' || role === 'melee') standClose(run, context, hero, target, role, out);
  else standOff(run, context, hero, target, role, out);
}

/** A helper goes to the one who is hurt and out of reach of what he gives; true when he does. */
export function supportPosition(run: TitanState, hero: HeroUnit, out: TitanStepInput): boolean {
  const reach = ROLE_PULSE.r - 1.5;
  let worst = 0.55;
  let patient: HeroUnit | undefined;
  for (let slot = 0; slot < 4; slot++) {
    const other = heroAt(run, slot);
    if (!isTargetable(other) || other === hero || other.hp >= worst * other.maxHp) continue;
    worst = other.hp / other.maxHp;
    patient = other;
  }
  if (!patient || !far(hero, patient.x, patient.z, reach)) return false;
  walkTo(run, hero, patient.x, patient.z, out, 0);
  return true;
}
