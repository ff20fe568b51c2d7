import { randomBytes } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { lordsOf } from '../../tests/wire/opened';
import { RealGame } from '../../tests/wire/realgame';

/** Nobody is harmed for long when the server's disk is full. */

const game = new RealGame(1500);
const lords = lordsOf(game);

test('a lord hears that his city is not saved, and when it is again', async () => {
  const { net, id } = await lords.enter('Adalet', 600);
  const told: string[] = [];
  net.onStatus = (status) => told.push(status);
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { page_count: pages } = game.db.prepare('PRAGMA page_count').get() as { page_count: number };
  game.db.exec(`PRAGMA max_page_count = ${pages}`);
  // More than what the store has left.
  net.root.log.unshift({ t: 0, msg: randomBytes(400_000).toString('hex'), kind: 'info' });
  net.due = 0;
  await vi.waitFor(() => expect(told).toEqual(['unsaved']), 60_000);

  game.db.exec('PRAGMA max_page_count = 1000000000');
  net.root.log.unshift({ t: 0, msg: 'Kept', kind: 'info' });
  net.due = 0;
  await vi.waitFor(() => expect(told).toEqual(['unsaved', 'ok']), 60_000);
  expect(game.stored(id).log.some(({ msg }) => msg === 'Kept')).toBe(true);
  // The first error counts, not those that follow from it.
  expect(complaints.mock.calls.join()).toMatch(/disk is full/);
  complaints.mockRestore();
});
