/** What two lords are to each other. Who keeps alliances and lists of the blocked answers it. */
export interface Ties {
  /** The alliance of a lord, 0 for none. */
  ally(account: number): number;
  /** Its short name. */
  tag(account: number): string;
  /** How an alliance is called. */
  called(ally: number): { readonly name: string; readonly tag: string };
  /** Who leads it, 0 for nobody. */
  leader(ally: number): number;
  members(ally: number): readonly { readonly id: number }[];
  /** Who has a part in what it wins now, and since when he has been there; `waitMs`: so long newcomers have none. */
  sharers(ally: number, waitMs?: number): ReadonlyMap<number, number>;
  /** The first has blocked the second. */
  blocks(account: number, other: number): boolean;
  muted(account: number): boolean;
}
