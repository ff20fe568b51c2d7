import type { Database } from '../../database';
import type { Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { nameFinder } from '../names';
import type { Play } from '../play';
import { openVisits } from '../war/lords';
import type { World } from '../world';
import { openFriendBook } from './friendbook';
import { askingFor, decide, type FriendDesk, infoOf, part } from './friendship';

/** The lords' friends: what they are told of them, and what they ask. */

interface Friends extends Operations<'friendsList' | 'friendsOp'> {
  areFriends(one: number, other: number): boolean;
  /** Ends all that was between two lords, as when one blocks the other. */
  part(one: number, other: number): void;
}

export function openFriends(
  db: Database,
  play: Play,
  world: World,
  needs: Pick<FriendDesk, 'gifts' | 'presents' | 'ties'>,
): Friends {
  const book = openFriendBook(db);
  const changed = play.record('The friends', (account) => ({
    t: 'friends',
    req: askingFor({ ...needs, book }, account).length,
  }));
  const desk: FriendDesk = { ...needs, play, book, named: nameFinder(db), seen: openVisits(db).seen, changed };

  world.marks.push(({ id }) => {
    const lk = book.likesOf(id);
    return lk ? { lk } : {};
  });
  return {
    part: (...pair) => part(desk, ...pair),
    areFriends: book.areFriends,
    friendsList: (who) => (who ? infoOf(desk, who.id) : { err: 'auth' }),
    async friendsOp(who, args) {
      if (!who) return { err: 'auth' };
      const err = allowed(`friends ${who.id}`, CALLS) ? await decide(desk, who, args.op, args) : 'rate';
      return err ? { err } : {};
    },
  };
}
