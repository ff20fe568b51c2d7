/*
 * Moves battle figures across the x/z plane, one time step at a time. A step first lets the front
 * move, then walks those who are free to, pushes overlapping bodies apart, and ends with the
 * walls, so that a push can't leave somebody inside one. Walking goes from a target to a wanted
 * spot, then by way of the stage's route if it has one. Heights are eased separately, and the
 * walking time before the first blows is estimated from the fighters' plans.
 */
import { type Mesh, Object3D } from 'three';
import { isFighter } from '../../art/figures/fighter';
import { clampThroughGate } from '../../art/figures/ringwall';
import { walkPose } from '../../art/models/heroes/poses';
import type { Spot } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { ARM, reachOf, stands } from './fighters';
import { heading, spotInLine } from './fray';
import { moveFront } from './front';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/** How fighters walk to whom they strike next, keep apart, and stay on their side of walls. */

export const WALK_SPEED = 4.4;
/** Share of a turn that a body takes in a second. */
const TURN = 14;
/**
 * Whoever isn't melee stays at home while his foe is within this distance of it.
 */
const ARCHER_REACH = 11;
/** Around a boss, from one row to the next. */
const ROW = 1.6;
/** Room between two bodies: comrades, and foes. */
const ELBOW = [0.45, 0.9] as const;
/** Distance from a siege's wall that a body keeps, besides its own radius. */
const WALL_GAP = 0.9;

const speedOf = ({ pace, kind }: ShowFighter): number => WALK_SPEED * pace * (kind === 'melee' ? 1 : 0.7);

// Walls

function siegeWall(show: BattleShow, x0: number, z0: number, x1: number, z1: number, radius: number): Spot {
  // Only the part of the move along (px, pz) is changed, so a body slides along the wall instead
  // of sticking to it. That vector has to be of unit length for the correction to end exactly at
  // the allowed distance.
  const { wallLine, ax, az } = show;
  if (!wallLine) return [x1, z1];
  const [px, pz, wall] = wallLine;
  const from = (x0 - ax) * px + (z0 - az) * pz;
  const to = (x1 - ax) * px + (z1 - az) * pz;
  const gap = WALL_GAP + radius;
  // With the wall at 10 and a gap of 1.28, a step from 5 to 9.5 ends at 8.72. One that starts at
  // 9, already inside the gap, isn't thrown back but gets no nearer. On the far side a body is put
  // at 11.28 or beyond at once.
  const allowed = from <= wall ? Math.min(to, Math.max(from, wall - gap)) : Math.max(to, wall + gap);
  return [x1 + px * (allowed - to), z1 + pz * (allowed - to)];
}

/** Where a move ends that walls are in the way of. */
export function wallKeep(
  show: BattleShow,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  radius: number,
  y = 0,
): Spot {
  const stage = show.record?.stage;
  // A ring wall goes before the stage's own rule, and the siege wall counts only when there is
  // neither. A stage without such a rule leaves the move as it is.
  if (show.ringWall) return clampThroughGate(show.ringWall, x0, z0, x1, z1, radius);
  if (stage) return stage.keep?.(x0, z0, x1, z1, radius, y) ?? [x1, z1];
  return siegeWall(show, x0, z0, x1, z1, radius);
}

// Where to

const started = (show: BattleShow, { startsAt }: ShowFighter): boolean => startsAt <= show.clock;

function nearestFoe(show: BattleShow, fighter: ShowFighter): ShowFighter | undefined {
  let best: ShowFighter | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const foe of show.sides[fighter.side === 0 ? 1 : 0]) {
    if (!stands(foe) || !started(show, foe)) continue;
    // Squared distances are enough to compare, and on a tie the earlier foe in the list stays
    // chosen.
    const d = (foe.x - fighter.x) ** 2 + (foe.z - fighter.z) ** 2;
    if (d >= least) continue;
    least = d;
    best = foe;
  }
  return best;
}

/** Whom the record has him strike next, or whoever is near when that one is gone. */
function targetOf(show: BattleShow, fighter: ShowFighter): ShowFighter | undefined {
  const { plan, side } = fighter;
  // The cursor only moves forward, past blows whose time is over, so the plan has to be in order
  // of time.
  while (fighter.next < plan.length && (plan[fighter.next]?.at ?? 0) < show.clock) fighter.next++;
  // After the last blow its foe remains the target. An empty plan gives index -1, hence no planned
  // foe, and the nearest one is taken.
  const planned = plan[Math.min(fighter.next, plan.length - 1)];
  const foe = planned && show.sides[side === 0 ? 1 : 0][planned.foe];
  return foe && stands(foe) && started(show, foe) ? foe : nearestFoe(show, fighter);
}

/** Where he wants to stand. */
function wantedSpot(show: BattleShow, fighter: ShowFighter, foe: ShowFighter | undefined): Spot {
  const { front } = show;
  const { x, z, homeX, homeZ, kind, guard, row } = fighter;
  if (front.kind === 'line') return spotInLine(show, fighter);
  // Who has felled a boss stays where he stands.
  if (!foe) return front.kind === 'ring' ? [x, z] : [homeX, homeZ];
  if (front.kind === 'ring' && foe.brain && kind === 'melee') {
    // Rows stand behind one another at the angle each fighter guards. On this spot the boss lies
    // exactly in the direction of that angle.
    const stop = reachOf(foe) + row * ROW;
    return [foe.x - stop * Math.cos(guard), foe.z + stop * Math.sin(guard)];
  }
  if (kind === 'melee') {
    // The 1 avoids a division by zero when both stand on the same point.
    const d = Math.hypot(x - foe.x, z - foe.z) || 1;
    const stop = reachOf(foe);
    return [foe.x + ((x - foe.x) / d) * stop, foe.z + ((z - foe.z) / d) * stop];
  }
  // Measured from home and not from where he is, so he goes back once the foe is near enough to
  // it. With a foe 15 away from home he advances 4 and stops 11 short.
  const d = Math.hypot(foe.x - homeX, foe.z - homeZ);
  if (d <= ARCHER_REACH) return [homeX, homeZ];
  const share = (d - ARCHER_REACH) / d;
  return [homeX + (foe.x - homeX) * share, homeZ + (foe.z - homeZ) * share];
}

const wayTo = ({ record }: BattleShow, { x, z, groundY }: ShowFighter, [tx, tz]: Spot): Readonly<Spot> =>
  record?.stage?.route?.(x, z, tx, tz, groundY) ?? [tx, tz];

// One step

const held = ({ fixed, down, dodging, dragged, frozenFor }: ShowFighter): boolean =>
  fixed || down || Boolean(dodging || dragged) || frozenFor > 0;
/**
 * A lunge or an arm clip keeps the facing it began with.
 */
const free = ({ lunge, armClip }: ShowFighter): boolean => lunge <= 0 && !armClip;

/**
 * Returns whether he took a step, which tells the pose to swing the stride up or let it fade.
 */
function walk(show: BattleShow, fighter: ShowFighter, dt: number): boolean {
  const inLine = show.front.kind === 'line';
  const fray = Boolean(show.front.rows?.strip);
  const foe = inLine ? undefined : targetOf(show, fighter);
  const [tx, tz] = wayTo(show, fighter, wantedSpot(show, fighter, foe));
  const [dx, dz] = [tx - fighter.x, tz - fighter.z];
  const d = Math.hypot(dx, dz);
  // Anything closer counts as arrived, which keeps a body from shuffling around its spot.
  if (d > 0.08) {
    // Never longer than the way left, so a long frame can't carry him past the spot.
    const step = Math.min(d, speedOf(fighter) * dt);
    fighter.x += (dx / d) * step;
    fighter.z += (dz / d) * step;
    // The phase grows with the distance covered, not with time, so slow walkers also move their
    // legs slowly.
    fighter.walk += 3 * step;
    if (free(fighter)) fighter.face = fray ? heading(show, fighter) : Math.atan2(-dz, dx);
    return true;
  }
  if (free(fighter)) {
    if (inLine) fighter.face = fray ? heading(show, fighter) : fighter.guard;
    else if (foe) fighter.face = Math.atan2(fighter.z - foe.z, foe.x - fighter.x);
  }
  return false;
}

function separate(a: ShowFighter, b: ShowFighter, i: number, j: number, narrow: boolean): void {
  // Two foes with a radius of 0.38 need 1.66 between their centres. At 1.2 they overlap by 0.46,
  // and each gives way by 0.23.
  const reach = a.radius + b.radius + (narrow ? 0 : ELBOW[a.side === b.side ? 0 : 1]);
  let [dx, dz] = [b.x - a.x, b.z - a.z];
  if (Math.abs(dx) >= reach || Math.abs(dz) >= reach) return;
  let d = Math.hypot(dx, dz);
  if (d >= reach || (a.fixed && b.fixed)) return;
  const over = reach - d;
  // Two bodies on one point have no direction to part in. One is made from their indices instead
  // of by chance, so the same crowd parts the same way again.
  if (d < 1e-4) {
    [dx, dz] = [Math.cos(i + 2.4 * j), Math.sin(i + 2.4 * j)];
    d = 1;
  }
  // Next to a fixed body the other one makes the whole way.
  const share = a.fixed ? 0 : b.fixed ? 1 : 0.5;
  a.x -= (dx / d) * over * share;
  a.z -= (dz / d) * over * share;
  b.x += (dx / d) * over * (1 - share);
  b.z += (dz / d) * over * (1 - share);
}

/**
 * Scratch lists, emptied at the start of a step and reused to save allocations. Two numbers in the
 * second belong to one fighter in the first, so both must be filled together.
 */
const crowd: ShowFighter[] = [];
const before: number[] = [];

/** Everybody takes one step towards his next foe; nobody stands in anybody. */
export function move(show: BattleShow, dt: number, posing = false): void {
  crowd.length = before.length = 0;
  const walled = Boolean(show.ringWall || show.record?.stage?.keep);
  if (show.front.kind) moveFront(show, dt);
  // Where there are rows, a gate or a stone is part of the ground.
  const ground = show.front.rows !== null;
  // Between walls bodies need only their radii, without the extra elbow room.
  const narrow = walled && !show.front.rows?.strip;
  for (const side of show.sides) {
    for (const fighter of side) {
      if (!stands(fighter) || fighter.pinnedUntil > show.clock || (ground && fighter.structure)) continue;
      crowd.push(fighter);
      // Taken before he walks, because the walls need to know which side the step began on.
      before.push(fighter.x, fighter.z);
      // Those who are held don't walk, but they are in the crowd already and still take up room.
      if (held(fighter)) continue;
      const moving = started(show, fighter) && walk(show, fighter, dt);
      if (posing) pose(show, fighter, moving, dt);
    }
  }
  crowd.forEach((a, i) => {
    // One pass over the pairs, each met once. In a dense crowd a later push can bring back a
    // little overlap, which is left to the next step.
    for (let j = i + 1; j < crowd.length; j++) separate(a, crowd[j] as ShowFighter, i, j, narrow);
  });
  if (!walled) return;
  crowd.forEach((fighter, i) => {
    if (fighter.fixed) return;
    const [x0 = 0, z0 = 0] = [before[2 * i], before[2 * i + 1]];
    [fighter.x, fighter.z] = wallKeep(show, x0, z0, fighter.x, fighter.z, fighter.radius, fighter.groundY);
  });
}

/** A body that walks, stomps or bobs along. */
function pose(show: BattleShow, fighter: ShowFighter, moving: boolean, dt: number): void {
  const { body, walk: phase } = fighter;
  // The stride fades in or out within an eighth of a second.
  fighter.stride = clamp(fighter.stride + (moving ? 8 : -8) * dt, 0, 1);
  const turn = fighter.face - body.rotation.y;
  // Sine and cosine wrap the difference, so the body turns the short way: from 3 to -3 radians it
  // goes on by 0.28 and not back by 6.
  body.rotation.y += Math.atan2(Math.sin(turn), Math.cos(turn)) * Math.min(1, TURN * dt);
  if (isFighter(body)) return;
  if (hasMorphs(body)) walkPose(body, phase, fighter.stride);
  else if (fighter.mech && show.mechs && body.userData.mech) show.mechs.stomp(show, fighter);
  else body.position.y = fighter.bodyY + Math.abs(Math.sin(0.7 * phase)) * 0.22 * fighter.stride;
}

const hasMorphs = (body: Object3D): body is Mesh =>
  body instanceof Object3D && ((body as Mesh).morphTargetInfluences?.length ?? 0) >= 3;

/** The ground under a fighter, where it isn't flat. */
export function lift(show: BattleShow, fighter: ShowFighter, dt: number): void {
  const { stand, pinnedUntil, pinnedY, x, z, groundY } = fighter;
  const stage = show.record?.stage;
  if (!stand || !stage) return;
  // A pinned fighter keeps his given height, whatever the ground is like.
  const wanted = pinnedUntil > show.clock ? pinnedY : (stage.ground?.(x, z, groundY) ?? 0);
  const off = wanted - groundY;
  // A step of zero time sets the height at once. Otherwise a step of 0.05 seconds covers 35% of
  // the difference, and the last 0.02 is skipped.
  fighter.groundY = dt === 0 || Math.abs(off) < 0.02 ? wanted : groundY + off * Math.min(1, 7 * dt);
  stand.position.y = fighter.groundY;
}

/** Seconds of walking before the first blows can land. */
export function lead(show: BattleShow): number {
  if (show.record?.formation) return (11.2 - ARM / 2) / WALK_SPEED;
  let [sum, n] = [0, 0];
  for (const side of show.sides) {
    for (const fighter of side) {
      const first = fighter.plan[0];
      const foe = first && show.sides[fighter.side === 0 ? 1 : 0][first.foe];
      // Later waves would stretch the average, since they aren't there at the start.
      if (fighter.fixed || fighter.kind !== 'melee' || !foe || fighter.wave > 0 || foe.wave > 0) continue;
      const { x, z, pace } = fighter;
      const way = Math.hypot(foe.x - x, foe.z - z);
      // A foe who can walk comes to meet him, which halves the time. A gap of 8.8 beyond reach
      // takes one second at pace 1, or two towards a fixed foe.
      sum += Math.max(0, way - reachOf(foe)) / (WALK_SPEED * pace * (foe.fixed ? 1 : 2));
      n++;
    }
  }
  return n ? sum / n : 9 / WALK_SPEED;
}
