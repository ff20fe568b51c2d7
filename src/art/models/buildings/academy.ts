/*
 * Turns a building level into a flat list of coloured geometries, with the front toward +x and the
 * ground at y = 0. The one exported function picks a schoolhouse or a college, and the college
 * joins the lists returned by separate helpers for hall, wing, entrance tower, yard and, later, an
 * arcade. Wall height and level flags are passed down as arguments, and no state is kept between
 * calls. Many positions are literals that fit together by sums, so moving one wall means checking
 * the pieces that stand against it.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE } from '../kit';
import {
  ACADEMY_DOOR,
  ACADEMY_FOOTING,
  ACADEMY_HERALD,
  ACADEMY_RIDGE,
  ACADEMY_SLATE,
  ACADEMY_TIMBER,
  ACADEMY_TRIM,
  ACADEMY_WALL,
} from './academycolors';
import {
  academyCrest,
  academyWindow,
  bellCote,
  clockFace,
  cornerStrips,
  endWallWindow,
  observatoryTop,
  ridgePinnacles,
  roofDormer,
  roseWindow,
  smallGableRoof,
  stairTower,
} from './academyparts';
import {
  armillarySphere,
  bookCart,
  bookPiles,
  globeStand,
  hedgeRow,
  lampPillar,
  schoolYard,
  sundialBed,
} from './academyyard';
import { GOLD_COLOR, jitterColor, TIMBER_COLOR } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { sideWallPlace } from './kit/place';
import { type GableOptions, gableFill, gableRoof, leanToRoof, pyramidRoof, roofFinial } from './kit/roofs';
import { archRing } from './kit/solids';
import { chimney, columnParts, cornerQuoins, ledgeBand, plinthStones, signBoard, stepParts } from './kit/walls';
import { pennantPole, pottedPlant, smallTree } from './props';
import { shopSign } from './shopsign';

/** A village school that grows into a college with a hall, a wing and an observatory. */

const { COBBLE, PLANK, SLATE, STONE } = DETAIL_MAT;
const CHIMNEY = 0x9c6a52;
const PATH = jitterColor(ACADEMY_FOOTING, 4, 0.05);
/**
 * A half turn about y, for pieces made to face +x that must look out of the back wall.
 */
const BACK = Math.PI;

/**
 * Levels above ten are built as ten; there is no lower clamp. Below three comes the schoolhouse,
 * from three the college, from six the observatory. Level ten sets the flag called dark further
 * down, which swaps in gold trim and adds a turret to the arcade.
 */
export function academyGeometry(level: number): BufferGeometry[] {
  const grown = Math.min(10, level);
  return grown >= 3 ? collegeParts(grown, grown >= 6, grown >= 10) : schoolhouseParts(grown);
}

/**
 * Because `at` is spread first, the slate kind and the two colours win over whatever a caller puts
 * there. Roof and gable infill must get the same span, length, rise and eave, or the infill no
 * longer fits under the slates.
 */
function slateRoof(span: number, length: number, rise: number, eave: number, at: GableOptions): BufferGeometry[] {
  const slates: GableOptions = { ...at, kind: 'slate', barge: ACADEMY_TIMBER, ridge: ACADEMY_RIDGE };
  return [
    ...gableRoof(span, length, rise, eave, ACADEMY_SLATE, slates),
    gableFill(span, length, rise, eave, ACADEMY_WALL, at),
  ];
}

// The schoolhouse

function schoolhouseParts(level: number): BufferGeometry[] {
  // Level one gives 1.68 and level two 1.74. Roof, bell cote, chimney and crest are placed from
  // this value and rise with it.
  const wall = 1.62 + 0.06 * level;
  // The front face follows from the other two: -0.8 + 2.1 / 2 = 0.25. The side walls stand at z =
  // ±1.05, repeated as a literal for their windows and door.
  const [size, x, front] = [2.1, -0.8, 0.25];
  // The steps are laid separately, hence `step: false`; two of 0.08 make the 0.16 at which the
  // door is placed.
  const door = { w: 0.74, h: 1.18, arch: true, double: true, color: ACADEMY_DOOR, frame: ACADEMY_TRIM, step: false };
  const sideDoor = { w: 0.56, h: 1.12, arch: true, color: ACADEMY_DOOR, frame: ACADEMY_TRIM };
  const parts = [
    boxAt(size, wall, size, ACADEMY_WALL, x, wall / 2, 0, { m: STONE }),
    ...plinthStones(size, size, 0.34, ACADEMY_FOOTING, { x, out: 0.03 }),
    ...cornerQuoins(size, size, 0.34, wall - 0.34, ACADEMY_TRIM, { x }),
    ledgeBand(size, size, wall - 0.06, ACADEMY_TRIM, { x, t: 0.12, out: 0.07 }),
    ...slateRoof(2.2, size, 1.15, wall, { x, ridgeX: true, over: 0.24 }),
    ...bellCote(0, wall + 1.13),
    ...chimney(-1.45, -0.5, wall + 0.2, 1.4, CHIMNEY),
    ...placeParts(doorParts(door), { x: front, y: 0.16 }),
    ...placeParts(stepParts(2, 1.1, 0.08, 0.2, ACADEMY_FOOTING), { x: front }),
    ...placeParts(academyCrest(level >= 2 ? 0.76 : 0.86, false), { x: front + 0.01, y: wall + 0.42 }),
    ...placeParts(shopSign(ACADEMY_HERALD, 'book'), { x: front, y: wall - 0.25, z: 0.93 }),
    ...placeParts(academyWindow(0.32, 0.8), sideWallPlace(-1, -1.35, -1.05, 0.52 * wall)),
    ...placeParts(academyWindow(0.32, 0.8), sideWallPlace(-1, -0.5, -1.05, 0.52 * wall)),
    ...placeParts(academyWindow(0.32, 0.8), sideWallPlace(1, -1.35, 1.05, 0.52 * wall)),
    ...placeParts(doorParts(sideDoor), sideWallPlace(1, -0.12, 1.05)),
    boxAt(1.83, 0.04, 0.9, PATH, 1.565, 0.02, 0, { m: COBBLE }),
    ...schoolYard(-1.05, 1.28, -1.95, 0.75, level, -1),
    ...smallTree(1.95, -1.85, 0.75, 0x5a9a3e),
    ...smallTree(1.75, 1.85, 0.62, 0x6aa04a),
  ];
  // The door opening ends at z = 0.37, and the window sills begin at 0.7 - 0.22 = 0.48, so the two
  // stay apart.
  for (const z of [-0.7, 0.7]) parts.push(...placeParts(academyWindow(0.24, 0.78), { x: front, y: 0.52 * wall, z }));
  // The porch roof is 0.4 deep and centred at x = 0.41, so it runs from 0.21 to 0.61 and its back
  // end is buried 0.04 in the wall. Its ridge comes up to about 1.92, which is why the crest above
  // shrinks at the same level.
  if (level >= 2) {
    parts.push(
      ...placeParts(smallGableRoof(1, 0.4, 0.28, 1.64, ACADEMY_TRIM), { x: 0.41, ry: RIGHT_ANGLE }),
      ...placeParts(globeStand(1), { x: 1.35, z: -1.2 }),
    );
    for (const side of [-1, 1]) {
      parts.push(
        boxAt(0.22, 0.05, 0.05, TIMBER_COLOR, 0.35, 1.58, 0.42 * side, { rz: 0.5, m: PLANK }),
        ...placeParts(lampPillar(), { x: 2.25, z: 0.62 * side }),
        ...pottedPlant(0.55, 0.78 * side, 0.9, 0xb0603a, 0x4a8a3a),
      );
    }
  }
  return parts;
}

// The college

function collegeParts(level: number, observatory: boolean, dark: boolean): BufferGeometry[] {
  // From 1.98 at level three to 2.4 at level ten. Hall, wing and tower all take it, so their eaves
  // and ledges climb together.
  const wall = 1.8 + 0.06 * level;
  const parts = [
    ...hall(wall, level, dark),
    ...southWing(wall, level, dark),
    ...entranceTower(wall, level, observatory, dark),
    ...collegeYard(level, dark),
  ];
  if (level >= 5) parts.push(...cloister(dark));
  return parts;
}

/** Along the back, its ridge over z. */
function hall(wall: number, level: number, dark: boolean): BufferGeometry[] {
  // The walls lie at x = -1.34 ± 0.79, that is -2.13 and -0.55, and at z = ±2.05. Windows here and
  // the wing's inner end rely on these numbers.
  const [width, depth, x] = [1.58, 4.1, -1.34];
  const parts = [
    boxAt(width, wall, depth, ACADEMY_WALL, x, wall / 2, 0, { m: STONE }),
    ...plinthStones(width, depth, 0.36, ACADEMY_FOOTING, { x }),
    ...cornerQuoins(width, depth, 0.36, wall - 0.36, ACADEMY_TRIM, { x }),
    ledgeBand(width, depth, wall - 0.06, ACADEMY_TRIM, { x, t: 0.12, out: 0.07 }),
    ...slateRoof(1.68, depth, 1.2, wall, { x, over: 0.22 }),
    ...placeParts(roseWindow(0.3), sideWallPlace(1, x, 2.05, wall + 0.46)),
    ...placeParts(endWallWindow(0.28, 0.85), sideWallPlace(1, x, 2.05, 0.5 * wall)),
    ...placeParts(academyWindow(0.34, 0.9), sideWallPlace(-1, x, -2.05, 0.5 * wall)),
    ...chimney(-1.76, 0, wall + 0.3, 1.45, CHIMNEY),
    ...roofDormer(-0.79, 1.3, wall + 0.28),
  ];
  // The back dormers are made at the origin and turned afterwards, so they pivot on their own
  // front; given their x before the half turn, they would swing across to the other side. -1.89
  // mirrors the front dormer's -0.79 about the ridge at -1.34.
  for (const z of [-1.3, 1.3]) {
    parts.push(
      ...placeParts(academyWindow(0.32, 0.85), { x: -2.13, y: 0.52 * wall, z, ry: BACK }),
      ...placeParts(roofDormer(0, 0, wall + 0.28), { x: -1.89, z, ry: BACK }),
    );
  }
  // Only on the +z half: the entrance tower covers the middle of this wall and the wing joins it
  // at the other end.
  for (const z of [0.95, 1.6]) parts.push(...placeParts(academyWindow(0.3, 0.85), { x: -0.55, y: 0.5 * wall, z }));
  if (level >= 7) parts.push(...ridgePinnacles(x, wall + 1.42, dark));
  return parts;
}

/** Reaches toward the front; a stair tower takes the place of its gable. */
function southWing(wall: number, level: number, dark: boolean): BufferGeometry[] {
  const towered = level >= 9;
  // The wing is cut short from level nine, since the stair tower centred at x = 1 then closes it.
  const end = towered ? 0.55 : 1.05;
  const [z, depth, high] = [-1.51, 1.08, wall - 0.05];
  // The inner end stays at -0.55, the hall's front face. With the end at 1.05 the box is 1.6 long
  // around 0.25; with 0.55 it is 1.1 long around 0.
  const middle = (end - 0.55) / 2;
  const at = { x: middle, z };
  // The two roofs in this list share one pitch: 0.72 over a half span of 0.56 equals 0.54 over
  // 0.42. Lifting the narrow one by 0.18 brings both ridges to `high + 0.72`, so a change to one
  // rise must be carried into the other.
  const parts = [
    boxAt(end + 0.55, high, depth, jitterColor(ACADEMY_WALL, 7, 0.03), middle, high / 2, z, { m: STONE }),
    boxAt(end + 0.67, 0.38, 1.2, ACADEMY_FOOTING, middle, 0.19, z, { m: STONE }),
    ledgeBand(end + 0.55, depth, high - 0.06, ACADEMY_TRIM, { ...at, t: 0.11, out: 0.06 }),
    ...slateRoof(1.12, end + 0.5, 0.72, high, { x: (end - 0.5) / 2, z, ridgeX: true, over: 0.1 }),
    // Its ridge runs on until it meets the hall's roof.
    ...slateRoof(0.84, 0.5, 0.54, high + 0.18, { x: -0.81, z, ridgeX: true, over: 0.02 }),
    // Beside the entrance tower there is no room for it.
    ...placeParts(shopSign(ACADEMY_HERALD, 'book'), sideWallPlace(1, towered ? 1 : 0.75, z + depth / 2, high - 0.3)),
  ];
  for (const side of [-1, 1]) {
    const place = sideWallPlace(side, towered ? middle : middle + 0.15, z + (side * depth) / 2, 0.5 * high);
    parts.push(...placeParts(academyWindow(0.3, 0.9), place));
  }
  // The stair tower's flat back lies near x = 0.49, inside the wing's end at 0.55, so no gap
  // opens. Gable window, rose, corner strips and finial are skipped.
  if (towered) return [...parts, ...stairTower(1, z, 0.55, high + 1.2, dark)];
  return [
    ...parts,
    ...cornerStrips(0.01, depth, 0.38, high - 0.38, 1.045, z),
    ...placeParts(academyWindow(0.42, 1.2), { x: 1.05, y: 0.48 * high, z }),
    ...placeParts(roseWindow(0.2), { x: 1.06, y: high + 0.26, z }),
    ...roofFinial(1.11, high + 0.82, z, dark ? GOLD_COLOR : ACADEMY_TIMBER, 0.7),
  ];
}

function entranceTower(wall: number, level: number, observatory: boolean, dark: boolean): BufferGeometry[] {
  const [size, x, front] = [1.2, -0.1, 0.5];
  // Level five gives 2.1 + 1.45 = 3.55, level six 2.16 + 1.75 = 3.91.
  const top = wall + (observatory ? 1.75 : 1.45);
  const door = { w: 0.76, h: 1.4, arch: true, double: true, color: ACADEMY_DOOR, frame: ACADEMY_TRIM, step: false };
  // The footing is 0.06 longer than the shaft but shifted back by 0.03, which keeps its front
  // flush at x = 0.5 for the door and steps while the flanks stand out by 0.07.
  const parts = [
    boxAt(size, top, size, jitterColor(ACADEMY_WALL, 11, 0.03), x, top / 2, 0, { m: STONE }),
    boxAt(size + 0.06, 0.42, size + 0.14, ACADEMY_FOOTING, x - 0.03, 0.21, 0, { m: STONE }),
    ...cornerStrips(size, size, 0.42, top - 0.42, x),
    ledgeBand(size, size, wall - 0.06, ACADEMY_TRIM, { x, t: 0.12, out: 0.07 }),
    ledgeBand(size, size, top - 0.08, ACADEMY_TRIM, { x, t: 0.16, out: 0.1 }),
    ...placeParts(stepParts(3, 1.24, 0.1, 0.18, ACADEMY_FOOTING), { x: front }),
    ...placeParts(doorParts(door), { x: front, y: 0.3 }),
    ...placeParts(academyCrest(0.76, dark), { x: front + 0.02, y: wall + 0.32 }),
    ...placeParts(level >= 4 ? clockFace(0.27) : roseWindow(0.26), { x: front, y: top - 0.53 }),
  ];
  for (const side of [-1, 1]) {
    parts.push(
      ...placeParts(academyWindow(0.3, 0.9), sideWallPlace(side, x, 0.6 * side, 0.62 * wall)),
      ...placeParts(academyWindow(0.24, 0.55, false), sideWallPlace(side, x, 0.6 * side, top - 0.55)),
    );
    // Beside crest and clock: below them the door takes the whole width.
    if (level >= 4) {
      const banner = signBoard(0.9, 0.2, ACADEMY_HERALD, GOLD_COLOR);
      parts.push(...placeParts(banner, { x: front + 0.03, y: wall + 0.62, z: 0.48 * side }));
    }
  }
  // The observatory takes the place of the pyramid roof and its finial. Its telescope is aimed 36
  // degrees from the front toward +z, and the lantern arrives at level nine.
  if (observatory) return [...parts, ...observatoryTop(x, 0, top + 0.02, Math.PI / 5, level >= 9, dark)];
  return [
    ...parts,
    ...pyramidRoof(size, size, 1.4, top, ACADEMY_SLATE, { x, m: SLATE, over: 0.14, rows: 4 }),
    ...roofFinial(x, top + 1.38, 0, ACADEMY_TIMBER, 1.2),
  ];
}

/** An arcade on the north side, between tower and hall. */
function cloister(dark: boolean): BufferGeometry[] {
  // Heights here are fixed and stack up: paving to 0.12, columns of 1.3 to 1.42, then the wall
  // over them to 1.86. Raising one means raising those above.
  const [x, z] = [0.17, 1.4];
  const parts = [
    boxAt(0.86, 0.12, 1.5, ACADEMY_FOOTING, -0.15, 0.06, z, { m: COBBLE }),
    boxAt(0.18, 0.44, 1.46, ACADEMY_WALL, x, 1.64, z, { m: STONE }),
    boxAt(0.24, 0.07, 1.5, ACADEMY_TRIM, x, 1.88, z, { m: STONE }),
    ...leanToRoof(0.86, 1.6, 0.3, 2.22, ACADEMY_SLATE, { kind: 'slate', x: -0.55, z }),
    ...placeParts(bookPiles(5, 2), { x: -0.3, y: 0.12, z: 1 }),
  ];
  // Columns stand 0.6 apart and the arches centre on the gaps, at 1.1 and 1.7, so both lists
  // change together.
  for (const along of [0.8, 1.4, 2])
    parts.push(...placeParts(columnParts(1.3, 0.1, ACADEMY_TRIM), { x, y: 0.12, z: along }));
  for (const along of [1.1, 1.7]) parts.push(archRing(0.23, 0.07, ACADEMY_TRIM, { x, y: 1.4, z: along, m: STONE }, 6));
  if (dark) {
    parts.push(
      boxAt(0.3, 0.5, 0.3, ACADEMY_TRIM, x, 2.16, 2.05, { m: STONE }),
      ...pyramidRoof(0.3, 0.3, 0.9, 2.4, ACADEMY_SLATE, { x, z: 2.05, m: SLATE, over: 0.06, rows: 3 }),
      ...roofFinial(x, 3.26, 2.05, GOLD_COLOR, 0.8),
    );
  }
  return parts;
}

function collegeYard(level: number, dark: boolean): BufferGeometry[] {
  // The same threshold as in `southWing`: the yard must clear its ground at the level where the
  // stair tower appears.
  const towered = level >= 9;
  const parts = [
    boxAt(1.48, 0.04, 0.9, PATH, 1.74, 0.02, 0, { m: COBBLE }),
    ...placeParts(lampPillar(), { x: 2.25, z: 0.62 }),
    ...placeParts(lampPillar(), { x: 2.25, z: -0.62 }),
    ...placeParts(hedgeRow(1.35), { x: 2.25, z: 1.5 }),
    ...placeParts(hedgeRow(towered ? 0.5 : 1.35), { x: 2.25, z: towered ? -1.98 : -1.5 }),
    ...schoolYard(1.15, 0.92, 0.3, 2.05, level),
    ...smallTree(1.98, 2.02, 0.55, 0x5a9a3e),
  ];
  if (!towered) parts.push(...placeParts(globeStand(1.25), { x: 1.75, z: -1.05 }));
  if (level < 8) {
    parts.push(
      ...placeParts(bookPiles(6, 4), { x: 0.72, z: -0.79 }),
      ...placeParts(bookPiles(3, 3), { x: 1.3, z: -0.62 }),
    );
  }
  // The tree stands through level six, the sundial takes its corner at seven and eight, and from
  // nine the corner is left to the stair tower and the shortened hedge.
  if (level < 7) parts.push(...smallTree(1.95, -1.95, 0.6, 0x5a9a3e));
  else if (level < 9) parts.push(...placeParts(sundialBed(0.4), { x: 1.6, z: -1.95 }));
  // The cart replaces the book piles. At level eight it is turned and scaled to 0.78 because the
  // globe still stands close by; from nine the globe is gone and it has full size.
  if (level >= 8) {
    parts.push(
      ...pennantPole(1.98, 0, 0.66, ACADEMY_HERALD, 2.3, 0.5),
      ...pennantPole(1.98, 0, -0.66, ACADEMY_HERALD, 2.3, 0.5),
      ...placeParts(bookCart(), towered ? { x: 1.48, z: -0.75 } : { x: 1.25, z: -0.86, ry: RIGHT_ANGLE, s: 0.78 }),
    );
  }
  if (towered) {
    parts.push(
      drumAt(0.42, 0.45, 0.06, 12, jitterColor(ACADEMY_FOOTING, 6, 0.04), 2.02, 0.03, -1.35, { m: COBBLE }),
      ...placeParts(armillarySphere(dark), { x: 2.02, z: -1.35, s: 0.66, ry: 0.4 }),
    );
  }
  return parts;
}
