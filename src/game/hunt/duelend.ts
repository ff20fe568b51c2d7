import { called, said, type Words } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import { RIVAL_GOLD_TAKE } from '../../core/tables/tuning';
import { cityZones, WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { lordOf, lordRecords } from '../defence/lords';
import { pushEvent } from '../step/events';

/** What a duel with a neighbour's hero leaves behind. */

const duelPlace = (city: City, { zone }: Monster): Words =>
  called(cityZones(city)[zone]) || said(zone === WALLS ? 'sim.where.defense' : 'sim.log.sharedZoneFallback');

/** One of our heroes felled a rival: the purse is his. */
export function rivalBeaten(city: City, rival: Monster, hero: Hero): void {
  const from = rival.lord ?? 0;
  const gold = rival.purse ?? 0;
  const record = lordRecords(city)[from];
  hero.bag += gold;
  if (record) {
    record.losses = (record.losses ?? 0) + 1;
    record.taken = (record.taken ?? 0) + gold;
  }
  pushEvent({ t: 'pvp', win: true, x: rival.x, z: rival.z, gold });
  if (rival.zone === WALLS) return;
  const news = { lord: called(lordOf(from)), rival: rival.nm ?? '', level: rival.level, name: hero.name, gold };
  heroNote(city, hero, said('sim.note.pvpWon', news));
  pushLog(city, line('sim.log.pvpWon', { ...news, zone: duelPlace(city, rival) }), 'good');
  pushEvent({ t: 'bark', id: hero.id, k: 'victory' });
}

/** A rival felled one of our heroes and takes a part of his gold. */
export function heroBeaten(city: City, hero: Hero, rival: Monster): void {
  const from = rival.lord ?? 0;
  const gold = Math.round(hero.gold * RIVAL_GOLD_TAKE);
  const record = lordRecords(city)[from];
  hero.gold -= gold;
  rival.purse = (rival.purse ?? 0) + gold;
  if (record) {
    record.wins = (record.wins ?? 0) + 1;
    record.loot = (record.loot ?? 0) + gold;
  }
  const news = { zone: duelPlace(city, rival), name: hero.name, lord: called(lordOf(from)), rival: rival.nm ?? '' };
  pushLog(city, line('sim.log.pvpLost', { ...news, gold }), 'bad');
  pushEvent({ t: 'pvp', win: false, x: hero.x, z: hero.z, gold });
}
