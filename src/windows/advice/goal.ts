import { altered } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { isBuildPlot } from '../../core/map/layout';
import { hallLevel, isRealm } from '../../core/state/city';
import { buildingCost, TOP_HALL } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { issuableEdicts } from '../../game/town/lord';
import { missionsOpen } from '../../game/town/opened';
import type { Advice } from './look';
import { spotFor } from './steps';

/** What kind of goal the current one is, and what can be done while it waits. */

type GoalKind = { k: 'zone' | 'boss'; z: number } | { k: 'arena' | 'wboss' } | { k: 'hall'; lv: number };

// Which kind of goal it is

/** One change to the city each, and the kind of goal that it would complete. */
function* attempts(city: City): Generator<[GoalKind, City]> {
  const { zones, arena, worldBoss, plots } = city;
  for (let z = 1; z < zones.length; z++) {
    if (zones[z]?.unlocked) continue;
    yield [
      { k: 'zone', z },
      { ...city, zones: zones.map((one, i) => (i === z ? { ...one, unlocked: true } : one)) },
    ];
  }
  for (let z = 0; z < zones.length; z++) {
    const more = zones.map((one, i) => (i === z ? { ...one, bossKills: one.bossKills + 1 } : one));
    yield [
      { k: 'boss', z },
      { ...city, zones: more },
    ];
  }
  yield [{ k: 'arena' }, { ...city, arena: { ...arena, wins: arena.wins + 1 } }];
  yield [{ k: 'wboss' }, { ...city, worldBoss: { ...worldBoss, kills: worldBoss.kills + 1 } }];
  for (let lv = hallLevel(city) + 1; lv <= TOP_HALL; lv++) {
    yield [
      { k: 'hall', lv },
      { ...city, plots: plots.map((one, i) => (i === 0 ? { ...one, level: lv } : one)) },
    ];
  }
}

const kinds = new Map<number, GoalKind | null>();

/** Found by trying what would complete the goal: dozens of copies, so each goal is looked at once. */
export function nextGoal(city: City): GoalKind | null {
  if (isRealm(city)) return null;
  const goal = TUTORIAL_QUESTS[city.tutorial];
  if (!goal || goal.done(city)) return null;
  const known = kinds.get(city.tutorial);
  if (known !== undefined) return known;
  let found: GoalKind | null = null;
  for (const [kind, changed] of attempts(city)) {
    if (!goal.done(changed)) continue;
    found = kind;
    break;
  }
  kinds.set(city.tutorial, found);
  return found;
}

// Meanwhile

interface IdleJob {
  label: string;
  act: string;
  v?: string;
}

/** All of them are for those who live there. */
const edictOpen = (city: City): boolean => city.heroes.length > 0 && issuableEdicts(city).length > 0;

/** Up to two useful things to do; none that costs gold while the goal waits for gold. */
export function idleJobs(city: City, gold = false): IdleJob[] {
  const jobs: IdleJob[] = [];
  if (missionsOpen(city) && city.missions.list.some(({ out, heroes }) => !out && heroes.length === 0)) {
    jobs.push({ label: t('rira.w.jobBoard'), act: 'tab', v: 'missions' });
  }
  if (!gold && edictOpen(city)) jobs.push({ label: t('rira.w.jobEdict'), act: 'mtab', v: 'edicts' });
  if (city.arena.last) jobs.push({ label: t('rira.w.jobArena'), act: 'replay' });
  return jobs.slice(0, 2);
}

// What the advisor wants built

/** The first free plot on which it could stand, -1 for none; a lack of gold must not hide it. */
export function freePlot(city: City, type: string, fits?: (plot: number) => boolean): number {
  const rich = city.treasury < buildingCost(type, 1) ? altered(city, { treasury: Number.MAX_SAFE_INTEGER }) : city;
  return spotFor(rich, type, fits);
}

/** The free plot for what a piece of advice would have built. */
export function advicePlot(city: City, { build: type }: Advice): { plot: number; type: string } | null {
  const plot = type ? freePlot(city, type, isBuildPlot) : -1;
  return type && plot > 0 ? { plot, type } : null;
}
