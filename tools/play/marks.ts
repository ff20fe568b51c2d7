import type { City } from '../../src/core/types/city';
import { cityOrders } from '../../src/game/orders/city';
import { lordOrders } from '../../src/game/orders/lords';
import { warOrders } from '../../src/game/orders/war';

/** Whatever a lord or the server does writes its name into the city: so it can be seen whether that has had it, and how often. */

/** An order of his, or half a minute of play. */
export interface Deed {
  readonly name: string;
  readonly device: string;
  /** As the page names itself. */
  readonly page: string;
  readonly look: number;
  /** All that its city had had by then. */
  readonly had: readonly string[];
}

type Marked = City & { marks?: readonly string[] };

export const marksOf = (root: City): readonly string[] => (root as Marked).marks ?? [];

export function mark(root: Marked, name: string): void {
  root.marks = [...marksOf(root), name];
}

/** Not the server's. */
export const isHis = (name: string): boolean => !name.startsWith('server');

/** What the city lacks of it. */
export const goneOf = (deeds: readonly Deed[], marks: readonly string[]): Deed[] =>
  deeds.filter(({ name }) => !marks.includes(name));

/** These orders do nothing but write their name: one that is free, one that costs, and two of the server's, of which the last can wait. */
const ROWS = [
  [cityOrders.mechSub, 'order', 'percent'],
  [cityOrders.casFund, 'order', 'gold'],
  [lordOrders._caravan, 'server', 'name'],
  [warOrders._abyssEnd, 'server', 'trip'],
] as const;

/** Gives the function that ends it. */
export function markOrders(): () => void {
  const before = ROWS.map(([{ run }]) => run);
  for (const [row, kind, field] of ROWS) {
    const run = ({ root }: { root: City }, args: Record<string, unknown>): void => mark(root, `${kind} ${args[field]}`);
    Object.assign(row, { run });
  }
  return () => ROWS.forEach(([row], i) => void Object.assign(row, { run: before[i] }));
}
