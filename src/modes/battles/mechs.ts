import type { MechArm, MechRigRecord, MechStatue } from '../../art/figures/mech/statue';
import { clamp } from '../../core/math';
import { touch } from '../../settings/gfx';
import { able, clipOf, flameJet, mechFire, mechHit, mechShot, rigOf } from './mechblows';
import { CLIP_ARM, clipScale, isSwing, MECH_CLIP_TIMES, MechClip, type MechClipKind, SWINGS } from './mechclip';
import type { BattleShow } from './show';
import type { Landing, MechMoves, ShowFighter } from './types';

/** Heroes in mechs fight with the machine's arms: which move a blow becomes, and how it runs. */

/** Faster shows, and blows that follow sooner, have no time for it. */
const FASTEST = 4.5;
const SOONEST = 0.26;
const VENT_AFTER = 0.12;

const budget = (show: BattleShow): number => (show.liteFx ? 4 : touch ? 6 : 14);

/** How high an arm points to hit somebody. */
function aimOf(a: ShowFighter, b: ShowFighter, { art }: MechRigRecord): number {
  const dy = b.ly + 0.8 * b.hy - (a.ly + art.pivot + art.sh[1].position.y);
  return clamp(Math.atan2(Math.max(0.5, Math.hypot(b.x - a.x, b.z - a.z)), -dy), 0.55, 2.3);
}

function kindOf(a: ShowFighter, { k }: MechRigRecord, melee: boolean, running: MechClip | null): MechClipKind {
  if (melee) {
    if (running && isSwing(running.k)) return running.k;
    return a.mn++ % 2 ? 'punch' : 'slash';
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
  if (running?.art) return [running.arm, running.art];
  const arm = CLIP_ARM[kind];
  if (arm === -1 || show.arts >= budget(show)) return [-1, null];
  show.arts++;
  rig.art.set(arm);
  return [arm, rig.art];
}

/** Takes over a plain blow; false leaves it to the usual show. */
function go(
  show: BattleShow,
  a: ShowFighter,
  b: ShowFighter,
  melee: boolean,
  land: Landing,
  crit: boolean,
  loud: boolean,
  gap: number,
): boolean {
  const rig = rigOf(a);
  if (!rig) return false;
  const running = clipOf(a);
  const carries = running && !running.hit && isSwing(running.k) === melee ? running : null;
  const time = gap / show.speed;
  if (!carries) {
    const hurried = show.speed > FASTEST || time < SOONEST;
    if (hurried || melee !== (rig.k === 'brawler') || a.kn || !show.audible(a.x, a.z)) return false;
  }
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  Object.assign(a, { lunge: 0, lx: (b.x - a.x) / d, lz: (b.z - a.z) / d });
  /** A clip that has been cut short still lands its blow. */
  const strike = (clip: MechClip, delay: number): void =>
    show.after(delay, () => {
      if (a.ma !== clip) land();
      else if (isSwing(clip.k)) mechHit(show, a, clip, clip.k, land, crit, loud);
      else mechFire(show, a, clip, land, loud);
    });
  if (carries) {
    strike(carries, carries.left);
    return true;
  }
  const kind = kindOf(a, rig, melee, running);
  const { at, hold } = MECH_CLIP_TIMES[kind];
  if (!melee && running?.k === kind && running.u < hold * running.cs) {
    Object.assign(running, { u: at * running.cs, b, aim: aimOf(a, b, rig), vented: false });
    strike(running, 0);
    return true;
  }
  const [arm, art] = jointsFor(show, rig, kind, running);
  const clip = new MechClip(kind, clipScale(kind, time), b, aimOf(a, b, rig), arm, art, running);
  a.ma = clip;
  strike(clip, clip.left);
  return true;
}

function end(show: BattleShow, fighter: ShowFighter): void {
  const clip = clipOf(fighter);
  fighter.ma = null;
  if (clip?.art) {
    clip.art.set(-1);
    show.arts = Math.max(0, show.arts - 1);
  }
  const { body, by, face } = fighter;
  body.position.set(0, by, 0);
  if (able(fighter)) body.rotation.set(0, face, 0);
}

function swingArc({ fx }: BattleShow, fighter: ShowFighter, clip: MechClip): void {
  const { x, z, lx, lz, rad, ly, hy } = fighter;
  const color = clip.k === 'slash' ? 0xd8ecff : 0xfff0d0;
  fx.swing(x, z, Math.atan2(-lz, lx), 1.2 + 0.9 * rad, color, ly + Math.max(0.7, 0.85 * hy));
}

function vent(show: BattleShow, fighter: ShowFighter): void {
  const rig = rigOf(fighter);
  if (!rig || show.liteFx || !show.audible(fighter.x, fighter.z) || !show.amb()) return;
  const { x, z, face, ly } = fighter;
  const [vx, vy, vz] = rig.vent;
  const [cos, sin] = [Math.cos(face), Math.sin(face)];
  show.clouds().steam(x + vx * cos + vz * sin, ly + vy, z - vx * sin + vz * cos, 4, -1.4 * cos, 0.6, 1.4 * sin, 0.2);
}

function step(show: BattleShow, fighter: ShowFighter, dt: number, held: boolean): void {
  const clip = clipOf(fighter);
  if (!clip) return;
  if (!able(fighter)) {
    end(show, fighter);
    return;
  }
  if (!(held && clip.hit)) clip.u += dt;
  const a = clip.u / clip.cs;
  const { at, end: over } = MECH_CLIP_TIMES[clip.k];
  if (a >= over) {
    end(show, fighter);
    return;
  }
  clip.pose(a, fighter.kick, show.time);
  const { body, by, face, lx, lz } = fighter;
  body.position.set(lx * clip.fwd, by + clip.dip, lz * clip.fwd);
  body.rotation.set(0, face + clip.tw, clip.lean);
  if (isSwing(clip.k) && !clip.swung && a >= SWINGS[clip.k].wound) {
    clip.swung = true;
    swingArc(show, fighter, clip);
  }
  if (clip.jet > 0) flameJet(show, fighter, clip, dt);
  if (!clip.vented && clip.hit && clip.u > at * clip.cs + VENT_AFTER) {
    clip.vented = true;
    vent(show, fighter);
  }
}

/** A heavy walk: each footfall raises dust. */
function stomp(show: BattleShow, fighter: ShowFighter): void {
  const { body, stride, rad, face, x, z, ly } = fighter;
  const phase = 0.7 * fighter.walk;
  const clip = clipOf(fighter);
  fighter.by = stride * (0.1 * Math.abs(Math.sin(phase)) ** 0.7 - 0.035);
  body.position.y = fighter.by + (clip?.dip ?? 0);
  if (!clip) body.rotation.z = 0.035 * stride * Math.cos(phase);
  const foot = Math.floor(phase / Math.PI);
  if (foot === fighter.wp) return;
  fighter.wp = foot;
  if (stride < 0.5 || show.speed > FASTEST || show.liteFx || !show.audible(x, z) || !show.amb()) return;
  const side = 0.55 * rad * (foot % 2 ? 1 : -1);
  const [cos, sin] = [Math.cos(face), Math.sin(face)];
  const look = { n: 3, size: 0.32, grow: 3, life: 0.9, vy: 0.35, c0: 0x8a7a64, c1: 0xb8ab94, a: 0.4, drag: 2.6 };
  show.clouds().smoke(x + 0.2 * cos + side * sin, ly + 0.18, z - 0.2 * sin + side * cos, look);
}

export const MECH_MOVES: MechMoves<BattleShow> = { go, shot: mechShot, step, stomp, end };
