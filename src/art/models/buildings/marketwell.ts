/*
 * Builds the market's water feature from stacked octagonal drums and rings, centred on the origin.
 * The well and the fountain are separate builders that return lists of geometries, and the caller
 * decides which level gets which. Within each one, level only adds or swaps ornaments. The heights
 * are written out as numbers that follow on from one another, so a change to one tier means moving
 * everything above it.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, rodBetween, spherePrim } from '../kit';
import { GOLD_COLOR, IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { gableRoof } from './kit/roofs';
import { cylinderAt, flatNormals, type Outline, prismPart } from './kit/solids';
import {
  MARKET_BASE,
  MARKET_SPRAY,
  MARKET_STONE,
  MARKET_TILE,
  MARKET_TIMBER,
  MARKET_WATER,
  MARKET_WOOD,
} from './marketcolors';

/** Water in the middle of the market: a well, and from level 6 a fountain. Both are octagons with a side to the street. */

const { PLANK, STONE } = DETAIL_MAT;
/**
 * Half of one side's 45 degrees. A cylinder starts with a corner on an axis, and this turn brings
 * the middle of a side there instead.
 */
const TURN = Math.PI / 8;

/**
 * Here y is the middle of the drum, unlike in octagonRing: a base 0.08 high at y = 0.04 stands on
 * the ground, and the ring on it starts at 0.08. The flat normals keep the eight sides from
 * shading as one round wall.
 */
export function octagonDrum(top: number, bottom: number, height: number, color: number, y: number): BufferGeometry {
  return flatNormals(drumAt(top, bottom, height, 8, color, 0, y, 0, { ry: TURN, m: STONE }));
}

/** `y` is its underside. */
export function octagonRing(inner: number, outer: number, height: number, color: number, y: number): BufferGeometry {
  return flatNormals(cylinderAt(inner, outer, height, color, { y, seg: 8, start: TURN, m: STONE }));
}

/**
 * Callers pass a radius slightly larger than the basin's inner one, such as 0.42 in a ring of 0.4,
 * so the edge is buried in the stone and no gap shows.
 */
const waterDisc = (radius: number, color: number, y: number) =>
  drumAt(radius, radius, 0.02, 8, color, 0, y, 0, { ry: TURN });

/**
 * The posts start at 0.58 within the wall's thickness and end at 1.72, where the roof begins. The
 * crank sits at z = 0.54, just outside the post at 0.46.
 */
export function marketWell(level: number): BufferGeometry[] {
  const parts = [
    octagonDrum(0.72, 0.76, 0.08, MARKET_BASE, 0.04),
    octagonRing(0.4, 0.62, 0.5, MARKET_STONE, 0.08),
    octagonRing(0.36, 0.68, 0.08, jitterColor(MARKET_STONE, 2, 0.06), 0.58),
    waterDisc(0.42, 0x2a5a7a, 0.46),
    ...[-0.46, 0.46].map((z) => boxAt(0.11, 1.14, 0.11, MARKET_TIMBER, 0, 1.15, z, { m: PLANK })),
    drumAt(0.07, 0.07, 0.9, 7, MARKET_WOOD, 0, 1.3, 0, { rx: RIGHT_ANGLE, m: PLANK }),
    boxAt(0.04, 0.2, 0.04, IRON_COLOR, 0.08, 1.3, 0.54),
    boxAt(0.12, 0.04, 0.04, IRON_COLOR, 0.04, 1.3, 0.54),
    drumAt(0.012, 0.012, 0.4, 4, 0x6a5a40, 0, 1.08, 0),
    drumAt(0.09, 0.07, 0.14, 8, 0x7a5a3a, 0, 0.88, 0, { m: PLANK }),
    ...gableRoof(0.86, 1.04, 0.38, 1.72, MARKET_TILE, { over: 0.08, barge: MARKET_TIMBER }),
  ];
  if (level >= 3) {
    // The trough is a solid box; its water is a slab that stands 0.005 above the top, so nothing
    // has to be hollowed out.
    const trough = [
      boxAt(0.32, 0.24, 0.9, MARKET_BASE, 0, 0.12, 0, { m: STONE }),
      boxAt(0.24, 0.02, 0.82, MARKET_WATER, 0, 0.235, 0),
    ];
    parts.push(...placeParts(trough, { x: 0.82, z: 0.3, ry: -0.5 }));
  }
  return parts;
}

export function marketFountain(level: number): BufferGeometry[] {
  const parts = [
    octagonDrum(1.1, 1.16, 0.1, MARKET_BASE, 0.05),
    octagonRing(0.8, 0.98, 0.42, MARKET_STONE, 0.1),
    octagonRing(0.76, 1.03, 0.08, jitterColor(MARKET_STONE, 2, 0.06), 0.52),
    waterDisc(0.82, MARKET_WATER, 0.44),
    octagonDrum(0.3, 0.4, 0.72, jitterColor(MARKET_STONE, 3, 0.04), 0.8),
    octagonDrum(0.62, 0.26, 0.24, MARKET_STONE, 1.28),
    waterDisc(0.55, MARKET_WATER, 1.395),
    octagonDrum(0.16, 0.21, 0.62, jitterColor(MARKET_STONE, 5, 0.04), 1.7),
    octagonDrum(0.27, 0.2, 0.12, MARKET_STONE, 2.07),
  ];
  // Four falls come down on the diagonals. They start at 0.64, just outside the upper bowl's 0.62,
  // and end at 0.74, still inside the basin's 0.8.
  for (let k = 0; k < 4; k++)
    parts.push(...fallingDrops((k + 0.5) * RIGHT_ANGLE, [0.07, 0.058, 0.046], [0.64, 0.69, 0.74], [1.2, 0.94, 0.68]));
  // The extra falls take the axes between the diagonal ones, and each begins at a gold ball on the
  // column.
  if (level >= 8) {
    parts.push(
      octagonRing(0.99, 1.04, 0.05, GOLD_COLOR, 0.47),
      octagonRing(0.56, 0.65, 0.05, GOLD_COLOR, 1.38),
      ...[0, 1, 2, 3].flatMap((k) => [
        ballAt(0.09, GOLD_COLOR, 0.38 * Math.cos(k * RIGHT_ANGLE), 0.98, 0.38 * Math.sin(k * RIGHT_ANGLE)),
        ...fallingDrops(k * RIGHT_ANGLE, [0.05, 0.05, 0.05], [0.5, 0.58, 0.66], [0.92, 0.76, 0.56]),
      ]),
    );
  }
  // Both ornaments are built for a shaft that ends at 2.13, so they carry absolute heights and
  // must move with it.
  parts.push(...(level >= 10 ? orbStatue() : fountainVane()));
  return parts;
}

type Three = readonly [number, number, number];

/**
 * The three lists are read side by side: drop k has sizes[k], lies out[k] from the centre and
 * hangs at heights[k]. The stretch of 1.6 in y makes the balls look like drops.
 */
function fallingDrops(angle: number, sizes: Three, out: Three, heights: Three): BufferGeometry[] {
  return sizes.map((size, k) => {
    const radius = out[k] ?? 0;
    const at = { x: radius * Math.cos(angle), y: heights[k] ?? 0, z: radius * Math.sin(angle), sy: 1.6 };
    return coloredMesh(spherePrim(size, 6, 4), MARKET_SPRAY, at);
  });
}

/** An arrow along x, its tail notched. */
const VANE: Outline = [[-0.24, 0], [0.12, 0], [0.12, -0.05], [0.24, 0.06], [0.12, 0.17], [0.12, 0.12], [-0.24, 0.12], [-0.17, 0.06]]; // biome-ignore format: an arrow

function fountainVane(): BufferGeometry[] {
  return [
    ballAt(0.17, GOLD_COLOR, 0, 2.29, 0),
    drumAt(0.02, 0.02, 0.5, 6, GOLD_COLOR, 0, 2.55, 0),
    boxAt(0.44, 0.025, 0.025, GOLD_COLOR, 0, 2.61, 0),
    boxAt(0.025, 0.025, 0.44, GOLD_COLOR, 0, 2.61, 0),
    prismPart(VANE, 0.025, GOLD_COLOR, { y: 2.75, ry: 0.5 }),
  ];
}

/** A robed figure that lifts a shining orb toward the street. */
function orbStatue(): BufferGeometry[] {
  // The end of the raised arm. The orb and the ring around it have their own numbers, just above
  // this point, and must be moved along with it.
  const hand = [0.16, 3.03, 0] as const;
  return [
    drumAt(0.2, 0.22, 0.12, 10, GOLD_COLOR, 0, 2.19, 0),
    coneAt(0.22, 0.62, 10, MARKET_STONE, 0, 2.56, 0, { m: STONE }),
    drumAt(0.13, 0.15, 0.05, 10, 0xc89020, 0, 2.55, 0),
    ballAt(0.1, MARKET_STONE, 0, 2.91, 0, { m: STONE }),
    drumAt(0.1, 0.075, 0.05, 8, 0xf0c848, 0, 2.99, 0),
    rodBetween([0.03, 2.74, 0], hand, 0.045, MARKET_STONE, 0.03),
    ballAt(0.08, 0xf8d860, 0.17, 3.1, 0),
    rodBetween([0, 2.74, 0.03], [0.03, 2.5, 0.2], 0.045, MARKET_STONE, 0.03),
    coloredMesh(new TorusGeometry(0.1, 0.012, 4, 10), GOLD_COLOR, { x: 0.17, y: 3.1 }),
  ];
}
