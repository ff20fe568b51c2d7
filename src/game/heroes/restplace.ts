import type { City } from '../../core/types/city';

/** Where heroes sleep. */
export type RestPlace = 'square' | 'home' | 'hearth' | 'commons' | 'inn';

export function restPlace(city: City, plot: number): RestPlace {
  const kind = city.plots[plot]?.type;
  if (!kind) return 'square';
  return kind === 'home' || kind === 'hearth' || kind === 'commons' ? kind : 'inn';
}
