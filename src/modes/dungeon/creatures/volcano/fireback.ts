/*
 * Poses a huge four-legged turtle with a crater, smoke and a lava fountain on its shell. Idle,
 * attack, hit and death each move the neck, head, jaw and tail directly, but record what the
 * trunk, lava and forelegs should do in one shared `Stance`. `pose` applies that stance to the
 * trunk and the fountain once all of them have had their say. The legs come last, since they
 * counter the final stance to keep the feet on the ground.
 */
import type { Point3 } from '../../../../art/models/kit';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature, type PoseState } from '../def';
import { curve, type FourLegBone } from '../motion';
import { hitShake, rampBetween } from '../track';
import { craterSmoke, FIREBACK_LEGS, fountain, head, jaw, jetRing, leg, neck, tail } from './firebackbody';
import { shell } from './firebackshell';
import { CRATER, LAVA_GLOW, SIDE_VENT, shellQuarry } from './firebackstone';
import { driftSmoke } from './kit';

/** A turtle that carries a volcano, which answers when it is angry. */

type TrunkBone = 'kok' | 'govde' | 'boyun' | 'kafa' | 'cene' | 'kuyruk';
type Fireback = BoneMap<TrunkBone | 'duman1' | 'duman2' | 'duman3' | 'lav' | 'halka' | FourLegBone>;

/** How the shell lies, and what its volcano and its forelegs do. */
interface Stance {
  /**
   * Distance the body sinks; negative values raise it.
   */
  drop: number;
  /**
   * Positive tips the front down, so rearing up is negative.
   */
  pitch: number;
  roll: number;
  lavaHeight: number;
  lavaWidth: number;
  /** How high the forelegs are raised to stomp; none while they walk. */
  raised: number | null;
  reach: number;
}

/**
 * Keys are shares of the attack's duration. The foot is down and `land` peaks at 0.65, which is
 * `hitAt` / `duration` = 1.235 / 1.9, so these have to change together.
 */
const STOMP = {
  raise: curve([0, 0], [0.4, 1, 'yavas'], [0.55, 1.04], [0.65, 0, 'hizli'], [1, 0]),
  land: curve([0, 0], [0.61, 0], [0.65, 1, 'hizli'], [0.8, 0.5], [1, 0]),
  reach: curve([0, 0], [0.5, 0.38], [0.82, 0.38], [1, 0]),
};

/** It draws in its head and trembles, then the cone bursts and the ground with it. */
const ERUPT = {
  hold: curve([0, 0], [0.3, 1, 'yavas'], [0.58, 1], [0.636, 0, 'hizli'], [1, 0]),
  release: curve([0, 0], [0.6, 0], [0.636, 1, 'hizli'], [0.74, 0.4], [0.88, 0.1], [1, 0]),
  lava: curve([0, 0], [0.62, 0], [0.66, 1, 'hizli'], [0.78, 0.85], [0.92, 0.2], [1, 0]),
  ring: curve([0, 0], [0.636, 0], [0.675, 1, 'hizli'], [0.78, 0.8], [0.9, 0, 'hizli'], [1, 0]),
};

const FALL = {
  sink: curve([0, 0], [0.45, 1, 'hizli'], [0.58, 0.94], [0.7, 1], [1, 1]),
  head: curve([0, 0], [0.25, 0], [0.75, 1, 'hizli'], [1, 1]),
};

function poseIdle(bones: Fireback, { t, walk, phase, alert }: Readonly<PoseState>): void {
  const { boyun, kafa, cene, kuyruk } = bones;
  // Scales the slow looking about: full at rest, 0.4 of it at a full walk, none when alert.
  const calm = (1 - alert) * (1 - 0.6 * walk);
  const nod = 0.02 * Math.sin(0.7 * t) + 0.03 * walk * Math.sin(2 * phase);
  boyun.rotation.set(-0.04 - 0.2 * alert + nod, 0.3 * calm * Math.sin(0.33 * t) + 0.07 * walk * Math.sin(phase), 0);
  boyun.position.z += 0.12 * alert;
  kafa.rotation.set(0.06 + 0.06 * alert, 0.16 * calm * Math.sin(0.33 * t + 0.6), 0.04 * Math.sin(0.5 * t));
  cene.rotation.x = 0.04 + 0.8 * Math.max(0, Math.sin(0.6 * t + 2) - 0.7) + 0.22 * alert;
  kuyruk.rotation.set(0.05 * Math.sin(1.1 * t), 0.22 * Math.sin(0.8 * t) + 0.2 * walk * Math.sin(phase), 0);
}

/**
 * Holding gives way to release at 0.636, the share of the duration at which the damage falls
 * (1.463 / 2.3). Rotations of neck and head are set afresh here, while their positions add to
 * those from `poseIdle`.
 */
function erupt(bones: Fireback, stance: Stance, x: number, t: number): void {
  const { kok, boyun, kafa, cene, kuyruk, halka } = bones;
  const u = ERUPT.hold(x);
  const v = ERUPT.release(x);
  stance.drop += 0.3 * u - 0.16 * v;
  stance.roll += 0.012 * u * Math.sin(46 * t);
  stance.pitch += 0.006 * u * Math.sin(39 * t) - 0.03 * v;
  boyun.position.z -= 0.45 * u - 0.2 * v;
  kafa.position.z -= 0.2 * u;
  boyun.rotation.set(0.2 * u - 0.42 * v, 0, 0);
  kafa.rotation.set(0.25 * u - 0.2 * v, 0, 0);
  cene.rotation.x = 0.05 + 0.05 * u + 0.75 * v;
  kuyruk.rotation.x = 0.2 * u - 0.5 * v;
  const burst = ERUPT.lava(x);
  // While it holds, the lava flickers between about 0.25 and 0.39; at the full burst, with the
  // hold over, it stands at 0.1 + 1.15 = 1.25.
  stance.lavaHeight = 0.1 + 0.22 * u * (1 + 0.3 * Math.sin(22 * t)) + 1.15 * burst;
  stance.lavaWidth = 0.6 + 0.2 * u + 0.6 * burst;
  const ring = ERUPT.ring(x);
  // Below this the ring keeps the tiny scale `pose` gave it, which hides it outside the burst.
  if (ring > 0.002) halka.scale.set(1, ring, 1);
  // The absolute value lets the ground shake only lift the creature, never sink it. The two ramps
  // fade it in right after the blow and out by 0.86.
  kok.position.y += 0.03 * Math.abs(Math.sin(80 * x)) * rampBetween(x, 0.636, 0.66) * (1 - rampBetween(x, 0.74, 0.86));
}

function stomp(bones: Fireback, stance: Stance, x: number): void {
  const { kok, boyun, kafa, cene, kuyruk } = bones;
  const u = STOMP.raise(x);
  const v = STOMP.land(x);
  stance.pitch = -0.24 * u + 0.05 * v;
  stance.drop += -0.15 * u + 0.1 * v;
  stance.roll -= 0.04 * u;
  stance.raised = u;
  stance.reach = STOMP.reach(x);
  boyun.rotation.set(-0.4 * u + 0.3 * v, 0.2 * u, 0);
  kafa.rotation.set(-0.15 * u + 0.12 * v, 0.15 * u, 0);
  cene.rotation.x = 0.05 + 0.6 * u;
  kuyruk.rotation.x = -0.15 * u;
  kok.position.y += 0.035 * Math.abs(Math.sin(80 * x)) * rampBetween(x, 0.65, 0.67) * (1 - rampBetween(x, 0.74, 0.86));
}

function fall({ boyun, kafa, cene, kuyruk }: Fireback, stance: Stance, dead: number): void {
  const f = FALL.sink(dead);
  const g = FALL.head(dead);
  // Replaces the breathing and any attack's drop, so the body settles at exactly 0.4 whatever it
  // was doing.
  stance.drop = 0.4 * f;
  stance.roll += 0.05 * g;
  boyun.position.z += 0.1 * f;
  boyun.rotation.set(0.3 * g, 0.25 * g, 0);
  kafa.rotation.set(0.08 * g, 0, 0.4 * g);
  cene.rotation.x = 0.35 * g;
  kuyruk.rotation.set(-0.12 * g, 0.3 * g, 0);
  stance.lavaHeight *= 1 - f;
  stance.lavaWidth *= 1 - 0.5 * f;
}

/** Feet stay planted while the body moves; a raised leg rides with it. */
function poseLegs(bones: Fireback, { walk, phase }: Readonly<PoseState>, stance: Stance): void {
  const { drop, pitch, roll, raised, reach } = stance;
  FIREBACK_LEGS.forEach(({ name, hip, offset }, i) => {
    const angle = phase + offset;
    let ahead = 0.32 * walk * Math.sin(angle);
    let swing = -0.1 * walk * Math.sin(angle);
    let bend = 0;
    let planted = 1;
    // `FIREBACK_LEGS` starts with the two forelegs. During a stomp their walking swing is dropped
    // even while `raised` is 0, which is why walking is marked by null instead.
    if (raised !== null && i < 2) {
      // Fully free of the ground from raised = 2/3 on. The limit also covers the overshoot of the
      // raise track to 1.04.
      planted = 1 - Math.min(1, 1.5 * raised);
      swing = (i ? 0.2 : -0.75) * raised;
      bend = (i ? 0.25 : -0.3) * raised;
      if (i === 0) ahead += reach;
    }
    const upper = bones[`${name}Ust`];
    // How far this hip has sunk with the body. With drop 0.1 and pitch 0.05, a hip 1 unit ahead of
    // the middle sinks by about 0.1 + 0.05 = 0.15, and the leg is raised by as much inside the
    // body, which leaves the foot where it was.
    const under = drop + hip[2] * Math.sin(pitch) - hip[0] * Math.sin(roll);
    upper.position.y += 0.2 * walk * Math.max(0, Math.cos(angle)) + under * planted;
    upper.position.z += ahead;
    // A planted leg turns against the body's pitch and roll and so stays upright; a raised one
    // keeps them.
    upper.rotation.set(swing - pitch * planted, 0, -roll * planted);
    // Takes back the swing of the upper leg, so the lower leg keeps its angle apart from `bend`.
    bones[`${name}Alt`].rotation.x = -swing + bend;
  });
}

const [FRONT_LEFT, FRONT_RIGHT, BACK_LEFT, BACK_RIGHT] = FIREBACK_LEGS;
/** Level with the hips, so that leaning does not push the feet. */
const MIDDLE: Point3 = [0, FRONT_LEFT.hip[1], 0];

export const volkanKaplumbagasi = defineCreature({
  name: 'Ateş Sırtlı',
  tier: 'boss',
  desc: 'Kabuğunda tüten bir volkan taşıyan yaşlı kaplumbağa. Öfkelenince sırtındaki dağ ve çevresindeki toprak patlar.',
  color: LAVA_GLOW,
  edge: 0xff9a30,
  radius: 1.9,
  height: 4.2,
  hp: 9800,
  speed: 2.4,
  stride: 4.9,
  dissolveScale: 1.6,
  attacks: [
    { name: 'Dağ Adımı', duration: 1.9, hitAt: 1.235, range: 3.4, damage: 110, area: 2 },
    { name: 'Volkan Öfkesi', duration: 2.3, hitAt: 1.463, range: 4.2, damage: 160, area: 3.4 },
  ],
  death: 2.4,
  glowPulse: ({ t, alert }) => 1 + 0.14 * Math.sin(0.7 * t) + 0.2 * alert,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', MIDDLE],
    ['boyun', 'govde', [0, 1.3, 1.36]],
    ['kafa', 'boyun', [0, 1.52, 2.15]],
    ['cene', 'kafa', [0, 1.3, 2.34]],
    ['kuyruk', 'govde', [0, 1.02, -1.8]],
    ['duman1', 'govde', CRATER],
    ['duman2', 'govde', CRATER],
    ['duman3', 'govde', SIDE_VENT],
    ['lav', 'govde', CRATER],
    ['halka', 'kok', [0, 0, 0]],
    ['onSolUst', 'govde', FRONT_LEFT.hip],
    ['onSolAlt', 'onSolUst', FRONT_LEFT.knee],
    ['onSagUst', 'govde', FRONT_RIGHT.hip],
    ['onSagAlt', 'onSagUst', FRONT_RIGHT.knee],
    ['arkaSolUst', 'govde', BACK_LEFT.hip],
    ['arkaSolAlt', 'arkaSolUst', BACK_LEFT.knee],
    ['arkaSagUst', 'govde', BACK_RIGHT.hip],
    ['arkaSagAlt', 'arkaSagUst', BACK_RIGHT.knee],
  ],
  build() {
    const quarry = shellQuarry();
    return [
      boneGroup('govde', shell(quarry)),
      boneGroup('boyun', neck(quarry)),
      boneGroup('kafa', head(quarry)),
      boneGroup('cene', jaw()),
      FIREBACK_LEGS.map((entry, i) => leg(entry, i, quarry)),
      boneGroup('kuyruk', tail()),
      boneGroup('duman1', craterSmoke(CRATER, 1)),
      boneGroup('duman2', craterSmoke(CRATER, 0.8)),
      boneGroup('duman3', craterSmoke(SIDE_VENT, 0.42)),
      boneGroup('lav', fountain()),
      boneGroup('halka', jetRing()),
    ];
  },
  pose(bones, state) {
    const { t, walk, phase, atk, atkKind, hit, dead } = state;
    const { govde, boyun, kafa, lav, halka } = bones;
    const stance: Stance = {
      drop: -0.025 * Math.sin(0.7 * t),
      pitch: 0,
      roll: 0.03 * walk * Math.sin(phase),
      lavaHeight: 0.1 + 0.03 * Math.sin(3.1 * t),
      lavaWidth: 0.6,
      raised: null,
      reach: 0,
    };
    poseIdle(bones, state);
    driftSmoke(bones.duman1, [0, 1.3, 0.3], 0.12, 0.3, t, dead);
    driftSmoke(bones.duman2, [0.5, 1.3, 0.3], 0.12, 0.3, t, dead);
    driftSmoke(bones.duman3, [0.25, 0.7, 0.45], 0.12, 0.3, t, dead);
    // Hidden by default, and set before the attacks because `erupt` may enlarge it.
    halka.scale.setScalar(0.001);
    if (atk > 0 && atkKind === 1) erupt(bones, stance, atk, t);
    else if (atk > 0) stomp(bones, stance, atk);
    if (hit > 0) {
      stance.roll += 0.025 * hitShake(hit, 12);
      boyun.position.z -= 0.15 * hit;
      kafa.rotation.x -= 0.15 * hit;
    }
    if (dead > 0) fall(bones, stance, dead);
    govde.position.y -= stance.drop;
    govde.rotation.set(stance.pitch, 0, stance.roll);
    // After death the height has shrunk to 0; the limit keeps the scale above zero.
    lav.scale.set(stance.lavaWidth, Math.max(0.001, stance.lavaHeight), stance.lavaWidth);
    poseLegs(bones, state, stance);
  },
});
