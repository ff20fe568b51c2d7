import { randomUUID } from 'node:crypto';
import type { TokenState } from '../../../src/net/records/token';
import type { Database } from '../../database';
import { type Account, type Args, type Operation, type Operations, ROUTES } from '../../http';
import type { Members } from '../ally/members';
import { allowed, CALLS } from '../attempts';
import type { Boards } from '../boards';
import type { Chat } from '../chat';
import { attempt, every } from '../faults';
import { type Link, send } from '../links';
import type { Play } from '../play';
import { pushesOf } from '../pushes';
import { shared } from '../shared';
import type { War } from '../war/war';
import type { World } from '../world';
import { openCouncil } from './council';
import { type Ledger, openLedger } from './ledger';
import { openTokenLooks } from './looks';
import { openVaults } from './vault';

/** Parvelite on this server: how it is earned, spent and seen. */

const TICK_MS = 30_000;
/** The map is the same for all who look at it. */
const MAP_MS = 2000;
/** Bosses of the map for whose fall tokens are saved up. */
const COLOSSAL = 4;
const PLACES = { wboss: 200, season: 100, moon: 50 } as const;

interface Tokens {
  readonly operations: Operations<'tokBuyOp' | 'tokOp' | 'tokWalletOp'>;
  /** For whoever shares out the sums of mine, keep bosses and war. */
  readonly ledger: Ledger;
  tell(link: Link): void;
  close(): void;
}

interface TokenNeeds {
  readonly members: Members;
  readonly chat: Pick<Chat, 'say' | 'marks'>;
  readonly world: World;
  readonly war: Pick<War, 'onBossFall'>;
  readonly boards: Boards;
}

export function openTokens(db: Database, play: Play, { world, war, boards, members, chat }: TokenNeeds): Tokens {
  const changed = pushesOf('Tokens', (account) => play.tell(account, { t: 'tok', k: recordOf(account) }));
  const ledger = openLedger(db, play, changed);
  const council = openCouncil(db, play, ledger, changed);
  const looks = openTokenLooks(db, play, ledger, council.setOf, changed);
  const vaults = openVaults(db, play, ledger, { members, say: chat.say, changed });
  const closed = db.prepare('SELECT max(term) AS term FROM closed_boards WHERE board = ?');

  function recordOf(account: number): TokenState {
    const { n, earned, spent, ore, terms } = ledger.row(account);
    const title = ledger.titleOf(account);
    const av = vaults.state(account);
    return {
      ...{ n, earned, spent, ore, test: true, on: true, terms, gate: ledger.gate(account), st: 0 },
      ...(title && { title }),
      ...{ week: ledger.week(account), log: ledger.log(account) },
      // There is no chain to withdraw to, and this server sends no mail.
      w: { pass: true, wd: { hold: 'off', can: 0, warm: 0, left: 0, fee: 0 } },
      ...{ vit: looks.showcase(account), mk: looks.market(account), polls: council.polls(account) },
      ...(av && { av }),
    };
  }

  // Sums that are paid when something ends

  war.onBossFall.push((tier, at, places) => {
    if (tier >= COLOSSAL) ledger.payPlaces('wboss', places.slice(0, PLACES.wboss), `wboss:${tier}:${at}`);
  });

  /** The last terms that were looked at. */
  const paid: { season?: number; moon?: number } = {};
  function payBoard(source: 'season' | 'moon', board: string): void {
    const { term } = closed.get(board) as { term: number | null };
    if (term === null || paid[source] === term) return;
    paid[source] = term;
    const places = boards.table(board, term).slice(0, PLACES[source]);
    ledger.payPlaces(
      source,
      places.map(({ id }) => id),
      `${source}:${term}`,
    );
  }

  function tick(): void {
    const now = Date.now();
    payBoard('season', 'power');
    payBoard('moon', 'moon');
    ledger.tick(now);
    council.tick(now);
  }
  const clock = every(TICK_MS, 'Tokens', tick);
  attempt('Tokens', tick);

  const titles = shared(MAP_MS, ledger.titles);
  const aglow = shared(MAP_MS, vaults.aglow);
  world.marks.push(({ id }) => {
    const gt = titles().get(id);
    return { ...(gt && { gt }), ...(aglow().has(id) && { aa: true }) };
  });

  chat.marks.push((author) => (vaults.framed(author) ? { af: true } : {}));

  // What lords ask for

  type TokenArgs = Args<'tokOp'>;
  const whole = (value: unknown): number => (Number.isSafeInteger(value) ? Number(value) : -1);
  const ACTS: Readonly<Record<string, (who: Account, args: TokenArgs) => string | Promise<string>>> = {
    list: ({ id }, args) => looks.list(id, whole(args.item), whole(args.pvn)),
    unlist: ({ id }, args) => looks.unlist(id, whole(args.id)),
    mbuy: ({ id }, args) => looks.buyListed(id, whole(args.id)),
    vote: ({ id }, args) => council.vote(id, whole(args.id), whole(args.k)),
    propose: ({ id, name }, args) => council.propose(id, name, whole(args.id), String(args.text ?? '')),
    donate: (who, args) => vaults.donate(who, whole(args.n)),
    abuy: (who, args) => vaults.adorn(who, String(args.item)),
  };
  /** What changes the lord's own city needs him there. */
  const AT_HOME = ['list', 'unlist', 'mbuy'];

  const tokOp: Operation<'tokOp'> = async (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`tokens ${who.id}`, CALLS)) return { err: 'bad' };
    const name = String(args.op);
    if (name === 'terms') {
      ledger.accept(who.id);
      return {};
    }
    const act = Object.hasOwn(ACTS, name) ? ACTS[name] : undefined;
    if (!act) return { err: 'bad' };
    if (!ledger.accepted(who.id)) return { err: 'terms' };
    if (AT_HOME.includes(name) && !play.present(who.id)) return { err: 'offline' };
    const err = await act(who, args);
    return err ? { err } : {};
  };

  const tokBuyOp: Operation<'tokBuyOp'> = async (who, { id }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`tokens ${who.id}`, CALLS)) return { err: 'bad' };
    if (!ledger.accepted(who.id)) return { err: 'terms' };
    if (!play.present(who.id)) return { err: 'offline' };
    const err = await looks.buy(who.id, String(id));
    return err ? { err } : {};
  };

  const tokWalletOp: Operation<'tokWalletOp'> = (who, { op }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`tokens ${who.id}`, CALLS)) return { err: 'wait' };
    if (op === 'portal') return { code: randomUUID() };
    return { err: op === 'mail' ? 'mail' : 'none' };
  };

  // The portal is a page like any other; whatever code a lord brings along stays in his browser.
  ROUTES.set('/portal/', (_req, res) => {
    res.writeHead(302, { location: '/portal.html' });
    res.end();
  });

  return {
    operations: { tokBuyOp, tokOp, tokWalletOp },
    ledger,
    tell: (link) => send(link, { t: 'tok', k: recordOf(link.account.id) }),
    close: () => clearInterval(clock),
  };
}
