import { HEARTH_BONUS, HEARTH_KINDS } from '../../../src/core/calendar';
import { keepWarWindow } from '../../../src/core/tables/keep';
import {
  ALLY_DAY_POINTS,
  ALLY_GOLD_A_MINUTE,
  ALLY_MATS,
  ALLY_MAX_LEVEL,
  HEARTH_NEED,
} from '../../../src/game/online/alliance';
import {
  BANNER_TIER_BONUS,
  BANNER_TIER_MINUTES,
  BANNER_WEEK_CAP,
  WCH_TIER_BONUS,
  WCH_TIER_MINUTES,
  WCH_WEEK_CAP,
} from '../../../src/game/online/assist';
import type { AllianceFund, AllianceRecord } from '../../../src/net/records/alliance';
import type { Operation } from '../../http';
import { thisWeek } from '../calendar';
import type { Perks } from '../war/ownbosses';
import { type AllyActs, type AllyDesk, forMember } from './desk';
import type { Member } from './members';
import type { Points } from './points';

/** What members give: gold and materials for the level, and minutes of their income for the funds of the week. */

const SCHEMA = `
  /* Minutes of income for a fund, or points of donations, by week. */
  CREATE TABLE IF NOT EXISTS ally_gifts (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    fund TEXT NOT NULL,
    account INTEGER NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (ally, week, fund, account)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS ally_weeks (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    /* Members when it began. */
    n INTEGER NOT NULL,
    /* Tiers that the funds have reached: they don't fall again. */
    wch INTEGER NOT NULL DEFAULT 0,
    bn INTEGER NOT NULL DEFAULT 0,
    /* The boost that burns, and who chose it. */
    hearth TEXT NOT NULL DEFAULT '',
    by TEXT,
    PRIMARY KEY (ally, week)
  ) WITHOUT ROWID;
`;

interface Week {
  readonly n: number;
  readonly wch: number;
  readonly bn: number;
  readonly hearth: string;
  readonly by: string | null;
}

const FUNDS = {
  wch: { minutes: WCH_TIER_MINUTES, bonus: WCH_TIER_BONUS, cap: WCH_WEEK_CAP },
  bn: { minutes: BANNER_TIER_MINUTES, bonus: BANNER_TIER_BONUS, cap: BANNER_WEEK_CAP },
} as const;
type FundKind = keyof typeof FUNDS;

interface Funds {
  readonly ops: Pick<AllyActs, 'donate' | 'chest' | 'banner'>;
  readonly hearth: Operation<'akceOp'>;
  /** What the week's banner and hearth give to every member. */
  perks(ally: number): Perks;
  record(member: Member): Pick<AllianceRecord, 'hearth' | 'chest' | 'banner'>;
}

export function openFunds(desk: AllyDesk, points: Points): Funds {
  const { db, play, members, chat, dues, race, changed } = desk;
  db.exec(SCHEMA);
  const add = db.prepare(
    `INSERT INTO ally_gifts (ally, week, fund, account, n) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET n = n + excluded.n`,
  );
  const all = db.prepare('SELECT coalesce(sum(n), 0) AS n FROM ally_gifts WHERE ally = ? AND week = ? AND fund = ?');
  const own = db.prepare('SELECT n FROM ally_gifts WHERE ally = ? AND week = ? AND fund = ? AND account = ?');
  const begin = db.prepare('INSERT INTO ally_weeks (ally, week, n) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const week = db.prepare('SELECT n, wch, bn, hearth, by FROM ally_weeks WHERE ally = ? AND week = ?');
  const setTier = {
    wch: db.prepare('UPDATE ally_weeks SET wch = ? WHERE ally = ? AND week = ?'),
    bn: db.prepare('UPDATE ally_weeks SET bn = ? WHERE ally = ? AND week = ?'),
  };
  const light = db.prepare("UPDATE ally_weeks SET hearth = ?, by = ? WHERE ally = ? AND week = ? AND hearth = ''");

  const given = (ally: number, fund: string): number => (all.get(ally, thisWeek(), fund) as { n: number }).n;

  /** The first look at a week also begins it. */
  function weekOf(ally: number): Week {
    begin.run(ally, thisWeek(), members.count(ally));
    return week.get(ally, thisWeek()) as Week;
  }

  // Donations

  const pending = (account: number, kind: string): number =>
    dues.open(account, kind).reduce((sum, { n = 0 }) => sum + Number(n), 0);

  function donated(account: number, ally: number, n: number): void {
    const taken = points.earn(account, n);
    if (!taken) return;
    add.run(ally, thisWeek(), 'pts', account, taken);
    race.score(account, 'donate', taken);
  }

  const donate: AllyActs['donate'] = forMember(desk, async (me, gift) => {
    const worth = 'mins' in gift ? gift.mins : ALLY_MATS.points;
    if (!play.present(me.id)) return 'offline';
    const full = (): boolean => points.today(me) + pending(me.id, 'donate') + worth > ALLY_DAY_POINTS;
    if (full()) return 'daily';
    const what = { ally: me.ally, n: worth };
    if ('mins' in gift) {
      const args = { minutes: worth, least: ALLY_GOLD_A_MINUTE * worth, kind: 'donate' as const };
      dues.ask(me.id, 'donate', { ...what, gold: 1 }, { w: 0, name: '_allyPay', args });
      return undefined;
    }
    const stock = await play.look(me.id, { about: 'stock' });
    const mats = stock?.mats as Readonly<Record<string, number>> | undefined;
    if ((mats?.[gift.mat] ?? 0) < ALLY_MATS.n) return 'mats';
    if (full()) return 'daily';
    dues.ask(me.id, 'donate', what, { w: 0, name: '_allyMats', args: { id: gift.mat, n: ALLY_MATS.n } });
    return undefined;
  });
  dues.on('donate', (account, { ally, n, gold }, answer) => {
    const member = members.of(account);
    // Whoever has left meanwhile gave it to the alliance that he was in: it is gone.
    if (typeof answer === 'string' || !member || member.ally !== ally) return;
    donated(account, Number(ally), Number(n));
    if (!gold) return;
    const most = Math.max(ALLY_GOLD_A_MINUTE, play.towns.card(account)?.income ?? 0) * Number(n);
    chat.say(member.ally, 'ally.sys.donated', { name: member.name, n: Math.round(Math.min(Number(answer), most)) });
  });

  // Funds

  /** The War Chest counts those who can fight for the Sky Keeps. */
  const counted = (ally: number, kind: FundKind): number =>
    kind === 'bn'
      ? members.count(ally)
      : members.list(ally).filter(({ id }) => (play.towns.card(id)?.realm ?? 0) > 0).length;

  function isOpen(ally: number, kind: FundKind): boolean {
    if (kind === 'bn') return (members.alliance(ally)?.level ?? 0) >= ALLY_MAX_LEVEL;
    return Date.now() < keepWarWindow(Date.now()).muster;
  }

  function raiseTier(ally: number, kind: FundKind): void {
    const { minutes, bonus } = FUNDS[kind];
    const n = Math.max(1, counted(ally, kind));
    const reached = minutes.filter((per) => given(ally, kind) >= per * n).length;
    if (reached <= weekOf(ally)[kind]) return;
    setTier[kind].run(reached, ally, thisWeek());
    chat.say(ally, `${kind}.sys.tier`, { n: reached, pct: Math.round(reached * bonus * 100) });
  }

  const give = (kind: FundKind): AllyActs['chest'] =>
    forMember(desk, async (me, { mins: minutes }) => {
      if (!play.present(me.id)) return 'offline';
      if (!isOpen(me.ally, kind)) return 'closed';
      const full = (): boolean => mineOf(me, kind) + pending(me.id, kind) + minutes > FUNDS[kind].cap;
      if (full()) return 'weekly';
      const payer = await play.look(me.id, { about: 'chest', minutes });
      if (payer?.w !== 0 && payer?.w !== 1) return 'gold';
      if (full()) return 'weekly';
      const args = { minutes, kind };
      dues.ask(me.id, kind, { ally: me.ally, n: minutes }, { w: payer.w, name: '_chestPay', args });
      return undefined;
    });
  const mineOf = ({ ally, id }: Member, fund: FundKind): number =>
    (own.get(ally, thisWeek(), fund, id) as { n: number } | undefined)?.n ?? 0;

  for (const kind of ['wch', 'bn'] as const) {
    dues.on(kind, (account, { ally, n }, answer) => {
      const member = members.of(account);
      if (typeof answer === 'string' || !member || member.ally !== ally) return;
      add.run(member.ally, thisWeek(), kind, account, Number(n));
      chat.say(member.ally, `${kind}.sys.don`, { name: member.name, m: Number(n) });
      raiseTier(member.ally, kind);
      changed(member.ally);
    });
  }

  function fundOf(me: Member, kind: FundKind): AllianceFund {
    return {
      tier: weekOf(me.ally)[kind],
      n: counted(me.ally, kind),
      mins: given(me.ally, kind),
      mine: mineOf(me, kind),
      open: isOpen(me.ally, kind),
    };
  }

  // The hearth

  /** It doesn't get cheaper when members are sent away. */
  const needOf = (ally: number): number => HEARTH_NEED * Math.max(weekOf(ally).n, members.count(ally));

  const hearth: Funds['hearth'] = (who, args) => {
    const me = who && members.of(who.id);
    if (!me) return { err: 'noally' };
    if (me.role !== 'leader') return { err: 'role' };
    const kind = HEARTH_KINDS.find((one) => one === args.kind);
    if (!kind) return { err: 'bad' };
    if (weekOf(me.ally).hearth) return { err: 'lit' };
    if (given(me.ally, 'pts') < needOf(me.ally)) return { err: 'pool' };
    play.together(() => {
      light.run(kind, me.name, me.ally, thisWeek());
      chat.say(me.ally, `hearth.sys.${kind}`, { name: me.name });
    });
    changed(me.ally);
    return {};
  };

  const perks: Funds['perks'] = (ally) => {
    const { bn, hearth: kind } = weekOf(ally);
    const lit = (boost: (typeof HEARTH_KINDS)[number]): number => (kind === boost ? HEARTH_BONUS[boost] : 0);
    return { defence: bn * BANNER_TIER_BONUS, march: lit('march'), loot: lit('loot'), boss: lit('boss') };
  };

  return {
    ops: { donate, chest: give('wch'), banner: give('bn') },
    hearth,
    perks,
    record(me) {
      const { hearth: kind, by } = weekOf(me.ally);
      return {
        hearth: { pts: given(me.ally, 'pts'), need: needOf(me.ally), kind, ...(by && { by }) },
        chest: fundOf(me, 'wch'),
        banner: fundOf(me, 'bn'),
      };
    },
  };
}
