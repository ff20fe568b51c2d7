/*
 * Holds the percentage printed in the Bazaar panel against real sales, once for each live event.
 * Two heroes with the same bag sell it, one at a stall and one on the market, and the ratio of
 * their earnings must give the number in the text.
 */
import { expect, test } from 'vitest';
import { LIVE_EVENTS } from '../../core/calendar';
import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { sellAtStall } from '../../game/town/bazaar';
import { sellLoot } from '../../game/town/economy';
import { stillUi } from '../testui';
import { bazaarPanel } from './gate';

test.each(LIVE_EVENTS.map(({ id }, live) => [id, live] as const))(
  'the Bazaar names what its stalls pay above the market in the week of "%s"',
  (_, live) => {
    const city = Object.assign(newCity(5), { live });
    Object.assign(city.plots[0] ?? {}, { level: 3 });
    const [trader, other] = [0, 0].map(() =>
      Object.assign(newHero(city, 10, 'warrior', 'normal'), { bag: 1000, happiness: 60 }),
    );
    if (!trader || !other) throw new Error('nobody sells');
    city.heroes = [trader, other];
    city.bazaar = { stalls: [trader.id], opened: 1, sales: 0, tax: 0 };
    sellAtStall(city, trader, 0);
    sellLoot(city, other);
    // Earnings of 1200 and 1000, say, make 1200 / 1000 - 1 = 0.2.
    const markup = percent(trader.earned / other.earned - 1);
    expect(bazaarPanel(stillUi(city))).toContain(t('bazaar.ui.desc', { markup }));
  },
);
