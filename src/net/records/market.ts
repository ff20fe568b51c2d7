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
  readonly u: number;
  readonly hid: number;
  readonly happy: number;
  readonly weapon: number;
  readonly armor: number;
  readonly seller: string;
  readonly until: number;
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
  readonly hid: number;
  readonly price: number;
  readonly buyer: string;
  readonly seller: string;
  /** When the seller must have answered. */
  readonly until: number;
  /** Paid to the hero so that he stays. */
  readonly counter: number;
}

export interface MarketInfo {
  readonly list: readonly MarketListing[];
  /** Of the last seven days. */
  readonly offers: readonly MarketDeal[];
  readonly mine: readonly (HeroForSale & { readonly ask: number; readonly lock: boolean; readonly until: number })[];
}

/** `xferOp` by its `op`. */
export interface MarketOps {
  /** `x` is a step of `XFER_BID_STEPS`. */
  offer: { readonly u: number; readonly w: 0 | 1; readonly hid: number; readonly x: number };
  /** A step of `XFER_COUNTER_STEPS`, or `go` lets him leave. */
  answer: { readonly id: number; readonly k: number | 'go' };
}
