/*
 * Opens the league on a database in a temporary folder, with stubs that note down what each lord
 * is paid. It ticks just before a season's end and then twice at it, and checks who is paid, with
 * which titles and how much honour.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { PvpResult } from '../../../src/game/orders/args';
import { closeDatabase, openDatabase } from '../../database';
import type { PvpDesk } from './desk';
import { openLeague, seasonEnd } from './league';

test('whoever ends the week in the diamond league or above it makes champions of the heroes who fought last', () => {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-league-'));
  const db = openDatabase(folder);
  const week = { team: '[4,7]', w: 3, l: 1 };
  const all = [
    { ...week, account: 1, rating: 1449 },
    { ...week, account: 2, rating: 1450 },
    { ...week, account: 3, rating: 1700 },
    // He hasn't fought.
    { ...week, account: 4, rating: 1700, w: 0, l: 0 },
  ];
  // Filled by the `order` stub, in the order in which lords are paid.
  const paid: [account: number, titles: PvpResult['ttl'], honour: number][] = [];
  const honours = new Map<number, number>();
  const quiet = (): void => {};
  const desk = {
    db,
    say: quiet,
    changed: quiet,
    lords: { all: () => all, change: quiet, honour: (id: number, _: string, n: number) => void honours.set(id, n) },
    play: {
      towns: { card: () => ({ realm: 1 }) },
      playing: () => [],
      together: (work: () => void) => work(),
      // Hands back the giving function itself, so paying a lord leads straight to `order`.
      owed: (_: string, give: unknown) => give,
      order: (id: number, _w: number, _name: string, { result }: { result: PvpResult }) =>
        void paid.push([id, result.ttl, result.honor ?? 0]),
    },
  };
  const league = openLeague(desk as unknown as PvpDesk);
  league.tick(seasonEnd(9) - 1);
  expect(paid).toEqual([]);
  league.tick(seasonEnd(9));
  // A second tick at the same moment must pay nobody again.
  league.tick(seasonEnd(9));
  const champion = [
    [4, 4],
    [7, 4],
  ];
  // The highest rating comes first. 1450 is just enough for titles, 1449 is paid without any, and
  // lord 4 gets nothing for a week without fights.
  expect(paid.map(([id, titles]) => [id, titles])).toEqual([
    [3, champion],
    [2, champion],
    [1, []],
  ]);
  // The honour told in each result must equal what was booked for the lord, in the same order.
  expect(paid.map(([id, , honour]) => [id, honour])).toEqual([...honours]);
  // Closed first, since some systems refuse to remove files that are open.
  closeDatabase(db);
  rmSync(folder, { recursive: true });
});
