import type { City } from '../../core/types/city';
import type { TitanHeroSpec } from '../../game/vale/types';

export type SkinOf = (spec: TitanHeroSpec) => string | undefined;

/** What a hero of the party wears in his city, unless he has become somebody else meanwhile. */
export function wornBy(root: City, { city, id, cls }: TitanHeroSpec): string | undefined {
  const hero = (city === 1 ? root.realm : root)?.heroes.find((one) => one.id === id);
  return hero?.cls === cls ? hero.skin || undefined : undefined;
}
