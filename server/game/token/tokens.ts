import { randomUUID } from 'node:crypto';
import { figure } from '../../../src/game/orders/order';
import { TOKEN_PLACES, type TokenOps, type TokenState } from '../../../src/net/records/token';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import { type Account, type Operation, type Operations, ROUTES } from '../../http';
import type { Members } from '../ally/members';
import { allowed, CALLS } from '../attempts';
import type { Chat } from '../chat';
import { attempt, every } from '../faults';
import { type Acts, asked, type Forms, numbered, whole, words } from '../ops';
import type { Play } from '../play';
import type { Boards } from '../ranks/boards';
import { shared } from '../shared';
import type { War } from '../war/war';
import type { World } from '../world';
import { type Council, openCouncil } from './council';
import { type Ledger, openLedger } from './ledger';
import { openTokenLooks, type TokenLooks } from './looks';
import { openVaults, type Vaults } from './vault';

/** Parvelite on this server: how it is earned, spent and seen. */

const TICK_MS = 30_000;
/** The map is the same for all who look at it. */
const MAP_MS = 2000;
/** Bosses of the map for whose fall tokens are saved up. */
const COLOSSAL = 4;
/** What a lord has to say with each thing that he does with tokens. */
const TOKEN_FORMS: Forms<TokenOps> = {
  terms: { v: whole(0) },
  mbuy: { id: numbered },
  list: { item: numbered, pvn: whole(0) },
  unlist: { id: numbered },
  vote: { id: numbered, k: whole(0) },
  propose: { id: numbered, text: words },
  abuy: { item: words },
  donate: { n: figure },
};
/** What changes the lord's own city needs him there. */
const AT_HOME: readonly (keyof TokenOps)[] = ['list', 'unlist', 'mbuy'];

interface Tokens {
  readonly operations: Operations<'tokBuyOp' | 'tokOp' | 'tokWalletOp'>;
  /** For whoever shares out the sums of mine, keep bosses and war. */
  readonly ledger: Ledger;
  readonly dug: TokenDesk['dug'];
  close(): void;
}

interface TokenNeeds {
  readonly members: Members;
  readonly chat: Pick<Chat, 'say' | 'marks' | 'peace'>;
  readonly world: World;
  readonly war: Pick<War, 'onBossFall'>;
  readonly boards: Boards;
}

interface TokenDesk extends TokenNeeds {
  /** Tells what a lord has dug this week. */
  readonly dug: ((account: number) => TokenState['mine'])[];
  readonly play: Play;
  readonly ledger: Ledger;
  readonly council: Council;
  readonly looks: TokenLooks;
  readonly vaults: Vaults;
}

/** What a lord is told of his tokens. */
function stateFor({ ledger, council, looks, vaults, dug }: TokenDesk, account: number): TokenState {
  const { n, earned, spent, ore, terms } = ledger.row(account);
  const title = ledger.titleOf(account);
  const av = vaults.state(account);
  const mine = dug.map((mineOf) => mineOf(account)).find(Boolean);
  return {
    n,
    earned,
    spent,
    ore,
    test: true,
    on: true,
    terms,
    gate: ledger.gate(account),
    st: 0,
    ...(title && { title }),
    week: ledger.week(account),
    log: ledger.log(account),
    // There is no chain to withdraw to, and this server sends no mail.
    w: { pass: true, wd: { hold: 'off', can: 0, warm: 0, left: 0, fee: 0 } },
    vit: looks.showcase(account),
    mk: looks.market(account),
    polls: council.polls(account),
    ...(av && { av }),
    ...(mine && { mine }),
  };
}

/** Pays the best of each season and each moon once it is over. */
function boardPayer({ boards, ledger }: TokenDesk): () => void {
  /** The last terms that were looked at. */
  const paid = new Map<string, number>();
  function pay(source: 'season' | 'moon', board: string): void {
    const term = boards.lastClosed(board);
    if (term === null || paid.get(board) === term) return;
    const places = boards.table(board, term).slice(0, TOKEN_PLACES[source]);
    ledger.payPlaces(
      source,
      places.map(({ id }) => id),
      `${source}:${term}`,
    );
    paid.set(board, term);
  }
  return () => {
    pay('season', 'power');
    pay('moon', 'moon');
  };
}

/** Titles and glowing cities on the map, and the frames of names in the chat. */
function addMarks({ world, chat, ledger, vaults }: TokenDesk): void {
  const titles = shared(MAP_MS, ledger.titles);
  const aglow = shared(MAP_MS, vaults.aglow);
  world.marks.push(({ id }) => {
    const gt = titles().get(id);
    return { ...(gt && { gt }), ...(aglow().has(id) && { aa: true }) };
  });
  chat.marks.push((author) => (vaults.framed(author) ? { af: true } : {}));
}

// What lords ask for

const actsOf = ({ chat, ledger, council, looks, vaults }: TokenDesk): Acts<Account, TokenOps, RefusalIn<'token'>> => ({
  terms: ({ id }) => void ledger.accept(id),
  list: ({ id }, { item, pvn }) => looks.list(id, item, pvn),
  unlist: ({ id }, sale) => looks.unlist(id, sale.id),
  mbuy: ({ id }, sale) => looks.buyListed(id, sale.id),
  vote: ({ id }, { id: poll, k }) => council.vote(id, poll, k),
  propose: ({ id, name }, { id: poll, text }) =>
    chat.peace.muted(id) ? 'muted' : council.propose(id, name, poll, text),
  donate: (who, { n }) => vaults.donate(who, n),
  abuy: (who, { item }) => vaults.adorn(who, item),
});

function tokOp(desk: TokenDesk): Operation<'tokOp'> {
  const { play, ledger } = desk;
  const acts = actsOf(desk);
  return async (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`tokens ${who.id}`, CALLS)) return { err: 'bad' };
    const act = asked(TOKEN_FORMS, acts, args);
    if (!act) return { err: 'bad' };
    if (act.op !== 'terms' && !ledger.accepted(who.id)) return { err: 'terms' };
    if (AT_HOME.includes(act.op) && !play.present(who.id)) return { err: 'offline' };
    return act.run(who);
  };
}

const tokBuyOp =
  ({ play, ledger, looks }: TokenDesk): Operation<'tokBuyOp'> =>
  async (who, { id }) => {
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

export function openTokens(db: Database, play: Play, needs: TokenNeeds): Tokens {
  const { members, chat, war } = needs;
  const changed = play.record('The tokens', (account) => ({ t: 'tok', k: stateFor(desk, account) }));
  const ledger = openLedger(db, play, changed);
  const council = openCouncil(db, { play, ledger, changed });
  const looks = openTokenLooks(db, { play, ledger, setOf: council.setOf, changed });
  const vaults = openVaults(db, play, ledger, { members, say: chat.say, changed });
  const desk: TokenDesk = { ...needs, play, ledger, council, looks, vaults, dug: [] };
  war.onBossFall.push((tier, at, places) => {
    if (tier >= COLOSSAL) ledger.payPlaces('wboss', places.slice(0, TOKEN_PLACES.wboss), `wboss:${tier}:${at}`);
  });
  addMarks(desk);

  const payBoards = boardPayer(desk);
  function tick(): void {
    const now = Date.now();
    attempt('Tokens for the best', payBoards);
    attempt('The ledger', () => ledger.tick(now));
    attempt('The council', () => council.tick(now));
  }
  const clock = every(TICK_MS, 'Tokens', tick);
  tick();

  // The portal is a page like any other; whatever code a lord brings along stays in his browser.
  ROUTES.set('/portal/', (_req, res) => {
    res.writeHead(302, { location: '/portal.html' });
    res.end();
  });

  return {
    operations: { tokBuyOp: tokBuyOp(desk), tokOp: tokOp(desk), tokWalletOp },
    ledger,
    dug: desk.dug,
    close: () => clearInterval(clock),
  };
}
