import type { BufferGeometry, Scene } from 'three';
import type { CourtFx, CourtKind, CourtState } from '../../game/court/siege/types';
import type { CourtCamera, GridPoint } from './camera';

/** What a battle, or the court's designer, and the 3D scene tell each other. */

/** Where each card lands, by the attacker's number. */
export type LandingPlan = ReadonlyMap<number, GridPoint>;

/** The line from an engine to the building that it aims at. */
export interface EngineAim {
  readonly x0: number;
  readonly z0: number;
  readonly b: number;
}

/** Where a unit is seen, which isn't quite where the siege has it: its point of the grid, its feet, and its height. */
export interface SeenUnit {
  readonly rx: number;
  readonly rz: number;
  readonly y: number;
  readonly top: number;
}

/** The scene as its owner uses it. Views, taps and screen points go to its `eye`. */
export interface CourtStage {
  readonly eye: CourtCamera;
  /** Draws one frame; `fx` is what the steps since the last one have shown. */
  frame(
    state: CourtState,
    dt: number,
    fx: readonly CourtFx[],
    sel: number,
    fighting: boolean,
    sexOf: (unit: number) => boolean,
  ): void;
  setPlan(state: CourtState, plan: LandingPlan): void;
  clearLabels(): void;
  /** An empty list takes the lines away. */
  setAims(state: CourtState, aims: readonly EngineAim[]): void;
  showStrip(on: boolean): void;
  /** Height of a structure's top. */
  topOf(id: number): number;
  seen(unit: number): SeenUnit | undefined;
  /** The stone has fallen: its gold springs out. */
  treasure(state: CourtState, crystal: boolean): void;
  dispose(): void;
}

/** What the designer's 3D view needs besides. */
export interface CourtModel extends CourtStage {
  /** Marks of the designer are hung in here. */
  readonly scene: Scene;
  /** The structure that is being dragged, -1 for none. */
  hidden: number;
  relayout(state: CourtState): void;
  ghostGeo(kind: CourtKind): { readonly geo: BufferGeometry; readonly size: number };
}

/** Attackers by their group; engines, which have none, are `ENGINE_COLOR`. */
export const GROUP_COLORS = [0x4aa3ff, 0x58d36b, 0xffd24a, 0xc77dff] as const;
export const ENGINE_COLOR = 0xd9a45a;
export const groupColor = (group: number): number =>
  (group < 0 ? undefined : GROUP_COLORS[group % GROUP_COLORS.length]) ?? ENGINE_COLOR;
