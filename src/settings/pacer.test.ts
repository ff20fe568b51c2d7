import { afterEach, expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../core/spans';
import type { PacedView } from './pacer';
import { startOn } from './testdevice';

afterEach(() => vi.unstubAllGlobals());

interface Scene {
  act: { movers: number; fight: number; big: number; still: boolean };
  inputLocked: boolean;
  showing: boolean;
}

const view = ({ act, ...scene }: Partial<Scene>): PacedView => ({
  canvas: {} as HTMLCanvasElement,
  cam: { target: { x: 0, z: 0 }, dist: 70, yaw: 0, pitch: 1 },
  drawing: { ...(act && { act }), drawn: 0, skipped: 0 },
  selected: null,
  inputLocked: false,
  showing: false,
  invalidate: () => {},
  ...scene,
});

const calm = { movers: 0, fight: 0, big: 0, still: false };
const still = { ...calm, still: true };

test.each([
  ['a still city on a desk', false, { act: still }, 5, 15],
  ['the same after a long rest', false, { act: still }, 30, 15],
  ['a calm city on a desk after a long rest', false, { act: calm }, 30, 30],
  ['a still city on a phone', true, { act: still }, 5, 10],
  ['a calm city on a phone', true, { act: calm }, 5, 15],
  ['the same after a long rest', true, { act: calm }, 30, 12],
  ['three walkers on a phone', true, { act: { ...calm, movers: 3 } }, 5, 15],
  ['four walkers on a phone', true, { act: { ...calm, movers: 4 } }, 5, 30],
  ['a great battle, untouched for long', true, { act: { ...calm, fight: 2, big: 1 } }, 30, 30],
  ['a show, untouched for long', true, { act: still, showing: true }, 30, 30],
  ['right after a touch', true, { act: still }, 1, 30],
])('%s', async (_name, touch, scene, seconds, fps) => {
  const { pacer } = await startOn({ touch });
  pacer.attachPace(view(scene), () => false);
  expect(pacer.paceFps(1000 + seconds * 1000)).toBe(fps);
});

test('great events keep the full rate for a while, and a quiet film rests when nobody touches it', async () => {
  const { pacer } = await startOn({ touch: true });
  const scene = { act: still, inputLocked: false, showing: false };
  const city = view(scene);
  pacer.attachPace(city, () => false);
  pacer.paceEvents([{ t: 'hit' }]);
  expect(pacer.paceFps(5500)).toBe(10);
  pacer.paceEvents([{ t: 'hit' }, { t: 'boss' }]);
  expect([pacer.paceFps(5500), pacer.paceFps(8000)]).toEqual([30, 10]);
  Object.assign(city, { inputLocked: true });
  expect(pacer.paceFps(MINUTE_MS)).toBe(30);
  pacer.setQuiet(true);
  expect(pacer.paceFps(MINUTE_MS)).toBe(20);
});

test.each([
  ['40', 12],
  ['abc', 12],
  ['6', 6],
])('the stored idle rate %s', async (vd_idle, fps) => {
  const { pacer } = await startOn({ touch: true, stored: { vd_idle } });
  pacer.attachPace(view({ act: calm }), () => false);
  expect(pacer.paceFps(40_000)).toBe(fps);
});
