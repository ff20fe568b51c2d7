/*
 * Builds everything from the wall backward: raised ground, houses, the castle on its mound, then
 * the wall with its gate and banners. Houses and castle go into the far list as one geometry with
 * many placements, while the rest becomes single solid parts. Work is split by yields, with one
 * before each house. Fires add to the flame, vent and plume lists, and siegeFire and siegeBanner
 * serve the attackers' field as well.
 */
import { Vector3 } from 'three';
import { buildBuildingMesh } from '../../../art/models/buildings/dispatch';
import { gateBodyGeometry, gateTopGeometry } from '../../../art/models/buildings/gate';
import { boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { wallMachGeometry, wallSegmentGeometry, wallTowerGeometry } from '../../../art/models/buildings/wall';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, type Parts, placementMatrix } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import { type BackdropParts, between, type Distant, gemGeo, jitter } from './kit';
import { PLINTH, siegeParts, siegePlace, siegeSpot, WALL_DEPTH, WALL_STYLE, WALL_TURN } from './siegekit';

/** The city that is besieged: its wall across the view, roofs behind it, and its castle above them all. */

const { CLOTH, COBBLE, MARBLE, STONE } = DETAIL_MAT;
export const GOLD = 0xe0b040;
const DEFENDER_RED = 0xb8322a;

/**
 * Depth and side are siege coordinates; the optional last entry sets the house on fire.
 */
type House = readonly [kind: string, level: number, u: number, v: number, burns?: true];

// biome-ignore format: a street a line
const TOWN: readonly House[] = [
  ['house', 3, 21, -9, true], ['tavern', 3, 21.5, 9.5], ['blacksmith', 3, 21.5, -16.5], ['house', 2, 21, 16.5],
  ['house', 3, 21, -24, true], ['market', 3, 21.5, 24], ['inn', 2, 21.5, -31.5], ['house', 3, 21, 31.5],
  ['house', 2, 21, -39], ['armorer', 3, 21.5, 39, true], ['house', 3, 21, -47], ['house', 2, 21, 47],
  ['temple', 3, 28.5, -11.5], ['house', 3, 28, 11.5], ['house', 2, 28, -19], ['bank', 3, 28.5, 19, true],
  ['guild', 3, 28.5, -26.5], ['house', 3, 28, 26.5], ['academy', 2, 28.5, -34], ['alchemist', 3, 28.5, 34],
  ['house', 2, 28, -41.5, true], ['chapel', 1, 28.5, 41.5], ['house', 3, 36, -19], ['house', 2, 36, 19],
  ['school', 2, 36.5, -27], ['house', 3, 36, 27, true], ['house', 2, 36, -35], ['workshop', 2, 36.5, 35],
  ['house', 3, 52, -14], ['house', 2, 52, 14], ['house', 3, 50, -24], ['house', 3, 50, 24],
  ['house', 2, 51, -34], ['house', 3, 51, 34],
];

/**
 * Scratch vector, overwritten for each burning house; read it before the next one.
 */
const middle = new Vector3();

/**
 * The two lists differ in order: a flame is x, y, z and size, a vent x, z and height. At scale
 * 0.32 the flame is about 1.1 in size and the vent 0.38 above it.
 */
export function siegeFire({ fire, vents }: BackdropParts, x: number, z: number, y: number, scale = 1): void {
  fire.push([x, y, z, 3.4 * scale]);
  vents.push([x, z, y + 1.2 * scale]);
}

/** Hangs down from a height; it is seen from +x. */
export function siegeBanner(color: number, long: number, top: number): Parts {
  // The cloth ends here and a flattened gem centred on this height gives it a pointed tip. With a
  // length of 3.4 from 10.2 that is 6.8.
  const foot = top - long;
  const flat = { m: CLOTH };
  return [
    boxAt(0.06, long, 1.3, color, 0, top - long / 2, 0, flat),
    boxAt(0.08, 0.14, 1.34, GOLD, 0, foot + 0.3, 0),
    coloredMesh(gemGeo(0.65), color, { y: foot, sx: 0.045, sy: 0.55, ...flat }),
    coloredMesh(gemGeo(0.34), GOLD, { x: 0.03, y: top - 0.4 * long, sx: 0.1 }),
  ];
}

const PAVING = 0x8e8779;
const STREET = 0xa89c86;

/**
 * In these local measures +x points to the field. The side slabs reach x = 32 but the middle one
 * stops at 26, and the ramp fills those 6, sinking by the plinth's height toward the gate.
 */
function plinth({ solid, far }: BackdropParts): void {
  // Behind the gate the street climbs to the town.
  const ground = [
    ...[-39.25, 39.25].map((v) => boxAt(64, PLINTH, 71.5, PAVING, 0, PLINTH / 2, v, { m: COBBLE })),
    boxAt(58, PLINTH, 7, PAVING, -3, PLINTH / 2, 0, { m: COBBLE }),
    boxAt(6.2, 0.1, 7, STREET, 29, PLINTH / 2 - 0.05, 0, { rz: -Math.atan(PLINTH / 6), m: COBBLE }),
    boxAt(18, 0.06, 4.8, STREET, 17.2, PLINTH + 0.02, 0, { m: COBBLE }),
  ];
  solid.push(...siegeParts(ground, 47.4, 0));
  const mound = [
    drumAt(9, 10.5, 2.4, 24, 0x9a9484, 0, PLINTH + 1.2, 0, { m: STONE }),
    drumAt(8.8, 8.8, 0.1, 24, 0xd8d0c0, 0, PLINTH + 2.42, 0, { m: MARBLE }),
  ];
  solid.push(...siegeParts(mound, 41, 0));
  const castle = buildBuildingMesh('townhall', 10);
  // The marble's top is 2.47 above the plinth, so the castle at 2.46 rests on it without a gap.
  far.push({ geo: castle, at: [siegeSpot(41, 0, { y: PLINTH + 2.46, sc: 1.5 })] });
}

function* houses(parts: BackdropParts, random: Random): Generator<void> {
  const built = new Map<string, Distant>();
  for (const [kind, level, u, v, burns] of TOWN) {
    yield;
    // Kind and level make the key, such as house3, so equal houses share one geometry and only add
    // a placement.
    const key = kind + level;
    const house = built.get(key) ?? { geo: buildBuildingMesh(kind, level), at: [] };
    built.set(key, house);
    const at = siegeSpot(u, v, { y: PLINTH, ry: jitter(random, 0.15), sc: 1.25 });
    house.at.push(at);
    if (!burns) continue;
    // The box belongs to the shared geometry, so its centre must go through this house's own
    // placement to become a point in the scene. Only x and z are taken from it; the height of the
    // fire is drawn separately.
    house.geo.computeBoundingBox();
    house.geo.boundingBox?.getCenter(middle).applyMatrix4(placementMatrix(at));
    const x = middle.x + jitter(random, 0.75);
    const z = middle.z + jitter(random, 0.75);
    const y = between(random, 4.4, 5.9);
    siegeFire(parts, x, z, y, between(random, 1.1, 1.6));
    parts.plume.push([x, z, y + 1.5]);
  }
  // Handed over after the last house, so nothing of the town shows up in the far list until the
  // generator has run through.
  parts.far.push(...built.values());
}

function wall(solid: Parts): void {
  const run = wallSegmentGeometry(4, WALL_STYLE);
  const engine = wallMachGeometry(4, WALL_STYLE);
  const tower = wallTowerGeometry(WALL_STYLE);
  const along = { ry: WALL_TURN };
  for (const side of [-1, 1]) {
    for (let i = 0; i < 16; i++) {
      // Pieces are 4 apart and the first spans 4.7 to 8.7, leaving the gate its space. The towers
      // at 4.7, 40.7 and 60.7 stand on joints between pieces.
      const v = side * (6.7 + 4 * i);
      solid.push(siegePlace(run, WALL_DEPTH, v, along));
      if (i === 10 || i === 13) solid.push(siegePlace(engine, WALL_DEPTH, v, along));
    }
    for (const v of [4.7, 40.7, 60.7]) solid.push(siegePlace(tower, WALL_DEPTH, side * v));
  }
  // The wall holds clones, so the three patterns can go. The gate pieces below are used once and
  // moved themselves, so they must not be disposed.
  for (const piece of [run, engine, tower]) piece.dispose();
  for (const piece of [gateBodyGeometry(WALL_STYLE), gateTopGeometry(WALL_STYLE)])
    solid.push(siegePlace(piece, WALL_DEPTH, 0, { ...along, own: true }));
}

// biome-ignore format: a row a banner
const BANNERS: readonly (readonly [long: number, top: number, u: number, v: number])[] = [
  [3.4, 10.2, 13.68, -4.7], [3.4, 10.2, 13.68, 4.7], [1.5, 8.5, 14.44, 0],
  [2.8, 5.1, 14.5, -46], [2.8, 5.1, 14.5, -53], [2.8, 5.1, 14.5, 46], [2.8, 5.1, 14.5, 53],
];

export function* besiegedTown(parts: BackdropParts, random: Random): Generator<void> {
  const { solid } = parts;
  yield;
  plinth(parts);
  yield* houses(parts, random);
  yield;
  wall(solid);
  yield;
  // Their depths are a little less than 15, which hangs them on the field side of the wall.
  for (const [long, top, u, v] of BANNERS) solid.push(...siegeParts(siegeBanner(DEFENDER_RED, long, top), u, v));
}
