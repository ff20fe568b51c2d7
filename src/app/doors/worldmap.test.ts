import { expect, test, vi } from 'vitest';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { WorldMapOptions } from '../../modes/worldmap/window';
import type { WorldSnapshot } from '../../net/records/world';
import { buttonOf } from '../../windows/action';
import { putOnTop } from '../../windows/window';
import type { Shell } from '../context';
import { wireFights } from './fights';
import { warReports } from './warreports';
import { askForPlace, type WorldDoor, wireWorldMap } from './worldmap';

const maps = vi.hoisted((): WorldMapOptions[] => []);
vi.mock('../../modes/worldmap/window', () => ({
  WorldMapWindow: class {
    open = true;
    constructor(options: WorldMapOptions) {
      maps.push(options);
    }
    close(): void {
      this.open = false;
    }
  },
}));
vi.mock('../../net/api', () => ({ call: async () => ({ list: [{ id: 5, boss: 2, side: 'att' }] }) }));
vi.mock('../../windows/windows', () => ({ addWindow() {} }));
vi.mock('../../windows/dialogs/frame', () => ({ closeModal: ({ onModalClose }: Shell['ui']) => onModalClose?.() }));

test('a lord without a place is asked for one, however late the server answers', async () => {
  vi.useFakeTimers();
  const answers: (Partial<WorldSnapshot> | null)[] = [null, null, { placed: false }];
  const place = vi.fn();
  const door = { snapshot: async () => answers.shift() ?? null, place } as unknown as WorldDoor;
  const held: Promise<unknown>[] = [];
  const ui = {
    complete: Promise.resolve(),
    later: (step: () => void) => step(),
    hold: (operation: Promise<unknown>) => held.push(operation),
  };
  const shell = { ui, placed: true, session: { halted: false } } as unknown as Shell;

  askForPlace(shell, door);
  expect(shell.placed).toBe(false);
  await vi.advanceTimersByTimeAsync(8000);
  // The game doesn't wait any longer.
  await held[0];
  expect([shell.placed, place.mock.calls.length]).toEqual([true, 0]);
  await vi.advanceTimersByTimeAsync(5000);
  expect([shell.placed, place.mock.calls.length]).toEqual([false, 1]);
  vi.useRealTimers();
});

/** Nothing else is open, and every file comes. */
const stage = {
  room: null,
  async fetch<T>(map: Promise<T>, put: (map: T) => void) {
    put(await map);
    return true;
  },
};

test('the last fight against a boss plays at once, and after it the map comes back with the boss', async () => {
  const fight = { show: true };
  const played = vi.fn();
  let back = (): void => {};
  const fights = {
    report: async () => fight,
    returnTo(way: () => void) {
      back = way;
    },
  };
  const session = { listen() {}, news: { last: {} } };
  const ui = { onWatchFight: played };
  const door = wireWorldMap({ ui, session, stage, fights, root: {}, watchId: null } as unknown as Shell);

  door.open();
  await vi.waitFor(() => expect(maps).toHaveLength(1));
  maps[0]?.war?.onBossFight(2);
  await vi.waitFor(() => expect(played).toHaveBeenCalledWith(fight));
  expect(door.shown).toBeNull();
  back();
  await vi.waitFor(() => expect(maps[1]?.focus).toEqual({ boss: 2 }));
});

test('a chat that stands open on a desk doesn’t hide the buttons by which a lord founds his city', async () => {
  maps.length = 0;
  const chat = {
    name: 'chat',
    isOpen: true,
    close(): void {
      this.isOpen = false;
    },
  };
  putOnTop(chat);
  const session = { listen() {}, news: { last: {} } };
  const shell = { ui: { hold() {} }, session, stage, root: {}, watchId: null } as unknown as Shell;
  wireWorldMap(shell).place();
  await vi.waitFor(() => expect(maps).toHaveLength(1));
  expect(chat.isOpen).toBe(false);
});

test('whoever presses "Revenge" in reports that he opened from the map sees that city', async () => {
  maps.length = 0;
  const shell = {
    ui: {},
    view: {},
    root: {},
    watchId: null,
    session: { listen() {}, news: { last: {} } },
    stage,
  } as unknown as Shell;
  wireFights(shell);
  const door = wireWorldMap(shell);
  const back = vi.fn();
  shell.fights?.returnTo(back);
  door.open({ city: 3, mode: 'raid' });
  await vi.waitFor(() => expect(maps.map(({ focus }) => focus)).toEqual([{ city: 3, mode: 'raid' }]));
  await new Promise((done) => setTimeout(done));
  expect(back).not.toHaveBeenCalled();
});

test('whoever watches a fight from over the map finds it again afterwards, with the city that he had open', async () => {
  maps.length = 0;
  const watch = vi.fn();
  const shell = {
    ui: { windows: { fight: { open: watch } } },
    view: {},
    root: {},
    watchId: null,
    session: { listen() {}, news: { last: {} } },
    stage,
  } as unknown as Shell;
  wireFights(shell);
  const door = wireWorldMap(shell);
  door.open();
  await vi.waitFor(() => expect(maps).toHaveLength(1));
  Object.assign(door.shown ?? {}, { sel: { id: 3 } });
  shell.fights?.tell({} as BattleRecord);
  expect([watch.mock.calls.length, door.shown]).toEqual([1, null]);
  shell.ui.onModalClose?.();
  await vi.waitFor(() => expect(maps[1]?.focus).toEqual({ city: 3 }));
});

test('the map doesn’t come back over the fight that a card over it leads to, but after it', async () => {
  maps.length = 0;
  const told = vi.fn(() => void Object.assign(shell.ui, { modalOpen: true }));
  const shell = {
    ui: { windows: { fight: { open: told } } },
    view: {},
    root: {},
    watchId: null,
    session: { listen() {}, news: { last: {} } },
    stage,
  } as unknown as Shell;
  wireFights(shell);
  let come = (_: BattleRecord): void => {};
  Object.assign(shell.fights ?? {}, { report: () => new Promise((done) => (come = done)) });
  const door = wireWorldMap(shell);
  door.open();
  await vi.waitFor(() => expect(maps).toHaveLength(1));
  shell.ui.onAside?.();
  // The card closes, and asks for the fight.
  shell.ui.onModalClose?.();
  const { lastFight = expect.unreachable } = warReports(shell).actions ?? {};
  buttonOf(lastFight).run('boss 2', {} as Element);
  await new Promise((done) => setTimeout(done, 10));
  come({} as BattleRecord);
  await vi.waitFor(() => expect(told).toHaveBeenCalledOnce());
  await new Promise((done) => setTimeout(done, 10));
  expect(maps).toHaveLength(1);
  Object.assign(shell.ui, { modalOpen: false });
  shell.ui.onModalClose?.();
  await vi.waitFor(() => expect(maps).toHaveLength(2));
});

test('the map doesn’t come back over what the report of his absence has led him to in his city', async () => {
  const back = async (chosen?: object): Promise<boolean> => {
    maps.length = 0;
    const view = { selected: null };
    const shell = {
      ui: {},
      view,
      root: {},
      watchId: null,
      session: { listen() {}, news: { last: {} } },
      stage,
    } as unknown as Shell;
    wireFights(shell);
    const door = wireWorldMap(shell);
    door.open();
    await vi.waitFor(() => expect(maps).toHaveLength(1));
    shell.ui.onAside?.();
    shell.ui.onModalClose?.();
    if (chosen) Object.assign(view, { selected: chosen });
    await new Promise((done) => setTimeout(done, 10));
    return maps.length > 1;
  };
  expect([await back(), await back({ kind: 'plot', id: 0 })]).toEqual([true, false]);
});
