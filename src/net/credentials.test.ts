import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => vi.unstubAllGlobals());

/** As the page finds it when it has been loaded anew. */
async function nextPage(): Promise<typeof import('./credentials').credentials> {
  vi.resetModules();
  return (await import('./credentials')).credentials;
}

test.each([true, false])(
  'a device without storage keeps its player for the visit (remembered: %s)',
  async (remember) => {
    for (const area of ['localStorage', 'sessionStorage']) vi.stubGlobal(area, undefined);
    vi.stubGlobal('window', { name: 'opened by another page' });
    Object.assign(await nextPage(), { remember, name: 'Ada', token: 'secret' });
    const { name, token, remember: kept } = await nextPage();
    expect([name, token, kept]).toEqual(['Ada', 'secret', remember]);
    (await nextPage()).clear();
    expect((await nextPage()).token).toBe('');
    expect(window.name).not.toContain('secret');
  },
);
