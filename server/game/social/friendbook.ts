import { dayKey } from '../../../src/core/calendar';
import { WEEK_MS } from '../../../src/core/spans';
import type { FriendsInfo } from '../../../src/net/records/friends';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { sweep } from '../sweeps';

/** Who is whose friend, who asks to be one, and what they have given each other, as the server keeps it. */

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
const INDEXES = `
  CREATE INDEX IF NOT EXISTS friend_gifts_for ON friend_gifts (receiver, day);
  CREATE INDEX IF NOT EXISTS likes_of ON city_likes (city);
`;

type Waiting = FriendsInfo['inc'];

export interface FriendBook {
  areFriends(one: number, other: number): boolean;
  friendsOf(account: number): number[];
  unite(one: number, other: number): void;
  /** Ends their friendship, and whatever either had asked for. */
  part(one: number, other: number): void;
  hasAsked(sender: number, receiver: number): boolean;
  ask(sender: number, receiver: number): void;
  /** False when there was no such request. */
  drop(sender: number, receiver: number): boolean;
  incoming(account: number): Waiting;
  outgoing(account: number): Waiting;
  /** To whom a lord has given sand on that day, and how many have given him some. */
  givenBy(account: number, day: string): number[];
  givenTo(account: number, day: string): number;
  give(sender: number, receiver: number, day: string): void;
  likesOf(city: number): number;
  /** False for a second one on the same day. */
  like(account: number, city: number, day: string): boolean;
}

export function openFriendBook(db: Database): FriendBook {
  db.exec(SCHEMA);
  // Only today's are ever asked for.
  sweep(db, 'DELETE FROM friend_gifts WHERE day < ?', () => dayKey(Date.now() - WEEK_MS));
  db.exec(INDEXES);
  const { change, any, all, number, numbers } = statements(db);
  const befriend = change('INSERT INTO friends (account, friend) VALUES (?, ?) ON CONFLICT DO NOTHING');
  const unfriend = change('DELETE FROM friends WHERE account = ? AND friend = ?');
  const ask = change('INSERT INTO friend_requests (sender, receiver, time) VALUES (?, ?, ?)');
  const drop = change('DELETE FROM friend_requests WHERE sender = ? AND receiver = ?');
  const requests = (mine: 'sender' | 'receiver', other: 'sender' | 'receiver') =>
    all<Waiting[number]>(
      `SELECT ${other} AS id, name, time FROM friend_requests JOIN accounts ON id = ${other} WHERE ${mine} = ? ORDER BY time`,
    );
  /** Whatever either had asked for is settled with it. */
  const bothWays = (settle: typeof befriend) => (one: number, other: number) => {
    for (const pair of [
      [one, other],
      [other, one],
    ]) {
      drop(...pair);
      settle(...pair);
    }
  };

  return {
    areFriends: any('SELECT 1 FROM friends WHERE account = ? AND friend = ?'),
    friendsOf: numbers('SELECT friend FROM friends WHERE account = ?'),
    unite: bothWays(befriend),
    part: bothWays(unfriend),
    hasAsked: any('SELECT 1 FROM friend_requests WHERE sender = ? AND receiver = ?'),
    ask: (sender, receiver) => ask(sender, receiver, Date.now()),
    drop,
    incoming: requests('receiver', 'sender'),
    outgoing: requests('sender', 'receiver'),
    givenBy: numbers('SELECT receiver FROM friend_gifts WHERE sender = ? AND day = ?'),
    givenTo: number('SELECT count(*) FROM friend_gifts WHERE receiver = ? AND day = ?'),
    give: change('INSERT INTO friend_gifts (sender, receiver, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING'),
    likesOf: number('SELECT count(*) FROM city_likes WHERE city = ?'),
    like: change('INSERT INTO city_likes (account, city, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING'),
  };
}
