import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { memoryStorage } from '../../settings/memorystorage';
import { Untold } from './untold';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('localStorage', memoryStorage(new Map()));
  vi.stubGlobal('document', { addEventListener() {}, hidden: false });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

interface End {
  readonly id: number;
}
type Answer = { readonly err?: string; readonly won?: boolean };

/** A page of the lord: what his server answers, and what he has read of an end that he didn't tell himself. */
function openPage(...answers: readonly Answer[]) {
  const left = [...answers];
  const late: unknown[] = [];
  const lord = { name: 'Ada', session: { live: true } } as never;
  const send = async (): Promise<Answer> => left.shift() ?? { err: 'net' };
  const untold = new Untold<End, Answer>('battle', lord, send, send, ({ won }, { id }) => late.push([id, won]));
  return { untold, late };
}

test('whoever was elsewhere when the server heard of an end reads once what has come of it', async () => {
  const first = openPage({ won: true }, { err: 'net' });
  first.untold.begin({ id: 1 });
  await first.untold.tell({ id: 1 });
  first.untold.begin({ id: 2 });
  await first.untold.tell({ id: 2 });
  // He is closed out of this page, and the server can't be reached at once.
  const next = openPage({ err: 'net' }, { won: false }, { won: false });
  await vi.advanceTimersByTimeAsync(10);
  expect([first.late, next.late]).toEqual([[], []]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([first.late, next.late]).toEqual([[], [[2, false]]]);
});
