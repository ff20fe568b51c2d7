import { effLevel } from '../../core/formulas/formulas';
import { called, said, type Words } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import type { Errand } from '../../core/tables/errands';
import { reviveDelay } from '../../core/tables/tuning';
import { SHUN_TIME } from '../../core/tables/worldboss';
import { ALTAR, cityZones, DEPTHS, HORDE_LINE, TURTLE_GROUND, WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { lordOf, lordPower } from '../defence/lords';
import { heroBeaten } from '../hunt/duelend';
import { countTensionDeath } from '../hunt/tension';
import { insideWalls } from '../land/obstacles';
import { pushEvent } from '../step/events';

/** What is written, lost and remembered when a hero falls, wherever it happens. */

const GRIEF_TIME = 150;
/** The first deaths of a small city are news; later they are daily life. */
const SMALL_CITY = 8;

/** Errands and places with words of their own. */
const GOAL_WHERE: Readonly<Partial<Record<Errand, string>>> = {
  mission: 'mission.where',
  tz: 'tz.where',
  kup: 'kups.where',
};
const PLACE_WHERE: Readonly<Record<number, string>> = {
  [ALTAR]: 'sim.where.altar',
  [TURTLE_GROUND]: 'sim.where.turtle',
  [DEPTHS]: 'maden.where',
};

function deathPlace(city: City, hero: Hero): Words {
  const key = GOAL_WHERE[hero.goal.k] ?? PLACE_WHERE[hero.zone];
  if (key) return said(key);
  const zone = cityZones(city)[hero.zone];
  if (zone) return called(zone);
  const defends = hero.state === 'hunting' && (hero.zone === WALLS || hero.zone === HORDE_LINE);
  if (defends) return said('sim.where.defense');
  return said(insideWalls(hero.x, hero.z) ? 'sim.where.city' : 'sim.where.road');
}

/** The zone he keeps away from for a while: where he fell, else where his killer came from. The first zone is home. */
function shunnedZone(hero: Hero, killer: Monster | null): number {
  if (hero.zone > 0) return hero.zone;
  return killer && killer.zone > 0 && hero.goal.k !== 'mission' ? killer.zone : -1;
}

/** A hired sword's service ends, by time or by death. */
export function mercFalls(_city: City, hero: Hero): void {
  hero.merc = undefined;
}

/** The hero's health is gone; everything else that his death means happens here. */
export function heroDied(city: City, hero: Hero, killer: Monster | null = null, where?: Words): void {
  const rival = killer?.type === 'rival' ? killer : null;
  if (rival) heroBeaten(city, hero, rival);
  const lord = rival?.lord ?? 0;
  const news = {
    name: hero.name,
    level: hero.level,
    where: where ?? deathPlace(city, hero),
    lord: rival ? called(lordOf(lord)) : '',
    rival: rival?.nm ?? '',
    rl: rival?.level ?? 0,
    pow: rival ? Math.round(10 * lordPower(city, lord)) / 10 : '',
  };
  const first = hero.deaths === 0;
  heroNote(city, hero, said(rival ? 'sim.note.diedRival' : 'sim.note.died', news), first ? 1 : undefined);
  if (!rival) {
    countTensionDeath(city, hero.zone >= 0 ? hero.zone : (killer?.zone ?? -1));
    const shun = shunnedZone(hero, killer);
    if (shun > 0) {
      hero.shun = [shun, city.time + SHUN_TIME];
      heroNote(city, hero, said('sim.note.shun', { where: called(cityZones(city)[shun]) }));
    }
  }
  layDown(city, hero);
  pushEvent({ t: 'death', id: hero.id, x: hero.x, z: hero.z });
  // Whoever tells of a whole battle names all its fallen.
  if (where) return;
  const kind = first && city.heroes.length < SMALL_CITY ? 'bad' : 'info';
  pushLog(city, line(rival ? 'sim.log.diedRival' : 'sim.log.died', news), kind);
}

function layDown(city: City, hero: Hero): void {
  const horde = city.horde?.on;
  if (horde && hero.zone === HORDE_LINE) {
    horde.fell ??= [];
    horde.fell.push(hero.id);
  }
  hero.state = 'dead';
  hero.hp = 0;
  hero.bag = 0;
  if (hero.mine) delete hero.mine['ore'];
  hero.deaths++;
  hero.griefTime = GRIEF_TIME;
  hero.target = -1;
  hero.path.length = 0;
  hero.timer = reviveDelay(effLevel(city, 'temple'));
  if (hero.merc) mercFalls(city, hero);
  city.totals.deaths++;
}
