import { raidHourWindow } from '../../core/calendar';
import { musterOn } from '../../game/defence/muster';
import { lootFactor, raidOutlook } from '../../game/defence/raiddefence';
import { type Odds, oddsOf } from '../../game/online/odds';
import { DEFENCE_MOVE_SHARE, movesAgainst, RAID_HOUR_MUL, type RaidPart } from '../../game/online/war';
import type { WarState } from '../../net/records/war';
import type { Incoming } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';

/** How a raid on his city will probably end, as its attacker has read it, too. */

/** It takes a look at every hero. */
const FRESH_MS = 15_000;

export interface KnownOdds {
  readonly at: number;
  /** What he had ordered for it by then. */
  readonly mustered: boolean;
  readonly moves: number;
  /** The raiders' chance: low, even, high. */
  readonly odds: Odds;
  /** The greatest share of the usual loot that they may carry off: who is much stronger gets less, in Raid Hour all get more. */
  readonly mul: number;
  /** The worst that has been read of it: lines don't change places each time that heroes come and go. */
  readonly worst: Odds;
}

/** Allies' heroes who stand in his city. */
const guestsOf = ({ me, marches }: WarState): number =>
  marches.reduce((sum, { to, state, pw = 0 }) => sum + (to === me && state === 'station' ? pw : 0), 0);

/** How many moves he plays against a raid; those that nobody has chosen play by themselves. */
const movesOf = ({ mv }: WarState, raid: string): number =>
  mv ? (movesAgainst(raid, mv.def ?? null, mv.once)?.length ?? mv.slots) : 0;

/** Nothing where nobody knows how strong they are, nor for whoever visits another city, whose walls aren't his. */
export function raidOdds(ui: GameUi, war: WarState, raid: Incoming, part: RaidPart): KnownOdds | undefined {
  const { home, dangers, watching } = ui;
  const { id, n: raiders, pw } = raid;
  if (!pw || watching !== null) return;
  const now = performance.now();
  const mustered = musterOn(home);
  const moves = movesOf(war, id);
  const known = dangers.odds.get(id);
  const same = known?.mustered === mustered && known.moves === moves;
  if (same && now - known.at < FRESH_MS) return known;
  // Whoever has called his heroes has as many at the gate as if he were away and the bell had rung.
  const [few, many] = raidOutlook(home, part, { raiders, helpers: [], bonus: 0, awake: !mustered }).power;
  const guests = guestsOf(war);
  const odds = oddsOf(pw / (1 + DEFENCE_MOVE_SHARE * moves), [few + guests, many + guests]);
  const worst = known && known.worst > odds ? known.worst : odds;
  const hour = raidHourWindow(raid.march.arrive).on ? RAID_HOUR_MUL : 1;
  const mul = Math.max(known?.mul ?? 0, hour * lootFactor(pw, many + guests));
  const found = { at: now, mustered, moves, odds, mul, worst };
  dangers.odds.set(id, found);
  return found;
}
