import { HOUSING_LIMIT, housingCap, housingCapped } from '../../core/formulas/cityrules';
import { rootOf } from '../../core/formulas/formulas';
import { plotFree } from '../../core/map/layout';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { BUILDINGS, buildingCost, buildingName, TOP_HALL } from '../../core/tables/buildings';
import { WARP_LEY_COST } from '../../core/tables/goods';
import { SPACETECH_ORE_COST, WARP_LEY } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { realmHeroes } from '../../game/heroes/warp';
import { activeBuilds, builderSlots, hallUpgradeBlock, plotLevelCap } from '../../game/town/build';
import { goodCount } from '../../game/town/goods';
import type { Advice } from './needs';
import { affords, TRIFLE } from './purse';

/** What the advisor sees when he looks at a city, before he says anything. */

/** The next castle level, when it comes before all other work. */
interface HallPlan {
  level: number;
  cost: number;
  /** Other work is still worth it up to this price. */
  cheap: number;
}

export interface Look {
  readonly city: City;
  readonly heroes: readonly Hero[];
  readonly hall: number;
  readonly freePlot: boolean;
  /** Nothing but gold keeps the castle from its next level. */
  readonly hallReady: boolean;
  readonly builderFree: boolean;
  readonly plan: HallPlan | null;
  readonly cap: number;
  readonly crowded: boolean;
  readonly said: Advice[];
  /** Which of his thoughts is speaking. */
  thought: string;
  /** Houses could still be built or raised. */
  houseAdvised: boolean;
}

/** Without these a city doesn't work; in the order in which they are missed. */
export const ESSENTIALS = ['inn', 'blacksmith', 'alchemist', 'armorer', 'market', 'temple'] as const;

/** What makes heroes stronger, in the order in which it helps. */
export const POWER_BUILDINGS = ['blacksmith', 'armorer', 'academy', 'guild', 'warhall', 'bastion'] as const;

/** Beyond these the lord himself keeps his heroes unhappy. */
export const DEAR_TAX = 0.15;
export const DEAR_PRICES = 1.2;

/** So many of the houses that a city lives on may still have room to grow while the castle comes first. */
const LAGGING = 2;

/** It is there, or will be: whoever builds it already needn't be told to. */
export const stands = ({ plots }: City, kind: string): boolean => plots.some(({ type }) => type === kind);

/** The highest level that a building can be raised to for now. */
export const reachable = (city: City, kind: string): number =>
  Math.min(plotLevelCap(city, kind), BUILDINGS[kind]?.maxLevel ?? 0);

/** Buildings that the lord raises when he has gold to spare. */
export const ordinary = (city: City, kind: string): boolean =>
  kind !== 'monument' && kind !== 'home' && !(kind === 'warp' && isRealm(city));

function lagging(city: City): number {
  let count = 0;
  for (const { type, level, build } of city.plots) {
    if (!type || !ESSENTIALS.some((kind) => kind === type)) continue;
    if ((build?.to ?? level) < reachable(city, type)) count++;
  }
  return count;
}

function hallPlan(city: City, freePlot: boolean): HallPlan | null {
  const missing = freePlot && ESSENTIALS.some((kind) => buildingLevel(city, kind) === 0);
  if (missing || lagging(city) > LAGGING) return null;
  const level = hallLevel(city) + 1;
  const cost = buildingCost('townhall', level);
  return { level, cost, cheap: TRIFLE * cost };
}

/** Those of the old city who could settle in the New Realm at once, if they had beds there. */
export function comers(city: City): number {
  const home = rootOf(city);
  return home === city ? 0 : Math.min(realmHeroes(home).length, Math.floor(goodCount(home, 'ley') / WARP_LEY));
}

export function lookAt(city: City): Look {
  const hall = hallLevel(city);
  const heroes = city.heroes.filter(({ state }) => state !== 'gone');
  const freePlot = city.plots.some((_, i) => plotFree(city, i));
  const hallReady = hall < TOP_HALL && !city.plots[0]?.build && !hallUpgradeBlock(city, hall + 1);
  const cap = housingCap(city);
  return {
    city,
    heroes,
    hall,
    freePlot,
    hallReady,
    builderFree: activeBuilds(city) < builderSlots(city),
    plan: hallReady ? hallPlan(city, freePlot) : null,
    cap,
    crowded: heroes.length + comers(city) >= cap && !(housingCapped(city) && cap >= HOUSING_LIMIT),
    said: [],
    thought: '',
    houseAdvised: false,
  };
}

// Buildings

export const iconOf = (kind: string): string => BUILDINGS[kind]?.icon ?? '';
export const nameOf = ({ city }: Look, kind: string): string => buildingName(kind, isRealm(city));
export const canPay = ({ city }: Look, cost: number): boolean => affords(city, cost);

interface OreNeed {
  o: number;
  e: number;
  ho: number;
  he: number;
  enough: boolean;
}

export function oresFor(city: City, level: number): OreNeed {
  const [o, e] = [SPACETECH_ORE_COST.orik[level] ?? 0, SPACETECH_ORE_COST.eter[level] ?? 0];
  const [ho, he] = [goodCount(city, 'orik'), goodCount(city, 'eter')];
  return { o, e, ho, he, enough: ho >= o && he >= e };
}

/** The next level waits for something that gold can't buy. */
export function waitsForGoods(city: City, kind: string, level: number): boolean {
  if (kind === 'warp') return goodCount(city, 'ley') < (WARP_LEY_COST[level] ?? 0);
  return kind === 'spacetech' && !oresFor(city, level).enough;
}
