/*
 * Forty seeded sites check that rivers keep clear of the city, stay on the isle and have usable
 * crossings. The same definition must give equal terrain when worked out again.
 */
import { expect, test } from 'vitest';
import { type IsleDef, isleTerrain, rimEdgeDist } from './isleterrain';

const SITES: IsleDef[] = [];
for (let seed = 1; seed <= 40; seed++) {
  // Every third site has no cliff, `off` covers both sides of the city, and `left` runs from 2 to
  // 80, across the limit of 45 below which a river may bend to the cliff.
  SITES.push({
    seed: seed * 7919,
    rim: seed % 3 ? { a: seed, d: seed % 20 } : undefined,
    river: { a: seed * 0.7, off: (seed % 23) - 11, left: seed * 2 },
  });
}

test('every river runs past the city, can be crossed, and ends at the cliff or far away', () => {
  for (const site of SITES) {
    const { rim, river, fall, passes } = isleTerrain(site);
    if (!river) throw new Error('no river');
    for (const [x, z] of river) {
      expect(Math.hypot(x, z), `seed ${site.seed}`).toBeGreaterThan(55);
      expect(rimEdgeDist(rim, x, z)).toBeGreaterThan(-2);
    }
    // Ten halvings of a 4 m step place the fall within millimetres of the edge.
    if (fall) expect(Math.abs(rimEdgeDist(rim, fall.x, fall.z))).toBeLessThan(0.1);
    expect(passes.length).toBeGreaterThan(1);
    const fords = passes.filter((pass) => !pass.bridge);
    for (const ford of fords) {
      expect(rimEdgeDist(rim, ford.x, ford.z)).toBeGreaterThanOrEqual(14);
      for (const pass of passes) {
        if (pass.bridge) expect(Math.hypot(pass.x - ford.x, pass.z - ford.z)).toBeGreaterThanOrEqual(22);
      }
    }
    expect(isleTerrain(site)).toEqual({ rim, river, fall, passes, windA: expect.any(Number) });
  }
});

test('a site without features still has wind, and nothing else', () => {
  expect(isleTerrain({})).toEqual({ rim: null, windA: expect.any(Number), river: null, fall: null, passes: [] });
  expect(isleTerrain({ wind: { a: 1 } }).windA).toBeCloseTo(1 + Math.PI / 2);
});
