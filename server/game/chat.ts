import type { ChatMessage } from '../../src/net/records/chat';
import type { Database } from '../database';
import type { Operation, Operations } from '../http';
import { allowed } from './attempts';
import { type Message, send } from './links';
import type { Listener, Play } from './play';

/** The world's chat and private lines; alliances have none before there are alliances. */

const TEXT_MAX = 200;
const PACE = { most: 6, within: 15_000 } as const;
/** Lines of a channel that a client shows. */
const HISTORY = 150;
const KEPT_MS = 30 * 86_400_000;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS chat (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    author INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    /* Null for a line to the whole world. */
    reader INTEGER REFERENCES accounts ON DELETE CASCADE,
    time INTEGER NOT NULL,
    text TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS chat_of ON chat (reader, author);
`;
const LINES = `
  SELECT chat.id, author, reader, chat.time, text, a.name AS name, r.name AS toName
  FROM chat JOIN accounts a ON a.id = author LEFT JOIN accounts r ON r.id = reader`;

interface Line {
  readonly id: number;
  readonly author: number;
  readonly reader: number | null;
  readonly time: number;
  readonly text: string;
  readonly name: string;
  readonly toName: string | null;
}

function messageOf({ id, author, reader, time, text, name, toName }: Line): ChatMessage {
  const line = { id, from: author, name, time, text };
  return reader === null ? { ...line, ch: 'w' } : { ...line, ch: 'p', to: reader, toName: toName ?? '?' };
}

export interface Chat extends Operations<'chatHistory'> {
  readonly hear: Listener;
}

export function openChat(db: Database, play: Play): Chat {
  db.exec(SCHEMA);
  db.prepare('DELETE FROM chat WHERE time < ?').run(Date.now() - KEPT_MS);
  const add = db.prepare('INSERT INTO chat (author, reader, time, text) VALUES (?, ?, ?, ?)');
  const one = db.prepare(`${LINES} WHERE chat.id = ?`);
  const world = db.prepare(`${LINES} WHERE reader IS NULL ORDER BY chat.id DESC LIMIT ${HISTORY}`);
  const own = db.prepare(
    `${LINES} WHERE reader IS NOT NULL AND (reader = ? OR author = ?) ORDER BY chat.id DESC LIMIT ${HISTORY}`,
  );
  const listOf = (lines: unknown[]): ChatMessage[] => (lines as Line[]).reverse().map(messageOf);

  const chatHistory: Operation<'chatHistory'> = (who) =>
    who ? { w: listOf(world.all()), a: [], p: listOf(own.all(who.id, who.id)) } : { err: 'auth' };

  function faultOf(author: number, { ch, text, to }: Message): string | undefined {
    if (typeof text !== 'string' || text.length > TEXT_MAX || (ch !== 'w' && ch !== 'a' && ch !== 'p')) return 'bad';
    if (!text.trim()) return 'empty';
    if (ch === 'a') return 'noally';
    if (ch === 'p' && !(Number.isSafeInteger(to) && play.accounts.byId(to as number))) return 'nouser';
    return allowed(`chat ${author}`, PACE) ? undefined : 'rate';
  }

  const hear: Listener = (link, message) => {
    const author = link.account.id;
    const err = faultOf(author, message);
    if (err) return send(link, { t: 'chatErr', err });
    const reader = message.ch === 'p' ? Number(message.to) : null;
    const { lastInsertRowid } = add.run(author, reader, Date.now(), String(message.text).trim());
    const m = messageOf(one.get(lastInsertRowid) as Line);
    for (const lord of play.lords()) {
      if (reader === null || lord.account.id === reader || lord.account.id === author) send(lord, { t: 'chat', m });
    }
  };
  return { hear, chatHistory };
}
