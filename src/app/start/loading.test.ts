import { expect, test, vi } from 'vitest';

const come = vi.hoisted(() => ({ words: (): void => {}, parts: [] as string[], read: [] as string[] }));

vi.mock('../../core/i18n', () => ({
  UI_LANG: 'en',
  t: (key: string) => come.read.push(key),
  UNITS: new Map(),
  loadTexts: () =>
    new Promise<void>((done) => {
      come.words = done;
    }),
}));
vi.mock('../../city/ground/homeground', () => ({ paintHome() {} }));
vi.mock('../../city/grownparts', () => ({ grown: come.parts.push('grown') }));
vi.mock('../picture', () => ({ loadRest() {}, raiseBeyond() {}, city: come.parts.push('city') }));
vi.mock('../enter', () => ({ interface: come.parts.push('interface') }));

test('nothing of the city loads before its words, also for whoever comes through the portal', async () => {
  vi.stubGlobal('document', { querySelector: () => null });
  const { loadAhead, loadInterface } = await import('./loading');
  void loadAhead(false, {}, Promise.resolve());
  void loadInterface();
  await new Promise((done) => setTimeout(done, 100));
  expect(come.parts).toEqual([]);
  come.words();
  await vi.waitFor(() => expect([...come.parts].sort()).toEqual(['city', 'grown', 'interface']));
});

test('the start screen brings no tables along: they would keep the names of their words', async () => {
  await import('../startup');
  expect(come.read).toEqual([]);
});
