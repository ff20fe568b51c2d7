import { dayKey } from '../../../src/core/calendar';
import { MINUTE_MS } from '../../../src/core/spans';
import { FRIEND_GIFT } from '../../../src/game/town/newage';
import type { Friend, FriendsInfo } from '../../../src/net/records/friends';
import type { DoneOr } from '../../../src/net/refusals';
import type { Account, Args } from '../../http';
import { allowed } from '../attempts';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import { faceOf } from '../towns';
import type { Visits } from '../war/lords';
import type { FriendBook } from './friendbook';
import type { Presents } from './presents';
import type { Ties } from './ties';

/** Friendship between lords: asked for, granted, and kept warm with an Hourglass Sand a day. */

const FRIENDS_MAX = 50;
const SENT_MAX = 20;
const RECEIVED_MAX = 30;
const REQUESTS = { most: 5, within: MINUTE_MS } as const;

export interface FriendDesk {
  readonly play: Play;
  readonly book: FriendBook;
  readonly gifts: Gifts;
  readonly presents: Presents;
  readonly ties: Ties;
  readonly seen: Visits['seen'];
  /** Finds a lord by his name. */
  named(name: string): number | undefined;
  /** Somebody else has changed what they see in their lists. */
  changed(...accounts: number[]): void;
}

const today = (): string => dayKey(Date.now());

// The list

function friendOf(desk: FriendDesk, id: number, gifted: boolean): Friend[] {
  const { play, book, ties, seen } = desk;
  const name = play.accounts.byId(id)?.name;
  if (!name) return [];
  const card = play.towns.card(id);
  const online = play.present(id);
  const tag = ties.tag(id);
  return [
    {
      id,
      name,
      ...(tag && { tag }),
      online,
      seen: online ? Date.now() : seen(id),
      hall: card?.hall ?? 0,
      lk: book.likesOf(id),
      gifted,
      rl: !!card?.realm,
      face: faceOf(card, id),
    },
  ];
}

/** Those who ask for a lord's friendship. Whoever he has blocked never learns of it: he alone goes on seeing his request. */
export const askingFor = ({ book, ties }: Pick<FriendDesk, 'book' | 'ties'>, account: number): FriendsInfo['inc'] =>
  book.incoming(account).filter(({ id }) => !ties.blocks(account, id));

/** How long a caravan of his would be on its way to each lord who can get one. */
function roadsFrom({ play, book, ties, presents }: FriendDesk, account: number): Readonly<Record<number, number>> {
  const allies = ties.members(ties.ally(account)).map(({ id }) => id);
  const lords = new Set([...book.friendsOf(account), ...allies].filter((id) => play.towns.card(id)?.realm));
  lords.delete(account);
  return Object.fromEntries([...lords].map((lord) => [lord, presents.roadMs(account, lord)]));
}

export function infoOf(desk: FriendDesk, account: number): FriendsInfo {
  const { play, book, presents } = desk;
  const seen = (list: FriendsInfo['inc']): FriendsInfo['inc'] =>
    list.map((one) => ({ ...one, face: faceOf(play.towns.card(one.id), one.id) }));
  const gifted = book.givenBy(account, today());
  return {
    friends: book.friendsOf(account).flatMap((friend) => friendOf(desk, friend, gifted.includes(friend))),
    max: FRIENDS_MAX,
    giftsLeft: Math.max(0, FRIEND_GIFT.send - gifted.length),
    inc: seen(askingFor(desk, account)),
    out: seen(book.outgoing(account)),
    sent: presents.sentToday(account),
    roads: roadsFrom(desk, account),
  };
}

// Becoming friends: what lords do answers why not, or nothing

function unite(desk: FriendDesk, a: number, b: number): DoneOr<'friends'> {
  const { play, book, changed } = desk;
  if (book.friendsOf(a).length >= FRIENDS_MAX) return 'full';
  if (book.friendsOf(b).length >= FRIENDS_MAX) return 'theirfull';
  play.together(() => book.unite(a, b));
  changed(a, b);
  return '';
}

function add(desk: FriendDesk, me: number, other: number): DoneOr<'friends'> {
  const { play, book, ties, changed } = desk;
  if (other === me) return 'bad';
  if (book.areFriends(me, other)) return 'friend';
  if (ties.blocks(me, other)) return 'blocked';
  if (ties.muted(me)) return 'muted';
  if (book.hasAsked(me, other)) return 'sent';
  if (!allowed(`friends ask ${me}`, REQUESTS)) return 'rate';
  if (book.hasAsked(other, me)) return unite(desk, me, other);
  if (book.friendsOf(me).length >= FRIENDS_MAX) return 'full';
  if (book.friendsOf(other).length >= FRIENDS_MAX) return 'theirfull';
  if (book.outgoing(me).length >= SENT_MAX) return 'outmax';
  // A crowd of strangers shuts nobody's door: who has waited longest makes room, and may ask again.
  const waiting = askingFor(desk, other);
  const first = waiting.length < RECEIVED_MAX ? undefined : waiting[0];
  play.together(() => {
    if (first) book.drop(first.id, other);
    book.ask(me, other);
  });
  changed(other, ...(first ? [first.id] : []));
  return '';
}

function answer(desk: FriendDesk, me: number, sender: number, yes: boolean): DoneOr<'friends'> {
  const { book, changed } = desk;
  if (!book.hasAsked(sender, me)) return 'noreq';
  if (yes) return unite(desk, me, sender);
  book.drop(sender, me);
  changed(me);
  return '';
}

function cancel(desk: FriendDesk, me: number, receiver: number): DoneOr<'friends'> {
  const { book, changed } = desk;
  if (!book.drop(me, receiver)) return 'noreq';
  changed(receiver);
  return '';
}

/** Ends all that was between two lords. */
export function part(desk: FriendDesk, one: number, other: number): void {
  const { play, book, changed } = desk;
  play.together(() => book.part(one, other));
  changed(one, other);
}

function remove(desk: FriendDesk, me: number, friend: number): DoneOr<'friends'> {
  if (!desk.book.areFriends(me, friend)) return 'nofriend';
  part(desk, me, friend);
  return '';
}

// Kindness

function giveSand(desk: FriendDesk, { id, name }: Account, friend: number): DoneOr<'friends'> {
  const { play, book, gifts } = desk;
  const day = today();
  const mine = book.givenBy(id, day);
  if (!book.areFriends(id, friend)) return 'nofriend';
  if (mine.includes(friend)) return 'gifted';
  if (mine.length >= FRIEND_GIFT.send) return 'daily';
  if (book.givenTo(friend, day) >= FRIEND_GIFT.recv) return 'theirgift';
  play.together(() => {
    book.give(id, friend, day);
    gifts.give(friend, `sand:${id}:${day}`, { goods: { sand: FRIEND_GIFT.sand } }, { from: name });
  });
  return '';
}

function likeCity({ play, book }: FriendDesk, me: number, city: number): DoneOr<'friends'> {
  if (city === me) return 'bad';
  const there = [...play.towns.get(city).watchers].some(({ account }) => account.id === me);
  if (!there) return 'visit';
  return book.like(me, city, today()) ? '' : 'liked';
}

function userOf(desk: FriendDesk, { name, user, to }: Args<'friendsOp'>): number {
  const { play, named } = desk;
  if (typeof name === 'string') return named(name) ?? 0;
  const id = user ?? to;
  return Number.isSafeInteger(id) && play.accounts.byId(id as number) ? (id as number) : 0;
}

/** Does what a lord asks for; answers why not, or nothing. */
export function decide(
  desk: FriendDesk,
  who: Account,
  op: unknown,
  args: Args<'friendsOp'>,
): DoneOr<'friends'> | Promise<DoneOr<'friends'>> {
  const { book, presents, ties } = desk;
  const other = userOf(desk, args);
  const me = who.id;
  if (!other) return 'nouser';
  if (op === 'add') return add(desk, me, other);
  if (op === 'accept' || op === 'decline') return answer(desk, me, other, op === 'accept');
  if (op === 'cancel') return cancel(desk, me, other);
  if (op === 'remove') return remove(desk, me, other);
  if (op === 'gift') return giveSand(desk, who, other);
  if (op === 'like') return likeCity(desk, me, other);
  if (op !== 'send') return 'bad';
  const allied = other !== me && ties.ally(me) !== 0 && ties.ally(me) === ties.ally(other);
  if (args.ally === 1) return allied ? presents.send(who, other, { ...args, w: 1 }) : 'notally';
  return book.areFriends(me, other) ? presents.send(who, other, args) : 'nofriend';
}
