/*
 * Holds the motion data of five bosses as clip sets, each with a light blow, a heavy blow, a death
 * and a roar. The helpers from clipwords turn lists of [time, value] keys into tracks, grouped by
 * bone name and axis, while a separate last group (fx, fy, rz) moves the figure as a whole. Times
 * are fractions of the clip, so the death tracks end at 1. An attack's second number is the moment
 * of the strike, and the main tracks have a key at that same time; change one and the other has to
 * follow. Bone names must match those of the model's rig.
 */
import type { Point3 } from '../../kit';
import type { ClipSet } from '../../motion';
import { attack, death, fall, go, held, roar } from '../clipwords';

/** How the guardians of the Stone Hall strike, roar and fall. */

/** Brings the poleaxe down from over his head; `f` is the golem's size. */
export function golemClips(f: number): ClipSet {
  // The strike point is a position and so grows with the golem, while the joint angles below suit
  // any size and stay as they are. With f = 2 it becomes [1.2, 8.1, 1.64]. The last two fy keys of
  // the death are scaled for the same reason: with f = 1.5 the body ends 0.99 down instead of
  // 0.66, in step with its height.
  const top: Point3 = [0.6 * f, 4.05 * f, 0.82 * f];
  // Both blows share a pattern: wind up, strike, then ease back a little. In the light one kolR
  // lifts to 1.4 at 0.35 and drops to 0.6 at 0.48, while sap whips from -0.6 to -2.2 in the same
  // span and settles at -2 by 0.65. In the heavy one the body also leaps: fy dips to -0.12, climbs
  // to 0.45 at 0.42 and is down at -0.1 at 0.55, exactly when the slam goes off. Shifting that key
  // alone would make the effect fire before or after the landing.
  return {
    every: 3,
    light: attack(
      1.3,
      0.48,
      { k: 'slam', bone: 'sap', p: top, size: 1, color: 0xffd070 },
      {
        govde: { y: go([0.35, 0.35], [0.48, -0.3], [0.65, -0.22]), z: go([0.35, 0.1], [0.48, -0.2], [0.65, -0.15]) },
        kolR: { z: go([0.35, 1.4], [0.48, 0.6], [0.65, 0.5]), x: go([0.35, -0.35], [0.5, 0.05]) },
        sap: { z: go([0.35, -0.6], [0.48, -2.2], [0.65, -2]) },
        kolL: { z: go([0.35, 0.3], [0.5, 0.1]) },
        bas: { z: go([0.35, 0.15], [0.48, -0.1]) },
      },
      { fx: go([0.35, -0.05], [0.48, 0.2], [0.65, 0.14]) },
    ),
    heavy: attack(
      1.9,
      0.55,
      { k: 'slam', bone: 'sap', p: top, size: 2.2, color: 0xffb040 },
      {
        govde: { z: go([0.42, 0.3], [0.55, -0.5], [0.75, -0.45]) },
        kolR: { z: go([0.42, 2.6], [0.55, 0.7], [0.75, 0.65]) },
        sap: { z: go([0.42, -1.2], [0.55, -2.5], [0.75, -2.45]) },
        kolL: { z: go([0.42, 1.6], [0.55, 0.9], [0.75, 0.85]), x: go([0.42, 0.25], [0.55, 0.1]) },
        bas: { z: go([0.42, 0.3], [0.55, -0.2]) },
      },
      {
        fy: go([0.2, -0.12], [0.42, 0.45], [0.55, -0.1], [0.72, -0.08]),
        fx: go([0.42, 0.15], [0.55, 0.35], [0.75, 0.3]),
      },
    ),
    die: death(
      2.6,
      {
        govde: {
          z: fall([0.2, 0.18], [0.7, -0.6], [0.78, -0.54], [1, -0.6]),
          x: fall([0.3, 0], [0.8, 0.12], [1, 0.14]),
        },
        bas: { z: fall([0.2, 0.25], [0.8, -0.4], [1, -0.45]) },
        kolR: { z: fall([0.25, 0.5], [0.75, 0.4], [1, 0.35]) },
        sap: { z: fall([0.3, -0.2], [0.8, -1.1], [1, -1.2]) },
        kolL: { z: fall([0.25, 0.6], [0.75, 0.7], [1, 0.65]), x: fall([0.3, 0.2], [1, 0.3]) },
      },
      { fy: fall([0.2, 0.04], [0.7, -0.6 * f], [1, -0.66 * f]), rz: fall([0.7, -0.05], [1, -0.06]) },
    ),
    roar: roar(1.8, {
      govde: { z: held(0.18) },
      bas: { z: held(0.3) },
      kolR: { x: held(-0.45), z: held(0.5) },
      sap: { z: held(-0.35) },
      kolL: { x: held(0.5), z: held(0.6) },
    }),
  };
}

/**
 * Both of the king's blows start their effect here, on the bone asa, so the point has to be kept
 * level with the staff's orb in the model. In the tracks below the wings mirror each other by
 * opposite signs on x: kanatR at -0.75 goes with kanatL at 0.75, and a change to one needs the
 * negated change in the other. The heavy blow lifts him to 0.7 at 0.4 and brings him to -0.05 at
 * 0.52, the moment of the slam.
 */
const ORB: Point3 = [0.45, 4.15, 0.66];

/** A ray from the staff, and its foot brought down on the floor. */
export const KING_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.2,
    0.45,
    { k: 'cast', bone: 'asa', p: ORB, size: 1, color: 0xffe680 },
    {
      govde: { y: go([0.33, -0.25], [0.45, 0.2], [0.65, 0.12]) },
      kolR: { z: go([0.33, 0.8], [0.45, 0.5], [0.65, 0.4]) },
      asa: { z: go([0.33, 0.2], [0.45, -1.1], [0.65, -0.9]) },
      kolL: { z: go([0.33, 0.5], [0.5, 0.2]), x: go([0.33, 0.3], [0.5, 0.1]) },
      kanatR: { x: go([0.33, -0.4], [0.45, 0.25]) },
      kanatL: { x: go([0.33, 0.4], [0.45, -0.25]) },
    },
  ),
  heavy: attack(
    2,
    0.52,
    { k: 'slam', bone: 'asa', p: ORB, size: 2.4, color: 0xffd040 },
    {
      govde: { z: go([0.4, 0.25], [0.52, -0.25], [0.72, -0.2]) },
      bas: { z: go([0.4, 0.3], [0.52, -0.15]) },
      kolR: { z: go([0.4, 2], [0.52, 0.8], [0.72, 0.7]) },
      asa: { z: go([0.4, -0.6], [0.52, -1.8], [0.72, -1.7]) },
      kolL: { z: go([0.4, 1.5], [0.52, 0.4], [0.72, 0.3]) },
      kanatR: { x: go([0.4, -0.75], [0.52, 0.5], [0.72, 0.3]) },
      kanatL: { x: go([0.4, 0.75], [0.52, -0.5], [0.72, -0.3]) },
    },
    { fy: go([0.4, 0.7], [0.52, -0.05], [0.72, 0]) },
  ),
  die: death(
    2.6,
    {
      govde: { z: fall([0.2, 0.2], [0.7, -0.6], [1, -0.7]) },
      bas: { z: fall([0.2, 0.35], [0.8, -0.45], [1, -0.5]) },
      kolR: { z: fall([0.2, 0.6], [1, 0.2]) },
      asa: { z: fall([0.3, -0.2], [0.85, -1.3], [1, -1.4]) },
      kolL: { z: fall([0.2, 0.8], [1, 0.3]) },
      kanatR: { x: fall([0.2, -0.6], [0.8, 0.8], [1, 0.9]) },
      kanatL: { x: fall([0.2, 0.6], [0.8, -0.8], [1, -0.9]) },
    },
    { fy: fall([0.2, 0.2], [0.75, -0.9], [1, -1]) },
  ),
  roar: roar(
    1.8,
    {
      bas: { z: held(0.35) },
      kolR: { z: held(0.9) },
      asa: { z: held(-0.4) },
      kolL: { z: held(1.1) },
      kanatR: { x: held(-0.6) },
      kanatL: { x: held(0.6) },
    },
    { fy: held(0.35) },
  ),
};

/**
 * The negative z puts this on the left, which is why both blows name kolL as the bone; moving the
 * orb to the other hand would mean changing the sign and the bone together. In the heavy blow the
 * arms take similar z turns but opposite x turns, 0.4 against -0.4, so they rise together while
 * spreading apart. The light blow draws kolL back to -0.5 and thrusts it to 0.55 at 0.45, when the
 * cast leaves the hand. In the death fy ends at -1.3, lower than the king's -1.
 */
const HAND_ORB: Point3 = [1.1, 2.95, -0.75];

/** Both blows leave the orb in his left hand. */
export const MIST_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.15,
    0.45,
    { k: 'cast', bone: 'kolL', p: HAND_ORB, size: 1, color: 0xd890ff },
    {
      govde: { y: go([0.33, 0.35], [0.45, -0.3], [0.65, -0.2]) },
      kolL: { z: go([0.33, -0.5], [0.45, 0.55], [0.65, 0.4]), x: go([0.33, 0.3], [0.5, 0]) },
      kolR: { z: go([0.33, 0.3], [0.5, 0.1]) },
      bas: { z: go([0.33, 0.12], [0.45, -0.12]) },
    },
  ),
  heavy: attack(
    1.9,
    0.52,
    { k: 'cast', bone: 'kolL', p: HAND_ORB, size: 2.2, color: 0xb060ff },
    {
      govde: { z: go([0.42, 0.25], [0.52, -0.25], [0.72, -0.2]) },
      kolL: { z: go([0.42, 1.6], [0.52, 0.35], [0.72, 0.25]), x: go([0.42, 0.4], [0.55, 0.1]) },
      kolR: { z: go([0.42, 1.7], [0.52, 0.4], [0.72, 0.3]), x: go([0.42, -0.4], [0.55, -0.1]) },
      bas: { z: go([0.42, 0.35], [0.52, -0.2]) },
    },
    { fy: go([0.42, 0.55], [0.52, 0.1], [0.72, 0.05]) },
  ),
  die: death(
    2.6,
    {
      govde: { z: fall([0.2, 0.25], [0.75, -0.5], [1, -0.6]) },
      bas: { z: fall([0.2, 0.4], [0.8, -0.6], [1, -0.7]) },
      kolL: { z: fall([0.2, 0.9], [0.8, -0.4], [1, -0.5]) },
      kolR: { z: fall([0.2, 0.9], [0.8, -0.4], [1, -0.5]) },
    },
    // He sinks into his own fog.
    { fy: fall([0.2, 0.2], [0.75, -1.1], [1, -1.3]) },
  ),
  roar: roar(
    1.8,
    {
      govde: { z: held(0.15) },
      bas: { z: held(0.35) },
      kolR: { z: held(0.9), x: held(-0.6) },
      kolL: { z: held(0.9), x: held(0.6) },
    },
    { fy: held(0.4) },
  ),
};

/**
 * Lies on the middle line (z 0) and serves both of the eagle's blows, the claw and the bolt, on
 * the bone bas. In those blows the tail turns against the head as a counterweight: in the light
 * one bas goes from 0.35 to -0.6 while kuyruk goes from -0.15 to 0.25. The serpent further down
 * has no shared point, since its bite and its breath start from different places, [1.85, 3.75, 0]
 * and [2, 3.3, 0]. Its extra bone boyun carries the largest swing of the bite, 0.4 to -0.55, while
 * bas tips the other way to 0.25.
 */
const BEAK: Point3 = [1.12, 3.3, 0];

/** It strikes with the beak, and calls down lightning with both wings raised. */
export const EAGLE_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.15,
    0.45,
    { k: 'claw', bone: 'bas', p: BEAK, size: 1.2, color: 0xbfe8ff },
    {
      govde: { z: go([0.33, 0.2], [0.45, -0.4], [0.65, -0.3]) },
      bas: { z: go([0.33, 0.35], [0.45, -0.6], [0.65, -0.4]) },
      kanatR: { x: go([0.33, -0.35], [0.45, 0.2]) },
      kanatL: { x: go([0.33, 0.35], [0.45, -0.2]) },
      kuyruk: { z: go([0.33, -0.15], [0.45, 0.25]) },
    },
  ),
  heavy: attack(
    1.9,
    0.52,
    { k: 'bolt', bone: 'bas', p: BEAK, size: 2, color: 0x9ae8ff },
    {
      govde: { z: go([0.42, 0.35], [0.52, -0.3], [0.72, -0.25]) },
      bas: { z: go([0.42, 0.5], [0.52, -0.4], [0.72, -0.3]) },
      kanatR: { x: go([0.42, -0.8], [0.52, 0.6], [0.72, 0.4]) },
      kanatL: { x: go([0.42, 0.8], [0.52, -0.6], [0.72, -0.4]) },
      kuyruk: { z: go([0.42, -0.3], [0.52, 0.35]) },
    },
    { fy: go([0.42, 0.7], [0.52, 0.1], [0.72, 0]) },
  ),
  die: death(
    2.4,
    {
      govde: { z: fall([0.2, 0.3], [0.7, -0.9], [1, -1]) },
      bas: { z: fall([0.2, 0.4], [0.8, -0.5], [1, -0.6]) },
      kanatR: { x: fall([0.2, -0.7], [0.7, 0.7], [1, 0.85]) },
      kanatL: { x: fall([0.2, 0.7], [0.7, -0.7], [1, -0.85]) },
      kuyruk: { z: fall([0.3, 0.2], [1, 0.4]) },
    },
    { fy: fall([0.2, 0.25], [0.7, -0.5], [1, -0.6]) },
  ),
  roar: roar(
    1.8,
    {
      govde: { z: held(0.2) },
      bas: { z: held(0.45) },
      kanatR: { x: held(-0.7) },
      kanatL: { x: held(0.7) },
      kuyruk: { z: held(-0.2) },
    },
    { fy: held(0.15) },
  ),
};

/** It snaps forward from its coils; every third time it breathes frost out of the orb. */
export const SERPENT_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.15,
    0.46,
    { k: 'bite', bone: 'bas', p: [1.85, 3.75, 0], size: 1.2, color: 0xbfe8ff },
    {
      govde: { z: go([0.34, 0.15], [0.46, -0.25], [0.65, -0.15]) },
      boyun: { z: go([0.34, 0.4], [0.46, -0.55], [0.65, -0.35]) },
      bas: { z: go([0.34, 0.2], [0.46, 0.25], [0.65, 0.1]) },
    },
    { fx: go([0.34, -0.1], [0.46, 0.25], [0.65, 0.15]) },
  ),
  heavy: attack(
    1.95,
    0.54,
    { k: 'cast', bone: 'bas', p: [2, 3.3, 0], size: 2.3, color: 0xeaf8ff },
    {
      govde: { z: go([0.42, 0.2], [0.54, -0.2], [0.75, -0.15]), y: go([0.42, -0.3], [0.54, 0.1]) },
      boyun: { z: go([0.42, 0.55], [0.54, -0.35], [0.75, -0.3]) },
      bas: { z: go([0.42, 0.35], [0.54, -0.15], [0.75, -0.1]) },
    },
    { fy: go([0.42, 0.35], [0.54, 0.05], [0.75, 0]) },
  ),
  die: death(
    2.6,
    {
      govde: { z: fall([0.2, 0.2], [0.7, -0.7], [1, -0.8]), x: fall([0.3, 0], [0.8, 0.25], [1, 0.3]) },
      boyun: { z: fall([0.2, 0.4], [0.75, -0.7], [1, -0.8]) },
      bas: { z: fall([0.2, 0.3], [0.8, 0.3], [1, 0.25]) },
    },
    { fy: fall([0.2, 0.1], [0.75, -0.25], [1, -0.3]) },
  ),
  roar: roar(1.8, { govde: { z: held(0.15) }, boyun: { z: held(0.4) }, bas: { z: held(0.35) } }, { fy: held(0.2) }),
};
