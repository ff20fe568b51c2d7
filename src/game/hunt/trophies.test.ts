/*
 * Checks the relics' factors by building the same kind of new city twice, once without relics and
 * once with five copies of one, and comparing the health, attack and gained experience of its
 * first hero.
 */
import { expect, it } from 'vitest';
import { heroAtk, heroMaxHp } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { grantXp } from '../heroes/gain';

/** What five copies of a relic are worth, as factors of health, attack and experience. */
it.each([
  ['heart', 1.15, 1, 1],
  ['wyrm', 1, 1.15, 1],
  ['scythe', 1.25, 1.25, 1],
  ['phylactery', 1.15, 1.15, 1],
  ['horn', 1, 1, 1.25],
  ['chalice', 1.25, 1, 1],
  ['fang', 1, 1.25, 1],
  ['tome', 1, 1, 1.4],
])('%s keeps the promise of its description', (relic, hp, atk, xp) => {
  const worth = (relics: Record<string, number>): number[] => {
    const city = Object.assign(newCity(5), { relics });
    const [hero] = city.heroes;
    if (!hero) throw new Error('no founder');
    grantXp(city, hero, 1);
    return [heroMaxHp(city, hero), heroAtk(city, hero), hero.xpAcc ?? 0];
  };
  const plain = worth({});
  // Dividing by the plain run cancels the hero's own values, so 230 health against 200 would read
  // as 1.15.
  const factors = worth({ [relic]: 5 }).map((value, i) => value / (plain[i] ?? 1));
  [hp, atk, xp].forEach((factor, i) => void expect(factors[i]).toBeCloseTo(factor, 6));
});
