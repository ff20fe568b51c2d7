import { setTimeout as rest } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { dayKey, dayTime } from '../../../src/core/calendar';
import { DAY_MS, HOUR_S } from '../../../src/core/spans';
import { raceSlot, SLOTS_A_DAY, slotOf, themeSlot } from '../../../src/game/online/race';
import { server } from '../../../src/net/address';
import { connect } from '../../../src/net/session';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import type { Neighbour } from '../towns';
import { regionOf } from './boards';
import { openRaceStore } from './racestore';
import { lordsTable, MONDAY, payEnds, type RaceDesk, SLOT_BOARD, WEEK_BOARD, WEEK_DAYS, weekOf } from './racetables';

/** Somewhere on the land. */
const SITE = { x: 340, y: 541 };

useSockets();
const game = new RealGame();
beforeAll(() => game.open());
afterAll(() => game.close());

test('a night in the background is no play, neither in the race nor for the alliance', async () => {
  server.base = game.url;
  const lord = { mode: 'register', name: 'Ada', pass: 'stronghold', age: 1 };
  const { token } = await game.ask('passwordSignIn', lord);
  const { net } = await connect(String(token));
  await net.flush();
  net.close();
  const id = 1;
  game.db.exec("INSERT INTO alliances (tag, name, fold, made) VALUES ('WLF', 'Wolves', 'wolves', 0)");
  game.db.exec("INSERT INTO members (account, ally, role, joined) VALUES (1, 1, 'leader', 0)");

  const card = game.play.towns.card(id) as Neighbour;
  const before = { ...card, deeds: { ...card.deeds, built: 1 } };
  const more = Object.entries(before.deeds).map(([deed, n]) => [deed, n + 1000]);
  const now = { ...before, deeds: Object.fromEntries(more) };
  const counted = (): unknown[] =>
    ['race', 'ally_quest_parts'].map((table) => game.db.prepare(`SELECT count(*) AS n FROM ${table}`).get());
  const play = (seconds: number, at = Date.now()): void => {
    for (const hear of game.play.towns.onKept) hear({ before, now, seconds, at });
  };
  // In half of the slots nothing of this counts.
  const hunt = themeSlot('hunt', Date.now());
  const clock = vi.spyOn(Date, 'now').mockReturnValue(hunt.start);
  play(8 * HOUR_S);
  expect(counted()).toMatchObject([{ n: 0 }, { n: 0 }]);
  play(30);
  expect(counted()).toMatchObject([{ n: 1 }, { n: 1 }]);

  // A save takes a while to arrive and to be read.
  const points = (): unknown => game.db.prepare('SELECT kinds FROM race WHERE n = ?').get(hunt.n);
  const early = points();
  clock.mockReturnValue(hunt.end + 3000);
  play(30, hunt.end - 500);
  expect(points()).not.toEqual(early);
  const midnight = dayTime(dayKey(hunt.start), 0) + DAY_MS;
  clock.mockReturnValue(midnight + 3000);
  play(30, midnight - 500);
  expect(counted()[1]).toMatchObject({ n: 1 });
  clock.mockRestore();
});

test('all that a great city slays counts, and each of two missions that end at once', async () => {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name: 'Deniz', pass: 'stronghold', age: 1 });
  const { net } = await connect(String(token));
  await net.flush();
  net.close();
  const [card] = game.play.towns.cards().filter(({ name }) => name === 'Deniz');
  if (!card) throw new Error('no city');
  const before = { ...card, deeds: { ...card.deeds, built: 1 } };
  const now = { ...before, deeds: { ...before.deeds, kills: before.deeds.kills + 840, missions: 2 } };
  const clock = vi.spyOn(Date, 'now');
  const scored = (theme: 'hunt' | 'trade', seconds: number): Record<string, number> => {
    const slot = themeSlot(theme, Date.now());
    clock.mockReturnValue(slot.start + 60_000);
    for (const hear of game.play.towns.onKept) hear({ before, now, seconds, at: slot.start + 60_000 });
    const row = game.db.prepare('SELECT kinds FROM race WHERE account = ? AND n = ?').get(card.id, slot.n);
    return JSON.parse((row as { kinds: string }).kinds) as Record<string, number>;
  };
  expect(scored('hunt', 240)).toMatchObject({ kill: 84 });
  expect(scored('trade', 50)).toMatchObject({ mission: 120 });
  clock.mockRestore();
});

test('a lord reads during the week how he stands in the race, and who is after him', async () => {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name: 'Bora', pass: 'stronghold', age: 1 });
  await game.ask('passwordSignIn', { mode: 'register', name: 'Ceren', pass: 'stronghold', age: 1 });
  const week = weekOf(raceSlot(Date.now()).day);
  const score = game.db.prepare(
    'INSERT OR REPLACE INTO scores (board, term, account, score) SELECT ?, ?, id, ? FROM accounts WHERE name = ?',
  );
  for (const [name, points] of [
    ['Ada', 0],
    ['Bora', 700],
    ['Ceren', 650],
  ] as const)
    score.run(WEEK_BOARD, week, points, name);
  // The table is worked out once a second.
  await rest(1000);
  const { net } = await connect(String(token));
  await vi.waitFor(
    () => expect(net.news.last.raceMe?.week).toEqual({ rank: 1, pts: 700, name: 'Ceren', gap: 50 }),
    20_000,
  );

  // The week's last points take a moment to come in: then he reads at once who is the champion.
  const monday = slotOf(((week + 1) * WEEK_DAYS - MONDAY) * SLOTS_A_DAY).start;
  const clock = vi.spyOn(Date, 'now').mockReturnValue(monday + 3000);
  await vi.waitFor(() => expect(net.news.last.raceMe?.week).toBeUndefined(), 20_000);
  clock.mockReturnValue(monday + 13_000);
  await vi.waitFor(() => expect(net.news.last.raceMe?.champ).toMatchObject({ name: 'Bora' }), 20_000);
  clock.mockRestore();
  net.close();
});

test('a server that has rested for weeks still knows who has helped in the feud that it has yet to pay', () => {
  const day = raceSlot(Date.now()).day - 30;
  const part = 'INSERT INTO race_parts (account, ally, day, pts) SELECT id, 1, ?, 50 FROM accounts LIMIT 1';
  game.db.prepare(part).run(day);
  openRaceStore(game.db);
  expect(game.db.prepare('SELECT pts FROM race_parts WHERE day = ?').get(day)).toMatchObject({ pts: 50 });
});

test('of lords with as many points those who stand first in the table get the prizes', () => {
  const lords = [1, 2, 3, 4].map((id) => ({ id, name: `Lord ${id}`, score: 1000, reg: regionOf(SITE) }));
  const paid: number[] = [];
  const desk = {
    boards: { table: () => lords, close: (board: string) => (board === SLOT_BOARD ? [7] : []) },
    gifts: { award: (id: number) => void paid.push(id) },
    world: { site: () => SITE, sites: () => [] },
  } as unknown as RaceDesk;
  payEnds(desk, raceSlot(Date.now()));
  expect(paid).toHaveLength(3);
  expect(
    lordsTable(desk, 1, 'slot', true)
      .map(({ id }) => id)
      .slice(0, 4),
  ).toEqual([...paid, 4]);
});
