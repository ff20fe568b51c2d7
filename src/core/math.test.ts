/*
 * Holds the polynomial sine and arctangent against Math over one full turn, then runs areaHit on
 * points near the edges of its shapes.
 */
import { expect, test } from 'vitest';
import { areaHit, fastAtan2, fastSin, PI, wrapAngle } from './math';

test('the fixed polynomials stay close to the true functions', () => {
  for (let a = -PI; a <= PI; a += 0.01) {
    expect(Math.abs(fastSin(a) - Math.sin(a))).toBeLessThan(1e-6);
    // The difference is wrapped too, since near ±PI both angles may lie a full turn apart.
    expect(Math.abs(wrapAngle(fastAtan2(Math.sin(a), Math.cos(a)) - a))).toBeLessThan(1e-4);
  }
  expect(wrapAngle(PI)).toBeCloseTo(-PI, 12);
});

// After the kind come cx, cz, r, inner, halfWidth, halfAngle, heading, px, pz and margin. Close
// behind, 0.7 is within margin + 0.5, so the angle isn't asked.
test.each<[string, Parameters<typeof areaHit>, boolean]>([
  ['cone at its own centre', ['cone', 0, 0, 5, 0, 0, 0.3, 0, 0, 0, 0.2], true],
  ['cone, close behind', ['cone', 0, 0, 5, 0, 0, 0.3, 0, 0, -0.7, 0.2], true],
  ['cone, far behind', ['cone', 0, 0, 5, 0, 0, 0.3, 0, 0, -3, 0.2], false],
  ['line, just behind its start', ['line', 0, 0, 5, 0, 1, 0, 0, 0, -0.4, 0.5], true],
  ['ring, in its hole', ['donut', 0, 0, 5, 3, 0, 0, 0, 1, 0, 0.5], false],
])('%s', (_, area, hit) => {
  expect(areaHit(...area)).toBe(hit);
});
