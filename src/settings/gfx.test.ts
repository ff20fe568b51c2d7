/*
 * Checks which picture the settings yield on a given device and who hears when it changes. The
 * device tests start their own page with startOn, since gfx reads the store once as it loads;
 * later changes go through setters or a simulated battery. The last test looks at viewport text
 * alone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DAY_MS } from '../core/spans';
import { startOn } from './testdevice';
import { viewportContent } from './uiscale';

afterEach(() => vi.unstubAllGlobals());

const phone = { touch: true, pixelRatio: 3 };

// Only the listed fields are compared. High resolution would give the desk a ratio of 2, but the
// ultra look caps it at 1.5; without float buffers there is no ultra look and the 2 remains.
test.each([
  ['a desk', {}, { ultra: true, fps: 60, res: 'high', pixelRatio: 1.5, shadows: true, heroShadows: true }],
  ['a phone', phone, { ultra: false, fps: 30, res: 'mid', pixelRatio: 1.25, heroShadows: false, fieldShadows: true }],
  ['low chosen long ago', { stored: { vd_gfx: 'low' } }, { res: 'low', pixelRatio: 1, shadows: false }],
  ['nonsense stored', { stored: { vd_gfxq: 'best', vd_fps: '25' } }, { ultra: true, fps: 60 }],
  ['a device without float buffers', { stored: { vd_gfxf: '0' } }, { ultra: false, pixelRatio: 2 }],
  [
    'the saver',
    { ...phone, stored: { vd_saver: '1' } },
    { saver: true, fps: 20, res: 'low', pixelRatio: 0.75, shadowDim: true, rain: false, folk: false, fxScale: 0.5 },
  ],
])('%s gets a picture that it can hold', async (_name, device, expected) => {
  const { gfx } = await startOn(device);
  expect(gfx.quality()).toMatchObject(expected);
});

test('an ultra look that was dropped comes back after three days or when it is chosen again', async () => {
  const days = (n: number): string => String(Date.now() - n * DAY_MS);
  const fresh = await startOn({ stored: { vd_gfxdn: days(2) } });
  expect(fresh.gfx.quality().ultra).toBe(false);
  // Ultra is already the chosen level here, yet choosing it again lifts the drop.
  fresh.gfx.setGfxQuality('ultra');
  expect(fresh.gfx.quality().ultra).toBe(true);
  const later = await startOn({ stored: { vd_gfxdn: days(4) } });
  expect(later.gfx.quality().ultra).toBe(true);
});

test('listeners hear of changes once, and one that fails stops nobody', async () => {
  const { gfx } = await startOn();
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard: number[] = [];
  gfx.onQualityChange(() => {
    throw new Error('broken panel');
  });
  // Registered after the failing listener, so it hears something only if the round goes on past
  // the error.
  gfx.onQualityChange(({ fps }) => heard.push(fps));
  gfx.setFps(30);
  gfx.setFps(30);
  gfx.setFps(60);
  expect(heard).toEqual([30, 60]);
  expect(complaint).toHaveBeenCalledTimes(2);
  complaint.mockRestore();
});

test('a low battery spares itself until it is charged, and the player may overrule it', async () => {
  const { gfx, charge } = await startOn({ ...phone, battery: { level: 0.5, charging: false } });
  const notices: string[] = [];
  gfx.onAutoSaver((source) => notices.push(source));
  const saving = (level: number, charging = false): boolean => {
    charge(level, charging);
    return gfx.isSaver();
  };
  // The saver turns on below 20 percent and off at 25, so 22 gives false on the way down but true
  // after 19.
  expect([saving(0.22), saving(0.19), saving(0.22), saving(0.25)]).toEqual([false, true, true, false]);
  expect([saving(0.1), saving(0.1, true)]).toEqual([true, false]);
  // Charging lifts the phone's own 30 frames to 60.
  expect(gfx.quality().fps).toBe(60);
  expect(notices).toEqual(['battery', 'battery']);
  expect(saving(0.1)).toBe(true);
  gfx.dismissAutoSaver();
  expect(saving(0.05)).toBe(false);
  // Takes back the dismissal and looks at the battery at once, which is still at 5 percent.
  gfx.setBattSave(true);
  expect(gfx.isSaver()).toBe(true);
});

test('the interface scale goes through the viewport', () => {
  // 400 / 0.9 rounds to 444, and 400 / 444 gives 0.9009.
  expect(viewportContent(0.9, 400)).toBe('width=444, initial-scale=0.9009, viewport-fit=cover');
  expect(viewportContent(1, 400)).toContain('width=device-width');
});
