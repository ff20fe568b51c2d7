import { Box3, type BufferAttribute, type BufferGeometry } from 'three';
import { COURT_ITEM_SIZE, courtRank, isTrap } from '../../core/tables/courtgrid';
import { raiseBuilding } from './buildings/dispatch';
import { boxAt, coneAt, drumAt } from './buildings/kit/forms';
import { DETAIL_MAT } from './detail';
import { coloredMesh, joinParts, type Parts, SIDES, spherePrim } from './kit';

/** What stands in a court: buildings of the city on plinths, traps, moats, and the ghosts of walls. */

/** Kinds that are drawn as a building of the city. */
const COURT_HOUSES: Readonly<Record<string, string>> = {
  barracks: 'warhall',
  watch: 'lookout',
  bastion: 'bastion',
  ballista: 'ballista',
  flame: 'flametower',
  frost: 'frosttower',
  catapult: 'catapult',
  missile: 'missile',
};
/** The highest level that the city can build. */
const COURT_HOUSE_LEVELS = 10;
/** Share of its place that a building takes up. */
const CITY_SHARE = 0.9;

export const ball = (
  r: number,
  across: number,
  up: number,
  color: number,
  x: number,
  y: number,
  z: number,
): BufferGeometry => coloredMesh(spherePrim(r, across, up), color, { x, y, z });

/** At the four corners of a square around the middle. */
const corners = (away: number, put: (x: number, z: number) => BufferGeometry): Parts =>
  [-away, away].flatMap((x) => [put(x, -away), put(x, away)]);

// Plinths

interface PlinthLook {
  readonly slab: number;
  readonly rim: number;
  readonly post: number;
  readonly m: number;
}
const { SOIL, LOG, STONE, MARBLE } = DETAIL_MAT;
const GOLD = 0xe0ac38;
/** By rank. */
const PLINTHS: readonly [PlinthLook, PlinthLook, PlinthLook, PlinthLook] = [
  { slab: 0x8a7350, rim: 0x76502e, post: 0x5a3a20, m: LOG },
  { slab: 0xb0a68e, rim: 0xc9bda2, post: 0xa59a84, m: STONE },
  { slab: 0x7c828c, rim: 0x9aa0aa, post: 0x33363e, m: STONE },
  { slab: 0xe2d8c4, rim: 0xf6eedc, post: GOLD, m: MARBLE },
];
const PLINTH_H = 0.14;

/** What a tower of that level stands on: logs around trodden earth, then ever finer stone, at last gilded. */
export function plinthParts(side: number, level: number): Parts {
  const rank = courtRank(level);
  const { slab, rim, post, m } = PLINTHS[rank];
  const half = side / 2 - 0.1;
  const high = PLINTH_H + (rank ? 0.04 : 0.02);
  const edges = SIDES.flatMap((e) => [
    boxAt(2 * half + 0.18, high + 0.3, 0.18, rim, 0, high / 2 - 0.15, e * half, { m }),
    boxAt(0.18, high + 0.3, 2 * half - 0.18, rim, e * half, high / 2 - 0.15, 0, { m }),
  ]);
  const posts = corners(half, (x, z) => drumAt(0.07, 0.09, 0.3 + 0.1 * rank, 6, post, x, 0.26 + 0.05 * rank, z));
  const tops = rank < 2 ? [] : corners(half, (x, z) => coneAt(0.1, 0.18, 6, GOLD, x, 0.64 + 0.1 * (rank - 2), z));
  const band = rank < 3 ? [] : SIDES.map((e) => boxAt(2 * half + 0.22, 0.05, 0.22, GOLD, 0, high - 0.03, e * half));
  return [
    boxAt(2 * half, PLINTH_H, 2 * half, slab, 0, PLINTH_H / 2, 0, { m: rank ? m : SOIL }),
    ...edges,
    ...posts,
    ...tops,
    ...band,
  ];
}

// Buildings of the city

const box = new Box3();
/** The geometry's own box would also hold the poses of morph targets. */
export const boxOf = (geometry: BufferGeometry): Box3 =>
  box.setFromBufferAttribute(geometry.getAttribute('position') as BufferAttribute);

/** Scales evenly to a width, centred, feet on the plinth. */
function fitted(geometry: BufferGeometry, width: number): BufferGeometry {
  const { min, max } = boxOf(geometry);
  const s = width / Math.max(0.01, max.x - min.x, max.z - min.z);
  geometry.translate(-(min.x + max.x) / 2, -min.y, -(min.z + max.z) / 2).scale(s, s, s);
  geometry.translate(0, PLINTH_H, 0).computeBoundingSphere();
  return geometry;
}

const sound = (geometry: BufferGeometry): boolean =>
  geometry.getAttribute('position').count > 0 &&
  geometry.getAttribute('position').array.every((value) => Number.isFinite(value));

/** The best level that the city can build, nothing when it can build none. */
function* cityModel(kind: string, level: number): Generator<void, BufferGeometry | null> {
  try {
    for (let lv = Math.min(COURT_HOUSE_LEVELS, level); lv >= 1; lv--) {
      const model = yield* raiseBuilding(kind, lv);
      yield;
      if (sound(model)) return model;
      model.dispose();
    }
  } catch (error) {
    console.error('[kk]', error);
  }
  return null;
}

// The court's own

const WALL_STONES = [0x8c806c, 0x9a9284, 0x868e9a, 0xe6dcc8] as const;
const WALL_TOPS = [0x76502e, 0xaaa293, 0x9aa2ae, GOLD] as const;

/** By rank. */
const SHAPES: Readonly<Record<string, (rank: 0 | 1 | 2 | 3) => Parts>> = {
  wall: (rank) => [
    boxAt(0.98, 0.75, 0.98, WALL_STONES[rank], 0, 0.375, 0),
    ...corners(0.3, (x, z) => boxAt(0.26, 0.22, 0.26, WALL_TOPS[rank], x, 0.86, z)),
    ...(rank > 0 ? [] : corners(0.3, (x, z) => coneAt(0.18, 0.25, 4, 0xd0ae7c, x, 1.09, z, { ry: Math.PI / 4 }))),
  ],
  gate: () => [
    boxAt(0.98, 0.7, 0.98, 0x6a4a30, 0, 0.35, 0),
    boxAt(1, 0.12, 1, 0x4a3424, 0, 0.76, 0),
    boxAt(0.1, 0.5, 1, 0x3a2a1c, 0, 0.4, 0),
    boxAt(1, 0.5, 0.1, 0x3a2a1c, 0, 0.4, 0),
  ],
  moat: () => [boxAt(1, 0.06, 1, 0x3f86a2, 0, 0, 0)],
  spike: () =>
    [0, 1, 2, 3, 4].map((k) =>
      coneAt(0.07, 0.3, 5, 0x6a6460, 0.22 * Math.cos(1.26 * k), 0.1, 0.22 * Math.sin(1.26 * k)),
    ),
  icetrap: () => [drumAt(0.35, 0.35, 0.05, 10, 0x8fd8ff, 0, 0.03, 0)],
  barrel: () => [
    drumAt(0.22, 0.22, 0.45, 10, 0x7a4a24, 0, 0.23, 0),
    drumAt(0.23, 0.23, 0.05, 10, 0x3a3a3a, 0, 0.35, 0),
  ],
  tar: () => [
    drumAt(0.46, 0.5, 0.06, 14, 0x5a4630, 0, 0, 0),
    drumAt(0.4, 0.4, 0.05, 14, 0x16120e, 0, 0.03, 0),
    ball(0.07, 6, 4, 0x2a221a, 0.12, 0.05, -0.08),
    ball(0.05, 6, 4, 0x2a221a, -0.15, 0.05, 0.1),
  ],
  net: () => [
    ...[-0.3, -0.1, 0.1, 0.3].flatMap((away) => [
      boxAt(0.8, 0.02, 0.03, 0xb8a070, 0, 0.03, away),
      boxAt(0.03, 0.02, 0.8, 0xb8a070, away, 0.035, 0),
    ]),
    ...corners(0.38, (x, z) => drumAt(0.025, 0.03, 0.16, 5, 0x5a4630, x, 0.08, z)),
  ],
  bomb: () => [
    drumAt(0.3, 0.36, 0.07, 12, 0x5a4630, 0, 0.02, 0),
    ball(0.2, 10, 8, 0x2a2c30, 0, 0.1, 0),
    drumAt(0.05, 0.05, 0.05, 6, 0x6a6a6a, 0, 0.3, 0),
    drumAt(0.012, 0.012, 0.14, 4, 0xc8a860, 0.03, 0.38, 0, { rz: 0.4 }),
  ],
  lurk: () => [
    boxAt(0.86, 0.05, 0.86, 0x3a2a1a, 0, 0.02, 0),
    ...[-0.27, 0, 0.27].map((x) => boxAt(0.25, 0.05, 0.76, 0x7a5a36, x, 0.05, 0)),
    ...[-0.22, 0.22].map((z) => boxAt(0.76, 0.03, 0.08, 0x4a3a2a, 0, 0.08, z)),
    drumAt(0.06, 0.06, 0.02, 8, 0x8a8a8a, 0, 0.09, 0),
  ],
};

/** A block under a pyramid, as large as the building's place. */
function plainHouse(side: number): Parts {
  return [
    boxAt(0.8 * side, 1.2, 0.8 * side, 0x8a7a66, 0, 0.6, 0),
    coneAt(0.6 * side, 0.8, 4, 0x7a3a2a, 0, 1.6, 0, { ry: Math.PI / 4 }),
  ];
}

const FRAMES = { 1: 0x6a4a2c, 2: 0x3c4048, 3: GOLD } as const;

/** A trap's frame, from wood to gold; the first traps have none. */
function trapFrame(level: number): Parts {
  const rank = courtRank(level);
  if (rank === 0) return [];
  const color = FRAMES[rank];
  return [
    ...SIDES.flatMap((e) => [
      boxAt(0.94, 0.06, 0.06, color, 0, 0.03, 0.44 * e),
      boxAt(0.06, 0.06, 0.94, color, 0.44 * e, 0.03, 0),
    ]),
    ...corners(0.44, (x, z) => drumAt(0.06, 0.07, 0.1, 6, rank > 1 ? color : 0x4a3220, x, 0.05, z)),
  ];
}

/** Whether it is a building that stands on a plinth. */
export const hasPlinth = (kind: string): boolean => Object.hasOwn(COURT_HOUSES, kind);

/** Step by step. Kinds as in `COURT_ITEM_SIZE`; who asks keeps the geometry and disposes it. */
export function* raiseStructure(kind: string, level: number): Generator<void, BufferGeometry> {
  const size = COURT_ITEM_SIZE[kind] ?? 1;
  const house = COURT_HOUSES[kind];
  const model = house ? yield* cityModel(house, level) : null;
  if (model) return fitted(model, CITY_SHARE * size);
  const shape = Object.hasOwn(SHAPES, kind) ? SHAPES[kind] : undefined;
  return joinParts([...(shape?.(courtRank(level)) ?? plainHouse(size)), ...(isTrap(kind) ? trapFrame(level) : [])]);
}
