import { holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { usualGround } from '../heroes/zonechoice';
import { bossThreat, crowdFactor, heroVsMonster, joinsBossCrowd } from './odds';

/** For the advisor: which bosses the heroes of a city dare to fight. */

/** So many of those who hunt on a ground are there at a time; the others rest or shop. */
const OUT_AT_ONCE = 2 / 3;

function takenOn(city: City, boss: Monster): boolean {
  const odds = crowdFactor(bossThreat(boss), 0);
  let sum = 0;
  for (const hero of city.heroes) {
    if (hero.state === 'dead' || hero.state === 'gone') continue;
    const ratio = heroVsMonster(city, hero, boss);
    if (!joinsBossCrowd(hero, ratio) || usualGround(city, hero) !== boss.zone) continue;
    sum += OUT_AT_ONCE * Math.sqrt(ratio);
    if (sum * sum * odds >= 1) return true;
  }
  return false;
}

/**
 * Whether the city's heroes would take on a boss. Asked between steps, for the lord: it counts everybody where he usually hunts,
 * not where he is just now.
 */
export function bossDared(city: City, boss: Monster): boolean {
  holdCityFactors(city);
  try {
    return takenOn(city, boss);
  } finally {
    releaseCityFactors();
  }
}
