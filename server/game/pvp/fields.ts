import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import type { FieldBattleInput } from '../../../src/core/types/battle';
import { FEUD } from '../../../src/game/online/alliance';
import { guardShare, HILLS } from '../../../src/game/online/pvp';
import type { FieldEntry, FieldRecord } from '../../../src/net/records/pvp';
import type { DoneOr, Verdict } from '../../../src/net/refusals';
import type { Account, Args, Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { attempt, complain } from '../faults';
import { asOf } from '../moment';
import { finish, payLord, tellStory } from './aftermath';
import { type Battle, type Battles, openBattles } from './battles';
import { declare, declareAt, isOff, takePaySoon } from './declarations';
import type { PvpDesk } from './desk';
import { ahead, calledOf, type FieldDesk, PACE_MS, sideOf, signedFor, tellAllies, weeklyAt } from './fielddesk';
import type { Hills } from './hills';
import { startRivals, startWar, startWeek } from './muster';
import { type Outlooks, openMights, openOutlooks } from './outlook';
import { chooseTactic, signUp } from './signups';

/** Battles between alliances: every Saturday, and whenever one declares war on another or on a hill. */

const DECLARATIONS = { most: 5, within: MINUTE_MS } as const;
const SHOWN_MS = 3 * DAY_MS;

export interface Fields {
  readonly operations: Operations<'pvpFieldSign' | 'pvpFieldTactic' | 'pvpDeclare' | 'loadFieldFight'>;
  list(account: number): FieldEntry[];
  weekly(now: number): number;
  declareAt(ally: number): number;
  /** How strong the lords of an alliance are beside those of another one. */
  readonly beside: ReturnType<typeof openMights>;
  /** The battle for a hill that is to come, or being fought. */
  pending(hill: number): number | undefined;
  /** Others are on that hill, or on their way to its holder. */
  fought(hill: number): boolean;
  /** Whom a lord has named for battles to come, and when they are. */
  awaited(account: number): ReturnType<Battles['awaited']>;
  tick(now: number): void;
}

interface OddsDesk extends FieldDesk {
  readonly beside: Fields['beside'];
  readonly outlooks: Outlooks;
}

/** How strong the other side of a battle to come is beside his own before anybody has been named. */
function strengthOf({ beside }: OddsDesk, { kind, hill, a, b, at }: Battle, ally: number): number {
  const foe = a === ally ? b : a;
  if (foe) return beside(foe, ally);
  return kind === 'hill' ? guardShare(hill, at) : 0;
}

/** Others have declared war on the same hill for the same hour. */
const hasRivals = ({ battles }: FieldDesk, { kind, hill, a, at }: Battle): boolean =>
  kind === 'hill' &&
  battles.inState('open').some((one) => one.kind === kind && one.hill === hill && one.at === at && one.a !== a);

/** What victory would bring each side in the Blood Feud. */
function feudPoints({ outlooks }: OddsDesk, battle: number, mine: 'a' | 'b'): NonNullable<FieldEntry['feud']> {
  const { a = 0, b = 0 } = outlooks.fighters(battle) ?? {};
  const [us, them] = mine === 'a' ? [a, b] : [b, a];
  return { us: FEUD.field * us, them: FEUD.field * them };
}

/** One side of a battle. Whoever has fought there keeps his name, though his alliance has broken up since. */
function named(desk: FieldDesk, { input, ...battle }: Battle, side: 'a' | 'b'): FieldEntry['a'] {
  const id = battle[side];
  if (!input || desk.members.alliance(id)) return { id, ...calledOf(desk, id) };
  const { tag = '', name = '?' } = (JSON.parse(input) as FieldBattleInput)[side];
  return { id, tag, name };
}

/** A battle as a lord of one of its alliances sees it. */
function entryOf(desk: OddsDesk, battle: Battle, ally: number, account: number): FieldEntry {
  const { id, kind, hill, a, b, at, tacA, tacB, won, end, by } = battle;
  const foe = a === ally ? b : a;
  const mine = sideOf(battle, ally) ?? 'a';
  const rows = signedFor(desk, id, ally);
  const off = battle.state === 'shun';
  const state = off ? 'done' : battle.state === 'live' || battle.state === 'done' ? battle.state : 'open';
  const signed = rows.reduce((sum, { heroes }) => sum + heroes.length, 0);
  const k = state === 'open' ? strengthOf(desk, battle, ally) : 0;
  const come = state === 'open' && desk.outlooks.of(id, mine, signed, account);
  return {
    id,
    kind,
    hill,
    a: named(desk, battle, 'a'),
    mine,
    at,
    state,
    tac: mine === 'a' ? tacA : tacB,
    ...(b && { b: named(desk, battle, 'b') }),
    signed,
    my: (!off && rows.find((row) => row.account === account)?.heroes) || [],
    ...(battle.state === 'done' && { won: won === 1 ? 1 : 2, end }),
    ...(by && { by }),
    ...(k > 0 && { k }),
    ...(come && { come }),
    ...(state === 'open' && foe && desk.feuds.rival(ally, at) === foe && { feud: feudPoints(desk, id, mine) }),
    ...(state === 'open' && mine === 'a' && hasRivals(desk, battle) && { rivals: true }),
  };
}

/** Begins the battles that are due, and goes on with those that are being fought. */
function battleClock(desk: OddsDesk): (now: number) => void {
  const { battles, outlooks } = desk;
  /** Battles whose heroes are being gathered, and those for which that has failed: nobody waits for them again. */
  const busy = new Set<number>();
  const failed = new Set<number>();

  function guarded(due: readonly Battle[], work: () => Promise<void>): void {
    for (const { id } of due) busy.add(id);
    work()
      .catch((error) => {
        for (const { id } of due) failed.add(id);
        complain('A field battle', error);
      })
      .finally(() => {
        for (const { id } of due) busy.delete(id);
      });
  }

  /** An alliance gathers for one battle after the other: whoever falls in the first doesn't defend it in the next. */
  function gathers({ id, a, b }: Battle, open: readonly Battle[]): boolean {
    const sides = [a, b].filter(Boolean);
    return open.some((one) => {
      const isFirst = one.id !== id && busy.has(one.id) && !failed.has(one.id);
      return isFirst && (sides.includes(one.a) || sides.includes(one.b));
    });
  }

  /** Of all who want a hill now one is to meet its holder; while others are at it they wait. */
  function startForHill(hill: number, due: readonly Battle[], others: readonly Battle[]): void {
    const claims = due.filter((battle) => battle.hill === hill);
    const [first, second] = claims;
    if (!first || claims.some((battle) => gathers(battle, others))) return;
    const before = others.find((battle) => battle.hill === hill && (busy.has(battle.id) || battle.state === 'live'));
    if (!before) guarded(claims, () => (second ? startRivals(desk, claims) : startWar(desk, first)));
    else if (before.state === 'live') {
      for (const { id, a, b } of claims.filter(({ at }) => at < before.end)) {
        battles.postpone(id, before.end);
        tellAllies(desk, a, b);
      }
    }
  }

  /** Whoever held it when the battle was declared has it no more: its guards are back. */
  function leaveToGuards({ id, kind, hill, a, b }: Battle): void {
    if (kind !== 'hill' || !b || desk.hills.get(hill).ally) return;
    battles.setFoe(id, 0);
    tellAllies(desk, a, b);
  }

  return (now) => {
    for (const battle of battles.inState('open')) leaveToGuards(battle);
    const open = battles.inState('open');
    const live = battles.inState('live');
    const due = open.filter((battle) => (battle.at <= now || isOff(desk, battle)) && !busy.has(battle.id));
    const weeks = due.filter(({ kind }) => kind === 'week');
    if (weeks.length) guarded(weeks, () => startWeek(desk, weeks));
    for (const battle of due)
      if (battle.kind === 'war' && !gathers(battle, open)) guarded([battle], () => startWar(desk, battle));
    attempt('The outlooks', () => outlooks.tick(open, now));
    const others = [...live, ...open];
    for (const { id } of HILLS) startForHill(id, due, others);
    for (const battle of live) {
      attempt(`The battle ${battle.id}`, () => {
        tellStory(desk, battle, now);
        if (battle.end <= now) asOf(battle.end, () => finish(desk, battle));
      });
    }
  };
}

export function openFields(pvp: PvpDesk, hills: Hills): Fields {
  const battles = openBattles(pvp.db);
  const bringHome: FieldDesk['bringHome'] = pvp.play.owed('field', (...lord) => payLord(pvp, ...lord));
  const fieldDesk: FieldDesk = { ...pvp, hills, battles, bringHome };
  const desk: OddsDesk = { ...fieldDesk, beside: openMights(pvp), outlooks: openOutlooks(fieldDesk) };

  const loadFieldFight: Operation<'loadFieldFight'> = (who, { id }) => {
    if (!who) return { err: 'auth' };
    const battle = battles.get(id);
    const ally = pvp.members.of(who.id)?.ally;
    // Nobody else's business.
    if (!battle?.input || (ally !== battle.a && ally !== battle.b)) return { err: 'bad' };
    const { input, own, state, at, kind, hill } = battle;
    return {
      state,
      at,
      ms: PACE_MS,
      kind,
      hill,
      input: JSON.parse(input) as FieldBattleInput,
      own: JSON.parse(own ?? '{}') as FieldRecord['own'],
    };
  };

  const answered =
    <N extends 'pvpFieldSign' | 'pvpFieldTactic' | 'pvpDeclare'>(
      act: (desk: FieldDesk, who: Account, args: Args<N>) => DoneOr<'pvp'> | Promise<DoneOr<'pvp'>>,
      limit: typeof CALLS | typeof DECLARATIONS = CALLS,
    ) =>
    async (who: Account | null, args: Args<N>): Promise<Verdict<'pvp'>> => {
      if (!who) return { err: 'auth' };
      const err = allowed(`fields ${limit.within} ${who.id}`, limit) ? await act(desk, who, args) : 'busy';
      return err ? { err } : {};
    };

  for (const battle of battles.inState('pay')) takePaySoon(desk, battle);
  pvp.play.towns.onAge.push((before, { id, age }) => {
    if (age <= before.age) return;
    battles.forfeit(id);
    // His next heroes bear the same numbers as those who fought this week.
    pvp.lords.change(id, { team: '[]' });
  });
  return {
    operations: {
      pvpFieldSign: answered<'pvpFieldSign'>(signUp),
      pvpFieldTactic: answered<'pvpFieldTactic'>(chooseTactic),
      pvpDeclare: answered<'pvpDeclare'>(declare, DECLARATIONS),
      loadFieldFight,
    },
    list(account) {
      const ally = desk.members.of(account)?.ally;
      if (!ally) return [];
      return battles.ofAlly(ally, Date.now() - SHOWN_MS).map((battle) => entryOf(desk, battle, ally, account));
    },
    weekly: weeklyAt,
    declareAt: (ally) => declareAt(desk, ally),
    beside: desk.beside,
    pending: (hill) => [...ahead(desk), ...battles.inState('live')].find((battle) => battle.hill === hill)?.id,
    fought: (hill) =>
      [...battles.inState('live'), ...battles.inState('open').filter(({ b }) => b)].some(
        (battle) => battle.hill === hill && battle.at <= Date.now(),
      ),
    awaited: (account) => battles.awaited(account, desk.members.of(account)?.ally ?? 0),
    tick: battleClock(desk),
  };
}
