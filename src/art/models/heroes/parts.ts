import {
  type BufferGeometry,
  Color,
  CylinderGeometry,
  ExtrudeGeometry,
  LatheGeometry,
  Shape,
  SphereGeometry,
  TorusGeometry,
  Vector2,
} from 'three';
import { quality } from '../../../settings/gfx';
import {
  type Anchor,
  boxPrim,
  coloredMesh,
  conePrim,
  distanceBetween,
  layBetween,
  linearColor,
  type PartColor,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
} from '../kit';

/**
 * What all hero bodies are built on: where head, hands and limbs are, and the shapes that clothes and faces are made of.
 * A class binds its own segment counts where it calls these.
 */

// The three kinds of body

/** The head of a human hero. */
export const HEAD_ANCHOR = { y: 1.45, r: 0.42 } as const satisfies Anchor;
/** An egg is head and belly in one; its face sits on it. */
export const EGG_BODY = { y: 0.78, r: 0.58, ry: 0.696 } as const satisfies Anchor;
export const GHOST_BODY = { y: 1.05, r: 0.55, ry: 0.58 } as const satisfies Anchor;

export const WEAPON_HAND: Point3 = [0.25, 0.78, 0.45];
export const OFF_HAND: Point3 = [0.2, 0.74, -0.45];
export const EGG_HAND: Point3 = [0.36, 0.6, 0.44];
/** Human arms start at height 1, this far from the middle. */
export const SHOULDER_Z = 0.31;

// Limbs, for `tagLimb`: what walking, sitting and tucking move

export const LIMB_BODY = 0;
/** At z < 0. */
export const LIMB_LEFT_LEG = 1;
export const LIMB_RIGHT_LEG = 2;
export const LIMB_OFF_ARM = 3;
/** Carried stiffly by the off arm: a shield, cards, a book. */
export const LIMB_OFF_ITEM = 4;
export const LIMB_FEET = 5;
export const LIMB_ROBE = 6;
export const LIMB_WEAPON_ARM = 7;
/** Hands of an egg, and an off arm that grips the weapon too. */
export const LIMB_HANDS = 8;

/** How a part shines (`userData.surf`); without it, its colour decides. */
export const SURF_KIND = { MATTE: 0, STEEL: 1, IRON: 2, GOLD: 3, GEM: 4, LEATHER: 5 } as const;
export type SurfKind = (typeof SURF_KIND)[keyof typeof SURF_KIND];

/** Colours for hands and arms that a view draws anew, as when a hero digs. */
export interface HandColors {
  /** Hand or glove. */
  readonly c: number;
  /** Sleeve. */
  readonly s?: number;
}

export interface BodyBuild {
  readonly p: BufferGeometry[];
  readonly hands?: HandColors;
}

/** `lash` asks for the feminine variant. */
export type BodyBuilder = (color: number, lash?: boolean) => BodyBuild;

// Solids

/** A tube without caps, or a strip of one. */
export function openCylinderPrim(
  radiusTop: number,
  radiusBottom: number,
  height: number,
  segments: number,
  start = 0,
  sweep = 2 * Math.PI,
): BufferGeometry {
  return new CylinderGeometry(radiusTop, radiusBottom, height, segments, 1, true, start, sweep);
}

/** A belt or cap of a sphere. Polar 0 is the top; the belt starts at the back, and π is the front. */
export function sphereZone(
  radius: number,
  around: number,
  down: number,
  polar: number,
  polarSweep: number,
  start = 0,
  sweep = 2 * Math.PI,
): BufferGeometry {
  return new SphereGeometry(radius, around, down, start, sweep, polar, polarSweep);
}

export const hoop = (radius: number, tube: number, sides: number, steps: number): BufferGeometry =>
  new TorusGeometry(radius, tube, sides, steps);
export const lens = (radius: number, tube: number): BufferGeometry => hoop(radius, tube, 4, 14).rotateY(RIGHT_ANGLE);

/** Hair that a hat leaves to be seen: around the head from one temple to the other; `face` is half of what stays free. */
export const hairAround = (radius: number, top: number, down: number, face: number, color: number): BufferGeometry =>
  coloredMesh(sphereZone(radius, 14, 4, top, down - top, Math.PI + face, 2 * (Math.PI - face)), color, {
    y: HEAD_ANCHOR.y,
  });

export function boxBetween(
  a: Point3,
  b: Point3,
  width: number,
  depth: number,
  color: PartColor,
  twist = 0,
): BufferGeometry {
  const box = boxPrim(width, distanceBetween(a, b), depth).rotateY(twist);
  return coloredMesh(layBetween(box, a, b), color);
}

/** Radius and height of each ring, from the bottom up: a profile that runs down shows its inside. */
export type Profile = readonly (readonly [radius: number, height: number])[];

/** Start 0 is the +z side, π / 2 the front. */
export function lathePart(
  profile: Profile,
  segments: number,
  color: PartColor,
  at: Placement = {},
  start = 0,
  sweep = 2 * Math.PI,
): BufferGeometry {
  const rings = profile.map(([radius, height]) => new Vector2(radius, height));
  return coloredMesh(new LatheGeometry(rings, segments, start, sweep), color, at);
}

/** Gives each triangle one colour. */
export function colorTriangles(part: BufferGeometry, colorOf: (triangle: number) => PartColor): BufferGeometry {
  const color = part.getAttribute('color');
  for (let i = 0; i < color.count; i += 3) {
    const [r, g, b] = linearColor(colorOf(i / 3));
    for (let corner = i; corner < i + 3; corner++) color.setXYZ(corner, r, g, b);
  }
  return part;
}

/** A lathe with one colour between every two rings. */
export function latheBands(
  profile: Profile,
  colors: readonly PartColor[],
  segments: number,
  at: Placement = {},
): BufferGeometry {
  const bands = profile.length - 1;
  return colorTriangles(
    lathePart(profile, segments, 0xffffff, at),
    (triangle) => colors[Math.floor(triangle / 2) % bands] ?? 0xffffff,
  );
}

/** A flat outline in the x-y plane, made `depth` thick along z. */
export function extrudedProfile(
  outline: readonly (readonly [x: number, y: number])[],
  depth: number,
  color: PartColor,
  at: Placement = {},
): BufferGeometry {
  const shape = new Shape(outline.map(([x, y]) => new Vector2(x, y)));
  const solid = new ExtrudeGeometry(shape, { depth, bevelEnabled: false, curveSegments: 2 });
  return coloredMesh(solid.translate(0, 0, -depth / 2), color, at);
}

export interface ArcDetail {
  /** Steps along the arc. */
  readonly steps?: number;
  /** Sides of the tube. */
  readonly sides?: number;
  /** Leans the arc about x, like a raised brow. */
  readonly pitch?: number;
}

/** A bent tube that faces +x: a hump, or flipped a smile. */
export function arcTorus(
  radius: number,
  tube: number,
  color: PartColor,
  at: Placement = {},
  flip = false,
  arc = Math.PI,
  { steps = 8, sides = 3, pitch = 0 }: ArcDetail = {},
): BufferGeometry {
  const ring = new TorusGeometry(radius, tube, sides, steps, arc);
  ring.rotateZ((Math.PI - arc) / 2 + (flip ? Math.PI : 0)).rotateY(RIGHT_ANGLE);
  return coloredMesh(ring.rotateX(pitch), color, at);
}

/** A flower or ribbon that sits on the head at an azimuth: a knot and two loops that point to it. */
export function hairBow(
  point: Point3,
  azimuth: number,
  knotColor: PartColor,
  loopColor: PartColor,
  [knot, loopRadius, loopLength, x]: readonly [number, number, number, number] = [0.05, 0.085, 0.15, 0.08],
): BufferGeometry[] {
  const loop = (side: number): BufferGeometry =>
    coloredMesh(conePrim(loopRadius, loopLength, 6), loopColor, { x: side * x, rz: side * RIGHT_ANGLE, sz: 0.55 });
  return placeParts([coloredMesh(spherePrim(knot, 6, 5), knotColor), loop(1), loop(-1)], {
    x: point[0],
    y: point[1],
    z: point[2],
    ry: RIGHT_ANGLE - azimuth,
    rz: 0.3,
  });
}

// Colours

/** Brighter than white, so that it glows through the bloom; the same on every quality level. */
export function glowColor(color: PartColor, factor = 1.5): Point3 {
  const [r, g, b] = linearColor(color);
  return [r * factor, g * factor, b * factor];
}

const tone = new Color();

/** Gives a colour another saturation and lightness, both in linear light, and keeps its hue. */
export function retone(
  color: PartColor,
  change: (saturation: number, lightness: number) => readonly [saturation: number, lightness: number],
): number {
  const { h, s, l } = tone.setRGB(...linearColor(color)).getHSL({ h: 0, s: 0, l: 0 });
  return tone.setHSL(h, ...change(s, l)).getHex();
}

/** Glows on the ultra level, where the picture has bloom; elsewhere the plain colour. */
export function ultraGlow(color: PartColor, factor: number): PartColor {
  return quality().ultra ? glowColor(color, factor) : color;
}
