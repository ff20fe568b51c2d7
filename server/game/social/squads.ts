import { randomInt } from 'node:crypto';
import { mulberry32 } from '../../../src/core/rand';
import type { Fighter } from '../../../src/core/types/battle';
import { twoTeamBattle } from '../../../src/game/battles/twoteam';
import { DEAD_LOCK_MS } from '../../../src/game/online/war';
import type { CaravanLoad } from '../../../src/net/records/reports';
import type { WarMarch } from '../../../src/net/records/war';
import type { Database } from '../../database';
import type { Operation } from '../../http';
import { complain, every } from '../faults';
import type { Play } from '../play';
import { partyAnswer } from '../war/answers';
import { includesHero } from '../war/parties';
import { roadMs } from '../war/road';
import type { War } from '../war/war';
import type { World } from '../world';
import type { Caravan, Caravans } from './caravans';
import type { Ties } from './ties';

/** Parties that lie in wait for a caravan, or ride along to guard it. They come from the New Realm. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS squads (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    caravan INTEGER NOT NULL,
    /* When the next thing happens to it. */
    due INTEGER NOT NULL,
    squad TEXT NOT NULL
  );
`;
/** Cities know their parties by number; those of raids are counted from 1. */
const TRIP_FROM = 1_000_000_000;
const SQUADS_MAX = 2;
const PARTY_MAX = 12;
/** Heroes who may ride along with one caravan. */
const ESCORTS_MAX = 12;
const FIGHT_S = 90;
const TICK_MS = 1000;
const NO_LOOT = { gold: 0, goods: {}, mats: {} };

interface Squad {
  readonly mode: 'attack' | 'escort';
  /** Out on the road, beside the caravan, or on the way home. */
  readonly state: 'out' | 'station' | 'back';
  readonly ids: readonly number[];
  readonly party: readonly Fighter[];
  /** Number of the order with which the city sent it. */
  readonly sent: number;
  readonly foe: string;
  readonly x: number;
  readonly y: number;
  readonly depart: number;
  readonly arrive: number;
  readonly back?: number;
  readonly won?: boolean;
  readonly loot?: typeof NO_LOOT;
}
interface StoredSquad extends Squad {
  readonly id: number;
  readonly account: number;
  readonly caravan: number;
}

interface Squads {
  readonly sendCaravanSquad: Operation<'sendCaravanSquad'>;
  /** Heroes beside a caravan, and those on their way to it. */
  escorts(caravan: number): { readonly here: number; readonly coming: number };
  close(): void;
}

export function openSquads(
  db: Database,
  play: Play,
  {
    world,
    war,
    caravans,
    ties,
  }: {
    readonly world: World;
    readonly war: War;
    readonly caravans: Caravans;
    readonly ties: Ties;
  },
): Squads {
  db.exec(SCHEMA);
  const insert = db.prepare('INSERT INTO squads (account, caravan, due, squad) VALUES (?, ?, ?, ?)');
  const update = db.prepare('UPDATE squads SET due = ?, squad = ? WHERE id = ?');
  const remove = db.prepare('DELETE FROM squads WHERE id = ?');
  const select = (where: string) => db.prepare(`SELECT * FROM squads WHERE ${where} ORDER BY id`);
  const [ofLord, ofCaravan, due] = [select('account = ?'), select('caravan = ?'), select('due <= ?')];
  const busy = new Set<number>();

  type Row = { id: number; account: number; caravan: number; squad: string };
  const read = (rows: unknown[]): StoredSquad[] =>
    (rows as Row[]).map(({ squad, id, account, caravan }) => ({
      ...(JSON.parse(squad) as Squad),
      ...{ id, account, caravan },
    }));
  const keep = ({ id, account: _account, caravan: _caravan, ...squad }: StoredSquad, at: number): void =>
    void update.run(at, JSON.stringify(squad), id);
  const nameOf = (id: number): string => play.accounts.byId(id)?.name ?? '?';
  const guardsOf = (caravan: number): StoredSquad[] =>
    read(ofCaravan.all(caravan)).filter(({ mode, state }) => mode === 'escort' && state !== 'back');

  war.marches.push((account) =>
    read(ofLord.all(account))
      .filter(({ party }) => party.length > 0)
      .map(
        ({ id, mode, state, foe, party, depart, arrive, back, won, x, y }): WarMarch => ({
          ...{ id: TRIP_FROM + id, kind: mode === 'attack' ? 'car' : 'esc', state, from: account, to: 0 },
          ...{ fromName: nameOf(account), toName: foe, n: party.length, depart, arrive, bx: x, by: y },
          ...(back && { back, ret: back - (arrive - depart) }),
          ...(won !== undefined && { won }),
        }),
      ),
  );

  // Setting out

  /** It comes from an ally, or goes to one. */
  function isAllied(me: number, { sender, receiver }: Caravan): boolean {
    const ally = ties.ally(me);
    return ally !== 0 && (ties.ally(sender) === ally || ties.ally(receiver) === ally);
  }

  function refusal(me: number, mode: Squad['mode'], caravan: Caravan, heroes: number): string {
    const { id, sender, receiver, robbed } = caravan;
    const own = me === sender || me === receiver;
    const allied = isAllied(me, caravan);
    const mine = read(ofLord.all(me)).filter(({ state }) => state !== 'back');
    if (mode === 'attack') {
      if (own) return 'carOwn';
      if (allied) return 'carAlly';
      if (robbed) return 'carRobbed';
      if (war.shielded(sender) || war.shielded(receiver)) return 'carShield';
    } else if (!own && !allied) return 'carSide';
    if (mine.some((squad) => squad.caravan === id)) return 'carJoined';
    const same = mine.filter((squad) => squad.mode === mode).length;
    if (mode === 'attack') return same >= SQUADS_MAX ? 'max' : '';
    if (same >= SQUADS_MAX) return 'carEscMax';
    const riding = guardsOf(id).reduce((n, { ids }) => n + ids.length, 0);
    return riding + heroes > ESCORTS_MAX ? 'carFull' : '';
  }

  /** Takes the party that the city sends; without one there is no squad. */
  async function gather(squad: StoredSquad): Promise<boolean> {
    const { id, account, ids, sent, foe, arrive } = squad;
    const told = await play.answerTo(account, '_march', sent);
    const stored = await play.look(account, { about: 'party', w: 1, ids });
    const party = stored ? partyAnswer(told, ids, stored) : [];
    play.together(() => {
      if (party.length) keep({ ...squad, party }, arrive);
      else {
        const home = { trip: TRIP_FROM + id, loot: NO_LOOT, fame: 0, foe, boss: true };
        if (Array.isArray(told)) play.order(account, 1, '_raidBack', home);
        remove.run(id);
      }
    });
    war.tellLord(account);
    return party.length > 0;
  }

  const sendCaravanSquad: Squads['sendCaravanSquad'] = async (who, { ids, w, mode, caravan: id }) => {
    if (!who) return { err: 'auth' };
    const home = world.site(who.id);
    if (!home) return { err: 'unplaced' };
    if (!play.present(who.id)) return { err: 'offline' };
    const heroes = Array.isArray(ids) ? ids.filter((one): one is number => Number.isSafeInteger(one)) : [];
    if (!heroes.length) return { err: 'empty' };
    if (heroes.length > PARTY_MAX || w !== 1 || (mode !== 'attack' && mode !== 'escort')) return { err: 'bad' };
    const caravan = Number.isSafeInteger(id) ? caravans.find(id as number) : null;
    if (!caravan) return { err: 'car' };
    const err = refusal(who.id, mode, caravan, heroes.length);
    if (err) return { err };
    if (read(ofLord.all(who.id)).some(({ party }) => includesHero(party, heroes))) return { err: 'busy' };
    const now = Date.now();
    const meeting = caravans.meeting(caravan.id, now, (to) => roadMs(home, to, mode === 'attack'));
    if (!meeting) return { err: 'carLate' };
    const foe = nameOf(caravan.sender);
    const squad = play.together((): StoredSquad => {
      const place = { x: meeting.x, y: meeting.y, depart: now, arrive: meeting.at };
      const plan: Squad = { mode, state: 'out', ids: heroes, party: [], sent: 0, foe, ...place };
      const number = Number(insert.run(who.id, caravan.id, meeting.at, JSON.stringify(plan)).lastInsertRowid);
      const order = { trip: TRIP_FROM + number, heroes, part: 'boss' as const, foe };
      const sent = play.order(who.id, 1, '_march', order);
      const stored = { ...plan, sent, id: number, account: who.id, caravan: caravan.id };
      keep(stored, meeting.at);
      return stored;
    });
    return (await alone(squad, () => gather(squad))) ? {} : { err: 'busy' };
  };

  /** While its city is asked, the clock leaves a squad alone. */
  async function alone<T>({ id }: StoredSquad, work: () => Promise<T>): Promise<T> {
    busy.add(id);
    try {
      return await work();
    } finally {
      busy.delete(id);
    }
  }

  // On the road

  function turn(squad: StoredSquad, fallen: readonly number[], more: Pick<Squad, 'won' | 'loot'> = {}): void {
    const party = squad.party.filter(({ heroId }) => heroId === undefined || !fallen.includes(heroId));
    const back = Date.now() + (squad.arrive - squad.depart);
    if (party.length) keep({ ...squad, ...more, state: 'back', party, back }, back);
    else remove.run(squad.id);
    war.tellLord(squad.account);
  }

  const fallenOf = (party: readonly Fighter[], hp: readonly number[]): number[] =>
    party.flatMap(({ heroId }, i) => ((hp[i] ?? 0) <= 0 && heroId !== undefined ? [heroId] : []));

  /** There is nobody to rob any more. */
  function miss(squad: StoredSquad, caravan: Caravan | null): void {
    const { id, account, foe } = squad;
    const allied = caravan !== null && isAllied(account, caravan);
    const why: CaravanLoad['why'] = !caravan ? 'gone' : caravan.robbed ? 'robbed' : allied ? 'ally' : 'shield';
    const to = caravan ? nameOf(caravan.receiver) : '?';
    const cv: CaravanLoad = { from: foe, to, esc: [], gold: 0, goods: {}, why };
    const names = { attName: nameOf(account), defName: foe, cv };
    const report = war.report(account, { side: 'att', foe, car: 1, won: false, bounced: true }, names);
    const trip = { trip: TRIP_FROM + id, fallen: [], lock: 0, won: false, foe, gold: 0, moves: [] };
    play.order(account, 1, '_raidRep', { ...trip, bounced: true, sleep: false, report });
    turn(squad, [], { won: false });
  }

  function fight(squad: StoredSquad, caravan: Caravan): void {
    const { id, account, party, foe } = squad;
    const escorts = guardsOf(caravan.id).filter(({ state }) => state === 'station');
    const guards = [...caravans.guards(caravan), ...escorts.flatMap((one) => one.party)];
    const { timeline, hp } = twoTeamBattle(mulberry32(randomInt(2 ** 31)), [...party], guards, FIGHT_S);
    const won = guards.every((_, i) => (hp[1][i] ?? 0) <= 0);
    const took = won ? caravans.rob(caravan.id) : null;
    const loot = { ...NO_LOOT, ...took };
    const fallen = fallenOf(party, hp[0]);
    const me = nameOf(account);
    const dead = (side: readonly Fighter[], left: readonly number[]): string[] =>
      side.flatMap(({ name }, i) => ((left[i] ?? 0) <= 0 ? [name] : []));
    const [attDead, defDead] = [dead(party, hp[0]), dead(guards, hp[1])];
    const brief = { car: 1, won, gold: loot.gold, deadAtt: attDead.length, deadDef: defDead.length };
    const cv: CaravanLoad = {
      ...{ from: foe, to: nameOf(caravan.receiver), gold: caravan.gold, goods: caravan.goods },
      esc: [...new Set(escorts.map((one) => nameOf(one.account)))],
      ...(took && { took }),
    };
    const battle = { attName: me, defName: foe, att: party, def: guards, timeline, loot, attDead, defDead, cv };
    const report = war.report(account, { ...brief, side: 'att', foe }, battle);
    for (const other of new Set([caravan.sender, caravan.receiver, ...escorts.map((one) => one.account)]))
      if (play.accounts.byId(other)) war.report(other, { ...brief, side: 'def', foe: me }, battle);
    const lock = Date.now() + DEAD_LOCK_MS;
    if (fallen.length) war.lock(account, lock);
    play.order(account, 1, '_raidRep', {
      ...{ trip: TRIP_FROM + id, fallen, lock, won, foe, bounced: false, sleep: false },
      ...{ report, gold: loot.gold, moves: [] },
    });
    turn(squad, fallen, { won, loot });

    let from = guards.length - escorts.reduce((n, one) => n + one.party.length, 0);
    for (const one of escorts) {
      const lost = fallenOf(one.party, hp[1].slice(from, from + one.party.length));
      from += one.party.length;
      if (!lost.length) continue;
      play.order(one.account, 1, '_helpRep', { trip: TRIP_FROM + one.id, fallen: lost, foe, attacker: me });
      const left = one.party.filter(({ heroId }) => heroId === undefined || !lost.includes(heroId));
      if (left.length) keep({ ...one, party: left }, caravan.arrive);
      else remove.run(one.id);
      war.tellLord(one.account);
    }
  }

  function meet(squad: StoredSquad): void {
    const caravan = caravans.find(squad.caravan);
    if (squad.mode === 'escort') {
      if (caravan && squad.state === 'out') keep({ ...squad, state: 'station' }, caravan.arrive);
      else turn(squad, []);
      war.tellLord(squad.account);
      return;
    }
    const open = caravan && !caravan.robbed && !isAllied(squad.account, caravan);
    if (open && !war.shielded(caravan.sender) && !war.shielded(caravan.receiver)) fight(squad, caravan);
    else miss(squad, caravan);
  }

  function comeHome({ id, account, loot = NO_LOOT, foe }: StoredSquad): void {
    play.order(account, 1, '_raidBack', { trip: TRIP_FROM + id, loot, fame: 0, foe, boss: false });
    remove.run(id);
    war.tellLord(account);
  }

  async function advance(squad: StoredSquad): Promise<void> {
    // The server stopped before it knew who had left.
    if (!squad.party.length) await gather(squad);
    else play.together(() => (squad.state === 'back' ? comeHome(squad) : meet(squad)));
  }

  const clock = every(TICK_MS, 'The squads', () => {
    for (const squad of read(due.all(Date.now()))) {
      if (busy.has(squad.id)) continue;
      alone(squad, () => advance(squad)).catch((error) => complain(`The squad ${squad.id}`, error));
    }
  });

  return {
    sendCaravanSquad,
    escorts(caravan) {
      const count = (state: Squad['state']): number =>
        guardsOf(caravan).reduce((n, one) => n + (one.state === state ? one.party.length : 0), 0);
      return { here: count('station'), coming: count('out') };
    },
    close: () => clearInterval(clock),
  };
}
