/** The market where heroes change their lords. Times are server ms. */

interface HeroForSale {
  /** 1 a hero of the New Realm. */
  readonly w: 0 | 1;
  readonly name: string;
  readonly cls: string;
  readonly level: number;
  readonly trait: string;
  /** What he wears, where it isn't the usual. */
  readonly skin?: string | undefined;
}

export interface MarketListing extends HeroForSale {
  /** Account of the seller. */
  readonly u: number;
  /** The hero, by his id in his city. */
  readonly hid: number;
  /** His happiness, 0 to 100. */
  readonly happy: number;
  /** Tier. */
  readonly weapon: number;
  /** Tier. */
  readonly armor: number;
  /** His lord. */
  readonly seller: string;
  /** When he takes down his notice. */
  readonly until: number;
  /** The gold that he asks for himself. */
  readonly ask: number;
  /** Somebody's offer is under way. */
  readonly lock: boolean;
}

export type DealState = 'lock' | 'pay' | 'open' | 'cpay' | 'go' | 'in' | 'done' | 'keep' | 'kept' | 'back' | 'void';

export interface MarketDeal extends HeroForSale {
  readonly id: number;
  /** The player sells. */
  readonly mine: boolean;
  readonly state: DealState;
  /** The hero, by his id in his city. */
  readonly hid: number;
  /** Gold offered for him. */
  readonly price: number;
  readonly buyer: string;
  readonly seller: string;
  /** When the seller must have answered. */
  readonly until: number;
  /** Paid to the hero so that he stays. */
  readonly counter: number;
}

export interface MarketInfo {
  /** Heroes of other lords. */
  readonly list: readonly MarketListing[];
  /** The player's deals of the last seven days, on both sides. */
  readonly offers: readonly MarketDeal[];
  /** His own heroes who want to leave. */
  readonly mine: readonly (HeroForSale & { readonly ask: number; readonly lock: boolean; readonly until: number })[];
}

/** `xferOp` by its `op`. */
export interface MarketOps {
  /** For hero `hid` of lord `u`; `x` is a step of `TRANSFER_BID_STEPS`. */
  offer: { readonly u: number; readonly w: 0 | 1; readonly hid: number; readonly x: number };
  /** A step of `TRANSFER_COUNTER_STEPS`, or `go` lets him leave. */
  answer: { readonly id: number; readonly k: number | 'go' };
}
