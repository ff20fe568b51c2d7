import { abilityAtk } from '../../core/formulas/heropower';
import { dist2 } from '../../core/math';
import { heroClass } from '../../core/tables/classes';
import {
  AURA_NO_PARTY_MUL,
  BARD_ATK_AURA,
  BARD_HASTE,
  PARTY_AURA_STEP,
  PRIEST_HEAL_MUL,
  SHAMAN_GUARD_AURA,
  SHAMAN_REGEN,
} from '../../core/tables/tuning';
import type { City, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { fullHealth } from '../hunt/odds';
import { pushEvent } from '../step/events';
import { huntersIn, monsterById } from '../step/fieldlists';
import { heroById, stepCache } from '../step/stepcache';

/** What bards, shamans, priests and medics do for those who fight beside them. */

/** Neutral values mean that nobody gives that effect. */
export interface Aura {
  atk: number;
  /** Share of a blow that gets through. */
  dr: number;
  haste: number;
  /** Share of full health won back each second. */
  rg: number;
  bard: Hero | null;
  sham: Hero | null;
  /** The step for which it holds. */
  stamp: number;
}

// Parties of the step

interface PartyLookup {
  readonly byId: Map<number, Party>;
  readonly leaders: Map<number, Hero | undefined>;
}

const noLookup = (): PartyLookup => ({ byId: new Map(), leaders: new Map() });
const lookups = new WeakMap<City, PartyLookup>();
let lookup = noLookup();
const NO_PARTIES: readonly Party[] = [];

function isCurrent({ byId }: PartyLookup, parties: readonly Party[]): boolean {
  if (byId.size !== parties.length) return false;
  for (const party of parties) if (byId.get(party.id) !== party) return false;
  return true;
}

/** The first member who hunts where the trip goes. */
function leaderAfield({ ids, z }: Party): Hero | undefined {
  if (z === undefined) return undefined;
  for (const id of ids) {
    const hero = heroById.get(id);
    if (hero?.state === 'hunting' && hero.zone === z) return hero;
  }
  return undefined;
}

/** Notes every party by its id, and who leads it in the field. Parties seldom change, so the lists are kept. */
export function partyPass(city: City): void {
  const known = lookups.get(city);
  lookup = known ?? noLookup();
  if (!known) lookups.set(city, lookup);
  const { byId, leaders } = lookup;
  const parties = city.parties ?? NO_PARTIES;
  if (!isCurrent(lookup, parties)) {
    byId.clear();
    leaders.clear();
    for (const party of parties) byId.set(party.id, party);
  }
  for (const party of parties) leaders.set(party.id, leaderAfield(party));
}

export function partyOf(hero: Hero): Party | undefined {
  return hero.party === undefined ? undefined : lookup.byId.get(hero.party);
}

/** His party, when its trip goes to the zone he is in. */
export function fieldParty(hero: Hero): Party | undefined {
  const party = partyOf(hero);
  return party && hero.zone >= 0 && party.z === hero.zone ? party : undefined;
}

/** The first member who hunts where the party's trip goes. */
export const fieldLeader = (party: Party): Hero | undefined => lookup.leaders.get(party.id);

export const rememberParty = (party: Party): void => {
  lookup.byId.set(party.id, party);
};
export const forgetParty = (party: Party): void => {
  lookup.byId.delete(party.id);
  lookup.leaders.delete(party.id);
};

// Auras

const partyAuras = new Map<number, Aura>();
const zoneAuras = new Map<number, Aura>();

function freshAura(auras: Map<number, Aura>, key: number): Aura {
  let aura = auras.get(key);
  if (aura?.stamp === stepCache.stamp) return aura;
  if (!aura) {
    aura = { atk: 1, dr: 1, haste: 1, rg: 0, bard: null, sham: null, stamp: 0 };
    auras.set(key, aura);
  }
  aura.atk = 1;
  aura.dr = 1;
  aura.haste = 1;
  aura.rg = 0;
  aura.bard = null;
  aura.sham = null;
  aura.stamp = stepCache.stamp;
  return aura;
}

/** What the songs of the hearth add to every support hero's effects. */
export const auraFactor = (city: City): number => 1 + PARTY_AURA_STEP * (city.ocak?.au ?? 0);

export function applyAuras(city: City): void {
  if (partyAuras.size > 200) partyAuras.clear();
  const songs = auraFactor(city);
  for (const hero of city.heroes) {
    if (hero.state !== 'hunting' || hero.zone < 0) continue;
    const role = heroClass(hero)?.role;
    if (role !== 'buff' && role !== 'ward') continue;
    const party = fieldParty(hero);
    const aura = party ? freshAura(partyAuras, party.id) : freshAura(zoneAuras, hero.zone);
    const strength = songs * (party ? 1 : AURA_NO_PARTY_MUL);
    const master = (hero.rank ?? 0) >= 2;
    if (role === 'buff') {
      const atk = 1 + BARD_ATK_AURA[master ? 1 : 0] * strength;
      if (atk > aura.atk) {
        aura.atk = atk;
        aura.bard = hero;
      }
      if (master) aura.haste = Math.max(aura.haste, 1 + (BARD_HASTE - 1) * strength);
    } else {
      const dr = 1 - (1 - SHAMAN_GUARD_AURA[master ? 1 : 0]) * strength;
      if (dr < aura.dr) {
        aura.dr = dr;
        aura.sham = hero;
      }
      aura.rg = Math.max(aura.rg, SHAMAN_REGEN * strength);
    }
  }
}

/** The aura a hunting hero stands under: his party's on its trip, else his zone's. */
export function auraOf(hero: Hero): Aura | undefined {
  if (stepCache.supporters === 0 || hero.zone < 0) return undefined;
  const party = fieldParty(hero);
  const aura = party ? partyAuras.get(party.id) : zoneAuras.get(hero.zone);
  return aura?.stamp === stepCache.stamp ? aura : undefined;
}

export const partyAura = (party: Party): Aura | undefined => {
  const aura = partyAuras.get(party.id);
  return aura?.stamp === stepCache.stamp ? aura : undefined;
};

// Heals

const HEAL_REACH2 = 9 * 9;
const PRIEST_HEALS_BELOW = 0.98;
const MEDIC_HEALS_BELOW = 0.7;
/** A medic fights first: his heals are weaker than a priest's. */
const MEDIC_HEAL_SHARE = 0.6;
const HEAL_COLOR = 0xfff0a0;
/** Heals below this share of full health aren't worth a number on the screen. */
export const SHOWN_HEAL = 0.02;

/** Counts as the helper's own damage, when the helped hero fights a boss that pays by damage. */
export function creditHelp(helper: Hero, helped: Hero, amount: number): void {
  if (helped.target < 0) return;
  const boss = monsterById.get(helped.target);
  if (boss?.boss && boss.dmgBy) boss.dmgBy[helper.id] = (boss.dmgBy[helper.id] ?? 0) + amount;
}

/** The companion in reach who needs it most, by the share of health he has left. */
function mostHurt(city: City, healer: Hero, party: Party | undefined, medic: boolean): Hero | null {
  let worst: Hero | null = null;
  let least = medic ? MEDIC_HEALS_BELOW : PRIEST_HEALS_BELOW;
  const near = huntersIn(city, healer.zone);
  for (const hero of near) {
    if (hero.state !== 'hunting' || hero.zone !== healer.zone || hero.hp <= 0) continue;
    if (party && hero.party !== party.id) continue;
    if (medic && hero === healer) continue;
    if (dist2(hero.x, hero.z, healer.x, healer.z) > HEAL_REACH2) continue;
    const share = hero.hp / fullHealth(city, hero);
    if (share < least) {
      least = share;
      worst = hero;
    }
  }
  return worst;
}

/** One heal by a priest, or by a medic between two shots. */
export function supportHeal(city: City, healer: Hero, medic: boolean): void {
  const party = fieldParty(healer);
  const hurt = mostHurt(city, healer, party, medic);
  if (!hurt) return;
  const max = fullHealth(city, hurt);
  const skill = medic ? MEDIC_HEAL_SHARE * AURA_NO_PARTY_MUL : (party ? 1 : AURA_NO_PARTY_MUL) * auraFactor(city);
  const amount = Math.min(max - hurt.hp, PRIEST_HEAL_MUL * abilityAtk(city, healer) * skill);
  if (amount <= 0) return;
  hurt.hp += amount;
  if (hurt !== healer) {
    pushEvent({
      t: 'atk',
      kind: 'heal',
      by: healer.id,
      x: healer.x,
      z: healer.z,
      y: 1.1,
      tx: hurt.x,
      tz: hurt.z,
      color: HEAL_COLOR,
    });
  }
  if (amount > SHOWN_HEAL * max) pushEvent({ t: 'heal', x: hurt.x, z: hurt.z, amount: Math.round(amount) });
  creditHelp(healer, hurt, amount);
}
