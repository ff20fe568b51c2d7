/*
 * Makes ruins as geometry out of simple solids. Each builder fills a list of parts, adds the
 * repeated or scattered ones in loops, and hands the list to joinParts for a single geometry.
 * Scatter, where there is some, comes from a generator that the builder seeds with a fixed number,
 * so a prop keeps its shape from call to call; adding, dropping or moving one draw changes the
 * scatter after it in that builder. Groups that tilt as one go through placeParts before they meet
 * the parts that stay level. The table at the end pairs the builders with weights and size ranges.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../core/math';
import { type Random, seededRandom } from '../../core/rand';
import { hash2, hornPart, rockLump, spikeCone, torusArc } from './bosses/bosskit';
import { tubeThrough } from './bosses/tubes';
import { ballAt, boxAt, coneAt, drumAt } from './buildings/kit/forms';
import { DETAIL_MAT } from './detail';
import {
  hexLighten,
  hexMix,
  hexScale,
  joinParts,
  lerpPoint,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
} from './kit';
import { unitVec } from './points';

/** Ruins of a land where time stands still. */

const { MARBLE, SOIL, STONE } = DETAIL_MAT;

const FRAME = 0xb08a4a;
const SAND = 0xe6cf94;
const DIAL = 0xcfc6b0;
const MARK = 0x6a5c48;
const BONE = 0xe4dcc6;
const DRUM = 0xd8d2c4;
const PLINTH = 0xbab2a2;
const OBELISK = 0x4e4c5a;
/**
 * The first colour goes to the small beads and the even glyph rows, the second to the large beads
 * and the odd rows.
 */
const GLYPHS = [0x8fe0ff, 0xffd98a] as const;

/** A soft mound: how wide, high and deep, and where. */
const mound = (sx: number, sy: number, sz: number, color: number, x: number, y: number, z: number): BufferGeometry =>
  ballAt(1, color, x, y, z, { sx, sy, sz, m: SOIL });

/**
 * The quarter turn about x lays the ring level. `at` is spread last, so it can replace both the
 * height and that turn.
 */
const flatRing = (radius: number, tube: number, color: number, y: number, at: Placement = {}): BufferGeometry =>
  torusArc(radius, tube, color, { y, rx: RIGHT_ANGLE, ...at });

/**
 * Takes two draws. Each sideways part stays within 0.5 of zero against 1 upward, so the lean is at
 * most about 35 degrees; the result is not of unit length.
 */
const leaning = (random: Random): Point3 => [random() - 0.5, 1, random() - 0.5];

/** Broken, and still running. */
export function hourglassGeometry(): BufferGeometry {
  const random = seededRandom(3);
  const parts: Parts = [
    drumAt(1.7, 1.85, 0.4, 16, FRAME, 0, 0.1, 0, { m: STONE }),
    drumAt(1.55, 1.7, 0.25, 16, hexScale(FRAME, 0.8), 0, 0.42, 0),
    drumAt(1.7, 1.6, 0.4, 16, FRAME, 0, 6.4, 0, { m: STONE }),
    drumAt(1.5, 1.55, 0.2, 16, hexScale(FRAME, 0.8), 0, 6.2, 0),
    flatRing(0.32, 0.06, 0xd8eef4, 3.3),
    flatRing(1.15, 0.05, 0xd8eef4, 5.85),
    flatRing(1.15, 0.05, 0xd8eef4, 0.75),
    coneAt(1, 1.6, 18, SAND, 0, 5, 0, { rx: Math.PI }),
    drumAt(0.07, 0.07, 1.5, 6, hexLighten(SAND, 0.1), 0, 2.7, 0),
    coneAt(1.25, 1, 20, hexScale(SAND, 0.92), 0, 1, 0),
    mound(1.6, 0.25, 1, SAND, 2, 0, -0.8),
  ];
  // Four posts on a circle of 1.4, turned by 0.4. Number 1 is the broken one: a stump of 2.2 stays
  // upright, and a piece of 2.6 lies beside it at height 0.15, which is its thicker radius, so it
  // rests on the ground.
  for (let k = 0; k < 4; k++) {
    const angle = (k / 4) * TAU + 0.4;
    const [x, z] = [1.4 * Math.cos(angle), 1.4 * Math.sin(angle)];
    if (k !== 1) parts.push(drumAt(0.13, 0.15, 6, 8, hexScale(FRAME, 0.9), x, 3.2, z));
    else {
      parts.push(
        drumAt(0.13, 0.15, 2.2, 8, hexScale(FRAME, 0.9), x, 1.5, z),
        drumAt(0.13, 0.15, 2.6, 8, hexScale(FRAME, 0.75), x + 1.4, 0.15, z + 0.6, { rz: RIGHT_ANGLE, ry: 0.7 }),
      );
    }
  }
  // Splinters start 1.9 to 3.5 from the middle, just outside the base with its radius of 1.85.
  for (let k = 0; k < 9; k++) {
    const angle = TAU * random();
    const away = 1.9 + 1.6 * random();
    const foot: Point3 = [away * Math.cos(angle), 0, away * Math.sin(angle)];
    parts.push(hornPart(foot, leaning(random), 0.4 + 0.6 * random(), 0.12, 0xc8e4ee, 0xf4fcff, 4));
  }
  for (let k = 0; k < 22; k++) {
    const y = 1.2 + 3.6 * random();
    // Grains keep closer to the axis the higher they are: at y = 1.2 they stray up to about 0.3,
    // at y = 4.8 only to about 0.16.
    const away = 0.1 + 0.25 * random() * (1 - y / 6.2);
    const angle = TAU * random();
    parts.push(ballAt(0.05 + 0.02 * random(), SAND, away * Math.cos(angle), y, away * Math.sin(angle)));
  }
  return joinParts(parts);
}

export function ruinSundialGeometry(): BufferGeometry {
  const random = seededRandom(7);
  const parts: Parts = [
    drumAt(3.2, 3.35, 0.55, 40, DIAL, 0, 0, 0, { m: MARBLE }),
    drumAt(2.9, 2.9, 0.06, 40, hexLighten(DIAL, 0.12), 0, 0.3, 0, { m: MARBLE }),
    flatRing(2.6, 0.04, MARK, 0.33),
    flatRing(1.6, 0.04, MARK, 0.33),
    coneAt(1.6, 2.2, 3, FRAME, 0.4, 1.35, 0, { sx: 1, sy: 1, sz: 0.08 }),
    boxAt(0.5, 0.06, 0.4, hexScale(FRAME, 0.7), 2.6, 0.3, 1.2, { ry: 0.6 }),
  ];
  for (let k = 0; k < 12; k++) {
    const angle = (k / 12) * TAU;
    const [x, z] = [2.2 * Math.cos(angle), 2.2 * Math.sin(angle)];
    // A mark is long in z, and this turn points that side away from the middle: at angle 0 it is a
    // quarter turn, which swings z onto x. Every third mark is the longer one in the frame's
    // colour.
    const turn = { ry: RIGHT_ANGLE - angle };
    parts.push(
      k % 3 ? boxAt(0.08, 0.05, 0.5, MARK, x, 0.34, z, turn) : boxAt(0.14, 0.05, 0.9, FRAME, x, 0.34, z, turn),
    );
  }
  // Blades are rooted 3.1 to 3.5 out, around the rim. They are pushed before the tilt below, so
  // they lean with the dial.
  for (let k = 0; k < 10; k++) {
    const angle = (k / 10) * TAU;
    const away = 3.1 + 0.4 * random();
    const foot: Point3 = [away * Math.cos(angle), 0, away * Math.sin(angle)];
    parts.push(spikeCone(foot, leaning(random), 0.06, 0.4 + 0.3 * random(), 0x8a9a5a, 3));
  }
  parts.push(mound(2.6, 0.4, 1.2, SAND, -1.2, -0.1, 2.6));
  // Tilts everything pushed so far, sand and blades included. The turn about x lifts the rim at z
  // = -3.2 by about 1 and lowers the opposite one as much. The two rocks must be pushed after
  // this, or they would tilt along and no longer sit under the raised side.
  placeParts(parts, { rx: 0.32, rz: 0.12, y: 0.15 });
  // Its lower edge has sunk in; what holds up the other one can be seen.
  parts.push(rockLump([0.3, 0.25, -2.3], 0.9, 0x9a9284, { sy: 0.7 }), rockLump([2.2, 0.2, -1.4], 0.6, 0x8f887a));
  return joinParts(parts);
}

/** Rocks that forgot to fall. */
export function floatersGeometry(): BufferGeometry {
  const random = seededRandom(11);
  const parts: Parts = [drumAt(2.8, 3, 0.06, 24, 0x6a6052, 0, 0.03, 0, { m: SOIL })];
  for (let k = 0; k < 14; k++) {
    // The shift of up to 0.2 is less than half the step of about 0.45 between neighbours, so the
    // ring stays evenly filled without two rocks trading places.
    const angle = (k / 14) * TAU + 0.2 * random();
    const away = 2.9 + 0.5 * random();
    const spot: Point3 = [away * Math.cos(angle), 0.15, away * Math.sin(angle)];
    parts.push(rockLump(spot, 0.35 + 0.35 * random(), 0x8a8070, { sy: 0.55, ry: 3 * random() }));
  }
  for (const [x, y, z, size] of [
    [0, 3.4, 0, 1.4],
    [1.4, 5.6, 0.6, 0.8],
    [-1.2, 4.6, -0.8, 0.95],
    [0.4, 7.2, -1.1, 0.5],
    [-0.6, 2.2, 1.3, 0.6],
  ] as const) {
    const shape = { sx: 1.1, sy: 0.75, sz: 1, rx: random(), rz: random() };
    parts.push(rockLump([x, y, z], size, 0x8a8070, shape, 0, 0.12, 0x6a5a40));
    for (let k = 0; k < 4; k++) {
      const [dx, dz] = [size * (2 * random() - 1), size * (2 * random() - 1)];
      // Crumbs hang 0.9 to 1.8 sizes below the rock's middle: for the largest, at 3.4 with size
      // 1.4, between 2.14 and 0.88. One that would come to 0.2 or lower is left out.
      const under = y - size * (0.9 + 0.9 * random());
      if (under > 0.2) parts.push(rockLump([x + dx, under, z + dz], 0.08 + 0.08 * random(), 0x6a5a48));
    }
  }
  return joinParts(parts);
}

/**
 * Returns a colour function for one bone. The mix swings between 0.2 and 1, and `rings` counts
 * radians, not bands: 30 gives not quite five bands over a u from 0 to 1, and the horns' 60 give
 * twice as many.
 */
const banded = (rings: number) => (u: number) => hexMix(hexScale(BONE, 0.85), BONE, 0.6 + 0.4 * Math.sin(rings * u));

/** What is left of a giant horned beast. */
export function beastBonesGeometry(): BufferGeometry {
  const bone = (points: readonly Point3[], radius: (u: number) => number, segments = 12, rings = 30): BufferGeometry =>
    tubeThrough(points, radius, banded(rings), segments, 6);
  const parts: Parts = [
    bone([[-4.2, -0.3, 0], [-2.6, 1.3, 0.2], [-0.6, 2.1, 0], [1.4, 2, -0.2], [3, 1.2, 0]], () => 0.2, 20), // biome-ignore format: curve
    bone([[-2.8, -0.2, 1.4], [-2.2, 0.6, 1.9], [-1.6, 0.1, 2.3]], () => 0.16, 8), // biome-ignore format: curve
    ballAt(1, BONE, 3.7, 0.6, 0, { sx: 1.2, sy: 0.9, sz: 0.95 }),
    ballAt(1, BONE, 4.55, 0.2, 0, { sx: 0.85, sy: 0.42, sz: 0.5 }),
    ballAt(1, BONE, -3.6, 0.1, 0, { sx: 0.8, sy: 0.5, sz: 1.1 }),
    mound(5, 0.35, 2.8, 0xcfc3a2, 0, -0.12, 0),
  ];
  // Dividing by 11, the last k, brings the sine back to zero at both ends, so the spikes start and
  // finish at 1.4 and rise to about 2.2 between.
  for (let k = 0; k < 12; k++) {
    const y = 1.4 + 0.8 * Math.sin((Math.PI * k) / 11);
    parts.push(spikeCone([-3.2 + 0.55 * k, y, 0], [0, 1, 0], 0.12, 0.45, BONE, 5));
  }
  for (const side of SIDES) {
    for (let k = 0; k < 8; k++) {
      const x = -2.2 + 0.6 * k;
      const h = 1.9 + 0.25 * Math.sin((Math.PI * k) / 7);
      // The cage is widest in the middle: ribs 3 and 4 reach 1.84 to the side, ribs 0 and 7 only
      // 1.48. The sign of `side` mirrors the rib.
      const out = side * (1.9 - 0.12 * Math.abs(k - 3.5));
      // From beside the spine up and outward, then down and slightly in again; the last point lies
      // at -0.3, so the tip ends below ground.
      const rib: Point3[] = [[x, h, 0.1 * side], [x + 0.1, h + 0.3, 0.7 * out], [x + 0.2, h - 0.6, out], [x + 0.25, -0.3, 0.85 * out]]; // biome-ignore format: curve
      parts.push(bone(rib, (u) => 0.13 - 0.05 * u, 9));
    }
    // Written for one side only; z is multiplied by `side` below to mirror it.
    const horn: Point3[] = [[4.5, 0.4, 0.45], [5.4, 0.2, 0.9], [6.4, 0.9, 1.3], [6.8, 2.4, 1], [6.3, 3.6, 0.4]]; // biome-ignore format: curve
    parts.push(
      bone(horn.map(([x, y, z]): Point3 => [x, y, side * z]), (u) => 0.28 - 0.22 * u, 16, 60), // biome-ignore format: line
      ballAt(0.22, 0x2a241c, 4.4, 0.92, 0.52 * side),
    );
  }
  return joinParts(parts);
}

/**
 * Stripes wind around the limb because u shifts the cosine. The factor on the angle there has to
 * stay a whole number, or the stripes would not meet after a full turn. The hash adds a blocky
 * tone that changes in steps along and around.
 */
const petrified = (u: number, angle: number): number =>
  hexMix(
    0xa8a29a,
    0xe0dcd4,
    0.5 + 0.3 * Math.cos(3 * angle + 9 * u) + 0.2 * hash2(Math.floor(12 * u), Math.floor(2 * angle)),
  );

/**
 * Makes one limb and, while `depth` is above zero, two more that grow from its end with 0.6 of its
 * length and radius. Depth 1 therefore gives three tubes. `way` should have unit length, since
 * `length` is multiplied straight into it.
 */
function stoneBranch(random: Random, from: Point3, way: Point3, length: number, radius: number, depth: number): Parts {
  const end: Point3 = [from[0] + length * way[0], from[1] + length * way[1], from[2] + length * way[2]];
  const [x, y, z] = lerpPoint(from, end, 0.5);
  // Raising the middle by 0.25 and pushing it up to 0.2 aside bends the limb, which would
  // otherwise be a straight stick.
  const middle: Point3 = [x + 0.4 * (random() - 0.5), y + 0.25, z + 0.4 * (random() - 0.5)];
  const limb = tubeThrough([from, middle, end], (u) => radius * (1 - 0.75 * u), petrified, 7, 6);
  if (!depth) return [limb];
  const twigs = [0, 1].flatMap(() => {
    const angle = TAU * random();
    // Keeps 0.6 of the parent's direction, adds a sideways push of 0.5 and some lift, then scales
    // back to unit length so that the twig gets the length asked for.
    const turned = unitVec([
      0.6 * way[0] + 0.5 * Math.cos(angle),
      0.6 * way[1] + 0.35,
      0.6 * way[2] + 0.5 * Math.sin(angle),
    ]);
    return stoneBranch(random, end, turned, 0.6 * length, 0.6 * radius, depth - 1);
  });
  return [limb, ...twigs];
}

export function stoneTreeGeometry(): BufferGeometry {
  const random = seededRandom(19);
  const trunk: Point3[] = [[0, -0.2, 0], [0.2, 1.6, 0.1], [-0.2, 3.2, -0.15], [0.25, 4.8, 0.1], [0.1, 6, 0]]; // biome-ignore format: curve
  const parts: Parts = [tubeThrough(trunk, (u) => 0.62 - 0.45 * u, petrified, 16, 9)];
  for (let k = 0; k < 5; k++) {
    const y = 2.6 + 0.7 * k;
    const angle = (k / 5) * TAU + random();
    // Already of unit length, as 0.8² + 0.6² = 1.
    const way: Point3 = [0.8 * Math.cos(angle), 0.6, 0.8 * Math.sin(angle)];
    // The trunk runs from -0.2 to 6, so (y + 0.2) / 6.2 is the share of its height. Higher limbs
    // get thinner and shorter: radius about 0.20 and length 2.2 at y = 2.6, 0.14 and 1.2 at y =
    // 5.4.
    parts.push(...stoneBranch(random, [0, y, 0], way, 2.2 - 0.25 * k, 0.26 * (1 - (0.5 * (y + 0.2)) / 6.2), 1));
  }
  for (let k = 0; k < 6; k++) {
    const angle = (k / 6) * TAU + 0.3 * random();
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const root: Point3[] = [[0, 0.5, 0], [0.9 * cos, 0.2, 0.9 * sin], [1.7 * cos, -0.15, 1.7 * sin]]; // biome-ignore format: curve
    parts.push(tubeThrough(root, (u) => 0.3 - 0.22 * u, petrified, 6, 6));
  }
  return joinParts(parts);
}

/** Its upper drums are about to fall, and have been for ages. */
export function brokenColumnGeometry(): BufferGeometry {
  const random = seededRandom(23);
  const parts: Parts = [
    boxAt(2.6, 0.5, 2.6, PLINTH, 0, 0.25, 0, { m: STONE }),
    boxAt(2.2, 0.35, 2.2, hexLighten(PLINTH, 0.1), 0, 0.65, 0, { m: STONE }),
    drumAt(0.82, 0.82, 2.2, 14, DRUM, 0, 1.9, 0, { m: MARBLE }),
  ];
  // Thin rods half sunk into the shaft make its ribs. At 2.16 they are a little shorter than the
  // drum's 2.2, so their ends do not stick out.
  for (let k = 0; k < 14; k++) {
    const angle = (k / 14) * TAU;
    parts.push(drumAt(0.1, 0.1, 2.16, 5, hexLighten(DRUM, 0.12), 0.8 * Math.cos(angle), 1.9, 0.8 * Math.sin(angle)));
  }
  let [x, y, tilt] = [0, 3.2, 0];
  // Position and tilt add up from drum to drum: (0.35, 3.55) at -0.18, (0.95, 4.48) at -0.48,
  // (1.8, 5.51) at -0.9. The capital and slab after the loop start from the last values, so a
  // change to one step moves everything above it.
  for (let k = 0; k < 3; k++) {
    x += 0.35 + 0.25 * k;
    y += k ? 1.25 + 0.1 * k - 0.42 : 0.35;
    tilt -= 0.18 + 0.12 * k;
    parts.push(drumAt(0.8, 0.8, 1, 14, hexScale(DRUM, 1 - 0.05 * k), x, y, 0, { rz: tilt, m: MARBLE }));
  }
  parts.push(
    drumAt(0.9, 0.7, 0.4, 14, DRUM, x + 0.6, y + 0.45, 0, { rz: tilt - 0.1, m: MARBLE }),
    boxAt(2, 0.5, 2, PLINTH, x + 1, y + 0.72, 0, { rz: tilt - 0.15, ry: 0.1, m: STONE }),
  );
  // Crumbs hang in the air between 0.3 and 3.7 beneath the leaning drums; the larger lumps of the
  // next loop lie on the ground.
  for (let k = 0; k < 12; k++) {
    const spot: Point3 = [0.9 + 0.28 * k, 0.3 + 3.4 * random(), 1.6 * (random() - 0.5)];
    parts.push(rockLump(spot, 0.07 + 0.1 * random(), DRUM));
  }
  for (let k = 0; k < 5; k++) {
    const spot: Point3 = [1.7 + 2.4 * random(), 0.15, 3 * (random() - 0.5)];
    parts.push(rockLump(spot, 0.3 + 0.35 * random(), PLINTH, { sy: 0.7, ry: 3 * random() }));
  }
  return joinParts(parts);
}

/**
 * The ring and its beads are made level around the origin, so that the tilt turns them together
 * about their own middle and `y` sets the height of that middle.
 */
function beadRing(radius: number, y: number, rx: number, rz: number): Parts {
  const parts = [flatRing(radius, 0.06, hexLighten(OBELISK, 0.25), 0)];
  for (let k = 0; k < 12; k++) {
    const angle = (k / 12) * TAU;
    const [x, z] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    parts.push(k % 3 ? ballAt(0.07, GLYPHS[0], x, 0, z) : ballAt(0.12, GLYPHS[1], x, 0, z));
  }
  return placeParts(parts, { y, rx, rz });
}

export function obeliskGeometry(): BufferGeometry {
  // A drum with four sides has its corners on the axes; an eighth of a turn brings its faces
  // there, where the glyphs are put.
  const quarter = Math.PI / 4;
  const parts: Parts = [
    boxAt(2.4, 0.5, 2.4, hexScale(OBELISK, 0.8), 0, 0.25, 0, { m: STONE }),
    drumAt(0.62, 0.95, 8.5, 4, OBELISK, 0, 4.75, 0, { ry: quarter, m: STONE }),
    coneAt(0.62, 1, 4, hexLighten(OBELISK, 0.12), 0, 9.5, 0, { ry: quarter }),
    ...beadRing(2, 4, 0.35, 0.1),
    ...beadRing(1.5, 6.6, -0.25, 0.4),
  ];
  for (let row = 0; row < 4; row++) {
    // Rows stand at 1.6, 3.3, 5 and 6.7. The shaft starts at 0.5 and its corner radius shrinks by
    // 0.33 over 8.5, so the faces lie about 0.64 from the axis at the lowest row and 0.50 at the
    // highest. Changing the shaft's sizes means changing these numbers too.
    const y = 1.6 + 1.7 * row;
    // From the middle to a face, which is nearer than a corner.
    const away = (0.95 - (0.33 * (y - 0.5)) / 8.5) * Math.SQRT1_2;
    for (let face = 0; face < 4; face++) {
      const angle = face * RIGHT_ANGLE;
      const spot = [away * Math.cos(angle), y, away * Math.sin(angle)] as const;
      // The glyph's thin side is x, and the turn by -angle points it outward; centred on the face,
      // about half of its 0.05 shows.
      parts.push(boxAt(0.05, 0.7, 0.2, GLYPHS[row % 2 ? 1 : 0], ...spot, { ry: -angle }));
    }
  }
  return joinParts(parts);
}

interface TimelessProp {
  /**
   * A function, so that the table itself builds nothing. No result is kept here: each call makes
   * the whole geometry again.
   */
  readonly build: () => BufferGeometry;
  /**
   * Relative: the table's weights add up to 14.2, not to 1.
   */
  readonly weight: number;
  readonly min: number;
  readonly max: number;
}

/** How often each is found, and between which sizes. */
export const TIMELESS_PROPS = {
  hourglass: { build: hourglassGeometry, weight: 1.6, min: 1.1, max: 1.7 },
  ruinSundial: { build: ruinSundialGeometry, weight: 1.6, min: 1, max: 1.6 },
  floaters: { build: floatersGeometry, weight: 2.2, min: 0.9, max: 1.5 },
  beastBones: { build: beastBonesGeometry, weight: 1.8, min: 1, max: 1.7 },
  stoneTree: { build: stoneTreeGeometry, weight: 3, min: 0.9, max: 1.6 },
  column: { build: brokenColumnGeometry, weight: 2.6, min: 0.9, max: 1.6 },
  obelisk: { build: obeliskGeometry, weight: 1.4, min: 0.9, max: 1.3 },
} as const satisfies Readonly<Record<string, TimelessProp>>;
