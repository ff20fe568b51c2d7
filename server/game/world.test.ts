import { expect, test } from 'vitest';
import { pickSkySite } from '../../src/core/map/skysites';
import { mulberry32 } from '../../src/core/rand';

import type { WorldSnapshot } from '../../src/net/records/world';
import { lordsOf } from '../../tests/wire/opened';
import { RealGame } from '../../tests/wire/realgame';

const game = new RealGame();
const lords = lordsOf(game);

test('no two cities of the New Realm are founded on one spot', async () => {
  const random = mulberry32(1);
  const settled = pickSkySite([], random) ?? { x: 0, y: 0 };
  const free = pickSkySite([settled], random) ?? settled;
  await lords.enter('Adarin', 600, ({ realm }) => Object.assign(realm ?? {}, { sky: settled, skyV: 2 }));
  const [bo, cem] = [await lords.add('Borarin'), await lords.add('Cemarin')];
  expect(await bo.ask('claimSkySite', settled)).toEqual({ err: 'near' });
  expect(await bo.ask('claimSkySite', { ...free, x: 'far' })).toEqual({ err: 'bounds' });
  // His city isn't stored yet, and nobody else may have its place.
  expect(await bo.ask('claimSkySite', free)).toEqual({});
  expect(await cem.ask('claimSkySite', free)).toEqual({ err: 'near' });
  expect(await bo.ask('claimSkySite', free)).toEqual({});
  // Whoever settles there without asking is on no map.
  const dilek = await lords.enter('Dilekhan', 600, ({ realm }) => Object.assign(realm ?? {}, { sky: free, skyV: 2 }));
  await dilek.net.flush();
  const { cities } = await dilek.ask<WorldSnapshot>('fetchWorld');
  const skies = new Map(cities.map(({ name, sky }) => [name, sky]));
  expect([skies.get('Adarin'), skies.get('Dilekhan')]).toEqual([[settled.x, settled.y], undefined]);
});
