import type { BufferGeometry } from 'three';
import { joinParts } from '../kit';
import { researchGeometry } from './research';

/** What shines by itself on the buildings with machinery; the caller owns the geometry. */
export const labGlowGeometry = (kind: string, level: number): BufferGeometry | null =>
  kind === 'research' ? joinParts(researchGeometry(level, true)) : null;
