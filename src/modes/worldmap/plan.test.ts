import { expect, test } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import type { WarState } from '../../net/records/war';
import type { MarchCompose } from './compose';
import { inTime, missedAttack } from './plan';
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

test.each<[string, named: boolean, home: number | undefined, safe: number, Partial<MarchCompose>?]>([
  ['who come back after it', true, 25, 0],
  ['who stay away', true, undefined, 0],
  ['who are back in time', false, 9, 0],
  ['whose city is shielded by then', false, 25, 11],
  ['of the New Realm', false, 25, 0, { w: 1 }],
])('a raid on its way is named before heroes are sent out %s', (_, named, home, safe, more) => {
  const arrive = 10 * MINUTE_MS;
  const raid = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home', n: 3, depart: 0 };
  const info = { me: 1, now: 0, marches: [{ ...raid, arrive }] } as unknown as WarState;
  const draft = { w: 0, ids: new Set([4, 5]), ...more } as MarchCompose;
  const map = { now: () => 0, info: () => info } as unknown as WorldMapWindow;
  const text = missedAttack(map, draft, safe * MINUTE_MS, home && home * MINUTE_MS);
  expect(/Kara.*2 heroes/.test(text)).toBe(named);
});
