/*
 * Animates the heroes' pickaxes and turns their strokes into hits, chips and flying picks.
 * `swingStep` advances a cycle from 0 to 1, poses the hands from a curve and fires an action when
 * the cycle crosses a mark. A throw puts a record into `view.people.throws`; `stepThrows` moves it
 * and ends it in the same `strike` that a close blow uses. Targets come from `pickFoe`, whose
 * claims are counted in `hunters` and must be released through `dropFoe`.
 */
import { Euler, Matrix4, Quaternion, Vector3 } from 'three';
import { smooth } from '../../core/math';
import { CREATURE_COLORS, cubeHash } from './kit';
import { flare } from './light';
import type { HeroFigure, Mob, TowerView } from './types';
import type { CubeRealmView } from './view';
import { isSeen, playSpaced } from './viewkit';

/** How heroes swing and throw their pickaxes, and what their blows do to eye and ear. The creatures' deaths are planned elsewhere. */

export const ACT = { none: 0, strike: 1, work: 2, throw: 3 } as const;

/** Roll of the pickaxe, lean of the body, lift and reach of the hand. */
type PickPose = readonly [roll: number, lean: number, lift: number, reach: number];

/**
 * Both curves begin and end in this pose, so a cycle repeats, starts or stops without a jump in
 * its shape.
 */
const REST: PickPose = [-0.35, 0, 0, 0];

/**
 * Raise, strike, short recoil, return. The pieces must meet at their borders: roll reaches 1.05 at
 * 0.42, and 1.05 - 3 = -1.95 at 0.58, where the recoil starts. Changing one number means changing
 * its neighbour.
 */
function swingCurve(f: number): PickPose {
  if (f < 0.42) {
    const up = 1 - (1 - f / 0.42) ** 2;
    return [-0.35 + 1.4 * up, 0.07 * up, up, -0.04 * up];
  }
  if (f < 0.58) {
    const down = ((f - 0.42) / 0.16) ** 2;
    return [1.05 - 3 * down, 0.07 - 0.25 * down, 1 - 1.15 * down, -0.04 + 0.18 * down];
  }
  if (f < 0.74) return [-1.95 + 0.2 * Math.sin(((f - 0.58) / 0.16) * Math.PI), -0.18, -0.15, 0.14];
  const back = smooth((f - 0.74) / 0.26);
  return [-1.95 + 1.6 * back, -0.18 * (1 - back), -0.15 * (1 - back), 0.14 * (1 - back)];
}

/**
 * Wind up, let go, return, joined the same way: roll is 1.35 at 0.45 and 1.35 - 2.4 = -1.05 at
 * 0.7. The pick leaves the hand at 0.6, in the middle part.
 */
function throwCurve(f: number): PickPose {
  if (f < 0.45) {
    const wind = smooth(f / 0.45);
    return [-0.35 + 1.7 * wind, 0.1 * wind, wind, -0.06 * wind];
  }
  if (f < 0.7) {
    const loose = smooth((f - 0.45) / 0.25);
    return [1.35 - 2.4 * loose, 0.1 - 0.24 * loose, 1 - 0.6 * loose, -0.06 + 0.22 * loose];
  }
  const back = smooth((f - 0.7) / 0.3);
  return [-1.05 + 0.7 * back, -0.14 * (1 - back), 0.4 * (1 - back), 0.16 * (1 - back)];
}

// Whom a guard takes on

export function dropFoe(fig: HeroFigure): void {
  // Gives back the claim made in `pickFoe`; without this a creature would go on looking busy to
  // other guards.
  if (fig.foe) fig.foe.hunters = Math.max(0, fig.foe.hunters - 1);
  fig.foe = null;
}

/** Each claim on a creature sends the next guard to another one. */
export function pickFoe(view: CubeRealmView, fig: HeroFigure, tower: TowerView): Mob | null {
  const own = fig.foe;
  // Keeps the old target while it was seen in this very frame, is still alive and can be reached,
  // so guards don't waver. Creatures must therefore be updated before this is asked.
  if (own && own.seen === view.clock.frame && view.clock.seconds < own.diesAt && (fig.ranged || !own.flies)) return own;
  dropFoe(fig);
  let best: Mob | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const mob of tower.foes) {
    if (mob.flies && !fig.ranged) continue;
    const away = Math.hypot(mob.x - fig.x, mob.z - fig.z);
    // Lowest score wins. A creature 5 away with one hunter scores 8 and loses to a free one 7
    // away; one still arriving counts 4 farther, and throwers see flyers 3 nearer.
    const score =
      away + 3 * mob.hunters + (view.clock.seconds < mob.arrivesAt ? 4 : 0) - (fig.ranged && mob.flies ? 3 : 0);
    if (score >= least) continue;
    least = score;
    best = mob;
  }
  if (best) best.hunters++;
  fig.foe = best;
  return best;
}

// Blows

/** How high above its feet a creature is hit, by kind. */
const HEART = [0.45, 0.45, 0.1, 0.95] as const;
export const mobHeart = (mob: Mob): number => mob.y + (HEART[mob.kind] ?? 0.45);

/** A blow lands on a creature, from (x, z); tier -1 is a turret's bolt. */
export function strike(view: CubeRealmView, mob: Mob, tier: number, x: number, z: number): void {
  mob.hitAt = view.time;
  // The direction of the blow is taken over only if the creature hasn't fought for half a second,
  // so an ongoing fight keeps its opponent.
  if (view.time - mob.foughtAt > 0.5) {
    mob.foeX = x;
    mob.foeZ = z;
  }
  // `hitAt` is already set by now; what follows is show and is skipped after a leap in time or out
  // of view.
  if (view.clock.leapt || !isSeen(view, mob.x, mob.z)) return;
  const { fx } = view;
  const y = mobHeart(mob);
  flare(view, mob.x, y, mob.z, tier === 5 ? 0x9ff8f0 : 0xffb060);
  fx.burst(mob.x, mob.z, CREATURE_COLORS[mob.kind] ?? 0xffffff, view.low ? 3 : 5, 2.8, 0.1, y);
  if (tier === 4) fx.burst(mob.x, mob.z, 0xff8a2a, 5, 3.2, 0.09, y);
  else if (tier === 5) fx.sparkle(mob.x, mob.z, 0x9ff8f0, 4, 0.45, y);
  else fx.burst(mob.x, mob.z, 0xfff0c8, 2, 3.5, 0.07, y);
  playSpaced(view, 'melee', 0.09);
}

const CHIP_COLORS = [0xa8743f, 0x9a8a6a] as const;

function workHit(view: CubeRealmView, fig: HeroFigure, job: number): void {
  if (view.clock.leapt || view.cam.dist > 70 || !isSeen(view, fig.x, fig.z)) return;
  const x = fig.x + 0.55 * Math.cos(fig.face);
  const z = fig.z + 0.55 * Math.sin(fig.face);
  view.fx.burst(x, z, CHIP_COLORS[job] ?? 0xd8d0c0, 3, 1.8, 0.07, fig.y + 0.1);
}

// The cycle

const crossed = (before: number, after: number, mark: number): boolean =>
  after < before ? before < mark || after >= mark : before < mark && mark <= after;

function period(act: number, id: number): number {
  if (act === ACT.strike) return 0.72;
  return act === ACT.throw ? 1.2 : 0.95 * (0.9 + 0.25 * cubeHash(id, 5));
}

function holdPick(fig: HeroFigure, pick: HeroFigure['pick'], pose: PickPose, side: number): void {
  pick.rotation.z = pose[0];
  // Lift and reach are divided by the figure's scale, so the hand travels equally far in the world
  // for large and small heroes.
  pick.position.set(fig.hand.x + pose[3] / fig.scale, fig.hand.y + (0.42 * pose[2]) / fig.scale, side * fig.hand.z);
}

/** Moves a hero's pickaxes through a step of time and lets happen what their strokes do. */
export function swingStep(
  view: CubeRealmView,
  fig: HeroFigure,
  act: number,
  dt: number,
  mob: Mob | null,
  job: number,
): void {
  if (act !== fig.action) {
    fig.action = act;
    // A new action starts at an offset by hero and frame, so that heroes who begin together don't
    // strike in step.
    fig.swing = act === ACT.none ? 0 : 0.3 * cubeHash(fig.id, view.clock.frame);
  }
  let right = REST;
  let left = REST;
  let hidden = false;
  if (act !== ACT.none) {
    const before = fig.swing;
    const turns = before + dt / period(act, fig.id);
    const whole = turns - before >= 1;
    fig.swing = turns % 1;
    // A step from 0.9 round to 0.1 hits the mark 0.08 but not 0.58. A mark belongs to the step
    // that reaches it, not to the next, so it fires once. A step of a full cycle or more hits
    // every mark, still once per call.
    const hits = (mark: number): boolean => whole || crossed(before, fig.swing, mark);
    if (act === ACT.throw) {
      right = throwCurve(fig.swing);
      // The hand stays empty from the moment of release until a new pick appears late in the
      // return.
      hidden = fig.swing >= 0.6 && fig.swing < 0.92;
      if (mob && hits(0.6)) throwPick(view, fig, mob);
    } else {
      right = swingCurve(fig.swing);
      // The other hand runs half a cycle behind, so its blow lands when the cycle passes 0.08, as
      // 0.08 + 0.5 = 0.58.
      if (fig.otherPick) left = swingCurve((fig.swing + 0.5) % 1);
      const land = (): void => {
        if (act === ACT.work) workHit(view, fig, job);
        else if (mob) strike(view, mob, fig.tier, fig.x, fig.z);
      };
      if (hits(0.58)) land();
      if (fig.otherPick && hits(0.08)) land();
    }
  }
  holdPick(fig, fig.pick, right, 1);
  fig.pick.visible = !hidden;
  if (fig.otherPick) holdPick(fig, fig.otherPick, left, -1);
  fig.rig.rotation.z = fig.otherPick && act !== ACT.throw ? (right[1] + left[1]) / 2 : right[1];
}

// Pickaxes in the air

const THROW_SPEED = 15;

function throwPick(view: CubeRealmView, fig: HeroFigure, mob: Mob): void {
  // `stepThrows` writes one matrix per throw without checking for room, so this cap must not
  // exceed the instances that `thrown` can hold.
  if (view.clock.leapt || view.people.throws.length >= (view.low ? 12 : 32)) return;
  const [x0, y0, z0] = [fig.x, fig.y + 0.825, fig.z];
  const [x1, y1, z1] = [mob.x, mobHeart(mob), mob.z];
  const way = Math.hypot(x1 - x0, y1 - y0, z1 - z0);
  // 30 units take 2 seconds; below 3 units the minimum of 0.2 applies, so that a short throw can
  // still be seen.
  const seconds = Math.max(0.2, way / THROW_SPEED);
  const arc = Math.min(2.2, 0.4 + 0.08 * way);
  view.people.throws.push({
    fromX: x0,
    fromY: y0,
    fromZ: z0,
    toX: x1,
    toY: y1,
    toZ: z1,
    t: 0,
    seconds,
    arc,
    mob,
    tier: fig.tier,
  });
  if (isSeen(view, fig.x, fig.z)) playSpaced(view, 'shoot', 0.12);
}

/**
 * Scratch objects reused for each pick to spare allocations; their values mean nothing between
 * calls.
 */
const matrix = new Matrix4();
const place = new Vector3();
const turn = new Quaternion();
const euler = new Euler(0, 0, 0, 'YXZ');
const size = new Vector3(1.2, 1.2, 1.2);

export function stepThrows(view: CubeRealmView, dt: number): void {
  const { throws, thrown } = view.people;
  let slot = 0;
  // Runs backwards because finished throws are cut out of the array on the way.
  for (let i = throws.length - 1; i >= 0; i--) {
    const pick = throws[i];
    if (!pick) continue;
    pick.t += dt;
    // Follows the creature while it was seen in this frame or the last; afterwards the pick flies
    // on to the last known place. The target height stays as it was at the throw.
    if (pick.mob.seen >= view.clock.frame - 1) {
      pick.toX = pick.mob.x;
      pick.toZ = pick.mob.z;
    }
    const k = Math.min(1, pick.t / pick.seconds);
    if (k >= 1) {
      throws.splice(i, 1);
      strike(view, pick.mob, pick.tier, pick.fromX, pick.fromZ);
      continue;
    }
    const [dx, dy, dz] = [pick.toX - pick.fromX, pick.toY - pick.fromY, pick.toZ - pick.fromZ];
    place.set(pick.fromX + dx * k, pick.fromY + dy * k + Math.sin(Math.PI * k) * pick.arc, pick.fromZ + dz * k);
    // With the order YXZ the pick spins about its own z axis first and is then turned towards its
    // flight.
    turn.setFromEuler(euler.set(0, -Math.atan2(dz, dx), -17 * pick.t));
    thrown.setMatrixAt(slot++, matrix.compose(place, turn, size));
  }
  thrown.count = slot;
  // With nothing in the air the count of 0 hides all slots, so no upload is needed.
  if (slot > 0) thrown.instanceMatrix.needsUpdate = true;
}
