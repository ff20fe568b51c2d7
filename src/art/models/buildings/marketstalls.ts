/*
 * Builds market stalls, their wares and strings of pennants as lists of coloured geometries. Each
 * model is laid out around its own origin and then moved as a group by placeParts, which changes
 * the geometries it is given. A stall gets its frame, awning and hems first, then the wares that
 * its goods select, and is turned and set down last. The counter's top lies at 0.68 and the wares
 * repeat that number, so the two must be raised or lowered together.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  distanceBetween,
  layBetween,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
} from '../kit';
import { GOLD_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { hangingPoint } from './kit/place';
import { prismPart } from './kit/solids';
import {
  MARKET_BASKET,
  MARKET_BOARD,
  MARKET_CLOTH_A,
  MARKET_CLOTH_B,
  MARKET_CLOTH_C,
  MARKET_STRIPE,
  MARKET_TIMBER,
  MARKET_WOOD,
} from './marketcolors';
import { crate, sack } from './props';

/** The market's striped stalls and what they sell. */

const { CLOTH, PLANK, THATCH } = DETAIL_MAT;

type Goods = 'fruit' | 'pots' | 'cloth' | 'bread';

/** Stands on the square's cobbles with its counter toward the fountain. */
export function stallAt(x: number, z: number, color: number, goods: Goods): BufferGeometry[] {
  // A positive quarter turn about y carries +x to -z, so a stall at z = 2 looks back toward z = 0,
  // and one at z = -2 gets the opposite turn. A stall at exactly z = 0 takes the negative turn and
  // faces +z.
  return placeParts(goodsStall(color, goods), { x, y: 0.08, z, ry: z > 0 ? RIGHT_ANGLE : -RIGHT_ANGLE });
}

/** The counter faces +x. */
function goodsStall(color: number, goods: Goods): BufferGeometry[] {
  const parts = [
    boxAt(0.5, 0.62, 1.1, MARKET_WOOD, 0, 0.31, 0, { m: PLANK }),
    boxAt(0.62, 0.06, 1.2, MARKET_BOARD, 0.04, 0.65, 0, { m: PLANK }),
    boxAt(0.03, 0.42, 1.1, shadeColor(color, 0.88), 0.265, 0.38, 0, { m: CLOTH }),
    boxAt(0.035, 0.08, 1.1, MARKET_STRIPE, 0.265, 0.56, 0, { m: CLOTH }),
    drumAt(0.035, 0.035, 1.44, 6, MARKET_TIMBER, 0, 2.1, 0, { rx: RIGHT_ANGLE }),
    prismPart([[-0.66, 0], [0.66, 0], [0, 0.52]], 0.03, shadeColor(color, 0.9), { y: 1.56, z: -0.66, m: CLOTH }), // biome-ignore format: a triangle
    drumAt(0.018, 0.018, 0.4, 5, MARKET_TIMBER, 0, 2.32, 0.72),
    coloredMesh(conePrim(0.1, 0.32, 3).rotateZ(-RIGHT_ANGLE), color, { x: 0.16, y: 2.42, z: 0.72, sz: 0.15, m: CLOTH }),
  ];
  // Here side is the sign of x for posts, awning and hems. The gold ball uses it as a sign of z
  // instead, to cap both ends of the ridge pole, which is 1.44 long and so ends at 0.72 either
  // way.
  for (const side of [-1, 1]) {
    for (const end of [-0.58, 0.58])
      parts.push(boxAt(0.07, 1.73, 0.07, MARKET_TIMBER, 0.4 * side, 0.865, end, { m: PLANK }));
    // Four strips 0.34 wide cover z from -0.68 to 0.68. The tilt of 0.667 is atan(0.52 / 0.66),
    // the pitch of the gable triangle above, so a change to that triangle needs a new angle here.
    for (let k = 0; k < 4; k++) {
      const stripe = k % 2 ? MARKET_STRIPE : color;
      parts.push(boxAt(0.88, 0.035, 0.34, stripe, 0.33 * side, 1.82, 0.34 * k - 0.51, { rz: -0.667 * side, m: CLOTH }));
    }
    // The hem is built to face +x, so the one on the -x side gets a half turn. It hangs at 0.67,
    // where the tilted strips end.
    parts.push(
      ballAt(0.06, GOLD_COLOR, 0, 2.1, 0.72 * side),
      ...placeParts(stallValance(1.36, color, MARKET_STRIPE), {
        x: 0.67 * side,
        y: 1.57,
        ry: side > 0 ? 0 : Math.PI,
      }),
    );
  }
  parts.push(...WARES[goods]());
  return parts;
}

/** A hem of eight lappets that hangs from the origin and faces +x. */
function stallValance(length: number, color: number, stripe: number): BufferGeometry[] {
  // For the stall's length of 1.36 a lappet is 0.17 wide, so two of them fit under each awning
  // strip.
  const share = length / 8;
  const half = share / 2;
  const lappet = [[-half, 0.02], [-half, -0.08], [0, -0.15], [half, -0.08], [half, 0.02]] as const; // biome-ignore format: a lappet
  return Array.from({ length: 8 }, (_, k) =>
    prismPart(lappet, 0.025, k % 2 ? shadeColor(color, 0.94) : stripe, {
      z: (k + 0.5) * share - length / 2,
      ry: RIGHT_ANGLE,
      m: CLOTH,
    }),
  );
}

/**
 * These are functions, not finished lists, so every stall gets geometries of its own. Shared ones
 * would be moved again by each stall that is placed.
 */
const WARES: Readonly<Record<Goods, () => BufferGeometry[]>> = {
  // The heaps stand on the counter, while three gourds lie on the ground before it at y = 0 and
  // the fourth rests on them at 0.2.
  fruit: () => [
    ...produceHeap(0.06, 0.68, -0.36, 0xd8342a),
    ...produceHeap(0.06, 0.68, 0, 0xf08a20),
    ...produceHeap(0.06, 0.68, 0.36, 0x7ab040),
    ...gourdParts(0.48, 0, -0.3, 1.25, jitterColor(0xe0781e, 0, 0.08)),
    ...gourdParts(0.5, 0, 0.02, 1.35, jitterColor(0xe0781e, 1, 0.08)),
    ...gourdParts(0.46, 0, 0.32, 1.15, jitterColor(0xe0781e, 2, 0.08)),
    ...gourdParts(0.5, 0.2, -0.14, 1, 0xe8c040),
  ],
  // Six jars stand on the counter in two rows of three: k = 4 lands in the second row at x = 0.12,
  // in the middle at z = 0. The three larger ones stand on the ground.
  pots: () => [
    ...[0xc0683a, MARKET_CLOTH_B, 0xd8a040, 0x3a5a9a, 0xe8dcc0, 0xa8482a].flatMap((color, k) =>
      jarParts(k < 3 ? -0.06 : 0.12, 0.68, 0.4 * ((k % 3) - 1), color, 1.15),
    ),
    ...jarParts(0.5, 0, -0.3, 0xc0683a, 2),
    ...jarParts(0.52, 0, 0.05, 0xd8a040, 1.7),
    ...jarParts(0.48, 0, 0.36, MARKET_CLOTH_B, 1.85),
  ],
  cloth: clothBolts,
  // Two baskets of loaves flank a pair of stacked rounds. Adding z to the loaf's seed keeps the
  // seeds of the two baskets apart, such as -0.38 and 0.38 for k = 0.
  bread: () => [
    ...[-0.38, 0.38].flatMap((z) => [
      drumAt(0.18, 0.15, 0.1, 8, MARKET_BASKET, 0.04, 0.73, z, { m: THATCH }),
      ...[0, 1, 2].map((k) =>
        ballAt(
          0.08,
          jitterColor(0xc8823a, 3 * k + z, 0.1),
          0.04 + 0.035 * (k - 1),
          0.79 + 0.02 * (k % 2),
          z + 0.09 * (k - 1),
          {
            sx: 1.5,
            sy: 0.7,
            ry: 0.3 * (k - 1),
          },
        ),
      ),
    ]),
    drumAt(0.16, 0.16, 0.1, 12, 0xf0c860, 0.04, 0.73, 0),
    drumAt(0.13, 0.13, 0.09, 12, 0xe8b850, 0.04, 0.825, 0),
    ...sack(0.48, -0.26, { s: 0.9, color: 0xeee2c4 }),
    ...sack(0.52, 0.12, { s: 0.85, color: 0xe2d2ae }),
    ...crate(0.5, 0.42, 0.28, { ry: 0.3 }),
  ],
};

function clothBolts(): BufferGeometry[] {
  const dyes = [0xc83a6a, 0x3a6ac8, MARKET_CLOTH_C, 0x4ab06a, 0x9a4ac8, MARKET_CLOTH_A, MARKET_CLOTH_B, 0xf08a30];
  const parts: BufferGeometry[] = [];
  // Three stacks stand side by side along z. Bolts are 0.085 thick and 0.09 apart, which leaves a
  // thin gap, and every second one is turned a little.
  [3, 2, 3].forEach((bolts, stack) => {
    for (let k = 0; k < bolts; k++) {
      // The index runs on from stack to stack and wraps: the last stack takes 6, 7 and then 0. It
      // stays within the eight dyes, so the fallback only satisfies the type.
      const dye = dyes[(3 * stack + k) % 8] ?? MARKET_CLOTH_A;
      parts.push(
        boxAt(0.34, 0.085, 0.27, dye, 0.04, 0.725 + 0.09 * k, 0.36 * (stack - 1), { ry: k % 2 ? 0.14 : 0, m: CLOTH }),
      );
    }
  });
  // Rolls of cloth one unit long lean in front of the counter, the middle one a little further
  // out.
  [MARKET_CLOTH_A, MARKET_CLOTH_B, 0x6a3a8a].forEach((dye, k) => {
    const at = { rx: 0.22, rz: 0.2, m: CLOTH };
    parts.push(drumAt(0.08, 0.08, 1, 7, dye, k % 2 ? 0.54 : 0.48, 0.5, 0.35 * (k - 1), at));
  });
  return parts;
}

/** A shallow tray with fruit piled up in it. */
export function produceHeap(x: number, y: number, z: number, color: number, size = 0.16): BufferGeometry[] {
  // The tray's centre is raised by half its height, so y is its underside. All measures are shares
  // of size, so the heap scales as a whole.
  const parts = [drumAt(size, 0.82 * size, 0.3 * size, 8, MARKET_BASKET, x, y + 0.15 * size, z, { m: THATCH })];
  const fruit = (seed: number, out: number, up: number) => {
    // A seed is a sixth of a turn and also varies the colour.
    const angle = (seed / 6) * Math.PI * 2;
    const at = { x: x + out * size * Math.cos(angle), y: y + up * size, z: z + out * size * Math.sin(angle) };
    parts.push(coloredMesh(spherePrim(0.34 * size, 6, 4), jitterColor(color, seed, 0.12), at));
  };
  for (let k = 0; k < 6; k++) fruit(k, 0.62, 0.42);
  // The seeds 0.5, 2.5 and 4.5 give 30, 150 and 270 degrees, so the upper fruits sit over the gaps
  // of the lower ring.
  for (let k = 0; k < 3; k++) fruit(2 * k + 0.5, 0.3, 0.82);
  return parts;
}

/** A pumpkin on the ground at y. */
export function gourdParts(x: number, y: number, z: number, scale = 1, color = 0xe0781e): BufferGeometry[] {
  // Three stretched balls crossed at 60 degrees give six lobes. Each is 0.105 * 0.8 = 0.084 in
  // half height, so with its centre at 0.085 it rests on the ground.
  const ribs = [0, 1, 2].map((k) =>
    ballAt(0.105, shadeColor(color, 1 - 0.05 * k), 0, 0.085, 0, { ry: (k * Math.PI) / 3, sx: 1.15, sy: 0.8, sz: 0.8 }),
  );
  return placeParts([...ribs, drumAt(0.014, 0.024, 0.07, 5, 0x5a7a34, 0, 0.185, 0, { rz: 0.25 })], {
    x,
    y,
    z,
    s: scale,
  });
}

/** Foot, belly, neck and lip; 0.17 high at scale 1. */
export function jarParts(x: number, y: number, z: number, color: number, scale = 1): BufferGeometry[] {
  // The drums meet end to end, and the thin dark one on top passes for the open mouth.
  return placeParts(
    [
      drumAt(0.072, 0.042, 0.07, 9, color, 0, 0.035, 0),
      drumAt(0.04, 0.072, 0.06, 9, shadeColor(color, 1.06), 0, 0.1, 0),
      drumAt(0.052, 0.036, 0.035, 9, shadeColor(color, 0.85), 0, 0.147, 0),
      drumAt(0.038, 0.038, 0.006, 9, 0x2a2220, 0, 0.166, 0),
    ],
    { x, y, z, s: scale },
  );
}

/** A rope with pennants that hang in its own plane. */
export function bunting(from: Point3, to: Point3, sag: number, pennants: number): BufferGeometry[] {
  const on = (t: number) => hangingPoint(from, to, sag, t);
  const parts = Array.from({ length: 6 }, (_, k) => {
    const [a, b] = [on(k / 6), on((k + 1) / 6)];
    // The extra 0.02 makes neighbouring pieces overlap, which closes the gaps where the rope
    // bends.
    return coloredMesh(layBetween(boxPrim(0.035, distanceBetween(a, b) + 0.02, 0.035), a, b), 0x4a3a2a);
  });
  const colors = [MARKET_CLOTH_A, MARKET_CLOTH_C, MARKET_CLOTH_B, MARKET_STRIPE];
  // The sign is negative because a positive turn about y swings +x toward -z. A rope that runs
  // along +z gets -90 degrees.
  const ry = -Math.atan2(to[2] - from[2], to[0] - from[0]);
  for (let k = 0; k < pennants; k++) {
    // The half step keeps pennants off the rope's ends: four of them hang at 0.125, 0.375, 0.625
    // and 0.875.
    const [x, y, z] = on((k + 0.5) / pennants);
    parts.push(coneAt(0.13, 0.3, 3, colors[k % 4] ?? MARKET_STRIPE, 0, 0, 0, { rx: Math.PI }));
    // The slice is a new array around the same geometry, so the result can be dropped. The cone is
    // flattened along z before it is turned into the rope's plane, then lowered by half its height
    // so that its base meets the rope.
    placeParts(parts.slice(-1), { sx: 1, sy: 1, sz: 0.2 });
    placeParts(parts.slice(-1), { x, y: y - 0.15, z, ry });
  }
  return parts;
}
