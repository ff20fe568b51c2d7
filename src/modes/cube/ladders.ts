/*
 * Draws the towers' ladders as boxes in one shared mesh, and prices the places where a ladder's
 * foot could stand. layLadders first counts the boxes, then grows the mesh, writes the pieces
 * through one running slot and commits how many were used. ladderFootCost works apart from that:
 * it gathers circles around obstacles and returns a function that prices an offset, 0 being free.
 */
import { SHAPE } from './blueprint';
import { ladderFace } from './climb';
import type { CubeTower, LadderLane, LadderPiece, TowerView } from './types';
import type { CubeRealmView } from './view';
import { commit, grow, putBox } from './viewkit';

/** The ladders that lean on the towers, and where their feet had better not stand. */

const RAIL = 0xc9a66b;
const HOOK = 0x55565e;
const RUNGS = [0x8a5a30, 0x7a4e2a] as const;
const RUNG_STEP = 0.25;

/**
 * Two rails and two hooks make 4, and the rest are rungs. A piece from 0 to 6 is 3 high: 12 rungs,
 * 16 boxes. This must not fall below what layLadder writes, or the slots would run past the room
 * asked for.
 */
const slotsOf = ({ from, to }: LadderPiece): number => 4 + Math.ceil(((to - from) * 0.5) / RUNG_STEP);

function layLadder(view: CubeRealmView, tower: TowerView, lane: LadderLane, piece: LadderPiece, first: number): number {
  let slot = first;
  /** One box: `out` from the tower's middle, `along` its face. */
  const box = (
    out: number,
    y: number,
    along: number,
    deep: number,
    high: number,
    wide: number,
    color: number,
  ): void => {
    // With onX, out runs along x with the lane's sign and along runs on z; otherwise the two swap,
    // and the sizes swap with them.
    const [dx, dz] = lane.onX ? [lane.side * out, along] : [along, lane.side * out];
    const [sx, sz] = lane.onX ? [deep, wide] : [wide, deep];
    putBox(view.site.ladders, slot++, tower.x + dx, y, tower.z + dz, sx, high, sz, color);
  };
  const line = lane.line * 0.5;
  const out = ladderFace(piece.out) + 0.02;
  const foot = piece.from * 0.5;
  const top = piece.to * 0.5;
  const rail = top - foot + 0.08;
  for (const side of [-0.17, 0.17]) {
    box(out, foot + rail / 2, line + side, 0.035, rail, 0.035, RAIL);
    box(out - 0.11, top + 0.03, line + side, 0.16, 0.045, 0.045, HOOK);
  }
  for (let i = 0; foot + 0.15 + i * RUNG_STEP < top - 0.06; i++) {
    box(out, foot + 0.15 + i * RUNG_STEP, line, 0.05, 0.035, 0.4, RUNGS[i % 2] ?? RAIL);
  }
  return slot;
}

export function layLadders(view: CubeRealmView): void {
  view.site.laddersStale = false;
  // Starting at 1 means grow is not asked for zero boxes when no tower has a ladder.
  let needed = 1;
  for (const { lane, route } of view.towers) {
    if (lane && route) for (const piece of route.pieces) needed += slotsOf(piece);
  }
  view.site.ladders = grow(view, view.site.ladders, needed);
  let slot = 0;
  for (const tower of view.towers) {
    if (tower.lane && tower.route)
      for (const piece of tower.route.pieces) slot = layLadder(view, tower, tower.lane, piece, slot);
  }
  commit(view.site.ladders, slot);
}

/** What it costs to put a ladder's foot at an offset from the tower's middle: the door, the piles and the traps want room. */
export function ladderFootCost(
  x: number,
  z: number,
  a: number,
  cubes: CubeTower,
  pile: readonly (readonly number[])[],
  spikes: readonly (readonly number[])[],
): (dx: number, dz: number) => number {
  const around: [x: number, z: number, r: number, weight: number][] = [];
  const { shape, width } = cubes.blueprint;
  if (shape !== SHAPE.spiral) {
    // The door side faces the origin, snapped to the stronger axis: from (20, -5) the way home is
    // mostly -x, so the circle lies on the -x side.
    const home = Math.atan2(-z, -x);
    const [cos, sin] = [Math.cos(home), Math.sin(home)];
    const out = (((shape === SHAPE.castle ? 9 : width) - 1) / 2 + 0.5) * 0.5 + 0.6;
    const onX = Math.abs(cos) >= Math.abs(sin);
    const r = (shape === SHAPE.castle ? 2 : 1) * 0.5 + 1.2;
    around.push([x + (onX ? (cos < 0 ? -out : out) : 0), z + (onX ? 0 : sin < 0 ? -out : out), r, 8]);
  }
  for (const [px = 0, , pz = 0] of pile) around.push([px, pz, 1.7, 4]);
  const post = ((width + 2) / 2) * 0.5 + 0.9;
  for (const side of [-1.2, 1.2]) {
    around.push([x + Math.cos(a) * post - Math.sin(a) * side, z + Math.sin(a) * post + Math.cos(a) * side, 1, 3]);
  }
  const banner = a - Math.PI / 2;
  around.push([x + Math.cos(banner) * (cubes.half + 1.5), z + Math.sin(banner) * (cubes.half + 1.5), 1, 3]);
  for (const [sx = 0, , sz = 0] of spikes) around.push([sx, sz, 0.7, 1]);
  // The cost is the depth into each circle times its weight, and overlaps add up. The middle of a
  // pile alone costs 1.7 * 4 = 6.8, and a spot 1 away from it 0.7 * 4 = 2.8.
  return (dx, dz) =>
    around.reduce(
      (sum, [ox, oz, r, weight]) => sum + Math.max(0, r - Math.hypot(x + dx - ox, z + dz - oz)) * weight,
      0,
    );
}
