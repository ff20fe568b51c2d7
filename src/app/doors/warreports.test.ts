import { beforeEach, expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { openModal, refreshModal } from '../../windows/dialogs/frame';
import { dialogPlace, entered, leftBehind, showAgain } from '../../windows/stepback';
import type { AutoDialog } from '../../windows/uitypes';
import type { Shell } from '../context';
import { warReports } from './warreports';

vi.mock('../../windows/dialogs/frame', () => ({
  openModal: vi.fn(),
  closeModal: vi.fn(),
  refreshModal: vi.fn((_ui: object, html: string) => html),
}));
const answer = vi.hoisted((): { err?: string; list?: readonly object[] } => ({ err: 'net' }));
vi.mock('../../net/api', () => ({ call: async () => answer }));
beforeEach(() => void vi.mocked(openModal).mockClear());
const session = { serverNow: () => 0, news: { last: {} }, listen(_: string, _hear: (war: object) => void): void {} };

test('a battle that ends while its lord reads the reports stands there at once', async () => {
  let hear = (_war: object): void => {};
  const listens = { ...session, serverNow: () => 0, listen: (_: string, then: typeof hear) => void (hear = then) };
  const modalBox = { scrollTop: 0, querySelector: () => ({}) };
  const ui = { modalOpen: true, modalBox, home: newCity(1), windows: {}, pxModal: { k: 'reports' }, pxSet() {} };
  const reports = warReports({ ui, session: listens } as unknown as Shell);
  Object.assign(answer, { err: undefined, list: [] });
  reports.open();
  const pages = (): number => vi.mocked(openModal).mock.calls.length;
  await vi.waitFor(() => expect(pages()).toBe(2));
  hear({ lastReport: 7 });
  await vi.waitFor(() => expect(pages()).toBe(3));
  // Nothing has ended since.
  hear({ lastReport: 7 });
  await new Promise((done) => setTimeout(done, 20));
  expect(pages()).toBe(3);
});

test('how long ago a battle was follows the clock while its lord reads the reports', async () => {
  let now = 0;
  const modalBox = { scrollTop: 0, querySelector: () => ({}) };
  const ui = { modalOpen: true, modalBox, home: newCity(1), windows: {}, pxModal: { k: 'reports' }, pxSet() {} };
  const reports = warReports({ ui, session: { ...session, serverNow: () => now } } as unknown as Shell);
  Object.assign(answer, { err: undefined, list: [{ id: 1, time: 0, seen: true, side: 'def', foe: 'Bo' }] });
  reports.open();
  await vi.waitFor(() => expect(openModal).toHaveBeenCalledTimes(2));
  now = 14 * 60_000;
  reports.update?.(2);
  expect(vi.mocked(refreshModal).mock.lastCall?.[1]).toContain('14 min');
});

test('whoever is led back to the reports and leaves them while they load is where he had opened them', async () => {
  const map = { name: 'map', isOpen: false, open: vi.fn() };
  const ui = { modalOpen: true, modalBox: {}, home: newCity(1), windows: {}, pxModal: null as AutoDialog | null };
  const named = (k: string, re: () => void, _: string, open: () => void): void => {
    ui.pxModal = { k, re, open };
    entered(dialogPlace(ui));
  };
  vi.mocked(openModal).mockImplementation(() => {
    ui.pxModal = null;
    entered(dialogPlace(ui));
  });
  const reports = warReports({ ui: Object.assign(ui, { pxSet: named }), session } as unknown as Shell);
  showAgain(map);
  reports.open();
  await vi.waitFor(() => expect(openModal).toHaveBeenCalledTimes(2));
  const list = dialogPlace(ui);
  ui.modalOpen = false;
  // After a fight, on a slow line.
  showAgain(list);
  ui.modalOpen = true;
  const waiting = dialogPlace(ui);
  ui.modalOpen = false;
  map.open.mockClear();
  leftBehind(waiting);
  expect([map.open.mock.calls.length, vi.mocked(openModal).mock.calls.length]).toEqual([1, 3]);
});
