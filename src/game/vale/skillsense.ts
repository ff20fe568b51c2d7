/*
 * Rates each ready skill of a hero with a number and writes the best into his input; using it is
 * left to whoever runs that input. A score is a sum, so a skill that both strikes and heals can
 * win on the two together. The weights share one scale across attack, taunt, heal, guard and rage,
 * so changing one shifts the choice between all of them. Nothing but `out` is written.
 */
import { dist2 } from '../../core/math';
import { dangerAt } from './danger';
import { TIME_EPS } from './numbers';
import { lowestHealth, type PartyContext, type Role } from './party';
import { edgeDistance, heroAt, isTargetable } from './state';
import type { FoeUnit, HeroUnit, TitanSkill, TitanState, TitanStepInput } from './types';

/** Which skill is worth using now. */

interface Moment {
  /**
   * May be missing: attacks then score nothing, but support can still be chosen.
   */
  readonly target: FoeUnit | undefined;
  readonly role: Role;
  /** There is a fight to be had. */
  readonly engaged: boolean;
  /** Something is about to strike this hero. */
  readonly threatened: boolean;
}

function foesNear(context: PartyContext, x: number, z: number, reach: number): number {
  let count = 0;
  for (const foe of context.foes) {
    // The radius is added, so a foe counts once its rim is inside.
    const far = reach + foe.r;
    if ((foe.x - x) * (foe.x - x) + (foe.z - z) * (foe.z - z) <= far * far) count++;
  }
  return count;
}

function alliesWithin(run: TitanState, hero: HeroUnit, reach: number): number {
  let count = 0;
  for (let slot = 0; slot < 4; slot++) {
    const other = heroAt(run, slot);
    if (!isTargetable(other) || other === hero) continue;
    if (dist2(other.x, other.z, hero.x, hero.z) <= reach * reach) count++;
  }
  return count;
}

function strikeWorth(context: PartyContext, hero: HeroUnit, skill: TitanSkill, target: FoeUnit, role: Role): number {
  const mul = skill.mul ?? 0;
  const room = edgeDistance(hero, target);
  const close = hero.hero.spec.attack === 'melee';
  // Beyond these distances a strike is worth nothing, however strong it is.
  if (room > (close ? 9 : 12)) return 0;
  let worth = mul;
  // Each foe besides the target adds half of `mul`: with `mul` 2 and three foes in the circle, 2 +
  // 2 = 4.
  if (skill.r) worth += 0.5 * mul * Math.max(0, foesNear(context, target.x, target.z, skill.r) - 1);
  // Halved for a melee hero who is no tank and would have to leap at a boss.
  return close && role !== 'tank' && target.kind === 'boss' && room > 2.5 ? worth / 2 : worth;
}

function attackWorth(context: PartyContext, hero: HeroUnit, skill: TitanSkill, target: FoeUnit, role: Role): number {
  const mul = skill.mul ?? 0;
  let worth = 0;
  if (skill.k === 'strike') worth = strikeWorth(context, hero, skill, target, role);
  if (skill.k === 'nova' && mul > 0) {
    const reach = skill.r ?? 3;
    let count = foesNear(context, hero.x, hero.z, reach);
    // A boss in reach adds two to the count, so a nova is worth using on it alone. With `mul` 2
    // and a count of 3 the worth is 3.
    if (context.boss && !context.boss.off && edgeDistance(hero, context.boss) <= reach) count += 2;
    if (count >= 2) worth = mul * count * 0.5;
  }
  if (skill.k === 'volley') worth = mul * Math.min(foesNear(context, hero.x, hero.z, 12), skill.n ?? 1) * 0.6;
  // Breaking a cast is worth much, 9 for a stun of 1.5, but it never rescues an attack that is
  // worth nothing by itself.
  if (worth > 0 && skill.stun && target.foe.cast) worth += 6 * skill.stun;
  // Short cooldowns and boss fights skip the thrift below.
  if (context.boss || skill.cd < 20) return worth;
  // The great ones are kept for foes that are worth them.
  const waste = target.hp < 0.25 * target.maxHp || (context.foes.length < 3 && !target.foe.elite);
  return waste ? 0 : worth;
}

function tauntWorth(context: PartyContext, hero: HeroUnit, reach: number): number {
  let worth = 0;
  for (const foe of context.foes) {
    // Only foes that are after somebody else count. The hero's radius is added because the reach
    // runs from his centre.
    if (foe.target < 0 || foe.target === hero.id || edgeDistance(hero, foe) + hero.r > reach) continue;
    worth += foe.kind === 'boss' ? 25 : foe.foe.elite ? 8 : 3;
  }
  return worth;
}

function guardWorth(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  skill: TitanSkill,
  threatened: boolean,
): number {
  const { boss } = context;
  const { ally } = skill;
  let worth = 0;
  // A blow about to land outweighs the other reasons together, so guards are mostly kept for it.
  if (threatened) worth += 14;
  else if (boss?.target === hero.id && hero.hp < 0.7 * hero.maxHp) worth += 4;
  if (!ally) return worth;
  if (boss?.foe.cast && alliesWithin(run, hero, ally) >= 2) worth += 3;
  // Only for skills without an attack; the others are not spent as a mere shield for the weak.
  if (skill.k === 'none' && lowestHealth(run, hero.x, hero.z, ally) < 0.65) worth += 4;
  return worth;
}

function scoreSkill(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  skill: TitanSkill,
  { target, role, engaged, threatened }: Moment,
): number {
  // Under threat, attacks and rage score nothing, while taunt, heal and guard still count.
  const free = engaged && !threatened;
  let score = free && target ? attackWorth(context, hero, skill, target, role) : 0;
  if (skill.taunt && role === 'tank' && engaged) score += tauntWorth(context, hero, skill.r ?? 9);
  if (skill.heal) {
    const lowest = lowestHealth(run, hero.x, hero.z, skill.ally ?? 0);
    // The lower the health, the more urgent: at 0.4 the score is 8 + 0.2 * 20 = 12.
    if (lowest < 0.6) score += 8 + (0.6 - lowest) * 20;
    else if (hero.hp < 0.5 * hero.maxHp) score += 6;
  }
  if (skill.guard && engaged) score += guardWorth(run, context, hero, skill, threatened);
  if (skill.rage && free) score += context.boss ? 4 : context.foes.length >= 3 ? 2 : 0;
  return score;
}

/** Whether a strike would carry a melee hero onto warned ground. */
function leapsIntoDanger(run: TitanState, hero: HeroUnit, skill: TitanSkill, target: FoeUnit | undefined): boolean {
  if (skill.k !== 'strike' || !target || hero.hero.spec.attack !== 'melee') return false;
  const dx = hero.x - target.x;
  const dz = hero.z - target.z;
  // Kept above zero, because the direction is divided by it when both stand on one spot.
  const d = Math.max(Math.sqrt(dx * dx + dz * dz), 1e-4);
  // The same gap and the same 0.6 as in `strike`, so the place tested is where the dash would end
  // if it is long enough. Change them together.
  const gap = target.r + hero.r + 0.2;
  return d > gap + 0.6 && dangerAt(run, hero.id, target.x + (dx / d) * gap, target.z + (dz / d) * gap, hero.r, 2) > 0;
}

/** Writes the best ready skill into the hero's input, if any is worth it. */
export function chooseSkill(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  moment: Moment,
  out: TitanStepInput,
): void {
  const { skT, spec } = hero.hero;
  // The bar that even the best skill must clear. Since a score has to be higher than `best`, ties
  // go to the earlier slot.
  let best = 0.5;
  for (let slot = 0; slot < spec.sk.length; slot++) {
    const skill = spec.sk[slot];
    if (!skill || (skT[slot] ?? 0) > TIME_EPS) continue;
    const score = scoreSkill(run, context, hero, skill, moment);
    // The look at the ground comes second, so it is made only for a skill that would win. A leap
    // into danger leaves the earlier choice standing.
    if (score <= best || leapsIntoDanger(run, hero, skill, moment.target)) continue;
    best = score;
    out.sk = slot;
    if (moment.target) out.tgt = moment.target.id;
  }
}
