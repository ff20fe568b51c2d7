import { raidHourWindow } from '../../../src/core/calendar';
import { sum } from '../../../src/core/math';
import { MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import type { Fighter } from '../../../src/core/types/battle';
import { maxOf } from '../../../src/game/battles/battlefns';
import { SIEGE_ENGINES } from '../../../src/game/battles/moves';
import { fieldPower } from '../../../src/game/battles/resolve';
import { lootFactor, tacticMatch } from '../../../src/game/defence/raiddefence';
import { fallenInVictory, type Odds, oddsOf, ownFallen, steadyOdds } from '../../../src/game/online/odds';
import {
  BELL_MS,
  DEFENCE_MOVE_SHARE,
  DEFENCE_TACTICS,
  ENGINE_POWER_SHARE,
  isRaidTarget,
  MOVE_POWER_SHARE,
  movesArg,
  RAID_HOUR_MUL,
  RALLY_ANSWER_MS,
  RALLY_HEROES,
  RALLY_MORE,
  RALLY_WAITS,
  type RaidPart,
  RIVAL_RANGE,
  RIVAL_RANGE_WIDE,
  TACTIC_EDGE,
} from '../../../src/game/online/war';
import { argInts } from '../../../src/game/orders/args';
import type { WarRally } from '../../../src/net/records/war';
import type { RaidEstimate, RivalRow } from '../../../src/net/records/world';
import type { Args, Operation, Operations } from '../../http';
import { statements } from '../../statements';
import { allowed } from '../attempts';
import { answerOrNull } from '../faults';
import { shared } from '../shared';
import type { Site } from '../sitestore';
import type { Neighbour } from '../towns';
import { fightersOf } from './aid';
import { allies, turnsAlone } from './desk';
import type { Answers } from './questions';
import type { WarRooms } from './rooms';
import { foretoldPart, withHearth } from './shares';
import { scoutedBy } from './standing';
import { type Chance, leaderFirst, NEVER, NO_LOOT, type StoredTrip } from './trips';
import { openTurns, type Turns } from './turns';

/** Whom a lord could fight, and how it might end. */

const RIVALS = 8;
const FEW_RIVALS = 3;
/** How often a lord may ask for an estimate, which needs two looks into cities, and for a list, which needs one for each rival. */
const ESTIMATES = { most: 60, within: 30_000 } as const;
const LISTS = { most: 15, within: 30_000 } as const;
/** A look wakes a whole city: so long the lists of all lords tell the same of who guards it. */
const GUARDS_MS = 5 * MINUTE_MS;
/** All lords of a rally ask at the same moment, and one look is enough for them. */
const SAME_MS = 10_000;

interface RivalDesk extends WarRooms {
  /** Cities are large: each lord's looks come one after the other. */
  readonly inTurn: Turns;
  /** Whom a lord has raided, and when last. */
  raided(account: number): { readonly foe: number; readonly time: number }[];
  /** What so many raiders meet in a city, and until when that holds. */
  readonly guards: Map<string, { readonly until: number; readonly power: Power }>;
  /** By lord: what the cards of his rivals told him last. */
  readonly cards: Map<number, ReadonlyMap<number, CardWord>>;
  readonly outlook: (...party: Party) => Outlook;
}

/** The chance that a card told, and of what strength: that of his heroes in full health, with their arms. */
interface CardWord {
  readonly win: Odds;
  readonly full: number;
}

type Power = Answers['raid']['power'];
type Outlook = Promise<Answers['raid'] | null>;
/** So many of such strength go to a city, and are there by then. */
type Party = [to: number, part: RaidPart, n: number, attack: number, arrive: number];

/** Another lord, how far away he lives, and how strong he is beside the one who asks. */
interface Rival {
  readonly card: Neighbour;
  readonly d: number;
  readonly k: number;
  readonly site: Site;
}

/** When a party would be there that sets out now. */
const soonest = ({ parties }: RivalDesk, home: Site, site: Site): number =>
  Date.now() + parties.road(home.id, home, site, true);

/** Squads of a city that defend it by then: home before the bell rings there, or before the raid while their lord is there himself. */
function backBy({ play, trips, parties }: WarRooms, id: number, arrive: number) {
  const by = arrive - (play.present(id) ? 0 : BELL_MS);
  // Whoever falls abroad is counted, too: nobody knows yet how those fights will end.
  const homeAt = (trip: StoredTrip): number =>
    trip.back ?? (trip.state === 'out' && !trip.help ? trip.arrive + parties.wayHome(trip) : NEVER);
  const home = trips.all().filter((trip) => trip.account === id && trip.w === 0 && homeAt(trip) <= by);
  return home.map(({ id: trip, loot = NO_LOOT }) => ({ trip, loot }));
}

/** What a party would meet and take; `more`: whoever may still come to help the city. */
function foresee(desk: WarRooms, [id, part, n, attack, arrive]: Party, more: readonly Fighter[] = []): Outlook {
  const { play, allied, aid } = desk;
  const hour = raidHourWindow(arrive).on ? RAID_HOUR_MUL : 1;
  const helpers = [...fightersOf(aid.guests(id, arrive)), ...more];
  const there = { raiders: Math.max(1, n), helpers, bonus: allied.perks(id).defence, awake: play.present(id) };
  const left = Math.max(0, arrive - play.towns.get(id).at) / 1000;
  return play.look(id, { about: 'raid', part, attack, hour, aid: there, left, back: backBy(desk, id, arrive) });
}

/** Null when the city can't be read: one that is lost keeps nobody from the others. */
async function guardsOf(desk: RivalDesk, home: Site, site: Site, n: number, attack: number): Promise<Power | null> {
  const arrive = soonest(desk, home, site);
  const back = backBy(desk, site.id, arrive).length;
  const key = [site.id, n, desk.play.present(site.id), desk.aid.guests(site.id, arrive).length, back].join();
  const known = desk.guards.get(key);
  const now = Date.now();
  if (known && known.until > now && known.until <= now + GUARDS_MS) return known.power;
  const raid = await answerOrNull(`City ${site.id}`, foresee(desk, [site.id, 'treasury', n, attack, arrive]));
  if (!raid) return null;
  desk.guards.set(key, { until: now + GUARDS_MS, power: raid.power });
  return raid.power;
}

/** Nobody knows which moves a lord will play: all that he can. */
const movesShare = ({ slots }: RivalDesk, account: number): number => 1 + DEFENCE_MOVE_SHARE * slots(account);

function rivalsOf({ play, world, allied }: RivalDesk, own: Neighbour, home: Site): Rival[] {
  // Others of the alliance are no rivals.
  const friends = new Set([own.id, ...allied.members(allied.of(own.id))]);
  const places = new Map(world.sites().map((site) => [site.id, site]));
  return play.towns.cards().flatMap((card) => {
    const site = friends.has(card.id) ? undefined : places.get(card.id);
    if (!site) return [];
    const d = Math.round(Math.hypot(site.x - home.x, site.y - home.y));
    return [{ card, d, k: card.power / Math.max(1, own.power), site }];
  });
}

/** Rivals as a lord reads of them: whether he may take revenge, and when he was there last. */
function rowsFor(
  { play, lords, allied, revenge, raided, raids }: RivalDesk,
  me: number,
): (rival: Rival) => Omit<RivalRow, 'win' | 'mul'> {
  const now = Date.now();
  const rights = new Set(revenge.rights(me, now).map(({ foe }) => foe));
  const last = new Map(raided(me).map(({ foe, time }) => [foe, time]));
  return ({ card, d, k }) => {
    const { id, name, hall, rich } = card;
    const { shield, kind } = lords.get(id);
    const tag = allied.tag(id);
    const no = last.has(id) && raids.spared(me, id);
    return {
      id,
      name,
      online: play.present(id),
      d,
      hall,
      k,
      ...(shield > now && { shield, sleep: kind === 'sleep' }),
      ...(no && { no }),
      ...(tag && { tag }),
      ...(rights.has(id) && { rev: true }),
      ...(rich && { rich: true }),
      ...(last.has(id) && { last: last.get(id) ?? 0 }),
    };
  };
}

const fullPower = (party: readonly Fighter[]): number => fieldPower(party.map((one) => ({ ...one, hp: maxOf(one) })));

/** Parties that differ by less than this count as the same. */
const ALIKE = 1.05;

/** What he has read on a city's card, as long as he asks for a party as strong as that one: any other has a chance of its own. */
function readOnCard({ cards }: RivalDesk, me: number, to: number, full: number): Odds | undefined {
  const told = cards.get(me)?.get(to);
  return told && Math.max(full / told.full, told.full / full) <= ALIKE ? told.win : undefined;
}

/**
 * Those whom a lord reads of, each with the chance against those who guard the treasury: of the party that the plan of a raid begins
 * with, or of his best when nobody is free.
 */
async function listFor(
  desk: RivalDesk,
  own: Neighbour,
  home: Site,
  list: readonly Rival[],
  args: Args<'fetchRivals'>,
): Promise<RivalRow[]> {
  const rowOf = rowsFor(desk, own.id);
  const sent = argInts(args.ids).length ? await answerOrNull(`City ${own.id}`, partyFor(desk, home, args)) : null;
  const { party, engines } = sent?.party.length ? sent : { party: own.party, engines: [] };
  const [attack, healthy] = [fieldPower(party), fullPower(party)];
  const told = new Map<number, CardWord>();
  const rows: RivalRow[] = [];
  for (const rival of list) {
    const { site } = rival;
    const guards = await guardsOf(desk, home, site, party.length, attack);
    if (!guards) continue;
    const { edge } = armsOf(desk, home, site, args, engines);
    const mul = lootFactor(attack, (guards[0] + guards[1]) / 2);
    const full = edge * healthy;
    const win = steadyOdds(readOnCard(desk, own.id, site.id, full), edge * attack, guards);
    told.set(site.id, { win, full });
    rows.push({ ...rowOf(rival), win, mul });
  }
  desk.cards.set(own.id, told);
  return rows;
}

const fetchRivals =
  (desk: RivalDesk): Operation<'fetchRivals'> =>
  async (who, args) => {
    if (!who) return { err: 'auth' };
    const own = desk.play.towns.card(who.id);
    const home = desk.world.site(who.id);
    if (!own || !home) return { rows: [], pw: own?.power ?? 0 };
    if (!allowed(`rivals ${who.id}`, LISTS)) return { err: 'limit' };
    const all = rivalsOf(desk, own, home);
    const { lords } = desk;
    const here = new Set(lords.seenSince(lords.latest() - WEEK_MS));
    const gone = ({ card }: Rival): number => Number(!here.has(card.id));
    // Only whom he has raided can be spared: to ask it of everybody takes a second where lords have many reports.
    const spared = desk.raided(who.id).flatMap(({ foe }) => (desk.raids.spared(who.id, foe) ? foe : []));
    const now = Date.now();
    const shielded = all.flatMap(({ card: { id } }) => (lords.get(id).shield > now ? id : []));
    const closed = new Set([...spared, ...shielded]);
    const shut = ({ card }: Rival): number => Number(closed.has(card.id));
    /** The nearest of those who play, and only after them of those who have left; last whomever he can't raid now. */
    const within = ([lo, hi]: readonly [number, number]): Rival[] =>
      all
        .filter(({ k }) => k >= lo && k <= hi)
        .sort((a, b) => shut(a) - shut(b) || gone(a) - gone(b) || a.d - b.d)
        .slice(0, RIVALS);
    const equals = within(RIVAL_RANGE);
    const wide = equals.length < FEW_RIVALS;
    const shown = wide ? within(RIVAL_RANGE_WIDE) : equals;
    const rows = await desk.inTurn(who.id, () => listFor(desk, own, home, shown, args));
    return { me: who.id, rows, ...(wide && { wide }), pw: own.power };
  };

/** The rally of his alliance that he joins or has joined. */
const rallyOf = ({ allied, rallies }: RivalDesk, { id }: Site, rally: unknown): WarRally | undefined =>
  Number.isSafeInteger(rally) ? rallies.of(allied.of(id), id).find((one) => one.id === rally) : undefined;

/** Its squads that will strike, first that of the lord who leads it. */
const comrades = (desk: RivalDesk, { id, by }: WarRally): StoredTrip[] =>
  leaderFirst(
    desk.trips.all().filter((trip) => trip.rally === id && trip.state !== 'back' && !turnsAlone(desk, trip)),
    by,
  );

/** When a rally strikes: it sets out from its leader's city, once it has gathered. */
function strikesAt({ world, parties }: RivalDesk, { by, end, arrive }: WarRally, site: Site): number | undefined {
  const host = world.site(by);
  return arrive ?? (host ? end + parties.road(by, host, site, true) : undefined);
}

/**
 * Those of the alliance who can still be with its leader before a rally sets out at `end`, the strongest first. Whoever hasn't played
 * for so long that nothing is known of his heroes isn't one of them.
 */
function ableToJoin(desk: RivalDesk, host: Site, end: number, there: readonly number[]): Neighbour[] {
  const { play, world, allied, parties } = desk;
  const inTime = (id: number): boolean => {
    const home = there.includes(id) ? null : world.site(id);
    return home !== null && Date.now() + parties.road(id, home, host, false) + RALLY_ANSWER_MS <= end;
  };
  const cards = allied.members(allied.of(host.id)).flatMap((id) => (inTime(id) ? (play.towns.card(id) ?? []) : []));
  return cards.filter(({ party }) => party.length).sort((a, b) => b.squad - a.squad);
}

/**
 * With what a party would fight: in a rally only what its leader has brought counts. `match` is 1 when his tactic beats the one that his
 * scout has seen in the city, and -1 when that one beats his; `edge` is what all that makes of their strength.
 */
function armsOf(
  desk: RivalDesk,
  { id }: Site,
  site: Site,
  args: Pick<Args<'fetchRaidEstimate'>, 'moves'>,
  own: StoredTrip['engines'],
  lead?: StoredTrip,
) {
  const engines = lead?.engines ?? own;
  const leader = lead?.account ?? id;
  const att = lead?.atac ?? desk.lords.get(leader).att;
  const [seen] = scoutedBy(desk, leader, Date.now()).get(site.id) ?? [];
  const route = DEFENCE_TACTICS.find((tactic) => tactic === seen);
  const am = lead?.moves.length ?? movesArg(args.moves, 'att').length;
  const ae = engines.filter(([kind]) => (SIEGE_ENGINES[kind]?.tac ?? att) === att).length;
  const match = route ? tacticMatch(att, route) : 0;
  const arms = (1 + TACTIC_EDGE) ** match * (1 + MOVE_POWER_SHARE * am + ENGINE_POWER_SHARE * ae);
  return { am, ae, match, edge: arms / movesShare(desk, site.id) };
}

/** Loot that may be so much more with many defenders than with few is foretold from where to where. */
const WIDE = 1.2;
/** So much more others must bring to be worth a word. */
const MORE = 1.2;

/** Which of them, the strongest first, would bring most, and how much; `goldFor`: what heroes of such power bring. */
function fewest(
  party: readonly Fighter[],
  goldFor: (power: number) => number,
): readonly [heroes: readonly Fighter[], gold: number] {
  const sorted = [...party].sort((one, other) => fieldPower([other]) - fieldPower([one]));
  let best: readonly [readonly Fighter[], number] = [[], 0];
  for (let n = 1; n < sorted.length; n++) {
    const some = sorted.slice(0, n);
    const gold = goldFor(fieldPower(some));
    if (gold > best[1]) best = [some, gold];
  }
  return best;
}

/** Whoever probably awaits them. */
const guardsIn = ({ power: [few, many] }: Answers['raid']): number => (few + many) / 2;

type Span = readonly [few: number, many: number];

const powersOf = (party: readonly Fighter[]): number[] => party.map((one) => fieldPower([one]));

/** What he will probably have of a raid's loot, and from where to where it may be, by the power of each hero; `ours` is that of all. */
function hisPart(raid: Answers['raid'], own: readonly number[], mates: readonly number[], ours: number) {
  const { gold, span } = raid;
  const { part, parts } = foretoldPart(own, mates, ours / Math.max(1, guardsIn(raid)));
  // The most that he may have: many defenders, or a lucky part. Both at once hardly ever happen.
  const many = Math.max(span[1] * part, gold * parts[1]);
  return { gold: Math.round(gold * part), span: [Math.round(span[0] * parts[0]), Math.round(many)] as Span };
}

/** Of what all carry off together those of such strength have their part. */
const shareOf = (gold: number, own: number, all: number): number => (all > own ? Math.round((gold * own) / all) : gold);

/**
 * Which of his strongest heroes would win as surely as all of them, and bring him more. `edge` is what moves and engines make of their
 * strength.
 */
async function fewer(
  party: readonly Fighter[],
  mates: readonly Fighter[],
  edge: number,
  raid: Answers['raid'],
  meet: (n: number, strength: number) => Outlook,
): Promise<RaidEstimate['fewer']> {
  const [own, others] = [fieldPower(party), fieldPower(mates)];
  const factor = (strength: number): number => lootFactor(strength, guardsIn(raid));
  // Even if the city's lord calls his heroes to the wall.
  const wins = (strength: number, { power, call = 0 }: Answers['raid']): boolean =>
    oddsOf(edge * strength, [power[0], Math.max(power[1], call)]) === 2;
  const [few, hope] = fewest(party, (some) => {
    const all = others + some;
    return wins(all, raid) ? shareOf((raid.gold * factor(all)) / factor(others + own), some, all) : 0;
  });
  const least = MORE * hisPart(raid, powersOf(party), powersOf(mates), edge * (others + own)).gold;
  if (hope <= least) return undefined;
  // Fewer raiders meet fewer defenders, from whom there is less to take: he reads what these heroes alone would read.
  const all = fieldPower([...few, ...mates]);
  const met = await meet(few.length + mates.length, all);
  const gold = met && wins(all, met) ? hisPart(met, powersOf(few), powersOf(mates), edge * all).gold : 0;
  return gold > least ? [few.length, gold, few.flatMap(({ heroId }) => heroId ?? [])] : undefined;
}

/** What is left of the chance should the lord there call his heroes to the wall, where that makes it worse. */
const worseOf = (called: Odds, win: Odds): 0 | 1 | undefined => (called !== 2 && called < win ? called : undefined);

const ifCalled = (ours: number, { call }: Answers['raid'], win: Odds): 0 | 1 | undefined =>
  worseOf(call === undefined ? win : oddsOf(ours, [call, call]), win);

/**
 * All who have joined a rally, and whoever's raid is on its way, read one word until it clearly is another; `card`: what he had read
 * before he sent it.
 */
function chanceOf(
  { trips }: RivalDesk,
  { squads }: Force,
  match: number,
  ours: number,
  { power, call }: Answers['raid'],
  card: Odds | undefined,
): Chance {
  const [{ id: lead } = { id: 0 }] = squads;
  const names = [match, ...squads.map(({ id }) => id)].join();
  // Another lord may have asked meanwhile.
  const last = trips.find(lead)?.chance;
  const read = last?.squads === names ? last : undefined;
  const win = steadyOdds(last ? read?.win : card, ours, power);
  const called = call === undefined ? win : steadyOdds(read?.called, ours, [call, call]);
  if (read?.win === win && read.called === called) return read;
  const chance = { win, called, squads: names, since: read?.win === win ? read.since : Date.now() };
  trips.noteChance(lead, chance);
  return chance;
}

/** From this share of all who defend a city on those who stand by its lord are worth a word: whatever the chance, more of the raiders fall. */
const HELP_COUNTS = 0.1;
const isHelped = (raid: Answers['raid']): boolean => {
  const { help = 0 } = raid;
  return help > 0 && help >= HELP_COUNTS * guardsIn(raid);
};

type Chosen = Pick<Args<'fetchRaidEstimate'>, 'ids' | 'w' | 'hp'>;

/** Whoever hunts is hurt and well again within a minute: they set out as his lord sees them, and not as the last save has them. */
function asTheyAre(party: readonly Fighter[], args: Chosen): Fighter[] {
  const [ids, health] = [argInts(args.ids), argInts(args.hp)];
  return party.map((one) => {
    const hp = health[ids.indexOf(one.heroId ?? -1)] ?? 0;
    const max = maxOf(one);
    return hp > 0 ? { ...one, hp: Math.min(hp, max), max } : one;
  });
}

/** Those of his heroes whom he asks about, with the engines that go along; null when his city can't be read. */
async function partyFor({ play }: RivalDesk, { id }: Site, args: Chosen) {
  const sent = await play.look(id, { about: 'party', w: args.w === 1 ? 1 : 0, ids: argInts(args.ids) });
  return sent && { ...sent, party: asTheyAre(sent.party, args) };
}

/** Who would strike there together, and when: those he asks about, and whoever has set out or joined already. */
async function forceFor(desk: RivalDesk, me: Site, site: Site, args: Args<'fetchRaidEstimate'>) {
  const { trips } = desk;
  const rally = rallyOf(desk, me, args.rally);
  if (args.rally && !rally) return 'rally' as const;
  const out = trips.all().find(({ id, account, to }) => id === args.trip && account === me.id && to === site.id);
  // Its heroes haven't left yet.
  if (args.trip && !out?.party.length) return 'target' as const;
  const squads = rally ? comrades(desk, rally) : out ? [out] : [];
  const joined = squads.filter(({ account }) => account === me.id);
  const sent = joined.length ? { party: fightersOf(joined), engines: [] } : await partyFor(desk, me, args);
  if (!sent) return 'target' as const;
  const gathers = MINUTE_MS * (RALLY_WAITS.find((wait) => wait === args.wait) ?? 0);
  const arrive = (rally && strikesAt(desk, rally, site)) ?? out?.arrive ?? soonest(desk, me, site) + gathers;
  const mates = fightersOf(squads.filter((squad) => !joined.includes(squad)));
  return { ...sent, mates, squads, rally, out, gathers, arrive, chooses: !joined.length };
}

type Force = Exclude<Awaited<ReturnType<typeof forceFor>>, string>;

/** Whoever could still join: nobody where it has set out, and only he asks who hasn't joined yet himself. */
function joiningFor(desk: RivalDesk, me: Site, { squads, rally, gathers, chooses }: Force): Neighbour[] {
  const host = rally ? desk.world.site(rally.by) : me;
  const end = rally ? (rally.arrive ? 0 : rally.end) : gathers && Date.now() + gathers;
  if (!chooses || !host || !end) return [];
  return ableToJoin(desk, host, end, [me.id, ...squads.map(({ account }) => account)]);
}

/** Nothing more is known of those who may join. */
const powersIn = (cards: readonly Neighbour[]): number[] =>
  cards.flatMap(({ party, squad }) => party.map(() => squad / party.length));

/** What he may have more of when weaker allies join than those with whom the look into the city has reckoned. */
function mostLeft(raid: Answers['raid'], own: readonly number[], mates: readonly number[], edge: number, seen: number) {
  const ours = sum([...own, ...mates]);
  const times = (guards: number): number => lootFactor(ours, guards) / lootFactor(seen, guards);
  const { power, call = 0, gold, span } = raid;
  const most = span[1] * times(Math.max(power[1], call));
  return hisPart({ ...raid, gold: gold * times(guardsIn(raid)), span: [0, most] }, own, mates, edge * ours).span[1];
}

/** Most who could join are stronger than those at this place among them: he will hardly have more. */
const WEAKER = 0.75;

/**
 * What he will read once `least` to `squads` of those who are able to have joined: the more come, the more are called to the wall. The
 * strongest leave him least, and usually it is others who come.
 */
async function withMore(
  [least, squads]: readonly [number, number],
  able: readonly Neighbour[],
  { party, mates }: Force,
  edge: number,
  meet: (n: number, strength: number) => Outlook,
) {
  if (able.length < squads) return null;
  const [own, there, joining] = [powersOf(party), powersOf(mates), powersIn(able.slice(0, squads))];
  const heroes = own.length + there.length + joining.length;
  if (heroes > RALLY_HEROES) return null;
  const strength = sum([...own, ...there, ...joining]);
  const raid = await meet(heroes, Math.round(strength));
  if (!raid) return null;
  const ours = edge * strength;
  const win = oddsOf(ours, raid.power);
  const [few, many] = hisPart(raid, own, [...there, ...joining], ours).span;
  const from = Math.round(WEAKER * (able.length - least));
  const usual = [...there, ...powersIn(able.slice(from, from + least))];
  const span: Span = [few, Math.max(many, mostLeft(raid, own, usual, edge, strength))];
  return { win, called: ifCalled(ours, raid, win), span };
}

async function estimate(desk: RivalDesk, me: Site, site: Site, part: RaidPart, args: Args<'fetchRaidEstimate'>) {
  const { slots, raids, rallies } = desk;
  const force = await forceFor(desk, me, site, args);
  if (typeof force === 'string') return { err: force };
  const { party, mates, squads, rally, out, arrive } = force;
  const all = [...party, ...mates];
  const attack = fieldPower(all);
  const meet = async (n: number, strength: number): Outlook => {
    const met = await desk.outlook(site.id, part, n, strength, arrive);
    const won = (gold: number): number => withHearth(desk, me.id, gold);
    return met && { ...met, gold: won(met.gold), span: [won(met.span[0]), won(met.span[1])] };
  };
  const raid = await meet(all.length, attack);
  if (!raid) return { err: 'target' as const };
  const { am, ae, match, edge } = armsOf(desk, me, site, args, force.engines, squads[0]);
  const ours = edge * attack;
  const { count: def, heroes, mul, power } = raid;
  const health = (squad: readonly Fighter[]): number[] => squad.map(({ hp }) => hp);
  const { fall, falls } = ownFallen(health(party), health(mates), ours, power);
  const { gold, span } = hisPart(raid, powersOf(party), powersOf(mates), ours);
  const least = lootFactor(attack, power[0]);
  const most = lootFactor(attack, Math.max(power[1], raid.call ?? 0));
  // A moment after the city's card its plan says the same, as long as he goes alone, and for the treasury.
  const alone = part === 'treasury' && !mates.length;
  const card = alone ? readOnCard(desk, me.id, site.id, edge * fullPower(party)) : undefined;
  // Who still chooses his party reads what that one would have.
  const known = force.chooses ? undefined : chanceOf(desk, force, match, ours, raid, card);
  const win = known?.win ?? steadyOdds(card, ours, power);
  const called = known ? worseOf(known.called, win) : ifCalled(ours, raid, win);
  const able = joiningFor(desk, me, force);
  const joined = (least: number, most = least) => withMore([least, most], able, force, edge, meet);
  const pair = await joined(1);
  // Only who calls a rally weighs whether to call one at all.
  const others = rally ? 0 : Math.min(RALLY_MORE, able.length);
  const more = others > 1 ? await joined(2, others) : null;
  // Who has joined already chooses nobody any more.
  const better = force.chooses ? await fewer(party, mates, edge, raid, meet) : undefined;
  const no = out ? '' : squads.length ? rallies.shut(args.rally, me.id) : raids.target(me.id, site.id);
  return {
    win,
    fall,
    ...(known && { since: known.since }),
    ...(falls[0] < falls[1] && { falls }),
    ...(called !== undefined && { called }),
    ...(isHelped(raid) && { helped: raid.friends }),
    ...(match && { tac: match > 0 ? ('us' as const) : ('them' as const) }),
    gold,
    mul,
    def,
    heroes,
    am,
    ae,
    ds: slots(site.id),
    ...(least < mul && { least }),
    ...(most > mul && { most }),
    ...(force.chooses && raid.rich && { rich: true as const }),
    ...(span[1] > WIDE * span[0] && { span }),
    ...(pair && { pairGold: pair.span }),
    ...(pair && !rally && { pairWin: pair.win }),
    ...(pair && !rally && pair.called !== undefined && { pairCalled: pair.called }),
    ...(more && { more: others, moreGold: more.span }),
    ...(better && { fewer: better }),
    ...(mates.length && { mates: mates.length, lords: new Set([me.id, ...squads.map(({ account }) => account)]).size }),
    ...(raidHourWindow(arrive).on && { hour: true as const }),
    ...(typeof no === 'string' && no && { no }),
  };
}

/** How the raid on an ally would end if heroes of his stood by that one: the chance is theirs. */
async function withAid(desk: RivalDesk, me: Site, site: Site, args: Args<'fetchRaidEstimate'>) {
  const { trips, slots } = desk;
  const all = trips.all().filter(({ to, part, state }) => to === site.id && part && state === 'out');
  const lead = all.find(({ id }) => id === args.help);
  if (!lead?.part || !allies(desk, me.id, site.id)) return { err: 'target' as const };
  const { id, rally, via, part, arrive, engines } = lead;
  const squads = leaderFirst(
    all.filter((trip) => trip.id === id || (rally !== undefined && trip.rally === rally)),
    via ?? 0,
  );
  const sent = await partyFor(desk, me, args);
  const raiders = fightersOf(squads);
  const attack = fieldPower(raiders);
  const raid = sent && (await foresee(desk, [site.id, part, raiders.length, attack, arrive], sent.party));
  if (!raid) return { err: 'target' as const };
  const { am, ae, edge } = armsOf(desk, me, site, args, engines, squads[0]);
  const { count: def, heroes, power } = raid;
  const win = (2 - oddsOf(edge * attack, power)) as Odds;
  const fall = fallenInVictory(sent.party.length, guardsIn(raid), [edge * attack, edge * attack]);
  return { win, fall, gold: 0, mul: 1, def, heroes, am, ae, ds: slots(site.id) };
}

const fetchRaidEstimate =
  (desk: RivalDesk): Operation<'fetchRaidEstimate'> =>
  (who, args) => {
    const { world, inTurn } = desk;
    if (!who) return { err: 'auth' };
    const { to, part } = args;
    const [me, site] = [world.site(who.id), Number.isSafeInteger(to) ? world.site(to as number) : null];
    if (!me || !site || typeof part !== 'string' || !isRaidTarget(part)) return { err: 'target' };
    if (!allowed(`estimates ${who.id}`, ESTIMATES)) return { err: 'wait' };
    return inTurn(who.id, () => (args.help ? withAid(desk, me, site, args) : estimate(desk, me, site, part, args)));
  };

export function openRivals(war: WarRooms): Operations<'fetchRivals' | 'fetchRaidEstimate'> {
  const raided = statements(war.db).all<{ foe: number; time: number }>(
    `SELECT brief ->> 'foeId' AS foe, max(time) AS time FROM war_reports
     WHERE account = ? AND brief ->> 'side' = 'att' AND brief ->> 'part' IS NOT NULL GROUP BY foe`,
  );
  const outlook = shared(SAME_MS, (...party: Party) => foresee(war, party));
  const desk: RivalDesk = { ...war, raided, inTurn: openTurns(), guards: new Map(), cards: new Map(), outlook };
  return { fetchRivals: fetchRivals(desk), fetchRaidEstimate: fetchRaidEstimate(desk) };
}
