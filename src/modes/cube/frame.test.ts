/*
 * Runs the real view and its frames against a make-believe page and a clock set by hand. It checks
 * that the clock alone does not start a phase: floors and news must stay as they are until the
 * city's own state has advanced.
 */
import { expect, test, vi } from 'vitest';
import { advanceCube } from '../../game/cube/phases';
import { CUBE_WEEK_PHASES, cubePhaseStart } from '../../game/cube/record';
import { inSlices } from '../../settings/slices';
import { islandAt } from './testnight';
import type { CubeRealmOptions } from './types';

/**
 * Filled by the mocked feed and banner. As t gives back its key, the lines can be compared with
 * keys.
 */
const news: string[] = [];
vi.mock('../../core/i18n', async (load) => ({ ...(await load<object>()), t: (key: string) => key }));
vi.mock('./tags', () => ({ stepTags() {} }));
vi.mock('./hud', async (load) => {
  const tell = (_view: unknown, line: string): void => void news.push(line);
  return { ...(await load<object>()), feed: tell, banner: tell, dropPassing() {}, stepHud() {} };
});

/** Stands for whatever of a page is asked for: nothing is seen of it. */
function blank(): object {
  // With then undefined, a blank is not taken for a promise; otherwise awaiting one would never
  // end. Pixel data needs a real array to write to, and toPrimitive lets sums with a blank come
  // out as numbers.
  const own = new Map<PropertyKey, unknown>([
    ['dataset', {}],
    ['then', undefined],
    ['createImageData', (w: number, h: number) => ({ data: new Uint8ClampedArray(4 * w * h) })],
    [Symbol.toPrimitive, () => 0],
  ]);
  // The target is a function because a proxy can be called only if its target can.
  const self: object = new Proxy(() => {}, {
    get: (_, name) => (own.has(name) ? own.get(name) : self),
    // Always true: a set trap that returns false makes the assignment throw in strict code.
    set: (_, name, value) => Boolean(own.set(name, value)),
    apply: () => self,
  });
  return self;
}

test('a phase begins once, when the server tells of it, and until then towers stand as the last one has left them', async () => {
  vi.stubGlobal('document', { createElement: blank, createElementNS: blank, hidden: false });
  // Imported only now, so that modules which touch the document while loading find the stub.
  const [{ buildIsland }, { CubeRealmView }, { firstStep, frame }] = await Promise.all([
    import('./ground'),
    import('./view'),
    import('./frame'),
  ]);
  // The night after it costs floors.
  const first = 40;
  const { city } = islandAt(first);
  let now = 0;
  const at = (phase: number, seconds: number): void => {
    now = cubePhaseStart(CUBE_WEEK_PHASES * 10 + phase) + 1000 * seconds;
  };
  at(first, 1190);
  const host = { renderer: blank(), sfx() {}, audio: { frame() {} } };
  const options = { built: await inSlices(buildIsland()), host, s: () => city, now: () => now };
  const view = new CubeRealmView(options as unknown as CubeRealmOptions);
  Object.assign(view, { fx: blank() });
  await inSlices(firstStep(view));
  const look = (phase: number, seconds: number) => {
    at(phase, seconds);
    frame(view, 0.05);
    return view.towers.map(({ floors }) => floors);
  };
  for (const [phase, banner] of [
    [41, 'kupv.nightBan'],
    [42, 'kupv.dayBan'],
  ] as const) {
    const end = look(phase - 1, 1199);
    news.length = 0;
    // The clock is in the new phase but the city is not yet, so neither floors nor news may
    // change.
    expect([look(phase, 0.1), look(phase, 1)]).toEqual([end, end]);
    // The line was gone for longer.
    expect(look(phase, 30)).toEqual(end);
    expect(news).toEqual([]);
    // Plays the server's part. The first frame after it still shows the old floors, and by the
    // second the banner must have come exactly once.
    advanceCube(city, CUBE_WEEK_PHASES * 10 + phase);
    expect(look(phase, 31)).toEqual(end);
    look(phase, 32);
    expect(news).toEqual([banner]);
  }
});
