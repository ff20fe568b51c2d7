/*
 * Checks what a TerrainField answers at single points where the result can be worked out by hand.
 * Each test builds its own field and leaves the rest to the defaults, so a changed default can
 * move these numbers. Shores and banks carry noise; the points are picked so that it cannot tip
 * the result, as in the middle of a bed or at a pond without wobble.
 */
import { expect, it } from 'vitest';
import type { StreamDef } from './def';
import { FAR, makeField } from './field';

it('is flat and dry where nothing is said', () => {
  const field = makeField({});
  expect([field.groundAt(3, 4), field.waterDist(3, 4), field.pathDist(3, 4), field.tierAt(3, 4)]).toEqual([
    0,
    FAR,
    FAR,
    0,
  ]);
  expect([field.zoneAt(3, 4), field.hasWater, field.inBounds(30, 30), field.inBounds(30, 30, 1)]).toEqual([
    null,
    false,
    true,
    false,
  ]);
});

it('digs ponds and streams, and lets a bridge keep feet dry', () => {
  const field = makeField({
    water: [
      { type: 'golet', at: [0, 0], r: 5, wobble: 0 },
      {
        type: 'dere',
        points: [
          [-20, 15],
          [20, 15],
        ],
        width: 4,
      },
    ],
  });
  expect([field.staticDist(5, 0), field.staticDist(3, 0)]).toEqual([0, -2]);
  expect(field.groundAt(0, 0)).toBe(-0.95);
  expect(field.groundAt(6, 0)).toBe(0);
  expect(field.isWater(10, 15)).toBe(true);
  // The deck lies along x. Its middle stands at 0 + 0.5 + 0.1 = 0.6; at its end, x = 6, the arch
  // has come down to 0 and only the 0.1 is left.
  field.bridges.push({ x: 0, z: 0, cos: 1, sin: 0, L: 12, W: 2, H: 0.5, base: 0 });
  expect([field.isWater(0, 0), field.heightAt(0, 0), field.heightAt(6, 0)]).toEqual([false, 0.6, 0.1]);
  expect(field.isWater(0, 2)).toBe(true);
});

it('lets four channels surge and knows where on them a point is', () => {
  const bed = (z: number): StreamDef => ({
    type: 'dere',
    surge: true,
    points: [
      [-10, z],
      [10, z],
    ],
  });
  // Five beds ask to surge, but a field keeps four channels; the fifth becomes a plain stream.
  const field = makeField({ water: [-20, -10, 0, 10, 20].map(bed) });
  expect([field.channels.map(({ id }) => id), field.streams.length]).toEqual([['akis1', 'akis2', 'akis3', 'akis4'], 1]);
  const { index, along, lat } = field.channelAt(4, 1);
  expect([index, along, lat]).toEqual([2, 14, 1]);
  expect(field.groundAt(4, 0)).toBeCloseTo(-0.42, 1);
});

it('climbs terraces at their edge, gently on ramps, and closes the rest to walkers', () => {
  const ramps = [{ x: 10, width: 6, run: 8 }];
  const field = makeField({
    ground: {
      tiers: {
        rise: 4,
        steps: [
          { z: 0, ramps },
          { z: -20, rise: 2 },
        ],
      },
    },
  });
  const heights = [5, 0, -5, -25].map((z) => field.tierAt(0, z));
  expect(heights).toEqual([0, 2, 4, 6]);
  // The ramp spreads the climb over 8: at z = 2 that is (0 - 2 + 4) / 8 = 0.25 of the rise of 4.
  expect([field.tierAt(10, 2), field.tierAt(10, -2)]).toEqual([1, 3]);
  expect([field.floorAt(0, 0), field.levelY(2)]).toEqual([0, 8]);
  const onLine = field.tierEdges(-30, 30).filter(({ z }) => z === 0);
  expect(onLine.some(({ x }) => x > 7.3 && x < 12.7)).toBe(false);
  expect(onLine.length).toBeGreaterThan(80);
});

it('follows the control points of a bent path, and a later patch lies on top', () => {
  const field = makeField({
    ground: {
      paths: [
        {
          points: [
            [-10, 0],
            [0, 6],
            [10, 0],
          ],
          width: 2,
        },
      ],
      zones: [
        { at: [0, -10], r: 6, soft: 2, style: 'buz' },
        { at: [4, -10], r: 4, soft: 2, style: 'kaya' },
      ],
      plazas: [{ at: [20, 20], size: [8, 4], rot: Math.PI / 2 }],
    },
  });
  for (const [x, z] of [
    [-10, 0],
    [0, 6],
    [10, 0],
  ] as const)
    expect(field.pathDist(x, z)).toBeCloseTo(-1);
  // Half of the soft rim counts as outside: the first patch ends at 6 - 1 = 5, so 5.5 from its
  // middle is off it.
  expect([field.zoneAt(-2, -10), field.zoneAt(3, -10), field.zoneAt(-5.5, -10)]).toEqual(['buz', 'kaya', null]);
  // Turned by a quarter, the plaza is 8 long in z and 4 wide in x.
  expect([field.plazaDist(20, 23) < 0, field.plazaDist(23, 20)]).toEqual([true, expect.closeTo(1)]);
});
