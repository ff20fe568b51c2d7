import { expect, test, vi } from 'vitest';
import type { Shell } from './context';
import { routeDeepLink } from './deeplinks';

vi.mock('../windows/dialogs/frame', () => ({ closeModal: () => {} }));

function shellWith(parts: object = {}) {
  const done: string[] = [];
  const waiting: (() => void)[] = [];
  const ui = {
    act: (name: string, value = '') => done.push(`${name} ${value}`.trim()),
    toast: () => done.push('closed'),
    later: (step: () => void) => waiting.push(step),
    complete: Promise.resolve(),
    windows: { pvp: { open: (...args: unknown[]) => done.push(`pvp ${args.join(' ')}`) } },
  };
  return { shell: { ui, watchId: null, stage: { room: null }, ...parts } as unknown as Shell, done, waiting };
}

test.each([
  [{ go: 'world' }, ['world']],
  [{ go: 'rally', rally: '12' }, ['rallyJoin 12']],
  [{ go: 'rally', rally: '0' }, []],
  [{ go: 'dm', uid: 'x' }, []],
  [{ go: 'keep' }, ['pvp keep true']],
  [{ go: 'hunt' }, ['closed']],
  [{ go: 'constructor' }, []],
  [{}, []],
])('a tap on %o leads to %o', async (tap, expected) => {
  const { shell, done } = shellWith();
  routeDeepLink(shell, tap);
  await shell.ui.complete;
  expect(done).toEqual(expected);
});

test('a tap waits for the view that has the screen, and does nothing for a watcher', () => {
  const { shell, done, waiting } = shellWith({ stage: { room: {} } });
  routeDeepLink(shell, { go: 'world' });
  expect(done).toEqual([]);
  Object.assign(shell, { stage: { room: null } });
  for (const step of waiting) step();
  expect(done).toEqual(['world']);

  // He already is where this one would lead him.
  const fighter = shellWith({ stage: { room: {} } });
  vi.stubGlobal('document', { getElementById: (id: string) => (id === 'klv' ? {} : null) });
  routeDeepLink(fighter.shell, { go: 'keep' });
  vi.unstubAllGlobals();
  expect(fighter.waiting).toEqual([]);

  const watcher = shellWith({ watchId: 7 });
  routeDeepLink(watcher.shell, { go: 'world' });
  expect(watcher.done).toEqual([]);
});
