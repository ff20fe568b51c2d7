import { type BufferGeometry, CylinderGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, lerpPoint, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import {
  CHAPEL_BELL,
  CHAPEL_DARK,
  CHAPEL_FLOWERS,
  CHAPEL_GLASS_A,
  CHAPEL_GLASS_B,
  CHAPEL_JEWEL,
  CHAPEL_LAMP,
  CHAPEL_LEAF,
  CHAPEL_PLINTH,
  CHAPEL_TIMBER,
  CHAPEL_TRIM,
  CHAPEL_WATER,
} from './chapelcolors';
import { hashPair, IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals, prismPart } from './kit/solids';

/** Stained glass, flowers and all that a wedding needs. What has a front looks along +x. */

const { CLOTH, GLASS, SOIL, STONE } = DETAIL_MAT;
const [ROSE, WHITE, HONEY] = CHAPEL_FLOWERS;

const discFront = (r: number, thick: number, color: number, x: number, sides = 18, m = 0): BufferGeometry =>
  drumAt(r, r, thick, sides, color, x, 0, 0, { rz: -RIGHT_ANGLE, m });
const ringFront = (r: number, tube: number, color: number, x: number, sides = 18): BufferGeometry =>
  coloredMesh(new TorusGeometry(r, tube, 5, sides).rotateY(RIGHT_ANGLE), color, { x });
/** Half a hoop that spans z, standing on its ends. */
const hoopArch = (r: number, tube: number, color: number, y: number, sides = 12): BufferGeometry =>
  coloredMesh(new TorusGeometry(r, tube, 5, sides, Math.PI).rotateY(RIGHT_ANGLE), color, { y });

// Windows

/** An opening with a round head, centred on the origin. */
function archOutline(w: number, h: number): [number, number][] {
  const r = w / 2;
  const arc = Array.from({ length: 9 }, (_, k): [number, number] => {
    const angle = (k * Math.PI) / 8;
    return [r * Math.cos(angle), h / 2 - r + r * Math.sin(angle)];
  });
  return [[-r, -h / 2], [r, -h / 2], ...arc]; // biome-ignore format: one outline
}

export const lancetWindow = (w: number, h: number): BufferGeometry[] => [
  prismPart(archOutline(w + 0.12, h + 0.1), 0.06, CHAPEL_TRIM, { x: 0.02, y: 0.02, ry: RIGHT_ANGLE, m: STONE }),
  prismPart(archOutline(w, h), 0.04, CHAPEL_GLASS_A, { x: 0.05, ry: RIGHT_ANGLE, m: GLASS }),
  boxAt(0.04, h / 2, w, CHAPEL_GLASS_B, 0.055, -h / 4, 0, { m: GLASS }),
  boxAt(0.03, 0.86 * h, 0.035, CHAPEL_DARK, 0.075, -0.06 * h, 0),
  boxAt(0.03, 0.035, w, CHAPEL_DARK, 0.075, 0, 0),
  boxAt(0.03, 0.26 * w, 0.26 * w, CHAPEL_JEWEL, 0.08, h / 2 - 0.42 * w, 0, { rx: Math.PI / 4, m: GLASS }),
  boxAt(0.14, 0.06, w + 0.2, CHAPEL_TRIM, 0.05, -h / 2 - 0.05, 0, { m: STONE }),
];

export function roseWindow(r: number, sectors = 8): BufferGeometry[] {
  const share = (2 * Math.PI) / sectors;
  const parts = [
    discFront(r + 0.1, 0.06, CHAPEL_TRIM, 0.01, 18, STONE),
    ringFront(r + 0.02, 0.05, CHAPEL_DARK, 0.04),
    ringFront(0.42 * r, 0.03, CHAPEL_DARK, 0.06, 12),
    discFront(0.24 * r, 0.07, CHAPEL_JEWEL, 0.04, 12, GLASS),
  ];
  for (let k = 0; k < sectors; k++) {
    const wedge = new CylinderGeometry(r, r, 0.04, 3, 1, false, k * share, share).rotateZ(-RIGHT_ANGLE);
    // The wedge's own angle runs from +z; turned, from +z toward -y.
    const at = (angle: number, away: number) => [-away * r * Math.sin(angle), away * r * Math.cos(angle)] as const;
    const [spokeY, spokeZ] = at(k * share, 0.7);
    const [gemY, gemZ] = at((k + 0.5) * share, 0.72);
    parts.push(
      coloredMesh(wedge, k % 2 ? CHAPEL_GLASS_A : CHAPEL_GLASS_B, { x: 0.03, m: GLASS }),
      boxAt(0.03, 0.03, 0.6 * r, CHAPEL_DARK, 0.06, spokeY, spokeZ, { rx: k * share }),
      boxAt(0.03, 0.14 * r, 0.14 * r, CHAPEL_JEWEL, 0.055, gemY, gemZ, { rx: (k + 0.5) * share + Math.PI / 4 }),
    );
  }
  return parts;
}

/** Two rings that hold each other. */
export const chapelEmblem = (s: number, color = CHAPEL_BELL): BufferGeometry[] =>
  SIDES.map((side) =>
    coloredMesh(new TorusGeometry(0.09 * s, 0.02 * s, 5, 14).rotateY(RIGHT_ANGLE + 0.25 * side), color, {
      z: 0.06 * s * side,
    }),
  );

// Walls and columns

export const buttress = (high: number, capped: boolean): BufferGeometry[] => [
  prismPart([[0, 0], [0.26, 0], [0.26, 0.45 * high], [0.14, 0.62 * high], [0.14, 0.84 * high], [0, high]], 0.2, CHAPEL_TRIM, { m: STONE }), // biome-ignore format: one buttress
  boxAt(0.32, 0.12, 0.28, CHAPEL_PLINTH, 0.14, 0.06, 0, { m: STONE }),
  ...(capped
    ? [
        boxAt(0.2, 0.07, 0.24, CHAPEL_TRIM, 0.09, 0.95 * high, 0, { m: STONE }),
        flatNormals(coneAt(0.13, 0.34, 4, CHAPEL_TRIM, 0.09, 0.95 * high + 0.2, 0, { ry: Math.PI / 4 })),
        ballAt(0.035, CHAPEL_BELL, 0.09, 0.95 * high + 0.39, 0),
      ]
    : []),
];

export const porchColumn = (high: number, r: number): BufferGeometry[] => [
  boxAt(3 * r, 0.07, 3 * r, CHAPEL_TRIM, 0, 0.035, 0, { m: STONE }),
  drumAt(r, 1.12 * r, high - 0.18, 9, CHAPEL_TRIM, 0, high / 2, 0),
  drumAt(1.5 * r, r, 0.07, 9, CHAPEL_TRIM, 0, high - 0.1, 0),
  boxAt(3.1 * r, 0.06, 3.1 * r, CHAPEL_TRIM, 0, high - 0.03, 0, { m: STONE }),
];

export const pinnacle = (s: number): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.16, 0.2, 0.16, CHAPEL_TRIM, 0, 0.1, 0, { m: STONE }),
      flatNormals(coneAt(0.12, 0.4, 4, CHAPEL_TRIM, 0, 0.4, 0, { ry: Math.PI / 4 })),
      ballAt(0.045, CHAPEL_BELL, 0, 0.62, 0),
    ],
    { s },
  );

// Flowers

export const flowerShrub = (x: number, z: number, s: number, flower: number, seed: number): BufferGeometry[] =>
  placeParts(
    [
      ballAt(0.17, jitterColor(CHAPEL_LEAF, seed, 0.12), 0, 0.13, 0, { sy: 0.85 }),
      ...[0, 1, 2, 3, 4].map((k) => {
        const angle = 2.4 * k + seed;
        const out = 0.06 + 0.08 * hashPair(k, seed);
        return ballAt(0.045, flower, out * Math.cos(angle), 0.24 - 0.5 * out, out * Math.sin(angle));
      }),
    ],
    { x, z, s },
  );

export function flowerBed(x: number, z: number, w: number, d: number, seed = 0): BufferGeometry[] {
  const [columns, rows] = [w, d].map((long) => Math.max(1, Math.round(long / 0.45))) as [number, number];
  const parts = [
    boxAt(w + 0.1, 0.1, d + 0.1, CHAPEL_DARK, x, 0.05, z, { m: STONE }),
    boxAt(w, 0.13, d, 0x6a4a30, x, 0.07, z, { m: SOIL }),
  ];
  for (let column = 0; column < columns; column++) {
    for (let row = 0; row < rows; row++) {
      const flower = CHAPEL_FLOWERS[(column + row + seed) % 3] ?? ROSE;
      const [dx, dz] = [((column + 0.5) / columns - 0.5) * w, ((row + 0.5) / rows - 0.5) * d];
      parts.push(...placeParts(flowerShrub(x + dx, z + dz, 0.75, flower, 3 * column + row + seed), { y: 0.1 }));
    }
  }
  return placeParts(parts, { y: 0.05 });
}

export const gardenHedge = (x: number, z: number, w: number, d: number): BufferGeometry[] => {
  const along = Math.max(w, d);
  const count = Math.max(2, Math.round(along / 0.24));
  return [
    boxAt(w, 0.26, d, jitterColor(CHAPEL_LEAF, 3, 0.08), x, 0.2, z),
    ...Array.from({ length: count }, (_, k) => {
      const off = ((k + 0.5) / count - 0.5) * along;
      const [dx, dz] = w > d ? [off, 0] : [0, off];
      return ballAt(0.15, jitterColor(CHAPEL_LEAF, k, 0.12), x + dx, 0.32, z + dz, { sy: 0.6 });
    }),
  ];
};

/** A rose arch over a path; it spans z. */
export function roseArbour(half: number, high: number): BufferGeometry[] {
  const parts = [hoopArch(half, 0.035, CHAPEL_TIMBER, high), hoopArch(half - 0.08, 0.02, CHAPEL_TIMBER, high)];
  for (const side of SIDES) {
    parts.push(
      drumAt(0.035, 0.04, high, 6, CHAPEL_TIMBER, 0, high / 2, half * side),
      drumAt(0.09, 0.11, 0.1, 8, CHAPEL_TRIM, 0, 0.05, half * side, { m: STONE }),
    );
    for (let i = 0; i < 4; i++) {
      const [x, y] = [i % 2 ? -0.05 : 0.05, 0.3 + (i * (high - 0.3)) / 3.5];
      parts.push(ballAt(0.09, jitterColor(CHAPEL_LEAF, 5 * i + side, 0.12), x, y, half * side, { sx: 0.8 }));
      if (i % 2 === 0) parts.push(ballAt(0.05, i ? ROSE : HONEY, x + 0.07, y + 0.02, half * side));
    }
  }
  const roses = [HONEY, ROSE, HONEY, WHITE] as const;
  for (let k = 0; k < 9; k++) {
    const angle = (k * Math.PI) / 8;
    const [y, z] = [high + half * Math.sin(angle), half * Math.cos(angle)];
    const x = k % 2 ? -0.04 : 0.04;
    parts.push(
      ballAt(0.11, jitterColor(CHAPEL_LEAF, 7 * k, 0.14), x, y, z),
      ballAt(0.06, roses[k % 4] ?? ROSE, x + 0.08, y + 0.03, z),
    );
  }
  return [...parts, ...placeParts(chapelEmblem(0.9, WHITE), { x: 0.16, y: high + half + 0.02 })];
}

// Lanterns and strings

/** Its foot is at y, it is about .2 high. */
export const hangingLantern = (x: number, y: number, z: number, glow: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.05, 0.035, 0.02, 6, IRON_COLOR, 0, 0.01, 0),
      drumAt(0.05, 0.04, 0.11, 6, glow, 0, 0.075, 0, { m: DETAIL_MAT.GLASS }),
      coneAt(0.065, 0.07, 6, IRON_COLOR, 0, 0.165, 0),
    ],
    { x, y, z },
  );

/** A sagging string with lanterns or pennants. */
export function festoon(
  a: Point3,
  b: Point3,
  count: number,
  kind: 'lantern' | 'pennant',
  sag = 0.25,
): BufferGeometry[] {
  const at = (f: number): Point3 => {
    const [x, y, z] = lerpPoint(a, b, f);
    return [x, y - sag * Math.sin(Math.PI * f), z];
  };
  const parts = Array.from({ length: 6 }, (_, k) => tubeBetween(at(k / 6), at((k + 1) / 6), 0.008, 0.008, 0x5a4a40, 3));
  const turn = Math.atan2(b[0] - a[0], b[2] - a[2]) + RIGHT_ANGLE;
  for (let k = 0; k < count; k++) {
    const [x, y, z] = at((k + 0.5) / count);
    if (kind === 'lantern') {
      const glow = [CHAPEL_GLASS_B, CHAPEL_LAMP, HONEY][k % 3] ?? CHAPEL_LAMP;
      parts.push(drumAt(0.004, 0.004, 0.06, 3, 0x5a4a40, x, y - 0.03, z), ...hangingLantern(x, y - 0.25, z, glow));
    } else {
      const pennant = coneAt(0.07, 0.16, 3, [ROSE, HONEY, CHAPEL_GLASS_A][k % 3] ?? ROSE, 0, 0, 0, {
        rx: Math.PI,
        sx: 0.25,
        m: CLOTH,
      });
      parts.push(...placeParts([pennant], { x, y: y - 0.08, z, ry: turn }));
    }
  }
  return parts;
}

// The fountain

/** A dove. */
const rimFigure = (x: number, y: number, z: number, turn: number): BufferGeometry[] =>
  placeParts(
    [
      ballAt(0.045, 0xffffff, 0, 0.05, 0, { sx: 1.5 }),
      ballAt(0.028, 0xffffff, 0.06, 0.095, 0),
      coneAt(0.01, 0.025, 4, CHAPEL_BELL, 0.095, 0.095, 0, { rz: -RIGHT_ANGLE }),
      coneAt(0.03, 0.08, 4, 0xf0ece6, -0.085, 0.06, 0, { rz: RIGHT_ANGLE, sy: 1, sz: 1 }),
    ],
    { x, y, z, ry: turn },
  );

export const chapelFountain = (): BufferGeometry[] => [
  drumAt(0.44, 0.48, 0.24, 16, CHAPEL_TRIM, 0, 0.12, 0, { m: STONE }),
  drumAt(0.38, 0.38, 0.02, 16, CHAPEL_WATER, 0, 0.24, 0),
  coloredMesh(new TorusGeometry(0.42, 0.035, 5, 18).rotateX(RIGHT_ANGLE), CHAPEL_DARK, { y: 0.25 }),
  drumAt(0.05, 0.08, 0.45, 8, CHAPEL_TRIM, 0, 0.42, 0, { m: STONE }),
  drumAt(0.17, 0.07, 0.08, 12, CHAPEL_TRIM, 0, 0.66, 0, { m: STONE }),
  drumAt(0.15, 0.15, 0.01, 12, CHAPEL_WATER, 0, 0.705, 0),
  coneAt(0.04, 0.18, 6, 0xd8f0ff, 0, 0.8, 0),
  ballAt(0.03, 0xd8f0ff, 0, 0.9, 0),
  ...rimFigure(0.36, 0.26, 0.18, 0.4),
  ...rimFigure(-0.2, 0.26, -0.35, 2.4),
  ...rimFigure(0, 0.72, 0.12, -1.2),
];

/** A vase of flowers beside the way to the door. */
export const forecourtOrnament = (x: number, z: number): BufferGeometry[] => [
  boxAt(0.22, 0.1, 0.22, CHAPEL_TRIM, x, 0.16, z, { m: STONE }),
  drumAt(0.13, 0.07, 0.2, 9, CHAPEL_TRIM, x, 0.3, z, { m: STONE }),
  ...placeParts(flowerShrub(x, z, 0.85, ROSE, 6), { y: 0.36 }),
];
