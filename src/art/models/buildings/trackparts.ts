/*
 * Builds the larger pieces of the running track: grandstand, climbing frame, tower and gate. Each
 * exported builder picks sizes or a variant from the level and returns a new list of pieces
 * already in the track's coordinates, so a caller only strings the lists together. The grandstand
 * lays its tiers first and then hands its width and rear edge to an open or a covered upper part;
 * the covered one ends in an awning or, from level 5, in a tiled roof. The gate is built either of
 * timber or of stone.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT, log, plank } from '../detail';
import { type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GOLD_COLOR, jitterColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { gableRoof, pyramidRoof, roofFinial } from './kit/roofs';
import { prismPart } from './kit/solids';
import { signBoard, stripedAwning } from './kit/walls';
import { lampPost, pennantPole, torchPost } from './props';
import { barBetween } from './towerdeck';

/** The larger pieces of the running track, and its colours. */

const { CLOTH, STONE, THATCH } = DETAIL_MAT;

export const TRACK_TIMBER = 0x6e4828;
export const TRACK_WOOD = 0xb8864e;
const SEAT = 0xd0a064;
export const TRACK_STRIPE = 0xf6efe0;
const BANNER = 0xc8402e;
const FLAG = 0x2c6cae;
const ROOF = 0xb0563a;
const GABLE = 0xe8d4ac;
const SHINGLE = 0x8a5c3a;
export const TRACK_ROPE = 0xdcc694;
export const TRACK_STONE = 0xb8ac98;
const DARK_STONE = 0x8a8070;
const STRAW = 0xd2a856;

// The grandstand, along the -z side

const STAND_WIDTHS = [1.6, 2.2, 3, 3.6, 3.8] as const;
const MIDDLE = -0.35;

export function grandstand(level: number): BufferGeometry[] {
  const tiers = level < 3 ? 2 : 3;
  // Levels 1 to 5 take their own entry and higher ones the last. Level 0 would look up index -1,
  // find nothing and fall back to 3.8.
  const w = STAND_WIDTHS[Math.min(5, level) - 1] ?? 3.8;
  // Just behind the last tier: two tiers end at -1.98 and give -2.02, three end at -2.32 and give
  // -2.36.
  const back = -1.34 - 0.34 * tiers;
  const parts: BufferGeometry[] = [];
  for (let k = 0; k < tiers; k++) {
    const [high, z] = [0.28 + 0.3 * k, -1.47 - 0.34 * k];
    parts.push(
      boxAt(w, high, 0.34, jitterColor(TRACK_TIMBER, 5 * k, 0.06), MIDDLE, high / 2, z, plank),
      boxAt(w + 0.06, 0.06, 0.37, jitterColor(SEAT, 3 * k, 0.05), MIDDLE, high + 0.03, z, plank),
      ...SIDES.map((side) =>
        boxAt(
          0.09,
          0.4 + 0.3 * k,
          0.09,
          TRACK_TIMBER,
          MIDDLE + side * (w / 2 - 0.03),
          0.2 + 0.15 * k,
          -1.35 - 0.34 * k,
          log,
        ),
      ),
    );
  }
  return [...parts, ...(level < 3 ? openStand(level, w, back) : coveredStand(level, w, back))];
}

function openStand(level: number, w: number, back: number): BufferGeometry[] {
  const end = w / 2 - 0.05;
  return [
    boxAt(w, 0.07, 0.07, TRACK_WOOD, MIDDLE, 1.03, back, plank),
    ...[-end, 0, end].map((dx) => boxAt(0.07, 0.5, 0.07, TRACK_TIMBER, MIDDLE + dx, 0.8, back, plank)),
    ...pennantPole(MIDDLE + end, 0.58, back, FLAG, level === 2 ? 1.3 : 1, 0.4),
    ...(level === 2 ? pennantPole(MIDDLE - end, 0.58, back, BANNER, 1, 0.36) : []),
  ];
}

function coveredStand(level: number, w: number, back: number): BufferGeometry[] {
  // Top of the front posts. The awning falls toward the track and needs them lower than the back
  // ones; the tiled roof sits level at 2.43 and needs both rows at 2.4.
  const front = level < 5 ? 1.95 : 2.4;
  // Rounded to keep the stripes near 0.3 wide; their real width then fills the stand exactly, with
  // 10 of 0.3 for w 3 and 13 of about 0.292 for w 3.8.
  const stripes = Math.round(w / 0.3);
  // Widths of 3, 3.6 and 3.8 each give four posts. There must be at least two, since the spacing
  // divides by posts - 1.
  const posts = Math.round(w / 1.2) + 1;
  // Spreads the posts evenly, the outer ones 0.05 inside the edges: at w 3.8 they stand at about
  // -2.2, -0.97, 0.27 and 1.5.
  const postX = (k: number) => MIDDLE + (k / (posts - 1) - 0.5) * (w - 0.1);
  const parts = [
    boxAt(w, 0.11, 0.11, TRACK_TIMBER, MIDDLE, 2.35, back, plank),
    boxAt(w, 0.1, 0.1, TRACK_WOOD, MIDDLE, front - 0.05, -1.27, plank),
    boxAt(w, 1.3, 0.05, jitterColor(TRACK_WOOD, 4, 0.04), MIDDLE, 1.25, back + 0.04, plank),
    ...SIDES.flatMap((side) => [
      boxAt(0.05, 0.9, 1.02, TRACK_WOOD, MIDDLE + (side * w) / 2, 1.35, -1.81, plank),
      boxAt(0.08, 0.08, 1.12, TRACK_TIMBER, MIDDLE + (side * w) / 2, front - 0.05, -1.78, plank),
    ]),
  ];
  for (let k = 0; k < stripes; k++) {
    const x = MIDDLE + ((k + 0.5) / stripes - 0.5) * w;
    parts.push(boxAt(w / stripes, 0.2, 0.02, k % 2 ? TRACK_STRIPE : BANNER, x, 0.15, -1.29, { m: CLOTH }));
  }
  for (let k = 0; k < posts; k++) {
    parts.push(
      boxAt(0.11, 2.4, 0.11, TRACK_TIMBER, postX(k), 1.2, back, log),
      boxAt(0.1, front, 0.1, TRACK_WOOD, postX(k), front / 2, -1.27, log),
    );
  }
  if (level >= 5) {
    for (let k = 0; k < posts; k++) {
      if (Math.abs(postX(k) - MIDDLE) <= 0.4) continue;
      const sign = k % 2 ? signBoard(0.8, 0.26, BANNER, TRACK_STRIPE) : signBoard(0.8, 0.26, FLAG, GOLD_COLOR);
      parts.push(...placeParts(sign, { x: postX(k), y: 1.88, z: -1.21, ry: -RIGHT_ANGLE }));
    }
    return [...parts, ...tiledRoof(w), ...goldSeats()];
  }
  const awning = stripedAwning(w, 1.03, [BANNER, TRACK_STRIPE], 0.45);
  parts.push(
    ...placeParts(awning, { x: MIDDLE, y: 2.44, z: back, ry: -RIGHT_ANGLE }),
    ...SIDES.flatMap((side) => pennantPole(MIDDLE + side * (w / 2 - 0.05), 2.4, back, FLAG, 0.9, 0.36)),
    ...(level === 4 ? pennantPole(MIDDLE, 2.4, back, BANNER, 1, 0.4) : []),
  );
  return parts;
}

/** With a gable over the best seats. */
function tiledRoof(w: number): BufferGeometry[] {
  const z = -1.775;
  // The cross gable is 1.35 long, so its front lies 0.675 before the middle. This plane is 0.015
  // further out, which keeps the trim from sinking into the gable.
  const gable = z + 0.69;
  const tiles = { barge: TRACK_TIMBER } as const;
  return [
    ...gableRoof(1, w, 0.55, 2.43, ROOF, { x: MIDDLE, z, ridgeX: true, over: 0.16, ...tiles }),
    ...gableRoof(1.1, 1.35, 0.55, 2.72, ROOF, { x: MIDDLE, z, over: 0.14, fill: GABLE, ...tiles }),
    boxAt(1.12, 0.36, 0.08, FLAG, MIDDLE, 2.58, -1.13, { m: CLOTH }),
    boxAt(1.16, 0.05, 0.1, GOLD_COLOR, MIDDLE, 2.42, -1.13),
    ...SIDES.map((side) =>
      barBetween([MIDDLE + 0.5 * side, 2.74, gable], [MIDDLE, 3.25, gable], 0.03, TRACK_TIMBER, 5, 0),
    ),
    drumAt(0.17, 0.17, 0.05, 14, BANNER, MIDDLE, 2.94, gable, { rx: RIGHT_ANGLE }),
    boxAt(0.05, 0.22, 0.02, GOLD_COLOR, MIDDLE, 2.94, gable + 0.035),
    boxAt(0.2, 0.05, 0.02, GOLD_COLOR, MIDDLE, 2.98, gable + 0.035),
    ...roofFinial(MIDDLE, 3.3, z + 0.62, GOLD_COLOR, 0.8),
    ...pennantPole(MIDDLE, 3.27, z - 0.62, FLAG, 0.9, 0.42),
    ...SIDES.flatMap((side) => pennantPole(MIDDLE + side * (w / 2 - 0.05), 2.9, z, FLAG, 0.8, 0.36)),
  ];
}

/**
 * The cushions rest on the third tier, whose seat is centred at z -2.15 and has its top at 0.94.
 * On a stand with fewer tiers they would hang in the air.
 */
const goldSeats = (): BufferGeometry[] =>
  SIDES.flatMap((side) => [
    boxAt(0.26, 0.1, 0.24, BANNER, MIDDLE + 0.24 * side, 0.99, -2.15, { m: CLOTH }),
    boxAt(0.28, 0.46, 0.05, GOLD_COLOR, MIDDLE + 0.24 * side, 1.18, -2.28),
  ]);

// Around the track

/** An A-frame with rope nets on both slopes. */
export function climbingFrame(level: number): BufferGeometry[] {
  const high = level === 2 ? 1.6 : level < 5 ? 1.9 : 2.1;
  const z = 0.75;
  const lean = Math.atan2(0.55, high);
  const parts = [barBetween([-1.34, high, z], [0.24, high, z], 0.085, TRACK_WOOD, 7)];
  for (const side of SIDES) {
    for (const x of [-1.2, 0.1]) {
      const wood = jitterColor(TRACK_WOOD, 7 * x + side, 0.06);
      parts.push(barBetween([x, 0, z + 0.55 * side], [x, high + 0.08, z - 0.04 * side], 0.07, wood, 7));
    }
    parts.push(barBetween([-1.2, 0.09, z + 0.55 * side], [0.1, 0.09, z + 0.55 * side], 0.065, TRACK_TIMBER, 6));
    for (let j = 0; j < 6; j++) {
      const t = (j + 0.5) / 6;
      const x = -1.2 + t * 1.3;
      // The level ropes move inward as they rise: their distance from the middle falls from 0.534
      // at t = 1/12 to 0.076 at 11/12. The upright ones are as long as the slope less 0.1 and tilt
      // by the lean, signed by side so that both nets close toward the top. Their 0.305 is half of
      // 0.55 plus the same 0.03 that shifts the level ropes outward.
      parts.push(
        boxAt(1.3, 0.035, 0.035, TRACK_ROPE, -0.55, 0.12 + t * (high - 0.18), z + side * (0.55 * (1 - t) + 0.03), {
          m: CLOTH,
        }),
        boxAt(0.035, high / Math.cos(lean) - 0.1, 0.035, TRACK_ROPE, x, high / 2, z + 0.305 * side, {
          rx: -lean * side,
          m: CLOTH,
        }),
      );
    }
  }
  // At height 0.55 the legs stand 0.36 to 0.40 from the middle, depending on how high the frame
  // is, so ties reaching 0.396 to each side serve all three heights.
  for (const x of [-1.2, 0.1]) parts.push(barBetween([x, 0.55, 0.354], [x, 0.55, 1.146], 0.045, TRACK_TIMBER, 5));
  return level >= 3 ? [...parts, ...pennantPole(0.24, high, z, FLAG, 0.7, 0.3)] : parts;
}

export function trackTower(level: number): BufferGeometry[] {
  const [x, z] = [-1.95, 1.95];
  const posts = level < 4 ? 2.45 : 2.75;
  const beam = (a: Point3, b: Point3, radius: number, color = TRACK_TIMBER) => barBetween(a, b, radius, color, 5, 0);
  const parts = [
    boxAt(0.86, 0.1, 0.86, SEAT, x, 2, z, plank),
    boxAt(0.9, 0.08, 0.9, TRACK_TIMBER, x, 1.91, z, plank),
    boxAt(0.05, 0.06, 0.3, TRACK_WOOD, x + 0.38, 2.42, 1.75, plank),
  ];
  for (const a of SIDES) {
    for (const b of SIDES) {
      const wood = jitterColor(TRACK_WOOD, 2 * a + b, 0.08);
      parts.push(drumAt(0.06, 0.07, posts, 7, wood, x + 0.32 * a, posts / 2, z + 0.32 * b, log));
    }
    // The sign of a swaps the ends, so the two passes lay crossing braces on the -x and the +z
    // side. In the last beam it picks one of the ladder's two rails.
    parts.push(
      beam([x - 0.32, 0.15, z - 0.32 * a], [x - 0.32, 1.9, z + 0.32 * a], 0.035),
      beam([x - 0.32 * a, 0.15, z + 0.32], [x + 0.32 * a, 1.9, z + 0.32], 0.035),
      beam([-1.15, 0, z + 0.15 * a], [-1.59, 2.4, z + 0.15 * a], 0.03),
    );
    for (const [y, h] of [
      [2.42, 0.06],
      [2.22, 0.05],
    ] as const) {
      // biome-ignore format: two rails
      parts.push(boxAt(0.7, h, 0.05, TRACK_WOOD, x, y, z + 0.38 * a, plank));
      // Added in one pass only, or the rail would be there twice. The +x side gets just a short
      // rail, which leaves room for the ladder.
      if (a < 0) parts.push(boxAt(0.05, h, 0.7, TRACK_WOOD, x - 0.38, y, z, plank));
    }
  }
  // The rungs follow the ladder's rails, which rise 2.4 while moving 0.44 toward -x. Dividing by
  // 8.2 puts the seventh rung at 2.4 * 7 / 8.2 = 2.05, level with the top of the deck.
  for (let k = 1; k <= 7; k++) {
    const t = k / 8.2;
    parts.push(boxAt(0.04, 0.04, 0.3, TRACK_WOOD, -1.15 - 0.44 * t, 2.4 * t, z));
  }
  if (level < 4) return [...parts, ...pennantPole(x, 2, z, FLAG, 1.7, 0.5)];
  return [
    ...parts,
    ...pyramidRoof(0.66, 0.66, 0.6, posts, STRAW, { x, z, over: 0.12, rows: 3, m: THATCH }),
    ...pennantPole(x, posts + 0.55, z, FLAG, 1, 0.45),
  ];
}

// The gate

const GATE = 2.15;

export const trackGate = (level: number): BufferGeometry[] => (level < 5 ? timberGate(level) : stoneGate());

function timberGate(level: number): BufferGeometry[] {
  const parts = [
    boxAt(0.15, 0.15, 1.62, TRACK_WOOD, GATE, 1.95, 0, log),
    boxAt(0.08, 0.42, 1.02, TRACK_TIMBER, GATE, 1.66, 0, plank),
    boxAt(0.12, 0.34, 0.92, FLAG, GATE, 1.66, 0, { m: CLOTH }),
  ];
  // The side does two jobs here: it picks the post along z, and the face of the board along x.
  for (const side of SIDES) {
    parts.push(
      drumAt(0.085, 0.095, 2.05, 7, TRACK_TIMBER, GATE, 1.025, 0.62 * side, log),
      boxAt(0.24, 0.12, 0.24, DARK_STONE, GATE, 0.06, 0.62 * side, { m: STONE }),
      barBetween([GATE, 1.55, 0.62 * side], [GATE, 1.95, 0.3 * side], 0.035, TRACK_TIMBER, 5, 0),
      // On both faces of the board.
      ...SIDES.map((tilt) => boxAt(0.03, 0.05, 0.5, TRACK_STRIPE, GATE + 0.065 * side, 1.66, 0, { rx: 0.5 * tilt })),
      ...SIDES.map((z) => boxAt(0.035, 0.09, 0.04, GOLD_COLOR, GATE + 0.068 * side, 1.56, 0.2 * z)),
    );
  }
  if (level >= 2) {
    parts.push(
      ...gableRoof(0.42, 1.55, 0.22, 2.03, SHINGLE, { x: GATE, kind: 'shingle', over: 0.08, fill: TRACK_WOOD }),
    );
  }
  if (level >= 4) parts.push(...lampPost(2.3, 0.95, 1.6), ...lampPost(2.3, -0.95, 1.6));
  return parts;
}

function stoneGate(): BufferGeometry[] {
  const stone = { m: STONE };
  const arch = Array.from({ length: 11 }, (_, k): [number, number] => {
    const t = (k * Math.PI) / 10;
    return [0.6 * Math.cos(t), 1.6 + 0.6 * Math.sin(t)];
  });
  // One closed outline: up the left edge, across, down the right, then along the arch from 0.6
  // back to -0.6. An arch listed the other way round would make the outline cross itself. The
  // edges at 0.66 reach 0.02 into the pillars, whose inner faces are at 0.64.
  const lintel = [[-0.66, 1.6], [-0.66, 2.5], [0.66, 2.5], [0.66, 1.6], ...arch] as [number, number][]; // biome-ignore format: one arch
  return [
    ...SIDES.flatMap((side) => {
      const z = 0.86 * side;
      return [
        boxAt(0.52, 0.22, 0.52, DARK_STONE, GATE, 0.11, z, stone),
        boxAt(0.44, 2.5, 0.44, TRACK_STONE, GATE, 1.25, z, stone),
        boxAt(0.54, 0.12, 0.54, DARK_STONE, GATE, 2.56, z, stone),
        ...placeParts(torchPost(0, 0, 0.5), { x: GATE, y: 2.62, z }),
        ...placeParts(signBoard(1, 0.32, FLAG, GOLD_COLOR), { x: 2.37, y: 1.35, z }),
      ];
    }),
    prismPart(lintel, 0.4, TRACK_STONE, { x: GATE, ry: RIGHT_ANGLE, m: STONE }),
    boxAt(0.46, 0.08, 1.4, DARK_STONE, GATE, 2.54, 0, stone),
    ...[-0.45, 0, 0.45].map((z) => boxAt(0.3, 0.2, 0.22, TRACK_STONE, GATE, 2.68, z, stone)),
    boxAt(0.12, 0.2, 0.16, DARK_STONE, 2.31, 2.16, 0, stone),
    boxAt(0.03, 0.28, 0.56, GOLD_COLOR, 2.355, 2.36, 0),
    boxAt(0.04, 0.24, 0.5, FLAG, 2.36, 2.36, 0),
  ];
}
