/*
 * Defines a boss creature: its figures, two attacks, skeleton, glow and pose. The pose is built in
 * layers: breathing and walking first, then an attack that overwrites much of it, then a hit
 * reaction added on top, and last the death, which overwrites again. The curves at the top turn
 * progress from 0 to 1 into weights for the attack and death layers. Leg angles wait in two local
 * tuples and are handed on in the last step, so a later layer can replace them.
 */
import { defineCreature } from '../def';
import { curve } from '../motion';
import { hitShake } from '../track';
import { giantBody } from './ayazdevibody';
import { FROST_EDGE, type LegPose, legPoser } from './kit';

/** A giant with a castle's tower on its shoulder. It brings down its glacier mace, or stamps. */

const STAMP = {
  lift: curve([0, 0], [0.42, 1, 'yavas'], [0.52, 1.05], [0.6, 0, 'hizli'], [1, 0]),
  stamp: curve([0, 0], [0.56, 0], [0.62, 1, 'hizli'], [0.8, 0.85], [1, 0]),
};

/**
 * Between 0.52 and 0.6 the raise drops from 1.04 to 0 while the strike climbs from 0 to 1. The
 * blow thus lands at 0.6, which is hitAt 1.56 over duration 2.6; retime one and the other must
 * follow.
 */
const SMASH = {
  raise: curve([0, 0], [0.44, 1, 'yavas'], [0.52, 1.04], [0.6, 0, 'hizli'], [1, 0]),
  strike: curve([0, 0], [0.52, 0], [0.6, 1, 'hizli'], [0.82, 0.95], [1, 0]),
};

/**
 * Unlike the attack curves these end at 1, so the body stays down. The topple starts at 0.3, when
 * the buckle is complete, and rebounds to 0.95 at 0.8 before it settles.
 */
const FALL = {
  buckle: curve([0, 0], [0.3, 1, 'hizli'], [1, 1]),
  topple: curve([0, 0], [0.3, 0], [0.74, 1, 'hizli'], [0.8, 0.95], [0.88, 1], [1, 1]),
};

/**
 * The drops between the leg bones below: hip 3.6 to knee 2 is 1.6, knee 2 to ankle 0.45 is 1.55.
 */
const poseLegs = legPoser(1.6, 1.55);

/**
 * Bone positions are points of the whole model, not offsets from the parent: the knee stands at y
 * 2 under a hip at 3.6. The arm and leg builders write the same joints again, so a joint must be
 * moved in both places.
 */
export const ayazDevi = defineCreature({
  name: 'Ayaz Devi',
  tier: 'boss',
  desc: 'Buz sakallı zirve devi. Omzunda yıktığı şatonun kulesini ve çanını taşır; gürzü buzuldan kopmadır.',
  color: 0x6f82a6,
  edge: FROST_EDGE,
  radius: 2.6,
  height: 8,
  hp: 2600,
  speed: 1.5,
  stride: 1.45,
  dissolveScale: 0.8,
  attacks: [
    { name: 'Buzul Gürzü', duration: 2.6, hitAt: 1.56, range: 6, damage: 58, area: 5.5 },
    { name: 'Ayaz Tekmesi', duration: 2.4, hitAt: 1.46, range: 9, damage: 50, area: 7 },
  ],
  death: 2.2,
  glowPulse({ t, alert, atk, atkKind }) {
    const glow = 0.95 + 0.15 * Math.sin(t) + 0.3 * alert;
    if (atk <= 0) return glow;
    // Signed distance from the moment of the hit: 1.56 / 2.6 is 0.6, and 1.46 / 2.4 is about 0.61.
    const r = atk - (atkKind === 1 ? 0.61 : 0.6);
    // The flash rises over the last 0.04 before the hit and fades over 0.25 after it. For the
    // mace, atk 0.58 gives r = -0.02 and half the flash, so 0.3 + 0.8 is added.
    return glow + 0.3 + 1.6 * Math.max(0, r < 0 ? 1 + r / 0.04 : 1 - r / 0.25);
  },
  bones: [
    ['kok', null, [0, 0, 0]],
    ['kalca', 'kok', [0, 3.6, 0]],
    ['govde', 'kalca', [0, 4.1, 0]],
    ['kafa', 'govde', [0, 6.6, 0.18]],
    ['cene', 'kafa', [0, 6.95, 0.5]],
    ['kolSol', 'govde', [1.5, 6.15, 0]],
    ['onKolSol', 'kolSol', [1.95, 4.65, 0.05]],
    ['can', 'kolSol', [1.35, 6.35, -0.75]],
    ['kolSag', 'govde', [-1.5, 6.15, 0]],
    ['onKolSag', 'kolSag', [-1.95, 4.65, 0.05]],
    ['gurz', 'onKolSag', [-2.15, 3.2, 0.55]],
    ['bacakSol', 'kalca', [0.62, 3.6, 0]],
    ['bacakSolAlt', 'bacakSol', [0.68, 2, 0.12]],
    ['ayakSol', 'bacakSolAlt', [0.7, 0.45, 0]],
    ['bacakSag', 'kalca', [-0.62, 3.6, 0]],
    ['bacakSagAlt', 'bacakSag', [-0.68, 2, 0.12]],
    ['ayakSag', 'bacakSagAlt', [-0.7, 0.45, 0]],
  ],
  build: giantBody,
  // The root's position is only ever added to, and its rotation is set only in death, so the bones
  // must be back at rest when this is called or the offsets would pile up.
  pose(bones, { t, walk: w, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, kalca, govde, kafa, cene, kolSol, onKolSol, can, kolSag, onKolSag, gurz } = bones;
    const breath = Math.sin(0.8 * t);
    const step = w * Math.sin(phase);
    govde.rotation.set(0.06 + 0.015 * breath + 0.06 * w + 0.05 * alert, -0.1 * step, 0.07 * step);
    govde.scale.set(1 + 0.012 * breath, 1, 1 + 0.02 * breath);
    // The idle glance fades out with walking and with alertness, since either factor at 1 makes it
    // zero.
    const look = 0.3 * Math.sin(0.3 * t) * (1 - w) * (1 - alert);
    kafa.rotation.set(-0.04 + 0.02 * breath - 0.1 * alert, look, 0.04 * Math.sin(0.45 * t));
    cene.rotation.x = 0.03 + 0.05 * Math.max(0, Math.sin(0.8 * t + 2.4)) + 0.25 * alert;
    kolSol.rotation.set(-0.3 * step + 0.02 * breath, 0, 0.1 + 0.02 * breath);
    onKolSol.rotation.x = -0.2 - 0.25 * Math.max(0, step) - 0.3 * alert;
    kolSag.rotation.set(0.12 * step, 0, -0.08);
    onKolSag.rotation.x = -0.12 - 0.2 * alert;
    gurz.rotation.set(-0.12 - 0.06 * step - 0.15 * alert, 0, 0.06);
    // The doubled phase swings the bell twice in one cycle of the legs.
    can.rotation.x = 0.06 * Math.sin(1.1 * t) + 0.12 * w * Math.sin(2 * phase);
    can.rotation.z = 0.05 * Math.sin(0.9 * t + 1) + 0.1 * step;
    kalca.rotation.set(0, 0.08 * step, -0.06 * step);
    kok.position.x += 0.22 * step;
    // Hip angle first, then knee bend. The knee bends only while cos(phase) is negative, when the
    // hip angle is falling and the leg swings forward; the right leg is half a cycle away.
    let left: LegPose = [0.34 * step, 0.7 * w * Math.max(0, -Math.cos(phase))];
    let right: LegPose = [-0.34 * step, 0.7 * w * Math.max(0, Math.cos(phase))];

    // Kind 1 is the second entry of the attack list. Angles are mostly assigned here, with the
    // resting constants repeated, so that walk and alert terms do not mix into the blow.
    if (atk > 0 && atkKind === 1) {
      const lift = STAMP.lift(atk);
      const stamp = STAMP.stamp(atk);
      left = [-1.35 * lift - 0.25 * stamp, 1.5 * lift + 0.3 * stamp, 0.6];
      right = [0.1 * lift + 0.25 * stamp, 0.25 * lift + 0.45 * stamp];
      kok.position.x -= 0.35 * lift;
      kok.position.z += 0.6 * stamp;
      govde.rotation.x = 0.06 - 0.22 * lift + 0.32 * stamp;
      govde.rotation.z = -0.1 * lift;
      kolSol.rotation.set(-0.4 * lift + 0.3 * stamp, 0, 0.1 + 0.7 * lift - 0.2 * stamp);
      onKolSol.rotation.x = -0.2 - 0.6 * lift;
      kolSag.rotation.set(0.3 * lift - 0.2 * stamp, 0, -0.08 - 0.4 * lift);
      gurz.rotation.x = -0.12 - 0.2 * lift;
      kafa.rotation.x = -0.25 * lift + 0.3 * stamp;
      cene.rotation.x = 0.05 + 0.5 * lift + 0.4 * stamp;
      can.rotation.x += 0.4 * stamp;
    } else if (atk > 0) {
      // At 0.52 the raise of 1.04 takes the mace arm to about -3.02 and leans the trunk back to
      // -0.25; at 0.6 the trunk is thrown forward to 0.61.
      const raise = SMASH.raise(atk);
      const strike = SMASH.strike(atk);
      kolSag.rotation.set(-2.9 * raise - 0.55 * strike, 0, -0.08 + 0.25 * raise);
      onKolSag.rotation.x = -0.12 - 0.55 * raise + 0.05 * strike;
      gurz.rotation.set(-0.12 + 0.2 * raise - 0.2 * strike, 0, 0.06 - 0.1 * raise);
      kolSol.rotation.set(-2.2 * raise - 0.6 * strike, 0, 0.1 - 0.3 * raise);
      onKolSol.rotation.x = -0.2 - 0.9 * raise;
      govde.rotation.x = 0.06 - 0.3 * raise + 0.55 * strike;
      govde.rotation.y = 0.25 * raise - 0.15 * strike;
      kafa.rotation.x = -0.3 * raise + 0.15 * strike;
      cene.rotation.x = 0.05 + 0.55 * raise + 0.3 * strike;
      kok.position.z += -0.4 * raise + strike;
      left = [-0.2 * raise - 0.6 * strike, 0.2 * raise + 0.75 * strike];
      right = [0.25 * raise + 0.45 * strike, 0.15 * raise + 0.35 * strike];
      can.rotation.x += -0.3 * raise + 0.5 * strike;
    }
    // Added after the attack, so a struck giant flinches without losing its swing.
    if (hit > 0) {
      govde.rotation.x -= 0.12 * hit;
      kafa.rotation.z += 0.18 * hitShake(hit, 12);
      cene.rotation.x += 0.35 * hit;
      kok.position.z -= 0.2 * hit;
      can.rotation.x += 0.4 * hitShake(hit, 10);
    }
    if (dead > 0) {
      const buckle = FALL.buckle(dead);
      const fallen = FALL.topple(dead);
      // Full at 0.3 and gone once the topple reaches 1, so the kneeling pose blends into the lying
      // one.
      const kneeling = buckle * (1 - fallen);
      left = [-0.15 * kneeling + 0.1 * fallen, 1.45 * kneeling];
      right = [0.05 * kneeling - 0.1 * fallen, 1.5 * kneeling + 0.2 * fallen];
      kalca.rotation.set(0, 0, 0);
      govde.rotation.set(0.3 * kneeling - 0.1 * fallen, 0.15 * kneeling, -0.05 * buckle);
      kafa.rotation.set(0.35 * buckle - 0.6 * fallen, fallen, 0);
      cene.rotation.x = 0.05 + 0.5 * buckle;
      kolSol.rotation.set(-0.3 * kneeling - 0.3 * fallen, 0, 0.1 + 1.25 * fallen);
      onKolSol.rotation.x = -0.2 - 0.2 * fallen;
      kolSag.rotation.set(-0.2 * kneeling - 0.2 * fallen, 0, -0.08 - 1.3 * fallen);
      onKolSag.rotation.x = -0.12 - 0.1 * fallen;
      gurz.rotation.set(-0.12 - 0.9 * kneeling + 0.45 * fallen, 0, 0.06 + 0.3 * kneeling);
      kok.rotation.set(1.45 * fallen, 0, 0.12 * fallen);
      // The root turns at floor level, so tipping forward by 1.45 would push the chest, which
      // reaches about 0.98 in front, below the floor. The lift makes up for that.
      kok.position.y += 1.05 * fallen;
      can.rotation.x = -0.6 * fallen;
    }
    poseLegs(bones, left, right);
  },
});
