import { randRange } from '../../core/rand';
import { heroMaxHp, leaveGround } from '../../core/state/hero';
import { sharedKind } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import { awaitedGround } from '../hunt/awaitedboss';
import { walkTo } from '../land/routing';
import { pushEvent } from '../step/events';
import { monsterById } from '../step/fieldlists';
import { stepCache } from '../step/stepcache';
import { mayHunt } from './zonerules';

/** Heroes who leave for a hunting ground together, though they belong to no party. */

const FIT = 0.7;

export const fightsBoss = (hero: Hero): boolean => monsterById.get(hero.target)?.boss === true;

/** Whether a hero would come along at once: he is idle in town, or can leave his own ground without harm. */
export function mayComeAlong(city: City, hero: Hero, zone: number): boolean {
  const { k } = hero.goal;
  if (hero.griefTime > 0) return false;
  if (hero.state === 'town') {
    if (k === 'leave' || k === 'sell') return false;
  } else {
    const hunts = hero.state === 'hunting' && k === 'zone' && hero.zone >= 0 && hero.zone !== zone;
    if (!hunts || sharedKind(city, hero.zone) || fightsBoss(hero)) return false;
  }
  const isFit = mayHunt(city, hero, zone) && hero.hp >= FIT * heroMaxHp(city, hero);
  return isFit && awaitedGround(city, hero) === undefined;
}

/** Sends a group to meet in a zone; the angle is that of the gate for those who leave town, in degrees. */
export function setOutTogether(
  city: City,
  group: readonly Hero[],
  zone: number,
  [x, z]: Point,
  spread: number,
  exitAngle?: number,
): void {
  const count = stepCache.counts[zone];
  for (const hero of group) {
    const px = x + randRange(city, -spread, spread);
    const pz = z + randRange(city, -spread, spread);
    const hunts = hero.state === 'hunting';
    leaveGround(hero);
    hero.goal = { k: 'zone', zone };
    hero.tripKills = 0;
    hero.tripTime = 0;
    walkTo(hero, px, pz, hunts ? undefined : exitAngle);
    if (count) count.heroes++;
  }
  const [first] = group;
  if (first) pushEvent({ t: 'bark', id: first.id, k: 'wb' });
}
