/*
 * Fills a town site by claiming room: each candidate is tested with isFree, then added to site.P
 * and booked with occupy. What is placed first keeps later pieces away, so the order of the calls
 * shapes the town. Houses follow the roads found in P.ground, which must be there before addHouses
 * runs. The generators pause between road segments or grid rows and go on only while the caller
 * resumes them.
 */
import { gradNoise } from '../../core/map/noise';
import { ringNormal, ringPoint } from './townshape';
import { isFree, makeBox, occupy, type TownSite } from './townsite';

/** Houses along the roads, barns at the gates, and fields on what is left. */

const BARN = { w: 15, d: 5.5 } as const;

/**
 * Tries two barns per gate, at equal angles to either side. The ring's normal turned by a quarter,
 * [-ny, nx], makes each barn's axis run along the ring.
 */
export function addBarns(site: TownSite, gates: readonly number[]): void {
  const { K, k, items } = site.P;
  const aside = k ? 0.16 : 0.14;
  const reach = Math.hypot(BARN.w, BARN.d) / 2;
  for (const gate of gates) {
    for (const a of [gate - aside, gate + aside]) {
      const place = ringPoint(K, 0.71, a);
      const [nx, ny] = ringNormal(K, 0.71, a);
      if (!isFree(site, ...place, 0.8 * reach)) continue;
      items.push(makeBox('barn', place, [-ny, nx], { ...BARN, h: 3.6, rh: 2.6, roof: 4 }));
      occupy(site, ...place, 0.85 * reach);
    }
  }
}

/** The farther from the road, the fewer. */
const ROW_SHARES = [1, 0.62, 0.32] as const;

/** One house, if the dice and the room allow it. */
function addHouse(site: TownSite, x: number, y: number, w: number, d: number, way: readonly [number, number]): void {
  const { rnd, P } = site;
  const reach = Math.hypot(w, d) / 2;
  // Leaving before the first draw means that a refused house takes no numbers from rnd here.
  if (!isFree(site, x, y, 0.92 * reach)) return;
  const tilt = (rnd() - 0.5) * 0.08;
  const tall = rnd() < 0.12;
  const roof = tall ? 3 : Math.floor(4 * rnd());
  const h = 2 + 1.1 * rnd() + (tall ? 0.8 : 0);
  const rh = 1.4 + 0.7 * rnd();
  const [c, s] = [Math.cos(tilt), Math.sin(tilt)];
  const axis = [way[0] * c - way[1] * s, way[1] * c + way[0] * s] as const;
  P.items.push(makeBox('house', [x, y], axis, { w: tall ? 1.3 * w : w, d, h, rh, roof }));
  occupy(site, x, y, 0.95 * reach);
}

/** Houses on both sides of a road, in rows one behind the other; pauses along the way. */
function* addHouseRows(
  site: TownSite,
  pts: readonly number[],
  w: number,
  rows: number,
  density: number,
  closed = false,
): Generator<void> {
  const { rnd } = site;
  const n = pts.length / 2;
  let at = 3 * rnd();
  for (let i = 0; i < (closed ? n : n - 1); i++) {
    const j = (i + 1) % n;
    const [x, y] = [pts[2 * i] as number, pts[2 * i + 1] as number];
    const [dx, dy] = [(pts[2 * j] as number) - x, (pts[2 * j + 1] as number) - y];
    const length = Math.hypot(dx, dy);
    // A segment without length has no direction, and dividing by it would spoil every position
    // after it.
    if (length < 1e-6) continue;
    const way = [dx / length, dy / length] as const;
    for (; at < length; at += 5 + 1.8 * rnd()) {
      for (const side of [-1, 1]) {
        let away = w / 2 + 1;
        for (let row = 0; row < rows; row++) {
          const width = 3.3 + 2.6 * rnd();
          const depth = 2.7 + 1.7 * rnd();
          const middle = away + depth / 2 + (row ? 1.3 : 0);
          // The depth counts even if the dice refuse the house, so the rows behind keep their
          // place. Beside a road with w 6, away starts at 4; a depth of 3 puts the middle at 5.5
          // and away at 7, and a second such row, with its gap of 1.3, has its middle at 9.8.
          away = middle + depth / 2;
          if (rnd() > density * (ROW_SHARES[row] ?? 0)) continue;
          const [hx, hy] = [x + at * way[0] - side * middle * way[1], y + at * way[1] + side * middle * way[0]];
          addHouse(site, hx, hy, width, depth, way);
        }
      }
    }
    // The overshoot carries over, so the spacing doesn't restart at a bend: with a length of 10, a
    // step from 8 to 14 leaves 4 on the next segment.
    at -= length;
    yield;
  }
}

export function* addHouses(site: TownSite): Generator<void> {
  const { k, ground } = site.P;
  const roads = ground.filter((piece) => piece.g === 'road');
  // Wide open roads choose first, then closed ones, and narrow ones take what room is left.
  for (const { pts, w, closed } of roads) if (!closed && w > 6) yield* addHouseRows(site, pts, w, 3, 0.95);
  for (const { pts, w, closed } of roads) if (closed) yield* addHouseRows(site, pts, w, k ? 3 : 2, 0.82, true);
  for (const { pts, w, closed } of roads) if (!closed && w < 6) yield* addHouseRows(site, pts, w, 2, 0.85);
}

const FIELD_GRID = 11.5;

export function* addFields(site: TownSite): Generator<void> {
  const { rnd, P } = site;
  const { K, k } = P;
  for (let row = K.y - K.rho; row < K.y + K.rho; row += FIELD_GRID) {
    for (let column = K.x - K.rho; column < K.x + K.rho; column += FIELD_GRID) {
      const x = column + 3 * (rnd() - 0.5);
      const y = row + 3 * (rnd() - 0.5);
      if (gradNoise(0.018 * x + 13.1 * k, 0.018 * y + 4.4) < (k ? 0.05 : -0.12)) continue;
      const heading = Math.atan2(y - K.y, x - K.x) + 0.25 * (rnd() - 0.5);
      const w = 9 + 3 * rnd();
      const d = 5.5 + 2.5 * rnd();
      const reach = Math.hypot(w, d) / 2;
      if (!isFree(site, x, y, 0.78 * reach, 2.2, 0.8)) continue;
      const v = Math.floor(5 * rnd());
      const [ca, sa] = [Math.cos(heading), Math.sin(heading)];
      // Half the diagonal reaches every corner at whatever heading, so bb holds the turned field.
      P.ground.push({ g: 'field', x, y, w, d, ca, sa, v, bb: [x - reach, y - reach, x + reach, y + reach] });
      occupy(site, x, y, 0.8 * reach);
    }
    yield;
  }
}
