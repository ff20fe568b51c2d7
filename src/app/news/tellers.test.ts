import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { LOG_ROWS, type LogKey, logRow } from '../../core/tables/tellers';
import { REACH } from '../../game/step/events';

/** Who tells of a line is true: no lord reads the same twice, or never. */

const RULES = resolve(import.meta.dirname, '../../game');

const isTold = (kind: string): boolean =>
  Object.entries(REACH).some(([name, reach]) => name === kind && reach !== 'seen' && reach !== 'own');

test('an event that is said to tell of a line reaches its lord', () => {
  const wrong = Object.keys(LOG_ROWS).filter((key) => {
    const row = logRow(key);
    return 'event' in row && !isTold(row.event);
  });
  expect(wrong).toEqual([]);
});

/** Written where that event isn't sent, or is only heard. */
const ALONE: readonly string[] = ['kumar.log.win', 'sim.log.artSold', 'sim.log.legendSold', 'tz.log.open'];

/** The functions of the rules, each with the lines that it writes and the events that it sends of which somebody is told. */
const beside = readdirSync(RULES, { recursive: true, encoding: 'utf8' })
  .filter((file) => /(?<!\.test)\.ts$/.test(file))
  .flatMap((file) => readFileSync(join(RULES, file), 'utf8').split(/\n(?=(?:export )?(?:function|const) )/))
  .map((code) => ({
    lines: [...code.matchAll(/'(\w+\.[\w.]+)'/g)].flatMap(([, key = '']) => (key in LOG_ROWS ? (key as LogKey) : [])),
    events: [...code.matchAll(/pushEvent\(\{ t: '(\w+)'(?!, k: '(?:bridge|schema)')/g)].map(([, kind = '']) => kind),
  }))
  .map(({ lines, events }) => ({ lines, events: events.filter(isTold) }));

test('a line that is written beside an event which is told names it, or stands on screen', () => {
  const twice = beside
    .filter(({ events }) => events.length > 0)
    .flatMap(({ lines, events }) =>
      lines.filter((key) => {
        const row = logRow(key);
        return 'event' in row ? !events.includes(row.event) : 'by' in row && row.by === 'talk' && !ALONE.includes(key);
      }),
    );
  expect(twice).toEqual([]);
  expect(beside.filter(({ lines, events }) => lines.length > 0 && events.length > 0).length).toBeGreaterThan(20);
});
