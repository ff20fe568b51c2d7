import { hillDayWindow } from '../../core/calendar';
import { TITLE_BONUS } from '../../core/formulas/citymods';
import { heroScore } from '../../core/formulas/heropower';
import { payRead, priceIncome, prizeMinute, roundPrice, steadyTax } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { clamp, percent } from '../../core/math';
import { said, type Words, words } from '../../core/said';
import { DAY_MS, HOUR_MS, MINUTE_MS, WEEK_MS } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { presentHero } from '../../core/state/hero';
import { heroNote, type Line, line, pushLog } from '../../core/state/log';
import { KEEP_SEAL_BONUS, keepCalled } from '../../core/tables/keep';
import type { Fighter } from '../../core/types/battle';
import type { City, LogKind, PvpRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroBattleSnapshot } from '../battles/snapshot';
import { heroAvailable } from '../heroes/roster';
import type { PvpResult } from '../orders/args';
import { serverTime } from '../step/clock';
import { bookIncome } from '../town/purse';
import { namesOf, wound } from './march';

/** Fights between the lords of the New Realm. The server decides them; here stand the city's team and what it brings home. */

// Tables

export const PVP_TACTICS = ['charge', 'wall', 'flank'] as const;
export type PvpTactic = (typeof PVP_TACTICS)[number];
export const isPvpTactic = (value: unknown): value is PvpTactic => PVP_TACTICS.some((tactic) => tactic === value);
export const PVP_TACTIC_ICONS: Readonly<Record<PvpTactic, string>> = { charge: '🐎', wall: '🧱', flank: '🗡️' };

export const PVP_LEAGUES = [
  { id: 'bronze', icon: '🥉', color: '#d59a6a', min: 0, fame: 10, honor: 40 },
  { id: 'silver', icon: '🥈', color: '#c2ccd6', min: 1100, fame: 20, honor: 80 },
  { id: 'gold', icon: '🥇', color: '#ffcf4a', min: 1250, fame: 35, honor: 140 },
  { id: 'diamond', icon: '💎', color: '#7fdcff', min: 1450, fame: 60, honor: 220 },
  { id: 'legend', icon: '👑', color: '#d79bff', min: 1700, fame: 100, honor: 350 },
] as const;
/** The share of lords that stands below each league. */
export const LEAGUE_BELOW = [0, 0.4, 0.7, 0.9, 0.98] as const;
export const ARENA_WIN = { fame: 10, honor: 15 } as const;
/** Heroes of an arena team, and fights of a day. */
export const ARENA_TEAM = 10;
/** Whoever begins has it, and at a season's end all ratings move back towards it. */
export const START_RATING = 1000;
export const ARENA_TICKETS = 5;
/** How long whoever fell for the attacker stays wounded. */
export const ARENA_WOUND_MS = 1_800_000;
/** Tickets that honour buys in a day. */
export const TICKETS_BOUGHT = 5;
/** Heroes that an alliance may send into a battle, and one lord of them. */
export const FIELD_SIDE = 50;
export const FIELD_OWN = 5;
/** With fewer heroes there is no battle. */
export const FIELD_LEAST = 3;
/** What a battle between alliances brings to each lord who was there: minutes of income, fame and honour. */
export const FIELD_PRIZES = { won: { mins: 60, fame: 20, honor: 40 }, lost: { mins: 20, fame: 5, honor: 10 } } as const;
interface FieldPrize {
  readonly mins: number;
  readonly fame: number;
  readonly honor: number;
}
/** What victory in a declared battle still brings once the others of that day have `paid`. */
export function victoryPrize(paid?: 'won' | 'lost'): FieldPrize {
  const { won } = FIELD_PRIZES;
  const had = paid && FIELD_PRIZES[paid];
  return had ? { mins: won.mins - had.mins, fame: won.fame - had.fame, honor: won.honor - had.honor } : won;
}
/** What a battle brings whoever was there; of what the day's declared ones have `paid` nothing comes twice. */
export const prizeOf = (won: boolean, paid?: 'won' | 'lost'): FieldPrize =>
  won ? victoryPrize(paid) : paid ? { mins: 0, fame: 0, honor: 0 } : FIELD_PRIZES.lost;
/** For so long whoever falls in one can't fight. */
export const FIELD_WOUND_MS = HOUR_MS;
/** Before a battle between alliances begins. */
export const SIGN_UP_ENDS_MS = 10 * MINUTE_MS;

/** A hero's titles are bits of one number, in this order. */
export const PVP_TITLES = (['glad', 'hero', 'champ', 'conq', 'breaker', 'warden', 'siege'] as const).map((id) => ({
  id,
  name: t(`pvp.title.${id}`),
}));
export type PvpTitle = (typeof PVP_TITLES)[number]['id'];
export const PVP_TITLE_BITS: readonly number[] = PVP_TITLES.map((_, i) => 1 << i);
export const PVP_TITLE_ICONS: Readonly<Record<PvpTitle, string>> = {
  glad: '⚔️',
  hero: '🎖️',
  champ: '🏆',
  conq: '👑',
  breaker: '🔨',
  warden: '🏯',
  siege: '🪨',
};
/** The title shown beside a hero's name: the last that he has. */
export function bestPvpTitle(bits = 0): PvpTitle | null {
  let best: PvpTitle | null = null;
  PVP_TITLES.forEach(({ id }, i) => {
    if (bits & (1 << i)) best = id;
  });
  return best;
}

export const BANNER_COLORS = ['', '#d04a3a', '#3a78c8', '#3a9a54', '#e0b23a', '#8a4ac0', '#e07a2a'] as const;

/** Banner Hills on the world map; the first carries the throne. */
export const HILLS = [
  { id: 0, x: 533.5, y: 540, tier: 2 },
  { id: 1, x: 706.7, y: 336, tier: 1 },
  { id: 2, x: 304.8, y: 696, tier: 1 },
  { id: 3, x: 699.7, y: 636, tier: 1 },
  { id: 4, x: 325.6, y: 348, tier: 1 },
] as const;
/** The most that held hills add to an alliance's income. */
export const HILLS_BONUS_MAX = 0.3;
export const hillBonus = (tier: number): number => (tier === 2 ? 0.2 : 0.1);
/** For so long it is its winner's, and for the first part of that nobody else can want it. */
export const HILL_HELD_MS = WEEK_MS;
export const HILL_SAFE_MS = DAY_MS;
/** Gold that one more hill of this tier adds to a city's taxes in an hour. */
export function hillGold(realm: City, tier: number): number {
  const had = realm.pvp?.hill ?? 0;
  return shareGold(realm, Math.min(HILLS_BONUS_MAX, had + hillBonus(tier)) - had);
}
/** With one more of this tier they would add more than all of them may. */
export const pastMost = ({ pvp }: City, tier: number): boolean =>
  percent((pvp?.hill ?? 0) + hillBonus(tier)) > percent(HILLS_BONUS_MAX);
/** What it would lose with one that its alliance holds beside `others`: of its taxes and XP, and in gold an hour. */
export function heldGain(realm: City, others: readonly { readonly tier: number }[]): { share: number; gold: number } {
  const had = realm.pvp?.hill ?? 0;
  const rest = others.reduce((sum, { tier }) => sum + hillBonus(tier), 0);
  const share = Math.max(0, had - rest);
  return { share, gold: shareGold(realm, share) };
}
/** Its taxes of an hour, as a round sum. */
export const hourTax = (realm: City): number => shareGold(realm, 1 + (realm.pvp?.hill ?? 0));
const shareGold = (realm: City, share: number): number => Number((60 * steadyTax(realm) * share).toPrecision(2));
export const hillGuard = (tier: number): { n: number } => ({ n: tier === 2 ? 30 : 20 });
const GUARD_SHARE = { plain: 0.9, throne: 1.05, hillDay: 0.5 } as const;
/** How strong the guards of a hill are beside the best heroes of those who attack them at that time. */
export function guardShare(hill: number, at: number): number {
  const share = HILLS.some(({ id, tier }) => id === hill && tier === 2) ? GUARD_SHARE.throne : GUARD_SHARE.plain;
  return share * (at >= hillDayWindow(at).from ? GUARD_SHARE.hillDay : 1);
}

/** When a hill that is `safe` until then stands open in between: in the hour of Hill Day; 0 if none comes before its end. */
export function opensBefore(safe: number, now: number): number {
  const { from } = hillDayWindow(now);
  return from > now && from < safe ? from : 0;
}

/** When a hill can be taken back that was lost by `end`, in a battle which began `at`; 0 in the hour of Hill Day, when nothing protects it. */
export function hillRegain(at: number, end: number): number {
  const safe = end + HILL_SAFE_MS;
  return hillDayWindow(at).open || hillDayWindow(end).open ? 0 : opensBefore(safe, end) || safe;
}

/** After a battle for a hill whoever holds it prepares for the next one: as long as wounds last. */
export const HILL_REST_MS = HOUR_MS;

/**
 * When a battle for a hill begins that is wanted for a time: on the full minute, so that those who want it at the same one know that
 * they meet. Nobody takes it just before Hill Day, to be at rest then.
 */
export function hillBattleAt(at: number): number {
  const { from } = hillDayWindow(at);
  return from > at && from - at < HILL_REST_MS ? from : MINUTE_MS * Math.ceil(at / MINUTE_MS);
}

/**
 * Why an alliance can't declare war on a hill, as a code. Whoever else wants the hill shuts out nobody: those of the same hour
 * meet each other first. `awaits`: it has declared war there already; `at`: when the battle would be.
 */
export function hillRefusal(
  own: number,
  { holder, safe, awaits }: { readonly holder: number; readonly safe: number; readonly awaits: boolean },
  now: number,
  at: number,
): 'target' | 'pending' | 'safe' | '' {
  if (holder === own) return 'target';
  if (awaits) return 'pending';
  // No hill is protected in the hour of Hill Day, nor from a war that is fought then.
  return safe > now && !hillDayWindow(now).open && !hillDayWindow(at).open ? 'safe' : '';
}

/** What a Gladiator Armour adds to health and attack with each tier, and what the next one costs in honour. */
export const GLAD_STEP = 0.04;
export const GLAD_MAX = 5;
export const gladCost = (tier: number): number => 60 * (tier + 1);
export const PVP_SHOP = [
  { id: 'ticket', icon: '🎟️', cost: 20 },
  { id: 'salve', icon: '🧴', cost: 40 },
  { id: 'drum', icon: '🥁', cost: 50 },
  { id: 'glad', icon: '🛡️', cost: gladCost(0) },
  { id: 'banner', icon: '🚩', cost: 100 },
] as const;

/** Minutes of income that a declaration of war costs, and its least price; then the shortest time to prepare. */
export const DECLARE_COST = { mins: 120, min: 12_000 } as const;
export const DECLARE_MIN_PREP_MS = 14_400_000;
export const DECLARE_MAX_PREP_MS = DAY_MS;
/** The price of things that cost minutes of income. */
export const declareCost = (city: City, minutes: number, least: number): number =>
  Math.max(least, roundPrice(minutes * priceIncome(city)));

/** How long a title lasts, how long it rests, and until the same lord may be the Jester again. */
export const TITLE_MS = 2 * HOUR_MS;
export const TITLE_REST_MS = HOUR_MS;
export const JEST_MS = DAY_MS;
/** How long before Hill Day a war for a hill can be declared. */
export const HILL_DAY_CALL = { from: DAY_MS, to: 12 * HOUR_MS } as const;

export const THRONE_TITLES = ['builder', 'hunter', 'trader', 'jester'] as const;
export type ThroneTitle = (typeof THRONE_TITLES)[number];
export const isThroneTitle = (value: unknown): value is ThroneTitle => THRONE_TITLES.some((title) => title === value);
export const TITLE_ICONS: Readonly<Record<ThroneTitle, string>> = {
  builder: '🏗️',
  hunter: '🏹',
  trader: '💰',
  jester: '🤡',
};

// The team

export const GLADIATOR_WINS = 10;
export const pvpOf = (city: City): PvpRecord => (city.pvp ??= { team: [], tac: 'charge' });
const notInRealm = (city: City): string | null => (isRealm(city) ? null : t('pvp.err.realm'));
const heroesOf = (city: City, ids: readonly number[]): Hero[] =>
  [...new Set(ids)].map((id) => presentHero(city, id)).filter((hero) => hero !== undefined);

/** Free to fight this moment. */
const pvpReady = heroAvailable;

/** Who could fight at a time to come: wounds heal until then, but diggers and travellers stay where they are. */
export const heroReadyFilter =
  (time: number) =>
  ({ state, raid, dig, hurt }: Hero): boolean =>
    state !== 'gone' && state !== 'away' && raid === undefined && !dig && (hurt ?? 0) <= time;

/** A party on the road. */
interface Road {
  readonly kind: string;
  readonly state: string;
  readonly depart: number;
  readonly arrive: number;
  readonly back?: number;
  readonly home?: number;
}

/** When a party is home again; never, as far as anybody knows, if it stays out until it is called back, or until others have come. */
export function roadHome({ kind, state, depart, arrive, back, home }: Road): number {
  // A caravan's robbers, and whoever an older server tells of, come home as they have gone.
  if (state === 'out' && kind !== 'help' && kind !== 'esc') return home ?? 2 * arrive - depart;
  return back ?? Number.POSITIVE_INFINITY;
}

/** Whoever may come home at any time is missed only so shortly before a battle. */
const OPEN_END_MS = HOUR_MS;
/** Whoever is home at that time comes too late for a battle. */
export const homeLate = (home: number, at: number, now: number): boolean =>
  Number.isFinite(home) ? home > at : at - now < OPEN_END_MS;

/** Why somebody who has been named for a battle won't be there: wounds, a fall abroad, a way that is too long. */
export type Absence = 'hurt' | 'dead' | 'away' | 'gone';
export function absenceOf(hero: Pick<Hero, 'state' | 'hurt' | 'lock'> | undefined, at: number): Absence {
  const { state = 'gone', hurt = 0, lock = 0 } = hero ?? {};
  if (state === 'gone') return 'gone';
  if (Math.max(hurt, lock) <= at) return 'away';
  return hurt > lock ? 'hurt' : 'dead';
}

/** On a mission, for which heroes set out by themselves: whoever has been named for a battle comes all the same. */
export const onMission = ({ mis = -1, raid, dig }: Hero): boolean => mis >= 0 && raid === undefined && !dig;

export function setPvpTeam(city: City, ids: readonly number[]): string | null {
  const error = notInRealm(city);
  if (error) return error;
  const team = heroesOf(city, ids).slice(0, ARENA_TEAM);
  pvpOf(city).team = team.map(({ id }) => id);
  return null;
}

export function setPvpTactic(city: City, tactic: PvpTactic): string | null {
  const error = notInRealm(city);
  if (error) return error;
  pvpOf(city).tac = tactic;
  return null;
}

export const strongestFirst = (city: City, heroes: readonly Hero[]): Hero[] =>
  heroes
    .map((hero) => ({ hero, score: heroScore(city, hero) }))
    .sort((a, b) => b.score - a.score || a.hero.id - b.hero.id)
    .map(({ hero }) => hero);

/** Those on the lord's list come first, then the strongest. */
export function pvpTeamOf(city: City, filter: (hero: Hero) => boolean = pvpReady, n = ARENA_TEAM): Hero[] {
  const ready = city.heroes.filter(filter);
  const listed = (city.pvp?.team ?? []).flatMap((id) => ready.filter((hero) => hero.id === id));
  const rest = ready.filter((hero) => !listed.includes(hero));
  return [...listed, ...strongestFirst(city, rest)].slice(0, n);
}

export function pvpFighter(city: City, hero: Hero): Fighter {
  const fighter = heroBattleSnapshot(city, hero, Number.POSITIVE_INFINITY);
  const gear = (1 + GLAD_STEP * Math.min(GLAD_MAX, hero.glad ?? 0)) * (1 + (hero.hk ? KEEP_SEAL_BONUS : 0));
  return { ...fighter, hp: Math.round(fighter.hp * gear), atk: fighter.atk * gear };
}

/** The city's side of a battle that the server is about to hold. */
export function pvpTeamSide(city: City): { f: Fighter[]; tac: PvpTactic } | string {
  const error = notInRealm(city);
  if (error) return error;
  const team = pvpTeamOf(city);
  if (!team.length) return t('pvp.err.empty');
  const tac = city.pvp?.tac;
  return { f: team.map((hero) => pvpFighter(city, hero)), tac: isPvpTactic(tac) ? tac : 'charge' };
}

// Results

export function awardTitle(city: City, hero: Hero, bit: number): void {
  const titles = hero.pt ?? 0;
  if (titles & bit) return;
  hero.pt = titles | bit;
  const title = PVP_TITLES[PVP_TITLE_BITS.indexOf(bit)];
  if (title) heroNote(city, hero, said('pvp.note.title', { title: said(`pvp.title.${title.id}`) }));
}

function resultLine(result: PvpResult, gold: number): Line {
  const { k, won, foe, mins, fame, hl = 0, lg = 0, kp = 0, tier = 'try', lost, regain } = result;
  if (k === 'keep') return line(`keep.log.${lost ? 'lost' : tier}`, { keep: keepCalled(kp), gold });
  const rival = foe === '#ai' ? said('pvp.aiArmy') : k === 'hill' ? said(`pvp.hill.${hl}`) : foe;
  const paid = !mins && !fame;
  if (k === 'hill' && lost) {
    const facts = { foe: rival, by: foe, gold, fame, ...(regain && { regain }) };
    return line(`pvp.log.hillGone${paid ? 'Paid' : ''}`, facts);
  }
  if (k === 'hill' && tier === 'hold') return line(`pvp.log.hillKept${paid ? 'Paid' : ''}`, { foe: rival, gold, fame });
  if ((k === 'field' || k === 'hill') && paid) return line(`pvp.log.${k}${won ? 'Won' : 'Lost'}Paid`, { foe: rival });
  const league = (PVP_LEAGUES[lg] ?? PVP_LEAGUES[0]).id;
  const texts = { foe: rival, gold, fame, lg: said(`pvp.lg.${league}`) };
  return line(k === 'season' ? 'pvp.log.season' : `pvp.log.${k}${won ? 'Won' : 'Lost'}`, texts);
}

/** Goes on in the line that names gold and fame. */
const honorWords = (n = 0): Words => (n > 0 ? words` ${said('pvp.log.honor', { n })}` : '');

/** Gives the gold that the city was paid. */
export function applyPvpResult(city: City, result: PvpResult): number | string {
  const error = notInRealm(city);
  if (error) return error;
  const { k, won, mins, until } = result;
  const hurt = heroesOf(city, result.hurt);
  for (const hero of hurt) wound(hero, until);
  const gold = mins > 0 ? Math.round((mins * prizeMinute(city)) / 10) * 10 : 0;
  city.treasury += gold;
  bookIncome(city, gold);
  city.fameBonus += result.fame;
  for (const hero of heroesOf(city, result.win)) {
    hero.pvpW = (hero.pvpW ?? 0) + 1;
    if (hero.pvpW >= GLADIATOR_WINS) awardTitle(city, hero, 1);
  }
  const titled = result.ttl.flatMap(([id, bit]) => {
    const hero = presentHero(city, id);
    if (hero) awardTitle(city, hero, bit);
    return hero ?? [];
  });
  // By its number a battle between alliances is watched again, and its film finds what it has brought.
  const { fight: battle, feud } = result;
  const about = (k === 'field' || k === 'hill') && battle ? { battle, ...(feud && { feud }) } : {};
  const log = (news: Line, kind: LogKind): void => pushLog(city, { ...news, p: { ...news.p, ...about } }, kind);
  const more = honorWords(result.honor);
  const good = won || k === 'season' || k === 'keep';
  log({ ...resultLine(result, gold), ...(more !== '' && { more }) }, good ? 'good' : 'bad');
  if (k === 'season' && titled.length) log(line('pvp.log.champs', { names: namesOf(titled) }), 'good');
  if (result.had) log(line('pvp.log.part', { n: result.had }), 'info');
  if (hurt.length) log(line('pvp.log.hurt', { names: namesOf(hurt) }), 'info');
  return gold;
}

/** Heals all wounds that would have ended by that time; below 0 all of them. */
export function healWounds(city: City, time: number): void {
  for (const hero of city.heroes) {
    if (hero.hurt !== undefined && (time < 0 || hero.hurt <= time)) hero.hurt = undefined;
  }
}

// Hills, armour, wars and the throne

export function setHillBonus(city: City, share: number): string | null {
  const error = notInRealm(city);
  if (error) return error;
  const pvp = pvpOf(city);
  if (share > 0) {
    if ((pvp.hill ?? 0) < share) pushLog(city, line('pvp.log.hillOn', { n: Math.round(share * 100) }), 'good');
    pvp.hill = share;
  } else if (pvp.hill !== undefined) {
    delete pvp.hill;
    pushLog(city, line('pvp.log.hillOff'), 'info');
  }
  return null;
}

/**
 * When the next Black Raid Night comes for the city, 0 if none does, and whom its lord has named for a battle: by id, with the hour at
 * which he is needed.
 */
export function callHeroes(city: City, night: number, due: Readonly<Record<string, number>>): string | null {
  const error = notInRealm(city);
  if (error) return error;
  Object.assign(pvpOf(city), { night, due });
  return null;
}

/** Gives the hero's new tier. */
export function addGladiatorTier(city: City, id: number): number | string {
  const error = notInRealm(city);
  if (error) return error;
  const hero = presentHero(city, id);
  if (!hero) return t('pvp.err.hero');
  const tier = (hero.glad ?? 0) + 1;
  if (tier > GLAD_MAX) return t('pvp.err.gladMax');
  hero.glad = tier;
  heroNote(city, hero, said('pvp.note.glad', { n: tier }));
  return tier;
}

/** Gives what was paid. */
export function payWarDeclaration(city: City, minutes: number, least: number, read?: number): number | string {
  const cost = payRead(city, declareCost(city, minutes, least), read);
  if (typeof cost === 'string') return cost;
  pushLog(city, line('pvp.log.declare', { n: cost }), 'info');
  return cost;
}

/** Seconds that a title of the Realm Lord lasts. */
const THRONE_TIME = 7200;

/** The Realm Lord lends the city a title until that moment; without one, or without an end, he takes it back. */
export function grantThroneTitle(city: City, title: unknown, until: number): string | null {
  const error = notInRealm(city);
  if (error) return error;
  if (!title || until <= 0) {
    delete city.throne;
    return null;
  }
  if (!isThroneTitle(title)) return t('net.cmd.bad');
  const now = serverTime(city);
  // Whoever hears of it late has had it meanwhile.
  const left = now === undefined ? THRONE_TIME : clamp((until - now) / 1000, 0, THRONE_TIME);
  city.throne = { id: title, end: city.time + left, until };
  pushLog(
    city,
    line(`pvp.log.th.${title}`, { n: percent(TITLE_BONUS), h: TITLE_MS / HOUR_MS }),
    title === 'jester' ? 'bad' : 'good',
  );
  return null;
}
