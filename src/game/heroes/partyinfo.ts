import { said, spoken, type Words } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { PARTY_MUSTER_WAIT, type PARTY_UPGRADES, partySizeBase } from '../../core/tables/tuning';
import type { City, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';

/** What a party is, and what the Fellowship Hearth adds to it. */

export const TANK_CLASSES: readonly string[] = ['tank', 'golem', 'warrior'];

export const isTankClass = (hero: Pick<Hero, 'cls'>): boolean => TANK_CLASSES.includes(hero.cls);

export const hearthUpgrade = (city: City, key: keyof typeof PARTY_UPGRADES): number => city.ocak?.[key] ?? 0;

export const partyMaxSize = (city: City): number =>
  partySizeBase(buildingLevel(city, 'lodge')) + hearthUpgrade(city, 'sz');

/**
 * Whether his party holds him: it belongs to his lord, or goes to a dungeon or the Abyss. Heroes form all others by themselves to
 * hunt together, and whoever isn't out with his does as he likes.
 */
export function heldByParty(city: City, hero: Hero): boolean {
  const party = hero.party === undefined ? undefined : city.parties?.find(({ id }) => id === hero.party);
  return Boolean(party?.lord) || [party?.dw, party?.dg, party?.ab].some((trip) => trip !== undefined);
}

/** Seconds that a gathered party waits for those still on their way. */
export const partyRallyWait = (city: City): number =>
  PARTY_MUSTER_WAIT[Math.min(2, hearthUpgrade(city, 'ra'))] ?? PARTY_MUSTER_WAIT[2];

export function partyCalled({ name }: Pick<Party, 'name'>): Words {
  const a = said(`party.adj.${Math.floor(name / 100) % 12}`);
  return said('party.nameFmt', { a, b: said(`party.noun.${(name % 100) % 12}`) });
}
export const partyName = (party: Pick<Party, 'name'>) => spoken(partyCalled(party));
