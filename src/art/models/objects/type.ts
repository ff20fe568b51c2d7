import type { PartList } from '../shapes/merge';
import type { Rng } from '../shapes/noise';

/** A light pool on the ground; from 4 m on a lamp hangs over it. */
interface ObjectLight {
  readonly color: number;
  readonly r: number;
  readonly at?: readonly [x: number, z: number];
  readonly y?: number;
}

/** A kind of scenery that dungeon maps place by its id. It stands on y = 0 and looks along +z. */
export interface ObjectType {
  readonly name?: string;
  /** Where the showcase puts it. */
  readonly group?: string;
  readonly variants: number;
  /** Solid footprint; 0 can be walked through. */
  readonly radius: number;
  /** Soft dark contact shadow. */
  readonly blob: number;
  readonly scale: readonly [min: number, max: number];
  /** The same generator and variant always give the same parts. */
  readonly build: (rng: Rng, variant: number) => PartList;
  readonly cast?: boolean;
  readonly receive?: boolean;
  readonly light?: ObjectLight;
  /** Named places on it, such as a gate or a crater's mouth. */
  readonly points?: Readonly<Record<string, readonly [x: number, y: number, z: number]>>;
  /** Stands in water, this far from its edge; negative is inside. */
  readonly water?: readonly [min: number, max: number];
  /** Length of one piece when it is laid along a line, and the radius of its colliders. */
  readonly line?: number;
  readonly lineR?: number;
  readonly colliders?: readonly (readonly [x: number, z: number, r: number])[];
  /** A bridge: length along x, width and height of its deck. */
  readonly deck?: { readonly L: number; readonly W: number; readonly H: number };
  /** Width of its cell in a showcase. */
  readonly show?: number;
}

export type ObjectTable = Readonly<Record<string, ObjectType>>;
