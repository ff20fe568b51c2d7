import { MOON_CHESTS, MOON_UPDATE_MS, moonPhase, moonWindow } from '../../../src/core/tables/moon';
import { MOON_GEM_PLACES, MOON_GEMS } from '../../../src/game/online/gems';
import type { Operation, Operations } from '../../http';
import type { Chat } from '../chat';
import type { Gems } from '../gems/gems';
import type { Play } from '../play';
import type { Ties } from '../social/ties';
import { faceOf } from '../towns';
import { type Boards, standing } from './boards';

/** Who has slain most creatures under the Crimson Moon. */

const BOARD = 'moon';
/** Moons are counted from the first one of the first season. */
const FIRST = Math.ceil(moonPhase(Date.UTC(2026, 0, 1)) / 2);
/** Gifts of the server's own are numbered downwards from here, out of the way of all others. */
const GIFT_FROM = -1000;

interface MoonTable extends Operations<'moonBoard'> {
  /** Keeps the table: writes down the kills every ten minutes, and pays when a moon has set. */
  count(): void;
}

interface MoonNeeds {
  readonly boards: Boards;
  readonly gems: Gems;
  readonly ties: Ties;
  readonly say: Chat['say'];
}

export function openMoonBoard(play: Play, { boards, gems, ties, say }: MoonNeeds): MoonTable {
  let at = 0;
  const prize = play.owed<{ moon: number; place: number }>('moon', (account, { moon, place }) => {
    gems.earn(account, 'moon', place === 1 ? MOON_GEMS[1] : MOON_GEMS.top50, `moon:${moon}`);
    const chest = MOON_CHESTS[place - 1];
    if (!chest) return;
    const words = { tr: '', en: '', from: '', why: 'moon', place };
    play.order(account, 0, '_gift', { id: GIFT_FROM - moon, reward: { chest }, ...words });
  });

  function pay(moon: number): void {
    const best = boards.table(BOARD, moon).slice(0, MOON_GEM_PLACES);
    for (const [i, { id }] of best.entries()) prize(id, { moon, place: i + 1 });
    const names = best.slice(0, MOON_CHESTS.length).map(({ name }) => name);
    if (names.length) say(0, 'evz.sys.win', { names: names.join(', ') });
  }

  function count(): void {
    const now = Date.now();
    if (Math.floor(now / MOON_UPDATE_MS) === Math.floor(at / MOON_UPDATE_MS)) return;
    at = now;
    const moon = Math.floor(moonPhase(now) / 2);
    const { open, to } = moonWindow(now);
    play.together(() => {
      if (!boards.isClosed(BOARD, moon)) {
        for (const { id, moon: own } of play.towns.cards()) {
          if (own.n === moon) boards.highest(BOARD, moon, id, own.kills);
        }
      }
      // The last kills still come in with the saves after the moonset.
      const over = !open && now >= to + MOON_UPDATE_MS;
      for (const ended of boards.close(BOARD, over ? moon + 1 : moon)) pay(ended);
    });
  }

  const moonBoard: Operation<'moonBoard'> = (who) => {
    if (!who) return { err: 'auth' };
    count();
    const now = Date.now();
    const { open, to } = moonWindow(now);
    const moon = Math.floor(moonPhase(now) / 2);
    const next = open ? (Math.floor(at / MOON_UPDATE_MS) + 1) * MOON_UPDATE_MS : 0;
    const { top, ...rest } = standing(boards.table(BOARD, moon), who.id);
    const seen = top.map((entry) => {
      const { id } = entry;
      return { ...entry, tag: ties.tag(id), face: faceOf(play.towns.card(id), id) };
    });
    return { open, n: 2 * (moon - FIRST), at, end: to, next, top: seen, ...rest };
  };
  return { count, moonBoard };
}
