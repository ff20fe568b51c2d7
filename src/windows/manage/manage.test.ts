/*
 * Checks what the desk and the arena page show in particular states of the city: a siege under
 * way, an arena at level 0, and the order of the fighters offered. Each test prepares a city,
 * draws the real view and reads the markup that a replaced ui.set has caught.
 */
import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { arenaChampions } from '../../game/battles/arena';
import { siegeRecord, siegeTick } from '../../game/defence/sieges';
import { stillUi } from '../testui';
import { renderArena } from './arena';

/** What stands beside the sliders. */
function desk(city: City): string {
  const ui = stillUi(city);
  const written: Record<string, string> = {};
  // Claims that the sliders already stand, so that renderMain skips writing them and needs no real
  // elements. The querySelector stub returns the selector itself, and set files each markup under
  // that name.
  ui.windows.manage.manageStatic = true;
  ui.leftBody = { querySelector: (id: string) => id } as unknown as HTMLElement;
  ui.set = (id: unknown, html: string) => void (written[String(id)] = html);
  ui.windows.manage.render();
  return written['#mdyn'] ?? '';
}

test('besiegers at the gates are no siege to come', () => {
  const city = newCity(5, 1);
  while (city.heroes.length < 6) city.heroes.push(newHero(city, 10));
  expect(desk(city)).toContain(t('proto.m.siege'));
  siegeRecord(city).timer = 0;
  siegeTick(city, 1);
  expect(desk(city)).toContain(t('ui.manage.enemies', { n: city.siege?.count }));
  expect(desk(city)).not.toContain(t('proto.m.siege'));
});

test('an arena that is still being built has no next match', () => {
  const city = newCity(5);
  city.arena.timer = 777;
  const plot = Object.assign(city.plots[9] ?? {}, { type: 'arena', level: 0 });
  // At level 0 the desk shows its text for none in place of the countdown, though the timer is
  // running.
  expect(desk(city)).not.toContain(fmtClock(777));
  Object.assign(plot, { level: 1 });
  expect(desk(city)).toContain(fmtClock(777));
});

test('the arena names those first who fight next in a champion’s place', () => {
  const city = newCity(5);
  city.plots[9] = { type: 'arena', level: 1, revenue: 0, builtAt: 0 };
  city.heroes = ['ranger', 'mage', 'tank', 'warrior', 'priest', 'ranger', 'tank', 'mage', 'tank'].map((cls, i) =>
    newHero(city, 20 - i, cls),
  );
  const ui = stillUi(city);
  let page = '';
  ui.leftBody = { querySelectorAll: () => [] } as unknown as HTMLElement;
  ui.set = (_, html) => void (page = html);
  renderArena(ui);
  const named = [...page.matchAll(/data-act="pick" data-v="(\d+)"/g)].map(([, id]) => Number(id));
  const team = arenaChampions(city);
  // With the first team out, the next call to arenaChampions yields those who step in. The page
  // was drawn before this change, so its order can be compared with both calls.
  for (const hero of team) hero.state = 'gone';
  expect(named).toEqual([...team, ...arenaChampions(city)].map(({ id }) => id));
});
