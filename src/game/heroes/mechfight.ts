import { dist2 } from '../../core/math';
import { heroAtk } from '../../core/state/hero';
import { BRAWLER_MECH, FLAMER_MECH, GUNNER_MECH, MEDIC_MECH } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { bodyWithin, damageMonster, showHit } from '../hunt/damage';
import { killMonster } from '../hunt/loot';
import { fullHealth } from '../hunt/odds';
import { eliteMayFight } from '../hunt/targets';
import { pushEvent } from '../step/events';
import { huntersIn, monstersIn } from '../step/fieldlists';
import { hasMech } from './mechstate';

/** What a robot adds to its pilot's attack. */

const STOMP_EVERY = 3;
const WORN = 0.98;

/** One heal or repair by a medic's robot. */
function medicMechAct(city: City, hero: Hero): void {
  const reach2 = MEDIC_MECH.r * MEDIC_MECH.r;
  let wounded: Hero | null = null;
  let least: number = MEDIC_MECH.wound;
  let worn: Hero | null = null;
  let shell = WORN;
  for (const other of huntersIn(city, hero.zone)) {
    if (other.state !== 'hunting' || other.zone !== hero.zone || other.hp <= 0) continue;
    if (dist2(other.x, other.z, hero.x, hero.z) > reach2) continue;
    const share = other.hp / fullHealth(city, other);
    if (share < least) {
      least = share;
      wounded = other;
    }
    if (other.mech && other.mech.f < shell && hasMech(city, other)) {
      shell = other.mech.f;
      worn = other;
    }
  }
  const helped = wounded ?? worn;
  if (!helped) return;
  if (wounded) {
    const max = fullHealth(city, wounded);
    wounded.hp = Math.min(max, wounded.hp + MEDIC_MECH.heal * max);
  } else if (helped.mech) {
    helped.mech.f = Math.min(1, helped.mech.f + MEDIC_MECH.repair);
  }
  pushEvent({ t: 'mech', id: hero.id, k: 'heal', x: hero.x, z: hero.z, tx: helped.x, tz: helped.z, to: helped.id });
}

/** The robot strikes those around; `form` is what auras and stamina make of the pilot's attack. */
export function mechAttack(city: City, hero: Hero, struck: Monster, form: number): void {
  const { mech } = hero;
  if (!mech) return;
  if (mech.k === 'medic') {
    medicMechAct(city, hero);
    return;
  }
  const stomps = mech.k === 'brawler';
  if (stomps) {
    mech.n = ((mech.n ?? 0) + 1) % STOMP_EVERY;
    if (mech.n !== 0) return;
  }
  const arms = stomps ? BRAWLER_MECH : mech.k === 'gunner' ? GUNNER_MECH : FLAMER_MECH;
  const x = stomps ? hero.x : struck.x;
  const z = stomps ? hero.z : struck.z;
  const k = stomps ? 'stomp' : mech.k === 'gunner' ? 'burst' : 'flame';
  pushEvent({ t: 'mech', id: hero.id, k, x: hero.x, z: hero.z, tx: struck.x, tz: struck.z });
  const elites = eliteMayFight(hero, struck.zone);
  let left: number = arms.n;
  for (const monster of monstersIn(city, struck.zone)) {
    if (left === 0) return;
    if (monster === struck || monster.hp <= 0 || monster.peace || (monster.el && !elites)) continue;
    if (!bodyWithin(monster, x, z, arms.r)) continue;
    left--;
    showHit(monster, 1, damageMonster(city, hero, monster, heroAtk(city, hero) * arms.share * form), false);
    if (monster.hp <= 0) killMonster(city, monster, hero);
  }
}
