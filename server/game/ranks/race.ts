import {
  RACE_CHEST_POINTS,
  RACE_CHEST_REWARDS,
  RACE_KINDS,
  type RaceKindId,
  raceKinds,
  raceSlot,
  SLOTS_A_DAY,
  slotOf,
} from '../../../src/game/online/race';
import type { RaceBoard, RaceRecord } from '../../../src/net/records/race';
import type { Database } from '../../database';
import { allowed } from '../attempts';
import { every } from '../faults';
import { type Link, type Message, send } from '../links';
import { moment } from '../moment';
import type { Play } from '../play';
import { shared } from '../shared';
import { faceOf, hasPlayed, minuteOf, PER_MINUTE, type Played } from '../towns';
import { type Entry, standing } from './boards';
import { openRaceStore, type RaceStore } from './racestore';
import {
  DAY_BOARD,
  LATE_MS,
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

const QUESTIONS = { most: 60, within: 30_000 } as const;
const TICK_MS = 1000;
/** A hundred heroes slay so many. */
const MOST = { ...PER_MINUTE, kill: 1000, moon: 1000, bazaar: PER_MINUTE.tax } as const;

export interface Race {
  /** Answers a question for a table. */
  hear(link: Link, message: Message): void;
  /** Counts a deed if its kind scores now: times, levels, minutes of income or points, as its rule says. */
  score(account: number, kind: RaceKindId, amount?: number): void;
  /** Pays for the slots, days and weeks that are over. */
  count(): void;
  close(): void;
}

/** What a city has done between two saves, while its lord played it; `tops` is the most that each had built before. */
function deedsOf(played: Played, tops: Map<number, number>): readonly (readonly [RaceKindId, number])[] {
  const { before, now, seconds } = played;
  // A card from before deeds were counted.
  if (!before.deeds.built) return [];
  // What was torn down and stands again is nothing new.
  const top = Math.max(before.deeds.built, tops.get(now.id) ?? 0);
  tops.set(now.id, Math.max(top, now.deeds.built));
  if (!hasPlayed(played)) return [];
  const rise = (deed: keyof typeof now.deeds): number => now.deeds[deed] - before.deeds[deed];
  const most = (kind: keyof typeof MOST, amount: number): number =>
    Math.min(amount, MOST[kind] * Math.max(1, seconds / 60));
  return [
    ['bld', now.deeds.built - top],
    ['lv', rise('levels')],
    ['rune', rise('runes')],
    ['gear', rise('gear')],
    ['mission', most('mission', rise('missions'))],
    ['bazaar', most('bazaar', rise('bazaar') / minuteOf(now))],
    ['kill', most('kill', rise('kills'))],
    ['moon', most('moon', now.moon.n === before.moon.n ? now.moon.kills - before.moon.kills : 0)],
    ['boss', most('boss', rise('bosses'))],
    ['lair', rise('lairs')],
  ];
}

const pointsOf = (kinds: Readonly<Record<string, number>>): number =>
  Math.floor(Object.values(kinds).reduce((sum, n) => sum + n, 0) + 1e-6);

interface Champion {
  readonly id: number;
  readonly name: string;
  readonly until: number;
}

interface RaceRoom extends RaceDesk {
  readonly play: Play;
  readonly store: RaceStore;
  /** Who wears the title this week. */
  champion(): Champion | undefined;
  /** All who have scored this week, the best first. */
  week(): readonly Entry[];
}

/** The best of the last week who is still in the game wears the title in this one. */
function championOf({ boards }: RaceDesk, { accounts }: Play): RaceRoom['champion'] {
  const bestOf = (week: number) => ({ week, best: boards.table(WEEK_BOARD, week - 1)[0] });
  let title: ReturnType<typeof bestOf> = { week: -1, best: undefined };
  return () => {
    // Once it is settled, the last week's table only changes when somebody leaves the game.
    const week = weekOf(raceSlot(Date.now() - LATE_MS).day);
    if (title.week !== week || (title.best && !accounts.byId(title.best.id))) title = bestOf(week);
    const { best } = title;
    const until = slotOf((week * WEEK_DAYS - MONDAY + WEEK_DAYS) * SLOTS_A_DAY).start;
    return best && { id: best.id, name: best.name, until };
  };
}

/** Who is after the first, or whom the others are after; for those without a place, who leads. */
function weekStand(table: readonly Entry[], account: number): RaceRecord['week'] {
  const at = table.findIndex(({ id }) => id === account);
  const me = table[at];
  const [best] = table;
  if (!me) return best && { rank: 0, pts: 0, name: best.name, gap: best.score };
  const rival = table[at === 0 ? 1 : at - 1];
  const near = rival && { name: rival.name, gap: Math.abs(rival.score - me.score) };
  return { rank: at + 1, pts: me.score, ...near };
}

function recordOf({ boards, ties, store, champion, week: weekTable }: RaceRoom, account: number): RaceRecord {
  const { n, day } = raceSlot(Date.now());
  const { got, kinds } = store.row(account, n);
  const ally = ties.ally(account);
  const champ = champion();
  const week = weekStand(weekTable(), account);
  return {
    n,
    pts: pointsOf(kinds),
    got,
    kinds,
    day: boards.score(DAY_BOARD, day, account),
    ...(ally && { ally: store.allies(day).find(({ id }) => id === ally)?.score ?? 0 }),
    ...(week && { week }),
    ...(champ && { champ: { name: champ.name, until: champ.until } }),
    cfg: {},
  };
}

/** Counts a deed in the slot in which it was done; false when its kind doesn't score there. */
function score(room: RaceRoom, account: number, kind: RaceKindId, amount: number, at: number): boolean {
  const { play, boards, gifts, ties, store } = room;
  const slot = raceSlot(Math.max(at, moment() - LATE_MS));
  if (!(amount > 0) || !raceKinds(slot.theme).includes(kind)) return false;
  const { points, cap } = RACE_KINDS[kind];
  const before = store.row(account, slot.n);
  const sum = Math.min(cap, Math.round(((before.kinds[kind] ?? 0) + amount * points) * 10) / 10);
  const kinds = { ...before.kinds, [kind]: sum };
  const now = pointsOf(kinds);
  play.together(() => {
    let { got } = before;
    for (const [i, at] of RACE_CHEST_POINTS.entries()) {
      if (now < at || got & (1 << i)) continue;
      got |= 1 << i;
      gifts.give(account, `race:${slot.n}:${i}`, RACE_CHEST_REWARDS[i] ?? {});
    }
    store.put(account, slot.n, { got, kinds });
    const more = now - pointsOf(before.kinds);
    if (more <= 0) return;
    boards.add(SLOT_BOARD, slot.n, account, more);
    boards.add(DAY_BOARD, slot.day, account, more);
    boards.add(WEEK_BOARD, weekOf(slot.day), account, more);
    const ally = ties.ally(account);
    if (ally) store.addForAlly(slot.day, ally, account, more);
  });
  return true;
}

/** Answers a question for a table. */
function hear(room: RaceRoom, link: Link, { sc, reg }: Message): void {
  const { play, ties, store } = room;
  const faceFor = (id: number): string => faceOf(play.towns.card(id), id);
  const me = link.account.id;
  if (!allowed(`race ${me}`, QUESTIONS)) return;
  const mine = reg === 'me';
  if (sc === 'ally') {
    const table = store.allies(raceSlot(Date.now()).day).map(({ id, score: pts }) => ({
      id,
      score: pts,
      face: faceFor(ties.leader(id)),
      ...ties.called(id),
    }));
    send(link, { t: 'race', r: { sc, reg: -1, ...standing(table, ties.ally(me)) } });
  } else if (sc === 'slot' || sc === 'day') {
    const table = standing(lordsTable(room, me, sc, mine), me);
    const top = table.top.map(({ id, name, score: pts }) => {
      const tag = id > 0 ? ties.tag(id) : '';
      return { id, name, ...(tag && { tag }), face: faceFor(id), score: pts };
    });
    const r: RaceBoard = { sc, reg: mine ? 'me' : -1, ...table, top };
    send(link, { t: 'race', r });
  }
}

export function openRace(db: Database, play: Play, desk: RaceDesk): Race {
  const week = shared(TICK_MS, () => desk.boards.table(WEEK_BOARD, weekOf(raceSlot(Date.now()).day)));
  const room: RaceRoom = { ...desk, play, store: openRaceStore(db), champion: championOf(desk, play), week };
  const changed = play.record('The race', (account) => ({ t: 'raceMe', m: recordOf(room, account) }));
  const deed = (account: number, kind: RaceKindId, amount = 1, at = moment()): void => {
    if (score(room, account, kind, amount, at)) changed(account);
  };
  const tops = new Map<number, number>();
  play.towns.onKept.push((played) => {
    for (const [kind, amount] of deedsOf(played, tops)) deed(played.now.id, kind, amount, played.at);
  });
  // Whoever begins anew builds everything for the first time.
  play.towns.onAge.push((_, { id }) => void tops.delete(id));

  let [last, paid] = [-1, -1];
  function turnSlot(): void {
    const now = Date.now();
    const [slot, settled] = [raceSlot(now), raceSlot(now - LATE_MS)];
    if (slot.n !== last) {
      last = slot.n;
      changed(...play.playing());
    }
    if (settled.n === paid) return;
    play.together(() => {
      payEnds(room, settled);
      room.store.forget(settled.n - SLOTS_A_DAY);
    });
    paid = settled.n;
    tops.clear();
    // By now it is settled who is the new champion.
    changed(...play.playing());
  }
  const clock = every(TICK_MS, 'The race', turnSlot);

  const champion = shared(TICK_MS, () => room.champion()?.id);
  desk.world.marks.push(({ id }) => (champion() === id ? { rc: true } : {}));
  return {
    hear: (...question) => hear(room, ...question),
    score: deed,
    count: turnSlot,
    close: () => clearInterval(clock),
  };
}
