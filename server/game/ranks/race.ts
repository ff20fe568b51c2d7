import {
  RACE_CHEST_POINTS,
  RACE_CHEST_REWARDS,
  RACE_KINDS,
  type RaceKindId,
  type RaceSlot,
  raceKinds,
  raceSlot,
  SLOTS_A_DAY,
  slotOf,
} from '../../../src/game/online/race';
import type { RaceBoard, RaceRecord } from '../../../src/net/records/race';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { allowed } from '../attempts';
import { every } from '../faults';
import { type Link, type Message, send } from '../links';
import type { Play } from '../play';
import { pushesOf } from '../pushes';
import { faceOf, type Played } from '../towns';
import { type Entry, standing } from './boards';
import {
  DAY_BOARD,
  lordsTable,
  MONDAY,
  payEnds,
  type RaceDesk,
  SLOT_BOARD,
  WEEK_BOARD,
  WEEK_DAYS,
  weekOf,
} from './racetables';

/** Who has done most for the theme of the hour. */

const SCHEMA = `
  /* A lord in one slot: his points by kind, and the chests he has opened. */
  CREATE TABLE IF NOT EXISTS race (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL,
    got INTEGER NOT NULL,
    kinds TEXT NOT NULL,
    PRIMARY KEY (account, n)
  ) WITHOUT ROWID;
  /* Points stay with the alliance that they were made for. */
  CREATE TABLE IF NOT EXISTS race_allies (
    day INTEGER NOT NULL,
    ally INTEGER NOT NULL,
    pts INTEGER NOT NULL,
    PRIMARY KEY (day, ally)
  ) WITHOUT ROWID;
`;
const QUESTIONS = { most: 60, within: 30_000 } as const;
const TICK_MS = 1000;
/** What a lord can have done himself in a minute; more comes from a city that was tampered with. */
const PER_MINUTE = { boss: 2, mission: 1, kill: 60, moon: 60, bazaar: 1.5 } as const;

export interface Race {
  tell(link: Link): void;
  /** Answers a question for a table. */
  hear(link: Link, message: Message): void;
  /** Counts a deed if its kind scores now: times, levels, minutes of income or points, as its rule says. */
  score(account: number, kind: RaceKindId, amount?: number): void;
  /** Pays for the slots, days and weeks that are over. */
  count(): void;
  close(): void;
}

interface RaceRow {
  readonly got: number;
  readonly kinds: string;
}

/** What a city has done between two saves, while its lord played it. */
function deedsOf({ before, now, seconds }: Played): readonly (readonly [RaceKindId, number])[] {
  // A card from before deeds were counted.
  if (!before.deeds.built) return [];
  const rise = (deed: keyof typeof now.deeds): number => now.deeds[deed] - before.deeds[deed];
  const most = (kind: keyof typeof PER_MINUTE, amount: number): number =>
    Math.min(amount, PER_MINUTE[kind] * Math.max(1, seconds / 60));
  return [
    ['bld', rise('built')],
    ['lv', rise('levels')],
    ['rune', rise('runes')],
    ['gear', rise('gear')],
    ['mission', most('mission', rise('missions'))],
    ['bazaar', most('bazaar', rise('bazaar') / Math.max(1, now.income))],
    ['kill', most('kill', rise('kills'))],
    ['moon', most('moon', now.moon.n === before.moon.n ? now.moon.kills - before.moon.kills : 0)],
    ['boss', most('boss', rise('bosses'))],
    ['lair', rise('lairs')],
  ];
}

const pointsOf = (kinds: Readonly<Record<string, number>>): number =>
  Math.floor(Object.values(kinds).reduce((sum, n) => sum + n, 0) + 1e-6);
const scoreIn = (table: readonly Entry[], account: number): number =>
  table.find(({ id }) => id === account)?.score ?? 0;

export function openRace(db: Database, play: Play, desk: RaceDesk): Race {
  const { world, boards, gifts, ties } = desk;
  db.exec(SCHEMA);
  const { change, one, all } = statements(db);
  const find = one<RaceRow>('SELECT got, kinds FROM race WHERE account = ? AND n = ?');
  const put = change('INSERT OR REPLACE INTO race (account, n, got, kinds) VALUES (?, ?, ?, ?)');
  const forAlly = change(
    'INSERT INTO race_allies (day, ally, pts) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET pts = pts + excluded.pts',
  );
  const allyScores = all<{ id: number; score: number }>(
    'SELECT ally AS id, pts AS score FROM race_allies WHERE day = ? ORDER BY pts DESC, ally',
  );
  const forget = change('DELETE FROM race WHERE n < ?');

  const rowOf = (account: number, n: number): { got: number; kinds: Record<string, number> } => {
    const row = find(account, n);
    return row ? { got: row.got, kinds: JSON.parse(row.kinds) as Record<string, number> } : { got: 0, kinds: {} };
  };

  let title: { readonly week: number; readonly best: Entry | undefined } = { week: -1, best: undefined };
  /** The best of the last week wears the title in this one. */
  function champion({ day }: RaceSlot): { id: number; name: string; until: number } | undefined {
    const week = weekOf(day);
    // The last week's table doesn't change any more.
    if (title.week !== week) title = { week, best: boards.table(WEEK_BOARD, week - 1)[0] };
    const { best } = title;
    return (
      best && {
        id: best.id,
        name: best.name,
        until: slotOf((week * WEEK_DAYS - MONDAY + WEEK_DAYS) * SLOTS_A_DAY).start,
      }
    );
  }

  function recordOf(account: number): RaceRecord {
    const slot = raceSlot(Date.now());
    const { got, kinds } = rowOf(account, slot.n);
    const ally = ties.ally(account);
    const champ = champion(slot);
    return {
      ...{ n: slot.n, pts: pointsOf(kinds), got, kinds },
      day: scoreIn(boards.table(DAY_BOARD, slot.day), account),
      ...(ally && { ally: allyScores(slot.day).find(({ id }) => id === ally)?.score ?? 0 }),
      ...(champ && { champ: { name: champ.name, until: champ.until } }),
      cfg: {},
    };
  }
  const tell = (link: Link): void => send(link, { t: 'raceMe', m: recordOf(link.account.id) });
  const changed = pushesOf('The race', (account) => play.tell(account, { t: 'raceMe', m: recordOf(account) }));

  // Points

  const score: Race['score'] = (account, kind, amount = 1) => {
    const slot = raceSlot(Date.now());
    if (!(amount > 0) || !raceKinds(slot.theme).includes(kind)) return;
    const { points, cap } = RACE_KINDS[kind];
    const { got, kinds } = rowOf(account, slot.n);
    const before = pointsOf(kinds);
    kinds[kind] = Math.min(cap, Math.round(((kinds[kind] ?? 0) + amount * points) * 10) / 10);
    const now = pointsOf(kinds);
    play.together(() => {
      let chests = got;
      for (const [i, at] of RACE_CHEST_POINTS.entries()) {
        if (now < at || chests & (1 << i)) continue;
        chests |= 1 << i;
        gifts.give(account, `race:${slot.n}:${i}`, RACE_CHEST_REWARDS[i] ?? {});
      }
      put(account, slot.n, chests, JSON.stringify(kinds));
      const more = now - before;
      if (more <= 0) return;
      boards.add(SLOT_BOARD, slot.n, account, more);
      boards.add(DAY_BOARD, slot.day, account, more);
      boards.add(WEEK_BOARD, weekOf(slot.day), account, more);
      const ally = ties.ally(account);
      if (ally) forAlly(slot.day, ally, more);
    });
    changed(account);
  };

  play.towns.onKept.push((played) => {
    for (const [kind, amount] of deedsOf(played)) score(played.now.id, kind, amount);
  });

  let last = -1;
  function count(): void {
    const slot = raceSlot(Date.now());
    if (slot.n === last) return;
    last = slot.n;
    play.together(() => {
      payEnds(desk, slot);
      forget(slot.n - SLOTS_A_DAY);
    });
    changed(...play.lords().map(({ account }) => account.id));
  }
  const clock = every(TICK_MS, 'The race', count);

  const faceFor = (id: number): string => faceOf(play.towns.card(id), id);

  function hear(link: Link, { sc, reg }: Message): void {
    const me = link.account.id;
    if (!allowed(`race ${me}`, QUESTIONS)) return;
    const mine = reg === 'me';
    if (sc === 'ally') {
      const table = allyScores(raceSlot(Date.now()).day).map(({ id, score: pts }) => ({
        ...{ id, score: pts, face: faceFor(ties.leader(id)) },
        ...ties.called(id),
      }));
      send(link, { t: 'race', r: { sc, reg: -1, ...standing(table, ties.ally(me)) } });
    } else if (sc === 'slot' || sc === 'day') {
      const table = standing(lordsTable(desk, me, sc, mine), me);
      const top = table.top.map(({ id, name, score: pts }) => {
        const tag = id > 0 ? ties.tag(id) : '';
        return { id, name, ...(tag && { tag }), face: faceFor(id), score: pts };
      });
      const r: RaceBoard = { sc, reg: mine ? 'me' : -1, ...table, top };
      send(link, { t: 'race', r });
    }
  }

  world.marks.push(({ id }) => (champion(raceSlot(Date.now()))?.id === id ? { rc: true } : {}));
  return { tell, hear, score, count, close: () => clearInterval(clock) };
}
