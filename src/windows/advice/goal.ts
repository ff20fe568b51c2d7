import { altered } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { buildingCost } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { issuableEdicts } from '../../game/town/lord';
import { missionsOpen } from '../../game/town/opened';
import { spotFor } from './steps';

/** What can be done while a goal waits, and where what it wants could stand. */

interface IdleJob {
  label: string;
  act: string;
  v?: string;
}

/** An edict does nothing in a city without heroes. */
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

/** The first free plot on which it could stand, -1 for none; a lack of gold must not hide it. */
export function freePlot(city: City, type: string, fits?: (plot: number) => boolean): number {
  const rich = city.treasury < buildingCost(type, 1) ? altered(city, { treasury: Number.MAX_SAFE_INTEGER }) : city;
  return spotFor(rich, type, fits);
}
