/*
 * Builds the way into the arena as lists of separate geometries, with stoneGate and woodenGate as
 * two independent entry points. stoneGate cuts an arched wall from one outline, adds its face,
 * battlements and portcullis, and brings in towers, torches and statues once the level reaches 7,
 * 8 and 10. Face and towers are modelled about their own origin and moved out by placeParts, while
 * the portcullis is written straight in arena coordinates. The constants for the wall's middle,
 * its front and the arch's springing height tie these pieces together and have to agree.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import type { ArenaPlan } from './arena';
import {
  ARENA_BANNER,
  ARENA_BANNER_ALT,
  ARENA_CAP,
  ARENA_MARBLE,
  ARENA_PLINTH,
  ARENA_STONE,
  ARENA_STONE_ALT,
  ARENA_TIMBER,
  ARENA_TRIM,
  gateStatue,
} from './arenaparts';
import { roundShield } from './arms';
import { GOLD_COLOR, IRON_COLOR, jitterColor } from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { arrowSlit } from './kit/openings';
import { roofFinial } from './kit/roofs';
import { archRing, prismPart } from './kit/solids';
import { merlonRow, signBoard, wallLamp } from './kit/walls';
import { pennantPole, torchPost } from './props';
import { ringSet } from './towerdeck';

/** The way into the arena, at +x. */

const { LOG, MARBLE, PLANK, SLATE, STONE, TILE } = DETAIL_MAT;

// Of stone

const GATE_X = 2.4;
/**
 * The wall's middle plus half its 0.72 depth: 2.4 + 0.36 = 2.76. If the depth in stoneGate
 * changes, this must follow, or the face floats or sinks in.
 */
const GATE_FRONT = 2.76;
/**
 * Height where the arch starts to curve; the opening, its ring and the tops of the portcullis bars
 * all measure from it.
 */
const SPRING = 0.75;

export function stoneGate(plan: ArenaPlan): BufferGeometry[] {
  const { level, wall } = plan;
  const tall = level >= 7;
  const top = wall + (tall ? 0.5 : 0.45);
  // Seven points inside the half circle, from left to right; its two ends come from the outline.
  // For k = 3 the angle is a quarter turn, which gives the arch's highest point, 0.75 + 0.4 =
  // 1.15.
  const arch = Array.from({ length: 7 }, (_, k): [number, number] => {
    const angle = Math.PI - ((k + 1) * Math.PI) / 8;
    return [0.4 * Math.cos(angle), SPRING + 0.4 * Math.sin(angle)];
  });
  // One unbroken walk round the edge, so the doorway is a notch from the ground and not a hole.
  // The order of the points matters, and the top has to stay above 1.15.
  const outline = [[-1, 0], [-0.4, 0], [-0.4, SPRING], ...arch, [0.4, SPRING], [0.4, 0], [1, 0], [1, top], [-1, top]] as const; // biome-ignore format: one wall
  const crown = level >= 10 ? { color: ARENA_MARBLE, m: MARBLE } : { color: ARENA_CAP, m: STONE };
  const parts = [
    prismPart(outline, 0.72, jitterColor(ARENA_STONE, 3, 0.03), { x: GATE_X, ry: RIGHT_ANGLE, m: STONE }),
    ...placeParts(gateFront(level, top), { x: GATE_FRONT }),
    boxAt(0.86, 0.12, 2.14, crown.color, GATE_X, top - 0.045, 0, { m: crown.m }),
    ...[2.74, 2.12].flatMap((x) => merlonRow(2.1, 'z', top, 0.16, ARENA_STONE, { x, size: 0.22, h: 0.24 })),
    ...portcullis(),
  ];
  if (tall) for (const side of SIDES) parts.push(...gateTower(plan, top + 0.3, side, crown));
  if (level >= 8)
    for (const side of SIDES) parts.push(...placeParts(torchPost(0, 0, 0.5), { x: GATE_X, y: top, z: 0.74 * side }));
  if (level >= 10)
    for (const side of SIDES) parts.push(...placeParts(gateStatue(), { x: GATE_X, y: top, z: 0.36 * side }));
  return parts;
}

/** What hangs and stands on the gate's face, which is at x = 0. */
function gateFront(level: number, top: number): BufferGeometry[] {
  // Longer banners from level 7. Half this length is taken off their height below, which keeps the
  // upper edge 0.22 under the wall's top for both sizes.
  const cloth = level >= 7 ? 1 : 0.7;
  const parts = [
    archRing(0.46, 0.06, ARENA_CAP, { y: SPRING }, 9),
    boxAt(0.08, 0.16, 0.12, level >= 10 ? GOLD_COLOR : ARENA_STONE_ALT, 0.02, 1.23, 0, { m: STONE }),
    boxAt(0.03, 0.22, 0.7, GOLD_COLOR, 0.015, 1.39, 0),
    boxAt(0.04, 0.16, 0.62, 0x5a3a22, 0.02, 1.39, 0, { m: PLANK }),
  ];
  for (const side of SIDES) {
    parts.push(
      boxAt(0.06, 0.26, 0.6, ARENA_PLINTH, 0.03, 0.13, 0.7 * side, { m: STONE }),
      boxAt(0.08, top - 0.26, 0.14, ARENA_TRIM, 0.02, 0.26 + (top - 0.26) / 2, 0.93 * side, { m: STONE }),
      ...placeParts(signBoard(cloth, 0.28, ARENA_BANNER, GOLD_COLOR), { y: top - 0.22 - cloth / 2, z: 0.74 * side }),
      ...placeParts(wallLamp(), { y: 0.42, z: 0.55 * side }),
    );
  }
  if (level >= 7) parts.push(...placeParts(roundShield(0.2, ARENA_BANNER, GOLD_COLOR), { y: top - 0.48 }));
  return parts;
}

/** Drawn up, its points still in sight. */
function portcullis(): BufferGeometry[] {
  const x = 2.6;
  return [
    ...[-0.32, -0.16, 0, 0.16, 0.32].flatMap((z) => {
      // Follows the arch: 0.16 is its radius 0.4 squared. The middle bar ends at 1.13 and the
      // outer ones at 0.97; a bar beyond 0.4 from the middle would give NaN.
      const top = SPRING + Math.sqrt(0.16 - z * z) - 0.02;
      return [
        drumAt(0.02, 0.02, top - 0.46, 5, IRON_COLOR, x, (top + 0.46) / 2, z),
        coneAt(0.025, 0.08, 5, IRON_COLOR, x, 0.42, z, { rx: Math.PI }),
      ];
    }),
    ...[0.62, 0.92].map((y) => boxAt(0.03, 0.03, y > SPRING ? 0.7 : 0.8, IRON_COLOR, x, y, 0)),
  ];
}

/** What its top is made of: a colour and a surface. */
interface Crown {
  readonly color: number;
  readonly m: number;
}

/**
 * Modelled upright at the origin and moved as the last step. The side picks the stone's tint and
 * the pennant's colour, and mirrors the turn of the arrow slits.
 */
function gateTower({ level, storey }: ArenaPlan, top: number, side: number, crown: Crown): BufferGeometry[] {
  const m = { m: STONE };
  // The pieces stack without gaps: the crown ends at top + 0.1, where the 0.9 high roof begins,
  // and the pennant's pole starts at top + 0.88, inside the roof's tip.
  const parts = [
    drumAt(0.44, 0.48, top, 12, jitterColor(ARENA_STONE, side + 5, 0.03), 0, top / 2, 0, m),
    drumAt(0.53, 0.55, 0.26, 12, ARENA_PLINTH, 0, 0.13, 0, m),
    drumAt(0.48, 0.48, 0.09, 12, ARENA_CAP, 0, storey - 0.05, 0, m),
    drumAt(0.54, 0.47, 0.16, 12, crown.color, 0, top + 0.02, 0, { m: crown.m }),
    coneAt(0.6, 0.9, 12, ARENA_CAP, 0, top + 0.55, 0, { m: TILE }),
    ...(level >= 8
      ? pennantPole(0, top + 0.88, 0, side > 0 ? ARENA_BANNER : ARENA_BANNER_ALT, 0.8, 0.34)
      : roofFinial(0, top + 0.95, 0, GOLD_COLOR, 0.8)),
    // Turned to the front and to the outside.
    ...[0.2, 1.1].flatMap((turn) => ringSet(arrowSlit(0.32), side * turn, 0.45, storey + 0.35)),
  ];
  return placeParts(parts, { x: 2.26, z: 1.12 * side });
}

// Of wood

export function woodenGate(level: number): BufferGeometry[] {
  // The posts stand at 0.3 radians either side of +x on a circle of radius 2.5: its sine gives
  // about 0.74 here, less 0.02, and its cosine gives the x of 2.39 below.
  const half = 2.5 * Math.sin(0.3) - 0.02;
  const [x, log] = [2.39, { m: LOG }];
  return [
    ...SIDES.flatMap((side) => [
      drumAt(0.12, 0.13, 1.75, 7, ARENA_TIMBER, x, 0.875, side * half, log),
      ...placeParts(wallLamp(), { x: 2.51, y: 0.85, z: side * half }),
      ...(level >= 2 ? pennantPole(x, 1.75, side * half, ARENA_BANNER, 0.75, 0.3) : []),
    ]),
    boxAt(0.18, 0.18, 2 * half + 0.3, ARENA_TIMBER, x, 1.62, 0, log),
    prismPart([[-0.3, 0], [0.3, 0], [0, 0.32]], 2 * half + 0.2, 0x8a5a3a, { x, y: 1.71, m: PLANK }), // biome-ignore format: one gable
    ...SIDES.map((side) =>
      boxAt(0.4, 0.04, 2 * half + 0.5, 0x7a3e26, x + 0.17 * side, 1.88, 0, { rz: -0.82 * side, m: SLATE }),
    ),
    ...placeParts(roundShield(0.2, ARENA_BANNER, GOLD_COLOR), { x: 2.49, y: 1.36 }),
  ];
}
