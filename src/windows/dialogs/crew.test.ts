import { expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Mission } from '../../core/types/city';
import { stillUi } from '../testui';

test('a team that would probably fail is sent by a second press, unless its lord has left the board in between', () => {
  const city = newCity(5);
  city.heroes = ['tank', 'warrior', 'ranger', 'priest'].map((cls) => newHero(city, 1, cls, 'brave'));
  const offer = { id: 9, kind: 'scout', ti: 0, level: 30, dur: 60, pay: 10, prize: 0, expire: 999, heroes: [] };
  city.missions.list = [{ ...offer, out: false } as Mission];
  const ui = stillUi(city);
  const sent = vi.fn(() => null);
  ui.exec = sent as unknown as typeof ui.exec;
  const look = (leftOpen: boolean): void => {
    Object.assign(ui, { leftOpen, tab: 'missions' });
    for (const window of ui.clocked) if (window === ui.windows.crew) window.update?.(1);
  };
  const press = (): number => {
    look(true);
    ui.actions.get('misAutoSend')?.run('9', {} as Element);
    return sent.mock.calls.length;
  };
  expect(press()).toBe(0);
  look(false);
  expect([press(), press()]).toEqual([0, 1]);
});
