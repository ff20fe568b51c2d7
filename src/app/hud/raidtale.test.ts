import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { Monster } from '../../core/types/monster';
import { followRaid, goldDue, RaidTale, stealTold } from './raidtale';

const raider = (id: number): Monster =>
  ({ id, type: 'blob', zone: -1, level: 3, hp: 9, maxHp: 9, x: 80, z: 0 }) as Monster;

test('the treasury shows stolen gold until the thief has it, and no longer when nobody leads him', () => {
  const tale = new RaidTale();
  const due = (underWay: number, now: number): number => {
    goldDue(tale, underWay, now);
    return tale.due;
  };
  stealTold(tale, 300, 1000);
  expect([due(0, 1000), due(300, 1100), due(300, 7000), due(0, 7100)]).toEqual([300, 300, 300, 0]);
  stealTold(tale, 300, 10_000);
  expect([due(0, 10_100), due(0, 10_700)]).toEqual([300, 0]);
});

test('the bill of a raid names the thief, what was kept safe, and who fell', () => {
  const city = newCity(7);
  const tale = new RaidTale();
  const { raid } = city;
  city.treasury = 100_000;
  city.monsters = [1, 2, 3, 4].map(raider);
  Object.assign(raid, { active: true, count: 4, stolen: 0 });
  followRaid(tale, city, 0);
  const wanted = tale.running?.wanted ?? 0;
  Object.assign(raid, { stolen: 30, sk: 30 });
  const [hero] = city.heroes;
  if (hero) hero.state = 'dead';
  followRaid(tale, city, 250);
  expect([tale.bill, tale.counts]).toEqual([null, false]);
  followRaid(tale, city, 9000);
  expect(tale.counts).toBe(true);
  Object.assign(raid, { active: false, wave: 1, last: { t: city.time, g: 30, won: true } });
  followRaid(tale, city, 9250);
  expect(tale.bill).toMatchObject({ raiders: 4, thief: 30, looted: 0, safe: wanted - 30, fallen: [hero?.name] });
  expect(tale.running).toBeNull();
});
