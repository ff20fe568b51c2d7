/*
 * Searches the game's source text for calls that name each live event's rule, so an event that
 * nothing asks about fails here.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { LIVE_EVENTS } from '../../core/calendar';

const GAME = join(import.meta.dirname, '..');

test('some rule of the game asks for what each event of the week changes', () => {
  const files = readdirSync(GAME, { recursive: true, encoding: 'utf8' }).filter((file) =>
    /(?<!\.test)\.ts$/.test(file),
  );
  const code = files.map((file) => readFileSync(join(GAME, file), 'utf8')).join('\n');
  // Only a bare variable and a quoted literal match: `weekChanges(root, rule)` or
  // `weekChanges(a.b, 'x')` would count as unasked.
  const asked = [...code.matchAll(/weekChanges\(\w+, '(\w+)'\)/g)].map(([, rule]) => rule);
  const unasked = LIVE_EVENTS.filter(({ rule }) => !asked.includes(rule)).map(({ rule }) => rule);
  expect(unasked, "nobody asks `weekChanges(city, '…')` for them").toEqual([]);
});
