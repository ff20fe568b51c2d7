import type { BufferGeometry } from 'three';
import { GATE_LEAF_WIDTH, gateLeafGeometry } from '../../../art/models/buildings/gate';
import { type Parts, type Placement, placeParts, type Spot } from '../../../art/models/kit';
import { WAR_YAW } from '../../../city/battles/warground';
import { axisPoint } from './kit';

/** Measures of a city under siege: its wall runs across the view, behind the battle. */

/** Turns what looks along x toward the camera, and so toward the attackers. */
export const SIEGE_YAW = Math.atan2(-Math.cos(WAR_YAW), Math.sin(WAR_YAW));
/** More than that for pieces of the wall, which run along x with the field at -z. */
export const WALL_TURN = -Math.PI / 2;
export const WALL_DEPTH = 15;
export const WALL_STYLE = 3;
/** The city stands this much higher than the field. */
export const PLINTH = 1.2;
export const STORM_SKY = 0x2a3048;

interface SiegeSpot {
  readonly y?: number;
  readonly ry?: number;
  readonly sc?: number;
  /** The geometry itself may be moved. */
  readonly own?: boolean;
}

export const siegeSpot = (u: number, v: number, { y = 0, ry = 0, sc = 1 }: SiegeSpot): Placement => {
  const [x, z] = axisPoint(u, v);
  return { x, y, z, ry: SIEGE_YAW + ry, s: sc };
};

export function siegePlace(geometry: BufferGeometry, u: number, v: number, at: SiegeSpot = {}): BufferGeometry {
  const part = at.own ? geometry : geometry.clone();
  placeParts([part], siegeSpot(u, v, at));
  return part;
}

/** The same for a thing of many parts, which are moved themselves. */
export const siegeParts = (parts: Parts, u: number, v: number, at: Omit<SiegeSpot, 'own'> = {}): Parts =>
  placeParts(parts, siegeSpot(u, v, at));

/** A point on the wall, `a` metres along it and `b` across. */
export function wallTopPoint(a: number, b: number): Spot {
  const [x, z] = axisPoint(WALL_DEPTH, 0);
  const turn = SIEGE_YAW + WALL_TURN;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  return [x + a * cos + b * sin, z - a * sin + b * cos];
}

/** One of the two leaves, opened by an angle toward the city. */
export function gateLeafPart(side: -1 | 1, angle: number): BufferGeometry {
  const leaf = gateLeafGeometry(WALL_STYLE).translate((-side * GATE_LEAF_WIDTH) / 2, 0, 0);
  leaf.rotateY(side * angle).translate(side * GATE_LEAF_WIDTH, 0, 0);
  return siegePlace(leaf, WALL_DEPTH, 0, { ry: WALL_TURN, own: true });
}

/** By engine: depth, place to the side, and how far it is turned inward. Others only come with the troops. */
export const SIEGE_ENGINE_SPOTS: Readonly<Record<string, readonly [u: number, v: number, turn: number]>> = {
  cat: [2.5, -18, -0.3],
  bal: [3, 17, 0.3],
};
export const SIEGE_ENGINE_SCALE = 2.4;
