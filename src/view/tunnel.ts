/*
 * Builds the tunnel mouth from simple solids: a drum of rock, a dark box as the opening, posts
 * under a beam, two rails on five planks, and loose boulders. The parts are gathered in one list
 * and joined at the end into a single geometry.
 */
import type { BufferGeometry } from 'three';
import { jitterColor } from '../models/buildings/kit/color';
import { boxAt, drumAt } from '../models/buildings/kit/forms';
import { DETAIL_MAT } from '../models/detail';
import { joinParts } from '../models/kit';

/**
 * Where the table has no ROCK, the stones take the FIELD material.
 */
const { LOG, PLANK, ROCK = DETAIL_MAT.FIELD } = DETAIL_MAT as typeof DETAIL_MAT & { ROCK?: number };

/** The way down into the Depths: a timbered mouth in a heap of rock, open toward +x. */
export function tunnelGeometry(): BufferGeometry {
  const parts = [
    drumAt(1.1, 1.5, 1.5, 9, 0x6a625a, -0.5, 0.7, 0, { sz: 1.15, m: ROCK }),
    boxAt(0.9, 1.25, 1.2, 0x0e0b0a, 0.36, 0.62, 0),
    boxAt(0.2, 0.2, 1.7, 0x6a4a2a, 0.84, 1.36, 0, { m: LOG }),
  ];
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.18, 1.3, 0.18, 0x7a5632, 0.84, 0.65, 0.68 * side, { m: LOG }),
      boxAt(2.2, 0.05, 0.07, 0x5a5f68, 1.6, 0.09, 0.26 * side),
    );
  }
  for (let k = 0; k < 5; k++) {
    parts.push(boxAt(0.14, 0.05, 0.84, jitterColor(0x5a4026, k, 0.1), 0.7 + 0.42 * k, 0.04, 0, { m: PLANK }));
  }
  // Boulders lie on an ellipse around x = -0.5, from 0.9 to 5.4 radians in steps of 0.75, which
  // leaves the side toward +x open. Their sizes repeat as 0.3, 0.42 and 0.54.
  for (let k = 0; k < 7; k++) {
    const angle = 0.9 + k * 0.75;
    const color = jitterColor(0x7a7268, 3 * k, 0.12);
    const size = 0.3 + 0.12 * (k % 3);
    const lie = { ry: k, m: ROCK };
    parts.push(
      boxAt(size, size * 0.8, size, color, -0.5 + 1.5 * Math.cos(angle), size * 0.3, 1.6 * Math.sin(angle), lie),
    );
  }
  return joinParts(parts);
}
