import { expect, test } from 'vitest';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import type { News } from '../../core/types/news';
import { newDesk, putDown } from '../../game/news/desk';
import type { GameUi } from '../gameui';
import { hearLog } from './feed';

test('the card of the first boss leads on to the ground that he barred', () => {
  const city = newCity(1);
  const [meadows, woods] = cityZones(city);
  const desk = newDesk();
  const ui = { s: city, w: 0, home: city, watching: null, desk, tell: (news: News) => putDown(desk, news, 0) };
  hearLog(ui as unknown as GameUi);
  if (city.zones[0]) city.zones[0].bossKills = 1;
  city.time++;
  pushLog(city, line('sim.log.bossDefeated', { boss: meadows?.bossName ?? '', names: 'Ada' }), 'boss');

  hearLog(ui as unknown as GameUi);
  expect(desk.list).toMatchObject([
    { rank: 'moment', gains: [{ text: expect.stringContaining(woods?.name ?? '') }], go: { act: 'focusZone', v: '1' } },
  ]);
});
