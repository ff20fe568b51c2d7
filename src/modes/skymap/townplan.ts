import { drawSkyOn } from '../../core/map/isles';
import { TAU } from '../../core/math';
import { KEEP_GATE_DIRS } from '../../core/tables/keep';
import { addBarns, addFields, addHouses } from './townhouses';
import { coverBox, liftBox, polarOf, polyBox, ringNormal, ringPoint, ringPolygon } from './townshape';
import {
  addRoad,
  addStairs,
  emptySite,
  makeBox,
  makeCrystal,
  makeSlab,
  makeTower,
  nearRoad,
  occupy,
  radial,
  type TowerShape,
  type TownSite,
} from './townsite';
import type { DrawnBox, KeepTown, TownItem } from './towntypes';
import { addRingWall, INNER_WALL, OUTER_WALL } from './townwalls';

/**
 * Plans the towns of the two keeps, the same on the page and in every worker: their draws depend on each other's order,
 * so does everything below.
 */

const FRONT = Math.PI / 2;
/** Height of each of the two terraces, on which the hall stands. */
const TERRACE = 7;
const HALL_FLOOR = 2 * TERRACE;
const OBELISK: TowerShape = { r: 0.75, h: 5.5, roof: 'obel', rh: 2 };

const around = (x: number, y: number, r: number): DrawnBox => [x - r, y - r, x + r, y + r];
const turned = (a: number): [number, number] => [Math.cos(a), Math.sin(a)];

/** Directions of the streets between the avenues. */
function sideStreets(gates: readonly number[]): number[] {
  return gates.flatMap((gate, i) => {
    const span = (gates[i + 1] ?? (gates[0] as number) + TAU) - gate;
    const count = span > 0.9 * Math.PI ? 2 : 1;
    return Array.from({ length: count }, (_, e) => gate + (span * (e + 1)) / (count + 1));
  });
}

function layGround(site: TownSite, gates: readonly number[], streets: readonly number[]): void {
  const { K, k, ground } = site.P;
  const core = k ? 0.42 : 0.5;
  ground.push({ g: 'pave', f0: 0, f1: core, bb: polyBox(ringPolygon(K, core, 48), 0, 0, 4) });
  ground.push({ g: 'water', f0: 0.243, f1: 0.278, glow: k === 1, bb: polyBox(ringPolygon(K, 0.28, 48), 0, 0, 4) });
  for (const a of gates) addRoad(site, radial(K, a, 1, 0.285), 6.2);
  addRoad(site, ringPolygon(K, 0.8, 140), 4, true);
  addRoad(site, ringPolygon(K, 0.3, 96), 4.2, true);
  const middle = k ? 0.45 : 0.565;
  addRoad(site, ringPolygon(K, middle, 120), k ? 3.8 : 3.6, true);
  for (const a of streets) addRoad(site, radial(K, a, 0.8, middle), 3.2);
  for (const a of gates) {
    const [x0, y0] = ringPoint(K, 0.236, a);
    const [x1, y1] = ringPoint(K, 0.286, a);
    ground.push({ g: 'bridge', x0, y0, x1, y1, w: 7.2, bb: polyBox([x0, y0, x1, y1], 0, 0, 5) });
  }
}

/** A pier for airships at each gate. */
function addDocks({ P }: TownSite, gates: readonly number[]): void {
  for (const a of gates) {
    const [nx, ny] = turned(a);
    const [tx, ty] = [-ny, nx];
    const [ex, ey] = ringPoint(P.K, 0.985, a);
    P.items.push(makeBox('dock', [ex + 9.5 * nx, ey + 9.5 * ny], [nx, ny], { w: 19, d: 9, z: -3.5, h: 3.5 }));
    const [x, y] = [ex + 19 * nx, ey + 19 * ny];
    P.docks.push({ x, y, z: 0, nx, ny, tx, ty });
    for (const side of [3.6, -3.6]) {
      P.braziers.push({ x: x - 1.5 * nx + side * tx, y: y - 1.5 * ny + side * ty, z: 1.6 });
    }
  }
}

/** A market where each avenue meets the outer ring road. */
function addPlazas(site: TownSite, gates: readonly number[]): void {
  const { P, rnd } = site;
  for (const a of gates) {
    const [x, y] = ringPoint(P.K, 0.8, a);
    P.ground.push({ g: 'disc', x, y, r: 9.5, c: 'plaza', bb: around(x, y, 9.5) });
    P.ground.push({ g: 'disc', x, y, r: 1.6, c: 'fount', bb: around(x, y, 2) });
    occupy(site, x, y, 9.5);
    for (let e = 0; e < 10; e++) {
      const [c, s] = turned((TAU * e) / 10 + 0.3 * rnd());
      const place = [x + 7.3 * c, y + 7.3 * s] as const;
      if (nearRoad(site, ...place, 1.4)) continue;
      P.items.push(makeBox('stall', place, [-s, c], { w: 2.2, d: 1.6, h: 1.1, roof: e % 3 }));
    }
  }
}

const between = (
  [x0, y0]: readonly number[],
  [x1, y1]: readonly number[],
): { way: [number, number]; length: number } => {
  const [dx, dy] = [(x1 as number) - (x0 as number), (y1 as number) - (y0 as number)];
  const length = Math.hypot(dx, dy);
  return { way: [dx / length, dy / length], length };
};

/** Two terraces with the hall on top, and what crowns it. */
function addTerraces(site: TownSite, gates: readonly number[]): void {
  const { P } = site;
  const { K, k } = P;
  const lower = makeSlab(ringPolygon(K, 0.205, 72), 0, TERRACE, 'pave', K.y);
  const upper = makeSlab(ringPolygon(K, 0.122, 64), TERRACE, TERRACE, 'pave', K.y + 0.01);
  const [r, h] = k ? [8.5, 12] : [9.5, 13];
  const octagon = Array.from({ length: 8 }, (_, i) => turned((TAU * (i + 0.5)) / 8)).flatMap(([c, s]) => [
    K.x + r * c,
    K.y + r * s,
  ]);
  P.items.push(lower);
  lower.kids.push(upper);
  upper.kids.push(makeSlab(octagon, HALL_FLOOR, h, 'hall', K.y + 0.02));
  P.hallTop = HALL_FLOOR + h;
  P.stone = { x: K.x, y: K.y, z: P.hallTop + (k ? 15 : 17) };
  for (const a of gates) {
    const start = ringPoint(K, 0.243, a);
    const { way, length } = between(start, ringPoint(K, 0.205, a));
    addStairs(P.items, start, way, { length: length + 1.2, width: 11, z: 0, h: TERRACE });
  }
  const [sx, sy] = ringPoint(K, 0.205, FRONT);
  const { way, length } = between([sx, sy], ringPoint(K, 0.122, FRONT));
  addStairs(lower.kids, [sx - 0.8 * way[0], sy - 0.8 * way[1]], way, { length, width: 8, z: TERRACE, h: TERRACE });
  const corners = k
    ? [-0.75 * Math.PI, -0.25 * Math.PI, 0.25 * Math.PI, 0.75 * Math.PI, Math.PI - 0.42, Math.PI + 0.42]
    : Array.from({ length: 8 }, (_, e) => (TAU * (e + 0.5)) / 8);
  for (const a of corners)
    P.items.push(makeTower(site, ringPoint(K, 0.205, a), 0, { r: 4.3, h: 18, roof: 'cone', rh: 9 }, true));
  addCrown(site, upper.kids);
}

function addCrown(site: TownSite, kids: TownItem[]): void {
  const { P } = site;
  const at = (dx: number, dy: number): [number, number] => [P.K.x + dx, P.K.y + dy];
  if (P.k === 0) {
    kids.push(makeTower(site, at(0, -10), HALL_FLOOR, { r: 6.2, h: 44, roof: 'spire', rh: 26 }));
    P.flag = { x: P.K.x, y: P.K.y - 10, z: 84 };
    const flank: TowerShape = { r: 4.8, h: 31, roof: 'spire', rh: 17 };
    const front: TowerShape = { r: 3.6, h: 15, roof: 'cone', rh: 8 };
    for (const dx of [-19, 19]) kids.push(makeTower(site, at(dx, -4), HALL_FLOOR, flank, true));
    for (const dx of [-14, 14]) kids.push(makeTower(site, at(dx, 9), HALL_FLOOR, front, true));
    return;
  }
  kids.push(makeCrystal(at(0, -11), HALL_FLOOR, { r: 4.6, h: 52, c: 1, glow: true }));
  P.flag = { x: P.K.x, y: P.K.y - 11, z: 66 };
  P.pylons.push({ x: P.K.x, y: P.K.y - 11, z: 55.6 });
  for (const dx of [-13, 13]) kids.push(makeCrystal(at(dx, -3), HALL_FLOOR, { r: 3.2, h: 34, c: 0 }));
  for (const dx of [-9, 9]) kids.push(makeCrystal(at(dx, 8), HALL_FLOOR, { r: 2.2, h: 17, c: 1 }));
}

/** The quarters of the great keep: halls with gardens and pavilions, and obelisks along the avenues. */
function addQuarters(site: TownSite, gates: readonly number[], streets: readonly number[]): void {
  const { K, items, ground } = site.P;
  for (const a of streets) {
    const [nx, ny] = ringNormal(K, 0.41, a);
    const hall = ringPoint(K, 0.42, a);
    items.push(makeBox('hall', hall, [-ny, nx], { w: 24, d: 9, h: 8, rh: 6, roof: -2 }));
    occupy(site, ...hall, 12, 14);
    const [x, y] = ringPoint(K, 0.345, a);
    ground.push({ g: 'garden', x, y, w: 17, d: 7.5, ca: -ny, sa: nx, bb: around(x, y, 10) });
    for (const aside of [-0.36, 0.36]) {
      const [dx, dy] = ringPoint(K, 0.39, a + aside);
      const bb = liftBox(dx - 5, dy - 5, dx + 5, dy + 5, 12, 12);
      items.push({ t: 'dome', key: dy, bb, x: dx, y: dy, z: 0, r: 4, h: 5 });
    }
  }
  for (const a of gates) {
    const [c, s] = turned(a);
    for (const f of [0.33, 0.365, 0.4, 0.435]) {
      const [x, y] = ringPoint(K, f, a);
      for (const side of [-5.2, 5.2]) {
        items.push(makeTower(site, [x - side * s, y + side * c], 0, OBELISK));
      }
    }
  }
}

/** The quarters of the crystal keep: halls between gardens, and a ring of glowing pylons. */
function addCrystalQuarters(site: TownSite, streets: readonly number[]): void {
  const { K, items, ground, pylons } = site.P;
  for (const a of streets) {
    const [nx, ny] = ringNormal(K, 0.36, a);
    items.push(makeBox('hall', ringPoint(K, 0.36, a), [-ny, nx], { w: 19, d: 8, h: 7, rh: 5.5, roof: -2 }));
    for (const side of [-1, 1]) {
      const [x, y] = ringPoint(K, 0.35, a + 0.42 * side);
      ground.push({ g: 'garden', x, y, w: 9, d: 9, ca: -ny, sa: nx, bb: around(x, y, 7) });
      items.push(makeCrystal([x, y], 0, { r: 1.2, h: 6, c: side > 0 ? 1 : 0 }));
    }
  }
  for (let e = 0; e < 12; e++) {
    const a = (TAU * (e + 0.5)) / 12;
    const [px, py] = ringPoint(K, 0.45, a);
    const [nx, ny] = ringNormal(K, 0.45, a);
    const [x, y] = [px + 3.4 * nx, py + 3.4 * ny];
    items.push(makeCrystal([x, y], 0, { r: 1.9, h: 12, c: e % 2, glow: true }));
    pylons.push({ x, y, z: 12 });
    occupy(site, x, y, 2.5);
  }
}

/** Puts a list back to front, and lets every terrace cover what stands on it. */
function settle(items: TownItem[]): void {
  items.sort((a, b) => a.key - b.key);
  for (const item of items) {
    if (item.t !== 'slab') continue;
    settle(item.kids);
    for (const kid of item.kids) coverBox(item.bb, kid.bb);
  }
}

/** Pauses between its steps. */
function* keepTownPlan(k: 0 | 1): Generator<void, TownSite> {
  while (!drawSkyOn()) yield;
  const site = emptySite(k);
  const { P } = site;
  const gates = (KEEP_GATE_DIRS[k] ?? []).map((a) => (a + TAU) % TAU).sort((a, b) => a - b);
  const streets = sideStreets(gates);
  layGround(site, gates, streets);
  yield;
  addRingWall(site, OUTER_WALL, gates, true);
  yield;
  if (k === 0) addRingWall(site, INNER_WALL, gates, false);
  yield;
  addDocks(site, gates);
  addPlazas(site, gates);
  addTerraces(site, gates);
  yield;
  if (k === 0) addQuarters(site, gates, streets);
  else addCrystalQuarters(site, streets);
  addBarns(site, gates);
  yield* addHouses(site);
  yield* addFields(site);
  settle(P.items);
  // Room for the stone and its beam of light.
  P.bb = [P.K.x - 30, P.stone.y - P.stone.z - 60, P.K.x + 30, P.K.y];
  for (const { bb } of [...P.items, ...P.ground]) coverBox(P.bb, bb);
  return site;
}

const plans = [keepTownPlan(0), keepTownPlan(1)] as const;
const sites: [TownSite?, TownSite?] = [];

/** One step of a plan; nothing is left to do when it answers true. */
function planOn(k: 0 | 1): boolean {
  if (sites[k]) return true;
  const { done, value } = plans[k].next();
  if (done) sites[k] = value;
  return done === true;
}

function siteOf(k: 0 | 1): TownSite {
  while (!planOn(k));
  return sites[k] as TownSite;
}

/** Milliseconds of planning between two frames. */
const SLICE = 5;

/** Plans both towns a little at a time. Whoever asks for one before waits until it is done. */
export async function planTowns(): Promise<void> {
  for (const k of [0, 1] as const) {
    for (let done = false; !done; ) {
      await new Promise((next) => setTimeout(next));
      const start = performance.now();
      while (!done && performance.now() - start < SLICE) done = planOn(k);
    }
  }
}

/** The town of a keep, planned when somebody first asks. */
export const keepTown = (k: 0 | 1): KeepTown => siteOf(k).P;

/** Whether a tree may stand at a point of a keep's isle. */
export function keepTownFree(k: 0 | 1, x: number, y: number): boolean {
  const site = siteOf(k);
  const { f, s } = polarOf(site.P.K, x, y);
  if (f < site.town[0] || f > site.town[1]) return false;
  if (site.rings.some((ring) => Math.abs(f - ring.f) * s < ring.m + 1)) return false;
  if (nearRoad(site, x, y, 1.6)) return false;
  return !site.occ.at(x, y).some((taken) => Math.hypot(x - taken.x, y - taken.y) < taken.r + 0.6);
}
