/*
 * Puts together the geometries of a dwelling plot for a given level, choosing one of three fixed
 * layouts. The cottages, props and lean-to come from other modules, while the fences, paths, beds
 * and washing are made here by small helpers. Those helpers build around their own origin or
 * directly in plot coordinates, with the street toward +x. The layouts are plain numbers that have
 * to agree with one another, such as a path with its gate, and a cottage with the roof point
 * reported for it.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, cylinderPrim, type Point3, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { cottageParts } from './cottage';
import { hashPair, jitterColor, shadeColor, TIMBER_COLOR } from './kit/color';
import { leanToRoof } from './kit/roofs';
import { barrel, bench, logPile, pottedPlant, smallTree, wellParts } from './props';

/** Where the townspeople live: one cottage with a garden, then two, then three around a court. */

const { CLOTH, COBBLE, GRASS, PLANK, SOIL, STONE } = DETAIL_MAT;
const FENCE_WOOD = 0xa07c50;

/**
 * Every level below 2 gets the first layout and every level from 3 on the last, so no level is
 * without a model. houseRoofPoint uses the same limits and must keep them.
 */
export function houseGeometry(level: number): BufferGeometry[] {
  if (level < 2) return gardenCottage();
  return level < 3 ? pairOfCottages() : courtOfCottages();
}

/** On the ridge of the largest cottage: the plot's highest thing is only smoke. */
export function houseRoofPoint(level: number): Point3 {
  // The points repeat x and z of the cottage that smokes in each layout and lie 0.1 below h + rh:
  // 1.75 + 1.4 - 0.1 = 3.05, and 2.05 + 1.45 - 0.1 = 3.4. Moving or resizing that cottage means
  // changing them too.
  if (level < 2) return [-0.35, 3.05, -0.1];
  return level < 3 ? [0.05, 3.4, -1.05] : [-1.15, 3.4, -1];
}

function gardenCottage(): BufferGeometry[] {
  // The path runs at z = -0.1, where the long fence has its gate. The short fences span x from
  // 0.95 to 2.25 and so end at the corners of the long one, at z = -2.2 and 2.2.
  return [
    ...yardPatch(1.6, 0, 1.4, 4.4),
    ...cottageParts({
      x: -0.35,
      z: -0.1,
      W: 2.1,
      D: 2.6,
      h: 1.75,
      rh: 1.4,
      kind: 'tile',
      pal: 0,
      chim: -1,
      smoke: true,
    }),
    ...yardPath(0.85, 2.3, -0.1),
    ...yardFence(2.25, 0, 4.4, 'z', -0.1),
    ...yardFence(1.6, -2.2, 1.3, 'x'),
    ...yardFence(1.6, 2.2, 1.3, 'x'),
    ...vegetableBed(1.55, 1.3, 0.8, 1.1),
    ...yardFlowers(1, -0.6, 0xff5a8a),
    ...yardFlowers(1, 0.45, 0xffe070),
    ...firewood(-1.75, 0.55),
    ...waterButt(-1.75, -1.3),
    ...bench(1.6, -1.35, 0.8, 0, 0x8a5a33),
  ];
}

function pairOfCottages(): BufferGeometry[] {
  // A gate counts from the middle of its fence, not in plot coordinates: 1.05 + 0.35 = 1.4 is the
  // z of the second path. The first path, at -1.05, passes beside the fence, which starts at -0.2,
  // and needs no gate. The lean-to sits at x = 0.05 - 2.1 / 2 = -1, against the back wall of the
  // tiled cottage, with its two posts set around the same z.
  return [
    ...yardPatch(1.75, 1.05, 1.1, 2.5),
    ...cottageParts({
      x: 0.05,
      z: -1.05,
      W: 2.1,
      D: 2.3,
      h: 2.05,
      rh: 1.45,
      kind: 'tile',
      pal: 0,
      timber: true,
      dormer: true,
      chim: 0,
      smoke: true,
    }),
    ...leanToRoof(0.65, 1.5, 0.35, 1.25, 0x7a5a3a, { x: -1, z: -1.05, ry: Math.PI, kind: 'shingle' }),
    ...[-0.68, 0.68].map((z) =>
      coloredMesh(boxPrim(0.08, 0.95, 0.08), TIMBER_COLOR, { x: -1.6, y: 0.475, z: z - 1.05, m: PLANK }),
    ),
    ...firewood(-1.32, -1.25),
    ...cottageParts({
      x: -0.85,
      z: 1.4,
      W: 1.9,
      D: 1.55,
      h: 1.5,
      rh: 1.15,
      kind: 'thatch',
      pal: 2,
      ridgeX: true,
      chim: 0,
    }),
    ...yardPath(1.25, 2.3, -1.05),
    ...yardPath(0.3, 2.3, 1.4),
    ...yardFence(2.3, 1.05, 2.5, 'z', 0.35),
    ...yardFence(1.75, -0.2, 1.1, 'x'),
    ...vegetableBed(1, 2, 0.6, 0.5),
    ...yardFlowers(1.4, -0.5, 0xffe070),
    ...waterButt(0.45, 0.35),
    ...bench(1.8, 0.35, 0.7, 0, 0x8a5a33),
  ];
}

function courtOfCottages(): BufferGeometry[] {
  // The paving covers x from 0 to 2.3. The fence on the street side begins only at z = 1.75 - 0.65
  // = 1.1, so the court is entered beside it and no fence here has a gate.
  return [
    coloredMesh(boxPrim(2.3, 0.05, 2.75), 0xa89878, { x: 1.15, y: 0.025, z: 0.97, m: COBBLE }),
    ...cottageParts({
      x: -1.15,
      z: -1,
      W: 2,
      D: 2.4,
      h: 2.05,
      rh: 1.45,
      kind: 'tile',
      pal: 0,
      timber: true,
      dormer: true,
      chim: 0,
      smoke: true,
    }),
    ...cottageParts({
      x: 1.3,
      z: -1.45,
      W: 1.6,
      D: 1.45,
      h: 1.5,
      rh: 1.1,
      kind: 'thatch',
      pal: 2,
      ridgeX: true,
      chim: 1,
    }),
    ...cottageParts({ x: -1.25, z: 1.5, W: 1.75, D: 1.4, h: 1.5, rh: 1, kind: 'slate', pal: 3, ridgeX: true, chim: 0 }),
    ...wellParts(0.95, 0.65, 0.92, 0xa04a30),
    ...smallTree(1.65, 1.8, 0.8, 0x5a9a3a),
    ...pottedPlant(2.2, -0.35, 1.1),
    ...washingLine(0.3, 1.75, 1, [0xe8e0d0, 0x6a8ab8, 0xc8503a]),
    ...yardFence(2.3, 1.75, 1.3, 'z'),
    ...yardFence(1.15, 2.35, 2.3, 'x'),
    ...firewood(0.25, -1.5),
    ...yardFlowers(0.25, -2.15, 0xff5a8a),
    ...bench(0.25, -0.1, 0.7, 0, 0x8a5a33),
  ];
}

// The yard

/** Half the way through a fence, from the gate's middle. */
const GATE = 0.3;

/** Along x or z around (x, z), with a way through at `gate` along the axis. */
function yardFence(x: number, z: number, length: number, axis: 'x' | 'z', gate?: number): BufferGeometry[] {
  // Pickets are spread evenly from end to end, so their spacing gives way and not the length: 4.4
  // / 0.34 rounds to 13 intervals of 0.338, which means 14 places for pickets.
  const intervals = Math.max(3, Math.round(length / 0.34));
  const step = length / intervals;
  const parts: BufferGeometry[] = [];
  for (let i = 0; i <= intervals; i++) {
    const along = i * step - length / 2;
    const fromGate = gate === undefined ? Number.POSITIVE_INFINITY : Math.abs(along - gate);
    // The slack of 0.02 keeps a picket that stands just at the gate's edge. With a gate at -0.1 in
    // a fence of 4.4, the pickets at -0.169 and 0.169 fall away.
    if (fromGate < GATE - 0.02) continue;
    // Thicker, taller posts stand at both ends and next to the gate: less than one step from its
    // edge there can be only the nearest picket on either side. Without a gate the distance is
    // infinite and only the ends qualify.
    const stout = i === 0 || i === intervals || fromGate - GATE < step;
    const [size, high] = stout ? [boxPrim(0.08, 0.62, 0.08), 0.31] : [boxPrim(0.05, 0.5, 0.07), 0.25];
    parts.push(coloredMesh(size, jitterColor(FENCE_WOOD, 3 * i, 0.04), { y: high, z: along, m: PLANK }));
  }
  const runs = gate === undefined ? [[-length / 2, length / 2]] : [[-length / 2, gate - GATE], [gate + GATE, length / 2]]; // biome-ignore format: runs of rails
  for (const [from = 0, to = 0] of runs) {
    // The rails stop at the gate's edges, for example from -2.2 to -0.4 and from 0.2 to 2.2. A
    // gate must therefore lie more than GATE away from both ends of the fence, or a rail would get
    // no length or a negative one.
    for (const y of [0.17, 0.4]) {
      const rail = boxPrim(0.035, 0.05, to - from);
      parts.push(coloredMesh(rail, shadeColor(FENCE_WOOD, 0.9), { y, z: (from + to) / 2, m: PLANK }));
    }
  }
  // The quarter turn takes +z to +x, so a positive gate also lies toward +x on a fence along x.
  return placeParts(parts, { x, z, ry: axis === 'x' ? RIGHT_ANGLE : 0 });
}

function yardPatch(x: number, z: number, width: number, depth: number): BufferGeometry[] {
  return [coloredMesh(boxPrim(width, 0.04, depth), 0x7f9a4e, { x, y: 0.02, z, m: GRASS })];
}

/** Flat stones from a door to the street. */
function yardPath(from: number, to: number, z: number): BufferGeometry[] {
  // The stones share the way evenly: from 0.85 to 2.3 there are 5, one every 0.29, and at 0.26
  // each they leave narrow joints. Width, shift and turn use different hash pairs so that they do
  // not vary in step.
  const stones = Math.round((to - from) / 0.3);
  return Array.from({ length: stones }, (_, k) => {
    const stone = boxPrim(0.26, 0.05, 0.42 + 0.1 * hashPair(k, from));
    return coloredMesh(stone, jitterColor(0xaaa08c, k + 9 * z, 0.08), {
      x: from + ((k + 0.5) / stones) * (to - from),
      y: 0.032,
      z: z + 0.06 * (hashPair(k, z) - 0.5),
      ry: 0.16 * (hashPair(k, to) - 0.5),
      m: STONE,
    });
  });
}

function yardFlowers(x: number, z: number, color: number): BufferGeometry[] {
  const parts = [coloredMesh(spherePrim(0.16, 8, 5), 0x4e8e3c, { y: 0.08, sy: 0.7 })];
  // Steps of 2.4 radians, close to the golden angle, scatter the blossoms around the bush without
  // lining them up. Numbers 0 and 3 are white, the other three take the given colour.
  for (let k = 0; k < 5; k++) {
    const at = { x: 0.11 * Math.cos(2.4 * k), y: 0.19 + 0.03 * (k % 2), z: 0.11 * Math.sin(2.4 * k) };
    parts.push(coloredMesh(spherePrim(0.042, 5, 4), k % 3 ? color : 0xffffff, at));
  }
  return placeParts(parts, { x, z });
}

function vegetableBed(x: number, z: number, width: number, depth: number): BufferGeometry[] {
  // The soil is 0.04 narrower on each side and 0.02 higher than the planks, so these show as a rim
  // around it.
  const parts = [
    coloredMesh(boxPrim(width, 0.1, depth), 0x8a6a44, { y: 0.05, m: PLANK }),
    coloredMesh(boxPrim(width - 0.08, 0.12, depth - 0.08), 0x5e442c, { y: 0.06, m: SOIL }),
  ];
  // Rows are counted along x and plants along z, at least two of each. A bed of 0.8 by 1.1 gets 3
  // rows of 4. Odd rows are lighter and flatter, so neighbouring rows look like different crops.
  const rows = Math.max(2, Math.round(width / 0.27));
  const plants = Math.max(2, Math.round(depth / 0.25));
  for (let row = 0; row < rows; row++) {
    for (let k = 0; k < plants; k++) {
      const at = {
        x: ((row + 0.5) / rows - 0.5) * (width - 0.08),
        y: 0.15,
        z: ((k + 0.5) / plants - 0.5) * (depth - 0.08),
      };
      const cabbage = jitterColor(row % 2 ? 0x7ab04a : 0x4c8a40, 5 * row + k, 0.12);
      parts.push(coloredMesh(spherePrim(0.075, 6, 4), cabbage, { ...at, sy: row % 2 ? 0.9 : 1.3 }));
    }
  }
  return placeParts(parts, { x, z });
}

function firewood(x: number, z: number): BufferGeometry[] {
  return logPile(x, z, 0.75, 3);
}

function waterButt(x: number, z: number): BufferGeometry[] {
  // The blue disc reaches just above the barrel's height of 0.5; lower, it would be lost inside.
  return [
    ...barrel(x, z, { r: 0.19, h: 0.5 }),
    coloredMesh(cylinderPrim(0.145, 0.145, 0.02, 10), 0x4a7aa0, { x, y: 0.515, z }),
  ];
}

/** Washing between two posts, along z. */
function washingLine(x: number, z: number, length: number, colors: readonly number[]): BufferGeometry[] {
  // Each cloth fills 78 percent of its share of the line, which leaves gaps. Three on a length of
  // 1 hang at -0.333, 0 and 0.333.
  const share = length / colors.length;
  return placeParts(
    [
      ...[-0.5, 0.5].map((side) =>
        coloredMesh(cylinderPrim(0.025, 0.03, 1.15, 5), FENCE_WOOD, { y: 0.575, z: side * length, m: PLANK }),
      ),
      coloredMesh(boxPrim(0.012, 0.012, length), 0xe8e0c8, { y: 1.08 }),
      ...colors.map((color, k) => {
        const high = k % 2 ? 0.42 : 0.34;
        // The middle is lowered by half the cloth's height, so long and short ones all hang from
        // the cord at 1.08. The tilt grows with k from the second cloth, which hangs straight.
        const at = { x: 0.01, y: 1.08 - high / 2, z: (k + 0.5) * share - length / 2, rz: 0.05 * (k - 1), m: CLOTH };
        return coloredMesh(boxPrim(0.018, high, share * 0.78), color, at);
      }),
    ],
    { x, z },
  );
}
