/*
 * Moves one battle figure on by a frame and writes the outcome to the position, rotation and scale
 * of its `root` and `body`. `animate` first runs down the figure's timers, then goes through the
 * states that can own the body in a fixed order: scripted ending, flight, dodge, fall, drag, a
 * walk under its brain, and at last plain standing. The first state that applies returns, so the
 * later ones cannot overwrite its pose. Timers are counted by `dt`, so a second call for the same
 * figure in a frame would run them twice as fast.
 */
import { GROUND } from '../../art/figures/battleflags';
import { isFighter } from '../../art/figures/fighter';
import { KNOCK, type KnockPose, knockStep } from '../../art/figures/knock';
import { clampThroughGate } from '../../art/figures/ringwall';
import { LYING } from '../../art/figures/troops';
import { dodgeStep } from './dodge';
import { pressing } from './fray';
import { startQueued } from './hits';
import { lift } from './move';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/** The frame of one body: lunges and recoils, flights and falls. */

/** Out of a front he is thrown back, where nobody treads on him. */
const THROWN = { usual: 1.5, fray: 2.8 } as const;
/** How far one leans into a rival whom he drives back. */
const PRESS = 0.26;
/**
 * Rates at which `fall` climbs from 0 to 1 per unit of `dt`: a body is down after 0.4, a structure
 * after 1.25.
 */
const FALLS = { structure: 0.8, body: 2.5 } as const;

/**
 * Scratch space for the knock pose, shared by all figures. It holds good from one `knockStep` call
 * to the next, so nothing may keep a reference to it.
 */
const pose: KnockPose = { ox: 0, oz: 0, y: 0, rx: 0, ry: 0, rz: 0, sy: 1, move: false, down: false };

const less = (v: number, by: number): number => Math.max(0, v - by);

/** How far a lunge, a recoil and a boss's pull carry the body. */
function offset({ lunge, lungeX, lungeZ, recoil, recoilX, recoilZ, radius }: ShowFighter): readonly [number, number] {
  // The sine is 0 at both ends of the timer and peaks halfway, so the body leaves its place and
  // comes back without a jump. For a radius of 0.4 the furthest reach is 0.35 + 0.18 = 0.53.
  const ahead = Math.sin(Math.PI * lunge) * (0.35 + 0.45 * radius);
  const back = Math.sin(Math.PI * recoil) * 0.18;
  return [lungeX * ahead + recoilX * back, lungeZ * ahead + recoilZ * back];
}

/**
 * Returns true while the flight owns the body, which makes `animate` stop there. On the frame it
 * ends, the tilt and squash are undone and false lets the usual steps go on at once.
 */
function flies(show: BattleShow, fighter: ShowFighter, dt: number, ox: number, oz: number): boolean {
  const { thrown, bodyKind, root, body, face } = fighter;
  if (!thrown) return false;
  const told = knockStep(thrown, bodyKind, dt, fighter.fall > 0, pose);
  if (!told) {
    fighter.thrown = null;
    fighter.down = false;
    body.rotation.set(0, face, 0);
    body.scale.y = Math.abs(body.scale.x);
    return false;
  }
  fighter.down = pose.down;
  // Who dies in his flight has fallen, too.
  if (fighter.fall > 0) fighter.fall = Math.min(1, fighter.fall + FALLS.body * dt);
  const [x, z] = [fighter.x + ox, fighter.z + oz];
  const at = show.ringWall
    ? clampThroughGate(show.ringWall, x, z, x + pose.ox, z + pose.oz, 0.7 * fighter.radius)
    : ([x + pose.ox, z + pose.oz] as const);
  root.position.set(at[0], GROUND + pose.y, at[1]);
  body.rotation.set(pose.rx, face + pose.ry, pose.rz);
  body.scale.y = Math.abs(body.scale.x) * pose.sy;
  if (told & KNOCK.LANDS) {
    if (bodyKind === 'ghost') show.fx.sparkle(at[0], at[1], 0xffe060, 8, 0.6);
    else show.fx.dust(at[0], at[1], 0.6, undefined, 8);
    show.sfx('thud', fighter);
  }
  return true;
}

/** Walkers bend forward; a machine rocks from foot to foot. */
const gait = ({ mech, stride, walk }: ShowFighter): number => stride * (mech ? 0.035 * Math.cos(0.7 * walk) : -0.06);

function lean(show: BattleShow, fighter: ShowFighter): void {
  const { front } = show;
  const { lunge, recoil, kind, radius, fixed, structure, armClip, body } = fighter;
  if (fixed || structure || armClip) return;
  // A negative reach tips the body the other way, so figures that aren't melee lean back as they
  // strike.
  const reach = kind !== 'melee' ? -0.14 : front.rows?.strip ? 0.5 : radius > 0.6 ? 0.2 : 0.34;
  body.rotation.z =
    gait(fighter) -
    PRESS * pressing(show, fighter) -
    Math.sin(Math.PI * lunge) * reach +
    0.2 * Math.sin(Math.PI * recoil);
}

function falls({ front }: BattleShow, fighter: ShowFighter, dt: number): void {
  const { body, root, structure } = fighter;
  if (isFighter(body)) {
    if (!fighter.died) body.play('die');
    fighter.died = true;
    fighter.fall = Math.min(1, fighter.fall + FALLS.body * dt);
    return;
  }
  // The slide follows the gain in `fall`, not the time, so it sums to the full `THROWN` distance
  // at any frame rate. From 0 with `dt` 0.1, `fall` gains 0.25 and the body slides 1.5 * 0.25 =
  // 0.375.
  const before = fighter.fall;
  fighter.fall = Math.min(1, fighter.fall + (structure ? FALLS.structure : FALLS.body) * dt);
  const { fall, guard } = fighter;
  if (front.kind === 'line' && !structure) {
    const way = (front.rows?.strip ? THROWN.fray : THROWN.usual) * (fall - before);
    fighter.x -= way * Math.cos(guard);
    fighter.z += way * Math.sin(guard);
  }
  if (structure) {
    body.scale.y = Math.abs(body.scale.x) * (1 - 0.8 * fall);
    body.rotation.z = 0.12 * fall;
    root.position.y = GROUND - 0.4 * fall;
  } else {
    body.rotation.z = LYING * fall;
    root.position.y = GROUND - 0.15 * fall;
  }
}

/**
 * Eases out: at `grow` 0.5 the scale is already 0.25 + 0.75 * 0.875, about 0.91.
 */
function grows(fighter: ShowFighter, dt: number): void {
  if (fighter.grow >= 1) return;
  fighter.grow = Math.min(1, fighter.grow + 1.5 * dt);
  fighter.root.scale.setScalar(0.25 + 0.75 * (1 - (1 - fighter.grow) ** 3));
}

function settleDown(fighter: ShowFighter, dt: number): void {
  // Read before the countdown, so the frame in which the freeze runs out still holds the lunge and
  // recoil. The kick fades even while frozen.
  const held = fighter.frozenFor > 0;
  fighter.frozenFor = less(fighter.frozenFor, dt);
  if (!held) {
    fighter.lunge = less(fighter.lunge, 3.2 * dt);
    fighter.recoil = less(fighter.recoil, 5 * dt);
  }
  fighter.kick = less(fighter.kick, 7 * dt);
}

export function animate(show: BattleShow, fighter: ShowFighter, dt: number): void {
  const { root, body, ending, dragged } = fighter;
  lift(show, fighter, dt);
  grows(fighter, dt);
  if (isFighter(body)) body.advance?.(dt);
  if (ending) {
    if (ending.done) return;
    ending.step(dt);
    fighter.x = ending.x;
    fighter.z = ending.z;
    // Reached just once, in the step that finishes the ending, because a finished one returns
    // above.
    if (ending.done) show.last.overAt = show.time;
    return;
  }
  // Taken before `settleDown` shortens the freeze, so the mech step sees the same answer as the
  // timers did.
  const held = fighter.frozenFor > 0;
  settleDown(fighter, dt);
  if (fighter.armClip) show.mechs?.step(show, fighter, dt, held);
  startQueued(fighter, dt);
  const [ox, oz] = offset(fighter);
  if (flies(show, fighter, dt, ox, oz) || dodgeStep(show, fighter, dt)) return;
  const moving = fighter.brain?.move;
  root.position.x = fighter.x + ox;
  root.position.z = fighter.z + oz;
  if (fighter.fall > 0) {
    falls(show, fighter, dt);
    return;
  }
  // The tilt grows with the height of the drag and stops at 0.5 from a height of 0.4 on; at 0.2 it
  // is 0.25.
  if (dragged) {
    root.position.y = GROUND + dragged.y;
    body.rotation.z = 0.5 * Math.min(1, dragged.y / 0.4);
    return;
  }
  if (moving) return;
  root.position.y = GROUND;
  lean(show, fighter);
  if (!show.marches && !fighter.fixed) body.rotation.y = fighter.face;
}
