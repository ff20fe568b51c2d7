import { setTimeout as wait } from 'node:timers/promises';
import { HOUR_MS } from '../../src/core/spans';
import { LIGHT } from '../../src/net/calls';
import type { Database } from '../database';
import { doors, isCallNumber, type Numbered, type Operations, packed } from '../http';
import { alongside, statements } from '../statements';
import { attempt, complain } from './faults';
import type { Play } from './play';
import { sweep } from './sweeps';

/**
 * What numbered calls were answered. The note of a number is written with the first thing that its call changes, in the same
 * transaction: so it is there if and only if something has been done, whenever the server is killed. What is refused leaves none.
 */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS numbered_calls (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    number TEXT NOT NULL,
    time INTEGER NOT NULL,
    /* JSON; null until there is one, and for good if the server was killed before. */
    answer BLOB,
    PRIMARY KEY (account, number)
  ) WITHOUT ROWID;
`;
/** Pages ask no longer than ten minutes. */
const LIFE_MS = HOUR_MS;
/** Of one lord: more than all his devices call for while a page still asks for the answer to one of them. */
const MOST = 1000;
/** The call had begun when the server was stopped: its answer to the page is lost. */
const BEGUN = packed({ err: 'begun' });
/** Its lord has taken it back before anything was done. */
const BACK = packed({ err: 'back' });
/** Another device plays, or has played last: its page asks again once it has the city in hand. */
const OFFLINE = packed({ err: 'offline' });

/** What has been on its way for longer comes out of a tunnel: its lord may have thought better of it, and his page is asked first. */
const LATE_MS = 3000;
const LATE = packed({ err: 'late' });

/** Some calls wait for a city, or for its next save. Then the page hears that it may send the next one, and asks on. */
const WORKS_MS = 1500;
const WORKS = packed({ err: 'works' });

/** So many refusals are known, the latest. */
const REFUSALS = 10_000;
/** Whoever isn't signed in. Nobody can guess his number. */
const STRANGER = 0;

/** The long answers of what only reads must not fill the store under ever new numbers. */
const isLight = (name: string, { op }: { readonly op?: unknown }): boolean =>
  Object.hasOwn(LIGHT, name) || Object.hasOwn(LIGHT, `${name}.${op}`);

const refusalIn = (answer: unknown): unknown =>
  typeof answer === 'object' && answer !== null && 'err' in answer ? answer.err : undefined;

/** What has come of the numbers of all lords, and for a while of those of strangers. */
function openNotes(db: Database) {
  db.exec(SCHEMA);
  const { any, change, one } = statements(db);
  const known = one<{ answer: Uint8Array | null }>(
    'SELECT answer FROM numbered_calls WHERE account = ? AND number = ?',
  );
  // Whoever has left the game meanwhile needs none.
  const add = change(
    `INSERT INTO numbered_calls (account, number, time) SELECT id, ?2, ?3 FROM accounts WHERE id = ?1
     ON CONFLICT DO NOTHING`,
  );
  const drop = change(
    `DELETE FROM numbered_calls WHERE account = ?1 AND time <
       (SELECT time FROM numbered_calls WHERE account = ?1 ORDER BY time DESC LIMIT 1 OFFSET ${MOST - 1})`,
  );
  sweep(db, 'DELETE FROM numbered_calls WHERE time < ?', () => Date.now() - LIFE_MS);

  /** By lord and number. A try that was held up on its way must not succeed after he has heard that he was refused. */
  const refused = new Map<string, Buffer>();
  const refusal = (id: number, number: string): Buffer | undefined => refused.get(`${id} ${number}`);
  return {
    refusal,
    /** It was refused, done, or begun. */
    outcome(id: number, number: string): Buffer | undefined {
      const note = known(id, number);
      return refusal(id, number) ?? (note && (note.answer ? Buffer.from(note.answer) : BEGUN));
    },
    begin(id: number, number: string): void {
      if (add(id, number, Date.now())) drop(id);
    },
    keep: change('UPDATE numbered_calls SET answer = ?3 WHERE account = ?1 AND number = ?2'),
    forget: change('DELETE FROM numbered_calls WHERE account = ? AND number = ?'),
    remember(id: number, number: string, text: Buffer): void {
      refused.set(`${id} ${number}`, text);
      const [oldest = ''] = refused.keys();
      if (refused.size > REFUSALS) refused.delete(oldest);
    },
    stays: any('SELECT 1 FROM accounts WHERE id = ?'),
  };
}

export function openNumbered(db: Database, { towns }: Pick<Play, 'towns'>): Operations<'takeBack'> {
  const notes = openNotes(db);

  /** Refused for now: the page tries again. Calls from a device that its lord has left are canceled. */
  function notNow(id: number, { page, before, sent, ordered }: Numbered): Buffer | undefined {
    const { player, seats } = towns.get(id);
    const left = page && seats.some((seat) => seat.at > ordered && ![page, ...before].includes(seat.page));
    if (left) return BACK;
    if (page && player && player !== page) return OFFLINE;
    return Date.now() - sent > LATE_MS ? LATE : undefined;
  }

  /**
   * A call of somebody who isn't signed in, such as the sign-in itself. A refusal is remembered: however often his page asks, a wrong
   * password is one guess.
   */
  async function answerStranger(number: string, act: () => unknown): Promise<Buffer> {
    const before = notes.refusal(STRANGER, number);
    if (before) return before;
    const value = await act();
    const text = packed(value);
    if (refusalIn(value)) notes.remember(STRANGER, number, text);
    return text;
  }

  async function answer(call: Numbered, act: () => unknown): Promise<Buffer> {
    const { who, name, number } = call;
    if (!who) return answerStranger(number, act);
    const { id } = who;
    const before = notes.outcome(id, number) ?? notNow(id, call);
    if (before) return before;
    let over = false;
    const note = (): void => {
      // What he has set going may write long after he was answered.
      if (!over) notes.begin(id, number);
    };
    try {
      const value = await alongside.run(note, act);
      over = true;
      const text = packed(value);
      const err = refusalIn(value);
      attempt(`The answer to ${name}`, () => {
        // His page asks again as soon as it has the city in hand.
        if (err === 'offline') notes.forget(id, number);
        else if (err) {
          notes.forget(id, number);
          notes.remember(id, number, text);
        }
        // Whoever has left the game by it asks again as a stranger.
        else if (!notes.keep(id, number, text) && !notes.stays(id)) notes.remember(STRANGER, number, text);
      });
      return text;
    } catch (error) {
      over = true;
      const begun = notes.outcome(id, number);
      if (!begun) throw error;
      complain(name, error);
      return begun;
    }
  }

  /** Calls that are being worked on. */
  const running = new Map<string, Promise<Buffer>>();
  doors.once = (call, act) => {
    const { who, name, number, args } = call;
    if (isLight(name, args)) return act();
    // The same in every word: a stranger's call holds his password, and its answer a sign-in.
    const key = who ? `${who.id} ${number}` : JSON.stringify([name, number, args]);
    const known = running.get(key);
    if (known) return known;
    const asked = answer(call, act).finally(() => running.delete(key));
    running.set(key, asked);
    return call.page ? Promise.race([asked, wait(WORKS_MS, WORKS, { ref: false })]) : asked;
  };

  return {
    async takeBack(who, { number }) {
      if (!isCallNumber(number)) return { err: 'bad' };
      // Whoever has left the game by it has no sign-in any more.
      if (!who) return notes.refusal(STRANGER, number) ?? { err: 'auth' };
      const { id } = who;
      const key = `${id} ${number}`;
      // What is being worked on can't be stopped any more, and holds up no call that is made after it.
      const idle = async (): Promise<void> => {
        while (running.has(key)) await running.get(key)?.catch(() => {});
      };
      const works = await Promise.race([idle(), wait(WORKS_MS, WORKS, { ref: false })]);
      if (works) return works;
      const before = notes.outcome(id, number);
      if (before) return before;
      // Written down: a try that is still on its way may find a server that has started anew.
      notes.begin(id, number);
      notes.keep(id, number, BACK);
      return BACK;
    },
  };
}
