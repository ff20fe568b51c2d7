/*
 * Runs the lords' polls: tick opens one for the next showcase month and counts those whose time is
 * up, and in between lords vote and pay to add motions. What a vote weighs comes from the balance
 * in the ledger. Lords and the stored win name an option by its place in the list, while stored
 * votes hold its id, so the functions here translate between the two. For a showcase poll the
 * winning place is also an index into SETS, which is how setOf finds the set.
 */
import { dayTime, monthKey } from '../../../src/core/calendar';
import { nextShowcaseMonth } from '../../../src/core/formulas/cosmrules';
import { DAY_MS } from '../../../src/core/spans';
import { TOKEN_SHOWCASES } from '../../../src/core/tables/cosmetics';
import { MOTION_PVN, type TokenPoll } from '../../../src/net/records/token';
import type { DoneOr } from '../../../src/net/refusals';
import type { Database } from '../../database';
import { isRude } from '../accounts/rude';
import type { Play } from '../play';
import { type Ledger, PVN } from './ledger';
import { openPollStore, type Poll, type PollOption, type PollStore, type Vote } from './pollstore';

/** Lords vote: each month on the showcase of the next, and on questions that the server's owner writes into the tables. */

const MOTION_MAX = 60;
const OPTIONS_MAX = 8;
const SHOWN_MS = 31 * DAY_MS;
/**
 * Options of a showcase poll are added in this order and a stored win is read as an index into it,
 * so reordering the keys would change what counted polls mean.
 */
const SETS = Object.keys(TOKEN_SHOWCASES);

interface CouncilDesk {
  readonly play: Play;
  readonly ledger: Ledger;
  readonly polls: PollStore;
  changed(...accounts: number[]): void;
}

/** A vote and a motion answer why not, or nothing. */
export interface Council {
  polls(account: number): TokenPoll[];
  vote(account: number, poll: number, k: number): DoneOr<'token'>;
  propose(account: number, name: string, poll: number, text: string): DoneOr<'token'>;
  /** The showcase of a month. */
  setOf(month: string): string;
  tick(now: number): void;
}

/** The root of the balance, so that a few can't outvote all others. */
function weightOf({ ledger }: CouncilDesk, account: number): number {
  // Below one whole PVN there is no weight. A balance of 2500 gives sqrt(2.5) = 1.5811, kept as
  // 1.58.
  const { n } = ledger.row(account);
  return n < PVN ? 0 : Math.round(100 * Math.sqrt(n / PVN)) / 100;
}

const weightFor = (votes: readonly Vote[], { id }: PollOption): number =>
  votes.reduce((sum, { option, weight }) => sum + (option === id ? weight : 0), 0);

/**
 * The number of the month decides: '2025-11' gives 11, and with four sets 11 % 4 = 3.
 */
const usualSet = (month: string): number => Number(month.slice(5)) % SETS.length;

/** Without votes the showcases take turns. */
function winnerOf({ polls }: CouncilDesk, { id, month }: Poll): number {
  const votes = polls.votes(id);
  const weights = polls.options(id).map((option) => weightFor(votes, option));
  const best = Math.max(0, ...weights);
  // Answers a place, not an id. On a tie indexOf takes the earlier option: weights 1.58, 3 and 3
  // give place 1. A question without votes or month falls to place 0.
  return best > 0 ? weights.indexOf(best) : month ? usualSet(month) : 0;
}

function setOf(desk: CouncilDesk, month: string): string {
  // Until tick has stored a win, this is whoever leads at the moment, so the answer can still
  // change.
  const poll = desk.polls.ofMonth(month);
  // Once it is counted it stays, whoever of the voters leaves the game.
  return SETS[poll ? (poll.win ?? winnerOf(desk, poll)) : usualSet(month)] ?? 'comet';
}

function pollFor(desk: CouncilDesk, account: number, poll: Poll): TokenPoll {
  const { id, kind, month, q, ends, win, propose } = poll;
  const votes = desk.polls.votes(id);
  const list = desk.polls.options(id);
  const own = votes.find((vote) => vote.account === account);
  // Place of the option he voted for; -1 stands for no vote and is left out of the answer. Place 0
  // is valid, which is why the test below is not for truth.
  const mine = own ? list.findIndex((option) => option.id === own.option) : -1;
  return {
    id,
    kind,
    done: win !== null,
    my: weightOf(desk, account),
    to: ends,
    propose: propose === 1,
    ...(month && { month }),
    ...(q && { q }),
    opts: list.map((option) => {
      const { text, by } = option;
      const n = votes.filter((vote) => vote.option === option.id).length;
      return { text, w: Math.round(100 * weightFor(votes, option)) / 100, n, ...(by && { by }) };
    }),
    ...(win !== null && { win }),
    ...(mine >= 0 && { mine }),
  };
}

/** A poll that still runs. */
function runningPoll({ polls }: CouncilDesk, id: number): Poll | null {
  const poll = Number.isSafeInteger(id) ? polls.poll(id) : undefined;
  // Once its time is up a poll takes no votes or motions, even if tick has not counted it yet.
  return poll && poll.win === null && poll.ends > Date.now() ? poll : null;
}

function vote(desk: CouncilDesk, account: number, id: number, k: number): DoneOr<'token'> {
  const { play, ledger, polls, changed } = desk;
  const weight = weightOf(desk, account);
  if (!ledger.gate(account).ok) return 'gate';
  if (!weight) return 'weight';
  // A place outside the list finds nothing and is answered like a poll that is over.
  const option = runningPoll(desk, id) ? polls.options(id)[k] : undefined;
  if (!option) return 'poll';
  // The weight is stored as it is now: what he gains or spends later counts only if he votes
  // again.
  polls.cast(id, account, option.id, weight);
  changed(...play.playing());
  return '';
}

function propose(desk: CouncilDesk, account: number, name: string, id: number, motion: string): DoneOr<'token'> {
  const { play, ledger, polls, changed } = desk;
  if (!ledger.gate(account).ok) return 'gate';
  if (!runningPoll(desk, id)?.propose) return 'poll';
  // Invisible characters go first, so that spaces behind them are trimmed too and they can't make
  // a repeated motion look new.
  const text = motion.replace(/\p{C}/gu, '').trim();
  if (!text || text.length > MOTION_MAX || isRude(text)) return 'words';
  const list = polls.options(id);
  if (list.length >= OPTIONS_MAX) return 'full';
  if (list.some((option) => option.text.toLowerCase() === text.toLowerCase())) return 'dup';
  if (ledger.row(account).n < MOTION_PVN * PVN) return 'tok';
  // Motion and payment stand or fall together.
  play.together(() => {
    polls.addOption(id, text, name);
    ledger.book(account, -MOTION_PVN * PVN, 'vote', text);
  });
  changed(...play.playing());
  return '';
}

/** Opens the poll on the next showcase, and counts those that are over. */
function tick(desk: CouncilDesk, now: number): void {
  const { play, polls } = desk;
  const month = nextShowcaseMonth(monthKey(now));
  if (!polls.ofMonth(month)) {
    // One transaction, because a poll left without options would be found by ofMonth on the next
    // tick and never get them.
    play.together(() => {
      const id = polls.open(month, dayTime(`${month}-01`, 0));
      for (const set of SETS) polls.addOption(id, set, null);
    });
  }
  for (const poll of polls.uncounted(now)) polls.count(poll.id, winnerOf(desk, poll));
}

export function openCouncil(db: Database, needs: Omit<CouncilDesk, 'polls'>): Council {
  const desk: CouncilDesk = { ...needs, polls: openPollStore(db) };
  return {
    polls: (account) => desk.polls.endingAfter(Date.now() - SHOWN_MS).map((poll) => pollFor(desk, account, poll)),
    vote: (...choice) => vote(desk, ...choice),
    propose: (...motion) => propose(desk, ...motion),
    setOf: (month) => setOf(desk, month),
    tick: (now) => tick(desk, now),
  };
}
