/*
 * Starts a machine's attack, poses its body through it and sets off the effects. `mechAttack`
 * stores the target and the motion on the record; `attackPose` then looks up the pose function,
 * which reads the progress `at`, from 0 to 1. Many joints are changed by adding to their present
 * angle, so the rig needs its base pose back before each call, or the offsets pile up. The flag
 * `hit` lets a blow land once per motion. Gun shots take another way: they wait in `mech.shots`
 * with a due time, and `fireShot` launches them.
 */
import { Quaternion, Vector3 } from 'three';
import { clamp, lerp, smooth, wrapAngle } from '../../../core/math';
import { crack, ring } from '../../combat/blows';
import { spread } from '../../combat/kit';
import { projectile } from '../../combat/shots';
import type { MechRig } from '../../models/mech/rig';
import type { CueName } from '../../sound/cues';
import type { MechFleet } from './fleet';
import { type MechMotion, type MechRecord, type MechShot, snap } from './record';
import { SwingTrail } from './trail';

/** Blows and shots of the machines. */

export const MOTION_SECONDS: Readonly<Record<MechMotion, number>> = {
  punch: 0.75,
  slash: 0.85,
  stomp: 1.1,
  gun: 0.7,
  flame: 1,
  steam: 0.9,
};

/**
 * Working vectors shared by the functions below. A result held in one of them lasts until the next
 * function writes to it, so copy the numbers out before calling on.
 */
const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()];
const turn = new Quaternion();
const DOWN = new Vector3(0, -1, 0);

/**
 * Clears the one-time flags along with the progress, so that impact, glint and trail can happen
 * again. A motion still under way is simply replaced.
 */
export function startMotion(mech: MechRecord, act: MechMotion): void {
  Object.assign(mech, { act, at: 0, hit: false, glint: false, trail: false, stop: 0 });
}

/** True when the machine strikes, or already stomps. */
export function mechAttack(fleet: MechFleet, id: number, tx: number, tz: number): boolean {
  const mech = fleet.map.get(id);
  // Without a rig there is nothing to pose, and below 0.9 of `ride` the machine does not strike;
  // the target stays as it was.
  if (!mech?.rig || mech.ride < 0.9) return false;
  mech.tx = tx;
  mech.tz = tz;
  const near = fleet.host.near(mech.x, mech.z);
  const cue = (name: CueName) => near && fleet.host.sfx(name);
  switch (mech.k) {
    case 'brawler':
      // A stomp under way is not cut short, yet the caller hears that the attack went through.
      if (mech.act === 'stomp') return true;
      // The arm flips with each attack, so punch (1) and slash (0) take turns. The slash gets a
      // sound here at its start; both get another on impact.
      mech.arm = mech.arm ? 0 : 1;
      startMotion(mech, mech.arm ? 'punch' : 'slash');
      if (!mech.arm) cue('whoosh');
      break;
    case 'gunner':
      startMotion(mech, 'gun');
      mech.spin = 26;
      for (let i = 0; i < (fleet.host.low() ? 2 : 4); i++) {
        // Four shots leave 0.06, 0.13, 0.20 and 0.27 after now. Each keeps its own copy of the
        // target, so a later attack does not redirect it.
        mech.shots.push({ t: fleet.time + 0.06 + 0.07 * i, arm: 1, x: tx, z: tz });
      }
      cue('mechGun');
      break;
    case 'flamer':
      startMotion(mech, 'flame');
      cue('mechFlame');
      break;
    case 'medic':
      startMotion(mech, 'steam');
      cue('mechSteam');
      break;
  }
  return true;
}

/** The shoulder's angle that points a forearm at the target. */
const aim = ({ x, z, tx, tz, sc }: MechRecord): number =>
  clamp(Math.PI / 2 - Math.atan2(2.45 * sc - 0.9, Math.max(0.5, Math.hypot(tx - x, tz - z))), 0.9, 1.75);

/** How far the torso turns toward the target. */
const toward = ({ x, z, tx, tz, face }: MechRecord): number =>
  clamp(wrapAngle(Math.atan2(z - tz, tx - x) - face), -0.7, 0.7);

/**
 * Leaves the rig as it is when no motion runs.
 */
export function attackPose(fleet: MechFleet, mech: MechRecord, rig: MechRig): void {
  if (mech.act) POSES[mech.act](fleet, mech, rig);
}

/** Values that a blow passes through: gathered, thrown, held, taken back. */
function through(
  at: number,
  ends: readonly [number, number, number],
  stops: readonly [number, number, number, number],
  fast: boolean,
): number {
  // The ends must rise, 0 < gather < strike < hold < 1, because each moving phase is divided by
  // its length. With a punch's 0.22, 0.34 and 0.46, progress 0.28 is halfway through the throw,
  // and 0.4 holds the outer value.
  const [gather, strike, hold] = ends;
  const [rest, back, out, home] = stops;
  if (at < gather) return lerp(rest, back, smooth(at / gather));
  if (at < strike) return lerp(back, out, (fast ? snap : smooth)((at - gather) / (strike - gather)));
  if (at < hold) return out;
  return lerp(out, home, smooth((at - hold) / (1 - hold)));
}

function lunge(
  { hips, legs }: MechRig,
  shift: number,
  sink: number,
  left: readonly [number, number, number],
  right: number,
): void {
  hips.position.x += shift;
  // Only a forward shift lowers the hips. Without the limit, drawing back would lift them.
  hips.position.y -= sink * Math.max(0, shift);
  const [front, back] = legs;
  if (!front || !back) return;
  front.hip.rotation.z += left[0];
  front.knee.rotation.z += left[1];
  front.foot.rotation.z += left[2];
  // Hip and foot turn by opposite amounts, so the back foot keeps its tilt while the leg
  // stretches.
  back.hip.rotation.z -= right;
  back.foot.rotation.z += right;
}

function punch(fleet: MechFleet, mech: MechRecord, rig: MechRig): void {
  const [left, right] = rig.arms;
  if (!left || !right) return;
  const { at } = mech;
  const ends = [0.22, 0.34, 0.46] as const;
  // The angles are read before they are overwritten: the blow starts from the base pose and
  // returns to it.
  const [s0, f0] = [right.sh.rotation.z, right.fore.rotation.z];
  right.sh.rotation.z = through(at, ends, [s0, -0.6, 1.58, s0], true);
  right.fore.rotation.z = through(at, ends, [f0, 1.45, -0.05, f0], true);
  // This track rests and ends at 0, as it is added to the torso's present turn. The turn toward
  // the target stays for the whole punch.
  rig.torso.rotation.y += through(at, ends, [0, -0.38, 0.48, 0], true) + 0.6 * toward(mech);
  const shift = through(at, ends, [0, -0.1, 0.34, 0], true);
  // The share of the full lunge: 0 while drawing back, 1 at the held shift of 0.34. It drives the
  // legs and the counter-swing of the left arm.
  const w = Math.max(0, shift) / 0.34;
  // The three front angles add up to zero (0.32 - 0.25 - 0.07), which keeps the front foot level
  // at each stage of the lunge.
  lunge(rig, shift, 0.2, [0.32 * w, -0.25 * w, -0.07 * w], 0.22 * w);
  left.sh.rotation.z -= 0.35 * w;
  // Frames seldom fall exactly on 0.32, so the test is "reached and not yet hit". It comes after
  // the joints are set, so the fist is measured where this frame puts it.
  if (!mech.hit && at >= 0.32) strikeAt(fleet, mech, right.muzzle.getWorldPosition(a), false);
}

function slash(fleet: MechFleet, mech: MechRecord, rig: MechRig): void {
  const [left] = rig.arms;
  if (!left) return;
  const { at } = mech;
  const ends = [0.26, 0.4, 0.5] as const;
  const [s0, f0] = [left.sh.rotation.z, left.fore.rotation.z];
  left.sh.rotation.z = through(at, ends, [s0, 2.55, 0.72, s0], false);
  left.sh.rotation.x = through(at, ends, [0, 0.55, -0.75, 0], false);
  left.fore.rotation.z = through(at, ends, [f0, 0.95, 0.1, f0], false);
  const shift = through(at, ends, [0, -0.08, 0.24, 0], false);
  rig.torso.rotation.y += through(at, ends, [0, 0.45, -0.55, 0], false) + 0.6 * toward(mech);
  rig.torso.rotation.z -= 0.3 * Math.max(0, shift);
  const w = Math.max(0, shift) / 0.24;
  lunge(rig, shift, 0.3, [0.3 * w, -0.3 * w, 0], 0.2 * w);
  const tip = left.muzzle.getWorldPosition(a);
  // The blade flashes once at 0.22, shortly before the cut begins at 0.26, as a warning of the
  // blow.
  if (!mech.glint && at >= 0.22) {
    mech.glint = true;
    const look = { size: 0.9 * mech.sc, grow: 0.3, life: 0.16, c0: 0xffffff, c1: 0xfff0c0, a: 1, drag: 0 };
    fleet.puffs.glow(tip.x, tip.y, tip.z, look);
  }
  if (!mech.hit && at >= 0.36) strikeAt(fleet, mech, tip, true);
}

/** Both fists on the ground. */
function stomp(fleet: MechFleet, mech: MechRecord, rig: MechRig): void {
  const { at } = mech;
  // Three phases follow each other: arms up until 0.42, down until 0.55, then back to rest. `w`
  // fades the blow out as `back` brings the rest pose in.
  const raise = smooth(Math.min(1, at / 0.42));
  const slam = snap((at - 0.42) / 0.13);
  const back = smooth((at - 0.55) / 0.45);
  const w = 1 - back;
  for (const { sh, fore } of rig.arms) {
    // The old shoulder angle returns by the share `back`, while the forearm goes to a fixed 0.32.
    sh.rotation.z = (2.6 * raise - 1.25 * slam) * w + sh.rotation.z * back;
    fore.rotation.z = (0.55 * raise - 0.35 * slam) * w + 0.32 * back;
  }
  // The small lift belongs to the raised arms and vanishes as the slam takes over, so the hips
  // pass from 0.1 up to 0.38 down.
  rig.hips.position.y += (0.1 * raise * (1 - slam) - 0.38 * slam) * w;
  rig.torso.rotation.z += (0.12 * raise * (1 - slam) - 0.3 * slam) * w;
  for (const { hip, knee, foot } of rig.legs) {
    // Hip, knee and foot add up to zero (0.32 - 0.62 + 0.3): the machine squats with its soles
    // level.
    hip.rotation.z += 0.32 * slam * w;
    knee.rotation.z -= 0.62 * slam * w;
    foot.rotation.z += 0.3 * slam * w;
  }
  // The ground breaks at 0.53, just before the slam ends at 0.55.
  if (mech.hit || at < 0.53) return;
  mech.hit = true;
  const { fx, near, shake, sfx, low } = fleet.host;
  const [one, two] = rig.arms;
  if (!one || !two) return;
  // The middle between the fists. The sum is built inside `a`, so the first fist's own position is
  // gone afterwards.
  const { x, z } = one.muzzle.getWorldPosition(a).add(two.muzzle.getWorldPosition(b)).multiplyScalar(0.5);
  crack(fx, x, z, 1.6 * mech.sc);
  ring(fx, x, z, 0xffd090, 2.8, 0.55);
  fx.dust(x, z, 1.4, 0x8a7a60, low() ? 8 : 18);
  fleet.puffs.dust(x, z, 1.4, low() ? 5 : 12);
  fleet.puffs.sparks(x, 0.4, z, 16, 4.5);
  // The particles above are made at any distance; shaking and sound are for a blow close by.
  if (!near(x, z)) return;
  shake(0.28);
  sfx('mechStomp');
}

/**
 * The common impact of punch and slash. It marks the hit first, which keeps the next frame from
 * striking again.
 */
function strikeAt(fleet: MechFleet, mech: MechRecord, fist: Vector3, blade: boolean): void {
  mech.hit = true;
  mech.stop = blade ? 0.085 : 0.07;
  const { fx, near, shake, sfx, low } = fleet.host;
  const { puffs } = fleet;
  const { tx, tz, sc, face } = mech;
  // The impact lies 35% of the way from fist to target: a fist at x = 2 and a target at 4 give
  // 2.7.
  const [x, z] = [lerp(fist.x, tx, 0.35), lerp(fist.z, tz, 0.35)];
  // A fist at 1.5 gives a height of 1.4; a low one at 0.2 would give 0.36 and is raised to 0.5.
  const y = Math.max(0.5, 0.8 * fist.y + 0.2);
  const few = low();
  puffs.glow(x, y, z, { size: 1.5 * sc, grow: 1.7, life: 0.15, c0: 0xffffff, c1: 0xffe0a0, a: 1 });
  const [c0, c1] = blade ? [0xc8e4ff, 0x4080ff] : [0xffc060, 0xff6020];
  puffs.glow(x, y, z, { size: 2.6 * sc, grow: 1.4, life: 0.26, c0, c1, a: 0.5 });
  if (blade) {
    // The machine looks along (cos, -sin) of `face`; this direction is at right angles to that, so
    // the sparks fly sideways with the cut.
    const way = { vx: 7 * Math.sin(face), vy: 1.2, vz: 7 * Math.cos(face), spread: 3.2, drag: 0.7, grav: 10 };
    puffs.glow(x, y, z, { n: few ? 8 : 22, size: 0.09, grow: 0.3, life: 0.45, c0: 0xffffff, c1: 0xffc070, ...way });
  }
  puffs.sparks(x, y, z, few ? 8 : 18, 5, blade ? 0xffe8b0 : 0xffb050);
  const dust = { size: 0.4, grow: 3.4, life: 0.7, spread: 1.6, c0: 0xc8c0b0, c1: 0xe8e0d0, a: 0.45, drag: 3 };
  puffs.smoke(x, y, z, { n: few ? 2 : 4, ...dust });
  ring(fx, tx, tz, blade ? 0xe8f2ff : 0xffd090, 2.3 * sc, 0.32);
  fx.burst(tx, tz, 0x6a6058, few ? 3 : 8, 5, 0.14, 0.4);
  fx.burst(x, z, 0xffe0a0, few ? 3 : 6, 5, 0.1, y);
  if (blade && !few) crack(fx, tx, tz, 0.9 * sc);
  if (!near(x, z)) return;
  shake(blade ? 0.12 : 0.09);
  sfx(blade ? 'mechSlash' : 'mechPunch');
}

/** A ribbon behind the fist or the blade, from the shoulder's point of view. */
export function stepTrail(fleet: MechFleet, mech: MechRecord, rig: MechRig): void {
  const blade = mech.act === 'slash';
  // The ribbon opens slightly before the throw and closes a little after it: a slash is thrown
  // from 0.26 to 0.4, a punch from 0.22 to 0.34.
  const [from, to] = blade ? [0.24, 0.47] : [0.2, 0.4];
  if ((!blade && mech.act !== 'punch') || mech.at < from || mech.at > to) return;
  const arm = rig.arms[blade ? 0 : 1];
  if (!arm) return;
  // Built at the first blow and kept on the record for later ones. `trail` tells whether this
  // motion has begun its ribbon yet.
  mech.arc ??= new SwingTrail(fleet.host.scene, fleet.arcMat);
  if (!mech.trail) {
    mech.trail = true;
    if (blade) mech.arc.start(0xf2f8ff, 0x5a9aff, 0.22);
    else mech.arc.start(0xffe8b0, 0xff8a30, 0.15);
  }
  // Two points along the forearm, in its own space. They are turned into world points in place, so
  // the shoulder needs the third vector, `c`.
  const [inner, outer] = blade
    ? [a.set(0.02, -0.8, 0), b.set(0.05, -1.76, 0)]
    : [a.set(0, -0.5, 0), b.set(0.08, -1.05, 0)];
  arm.fore.localToWorld(inner);
  arm.fore.localToWorld(outer);
  mech.arc.add(inner, outer, arm.sh.getWorldPosition(c), fleet.time);
}

// Shots

function shoot(fleet: MechFleet, mech: MechRecord, rig: MechRig): void {
  const [left, right] = rig.arms;
  if (!left || !right) return;
  const { at, act } = mech;
  // Aim comes in over the first 12% and goes out over the last 22%: progress 0.06 and 0.89 both
  // give one half.
  const w = Math.min(1, at / 0.12, (1 - at) / 0.22);
  const angle = aim(mech);
  right.sh.rotation.z = lerp(right.sh.rotation.z, angle, w);
  right.fore.rotation.z = 0.32 * (1 - w);
  rig.torso.rotation.y += toward(mech) * w;
  if (act === 'gun') {
    // Shots for arm 0 come from the volley in the events. While one is waiting, the left arm is
    // raised as well.
    const two = mech.shots.some(({ arm }) => arm === 0);
    if (two) {
      left.sh.rotation.z = angle;
      left.fore.rotation.z = 0;
    }
    rig.torso.rotation.z += spread(0.0125 * w);
    rig.flash.forEach((flash, i) => {
      // The right barrel flickers through the first three quarters of the motion, the left one as
      // long as it has shots waiting.
      flash.visible = (i === 1 ? at < 0.75 : two) && Math.random() < 0.72;
      flash.scale.set(0.8 + 0.6 * Math.random(), 0.7 + 0.8 * Math.random(), 0.8 + 0.6 * Math.random());
      flash.rotation.y = 2 * Math.PI * Math.random();
    });
  } else if (act === 'flame') {
    // The jet reaches full length between 0.08 and 0.18 and begins to fade at 0.74.
    if (at > 0.08 && at < 0.86)
      flameJet(fleet, mech, rig, Math.min(1, (at - 0.08) / 0.1), Math.min(1, (0.86 - at) / 0.12));
  } else {
    // Half a sine wave makes the kick: none at 0.1, the full 0.18 at 0.2, none again at 0.3.
    if (at > 0.1 && at < 0.3) right.sh.rotation.z -= 0.18 * Math.sin(((at - 0.1) / 0.2) * Math.PI);
    if (!mech.hit && at >= 0.12) healingShot(fleet, mech, right.muzzle.getWorldPosition(a));
  }
}

function healingShot({ puffs, host }: MechFleet, mech: MechRecord, { x, y, z }: Vector3): void {
  mech.hit = true;
  // Copied now, because the landing comes later and the record may have another target by then.
  const { tx, tz } = mech;
  puffs.steam(x, y, z, 6, 0, 0.4, 0, 0.3);
  puffs.heal(x, y, z, 3);
  projectile(host.fx, [x, y, z], [tx, 1, tz], 0x7affa8, 0.16, 18, 0.9, {
    look: 'bolt',
    len: 8,
    land: () => {
      puffs.heal(tx, 1, tz, 5, 0, 0.6);
      puffs.steam(tx, 0.9, tz, 4, 0, 0.8, 0, 0.3);
    },
  });
}

function flameJet(fleet: MechFleet, mech: MechRecord, rig: MechRig, reach: number, fade: number): void {
  const muzzle = rig.arms[1]?.muzzle;
  if (!muzzle || !rig.jet) return;
  const { tx, tz } = mech;
  const from = muzzle.getWorldPosition(a);
  const way = b.set(tx, 0.8, tz).sub(from);
  // In world units. The scale below divides it by the machine's size and the flame's own length:
  // 6.4 away at size 2 and full reach gives 1.
  const far = way.length();
  rig.jet.visible = true;
  // The jet's rotation is set in the muzzle's space, so the world direction is first turned back
  // by the muzzle's own rotation. Without that the flame would swing away with the arm.
  muzzle.getWorldQuaternion(turn).invert();
  rig.jet.quaternion.setFromUnitVectors(DOWN, c.copy(way).normalize().applyQuaternion(turn));
  // The width flickers, and narrows once `fade` drops below two thirds.
  const wide = (0.8 + 0.45 * Math.random()) * Math.min(1, 1.5 * fade);
  // The flame is 3.2 long by itself.
  rig.jet.scale.set(wide, Math.max(0.05, (far / mech.sc) * reach) / 3.2, wide);
  const { host, puffs } = fleet;
  if (!host.near(mech.x, mech.z)) return;
  // `c` is free again here, since the jet's rotation has already been worked out from it.
  const speed = c.copy(way).normalize().multiplyScalar(7);
  for (let i = 0; i < (host.low() ? 1 : 3); i++) {
    const share = reach * Math.random();
    const look = {
      size: 0.25 + 0.6 * share,
      grow: 2,
      life: 0.35,
      spread: 0.8,
      c0: 0xfff0a0,
      c1: 0xff4010,
      a: 0.85,
      drag: 2,
    };
    const [x, y, z] = [from.x + way.x * share, from.y + way.y * share, from.z + way.z * share];
    puffs.glow(x, y, z, { ...look, vx: speed.x, vy: speed.y + 1, vz: speed.z });
  }
  // The target burns only once the flame has grown all the way to it.
  if (reach < 1) return;
  if (Math.random() < 0.6) puffs.fire(tx, 0.6, tz, 2, 0.5, 1.8);
  if (Math.random() < 0.3) puffs.sparks(tx, 0.8, tz, 4, 2.5, 0xff8030);
}

/** A shot that is due leaves its barrel. */
export function fireShot({ host, puffs }: MechFleet, mech: MechRecord, rig: MechRig, shot: MechShot): void {
  const arm = rig.arms[shot.arm];
  if (!arm) return;
  // Arm 1 fires the aimed shots at body height. Arm 0 fires the volley into the ground, so its
  // shots end in dust and not in sparks.
  const cannon = shot.arm === 1;
  const { x, y, z } = arm.muzzle.getWorldPosition(a);
  const [tx, tz] = [shot.x + spread(0.35), shot.z + spread(0.35)];
  const ty = cannon ? 0.7 + 0.6 * Math.random() : 0.1;
  if (cannon) puffs.glow(x, y, z, { size: 0.7 * mech.sc, grow: 1.3, life: 0.07, c0: 0xffffff, c1: 0xffb040, a: 0.9 });
  projectile(host.fx, [x, y, z], [tx, ty, tz], cannon ? 0xffb048 : 0xff9a40, cannon ? 0.065 : 0.055, 60, 0, {
    look: 'bolt',
    len: 14,
    land: () => {
      if (!cannon) {
        puffs.dust(tx, tz, 0.25, 2, 0x7a6a54);
        return;
      }
      puffs.sparks(tx, ty, tz, 5, 3);
      puffs.glow(tx, ty, tz, { size: 0.55, grow: 1.5, life: 0.09, c0: 0xffffff, c1: 0xffa040, a: 0.8 });
    },
  });
  if (host.low()) return;
  // Reusing `a` is fine: the muzzle's numbers were taken out of it above.
  const elbow = arm.fore.getWorldPosition(a);
  host.fx.burst(elbow.x, elbow.z, 0xd8a840, 1, 2.2, 0.06, elbow.y - 0.6);
}

type Pose = (fleet: MechFleet, mech: MechRecord, rig: MechRig) => void;

/**
 * The three ranged motions share one function, which tells them apart by `act`.
 */
const POSES: Readonly<Record<MechMotion, Pose>> = { punch, slash, stomp, gun: shoot, flame: shoot, steam: shoot };
