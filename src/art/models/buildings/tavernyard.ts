/*
 * Makes the furniture and decoration around a tavern as lists of geometries in simple shapes.
 * Pieces are modelled about their own middle, or from a wall or cord end, and the tables are then
 * moved to the place the caller names. Tables and stage share the stool helper, and the tables
 * share the mugs; lights and pennants hang on the same kind of cord. Nothing is kept between
 * calls. Heights are mostly plain numbers that rest on each other, so a tabletop cannot be moved
 * without its cloth, mugs and legs.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, type Point3, placeParts, RIGHT_ANGLE } from '../kit';
import { lightString, smallMug } from './hostel';
import { GLASS_COLOR, GOLD_COLOR, hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { roofFinial } from './kit/roofs';
import { halfDisc, prismPart } from './kit/solids';
import { barrel } from './props';
import {
  TAVERN_CLOTH,
  TAVERN_COPPER,
  TAVERN_FOAM,
  TAVERN_MUG,
  TAVERN_SECOND_CLOTH,
  TAVERN_TABLE,
  TAVERN_TIMBER,
} from './taverncolors';

/** What makes a tavern merry: tables, lights, music, beer and its sign. */

const { BRICK, CLOTH, PLANK } = DETAIL_MAT;

// Tables

const mug = (x: number, y: number, z: number) => smallMug(x, y, z, TAVERN_MUG, TAVERN_FOAM);

/** Round seats about a middle; `turn` is the first one's angle. */
function stools(radius: number, angles: readonly number[], seat: number, sides: number): BufferGeometry[] {
  // One stool per angle, its index varying the wood. The leg ends at 0.4, just inside the seat,
  // whose underside is at 0.395. A radius of 0 puts the stool in the middle, as the stage does.
  return angles.flatMap((angle, k) => {
    const [x, z] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    return [
      drumAt(seat, seat, 0.05, sides, jitterColor(TAVERN_TABLE, k, 0.08), x, 0.42, z, { m: PLANK }),
      drumAt(0.04, 0.05, 0.4, 6, shadeColor(TAVERN_TABLE, 0.7), x, 0.2, z, { m: PLANK }),
    ];
  });
}

/** Guests stand around a keg. */
export function kegTable(x: number, z: number): BufferGeometry[] {
  // The mugs stand at 0.73 because the keg is 0.72 high. Both angles lie on the +z half, which
  // leaves the -z side open.
  return placeParts(
    [
      ...barrel(0, 0, { r: 0.3, h: 0.72 }),
      ...stools(0.55, [0.6, 2.9], 0.14, 7),
      ...mug(0.08, 0.73, 0.06),
      ...mug(-0.1, 0.73, -0.08),
    ],
    { x, z },
  );
}

/** A trestle table along x with benches on both sides. */
export function longTable(x: number, z: number, length: number, turn = 0): BufferGeometry[] {
  // Layers from the top at 0.66: its upper face is at 0.69, where the mugs stand, then come cloth,
  // plate and loaf. Places along x are shares of `length`, so the things spread out on a longer
  // table, while those along z are fixed by the depth of 0.5.
  const parts = [
    boxAt(length, 0.06, 0.5, TAVERN_TABLE, 0, 0.66, 0, { m: PLANK }),
    boxAt(length - 0.1, 0.012, 0.18, TAVERN_CLOTH, 0, 0.695, 0, { m: CLOTH }),
    ...mug(-0.32 * length, 0.69, 0.12),
    ...mug(0.05 * length, 0.69, -0.13),
    ...mug(0.36 * length, 0.69, 0.1),
    drumAt(0.11, 0.11, 0.02, 10, 0xe8e0d0, -0.05 * length, 0.705, 0.1),
    boxAt(0.14, 0.06, 0.09, 0xc88a48, -0.05 * length, 0.74, 0.1, { ry: 0.4 }),
  ];
  // `side` serves twice: as the end of the table for a trestle, and as the long side for a bench
  // with its two legs.
  for (const side of [-1, 1]) {
    const seat = jitterColor(TAVERN_TABLE, side, 0.08);
    const dark = shadeColor(TAVERN_TABLE, 0.75);
    parts.push(
      boxAt(0.07, 0.63, 0.36, dark, side * (length / 2 - 0.14), 0.315, 0, { m: PLANK }),
      boxAt(length, 0.06, 0.22, seat, 0, 0.4, side * 0.44, { m: PLANK }),
      ...[-1, 1].map((end) =>
        boxAt(0.06, 0.38, 0.18, dark, end * (length / 2 - 0.12), 0.19, side * 0.44, { m: PLANK }),
      ),
    );
  }
  return placeParts(parts, { x, z, ry: turn });
}

/**
 * The stools stand on a ring of 0.62, so seats of radius 0.15 begin at 0.47 and clear the tabletop
 * of 0.42. The added 0.4 turns the four of them off the axes.
 */
export function roundTable(x: number, z: number, cloth = TAVERN_CLOTH): BufferGeometry[] {
  return placeParts(
    [
      drumAt(0.42, 0.42, 0.06, 8, TAVERN_TABLE, 0, 0.66, 0, { m: PLANK }),
      drumAt(0.3, 0.3, 0.015, 10, cloth, 0, 0.695, 0, { m: CLOTH }),
      drumAt(0.06, 0.09, 0.64, 7, shadeColor(TAVERN_TABLE, 0.8), 0, 0.32, 0, { m: PLANK }),
      ...stools(
        0.62,
        [0, 1, 2, 3].map((k) => k * RIGHT_ANGLE + 0.4),
        0.15,
        8,
      ),
      ...mug(0.15, 0.7, 0),
      ...mug(-0.12, 0.7, 0.14),
    ],
    { x, z },
  );
}

// Cords

export function tavernLights(a: Point3, b: Point3, segments: number, sag = 0.2): BufferGeometry[] {
  // Four bulb colours for the cord; the pennants below pass an empty list to the same helper.
  return lightString(a, b, segments, sag, [GLASS_COLOR, 0xff9a50, 0xfff0b0, 0xff7a8a]);
}

/**
 * Hangs `count` pennants between two points, on a cord that has no lights.
 */
export function pennantLine(a: Point3, b: Point3, count: number): BufferGeometry[] {
  const colors = [TAVERN_CLOTH, GOLD_COLOR, TAVERN_SECOND_CLOTH] as const;
  // Cord and pennants both take this sag; were they to differ, the pennants would leave the cord.
  const sag = 0.12;
  const pennants = Array.from({ length: count }, (_, k) => {
    // The middle of the pennant's share of the line. Three of them hang at 1/6, 1/2 and 5/6, so
    // none sits on an end. The drop `4 * sag * t * (1 - t)` is 0 at both ends and the full 0.12 at
    // the middle.
    const t = (k + 0.5) / count;
    const outline = [[-0.1, 0], [0, -0.24], [0.1, 0]] as const; // biome-ignore format: a pennant
    return prismPart(outline, 0.02, colors[k % 3] ?? TAVERN_CLOTH, {
      x: a[0] + (b[0] - a[0]) * t,
      y: a[1] + (b[1] - a[1]) * t - 4 * sag * t * (1 - t),
      z: a[2] + (b[2] - a[2]) * t,
      ry: -Math.atan2(b[2] - a[2], b[0] - a[0]),
      m: CLOTH,
    });
  });
  // Twice as many segments as pennants puts a joint of an evenly divided cord at each pennant's
  // middle, for example at 1/6, 3/6 and 5/6.
  return [...lightString(a, b, 2 * count, sag, []), ...pennants];
}

// Sign

/** Reaches from a wall at the origin along +x; a full mug shows on both faces of the board. */
export function mugSign(arm: number, scale: number, gold: boolean): BufferGeometry[] {
  // The board hangs 0.16 below the arm and ends 0.06 short of its tip. Arm 1 and scale 1 put its
  // middle at x 0.55, y -0.47, and its inner edge at 0.16. At this scale an arm under 0.84 would
  // push the board into the wall.
  const s = scale;
  const [wide, high] = [0.78 * s, 0.62 * s];
  const x = arm - wide / 2 - 0.06;
  const y = -0.16 - high / 2;
  const trim = gold ? GOLD_COLOR : TAVERN_TIMBER;
  const parts = [
    boxAt(0.06, 0.16, 0.16, IRON_COLOR, 0.03, 0, 0),
    boxAt(arm, 0.055, 0.055, IRON_COLOR, arm / 2, 0, 0),
    boxAt(0.05, 0.56, 0.05, IRON_COLOR, 0.2, -0.2, 0, { rz: -0.75 }),
    coloredMesh(new TorusGeometry(0.09, 0.016, 5, 12), IRON_COLOR, { x: 0.46, y: -0.09 }),
    ballAt(0.05, gold ? GOLD_COLOR : IRON_COLOR, arm + 0.02, 0, 0),
    boxAt(wide, high, 0.07, TAVERN_CLOTH, x, y, 0, { m: PLANK }),
  ];
  // `side` stands in turn for the face of the board, the hanger, the upper or lower trim and the
  // left or right trim, so one loop draws both of each.
  for (const side of [-1, 1]) {
    // The board is 0.07 thick and the mug 0.02, so at 0.045 the mug rests right on the surface.
    const face = 0.045 * side;
    // Shifted left to make room for the handle: the whole mug then reaches from -0.18 to 0.19
    // times the scale about the board's middle.
    const body = [x - 0.05 * s, y - 0.04 * s] as const;
    parts.push(
      drumAt(0.012, 0.012, 0.16, 5, IRON_COLOR, x + side * 0.38 * wide, -0.08, 0),
      boxAt(wide + 0.07, 0.07, 0.09, trim, x, y + (side * high) / 2, 0),
      boxAt(0.07, high, 0.09, trim, x + (side * wide) / 2, y, 0),
      boxAt(0.26 * s, 0.3 * s, 0.02, TAVERN_MUG, body[0], body[1], face),
      boxAt(0.27 * s, 0.03 * s, 0.025, shadeColor(TAVERN_MUG, 0.55), body[0], body[1] - 0.06 * s, face),
      boxAt(0.06 * s, 0.17 * s, 0.02, TAVERN_MUG, body[0] + 0.21 * s, body[1], face),
      ...[-1, 1].map((up) =>
        boxAt(0.1 * s, 0.04 * s, 0.02, TAVERN_MUG, body[0] + 0.16 * s, body[1] + up * 0.09 * s, face),
      ),
      ...([[0.08, -0.07, 0.17], [0.09, 0.05, 0.18], [0.05, 0.13, 0.13]] as const).map(([r, dx, dy]) => ballAt(r * s, TAVERN_FOAM, body[0] + dx * s, body[1] + dy * s, face, { sx: 1, sy: 0.8, sz: 0.25 })), // biome-ignore format: three blobs of foam
    );
    // Together with `side` this puts a knob on the four corners, the upper ones a little bigger.
    if (gold) {
      for (const up of [-1, 1])
        parts.push(ballAt(up > 0 ? 0.055 : 0.045, GOLD_COLOR, x + (side * wide) / 2, y + (up * high) / 2, 0));
    }
  }
  if (gold) {
    // A half disc faces +x, so it needs a right angle to face the way the board does.
    const crest = { x, y: y + high / 2 + 0.03, ry: RIGHT_ANGLE };
    parts.push(halfDisc(0.16 * s, 0.06, GOLD_COLOR, crest));
  }
  return parts;
}

// Brewing, shade and music

/** Copper on a brick firebox whose door faces +x; the flue ends at `flue`. */
export function brewKettle(flue: number): BufferGeometry[] {
  // The pipe begins at 1.12, hidden in the dome, whose top is near 1.17. `flue` is a height above
  // the ground and must be more than 1.12: a flue of 2 gives a pipe 0.88 long.
  const dark = shadeColor(TAVERN_COPPER, 0.7);
  const pipe = shadeColor(TAVERN_COPPER, 0.8);
  return [
    boxAt(0.9, 0.36, 0.9, 0x8a5040, 0, 0.18, 0, { m: BRICK }),
    boxAt(0.03, 0.18, 0.32, 0xff8a30, 0.45, 0.16, 0),
    boxAt(0.035, 0.08, 0.2, 0xffd860, 0.46, 0.12, 0),
    drumAt(0.42, 0.37, 0.56, 12, TAVERN_COPPER, 0, 0.64, 0),
    drumAt(0.435, 0.435, 0.05, 12, dark, 0, 0.5, 0),
    drumAt(0.435, 0.435, 0.05, 12, dark, 0, 0.84, 0),
    coloredMesh(domePrim(0.42), mixColor(TAVERN_COPPER, 0xffd0a0, 0.25), { y: 0.92, sy: 0.6 }),
    drumAt(0.055, 0.055, flue - 1.12, 8, TAVERN_COPPER, 0, (flue + 1.12) / 2, 0),
    coneAt(0.11, 0.13, 8, pipe, 0, flue + 0.04, 0),
    drumAt(0.028, 0.028, 0.55, 6, pipe, 0.32, 1, 0, { rz: 0.9 }),
  ];
}

/**
 * Three flattened balls, each a bit higher than the last. 2.1 is close to a third of a turn; the
 * hash shifts them so that clusters with different seeds do not look alike.
 */
function vineCluster(x: number, y: number, z: number, scale: number, seed: number): BufferGeometry[] {
  const leaves = [0, 1, 2].map((k) => {
    const turn = 2.1 * k + 6 * hashPair(seed, k);
    const green = jitterColor(k % 2 ? 0x5c9a3e : 0x477f36, 3 * seed + k, 0.1);
    return ballAt(0.15, green, 0.11 * Math.cos(turn), 0.04 * k, 0.09 * Math.sin(turn), { sy: 0.72 });
  });
  return placeParts(leaves, { x, y, z, s: scale });
}

/**
 * A flat roof of slats on two rows of three posts. `vines` 0 leaves it bare, 1 covers the z0 side,
 * and 2 adds leaves and grapes over the middle.
 */
export function pergolaParts(
  x0: number,
  x1: number,
  z0: number,
  z1: number,
  height: number,
  vines: 0 | 1 | 2,
): BufferGeometry[] {
  const long = x1 - x0;
  const [x, z] = [(x0 + x1) / 2, (z0 + z1) / 2];
  const parts: BufferGeometry[] = [];
  for (const row of [z0, z1]) {
    parts.push(boxAt(long + 0.36, 0.15, 0.12, shadeColor(TAVERN_TABLE, 0.85), x, height + 0.02, row, { m: PLANK }));
    [x0, x, x1].forEach((post, k) => {
      parts.push(
        boxAt(0.12, height, 0.12, jitterColor(TAVERN_TABLE, k + row, 0.08), post, height / 2, row, { m: PLANK }),
        boxAt(0.2, 0.08, 0.2, shadeColor(TAVERN_TABLE, 0.75), post, 0.04, row, { m: PLANK }),
      );
    });
  }
  // The extra one lets the first slat lie on x0 and the last on x1: a length of 2 gives 7 slats,
  // 0.33 apart. With at least 3, the division by `slats - 1` cannot be by zero.
  const slats = Math.max(3, Math.round(long / 0.34) + 1);
  for (let k = 0; k < slats; k++) {
    const shade = jitterColor(TAVERN_TABLE, 3 * k, 0.08);
    parts.push(boxAt(0.07, 0.09, z1 - z0 + 0.42, shade, x0 + (k / (slats - 1)) * long, height + 0.14, z, { m: PLANK }));
  }
  if (!vines) return parts;
  for (const post of [x0, x1]) parts.push(...vineCluster(post, 0.7 * height, z0, 0.85, 3 * post));
  // Clusters at 1/8, 3/8, 5/8 and 7/8 of the length. The second and fourth spots also get the
  // middle growth, with a bunch hanging under the slats. Adding 9 to the seed makes those leaves
  // differ from the ones in front.
  for (let k = 0; k < 4; k++) {
    const along = x0 + ((k + 0.5) * long) / 4;
    parts.push(...vineCluster(along, height + 0.24, z0 + 0.05, 1.25, k));
    if (vines > 1 && k % 2) {
      parts.push(
        ...vineCluster(along, height + 0.22, z, 1, k + 9),
        ballAt(0.08, 0x6a2a6a, along, height - 0.04, z, { sy: 1.7 }),
      );
    }
  }
  return parts;
}

/** The players look toward -z, the curtain hangs behind them. */
export function musicStage(): BufferGeometry[] {
  const gold = GOLD_COLOR;
  const parts = [
    boxAt(1.25, 0.3, 0.9, TAVERN_TABLE, 0, 0.15, 0, { m: PLANK }),
    boxAt(1.29, 0.08, 0.04, shadeColor(TAVERN_TABLE, 0.6), 0, 0.26, -0.45, { m: PLANK }),
    boxAt(0.6, 0.14, 0.26, shadeColor(TAVERN_TABLE, 0.8), 0, 0.07, -0.58, { m: PLANK }),
    ...[-3, -2, -1, 0, 1, 2, 3].map((k) => {
      // An odd `k` leaves 1 or -1, both of which count as true, so shade and depth alternate on
      // both sides of the middle. Strips 0.165 wide at steps of 0.16 overlap and leave no slit.
      const fold = shadeColor(TAVERN_SECOND_CLOTH, k % 2 ? 0.84 : 1.06);
      return boxAt(0.165, 1.5, 0.05, fold, 0.16 * k, 1.05, k % 2 ? 0.38 : 0.4, { ry: 0.12 * (k % 2 || -1), m: CLOTH });
    }),
    boxAt(1.35, 0.12, 0.1, TAVERN_TIMBER, 0, 1.85, 0.39, { m: PLANK }),
    ...[-1, 1].flatMap((side) => [
      boxAt(0.09, 1.62, 0.09, TAVERN_TIMBER, side * 0.605, 1.1, 0.39, { m: PLANK }),
      ...roofFinial(side * 0.605, 1.9, 0.39, gold, 0.7),
    ]),
    ...[0, 1, 2, 3].map(
      (k) =>
      halfDisc(0.16, 0.14, k % 2 ? gold : TAVERN_CLOTH, { x: 0.31 * k - 0.465, y: 1.8, z: 0.39, rx: Math.PI, ry: RIGHT_ANGLE, m: CLOTH }, 6), // biome-ignore format: the valance
    ),
    ballAt(0.08, gold, -0.05, 2.03, 0.39, { sy: 0.8, sz: 0.5 }),
    boxAt(0.035, 0.26, 0.035, gold, 0.02, 2.15, 0.39),
    boxAt(0.12, 0.035, 0.035, gold, 0.07, 2.27, 0.39, { rz: -0.5 }),
    drumAt(0.18, 0.18, 0.24, 10, 0xc84a3a, 0.32, 0.42, 0.05),
    drumAt(0.185, 0.185, 0.03, 10, 0xf0e0b8, 0.32, 0.545, 0.05),
  ];
  // The lute is built upright about its body, then leaned back toward the curtain as one piece;
  // leaning the parts singly would part the neck from the body.
  const lute = [ballAt(0.16, 0xa8642a, 0, 0, 0, { sy: 1.15, sz: 0.4 }), boxAt(0.05, 0.44, 0.03, 0x5a3a1a, 0, 0.36, 0)];
  return [
    ...parts,
    ...placeParts(lute, { x: -0.3, y: 0.48, z: 0.18, rx: 0.25 }),
    ...placeParts(stools(0, [0], 0.13, 7), { x: -0.02, y: 0.3, z: -0.1 }),
  ];
}
