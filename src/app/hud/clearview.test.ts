import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { CityCam, focus, placeCamera } from '../../city/camera';
import type { CityView } from '../../city/city';
import { buildingSpot } from '../../core/map/layout';
import type { Selection } from '../../core/types/selection';

const [WIDTH, HEIGHT, TOP] = [390, 844, 320];
vi.stubGlobal('matchMedia', () => ({ matches: true }));
vi.stubGlobal('innerHeight', HEIGHT);
const { clearOfPanel } = await import('./clearview');

const side = { getBoundingClientRect: () => ({ top: TOP, height: HEIGHT - TOP }) } as HTMLElement;

function viewOf(selected: Selection): CityView {
  const camera = new PerspectiveCamera(40, WIDTH / HEIGHT, 0.5, 1000);
  const view = { camera, cam: new CityCam(), shows: {}, selected, invalidate() {} };
  const whole = view as unknown as CityView;
  whole.focus = (x, z) => focus(whole, x, z);
  placeCamera(whole);
  return whole;
}

test.each([
  ['a plot that was tapped', { kind: 'plot', id: 3 }, undefined],
  ['a monster that the camera was sent to', { kind: 'monster', id: 9, at: [90, -60] }, [90, -60]],
] as const)('on an upright phone %s stands above its panel', (_, selected, sent) => {
  const view = viewOf(selected);
  if (sent) view.focus(...sent);
  // A plot in the middle of the screen lies under the panel.
  else view.focus(...buildingSpot(selected.id));
  clearOfPanel(view, side);
  placeCamera(view);
  const [x, z] = sent ?? buildingSpot(selected.id);
  const { x: across, y: up } = new Vector3(x, 0, z).project(view.camera);
  const y = ((1 - up) / 2) * HEIGHT;
  expect(y).toBeGreaterThan(0.4 * TOP);
  expect(y).toBeLessThan(0.8 * TOP);
  expect(Math.abs(across)).toBeLessThan(0.1);
});
