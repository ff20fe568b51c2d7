import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { PARTY_UPGRADES } from '../../core/tables/tuning';
import type { City, Party } from '../../core/types/city';
import type { Refusal } from '../orders/order';
import { canJoinParty, disbandParty, goSolo, leaveParty, newParty, PARTY_LEAST } from './parties';
import { hearthUpgrade, partyCalled, partyMaxSize } from './partyinfo';

/** What the lord does at the Fellowship Hearth: parties of his own choice, and upgrades paid with medals. */

export type HearthUpgrade = keyof typeof PARTY_UPGRADES;

export function addMedals(city: City, n: number): void {
  city.ocak ??= { n: 0, got: 0 };
  city.ocak.n += n;
  city.ocak.got += n;
}

const hasHearth = (city: City): boolean => buildingLevel(city, 'lodge') > 0;
const partyOf = (city: City, id: number): Party | undefined => city.parties?.find((party) => party.id === id);
const isUpgrade = (key: string): key is HearthUpgrade => Object.hasOwn(PARTY_UPGRADES, key);

export function makeParty(city: City, heroes: readonly number[]): Refusal {
  if (!hasHearth(city)) return t('party.err.noLodge');
  const ids = [...new Set(heroes)];
  if (ids.length < PARTY_LEAST) return t('party.err.few', { n: PARTY_LEAST });
  const most = partyMaxSize(city);
  if (ids.length > most) return t('party.err.many', { n: most });
  const ready = ids.every((id) => city.heroes.some((hero) => hero.id === id && canJoinParty(hero)));
  if (!ready) return t('party.err.hero');
  const party = newParty(city, ids, true);
  pushLog(city, line('party.log.made', { name: partyCalled(party), n: ids.length }), 'hero');
}

export function upgradeHearth(city: City, key: string): Refusal {
  if (!hasHearth(city)) return t('party.err.noLodge');
  if (!isUpgrade(key)) return t('party.err.none');
  const level = hearthUpgrade(city, key);
  const cost = PARTY_UPGRADES[key].costs[level];
  if (cost === undefined) return t('party.err.maxed');
  if (!city.ocak || city.ocak.n < cost) return t('party.err.nisan', { n: cost });
  city.ocak.n -= cost;
  city.ocak[key] = level + 1;
  pushLog(city, line('party.log.up', { name: said(`party.up.${key}`), lv: level + 1 }), 'good');
}

export function dropParty(city: City, id: number): Refusal {
  const party = partyOf(city, id);
  if (!party) return t('party.err.none');
  for (const hero of city.heroes) if (hero.party === id) goSolo(city, hero);
  disbandParty(city, party, true);
}

export function leadParty(city: City, id: number, hero: number): Refusal {
  const party = partyOf(city, id);
  if (!party) return t('party.err.none');
  if (!party.ids.includes(hero)) return t('party.err.hero');
  party.ids = [hero, ...party.ids.filter((other) => other !== hero)];
}

export function kickFromParty(city: City, id: number, hero: number): Refusal {
  const member = city.heroes.find((other) => other.id === hero);
  if (!member || !partyOf(city, id)?.ids.includes(hero)) return t('party.err.hero');
  leaveParty(city, member);
  goSolo(city, member);
}
