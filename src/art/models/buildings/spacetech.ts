/*
 * Composes the whole space centre for a level from 1 to 3 as one list of coloured geometries on a
 * square plot from -2.4 to 2.4. The entry function clamps the level and hands it to one builder
 * per area, and the list's order carries no meaning. Builders share the positions of house, tower
 * and pad, but several also hold fixed coordinates or repeat sizes used elsewhere, so moving or
 * resizing one piece can mean editing others. Higher levels replace or enlarge pieces rather than
 * only adding them.
 */
import type { BufferGeometry } from 'three';
import { clamp } from '../../../core/math';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { BRASS_COLOR, hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { doorParts, roundWindow, type WindowOptions, windowParts } from './kit/openings';
import { gableRoof } from './kit/roofs';
import { cylinderAt, prismPart } from './kit/solids';
import { cornerQuoins, signBoard } from './kit/walls';
import { barrel, bush, crate, crystalShard, lampPost } from './props';
import {
  SPACE_ACCENT,
  SPACE_AETHER,
  SPACE_BASE,
  SPACE_BEACON,
  SPACE_CHECK_A,
  SPACE_HULL,
  SPACE_PLASTER,
  SPACE_SLATE,
  SPACE_STEEL,
  SPACE_STONE,
} from './spacecolors';
import { launchPad, observatoryTower, rocketBooster, rocketParts, satelliteDish, serviceGantry } from './spaceparts';
import { ringSet } from './towerdeck';
import { hoop, ringPoint } from './towerkit';

/** An observatory with a rocket that grows on its pad. */

const { COBBLE, MARBLE, PLANK, PLASTER, STONE } = DETAIL_MAT;
/**
 * The walls cover x -2.3 to -0.8 and z -0.45 to 1.25. The roof furniture and signs use plain
 * numbers that rely on this footprint.
 */
const HOUSE = { x: -1.55, z: 0.4, width: 1.5, depth: 1.7 } as const;
const TOWER = { x: -1.42, z: -1.3 } as const;
/**
 * The pipeline's bend is chosen against this centre, 0.48 to its +z side.
 */
const PAD = { x: 1, z: -1.1 } as const;
const WARM = 0xffd890;
const COOL = 0x9ad8ff;

export function spacetechGeometry(level: number): BufferGeometry[] {
  // Levels outside 1 to 3 act like the nearest of them, so the builders below never see a level 0
  // or 4.
  const grown = clamp(level, 1, 3);
  // The surface that roof furniture stands on. With the upper floor it is 1.05 + 0.9 + 0.14 =
  // 2.09, where 0.14 is what flatRoof adds above the eave.
  const roof = grown === 1 ? STOREY : STOREY + UPPER + 0.14;
  return [
    ...ground(),
    ...stationHouse(grown),
    ...placeParts(observatoryTower(0.76, [1.3, 2.05, 2.3][grown - 1] ?? 2.3, grown), TOWER),
    ...(grown >= 2 ? roofFurniture(roof, grown) : []),
    ...placeParts(launchPad(grown === 1 ? 0.68 : 0.82, grown), PAD),
    ...(grown === 1 ? firstRocket() : greatRocket(grown)),
    ...fuelTanks(grown),
    ...pipeline(grown),
    ...crystalPedestal(grown),
    ...yard(grown),
  ];
}

function ground(): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (let i = 0; i < 6; i++) {
    for (let j = 0; j < 6; j++) {
      // The house and the tower stand here.
      if (i <= 1 && j <= 3) continue;
      // Row 3 is centred on z 0.4, in line with the house door, so its paler tiles form a street
      // from the house front to the plot's +x edge. The index sum gives each tile its own jitter
      // seed.
      const color = jitterColor(j === 3 && i >= 2 ? 0xc8bca2 : 0x9a9282, 31 * i + 7 * j, 0.07);
      // The centre stays at 0.04, so only half of the extra height shows above; uneven tops make
      // the paving look laid by hand.
      const high = 0.08 + 0.03 * hashPair(i, j);
      parts.push(boxAt(0.752, high, 0.752, color, -2.4 + 0.8 * (i + 0.5), 0.04, -2.4 + 0.8 * (j + 0.5), { m: COBBLE }));
    }
  }
  return parts;
}

// The house

const STOREY = 1.05;
/**
 * Like STOREY, this is read when a builder runs, so spacetechGeometry may be called only after the
 * module has finished loading.
 */
const UPPER = 0.9;

function stationHouse(level: number): BufferGeometry[] {
  const { x, z, width: w, depth: d } = HOUSE;
  // The door side, x -0.8. Openings face +x by default; the turns below send others to +z and -x,
  // and the -z wall toward the observatory has none.
  const front = x + w / 2;
  const storeyed = level >= 2;
  const eave = STOREY + (storeyed ? UPPER : 0);
  // Options are spread last, so a caller can override the stone frame and slate shutters.
  const window = (options: WindowOptions) => windowParts({ frame: SPACE_STONE, shutter: SPACE_SLATE, ...options });
  const plain = (h: number, glass: number) => window({ w: h === 0.42 ? 0.26 : 0.24, h: 0.4, cross: false, glass });
  // The plinth reaches 0.2 and the wall box goes on to 1.05, which must stay equal to STOREY for
  // the roof or upper floor to sit on it. Gaining an upper floor also turns the lower one from
  // plaster to stone.
  const parts = [
    boxAt(w + 0.14, 0.2, d + 0.14, SPACE_BASE, x, 0.1, z, { m: STONE }),
    boxAt(w, 0.85, d, storeyed ? SPACE_STONE : SPACE_PLASTER, x, 0.625, z, { m: storeyed ? STONE : PLASTER }),
    ...cornerQuoins(w, d, 0.2, eave - 0.2, SPACE_STONE, { x, z }),
    ...placeParts(doorParts({ w: 0.62, h: 1, arch: true, double: true, color: SPACE_ACCENT, frame: SPACE_STONE }), {
      x: front,
      z,
    }),
    ...SIDES.flatMap((side) => [
      ...placeParts(window({ w: 0.26, h: 0.42, arch: true, glass: WARM }), { x: front, y: 0.62, z: z + 0.57 * side }),
      ...placeParts(plain(0.42, WARM), { x: x + 0.325 * side, y: 0.62, z: z + d / 2, ry: -RIGHT_ANGLE }),
      ...placeParts(plain(0.42, WARM), { x: x - w / 2, y: 0.62, z: z + 0.375 * side, ry: Math.PI }),
    ]),
  ];
  // Level 1 ends here with a gable roof; the later levels get an upper floor and a flat roof to
  // carry instruments.
  if (!storeyed) {
    return [
      ...parts,
      boxAt(0.12, 0.1, 0.62, SPACE_STONE, front + 0.03, 1, z, { m: STONE }),
      ...gableRoof(w, d, 0.62, STOREY, SPACE_SLATE, { x, z, kind: 'slate', over: 0.16, fill: SPACE_PLASTER }),
    ];
  }
  return [
    ...parts,
    boxAt(w + 0.1, 0.1, d + 0.1, SPACE_BASE, x, STOREY, z, { m: STONE }),
    boxAt(w - 0.04, UPPER, d - 0.04, SPACE_PLASTER, x, STOREY + UPPER / 2, z, { m: PLASTER }),
    ...placeParts(roundWindow(0.2, BRASS_COLOR, SPACE_ACCENT, 4), { x: front, y: STOREY + 0.5 * UPPER, z }),
    ...SIDES.flatMap((side) => [
      ...placeParts(window({ w: 0.24, h: 0.4, glass: COOL }), {
        x: front,
        y: STOREY + 0.48 * UPPER,
        z: z + 0.57 * side,
      }),
      ...placeParts(plain(0.4, COOL), {
        x: x + 0.325 * side,
        y: STOREY + 0.48 * UPPER,
        z: z + d / 2,
        ry: -RIGHT_ANGLE,
      }),
    ]),
    ...flatRoof(eave),
  ];
}

function flatRoof(eave: number): BufferGeometry[] {
  const { x, z, width: w, depth: d } = HOUSE;
  const stone = { m: STONE };
  // The slab's top is at eave + 0.1 and the surface layer's at eave + 0.14, the level
  // spacetechGeometry computes as roof. The brass rail guards only the +x edge, above the door.
  return [
    boxAt(w + 0.2, 0.12, d + 0.2, SPACE_STONE, x, eave + 0.04, z, stone),
    boxAt(w, 0.04, d, 0x7a7468, x, eave + 0.12, z, { m: COBBLE }),
    ...SIDES.flatMap((side) => [
      boxAt(w + 0.2, 0.16, 0.08, SPACE_STONE, x, eave + 0.18, z + (d / 2 + 0.06) * side, stone),
      boxAt(0.08, 0.16, d + 0.2, SPACE_STONE, x + (w / 2 + 0.06) * side, eave + 0.18, z, stone),
    ]),
    boxAt(0.03, 0.03, d + 0.2, BRASS_COLOR, x + w / 2 + 0.06, eave + 0.36, z),
    ...[-d / 2, 0, d / 2].map((dz) => boxAt(0.03, 0.12, 0.03, BRASS_COLOR, x + w / 2 + 0.06, eave + 0.3, z + dz)),
  ];
}

function roofFurniture(roof: number, level: number): BufferGeometry[] {
  // Heights are relative to roof, but x and z are plot coordinates that do not follow HOUSE. They
  // have to stay within its walls.
  const parts = [
    drumAt(0.05, 0.07, 0.4, 8, SPACE_STEEL, -1.85, roof + 0.2, 0.75),
    ...placeParts(satelliteDish(level >= 3 ? 0.9 : 0.82), { x: -1.85, y: roof + 0.32, z: 0.75, ry: -0.9 }),
    boxAt(0.42, 0.08, 0.34, BRASS_COLOR, -1.25, roof + 0.04, 0.72),
    prismPart([[-0.17, 0], [0.17, 0], [0, 0.13]], 0.28, mixColor(SPACE_AETHER, 0x2a3a5a, 0.35), { x: -1.25, y: roof + 0.08, z: 0.72, ry: RIGHT_ANGLE }), // biome-ignore format: one desk
    boxAt(0.36, 0.02, 0.03, BRASS_COLOR, -1.25, roof + 0.21, 0.72),
    boxAt(0.34, 0.12, 0.34, SPACE_STONE, -2, roof + 0.06, -0.12, { m: STONE }),
    boxAt(0.3, 0.05, 0.3, SPACE_ACCENT, -2, roof + 0.14, -0.12, { m: PLANK }),
    drumAt(0.08, 0.09, 0.26, 8, IRON_COLOR, -1.5, roof + 0.13, -0.12),
    drumAt(0.13, 0.13, 0.05, 8, shadeColor(IRON_COLOR, 0.8), -1.5, roof + 0.3, -0.12),
  ];
  // The two signs hang on the front wall, not the roof: x -0.79 is 0.01 proud of it, and z 0.1 and
  // 0.7 flank the round window.
  if (level >= 3) {
    parts.push(
      ...placeParts(satelliteDish(0.6), { x: -1.03, y: roof, z: 0.08 }),
      drumAt(0.015, 0.03, 1.1, 5, IRON_COLOR, -1.1, roof + 0.55, 1.05),
      ballAt(0.05, SPACE_BEACON, -1.1, roof + 1.12, 1.05),
      ...SIDES.flatMap((side) =>
        placeParts(signBoard(0.5, 0.2, SPACE_SLATE, SPACE_AETHER), { x: -0.79, y: 1.5, z: 0.4 + 0.3 * side }),
      ),
    );
  }
  return parts;
}

// The rocket

function firstRocket(): BufferGeometry[] {
  const { x, z } = PAD;
  const rocket = rocketParts({ base: 0.42, height: 1.7, radius: 0.22, rows: 1, flame: false, checker: false });
  // The struts join the rocket's own list, so they are moved to the pad with it. They run from the
  // pad's surface to the hull on the same diagonals as the fins.
  for (let k = 0; k < 4; k++) {
    const angle = Math.PI / 4 + k * RIGHT_ANGLE;
    rocket.push(
      tubeBetween(ringPoint(angle, 0.48, 0.25), ringPoint(angle, 0.26, 0.75), 0.03, 0.03, BRASS_COLOR, 5),
      ...ringSet([boxAt(0.12, 0.08, 0.12, IRON_COLOR, 0, 0, 0)], angle, 0.48, 0.29),
    );
  }
  // The ladder, unlike the struts, is built in plot coordinates. Its rails rise 1 while moving 0.4
  // toward the rocket, and the rungs keep that slope with 0.2 up and 0.08 in per step.
  return [
    ...placeParts(rocket, PAD),
    ...SIDES.map((side) =>
      tubeBetween([x + 0.16 * side, 0.25, z - 0.72], [x + 0.16 * side, 1.25, z - 0.32], 0.025, 0.025, WOOD_COLOR, 5),
    ),
    ...[1, 2, 3, 4].map((k) => boxAt(0.32, 0.03, 0.03, WOOD_COLOR, x, 0.25 + 0.2 * k, z - 0.72 + 0.08 * k)),
  ];
}

function greatRocket(level: number): BufferGeometry[] {
  const { x, z } = PAD;
  const last = level >= 3;
  // Height, radius and lift above the ground. The last stage stands higher, which makes room for
  // its flame.
  const [high, radius, base] = last ? [4.3, 0.36, 0.72] : [3, 0.3, 0.55];
  const parts = rocketParts({ base, height: high, radius, rows: last ? 3 : 2, flame: last, checker: true });
  for (let k = 0; k < 4; k++) {
    // The posts grow with the lift: for base 0.55 they span 0.225 to 0.575, from just inside the
    // pad's surface to just above the hull's foot.
    const clamps = [
      boxAt(0.14, base - 0.2, 0.14, SPACE_STEEL, 0.12, 0.25 + (base - 0.25) / 2, 0),
      boxAt(0.2, 0.06, 0.08, SPACE_CHECK_A, 0.05, base - 0.02, 0),
    ];
    parts.push(...ringSet(clamps, Math.PI / 4 + k * RIGHT_ANGLE, radius, 0));
  }
  const gantry = { arm: 0.5, wooden: !last };
  // The 0.5 equals the gantry's arm, so its arms end right at the hull. Change one and the other
  // has to follow.
  const behind = radius + 0.5;
  const tower = last
    ? serviceGantry({ ...gantry, height: 0.86 * high, platforms: [0.42, 0.68], reach: 0.4 + 0.42 * radius })
    : serviceGantry({ ...gantry, height: 0.62 * high, platforms: [0.55] });
  // The turn sends the gantry's +x arms toward +z, to the rocket in front of it.
  parts.push(...placeParts(tower, { z: -behind, ry: -RIGHT_ANGLE }));
  if (last) {
    // Boosters of radius 0.13 at radius + 0.15 leave a gap of 0.02 to the hull.
    for (const side of SIDES) {
      parts.push(...placeParts(rocketBooster(0.42 * high, 0.13), { x: (radius + 0.15) * side, y: base + 0.02 }));
    }
    for (const [share, dx] of [
      [0.3, 0.14],
      [0.52, -0.14],
    ] as const) {
      // biome-ignore format: two fuel lines
      const from: Point3 = [dx, 0.86 * high * share, 0.32 - behind];
      // The line leaves the gantry's front face, 0.32 from its axis, at the given share of its
      // height and ends just inside the hull. For share 0.3 it climbs from about 1.11 to 1.57.
      const to: Point3 = [0.6 * dx, base + high * (0.86 * share - 0.06), -0.95 * radius];
      parts.push(tubeBetween(from, to, 0.035, 0.035, SPACE_AETHER, 6));
    }
  }
  return placeParts(parts, { x, z });
}

// Fuel

function fuelTanks(level: number): BufferGeometry[] {
  const high = level >= 3 ? 1.15 : 0.95;
  const single = level === 1;
  const z = 1.95;
  // One tank stands at x 1.9, or two at 1.2 and 2; the pipeline starts at 1.9 or 2 to match, just
  // in front of a tank's wall.
  return [
    boxAt(single ? 0.95 : 1.75, 0.12, 0.9, SPACE_BASE, single ? 1.9 : 1.6, 0.06, z, { m: STONE }),
    ...(single ? [1.9] : [1.2, 2]).flatMap((x) => [
      drumAt(0.34, 0.34, high, 12, SPACE_HULL, x, 0.12 + high / 2, z),
      coloredMesh(domePrim(0.34), SPACE_SLATE, { x, y: 0.12 + high, z }),
      ...[0.2, 0.75].map((share) => drumAt(0.355, 0.355, 0.05, 12, BRASS_COLOR, x, 0.12 + share * high, z)),
      boxAt(0.14, 0.8 * high, 0.04, IRON_COLOR, x, 0.12 + high / 2, z - 0.36),
      drumAt(0.05, 0.05, 0.1, 8, BRASS_COLOR, x, 0.5 + high, z),
    ]),
  ];
}

/** Along the street's edge, with a way over it. */
function pipeline(level: number): BufferGeometry[] {
  const color = level >= 3 ? SPACE_AETHER : 0x6a707c;
  const [y, edge, bend] = [0.16, 2.39, -0.62];
  // Repeats the pad radius chosen in spacetechGeometry; the two must agree or the pipe stops short
  // of the pad or runs into it.
  const pad = level === 1 ? 0.68 : 0.82;
  // Where a circle around the pad's centre crosses the pipe's line, 0.48 away from that centre.
  // Radius 0.82 gives x 1.66, and 0.68 gives 1.48. A radius below 0.48 has no crossing and yields
  // NaN.
  const rim = (radius: number) => PAD.x + Math.sqrt(radius * radius - 0.48 * 0.48);
  // Four corner points make three straight pieces, each joined to the point before it. The
  // footbridge crosses at z 0.4, the middle of the street, with its underside at 0.205, exactly on
  // top of the pipe.
  const run: Point3[] = [[level === 1 ? 1.9 : 2, y, 1.58], [edge, y, 1.58], [edge, y, bend], [rim(pad), y, bend]]; // biome-ignore format: one pipe
  return [
    ...run.slice(1).map((to, k) => tubeBetween(run[k] as Point3, to, 0.045, 0.045, color, 6)),
    ...[1.58, bend].map((z) => boxAt(0.12, 0.12, 0.12, BRASS_COLOR, edge, y, z)),
    drumAt(0.075, 0.075, 0.07, 10, BRASS_COLOR, rim(pad + 0.05), y, bend, { rz: RIGHT_ANGLE }),
    ...[1, -0.2].map((z) => boxAt(0.08, 0.12, 0.16, IRON_COLOR, edge, 0.1, z)),
    boxAt(0.2, 0.05, 0.62, IRON_COLOR, edge, 0.23, 0.4),
    ...SIDES.map((side) =>
      boxAt(0.2, 0.05, 0.12, shadeColor(IRON_COLOR, 0.85), edge, 0.2, 0.4 + 0.36 * side, { rx: 0.6 * side }),
    ),
    ...[0.2, 0.4, 0.6].map((z) => boxAt(0.22, 0.015, 0.03, BRASS_COLOR, edge, 0.26, z)),
  ];
}

// Around them

function crystalPedestal(level: number): BufferGeometry[] {
  const [x, z] = [0.2, 1.6];
  const star = mixColor(BRASS_COLOR, 0xffffff, 0.2);
  // The star is four crossed bars, each 0.001 higher than the last so that their tops do not
  // flicker where they overlap. The two small crystals have fixed plot coordinates and would not
  // follow a change of x and z.
  return [
    cylinderAt(0.52, 0.6, 0.03, BRASS_COLOR, { x, y: 0.1, z, seg: 20 }),
    cylinderAt(0, 0.52, 0.02, SPACE_ACCENT, { x, y: 0.1, z, seg: 20, m: MARBLE }),
    ...[0, 1, 2, 3].map((k) =>
      boxAt(0.98, 0.03, 0.1, k % 2 ? star : BRASS_COLOR, x, 0.115 + 0.001 * k, z, { ry: (k * Math.PI) / 4 }),
    ),
    drumAt(0.3, 0.36, 0.22, 8, SPACE_BASE, x, 0.2, z, { m: STONE }),
    hoop(0.3, 0.03, BRASS_COLOR, 0.32, { x, y: 0.32, z }, 14),
    ...[0, 1, 2].map((k) => {
      // ringPoint works around the origin, so the pedestal's x and z are added to both ends. The
      // legs lean inward and their tops rise 0.08 per level, along with the main crystal.
      const angle = (2 * Math.PI * k) / 3;
      const [from, to] = [ringPoint(angle, 0.3, 0.3), ringPoint(angle, 0.14, 0.8 + 0.08 * level)];
      return tubeBetween(
        [from[0] + x, from[1], from[2] + z],
        [to[0] + x, to[1], to[2] + z],
        0.022,
        0.022,
        BRASS_COLOR,
        5,
      );
    }),
    ...crystalShard(x, 0.3, z, 0.6 + 0.12 * level, 0.11, SPACE_AETHER),
    ...crystalShard(0.08, 0.3, 1.66, 0.38, 0.07, mixColor(SPACE_AETHER, 0xffffff, 0.3), { rz: 0.45 }),
    ...crystalShard(0.31, 0.3, 1.55, 0.34, 0.07, 0x8ad0ff, { rx: -0.4 }),
  ];
}

/** A chart on a stand, for those who plan the next flight. */
const chartStand = (): BufferGeometry[] => [
  drumAt(0.02, 0.03, 0.8, 5, IRON_COLOR, 0, -0.55, 0),
  boxAt(0.05, 0.42, 0.56, BRASS_COLOR, 0, 0, 0, { rz: 0.25 }),
  boxAt(0.03, 0.36, 0.5, SPACE_SLATE, 0.02, 0, 0, { rz: 0.25 }),
  drumAt(0.09, 0.09, 0.01, 12, SPACE_AETHER, 0.042, 0.02, 0.05, { rz: 0.25 - RIGHT_ANGLE }),
  drumAt(0.16, 0.2, 0.06, 10, IRON_COLOR, 0, -0.93, 0),
];

function yard(level: number): BufferGeometry[] {
  // The second crate is smaller and raised to 0.36 to stand on the first. At level 3 the crate and
  // barrel by the street give way to two chart stands, placed at y 1.05 because their origin is
  // the board's centre, 0.96 above the foot.
  return [
    ...lampPost(2.2, -0.05, 1.45, 0xbfe6ff),
    ...lampPost(2.2, 0.85, 1.45, 0xbfe6ff),
    ...bush(-1.95, 1.9, 0.85, 0x4a8a3a),
    ...bush(-1.2, 2.1, 0.7, 0x4f9040),
    ...crate(-0.75, 2.12, 0.34, { ry: 0.3 }),
    ...crate(-0.75, 2.12, 0.26, { y: 0.36, ry: -0.2 }),
    ...(level < 3
      ? [...crate(-0.4, -0.4, 0.32, { ry: -0.25 }), ...barrel(-0.15, -0.05, { r: 0.15, h: 0.36 })]
      : [
          ...placeParts(chartStand(), { x: 0.6, y: 1.05, z: 0.7, ry: -0.15 }),
          ...placeParts(chartStand(), { x: -0.3, y: 1.05, z: -0.35, ry: 0.65 }),
        ]),
  ];
}
