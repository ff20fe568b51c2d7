import { dist2, TAU } from '../../core/math';
import { rand } from '../../core/rand';
import { said } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { leaveGround } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { helpRange } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { mayHunt, zoneFull } from '../heroes/zonerules';
import { routeAround, walkTo, zoneExitAngle } from '../land/routing';
import { pushEvent } from '../step/events';
import { huntersIn } from '../step/fieldlists';
import { helpedBoss, stepCache, zoneHeroCount } from '../step/stepcache';
import { awaitedGround } from './awaitedboss';
import { answersCall, fullHealth, heroVsMonster } from './odds';

/** Heroes of the New Realm who are too weak for a boss call others; those who hear it may come. */

const CALL_TIME = 60;
/** A call or a test rests the next one until its time is this far past. */
const CALL_REST = 30;
const STRONG_ENOUGH = 1.5;
const NO_CALL_BELOW = 0.4;

export function callForHelp(city: City, hero: Hero, boss: Monster): void {
  const state = city.zones[boss.zone];
  if (!state || boss.hp < NO_CALL_BELOW * boss.maxHp) return;
  if (state.help !== undefined && state.help > city.time - CALL_REST) return;
  let sum = 0;
  for (const fighter of huntersIn(city, boss.zone)) {
    if (fighter.state !== 'hunting' || fighter.target !== boss.id) continue;
    sum += Math.sqrt(Math.max(0, heroVsMonster(city, fighter, boss)));
  }
  if (sum * sum >= STRONG_ENOUGH) {
    state.help = city.time - 20;
    return;
  }
  state.help = city.time + CALL_TIME;
  state.helpBoss = boss.id;
  pushEvent({ t: 'bark', id: hero.id, k: 'help' });
  pushEvent({ t: 'help', id: hero.id, zone: boss.zone, x: boss.x, z: boss.z });
  const zone = cityZones(city)[boss.zone];
  if (zone && (state.unlocked || zone.shared)) {
    pushLog(city, line('sim.log.helpCall', { name: hero.name, boss: said(zone.bossKey) }), 'boss');
  }
}

function mayAnswer(city: City, hero: Hero, boss: Monster, reach: number): boolean {
  const { zone } = boss;
  if (zone === hero.zone || !(city.zones[zone]?.unlocked || cityZones(city)[zone]?.shared)) return false;
  if (!mayHunt(city, hero, zone) || zoneFull(city, zone, zoneHeroCount(zone))) return false;
  if (hero.zone >= 0 && dist2(hero.x, hero.z, boss.x, boss.z) > reach * reach) return false;
  // Who has a fight of his own to go to has no time for it.
  return answersCall(hero, boss, heroVsMonster(city, hero, boss)) && (awaitedGround(city, hero) ?? zone) === zone;
}

/** Sends the hero to the first standing call that he can and dares to follow. */
export function answerHelpCall(city: City, hero: Hero): boolean {
  if (helpedBoss.size === 0 || hero.hp < 0.6 * fullHealth(city, hero)) return false;
  const reach = helpRange(buildingLevel(city, 'beacon'));
  for (const boss of helpedBoss.values()) {
    if (boss.hp <= 0 || !mayAnswer(city, hero, boss, reach)) continue;
    const angle = rand(city) * TAU;
    const x = boss.x + 3 * Math.cos(angle);
    const z = boss.z + 3 * Math.sin(angle);
    const fromField = hero.zone >= 0;
    leaveGround(hero);
    hero.goal = { k: 'zone', zone: boss.zone };
    hero.tripKills = 0;
    hero.tripTime = 0;
    hero.ft = 1;
    const count = stepCache.counts[boss.zone];
    if (count) count.heroes++;
    if (fromField) {
      hero.path = routeAround(hero.x, hero.z, x, z);
      hero.state = 'moving';
    } else {
      const zone = cityZones(city)[boss.zone];
      walkTo(hero, x, z, zone && zoneExitAngle(zone));
    }
    pushEvent({ t: 'bark', id: hero.id, k: 'answer' });
    return true;
  }
  return false;
}

/** The boss that the hero came to help against, as long as that call stands. */
export function calledTarget(hero: Hero): Monster | null {
  if (!hero.ft) return null;
  const boss = helpedBoss.get(hero.zone);
  if (boss && boss.hp > 0) return boss;
  hero.ft = undefined;
  return null;
}
