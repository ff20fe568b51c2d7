import { type BufferGeometry, Color, type HSL, SRGBColorSpace } from 'three';
import { clamp } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  headPoint,
  type PartColor,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
  spherePrim,
  surfacePointArray,
  tagLimb,
} from '../kit';
import { blinkMark } from '../vertexkit';
import { curvePoints } from './cloth';
import { EGG_BODY, LIMB_FEET, LIMB_HANDS, openCylinderPrim, sphereZone } from './parts';

/** What the egg heroes share: shells that lie on the body, feet, hands and faces, and cloth in a tone of the class colour. */

export type Span = readonly [from: number, to: number];

type EggPath = readonly (readonly [elevation: number, azimuth: number])[];

export const at = ([x, y, z]: Point3, more: Placement = {}): Placement => ({ x, y, z, ...more });

/** Lays something on the egg, its +x axis pointing outward. */
export const eggSpot = (elevation: number, azimuth: number, offset = 0) =>
  headPoint(EGG_BODY, elevation, azimuth, offset);

export const eggPoint = (elevation: number, azimuth: number, offset = 0) =>
  surfacePointArray(EGG_BODY, elevation, azimuth, offset);

/** Lays down what stands along y; its top points forward. */
export const alongX = (geometry: BufferGeometry): BufferGeometry => geometry.rotateZ(-RIGHT_ANGLE);

/** Turns what faces +z, like a disc or a ring, forward. */
export const facingX = (geometry: BufferGeometry): BufferGeometry => geometry.rotateY(RIGHT_ANGLE);

// Shells

/** Polar 0 is the top, azimuth 0 the front, and a positive azimuth goes toward +z. */
export function shellZone(
  radius: number,
  [around, down]: readonly [number, number],
  [top, bottom]: Span = [0, Math.PI],
  [from, to]: Span = [-Math.PI, Math.PI],
): BufferGeometry {
  return sphereZone(radius, around, down, top, bottom - top, Math.PI - to, to - from);
}

/** The same, as a part that is stretched like the body. */
export function eggShell(
  radius: number,
  segments: readonly [around: number, down: number],
  color: PartColor,
  polar?: Span,
  azimuth?: Span,
  stretch = 1.2,
): BufferGeometry {
  return coloredMesh(shellZone(radius, segments, polar, azimuth), color, { y: EGG_BODY.y, sy: stretch });
}

/** Smooths the path of a ribbon: with long steps it would cut through the round body. */
export function finePath(path: EggPath, points: number): EggPath {
  const curve = path.map(([elevation, azimuth]): Point3 => [elevation, azimuth, 0]);
  return curvePoints(curve, points).map(([elevation, azimuth]) => [elevation, azimuth]);
}

// Limbs

export function eggFoot(side: number, color: PartColor): BufferGeometry {
  const foot = coloredMesh(spherePrim(0.17, 12, 7), color, { x: 0.1, y: 0.08, z: 0.25 * side, sx: 1.45, sy: 0.6 });
  return tagLimb(LIMB_FEET, [foot])[0] as BufferGeometry;
}

/** The cuff ends the sleeve that the hand has lost: egg hands float beside the body. */
export function cuffedHand(
  hand: Point3,
  skin: PartColor,
  cuff: PartColor,
  [width, length]: readonly [number, number] = [0.115, 0.09],
): BufferGeometry[] {
  const [x, y, z] = hand;
  const side = Math.sign(z);
  return tagLimb(LIMB_HANDS, [
    coloredMesh(spherePrim(0.12, 10, 7), skin, at(hand)),
    coloredMesh(openCylinderPrim(0.1, width, length, 9), cuff, {
      x: x - 0.05,
      y,
      z: z - 0.09 * side,
      rx: side * RIGHT_ANGLE,
    }),
  ]);
}

// Faces

type Shift = readonly [up: number, around: number];

interface EggEye {
  readonly up: number;
  readonly around: number;
  /** Its radius; shifts are given in it. */
  readonly eye: number;
  readonly iris: PartColor;
  readonly irisSize?: number;
  readonly gaze: Shift;
  readonly glint?: Shift;
  readonly glintSize?: number;
}

export function eggEye(look: EggEye): BufferGeometry[] {
  const { up, around, eye, iris, irisSize = 0.55, gaze, glint, glintSize = 0.2 } = look;
  const spot = ([du, da]: Shift, out: number) => {
    const unit = eye / EGG_BODY.r;
    return eggSpot(up + du * unit, around + da * unit, out * eye);
  };
  const parts = [
    coloredMesh(spherePrim(eye, 12, 8), 0xffffff, { ...spot([0, 0], -0.35), sx: 0.75 }),
    // Flat enough that a lid hides it.
    coloredMesh(spherePrim(irisSize * eye, 10, 8), iris, { ...spot(gaze, 0.25), sx: 0.45 }),
  ];
  if (glint) parts.push(coloredMesh(spherePrim(glintSize * eye, 6, 4), 0xffffff, spot(glint, 0.55)));
  return blinkMark(parts);
}

export function eggBlush(
  elevation: number,
  azimuth: number,
  radius: number,
  color: PartColor = 0xff9a8a,
): BufferGeometry {
  return coloredMesh(spherePrim(radius, 10, 7), color, { ...eggSpot(elevation, azimuth, -0.012), sx: 0.3 });
}

/** A brow, a lash, a tooth: a box on the egg, turned on the spot. */
export function eggBox(size: Point3, color: PartColor, [elevation, azimuth, offset]: Point3, turn = 0): BufferGeometry {
  return coloredMesh(boxPrim(...size).rotateX(turn), color, eggSpot(elevation, azimuth, offset));
}

/** An open mouth with the upper teeth. */
export function eggGrin(elevation: number, width: number, mouth: PartColor): BufferGeometry[] {
  const teeth: Point3 = [elevation - (0.17 * width) / EGG_BODY.r, 0, 0.32 * width - 0.008];
  return [
    coloredMesh(sphereZone(width, 10, 4, RIGHT_ANGLE, RIGHT_ANGLE), mouth, {
      ...eggSpot(elevation, 0, -0.004),
      sx: 0.32,
    }),
    eggBox([0.024, 0.32 * width, 1.6 * width], 0xfffaf0, teeth),
  ];
}

// Colours

/** As a painter names them: hue, saturation and lightness of the colour that the screen shows. */
export function hslOf(color: number): HSL {
  return new Color(color).getHSL({ h: 0, s: 0, l: 0 }, SRGBColorSpace);
}

export function hslColor(hue: number, saturation: number, lightness: number): number {
  return new Color().setHSL(hue, saturation, lightness, SRGBColorSpace).getHex();
}

/** Keeps the hue, and brings the rest within what looks like cloth on this hero. */
export function clothTone(color: number, saturation: Span, lightness: Span, dim = 1): number {
  const { h, s, l } = hslOf(color);
  return hslColor(h, clamp(s, ...saturation), clamp(dim * l, ...lightness));
}

/** A colour below this saturation has no hue to speak of. */
export const GREY = 0.12;
