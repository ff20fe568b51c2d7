import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { keepWarWindow } from '../../core/tables/keep';
import { nextLichWindow } from '../../game/defence/lich';
import { stillUi } from '../testui';
import type { Ui } from '../ui';
import { keepWarEntry } from './eventmodes';
import { eventsHot } from './events';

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

const lich = nextLichWindow(Date.UTC(2026, 0, 1));

test.each([
  [lich.from + 1, 6],
  [lich.to + 1, 6],
  [lich.from + 1, 4],
])(
  'the Black Lich is among what happens now for as long as it stands on the altar, though heroes leave (%i, %i)',
  (now, heroes) => {
    const home = newCity(1);
    Object.assign(home.plots[0] ?? {}, { level: 3 });
    home.heroes = Array.from({ length: heroes }, () => newHero(home, 1, 'warrior', 'brave'));
    Object.assign(home.worldBoss, { active: true, timer: 300, lich: { week: lich.key, st: 1 } });
    const ui = stillUi(home);
    ui.serverNow = () => now;
    const list = ui.windows.events.win.content.html();
    const here = t('daily.ev.lichOn', { hp: '0%', time: '5:00' });
    expect([list.includes(here), list.includes(t('daily.ev.lichWait'))]).toEqual([true, false]);
    expect(eventsHot(ui, home)).toEqual({ n: 1, alarm: true });
  },
);
