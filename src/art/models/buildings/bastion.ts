/*
 * Builds the geometry of an eight-sided tower that grows with its level, as one flat list of
 * parts. The level is first turned into a plan of heights, which the builders of the shaft,
 * windows, crown and rooftop read, so they move together when it changes; gate, outer wall and
 * yard use the level or fixed places instead. Parts for a wall are modelled facing +x at the
 * origin, shifted sideways, then swung out to one of eight faces. Face 0 is +x, faces are 45
 * degrees apart, and corners lie halfway between them.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT, plank, stone } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  BASTION_A,
  BASTION_B,
  BASTION_CLOTH,
  BASTION_COBBLE,
  BASTION_DARK,
  BASTION_ROCK,
  BASTION_SLATE,
  BASTION_STAKE,
  BASTION_TRIM,
  BASTION_WOOD,
} from './bastioncolors';
import { bastionBallista, conicalRoof, hoarding, SHINGLES, towerLoop } from './bastionparts';
import { GOLD_COLOR, hashPair, IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { gableRoof, leanToRoof } from './kit/roofs';
import { cylinderAt } from './kit/solids';
import { cornerQuoins, signBoard, wallLamp } from './kit/walls';
import { barrel, crate, lanternParts, pennantPole, sack } from './props';
import { barBetween, ringSet } from './towerdeck';
import { hoop, octPrism } from './towerkit';

/** A heavy tower of eight sides with a ballista on top; its gate is at +x. */

const { CLOTH, COBBLE, FIELD, PLANK, SLATE, STONE } = DETAIL_MAT;
/**
 * Ratio of an octagon's face distance to its corner radius, about 0.924; it turns a corner radius
 * into the distance at which parts for a face must hang.
 */
const FACE = Math.cos(Math.PI / 8);
const RADIUS = 1.52;
/** Of the shaft's faces from its axis. */
const WALL = RADIUS * FACE;

interface BastionPlan {
  readonly level: number;
  readonly plinth: number;
  readonly shaft: number;
  readonly top: number;
  /** The floor that heroes stand on. */
  readonly floor: number;
  readonly overhang: number;
}

/**
 * At level 1 the plinth is 1.02, the shaft 2.35 and top 3.37. The floor offsets follow what is
 * underfoot: 0.14 is the plank deck's thickness, and 0.4 is where the crown's slab ends, 0.04 +
 * 0.36 above top. Change an offset together with its slab.
 */
function bastionPlan(level: number): BastionPlan {
  const plinth = 0.9 + 0.12 * level;
  const shaft = 1.9 + 0.45 * level;
  const top = plinth + shaft;
  return {
    level,
    plinth,
    shaft,
    top,
    floor: top + (level === 1 ? 0.14 : 0.4),
    overhang: level === 2 ? 0.1 : 0.24,
  };
}

/**
 * The crown, stair and gate choices are either-or because both options stand in the same place.
 * Level 2 brings the stone crown and gatehouse, level 3 swaps the hut for the turret, and level 5
 * adds the outer wall.
 */
export function bastionGeometry(level: number): BufferGeometry[] {
  const plan = bastionPlan(level);
  return [
    ...shaft(plan),
    ...windows(plan),
    ...(level >= 2 ? [...banners(plan), ...crown(plan)] : palisadeDeck(plan)),
    ...topProps(plan),
    ...(level < 3 ? stairHut(plan) : stairTurret(plan)),
    ...(level >= 2 ? gatehouse(level) : smallGate()),
    ...(level >= 5 ? outerWall() : []),
    ...yard(),
  ];
}

/** Mounts parts that face +x on a face of the octagon, sideways by an offset. */
const onFace = (parts: BufferGeometry[], face: number, distance: number, y: number, offset = 0): BufferGeometry[] =>
  ringSet(placeParts(parts, { z: offset }), (face * Math.PI) / 4, distance, y);

// The tower

function shaft({ level, plinth, shaft: high }: BastionPlan): BufferGeometry[] {
  // Both counts are rounded to whole numbers and then stretched to fill the shaft exactly: at
  // level 1, 2.35 / 0.6 gives 4 courses of 0.5875 each, and 2.35 / 0.34 gives 7 rows.
  const courses = Math.max(3, Math.round(high / 0.6));
  const rows = Math.max(4, Math.round(high / 0.34));
  const parts = [
    octPrism(2.16, 2.22, 0.16, 0x6e675c, 0, FIELD),
    octPrism(1.66, 2.06, plinth, BASTION_ROCK, 0, FIELD),
    octPrism(1.71, 1.71, 0.16, BASTION_TRIM, plinth - 0.06),
    ...Array.from({ length: courses }, (_, c) =>
      octPrism(
        RADIUS,
        RADIUS,
        high / courses,
        c % 2 ? BASTION_B : BASTION_A,
        plinth + (c * high) / courses,
        STONE,
        true,
      ),
    ),
  ];
  // Dressed blocks on the corners, hence the added eighth of pi. Wide and narrow ones alternate
  // upward, and adding f makes neighbouring corners start opposite. Centred at 1.47 and 0.1 deep,
  // a block ends at 1.52, the corner radius.
  for (let f = 0; f < 8; f++) {
    for (let r = 0; r < rows; r++) {
      const block = boxAt(
        0.1,
        (0.88 * high) / rows,
        (r + f) % 2 ? 0.24 : 0.36,
        jitterColor(BASTION_TRIM, 5 * r + f, 0.07),
        0,
        0,
        0,
        stone,
      );
      parts.push(...ringSet([block], Math.PI / 8 + (f * Math.PI) / 4, 1.47, plinth + ((r + 0.5) * high) / rows));
    }
  }
  // At 0.52 of the shaft, this belt runs between the two rows of loopholes that start at level 3,
  // at 0.3 and 0.74.
  if (level >= 2) parts.push(octPrism(1.6, 1.6, 0.13, BASTION_TRIM, plinth + 0.52 * high, STONE, true));
  return parts;
}

function windows({ level, plinth, shaft: high }: BastionPlan): BufferGeometry[] {
  // Faces are given up as other parts claim them: face 0 to the gatehouse at level 2, faces 3 and
  // 5 to the rear banners at level 4. Faces 1 and 7 are absent because the front banners hang
  // there from level 2. Keep this in step with banners.
  const faces = level === 1 ? [0, 2, 6, 3, 5, 4] : level < 4 ? [2, 6, 3, 5, 4] : [2, 6, 4];
  const heights = level < 3 ? [0.6] : [0.3, 0.74];
  return faces.flatMap((face) =>
    heights.flatMap((h) => onFace(towerLoop(0.5, level >= 2), face, WALL, plinth + h * high)),
  );
}

function banners({ level, plinth, shaft: high }: BastionPlan): BufferGeometry[] {
  const front = () => signBoard(1.2 + 0.1 * level, 0.5, BASTION_CLOTH, GOLD_COLOR);
  const back = () => signBoard(1.3, 0.48, GOLD_COLOR, BASTION_CLOTH);
  return [
    ...[1, 7].flatMap((face) => onFace(front(), face, WALL + 0.01, plinth + 0.62 * high)),
    ...(level >= 4 ? [3, 5].flatMap((face) => onFace(back(), face, WALL + 0.01, plinth + 0.5 * high)) : []),
  ];
}

// What crowns it

/** Level 1: planks behind pointed stakes. */
function palisadeDeck({ top, floor }: BastionPlan): BufferGeometry[] {
  const parts = [
    octPrism(1.72, 1.72, 0.14, BASTION_WOOD, top, PLANK, true),
    ...[0.18, 0.42].map((y) => cylinderAt(1.53, 1.58, 0.06, BASTION_DARK, { y: floor + y, seg: 16, m: PLANK })),
  ];
  for (let f = 0; f < 8; f++) {
    for (const offset of [-0.3, 0.3])
      parts.push(...onFace([boxAt(0.3, 0.12, 0.12, BASTION_DARK, 0, 0, 0, plank)], f, WALL, top - 0.08, offset));
  }
  for (let j = 0; j < 30; j++) {
    const angle = (j * Math.PI) / 15;
    const radius = 1.64 * (FACE + (1 - FACE) * Math.abs(Math.cos(4 * angle)));
    const h = 0.55 + 0.12 * hashPair(j, 2);
    // Modelled upright from y 0 so that it can be stood on the floor. The tip is 0.16 high and
    // centred 0.08 above the post, so its base meets the post's end for any h.
    const stake = [
      drumAt(0.075, 0.075, h, 5, jitterColor(BASTION_STAKE, j, 0.1), 0, h / 2, 0, plank),
      coneAt(0.075, 0.16, 5, jitterColor(BASTION_STAKE, j + 3, 0.1), 0, h + 0.08, 0, plank),
    ];
    parts.push(...ringSet(stake, angle, radius, floor));
  }
  return parts;
}

function crown({ level, top, floor, overhang }: BastionPlan): BufferGeometry[] {
  const radius = RADIUS + overhang;
  // Distance from the axis to the crown's faces; the next value is the length of one face. An
  // overhang of 0.24 makes the radius 1.76, which gives about 1.626 and 1.347.
  const inner = radius * FACE;
  const wide = 2 * radius * Math.sin(Math.PI / 8);
  const wall = cylinderAt(radius - 0.2, radius, 0.22, BASTION_B, { y: floor, seg: 8, m: STONE, start: Math.PI / 8 });
  const parts = [
    octPrism(radius, radius, 0.36, BASTION_A, top + 0.04, STONE, true),
    octPrism(radius - 0.22, radius - 0.22, 0.02, BASTION_COBBLE, floor - 0.01, COBBLE, true),
    wall,
    cylinderAt(radius - 0.22, radius + 0.03, 0.06, BASTION_TRIM, {
      y: floor + 0.22,
      seg: 8,
      m: STONE,
      start: Math.PI / 8,
    }),
  ];
  for (let f = 0; f < 8; f++) {
    for (const share of [-0.32, 0, 0.32]) {
      // The inner end is sunk 0.04 into the shaft and the outer end follows the overhang. Its
      // upper side reaches top + 0.05, just inside the slab that starts at top + 0.04, so no gap
      // shows.
      const corbel = boxAt(
        overhang + 0.12,
        0.34,
        0.16,
        jitterColor(BASTION_TRIM, 3 * f + 9 * share, 0.06),
        0,
        0,
        0,
        stone,
      );
      parts.push(...onFace([corbel], f, WALL + (overhang + 0.12) / 2 - 0.04, top - 0.12, share * wide));
    }
    // The two side faces carry a hoarding in place of merlons, so the rest of the pass is skipped.
    // Their corbels were added above and remain.
    if (level >= 4 && (f === 2 || f === 6)) {
      parts.push(...onFace(hoarding(0.98 * wide), f, inner - 0.02, floor + 0.06));
      continue;
    }
    // Positions are shares of the face length: a merlon 0.3 wide centred at 0.27 spans 0.12 to
    // 0.42, leaving 0.24 open in the middle, about 0.32 units on a face of 1.347. Its outer side
    // is flush with the face.
    for (const share of [-0.27, 0.27]) {
      const merlon = [
        boxAt(0.24, 0.42, 0.3 * wide, jitterColor(BASTION_A, 2 * f + 7 * share, 0.06), 0, 0.21, 0, stone),
        boxAt(0.3, 0.07, 0.36 * wide, BASTION_TRIM, 0, 0.455, 0, stone),
      ];
      parts.push(...onFace(merlon, f, inner - 0.12, floor + 0.28, share * wide));
    }
  }
  return parts;
}

function topProps({ level, floor }: BastionPlan): BufferGeometry[] {
  const bolts = [
    boxAt(0.7, 0.16, 0.26, BASTION_WOOD, 0, 0.08, 0, plank),
    ...[0, 1, 2].map((k) =>
      drumAt(0.025, 0.025, 0.86, 5, 0xc89a5e, 0.03 * k, 0.19, 0.07 * (k - 1), { rz: RIGHT_ANGLE }),
    ),
  ];
  return [
    ...placeParts(bastionBallista(level >= 2), {
      x: 0.2,
      y: floor,
      z: 0.05,
      ry: -0.3,
      s: level === 1 ? 0.82 : 0.82 + 0.08 * level,
    }),
    ...placeParts(bolts, { x: -0.25, y: floor, z: 0.95, ry: 0.35 }),
    ...barrel(0.55, -0.95, { r: 0.2, h: 0.46, color: 0x7a4a2e, y: floor }),
    boxAt(0.5, 0.04, 0.5, BASTION_DARK, -0.3, floor + 0.03, -0.75, plank),
    hoop(0.06, 0.015, IRON_COLOR, 0, { x: -0.18, y: floor + 0.06, z: -0.75 }, 10),
    ...(level >= 3 ? lanternParts(0.95, floor, -0.75, 0xffc860, 1.2) : []),
  ];
}

function stairHut({ level, floor }: BastionPlan): BufferGeometry[] {
  const x = -0.85;
  // Level 2 sets the hut on a stone base 0.2 high; walls, posts, door and roof are all stacked
  // from this value and rise with it.
  const base = floor + (level === 2 ? 0.2 : 0);
  return [
    ...(level === 2 ? [boxAt(0.88, 0.2, 1.08, BASTION_ROCK, x, floor + 0.1, 0, stone)] : []),
    boxAt(0.8, 0.8, 1, BASTION_WOOD, x, base + 0.4, 0, plank),
    ...SIDES.map((side) => boxAt(0.08, 0.8, 0.08, BASTION_DARK, -0.45, base + 0.4, 0.48 * side, plank)),
    ...placeParts(
      doorParts({ w: 0.42, h: 0.62, color: BASTION_DARK, frame: BASTION_DARK, frameM: PLANK, step: false }),
      { x: -0.45, y: base },
    ),
    ...gableRoof(0.9, 1, 0.42, base + 0.8, SHINGLES, {
      x,
      kind: 'shingle',
      over: 0.14,
      fill: BASTION_WOOD,
      fillM: PLANK,
    }),
  ];
}

/** From level 3, on the back edge. */
function stairTurret({ level, top, floor }: BastionPlan): BufferGeometry[] {
  const high = 1.3 + 0.2 * (level - 3);
  const roof = 0.9 + 0.1 * level;
  const foot = floor - 0.1;
  // Height of the roof's point, from which the ball, spike and flag are measured. At level 5 it is
  // 5.95 + 1.7 + 0.08 + 1.4 = 9.13; the 0.08 is half the cornice, on whose upper side the roof
  // starts.
  const tip = foot + high + 0.08 + roof;
  // Built around its own axis and moved to the back wall at the end. The first cone is turned
  // over, wide end at top and point one unit lower, so that it carries the part of the turret that
  // juts out.
  const parts = [
    coneAt(0.58, 1, 10, BASTION_TRIM, 0, top - 0.5, 0, { rx: Math.PI, m: STONE }),
    drumAt(0.56, 0.58, foot - top, 10, BASTION_B, 0, (foot + top) / 2, 0, stone),
    drumAt(0.54, 0.54, high, 10, BASTION_B, 0, foot + high / 2, 0, stone),
    drumAt(0.61, 0.61, 0.12, 10, BASTION_TRIM, 0, foot + 0.45 * high, 0, stone),
    drumAt(0.64, 0.61, 0.16, 10, BASTION_TRIM, 0, foot + high, 0, stone),
    ...[90, -90, 140.4, -140.4].flatMap((degrees) =>
      ringSet(towerLoop(0.34, false), (degrees * Math.PI) / 180, 0.54, foot + 0.7 * high),
    ),
    boxAt(0.08, 0.36, 0.26, 0xffcf70, 0.52, foot + 0.68 * high, 0, { m: DETAIL_MAT.GLASS }),
    boxAt(0.1, 0.06, 0.34, BASTION_TRIM, 0.52, foot + 0.68 * high + 0.21, 0, stone),
    ...conicalRoof(0.69, roof, BASTION_SLATE, foot + high + 0.08),
    ballAt(0.08, GOLD_COLOR, 0, tip, 0),
    drumAt(0.012, 0.025, 0.3, 5, GOLD_COLOR, 0, tip + 0.18, 0),
    ...(level >= 5
      ? pennantPole(0, tip - 0.1, 0, BASTION_CLOTH, 1.1, 0.7)
      : [boxAt(0.02, 0.18, 0.32, BASTION_CLOTH, 0, tip + 0.26, 0.17, { m: CLOTH })]),
  ];
  return placeParts(parts, { x: 0.08 - WALL });
}

// The gate

/** Level 1. */
const smallGate = (): BufferGeometry[] => [
  boxAt(0.6, 1.7, 1.2, BASTION_A, 1.834, 0.85, 0, stone),
  ...cornerQuoins(0.6, 1.2, 0, 1.7, BASTION_TRIM, { x: 1.834 }),
  ...placeParts(doorParts({ w: 0.66, h: 1.2, color: BASTION_DARK, frame: BASTION_STAKE, frameM: PLANK }), { x: 2.134 }),
  ...leanToRoof(0.4, 1.2, 0.18, 1.6, SHINGLES, { x: 2.114, kind: 'shingle' }),
  ...placeParts(wallLamp(), { x: 2.134, y: 1, z: 0.5 }),
];

function gatehouse(level: number): BufferGeometry[] {
  const high = 2 + 0.2 * level;
  // These three belong together: 1.562 + 0.916 / 2 = 2.02. The rear ends at 1.104, inside the
  // shaft's face at 1.404, so the bodies join. The portcullis and drawbridge have their own x
  // values fitted to this front and must move with it.
  const [x, front, deep] = [1.562, 2.02, 0.916];
  // Here y is the block's centre above the roof: 0.15 stands it on the roof itself, 0.33 on the
  // front beam, which rises 0.18.
  const merlon = (mx: number, z: number, w: number, d: number, y: number) =>
    boxAt(w, 0.3, d, BASTION_A, mx, high + y, z, stone);
  const gate = { w: 0.82, h: 1.5, arch: true, color: BASTION_DARK, frame: BASTION_TRIM, step: false };
  return [
    boxAt(deep, high, 1.6, BASTION_B, x, high / 2, 0, stone),
    boxAt(deep + 0.12, 0.3, 1.72, BASTION_ROCK, x, 0.15, 0, { m: FIELD }),
    ...cornerQuoins(deep, 1.6, 0.3, high - 0.3, BASTION_TRIM, { x }),
    ...placeParts(doorParts(gate), { x: front }),
    ...portcullis(),
    ...[0, 1, 2, 3, 4].map((j) => boxAt(0.18, 0.24, 0.13, BASTION_TRIM, 2.08, high - 0.14, -0.64 + 0.32 * j, stone)),
    boxAt(0.22, 0.2, 1.76, BASTION_A, 2.1, high + 0.08, 0, stone),
    ...[0, 1, 2, 3].map((j) => merlon(2.1, -0.6 + 0.4 * j, 0.22, 0.24, 0.33)),
    ...SIDES.flatMap((side) => [1.72, 1.32].map((mx) => merlon(mx, 0.7 * side, 0.24, 0.2, 0.15))),
    boxAt(deep - 0.1, 0.03, 1.5, BASTION_COBBLE, x, high + 0.015, 0, { m: COBBLE }),
    ...SIDES.flatMap((side) => placeParts(wallLamp(), { x: front, y: 1.25, z: 0.66 * side })),
    ...drawbridge(),
    ...(level >= 5 ? placeParts(bastionBallista(true), { x: 1.612, y: high + 0.02, ry: 0.15, s: 0.55 }) : []),
  ];
}

/** Half raised. */
const portcullis = (): BufferGeometry[] => [
  ...[0, 1, 2, 3, 4].flatMap((j) => {
    const z = -0.32 + 0.16 * j;
    return [
      boxAt(0.04, 0.82, 0.04, IRON_COLOR, 2.11, 1.01, z),
      coneAt(0.025, 0.1, 4, IRON_COLOR, 2.11, 0.56, z, { rx: Math.PI }),
    ];
  }),
  ...[0.68, 0.98, 1.28].map((y) => boxAt(0.04, 0.04, 0.72, IRON_COLOR, 2.11, y, 0)),
];

/**
 * The iron straps are slightly thicker than the planks and sit a little higher, so the two
 * surfaces do not coincide and flicker.
 */
const drawbridge = (): BufferGeometry[] => [
  boxAt(0.5, 0.07, 0.92, BASTION_WOOD, 2.33, 0.1, 0, plank),
  ...SIDES.flatMap((side) => [
    boxAt(0.5, 0.075, 0.05, IRON_COLOR, 2.33, 0.102, 0.3 * side),
    barBetween([2.55, 0.12, 0.42 * side], [2.06, 1.82, 0.5 * side], 0.022, IRON_COLOR, 4, 0),
    boxAt(0.06, 0.12, 0.12, IRON_COLOR, 2.05, 1.84, 0.5 * side),
  ]),
];

// Level 5

/** Seven walls around the foot; the front is open between two pillars. */
function outerWall(): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  // Starts at 1 to leave face 0 open for the gate. The length 2.005 is the side of an octagon
  // whose faces lie at 2.42, the wall's outer side (2 * 2.42 * tan 22.5 degrees), so neighbouring
  // walls meet at their outer corners.
  for (let j = 1; j <= 7; j++) {
    const wall = [
      boxAt(0.24, 0.5, 2.005, jitterColor(BASTION_A, j, 0.05), 0, 0.25, 0, stone),
      boxAt(0.3, 0.06, 2.005, BASTION_TRIM, 0, 0.53, 0, stone),
      ...[-0.55, 0, 0.55].map((z) => boxAt(0.22, 0.24, 0.3, BASTION_A, 0, 0.68, z, stone)),
    ];
    parts.push(...onFace(wall, j, 2.3, 0));
  }
  for (const side of SIDES) {
    // The open side has its corners at z 0.953 either way; the pillars stand 0.1 further out, over
    // the ends of walls 1 and 7.
    const [x, z] = [2.3, 1.053 * side];
    const sign =
      side > 0 ? signBoard(0.6, 0.28, BASTION_CLOTH, GOLD_COLOR) : signBoard(0.6, 0.28, GOLD_COLOR, BASTION_CLOTH);
    parts.push(
      boxAt(0.38, 1, 0.38, BASTION_B, x, 0.5, z, stone),
      boxAt(0.46, 0.1, 0.46, BASTION_TRIM, x, 1.05, z, stone),
      ballAt(0.12, GOLD_COLOR, x, 1.2, z),
      ...placeParts(sign, { x: 2.49, y: 0.6, z }),
    );
  }
  return parts;
}

/** Stone balls in a frame, and a barrow of them. */
const shotPile = (): BufferGeometry[] => [
  boxAt(0.5, 0.1, 0.5, BASTION_DARK, 0, 0.05, 0, plank),
  ...SIDES.flatMap((a) => SIDES.map((b) => ballAt(0.11, 0x8a8478, 0.11 * a, 0.2, 0.11 * b, stone))),
  ballAt(0.11, 0x98928a, 0, 0.36, 0, stone),
];

/**
 * The discs stop 0.2 short of a full quarter turn, so they face +x and slightly upward, like
 * shields leaning back. The coloured disc is smaller but thicker than the iron one, which leaves
 * an iron rim.
 */
const shieldStand = (): BufferGeometry[] => [
  boxAt(0.08, 0.08, 0.8, BASTION_DARK, 0, 0.55, 0, plank),
  ...SIDES.map((side) => boxAt(0.08, 0.6, 0.08, BASTION_DARK, 0, 0.3, 0.36 * side, plank)),
  ...[-0.2, 0.2].flatMap((z, k) => [
    drumAt(0.2, 0.2, 0.04, 12, IRON_COLOR, 0.09, 0.42, z, { rz: 0.2 - RIGHT_ANGLE }),
    drumAt(0.17, 0.17, 0.05, 12, k ? GOLD_COLOR : BASTION_CLOTH, 0.095, 0.42, z, { rz: 0.2 - RIGHT_ANGLE, m: SLATE }),
  ]),
];

/**
 * The third crate's y of 0.48 is the size of the first, on which it stands; change them together.
 */
const yard = (): BufferGeometry[] => [
  ...placeParts(shotPile(), { x: 1.95, z: -1.95 }),
  ...placeParts(shieldStand(), { x: 2.02, z: 1.98, ry: -Math.PI / 4 }),
  ...barrel(1.42, 2.22, { r: 0.22, h: 0.5, color: 0x6a4a3a }),
  ...crate(-1.85, 2, 0.48, { ry: 0.3 }),
  ...crate(-2.15, 1.6, 0.4, { ry: -0.2 }),
  ...crate(-1.9, 1.95, 0.36, { y: 0.48, ry: 0.6, color: 0x8a6a3a }),
  ...sack(-2.2, -1.75, { ry: 0.4 }),
  ...sack(-1.95, -2.05, { ry: -0.6, color: 0xb8a070 }),
  ...barrel(-1.6, -2.2, { r: 0.2, h: 0.46 }),
];
