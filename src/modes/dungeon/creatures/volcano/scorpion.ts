/*
 * Poses a scorpion from the creature state and registers its stats, bones and attacks. A pose
 * starts as an idle stance of plain numbers, which an attack, a hit and death then change in that
 * order before it is written to the tail, claws and legs. Some motion skips the stance and goes
 * straight to kok, govde and the first tail bone. The legs come last, because they depend on the
 * body pitch and drop that the earlier steps settled on.
 */
import { type BoneMap, defineCreature, type PoseState } from '../def';
import { curve, SIDES, type Side } from '../motion';
import { hitShake, rampBetween } from '../track';
import { buildScorpion, clawJoints, SCORPION_TAIL, scorpionHip } from './scorpionbody';

/** A scorpion of volcanic glass: a big left claw, a small right one, and a tail that waits above both. */

const NUMBERS = [1, 2, 3, 4] as const;
/**
 * Built from the literal values in NUMBERS, so the loop in poseLegs can index the bone map with a
 * composed name and still be type-checked.
 */
type LegBone = `bacak${(typeof NUMBERS)[number]}${Side}`;
type TailBone = `kuyruk${1 | 2 | 3 | 4 | 5}` | 'igne';
type ArmBone = `${'kol' | 'onKol' | 'kiskac'}${Side}`;
type Scorpion = BoneMap<'kok' | 'govde' | TailBone | ArmBone | LegBone>;

interface Arm {
  /**
   * Rotation around x; negative raises the claw.
   */
  pitch: number;
  /**
   * Raw rotation around y, not mirrored: positive turns the arm towards +x, which is outward for
   * the left claw and inward for the right.
   */
  yaw: number;
  fore: number;
  /**
   * 0 is shut and 1 turns the finger by 0.75 radians. Slightly negative values press it past shut.
   */
  open: number;
}

/** What the moment asks of it, before any bone turns. */
interface Stance {
  /**
   * Lowers govde, and pose also turns it into leg lift. Lowering the body by another route would
   * push the feet down with it.
   */
  drop: number;
  /** From its root to the last segment. */
  tail: [number, number, number, number, number];
  sting: number;
  sway: number;
  readonly left: Arm;
  readonly right: Arm;
  legLift: number;
  /** How far its legs have folded in death. */
  folded: number;
}

/**
 * Keys run over the attack's progress from 0 to 1. The strike peaks at 0.577 because the attack's
 * hitAt of 0.981 divided by its duration of 1.7 is 0.577, so a change to either number means
 * moving these keys too.
 */
const STING = {
  cock: curve([0, 0], [0.36, 1, 'yavas'], [0.44, 1.05], [0.577, 0, 'hizli'], [1, 0]),
  strike: curve([0, 0], [0.44, 0], [0.577, 1, 'hizli'], [0.72, 0.96], [1, 0]),
  ahead: curve([0, 0], [0.4, -0.18], [0.577, 0.5, 'hizli'], [0.74, 0.44], [1, 0]),
  drop: curve([0, 0], [0.4, 0.07], [0.577, 0.03], [1, 0]),
  pitch: curve([0, 0], [0.4, -0.1], [0.577, 0.1, 'hizli'], [0.74, 0.08], [1, 0]),
};

/** The left claw first, the right one right after it. */
const PINCH = {
  left: curve([0, 0], [0.34, 1, 'yavas'], [0.42, 1], [0.5, -1, 'hizli'], [0.68, -0.8], [1, 0]),
  leftOpen: curve([0, 0.2], [0.3, 0.95], [0.46, 1], [0.5, -0.06, 'hizli'], [0.74, 0], [1, 0.2]),
  right: curve([0, 0], [0.4, 0.8], [0.5, 0.8], [0.6, -1, 'hizli'], [0.76, -0.7], [1, 0]),
  rightOpen: curve([0, 0.2], [0.4, 0.9], [0.56, 0.95], [0.6, -0.05, 'hizli'], [0.8, 0], [1, 0.2]),
  ahead: curve([0, 0], [0.34, -0.2], [0.5, 0.55, 'hizli'], [0.7, 0.45], [1, 0]),
  yaw: curve([0, 0], [0.34, 0.2], [0.5, -0.16, 'hizli'], [0.6, 0.08], [0.8, 0], [1, 0]),
  pitch: curve([0, 0], [0.34, -0.06], [0.5, 0.07], [1, 0]),
  tail: curve([0, 0], [0.34, -0.15], [0.5, 0.2], [1, 0]),
  sting: curve([0, 0], [0.34, -0.2], [0.5, 0.3], [1, 0]),
};

/** It sinks, its legs fold, then the tail flops to the side. */
const FALL = {
  sink: curve([0, 0], [0.4, 1, 'hizli'], [0.54, 0.9], [0.7, 1], [1, 1]),
  flop: curve([0, 0], [0.25, 0], [0.75, 1, 'hizli'], [0.84, 0.94], [0.94, 1], [1, 1]),
};

/**
 * Returns a fresh object on every call, so the later steps may change it in place without carrying
 * anything over to the next frame.
 */
function idleStance({ t, walk, phase, alert }: Readonly<PoseState>): Stance {
  const breath = Math.sin(1.9 * t);
  // Stays at zero until the sine passes 0.86, then peaks at 5 * 0.14 = 0.7. The stinger therefore
  // flicks briefly about once every 2.3 seconds instead of swinging evenly.
  const twitch = 5 * Math.max(0, Math.sin(2.7 * t) - 0.86);
  const step = Math.sin(phase) * walk;
  return {
    drop: 0.03 * alert,
    tail: [
      0.02 + 0.02 * breath + 0.1 * alert,
      0.03 + 0.06 * alert,
      0.02 + 0.05 * alert,
      0.02 + 0.05 * alert,
      0.03 + 0.05 * alert,
    ],
    sting: 0.08 * Math.sin(1.6 * t) + 0.25 * twitch + 0.3 * alert,
    sway: 0.12 * Math.sin(0.8 * t) + 0.1 * step,
    left: {
      pitch: -0.3 * alert + 0.03 * breath,
      yaw: 0.2 * alert + 0.12 * step,
      fore: 0,
      open: 0.18 + 0.3 * Math.max(0, Math.sin(1.3 * t)) + 0.5 * alert,
    },
    right: {
      pitch: -0.36 * alert - 0.03 * breath,
      yaw: -0.2 * alert + 0.12 * step,
      fore: 0,
      open: 0.18 + 0.35 * Math.max(0, Math.sin(1.7 * t + 2)) + 0.5 * alert,
    },
    legLift: 0,
    folded: 0,
  };
}

/**
 * The tail, sting and sway are replaced, which drops their idle motion, while the claws' yaw and
 * pitch are added to what idleStance gave them.
 */
function stingForward({ kok, govde }: Scorpion, stance: Stance, v: number): void {
  const cock = STING.cock(v);
  const strike = STING.strike(v);
  // At contact cock is 0 and strike is 1: the root joint throws the whole chain forward by 1.52,
  // while the other four bend back by 1.06 in total and straighten the curl, which gives the
  // reach.
  stance.tail = [
    -0.3 * cock + 1.52 * strike,
    0.14 * cock - 0.15 * strike,
    0.14 * cock - 0.31 * strike,
    0.16 * cock - 0.25 * strike,
    0.2 * cock - 0.35 * strike,
  ];
  stance.sting = -0.45 * cock + 0.42 * strike;
  // A fast tremble while the stinger is in, faded in from 0.58 to 0.62 and out from 0.7 to 0.85 so
  // that it has no hard edge.
  stance.sway = 0.03 * Math.sin(60 * v) * rampBetween(v, 0.58, 0.62) * (1 - rampBetween(v, 0.7, 0.85));
  stance.drop += STING.drop(v);
  kok.position.z += STING.ahead(v);
  govde.rotation.x = STING.pitch(v);
  const { left, right } = stance;
  const spread = 0.5 * cock + 0.4 * strike;
  left.yaw += spread;
  right.yaw -= spread;
  left.pitch -= 0.25 * cock;
  right.pitch -= 0.25 * cock;
  left.open = right.open = 0.5 + 0.3 * cock;
}

function pinchTwice({ kok, govde }: Scorpion, stance: Stance, v: number): void {
  const { left, right } = stance;
  // Positive is the wind-up and negative the snap, so each sign gets its own scale: 1 opens the
  // arm outward by 0.5, -1 brings it inward by 0.22. The snap is keyed at 0.5, which matches hitAt
  // 0.6 in a duration of 1.2; the right claw follows at 0.6.
  const first = PINCH.left(v);
  left.yaw = first > 0 ? 0.5 * first : 0.22 * first;
  left.pitch = -0.25 * Math.max(0, first) + 0.08 * Math.max(0, -first);
  left.fore = -0.12 * Math.max(0, -first) + 0.25 * Math.max(0, first);
  left.open = PINCH.leftOpen(v);
  const second = PINCH.right(v);
  // Both signs are flipped against the left claw, because yaw is not mirrored between the sides.
  right.yaw = second > 0 ? -0.45 * second : -0.2 * second;
  right.fore = 0.1 * Math.max(0, -second);
  right.open = PINCH.rightOpen(v);
  kok.position.z += PINCH.ahead(v);
  govde.rotation.y += PINCH.yaw(v);
  govde.rotation.x = PINCH.pitch(v);
  stance.tail[0] += PINCH.tail(v);
  stance.sting += PINCH.sting(v);
}

/**
 * Mostly assigns instead of adding, so it overrides the idle, attack and hit values it touches and
 * the body ends in the same heap whatever it was doing.
 */
function fall({ govde, kuyruk1 }: Scorpion, stance: Stance, dead: number): void {
  const sink = FALL.sink(dead);
  const flop = FALL.flop(dead);
  stance.drop = 0.23 * sink;
  govde.rotation.z = 0.06 * flop;
  // Rolls the tail over sideways at its root; the other segments follow as children.
  kuyruk1.rotation.z = 1.32 * flop;
  stance.tail = [-0.1 * flop, 0.2 * flop, 0.25 * flop, 0.3 * flop, 0.3 * flop];
  stance.sting = 0.4 * flop;
  stance.sway = 0;
  const open = 0.2 + 0.6 * sink;
  Object.assign(stance.left, { pitch: 0, yaw: 0.35 * sink, open });
  Object.assign(stance.right, { pitch: 0, yaw: -0.3 * sink, open });
  stance.legLift = 0.12 * sink;
  stance.folded = sink;
}

function poseLegs(bones: Scorpion, { t, walk, phase }: Readonly<PoseState>, lift: number, folded: number): void {
  for (const [side, a] of SIDES) {
    for (const number of NUMBERS) {
      const i = number - 1;
      // Neighbours in a row and legs facing each other are half a cycle apart, and each row
      // further back is shifted by another 0.35.
      const angle = phase + ((i + (a > 0 ? 0 : 1)) % 2) * Math.PI + 0.35 * i;
      // Folding fades the walk out and splays the rows instead: at folded 1 the front pair turns
      // 0.27 forward and the last pair 0.27 back.
      const swing = 0.36 * Math.sin(angle) * walk * (1 - folded) + folded * (1.5 - i) * 0.18;
      // The cosine is positive while the sine in swing is rising, so a foot leaves the ground on
      // its way forward and is down on its way back.
      const step = 0.26 * Math.max(0, Math.cos(angle)) * walk + 0.012 * Math.sin(1.1 * t + 1.7 * i + a);
      const high = step + lift * (1 + (i % 2) * 0.15 * folded);
      // The x turn cancels the pitch of govde, the legs' parent. The factor a mirrors the other
      // two, so that positive swing means forward and positive high means up on both sides.
      bones[`bacak${number}${side}`].rotation.set(-bones.govde.rotation.x, -a * swing, a * high);
    }
  }
}

function takeStance(bones: Scorpion, stance: Stance): void {
  const { tail, sway, left, right } = stance;
  bones.govde.position.y -= stance.drop;
  bones.kuyruk1.rotation.x = tail[0];
  // Only x and y are written here, since fall may already have set z on this bone. The sway shares
  // add up along the chain: 1 + 0.6 + 0.5 + 0.4 makes 2.5 times sway at the tip.
  bones.kuyruk1.rotation.y = sway;
  bones.kuyruk2.rotation.set(tail[1], 0.6 * sway, 0);
  bones.kuyruk3.rotation.set(tail[2], 0.5 * sway, 0);
  bones.kuyruk4.rotation.set(tail[3], 0.4 * sway, 0);
  bones.kuyruk5.rotation.set(tail[4], 0, 0);
  bones.igne.rotation.set(stance.sting, 0, 0);
  bones.kolSol.rotation.set(left.pitch, left.yaw, 0);
  bones.kolSag.rotation.set(right.pitch, right.yaw, 0);
  bones.onKolSol.rotation.set(0, left.fore, 0);
  bones.onKolSag.rotation.set(0, right.fore, 0);
  // The moving finger sits on the inner side of each hand, so the two open with opposite signs.
  bones.kiskacSol.rotation.y = -0.75 * left.open;
  bones.kiskacSag.rotation.y = 0.75 * right.open;
}

const [LEFT, RIGHT] = [clawJoints(1), clawJoints(-1)];

export const obsidyenAkrep = defineCreature({
  name: 'Obsidyen Akrep',
  tier: 'seçkin',
  desc: 'Volkan camından bir akrep. Büyük sol kıskacıyla yakalar, eklemleri parlayan kuyruğuyla sokar.',
  color: 0x5a4a86,
  edge: 0xff8a3a,
  radius: 1,
  height: 2.1,
  hp: 900,
  speed: 2.8,
  stride: 6.8,
  dissolveScale: 3,
  attacks: [
    { name: 'Çifte Kıskaç', duration: 1.2, hitAt: 0.6, range: 2.1, damage: 24, area: 0.9 },
    { name: 'Kor İğnesi', duration: 1.7, hitAt: 0.981, range: 2.6, damage: 38, area: 1 },
  ],
  death: 1.5,
  // Uses the same 1.9 rate as the breathing in pose, so glow and body swell together.
  glowPulse: ({ t, alert }) => 1 + 0.1 * Math.sin(1.9 * t) + 0.15 * alert,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0.43, 0]],
    ['kuyruk1', 'govde', SCORPION_TAIL[0]],
    ['kuyruk2', 'kuyruk1', SCORPION_TAIL[1]],
    ['kuyruk3', 'kuyruk2', SCORPION_TAIL[2]],
    ['kuyruk4', 'kuyruk3', SCORPION_TAIL[3]],
    ['kuyruk5', 'kuyruk4', SCORPION_TAIL[4]],
    ['igne', 'kuyruk5', SCORPION_TAIL[5]],
    ['kolSol', 'govde', LEFT.shoulder],
    ['onKolSol', 'kolSol', LEFT.elbow],
    ['kiskacSol', 'onKolSol', LEFT.finger],
    ['kolSag', 'govde', RIGHT.shoulder],
    ['onKolSag', 'kolSag', RIGHT.elbow],
    ['kiskacSag', 'onKolSag', RIGHT.finger],
    ['bacak1Sol', 'govde', scorpionHip(1, 0)],
    ['bacak2Sol', 'govde', scorpionHip(1, 1)],
    ['bacak3Sol', 'govde', scorpionHip(1, 2)],
    ['bacak4Sol', 'govde', scorpionHip(1, 3)],
    ['bacak1Sag', 'govde', scorpionHip(-1, 0)],
    ['bacak2Sag', 'govde', scorpionHip(-1, 1)],
    ['bacak3Sag', 'govde', scorpionHip(-1, 2)],
    ['bacak4Sag', 'govde', scorpionHip(-1, 3)],
  ],
  build: buildScorpion,
  // Positions are changed with += and -=, so the bones must be back at their rest places before
  // each call, or the offsets would pile up.
  pose(bones, state) {
    const { t, walk, phase, atk, atkKind, hit, dead } = state;
    const { kok, govde } = bones;
    const stance = idleStance(state);
    govde.position.y += 0.012 * Math.sin(1.9 * t) + 0.02 * Math.abs(Math.sin(phase)) * walk;
    govde.rotation.set(0, 0.05 * Math.sin(phase) * walk, 0.03 * Math.sin(phase + 0.8) * walk);
    // Kind 1 is the second entry of attacks, the sting; other kinds pinch. It runs before the hit,
    // because stingForward replaces the tail and would wipe out the recoil.
    if (atk > 0) (atkKind === 1 ? stingForward : pinchTwice)(bones, stance, atk);
    if (hit > 0) {
      kok.position.z -= 0.12 * hit;
      govde.rotation.z += 0.07 * hitShake(hit, 15);
      stance.tail[0] -= 0.2 * hit;
      stance.left.open += 0.4 * hit;
      stance.right.open += 0.4 * hit;
    }
    // Must follow the attack and the hit, whose claw, tail and roll values it overwrites.
    if (dead > 0) fall(bones, stance, dead);
    takeStance(bones, stance);
    // Feet stay on the ground as the body sinks.
    poseLegs(bones, state, stance.legLift + stance.drop / 0.66, stance.folded);
  },
});
