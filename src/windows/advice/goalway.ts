import { BUILDINGS } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { freePlot, nextGoal } from './goal';

/** Where a goal is worked on: its card leads there. */

export interface Way {
  readonly act: string;
  readonly v: string;
}

/** Goals that are reached in a building other than the one they are named after. */
const IN_BUILDING: Readonly<Record<string, string>> = {
  arenaWin: 'arena',
  relic: 'arena',
  runes: 'blacksmith',
  forge: 'workshop',
  forged: 'workshop',
  guests: 'motel',
};

const HEROES: Way = { act: 'tab', v: 'heroes' };

const WAYS: Readonly<Record<string, Way>> = {
  heroes6: HEROES,
  heroes12: HEROES,
  epic: HEROES,
  legends: HEROES,
  heroes: { act: 'travellers', v: '' },
  worldBoss: { act: 'focusWB', v: '' },
  siege: { act: 'wall', v: '' },
  project: { act: 'mtab', v: 'projects' },
  missions: { act: 'tab', v: 'missions' },
};

/** To the building, or to a place for it; to the castle while it can't be built yet. */
function toBuilding(city: City, type: string): Way {
  const standing = city.plots.findIndex((plot) => plot.type === type);
  if (standing >= 0) return { act: 'focusPlot', v: String(standing) };
  const plot = freePlot(city, type);
  return plot > 0 ? { act: 'advShow', v: `${plot}:${type}` } : { act: 'focusPlot', v: '0' };
}

/** The zone that is to be opened next, or the one whose boss is there; else the last that is open. */
function toZone({ zones, monsters }: City, opening: boolean): Way {
  const locked = zones.findIndex(({ unlocked }) => !unlocked);
  const last = (locked < 0 ? zones.length : locked) - 1;
  const boss = monsters.find((one) => one.boss && one.hp > 0 && one.zone >= 0 && zones[one.zone]?.unlocked);
  const zone = opening && locked > 0 ? locked : (boss?.zone ?? last);
  return { act: 'focusZone', v: String(zone) };
}

export function goalWay(city: City, id: string): Way {
  const way = WAYS[id];
  if (way) return way;
  const type = IN_BUILDING[id] ?? id;
  if (Object.hasOwn(BUILDINGS, type)) return toBuilding(city, type);
  if (id.startsWith('hall')) return { act: 'focusPlot', v: '0' };
  const goal = nextGoal(city);
  if (goal && 'z' in goal) return { act: 'focusZone', v: String(goal.z) };
  return toZone(city, id.startsWith('zone'));
}
