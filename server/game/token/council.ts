import { dayTime, monthKey } from '../../../src/core/calendar';
import { nextShowcaseMonth } from '../../../src/core/formulas/cosmrules';
import { DAY_MS } from '../../../src/core/spans';
import { TOKEN_SHOWCASES } from '../../../src/core/tables/cosmetics';
import type { TokenPoll } from '../../../src/net/records/token';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { isRude } from '../accounts/rude';
import type { Play } from '../play';
import { type Ledger, PVN } from './ledger';

/** Lords vote: each month on the showcase of the next, and on questions that the server's owner writes into the tables. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS token_polls (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    kind TEXT NOT NULL,
    /* The month whose showcase is chosen. */
    month TEXT UNIQUE,
    q TEXT,
    ends INTEGER NOT NULL,
    /* Place of the option that won, once it is over. */
    win INTEGER,
    /* Lords may add motions. */
    propose INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS token_options (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    poll INTEGER NOT NULL REFERENCES token_polls ON DELETE CASCADE,
    text TEXT NOT NULL,
    by TEXT
  );
  CREATE TABLE IF NOT EXISTS token_votes (
    poll INTEGER NOT NULL REFERENCES token_polls ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    option INTEGER NOT NULL REFERENCES token_options ON DELETE CASCADE,
    weight REAL NOT NULL,
    PRIMARY KEY (poll, account)
  ) WITHOUT ROWID;
`;
const MOTION_PVN = 500;
const MOTION_MAX = 60;
const OPTIONS_MAX = 8;
const SHOWN_MS = 31 * DAY_MS;
const SETS = Object.keys(TOKEN_SHOWCASES);

interface Poll {
  readonly id: number;
  readonly kind: string;
  readonly month: string | null;
  readonly q: string | null;
  readonly ends: number;
  readonly win: number | null;
  readonly propose: number;
}

interface Option {
  readonly id: number;
  readonly text: string;
  readonly by: string | null;
}

interface Vote {
  readonly account: number;
  readonly option: number;
  readonly weight: number;
}

interface Council {
  polls(account: number): TokenPoll[];
  vote(account: number, poll: number, k: number): string;
  propose(account: number, name: string, poll: number, text: string): string;
  setOf(month: string): string;
  tick(now: number): void;
}

export function openCouncil(
  db: Database,
  play: Play,
  ledger: Ledger,
  changed: (...accounts: number[]) => void,
): Council {
  db.exec(SCHEMA);
  const { change, insert, one, all } = statements(db);
  const recent = all<Poll>('SELECT * FROM token_polls WHERE ends > ? ORDER BY ends DESC, id');
  const pollOf = one<Poll>('SELECT * FROM token_polls WHERE id = ?');
  const ofMonth = one<Poll>('SELECT * FROM token_polls WHERE month = ?');
  const over = all<Poll>('SELECT * FROM token_polls WHERE win IS NULL AND ends <= ?');
  const add = insert("INSERT INTO token_polls (kind, month, ends) VALUES ('vit', ?, ?)");
  const end = change('UPDATE token_polls SET win = ? WHERE id = ?');
  const optionsOf = all<Option>('SELECT id, text, by FROM token_options WHERE poll = ? ORDER BY id');
  const addOption = change('INSERT INTO token_options (poll, text, by) VALUES (?, ?, ?)');
  const votesOf = all<Vote>('SELECT account, option, weight FROM token_votes WHERE poll = ?');
  const cast = change('INSERT OR REPLACE INTO token_votes (poll, account, option, weight) VALUES (?, ?, ?, ?)');

  /** The root of the balance, so that a few can't outvote all others. */
  const weightOf = (account: number): number => {
    const { n } = ledger.row(account);
    return n < PVN ? 0 : Math.round(100 * Math.sqrt(n / PVN)) / 100;
  };
  const everybody = (): void => changed(...play.lords().map(({ account }) => account.id));
  const weightFor = (votes: readonly Vote[], { id }: Option): number =>
    votes.reduce((sum, { option, weight }) => sum + (option === id ? weight : 0), 0);

  const usualSet = (month: string): number => Number(month.slice(5)) % SETS.length;

  /** Without votes the showcases take turns. */
  function winnerOf({ id, month }: Poll): number {
    const all = votesOf(id);
    const weights = optionsOf(id).map((option) => weightFor(all, option));
    const best = Math.max(0, ...weights);
    return best > 0 ? weights.indexOf(best) : month ? usualSet(month) : 0;
  }

  function pollFor(account: number, { id, kind, month, q, ends, win, propose }: Poll): TokenPoll {
    const all = votesOf(id);
    const list = optionsOf(id);
    const own = all.find((vote) => vote.account === account);
    const mine = own ? list.findIndex((option) => option.id === own.option) : -1;
    return {
      ...{ id, kind, done: win !== null, my: weightOf(account), to: ends, propose: propose === 1 },
      ...(month && { month }),
      ...(q && { q }),
      opts: list.map((option) => {
        const { text, by } = option;
        const n = all.filter((vote) => vote.option === option.id).length;
        return { text, w: Math.round(100 * weightFor(all, option)) / 100, n, ...(by && { by }) };
      }),
      ...(win !== null && { win }),
      ...(mine >= 0 && { mine }),
    };
  }

  function openPoll(id: number): Poll | null {
    const poll = Number.isSafeInteger(id) ? pollOf(id) : undefined;
    return poll && poll.win === null && poll.ends > Date.now() ? poll : null;
  }

  return {
    polls: (account) => recent(Date.now() - SHOWN_MS).map((poll) => pollFor(account, poll)),
    vote(account, id, k) {
      const weight = weightOf(account);
      if (!ledger.gate(account).ok) return 'gate';
      if (!weight) return 'weight';
      const option = openPoll(id) ? optionsOf(id)[k] : undefined;
      if (!option) return 'poll';
      cast(id, account, option.id, weight);
      everybody();
      return '';
    },
    propose(account, name, id, motion) {
      const poll = openPoll(id);
      if (!poll?.propose) return 'poll';
      const text = motion.replace(/\p{C}/gu, '').trim();
      if (!text || text.length > MOTION_MAX || isRude(text)) return 'words';
      const list = optionsOf(id);
      if (list.length >= OPTIONS_MAX) return 'full';
      if (list.some((option) => option.text.toLowerCase() === text.toLowerCase())) return 'dup';
      if (ledger.row(account).n < MOTION_PVN * PVN) return 'tok';
      play.together(() => {
        addOption(id, text, name);
        ledger.book(account, -MOTION_PVN * PVN, 'vote', text);
      });
      everybody();
      return '';
    },
    setOf(month) {
      const poll = ofMonth(month);
      return SETS[poll ? winnerOf(poll) : usualSet(month)] ?? 'comet';
    },
    tick(now) {
      const month = nextShowcaseMonth(monthKey(now));
      if (!ofMonth(month)) {
        play.together(() => {
          const id = add(month, dayTime(`${month}-01`, 0));
          for (const set of SETS) addOption(id, set, null);
        });
      }
      for (const poll of over(now)) end(winnerOf(poll), poll.id);
    },
  };
}
