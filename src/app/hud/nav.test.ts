import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { Selection } from '../../core/types/selection';
import type { GameUi } from '../gameui';
import { renderNav } from './nav';

test('without a finger on the picture each building and each free plot can be chosen among the places', () => {
  const city = newCity(42);
  city.plots[3] = { type: 'house', level: 1, revenue: 0, builtAt: 0 };
  city.plots[9] = { type: 'house', level: 2, revenue: 0, builtAt: 0 };
  let markup = '';
  const view = { selected: null as Selection | null };
  const ui = {
    s: city,
    view,
    nav: { firstElementChild: {}, classList: { contains: () => true } },
    set: (_: unknown, html: string) => void (markup = html),
  } as unknown as GameUi;
  const chosen = new Set<number>();
  for (let presses = 0; presses < 99; presses++) {
    renderNav(ui);
    const leads = [...markup.matchAll(/"focusPlot" data-v="(\d+)"/g)].map(([, id]) => Number(id));
    const next = leads.find((id) => !chosen.has(id));
    if (next === undefined) break;
    chosen.add(next);
    view.selected = { kind: 'plot', id: next };
  }
  // All but the plots of the New Realm, its wall, and the lots of the Outer District, which isn't open yet.
  const wanted = [...Array(19).keys(), ...Array.from({ length: 16 }, (_, i) => i + 22), 58];
  expect([...chosen].sort((a, b) => a - b)).toEqual(wanted);
});
