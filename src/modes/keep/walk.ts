import { angleDiff, clamp, TAU } from '../../core/math';
import { INNER_WALL, OUTER_WALL } from '../skymap/townwalls';
import {
  FRONT_STAIR,
  type KeepDisc,
  type KeepGate,
  type KeepSpace,
  LOWER_TERRACE,
  MOAT,
  TERRACE_STAIRS,
  UPPER_TERRACE,
} from './space';

/** How one walks in a keep. All of this is asked for every walker in every frame. */

/** Higher than this somebody stands on a wall, a gatehouse or a terrace. */
const ALOFT = 4;
/** Within this ring the high ones are on the terraces, not on the walls. */
const TERRACE_EDGE = LOWER_TERRACE.f + 0.012;

const walls = (space: KeepSpace): readonly (typeof OUTER_WALL)[] => (space.U ? [OUTER_WALL, INNER_WALL] : [OUTER_WALL]);
const allGates = (space: KeepSpace): readonly (readonly KeepGate[])[] => [space.gates, space.inner];

/** On a stair, a bridge or a pier before one of the gates. */
function inGateLane(space: KeepSpace, x: number, z: number, half: number): boolean {
  for (const { a } of space.gates) if (space.lane(x, z, a) < half) return true;
  return false;
}

/** How high the ground is for somebody who is now at height `y`. */
export function groundY(space: KeepSpace, x: number, z: number, y: number): number {
  const { f, s } = space.frac(x, z);
  if (y > ALOFT) {
    for (const gates of allGates(space)) {
      for (const gate of gates) {
        const [out, aside] = space.local(gate, x, z);
        if (Math.abs(out) < gate.hd + 0.4 && Math.abs(aside) < gate.hl) return gate.top;
      }
    }
    for (const wall of walls(space)) if (Math.abs(f - wall.f) * s < wall.th / 2 + 0.4) return wall.h;
  }
  if (f < UPPER_TERRACE.f) return UPPER_TERRACE.z;
  if (f < LOWER_TERRACE.f) {
    if (space.lane(x, z, FRONT_STAIR.a) >= FRONT_STAIR.hw) return LOWER_TERRACE.z;
    const up = clamp((LOWER_TERRACE.f - f) / (LOWER_TERRACE.f - UPPER_TERRACE.f), 0, 1);
    return LOWER_TERRACE.z + (UPPER_TERRACE.z - LOWER_TERRACE.z) * up;
  }
  if (f < TERRACE_STAIRS.f0 + 0.004) {
    if (!inGateLane(space, x, z, TERRACE_STAIRS.hw)) return 0;
    return LOWER_TERRACE.z * clamp((TERRACE_STAIRS.f0 - f) / (TERRACE_STAIRS.f0 - TERRACE_STAIRS.f1), 0, 1);
  }
  if (f < MOAT.f1) return inGateLane(space, x, z, MOAT.bridge) ? 0 : MOAT.y;
  return 0;
}

/** Whether somebody off the isle stands on a pier. */
function onPier(space: KeepSpace, x: number, z: number, r: number, s: number): boolean {
  return space.gates.some(({ a }) => {
    const beyond = x * Math.cos(a) + z * Math.sin(a) - 0.985 * s;
    return beyond > -1 && beyond < 18.5 && space.lane(x, z, a) < 4.5 - r;
  });
}

/** Whether somebody of radius `r` at height `y` can't stand there. */
export function blocked(space: KeepSpace, x: number, z: number, r: number, y: number): boolean {
  const { f, s } = space.frac(x, z);
  if (y > ALOFT && f >= TERRACE_EDGE) return false;
  if (space.post(x, z, r, y)) return true;
  if (y > 12) {
    const [hx, hz] = space.w(space.P.stone.x, space.P.stone.y);
    return Math.hypot(x - hx, z - hz) < space.hallR + r;
  }
  if (y > ALOFT) return f < UPPER_TERRACE.f && space.lane(x, z, FRONT_STAIR.a) > FRONT_STAIR.hw - r;
  if (f > 0.99) return !onPier(space, x, z, r, s);
  for (const gates of allGates(space)) {
    for (const gate of gates) {
      const [out, aside] = space.local(gate, x, z);
      if (Math.abs(out) >= gate.hd + r || Math.abs(aside) >= gate.hl + r) continue;
      return !space.isOpen(gate) || Math.abs(aside) >= gate.hw - r;
    }
  }
  for (const wall of walls(space)) if (Math.abs(f - wall.f) * s < wall.th / 2 + r) return true;
  return f * s < LOWER_TERRACE.f * s + r && !inGateLane(space, x, z, TERRACE_STAIRS.hw - r);
}

/** A step that ends in a tower goes on beside it. */
function beside(post: KeepDisc, x0: number, z0: number, x1: number, z1: number, r: number): [x: number, z: number] {
  const away = post.r + r + 0.01;
  const now = Math.atan2(z0 - post.z, x0 - post.x);
  const turn = angleDiff(now, Math.atan2(z1 - post.z, x1 - post.x));
  const a = now + (turn < 0 ? -1 : 1) * (Math.hypot(x1 - x0, z1 - z0) / away);
  return [post.x + away * Math.cos(a), post.z + away * Math.sin(a)];
}

/** Where a step ends: at its target, beside what is in its way, or where it began. Whoever is stuck may walk out. */
export function walkClamp(
  space: KeepSpace,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  r: number,
  y: number,
): [x: number, z: number] {
  if (!blocked(space, x1, z1, r, y) || blocked(space, x0, z0, r, y)) return [x1, z1];
  const post = space.postAt(x1, z1, r, y);
  const aside = post && beside(post, x0, z0, x1, z1, r);
  const ways = [aside, [x1, z0], [x0, z1]] as const;
  const [x, z] = ways.find((way) => way && !blocked(space, way[0], way[1], r, y)) ?? [x0, z0];
  return [x, z];
}

// Routes

type Way = readonly [x: number, z: number];

/** A way through a ring: a gate or a stair. */
interface Passage {
  readonly gate?: KeepGate;
  readonly outer: Way;
  readonly inner: Way;
  readonly holds: (x: number, z: number) => boolean;
}
interface Ring {
  readonly f: number;
  readonly passages: readonly Passage[];
  /** So far its towers stand out. */
  readonly room: number;
  /** Who has to go around it keeps to this ring, from corner to corner; so many make a full turn. */
  readonly around: number;
  readonly corners: number;
}

function gatePassage(space: KeepSpace, gate: KeepGate): Passage {
  const { x, z, nx, nz, hd, hw } = gate;
  const away = hd + 1.6;
  return {
    gate,
    outer: [x + away * nx, z + away * nz],
    inner: [x - away * nx, z - away * nz],
    holds: (px, pz) => {
      const [out, aside] = space.local(gate, px, pz);
      return Math.abs(aside) < hw - 0.5 && Math.abs(out) < hd + 1.2;
    },
  };
}

/** Half of the stair's width, and the rings between which one is on it. */
const stairPassage = (space: KeepSpace, a: number, [from, to]: Way, half: number, [low, high]: Way): Passage => ({
  outer: space.ring(from, a),
  inner: space.ring(to, a),
  holds: (x, z) => {
    const { f } = space.frac(x, z);
    return f > low && f < high && space.lane(x, z, a) < half;
  },
});

const known = new WeakMap<KeepSpace, readonly Ring[]>();

/** What one has to pass between the rim and the hall, from the outside in. */
function ringsOf(space: KeepSpace): readonly Ring[] {
  let rings = known.get(space);
  if (!rings) {
    rings = [
      {
        f: OUTER_WALL.f,
        room: 0.05,
        around: 0.955,
        corners: 24,
        passages: space.gates.map((gate) => gatePassage(space, gate)),
      },
      ...(space.U
        ? [
            {
              f: INNER_WALL.f,
              room: 0.045,
              around: 0.59,
              corners: 16,
              passages: space.inner.map((gate) => gatePassage(space, gate)),
            },
          ]
        : []),
      {
        f: LOWER_TERRACE.f,
        room: 0.035,
        around: 0.31,
        corners: 8,
        passages: space.gates.map(({ a }) => stairPassage(space, a, [0.255, 0.193], 4.9, [0.185, 0.259])),
      },
      {
        f: UPPER_TERRACE.f,
        room: 0.008,
        around: 0.165,
        corners: 8,
        passages: [stairPassage(space, FRONT_STAIR.a, [0.209, 0.11], 3.4, [0.102, 0.211])],
      },
    ];
    known.set(space, rings);
  }
  return rings;
}

const apart = ([x0, z0]: Way, [x1, z1]: Way): number => Math.hypot(x1 - x0, z1 - z0);

/** The next point toward a target through the best passage of one ring; none when all its gates are shut. */
function through(space: KeepSpace, ring: Ring, start: Way, target: Way, inward: boolean): Way | null {
  let best: Way | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const { gate, outer, inner, holds } of ring.passages) {
    if (gate && !space.isOpen(gate)) continue;
    const [entry, exit] = inward ? [outer, inner] : [inner, outer];
    const inside = holds(start[0], start[1]);
    const cost = (inside ? apart(start, exit) : apart(start, entry) + apart(entry, exit)) + apart(exit, target);
    if (cost >= least) continue;
    least = cost;
    best = inside || apart(start, entry) < 0.8 ? exit : entry;
  }
  return best;
}

/** Whoever stands between the piers of a gate and wants to go elsewhere leaves it first, on the side of his target. */
function wayOut(space: KeepSpace, start: Way, target: Way): Way | null {
  const from = space.frac(...start);
  for (const { f, passages } of ringsOf(space)) {
    for (const { gate, outer, inner } of passages) {
      if (!gate || !space.isOpen(gate) || Math.abs(from.f - f) * from.s > 2 * gate.hd) continue;
      const [out, aside] = space.local(gate, ...start);
      if (Math.abs(out) >= gate.hd + 0.8 || Math.abs(aside) >= gate.hw) continue;
      const straight = Math.abs(space.local(gate, ...target)[1]) < gate.hw - 0.5;
      return straight ? null : space.frac(...target).f > f ? outer : inner;
    }
  }
  return null;
}

/** Whether a straight way cuts through what a ring encloses. */
function cuts(space: KeepSpace, f: number, [x0, z0]: Way, [x1, z1]: Way): boolean {
  for (let i = 1; i < 8; i++) {
    const t = i / 8;
    if (space.frac(x0 + (x1 - x0) * t, z0 + (z1 - z0) * t).f < f) return true;
  }
  return false;
}

/** Leads around the walls that lie between two places of one ward: to the next corner, or straight on. */
function around(space: KeepSpace, start: Way, next: Way): Way {
  const from = space.frac(...start);
  const to = space.frac(...next);
  const ring = ringsOf(space).find(({ f }) => f < from.f);
  if (!ring || to.f <= ring.f) return next;
  // Those who start or end close to the wall come no closer on the way.
  const closest = Math.min(ring.f + ring.room, from.f - 0.003, to.f - 0.003);
  if (!cuts(space, closest, start, next)) return next;
  const step = TAU / ring.corners;
  const way = angleDiff(from.a, to.a) > 0 ? 1 : -1;
  // Corners stay where they are, or everybody would drift inward.
  const turn = way > 0 ? Math.floor(from.a / step) + 1 : Math.ceil(from.a / step) - 1;
  const corner = space.ring(ring.around, turn * step);
  return apart(start, corner) < 0.8 ? space.ring(ring.around, (turn + way) * step) : corner;
}

/** The next point on the way to a target; whoever reaches it asks again. */
export function route(
  space: KeepSpace,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  y: number,
): [x: number, z: number] {
  const from = space.frac(x0, z0);
  if (y > ALOFT && from.f >= TERRACE_EDGE) return [x1, z1];
  const exit = wayOut(space, [x0, z0], [x1, z1]);
  if (exit) return [exit[0], exit[1]];
  const to = space.frac(x1, z1);
  let next: Way = [x1, z1];
  let least = Number.POSITIVE_INFINITY;
  for (const ring of ringsOf(space)) {
    const inward = from.f > ring.f;
    if (inward === to.f > ring.f) continue;
    const away = Math.abs(from.f - ring.f) * from.s;
    if (away >= least) continue;
    const way = through(space, ring, [x0, z0], [x1, z1], inward);
    if (way) [next, least] = [way, away];
  }
  const [x, z] = around(space, [x0, z0], next);
  return [x, z];
}
