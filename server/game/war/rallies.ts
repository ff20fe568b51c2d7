import { MINUTE_MS } from '../../../src/core/spans';
import { NEST_LORDS } from '../../../src/game/online/season';
import {
  type AttackTactic,
  type DefenceTactic,
  isRaidTarget,
  movesArg,
  RALLY_HEROES,
  RALLY_WAITS,
} from '../../../src/game/online/war';
import type { WarRally } from '../../../src/net/records/war';
import type { DoneOr, Verdict } from '../../../src/net/refusals';
import type { Account, Args, Operations } from '../../http';
import { allowed } from '../attempts';
import { attempt } from '../faults';
import { asOf } from '../moment';
import { turnsAlone, type WarDesk } from './desk';
import type { Party } from './parties';
import { type Goal, openRallyStore, type StoredRally } from './rallystore';
import {
  callOff,
  gatherStrays,
  isOnAlly,
  proceed,
  type RallyDesk,
  type Shut,
  shieldBefore,
  squadsOf,
  strikeMs,
  tellOf,
  watchShields,
  withdraw,
} from './rallyway';
import { leaderFirst, NEVER, type StoredTrip } from './trips';

/** Rallies: members of an alliance gather at one city and strike together. */

export interface Rallies {
  readonly operations: Operations<'openRally' | 'openNestRally' | 'joinRally'>;
  /** What a member of an alliance sees of its rallies. */
  of(ally: number, me: number): WarRally[];
  /** Why a lord who joined one could do nothing at its goal, as a code; empty when he could. */
  shut(id: unknown, account: number): DoneOr<'war'>;
  /** Its leader may choose the attack's tactic, the lord of the city that it goes to the defence's. */
  setTactic(id: number, account: number, tactic: { atac: AttackTactic } | { dtac: DefenceTactic }): boolean;
  /** On its way: when it arrives, and how to bring that forward. */
  road(
    id: number,
    account: number,
  ): { readonly end: number; readonly hostile: boolean; hasten(end: number): void } | null;
  /** A squad is called back; that of the leader ends the rally. False once it fights. */
  recall(trip: StoredTrip): boolean;
  tick(now: number): void;
}

/** So often a lord may call a rally, and is it told that he joins one: each stands in the chat of all members. */
const CALLED = { most: 5, within: 10 * MINUTE_MS } as const;

const heroesOf = (squads: readonly StoredTrip[]): number => squads.reduce((n, squad) => n + squad.n, 0);

// Calling one

async function call(
  desk: RallyDesk,
  who: Account,
  party: Party,
  goal: Goal,
  { wait, moves, ordered }: { readonly wait: unknown; readonly moves: readonly string[]; readonly ordered: number },
): Promise<Verdict<'war'>> {
  const { allied, rallies, parties, told } = desk;
  const ally = allied.of(who.id);
  if (!ally) return { err: 'noally' };
  const minutes = RALLY_WAITS.find((one) => one === wait);
  if (!minutes) return { err: 'bad' };
  const same = ({ to, boss, nest }: Goal): boolean => to === goal.to && boss === goal.boss && nest === goal.nest;
  if (rallies.of(ally).some(same)) return { err: 'twin' };
  if (!allowed(`rallies ${who.id}`, CALLED)) return { err: 'often' };
  const now = Date.now();
  const id = rallies.add(who.id, ally, { ...goal, end: now + minutes * MINUTE_MS, moves, state: 'gather' });
  const plan = { ...goal, moves, ordered, arrive: now, state: 'gather' as const, rally: id, via: who.id, ally };
  const sent = await parties.send(who.id, party, plan);
  if (sent.err) {
    rallies.remove(id);
    return sent;
  }
  const { boss, nest, star, to } = goal;
  const aim: Record<string, number> =
    nest !== undefined ? { nid: nest, nest: star ?? 1 } : boss !== undefined ? { wb: boss } : { to };
  allied.say(ally, 'ally.sys.rally', { by: who.name, def: goal.foe, min: minutes, id, ...aim });
  told(...allied.members(ally));
  return sent;
}

/** Whom the rally is to strike, or why it can't. */
function goalOf({ fights, raids, nameOf }: RallyDesk, who: Account, { to, tier, part }: Args<'openRally'>) {
  if (tier !== undefined && tier !== null) {
    const boss = Number.isSafeInteger(tier) ? fights.meet(Number(tier), who.id) : null;
    if (!boss) return 'boss';
    return { to: 0, boss: Number(tier), foe: boss.fighter.name, part: '', x: boss.x, y: boss.y } as const;
  }
  if (typeof part !== 'string' || !isRaidTarget(part)) return 'bad';
  const site = raids.target(who.id, to);
  return typeof site === 'string' ? site : { to: site.id, foe: nameOf(site.id), part, x: site.x, y: site.y };
}

function shutFor(desk: RallyDesk, rally: StoredRally, account: number): DoneOr<'war'> {
  const { raids, lords } = desk;
  if (isOnAlly(desk, rally)) return 'ally';
  // Whoever had no chance alone may have one in company.
  if (rally.part && raids.spared(account, rally.to) === 'pair') return 'pair';
  if (!shieldBefore(desk, rally)) return '';
  return lords.get(rally.to).kind === 'sleep' ? 'sleep' : 'shield';
}

const rallyCalls = (desk: RallyDesk): Rallies['operations'] => ({
  async openRally(who, args, _from, ordered = Date.now()) {
    const party = desk.parties.partyOf(who, args, 'attack');
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    const goal = goalOf(desk, who, args);
    if (typeof goal === 'string') return { err: goal };
    const moves = goal.part ? movesArg(args.moves, 'att').slice(0, desk.slots(who.id)) : [];
    const sent = await call(desk, who, party, goal, { wait: args.wait, moves, ordered });
    if (!sent.err && goal.part) desk.lords.change(who.id, { raidMoves: moves });
    return sent;
  },
  async openNestRally(who, args, _from, ordered = Date.now()) {
    const party = desk.parties.partyOf(who, args, 'attack');
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    const nest = desk.nests.find(args.nest);
    if (!nest) return { err: 'nest' };
    const ally = desk.allied.of(who.id);
    if (ally && desk.allied.members(ally).length < NEST_LORDS) return { err: 'few' };
    const { id, star, x, y, name } = nest;
    const goal: Goal = { to: 0, nest: id, star, foe: name, part: '', x, y };
    return call(desk, who, party, goal, { wait: args.wait, moves: [], ordered });
  },
  async joinRally(who, args, _from, ordered = Date.now()) {
    const { parties, rallies, world, allied, nameOf } = desk;
    const party = parties.partyOf(who, args, 'attack');
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    const rally = rallies.find(args.rally);
    const host = rally && world.site(rally.account);
    if (rally?.state !== 'gather' || !host) return { err: 'rally' };
    if (allied.of(who.id) !== rally.ally) return { err: 'noally' };
    const squads = squadsOf(desk, rally.id);
    if (rally.account === who.id || squads.some(({ account }) => account === who.id)) return { err: 'joined' };
    const shut = shutFor(desk, rally, who.id);
    if (shut) return { err: shut };
    if (heroesOf(squads) + party.ids.length > RALLY_HEROES) return { err: 'full' };
    const arrive = Date.now() + parties.road(who.id, party.home, host, false);
    if (arrive > rally.end) return { err: 'late' };
    const { to, boss, nest, foe, part, x, y, id } = rally;
    const goal = { to, foe, part, x, y, ...(boss !== undefined && { boss }), ...(nest !== undefined && { nest }) };
    const plan = { ...goal, arrive, ordered, state: 'gather' as const, rally: id, via: rally.account };
    const sent = await parties.send(who.id, party, plan);
    if (sent.err) return sent;
    const words = { name: who.name, by: nameOf(rally.account), n: party.ids.length, id };
    if (allowed(`joins ${who.id}`, CALLED)) allied.say(rally.ally, 'ally.sys.rallyJoin', words);
    tellOf(desk, rally);
    return sent;
  },
});

// Looking at one

/** Null before anybody has set out for it: his city may still refuse to send him. */
function shown(desk: RallyDesk, rally: StoredRally, me: number): WarRally | null {
  const { id, state, account: by, to, foe, part, boss, nest, end, arrive, moves } = rally;
  const all = squadsOf(desk, id);
  const squads = all.filter((squad) => squad.party.length && !turnsAlone(desk, squad));
  if (!squads.length) return null;
  const shield = shieldBefore(desk, rally);
  return {
    id,
    state,
    by,
    byName: desk.nameOf(by),
    to,
    toName: foe,
    end,
    players: squads.length,
    ...(part && { part }),
    ...(boss !== undefined && { boss }),
    ...(nest !== undefined && { nest }),
    heroes: heroesOf(squads),
    squads: leaderFirst(squads, by).map(({ account, n }) => [desk.nameOf(account), n]),
    ...(arrive && { arrive }),
    ...(shield && { shield }),
    mine: all.some(({ account }) => account === me),
    ...(me === by && moves.length && { moves }),
    ...(state === 'gather' && (me === by ? lastCall(desk, rally, all) : termsOf(desk, rally, me))),
  };
}

/** How long somebody would be on his way who joins it now, and whether he may strike there. */
function termsOf(desk: RallyDesk, rally: StoredRally, me: number): Pick<WarRally, 'ways' | 'no'> {
  const { world, parties } = desk;
  const [home, host] = [world.site(me), world.site(rally.account)];
  if (!home || !host) return {};
  const back = parties.road(me, home, rally, false);
  const no = shutFor(desk, rally, me);
  return { ways: [parties.road(me, home, host, false), strikeMs(desk, rally, host), back], ...(no && { no }) };
}

/** Until when the nearest ally who may still join can reach its leader in time; nothing when nobody may. */
function lastCall(desk: RallyDesk, rally: StoredRally, squads: readonly StoredTrip[]): Pick<WarRally, 'joins'> {
  if (heroesOf(squads) >= RALLY_HEROES) return {};
  const others = desk.allied.members(rally.ally).filter((id) => !squads.some(({ account }) => account === id));
  const roads = others.flatMap((id) => {
    const { ways, no } = termsOf(desk, rally, id);
    return ways && !no ? ways[0] : [];
  });
  return roads.length ? { joins: rally.end - Math.min(...roads) } : {};
}

export function openRallies(war: WarDesk, rooms: Pick<RallyDesk, 'parties' | 'raids' | 'fights' | 'nests'>): Rallies {
  const rallies = openRallyStore(war.db);
  const fighting = new Set<number>();
  const desk: RallyDesk = { ...war, ...rooms, rallies, fighting };
  const { play, trips, parties } = desk;
  let shut: Shut = new Map();
  return {
    operations: rallyCalls(desk),
    // One that has set out against a lord who is their ally by now turns back before his city: it is no news for him.
    of: (ally, me) => rallies.of(ally).flatMap((rally) => (rally.to === me ? [] : (shown(desk, rally, me) ?? []))),
    shut(id, account) {
      const rally = rallies.find(id);
      return rally ? shutFor(desk, rally, account) : 'rally';
    },
    setTactic(id, account, tactic) {
      const rally = rallies.find(id);
      const allowed = 'atac' in tactic ? rally?.account === account : rally?.state === 'out' && rally.to === account;
      if (!rally || !allowed || fighting.has(id)) return false;
      for (const squad of squadsOf(desk, id))
        trips.keep({ ...squad, ...tactic }, squad.party.length ? NEVER : squad.arrive);
      return true;
    },
    road(id, account) {
      const rally = rallies.find(id);
      if (rally?.state !== 'out' || rally.account !== account || fighting.has(id)) return null;
      if (shieldBefore(desk, rally) || isOnAlly(desk, rally)) return null;
      return {
        end: rally.due,
        hostile: rally.part !== '',
        hasten(end) {
          play.together(() => {
            rallies.keep({ ...rally, arrive: end, due: end });
            for (const squad of squadsOf(desk, id)) trips.keep({ ...squad, arrive: end }, NEVER);
          });
          tellOf(desk, rally);
        },
      };
    },
    recall(trip) {
      const rally = rallies.find(trip.rally);
      if (rally && fighting.has(rally.id)) return false;
      if (rally?.account === trip.account) {
        callOff(desk, rally);
        return true;
      }
      if (rally) withdraw(desk, trip, rally);
      else parties.recall(trip);
      return true;
    },
    tick(now) {
      // Where nobody was there to see it set out, it may have arrived by now.
      for (const step of ['gather', 'out'])
        for (const rally of rallies.due(now)) {
          const { id, state, end, arrive = end } = rally;
          if (state !== step || fighting.has(id)) continue;
          attempt(`The rally ${id}`, () => asOf(arrive, () => proceed(desk, rally)));
        }
      gatherStrays(desk);
      shut = watchShields(desk, shut);
    },
  };
}
