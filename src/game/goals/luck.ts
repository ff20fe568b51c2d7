import { nameSeed } from '../../core/rand';
import type { City } from '../../core/types/city';

/**
 * What a lord is shown at once must stay, however often the order is lived again: after a tunnel the server's city carries it
 * out anew, and its chance stands elsewhere by then. So such a draw belongs to the lord, his day and the turn's name.
 */

/** Seeds of two turns have nothing in common, however alike their names are. */
function seedOf(name: string): number {
  const seed = nameSeed(name);
  return Math.imul(seed ^ (seed >>> 15), 0x2c1b3c6d) ^ (seed >>> 12);
}

/** The chance of one turn; it is drawn from as that of a city is. */
export function luckOf({ site, daily }: Pick<City, 'site' | 'daily'>, turn: string): Pick<City, 'rng'> {
  return { rng: seedOf(`${site?.x}:${site?.y} ${daily?.day} ${turn}`) };
}
