import type { BufferGeometry, Material, Object3D } from 'three';

/** Figures of battles that nobody has drawn yet; while one is missing, a plainer one takes its place. */

export const colossusFigure = (_tier: number, _material: Material, _shadow: boolean): Object3D | null => null;
/** The guardian of a keep. */
export const guardianFigure = (_kind: string): Object3D | null => null;
export const keepModel = (_kind: string): BufferGeometry | null => null;
export const rigFigure = (_geometry: BufferGeometry, _size: number, _fly: number, _color: number): Object3D | null =>
  null;
