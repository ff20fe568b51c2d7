/*
 * Builds one table of small effect demos, each a function that plays its effect on the given
 * `VFXSystem` at fixed points around the origin. The entries for shapes, decals and looks are
 * generated from the imported tables, so a new shape or decal gets its word without an edit here;
 * missiles come from a short list of kinds, and the rest are written by hand. The part of a key
 * before the colon tells the groups apart.
 */
import { Vector3 } from 'three';
import { heavyArc, mageWindUp, staffPoint, stunStars } from '../../src/art/effects/casts/kit';
import * as looks from '../../src/art/effects/casts/naturelooks';
import { DECAL, SHAPE } from '../../src/art/effects/ids';
import type { VFXSystem } from '../../src/art/effects/system';
import { dustRing, impact, theme } from '../../src/art/effects/vocab';

/**
 * These vectors are shared by all words, so code that receives one must not change it, or later
 * effects would start elsewhere.
 */
const LEFT = new Vector3(-4, 0, 0);
const RIGHT = new Vector3(4, 0, 0);
const MIDDLE = new Vector3();
const HEART = new Vector3(0, 1.8, 0);
const AHEAD = new Vector3(1, 0, 0);
const LOOK = theme(0xffe9a8, 0xff6a2a);

/** The single words that effects are written in. */
export const WORDS: Readonly<Record<string, (vfx: VFXSystem) => void>> = {
  ...Object.fromEntries(
    Object.entries(SHAPE).map(([name, shape]) => {
      // Made once per shape, outside the returned function, so each play of the word hands `burst`
      // the same object.
      const preset = { shape, life: 1, size: 2.2, color: 0xbfe6ff, colorEnd: 0x4a8cff, alphaEnd: 0.8, rotate: false };
      return [`shape:${name}`, (vfx: VFXSystem) => vfx.burst(preset, HEART, 1)];
    }),
  ),
  ...Object.fromEntries(
    Object.entries(DECAL).map(([name, id]) => [
      `decal:${name}`,
      (vfx: VFXSystem) => vfx.decal(id, MIDDLE, { r1: 2, duration: 1, color: 0xff8a3a }),
    ]),
  ),
  ...Object.fromEntries(
    (['arrow', 'dagger', 'bomb', 'crystal', 'rock'] as const).map((kind) => [
      `shoot:${kind}`,
      (vfx: VFXSystem) => {
        // `trails` is made anew for each play, unlike the shape presets above.
        const trails = [{ length: 0.2, width: 0.3, color: 0xffb040 }];
        vfx.shoot(kind, LEFT, RIGHT, { duration: 0.7, arc: 1.5, scale: 2, stick: 0.3, trails });
      },
    ]),
  ),
  ...Object.fromEntries(
    Object.entries(looks).flatMap(([name, look]) =>
      'core' in look
        ? []
        : [[`look:${name}`, (vfx: VFXSystem) => vfx.burst(look, HEART, 14, { speed: [1, 3], up: 2, radius: 0.5 })]],
    ),
  ),
  'kit:mageWindUp': (vfx) => mageWindUp(vfx, MIDDLE, staffPoint(vfx, MIDDLE, AHEAD), 0.7, LOOK),
  'kit:heavyArc': (vfx) => heavyArc(vfx, HEART, { toward: AHEAD, radius: 1.95, arc: 3.1, width: 0.62, duration: 0.6 }),
  'kit:stunStars': (vfx) => stunStars(vfx, MIDDLE, 0, 1),
  'word:bolt': (vfx) => vfx.bolt(new Vector3(-4, 6, 0), RIGHT, { duration: 1, width: 0.5, color: 0x8fb8ff }),
  'word:dome': (vfx) => vfx.dome(MIDDLE, { radius: 2.2, duration: 1 }),
  'word:slash': (vfx) => vfx.slash(HEART, { toward: AHEAD, duration: 1, color: 0xff8a5a }),
  'word:impact': (vfx) => impact(vfx, HEART, MIDDLE, LOOK, { size: 1.3 }),
  'word:dustRing': (vfx) => dustRing(vfx, MIDDLE, { size: 1.5 }),
  'word:ghost': (vfx) => vfx.ghost(vfx.scene.getObjectByName('caster'), { position: MIDDLE, duration: 1 }),
};
