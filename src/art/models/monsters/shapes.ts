import {
  type BufferGeometry,
  DodecahedronGeometry,
  ExtrudeGeometry,
  IcosahedronGeometry,
  OctahedronGeometry,
  Shape,
  TorusGeometry,
  Vector2,
} from 'three';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, type Placement, RIGHT_ANGLE, spherePrim } from '../kit';

/** The solids that monsters are put together from: size, colour, place. */

/** Its parts, from the monster's own colour and the darker shade of it. */
export type MonsterBody = (color: number, dark: number) => BufferGeometry[];

type Size3 = readonly [x: number, y: number, z: number];

export function ball(
  radius: number,
  widthSegments: number,
  heightSegments: number,
  color: number,
  at?: Placement,
): BufferGeometry {
  return coloredMesh(spherePrim(radius, widthSegments, heightSegments), color, at);
}

export function spike(radius: number, height: number, segments: number, color: number, at?: Placement): BufferGeometry {
  return coloredMesh(conePrim(radius, height, segments), color, at);
}

export function drum(
  top: number,
  bottom: number,
  height: number,
  segments: number,
  color: number,
  at?: Placement,
): BufferGeometry {
  return coloredMesh(cylinderPrim(top, bottom, height, segments), color, at);
}

export function block(size: Size3, color: number, at?: Placement): BufferGeometry {
  return coloredMesh(boxPrim(...size), color, at);
}

export function crystal(radius: number, color: number, at?: Placement): BufferGeometry {
  return coloredMesh(new OctahedronGeometry(radius), color, at);
}

export function boulder(radius: number, color: number, at?: Placement): BufferGeometry {
  return coloredMesh(new DodecahedronGeometry(radius), color, at);
}

export function nugget(radius: number, color: number, at?: Placement): BufferGeometry {
  return coloredMesh(new IcosahedronGeometry(radius), color, at);
}

export function hoop(
  radius: number,
  tube: number,
  radialSegments: number,
  tubularSegments: number,
  color: number,
  at?: Placement,
  arc = Math.PI * 2,
): BufferGeometry {
  return coloredMesh(new TorusGeometry(radius, tube, radialSegments, tubularSegments, arc), color, at);
}

/** The same on the left (-1) and on the right (1). */
export function bothSides(make: (side: -1 | 1) => BufferGeometry | BufferGeometry[]): BufferGeometry[] {
  return [make(-1), make(1)].flat();
}

/** One part for each of `count` angles around a circle. */
export function around(count: number, make: (angle: number, k: number) => BufferGeometry): BufferGeometry[] {
  return Array.from({ length: count }, (_, k) => make((Math.PI * 2 * k) / count, k));
}

// What gives them a character

const MAW = 0x3a0e14;
const FANG = 0xfff8e6;

/** An open mouth that faces +x, with two fangs that hang into it. */
export function mouth(x: number, y: number, width: number, fang = 0.35): BufferGeometry[] {
  const teeth = bothSides((s) =>
    spike(0.16 * width, fang * width, 4, FANG, {
      x: x + 0.22 * width,
      y: y + 0.34 * width - 0.5 * fang * width,
      z: 0.5 * width * s,
      rx: Math.PI,
    }),
  );
  return [ball(width, 10, 6, MAW, { x, y, sx: 0.28, sy: 0.5 }), ...(fang > 0 ? teeth : [])];
}

/** Heavy lids drawn down toward the nose, over eyes that `eyePair` sets with the same numbers. */
export function scowl(x: number, y: number, half: number, eye: number, color: number, tilt = 0.4): BufferGeometry[] {
  return bothSides((s) =>
    block([1.7 * eye, 0.55 * eye, 2.2 * eye], color, {
      x: x + 0.12 * eye,
      y: y + 0.88 * eye,
      z: half * s,
      rx: -tilt * s,
    }),
  );
}

/** Flat feet on the ground, toes ahead. */
export function feet(x: number, half: number, radius: number, color: number): BufferGeometry[] {
  return bothSides((s) => ball(radius, 8, 5, color, { x, y: 0.42 * radius, z: half * s, sx: 1.4, sy: 0.55 }));
}

/** A wing's outline: how far ahead and how far out; from the front of its root around the tip to the back. */
export type WingOutline = readonly (readonly [ahead: number, out: number])[];

/** A flat wing that spreads to one side from where it is put. */
export function wing(outline: WingOutline, side: -1 | 1, thickness: number, color: number, at?: Placement) {
  const shape = new Shape(outline.map(([ahead, out]) => new Vector2(ahead, out)));
  const plate = new ExtrudeGeometry(shape, { depth: thickness, bevelEnabled: false, curveSegments: 1 });
  return coloredMesh(plate.translate(0, 0, -thickness / 2).rotateX(side * RIGHT_ANGLE), color, at);
}

/** Skin between long fingers. */
export const BAT_WING: WingOutline = [
  [0.35, 0],
  [0.52, 0.5],
  [0.34, 1],
  [0, 1.45],
  [-0.14, 1.05],
  [-0.48, 1.02],
  [-0.32, 0.66],
  [-0.64, 0.5],
  [-0.42, 0.26],
  [-0.5, 0],
];
