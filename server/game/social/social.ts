import type { Database } from '../../database';
import type { Operations } from '../../http';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import type { War } from '../war/war';
import type { World } from '../world';
import { openCaravans } from './caravans';
import { openFriends } from './friends';
import { openMarket } from './market';
import { openPresents } from './presents';
import { openSquads } from './squads';
import type { Ties } from './ties';

/** What lords are to each other outside of war and alliances. */

interface Social {
  readonly operations: Operations<'friendsList' | 'friendsOp' | 'xferInfo' | 'xferOp' | 'sendCaravanSquad'>;
  /** Called for both lords when a caravan has arrived. */
  readonly onCaravan: ((account: number) => void)[];
  areFriends(one: number, other: number): boolean;
  /** Ends all that was between two lords, as when one blocks the other. */
  part(one: number, other: number): void;
  close(): void;
}

interface Neighbours {
  readonly world: World;
  readonly war: War;
  readonly gifts: Gifts;
  readonly ties: Ties;
}

export function openSocial(db: Database, play: Play, { world, war, gifts, ties }: Neighbours): Social {
  const caravans = openCaravans(db, { play, world, war, gifts, ties });
  const presents = openPresents(db, { play, gifts, caravans, ties });
  const squads = openSquads(db, play, { world, war, caravans, ties });
  caravans.riders.push(squads.escorts);
  const { part, areFriends, ...friends } = openFriends(db, play, world, { gifts, presents, ties });
  const { close: closeMarket, ...market } = openMarket(db, play);
  return {
    operations: { ...friends, ...market, sendCaravanSquad: squads.sendCaravanSquad },
    onCaravan: caravans.onArrival,
    areFriends,
    part,
    close() {
      caravans.close();
      closeMarket();
    },
  };
}
