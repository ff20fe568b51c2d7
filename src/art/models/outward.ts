import type { BufferGeometry } from 'three';

/** For tests: the share of a model's surface whose winding agrees with its normals, 1 when all faces look outward. */
export function outwardShare(geometry: BufferGeometry): number {
  const p = geometry.getAttribute('position').array;
  const n = geometry.getAttribute('normal').array;
  const at = (list: ArrayLike<number>, i: number) => list[i] ?? Number.NaN;
  let total = 0;
  let outward = 0;
  for (let i = 0; i < p.length; i += 9) {
    const [ux, uy, uz] = [0, 1, 2].map((k) => at(p, i + 3 + k) - at(p, i + k)) as [number, number, number];
    const [vx, vy, vz] = [0, 1, 2].map((k) => at(p, i + 6 + k) - at(p, i + k)) as [number, number, number];
    const face = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx] as const;
    const area = Math.hypot(...face);
    const facing = face.reduce((sum, f, k) => sum + f * (at(n, i + k) + at(n, i + 3 + k) + at(n, i + 6 + k)), 0);
    total += area;
    if (facing > 0) outward += area;
  }
  return outward / total;
}
