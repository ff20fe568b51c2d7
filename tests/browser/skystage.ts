/*
 * Puts a map window on an otherwise empty page and hands the test its strings as window.sky.
 * browse() opens it for a lord who has a city, found() for one who still needs a site; both go
 * through open(), which closes the map before. Callbacks write into calls, and refusals feeds the
 * answers to foundings.
 */
import { drawnSky, type SkyIsle } from '../../src/core/map/isles';
import { MINUTE_MS } from '../../src/core/spans';
import { BOSS_SPOT } from '../../src/modes/skymap/spots';
import { type SkyMapOptions, SkyMapWindow } from '../../src/modes/skymap/window';
import type { KeepOverview } from '../../src/net/records/keep';

/** Runs in the page: the map of the Sky Isles, without city and server behind it. */

const owner = { id: 7, tag: 'SUN', name: 'Sun <b>Guard</b>', banner: 4 };
/**
 * One keep with a lord and one without. The names and the decree carry tags, so a card that took
 * them for markup would show it.
 */
const keeps = [
  { id: 0, owner, lord: 'Ada', nick: 'Rock', decree: 'No <i>war</i>' },
  { id: 1, owner: null },
];

const sky = {
  SKY_ISLES: drawnSky().isles,
  BOSS_SPOT,
  /** What the map has called, in order. */
  calls: [] as unknown[][],
  /** Answers of the next foundings. */
  refusals: [] as string[],
  map: null as SkyMapWindow | null,

  open(options: SkyMapOptions): void {
    sky.map?.close();
    sky.map = new SkyMapWindow(options);
  },
  browse(): void {
    const now = Date.now();
    // The window began a minute ago and lasts ten more, so it is war whenever the test runs.
    const war = { now, state: 'war', win: { from: now - MINUTE_MS, to: now + 600_000 }, keeps };
    const { x, y } = drawnSky().isles[30] as SkyIsle;
    sky.open({
      mine: { x, y, name: 'Ada' },
      keeps: async () => war as unknown as KeepOverview,
      boss: async () => ({ hp: 3e8, max: 1e9 }),
      others: async () => [{ x: x + 14, y, name: '<img src=x>', tag: 'SUN' }],
      onWorld: () => void sky.calls.push(['world']),
      onBoss: () => void sky.calls.push(['boss']),
      onKeep: () => void sky.calls.push(['keep']),
      onKeepLive: (keep, info) => void sky.calls.push(['live', keep, info.state]),
    });
  },
  found(): void {
    sky.open({
      place: {
        cost: '3M',
        costOk: true,
        pop: '50 / 50',
        popOk: true,
        cross: 0,
        doubt: 'Nobody can cross yet',
        err: () => undefined,
        // The try is written down before it is answered. With no refusal left, shift() gives
        // undefined, which the map takes for success.
        async found(x, y) {
          sky.calls.push(['found', x, y]);
          return sky.refusals.shift();
        },
      },
    });
  },
};

declare global {
  interface Window {
    sky: typeof sky;
  }
}
document.body.replaceChildren();
window.sky = sky;
