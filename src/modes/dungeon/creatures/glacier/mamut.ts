/*
 * Defines the glacier boss: its figures, skeleton, mesh and animation. The build step hangs parts
 * made in the sibling modules on named bones, and the pose step turns those bones from the clock,
 * the gait and the state of attack, hit or death. Leg, ear, trunk and tail pivots come from the
 * same points that place the geometry, so mesh and joints agree. Within a pose the layers run in
 * order, idle and walk first, then attack, hit and death, and a later layer writes over or adds to
 * the earlier ones.
 */
import { makeRng } from '../../../../art/models/shapes/noise';
import { mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature } from '../def';
import { curve, type FourLegBone, SIDES, sideName } from '../motion';
import { hitShake, rampBetween } from '../track';
import { body, hip, hock, knee, legs, shoulder, TAIL, tail } from './mamutbody';
import { FUR, peltOf } from './mamutcoat';
import { ear, earParts, head, jaw, TRUNK, trunk } from './mamuthead';

/** The glacier mammoth sweeps its tusks from side to side, or rears up and stamps the ice. */

/** How far its hind hips lie behind the point that its body turns about. */
const HIP_REACH = 1.15;

/**
 * Each key pairs a fraction of the attack with a value. The slam lands at 0.67, where rear is back
 * at 0 and ahead peaks, and that matches the second attack: 1.474 / 2.2 = 0.67. If its hitAt or
 * duration changes, these keys must move too.
 */
const STOMP = {
  rear: curve([0, 0], [0.14, -0.05], [0.5, 0.52, 'yavas'], [0.6, 0.55], [0.67, 0, 'hizli'], [0.75, 0.04], [1, 0]),
  ahead: curve([0, 0], [0.5, -0.15], [0.67, 0.5, 'hizli'], [1, 0]),
  nod: curve([0, 0], [0.62, 0], [0.68, 0.25], [0.85, 0.1], [1, 0]),
  squash: curve([0, 0], [0.65, 0], [0.7, 1], [0.84, -0.2], [1, 0]),
};

/**
 * The swing crosses from -0.86 at 0.46 to 0.86 at 0.6, which is the first attack's 1.14 / 1.9. The
 * trunk curve holds 1 from 0.3 to 0.76, so the trunk stays curled up through the whole swing.
 */
const SWEEP = {
  yaw: curve([0, 0], [0.36, -0.8, 'yavas'], [0.46, -0.86], [0.6, 0.86, 'hizli'], [0.76, 0.7], [1, 0]),
  nod: curve([0, 0], [0.34, 0.3], [0.74, 0.34], [1, 0]),
  tilt: curve([0, 0], [0.36, -0.22], [0.6, 0.22], [1, 0]),
  ahead: curve([0, 0], [0.38, -0.25], [0.6, 0.6, 'hizli'], [0.8, 0.5], [1, 0]),
  trunk: curve([0, 0], [0.3, 1], [0.76, 1], [1, 0]),
  legs: curve([0, 0], [0.36, 0.1], [0.6, -0.22], [1, 0]),
};

/**
 * Unlike the attack curves, which return to 0, these end at 1, so the body stays down. Toppling
 * starts at 0.3, just before the kneel is complete at 0.36, so one runs into the other.
 */
const FALL = {
  kneel: curve([0, 0], [0.36, 1, 'hizli'], [1, 1]),
  topple: curve([0, 0], [0.3, 0], [0.72, 1, 'hizli'], [0.82, 0.96], [0.92, 1], [1, 1]),
};

type LegBones = BoneMap<FourLegBone>;

/** One foot after the other. */
function plod(bones: LegBones, walk: number, phase: number): void {
  for (const [side, s] of SIDES) {
    // The sides are half a cycle apart and each foreleg is a quarter cycle from the hind leg on
    // its side, so the four legs are spread evenly over the cycle.
    const hind = s === 1 ? phase : phase + Math.PI;
    const fore = hind + Math.PI / 2;
    bones[`arka${side}Ust`].rotation.x = 0.3 * walk * Math.sin(hind);
    // The clamp bends the joint only while the upper leg's angle is falling, which is its swing
    // ahead. At hind = PI the bend is the full 0.5 * walk, at hind = 0 it is none.
    bones[`arka${side}Alt`].rotation.x = 0.5 * walk * Math.max(0, -Math.cos(hind));
    bones[`on${side}Ust`].rotation.x = 0.32 * walk * Math.sin(fore);
    bones[`on${side}Alt`].rotation.x = 0.65 * walk * Math.max(0, -Math.cos(fore));
  }
}

/**
 * Bone points are in the space of the whole model, not relative to the parent: hortum2 sits at y
 * 2.25 under hortum1 at y 3. The names must match those that the build step and the part modules
 * pass to boneGroup.
 */
export const buzulMamutu = defineCreature({
  name: 'Buzul Mamutu',
  tier: 'boss',
  desc: 'Buzulun yaşayan dağı. Sırtındaki oklar ve sancaklar, onu avlamaya gelen orduların hatırasıdır.',
  color: FUR,
  edge: 0xa8e4ff,
  radius: 2,
  height: 4.8,
  hp: 2600,
  speed: 2.4,
  stride: 2.2,
  dissolveScale: 1.2,
  attacks: [
    { name: 'Diş Savuruşu', duration: 1.9, hitAt: 1.14, range: 3.6, damage: 60, area: 2.6 },
    { name: 'Buzul Çöküşü', duration: 2.2, hitAt: 1.474, range: 4, damage: 85, area: 5 },
  ],
  death: 2.4,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 1.95, -0.05]],
    ['kafa', 'govde', [0, 3.2, 1.25]],
    ['cene', 'kafa', [0, 2.52, 1.76]],
    ['kulakSol', 'kafa', ear(1)],
    ['kulakSag', 'kafa', ear(-1)],
    ['hortum1', 'kafa', TRUNK[0]],
    ['hortum2', 'hortum1', TRUNK[1]],
    ['hortum3', 'hortum2', TRUNK[2]],
    ['hortum4', 'hortum3', TRUNK[3]],
    ['onSolUst', 'govde', shoulder(1)],
    ['onSolAlt', 'onSolUst', knee(1)],
    ['onSagUst', 'govde', shoulder(-1)],
    ['onSagAlt', 'onSagUst', knee(-1)],
    ['arkaSolUst', 'govde', hip(1)],
    ['arkaSolAlt', 'arkaSolUst', hock(1)],
    ['arkaSagUst', 'govde', hip(-1)],
    ['arkaSagAlt', 'arkaSagUst', hock(-1)],
    ['kuyruk', 'govde', TAIL],
  ],
  build() {
    // The fixed seed gives the same mammoth on each build. Body, head and legs draw from this one
    // generator in turn, so reordering them changes the fur.
    const pelt = peltOf(makeRng(9917));
    return [
      boneGroup('govde', body(pelt)),
      boneGroup('kafa', head(pelt)),
      boneGroup('cene', jaw()),
      mirrored((s) => boneGroup(`kulak${sideName(s)}`, earParts(s))),
      trunk(),
      mirrored((s) => legs(pelt, s)),
      boneGroup('kuyruk', tail()),
    ];
  },
  // Positions are only added to here, so the bones must arrive at their rest positions, or the
  // offsets would pile up from call to call.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, kafa, cene, kulakSol, kulakSag, hortum1, hortum2, hortum3, hortum4, kuyruk } = bones;
    const { onSolUst, onSolAlt, onSagUst, onSagAlt, arkaSolUst, arkaSagUst } = bones;
    const breath = Math.sin(0.9 * t);
    govde.scale.set(1 + 0.012 * breath, 1 + 0.016 * breath, 1);
    govde.position.y += 0.04 * walk * Math.cos(2 * phase);
    govde.rotation.set(0.015 * walk * Math.sin(2 * phase + 0.5), 0, 0.03 * walk * Math.sin(phase));
    kafa.rotation.set(
      0.025 * breath + 0.04 * walk * Math.sin(2 * phase) - 0.12 * alert,
      0.22 * Math.sin(0.33 * t) * (1 - walk) * (1 - alert),
      0.03 * Math.sin(0.5 * t),
    );
    cene.rotation.x = 0.03 + 0.2 * alert;
    // A wave runs down the trunk.
    const curl = (late: number): number => Math.sin(0.8 * t - late);
    const sway = (late: number): number => Math.sin(0.55 * t - late);
    // Each joint also carries the turns of those above it, so small angles add up: at full alert
    // the tip is raised by 0.2 + 0.3 + 0.35 + 0.3 = 1.15 radians.
    hortum1.rotation.set(0.05 * curl(0) - 0.2 * alert + 0.05 * walk * Math.sin(2 * phase), 0.1 * sway(0), 0);
    hortum2.rotation.set(0.08 * curl(0.7) - 0.3 * alert, 0.14 * sway(0.6), 0);
    hortum3.rotation.set(0.12 * curl(1.4) - 0.35 * alert, 0.16 * sway(1.2), 0);
    hortum4.rotation.set(0.18 * curl(2.1) - 0.3 * alert, 0.16 * sway(1.8), 0);
    // The clamp keeps the ears still for half of the cycle and the cube shortens the beat: a sine
    // of 0.5 gives only 0.45 * 0.125 = 0.056.
    const flap = 0.45 * Math.max(0, Math.sin(1.1 * t)) ** 3 + 0.5 * alert;
    kulakSol.rotation.set(0, flap, 0);
    kulakSag.rotation.set(0, -flap, 0);
    kuyruk.rotation.set(0.05 - 0.3 * alert, 0, 0.22 * Math.sin(1.9 * t));
    plod(bones, walk, phase);
    if (atk > 0 && atkKind === 1) {
      const pitch = STOMP.rear(atk);
      // The rear curve dips to -0.05 before it rises. Limbs, trunk and ears use this clamped
      // value, so they don't bend the wrong way during that dip.
      const up = Math.max(0, pitch);
      const squash = STOMP.squash(atk);
      govde.rotation.x = -pitch;
      // Its hind feet stay where they stand.
      kok.position.y += HIP_REACH * Math.sin(up);
      // Tilting by 0.52 draws the hips ahead by 1.15 * (1 - cos 0.52) = 0.15, and the -0.15 that
      // this curve has at 0.5 takes that back.
      kok.position.z += STOMP.ahead(atk);
      arkaSolUst.rotation.x += pitch;
      arkaSagUst.rotation.x += pitch;
      kafa.rotation.set(-0.35 * up + STOMP.nod(atk), 0, 0);
      // The forefeet paddle against each other while it stands tall. The second ramp ends at 0.66,
      // so the paddling is gone before the slam at 0.67.
      const paw = 0.16 * Math.sin(30 * atk) * rampBetween(atk, 0.3, 0.46) * (1 - rampBetween(atk, 0.58, 0.66));
      onSolUst.rotation.x = -1.5 * up + paw;
      onSagUst.rotation.x = -1.25 * up - paw;
      onSolAlt.rotation.x = 2 * up - paw;
      onSagAlt.rotation.x = 1.7 * up + paw;
      hortum1.rotation.x = -1.5 * up;
      hortum2.rotation.x = -1.3 * up;
      hortum3.rotation.x = -1.1 * up;
      hortum4.rotation.x = -up;
      cene.rotation.x = 0.05 + 0.8 * up;
      kulakSol.rotation.y = 1.4 * up;
      kulakSag.rotation.y = -1.4 * up;
      kuyruk.rotation.x = -1.2 * up;
      // At full squash the sides grow to 1.05 and 1.03 while the height falls to 0.93, which keeps
      // the volume nearly the same.
      govde.scale.set(1 + 0.05 * squash, 1 - 0.07 * squash, 1 + 0.03 * squash);
      govde.position.y -= 0.12 * squash;
    } else if (atk > 0) {
      const yaw = SWEEP.yaw(atk);
      const curled = SWEEP.trunk(atk);
      const brace = SWEEP.legs(atk);
      kafa.rotation.set(SWEEP.nod(atk), yaw, SWEEP.tilt(atk));
      // The head hangs on the body and adds its own yaw to this one, so at 0.86 the tusks point
      // 1.3 * 0.86 = 1.12 radians aside.
      govde.rotation.y = 0.3 * yaw;
      kok.position.z += SWEEP.ahead(atk);
      hortum1.rotation.set(-0.5 * curled, 0, 0);
      hortum2.rotation.set(-curled, 0, 0);
      hortum3.rotation.set(-1.2 * curled, 0, 0);
      hortum4.rotation.set(-1.2 * curled, 0, 0);
      cene.rotation.x = 0.05 + 0.5 * curled;
      onSolUst.rotation.x += brace;
      onSagUst.rotation.x += brace;
      arkaSolUst.rotation.x -= 0.7 * brace;
      arkaSagUst.rotation.x -= 0.7 * brace;
      kulakSol.rotation.y = 0.9 * curled;
      kulakSag.rotation.y = -0.9 * curled;
    }
    if (hit > 0) {
      kok.position.z -= 0.08 * hit;
      kafa.rotation.x -= 0.12 * hit;
      kafa.rotation.z += 0.12 * hitShake(hit, 12);
      govde.rotation.z += 0.04 * hitShake(hit, 13);
      hortum2.rotation.x -= 0.4 * hit;
    }
    if (dead > 0) {
      const kneel = FALL.kneel(dead);
      const fallen = FALL.topple(dead);
      // The factor (1 - fallen) takes the kneeling pitch and drop away again as the body rolls
      // onto its side.
      govde.rotation.x = 0.26 * kneel * (1 - fallen);
      govde.position.y -= 0.5 * kneel * (1 - fallen);
      onSolUst.rotation.x = onSagUst.rotation.x = -0.75 * kneel + 0.35 * fallen;
      onSolAlt.rotation.x = onSagAlt.rotation.x = 1.7 * kneel - 0.8 * fallen;
      arkaSolUst.rotation.x = arkaSagUst.rotation.x = 0.3 * fallen;
      kafa.rotation.set(0.3 * kneel - 0.1 * fallen, 0, 0.3 * fallen);
      cene.rotation.x = 0.05 + 0.4 * kneel;
      hortum1.rotation.set(0.15 * kneel, 0, 0);
      hortum2.rotation.set(-0.5 * fallen, 0, 0.3 * fallen);
      hortum3.rotation.set(-0.7 * fallen, 0, 0.3 * fallen);
      hortum4.rotation.set(-0.5 * fallen, 0, 0);
      kulakSol.rotation.y = 0.6 * fallen;
      // The roll turns about the ground point of kok, which would carry the body's pivot from
      // height 1.95 to x -1.93, y 0.29. The shifts below bring it to about x 0.07, y 1.24, over
      // its old place and clear of the ground.
      kok.rotation.z = 1.42 * fallen;
      kok.position.y += 0.95 * fallen;
      kok.position.x += 2 * fallen;
      kuyruk.rotation.x = -0.4 * fallen;
    }
  },
});
