import { inShape } from './areas';
import { dangerAt } from './danger';
import { heroAt, isActive, isFoe, isTargetable } from './state';
import type { FoeUnit, HeroUnit, Telegraph, TitanHeroSpec, TitanState } from './types';

/** What the party knows together: who does what, whom it fights, who shares which blow and who helps whom up. */

export type Role = 'tank' | 'melee' | 'ranged' | 'support';

export interface PartyContext {
  /** Step of the last look around. */
  tick: number;
  readonly role: Role[];
  /** Seconds in which each hero sees a danger. */
  readonly react: number[];
  /** Pulled foes that can be hit. */
  readonly foes: FoeUnit[];
  boss: FoeUnit | undefined;
  /** Foes beside the boss. */
  adds: number;
  tank: HeroUnit | undefined;
  /** Where the party stands, without its tank. */
  px: number;
  pz: number;
  /** The shared blow that each hero must stand in. */
  readonly soak: (Telegraph | null)[];
  /** The slot of the fallen hero whom each must help up, or -1. */
  readonly rev: number[];
  /** -1 for the led hero, then 0, 1, 2. */
  readonly rank: number[];
}

const REACTION_BY_TRAIT: Readonly<Record<string, number>> = {
  brave: 0.55,
  greedy: 0.6,
  normal: 0.7,
  loyal: 0.8,
  cautious: 0.9,
};

/** What a hero is made for; one of those who fight hand to hand will be the party's tank. */
export const roleOf = ({ role, attack }: Pick<TitanHeroSpec, 'role' | 'attack'>): Role =>
  role ? 'support' : attack === 'melee' ? 'melee' : 'ranged';

export function assignRoles(run: TitanState): Role[] {
  const roles: Role[] = [];
  let tank = -1;
  let firmness = -1;
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!hero) break;
    const { cls } = hero.hero.spec;
    roles.push(roleOf(hero.hero.spec));
    if (roles[slot] !== 'melee') continue;
    // Those born to it stand before warriors, and warriors before whoever is toughest.
    const calling = cls === 'tank' || cls === 'golem' ? 2e9 : cls === 'warrior' ? 1e9 : 0;
    const fit = calling > 0 ? calling : Math.min(hero.maxHp, 9e8);
    if (fit <= firmness) continue;
    firmness = fit;
    tank = slot;
  }
  if (tank >= 0) roles[tank] = 'tank';
  return roles;
}

function reactionOf(hero: HeroUnit | undefined, slot: number): number {
  if (!hero) return 0.7;
  const { id, trait } = hero.hero.spec;
  const own = Object.hasOwn(REACTION_BY_TRAIT, trait) ? (REACTION_BY_TRAIT[trait] ?? 0.7) : 0.7;
  return own + (((id * 37 + slot * 11) % 7) - 3) * 0.02;
}

const contexts = new WeakMap<TitanState, PartyContext>();

function meet(run: TitanState): PartyContext {
  const context: PartyContext = {
    tick: -1,
    role: assignRoles(run),
    react: [0, 1, 2, 3].map((slot) => reactionOf(heroAt(run, slot), slot)),
    foes: [],
    boss: undefined,
    adds: 0,
    tank: undefined,
    px: 0,
    pz: 0,
    soak: [null, null, null, null],
    rev: [-1, -1, -1, -1],
    rank: [-1, -1, -1, -1],
  };
  contexts.set(run, context);
  return context;
}

/** Whether the party's own mind moves a hero in this step. */
const isAiDriven = (run: TitanState, hero: HeroUnit): boolean =>
  hero.hero.slot !== run.ctl || hero.hero.ai.mode === run.tick;

function lookAround(run: TitanState, context: PartyContext): void {
  context.foes.length = 0;
  context.boss = undefined;
  for (let i = 4; i < run.units.length; i++) {
    const unit = run.units[i];
    if (!unit?.alive || !isFoe(unit) || unit.foe.aggro === 0) continue;
    if (unit.kind === 'boss') context.boss ??= unit;
    if (isTargetable(unit)) context.foes.push(unit);
  }
  const { boss, foes } = context;
  context.adds = boss ? foes.length - (boss.off ? 0 : 1) : 0;
}

function gather(run: TitanState, context: PartyContext): void {
  context.tank = undefined;
  let x = 0;
  let z = 0;
  let others = 0;
  let rank = 0;
  for (let slot = 0; slot < 4; slot++) {
    context.rank[slot] = slot === run.ctl ? -1 : rank++;
    const hero = heroAt(run, slot);
    if (!isActive(hero)) continue;
    if (context.role[slot] === 'tank') {
      context.tank = hero;
      continue;
    }
    x += hero.x;
    z += hero.z;
    others++;
  }
  context.px = others > 0 ? x / others : (context.tank?.x ?? 0);
  context.pz = others > 0 ? z / others : (context.tank?.z ?? 0);
}

/** The nearest free hero for one more place in a shared blow. */
function nextSharer(run: TitanState, context: PartyContext, blow: Telegraph): number {
  let choice = -1;
  let nearest = Number.POSITIVE_INFINITY;
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!isTargetable(hero) || context.soak[slot]) continue;
    if (!isAiDriven(run, hero) && !inShape(blow, hero.x, hero.z, -hero.r)) continue;
    const d = (hero.x - blow.x) * (hero.x - blow.x) + (hero.z - blow.z) * (hero.z - blow.z);
    if (d >= nearest) continue;
    nearest = d;
    choice = slot;
  }
  return choice;
}

function shareBlows(run: TitanState, context: PartyContext): void {
  context.soak.fill(null);
  for (const blow of run.tele) {
    if (blow.hits !== 0 || blow.soak <= 0) continue;
    for (let place = 0; place < blow.soak; place++) {
      const slot = nextSharer(run, context, blow);
      if (slot < 0) break;
      context.soak[slot] = blow;
    }
  }
}

function nextHelper(run: TitanState, context: PartyContext, fallen: HeroUnit): number {
  let choice = -1;
  let cheapest = Number.POSITIVE_INFINITY;
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!isActive(hero) || !isAiDriven(run, hero) || context.soak[slot] || context.rev[slot] !== -1) continue;
    const dx = hero.x - fallen.x;
    const dz = hero.z - fallen.z;
    let cost = Math.sqrt(dx * dx + dz * dz);
    if (context.role[slot] === 'support') cost -= 1000;
    if (context.role[slot] === 'tank' && context.boss) cost += 500;
    if (cost >= cheapest) continue;
    cheapest = cost;
    choice = slot;
  }
  return choice;
}

function helpUp(run: TitanState, context: PartyContext): void {
  context.rev.fill(-1);
  for (let slot = 0; slot < 4; slot++) {
    const fallen = heroAt(run, slot);
    if (!fallen?.hero.down || dangerAt(run, -1, fallen.x, fallen.z, 0.6, 1.5) > 0) continue;
    const helper = nextHelper(run, context, fallen);
    if (helper < 0) return;
    context.rev[helper] = slot;
    // In a titan's arena one pair of hands is all that the fight can spare.
    if (context.boss) return;
  }
}

/** Looked over once a step, whoever asks first. */
export function partyContext(run: TitanState): PartyContext {
  const context = contexts.get(run) ?? meet(run);
  if (context.tick === run.tick) return context;
  context.tick = run.tick;
  lookAround(run, context);
  gather(run, context);
  shareBlows(run, context);
  helpUp(run, context);
  return context;
}

export function lowestHealth(run: TitanState, x: number, z: number, reach: number): number {
  let lowest = 1;
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!isTargetable(hero)) continue;
    const dx = hero.x - x;
    const dz = hero.z - z;
    if (dx * dx + dz * dz <= reach * reach) lowest = Math.min(lowest, hero.hp / hero.maxHp);
  }
  return lowest;
}

/** Whoever fights hand to hand, and is therefore best met from afar. */
export const fightsClose = (foe: FoeUnit): boolean => foe.range <= 3.5;

/** Foes big enough to be surrounded; the others are simply run down. */
export const worthSurrounding = (foe: FoeUnit): boolean => foe.kind === 'boss' || foe.foe.elite;
