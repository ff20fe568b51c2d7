/*
 * Renders the chronicle against a stub of the interface that captures its markup, and checks that
 * the two outgoing marches against a foe disappear for a guest while a level-up stays.
 */
import { expect, it } from 'vitest';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import type { Ui } from '../ui';
import { LogTab } from './log';

it('a guest reads what has happened in the city, and not on whom it marches', () => {
  const s = newCity(1);
  pushLog(s, line('war.log.out', { names: 'Alp', foe: 'Ysolde', part: 'Treasury' }), 'hero');
  pushLog(s, line('scout.log.out', { foe: 'Ysolde', n: 5 }), 'info');
  pushLog(s, line('sim.log.levelUp', { name: 'Ece', level: 10 }), 'hero');
  const read = (watching: string | null): string => {
    let shown = '';
    const set = (_: unknown, html: string): void => {
      shown = html;
    };
    new LogTab({ s, home: s, watching, set, windows: { manage: {} } } as unknown as Ui).render();
    return shown;
  };
  // One match comes from the raid and one from the scout, as nothing is filtered while watching is
  // null.
  expect(read(null).match(/Ysolde/g)).toHaveLength(2);
  expect(read('Ada')).toContain('Ece');
  expect(read('Ada')).not.toContain('Ysolde');
});
