import { isRecord } from '../../../src/core/outside';
import { SIEGE_AIMS, SIEGE_GROUPS, SIEGE_HZ, SIEGE_TIME } from '../../../src/core/tables/courtgrid';
import type { CourtAim, CourtEvent } from '../../../src/core/types/siege';

/** What a page sends of a siege. Only whole numbers in range go on to the judge. */

const EVENTS_MAX = 1000;
const LAST = SIEGE_TIME * SIEGE_HZ;
/** More than any court holds. */
const NUMBER_MAX = 4096;

const FIELDS: Readonly<Record<CourtEvent['k'], readonly string[]>> = {
  drop: ['u', 'x', 'z'],
  focus: ['g', 'b'],
  flag: ['b'],
  ult: ['u'],
  back: ['u'],
  aim: ['u', 'b'],
  pri: ['g', 'p'],
  retreat: [],
  end: [],
};

const isAim = (value: unknown): value is CourtAim => SIEGE_AIMS.some((aim) => aim === value);
const isWhole = (value: unknown, most: number): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= most;

function isEvent(value: unknown): value is CourtEvent {
  if (!isRecord(value) || typeof value.k !== 'string' || !Object.hasOwn(FIELDS, value.k)) return false;
  const fields = FIELDS[value.k as CourtEvent['k']];
  if (!isWhole(value.t, LAST) || Object.keys(value).length !== fields.length + 2) return false;
  return fields.every((field) => (field === 'p' ? isAim(value.p) : isWhole(value[field], NUMBER_MAX)));
}

/** The orders of a siege; null when no battle could have made such a list. */
export function readEvents(list: unknown): CourtEvent[] | null {
  if (!Array.isArray(list) || list.length > EVENTS_MAX) return null;
  let last = 0;
  for (const event of list) {
    if (!isEvent(event) || event.t < last) return null;
    last = event.t;
  }
  return list;
}

/** Groups and aims of so many heroes. */
export function readPlan(grp: unknown, pri: unknown, heroes: number): { grp: number[]; pri: CourtAim[] } | null {
  if (!Array.isArray(grp) || !Array.isArray(pri) || grp.length !== heroes || pri.length !== heroes) return null;
  return grp.every((g) => isWhole(g, SIEGE_GROUPS - 1)) && pri.every(isAim) ? { grp, pri } : null;
}
