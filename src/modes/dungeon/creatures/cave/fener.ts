/*
 * Defines one creature: its stats, its skeleton and the function that poses it. The pose gathers a
 * few amounts, such as mouth, stalk, lunge and roll, from idle motion; an attack replaces them, a
 * hit shifts them, death overwrites most of them, and only then do they reach the bones. Joint
 * places come from the body module, so skeleton and geometry share their numbers. Positions are
 * changed with += and -=, which needs the bones back in their rest places before each call.
 */
import type { Point3 } from '../../../../art/models/kit';
import { type BoneMap, defineCreature } from '../def';
import { keepOut } from '../ground';
import { curve, SIDES } from '../motion';
import { hitShake, rampBetween } from '../track';
import { BODY, type LegBone, type LegKind, LURE, lanternmawParts, legJoints, SKIN, STALK, TAIL } from './fenerbody';

/** A wide-mouthed amphibian that fishes for the curious with a light on a stalk. */

const KINDS: readonly LegKind[] = ['on', 'arka'];

/**
 * Two bones a leg: the upper one hangs on the body, and the one ending in Alt hangs on the upper
 * one and bends the knee.
 */
const LEG_BONES = KINDS.flatMap((kind) =>
  SIDES.flatMap(([side, s]) => {
    const [hip, knee] = legJoints(s, kind);
    const name: LegBone = `${kind}${side}`;
    return [
      [name, 'govde', hip],
      [`${name}Alt`, name, knee],
    ] as const;
  }),
);

/**
 * Drops the radius that a TAIL row holds as its fourth number.
 */
const tailPoint = (k: 0 | 1 | 2): Point3 => {
  const [x, y, z] = TAIL[k];
  return [x, y, z];
};

/** From their joints: what reaches the ground first when it gapes or rears. */
const CHIN: Point3 = [0, -0.15, 0.85];
/**
 * The first tail joint is at height 0.48 and z -0.74, so this point lies at 0.13 and -1.8, close
 * to the lower edge of the last fin.
 */
const TAIL_TIP: Point3 = [0, -0.35, -1.06];
/**
 * The hind foot is at x 0.94 and its hip at 0.44, which leaves 0.5. The hip is also 0.44 high,
 * hence the -0.44 that goes with this where it is used.
 */
const HIND_SOLE = 0.5;

/**
 * Keys run over the attack from 0 to 1. The hit at 0.65 of 1.3 falls on 0.5, where the lunge peaks
 * and the jaw is snapping shut, so change keys and hitAt together.
 */
const BITE = {
  ahead: curve([0, 0], [0.36, -0.25, 'yavas'], [0.5, 0.75, 'hizli'], [0.66, 0.65], [1, 0]),
  jaw: curve([0, 0.04], [0.36, 0.95, 'yavas'], [0.46, 1], [0.52, -0.02, 'hizli'], [0.7, 0.06], [1, 0.04]),
  rear: curve([0, 0], [0.36, 0.35], [0.5, -0.12, 'hizli'], [0.7, -0.05], [1, 0]),
  gills: curve([0, 0], [0.36, 1], [0.6, 0.6], [1, 0]),
  stalk: curve([0, 0], [0.36, -0.4], [0.5, 0.6, 'hizli'], [0.7, 0.3], [1, 0]),
  crouch: curve([0, 0], [0.36, 0.06], [0.5, 0], [1, 0]),
};

/**
 * The hit at 0.986 of 1.7 falls on 0.58, the key where the stalk arrives in front.
 */
const LASH = {
  rear: curve([0, 0], [0.38, 1, 'yavas'], [0.5, 1.05], [0.58, 0.1, 'hizli'], [0.75, 0.15], [1, 0]),
  /** Drawn far back, then lashed forward. */
  stalk: curve([0, 0], [0.4, -1, 'yavas'], [0.5, -1.1], [0.58, 1, 'hizli'], [0.76, 0.85], [1, 0]),
  jaw: curve([0, 0.04], [0.4, 0.5], [0.58, 0.85, 'hizli'], [0.8, 0.6], [1, 0.04]),
  gills: curve([0, 0], [0.4, 0.8], [0.58, 1.3], [1, 0]),
  ahead: curve([0, 0], [0.4, -0.15], [0.58, 0.3, 'hizli'], [0.8, 0.25], [1, 0]),
};

/**
 * Down by 0.72, a small bounce to 0.93, then at rest.
 */
const falls = curve([0, 0], [0.3, 0.3], [0.72, 1, 'hizli'], [0.82, 0.93], [0.92, 1], [1, 1]);

interface Stance {
  readonly walk: number;
  readonly phase: number;
  readonly low: number;
  readonly rear: number;
  readonly fallen: number;
}

/** It trots: legs that stand across from each other step together. Dead, it folds them. */
function poseLegs(bones: BoneMap<LegBone | `${LegBone}Alt`>, { walk, phase, low, rear, fallen }: Stance): void {
  for (const [side, s] of SIDES) {
    for (const kind of KINDS) {
      const front = kind === 'on';
      // The front leg of side 1 and the hind leg of side -1 get 0, the other pair half a stride.
      const step = phase + (front === (s === 1) ? 0 : Math.PI);
      // While the cosine is positive the sine climbs from -1 to 1, so the foot is raised as the
      // leg swings forward and down as it swings back.
      const lift = 0.35 * walk * Math.max(0, Math.cos(step));
      // A lowered body would push the feet into the ground, so the legs lift to match: a crouch of
      // 0.06 gives 0.133 rad, about 0.067 at a foot 0.5 out from the hip.
      let up = lift + low / 0.45 + (front ? 0.15 * rear : 0);
      let pitch = (front ? -0.25 : 0.15) * rear;
      let knee = -0.5 * lift - (front ? 0.25 * rear : 0);
      // Blends from the living pose to the folded one; at 1 none of the walk is left. The body
      // rolls so that side 1 ends on top, and those legs fold down the farthest.
      if (fallen > 0) {
        up = up * (1 - fallen) - fallen * (s === 1 ? 1.25 : 0.3);
        knee = knee * (1 - fallen) + fallen * (s === 1 ? 0.5 : 0.9);
        pitch = pitch * (1 - fallen) + fallen * (front ? -0.3 : 0.3);
      }
      const name: LegBone = `${kind}${side}`;
      bones[name].rotation.set(pitch, -s * 0.45 * walk * Math.sin(step), s * up);
      bones[`${name}Alt`].rotation.set(0, 0, s * knee);
    }
  }
}

/**
 * Bone places are in the space of the whole body, not relative to the parent. Every bone name that
 * the parts use needs a row here, because bindParts throws on a missing one.
 */
export const isikYem = defineCreature({
  name: 'Fenerağız',
  tier: 'seçkin',
  desc: 'Alnındaki ışıklı yemle meraklıları ağzına çağırır. Sırtındaki zıpkını atan balıkçı, ipin ucunu bırakıp kaçmış.',
  color: SKIN,
  edge: LURE,
  radius: 1.05,
  height: 1.7,
  hp: 560,
  speed: 2,
  stride: 4,
  dissolveScale: 3,
  attacks: [
    { name: 'Kapan Ağız', duration: 1.3, hitAt: 0.65, range: 2.4, damage: 22, area: 1.2 },
    { name: 'Fener Kırbacı', duration: 1.7, hitAt: 0.986, range: 2.6, damage: 32, area: 2.2 },
  ],
  death: 1.7,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', BODY],
    ['kafa', 'govde', [0, 0.6, 0.24]],
    ['cene', 'kafa', [0, 0.47, 0.24]],
    ['solungacSol', 'kafa', [0.56, 0.7, 0.4]],
    ['solungacSag', 'kafa', [-0.56, 0.7, 0.4]],
    ['sap1', 'kafa', STALK[0]],
    ['sap2', 'sap1', STALK[1]],
    ['sap3', 'sap2', STALK[2]],
    ['yem', 'sap3', STALK[4]],
    ...LEG_BONES,
    ['kuyruk1', 'govde', tailPoint(0)],
    ['kuyruk2', 'kuyruk1', tailPoint(1)],
    ['kuyruk3', 'kuyruk2', tailPoint(2)],
  ],
  build: lanternmawParts,
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, kafa } = bones;
    const breath = Math.sin(1.4 * t);
    const turn = 0.14 * walk * Math.sin(phase);
    // A slow yawn now and then.
    let open = 0.04 + 3 * Math.max(0, Math.sin(0.45 * t) - 0.9) + 0.12 * alert;
    let stalk = 0.08 * Math.sin(1.3 * t);
    let stalkTurn = 0.18 * Math.sin(0.9 * t);
    let ahead = 0;
    let rear = 0;
    let gills = 0;
    let low = 0;
    let roll = 0;
    let fallen = 0;
    govde.rotation.set(0, turn, 0.03 * walk * Math.sin(phase));
    govde.position.y += 0.012 * breath;
    govde.scale.set(1 + 0.015 * breath, 1 + 0.02 * breath, 1);
    kafa.rotation.set(-0.08 * alert, -1.2 * turn + 0.12 * (1 - walk) * Math.sin(0.5 * t), 0);
    if (atk > 0 && atkKind === 1) {
      rear = LASH.rear(atk);
      stalk = LASH.stalk(atk);
      open = LASH.jaw(atk);
      gills = LASH.gills(atk);
      ahead = LASH.ahead(atk);
      // It quivers until it lashes.
      stalkTurn = 0.05 * Math.sin(30 * atk) * (1 - rampBetween(atk, 0.5, 0.6));
    } else if (atk > 0) {
      ahead = BITE.ahead(atk);
      open = BITE.jaw(atk);
      rear = BITE.rear(atk);
      gills = BITE.gills(atk);
      stalk = BITE.stalk(atk);
      stalkTurn = 0;
      low = BITE.crouch(atk);
      // The upper jaw tips up as the lower one drops, so both open the bite.
      kafa.rotation.x -= 0.18 * open;
    }
    if (hit > 0) {
      ahead -= 0.18 * hit;
      roll += 0.08 * hitShake(hit, 14);
      open += 0.4 * hit;
      gills += 0.8 * hit;
      stalk -= 0.5 * hit;
    }
    // Comes after the attack and the hit so that it can overwrite what they left. The lunge is not
    // reset here.
    if (dead > 0) {
      fallen = falls(dead);
      const spasm = Math.sin(30 * dead) * (1 - rampBetween(dead, 0.2, 0.6));
      roll = 1.18 * fallen + 0.1 * spasm;
      open = 0.5 * fallen + 0.1;
      stalk = 0.6 * fallen;
      stalkTurn = 0;
      gills = -0.5 * fallen;
      low = 0.04 * fallen;
      rear = 0.1 * spasm;
    }
    kok.position.x -= 0.05 * Math.sin(roll);
    // Rolled over, it rests on its flank.
    kok.position.y += 0.32 * Math.sin(Math.abs(roll));
    kok.position.z += ahead;
    kok.rotation.z = roll;
    govde.position.y -= low;
    govde.rotation.x = -0.42 * rear;
    kafa.rotation.x -= 0.15 * rear;
    bones.cene.rotation.x = open;
    // The two sides mirror each other, but their flutter is shifted by 1 so that they do not beat
    // in step.
    bones.solungacSol.rotation.set(0, -0.4 * gills + 0.08 * Math.sin(3.1 * t), -0.2 * gills + 0.06 * Math.sin(2.2 * t));
    bones.solungacSag.rotation.set(
      0,
      0.4 * gills - 0.08 * Math.sin(3.1 * t + 1),
      0.2 * gills - 0.06 * Math.sin(2.2 * t + 1),
    );
    bones.sap1.rotation.set(0.5 * stalk + 0.05 * walk * Math.sin(2 * phase), stalkTurn, 0);
    bones.sap2.rotation.set(0.5 * stalk, 0.6 * stalkTurn, 0);
    // The last joint bends by 0.45 of the amount backward but only 0.45 - 0.2 = 0.25 of it
    // forward.
    bones.sap3.rotation.set(0.45 * stalk - 0.2 * Math.max(0, stalk), 0.5 * stalkTurn, 0);
    // The lure hangs against the swing of its stalk.
    bones.yem.rotation.set(-0.8 * stalk + 0.15 * Math.sin(2.3 * t), 0, 0.2 * Math.sin(1.9 * t));
    poseLegs(bones, { walk, phase, low, rear, fallen });
    const tail = [bones.kuyruk1, bones.kuyruk2, bones.kuyruk3] as const;
    for (let k = 0; k < 3; k++) {
      // Each segment lags 0.9 behind the one before, so the wave runs toward the tip.
      const wave = 0.3 * walk * Math.sin(phase - 1.2 - 0.9 * k) - 0.5 * turn;
      const sway = 0.06 * (k + 1) * (1 - walk) * Math.sin(1.1 * t - 0.7 * k);
      tail[k]?.rotation.set(-0.05 * k * fallen, wave + sway + 0.3 * fallen, 0);
    }
    // The points below matter to an upright body; a dead one lies on its flank. They come last
    // because they depend on the finished pose.
    if (dead > 0) return;
    keepOut(bones.cene, kok, CHIN);
    keepOut(bones.kuyruk1, kok, TAIL_TIP);
    keepOut(bones.arkaSol, kok, [HIND_SOLE, -0.44, 0]);
    keepOut(bones.arkaSag, kok, [-HIND_SOLE, -0.44, 0]);
  },
});
