/*
 * Builds the monsters' den as one joined geometry in fixed colours, with its mouth toward +z.
 */
import type { BufferGeometry } from 'three';
import { joinParts } from '../kit';
import { around, boulder, crystal, drum, spike } from './shapes';

const ROCK = 0x4a3a30;
const BONE = 0xe8dcc0;
const EYES = 0xff3020;

/** A monsters' den: a mound ringed with bones, two eyes in its dark mouth. */
export function lairMound(): BufferGeometry {
  return joinParts([
    boulder(1, ROCK, { sy: 0.55 }),
    boulder(0.6, 0x5a4636, { x: 0.45, y: 0.35, z: -0.3, sy: 0.55 }),
    drum(0.34, 0.4, 0.2, 12, 0x120a08, { y: 0.28, z: 0.72, rx: 1.25 }),
    ...[-0.12, 0.14].map((x) => crystal(0.11, EYES, { x, y: 0.54, z: 0.74 })),
    ...around(7, (a) => {
      // The 0.3 turn puts bones at about 1.20 and 2.10 radians, one on either side of the mouth at
      // 1.57. The tilts follow the same angle, so each bone leans outward.
      const at = { x: 0.82 * Math.cos(a + 0.3), y: 0.36, z: 0.82 * Math.sin(a + 0.3) };
      return spike(0.09, 0.75, 6, BONE, { ...at, rx: 0.5 * Math.sin(a + 0.3), rz: -0.5 * Math.cos(a + 0.3) });
    }),
  ]);
}
