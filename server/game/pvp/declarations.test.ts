import { afterEach, expect, test, vi } from 'vitest';
import { hillDayWindow } from '../../../src/core/calendar';
import { HOUR_MS } from '../../../src/core/spans';
import { declare } from './declarations';
import type { FieldDesk } from './fielddesk';

afterEach(() => void vi.useRealTimers());

/** A hill that was taken a moment ago, and one who wants it. */
function declareOn(hours: number): string {
  const desk = {
    members: { of: () => ({ ally: 1, role: 'leader' }) },
    hills: { get: () => ({ ally: 2, safe: Date.now() + 24 * HOUR_MS }) },
    battles: { lastCall: () => null, inState: () => [], open: () => ({ id: 1 }), setOrder() {}, get: () => null },
    play: { present: () => true, together: (work: () => unknown) => work(), order: () => 1 },
  };
  return declare(desk as unknown as FieldDesk, { id: 1, name: 'Ada' }, { hill: 0, hours });
}

test.each([
  ['long before Hill Day', -30, 4, 'safe'],
  ['when it would be fought on Hill Day', -4, 4.5, ''],
  ['in the hour itself', 0.5, 4, ''],
  ['right after it', 1.5, 4, 'safe'],
])('a hill that was just taken is protected but on Hill Day: %s', (_, from, hours, answer) => {
  const day = hillDayWindow(Date.now()).from;
  vi.useFakeTimers({ now: day + from * HOUR_MS });
  expect(declareOn(hours)).toBe(answer);
});
