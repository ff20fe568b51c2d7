import { Color } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { putOnTop } from '../../windows/window';
import type { Shell } from '../context';
import { makeHost } from './hosts';

const page = new Set<string>();
beforeEach(() => {
  page.clear();
  const classList = { add: (name: string) => page.add(name), remove: (name: string) => page.delete(name) };
  vi.stubGlobal('document', { body: { classList }, getElementById: () => null });
});

function fakeShell() {
  const renderer = {
    toneMapping: 4,
    toneMappingExposure: 1.2,
    outputColorSpace: 'srgb',
    autoClear: true,
    shadowMap: { enabled: true, type: 2, autoUpdate: false, needsUpdate: false },
    clear: new Color(0x102030),
    getClearColor: (into: Color) => into.copy(renderer.clear),
    getClearAlpha: () => 1,
    setClearColor: (color: Color) => renderer.clear.copy(color),
    setRenderTarget: vi.fn(),
  };
  const view = { renderer, inputLocked: false, lair: null, holdPost: vi.fn(), invalidate: vi.fn() };
  const ui = { redraw: vi.fn(), toast: vi.fn() };
  const shell = { view, ui, heldFrame: null } as unknown as Shell;
  return { shell, host: makeHost(shell), view, renderer, ui };
}

test('the city gets its renderer back as it was, however often views have taken it over', () => {
  const { shell, host, view, renderer } = fakeShell();
  host.leave();
  expect(view.holdPost).not.toHaveBeenCalled();

  const frame = vi.fn();
  host.enter(() => {});
  renderer.toneMapping = 0;
  renderer.clear.set(0xffffff);
  renderer.shadowMap.autoUpdate = true;
  host.enter(frame);
  expect([shell.heldFrame, view.inputLocked, page.has('axon')]).toEqual([frame, true, true]);

  host.leave();
  expect([shell.heldFrame, view.inputLocked, page.has('axon')]).toEqual([null, false, false]);
  expect([renderer.toneMapping, renderer.clear.getHex(), renderer.shadowMap.autoUpdate]).toEqual([4, 0x102030, false]);
  expect(renderer.shadowMap.needsUpdate).toBe(true);
});

test('a view that fails on its way in leaves the city playable', () => {
  const { shell, host, view, ui } = fakeShell();
  view.holdPost.mockImplementationOnce(() => {
    view.inputLocked = true;
    throw new Error('no memory');
  });
  expect(() => host.enter(() => {})).toThrow('no memory');
  shell.failView();
  expect(view.inputLocked).toBe(false);
  expect(ui.toast).toHaveBeenCalledWith(expect.any(String), 'err');
});

test('a view closes the windows, but not the one in which it is shown', () => {
  const { host } = fakeShell();
  const overlay = { isOpen: true, close: vi.fn() };
  putOnTop(overlay);
  host.enter(() => {}, true);
  expect(overlay.close).not.toHaveBeenCalled();
  host.enter(() => {});
  expect(overlay.close).toHaveBeenCalled();
});
