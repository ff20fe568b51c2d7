import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../core/spans';
import { server } from './address';
import { call } from './api';
import { credentials } from './credentials';
import { ageFlag, fetchFlags, valeFlag } from './flags';
import { socketAddress } from './wire';

const asked: string[] = [];
let answer: [number, string] = [200, '{}'];
const http = createServer((req, res) => {
  asked.push(`${req.method} ${req.url} ${req.headers.authorization ?? '-'}`);
  res.writeHead(answer[0]).end(answer[1]);
});
beforeAll(async () => {
  await new Promise<void>((done) => http.listen(0, '127.0.0.1', done));
  server.base = `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
});
afterAll(() => http.close());

test.each<[number, string, unknown]>([
  [200, '{"n":3}', { n: 3 }],
  [200, '{"err":"taken"}', { err: 'taken' }],
  [200, '[1]', { err: 'net' }],
  [200, '<html>', { err: 'net' }],
  [500, '{"n":3}', { err: 'net' }],
])('an answer of %i %s counts as %j', async (status, text, result) => {
  answer = [status, text];
  expect(await call('moonBoard')).toEqual(result);
});

test('a call carries the sign-in, and without a server it still answers', async () => {
  credentials.token = 'key';
  await call('moonBoard');
  credentials.clear();
  await call('moonBoard');
  expect(asked.slice(-2)).toEqual(['POST /api/op/moonBoard Bearer key', 'POST /api/op/moonBoard -']);
  const { base } = server;
  server.base = 'http://127.0.0.1:1';
  expect(await call('moonBoard')).toEqual({ err: 'net' });
  server.base = base;
});

test('a call without an answer is repeated, but not after the night that its device has slept', async () => {
  vi.useFakeTimers();
  const reach = vi.fn().mockRejectedValue(new Error('no line'));
  vi.stubGlobal('fetch', reach);
  credentials.token = 'key';
  const answer = call('gemSpend', { item: 'm50', w: 0 });
  await vi.advanceTimersByTimeAsync(1000);
  expect(reach).toHaveBeenCalledTimes(2);
  vi.setSystemTime(Date.now() + 8 * HOUR_MS);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(reach).toHaveBeenCalledTimes(2);
  expect(await answer).toEqual({ err: 'silent' });
  credentials.clear();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('flags are asked for once, and only a clear yes switches the New Age on', async () => {
  answer = [200, '{"age":"true","ax":true}'];
  asked.length = 0;
  fetchFlags();
  fetchFlags();
  await expect.poll(valeFlag).toBe(true);
  expect(ageFlag()).toBe(false);
  expect(asked).toEqual(['GET /api/flags -']);
});

test.each([
  ['A-b_9', null, '/ws?v=1&lang=en', ['vd', 'vd.A-b_9']],
  ['a.b=', 42, '/ws?token=a.b%3D&watch=42&changes=1&v=1&lang=en', []],
  ['', null, '/ws?token=&v=1&lang=en', []],
])('the token %j stays out of the address if it can', (token, watch, path, protocols) => {
  const url = server.base.replace('http', 'ws') + path;
  expect(socketAddress(token, watch)).toEqual({ url, protocols });
});
