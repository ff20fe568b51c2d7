import type { Spot } from '../../art/models/kit';
import { cubeRng, snapToGrid } from './kit';
import { cellAt, GATE_Z, groundAt, PATH, rimAt, type Terrain } from './terrain';

/** What grows and lies about on the island. The same numbers give the same island every time. */

export interface PropBox {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly sx: number;
  readonly sy: number;
  readonly sz: number;
  readonly color: number;
  /** Left out from afar. */
  readonly fine: boolean;
}

export type GlowCube = readonly [x: number, y: number, z: number, size: number, color: number];

export interface Growth {
  readonly boxes: PropBox[];
  readonly glows: GlowCube[];
  readonly trees: Spot[];
}

const WOOD = 0x6e4a2c;
const LEAVES = [0x6f9a48, 0x557a3a, 0xc8903a, 0x8aa84e, 0x4f7a44] as const;
const TREES = 170;
const LOW_TREES = 110;
/** Keeps crowns off the path, where people walk and lamps stand. */
const PATH_CLEAR = PATH + 2;
const LAMP_X = 2.25;
/** Steps between two lamps of the path. */
const LAMP_STEP = 8;
/** The rows of stones along the ring road. In each every other one is a lamp. */
const RING_ROWS = [52, 72] as const;
const ROW_STONES = 96;

interface Garden extends Growth {
  readonly land: Terrain;
  readonly draw: () => number;
}

function put({ boxes }: Growth, x: number, y: number, z: number, size: readonly number[], color: number, fine = true) {
  const [sx = 1, sy = sx, sz = sx] = size;
  boxes.push({ x, y, z, sx, sy, sz, color, fine });
}

const near = (spots: readonly Spot[], x: number, z: number, gap: number): boolean =>
  spots.some(([px, pz]) => (px - x) ** 2 + (pz - z) ** 2 < gap * gap);

const around = (angle: number, far: number): Spot => [
  snapToGrid(Math.cos(angle) * far),
  snapToGrid(Math.sin(angle) * far),
];

function plantTree(garden: Garden, x: number, z: number): void {
  const { draw, land } = garden;
  const y = groundAt(land, x, z);
  const big = draw() < 0.35;
  const trunk = (big ? 2 : 1.5) + 0.5 * Math.floor(3 * draw());
  const leaves = LEAVES[Math.floor(5 * draw())] ?? LEAVES[0];
  if (big) put(garden, x, y + trunk / 2, z, [1, trunk, 1], WOOD, false);
  else put(garden, x + 0.25, y + trunk / 2, z + 0.25, [0.5, trunk, 0.5], WOOD, false);
  const m = big ? 4 : 3;
  const c = y + trunk - 0.5;
  put(garden, x, c + 0.75, z, [m, 1.5, m], leaves, false);
  put(garden, x, c + 1.75, z, [m - 1, 0.5, m - 1], leaves, false);
  put(garden, x, c + 2.25, z, [m - 2, 0.5, m - 2], leaves);
  for (const [dx, dz] of [
    [1, 0],
    [-1, 0],
    [0, 1],
    [0, -1],
  ] as const) {
    if (draw() >= 0.75) continue;
    const far = m / 2 + 0.25;
    const up = c + 0.25 + 0.5 * Math.floor(3 * draw());
    const aside = draw() < 0.5 ? 0.5 * dx : 0;
    put(garden, x + dx * far, up, z + dz * far + aside, [0.5], leaves);
  }
}

function plantTrees(garden: Garden, most: number): void {
  const { draw, trees, land } = garden;
  for (let tries = 0; tries < 4000 && trees.length < most; tries++) {
    const inner = draw() < 0.22;
    const angle = draw() * 2 * Math.PI;
    const far = inner ? 20 + 26 * draw() : 77 + 28 * draw();
    if (Math.abs(angle - Math.PI / 2) < 0.06) continue;
    const [x, z] = around(angle, far);
    if (z > 0 && Math.abs(x) < PATH_CLEAR) continue;
    if (Math.hypot(x, z) > rimAt(angle) - 4 || near(land.pits, x, z, 8) || near(trees, x, z, 3.6)) continue;
    trees.push([x, z]);
    plantTree(garden, x, z);
  }
}

/** Ore that shows in the walls, a winch, and some stones. */
function digPit(garden: Garden, [px, pz]: Spot): void {
  const { draw, land, glows } = garden;
  for (let n = 0; n < 10; n++) {
    const angle = (n / 10) * 2 * Math.PI + 0.3 * draw();
    const far = 2 + 1.5 * draw();
    const [x, z] = [snapToGrid(px + Math.cos(angle) * far), snapToGrid(pz + Math.sin(angle) * far)];
    const y = -2.25 + 0.5 * Math.floor(2 * draw());
    if (n % 4 < 2) put(garden, x, y, z, [0.5], n % 4 === 0 ? 0xc8743a : 0x9aa4ae);
    else glows.push([x, y, z, 0.5, n % 4 === 2 ? 0xe8c050 : 0x6fe0d8]);
  }
  const wx = snapToGrid(px + 4.6);
  const wy = groundAt(land, wx, pz);
  put(garden, wx, wy + 1.5, pz, [0.5, 3, 0.5], WOOD);
  put(garden, wx - 1, wy + 3.25, pz, [2.5, 0.5, 0.5], WOOD);
  for (let n = 0; n < 5; n++) {
    const angle = 2 * Math.PI * draw();
    const [x, z] = [snapToGrid(px + 5.5 * Math.cos(angle)), snapToGrid(pz + 5.5 * Math.sin(angle))];
    put(garden, x, groundAt(land, x, z) + 0.25, z, [0.5], 0x8a8070);
  }
}

function leaveCrates(garden: Garden): void {
  const { draw, land, trees } = garden;
  for (let n = 0; n < 16; n++) {
    const angle = 2 * Math.PI * draw();
    const [x, z] = around(angle, 78 + 28 * draw());
    if (Math.hypot(x, z) > rimAt(angle) - 3 || near(trees, x, z, 2.5)) continue;
    const y = groundAt(land, x, z);
    put(garden, x, y + 0.25, z, [1, 0.5, 0.5], 0x7a4a22);
    put(garden, x, y + 0.6, z, [1, 0.2, 0.5], 0xe8b830);
  }
}

function lightFire(garden: Garden): void {
  put(garden, 0, 0.25, 0, [2, 0.5, 0.5], WOOD);
  put(garden, 0, 0.25, 0, [0.5, 0.5, 2], WOOD);
  garden.glows.push([0, 0.75, 0, 0.5, 0xff9a3a], [0, 1.25, 0, 0.5, 0xffd06a]);
  for (let n = 0; n < 16; n++) {
    const [x, z] = around((n / 16) * 2 * Math.PI, 4.5);
    put(garden, x, 0.25, z, [0.5], 0x8a8f96);
  }
}

/** Every other place in the rows along the ring road, from the first or the second on; the path leads through both. */
function rowSpots(first: 0 | 1): Spot[] {
  const spots: Spot[] = [];
  for (const far of RING_ROWS) {
    for (let k = first; k < ROW_STONES; k += 2) {
      const [x, z] = around((k / ROW_STONES) * 2 * Math.PI, far);
      if (Math.abs(x) >= 2 || z <= 0) spots.push([x + 0.25, z + 0.25]);
    }
  }
  return spots;
}

/** Where lamps stand along the path to the gate, and along the ring road from tower to tower. */
export function lampSpots(): { readonly path: readonly Spot[]; readonly ring: readonly Spot[] } {
  const path: Spot[] = [];
  for (let z = LAMP_STEP; z < GATE_Z - 2; z += LAMP_STEP) path.push([-LAMP_X, z + 0.25], [LAMP_X, z + 0.25]);
  return { path, ring: rowSpots(1) };
}

function lightRoads(garden: Garden): void {
  const { path, ring } = lampSpots();
  for (const [x, z] of [...path, ...ring]) {
    put(garden, x, 1, z, [0.5, 2, 0.5], 0x5a4a3a);
    garden.glows.push([x, 2.25, z, 0.5, 0xffd88a]);
  }
}

/** Two rings of stones mark where towers may stand. */
function setRings(garden: Garden): void {
  for (const [x, z] of rowSpots(0)) put(garden, x, 0.25, z, [0.5], 0x928a7c);
}

/** Metres that a painted shadow lies aside for each metre of height, away from a sun that wanders to both sides of +x. */
export const SHADOW_SLANT = 2;
/** Cells that the shadow of a step in the land reaches at most. */
const STEP_SHADE = 5;

/** Paints the shadows of the land's own steps; pauses now and then. */
export function* shadeSteps(land: Terrain): Generator<void> {
  const { g, n, height, shade } = land;
  for (let i = 0; i < 2 * n; i++) {
    if (i % 32 === 0) yield;
    for (let j = 0; j < 2 * n; j++) {
      const cell = cellAt(land, i, j);
      for (let k = 1; cell >= 0 && k <= STEP_SHADE; k++) {
        const from = cellAt(land, i + k, j);
        const high = from < 0 ? 0 : 0.5 * ((height[from] ?? 0) - (height[cell] ?? 0));
        if (SHADOW_SLANT * high >= k * g) shade[cell] = 1;
      }
    }
  }
}

/** Paints the shadows of trees on the ground. */
export function shadeGround(land: Terrain, { boxes }: Growth): void {
  const { g, n, shade } = land;
  for (const { x, y, z, sx, sz, fine } of boxes) {
    if (fine) continue;
    const px = x - SHADOW_SLANT * (y - groundAt(land, x, z));
    for (let i = Math.round((px - sx / 2) / g); i < Math.round((px + sx / 2) / g); i++) {
      for (let j = Math.round((z - sz / 2) / g); j < Math.round((z + sz / 2) / g); j++) {
        const cell = cellAt(land, i + n, j + n);
        if (cell >= 0) shade[cell] = 1;
      }
    }
  }
}

export function growIsland(land: Terrain, low: boolean): Growth {
  const garden: Garden = { land, draw: cubeRng(7_042_416), boxes: [], glows: [], trees: [] };
  plantTrees(garden, low ? LOW_TREES : TREES);
  for (const pit of land.pits) digPit(garden, pit);
  leaveCrates(garden);
  lightFire(garden);
  lightRoads(garden);
  setRings(garden);
  return garden;
}
