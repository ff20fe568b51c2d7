import { musterOn } from '../../game/defence/muster';
import { raidOutlook } from '../../game/defence/raiddefence';
import { type Odds, oddsOf } from '../../game/online/odds';
import { DEFENCE_MOVE_SHARE, type RaidPart } from '../../game/online/war';
import type { WarState } from '../../net/records/war';
import type { Incoming } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';

/** How a raid on his city will probably end, as its attacker has read it, too. */

/** It takes a look at every hero. */
const FRESH_MS = 5000;

export interface KnownOdds {
  readonly at: number;
  readonly mustered: boolean;
  readonly odds: Odds;
  /** The worst that has been read of it: lines don't change places each time that heroes come and go. */
  readonly worst: Odds;
}

/** Allies' heroes who stand in his city. */
const guestsOf = ({ me, marches }: WarState): number =>
  marches.reduce((sum, { to, state, pw = 0 }) => sum + (to === me && state === 'station' ? pw : 0), 0);

/** Chance of the raiders: low, even, high; nothing where nobody knows how strong they are. */
export function raidOdds({ home, dangers }: GameUi, war: WarState, raid: Incoming, part: RaidPart): Odds | undefined {
  const { id, n: raiders, pw } = raid;
  if (!pw) return;
  const now = performance.now();
  const mustered = musterOn(home);
  const known = dangers.odds.get(id);
  if (known && known.mustered === mustered && now - known.at < FRESH_MS) return known.odds;
  // Whoever has called his heroes has as many at the gate as if he were away and the bell had rung.
  const [few, many] = raidOutlook(home, part, { raiders, helpers: [], bonus: 0, awake: !mustered }).power;
  const guests = guestsOf(war);
  const odds = oddsOf(pw / (1 + DEFENCE_MOVE_SHARE * (war.mv?.slots ?? 0)), [few + guests, many + guests]);
  const worst = known && known.worst > odds ? known.worst : odds;
  dangers.odds.set(id, { at: now, mustered, odds, worst });
  return odds;
}
