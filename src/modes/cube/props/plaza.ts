/*
 * Assembles small models from coloured boxes whose sizes and places are written out by hand. The
 * crown and the anvil sort their boxes into a solid and a glowing list, which solidGlow takes
 * together; the throne and its gems go through merged as two plain geometries. Throne and gems are
 * measured from the same origin, so both need the same placement in the scene.
 */
import type { BufferGeometry } from 'three';
import { SIDES } from '../../../art/models/kit';
import type { SolidGlow } from '../types';
import { addBox, type Boxes, merged, solidGlow } from './boxes';

/** What stands on the plaza: the King's throne and the Cube Smith's anvil; and the crown of the star of the phase. */

const GOLD = 0xe8b84a;

/** The star's crown, for a hero's head. */
export function starCrownGeometry(): SolidGlow {
  const solid: Boxes = [];
  const glow: Boxes = [];
  const gold = 0xf2c040;
  addBox(solid, 0.4, 0.1, 0.4, gold, { y: 0.05 });
  for (const a of SIDES) {
    for (const b of SIDES) addBox(solid, 0.09, 0.16, 0.09, gold, { x: 0.16 * a, y: 0.18, z: 0.16 * b });
    const gem = a > 0 ? 0xe04848 : 0x6fe0d8;
    // The band ends at 0.2 and a gem spans 0.18 to 0.24, so it stands out by 0.04. The colour
    // follows the sign: the +x and +z gems share one, the -x and -z gems the other.
    addBox(glow, 0.06, 0.06, 0.06, gem, { x: 0.21 * a, y: 0.06 });
    addBox(glow, 0.06, 0.06, 0.06, gem, { y: 0.06, z: 0.21 * a });
  }
  return solidGlow(solid, glow);
}

export function anvilGeometry(): SolidGlow {
  const solid: Boxes = [];
  const glow: Boxes = [];
  const [wood, iron, face] = [0x6e4a2c, 0x4a4e58, 0x5a606c];
  // Heights build on one another: this block ends at 0.6, the iron at 0.92 and the face at 1.1,
  // where the glowing bar and the small iron box begin. Changing one height means moving what lies
  // above it.
  addBox(solid, 0.9, 0.6, 0.9, wood, { y: 0.3 });
  addBox(solid, 0.5, 0.32, 0.36, iron, { y: 0.76 });
  addBox(solid, 1.2, 0.18, 0.5, face, { y: 1.01 });
  addBox(solid, 0.42, 0.12, 0.24, face, { x: 0.78, y: 1 });
  addBox(solid, 0.6, 0.06, 0.06, wood, { x: 0.15, y: 1.15, z: 0.16 });
  addBox(solid, 0.16, 0.14, 0.24, iron, { x: 0.48, y: 1.17, z: 0.16 });
  addBox(solid, 0.6, 0.42, 0.6, 0x3a3634, { x: -1.3, y: 0.21 });
  addBox(solid, 0.7, 0.08, 0.7, 0x2a2624, { x: -1.3, y: 0.44 });
  addBox(glow, 0.32, 0.08, 0.14, 0xff8a2a, { x: -0.28, y: 1.14 });
  addBox(glow, 0.5, 0.1, 0.5, 0xff6a1a, { x: -1.3, y: 0.5 });
  return solidGlow(solid, glow);
}

/** Looks along +z. */
export function throneGeometry(): BufferGeometry {
  const parts: Boxes = [];
  const [stone, dark, cloth] = [0x6a6e86, 0x4e5268, 0x8a2a2a];
  addBox(parts, 6.4, 0.5, 4.6, 0x8a8f96, { y: 0.25 });
  addBox(parts, 5.2, 0.5, 3.8, 0x7a7f88, { y: 0.75, z: -0.2 });
  addBox(parts, 4, 0.5, 3, dark, { y: 1.25, z: -0.4 });
  addBox(parts, 3, 1, 2.2, stone, { y: 2, z: -0.5 });
  addBox(parts, 2.6, 0.18, 1.9, cloth, { y: 2.59, z: -0.45 });
  addBox(parts, 3.2, 5.2, 0.7, stone, { y: 4.1, z: -1.65 });
  addBox(parts, 2.4, 4, 0.12, cloth, { y: 4.1, z: -1.26 });
  for (const s of SIDES) {
    addBox(parts, 0.6, 1.2, 2.2, dark, { x: 1.6 * s, y: 2.6, z: -0.5 });
    addBox(parts, 0.7, 0.16, 2.3, GOLD, { x: 1.6 * s, y: 3.28, z: -0.5 });
    addBox(parts, 0.18, 5.4, 0.18, GOLD, { x: 1.62 * s, y: 4.1, z: -1.28 });
    addBox(parts, 0.5, 0.5, 0.5, GOLD, { x: 1.6 * s, y: 6.95, z: -1.65 });
  }
  addBox(parts, 3.4, 0.24, 0.8, GOLD, { y: 6.6, z: -1.65 });
  for (let k = -2; k <= 2; k++) {
    // Tall and short points both start at 6.72, the top of the gold beam: 7.17 - 0.45 and 6.97 -
    // 0.25. Comparing with 0 also works for k = -1, whose remainder is -1.
    const [high, y] = k % 2 === 0 ? [0.9, 7.17] : [0.5, 6.97];
    addBox(parts, 0.32, high, 0.32, GOLD, { x: 0.62 * k, y, z: -1.65 });
  }
  return merged(parts);
}

/** The stones of the throne that tell of the night. */
export function throneGemGeometry(): BufferGeometry {
  const parts: Boxes = [];
  // Reaches from z -1.3 to -1.1, while the cloth of the back ends at -1.2, so half of its depth
  // shows.
  addBox(parts, 0.7, 0.7, 0.2, 0xffffff, { y: 5.3, z: -1.2 });
  addBox(parts, 0.3, 0.3, 0.3, 0xffffff, { y: 7.75, z: -1.65 });
  return merged(parts);
}
