/*
 * Checks how unanswered chat lines are kept, given back and sent again under one ref. Time is
 * faked, so a line's patience runs out by advancing the clock, and both browser stores are one.
 * The first test follows a private line through sending, refusal, return and confirmation; the
 * second builds new instances to stand for a reopened page under the same and under another name.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { credentials } from '../../net/credentials';
import { UnsaidLines } from './unsaid';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('sessionStorage', localStorage);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const ADA = { id: 7, name: 'Ada' };

test('a line that nobody answers goes back to where it was written, and is the same one when it is sent again', () => {
  // Answering true matters: `say` keeps a line only when `send` accepts it.
  const send = vi.fn((..._line: unknown[]) => true);
  const unsaid: UnsaidLines = new UnsaidLines(send, (ref) => unsaid.refuse(ref));
  unsaid.say('p', 'Help me!', ADA);
  unsaid.sayAgain();
  expect(unsaid.takeBack('p', ADA)).toBeUndefined();
  vi.advanceTimersByTime(120_000);
  // Nobody else must read it.
  expect([unsaid.takeBack('w', null), unsaid.takeBack('p', { id: 8, name: 'Bo' })]).toEqual([undefined, undefined]);
  expect(unsaid.takeBack('p', null)).toMatchObject({ text: 'Help me!', dm: ADA });
  // Sends nothing, as the line was taken out of the list above; hence three calls and not four.
  unsaid.sayAgain();
  unsaid.say('p', 'Help me!', ADA);
  const refs = send.mock.calls.map(([, , , ref]) => ref);
  expect([refs.length, new Set(refs).size]).toEqual([3, 1]);
  // Once it has been said, the same words are another line.
  unsaid.said(String(refs[0]));
  unsaid.say('p', 'Help me!', ADA);
  expect([unsaid.lines.length, send.mock.lastCall?.[3] === refs[0]]).toEqual([1, false]);
});

test('what was on its way or in the field when the page closed comes back to its author, and to nobody else', () => {
  credentials.name = 'Bo';
  const first = new UnsaidLines(() => true, vi.fn());
  first.say('w', 'Wait for me!', null);
  first.write('p', 'Dear Ad', null);
  first.write('p', 'Dear Ada,', ADA);
  // Built before the name changes, because kept lines are read on construction.
  const next = new UnsaidLines(() => true, vi.fn());
  credentials.name = 'Cem';
  const other = new UnsaidLines(() => true, vi.fn());
  expect([next.takeBack('w', null)?.text, other.lines]).toEqual(['Wait for me!', []]);
  expect(next.takeBack('p', null)).toMatchObject({ text: 'Dear Ada,', dm: ADA });
});
