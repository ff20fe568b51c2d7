/*
 * Decides whether a mech's arms act out a blow, and runs the clip from start to end. go refuses
 * the blow, joins it to a running clip, fires again from a raised pose or starts a new MechClip,
 * and puts the strike on a timer. step ages and poses the clip until it is over or the mech can't
 * go on, when end gives the joints back. The fighter's armClip ties these together: a strike that
 * finds another clip there, or none, just lands its blow.
 */
import { swing } from '../../art/combat/blows';
import type { MechArm, MechRigRecord, MechStatue } from '../../art/figures/mech/statue';
import { clamp } from '../../core/math';
import { touch } from '../../settings/gfx';
import { able, clipOf, flameJet, mechFire, mechHit, mechShot, rigOf } from './mechblows';
import { CLIP_ARM, clipScale, isSwing, MECH_CLIP_TIMES, MechClip, type MechClipKind, SWINGS } from './mechclip';
import type { BattleShow } from './show';
import type { Blow, MechMoves, ShowFighter } from './types';

/** Heroes in mechs fight with the machine's arms: which move a blow becomes, and how it runs. */

/** Faster shows, and blows that follow sooner, have no time for it. */
const FASTEST = 4.5;
const SOONEST = 0.26;
const VENT_AFTER = 0.12;

/**
 * Limit on clips that move joints at one time; further ones move the body alone.
 */
const budget = (show: BattleShow): number => (show.liteFx ? 4 : touch ? 6 : 14);

/** How high an arm points to hit somebody. */
function aimOf(a: ShowFighter, b: ShowFighter, { art }: MechRigRecord): number {
  const dy = b.groundY + 0.8 * b.hitY - (a.groundY + art.pivot + art.sh[1].position.y);
  // Angle from straight down: a foe level with the shoulder gives 1.57, one 2 away and 2 below
  // gives 0.79. The least distance of 0.5 keeps a very close foe from turning the arm fully up or
  // down.
  return clamp(Math.atan2(Math.max(0.5, Math.hypot(b.x - a.x, b.z - a.z)), -dy), 0.55, 2.3);
}

function kindOf(a: ShowFighter, { k }: MechRigRecord, melee: boolean, running: MechClip | null): MechClipKind {
  if (melee) {
    if (running && isSwing(running.kind)) return running.kind;
    // Swings alternate by the count of deeds: an even count slashes, an odd one punches.
    return a.deeds++ % 2 ? 'punch' : 'slash';
  }
  if (a.kind === 'rocket') return 'rocket';
  return k === 'flamer' ? 'flame' : k === 'medic' ? 'steam' : 'gun';
}

/** The joints that a new clip moves: those of the one before it, or new ones while there are few at work. */
function jointsFor(
  show: BattleShow,
  rig: MechRigRecord,
  kind: MechClipKind,
  running: MechClip | null,
): readonly [arm: MechArm | -1, art: MechStatue | null] {
  // The slot in armsAtWork passes on with the joints, so it isn't counted again.
  if (running?.art) return [running.arm, running.art];
  const arm = CLIP_ARM[kind];
  if (arm === -1 || show.armsAtWork >= budget(show)) return [-1, null];
  show.armsAtWork++;
  rig.art.set(arm);
  return [arm, rig.art];
}

/** Takes over a plain blow; false leaves it to the usual show. */
function go(blow: Blow<BattleShow>, melee: boolean, gap: number): boolean {
  const { show, a, b } = blow;
  const rig = rigOf(a);
  if (!rig) return false;
  const running = clipOf(a);
  // A clip that hasn't struck yet can take a further blow of the same sort, so one swing hits two
  // foes at once.
  const carries = running && !running.hit && isSwing(running.kind) === melee ? running : null;
  const time = gap / show.speed;
  if (!carries) {
    // A gap of 0.5 at speed 2 leaves 0.25 seconds, which is under SOONEST, so the blow is refused.
    const hurried = show.speed > FASTEST || time < SOONEST;
    if (hurried || melee !== (rig.k === 'brawler') || a.thrown || !show.audible(a.x, a.z)) return false;
  }
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  Object.assign(a, { lunge: 0, lungeX: (b.x - a.x) / d, lungeZ: (b.z - a.z) / d });
  /** A clip that has been cut short still lands its blow. */
  const strike = (clip: MechClip, delay: number): void =>
    show.after(delay, () => {
      if (a.armClip !== clip) blow.land();
      else if (isSwing(clip.kind)) mechHit(blow, clip, clip.kind);
      else mechFire(blow, clip);
    });
  if (carries) {
    strike(carries, carries.left);
    return true;
  }
  const kind = kindOf(a, rig, melee, running);
  const { at, hold } = MECH_CLIP_TIMES[kind];
  // The arm is still raised from the last shot, so the clip goes back to its moment of striking
  // and fires at once, without drawing up again.
  if (!melee && running?.kind === kind && running.age < hold * running.stretch) {
    Object.assign(running, { age: at * running.stretch, foe: b, aim: aimOf(a, b, rig), vented: false });
    strike(running, 0);
    return true;
  }
  const [arm, art] = jointsFor(show, rig, kind, running);
  // For a gun with 0.5 seconds to spare, the stretch is 0.41 / 0.72 = 0.57: it strikes after 0.07
  // seconds and is over after 0.41.
  const clip = new MechClip(kind, clipScale(kind, time), b, aimOf(a, b, rig), arm, art, running);
  a.armClip = clip;
  strike(clip, clip.left);
  return true;
}

function end(show: BattleShow, fighter: ShowFighter): void {
  const clip = clipOf(fighter);
  fighter.armClip = null;
  if (clip?.art) {
    clip.art.set(-1);
    show.armsAtWork = Math.max(0, show.armsAtWork - 1);
  }
  const { body, bodyY, face } = fighter;
  body.position.set(0, bodyY, 0);
  // A mech that is falling, hidden or thrown keeps its rotation.
  if (able(fighter)) body.rotation.set(0, face, 0);
}

function swingArc({ fx }: BattleShow, fighter: ShowFighter, clip: MechClip): void {
  const { x, z, lungeX, lungeZ, radius, groundY, hitY } = fighter;
  const color = clip.kind === 'slash' ? 0xd8ecff : 0xfff0d0;
  swing(fx, x, z, Math.atan2(-lungeZ, lungeX), 1.2 + 0.9 * radius, color, groundY + Math.max(0.7, 0.85 * hitY));
}

function vent(show: BattleShow, fighter: ShowFighter): void {
  const rig = rigOf(fighter);
  if (!rig || show.liteFx || !show.audible(fighter.x, fighter.z) || !show.amb()) return;
  const { x, z, face, groundY } = fighter;
  const [vx, vy, vz] = rig.vent;
  const [cos, sin] = [Math.cos(face), Math.sin(face)];
  show
    .clouds()
    .steam(x + vx * cos + vz * sin, groundY + vy, z - vx * sin + vz * cos, 4, -1.4 * cos, 0.6, 1.4 * sin, 0.2);
}

function step(show: BattleShow, fighter: ShowFighter, dt: number, held: boolean): void {
  const clip = clipOf(fighter);
  if (!clip) return;
  if (!able(fighter)) {
    end(show, fighter);
    return;
  }
  // A freeze stops the clip only once it has struck. Before that the strike's timer runs on
  // regardless, and a halted pose would lag behind it.
  if (!(held && clip.hit)) clip.age += dt;
  const a = clip.age / clip.stretch;
  const { at, end: over } = MECH_CLIP_TIMES[clip.kind];
  if (a >= over) {
    end(show, fighter);
    return;
  }
  clip.pose(a, fighter.kick, show.time);
  const { body, bodyY, face, lungeX, lungeZ } = fighter;
  body.position.set(lungeX * clip.push, bodyY + clip.dip, lungeZ * clip.push);
  body.rotation.set(0, face + clip.twist, clip.lean);
  if (isSwing(clip.kind) && !clip.swung && a >= SWINGS[clip.kind].wound) {
    clip.swung = true;
    swingArc(show, fighter, clip);
  }
  if (clip.jet > 0) flameJet(show, fighter, clip, dt);
  // The wait is in plain seconds and isn't stretched. A repeated shot clears vented, so it can
  // vent again.
  if (!clip.vented && clip.hit && clip.age > at * clip.stretch + VENT_AFTER) {
    clip.vented = true;
    vent(show, fighter);
  }
}

/** A heavy walk: each footfall raises dust. */
function stomp(show: BattleShow, fighter: ShowFighter): void {
  const { body, stride, radius, face, x, z, groundY } = fighter;
  const phase = 0.7 * fighter.walk;
  const clip = clipOf(fighter);
  fighter.bodyY = stride * (0.1 * Math.abs(Math.sin(phase)) ** 0.7 - 0.035);
  body.position.y = fighter.bodyY + (clip?.dip ?? 0);
  // One step per half wave of the sine, when the body is lowest: phase 3.1 is foot 0, 3.2 is foot
  // 1.
  const foot = Math.floor(phase / Math.PI);
  if (foot === fighter.footfall) return;
  // Stored before the checks for dust, so a step without dust isn't made up for later.
  fighter.footfall = foot;
  if (stride < 0.5 || show.speed > FASTEST || show.liteFx || !show.audible(x, z) || !show.amb()) return;
  const side = 0.55 * radius * (foot % 2 ? 1 : -1);
  const [cos, sin] = [Math.cos(face), Math.sin(face)];
  const look = { n: 3, size: 0.32, grow: 3, life: 0.9, vy: 0.35, c0: 0x8a7a64, c1: 0xb8ab94, a: 0.4, drag: 2.6 };
  show.clouds().smoke(x + 0.2 * cos + side * sin, groundY + 0.18, z - 0.2 * sin + side * cos, look);
}

export const MECH_MOVES: MechMoves<BattleShow> = { go, shot: mechShot, step, stomp, end };
