import { expect, test } from 'vitest';
import { openRivals } from './rivals';
import type { WarRooms } from './rooms';

test('a lord who asks for many estimates at once looks into one city at a time', async () => {
  let [looks, most] = [0, 0];
  const look = async () => {
    most = Math.max(most, ++looks);
    await new Promise((done) => setTimeout(done, 5));
    looks--;
    return { party: [], power: 1, gold: 7 };
  };
  const rooms = {
    ...{ db: { prepare() {} }, play: { look, present: () => false, towns: { card: () => null } }, slots: () => 0 },
    ...{
      world: { site: (id: number) => ({ id, x: 0, y: 0 }) },
      parties: { road: () => 0 },
      lords: { get: () => ({}) },
    },
  };
  const { fetchRaidEstimate } = openRivals(rooms as unknown as WarRooms);
  const ask = () => fetchRaidEstimate({ id: 1, name: 'Ada' }, { to: 2, part: 'store', ids: [1], w: 0 }, '');
  expect(await Promise.all([ask(), ask(), ask()])).toMatchObject([{ gold: 7 }, { gold: 7 }, { gold: 7 }]);
  expect(most).toBe(1);
});
