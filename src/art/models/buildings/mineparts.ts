/*
 * Builds mining gear as lists of coloured geometries that a caller spreads into a larger model.
 * The heap and the cart take their place on the ground as arguments, while the pickaxe, the sign
 * and the shaft pieces are made around their own origin and have to be moved. Larger pieces are
 * put together from smaller ones: the sign carries two pickaxes, and the headframe hands its
 * height on to the platform and wheel on top of it. Variety comes from seeds and loop counters fed
 * to the hash and jitter helpers, so the builders share no changing state.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, SIDES, spherePrim } from '../kit';
import { BRASS_COLOR, GOLD_COLOR, hashPair, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { flatNormals } from './kit/solids';
import {
  MINE_GLOW,
  MINE_HEAP,
  MINE_ORES,
  MINE_PLANK,
  MINE_ROPE,
  MINE_STONE,
  MINE_TIMBER,
  MINE_WHEEL,
} from './minecolors';
import { lanternParts } from './props';
import { crossBar, squareBeam, wheelRim } from './towerkit';

/** What miners work with, above the ground. */

const { LOG, PLANK, STONE } = DETAIL_MAT;
const BUCKET = 0x6a5a4a;

/**
 * Wraps round the list, so 5 gives entry 1. A negative number has a negative remainder, finds no
 * entry and falls back to the first colour.
 */
const oreColor = (k: number): number => MINE_ORES[k % MINE_ORES.length] ?? MINE_ORES[0];

/** `size` is its length; it stands upright and is turned about x by the angle. */
export function pickaxeParts(angle: number, size: number, head: number): BufferGeometry[] {
  // The handle is centred on the origin and the head sits 0.4 of the length above it. The angle is
  // applied to the finished tool, so it swings about the middle of its handle and two of them
  // cross there.
  return placeParts(
    [
      drumAt(0.028 * size, 0.036 * size, size, 6, 0x7a5230, 0, 0, 0, { m: PLANK }),
      boxAt(0.07 * size, 0.09 * size, 0.14 * size, head, 0, 0.4 * size, 0),
      ...SIDES.flatMap((side) => [
        boxAt(0.05 * size, 0.07 * size, 0.26 * size, head, 0, 0.385 * size, 0.18 * size * side, { rx: 0.22 * side }),
        flatNormals(
          drumAt(0.004, 0.045 * size, 0.16 * size, 4, head, 0, 0.335 * size, 0.37 * size * side, {
            rx: side * (Math.PI / 2 + 0.35),
          }),
        ),
      ]),
    ],
    { rx: angle },
  );
}

/** Broken stone with a few cubes of ore on it. */
export function oreHeap(x: number, z: number, size: number, seed: number, base = 0, ores = 3): BufferGeometry[] {
  // The middle lies so low that the underside of the flattened sphere sinks below `base` and no
  // gap shows.
  const middle = base + 0.22 * size;
  const parts = [coloredMesh(spherePrim(size, 7, 5), MINE_HEAP, { x, y: middle, z, sy: 0.55, m: STONE })];
  // The number of lumps grows with the size: 0.55 gives 4 + 3 = 7. The first `ores` of them become
  // ore cubes, so asking for more ore than there are lumps has no further effect.
  for (let c = 0; c < 4 + Math.round(6 * size); c++) {
    const angle = 2 * Math.PI * hashPair(c, seed);
    const away = 0.75 * size * hashPair(seed, c + 7);
    // Lumps rest higher the nearer they are to the middle, following the round of the heap: 0.3 of
    // the size above it at the centre, but 0.075 when 0.75 of the size away.
    const at = [x + away * Math.cos(angle), middle + 0.3 * (size - away), z + away * Math.sin(angle)] as const;
    const tilt = Math.PI / 4;
    parts.push(
      c < ores
        ? boxAt(0.17, 0.15, 0.17, oreColor(c + seed), at[0], at[1] + 0.05, at[2], { rx: tilt, rz: tilt })
        : boxAt(0.18, 0.14, 0.16, jitterColor(MINE_HEAP, c + seed, 0.2), ...at, {
            rx: angle,
            rz: 0.7 * angle,
            m: STONE,
          }),
    );
  }
  return parts;
}

/** Stands on the track, which runs along x. */
export function mineCart(x: number, z: number, ore: number, load = oreColor(ore)): BufferGeometry[] {
  const tilt = Math.PI / 4;
  // A drum with four sides is a box standing on its corner, so it is turned by an eighth first and
  // stretched along the track afterwards. The other order would skew it into a diamond. The top
  // edge then lies 0.42 * cos 45° = 0.297 out in z and 1.4 times that, 0.416, in x, which is where
  // the iron rims go.
  const tub = flatNormals(drumAt(0.42, 0.32, 0.4, 4, 0x6a4a30, 0, 0, 0, { ry: tilt, m: PLANK }));
  const parts = [
    ...placeParts([tub], { y: 0.42, sx: 1.4 }),
    boxAt(0.05, 0.4, 0.62, IRON_COLOR, 0, 0.42, 0),
    coloredMesh(spherePrim(0.3, 7, 5), MINE_HEAP, { y: 0.6, sx: 1.25, sy: 0.45, m: STONE }),
  ];
  for (const side of SIDES) {
    parts.push(
      boxAt(0.86, 0.06, 0.05, IRON_COLOR, 0, 0.61, 0.3 * side),
      boxAt(0.05, 0.06, 0.62, IRON_COLOR, 0.43 * side, 0.61, 0),
      ...SIDES.map((end) => crossBar(0.11, 0.05, 0x2a2a30, { x: 0.25 * end, y: 0.13, z: 0.29 * side })),
    );
  }
  // Odd lumps take the load colour and even ones go through the ore list, so a cart shows its main
  // ore mixed with others.
  for (let k = 0; k < 4; k++) {
    const [dx, dz] = [(hashPair(k, ore) - 0.5) * 0.4, (hashPair(ore, k) - 0.5) * 0.3];
    parts.push(boxAt(0.15, 0.13, 0.15, k % 2 ? load : oreColor(ore + k), dx, 0.72, dz, { rx: tilt, rz: tilt }));
  }
  return placeParts(parts, { x, z });
}

// The shaft, and what lifts out of it

export function shaftCollar(): BufferGeometry[] {
  // The jitter number is made from the position to give each side its own shade: the four curbs
  // get 4, -4, 6 and -5.
  const curb = (w: number, d: number, dx: number, dz: number) =>
    boxAt(w, 0.3, d, jitterColor(MINE_STONE, Math.round(10 * dx + 7 * dz), 0.1), dx, 0.15, dz, { m: STONE });
  // The short curbs are 0.9 long and fit exactly between the long ones. No hole is cut: a nearly
  // black plate at 0.22, below the curb's top at 0.3, passes for the depth.
  return [
    ...SIDES.flatMap((side) => [curb(1.3, 0.2, 0, 0.55 * side), curb(0.2, 0.9, 0.55 * side, 0)]),
    boxAt(0.92, 0.04, 0.92, 0x0a0a0c, 0, 0.22, 0),
    ...[-0.25, 0, 0.25].map((dx) => boxAt(0.07, 0.06, 0.95, MINE_TIMBER, dx, 0.31, 0, { m: PLANK })),
  ];
}

/**
 * The rope hangs 0.1 off the axis, at the side of the drum, and runs from 0.92 down to 0.32,
 * inside the bucket. The roof boards turn against their side, so the outer edges drop; the same
 * sign would fold them into a V.
 */
export function windlass(): BufferGeometry[] {
  return [
    ...SIDES.map((side) => boxAt(0.12, 1.15, 0.12, MINE_TIMBER, 0, 0.575, 0.5 * side, { m: LOG })),
    crossBar(0.11, 0.95, MINE_PLANK, { y: 0.95, m: LOG }),
    boxAt(0.04, 0.3, 0.04, IRON_COLOR, 0, 1.05, 0.56),
    boxAt(0.04, 0.04, 0.18, IRON_COLOR, 0, 1.2, 0.64),
    drumAt(0.02, 0.02, 0.6, 5, MINE_ROPE, 0.1, 0.62, 0),
    boxAt(0.26, 0.22, 0.26, BUCKET, 0.1, 0.42, 0, { m: PLANK }),
    ...SIDES.map((side) => boxAt(0.7, 0.05, 1.2, MINE_WHEEL, 0.24 * side, 1.32, 0, { rz: -0.55 * side, m: PLANK })),
  ];
}

export function headframe(high: number, gold: boolean): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (const a of SIDES) {
    for (const b of SIDES) {
      // The four sign pairs give 3, 1, -1 and -3, so no two legs share a jitter number.
      const wood = jitterColor(MINE_TIMBER, 2 * a + b, 0.08);
      parts.push(squareBeam([0.6 * a, 0, 0.6 * b], [0.3 * a, high, 0.3 * b], 0.15, 0.15, wood));
    }
  }
  // Half the distance between the legs at quarter `k` of the height. It must follow the legs,
  // which lean in from 0.6 to 0.3, or the cross-bars miss them: 0.525, 0.45 and 0.375.
  const half = (k: number) => 0.6 - (0.3 * k) / 4;
  for (let k = 1; k <= 3; k++) {
    const [y, side] = [(high * k) / 4, half(k)];
    for (const s of SIDES) {
      parts.push(
        boxAt(2 * side + 0.12, 0.09, 0.09, MINE_PLANK, 0, y, side * s, { m: PLANK }),
        boxAt(0.09, 0.09, 2 * side + 0.12, MINE_PLANK, side * s, y, 0, { m: PLANK }),
      );
      // A brace climbs to the next ring of bars, and the top ring has none above it.
      if (k === 3) continue;
      // Flips with the ring and with the face, so the braces zigzag upward and opposite faces
      // mirror each other. For ring 1 the +x face gets 1 and the -x face -1.
      const lean = (k + (s > 0 ? 0 : 1)) % 2 ? 1 : -1;
      const next = half(k + 1);
      parts.push(
        squareBeam(
          [s * side, y, -lean * side],
          [s * next, (high * (k + 1)) / 4, lean * next],
          0.06,
          0.06,
          shadeColor(MINE_PLANK, 0.85),
          PLANK,
        ),
      );
    }
  }
  // Raking props on the -x side, where the hoist rope comes up. They end at 0.85 of the height,
  // where the legs stand 0.345 out, close to the props' 0.35.
  for (const side of SIDES)
    parts.push(squareBeam([-1.12, 0, 0.35 * side], [-0.12, 0.85 * high, 0.35 * side], 0.12, 0.12, MINE_TIMBER));
  return [...parts, ...sheavePlatform(high), ...sheaveWheel(high + 0.72, gold)];
}

/**
 * The tall posts reach 0.795 above `high` and flank the axle, which the headframe sets at 0.72.
 * The wheel's lowest point is 0.72 - 0.62 = 0.1 above `high`, just clear of the deck's top at
 * 0.085.
 */
function sheavePlatform(high: number): BufferGeometry[] {
  return [
    boxAt(1, 0.09, 1, MINE_PLANK, 0, high + 0.04, 0, { m: PLANK }),
    ...SIDES.flatMap((side) => [
      boxAt(1, 0.05, 0.05, MINE_TIMBER, 0, high + 0.38, 0.47 * side, { m: PLANK }),
      ...SIDES.map((end) => boxAt(0.05, 0.36, 0.05, MINE_TIMBER, 0.47 * end, high + 0.22, 0.47 * side, { m: PLANK })),
      boxAt(0.12, 0.75, 0.12, MINE_TIMBER, 0, high + 0.42, 0.25 * side, { m: PLANK }),
    ]),
    ...lanternParts(-0.45, high + 0.09, 0.45, MINE_GLOW),
  ];
}

/**
 * `y` is the axle's height and must be above 0.6, because the rope runs from there down to 0.6.
 * For 3.62 it is 3.02 long with its middle at 2.11. The bucket keeps its height however tall the
 * frame is. Four bars through the hub make eight spokes.
 */
function sheaveWheel(y: number, gold: boolean): BufferGeometry[] {
  return [
    coloredMesh(new TorusGeometry(0.55, 0.07, 5, 20), MINE_WHEEL, { y }),
    wheelRim(0.451, 0.025, shadeColor(MINE_WHEEL, 0.7), { y }),
    ...[0, 1, 2, 3].map((k) => boxAt(0.045, 1.1, 0.045, 0x3a3a40, 0, y, 0, { rz: (k * Math.PI) / 4 })),
    crossBar(0.1, 0.3, gold ? GOLD_COLOR : BRASS_COLOR, { y }),
    drumAt(0.02, 0.02, y - 0.6, 5, MINE_ROPE, 0.55, (y + 0.6) / 2, 0),
    boxAt(0.32, 0.26, 0.32, BUCKET, 0.55, 0.75, 0, { m: PLANK }),
    boxAt(0.34, 0.04, 0.34, IRON_COLOR, 0.55, 0.86, 0),
  ];
}

/** Hangs from the wall at the origin and faces +x. */
export function guildSign(gold: boolean): BufferGeometry[] {
  const metal = gold ? GOLD_COLOR : IRON_COLOR;
  // Turned an eighth either way about x, the two tools cross in the plane of the board. They are
  // moved to 0.65, just in front of the board's face at 0.625.
  const pickaxes = [Math.PI / 4, -Math.PI / 4].flatMap((angle) => pickaxeParts(angle, 0.4, 0xc8ccd4));
  return [
    boxAt(0.75, 0.05, 0.05, metal, 0.37, 0.05, 0),
    boxAt(0.04, 0.5, 0.04, metal, 0.14, -0.12, 0, { rz: -0.75 }),
    ...[-0.2, 0.2].map((z) => drumAt(0.012, 0.012, 0.16, 4, 0x2a2a30, 0.6, -0.05, z)),
    boxAt(0.04, 0.04, 0.44, metal, 0.6, 0.04, 0),
    boxAt(0.03, 0.56, 0.68, metal, 0.58, -0.38, 0),
    boxAt(0.05, 0.5, 0.62, 0x7a4a26, 0.6, -0.38, 0, { m: PLANK }),
    ...placeParts(pickaxes, { x: 0.65, y: -0.38 }),
  ];
}
