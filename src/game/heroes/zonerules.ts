import { t } from '../../core/i18n';
import { huntsAt } from '../../core/state/hero';
import { moonUp } from '../../core/tables/moon';
import { cityZones } from '../../core/tables/zones';
import type { City, ZoneRule } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Refusal } from '../orders/order';
import { skyMechReady } from './mechstate';

/** Nobody orders heroes about; the lord only says where they may hunt. */

/** 0 open, 1 for picked heroes only, 2 closed. */
type ZoneMode = 0 | 1 | 2;

/** Limits of the heroes in a zone; 0 is none. */
export const ZONE_CAP_STEPS = [0, 5, 10, 20] as const;
/** So many can be picked for one zone. */
export const PICKS_MAX = 60;

const ruleOf = (city: City, zone: number): ZoneRule | undefined => (zone > 0 ? city.zr?.[zone] : undefined);

/** While the Crimson Moon is up, the far grounds take picked heroes only, unless the lord lifted that. */
function moonListDefault(city: City, zone: number): boolean {
  if (city.moonFree) return false;
  const row = cityZones(city)[zone];
  return (row?.front !== undefined || row?.wild !== undefined) && moonUp(city);
}

/** Until the moon sets, only picked heroes hunt there: its lord has said nothing else. */
export const moonKeepsOut = (city: City, zone: number): boolean =>
  ruleOf(city, zone)?.m === undefined && moonListDefault(city, zone);

export function zoneRuleMode(city: City, zone: number): ZoneMode {
  if (zone <= 0) return 0;
  return ruleOf(city, zone)?.m ?? (moonListDefault(city, zone) ? 1 : 0);
}

const isPicked = (city: City, hero: Hero, zone: number): boolean => ruleOf(city, zone)?.ids?.includes(hero.id) ?? false;

export function zoneAllows(city: City, hero: Hero, zone: number): boolean {
  if (cityZones(city)[zone]?.front?.sky && !skyMechReady(city, hero)) return false;
  const mode = zoneRuleMode(city, zone);
  return mode === 0 || (mode === 1 && isPicked(city, hero, zone));
}

/** He keeps away from where he fell, whoever calls; where he was only lonely he comes back with others. */
const fellThere = ({ shun }: Hero, zone: number, now: number): boolean =>
  shun !== undefined && shun[0] === zone && shun[1] > now && !shun[2];

/** Whether he would come along to a ground: his lord lets him, and he hasn't just fallen there. */
export const mayHunt = (city: City, hero: Hero, zone: number): boolean =>
  zoneAllows(city, hero, zone) && !fellThere(hero, zone, city.time);

/** The lord wants him there. */
export const zonePicks = (city: City, hero: Hero, zone: number): boolean =>
  zoneRuleMode(city, zone) === 1 && zoneAllows(city, hero, zone);

export const zoneRuleCap = (city: City, zone: number): number => ruleOf(city, zone)?.cap ?? 0;

export function zoneFull(city: City, zone: number, there: number, added = 1): boolean {
  const cap = zoneRuleCap(city, zone);
  return cap > 0 && there + added > cap;
}

/** Heroes hunting in a zone or walking there, counted afresh; the world step keeps its own running count. */
export function zoneHeroCount(city: City, zone: number): number {
  let n = 0;
  for (const hero of city.heroes) if (huntsAt(hero, zone)) n++;
  return n;
}

// The lord's rules

const canHaveRule = (city: City, zone: number): boolean =>
  Number.isInteger(zone) && zone >= 1 && zone < cityZones(city).length;

function storeRule(city: City, zone: number, rule: ZoneRule): void {
  const rules = { ...city.zr };
  if (Object.keys(rule).length > 0) rules[zone] = rule;
  else delete rules[zone];
  if (Object.keys(rules).length > 0) city.zr = rules;
  else delete city.zr;
}

export function setZoneRule(city: City, zone: number, mode: number, cap: number): Refusal {
  if (!canHaveRule(city, zone)) return t('zr.err.zone');
  if (mode !== 0 && mode !== 1 && mode !== 2) return t('zr.err.mode');
  if (!ZONE_CAP_STEPS.some((step) => step === cap)) return t('zr.err.cap');
  const { m, cap: before = 0, ids } = ruleOf(city, zone) ?? {};
  // Whoever only sets a limit says nothing about the moon.
  const opened = m === 0 || (cap === before && moonListDefault(city, zone));
  storeRule(city, zone, { ...(mode || opened ? { m: mode } : {}), ...(cap ? { cap } : {}), ...(ids ? { ids } : {}) });
}

export function zonePick(city: City, zone: number, heroes: readonly number[]): Refusal {
  if (!canHaveRule(city, zone)) return t('zr.err.zone');
  const here = new Set(city.heroes.filter(({ state }) => state !== 'gone').map(({ id }) => id));
  const ids = [...new Set(heroes)].filter((id) => here.has(id)).slice(0, PICKS_MAX);
  const { ids: _old, ...rule } = ruleOf(city, zone) ?? {};
  storeRule(city, zone, ids.length > 0 ? { ...rule, ids } : rule);
}

export function setMoonRule(city: City, on: boolean): Refusal {
  if (on) delete city.moonFree;
  else city.moonFree = true;
  return undefined;
}
