import type { Clip, ClipFx, ClipSet, Track } from '../motion';

/**
 * How the great bosses strike, roar and fall. Turns are radians about a joint: +z lifts an arm to the front and
 * leans a body back, -x spreads the right arm and lifts the right wing.
 */

type Key = readonly [at: number, value: number];

/** From rest and back to it. */
const go = (...keys: readonly Key[]): Track => [[0, 0], ...keys, [1, 0]];
/** From rest to a pose that stays. */
const fall = (...keys: readonly Key[]): Track => [[0, 0], ...keys];

type Turns = NonNullable<Clip['bones']>;

const ROAR_UP: Key = [0.3, 1];
const ROAR_DOWN: Key = [0.75, 1];
/** Rises to `value`, holds it through the roar, and lets go. */
const held = (value: number): Track => go([ROAR_UP[0], value], [ROAR_DOWN[0], 0.92 * value]);

const attack = (dur: number, hit: number, fx: ClipFx, bones: Turns, body: Clip['body'] = {}): Clip => ({
  dur,
  hit,
  fx,
  bones,
  body,
});
const roar = (dur: number, bones: Turns, body: Clip['body'] = {}, hit = 0.35): Clip => ({ dur, hit, bones, body });
const death = (dur: number, bones: Turns, body: Clip['body'], hit = 0.5): Clip => ({
  dur,
  hit,
  hold: true,
  bones,
  body,
});

const SOUL = 0x60ff9a;

/** The orb of the staff throws a curse; the scythe sends a crescent. */
export const LICH_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.25,
    0.46,
    { k: 'cast', bone: 'kolR', p: [0.45, 3.12, 0.52], size: 1.1, color: SOUL },
    {
      govde: { y: go([0.33, -0.25], [0.46, 0.2], [0.65, 0.12]), z: go([0.33, 0.1], [0.46, -0.12]) },
      kolR: { z: go([0.33, 0.35], [0.46, -0.4], [0.65, -0.3]), x: go([0.33, -0.12], [0.5, 0]) },
      kolL: { z: go([0.33, 0.3], [0.5, 0.1]) },
      bas: { y: go([0.33, 0.15], [0.46, -0.1]) },
    },
    { fx: go([0.33, -0.08], [0.46, 0.12], [0.65, 0.08]) },
  ),
  heavy: attack(
    1.95,
    0.54,
    { k: 'arc', bone: 'kolR', p: [1.43, 2.44, 0.51], size: 2.2, color: SOUL },
    {
      govde: { y: go([0.42, -0.55], [0.54, 0.45], [0.72, 0.35]), z: go([0.42, 0.16], [0.54, -0.25], [0.72, -0.2]) },
      kolR: { z: go([0.42, 0.8], [0.54, -0.65], [0.72, -0.55]), x: go([0.42, -0.35], [0.54, 0.1]) },
      kolL: { z: go([0.42, 0.75], [0.6, 0.2]), x: go([0.42, 0.3], [0.6, 0.1]) },
      bas: { z: go([0.42, 0.2], [0.54, -0.15]) },
    },
    { fy: go([0.42, 0.45], [0.54, 0.05], [0.72, 0]), fx: go([0.42, -0.15], [0.54, 0.3], [0.72, 0.2]) },
  ),
  die: death(
    2.5,
    {
      govde: { z: fall([0.2, 0.25], [0.7, -0.75], [1, -0.95]) },
      kolR: { z: fall([0.2, 0.7], [0.75, -0.25], [1, -0.35]), x: fall([0.3, -0.3], [1, -0.75]) },
      kolL: { z: fall([0.2, 0.8], [1, 0.2]), x: fall([0.3, 0.4], [1, 0.5]) },
      bas: { z: fall([0.2, 0.4], [0.8, -0.5], [1, -0.6]) },
    },
    { fy: fall([0.2, 0.25], [0.8, -0.85], [1, -0.95]) },
  ),
  roar: roar(
    1.9,
    {
      govde: { z: held(0.16) },
      kolR: { z: held(0.35), x: held(-0.35) },
      kolL: { z: held(0.9), x: held(0.45) },
      bas: { z: held(0.3) },
    },
    { fy: held(0.3) },
  ),
};

/** It spits fire: the neck draws back, the jaw opens, the head shoots forward. */
export const DRAGON_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.2,
    0.46,
    { k: 'cast', bone: 'bas', p: [2.22, 2.9, 0], size: 1.3, color: 0xff7a1a },
    {
      govde: { z: go([0.33, 0.06], [0.46, -0.03]) },
      boyun: { z: go([0.33, 0.35], [0.46, -0.32], [0.62, -0.26]) },
      bas: { z: go([0.33, 0.15], [0.46, 0.12], [0.62, 0.1]) },
      cene: { z: go([0.3, -0.15], [0.42, -0.55], [0.62, -0.5], [0.8, 0]) },
    },
    { fx: go([0.33, -0.1], [0.46, 0.18], [0.65, 0.1]) },
  ),
  heavy: attack(
    2,
    0.55,
    { k: 'cast', bone: 'bas', p: [2.22, 2.9, 0], size: 2.4, color: 0xff5a10 },
    {
      govde: { z: go([0.42, 0.26], [0.55, -0.02], [0.75, 0]) },
      boyun: { z: go([0.42, 0.5], [0.55, -0.5], [0.75, -0.42]) },
      bas: { z: go([0.42, 0.2], [0.55, 0.2], [0.75, 0.16]) },
      cene: { z: go([0.4, -0.2], [0.5, -0.65], [0.75, -0.6], [0.9, 0]) },
      kanatR: { x: go([0.42, -0.45], [0.55, 0.35], [0.72, 0.25]) },
      kanatL: { x: go([0.42, 0.45], [0.55, -0.35], [0.72, -0.25]) },
    },
    { fy: go([0.42, 0.12], [0.55, 0], [0.75, 0]), fx: go([0.42, -0.2], [0.55, 0.28], [0.75, 0.18]) },
  ),
  die: death(
    2.6,
    {
      govde: { z: fall([0.25, 0.25], [0.7, -0.12], [1, -0.16]) },
      boyun: { z: fall([0.25, 0.45], [0.75, -0.95], [1, -1.05]) },
      bas: { z: fall([0.25, 0.4], [0.8, 0.5], [1, 0.55]) },
      cene: { z: fall([0.25, -0.7], [0.8, -0.3], [1, -0.25]) },
      kanatR: { x: fall([0.25, -0.5], [0.75, 0.75], [1, 0.85]) },
      kanatL: { x: fall([0.25, 0.5], [0.75, -0.75], [1, -0.85]) },
    },
    { fy: fall([0.25, 0.1], [0.75, -0.5], [1, -0.55]), rx: fall([0.3, 0], [0.8, 0.22], [1, 0.25]) },
  ),
  roar: roar(
    1.9,
    {
      govde: { z: held(0.2) },
      boyun: { z: held(0.3) },
      bas: { z: held(0.3), y: go([0.3, 0.15], [0.45, -0.15], [0.6, 0.15], [0.75, -0.05]) },
      cene: { z: held(-0.65) },
      kanatR: { x: held(-0.4) },
      kanatL: { x: held(0.4) },
    },
    { fy: held(0.08) },
    0.38,
  ),
};

/** It throws its fireball, and every fourth time brings the burning sword down. */
export const DEMON_CLIPS: ClipSet = {
  every: 4,
  light: attack(
    1.15,
    0.46,
    { k: 'cast', bone: 'kolL', p: [0.55, 2.5, -0.95], size: 1.2, color: 0xff6a10 },
    {
      govde: { y: go([0.33, 0.35], [0.46, -0.3], [0.62, -0.2]), z: go([0.33, 0.12], [0.46, -0.16]) },
      kolL: { z: go([0.33, 0.75], [0.46, -0.35], [0.62, -0.25]), x: go([0.33, 0.2], [0.5, 0]) },
      kolR: { z: go([0.33, -0.2], [0.5, 0.1]) },
      bas: { y: go([0.33, -0.2], [0.46, 0.15]) },
    },
    { fx: go([0.33, -0.08], [0.46, 0.16], [0.65, 0.1]) },
  ),
  heavy: attack(
    1.8,
    0.55,
    { k: 'slam', bone: 'kolR', p: [1.1, 0.05, 0.62], size: 2, color: 0xff8a30 },
    {
      govde: { z: go([0.42, 0.3], [0.55, -0.42], [0.75, -0.36]), y: go([0.42, -0.2], [0.55, 0.1]) },
      kolR: { z: go([0.42, 2.6], [0.55, 0.75], [0.75, 0.65]), x: go([0.42, -0.25], [0.55, 0]) },
      kolL: { z: go([0.42, -0.35], [0.6, -0.5]), x: go([0.42, 0.3], [0.6, 0.1]) },
      bas: { z: go([0.42, 0.25], [0.55, -0.1]) },
    },
    { fy: go([0.2, -0.08], [0.42, 0.35], [0.55, -0.05], [0.75, 0]), fx: go([0.42, 0.1], [0.55, 0.35], [0.75, 0.28]) },
  ),
  die: death(
    2.4,
    {
      govde: { z: fall([0.2, 0.3], [0.7, -0.8], [0.8, -0.72], [1, -0.78]) },
      bas: { z: fall([0.2, 0.4], [0.75, -0.45], [1, -0.5]) },
      kolR: { z: fall([0.2, 0.9], [0.7, 1.1], [1, 1]), x: fall([0.3, -0.4], [1, -0.35]) },
      kolL: { z: fall([0.2, 0.4], [0.75, -1], [1, -1.2]), x: fall([0.3, 0.3], [1, 0.2]) },
    },
    // Down on its knees; the glowing rocks stay level.
    { fy: fall([0.2, 0.06], [0.6, -0.5], [1, -0.56]) },
  ),
  roar: roar(1.8, {
    govde: { z: held(0.22) },
    bas: { z: held(0.4) },
    kolR: { z: held(0.5), x: held(-0.7) },
    kolL: { z: held(-0.1), x: held(0.5) },
  }),
};

/** The free fist falls like a rock; the hammer comes down from over its head. */
export const GOLEM_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.35,
    0.47,
    { k: 'slam', bone: 'kolL', p: [0.3, 0.72, -1.2], size: 0.9, color: 0xff8a1a },
    {
      govde: { z: go([0.34, 0.12], [0.47, -0.22], [0.65, -0.18]), y: go([0.34, 0.15], [0.47, -0.15]) },
      kolL: { z: go([0.34, 2.3], [0.47, 0.9], [0.65, 0.8]), x: go([0.34, 0.2], [0.5, 0]) },
      bas: { z: go([0.34, 0.1], [0.47, -0.08]) },
    },
    { fx: go([0.34, -0.06], [0.47, 0.18], [0.65, 0.12]) },
  ),
  heavy: attack(
    2,
    0.55,
    { k: 'slam', bone: 'kolR', p: [1.02, 0.05, 1.22], size: 2.2, color: 0xffb040 },
    {
      govde: { z: go([0.42, 0.25], [0.55, -0.3], [0.75, -0.26]), y: go([0.42, -0.15], [0.55, 0.05]) },
      kolR: { z: go([0.42, 1.9], [0.55, 0.32], [0.75, 0.28]), x: go([0.42, -0.15], [0.55, 0]) },
      kolL: { z: go([0.42, 0.8], [0.55, -0.3], [0.75, -0.25]), x: go([0.42, 0.25], [0.6, 0.1]) },
      bas: { z: go([0.42, 0.18], [0.55, -0.12]) },
    },
    { fy: go([0.2, -0.06], [0.42, 0.14], [0.55, -0.04], [0.75, 0]), fx: go([0.42, 0.05], [0.55, 0.25], [0.75, 0.2]) },
  ),
  die: death(
    2.6,
    {
      govde: {
        z: fall([0.2, 0.12], [0.7, -0.7], [0.78, -0.62], [1, -0.68]),
        x: fall([0.3, 0], [0.75, 0.14], [1, 0.16]),
      },
      kolR: { z: fall([0.25, 0.3], [0.7, 0.55], [1, 0.6]), x: fall([0.3, -0.1], [1, -0.35]) },
      kolL: { z: fall([0.25, 0.5], [0.7, 0.8], [1, 0.75]), x: fall([0.3, 0.2], [1, 0.3]) },
      bas: { z: fall([0.25, 0.2], [0.8, -0.45], [1, -0.5]) },
    },
    { fy: fall([0.2, 0.04], [0.7, -0.75], [1, -0.82]) },
  ),
  roar: roar(1.8, {
    govde: { z: held(0.16) },
    kolR: { x: held(-0.3), z: held(0.25) },
    kolL: { x: held(0.6), z: held(0.6) },
    bas: { z: held(0.25) },
  }),
};

/** A punch with the free fist, and the rune hammer swung from over his shoulder. */
export const GIANT_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.2,
    0.46,
    { k: 'claw', bone: 'kolL', p: [0.3, 0.74, -1.04], size: 1.2, color: 0xffe0b0 },
    {
      govde: { y: go([0.33, 0.4], [0.46, -0.4], [0.62, -0.3]), z: go([0.33, 0.06], [0.46, -0.12]) },
      kolL: { z: go([0.33, -0.5], [0.46, 1.45], [0.62, 1.2]), x: go([0.33, 0.25], [0.46, -0.15]) },
      bas: { y: go([0.33, -0.3], [0.46, 0.3]) },
    },
    { fx: go([0.33, -0.08], [0.46, 0.2], [0.65, 0.12]) },
  ),
  heavy: attack(
    1.95,
    0.55,
    { k: 'slam', bone: 'kolR', p: [1.25, 0.05, 1], size: 2.1, color: 0x80d0ff },
    {
      govde: { z: go([0.42, 0.28], [0.55, -0.32], [0.75, -0.28]), y: go([0.42, -0.2], [0.55, 0.06]) },
      kolR: { z: go([0.42, 2], [0.55, 0.34], [0.75, 0.3]), x: go([0.42, -0.2], [0.55, 0]) },
      kolL: { z: go([0.42, 0.9], [0.55, -0.4], [0.75, -0.3]), x: go([0.42, 0.3], [0.6, 0.1]) },
      bas: { z: go([0.42, 0.2], [0.55, -0.05]) },
    },
    { fy: go([0.2, -0.06], [0.42, 0.16], [0.55, -0.04], [0.75, 0]), fx: go([0.42, 0.05], [0.55, 0.28], [0.75, 0.22]) },
  ),
  die: death(
    2.6,
    {
      govde: { z: fall([0.2, 0.22], [0.7, -0.7], [0.8, -0.62], [1, -0.68]) },
      bas: { z: fall([0.2, 0.3], [0.8, -0.35], [1, -0.4]) },
      kolR: { z: fall([0.2, 0.3], [0.7, 0.6], [1, 0.62]), x: fall([0.3, -0.1], [1, -0.3]) },
      kolL: { z: fall([0.2, 0.7], [0.7, 0.9], [1, 0.85]), x: fall([0.3, 0.3], [1, 0.25]) },
    },
    { fy: fall([0.2, 0.04], [0.65, -0.62], [1, -0.68]) },
  ),
  roar: roar(1.9, {
    govde: { z: held(0.2) },
    bas: { z: held(0.3) },
    kolR: { z: held(0.5), x: held(-0.3) },
    kolL: { z: held(1.2), x: held(0.7) },
  }),
};

/** It has no limbs: the whole body lunges, and every third time it leaps and lands on its prey. */
export const GLUTTON_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.1,
    0.46,
    { k: 'bite', bone: '', p: [1.25, 0.86, 0], size: 1.4, color: 0xc8ff80 },
    {
      dil: { z: go([0.33, 0.2], [0.46, 0.8], [0.6, 0.5]) },
      tac: { z: go([0.33, 0.15], [0.46, -0.25], [0.65, 0.1]) },
    },
    { fx: go([0.33, -0.22], [0.46, 0.42], [0.62, 0.3]), rz: go([0.33, 0.14], [0.46, -0.16], [0.65, -0.06]) },
  ),
  heavy: attack(
    1.7,
    0.55,
    { k: 'slam', bone: '', p: [0.6, 0.05, 0], size: 2.2, color: 0xa8d84a },
    {
      dil: { z: go([0.4, 0.9], [0.55, -0.3], [0.75, 0.1]) },
      tac: { z: go([0.4, -0.2], [0.55, 0.3], [0.7, -0.1]), x: go([0.4, 0.15], [0.55, -0.15]) },
    },
    { fy: go([0.18, -0.1], [0.42, 0.95], [0.55, 0], [0.75, 0]), fx: go([0.2, -0.1], [0.55, 0.45], [0.75, 0.35]) },
  ),
  die: death(
    2.2,
    {
      dil: { z: fall([0.3, 0.6], [0.8, -0.25], [1, -0.3]) },
      tac: { z: fall([0.3, 0.3], [0.7, -0.9], [1, -1]), x: fall([0.3, 0.1], [0.7, 0.35], [1, 0.4]) },
    },
    // It melts into its own puddle.
    { fy: fall([0.15, 0.12], [0.8, -1.15], [1, -1.3]) },
  ),
  roar: roar(
    1.7,
    { dil: { z: held(0.7) }, tac: { z: held(0.2) } },
    { rz: held(0.16), fy: go([0.3, 0.12], [0.45, 0.04], [0.6, 0.12], [0.75, 0.04]) },
  ),
};

/** She strikes with her front legs; the sting comes from below. */
export const QUEEN_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1,
    0.46,
    { k: 'claw', bone: 'kolR', p: [0.95, 1.12, 0.4], size: 1.1, color: 0xffd23a },
    {
      govde: { z: go([0.33, 0.2], [0.46, -0.12], [0.65, -0.06]) },
      kolR: { z: go([0.33, 0.8], [0.46, -0.35], [0.62, -0.2]) },
      kolL: { z: go([0.36, 0.75], [0.52, -0.3], [0.68, -0.15]) },
      bas: { z: go([0.33, 0.15], [0.46, -0.12]) },
    },
    { fx: go([0.33, -0.1], [0.46, 0.25], [0.65, 0.15]) },
  ),
  heavy: attack(
    1.7,
    0.55,
    { k: 'claw', bone: 'igne', p: [-2.4, 0.24, 0], size: 2, color: 0xc0ff50 },
    {
      govde: { z: go([0.42, 0.45], [0.55, 0.3], [0.75, 0.25]) },
      // The abdomen swings through under the body.
      igne: { z: go([0.42, -0.25], [0.55, 1.15], [0.72, 1]) },
      kolR: { z: go([0.42, 0.6], [0.6, 0.4]), x: go([0.42, -0.3], [0.6, -0.2]) },
      kolL: { z: go([0.42, 0.6], [0.6, 0.4]), x: go([0.42, 0.3], [0.6, 0.2]) },
      bas: { z: go([0.42, -0.2], [0.6, -0.25]) },
    },
    { fy: go([0.42, 0.85], [0.55, 0.95], [0.75, 0.7]), fx: go([0.42, 0.1], [0.55, 0.6], [0.75, 0.4]) },
  ),
  die: death(
    2.2,
    {
      govde: { z: fall([0.2, 0.3], [0.7, -0.4], [1, -0.5]) },
      bas: { z: fall([0.2, 0.3], [0.8, -0.5], [1, -0.6]) },
      kolR: { z: fall([0.2, 0.7], [0.7, -0.8], [1, -1]) },
      kolL: { z: fall([0.2, 0.7], [0.75, -0.7], [1, -0.9]) },
      igne: { z: fall([0.2, -0.2], [0.7, 0.3], [1, 0.4]) },
    },
    { fy: fall([0.15, 0.1], [0.65, -0.5], [1, -0.62]) },
  ),
  roar: roar(
    1.7,
    {
      govde: { z: held(0.35) },
      bas: { z: held(0.25) },
      kolR: { z: held(0.7), x: held(-0.4) },
      kolL: { z: held(0.7), x: held(0.4) },
      igne: { z: held(-0.2) },
    },
    { fy: held(0.15) },
  ),
};

/** A swoop with the beak, and a storm of burning feathers from both wings. */
export const FIREBIRD_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.05,
    0.46,
    { k: 'claw', bone: 'pence', p: [-0.1, 0.2, 0], size: 1.3, color: 0xffc030 },
    {
      bas: { z: go([0.33, 0.25], [0.46, -0.35], [0.62, -0.2]) },
      pence: { z: go([0.33, 0.3], [0.46, 1.5], [0.62, 1.2]) },
      kanatR: { x: go([0.33, -0.4], [0.46, 0.3]) },
      kanatL: { x: go([0.33, 0.4], [0.46, -0.3]) },
      kuyruk: { z: go([0.33, 0.1], [0.46, -0.25]) },
    },
    { fx: go([0.33, -0.25], [0.46, 0.6], [0.65, 0.35]), fy: go([0.33, 0.35], [0.46, -0.25], [0.65, -0.1]) },
  ),
  heavy: attack(
    1.8,
    0.55,
    { k: 'breath', bone: 'bas', p: [1.3, 1.15, 0], size: 2.2, color: 0xff6a1a },
    {
      bas: { z: go([0.42, 0.5], [0.55, -0.2], [0.75, -0.15]) },
      kanatR: { x: go([0.42, -0.75], [0.55, 0.65], [0.75, 0.4]) },
      kanatL: { x: go([0.42, 0.75], [0.55, -0.65], [0.75, -0.4]) },
      kuyruk: { z: go([0.42, 0.35], [0.55, -0.2]) },
      pence: { z: go([0.42, 0.6], [0.6, 0.9]) },
    },
    { fy: go([0.42, 0.7], [0.55, 0.4], [0.75, 0.2]), rz: go([0.42, 0.3], [0.55, -0.15], [0.75, -0.1]) },
  ),
  die: death(
    2.3,
    {
      bas: { z: fall([0.2, 0.4], [0.75, -0.6], [1, -0.7]) },
      kanatR: { x: fall([0.2, -0.7], [0.7, 0.75], [1, 0.85]) },
      kanatL: { x: fall([0.2, 0.7], [0.7, -0.75], [1, -0.85]) },
      kuyruk: { z: fall([0.2, 0.2], [0.8, 0.1], [1, 0.12]) },
      pence: { z: fall([0.3, 0.5], [1, 0.2]) },
    },
    // Down from the sky.
    { fy: fall([0.15, 0.25], [0.7, -0.9], [1, -1]), rz: fall([0.2, 0.25], [0.7, -0.2], [0.85, 0], [1, 0]) },
  ),
  roar: roar(
    1.7,
    {
      bas: { z: held(0.45) },
      kanatR: { x: held(-0.55) },
      kanatL: { x: held(0.55) },
      kuyruk: { z: held(0.25) },
    },
    { fy: held(0.3), rz: held(0.2) },
  ),
};

/** A sweep of the right fist, and both fists brought down together. */
export const FROST_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.3,
    0.46,
    { k: 'sweep', bone: 'kolR', p: [0.52, 0.95, 1.32], size: 1.2, color: 0xc8f4ff },
    {
      govde: { y: go([0.34, -0.45], [0.46, 0.4], [0.65, 0.3]), z: go([0.34, 0.08], [0.46, -0.14]) },
      kolR: { z: go([0.34, 0.5], [0.46, 1.1], [0.65, 0.7]), x: go([0.34, -0.9], [0.46, 0.15], [0.65, 0.1]) },
      kolL: { z: go([0.34, -0.2], [0.5, -0.35]) },
      bas: { y: go([0.34, 0.25], [0.46, -0.2]) },
    },
    { fx: go([0.34, -0.06], [0.46, 0.18], [0.65, 0.12]) },
  ),
  heavy: attack(
    2,
    0.56,
    { k: 'slam', bone: 'kolR', p: [0.52, 0.95, 1.32], size: 2.1, color: 0x8ae8ff },
    {
      govde: { z: go([0.44, 0.3], [0.56, -0.5], [0.75, -0.44]) },
      kolR: { z: go([0.44, 2.6], [0.56, 0.75], [0.75, 0.7]), x: go([0.44, 0.15], [0.56, 0.25]) },
      kolL: { z: go([0.44, 2.6], [0.56, 0.75], [0.75, 0.7]), x: go([0.44, -0.15], [0.56, -0.25]) },
      bas: { z: go([0.44, 0.3], [0.56, -0.1]) },
    },
    { fx: go([0.44, 0.08], [0.56, 0.3], [0.75, 0.25]), fy: go([0.2, -0.1], [0.44, 0.3], [0.56, -0.08], [0.75, 0]) },
  ),
  die: death(
    2.5,
    {
      govde: { z: fall([0.2, 0.22], [0.65, -0.75], [0.74, -0.66], [1, -0.72]) },
      kolR: { z: fall([0.2, 0.6], [0.65, 0.95], [1, 0.9]), x: fall([0.3, -0.3], [1, -0.4]) },
      kolL: { z: fall([0.2, 0.6], [0.7, 0.9], [1, 0.85]), x: fall([0.3, 0.3], [1, 0.4]) },
      bas: { z: fall([0.2, 0.3], [0.8, -0.4], [1, -0.45]) },
    },
    {
      fy: fall([0.2, 0.05], [0.65, -0.72], [1, -0.8]),
      rz: fall([0.6, 0], [0.8, -0.04], [1, -0.04]),
      fx: fall([0.3, 0], [1, 0.1]),
    },
    0.6,
  ),
  roar: roar(1.9, {
    govde: { z: held(0.2) },
    kolR: { z: held(0.5), x: held(-0.8) },
    kolL: { z: held(0.5), x: held(0.8) },
    bas: { z: held(0.35) },
  }),
};

/** Crescents fly from the scythe, a small one and a great one. */
export const REAPER_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.2,
    0.48,
    { k: 'arc', bone: 'kolR', p: [1.35, 2.95, 0.55], size: 1.1, color: 0xb8a0ff },
    {
      govde: { y: go([0.34, -0.4], [0.48, 0.3], [0.65, 0.2]), z: go([0.34, 0.1], [0.48, -0.12]) },
      kolR: { z: go([0.34, 0.5], [0.48, -0.4], [0.65, -0.3]), x: go([0.34, -0.25], [0.48, 0.05]) },
      kolL: { z: go([0.34, 0.3], [0.5, -0.1]), x: go([0.34, 0.15], [0.5, 0.05]) },
      bas: { y: go([0.34, 0.2], [0.48, -0.15]) },
    },
    { fy: go([0.34, 0.12], [0.48, 0], [0.7, 0]) },
  ),
  heavy: attack(
    1.85,
    0.54,
    { k: 'arc', bone: 'kolR', p: [1.35, 2.95, 0.55], size: 2.2, color: 0xb8a0ff },
    {
      govde: { y: go([0.42, -0.7], [0.54, 0.6], [0.72, 0.45]), z: go([0.42, 0.2], [0.54, -0.28], [0.72, -0.2]) },
      kolR: { z: go([0.42, 0.9], [0.54, -0.7], [0.72, -0.6]), x: go([0.42, -0.45], [0.54, 0.1]) },
      kolL: { z: go([0.42, 0.8], [0.6, 0.1]), x: go([0.42, 0.35], [0.6, 0.1]) },
      bas: { y: go([0.42, 0.35], [0.54, -0.25]), z: go([0.42, 0.15], [0.54, -0.1]) },
    },
    { fy: go([0.42, 0.5], [0.54, 0.06], [0.72, 0]), fx: go([0.42, -0.15], [0.54, 0.3], [0.72, 0.2]) },
  ),
  die: death(
    2.3,
    {
      govde: { y: fall([0.3, -0.3], [1, 0.25]), z: fall([0.2, 0.3], [0.7, -0.7], [1, -0.85]) },
      kolR: { z: fall([0.2, 0.7], [0.75, -0.2], [1, -0.3]), x: fall([0.3, -0.3], [1, -0.7]) },
      kolL: { z: fall([0.2, 0.7], [0.75, 0.4], [1, 0.35]), x: fall([0.3, 0.3], [1, 0.3]) },
      bas: { z: fall([0.2, 0.35], [0.8, -0.5], [1, -0.55]) },
    },
    { fy: fall([0.2, 0.3], [0.8, -1], [1, -1.15]) },
  ),
  roar: roar(
    1.8,
    {
      govde: { z: held(0.18) },
      kolR: { z: held(0.4), x: held(-0.5) },
      kolL: { z: held(1), x: held(0.5) },
      bas: { z: held(0.3) },
    },
    { fy: held(0.4) },
  ),
};
