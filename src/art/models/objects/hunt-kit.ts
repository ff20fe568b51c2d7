/*
 * Holds the palette of the hunting props and builds bones and animal skulls in it, by passing one
 * set of bone colours to the general bone shapes. Skulls are made round the origin, and callers
 * place them with placeGroup.
 */
import type { Point3 } from '../kit';
import type { PartList } from '../shapes/merge';
import { coneSpan, limbChain, mirrored } from '../shapes/parts';
import { type BoneColors, bonePart, skullParts } from './bones';

/** Colours and bones of the hunting grounds. */

export const HUNT_BARK = 0x6b4a32;
export const HUNT_BARK_DARK = 0x3f2c20;
export const HUNT_WOOD = 0x9a7448;
export const HUNT_WOOD_DARK = 0x6b4d2e;
export const HUNT_STONE = 0xa9aca4;
export const HUNT_STONE_DARK = 0x666b68;
export const HUNT_BONE = 0xece4d0;
export const HUNT_BONE_DARK = 0xb9ad94;
export const HUNT_RUNE = 0x7dffc8;
export const HUNT_LAMP = 0xffc45a;
export const HUNT_CAP = 0x4fe6d8;
export const HUNT_CAP_DARK = 0x1b8fb0;
export const HUNT_SHADOW = 0x0c0a09;

/**
 * Shared by longBone and animalSkull, so loose bones and skulls match.
 */
const BONES: BoneColors = { bone: HUNT_BONE, shade: HUNT_BONE_DARK, hollow: HUNT_SHADOW };

export function longBone(from: Point3, to: Point3, radius = 0.035): PartList {
  return bonePart(from, to, radius, BONES);
}

type HeadGear = 'none' | 'horns' | 'antlers';

export function animalSkull(s = 1, gear: HeadGear = 'none'): PartList {
  // Scales a point and, with side -1, mirrors it in x. Radii don't pass through here and need
  // their own factor s, or big skulls would get thin horns.
  const at = (side: number, x: number, y: number, z: number): Point3 => [x * s * side, y * s, z * s];
  const horns = (side: number): PartList =>
    limbChain(
      [at(side, 0.1, 0.08, -0.02), at(side, 0.3, 0.2, -0.06), at(side, 0.38, 0.42, 0.02)],
      0.04 * s,
      0.012 * s,
      HUNT_BONE_DARK,
      { seg: 5, point: true },
    );
  const antlers = (side: number): PartList => {
    // Fork and crown lie on the main beam and also start the side tines, so the tines stay
    // attached when a point moves. At s 1.5 and side -1, crown becomes -0.75, 0.84, -0.09.
    const fork = at(side, 0.26, 0.36, -0.12);
    const crown = at(side, 0.5, 0.56, -0.06);
    return [
      limbChain(
        [at(side, 0.08, 0.1, -0.04), fork, crown, at(side, 0.56, 0.82, 0.06)],
        0.04 * s,
        0.014 * s,
        HUNT_BONE_DARK,
        { seg: 5, point: true },
      ),
      coneSpan(fork, at(side, 0.2, 0.6, 0.1), 0.026 * s, HUNT_BONE_DARK, { seg: 4 }),
      coneSpan(crown, at(side, 0.76, 0.66, -0.02), 0.024 * s, HUNT_BONE_DARK, { seg: 4 }),
    ];
  };
  return [skullParts(s, BONES), gear === 'horns' && mirrored(horns), gear === 'antlers' && mirrored(antlers)];
}
