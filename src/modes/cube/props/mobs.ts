/*
 * Builds the shape of a night creature from its number. mobGeometry opens a list for lit boxes and
 * one for shining boxes, lets a builder from MOBS fill them, and merges each into one geometry.
 * The builders only append, and mirror pairs by multiplying z with the side. What comes after a
 * test of `fine` is left out on a low setting, so the place of a line decides whether plain
 * creatures have that part.
 */
import { SIDES } from '../../../art/models/kit';
import type { SolidGlow } from '../types';
import { addBox, type Boxes, boxEdges, crackLine, solidGlow } from './boxes';

/** The creatures of the night: a walking stone, a crystal beetle, a bat, and a golem of rock. Plain ones lack small parts. */

type Build = (solid: Boxes, glow: Boxes, fine: boolean) => void;

const CRACK = 0xff9a3a;

const walker: Build = (solid, glow, fine) => {
  addBox(solid, 1, 1, 1, 0xb4ab98, { y: 0.95 });
  addBox(solid, 0.42, 0.36, 0.42, 0x958c7a, { x: -0.22, y: 1.56, z: -0.18 });
  addBox(solid, 0.26, 0.2, 0.26, 0xa49a86, { x: 0.18, y: 1.52, z: 0.24 });
  addBox(solid, 0.12, 0.12, 0.74, 0x5e574c, { x: 0.52, y: 1.3 });
  addBox(solid, 0.06, 0.16, 0.6, 0x2a201a, { x: 0.505, y: 0.82 });
  for (let k = -2; k <= 2; k++) {
    // The remainder of -1 is -1 in JavaScript, so the test must be against 0. The teeth at -2, 0
    // and 2 hang from above, the two between stand below.
    const up = k % 2 === 0;
    addBox(solid, 0.08, 0.09, 0.08, 0xe8e0c8, { x: 0.53, y: up ? 0.87 : 0.78, z: 0.125 * k });
  }
  addBox(glow, 0.03, 0.06, 0.5, 0xff7a2a, { x: 0.53, y: 0.82 });
  for (const s of SIDES) {
    addBox(glow, 0.04, 0.12, 0.16, 0xffe08a, { x: 0.53, y: 1.17, z: 0.2 * s });
    addBox(solid, 0.02, 0.08, 0.06, 0x3a1a08, { x: 0.552, y: 1.15, z: 0.18 * s });
    addBox(solid, 0.3, 0.3, 0.26, 0x857c6c, { x: 0.02, y: 1.18, z: 0.62 * s });
    addBox(solid, 0.22, 0.46, 0.22, 0x8a8272, { x: 0.12, y: 0.86, z: 0.68 * s, rz: -0.35 });
    addBox(solid, 0.32, 0.3, 0.32, 0x9a917f, { x: 0.25, y: 0.58, z: 0.7 * s });
    addBox(solid, 0.32, 0.36, 0.32, 0x7a7264, { y: 0.27, z: 0.26 * s });
    addBox(solid, 0.42, 0.14, 0.36, 0x5e574c, { x: 0.06, y: 0.07, z: 0.26 * s });
    // Leaves out the fingers and toes of this side only; a return here would cost the creature its
    // other arm and leg.
    if (!fine) continue;
    for (let k = -1; k <= 1; k++) {
      addBox(solid, 0.06, 0.1, 0.08, 0x5e574c, { x: 0.42, y: 0.6, z: 0.7 * s + 0.1 * k });
    }
    for (const k of SIDES) addBox(solid, 0.1, 0.1, 0.12, 0x4c463c, { x: 0.3, y: 0.05, z: 0.26 * s + 0.09 * k });
  }
  // Segments depend on the seed and their own index, so a shorter crack is the beginning of the
  // longer one and not a different line.
  const long = fine ? 4 : 2;
  crackLine(glow, 'x', 0.51, 1.42, -0.32, long, 1, CRACK);
  crackLine(glow, 'z', 0.25, 1.35, 0.51, long, 2, CRACK);
  crackLine(glow, 'z', -0.2, 1.3, -0.51, fine ? 3 : 2, 3, CRACK);
  if (!fine) return;
  boxEdges(solid, 1, 0, 0.95, 0, 0x857c6c);
  crackLine(glow, 'y', -0.3, 1.455, 0, 3, 4, CRACK);
  addBox(solid, 0.16, 0.12, 0.16, 0x857c6c, { x: 0.3, y: 1.5, z: -0.28, ry: 0.5 });
  addBox(solid, 0.44, 0.06, 0.36, 0x6f8a4a, { x: -0.2, y: 1.76, z: -0.18 });
};

const crawler: Build = (solid, glow, fine) => {
  const corner = Math.PI / 4;
  addBox(solid, 0.62, 0.62, 0.62, 0x4c5a52, { x: -0.18, y: 0.78, rx: corner, rz: corner });
  addBox(solid, 0.46, 0.32, 0.42, 0x3a4640, { x: 0.3, y: 0.62 });
  addBox(solid, 0.24, 0.26, 0.3, 0x34403a, { x: 0.58, y: 0.6 });
  for (const [y, z] of [
    [0.68, 0.07],
    [0.6, 0.12],
    [0.73, 0.12],
  ] as const) {
    // biome-ignore format: pairs
    for (const s of SIDES) addBox(glow, 0.04, 0.05, 0.05, 0xff6a2a, { x: 0.705, y, z: z * s });
  }
  for (const s of SIDES) {
    addBox(solid, 0.22, 0.07, 0.07, 0x1e2622, { x: 0.78, y: 0.5, z: 0.11 * s, ry: 0.3 * s });
    addBox(solid, 0.08, 0.05, 0.05, 0xd8d0b8, { x: 0.9, y: 0.49, z: 0.07 * s, ry: 0.6 * s });
    for (let r = 0; r < 3; r++) {
      const x = 0.02 + 0.2 * r;
      // The rear, middle and front legs get -0.35, 0 and 0.35. The shares of it added to x grow
      // toward the foot: the front foot lands at 0.42 + 0.8 * 0.35 = 0.7, the rear one at -0.26.
      // Multiplying the turn by the side swings both outer ends the same way.
      const sweep = (r - 1) * 0.35;
      // From the body up to the knee, over it, and straight down.
      addBox(solid, 0.07, 0.07, 0.36, 0x2e3832, {
        x: x + 0.1 * sweep,
        y: 0.76,
        z: 0.34 * s,
        rx: -0.5 * s,
        ry: sweep * s,
      });
      addBox(solid, 0.06, 0.06, 0.4, 0x2e3832, {
        x: x + 0.5 * sweep,
        y: 0.74,
        z: 0.67 * s,
        rx: 0.55 * s,
        ry: sweep * s,
      });
      const foot = { x: x + 0.8 * sweep, z: 0.86 * s };
      addBox(solid, 0.06, 0.62, 0.06, 0x26302a, { ...foot, y: 0.33 });
      if (!fine) continue;
      addBox(solid, 0.1, 0.1, 0.1, 0x1e2622, { x: x + 0.25 * sweep, y: 0.85, z: 0.5 * s });
      addBox(solid, 0.09, 0.05, 0.09, 0xd8d0b8, { ...foot, y: 0.025 });
    }
  }
  if (!fine) return;
  for (let k = 0; k < 3; k++) addBox(solid, 0.05, 0.34, 0.44, 0x55655b, { x: 0.16 + 0.14 * k, y: 0.62 });
  addBox(glow, 0.05, 0.05, 0.66, 0x9aff5a, { x: -0.18, y: 1.2, rx: corner });
  for (const s of SIDES) addBox(glow, 0.5, 0.05, 0.05, 0x9aff5a, { x: -0.18, y: 0.95, z: 0.33 * s, rz: 0.4 });
};

/**
 * Its origin is the middle of the body, where the other creatures have theirs at the ground, so it
 * has to be placed at the height it flies at.
 */
const flyer: Build = (solid, glow, fine) => {
  addBox(solid, 0.5, 0.42, 0.42, 0xb5583a);
  addBox(solid, 0.3, 0.3, 0.32, 0xa04c32, { x: 0.3, y: 0.06 });
  addBox(solid, 0.12, 0.1, 0.14, 0x8a3a24, { x: 0.5, y: 0.02 });
  addBox(solid, 0.26, 0.05, 0.14, 0x8a3a24, { x: -0.36, y: -0.04, rz: 0.3 });
  if (fine) addBox(glow, 0.03, 0.03, 0.1, 0xff8a3a, { x: 0.555, y: -0.01 });
  for (const s of SIDES) {
    addBox(solid, 0.12, 0.24, 0.08, 0x8a3a24, { x: 0.26, y: 0.3, z: 0.11 * s, rx: 0.15 * s });
    addBox(solid, 0.04, 0.09, 0.03, 0xf0e8d8, { x: 0.52, y: -0.06, z: 0.05 * s });
    addBox(glow, 0.04, 0.06, 0.07, 0xffe060, { x: 0.455, y: 0.12, z: 0.08 * s });
    addBox(solid, 0.06, 0.06, 0.9, 0x5a2a1a, { x: 0.02, y: 0.14, z: 0.62 * s, rx: -0.28 * s });
    for (let e = 0; e < 3; e++) {
      // A column is 0.28 wide and the next one sits 0.27 farther out, higher and more tilted,
      // which bends the wing upward without a gap. With two columns the cloth ends well short of
      // the wing bone, whose length stays the same.
      for (let k = 0; k < (fine ? 3 : 2); k++) {
        const at = { x: -0.04 - 0.1 * e, y: 0.08 + 0.07 * k - 0.03 * e, z: s * (0.3 + 0.27 * k) };
        const color = (e + k) % 2 ? 0xc86a48 : 0x9a4430;
        addBox(solid, 0.4 - 0.08 * e, 0.05, 0.28, color, { ...at, rx: -s * (0.22 + 0.12 * k) });
      }
    }
    if (!fine) continue;
    addBox(solid, 0.03, 0.16, 0.05, 0xe08a6a, { x: 0.325, y: 0.3, z: 0.11 * s, rx: 0.15 * s });
    addBox(solid, 0.12, 0.1, 0.08, 0x3a1a10, { x: -0.05, y: -0.25, z: 0.12 * s });
  }
};

const brute: Build = (solid, glow, fine) => {
  const seam = 0xff7a20;
  addBox(solid, 1.3, 0.9, 1.2, 0x8a7a62, { y: 0.55 });
  addBox(solid, 1.05, 0.8, 1, 0xa08a6a, { y: 1.35 });
  addBox(solid, 0.7, 0.6, 0.7, 0x8a7a62, { x: 0.1, y: 2, ry: 0.35 });
  addBox(solid, 0.16, 0.14, 0.56, 0x6a5c48, { x: 0.43, y: 2.18 });
  addBox(solid, 0.75, 0.12, 0.6, 0x6a7a4a, { y: 2.32 });
  // At 1.18 the strip is wider than the chest (1.05) and narrower than the block below (1.3), so
  // the light shows as a rim around the joint. Outside those limits it would vanish or stick out.
  addBox(glow, 1.18, 0.05, 1.08, seam, { y: 1 });
  addBox(glow, 0.86, 0.05, 0.82, seam, { y: 1.72 });
  crackLine(glow, 'x', 0.66, 0.85, 0.2, fine ? 4 : 2, 5, seam);
  crackLine(glow, 'x', 0.53, 1.6, -0.25, fine ? 3 : 1, 6, seam);
  // Three crystals fan out on the back: the middle one is upright across and highest at 1.62, the
  // outer two are 0.12 lower and lean away from it.
  for (let k = -1; k <= 1; k++) {
    addBox(glow, 0.18, 0.5, 0.18, 0x7ad8ff, {
      x: -0.56,
      y: 1.62 - 0.12 * Math.abs(k),
      z: 0.3 * k,
      rx: 0.3 * k,
      rz: 0.5,
    });
  }
  for (const s of SIDES) {
    addBox(glow, 0.05, 0.09, 0.11, 0xffd070, { x: 0.45, y: 2.04, z: 0.14 * s + 0.02 });
    const z = 0.85 * s;
    addBox(solid, 0.55, 0.5, 0.5, 0x6a5c48, { y: 1.62, z });
    addBox(solid, 0.45, 0.9, 0.45, 0x968268, { x: 0.15, y: 1.15, z });
    addBox(solid, 0.62, 0.55, 0.62, 0x7a6a52, { x: 0.25, y: 0.55, z });
    if (!fine) continue;
    for (let k = -1; k <= 1; k++) addBox(solid, 0.1, 0.16, 0.14, 0x5a4c3a, { x: 0.57, y: 0.6, z: z + 0.19 * k });
    addBox(glow, 0.04, 0.6, 0.06, seam, { x: 0.375, y: 1.18, z: z + 0.06 * s, rx: 0.12 });
  }
  if (!fine) return;
  boxEdges(solid, 0.66, 0.1, 2, 0, 0x6a5c48, 0.06);
  for (const [x, z, h] of [
    [-0.15, 0.12, 0.16],
    [0.14, -0.14, 0.11],
  ] as const) {
    // biome-ignore format: places
    addBox(solid, 0.06, h, 0.06, 0xe8dcc0, { x, y: 2.38 + h / 2, z });
    // Stems start at 2.38, the top of the moss, and the cap is centred 0.02 above the stem's end:
    // a stem of 0.16 has its cap at 2.56.
    addBox(solid, 0.17, 0.08, 0.17, 0xc83a2a, { x, y: 2.4 + h, z });
  }
};

/**
 * The position is the creature's number, so a new one goes at the end; moving an entry would
 * change what existing numbers show.
 */
const MOBS: readonly Build[] = [walker, crawler, flyer, brute];

export function mobGeometry(kind: number, low: boolean): SolidGlow {
  const solid: Boxes = [];
  const glow: Boxes = [];
  // A number without an entry, a negative or broken one included, gives the walker.
  (MOBS[kind] ?? walker)(solid, glow, !low);
  return solidGlow(solid, glow);
}
