import { afterEach, expect, inject, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../src/core/spans';
import { server } from '../src/net/address';
import { call } from '../src/net/api';
import { connect } from '../src/net/session';
import { useSockets } from './wire/realgame';

/** The server lives in a process of its own: here only the player's clock is set. */

afterEach(() => {
  vi.restoreAllMocks();
});

const FRAME_MS = 25;
const JUMPS = [10 * MINUTE_MS, 3 * HOUR_MS, 2 * DAY_MS].flatMap((jump) => [jump, -jump]);

test.each(JUMPS)('a clock that is set by %i ms neither pays nor stops the city, and it is saved', async (jump) => {
  useSockets();
  server.base = inject('url');
  const { token } = await call('passwordSignIn', {
    mode: 'register',
    name: `Clock${JUMPS.indexOf(jump)}`,
    pass: 'stronghold',
    age: 1,
  });
  const { net } = await connect(String(token));
  await net.flush(60_000);
  const [{ time }, saved, start] = [net.root, net.saved, performance.now()];
  const away = vi.fn();
  net.onOffline = away;

  const { now } = Date;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + jump);
  const frames = setInterval(() => net.update(), FRAME_MS);
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  await vi.waitFor(() => expect(net.saved).toBeGreaterThan(saved), 60_000);
  const [lived, passed] = [net.root.time - time, (performance.now() - start) / 1000];
  clearInterval(frames);
  net.close();
  expect(away).not.toHaveBeenCalled();
  // A busy machine is late with its frames, and a page may have had to catch up when the clock was set.
  expect(lived).toBeGreaterThan(passed / 2);
  expect(lived).toBeLessThan(passed + 5);
});
