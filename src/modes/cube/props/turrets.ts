/*
 * Makes the meshes of turrets in three levels, and of a bed of spikes. A builder per level fills
 * lists of boxes for the base and the head, each with a glowing counterpart, and returns the
 * height at which the head is to be mounted. turretKitGeometry picks the builder, lets it fill the
 * lists and then turns them into geometry. Base boxes are measured from the ground, head boxes
 * from the head's own turning point.
 */
import type { BufferGeometry } from 'three';
import { SIDES } from '../../../art/models/kit';
import { clamp } from '../../../core/math';
import type { TurretKit } from '../types';
import { addBox, type Boxes, boxEdges, merged, solidGlow } from './boxes';

/** What a team builds against the night: crossbows that turn on their stands, and spikes in the ground. */

type Build = (base: Boxes, head: Boxes, baseGlow: Boxes, headGlow: Boxes) => number;

const CRYSTAL = 0x8ff4ff;

const light: Build = (base, head) => {
  addBox(base, 0.5, 0.28, 0.5, 0x8a5a34, { y: 0.34 });
  for (const a of SIDES)
    for (const b of SIDES) addBox(base, 0.07, 0.3, 0.07, 0x6e4a2c, { x: 0.2 * a, y: 0.15, z: 0.2 * b });
  addBox(base, 0.16, 0.3, 0.16, 0x6e4a2c, { y: 0.6 });
  addBox(head, 0.7, 0.12, 0.14, 0x6e4a2c, { x: 0.1 });
  addBox(head, 0.08, 0.06, 0.82, 0x9a6a3a, { x: 0.38 });
  addBox(head, 0.02, 0.02, 0.78, 0xe8e0c8, { x: 0.26 });
  addBox(head, 0.5, 0.04, 0.04, 0xd8d0c0, { x: 0.22, y: 0.08 });
  addBox(head, 0.08, 0.06, 0.06, 0x8a8f96, { x: 0.5, y: 0.08 });
  // The post ends at 0.75 and the beam reaches 0.06 below the turning point, so at 0.78 it sinks
  // 0.03 into the post and no gap shows while it turns.
  return 0.78;
};

const double: Build = (base, head) => {
  addBox(base, 0.6, 0.38, 0.6, 0x9a948a, { y: 0.19 });
  boxEdges(base, 0.6, 0, 0.3, 0, 0x7a746a, 0.05);
  addBox(base, 0.66, 0.08, 0.66, 0x7a746a, { y: 0.42 });
  addBox(base, 0.22, 0.3, 0.22, 0x6a645a, { y: 0.6 });
  addBox(head, 0.82, 0.14, 0.18, 0x5a3e26, { x: 0.1 });
  for (const x of [-0.12, 0.26]) addBox(head, 0.06, 0.2, 0.24, 0x8a8f96, { x });
  for (const s of SIDES) {
    const y = 0.07 * s;
    addBox(head, 0.09, 0.06, 0.92, 0x7a5a3a, { x: 0.42, y });
    addBox(head, 0.02, 0.02, 0.88, 0xe8e0c8, { x: 0.28, y });
    // The factor 1.4 moves the bolts outside the bows: with y = 0.07 the bolt lies at 0.098, and
    // with -0.07 at -0.098, so one loop gives an upper and a lower crossbow.
    addBox(head, 0.52, 0.04, 0.04, 0xd8d0c0, { x: 0.28, y: 1.4 * y });
    addBox(head, 0.08, 0.06, 0.06, 0x8a8f96, { x: 0.56, y: 1.4 * y });
  }
  return 0.8;
};

const heavy: Build = (base, head, baseGlow, headGlow) => {
  addBox(base, 0.62, 0.42, 0.62, 0x5a6070, { y: 0.21 });
  boxEdges(base, 0.62, 0, 0.31, 0, 0x3e4452, 0.05);
  addBox(base, 0.68, 0.06, 0.68, 0xc8a040, { y: 0.45 });
  addBox(base, 0.24, 0.3, 0.24, 0x3e4452, { y: 0.63 });
  for (const a of SIDES) {
    for (const b of SIDES) addBox(baseGlow, 0.1, 0.16, 0.1, CRYSTAL, { x: 0.31 * a, y: 0.52, z: 0.31 * b, ry: 0.78 });
  }
  addBox(head, 0.9, 0.16, 0.2, 0x6a7080, { x: 0.12 });
  for (const x of [-0.14, 0.3]) addBox(head, 0.06, 0.22, 0.26, 0xc8a040, { x });
  addBox(headGlow, 0.16, 0.2, 0.16, CRYSTAL, { x: -0.06, y: 0.16 });
  for (const s of SIDES) {
    const y = 0.08 * s;
    addBox(head, 0.1, 0.07, 1, 0x4a5060, { x: 0.46, y });
    addBox(head, 0.02, 0.02, 0.96, 0xc8e8f0, { x: 0.32, y });
    // Here the bolts go into the glowing list, unlike those of the lower levels.
    addBox(headGlow, 0.56, 0.04, 0.04, 0xdcfcff, { x: 0.32, y: 1.4 * y });
    for (const b of SIDES) addBox(headGlow, 0.08, 0.08, 0.08, CRYSTAL, { x: 0.46, y, z: 0.52 * b });
  }
  return 0.86;
};

const TURRETS = [light, double, heavy] as const;

/** The base stands on the ground; the head turns on top of it and shoots along +x. */
export function turretKitGeometry(level: number): TurretKit {
  const [base, head, baseGlow, headGlow]: [Boxes, Boxes, Boxes, Boxes] = [[], [], [], []];
  // Level 2.9 is cut to 2 and gives double, 0 is raised to 1 and gives light, 7 is lowered to 3
  // and gives heavy. The builder has to run before the next line, since it fills the lists read
  // there.
  const headHeight = (TURRETS[clamp(Math.trunc(level), 1, 3) - 1] ?? light)(base, head, baseGlow, headGlow);
  return { base: solidGlow(base, baseGlow), head: solidGlow(head, headGlow), headHeight };
}

/** Place and height of each spike. */
// biome-ignore format: one spike each
const SPIKES = [[0, 0, 1.15], [0.12, 0.12, 0.9], [-0.12, 0.12, 0.85], [0.12, -0.12, 0.85], [-0.12, -0.12, 0.9]] as const;

export function spikeGeometry(): BufferGeometry {
  const parts: Boxes = [];
  addBox(parts, 0.42, 0.12, 0.42, 0x5a4030, { y: 0.06 });
  addBox(parts, 0.46, 0.04, 0.46, 0x3e2c20, { y: 0.02 });
  for (const [x, z, h] of SPIKES) {
    // Three pieces stand on one another above the 0.12 high plate, and h stretches them together.
    // They end at 0.12 + 0.12h, 0.12 + 0.24h and 0.12 + 0.32h, so the middle spike with h = 1.15
    // reaches about 0.49. If one height changes, the centres above it must follow.
    addBox(parts, 0.09, 0.12 * h, 0.09, 0x7a8088, { x, y: 0.12 + 0.06 * h, z });
    addBox(parts, 0.06, 0.12 * h, 0.06, 0xa8b0b8, { x, y: 0.12 + 0.18 * h, z, ry: 0.78 });
    addBox(parts, 0.03, 0.08 * h, 0.03, 0xdce2e8, { x, y: 0.12 + 0.28 * h, z, ry: 0.78 });
  }
  return merged(parts);
}
