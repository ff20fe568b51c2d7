import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { GameHost, Room } from '../art/drawing/room';
import { loadLaterTexts } from '../core/i18n';
import type { CourtSetup } from '../core/types/siege';
import { closeWindows, putOnTop } from '../windows/window';
import type { Shell } from './context';
import { wireSieges } from './doors/courtbattle';
import { stoneCourt } from './doors/courtdoor';
import { wireCubeRealm } from './doors/cuberealm';
import { wireDungeons } from './doors/dungeons';
import { keepLiveDoor } from './doors/keeplive';
import { wirePictures } from './doors/pictures';
import { wireSkyMap } from './doors/skymap';
import { valeDoor } from './doors/vale';
import { type WorldDoor, wireWorldMap } from './doors/worldmap';
import { body, emptyPage, game, page, press, roomCalled } from './teststage';

/** The files of each room, which come when the line lets them through. */
const line = vi.hoisted(() => {
  const held = new Map<string, () => void>();
  return {
    release: (file: string) => held.get(file)?.(),
    async file<T>(name: string, content: () => T): Promise<T> {
      await new Promise<void>((done) => held.set(name, done));
      return content();
    },
  };
});

/** It is never done with raising its land. */
const endless = (): Room => roomCalled('room', { start: () => new Promise(() => {}) });
/** It is open from the start. */
class WorldMap {
  readonly open = true;
  constructor() {
    page.add('window');
  }
  close(): void {
    page.delete('window');
  }
}
class Designer {
  readonly name = 'court';
  isOpen = false;
  open(): void {
    this.isOpen = true;
    page.add('window');
    putOnTop(this);
  }
  close(): void {
    this.isOpen = false;
    page.delete('window');
  }
}

vi.mock('../modes/vale/open', () =>
  line.file('vale', () => ({ openAx: (_: GameHost, show: (make: () => Room) => void) => show(endless) })),
);
vi.mock('../modes/cube/open', () => line.file('cube', () => ({ loadIsland: async () => ({}), openKupView: endless })));
vi.mock('../modes/dungeon/open', () => line.file('dungeon', () => ({ openTzTour: endless })));
vi.mock('../modes/pictures/open', () => line.file('pictures', () => ({ loadResim: async () => endless })));
vi.mock('../modes/keep/open', () => line.file('keep', () => ({ loadKeepTour: async () => endless })));
vi.mock('../modes/skymap/townplan', () => ({ planTowns: async () => {} }));
vi.mock('../modes/court/open', () => line.file('siege', () => ({ openKkBattle: endless })));
vi.mock('../modes/court/designer/designer', () => line.file('court', () => ({ CourtDesigner: Designer })));
vi.mock('../modes/worldmap/window', () => line.file('world', () => ({ WorldMapWindow: WorldMap })));
vi.mock('../modes/skymap/window', () => line.file('sky', () => ({ SkyMapWindow: WorldMap })));

beforeAll(() => loadLaterTexts());
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('location', { search: '' });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  emptyPage();
});

const setup = { layout: { lv: 3 } } as CourtSetup;

const ROOMS: readonly (readonly [room: string, file: string, door: (shell: Shell) => () => void])[] = [
  ['the Vale', 'vale', (shell) => () => valeDoor(shell).open()],
  [
    'the Cube Realm',
    'cube',
    (shell) => {
      wireCubeRealm(shell);
      return () => shell.ui.windows.cube.watch?.();
    },
  ],
  [
    'a dungeon',
    'dungeon',
    (shell) => {
      wireDungeons(shell);
      return () => shell.ui.windows.tours.tzTour?.(0);
    },
  ],
  [
    'the Picture Section',
    'pictures',
    (shell) => {
      wirePictures(shell);
      return () => shell.ui.windows.tours.resimTour?.();
    },
  ],
  ['a Sky Keep', 'keep', (shell) => () => keepLiveDoor(shell, () => undefined).tour()],
  [
    'a siege',
    'siege',
    (shell) => {
      wireSieges(shell);
      return () => shell.courtViews.trial?.(setup);
    },
  ],
  [
    'the Stone Court',
    'court',
    (shell) => {
      const court = stoneCourt(shell);
      return () => court?.open();
    },
  ],
  [
    'the world map',
    'world',
    (shell) => {
      const world = wireWorldMap(shell);
      return () => world.open();
    },
  ],
  [
    'the sky map',
    'sky',
    (shell) => {
      wireSkyMap(shell, {} as WorldDoor);
      return () => shell.ui.windows.sky.open();
    },
  ],
];

test.each(ROOMS)(
  '%s can be left while it loads, gives up on a file that hangs, and needs no line to be left',
  async (_, file, door) => {
    const { shell, stage, view, ui } = game();
    const open = door(shell);
    const settle = async (): Promise<void> => {
      await vi.dynamicImportSettled();
      await vi.advanceTimersByTimeAsync(100);
    };
    const inCity = (): void => {
      expect([[...page], [...body], view.inputLocked, stage.free]).toEqual([[], [], false, true]);
    };

    open();
    await vi.advanceTimersByTimeAsync(60_000);
    inCity();
    expect(ui.toast.mock.calls).toEqual([[expect.any(String), 'err']]);

    open();
    stage.show(() => roomCalled('elsewhere'));
    line.release(file);
    await settle();
    expect([...page]).toEqual(['elsewhere']);
    press('Escape');
    inCity();

    open();
    await settle();
    expect(page.size).toBe(1);
    vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
    press('Escape');
    closeWindows();
    inCity();
    expect(ui.toast).toHaveBeenCalledOnce();
  },
);
