import type { CourtDefence } from '../../../src/core/types/siege';
import { COURT_LEAGUES, siegeLoot } from '../../../src/game/court/court';
import { topRewardGems } from '../../../src/game/online/gems';
import type { CourtFind } from '../../../src/net/records/court';
import type { DoneOr, RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Account, Args, Operation, Operations } from '../../http';
import { allowed } from '../attempts';
import type { Chat } from '../chat';
import type { Dues } from '../dues';
import { attempt, every } from '../faults';
import type { Gems } from '../gems/gems';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import type { Ties } from '../social/ties';
import { type Bonds, openBonds } from './bonds';
import { openDeclared } from './declared';
import { type CourtLords, openCourtLords, type Standing } from './lords';
import { type CourtDesk, find, nextSearch, openFinds, spared, storedCourt } from './search';
import { LOCKED_S, openSieges, type SetOut } from './sieges';

/** Stone Sieges: finding a rival, setting out, and what the lords are told of it. */

const CALLS = { most: 20, within: 10_000 } as const;
const TICK_MS = 10_000;
const FLAG_MINUTES = 5;

interface Court {
  readonly operations: Operations<'courtInfo' | 'courtOp' | 'courtReplay'>;
  close(): Promise<void>;
}

interface Neighbours {
  readonly war: CourtDesk['war'];
  readonly gifts: Gifts;
  readonly dues: Dues;
  readonly gems: Pick<Gems, 'earn'>;
  readonly ties: Ties;
  readonly say: Chat['say'];
}

/** A lord sets out for whom he has found. */
async function go(desk: CourtDesk, account: number, id: unknown): Promise<SetOut | { err: RefusalIn<'court'> }> {
  const { play, war, lords, sieges, finds } = desk;
  const begun = sieges.begun(account, id);
  if (begun) return begun;
  const target = finds.forSiege(account);
  if (!target || target.id !== id) return { err: finds.lapsed(account)?.id === id ? 'late' : 'bad' };
  if (sieges.attacking(account)) return { err: 'busy' };
  const own = await storedCourt(desk, account);
  if (!own || own.att.length === 0) return { err: 'team' };
  const { foe, name, rev } = target;
  const asked = Date.now();
  const court = foe ? await storedCourt(desk, foe) : null;
  /** He can't besiege whom he has found: his next search is free. */
  const refuse = (err: RefusalIn<'court'>) => {
    finds.lapse(account);
    return { err };
  };
  const err = foe ? spared(desk, account, foe, court, rev) : '';
  if (err) return refuse(err);
  const defence = foe ? court?.defence : (JSON.parse(target.defence ?? 'null') as CourtDefence | null);
  if (!defence) return refuse('nokk');
  const su = sieges.setup(foe, defence, own);
  const flagCost = Math.round(FLAG_MINUTES * own.income);
  const pot = court ?? { open: (JSON.parse(target.told) as CourtFind).foe.est.open, most: target.most };
  // Its lord has emptied the stone while his city was asked: what it held must not be there twice.
  if (foe && play.towns.get(foe).commands.some(({ c, time }) => c === 'kkDraw' && time >= asked))
    return refuse('locked');
  // Flags and wounds for nothing: he was told of gold, and it has been drawn since.
  if (target.most >= 1 && pot.most < 1) return refuse('empty');
  play.together(() => {
    sieges.begin(target.id, account, { foe, name, pot, flagCost }, su, rev);
    lords.marched(
      account,
      own.att.map((hero) => hero.id),
    );
    if (foe) {
      play.order(foe, 1, '_kkLock', { seconds: LOCKED_S, foe: desk.nameOf(account) });
      war.unshield(account, asked);
    }
    finds.forget(account);
  });
  if (foe) war.tellLord(account);
  return { su, flagCost, est: { open: Math.floor(pot.open), st: siegeLoot(Math.floor(pot.most)) } };
}

type CourtCall = (who: Account, args: Args<'courtOp'>) => ReturnType<Operation<'courtOp'>>;

function courtOp(desk: CourtDesk, bonds: Bonds): Operation<'courtOp'> {
  const { sieges, finds } = desk;
  /** Lords whose cities are being asked: two of their calls at once would pay twice. */
  const busy = new Set<number>();
  async function alone<T>(account: number, work: () => Promise<T>): Promise<T | { err: RefusalIn<'court'> }> {
    if (busy.has(account)) return { err: 'busy' };
    busy.add(account);
    try {
      return await work();
    } finally {
      busy.delete(account);
    }
  }

  const bondAnswer = (account: number, err: DoneOr<'court'>) => (err ? { err } : { bond: bonds.of(account) });
  const calls: Readonly<Record<string, CourtCall>> = {
    find: ({ id }, { next, foe }) => {
      const last = next === undefined && foe === undefined ? finds.of(id) : undefined;
      // What an older version has told doesn't say until when.
      return last
        ? { ...(JSON.parse(last.told) as CourtFind), until: last.until }
        : alone(id, () => find(desk, id, foe));
    },
    cancel: ({ id }) => {
      // One whose time is up stays noted: for it his next search is free.
      if (finds.of(id)) finds.forget(id);
      return {};
    },
    go: ({ id }, args) => alone(id, () => go(desk, id, args.id)),
    end: ({ id }, { id: siege, evs, grp, pri }) => sieges.end(id, siege, evs, grp, pri),
    hold: ({ id }, { id: siege, evs, grp, pri }) => sieges.hold(id, siege, evs, grp, pri),
    bond: ({ id }, { to }) => bondAnswer(id, bonds.bind(id, Number(to))),
    unbond: ({ id }, { to }) => bondAnswer(id, bonds.cut(id, Number(to))),
  };
  return (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`court ${who.id}`, CALLS)) return { err: 'busy' };
    const name = String(args.op);
    const call = Object.hasOwn(calls, name) ? calls[name] : undefined;
    return call ? call(who, args) : { err: 'bad' };
  };
}

const courtInfo =
  (desk: CourtDesk, bonds: Bonds): Operation<'courtInfo'> =>
  (who) => {
    if (!who) return { err: 'auth' };
    const { id } = who;
    const now = Date.now();
    const { ties, lords, sieges, finds } = desk;
    const search = finds.of(id) ? 0 : nextSearch(desk, id, now).minutes;
    return { on: true, ...lords.standing(id, ties.tag, now), search, runs: sieges.runs(id), bond: bonds.of(id) };
  };

/** Pays for the places of periods that are over. */
function paymaster(play: Play, lords: CourtLords, { gems, gifts }: Pick<Neighbours, 'gems' | 'gifts'>): () => void {
  const prize = play.owed<Standing>('siege period', (account, { per, lg, rank, team }) => {
    const heroes = JSON.parse(team) as number[];
    if (play.towns.card(account)?.court) play.order(account, 1, '_kkPrize', { period: per, league: lg, rank, heroes });
    // His court went with its age since he fought.
    else gifts.give(account, `kkper:${per}`, { gold: COURT_LEAGUES[lg]?.mins ?? 0 });
    if (rank) gems.earn(account, 'kk', topRewardGems(rank), `kk:${per}`);
  });
  return () =>
    play.together(() => {
      for (const { account, ...standing } of lords.turnPeriod(Date.now())) prize(account, standing);
    });
}

export function openCourt(db: Database, play: Play, { war, gifts, dues, gems, ties, say }: Neighbours): Court {
  const nameOf = (account: number): string => play.accounts.byId(account)?.name ?? '?';
  const hasCourt = (account: number): boolean => (play.towns.card(account)?.court ?? 0) > 0;
  const lords = openCourtLords(db);
  const bonds = openBonds(db, { ties, nameOf, hasCourt });
  const sieges = openSieges(db, { play, gifts, dues, lords, bonds });
  const declared = openDeclared(db, play, { war, ties, sieges, bonds, say });
  const desk: CourtDesk = { play, war, ties, lords, sieges, declared, finds: openFinds(db), nameOf };
  const payPrizes = paymaster(play, lords, { gems, gifts });
  play.towns.onAge.push((before, { id, age }) => {
    if (age > before.age) lords.disband(id);
  });
  const clock = every(TICK_MS, 'Stone Sieges', () => {
    attempt('Sieges without an end', () => sieges.lapse(Date.now()));
    attempt('The prizes of the sieges', payPrizes);
    attempt('Declared sieges', () => declared.tick(Date.now()));
  });
  return {
    operations: {
      courtInfo: courtInfo(desk, bonds),
      courtOp: courtOp(desk, bonds),
      courtReplay: (who, { id }) => (who ? sieges.replay(who.id, id) : { err: 'auth' }),
    },
    close() {
      clearInterval(clock);
      return sieges.close();
    },
  };
}
