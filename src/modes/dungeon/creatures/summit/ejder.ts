/*
 * Declares a boss creature and works out its pose for each moment. The mesh comes from dragonBody,
 * whose groups carry the bone names listed here, and the neck and tail joints come from the tables
 * that shape the mesh. The pose starts with breathing and walking, lets an attack replace much of
 * it, adds the flinch of a hit, and lets death override the neck, tail and wings. Wing and leg
 * amounts are gathered in local values and written near the end, so that the body height can
 * follow the final leg angles.
 */
import { type BoneMap, defineCreature } from '../def';
import { curve, SIDES, type Side } from '../motion';
import { hitShake, rampBetween } from '../track';
import { dragonBody, NECK, TAIL } from './ejderbody';
import { FROST_EDGE, groundLift, type LegSegment } from './kit';

/** The old dragon of the pass, with a castle's chain on its neck. It bites and flings, or breathes frost. */

const BREATH = {
  rear: curve([0, 0], [0.38, 1, 'yavas'], [0.46, 1.05], [0.52, 0, 'hizli'], [1, 0]),
  breath: curve([0, 0], [0.46, 0], [0.54, 1, 'hizli'], [0.84, 1], [1, 0]),
};

/**
 * Times are shares of the attack. The jaws stay wide until the lunge peaks at 0.48 and are shut by
 * 0.5, before the fling begins at 0.54.
 */
const BITE = {
  back: curve([0, 0], [0.32, 1, 'yavas'], [0.4, 1.05], [0.48, 0, 'hizli'], [1, 0]),
  lunge: curve([0, 0], [0.4, 0], [0.48, 1, 'hizli'], [0.6, 0.9], [1, 0]),
  fling: curve([0, 0], [0.54, 0], [0.68, 1, 'hizli'], [0.8, 0.9], [1, 0]),
  jaws: curve([0, 0], [0.3, 1], [0.48, 1], [0.5, 0, 'hizli'], [0.64, 0], [0.9, 0.2], [1, 0]),
};

/**
 * Both curves end at 1, so the body stays down. The sink eases back to 0.95 at 0.78 and returns, a
 * small bounce on landing.
 */
const FALL = {
  agony: curve([0, 0], [0.35, 1, 'hizli'], [1, 1]),
  sink: curve([0, 0], [0.3, 0], [0.7, 1, 'hizli'], [0.78, 0.95], [0.86, 1], [1, 1]),
};

/**
 * Height and depth steps from joint to joint, which must agree with the bones below: 2.35 - 3.95
 * is -1.6 and 1.35 - 1.75 is -0.4. From a hip at 3.95 the steps add up to -3.9, so the leg ends
 * 0.05 above the ground.
 */
const FRONT: readonly LegSegment[] = [
  [-1.6, -0.4],
  [-1.7, 0.6],
  [-0.6, 0.65],
];
const HIND: readonly LegSegment[] = [
  [-1.4, 0.8],
  [-1.2, -1.2],
  [-0.95, 0.7],
];
const FRONT_HIP = 3.95;
const HIND_HIP = 3.6;

type Bones = BoneMap<`${'on' | 'arka'}${Side}${'Ust' | 'Alt' | 'Ayak'}`>;

/** Sets one leg with its foot level, and answers its three angles. */
function poseLeg(bones: Bones, leg: `${'on' | 'arka'}${Side}`, upper: number, lower: number): readonly number[] {
  // Rotations add up down the chain, so the foot undoes the two above it: 0.3 and 0.2 give -0.5.
  const foot = -(upper + lower);
  bones[`${leg}Ust`].rotation.x = upper;
  bones[`${leg}Alt`].rotation.x = lower;
  bones[`${leg}Ayak`].rotation.x = foot;
  return [upper, lower, foot];
}

/**
 * The order of attacks matters, because glowPulse and pose take atkKind 1 for the breath. Each
 * hitAt falls on the peak of its curve: 0.96 of 2 is 0.48, and 1.73 of 3.2 is about 0.54.
 */
export const kiragiEjderi = defineCreature({
  name: 'Kırağı Ejderi',
  tier: 'boss',
  desc: 'Geçidin kadim ayaz ejderi. Sırtında buz kristalleri büyür, kanatları yırtıktır; nefesi değdiği yeri dondurur.',
  color: 0x4f5a8a,
  edge: FROST_EDGE,
  radius: 3.6,
  height: 7,
  hp: 3000,
  speed: 1.9,
  stride: 0.95,
  dissolveScale: 0.6,
  attacks: [
    { name: 'Isırıp Savurma', duration: 2, hitAt: 0.96, range: 7.5, damage: 62, area: 5 },
    { name: 'Ayaz Nefesi', duration: 3.2, hitAt: 1.73, range: 12, damage: 72, area: 9 },
  ],
  death: 2.4,
  glowPulse({ t, alert, atk, atkKind }) {
    const glow = 0.95 + 0.15 * Math.sin(0.9 * t) + 0.3 * alert;
    if (atk <= 0) return glow;
    if (atkKind === 1) {
      // Flickers between 1.12 and 1.6 while the breath flows, on top of a charge that is already
      // full at 0.45.
      const breathes = atk > 0.5 && atk < 0.86 ? 1.6 * (0.85 + 0.15 * Math.sin(30 * t)) : 0;
      return glow + 0.4 + 0.9 * Math.min(1, atk / 0.45) + breathes;
    }
    // The bite flashes around its hit: the extra glow climbs from 0 at 0.43 to 0.8 at 0.48 and is
    // gone again by 0.73.
    const r = atk - 0.48;
    return glow + 0.3 + 0.8 * Math.max(0, r < 0 ? 1 + r / 0.05 : 1 - r / 0.25);
  },
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 3.8, 0]],
    ['boyun1', 'govde', NECK[0].at],
    ['boyun2', 'boyun1', NECK[1].at],
    ['boyun3', 'boyun2', NECK[2].at],
    ['kafa', 'boyun3', NECK[3].at],
    ['cene', 'kafa', [0, 5.86, 5.3]],
    ['kanatSol', 'govde', [1, 4.95, 1.1]],
    ['kanatSolUc', 'kanatSol', [3.9, 6.7, -0.5]],
    ['kanatSag', 'govde', [-1, 4.95, 1.1]],
    ['kanatSagUc', 'kanatSag', [-3.9, 6.7, -0.5]],
    ['kuyruk1', 'govde', TAIL[0].at],
    ['kuyruk2', 'kuyruk1', TAIL[1].at],
    ['kuyruk3', 'kuyruk2', TAIL[2].at],
    ['kuyruk4', 'kuyruk3', TAIL[3].at],
    ['onSolUst', 'govde', [1.35, 3.95, 1.75]],
    ['onSolAlt', 'onSolUst', [1.6, 2.35, 1.35]],
    ['onSolAyak', 'onSolAlt', [1.55, 0.65, 1.95]],
    ['onSagUst', 'govde', [-1.35, 3.95, 1.75]],
    ['onSagAlt', 'onSagUst', [-1.6, 2.35, 1.35]],
    ['onSagAyak', 'onSagAlt', [-1.55, 0.65, 1.95]],
    ['arkaSolUst', 'govde', [1.2, 3.6, -1.6]],
    ['arkaSolAlt', 'arkaSolUst', [1.45, 2.2, -0.8]],
    ['arkaSolAyak', 'arkaSolAlt', [1.45, 1, -2]],
    ['arkaSagUst', 'govde', [-1.2, 3.6, -1.6]],
    ['arkaSagAlt', 'arkaSagUst', [-1.45, 2.2, -0.8]],
    ['arkaSagAyak', 'arkaSagAlt', [-1.45, 1, -2]],
  ],
  build: dragonBody,
  pose(bones, { t, walk: w, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, boyun1, boyun2, boyun3, kafa, cene, kuyruk1, kuyruk2, kuyruk3, kuyruk4 } = bones;
    const breath = Math.sin(0.7 * t);
    // Looks around only when standing still and calm, since full walk or full alert brings the
    // product to 0.
    const look = 0.25 * Math.sin(0.3 * t) * (1 - w) * (1 - alert);
    // Added, not set, like the other position changes here, so the bones must be back at rest
    // before each call or the offsets would pile up.
    govde.position.y += 0.06 * w * Math.cos(2 * phase);
    govde.rotation.set(0.015 * w * Math.sin(2 * phase + 0.5), 0, 0.03 * w * Math.sin(phase));
    boyun1.rotation.set(0.05 + 0.02 * breath - 0.1 * alert, 0.4 * look, 0);
    boyun2.rotation.set(-0.05 + 0.02 * breath, 0.35 * look, 0);
    boyun3.rotation.set(0.05 + 0.02 * breath + 0.1 * alert, 0.3 * look, 0);
    kafa.rotation.set(0.08 + 0.03 * Math.sin(0.5 * t) + 0.15 * alert, 0.4 * look, 0.04 * Math.sin(0.4 * t));
    cene.rotation.x = 0.04 + 0.06 * Math.max(0, Math.sin(0.7 * t + 2)) + 0.2 * alert;
    let fold = -0.04 * w + 0.03 * breath;
    let lift = 0.04 * breath + 0.12 * alert + 0.05 * w * Math.sin(2 * phase);
    let tip = -0.1 * w + 0.03 * breath;
    // A wave that runs down the tail.
    const wave = (k: number): number => Math.sin(0.9 * t - k);
    const sway = (k: number): number => w * Math.sin(phase - k);
    // Larger offsets make later joints lag: kuyruk4 nods 2.4 radians behind kuyruk1, which at 0.9
    // per unit of time is about 2.7 units.
    kuyruk1.rotation.set(0.04 + 0.03 * wave(0), 0.12 * wave(0.4) + 0.12 * sway(0), 0);
    kuyruk2.rotation.set(0.04 + 0.04 * wave(0.8), 0.16 * wave(1) + 0.14 * sway(0.6), 0);
    kuyruk3.rotation.set(0.02 + 0.05 * wave(1.6), 0.2 * wave(1.7) + 0.16 * sway(1.2), 0);
    kuyruk4.rotation.set(-0.04 + 0.06 * wave(2.4), 0.26 * wave(2.4) + 0.18 * sway(1.8), 0);
    const tails = [kuyruk1, kuyruk2, kuyruk3, kuyruk4];
    let legs = w;
    let front = 0;
    let hind = 0;
    let sunk = 0;

    if (atk > 0 && atkKind === 1) {
      const rear = BREATH.rear(atk);
      const blow = BREATH.breath(atk);
      // One full sine turn, so the head swings to one side, back through the middle and out to the
      // other while it blows.
      const sweep = blow * Math.sin(Math.PI * 2 * rampBetween(atk, 0.52, 0.86));
      boyun1.rotation.set(0.05 - 0.35 * rear + 0.3 * blow, 0.18 * sweep, 0);
      boyun2.rotation.set(-0.05 - 0.4 * rear + 0.2 * blow, 0.18 * sweep, 0);
      boyun3.rotation.set(0.05 - 0.2 * rear + 0.15 * blow, 0.18 * sweep, 0);
      kafa.rotation.set(0.08 - 0.3 * rear + 0.15 * blow, 0.2 * sweep, 0);
      cene.rotation.x = 0.04 + 0.25 * rear + 0.85 * blow;
      govde.position.y += 0.12 * rear;
      govde.rotation.x = -0.04 * rear + 0.04 * blow;
      lift = 0.6 * rear + 0.25 * blow;
      fold = 0.35 * rear + 0.15 * blow;
      tip = 0.25 * rear;
      kok.position.z += -0.4 * rear + 0.3 * blow;
      front = -0.1 * blow;
      hind = 0.12 * blow;
      for (const bone of tails) bone.rotation.x += 0.1 * rear;
    } else if (atk > 0) {
      const back = BITE.back(atk);
      const lunge = BITE.lunge(atk);
      const fling = BITE.fling(atk);
      boyun1.rotation.set(0.05 - 0.3 * back + 0.45 * lunge - 0.3 * fling, 0.35 * fling, 0);
      boyun2.rotation.set(-0.05 - 0.45 * back + 0.35 * lunge - 0.2 * fling, 0.35 * fling, 0);
      boyun3.rotation.set(0.05 - 0.2 * back + 0.2 * lunge, 0.3 * fling, 0);
      kafa.rotation.set(0.08 - 0.25 * back + 0.25 * lunge - 0.3 * fling, 0.2 * fling, -0.6 * fling);
      cene.rotation.x = 0.04 + 0.7 * BITE.jaws(atk);
      kok.position.z += -0.5 * back + 1.4 * lunge;
      govde.rotation.x = -0.04 * back + 0.03 * lunge;
      govde.rotation.y = 0.15 * fling;
      lift = 0.35 * back + 0.15 * lunge;
      fold = 0.2 * back;
      // A negative angle swings a hanging leg forward, so in the lunge the front legs reach ahead
      // while the hind legs push back.
      front = 0.25 * back - 0.35 * lunge;
      hind = -0.15 * back + 0.2 * lunge;
      // The tail points backward, so a turn opposite to the neck's curls both ends toward the same
      // side.
      for (const bone of tails) bone.rotation.y -= 0.25 * fling;
    }
    if (hit > 0) {
      boyun2.rotation.x -= 0.25 * hit;
      kafa.rotation.z += 0.3 * hitShake(hit, 11);
      cene.rotation.x += 0.4 * hit;
      lift += 0.3 * hit;
      kok.position.z -= 0.25 * hit;
    }
    // Comes after attack and hit because it sets rotations outright, which drops what they did to
    // the neck, head and jaw.
    if (dead > 0) {
      const agony = FALL.agony(dead);
      sunk = FALL.sink(dead);
      boyun1.rotation.set(0.15 * agony + 0.25 * sunk, -0.1 * sunk, 0);
      boyun2.rotation.set(0.25 * agony + 0.2 * sunk, -0.15 * sunk, 0);
      boyun3.rotation.set(0.1 * agony + 0.25 * sunk, -0.1 * sunk, 0);
      kafa.rotation.set(-0.2 * agony - 0.3 * sunk, -0.3 * sunk, 0.5 * sunk);
      cene.rotation.x = 0.04 + 0.4 * agony;
      lift = 0.3 * agony - 0.4 * sunk;
      fold = 0.1 * agony + 0.1 * sunk;
      tip = -0.2 * sunk;
      for (const bone of tails) bone.rotation.x = 0.08 * sunk;
      govde.rotation.x = 0.05 * agony * (1 - sunk);
      legs = front = hind = 0;
    }

    // Each front leg runs a quarter of the gait ahead of the hind leg on its side.
    const stance = SIDES.map(([side, s]) => {
      const angle = s === 1 ? phase : phase + Math.PI;
      const ahead = angle + Math.PI / 2;
      // The lower joint folds only while the upper angle is falling, as the foot travels forward.
      // At full walk the bend peaks at 0.55 when the cosine is -1, and it is 0 on the way back.
      const bentFront = 0.55 * legs * Math.max(0, -Math.cos(ahead));
      const bentHind = 0.45 * legs * Math.max(0, -Math.cos(angle));
      return [
        [FRONT, poseLeg(bones, `on${side}`, 0.3 * legs * Math.sin(ahead) + front, bentFront), FRONT_HIP],
        [HIND, poseLeg(bones, `arka${side}`, 0.28 * legs * Math.sin(angle) + hind, bentHind), HIND_HIP],
      ] as const;
    });
    // Needs the angles that poseLeg has just returned, so it must follow the stance.
    kok.position.y += groundLift(stance.flat());
    for (const [side, s] of SIDES) {
      bones[`kanat${side}`].rotation.set(0, s * fold, s * lift);
      bones[`kanat${side}Uc`].rotation.y = s * tip;
      if (sunk <= 0) continue;
      for (const leg of [`on${side}`, `arka${side}`] as const) {
        // The lower leg turns back by nearly as much, 1.35 against -1.3, so the shin stays almost
        // upright while the upper leg goes flat.
        bones[`${leg}Ust`].rotation.z = 1.35 * s * sunk;
        bones[`${leg}Alt`].rotation.z = -1.3 * s * sunk;
      }
    }
    if (sunk > 0) {
      // Its legs slide out sideways until it lies on its belly.
      kok.position.y -= (1.15 * (1 - Math.cos(1.35 * sunk))) / 0.781;
      kok.rotation.z = 0.12 * sunk;
    }
  },
});
