import { randomInt } from 'node:crypto';
import type { Fighter } from '../../../src/core/types/battle';
import { LOOTED_MS, type RaidPart } from '../../../src/game/online/war';
import type { OrderArgs } from '../../../src/game/orders/commands';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { asOf, moment } from '../moment';
import { fightersOf, sendersOf } from './aid';
import { type RaidDesk, tellHelpers, tellHisAlliance } from './raidend';
import { battleIn } from './raids';
import type { StoredTrip } from './trips';

/** Those who are no lords come for a city, too: bosses of the map, and the Realm Lords. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS strikes (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL,
    battle TEXT NOT NULL
  );
`;

interface Attack {
  readonly foe: string;
  readonly part: RaidPart;
  readonly attackers: readonly Fighter[];
  readonly kind: string;
  /** Above 0 the part of the usual loot that it takes. */
  readonly bossShare?: number;
  readonly capMinutes?: number;
  readonly route?: OrderArgs<'_raidHit'>['route'];
  /** By its key the lord may have chosen moves for it. */
  readonly raid?: string;
  /** A boss of the map, of whom the whole world hears. */
  readonly boss?: number;
  /** What the report tells besides. */
  readonly brief: object;
}

/** All that it takes to bring one to its end. */
interface Battle extends Pick<Attack, 'boss' | 'brief'> {
  readonly order: OrderArgs<'_raidHit'>;
  /** When he struck; an older one doesn't say. */
  readonly at?: number;
  /** Those who stand by the city. */
  readonly guests: readonly StoredTrip[];
}
interface StoredBattle extends Battle {
  readonly id: number;
  readonly account: number;
  /** Number of the order with which the city was told of it. */
  readonly n: number;
}

interface StrikeDesk extends RaidDesk {
  add(account: number, n: number, battle: string): number;
  /** False when it was over before. */
  end(id: number): boolean;
  open(): StoredBattle[];
}

/**
 * Somebody comes for a lord's city, where nobody else fights; whatever he leaves behind is told and paid when the city has
 * fought.
 */
export type Strike = (account: number, attack: Attack) => void;

function openStore(db: Database): Pick<StrikeDesk, 'add' | 'end' | 'open'> {
  db.exec(SCHEMA);
  const { change, insert, all } = statements(db);
  const open = all<Omit<StoredBattle, keyof Battle> & { battle: string }>('SELECT * FROM strikes');
  return {
    add: insert('INSERT INTO strikes (account, n, battle) VALUES (?, ?, ?)'),
    end: change('DELETE FROM strikes WHERE id = ?'),
    open: () => open().map(({ battle, ...row }) => ({ ...row, ...(JSON.parse(battle) as Battle) })),
  };
}

async function settle(desk: StrikeDesk, { id, account: to, n, order, boss, brief, guests }: StoredBattle) {
  const { play, lords, reports, allied, nameOf, told, end } = desk;
  const { foe } = order;
  const battle = await battleIn(desk, to, order, n);
  play.together(() => {
    if (!end(id) || !battle) return;
    const { fee, ...fought } = battle;
    const { won, deadDef, loot, deadAtt } = fought;
    const stood = sendersOf(desk, guests);
    const counts = { side: 'def', hit: n, foe, won, gold: loot.gold, deadAtt: deadAtt.length, deadDef: deadDef.length };
    const names = { attName: foe, defName: nameOf(to), defDead: deadDef };
    const more = { ...fought, ...names, ...(stood.length > 0 && { stood }) };
    reports.add(to, { ...counts, ...brief, fee }, more);
    tellHelpers(desk, guests, battle, { foe: nameOf(to), attacker: foe, boss, more });
    // Whoever has plundered him, he is left in peace for a while.
    if (won) lords.protect(to, moment() + LOOTED_MS, 'raided');
    if (boss === undefined) {
      tellHisAlliance(desk, to, foe, won);
      return;
    }
    const news = { wb: boss, def: nameOf(to) };
    if (won) allied.say(0, 'wb.sys.raided', { ...news, gold: loot.gold });
    else allied.say(0, 'wb.sys.held', news);
  });
  told(to);
}

function settleSoon(desk: StrikeDesk, battle: StoredBattle): void {
  const { account, order, at = Date.now() } = battle;
  const work = (): Promise<void> => desk.battles(account, () => settle(desk, battle));
  void asOf(at, () => desk.play.insist(`${order.foe} before ${account}`, work));
}

export function openStrikes(raids: RaidDesk): Strike {
  const desk: StrikeDesk = { ...raids, ...openStore(raids.db) };
  const { play, lords, allied, aid, add } = desk;
  // What was under way when the server stopped.
  for (const battle of desk.open()) settleSoon(desk, battle);
  return (account, { foe, part, attackers, kind, bossShare = 0, capMinutes = 0, route, raid = '', ...about }) => {
    const guests = aid.guests(account);
    const helpers = fightersOf(guests);
    const order = {
      foe,
      part,
      attackers,
      seed: randomInt(2 ** 31),
      kind,
      helpers,
      bonus: allied.perks(account).defence,
      bossShare,
      capMinutes,
      route: route ?? lords.get(account).def,
      defMoves: lords.movesAgainst(account, raid),
      ...(guests.length > 0 && { stood: sendersOf(raids, guests) }),
    };
    const battle = play.together((): StoredBattle => {
      const n = play.order(account, 0, '_raidHit', order);
      const all: Battle = { ...about, order, at: Date.now(), guests };
      return { id: add(account, n, JSON.stringify(all)), account, n, ...all };
    });
    settleSoon(desk, battle);
  };
}
