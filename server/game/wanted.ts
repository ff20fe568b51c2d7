import { due } from '../../src/game/orders/known';
import type { Play } from './play';

/** When heroes of the New Realm are needed: each city knows its own hours, and keeps them at home. */

interface Named {
  readonly at: number;
  readonly heroes: readonly number[];
}

/** By hero, the first hour for which his lord has named him. */
function firstHours(all: readonly Named[]): Record<number, number> {
  const hours: Record<number, number> = {};
  for (const { at, heroes } of all) for (const hero of heroes) hours[hero] = Math.min(at, hours[hero] ?? at);
  return hours;
}

/** `night`: when the next Black Raid Night comes for a lord; `named`: whom he has named for what. */
export function tellWanted(
  { standing }: Pick<Play, 'standing'>,
  night: (account: number) => number,
  ...named: readonly ((account: number) => readonly Named[])[]
): void {
  standing.push(({ id, realm }) => {
    if (!realm) return [];
    return [due(1, '_due', { night: night(id), due: firstHours(named.flatMap((of) => of(id))) })];
  });
}
