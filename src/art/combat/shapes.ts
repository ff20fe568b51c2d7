import { type BufferGeometry, ConeGeometry } from 'three';
import { coloredMesh, joinParts } from '../models/kit';

/** Shapes that many effects share. */

let flame: BufferGeometry | undefined;

const tongue = (radius: number, height: number, color: number, x: number, z: number): BufferGeometry =>
  coloredMesh(new ConeGeometry(radius, height, 7).translate(0, height / 2, 0), color, { x, z });

/** The one flame, a unit high and pointing up from its base; callers scale it and never dispose of it. */
export function flameGeometry(): BufferGeometry {
  flame ??= joinParts([
    tongue(0.24, 1, 0xff6a1a, 0, 0),
    tongue(0.16, 0.66, 0xff8a2a, 0.2, 0.08),
    tongue(0.15, 0.58, 0xff8a2a, -0.17, 0.14),
    tongue(0.14, 0.5, 0xffa83a, -0.02, -0.21),
  ]);
  return flame;
}
