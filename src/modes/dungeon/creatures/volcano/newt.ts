/*
 * Defines the lava newt: its numbers, its skeleton and how it moves. On each call pose lays down
 * the idle and walking stance first, then an attack, then the flinch from a hit and last the fall,
 * so later steps overwrite or add to earlier ones. Several steps add to positions and rotations,
 * so the bones must be back at rest before each call. Attack curves run over the progress of the
 * attack from 0 to 1, and their peaks are tuned to the moment at which the damage falls.
 */
import type { Bone } from 'three';
import type { Point3 } from '../../../../art/models/kit';
import { clamp } from '../../../../core/math';
import { type BoneMap, defineCreature, type PoseState } from '../def';
import { curve, type FourLegBone, SIDES } from '../motion';
import { hitShake, rampBetween } from '../track';
import { buildNewt, NEWT_JOINTS, NEWT_TAIL } from './newtbody';

/** A spiny salamander that bites what is near and spits lava at what is not. */

type TrunkBone = 'kok' | 'govde' | 'gogus' | 'kalca' | 'boyun' | 'gerdan' | 'kafa' | 'cene';
/**
 * These names tie three places together: the bone table below, the poses, and the groups that
 * buildNewt makes.
 */
type NewtBone = TrunkBone | FourLegBone | 'kuyruk1' | 'kuyruk2' | 'kuyruk3' | 'tukuruk';
type Newt = BoneMap<NewtBone>;

/**
 * The shared joints are given for the left side; flipping x gives the right.
 */
const across = ([x, y, z]: Point3): Point3 => [-x, y, z];

/**
 * Built around progress 0.5, where the damage falls: 0.45 of 0.9. The body draws back until 0.3,
 * lunges 0.75 ahead by 0.5, and the jaw, wide open at 0.46, snaps shut at 0.52.
 */
const BITE = {
  ahead: curve([0, 0], [0.3, -0.22], [0.5, 0.75, 'hizli'], [0.68, 0.6], [1, 0]),
  chest: curve([0, 0], [0.3, -0.18], [0.5, 0.08], [1, 0]),
  neck: curve([0, 0], [0.3, -0.3], [0.5, 0.22, 'hizli'], [0.72, 0.1], [1, 0]),
  head: curve([0, 0], [0.3, -0.2], [0.5, 0.1], [1, 0]),
  jaw: curve([0, 0.05], [0.28, 0.85], [0.46, 0.9], [0.52, 0, 'hizli'], [0.76, 0.03], [1, 0.05]),
  legs: curve([0, 0], [0.3, -0.3], [0.5, 0.6, 'hizli'], [0.7, 0.3], [1, 0]),
  tail: curve([0, 0], [0.3, 0.3], [0.52, -0.1], [1, 0]),
};

/**
 * The rear curve draws up past 1 by 0.43 and whips to -0.3 at 0.5, while the jaw opens widest at
 * 0.48. The ball leaves the mouth at 0.47, inside that whip, so these times belong together with
 * those in flySpit.
 */
const SPIT = {
  rear: curve([0, 0], [0.36, 1, 'yavas'], [0.43, 1.05], [0.5, -0.3, 'hizli'], [0.64, -0.15], [1, 0]),
  ahead: curve([0, 0], [0.4, -0.16], [0.5, 0.2, 'hizli'], [0.7, 0.12], [1, 0]),
  jaw: curve([0, 0.05], [0.3, 0.25], [0.43, 0.35], [0.48, 0.85, 'hizli'], [0.66, 0.7], [0.85, 0.1], [1, 0.05]),
  throat: curve([0, 0], [0.4, 0.6], [0.44, 0.68], [0.5, -0.35, 'hizli'], [0.8, 0], [1, 0]),
  tail: curve([0, 0], [0.4, 0.3], [0.5, 0.05], [1, 0]),
};

/** Sinks flat, and curls to its left. */
const FALL = {
  sink: curve([0, 0], [0.45, 1, 'hizli'], [0.6, 0.9], [0.76, 1], [1, 1]),
  curl: curve([0, 0], [0.3, 0], [0.8, 1], [1, 1]),
};

function stepLeg(upper: Bone, lower: Bone, n: number, angle: number, reach: number, walk: number): void {
  // The leg is lifted during the half of the cycle in which the cosine is positive, which is when
  // it swings forward; in the other half it stays down and pushes back.
  const lift = Math.max(0, Math.cos(angle)) * walk;
  upper.rotation.set(0, -n * reach * Math.sin(angle) * walk, 0.3 * n * lift);
  // Turns back most of the upper leg's lift, 0.3 less 0.25, so the shin stays nearly upright. With
  // walk at 0 both bones return to zero.
  lower.rotation.set(0, 0, -0.25 * n * lift);
}

function poseIdle(bones: Newt, { t, walk, phase, alert }: Readonly<PoseState>): void {
  const { govde, gogus, kalca, boyun, gerdan, kafa, cene, kuyruk1, kuyruk2, kuyruk3 } = bones;
  const breath = Math.sin(1.8 * t);
  const wind = Math.sin(phase) * walk;
  // Fades out the looking around: 1 when standing at ease, and 0 as soon as either walking or
  // alertness is full.
  const calm = (1 - walk) * (1 - alert);
  // Added, not set, so the bone's resting height is kept; without a reset before each call the
  // body would drift.
  govde.position.y += 0.008 * breath - 0.02 * alert;
  gogus.scale.set(1 + 0.015 * breath, 1 + 0.03 * breath, 1);
  govde.rotation.y = 0.1 * wind;
  gogus.rotation.set(-0.14 * alert, -0.22 * wind, 0);
  kalca.rotation.y = 0.2 * wind;
  boyun.rotation.set(0.03 * Math.sin(1.1 * t) - 0.22 * alert, 0.14 * wind + 0.22 * Math.sin(0.55 * t) * calm, 0);
  kafa.rotation.set(0.04 * Math.sin(1.5 * t + 1) + 0.1 * alert, 0.16 * Math.sin(0.55 * t + 0.7) * calm, 0);
  // The slow sine counts only above 0.7, so the jaw stays nearly shut and now and then opens by up
  // to 0.18 more.
  cene.rotation.x = 0.04 + 0.6 * Math.max(0, Math.sin(0.9 * t) - 0.7) + 0.22 * alert;
  gerdan.scale.setScalar(1 + 0.3 * Math.max(0, Math.sin(2.3 * t + 0.6)) ** 2 + 0.25 * alert);
  // Blends two waves by walk: a slow one in time for standing and one tied to the stride. The
  // segments further back get larger amounts and later delays, so the wave runs down the tail.
  const sway = (amount: number, late: number, stride: number, behind: number): number =>
    amount * Math.sin(0.9 * t - late) * (1 - walk) - stride * Math.sin(phase - behind) * walk;
  kuyruk1.rotation.set(0.12 * alert, sway(0.22, 0, 0.3, 0.7), 0);
  kuyruk2.rotation.set(0.14 * alert, sway(0.3, 0.7, 0.36, 1.5), 0);
  kuyruk3.rotation.set(0.16 * alert, sway(0.36, 1.4, 0.42, 2.3), 0);
  // Diagonal legs move together: front left with back right, and the other pair half a turn later.
  // Hind legs run 0.2 ahead of their partners.
  stepLeg(bones.onSolUst, bones.onSolAlt, 1, phase, 0.55, walk);
  stepLeg(bones.arkaSagUst, bones.arkaSagAlt, -1, phase + 0.2, 0.5, walk);
  stepLeg(bones.onSagUst, bones.onSagAlt, -1, phase + Math.PI, 0.55, walk);
  stepLeg(bones.arkaSolUst, bones.arkaSolAlt, 1, phase + Math.PI + 0.2, 0.5, walk);
}

/** From the mouth in an arc to the ground ahead, where it splashes. */
function flySpit(tukuruk: Bone, u: number): void {
  // Outside this window the ball keeps the tiny scale that pose has just given it and stays out of
  // sight.
  if (u <= 0.455 || u >= 0.82) return;
  // The flight lasts 0.173 and ends at 0.643, which is the spit's hitAt of 0.9 divided by its
  // duration of 1.4. Change either there and the times here have to follow, or the damage won't
  // match the splash.
  const flown = clamp((u - 0.47) / 0.173, 0, 1);
  const grown = rampBetween(u, 0.47, 0.643);
  const splash = rampBetween(u, 0.643, 0.69);
  const left = 1 - rampBetween(u, 0.7, 0.82);
  // Starts at the mouth at 0.84, passes about 1.04 halfway and lands at 0.14; the sine adds the
  // arc and is zero at both ends.
  const y = 0.5 + 0.34 * (1 - flown) - 0.36 * flown + 0.55 * Math.sin(Math.PI * flown);
  // Lands at z 4.6, the same as the range of the attack.
  tukuruk.position.set(0, y, 1.3 + 3.3 * flown);
  const size = 0.5 + 0.5 * grown;
  // On landing the ball flattens to a fifth of its height and spreads to 2.6 times its width, then
  // shrinks away. The added 0.001 keeps the scale above zero.
  tukuruk.scale.set(
    size * (1 + 1.6 * splash) * left + 0.001,
    size * (1 - 0.8 * splash) * left + 0.001,
    (0.6 + 0.6 * grown) * (1 + 0.5 * splash) * left + 0.001,
  );
}

function poseSpit(bones: Newt, u: number): void {
  const rear = SPIT.rear(u);
  // Only the x turn is replaced, so the chest keeps its sway from poseIdle, while neck and head
  // lose theirs in the next lines. The three bones are nested, so their turns add up.
  bones.gogus.rotation.x = -0.4 * rear;
  bones.boyun.rotation.set(-0.55 * rear, 0, 0);
  bones.kafa.rotation.set(-0.35 * rear, 0, 0);
  bones.kok.position.z += SPIT.ahead(u);
  bones.cene.rotation.x = SPIT.jaw(u);
  bones.gerdan.scale.setScalar(1 + SPIT.throat(u));
  // The whip forward makes rear negative; cutting it at 0 keeps the front legs from being turned
  // the wrong way.
  const raised = Math.max(0, rear);
  for (const [side, n] of SIDES) {
    bones[`on${side}Ust`].rotation.set(0.4 * raised, 0, -n * 0.34 * raised);
    bones[`on${side}Alt`].rotation.set(0, 0, n * 0.1 * raised);
  }
  const tail = SPIT.tail(u);
  bones.kuyruk1.rotation.x += tail;
  bones.kuyruk2.rotation.x += tail;
  flySpit(bones.tukuruk, u);
}

function poseBite(bones: Newt, u: number): void {
  bones.kok.position.z += BITE.ahead(u);
  bones.gogus.rotation.x = BITE.chest(u);
  bones.boyun.rotation.set(BITE.neck(u), 0, 0);
  // A quick shake of the head, about seven swings to a full attack. It fades in from 0.52, when
  // the jaw has closed, and is gone by 0.88.
  const tear = 0.22 * Math.sin(44 * u) * rampBetween(u, 0.52, 0.58) * (1 - rampBetween(u, 0.72, 0.88));
  bones.kafa.rotation.set(BITE.head(u), 0, tear);
  bones.cene.rotation.x = BITE.jaw(u);
  const push = BITE.legs(u);
  for (const [side, n] of SIDES) {
    // Added to the step already posed. At the strike the front feet reach forward and the hind
    // feet push back; while push is negative, early on, it is the other way round.
    bones[`on${side}Ust`].rotation.y -= n * push;
    bones[`arka${side}Ust`].rotation.y += n * 0.7 * push;
  }
  bones.kuyruk1.rotation.x += BITE.tail(u);
}

/**
 * Sets most turns outright, which wipes out the stance and any attack under it. The height of the
 * body is lowered from where it was.
 */
function poseFall(bones: Newt, dead: number): void {
  const sink = FALL.sink(dead);
  const curl = FALL.curl(dead);
  bones.govde.position.y -= 0.1 * sink;
  bones.govde.rotation.z = 0.14 * curl;
  bones.gogus.rotation.set(0.06 * sink, -0.25 * curl, 0);
  bones.kalca.rotation.y = -0.3 * curl;
  bones.boyun.rotation.set(-0.04 * sink, 0.45 * curl, 0);
  bones.kafa.rotation.set(-0.1 * sink, 0.3 * curl, 0.3 * curl);
  bones.cene.rotation.x = 0.3 * sink;
  bones.gerdan.scale.setScalar(1 - 0.6 * sink);
  for (const [side, n] of SIDES) {
    // Upper and lower leg turn about the same axis, 0.42 and 0.55, so the shin swings out by 0.97
    // in all and the legs splay flat as the body sinks.
    bones[`on${side}Ust`].rotation.set(0, n * 0.5 * sink, n * 0.42 * sink);
    bones[`on${side}Alt`].rotation.set(0, 0, n * 0.55 * sink);
    bones[`arka${side}Ust`].rotation.set(0, -n * 0.6 * sink, n * 0.42 * sink);
    bones[`arka${side}Alt`].rotation.set(0, 0, n * 0.55 * sink);
  }
  // Each tail bone hangs on the one before, so 0.5, 0.7 and 0.8 add up to a curl of about 2
  // radians.
  bones.kuyruk1.rotation.set(0.03 * sink, 0.5 * curl, -0.14 * curl);
  bones.kuyruk2.rotation.set(0.03 * sink, 0.7 * curl, 0);
  bones.kuyruk3.rotation.set(0.03 * sink, 0.8 * curl, 0);
}

/**
 * The order of the attacks matters: pose takes kind 1, the second, for the spit. Bone positions
 * are given in body space, not relative to the parent, and are the same numbers the mesh is built
 * from.
 */
export const lavSemenderi = defineCreature({
  name: 'Lav Semenderi',
  tier: 'normal',
  desc: 'Derisinin çatlaklarından lav parlayan dikenli semender. Yakındakini ısırır, uzaktakine lav tükürür.',
  color: 0xe0603a,
  edge: 0xffa840,
  radius: 0.8,
  height: 0.9,
  hp: 420,
  speed: 4.2,
  stride: 7,
  dissolveScale: 3.6,
  attacks: [
    { name: 'Kor Isırığı', duration: 0.9, hitAt: 0.45, range: 1.9, damage: 14, area: 0.7 },
    { name: 'Lav Tükürüğü', duration: 1.4, hitAt: 0.9, range: 4.6, damage: 20, area: 1 },
  ],
  death: 1.4,
  // Uses the same sine as the breath in poseIdle, so the glow swells with the chest.
  glowPulse: ({ t, alert }) => 1 + 0.12 * Math.sin(1.8 * t) + 0.15 * alert,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0.37, -0.12]],
    ['gogus', 'govde', [0, 0.39, 0.12]],
    ['kalca', 'govde', [0, 0.36, -0.36]],
    ['boyun', 'gogus', [0, 0.42, 0.56]],
    ['gerdan', 'boyun', [0, 0.29, 0.76]],
    ['kafa', 'boyun', [0, 0.45, 0.9]],
    ['cene', 'kafa', [0, 0.365, 1.1]],
    ['onSolUst', 'gogus', NEWT_JOINTS.shoulder],
    ['onSolAlt', 'onSolUst', NEWT_JOINTS.elbow],
    ['onSagUst', 'gogus', across(NEWT_JOINTS.shoulder)],
    ['onSagAlt', 'onSagUst', across(NEWT_JOINTS.elbow)],
    ['arkaSolUst', 'kalca', NEWT_JOINTS.hip],
    ['arkaSolAlt', 'arkaSolUst', NEWT_JOINTS.knee],
    ['arkaSagUst', 'kalca', across(NEWT_JOINTS.hip)],
    ['arkaSagAlt', 'arkaSagUst', across(NEWT_JOINTS.knee)],
    ['kuyruk1', 'kalca', NEWT_TAIL[0]],
    ['kuyruk2', 'kuyruk1', NEWT_TAIL[1]],
    ['kuyruk3', 'kuyruk2', NEWT_TAIL[2]],
    ['tukuruk', 'kok', [0, 0.5, 1.4]],
  ],
  build: buildNewt,
  pose(bones, state) {
    const { atk, atkKind, hit, dead } = state;
    const { kok, govde, boyun, kafa, cene, tukuruk } = bones;
    poseIdle(bones, state);
    // Hides the ball of lava on each call; flySpit enlarges it again while it is in the air.
    tukuruk.scale.setScalar(0.001);
    if (atk > 0) (atkKind === 1 ? poseSpit : poseBite)(bones, atk);
    // The head tips up as the jaw drops.
    kafa.rotation.x -= 0.45 * cene.rotation.x;
    // Comes after the attack so that a flinch shows even in the middle of a bite.
    if (hit > 0) {
      kok.position.z -= 0.12 * hit;
      boyun.rotation.y += 0.4 * hit;
      govde.rotation.z += 0.1 * hitShake(hit, 15);
      cene.rotation.x += 0.4 * hit;
    }
    // Has to stay last, since the fall must win over everything posed above it.
    if (dead > 0) poseFall(bones, dead);
  },
});
