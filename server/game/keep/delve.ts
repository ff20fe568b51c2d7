import { randomInt } from 'node:crypto';
import { WEEK_MS } from '../../../src/core/spans';
import { DELVE } from '../../../src/core/tables/keep';
import { packedSteps } from '../../../src/game/vale/input';
import { PASSAGE_STEPS, type PassageVerdict, passageRun } from '../../../src/game/vale/passage';
import type { GuardSetup, RunSetup, TitanHeroSpec } from '../../../src/game/vale/types';
import type { KeepVerdict } from '../../../src/net/records/keep';
import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';
import { attempt, complain, Stopped } from '../faults';
import { Judge } from '../judge';
import { Spared } from '../spared';
import { sweep } from '../sweeps';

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
    /* What his hands have done so far, as JSON, once his page has told it. */
    inp TEXT,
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
  /** A recording of what was played so far: it counts, should he never end the attempt. */
  hold(account: number, id: unknown, inp: readonly number[]): 'bad' | undefined;
  /** Ends the attempts whose time is up: whoever went without a word has lost. */
  lapse(now?: number): void;
  close(): Promise<void>;
}

interface Row extends Omit<Delve, 'run'> {
  readonly run: string;
  readonly inp: string | null;
  readonly answer: string | null;
}

const lost = ({ run }: Delve, why: PassageVerdict['why'] = 'left'): PassageVerdict => ({
  win: false,
  hp: run.party.map(() => 0),
  why,
  down: 0,
  guards: (run.guards ?? []).map(({ hpf }) => hpf),
});

interface DelveStore {
  add(account: number, keep: number, start: number, run: string): number;
  find(id: unknown, account: number): Row | undefined;
  /** The one that he is in. */
  open(account: number): Row | undefined;
  /** Attempts that nobody has ended. */
  running(): number[];
  late(before: number): Row[];
  hold(inp: string, id: number): void;
  answer(answer: string, id: number): void;
}

function openStore(db: Database): DelveStore {
  db.exec(SCHEMA);
  addColumn(db, 'keep_delves', 'inp TEXT');
  sweep(db, 'DELETE FROM keep_delves WHERE answer IS NOT NULL AND start < ?', () => Date.now() - WEEK_MS);
  const { change, insert, one, all, numbers } = statements(db);
  return {
    add: insert('INSERT INTO keep_delves (account, keep, start, run) VALUES (?, ?, ?, ?)'),
    find: one<Row>('SELECT * FROM keep_delves WHERE id = ? AND account = ?'),
    open: one<Row>('SELECT * FROM keep_delves WHERE account = ? AND answer IS NULL'),
    running: numbers('SELECT id FROM keep_delves WHERE answer IS NULL'),
    late: all<Row>('SELECT * FROM keep_delves WHERE start < ? AND answer IS NULL'),
    hold: change('UPDATE keep_delves SET inp = ? WHERE id = ? AND answer IS NULL'),
    answer: change('UPDATE keep_delves SET answer = ?, inp = NULL WHERE id = ? AND answer IS NULL'),
  };
}

interface DelveDesk {
  /** One transaction of the store. */
  together<T>(work: () => T): T;
  /** Does what an end does to keep and heroes, exactly once for each attempt. */
  settle(delve: Delve, end: DelveEnd): Pick<KeepVerdict, 'sab' | 'late'>;
  readonly delves: DelveStore;
  readonly judge: Judge<Recording, PassageVerdict>;
  readonly spared: Spared;
}

const delveOf = ({ id, account, keep, start, run }: Row): Delve => ({
  id,
  account,
  keep,
  start,
  run: JSON.parse(run) as RunSetup,
});

const close = ({ together, settle, delves }: DelveDesk, delve: Delve, end: DelveEnd): DelveAnswer =>
  together(() => {
    const done = settle(delve, end);
    const { win, hp, why, down, err } = end;
    const answer: DelveAnswer = err ? { err } : { res: { win, hp, why, down, ...done } };
    delves.answer(JSON.stringify(answer), delve.id);
    return answer;
  });

/** More steps than the time that has passed allows. */
const isFast = ({ start }: Pick<Delve, 'start'>, steps: number): boolean =>
  steps / 30 > (Date.now() - start) / 1000 + GRACE_S;

async function judged(desk: DelveDesk, delve: Delve, inp: unknown): Promise<DelveAnswer> {
  const passed = Date.now() - delve.start;
  const steps = packedSteps(inp);
  const none = lost(delve);
  const spared = desk.spared.until(delve.id) > 0;
  const late = passed > DELVE.ms && !spared;
  if (late || steps < 0 || steps > PASSAGE_STEPS) return close(desk, delve, { ...none, err: 'bad' });
  const unhurt = passed < UNOPENED_MS || spared;
  if (steps === 0) return close(desk, delve, { ...none, ...(unhurt && { unhurt }) });
  if (isFast(delve, steps)) return close(desk, delve, { ...none, err: 'fast' });
  return close(desk, delve, await desk.judge.ask({ run: delve.run, inp: inp as readonly number[] }));
}

/** His page went, and he never came back: he has left where he stood then. */
async function judgeHeld(desk: DelveDesk, delve: Delve, inp: string): Promise<DelveAnswer> {
  const recording = { run: delve.run, inp: JSON.parse(inp) as readonly number[] };
  const verdict = await desk.judge.ask(recording).catch((error): DelveEnd => {
    if (error instanceof Stopped) throw error;
    complain(`The attempt ${delve.id}`, error);
    return { ...lost(delve), err: 'bad' };
  });
  return close(desk, delve, verdict);
}

export function openDelves(db: Database, together: DelveDesk['together'], settle: DelveDesk['settle']): Delves {
  const delves = openStore(db);
  const judge = new Judge<Recording, PassageVerdict>(THREAD);
  const spared = new Spared(delves.running, DELVE.ms);
  const desk: DelveDesk = { together, settle, delves, judge, spared };
  const judging = new Map<number, Promise<DelveAnswer>>();
  function once({ id }: Row, judge: () => Promise<DelveAnswer>): Promise<DelveAnswer> {
    const asked = judging.get(id) ?? judge().finally(() => judging.delete(id));
    judging.set(id, asked);
    return asked;
  }
  const rowOf = (account: number, id: unknown): Row | undefined =>
    Number.isSafeInteger(id) ? delves.find(id, account) : undefined;
  return {
    begin(account, keep, party, posted, health) {
      const run = passageRun(randomInt(2 ** 32), party, posted, health);
      const start = Date.now();
      return { id: delves.add(account, keep, start, JSON.stringify(run)), account, keep, start, run };
    },
    running(account) {
      const row = delves.open(account);
      return row ? delveOf(row) : null;
    },
    async end(account, id, inp) {
      const row = rowOf(account, id);
      if (!row) return { err: 'bad' };
      if (row.answer) return JSON.parse(row.answer) as DelveAnswer;
      return once(row, () => judged(desk, delveOf(row), inp));
    },
    hold(account, id, inp) {
      const row = rowOf(account, id);
      const steps = packedSteps(inp);
      if (!row || row.answer || steps < 1 || steps > PASSAGE_STEPS || isFast(row, steps)) return 'bad';
      delves.hold(JSON.stringify(inp), row.id);
      return undefined;
    },
    lapse(now = Date.now()) {
      spared.look(now);
      for (const row of delves.late(now - DELVE.ms)) {
        const until = spared.until(row.id, now);
        if (judging.has(row.id) || until > now) continue;
        attempt(`The attempt ${row.id}`, () => {
          const delve = delveOf(row);
          const { inp } = row;
          if (inp && !until) {
            once(row, () => judgeHeld(desk, delve, inp)).catch((error) => complain(`The attempt ${row.id}`, error));
            return;
          }
          close(desk, delve, { ...lost(delve), err: 'bad', ...(until && { unhurt: true }) });
        });
      }
    },
    close: () => judge.stop(),
  };
}
