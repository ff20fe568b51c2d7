/*
 * Wraps the basic solids so that a monster part takes one call with size, colour and an optional
 * placement. Each solid passes a fresh shape through `coloredMesh`; the two helpers at the end
 * repeat a part by side or by angle.
 */
import {
  type BufferGeometry,
  DodecahedronGeometry,
  IcosahedronGeometry,
  OctahedronGeometry,
  TorusGeometry,
} from 'three';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, type Placement, spherePrim } from '../kit';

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

/**
 * The upper radius comes first. Turning the drum by a positive quarter about z sends that upper
 * end to -x.
 */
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

/**
 * A torus lies in the xy plane with its hole along z. `radialSegments` divides the tube's
 * cross-section, `tubularSegments` the way around the ring. An arc below a full turn starts at +x
 * and leaves open ends.
 */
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
  // Flattening one level lets `make` return a single part or a list. The left side comes first.
  return [make(-1), make(1)].flat();
}

/** One part for each of `count` angles around a circle. */
export function around(count: number, make: (angle: number, k: number) => BufferGeometry): BufferGeometry[] {
  // Angles start at 0 and stop short of the full turn, so no part is doubled: a count of 4 gives
  // 0, 90, 180 and 270 degrees.
  return Array.from({ length: count }, (_, k) => make((Math.PI * 2 * k) / count, k));
}
