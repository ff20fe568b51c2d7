import type { City } from '../../core/types/city';
import type { CommandContext } from './order';

/** For a rule that holds in each of the lord's cities. */
export function bothCities({ root }: CommandContext, rule: (city: City) => void): null {
  rule(root);
  if (root.realm) rule(root.realm);
  return null;
}
