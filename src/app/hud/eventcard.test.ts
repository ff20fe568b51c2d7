import { expect, test } from 'vitest';
import type { GameUi } from '../gameui';
import { EventCard, eventGivesWay } from './eventcard';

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
