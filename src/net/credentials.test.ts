import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { memoryStorage } from '../settings/memorystorage';

type Device = Map<string, string>;

const storage = (kept: Device, full = false): Storage => ({
  ...memoryStorage(kept),
  ...(full && {
    setItem() {
      throw new Error('full');
    },
  }),
});

let device: Device;
beforeEach(() => {
  device = new Map();
});
afterEach(() => vi.unstubAllGlobals());

/** A tab of that device; each call finds the page as it is when it has been loaded anew. */
function openTab(): () => Promise<typeof import('./credentials').credentials> {
  const own: Device = new Map();
  return async () => {
    vi.stubGlobal('localStorage', storage(device));
    vi.stubGlobal('sessionStorage', storage(own));
    vi.resetModules();
    return (await import('./credentials')).credentials;
  };
}

test.each([
  [false, false],
  [true, false],
  [false, true],
  [true, true],
])('two lords in two tabs stay who they are (remembered: %s, %s)', async (first, second) => {
  const [anna, bert] = [openTab(), openTab()];
  Object.assign(await anna(), { remember: first, name: 'Anna', token: 'a' });
  Object.assign(await bert(), { remember: second, name: 'Bert', token: 'b' });
  expect(await anna()).toMatchObject({ name: 'Anna', token: 'a' });
  expect(await bert()).toMatchObject({ name: 'Bert', token: 'b' });
  // A new tab gets a lord with his own sign-in, or nobody.
  const stays = second ? ['Bert', 'b'] : first ? ['Anna', 'a'] : ['Bert', ''];
  const { name, token } = await openTab()();
  expect([name, token]).toEqual(stays);

  (await anna()).clear();
  expect(await anna()).toMatchObject({ name: 'Anna', token: '' });
  expect(await bert()).toMatchObject({ name: 'Bert', token: 'b' });
  expect((await openTab()()).token).toBe(second ? 'b' : '');
});

test('a tab whose sign-in is over takes the newer one of the same lord', async () => {
  const [one, other] = [openTab(), openTab()];
  Object.assign(await one(), { name: 'Anna', token: 'old' });
  Object.assign(await other(), { name: 'Anna', token: 'new' });
  expect((await one()).token).toBe('new');
});

test.each([
  ['forbidden', undefined],
  ['full', storage(new Map(), true)],
])('where storage is %s the tab keeps its lord for the visit, out of sight of other sites', async (_what, area) => {
  const page = {
    name: '',
    history: { state: null, replaceState: (state: null) => Object.assign(page.history, { state }) },
  };
  const load = async (): Promise<typeof import('./credentials').credentials> => {
    for (const name of ['localStorage', 'sessionStorage']) vi.stubGlobal(name, area);
    vi.stubGlobal('window', page);
    vi.stubGlobal('history', page.history);
    vi.resetModules();
    return (await import('./credentials')).credentials;
  };
  Object.assign(await load(), { remember: false, name: 'Ada', token: 'secret' });
  expect(await load()).toMatchObject({ name: 'Ada', token: 'secret', remember: false });
  expect(page.name).toBe('');
  (await load()).clear();
  expect((await load()).token).toBe('');
  expect(JSON.stringify(page.history.state)).not.toContain('secret');
});
