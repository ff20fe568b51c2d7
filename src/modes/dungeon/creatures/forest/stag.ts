/*
 * Gives the stag its numbers, its skeleton and its motion, while the mesh comes from stagParts,
 * which groups its parts under the same bone names. The curves map the progress of an attack or of
 * death, from 0 to 1, to angles and offsets, and pose samples them. Inside pose the layers run
 * from idle and gait to attack, hit and death, so a later layer overwrites or adds to what an
 * earlier one left. Joints are given in the model space of the mesh, not relative to the parent
 * bone.
 */
import { defineCreature } from '../def';
import { curve } from '../motion';
import { hitShake, rampBetween } from '../track';
import { NECK_ROOT, NECK_TOP, stagParts } from './stagbody';
import { HIDE, RUNE } from './staghide';

/** The lord of the forest: it rears up and stamps, or sweeps with its antlers. */

const STOMP = {
  rear: curve([0, 0], [0.16, -0.07], [0.46, 0.78, 'yavas'], [0.56, 0.8], [0.66, 0, 'hizli'], [0.74, 0.07], [1, 0]),
  ahead: curve([0, 0], [0.5, -0.1], [0.66, 0.45, 'hizli'], [1, 0]),
};

/**
 * These curves share one time axis. The neck is wound back to -1 at 0.44 and has whipped across to
 * 1 at 0.6, which is when the blow counts: hitAt 0.96 over duration 1.6. Retiming one curve means
 * retiming the others and hitAt.
 */
const SWEEP = {
  neckDown: curve([0, 0], [0.3, 0.5], [0.7, 0.55], [1, 0]),
  neckTurn: curve([0, 0], [0.34, -0.95], [0.44, -1], [0.6, 1, 'hizli'], [0.74, 0.8], [1, 0]),
  headDown: curve([0, 0], [0.3, 0.25], [0.7, 0.22], [1, 0]),
  headTilt: curve([0, 0], [0.34, -0.3], [0.6, 0.3], [1, 0]),
  turn: curve([0, 0], [0.34, -0.22], [0.6, 0.25], [1, 0]),
  ahead: curve([0, 0], [0.34, -0.2], [0.6, 0.6, 'hizli'], [0.78, 0.5], [1, 0]),
  legs: curve([0, 0], [0.34, 0.12], [0.6, -0.3], [1, 0]),
};

/**
 * The knees are down at 0.38, but the roll already starts at 0.3, so one movement flows into the
 * other. The dip to 0.95 at 0.82 is a small bounce as the body lands.
 */
const FALL = {
  kneel: curve([0, 0], [0.38, 1, 'hizli'], [1, 1]),
  roll: curve([0, 0], [0.3, 0], [0.72, 1, 'hizli'], [0.82, 0.95], [0.92, 1], [1, 1]),
};

/** Upper and lower leg, where in the gait it is, how far it swings and bends. */
const GAIT = [
  ['arkaSolUst', 'arkaSolAlt', 0, 0.4, 0.7],
  ['onSolUst', 'onSolAlt', Math.PI / 2, 0.44, 0.95],
  ['arkaSagUst', 'arkaSagAlt', Math.PI, 0.4, 0.7],
  ['onSagUst', 'onSagAlt', (Math.PI * 3) / 2, 0.44, 0.95],
] as const;

/** Ears and tail twitch now and then. */
const flick = (t: number, offset: number): number => 9 * Math.max(0, Math.sin(1.7 * t + offset) - 0.92);

/**
 * The order of the attacks counts, because pose tells them apart by index: 1 is the sweep,
 * anything else rears up. For the rearing attack 1.452 / 2.2 = 0.66, the point where STOMP.rear is
 * back at 0 and the fore hooves are down.
 */
export const uluGeyik = defineCreature({
  name: 'Ulu Geyik',
  tier: 'boss',
  desc: 'Av Ormanı’nın efendisi. Sırtında çayır, boynuzlarında çiçekler ve fenerler taşır; şaha kalkınca yer titrer.',
  color: HIDE,
  edge: RUNE,
  radius: 1.8,
  height: 4.9,
  hp: 2600,
  speed: 3,
  stride: 2.4,
  dissolveScale: 1.4,
  attacks: [
    { name: 'Şaha Kalkış', duration: 2.2, hitAt: 1.452, range: 3.4, damage: 62, area: 5 },
    { name: 'Boynuz Savurma', duration: 1.6, hitAt: 0.96, range: 3.4, damage: 44, area: 2.8 },
  ],
  death: 2.4,
  glowPulse: ({ t, alert }) => 0.94 + 0.1 * Math.sin(1.6 * t) + 0.18 * alert,
  bones: [
    ['kok', null, [0, 0, 0]],
    // When it rears about this point, the hind hooves stay where they are.
    ['govde', 'kok', [0, 1.56, 0.04]],
    ['boyun', 'govde', NECK_ROOT],
    ['kafa', 'boyun', NECK_TOP],
    ['cene', 'kafa', [0, 2.88, 1.74]],
    ['kulakSol', 'kafa', [0.22, 3.12, 1.5]],
    ['kulakSag', 'kafa', [-0.22, 3.12, 1.5]],
    ['onSolUst', 'govde', [0.36, 1.52, 0.64]],
    ['onSolAlt', 'onSolUst', [0.34, 0.98, 0.68]],
    ['onSagUst', 'govde', [-0.36, 1.52, 0.64]],
    ['onSagAlt', 'onSagUst', [-0.34, 0.98, 0.68]],
    ['arkaSolUst', 'govde', [0.36, 1.56, -0.68]],
    ['arkaSolAlt', 'arkaSolUst', [0.35, 0.92, -0.98]],
    ['arkaSagUst', 'govde', [-0.36, 1.56, -0.68]],
    ['arkaSagAlt', 'arkaSagUst', [-0.35, 0.92, -0.98]],
    ['kuyruk', 'govde', [0, 2.08, -1.26]],
  ],
  build: stagParts,
  // Positions are changed with += and some channels are written only in certain states, so the
  // bones must be back at rest before each call. Otherwise the offsets would pile up from frame to
  // frame.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, boyun, kafa, cene, kulakSol, kulakSag, kuyruk } = bones;
    const { onSolUst, onSolAlt, onSagUst, onSagAlt, arkaSolUst, arkaSagUst } = bones;
    const breath = Math.sin(1.15 * t);
    // The slow looking about fades out as soon as the stag walks or is alert; with either at 1 it
    // is gone.
    const calm = (1 - walk) * (1 - alert);
    govde.position.y += 0.018 * breath + 0.035 * walk * Math.cos(2 * phase);
    govde.rotation.x = 0.02 * walk * Math.sin(2 * phase + 0.5);
    const neckBob = 0.045 * walk * Math.sin(2 * phase);
    boyun.rotation.set(0.025 * breath - 0.1 * alert + neckBob, 0.3 * calm * Math.sin(0.38 * t), 0);
    kafa.rotation.set(0.04 * Math.sin(0.9 * t + 1) + 0.16 * alert, 0.18 * calm * Math.sin(0.38 * t + 0.6), 0);
    cene.rotation.x = 0.02 + 0.1 * alert;
    kulakSol.rotation.set(0, -0.5 * flick(t, 0), 0.06 + 0.25 * alert);
    kulakSag.rotation.set(0, 0.5 * flick(t, 2.4), -0.06 - 0.25 * alert);
    kuyruk.rotation.set(-0.5 * alert - 0.6 * flick(t, 4), 0.14 * Math.sin(2.6 * t), 0);
    for (const [upper, lower, offset, swing, bend] of GAIT) {
      bones[upper].rotation.x = swing * walk * Math.sin(phase + offset);
      // The lower leg bends only while the cosine is negative, which is when the upper leg swings
      // forward. On the way back it stays straight and seems to carry weight.
      bones[lower].rotation.x = bend * walk * Math.max(0, -Math.cos(phase + offset));
    }
    if (atk > 0 && atkKind === 1) {
      boyun.rotation.x = SWEEP.neckDown(atk);
      boyun.rotation.y = SWEEP.neckTurn(atk);
      kafa.rotation.set(SWEEP.headDown(atk), 0, SWEEP.headTilt(atk));
      govde.rotation.y = SWEEP.turn(atk);
      kok.position.z += SWEEP.ahead(atk);
      const legs = SWEEP.legs(atk);
      onSolUst.rotation.x += legs;
      onSagUst.rotation.x += legs;
      arkaSolUst.rotation.x -= 0.8 * legs;
      arkaSagUst.rotation.x -= 0.8 * legs;
    } else if (atk > 0) {
      const rear = STOMP.rear(atk);
      const up = Math.max(0, rear);
      govde.rotation.x = -rear;
      // The hind legs hang 0.72 behind the pivot of the body (z -0.68 against 0.04), so pitching
      // up by rear lowers them by 0.72 * sin(rear). Lifting the root by as much keeps the hooves
      // at ground height: at 0.8 that is about 0.52.
      kok.position.y += 0.72 * Math.sin(up);
      kok.position.z += STOMP.ahead(atk);
      // Cancels the pitch of the body, so the hind legs stay upright under it.
      arkaSolUst.rotation.x += rear;
      arkaSagUst.rotation.x += rear;
      // Neck and head bend against the body and take back 0.85 of its pitch, so the face stays
      // nearly level.
      boyun.rotation.x = 0.55 * rear;
      kafa.rotation.x = 0.3 * rear;
      // Its hooves beat the air while it stands.
      const beat = 0.22 * Math.sin(38 * atk) * rampBetween(atk, 0.3, 0.46) * (1 - rampBetween(atk, 0.56, 0.64));
      // The beat enters the two forelegs with opposite signs, so they paddle in turn. These lines
      // assign, which drops the gait.
      onSolUst.rotation.x = -1.25 * up + beat;
      onSagUst.rotation.x = -1.05 * up - beat;
      onSolAlt.rotation.x = 1.7 * up - 1.5 * beat;
      onSagAlt.rotation.x = 1.45 * up + 1.5 * beat;
      cene.rotation.x = 0.5 * up;
      kuyruk.rotation.x = -0.8 * up;
    }
    // Adds to the pose instead of replacing it, so the flinch also shows in the middle of an
    // attack.
    if (hit > 0) {
      kok.position.z -= 0.1 * hit;
      boyun.rotation.x -= 0.22 * hit;
      kafa.rotation.z += 0.22 * hitShake(hit, 13);
      govde.rotation.z += 0.07 * hitShake(hit, 15);
    }
    if (dead > 0) {
      const kneel = FALL.kneel(dead);
      const roll = FALL.roll(dead);
      // The forward pitch and the sinking belong to kneeling only and fade as the roll takes over.
      govde.rotation.x = 0.32 * kneel * (1 - roll);
      govde.position.y -= 0.3 * kneel * (1 - roll);
      onSolUst.rotation.x = onSagUst.rotation.x = -0.75 * kneel + 0.3 * roll;
      onSolAlt.rotation.x = onSagAlt.rotation.x = 1.75 * kneel - 0.6 * roll;
      arkaSolUst.rotation.x = arkaSagUst.rotation.x = 0.4 * roll;
      boyun.rotation.set(0.45 * kneel + 0.2 * roll, 0, 0.25 * roll);
      kafa.rotation.set(0.3 * kneel, 0, 0);
      cene.rotation.x = 0.35 * kneel;
      kok.rotation.z = 1.46 * roll;
      // Rolled by 1.46, almost a right angle, the lower flank would lie about 0.37 under the
      // ground; the lift brings it back up. The shift in x makes up for part of the way the body
      // tips to the other side.
      kok.position.y += 0.52 * roll;
      kok.position.x += 1.2 * roll;
      kuyruk.rotation.x = -0.4 * roll;
    }
  },
});
