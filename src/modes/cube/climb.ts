/*
 * Works out where figures climb and stand on a tower of which the first `shown` cubes are laid.
 * For ladders, `chooseLadder` picks a side and a line, `ladderSegments` cuts that lane into
 * climbs, and `ladderRoute` joins them into a way; a spiral gets its way from `stairRoute`
 * instead. Both end in `makeRoute`, which adds the distance covered at each point, and
 * `sampleRoute` turns a distance back into a place. Heights and columns are counted in cubes until
 * `CUBE_SIZE` scales them.
 */
import type { Point3, Spot } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { floorOfCube, SHAPE } from './blueprint';
import { CUBE_SIZE } from './kit';
import type { ClimbRoute, LadderLane, LadderPiece, StandSpot, TowerBlueprint } from './types';

/** The ways up a tower: by ladder from ledge to ledge, or over the steps of its stair; and where one stands on top. */

const LEVELS = 48;
const MOST_LADDERS = 12;
const MOST_SPOTS = 12;
const MOST_FLOORS = 3;

/** How far out the face of column `m` is. */
export const ladderFace = (m: number): number => (m + 0.5) * CUBE_SIZE + 0.05;

// Ladders

function ladderLane(d: TowerBlueprint, onX: boolean, side: 1 | -1, line: number): LadderLane {
  const i: number[] = [];
  const [out, cross] = onX ? [d.x, d.z] : [d.z, d.x];
  // Cubes are gathered in the order of laying, which `ladderSegments` relies on. The middle column
  // belongs to both sides; multiplied by `side`, the columns count outwards on either.
  for (let k = 0; k < d.count; k++) if (cross[k] === line && (out[k] ?? 0) * side >= 0) i.push(k);
  return {
    onX,
    side,
    line,
    cubes: Int32Array.from(i),
    footOut: (d.width + 1) / 2,
    rows: Int8Array.from(i, (k) => d.y[k] ?? 0),
    out: Int8Array.from(i, (k) => (out[k] ?? 0) * side),
  };
}

/** The climbs from the ground to the top of what stands, the highest first. */
export function ladderSegments({ cubes, rows, out, footOut }: LadderLane, shown: number): LadderPiece[] {
  // One bit for each column that is filled on a level, so columns have to stay below 32.
  const taken = new Uint32Array(LEVELS);
  const outer = new Int8Array(LEVELS).fill(-1);
  const stand = (level: number, column: number): void => {
    taken[level] = (taken[level] ?? 0) | (1 << column);
    outer[level] = Math.max(outer[level] ?? -1, column);
  };
  // The lowest level counts as filled out to the foot before any cube is laid, but `top` stays -1,
  // so an empty tower has no climbs.
  stand(0, footOut);
  let top = -1;
  for (let k = 0; k < cubes.length && (cubes[k] ?? 0) < shown; k++) {
    const level = rows[k] ?? 0;
    stand(level, out[k] ?? 0);
    top = Math.max(top, level);
  }
  const pieces: LadderPiece[] = [];
  while (top >= 0 && pieces.length < MOST_LADDERS) {
    const column = outer[top] ?? 0;
    let ledge = top - 1;
    // Down the face of the outermost column until a level has a cube in the next column out: that
    // is a ledge to stand on.
    while (ledge >= 0 && !((taken[ledge] ?? 0) & (1 << (column + 1)))) ledge--;
    // With the foot at column 4 and cubes in column 3 on levels 1 to 5, the first piece goes from
    // 1 to 6 in column 3 and the second from 0 to 1 in column 4.
    pieces.push({ out: column, from: ledge + 1, to: top + 1 });
    top = ledge;
  }
  return pieces;
}

interface RoutePoint {
  readonly at: Point3;
  /** A ladder leads here. */
  readonly climbed?: boolean;
}

function makeRoute(
  points: readonly RoutePoint[],
  rest: Pick<ClimbRoute, 'pieces' | 'key' | 'wall'>,
  steps: ReadonlyMap<number, number> | null = null,
): ClimbRoute {
  // Distance from the start to each point; it never falls, which the search in `sampleRoute`
  // needs.
  const way = new Float32Array(points.length);
  for (let i = 1; i < points.length; i++) {
    const [from, to] = [points[i - 1]?.at ?? [0, 0, 0], points[i]?.at ?? [0, 0, 0]];
    way[i] = (way[i - 1] ?? 0) + Math.hypot(to[0] - from[0], to[1] - from[1], to[2] - from[2]);
  }
  return {
    ...rest,
    x: Float32Array.from(points, ({ at }) => at[0]),
    y: Float32Array.from(points, ({ at }) => at[1]),
    z: Float32Array.from(points, ({ at }) => at[2]),
    way,
    length: way.at(-1) ?? 0,
    ladder: Uint8Array.from(points, (_, i) => Number(points[i + 1]?.climbed ?? false)),
    stepWay: steps && new Map([...steps].map(([step, point]) => [step, way[point] ?? 0])),
  };
}

/**
 * The direction from the climber towards the tower, measured from x to z: on the side of positive
 * x it is half a turn.
 */
const wallAngle = ({ onX, side }: LadderLane): number => (onX ? (side > 0 ? Math.PI : 0) : (-side * Math.PI) / 2);

export function ladderRoute(lane: LadderLane, pieces: readonly LadderPiece[]): ClimbRoute | null {
  const [top, ground] = [pieces[0], pieces.at(-1)];
  if (!top || !ground) return null;
  const line = lane.line * CUBE_SIZE;
  const at = (out: number, height: number): Point3 =>
    lane.onX ? [lane.side * out, height, line] : [line, height, lane.side * out];
  // Starts 0.8 in front of the lowest face, the same spot that `chooseLadder` has priced.
  const points: RoutePoint[] = [{ at: at(ladderFace(ground.out) + 0.8, 0) }];
  for (const { out, from, to } of [...pieces].reverse()) {
    const face = ladderFace(out);
    const [low, high] = [from * CUBE_SIZE, to * CUBE_SIZE];
    // A rise of a single cube is a step and needs no ladder. A higher one gets a point at its foot
    // and one at its top, and the leg between them is marked as a ladder.
    if (to - from > 1) points.push({ at: at(face + 0.2, low) }, { at: at(face + 0.2, high), climbed: true });
    else points.push({ at: at(face + 0.12, low) });
    points.push({ at: at(face - 0.22, high) });
  }
  points.push({ at: at(top.out * CUBE_SIZE, top.to * CUBE_SIZE) });
  const segs = pieces.filter(({ from, to }) => to - from > 1).reverse();
  // Equal for equal ladders, so it changes only when a ladder is added, moved or made longer. The
  // example above gives `3.1.6`, since its step of one cube is left out.
  const key = segs.map(({ out, from, to }) => `${out}.${from}.${to}`).join('|');
  return makeRoute(points, { pieces: segs, key, wall: wallAngle(lane) });
}

/** The side and the line for a tower's ladders: near the preferred bearing, with few climbs, and its foot in nobody's way. */
export function chooseLadder(
  d: TowerBlueprint,
  preferred: number,
  footCost: (dx: number, dz: number) => number,
): LadderLane | null {
  if (d.shape === SHAPE.spiral) return null;
  let best: LadderLane | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const [ax, sg, side] of [
    [true, 1, 0],
    [false, 1, Math.PI / 2],
    [true, -1, Math.PI],
    [false, -1, -Math.PI / 2],
  ] as const) {
    // Through the cosine, so that angles a full turn apart count as equal; the clamp keeps
    // rounding from giving no number.
    const turn = Math.acos(clamp(Math.cos(side - preferred), -1, 1));
    if (turn > Math.PI / 2 + 0.01) continue;
    for (const t of [0, 1, -1]) {
      const lane = ladderLane(d, ax, sg, t);
      // Judged by the finished tower, so that the choice doesn't depend on how much of it stands.
      const pieces = ladderSegments(lane, d.count);
      const ground = pieces.at(-1);
      if (!ground) continue;
      const out = sg * (ladderFace(ground.out) + 0.8);
      const line = t * CUBE_SIZE;
      const foot = ax ? footCost(out, line) : footCost(line, out);
      // A quarter turn away from the bearing costs about 9.4, as much as nine more climbs; a line
      // beside the middle costs half a climb.
      const cost = 6 * turn + pieces.length + (t === 0 ? 0 : 0.5) + foot;
      // Of equal costs the first tried wins, which favours the middle line; the small margin keeps
      // rounding from deciding.
      if (cost >= least - 1e-6) continue;
      least = cost;
      best = lane;
    }
  }
  return best;
}

// The stair

export function stairRoute({ path, step, width }: TowerBlueprint, shown: number): ClimbRoute | null {
  let last = -1;
  // Cubes that are no step carry -1, and so the stair ends at the highest step laid so far.
  for (let i = 0; i < shown; i++) last = Math.max(last, step[i] ?? -1);
  const [first, second] = path;
  if (last < 0 || !first || !second) return null;
  // Points from the second cell to the first, so the way in runs straight on to the stair: from
  // the ground, then over a base one cube high.
  const [dx, dz] = [first[0] - second[0], first[1] - second[1]];
  const base = (width + 1) / 2 - 2;
  const before = (cells: number, y: number): RoutePoint => ({
    at: [(first[0] + dx * cells) * CUBE_SIZE, y, (first[1] + dz * cells) * CUBE_SIZE],
  });
  const points = [before(base + 1.3, 0), before(base, CUBE_SIZE)];
  const steps = new Map<number, number>();
  for (let e = 0; e <= last; e++) {
    // The path is a ring that the stair goes round again and again, rising one cube every two
    // steps: step 5 lies 3 cubes up.
    const [x, z] = path[e % path.length] ?? first;
    steps.set(e, points.length);
    points.push({ at: [x * CUBE_SIZE, (Math.floor(e / 2) + 1) * CUBE_SIZE, z * CUBE_SIZE] });
  }
  return makeRoute(points, { pieces: [], key: '', wall: 0 }, steps);
}

// On top

function facing({ x, z, count, step, path }: TowerBlueprint, k: number): number {
  // On a stair one looks to the next step, elsewhere to the cube laid next, or the one before for
  // the last cube. If that one is in the same column there is no direction to it, and one looks
  // away from the middle.
  const e = step[k] ?? -1;
  const angle = (from: Spot, to: Spot): number => Math.atan2(to[1] - from[1], to[0] - from[0]);
  const [here, next] = [path[e % path.length], path[(e + 1) % path.length]];
  if (e >= 0 && here && next) return angle(here, next);
  const cell = (i: number): Spot => [x[i] ?? 0, z[i] ?? 0];
  const own = cell(k);
  const beside = cell(k + 1 < count ? k + 1 : k - 1);
  return own[0] === beside[0] && own[1] === beside[1] ? Math.atan2(own[1], own[0]) : angle(own, beside);
}

/** Places on the cubes laid last that nothing covers yet, the newest first. */
export function standSpots(d: TowerBlueprint, shown: number): StandSpot[] {
  const spots: StandSpot[] = [];
  if (shown <= 0) return spots;
  // The floor of the newest cube and up to three below it: with the newest on floor 9, the search
  // ends at floor 6.
  const lowest = d.floorStart[Math.max(0, floorOfCube(d, shown - 1) - MOST_FLOORS)] ?? 0;
  for (let k = shown - 1; k >= lowest && spots.length < MOST_SPOTS; k--) {
    const step = d.step[k] ?? -1;
    const cover = d.cover[k] ?? -1;
    // `cover` is the number of the cube that will lie on this one, so the place is free until that
    // cube is laid. On a spiral only steps will do.
    if (d.ornament[k] || (d.shape === SHAPE.spiral && step < 0) || (cover >= 0 && cover < shown)) continue;
    const [x, y, z] = [d.x[k] ?? 0, d.y[k] ?? 0, d.z[k] ?? 0];
    spots.push({ x: x * CUBE_SIZE, y: (y + 1) * CUBE_SIZE, z: z * CUBE_SIZE, face: facing(d, k), step });
  }
  return spots;
}

// On the way

/** Writes the point at a distance along the way to `out`; gives the leg that it is on. */
export function sampleRoute(
  { x, y, z, way }: ClimbRoute,
  distance: number,
  out: { x: number; y: number; z: number },
): number {
  const between = (list: Float32Array, i: number, k: number): number => {
    const from = list[i] ?? 0;
    return from + ((list[i + 1] ?? from) - from) * k;
  };
  let leg = 0;
  let k = 0;
  if (way.length > 1 && distance > 0) {
    // Stops at the last leg, so a distance beyond the end gives the end point. With distances 0, 2
    // and 5, a distance of 3 lies a third along leg 1.
    while (leg < way.length - 2 && (way[leg + 1] ?? 0) < distance) leg++;
    const from = way[leg] ?? 0;
    const length = (way[leg + 1] ?? from) - from;
    // Two points in one place make a leg of no length; it counts as done instead of dividing by
    // zero.
    k = length < 1e-6 ? 1 : Math.min(1, (distance - from) / length);
  }
  out.x = between(x, leg, k);
  out.y = between(y, leg, k);
  out.z = between(z, leg, k);
  return leg;
}
