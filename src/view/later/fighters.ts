import type { BufferGeometry, Material, Mesh, Object3D } from 'three';
import type { Fighter3D } from '../types';

/** Figures of battles that nobody has drawn yet; while one is missing, a plainer one takes its place. */

export const colossusFigure = (_tier: number, _material: Material, _shadow: boolean): Object3D | null => null;
/** The guardian of a keep. */
export const guardianFigure = (_kind: string): Object3D | null => null;
export const keepModel = (_kind: string): BufferGeometry | null => null;
export const rigFigure = (_geometry: BufferGeometry, _size: number, _fly: number, _color: number): Object3D | null =>
  null;
/** A hero on his mech. */
export const mechFighter = (
  _cls: string,
  _tier: number,
  _hero: Mesh,
  _material: Material,
  _shadow: boolean,
): Fighter3D | null => null;
