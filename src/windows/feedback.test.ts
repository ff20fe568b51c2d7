import { expect, test, vi } from 'vitest';
import { writeDraft } from '../net/drafts';
import type { FeedbackAnswer } from '../net/records/feedback';
import { bindFeedback, feedbackHtml, renewFeedback } from './feedback';

const server = vi.hoisted(() => ({ answer: {} as unknown }));
vi.mock('../net/api', () => ({ callOp: async () => server.answer }));
vi.stubGlobal('navigator', { userAgent: 'A phone' });
vi.stubGlobal('screen', { width: 844, height: 390 });

/** The tab is drawn, and once more when the list has come. */
const show = (): Promise<string> =>
  new Promise((done) =>
    bindFeedback({ querySelector: () => null } as unknown as Element, () => done(feedbackHtml()), null),
  );

test('whoever turns to his messages again finds the answer, and the messages of a new day', async () => {
  const message = { cat: 'bug', state: 'new', time: 0, text: 'The gate is stuck.' };
  server.answer = { ok: 1, list: [message], left: 0 } satisfies FeedbackAnswer;
  expect(await show()).toContain('The gate is stuck.');
  server.answer = { ok: 1, list: [{ ...message, reply: 'It was rust.' }], left: 5 };
  renewFeedback();
  const page = await show();
  expect(page).toContain('It was rust.');
  expect(page).toContain('5 messages left');
});

test('a message that was not sent stands in the form of the next page', async () => {
  writeDraft('feedback', 'The owl <snores>.');
  vi.resetModules();
  const nextPage = await import('./feedback');
  expect(nextPage.feedbackHtml()).toContain('>The owl &lt;snores&gt;.</textarea>');
});

test('nobody reads of a lost line before the list was asked for, and everybody after it has failed', async () => {
  vi.resetModules();
  const page = await import('./feedback');
  expect(page.feedbackHtml()).toContain('Loading…');
  server.answer = { err: 'net' };
  await new Promise<void>((done) => page.bindFeedback({ querySelector: () => null } as unknown as Element, done, null));
  expect(page.feedbackHtml()).toContain('no connection');
});
