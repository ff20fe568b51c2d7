/*
 * Builds the furniture of an open-air classroom as lists of coloured geometries: a lawn with
 * board, desk, benches and books, and single pieces such as a globe, a sundial, an armillary
 * sphere and a hedge. Most exported functions model their piece around its own origin with the
 * ground at y = 0, so the caller moves it into place. schoolYard instead takes the coordinates of
 * the plot and puts the board, the desk and the book piles there through placeParts, which turns,
 * scales and shifts finished lists. No state is kept between calls.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import {
  ACADEMY_BOARD,
  ACADEMY_BOOKS,
  ACADEMY_FOOTING,
  ACADEMY_GILT,
  ACADEMY_HEDGE,
  ACADEMY_LAWN,
  ACADEMY_PAGE,
  ACADEMY_TRIM,
  ACADEMY_WALL,
} from './academycolors';
import { lampGlobe } from './academyparts';
import { BRASS_COLOR, GOLD_COLOR, hashPair, jitterColor, shadeColor, TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { prismPart } from './kit/solids';
import { columnParts } from './kit/walls';
import { bench } from './props';

/** Lessons in the open air: board and benches, globes, instruments and books. */

const { GRASS, PLANK, STONE } = DETAIL_MAT;
const CHALK = 0xf4f4ee;
const SEA = 0x3a78b8;
const LAND = 0x6aa04a;

/**
 * Numbers past the end of the list wrap round to its start. Keep k at zero or above: a negative
 * remainder finds no entry and falls back to the first colour.
 */
const book = (k: number) => ACADEMY_BOOKS[k % ACADEMY_BOOKS.length] ?? ACADEMY_BOOKS[0];
/**
 * The ring stands in the xy plane with its axis along z, so callers rotate it to lie flat or to
 * face x. A shorter arc starts at +x and runs toward +y, which decides how the open hoops further
 * down have to be turned.
 */
const hoop = (radius: number, tube: number, arc = Math.PI * 2) => new TorusGeometry(radius, tube, 3, 14, arc);

/** Lawn, board and benches; the board stands at (x, z) and is read from +z. */
export function schoolYard(x: number, z: number, x0: number, x1: number, level: number, side = 1): BufferGeometry[] {
  // At the schoolhouse only a small board fits under the eaves.
  const board = side > 0 ? 1 : 0.8;
  // The lawn is 1.32 deep and centred at z + 0.5, so it runs from z - 0.16 to z + 1.16 and takes
  // in the second bench at z + 1.06. Board and desk are modelled facing +x; the turn by
  // -RIGHT_ANGLE brings them round to +z, and the desk keeps half a radian toward its own side.
  const parts = [
    boxAt(x1 - x0, 0.05, 1.32, ACADEMY_LAWN, (x0 + x1) / 2, 0.025, z + 0.5, { m: GRASS }),
    ...placeParts(chalkboard(), { x, z, ry: -RIGHT_ANGLE, s: board }),
    ...placeParts(lectern(), { x: x + 0.86 * side, z: z + 0.26, ry: 0.5 * side - RIGHT_ANGLE }),
    ...bench(x, z + 0.66, 1.1, RIGHT_ANGLE),
    ...bench(x, z + 1.06, 1.1, RIGHT_ANGLE),
  ];
  if (level >= 2) {
    // With a negative side the desk stands at x - 0.86, z + 0.26, where the books would otherwise
    // go, so they move forward to z + 0.86. The lift of 0.05 puts them on top of the lawn.
    const at = side > 0 ? { x: x - 0.72, z: z + 0.2 } : { x: x - 0.84, z: z + 0.86 };
    parts.push(...placeParts(bookPiles(4, 1), { ...at, y: 0.05 }));
  }
  return parts;
}

/** Faces +x; a circle, a star and some lines of yesterday's lesson. */
function chalkboard(): BufferGeometry[] {
  // Each middle minus half its length gives -0.46, for example -0.2 - 0.26 and -0.14 - 0.32, so
  // the lines are flush at one end and ragged at the other. Keep that sum when changing a length.
  const lines = [[1.32, -0.2, 0.52], [1.2, -0.14, 0.64], [1.06, -0.24, 0.44], [0.92, -0.18, 0.56]] as const; // biome-ignore format: height, middle, length
  const parts = [
    boxAt(0.06, 0.92, 1.22, TIMBER_COLOR, 0, 1.08, 0, { m: PLANK }),
    boxAt(0.14, 0.04, 1.16, TIMBER_COLOR, 0.06, 0.64, 0, { m: PLANK }),
    boxAt(0.08, 0.1, 1.3, shadeColor(TIMBER_COLOR, 0.8), 0, 1.58, 0, { m: PLANK }),
    boxAt(0.07, 0.8, 1.1, ACADEMY_BOARD, 0.01, 1.08, 0),
    ...lines.map(([y, z, length]) => boxAt(0.02, 0.025, length, CHALK, 0.05, y, z)),
    coloredMesh(hoop(0.15, 0.014).rotateY(RIGHT_ANGLE), CHALK, { x: 0.05, y: 1.14, z: 0.3 }),
    ...[0, Math.PI / 4].map((rx) => boxAt(0.02, 0.08, 0.08, CHALK, 0.05, 1.14, 0.3, { rx })),
  ];
  // The posts stand just beyond the back panel, which ends at 0.61. Their feet are long in x, the
  // direction in which the board would tip.
  for (const side of [-0.62, 0.62]) {
    parts.push(
      boxAt(0.08, 1.7, 0.08, TIMBER_COLOR, 0, 0.85, side, { m: PLANK }),
      boxAt(0.34, 0.06, 0.1, TIMBER_COLOR, 0, 0.03, side, { m: PLANK }),
    );
  }
  return parts;
}

/** The teacher's desk, its back to the class. */
function lectern(): BufferGeometry[] {
  // Both leaves take the desk top's slope of 0.35; the opposite tilts about x lift their outer
  // edges, so the book lies open in a shallow V.
  const page = (side: number) =>
    boxAt(0.24, 0.025, 0.17, ACADEMY_PAGE, -0.02, 0.89, 0.09 * side, { rz: 0.35, rx: -0.1 * side });
  return [
    boxAt(0.3, 0.06, 0.36, TIMBER_COLOR, 0, 0.03, 0, { m: PLANK }),
    boxAt(0.1, 0.78, 0.14, WOOD_COLOR, 0, 0.42, 0, { m: PLANK }),
    boxAt(0.36, 0.04, 0.46, WOOD_COLOR, -0.01, 0.85, 0, { rz: 0.35, m: PLANK }),
    page(-1),
    page(1),
  ];
}

/** Left out to be read: `count` books in piles of up to three, no two variants alike. */
export function bookPiles(count: number, variant: number): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (let k = 0; k < count; k++) {
    // Books fill a pile from the bottom before the next one starts: k = 4 gives pile 1, second
    // from the ground, at x = 0.32 and y = 0.075. Odd piles are set 0.06 forward.
    const pile = Math.floor(k / 3);
    const up = k % 3;
    const turn = (hashPair(k, variant) - 0.5) * 0.9;
    // The variant shifts the starting colour by two, so neighbouring variants begin with different
    // covers as long as the palette is long enough.
    const cover = book(k + 2 * variant);
    // The pages reach z = 0.098 while the cover ends at 0.095, so a thin paler strip shows on one
    // long side.
    const volume = [
      boxAt(0.25, 0.075, 0.19, cover, 0, 0.0375, 0),
      boxAt(0.24, 0.05, 0.02, ACADEMY_PAGE, 0, 0.0375, 0.088),
    ];
    parts.push(...placeParts(volume, { x: 0.32 * pile, y: 0.075 * up, z: 0.06 * (pile % 2), ry: turn }));
  }
  // An inkwell and its quill on the last pile.
  const top = 0.075 * (((count - 1) % 3) + 1);
  // Finds the pile that holds the last book. For four books that is pile 1 with one book in it, so
  // the ink stands at y = 0.075; for three it is pile 0 at 0.225. Ask for at least one book, since
  // the inkwell is added even when count is 0.
  const last = Math.floor((count - 1) / 3);
  const ink = [
    drumAt(0.03, 0.045, 0.07, 6, 0x2a2c3c, 0, 0.035, 0),
    boxAt(0.012, 0.2, 0.04, 0xf4f4ee, 0.03, 0.14, 0, { rz: -0.35 }),
  ];
  return [...parts, ...placeParts(ink, { x: 0.32 * last, y: top, z: 0.06 * (last % 2) })];
}

export function bookCart(): BufferGeometry[] {
  const parts = [
    boxAt(0.8, 0.08, 0.4, WOOD_COLOR, 0, 0.32, 0, { m: PLANK }),
    boxAt(0.05, 0.4, 0.05, TIMBER_COLOR, -0.48, 0.5, 0, { rz: 0.4, m: PLANK }),
    boxAt(0.05, 0.3, 0.05, TIMBER_COLOR, -0.3, 0.15, 0, { m: PLANK }),
  ];
  // The wheels have radius 0.18 and their centres at 0.18, so they touch the ground, and the
  // quarter turn about x lays their axles along z. The short leg at x = -0.3 ends at the ground
  // too and keeps the cart level.
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.8, 0.18, 0.04, WOOD_COLOR, 0, 0.44, 0.19 * side, { m: PLANK }),
      drumAt(0.18, 0.18, 0.05, 10, shadeColor(WOOD_COLOR, 0.7), 0.12, 0.18, 0.24 * side, { rx: RIGHT_ANGLE, m: PLANK }),
    );
  }
  for (let k = 0; k < 6; k++) {
    // Six books 0.1 thick at steps of 0.11 leave a narrow gap between them, and their heights
    // cycle through 0.2, 0.24 and 0.28. The bed's top is at 0.36, hence the lift by half a height.
    // The front row is a tenth lower, so the back row shows above it.
    const [x, high] = [0.11 * k - 0.3, 0.2 + 0.04 * (k % 3)];
    const lean = k % 4 === 3 ? 0.25 : 0;
    parts.push(
      boxAt(0.1, high, 0.15, book(k), x, 0.36 + high / 2, -0.08, { rz: lean }),
      boxAt(0.1, 0.9 * high, 0.15, book(k + 3), x, 0.36 + 0.45 * high, 0.09),
    );
  }
  return parts;
}

// Instruments

export function globeStand(s: number): BufferGeometry[] {
  const r = 0.34;
  // The sphere is built around its own centre, so one tilt of 0.4, about 23 degrees, later carries
  // sea, equator and lands together.
  const globe = [
    coloredMesh(spherePrim(r, 12, 8), SEA),
    coloredMesh(hoop(r + 0.01, 0.015).rotateX(RIGHT_ANGLE), GOLD_COLOR),
  ];
  for (const [long, lat, size] of [
    [0.3, 0.5, 0.55],
    [2.6, -0.1, 0.5],
    [4.4, 0.3, 0.4],
  ] as const) {
    // biome-ignore format: the lands
    const out = 0.7 * r;
    // The lands are flattened balls sunk into the sea. The second has its centre 0.238 out and
    // reaches 0.8 * 0.17 = 0.136 further, about 0.374 against the sea's 0.34. The turn by -long
    // points the flattened axis outward.
    globe.push(
      coloredMesh(spherePrim(r * size, 7, 5), LAND, {
        x: out * Math.cos(lat) * Math.cos(long),
        y: out * Math.sin(lat),
        z: out * Math.cos(lat) * Math.sin(long),
        sx: 0.8,
        sy: 0.6,
        sz: 1,
        ry: -long,
      }),
    );
  }
  // The meridian's arc of 1.4 pi is turned back by half its length, so it passes under and over
  // the globe and leaves its opening toward -x. Scaling is applied to the finished stand around
  // the ground point, so it stays on the ground at any s.
  return placeParts(
    [
      boxAt(0.5, 0.14, 0.5, ACADEMY_FOOTING, 0, 0.07, 0, { m: STONE }),
      drumAt(0.16, 0.2, 0.4, 8, ACADEMY_TRIM, 0, 0.34, 0, { m: STONE }),
      drumAt(0.22, 0.18, 0.08, 8, ACADEMY_WALL, 0, 0.58, 0, { m: STONE }),
      drumAt(0.05, 0.08, 0.2, 6, BRASS_COLOR, 0, 0.7, 0),
      // The meridian holds the globe from below to above.
      coloredMesh(hoop(r + 0.05, 0.03, 1.4 * Math.PI), BRASS_COLOR, { y: 1.05, rz: -0.7 * Math.PI, ry: 0.5 }),
      ...placeParts(globe, { y: 1.05, rz: 0.4 }),
      ballAt(0.05, GOLD_COLOR, 0, 1.05 + r + 0.05, 0),
    ],
    { s },
  );
}

export function sundialBed(r: number): BufferGeometry[] {
  // The grass ends at 0.155 and the stone rim at 0.14, so the lawn shows slightly raised inside
  // its border. Pillar, plate and pointer stack on it without gaps, the plate's top being 0.69.
  const parts = [
    drumAt(r, r + 0.04, 0.14, 12, ACADEMY_FOOTING, 0, 0.07, 0, { m: STONE }),
    drumAt(r - 0.07, r - 0.07, 0.15, 12, ACADEMY_LAWN, 0, 0.08, 0, { m: GRASS }),
    drumAt(0.1, 0.13, 0.5, 8, ACADEMY_TRIM, 0, 0.4, 0, { m: STONE }),
    drumAt(0.18, 0.18, 0.04, 12, BRASS_COLOR, 0, 0.67, 0),
    prismPart([[0, 0], [0.15, 0], [0, 0.13]], 0.015, BRASS_COLOR, { y: 0.69 }), // biome-ignore format: the gnomon
  ];
  // Two equal squares, one turned by 45 degrees, make each eight-pointed star, and the stars stand
  // on the diagonals. Use an r above about 0.4, or their inner points run into the pillar's foot.
  for (let k = 0; k < 4; k++) {
    const angle = Math.PI / 4 + k * RIGHT_ANGLE;
    const [x, z] = [(r - 0.2) * Math.cos(angle), (r - 0.2) * Math.sin(angle)];
    for (const ry of [0, Math.PI / 4]) parts.push(boxAt(0.1, 0.03, 0.1, ACADEMY_GILT, x, 0.165, z, { ry }));
  }
  return parts;
}

export function armillarySphere(dark: boolean): BufferGeometry[] {
  const metal = dark ? GOLD_COLOR : BRASS_COLOR;
  const accent = dark ? ACADEMY_GILT : shadeColor(BRASS_COLOR, 1.1);
  // Modelled around the origin so that the later tilt turns rings, axle and ball as one. The axle
  // ends at 0.78, inside the stars' lower edge at 0.716. The broad band leans 0.41 away from the
  // flat ring and is narrowed to 0.6 across its width.
  const sphere = [
    coloredMesh(hoop(0.6, 0.055), metal, { ry: 0.5 }),
    coloredMesh(hoop(0.6, 0.055).rotateX(RIGHT_ANGLE), accent),
    coloredMesh(hoop(0.54, 0.04), metal, { ry: RIGHT_ANGLE }),
    coloredMesh(hoop(0.49, 0.08), BRASS_COLOR, { rx: RIGHT_ANGLE + 0.41, sx: 1, sy: 1, sz: 0.6 }),
    drumAt(0.022, 0.022, 1.56, 5, metal, 0, 0, 0),
    coloredMesh(spherePrim(0.16, 10, 7), SEA),
    ...[0, Math.PI / 4].map((rx) => boxAt(0.05, 0.2, 0.2, accent, 0, 0.816, 0, { rx })),
  ];
  // The half hoop is flipped by pi about x, so it opens upward like a cradle. Its lowest point,
  // 1.98 - 0.66 = 1.32, lies inside the metal cup that ends at 1.37, which joins sphere and
  // column.
  return [
    boxAt(0.8, 0.18, 0.8, ACADEMY_FOOTING, 0, 0.09, 0, { m: STONE }),
    boxAt(0.6, 0.16, 0.6, ACADEMY_WALL, 0, 0.26, 0, { m: STONE }),
    ...placeParts(columnParts(0.9, 0.14, ACADEMY_TRIM), { y: 0.34 }),
    drumAt(0.24, 0.16, 0.14, 8, metal, 0, 1.3, 0),
    coloredMesh(hoop(0.66, 0.04, Math.PI), metal, { y: 1.98, rx: Math.PI, ry: 0.5 }),
    ...placeParts(sphere, { y: 2, rz: 0.4 }),
  ];
}

// Along the path

export function lampPillar(): BufferGeometry[] {
  // The shaft begins at 0.1, inside the base that ends at 0.14, so no gap shows between them; the
  // capital starts where the shaft stops, at 1.1.
  return [
    boxAt(0.34, 0.14, 0.34, ACADEMY_FOOTING, 0, 0.07, 0, { m: STONE }),
    boxAt(0.26, 1, 0.26, ACADEMY_WALL, 0, 0.6, 0, { m: STONE }),
    boxAt(0.34, 0.1, 0.34, ACADEMY_TRIM, 0, 1.15, 0, { m: STONE }),
    ...lampGlobe(1.42),
  ];
}

/** Along z. */
export function hedgeRow(length: number): BufferGeometry[] {
  // The narrower top layer starts at 0.35, just inside the body. It is 0.06 shorter than the row,
  // so length has to be greater than that.
  return [
    boxAt(0.3, 0.36, length, ACADEMY_HEDGE, 0, 0.18, 0, { m: GRASS }),
    boxAt(0.24, 0.08, length - 0.06, jitterColor(ACADEMY_HEDGE, 3, 0.1), 0, 0.39, 0, { m: GRASS }),
  ];
}
