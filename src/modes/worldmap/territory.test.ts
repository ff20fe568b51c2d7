/*
 * Drives the territory layer through a zoom and its end with a faked clock, canvas and `Path2D`,
 * so only the true or false from `draw` is checked. One city gives `build` some land, without
 * which `draw` returns false at once.
 */
import { expect, test, vi } from 'vitest';
import { hexCenter } from '../../core/map/terrain';
import { TerritoryLayer } from './territory';

test('once the player has stopped zooming, borders are sharp again, also while bosses and caravans move', () => {
  const pen = new Proxy({}, { get: () => () => {}, set: () => true }) as unknown as CanvasRenderingContext2D;
  vi.stubGlobal('Path2D', class { moveTo() {} lineTo() {} closePath() {} }); // biome-ignore format: one line
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
  const clock = vi.spyOn(performance, 'now');
  const layer = new TerritoryLayer();
  const city = { id: 1, name: 'Elm', ...hexCenter(60, 30), hall: 5, heroes: 4, top: 9, fame: 0, online: false };
  layer.build([{ ...city, lk: 0 }], () => '1, 2, 3', '', 0);
  const stretched = (at: number, scale: number): boolean => {
    clock.mockReturnValue(at);
    return layer.draw(pen, { cx: city.x, cy: city.y, scale, w: 844, h: 390, dpr: 2 }, false, '');
  };
  const turns = [stretched(1000, 2), stretched(3000, 2.2), stretched(3016, 2.4), stretched(3032, 2.5)];
  expect(turns).toEqual([false, false, true, true]);
  // The last scale change was at 3032, so 3140 is 108 ms later and still stretches; 3250 is 218 ms
  // later and redraws.
  const after = [3140, 3250, 3360].map((at) => stretched(at, 2.5));
  clock.mockRestore();
  expect(after).toEqual([true, false, false]);
});
