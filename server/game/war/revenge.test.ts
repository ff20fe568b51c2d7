import Libsql from 'libsql';
import { expect, test } from 'vitest';
import { HOUR_MS } from '../../../src/core/spans';
import { REVENGE_SHIELD_MS } from '../../../src/game/online/war';
import { openRevenge } from './revenge';
import { testReports } from './testreports';

const [ADA, BO] = [1, 2];

test('who loots another owes him: revenge, showdowns and banners are settled once', () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY, name TEXT)');
  for (let id = 1; id <= 8; id++) db.prepare('INSERT INTO accounts VALUES (?, ?)').run(id, `Lord ${id}`);
  const reports = testReports(db);
  // The borders can't be drawn, which ends neither the raid nor the server.
  const settleLand = (): void => {
    throw new Error('a fault made on purpose');
  };
  const revenge = openRevenge({ db, world: { settleLand } });
  const now = Date.now();
  const raid = (from: number, to: number, fame = 12) => {
    const verdict = revenge.won(from, to, fame, now);
    reports.add(to, { side: 'def', won: true, foeId: from }, {});
    return verdict;
  };

  // Nothing was between them.
  expect(raid(ADA, BO)).toEqual({ perk: 0, fame: 12, right: now + 24 * HOUR_MS, shield: now + 8 * HOUR_MS });
  expect(revenge.rights(BO, now)).toEqual([{ foe: ADA, until: now + 24 * HOUR_MS }]);
  expect(revenge.wall(ADA, now)).toMatchObject([{ id: BO, name: 'Lord 2' }]);
  // He strikes back: his right, his arch-enemy and his banner, all at once.
  expect(raid(BO, ADA)).toMatchObject({ perk: 7, fame: 34, shield: now + REVENGE_SHIELD_MS });
  expect([revenge.wall(ADA, now), revenge.rights(BO, now), revenge.showdowns(BO)]).toEqual([[], [], 1]);
  // A right is good for one raid, won or lost.
  revenge.lost(ADA, BO);
  expect(raid(ADA, BO)).toMatchObject({ perk: 6, fame: 22 });
  // One that ends while the party is on its way still counts.
  const late = now + 24 * HOUR_MS + 1;
  expect(revenge.peace(BO, ADA, late)).toBe(2 * REVENGE_SHIELD_MS);
  expect(revenge.won(BO, ADA, 12, late, late - HOUR_MS)).toMatchObject({ shield: late + REVENGE_SHIELD_MS });

  for (let id = 3; id <= 8; id++) raid(ADA, id);
  expect(revenge.wall(ADA, now)).toHaveLength(5);
  expect(revenge.wall(ADA, now + 25 * HOUR_MS)).toEqual([]);
  expect(revenge.rights(3, now + 25 * HOUR_MS)).toEqual([]);
});
