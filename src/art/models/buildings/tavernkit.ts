/*
 * Builds the parts of a timbered, thatched house as lists of geometries that a caller joins and
 * places. The functions keep no state: sizes go in, new parts come out, and y is counted from the
 * `base` or point that is passed. A storey is put together from the smaller helpers: the bay count
 * sets the frame, the frame fixes the braced bays, and the windows go into bays between them.
 * Walls are modelled once, facing +x about z = 0, and then turned to their side of the house. The
 * roof likewise stacks its courses first and asks for the ridge at their top.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, cylinderPrim, placeParts, RIGHT_ANGLE } from '../kit';
import { type GuestWindow, guestWindow, roofDormer } from './hostel';
import { GLASS_COLOR, hashPair, jitterColor, mixColor, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { sideWallPlace } from './kit/place';
import { halfDisc, taperedBox } from './kit/solids';
import { chimneySmoke } from './kit/walls';
import {
  TAVERN_DRESSED,
  TAVERN_EAVE_ROLL,
  TAVERN_FIELDSTONE,
  TAVERN_PLASTER,
  TAVERN_PLINTH,
  TAVERN_ROOF,
  TAVERN_SHUTTER,
  TAVERN_THATCH,
  TAVERN_THATCH_RIDGE,
  TAVERN_THATCH_TOP,
  TAVERN_TIMBER,
} from './taverncolors';

/** What the tavern's house is built of: thatch, timber storeys, gables, chimneys. Walls face +x. */

const { FIELD, GLASS, PLANK, PLASTER, STONE, THATCH } = DETAIL_MAT;

// Roofs

/** Hipped courses that end in a bound ridge along z. */
export function thatchHipRoof(
  width: number,
  length: number,
  height: number,
  base: number,
  ridge: number,
  { rows = Math.max(4, Math.round(height / 0.3)), x = 0, z = 0 }: { rows?: number; x?: number; z?: number } = {},
): BufferGeometry[] {
  // The floor of 0.14 keeps the top course from shrinking to a knife edge when `up` reaches 1.
  const wide = (up: number) => Math.max(0.14, width * (1 - up));
  // Runs from the full length at the eaves to `ridge` at the top: length 4 and ridge 2 give 3
  // halfway up.
  const long = (up: number) => ridge + (length - ridge) * (1 - up);
  const parts = [
    taperedBox(width + 0.08, length + 0.08, width - 0.12, length - 0.12, 0.22, TAVERN_EAVE_ROLL, {
      y: base - 0.05,
      m: THATCH,
    }),
  ];
  // A course reaches 0.35 of a row into the next one, so no gap opens between them. With 5 rows
  // the first covers 0 to 0.27 and the second starts at 0.2; the last would end at 1.07 and is cut
  // to 1.
  for (let k = 0; k < rows; k++) {
    const from = k / rows;
    const to = Math.min(1, (k + 1.35) / rows);
    const high = (to - from) * height;
    // Upper courses stick out 0.06 on either side of the slope, which makes the stepped look. The
    // lowest needs less, as it lies on the eave roll.
    const lip = k ? 0.12 : 0.04;
    const straw = mixColor(jitterColor(TAVERN_THATCH, 17 * k + 3 * width, 0.05), TAVERN_THATCH_TOP, 0.45 * from);
    parts.push(
      taperedBox(wide(from) + lip, long(from) + lip, wide(to), long(to), high, straw, {
        y: base + from * height + high / 2,
        ry: (hashPair(k, width) - 0.5) * 0.05,
        m: THATCH,
      }),
    );
  }
  // The ridge is made about the same middle as the courses, so both must be moved together by `x`
  // and `z`.
  return placeParts([...parts, ...thatchRidge(width, length, height, ridge, base + height)], { x, z });
}

/** A block and a roll on the ridge, scallops and a binding rod on both slopes. */
function thatchRidge(width: number, length: number, height: number, ridge: number, top: number): BufferGeometry[] {
  const color = TAVERN_THATCH_RIDGE;
  // Slope angles of the long sides and of the hipped ends. Width 2 with height 1 gives 45 degrees;
  // the ends get steeper as `ridge` nears `length`.
  const side = Math.atan2(height, width / 2);
  const end = Math.atan2(height, (length - ridge) / 2);
  const long = ridge + 0.2;
  // About one scallop per 0.24, a little more than its width of 0.22, so they stand side by side.
  // A ridge of 1 makes `long` 1.2 and gives 5.
  const scallops = Math.max(3, Math.round(long / 0.24));
  const parts = [
    boxAt(0.26, 0.12, long, color, 0, top + 0.02, 0, { m: THATCH }),
    boxAt(0.16, 0.06, long + 0.04, mixColor(color, TAVERN_THATCH_TOP, 0.3), 0, top + 0.1, 0, { m: THATCH }),
  ];
  // Here `s` picks the slope. A half disc has its round side up, so a turn of a right angle plus
  // the slope makes it hang down the straw.
  for (const s of [-1, 1]) {
    for (let k = 0; k < scallops; k++) {
      parts.push(
        halfDisc(0.11, 0.04, color, {
          x: s * (0.08 + 0.15 * Math.cos(side)),
          y: top - 0.15 * Math.sin(side) + 0.03,
          z: ((k + 0.5) / scallops - 0.5) * long,
          rz: -s * (RIGHT_ANGLE + side),
          m: THATCH,
        }, 5), // biome-ignore format: one scallop
      );
    }
    // The rod lies flat on the slope, 0.3 down from the edge of the block, just past the tips of
    // the scallops at 0.15 + 0.11 = 0.26.
    const rod = { rz: -s * side, m: THATCH };
    const [rx, ry] = [s * (0.08 + 0.3 * Math.cos(side)), top - 0.3 * Math.sin(side) + 0.04];
    parts.push(boxAt(0.04, 0.035, long, shadeColor(color, 0.6), rx, ry, 0, rod));
    // The same `s` now picks a hipped end. It has room for two scallops, which are first turned to
    // face along z.
    for (const x of [-0.07, 0.07]) {
      parts.push(
        halfDisc(0.11, 0.04, color, {
          x,
          y: top - 0.15 * Math.sin(end) + 0.03,
          z: s * (long / 2 + 0.09 * Math.cos(end)),
          rx: s * (RIGHT_ANGLE + end),
          ry: RIGHT_ANGLE,
          m: THATCH,
        }, 5), // biome-ignore format: one scallop
      );
    }
  }
  return parts;
}

/** The straw swings over a small round-headed window that faces +x. */
export function thatchEyebrow(size: number): BufferGeometry[] {
  const hood = (radius: number, thick: number, color: number, x: number, m: number = THATCH) =>
    halfDisc(radius * size, thick, color, { x, sy: 0.8, m });
  // The smaller a disc is, the further it stands toward +x, at 0.32, 0.335 and 0.345; at equal
  // depth the bigger ones would cover or flicker through the glass.
  return [
    hood(1.55, 0.9, mixColor(TAVERN_THATCH, TAVERN_THATCH_TOP, 0.2), -0.12),
    hood(1.25, 0.05, TAVERN_EAVE_ROLL, 0.32),
    hood(0.85, 0.05, TAVERN_TIMBER, 0.335, PLANK),
    hood(0.7, 0.05, GLASS_COLOR, 0.345, GLASS),
    boxAt(0.03, 0.52 * size, 0.03, TAVERN_TIMBER, 0.37, 0.26 * size, 0),
  ];
}

/**
 * Fixes size and colours, so dormers differ just in place. `WINDOW_COLORS` is declared further
 * down, so this may not be called while the module is still loading.
 */
export function dormerParts(x: number, distance: number, side: number, height: number): BufferGeometry[] {
  const look = { wall: TAVERN_PLASTER, roof: TAVERN_ROOF, window: WINDOW_COLORS, w: 0.74, h: 0.48, rise: 0.28 };
  return roofDormer(x, distance, side, height, look);
}

/** A broad foot that narrows into the flue; `foot` is the height of its upright part. */
export function tavernChimney(
  x: number,
  z: number,
  base: number,
  top: number,
  foot: number,
  { w = 0.86, d = 0.56 }: { w?: number; d?: number } = {},
): BufferGeometry[] {
  // The flue fills what is left between the 0.3 high shoulder and the cap, so `top` must lie more
  // than 0.42 above `base + foot`. With base 0, foot 1 and top 4 it is 2.58 high and ends at 3.88,
  // inside the cap stone.
  const shoulder = base + foot;
  const flue = top - 0.12 - shoulder - 0.3;
  const [capW, capD] = [0.585 * w, 0.74 * d];
  const stone = (seed: number) => jitterColor(TAVERN_FIELDSTONE, seed, 0.05);
  return placeParts(
    [
      boxAt(w, foot, d, TAVERN_FIELDSTONE, 0, base + foot / 2, 0, { m: FIELD }),
      taperedBox(w, d, 0.68 * w, 0.86 * d, 0.3, stone(3), { y: shoulder + 0.15, m: FIELD }),
      taperedBox(0.68 * w, 0.86 * d, capW, capD, flue, stone(5), { y: shoulder + 0.3 + flue / 2, m: FIELD }),
      boxAt(capW + 0.14, 0.13, capD + 0.14, TAVERN_DRESSED, 0, top - 0.1, 0, { m: STONE }),
      boxAt(capW + 0.02, 0.08, capD + 0.02, TAVERN_PLINTH, 0, top, 0, { m: STONE }),
      drumAt(0.08, 0.1, 0.24, 8, 0xa8603a, 0.08, top + 0.14, 0.04),
      drumAt(0.07, 0.09, 0.18, 8, 0xa8603a, -0.1, top + 0.11, -0.05),
    ],
    { x, z },
  );
}

/** Live smoke takes the place of these above a chimney. */
export function smokePuffs(x: number, y: number, z: number, scale: number): BufferGeometry[] {
  // The puffs are made at the origin and placed afterwards, so `scale` changes their size without
  // shifting them off the chimney.
  return placeParts(chimneySmoke(0, 0, 0), { x, y, z, s: scale });
}

// Walls

const WINDOW_COLORS = {
  timber: TAVERN_TIMBER,
  sill: TAVERN_DRESSED,
  shutter: TAVERN_SHUTTER,
  leaves: 0x4a8a3a,
} as const;

/**
 * Storeys and gables both take their windows from here, which keeps their colours alike.
 */
export function tavernWindow(options: GuestWindow = {}): BufferGeometry[] {
  return guestWindow(WINDOW_COLORS, options);
}

/** Centres of `count` equal bays, from the middle of the wall. */
export function bayOffsets(length: number, count: number): number[] {
  // A length of 3 with 3 bays gives -1, 0 and 1; a count of 0 gives an empty list.
  return Array.from({ length: count }, (_, k) => ((k + 0.5) / count - 0.5) * length);
}

/** How many bays a timber wall has: always odd, so that its ends are braced and its middle is not a post. */
export function bayCount(length: number, bay = 0.48): number {
  // `| 1` lifts an even number to the next odd one: 2.9 / 0.48 rounds to 6 and becomes 7, while
  // 2.4 / 0.48 stays 5.
  return Math.max(3, Math.round(length / bay) | 1);
}

/** One slanting timber between two points of a wall that stands at `x`. */
export function frameBrace(x: number, z1: number, y1: number, z2: number, y2: number): BufferGeometry {
  // The box stands along y, so its lean is measured from the vertical toward +z. Swapping the two
  // points turns it half round, which looks the same.
  const lean = Math.atan2(z2 - z1, y2 - y1);
  const length = Math.hypot(z2 - z1, y2 - y1);
  return boxAt(0.05, length, 0.08, shadeColor(TAVERN_TIMBER, 0.94), x, (y1 + y2) / 2, (z1 + z2) / 2, {
    rx: lean,
    m: PLANK,
  });
}

/**
 * One wall of timbers with its back on x = 0, centred on z = 0. `braced` lists the bays, counted
 * from the -z end, that get a crossed pair.
 */
export function bayFrameParts(
  length: number,
  height: number,
  base: number,
  bays: number,
  braced: readonly number[],
): BufferGeometry[] {
  const bay = length / bays;
  // Height between the middle lines of the bottom and top beams, which is where the braces end.
  const clear = height - 0.12;
  const middle = base + height / 2;
  const parts = [
    boxAt(0.07, 0.12, length + 0.1, TAVERN_TIMBER, 0.035, base + 0.06, 0, { m: PLANK }),
    boxAt(0.07, 0.12, length + 0.1, TAVERN_TIMBER, 0.035, base + height - 0.06, 0, { m: PLANK }),
    boxAt(0.06, 0.07, length, TAVERN_TIMBER, 0.03, base + 0.36, 0, { m: PLANK }),
  ];
  // There is one post more than there are bays, since both ends of the wall need one.
  for (let k = 0; k <= bays; k++) {
    const shade = jitterColor(TAVERN_TIMBER, 7 * k + length, 0.08);
    parts.push(boxAt(0.06, height, 0.11, shade, 0.03, middle, k * bay - length / 2, { m: PLANK }));
  }
  const offsets = bayOffsets(length, bays);
  for (const k of braced) {
    // Two opposite leans make the cross. A bay of 0.48 and a clear height of 1.08 tilt them by
    // about 24 degrees; the factor 0.97 keeps their tips inside the beams.
    for (const lean of [-1, 1]) {
      parts.push(
        boxAt(
          0.05,
          0.97 * Math.hypot(bay, clear),
          0.07,
          shadeColor(TAVERN_TIMBER, 0.92),
          0.025,
          middle,
          offsets[k] ?? 0,
          {
            rx: lean * Math.atan2(bay, clear),
            m: PLANK,
          },
        ),
      );
    }
  }
  return parts;
}

/** Timbers of a gable around a small round-headed window; `pane` is half its width. */
export function gableFrameParts(span: number, rise: number, base: number, pane = 0.2): BufferGeometry[] {
  const half = span / 2;
  // Height of the roof line above a spot of the wall; posts and braces end by it, so they follow
  // any pitch.
  const roofAt = (z: number) => base + rise * (1 - Math.abs(z) / half);
  const sill = base + 0.22 * rise;
  // The middle post starts above the window's arch. With the default pane this needs a rise above
  // 0.67, or its height drops to zero.
  const post = [sill + 1.9 * pane + 0.1, base + 0.94 * rise] as const;
  return [
    boxAt(0.07, 0.12, span, TAVERN_TIMBER, 0.035, base + 0.06, 0, { m: PLANK }),
    ...placeParts(tavernWindow({ w: 2 * pane, h: 1.6 * pane, arch: true }), { x: 0.02, y: sill + 0.06 }),
    boxAt(0.06, post[1] - post[0], 0.1, TAVERN_TIMBER, 0.03, (post[0] + post[1]) / 2, 0, { m: PLANK }),
    boxAt(0.06, 0.08, 0.44 * span, TAVERN_TIMBER, 0.03, base + 0.55 * rise, 0, { m: PLANK }),
    ...[-1, 1].flatMap((side) => {
      const z = side * 0.55 * half;
      const high = roofAt(z) - base;
      return [
        boxAt(0.06, high, 0.09, jitterColor(TAVERN_TIMBER, side, 0.08), 0.03, base + high / 2, z, { m: PLANK }),
        frameBrace(0.025, side * 0.82 * half, base + 0.1, side * 0.3 * half, roofAt(0.3 * half) - 0.06),
      ];
    }),
  ];
}

/**
 * Extras of a storey; left out, they give plain walls with windows and no joists.
 */
interface StoreyOptions {
  /** Joists show under the storey, in front and on both sides. */
  jx?: boolean;
  /**
   * Joist ends on the two side walls; `jx` is for the front.
   */
  jz?: boolean;
  /**
   * For the front windows alone.
   */
  flowers?: boolean;
  /** The front bay that holds a door in place of its window. */
  skipF?: number;
  /**
   * Wanted bay width. The real one differs, as the count is rounded to an odd number for the wall
   * at hand.
   */
  bay?: number;
}

/**
 * A plaster box with a frame on its four sides. The front is at `x1`, the back at `x0`.
 */
export function timberStorey(
  { x0, x1, z0, z1 }: { x0: number; x1: number; z0: number; z1: number },
  base: number,
  height: number,
  { jx = false, jz = false, flowers = false, skipF = -1, bay = 0.48 }: StoreyOptions = {},
): BufferGeometry[] {
  const [long, deep] = [x1 - x0, z1 - z0];
  const [x, z] = [(x0 + x1) / 2, (z0 + z1) / 2];
  const wall = (length: number, pane: GuestWindow, skip = -1) => {
    const bays = bayCount(length, bay);
    const parts = bayFrameParts(length, height, base, bays, [0, bays - 1]);
    // Windows take the odd bays. The count is odd, so the braced first and last bays have even
    // indexes and stay free: of 5 bays, 0 and 4 are braced, 1 and 3 get windows. `skip` therefore
    // has to be odd to take one away.
    bayOffsets(length, bays).forEach((along, k) => {
      if (k % 2 && k !== skip)
        parts.push(...placeParts(tavernWindow(pane), { x: 0.025, y: base + 0.54 * height, z: along }));
    });
    return parts;
  };
  // The front and the +z side get shutters; the back and the -z side have slightly smaller windows
  // without them.
  const shown = { w: 0.4, h: 0.52, shutter: true };
  const plain = { w: 0.38, h: 0.5 };
  const parts = [
    boxAt(long, height, deep, TAVERN_PLASTER, x, base + height / 2, z, { m: PLASTER }),
    boxAt(long + 0.06, 0.12, deep + 0.06, shadeColor(TAVERN_TIMBER, 0.9), x, base + 0.02, z, { m: PLANK }),
    ...placeParts(wall(deep, { ...shown, flowers }, skipF), { x: x1, z }),
    ...placeParts(wall(deep, plain), { x: x0, z, ry: Math.PI }),
    ...placeParts(wall(long, shown), sideWallPlace(1, x, z1)),
    ...placeParts(wall(long, plain), sideWallPlace(-1, x, z0)),
  ];
  // With `jx` off the loop does not start. The ends reach 0.02 past the wall, and the row stays
  // 0.2 clear of the corners.
  for (let k = 0; jx && k < 7; k++) {
    const along = z0 + 0.2 + (k / 6) * (deep - 0.4);
    parts.push(boxAt(0.16, 0.1, 0.1, TAVERN_TIMBER, x1 - 0.06, base - 0.08, along, { m: PLANK }));
  }
  for (let k = 0; jz && k < 5; k++) {
    const along = x0 + 0.25 + (k / 4) * (long - 0.5);
    for (const edge of [z0 + 0.06, z1 - 0.06])
      parts.push(boxAt(0.1, 0.1, 0.16, TAVERN_TIMBER, along, base - 0.08, edge, { m: PLANK }));
  }
  return parts;
}

/** A mended spot: newer tiles on a slope that falls toward +z by `slope`. */
export function roofPatch(x: number, y: number, z: number, slope: number, size: number): BufferGeometry[] {
  const tiles = [-1, 0, 1].map((k) => {
    // The cylinder stands along y and is laid along z, so that the later turn by `slope` tips it
    // down the roof. `size` changes its length but not the spacing of the tiles.
    const roll = cylinderPrim(0.075, 0.085, 0.42 * size, 6).rotateX(RIGHT_ANGLE);
    return coloredMesh(roll, jitterColor(mixColor(TAVERN_ROOF, 0xf0b070, 0.35), k, 0.08), {
      x: 0.2 * k,
      z: 0.05 * k * size,
      m: DETAIL_MAT.TILE,
    });
  });
  return placeParts(tiles, { x, y, z, rx: slope });
}
