import { esc } from '../../core/esc';
import { wallLevel, wallRaidDefense } from '../../core/formulas/wall';
import { fmtNum, t, unbroken } from '../../core/i18n';
import { percent } from '../../core/math';
import { listed, said, spoken, type Words } from '../../core/said';
import { HOUR_MS, MINUTE_MS, MINUTE_S } from '../../core/spans';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import { firstName } from '../../core/tables/names';
import { durationText, fmtClock, fmtLeft, playedText, untilText } from '../../core/timefmt';
import { courtPotential, SIEGE_DUE } from '../../game/court/court';
import { leftBehind, mostFee, mostLoot } from '../../game/defence/raiddefence';
import { flagTold, inTurn, isRead, type Scene, type Situation } from '../../game/news/turns';
import { type Odds, oddsOf, raidersOdds } from '../../game/online/odds';
import {
  DEFAULT_MOVES,
  isRaidTarget,
  movesAgainst,
  SHIELD_KINDS,
  SHIELD_PAUSE_MS,
  type ShieldKind,
  shieldPrice,
  THREAT_LOOT_MINUTES,
  THREAT_ROAD_MS,
} from '../../game/online/war';
import { goodBasePrice } from '../../game/town/goods';
import { CARAVAN_ROB_SHARE, type SentItems, sentItems } from '../../game/town/newage';
import { call } from '../../net/api';
import type { WarState } from '../../net/records/war';
import { changeNote, classes, fmtDecimal, sureLabel, textButton } from '../../windows/kit/kit';
import { cityMark, raidPartLabel, warErrText } from '../../windows/kit/labels';
import {
  alliesText,
  attackersOf,
  firstStrike,
  helpersOf,
  type Incoming,
  incomingMarches,
  partyName,
} from '../../windows/selection/siegecard';
import { musterButton } from '../../windows/war/banners';
import { tacticPicker } from '../../windows/war/plan';
import { caravanWords, recallable } from '../../windows/war/war';
import type { GameUi } from '../gameui';
import { isHit, shieldWords } from '../news/ends';
import { onPhone } from './places';
import { callEnds, type KnownOdds, raidOdds } from './raidodds';
import { courtOpen } from './scene';

/**
 * Who means the lord harm: one line for each, with who, how many, its clock, what it may take by then and what can be done
 * about it. The first of them stands before him wherever he is, with how many more there are.
 */

/** A raid's road is shorter: its line stays until it strikes. What is farther away waits behind the bell, once it has been read. */
const STANDS_MS = 30 * MINUTE_MS;
/** Cards that nobody asked for wait from then on until it is over. */
const HOLDS_MS = 15 * MINUTE_MS;
/** Whoever strikes within that time stands first: what is new has its turn after him. */
const LAST_MS = MINUTE_MS;
/** Whoever strikes within that time isn't hidden by monsters. */
const MONSTERS_WAIT_MS = 5 * MINUTE_MS;
/** Whoever hears so late of somebody who has set out was away: that is no new danger. */
const FOUND_MS = 30_000;
/** For so long a new danger says all there is; then it folds to one line, unless he has unfolded it. */
const UNFOLDED_MS = 12_000;
/** The cheapest shield outlasts what is on its way. */
const SHIELD: ShieldKind = 's2';
/** Nobody chooses an escort in less. */
const CHOOSES_MS = 10_000;
/** For so long it asks whether a press was meant: he weighs what it costs against what it saves. */
const ASK_MS = 15_000;
/** Whoever has spent no more than such a share owns about as much. */
const SAME_WEALTH = 0.1;

interface Danger {
  /** The same from its first word to its end. */
  readonly k: string;
  /** It strikes the old city, and he looks at the New Realm. */
  readonly place?: string;
  readonly icon: string;
  readonly who: string;
  /** The text that says what he comes for, where neither his name nor his icon does. */
  readonly as?: 'war.danger.raid' | 'war.danger.robber';
  /** Heroes who come. */
  readonly n?: number;
  /** When it strikes, by the server's clock. */
  readonly at: number;
  /** When it has set out. */
  readonly since?: number;
  /** Until when its button helps, where that is over before it strikes: a folded line has one clock, and it is this one. */
  readonly closes?: { readonly at: number; readonly text: string } | undefined;
  /** The caravan that they are after: from whom, and to whom. */
  readonly way?: string;
  /** Nobody knows when: `at` only says how long it is worth a word. */
  readonly sometime?: boolean;
  /** What they are after, where that is neither his city nor gold. */
  readonly load?: string;
  /** It strikes nobody: his own heroes march in vain. */
  readonly vain?: boolean;
  /** How it will probably end: the raiders' chance. */
  readonly odds?: Odds | undefined;
  /** The gold that it may take by then; nothing where it will probably be beaten off. */
  readonly stake: number;
  /** The gold that it brings at least to beat it off, where he probably will. */
  readonly prize?: number;
  /** What a shield saves from all who come for the same. */
  readonly saves?: number;
  /** The whole danger in a sentence, for the unfolded line. */
  readonly text: string;
  /** Who will meet whom, in place of the sentence. */
  readonly sides?: string;
  /** What a defeat costs beside gold. */
  readonly fall?: string;
  /** That another one's victory turns him back: on the folded line it takes the place of his loot. */
  readonly late?: string;
  /** The button that shows the fight while it happens; it stands beside a folded line, too. */
  readonly film?: string;
  /** Buttons: what can be done about it. */
  readonly deeds: string;
}

/** What the page remembers of dangers. */
export class Dangers {
  /** By danger: the gold at stake as he has read it, and what he owned then. */
  readonly stakes = new Map<string, { readonly gold: number; readonly treasury: number }>();
  /** How each raid will probably end. */
  readonly odds = new Map<string, KnownOdds>();
  /** Who will find a shield up, and the gold that he might have taken. */
  readonly spared = new Map<string, number>();
  /** When the shield ends of which something else tells him, and whom it turns away: its price, or the raid that has brought it. */
  toldTill = Number.POSITIVE_INFINITY;
  /** That names whoever is after his caravans, too. */
  toldCars = false;
  /** The end of the battle at his gate that is about to be shown. */
  film = '';
  /** On a visit: so many questions for the reports that say how a raid has ended are under way. */
  fetched = 0;
  /** When the shield's button was pressed for the first time, and asked back. */
  askedAt = Number.NEGATIVE_INFINITY;
  /** What it cost then: the price stands while he makes up his mind. */
  asked = 0;
  /** The raid that has a card of its own over the city. */
  carded: Danger | undefined;
  /** When the lord first saw each one. */
  readonly met = new Map<string, number>();
  /** The city that he had before him then. */
  city: number | undefined;
  /** The line that he has folded or unfolded himself, and when; `ALL` stands for the list of all but the first. */
  picked: { readonly k: string; readonly open: boolean; readonly listed?: boolean; readonly at?: number } = {
    k: '',
    open: false,
  };
}
export const ALL = '*';

const button = (act: string, label: string, v = '', gold = false, cost?: number): string =>
  textButton('act', act, v, label, { cls: gold ? 'sm gold' : 'sm', cost });

/** Clocks differ a little: whoever was nearer than that has arrived. */
const ARRIVED_MS = 5000;

/**
 * Lords on their way to him who will find a shield up that stands until then, and whoever has declared a siege; `cars`: also those who
 * are after his caravans.
 */
function shutOut({ home, war }: GameUi, shield: number, now: number, cars: boolean): string[] {
  const { an, anBy } = home.realm?.kk ?? {};
  const siege = an !== undefined && anBy ? [{ who: anBy, at: now + 1000 * Math.max(0, an - SIEGE_DUE) }] : [];
  const robbers = war?.robbers?.flatMap(({ of, byName: who, arrive: at }) => (of ? [] : { who, at }));
  const all = [...(war ? attackersOf(war) : []), ...siege, ...((cars && robbers) || [])];
  return [...new Set(all.flatMap(({ who, at }) => (at > now + ARRIVED_MS && at <= shield ? who : [])))];
}

/** Who strikes next of those whom no shield turns away; whoever strikes just now doesn't count. */
export const nextAttacker = (war: WarState, now: number): { readonly who: string; readonly at: number } | undefined =>
  attackersOf(war)
    .filter(({ at }) => at > Math.max(now + ARRIVED_MS, war.shield ?? 0))
    .sort((a, b) => a.at - b.at)[0];

/** When a shield of this kind would end that he buys now. */
const shieldEnd = ({ war }: GameUi, kind: ShieldKind, now: number): number =>
  Math.max(now, war?.shield ?? 0) + SHIELD_KINDS[kind].ms;

/** What a shield does, read before it is paid: for how long, whom it turns away, and when he can have the next one. */
function shieldTerms(ui: GameUi, now: number): string {
  const end = shieldEnd(ui, SHIELD, now);
  const shut = shutOut(ui, end, now, true);
  const n = shut.length;
  const raiders = shutOut(ui, end, now, false).length;
  const kinds = [
    raiders > 0 && t('war.shield.many', { n: raiders }),
    n > raiders && t('war.shield.robbers', { n: n - raiders }),
  ];
  const foe = n > 2 ? kinds.filter(Boolean).join(' + ') : esc(spoken(listed(shut, ' + ')));
  const { ms } = SHIELD_KINDS[SHIELD];
  return joined([
    t('war.shield.time', { h: ms / HOUR_MS }),
    n > 0 && t('war.shield.turns', { n, foe }),
    t('war.shield.next', { h: (ms + SHIELD_PAUSE_MS) / HOUR_MS }),
  ]);
}

/** Leads to the shields that last longer, on the card of his own city; it stands beside the question, in place of the call. */
function longerButton(): string {
  const [, ...longer] = Object.values(SHIELD_KINDS);
  return button('shields', `${longer.map(({ ms }) => t('war.shield.time', { h: ms / HOUR_MS })).join(', ')} …`);
}

/** Until when Raid Hour keeps him from a shield; the server may not have said yet that it is over. */
const hourEnd = ({ war }: GameUi, now: number): number => (war?.hour?.on && war.hour.to > now ? war.hour.to : 0);

/** The shield's button waits for a second press. */
const asks = ({ askedAt }: Dangers): boolean => performance.now() - askedAt < ASK_MS;
const priceNow = ({ home, dangers }: GameUi): number => (asks(dangers) ? dangers.asked : shieldPrice(home, SHIELD));

/**
 * Where no shield can be had, its button says why; it doesn't shine then, nor where it costs more than it saves. `k`: on the line of
 * this danger.
 */
export function shieldButton(ui: GameUi, now: number, stake: number, k = ''): string {
  const { home, war, dangers } = ui;
  const hour = hourEnd(ui, now);
  if (hour) {
    const end = changeNote(t('war.shield.hourEnd', { time: untilText(hour, now) }));
    return textButton('act', 'shieldUp', k, t('war.shield.hour') + end, { cls: 'sm', dis: t('war.req.hour') });
  }
  const price = priceNow(ui);
  const waits = (war?.shieldCd ?? 0) - now;
  const off = waits > 0 || home.treasury < price;
  const sure = !off && asks(dangers);
  const text = t('war.shield.up', { n: fmtNum(price) });
  const change = waits > 0 ? t('war.map.cd', { time: durationText(waits) }) : off ? '' : shieldTerms(ui, now);
  const label = (sure ? sureLabel(`${t('ally.sure')} 💰${fmtNum(price)}`, text) : text) + changeNote(change);
  const cls = classes('sm', sure ? 'red' : !off && price <= stake && 'gold');
  return textButton('act', 'shieldUp', k, label, { cls, sure, cost: price });
}

/** How many of his heroes meet them. */
function meetText({ home }: GameUi, [few, many]: KnownOdds['meet']): string {
  const n = few < many ? `${few}–${many}` : `${many}`;
  // Those of his other city are no less his: he would wonder where they stay.
  const ours = home.realm ? 'war.danger.oursOld' : 'war.danger.ours';
  return t(many < 1 ? 'war.danger.guards' : ours, { n, all: home.heroes.length });
}

/** Who comes at a call to the wall, and before it how it will end then: later the raid's own line says how many, and that. */
export function callChange(known: KnownOdds | undefined): string {
  if (!known) return '';
  const { mustered, call } = known;
  const { meet, first } = call;
  const [without, called] = [raidersOdds(call.without), raidersOdds(call.called)];
  const [, n] = meet;
  const still = called === 2 && without === 2;
  // Those who have fallen may be up again by then: they can't be named yet.
  const up = first.filter(({ state }) => state !== 'dead');
  const named = n < 1 || up.length > 0;
  const how = n < 1 ? 'guards' : mustered ? 'first' : 'yours';
  const who = named && t(`war.danger.${how}`, { n, names: esc(up.map(({ name }) => firstName(name)).join(', ')) });
  // Where it stays open, the number says what the call is worth.
  const worth = called === 1 && without === 1 && t('war.danger.then', { times: fmtDecimal(call.called) });
  const end = !mustered && (worth || t(still ? 'war.danger.still' : `war.danger.odds.${called}`));
  return changeNote(joined([who, end, t('war.danger.idle')]));
}

/** Calls them for what strikes then, or sends them home. A call ends with the first strike, whoever's it is. */
function callButton(ui: GameUi, war: WarState, at: number, change = '', called = ''): string {
  const now = ui.serverNow();
  const ends = callEnds(war, at, now);
  const first = ends < at && attackersOf(war).find((one) => one.at === ends);
  const note = first ? changeNote(t('war.muster.first', { foe: esc(first.who) })) : change;
  return musterButton(ui.home, ends, now, note, called);
}

/** The call to the wall for a raid; while the shield's button asks, what else he can buy stands in its place. */
export const raidCall = (ui: GameUi, war: WarState, at: number, known: KnownOdds | undefined, called = ''): string =>
  asks(ui.dangers) ? longerButton() : callButton(ui, war, at, callChange(known), called);

/** Who meets whom, and how much stronger raiders are: what decides that isn't the power that stands beside each hero. */
function sidesHtml(
  ui: GameUi,
  known: KnownOdds,
  { n, march: { part = 'treasury' } }: Incoming,
  allies: string,
): string {
  const row = (icon: string, who: string): string => `<b>${icon}</b><span>${who}</span>`;
  const [, many] = known.meet;
  // Whoever is out on his orders isn't late, nor is anybody who has been called.
  const rest = many > 0 && many < leftBehind(ui.home, new Set());
  const why = rest ? `: ${t(known.mustered ? 'war.danger.gates' : 'war.danger.gone')}` : '';
  const wall = wallLevel(ui.home) > 0 && wallRaidDefense(ui.home) === 0 && t('war.danger.wall');
  const home = joined([meetText(ui, known.meet) + why, wall]);
  const times = fmtDecimal(known.times);
  const theirs = t('war.danger.theirs', { n, times, part: esc(raidPartLabel(part)) });
  return `<span class="sides">${row('⚔️', theirs)}${row('🛡️', home)}${allies && row('🤝', allies)}</span>`;
}

const toCourt = (): string => (courtOpen() ? '' : button('kk', t('war.banner.toCourt')));

function courtDanger(ui: GameUi, now: number): Danger[] {
  const { realm } = ui.home;
  const { an, anBy, lk = 0, lkBy, lkId } = realm?.kk ?? {};
  if (realm && lkBy) {
    const text = `${t('war.banner.besieged', { foe: lkBy, time: clock(1000 * lk) })}. ${t('war.banner.alone')}`;
    const stake = courtPotential(realm)?.max ?? 0;
    const film = lkId ? button('kkWatch', t('war.toast.watch'), `${lkId} 📯 ${lkBy} → ${ui.account}`, true) : '';
    const who = t('war.danger.besieged', { foe: lkBy });
    return [{ k: 'siege', icon: '🪨', who, at: now + 1000 * lk, stake, text, film, deeds: toCourt() }];
  }
  // The server takes a moment to call off what a shield prevents.
  if (!realm || an === undefined || (ui.war?.shield ?? 0) > now) return [];
  const left = Math.max(0, an - SIEGE_DUE);
  const stake = courtPotential(realm, left)?.max ?? 0;
  const who = t('war.danger.siege', { foe: anBy || '?' });
  const text = t(left > 0 ? 'war.banner.court' : 'war.banner.courtNow', { foe: anBy || '?', time: clock(1000 * left) });
  const deeds = toCourt() + (left > 0 ? shieldButton(ui, now, stake, 'court') : '');
  return [{ k: 'court', icon: '🪨', who, at: now + 1000 * left, stake, text, deeds }];
}

/** The next sum of two figures above it. */
function roundUp(gold: number): number {
  const step = 10 ** Math.max(0, Math.floor(Math.log10(Math.max(1, gold))) - 1);
  return step * Math.ceil(gold / step);
}

/**
 * The moves that will play against that raid, and what they cost at most: the report mustn't be the first to name them. They stand
 * below the tactics, which a phone has no room for otherwise.
 */
function movesHtml({ home }: GameUi, { mv }: WarState, raid: string): string {
  if (!mv) return '';
  const chosen = movesAgainst(raid, mv.def ?? null, mv.once);
  const moves: readonly string[] = chosen ?? DEFAULT_MOVES.slice(0, mv.slots);
  if (moves.length === 0) return '';
  const list = moves.map((id) => t(`war.mv.${id}`)).join(', ');
  const gold = fmtNum(roundUp(mostFee(home, moves.length)));
  return `<span class="wtac"><small>${t(chosen ? 'war.danger.moves' : 'war.danger.auto', { list, gold })}</small></span>`;
}

/**
 * The most that danger `k` may take, which strikes at `at`. What he has read holds, unless he has spent much since, or has got more
 * than he usually earns. `cap`: minutes of income, the most that may be taken; 0 for no limit. `mul`: the factor of the usual loot.
 */
function stakeOf(ui: GameUi, k: string, part: string, at: number, cap = 0, mul = 1): number {
  if (!isRaidTarget(part)) return 0;
  const { home, dangers } = ui;
  const { treasury } = home;
  const gold = mul * mostLoot(home, part, Math.max(0, at - ui.serverNow()) / MINUTE_MS, cap);
  const read = dangers.stakes.get(k);
  if (read && gold <= read.gold && treasury > (1 - SAME_WEALTH) * read.treasury) return read.gold;
  const most = roundUp(gold);
  dangers.stakes.set(k, { gold: most, treasury });
  return most;
}

/** Seconds count only at the end; before that they would have it read like a time of day. */
const CLOCK_MS = 10 * MINUTE_MS;
const clock = (ms: number): string =>
  ms < CLOCK_MS ? fmtClock(ms / 1000) : playedText(MINUTE_S * Math.ceil(ms / MINUTE_MS));

/** Of the old city, above whose treasury he may not stand just now. */
const atHome = ({ s }: GameUi): Pick<Danger, 'place'> => ({ place: cityMark(s, 0) });

/** They will probably win: whoever comes after them finds the shield that a plundering brings. */
const plunders = (known: KnownOdds | undefined): boolean => known?.worst === 2 && known.odds > 0;

function raids(ui: GameUi, war: WarState, now: number): Danger[] {
  const all = incomingMarches(war).map((raid) => {
    const { part = 'treasury' } = raid.march;
    const known = isRaidTarget(part) ? raidOdds(ui, war, raid, part) : undefined;
    const k = `in${raid.id}`;
    // Only of Realm Lords nobody knows how strong they are.
    const held = known?.odds === 0;
    const gold = held ? 0 : stakeOf(ui, k, part, raid.march.arrive, raid.pw ? 0 : THREAT_LOOT_MINUTES, known?.mul);
    return { raid, part, known, k, gold };
  });
  // What a shield saves: the first who wins plunders, and the shield after that turns the others away.
  const first = all.find(({ known }) => plunders(known));
  const isLate = (raid: Incoming): boolean => first !== undefined && raid.march.arrive > first.raid.march.arrive;
  const stakeIn = (place: string): number =>
    Math.max(...all.map(({ raid, part, gold }) => (part === place && !isLate(raid) ? gold : 0)));
  return all.map(({ raid, part, known, k, gold: stake }) => {
    const { march, id, foe, n, lords } = raid;
    const { arrive: at, depart: since, dtac } = march;
    const who = partyName(foe, lords);
    const text = t('war.banner.in', { foe: who, part: raidPartLabel(part), n, time: clock(at - now) });
    const call = raidCall(ui, war, at, known);
    const before = isLate(raid) ? first : undefined;
    const saves = stakeIn(before?.part ?? part);
    const deeds =
      call + shieldButton(ui, now, saves, k) + tacticPicker('def', dtac, id, war.tac) + movesHtml(ui, war, id);
    // Whom that shield turns away may be worth more than what this one takes.
    const later = attackersOf(war).some((one) => one.at > at);
    // Of two raids on one treasury the lesser one may take more, and the greater one says why; in Raid Hour it may be the other way
    // round.
    const unlike =
      known &&
      all.some(
        (one) => one.part === part && one.gold && one.known && one.raid.pw < raid.pw && one.known.mul > known.mul,
      );
    const turns = before
      ? t('war.danger.before', { foe: esc(partyName(before.raid.foe, before.raid.lords)) })
      : later && t('war.danger.after');
    const falls = known?.odds
      ? [turns && `<b>${turns}</b>`, t('war.danger.fall'), unlike && t('war.danger.unlike')]
      : [];
    // Who holds by himself needn't read that nobody comes.
    const asked = (falls.length > 0 && ui.windows.social?.hasAllies()) || helpersOf(war, at).length > 0;
    const sides = known && {
      sides: sidesHtml(ui, known, raid, asked ? alliesText(war, at, now) : ''),
      fall: joined(falls),
      ...(known.odds === 0 && { prize: known.prize }),
      ...(before && turns && known.odds && { late: turns }),
    };
    const end = { odds: known?.odds, stake, saves, text, deeds, ...sides };
    return { k, ...atHome(ui), icon: '⚔️', who, as: 'war.danger.raid', n, at, since, ...end };
  });
}

function announced(ui: GameUi, war: WarState, now: number): Danger[] {
  const { bossIn, threats = [] } = war;
  const list = threats.map(({ id, at: leaves, byName: who, part }): Danger => {
    const at = leaves + THREAT_ROAD_MS;
    const text = t('war.banner.threat', { foe: who, part: raidPartLabel(part), time: clock(at - now) });
    const k = `th${id}`;
    const stake = stakeOf(ui, k, part, at, THREAT_LOOT_MINUTES);
    const deeds = callButton(ui, war, at) + shieldButton(ui, now, stake, k);
    return { k, ...atHome(ui), icon: '📜', who, as: 'war.danger.raid', at, stake, text, deeds };
  });
  const boss = bossIn && MAP_BOSSES.find(({ tier }) => tier === bossIn.tier);
  if (boss) {
    const { arrive: at } = bossIn;
    const text = t('wb.banner.in', { boss: boss.name, time: clock(at - now) });
    const stake = stakeOf(ui, 'boss', 'treasury', at, 0, boss.loot);
    const deeds = callButton(ui, war, at) + shieldButton(ui, now, stake, 'boss') + movesHtml(ui, war, 'boss');
    list.push({ k: 'boss', ...atHome(ui), icon: boss.icon, who: boss.name, at, stake, text, deeds });
  }
  return list;
}

/** What robbers would take, in gold. */
const worthOf = ({ home }: GameUi, { gold, goods }: SentItems): number =>
  CARAVAN_ROB_SHARE * Object.entries(goods).reduce((sum, [id, n]) => sum + n * goodBasePrice(home, id), gold);

/** From whom a caravan of his comes, or to whom it goes. */
function wayOf({ caravans }: WarState, car: number): string {
  const { direction, name = '' } = caravans?.find(({ id }) => id === car) ?? {};
  const you = t('world.card.you');
  return direction ? (direction === 'to' ? `${name} → ${you}` : `${you} → ${name}`) : '';
}

/**
 * Whose heroes are after a caravan that he has sent, or that comes to him. A shield saves it, too: he reads of one that costs less
 * than they would take.
 */
function robbers(ui: GameUi, war: WarState, now: number): Danger[] {
  const { robbers: all = [], marches } = war;
  const plunderer = incomingMarches(war).find(({ id }) => plunders(ui.dangers.odds.get(id)));
  return all.flatMap(({ id, car, byName: who, arrive: at, escort = 0, mates = [], load, of, ...sides }): Danger[] => {
    if (of) return [];
    const { n, pw, guards = 0 } = sides;
    const odds = pw ? oddsOf(pw, [guards, guards]) : undefined;
    const held = odds === 0;
    // The shield after a plundering keeps his caravans, too.
    const first = !held && plunderer && plunderer.march.arrive < at ? plunderer : undefined;
    const spared = first ? ` ${t('car.note.spared', { foe: partyName(first.foe, first.lords) })}` : '';
    const rides = escort > now + CHOOSES_MS;
    const guarded = marches.some((march) => march.kind === 'esc' && march.car === car);
    const late = rides || guarded ? '' : ` ${t('car.note.late')}`;
    // Nobody misses an escort that isn't needed.
    const help = held || first ? '' : mates.length ? ` ${t('car.note.mates', { names: mates.join(', ') })}` : late;
    const list = load && spoken(listed(sentItems(load)));
    // Of gold he reads how much is at stake.
    const carries = !held && list && Object.keys(load.goods).length ? ` ${t('car.note.load', { list })}` : '';
    const end = odds !== undefined && t(`war.danger.odds.${odds}`);
    const met = pw && end ? ` ${t('car.note.guards', { n: percent(guards / pw), end })}` : '';
    const caravan = spoken(caravanWords(war, car));
    // Beside it the caravan's card says to the second when it is there.
    const text = t('car.toast.robber', { foe: who, caravan, time: fmtLeft(at - now) }) + carries + met + spared + help;
    const stake = held ? 0 : Math.floor(CARAVAN_ROB_SHARE * (load?.gold ?? 0));
    const time = clock(escort - now);
    const until = changeNote(t('car.note.leave', { time }));
    const needed = !held && !first;
    const closes = rides && needed ? { at: escort, text: t('car.note.within', { time }) } : undefined;
    const ride = rides ? button('caravan', t('car.card.escort') + until, String(car), needed) : '';
    const worth = load && !held ? worthOf(ui, load) : 0;
    const deeds = ride + (worth >= shieldPrice(ui.home, SHIELD) ? shieldButton(ui, now, worth, `rob${id}`) : '');
    const sight = { k: `rob${id}`, icon: '🐫', who, way: wayOf(war, car), ...(n && { n }) };
    const robber = { ...sight, at, closes, odds, stake, text, deeds };
    return [{ ...robber, as: 'war.danger.robber', ...(list && !stake && !held && { load: list }) }];
  });
}

const recallButton = (march: number, all = false): string =>
  button('rallyRecall', t(all ? 'ally.rally.off' : 'ally.rally.recall'), String(march));

/** A raid or a rally of his whose goal has a shield up by now: they will turn back there. */
function turned(war: WarState, now: number): Danger[] {
  const { me, marches, rallies = [] } = war;
  const shut = (foe: string) => ({ icon: '🛡️', who: t('war.danger.shut', { foe }), stake: 0, vain: true });
  const raids = marches.flatMap(({ id, from, rally, toName: foe, shield, arrive: at, n }): Danger[] => {
    if (!shield || rally !== undefined || from !== me) return [];
    const text = t('war.toast.raidShield', { foe, time: clock(shield - now) });
    return [{ k: `m${id}S`, ...shut(foe), at, text, deeds: recallButton(id), n }];
  });
  const together = rallies.flatMap((rally): Danger[] => {
    const { id, mine, by, toName: foe, shield = 0, end, arrive: at = end, heroes } = rally;
    if (!shield || !(mine || by === me)) return [];
    const party = recallable(rally, war);
    const text = t('war.toast.rallyShield', { foe, time: clock(shield - now) });
    const deeds = party ? recallButton(party.id, by === me) : '';
    return [{ k: `r${id}S`, ...shut(foe), at, text, deeds, ...(heroes && { n: heroes }) }];
  });
  return [...raids, ...together];
}

/** Others have broken into a keep of his alliance. */
const keepDangers = ({ keepAttacks }: GameUi): Danger[] =>
  [...keepAttacks].map(([keep, { name, by, text, until }]) => ({
    ...{ k: `keep${keep}`, icon: '🏰', who: `${by} → ${name}`, at: until, sometime: true, stake: 0, text },
    deeds: button('homeKeep', t('home.guards'), String(keep), true),
  }));

const attacks = (ui: GameUi, war: WarState, now: number): Danger[] => [
  ...raids(ui, war, now),
  ...announced(ui, war, now),
  ...robbers(ui, war, now),
];

/** Whoever has feared somebody wants to hear that he needn't any more, also when he comes out of a room. */
const RELIEF_MS = 10 * MINUTE_MS;

/** The word that names them; whoever is after his caravans has one of his own. */
const shutName = (shield: number, key = 'war.toast.turns'): string => `${key} ${shield}`;
const CARS = 'car.toast.turns';

/** Those of whom he hasn't heard yet that they will find his shield up. */
function spare(ui: GameUi, war: WarState, shield: number, now: number): Danger[] {
  const { spared } = ui.dangers;
  const coming = attacks(ui, war, now).filter(({ at }) => at > now);
  // A shield that has dropped since turns nobody away: the next one is told anew.
  for (const { k, at } of coming) if (at > shield) spared.delete(k);
  const shut = coming.filter(({ k, at }) => at <= shield && !spared.has(k));
  for (const { k, stake } of shut) spared.set(k, stake);
  return shut;
}

/** This shield is up: no word of its own names whom it turns away where he reads that elsewhere. */
function nameOnce(ui: GameUi, shield: number): void {
  // The server's clock may differ a little, and an earlier shield ends hours before.
  if (shield <= ui.dangers.toldTill - MINUTE_MS) return;
  ui.dangers.toldTill = Number.POSITIVE_INFINITY;
  ui.heard(shutName(shield));
  if (ui.dangers.toldCars) ui.heard(shutName(shield, CARS));
}

/** Whom the shield turns away that stands until then, for whoever tells him of it. */
export function shutBy(ui: GameUi, end: number, now: number, cars = false): string[] {
  ui.dangers.toldTill = end;
  ui.dangers.toldCars = cars;
  if (ui.home.realm?.kk?.an !== undefined) ui.dangers.spared.set('court', 0);
  // The server may have raised it before this page hears why.
  nameOnce(ui, ui.war?.shield ?? 0);
  return shutOut(ui, end, now, cars);
}

/** He has bought a shield: until when it stands, and who turns back before it. */
export function shieldRaised(ui: GameUi, kind: ShieldKind): Words {
  const now = ui.serverNow();
  const end = shieldEnd(ui, kind, now);
  return shieldWords('war.toast.till', end, now, shutBy(ui, end, now, true));
}

/** Who will find the lord's shield up: his line goes, and one word for all says why. */
export function tellShutOut(ui: GameUi, war: WarState): void {
  const { now, shield = 0 } = war;
  nameOnce(ui, shield);
  // Before the film has begun it would give away how that ends, and a report may say the same.
  if (ui.dangers.film || ui.dangers.fetched > 0) return;
  const shut = spare(ui, war, shield, now);
  for (const key of [CARS, 'war.toast.turns']) {
    const all = shut.filter(({ k }) => k.startsWith('rob') === key.startsWith('car'));
    if (all.length === 0) continue;
    const text = said(key, { foe: listed(all.map(({ who }) => who)), time: untilText(shield, now) });
    // Whoever still watches the battle that has brought him the shield would read there how it ends.
    const watches = !ui.onScreen.covered || Boolean(ui.view.battleNews);
    ui.tell({ k: shutName(shield, key), rank: 'word', ...(watches && { w: 0 }), text, until: now + RELIEF_MS });
  }
}

/** Who was on his way and has given it up: his line goes, and a word says so. */
export function tellGone(
  ui: GameUi,
  before: WarState,
  { marches, robbers: left = [], now, shield = 0 }: WarState,
): void {
  const early = (at: number): boolean => at > Math.max(now + ARRIVED_MS, shield);
  const relieve = (k: string, text: Words): void => void ui.tell({ k, rank: 'word', text, until: now + RELIEF_MS });
  for (const { id, foe, march } of incomingMarches(before)) {
    const { rally, arrive } = march;
    const comes = marches.some((one) => one.id === march.id || (rally !== undefined && one.rally === rally));
    if (!comes && early(arrive)) relieve(`in${id} gone`, said('war.toast.gone', { foe }));
  }
  for (const { id, car, byName: foe, arrive, of } of before.robbers ?? []) {
    if (of || left.some((one) => one.id === id) || !early(arrive)) continue;
    relieve(`rob${id} gone`, said('car.toast.gone', { foe, caravan: caravanWords(before, car) }));
  }
}

/** He sees his gate defended, or is about to, and hasn't read yet how that has ended. */
function watchesGate({ dangers, desk, view }: GameUi): boolean {
  const film = view.battleNews || dangers.film;
  return isHit(film) && desk.list.some(({ k }) => k === film);
}

/** Where he has unfolded one, monsters are only named beside it. */
function raidIsNear({ dangers, war, watching, serverNow }: GameUi): boolean {
  if (!war || watching !== null || dangers.picked.open) return false;
  const now = serverNow();
  return firstStrike(war, now) - now < MONSTERS_WAIT_MS;
}

/**
 * Monsters wait behind the bell: he watches his gate defended, or away from the city, where there is one place for all, a lord's raid
 * is minutes away or a slip says how it has ended.
 */
export const monstersWait = (ui: GameUi, place: Scene['place']): boolean =>
  watchesGate(ui) || (place !== 'city' && (ui.siege !== null || raidIsNear(ui) || [...ui.turns.lying].some(isHit)));

function dangersOf(ui: GameUi): Danger[] {
  const { siege, war, watching } = ui;
  const now = ui.serverNow();
  // Whoever comes behind his shield turns round.
  const comes = ({ at }: Danger): boolean => at > Math.max(now, war?.shield ?? 0);
  const coming = war ? attacks(ui, war, now).filter(comes) : [];
  if (watching !== null) return coming.sort((a, b) => a.at - b.at).map(fromAbroad);
  const others = [...(war ? turned(war, now) : []), ...keepDangers(ui)].filter(({ at }) => at > now);
  // What strikes soonest and costs most comes first: by the gold for each minute that is left. As they come nearer, two of them
  // change places once at most. What will probably be beaten off, or find a shield, comes after all that won't.
  const oddsFor = ({ k }: Danger): KnownOdds | undefined => ui.dangers.odds.get(k.slice(2));
  const lost = Math.min(...coming.flatMap((one) => (plunders(oddsFor(one)) ? one.at : [])));
  const isShut = (one: Danger): boolean => one.at > lost && coming.includes(one);
  const weightOf = (one: Danger): number =>
    oddsFor(one)?.worst === 0 || isShut(one) ? 0 : one.stake / Math.max(MINUTE_MS, one.at - now);
  const all = [...courtDanger(ui, now), ...coming, ...others];
  all.sort((a, b) => weightOf(b) - weightOf(a) || a.at - b.at);
  // But the raid that has its card over the city by now comes before all that strikes later, elsewhere, too.
  const next = all.find((one) => one.k === `in${siege?.id}` && weightOf(one) > 0);
  const first = next ? all.slice(0, all.indexOf(next) + 1).filter(({ at }) => at <= next.at) : [];
  return [...new Set([...first, ...all])];
}

/** Whoever visits another city has his own neither before him nor in hand: the way home is all that helps. */
const fromAbroad = (danger: Danger): Danger => ({
  ...{ ...danger, place: `${t('war.danger.own')}: `, stake: 0 },
  deeds: button('goHome', t('world.card.home'), '', true),
});

const isRaid = (k: string): boolean => k.startsWith('in');

/** It strikes before long, or it will soon be too late to help: its line stays before him. */
const isNear = ({ at, closes, vain }: Danger, now: number): boolean => !vain && (closes?.at ?? at) - now < STANDS_MS;

const isNew = ({ met }: Dangers, k: string): boolean => {
  const now = performance.now();
  if (!met.has(k)) met.set(k, now);
  return now - (met.get(k) ?? now) < UNFOLDED_MS;
};
/** He has asked for the list of all, and may have folded or unfolded a line of it since. */
export const isListed = ({ picked }: Dangers): boolean => (picked.k === ALL ? picked.open : picked.listed === true);
const isOpen = ({ picked }: Dangers, k: string, otherwise = false): boolean =>
  picked.k === k ? picked.open : otherwise;

/** The raid whose orders he had before him has struck: those for the next one take their place if it is near by then, not later. */
function unfoldNext(dangers: Dangers, coming: readonly Danger[], now: number): void {
  const { picked } = dangers;
  if (!picked.open || !isRaid(picked.k) || coming.some(({ k }) => k === picked.k)) return;
  const next = coming.filter(({ k, at }) => isRaid(k) && at - now < MONSTERS_WAIT_MS).sort((a, b) => a.at - b.at)[0];
  dangers.picked = next ? { ...picked, k: next.k } : { ...picked, k: '', open: false };
}

/** He presses something on an unfolded line: it stays for what comes of it, also where it has unfolded by itself. */
export function stayOpen(dangers: Dangers): void {
  const at = performance.now();
  dangers.picked = { ...dangers.picked, at };
  for (const k of dangers.met.keys()) if (isNew(dangers, k)) dangers.met.set(k, at);
}

/** No line begins with the dot between two facts, and none stands after a sentence. */
const joined = (facts: readonly (string | number | false | undefined)[]): string =>
  facts
    .filter(Boolean)
    .join('\u00a0· ')
    .replaceAll(' · ', '\u00a0· ')
    .replace(/([.!])\u00a0· /g, '$1 ');

const endOf = ({ odds }: Danger): string => (odds === undefined ? '' : unbroken(`🛡️ ${t(`war.danger.odds.${odds}`)}`));

/** How it will probably end, and what it may take or bring: the same words on a line and on a raid's card. */
export const riskOf = (danger: Danger): string => {
  const { stake, load, prize = 0 } = danger;
  const gold =
    stake > 0 ? `≤${fmtNum(stake)}\u00a0💰` : prize > 0 && unbroken(t('war.danger.prize', { n: fmtNum(prize) }));
  return joined([endOf(danger), load ?? gold]);
};

/** One line that says who, how many, when and for how much; unfolded why, too, and what can be done. */
function lineHtml(danger: Danger, now: number, open: boolean): string {
  const { icon, who, as, way = '', n, at, closes, sometime, stake, text, sides, fall, late, film = '' } = danger;
  const { deeds, k, place = '' } = danger;
  // A finger that means the line needn't find its arrow.
  const words = `<span data-act="danger" data-v="${esc(`${k}:${open ? 0 : 1}`)}">`;
  const fold = `<button class="evx" title="${esc(t('war.danger.deeds'))}">${open ? '▴' : '▾'}</button>`;
  const name = `${place}${icon} <b>${esc(as ? t(as, { foe: who }) : who)}</b>`;
  const left = !sometime && at - now >= 1000 && `⏳\u00a0${clock(at - now)}`;
  if (open) {
    const loss = stake > 0 && t('war.danger.stake', { n: fmtNum(stake) });
    const all = sides
      ? joined([name, left, riskOf(danger)]) + sides + (fall && `<small>${fall}</small>`)
      : esc(joined([place + text, loss]));
    return `<div class="banner war-in danger open">${words}${fold}${all}</span>${deeds}${film}</div>`;
  }
  const risk = late ? joined([endOf(danger), late]) : riskOf(danger);
  const first = closes && `⏳\u00a0${unbroken(closes.text)}`;
  const facts = joined([name, first, unbroken(esc(way)), n && `${n}\u00a0👥`, !first && left, risk]);
  return `<div class="banner war-in danger">${words}${fold}${facts}</span>${film}</div>`;
}

/**
 * Whoever comes back to the page, or from his other city, finds them on their way: only the first line is news, the others stand
 * behind it.
 */
function findOthers({ dangers, turns, s, siege }: GameUi, coming: readonly Danger[], now: number): void {
  const [, ...others] = coming.filter(({ k }) => k !== `in${siege?.id}`);
  const back = dangers.city !== undefined && dangers.city !== s.world;
  dangers.city = s.world;
  for (const danger of others) {
    const { k, since = now } = danger;
    const found = back || (!dangers.met.has(k) && now - since > FOUND_MS);
    if (found && isNear(danger, now)) flagTold(turns, k, performance.now());
  }
}

/**
 * All dangers, the first of them that whose turn it is. One that strikes in hours is told as it appears, then waits behind the bell
 * until it is near, and only counts beside the line of a nearer one; a siege that has been declared is near from the beginning.
 */
export function dangerNotes(ui: GameUi, place: Scene['place']): Situation[] {
  const now = ui.serverNow();
  const { dangers, eventCard, siege, turns } = ui;
  // Over that film hangs only what strikes at once, or is new: whom a shield has turned away would be missed, and give the end away.
  const films = watchesGate(ui);
  const coming = dangersOf(ui);
  findOthers(ui, coming, now);
  unfoldNext(dangers, coming, now);
  const all = coming.map((danger) => {
    const { k, at, vain, sometime } = danger;
    const open = isListed(dangers) || isOpen(dangers, k);
    const strikes = !vain && !sometime && at - now < LAST_MS;
    const near = k === 'court' || isNear(danger, now);
    return { k, at, danger, open, strikes, presses: open || strikes || !isRead(turns, k) || (near && !films) };
  });
  const list = inTurn(turns, [...all.filter(({ presses }) => presses), ...all.filter(({ presses }) => !presses)]);
  const gone = (k: string): boolean => !all.some((one) => one.k === k);
  for (const k of dangers.met.keys()) if (gone(k)) dangers.met.delete(k);
  for (const k of dangers.stakes.keys()) if (gone(k)) dangers.stakes.delete(k);
  for (const id of dangers.odds.keys()) if (gone(`in${id}`)) dangers.odds.delete(id);
  const card = siege && `in${siege.id}`;
  dangers.carded = list.find(({ k }) => k === card)?.danger;
  const line = list.some(({ k, presses }) => presses && !(place === 'city' && k === card));
  // An unfolded line has no room below a raid's card, nor on a phone above the choices of an event, and would cover a window.
  const chooses = eventCard.evOpen !== '' && onPhone();
  const unfolds = !card && !chooses && place === 'city' ? list[0]?.k : undefined;
  return list.map(({ k, danger, open, strikes, presses }) => {
    const { at, vain, icon, who, as } = danger;
    const name = `${icon} ${esc(as === 'war.danger.robber' ? t(as, { foe: who }) : who)}`;
    const html = lineHtml(danger, now, isOpen(dangers, k, isNew(dangers, k) && k === unfolds && !isListed(dangers)));
    const far = at - now >= HOLDS_MS && isRead(turns, k) && k !== 'court' && !open;
    const how = presses || (line && !vain) ? { stands: true } : { box: true };
    return { k, hot: true, at, name, html, ...how, far, open, strikes, ...(k === card && { carded: true }) };
  });
}

/** A shield keeps everybody away, and calls a declared siege off. The first press only asks, as on the map. */
export async function raiseShield(ui: GameUi, k: string): Promise<void> {
  const { dangers, flags, home, war } = ui;
  const n = priceNow(ui);
  if (home.treasury < n) {
    ui.toast(t('war.err.gold', { n }), 'err');
    return;
  }
  const now = performance.now();
  const had = Math.max(hourEnd(ui, ui.serverNow()), war?.shieldCd ?? 0) <= ui.serverNow();
  const answers = had && asks(dangers);
  dangers.askedAt = had && !answers ? now : Number.NEGATIVE_INFINITY;
  dangers.asked = n;
  // The line that he has pressed stays unfolded for his answer.
  if (k) dangers.picked = { k, open: !answers, listed: isListed(dangers), at: now };
  flags.lookedAt = Number.NEGATIVE_INFINITY;
  if (had && !answers) return;
  const { err } = await call('requestShield', { kind: SHIELD });
  if (err) ui.toast(warErrText(err), 'err');
}
