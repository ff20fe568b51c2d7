import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { gunzipSync } from 'node:zlib';
import { expect, test, vi } from 'vitest';
import { greetOrigin, senderOf, sendJson } from './http';
import { readProxies, readSettings } from './settings';

test.each([
  ['somebody who names another address', '203.0.113.5', '198.51.100.1', '203.0.113.5'],
  ['a proxy on the own machine', '::ffff:127.0.0.1', '198.51.100.1, 203.0.113.5', '203.0.113.5'],
  ['a proxy that was named', '10.0.0.2', '198.51.100.1, 203.0.113.5', '203.0.113.5'],
  ['one in a network that was named', '172.18.0.9', '203.0.113.5', '203.0.113.5'],
  ['one proxy behind the other', '127.0.0.1', '198.51.100.1, 203.0.113.5, 10.0.0.2', '203.0.113.5'],
  ['a proxy that says nothing', '10.0.0.2', undefined, '10.0.0.2'],
  ['a visitor with IPv6', '::1', '2001:db8::1, 2001:db8::7', '2001:db8::7'],
  ['a proxy that adds the port', '127.0.0.1', '203.0.113.5:49152', '203.0.113.5'],
  ['one that does so with IPv6', '127.0.0.1', '[2001:db8::7]:443', '2001:db8::7'],
])('a request comes from whom only a trusted proxy may say: %s', (_what, remoteAddress, told, from) => {
  const request = { socket: { remoteAddress } as Socket, headers: { 'x-forwarded-for': told } };
  // A slash too many doesn't make a proxy of everybody.
  expect(senderOf(request, readProxies('10.0.0.2/, 172.16.0.0/12'))).toBe(from);
});

test('pages from elsewhere are let in as browsers name them, also one from a file', () => {
  const { origins } = readSettings({ VANDRITH_ORIGINS: 'https://localhost/, file://' });
  const allowed = ['https://localhost', 'file://', 'https://elsewhere.example'].filter((origin) => {
    const headers: string[] = [];
    const res = { setHeader: (name: string) => headers.push(name) } as unknown as ServerResponse;
    greetOrigin({ method: 'GET', headers: { origin } } as IncomingMessage, res, origins);
    return headers.includes('access-control-allow-origin');
  });
  expect(allowed).toEqual(['https://localhost', 'file://']);
});

test.each([
  ['a long answer', 500, 'gzip, deflate, br', 'gzip'],
  ['a short one', 5, 'gzip, deflate, br', undefined],
  ['a long one for whoever can’t unpack it', 500, undefined, undefined],
])('%s is packed only when that is worth it', (_what, lords, accepted, coding) => {
  const world = Array.from({ length: lords }, (_, id) => ({ id }));
  const [writeHead, end] = [vi.fn(), vi.fn()];
  sendJson({ req: { headers: { 'accept-encoding': accepted } }, writeHead, end } as unknown as ServerResponse, world);
  const [[, headers], [body]] = [writeHead.mock.lastCall ?? [], end.mock.lastCall ?? []];
  expect([headers['content-encoding'], headers['content-length']]).toEqual([coding, body.length]);
  expect(JSON.parse(String(coding ? gunzipSync(body) : body))).toEqual(world);
});
