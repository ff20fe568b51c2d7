/*
 * Defines one giant: its skeleton, its parts, its two attacks and the pose for each moment. The
 * pose is built in layers, first idle and walking, then an attack, a hit and finally death, where
 * later layers overwrite or add to the rotations of earlier ones. Attack and death return a crouch
 * depth, which is applied to legs and hips at the end. Positions are mostly changed by adding, so
 * the code counts on the bones being back at rest whenever a pose starts.
 */
import type { Bone } from 'three';
import { mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature, type PoseState } from '../def';
import { curve } from '../motion';
import { hitShake, rampBetween } from '../track';
import { driftSmoke, ember } from './kit';
import { eruption, magmaSmoke, moltenArm, moltenFist, stoneArm, stoneFist } from './magmaarms';
import { head, jaw, leg, pelvis, torso, VENT_LEFT, VENT_RIGHT } from './magmabody';
import { MOLTEN, magmaQuarry } from './magmastone';

/** A giant of cooled basalt: one fist is stone, the other still lava. */

type Limb = 'kolSol' | 'onKolSol' | 'kolSag' | 'onKolSag' | 'bacakSol' | 'bacakSolAlt' | 'bacakSag' | 'bacakSagAlt';
type Vapour = 'dumanSol1' | 'dumanSol2' | 'dumanSag1' | 'dumanSag2';
type Giant = BoneMap<'kok' | 'kalca' | 'govde' | 'kafa' | 'cene' | 'damla' | 'patlama' | Limb | Vapour>;

/**
 * Height from knee to hip, used for the skeleton as well as for how far the hips sink when the
 * thighs tilt; the two have to stay equal for the feet to hold their place.
 */
const THIGH = 0.44;

/** The stone fist comes down. */
const SMASH = {
  raise: curve([0, 0], [0.38, 1, 'yavas'], [0.5, 1.04], [0.611, 0, 'hizli'], [1, 0]),
  strike: curve([0, 0], [0.5, 0], [0.611, 1, 'hizli'], [0.8, 0.96], [1, 0]),
};

/** The molten fist goes into the ground, which bursts open ahead. */
const ERUPT = {
  raise: curve([0, 0], [0.36, 1, 'yavas'], [0.45, 1.04], [0.56, 0, 'hizli'], [1, 0]),
  strike: curve([0, 0], [0.45, 0], [0.56, 1, 'hizli'], [0.82, 1], [1, 0]),
  burst: curve([0, 0], [0.6, 0], [0.632, 1.15, 'hizli'], [0.7, 0.95], [0.8, 0.8], [0.93, 0, 'hizli'], [1, 0]),
};

/** Onto its knees, then forward. */
const FALL = {
  kneel: curve([0, 0], [0.5, 1, 'hizli'], [0.62, 0.95], [0.76, 1], [1, 1]),
  slump: curve([0, 0], [0.22, 0], [0.72, 1, 'hizli'], [0.84, 0.95], [1, 1]),
};

function poseIdle(bones: Giant, { t, walk, phase, alert }: Readonly<PoseState>): void {
  const { govde, kafa, cene, kolSol, kolSag, onKolSol, onKolSag } = bones;
  const breath = Math.sin(0.9 * t);
  const step = Math.sin(phase);
  govde.position.y += 0.025 * breath;
  govde.rotation.x = 0.02 * breath + 0.07 * walk;
  // Looking around fades out with alertness and with walking, so the head faces forward at full
  // alert or full walk.
  kafa.rotation.set(0.1 * alert, 0.32 * Math.sin(0.4 * t) * (1 - alert) * (1 - walk), 0);
  // The sine counts only above 0.6, so the mouth opens now and then, to 0.23 at most, and
  // alertness adds up to 0.3.
  cene.rotation.x = 0.03 + 0.5 * Math.max(0, Math.sin(0.7 * t + 1) - 0.6) + 0.3 * alert;
  kolSol.rotation.set(-0.26 * walk * step, 0, 0.03 + 0.03 * breath);
  kolSag.rotation.set(0.34 * walk * step, 0, -0.03 - 0.03 * breath);
  onKolSol.rotation.x = -0.05 + 0.2 * walk * step - 0.25 * alert;
  onKolSag.rotation.x = -0.06 - 0.25 * walk * Math.max(0, -step) - 0.35 * alert;
}

/** A drop swells on the molten fist, falls and is gone. */
function dropLava(damla: Bone, t: number): void {
  const c = (0.8 * t) % 1;
  // Hangs still for the first 0.35 of the round while it grows to full size, then falls faster and
  // faster. At 0.92 it has dropped about 0.16 and is shrunk out of sight until the next round.
  damla.position.y -= 0.5 * Math.max(0, c - 0.35) ** 2;
  damla.scale.setScalar(c > 0.92 ? 0.001 : Math.min(1, 0.2 + (0.8 * c) / 0.35));
}

/** Both attacks return how deep they crouch. */
function slamMolten(bones: Giant, x: number): number {
  const { kok, govde, kafa, cene, kolSol, kolSag, onKolSag, patlama } = bones;
  // Raise and strike cross over at x 0.56. Of the 2.1 seconds of this attack that is 1.176, the
  // hitAt given below, so the curve and that number must be changed together.
  const u = ERUPT.raise(x);
  const v = ERUPT.strike(x);
  govde.rotation.set(-0.25 * u + 0.78 * v, -0.5 * u + 0.62 * v, 0);
  kolSag.rotation.set(-2.7 * u - 1.42 * v, 0, -0.25 * u);
  onKolSag.rotation.x = -0.6 * u - 0.1 * v;
  kolSol.rotation.set(0.3 * u + 0.5 * v, 0, 0.2 * u + 0.3 * v);
  kafa.rotation.set(-0.25 * u + 0.1 * v, 0.3 * u - 0.3 * v, 0);
  cene.rotation.x = 0.1 + 0.3 * u + 0.5 * v;
  const burst = ERUPT.burst(x);
  // Below this the burst keeps the tiny scale that pose gave it before calling here. Above it, the
  // height follows the curve while the width grows from 0.55 to 1 between x 0.6 and 0.66.
  if (burst > 0.002) {
    const width = 0.55 + 0.45 * rampBetween(x, 0.6, 0.66);
    patlama.scale.set(width, burst, width);
  }
  // Shakes the whole body from the blow on; the first ramp brings the tremor in and the second
  // fades it out by x 0.8.
  kok.position.y += 0.02 * Math.sin(70 * x) * rampBetween(x, 0.56, 0.6) * (1 - rampBetween(x, 0.7, 0.8));
  return 0.7 * v;
}

function smashStone(bones: Giant, x: number): number {
  const { kok, govde, kafa, cene, kolSol, onKolSol, kolSag } = bones;
  const u = SMASH.raise(x);
  const v = SMASH.strike(x);
  // The arm swings overhead to about -3.07 at x 0.5, where raise is 1.04, and ends at -1.26 at x
  // 0.611, where only strike is left. With a duration of 1.7 seconds that is the hitAt of 1.039.
  kolSol.rotation.set(-2.95 * u - 1.26 * v, 0, 0.12 * u);
  onKolSol.rotation.x = -0.45 * u + 0.42 * v;
  govde.rotation.set(-0.3 * u + 0.6 * v, 0.3 * u - 0.25 * v, 0);
  kolSag.rotation.set(0.35 * u + 0.4 * v, 0, -0.3 * u - 0.2 * v);
  kafa.rotation.set(-0.3 * u + 0.15 * v, -0.2 * u, 0);
  cene.rotation.x = 0.05 + 0.5 * u;
  kok.position.y += 0.025 * Math.sin(70 * x) * rampBetween(x, 0.61, 0.64) * (1 - rampBetween(x, 0.72, 0.82));
  return 0.4 * v;
}

/**
 * Replaces the rotations of the upper body, so whatever an attack or a hit had set there is lost
 * once death begins. The slump starts at 0.22, when the knees are already giving way, and the
 * returned crouch takes the place of the attack's.
 */
function fall(bones: Giant, dead: number): number {
  const { govde, kafa, cene, kolSol, onKolSol, kolSag, onKolSag, damla } = bones;
  const g = FALL.slump(dead);
  govde.position.y -= 0.3 * g;
  govde.rotation.set(0.5 * g, -0.18 * g, 0.08 * g);
  kolSol.rotation.set(-0.75 * g, 0, 0.8 * g);
  onKolSol.rotation.x = -0.5 * g;
  kolSag.rotation.set(-0.6 * g, 0, -0.75 * g);
  onKolSag.rotation.x = -0.4 * g;
  kafa.rotation.set(0.7 * g, 0, 0.2 * g);
  cene.rotation.x = 0.5 * g;
  // Has to come after dropLava, which sets the scale of the drop in the same pose.
  damla.scale.setScalar(0.001);
  return 1.4 * FALL.kneel(dead);
}

function bendLeg(thigh: Bone, shin: Bone, swing: number, crouch: number, lift: number): void {
  const bend = swing - crouch - 0.2 * lift;
  thigh.rotation.x = bend;
  // Undoes the tilt of the thigh, so the lower leg stays upright below it and only a lifted foot
  // tips, by 0.25 at full lift.
  shin.rotation.x = -bend + 0.25 * lift;
  thigh.position.y += 0.2 * lift;
}

export const magmaDevi = defineCreature({
  name: 'Magma Devi',
  tier: 'seçkin',
  desc: 'Soğumuş bazalttan bir dev. Sol yumruğu taş, sağ yumruğu hâlâ lav; yere vurunca önünde toprak patlar.',
  color: MOLTEN,
  edge: 0xff9a30,
  radius: 1.4,
  height: 3.2,
  hp: 2600,
  speed: 1.6,
  stride: 6.8,
  dissolveScale: 2.2,
  attacks: [
    { name: 'Taş Yumruk', duration: 1.7, hitAt: 1.039, range: 3, damage: 60, area: 1.4 },
    { name: 'Magma Patlaması', duration: 2.1, hitAt: 1.176, range: 3.6, damage: 90, area: 2 },
  ],
  death: 2.1,
  // Runs at the same speed as the breath in the idle pose, so the glow swells as the chest rises.
  glowPulse: ({ t, alert }) => 1 + 0.14 * Math.sin(0.9 * t) + 0.15 * alert,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['kalca', 'kok', [0, 1.06, 0]],
    ['govde', 'kalca', [0, 1.36, 0]],
    ['kafa', 'govde', [0, 2.6, 0.24]],
    ['cene', 'kafa', [0, 2.55, 0.38]],
    ['kolSol', 'govde', [1.04, 2.48, 0]],
    ['onKolSol', 'kolSol', [1.4, 1.56, 0.06]],
    ['kolSag', 'govde', [-1.02, 2.46, 0]],
    ['onKolSag', 'kolSag', [-1.38, 1.56, 0.06]],
    ['damla', 'onKolSag', [-1.38, 0.2, 0.3]],
    ['bacakSol', 'kalca', [0.46, 0.62 + THIGH, 0]],
    ['bacakSolAlt', 'bacakSol', [0.5, 0.62, 0.04]],
    ['bacakSag', 'kalca', [-0.46, 0.62 + THIGH, 0]],
    ['bacakSagAlt', 'bacakSag', [-0.5, 0.62, 0.04]],
    ['dumanSol1', 'govde', VENT_LEFT],
    ['dumanSol2', 'govde', VENT_LEFT],
    ['dumanSag1', 'govde', VENT_RIGHT],
    ['dumanSag2', 'govde', VENT_RIGHT],
    ['patlama', 'kok', [0, 0, 2]],
  ],
  // Parts are given in model coordinates and each group name must be a bone from the list above.
  // The drop is centred exactly on its bone, so scaling that bone makes it swell in place.
  build() {
    const quarry = magmaQuarry();
    return [
      mirrored((s) => leg(s, quarry)),
      boneGroup('kalca', pelvis(quarry)),
      boneGroup('govde', torso(quarry)),
      boneGroup('kafa', head(quarry)),
      boneGroup('cene', jaw(quarry)),
      boneGroup('kolSol', stoneArm(quarry)),
      boneGroup('onKolSol', stoneFist(quarry)),
      boneGroup('kolSag', moltenArm(quarry)),
      boneGroup('onKolSag', moltenFist(quarry)),
      boneGroup('damla', ember([-1.38, 0.2, 0.3], 0.06, MOLTEN, { scale: [0.8, 1.4, 0.8] })),
      boneGroup('dumanSol1', magmaSmoke(VENT_LEFT, 1)),
      boneGroup('dumanSol2', magmaSmoke(VENT_LEFT, 0.8)),
      boneGroup('dumanSag1', magmaSmoke(VENT_RIGHT, 0.8)),
      boneGroup('dumanSag2', magmaSmoke(VENT_RIGHT, 0.65)),
      boneGroup('patlama', eruption()),
    ];
  },
  pose(bones, state) {
    const { t, walk, phase, atk, atkKind, hit, dead } = state;
    const { kok, kalca, govde, kafa, kolSol, kolSag } = bones;
    poseIdle(bones, state);
    // The two puffs of a vent start half a round apart, so one is rising while the other fades.
    driftSmoke(bones.dumanSol1, [0, 0.75, 0.42], 0.08, 0.18, t, dead);
    driftSmoke(bones.dumanSol2, [0.5, 0.75, 0.42], 0.08, 0.18, t, dead);
    driftSmoke(bones.dumanSag1, [0.3, 0.6, 0.5], 0.08, 0.18, t, dead);
    driftSmoke(bones.dumanSag2, [0.8, 0.6, 0.5], 0.08, 0.18, t, dead);
    dropLava(bones.damla, t);
    // Hides the burst by default; only the molten attack enlarges it again.
    bones.patlama.scale.setScalar(0.001);
    const swing = 0.55 * walk * Math.sin(phase);
    kalca.rotation.set(0, 0.1 * walk * Math.sin(phase), 0.04 * walk * Math.sin(phase));
    // A thigh tilted by the swing reaches less far down, so the body sinks by the difference:
    // about 0.065 at the largest swing of 0.55.
    kok.position.y -= THIGH * (1 - Math.cos(swing));
    govde.position.y += 0.05 * walk * Math.abs(Math.cos(phase));
    let crouch = atk > 0 ? (atkKind === 1 ? slamMolten : smashStone)(bones, atk) : 0;
    if (hit > 0) {
      govde.rotation.x -= 0.12 * hit;
      kafa.rotation.z += 0.25 * hitShake(hit, 14);
      kolSol.rotation.z += 0.1 * hit;
      kolSag.rotation.z -= 0.1 * hit;
    }
    // Comes after the hit so that its rotations win, and before the legs because they need the
    // final crouch.
    if (dead > 0) crouch = fall(bones, dead);
    bendLeg(bones.bacakSol, bones.bacakSolAlt, swing, crouch, walk * Math.max(0, -Math.cos(phase)));
    bendLeg(bones.bacakSag, bones.bacakSagAlt, -swing, crouch, walk * Math.max(0, Math.cos(phase)));
    // Crouching tilts the thighs forward, which would raise the knees and push them ahead. Moving
    // the hips down and back by the same amounts keeps the feet in place: a crouch of 0.7 lowers
    // them by about 0.10 and shifts them back by 0.28.
    kalca.position.y -= THIGH * (1 - Math.cos(crouch));
    kalca.position.z -= THIGH * Math.sin(crouch);
  },
});
