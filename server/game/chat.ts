import { DAY_MS } from '../../src/core/spans';
import { BATTLE_ENDS, BATTLE_NEWS_MS, chatRow } from '../../src/core/tables/tellers';
import { CHAT_TEXT_MAX, type ChatMessage } from '../../src/net/records/chat';
import type { RefusalIn } from '../../src/net/refusals';
import type { Database } from '../database';
import type { Operation, Operations } from '../http';
import { addColumn, statements } from '../statements';
import type { Member, Members } from './ally/members';
import { openPeace, type Peace } from './ally/peace';
import { allowed } from './attempts';
import { attempt } from './faults';
import { type Link, type Message, send } from './links';
import type { Listener, Play } from './play';
import { sweep } from './sweeps';
import { openVisits, READ_UNTIL } from './war/lords';

/** What lords say to the world, to their alliance and to each other, and what the server tells them there. */

/** Nobody sees them, and some turn round what stands behind them. Those that join emoji stay. */
const CONTROL = /\p{Cc}|\p{Bidi_Control}/gu;
const tidy = (text: unknown): unknown => (typeof text === 'string' ? text.replace(CONTROL, '').trim() : text);
const PACE = { most: 6, within: 15_000 } as const;
/** Lines of a channel that a client shows. */
const HISTORY = 150;
/** Among so many last ones of his alliance a lord who was away still finds how its battles have ended. */
const SEARCHED = 1500;
/** Lines that go along with a report. */
const EVIDENCE = 20;
const KEPT_MS = 30 * DAY_MS;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS chat_lines (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    ch TEXT NOT NULL,
    /* None for the server's own lines. */
    author INTEGER REFERENCES accounts ON DELETE CASCADE,
    reader INTEGER REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER REFERENCES alliances ON DELETE CASCADE,
    time INTEGER NOT NULL,
    text TEXT NOT NULL,
    /* Key of a text, and its arguments as JSON. */
    sys TEXT,
    args TEXT,
    /* What the author's page calls it: a line that comes twice is said once. */
    ref TEXT
  );
  CREATE INDEX IF NOT EXISTS chat_of ON chat_lines (ch, reader, author);
  CREATE INDEX IF NOT EXISTS chat_of_ally ON chat_lines (ally);
`;
/** A store from before alliances keeps its lines. */
const MOVE = `
  INSERT INTO chat_lines (ch, author, reader, time, text)
    SELECT iif(reader IS NULL, 'w', 'p'), author, reader, time, text FROM chat ORDER BY id;
  DROP TABLE chat;
`;
const LINES = `
  SELECT l.id, ch, author, reader, l.ally, l.time, text, sys, args, ref, a.name AS name, r.name AS toName, tag
  FROM chat_lines l LEFT JOIN accounts a ON a.id = author LEFT JOIN accounts r ON r.id = reader
    LEFT JOIN members m ON m.account = author LEFT JOIN alliances ON alliances.id = m.ally`;
/** Without those whom the reader has blocked. */
const HEARD = 'NOT EXISTS (SELECT 1 FROM blocks WHERE account = ? AND other = author)';
const LAST = `ORDER BY l.id DESC LIMIT ${HISTORY}`;

/** Letters of a line's `ref`. */
const REF_MAX = 40;

interface Line {
  readonly id: number;
  readonly ch: ChatMessage['ch'];
  readonly author: number | null;
  readonly reader: number | null;
  readonly ally: number | null;
  readonly time: number;
  readonly text: string;
  readonly sys: string | null;
  readonly args: string | null;
  readonly ref: string | null;
  readonly name: string | null;
  readonly toName: string | null;
  readonly tag: string | null;
}

function messageOf({ id, ch, author, reader, time, text, sys, args, name, toName, tag }: Line): ChatMessage {
  if (sys) return { id, ch, time, sys, args: JSON.parse(args ?? '{}') as Record<string, unknown> };
  const line = { id, ch, from: author ?? 0, name: name ?? '?', ...(tag && { tag }), time, text };
  return reader === null ? line : { ...line, to: reader, toName: toName ?? '?' };
}

interface ChatStore {
  /** Its number. */
  add(line: Omit<Line, 'id' | 'name' | 'toName' | 'tag'>): number;
  line(id: number): Line | undefined;
  sent(author: number, ref: string): Line | undefined;
  /** What a lord can read: the newest first. */
  world(account: number): Line[];
  allied(ally: number, since: number, account: number): Line[];
  /** How battles of his alliance have ended. */
  ends(ally: number, since: number): Line[];
  own(account: number): Line[];
  /** The last lines of one lord that another could read. */
  evidence(author: number, reader: number, ally: number, line: number): unknown[];
  pinned(id: number, ally: number): { readonly name: string; readonly text: string } | undefined;
}

function openStore(db: Database): ChatStore {
  db.exec(SCHEMA);
  const { insert, any, one, all } = statements(db);
  if (any("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = 'chat'")()) db.exec(MOVE);
  addColumn(db, 'chat_lines', 'ref TEXT');
  db.exec('CREATE INDEX IF NOT EXISTS chat_refs ON chat_lines (author, ref) WHERE ref IS NOT NULL');
  // A letter waits for whom hasn't been there since it came.
  openVisits(db);
  sweep(
    db,
    `DELETE FROM chat_lines WHERE time < ?1
     AND (reader IS NULL OR time < (SELECT ${READ_UNTIL} FROM war_lords WHERE account = reader))`,
    () => Date.now() - KEPT_MS,
  );
  const own = all<Line>(`${LINES} WHERE ch = 'p' AND (reader = ? OR author = ?) AND ${HEARD} ${LAST}`);
  return {
    add: insert(
      `INSERT INTO chat_lines (ch, author, reader, ally, time, text, sys, args, ref)
       VALUES (@ch, @author, @reader, @ally, @time, @text, @sys, @args, @ref)`,
    ),
    line: one(`${LINES} WHERE l.id = ?`),
    sent: one(`${LINES} WHERE author = ? AND ref = ?`),
    // The sign keeps it from sorting all that was ever said: it walks back from the newest line.
    world: all(`${LINES} WHERE +ch = 'w' AND ${HEARD} ${LAST}`),
    allied: all(`${LINES} WHERE l.ally = ? AND l.time >= ? AND ${HEARD} ${LAST}`),
    ends: all(
      `${LINES} WHERE l.id IN (SELECT id FROM chat_lines WHERE ally = ? ORDER BY id DESC LIMIT ${SEARCHED})
         AND l.time >= ? AND sys IN (${BATTLE_ENDS.map((key) => `'${key}'`).join()}) ORDER BY l.id DESC`,
    ),
    own: (account) => own(account, account, account),
    evidence: all(
      `SELECT ch, time, text, id = ?4 AS told FROM chat_lines
       WHERE author = ?1 AND (ch = 'w' OR reader = ?2 OR ally = ?3) ORDER BY told DESC, id DESC LIMIT ${EVIDENCE}`,
    ),
    pinned: one(
      'SELECT name, text FROM chat_lines JOIN accounts ON accounts.id = author WHERE chat_lines.id = ? AND ally = ?',
    ),
  };
}

export interface Chat {
  readonly operations: Operations<'chatHistory' | 'blockUser' | 'reportUser'>;
  readonly peace: Peace;
  readonly hear: Listener;
  /** Each adds to a lord's lines how his name is shown. */
  readonly marks: ((author: number) => Partial<ChatMessage>)[];
  /** Tells an alliance something, or the whole world for 0; `key` is that of a text. One that has broken up hears nothing. */
  say(ally: number, key: string, args?: Readonly<Record<string, string | number>>): void;
  /** A lord's own line in the channel of his alliance. */
  line(id: number, ally: number): { readonly name: string; readonly text: string } | null;
}

interface ChatDesk {
  readonly play: Play;
  readonly members: Members;
  readonly peace: Peace;
  readonly marks: Chat['marks'];
  readonly lines: ChatStore;
}

const shown = ({ marks }: ChatDesk, line: Line): ChatMessage =>
  Object.assign(messageOf(line), ...(line.author === null ? [] : marks.map((mark) => mark(line.author ?? 0))));

/** Only its author's pages know what to do with a line's `ref`. */
const shownTo = (reader: number, message: ChatMessage, { author, ref }: Line): ChatMessage =>
  ref !== null && author === reader ? { ...message, ref } : message;

/** The last ones, and before them whatever he must hear of however much was said since. */
function alliedLines({ lines }: ChatDesk, { ally, reads }: Member, account: number): Line[] {
  const last = lines.allied(ally, reads, account);
  const first = last.at(-1)?.id ?? 0;
  const ends = lines.ends(ally, Math.max(reads, Date.now() - BATTLE_NEWS_MS));
  return [...last, ...ends.filter(({ id }) => id < first)];
}

const chatHistory =
  (desk: ChatDesk): Operation<'chatHistory'> =>
  (who) => {
    if (!who) return { err: 'auth' };
    const { members, lines } = desk;
    const member = members.of(who.id);
    const listOf = (list: Line[]): ChatMessage[] =>
      list.reverse().map((line) => shownTo(who.id, shown(desk, line), line));
    return {
      w: listOf(lines.world(who.id)),
      a: member ? listOf(alliedLines(desk, member, who.id)) : [],
      p: listOf(lines.own(who.id)),
    };
  };

/** Whom a line reaches, besides its author. */
function hears({ peace, members }: ChatDesk, { account }: Link, { ch, author, reader, ally }: Line): boolean {
  if (author !== null && author !== account.id && peace.blocks(account.id, author)) return false;
  if (ch === 'w') return true;
  return ch === 'p' ? account.id === reader || account.id === author : members.of(account.id)?.ally === ally;
}

function tell(desk: ChatDesk, id: number): void {
  const line = desk.lines.line(id);
  if (!line) return;
  const m = shown(desk, line);
  // On a visit to another city a lord hears only what he mustn't miss.
  const visitors = chatRow(line.sys ?? '') ? desk.play.visitors() : [];
  for (const lord of [...desk.play.lords(), ...visitors])
    if (hears(desk, lord, line)) send(lord, { t: 'chat', m: shownTo(lord.account.id, m, line) });
}

function faultOf(
  { play, members, peace }: ChatDesk,
  author: number,
  { ch, text, to }: Message,
): RefusalIn<'chat'> | 'muted' | undefined {
  if (peace.muted(author)) return 'muted';
  if (typeof text !== 'string' || text.length > CHAT_TEXT_MAX || (ch !== 'w' && ch !== 'a' && ch !== 'p')) return 'bad';
  if (!text) return 'empty';
  if (ch === 'a' && !members.of(author)) return 'noally';
  if (ch === 'p') {
    if (!(Number.isSafeInteger(to) && play.accounts.byId(to as number))) return 'nouser';
    if (peace.blocks(author, to as number)) return 'blocked';
  }
  return allowed(`chat ${author}`, PACE) ? undefined : 'rate';
}

function hear(desk: ChatDesk, link: Link, sent: Message): void {
  const { members, peace, lines } = desk;
  const author = link.account.id;
  const ref = typeof sent.ref === 'string' && sent.ref.length <= REF_MAX ? sent.ref : null;
  const known = ref === null ? undefined : lines.sent(author, ref);
  if (known) {
    send(link, { t: 'chat', m: shownTo(author, shown(desk, known), known) });
    return;
  }
  const message: Message = { ...sent, text: tidy(sent.text) };
  const err = faultOf(desk, author, message);
  if (err) {
    const until = err === 'muted' && { until: peace.muted(author) };
    send(link, { t: 'chatErr', err, ...until, ...(ref !== null && { ref }) });
    return;
  }
  const ch = message.ch as Line['ch'];
  const ally = ch === 'a' ? (members.of(author)?.ally ?? null) : null;
  const reader = ch === 'p' ? Number(message.to) : null;
  const text = String(message.text);
  tell(desk, lines.add({ ch, author, reader, ally, time: Date.now(), text, sys: null, args: null, ref }));
}

export function openChat(db: Database, play: Play, members: Members, changed: (account: number) => void): Chat {
  const peace = openPeace(db, play, {
    changed,
    linesOf: (author, reader, line) => lines.evidence(author, reader, members.of(reader)?.ally ?? 0, line),
  });
  const lines = openStore(db);
  const desk: ChatDesk = { play, members, peace, marks: [], lines };
  return {
    operations: { chatHistory: chatHistory(desk), blockUser: peace.blockUser, reportUser: peace.reportUser },
    peace,
    hear: (link, sent) => hear(desk, link, sent),
    marks: desk.marks,
    say(ally, key, args = {}) {
      if (ally && !members.alliance(ally)) return;
      const by = { author: null, reader: null, text: '', sys: key, args: JSON.stringify(args), ref: null };
      const id = lines.add({ ch: ally ? 'a' : 'w', ally: ally || null, time: Date.now(), ...by });
      // Whatever gave rise to it may still fail, and the line with it.
      setImmediate(() => attempt('The chat', () => tell(desk, id)));
    },
    line: (id, ally) => lines.pinned(id, ally) ?? null,
  };
}
