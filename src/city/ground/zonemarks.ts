import { BufferGeometry, Float32BufferAttribute } from 'three';
import type { Point } from '../../core/types/hero';

/** Flat bands and low fences of light along a zone's outline. */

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

/** A fence is brightest right at the ground, so that it is seen on any; then its light is a veil. */
const FOOT = { light: 0.85, height: 0.5 } as const;
const VEIL = 0.4;

/** Stands upright along the outline and fades toward its top; from above it would look like a ribbon that lies there. */
export function lockMarker(line: readonly Point[], height: number): BufferGeometry {
  const positions: number[] = [];
  const colors: number[] = [];
  for (const [[ax, az], [bx, bz]] of pairs(line)) {
    for (const [low, high, foot, top] of [
      [0, FOOT.height, FOOT.light, VEIL],
      [FOOT.height, height, VEIL, 0],
    ] as const) {
      positions.push(ax, low, az, bx, low, bz, bx, high, bz, ax, low, az, bx, high, bz, ax, high, az);
      for (const light of [foot, foot, top, foot, top, top]) colors.push(1, 1, 1, light);
    }
  }
  return mesh(positions).setAttribute('color', new Float32BufferAttribute(colors, 4));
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
