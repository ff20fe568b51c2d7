/*
 * Builds a farmer as an egg-shaped body dressed in layers, plus a pitchfork. Much of the clothing
 * is a grid of points laid on the egg by elevation and azimuth, and the offset from the surface
 * decides what covers what: shirt 0.02, trousers 0.03, straps about 0.04, bib or apron from 0.05.
 * farmerBody puts it all together, and its `lash` flag chooses between bib, straw hat and grain
 * stalks on one side and apron, bonnet and braids on the other. Both variants carry the chick on
 * the head. A new layer needs an offset between those of its neighbours.
 */
import { type BufferGeometry, CircleGeometry } from 'three';
import { smoothstep } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  distanceBetween,
  hexLighten,
  hexScale,
  layBetween,
  type PartColor,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { EGG_OFF_HAND } from './body';
import {
  alongX,
  at,
  cuffedHand,
  eggBlush,
  eggBox,
  eggEye,
  eggFoot,
  eggPoint,
  eggShell,
  eggSpot,
  facingX,
  finePath,
} from './egg';
import { arcTorus, type BodyBuild, EGG_BODY, EGG_HAND } from './parts';
import { eggOutward, gridSurface, gridSurfaceCellColors, type Outward, pathStrip, sideways } from './surfaces';

/** Overalls, a straw hat, and a chick that thinks the hat is its nest. */

export const SKIN = 0xd9b27a;
const CREAM = 0xf6efe4;
const RED = 0xc83030;
export const STRAW = 0xecc866;
const DARK_STRAW = 0xc99838;
const BRIM_UNDER = 0xa87a30;
const GOLD = 0xe8b440;
const STITCH = 0xf0a040;
const GREENS = 0x4caa3a;
const BONNET = 0xd8383a;
const LACE = 0xfff6ee;
const HAIR = 0x9a4e22;
const RIBBON = 0xffd23a;
const LASH = 0x2a1a14;

type CellColor = (row: number, column: number) => PartColor;

/** Stripes both ways: dark where they cross, light where none runs. */
export function plaidCells(cross: PartColor, stripe: PartColor, ground: PartColor): CellColor {
  // Even rows and even columns carry a stripe. Cell (0, 0) has both and gets `cross`, (0, 1) has
  // one and gets `stripe`, (1, 1) has none and gets `ground`.
  return (row, column) => {
    const stripes = (row % 2 === 0 ? 1 : 0) + (column % 2 === 0 ? 1 : 0);
    return stripes === 2 ? cross : stripes ? stripe : ground;
  };
}

const checker: CellColor = (row, column) => ((row + column) % 2 ? DARK_STRAW : STRAW);

/** A leaf from one point to another, thin across. */
export function leafBetween(
  a: Point3,
  b: Point3,
  width: number,
  color: PartColor,
  around: number,
  down: number,
): BufferGeometry {
  // The sphere has radius 1, so `width` is half the breadth: 0.022 gives a leaf 0.044 broad and
  // 0.0176 thick. Half the distance as the y scale makes it as long as the gap between the points.
  const leaf = spherePrim(1, around, down).scale(0.4 * width, distanceBetween(a, b) / 2, width);
  return coloredMesh(layBetween(leaf, a, b), color);
}

// Clothes

/** Low under the chin, high on the shoulders and the back. */
const neckline = (azimuth: number): number => -0.08 + 0.5 * smoothstep(0.5, 1.7, Math.abs(azimuth));

/** Azimuths from the back around the front to the back again. */
const around = (steps: number): number[] =>
  Array.from({ length: steps + 1 }, (_, k) => -Math.PI + ((k % steps) / steps) * 2 * Math.PI);

export function farmerShirt(cellColor: CellColor): BufferGeometry {
  // Row 0 follows the neckline and row 6 is level at -0.44. In front the rows are 0.06 apart, and
  // at the back, where the neckline is at 0.42, about 0.14. The 33 azimuths end on exactly the
  // value they start with, so the surface closes without a gap, and the even number of 32 columns
  // lets the plaid alternate across that seam.
  const rows = Array.from({ length: 7 }, (_, row) =>
    around(32).map((azimuth) => {
      const top = neckline(azimuth);
      return eggPoint(top + ((-0.44 - top) * row) / 6, azimuth, 0.02);
    }),
  );
  return gridSurfaceCellColors(rows, cellColor, eggOutward);
}

/** Trousers up to the waist, higher at the back, with rolled ends over the boots. */
export function farmerLowerGarment(color: PartColor, trim: PartColor): BufferGeometry[] {
  // From -0.3 in front to -0.14 at the back. The shirt reaches down to -0.44, closer to the body,
  // so no skin shows at the waist.
  const waist = (azimuth: number): number => -0.3 + 0.08 * (1 - Math.cos(azimuth));
  const steps = around(32);
  // Fractions of the way from the waist to the bottom pole. At 1 all azimuths meet in one point,
  // which closes the trousers below.
  const rows = [0, 0.12, 0.24, 0.4, 0.6, 0.8, 1].map((t) =>
    steps.map((azimuth) => eggPoint(waist(azimuth) + (-RIGHT_ANGLE - waist(azimuth)) * t, azimuth, 0.03)),
  );
  // The belt straddles the waistline by 0.035 each way, and lies 0.003 further out than the
  // trousers so that the two surfaces do not coincide.
  const belt = [0.035, -0.035].map((lift) => steps.map((azimuth) => eggPoint(waist(azimuth) + lift, azimuth, 0.033)));
  const ends = SIDES.map((side) =>
    coloredMesh(spherePrim(0.16, 12, 7), trim, { x: 0.05, y: 0.19, z: 0.23 * side, sy: 0.45 }),
  );
  return [gridSurface(rows, color, eggOutward), gridSurface(belt, trim, eggOutward), ...ends];
}

function pocketCarrot(): BufferGeometry[] {
  // The top is at -0.18, just above the pocket's edge at -0.2. The tube widens from 0.012 to
  // 0.042, and a sphere of that same 0.042 rounds it off.
  const [top, end] = [eggPoint(-0.18, 0.1, 0.08), eggPoint(-0.31, 0.08, 0.07)];
  const greens: readonly (readonly [number, number])[] = [
    [0.13, 0],
    [0.11, 0.09],
    [0.1, -0.06],
  ];
  return [
    tubeBetween(end, top, 0.012, 0.042, 0xf07a20, 7),
    coloredMesh(spherePrim(0.042, 7, 5), 0xf07a20, at(top)),
    ...greens.map(([up, side]) => leafBetween(top, eggPoint(-0.18 + up, 0.1 + side, 0.11), 0.022, GREENS, 5, 4)),
  ];
}

/**
 * Elevation and azimuth of one strap, from the bib over the shoulder to the back. The azimuth runs
 * on past pi so that the strap crosses to the other side, and its mirror image crosses it there.
 * Don't wrap those values to negative ones: the smoothed path would then run back around the whole
 * body.
 */
const STRAP: readonly (readonly [number, number])[] = [
  [-0.15, 0.42],
  [-0.08, 0.74],
  [0.05, 1.02],
  [0.22, 1.35],
  [0.32, 1.75],
  [0.28, 2.25],
  [0.12, 2.75],
  [-0.1, Math.PI + 0.25],
  [-0.25, Math.PI + 0.5],
];

/** Bib, pocket and straps. */
export function overallsBib(color: number): BufferGeometry[] {
  const dark = hexScale(color, 0.78);
  const heights = [-0.4, -0.3, -0.2, -0.12];
  // Half the width of the bib as an angle, from 0.6 at elevation -0.4 to 0.5 at -0.12.
  const half = (up: number): number => 0.6 - ((up + 0.4) / 0.28) * 0.1;
  // k / 3 - 1 runs from -1 to 1 in seven steps, so k = 3 is the middle.
  const panel = heights.map((up) => Array.from({ length: 7 }, (_, k) => eggPoint(up, half(up) * (k / 3 - 1), 0.05)));
  // One line in order: up the negative side, along the top, down the positive side. The rim joins
  // neighbouring points, so the order matters. The bottom stays open. The heights are copied
  // before reverse(), which would otherwise turn the original round.
  const outline: readonly (readonly [number, number])[] = [
    ...heights.map((up) => [up, -half(up)] as const),
    ...[-0.25, 0, 0.25].map((side) => [-0.12, side] as const),
    ...[...heights].reverse().map((up) => [up, half(up)] as const),
  ];
  // The rim leads from the bib's offset of 0.05 back to the shirt's 0.02, so the bib looks thick
  // and not like a floating sheet.
  const rim = [0.05, 0.02].map((out) => outline.map(([up, side]) => eggPoint(up, side, out)));
  const pocket = [-0.34, -0.2].map((up) => [-0.21, 0, 0.21].map((side) => eggPoint(up, side, 0.058)));
  const stitch = (up: number, side: number, out: number): BufferGeometry =>
    pathStrip(
      [
        [up, -side],
        [up, 0],
        [up, side],
      ],
      0.006,
      out,
      STITCH,
    );
  return [
    gridSurface(panel, color, eggOutward),
    gridSurface(rim, dark, () => [1, 0.6, 0]),
    stitch(-0.15, 0.45, 0.053),
    gridSurface(pocket, dark, eggOutward),
    stitch(-0.215, 0.2, 0.061),
    ...pocketCarrot(),
    ...SIDES.flatMap((side) => [
      coloredMesh(alongX(cylinderPrim(0.056, 0.056, 0.03, 10)), GOLD, eggSpot(-0.16, 0.42 * side, 0.062)),
      coloredMesh(facingX(new CircleGeometry(0.026, 8)), hexScale(GOLD, 0.7), eggSpot(-0.16, 0.42 * side, 0.078)),
      // One strap lies over the other where they cross on the back.
      pathStrip(
        finePath(STRAP, 36).map(([up, azimuth]) => [up, azimuth * side] as const),
        0.046,
        side > 0 ? 0.045 : 0.038,
        color,
      ),
    ]),
  ];
}

export function apron(): BufferGeometry[] {
  // Half the width as an angle, from 0.4 at the top to 0.6 at elevation -0.9.
  const half = (up: number): number => 0.4 + ((-0.13 - up) / 0.77) * 0.2;
  const cloth = [-0.13, -0.33, -0.52, -0.72, -0.9].map((up, row) =>
    Array.from({ length: 7 }, (_, k) => eggPoint(up, half(up) * (k / 3 - 1), row ? 0.05 : 0.06)),
  );
  // Thirteen points from -0.63 to 0.63, a little wider than the cloth. `wave` pushes every second
  // point outward, which makes the ruffle. The upper row has no wave, and starts at -0.89 to
  // overlap the end of the cloth at -0.9.
  const hem = (up: number, out: number, wave: number): Point3[] =>
    Array.from({ length: 13 }, (_, k) => eggPoint(up, -0.63 + 0.105 * k, out + (k % 2 ? wave : 0)));
  return [
    gridSurfaceCellColors(cloth, plaidCells(0xc02a30, 0xe08080, 0xfbf2ea), eggOutward),
    gridSurface([hem(-0.89, 0.052, 0), hem(-1, 0.06, 0.022)], 0xfff8f0, eggOutward),
  ];
}

// Face

export function farmerFace(lash: boolean): BufferGeometry[] {
  const [eye, up, side0] = [0.12, 0.45, 0.37];
  // One eye radius as an angle on the egg; the distances on the face are multiples of it, so
  // brows, lashes and cheeks move along when the eye changes size.
  const unit = eye / EGG_BODY.r;
  const freckles: readonly (readonly [number, number])[] = [
    [0.05, -0.07],
    [-0.03, 0],
    [0.04, 0.07],
  ];
  // Dividing a length by the body's radius turns it into an angle, here to hang the teeth a fixed
  // distance below the centre of the mouth.
  const teeth = SIDES.map((side) =>
    eggBox([0.02, 0.055, 0.036], 0xfffaf0, [0.17 - 0.122 / EGG_BODY.r, (0.02 * side) / EGG_BODY.r, 0]),
  );
  return [
    ...SIDES.flatMap((side) => {
      const azimuth = side0 * side;
      const [cheekUp, cheekSide] = [up - 1.75 * unit, side * (side0 + 1.45 * unit)];
      // The outer lash sits lower and turns further. With k = 0.55 it is about 0.91 eye radii up
      // and 0.47 out, with k = 0.95 about 0.77 up and 0.81 out. `side` mirrors both position and
      // turn.
      const lashes = [0.55, 0.95].map((k) => {
        const spot: Point3 = [up + unit * (1.1 - 0.35 * k), azimuth + 0.85 * side * unit * k, 0.2 * eye];
        return eggBox([0.014, 0.42 * eye, 0.022], LASH, spot, side * (0.4 + 0.6 * k));
      });
      // The gaze is mirrored, but the glint is not: light falls on both eyes from the same
      // direction.
      return [
        ...eggEye({ up, around: azimuth, eye, iris: 0x2a1a10, gaze: [-0.08, 0.05 * side], glint: [0.12, -0.12] }),
        eggBox(
          [0.4 * eye, 0.32 * eye, 1.6 * eye],
          0x6a4020,
          [up + (lash ? 1.4 : 1.6) * unit, azimuth, 0.05 * eye],
          0.12 * side,
        ),
        ...(lash ? lashes : []),
        eggBlush(cheekUp, cheekSide, 0.85 * eye, 0xff8a8a),
        ...freckles.map(([du, da]) =>
          coloredMesh(spherePrim(0.017, 5, 3), 0x9a5a36, eggSpot(cheekUp + du, cheekSide + side * da, 0.01)),
        ),
      ];
    }),
    coloredMesh(spherePrim(0.07, 8, 5), hexScale(SKIN, 0.9), { ...eggSpot(0.29, 0, -0.005), sy: 0.85 }),
    arcTorus(0.1, 0.022, 0x5a1e1e, eggSpot(0.17, 0, 0.004), true, 0.8 * Math.PI),
    ...(lash ? [] : teeth),
  ];
}

/** Three stalks in the corner of the mouth, each with an ear of grain. */
function mouthSprig(start: Point3, stalks: readonly Point3[]): BufferGeometry[] {
  return stalks.flatMap(([dx, dy, dz]) => {
    const tip: Point3 = [start[0] + dx, start[1] + dy, start[2] + dz];
    // The ear continues the line of the stalk, from its tip to 1.3 times its length.
    const ear: Point3 = [start[0] + 1.3 * dx, start[1] + 1.3 * dy, start[2] + 1.3 * dz];
    return [tubeBetween(start, tip, 0.01, 0.008, 0x9aa83a, 4), leafBetween(tip, ear, 0.026, 0xe0b84a, 6, 4)];
  });
}

// Hats

/** The chick alone is eight parts; the straw hat ends with them. */
export function chick(): BufferGeometry[] {
  // The chick looks along +x and rests at about y 0, so whoever places it gives the height of the
  // seat.
  const down = 0xffe040;
  return [
    coloredMesh(spherePrim(0.12, 9, 6), down, { y: 0.1, sx: 1.1, sy: 0.9, sz: 1 }),
    coloredMesh(spherePrim(0.085, 9, 6), down, { x: 0.07, y: 0.22 }),
    coloredMesh(alongX(conePrim(0.032, 0.08, 5)), 0xff8a20, { x: 0.17, y: 0.21 }),
    ...SIDES.map((side) => coloredMesh(spherePrim(0.018, 5, 4), 0x111111, { x: 0.135, y: 0.25, z: 0.045 * side })),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.05, 6, 4), 0xf0c820, { x: -0.02, y: 0.11, z: 0.11 * side, sx: 1.4, sy: 0.6, sz: 0.5 }),
    ),
    coloredMesh(conePrim(0.025, 0.07, 5), down, { x: 0.05, y: 0.32, rz: 0.4 }),
  ];
}

/** A point of the brim: `t` runs from the crown to the edge, which droops at the sides and waves. */
function brimPoint(azimuth: number, t: number, lift = 0): Point3 {
  // The brim is 0.64 wide in front and 0.82 at the back. Its inner radius of 0.385 is smaller than
  // the crown's, which hides the joint.
  const edge = 0.64 + 0.09 * (1 - Math.cos(azimuth));
  const radius = 0.385 + (edge - 0.385) * t;
  // With t squared the brim leaves the crown level and bends down toward the edge, by 0.03 in
  // front and 0.11 at the sides.
  const droop = (0.03 + 0.08 * Math.sin(azimuth) ** 2) * t * t;
  // Six ripples around the brim, growing from nothing at the crown. The 6 must stay a whole
  // number, or the wave would jump where the ring closes.
  const wave = 0.024 * Math.sin(6 * azimuth + 0.6) * t ** 1.5;
  return [radius * Math.cos(azimuth), -0.03 - droop + wave + lift, radius * Math.sin(azimuth)];
}

function strawBrim(): BufferGeometry[] {
  const row = (t: number, lift = 0): Point3[] =>
    Array.from({ length: 19 }, (_, k) => brimPoint(((k % 18) / 18) * 2 * Math.PI, t, lift));
  // The top, an underside 0.03 lower, and a strip that joins them along the outer edge.
  return [
    gridSurfaceCellColors([row(0), row(0.5), row(1)], checker, () => [0, 1, 0]),
    gridSurface([row(0, -0.03), row(1, -0.03)], BRIM_UNDER, () => [0, -1, 0]),
    gridSurface([row(1), row(1, -0.03)], BRIM_UNDER, sideways),
  ];
}

export function strawHat(): BufferGeometry[] {
  const ring = (radius: number, y: number): Point3[] =>
    Array.from({ length: 13 }, (_, k) => {
      const azimuth = ((k % 12) / 12) * 2 * Math.PI;
      return [radius * Math.cos(azimuth), y, radius * Math.sin(azimuth)];
    });
  // Rings from the foot to the top. The last has radius 0 and closes the crown in a point; the
  // first ends level with the inner edge of the brim's underside.
  const crown = [ring(0.392, -0.06), ring(0.402, 0.07), ring(0.37, 0.18), ring(0.26, 0.275), ring(0, 0.318)];
  // Loose straws at the edge, within the thickness of the brim. The angles go from one side around
  // the back to the other, which keeps the face clear.
  const straws = [1.3, 2.2, 3.1, 4, 4.9].map((azimuth) => {
    const [x, y, z] = brimPoint(azimuth, 1, -0.012);
    return coloredMesh(conePrim(0.03, 0.1, 4), DARK_STRAW, {
      x: x + 0.03 * Math.cos(azimuth),
      y,
      z: z + 0.03 * Math.sin(azimuth),
      ry: -azimuth,
      rz: -RIGHT_ANGLE - 0.25,
    });
  });
  return [
    gridSurfaceCellColors(crown, checker, ([x, y, z]) => [x, y + 0.1, z]),
    gridSurface([ring(0.414, 0), ring(0.412, 0.1)], RED, sideways),
    coloredMesh(boxPrim(0.06, 0.09, 0.1), hexScale(RED, 0.8), { x: -0.06, y: 0.05, z: -0.41, ry: 0.15 }),
    ...strawBrim(),
    ...straws,
    ...placeParts(chick(), { y: 0.3, z: 0.04, ry: -0.5 }),
  ];
}

/** Angle from the crown down to the bonnet's edge. */
const bonnetDepth = (azimuth: number): number => 0.68 + 0.425 * (1 - Math.cos(azimuth));

/** Angle from the crown, and azimuth. */
const BONNET_DOTS: readonly (readonly [number, number])[] = [
  [0.25, 0.8],
  [0.3, 2.6],
  [0.32, -1.5],
  [0.6, 0.15],
  [0.62, 1.4],
  [0.6, -0.6],
  [0.7, 2.2],
  [0.68, -2.3],
  [0.98, 1.95],
  [1, -1.85],
  [1.25, 2.6],
  [1.25, -2.5],
  [0.9, Math.PI],
];

function bonnetBrim(): BufferGeometry[] {
  // From -1.8 to 1.8, so the brim frames the face and the sides and leaves the back open.
  const steps = Array.from({ length: 13 }, (_, k) => -1.8 + 0.3 * k);
  const moved = (row: readonly Point3[], [dx, dy]: readonly [number, number]): Point3[] =>
    row.map(([x, y, z]) => [x + dx, y + dy, z]);
  // The root lies at an offset of 0.045, under the cap, whose edge is at about 0.056, so no gap
  // shows between them.
  const inner = steps.map((azimuth) => eggPoint(RIGHT_ANGLE - bonnetDepth(azimuth) + 0.04, azimuth, 0.045));
  const outer = steps.map((azimuth): Point3 => {
    // 1 in front and nearly 0 at the ends; it pushes the brim forward over the face and lets that
    // fade toward the sides.
    const front = Math.cos(0.85 * azimuth);
    const [x, y, z] = eggPoint(RIGHT_ANGLE - bonnetDepth(azimuth) + 0.13, azimuth, 0.17 + 0.02 * front);
    return [x + 0.04 * front, y + 0.02, z];
  });
  const upward: Outward = ([x, y, z]) => [0.6 * x + 0.3, 1.2 * (y - EGG_BODY.y), 0.6 * z];
  const downward: Outward = (point) => {
    const [x, y, z] = upward(point);
    return [-x, -y, -z];
  };
  // The underside is a slightly shifted copy of the top, so that each can have its own colour and
  // direction without lying in the same place.
  return [
    gridSurface([inner, outer], BONNET, upward),
    gridSurface([moved(inner, [-0.008, -0.008]), moved(outer, [-0.008, -0.008])], 0xf0a49a, downward),
    gridSurface([outer, moved(outer, [-0.012, 0.012])], LACE, ([x, y, z]) => [x, y - 0.38, z]),
  ];
}

function sunBonnet(): BufferGeometry[] {
  const cap = Array.from({ length: 6 }, (_, j) =>
    Array.from({ length: 17 }, (_, k) => {
      const azimuth = ((k % 16) / 16) * 2 * Math.PI;
      // The cloth stands 0.04 off the head at the crown, about 0.075 halfway down and about 0.056
      // at the edge.
      const puff = 0.04 + 0.035 * Math.sin((0.85 * j * Math.PI) / 5);
      return eggPoint(RIGHT_ANGLE - (bonnetDepth(azimuth) * j) / 5, azimuth, puff);
    }),
  );
  const dots = BONNET_DOTS.map(([down, azimuth]) => {
    // The cap's own formula with 0.008 added, so that dots lie just above the cloth; change both
    // together. For the dot at 0.9 on the back the depth is 1.53, the sine is 1, and the dot is at
    // 0.083 over cloth at 0.075.
    const puff = 0.048 + 0.035 * Math.sin((0.85 * Math.PI * down) / bonnetDepth(azimuth));
    return coloredMesh(facingX(new CircleGeometry(0.042, 10)), LACE, eggSpot(RIGHT_ANGLE - down, azimuth, puff));
  });
  return [gridSurface(cap, BONNET, eggOutward), ...bonnetBrim(), ...dots];
}

/** Two braids with ribbons; the last two parts are the fringe. */
export function farmerBraids(): BufferGeometry[] {
  // Elevation, azimuth and offset, from top to bottom: each lobe hangs lower and further out than
  // the one before.
  const lobes: readonly Point3[] = [
    [0.27, 1.33, 0.06],
    [0.07, 1.37, 0.09],
    [-0.13, 1.38, 0.12],
  ];
  const braids = SIDES.flatMap((side) => {
    const [x, y, z] = eggPoint(-0.27, 1.37 * side, 0.13);
    return [
      ...lobes.map(([up, azimuth, out]) =>
        coloredMesh(spherePrim(0.085, 8, 5), HAIR, { ...eggSpot(up, azimuth * side, out), sx: 0.9, sy: 1.45, sz: 0.9 }),
      ),
      coloredMesh(spherePrim(0.034, 6, 4), hexScale(RIBBON, 0.85), { x, y, z }),
      ...SIDES.map((way) =>
        coloredMesh(conePrim(0.055, 0.1, 6), RIBBON, {
          x: x + 0.055 * way,
          y: y + 0.01,
          z,
          rz: -way * RIGHT_ANGLE + 0.25 * way,
          sz: 0.5,
        }),
      ),
      coloredMesh(conePrim(0.062, 0.13, 7).rotateZ(Math.PI), HAIR, { x, y: y - 0.08, z }),
    ];
  });
  const fringe = SIDES.map((side) =>
    coloredMesh(spherePrim(0.12, 8, 5), HAIR, {
      ...eggSpot(0.83, 0.22 * side, -0.02),
      sx: 0.45,
      sy: 0.75,
      sz: 1.3,
      rx: 0.5 * side,
    }),
  );
  // The fringe has to stay at the end, as promised above.
  return [...braids, ...fringe];
}

export function farmerBody(color: number, lash = false): BodyBuild {
  const cuff = lash ? CREAM : RED;
  // The plain shirt goes through the same colouring by cell, so farmerShirt needs no second path.
  const shirt = lash ? () => CREAM : plaidCells(0xb82a2c, 0xe07070, 0xf6ece2);
  const stalks: readonly Point3[] = [
    [0.16, 0.1, -0.28],
    [0.22, 0.2, -0.2],
    [0.1, 0.2, -0.33],
  ];
  const head = lash
    ? [...sunBonnet(), ...farmerBraids(), ...placeParts(chick(), { x: -0.06, y: 1.52, z: 0.03, ry: -0.5, rz: 0.12 })]
    : [
        ...placeParts(strawHat(), { x: -0.07, y: 1.31, rz: 0.22, rx: 0.04 }),
        ...mouthSprig(eggPoint(0.15, -0.19), stalks),
      ];
  // The skin is only a band, open at the top and from elevation -0.3 down. Clothes cover the lower
  // opening and a hat or bonnet the upper one, so a farmer without either would need a fuller
  // shell.
  const p = [
    eggShell(0.58, [16, 7], SKIN, [0.35, 1.87]),
    farmerShirt(shirt),
    ...farmerLowerGarment(color, lash ? 0xfff8f0 : hexScale(color, 0.7)),
    ...(lash ? apron() : overallsBib(color)),
    ...SIDES.map((side) => eggFoot(side, 0x6a4426)),
    ...cuffedHand(EGG_HAND, SKIN, cuff),
    ...cuffedHand(EGG_OFF_HAND, SKIN, cuff),
    ...farmerFace(lash),
    ...head,
  ];
  return { p, hands: { c: SKIN, s: cuff } };
}

// Weapon

export function pitchforkMesh(): BufferGeometry[] {
  const steel = 0x9aa2ae;
  const rod = (top: number, bottom: number, length: number, x: number, color: number): BufferGeometry =>
    coloredMesh(alongX(cylinderPrim(top, bottom, length, 8)), color, { x });
  // The outer tines spread slightly, from 0.18 to about 0.194 in z, while the middle one stays
  // straight, and all three curve upward. The tip is centred so that its base, about 0.04 behind
  // it along the slope, meets the end of the tube near x 1.1 and y 0.04.
  const tines = [-0.18, 0, 0.18].flatMap((z) => {
    const bend: Point3 = [1, 0.012, 1.06 * z];
    return [
      tubeBetween([0.86, 0, z], bend, 0.03, 0.026, steel, 6),
      tubeBetween(bend, [1.1, 0.04, 1.08 * z], 0.026, 0.021, steel, 6),
      coloredMesh(conePrim(0.021, 0.08, 6).rotateZ(0.32 - RIGHT_ANGLE), hexLighten(steel, 0.25), {
        x: 1.136,
        y: 0.053,
        z: 1.08 * z,
      }),
    ];
  });
  // The fork lies along +x with the origin inside the grip; the parts that follow overlap a little
  // along the shaft, so no gaps open between them.
  return [
    tubeBetween([-0.36, 0, 0], [0.74, 0, 0], 0.045, 0.04, 0x9a6430, 8),
    coloredMesh(spherePrim(0.058, 8, 5), 0x6e4420, { x: -0.37 }),
    rod(0.054, 0.054, 0.22, -0.02, 0x5a3820),
    rod(0.05, 0.05, 0.05, 0.68, 0xd8c08a),
    rod(0.05, 0.044, 0.1, 0.77, 0x5a606a),
    coloredMesh(boxPrim(0.07, 0.06, 0.4), steel, { x: 0.84 }),
    ...tines,
  ];
}
