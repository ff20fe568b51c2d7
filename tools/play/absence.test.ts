import { expect, it } from 'vitest';
import { calendarOrders } from '../../server/game/calendar';
import { HOUR_S } from '../../src/core/spans';
import { citiesOf } from '../../src/core/state/city';
import type { City } from '../../src/core/types/city';
import type { OfflineReport } from '../../src/core/types/report';
import { cubePhaseStart } from '../../src/game/cube/record';
import { dispatchCommand } from '../../src/game/orders/commands';
import { serverTime, tellTime } from '../../src/game/step/clock';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { creditAbsence } from '../../src/net/ticks';
import { accountOf } from '../../src/windows/dialogs/offline';
import { TICKS_A_MINUTE } from './life';
import { govern } from './lord';
import { cityPair } from './pair';

/** The Cube Realm's gate stands open for another day. */
const LEFT_AT = cubePhaseStart(504 * 120 + 3) + 1000;

function keepCalendar(root: City): void {
  for (const { c, a } of calendarOrders(serverTime(root) ?? 0)) dispatchCommand(root, 0, c, a);
}

/** Whatever costs gold, or is paid for by the hour, and goes on when its lord leaves. */
const LEFT_ON: readonly (readonly [city: 0 | 1, order: string, args: readonly unknown[]])[] = [
  ...['festival', 'war', 'homeaid', 'long'].map((id) => [0, 'edict', [id]] as const),
  [0, 'kupFocus', [2]],
  [1, 'hireGuard', []],
  [1, 'digNotice', [400_000]],
];

it.each([[1], [8], [72]])('after %i hours each coin that a treasury has more or less stands in the report', (hours) => {
  setEffects(false);
  const root = cityPair('coast');
  tellTime(root, LEFT_AT);
  keepCalendar(root);
  for (let i = 0; i < 3 * TICKS_A_MINUTE; i++) {
    if (i % 400 === 0) govern(root, () => {});
    gameTick(root, i);
  }
  Object.assign(root.realm?.plots[7] ?? {}, { type: 'merc', level: 1 });
  const refused = LEFT_ON.filter(([w, order, args]) => typeof dispatchCommand(root, w, order, [...args]) === 'string');
  expect(refused).toEqual([]);
  const had = citiesOf(root).map(({ treasury }) => treasury);
  let report: OfflineReport | null = null;
  for (const part of [0.2, 0.8]) report = creditAbsence(root, part * hours * HOUR_S, report);
  keepCalendar(root);
  for (const [i, city] of (report?.cities ?? []).entries()) {
    const change = (citiesOf(root)[i]?.treasury ?? 0) - (had[i] ?? 0);
    const { all, tax, sales, upkeep, missions, stone, besides } = accountOf([city]);
    expect(all).toBe(Math.round(change));
    expect(tax + sales - upkeep + missions - stone + besides).toBe(all);
    expect(Math.min(tax, sales, upkeep)).toBeGreaterThanOrEqual(0);
  }
});
