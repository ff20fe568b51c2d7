/*
 * Defines a slow stone giant: its stats, two attacks, skeleton and the pose for each frame. The
 * body comes from stalactiteGiantParts, whose groups bear the names of bones listed here, and both
 * sides take shoulders, elbows, hips and knees from the same joint functions. A pose is built in
 * layers: idle and walk first, then one attack that overwrites much of it, then a hit added on
 * top, then death. Arm angles travel through local variables and reach their bones at the very
 * end.
 */
import { defineCreature } from '../def';
import { curve, SIDES } from '../motion';
import { hitShake } from '../track';
import { armJoints, CORE, legJoints, STONE_DARK, stalactiteGiantParts } from './sarkitbody';

/** A giant of dripstone with a crystal heart, slow and sure of itself. */

const SMASH = {
  raise: curve([0, 0], [0.4, 1, 'yavas'], [0.5, 1.06], [0.6, 0, 'hizli'], [1, 0]),
  blow: curve([0, 0], [0.5, 0], [0.6, 1, 'hizli'], [0.8, 0.95], [1, 0]),
};

/**
 * The blow reaches 1 at 0.6, just as the raise is back at 0, and the hit falls there too: 1.14 of
 * 1.9. SMASH keeps the same tie with 1.02 of 1.7, so duration, hitAt and this key must change
 * together.
 */
const STOMP = {
  raise: curve([0, 0], [0.42, 1, 'yavas'], [0.52, 1.05], [0.6, 0, 'hizli'], [1, 0]),
  blow: curve([0, 0], [0.56, 0], [0.6, 1, 'hizli'], [0.78, 0.7], [1, 0]),
};

/**
 * The knees give way first: kneel is at 1 by 0.32, while topple waits until 0.36. The dip to 0.94
 * at 0.82 makes the body bounce once as it lands.
 */
const FALL = {
  kneel: curve([0, 0], [0.32, 1, 'hizli'], [0.4, 0.95], [1, 1]),
  topple: curve([0, 0], [0.36, 0], [0.74, 1, 'hizli'], [0.82, 0.94], [0.9, 1], [1, 1]),
};

/** Where its knees hold on to the ground while it falls on its face. */
const PIVOT = { y: 0.15, z: 0.3 };

export const sarkitGolemi = defineCreature({
  name: 'Sarkıt Devi',
  tier: 'seçkin',
  desc: 'Bin yıl damlaya damlaya büyümüş taş dev. Omzunda saplı kazma ve baret, madencilerin ondan kaçarken bıraktıkları.',
  color: STONE_DARK,
  edge: CORE,
  radius: 1.4,
  height: 3.8,
  hp: 560,
  speed: 1.6,
  stride: 2.6,
  dissolveScale: 1.5,
  attacks: [
    { name: 'Çifte Yumruk', duration: 1.7, hitAt: 1.02, range: 3, damage: 30, area: 1.8 },
    { name: 'Yer Sarsan Adım', duration: 1.9, hitAt: 1.14, range: 3.2, damage: 42, area: 3.4 },
  ],
  death: 2,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['kalca', 'kok', [0, 1.48, -0.04]],
    ['govde', 'kalca', [0, 1.8, 0]],
    ['kafa', 'govde', [0, 3.08, 0.26]],
    ['cene', 'kafa', [0, 3.08, 0.42]],
    ['kolSol', 'govde', armJoints(1).shoulder],
    ['kolSag', 'govde', armJoints(-1).shoulder],
    ['onKolSol', 'kolSol', armJoints(1).elbow],
    ['onKolSag', 'kolSag', armJoints(-1).elbow],
    ['bacakSol', 'kalca', legJoints(1).hip],
    ['bacakSag', 'kalca', legJoints(-1).hip],
    ['baldirSol', 'bacakSol', legJoints(1).knee],
    ['baldirSag', 'bacakSag', legJoints(-1).knee],
  ],
  build: stalactiteGiantParts,
  // Positions are changed with += and -=, so the bones must be back in their rest places before
  // each call, or the offsets would pile up from frame to frame.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, kalca, govde, kafa, cene } = bones;
    const breath = Math.sin(0.8 * t);
    const sway = walk * Math.sin(phase);
    // Each arm swings against the leg on its own side: -0.35 here where bacakSol gets 0.36 at the
    // same phase.
    let swingL = -0.35 * sway + 0.03 * breath;
    let swingR = 0.35 * sway - 0.03 * breath;
    let spreadL = 0.08 + 0.2 * alert;
    let spreadR = -0.08 - 0.2 * alert;
    let elbowL = -0.15 - 0.3 * alert;
    let elbowR = elbowL;
    kalca.position.y += 0.01 * breath - 0.07 * walk * Math.abs(Math.cos(phase));
    kalca.rotation.set(0, 0.12 * sway, 0.06 * sway);
    govde.rotation.set(
      0.06 * walk + 0.015 * breath + 0.08 * alert,
      -0.2 * sway + 0.08 * (1 - walk) * Math.sin(0.3 * t),
      -0.05 * sway,
    );
    kafa.rotation.set(-0.12 * alert + 0.02 * breath, 0.25 * (1 - walk) * (1 - alert) * Math.sin(0.45 * t), 0);
    cene.rotation.x = 0.02 + 0.1 * alert;
    for (const [side, s] of SIDES) {
      const step = s === 1 ? phase : phase + Math.PI;
      bones[`bacak${side}`].rotation.x = 0.36 * walk * Math.sin(step);
      // The knee bends while its thigh swings forward and is straight while it goes back. At step
      // = π the thigh is upright in mid-swing and the bend is largest, 0.7.
      bones[`baldir${side}`].rotation.x = 0.7 * walk * Math.max(0, -Math.cos(step));
    }
    if (atk > 0 && atkKind === 1) {
      const raise = STOMP.raise(atk);
      const blow = STOMP.blow(atk);
      // These are assignments, so the stride gives way to the attack. The right leg is lifted and
      // stamps, while the left one sinks at the knee to take the weight.
      bones.bacakSag.rotation.x = -1.25 * raise;
      bones.baldirSag.rotation.x = 1.3 * raise;
      bones.bacakSol.rotation.x = -0.25 * blow;
      bones.baldirSol.rotation.x = 0.45 * blow;
      kalca.position.x += 0.12 * raise;
      kalca.position.y -= 0.22 * blow;
      kalca.rotation.z = 0.12 * raise - 0.04 * blow;
      govde.rotation.x = -0.28 * raise + 0.3 * blow;
      govde.rotation.z = -0.08 * raise;
      govde.position.y += 0.02 * Math.sin(80 * atk) * blow;
      kafa.rotation.x = -0.3 * raise + 0.25 * blow;
      cene.rotation.x = 0.02 + 0.35 * raise + 0.2 * blow;
      spreadL = 0.1 + 1.1 * raise - 0.6 * blow;
      spreadR = -spreadL;
      swingL = -0.3 * raise;
      swingR = swingL;
      elbowL = -0.6 * raise;
      elbowR = elbowL;
    } else if (atk > 0) {
      const raise = SMASH.raise(atk);
      const blow = SMASH.blow(atk);
      // The fists hang overhead at -2.75 and come down to -1.15, in front of the body, as raise
      // hands over to blow between 0.5 and 0.6.
      swingL = -2.75 * raise - 1.15 * blow;
      swingR = swingL;
      spreadL = -0.25 * raise - 0.3 * blow;
      spreadR = -spreadL;
      elbowL = -0.7 * raise - 0.15 * blow;
      elbowR = elbowL;
      govde.rotation.x = -0.3 * raise + 0.62 * blow;
      kalca.position.y -= 0.32 * blow + 0.04 * raise;
      kalca.position.z += 0.18 * blow;
      kalca.rotation.x = 0.15 * blow;
      for (const [side] of SIDES) {
        // The legs hang from kalca, so its forward tilt is taken off again. At a full blow -0.75
        // here plus 0.15 there leaves the thighs at -0.6.
        bones[`bacak${side}`].rotation.x = -0.6 * blow - kalca.rotation.x;
        bones[`baldir${side}`].rotation.x = 0.95 * blow;
      }
      kafa.rotation.x = -0.25 * raise - 0.15 * blow;
      cene.rotation.x = 0.02 + 0.3 * raise + 0.25 * blow;
    }
    if (hit > 0) {
      kok.position.z -= 0.1 * hit;
      govde.rotation.x -= 0.15 * hit;
      govde.rotation.z += 0.06 * hitShake(hit, 12);
      kafa.rotation.z += 0.1 * hitShake(hit, 15);
      spreadL += 0.3 * hit;
      spreadR -= 0.3 * hit;
    }
    if (dead > 0) {
      const kneel = FALL.kneel(dead);
      const topple = FALL.topple(dead);
      kalca.position.y -= 0.62 * kneel;
      kalca.rotation.x = 0.1 * kneel;
      for (const [side] of SIDES) {
        bones[`bacak${side}`].rotation.x = -0.28 * kneel;
        bones[`baldir${side}`].rotation.x = 1.45 * kneel;
      }
      govde.rotation.x = 0.3 * kneel - 0.05 * topple;
      // Tilts add up along the chain. At the end 1.32 + 0.1 + 0.25 - 0.1 is 1.57, a quarter turn,
      // so the head lies face down.
      kafa.rotation.set(0.3 * kneel - 0.4 * topple, 0, 0.2 * topple);
      cene.rotation.x = 0.3 * kneel;
      // It throws its arms forward to break the fall, and they lie before it.
      swingL = 0.2 * kneel - 3.1 * topple;
      swingR = 0.2 * kneel - 3.2 * topple;
      spreadL = 0.3 * kneel + 0.1 * topple;
      spreadR = -0.3 * kneel - 0.25 * topple;
      elbowL = -0.4 * topple;
      elbowR = -0.2 * topple;
      const angle = 1.32 * topple;
      const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
      kok.rotation.x = angle;
      // Turning kok swings the pivot away from its place, and this shift brings it back, so the
      // knees stay put. At the full 1.32 the pivot would land at y -0.25, z 0.22, and kok moves by
      // about 0.40 and 0.08.
      kok.position.y += PIVOT.y - (PIVOT.y * cos - PIVOT.z * sin);
      kok.position.z += PIVOT.z - (PIVOT.y * sin + PIVOT.z * cos);
    }
    bones.kolSol.rotation.set(swingL, 0, spreadL);
    bones.kolSag.rotation.set(swingR, 0, spreadR);
    bones.onKolSol.rotation.x = elbowL;
    bones.onKolSag.rotation.x = elbowR;
  },
});
