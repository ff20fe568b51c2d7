import { readSetting, writeSetting } from './store';

/** Whose party waits in the Vale on this device: its first hero tells. The run itself is only read there, for it is long. */

const WAITS = 'vd_ax_waits';

interface Named {
  readonly id: number;
  readonly name: string;
}

const markOf = (city: number, { id, name }: Named): string => `${city}:${id}:${name}`;

/** Nobody's, once the run has ended. */
export const markValeParty = (leader?: Named & { readonly city: 0 | 1 }): void =>
  writeSetting(WAITS, leader ? markOf(leader.city, leader) : '');

/** Whether it is led by one of these heroes; 0 for the home city, 1 for the New Realm. */
export function leadsValeParty(city: 0 | 1, heroes: readonly Named[] = []): boolean {
  const leader = readSetting(WAITS);
  return leader !== null && heroes.some((hero) => markOf(city, hero) === leader);
}
