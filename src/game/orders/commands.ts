import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { withCity } from '../step/withcity';
import { badCommand } from './args';
import { calendarOrders } from './calendar';
import { cityOrders } from './city';
import { courtOrders } from './court';
import { leagueOrders } from './league';
import { lordOrders } from './lords';
import {
  type ArgsOf,
  type AskedOrder,
  BAD,
  type Order,
  type Outcome,
  packArgs,
  readArgs,
  type SentArgs,
} from './order';
import { peopleOrders } from './people';
import { warOrders } from './war';

/** All that a player or the server can order a city to do. Names of the server's own orders begin with an underscore. */
const commandTable = {
  ...cityOrders,
  ...peopleOrders,
  ...calendarOrders,
  ...courtOrders,
  ...leagueOrders,
  ...lordOrders,
  ...warOrders,
};

type Table = typeof commandTable;
type OrderName = keyof Table;
export type ServerOrderName = Extract<OrderName, `_${string}`>;
export type PlayerOrderName = Exclude<OrderName, ServerOrderName>;
/** Orders whose answer the server may ask for. */
export type AskedName = { [N in ServerOrderName]: Table[N] extends AskedOrder ? N : never }[ServerOrderName];

/** The arguments of an order, by name. */
export type OrderArgs<N extends OrderName> = N extends OrderName ? SentArgs<Table[N]['fields']> : never;
/** The same where they may be left out of an order that needs none. */
export type GivenArgs<N extends OrderName> = N extends OrderName
  ? Record<never, never> extends OrderArgs<N>
    ? [args?: OrderArgs<N>]
    : [args: OrderArgs<N>]
  : never;
export type ReadOrder<N extends OrderName> = ArgsOf<Table[N]['fields']>;
export type OrderOutcome<N extends OrderName> = Outcome<ReturnType<Table[N]['run']>>;

/** How a screen gives its orders: 0 the home city, 1 the one of the New Realm. */
export type GiveOrder = <N extends PlayerOrderName>(city: 0 | 1, name: N, ...args: GivenArgs<N>) => OrderOutcome<N>;

export const isPlayerOrder = (name: string): name is PlayerOrderName =>
  !name.startsWith('_') && Object.hasOwn(commandTable, name);
export const isServerOrder = (name: string): name is ServerOrderName =>
  name.startsWith('_') && Object.hasOwn(commandTable, name);

const rowOf = (name: string): Order | undefined =>
  Object.hasOwn(commandTable, name) ? (commandTable[name as OrderName] as Order) : undefined;

/** How presses on its button are taken. */
export function orderManner(name: PlayerOrderName): { readonly costs: boolean; readonly many: boolean } {
  const { free = false, many = false } = rowOf(name) ?? {};
  return { costs: !free, many };
}

// The one place that knows in which order arguments travel

/** The arguments as they travel. */
export const packOrder = (name: OrderName, args: object = {}): unknown[] =>
  packArgs(commandTable[name].fields, { ...args });

/** Arguments as they came, by name and checked; null when one spoils the order. */
export const unpackOrder = <N extends OrderName>(name: N, places: readonly unknown[]): ReadOrder<N> | null =>
  readArgs(commandTable[name].fields, places) as ReadOrder<N> | null;

/** Gives the values of a button their names; the order itself checks them. */
export const nameArgs = <N extends OrderName>(name: N, places: readonly unknown[]): GivenArgs<N> =>
  [Object.fromEntries(Object.keys(commandTable[name].fields).map((field, i) => [field, places[i]]))] as GivenArgs<N>;

/** A city's answer to the server: checked, or a text, which is a refusal, `error`, or an answer in one word. */
export function readAnswer<N extends AskedName>(name: N, value: unknown): OrderOutcome<N> {
  if (typeof value === 'string') return value.slice(0, 200) as OrderOutcome<N>;
  const answer = (commandTable[name] as AskedOrder).answer(value);
  return (answer === BAD ? 'error' : answer) as OrderOutcome<N>;
}

/** Runs an order, as it travels, on its city: 0 the home city, 1 the one of the New Realm. */
export function dispatchCommand(
  root: City,
  target: number,
  name: string,
  places: readonly unknown[],
  offRep: OfflineReport | null = null,
): unknown {
  const row = rowOf(name);
  const s = target === 1 ? root.realm : root;
  const args = row && Array.isArray(places) ? readArgs(row.fields, places) : null;
  if (!row || !s || !args) return badCommand();
  return withCity(s, () => row.run({ root, s, offRep }, args) ?? null);
}
