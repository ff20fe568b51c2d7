import { expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Mission } from '../../core/types/city';
import { dispatchCommand, packOrder } from '../../game/orders/commands';
import { stillUi } from '../testui';
import type { Ui } from '../ui';

vi.mock('./frame', () => ({
  openModal() {},
  refreshModal: (_: unknown, html: string) => html,
  closeModal(ui: Ui) {
    ui.pxModal = null;
  },
}));

/** A city with four heroes and one mission on its board. */
function board() {
  const city = newCity(5);
  city.heroes = ['tank', 'warrior', 'ranger', 'priest'].map((cls) => newHero(city, 1, cls, 'brave'));
  const offer = { id: 9, kind: 'scout', ti: 0, level: 30, dur: 60, pay: 10, prize: 0, expire: 999, heroes: [] };
  const mission = { ...offer, out: false } as Mission;
  city.missions.list = [mission];
  return { city, mission, ui: stillUi(city) };
}

test('a team that would probably fail is sent by a second press, unless its lord has left the board in between', () => {
  const { ui } = board();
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

test('who can no longer go is no longer chosen, and a mission that sets out closes the choice of its team', () => {
  const { city, mission, ui } = board();
  const { crew } = ui.windows;
  Object.defineProperty(ui, 'modalOpen', { get: () => ui.pxModal !== null });
  Object.assign(ui, { modalBox: {} });
  crew.open(9);
  const [first, second] = city.heroes.map(({ id }) => id);
  crew.misSel = { id: 9, sel: [first ?? -1, second ?? -1] };
  Object.assign(city.heroes[0] ?? {}, { state: 'dead' });
  crew.update();
  expect([crew.misSel.sel, crew.win.isOpen]).toEqual([[second], true]);
  mission.out = true;
  crew.update();
  expect(crew.win.isOpen).toBe(false);
});

test.each([
  ['misAutoSend', 'scout', 0, t('mission.ui.autoNone')],
  ['misAutoSend', 'raid', 1, t('mission.err.team', { min: 2, max: 4 })],
  ['misAuto', 'raid', 1, t('mission.err.team', { min: 2, max: 4 })],
  ['misAutoSend', 'assault', 2, t('mission.err.size', { n: 3 })],
  ['misSend', 'raid', 4, t('mission.err.team', { min: 2, max: 4 })],
  ['misAutoSend', 'dungeon', 4, t('mission.ui.dgNone', { min: 3 })],
])('%s without a team for a mission (%s) says why, with %i heroes free', (act, kind, free, why) => {
  const { city, mission, ui } = board();
  Object.assign(mission, { kind });
  for (const hero of city.heroes.slice(free)) hero.state = 'dead';
  ui.exec = ((w: 0 | 1, name: 'misSend', args: never) =>
    dispatchCommand(city, w, name, packOrder(name, args))) as unknown as typeof ui.exec;
  const told = vi.spyOn(ui, 'toast');
  Object.defineProperty(ui, 'modalOpen', { get: () => ui.pxModal !== null });
  Object.assign(ui, { modalBox: {} });
  ui.windows.crew.open(mission.id);
  ui.actions.get(act)?.run(String(mission.id), {} as Element);
  expect(told.mock.calls).toEqual([[why, 'err']]);
});
