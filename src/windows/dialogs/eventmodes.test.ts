import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { keepWarWindow } from '../../core/tables/keep';
import type { Ui } from '../ui';
import { keepWarEntry } from './eventmodes';

const { from } = keepWarWindow(Date.UTC(2026, 0, 1));

test.each([
  [2, 0, false],
  [3, 0, true],
  [2, 3, true],
])(
  'the war for the keeps calls an alliance with %i cities of the New Realm, or one that holds a keep (%i)',
  (n, b, calls) => {
    const home = newCity(1);
    home.realm = newCity(2, 1);
    home.realm.pvp = { team: [], tac: 'charge', keep: { t: [0, 0], b } };
    const ui = { home, windows: { pvp: {}, social: { realms: () => n } } } as unknown as Ui;
    const { group, control = '' } = keepWarEntry(ui, from + 1) ?? {};
    expect([group === 'on', control.includes('gold')]).toEqual([calls, calls]);
  },
);
