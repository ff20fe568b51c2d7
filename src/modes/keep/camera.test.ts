import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { camStep } from './camera';
import { KeepSpace } from './space';
import { addPosts, spot } from './spots';
import { type KeepLiveView, viewState } from './view';
import { groundY } from './walk';

vi.stubGlobal('matchMedia', () => ({ matches: true }));

test.each([0, 1] as const)('however near two fingers bring one, the camera stays out of the stone of keep %i', (k) => {
  const space = new KeepSpace(k);
  addPosts(space);
  const world = Object.assign(space, { R: Math.max(...space.K.prof) });
  const sun = { position: new Vector3(), target: { position: new Vector3() } };
  const camera = new PerspectiveCamera();
  for (const { id } of space.zones) {
    const { x, y, z } = spot(space, id, 0);
    for (let yaw = 0; yaw < 6.3; yaw += 0.35) {
      const view = { ...viewState(0), world, camera, sun, free: true, yaw, pitch: 0.22 };
      view.focus.set(x, y, z);
      view.dist = view.reach.near;
      for (let i = 0; i < 60; i++) camStep(view as unknown as KeepLiveView, 0.05);
      const { position: at } = camera;
      expect(at.y).toBeGreaterThan(groundY(space, at.x, at.z, at.y) + 5);
      expect(space.post(at.x, at.z, 1, at.y)).toBe(false);
    }
  }
});
