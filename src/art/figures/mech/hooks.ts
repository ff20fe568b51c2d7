import type { Group, Material, Mesh, Scene } from 'three';
import type { EffectsEngine } from '../../combat/engine';
import type { CueName } from '../../sound/cues';

/** What mechs need of the view that they walk in. */

/** Who sits on a mech: a hero or the visiting traveller. */
export interface MechRider {
  group: Group;
  body: Mesh;
  weapon: Group;
  x: number;
  z: number;
  face: number;
  kx?: number;
  kz?: number;
}

/** What mechs ask of the city. */
export interface MechHooks {
  readonly scene: Scene;
  readonly fx: EffectsEngine;
  readonly mat: Material;
  readonly glow: Material;
  inView(x: number, y: number, z: number, radius: number): boolean;
  /** Near enough for small things to be worth their while. */
  near(x: number, z: number): boolean;
  sfx(cue: CueName): void;
  shake(amount: number): void;
  low(): boolean;
  shadow(): boolean;
}
