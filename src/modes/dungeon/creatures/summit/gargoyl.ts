/*
 * Defines one dungeon creature: its numbers, skeleton, glow and the pose it takes at each moment.
 * The pose is built in layers: breathing and walking, then one of two attacks, then a flinch, then
 * death, each replacing or adding to what came before. Wing and leg angles wait in local variables
 * through these layers and reach the bones at the end, where the root is also moved to suit the
 * feet. Root position is changed by increments, so it has to be at rest before each pose.
 */
import { defineCreature } from '../def';
import { curve, SIDES } from '../motion';
import { hitShake } from '../track';
import { ankle, elbow, gargoyleBody, hip, knee, shoulder, TAIL, wingJoint, wingRoot } from './gargoylbody';
import { FROST_EDGE, groundLift, type LegAngles, type LegSegment } from './kit';

/** A battlement's gargoyle that ice has woken. It claws, or leaps and comes down like the stone it is. */

const PLUNGE = {
  crouch: curve([0, 0], [0.22, 1, 'yavas'], [0.3, 0.2, 'hizli'], [0.62, 0], [0.7, 1, 'hizli'], [0.84, 0.8], [1, 0]),
  height: curve([0, 0], [0.26, 0], [0.4, 1, 'yavas'], [0.58, 1.1], [0.68, 0, 'hizli'], [1, 0]),
  beat: curve(
    [0, 0],
    [0.2, 1],
    [0.3, -0.6, 'hizli'],
    [0.4, 0.9],
    [0.5, -0.5, 'hizli'],
    [0.6, 1],
    [0.68, 0.2, 'hizli'],
    [0.85, 0.3],
    [1, 0],
  ),
  claws: curve([0, 0], [0.4, 0], [0.58, 1, 'yavas'], [0.68, -0.4, 'hizli'], [0.84, -0.35], [1, 0]),
  ahead: curve([0, 0], [0.3, 0], [0.68, 1.4], [1, 1.4]),
  back: curve([0, 0], [0.84, 0], [1, 1]),
};

/**
 * Right claw first, then left: `right` is full at 0.52, just as `wind` runs out, and `left` is
 * full at 0.66 while `right` is already sinking. All three end at 0, so their offsets fade out
 * with the attack.
 */
const SWIPE = {
  wind: curve([0, 0], [0.34, 1, 'yavas'], [0.42, 1.05], [0.52, 0, 'hizli'], [1, 0]),
  right: curve([0, 0], [0.42, 0], [0.52, 1, 'hizli'], [0.62, 1.05], [1, 0]),
  left: curve([0, 0], [0.56, 0], [0.66, 1, 'hizli'], [0.76, 1], [1, 0]),
};

/**
 * The knees give way first, by 0.3, and the topple starts at 0.32. Its dip to 0.95 at 0.8 is a
 * small rebound, and both curves end at 1 so that the body stays down.
 */
const FALL = {
  sag: curve([0, 0], [0.3, 1, 'hizli'], [1, 1]),
  topple: curve([0, 0], [0.32, 0], [0.74, 1, 'hizli'], [0.8, 0.95], [0.88, 1], [1, 1]),
};

/**
 * Steps from hip to knee to ankle to sole, copied by number from the joints of the body: knee
 * minus hip is 0.95 - 1.45 = -0.5 down and 0.3 + 0.1 = 0.4 forward. Move a leg joint there and
 * these must follow, or the feet will float or sink.
 */
const LEG: readonly LegSegment[] = [
  [-0.5, 0.4],
  [-0.57, -0.42],
  [-0.34, 0.44],
];

/**
 * The order of the attacks counts, since `atkKind` 1 plays the plunge. Each `hitAt` has to agree
 * with its curves: 0.73 / 1.4 is 0.52, where `SWIPE.right` is full, and 1.5 / 2.2 is 0.68, where
 * `PLUNGE.height` is back at 0.
 */
export const kiragiGargoyli = defineCreature({
  name: 'Kırağı Gargoyli',
  tier: 'seçkin',
  desc: 'Şatonun burcundan kopmuş, buzla dirilmiş bir gargoyl. Pençeler, sonra göğe sıçrayıp taş gibi düşer.',
  color: 0x676c86,
  edge: FROST_EDGE,
  radius: 1.3,
  height: 3.4,
  hp: 560,
  speed: 2.5,
  stride: 2.4,
  dissolveScale: 1.6,
  attacks: [
    { name: 'Kırağı Pençe', duration: 1.4, hitAt: 0.73, range: 2.8, damage: 30, area: 2.6 },
    { name: 'Taş Düşüş', duration: 2.2, hitAt: 1.5, range: 4.5, damage: 40, area: 3.5 },
  ],
  death: 1.7,
  glowPulse({ t, alert, atk, atkKind, dead }) {
    let glow = 1 + 0.18 * Math.sin(1.4 * t) + 0.3 * alert;
    if (atk > 0) {
      // Distance from the moment of impact. The flare climbs within 0.05 before it and fades over
      // 0.22 after it: a plunge at 0.79 has d = 0.11, so the flare is 0.5 and the glow gains 0.3 +
      // 0.75.
      const d = atk - (atkKind === 1 ? 0.68 : 0.52);
      const flare = Math.max(0, d < 0 ? 1 + d / 0.05 : 1 - d / 0.22);
      glow += 0.3 + (atkKind === 1 ? 1.5 : 0.8) * flare;
    }
    // One last flare.
    if (dead > 0) glow += 1.2 * Math.sin(Math.min(1, 1.4 * dead) * Math.PI);
    return glow;
  },
  bones: [
    ['kok', null, [0, 0, 0]],
    ['kalca', 'kok', [0, 1.45, -0.1]],
    ['govde', 'kalca', [0, 1.6, -0.05]],
    ['kafa', 'govde', [0, 2.45, 0.52]],
    ['cene', 'kafa', [0, 2.42, 0.72]],
    ['kolSol', 'govde', shoulder(1)],
    ['onKolSol', 'kolSol', elbow(1)],
    ['kolSag', 'govde', shoulder(-1)],
    ['onKolSag', 'kolSag', elbow(-1)],
    ['kanatSol', 'govde', wingRoot(1)],
    ['kanatSolUc', 'kanatSol', wingJoint(1)],
    ['kanatSag', 'govde', wingRoot(-1)],
    ['kanatSagUc', 'kanatSag', wingJoint(-1)],
    ['kuyruk1', 'kalca', TAIL[0]],
    ['kuyruk2', 'kuyruk1', TAIL[1]],
    ['kuyruk3', 'kuyruk2', TAIL[2]],
    ['bacakSol', 'kalca', hip(1)],
    ['bacakSolAlt', 'bacakSol', knee(1)],
    ['ayakSol', 'bacakSolAlt', ankle(1)],
    ['bacakSag', 'kalca', hip(-1)],
    ['bacakSagAlt', 'bacakSag', knee(-1)],
    ['ayakSag', 'bacakSagAlt', ankle(-1)],
  ],
  build: gargoyleBody,
  pose(bones, { t, walk: w, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, kalca, govde, kafa, cene, kolSol, kolSag, onKolSol, onKolSag, kuyruk1, kuyruk2 } = bones;
    const breath = Math.sin(1.4 * t);
    // Scaled by the walk weight, so the sway, arm swing and stride built on it vanish when the
    // creature stands still.
    const step = w * Math.sin(phase);
    govde.rotation.set(0.04 + 0.02 * breath + 0.08 * w + 0.05 * alert, -0.15 * step, 0.06 * step);
    govde.scale.set(1 + 0.015 * breath, 1, 1 + 0.02 * breath);
    // Looks about only while idle: either walking or being alert fades this to 0.
    const look = 0.4 * Math.sin(0.5 * t) * (1 - w) * (1 - alert);
    kafa.rotation.set(-0.06 + 0.03 * breath - 0.12 * alert, look, 0.06 * Math.sin(0.8 * t));
    cene.rotation.x = 0.06 + 0.08 * Math.max(0, Math.sin(1.4 * t + 2)) + 0.3 * alert;
    // Wing angles for both sides at once; the signs are mirrored when they are written to the
    // bones.
    let roll = 0.04 * Math.sin(1.4 * t + 0.6) + 0.18 * alert;
    let yaw = -0.12 * w + 0.5 * roll;
    let fold = -0.18 * w + 0.03 * breath;
    kolSol.rotation.set(-0.35 * step + 0.02 * breath, 0, 0.06);
    kolSag.rotation.set(0.35 * step + 0.02 * breath, 0, -0.06);
    onKolSol.rotation.x = -0.1 - 0.3 * Math.max(0, step) - 0.3 * alert;
    onKolSag.rotation.x = -0.1 - 0.3 * Math.max(0, -step) - 0.3 * alert;
    // A wave that runs down the tail.
    const wave = (k: number): number => Math.sin(1.1 * t - k);
    // The lag grows from bone to bone (0, 0.8, 1.6 for the lift), which is what makes the wave
    // travel.
    kuyruk1.rotation.set(0.05 + 0.04 * wave(0), 0.15 * wave(0.3) + 0.15 * step, 0);
    kuyruk2.rotation.set(-0.05 + 0.06 * wave(0.8), 0.2 * wave(1), 0);
    bones.kuyruk3.rotation.set(-0.1 + 0.08 * wave(1.6), 0.25 * wave(1.8), 0);
    // A negative thigh angle swings the leg forward. The shin folds while the thigh is moving
    // forward and stays straight while it pushes back; at phase π the left knee is bent by the
    // full 0.55 and the right by 0.
    let left: LegAngles = [0.4 * step, 0.55 * w * Math.max(0, -Math.cos(phase))];
    let right: LegAngles = [-0.4 * step, 0.55 * w * Math.max(0, Math.cos(phase))];
    kalca.rotation.set(0, 0.12 * step, -0.06 * step);
    kok.position.x += 0.05 * step;
    let fallen = 0;

    if (atk > 0 && atkKind === 1) {
      const crouch = PLUNGE.crouch(atk);
      const height = PLUNGE.height(atk);
      const beat = PLUNGE.beat(atk);
      const claws = PLUNGE.claws(atk);
      const raised = Math.max(0, claws);
      // Because the lowest foot is levelled afterwards, this is the clearance under that foot,
      // 1.65 at the curve's key of 1.1, however far the legs are drawn up.
      kok.position.y += 1.5 * height;
      // Carries it 1.4 ahead by the landing, then back to 0 by the end, so the root does not snap
      // when the attack is over.
      kok.position.z += PLUNGE.ahead(atk) * (1 - PLUNGE.back(atk));
      roll = 0.8 * beat;
      yaw = -0.1 + 0.3 * Math.abs(beat);
      fold = 0.25 * beat;
      govde.rotation.x = 0.04 - 0.3 * claws + 0.35 * crouch;
      const reach = -1.4 * raised - 0.4 * crouch - 0.8 * Math.max(0, -claws);
      kolSol.rotation.set(reach, 0, 0.3 * raised);
      kolSag.rotation.set(reach, 0, -0.3 * raised);
      onKolSol.rotation.x = onKolSag.rotation.x = -0.1 - raised;
      kafa.rotation.x = -0.25 * height + 0.2 * crouch;
      cene.rotation.x = 0.1 + 0.5 * height + 0.4 * crouch;
      // Draws the legs up in the air alone: on the ground `height` is 0, and there the crouch
      // bends them instead.
      const drawn = height * (1 - crouch);
      left = [-0.9 * crouch - 0.5 * drawn, 0.9 * crouch + 0.9 * drawn];
      right = [-0.9 * crouch - 0.6 * drawn, 0.9 * crouch + drawn];
      kuyruk1.rotation.x -= 0.4 * height;
    } else if (atk > 0) {
      const wind = SWIPE.wind(atk);
      const first = SWIPE.right(atk);
      const second = SWIPE.left(atk);
      govde.rotation.x += -0.12 * wind + 0.25 * first;
      govde.rotation.y = -0.6 * wind + 0.55 * first - 0.3 * second;
      kolSag.rotation.set(-0.6 * wind - first + 0.6 * second, 0.2 * wind, -1.2 * wind + 0.4 * first);
      onKolSag.rotation.x = -0.1 - 0.9 * wind + 0.4 * first;
      kolSol.rotation.set(-0.4 * wind - 1.2 * second, 0, 0.5 * first + 0.4 * wind - 0.6 * second);
      onKolSol.rotation.x = -0.1 - 0.5 * wind - 0.4 * first;
      kok.position.z += 0.5 * first;
      kafa.rotation.set(-0.2 * wind + 0.15 * first, 0.3 * wind - 0.2 * first, 0);
      cene.rotation.x = 0.1 + 0.55 * wind + 0.3 * first;
      roll = 0.5 * wind + 0.2 * first;
      yaw = 0.25 * wind - 0.1 * first;
      left = [-0.4 * first - 0.1 * wind, 0.5 * first + 0.25 * wind];
      right = [0.25 * first + 0.1 * wind, 0.3 * first + 0.25 * wind];
    }
    // Added after the attack so that a flinch shows on top of a swing. Death then overwrites the
    // torso, head, jaw and wings.
    if (hit > 0) {
      govde.rotation.x -= 0.18 * hit;
      kafa.rotation.z += 0.25 * hitShake(hit, 14);
      cene.rotation.x += 0.4 * hit;
      roll += 0.3 * hit;
      kok.position.z -= 0.1 * hit;
    }
    if (dead > 0) {
      const sag = FALL.sag(dead);
      fallen = FALL.topple(dead);
      left = [-0.7 * sag + 0.5 * fallen, 0.9 * sag - 0.4 * fallen];
      right = [-0.7 * sag + 0.6 * fallen, 0.9 * sag - 0.6 * fallen];
      govde.rotation.set(0.35 * sag, 0, 0);
      kafa.rotation.set(0.3 * sag, 0, 0.2 * fallen);
      cene.rotation.x = 0.05 + 0.5 * sag;
      kolSol.rotation.set(-0.3 * sag - 1.2 * fallen, 0, 0.1 + 0.5 * fallen);
      kolSag.rotation.set(-0.3 * sag - 0.4 * fallen, 0, -0.1 - 0.9 * fallen);
      onKolSol.rotation.x = -0.1 - 0.4 * sag;
      onKolSag.rotation.x = -0.1 - 0.4 * sag + 0.3 * fallen;
      // The tail drops to the ground behind it.
      kuyruk1.rotation.x -= 1.2 * fallen;
      kuyruk2.rotation.x -= 0.6 * fallen;
      yaw = -0.5 * sag;
      roll = -0.15 * sag;
      fold = -0.6 * sag;
    }

    // Mirroring across x flips turns about y and z but not about x, hence `s` on the wings and
    // none on the legs. The foot cancels thigh plus shin to keep the sole level, and the angles
    // are returned for the ground calculation.
    const stance = SIDES.map(([side, s]) => {
      bones[`kanat${side}`].rotation.set(0, s * yaw, s * roll);
      bones[`kanat${side}Uc`].rotation.y = s * fold;
      const [thigh, shin] = s === 1 ? left : right;
      const foot = -(thigh + shin);
      bones[`bacak${side}`].rotation.x = thigh;
      bones[`bacak${side}Alt`].rotation.x = shin;
      bones[`ayak${side}`].rotation.x = foot;
      return [LEG, [thigh, shin, foot]] as const;
    });
    // At full crouch the angles are -0.9, 0.9 and 0: the sole is about 0.91 below the hip instead
    // of 1.41, so the root sinks by 0.50.
    kok.position.y += groundLift(stance);
    if (fallen <= 0) return;
    // Tips forward about the root, which carries whatever lies in front of it downward; the rise
    // of 0.95 grows along with the tilt to make up for that.
    kok.rotation.x = 1.3 * fallen;
    kok.rotation.z = 0.12 * fallen;
    kok.position.y += 0.95 * fallen;
  },
});
