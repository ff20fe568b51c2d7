import { nextZone } from '../../core/formulas/cityrules';
import { buildingLevel } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { Aim } from '../../game/goals/citygoals';
import { freePlot } from './goal';

/** Where a goal is worked on: its card leads there. */

export interface Way {
  readonly act: string;
  readonly v: string;
}

const wayTo = (act: string, v: string | number = ''): Way => ({ act, v: String(v) });
const HEROES = wayTo('tab', 'heroes');

/** To the building, or to a place for it; to the castle while it can't be built yet. */
function toBuilding(city: City, type: string): Way {
  const standing = city.plots.findIndex((plot) => plot.type === type);
  if (standing >= 0) return wayTo('focusPlot', standing);
  const plot = freePlot(city, type);
  return plot > 0 ? wayTo('advShow', `${plot}:${type}`) : wayTo('focusPlot', 0);
}

/** The land whose boss is there; else the last that is open. */
function toHunt({ zones, monsters }: City): Way {
  const locked = zones.findIndex(({ unlocked }) => !unlocked);
  const boss = monsters.find((one) => one.boss && one.hp > 0 && one.zone >= 0 && zones[one.zone]?.unlocked);
  return wayTo('focusZone', boss?.zone ?? (locked < 0 ? zones.length : locked) - 1);
}

export function goalWay(city: City, aim: Aim): Way {
  switch (aim.k) {
    case 'build':
      return toBuilding(city, aim.kind);
    case 'castle':
      return wayTo('focusPlot', 0);
    case 'land':
      return nextZone(city) > 0 ? wayTo('focusZone', nextZone(city)) : toHunt(city);
    case 'boss':
      return aim.z === undefined ? toHunt(city) : wayTo('focusZone', aim.z);
    case 'people':
      return HEROES;
    case 'settlers':
      return wayTo('travellers');
    case 'arena':
      // A match is told of in the arena's own window: champions, rivals, the last fight.
      return buildingLevel(city, 'arena') > 0 ? wayTo('tab', 'arena') : toBuilding(city, 'arena');
    case 'giant':
      return wayTo('focusWB');
    case 'siege':
      return wayTo('wall');
    case 'project':
      return wayTo('mtab', 'projects');
    case 'missions':
      return wayTo('tab', 'missions');
    case 'champion':
    case 'runes':
      return toBuilding(city, 'blacksmith');
    case 'forge':
      return toBuilding(city, 'workshop');
    case 'paragon':
      return toBuilding(city, 'epic');
    case 'comes':
      if (aim.at === 'heroes') return HEROES;
      return aim.at === 'hunt' ? toHunt(city) : toBuilding(city, aim.at);
  }
}
