import { type BufferGeometry, SphereGeometry, TorusGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  joinParts,
  meshCache,
  RIGHT_ANGLE,
  rodBetween,
  spherePrim,
} from './kit';

/** The small soldiers of great battles: one shape for each side and way to fight, looking along +x. */

interface Livery {
  readonly cloth: number;
  readonly dark: number;
}
const LIVERIES: readonly [Livery, Livery] = [
  { cloth: 0x2f6ad0, dark: 0x1d3f80 },
  { cloth: 0xc0392b, dark: 0x7a2018 },
];

const SKIN = 0xf1c27d;
const STEEL = 0xb9c2cf;
const LEATHER = 0x4a3426;
const WOOD = 0x8a5a2b;
const STRING = 0xe8e0d0;
/** Radius of the round body, and the height of its middle. */
const BODY = 0.5;
const MIDDLE = 0.78;
/** So few corners that hundreds of them can be drawn; cap and brim have the same, or one would cut the other. */
const AROUND = 10;
const cap = (): BufferGeometry => new SphereGeometry(0.55, AROUND, 4, 0, 2 * Math.PI, 0, RIGHT_ANGLE);

function body({ cloth }: Livery): BufferGeometry[] {
  return [
    coloredMesh(spherePrim(BODY, AROUND, 6), SKIN, { y: MIDDLE }),
    coloredMesh(cap(), cloth, { y: MIDDLE + 0.14 }),
    coloredMesh(new TorusGeometry(0.55, 0.06, 3, AROUND), STEEL, { y: MIDDLE + 0.15, rx: RIGHT_ANGLE }),
    coloredMesh(boxPrim(0.62, 0.13, 0.07), STEEL, { x: -0.02, y: MIDDLE + 0.68 }),
    coloredMesh(conePrim(0.08, 0.26, 5), STEEL, { y: MIDDLE + 0.84 }),
    // Skirt and cloak in the side's colour: it is what one sees of them from above.
    coloredMesh(cylinderPrim(0.44, 0.6, 0.42, AROUND, true), cloth, { y: 0.44 }),
    coloredMesh(boxPrim(0.07, 0.74, 0.72), cloth, { x: -0.55, y: 0.66, rz: -0.16 }),
    ...[-1, 1].flatMap((s) => [
      coloredMesh(spherePrim(0.075, 5, 4), 0x1a1410, { x: 0.44, y: MIDDLE + 0.02, z: 0.17 * s }),
      coloredMesh(spherePrim(0.17, 5, 4), LEATHER, { x: 0.1, y: 0.11, z: 0.23 * s, sx: 1.4, sy: 0.7, sz: 1 }),
    ]),
  ];
}

function spearAndShield({ cloth }: Livery): BufferGeometry[] {
  return [
    rodBetween([-0.5, 0.62, 0.6], [1.35, 1.12, 0.56], 0.045, WOOD),
    coloredMesh(conePrim(0.11, 0.36, 5), STEEL, { x: 1.5, y: 1.16, z: 0.556, rz: 0.27 - RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.42, 0.42, 0.08, AROUND), cloth, { x: 0.42, y: 0.66, z: -0.5, rz: RIGHT_ANGLE, ry: 0.5 }),
    coloredMesh(spherePrim(0.13, 6, 5), 0x6c7380, { x: 0.47, y: 0.66, z: -0.52 }),
  ];
}

function bowAndQuiver({ dark }: Livery): BufferGeometry[] {
  const arrows = [
    [-0.62, -0.12],
    [-0.72, 0],
    [-0.62, 0.12],
  ] as const;
  return [
    // The bow stands upright in the outstretched hand, its belly to the front.
    coloredMesh(new TorusGeometry(0.55, 0.045, 4, 10, Math.PI), WOOD, { x: 0.42, y: 0.78, z: 0.5, rz: -RIGHT_ANGLE }),
    rodBetween([0.42, 0.24, 0.5], [0.42, 1.32, 0.5], 0.014, STRING),
    coloredMesh(cylinderPrim(0.15, 0.12, 0.6, 7), dark, { x: -0.66, y: 0.95, rz: 0.22 }),
    ...arrows.map(([x, z]) => coloredMesh(conePrim(0.05, 0.2, 4), STRING, { x: x - 0.06, y: 1.34, z: 0.6 * z })),
  ];
}

/** Nothing of the kit's surface detail: these are drawn by the hundred, and small. */
function plain(parts: readonly BufferGeometry[]): BufferGeometry {
  const geometry = joinParts(parts);
  for (const name of Object.keys(geometry.attributes)) {
    if (name !== 'position' && name !== 'normal' && name !== 'color') geometry.deleteAttribute(name);
  }
  return geometry;
}

export const troopGeometry = (side: 0 | 1, ranged: boolean): BufferGeometry =>
  meshCache(`troop:${side}:${ranged}`, () => {
    const livery = LIVERIES[side];
    return plain([...body(livery), ...(ranged ? bowAndQuiver(livery) : spearAndShield(livery))]);
  });

/** A pennant on a soldier's back; its white cloth takes a colour for each of them. */
export const troopFlagGeometry = (): BufferGeometry =>
  meshCache('troop:flag', () =>
    plain([
      coloredMesh(cylinderPrim(0.03, 0.03, 1.55, 5), 0x5a5a5a, { x: -0.62, y: 1.5 }),
      coloredMesh(boxPrim(0.5, 0.42, 0.03), 0xffffff, { x: -0.88, y: 2.03 }),
    ]),
  );
