import { expect, test, vi } from 'vitest';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import type { Result } from '../../windows/dialogs/result';
import type { GameUi } from '../gameui';
import { hearLog } from './feed';

const card = vi.hoisted(() => ({ shown: [] as Result[] }));
vi.mock('../../windows/dialogs/result', () => ({
  showResults: (_: unknown, results: readonly Result[]) => void card.shown.push(...results),
}));

test('the card of the first boss leads on to the ground that he barred', () => {
  const city = newCity(1);
  const [meadows, woods] = cityZones(city);
  const act = vi.fn();
  const ui = { s: city, home: city, watching: null, lastLogT: -1, farLogT: 0, ends: new Map(), autoQ: [], act };
  if (city.zones[0]) city.zones[0].bossKills = 1;
  pushLog(city, line('sim.log.bossDefeated', { boss: meadows?.bossName ?? '', names: 'Ada' }), 'boss');

  hearLog(ui as unknown as GameUi);
  for (const { re } of ui.autoQ as GameUi['autoQ']) re();
  const [{ gains = [], go } = {}] = card.shown;
  go?.run();

  expect(gains.map(({ text }) => text)).toEqual([expect.stringContaining(woods?.name ?? '')]);
  expect(act).toHaveBeenCalledWith('focusZone', '1');
});
