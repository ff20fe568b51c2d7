import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { dayKey, dayTime, HUNT_BOSS_FROM } from '../../../src/core/calendar';
import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import { openDatabase } from '../../database';
import type { Neighbour } from '../towns';
import type { Blow } from '../war/ownbosses';
import type { AllyDesk } from './desk';
import { openHunts } from './hunts';
import type { Muster } from './muster';
import type { Points } from './points';

const folder = mkdtempSync(join(tmpdir(), 'hunts-'));
const db = openDatabase(folder);
db.exec('CREATE TABLE alliances (id INTEGER PRIMARY KEY); CREATE TABLE chat_lines (ally, time, sys)');
afterAll(() => {
  db.close();
  rmSync(folder, { recursive: true });
});

/** What each tier of a hunt asks for, by how strong those are who are there. */
function tiers(...strengths: readonly number[]): number[] {
  const lords = strengths.map((times, i) => ({ id: i + 1, host: 3, party: [], dps: 100 * times, body: 1000 }));
  const ally = Number(db.prepare('INSERT INTO alliances DEFAULT VALUES').run().lastInsertRowid);
  const muster = { cards: () => lords as unknown as Neighbour[], strength: () => ({ dps: 0, body: 100 }) };
  const desk = {
    db,
    changed: () => {},
    chat: { say: () => {} },
    play: { together: (act: () => void) => act() },
    members: { alliances: () => [{ id: ally }], count: () => lords.length },
  };
  const noon = dayTime(dayKey(Date.now()), 12 * 60);
  openHunts(desk as unknown as AllyDesk, muster as unknown as Muster, {} as Points, () => {}).tick(noon + 1);
  const { hunt } = db.prepare('SELECT hunt FROM hunts WHERE ally = ?').get(ally) as { hunt: string };
  return (JSON.parse(hunt) as { need: number[] }).need;
}

test('a newcomer who strikes takes no tier away that the others have reached', () => {
  const card = (id: number, times: number) => ({ id, host: 3, party: [], dps: 100 * times, body: 1000 });
  const [old, young] = [card(1, 500), card(2, 900)] as unknown as Neighbour[];
  const ally = Number(db.prepare('INSERT INTO alliances DEFAULT VALUES').run().lastInsertRowid);
  const muster = { cards: () => [old], strength: () => ({ dps: 0, body: 100 }) };
  const desk = {
    db,
    changed: () => {},
    chat: { say: () => {} },
    race: { score: () => {} },
    play: { together: (act: () => void) => act(), towns: { card: () => young } },
    members: { alliances: () => [{ id: ally }], count: () => 2 },
  };
  const { tick, own } = openHunts(
    ...([desk, muster, {}, () => {}] as unknown as [AllyDesk, Muster, Points, () => void]),
  );
  const noon = dayTime(dayKey(Date.now()), 12 * 60);
  vi.useFakeTimers({ now: noon + 1 });
  tick(noon + 1);
  const needs = (): number[] => {
    const { hunt } = db.prepare('SELECT hunt FROM hunts WHERE ally = ?').get(ally) as { hunt: string };
    return (JSON.parse(hunt) as { need: number[] }).need;
  };
  const before = needs();
  const strike = (account: number, damage: number): unknown =>
    own.hit(HUNT_BOSS_FROM + ally, [{ account, damage } as Blow], 0);
  strike(1, before[2] ?? 0);
  strike(2, 1);
  vi.useRealTimers();
  const after = needs();
  expect(after.slice(0, 3)).toEqual(before.slice(0, 3));
  expect(after[4]).toBeGreaterThan(before[4] ?? 0);
});

test.each([
  ['two', [500, 400]],
  ['a few unequal ones', [900, 300, 100]],
  ['many', Array.from({ length: 30 }, (_, i) => 500 + 10 * i)],
])('a beginner reaches the first tier of the boar alone, and makes none of the others cheaper for %s', (_, old) => {
  const [first = 0, ...upper] = tiers(...old);
  const [his = 0, ...theirs] = tiers(...old, 0.1);
  expect(his).toBeLessThan(first / 100);
  for (const [i, need] of upper.entries()) expect(theirs[i]).toBeGreaterThanOrEqual(need);
});

test('who hunts is measured once, when the boar comes', () => {
  const ally = Number(db.prepare('INSERT INTO alliances DEFAULT VALUES').run().lastInsertRowid);
  const cards = vi.fn(() => []);
  const desk = {
    db,
    changed: () => {},
    chat: { say: () => {} },
    play: { together: (act: () => void) => act() },
    members: { alliances: () => [{ id: ally }], count: () => 2 },
  };
  const muster = { cards, strength: () => ({ dps: 0, body: 100 }) };
  const { tick } = openHunts(...([desk, muster, {}, () => {}] as unknown as [AllyDesk, Muster, Points, () => void]));
  const noon = dayTime(dayKey(Date.now()), 12 * 60);
  for (const wait of [1, 2000, 4000]) tick(noon + wait);
  expect(cards).toHaveBeenCalledTimes(1);
});

test('friends whose evening begins after the last hunt hear once a day that its hours can be chosen', () => {
  const ally = Number(db.prepare('INSERT INTO alliances DEFAULT VALUES').run().lastInsertRowid);
  const line = db.prepare('INSERT INTO chat_lines (ally, time, sys) VALUES (?, ?, ?)');
  const said: string[] = [];
  const desk = {
    db,
    changed: () => {},
    chat: {
      say(to: number, sys: string) {
        line.run(to, Date.now(), sys);
        said.push(sys);
      },
    },
    play: { together: (act: () => void) => act() },
    members: { alliances: () => [{ id: ally }], count: () => 2 },
  };
  const evening = dayTime(dayKey(Date.now()), 20 * 60 + 30);
  vi.useFakeTimers({ toFake: ['Date'] });
  for (const day of [0, 1]) {
    // He starts it anew after a quarter of an hour.
    for (const minute of [0, 15]) {
      vi.setSystemTime(evening + day * DAY_MS + minute * MINUTE_MS);
      const { tick } = openHunts(...([desk, {}, {}, () => {}] as unknown as [AllyDesk, Muster, Points, () => void]));
      for (const wait of [0, 2000]) tick(Date.now() + wait);
    }
  }
  vi.useRealTimers();
  expect(said).toEqual(['hunt.sys.hours', 'hunt.sys.hours']);
});
