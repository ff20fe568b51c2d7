import type { Mesh, MeshBasicMaterial, Vector3 } from 'three';
import { clamp } from '../../../core/math';
import type { MechKind } from '../../models/mech/colors';
import type { MechRig } from '../../models/mech/rig';
import type { MechLamps } from '../minelamp';
import type { DrillRig } from './drillrig';
import type { SwingTrail } from './trail';

/** A hero's machine as it stands, walks, flies or strikes in the city. */

/** What the machine is doing to somebody. */
export type MechMotion = 'punch' | 'slash' | 'stomp' | 'gun' | 'flame' | 'steam';

export interface MechShot {
  readonly t: number;
  readonly arm: 0 | 1;
  readonly x: number;
  readonly z: number;
}

/** A point of the rock, and the colour of its ore. */
export interface DigSite {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly color?: number;
}

export interface MechRecord {
  readonly id: number;
  rig: MechRig | null;
  k: MechKind;
  mk: number;
  x: number;
  z: number;
  face: number;
  /** The ground below it, and its size. */
  y0: number;
  sc: number;
  /** 1 once its pilot sits in it; `park` is 1 when it kneels and waits. */
  ride: number;
  park: number;
  /** Phase of its gait, and how much of it shows. */
  ph: number;
  st: number;
  moving: boolean;
  act: MechMotion | null;
  at: number;
  /** The brawler's arms strike in turn. */
  arm: 0 | 1;
  tx: number;
  tz: number;
  hit: boolean;
  glint: boolean;
  trail: boolean;
  /** Seconds for which a blow holds it. */
  stop: number;
  arc: SwingTrail | null;
  fly: number;
  wing: number;
  flyOn: boolean;
  alt: number;
  bank: number;
  glide: number;
  jetT: number;
  puff: number;
  smoke: number;
  spin: number;
  spinA: number;
  hurt: number;
  lastF: number;
  grow: number;
  lid: number;
  readonly seat: Vector3;
  shots: MechShot[];
  seen: boolean;
  sh: Mesh<Mesh['geometry'], MeshBasicMaterial> | null;
  shA: number;
  /** Where it digs, where it last did, and how far it has bent down to it. */
  dg: DigSite | null;
  readonly dgL: Vector3;
  dr: number;
  /** Its drill, seconds to the next sparks, and the angle of the bit. */
  drill: DrillRig | null;
  drT: number;
  drS: number;
  /** It is below ground. */
  deep: boolean;
  lamp: MechLamps | null;
}

/** A snap that settles. */
export const snap = (t: number): number => 1 - (1 - clamp(t, 0, 1)) ** 3;
