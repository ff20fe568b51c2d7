import type { BufferGeometry } from 'three';
import { KK_ITEM_SIZE } from '../../core/tables/courtgrid';
import { boxAt, coneAt, drumAt } from './buildings/kit/forms';
import { coloredMesh, joinParts, type Parts, spherePrim } from './kit';

/** The court's own plain models: traps, moats, the ghosts of walls, and a block for what has no building of its own. */

/** Kinds that are drawn as a building of the city. */
export const COURT_HOUSES: Readonly<Record<string, string>> = {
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
export const COURT_HOUSE_LEVELS = 10;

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

const SHAPES: Readonly<Record<string, () => Parts>> = {
  wall: () => [
    boxAt(0.98, 0.75, 0.98, 0x9a9284, 0, 0.375, 0),
    ...corners(0.3, (x, z) => boxAt(0.26, 0.22, 0.26, 0xaaa293, x, 0.86, z)),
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

/** Kinds as in `KK_ITEM_SIZE`; who asks keeps the geometry and disposes it. */
export function structureMesh(kind: string): BufferGeometry {
  const shape = Object.hasOwn(SHAPES, kind) ? SHAPES[kind] : undefined;
  return joinParts(shape?.() ?? plainHouse(KK_ITEM_SIZE[kind] ?? 1));
}
