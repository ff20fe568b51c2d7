import type { Fighter } from '../../../src/core/types/battle';
import type { Database } from '../../database';
import { statements } from '../../statements';
import type { Play } from '../play';
import type { War } from '../war/war';
import type { Caravans } from './caravans';
import type { Caravan } from './caravanstore';
import type { Ties } from './ties';

/** Parties at a caravan's road as the server keeps them, and what all that they do works with. */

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
export const TRIP_FROM = 1_000_000_000;
export const NO_LOOT = { gold: 0, goods: {}, mats: {} };

export interface Squad {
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
  /** When its lord gave the order; an older one doesn't say. */
  readonly ordered?: number;
  readonly arrive: number;
  readonly back?: number;
  /** The caravan that it guards ends its road at the gate of its own city. */
  readonly toGate?: true;
  readonly won?: boolean;
  readonly loot?: typeof NO_LOOT;
}
export interface StoredSquad extends Squad {
  readonly id: number;
  readonly account: number;
  readonly caravan: number;
  /** When the next thing happens to it. */
  readonly due: number;
}

interface SquadBook {
  add(account: number, caravan: number, squad: Squad): StoredSquad;
  /** `due`: when the next thing happens to it now. */
  keep(squad: StoredSquad, due: number): void;
  remove(id: number): void;
  ofLord(account: number): StoredSquad[];
  /** Those who guard a caravan, or are on their way to it. */
  guardsOf(caravan: number): StoredSquad[];
  /** All who are on their way to rob one; their city may still refuse to send the others. */
  robbers(): StoredSquad[];
  /** Also those of whom the server hasn't heard yet who has left. */
  due(now: number): StoredSquad[];
}

export interface SquadDesk {
  readonly play: Play;
  readonly war: War;
  readonly caravans: Caravans;
  readonly ties: Ties;
  readonly squads: SquadBook;
}

export function openSquadBook(db: Database): SquadBook {
  db.exec(SCHEMA);
  const { change, insert, all } = statements(db);
  const add = insert('INSERT INTO squads (account, caravan, due, squad) VALUES (?, ?, ?, ?)');
  const keep = change('UPDATE squads SET due = ?, squad = ? WHERE id = ?');

  type Row = { id: number; account: number; caravan: number; due: number; squad: string };
  const select = (where: string) => {
    const rows = all<Row>(`SELECT * FROM squads WHERE ${where} ORDER BY id`);
    return (value: number): StoredSquad[] =>
      rows(value).map(({ squad, ...row }) => ({ ...(JSON.parse(squad) as Squad), ...row }));
  };
  const ofCaravan = select('caravan = ?');
  const everybody = select('id > ?');

  return {
    add(account, caravan, squad) {
      const id = add(account, caravan, squad.arrive, JSON.stringify(squad));
      return { ...squad, id, account, caravan, due: squad.arrive };
    },
    keep: ({ id, account: _account, caravan: _caravan, due: _due, ...squad }, due) =>
      keep(due, JSON.stringify(squad), id),
    remove: change('DELETE FROM squads WHERE id = ?'),
    ofLord: select('account = ?'),
    guardsOf: (caravan) => ofCaravan(caravan).filter(({ mode, state }) => mode === 'escort' && state !== 'back'),
    robbers: () =>
      everybody(0).filter(({ mode, state, party }) => mode === 'attack' && state === 'out' && party.length > 0),
    due: select("due <= ? OR json_array_length(squad, '$.party') = 0"),
  };
}

export const nameOf = ({ play }: SquadDesk, id: number): string => play.accounts.byId(id)?.name ?? '?';

/** The caravan comes from an ally, or goes to one. */
export function isAllied({ ties }: SquadDesk, me: number, { sender, receiver }: Caravan): boolean {
  const ally = ties.ally(me);
  return ally !== 0 && (ties.ally(sender) === ally || ties.ally(receiver) === ally);
}
