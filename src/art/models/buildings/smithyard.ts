/*
 * Models the loose furnishings of a smithy yard, each as a list of coloured parts. Most builders
 * lay out their parts around a local origin at ground level and move the finished group with one
 * last placeParts, so a turn or scale acts about the piece's own foot. The rack and sign post stay
 * at that origin for the caller to place, while the fence, bush and ingot crate put x and z
 * straight into their parts. The anvil outline serves the sign's emblem too.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, rodBetween } from '../kit';
import { swordParts } from './arms';
import { GOLD_COLOR, hashPair, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { halfDisc, type Outline, prismPart } from './kit/solids';
import { crate } from './props';
import {
  SMITH_BLADE,
  SMITH_BOARD,
  SMITH_BRICK,
  SMITH_COLLAR,
  SMITH_DRESSED,
  SMITH_EMBER,
  SMITH_FLAME,
  SMITH_FOOT,
  SMITH_IRON,
  SMITH_SOOT,
  SMITH_TIMBER,
  SMITH_TUFT,
  SMITH_WATER,
  SMITH_WHITE_HOT,
} from './smithcolors';

/** What a smith keeps in the yard. */

const { BRICK, LOG, PLANK, STONE } = DETAIL_MAT;

/** An anvil from the side, its horn toward +x, standing on the origin. */
export const ANVIL_OUTLINE: Outline = [[-0.16, 0], [0.16, 0], [0.09, 0.05], [0.05, 0.11], [0.14, 0.13], [0.3, 0.17], [0.14, 0.22], [-0.16, 0.22], [-0.16, 0.14], [-0.05, 0.11], [-0.09, 0.05]]; // biome-ignore format: an anvil

/** The horn points along z, a glowing blank lies on the face. */
export function anvilStump(x: number, z: number, turn = 0): BufferGeometry[] {
  // The heights form a stack in which each part meets or slightly sinks into the one below: stump
  // to 0.42, foot from 0.43, waist from 0.505, body from 0.625, face plate up to about 0.75, where
  // the blank lies. Raising one part means raising those above it. The white-hot piece is 0.002
  // larger than the blank, so it covers the blank's end instead of sharing its surfaces.
  return placeParts(
    [
      drumAt(0.22, 0.27, 0.42, 9, 0x6a4a2a, 0, 0.21, 0, { m: LOG }),
      drumAt(0.2, 0.2, 0.02, 9, 0xa08060, 0, 0.425, 0),
      boxAt(0.26, 0.08, 0.34, SMITH_IRON, 0, 0.47, 0),
      boxAt(0.14, 0.13, 0.18, SMITH_IRON, 0, 0.57, 0),
      boxAt(0.26, 0.11, 0.48, 0x4a4c56, 0, 0.68, 0),
      boxAt(0.22, 0.015, 0.44, 0x9aa0aa, 0, 0.742, 0),
      coneAt(0.065, 0.24, 4, 0x4a4c56, 0, 0.69, 0.36, { rx: RIGHT_ANGLE }),
      boxAt(0.06, 0.05, 0.32, SMITH_FLAME, 0.02, 0.775, 0.04),
      boxAt(0.062, 0.052, 0.09, SMITH_WHITE_HOT, 0.02, 0.775, 0.21),
      drumAt(0.02, 0.02, 0.32, 5, 0x6a4a2a, 0.08, 0.785, -0.16, { rz: RIGHT_ANGLE }),
      boxAt(0.07, 0.07, 0.13, SMITH_IRON, -0.06, 0.785, -0.16),
    ],
    { x, z, ry: turn },
  );
}

/** A sledgehammer that leans on the stump. */
export function anvilSidePiece(x: number, z: number): BufferGeometry[] {
  // Takes the stump's own x and z but no turn, so the head stays on the -z side even when the
  // anvil is turned.
  return placeParts(
    [
      boxAt(0.26, 0.13, 0.13, SMITH_IRON, 0.04, 0.115, -0.32),
      boxAt(0.05, 0.14, 0.14, shadeColor(SMITH_IRON, 1.5), 0.17, 0.115, -0.32),
      rodBetween([0.04, 0.12, -0.32], [0.02, 0.72, -0.09], 0.022, 0x7a5a3a),
    ],
    { x, z },
  );
}

/** Along z; swords and axes in turn. */
export function smithWeaponRack(length: number): BufferGeometry[] {
  const parts = [
    boxAt(0.1, 0.1, length + 0.16, SMITH_TIMBER, 0, 1.06, 0, { m: PLANK }),
    boxAt(0.24, 0.06, length, shadeColor(SMITH_BOARD, 0.85), 0, 0.22, 0, { m: PLANK }),
  ];
  for (const side of [-0.5, 0.5]) {
    parts.push(
      boxAt(0.32, 0.1, 0.1, SMITH_BOARD, 0, 0.05, side * length, { m: PLANK }),
      boxAt(0.09, 1.15, 0.09, SMITH_BOARD, 0, 0.575, side * length, { m: PLANK }),
    );
  }
  // At least two slots, because the spacing below divides by slots - 1.
  const slots = Math.max(2, Math.round(length / 0.28));
  for (let k = 0; k < slots; k++) {
    const weapon = k % 2 ? axeParts() : swordParts(1, SMITH_BLADE, GOLD_COLOR);
    // Spreads the weapons evenly and keeps 0.16 free at both ends. A length of 1.4 gives 5 slots,
    // from z -0.54 to 0.54 in steps of 0.27.
    const z = 0.16 - length / 2 + ((length - 0.32) * k) / (slots - 1);
    // The foot stands in the lower shelf at y 0.22, and the tilt carries the shaft about 0.1
    // toward -x by the height of the top rail, so it rests there.
    parts.push(...placeParts(weapon, { x: 0.05, y: 0.22, z, rz: 0.12 }));
  }
  return parts;
}

/**
 * The shaft runs from y 0 to 1 with its foot on the origin, which lets the rack place an axe just
 * as it places a sword.
 */
function axeParts(): BufferGeometry[] {
  const blade: Outline = [[0, -0.1], [0.24, -0.16], [0.24, 0.16], [0, 0.06]]; // biome-ignore format: a blade
  return [
    drumAt(0.02, 0.022, 1, 5, 0x6a4a2a, 0, 0.5, 0, { m: PLANK }),
    prismPart(blade, 0.04, SMITH_BLADE, { y: 0.86 }),
    boxAt(0.045, 0.1, 0.06, SMITH_IRON, 0, 0.86, 0),
  ];
}

export function coalHeap(x: number, z: number, scale = 1): BufferGeometry[] {
  const parts = [coneAt(0.36, 0.34, 7, 0x2a262c, 0, 0.17, 0)];
  for (let k = 0; k < 6; k++) {
    const out = 0.12 + 0.16 * hashPair(k, 3);
    // Sets the lump on the cone's slope, which falls from 0.34 at the middle to 0 at radius 0.36:
    // at 0.18 out the slope is 0.17 high and the lump's centre 0.19. Steps of 2.1 radians are
    // close to a third of a turn, so lumps k and k + 3 share a direction and differ mainly in
    // distance.
    const place = [out * Math.cos(2.1 * k), 0.34 * (1 - out / 0.36) + 0.02, out * Math.sin(2.1 * k)] as const;
    parts.push(ballAt(0.08, jitterColor(0x3a3640, k, 0.25), ...place));
  }
  const shovel = [
    drumAt(0.022, 0.022, 0.8, 5, 0x7a5a3a, 0, 0.6, 0),
    boxAt(0.03, 0.2, 0.17, SMITH_IRON, 0, 0.12, 0),
    boxAt(0.03, 0.03, 0.14, 0x7a5a3a, 0, 1, 0),
  ];
  return placeParts([...parts, ...placeParts(shovel, { x: 0.08, y: 0.08, rz: -0.35 })], { x, z, s: scale });
}

/** Along x, steaming at its -x end. */
export function quenchTrough(x: number, z: number, length: number): BufferGeometry[] {
  // The trough is a solid box, so the water is a thin slab whose top, at 0.405, lies just above
  // the wood and leaves a rim 0.05 wide. The bands follow the length, 0.12 in from either end.
  return placeParts(
    [
      boxAt(length, 0.4, 0.48, SMITH_BOARD, 0, 0.2, 0, { m: PLANK }),
      boxAt(length - 0.1, 0.02, 0.38, SMITH_WATER, 0, 0.395, 0),
      ...[-1, 1].map((side) => boxAt(0.05, 0.39, 0.5, SMITH_IRON, side * (length / 2 - 0.12), 0.2, 0)),
      ballAt(0.14, 0xeef2f4, -0.15, 0.5, 0, { sx: 1.3, sy: 0.95 }),
      ballAt(0.11, 0xf4f6f8, -0.02, 0.63, 0.05, { sx: 1.3 }),
      ballAt(0.08, 0xf8fafa, 0.12, 0.74, 0.1, { sx: 1.3 }),
    ],
    { x, z },
  );
}

/** Its wheel is in front, at +x. */
export function oreBarrow(x: number, z: number, turn = 0): BufferGeometry[] {
  // A drum with four sides turned by an eighth becomes a square tub with its sides along the axes.
  // The stretch sits in an outer placement because it must come after that turn; before it, the
  // tub would be skewed.
  const bed = placeParts([drumAt(0.42, 0.3, 0.26, 4, SMITH_BOARD, 0, 0, 0, { ry: Math.PI / 4, m: PLANK })], {
    y: 0.45,
    sx: 1.05,
    sy: 1,
    sz: 0.68,
  });
  const parts = [
    ...bed,
    drumAt(0.17, 0.17, 0.06, 12, 0x5a3a20, 0.42, 0.17, 0, { rx: RIGHT_ANGLE, m: PLANK }),
    drumAt(0.05, 0.05, 0.1, 8, SMITH_IRON, 0.42, 0.17, 0, { rx: RIGHT_ANGLE }),
  ];
  for (const side of [-1, 1]) {
    parts.push(
      rodBetween([0.42, 0.17, 0.05 * side], [-0.66, 0.44, 0.24 * side], 0.025, SMITH_TIMBER),
      boxAt(0.05, 0.36, 0.05, SMITH_TIMBER, -0.25, 0.18, 0.17 * side, { m: PLANK }),
    );
  }
  // Column k % 3 and row k % 2 together give six different spots. The last two lumps lie 0.06
  // higher, to heap the load.
  [0x8a5a44, 0x6a6a74, 0xa86a4a, 0x5a5660, 0xc89a50, 0x8a5a44].forEach((ore, k) => {
    parts.push(ballAt(0.11, ore, 0.2 * ((k % 3) - 1), k < 4 ? 0.6 : 0.66, k % 2 ? 0.08 : -0.08, { sy: 0.85, ry: k }));
  });
  return placeParts(parts, { x, z, ry: turn });
}

/** A brick shaft that smelts ore; it is tapped on its +x side. */
export function bloomeryFurnace(x: number, z: number, height: number): BufferGeometry[] {
  const top = 0.22 + height;
  // Follows the shaft's taper from 0.5 at the foot to 0.3 at the top, plus 0.015 to stand proud.
  // At share 0.3 the shaft is 0.44 wide in radius and the hoop about 0.455. A change to the
  // shaft's radii has to be repeated here.
  const hoop = (share: number) => {
    const radius = 0.5 - 0.2 * share + 0.015;
    return drumAt(radius - 0.01, radius + 0.01, 0.06, 12, SMITH_IRON, 0, 0.22 + share * height, 0);
  };
  return placeParts(
    [
      drumAt(0.6, 0.64, 0.22, 12, SMITH_FOOT, 0, 0.11, 0, { m: STONE }),
      drumAt(0.3, 0.5, height, 12, SMITH_BRICK, 0, 0.22 + height / 2, 0, { m: BRICK }),
      drumAt(0.36, 0.36, 0.12, 12, SMITH_COLLAR, 0, top, 0, { m: BRICK }),
      drumAt(0.26, 0.26, 0.02, 12, SMITH_SOOT, 0, top + 0.065, 0),
      drumAt(0.135, 0.135, 0.02, 10, SMITH_EMBER, 0, top + 0.08, 0),
      hoop(0.3),
      hoop(0.7),
      boxAt(0.1, 0.3, 0.32, SMITH_EMBER, 0.46, 0.45, 0),
      halfDisc(0.16, 0.1, SMITH_FLAME, { x: 0.46, y: 0.6 }),
      boxAt(0.12, 0.08, 0.5, SMITH_DRESSED, 0.54, 0.26, 0, { m: STONE }),
    ],
    { x, z },
  );
}

/** Its arm reaches toward -z over the path. */
export function smithSignPost(height: number): BufferGeometry[] {
  // The hanging parts are measured down from the top, so a taller post keeps its sign intact. With
  // height 2 the arm is at 1.9 and the board's centre at 1.45.
  const board = height - 0.55;
  return [
    boxAt(0.28, 0.2, 0.28, SMITH_FOOT, 0, 0.1, 0, { m: STONE }),
    boxAt(0.13, height, 0.13, SMITH_TIMBER, 0, height / 2, 0, { m: LOG }),
    boxAt(0.06, 0.06, 0.82, SMITH_IRON, 0, height - 0.1, -0.38),
    rodBetween([0, height - 0.4, -0.05], [0, height - 0.12, -0.3], 0.02, SMITH_IRON),
    ballAt(0.05, GOLD_COLOR, 0, height - 0.1, -0.8),
    boxAt(0.07, 0.48, 0.56, SMITH_BOARD, 0, board, -0.6 + 0.02, { m: PLANK }),
    ...[-0.25, 0.25].map((up) => boxAt(0.09, 0.05, 0.6, SMITH_TIMBER, 0, board + up, -0.58, { m: PLANK })),
    ...[-0.38, -0.78].map((z) => boxAt(0.02, 0.18, 0.02, SMITH_IRON, 0, height - 0.2, z)),
    ...[-0.05, 0.05].flatMap((x) => placeParts(signEmblem(0.15, 0.035, GOLD_COLOR), { x, y: board, z: -0.58 })),
  ];
}

/** An anvil, twice `half` high, seen from both sides. */
function signEmblem(half: number, thick: number, color: number): BufferGeometry[] {
  // 0.22 is the height of ANVIL_OUTLINE, so s scales it to 2 * half: a half of 0.15 gives about
  // 1.36. Lowering by half then centres the emblem, as the outline starts at y 0.
  const s = (2 * half) / 0.22;
  return [prismPart(ANVIL_OUTLINE, thick, color, { y: -half, z: 0.05, ry: RIGHT_ANGLE, sx: 0.8 * s, sy: s, sz: 1 })];
}

export function smithFence(from: number, to: number, x: number): BufferGeometry[] {
  const run = to - from;
  // A run of 2.2 gives 4 spans and 5 posts. The run has to round to at least one span, since the
  // posts divide by it.
  const spans = Math.round(run / 0.55);
  const posts = Array.from({ length: spans + 1 }, (_, k) =>
    boxAt(0.07, 0.42, 0.07, SMITH_TIMBER, x, 0.21, from + (run * k) / spans, { m: LOG }),
  );
  const rails = [0.18, 0.34].map((y) => boxAt(0.04, 0.05, run, SMITH_BOARD, x, y, (from + to) / 2, { m: PLANK }));
  return [...posts, ...rails];
}

export function yardBush(x: number, z: number): BufferGeometry[] {
  return [
    ballAt(0.3, jitterColor(SMITH_TUFT, 7 * x + z, 0.12), x, 0.2, z, { sy: 0.75 }),
    ballAt(0.07, 0xd85a3a, x + 0.12, 0.4, z - 0.1),
  ];
}

/** A crate with five ingots on its lid. */
export function ingotCrate(x: number, z: number): BufferGeometry[] {
  // Steps of 0.07 are one ingot's thickness.
  const heights = [0.49, 0.49, 0.56, 0.56, 0.63];
  return [
    ...crate(x, z, 0.45, { ry: 0.2 }),
    ...heights.map((y, k) =>
      boxAt(0.26, 0.07, 0.1, k < 3 ? GOLD_COLOR : 0x8a8e98, x + (k % 2 ? 0.03 : 0), y, z - 0.13 + 0.13 * (k % 3), {
        ry: 0.2,
      }),
    ),
  ];
}
