import { BufferAttribute, BufferGeometry } from 'three';
import { coloredMesh, type Point3 } from '../kit';
import { flatNormals } from './kit/solids';

/** A tongue of fire: round at the foot, widest a little above it, then turning out into a tip. */

const WIDTHS = [0.55, 1, 0.86, 0.55, 0.24, 0.02] as const;
const HEIGHTS = [0, 0.18, 0.38, 0.6, 0.82, 1] as const;
const SIDES = 6;

interface TongueShape {
  /** Where the tip leans to, and how far, as a share of the height. */
  readonly angle: number;
  readonly lean: number;
  /** Radians that it turns from foot to tip. */
  readonly twist: number;
  /** How far it is flattened across its lean. */
  readonly flat?: number;
}

export function flameTongue(
  base: Point3,
  radius: number,
  height: number,
  color: number,
  { angle, lean, twist, flat = 1 }: TongueShape,
): BufferGeometry {
  const corner = (ring: number, side: number): Point3 => {
    const up = HEIGHTS[ring] ?? 1;
    const wide = radius * (WIDTHS[ring] ?? 0);
    const turn = (2 * Math.PI * side) / SIDES + twist * up;
    const drift = lean * height * up * up;
    return [
      base[0] + wide * Math.cos(turn) + drift * Math.cos(angle),
      base[1] + up * height,
      base[2] + flat * wide * Math.sin(turn) + drift * Math.sin(angle),
    ];
  };
  const corners: Point3[] = [];
  for (let ring = 0; ring < HEIGHTS.length - 1; ring++) {
    for (let side = 0; side < SIDES; side++) {
      const [a, b] = [corner(ring, side), corner(ring, side + 1)];
      const [c, d] = [corner(ring + 1, side), corner(ring + 1, side + 1)];
      corners.push(a, c, b, b, c, d);
    }
  }
  const raw = new BufferGeometry();
  raw.setAttribute('position', new BufferAttribute(new Float32Array(corners.flat()), 3));
  return coloredMesh(flatNormals(raw), color);
}
