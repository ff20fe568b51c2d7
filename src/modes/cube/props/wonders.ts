/*
 * Builds two scenes out of boxes: a floating islet with a tent, a camel, crates and lamps, and a
 * crater with glowing splinters. Small tables hold the earth layers and the splinters, and helpers
 * add the tent and the camel to the caller's solid list. Solid and glowing boxes stay apart until
 * solidGlow takes both lists at the end.
 */
import { SIDES } from '../../../art/models/kit';
import type { SolidGlow } from '../types';
import { addBox, type Boxes, solidGlow } from './boxes';

/** What rare days bring: the trader's islet that circles the plaza, and the crater of a fallen star. */

// biome-ignore format: one layer a line
const EARTH = [
  [3.8, 2.8, 0x8a6440, -0.7],
  [2.6, 2,   0x7a5838, -1.3],
  [1.4, 1.1, 0x6a4c30, -1.9],
  [0.6, 0.5, 0x5a4028, -2.45],
] as const;

function addTent(solid: Boxes): void {
  const x = -0.75;
  for (const s of SIDES) {
    for (let k = 0; k < 3; k++) {
      // Cloth lies across the ridge, strip beside strip.
      const at = { x: x + 0.62 * (k - 1), y: 0.44, z: 0.45 * s, rx: 0.78 * s };
      // Tilted by about 45 degrees, a strip 1.25 long covers about 0.88 in height, from the grass
      // at 0 up to the pole at 0.9. The sign in rx makes the two slopes mirror each other.
      addBox(solid, 0.62, 0.07, 1.25, k % 2 ? 0xd84a3a : 0xf2e6c8, at);
    }
  }
  addBox(solid, 2, 0.08, 0.08, 0x5a4030, { x, y: 0.9 });
  addBox(solid, 0.05, 0.62, 0.5, 0x3a2418, { x: x + 0.9, y: 0.31 });
  addBox(solid, 0.16, 0.16, 0.16, 0xe8b84a, { x: x + 1, y: 0.98 });
  addBox(solid, 0.05, 1, 0.05, 0x5a4030, { x: x - 0.9, y: 1.35 });
  addBox(solid, 0.5, 0.3, 0.03, 0x4a7ae0, { x: x - 0.65, y: 1.68 });
}

function addCamel(solid: Boxes): void {
  const x = 0.95;
  const [hide, dark] = [0xc89a5a, 0xa87a3e];
  addBox(solid, 1, 0.55, 0.45, hide, { x, y: 0.98 });
  addBox(solid, 0.45, 0.36, 0.38, dark, { x, y: 1.4 });
  // The neck and the head have fixed x values rather than offsets from x, so moving the camel
  // means changing these two as well.
  addBox(solid, 0.2, 0.6, 0.2, hide, { x: 1.51, y: 1.3, rz: -0.35 });
  addBox(solid, 0.44, 0.24, 0.24, hide, { x: 1.77, y: 1.6 });
  addBox(solid, 0.06, 0.4, 0.06, dark, { x: x - 0.53, y: 0.98, rz: -0.2 });
  addBox(solid, 0.52, 0.05, 0.52, 0xe0b84a, { x, y: 1.27 });
  for (const s of SIDES) {
    addBox(solid, 0.42, 0.34, 0.14, s > 0 ? 0x8a3a2a : 0x3a6a8a, { x, y: 1.02, z: 0.3 * s });
    for (const f of SIDES) addBox(solid, 0.14, 0.72, 0.14, dark, { x: x + 0.36 * f, y: 0.36, z: 0.14 * s });
  }
}

/** The ground of the islet is at height 0. */
export function caravanGeometry(): SolidGlow {
  const solid: Boxes = [];
  const glow: Boxes = [];
  addBox(solid, 4.4, 0.4, 3.4, 0x6aa84a, { y: -0.2 });
  // The layers are 0.6 high and their centres lie 0.6 apart, so they meet without a gap below the
  // grass, which ends at -0.4. The last one sits at -2.45 and overlaps its neighbour by 0.05.
  for (const [width, depth, color, y] of EARTH) addBox(solid, width, 0.6, depth, color, { y });
  for (const a of SIDES) {
    for (const b of SIDES)
      addBox(solid, 0.4, 0.4, 0.4, 0x5a9a3c, { x: 1.95 * a, y: 0.14, z: (a === b ? 1.4 : 1.2) * b });
  }
  // These places lie at the sides of the earth layers, so that the crystals stick out partly. The
  // first has x = -1.3, just where the layer 2.6 wide ends; a wider layer would swallow it.
  for (const [x, y, z] of [
    [-1.3, -1.2, 0.7],
    [1.2, -1.15, -0.6],
    [0.2, -2.1, 0.5],
  ] as const) {
    // biome-ignore format: places
    addBox(glow, 0.2, 0.32, 0.2, 0x8ae4ff, { x, y, z, ry: 0.78 });
  }
  addTent(solid);
  addCamel(solid);
  addBox(solid, 0.45, 0.45, 0.45, 0xa87a4a, { x: 0.3, y: 0.225, z: 1.15, ry: 0.2 });
  // A strap 0.01 proud of the crate on its sides; it needs the same ry, or the corners of the
  // crate would poke through.
  addBox(solid, 0.47, 0.08, 0.47, 0xe8b84a, { x: 0.3, y: 0.24, z: 1.15, ry: 0.2 });
  addBox(solid, 0.32, 0.32, 0.32, 0x8a6a3a, { x: 0.78, y: 0.16, z: 1.2, ry: -0.3 });
  for (const s of SIDES) {
    addBox(solid, 0.07, 1.15, 0.07, 0x4a3424, { x: 1.9 * s, y: 0.57, z: 1.35 });
    addBox(glow, 0.2, 0.2, 0.2, 0xffc860, { x: 1.9 * s, y: 1.25, z: 1.35 });
    addBox(solid, 0.26, 0.06, 0.26, 0x2a2a2a, { x: 1.9 * s, y: 1.38, z: 1.35 });
  }
  return solidGlow(solid, glow);
}

/** Width and place of each splinter. */
// biome-ignore format: one splinter a line
const SPLINTERS = [
  [0.5,  0,    0.42, 0,     0xfff0a0],
  [0.32, 0.35, 0.26, 0.2,   0x8ae4ff],
  [0.3, -0.3,  0.22, -0.25, 0xffd84a],
  [0.24, 0.1,  0.18, -0.42, 0x8ae4ff],
  [0.22, -0.4, 0.16, 0.3,   0xfff0a0],
] as const;

export function starCraterGeometry(): SolidGlow {
  const solid: Boxes = [];
  const glow: Boxes = [];
  for (let k = 0; k < 12; k++) {
    const a = (k * Math.PI) / 6;
    // Distance and colour repeat every three stones, height and tilt every two, so the ring of
    // twelve repeats its pattern only after six. The distances are 1.25, 1.37 and 1.49.
    const r = 1.25 + 0.12 * (k % 3);
    const at = { x: r * Math.cos(a), y: 0.12, z: r * Math.sin(a), ry: -a, rz: k % 2 ? 0.25 : -0.2 };
    addBox(solid, 0.42, k % 2 ? 0.44 : 0.3, 0.42, k % 3 ? 0x3e3630 : 0x564a3e, at);
  }
  for (let k = 0; k < 5; k++) {
    const a = 1.3 * k + 0.4;
    addBox(solid, 0.36, 0.2, 0.36, 0x2a2420, { x: 0.6 * Math.cos(a), y: 0.04, z: 0.6 * Math.sin(a), ry: a });
  }
  for (const [wide, x, y, z, color] of SPLINTERS) {
    addBox(glow, wide, 1.3 * wide, wide, color, { x, y, z, ry: 0.78, rz: 0.3 });
  }
  return solidGlow(solid, glow);
}
