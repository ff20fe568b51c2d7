import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS, WEEK_MS } from '../core/spans';
import { memoryStorage } from '../settings/memorystorage';
import { call } from './api';
import { credentials } from './credentials';
import { askOn, pageHooks, revocable } from './unanswered';

/** What was asked of the server, and what waits for its answer. */
const asked: string[] = [];
const waiting: ((response: Response) => void)[] = [];
/** The last one first. */
const answer = (text: string): void => waiting.pop()?.(new Response(text));
const stored = new Map<string, string>();
const PLACE = 'vandrith_deeds_Ada';

beforeEach(() => {
  asked.length = 0;
  stored.clear();
  vi.stubGlobal('localStorage', memoryStorage(stored));
  vi.stubGlobal('fetch', (url: string, { body }: { body: string }) => {
    asked.push(`${url.replace(/.*op\/|\?.*/g, '')} ${body}`);
    return new Promise((done) => waiting.push(done));
  });
  Object.assign(credentials, { name: 'Ada', token: 'key' });
});
afterEach(() => {
  credentials.clear();
  vi.unstubAllGlobals();
});

const settled = (): Promise<void> => new Promise((done) => setTimeout(done));
async function answerAll(): Promise<void> {
  for (let known = -1; known < asked.length; ) {
    known = asked.length;
    await settled();
    answer('{}');
    await settled();
  }
}

test('calls set out one after the other, and of two choices the last one holds', async () => {
  const storm = { side: 'att', tac: 'storm' } as const;
  const hold = { side: 'att', tac: 'hold' } as const;
  const writ = { item: 'm50', w: 0 } as const;
  const calls = [
    call('setDefTactic', storm),
    call('gemSpend', writ),
    call('setDefTactic', hold),
    call('gemSpend', writ),
    call('setDefTactic', storm),
  ];
  await settled();
  expect(asked).toHaveLength(1);
  await answerAll();
  expect(await Promise.all(calls)).toEqual(calls.map(() => ({})));
  const tactic = (args: object): string => `setDefTactic ${JSON.stringify(args)}`;
  expect(asked).toEqual([tactic(storm), `gemSpend ${JSON.stringify(writ)}`, tactic(hold), tactic(storm)]);
  expect(stored.has(PLACE)).toBe(false);
});

test('what takes the server long holds up nothing that is asked for after it', async () => {
  const [slow, next] = [call('sendScout', { to: 4 }), call('setDigLimit', { keep: 1, user: 2, n: 3 })];
  await settled();
  const scout = asked[0];
  answer('{"err":"works"}');
  await settled();
  expect(asked.map((one) => one.replace(/ .*/, ''))).toEqual(['sendScout', 'sendScout', 'setDigLimit']);
  expect(asked[1]).toBe(scout);
  answer('{}');
  expect([await next, await Promise.race([slow, 'waits'])]).toEqual([{}, 'waits']);
  answer('{}');
  expect(await slow).toEqual({});
});

test('the price that was read goes with a call, however often that is repeated', async () => {
  const urls: string[] = [];
  vi.stubGlobal('fetch', (url: string) => {
    urls.push(url);
    return Promise.resolve(new Response(urls.length > 1 ? '{}' : '{"err":"works"}'));
  });
  vi.spyOn(pageHooks, 'price').mockReturnValueOnce(4660);
  expect(await call('sendScout', { to: 4 })).toEqual({});
  expect(urls).toEqual([0, 0].map(() => expect.stringMatching(/&c=4660$/)));
});

test('a call that is free asks for no press that was meant, unless a price stands on its button', async () => {
  const mayPay = vi.spyOn(pageHooks, 'mayPay').mockReturnValue(false);
  const free = call('setDigLimit', { keep: 1, user: 2, n: 3 });
  vi.spyOn(pageHooks, 'price').mockReturnValueOnce(50);
  const priced = call('setDigLimit', { keep: 1, user: 2, n: 4 });
  mayPay.mockRestore();
  await answerAll();
  expect([await free, await priced]).toEqual([{}, { err: 'told' }]);
});

const noted = (more: object): string =>
  JSON.stringify([{ name: 'gemSpend', body: '{}', number: 'a', until: Date.now() + HOUR_MS, words: '💎', ...more }]);

test.each<[string, string, readonly unknown[]]>([
  ['is asked for again', noted({}), [{}]],
  ['is asked for quietly if nobody has pressed for it', noted({ words: undefined }), []],
  ['is told of as unknown, however long ago it was', noted({ until: Date.now() - WEEK_MS }), [{ err: 'silent' }]],
  ['is still taken back', noted({ back: true }), [{}]],
  ['waits until its lord plays again, and visits nobody', noted({ pages: ['before'] }), []],
  ['is left out where nobody can read it', '{', []],
  ['is left out where it is no list', '{"left":3}', []],
  ['is left out where it is damaged', '[null,3,"a",{},{"name":"gemSpend"}]', []],
])('what an earlier page has asked for %s', async (_what, text, told) => {
  stored.set(PLACE, text);
  const answers = askOn();
  await answerAll();
  expect(await Promise.all(answers.map(({ answer: heard }) => heard))).toEqual(told);
  expect(askOn()).toEqual([]);
});

test('a page that is thrown away tells the next one what its lord has taken back', async () => {
  const [answered, takeBack] = revocable(() => call('sendScout', { to: 4 }));
  await settled();
  takeBack();
  expect(JSON.parse(stored.get(PLACE) ?? '')).toMatchObject([{ name: 'sendScout', back: true }]);
  await answerAll();
  await answered;
});

test('a page that is thrown away leaves its calls to the next one, but no password and no farewell', async () => {
  vi.spyOn(pageHooks, 'words').mockReturnValue('Send');
  const calls = [
    call('changePassword', { old: 'a', pass: 'b' }),
    call('deleteAccount', { name: 'Ada' }),
    call('sendScout', { to: 4 }),
  ];
  expect(JSON.parse(stored.get(PLACE) ?? '')).toMatchObject([{ name: 'sendScout', words: 'Send' }]);
  await answerAll();
  await Promise.all(calls);
  expect(stored.has(PLACE)).toBe(false);
});
