/*
 * Checks how the end of a battle is stored and told, with the real standing on a database in
 * memory. `fight` first puts a battle into the war, then each test ends it with `siege.over`
 * inside `standing.change`. Database triggers make single writes fail, to show that the news waits
 * until everything is stored.
 */
import Libsql from 'libsql';
import { expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../../../src/core/spans';
import type { FieldBattleInput } from '../../../src/core/types/battle';
import type { Play } from '../play';
import { openStanding, type Standing } from './standing';
import type { Wave } from './war';

const [LORD, KEEP] = [1, 1];

/**
 * Each call has a database of its own, so no test sees another's battles. `together` is a real
 * transaction, which lets a failed write undo those before it.
 */
function openWith(push: () => void): { readonly db: Libsql.Database; readonly standing: Standing } {
  const db = new Libsql(':memory:');
  db.exec("CREATE TABLE accounts (id INTEGER PRIMARY KEY, name TEXT); INSERT INTO accounts VALUES (1, 'Ada')");
  const together = <T>(work: () => T): T => db.transaction(work)() as T;
  const needs = { chat: { say() {} }, chest: () => 0, race: { score() {} }, push };
  return { db, standing: openStanding(db, { together } as unknown as Play, needs as never) };
}

/** A battle in which the lord attacks. */
function fight(standing: Standing, id: number): Wave {
  const refs = [[[id, 0]], []] as unknown as Wave['refs'];
  const wave = { id, kind: 'siege', keep: KEEP, zone: 0, entry: 0, at: Date.now(), end: Date.now() + MINUTE_MS, refs };
  // The squad must be in the war before the battle starts, because the wave's `refs` name it only
  // by its id.
  standing.change((siege) => {
    siege.war.squads.push({ id, lord: LORD, heroes: [], keep: KEEP } as never);
    siege.fought(wave as unknown as Wave, { a: {}, b: {} } as FieldBattleInput);
  });
  return wave as unknown as Wave;
}

test('a battle that was broken off is over, and nobody has lost it', () => {
  const push = vi.fn();
  const { standing } = openWith(push);
  const wave = fight(standing, 1);
  standing.change((siege) => siege.over(wave, null));
  const [row] = standing.store.wavesOf(LORD, 0);
  expect(row).toMatchObject({ won: null });
  // The battle was due to end a minute later, so breaking it off must bring its end forward.
  expect(row?.end).toBeLessThanOrEqual(Date.now());
  expect(push).not.toHaveBeenCalled();
});

test('the end of a battle is told once, when the store has it', () => {
  const push = vi.fn();
  const { db, standing } = openWith(push);
  const wave = fight(standing, 1);
  const end = (): void => standing.change((siege) => siege.over(wave, true));
  db.exec("CREATE TRIGGER full BEFORE UPDATE ON keep_waves BEGIN SELECT RAISE(ABORT, 'full'); END");
  expect(end).toThrow('full');
  db.exec('DROP TRIGGER full');
  // The battle's row can be updated now, but storing the war fails, and that must hold back the
  // news just the same.
  db.exec("CREATE TRIGGER late BEFORE INSERT ON keep_state BEGIN SELECT RAISE(ABORT, 'late'); END");
  expect(end).toThrow('late');
  expect(push).not.toHaveBeenCalled();
  db.exec('DROP TRIGGER late');
  // The same end goes through after two failures, so they left the battle open, and the lord hears
  // of it once rather than three times.
  end();
  expect(push.mock.calls).toEqual([[LORD, { k: 'keep', id: 1, keep: KEEP, won: true }]]);
});
