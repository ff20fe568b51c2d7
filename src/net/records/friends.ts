/** Friends, and what they send each other. */

/** So many presents from one lord to another: each opens a card over his game. Caravans have their own limit. */
export const PRESENTS_A_DAY = 5;
/** Finds of each kind that a lord may give in a day, and as many that he may get. */
export const GOODS_A_DAY = 20;

interface FriendRequest {
  readonly id: number;
  readonly name: string;
  readonly time: number;
  readonly face?: string;
}

export interface Friend {
  readonly id: number;
  readonly name: string;
  /** Of his alliance. */
  readonly tag?: string;
  readonly online: boolean;
  /** When he was last here, 0 for never. */
  readonly seen: number;
  /** Level of his castle. */
  readonly hall: number;
  /** Likes that his city has. */
  readonly lk: number;
  /** He has had today's gift. */
  readonly gifted: boolean;
  /** He has a city in the New Realm. */
  readonly rl: boolean;
  readonly face?: string;
}

export interface FriendsInfo {
  readonly friends: readonly Friend[];
  /** The most friends that one can have. */
  readonly max: number;
  /** Gifts that he may still send today. */
  readonly giftsLeft: number;
  /** Requests from others. */
  readonly inc: readonly FriendRequest[];
  /** His own requests. */
  readonly out: readonly FriendRequest[];
  /** Gold sent today, at home and in the New Realm. */
  readonly sent: readonly [home: number, realm: number];
  /** Milliseconds that a caravan needs to a lord, by his account: friends and allies with a city in the New Realm. */
  readonly roads?: Readonly<Record<number, number>>;
}

/** `friendsOp` by its `op`. */
export interface FriendsOps {
  add: { readonly name: string } | { readonly user: number };
  accept: { readonly user: number };
  decline: { readonly user: number };
  cancel: { readonly user: number };
  remove: { readonly user: number };
  gift: { readonly user: number };
  like: { readonly user: number };
  /** `ally`: to a member of the alliance who is no friend. */
  send: {
    readonly to: number;
    readonly w: 0 | 1;
    readonly gold: number;
    readonly goods: Readonly<Record<string, number>>;
    readonly ally?: 1;
  };
}
