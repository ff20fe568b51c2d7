import { raidHourWindow } from '../../core/calendar';
import { t } from '../../core/i18n';
import { twoDigitStep } from '../../core/math';
import { MINUTE_MS } from '../../core/spans';
import type { Hero } from '../../core/types/hero';
import { lordCalls } from '../../game/defence/muster';
import {
  ALL_AT_HOME,
  leastPrize,
  lootFactor,
  ownDefence,
  type RaidOutlook,
  raidOutlook,
  strongest,
} from '../../game/defence/raiddefence';
import { type Odds, openOdds, raidersOdds, raidLeans, WOBBLE } from '../../game/online/odds';
import { DEFENCE_MOVE_SHARE, movesAgainst, RAID_HOUR_MUL, type RaidPart } from '../../game/online/war';
import type { WarState } from '../../net/records/war';
import { firstStrike, helpersOf, type Incoming } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';

/** How a raid on his city will probably end: one number says how much stronger the raiders are, and decides its word. */

/** Odds are kept for so long: they take a look at every hero. */
const FRESH_MS = 15_000;
/** So many of those who come first have room on the button. */
const NAMED = 3;
/** Whoever is called later than so long before a raid may not be home in time. */
const WAY_HOME_MS = MINUTE_MS;

export interface KnownOdds {
  readonly at: number;
  /** Whether he had called his heroes by then, and how many moves he plays. */
  readonly mustered: boolean;
  readonly moves: number;
  /** The raiders' chance: low, even, high. */
  readonly odds: Odds;
  /** How many times as strong they are as all who will meet them: his heroes, guards, towers and guests, with his moves. */
  readonly times: number;
  /** How many of his heroes are there in time. */
  readonly meet: RaidOutlook['meet'];
  /** Power of the allies' heroes who are there in time: he reads at once what help on its way is worth. */
  readonly guests: number;
  /** What a call to the wall makes of it: so many heroes meet them then, who comes first, and how it ends without it and with it. */
  readonly call: {
    readonly meet: RaidOutlook['meet'];
    readonly first: readonly Hero[];
    readonly without: number;
    readonly called: number;
    /** The raiders' chance without it and with it. */
    readonly odds: readonly [without: Odds, called: Odds];
  };
  /** The share of the usual loot that they may carry off: who is much stronger gets less, in Raid Hour all get more. */
  readonly mul: number;
  /** The gold that it brings at least to beat them off. */
  readonly prize: number;
  /** The worst that has been read of it: lines don't change places each time that heroes come and go. */
  readonly worst: Odds;
}

/** They will probably win: whoever comes after them finds the shield that a plundering brings. */
export const plunders = (known: KnownOdds | undefined): boolean => known?.worst === 2 && known.odds > 0;

/** Power of the allies' heroes who are in his city by then. */
const guestsOf = (war: WarState, by: number): number => helpersOf(war, by).reduce((sum, { pw = 0 }) => sum + pw, 0);

/** How many moves he plays against a raid; those that nobody has chosen play by themselves. */
const movesOf = ({ mv }: WarState, raid: string): number =>
  mv ? (movesAgainst(raid, mv.def ?? null, mv.once)?.length ?? mv.slots) : 0;

/** A call to the wall ends with the first strike, whoever's it is: for the next one he calls anew. */
export const callEnds = (war: WarState, at: number, now: number): number => Math.min(at, firstStrike(war, now));

/** What he has read of a prize stands until it may be less, or is clearly more. */
function steadyPrize(gold: number, read = 0): number {
  if (read <= gold && gold < 1.5 * read) return read;
  const step = twoDigitStep(gold);
  return step * Math.floor(gold / step);
}

/** The word for that: of one that may end either way, too, he reads how it will rather end. */
export function raidWord(times: number, odds: Odds): string {
  const leans = raidLeans(times);
  return t(odds === 1 && leans !== 1 ? `war.danger.leans.${leans}` : `war.danger.odds.${odds}`);
}

/** As he reads it, in tenths. What he has read stands until it is clearly no longer so. */
function steadyTimes(times: number, read = 0): number {
  return times < WOBBLE * read && times > read / WOBBLE ? read : Math.max(1, Math.round(10 * times)) / 10;
}

/** Nothing where nobody knows how strong they are, nor for whoever visits another city, whose walls aren't his. */
export function raidOdds(ui: GameUi, war: WarState, raid: Incoming, part: RaidPart): KnownOdds | undefined {
  const { home, dangers, watching } = ui;
  const { id, n: raiders, pw } = raid;
  if (!pw || watching !== null) return;
  const now = performance.now();
  const { arrive } = raid.march;
  const left = arrive - ui.serverNow();
  const mustered = lordCalls(home, Math.max(0, left) / 1000) && arrive <= callEnds(war, arrive, ui.serverNow());
  const moves = movesOf(war, id);
  const known = dangers.odds.get(id);
  const guests = guestsOf(war, arrive);
  const same = known?.mustered === mustered && known.moves === moves && known.guests === guests;
  if (same && now - known.at < FRESH_MS) return known;
  const awake = left > WAY_HOME_MS;
  const meet = (called: boolean): RaidOutlook =>
    raidOutlook(home, part, { raiders, helpers: [], bonus: 0, awake: awake || !called, called });
  const played = 1 + DEFENCE_MOVE_SHARE * moves;
  // What he has changed himself counts at once.
  const read = known?.moves === moves ? known.call : undefined;
  const { bonus = 0 } = war;
  // In the last minute, too, heroes come and go: all of them may meet a boss, or hardly any.
  const alone = !Number.isFinite(raiders);
  const against = (called: boolean, share?: number): number => {
    const late = !awake && (called || !alone);
    const defence = ownDefence(home, part, { raiders, guests, bonus, called, late, ...(share && { home: share }) });
    return pw / (played * defence);
  };
  const end = (called: boolean, was?: number): number => steadyTimes(against(called), was);
  const [usual, all] = [meet(false), meet(true)];
  const first = strongest(home).slice(0, NAMED);
  const without = end(false, read?.without);
  // Each stands as he has read it, but nobody is weaker for a call.
  const called = Math.min(without, end(true, read?.called));
  const [few, many] = ALL_AT_HOME;
  const open = alone ? openOdds(against(false, few), against(false, many), read?.odds[0]) : raidersOdds(without);
  const best = Math.min(open, raidersOdds(called)) as Odds;
  const call = { meet: all.meet, first, without, called, odds: [open, best] as const };
  const times = mustered ? called : without;
  const odds = mustered ? best : open;
  const worst = known && known.worst > odds ? known.worst : odds;
  const hour = raidHourWindow(arrive).on ? RAID_HOUR_MUL : 1;
  // The more defend a city, the more its fall is worth: what he reads holds for all whom he may still call.
  const mul = hour * lootFactor(pw, Math.max(usual.power[1], all.power[1]) + guests);
  const most = ownDefence(home, part, { raiders, guests, bonus, called: true, late: false });
  const prize = steadyPrize(leastPrize(home, Math.max(0, left) / MINUTE_MS, pw, most), known?.prize);
  const found = {
    at: now,
    mustered,
    moves,
    guests,
    odds,
    times,
    meet: (mustered ? all : usual).meet,
    call,
    mul,
    prize,
    worst,
  };
  dangers.odds.set(id, found);
  return found;
}
