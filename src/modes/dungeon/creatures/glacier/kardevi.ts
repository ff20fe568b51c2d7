/*
 * Defines the snow giant: its stats, its skeleton, two attacks and the pose for a given moment.
 * Curve tables keyed by progress from 0 to 1 hold the timing, and the pose layers idle, walk,
 * attack, hit and death in that order, later layers adding to or replacing earlier ones. Offsets
 * are added to bone positions, so those bones must be back at rest whenever the pose is worked out
 * anew.
 */
import { type BoneMap, defineCreature } from '../def';
import { curve, type Side } from '../motion';
import { hitShake } from '../track';
import { giantParts } from './kardevibody';
import { elbow, FUR, hip, knee, onClub, shoulder } from './kardevilimbs';

/** The snow giant strikes with an uprooted pine, or leaps and brings both arms down. */

const LEAP = {
  raise: curve([0, 0], [0.26, 0], [0.42, 1, 'yavas'], [0.52, 1], [0.6, 0, 'hizli'], [1, 0]),
  blow: curve([0, 0], [0.52, 0], [0.6, 1, 'hizli'], [0.8, 0.92], [1, 0]),
  crouch: curve([0, 0], [0.26, 0.9], [0.4, 0], [0.54, 0.1], [0.6, 1, 'hizli'], [0.8, 0.9], [1, 0]),
  height: curve([0, 0], [0.28, 0], [0.44, 0.8, 'yavas'], [0.52, 0.72], [0.6, 0, 'hizli'], [1, 0]),
  ahead: curve([0, 0], [0.28, 0], [0.6, 0.5], [0.8, 0.5], [1, 0]),
  pitch: curve([0, 0.07], [0.26, 0.3], [0.44, -0.3], [0.52, -0.32], [0.6, 0.86, 'hizli'], [0.8, 0.8], [1, 0.07]),
};

/**
 * The blow lands at 0.56, which is also hitAt over duration for the first attack, 0.896 / 1.6, so
 * change them together. Curves that replace a resting angle start and end on it, such as 0.42 for
 * the club, to avoid a jump at either end.
 */
const SMASH = {
  arm: curve([0, 0], [0.38, -2.3, 'yavas'], [0.46, -2.36], [0.56, -0.86, 'hizli'], [0.76, -0.8], [1, 0]),
  elbow: curve([0, -0.1], [0.38, -0.45], [0.56, 0.05], [1, -0.1]),
  club: curve([0, 0.42], [0.38, 1.5], [0.46, 1.46], [0.56, 2.22, 'hizli'], [0.76, 2.16], [1, 0.42]),
  clubLean: curve([0, 0.26], [0.36, 0], [0.78, 0], [1, 0.26]),
  pitch: curve([0, 0.07], [0.38, -0.26], [0.46, -0.3], [0.56, 0.52, 'hizli'], [0.76, 0.46], [1, 0.07]),
  yaw: curve([0, 0], [0.38, -0.32], [0.56, 0.36, 'hizli'], [0.76, 0.3], [1, 0]),
  other: curve([0, 0], [0.38, -0.5], [0.56, 0.6], [1, 0]),
  otherOut: curve([0, 0.07], [0.38, 0.7], [0.56, 0.35], [1, 0.07]),
  otherElbow: curve([0, -0.1], [0.38, -0.6], [0.56, -0.2], [1, -0.1]),
  head: curve([0, -0.05], [0.38, -0.3], [0.56, 0.2], [1, -0.05]),
  jaw: curve([0, 0.03], [0.36, 0.65], [0.56, 0.4], [1, 0.03]),
  crouch: curve([0, 0], [0.38, 0.1], [0.56, 0.7, 'hizli'], [0.76, 0.6], [1, 0]),
  step: curve([0, 0], [0.38, 0.15], [0.56, -0.3], [0.76, -0.3], [1, 0]),
  ahead: curve([0, 0], [0.38, -0.15], [0.56, 0.4, 'hizli'], [0.78, 0.36], [1, 0]),
};

const FALL = {
  sag: curve([0, 0], [0.34, 1, 'hizli'], [1, 1]),
  topple: curve([0, 0], [0.26, 0], [0.7, 1, 'hizli'], [0.8, 0.95], [0.9, 1], [1, 1]),
};

type LegBones = BoneMap<'kalca' | `bacak${Side}` | `bacak${Side}Alt`>;

/** The hip sinks and the knees bend, so the feet stay where they are. */
function crouch({ kalca, bacakSol, bacakSag, bacakSolAlt, bacakSagAlt }: LegBones, depth: number): void {
  kalca.position.y -= 0.2 * depth;
  // These add to angles already set, so stride has to run first. Thigh -0.8 and shin +1.1 push the
  // knee forward and leave the shin tilted by 0.3.
  bacakSol.rotation.x -= 0.8 * depth;
  bacakSag.rotation.x -= 0.8 * depth;
  bacakSolAlt.rotation.x += 1.1 * depth;
  bacakSagAlt.rotation.x += 1.1 * depth;
}

/**
 * Sets the angles outright, wiping earlier ones. A knee bends only while its own leg travels
 * forward: at phase π both thighs hang straight, the left shin is folded by 0.65 * walk and the
 * right one is straight.
 */
function stride({ kalca, bacakSol, bacakSag, bacakSolAlt, bacakSagAlt }: LegBones, walk: number, phase: number): void {
  const swing = walk * Math.sin(phase);
  bacakSol.rotation.x = 0.5 * swing;
  bacakSag.rotation.x = -0.5 * swing;
  bacakSolAlt.rotation.x = 0.65 * walk * Math.max(0, -Math.cos(phase));
  bacakSagAlt.rotation.x = 0.65 * walk * Math.max(0, Math.cos(phase));
  kalca.rotation.set(0, 0.12 * swing, 0.06 * swing);
}

/**
 * Bone points are in model space, not relative to the parent: hip and knee give the same
 * coordinates that the leg meshes use. Each parent is listed ahead of its children.
 */
export const karAdami = defineCreature({
  name: 'Kar Devi',
  tier: 'seçkin',
  desc: 'Buzulun kambur devi. Köküyle söktüğü karlı çamı sopa yapar, boynunda yendiklerinin dişlerini taşır.',
  color: FUR,
  edge: 0xb4e2ff,
  radius: 1.4,
  height: 3.5,
  hp: 560,
  speed: 1.7,
  stride: 2.3,
  dissolveScale: 1.6,
  attacks: [
    { name: 'Çam Sopası', duration: 1.6, hitAt: 0.896, range: 3.2, damage: 34, area: 1.4 },
    { name: 'Çığ Sıçrayışı', duration: 1.9, hitAt: 1.14, range: 3.2, damage: 46, area: 3.4 },
  ],
  death: 1.9,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['kalca', 'kok', [0, 1.3, 0]],
    ['bacakSol', 'kalca', hip(1)],
    ['bacakSolAlt', 'bacakSol', knee(1)],
    ['bacakSag', 'kalca', hip(-1)],
    ['bacakSagAlt', 'bacakSag', knee(-1)],
    ['govde', 'kalca', [0, 1.5, 0]],
    ['kafa', 'govde', [0, 2.56, 0.3]],
    ['cene', 'kafa', [0, 2.5, 0.68]],
    ['kolSol', 'govde', shoulder(1)],
    ['onKolSol', 'kolSol', elbow(1)],
    ['kolSag', 'govde', shoulder(-1)],
    ['onKolSag', 'kolSag', elbow(-1)],
    ['sopa', 'onKolSag', onClub(0.95)],
  ],
  build: giantParts,
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, kafa, cene, kolSol, kolSag, onKolSol, onKolSag, sopa, bacakSol, bacakSag } = bones;
    const breath = Math.sin(1.05 * t);
    const swing = walk * Math.sin(phase);
    govde.position.y += 0.022 * breath;
    govde.scale.set(1 + 0.012 * breath, 1, 1 + 0.02 * breath);
    govde.rotation.set(0.07 + 0.018 * breath + 0.07 * walk + 0.06 * alert, 0, -0.05 * swing);
    kafa.rotation.set(
      -0.05 + 0.12 * alert - 0.02 * breath,
      0.4 * Math.sin(0.45 * t) * (1 - alert) * (1 - walk),
      0.04 * Math.sin(0.7 * t),
    );
    // It carries its head low in front of its shoulders.
    kafa.position.z += 0.1;
    kafa.position.y += 0.05;
    cene.rotation.x = 0.03 + 0.07 * Math.max(0, Math.sin(1.05 * t + 2.2)) + 0.32 * alert;
    kolSol.rotation.set(-0.4 * swing, 0, 0.07 + 0.03 * breath + 0.2 * alert);
    kolSag.rotation.set(0.2 * swing - 0.2 * alert, 0, -0.07 - 0.03 * breath);
    // The free elbow folds further only as that arm swings forward, which is when swing is
    // positive.
    onKolSol.rotation.x = -0.1 - 0.3 * Math.max(0, swing) - 0.25 * alert;
    onKolSag.rotation.x = -0.1 - 0.3 * alert;
    sopa.rotation.set(
      0.42 + 0.035 * Math.sin(0.8 * t) - 0.1 * swing + 0.25 * alert,
      0,
      0.26 + 0.03 * Math.sin(0.6 * t + 1),
    );
    stride(bones, walk, phase);
    kok.position.y += 0.08 * Math.abs(swing);
    if (atk > 0 && atkKind === 1) {
      // Between 0.52 and 0.6 raise drops to 0 while blow climbs to 1, which carries the arms from
      // up high to the front. Landing, blow and full crouch meet at 0.6, the same moment as hitAt:
      // 1.14 / 1.9.
      const raise = LEAP.raise(atk);
      const blow = LEAP.blow(atk);
      crouch(bones, LEAP.crouch(atk));
      kok.position.y += LEAP.height(atk);
      kok.position.z += LEAP.ahead(atk);
      govde.rotation.x = LEAP.pitch(atk);
      const swung = -0.3 * raise - 0.92 * blow;
      kolSol.rotation.set(swung, 0, 0.07 + 2.3 * raise + 0.12 * blow);
      kolSag.rotation.set(swung, 0, -0.07 - 2.1 * raise - 0.12 * blow);
      onKolSol.rotation.x = -0.1 - 0.5 * raise;
      onKolSag.rotation.x = -0.1 - 0.3 * raise;
      sopa.rotation.set(0.42 - 0.2 * raise + 0.1 * blow, 0, 0.26 - 0.2 * raise);
      kafa.rotation.set(-0.35 * raise + 0.25 * blow, 0, 0);
      cene.rotation.x = 0.05 + 0.6 * raise + 0.3 * blow;
    } else if (atk > 0) {
      kolSag.rotation.set(SMASH.arm(atk), 0, -0.07);
      onKolSag.rotation.x = SMASH.elbow(atk);
      // Body pitch, arm, elbow and club turn about the same axis and add up. At 0.56 that is 0.52
      // - 0.86 + 0.05 + 2.22 = 1.93, past the 1.57 of level, so the tip points down in front.
      sopa.rotation.set(SMASH.club(atk), 0, SMASH.clubLean(atk));
      govde.rotation.x = SMASH.pitch(atk);
      govde.rotation.y = SMASH.yaw(atk);
      kolSol.rotation.set(SMASH.other(atk), 0, SMASH.otherOut(atk));
      onKolSol.rotation.x = SMASH.otherElbow(atk);
      kafa.rotation.set(SMASH.head(atk), 0, 0);
      cene.rotation.x = SMASH.jaw(atk);
      crouch(bones, SMASH.crouch(atk));
      // Added after crouch, so the left leg reaches forward on top of its bend.
      bacakSol.rotation.x += SMASH.step(atk);
      kok.position.z += SMASH.ahead(atk);
    }
    if (hit > 0) {
      govde.rotation.x -= 0.14 * hit;
      kafa.rotation.z += 0.25 * hitShake(hit, 14);
      kolSol.rotation.z += 0.15 * hit;
      kolSag.rotation.z -= 0.1 * hit;
      cene.rotation.x += 0.4 * hit;
    }
    if (dead > 0) {
      const sag = FALL.sag(dead);
      const fallen = FALL.topple(dead);
      // The squat fades as the topple takes over, so it is gone once the body lies flat.
      crouch(bones, sag * (1 - fallen));
      govde.rotation.set(0.07 + 0.25 * sag - 0.22 * fallen, 0, 0);
      // Positive x tips it onto its front, because the face looks along +z. The root pivots at
      // ground level, so the lift below makes room for the thickness of the body.
      kok.rotation.x = 1.45 * fallen;
      kok.position.y += 0.6 * fallen;
      kok.position.z -= 0.9 * fallen;
      kafa.rotation.set(-0.55 * fallen + 0.2 * sag, 0.5 * fallen, 0);
      cene.rotation.x = 0.05 + 0.4 * sag;
      kolSol.rotation.set(-1.3 * fallen, 0, 0.1 + 0.5 * fallen);
      onKolSol.rotation.x = -0.1 - 0.5 * fallen;
      kolSag.rotation.set(-0.5 * fallen, 0, -0.1 - 0.5 * fallen);
      onKolSag.rotation.x = -0.1 - 0.3 * fallen;
      sopa.rotation.set(0.42 - 0.55 * fallen, 0, 0.26 + 0.5 * fallen);
      bacakSol.rotation.x += 0.1 * fallen;
      bacakSag.rotation.x -= 0.15 * fallen;
      bones.bacakSolAlt.rotation.x += 0.5 * fallen;
      bones.bacakSagAlt.rotation.x += 0.25 * fallen;
    }
  },
});
