import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { AbyssState } from '../../net/records/alliance';
import { abyssHtml } from './abyss';
import type { AllianceView } from './view';

const abyss: AbyssState = {
  cur: 3,
  floors: [],
  myDay: 0,
  myWeek: 0,
  trips: [],
  rows: [],
  log: [],
  top: [],
  need: 1000,
  ends: 1e9,
};

/** A party of each level and these classes. */
function view(...parties: readonly (readonly [level: number, cls: readonly string[]])[]): AllianceView {
  const home = newCity(3);
  home.heroes = [];
  home.parties = parties.map(([level, classes], i) => {
    const crew = classes.map((cls) => newHero(home, level, cls, 'normal'));
    home.heroes.push(...crew);
    return { id: i + 1, ids: crew.map(({ id }) => id) };
  }) as City['parties'];
  return { home, now: 0, cards: true, abyPick: true, armed: '', state: {} } as unknown as AllianceView;
}

const FIGHTERS = ['mage', 'mage', 'mage', 'mage'];

test('the best party for the Abyss comes first, and where all lack a tank or healer a button leads to a new one', () => {
  const both = view([10, FIGHTERS], [40, FIGHTERS], [38, ['warrior', 'priest', 'mage', 'mage']]);
  const order = (v: AllianceView): string[] =>
    [...abyssHtml(v, abyss).matchAll(/data-y="abyGo" data-v="(\d)"/g)].map(([, id = '']) => id);
  expect(order(both)).toEqual(['3', '2', '1']);
  expect(abyssHtml(both, abyss)).not.toContain('data-y="party"');
  const lame = view([10, FIGHTERS], [40, FIGHTERS]);
  expect(abyssHtml(lame, abyss)).toContain('data-y="party"');
  expect(abyssHtml(lame, { ...abyss, cur: 1 })).not.toContain('data-y="party"');
});
