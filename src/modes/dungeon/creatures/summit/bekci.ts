/*
 * Describes and poses a boss: a tree of named bones, a stance for idling and walking, two attacks,
 * a death and a glow that follows them. `pose` writes the whole stance first, lets an attack write
 * over parts of it, adds the flinch, and lets death write over the result. Joint turns are mostly
 * set outright, while shifts of the root bone `kok` add up from step to step. Leg values travel as
 * return values, so the last move to run decides them, and `poseLegs` applies them once at the
 * end.
 */
import { type BoneMap, defineCreature, type PoseState } from '../def';
import { curve } from '../motion';
import { hitShake } from '../track';
import { grip } from './bekciarms';
import { keeperBody } from './bekcibody';
import { FROST_EDGE, type LegPose, legPoser } from './kit';

/** The last guardian of the frozen castle. Its sword breaks walls; its shield shakes the ground. */

const QUAKE = {
  heave: curve([0, 0], [0.45, 1, 'yavas'], [0.53, 1.05], [0.6, 0, 'hizli'], [1, 0]),
  slam: curve([0, 0], [0.54, 0], [0.6, 1, 'hizli'], [0.84, 0.95], [1, 0]),
};

/**
 * As in QUAKE, a wind-up hands over to a blow: `raise` peaks at 0.54 and is gone at 0.62, just
 * when `strike` is full. Both are 0 at shares 0 and 1, so the move starts and ends on REST. The
 * share of the full blow must agree with STRIKES.
 */
const SMASH = {
  raise: curve([0, 0], [0.46, 1, 'yavas'], [0.54, 1.04], [0.62, 0, 'hizli'], [1, 0]),
  strike: curve([0, 0], [0.54, 0], [0.62, 1, 'hizli'], [0.86, 0.95], [1, 0]),
};

/** When each attack's blow lands, as a share of it. */
const STRIKES = [0.62, 0.6] as const;

/**
 * The knee lands at 0.62, about 1.7 s into the 2.8 s death, and rebounds slightly before it
 * settles. Both curves end at 1, so the body stays down.
 */
const FALL = {
  kneel: curve([0, 0], [0.3, 0.3], [0.62, 1, 'hizli'], [0.7, 0.96], [0.78, 1], [1, 1]),
  slump: curve([0, 0], [0.6, 0], [1, 1, 'yavas']),
};

/** Its core beats once in about four and a half seconds. */
const heartbeat = (t: number): number => Math.max(0, Math.sin(1.4 * t)) ** 8;

/**
 * These lengths repeat the drops between leg joints in BONES: 4.4 - 2.3 = 2.1 and 2.3 - 0.55 =
 * 1.75. Change them together.
 */
const poseLegs = legPoser(2.1, 1.75);

/**
 * Name, parent and joint position. Positions are in model space, not relative to the parent:
 * `kafa` stands at 8.2 although its parent is at 4.9. Left is +x, and a parent is listed before
 * its children.
 */
const BONES = [
  ['kok', null, [0, 0, 0]],
  ['kalca', 'kok', [0, 4.4, 0]],
  ['govde', 'kalca', [0, 4.9, 0]],
  ['kafa', 'govde', [0, 8.2, 0.1]],
  ['pelerin', 'govde', [0, 7.75, -1.15]],
  ['pelerinAlt', 'pelerin', [0, 4.7, -1.33]],
  ['kolSol', 'govde', [1.95, 7.4, 0]],
  ['onKolSol', 'kolSol', [2.25, 5.75, 0.12]],
  ['kalkan', 'onKolSol', grip(1)],
  ['kolSag', 'govde', [-1.95, 7.4, 0]],
  ['onKolSag', 'kolSag', [-2.25, 5.75, 0.12]],
  ['kilic', 'onKolSag', grip(-1)],
  ['bacakSol', 'kalca', [0.82, 4.4, 0]],
  ['bacakSolAlt', 'bacakSol', [0.82, 2.3, 0.1]],
  ['ayakSol', 'bacakSolAlt', [0.82, 0.55, 0]],
  ['bacakSag', 'kalca', [-0.82, 4.4, 0]],
  ['bacakSagAlt', 'bacakSag', [-0.82, 2.3, 0.1]],
  ['ayakSag', 'bacakSagAlt', [-0.82, 0.55, 0]],
] as const;

/**
 * The names come from BONES as literal types, so a misspelt bone fails to compile.
 */
type Keeper = BoneMap<(typeof BONES)[number][0]>;
type Legs = readonly [left: LegPose, right: LegPose];

/** How it stands, in radians; every move starts from here. The shield is on its left arm, the sword in its right hand. */
const REST = {
  torso: 0.04,
  shieldArm: -0.12,
  shieldArmOut: 0.06,
  shieldForearm: -0.35,
  shield: -0.25,
  swordArm: -0.1,
  swordArmOut: -0.08,
  swordForearm: -0.45,
  sword: 0.95,
  cloak: 0.03,
  cloakHem: 0.04,
} as const;

/** It breathes, looks around and walks heavily, swaying from side to side. */
function stand(bones: Keeper, { t, walk, phase, alert }: Readonly<PoseState>): Legs {
  // Has to run before any other move: `smash` leaves `onKolSol` alone, for example, and both
  // attacks add their cloak turns to the ones set here.
  const { kok, kalca, govde, kafa, kolSol, onKolSol, kalkan, kolSag, onKolSag, kilic, pelerin, pelerinAlt } = bones;
  // Swings between -1 and 1 in full walk and is 0 at rest. Each arm takes the opposite sign to the
  // leg on its side.
  const step = walk * Math.sin(phase);
  govde.rotation.set(REST.torso + 0.01 * heartbeat(t) + 0.05 * walk + 0.04 * alert, -0.08 * step, 0.06 * step);
  // Either walking or full alertness brings this to 0, so the head then faces forward.
  const look = 0.25 * Math.sin(0.25 * t) * (1 - walk) * (1 - alert);
  kafa.rotation.set(-0.03 + 0.015 * Math.sin(0.6 * t) - 0.08 * alert, look, 0);
  kolSol.rotation.set(REST.shieldArm - 0.12 * step, 0, REST.shieldArmOut);
  onKolSol.rotation.x = REST.shieldForearm - 0.25 * alert;
  kalkan.rotation.set(0, REST.shield - 0.35 * alert, 0);
  kolSag.rotation.set(REST.swordArm + 0.15 * step, 0, REST.swordArmOut);
  onKolSag.rotation.x = REST.swordForearm - 0.25 * alert;
  kilic.rotation.x = REST.sword - 0.35 * alert;
  pelerin.rotation.x = REST.cloak + 0.02 * Math.sin(0.7 * t) + 0.08 * walk;
  // The hem trails the upper cloak by 0.8 radians of the wave, a little over a second.
  pelerinAlt.rotation.x = REST.cloakHem + 0.03 * Math.sin(0.7 * t - 0.8) + 0.1 * walk;
  kalca.rotation.set(0, 0.06 * step, -0.05 * step);
  // Added, not set, so whatever the root holds on entry stays in the result.
  kok.position.x += 0.25 * step;
  // Swing, then knee bend. The left knee bends while cos(phase) is negative and the right while it
  // is positive, so they take turns.
  return [
    [0.3 * step, 0.65 * walk * Math.max(0, -Math.cos(phase))],
    [-0.3 * step, 0.65 * walk * Math.max(0, Math.cos(phase))],
  ];
}

/** It heaves its shield up and slams it into the ground. */
function quake(bones: Keeper, share: number): Legs {
  const { kok, govde, kafa, kolSol, onKolSol, kalkan, kolSag, kilic, pelerin, pelerinAlt } = bones;
  const heave = QUAKE.heave(share);
  const slam = QUAKE.slam(share);
  // The larger of the two, not their sum, carries the shield's turn from heave into slam without
  // doubling it. At share 0.6 it gives -0.25 - 1.1 = -1.35.
  const most = Math.max(heave, slam);
  kalkan.rotation.set(0.1 * slam, REST.shield - 1.1 * most, 0.05 * slam);
  kolSol.rotation.set(
    REST.shieldArm - 1.25 * heave - 0.63 * slam,
    -0.3 * most,
    REST.shieldArmOut + 0.15 * heave - 0.12 * slam,
  );
  // At full slam the forearm is straight: -0.35 + 0.35 = 0.
  onKolSol.rotation.x = REST.shieldForearm - 0.35 * heave + 0.35 * slam;
  govde.rotation.x = REST.torso - 0.2 * heave + 0.75 * slam;
  govde.rotation.y = -0.25 * heave + 0.15 * slam;
  kafa.rotation.x = -0.15 * heave + 0.2 * slam;
  kolSag.rotation.set(REST.swordArm + 0.25 * heave + 0.1 * slam, 0, REST.swordArmOut - 0.3 * heave - 0.25 * slam);
  kilic.rotation.x = REST.sword - 0.3 * heave - slam;
  kok.position.z += -0.3 * heave + 0.7 * slam;
  pelerin.rotation.x += 0.15 * heave - 0.6 * slam;
  pelerinAlt.rotation.x += 0.2 * heave + 0.1 * slam;
  return [
    [-0.15 * heave - 1.2 * slam, 0.15 * heave + 1.9 * slam],
    [0.2 * heave + 0.6 * slam, 0.1 * heave + 0.76 * slam],
  ];
}

/** It raises its sword over its head and brings it down before itself. */
function smash(bones: Keeper, share: number): Legs {
  const { kok, govde, kafa, kolSol, kalkan, kolSag, onKolSag, kilic, pelerin, pelerinAlt } = bones;
  const raise = SMASH.raise(share);
  const strike = SMASH.strike(share);
  // At full raise the arm stands at -0.1 - 2.85 = -2.95, almost half a turn from hanging down; the
  // strike brings it to -1.15.
  kolSag.rotation.set(REST.swordArm - 2.85 * raise - 1.05 * strike, 0, REST.swordArmOut + 0.3 * raise + 0.2 * strike);
  onKolSag.rotation.x = REST.swordForearm - 0.45 * raise + 0.15 * strike;
  kilic.rotation.x = REST.sword - 0.95 * raise + 0.9 * strike;
  kolSol.rotation.set(REST.shieldArm - 0.3 * raise, 0, REST.shieldArmOut + 0.35 * raise);
  kalkan.rotation.y = REST.shield - 0.2 * raise;
  govde.rotation.x = REST.torso - 0.22 * raise + 0.5 * strike;
  govde.rotation.y = 0.22 * raise - 0.2 * strike;
  kafa.rotation.x = -0.25 * raise + 0.15 * strike;
  kok.position.z += -0.4 * raise + 1.1 * strike;
  pelerin.rotation.x += 0.15 * raise - 0.4 * strike;
  pelerinAlt.rotation.x += 0.15 * raise + 0.12 * strike;
  return [
    [-0.2 * raise - 0.7 * strike, 0.15 * raise + 0.85 * strike],
    [0.25 * raise + 0.5 * strike, 0.15 * raise + 0.04 * strike],
  ];
}

/** Onto its left knee, the sword planted before it. */
function fall(bones: Keeper, share: number): Legs {
  const { kok, kalca, govde, kafa, kolSol, onKolSol, kalkan, kolSag, onKolSag, kilic, pelerin, pelerinAlt } = bones;
  const kneel = FALL.kneel(share);
  const slump = FALL.slump(share);
  // Clears the sway that `stand` gave the hips, which would otherwise tilt the kneeling body.
  kalca.rotation.set(0, 0, 0);
  govde.rotation.set(0.12 * kneel + 0.12 * slump, -0.1 * kneel, 0.04 * kneel);
  kafa.rotation.set(0.45 * kneel + 0.25 * slump, -0.15 * kneel, 0.1 * slump);
  kolSag.rotation.set(-0.75 * kneel, 0, REST.swordArmOut + 0.05 * kneel);
  onKolSag.rotation.x = REST.swordForearm - 0.35 * kneel;
  kilic.rotation.x = REST.sword + 1.2 * kneel;
  kolSol.rotation.set(REST.shieldArm + 0.05 * kneel, 0, REST.shieldArmOut + 0.2 * kneel);
  onKolSol.rotation.x = REST.shieldForearm - 0.2 * kneel;
  kalkan.rotation.set(0, REST.shield, 0.15 * kneel);
  pelerin.rotation.x = REST.cloak - 0.2 * kneel;
  pelerinAlt.rotation.x = REST.cloakHem + 0.05 * kneel;
  kok.position.z += 0.3 * kneel;
  return [
    [0.1 * kneel, 1.55 * kneel],
    [-1.35 * kneel, 1.45 * kneel],
  ];
}

/**
 * The order of `attacks` is the meaning of `atkKind`: 1 is the quake, anything else the smash.
 * Each `hitAt` is the duration times its entry in STRIKES, 3 * 0.62 = 1.86 and 2.6 * 0.6 = 1.56,
 * so damage, pose and flare fall together.
 */
export const satoBekcisi = defineCreature({
  name: 'Şato Bekçisi',
  tier: 'boss',
  desc: 'Donmuş şatonun son bekçisi. Yaşayan taştan bedeninde ayaz çekirdeği atar; kule kalkanı ve buz kılıcı yol vermez.',
  color: 0x3c4458,
  edge: FROST_EDGE,
  radius: 3,
  height: 10.5,
  hp: 4200,
  speed: 1.2,
  stride: 1.2,
  dissolveScale: 0.9,
  attacks: [
    { name: 'Kale Yıkan', duration: 3, hitAt: 1.86, range: 8, damage: 85, area: 7.5 },
    { name: 'Kalkan Sarsıntısı', duration: 2.6, hitAt: 1.56, range: 10, damage: 65, area: 10 },
  ],
  death: 2.8,
  glowPulse({ t, alert, atk, atkKind, dead }) {
    let glow = 0.9 + 0.45 * heartbeat(t) + 0.3 * alert;
    if (atk > 0) {
      // The flare starts 0.04 before this share and is gone 0.3 after it: for the smash, from 0.58
      // through a peak of 2 at 0.62 to 0.92.
      const blow = STRIKES[atkKind === 1 ? 1 : 0];
      const since = atk - blow;
      // It swells until the blow lands, flares up and dies down.
      glow += 0.35 * Math.min(1, atk / blow) + 2 * Math.max(0, since < 0 ? 1 + since / 0.04 : 1 - since / 0.3);
    }
    // In death the light flickers up to 1.8 times as bright, and the flicker fades out as `dead`
    // nears 1.
    return dead > 0 ? glow * (1 + 0.8 * Math.max(0, Math.sin(40 * dead)) * (1 - dead)) : glow;
  },
  bones: BONES,
  build: keeperBody,
  pose(bones, state) {
    const { atk, atkKind, hit, dead } = state;
    let legs = stand(bones, state);
    if (atk > 0) legs = atkKind === 1 ? quake(bones, atk) : smash(bones, atk);
    if (hit > 0) {
      bones.govde.rotation.x -= 0.08 * hit;
      bones.kafa.rotation.z += 0.12 * hitShake(hit, 10);
      bones.kok.position.z -= 0.15 * hit;
      bones.pelerinAlt.rotation.x += 0.15 * hit;
    }
    // Death sets every joint that the earlier steps turned, so only their shifts of the root carry
    // through.
    if (dead > 0) legs = fall(bones, dead);
    poseLegs(bones, ...legs);
  },
});
