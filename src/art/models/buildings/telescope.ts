import type { BufferGeometry } from 'three';
import { BRASS_COLOR, shadeColor } from './kit/color';
import { drumAt } from './kit/forms';

/** Stands along y about its pivot; the lens is a metre up. */
export function telescopeTube(): BufferGeometry[] {
  const ring = shadeColor(BRASS_COLOR, 0.7);
  return [
    drumAt(0.1, 0.065, 1.05, 8, BRASS_COLOR, 0, 0.37, 0),
    drumAt(0.09, 0.09, 0.05, 8, ring, 0, 0.12, 0),
    drumAt(0.11, 0.11, 0.05, 8, ring, 0, 0.62, 0),
    drumAt(0.12, 0.11, 0.08, 8, BRASS_COLOR, 0, 0.9, 0),
    drumAt(0.09, 0.09, 0.02, 8, 0x9ff4ff, 0, 0.955, 0),
  ];
}
