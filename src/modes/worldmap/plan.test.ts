import { expect, test } from 'vitest';
import { inTime } from './plan';
import type { WorldMapWindow } from './window';

const STEPPE = { id: 1, x: 740, y: 340 };
const MEADOW = { id: 2, x: 280, y: 340 };

test.each([
  ['whose land makes his marches fast', MEADOW, STEPPE, 1],
  ['who only goes to such a land', STEPPE, MEADOW, 0],
])('an ally %s reaches a rally by his own pace', (_, mine, mate, n) => {
  const map = {
    ...{ mine, data: { me: mine.id, cities: [mine, mate] }, mate: () => true },
    ...{ opts: {}, terr: { map: new Map() } },
  };
  expect(inTime(map as unknown as WorldMapWindow, 30)).toEqual({ n, max: 1 });
});
