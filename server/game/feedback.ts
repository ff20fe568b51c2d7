/*
 * Keeps what players write in one table and shows each player his own latest messages with their
 * replies. Sending and merely looking are one operation: anything but a send goes straight to the
 * answer, and a send is checked and written first, so that the answer already includes it.
 */
import { dayKey } from '../../src/core/calendar';
import { FEEDBACK_A_DAY, FEEDBACK_LENGTH, type FeedbackMessage } from '../../src/net/records/feedback';
import type { Database } from '../database';
import type { Operation, Operations } from '../http';
import { statements } from '../statements';

/** What players write to the developers. Whoever runs the server reads and answers it by `npm run lord`. */

const CATEGORIES: readonly unknown[] = ['idea', 'bug', 'bal', 'other'];
const SHOWN = 30;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS feedback (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    time INTEGER NOT NULL,
    cat TEXT NOT NULL,
    text TEXT NOT NULL,
    device TEXT NOT NULL,
    context TEXT NOT NULL,
    state TEXT NOT NULL DEFAULT 'new',
    reply TEXT,
    rtime INTEGER
  );
  CREATE INDEX IF NOT EXISTS feedback_of ON feedback (account, day);
`;

/**
 * Anything but a text becomes an empty one, because the columns for device and context don't take
 * null.
 */
const short = (value: unknown): string => (typeof value === 'string' ? value.slice(0, 300) : '');

export function openFeedback(db: Database): Operations<'feedback'> {
  db.exec(SCHEMA);
  const { change, all, number } = statements(db);
  const today = number('SELECT count(*) FROM feedback WHERE account = ? AND day = ?');
  const list = all<FeedbackMessage>(
    `SELECT cat, state, time, text, reply, rtime FROM feedback WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}`,
  );
  const add = change(
    'INSERT INTO feedback (account, day, time, cat, text, device, context) VALUES (?, ?, ?, ?, ?, ?, ?)',
  );

  const feedback: Operation<'feedback'> = (who, { op, cat, text, dev, ctx }) => {
    if (!who) return { err: 'auth' };
    const now = Date.now();
    const day = dayKey(now);
    // Counted from the table at each call, so the limit outlasts a restart and a message just
    // written is already taken off.
    const left = (): number => FEEDBACK_A_DAY - today(who.id, day);
    if (op === 'send') {
      // Trimmed before it is measured, so blanks alone are too short.
      const message = typeof text === 'string' ? text.trim().slice(0, FEEDBACK_LENGTH.most) : '';
      if (message.length < FEEDBACK_LENGTH.least) return { err: 'short' };
      if (left() <= 0) return { err: 'day' };
      add(who.id, day, now, CATEGORIES.includes(cat) ? cat : 'other', message, short(dev), short(ctx));
    }
    return { ok: 1, list: list(who.id), left: Math.max(0, left()) };
  };
  return { feedback };
}
