import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { stillUi } from '../testui';

vi.mock('./frame', () => ({
  openModal() {},
  refreshModal: (_: unknown, html: string) => html,
  closeModal(ui: { pxModal: { closed(): void } | null }) {
    ui.pxModal?.closed();
    ui.pxModal = null;
  },
}));

test.each([
  ['whatever has taken the last of it', 0, true],
  ['but not while it goes on', 60, false],
])('the window of a work that ends leads to what rises there, %s', (_, left, leads) => {
  const city = newCity(3);
  const build = { end: city.time + 900, to: 2 };
  city.plots[4] = { type: 'inn', level: 1, revenue: 0, builtAt: 0, build };
  const ui = stillUi(city);
  Object.defineProperty(ui, 'modalOpen', { get: () => ui.pxModal !== null });
  Object.assign(ui, { modalBox: { querySelector: () => null } });
  const select = vi.spyOn(ui, 'select');
  const { speed } = ui.windows;
  speed.open(4);
  speed.update();
  build.end = city.time + left;
  speed.update();
  expect([speed.win.isOpen, select.mock.calls]).toEqual([!leads, leads ? [[{ kind: 'plot', id: 4 }, true]] : []]);
});
