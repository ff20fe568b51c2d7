import { AdditiveBlending, MeshBasicMaterial, type MeshBasicMaterialParameters, type Object3D } from 'three';
import { STAIR_ENDS, STEP_H } from '../../art/models/buildings/portalframe';
import { smoothstep } from '../../core/math';

/** What the lights, arcs and sparks of the portal have in common. */

export const glowMaterial = (options: MeshBasicMaterialParameters = {}): MeshBasicMaterial =>
  new MeshBasicMaterial({
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    toneMapped: false,
    fog: false,
    ...options,
  });

/** Taps go through it. */
export function noPick<T extends Object3D>(thing: T): T {
  thing.raycast = () => {};
  return thing;
}

/** The floor under a walker: full behind the stairs, a step less past the end of each. */
export const portalFloorY = (x: number): number =>
  STAIR_ENDS.reduce((high, end) => high + STEP_H * (1 - smoothstep(end - 0.12, end + 0.12, x)), 0);

export const between = (from: number, to: number): number => from + (to - from) * Math.random();
export const either = (): 1 | -1 => (Math.random() < 0.5 ? 1 : -1);
