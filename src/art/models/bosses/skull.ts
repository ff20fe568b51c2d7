/*
 * Puts a skull together from coloured primitives, with each measure a multiple of one size so that
 * it scales as a whole. It returns loose parts, which the caller must place and merge.
 */
import type { BufferGeometry } from 'three';
import { boxPrim, coloredMesh, conePrim, spherePrim } from '../kit';

const DARK = 0x14100c;
const TOOTH = 0xf4ecd8;

/** A skull at the origin that looks along +x; its eyes glow when they have a colour. */
export function skullParts(size: number, color: number, eyes?: number): BufferGeometry[] {
  const e = size;
  const sides = [-1, 1] as const;
  const parts = [
    coloredMesh(spherePrim(e, 12, 10), color, { y: 0.12 * e, sx: 1, sy: 1.05, sz: 0.92 }),
    coloredMesh(spherePrim(1, 10, 8), color, { x: 0.42 * e, y: -0.42 * e, sx: 0.55 * e, sy: 0.5 * e, sz: 0.7 * e }),
    coloredMesh(boxPrim(0.5 * e, 0.22 * e, 0.9 * e), color, { x: 0.5 * e, y: -0.95 * e }),
    coloredMesh(conePrim(0.13 * e, 0.25 * e, 3), DARK, { x: 0.93 * e, y: -0.38 * e, rx: Math.PI }),
    ...sides.map((s) =>
      coloredMesh(spherePrim(0.27 * e, 8, 6), DARK, {
        x: 0.78 * e,
        y: -0.05 * e,
        z: 0.36 * s * e,
        sx: 0.7,
        sy: 1,
        sz: 1,
      }),
    ),
    ...[0, 1, 2, 3].map((i) =>
      coloredMesh(boxPrim(0.12 * e, 0.2 * e, 0.13 * e), TOOTH, { x: 0.88 * e, y: -0.75 * e, z: 0.17 * (i - 1.5) * e }),
    ),
  ];
  // Tests for undefined and not for falsiness, so colour 0 still gives eyes.
  if (eyes === undefined) return parts;
  // The eyes reach 1.03 sizes forward and the dark sockets about 0.97, so the eyes show in front
  // of them.
  return [
    ...parts,
    ...sides.map((s) => coloredMesh(spherePrim(0.13 * e, 6, 5), eyes, { x: 0.9 * e, y: -0.05 * e, z: 0.36 * s * e })),
  ];
}
