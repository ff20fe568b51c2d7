/*
 * Builds flat strips of geometry along a line of points and pulls strips back from the cliff. A
 * strip is first made with ribbonStrip; clipToRim then moves its points in place and leaves the
 * texture coordinates as they are. Without a rim the strip comes back unchanged.
 */
import { BufferGeometry, Float32BufferAttribute } from 'three';
import type { Point } from '../../core/types/hero';
import type { RealmIsle } from './isle';

/** A flat strip along a line, its texture running with it; `grey` shades it from point to point. */
export function ribbonStrip(
  line: readonly Point[],
  width: number,
  y: number,
  metresPerRepeat: number,
  grey?: (i: number) => number,
): BufferGeometry {
  const positions: number[] = [];
  const normals: number[] = [];
  const uvs: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  let walked = 0;
  line.forEach(([x, z], i) => {
    const [px, pz] = line[Math.max(0, i - 1)] ?? [x, z];
    const [qx, qz] = line[Math.min(line.length - 1, i + 1)] ?? [x, z];
    // The direction runs from one neighbour to the other, an end point standing in for the one it
    // lacks. If the two coincide, the 1 avoids a division by zero and the strip has no width
    // there.
    const length = Math.hypot(qx - px, qz - pz) || 1;
    const [sx, sz] = [(-(qz - pz) / length) * (width / 2), ((qx - px) / length) * (width / 2)];
    if (i) walked += Math.hypot(x - px, z - pz);
    positions.push(x + sx, y, z + sz, x - sx, y, z - sz);
    normals.push(0, 1, 0, 0, 1, 0);
    // walked counts metres, so 25 with 10 per repeat gives 2.5; the texture must repeat along the
    // strip.
    uvs.push(walked / metresPerRepeat, 0, walked / metresPerRepeat, 1);
    if (grey) colors.push(...Array<number>(6).fill(grey(i)));
    if (i) faces.push(2 * i - 2, 2 * i, 2 * i - 1, 2 * i - 1, 2 * i, 2 * i + 1);
  });
  const strip = new BufferGeometry();
  strip.setAttribute('position', new Float32BufferAttribute(positions, 3));
  strip.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  strip.setAttribute('uv', new Float32BufferAttribute(uvs, 2));
  if (grey) strip.setAttribute('color', new Float32BufferAttribute(colors, 3));
  strip.setIndex(faces);
  return strip;
}

/** Draws back to the land what would hang over the cliff. */
export function clipToRim(isle: RealmIsle, strip: BufferGeometry, margin: number): BufferGeometry {
  const { rim } = isle;
  if (!rim) return strip;
  const position = strip.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    const [x, z] = [position.getX(i), position.getZ(i)];
    // Zero or less: 0.2 metres from the cliff with a margin of 1.2 gives -1, a metre back against
    // the outward normal.
    const over = Math.min(0, isle.edge(x, z) - margin);
    position.setX(i, x + rim.nx * over);
    position.setZ(i, z + rim.nz * over);
  }
  return strip;
}
