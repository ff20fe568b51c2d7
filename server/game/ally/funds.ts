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
  WAR_CHEST_TIER_BONUS,
  WAR_CHEST_TIER_MINUTES,
  WAR_CHEST_WEEK_CAP,
} from '../../../src/game/online/assist';
import { mayEnter } from '../../../src/game/online/entry';
import type { AllianceFund, AllianceRecord } from '../../../src/net/records/alliance';
import type { Operation } from '../../http';
import { priceRead } from '../price';
import { realmsOf } from '../towns';
import type { Perks } from '../war/ownbosses';
import { type AllyActs, type AllyDesk, forMember } from './desk';
import { type FundKind, type FundStore, openFundStore, type Week } from './fundstore';
import type { Member } from './members';
import type { Points } from './points';

/** What members give: gold and materials for the level, and minutes of their income for the funds of the week. */

const FUNDS = {
  wch: { minutes: WAR_CHEST_TIER_MINUTES, bonus: WAR_CHEST_TIER_BONUS, cap: WAR_CHEST_WEEK_CAP },
  bn: { minutes: BANNER_TIER_MINUTES, bonus: BANNER_TIER_BONUS, cap: BANNER_WEEK_CAP },
} as const;

export interface Funds {
  readonly ops: Pick<AllyActs, 'donate' | 'chest' | 'banner'>;
  readonly hearth: Operation<'akceOp'>;
  /** What the week's banner and hearth give to every member. */
  perks(ally: number): Perks;
  /** What the War Chest adds to health and attack of its heroes in the keep war of that day. */
  chest(ally: number, day: string): number;
  /** A lord has come into an alliance; perhaps he was there before. */
  joined(ally: number, account: number): void;
  record(member: Member): Pick<AllianceRecord, 'hearth' | 'chest' | 'banner'>;
}

interface FundDesk extends AllyDesk {
  readonly points: Points;
  readonly funds: FundStore;
}

/** The first look at a week also begins it. */
const weekOf = ({ members, funds }: FundDesk, ally: number): Week => funds.week(ally, members.count(ally));

// Donations

const pending = ({ dues }: FundDesk, account: number, kind: string): number =>
  dues.open(account, kind).reduce((sum, { n = 0 }) => sum + Number(n), 0);

function donated(desk: FundDesk, account: number, ally: number, n: number): void {
  const { race, points, funds } = desk;
  const taken = points.earn(account, n);
  if (!taken) return;
  funds.add(ally, 'pts', account, taken);
  fillHearth(desk, ally);
  race.score(account, 'donate', taken);
}

const donate = (desk: FundDesk): AllyActs['donate'] =>
  forMember(desk, async (me, gift) => {
    const { play, dues, points } = desk;
    const worth = 'mins' in gift ? gift.mins : ALLY_MATS.points;
    if (!play.present(me.id)) return 'offline';
    const full = (): boolean => points.today(me.id) + pending(desk, me.id, 'donate') + worth > ALLY_DAY_POINTS;
    if (full()) return 'daily';
    const what = { ally: me.ally, n: worth };
    if ('mins' in gift) {
      const args = { minutes: worth, least: ALLY_GOLD_A_MINUTE * worth, kind: 'donate' as const };
      void dues.ask(me.id, 'donate', { ...what, gold: 1 }, { w: 0, name: '_allyPay', args });
      return undefined;
    }
    const stock = await play.look(me.id, { about: 'stock' });
    const mats = stock?.mats as Readonly<Record<string, number>> | undefined;
    if ((mats?.[gift.mat] ?? 0) < ALLY_MATS.n) return 'mats';
    if (full()) return 'daily';
    void dues.ask(me.id, 'donate', what, { w: 0, name: '_allyMats', args: { id: gift.mat, n: ALLY_MATS.n } });
    return undefined;
  });

// Funds

/** The War Chest counts those who can fight for the Sky Keeps. */
const counted = ({ play }: FundDesk, kind: FundKind, lords: readonly number[]): number =>
  kind === 'bn' ? lords.length : realmsOf(play.towns, lords);

const lordsOf = ({ members }: FundDesk, ally: number): number[] => members.list(ally).map(({ id }) => id);

/** Its cities in the New Realm, where those are too few for the war that the chest is for. */
function tooFew(desk: FundDesk, ally: number, kind: FundKind): number | undefined {
  if (kind === 'bn') return undefined;
  const cities = counted(desk, kind, lordsOf(desk, ally));
  return mayEnter('keep', cities, desk.holds(ally)) ? undefined : cities;
}

function isOpen({ members }: FundDesk, ally: number, kind: FundKind): boolean {
  if (kind === 'bn') return (members.alliance(ally)?.level ?? 0) >= ALLY_MAX_LEVEL;
  return Date.now() < keepWarWindow(Date.now()).muster;
}

/** The tier that their gifts are enough for when so many lords share it. */
function tierFor(desk: FundDesk, ally: number, kind: FundKind, lords: readonly number[]): number {
  const n = Math.max(1, counted(desk, kind, lords));
  return FUNDS[kind].minutes.filter((per) => desk.funds.given(ally, kind) >= per * n).length;
}

function raiseTier(desk: FundDesk, ally: number, kind: FundKind): void {
  const { chat, funds } = desk;
  const reached = tierFor(desk, ally, kind, lordsOf(desk, ally));
  if (reached <= funds.tier(ally, kind)) return;
  funds.raise(ally, kind, reached);
  chat.say(ally, `${kind}.sys.tier`, { n: reached, pct: Math.round(reached * FUNDS[kind].bonus * 100) });
}

/**
 * Somebody has come back to the alliance. What it has reached without him must be enough for him, too, or it is lowered: else members
 * would take turns in staying out.
 */
function recount(desk: FundDesk, ally: number, account: number): void {
  const { play, members, funds, chat } = desk;
  const left = members.leftAt(account, ally);
  if (!left) return;
  // Newcomers make nothing dearer that was reached before them.
  const lords = members.since(ally, left);
  for (const kind of ['wch', 'bn'] as const) {
    const tier = tierFor(desk, ally, kind, lords);
    // Once the war is near nobody could give his part any more.
    if (kind === 'wch' && !isOpen(desk, ally, kind)) continue;
    // What was reached while he was there he has paid for.
    if (tier >= funds.tier(ally, kind) || funds.raisedAt(ally, kind) < left) continue;
    funds.lower(ally, kind, tier);
    chat.say(ally, `${kind}.sys.back`, { n: tier, name: play.accounts.byId(account)?.name ?? '?' });
  }
}

const give = (desk: FundDesk, kind: FundKind): AllyActs['chest'] =>
  forMember(desk, async (me, { mins: minutes }) => {
    if (!desk.play.present(me.id)) return 'offline';
    if (tooFew(desk, me.ally, kind) !== undefined) return 'few';
    if (!isOpen(desk, me.ally, kind)) return 'closed';
    const full = (): boolean =>
      desk.funds.givenBy(me.id, kind) + pending(desk, me.id, kind) + minutes > FUNDS[kind].cap;
    if (full()) return 'weekly';
    const payer = await desk.play.look(me.id, { about: 'chest', minutes, read: priceRead.getStore() });
    if (payer?.w !== 0 && payer?.w !== 1) return 'gold';
    if (full()) return 'weekly';
    const args = { minutes, kind };
    void desk.dues.ask(me.id, kind, { ally: me.ally, n: minutes }, { w: payer.w, name: '_chestPay', args });
    return undefined;
  });

function fundOf(desk: FundDesk, me: Member, kind: FundKind): AllianceFund {
  const { funds } = desk;
  const few = tooFew(desk, me.ally, kind);
  return {
    tier: funds.tier(me.ally, kind),
    n: counted(desk, kind, lordsOf(desk, me.ally)),
    mins: funds.given(me.ally, kind),
    mine: funds.givenBy(me.id, kind),
    open: few === undefined && isOpen(desk, me.ally, kind),
    ...(few !== undefined && { few }),
  };
}

// The hearth

/** It doesn't get cheaper when members are sent away, nor empty again when somebody joins. */
function needOf(desk: FundDesk, ally: number): number {
  const { n, need } = weekOf(desk, ally);
  return need || HEARTH_NEED * Math.max(n, desk.members.count(ally));
}

/** Only the leader can light it: he hears that it is full. */
function fillHearth(desk: FundDesk, ally: number): void {
  const { members, chat, funds } = desk;
  const need = needOf(desk, ally);
  const week = weekOf(desk, ally);
  if (week.need || week.hearth || funds.given(ally, 'pts') < need) return;
  funds.fill(ally, need);
  const leader = members.list(ally).find(({ role }) => role === 'leader');
  if (leader) chat.say(ally, 'hearth.sys.full', { name: leader.name });
}

const hearth =
  (desk: FundDesk): Funds['hearth'] =>
  (who, args) => {
    const { play, members, chat, changed, funds } = desk;
    if (!who) return { err: 'auth' };
    const me = members.of(who.id);
    if (!me) return { err: 'noally' };
    if (me.role !== 'leader') return { err: 'role' };
    const kind = HEARTH_KINDS.find((one) => one === args.kind);
    if (!kind) return { err: 'bad' };
    if (weekOf(desk, me.ally).hearth) return { err: 'lit' };
    if (funds.given(me.ally, 'pts') < needOf(desk, me.ally)) return { err: 'pool' };
    play.together(() => {
      funds.light(me, kind);
      chat.say(me.ally, `hearth.sys.${kind}`, { name: me.name });
    });
    changed(me.ally);
    return {};
  };

const perks =
  (desk: FundDesk): Funds['perks'] =>
  (ally) => {
    const { hearth: kind } = weekOf(desk, ally);
    const lit = (boost: (typeof HEARTH_KINDS)[number]): number => (kind === boost ? HEARTH_BONUS[boost] : 0);
    return {
      defence: desk.funds.tier(ally, 'bn') * BANNER_TIER_BONUS,
      march: lit('march'),
      loot: lit('loot'),
      boss: lit('boss'),
    };
  };

export function openFunds(room: AllyDesk, points: Points): Funds {
  const funds = openFundStore(room.db);
  const desk: FundDesk = { ...room, points, funds };
  const { members, chat, dues, changed } = desk;
  dues.on('donate', (account, { ally, n, gold }, answer) => {
    const member = members.of(account);
    // Whoever has left meanwhile gave it to the alliance that he was in: it is gone.
    if (typeof answer === 'string' || !member || member.ally !== ally) return;
    donated(desk, account, Number(ally), Number(n));
    if (!gold) return;
    chat.say(member.ally, 'ally.sys.donated', { name: member.name, n: Math.round(Number(answer)) });
  });

  for (const kind of ['wch', 'bn'] as const) {
    dues.on(kind, (account, { ally, n }, answer) => {
      const member = members.of(account);
      if (typeof answer === 'string' || !member || member.ally !== ally) return;
      funds.add(member.ally, kind, account, Number(n));
      chat.say(member.ally, `${kind}.sys.don`, { name: member.name, m: Number(n) });
      raiseTier(desk, member.ally, kind);
      changed(member.ally);
    });
  }

  return {
    ops: { donate: donate(desk), chest: give(desk, 'wch'), banner: give(desk, 'bn') },
    hearth: hearth(desk),
    perks: perks(desk),
    chest: (ally, day) => funds.tier(ally, 'wch', day) * WAR_CHEST_TIER_BONUS,
    joined: (ally, account) => recount(desk, ally, account),
    record(me) {
      const { hearth: kind, by } = weekOf(desk, me.ally);
      return {
        hearth: { pts: funds.given(me.ally, 'pts'), need: needOf(desk, me.ally), kind, ...(by && { by }) },
        chest: fundOf(desk, me, 'wch'),
        banner: fundOf(desk, me, 'bn'),
      };
    },
  };
}
