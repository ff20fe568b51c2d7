import { expect, test } from 'vitest';
import { DAY_MS, MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import type { GemRecord } from '../../net/records/gems';
import { blockOf, hurryOffers, itemDesc } from './items';

test.each([
  ['twelve minutes: a writ for 50 gems saves no more than 6 gems do', 12, {}, false, ['gem 6', 'm30 30']],
  ['five hours: a writ is the cheapest way to halve them', 300, {}, false, ['m50 50', 'm30 30']],
  ['what is held costs nothing', 12, { m30: 1 }, false, ['m30 0']],
  ['two writs in the bag: the one that saves more comes first', 90, { m50: 1, m30: 2 }, false, ['m50 0', 'm30 0']],
  ['a raid that is nearly there', 10, { m50: 1 }, true, []],
])('ways to hurry a march: %s', (_, minutes, bag, hostile, ways) => {
  const info = { bag: { m50: 0, m30: 0, ...bag }, used: {} } as unknown as GemRecord;
  expect(hurryOffers(info, minutes * MINUTE_MS, hostile).map(({ how, cost }) => `${how} ${cost}`)).toEqual(ways);
});

test('whoever has bought all writs of the day can still hurry a march with gems', () => {
  const info = { bag: { m50: 0, m30: 0 }, used: { m50: 5, m30: 5 } } as unknown as GemRecord;
  expect(hurryOffers(info, 300 * MINUTE_MS, false)).toContainEqual(expect.objectContaining({ how: 'gem', cost: 150 }));
});

test('who has two cities reads before he pays in which of them the fourth builder will work', () => {
  const [home, realm] = [newCity(1), newCity(2, 1)];
  Object.assign(home.plots[0] ?? {}, { level: 10 });
  expect(itemDesc('builder', null, home)).not.toContain('city');
  expect(itemDesc('builder', null, { ...home, realm })).toMatch(/Works in: Old Realm\.$/);
});

test('whoever has hired a builder reads how long he stays, though he can hire no other this week', () => {
  const home = newCity(1);
  Object.assign(home.plots[0] ?? {}, { level: 10 });
  const gems = { used: { builder: 1 }, skip: 0 } as unknown as GemRecord;
  expect(blockOf('builder', gems, home, 0)).toMatch(/^No uses/);
  expect(blockOf('builder', gems, { ...home, xb: 5 * DAY_MS }, 0)).toMatch(/^At work: 5 days left/);
});
