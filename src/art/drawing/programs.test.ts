/*
 * Checks that waiting for programs ends when one is given back meanwhile, using a stub with just
 * the renderer members that `readyPrograms` needs here.
 */
import { BoxGeometry, Mesh, MeshBasicMaterial, PerspectiveCamera, Scene, type WebGLRenderer } from 'three';
import { expect, test, vi } from 'vitest';
import { readyPrograms } from './programs';

test('nobody waits for the program of what has been given back', async () => {
  const program: { program?: object; isReady(): boolean | null; getUniforms(): void } = {
    program: {},
    // False means still compiling and keeps the polling going; null, once the handle is gone, ends
    // it.
    isReady: () => (program.program ? false : null),
    getUniforms: vi.fn(),
  };
  const R = {
    shadowMap: { enabled: false },
    setRenderTarget() {},
    compile: vi.fn(),
    properties: { get: () => ({ programs: new Map([['look', program]]) }) },
  };
  const mesh = new Mesh(new BoxGeometry(), new MeshBasicMaterial());
  const drawing = { R: R as unknown as WebGLRenderer, scene: new Scene(), camera: new PerspectiveCamera() };
  const ready = vi.fn();
  const done = readyPrograms(drawing, undefined, mesh).then(ready);
  await vi.waitFor(() => expect(R.compile).toHaveBeenCalled());
  expect(ready).not.toHaveBeenCalled();
  delete program.program;
  await done;
  // Programs without a handle are filtered out before names are read.
  expect(program.getUniforms).not.toHaveBeenCalled();
});
