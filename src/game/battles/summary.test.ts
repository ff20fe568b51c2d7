/*
 * Runs battleSummary over one hand-made battle whose totals can be worked out on paper; place 3 on
 * side 0 is the Colossus that the first entry builds from pilots 0 and 1, behind the three who
 * came.
 */
import { expect, test } from 'vitest';
import type { Fighter, TimelineEntry } from '../../core/types/battle';
import { battleSummary } from './summary';

const fighter = (name: string, more: Partial<Fighter> = {}): Fighter => ({
  name,
  cls: 'warrior',
  level: 10,
  hp: 100,
  atk: 1,
  cd: 1,
  ...more,
});
const everybody = (): boolean => true;

test('a Colossus shares its deeds among its pilots, and the star is always ours', () => {
  const ours = [fighter('Ada Red'), fighter('Bora Red'), fighter('Can Red', { cls: 'priest' })];
  const theirs = [fighter('Dora Blue', { hp: 500 }), fighter('#kg')];
  const at = (t: number, side: 0 | 1, a: number, b: number, dmg: number, more: Partial<TimelineEntry> = {}) =>
    ({ t, side, a, b, dmg, crit: false, ...more }) as TimelineEntry;
  const timeline = [
    at(1, 0, 0, 3, 0, { ko: 1, p: [0, 1], h: [260] }),
    at(2, 0, 3, 1, 150),
    at(3, 1, 0, 3, 60),
    at(4, 1, 0, 2, 70),
    at(5, 0, 2, 2, 30, { heal: 1 }),
    at(6, 0, 0, 0, 0, { en: 'cat', p: [0], h: [80] }),
    at(7, 1, 0, 2, 90),
  ];
  const sum = battleSummary([ours, theirs], timeline, {
    heroes: [everybody, (i) => i === 0],
    fell: [1, 1],
    good: false,
    engines: [['cat', 3]],
  });
  // Each pilot dealt 75 and took 30.
  expect(sum.mvp).toMatchObject({ name: 'Ada', side: 0, dmg: 75, kills: 1, heal: 0, v: 84 });
  // Blows count in full for the one who deals them: 60 + 70 + 90.
  expect(sum.hit).toMatchObject({ name: 'Dora', side: 1, v: 220 });
  // Can loses 70, is healed from 30 to 60, and the blow of 90 then takes only those 60; 70 + 60 =
  // 130.
  expect(sum.tank).toMatchObject({ name: 'Can', v: 130 });
  expect(sum.heal).toMatchObject({ name: 'Can', v: 30 });
  expect(sum.moves).toEqual([{ side: 0, en: 'cat', lv: 3, v: 80, down: 0 }]);
  expect(sum.heroes).toEqual([3, 1]);
});
