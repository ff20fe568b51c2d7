import { dayKey } from '../../../src/core/calendar';
import { FRIEND_GIFT } from '../../../src/game/town/newage';
import type { Friend, FriendsInfo } from '../../../src/net/records/friends';
import type { Database } from '../../database';
import type { Account, Args, Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import type { Gifts } from '../gifts';
import { type Link, send } from '../links';
import { nameFinder } from '../names';
import type { Play } from '../play';
import { pushesOf } from '../pushes';
import type { World } from '../world';
import type { Presents } from './presents';
import type { Ties } from './ties';

/** Friendship between lords: asked for, granted, and kept warm with an Hourglass Sand a day. */

const SCHEMA = `
  /* A friendship stands twice, once for each of them. */
  CREATE TABLE IF NOT EXISTS friends (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    friend INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    PRIMARY KEY (account, friend)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS friend_requests (
    sender INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    receiver INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    time INTEGER NOT NULL,
    PRIMARY KEY (sender, receiver)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS friend_gifts (
    sender INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    receiver INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    PRIMARY KEY (sender, receiver, day)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS city_likes (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    city INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    PRIMARY KEY (account, city, day)
  ) WITHOUT ROWID;
`;
const FRIENDS_MAX = 50;
const SENT_MAX = 20;
const RECEIVED_MAX = 30;
const REQUESTS = { most: 5, within: 60_000 } as const;

interface Friends extends Operations<'friendsList' | 'friendsOp'> {
  tell(link: Link): void;
  areFriends(one: number, other: number): boolean;
  /** Ends all that was between two lords, as when one blocks the other. */
  part(one: number, other: number): void;
}

export function openFriends(
  db: Database,
  play: Play,
  world: World,
  { gifts, presents, ties }: { readonly gifts: Gifts; readonly presents: Presents; readonly ties: Ties },
): Friends {
  db.exec(SCHEMA);
  const count = (table: string, column: string) => {
    const rows = db.prepare(`SELECT count(*) AS n FROM ${table} WHERE ${column} = ?`);
    return (account: number): number => (rows.get(account) as { n: number }).n;
  };
  const friendsOf = count('friends', 'account');
  const sentBy = count('friend_requests', 'sender');
  const waitingFor = count('friend_requests', 'receiver');
  const likesOf = count('city_likes', 'city');
  const named = nameFinder(db);
  const friendship = db.prepare('SELECT 1 FROM friends WHERE account = ? AND friend = ?');
  const befriend = db.prepare('INSERT INTO friends (account, friend) VALUES (?, ?) ON CONFLICT DO NOTHING');
  const unfriend = db.prepare('DELETE FROM friends WHERE account = ? AND friend = ?');
  const list = db.prepare('SELECT friend FROM friends WHERE account = ?');
  const request = db.prepare('SELECT 1 FROM friend_requests WHERE sender = ? AND receiver = ?');
  const ask = db.prepare('INSERT INTO friend_requests (sender, receiver, time) VALUES (?, ?, ?)');
  const drop = db.prepare('DELETE FROM friend_requests WHERE sender = ? AND receiver = ?');
  const requests = (mine: 'sender' | 'receiver', other: 'sender' | 'receiver') =>
    db.prepare(
      `SELECT ${other} AS id, name, time FROM friend_requests JOIN accounts ON id = ${other} WHERE ${mine} = ? ORDER BY time`,
    );
  const [incoming, outgoing] = [requests('receiver', 'sender'), requests('sender', 'receiver')];
  const gift = db.prepare('INSERT INTO friend_gifts (sender, receiver, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const given = db.prepare('SELECT receiver FROM friend_gifts WHERE sender = ? AND day = ?');
  const taken = db.prepare('SELECT count(*) AS n FROM friend_gifts WHERE receiver = ? AND day = ?');
  const like = db.prepare('INSERT INTO city_likes (account, city, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const today = (): string => dayKey(Date.now());

  const areFriends = (a: number, b: number): boolean => friendship.get(a, b) !== undefined;
  const tell = (link: Link): void => send(link, { t: 'friends', req: waitingFor(link.account.id) });
  const changed = pushesOf('Friends', (account) => play.tell(account, { t: 'friends', req: waitingFor(account) }));

  // The list

  function friendOf(id: number, gifted: boolean): Friend[] {
    const name = play.accounts.byId(id)?.name;
    if (!name) return [];
    const card = play.towns.card(id);
    const online = play.present(id);
    const tag = ties.tag(id);
    const seen = online ? Date.now() : (play.towns.stored(id)?.at ?? 0);
    return [
      {
        id,
        name,
        ...(tag && { tag }),
        online,
        seen,
        hall: card?.hall ?? 0,
        lk: likesOf(id),
        gifted,
        rl: !!card?.realm,
      },
    ];
  }

  function infoOf(account: number): FriendsInfo {
    const gifted = (given.all(account, today()) as { receiver: number }[]).map(({ receiver }) => receiver);
    return {
      friends: (list.all(account) as { friend: number }[]).flatMap(({ friend }) =>
        friendOf(friend, gifted.includes(friend)),
      ),
      max: FRIENDS_MAX,
      giftsLeft: Math.max(0, FRIEND_GIFT.send - gifted.length),
      inc: incoming.all(account) as FriendsInfo['inc'],
      out: outgoing.all(account) as FriendsInfo['out'],
      sent: presents.sentToday(account),
    };
  }

  // Becoming friends

  function unite(a: number, b: number): string {
    if (friendsOf(a) >= FRIENDS_MAX) return 'full';
    if (friendsOf(b) >= FRIENDS_MAX) return 'theirfull';
    play.together(() => {
      drop.run(a, b);
      drop.run(b, a);
      befriend.run(a, b);
      befriend.run(b, a);
    });
    changed(a, b);
    return '';
  }

  function add(me: number, other: number): string {
    if (other === me) return 'bad';
    if (areFriends(me, other)) return 'friend';
    if (ties.blocks(me, other)) return 'blocked';
    if (ties.muted(me)) return 'muted';
    if (request.get(me, other)) return 'sent';
    if (!allowed(`friends ask ${me}`, REQUESTS)) return 'rate';
    // He never learns of it.
    if (ties.blocks(other, me)) return '';
    if (request.get(other, me)) return unite(me, other);
    if (friendsOf(me) >= FRIENDS_MAX) return 'full';
    if (friendsOf(other) >= FRIENDS_MAX) return 'theirfull';
    if (sentBy(me) >= SENT_MAX) return 'outmax';
    if (waitingFor(other) >= RECEIVED_MAX) return 'inbox';
    ask.run(me, other, Date.now());
    changed(other);
    return '';
  }

  function answer(me: number, sender: number, yes: boolean): string {
    if (!request.get(sender, me)) return 'noreq';
    if (yes) return unite(me, sender);
    drop.run(sender, me);
    changed(me);
    return '';
  }

  function cancel(me: number, receiver: number): string {
    if (!drop.run(me, receiver).changes) return 'noreq';
    changed(receiver);
    return '';
  }

  const part: Friends['part'] = (one, other) => {
    play.together(() => {
      for (const pair of [
        [one, other],
        [other, one],
      ]) {
        unfriend.run(...pair);
        drop.run(...pair);
      }
    });
    changed(one, other);
  };

  function remove(me: number, friend: number): string {
    if (!areFriends(me, friend)) return 'nofriend';
    part(me, friend);
    return '';
  }

  // Kindness

  function giveSand({ id, name }: Account, friend: number): string {
    const day = today();
    const mine = (given.all(id, day) as { receiver: number }[]).map(({ receiver }) => receiver);
    if (!areFriends(id, friend)) return 'nofriend';
    if (mine.includes(friend)) return 'gifted';
    if (mine.length >= FRIEND_GIFT.send) return 'daily';
    if ((taken.get(friend, day) as { n: number }).n >= FRIEND_GIFT.recv) return 'theirgift';
    play.together(() => {
      gift.run(id, friend, day);
      gifts.give(friend, `sand:${id}:${day}`, { goods: { sand: FRIEND_GIFT.sand } }, { from: name });
    });
    return '';
  }

  function likeCity(me: number, city: number): string {
    if (city === me) return 'bad';
    const there = [...play.towns.get(city).watchers].some(({ account }) => account.id === me);
    if (!there) return 'visit';
    return like.run(me, city, today()).changes ? '' : 'liked';
  }

  function userOf({ name, user, to }: Args<'friendsOp'>): number {
    if (typeof name === 'string') return named(name) ?? 0;
    const id = user ?? to;
    return Number.isSafeInteger(id) && play.accounts.byId(id as number) ? (id as number) : 0;
  }

  function decide(who: Account, op: unknown, args: Args<'friendsOp'>): string {
    const user = userOf(args);
    const me = who.id;
    if (!user) return 'nouser';
    if (op === 'add') return add(me, user);
    if (op === 'accept' || op === 'decline') return answer(me, user, op === 'accept');
    if (op === 'cancel') return cancel(me, user);
    if (op === 'remove') return remove(me, user);
    if (op === 'gift') return giveSand(who, user);
    if (op === 'like') return likeCity(me, user);
    if (op !== 'send') return 'bad';
    const allied = ties.ally(me) !== 0 && ties.ally(me) === ties.ally(user);
    if (args.ally === 1) return allied ? presents.send(who, user, { ...args, w: 1 }) : 'notally';
    return areFriends(me, user) ? presents.send(who, user, args) : 'nofriend';
  }

  const friendsOp: Operation<'friendsOp'> = (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`friends ${who.id}`, CALLS)) return { err: 'rate' };
    const err = decide(who, args.op, args);
    return err ? { err } : {};
  };
  const friendsList: Operation<'friendsList'> = (who) => (who ? infoOf(who.id) : { err: 'auth' });

  world.marks.push(({ id }) => {
    const lk = likesOf(id);
    return lk ? { lk } : {};
  });
  return { tell, part, areFriends, friendsList, friendsOp };
}
