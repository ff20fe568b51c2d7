/*
 * Builds a market square that fills up by level around a fixed base of ground, two stalls and some
 * goods. Further stalls replace loose wares at levels 2 and 3, the arcade replaces the fence row
 * at 4, and the fountain takes the well's place at 6. Lamps, stone pillars, bunting and the bell
 * tower follow up to level 10. Most pieces are set in plot coordinates with resting heights worked
 * out by hand, so a change in thickness has to be carried to what lies on top. The level limits
 * recur in several functions and must be changed together.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE } from '../kit';
import { GOLD_COLOR, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { mountOnFace } from './kit/place';
import { gableRoof, pyramidRoof } from './kit/roofs';
import { halfDisc, type Outline, prismPart } from './kit/solids';
import { signBoard } from './kit/walls';
import {
  MARKET_BASE,
  MARKET_BOARD,
  MARKET_CLOTH_A,
  MARKET_CLOTH_B,
  MARKET_CLOTH_C,
  MARKET_CLOTH_D,
  MARKET_COBBLE,
  MARKET_GLOW,
  MARKET_KERB,
  MARKET_PAVING,
  MARKET_PLASTER,
  MARKET_ROOF,
  MARKET_STONE,
  MARKET_STRIPE,
  MARKET_TILE,
  MARKET_TIMBER,
  MARKET_WOOD,
} from './marketcolors';
import { bunting, gourdParts, jarParts, produceHeap, stallAt } from './marketstalls';
import { marketFountain, marketWell, octagonDrum, octagonRing } from './marketwell';
import { barrel, crate, lampPost, lanternParts, sack } from './props';

/** An open square: water in its middle, stalls around it, an arcade at its back. */

const { COBBLE, PLANK, PLASTER, STONE, THATCH } = DETAIL_MAT;

/** The cobbles' surface. */
const GROUND = 0.08;
/** The plaza's, on which the well and the fountain stand. */
const FOUNTAIN_LIFT = 0.11;

const ARCADE_X = -1.8;
const ARCADE_WIDTH = 0.96;
/**
 * Set apart from the width: half of that would put the front row at -1.32, while the posts stand
 * at -1.28.
 */
const ARCADE_FRONT = -1.28;
const ARCADE_END_Z = 1.62;
/** Leaves the back corner to barrels, or to the bell tower. */
const arcadeStartZ = (level: number): number => (level >= 10 ? -1.06 : -1.36);

/**
 * The tower's base is 0.9 wide, so it reaches z = -1.41. The arcade's floor begins 0.15 before its
 * first post: at -1.21 with the shorter arcade, but at -1.51 with the longer one, which would run
 * into the tower.
 */
const TOWER_X = -1.86;
const TOWER_Z = -1.86;

export function marketGeometry(level: number): BufferGeometry[] {
  // The well or fountain is modelled from its own zero and lifted onto the plaza. The small
  // crate's 0.42 is the ground's 0.08 plus the 0.34 of the crate beneath it.
  const parts = [
    ...marketGround(),
    ...placeParts(level >= 6 ? marketFountain(level) : marketWell(level), { y: FOUNTAIN_LIFT }),
    ...stallAt(-0.4, -1.72, MARKET_CLOTH_A, 'fruit'),
    ...stallAt(-0.4, 1.72, MARKET_CLOTH_B, 'pots'),
    ...crate(0.62, -2.05, 0.34, { y: GROUND, ry: 0.3 }),
    ...crate(0.6, -2.05, 0.24, { y: 0.42, ry: 0.9 }),
    ...barrel(0.66, 2.05, { r: 0.2, h: 0.48, y: GROUND }),
  ];
  if (level >= 2) parts.push(...stallAt(1.56, 1.56, MARKET_CLOTH_C, 'cloth'));
  else
    parts.push(
      ...crate(1.75, 1.7, 0.38, { y: GROUND, ry: 0.5 }), //
      ...sack(1.45, 1.95, { y: GROUND, s: 0.9 }),
    );
  if (level >= 3) parts.push(...stallAt(1.56, -1.56, MARKET_CLOTH_D, 'bread'));
  else
    parts.push(
      ...gourdParts(1.7, GROUND, -1.7, 1.4),
      ...gourdParts(1.95, GROUND, -1.45, 1.2),
      ...crate(1.5, -1.95, 0.32, { y: GROUND, ry: 0.2 }),
    );
  parts.push(...(level >= 4 ? marketArcade(level) : openStallRow()));
  // These goods fill the back corner beside the arcade and have to leave at level 10, when the
  // bell tower takes the spot.
  if (level >= 4 && level < 10) {
    parts.push(
      ...barrel(-1.95, -1.75, { r: 0.2, h: 0.48, y: GROUND }),
      ...barrel(-1.62, -2.05, { r: 0.18, h: 0.44, y: GROUND }),
      ...crate(-2, -2.1, 0.34, { y: GROUND, ry: 0.4 }),
    );
  }
  for (const side of [-1, 1]) {
    if (level >= 6) parts.push(...placeParts(lampPost(2.2, 0.68 * side, 1.75, MARKET_GLOW), { y: GROUND }));
    // Hangs from the lamp posts to the fountain, and so needs both; they are there because its
    // level of 9 lies above their 6.
    if (level >= 9) parts.push(...bunting([2.2, 1.82, 0.68 * side], [0.24, 2.2, 0.1 * side], 0.1, 8));
  }
  if (level >= 10) parts.push(...placeParts(bellTower(), { x: TOWER_X, z: TOWER_Z }));
  return parts;
}

/** On the well's ridge, the fountain's cap, and at last on the bell tower. */
export function marketRoofPoint(level: number): Point3 {
  // The limits 10 and 6 repeat those in marketGeometry, since they choose between the same three
  // structures. The heights are fixed numbers and do not follow when a model changes.
  if (level >= 10) return [TOWER_X, 3.45, TOWER_Z];
  return [0, level >= 6 ? 2.22 : 2.12, 0];
}

function marketGround(): BufferGeometry[] {
  // The plaza lies on the cobbles from 0.08 to 0.11, which is where FOUNTAIN_LIFT comes from. The
  // paving toward the front ends at 0.105, a little lower, so its surface does not flicker where
  // it meets the plaza.
  const parts = [
    boxAt(4.84, 0.08, 4.84, MARKET_COBBLE, 0, 0.04, 0, { m: COBBLE }),
    octagonDrum(1.42, 1.42, 0.03, MARKET_PAVING, 0.095),
    octagonRing(1.42, 1.56, 0.035, jitterColor(MARKET_KERB, 1, 0.05), 0.08),
    boxAt(1, 0.025, 1, MARKET_PAVING, 1.82, 0.0925, 0, { m: STONE }),
  ];
  for (const side of [-1, 1]) {
    for (let n = 0; n < 4; n++) {
      // Four stones of 1.2 at a pitch of 1.23, from -1.85 to 1.84, leave joints of 0.03. The two
      // directions overlap at the corners, and their tops differ, 0.14 against 0.13, to keep them
      // from sharing a surface.
      const along = 1.23 * n - 1.85;
      parts.push(
        boxAt(0.2, 0.14, 1.2, jitterColor(MARKET_KERB, 5 * n + side, 0.06), 2.4 * side, 0.07, along, { m: STONE }),
        boxAt(1.2, 0.13, 0.2, jitterColor(MARKET_KERB, 3 * n + side, 0.06), along, 0.065, 2.4 * side, { m: STONE }),
      );
    }
  }
  return parts;
}

// The back edge

/** What stands there before the arcade: a fence, a handcart and the day's delivery. */
function openStallRow(): BufferGeometry[] {
  // Six posts from z = -2.05 to 2.05; the rails of 4.2 end just past the outer ones.
  const parts = [0, 1, 2, 3, 4, 5].map((k) =>
    boxAt(0.08, 0.6, 0.08, MARKET_TIMBER, -2.25, 0.3, 0.82 * k - 2.05, { m: PLANK }),
  );
  for (const y of [0.32, 0.56]) parts.push(boxAt(0.05, 0.08, 4.2, MARKET_WOOD, -2.25, y, 0, { m: PLANK }));
  // The turn points the cart's handles toward +z, along the fence.
  parts.push(
    ...placeParts(gourdCart(), { x: -1.6, y: GROUND, z: -0.3, ry: -RIGHT_ANGLE }),
    boxAt(0.62, 0.38, 0.42, 0xd8b860, -1.85, GROUND + 0.19, 1.4, { ry: 0.2, m: THATCH }),
    ...barrel(-1.95, -1.2, { r: 0.2, h: 0.48, y: GROUND }),
    ...sack(-1.95, -1.66, { s: 0.85, y: GROUND }),
    ...sack(-1.62, -1.92, { s: 0.8, y: GROUND, color: 0xd8c098 }),
  );
  return parts;
}

/** Its handles reach out along +x. */
function gourdCart(): BufferGeometry[] {
  // The wheels measure 0.28 + 0.04 = 0.32 to their outer edge and are centred at that height, so
  // they touch zero, as do the two legs near the handles. The gourds rest at 0.455, the top of the
  // 0.07 thick floor.
  const parts = [
    boxAt(0.95, 0.07, 0.62, MARKET_WOOD, 0, 0.42, 0, { m: PLANK }),
    boxAt(0.05, 0.18, 0.62, MARKET_WOOD, -0.45, 0.53, 0, { m: PLANK }),
    drumAt(0.035, 0.035, 0.82, 6, IRON_COLOR, 0, 0.32, 0, { rx: RIGHT_ANGLE }),
    ...gourdParts(-0.25, 0.455, -0.08, 1.2),
    ...gourdParts(0.05, 0.455, 0.12, 1.1),
    ...gourdParts(0.28, 0.455, -0.1, 1, 0xe8c040),
  ];
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.95, 0.18, 0.05, MARKET_WOOD, 0, 0.53, 0.29 * side, { m: PLANK }),
      boxAt(0.07, 0.4, 0.05, MARKET_TIMBER, 0.42, 0.2, 0.22 * side, { m: PLANK }),
      boxAt(0.75, 0.05, 0.05, MARKET_WOOD, 0.8, 0.4, 0.24 * side, { m: PLANK }),
      coloredMesh(new TorusGeometry(0.28, 0.04, 5, 14), MARKET_TIMBER, { y: 0.32, z: 0.38 * side }),
      boxAt(0.04, 0.52, 0.03, 0x6a4a2a, 0, 0.32, 0.38 * side, { rz: 0.5 }),
      boxAt(0.04, 0.52, 0.03, 0x6a4a2a, 0, 0.32, 0.38 * side, { rz: 0.5 + RIGHT_ANGLE }),
    );
  }
  return parts;
}

/** Three roofed bays; of timber first, of stone from level 8. */
function marketArcade(level: number): BufferGeometry[] {
  // Start and end fix the length, and three equal bays divide it. That is 2.98 with bays of 0.99
  // up to level 9, and 2.68 with bays of 0.89 once the bell tower needs the corner.
  const start = arcadeStartZ(level);
  const length = ARCADE_END_Z - start;
  const middle = (start + ARCADE_END_Z) / 2;
  const bay = length / 3;
  const back = ARCADE_X - ARCADE_WIDTH / 2;
  const parts = [
    boxAt(1.36, 0.1, length + 0.3, MARKET_BASE, ARCADE_X, 0.1, middle, { m: STONE }),
    ...gableRoof(1.1, length, 0.4, 1.78, MARKET_ROOF, {
      x: ARCADE_X,
      z: middle,
      over: 0.12,
      fill: MARKET_PLASTER,
      barge: MARKET_TIMBER,
    }),
  ];
  for (const x of [back, ARCADE_FRONT]) {
    for (let k = 0; k < 4; k++) {
      const z = start + k * bay;
      parts.push(...(level >= 8 ? stonePillar(x, z, k) : timberPost(x, z, k)));
      // Braces belong to the front row of timber posts; stone pillars and the back row go without.
      if (level >= 8 || x === back) continue;
      for (const toward of [-1, 1]) {
        // The outer posts have a neighbour on one side, so the brace that would point out of the
        // arcade is left out.
        if (k + toward < 0 || k + toward > 3) continue;
        // Half the brace is 0.21 long and leans by 0.75, which moves its ends 0.143 sideways. The
        // same shift puts the lower end on the post, while the upper one meets the beam at 1.62.
        parts.push(
          boxAt(0.07, 0.42, 0.07, MARKET_TIMBER, x, 1.47, z + 0.143 * toward, { rx: 0.75 * toward, m: PLANK }),
        );
      }
    }
    parts.push(boxAt(0.18, 0.16, length + 0.24, MARKET_TIMBER, x, 1.7, middle, { m: PLANK }));
  }
  parts.push(...arcadeShop(start, length, middle));
  if (level >= 6) {
    for (let k = 0; k < 3; k++)
      parts.push(
        ...lanternParts(-1.26, 1.2, start + (k + 0.5) * bay, MARKET_GLOW, 1.15),
        lanternHook(start + (k + 0.5) * bay),
      );
  }
  if (level >= 8) parts.push(...clockGable(middle));
  if (level >= 10) {
    // Banners hang in the two outer bays, at 0.5 and 2.5, and leave the middle one free below the
    // clock.
    const banner = (color: number, k: number) =>
      placeParts(signBoard(0.8, 0.32, color, GOLD_COLOR), { x: -1.18, y: 1.26, z: start + k * bay });
    parts.push(...banner(MARKET_CLOTH_A, 0.5), ...banner(MARKET_CLOTH_B, 2.5));
  }
  return parts;
}

/** Holds a lantern under the front beam. */
const lanternHook = (z: number) => drumAt(0.012, 0.012, 0.1, 4, IRON_COLOR, -1.26, 1.64, z);

function timberPost(x: number, z: number, k: number): BufferGeometry[] {
  // Foot and post climb from the floor at 0.15 to 1.62, the underside of the beam. The stone
  // pillar ends at the same height, so beam and roof stay put when one replaces the other.
  return [
    boxAt(0.24, 0.14, 0.24, MARKET_BASE, x, 0.22, z, { m: STONE }),
    boxAt(0.15, 1.33, 0.15, jitterColor(MARKET_TIMBER, k + x, 0.06), x, 0.955, z, { m: PLANK }),
  ];
}

function stonePillar(x: number, z: number, k: number): BufferGeometry[] {
  // One colour for all three blocks makes them read as a single pillar. Adding x to the index
  // gives the front and back rows different shades.
  const stone = jitterColor(MARKET_STONE, k + x, 0.05);
  return [
    boxAt(0.28, 0.16, 0.28, stone, x, 0.23, z, { m: STONE }),
    boxAt(0.22, 1.22, 0.22, stone, x, 0.92, z, { m: STONE }),
    boxAt(0.3, 0.1, 0.3, stone, x, 1.57, z, { m: STONE }),
  ];
}

/** Back wall, shelf and counter with all that lies and hangs there. */
function arcadeShop(start: number, length: number, middle: number): BufferGeometry[] {
  const parts = [
    boxAt(0.06, 1.1, length - 0.1, shadeColor(MARKET_WOOD, 0.9), -2.3, 0.7, middle, { m: PLANK }),
    boxAt(0.22, 0.04, length - 0.4, MARKET_BOARD, -2.15, 0.42, middle, { m: PLANK }),
    boxAt(0.4, 0.5, length - 0.6, MARKET_WOOD, -1.48, 0.4, middle, { m: PLANK }),
    boxAt(0.48, 0.05, length - 0.5, MARKET_BOARD, -1.48, 0.675, middle, { m: PLANK }),
    boxAt(0.02, 0.5, 0.8, 0x8a2a3a, -2.26, 0.95, middle, { m: DETAIL_MAT.CLOTH }),
    boxAt(0.03, 0.3, 0.6, MARKET_CLOTH_C, -2.258, 0.95, middle, { m: DETAIL_MAT.CLOTH }),
  ];
  // Spreads count things evenly between two margins. Four jars with a margin of 0.5 on the longer
  // arcade stand at -0.86, -0.2, 0.46 and 1.12. A count of 1 would divide by zero.
  const along = (k: number, count: number, margin: number) =>
    start + margin + ((length - 2 * margin) * k) / (count - 1);
  // Five places with the middle one skipped, because the cloth hangs there. The outer two strings
  // are pale and the inner two red.
  for (const k of [0, 1, 3, 4]) {
    const color = k % 4 ? 0xd83a2a : 0xf0e8d0;
    for (const y of [1.3, 1.2, 1.1]) parts.push(ballAt(0.055, color, -2.22, y - 0.08, along(k, 5, 0.4), { sy: 1.3 }));
  }
  // The jars' 0.44 is the top of the shelf, and the 0.7 of the heaps below is the top of the
  // counter.
  [0xc0683a, MARKET_CLOTH_B, 0xd8a040, 0x3a5a9a].forEach((color, k) => {
    parts.push(...jarParts(-2.15, 0.44, along(k, 4, 0.5), color));
  });
  [0xe8c860, 0xd8342a, 0x7ab040, 0xf08a20].forEach((color, k) => {
    parts.push(...produceHeap(-1.46, 0.7, along(k, 4, 0.55), color, 0.17));
  });
  parts.push(
    ...sack(-1.1, start + 0.3, { s: 0.85, y: 0.15 }),
    ...sack(-1.08, start + 0.66, { s: 0.75, y: 0.15, color: 0xd8c098 }),
  );
  return parts;
}

function clockGable(z: number): BufferGeometry[] {
  // Turns a hand about the clock's centre: the bar is tilted and its middle moved half its length
  // the same way, which leaves the inner end on the pivot. Zero points straight up, and a negative
  // turn leans toward -z, to the right for someone in front.
  const hand = (length: number, turn: number) =>
    boxAt(
      0.015,
      length,
      0.02,
      0x2a2a30,
      -1.055,
      1.98 + 0.5 * length * Math.cos(turn),
      z + 0.5 * length * Math.sin(turn),
      {
        rx: turn,
      },
    );
  return [
    ...gableRoof(0.82, 0.72, 0.5, 1.78, MARKET_ROOF, {
      ridgeX: true,
      x: -1.46,
      z,
      over: 0.14,
      fill: MARKET_PLASTER,
      barge: MARKET_TIMBER,
    }),
    drumAt(0.17, 0.17, 0.04, 16, MARKET_STRIPE, -1.08, 1.98, z, { rz: RIGHT_ANGLE }),
    coloredMesh(new TorusGeometry(0.17, 0.025, 5, 16).rotateY(RIGHT_ANGLE), GOLD_COLOR, { x: -1.07, y: 1.98, z }),
    hand(0.12, 0),
    hand(0.09, -1.05),
  ];
}

// The bell tower

const VANE: Outline = [[-0.22, 0], [0.1, 0], [0.1, -0.05], [0.22, 0.06], [0.1, 0.17], [0.1, 0.12], [-0.22, 0.12]]; // biome-ignore format: an arrow

function bellTower(): BufferGeometry[] {
  // Modelled around its own axis with y from the plot's zero. The storeys rest on each other: the
  // shaft ends at 1.83, the timber band at 1.93 and the upper room at 2.83, where the roof begins.
  // The half disc has half the door's width as its radius and closes it as an arch.
  const parts = [
    boxAt(0.9, 0.16, 0.9, MARKET_BASE, 0, 0.08, 0, { m: STONE }),
    boxAt(0.78, 1.75, 0.78, MARKET_STONE, 0, 0.955, 0, { m: STONE }),
    boxAt(0.06, 0.62, 0.38, 0x6a3a1e, 0.39, 0.47, 0, { m: PLANK }),
    halfDisc(0.19, 0.06, 0x6a3a1e, { x: 0.39, y: 0.78, m: PLANK }),
    boxAt(0.03, 0.36, 0.16, 0x2a2a34, 0.39, 1.3, 0),
    boxAt(0.12, 0.06, 0.28, MARKET_BASE, 0.42, 1.1, 0, { m: STONE }),
    boxAt(0.96, 0.1, 0.96, MARKET_TIMBER, 0, 1.88, 0, { m: PLANK }),
    boxAt(0.9, 0.9, 0.9, MARKET_PLASTER, 0, 2.38, 0, { m: PLASTER }),
    ...pyramidRoof(0.9, 0.9, 1, 2.83, MARKET_TILE, { over: 0.11, rows: 4 }),
  ];
  for (const x of [-1, 1]) {
    for (const z of [-1, 1]) {
      // The index takes the values -3, -1, 1 and 3, a separate shade for each corner.
      const stone = jitterColor(MARKET_BASE, 2 * x + z, 0.05);
      parts.push(
        boxAt(0.14, 1.75, 0.14, stone, 0.36 * x, 0.955, 0.36 * z, { m: STONE }),
        boxAt(0.1, 0.9, 0.1, MARKET_TIMBER, 0.42 * x, 2.38, 0.42 * z, { m: PLANK }),
      );
    }
  }
  for (const side of ['f', 'r', 'b', 'l'] as const) {
    // Modelled once, facing outward around its own middle, and then mounted on all four walls. The
    // distance of 0.455 lies just beyond the wall at 0.45, so the thin pane still shows.
    const opening = [
      boxAt(0.03, 0.42, 0.3, 0xf2cf86, 0, 0, 0),
      boxAt(0.05, 0.04, 0.3, MARKET_TIMBER, 0, 0, 0, { m: PLANK }),
      ...[-0.22, 0.22].map((z) => boxAt(0.05, 0.44, 0.13, MARKET_CLOTH_B, 0, 0, z, { m: PLANK })),
    ];
    parts.push(...mountOnFace(opening, side, 0.455, 0, 2.38));
  }
  // The ball and the rod start near the roof's peak at 3.83 and carry the vane. The flag begins at
  // x = 0.42, right beside its pole, and its stripe is thicker than the cloth so that it shows on
  // both sides.
  parts.push(
    ballAt(0.07, GOLD_COLOR, 0, 3.85, 0),
    drumAt(0.018, 0.018, 0.62, 6, GOLD_COLOR, 0, 4.1, 0),
    boxAt(0.36, 0.022, 0.022, GOLD_COLOR, 0, 4.19, 0),
    boxAt(0.022, 0.022, 0.36, GOLD_COLOR, 0, 4.19, 0),
    prismPart(VANE, 0.022, GOLD_COLOR, { y: 4.33, ry: -0.6 }),
    drumAt(0.02, 0.02, 1, 6, IRON_COLOR, 0.4, 3.23, -0.4),
    boxAt(0.5, 0.32, 0.025, MARKET_CLOTH_A, 0.67, 3.55, -0.4, { m: DETAIL_MAT.CLOTH }),
    boxAt(0.5, 0.1, 0.035, MARKET_CLOTH_C, 0.67, 3.55, -0.4, { m: DETAIL_MAT.CLOTH }),
  );
  return parts;
}
