import { expect, test, vi } from 'vitest';
import type { SkyMapOptions, SkyMapWindow } from '../../modes/skymap/window';
import { emptyPage, game } from '../teststage';
import { wireSkyMap } from './skymap';
import type { WorldDoor } from './worldmap';

const opened = vi.hoisted(() => [] as SkyMapOptions[]);
vi.mock('../../modes/skymap/window', () => ({
  SkyMapWindow: class {
    constructor(opts: SkyMapOptions) {
      opened.push(opts);
    }
  },
}));
const written = vi.hoisted(() => ({ html: '' }));
vi.mock('../../modes/mapkit/mapwindow', () => ({
  setCard(_: unknown, html: string) {
    written.html = html;
  },
}));
const { renderCard } = await import('../../modes/skymap/card');

const ADA = { id: 1, name: 'Ada', sky: [500, 500] };
const BEN = { id: 2, name: 'Ben', sky: [700, 700] };

test.each([
  ['his own', null, 'Ben', 'Your city'],
  ['the one that he visits', 2, 'Ada', 'You are watching'],
])("the map of the Sky Isles marks a lord's city once, and says that it is %s", async (_, watchId, other, said) => {
  emptyPage();
  vi.stubGlobal('location', { search: '' });
  const { shell, ui } = game();
  const mine = { x: 700, y: 700 };
  Object.assign(ui, { watching: watchId && 'Ben', account: 'Ada' });
  const world = { snapshot: async () => ({ me: 1, cities: [ADA, BEN] }) } as unknown as WorldDoor;
  wireSkyMap({ ...shell, watchId, root: { realm: { sky: mine } } } as never, world);
  shell.ui.windows.sky.open();
  await vi.waitFor(() => expect(opened.length).toBeGreaterThan(0));
  const opts = opened.pop() as SkyMapOptions;
  expect((await opts.others?.())?.map(({ name }) => name)).toEqual([other]);
  renderCard({ opts, sel: { k: 'city', c: opts.mine, own: true } } as unknown as SkyMapWindow);
  expect(written.html).toContain(said);
});
