/*
 * Follows the city's album from single kills to the complete collection. Counts, levels and relics
 * are written into a new city, then countBeast or updateCollection draws medals, badges and titles
 * from them. Titles and the rocketeers are granted only by updateCollection, so it has to run
 * after each change.
 */
import { describe, expect, it } from 'vitest';
import { newHero } from '../state/hero';
import { newCity } from '../state/newcity';
import { BASE_CLASSES } from '../tables/classes';
import { MONSTERS } from '../tables/monsters';
import { COLLECTION_SETS, RELIC_BY_ID } from '../tables/relics';
import {
  BESTIARY,
  beastDamageMul,
  classBonusFactor,
  countBeast,
  pickTitle,
  shownTitle,
  updateCollection,
} from './collection';

describe('the collection', () => {
  it('gives medals for kills, once each, and their damage against that species alone', () => {
    const city = newCity(1);
    const logged = city.log.length;
    // The hundred kills pass the steps at 25 and 100, which makes two log entries. Medals replace
    // each other: silver gives 1.02, not 1.03.
    for (let i = 0; i < 100; i++) countBeast(city, 'blob');
    // This species is not in the bestiary, so its kill is neither counted nor logged.
    countBeast(city, 'rival');
    expect(city.log.length - logged).toBe(2);
    expect([beastDamageMul(city, 'blob'), beastDamageMul(city, 'bat')]).toEqual([1.02, 1]);
  });

  it('remembers the best of each class, living or retired, and badges strengthen every hero', () => {
    const city = newCity(1);
    city.heroes.push(newHero(city, 41, 'bard'), newHero(city, 40, 'mage'));
    const retired = { name: '', rank: 0, kills: 0, bossKills: 0, arenaWins: 0, joined: 0, retired: 0 };
    city.legends.push({ ...retired, cls: 'tank', level: 90 }, { ...retired, cls: 'priest', level: 90 });
    updateCollection(city);
    expect(city.col.cls).toMatchObject({ mage: 40, tank: 90, bard: 41 });
    expect(city.col.cls.priest).toBeUndefined();
    // Two badges at 0.003 each, for mage and tank. The bard's level is remembered but earns none,
    // and a retired priest isn't recorded at all.
    expect(classBonusFactor(city)).toBeCloseTo(1.006, 9);
  });

  it('brings rocketeers only when every beast, badge and set is there', () => {
    const city = newCity(1);
    for (const { id } of BESTIARY) city.col.kills[id] = 1;
    for (const { id } of BASE_CLASSES) city.col.cls[id] = 40;
    updateCollection(city);
    expect(city.col.rocket).toBeUndefined();
    for (const set of COLLECTION_SETS) for (const id of set.relics) city.relics[id] = RELIC_BY_ID[id]?.max ?? 1;
    updateCollection(city);
    // The second call must add nothing, which the comparison with a Set confirms.
    updateCollection(city);
    expect(city.col.rocket).toBe(true);
    expect(city.col.tt.slice(-3)).toEqual(['seeker', 'keeper', 'legend']);
    expect(new Set(city.col.tt).size).toBe(city.col.tt.length);
  });

  it('has a place for every monster but those that no hunt leads to', () => {
    const known = new Set(BESTIARY.map(({ id }) => id));
    // Guests of other grounds, foes of the map, and the beasts of the Depths.
    const elsewhere = ['atkopek', 'fenyra', 'ogrechief', 'boar', 'death', 'lichking', 'rival'];
    const deep = ['deepbat', 'deepcrawler', 'deepgolem'];
    // The order counts as well: a new monster without a place in the bestiary must be listed here
    // as in MONSTERS.
    expect(Object.keys(MONSTERS).filter((id) => !known.has(id))).toEqual([...elsewhere, ...deep]);
  });

  it('shows only a title that was earned', () => {
    const city = newCity(1);
    expect(pickTitle(city, 'scout')).toBeTruthy();
    city.col.tt.push('scout');
    expect(pickTitle(city, 'scout')).toBeNull();
    expect(shownTitle(city)).toBe('scout');
    pickTitle(city, '');
    expect(shownTitle(city)).toBeNull();
  });
});
