/*
 * Builds shields, swords, spears, a weapon rack, an archery target and a straw dummy as lists of
 * small coloured geometries. Pieces are shaped around a local origin, then turned and moved,
 * singly through coloredMesh or as a group through placeParts. The rack is filled from the sword
 * and spear builders, so a change to where those put their foot also shifts the weapons on it.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { GOLD_COLOR, shadeColor, TIMBER_COLOR, WOOD_COLOR } from './kit/color';

/** Weapons on walls and racks, and what heroes practise on. */

const { LOG, PLANK, THATCH } = DETAIL_MAT;

/** A shield that faces +x. */
export function roundShield(radius: number, field: number, rim: number): BufferGeometry[] {
  // Cylinders stand along y, so the right angle about z lays the disc's axis along x.
  const disc = (r: number, thick: number, sides: number) => cylinderPrim(r, r, thick, sides).rotateZ(RIGHT_ANGLE);
  return [
    coloredMesh(disc(0.92 * radius, 0.05, 14), field, { x: 0.03, m: PLANK }),
    coloredMesh(new TorusGeometry(0.93 * radius, 0.09 * radius, 5, 16).rotateY(RIGHT_ANGLE), rim, { x: 0.04 }),
    coloredMesh(boxPrim(0.02, 1.75 * radius, 0.12 * radius), rim, { x: 0.055 }),
    coloredMesh(boxPrim(0.02, 0.12 * radius, 1.75 * radius), rim, { x: 0.055 }),
    coloredMesh(spherePrim(0.24 * radius, 8, 6), rim, { x: 0.055 }),
  ];
}

/** Stands on its pommel, the point at `length`. */
export function swordParts(length: number, blade: number, guard: number): BufferGeometry[] {
  // Sizes are shares of the whole: a hilt of 0.22 and an edge of 0.64 leave 0.14 for the tip. At
  // length 0.95 that is 0.209, 0.608 and 0.133. A four-sided cone's radius reaches its corners, so
  // wide / √2 gives a base as wide as the blade once it is turned by an eighth, and sx 0.3
  // flattens it to about the blade's thickness.
  const hilt = 0.22 * length;
  const wide = 0.075 * length;
  const edge = 0.64 * length;
  return [
    coloredMesh(spherePrim(0.035 * length, 6, 5), guard, { y: 0.035 * length }),
    coloredMesh(cylinderPrim(0.02 * length, 0.022 * length, hilt, 6), TIMBER_COLOR, { y: hilt / 2 + 0.03 * length }),
    coloredMesh(boxPrim(0.05 * length, 0.04 * length, 0.28 * length), guard, { y: hilt + 0.02 * length }),
    coloredMesh(boxPrim(0.022 * length, edge, wide), blade, { y: hilt + edge / 2 }),
    coloredMesh(conePrim(wide / Math.SQRT2, length - hilt - edge, 4).rotateY(Math.PI / 4), blade, {
      y: (hilt + edge + length) / 2,
      sx: 0.3,
    }),
  ];
}

/** Stands on its butt, the point at `length`. */
export function spearParts(length: number, head = 0xd0d4da): BufferGeometry[] {
  // Long spears stop at a head of 0.26: a length of 1.5 would give 0.3 and is cut, leaving a shaft
  // of 1.24. The octahedron of radius 0.5 is one unit across, so its scales are its real sizes.
  const point = Math.min(0.26, 0.2 * length);
  return [
    coloredMesh(cylinderPrim(0.018, 0.022, length - point, 5), 0x7a5230, { y: (length - point) / 2, m: PLANK }),
    coloredMesh(cylinderPrim(0.028, 0.028, 0.05, 6), 0x8a3028, { y: length - point - 0.03 }),
    coloredMesh(new OctahedronGeometry(0.5), head, { y: length - point / 2, sx: 0.035, sy: point, sz: 0.11 }),
  ];
}

type RackMode = 'mix' | 'spear' | 'sword';

/** Along z, the weapons leaning back against its bar. */
export function weaponRack(width: number, mode: RackMode = 'mix', color = WOOD_COLOR): BufferGeometry[] {
  const parts = [
    coloredMesh(boxPrim(0.08, 0.08, width + 0.1), color, { y: 0.92, m: PLANK }),
    coloredMesh(boxPrim(0.2, 0.06, width), shadeColor(color, 0.85), { y: 0.25, m: PLANK }),
  ];
  for (const z of [-width / 2, width / 2]) {
    parts.push(
      coloredMesh(boxPrim(0.3, 0.12, 0.1), color, { y: 0.06, z, m: PLANK }),
      coloredMesh(boxPrim(0.08, 1, 0.08), color, { y: 0.5, z, m: PLANK }),
    );
  }
  // At least two, because the spacing below divides by count - 1. A width of 1.2 gives five
  // weapons from z = -0.48 to 0.48, 0.24 apart.
  const count = Math.max(2, Math.round(width / 0.24));
  for (let k = 0; k < count; k++) {
    const spear = mode === 'spear' || (mode === 'mix' && k % 2 === 0);
    const weapon = spear ? spearParts(1.5) : swordParts(0.95, 0xd0d4da, GOLD_COLOR);
    // The foot rests at 0.28, the top of the lower shelf (0.25 + 0.03), and the tilt brings the
    // weapon back to about x = 0 at the height of the bar.
    parts.push(
      ...placeParts(weapon, { x: 0.06, y: 0.28, z: 0.12 - width / 2 + (k / (count - 1)) * (width - 0.24), rz: 0.1 }),
    );
  }
  return parts;
}

export function archeryTarget(x: number, z: number, ry = 0, scale = 1): BufferGeometry[] {
  const leg = () => cylinderPrim(0.035, 0.04, 1.2, 5);
  // The discs share one centre and thicken by 0.01 as they shrink, so a smaller one stands 0.005
  // proud of the one around it on both faces. The extra 0.2 beyond the right angle tips the +x
  // face upward.
  const ring = (radius: number, thick: number, sides: number, color: number, m = 0) =>
    coloredMesh(cylinderPrim(radius, radius, thick, sides), color, { y: 1.05, rz: RIGHT_ANGLE + 0.2, m });
  return placeParts(
    [
      coloredMesh(leg(), 0x6a4a2a, { x: -0.3, y: 0.58, rz: -0.26 }),
      coloredMesh(leg(), 0x6a4a2a, { y: 0.57, z: -0.25, rx: 0.25, rz: 0.2 }),
      coloredMesh(leg(), 0x6a4a2a, { y: 0.57, z: 0.25, rx: -0.25, rz: 0.2 }),
      ring(0.42, 0.1, 14, 0xe8dcc0, THATCH),
      ring(0.3, 0.11, 14, 0xc83a3a),
      ring(0.18, 0.12, 12, 0xe8dcc0),
      ring(0.08, 0.13, 10, 0xc83a3a),
    ],
    { x, z, ry, s: scale },
  );
}

/** A straw man on a post, facing +x with his arms out along z. */
export function trainingDummy(x: number, z: number, ry = 0, color = 0xc8a868): BufferGeometry[] {
  const rope = 0x7a5a34;
  return placeParts(
    [
      coloredMesh(boxPrim(0.36, 0.05, 0.08), TIMBER_COLOR, { y: 0.025, m: PLANK }),
      coloredMesh(boxPrim(0.08, 0.05, 0.36), TIMBER_COLOR, { y: 0.025, m: PLANK }),
      coloredMesh(cylinderPrim(0.04, 0.045, 0.9, 6), TIMBER_COLOR, { y: 0.45, m: LOG }),
      coloredMesh(cylinderPrim(0.19, 0.14, 0.5, 9), color, { y: 1.0, sx: 0.8, m: THATCH }),
      coloredMesh(cylinderPrim(0.065, 0.065, 0.74, 7).rotateX(RIGHT_ANGLE), color, { y: 1.14, m: THATCH }),
      coloredMesh(spherePrim(0.13, 9, 7), shadeColor(color, 1.06), { y: 1.38, m: THATCH }),
      coloredMesh(cylinderPrim(0.165, 0.16, 0.035, 9), rope, { y: 0.88, sx: 0.85 }),
      coloredMesh(cylinderPrim(0.08, 0.08, 0.03, 8), rope, { y: 1.27 }),
      ...[-0.3, 0.3].map((along) =>
        coloredMesh(cylinderPrim(0.072, 0.072, 0.03, 7).rotateX(RIGHT_ANGLE), rope, { y: 1.14, z: along }),
      ),
      ...roundMark(),
    ],
    { x, z, ry },
  );
}

/** The red spot on the dummy's chest. */
function roundMark(): BufferGeometry[] {
  // The chest widens by 0.05 over a height of 0.5 and is flattened to 0.8, a slope of 0.08; the
  // tilt of -0.08 lays the spot along it. The pale centre is 0.01 thicker, so it shows in front of
  // the red.
  const disc = (r: number, thick: number) => cylinderPrim(r, r, thick, 10).rotateZ(RIGHT_ANGLE);
  return [
    coloredMesh(disc(0.09, 0.03), 0xc83a3a, { x: 0.14, y: 1.04, rz: -0.08 }),
    coloredMesh(disc(0.04, 0.04), 0xf0e4c8, { x: 0.14, y: 1.04, rz: -0.08 }),
  ];
}
