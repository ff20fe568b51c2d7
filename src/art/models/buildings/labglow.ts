import type { BufferGeometry } from 'three';
import { joinParts } from '../kit';
import { mechworksGeometry } from './mechworks';
import { researchGeometry } from './research';

/** What shines by itself on the buildings with machinery; the caller owns the geometry. */
export function labGlowGeometry(kind: string, level: number): BufferGeometry | null {
  if (kind === 'research') return joinParts(researchGeometry(level, true));
  return kind === 'mechworks' ? joinParts(mechworksGeometry(level, true)) : null;
}
