/*
 * Defines a large boss: its stats, its skeleton and its pose. Two chains of five bones start from
 * the same spine point: one climbs to the head, the other runs back along the lying part. The pose
 * first settles head, mouth, spin and rise from idle, attack, hit and death, in that order; a loop
 * then bends both chains, and head, tooth rings and lips are set last.
 */
import { Vector3 } from 'three';
import { defineCreature } from '../def';
import { curve } from '../motion';
import { hitShake } from '../track';
import { LIPS, lip, mouthAxis, rockgulperParts, STONE_DARK, spinePoint, TOOTH_RINGS } from './kayayutanbody';

/** A worm in stone armour that rears out of its burrow and comes down with all its weight. */

/** How far its head looks down when it rests. */
const REST_PITCH = 0.3;

const UPRIGHT = ['g1', 'g2', 'g3', 'g4', 'g5'] as const;
const LYING = ['k1', 'k2', 'k3', 'k4', 'k5'] as const;

const LIP_BONES = LIPS.map((number) => [`dudak${number}`, 'kafa', lip(number).root] as const);
/**
 * Vectors are made once, not on every pose. As rotation axes they need to be of unit length.
 */
const HINGES = LIPS.map((number) => [`dudak${number}`, new Vector3(...lip(number).hinge)] as const);

/** How each upright segment bends, from the burrow up. */
type Bends = readonly [number, number, number, number, number];

/**
 * Two weights over the course of an attack: windUp scales the back bends and blow the fore bends,
 * and the pose adds the two.
 */
interface Strike {
  readonly windUp: ReturnType<typeof curve>;
  readonly blow: ReturnType<typeof curve>;
  readonly back: Bends;
  readonly fore: Bends;
}

/**
 * The hit at 1.045 of 1.9 falls on 0.55, where the blow is full. Bends add up along the chain:
 * -0.52 rad drawn back, 1.26 rad struck forward.
 */
const BITE: Strike = {
  windUp: curve([0, 0], [0.4, 1, 'yavas'], [0.47, 1.05], [0.55, 0, 'hizli'], [1, 0]),
  blow: curve([0, 0], [0.45, 0], [0.55, 1, 'hizli'], [0.72, 0.92], [1, 0]),
  back: [-0.08, -0.16, -0.2, -0.16, 0.08],
  fore: [0.3, 0.36, 0.3, 0.22, 0.08],
};
/**
 * Snaps shut between 0.53 and 0.57, around the moment of the hit.
 */
const biteMouth = curve([0, 0.3], [0.35, 1], [0.53, 1.05], [0.57, 0.05, 'hizli'], [0.75, 0.15], [1, 0.3]);
const biteSpin = curve([0, 0], [0.4, 1.5], [0.6, 4], [1, 4.5]);

/**
 * The hit at 1.44 of 2.4 falls on 0.6. The fore bends add up to 1.43 rad, nearly a right angle, so
 * the upright part comes down almost flat.
 */
const CRASH: Strike = {
  windUp: curve([0, 0], [0.42, 1, 'yavas'], [0.5, 1.06], [0.6, 0, 'hizli'], [1, 0]),
  blow: curve([0, 0], [0.5, 0], [0.6, 1, 'hizli'], [0.84, 0.95], [1, 0]),
  back: [-0.04, -0.12, -0.14, -0.1, 0.05],
  fore: [0.42, 0.42, 0.32, 0.22, 0.05],
};

/**
 * The tilts add up to 1.59 rad, about a right angle, so the upright part ends lying on its side.
 */
const FALL = {
  throe: curve([0, 0], [0.25, 1], [0.4, 0.3], [1, 0]),
  topple: curve([0, 0], [0.3, 0], [0.74, 1, 'hizli'], [0.82, 0.95], [0.9, 1], [1, 1]),
  /** To its right, most of all at the burrow. */
  tilt: [0.95, 0.38, 0.16, 0.08, 0.02] as Bends,
};

export const kayaYutan = defineCreature({
  name: 'Kayayutan',
  tier: 'boss',
  desc: 'Dağın içini yiyerek büyümüş zırhlı solucan. Ağzındaki diş çarkları kayayı öğütür; zincirler onu hiç tutamadı.',
  color: STONE_DARK,
  edge: 0xff9a5a,
  radius: 2.3,
  height: 6.4,
  hp: 2600,
  speed: 2.2,
  stride: 1.5,
  dissolveScale: 1,
  attacks: [
    { name: 'Öğüten Isırık', duration: 1.9, hitAt: 1.045, range: 4.4, damage: 48, area: 2.2 },
    { name: 'Dağ Gibi Çöküş', duration: 2.4, hitAt: 1.44, range: 5.2, damage: 72, area: 5 },
  ],
  death: 2.6,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['g1', 'kok', spinePoint(6)],
    ['g2', 'g1', spinePoint(7)],
    ['g3', 'g2', spinePoint(8)],
    ['g4', 'g3', spinePoint(9)],
    ['g5', 'g4', spinePoint(10)],
    ['kafa', 'g5', spinePoint(11)],
    ['dis1', 'kafa', mouthAxis(TOOTH_RINGS[0].z)],
    ['dis2', 'kafa', mouthAxis(TOOTH_RINGS[1].z)],
    ...LIP_BONES,
    ['k1', 'kok', spinePoint(6)],
    ['k2', 'k1', spinePoint(5)],
    ['k3', 'k2', spinePoint(4)],
    ['k4', 'k3', spinePoint(3)],
    ['k5', 'k4', spinePoint(2)],
  ],
  build: rockgulperParts,
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    let headPitch = REST_PITCH - 0.15 * alert;
    let headTurn = 0.3 * Math.sin(0.35 * t) * (1 - alert) * (1 - walk);
    let mouth = 0.3 + 0.9 * Math.max(0, Math.sin(0.5 * t) - 0.6) + 0.25 * alert;
    let spin = 0.4 * t;
    let rise = 0;
    let slither = 1;
    const crashes = atkKind === 1;
    const strike = crashes ? CRASH : BITE;
    // Both weights are 0 outside an attack.
    const windUp = atk > 0 ? strike.windUp(atk) : 0;
    const blow = atk > 0 ? strike.blow(atk) : 0;
    if (atk > 0 && crashes) {
      rise = 0.45 * windUp - 0.15 * blow;
      headPitch = REST_PITCH * (1 - blow) - 0.25 * windUp + 0.1 * blow;
      mouth = 0.3 + 0.7 * windUp + 0.3 * blow;
      spin += 3 * windUp + 2 * blow;
      slither = 1 - 0.5 * blow;
    } else if (atk > 0) {
      rise = 0.15 * windUp;
      headPitch = REST_PITCH * (1 - 0.6 * blow) - 0.35 * windUp;
      headTurn = 0;
      mouth = biteMouth(atk);
      spin += biteSpin(atk);
    }
    if (hit > 0) {
      mouth += 0.5 * hit;
      headPitch -= 0.2 * hit;
    }
    const throe = dead > 0 ? FALL.throe(dead) : 0;
    const topple = dead > 0 ? FALL.topple(dead) : 0;
    // Replaces what the attack and the hit have set, so a strike cut short by death leaves no
    // trace in these amounts.
    if (dead > 0) {
      headPitch = REST_PITCH * (1 - topple) + 0.15 * topple;
      headTurn = 0;
      mouth = 0.3 + 0.8 * throe + 0.6 * topple;
      spin = 0.4 * t;
      slither = 1 - topple;
      rise = -0.05 * topple;
    }
    // Declared outside the loop because the head needs the last segment's value afterwards, to
    // lean half of it back.
    let bend = 0;
    for (let k = 0; k < 5; k++) {
      bend = 0.035 * Math.sin(0.6 * t - 0.7 * k) + 0.07 * walk * Math.sin(phase - 0.8 * k);
      let pitch = 0.025 * Math.sin(0.45 * t - 0.6 * k) + 0.03 * walk * Math.sin(2 * phase - k);
      if (k === 2) pitch -= 0.05 * alert;
      if (atk > 0) {
        // Idle sway fades as the strike takes hold: at a weight of 1 only the strike's own bends
        // remain.
        pitch *= 1 - Math.max(windUp, blow);
        pitch += (strike.back[k] ?? 0) * windUp + (strike.fore[k] ?? 0) * blow;
        if (crashes && k === 2) bend += 0.03 * Math.sin(60 * atk) * blow;
      }
      if (hit > 0 && k > 0 && k < 4) pitch -= 0.07 * hit;
      if (hit > 0 && k === 2) bend += 0.08 * hitShake(hit, 11);
      if (dead > 0) {
        // Assigned, not added, so sway, tremble and hit shake end here. The throe pulls the other
        // way, more with each segment upward.
        bend = (FALL.tilt[k] ?? 0) * topple - 0.03 * throe * (k + 1);
        pitch = 0.04 * throe + (k === 4 ? 0.1 : 0.03) * topple;
      }
      bones[UPRIGHT[k] ?? 'g5'].rotation.set(pitch, 0, bend);
      const wave = 0.16 * walk * Math.sin(phase - 0.9 * k) + 0.03 * Math.sin(0.5 * t - 0.6 * k);
      bones[LYING[k] ?? 'k5'].rotation.y = slither * wave;
    }
    // The first upright bone carries the rest of that chain and the head, so they rise together
    // while the lying part stays down.
    bones.g1.position.y += rise;
    bones.kafa.rotation.set(headPitch, headTurn, -0.5 * bend);
    // They grind against each other.
    bones.dis1.rotation.z = spin;
    bones.dis2.rotation.z = -1.3 * spin;
    for (let i = 0; i < HINGES.length; i++) {
      const [name, hinge] = HINGES[i] as (typeof HINGES)[number];
      // Opening stops at 1.25, which is 1.5 rad, however much a hit adds to an open mouth. The
      // index shifts the small tremble from lip to lip.
      bones[name].quaternion.setFromAxisAngle(hinge, 1.2 * Math.min(1.25, mouth) + 0.03 * Math.sin(2 * t + i));
    }
  },
});
