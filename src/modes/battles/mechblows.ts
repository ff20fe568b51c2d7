/*
 * Turns a mech's blow into hits, shots, smoke, light and sound, and settles when its damage lands.
 * Blows of the arm come in through mechHit; shots come through mechFire, or straight through
 * mechShot, which picks one of four weapons. A shot ties the blow's land callback to its first
 * projectile or to the flame's arrival, so later rockets and bullets are only for show. A burning
 * flame lives on in the clip's jet and owed, which flameJet spends frame by frame.
 */
import { Vector3 } from 'three';
import { crack, flash, ringAt } from '../../art/combat/blows';
import { fireball, projectile } from '../../art/combat/shots';
import type { MechRigRecord } from '../../art/figures/mech/statue';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { knockLater } from './hits';
import { MechClip } from './mechclip';
import type { BattleShow } from './show';
import type { Blow, ShowFighter } from './types';

/** What flies from a mech's arms, and what it does where it strikes. */

const STONE = 2;
const ROCKET_GAP = 0.15;
const SHOT_GAP = 0.075;
const FLAME_SPEED = 15;

export const rigOf = ({ body }: ShowFighter): MechRigRecord | null => body.userData.mech ?? null;
export const clipOf = ({ armClip }: ShowFighter): MechClip | null => (armClip instanceof MechClip ? armClip : null);
/** It can still finish what it began. */
export const able = ({ fall, hidden, thrown }: ShowFighter): boolean => fall === 0 && !hidden && !thrown;

/** Height at which it is aimed at. */
const chest = ({ groundY, hitY }: ShowFighter): number => groundY + 0.8 * hitY;
const away = (a: ShowFighter, b: ShowFighter): number => Math.hypot(b.x - a.x, b.z - a.z);
/**
 * Random offset between -reach and reach: with a reach of 0.3, a draw of 0.75 gives 0.15.
 */
const stray = (reach: number): number => (Math.random() - 0.5) * 2 * reach;

// Smoke and fire

function dustRing(show: BattleShow, x: number, z: number, y: number, r: number, n: number): void {
  for (let i = 0; i < n; i++) {
    // Puffs stand evenly round the circle, each turned by up to half a radian. With n = 4 they
    // start from 0, 1.57, 3.14 and 4.71.
    const angle = (2 * Math.PI * i) / n + 0.5 * Math.random();
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const look = { n: 1, size: 0.3 + 0.2 * r, grow: 2.8, life: 0.9, c0: 0x8a7a64, c1: 0xb8ab94, a: 0.45, drag: 2.8 };
    const way = { vx: 2.6 * r * cos, vy: 0.3, vz: 2.6 * r * sin, spread: 0.1 };
    show.clouds().smoke(x + 0.5 * r * cos, y + 0.2, z + 0.5 * r * sin, { ...look, ...way });
  }
}

/** A rocket goes up; only the first of a pair shakes the ground. */
function boom(show: BattleShow, b: ShowFighter, [x, y, z]: readonly [number, number, number], big: boolean): void {
  const lite = show.liteFx || show.inPairs;
  const clouds = show.clouds();
  clouds.fire(x, y, z, lite ? 3 : big ? 6 : 4);
  // The second rocket, and any rocket while fighting in pairs, ends here with fire and at most one
  // puff. Below this block inPairs is false, so lite depends on liteFx alone.
  if (!big || show.inPairs) {
    if (show.amb()) clouds.smoke(x, y, z, { n: 1, size: 0.4, grow: 3, life: 1, c0: 0x3a3430, c1: 0x8a827a, a: 0.4 });
    return;
  }
  ringAt(show.fx, x, b.groundY + 0.12, z, 0xffc070, 2.4, 0.4);
  const column = { size: 0.6, grow: 3.5, life: 1.6, vy: 1.6, c0: 0x3a3430, c1: 0x8a827a };
  clouds.smoke(x, y, z, { n: lite ? 2 : 4, ...column });
  dustRing(show, x, z, b.groundY, 1.1, lite ? 4 : 8);
  if (!lite) crack(show.fx, x, z, 1);
  if (b.structure) show.record?.stage?.shudder?.(b.side, b.index, 0.8);
  if (show.audible(x, z)) show.shake(0.1);
}

function burn(show: BattleShow, b: ShowFighter): void {
  const clouds = show.clouds();
  const y = chest(b);
  clouds.fire(b.x, y, b.z, show.liteFx || show.inPairs ? 3 : 7, 0.55, 1.5);
  if (show.inPairs) return;
  clouds.glow(b.x, y, b.z, { n: 1, size: 2.2, grow: 1.3, life: 0.22, c0: 0xffe8a0, c1: 0xff5010, vy: 0 });
  ringAt(show.fx, b.x, b.groundY + 0.12, b.z, 0xff8030, 1.6, 0.35);
}

const flashGlow = (show: BattleShow, { x, y, z }: Vector3, size: number, life: number, tone: number): void =>
  show.clouds().glow(x, y, z, { n: 1, size, grow: 1.3, life, c0: 0xffffff, c1: tone, vy: 0, spread: 0 });

// Hand to hand

const SWING_LOOK = {
  punch: { stop: 0.075, wide: [0xffc060, 0xff6020], sparks: 0xffb050, ring: 0xffd090, shake: 0.07, cue: 'mechPunch' },
  slash: { stop: 0.09, wide: [0xc8e4ff, 0x4080ff], sparks: 0xffe8b0, ring: 0xe8f2ff, shake: 0.09, cue: 'mechSlash' },
} as const;
type Swing = keyof typeof SWING_LOOK;

/**
 * Scratch vector shared by meeting, gunBurst and flameJet. Each use overwrites it, so its numbers
 * must be read at once and never from a delayed callback.
 */
const tip = new Vector3();

/** Where the fist or the blade meets its foe. */
function meeting(a: ShowFighter, b: ShowFighter, { art, arm }: MechClip, out: Vector3): Vector3 {
  // Fighters on the same spot are 0 apart; dividing by 1 instead gives a zero direction and not
  // NaN.
  const d = away(a, b) || 1;
  const [dx, dz] = [(b.x - a.x) / d, (b.z - a.z) / d];
  // The point lies on the attacker's side of the foe. With a at x = 8 and b at x = 10 with radius
  // 0.5, it is x = 9.7; if the posed arm's tip is at 9.3, the result is halfway, 9.5.
  out.set(b.x - 0.6 * b.radius * dx, b.groundY + Math.max(0.6, 0.85 * b.hitY), b.z - 0.6 * b.radius * dz);
  if (!art || arm === -1) return out;
  art.tipWorld(arm === 0 ? 0 : 1, tip);
  // The height comes from the tip, but is held between 0.5 above the ground and 0.6 above hitY, so
  // a very low or high swing still sparks near the foe.
  const y = Math.min(b.groundY + b.hitY + 0.6, Math.max(b.groundY + 0.5, tip.y));
  return out.set((out.x + tip.x) / 2, y, (out.z + tip.z) / 2);
}

function swingLights({ show, a, b, crit }: Blow<BattleShow>, kind: Swing, { x, y, z }: Vector3): void {
  const lite = show.liteFx;
  const clouds = show.clouds();
  const { wide, sparks, ring } = SWING_LOOK[kind];
  const scale = Math.min(1.6, 0.8 + 0.3 * a.radius);
  clouds.glow(x, y, z, { n: 1, size: 1.4 * scale, grow: 1.7, life: 0.13, c0: 0xffffff, c1: 0xffe0a0, vy: 0 });
  if (show.inPairs) return;
  const halo = { n: 1, size: 2.5 * scale, grow: 1.4, life: 0.26, a: 0.5, c0: wide[0], c1: wide[1], vy: 0 };
  clouds.glow(x, y, z, halo);
  if (kind === 'slash') {
    // Facing is (cos, -sin) in x and z, so (sin, cos) is at right angles to it and the spray flies
    // off sideways.
    const spray = { vx: 7 * Math.sin(a.face), vy: 1.2, vz: 7 * Math.cos(a.face), spread: 3.2 };
    const look = { size: 0.09, life: 0.45, c0: 0xffffff, c1: 0xffc070, drag: 0.7, grav: 10 };
    clouds.glow(x, y, z, { n: lite ? 8 : 22, ...spray, ...look });
  }
  clouds.sparks(x, y, z, lite ? 8 : 18, 5, sparks);
  const smoke = { size: 0.4, grow: 3.4, life: 0.7, spread: 1.6, c0: 0xc8c0b0, c1: 0xe8e0d0, a: 0.45, drag: 3 };
  clouds.smoke(x, y, z, { n: lite ? 2 : 4, ...smoke });
  ringAt(show.fx, b.x, b.groundY + 0.12, b.z, ring, (1.4 + b.radius) * scale, 0.32);
  dustRing(show, b.x, b.z, b.groundY, 0.6 + 0.5 * b.radius, lite ? 4 : 9);
  if (!lite && (kind === 'slash' || crit)) crack(show.fx, b.x, b.z, 0.9);
}

/** A blow of the arm lands: both stand still for a moment, then the weaker one flies. */
export function mechHit(blow: Blow<BattleShow>, clip: MechClip, kind: Swing): void {
  const { show, a, b, land, crit, loud } = blow;
  // Marked first, on both paths: from here go lets no further blow share this clip, and step lets
  // a freeze stop its age.
  clip.hit = true;
  if (!able(a)) {
    land();
    return;
  }
  // Landing comes before b.fall is read below, so a fall that land starts already counts when it
  // is decided whether the foe flies.
  land(true);
  const { stop, shake, cue } = SWING_LOOK[kind];
  const at = meeting(a, b, clip, new Vector3());
  swingLights(blow, kind, at);
  // The longer freeze wins: with 0.09 still to run, a punch's 0.075 changes nothing.
  a.frozenFor = Math.max(a.frozenFor, stop);
  if (b.structure) {
    const color = b.structure === STONE ? 0xb0a490 : 0x7a5634;
    show.fx.burst(at.x, at.z, color, show.liteFx ? 5 : 12, 5, 0.13, at.y);
    show.record?.stage?.shudder?.(b.side, b.index, crit ? 1 : 0.65);
  } else if (!b.fixed) {
    if (!b.brain) b.frozenFor = Math.max(b.frozenFor, stop);
    const d = away(a, b) || 1;
    const flies = !show.inPairs && (crit || b.fall > 0);
    // The direction is the unit vector from a to b. Mechs, structures and fixed foes get no push
    // here.
    if (!b.mech) knockLater(b, (b.x - a.x) / d, (b.z - a.z) / d, flies ? 1 : 0, stop);
  }
  if (!loud) return;
  if (show.audible(a.x, a.z)) show.shake(shake + (crit ? 0.04 : 0));
  show.sfx(cue, a);
}

// From afar

/** A muzzle in the world, on the arm as it is held right now. */
function muzzleOf(a: ShowFighter, rig: MechRigRecord, arm: 0 | 1, out: Vector3): Vector3 {
  const clip = clipOf(a);
  // While a clip poses this arm, the point is read from its joints. Otherwise the rig's own muzzle
  // offset is carried into the world by the body's matrix.
  if (clip?.art && (clip.arm === 2 || clip.arm === arm)) return clip.art.tipWorld(arm, out);
  // The body may have moved since its matrix was last worked out. Parents are refreshed too, or
  // the shot could leave from where the mech stood before.
  a.body.updateWorldMatrix(true, false);
  return out.set(...rig.muz[arm]).applyMatrix4(a.body.matrixWorld);
}

interface Shot extends Blow<BattleShow> {
  readonly rig: MechRigRecord;
  /** With smoke, light and recoil. */
  readonly full: boolean;
}

/**
 * The second rocket follows 0.15 seconds after the first if the mech is still able. Only the first
 * lands the blow, so a mech felled in between still deals it. Each flies to a point picked at its
 * launch, near where the foe stood then.
 */
function rockets({ show, a, b, rig, land, loud, full }: Shot): void {
  const lite = show.liteFx;
  const launch = (side: 0 | 1): void => {
    a.body.updateWorldMatrix(true, false);
    const from = new Vector3(...rig.sh[side]).applyMatrix4(a.body.matrixWorld);
    const [x, y, z] = [b.x + stray(0.3), chest(b), b.z + stray(0.3)];
    show.fx.burst(from.x, from.z, 0xd8d0c0, 3, 2, 0.12, from.y);
    if (full) {
      a.kick = 1;
      flashGlow(show, from, 1.1, 0.1, 0xffa040);
      const plume = { size: 0.35, grow: 4, life: 1.3, c0: 0xd8d4cc, c1: 0x9a948c, a: 0.5, drag: 1.8 };
      const back = { vx: -3 * Math.cos(a.face), vy: 0.8, vz: 3 * Math.sin(a.face) };
      show.clouds().smoke(from.x, from.y, from.z, { n: lite ? 2 : 5, ...plume, ...back });
    }
    const arrive = show.during(() => {
      if (side === 0) land();
      if (full) boom(show, b, [x, y, z], side === 0);
    });
    const far = away(a, b);
    // The pair bends to opposite sides, more with distance: at 10 units it is 1 for the first
    // rocket and -1 for the second.
    const bend = (side ? -1 : 1) * (0.5 + 0.05 * far);
    const look = { look: 'rocket', side: bend, land: arrive } as const;
    projectile(show.fx, [from.x, from.y, from.z], [x, y, z], 0xff8a30, 0.5, 15, 1 + 0.06 * far, look);
    if (loud) show.sfx('missile', a);
  };
  launch(0);
  show.after(ROCKET_GAP, () => {
    if (able(a)) launch(1);
  });
}

/**
 * With a clip, the flame is a stream that flameJet draws, and the blow waits on a timer; otherwise
 * one fireball carries it.
 */
function flames({ show, a, b, rig, land, loud, full }: Shot): void {
  const from = muzzleOf(a, rig, 1, new Vector3());
  const clip = clipOf(a);
  if (full && clip) {
    // Burns almost until the pose is let go: at stretch 1 it lasts 0.41 seconds from the strike at
    // 0.13, so to 0.54, while hold is 0.55.
    clip.jet = 0.36 * clip.stretch + 0.05;
    flashGlow(show, from, 1.2, 0.12, 0xffa040);
    // Timed to match the puffs of flameJet, which travel at the same speed: 6 units take 0.4
    // seconds. The mech isn't checked again, so a flame already sent lands even if he falls.
    show.after(away(a, b) / FLAME_SPEED, () => {
      land();
      burn(show, b);
    });
  } else {
    fireball(show.fx, [from.x, from.y, from.z], [b.x, chest(b), b.z], 0xff6a18, 0.24, 15, 0.4, show.during(land));
  }
  if (loud) show.sfx('mechFlame', a);
}

function steamBolt({ show, a, b, rig, land, loud, full }: Shot): void {
  const lite = show.liteFx;
  const { x, y, z } = muzzleOf(a, rig, 1, new Vector3());
  const clouds = show.clouds();
  if (full) {
    a.kick = 0.8;
    clouds.steam(x, y, z, lite ? 3 : 6, 1.6 * Math.cos(a.face), 0.5, -1.6 * Math.sin(a.face), 0.26);
    clouds.heal(x, y, z, 2);
  }
  // The blow lands with the bolt in either case; full only adds the puffs and steam after the
  // sparkle.
  const arrive = show.during(() => {
    land();
    show.fx.sparkle(b.x, b.z, 0x7affa8, lite ? 4 : 8, 0.8, b.groundY + 0.2);
    if (!full) return;
    clouds.heal(b.x, chest(b), b.z, lite ? 2 : 4);
    clouds.steam(b.x, chest(b), b.z, 2, 0, 0.8, 0, 0.2);
  });
  const bolt = { look: 'bolt', len: 8, land: arrive } as const;
  projectile(show.fx, [x, y, z], [b.x, chest(b), b.z], 0x7affa8, 0.16, 20, 0.6, bolt);
  if (loud) show.sfx('mechSteam', a);
}

/**
 * Fires four shots, or two when lite, 0.075 seconds apart and from alternate arms: 0 and 2 from
 * arm 0, 1 and 3 from arm 1. Only shot 0 lands the blow, so cutting the burst short costs no
 * damage.
 */
function gunBurst({ show, a, b, rig, land, loud, full }: Shot): void {
  const lite = show.liteFx || show.inPairs;
  const fire = (shot: number): void => {
    const { x, y, z } = muzzleOf(a, rig, shot % 2 ? 1 : 0, tip);
    flash(show.fx, x, y, z, 0xffe6a0, full ? 0.36 : 0.22);
    if (full) {
      a.kick = 1;
      flashGlow(show, tip, 0.65, 0.06, 0xffb040);
      const wisp = { n: 1, size: 0.2, grow: 3, life: 0.6, c0: 0xb8b4ac, c1: 0xd8d4cc, a: 0.35 };
      if (show.amb()) show.clouds().smoke(x, y, z, wisp);
      if (!lite) show.fx.shells(x, y, z, Math.sin(a.face), Math.cos(a.face));
    }
    const to = [b.x + stray(0.35), chest(b) + stray(0.3), b.z + stray(0.35)] as const;
    const arrive = show.during(() => {
      if (shot === 0) land();
      flash(show.fx, ...to, 0xffc060, 0.18, lite ? 2 : 3);
      if (!full || show.inPairs) return;
      show.clouds().sparks(...to, 3, 3);
      if (show.amb()) show.clouds().smoke(...to, { n: 1, size: 0.25, grow: 3, life: 0.6, c0: 0x9a9084, a: 0.35 });
    });
    projectile(show.fx, [x, y, z], to, 0xffb048, 0.07, 55, 0, { look: 'bolt', len: 14, land: arrive });
  };
  fire(0);
  for (let shot = 1; shot < (lite ? 2 : 4); shot++) {
    show.after(SHOT_GAP * shot, () => {
      // Asked when the shot is due, not when it is planned, since the mech may have fallen or been
      // thrown meanwhile.
      if (able(a)) fire(shot);
    });
  }
  if (loud) show.sfx('mechGun', a);
}

/** False without a machine that could shoot. */
export function mechShot(blow: Blow<BattleShow>, full = false): boolean {
  const rig = rigOf(blow.a);
  if (!rig) return false;
  const shot: Shot = { ...blow, rig, full };
  // The class is asked before the rig, so a rocket class fires rockets whatever its rig's k says.
  if (CLASS_BY_ID[blow.a.cls]?.attack === 'rocket') rockets(shot);
  else if (rig.k === 'flamer') flames(shot);
  else if (rig.k === 'medic') steamBolt(shot);
  else gunBurst(shot);
  return true;
}

/**
 * Fires the shot of a clip that has reached its strike. If the mech is no longer able or has no
 * rig, nothing will fly, so the blow lands at once and isn't lost.
 */
export function mechFire(blow: Blow<BattleShow>, clip: MechClip): void {
  clip.hit = true;
  // A flame goes on towards whom it was sent at last.
  clip.foe = blow.b;
  if (!able(blow.a) || !mechShot(blow, true)) blow.land();
}

/** The stream of a flamer, for one frame. */
export function flameJet(show: BattleShow, a: ShowFighter, clip: MechClip, dt: number): void {
  const rig = rigOf(a);
  if (!rig) return;
  clip.jet -= dt;
  // Fractions carry over, so the rate doesn't hang on the frame rate: at 40 a second, a frame of
  // 1/30 owes 1.33, sends 1 and keeps 0.33. The cap of 3 stops a long frame from releasing a great
  // clump.
  clip.owed = Math.min(3, clip.owed + (show.liteFx ? 20 : 40) * dt);
  const n = Math.floor(clip.owed);
  if (n < 1) return;
  clip.owed -= n;
  const { foe } = clip;
  const { x, y, z } = muzzleOf(a, rig, 1, tip);
  const [dx, dy, dz] = [foe.x - x, chest(foe) - y, foe.z - z];
  const far = Math.hypot(dx, dy, dz) || 1;
  // Scales the way to the foe to a length of FLAME_SPEED. It is worked out anew from where both
  // stand, so the stream follows a moving foe.
  const [vx, vy, vz] = [dx, dy, dz].map((v) => (FLAME_SPEED * v) / far) as [number, number, number];
  const clouds = show.clouds();
  const fire = { size: 0.42, grow: 3.6, spread: 1.1, c0: 0xfff4b0, c1: 0xff3008, a: 0.9, drag: 0 };
  // Each puff lives just as long as the way takes: 9 units give 0.6 seconds.
  clouds.glow(x, y, z, { n, ...fire, life: far / FLAME_SPEED, vx, vy: vy + 0.6, vz });
  flashGlow(show, tip, 0.75, 0.08, 0xffb040);
  if (!show.amb()) return;
  const soot = { n: 1, size: 0.3, grow: 3.2, life: 1, c0: 0x2e2622, c1: 0x6a625a, a: 0.4, drag: 1.2 };
  const drift = { vx: (3 * dx) / far, vy: 1.2, vz: (3 * dz) / far };
  clouds.smoke(x + 0.3 * dx, y + 0.3 * dy, z + 0.3 * dz, { ...soot, ...drift });
}
