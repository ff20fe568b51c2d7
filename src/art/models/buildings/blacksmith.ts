/*
 * Assembles a smithy from a level and a table of measurements: the house, the forge on its right,
 * a coal store behind the forge and the yard in front. The front faces +x and the right side +z.
 * The level picks one of three plans and also switches single features on, and the four builders
 * share that plan so that their edges meet. The house is modelled around its own middle and then
 * moved, while forge, store and yard use the smithy's coordinates from the start. The roof point
 * for callers comes from the same roof formula as the house.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import type { Point3 } from '../kit';
import { placeParts, RIGHT_ANGLE } from '../kit';
import { chimneyEmblem, forgeBlock, forgeChimney, toolRail } from './forge';
import { GOLD_COLOR, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, type WindowOptions, windowParts } from './kit/openings';
import { mountOnFace } from './kit/place';
import { gableRoof, leanToRoof } from './kit/roofs';
import { prismPart, taperedBox } from './kit/solids';
import { cornerQuoins, halfTimbering, pavedPad, plinthStones, wallLamp } from './kit/walls';
import { barrel, lampPost, logPile } from './props';
import {
  SMITH_BOARD,
  SMITH_DOOR,
  SMITH_DRESSED,
  SMITH_EMBLEM,
  SMITH_FOOT,
  SMITH_GLASS,
  SMITH_PLASTER,
  SMITH_SHUTTER,
  SMITH_SLATE,
  SMITH_SOOT,
  SMITH_TIMBER,
  SMITH_TUFT,
  SMITH_WALL,
  SMITH_WATER,
  YARD_PAVING,
} from './smithcolors';
import {
  ANVIL_OUTLINE,
  anvilSidePiece,
  anvilStump,
  bloomeryFurnace,
  coalHeap,
  ingotCrate,
  oreBarrow,
  quenchTrough,
  smithFence,
  smithSignPost,
  smithWeaponRack,
  yardBush,
} from './smithyard';

/** A stone house with a forge at its right hand and the yard where the work is done. */

const { FIELD, LOG, PLANK, PLASTER, SLATE, STONE, THATCH } = DETAIL_MAT;

/**
 * Mixes sizes with positions: `width`, `depth` and the heights are lengths, while `front`, `right`
 * and `forgeFront` are coordinates.
 */
interface Smithy {
  /** The house: along x, its front, along z, its right side. */
  readonly width: number;
  readonly front: number;
  readonly depth: number;
  /**
   * Must equal HOUSE_Z + depth / 2, since the house is placed by its middle but the forge starts
   * from this value. The small plan gives -0.925 + 1.075 = 0.15.
   */
  readonly right: number;
  readonly storey: number;
  /** The forge: its front, along z, its walls, its chimney. */
  readonly forgeFront: number;
  /**
   * Measured from `right` outward, so a deeper forge grows away from the house.
   */
  readonly forgeDepth: number;
  readonly forgeHeight: number;
  /**
   * Side of the square chimney; the hood narrows to it and the emblem hangs at half of it.
   */
  readonly flue: number;
  readonly flueTop: number;
  /**
   * Height of the coal store's roof; its post is cut 0.35 shorter.
   */
  readonly shed: number;
}

const SMALL: Smithy = {
  width: 1.85,
  front: -0.5,
  depth: 2.15,
  right: 0.15,
  storey: 1.6,
  forgeFront: -0.35,
  forgeDepth: 1.5,
  forgeHeight: 2,
  flue: 0.56,
  flueTop: 3.3,
  shed: 1.42,
};
/**
 * The deeper house still fits HOUSE_Z: -0.925 + 1.225 = 0.3.
 */
const LARGE: Smithy = {
  width: 2.1,
  front: -0.35,
  depth: 2.45,
  right: 0.3,
  storey: 1.7,
  forgeFront: -0.2,
  forgeDepth: 1.65,
  forgeHeight: 2.25,
  flue: 0.62,
  flueTop: 4.3,
  shed: 1.55,
};
/**
 * Keeps the house of the large plan and enlarges the forge alone, to 2.05 along z.
 */
const GRAND: Smithy = { ...LARGE, forgeDepth: 1.75, forgeHeight: 2.45, flueTop: 4.9 };

/** The house's middle along z. */
const HOUSE_Z = -0.925;
/**
 * Used for both the upper walls and the eave, so the roof stays on top of them.
 */
const UPPER = 1.25;
/** The forge's back. */
const FORGE_BACK = -1.45;

/**
 * Levels 1 to 3 are small, 4 to 7 large, 8 and above grand.
 */
const smithyOf = (level: number): Smithy => (level >= 8 ? GRAND : level >= 4 ? LARGE : SMALL);
/**
 * Level 1 has its ridge at 1.6 + 1.15 = 2.75; level 4 at 1.7 + 1.25 + 1.4 = 4.35.
 */
const roofOf = ({ storey }: Smithy, level: number) =>
  level >= 4 ? { eave: storey + UPPER, rise: 1.4 } : { eave: storey, rise: 1.15 };

/** On the ridge, behind the vent. */
export function blacksmithRoofPoint(level: number): Point3 {
  // For level 4 the point is x -1.4, y 4.35, z -1.525, while the vent stands at z -0.625.
  const smithy = smithyOf(level);
  const { eave, rise } = roofOf(smithy, level);
  return [smithy.front - smithy.width / 2, eave + rise, HOUSE_Z - 0.6];
}

export function blacksmithGeometry(level: number): BufferGeometry[] {
  const smithy = smithyOf(level);
  return [
    ...smithyHouse(smithy, level),
    ...smithyForge(smithy, level),
    ...coalShed(smithy),
    ...smithyYard(smithy, level),
  ];
}

// The house

const pane = (w: number, h: number, more: WindowOptions = {}) =>
  windowParts({ w, h, shutter: SMITH_SHUTTER, glass: SMITH_GLASS, frame: SMITH_TIMBER, ...more });

function smithyHouse(smithy: Smithy, level: number): BufferGeometry[] {
  const { width, front, depth, storey } = smithy;
  const tall = level >= 4;
  const x = front - width / 2;
  // From level 4 the door is taller and arched, at the same time as the upper storey appears.
  const door = { w: 0.8, h: tall ? 1.4 : 1.3, arch: tall, color: SMITH_DOOR, frame: SMITH_DRESSED };
  // Offsets are written as the wanted z minus HOUSE_Z, because the move below adds it again: the
  // door is mounted at 0.375 and ends at z -0.55, in line with the path across the yard.
  const parts = [
    boxAt(width, storey, depth, SMITH_WALL, 0, storey / 2, 0, { m: FIELD }),
    ...plinthStones(width, depth, 0.35, SMITH_FOOT),
    ...cornerQuoins(width, depth, 0.35, storey - 0.35, SMITH_DRESSED),
    ...mountOnFace(doorParts(door), 'f', width / 2, -0.55 - HOUSE_Z),
    // Narrow, so that its shutters fit between the door and the corner.
    ...mountOnFace(pane(0.38, 0.55, { bars: !tall }), 'f', width / 2, -1.55 - HOUSE_Z, 0.95),
    ...mountOnFace(pane(0.45, 0.5), 'l', depth / 2, 0, 0.95),
    ...mountOnFace(pane(0.45, 0.5, { bars: true }), 'b', width / 2, 1.35 - depth / 2, 0.95),
  ];
  if (tall) parts.push(...upperStorey(width, depth, storey));
  // The upper storey overhangs by 0.1 on each side, so the roof must span 0.2 more once it exists.
  const [span, length] = tall ? [width + 0.2, depth + 0.2] : [width, depth];
  const { eave, rise } = roofOf(smithy, level);
  parts.push(...slateRoof(span, length, rise, eave));
  if (tall) parts.push(...roofVent(0, eave + rise - 0.05, 0.3));
  // The vent's own ridge is 0.78 above the main ridge, so the vane's foot at 0.76 sinks slightly
  // into it.
  if (level >= 10) parts.push(...anvilVane(0, eave + rise + 0.76, 0.3));
  // The result is dropped, so this relies on `placeParts` moving the geometries in place. Whatever
  // is pushed before this line is centred on the house; whatever follows is in the smithy's
  // coordinates.
  placeParts(parts, { x, z: HOUSE_Z });
  if (level >= 3) parts.push(...placeParts(wallLamp(), { x: front, y: 1.25, z: 0.07 }));
  // A second chimney starts 0.2 above the eave, hidden in the roof, and ends 0.85 above the ridge.
  if (level >= 8) parts.push(...forgeChimney(-1.95, -1.53, eave + 0.2, eave + rise + 0.85, 0.56, 9, 2, 0.8));
  return parts;
}

/** Plaster and timber, a hand wider than the stone below it. */
function upperStorey(width: number, depth: number, base: number): BufferGeometry[] {
  const [wide, deep] = [width + 0.2, depth + 0.2];
  const parts = [
    boxAt(wide, UPPER, deep, SMITH_PLASTER, 0, base + UPPER / 2, 0, { m: PLASTER }),
    boxAt(width + 0.3, 0.12, depth + 0.3, SMITH_TIMBER, 0, base + 0.05, 0, { m: PLANK }),
  ];
  // Seven joist ends carry the front overhang. With a depth of 2.45 they run from z -1.9 to 0.05
  // in steps of 0.325.
  for (let k = 0; k < 7; k++) {
    const z = -1.9 - HOUSE_Z + (k * (depth - 0.5)) / 6;
    parts.push(boxAt(0.2, 0.09, 0.09, SMITH_TIMBER, width / 2 + 0.05, base - 0.05, z, { m: PLANK }));
  }
  for (const side of ['f', 'b'] as const)
    parts.push(...mountOnFace(halfTimbering(deep, UPPER, 0, SMITH_TIMBER, 0.85), side, wide / 2, 0, base));
  // Length and distance swap on these faces: the framing runs along `wide` and stands at half of
  // `deep`.
  for (const side of ['l', 'r'] as const)
    parts.push(...mountOnFace(halfTimbering(wide, UPPER, 0, SMITH_TIMBER, 0.85), side, deep / 2, 0, base));
  const y = base + 0.65;
  parts.push(
    ...mountOnFace(pane(0.42, 0.5), 'f', wide / 2 + 0.02, -1.55 - HOUSE_Z, y),
    ...mountOnFace(pane(0.42, 0.5, { flowers: true }), 'f', wide / 2 + 0.02, -0.45 - HOUSE_Z, y),
    ...mountOnFace(pane(0.42, 0.5), 'l', deep / 2 + 0.02, 0, y),
    ...mountOnFace(pane(0.42, 0.5), 'b', wide / 2 + 0.02, -0.55, y),
    ...mountOnFace(pane(0.42, 0.5), 'b', wide / 2 + 0.02, 0.55, y),
  );
  return parts;
}

/** Moss grows along its eaves. */
function slateRoof(span: number, length: number, rise: number, eave: number): BufferGeometry[] {
  // The rise over half the span: 1.4 over 1.15 gives about 51 degrees.
  const pitch = Math.atan2(2 * rise, span);
  const parts = gableRoof(span, length, rise, eave, SMITH_SLATE, {
    kind: 'slate',
    over: 0.26,
    barge: SMITH_TIMBER,
    fill: SMITH_PLASTER,
  });
  for (const side of [-1, 1]) {
    const at = { rz: -side * pitch, m: THATCH };
    // At 0.2 beyond the wall the slope has fallen by 0.2 * tan(pitch), about 0.24 at level 4; the
    // 0.13 lifts the moss back onto the slates.
    const y = eave - 0.2 * Math.tan(pitch) + 0.13;
    parts.push(
      boxAt(0.14, 0.08, length + 0.34, mixColor(SMITH_TUFT, SMITH_SLATE, 0.4), side * (span / 2 + 0.2), y, 0, at),
    );
  }
  return parts;
}

/** Lets the heat out at the ridge. */
function roofVent(x: number, y: number, z: number): BufferGeometry[] {
  const parts = [
    boxAt(0.52, 0.3, 0.62, SMITH_TIMBER, 0, 0.05, 0, { m: PLANK }),
    boxAt(0.44, 0.36, 0.54, SMITH_SOOT, 0, 0.38, 0),
    ...gableRoof(0.56, 0.68, 0.26, 0.57, SMITH_SLATE, { kind: 'slate', over: 0.1, barge: SMITH_TIMBER }),
    prismPart([[-0.28, 0], [0.28, 0], [0, 0.26]], 0.62, SMITH_TIMBER, { y: 0.56, m: PLANK }), // biome-ignore format: a gable
  ];
  // On each side two corner posts hold three slats, tilted in mirror image by the sign of `side`.
  for (const side of [-1, 1]) {
    for (const end of [-0.27, 0.27])
      parts.push(boxAt(0.07, 0.38, 0.07, SMITH_TIMBER, 0.22 * side, 0.38, end, { m: PLANK }));
    for (const up of [0.26, 0.37, 0.48]) {
      const at = { rz: 0.55 * side, m: PLANK };
      parts.push(boxAt(0.04, 0.1, 0.54, shadeColor(SMITH_BOARD, 0.9), 0.24 * side, up, 0, at));
    }
  }
  return placeParts(parts, { x, y, z });
}

/** An anvil that turns with the wind. */
function anvilVane(x: number, y: number, z: number): BufferGeometry[] {
  // The pole is 0.8 high with the fixed cross at 0.3 and the arrow at 0.6. Turning the cone about
  // x tips its point from +y to +z, opposite the tail.
  return placeParts(
    [
      ballAt(0.08, GOLD_COLOR, 0, 0.06, 0),
      drumAt(0.02, 0.02, 0.8, 6, GOLD_COLOR, 0, 0.4, 0),
      boxAt(0.36, 0.025, 0.025, GOLD_COLOR, 0, 0.3, 0),
      boxAt(0.025, 0.025, 0.36, GOLD_COLOR, 0, 0.3, 0),
      boxAt(0.03, 0.03, 0.56, GOLD_COLOR, 0, 0.6, 0),
      coneAt(0.07, 0.16, 4, GOLD_COLOR, 0, 0.6, 0.34, { rx: RIGHT_ANGLE }),
      prismPart([[-0.1, 0.1], [0, 0], [-0.1, -0.1], [-0.2, -0.1], [-0.2, 0.1]], 0.025, GOLD_COLOR, { y: 0.6, z: -0.12, ry: -RIGHT_ANGLE }), // biome-ignore format: a tail
      prismPart(ANVIL_OUTLINE, 0.03, GOLD_COLOR, { y: 0.64, ry: RIGHT_ANGLE }),
    ],
    { x, y, z },
  );
}

// The forge

function smithyForge(smithy: Smithy, level: number): BufferGeometry[] {
  const { right, forgeFront, forgeDepth, forgeHeight, flue } = smithy;
  // The forge shares the house's right wall: in the large plan it is centred at 0.3 + 0.825 =
  // 1.125.
  const z = right + forgeDepth / 2;
  const x = (FORGE_BACK + forgeFront) / 2;
  const span = forgeFront - FORGE_BACK;
  // From level 10 the chimney outgrows the plan's 4.9.
  const top = level >= 10 ? 5.2 : smithy.flueTop;
  const sparks = level >= 10 ? 8 : level >= 8 ? 7 : level >= 4 ? 5 : 3;
  // The hood is 0.5 high, so from this middle it reaches forgeHeight + 0.57, exactly where the
  // chimney begins.
  const hood = { x, y: forgeHeight + 0.32, z, m: SLATE };
  const parts = [
    ...forgeBlock(FORGE_BACK, forgeFront, z, forgeDepth, forgeHeight, level >= 4),
    taperedBox(span + 0.1, forgeDepth + 0.1, flue, flue, 0.5, SMITH_SLATE, hood),
    ...forgeChimney(x, z, forgeHeight + 0.57, top, flue, 1, sparks),
    ...placeParts(mountOnFace(toolRail(span - 0.3, level >= 4), 'r', forgeDepth / 2, 0, 1.25), { x, z }),
  ];
  if (level >= 4) {
    // The emblem hangs 40 percent up the visible flue, so it rises when the chimney grows: at
    // level 8 that is 3.07 + 0.4 * 1.83, about 3.8.
    const foot = forgeHeight + 0.62;
    const emblem = chimneyEmblem(level >= 9 ? 1.25 : 1, 0.52, SMITH_EMBLEM);
    parts.push(...placeParts(mountOnFace(emblem, 'r', flue / 2, 0, foot + 0.4 * (top - foot)), { x, z }));
  }
  return parts;
}

/** A lean-to between the house's back and the forge, full of coal and firewood. */
function coalShed({ width, front, right, forgeDepth, shed }: Smithy): BufferGeometry[] {
  // Starts just inside the line of the house's back wall and ends at the forge's back: -2.4 to
  // -1.45 in the large plan, a length of 0.95.
  const from = front - width + 0.05;
  const length = FORGE_BACK - from;
  const x = (from + FORGE_BACK) / 2;
  const edge = right + forgeDepth - 0.12;
  // The quarter turn makes the roof fall toward +z, away from the house, onto the post and low
  // wall at `edge`.
  return [
    ...leanToRoof(forgeDepth - 0.02, length + 0.1, 0.42, shed, SMITH_SLATE, {
      kind: 'slate',
      x,
      z: right + 0.02,
      ry: -RIGHT_ANGLE,
    }),
    boxAt(length, 0.28, 0.14, SMITH_FOOT, x, 0.14, edge, { m: STONE }),
    boxAt(0.12, shed - 0.35, 0.12, SMITH_TIMBER, from + 0.06, (shed - 0.35) / 2, edge, { m: LOG }),
    coneAt(0.42, 0.5, 7, 0x2a262c, x, 0.25, right + 0.6 * forgeDepth, { sz: 1.3 }),
    ...placeParts(logPile(0, 0, length - 0.2, 2), { x, z: right + 0.25, ry: RIGHT_ANGLE }),
  ];
}

// The yard

function smithyYard({ front }: Smithy, level: number): BufferGeometry[] {
  // The paving runs from the house front to x 2.45, so it shrinks when the house comes forward.
  const width = 2.45 - front;
  const x = 2.45 - width / 2;
  // The door path is raised by 0.02 so that its surface does not coincide with the paving below
  // it.
  const parts = [
    ...pavedPad(width, 4.9, YARD_PAVING, { x, tile: 0.6 }),
    ...pavedPad(width, 0.7, 0xa09482, { x, y: 0.02, z: -0.55, tile: 0.7 }),
    ...anvilStump(1.65, 0.3),
    ...smithFence(-2.35, -0.95, 2.38),
    ...smithFence(-0.15, 2.35, 2.38),
    ...yardBush(2.05, 2.15),
    ...yardBush(2.05, -2.15),
  ];
  // Below level 3 a barrel does the trough's work; the water disc at 0.585 straddles its 0.58 rim
  // so that it shows.
  if (level >= 3) parts.push(...quenchTrough(1.5, 2.12, 1));
  else parts.push(...barrel(0.85, 2, { r: 0.26, h: 0.58, color: 0x7a5a3a }), drumAt(0.23, 0.23, 0.02, 10, SMITH_WATER, 0.85, 0.585, 2)); // biome-ignore format: one barrel
  if (level >= 2) parts.push(...placeParts(smithWeaponRack(1), { x: 2.2, z: 0.75 }));
  if (level >= 3) parts.push(...anvilSidePiece(1.65, 0.12), ...placeParts(smithSignPost(2), { x: 2.25, z: -0.05 }));
  if (level >= 5) parts.push(...oreBarrow(1.95, -1.3, 0.4));
  // The furnace takes the place of the first coal heap, and the second heap goes with it.
  if (level >= 6) parts.push(...bloomeryFurnace(0.35, -1.5, level >= 8 ? 1.45 : 1.2));
  else parts.push(...coalHeap(0.3, -1.5), ...coalHeap(0.25, 2.15, 0.8));
  if (level >= 7) parts.push(...ingotCrate(0.4, 0.08));
  // This pile is left out from level 8, when the furnace beside it grows to 1.45.
  if (level < 8) parts.push(...placeParts(logPile(0, 0, 0.8, 3), { x: 1.25, z: -2, ry: RIGHT_ANGLE }));
  if (level >= 10) parts.push(...lampPost(-0.1, -0.98, 1.9));
  return parts;
}
