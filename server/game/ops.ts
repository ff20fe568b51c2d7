import { BAD, needed, type Reader } from '../../src/game/orders/order';
import type { OpAnswer, OpArgs } from '../../src/net/calls';

/**
 * Calls of many kinds, such as `keepOp`: one table says what each kind takes, another answers it. Whatever comes is
 * checked here, once, and a kind that the page knows and either table lacks doesn't compile.
 */

type Sent = Readonly<Record<string, unknown>>;
/** A reader that may look at what came beside its value. */
type Check<T> = (value: unknown, sent: Sent) => T | typeof BAD;
type Form<T> = { readonly [K in keyof T]-?: Check<T[K]> };
type EachForm<T> = T extends unknown ? Form<T> : never;

/** What every kind takes, by name; several forms where it can be asked in several ways. */
export type Forms<Ops> = {
  readonly [O in keyof Ops]: EachForm<OpArgs<Ops[O]>> | readonly EachForm<OpArgs<Ops[O]>>[];
};

/** An answer, the code of a refusal, or nothing (an empty code, too) when it is done and there is nothing to tell. */
type Told<T, Refusal> =
  | (T & object & { readonly then?: undefined; readonly err?: undefined })
  | Refusal
  | (object extends T ? '' | undefined : never);
type Soon<T> = T | Promise<T>;

export type Acts<Me, Ops, Refusal extends string> = {
  readonly [O in keyof Ops]: (me: Me, args: OpArgs<Ops[O]>) => Soon<Told<OpAnswer<Ops[O]>, Refusal>>;
};

function filled(form: Form<Sent>, sent: Sent): Sent | null {
  const args: Record<string, unknown> = {};
  for (const [name, check] of Object.entries(form)) {
    const value = check(sent[name], sent);
    if (value === BAD) return null;
    if (value !== undefined) args[name] = value;
  }
  return args;
}

interface Asked<Me, Ops, Refusal> {
  readonly op: keyof Ops;
  /** Does it; a text is the code of a refusal. */
  run(me: Me): Promise<OpAnswer<Ops[keyof Ops]> | { readonly err: Refusal }>;
}

/** What a call asks for, ready to be done; null when it is no kind of this table, or lacks something that it takes. */
export function asked<Me, Ops, Refusal extends string>(
  forms: Forms<Ops>,
  acts: Acts<Me, Ops, Refusal>,
  sent: Sent,
): Asked<Me, Ops, Refusal> | null {
  if (typeof sent['op'] !== 'string' || !Object.hasOwn(forms, sent['op'])) return null;
  const op = sent['op'] as keyof Ops;
  const ways = [forms[op]].flat() as readonly Form<Sent>[];
  const args = ways.reduce<Sent | null>((found, form) => found ?? filled(form, sent), null);
  if (!args) return null;
  return {
    op,
    async run(me) {
      const answer = await acts[op](me, args as OpArgs<Ops[keyof Ops]>);
      return answer && typeof answer === 'string'
        ? { err: answer as Refusal }
        : ((answer || {}) as OpAnswer<Ops[keyof Ops]>);
    },
  };
}

// What calls bring

/** A whole number within bounds. */
export const whole = (least: number, most = Number.MAX_SAFE_INTEGER): Reader<number> =>
  needed((value) =>
    Number.isSafeInteger(value) && Number(value) >= least && Number(value) <= most ? Number(value) : null,
  );
/** The number of an account, an alliance, a squad. */
export const numbered = whole(1);
/** What a lord has written: the act decides how much of it stands. */
export const words: Reader<string> = needed((value) => (typeof value === 'string' ? value : null));
