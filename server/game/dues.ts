import type { AskedName, OrderArgs } from '../../src/game/orders/commands';
import type { Database } from '../database';
import { statements } from '../statements';
import type { Play } from './play';

/**
 * What cities are asked for before something else can happen: gold for the alliance or for a shield, a party for a march. A
 * server that stops meanwhile asks again when it starts.
 */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS ally_dues (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    time INTEGER NOT NULL,
    /* What it is for, as JSON. */
    what TEXT NOT NULL,
    /* The order to the city: its name and its number. */
    c TEXT NOT NULL,
    n INTEGER NOT NULL
  );
`;

type DueFor = Readonly<Record<string, string | number>>;
/** What is written in the transaction that ends the debt; the city's answer is a text when it has refused. */
type DuePaid<T = void> = (account: number, what: DueFor, answer: unknown) => T;

interface DueKind {
  /** Only a stored city that has paid counts. */
  readonly sure: boolean;
  readonly paid: DuePaid<(() => void) | Promise<() => void>>;
}

interface Due {
  readonly id: number;
  readonly account: number;
  readonly kind: string;
  readonly what: string;
  readonly c: AskedName;
  readonly n: number;
}

export interface Dues {
  /** What becomes of a kind of payment once a stored city has made it; to be set before `resume`. */
  on(kind: string, paid: DuePaid): void;
  /**
   * The same for what a lord waits for and nobody else gains by: what his page says is enough. `paid` may first look at
   * something, and gives what is to be written.
   */
  onAnswer(kind: string, paid: DueKind['paid']): void;
  /** Comes with the city's answer, after all has been written that follows from it. */
  ask<N extends AskedName>(
    account: number,
    kind: string,
    what: DueFor,
    order: { readonly w: 0 | 1; readonly name: N; readonly args: OrderArgs<N> },
  ): Promise<unknown>;
  /** What a lord is still asked for. */
  open(account: number, kind: string): DueFor[];
  /** Everything of a kind that is still open. */
  openOf(kind: string): DueFor[];
  resume(): void;
}

export function openDues(db: Database, play: Play): Dues {
  db.exec(SCHEMA);
  const { change, insert, all } = statements(db);
  const add = insert('INSERT INTO ally_dues (account, kind, time, what, c, n) VALUES (?, ?, ?, ?, ?, ?)');
  const end = change('DELETE FROM ally_dues WHERE id = ?');
  const ofLord = all<Pick<Due, 'what'>>('SELECT what FROM ally_dues WHERE account = ? AND kind = ?');
  const ofKind = all<Pick<Due, 'what'>>('SELECT what FROM ally_dues WHERE kind = ?');
  const unsettled = all<Due>('SELECT id, account, kind, what, c, n FROM ally_dues');
  const kinds = new Map<string, DueKind>();
  const read = (rows: readonly Pick<Due, 'what'>[]): DueFor[] => rows.map(({ what }) => JSON.parse(what) as DueFor);

  async function settle({ id, account, kind, what, c, n }: Due): Promise<unknown> {
    const { sure = true, paid } = kinds.get(kind) ?? {};
    const answer: unknown = await (sure ? play.sureOf(account, c, n) : play.answerTo(account, c, n));
    const write = await paid?.(account, JSON.parse(what) as DueFor, answer);
    play.together(() => {
      // Whoever was deleted meanwhile owes nothing.
      if (end(id)) write?.();
    });
    return answer;
  }
  const settled = (due: Due): Promise<unknown> => play.insist(`Dues of ${due.account}`, () => settle(due));

  return {
    on: (kind, paid) =>
      void kinds.set(kind, {
        sure: true,
        paid:
          (...told) =>
          () =>
            paid(...told),
      }),
    onAnswer: (kind, paid) => void kinds.set(kind, { sure: false, paid }),
    ask(account, kind, what, { w, name, args }) {
      const text = JSON.stringify(what);
      const due = play.together(() => {
        const n = play.order(account, w, name, args);
        const id = add(account, kind, Date.now(), text, name, n);
        return { id, account, kind, what: text, c: name, n };
      });
      return settled(due);
    },
    open: (account, kind) => read(ofLord(account, kind)),
    openOf: (kind) => read(ofKind(kind)),
    resume() {
      for (const due of unsettled()) void settled(due);
    },
  };
}
