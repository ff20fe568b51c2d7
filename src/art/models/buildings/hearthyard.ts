/*
 * Builds the trees, toys and furniture of the yard as lists of geometries, each positioned by
 * ground coordinates x and z. Most pieces are modelled around their own origin and moved as a
 * whole by placeParts at the end, while the tree and its swing add x and z to each part directly.
 * The tree is the junction: a flag decides whether it carries the treehouse or the branch swing,
 * and its trunk height follows from that choice. Scatter is hashed from fixed indices, so nothing
 * here changes between calls.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, SIDES, tubeBetween } from '../kit';
import { HEARTH_FLOWER_B, HEARTH_GLASS, HEARTH_TREE } from './hearthcolors';
import { familyEmblem, smallGableRoof } from './hearthparts';
import { hashPair, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals } from './kit/solids';
import { ringSet } from './towerdeck';
import { ringPoint } from './towerkit';

/** Where the children play. */

const { CLOTH, LOG, PLANK, SOIL } = DETAIL_MAT;
const TRUNK = 0x6a4a2e;
const ROPE = 0xe0d0a8;
const BOARD = 0x9a6a3a;
const POST = 0x7a5030;

/**
 * Four-sided and very thin, since ropes are numerous and small.
 */
const rope = (a: Point3, b: Point3): BufferGeometry => tubeBetween(a, b, 0.012, 0.012, ROPE, 4);

// The tree

/** In blossom, with a swing on a branch or a house in its crown. */
export function blossomTree(x: number, z: number, s: number, house: boolean): BufferGeometry[] {
  // The treehouse has fixed heights, with its floor at 1.75, so its trunk is fixed at 2.7 too and
  // s changes only the spread and crown. Without the house the trunk scales: s = 1 gives 1.35 and
  // a crown centred at 1.9.
  const trunk = house ? 2.7 : 1.35 * s;
  const crown = trunk + 0.55 * s;
  // Pushes the crown the opposite way from the treehouse, which is placed at +0.12 and +0.1, so
  // that the blossom covers less of it.
  const [dx, dz] = house ? [-0.12, -0.18] : [0, 0];
  // Rows are x, y, z and radius in units of s. Order matters: the first five balls lie below the
  // crown's centre and the last two above it, and the colour choice below depends on that index.
  const balls = [
    [0, -0.12, 0, 0.62], [0.42, -0.2, 0.22, 0.44], [-0.4, -0.15, -0.28, 0.46], [-0.3, -0.18, 0.38, 0.4],
    [0.32, -0.12, -0.38, 0.42], [0.12, 0.28, 0.08, 0.46], [-0.22, 0.22, -0.12, 0.38],
  ] as const; // biome-ignore format: one crown
  const at = (px: number, y: number, pz: number) => [x + dx + px * s, y, z + dz + pz * s] as const;
  const parts = [
    drumAt(0.11 * s, 0.2 * s, trunk, 8, TRUNK, x, trunk / 2, z, { rz: 0.05, m: LOG }),
    ...[0.4, 2.5, 4.4].flatMap((angle) =>
      placeParts(ringSet([coneAt(0.12 * s, 0.3, 5, TRUNK, 0, 0.1, 0, { rz: 0.4 })], angle, 0.17 * s, 0.03), { x, z }),
    ),
    ...[
      [-2.4, 0.9],
      [0.9, 0.765],
    ].map(([angle = 0, long = 1]) => {
      // biome-ignore format: two branches
      const end = ringPoint(angle, 0.55 * long * s, trunk + 0.75 * long * s);
      // Starts 0.05 below the trunk's nominal top so that the joint is buried. For s = 1 the
      // shorter branch ends about 0.42 out and 0.57 up, inside the crown.
      return tubeBetween([x, trunk - 0.05, z], [x + end[0], end[1], z + end[2]], 0.09 * s, 0.05 * s, TRUNK, 6);
    }),
    ...balls.map(([px, py, pz, r], i) => {
      // Deeper pink for the five low balls, paler for the two on top, which reads as light from
      // above.
      const color = i < 5 ? mixColor(HEARTH_TREE, 0xd2789a, 0.35) : mixColor(HEARTH_TREE, 0xffd2e2, 0.45);
      return ballAt(r * s, jitterColor(color, 5 * i + 1, 0.05), ...at(px, crown + py * s, pz), { sy: 0.88 });
    }),
    ...[
      [0.55, -0.1],
      [-0.15, 0.55],
      [-0.55, 0.1],
    ].map(
      (
        [px = 0, pz = 0], // biome-ignore format: three twigs
      ) => ballAt(0.18 * s, 0x5a9a48, ...at(px, crown - 0.35 * s, pz)),
    ),
  ];
  for (let k = 0; k < 4; k++) {
    const out = 0.5 + 0.2 * hashPair(k, 4);
    // Left unscaled because the at helper multiplies by s; the petal's radius below carries its
    // own s because it is added to x and z directly. The petals lie on the ground and ignore the
    // crown's offset.
    const blossom = ringPoint(2.39 * k, out, 0);
    const petal = ringPoint(1.9 * k + 0.4, (0.35 + 0.4 * hashPair(k, 2)) * s, 0.065);
    parts.push(
      ballAt(0.07 * s, 0xfff4f8, ...at(blossom[0], crown + (0.1 + 0.3 * hashPair(k, 9)) * s, blossom[2])),
      drumAt(0.09, 0.09, 0.012, 7, 0xf4bcd0, x + petal[0], petal[1], z + petal[2]),
    );
  }
  // The treehouse is moved into place here, but the swing takes x, z and s itself because its beam
  // height depends on the tree's scale.
  return [...parts, ...(house ? placeParts(treehouse(), { x: x + 0.12, z: z + 0.1 }) : branchSwing(x, z, s))];
}

const seatColor = 0xd84a3a;
/**
 * The argument names the long direction: 'x' squeezes z to 0.6 and the reverse. Both swings pass
 * the direction in which their seat is wide.
 */
const wornPatch = (x: number, z: number, along: 'x' | 'z'): BufferGeometry =>
  drumAt(0.36, 0.4, 0.03, 12, 0x8a7050, x, 0.07, z, { ...(along === 'x' ? { sz: 0.6 } : { sx: 0.6 }), m: SOIL });

function branchSwing(x: number, z: number, s: number): BufferGeometry[] {
  // Only the beam and the ropes' upper ends follow the scale; the seat stays at 0.42. At s = 1 the
  // beam is at 1.35, level with the trunk's top, and s must stay large enough to keep it above the
  // seat.
  const beam = 1.2 * s + 0.15;
  return [
    boxAt(0.95, 0.08, 0.08, TRUNK, x - 0.48, beam, z, { rz: -0.1, m: LOG }),
    ...SIDES.map((side) => rope([x - 0.62, 0.42, z + 0.17 * side], [x - 0.62, beam, z + 0.02 * side])),
    boxAt(0.2, 0.05, 0.46, seatColor, x - 0.62, 0.42, z, { m: PLANK }),
    wornPatch(x - 0.62, z, 'z'),
  ];
}

/**
 * Modelled from the ground up around its own origin, without scale. The heights form a chain:
 * floor at 1.75, walls up to 2.35, where the roof begins, and ridge at 2.75 with the pole on it.
 * Shifting one means shifting those above, along with the ladder and swing ropes that reach up to
 * the floor.
 */
function treehouse(): BufferGeometry[] {
  const wall = 0xc8904e;
  // The fourth corner, at negative x and z, gets no post because the cabin stands there. The two
  // rails run along the open sides and join these three.
  const corners = [[1, -1], [1, 1], [-1, 1]] as const; // biome-ignore format: three corners
  return [
    boxAt(1, 0.09, 0.86, BOARD, 0, 1.75, 0, { m: PLANK }),
    ...corners.map(([a, b]) => boxAt(0.05, 0.36, 0.05, POST, 0.47 * a, 1.95, 0.4 * b)),
    boxAt(0.05, 0.05, 0.82, POST, 0.47, 2.11, 0),
    boxAt(0.96, 0.05, 0.05, POST, 0, 2.11, 0.4),
    boxAt(0.09, 1.75, 0.09, TRUNK, 0.42, 0.875, 0.36, { m: LOG }),
    tubeBetween([0.42, 1.3, 0.36], [0.1, 1.72, 0.1], 0.035, 0.035, TRUNK, 5),
    boxAt(0.66, 0.56, 0.6, wall, -0.1, 2.07, -0.1, { m: PLANK }),
    ...placeParts(smallGableRoof(0.7, 0.64, 0.4, 2.35, 0xd2504a, wall), { x: -0.1, z: -0.1 }),
    boxAt(0.03, 0.34, 0.22, 0x2a1a10, 0.23, 1.98, -0.1),
    boxAt(0.16, 0.16, 0.03, HEARTH_GLASS, -0.1, 2.12, 0.205),
    drumAt(0.012, 0.012, 0.5, 4, 0x5a3a20, -0.1, 3, -0.1),
    ...placeParts([familyEmblem(0.11, HEARTH_FLOWER_B, 0.02)], { x: -0.1, y: 3.13, z: 0.02 }),
    ...SIDES.map((side) => rope([0.52, 0, 0.22 + 0.12 * side], [0.52, 1.75, 0.22 + 0.12 * side])),
    ...[1, 2, 3, 4].map((k) => boxAt(0.04, 0.03, 0.26, BOARD, 0.52, 0.35 * k, 0.22)),
    ...SIDES.map((side) => rope([-0.15 + 0.2 * side, 0.42, 0.43], [-0.15 + 0.2 * side, 1.71, 0.43])),
    boxAt(0.5, 0.05, 0.2, seatColor, -0.15, 0.42, 0.43, { m: PLANK }),
    wornPatch(-0.15, 0.43, 'x'),
  ];
}

// Toys and a table

export function picnicTable(x: number, z: number): BufferGeometry[] {
  const wood = { m: PLANK };
  // Modelled around the origin at ground level; benches and legs are mirrored through SIDES, and
  // the inner loop sets a leg near each bench end.
  const parts = [
    boxAt(1, 0.06, 0.56, BOARD, 0, 0.62, 0, wood),
    ...SIDES.flatMap((side) => [
      boxAt(0.06, 0.6, 0.5, POST, 0.38 * side, 0.3, 0, wood),
      boxAt(1, 0.05, 0.22, BOARD, 0, 0.36, 0.48 * side, wood),
      ...SIDES.map((end) => boxAt(0.05, 0.34, 0.18, POST, 0.38 * end, 0.17, 0.48 * side, wood)),
    ]),
    drumAt(0.13, 0.11, 0.06, 12, 0xd09048, -0.15, 0.69, 0),
    drumAt(0.1, 0.1, 0.01, 12, 0xa02838, -0.15, 0.724, 0),
    drumAt(0.1, 0.08, 0.12, 9, 0xc89a5a, 0.22, 0.72, 0.05),
    coloredMesh(new TorusGeometry(0.09, 0.012, 4, 8, Math.PI), 0x8a6a3a, { x: 0.22, y: 0.78, z: 0.05 }),
  ];
  // Eight cloth squares, 0.2 wide, meet edge to edge and cover 0.8 by 0.4 of the 1 by 0.56 top.
  // Columns sit at -0.3, -0.1, 0.1 and 0.3. The height 0.656 puts their underside exactly on the
  // board, whose surface is at 0.65.
  for (let column = 0; column < 4; column++) {
    for (let row = 0; row < 2; row++) {
      const color = (column + row) % 2 ? 0xffffff : 0xe04a5a;
      parts.push(boxAt(0.2, 0.012, 0.2, color, 0.2 * (column - 1.5), 0.656, 0.2 * (row - 0.5), { m: CLOTH }));
    }
  }
  return placeParts(parts, { x, z });
}

/**
 * The horse looks along +x before turn is applied. The sizes inside are enlarged by 1.3 on
 * placement, so measure clearances with that factor.
 */
export function rockingHorse(x: number, z: number, turn: number): BufferGeometry[] {
  const body = 0xf2e2c8;
  // A function, so each side gets its own geometry. The arc covers 0.42 of a half turn; rotating
  // by -0.71 makes it run from -0.71 to -0.29 of pi, centred on straight down, which puts the
  // lowest point under the saddle.
  const runner = () => new TorusGeometry(0.4, 0.025, 4, 10, 0.42 * Math.PI).rotateZ(-0.71 * Math.PI);
  return placeParts(
    [
      ...SIDES.flatMap((side) => [
        coloredMesh(runner(), 0xb83a3a, { y: 0.44, z: 0.08 * side }),
        ...SIDES.map((end) => boxAt(0.04, 0.2, 0.04, body, 0.15 * end, 0.18, 0.07 * side)),
        ballAt(0.014, 0x2a1a10, 0.31, 0.63, 0.05 * side),
      ]),
      boxAt(0.42, 0.16, 0.16, body, 0, 0.34, 0),
      boxAt(0.11, 0.26, 0.11, body, 0.2, 0.5, 0, { rz: -0.35 }),
      boxAt(0.16, 0.1, 0.1, body, 0.28, 0.6, 0),
      boxAt(0.16, 0.04, 0.18, 0xd83a4a, 0, 0.44, 0, { m: CLOTH }),
      boxAt(0.05, 0.26, 0.04, 0xc84a3a, 0.14, 0.53, 0, { rz: -0.35 }),
      boxAt(0.05, 0.18, 0.04, 0xc84a3a, -0.23, 0.33, 0, { rz: -0.3 }),
    ],
    { x, z, ry: turn, s: 1.3, y: 0.06 },
  );
}

/**
 * The z-side boards cover the corners and the other pair, 0.65 long, fits exactly between them.
 * The sand's surface is at 0.13, and the castle's drum and cone are stacked from that height.
 */
export const sandbox = (x: number, z: number): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.7, 0.1, 0.7, 0xecd8a0, 0, 0.08, 0, { m: SOIL }),
      ...SIDES.flatMap((side) => [
        boxAt(0.78, 0.16, 0.07, 0xc89058, 0, 0.1, 0.36 * side, { m: PLANK }),
        boxAt(0.07, 0.16, 0.65, 0xc89058, 0.36 * side, 0.1, 0, { m: PLANK }),
      ]),
      drumAt(0.1, 0.12, 0.14, 8, 0xddc890, -0.1, 0.2, -0.08),
      coneAt(0.1, 0.14, 8, 0xddc890, -0.1, 0.34, -0.08),
      drumAt(0.07, 0.05, 0.11, 8, 0x3a8ae0, 0.15, 0.18, 0.12),
      boxAt(0.04, 0.02, 0.18, 0xe8c040, 0.12, 0.15, -0.16, { ry: 0.6 }),
    ],
    { x, z },
  );

/**
 * Unlike the horse, the kennel looks along -z: the doorway is at -0.25 and the dog lies in front
 * of it, reaching to about -0.79. Allow for that length when choosing x, z and turn. The roof's
 * ridge runs along z, so a gable stands over the door.
 */
export function dogKennel(x: number, z: number, turn: number): BufferGeometry[] {
  const wall = 0xa86a3a;
  const fur = 0xc89050;
  return placeParts(
    [
      boxAt(0.5, 0.42, 0.5, wall, 0, 0.21, 0, { m: PLANK }),
      ...smallGableRoof(0.5, 0.5, 0.26, 0.42, 0xd2504a, wall),
      boxAt(0.24, 0.24, 0.02, 0x2a1a10, 0, 0.15, -0.25),
      boxAt(0.2, 0.06, 0.02, 0xf4f0e8, 0, 0.36, -0.255),
      ballAt(0.12, fur, 0, 0.1, -0.48, { sz: 1.6 }),
      ballAt(0.09, fur, 0.02, 0.17, -0.68),
      ...SIDES.map((side) => boxAt(0.05, 0.08, 0.03, POST, 0.02 + 0.07 * side, 0.21, -0.66, { rz: 0.3 * side })),
      ballAt(0.022, 0x2a1a10, 0.02, 0.16, -0.77),
      flatNormals(coneAt(0.03, 0.16, 4, shadeColor(fur, 0.9), 0.05, 0.16, -0.31, { rx: 0.5 })),
    ],
    { x, y: 0.06, z, ry: turn },
  );
}
