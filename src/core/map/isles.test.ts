/*
 * Checks the drawn sky and the choice of city sites on it. The first group measures the finished
 * drawing, which is built once at the first `drawnSky` call and then shared by all tests here. The
 * second takes known spots and seeded random ones and compares what the site functions say of them
 * with each other and with the isles. Counts and positions are pinned to exact values, so a change
 * in the order of random draws shows up here.
 */
import { describe, expect, it } from 'vitest';
import { mulberry32 } from '../rand';
import { drawnSky, isleAt, isleName, isleRadius, SKY_MAP, type SkyIsle } from './isles';
import { lordSeats, pickSkySite, relocateSkySite, skySite, skySiteCheck, skySiteTags } from './skysites';

const rim = (isle: SkyIsle, k: number): [number, number] => {
  const angle = (k / 90) * 2 * Math.PI;
  const radius = isleRadius(isle, angle);
  return [isle.x + radius * Math.cos(angle), isle.y + radius * Math.sin(angle)];
};

describe('the sky', () => {
  it('holds fifty isles with names of their own and open air between them', () => {
    expect(drawnSky().isles).toHaveLength(50);
    expect(new Set(drawnSky().isles.map(({ id }) => isleName(id))).size).toBe(50);
    let least = SKY_MAP;
    for (const isle of drawnSky().isles) {
      for (const other of drawnSky().isles.slice(isle.id + 1)) {
        // `rho` bounds each rim, so circles more than 35 apart cannot hold rims that are closer;
        // skipping them saves 8100 measurements a pair.
        if (Math.hypot(isle.x - other.x, isle.y - other.y) > isle.rho + other.rho + 35) continue;
        for (let k = 0; k < 90; k++) {
          const [x, y] = rim(isle, k);
          for (let j = 0; j < 90; j++) {
            const [ox, oy] = rim(other, j);
            least = Math.min(least, Math.hypot(x - ox, y - oy));
          }
        }
      }
    }
    expect(least).toBeGreaterThan(35);
  });

  it('is drawn alike on every device', () => {
    // Isle 2 is the first after the two keeps and has the largest of the drawn areas, which lies
    // between 14 623 and 14 850 before rounding.
    expect(drawnSky().isles[2]).toMatchObject({ name: 'Aerys', area: 14_700, x: 812, y: 493 });
    expect([drawnSky().rocks.length, drawnSky().falls.length, drawnSky().leyLinks.length]).toEqual([65, 61, 69]);
  });

  it('links each pair of isles once, and keeps only over their own links', () => {
    // Sorted ids give a link from 3 to 17 and one from 17 to 3 the same text.
    const pairs = drawnSky().leyLinks.map(({ a, b }) => [a, b].sort((x, y) => x - y).join());
    expect(new Set(pairs).size).toBe(pairs.length);
    // Ids 0 and 1 are the keeps; the links they ask for carry them as `a`.
    expect(drawnSky().leyLinks.filter(({ a }) => a < 2).length).toBeGreaterThanOrEqual(8);
    expect(drawnSky().leyLinks.some(({ a, b }) => a >= 2 && b < 2)).toBe(false);
  });
});

describe('sites in the sky', () => {
  const [great] = drawnSky().keeps as [SkyIsle];
  const seat = lordSeats()[0] ?? { x: 0, y: 0 };
  const free = pickSkySite([], mulberry32(3)) as { x: number; y: number };

  it.each([
    ['the map ends', () => skySiteCheck(-1, 5), 'bounds'],
    ['nothing is a number', () => skySiteCheck(Number.NaN, 5), 'bounds'],
    ['there is no ground', () => skySiteCheck(2, 2), 'sky'],
    ['a lord lives', () => skySiteCheck(seat.x + 5, seat.y), 'lord'],
    ['a keep stands', () => skySiteCheck(great.x, great.y), 'keep'],
    ['another city is near', () => skySiteCheck(free.x, free.y, [{ x: free.x + 3, y: free.y }]), 'near'],
    ['all is well', () => skySiteCheck(free.x, free.y, [{ x: free.x + 30, y: free.y }]), null],
  ])('where %s', (_, check, answer) => {
    expect(check()).toBe(answer);
  });

  it('move to good ground from anywhere, always the same way', () => {
    for (const place of [free, { x: 0, y: 0 }, { x: 750, y: 750 }, { x: 1499, y: 3 }]) {
      const moved = relocateSkySite(place);
      expect(skySiteCheck(moved.x, moved.y)).toBeNull();
      expect(relocateSkySite(place)).toEqual(moved);
    }
  });

  it('describe the land by what lies around it', () => {
    const seen = new Set<string>();
    const random = mulberry32(8);
    for (let n = 0; n < 150; n++) {
      const { x, y } = pickSkySite([], random) as { x: number; y: number };
      const tags = skySiteTags(x, y);
      const site = skySite(x, y);
      expect(site?.biome).toBe(tags.at(-1));
      expect([site?.rim, site?.river, site?.ley, site?.peak, site?.wind].map(Boolean)).toEqual(
        ['rim', 'falls', 'ley', 'peak', 'wind'].map((tag) => tags.includes(tag)),
      );
      // The river passes where its direction and offset say: on this isle, unless it falls there.
      if (site?.river?.left) {
        // The offset is taken at a right angle to the direction `a`.
        const { a, off } = site.river;
        expect(isleAt(x + Math.sin(a) * off, y - Math.cos(a) * off).i).toBe(site.isle);
      }
      for (const tag of tags) seen.add(tag);
    }
    // Five biomes and the five features above make ten at most, so one tag must be of another
    // kind.
    expect(seen.size).toBe(11);
  });
});
