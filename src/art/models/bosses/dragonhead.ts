import type { BufferGeometry } from 'three';
import { smoothstep } from '../../../core/math';
import { boxPrim, coloredMesh, hexMix, hexScale, type Point3, SIDES, spherePrim } from '../kit';
import { directionTo, eyeParts, recolorVertices, spikeCone } from './bosskit';
import { AMBER, BONE, ball, type Hide, HORN, SAIL, SAIL_EDGE, TOOTH, WHITE_HOT } from './dragoncolors';
import { membrane, tubeThrough } from './tubes';

/** The head of the fire dragon. */

// Head

/** Eight pairs of teeth from the cheeks to the nose, pointing up or down. */
function teeth(y: number, up: number): BufferGeometry[] {
  return SIDES.flatMap((s) =>
    Array.from({ length: 8 }, (_, k) => {
      const x = 1.76 + 0.065 * k;
      const long = k % 3 === 0 ? 0.13 : 0.08;
      const wide = 0.145 * Math.sqrt(Math.max(0.15, 1 - ((x - 1.95) / 0.36) ** 2));
      return spikeCone([x, y, s * wide], [0, up, 0], 0.018, long, TOOTH, 5);
    }),
  );
}

export function jaw({ body }: Hide): BufferGeometry[] {
  const beard = Array.from({ length: 5 }, (_, k) =>
    spikeCone([1.72 + 0.11 * k, 2.79 - 0.012 * k, 0], [-0.5, -1, 0], 0.03, 0.24 - 0.03 * k, HORN, 5, BONE),
  );
  const bone = coloredMesh(spherePrim(1, 14, 10), body, { x: 1.95, y: 2.82, sx: 0.32, sy: 0.07, sz: 0.15, rz: -0.22 });
  return [bone, ...teeth(2.82, 1), ...beard];
}

function browAndHorns({ dark }: Hide, s: number): BufferGeometry[] {
  const horn = tubeThrough(
    [
      [1.57, 3.18, 0.15 * s],
      [1.27, 3.34, 0.26 * s],
      [0.9, 3.46, 0.32 * s],
      [0.64, 3.7, 0.3 * s],
      [0.58, 4, 0.22 * s],
    ],
    (u) => 0.085 * (1 - 0.9 * u),
    (u) => (Math.sin(40 * u) > 0.6 ? hexScale(HORN, 0.7) : hexMix(HORN, BONE, smoothstep(0.5, 1, u))),
    36,
    8,
  );
  const cheek = tubeThrough(
    [
      [1.5, 2.96, 0.24 * s],
      [1.26, 2.94, 0.38 * s],
      [1.04, 3.04, 0.42 * s],
    ],
    (u) => 0.05 * (1 - 0.85 * u),
    (u) => hexMix(HORN, BONE, u),
    12,
    6,
  );
  const frill: readonly Point3[] = [
    [1.36, 3.28, 0.44 * s],
    [1.2, 3.12, 0.54 * s],
    [1.2, 2.9, 0.52 * s],
    [1.34, 2.74, 0.4 * s],
  ];
  const ear: Point3 = [1.57, 2.96, 0.24 * s];
  return [
    horn,
    cheek,
    ...membrane(ear, frill, { inner: SAIL, outer: SAIL_EDGE, sag: 0.2, columns: 5, rows: 5 }),
    ...frill.map((tip) => spikeCone(tip, directionTo(ear, tip), 0.02, 0.1, HORN, 4, BONE)),
    ...eyeParts([1.82, 3.1, 0.2 * s], 0.055, 0xffe24a, s, 0x200400, 0x14060a),
    coloredMesh(boxPrim(0.24, 0.05, 0.1), dark, { x: 1.8, y: 3.18, z: 0.19 * s, rz: -0.3, rx: 0.3 * s }),
    ...[0, 1, 2].map((k) =>
      spikeCone([1.72 + 0.08 * k, 3.2 - 0.02 * k, 0.21 * s], [-0.5, 1, 0.5 * s], 0.022, 0.12, HORN, 5, BONE),
    ),
    coloredMesh(spherePrim(0.028, 7, 5), 0x1a0806, { x: 2.3, y: 3.03, z: 0.08 * s }),
    coloredMesh(spherePrim(0.035, 7, 5), 0x8a807a, { x: 2.16, y: 3.11, z: 0.07 * s }),
    coloredMesh(spherePrim(0.028, 7, 5), 0xb8aea6, { x: 2.04, y: 3.13, z: 0.08 * s }),
  ];
}

export function head(hide: Hide): BufferGeometry[] {
  const { body, dark } = hide;
  const skull = recolorVertices(ball(1, body, [1.62, 3.02, 0], 0.36, 0.25, 0.27), (_x, y) =>
    hexMix(body, dark, smoothstep(2.98, 3.22, y)),
  );
  const snout = recolorVertices(ball(1, body, [2, 2.99, 0], 0.36, 0.14, 0.18), (x, y) =>
    hexMix(body, dark, Math.max(smoothstep(3, 3.12, y), smoothstep(2.2, 2.34, x))),
  );
  const crest = Array.from({ length: 7 }, (_, k) =>
    spikeCone([1.74 - 0.09 * k, 3.22 + 0.02 * Math.sin(k), 0], [-1, 0.9, 0], 0.035, 0.2 + 0.02 * k, HORN, 5, BONE),
  );
  return [
    skull,
    snout,
    ball(0.05, dark, [2.33, 3.01, 0], 1, 1, 1.6),
    ball(1, 0x3a0606, [1.92, 2.89, 0], 0.3, 0.05, 0.13),
    ball(1, AMBER, [1.74, 2.89, 0], 0.12, 0.055, 0.1),
    ball(1, WHITE_HOT, [1.82, 2.89, 0], 0.08, 0.04, 0.06),
    ...teeth(2.92, -1),
    ...browAndHorns(hide, 1),
    ...browAndHorns(hide, -1),
    ...crest,
  ];
}
