import { type BufferGeometry, IcosahedronGeometry, OctahedronGeometry, SphereGeometry } from 'three';
import { DETAIL_MAT } from '../../art/models/detail';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  joinParts,
  linearColor,
  type PartColor,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
} from '../../art/models/kit';
import { WHITE } from '../../core/color';
import { clamp } from '../../core/math';

/** Plants, which are white until they are placed, and the things that stand in the city's yards. */

export const FLOWER_COLORS = {
  rose: 0xee7a9a,
  white: 0xf6f1e4,
  lav: 0x9b80d8,
  butter: 0xf4cf4e,
  orange: 0xf0973c,
  coral: 0xec6a58,
  sky: 0x74aee8,
  plum: 0xb05a9a,
} as const;
const { rose, white, lav, butter, orange, coral, sky, plum } = FLOWER_COLORS;
export const FLOWER_PALETTES: readonly (readonly number[])[] = [
  [rose, white, lav],
  [butter, orange, white],
  [coral, butter],
  [sky, white, rose],
  [lav, butter],
  [plum, rose, white],
  [orange, coral, butter],
  [sky, lav, white],
];
export const LEAF_GREENS = [0x4f8f3a, 0x5a9a42, 0x47863a, 0x62a248] as const;
export const KERB_STONES = [0x9c978d, 0xaaa499, 0x8e8980, 0xb4aea2, 0xa19a8c] as const;
const WOOD = 0x9a7046;
const DARK_WOOD = 0x5e4228;
const IRON = 0x4a4a50;
const BARREL_WOOD = 0x8a5a32;

export type Parts = BufferGeometry[];
export type Random = () => number;

export const pick = <T>(list: readonly T[], random: Random): T => list[Math.floor(random() * list.length)] as T;

/** A colour made lighter or darker, in linear light. */
export function shade(color: PartColor, k: number): Point3 {
  const [r, g, b] = linearColor(color);
  return [r * k, g * k, b * k];
}

/** Darkens toward the ground: `k` at y0 and below, nothing at y1 and above. */
export function shadeBetween(geometry: BufferGeometry, y0: number, y1: number, k: number): BufferGeometry {
  const position = geometry.getAttribute('position');
  const color = geometry.getAttribute('color');
  for (let i = 0; i < position.count; i++) {
    const light = k + (1 - k) * clamp((position.getY(i) - y0) / (y1 - y0), 0, 1);
    color.setXYZ(i, color.getX(i) * light, color.getY(i) * light, color.getZ(i) * light);
  }
  return geometry;
}

// Plants

export interface Prop {
  readonly g: BufferGeometry;
  /** Vertices that take the first tint; the rest take the second. */
  readonly split: number;
}

function makeProp(leaves: Parts, blooms: Parts = [], shading?: readonly [y0: number, y1: number, k: number]): Prop {
  const split = leaves.reduce((sum, part) => sum + part.getAttribute('position').count, 0);
  if (shading) for (const part of leaves) shadeBetween(part, ...shading);
  return { g: joinParts([...leaves, ...blooms]), split };
}

const times = <T>(n: number, make: (i: number) => T): T[] => Array.from({ length: n }, (_, i) => make(i));
const leafBall = (radius: number, at: Placement): BufferGeometry =>
  coloredMesh(new IcosahedronGeometry(radius, 0), WHITE, at);
const bloomBall = (radius: number, at: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius, 0), WHITE, at);
/** A leaf or petals: a cone open below. */
const blade = (radius: number, height: number, sides: number, at: Placement): BufferGeometry =>
  coloredMesh(cylinderPrim(0, radius, height, sides, true), WHITE, at);

/** Stands so far from the middle in a direction and leans outward. */
const leaning = (angle: number, out: number, lean: number, y: number): Placement => ({
  x: out * Math.cos(angle),
  z: out * Math.sin(angle),
  y,
  rz: -lean * Math.cos(angle),
  rx: lean * Math.sin(angle),
});

const HEADS = [
  [0.13, 0.05],
  [-0.1, 0.12],
  [0, -0.14],
  [-0.07, -0.02],
] as const;

export const PROPS = {
  flowerBush: makeProp(
    [leafBall(0.31, { y: 0.17, sy: 0.7 })],
    HEADS.map(([x, z], i) => blade(0.12, 0.08, 4, { x, z, y: i % 2 ? 0.39 : 0.36, ry: i })),
    [0, 0.38, 0.6],
  ),
  roundFlowerBush: makeProp(
    [leafBall(0.31, { y: 0.17, sy: 0.7 })],
    HEADS.map(([x, z], i) => bloomBall(0.11, { x, z, y: i % 2 ? 0.38 : 0.35, sy: 0.62 })),
    [0, 0.38, 0.6],
  ),
  tallFlower: makeProp(
    [leafBall(0.17, { y: 0.12, sy: 0.8 }), coloredMesh(cylinderPrim(0.025, 0.03, 0.3, 4), WHITE, { y: 0.3 })],
    [coloredMesh(conePrim(0.12, 0.36, 5), WHITE, { y: 0.56 })],
    [0, 0.26, 0.6],
  ),
  shrubClump: makeProp(
    [
      coloredMesh(spherePrim(1, 7, 3), WHITE, { y: 0.75, sy: 0.82 }),
      coloredMesh(spherePrim(0.62, 5, 3), WHITE, { x: 0.55, y: 0.62, z: 0.35, sy: 0.85 }),
    ],
    [],
    [0, 1.5, 0.55],
  ),
  grassTuft: makeProp(
    times(5, (i) => {
      const height = 0.26 + 0.07 * (i % 3);
      return blade(0.045, height, 3, leaning(1.3 * i, 0.06, 0.35, height / 2));
    }),
    [],
    [0, 0.35, 0.68],
  ),
  flowerTuft: makeProp(
    times(3, (i) => blade(0.04, 0.24, 3, leaning(2.1 * i, 0.05, 0.3, 0.12))),
    [
      bloomBall(0.065, { x: 0.06, y: 0.27, z: 0.02, sy: 0.65 }),
      bloomBall(0.065, { x: -0.05, y: 0.23, z: 0.06, sy: 0.65 }),
      bloomBall(0.065, { y: 0.3, z: -0.07, sy: 0.65 }),
    ],
    [0, 0.25, 0.5],
  ),
  mushroom: makeProp(
    [coloredMesh(cylinderPrim(0.035, 0.045, 0.14, 5), 0xf0e6d0, { y: 0.07 })],
    [coloredMesh(new SphereGeometry(0.09, 6, 3, 0, 2 * Math.PI, 0, RIGHT_ANGLE), WHITE, { y: 0.13, sy: 0.75 })],
  ),
  pebble: makeProp([leafBall(0.12, { y: 0.03, sy: 0.55 })], [], [-0.03, 0.09, 0.7]),
} as const satisfies Record<string, Prop>;

/** Without a tint, that group keeps its colours. */
export function placeProp(
  into: Parts,
  { g, split }: Prop,
  x: number,
  y: number,
  z: number,
  yaw: number,
  scale: number | Point3,
  tint1?: PartColor,
  tint2?: PartColor,
): void {
  const [sx, sy, sz] = typeof scale === 'number' ? [scale, scale, scale] : scale;
  const copy = g.clone();
  placeParts([copy], { x, y, z, ry: yaw, sx, sy, sz });
  const color = copy.getAttribute('color');
  const dye = (from: number, to: number, tint?: PartColor): void => {
    if (tint === undefined) return;
    const [r, g2, b] = linearColor(tint);
    for (let i = from; i < to; i++) color.setXYZ(i, color.getX(i) * r, color.getY(i) * g2, color.getZ(i) * b);
  };
  dye(0, split, tint1);
  dye(split, color.count, tint2);
  into.push(copy);
}

// What stands in the yards

const { PLANK, LOG, CLOTH, STONE, SOIL } = DETAIL_MAT;

export function gardenCrate(size: number, at: Placement): Parts {
  const parts = [coloredMesh(boxPrim(size, size, size), WOOD, { y: size / 2, m: PLANK })];
  for (const side of [-1, 1]) {
    const y = size / 2 + 0.38 * size * side;
    parts.push(coloredMesh(boxPrim(size + 0.02, 0.06, size + 0.02), DARK_WOOD, { y }));
  }
  return placeParts(parts, at);
}

export function gardenBarrel(at: Placement): Parts {
  const body = coloredMesh(cylinderPrim(0.26, 0.26, 0.66), BARREL_WOOD, { y: 0.33, sx: 1.06, sz: 1.06, m: PLANK });
  const hoop = (y: number): BufferGeometry => coloredMesh(cylinderPrim(0.285, 0.285, 0.05, 10, true), IRON, { y });
  return placeParts([shadeBetween(body, 0, 0.66, 0.75), hoop(0.12), hoop(0.54)], at);
}

export function handCart(): Parts {
  const sack = (radius: number, color: number, x: number, y: number, z: number): BufferGeometry =>
    shadeBetween(coloredMesh(spherePrim(radius, 9, 6), color, { x, y, z, sy: 0.8, m: CLOTH }), 0.6, 1, 0.75);
  return [
    coloredMesh(boxPrim(1.3, 0.12, 0.8), WOOD, { y: 0.5, m: PLANK }),
    ...[-1, 1].flatMap((side) => [
      coloredMesh(boxPrim(1.3, 0.3, 0.06), WOOD, { y: 0.7, z: 0.38 * side, m: PLANK }),
      coloredMesh(cylinderPrim(0.34, 0.34, 0.07, 12), DARK_WOOD, {
        x: -0.15,
        y: 0.34,
        z: 0.47 * side,
        rx: RIGHT_ANGLE,
      }),
      coloredMesh(cylinderPrim(0.08, 0.08, 0.1, 8), IRON, { x: -0.15, y: 0.34, z: 0.47 * side, rx: RIGHT_ANGLE }),
      coloredMesh(boxPrim(0.9, 0.06, 0.06), WOOD, { x: 1.05, y: 0.42, z: 0.3 * side, rz: 0.25 }),
    ]),
    coloredMesh(boxPrim(0.06, 0.45, 0.06), DARK_WOOD, { x: 0.55, y: 0.225 }),
    sack(0.28, 0xd8c49a, -0.25, 0.8, -0.12),
    sack(0.25, 0xcdb68a, 0.05, 0.78, 0.16),
    ...gardenCrate(0.36, { x: 0.38, y: 0.56, z: -0.1, ry: 0.3 }),
    ...gardenBarrel({ x: -1.2, z: 0.6 }),
  ];
}

export function planter(x: number, z: number, palette: readonly number[], random: Random): Parts {
  const pot = coloredMesh(cylinderPrim(0.5, 0.4, 0.46, 8), 0xb0a593, { x, y: 0.23, z, m: STONE });
  const parts: Parts = [
    shadeBetween(pot, 0, 0.46, 0.72),
    coloredMesh(cylinderPrim(0.56, 0.56, 0.08, 8), 0xc8bda9, { x, y: 0.48, z, m: STONE }),
    coloredMesh(cylinderPrim(0.47, 0.47, 0.04, 8), 0x4e3a2a, { x, y: 0.51, z, m: SOIL }),
  ];
  for (let k = 0; k < 4; k++) {
    const angle = 1.57 * k + random();
    const out = k === 0 ? 0 : 0.24;
    const [px, pz] = [x + out * Math.cos(angle), z + out * Math.sin(angle)];
    const [leaf, bloom] = [LEAF_GREENS[k % 4], palette[k % palette.length]];
    placeProp(parts, PROPS.flowerBush, px, 0.42, pz, 6 * random(), k === 0 ? 1.1 : 0.85, leaf, bloom);
  }
  return parts;
}

/** One arrow shows out of the city, one along the ring road; both are yaws. */
export function signpost(x: number, z: number, outward: number, along: number): Parts {
  const arrow = (y: number, color: number, yaw: number): Parts =>
    placeParts(
      [
        coloredMesh(boxPrim(0.62, 0.17, 0.04), color, { x: 0.32, m: PLANK }),
        coloredMesh(conePrim(0.14, 0.15, 3), color, { x: 0.704, sz: 0.17, rz: -RIGHT_ANGLE, m: PLANK }),
      ],
      { y, ry: yaw },
    );
  return placeParts(
    [
      coloredMesh(cylinderPrim(0.06, 0.075, 2.1, 7), DARK_WOOD, { y: 1.05, m: LOG }),
      coloredMesh(conePrim(0.1, 0.16, 6), 0x7a5a3a, { y: 2.18 }),
      ...arrow(1.8, 0xd8c08a, outward),
      ...arrow(1.5, 0xc4a070, along),
    ],
    { x, z },
  );
}
