import { randomInt } from 'node:crypto';
import { DAY_OFFSET_MS } from '../../../src/core/calendar';
import { MINUTE_MS } from '../../../src/core/spans';
import { FIRST_NAMES } from '../../../src/core/tables/names';
import type { CourtFighter, CourtSetup } from '../../../src/core/types/siege';
import { courtTerrain, SIEGE_DUE } from '../../../src/game/court/court';
import { autoPlan, COURT_PLAN_MODES } from '../../../src/game/court/courtgen';
import type { Database } from '../../database';
import { statements } from '../../statements';
import type { Chat } from '../chat';
import { attempt, complain } from '../faults';
import { missed } from '../moment';
import type { Play } from '../play';
import { REALM_LORDS } from '../realmlords';
import type { Ties } from '../social/ties';
import type { War } from '../war/war';
import type { Bonds } from './bonds';
import type { Sieges } from './sieges';

/** Now and then bandits declare a siege: their lord has a quarter of an hour to put his court in order. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS court_declared (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    foe TEXT NOT NULL,
    due INTEGER NOT NULL
  );
`;
const NOTICE_MS = 15 * MINUTE_MS;
/** The city counts its own time for a siege that is due on top. */
const NOTICE_S = NOTICE_MS / 1000 + SIEGE_DUE;
const REST_MS = 72 * 60 * MINUTE_MS;
/** A lord has sat down before anybody comes. */
const SETTLED_MS = 10 * MINUTE_MS;
const HOURS = { from: 10, to: 23 } as const;
const STONE_FROM = 2;
const STRENGTH = 0.85;

export interface DeclaredSieges {
  /** One is on its way to that lord. */
  awaits(account: number): boolean;
  tick(now: number): void;
}

interface Declared {
  readonly account: number;
  readonly foe: string;
  readonly due: number;
}

interface DeclaredDesk {
  readonly play: Play;
  readonly war: Pick<War, 'shielded'>;
  readonly ties: Ties;
  readonly sieges: Sieges;
  readonly bonds: Pick<Bonds, 'on'>;
  readonly say: Chat['say'];
  open(): Declared[];
  awaits(account: number): boolean;
  add(account: number, foe: string, due: number): void;
  drop(account: number): void;
  /** Since when each lord has been there. */
  readonly since: Map<number, number>;
  /** Lords whose bandits are setting out. */
  readonly leaving: Set<number>;
}

function openStore(db: Database): Pick<DeclaredDesk, 'open' | 'awaits' | 'add' | 'drop'> {
  db.exec(SCHEMA);
  const { any, change, all } = statements(db);
  return {
    open: all<Declared>('SELECT * FROM court_declared'),
    awaits: any('SELECT 1 FROM court_declared WHERE account = ?'),
    add: change('INSERT INTO court_declared (account, foe, due) VALUES (?, ?, ?)'),
    drop: change('DELETE FROM court_declared WHERE account = ?'),
  };
}

// The declaration

function mayBeSieged({ play, war, sieges, since }: DeclaredDesk, account: number, now: number): boolean {
  const hour = new Date(now + DAY_OFFSET_MS).getUTCHours();
  if (hour < HOURS.from || hour >= HOURS.to || now - (since.get(account) ?? now) < SETTLED_MS) return false;
  if ((play.towns.card(account)?.court ?? 0) < STONE_FROM || war.shielded(account) || sieges.spared(account))
    return false;
  return now - sieges.endured(account) >= REST_MS;
}

function declare({ play, ties, say, add }: DeclaredDesk, account: number, now: number): void {
  const foe = REALM_LORDS[randomInt(REALM_LORDS.length)]?.name ?? '?';
  play.together(() => {
    add(account, foe, now + NOTICE_MS);
    play.order(account, 1, '_kkAn', { seconds: NOTICE_S, foe });
  });
  const ally = ties.ally(account);
  const def = play.accounts.byId(account)?.name ?? '?';
  if (ally) say(ally, 'ally.sys.kkSiege', { att: foe, def, min: NOTICE_MS / MINUTE_MS });
}

function callOff({ play, ties, say, drop }: DeclaredDesk, { account, foe }: Declared): void {
  play.together(() => {
    drop(account);
    play.order(account, 1, '_kkAn', { seconds: 0, foe });
  });
  const ally = ties.ally(account);
  if (ally) say(ally, 'ally.sys.kkOff', { att: foe, def: play.accounts.byId(account)?.name ?? '?' });
}

// The siege

/** As good as his own best heroes, but strangers. */
function banditsLike(squad: readonly CourtFighter[]): CourtFighter[] {
  const first = randomInt(FIRST_NAMES.length);
  return squad.map((hero, i) => {
    const name = FIRST_NAMES[(first + i) % FIRST_NAMES.length] ?? '?';
    return { ...hero, name, atk: hero.atk * STRENGTH, hp: hero.hp * STRENGTH };
  });
}

async function strike(desk: DeclaredDesk, one: Declared): Promise<void> {
  const { play, sieges, drop } = desk;
  const { account, foe } = one;
  const court = await play.look(account, { about: 'court', now: Date.now() });
  if (!court?.defence || court.best.length === 0 || court.spared > Date.now() || sieges.besieged(account)) {
    callOff(desk, one);
    return;
  }
  const { defence, eng, ref } = court;
  const att = banditsLike(court.best);
  const su: CourtSetup = {
    ...defence,
    att,
    eng,
    attRef: ref,
    seed: randomInt(2 ** 32),
    bond: desk.bonds.on(account).length,
    grp: [],
    pri: [],
  };
  const mode = COURT_PLAN_MODES[randomInt(COURT_PLAN_MODES.length)] ?? 'flat';
  const { grp, pri, evs } = autoPlan(su, courtTerrain(su.terr), mode);
  // It stays declared until it has begun: a server that stops meanwhile calls it off, or begins anew.
  await sieges.endure(account, foe, { su: { ...su, grp, pri }, evs }, court, () => drop(account));
}

/** A declared siege is called off, begins, or still has time. */
function proceed(desk: DeclaredDesk, one: Declared, now: number): void {
  const { account, due } = one;
  const { leaving } = desk;
  if (leaving.has(account)) return;
  if (desk.war.shielded(account) || missed(due)) callOff(desk, one);
  else if (now >= due) {
    leaving.add(account);
    strike(desk, one)
      .catch((error) => complain(`The siege of ${account}`, error))
      .finally(() => leaving.delete(account));
  }
}

type Neighbours = Pick<DeclaredDesk, 'war' | 'ties' | 'sieges' | 'bonds' | 'say'>;

export function openDeclared(db: Database, play: Play, neighbours: Neighbours): DeclaredSieges {
  const desk: DeclaredDesk = { ...neighbours, ...openStore(db), play, since: new Map(), leaving: new Set() };
  const { open, awaits, since } = desk;
  return {
    awaits,
    tick(now) {
      const waiting = new Set<number>();
      for (const one of open()) {
        waiting.add(one.account);
        attempt(`The declared siege of ${one.account}`, () => proceed(desk, one, now));
      }
      const present = play.playing();
      for (const id of since.keys()) if (!present.has(id)) since.delete(id);
      for (const id of present) {
        if (!since.has(id)) since.set(id, now);
        if (waiting.has(id)) continue;
        attempt(`The bandits before ${id}`, () => {
          if (mayBeSieged(desk, id, now)) declare(desk, id, now);
        });
      }
    },
  };
}
