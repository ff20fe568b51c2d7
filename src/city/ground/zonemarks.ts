import { BufferGeometry, Float32BufferAttribute } from 'three';
import type { Point } from '../../core/types/hero';

/** Flat bands of light and banks of mist along a zone's outline. */

function mesh(positions: readonly number[]): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.computeBoundingSphere();
  return geometry;
}

/** Each point with the next; the last one closes the line. */
function pairs(line: readonly Point[]): (readonly [Point, Point])[] {
  return line.map((point, i) => [point, line[(i + 1) % line.length] ?? point]);
}

/** Across a bank of mist: metres into the land behind it, height, how thick it is, and how white. */
const BANK = [
  [-6, 0, 0, 0.25],
  [-3, 0.3, 0.26, 0.22],
  [0, 0.8, 0.66, 0.22],
  [3, 1, 1, 0.38],
  [8, 0.8, 0.8, 0.7],
  [16, 0.7, 0.5, 0.9],
  [28, 0.6, 0, 0.9],
] as const;
/** Metres between two of its billows at most. */
const BILLOW = 6;

/** Waves that cross each other, -1 to 1. */
const billows = (x: number, z: number): number =>
  (Math.sin(x / 2.7 + Math.sin(z / 4.1)) + Math.sin(z / 2.3 + 1.7 * Math.sin(x / 5.3)) + Math.sin((x + z) / 7.9)) / 3;

/** It lies along the outline of a land and thins out over it: a land inside the line, or one that begins `beyond` it. */
export function lockMarker(line: readonly Point[], height: number, beyond: boolean): BufferGeometry {
  const n = line.length;
  const heart = [0, 1].map((axis) => line.reduce((sum, point) => sum + (point[axis] ?? 0), 0) / n);
  const positions: number[] = [];
  const colors: number[] = [];
  const index: number[] = [];
  for (const [[ax, az], [bx, bz]] of pairs(line)) {
    const steps = Math.ceil(Math.hypot(bx - ax, bz - az) / BILLOW);
    for (let i = 0; i < steps; i++) {
      const [x, z] = [ax + ((bx - ax) * i) / steps, az + ((bz - az) * i) / steps];
      const [dx, dz] = [(heart[0] ?? 0) - x, (heart[1] ?? 0) - z];
      const scale = (beyond ? -1 : 1) / (Math.hypot(dx, dz) || 1);
      const wander = 3.2 * billows(z / 1.8, x / 1.8);
      const first = positions.length / 3;
      for (const [k, [into, up, thick, white]] of BANK.entries()) {
        const far = (into + wander) * scale;
        const [px, pz] = [x + dx * far, z + dz * far];
        const swell = billows(px, pz);
        positions.push(px, 0.05 + up * height * (1 + 0.6 * swell), pz);
        const pale = 1 + 9 * Math.max(0, white + 0.12 * swell);
        colors.push(1, pale, pale, thick * (0.76 + 0.6 * swell));
        const next = first + BANK.length;
        if (k > 0) index.push(first + k - 1, first + k, next + k - 1, first + k, next + k, next + k - 1);
      }
    }
  }
  const count = positions.length / 3;
  return mesh(positions)
    .setAttribute('color', new Float32BufferAttribute(colors, 4))
    .setIndex(index.map((at) => at % count));
}

/** Lies flat, its middle on the outline. */
export function outlineRing(line: readonly Point[], width: number): BufferGeometry {
  const n = line.length;
  const side = (i: number, offset: number): Point => {
    const [x, z] = line[i % n] ?? [0, 0];
    const [ax, az] = line[(i + n - 1) % n] ?? [x, z];
    const [bx, bz] = line[(i + 1) % n] ?? [x, z];
    const length = Math.hypot(bx - ax, bz - az) || 1;
    return [x - ((bz - az) / length) * offset, z + ((bx - ax) / length) * offset];
  };
  return mesh(
    line.flatMap((_, i) => {
      const [ax, az] = side(i, -width / 2);
      const [bx, bz] = side(i, width / 2);
      const [cx, cz] = side(i + 1, width / 2);
      const [dx, dz] = side(i + 1, -width / 2);
      return [ax, 0, az, bx, 0, bz, cx, 0, cz, ax, 0, az, cx, 0, cz, dx, 0, dz];
    }),
  );
}

/** A ring along both edges of a belt. */
export function beltRings(edges: readonly [readonly Point[], readonly Point[]], width: number): BufferGeometry {
  const [inner, outer] = edges.map((edge) => outlineRing(edge, width).getAttribute('position').array);
  return mesh([...(inner ?? []), ...(outer ?? [])]);
}
