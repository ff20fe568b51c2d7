/*
 * Defines a boss from its numbers, its bones and a pose function that turns the current state into
 * bone transforms. The pose gathers angles and lengths in plain objects, lets an attack, a hit and
 * then death change them, and writes them to the bones afterwards. Legs go first, because the hips
 * are then set to the height at which she touches the ground. Staff and flood are worked out from
 * where the hand and head ended up, so they follow the body. Several positions are added to rather
 * than set, so the bones must be at rest when a pose begins.
 */
import { type Bone, type Matrix4, Quaternion, Vector3 } from 'three';
import type { Point3 } from '../../../../art/models/kit';
import { type BoneMap, defineCreature } from '../def';
import { chainMatrix } from '../ground';
import { curve } from '../motion';
import { hitShake } from '../track';
import { FLOOD_FROM, motherBody, STAFF_X, STAFF_Z } from './motherbody';

/** Çağlayan Anası: river stones in a dress of falling water. She slams with a wave, or pours a flood from her mouth. */

/** From the foot of her staff to her grip on it. */
const GRIP = 1.9;
const STAFF_AXIS = new Vector3(0, 1, 0);
/**
 * Points from the staff's foot to its top once it has fallen: mostly sideways, with a slight rise
 * that keeps the top just above the ground.
 */
const STAFF_FALLS = new Vector3(-0.9, 0.08, 0.42).normalize();
/** A shin of hers when she sits on her heels, as seen from its thigh. */
const KNEELING = new Quaternion().setFromAxisAngle(new Vector3(1, 0, 0), 2.75);
const KNEE_AXIS = new Vector3(-1, 0, 0);

/** Balls that fill a block of her body, from where its bone rests. */
type Block = readonly (readonly [x: number, y: number, z: number, radius: number])[];

const HIP_REST: Point3 = [0, 2, 0];
const THIGH_REST: Point3 = [0.5, 1.95, 0];
/**
 * The rest positions are in the space of the whole model. The heel ball sits 1 below this height
 * and has a radius of 0.15, so an upright leg ends at 1.15 - 1 - 0.15 = 0, right on the ground.
 */
const KNEE_REST: Point3 = [0.62, 1.15, 0.02];

const HIPS: Block = [
  [0.5, 0.05, 0, 0.42],
  [-0.5, 0.05, 0, 0.42],
];
const THIGH: Block = [[0.06, -0.35, 0.02, 0.42]];
/** The knee, the heel and the toes, which stand on the ground. */
const SHIN: Block = [
  [0, 0, 0, 0.25],
  [0.06, -1, -0.3, 0.15],
  [0.06, -1, 0.74, 0.15],
];

/**
 * Scratch values shared by the helpers below and overwritten on every call. Nothing may keep a
 * reference to them, and a result needed later must be copied out first.
 */
const point = new Vector3();
const foot = new Vector3();
const lean = new Vector3();
const turn = new Quaternion();
const size = new Vector3();

/** How far above the ground the lowest point of a block is. */
function groundClearance(place: Matrix4, block: Block, side: 1 | -1): number {
  let lowest = Number.POSITIVE_INFINITY;
  for (const [x, y, z, radius] of block) {
    // The blocks are written for the left side, so the right one flips x. The radius is taken off
    // unscaled, which suits hips and legs because the pose turns and moves them but never resizes
    // them.
    lowest = Math.min(lowest, point.set(x * side, y, z).applyMatrix4(place).y - radius);
  }
  return lowest;
}

/**
 * Times are fractions of the attack. The water is full at 0.619, which is hitAt 1.362 divided by
 * the duration 2.2, so a change to either number must be carried over here.
 */
const FLOOD = {
  draw: curve([0, 0], [0.38, 1, 'yavas'], [0.48, 1], [0.6, 0, 'hizli'], [1, 0]),
  water: curve([0, 0], [0.48, 0], [0.619, 1, 'hizli'], [0.82, 1], [0.96, 0], [1, 0]),
  pour: curve([0, 0], [0.48, 0], [0.619, 1, 'hizli'], [0.84, 1], [1, 0]),
};

/**
 * The blow lands at 0.632, which is 1.138 / 1.8 from the attack's own numbers. The draw creeps on
 * to 1.04 just before it, and the shudder starts only after it.
 */
const SLAM = {
  draw: curve([0, 0], [0.42, 1, 'yavas'], [0.52, 1.04], [0.632, 0, 'hizli'], [1, 0]),
  blow: curve([0, 0], [0.52, 0], [0.632, 1, 'hizli'], [0.8, 0.92], [1, 0]),
  ahead: curve([0, 0], [0.42, -0.15], [0.632, 0.45, 'hizli'], [0.82, 0.35], [1, 0]),
  shudder: curve([0, 0], [0.632, 0], [0.64, 1], [1, 0]),
};

/**
 * Draining is complete at 0.5, while sinking starts at 0.15 and is complete at 0.68, so the two
 * overlap.
 */
const FALL = {
  drain: curve([0, 0], [0.5, 1, 'hizli'], [0.64, 0.95], [0.78, 1], [1, 1]),
  sink: curve([0, 0], [0.15, 0], [0.68, 1, 'hizli'], [0.82, 0.95], [1, 1]),
};

/** The shin hangs straight down from its thigh, or folds under it. */
function poseLeg(thigh: Bone, shin: Bone, pitch: number, roll: number, bend: number, kneel: number): void {
  thigh.rotation.set(pitch, 0, roll);
  // Setting the rotation above also refreshes the thigh's quaternion. Its inverse cancels the
  // thigh's turn: with a pitch of 0.5 the shin gets -0.5 and stays upright. A kneel of 1 replaces
  // that with the folded pose.
  shin.quaternion.copy(thigh.quaternion).invert().slerp(KNEELING, kneel);
  if (bend !== 0) shin.quaternion.multiply(turn.setFromAxisAngle(KNEE_AXIS, bend));
}

type Legs = 'bacakSol' | 'bacakSolAlt' | 'bacakSag' | 'bacakSagAlt';

/** Lowers the hips until something of her rests on the ground. */
function standOnGround({ kok, kalca, ...legs }: BoneMap<'kok' | 'kalca' | Legs>): void {
  const clearance = Math.min(
    groundClearance(chainMatrix(kalca, kok), HIPS, 1),
    groundClearance(chainMatrix(legs.bacakSol, kok), THIGH, 1),
    groundClearance(chainMatrix(legs.bacakSag, kok), THIGH, -1),
    groundClearance(chainMatrix(legs.bacakSolAlt, kok), SHIN, 1),
    groundClearance(chainMatrix(legs.bacakSagAlt, kok), SHIN, -1),
  );
  // A negative clearance raises her instead, so a foot can't end up below the ground. The legs
  // hang from the hips, so one shift moves all five blocks alike.
  kalca.position.y -= clearance;
}

/** Its foot stays on the ground, its top follows her hand; in death it falls. */
function plantStaff(
  { kok, onKolSag, asa }: BoneMap<'kok' | 'onKolSag' | 'asa'>,
  lift: number,
  z: number,
  fall: number,
) {
  const hand = chainMatrix(onKolSag, kok);
  foot.set(STAFF_X, lift, z);
  // Reads the grip's rest position in the hand before it is overwritten below, and turns it into
  // the direction from the planted foot to the hand.
  lean.copy(asa.position).applyMatrix4(hand).sub(foot).normalize();
  if (fall > 0) lean.lerp(STAFF_FALLS, fall).normalize();
  // The hand's turn has to be taken out here, because the matrix is inverted in place two lines
  // further down.
  hand.decompose(point, turn, size);
  // Undoes the turn inherited from the arm, so that the staff points along the lean however the
  // arm is held.
  asa.quaternion.setFromUnitVectors(STAFF_AXIS, lean).premultiply(turn.invert());
  // Sets the bone exactly 1.9 from the foot along the lean. If the hand is nearer or farther than
  // that, the staff slides through it and the foot still stays put.
  asa.position.copy(foot).addScaledVector(lean, GRIP).applyMatrix4(hand.invert());
}

/** Falls straight down to the ground from wherever her mouth is. */
function pourFlood({ kok, kafa, sel }: BoneMap<'kok' | 'kafa' | 'sel'>, water: number): void {
  const mouth = chainMatrix(kafa, kok);
  const height = point.copy(sel.position).applyMatrix4(mouth).y;
  mouth.decompose(foot, turn, size);
  // Cancels the turn inherited from the head, so the water falls upright even while she bows.
  sel.quaternion.copy(turn).invert();
  // Keeps the scale above zero when no water flows, since a bone scaled to zero has a matrix that
  // can't be inverted.
  const z = Math.max(0.001, water);
  // The flood is modelled 4.2 tall, so its height is stretched by the mouth's real height over
  // 4.2. With the mouth at 3.15 and full water that is 0.75, and the lower end still meets the
  // ground.
  sel.scale.set(0.5 + 0.5 * z, (z * Math.max(0.5, height)) / FLOOD_FROM[1], 0.85 * z);
}

export const selaleDevi = defineCreature({
  name: 'Çağlayan Anası',
  tier: 'boss',
  desc: 'Yosunlu ırmak taşlarından bir dev; saçı, pelerini ve önlüğü akan sudur. Asasını yere diker, vadiyi ağzından döktüğü selle yıkar.',
  color: 0x6ad0f6,
  edge: 0xbff6ff,
  radius: 1.8,
  height: 5,
  hp: 2600,
  speed: 2.6,
  stride: 4.1,
  dissolveScale: 1.1,
  attacks: [
    { name: 'Dalga Kolu', duration: 1.8, hitAt: 1.138, range: 3.4, damage: 58, area: 3 },
    { name: 'Sel Nefesi', duration: 2.2, hitAt: 1.362, range: 5, damage: 72, area: 5 },
  ],
  death: 2.6,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['kalca', 'kok', HIP_REST],
    ['bacakSol', 'kalca', THIGH_REST],
    ['bacakSolAlt', 'bacakSol', KNEE_REST],
    ['bacakSag', 'kalca', [-0.5, 1.95, 0]],
    ['bacakSagAlt', 'bacakSag', [-0.62, 1.15, 0.02]],
    ['onluk', 'kalca', [0, 2.1, 0.64]],
    ['govde', 'kalca', [0, 2.3, 0]],
    ['kafa', 'govde', [0, 4.05, 0]],
    ['sac', 'kafa', [0, 4.84, -0.2]],
    ['pelerin', 'govde', [0, 3.94, -0.5]],
    ['kolSol', 'govde', [1.2, 3.72, 0]],
    ['onKolSol', 'kolSol', [1.72, 2.6, 0.05]],
    ['kolSag', 'govde', [-1.2, 3.72, 0]],
    ['onKolSag', 'kolSag', [-1.72, 2.6, 0.05]],
    ['asa', 'onKolSag', [STAFF_X, GRIP, STAFF_Z]],
    ['halka', 'kok', [0, 2.7, 0]],
    ['halka2', 'kok', [0, 1.3, 0]],
    ['sel', 'kafa', FLOOD_FROM],
  ],
  build: motherBody,
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, kalca, govde, kafa, sac, pelerin, onluk, kolSol, onKolSol, kolSag, halka, halka2 } = bones;
    const breath = Math.sin(0.85 * t);
    const [sin, cos] = [Math.sin(phase), Math.cos(phase)];
    const torso = { pitch: 0.015 * breath + 0.06 * walk, yaw: -0.08 * walk * sin, roll: 0.035 * walk * cos };
    const head = { pitch: 0.1 * alert, yaw: 0.3 * Math.sin(0.4 * t) * (1 - alert) * (1 - walk) };
    const left = {
      pitch: -0.3 * walk * sin,
      roll: 0.04 + 0.03 * breath + 0.12 * alert,
      elbow: -0.1 + 0.04 * Math.sin(1.2 * t) - 0.2 * walk * Math.max(0, sin) - 0.25 * alert,
      // The wave swells.
      swell: 1 + 0.03 * Math.sin(1.7 * t) + 0.08 * alert,
    };
    const right = { pitch: 0, roll: 0.03 + 0.02 * breath };
    const hair = { length: 1 + 0.03 * breath + 0.08 * alert, pitch: -0.04 + 0.02 * breath + 0.14 * walk };
    const cape = { length: 1, pitch: -0.03 + 0.025 * breath + 0.16 * walk + 0.03 * walk * Math.sin(2 * phase) };
    // Each foot lifts during its own half of the step. At phase pi the cosine is -1, so the left
    // lift equals walk and the right one is 0.
    const lifts = [walk * Math.max(0, -cos), walk * Math.max(0, cos)] as const;
    const thighs = {
      left: 0.5 * walk * sin - 0.7 * lifts[0],
      right: -0.5 * walk * sin - 0.7 * lifts[1],
      rollLeft: 0,
      rollRight: 0,
    };
    const knees = { left: -0.1 * lifts[0], right: -0.1 * lifts[1] };
    let apron = 1;
    let water = 0;
    let sink = 0;
    let drained = 0;
    kalca.rotation.y = 0.1 * walk * sin;
    // An attack replaces some values and adds to others, so what it leaves alone keeps its idle or
    // walking motion. Kind 1 is the flood, and other kinds use the slam.
    if (atk > 0 && atkKind === 1) {
      const draw = FLOOD.draw(atk);
      const pour = FLOOD.pour(atk);
      water = FLOOD.water(atk);
      torso.pitch = -0.22 * draw + 0.5 * pour;
      head.yaw = 0;
      head.pitch = -0.25 * draw + 0.3 * pour;
      left.roll += 0.55 * draw + 0.3 * pour;
      left.pitch += -0.3 * draw + 0.25 * pour;
      left.swell = 1 + 0.2 * draw;
      right.roll += 0.3 * draw + 0.12 * pour;
      hair.length = 1 + 0.4 * draw + 0.15 * pour;
      hair.pitch = 0.5 * draw - 0.25 * pour;
      cape.pitch = 0.35 * draw + 0.1 * pour;
      thighs.rollLeft = 0.12 * draw + 0.45 * pour;
      thighs.rollRight = -thighs.rollLeft;
    } else if (atk > 0) {
      const draw = SLAM.draw(atk);
      const blow = SLAM.blow(atk);
      // The arm goes from about -2.8, raised overhead at the peak of the draw, to -0.72, pointing
      // forward and down, when the blow lands.
      left.pitch = -2.7 * draw - 0.72 * blow;
      left.roll = 0.04 + 0.1 * draw;
      left.elbow = -0.45 * draw - 0.05 * blow;
      left.swell = 1 + 0.3 * draw + 0.18 * blow;
      torso.pitch = -0.26 * draw + 0.6 * blow;
      torso.yaw = 0.28 * draw - 0.14 * blow;
      torso.roll += 0.03 * hitShake(SLAM.shudder(atk), 20);
      head.yaw = 0;
      head.pitch = -0.25 * draw + 0.3 * blow;
      right.roll += 0.2 * draw;
      hair.length = 1 + 0.15 * draw;
      hair.pitch = 0.3 * draw - 0.2 * blow;
      cape.pitch = 0.3 * draw + 0.05 * blow;
      thighs.left = 0.1 * draw - 0.6 * blow;
      thighs.right = -0.1 * draw + 0.6 * blow;
      // She steps back by 0.15 and then forward by 0.45. The staff must be planted after this
      // shift, or its foot would be dragged along.
      kok.position.z += SLAM.ahead(atk);
    }
    if (hit > 0) {
      torso.pitch -= 0.1 * hit;
      // The head's z turn is not set again further down, so this shake survives the final writes
      // to x and y.
      kafa.rotation.z += 0.2 * hitShake(hit, 14);
      left.roll += 0.12 * hit;
      hair.length += 0.15 * hit;
      cape.pitch += 0.12 * hit;
    }
    // Death comes last and overwrites the values instead of adding to them, so a step or attack
    // under way can't bend the fallen pose. The legs fold with the draining, while the torso, head
    // and arms slump with the sinking.
    if (dead > 0) {
      // The water drains away, then the stones sink to their knees.
      drained = FALL.drain(dead);
      sink = FALL.sink(dead);
      hair.length = 1 - 0.88 * drained;
      cape.length = 1 - 0.92 * drained;
      apron = 1 - 0.95 * drained;
      Object.assign(torso, { pitch: 0.5 * sink, yaw: 0.14 * sink, roll: 0.08 * sink });
      Object.assign(head, { pitch: 0.85 * sink, yaw: 0 });
      Object.assign(left, { pitch: -0.3 * sink, roll: 0.95 * sink, elbow: -0.3 * sink, swell: 1 - 0.7 * drained });
      Object.assign(right, { pitch: -0.2 * sink, roll: sink });
      Object.assign(thighs, {
        left: -1.45 * drained,
        right: -1.2 * drained,
        rollLeft: 0.3 * drained,
        rollRight: -0.5 * drained,
      });
      Object.assign(knees, { left: 0, right: 0 });
      govde.position.y -= 0.35 * sink;
      kolSol.position.y -= 0.45 * sink;
      kolSag.position.y -= 0.45 * sink;
      kafa.position.y -= 0.2 * sink;
      kafa.position.z += 0.3 * sink;
    }
    poseLeg(bones.bacakSol, bones.bacakSolAlt, thighs.left, thighs.rollLeft, knees.left, drained);
    poseLeg(bones.bacakSag, bones.bacakSagAlt, thighs.right, thighs.rollRight, knees.right, drained);
    // Needs the finished hips turn and both legs, and has to run before the staff and the flood,
    // which read the height she ends up at.
    standOnGround(bones);

    govde.position.y += 0.03 * breath;
    govde.rotation.set(torso.pitch, torso.yaw, torso.roll);
    kafa.rotation.x = head.pitch;
    kafa.rotation.y = head.yaw;
    // Takes back part of the torso's lean, so the hair hangs closer to straight down. The cape
    // does the same further on.
    sac.rotation.x = hair.pitch - 0.6 * torso.pitch;
    // Width follows half of the change in length: a length of 1.4 gives a width of 1.2.
    const wide = 1 + 0.5 * (hair.length - 1);
    sac.scale.set(wide, Math.max(0.05, hair.length), wide);
    pelerin.rotation.x = cape.pitch - 0.75 * torso.pitch;
    pelerin.scale.set(1, Math.max(0.05, cape.length), 1 - 0.6 * (1 - cape.length));
    onluk.scale.y = Math.max(0.03, apron);
    // A thigh that swings forward lifts the apron.
    onluk.rotation.x = -0.5 * Math.max(0, -thighs.left, -thighs.right) * (1 - drained);
    kolSol.rotation.set(left.pitch, 0, left.roll);
    onKolSol.rotation.x = left.elbow;
    onKolSol.scale.setScalar(left.swell);
    // The roll is negated so that a positive value swings either arm away from the body.
    kolSag.rotation.set(right.pitch, 0, -right.roll);

    const gait = phase + 0.5;
    const lift = 0.3 * walk * Math.max(0, Math.sin(gait));
    // The staff's foot moves forward while it is lifted and back while it is down, relative to
    // her. With walk at 0 both terms vanish and it stands exactly at STAFF_X, 0, STAFF_Z.
    plantStaff(bones, lift, STAFF_Z - 0.35 * walk * Math.cos(gait), sink);
    pourFlood(bones, water);
    halka.rotation.y = 0.45 * t;
    // The bobbing fades out as she drains, and the ring drops from 2.7 to 0.3 above the ground.
    // The lower one ends at 0.2.
    halka.position.y += 0.08 * Math.sin(0.8 * t) * (1 - drained) - 2.4 * drained;
    halka.scale.setScalar(1 + 0.06 * alert + 0.2 * water - 0.6 * drained);
    halka2.rotation.y = -0.7 * t;
    halka2.position.y += 0.06 * Math.cos(0.9 * t) * (1 - drained) - 1.1 * drained;
    halka2.scale.setScalar(1 - 0.5 * drained);
  },
});
