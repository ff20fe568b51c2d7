import { housingCap } from '../../../src/core/formulas/cityrules';
import { agreedPrice } from '../../../src/core/formulas/income';
import { wallLevel } from '../../../src/core/formulas/wall';
import { openPanels } from '../../../src/core/mural';
import { DAY_S } from '../../../src/core/spans';
import type { Fighter } from '../../../src/core/types/battle';
import type { City } from '../../../src/core/types/city';
import type { Hero } from '../../../src/core/types/hero';
import type { OfflineReport } from '../../../src/core/types/report';
import { fieldPower } from '../../../src/game/battles/resolve';
import { heroBattleSnapshot } from '../../../src/game/battles/snapshot';
import { teamEngines } from '../../../src/game/court/court';
import {
  defenders,
  isRichTarget,
  type RaidAid,
  type RaidOutlook,
  raidDefence,
  raidOutlook,
  raidSpoils,
  usualTroops,
} from '../../../src/game/defence/raiddefence';
import { assistAsk, chestPayer, chestPrice } from '../../../src/game/online/assist';
import { type GemFault, type GemItem, gemRefusal } from '../../../src/game/online/gems';
import { type MuralUnlocks, muralUnlocks } from '../../../src/game/online/muralunlocks';
import {
  type Absence,
  absenceOf,
  heroReadyFilter,
  isPvpTactic,
  onMission,
  type PvpTactic,
  pvpFighter,
  pvpTeamOf,
  strongestFirst,
} from '../../../src/game/online/pvp';
import { abyssBest, type CrewFault } from '../../../src/game/online/trips';
import { type EngineLevel, partyReturns, type RaidPart } from '../../../src/game/online/war';
import type { Loot } from '../../../src/game/orders/args';
import { timeWithoutLord } from '../../../src/game/step/away';
import { restBoosts } from '../../../src/game/step/passing';
import { heroSpec } from '../../../src/game/vale/spec';
import type { TitanHeroSpec } from '../../../src/game/vale/types';
import { creditAbsence } from '../../../src/net/ticks';
import { type BanditCourt, banditCourt, type StoredCourt, storedCourt } from '../court/stored';

/** What a war wants to know of stored cities. The rules' threads work it out, for cities may be large. */

export type Question =
  /** Those who would meet so many raiders. */
  | { readonly about: 'defence'; readonly part: RaidPart; readonly raiders: number }
  | {
      /** What a party of such strength would meet and take; `hour` is the factor of the hour in which it arrives. */
      readonly about: 'raid';
      readonly part: RaidPart;
      readonly attack: number;
      readonly hour: number;
      readonly aid: RaidAid;
      /** Seconds that the stored city lives through until then, while its lord is away. */
      readonly left: number;
      /** Squads of its own that are home by then, with what they bring. */
      readonly back: readonly { readonly trip: number; readonly loot: Loot }[];
    }
  | {
      readonly about: 'stock';
      /** As it was when the city was given that order. */
      readonly before?: number;
    }
  | { readonly about: 'garrison' }
  | {
      /**
       * Heroes of the New Realm as far as they can fight at a time, at any if it is null: those named, the arena team, or the
       * strongest, whatever their lord has on that list.
       */
      readonly about: 'fighters';
      readonly ids: readonly number[] | 'team' | 'best';
      readonly at: number | null;
      readonly most: number;
      /** For an outlook: who is out or lies dead at home may be there by then. */
      readonly early?: boolean;
      /** But for those who are on one of these marches: they come home too late. */
      readonly marched?: readonly number[];
    }
  | { readonly about: 'armour'; readonly hero: number }
  | { readonly about: 'look'; readonly look: string }
  | { readonly about: 'purse'; readonly w: 0 | 1 }
  | { readonly about: 'sold'; readonly w: 0 | 1; readonly sale: number }
  | {
      readonly about: 'purchase';
      readonly w: 0 | 1;
      readonly item: GemItem;
      readonly arg: number;
      readonly now: number;
    }
  | { readonly about: 'chest'; readonly minutes: number; readonly read?: number | undefined }
  | { readonly about: 'abyss'; readonly party: number; readonly floor: number }
  | { readonly about: 'build'; readonly w: 0 | 1; readonly plot: number }
  | { readonly about: 'help'; readonly w: 0 | 1; readonly plot: number; readonly request: number }
  | { readonly about: 'court'; readonly now: number }
  | { readonly about: 'bandits'; readonly now: number; readonly seed: number; readonly strength: number }
  | { readonly about: 'party'; readonly w: 0 | 1; readonly ids: readonly number[] }
  | {
      readonly about: 'champions';
      readonly ids: readonly number[] | null;
      readonly now: number;
      /** Those named were for this hour: they come from a mission, too. */
      readonly planned?: boolean;
    }
  | { readonly about: 'delvers'; readonly ids: readonly number[] }
  | { readonly about: 'mural'; readonly w: 0 | 1 };

interface Defence {
  /** Fighters in all, and the heroes, guards, helpers and towers among them. */
  readonly count: number;
  readonly heroes: number;
  readonly guards: number;
  readonly help: number;
  readonly towers: number;
  /** What heroes and guards are worth without all that their lord has done for the defence. */
  readonly power: number;
  readonly wall: number;
  /** Level of the highest tower. */
  readonly tower: number;
  readonly muster: boolean;
  readonly treasury: number;
  readonly top: readonly { readonly cls: string; readonly lv: number; readonly pow: number }[];
}

export interface StoredParty {
  readonly party: readonly Fighter[];
  /** The strongest hero of the city, for those who have joined it since it was stored. */
  readonly best: Fighter | null;
  /** Those that go along on raids from there. */
  readonly engines: readonly EngineLevel[];
}

export interface Answers {
  readonly defence: Defence;
  readonly raid: RaidOutlook & {
    readonly gold: number;
    /** The same against few defenders, and against many. */
    readonly span: readonly [few: number, many: number];
    readonly mul: number;
    readonly rich: boolean;
  };
  readonly party: StoredParty;
  readonly court: StoredCourt;
  readonly bandits: BanditCourt;
  /** How strong the city of the New Realm is, for the waves of the Black Raid Night. */
  readonly garrison: { readonly hp: number; readonly atk: number; readonly level: number };
  /** The city that can pay a gift to the alliance, the old one first; none when neither can. */
  readonly chest: { readonly w: 0 | 1 | null };
  /** The damage that a party can do there at its best, or why it can't go. */
  readonly abyss: number | CrewFault;
  /** What is being built on a plot, and the seconds left; a text when nobody can help with it. */
  readonly build: ReturnType<typeof assistAsk>;
  /** Seconds that a build for which help was asked takes from then on without its lord; 0 once it is over. */
  readonly help: number;
  /** All that raiders could find in it. */
  readonly stock: Loot;
  /** `out`: why others of those who were named can't. */
  readonly fighters: { readonly f: Fighter[]; readonly tac: PvpTactic; readonly out?: readonly Absence[] };
  /** Tier of a hero's Gladiator Armour; -1 for one who isn't there. */
  readonly armour: { readonly tier: number };
  readonly look: { readonly owned: boolean };
  /** What a buyer of heroes has: gold, and beds for them. */
  readonly purse: { readonly gold: number; readonly room: number };
  /** A hero as his city has let him go. */
  readonly sold: { readonly hero: Partial<Hero> | null };
  /** Why gems can't buy that, as a code. */
  readonly purchase: GemFault | 'fail' | '';
  /**
   * Heroes of the New Realm, those who are asked about or all: who can fight at that time, the strongest first, all who are
   * known with their level and name, and who carries a Sovereign Seal.
   */
  readonly champions: {
    readonly free: readonly Fighter[];
    readonly known: readonly (readonly [id: number, level: number])[];
    readonly names: readonly (readonly [id: number, name: string])[];
    readonly sealed: readonly number[];
  };
  /** Those of the New Realm who may enter a Hidden Passage. */
  readonly delvers: readonly TitanHeroSpec[];
  /** Panels of that city's wall that can be painted, and what the lord may paint them with. */
  readonly mural: { readonly panels: number; readonly unlocks: MuralUnlocks };
}

const TOP = 5;
const GARRISON = 10;

function defenceOf(city: City, part: RaidPart, raiders: number): Defence {
  const { list, home, help, watch, towers } = raidDefence(city, part, [], 0, defenders(city, raiders));
  const boostsBack = restBoosts(city, DAY_S);
  const power = usualTroops(city, part, raiders);
  boostsBack();
  return {
    count: list.length,
    heroes: home,
    guards: watch,
    help,
    towers,
    power,
    wall: city.wall?.lv ?? 0,
    tower: Math.max(0, ...city.plots.map(({ type, level }) => (type === 'tower' ? level : 0))),
    muster: (city.muster ?? 0) > city.time,
    treasury: Math.round(city.treasury),
    top: list
      .map((fighter) => ({ cls: fighter.cls, lv: fighter.level, pow: Math.round(fieldPower([fighter])) }))
      .sort((a, b) => b.pow - a.pow)
      .slice(0, TOP),
  };
}

function raidOn(
  city: City,
  { part, attack, hour, aid, left, back }: Extract<Question, { about: 'raid' }>,
  before: OfflineReport | null,
): Answers['raid'] {
  // Only this copy of it goes on.
  for (const { trip, loot } of back) partyReturns(city, city, trip, loot, 0, '', 'raid');
  if (!aid.awake) {
    creditAbsence(city, left, before);
    restBoosts(city, left);
  }
  const outlook = raidOutlook(city, part, aid);
  const [few, many] = outlook.power;
  const spoils = (defence: number) => raidSpoils(city, part, { attack, defence, hour });
  const { mul, loot } = spoils((few + many) / 2);
  // Whoever beats those whom the lord there calls to the wall robs more.
  const most = Math.max(many, outlook.call ?? 0);
  return {
    ...outlook,
    mul,
    rich: isRichTarget(city),
    gold: loot.gold,
    span: [spoils(few).loot.gold, spoils(most).loot.gold],
  };
}

function partyOf(root: City, w: 0 | 1, ids: readonly number[]): StoredParty {
  const city = w === 1 ? root.realm : root;
  const all = city ? city.heroes.map((hero) => heroBattleSnapshot(city, hero)) : [];
  const best = all.reduce<Fighter | null>(
    (top, one) => (top && top.atk / top.cd >= one.atk / one.cd ? top : one),
    null,
  );
  const court = w === 1 ? city?.kk : undefined;
  return {
    party: all.filter(({ heroId }) => heroId !== undefined && ids.includes(heroId)),
    best,
    engines: court ? teamEngines(court, Date.now()).map(({ k, lv }) => [k, lv] as const) : [],
  };
}

/** Health of the best ten heroes, or of those there are, and the damage that they deal in a second. */
function garrisonOf({ realm }: City): Answers['garrison'] {
  if (!realm) return { hp: 0, atk: 0, level: 0 };
  const heroes = realm.heroes
    .map((hero) => heroBattleSnapshot(realm, hero))
    .sort((a, b) => fieldPower([b]) - fieldPower([a]))
    .slice(0, GARRISON);
  const sum = (of: (fighter: Fighter) => number): number => heroes.reduce((all, fighter) => all + of(fighter), 0);
  return {
    hp: Math.round(sum(({ hp, max = hp }) => max)),
    atk: Math.round(sum(({ atk, cd }) => atk / cd)),
    level: Math.max(1, ...heroes.map(({ level }) => level)),
  };
}

function championsOf(
  { realm }: City,
  { ids, now, planned }: Extract<Question, { about: 'champions' }>,
): Answers['champions'] {
  if (!realm) return { free: [], known: [], names: [], sealed: [] };
  const wanted = realm.heroes.filter(({ id, state }) => state !== 'gone' && (!ids || ids.includes(id)));
  const called = (hero: Hero): boolean =>
    planned === true && ids !== null && onMission(hero) && (hero.hurt ?? 0) <= now;
  const free = wanted
    // Who lies dead at home rises within a minute, and comes. Not so who fell abroad.
    .filter((hero) => (called(hero) || heroReadyFilter(now)(hero)) && (hero.lock ?? 0) <= now)
    .map((hero) => ({ ...pvpFighter(realm, hero), heroId: hero.id }))
    .sort((a, b) => (b.atk / b.cd) * b.hp - (a.atk / a.cd) * a.hp);
  return {
    free,
    known: wanted.map(({ id, level }) => [id, level]),
    names: wanted.map(({ id, name }) => [id, name]),
    sealed: wanted.filter(({ hk }) => hk).map(({ id }) => id),
  };
}

function fightersOf(
  { realm }: City,
  { ids, at, most, early, marched }: Extract<Question, { about: 'fighters' }>,
): Answers['fighters'] {
  if (!realm) return { f: [], tac: 'charge' };
  const healed = ({ hurt = 0, dig, raid }: Hero): boolean =>
    Math.max(hurt, dig?.u ?? 0) <= (at ?? 0) && !(raid !== undefined && marched?.includes(raid));
  const named = typeof ids !== 'string';
  const atHome = heroReadyFilter(at ?? 0);
  const ready = (hero: Hero): boolean =>
    at === null || (early || (named && onMission(hero)) ? healed(hero) : atHome(hero));
  const rises = named || early;
  // Whom their lord has named may lie dead at this very moment: they rise within a minute, and come. Not so who fell abroad.
  const able = (hero: Hero): boolean =>
    hero.state !== 'gone' && (rises || hero.state !== 'dead') && (at === null || (hero.lock ?? 0) <= at) && ready(hero);
  const heroes = named
    ? [...new Set(ids)].flatMap((id) => realm.heroes.filter((hero) => hero.id === id && able(hero)))
    : ids === 'team'
      ? pvpTeamOf(realm, able, most)
      : strongestFirst(realm, realm.heroes.filter(able));
  const tac = realm.pvp?.tac;
  const f = heroes.slice(0, most).map((hero) => pvpFighter(realm, hero));
  const missed = named && at !== null ? ids.filter((id) => !heroes.some((hero) => hero.id === id)) : [];
  const out = missed.map((id) => {
    const hero = realm.heroes.find((one) => one.id === id);
    return absenceOf(hero, at ?? 0);
  });
  return { f, tac: isPvpTactic(tac) ? tac : 'charge', ...(out.length && { out }) };
}

/** `before`: of how long its lord has been away by now, as in `creditAbsence`. */
export function answerQuestion(
  city: City,
  question: Question,
  before: OfflineReport | null = null,
): Answers[keyof Answers] {
  if (question.about === 'garrison') return garrisonOf(city);
  if (question.about === 'defence') return defenceOf(city, question.part, question.raiders);
  if (question.about === 'raid') return raidOn(city, question, before);
  if (question.about === 'court') return storedCourt(city, question.now);
  if (question.about === 'bandits') return banditCourt(city, question);
  if (question.about === 'party') return partyOf(city, question.w, question.ids);
  if (question.about === 'fighters') return fightersOf(city, question);
  if (question.about === 'look') return { owned: city.cosm.own.includes(question.look) };
  if (question.about === 'armour') {
    const hero = city.realm?.heroes.find(({ id, state }) => id === question.hero && state !== 'gone');
    return { tier: hero ? (hero.glad ?? 0) : -1 };
  }
  if (question.about === 'purse') {
    const buyer = question.w === 1 ? city.realm : city;
    if (!buyer) return { gold: 0, room: 0 };
    const { treasury, heroes, inbox = [] } = buyer;
    return { gold: Math.max(0, treasury), room: housingCap(buyer) - heroes.length - inbox.length };
  }
  if (question.about === 'sold') return { hero: (question.w === 1 ? city.realm : city)?.xfo?.[question.sale] ?? null };
  if (question.about === 'purchase') {
    const { w, item, arg, now } = question;
    const buyer = w === 1 ? city.realm : city;
    return buyer ? gemRefusal(city, buyer, item, arg, now) : 'fail';
  }
  if (question.about === 'chest') {
    const w = chestPayer(city);
    const { treasury } = (w === 1 && city.realm) || city;
    const price = chestPrice(city, question.minutes);
    return { w: treasury >= (agreedPrice(price, question.read) ?? price) ? w : null };
  }
  if (question.about === 'champions') return championsOf(city, question);
  if (question.about === 'delvers') {
    // As with a squad: whoever lies dead at home sets out with the others.
    const able = ({ state }: Hero): boolean => state !== 'gone';
    return question.ids.flatMap((id) => heroSpec(city, 1, id, able) ?? []);
  }
  if (question.about === 'mural') {
    const painted = question.w === 1 ? city.realm : city;
    return { panels: painted ? openPanels(wallLevel(painted)) : 0, unlocks: muralUnlocks(city) };
  }
  if (question.about === 'abyss') return abyssBest(city, question.party, question.floor);
  if (question.about === 'build') {
    const builder = question.w === 1 ? city.realm : city;
    // The stored city is only looked at: what the request would mark in it is forgotten.
    return builder ? assistAsk(builder, question.plot, 0) : 'nobuild';
  }
  if (question.about === 'help') {
    const builder = question.w === 1 ? city.realm : city;
    const build = builder?.plots[question.plot]?.build;
    return builder && build?.a === question.request ? timeWithoutLord(city, build.end - builder.time) : 0;
  }
  return { gold: Math.max(0, city.treasury), goods: city.goods, mats: city.realm?.mats ?? {} };
}
