/*
 * Assembles the portal as one flat list of geometries, in stages picked by level: a ruin below 2,
 * the raised ring from 2 and the gilded one from 3. warpGeometry settles the stage once in a
 * WarpLook for the builders of ground, stairs and ring, while the surroundings get just the level
 * or a flag. Positions come from the shared constants of portalframe, with the ring standing
 * across the x axis and the stairs running out along +x. Negative ring angles lie towards -z,
 * where the ruin's gap, its broken pylon and the scaffold sit together.
 */
import { type BufferGeometry, IcosahedronGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, marble, stone } from '../detail';
import { coloredMesh, type Placement, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GOLD_COLOR, hashPair, jitterColor, mixColor } from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { cylinderAt, flatNormals, prismPart } from './kit/solids';
import {
  FLOAT_CRYSTAL_Y,
  PORTAL_FRAME,
  RING_FACE,
  RING_LAMP_ANGLES,
  ringPointAt,
  ringStudAngles,
  STAIR_ENDS,
  STEP_H,
} from './portalframe';
import { crate, crystalShard } from './props';
import { ringSet } from './towerdeck';
import { hoop } from './towerkit';
import { WARP } from './warpcolors';
import {
  crystalLampStand,
  portalPillar,
  portalSwirl,
  repairScaffold,
  ringLamp,
  ringPylon,
  ringStone,
  ringStud,
  ruinedPillar,
  runeStone,
  stairOrnament,
  type WarpLook,
  warpFlowers,
} from './warpparts';

/** An ancient ring of stone that leads to the New Realm: a ruin, then raised again, then fitted with gold and runes. */

const { FIELD, GLASS, STONE } = DETAIL_MAT;
const { px, cy, r, R, floor, thick } = PORTAL_FRAME;

/**
 * Listed from the bottom up. terraces() widens the lower two further, and flowers() measures its
 * bed from the first entry, so a change here moves the planting as well.
 */
const TERRACES = [2.5, 2.45, 2.4] as const;
/** The terraces are ovals, longer along z. */
const OVAL = 1.34;
/**
 * Well inside the top terrace's radius of 2.4, so the stairs and their side walls run into the
 * terrace and leave no gap.
 */
const STAIR_START = 1.45;
/**
 * The side walls are centred 1.31 out and 0.32 thick, so their inner faces lie at 1.15, half this
 * width. Change the two together.
 */
const STAIR_WIDTH = 2.3;

/** Where the ruin's ring has fallen. */
const fallen = (angle: number, restored: boolean): boolean => !restored && angle > -2.5 && angle < -0.2;

/**
 * The order of the list carries no meaning, but the choices exclude one another: terraces, crown
 * and full pillars replace the old ground, ruins and stumps. Only the fittings of level 3 are
 * added on top of an earlier stage.
 */
export function warpGeometry(level: number): BufferGeometry[] {
  const restored = level >= 2;
  const look: WarpLook = { level, restored, trim: restored ? WARP.marble : mixColor(WARP.marble, 0x9a948a, 0.35) };
  return [
    ...(restored ? terraces(look) : oldGround(look)),
    ...stairs(look),
    ...ring(look),
    ...SIDES.flatMap((side) => ringPylon(side, look, !restored && side < 0)),
    ...(restored ? [...crown(level), ...runeStones(level)] : ruins()),
    ...SIDES.flatMap((side) => (restored ? portalPillar(side, level) : ruinedPillar(side))),
    ...(level >= 3 ? fittings() : []),
    ...flowers(restored),
  ];
}

// The ground

function oldGround({ trim }: WarpLook): BufferGeometry[] {
  // The ground stops 0.04 short of the floor, and the marble slab above it is 0.06 thick. The slab
  // therefore sinks 0.02 into the ground and ends flush with the floor.
  const top = floor - 0.04;
  const oval = { sz: OVAL };
  return [
    drumAt(2.4, 2.5, top, 32, WARP.weathered, 0, top / 2, 0, { ...oval, m: FIELD }),
    drumAt(2.44, 2.44, 0.06, 32, trim, 0, floor - 0.03, 0, { ...oval, ...marble }),
    drumAt(1.42, 1.42, 0.02, 24, mixColor(trim, 0x8a7a60, 0.25), 0, floor + 0.01, 0, marble),
    cylinderAt(1.56, 1.66, 0.025, 0x5a5868, { y: floor, seg: 20, arc: 1.25 * Math.PI, start: 0.4 }),
  ];
}

function terraces({ level, trim }: WarpLook): BufferGeometry[] {
  const oval = { sz: OVAL };
  const gold = level >= 3;
  const metal = gold ? GOLD_COLOR : WARP.bronze;
  const y = floor + 0.01;
  // The widening of 0.16 per step turns the close radii into visible ledges: 2.82, 2.61 and 2.4
  // from bottom to top. The gold hoops run under the edges of the lower two only.
  const parts = TERRACES.flatMap((radius, k) => {
    const top = (k + 1) * STEP_H;
    const wide = radius + 0.16 * (2 - k);
    return [
      drumAt(wide, wide, STEP_H, 40, jitterColor(WARP.terrace, 5 * k, 0.05), 0, top - STEP_H / 2, 0, {
        ...oval,
        ...stone,
      }),
      drumAt(wide + 0.05, wide + 0.05, 0.05, 40, trim, 0, top - 0.02, 0, { ...oval, ...marble }),
      ...(gold && k < 2 ? [hoop(wide + 0.04, 0.02, GOLD_COLOR, top - 0.08, oval, 40)] : []),
    ];
  });
  // The four crossing bars form a star of eight points. Each lies 0.003 higher than the last,
  // because tops in one plane would flicker where they cross.
  return [
    ...parts,
    drumAt(1.5, 1.5, 0.02, 32, WARP.light, 0, y, 0, marble),
    cylinderAt(1.5, 2, 0.035, WARP.dark, { y: floor, seg: 32, m: STONE }),
    cylinderAt(1.32, 1.38, 0.04, metal, { y: floor, seg: 32 }),
    cylinderAt(0.5, 0.55, 0.04, GOLD_COLOR, { y: floor, seg: 20 }),
    ...[0, 1, 2, 3].map((k) => boxAt(2.5, 0.025, 0.04, GOLD_COLOR, 0, y + 0.003 * k, 0, { ry: (k * Math.PI) / 4 })),
    ...Array.from({ length: 16 }, (_, k) =>
      ringSet([boxAt(0.08, 0.04, 0.22, WARP.rune, 0, 0, 0, { m: GLASS })], (k * Math.PI) / 8, 1.75, floor + 0.03),
    ).flat(),
    ...Array.from({ length: 8 }, (_, k) => {
      const angle = ((k + 0.5) * Math.PI) / 4;
      // The half step in the angle keeps the marks off the main axes, and z is stretched to follow
      // the oval. The first mark has angle 0.39 and lands at x 2.01, z 1.12.
      const at: Placement = {
        x: 2.18 * Math.cos(angle),
        y: floor + 0.02,
        z: 2.18 * OVAL * Math.sin(angle),
        ry: -angle,
      };
      const line = gold
        ? boxAt(0.4, 0.03, 0.05, WARP.rune, 0, 0, 0, { m: GLASS })
        : boxAt(0.4, 0.03, 0.03, mixColor(trim, 0x6a5a48, 0.4), 0, 0, 0);
      return placeParts([line], at);
    }).flat(),
  ];
}

function stairs({ level, restored, trim }: WarpLook): BufferGeometry[] {
  const step = restored ? WARP.terrace : WARP.weathered;
  const wall = restored ? WARP.stone : WARP.weathered;
  // The outline of a side wall in x and y. Its sloping edge drops 0.56 over a run of 1.3, and the
  // slope and the coping below repeat those numbers, so they must change with it.
  const cheek = [[STAIR_START, 0], [3.05, 0], [3.05, 0.42], [1.75, 0.98], [STAIR_START, 0.98]] as const; // biome-ignore format: one outline
  const slope = Math.atan2(0.56, 1.3);
  return [
    ...STAIR_ENDS.flatMap((end, k) => {
      const high = floor - k * STEP_H;
      // Later steps begin 0.02 inside the one before, which hides the seam. Each step is a solid
      // block down to the ground, not a thin tread.
      const from = k === 0 ? STAIR_START : (STAIR_ENDS[k - 1] ?? 0) - 0.02;
      const [x, long] = [(from + end) / 2, end - from];
      return [
        boxAt(long, high - 0.04, STAIR_WIDTH, jitterColor(step, 3 * k + 1, 0.05), x, (high - 0.04) / 2, 0, stone),
        boxAt(long + 0.03, 0.05, 2.34, trim, x, high - 0.02, 0, marble),
      ];
    }),
    ...SIDES.flatMap((side) => {
      const z = 1.31 * side;
      return [
        prismPart(cheek, 0.32, wall, { z, m: STONE }),
        boxAt(Math.hypot(0.56, 1.3) + 0.04, 0.06, 0.38, trim, 2.4, 0.73, z, { rz: -slope, ...marble }),
        boxAt(0.34, 0.06, 0.38, trim, 1.6, 1.0, z, marble),
        boxAt(0.44, 0.66, 0.44, wall, 3.05, 0.33, z, stone),
        boxAt(0.5, 0.08, 0.5, trim, 3.05, 0.7, z, marble),
        ...(restored
          ? [...crystalShard(3.05, 0.72, z, 0.38, 0.1, 0xb48cff), ...stairOrnament(0.75, 1.55 * side, level)]
          : []),
      ];
    }),
  ];
}

// The ring

function ring({ level, restored }: WarpLook): BufferGeometry[] {
  const block = restored ? WARP.marble : mixColor(WARP.marble, 0xa8a298, 0.25);
  const pale = mixColor(block, 0xf0e2c0, 0.35);
  // Brings angles into the half turns either side of the top, the range that fallen() tests. Block
  // 18 sits at 4.71, becomes -1.57 and so counts as fallen.
  const turn = (angle: number) => (angle > Math.PI ? angle - 2 * Math.PI : angle);
  const parts: BufferGeometry[] = [];
  // The keystone takes the place of the topmost one.
  for (let k = 1; k < 24; k++) {
    const middle = (k * Math.PI) / 12;
    // In the ruin this drops blocks 15 to 23. At any level it also leaves out blocks whose outer
    // end would lie buried below the floor.
    if (fallen(turn(middle), restored) || cy + R * Math.cos(middle) < floor - 0.05) continue;
    const color = jitterColor(k % 2 ? block : pale, 7 * k, 0.05);
    // Both ends are drawn in by 0.012 because the bevel in ringStone widens the block again along
    // the arc.
    parts.push(ringStone(middle - Math.PI / 24 + 0.012, middle + Math.PI / 24 - 0.012, color));
  }
  const trim = (radius: number, tube: number, color: number) =>
    SIDES.map((face) =>
      coloredMesh(new TorusGeometry(radius, tube, 5, 56).rotateY(RIGHT_ANGLE), color, {
        x: px + face * RING_FACE,
        y: cy,
      }),
    );
  if (restored) {
    // A dark core that stays within the blocks' radii and depth. It is built upwards from its
    // base, so turning it on its side makes it run towards -x; starting at plus 0.31 of the
    // thickness centres its 0.62.
    const band = cylinderAt(r + 0.04, R - 0.08, 0.62 * thick, mixColor(WARP.stone, WARP.dark, 0.45), {
      seg: 48,
      m: STONE,
    });
    parts.push(
      ...placeParts([band], { x: px + 0.31 * thick, y: cy, rz: RIGHT_ANGLE }),
      ...portalSwirl(),
      ...trim(r + 0.02, 0.06, WARP.bronze),
    );
  }
  if (level >= 3) parts.push(...trim(R - 0.1, 0.022, GOLD_COLOR));
  const plate = restored ? GOLD_COLOR : WARP.iron;
  for (const angle of RING_LAMP_ANGLES)
    if (!fallen(turn(angle), restored)) parts.push(...ringLamp(angle, restored, plate));
  for (const angle of ringStudAngles(level)) if (!fallen(angle, restored)) parts.push(ringStud(angle, restored));
  return parts;
}

/** Keystone, spikes and the crystal that floats above. */
function crown(level: number): BufferGeometry[] {
  const top = cy + R;
  const key = [[-0.3, cy + r - 0.05], [0.3, cy + r - 0.05], [0.52, top + 0.15], [0, top + 0.95], [-0.52, top + 0.15]] as const; // biome-ignore format: one outline
  const crystal = new IcosahedronGeometry(0.3);
  // The keystone is 0.16 thicker than the ring, so its faces stand 0.08 proud and the rune boxes
  // centred there are half sunk. The small gold spikes are set in a circle around x 0 first and
  // then shifted to the ring, since ringSet takes no centre.
  return [
    prismPart(key, thick + 0.16, WARP.marble, { x: px, ry: RIGHT_ANGLE, m: STONE }),
    ...SIDES.flatMap((face) => [
      boxAt(0.05, 0.24, 0.24, WARP.rune, px + face * (thick / 2 + 0.08), top + 0.1, 0, { rx: Math.PI / 4, m: GLASS }),
      coneAt(0.07, 1, 6, WARP.bronze, px, top + 0.85, 0.5 * face, { rx: 0.45 * face }),
      coneAt(0.06, 0.8, 6, WARP.bronze, px + 0.4 * face, top + 0.8, 0, { rz: -0.45 * face }),
    ]),
    flatNormals(coloredMesh(crystal, 0xb87cff, { x: px, y: FLOAT_CRYSTAL_Y, sy: 1.5, m: GLASS })),
    ...(level >= 3
      ? [
          hoop(0.42, 0.035, GOLD_COLOR, top + 0.98, { x: px }, 24),
          ...Array.from({ length: 6 }, (_, k) =>
            placeParts(ringSet([coneAt(0.06, 0.32, 5, GOLD_COLOR, 0, 0.16, 0)], (k * Math.PI) / 3, 0.42, top + 0.98), {
              x: px,
            }),
          ).flat(),
        ]
      : []),
  ];
}

// What stands around it

const STONES = [[-3.2, 1.15, 2.3, 0.12], [-3.15, -1.2, 1.9, 0.18], [0.55, 3.2, 1.7, 0.1], [0.55, -3.2, 2, 0.08], [2, 3.15, 1.6, 0.14], [2, -3.15, 1.8, 0.1], [-3.3, 0, 1.5, 0.1]] as const; // biome-ignore format: one stone after the other

const runeStones = (level: number): BufferGeometry[] =>
  STONES.slice(0, level >= 3 ? STONES.length : 2).flatMap(([x, z, high, lean]) =>
    runeStone(x, z, high, lean, level >= 3),
  );

function ruins(): BufferGeometry[] {
  const block = (x: number, y: number, z: number, ry: number) =>
    boxAt(0.78, 0.3, 0.46, WARP.stone, x, y, z, { ry, m: STONE });
  // Heights follow from blocks 0.3 tall: one centred at 0.15 rests on the floor, and the one at
  // 0.45 rests on it.
  return [
    block(0.7, floor + 0.15, 1.25, 0.4),
    block(0.85, floor + 0.45, 1.2, 0.15),
    block(-2, floor + 0.15, 1.4, -0.7),
    ...placeParts(crate(0.75, -1.5, 0.45), { y: floor }),
    ...[
      [2.2, 2.75],
      [-2.85, 1.6],
      [1.5, -2.95],
    ].map(
      (
        [x = 0, z = 0],
        k, // biome-ignore format: three stones
      ) => boxAt(0.22, 0.62, 0.36, jitterColor(WARP.field, k, 0.1), x, 0.29, z, { rz: 0.12, ry: k, m: FIELD }),
    ),
    ...repairScaffold(),
  ];
}

function fittings(): BufferGeometry[] {
  const shards = [[0.42, 3.2, 0.5], [1, 3.1, 0.42], [-0.42, 3.15, 0.46], [-1.02, 3.05, 0.4]] as const; // biome-ignore format: angle, radius, length
  return [
    ...SIDES.flatMap((side) => crystalLampStand(side)),
    ...shards.flatMap(([angle, radius, long]) => {
      // The shard grows upwards from the given height, so half its length is taken off to centre
      // it on the ring point. Shards at positive angles stand in front of the ring and the others
      // behind it.
      const [x, y, z] = ringPointAt(angle, radius);
      const aside = angle > 0 ? 0.12 : -0.12;
      return crystalShard(x + aside, y - long / 2, z, long, 0.09, 0xc8a0ff, { rx: 0.4 * angle, rz: 0.2 });
    }),
    ...[-0.55, 0, 0.55].map((z) => boxAt(0.42, 0.012, 0.05, WARP.rune, 3.2, 0.012, z, { m: GLASS })),
  ];
}

function flowers(restored: boolean): BufferGeometry[] {
  const colors = [0xf0d060, 0xe86a8a, 0xffffff] as const;
  const out = restored ? TERRACES[0] + 0.45 : 2.62;
  return Array.from({ length: 12 }, (_, k) => {
    // Plants come in near pairs, mirrored in z by the odd index. The first angle of 0.78 keeps
    // them clear of the stairs on +x.
    const angle = 0.78 + 0.36 * Math.floor(k / 2) + 0.12 * hashPair(k, 9);
    const x = out * Math.cos(angle);
    const z = out * OVAL * Math.sin(angle) * (k % 2 ? -1 : 1);
    // Leaves out plants beyond 3.35 from the centre. The pair near angle 1.5 is dropped at either
    // size, since even the ruin's bed reaches z 3.5 there.
    if (Math.abs(x) > 3.35 || Math.abs(z) > 3.35) return [];
    return warpFlowers(x, z, k, colors[restored ? k % 3 : Math.floor(3 * hashPair(k, 4)) % 3] ?? colors[0]);
  }).flat();
}
