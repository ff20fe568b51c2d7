import { hillDayWindow } from '../../../src/core/calendar';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { mayEnter } from '../../../src/game/online/entry';
import {
  HILL_DAY_CALL,
  HILL_HELD_MS,
  HILL_SAFE_MS,
  HILLS,
  HILLS_BONUS_MAX,
  hillBonus,
} from '../../../src/game/online/pvp';
import { due } from '../../../src/game/orders/known';
import type { HillState } from '../../../src/net/records/pvp';
import { statements } from '../../statements';
import { moment } from '../moment';
import { realmsOf } from '../towns';
import type { PvpDesk } from './desk';

/** Who holds the Banner Hills, and what their members gain by it. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS hills (
    id INTEGER PRIMARY KEY,
    /* Alliances may end: then the hill is free. */
    ally INTEGER NOT NULL,
    until INTEGER NOT NULL,
    safe INTEGER NOT NULL
  );
`;

type Hill = Pick<HillState, 'id' | 'until' | 'safe'> & { readonly ally: number };

export interface Hills {
  /** 0 for `ally` when only guards stand on it. */
  get(id: number): Hill;
  all(): Hill[];
  take(id: number, ally: number, protect: boolean): void;
  /** Its holder has it for another week. */
  renew(id: number): void;
  /** Frees what is over, but for hills that are `fought` for: nobody who defends his has lost it meanwhile. */
  tick(now: number, fought: (hill: number) => boolean): void;
}

/** Who will defend a hill at that time, as far as anybody knows: whose week is up by then has it no more. 0 for its guards. */
export function holderAt(hills: Pick<Hills, 'get'>, id: number, at: number): number {
  const { ally, until } = hills.get(id);
  return at <= Date.now() || until > at ? ally : 0;
}

interface HillDesk extends PvpDesk {
  /** Hills that were ever taken, also those of alliances that have ended. */
  rows(): Hill[];
  put(id: number, ally: number, until: number, safe: number): void;
  drop(id: number): void;
}

function openStore({ db }: PvpDesk): Pick<HillDesk, 'rows' | 'put' | 'drop'> {
  db.exec(SCHEMA);
  const { change, all } = statements(db);
  return {
    rows: all<Hill>('SELECT * FROM hills'),
    put: change('INSERT OR REPLACE INTO hills (id, ally, until, safe) VALUES (?, ?, ?, ?)'),
    drop: change('DELETE FROM hills WHERE id = ?'),
  };
}

const freeHill = (id: number): Hill => ({ id, ally: 0, until: 0, safe: 0 });

function allHills({ members, rows }: HillDesk): Hill[] {
  const held = rows().filter(({ ally }) => members.alliance(ally));
  return HILLS.map(({ id }) => held.find((hill) => hill.id === id) ?? freeHill(id));
}

function free(desk: HillDesk, now: number, fought: (hill: number) => boolean): void {
  const { play, members, say, changed, rows, drop } = desk;
  for (const { id, ally, until } of rows()) {
    if (members.alliance(ally) && (until > now || fought(id))) continue;
    play.apart(`The hill ${id}`, () => {
      drop(id);
      if (members.alliance(ally)) say(ally, 'pvp.sys.hillFree', { hl: id });
    });
    changed(...play.playing());
  }
}

/** What each member of an alliance gains by its hills. */
function shareOf(desk: HillDesk, ally: number): number {
  if (!ally) return 0;
  const held = allHills(desk).filter((hill) => hill.ally === ally);
  const tiers = held.map(({ id }) => HILLS.find((hill) => hill.id === id)?.tier ?? 1);
  return Math.min(
    HILLS_BONUS_MAX,
    tiers.reduce((sum, tier) => sum + hillBonus(tier), 0),
  );
}

/**
 * Told to the world as it begins, and to each alliance that could fight there as soon as it can declare war for it. A server that was
 * asleep then keeps silent.
 */
function heraldOf({ say, members, play }: HillDesk): (now: number) => void {
  const { from: first, to: last } = HILL_DAY_CALL;
  const hours = { h: first / HOUR_MS, n: (first - last) / HOUR_MS };
  const fights = (ally: number): boolean => {
    const lords = members.list(ally).map(({ id }) => id);
    return mayEnter('field', realmsOf(play.towns, lords));
  };
  let before = Date.now();
  return (now) => {
    const { from, to } = hillDayWindow(now);
    const comes = (at: number): boolean => before < at && now >= at;
    if (comes(from)) say(0, 'pvp.sys.world.hillDay', { n: Math.round((to - from) / MINUTE_MS) });
    if (comes(from - first))
      for (const { id } of members.alliances()) if (fights(id)) say(id, 'pvp.sys.hillEve', hours);
    before = now;
  };
}

export function openHills(pvp: PvpDesk): Hills {
  const desk: HillDesk = { ...pvp, ...openStore(pvp) };
  const tellHillDay = heraldOf(desk);
  const { play, members } = desk;
  play.standing.push(({ id }) => [due(1, '_hills', { share: shareOf(desk, members.of(id)?.ally ?? 0) })]);
  return {
    get: (id) => allHills(desk).find((hill) => hill.id === id) ?? freeHill(id),
    all: () => allHills(desk),
    take(id, ally, protect) {
      const now = moment();
      desk.put(id, ally, now + HILL_HELD_MS, protect ? now + HILL_SAFE_MS : 0);
    },
    renew(id) {
      const { ally, safe } = allHills(desk).find((hill) => hill.id === id) ?? freeHill(id);
      if (ally) desk.put(id, ally, moment() + HILL_HELD_MS, safe);
    },
    tick(now, fought) {
      tellHillDay(now);
      free(desk, now, fought);
    },
  };
}
