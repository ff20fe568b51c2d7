import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { hashPair, jitterColor, shadeColor, TIMBER_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import type { Side } from './kit/place';
import { prismPart } from './kit/solids';
import { lanternParts } from './props';
import { ringSet } from './towerdeck';

/** What heroes put on their porches and into their gardens. */

const { CLOTH, LOG, PLANK, SOIL, STONE } = DETAIL_MAT;

/** Every seat's surface above its own floor; the city seats its heroes by it. */
export const PORCH_SEAT_HEIGHT = 0.465;
/** Top of the balcony's floor. */
export const BALCONY = 3.4;
/** Where the two benches, stools and armchairs stand, at +z and at -z. */
export const BENCH = { x: 0.78, z: 0.98 } as const;
export const STOOL = { x: 1.58, z: 0.57 } as const;
export const ARMCHAIR = { x: 0.95, z: 0.75, turn: 0.45 } as const;

/** Puts parts that face +x onto a side of a body whose middle is at x = `axis`; the offset runs toward +z or +x. */
export function onHomeSide(
  parts: BufferGeometry[],
  side: Side,
  axis: number,
  distance: number,
  offset: number,
  y: number,
): BufferGeometry[] {
  if (side === 'f') return placeParts(parts, { x: axis + distance, y, z: offset });
  if (side === 'b') return placeParts(parts, { x: axis - distance, y, z: offset, ry: Math.PI });
  const toward = side === 'r' ? 1 : -1;
  return placeParts(parts, { x: axis + offset, y, z: toward * distance, ry: -toward * RIGHT_ANGLE });
}

// Seats

export function porchBench(x: number, z: number, level: number, accent: number): BufferGeometry[] {
  const seat = PORCH_SEAT_HEIGHT;
  const wood = { m: PLANK };
  const shade = shadeColor(TIMBER_COLOR, 0.8);
  const parts =
    level === 1
      ? [
          drumAt(0.16, 0.17, 0.8, 10, 0x7a5232, 0, seat - 0.16, 0, { rx: RIGHT_ANGLE, m: LOG }),
          boxAt(0.3, 0.03, 0.78, 0xb88a5a, 0, seat - 0.015, 0, wood),
          ...SIDES.map((side) => drumAt(0.12, 0.14, 0.14, 8, 0x6a4424, 0, 0.07, 0.27 * side, { m: LOG })),
        ]
      : [
          boxAt(0.46, 0.06, 0.8, TIMBER_COLOR, 0, seat - 0.03, 0, wood),
          boxAt(0.04, 0.16, 0.8, TIMBER_COLOR, -0.22, seat + 0.3, 0, wood),
          ...SIDES.flatMap((side) => [
            boxAt(0.4, seat - 0.06, 0.06, shade, 0, (seat - 0.06) / 2, 0.3 * side, wood),
            boxAt(0.05, 0.42, 0.05, shade, -0.2, seat + 0.18, 0.36 * side, wood),
          ]),
        ];
  if (level >= 3) parts.push(boxAt(0.4, 0.05, 0.62, accent, 0.02, seat + 0.015, 0, { m: CLOTH }));
  return placeParts(parts, { x, z });
}

export function porchStool(x: number, z: number, level: number): BufferGeometry[] {
  const seat = PORCH_SEAT_HEIGHT;
  if (level === 1) {
    return [
      drumAt(0.2, 0.25, seat, 10, 0x6a4424, x, seat / 2, z, { m: LOG }),
      drumAt(0.19, 0.19, 0.02, 10, 0xc8a070, x, seat, z),
    ];
  }
  const leg = (j: number) =>
    ringSet(
      [drumAt(0.025, 0.03, seat, 5, shadeColor(TIMBER_COLOR, 0.8), 0, seat / 2, 0, { rz: 0.14, m: PLANK })],
      (2 * Math.PI * j) / 3 + 0.4,
      0.13,
      0,
    );
  return placeParts(
    [drumAt(0.21, 0.2, 0.05, 10, TIMBER_COLOR, 0, seat - 0.025, 0, { m: PLANK }), ...[0, 1, 2].flatMap(leg)],
    { x, z },
  );
}

function armchair(accent: number): BufferGeometry[] {
  const seat = PORCH_SEAT_HEIGHT;
  const wood = 0x5a3420;
  const shade = shadeColor(wood, 0.85);
  return [
    boxAt(0.44, 0.05, 0.44, wood, 0, seat - 0.025, 0, { m: PLANK }),
    boxAt(0.36, 0.05, 0.36, accent, 0.02, seat + 0.015, 0, { m: CLOTH }),
    boxAt(0.035, 0.1, 0.42, wood, -0.2, seat + 0.44, 0, { m: PLANK }),
    boxAt(0.03, 0.08, 0.36, wood, -0.2, seat + 0.22, 0, { m: PLANK }),
    ...SIDES.flatMap((side) => [
      ...SIDES.map((end) => boxAt(0.04, seat - 0.05, 0.04, shade, 0.19 * end, (seat - 0.05) / 2, 0.19 * side)),
      boxAt(0.045, 0.5, 0.045, shade, -0.2, seat + 0.25, 0.19 * side),
    ]),
  ];
}

/** Two armchairs turned to each other, with tea between them. */
export function balconySet(accent: number): BufferGeometry[] {
  const wood = 0x5a3420;
  const shade = shadeColor(wood, 0.85);
  const x = ARMCHAIR.x + 0.3;
  return placeParts(
    [
      ...SIDES.flatMap((side) =>
        placeParts(armchair(accent), { x: ARMCHAIR.x, z: ARMCHAIR.z * side, ry: ARMCHAIR.turn * side }),
      ),
      drumAt(0.24, 0.24, 0.04, 12, wood, x, 0.56, 0, { m: PLANK }),
      drumAt(0.035, 0.05, 0.54, 6, shade, x, 0.27, 0),
      drumAt(0.15, 0.17, 0.02, 10, shade, x, 0.01, 0),
      ballAt(0.08, 0xd8d0c0, x, 0.64, 0, { sy: 0.8 }),
      drumAt(0.012, 0.02, 0.08, 5, 0xd8d0c0, x + 0.09, 0.65, 0, { rz: -0.9 }),
      ...SIDES.map((side) => drumAt(0.035, 0.03, 0.06, 7, 0xf0f0e8, x - 0.06, 0.61, 0.12 * side)),
    ],
    { y: BALCONY },
  );
}

// In the garden

/** Along x. */
export function clothesLine(from: number, to: number, z: number, colors: readonly number[]): BufferGeometry[] {
  const parts = [from, to].flatMap((x) => [
    drumAt(0.035, 0.045, 1.35, 6, 0x8a6a4a, x, 0.675, z, { m: LOG }),
    boxAt(0.05, 0.05, 0.3, 0x8a6a4a, x, 1.3, z, { m: PLANK }),
  ]);
  parts.push(boxAt(to - from, 0.015, 0.015, 0xf4f4f4, (from + to) / 2, 1.29, z));
  for (const [j, color] of colors.entries()) {
    const x = from + 0.35 + (j * (to - from - 0.7)) / Math.max(1, colors.length - 1);
    const cloth = { m: CLOTH };
    parts.push(
      ...(j % 2
        ? [boxAt(0.3, 0.34, 0.03, color, x, 1.1, z, cloth), boxAt(0.46, 0.1, 0.03, color, x, 1.22, z, cloth)]
        : [boxAt(0.36, 0.42, 0.03, color, x, 1.08, z, cloth)]),
      ...SIDES.map((side) => boxAt(0.02, 0.05, 0.04, 0xc8a060, x + 0.1 * side, 1.3, z)),
    );
  }
  return parts;
}

export function vegetableBed(x: number, z: number, w: number, d: number): BufferGeometry[] {
  const plants = Math.max(3, Math.round(w / 0.3));
  const parts = [
    boxAt(w + 0.08, 0.12, d + 0.08, 0x7a5a3a, x, 0.06, z, { m: PLANK }),
    boxAt(w, 0.14, d, 0x5a3a24, x, 0.07, z, { m: SOIL }),
  ];
  for (let j = 0; j < plants; j++) {
    const px = x + ((j + 0.5) / plants - 0.5) * w;
    parts.push(
      ballAt(0.1, jitterColor(0x5aa040, j, 0.12), px, 0.22, z - 0.24 * d, { sy: 0.8 }),
      coneAt(0.05, 0.16, 5, j % 2 ? 0x6ab04a : 0x4a9038, px, 0.24, z + 0.22 * d),
      ballAt(0.03, 0xff8a2a, px + 0.04, 0.17, z + 0.22 * d),
    );
  }
  return parts;
}

const HIDE = [
  [-0.3, 1.1], [0.3, 1.1], [0.36, 0.9], [0.26, 0.62], [0.36, 0.4], [0.12, 0.3],
  [0, 0.18], [-0.12, 0.3], [-0.36, 0.4], [-0.26, 0.62], [-0.36, 0.9],
] as const; // biome-ignore format: one hide

/** A hide stretched on a frame, facing +x. */
export const hideFrame = (color: number): BufferGeometry[] => [
  ...SIDES.map((side) => drumAt(0.035, 0.045, 1.25, 6, 0x6a4a2a, 0, 0.625, 0.42 * side, { m: LOG })),
  drumAt(0.03, 0.03, 0.98, 6, 0x6a4a2a, 0, 1.18, 0, { rx: RIGHT_ANGLE, m: LOG }),
  prismPart(HIDE, 0.03, color, { ry: RIGHT_ANGLE, m: CLOTH }),
  ...SIDES.map((side) => boxAt(0.01, 0.01, 0.12, 0xd8c8a0, 0, 0.66, 0.35 * side)),
];

/** Hangs by a chain from its hook. */
export const hangingLantern = (x: number, y: number, z: number, chain: number, scale: number): BufferGeometry[] => [
  drumAt(0.01, 0.01, chain, 4, 0x3a3a40, x, y - chain / 2, z),
  ...lanternParts(x, y - chain - 0.38 * scale, z, 0xffd070, scale),
];

/** Flowers that grow together, `size` about half a metre across. */
export function flowerClump(
  x: number,
  z: number,
  size: number,
  blossoms: readonly number[],
  seed: number,
): BufferGeometry[] {
  const parts = [ballAt(0.16, 0x4a8a3a, 0, 0.08, 0, { sx: 1.4, sy: 0.6, sz: 1.3 })];
  for (let j = 0; j < 6; j++) {
    const angle = 2 * Math.PI * hashPair(j, seed);
    const out = 0.06 + 0.16 * hashPair(seed, j);
    const [px, pz] = [out * Math.cos(angle), out * Math.sin(angle)];
    const high = 0.2 + 0.08 * hashPair(j, seed + 3);
    parts.push(
      drumAt(0.01, 0.014, high, 4, 0x5a9a44, px, high / 2, pz),
      ballAt(0.045, blossoms[j % blossoms.length] ?? 0xffffff, px, high, pz, { sy: 0.8 }),
    );
  }
  return placeParts(parts, { x, z, s: size, y: 0.06 });
}

/** Stepping stones from the porch to the street. */
export const gardenPath = (from: number, stones: number, color: number): BufferGeometry[] =>
  Array.from({ length: stones }, (_, j) =>
    drumAt(0.17, 0.19, 0.05, 7, jitterColor(color, j, 0.08), from + 0.2 + 0.36 * j, 0.1, j % 2 ? 0.08 : -0.06, {
      sz: 1.5,
      ry: j,
      m: STONE,
    }),
  );

/** A flat grass tuft, drawn as four blades. */
export const grassTuft = (x: number, z: number, seed: number): BufferGeometry =>
  coneAt(0.05, 0.18, 4, jitterColor(0x5a9a3a, seed, 0.15), x, 0.15, z);
