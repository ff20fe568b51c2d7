/** Friends, and what they send each other. */

interface FriendRequest {
  readonly id: number;
  readonly name: string;
  readonly time: number;
  readonly face?: string;
}

export interface Friend {
  readonly id: number;
  readonly name: string;
  readonly tag?: string;
  readonly online: boolean;
  /** When he was last here, 0 for never. */
  readonly seen: number;
  readonly hall: number;
  readonly lk: number;
  /** He has had today's gift. */
  readonly gifted: boolean;
  /** He has a city in the New Realm. */
  readonly rl: boolean;
  readonly face?: string;
}

export interface FriendsInfo {
  readonly friends: readonly Friend[];
  readonly max: number;
  readonly giftsLeft: number;
  readonly inc: readonly FriendRequest[];
  readonly out: readonly FriendRequest[];
  /** Gold sent today, at home and in the New Realm. */
  readonly sent: readonly [home: number, realm: number];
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
