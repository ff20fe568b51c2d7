import { randomBytes } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import type { City } from '../../src/core/types/city';
import { ping } from '../../src/net/clock';
import { credentials } from '../../src/net/credentials';
import { signOut } from '../../src/net/signout';
import { lordsOf } from '../../tests/wire/opened';
import { RealGame } from '../../tests/wire/realgame';

/** Nobody is harmed for long when the server's disk is full. */

const game = new RealGame(1500);
const lords = lordsOf(game);

/** From now on nothing long finds room in the store. */
function fillDisk(): void {
  const { page_count: pages } = game.db.prepare('PRAGMA page_count').get() as { page_count: number };
  game.db.exec(`PRAGMA max_page_count = ${pages}`);
}
const clearDisk = (): void => void game.db.exec('PRAGMA max_page_count = 1000000000');
/** The server cuts each line short. */
const longLines = (): City['log'] =>
  Array.from({ length: 100 }, () => ({ t: 0, msg: randomBytes(1000).toString('hex'), kind: 'info' }));

test('a lord hears that his city is not saved, and when it is again', async () => {
  const { net, id } = await lords.enter('Adalet', 600);
  const told: string[] = [];
  net.onStatus = (status) => told.push(status);
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  fillDisk();
  net.root.log.unshift(...longLines());
  net.due = 0;
  await vi.waitFor(() => expect(told).toEqual(['unsaved']), 60_000);

  clearDisk();
  net.root.log.unshift({ t: 0, msg: 'Kept', kind: 'info' });
  net.due = 0;
  await vi.waitFor(() => expect(told).toEqual(['unsaved', 'ok']), 60_000);
  // The save that was under way already may have been the first to find room.
  await vi.waitFor(() => expect(game.stored(id).log.some(({ msg }) => msg === 'Kept')).toBe(true), 60_000);
  // The first error counts, not those that follow from it.
  expect(complaints.mock.calls.join()).toMatch(/disk is full/);
  complaints.mockRestore();
});

test('a lord whose city can’t be saved may leave the device all the same', async () => {
  const { net, token } = await lords.enter('Borana', 620);
  credentials.token = token;
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  fillDisk();
  net.root.log.unshift(...longLines());
  // On a slow line there is nearly always a sign of life under way.
  const { ws } = net;
  const hear = ws?.onmessage;
  if (ws && hear) ws.onmessage = (event) => void setTimeout(() => hear.call(ws, event), 1000);
  setTimeout(() => ping(net), 9500);
  expect(await signOut(net)).toBe(true);
  expect([net.closed, credentials.token]).toEqual([true, '']);
  clearDisk();
  complaints.mockRestore();
});

test('whoever watches over the server hears that its store keeps nothing any more', async () => {
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const health = async (): Promise<number> => (await fetch(`${game.url}/health`)).status;
  game.db.exec('PRAGMA query_only = ON');
  expect(await health()).toBe(500);
  game.db.exec('PRAGMA query_only = OFF');
  expect(await health()).toBe(200);
  complaints.mockRestore();
});
