/*
 * Supplies building parts as lists of geometries that callers place and join. Each part is first
 * built around a simple origin of its own, facing one fixed way, and is then turned and moved as a
 * whole by placeParts. The dormer shows how they combine: it puts a window and a small tiled roof
 * on a box with a triangular top, then swings the lot to its side of the main roof. Nothing is
 * kept between calls, and the shifts in colour are derived from loop indices and sides.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  distanceBetween,
  layBetween,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
} from '../kit';
import { GLASS_COLOR, jitterColor, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { hangingPoint } from './kit/place';
import { halfDisc, prismPart } from './kit/solids';

/** What inn and tavern have in common: windows with shutters and flowers, plain roofs, dormers, lights, mugs. */

const { GLASS, PLANK, PLASTER, STONE, TILE } = DETAIL_MAT;

/**
 * Also sets the number of blossoms in a window box: the spacing in guestWindow centres on index 1,
 * so it expects three colours.
 */
export const BLOSSOM_COLORS = [0xe8384a, 0xffd040, 0xff7ab0] as const;

interface WindowColors {
  readonly timber: number;
  readonly sill: number;
  readonly shutter: number;
  readonly leaves: number;
}

/**
 * Sizes are those of the glass; the frame adds 0.07 on every side.
 */
export interface GuestWindow {
  w?: number;
  h?: number;
  arch?: boolean;
  flowers?: boolean;
  shutter?: boolean;
}

/** Faces +x around the middle of its opening. */
export function guestWindow(
  { timber, sill, shutter: board, leaves }: WindowColors,
  { w = 0.44, h = 0.56, arch = false, flowers = false, shutter = false }: GuestWindow,
): BufferGeometry[] {
  // Frame and panes are solid boards in layers, not a hollow frame. Their fronts lie at x = 0.04
  // for the frame, 0.055 for the glass and 0.075 for the bars; a glass front behind 0.04 would
  // vanish inside the frame.
  const parts = [
    boxAt(0.04, h + 0.14, w + 0.14, timber, 0.02, 0, 0, { m: PLANK }),
    boxAt(0.05, h, w, GLASS_COLOR, 0.03, 0, 0, { m: GLASS }),
    boxAt(0.03, h, 0.035, timber, 0.06, 0, 0),
    boxAt(0.03, 0.035, w, timber, 0.06, 0.1 * h, 0),
    boxAt(0.12, 0.05, w + 0.2, sill, 0.06, -h / 2 - 0.09, 0, { m: STONE }),
  ];
  // The frame's half disc sits 0.07 higher than the glass's, on the top edge of the frame board,
  // and has a radius 0.07 larger, so a rim remains visible around the pane.
  if (arch) {
    parts.push(
      halfDisc(w / 2 + 0.07, 0.04, timber, { x: 0.02, y: h / 2 + 0.07, m: PLANK }, 6),
      halfDisc(w / 2, 0.05, GLASS_COLOR, { x: 0.03, y: h / 2, m: GLASS }, 6),
    );
  }
  if (shutter) {
    // An open shutter is half as wide as the window, and its inner edge touches the frame. For w =
    // 0.44 the middle is at 0.75 * 0.44 + 0.07 = 0.4, and the board spans 0.29 to 0.51.
    for (const side of [-1, 1]) {
      const shade = jitterColor(board, 3 * side, 0.06);
      parts.push(boxAt(0.04, h + 0.05, w / 2, shade, 0.03, 0, side * (0.75 * w + 0.07), { m: PLANK }));
    }
  }
  if (flowers) {
    // Everything below hangs from the lower edge of the glass. The box's top, at low - 0.115,
    // meets the underside of the sill, and the leaves are stretched to the width w, because 0.1 *
    // 5 * w is half of it.
    const low = -h / 2;
    parts.push(
      boxAt(0.16, 0.13, w + 0.1, 0x7a4a2a, 0.11, low - 0.18, 0, { m: PLANK }),
      coloredMesh(spherePrim(0.1, 8, 4), leaves, { x: 0.12, y: low - 0.1, sy: 0.7, sz: 5 * w }),
      ...BLOSSOM_COLORS.map((color, k) =>
        boxAt(0.08, 0.08, 0.08, color, 0.17, low - 0.06, (k - 1) * 0.31 * w, { rx: 0.6, ry: 0.6 }),
      ),
    );
  }
  return parts;
}

interface TileGableOptions {
  over?: number;
  rows?: number;
  /** Colour of boards along the gables' edges. */
  barge?: number;
  x?: number;
  z?: number;
  /** The ridge runs along x, not z. */
  ridgeX?: boolean;
}

/** Broad courses and a ridge roll, for roofs too small for single tiles. */
export function tileGableRoof(
  span: number,
  length: number,
  rise: number,
  eave: number,
  color: number,
  m: number,
  { over = 0.2, rows, barge, x = 0, z = 0, ridgeX = false }: TileGableOptions = {},
): BufferGeometry[] {
  // The slope is measured from the ridge to the overhanging edge. A span of 3, a rise of 1.5 and
  // an overhang of 0.2 give 45 degrees and 1.7 / 0.707 = 2.4, which makes 8 courses of 0.3. At the
  // gable ends the roof reaches out by only 0.6 of the overhang.
  const pitch = Math.atan2(rise, span / 2);
  const slope = (span / 2 + over) / Math.cos(pitch);
  const full = length + 1.2 * over;
  const courses = rows ?? Math.max(2, Math.round(slope / 0.32));
  const course = slope / courses;
  const parts: BufferGeometry[] = [];
  for (const e of [-1, 1]) {
    // Turns a distance down the slope and one straight out from it into a place in the
    // cross-section; e mirrors it to the other side.
    const on = (down: number, off: number): Placement => ({
      x: e * (down * Math.cos(pitch) + off * Math.sin(pitch)),
      y: eave + rise - down * Math.sin(pitch) + off * Math.cos(pitch),
    });
    // Each course is a quarter longer than its share and lies 0.05 radians flatter than the slope.
    // This lifts its lower edge over the upper edge of the next one, so the courses overlap in
    // steps.
    for (let k = 0; k < courses; k++) {
      const shade = jitterColor(color, 13 * k + 5 * e, 0.08);
      const at = { ...on((k + 0.5) * course, 0.035), rz: -e * (pitch - 0.05), m };
      parts.push(coloredMesh(boxPrim(1.25 * course, 0.07, full), shade, at));
    }
    if (barge !== undefined) {
      for (const end of [-1, 1]) {
        const at = { ...on(slope / 2, 0.02), z: end * (full / 2 + 0.03), rz: -e * pitch, m: PLANK };
        parts.push(coloredMesh(boxPrim(slope + 0.04, 0.13, 0.07), barge, at));
      }
    }
  }
  // A cylinder stands along y, so it is laid down to run along the ridge.
  const roll = cylinderPrim(0.07, 0.07, full + 0.04, 6).rotateX(RIGHT_ANGLE);
  parts.push(coloredMesh(roll, shadeColor(color, 0.7), { y: eave + rise + 0.05, m }));
  // The roof is built with its ridge along z and turned only here, so x and z stay in the caller's
  // directions whichever way it runs.
  return placeParts(parts, { x, z, ry: ridgeX ? RIGHT_ANGLE : 0 });
}

interface DormerLook {
  readonly wall: number;
  readonly roof: number;
  readonly window: WindowColors;
  readonly w: number;
  readonly h: number;
  readonly rise: number;
}

/** Looks toward +z or -z from a slope whose ridge runs along x; `height` is the roof's at the dormer's front. */
export function roofDormer(
  x: number,
  distance: number,
  side: number,
  height: number,
  { wall, roof, window, w, h, rise }: DormerLook,
): BufferGeometry[] {
  // Never past the ridge: it would look out of the other slope.
  const depth = Math.min(0.95, distance);
  // Starts 0.1 under the roof's surface, so that no gap opens at the foot of the front wall.
  const base = height - 0.1;
  const gable = [[-w / 2, 0], [w / 2, 0], [0, rise]] as const; // biome-ignore format: a triangle
  const pane = guestWindow(window, { w: 0.44 * w, h: 0.58 * h });
  // Built looking toward +z with the front at z = 0 and the body behind it; the window faces +x by
  // itself and is turned to match. The shift of 0.05 on the little roof lets its tiles stick out
  // 0.1 in front while they still end at -depth.
  return placeParts(
    [
      boxAt(w, h, depth, wall, 0, base + h / 2, -depth / 2, { m: PLASTER }),
      prismPart(gable, depth, wall, { y: base + h, z: -depth / 2, m: PLASTER }),
      ...tileGableRoof(w, depth - 0.02, rise, base + h, roof, TILE, { over: 0.1, rows: 2, z: -depth / 2 + 0.05 }),
      ...placeParts(pane, { y: base + 0.52 * h, ry: -RIGHT_ANGLE }),
      ...[-1, 1].map((edge) =>
        boxAt(0.07, h, 0.07, window.timber, edge * (w / 2 - 0.03), base + h / 2, -0.02, { m: PLANK }),
      ),
    ],
    { x, z: side * distance, ry: side > 0 ? 0 : Math.PI },
  );
}

/** A cord between two points that hangs `sag` below the straight line, with a light at each joint. */
export function lightString(
  a: Point3,
  b: Point3,
  segments: number,
  sag: number,
  colors: readonly number[],
): BufferGeometry[] {
  const on = (k: number) => hangingPoint(a, b, sag, k / segments);
  const parts: BufferGeometry[] = [];
  // Each segment hangs its light at its starting joint, and the first is skipped, so both ends
  // stay bare: 4 segments carry 3 lights. With three colours these take indices 1, 2 and 0. An
  // empty list leaves a plain cord.
  for (let k = 0; k < segments; k++) {
    const [from, to] = [on(k), on(k + 1)];
    parts.push(coloredMesh(layBetween(boxPrim(0.015, distanceBetween(from, to), 0.015), from, to), 0x2a2a2a));
    const color = colors[k % colors.length];
    if (k > 0 && color !== undefined) {
      const [x, y, z] = from;
      parts.push(coloredMesh(spherePrim(0.06, 6, 4), color, { x, y: y - 0.06, z }));
    }
  }
  return parts;
}

/** A small mug on a table; `y` is the board's top. */
export function smallMug(x: number, y: number, z: number, wood: number, foam: number): BufferGeometry[] {
  // The foam starts 0.005 below the mug's rim and is a little wider, so no slit shows between
  // them.
  return [drumAt(0.055, 0.05, 0.13, 6, wood, x, y + 0.065, z), drumAt(0.06, 0.06, 0.04, 6, foam, x, y + 0.145, z)];
}
