/*
 * Answers questions about walkable ground, which is a union of discs and capsules, some of them
 * behind gates. One part pushes a body back inside, one tests whether a straight way stays on open
 * ground, and one picks the next point to walk to. Route finding tries the straight way first,
 * then the way in or out of a nook, and last the spine of the level. The working variables at
 * module level are reused by each call, so copy a result before calling again, and do not call
 * back into these functions from a gate test.
 */
import { clamp } from '../../core/math';
import type { GateTest, LevelSpur, TitanLayout, WalkShape } from './types';

/** Where one may stand and which way to go. Results are shared records: read them before the next call. */

const EPS = 1e-6;

/**
 * Overwritten by each `shapeDepth` call; `clampToWalkable` copies what it needs before it looks at
 * the next shape.
 */
const depthOut = { depth: 0, x: 0, z: 0 };

/** How deep a point lies in a shape, and the nearest point of the shape's core. */
export function shapeDepth(shape: WalkShape, x: number, z: number): Readonly<typeof depthOut> {
  // A disc's core is its centre; a capsule's core is the segment between its ends. Depth is the
  // radius less the distance to that core, so it turns negative outside: 3 metres from the core of
  // a shape with radius 5 gives 2.
  if (shape.k === 'circ') {
    depthOut.x = shape.x;
    depthOut.z = shape.z;
  } else {
    const f = alongFraction(shape.x1, shape.z1, shape.x2, shape.z2, x, z);
    depthOut.x = shape.x1 + (shape.x2 - shape.x1) * f;
    depthOut.z = shape.z1 + (shape.z2 - shape.z1) * f;
  }
  const dx = x - depthOut.x;
  const dz = z - depthOut.z;
  depthOut.depth = shape.r - Math.sqrt(dx * dx + dz * dz);
  return depthOut;
}

function alongFraction(x1: number, z1: number, x2: number, z2: number, x: number, z: number): number {
  const dx = x2 - x1;
  const dz = z2 - z1;
  const length2 = dx * dx + dz * dz;
  // The projection is held to the segment, and a segment without length counts as its first point
  // instead of dividing by zero. From (0, 0) to (10, 0), the point (3, 4) gives 0.3.
  return length2 > 0 ? clamp(((x - x1) * dx + (z - z1) * dz) / length2, 0, 1) : 0;
}

const clampOut = { x: 0, z: 0, hit: false };

/** Brings a body back onto walkable ground; `arena` is the closed arena that holds it, or -1. */
export function clampToWalkable(
  level: TitanLayout,
  gateOpen: GateTest,
  arena: number,
  x: number,
  z: number,
  rad: number,
): Readonly<typeof clampOut> {
  clampOut.x = x;
  clampOut.z = z;
  clampOut.hit = false;
  // A closed arena replaces the level's shapes altogether, so its body cannot slip out through
  // ground that overlaps the ring.
  const ring = arena >= 0 ? level.arenas[arena] : undefined;
  if (ring) {
    pullBack(ring.x, ring.z, ring.r - rad);
    return clampOut;
  }
  let depth = Number.NEGATIVE_INFINITY;
  let coreX = 0;
  let coreZ = 0;
  let radius = 0;
  const shapes = level.shapes;
  // The deepest open shape decides. Where shapes overlap, a body of radius 1 that is 0.5 deep in
  // one and 2 deep in another is left alone, so seams do not act as walls.
  for (let i = 0; i < shapes.length; i++) {
    const shape = shapes[i];
    if (!shape || (shape.gate >= 0 && !gateOpen(shape.gate))) continue;
    const found = shapeDepth(shape, x, z);
    if (found.depth <= depth) continue;
    depth = found.depth;
    coreX = found.x;
    coreZ = found.z;
    radius = shape.r;
  }
  // Either the whole body fits, or no shape is open and there is nothing to be pulled towards; the
  // point then stays as it came.
  if (depth >= rad || depth === Number.NEGATIVE_INFINITY) return clampOut;
  // A shape narrower than the body would give a negative limit, so the body is put on its core
  // instead.
  pullBack(coreX, coreZ, Math.max(0, radius - rad));
  // Set here as well because `pullBack` returns early for a body that already stands on the core
  // of too narrow a shape.
  clampOut.hit = true;
  return clampOut;
}

function pullBack(coreX: number, coreZ: number, limit: number): void {
  const dx = clampOut.x - coreX;
  const dz = clampOut.z - coreZ;
  const d = Math.sqrt(dx * dx + dz * dz);
  if (d <= limit) return;
  // Shrinks the offset to the limit: 5 metres out with a limit of 4 scales it by 0.8. Right at the
  // core there is no direction to keep, so the point goes to the core itself.
  const f = d > EPS ? limit / d : 0;
  clampOut.x = coreX + dx * f;
  clampOut.z = coreZ + dz * f;
  clampOut.hit = true;
}

// The part of a line that lies in a shape, as shares of its length. Shapes are convex, so it is one piece.
let pieceFrom = 0;
let pieceTo = 0;

/**
 * Widens the piece to take in another part. Since the whole shape is convex, the span from lowest
 * to highest share holds no gap.
 */
function addPiece(from: number, to: number): void {
  if (from < pieceFrom) pieceFrom = from;
  if (to > pieceTo) pieceTo = to;
}

/**
 * Solves for the shares t at which the line meets the circle, with `b` as half the usual middle
 * term. From (-4, 0) with a step of (8, 0), a disc of radius 2 at the origin gives 0.25 to 0.75.
 */
function pieceInDisc(cx: number, cz: number, r: number, x: number, z: number, dx: number, dz: number): void {
  const px = x - cx;
  const pz = z - cz;
  const a = dx * dx + dz * dz;
  const b = px * dx + pz * dz;
  const c = px * px + pz * pz - r * r;
  // A way with no length has no crossings to solve for: it is wholly inside or wholly outside.
  if (a < EPS * EPS) {
    if (c <= 0) addPiece(0, 1);
    return;
  }
  const root = b * b - a * c;
  if (root < 0) return;
  const s = Math.sqrt(root);
  addPiece((-b - s) / a, (-b + s) / a);
}

/**
 * The running overlap of the cuts. `pieceInStrip` must reset both before the first cut, or the
 * previous shape would narrow this one.
 */
let slabFrom = 0;
let slabTo = 0;

/** Keeps what lies between two parallel edges; false when nothing does. */
function cutSlab(at: number, step: number, lo: number, hi: number): boolean {
  // A line parallel to the edges never crosses them, so only its starting place counts and the
  // overlap stays as it is.
  if (Math.abs(step) < 1e-12) return at >= lo && at <= hi;
  const a = (lo - at) / step;
  const b = (hi - at) / step;
  slabFrom = Math.max(slabFrom, Math.min(a, b));
  slabTo = Math.min(slabTo, Math.max(a, b));
  return slabFrom <= slabTo;
}

/**
 * Covers the rectangle between a capsule's two round ends, in axes along and across it. The ends
 * are added separately by the caller, which is why a capsule too short to have a direction can be
 * passed over.
 */
function pieceInStrip(shape: WalkShape & { k: 'cap' }, x: number, z: number, dx: number, dz: number): void {
  const sx = shape.x2 - shape.x1;
  const sz = shape.z2 - shape.z1;
  const length = Math.sqrt(sx * sx + sz * sz);
  if (length < EPS) return;
  const ux = sx / length;
  const uz = sz / length;
  const along = (x - shape.x1) * ux + (z - shape.z1) * uz;
  const across = (x - shape.x1) * uz - (z - shape.z1) * ux;
  const stepAlong = dx * ux + dz * uz;
  const stepAcross = dx * uz - dz * ux;
  slabFrom = Number.NEGATIVE_INFINITY;
  slabTo = Number.POSITIVE_INFINITY;
  if (cutSlab(along, stepAlong, 0, length) && cutSlab(across, stepAcross, -shape.r, shape.r)) {
    // Only shares from 0 to 1 matter later; the bounds keep an uncut, endless slab from putting
    // infinities into the list.
    addPiece(Math.max(slabFrom, -1), Math.min(slabTo, 2));
  }
}

/**
 * Kept between calls to spare allocations. Entries past `count` are left over from earlier lines
 * and must not be read.
 */
const pieces: number[] = [];

/** Whether the straight way from one point to the other stays on open ground. */
export function walkableLine(
  level: TitanLayout,
  gateOpen: GateTest,
  x1: number,
  z1: number,
  x2: number,
  z2: number,
): boolean {
  const dx = x2 - x1;
  const dz = z2 - z1;
  let count = 0;
  const shapes = level.shapes;
  for (let i = 0; i < shapes.length; i++) {
    const shape = shapes[i];
    if (!shape || (shape.gate >= 0 && !gateOpen(shape.gate))) continue;
    pieceFrom = Number.POSITIVE_INFINITY;
    pieceTo = Number.NEGATIVE_INFINITY;
    if (shape.k === 'circ') pieceInDisc(shape.x, shape.z, shape.r, x1, z1, dx, dz);
    else {
      pieceInDisc(shape.x1, shape.z1, shape.r, x1, z1, dx, dz);
      pieceInDisc(shape.x2, shape.z2, shape.r, x1, z1, dx, dz);
      pieceInStrip(shape, x1, z1, dx, dz);
    }
    // Drops shapes that the line misses or meets only before its start or after its end.
    if (pieceTo < 0 || pieceFrom > 1 || pieceFrom > pieceTo) continue;
    pieces[count++] = pieceFrom;
    pieces[count++] = pieceTo;
  }
  // The pieces must join up from start to end.
  let covered = -EPS;
  // The pieces are unsorted, so each pass takes the farthest end among those that begin within the
  // covered part. Pieces 0.3 to 1 and 0 to 0.4 reach 0.4 first, then 1.
  while (covered < 1 - EPS) {
    let reach = covered;
    for (let i = 0; i < count; i += 2) {
      const to = pieces[i + 1] ?? 0;
      if ((pieces[i] ?? 0) <= covered + EPS && to > reach) reach = to;
    }
    // No progress means a gap. Demanding more than `EPS` each time also makes the loop end.
    if (reach <= covered + EPS) return false;
    covered = reach;
  }
  return true;
}

/** Place along the path: the nearest stretch i and the share f of it, as i + f. */
export function spineParam(level: TitanLayout, x: number, z: number): number {
  const spine = level.spine;
  let best = 0;
  let nearest = Number.POSITIVE_INFINITY;
  for (let i = 0; i + 1 < spine.length; i++) {
    const a = spine[i];
    const b = spine[i + 1];
    if (!a || !b) break;
    const f = alongFraction(a[0], a[1], b[0], b[1], x, z);
    const dx = x - a[0] - (b[0] - a[0]) * f;
    const dz = z - a[1] - (b[1] - a[1]) * f;
    const d = dx * dx + dz * dz;
    // Equal distances keep the earlier stretch. A point nearest to a quarter of the way along
    // stretch 2 yields 2.25.
    if (d >= nearest) continue;
    nearest = d;
    best = i + f;
  }
  return best;
}

/** The nook in which a point lies, beyond the edge of the path that leads past it; -1 for none. */
export function spurAt(level: TitanLayout, x: number, z: number): number {
  const spurs = level.spurs;
  for (let i = 0; i < spurs.length; i++) {
    const spur = spurs[i];
    if (spur && inSpur(spur, x, z)) return i;
  }
  return -1;
}

function inSpur(spur: LevelSpur, x: number, z: number): boolean {
  const nx = x - spur.cx;
  const nz = z - spur.cz;
  // The round end counts in full; the lane leading to it counts only beyond `R` from the mouth, so
  // that somebody on the main path is not taken to be in the nook.
  if (nx * nx + nz * nz <= spur.cr * spur.cr) return true;
  const sx = spur.cx - spur.mx;
  const sz = spur.cz - spur.mz;
  const length = Math.sqrt(sx * sx + sz * sz);
  const along = ((x - spur.mx) * sx + (z - spur.mz) * sz) / length;
  const across = ((x - spur.mx) * sz - (z - spur.mz) * sx) / length;
  return along > spur.R && along <= length && Math.abs(across) <= spur.r;
}

const way = { x: 0, z: 0 };

function wayTo(x: number, z: number): Readonly<typeof way> {
  way.x = x;
  way.z = z;
  return way;
}

const distance = (x1: number, z1: number, x2: number, z2: number): number =>
  Math.sqrt((x2 - x1) * (x2 - x1) + (z2 - z1) * (z2 - z1));

/** The point to walk to next on the way to a goal. */
export function nextWaypoint(
  level: TitanLayout,
  gateOpen: GateTest,
  fromX: number,
  fromZ: number,
  toX: number,
  toZ: number,
): Readonly<typeof way> {
  if (walkableLine(level, gateOpen, fromX, fromZ, toX, toZ)) return wayTo(toX, toZ);
  const here = spurAt(level, fromX, fromZ);
  const there = spurAt(level, toX, toZ);
  // With -1 for no nook this reads undefined, and the branch is skipped.
  const left = level.spurs[here];
  if (left) {
    // Leaving goes by way of the mouth once that is in plain sight. Until then, or when the goal
    // is in the same nook, the centre is the point from which to go on.
    const out = here !== there && walkableLine(level, gateOpen, fromX, fromZ, left.mx, left.mz);
    return out ? wayTo(left.mx, left.mz) : wayTo(left.cx, left.cz);
  }
  const nook = level.spurs[there];
  if (nook) {
    const f = alongFraction(nook.mx, nook.mz, nook.cx, nook.cz, fromX, fromZ);
    const off = distance(fromX, fromZ, nook.mx + (nook.cx - nook.mx) * f, nook.mz + (nook.cz - nook.mz) * f);
    // Near enough to the nook's middle line, one heads straight in. With `r` at 3 that means less
    // than 2.2 metres off; anybody farther out is sent to the mouth first.
    if (off < nook.r - 0.8) return wayTo(nook.cx, nook.cz);
    return nextWaypoint(level, gateOpen, fromX, fromZ, nook.mx, nook.mz);
  }
  return alongSpine(level, gateOpen, fromX, fromZ, toX, toZ);
}

function alongSpine(
  level: TitanLayout,
  gateOpen: GateTest,
  fromX: number,
  fromZ: number,
  toX: number,
  toZ: number,
): Readonly<typeof way> {
  const spine = level.spine;
  const from = spineParam(level, fromX, fromZ);
  const to = spineParam(level, toX, toZ);
  // The whole part of the place names the stretch, and the point that starts it.
  const i = Math.floor(from);
  const closeTo = (index: number): boolean => {
    const p = spine[index];
    return p !== undefined && distance(fromX, fromZ, p[0], p[1]) <= 3;
  };
  let next: number;
  // Going from 2.3 to 5.1 aims at point 3, or at 4 when 3 is within 3 metres, so corners are
  // rounded off. Once the next point would be at or past the goal's place, -1 selects the goal
  // itself.
  if (to > from) {
    next = i + 1;
    if (closeTo(next)) next++;
    if (next >= to) next = -1;
  } else {
    // Going back, the start of the present stretch comes next, unless one stands right on it; then
    // it is the point before.
    next = from - i < EPS ? i - 1 : i;
    if (closeTo(next)) next--;
    if (next <= to) next = -1;
  }
  const point = spine[next];
  const x = point ? point[0] : toX;
  const z = point ? point[1] : toZ;
  if (!walkableLine(level, gateOpen, fromX, fromZ, x, z)) {
    // At the very end of the spine `i` has no stretch of its own, so the last one is used with a
    // share of 1.
    const j = Math.min(spine.length - 2, i);
    const a = spine[j];
    const b = spine[j + 1];
    if (a && b) {
      const backX = a[0] + (b[0] - a[0]) * (from - j);
      const backZ = a[1] + (b[1] - a[1]) * (from - j);
      // When the way is blocked, return to the nearest place on the spine first. Within 1.5 metres
      // of it that would gain nothing, so the walk goes on to the chosen point.
      if (distance(fromX, fromZ, backX, backZ) > 1.5) return wayTo(backX, backZ);
    }
  }
  return wayTo(x, z);
}
