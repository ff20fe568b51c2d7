/*
 * Builds the gatehouse and the tall portal in front of it, for levels from 3 up. One arch outline,
 * computed once when the module loads, ties the parts together: the screen is cut along it, the
 * passage is as high as its apex, and the tiles and stalactites follow its curve. gatehouse hands
 * each part its height, with one formula for the portal and a slower-growing one for the block
 * behind. Coordinates are those of the whole building, with the outside at +x and the court at -x.
 */
import type { BufferGeometry } from 'three';
import { clay, DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GOLD_COLOR, hashPair, IRON_COLOR, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { halfDisc, prismPart } from './kit/solids';
import {
  MOTEL_ACCENT,
  MOTEL_EARTH,
  MOTEL_LAMP,
  MOTEL_SHADOW,
  MOTEL_TILE,
  MOTEL_TILE_2,
  MOTEL_TRIM,
  MOTEL_WALL,
} from './motelcolors';
import { archedDoorway, archHalfAt, archPoints, roofLight, roomWindow, tileRosette } from './motelparts';
import { lanternParts } from './props';

/** The gatehouse of the caravanserai, behind a tall arch. */

const { ADOBE, SOIL, STONE, TILE } = DETAIL_MAT;
/**
 * Spring height of the portal arch. With the half-width of 0.55 the apex comes to about 1.8325.
 * The doors, the lantern and the rod it hangs from have fixed heights that assume an apex above
 * 1.7.
 */
const SPRING = 1.2;
const ARCH = archPoints(0.55, SPRING);
const APEX = Math.max(...ARCH.map(([, y]) => y));

/**
 * 2.75, 3.05 and 3.35 for levels 3 to 5. Exported because the flagpoles of level 5 stand on the
 * portal.
 */
export const portalTop = (level: number): number => 2.75 + 0.3 * (level - 3);
/**
 * Has to stay above the arch's apex plus 0.02, or the mass over the passage in masses gets a
 * negative height.
 */
const gateTop = (level: number): number => 2.15 + 0.05 * (level - 3);

export function gatehouse(level: number): BufferGeometry[] {
  return [
    ...masses(gateTop(level)),
    ...gate(),
    ...gateRoof(gateTop(level)),
    ...screen(portalTop(level)),
    ...(level >= 4 ? portalTiles(portalTop(level)) : []),
  ];
}

function masses(top: number): BufferGeometry[] {
  // Height left above the passage: at level 3, 2.15 - 1.8325 - 0.02 = 0.2975.
  const over = top - APEX - 0.02;
  const [shade, deep] = [shadeColor(MOTEL_WALL, 0.8), shadeColor(MOTEL_WALL, 0.66)];
  // The passage is a niche 1.1 wide between two side masses, closed by a wall at its inner end.
  // That wall carries the gate on the front and a dark doorway towards the court, so the two only
  // seem to connect. Thin darker sheets line the sides and ceiling, set slightly into the passage
  // so they cover the wall colour.
  return [
    ...SIDES.flatMap((side) => [
      boxAt(1, top, 0.45, MOTEL_WALL, 1.5, top / 2, 0.775 * side, clay),
      boxAt(0.9, APEX, 0.02, deep, 1.53, APEX / 2, 0.545 * side),
    ]),
    boxAt(1, over, 1.12, MOTEL_WALL, 1.5, APEX + 0.02 + over / 2, 0, clay),
    boxAt(0.12, APEX + 0.02, 1.1, shade, 1.06, (APEX + 0.02) / 2, 0, clay),
    boxAt(0.9, 0.02, 1.1, deep, 1.53, APEX + 0.015, 0),
    ...placeParts(archedDoorway(0.74, 1.45, MOTEL_SHADOW), { x: 1, y: 0.06, ry: Math.PI }),
    ...placeParts(roomWindow(0.3, 0.3), { x: 1, y: 1.78, ry: Math.PI }),
  ];
}

function gate(): BufferGeometry[] {
  const leaves = { w: 0.72, h: 1.32, arch: true, double: true, color: 0x6a3420, frame: MOTEL_TRIM, frameM: ADOBE };
  // The door sits at x 1.12, on the front face of the passage's end wall. The rod spans from 1.7
  // up to the apex, so its length follows the arch.
  return [
    ...placeParts(doorParts(leaves), { x: 1.12 }),
    boxAt(1.3, 0.06, 1.06, 0xb89a74, 1.65, 0.055, 0, { m: STONE }),
    boxAt(0.3, 0.05, 1.3, 0xc8a880, 2.44, 0.05, 0, { m: STONE }),
    drumAt(0.012, 0.012, APEX - 1.7, 4, IRON_COLOR, 1.8, (APEX + 1.7) / 2, 0),
    ...lanternParts(1.8, 1.28, 0, MOTEL_LAMP, 1.2),
  ];
}

/**
 * Same roof layers as roomBlock, but the parapet runs along the back and sides only, as the higher
 * screen closes the front.
 */
function gateRoof(top: number): BufferGeometry[] {
  return [
    boxAt(1.04, 0.09, 2.04, MOTEL_TILE, 1.5, top - 0.13, 0, { m: TILE }),
    boxAt(1.12, 0.08, 2.12, MOTEL_TRIM, 1.5, top + 0.02, 0, clay),
    boxAt(0.9, 0.02, 1.9, MOTEL_EARTH, 1.5, top + 0.07, 0, { m: SOIL }),
    boxAt(0.09, 0.2, 2.08, MOTEL_WALL, 0.98, top + 0.16, 0, clay),
    ...SIDES.map((side) => boxAt(1, 0.2, 0.09, MOTEL_WALL, 1.5, top + 0.16, 1.02 * side, clay)),
    ...roofLight(1.45, 0, top + 0.08, 0.3),
  ];
}

/** The wall with the arch, higher than the gatehouse behind it. */
function screen(top: number): BufferGeometry[] {
  // The outline runs from one side of the arch to the other, so it begins on the left.
  const arch = [...ARCH].reverse();
  // The opening is a notch in the lower edge, not a hole: the line runs along the ground to the
  // jamb, over the arch, down to the other jamb and then around the outside.
  const outline = [[-1.05, 0], [-0.55, 0], ...arch, [0.55, 0], [1.05, 0], [1.05, top], [-1.05, top]] as [number, number][]; // biome-ignore format: one wall
  const parts = [
    prismPart(outline, 0.32, MOTEL_TRIM, { x: 2.16, ry: -RIGHT_ANGLE, m: ADOBE }),
    boxAt(0.02, 0.09, 2.08, MOTEL_TILE, 1.99, top - 0.22, 0, { m: TILE }),
    boxAt(0.08, 0.1, 2.24, MOTEL_TRIM, 2.2, top + 0.05, 0, clay),
    boxAt(0.36, 0.06, 2.2, shadeColor(MOTEL_TRIM, 0.95), 2.16, top + 0.02, 0, clay),
    ...SIDES.map((side) => boxAt(0.06, SPRING, 0.09, MOTEL_TILE, 2.34, SPRING / 2, 0.59 * side, { m: TILE })),
    ...[0, 1, 2, 3, 4].map((k) =>
      halfDisc(0.12, 0.1, MOTEL_TRIM, { x: 2.2, y: top + 0.1, z: -0.84 + 0.42 * k, m: ADOBE }, 6),
    ),
  ];
  // Leaves out both end points, which lack a neighbour for the direction; the upright strips below
  // the spring finish the border there.
  for (let k = 1; k < ARCH.length - 1; k++) {
    const [before, at, after] = [ARCH[k - 1], ARCH[k], ARCH[k + 1]] as [
      [number, number],
      [number, number],
      [number, number],
    ];
    // The line between the two neighbours serves as the arch's direction at this point.
    const [dz, dy] = [after[0] - before[0], after[1] - before[1]];
    const long = Math.hypot(dz, dy);
    // Moves the tile 0.04 outwards, at right angles to that direction. At the apex dy is 0 and dz
    // negative, so the tile goes straight up, from 1.8325 to 1.8725, and its turn comes to 0.
    const [z, y] = [at[0] - (0.04 * -dy) / long, at[1] + (0.04 * -dz) / long];
    parts.push(
      boxAt(0.05, 0.15, 0.13, k % 2 ? MOTEL_TILE : MOTEL_ACCENT, 2.34, y, z, {
        rx: Math.atan2(dz, dy) + RIGHT_ANGLE,
        m: TILE,
      }),
    );
  }
  return parts;
}

/** From level 4. */
function portalTiles(top: number): BufferGeometry[] {
  const tile = { m: TILE };
  // Widened by 15 % and raised by 0.06, so the panel's edge runs beneath the border tiles of
  // screen, which stand further out and cover it.
  const inner = [...ARCH].reverse().map(([z, y]): [number, number] => [1.15 * z, y + 0.06]);
  const panel = [[0.86, SPRING], [0.86, top - 0.5], [-0.86, top - 0.5], [-0.86, SPRING], [-0.65, SPRING], ...inner, [0.65, SPRING]] as [number, number][]; // biome-ignore format: one panel
  const parts = [
    prismPart(panel, 0.03, MOTEL_TILE, { x: 2.325, ry: -RIGHT_ANGLE, m: TILE }),
    boxAt(0.05, 0.12, 1.96, MOTEL_TILE_2, 2.34, top - 0.14, 0, tile),
    boxAt(0.04, 0.22, 1.72, MOTEL_TILE_2, 2.345, top - 0.32, 0, tile),
    ...[0, 1, 2, 3, 4, 5, 6].map((k) =>
      boxAt(0.02, 0.06 + 0.08 * hashPair(k, 3), 0.07, MOTEL_ACCENT, 2.37, top - 0.32, -0.72 + 0.24 * k),
    ),
    ...stalactites(),
  ];
  // The upright band runs from 0.3 to top - 0.14, the middle of the upper band, and its inner edge
  // at 0.86 meets the panel's. The small turret stands on the screen's end.
  for (const side of SIDES) {
    parts.push(
      boxAt(0.05, top - 0.44, 0.12, MOTEL_TILE_2, 2.34, 0.3 + (top - 0.44) / 2, 0.92 * side, tile),
      ...placeParts(tileRosette(), { x: 2.36, y: (SPRING + APEX) / 2 + 0.3, z: 0.72 * side }),
      ...placeParts(
        [
          drumAt(0.1, 0.12, 0.6, 8, MOTEL_TRIM, 0, 0.3, 0, clay),
          drumAt(0.12, 0.12, 0.05, 8, MOTEL_TILE, 0, 0.55, 0),
          ballAt(0.12, MOTEL_TILE, 0, 0.6, 0, { sy: 1.3, m: TILE }),
          coneAt(0.03, 0.18, 5, GOLD_COLOR, 0, 0.82, 0),
        ],
        { x: 2.18, y: top, z: 1.02 * side },
      ),
    );
  }
  return parts;
}

/** Tiers of cells that fill the head of the arch. */
function stalactites(): BufferGeometry[] {
  const colors = [MOTEL_ACCENT, MOTEL_TILE, MOTEL_TILE_2] as const;
  return [0, 1, 2].flatMap((k) => {
    // Tiers step down by 0.14 from just under the apex, with cells 0.12 high, so 0.02 stays free
    // between them.
    const y = APEX - 0.1 - 0.14 * k;
    // Measured just under the tier's lower edge, where the arch is wider, less 0.04 of margin. The
    // first tier gets about 0.325, the third about 0.48.
    const half = archHalfAt(ARCH, y - 0.07) - 0.04;
    const cells = 1 + 2 * k;
    const wide = (2 * half) / cells;
    // With 1, 3 and 5 cells the tiers stay symmetric, and cells filling 88 % of their share leave
    // joints. Lower tiers are deeper but shifted back, so all fronts end at x 2.18 (2.12 + 0.06,
    // 2.09 + 0.09, 2.06 + 0.12).
    return Array.from({ length: cells }, (_, i) =>
      boxAt(
        0.12 + 0.06 * k,
        0.12,
        0.88 * wide,
        colors[(i + k) % 3] ?? MOTEL_TILE,
        2.12 - 0.03 * k,
        y,
        (i + 0.5) * wide - half,
        {
          m: TILE,
        },
      ),
    );
  });
}
