/*
 * Defines the summit's halberd guard: its stats, glow, skeleton and the pose worked out for each
 * moment. The curve tables turn attack or death progress from 0 to 1 into weights, and the pose
 * mixes those weights into bone rotations. It lays down idling and walking first, then one of two
 * attacks, then hit recoil, then death, so a later layer can overwrite an earlier one. Leg angles
 * are gathered along the way and applied once at the end.
 */
import { defineCreature } from '../def';
import { curve } from '../motion';
import { hitShake } from '../track';
import { FROST_EDGE, type LegPose, legPoser } from './kit';
import { wardenBody } from './muhafizbody';

/** Empty armour that keeps watch at the summit; it thrusts its halberd, or sweeps it wide. */

const SWEEP = {
  raise: curve([0, 0], [0.4, 1, 'yavas'], [0.48, 1], [0.62, 0.05, 'hizli'], [1, 0]),
  swing: curve([0, 0], [0.42, -1, 'yavas'], [0.5, -1.05], [0.66, 1, 'hizli'], [0.8, 0.92], [1, 0]),
  grip: curve([0, 0], [0.22, 1], [0.86, 1], [1, 0]),
  lunge: curve([0, 0], [0.5, 0], [0.6, 1, 'hizli'], [0.8, 0.8], [1, 0]),
  ahead: curve([0, 0], [0.45, -0.1], [0.62, 0.3, 'hizli'], [0.85, 0.25], [1, 0]),
};

/**
 * The pull back holds until 0.5 and is gone by 0.58, the moment the thrust reaches full. Those two
 * keys sit around STRIKE, so move them together with it.
 */
const THRUST = {
  back: curve([0, 0], [0.38, 1, 'yavas'], [0.5, 1], [0.58, 0, 'hizli'], [1, 0]),
  thrust: curve([0, 0], [0.5, 0], [0.58, 1, 'hizli'], [0.76, 1], [1, 0]),
  grip: curve([0, 0], [0.26, 1], [0.86, 1], [1, 0]),
};

/**
 * The stages overlap: the knees are down at 0.32, the topple starts at 0.3 and rebounds slightly
 * at 0.78, and the helmet comes loose from 0.62. Each curve ends at 1, which leaves the body lying
 * at the end.
 */
const FALL = {
  kneel: curve([0, 0], [0.32, 1, 'hizli'], [1, 1]),
  topple: curve([0, 0], [0.3, 0], [0.7, 1, 'hizli'], [0.78, 0.94], [0.86, 1], [1, 1]),
  helm: curve([0, 0], [0.62, 0], [0.8, 1, 'hizli'], [1, 1]),
};

/** Both blows land here. */
const STRIKE = 0.58;

/**
 * Thigh and shin lengths taken from the bones below: hip 1.12 to knee 0.62 is 0.5, knee to ankle
 * 0.1 is 0.52. Change them if those bones move.
 */
const poseLegs = legPoser(0.5, 0.52);

/**
 * Bone positions share the model space of the body parts and are not offsets from the parent: the
 * elbow is at y 1.52 under a shoulder at y 2. The hit times must agree with STRIKE as a share of
 * the duration: 0.86 / 1.5 is about 0.573 and 1.04 / 1.8 about 0.578.
 */
export const ayazMuhafizi = defineCreature({
  name: 'Ayaz Muhafızı',
  tier: 'normal',
  desc: 'Donmuş şatonun sessiz nöbetçisi. Zırhının içi boştur; göğsünde yalnız bir ayaz yüreği atar.',
  color: 0x5f6d8a,
  edge: FROST_EDGE,
  radius: 0.75,
  height: 2.6,
  hp: 240,
  speed: 2.3,
  stride: 2.9,
  dissolveScale: 2.6,
  attacks: [
    { name: 'Teber Saplama', duration: 1.5, hitAt: 0.86, range: 3.2, damage: 20, area: 1 },
    { name: 'Ayaz Savurma', duration: 1.8, hitAt: 1.04, range: 3, damage: 24, area: 3 },
  ],
  death: 1.6,
  glowPulse({ t, alert, atk }) {
    const glow = 1 + 0.15 * Math.sin(1.3 * t) + 0.35 * alert;
    if (atk <= 0) return glow;
    // The flare climbs over the 0.06 before the strike and fades over the 0.2 after it. At atk
    // 0.55 it is 0.5, at 0.58 it is 1, at 0.68 it is 0.5 again.
    const d = atk - STRIKE;
    const flare = d < 0 ? Math.max(0, 1 + d / 0.06) : Math.max(0, 1 - d / 0.2);
    return glow + 0.25 + 0.9 * flare;
  },
  bones: [
    ['kok', null, [0, 0, 0]],
    ['kalca', 'kok', [0, 1.15, 0]],
    ['etek', 'kalca', [0, 1.3, 0.22]],
    ['govde', 'kalca', [0, 1.35, 0]],
    ['kafa', 'govde', [0, 2.15, 0.02]],
    ['pelerin', 'govde', [0, 2.08, -0.28]],
    ['pelerinAlt', 'pelerin', [0, 1.34, -0.33]],
    ['kolSol', 'govde', [0.42, 2, 0]],
    ['onKolSol', 'kolSol', [0.5, 1.52, 0]],
    ['kolSag', 'govde', [-0.42, 2, 0]],
    ['onKolSag', 'kolSag', [-0.5, 1.52, 0]],
    ['teber', 'onKolSag', [-0.55, 1.1, 0.24]],
    ['bacakSol', 'kalca', [0.18, 1.12, 0]],
    ['bacakSolAlt', 'bacakSol', [0.19, 0.62, 0.03]],
    ['ayakSol', 'bacakSolAlt', [0.19, 0.1, 0]],
    ['bacakSag', 'kalca', [-0.18, 1.12, 0]],
    ['bacakSagAlt', 'bacakSag', [-0.19, 0.62, 0.03]],
    ['ayakSag', 'bacakSagAlt', [-0.19, 0.1, 0]],
  ],
  build: wardenBody,
  // Positions are added to while most rotations are assigned, so the bones must come in at their
  // rest positions or the offsets would pile up from call to call.
  pose(bones, { t, walk: w, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, kalca, govde, kafa, kolSol, onKolSol, kolSag, onKolSag, teber, pelerin, pelerinAlt } = bones;
    const breath = Math.sin(1.2 * t);
    const step = w * Math.sin(phase);
    // The death pose switches this bone to another order, and the order stays on the bone, so it
    // is put back here on each call.
    teber.rotation.order = 'XYZ';
    govde.rotation.set(0.03 + 0.012 * breath + 0.06 * w + 0.04 * alert, -0.12 * step, 0.05 * step);
    // The slow look around fades out as the guard walks or becomes alert.
    const look = 0.35 * Math.sin(0.37 * t) * (1 - w) * (1 - alert);
    kafa.rotation.set(-0.04 + 0.08 * alert, look, 0.03 * Math.sin(0.6 * t));
    kafa.position.y += 0.008 * Math.sin(1.5 * t);
    kolSol.rotation.set(-0.32 * step, 0, 0.07 + 0.015 * breath + 0.1 * alert);
    onKolSol.rotation.x = -0.12 - 0.25 * Math.max(0, step) - 0.3 * alert;
    kolSag.rotation.set(-0.04 + 0.1 * step - 0.15 * alert, 0, -0.05);
    onKolSag.rotation.x = -0.04 - 0.2 * alert;
    teber.rotation.set(0.05 + 0.3 * alert - 0.06 * step, 0, -0.04);
    pelerin.rotation.x = 0.04 + 0.16 * w + 0.02 * Math.sin(1.1 * t) + 0.04 * Math.abs(step);
    pelerinAlt.rotation.set(0.03 + 0.22 * w + 0.04 * Math.sin(1.3 * t + 1), 0, 0.03 * Math.sin(0.9 * t));
    kalca.rotation.set(0, 0.1 * step, -0.05 * step);
    kok.position.x += 0.035 * step;
    // Swing first, then knee bend; a negative swing is forward. The knee bends only while its leg
    // travels forward: at full walk and phase pi the left pair is about [0, 0.8] and the right
    // knee is straight.
    let left: LegPose = [0.42 * step, 0.8 * w * Math.max(0, -Math.cos(phase))];
    let right: LegPose = [-0.42 * step, 0.8 * w * Math.max(0, Math.cos(phase))];

    if (atk > 0 && atkKind === 1) {
      const raise = SWEEP.raise(atk);
      const swing = SWEEP.swing(atk);
      const grip = SWEEP.grip(atk);
      const lunge = SWEEP.lunge(atk);
      govde.rotation.x += 0.18 * lunge - 0.08 * raise;
      govde.rotation.y = 0.7 * swing;
      kalca.rotation.y = 0.25 * swing;
      kolSag.rotation.set(-0.45 * grip - 0.45 * raise, 0, -0.3 * grip - 0.55 * raise);
      onKolSag.rotation.x = -0.35 * grip;
      // In XYZ order the z tilt acts on the shaft first and the y turn then carries it round. With
      // full grip the tilt goes from 0.8 when raised to about 1.65 in the cut, nearly level. With
      // no grip the angles return to the resting 0.05, 0 and -0.04.
      teber.rotation.set(
        0.05 * (1 - grip),
        (0.9 + 0.95 * swing) * grip,
        (1.6 - 0.8 * raise + 0.1 * lunge) * grip - 0.04 * (1 - grip),
      );
      kolSol.rotation.set(-0.3 * grip, 0, 0.07 + 0.55 * grip);
      onKolSol.rotation.x = -0.12 - 0.4 * grip;
      kafa.rotation.y = -0.3 * swing;
      left = [-0.28 * grip - 0.1 * lunge, 0.32 * grip + 0.3 * lunge];
      right = [0.28 * grip, 0.25 * grip + 0.25 * lunge];
      kok.position.z += SWEEP.ahead(atk);
      pelerin.rotation.z = -0.12 * swing;
      pelerinAlt.rotation.z = -0.2 * swing;
    } else if (atk > 0) {
      const back = THRUST.back(atk);
      const thrust = THRUST.thrust(atk);
      const grip = THRUST.grip(atk);
      govde.rotation.x += -0.08 * back + 0.22 * thrust;
      govde.rotation.y = -0.55 * back + 0.3 * thrust;
      kok.position.z += -0.12 * back + 0.5 * thrust;
      kolSag.rotation.set(0.45 * back - 0.8 * thrust, 0, -0.12 * grip);
      onKolSag.rotation.x = -0.04 - 0.5 * back * grip;
      // Level, whatever the arm and the body do.
      const bent = kolSag.rotation.x + onKolSag.rotation.x + govde.rotation.x;
      // At full grip the pitches add up to bent + 0.05 + 1.45 - bent = 1.5, just under a right
      // angle. The torso and arm angles must therefore be final for the attack before this runs.
      teber.rotation.set(0.05 + (1.45 - bent) * grip, 0.12 * grip, -0.04);
      kolSol.rotation.set(-0.75 * grip - 0.3 * thrust, 0, 0.07 - 0.45 * grip);
      onKolSol.rotation.x = -0.12 - 0.7 * grip;
      kafa.rotation.x += 0.1 * thrust;
      left = [-0.55 * thrust - 0.12 * back, 0.6 * thrust + 0.25 * back];
      right = [0.42 * thrust + 0.18 * back, 0.12 * thrust + 0.3 * back];
      pelerin.rotation.x += 0.12 * thrust;
      pelerinAlt.rotation.x += 0.25 * thrust;
    }
    // The tabard lies on the leg that swings furthest forward.
    bones.etek.rotation.x = -1.05 * Math.max(0, -left[0], -right[0]);

    // Recoil is added on top of walking or attacking, and comes before death, which assigns most
    // of these angles afresh.
    if (hit > 0) {
      govde.rotation.x -= 0.22 * hit;
      kok.position.z -= 0.1 * hit;
      kafa.rotation.z += 0.3 * hitShake(hit, 15);
      kafa.position.y += 0.04 * hit;
      kolSol.rotation.z += 0.25 * hit;
      pelerin.rotation.x += 0.2 * hit;
    }
    if (dead > 0) {
      const kneel = FALL.kneel(dead);
      const fallen = FALL.topple(dead);
      const helm = FALL.helm(dead);
      // Kneeling gives way to the fall: near 1 at the start of the topple, 0.06 when the topple is
      // at 0.94, and 0 at the end.
      const kneeling = kneel * (1 - fallen);
      left = [-1.4 * kneeling, 1.4 * kneeling];
      right = [0.05 * kneeling, 1.6 * kneeling, 0.3 + 0.7 * fallen];
      kalca.rotation.set(0, 0, 0);
      govde.rotation.set(0.25 * kneeling, 0, 0.1 * kneeling);
      kok.rotation.x = 1.5 * fallen;
      // The root turns about the floor, so a chest front at y 1.78, z 0.3 would end near y -0.17.
      // The lift brings it to about 0.28.
      kok.position.y += 0.45 * fallen;
      kolSol.rotation.set(-0.3 * kneel - 2.5 * fallen, 0, 0.1 + 0.25 * kneel);
      onKolSol.rotation.x = -0.12 - 0.2 * fallen;
      kolSag.rotation.set(-0.25 * kneeling + 0.1 * fallen, 0, -0.3 * kneel - 0.1 * fallen);
      onKolSag.rotation.x = -0.2 * kneeling;
      // With ZYX the shaft turns about y before it leans about z, so the blade can roll over
      // without changing the direction of the lean.
      teber.rotation.order = 'ZYX';
      teber.rotation.set(0.05 * (1 - kneel), 1.57 * fallen, -0.04 + 0.5 * kneel + 0.75 * fallen);
      kafa.rotation.set(0.3 * kneel - 0.5 * helm, 0, 1.5 * helm);
      // The helmet leaves the neck sideways while it rolls, which bares the hollow collar.
      kafa.position.x += 0.38 * helm;
      kafa.position.y += 0.15 * helm;
      kafa.position.z += 0.05 * helm;
      pelerin.rotation.x = 0.04 - 0.3 * fallen;
      pelerinAlt.rotation.x = 0.03 - 0.5 * fallen;
    }
    // Must stay last, since attacks and death replace both leg poses.
    poseLegs(bones, left, right);
  },
});
