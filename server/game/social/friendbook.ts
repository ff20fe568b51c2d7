import type { FriendsInfo } from '../../../src/net/records/friends';
import type { Database } from '../../database';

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
  const friendship = db.prepare('SELECT 1 FROM friends WHERE account = ? AND friend = ?');
  const befriend = db.prepare('INSERT INTO friends (account, friend) VALUES (?, ?) ON CONFLICT DO NOTHING');
  const unfriend = db.prepare('DELETE FROM friends WHERE account = ? AND friend = ?');
  const list = db.prepare('SELECT friend FROM friends WHERE account = ?');
  const request = db.prepare('SELECT 1 FROM friend_requests WHERE sender = ? AND receiver = ?');
  const ask = db.prepare('INSERT INTO friend_requests (sender, receiver, time) VALUES (?, ?, ?)');
  const drop = db.prepare('DELETE FROM friend_requests WHERE sender = ? AND receiver = ?');
  const requests = (mine: 'sender' | 'receiver', other: 'sender' | 'receiver') => {
    const rows = db.prepare(
      `SELECT ${other} AS id, name, time FROM friend_requests JOIN accounts ON id = ${other} WHERE ${mine} = ? ORDER BY time`,
    );
    return (account: number) => rows.all(account) as Waiting;
  };
  const gift = db.prepare('INSERT INTO friend_gifts (sender, receiver, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const given = db.prepare('SELECT receiver FROM friend_gifts WHERE sender = ? AND day = ?');
  const taken = db.prepare('SELECT count(*) AS n FROM friend_gifts WHERE receiver = ? AND day = ?');
  const like = db.prepare('INSERT INTO city_likes (account, city, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const likes = db.prepare('SELECT count(*) AS n FROM city_likes WHERE city = ?');
  const countOf = (row: unknown): number => (row as { n: number }).n;

  return {
    areFriends: (...pair) => friendship.get(...pair) !== undefined,
    friendsOf: (account) => (list.all(account) as { friend: number }[]).map(({ friend }) => friend),
    unite(one, other) {
      for (const pair of [
        [one, other],
        [other, one],
      ]) {
        drop.run(...pair);
        befriend.run(...pair);
      }
    },
    part(one, other) {
      for (const pair of [
        [one, other],
        [other, one],
      ]) {
        drop.run(...pair);
        unfriend.run(...pair);
      }
    },
    hasAsked: (...pair) => request.get(...pair) !== undefined,
    ask: (...pair) => void ask.run(...pair, Date.now()),
    drop: (...pair) => drop.run(...pair).changes > 0,
    incoming: requests('receiver', 'sender'),
    outgoing: requests('sender', 'receiver'),
    givenBy: (...day) => (given.all(...day) as { receiver: number }[]).map(({ receiver }) => receiver),
    givenTo: (...day) => countOf(taken.get(...day)),
    give: (...present) => void gift.run(...present),
    likesOf: (city) => countOf(likes.get(city)),
    like: (...visit) => like.run(...visit).changes > 0,
  };
}
