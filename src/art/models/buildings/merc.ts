/*
 * Puts together the mercenaries' hall and its camp for a given level, as one list of geometries.
 * `mercGeometry` first turns the level into a plan of the hall's measures, and the hall's walls,
 * roof and openings, the camp and the weapon rack read that plan, so they move together when the
 * hall grows at level 3. Tents, palisade and store use fixed places instead, chosen to fit the
 * plan. The pieces come from the kit and the camp's parts, and this code decides where they stand
 * and from which level.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { archeryTarget, weaponRack } from './arms';
import { hashPair, jitterColor, shadeColor } from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, type WindowOptions, windowParts } from './kit/openings';
import { mountOnFace, type Side } from './kit/place';
import { gableRoof, leanToRoof } from './kit/roofs';
import { flatNormals } from './kit/solids';
import { chimney, cornerQuoins, halfTimbering, logWalls, plinthStones, wallLamp } from './kit/walls';
import {
  MERC_CANVAS_A,
  MERC_CANVAS_B,
  MERC_FOUNDATION,
  MERC_GLASS,
  MERC_LOG,
  MERC_NIGHT,
  MERC_PATH,
  MERC_PLASTER,
  MERC_RED,
  MERC_SHUTTER,
  MERC_SLATE,
  MERC_STONE,
  MERC_TIMBER,
  MERC_WOOD,
} from './merccolors';
import {
  contractBoard,
  crossedSwords,
  gableCrest,
  guardTower,
  mercShield,
  openChest,
  pavilionTent,
  payTable,
  pennantFlag,
  rackGear,
  ridgeTent,
  roastFire,
  sideBanner,
  sparringRing,
  stool,
} from './mercparts';
import { barrel, cargoStack, crate, lampPost, sackHeap } from './props';

/** A hall where swords are for hire, and the camp before it. */

const { CLOTH, LOG, PLANK, PLASTER, SLATE, SOIL, STONE } = DETAIL_MAT;
/**
 * The hall's centre line. Door, path and palisade gate all lie on it; the gap in the palisade's
 * rails is written out in numbers and has to follow if this changes.
 */
const HALL_Z = -0.75;

/**
 * Measures of the hall. `depth` and `length` run along x, `width` and `span` along z, with the
 * first of each pair for the walls and the second for the roof.
 */
interface MercPlan {
  readonly level: number;
  readonly grown: boolean;
  readonly depth: number;
  readonly width: number;
  readonly x: number;
  /**
   * The x of the front wall, which must equal `x + depth / 2`: -1.25 + 1.1 = -0.15 when grown,
   * -1.375 + 0.975 = -0.4 before.
   */
  readonly front: number;
  /**
   * Where the walls end and the roof begins: 1.45 is the height of the cabin's logs, 2.29 the top
   * of the plaster storey.
   */
  readonly eaves: number;
  readonly span: number;
  readonly length: number;
  readonly rise: number;
}

/**
 * Both plans keep the back wall at x = -2.35, so the hall grows toward the yard and its front
 * moves from -0.4 to -0.15.
 */
function mercPlan(level: number): MercPlan {
  const grown = level >= 3;
  return {
    level,
    grown,
    ...(grown
      ? { depth: 2.2, width: 2.3, x: -1.25, front: -0.15, eaves: 2.29, span: 2.6, length: 2.45, rise: 1.15 }
      : { depth: 1.95, width: 2.05, x: -1.375, front: -0.4, eaves: 1.45, span: 2.15, length: 2, rise: 0.9 }),
  };
}

export function mercGeometry(level: number): BufferGeometry[] {
  // Levels add up: the rack comes at 2, the stone hall and palisade at 3, the store at 4 and the
  // guard tower at 5. The stone hall is the one piece that replaces another, the cabin.
  const plan = mercPlan(level);
  return [
    ...(plan.grown ? stoneHall(plan) : cabin(plan)),
    ...hallRoof(plan),
    ...hallOpenings(plan),
    ...camp(plan),
    ...tents(level),
    ...(level >= 2 ? arms(plan) : []),
    ...(plan.grown ? palisade(level) : []),
    ...(level >= 4 ? store() : []),
    ...(level >= 5 ? placeParts(guardTower(), { x: -1.88, z: 1.98 }) : []),
  ];
}

/**
 * Fixes parts to a face of the hall. `distance` counts from the hall's centre, not from the wall,
 * so callers pass half the depth or width plus whatever the parts should stand out.
 */
const onHall = ({ x }: MercPlan, parts: BufferGeometry[], side: Side, distance: number, offset: number, y: number) =>
  placeParts(mountOnFace(parts, side, distance, offset, y), { x, z: HALL_Z });

// The hall

const cabin = ({ depth, width, x }: MercPlan): BufferGeometry[] => [
  ...plinthStones(depth, width, 0.22, MERC_FOUNDATION, { x, z: HALL_Z }),
  ...logWalls(depth, width, 1.45, MERC_LOG, x, HALL_Z),
];

function stoneHall(plan: MercPlan): BufferGeometry[] {
  const { x } = plan;
  // Called anew for each face, so that no two faces share geometries.
  const timber = (width: number) => halfTimbering(width - 0.04, 1, 0, MERC_TIMBER, 0.62);
  // Stone reaches to 1.2, the belt of timber covers the joint from 1.15 to 1.29, and plaster goes
  // on to 2.29. The upper storey is 2.4 by 2.5 on a base of 2.2 by 2.3, so it overhangs by 0.1 on
  // each side, and the tilted brackets seem to carry it. The sizes are written out here and must
  // agree with the grown plan.
  return [
    boxAt(2.2, 1.2, 2.3, MERC_STONE, x, 0.6, HALL_Z, { m: STONE }),
    ...cornerQuoins(2.2, 2.3, 0, 1.2, shadeColor(MERC_STONE, 0.9), { x, z: HALL_Z }),
    boxAt(2.32, 0.1, 2.42, MERC_FOUNDATION, x, 0.05, HALL_Z, { m: STONE }),
    boxAt(2.46, 0.14, 2.56, MERC_TIMBER, x, 1.22, HALL_Z, { m: PLANK }),
    boxAt(2.4, 1, 2.5, MERC_PLASTER, x, 1.79, HALL_Z, { m: PLASTER }),
    ...(['f', 'b'] as const).flatMap((side) => onHall(plan, timber(2.5), side, 1.2, 0, 1.29)),
    ...(['l', 'r'] as const).flatMap((side) => onHall(plan, timber(2.4), side, 1.25, 0, 1.29)),
    ...SIDES.flatMap((side) =>
      [-0.75, 0, 0.75].map((dx) =>
        boxAt(0.08, 0.22, 0.14, MERC_TIMBER, x + dx, 1.1, HALL_Z + 1.2 * side, { rx: 0.5 * side }),
      ),
    ),
  ];
}

function hallRoof(plan: MercPlan): BufferGeometry[] {
  const { level, grown, width, x, front, eaves, span, length, rise } = plan;
  const parts = [
    ...gableRoof(span, length, rise, eaves, MERC_SLATE, {
      x,
      z: HALL_Z,
      ridgeX: true,
      kind: 'slate',
      over: 0.28,
      barge: MERC_TIMBER,
      ridge: 0x3a3c44,
      ...(grown ? { fill: MERC_PLASTER, fillM: PLASTER } : { fill: MERC_LOG, fillM: LOG }),
    }),
    ...chimney(-1.9, HALL_Z - width / 4, eaves - 0.2, rise + 0.25, 0x6e665a),
  ];
  // The cabin's roof ends here; beams, windows and crests in the gable belong to the stone hall.
  if (!grown) return parts;
  // The crest gets the roof's own pitch and rafter length, overhang included, so that its beams
  // continue the slope. For the grown plan that is about 41 degrees and 1.95.
  const crest = () => gableCrest(Math.atan2(rise, span / 2), Math.hypot(span / 2 + 0.28, rise));
  // The 0.28 repeats the roof's `over`, which puts the crests at the tips of the overhang, 1.505
  // from the centre.
  const out = length / 2 + 0.28;
  const gableWindow = () => windowParts({ w: 0.26, h: 0.3, frame: MERC_TIMBER, glass: MERC_GLASS });
  parts.push(
    boxAt(0.05, 1.035, 0.1, MERC_TIMBER, front + 0.13, eaves + 0.5, HALL_Z, { m: PLANK }),
    boxAt(0.05, 0.08, span - 0.6, MERC_TIMBER, front + 0.13, eaves + 0.35, HALL_Z, { m: PLANK }),
    ...SIDES.flatMap((side) => placeParts(gableWindow(), { x: front + 0.13, y: eaves + 0.56, z: HALL_Z + 0.3 * side })),
    ...placeParts(crest(), { x: x + out, y: eaves + rise, z: HALL_Z }),
    ...placeParts(crest(), { x: x - out, y: eaves + rise, z: HALL_Z, ry: Math.PI }),
  );
  if (level >= 5)
    parts.push(...placeParts(crossedSwords(0.75), { x: x + out + 0.08, y: eaves + rise + 0.1, z: HALL_Z }));
  return parts;
}

function hallOpenings(plan: MercPlan): BufferGeometry[] {
  const { level, grown, depth, width, front } = plan;
  // `options` come last, so a caller can override the shared frame, glass and shutters.
  const window = (w: number, h: number, options: WindowOptions = {}) =>
    windowParts({ w, h, frame: MERC_TIMBER, glass: MERC_GLASS, shutter: MERC_SHUTTER, ...options });
  const door = grown
    ? doorParts({ w: 0.9, h: 1.15, arch: true, double: true, color: 0x5a3418, frame: MERC_FOUNDATION })
    : doorParts({ w: 0.75, h: 1.25, color: 0x5a3418, frame: MERC_TIMBER, frameM: PLANK });
  /** The cabin's logs stand out of its walls. */
  const proud = grown ? 0 : 0.08;
  // The door is placed by `front` and the windows by `depth / 2` from the centre. Both mean the
  // same plane as long as the plan keeps them in step.
  const parts = placeParts(door, { x: front + proud, z: HALL_Z });
  for (const side of SIDES) {
    parts.push(
      ...onHall(plan, window(0.36, 0.42, { bars: grown }), 'f', depth / 2 + proud, 0.78 * side, grown ? 0.7 : 0.85),
    );
    for (const face of ['l', 'r'] as const) {
      parts.push(...onHall(plan, window(0.34, 0.4), face, width / 2 + proud, 0.5 * side, grown ? 0.65 : 0.8));
    }
    // Skips the rest of this side only; the cabin has no upper windows or lamps.
    if (!grown) continue;
    // The upper windows need 0.1 more than the lamps because the plaster storey overhangs the
    // stone by that much.
    parts.push(
      ...onHall(plan, window(0.36, 0.42), 'f', depth / 2 + 0.1, 0.68 * side, 1.8),
      ...onHall(plan, wallLamp(), 'f', depth / 2, 0.56 * side, 1.1),
    );
  }
  if (level === 2) parts.push(...onHall(plan, mercShield(0.24, 1), 'f', depth / 2 + 0.14, 0, 1.55));
  if (grown) {
    parts.push(...onHall(plan, mercShield(0.24, 1), 'f', depth / 2 + 0.08, 0, 0.95));
    for (const [k, offset] of [-0.78, -0.26, 0.26, 0.78].entries()) {
      // Designs 0 to 3 hang on one side and 1 to 4 on the other, so all five are seen and facing
      // walls differ. The 0.16 clears the overhang of 0.1.
      parts.push(
        ...onHall(plan, mercShield(0.17, k), 'r', width / 2 + 0.16, offset, 1.82),
        ...onHall(plan, mercShield(0.17, k + 1), 'l', width / 2 + 0.16, offset, 1.82),
      );
    }
  }
  return parts;
}

// The camp

function camp({ level, grown, width, front }: MercPlan): BufferGeometry[] {
  // Listed in the order they appear: one banner up to level 3, two at level 4, three from level 5.
  // The first two follow the hall's corners as it grows.
  const banners = [[front + 0.22, HALL_Z + width / 2 + 0.05], [-2.25, HALL_Z - width / 2 - 0.25], [2.05, -2.35]] as const; // biome-ignore format: three banners
  return [
    boxAt(2.6 - front, 0.02, 0.75, MERC_PATH, (front + 2.45) / 2, 0.012, HALL_Z, { m: SOIL }),
    ...placeParts(contractBoard(), { x: 1.85, z: -1.55, ry: -RIGHT_ANGLE }),
    ...placeParts(openChest(), grown ? { x: 1.95, z: 0.95, ry: -0.3 } : { x: 1.8, z: 0.25, ry: -0.2 }),
    ...placeParts(roastFire(), { x: 0.65, z: 1.2 }),
    drumAt(0.11, 0.11, 0.9, 7, MERC_LOG, 0.45, 0.11, 0.58, { rz: RIGHT_ANGLE, ry: 0.25, m: LOG }),
    ...barrel(-1.8, HALL_Z - width / 2 - 0.3, { r: 0.2, h: 0.5 }),
    ...banners
      .slice(0, level >= 5 ? 3 : level === 4 ? 2 : 1)
      .flatMap(([x, z]) => placeParts(sideBanner(2.2 + 0.12 * level), { x, z })),
    ...(grown
      ? [
          ...placeParts(payTable(), { x: 1.9, z: 0.3 }),
          ...placeParts(sparringRing(0.56), { x: 0.55, z: -1.78 }),
          ...placeParts(sackHeap(0.55, -1.95, -0.4, 0xc8a868), { y: 0.05 }),
        ]
      : [
          ...stool(1.3, 0.2),
          ...crate(2, -2.1, 0.42, { ry: 0.3 }),
          ...barrel(1.55, -2.2, { r: 0.18, h: 0.45 }),
          ...cargoStack(2.05, 1.2, 0.4),
          ...sackHeap(0.6, -1.8, -0.3, 0xc8a868),
          ...crate(1.1, -2.1, 0.4, { ry: 0.3 }),
          ...lampPost(2.1, -1.3, 1.6, MERC_GLASS),
        ]),
    ...(level >= 4 ? [...cargoStack(1.45, -2.1, RIGHT_ANGLE), ...archeryTarget(1.45, -2.1, Math.PI, 0.8)] : []),
  ];
}

/** Their openings look at the fire. */
function tents(level: number): BufferGeometry[] {
  // One tent for each level up to three. The order matters, since the third place is the one that
  // becomes a pavilion at level 4.
  const places = [[-0.45, 1.6], [1.7, 1.85], [0.55, 2.15]] as const; // biome-ignore format: three tents
  return places.slice(0, Math.min(3, level)).flatMap(([x, z], k) => {
    // Turns the tent's +x toward the fire that `camp` puts at (0.65, 1.2); move both together. For
    // the tent at (-0.45, 1.6) this is atan2(0.4, 1.1), about 20 degrees, which swings +x toward
    // -z.
    const ry = Math.atan2(-(1.2 - z), 0.65 - x);
    if (k === 2 && level >= 4) return placeParts(pavilionTent(0.5, 0.8), { x, z: z + 0.05, ry });
    const tent =
      k === 1
        ? ridgeTent(1.05, 0.9, 0.85, MERC_CANVAS_A, MERC_NIGHT, MERC_RED)
        : ridgeTent(1.05, 0.9, 0.85, MERC_CANVAS_B, MERC_RED, MERC_NIGHT);
    return placeParts(tent, { x, z, ry });
  });
}

function arms({ grown, width, front }: MercPlan): BufferGeometry[] {
  // The rack stands along the hall's +z wall and moves out with it. Its front is turned from +x to
  // +z, away from the wall, and the axes lean back toward it.
  const [x, z] = [front - 0.65, HALL_Z + width / 2 + (grown ? 0.42 : 0.32)];
  return [
    ...placeParts(weaponRack(0.8, 'mix', MERC_WOOD), { x, z, ry: -RIGHT_ANGLE }),
    ...[-0.25, 0.25].flatMap((dx) => placeParts(rackGear(), { x: x + dx, z: z + 0.36, rx: -0.28 })),
    ...placeParts(placeParts(mercShield(0.2, 0), { rz: -0.25 }), {
      x: front - 0.1,
      y: 0.25,
      z: z + 0.05,
      ry: -RIGHT_ANGLE,
    }),
  ];
}

/**
 * Its walls start at z 0.425, just clear of the grown hall's side wall at 0.4, which the lean-to
 * roof rests against. The numbers fit that hall alone, so it must not appear before level 3.
 */
const store = (): BufferGeometry[] => [
  ...logWalls(1.2, 0.95, 1.15, MERC_LOG, -1.7, 0.9),
  ...leanToRoof(1, 1.45, 0.4, 1.5, MERC_SLATE, { x: -1.7, z: 0.42, ry: -RIGHT_ANGLE, kind: 'slate' }),
  ...barrel(-0.95, 1.05, { r: 0.18, h: 0.45 }),
  ...crate(-0.92, 0.6, 0.36, { ry: 0.3 }),
];

// From level 3

/** Along the street, with a gate before the hall. */
function palisade(level: number): BufferGeometry[] {
  const x = 2.3;
  const parts: BufferGeometry[] = [];
  for (let i = 0; i <= 24; i++) {
    const z = -2.4 + 0.2 * i;
    // Leaves the gate open. Of the 25 stakes, the six from -1.2 to -0.2 fall within 0.62 of the
    // hall's centre line.
    if (Math.abs(z - HALL_Z) < 0.62) continue;
    const h = 0.9 + 0.2 * hashPair(i, 2);
    parts.push(
      drumAt(0.07, 0.08, h, 5, jitterColor(MERC_LOG, i, 0.12), x, h / 2, z, { m: LOG }),
      coneAt(0.07, 0.18, 5, 0xa07a52, x, h + 0.09, z),
    );
  }
  // The inner ends, -1.37 and -0.13, are `HALL_Z` minus and plus the 0.62 of the gap.
  for (const [from, to] of [
    [-2.4, -1.37],
    [-0.13, 2.4],
  ] as const) {
    // biome-ignore format: two rails
    parts.push(boxAt(0.06, 0.08, to - from, MERC_TIMBER, 2.21, 0.55, (from + to) / 2, { m: PLANK }));
  }
  // The posts rise to 2.5 at level 5 to make room for a second beam at 2.42, with the cloth hung
  // between the two.
  const post = level >= 5 ? 2.5 : 1.85;
  for (const side of SIDES) {
    const z = HALL_Z + 0.66 * side;
    parts.push(drumAt(0.12, 0.13, post, 7, MERC_LOG, x, post / 2, z, { m: LOG }));
    if (level >= 4) parts.push(...placeParts(wallLamp(), { x: 2.4, y: 1.15, z }));
    if (level >= 5) {
      parts.push(
        boxAt(0.42, 0.08, 0.42, MERC_WOOD, x, post + 0.04, z, { m: PLANK }),
        flatNormals(coneAt(0.36, 0.45, 4, MERC_SLATE, x, post + 0.3, z, { ry: Math.PI / 4, m: SLATE })),
        drumAt(0.02, 0.025, 0.5, 5, 0x4a4a52, x, post + 0.74, z),
        pennantFlag(MERC_RED, x, post + 0.9, z, 1.2),
      );
    }
  }
  parts.push(boxAt(0.18, 0.16, 1.74, MERC_TIMBER, x, 1.78, HALL_Z, { m: LOG }));
  if (level < 5) return [...parts, ...placeParts(mercShield(0.2, 1), { x: 2.4, y: 1.78, z: HALL_Z })];
  return [
    ...parts,
    boxAt(0.16, 0.14, 1.74, MERC_TIMBER, x, 2.42, HALL_Z, { m: LOG }),
    boxAt(0.04, 0.52, 1.14, MERC_NIGHT, 2.36, 2.1, HALL_Z, { m: CLOTH }),
    ...[1.88, 2.32].map((y) => boxAt(0.045, 0.05, 1.14, MERC_RED, 2.36, y, HALL_Z, { m: CLOTH })),
    ...placeParts(crossedSwords(0.36), { x: 2.4, y: 2.1, z: HALL_Z }),
  ];
}
