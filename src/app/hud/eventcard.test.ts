import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { buildingCost } from '../../core/tables/buildings';
import type { GameUi } from '../gameui';
import { EventCard, eventGivesWay, renderEventCard } from './eventcard';

test('an event waits behind a window for as long as that is open, and asks for it twice a minute', () => {
  const s = { time: 0, cityEvent: { id: 'feast', until: 4 } };
  let orders = 0;
  const exec = (_w: number, _name: string, { seconds }: { seconds: number }): void => {
    orders++;
    s.cityEvent.until += seconds;
  };
  const ui = { eventCard: new EventCard(), watching: null, w: 0, s, exec } as unknown as GameUi;
  let least = Number.POSITIVE_INFINITY;
  for (; s.time < 600; s.time += 0.25) {
    eventGivesWay(ui, false, true);
    least = Math.min(least, s.cityEvent.until - s.time);
  }
  eventGivesWay(ui, false, false);
  expect([least > 0, orders < 25, s.cityEvent.until - s.time > 30]).toEqual([true, true, true]);
});

test.each([
  ['while his castle is far off', 'stranger', 0.3, 0.5, true],
  ['but not once it is nearly paid', 'stranger', 0.3, 0.9, false],
  ['nor while it waits for his press', 'stranger', 0.3, 1.1, false],
  ['unless thieves would take more of it', 'thieves', 0.04, 0.9, true],
])('a lord is led to pay for an answer %s', (_when, id, part, share, led) => {
  const s = newCity(3);
  const price = buildingCost('townhall', 2);
  Object.assign(s, { treasury: share * price, cityEvent: { id, until: 90, cost: part * price } });
  let card = '';
  const set = (_slot: unknown, html: string): void => {
    card = html;
  };
  const eventCard = Object.assign(new EventCard(), { evOpen: id });
  renderEventCard({ eventCard, watching: null, s, evSlot: {}, set } as unknown as GameUi);
  expect(card.includes('btn sm gold')).toBe(led);
});
