/*
 * Reads the source of the switches as text, since their tables aren't exported, and fails when two
 * entries name the same `vd_` key.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

test('no two switches share a place in the storage of the device', () => {
  const code = readFileSync(join(import.meta.dirname, 'switches.ts'), 'utf8');
  const places = [...code.matchAll(/: \['(vd_\w+)'/g)].map(([, place]) => place);
  expect(places.length).toBeGreaterThan(0);
  expect(places.filter((place, i) => places.indexOf(place) !== i)).toEqual([]);
});
