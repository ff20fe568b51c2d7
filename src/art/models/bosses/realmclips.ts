import type { Clip, ClipSet } from '../motion';
import { attack, death, fall, go, held, roar } from './clipwords';

/** How the bosses of the New Realm strike, roar and fall. */

/** The crystal blade sweeps; then fist and blade come down together. */
export const COLOSSUS_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.3,
    0.46,
    { k: 'sweep', bone: 'kolR', p: [1.9, 1.05, 1.1], size: 1.3, color: 0x8ffaff },
    {
      govde: { y: go([0.34, -0.5], [0.46, 0.45], [0.65, 0.35]), z: go([0.34, 0.06], [0.46, -0.12]) },
      kolR: { z: go([0.34, 0.5], [0.46, 0.25], [0.65, 0.2]), x: go([0.34, -0.6], [0.46, 0.2]) },
      kolL: { z: go([0.34, -0.25], [0.5, -0.3]) },
      bas: { y: go([0.34, 0.25], [0.46, -0.2]) },
    },
    { fx: go([0.34, -0.06], [0.46, 0.18], [0.65, 0.12]) },
  ),
  heavy: attack(
    2,
    0.56,
    { k: 'slam', bone: 'kolL', p: [0.5, 0.55, -1.05], size: 2.2, color: 0x7fe8ff },
    {
      govde: { z: go([0.44, 0.28], [0.56, -0.46], [0.75, -0.4]) },
      kolR: { z: go([0.44, 1.5], [0.56, -0.1], [0.75, -0.1]) },
      kolL: { z: go([0.44, 2.5], [0.56, 0.7], [0.75, 0.65]), x: go([0.44, -0.15], [0.56, -0.2]) },
      bas: { z: go([0.44, 0.25], [0.56, -0.1]) },
    },
    { fy: go([0.2, -0.08], [0.44, 0.25], [0.56, -0.06], [0.75, 0]), fx: go([0.44, 0.05], [0.56, 0.28], [0.75, 0.22]) },
  ),
  die: death(
    2.6,
    {
      govde: { z: fall([0.2, 0.18], [0.7, -0.7], [0.78, -0.62], [1, -0.68]) },
      kolR: { z: fall([0.25, 0.4], [0.7, 0.5], [1, 0.45]), x: fall([0.3, -0.2], [1, -0.4]) },
      kolL: { z: fall([0.25, 0.5], [0.7, 0.85], [1, 0.8]), x: fall([0.3, 0.2], [1, 0.3]) },
      bas: { z: fall([0.25, 0.25], [0.8, -0.4], [1, -0.45]) },
    },
    { fy: fall([0.2, 0.04], [0.7, -0.6], [1, -0.68]) },
  ),
  roar: roar(1.9, {
    govde: { z: held(0.18) },
    kolR: { z: held(0.7), x: held(-0.6) },
    kolL: { z: held(0.6), x: held(0.7) },
    bas: { z: held(0.3) },
  }),
};

/** It tosses its antlers, or rears and stamps. */
export const STAG_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.05,
    0.46,
    { k: 'claw', bone: 'bas', p: [1.1, 2.5, 0], size: 1.3, color: 0xaff4ff },
    {
      govde: { z: go([0.33, 0.05], [0.46, -0.06]) },
      bas: { z: go([0.33, -0.65], [0.46, 0.15], [0.62, 0.2]), y: go([0.33, 0.1], [0.46, -0.15]) },
      kolR: { z: go([0.33, 0.2], [0.5, -0.1]) },
    },
    { fx: go([0.33, -0.12], [0.46, 0.42], [0.65, 0.25]) },
  ),
  heavy: attack(
    1.8,
    0.55,
    { k: 'stomp', bone: 'kolL', p: [0.6, 0.04, -0.2], size: 2.1, color: 0xfff6c8 },
    {
      govde: { z: go([0.42, 0.75], [0.55, -0.03], [0.72, 0]) },
      kolR: { z: go([0.42, 0.8], [0.55, 0], [0.75, 0]) },
      kolL: { z: go([0.42, 1], [0.55, 0], [0.75, 0]) },
      bas: { z: go([0.42, 0.2], [0.55, -0.4], [0.72, -0.25]) },
    },
    { fy: go([0.42, 0.1], [0.55, 0]), fx: go([0.42, -0.1], [0.55, 0.25], [0.75, 0.15]) },
  ),
  die: death(
    2.3,
    {
      govde: { z: fall([0.2, 0.2], [0.6, -0.12], [1, -0.1]) },
      bas: { z: fall([0.2, 0.3], [0.7, -0.7], [1, -0.95]), y: fall([0.5, 0], [1, 0.3]) },
      kolR: { z: fall([0.25, 0.4], [0.65, -1], [1, -1.1]) },
      kolL: { z: fall([0.3, 0.3], [0.7, -1.1], [1, -1.2]) },
    },
    { fy: fall([0.15, 0.05], [0.7, -0.62], [1, -0.7]) },
  ),
  roar: roar(1.7, {
    govde: { z: held(0.3) },
    bas: { z: held(0.3) },
    kolR: { z: held(0.5) },
    kolL: { z: held(0.35) },
  }),
};

/** The neck is one skin with the body: it follows the joint that carries the head. */
const necked = (clip: Clip): Clip => ({ ...clip, morph: { rear: clip.bones?.boyun?.z ?? [] } });

/** It snaps, or rears out of the water and falls on its prey. */
export const LEVIATHAN_CLIPS: ClipSet = {
  every: 3,
  light: necked(
    attack(
      1.15,
      0.46,
      { k: 'bite', bone: 'bas', p: [1.55, 2.28, 0], size: 1.5, color: 0x9ffbe6 },
      {
        boyun: { z: go([0.33, 0.2], [0.46, -0.3], [0.62, -0.22]) },
        bas: { z: go([0.33, 0.2], [0.46, 0.1], [0.62, 0.1]) },
        cene: { z: go([0.3, -0.5], [0.44, -0.45], [0.5, 0.05], [0.7, 0]) },
      },
      { fx: go([0.33, -0.15], [0.46, 0.4], [0.65, 0.2]), rz: go([0.33, 0.05], [0.46, -0.1], [0.65, -0.05]) },
    ),
  ),
  heavy: necked(
    attack(
      1.9,
      0.55,
      { k: 'slam', bone: 'bas', p: [1.5, 2.1, 0], size: 2.3, color: 0x86dde0 },
      {
        boyun: { z: go([0.42, 0.3], [0.55, -0.4], [0.75, -0.36]) },
        bas: { z: go([0.42, 0.3], [0.55, -0.25], [0.75, -0.2]) },
        cene: { z: go([0.4, -0.6], [0.52, -0.5], [0.6, 0], [0.8, 0]) },
      },
      {
        fy: go([0.2, -0.2], [0.42, 0.5], [0.55, -0.1], [0.75, 0]),
        rz: go([0.42, 0.12], [0.55, -0.42], [0.75, -0.35]),
        fx: go([0.42, -0.1], [0.55, 0.3], [0.75, 0.2]),
      },
    ),
  ),
  die: necked(
    death(
      2.4,
      {
        boyun: { z: fall([0.2, 0.25], [0.75, -0.36], [1, -0.4]) },
        bas: { z: fall([0.2, 0.35], [0.8, -0.4], [1, -0.45]) },
        cene: { z: fall([0.2, -0.6], [0.8, -0.3], [1, -0.3]) },
      },
      // Back into the water.
      { fy: fall([0.15, 0.15], [0.75, -1.2], [1, -1.9]), rx: fall([0.3, 0], [0.8, 0.3], [1, 0.35]) },
    ),
  ),
  roar: necked(
    roar(1.8, { boyun: { z: held(0.25) }, bas: { z: held(0.3) }, cene: { z: held(-0.6) } }, { fy: held(0.2) }),
  ),
};

/** A bite from the air, and a breath of fire with both wings spread. */
export const WYRM_CLIPS: ClipSet = {
  every: 3,
  light: necked(
    attack(
      1.1,
      0.46,
      { k: 'bite', bone: 'bas', p: [1.85, 1.68, 0], size: 1.5, color: 0xffd040 },
      {
        boyun: { z: go([0.33, 0.25], [0.46, -0.25], [0.62, -0.18]) },
        bas: { z: go([0.33, 0.1], [0.46, 0.1], [0.62, 0.1]) },
        cene: { z: go([0.3, -0.4], [0.44, -0.35], [0.5, 0.05], [0.7, 0]) },
        kanatR: { x: go([0.33, -0.3], [0.46, 0.25]) },
        kanatL: { x: go([0.33, 0.3], [0.46, -0.25]) },
      },
      { fx: go([0.33, -0.15], [0.46, 0.4], [0.65, 0.25]), fy: go([0.33, 0.15], [0.46, -0.2], [0.65, -0.1]) },
    ),
  ),
  heavy: necked(
    attack(
      1.9,
      0.55,
      { k: 'breath', bone: 'bas', p: [1.9, 1.66, 0], size: 2.4, color: 0xff8a20 },
      {
        boyun: { z: go([0.42, 0.35], [0.55, -0.2], [0.75, -0.16]) },
        bas: { z: go([0.42, 0.15], [0.55, 0], [0.75, 0]) },
        cene: { z: go([0.42, -0.15], [0.52, -0.42], [0.75, -0.4], [0.9, 0]) },
        kanatR: { x: go([0.42, -0.6], [0.55, 0.4], [0.75, 0.2]) },
        kanatL: { x: go([0.42, 0.6], [0.55, -0.4], [0.75, -0.2]) },
      },
      { fy: go([0.42, 0.6], [0.55, 0.35], [0.75, 0.2]), rz: go([0.42, 0.25], [0.55, -0.1], [0.75, -0.05]) },
    ),
  ),
  die: necked(
    death(
      2.4,
      {
        boyun: { z: fall([0.2, 0.3], [0.75, -0.36], [1, -0.42]) },
        bas: { z: fall([0.2, 0.2], [0.8, -0.15], [1, -0.2]) },
        cene: { z: fall([0.2, -0.45], [0.8, -0.25], [1, -0.2]) },
        kanatR: { x: fall([0.2, -0.6], [0.7, 0.6], [1, 0.7]) },
        kanatL: { x: fall([0.2, 0.6], [0.7, -0.6], [1, -0.7]) },
      },
      { fy: fall([0.15, 0.25], [0.7, -0.6], [1, -0.65]), rx: fall([0.4, 0], [0.75, 0.2], [1, 0.22]) },
    ),
  ),
  roar: necked(
    roar(
      1.8,
      {
        boyun: { z: held(0.35) },
        bas: { z: held(0.15) },
        cene: { z: held(-0.45) },
        kanatR: { x: held(-0.5) },
        kanatL: { x: held(0.5) },
      },
      { fy: held(0.3) },
    ),
  ),
};

/** Ice from her orb, and from the staff a storm that she brings down. */
export const FROST_QUEEN_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.1,
    0.46,
    { k: 'cast', bone: 'kolL', p: [0.48, 1.84, -0.5], size: 1.1, color: 0x7ff2ff },
    {
      govde: { y: go([0.33, 0.3], [0.46, -0.25], [0.65, -0.18]) },
      kolL: { z: go([0.33, 0.15], [0.46, 0.75], [0.65, 0.55]), x: go([0.33, 0.3], [0.46, -0.05]) },
      kolR: { z: go([0.33, -0.1], [0.5, 0.08]) },
      bas: { y: go([0.33, -0.15], [0.46, 0.15]) },
    },
    { fx: go([0.33, -0.05], [0.46, 0.1], [0.65, 0.06]) },
  ),
  heavy: attack(
    1.9,
    0.54,
    { k: 'slam', bone: 'kolR', p: [0.33, 0.66, 0.5], size: 2.2, color: 0xa6dcf8 },
    {
      govde: { z: go([0.42, 0.14], [0.54, -0.16], [0.72, -0.12]) },
      kolR: { z: go([0.42, 0.9], [0.54, 0.05], [0.72, 0.05]), x: go([0.42, -0.15], [0.54, 0]) },
      kolL: { z: go([0.42, 1.2], [0.54, 0.4], [0.72, 0.3]), x: go([0.42, 0.4], [0.6, 0.2]) },
      bas: { z: go([0.42, 0.2], [0.54, -0.12]) },
    },
    { fy: go([0.42, 0.5], [0.54, 0], [0.72, 0]) },
  ),
  die: death(
    2.4,
    {
      govde: { z: fall([0.2, 0.25], [0.7, -0.6], [1, -0.75]) },
      kolR: { z: fall([0.2, 0.5], [0.75, 0.3], [1, 0.25]), x: fall([0.3, -0.2], [1, -0.4]) },
      kolL: { z: fall([0.2, 0.8], [0.75, 0.4], [1, 0.3]), x: fall([0.3, 0.3], [1, 0.3]) },
      bas: { z: fall([0.2, 0.3], [0.8, -0.45], [1, -0.55]) },
    },
    { fy: fall([0.2, 0.15], [0.8, -0.75], [1, -0.85]) },
  ),
  roar: roar(
    1.8,
    {
      govde: { z: held(0.12) },
      kolR: { z: held(0.5), x: held(-0.4) },
      kolL: { z: held(0.9), x: held(0.5) },
      bas: { z: held(0.2) },
    },
    { fy: held(0.25) },
  ),
};

/** A bolt from the orb in his hand, and the crescent of his staff. */
export const VOID_LORD_CLIPS: ClipSet = {
  every: 3,
  light: attack(
    1.15,
    0.46,
    { k: 'cast', bone: 'kolL', p: [0.62, 2.08, -0.6], size: 1.2, color: 0xc46aff },
    {
      govde: { y: go([0.33, 0.35], [0.46, -0.3], [0.65, -0.2]), z: go([0.33, 0.08], [0.46, -0.1]) },
      kolL: { z: go([0.33, 0.2], [0.46, -0.15], [0.65, -0.1]), x: go([0.33, 0.35], [0.46, -0.05]) },
      kolR: { z: go([0.33, -0.08], [0.5, 0.06]) },
      bas: { y: go([0.33, -0.2], [0.46, 0.15]) },
    },
    { fx: go([0.33, -0.08], [0.46, 0.14], [0.65, 0.08]) },
  ),
  heavy: attack(
    1.95,
    0.54,
    { k: 'arc', bone: 'kolR', p: [0.43, 2.95, 0.62], size: 2.3, color: 0xff4ad8 },
    {
      govde: { y: go([0.42, -0.6], [0.54, 0.5], [0.72, 0.4]), z: go([0.42, 0.18], [0.54, -0.24], [0.72, -0.18]) },
      kolR: { z: go([0.42, 0.7], [0.54, -0.6], [0.72, -0.5]), x: go([0.42, -0.35], [0.54, 0.1]) },
      kolL: { z: go([0.42, 0.6], [0.6, 0.1]), x: go([0.42, 0.35], [0.6, 0.1]) },
      bas: { z: go([0.42, 0.15], [0.54, -0.1]) },
    },
    { fy: go([0.42, 0.45], [0.54, 0.05], [0.72, 0]), fx: go([0.42, -0.12], [0.54, 0.28], [0.72, 0.2]) },
  ),
  die: death(
    2.5,
    {
      govde: { z: fall([0.2, 0.28], [0.7, -0.65], [1, -0.8]) },
      kolR: { z: fall([0.2, 0.5], [0.75, 0.1], [1, 0]), x: fall([0.3, -0.3], [1, -0.6]) },
      kolL: { z: fall([0.2, 0.5], [0.75, -0.4], [1, -0.6]), x: fall([0.3, 0.3], [1, 0.3]) },
      bas: { z: fall([0.2, 0.35], [0.8, -0.45], [1, -0.5]) },
    },
    { fy: fall([0.2, 0.3], [0.8, -0.85], [1, -1]) },
  ),
  roar: roar(
    1.9,
    {
      govde: { z: held(0.16) },
      kolR: { z: held(0.3), x: held(-0.5) },
      kolL: { z: held(0.35), x: held(0.6) },
      bas: { z: held(0.28) },
    },
    { fy: held(0.4) },
  ),
};
