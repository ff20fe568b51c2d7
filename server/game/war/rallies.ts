import { MINUTE_MS } from '../../../src/core/spans';
import { NEST_LORDS } from '../../../src/game/online/season';
import {
  type AttackTactic,
  type DefenceTactic,
  isRaidTarget,
  movesArg,
  RALLY_WAITS,
  type RaidPart,
} from '../../../src/game/online/war';
import type { WarRally } from '../../../src/net/records/war';
import type { Account, Args, Operations } from '../../http';
import { complain } from '../faults';
import type { BossFights } from './bossfights';
import type { WarDesk } from './desk';
import type { Nests } from './nests';
import type { Parties, Party } from './parties';
import type { Raids } from './raids';
import { NEVER, type StoredTrip } from './trips';

/** Rallies: members of an alliance gather at one city and strike together. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS rallies (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    /* Who has called it: it gathers at his city. */
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    /* When it sets out, and then when it arrives. */
    due INTEGER NOT NULL,
    rally TEXT NOT NULL
  );
`;
/** A city takes no more attackers in one raid. */
const HEROES_MAX = 60;

interface Goal {
  readonly to: number;
  readonly boss?: number;
  readonly nest?: number;
  readonly star?: number;
  readonly foe: string;
  readonly part: RaidPart | '';
  readonly x: number;
  readonly y: number;
}
interface Rally extends Goal {
  readonly end: number;
  readonly state: 'gather' | 'out';
  readonly arrive?: number;
  readonly moves: readonly string[];
}
interface StoredRally extends Rally {
  readonly id: number;
  readonly account: number;
  readonly ally: number;
  readonly due: number;
}

export interface Rallies {
  readonly operations: Operations<'openRally' | 'openNestRally' | 'joinRally'>;
  /** What a member of an alliance sees of its rallies. */
  of(ally: number, me: number): WarRally[];
  /** Its leader may choose the attack's tactic, the lord of the city that it goes to the defence's. */
  setTactic(id: number, account: number, tactic: { atac: AttackTactic } | { dtac: DefenceTactic }): boolean;
  /** On its way: when it arrives, and how to bring that forward. */
  road(
    id: number,
    account: number,
  ): { readonly end: number; readonly hostile: boolean; hasten(end: number): void } | null;
  /** A squad is called back; that of the leader ends the rally. */
  recall(trip: StoredTrip): void;
  tick(now: number): void;
}

export function openRallies(
  desk: WarDesk,
  { parties, raids, fights, nests }: { parties: Parties; raids: Raids; fights: BossFights; nests: Nests },
): Rallies {
  const { db, play, world, trips, lords, allied, nameOf, told } = desk;
  db.exec(SCHEMA);
  const add = db.prepare('INSERT INTO rallies (account, ally, due, rally) VALUES (?, ?, ?, ?)');
  const keep = db.prepare('UPDATE rallies SET due = ?, rally = ? WHERE id = ?');
  const remove = db.prepare('DELETE FROM rallies WHERE id = ?');
  const select = (where: string) => db.prepare(`SELECT * FROM rallies WHERE ${where} ORDER BY id`);
  const [one, ofAlly, due, all] = [select('id = ?'), select('ally = ?'), select('due <= ?'), select('1')];
  const read = (rows: unknown[]): StoredRally[] =>
    (rows as (StoredRally & { rally: string })[]).map(({ rally, ...row }) => ({
      ...(JSON.parse(rally) as Rally),
      ...row,
    }));
  const put = ({ id, account: _by, ally: _ally, due: at, ...rally }: StoredRally): void =>
    void keep.run(at, JSON.stringify(rally satisfies Rally), id);
  const find = (id: unknown): StoredRally | undefined => (Number.isSafeInteger(id) ? read(one.all(id))[0] : undefined);
  const fighting = new Set<number>();

  const squadsOf = (id: number): StoredTrip[] =>
    trips.all().filter((trip) => trip.rally === id && trip.state !== 'back');
  const heroes = (squads: readonly StoredTrip[]): number => squads.reduce((n, squad) => n + squad.n, 0);
  /** All who see it, and the lord whom it goes to. */
  const tell = ({ ally, state, to }: StoredRally): void =>
    told(...allied.members(ally), ...(state === 'out' ? [to] : []));

  // Calling one

  async function call(who: Account, party: Party, goal: Goal, wait: unknown, moves: readonly string[]) {
    const ally = allied.of(who.id);
    if (!ally) return { err: 'noally' };
    const minutes = RALLY_WAITS.find((one) => one === wait);
    if (!minutes) return { err: 'bad' };
    const same = ({ to, boss, nest }: Goal): boolean => to === goal.to && boss === goal.boss && nest === goal.nest;
    if (read(ofAlly.all(ally)).some(same)) return { err: 'rally' };
    const now = Date.now();
    const end = now + minutes * MINUTE_MS;
    const plan: Rally = { ...goal, end, moves, state: 'gather' };
    const id = Number(add.run(who.id, ally, end, JSON.stringify(plan)).lastInsertRowid);
    const sent = await parties.send(who.id, party, {
      ...goal,
      moves,
      arrive: now,
      state: 'gather',
      rally: id,
      via: who.id,
    });
    if ('err' in sent) {
      remove.run(id);
      return sent;
    }
    const { boss, nest, star, to } = goal;
    const aim: Record<string, number> =
      nest !== undefined ? { nid: nest, nest: star ?? 1 } : boss !== undefined ? { wb: boss } : { to };
    allied.say(ally, 'ally.sys.rally', { by: who.name, def: goal.foe, min: minutes, id, ...aim });
    told(...allied.members(ally));
    return sent;
  }

  function goalOf(who: Account, { to, tier, part }: Args<'openRally'>): Goal | string {
    if (tier !== undefined && tier !== null) {
      const boss = Number.isSafeInteger(tier) ? fights.meet(Number(tier), who.id) : null;
      if (!boss) return 'boss';
      return { to: 0, boss: Number(tier), foe: boss.fighter.name, part: '', x: boss.x, y: boss.y };
    }
    if (typeof part !== 'string' || !isRaidTarget(part)) return 'bad';
    const site = raids.target(who.id, to);
    return typeof site === 'string' ? site : { to: site.id, foe: nameOf(site.id), part, x: site.x, y: site.y };
  }

  const operations: Rallies['operations'] = {
    async openRally(who, args) {
      const party = parties.partyOf(who, args, 'attack');
      if (!who) return { err: 'auth' };
      if (typeof party === 'string') return { err: party };
      const goal = goalOf(who, args);
      if (typeof goal === 'string') return { err: goal };
      const moves = goal.part ? movesArg(args.moves, 'att').slice(0, desk.slots(who.id)) : [];
      return call(who, party, goal, args.wait, moves);
    },
    async openNestRally(who, args) {
      const party = parties.partyOf(who, args, 'attack');
      if (!who) return { err: 'auth' };
      if (typeof party === 'string') return { err: party };
      const nest = nests.find(args.nest);
      if (!nest) return { err: 'nest' };
      const { id, star, x, y, name } = nest;
      return call(who, party, { to: 0, nest: id, star, foe: name, part: '', x, y }, args.wait, []);
    },
    async joinRally(who, args) {
      const party = parties.partyOf(who, args, 'attack');
      if (!who) return { err: 'auth' };
      if (typeof party === 'string') return { err: party };
      const rally = find(args.rally);
      const host = rally && world.site(rally.account);
      if (rally?.state !== 'gather' || !host) return { err: 'rally' };
      if (allied.of(who.id) !== rally.ally) return { err: 'noally' };
      const squads = squadsOf(rally.id);
      if (rally.account === who.id || squads.some(({ account }) => account === who.id)) return { err: 'joined' };
      if (heroes(squads) + party.ids.length > HEROES_MAX) return { err: 'full' };
      const arrive = Date.now() + parties.road(who.id, party.home, host, false);
      if (arrive > rally.end) return { err: 'late' };
      const { to, boss, nest, foe, part, x, y, id } = rally;
      const goal = { to, foe, part, x, y, ...(boss !== undefined && { boss }), ...(nest !== undefined && { nest }) };
      const plan = { ...goal, arrive, state: 'gather' as const, rally: id, via: rally.account };
      const sent = await parties.send(who.id, party, plan);
      if ('err' in sent) return sent;
      allied.say(rally.ally, 'ally.sys.rallyJoin', { name: who.name, by: nameOf(rally.account), n: party.ids.length });
      tell(rally);
      return sent;
    },
  };

  // Its way

  /** Everybody goes home from where he is. */
  function callOff(rally: StoredRally): void {
    play.together(() => {
      remove.run(rally.id);
      for (const squad of squadsOf(rally.id)) if (squad.party.length) parties.recall(squad);
      allied.say(rally.ally, 'ally.sys.rallyOff', { by: nameOf(rally.account), def: rally.foe });
    });
    tell(rally);
  }

  function setOut(rally: StoredRally): void {
    const { id, account, part, boss, nest, end } = rally;
    const host = world.site(account);
    const there = squadsOf(id).filter(({ party }) => party.length);
    if (!host || !there.some((squad) => squad.account === account)) {
      callOff(rally);
      return;
    }
    if (nest !== undefined && new Set(there.map((squad) => squad.account)).size < NEST_LORDS) {
      play.together(() => {
        remove.run(id);
        nests.few(there, rally.star ?? 1);
      });
      tell(rally);
      return;
    }
    const met = boss === undefined ? null : fights.meet(boss, account);
    const way =
      boss !== undefined && met ? fights.road(boss, account, host, met) : parties.road(account, host, rally, true);
    const depart = Math.min(end, Date.now());
    const at = depart + way;
    const gone: StoredRally = { ...rally, state: 'out', arrive: at, due: at };
    play.together(() => {
      put(gone);
      for (const squad of there) {
        trips.keep({ ...squad, state: 'out', depart, arrive: at }, NEVER);
        // Whoever attacks others needs no protection.
        if (part) lords.change(squad.account, { shield: 0 });
      }
    });
    tell(gone);
  }

  async function arrive(rally: StoredRally): Promise<void> {
    const { id, account, boss, nest } = rally;
    const squads = squadsOf(id).filter(({ party }) => party.length);
    const lead = squads.find((squad) => squad.account === account);
    const over = (): void => void remove.run(id);
    if (!lead) return callOff(rally);
    const force = [lead, ...squads.filter((squad) => squad !== lead)];
    if (nest !== undefined) nests.fight(force, over);
    else if (boss !== undefined) fights.fight(force, over);
    else await raids.fight(force, over);
    tell(rally);
  }

  function proceed(rally: StoredRally): void {
    if (rally.state === 'gather') setOut(rally);
    else {
      fighting.add(rally.id);
      arrive(rally)
        .catch((error) => complain(`The rally ${rally.id}`, error))
        .finally(() => fighting.delete(rally.id));
    }
  }

  return {
    operations,
    of: (ally, me) =>
      read(ofAlly.all(ally)).map((rally): WarRally => {
        const { id, state, account: by, to, foe, part, boss, nest, end, arrive: at } = rally;
        const squads = squadsOf(id);
        return {
          ...{ id, state, by, byName: nameOf(by), to, toName: foe, end, players: squads.length },
          ...(part && { part }),
          ...(boss !== undefined && { boss }),
          ...(nest !== undefined && { nest }),
          heroes: heroes(squads),
          ...(at && { arrive: at }),
          mine: squads.some(({ account }) => account === me),
        };
      }),
    setTactic(id, account, tactic) {
      const rally = find(id);
      const allowed = 'atac' in tactic ? rally?.account === account : rally?.state === 'out' && rally.to === account;
      if (!rally || !allowed || fighting.has(id)) return false;
      for (const squad of squadsOf(id)) trips.keep({ ...squad, ...tactic }, squad.party.length ? NEVER : squad.arrive);
      return true;
    },
    road(id, account) {
      const rally = find(id);
      if (rally?.state !== 'out' || rally.account !== account || fighting.has(id)) return null;
      return {
        end: rally.due,
        hostile: rally.part !== '',
        hasten(end) {
          play.together(() => {
            put({ ...rally, arrive: end, due: end });
            for (const squad of squadsOf(id)) trips.keep({ ...squad, arrive: end }, NEVER);
          });
          tell(rally);
        },
      };
    },
    recall(trip) {
      const rally = find(trip.rally);
      if (rally && rally.account === trip.account) return callOff(rally);
      parties.recall(trip);
      if (rally) tell(rally);
    },
    tick(now) {
      for (const rally of read(due.all(now))) if (!fighting.has(rally.id)) proceed(rally);
      const rallies = new Map(read(all.all()).map((rally) => [rally.id, rally]));
      for (const rally of rallies.values())
        if (rally.state === 'gather' && allied.of(rally.account) !== rally.ally) callOff(rally);
      for (const trip of trips.all()) {
        if (trip.rally === undefined || trip.state === 'back' || parties.busy(trip)) continue;
        const rally = rallies.get(trip.rally);
        // Too late, left alone by a lord who is gone, or no member any more.
        const astray = !rally || (rally.state === 'out' && trip.state === 'gather');
        if (astray || (rally.state === 'gather' && allied.of(trip.account) !== rally.ally)) parties.recall(trip);
      }
    },
  };
}
