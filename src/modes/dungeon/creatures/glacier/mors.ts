/*
 * Gives the walrus its rig, stats and movement through defineCreature, with the mesh coming from
 * walrusParts. The pose is laid down in layers: breathing and idle looks first, then the crawl,
 * then an attack that overwrites much of both from its key curves, then the flinch added on top.
 * Death replaces most of that and leaves early; otherwise keepOut has the last word on the
 * flippers. Later layers add to or replace angles set by earlier ones, so their order matters.
 */
import type { Point3 } from '../../../../art/models/kit';
import { type BoneMap, defineCreature } from '../def';
import { keepOut } from '../ground';
import { curve, SIDES } from '../motion';
import { hitShake, rampBetween } from '../track';
import { HIDE, rearFlipper, shoulder, walrusParts, wrist } from './morsbody';

/** The icetusk heaves itself along, strikes down with its tusks, or rears up and falls on whoever stands there. */

/** Where its front and its rear meet. */
const WAIST: Point3 = [0, 0.68, -0.38];

/**
 * Keys are attack progress, value and sometimes an easing. They are timed to the blow: hitAt 0.96
 * over a duration of 1.6 is 0.6, where rear has dropped to -0.1 and ahead peaks at 0.75, with
 * squash following at 0.63. Change either number and these keys must move too.
 */
const FLOP = {
  rear: curve([0, 0], [0.14, -0.06], [0.46, 0.72, 'yavas'], [0.53, 0.75], [0.6, -0.1, 'hizli'], [0.7, 0.03], [1, 0]),
  ahead: curve([0, 0], [0.46, -0.2], [0.6, 0.75, 'hizli'], [0.8, 0.6], [1, 0]),
  squash: curve([0, 0], [0.58, 0], [0.63, 0.16], [0.76, -0.04], [1, 0]),
};

const STRIKE = {
  neck: curve([0, 0], [0.36, -0.6, 'yavas'], [0.46, -0.64], [0.53, 0.62, 'hizli'], [0.72, 0.5], [1, 0]),
  head: curve([0, 0], [0.36, -0.3], [0.53, 0.42, 'hizli'], [0.72, 0.3], [1, 0]),
  front: curve([0, 0], [0.36, -0.2], [0.53, 0.14, 'hizli'], [0.75, 0.1], [1, 0]),
  rear: curve([0, 0], [0.36, 0.22], [0.53, -0.1], [1, 0]),
  height: curve([0, 0], [0.36, 0.1], [0.53, 0], [1, 0]),
  ahead: curve([0, 0], [0.36, -0.18], [0.53, 0.55, 'hizli'], [0.76, 0.45], [1, 0]),
  jaw: curve([0, 0.03], [0.36, 0.55], [0.53, 0.3], [1, 0.03]),
  flippers: curve([0, 0], [0.36, -0.3], [0.53, 0.45], [0.76, 0.3], [1, 0]),
};

/**
 * The neck starts to sink at once, the roll waits until 0.25. Its dip to 0.94 and return to 1 is a
 * small rebound.
 */
const FALL = {
  sink: curve([0, 0], [0.35, 1, 'hizli'], [1, 1]),
  roll: curve([0, 0], [0.25, 0], [0.7, 1, 'hizli'], [0.8, 0.94], [0.9, 1], [1, 1]),
};

type Bones = BoneMap<(typeof BONES)[number][0]>;

/**
 * Pivots are points in the model's space, shared with the parts, not offsets from the parent. The
 * rear turns about the same WAIST as the body, so it can counter the body's tilt. The literal
 * names let a misspelt bone fail to compile.
 */
const BONES = [
  ['kok', null, [0, 0, 0]],
  ['govde', 'kok', WAIST],
  ['arka', 'govde', WAIST],
  ['boyun', 'govde', [0, 1.05, 0.5]],
  ['kafa', 'boyun', [0, 1.36, 1.08]],
  ['cene', 'kafa', [0, 1.02, 1.09]],
  ['yuzgecSol', 'govde', shoulder(1)],
  ['yuzgecSolAlt', 'yuzgecSol', wrist(1)],
  ['yuzgecSag', 'govde', shoulder(-1)],
  ['yuzgecSagAlt', 'yuzgecSag', wrist(-1)],
  ['arkaYuzgecSol', 'arka', rearFlipper(1)],
  ['arkaYuzgecSag', 'arka', rearFlipper(-1)],
] as const;

/** Both flippers reach ahead together, then the body is pulled after them. */
function galumph(bones: Bones, walk: number, phase: number): void {
  const heave = Math.sin(phase);
  // Just the rising half of the cycle lifts the body; in the other half it stays on the ground.
  const lift = walk * Math.max(0, heave);
  bones.kok.position.y += 0.13 * lift;
  bones.govde.rotation.x = (-0.13 * heave - 0.03) * walk;
  // Trails the chest by 0.9 rad of phase, so the heave runs backwards through the body.
  bones.arka.rotation.x = 0.24 * walk * Math.sin(phase - 0.9);
  bones.boyun.rotation.x += 0.1 * heave * walk;
  for (const [side, s] of SIDES) {
    bones[`yuzgec${side}`].rotation.x = -0.55 * walk * Math.sin(phase + 0.5);
    bones[`yuzgec${side}`].rotation.z = 0.12 * s * lift;
    // Their tips rise off the ground, never into it.
    bones[`yuzgec${side}Alt`].rotation.x = -0.7 * walk * Math.max(0, Math.cos(phase + 0.5));
    // Added, because the pose has already put the idle flick on this axis.
    bones[`arkaYuzgec${side}`].rotation.x += 0.5 * walk * Math.max(0, Math.sin(phase - 1.6));
  }
}

export const buzdisiMors = defineCreature({
  name: 'Buzdişi',
  tier: 'seçkin',
  desc: 'Sırtında eski bir zıpkınla yaşayan yaralı mors. Kırık dişini buz onardı; sağlam olanı zırh deler.',
  color: HIDE,
  edge: 0xb8e8ff,
  radius: 1.1,
  height: 1.9,
  hp: 560,
  speed: 2.2,
  stride: 2.2,
  dissolveScale: 2.8,
  attacks: [
    { name: 'Diş Darbesi', duration: 1.3, hitAt: 0.689, range: 2.3, damage: 28, area: 1 },
    { name: 'Buz Çökerten', duration: 1.6, hitAt: 0.96, range: 2.6, damage: 38, area: 2.8 },
  ],
  death: 1.7,
  bones: BONES,
  build: walrusParts,
  // Needs the bones at rest when it starts: root offsets and the body's sideways tilt are added,
  // and would pile up from call to call otherwise.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, arka, boyun, kafa, cene, arkaYuzgecSol, arkaYuzgecSag } = bones;
    const breath = Math.sin(1.3 * t);
    const idle = (1 - walk) * (1 - alert);
    govde.scale.set(1 + 0.018 * breath, 1 + 0.03 * breath, 1);
    boyun.rotation.set(0.03 * breath - 0.22 * alert, 0.28 * Math.sin(0.45 * t) * idle, 0);
    kafa.rotation.set(
      0.05 * Math.sin(0.9 * t + 1) + 0.1 * alert,
      0.2 * Math.sin(0.45 * t + 0.6) * idle,
      0.05 * Math.sin(0.6 * t),
    );
    cene.rotation.x = 0.03 + 0.07 * Math.max(0, Math.sin(1.3 * t + 2)) + 0.25 * alert;
    // Stays 0 until the sine passes 0.75, then peaks at 4 * 0.25 = 1, which makes a rare, brief
    // flick.
    const flick = 4 * Math.max(0, Math.sin(0.9 * t) - 0.75);
    arkaYuzgecSol.rotation.set(0.5 * flick, 0.1, 0);
    arkaYuzgecSag.rotation.set(0.35 * flick, -0.1, 0);
    galumph(bones, walk, phase);
    if (atk > 0 && atkKind === 1) {
      const rear = FLOP.rear(atk);
      // Dips of rear below 0 tip the body alone; the limbs and the lift ignore them.
      const up = Math.max(0, rear);
      const squash = FLOP.squash(atk);
      govde.rotation.x = -rear;
      govde.scale.set(1 + 0.6 * squash, 1 - squash, 1 + 0.3 * squash);
      // Turns the rear back against its parent to keep it low: at rear 0.75 the body tilts -0.75,
      // this adds 0.6375, and the rear is left at about -0.11.
      arka.rotation.x = 0.85 * up;
      kok.position.y += 0.42 * up;
      kok.position.z += FLOP.ahead(atk);
      boyun.rotation.x = 0.5 * up - 0.1 * alert;
      kafa.rotation.x = 0.2 * up;
      cene.rotation.x = 0.05 + 0.6 * up;
      for (const [side, s] of SIDES) {
        bones[`yuzgec${side}`].rotation.set(-0.5 * up, 0, 0.75 * s * up);
        bones[`yuzgec${side}Alt`].rotation.set(0.5 * up, 0, s * (0.4 * up - 2 * squash));
        bones[`arkaYuzgec${side}`].rotation.set(-0.2 * up, 0.4 * s * up, 0);
      }
    } else if (atk > 0) {
      boyun.rotation.x = STRIKE.neck(atk);
      kafa.rotation.x = STRIKE.head(atk);
      // It worries whom it has under its tusks.
      kafa.rotation.z = 0.1 * Math.sin(44 * atk) * rampBetween(atk, 0.54, 0.6) * (1 - rampBetween(atk, 0.72, 0.86));
      // Body, neck and head are nested, so their angles add up: at 0.53, the moment of the hit
      // (0.689 / 1.3), they reach 0.14 + 0.62 + 0.42 = 1.18 rad downwards.
      govde.rotation.x = STRIKE.front(atk);
      arka.rotation.x = STRIKE.rear(atk);
      kok.position.y += STRIKE.height(atk);
      kok.position.z += STRIKE.ahead(atk);
      cene.rotation.x = STRIKE.jaw(atk);
      bones.yuzgecSol.rotation.x = bones.yuzgecSag.rotation.x = STRIKE.flippers(atk);
    }
    // Comes after the attack, which assigns these angles and would wipe out a flinch added
    // earlier.
    if (hit > 0) {
      kok.position.z -= 0.1 * hit;
      boyun.rotation.x -= 0.25 * hit;
      kafa.rotation.z += 0.25 * hitShake(hit, 13);
      govde.rotation.z += 0.08 * hitShake(hit, 12);
      cene.rotation.x += 0.4 * hit;
    }
    if (dead > 0) {
      const sink = FALL.sink(dead);
      const roll = FALL.roll(dead);
      boyun.rotation.set(0.5 * sink, 0, 0.2 * roll);
      kafa.rotation.set(0.3 * sink, 0, 0.25 * roll);
      cene.rotation.x = 0.05 + 0.4 * sink;
      govde.scale.set(1 + 0.05 * roll, 1 - 0.08 * roll, 1);
      // Tips the back towards negative x, while the shift towards positive x below keeps the body
      // near its spot.
      kok.rotation.z = 0.95 * roll;
      kok.position.y += 0.2 * roll;
      kok.position.x += 0.45 * roll;
      bones.yuzgecSol.rotation.set(-0.3 * roll, 0, -0.5 * roll);
      bones.yuzgecSolAlt.rotation.set(0.4 * roll, 0, -0.6 * roll);
      bones.yuzgecSag.rotation.set(0.2 * roll, 0, -0.9 * roll);
      bones.yuzgecSagAlt.rotation.set(0, 0, -0.5 * roll);
      arkaYuzgecSol.rotation.set(0, 0.3 * roll, -0.3 * roll);
      arkaYuzgecSag.rotation.set(0, -0.2 * roll, -0.6 * roll);
      arka.rotation.set(0, 0.15 * roll, 0);
      return;
    }
    // Runs once all angles are final. The points lie near the claw tips, measured from each pivot:
    // wrist(1) plus [0.4, -0.16, 0.66] is [1.32, 0.04, 1.28]. Reshaping a flipper means moving
    // them as well.
    for (const [side, s] of SIDES) {
      keepOut(bones[`yuzgec${side}Alt`], kok, [0.4 * s, -0.16, 0.66]);
      keepOut(bones[`arkaYuzgec${side}`], kok, [0.34 * s, -0.33, -0.9]);
    }
  },
});
