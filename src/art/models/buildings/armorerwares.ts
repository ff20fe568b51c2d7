/*
 * Models the goods shown around the shop out of simple solids: shields, helmets, suits of armour
 * and a grindstone. Shields are sized by width and height, with their charges given as fractions
 * of both, so one design fits any size. The other pieces have fixed measurements from the ground
 * up, and suits and grindstone are placed as a whole at the end. Metal and heraldic colours come
 * from the caller, and darker or lighter tones are derived from them.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { ARMORER_IRONWORK } from './armorercolors';
import { BRASS_COLOR, GOLD_COLOR, mixColor, shadeColor, TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { type Outline, prismPart, taperedBox } from './kit/solids';

/** What the armorer makes: shields with coats of arms, helmets and whole suits. */

const { CLOTH, PLANK, STONE } = DETAIL_MAT;

/**
 * A new name here also needs an entry in the charges of heraldicShield; the Record type makes the
 * compiler ask for it.
 */
export type ShieldPattern = 'chev' | 'pale' | 'fess' | 'cross';

function shieldOutline(w: number, h: number): Outline {
  // The right edge from top to bottom, as fractions of width and height.
  const half = [[0.5, 0.44], [0.5, -0.08], [0.47, -0.22], [0.4, -0.33], [0.25, -0.46]] as const; // biome-ignore format: one side
  const right = half.map(([x, y]): [number, number] => [x * w, y * h]);
  // Goes down the right, through the point and up the left. The mirrored half must be reversed, or
  // the outline would cross itself. With w = 0.8 and h = 1 it starts at (0.4, 0.44) and its point
  // is at (0, -0.56).
  return [...right, [0, -0.56 * h], ...right.map(([x, y]): [number, number] => [-x, y]).reverse()];
}

/** Faces +x. */
export function heraldicShield(
  w: number,
  h: number,
  field: number,
  charge: number,
  pattern: ShieldPattern = 'chev',
): BufferGeometry[] {
  // Sizes and offsets are fractions of the shield. At x = 0.055 a bar sinks 0.005 into the field
  // plate, which ends at 0.05, and stands 0.015 proud of it.
  const bar = (tall: number, wide: number, y: number, z = 0, rx = 0) =>
    boxAt(0.02, tall * h, wide * w, charge, 0.055, y * h, z * w, { rx });
  // Kept as functions so that only the chosen pattern's geometry is built.
  const charges: Readonly<Record<ShieldPattern, () => BufferGeometry[]>> = {
    chev: () => [bar(0.13, 0.6, -0.08, -0.19, -0.68), bar(0.13, 0.6, -0.08, 0.19, 0.68)],
    pale: () => [bar(0.86, 0.26, -0.06)],
    fess: () => [bar(0.2, 0.98, 0.08)],
    cross: () => [bar(0.86, 0.18, -0.06), bar(0.16, 0.96, 0.12)],
  };
  // The back plate is 0.08 larger both ways, which leaves a rim in the charge's colour round the
  // field.
  return [
    prismPart(shieldOutline(w + 0.08, h + 0.08), 0.03, charge, { x: 0.015, ry: RIGHT_ANGLE }),
    prismPart(shieldOutline(w, h), 0.03, field, { x: 0.035, ry: RIGHT_ANGLE }),
    ...charges[pattern](),
  ];
}

/** Rests on the spot; low enough to stand on a shelf. */
export function helmetParts(metal: number, accent: number): BufferGeometry[] {
  // A half ring with the dome's own radius, 0.11, so it runs over the crown from front to back and
  // half its thickness shows.
  const comb = new TorusGeometry(0.11, 0.026, 5, 8, Math.PI);
  // Stacked from y = 0, so a caller passes the height of the surface below it. The dome begins at
  // 0.11, where the band ends.
  return [
    drumAt(0.14, 0.15, 0.025, 10, shadeColor(metal, 0.8), 0, 0.0125, 0),
    drumAt(0.11, 0.115, 0.1, 10, metal, 0, 0.06, 0),
    coloredMesh(domePrim(0.11), metal, { y: 0.11 }),
    boxAt(0.03, 0.025, 0.14, 0x15151a, 0.1, 0.075, 0),
    coloredMesh(comb, accent, { y: 0.11, m: CLOTH }),
  ];
}

/** A suit on its stand, facing +x. */
export function armourSuit(
  x: number,
  z: number,
  metal: number,
  accent: number,
  { y = 0, ry = 0, s = 1 }: { y?: number; ry?: number; s?: number } = {},
): BufferGeometry[] {
  const dark = shadeColor(metal, 0.82);
  const light = mixColor(metal, 0xffffff, 0.2);
  // Heights are measured from the ground before scaling. The legs start on the stand at 0.07, and
  // the helmet's band ends at 1.375, where its dome begins.
  const parts = [
    drumAt(0.2, 0.23, 0.07, 8, TIMBER_COLOR, 0, 0.035, 0, { m: PLANK }),
    taperedBox(0.3, 0.42, 0.26, 0.34, 0.2, shadeColor(metal, 0.9), { y: 0.62 }),
    taperedBox(0.26, 0.32, 0.32, 0.5, 0.42, metal, { y: 0.93 }),
    coloredMesh(spherePrim(0.17, 8, 6), light, { x: 0.06, y: 0.97, sx: 0.75, sy: 1, sz: 1.15 }),
    boxAt(0.03, 0.46, 0.16, accent, 0.165, 0.68, 0, { m: CLOTH }),
    boxAt(0.29, 0.05, 0.38, BRASS_COLOR, 0, 0.73, 0),
    drumAt(0.09, 0.12, 0.07, 8, dark, 0, 1.17, 0),
    drumAt(0.11, 0.115, 0.17, 9, metal, 0, 1.29, 0),
    coloredMesh(domePrim(0.11), metal, { y: 1.375 }),
    boxAt(0.03, 0.03, 0.15, 0x15151a, 0.105, 1.31, 0),
    boxAt(0.22, 0.035, 0.025, GOLD_COLOR, 0, 1.475, 0),
    coneAt(0.05, 0.32, 5, accent, -0.06, 1.6, 0, { rz: 0.4, m: CLOTH }),
  ];
  for (const side of [-1, 1]) {
    // The arms' tilt changes sign with the side, so both spread outward toward the hands.
    parts.push(
      drumAt(0.055, 0.045, 0.46, 6, dark, 0, 0.3, 0.085 * side),
      boxAt(0.16, 0.06, 0.08, shadeColor(metal, 0.6), 0.04, 0.1, 0.085 * side),
      coloredMesh(spherePrim(0.12, 7, 5), light, { y: 1.12, z: 0.24 * side, sx: 1, sy: 0.75, sz: 1 }),
      drumAt(0.05, 0.04, 0.42, 6, dark, 0, 0.87, 0.27 * side, { rx: -0.1 * side }),
    );
  }
  // Scaling comes with the placement, so the suit shrinks about its foot and still stands on y.
  return placeParts(parts, { x, y, z, ry, s });
}

/** Its wheel turns about x; the crank is on the +x side. */
export function benchGrindstone(x: number, z: number, turn: number): BufferGeometry[] {
  // The wheel's lowest point, 0.6 - 0.24 = 0.36, dips into the trough, whose top is at 0.43.
  // Wheel, axle and handle are cylinders laid over to lie along x; the crank sits at 0.22, the
  // axle's end.
  const parts = [
    boxAt(0.42, 0.14, 0.2, shadeColor(WOOD_COLOR, 0.85), 0, 0.36, 0, { m: PLANK }),
    drumAt(0.24, 0.24, 0.09, 12, 0x9a958a, 0, 0.6, 0, { rz: RIGHT_ANGLE, m: STONE }),
    drumAt(0.02, 0.02, 0.44, 6, ARMORER_IRONWORK, 0, 0.6, 0, { rz: RIGHT_ANGLE }),
    boxAt(0.03, 0.18, 0.03, ARMORER_IRONWORK, 0.22, 0.52, 0),
    drumAt(0.02, 0.02, 0.12, 6, TIMBER_COLOR, 0.26, 0.44, 0, { rz: RIGHT_ANGLE }),
  ];
  // Here the side is an offset along x and not a sign. Each one gets a rail and two legs, with the
  // wheel turning between the rails.
  for (const side of [-0.14, 0.14]) {
    parts.push(boxAt(0.06, 0.06, 0.62, WOOD_COLOR, side, 0.5, 0, { m: PLANK }));
    for (const end of [-0.26, 0.26]) parts.push(boxAt(0.06, 0.5, 0.06, WOOD_COLOR, side, 0.25, end, { m: PLANK }));
  }
  return placeParts(parts, { x, z, ry: turn });
}
