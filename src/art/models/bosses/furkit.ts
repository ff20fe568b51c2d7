/*
 * Makes fur, eyes, hanging hair, tusks and legs for large beasts, with x pointing ahead, y up and
 * z aside. The helpers hand back loose geometries for a caller to collect, coloured by position or
 * by the way along and around a tube. Fur patches come from hash2 and so depend on place alone,
 * while strands draw from the random function passed in and change with the number of draws made
 * before them.
 */
import type { BufferGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import {
  coloredMesh,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  lerpPoint,
  type Placement,
  type Point3,
  spherePrim,
} from '../kit';
import { addScaled } from '../points';
import { hash2, recolorVertices, spikeCone } from './bosskit';
import { ballPart } from './solids';
import { tubeThrough } from './tubes';

/** What the beasts of old share: shaggy fur, tusks, pillar legs, and eyes that glow like amber. */

export const AMBER = 0xffb840;
export const PALE_GOLD = 0xffe0a0;
const SOCKET = 0x1a120c;
const NAIL = 0xd8ccb0;
const TUSK = 0xc8b898;
export const IVORY = 0xf2e8d0;
const TUSK_TIP = 0xf8e8b0;

export const ANCIENT_WALK = { kind: 'walk', bob: 0.035, roll: 0.03, pitch: 0.015 } as const;

/** Tufts in two sizes, lighter on the back than on the belly. */
function furShade(color: number, k = 0.6): (x: number, y: number, z: number) => number {
  const low = hexScale(color, k);
  const high = hexLighten(color, 0.16);
  return (x, y, z) => {
    const coarse = hash2(Math.floor(9 * x + 3 * z), Math.floor(11 * y - 5 * z));
    const fine = hash2(Math.floor(23 * x + 4 * y), Math.floor(23 * z + 7 * y));
    // Tufts weigh 0.7 and height 0.3, so the back turns lighter without losing its patches. With
    // coarse 1, fine 0 and y 2.3 the mix is 0.7 * 0.55 + 0.3 = 0.685; at y 0.7 or below, height
    // adds nothing.
    return hexMix(low, high, 0.7 * (0.55 * coarse + 0.45 * fine) + 0.3 * smoothstep(0.7, 2.3, y));
  };
}

export const furBlob = (color: number, at: Placement, k = 0.6, width = 18, height = 12): BufferGeometry =>
  recolorVertices(coloredMesh(spherePrim(1, width, height), color, at), furShade(color, k));

/**
 * The socket is pushed back and towards the middle plane, hence the sign of z; an eye at z 0 gets
 * no sideways shift. The glint's centre lies 0.74 r from the eye's, so with its own 0.3 r it pokes
 * out by 0.04 r.
 */
export const beastEye = ([x, y, z]: Point3, r: number): BufferGeometry[] => [
  ballPart(1.15 * r, SOCKET, [x - 0.5 * r, y, z - Math.sign(z) * 0.3 * r], 8, 6),
  ballPart(r, AMBER, [x, y, z], 10, 8),
  ballPart(0.3 * r, PALE_GOLD, [x + 0.65 * r, y + 0.35 * r, z], 5, 4),
];

/** Hair that hangs around the body. */
export function hairSkirt(
  cx: number,
  y: number,
  rx: number,
  rz: number,
  count: number,
  length: number,
  color: number,
  random: () => number,
): BufferGeometry[] {
  return Array.from({ length: count }, (_, k) => {
    // A strand takes four random numbers: angle, height, radius, length. Adding a draw here shifts
    // whatever the caller builds next from the same generator.
    const a = (TAU * k) / count + 0.12 * random();
    const at: Point3 = [cx + Math.cos(a) * rx, y + (random() - 0.5) * 0.08, Math.sin(a) * rz];
    const way: Point3 = [0.3 * Math.cos(a), -1, 0.3 * Math.sin(a)];
    const r = 0.07 + 0.03 * random();
    return spikeCone(at, way, r, length * (0.7 + 0.6 * random()), hexScale(color, 0.8), 4, hexScale(color, 0.42));
  });
}

/**
 * The exponent 0.8 thins the tusk sooner near the root: halfway along, 57% of the change in radius
 * is done.
 */
export const tuskTube = (points: readonly Point3[], root: number, tip: number): BufferGeometry =>
  tubeThrough(
    points,
    (u) => root + (tip - root) * u ** 0.8,
    (u, a) =>
      hexMix(TUSK, hexMix(IVORY, TUSK_TIP, smoothstep(0.75, 1, u)), 0.65 + 0.25 * Math.sin(46 * u) + 0.1 * Math.cos(a)),
    22,
    8,
  );

interface PillarLeg {
  readonly hip: Point3;
  readonly foot: Point3;
  /** Radii at the hip and at the foot. */
  readonly thick: readonly [number, number];
  readonly color: number;
  /**
   * Base length of the strands; at 0 none are made and no random numbers are drawn.
   */
  readonly hair: number;
  /** How far the knee stands ahead. */
  readonly bend?: number;
}

export function pillarLeg(
  { hip, foot, thick, color, hair, bend = 0.06 }: PillarLeg,
  random: () => number,
): BufferGeometry[] {
  const [r0, r1] = thick;
  const knee = addScaled(lerpPoint(hip, foot, 0.5), [bend, 0, 0]);
  const dark = hexScale(color, 0.62);
  const leg = tubeThrough(
    [hip, knee, foot],
    (u) => r0 + (r1 - r0) * u + 0.03 * Math.sin(Math.PI * u),
    (u, a) => hexMix(dark, color, 0.5 + 0.35 * Math.cos(a) + 0.15 * hash2(Math.floor(9 * u), Math.floor(3 * a))),
    8,
    10,
  );
  // Nails and the pad below sit at fixed heights just over y 0, not relative to foot[1], so the
  // foot is expected on the ground.
  const nails = [-1, 0, 1].map((k) => {
    const at = { x: foot[0] + r1, y: 0.07, z: foot[2] + 0.6 * k * r1, sx: 1, sy: 0.6, sz: 1 };
    return coloredMesh(spherePrim(0.3 * r1, 6, 4), NAIL, at);
  });
  const strands = Array.from({ length: hair > 0 ? 9 : 0 }, (_, k) => {
    const a = (TAU * k) / 9 + 0.3 * random();
    const y = hip[1] - (hip[1] - foot[1]) * (0.2 + 0.25 * random());
    const at: Point3 = [hip[0] + Math.cos(a) * 1.05 * r0, y, hip[2] + Math.sin(a) * 1.05 * r0];
    const way: Point3 = [0.25 * Math.cos(a), -1, 0.25 * Math.sin(a)];
    return spikeCone(at, way, 0.055, hair * (0.8 + 0.5 * random()), hexScale(color, 0.7), 4, hexScale(color, 0.45));
  });
  return [
    leg,
    coloredMesh(cylinderPrim(1.12 * r1, 1.22 * r1, 0.12, 12), hexScale(color, 0.55), {
      x: foot[0],
      y: 0.06,
      z: foot[2],
    }),
    ...nails,
    ...strands,
  ];
}
