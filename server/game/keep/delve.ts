import { randomInt } from 'node:crypto';
import { DELVE } from '../../../src/core/tables/keep';
import { packedSteps } from '../../../src/game/vale/input';
import { PASSAGE_STEPS, type PassageVerdict, passageRun } from '../../../src/game/vale/passage';
import type { GuardSetup, RunSetup, TitanHeroSpec } from '../../../src/game/vale/types';
import type { KeepVerdict } from '../../../src/net/records/keep';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { Judge } from '../judge';

/**
 * Attempts on the Hidden Passage. The lord plays on his own device and sends what his hands did; here it is played again,
 * and only that counts.
 */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS keep_delves (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    keep INTEGER NOT NULL,
    start INTEGER NOT NULL,
    /* What the run began with, as JSON. */
    run TEXT NOT NULL,
    /* What the lord was answered, as JSON; null while he is below. */
    answer TEXT
  );
  CREATE INDEX IF NOT EXISTS open_delves ON keep_delves (account) WHERE answer IS NULL;
`;

/** Clocks and networks are granted this much. */
const GRACE_S = 5;
/** Whoever gives up so soon never got in: his device could not open the passage. */
const UNOPENED_MS = 20_000;
const THREAD = new URL('./delvethread.ts', import.meta.url);

interface Recording {
  readonly run: RunSetup;
  readonly inp: readonly number[];
}

export interface Delve {
  readonly id: number;
  readonly account: number;
  readonly keep: number;
  readonly start: number;
  readonly run: RunSetup;
}

/** How an attempt ended: `unhurt` when nobody ever got in. */
export type DelveEnd = PassageVerdict & { readonly err?: 'bad' | 'fast'; readonly unhurt?: true };

type DelveAnswer = { readonly res: KeepVerdict } | { readonly err: 'bad' | 'fast' };

export interface Delves {
  /** The lord's heroes, of the keep's those who are posted in the passage, and the share of health that each of his has. */
  begin(
    account: number,
    keep: number,
    party: readonly TitanHeroSpec[],
    posted: readonly GuardSetup[],
    health?: readonly number[],
  ): Delve;
  /** The attempt that a lord is in. */
  running(account: number): Delve | null;
  /** Judges a recording; asked again, it answers the same. */
  end(account: number, id: unknown, inp: unknown): Promise<DelveAnswer>;
  /** Ends the attempts whose time is up: whoever closed his page has lost. */
  lapse(now?: number): void;
  close(): Promise<void>;
}

interface Row extends Omit<Delve, 'run'> {
  readonly run: string;
  readonly answer: string | null;
}

const lost = ({ run }: Delve, why: PassageVerdict['why'] = 'left'): PassageVerdict => ({
  win: false,
  hp: run.party.map(() => 0),
  why,
  down: 0,
  guards: (run.guards ?? []).map(({ hpf }) => hpf),
});

/**
 * `settle` does what an end does to keep and heroes, exactly once for each attempt, and tells what the stone lost.
 * `together` is one transaction of the store.
 */
export function openDelves(
  db: Database,
  together: <T>(work: () => T) => T,
  settle: (delve: Delve, end: DelveEnd) => number,
): Delves {
  db.exec(SCHEMA);
  const { change, insert, one, all } = statements(db);
  const add = insert('INSERT INTO keep_delves (account, keep, start, run) VALUES (?, ?, ?, ?)');
  const find = one<Row>('SELECT * FROM keep_delves WHERE id = ? AND account = ?');
  const open = one<Row>('SELECT * FROM keep_delves WHERE account = ? AND answer IS NULL');
  const late = all<Row>('SELECT * FROM keep_delves WHERE start < ? AND answer IS NULL');
  const put = change('UPDATE keep_delves SET answer = ? WHERE id = ? AND answer IS NULL');
  const judge = new Judge<Recording, PassageVerdict>(THREAD);
  const judging = new Map<number, Promise<DelveAnswer>>();
  const delveOf = ({ id, account, keep, start, run }: Row): Delve => ({
    id,
    account,
    keep,
    start,
    run: JSON.parse(run) as RunSetup,
  });

  const close = (delve: Delve, end: DelveEnd): DelveAnswer =>
    together(() => {
      const sab = settle(delve, end);
      const { win, hp, why, down, err } = end;
      const answer: DelveAnswer = err ? { err } : { res: { win, hp, sab, why, down } };
      put(JSON.stringify(answer), delve.id);
      return answer;
    });

  async function judged(delve: Delve, inp: unknown): Promise<DelveAnswer> {
    const passed = Date.now() - delve.start;
    const steps = packedSteps(inp);
    if (passed > DELVE.ms || steps < 0 || steps > PASSAGE_STEPS) return close(delve, { ...lost(delve), err: 'bad' });
    if (steps === 0) return close(delve, { ...lost(delve), ...(passed < UNOPENED_MS && { unhurt: true }) });
    if (steps / 30 > passed / 1000 + GRACE_S) return close(delve, { ...lost(delve), err: 'fast' });
    return close(delve, await judge.ask({ run: delve.run, inp: inp as readonly number[] }));
  }

  return {
    begin(account, keep, party, posted, health) {
      const run = passageRun(randomInt(2 ** 32), party, posted, health);
      const start = Date.now();
      return { id: add(account, keep, start, JSON.stringify(run)), account, keep, start, run };
    },

    running(account) {
      const row = open(account);
      return row ? delveOf(row) : null;
    },

    async end(account, id, inp) {
      const row = Number.isSafeInteger(id) ? find(id, account) : undefined;
      if (!row) return { err: 'bad' };
      if (row.answer) return JSON.parse(row.answer) as DelveAnswer;
      const asked = judging.get(row.id) ?? judged(delveOf(row), inp).finally(() => judging.delete(row.id));
      judging.set(row.id, asked);
      return asked;
    },

    lapse(now = Date.now()) {
      for (const row of late(now - DELVE.ms)) {
        if (!judging.has(row.id)) close(delveOf(row), { ...lost(delveOf(row)), err: 'bad' });
      }
    },

    close: () => judge.stop(),
  };
}
