/*
 * Describes one creature as data plus a pose function: combat numbers, a skeleton whose joints are
 * given in whole-body coordinates, and the meshes from wolfParts bound to those bones by name.
 * Each call to pose layers motion in a fixed order: idle and gait first, then the lunge, the
 * recoil from a hit, and the death fall. Later layers add to earlier ones or overwrite them, so
 * moving a block changes the result. Timing lives in curves of [time, value] keys that run from 0
 * to 1.
 */
import { defineCreature } from '../def';
import { curve } from '../motion';
import { hitShake, rampBetween } from '../track';
import { COAT, EMBER, wolfParts } from './wolfbody';

/** A wolf woven of bramble that lunges, bites and shakes what it holds. */

const LUNGE = {
  ahead: curve([0, 0], [0.3, -0.28], [0.48, 0.8, 'hizli'], [0.66, 0.62], [1, 0]),
  height: curve([0, 0], [0.3, -0.12], [0.44, 0.14], [0.56, 0], [1, 0]),
  pitch: curve([0, 0], [0.3, 0.16], [0.46, -0.14], [0.6, 0.05], [1, 0]),
  neck: curve([0, 0], [0.3, -0.3], [0.48, 0.3], [0.7, 0.1], [1, 0]),
  jaw: curve([0, 0.1], [0.28, 0.8], [0.46, 0.85], [0.52, 0, 'hizli'], [0.75, 0.04], [1, 0.08]),
  forelegs: curve([0, 0], [0.3, 0.25], [0.48, -0.75], [0.7, -0.25], [1, 0]),
  hindlegs: curve([0, 0], [0.3, -0.3], [0.48, 0.7], [0.7, 0.2], [1, 0]),
  tail: curve([0, 0], [0.3, 0.5], [0.6, 0.2], [1, 0]),
};

/**
 * Tips fully over by half time, rocks back to 0.92 and settles at 1, so the body bounces once as
 * it lands.
 */
const fall = curve([0, 0], [0.5, 1, 'hizli'], [0.66, 0.92], [0.82, 1], [1, 1]);

/** Upper and lower leg, where in the gait it is, how far it swings and bends. */
const GAIT = [
  ['onSolUst', 'onSolAlt', 0, 0.6, 0.95],
  ['arkaSagUst', 'arkaSagAlt', 0.25, 0.55, 0.8],
  ['onSagUst', 'onSagAlt', Math.PI, 0.6, 0.95],
  ['arkaSolUst', 'arkaSolAlt', Math.PI + 0.25, 0.55, 0.8],
] as const;

/**
 * The bite lands at 0.432 of 0.9 seconds, a share of 0.48, which is where LUNGE.ahead peaks at
 * 0.8. Change one and the other has to follow. The joint coordinates below are repeated as
 * literals in the body's parts, so they also move together.
 */
export const caliKurdu = defineCreature({
  name: 'Çalı Kurdu',
  tier: 'normal',
  desc: 'Dikenli çalılardan örülmüş bir kurt. Göğsünde kor yanar; sürüyle gezer, atılıp ısırır.',
  color: COAT,
  edge: EMBER,
  radius: 0.75,
  height: 1.7,
  hp: 320,
  speed: 4.6,
  stride: 3.5,
  dissolveScale: 3.4,
  attacks: [{ name: 'Dikenli Isırık', duration: 0.9, hitAt: 0.432, range: 1.9, damage: 14, area: 0.7 }],
  death: 1.4,
  // The embers flicker.
  glowPulse: ({ t, alert }) => 0.9 + 0.1 * Math.sin(5.3 * t) + 0.08 * Math.sin(13.1 * t) + 0.2 * alert,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0.85, -0.1]],
    ['boyun', 'govde', [0, 0.98, 0.56]],
    ['kafa', 'boyun', [0, 1.12, 0.9]],
    ['cene', 'kafa', [0, 1.035, 1.02]],
    ['onSolUst', 'kok', [0.265, 0.8, 0.42]],
    ['onSolAlt', 'onSolUst', [0.27, 0.46, 0.5]],
    ['onSagUst', 'kok', [-0.265, 0.8, 0.42]],
    ['onSagAlt', 'onSagUst', [-0.27, 0.46, 0.5]],
    ['arkaSolUst', 'kok', [0.24, 0.74, -0.52]],
    ['arkaSolAlt', 'arkaSolUst', [0.25, 0.36, -0.76]],
    ['arkaSagUst', 'kok', [-0.24, 0.74, -0.52]],
    ['arkaSagAlt', 'arkaSagUst', [-0.25, 0.36, -0.76]],
    ['kuyruk1', 'govde', [0, 0.98, -0.78]],
    ['kuyruk2', 'kuyruk1', [0, 1.04, -1.18]],
  ],
  build: wolfParts,
  // Several channels are only added to, such as kafa.rotation.z, so the bones must be back at rest
  // before each call or the offsets pile up. The head points to +z: a positive rotation.x dips the
  // nose and swings a paw backward.
  pose(bones, { t, walk, phase, alert, atk, hit, dead }) {
    const { kok, govde, boyun, kafa, cene, onSolUst, onSagUst, arkaSolUst, arkaSagUst, kuyruk1, kuyruk2 } = bones;
    // Twice the phase, because each diagonal pair of legs carries the body once per stride.
    const bounce = walk * Math.cos(2 * phase);
    govde.position.y += 0.012 * Math.sin(2.3 * t) + 0.03 * bounce - 0.05 * alert;
    govde.rotation.x = 0.03 * walk * Math.sin(2 * phase + 0.6) + 0.06 * alert;
    // Idle glancing about fades out entirely once walk or alert reaches 1.
    const look = 0.22 * Math.sin(0.6 * t) * (1 - walk) * (1 - alert);
    boyun.rotation.set(0.04 * Math.sin(1.1 * t) + 0.16 * alert - 0.05 * bounce, look, 0);
    kafa.rotation.x = 0.04 * Math.sin(1.7 * t + 1) - 0.12 * alert;
    cene.rotation.x = 0.06 + 0.07 * Math.max(0, Math.sin(5.2 * t)) + 0.22 * alert;
    const wag = 0.3 * Math.sin(2.1 * t) + 0.2 * walk * Math.sin(phase);
    kuyruk1.rotation.set(-0.12 + 0.07 * Math.sin(1.3 * t) + 0.35 * alert + 0.12 * walk, wag, 0);
    kuyruk2.rotation.set(-0.1 + 0.2 * alert, 0.42 * Math.sin(2.1 * t - 0.9), 0);
    for (const [upper, lower, offset, swing, bend] of GAIT) {
      bones[upper].rotation.x = swing * walk * Math.sin(phase + offset);
      // Bends only while the upper leg swings forward, which lifts the paw. At phase + offset = π
      // the upper leg is upright and the bend is at its full 0.95 or 0.8.
      bones[lower].rotation.x = bend * walk * Math.max(0, -Math.cos(phase + offset));
    }
    if (atk > 0) {
      kok.position.z += LUNGE.ahead(atk);
      kok.position.y += LUNGE.height(atk);
      govde.rotation.x += LUNGE.pitch(atk);
      boyun.rotation.x += LUNGE.neck(atk);
      // Assigned, not added, so that panting cannot hold the mouth open when the curve snaps shut
      // at 0.52.
      cene.rotation.x = LUNGE.jaw(atk);
      // The head shakes only while the jaws are shut on something, starting at that same 0.52 and
      // fading out by 0.9.
      const holds = rampBetween(atk, 0.52, 0.58) * (1 - rampBetween(atk, 0.74, 0.9));
      kafa.rotation.z += 0.24 * Math.sin(46 * atk) * holds;
      const [fore, hind] = [LUNGE.forelegs(atk), LUNGE.hindlegs(atk)];
      onSolUst.rotation.x += fore;
      onSagUst.rotation.x += 0.85 * fore;
      arkaSolUst.rotation.x += hind;
      arkaSagUst.rotation.x += hind;
      kuyruk1.rotation.x += LUNGE.tail(atk);
    }
    if (hit > 0) {
      kok.position.z -= 0.14 * hit;
      boyun.rotation.y += 0.5 * hit;
      govde.rotation.z += 0.2 * hitShake(hit, 15);
      cene.rotation.x += 0.4 * hit;
    }
    // Runs last and overwrites the jaw, upper legs and tail, so a wolf killed in mid-stride or
    // mid-bite still falls into the same pose there.
    if (dead > 0) {
      const fallen = fall(dead);
      kok.rotation.z = 1.48 * fallen;
      // The roll turns about the ground point, which would push the 0.33 wide flank about 0.25
      // below the floor; the lift of 0.3 brings it back above.
      kok.position.y += 0.3 * fallen;
      boyun.rotation.x += 0.35 * fallen;
      cene.rotation.x = 0.1 + 0.5 * fallen;
      onSolUst.rotation.x = onSagUst.rotation.x = -0.5 * fallen;
      arkaSolUst.rotation.x = arkaSagUst.rotation.x = 0.45 * fallen;
      kuyruk1.rotation.set(-0.5 * fallen, 0, 0);
      kuyruk2.rotation.set(-0.3 * fallen, 0, 0);
    }
  },
});
