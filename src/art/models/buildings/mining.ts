/*
 * Assembles the whole yard for one level as a flat list of geometries. The entry function picks
 * builders by level and spreads their results in sequence; each builder returns new parts and none
 * reads what another made, so the order has no effect on the shape. Pieces made around their own
 * origin are put in place by `placeParts`, with the shaft and the house as shared anchors. Heights
 * and offsets are chosen to meet across builders, above all between the hoist rope and the wheel
 * on the headframe, so such numbers have to change together.
 */
import { type BufferGeometry, SphereGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES, spherePrim } from '../kit';
import { BRASS_COLOR, GOLD_COLOR, hashPair, IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { gableRoof } from './kit/roofs';
import { flatNormals } from './kit/solids';
import { cornerQuoins, halfTimbering, logWalls, pavedPad, plinthStones } from './kit/walls';
import {
  MINE_DOOR,
  MINE_GLOW,
  MINE_HOIST_ROOF,
  MINE_ORES,
  MINE_PLANK,
  MINE_PLASTER,
  MINE_PLINTH,
  MINE_QUOIN,
  MINE_RAIL,
  MINE_ROCK,
  MINE_ROPE,
  MINE_SHUTTER,
  MINE_STONE,
  MINE_TILE,
  MINE_TIMBER,
} from './minecolors';
import { guildSign, headframe, mineCart, oreHeap, pickaxeParts, shaftCollar, windlass } from './mineparts';
import { barrel, crate, crystalShard, lanternParts, pennantPole, sack } from './props';
import { barBetween } from './towerdeck';

/** The yard of the miners' guild: a cabin and a windlass at first, then a house, a tunnel and a headframe. */

const { BRICK, FIELD, LOG, PLANK, PLASTER, STONE, TILE } = DETAIL_MAT;
/**
 * Shared by the collar, the windlass and the headframe, so that they stay on one axis. The winding
 * house has its own fixed place and does not follow.
 */
const SHAFT = { x: -0.75, z: 1.4 } as const;

/**
 * Level 1 has the cabin, windlass, ore heap and barrel. Level 2 swaps in the house, tunnel and
 * scale, level 3 replaces the windlass with the hoist and adds a cart, level 4 brings the chimney
 * and turret, and level 5 the gems and gold. Anything above 5 looks like 5.
 */
export function miningGeometry(level: number): BufferGeometry[] {
  return [
    ...pavedPad(4.8, 4.8, 0x8a7a66, { tile: 0.7 }),
    ...(level === 1 ? cabin() : guildHouse(level)),
    ...(level >= 4 ? stackAndTurret(level) : []),
    ...placeParts(shaftCollar(), SHAFT),
    ...(level >= 3 ? hoistWorks(level) : placeParts(windlass(), SHAFT)),
    ...(level >= 2
      ? tunnel(level)
      : [...oreHeap(-1.75, 0.15, 0.55, 4, 0, 2), ...barrel(-1.2, 0.75, { color: 0x5a3a2a })]),
    ...track(level),
    ...(level >= 2 ? oreScale() : []),
    ...mineYard(),
  ];
}

// Houses

function cabin(): BufferGeometry[] {
  // The door stands in the +x wall, at -1.1 + 1.8 / 2 = -0.2, and the window and sign a little in
  // front of it. These numbers are written out, so a change to the walls' width or middle means
  // changing them as well.
  const frame = { frame: MINE_TIMBER };
  return [
    ...logWalls(1.8, 1.5, 1.05, 0x8a5a34, -1.1, -1.4),
    ...gableRoof(1.9, 1.6, 0.6, 1.05, MINE_TILE, {
      x: -1.1,
      z: -1.4,
      kind: 'shingle',
      over: 0.2,
      barge: MINE_TIMBER,
      fill: 0x8a5a34,
      fillM: LOG,
    }),
    ...placeParts(doorParts({ w: 0.6, h: 0.85, color: MINE_DOOR, frameM: PLANK, ...frame }), { x: -0.2, z: -1.4 }),
    ...placeParts(windowParts({ w: 0.32, h: 0.34, shutter: MINE_SHUTTER, ...frame }), { x: -0.16, y: 0.62, z: -1.95 }),
    ...placeParts(guildSign(false), { x: -0.15, y: 1, z: -0.85 }),
    ...lanternParts(-0.05, 0.9, -1.82, MINE_GLOW, 0.8),
  ];
}

/**
 * The middle of the house's floor. Doors, windows, dormer, chimney and parts of the framing use
 * coordinates worked out from it by hand, such as 0.5 = -0.8 + 1.3 for the stone wall's +x face,
 * and do not move when it changes.
 */
const HOUSE = { x: -0.8, z: -1.38 } as const;

/** A storey of stone, and above it one of timber that juts out. */
function guildHouse(level: number): BufferGeometry[] {
  const gold = level >= 5;
  // A framed wall panel one unit high, facing +x. The calls below raise it to 1.28, the foot of
  // the upper storey, and turn it: a half turn faces -x, a positive right angle -z, and a negative
  // one +z.
  const timbered = (width: number, spacing: number) => halfTimbering(width, 1, 0, MINE_TIMBER, spacing);
  const framed = (w: number, h: number, flowers = false) =>
    windowParts({ w, h, shutter: MINE_SHUTTER, frame: MINE_TIMBER, flowers });
  // The storeys stack by hand-set heights: stone to 1.2, a sill beam from there to 1.32, plaster
  // from 1.28 to 2.28, then the roof. The upper storey is 0.28 larger each way, so it juts out by
  // 0.14 per side. The five joist ends, spaced evenly in z, stick out of the front wall below it.
  return [
    ...plinthStones(2.6, 1.75, 0.28, MINE_PLINTH, HOUSE),
    boxAt(2.6, 1.2, 1.75, MINE_STONE, HOUSE.x, 0.6, HOUSE.z, { m: FIELD }),
    ...cornerQuoins(2.6, 1.75, 0, 1.2, MINE_QUOIN, HOUSE),
    boxAt(2.96, 0.12, 2.11, MINE_TIMBER, HOUSE.x, 1.26, HOUSE.z, { m: PLANK }),
    ...[0, 1, 2, 3, 4].map((k) => boxAt(0.3, 0.1, 0.1, MINE_TIMBER, 0.55, 1.17, -2.055 + 0.3375 * k, { m: PLANK })),
    boxAt(2.88, 1, 2.03, MINE_PLASTER, HOUSE.x, 1.78, HOUSE.z, { m: PLASTER }),
    ...placeParts(timbered(2.03, 0.7), { x: 0.64, y: 1.28, z: HOUSE.z }),
    ...placeParts(timbered(2.03, 0.7), { x: -2.24, y: 1.28, z: HOUSE.z, ry: Math.PI }),
    ...placeParts(timbered(2.88, 0.8), { x: HOUSE.x, y: 1.28, z: -2.395, ry: RIGHT_ANGLE }),
    ...placeParts(timbered(2.88, 0.8), { x: HOUSE.x, y: 1.28, z: -0.365, ry: -RIGHT_ANGLE }),
    ...gableRoof(2.88, 2.03, 0.95, 2.28, MINE_TILE, {
      ...HOUSE,
      kind: 'tile',
      over: 0.25,
      barge: MINE_TIMBER,
      fill: MINE_PLASTER,
      fillM: PLASTER,
    }),
    ...houseDormer(gold),
    ...placeParts(doorParts({ w: 0.8, h: 1, color: MINE_DOOR, frame: MINE_QUOIN, arch: true }), { x: 0.5, z: -1.53 }),
    ...placeParts(windowParts({ w: 0.38, h: 0.42, bars: true, frame: MINE_TIMBER }), { x: 0.5, y: 0.7, z: -0.68 }),
    ...placeParts(framed(0.42, 0.5), { x: 0.66, y: 1.78, z: -1.98 }),
    ...placeParts(framed(0.42, 0.5, true), { x: 0.66, y: 1.78, z: -0.78 }),
    ...placeParts(framed(0.4, 0.48), { x: -0.5, y: 1.78, z: -2.415, ry: RIGHT_ANGLE }),
    ...placeParts(framed(0.4, 0.48), { x: -1, y: 1.78, z: -0.345, ry: -RIGHT_ANGLE }),
    ...placeParts(guildSign(gold), { x: 0.52, y: 1.22, z: -0.98 }),
    ...SIDES.flatMap((side) => [
      ...lanternParts(0.66, 1.02, -1.53 + 0.6 * side, MINE_GLOW, 0.85),
      boxAt(0.18, 0.04, 0.04, IRON_COLOR, 0.58, 1.4, -1.53 + 0.6 * side),
    ]),
  ];
}

/** A gable over the door with a small hoisting beam. */
function houseDormer(gold: boolean): BufferGeometry[] {
  const metal = gold ? GOLD_COLOR : IRON_COLOR;
  // Built around its own origin, so that the scale of 0.85 shrinks it in place before it is moved
  // to the dormer's front. With unscaled coordinates the shrinking would also pull it toward the
  // ground and the yard's middle.
  const hook = [
    boxAt(0.3, 0.06, 0.06, MINE_TIMBER, 0.1, 0.26, 0, { m: PLANK }),
    drumAt(0.012, 0.012, 0.2, 4, MINE_ROPE, 0.2, 0.14, 0),
    ballAt(0.05, metal, 0.2, 0.02, 0),
    boxAt(0.03, 0.34, 0.3, 0x3a2a1e, 0, -0.06, 0),
    boxAt(0.04, 0.05, 0.38, metal, 0.01, 0.14, 0),
  ];
  // The body reaches down to 2.205, below the main eaves at 2.28, so its foot is hidden in the
  // house. The front lies at 0.34 + 0.375 = 0.715, just behind the hoisting beam's origin at 0.74,
  // and the z is that of the door.
  return [
    boxAt(0.75, 0.75, 0.95, MINE_PLASTER, 0.34, 2.58, -1.53, { m: PLASTER }),
    ...gableRoof(1, 0.95, 0.5, 2.94, MINE_TILE, {
      x: 0.39,
      z: -1.53,
      ridgeX: true,
      kind: 'tile',
      over: 0.12,
      barge: MINE_TIMBER,
      fill: MINE_PLASTER,
    }),
    ...placeParts(hook, { x: 0.74, y: 2.58, z: -1.53, s: 0.85 }),
  ];
}

function stackAndTurret(level: number): BufferGeometry[] {
  const gold = level >= 5;
  // Taking z from the house keeps the turret on its middle line, over the ridge.
  const [x, z] = [-1.25, HOUSE.z];
  // The chimney rises from the ground past the roof, with a dark block showing 0.04 above its cap
  // as the opening. The turret starts at 3.13 and so has its foot inside the roof. Its roof is a
  // cone with four sides, turned by an eighth so that its edges run parallel to the walls, and it
  // begins at 3.63, where they end.
  return [
    boxAt(0.62, 3.58, 0.62, 0x9a5a3a, -1.75, 1.79, -0.755, { m: BRICK }),
    boxAt(0.72, 0.14, 0.72, MINE_PLINTH, -1.75, 3.58, -0.755, { m: STONE }),
    boxAt(0.4, 0.06, 0.4, 0x1a1614, -1.75, 3.66, -0.755),
    boxAt(0.5, 0.5, 0.5, MINE_PLASTER, x, 3.38, z, { m: PLASTER }),
    ...SIDES.map((side) => boxAt(0.05, 0.28, 0.3, MINE_GLOW, x + 0.26 * side, 3.46, z)),
    flatNormals(coneAt(0.45, 0.6, 4, MINE_TILE, x, 3.93, z, { ry: Math.PI / 4, m: TILE })),
    drumAt(0.025, 0.025, 0.4, 5, gold ? GOLD_COLOR : IRON_COLOR, x, 4.38, z),
    ballAt(0.07, gold ? GOLD_COLOR : BRASS_COLOR, x, 4.6, z),
    ...pennantPole(0.66, 2.28, -2.245, 0x2e5a8a, 1.3, 0.45),
  ];
}

// The mine

function hoistWorks(level: number): BufferGeometry[] {
  // Gives 2.9 at level 3, 3.25 at level 4 and 3.6 from level 5 on. The formula expects at least
  // level 3, which the entry function sees to.
  const high = 2.9 + 0.35 * (Math.min(5, level) - 3);
  // The rope leaves the front of the winding house and ends at `high` + 1.27, the top of the
  // wheel: axle at 0.72 plus a radius of 0.55. Changing either in the headframe means changing it
  // here. Boards that slope along z take a positive turn about x to drop their outer edge, while
  // those that slope along x need a negative one about z.
  return [
    ...placeParts(headframe(high, level >= 5), SHAFT),
    ...SIDES.map((side) =>
      boxAt(1.5, 0.06, 0.8, MINE_PLANK, SHAFT.x, 1.45, SHAFT.z + 0.38 * side, { rx: 0.45 * side, m: PLANK }),
    ),
    boxAt(0.75, 1, 0.95, 0x8a5a34, -2, 0.5, 1.35, { m: PLANK }),
    ...SIDES.map((side) =>
      boxAt(0.48, 0.05, 1.1, MINE_HOIST_ROOF, -2 + 0.2 * side, 1.09, 1.35, { rz: -0.45 * side, m: PLANK }),
    ),
    drumAt(0.05, 0.05, 0.5, 6, 0x5a5a62, -2.2, 1.35, 1.55),
    boxAt(0.04, 0.4, 0.3, MINE_GLOW, -1.62, 0.6, 1.35),
    barBetween([-1.62, 0.85, SHAFT.z], [SHAFT.x, high + 1.27, SHAFT.z], 0.018, MINE_ROPE, 5, 0),
  ];
}

/** A mouth in the rock, where the track ends; from level 5 gems have grown around it. */
function tunnel(level: number): BufferGeometry[] {
  // The rock is a dome cut a little past its equator. Stretched and raised, its open rim lies at
  // 0.15 - 0.156 * 1.15 = -0.03, just under the ground, so it can't be seen. The mouth is a flat
  // dark plate before the rock, centred on z 0.3 like the track.
  const parts = [
    coloredMesh(new SphereGeometry(1, 7, 3, 0, 2 * Math.PI, 0, 0.55 * Math.PI), MINE_ROCK, {
      x: -1.95,
      y: 0.15,
      z: 0.05,
      sx: 0.75,
      sy: 1.15,
      sz: 0.85,
      m: STONE,
    }),
    boxAt(0.06, 0.82, 0.62, 0x0c0a0a, -1.25, 0.41, 0.3),
    boxAt(0.18, 0.15, 1, MINE_TIMBER, -1.22, 0.98, 0.3, { m: LOG }),
    ...SIDES.flatMap((side) => [
      boxAt(0.13, 0.95, 0.13, MINE_TIMBER, -1.23, 0.47, 0.3 + 0.38 * side, { m: LOG }),
      ...lanternParts(-1.11, 0.55, 0.3 + 0.52 * side, MINE_GLOW, 0.75),
    ]),
  ];
  // Boulders break up the smooth dome. Their places come from `k` and fixed numbers, not from the
  // level, so upgrading does not move them.
  for (let k = 0; k < 4; k++) {
    const at = [
      -2.15 + (hashPair(k, 2) - 0.5) * 0.6,
      0.2 + hashPair(k, 5) * 0.5,
      -0.45 + hashPair(3, k) * 0.9,
    ] as const;
    const boulder = { x: at[0], y: at[1], z: at[2], sy: 0.8, m: STONE };
    parts.push(coloredMesh(spherePrim(0.35, 5, 4), jitterColor(MINE_ROCK, k, 0.12), boulder));
  }
  if (level >= 5) {
    parts.push(
      ...crystalShard(-1.75, 0.9, -0.05, 0.8, 0.13, 0x6ad8ff, { rz: -0.3 }),
      ...crystalShard(-1.6, 0.6, 0.4, 0.55, 0.1, 0x6ad8ff, { rx: 0.4 }),
      ...crystalShard(-2.05, 1.15, 0.15, 0.5, 0.09, 0xffd23a, { rz: 0.3 }),
      ...crystalShard(-1.5, 0.25, -0.35, 0.45, 0.09, 0xb070ff, { rx: -0.4 }),
    );
  }
  return parts;
}

function track(level: number): BufferGeometry[] {
  // From level 2 the rails begin just in front of the tunnel's timbers; without a tunnel they
  // start at 0.
  const [from, to, z] = [level >= 2 ? -1.15 : 0, 2.1, 0.3];
  // Rounded to whole sleepers 0.34 apart: 2.1 / 0.34 gives 6 at level 1, and 3.25 / 0.34 gives 10
  // later on. The last of the ten is centred at 2.08, just short of the rails' end.
  const sleepers = Math.round((to - from) / 0.34);
  // The second cart needs the longer track and comes a level after it. At the far end stands a
  // loading box; its heap has a base of 0.4, below the box's top at 0.455, so the stones seem to
  // fill it.
  return [
    ...SIDES.map((side) => boxAt(to - from, 0.06, 0.05, MINE_RAIL, (from + to) / 2, 0.2, z + 0.25 * side)),
    ...Array.from({ length: sleepers }, (_, k) =>
      boxAt(0.13, 0.07, 0.72, jitterColor(MINE_TIMBER, k, 0.12), from + 0.17 + 0.34 * k, 0.15, z, { m: PLANK }),
    ),
    // The carts' wheels stand on the rails.
    ...placeParts(mineCart(0.35, z, 0, 0xffd23a), { y: 0.2 }),
    ...(level >= 3 ? placeParts(mineCart(-0.45, z, 2, 0x6ad8ff), { y: 0.2 }) : []),
    boxAt(0.75, 0.45, 0.95, MINE_PLANK, 2.15, 0.23, 0.2, { m: PLANK }),
    ...SIDES.map((side) => boxAt(0.8, 0.07, 0.05, IRON_COLOR, 2.15, 0.46, 0.2 + 0.48 * side)),
    ...oreHeap(2.15, 0.2, 0.36, 7, 0.4, 4),
    ...oreHeap(1.95, 1.75, 0.5, 1, 0, level >= 2 ? 5 : 3),
  ];
}

function oreScale(): BufferGeometry[] {
  // Beam, strings and pans all follow this point, except for the lump of ore: its z of 1.73 is
  // 1.35 + 0.38 written out, the pan on the +z side.
  const [x, z] = [1.05, 1.35];
  return [
    boxAt(0.1, 0.9, 0.1, MINE_PLANK, x, 0.45, z, { m: PLANK }),
    boxAt(0.05, 0.05, 0.8, IRON_COLOR, x, 0.9, z),
    ...SIDES.flatMap((side) => [
      drumAt(0.01, 0.01, 0.3, 4, IRON_COLOR, x, 0.75, z + 0.38 * side),
      drumAt(0.15, 0.1, 0.05, 10, BRASS_COLOR, x, 0.6, z + 0.38 * side),
    ]),
    boxAt(0.12, 0.08, 0.12, MINE_ORES[0], x, 0.66, 1.73, { rx: Math.PI / 4 }),
  ];
}

/**
 * Stays the same at every level. The pickaxes lean by 0.15 so that their heads tilt back against
 * the rack at x 1.6. The small crate is lifted by 0.4, the height of the one below. The line
 * between the lamp posts is 1.6 long around z 0.2, which spans exactly from -0.6 to 1.
 */
function mineYard(): BufferGeometry[] {
  return [
    boxAt(0.1, 0.1, 0.9, MINE_PLANK, 1.6, 0.95, -1.95, { m: PLANK }),
    ...SIDES.map((side) => boxAt(0.08, 1, 0.08, MINE_PLANK, 1.6, 0.5, -1.95 + 0.4 * side, { m: PLANK })),
    ...[0, 1, 2].flatMap((k) =>
      placeParts(pickaxeParts(0, 0.9, 0x9aa0aa), { x: 1.68, y: 0.5, z: -2.23 + 0.28 * k, rz: 0.15 }),
    ),
    ...crate(0.95, -2.1, 0.4),
    ...crate(0.95, -2.1, 0.28, { y: 0.4, ry: 0.5 }),
    ...sack(2.15, -1.2, { color: 0x9a8a6a }),
    ...sack(1.95, -0.95, { color: 0x8a7a5a, s: 0.8 }),
    ...[-0.6, 1].flatMap((z) => [
      boxAt(0.09, 1.55, 0.09, MINE_TIMBER, 2.25, 0.78, z, { m: PLANK }),
      ...lanternParts(2.25, 1.1, z + 0.12, MINE_GLOW, 0.8),
    ]),
    drumAt(0.012, 0.012, 1.6, 4, 0x3a3030, 2.25, 1.5, 0.2, { rx: RIGHT_ANGLE }),
    ...[-0.1, 0.5].map((z) => boxAt(0.09, 0.12, 0.09, MINE_GLOW, 2.25, 1.43, z)),
  ];
}
