import type { Words } from '../../core/said';
import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { argInt, argInts, argKey, argOneOf, argText, argWithin } from './args';

/**
 * An order is one row: its arguments by name, in the places in which they travel, each with what reads it, and the rule
 * that carries it out. Arguments come from the network as any JSON value; the rule only sees what its readers let through.
 */

export interface CommandContext {
  root: City;
  /** The city the order is meant for: the home city or the one of the New Realm. */
  s: City;
  offRep: OfflineReport | null;
}

/** What a reader gives for an argument that spoils the whole order. */
export const BAD: unique symbol = Symbol('bad argument');
export type Reader<T = unknown> = (value: unknown) => T | typeof BAD;

/** The arguments by name. They travel as a list, in the order in which they are written here. */
type Fields = Readonly<Record<string, Reader>>;

type Read<R extends Reader> = Exclude<ReturnType<R>, typeof BAD>;
/** The arguments as the rule gets them. */
export type ArgsOf<F extends Fields> = { readonly [K in keyof F]: Read<F[K]> };

/** Names of foes travel as a text or as a sign. */
type Sent<T> = unknown extends T ? T : Words extends T ? string : Sealed<T>;
type Sealed<T> = T extends readonly unknown[] ? Readonly<T> : T;
type MayMiss<F extends Fields> = { [K in keyof F]: undefined extends Read<F[K]> ? K : never }[keyof F];
/** The arguments as they are sent; those that may be missing may be left out. */
export type SentArgs<F extends Fields> = {
  readonly [K in Exclude<keyof F, MayMiss<F>>]: Sent<Read<F[K]>>;
} & {
  readonly [K in MayMiss<F>]?: Sent<Read<F[K]>> | null;
};

/** Why a rule did nothing; nothing is success. */
export type Refusal = string | undefined;

/** What comes of an order: a text is a refusal, or an answer in one word; nothing is success. */
export type Outcome<R> = Extract<R, object | string | number | boolean> | string | null;
type Answer<R> = Extract<R, object | number | boolean> | null;

export interface Order<F extends Fields = Fields, R = unknown> {
  readonly fields: F;
  /** It costs nothing and can be changed again at once, so every press on its button counts. For all others the press must be meant. */
  readonly free?: true;
  /** He wants many of it in a row: quick presses count, too. */
  readonly many?: true;
  run(ctx: CommandContext, args: ArgsOf<F>): R;
}
/** An order whose answer the server builds on: it comes from a player's device, so it is read like an argument. */
export interface AskedOrder<F extends Fields = Fields, R = unknown> extends Order<F, R> {
  readonly answer: Reader;
}

type Rule<F extends Fields, R> = (ctx: CommandContext, args: ArgsOf<F>) => R;

export const order = <F extends Fields, R>(fields: F, run: Rule<F, R>): Order<F, R> => ({ fields, run });
export const free = <F extends Fields, R>(fields: F, run: Rule<F, R>): Order<F, R> => ({ fields, free: true, run });
export const many = <F extends Fields, R>(fields: F, run: Rule<F, R>): Order<F, R> => ({ fields, many: true, run });

export const asked = <F extends Fields, R>(
  fields: F,
  run: Rule<F, R>,
  answer: Reader<Answer<R>>,
): AskedOrder<F, R> => ({ fields, run, answer });

// Between names and places

export function packArgs(fields: Fields, args: Readonly<Record<string, unknown>>): unknown[] {
  const places = Object.keys(fields).map((name) => args[name]);
  while (places.length && places.at(-1) === undefined) places.pop();
  return places;
}

/** Nothing when an argument spoils the order. */
export function readArgs<F extends Fields>(fields: F, places: readonly unknown[]): ArgsOf<F> | null {
  const args: Record<string, unknown> = {};
  for (const [i, [name, read]] of Object.entries(fields).entries()) {
    const value = read(places[i]);
    if (value === BAD) return null;
    args[name] = value;
  }
  return args as ArgsOf<F>;
}

// Readers that take a measure; the plain ones stand in `./args`

export const needed =
  <T>(read: (value: unknown) => T | null | undefined): Reader<T> =>
  (value) =>
    read(value) ?? BAD;

/** A number; anything else spoils the order. */
export const figure: Reader<number> = (value) => (typeof value === 'number' && Number.isFinite(value) ? value : BAD);

/** May be missing; what is there has to be sound. */
export const maybe =
  <T>(read: Reader<T>): Reader<T | undefined> =>
  (value) =>
    value === null || value === undefined ? undefined : read(value);

export const keyOf = <T extends object>(table: T): Reader<keyof T & string> => needed((value) => argKey(value, table));
export const oneOf = <const T extends string>(list: readonly T[]): Reader<T> =>
  needed((value) => argOneOf(value, list));
/** The first word unless another one of the list was sent. */
export const wordOf =
  <const T extends string>(list: readonly [T, ...T[]]) =>
  (value: unknown): T =>
    argOneOf(value, list) ?? list[0];

export const text =
  (most: number) =>
  (value: unknown): string =>
    argText(value, most);
export const ids =
  (most: number) =>
  (value: unknown): number[] =>
    argInts(value, most);
/** A whole number within bounds; the lower one, or 0, when it is none. */
export const within =
  (least: number, most: number) =>
  (value: unknown): number =>
    argWithin(value, least, most);
/** How many, or how much: whole and not below 0. */
export const amount = (value: unknown): number => Math.max(0, argInt(value) || 0);
/** The price on the button that was pressed: the server adds it by itself, and `payRead` holds it against what is due. */
export const read = maybe(amount);
/** Read by the rule itself, which looks into it. */
export const unread = <T>(value: unknown): T => value as T;
