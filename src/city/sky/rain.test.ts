/*
 * Tests the timetable of showers, the ground that rain must cover, and which of the two layers is
 * visible, all without a renderer.
 */
import { type LineSegments, PerspectiveCamera, Scene, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { rainFootprint } from './footprint';
import { RainFx } from './rain';
import { rainAt } from './rainplan';

function cameraAt(at: Vector3, target: Vector3): PerspectiveCamera {
  const camera = new PerspectiveCamera(40, 1.5, 0.5, 1000);
  camera.position.copy(at);
  camera.lookAt(target);
  // No renderer does this here, and unproject reads the world matrix.
  camera.updateMatrixWorld();
  return camera;
}

test('showers come on time', () => {
  const times = [599, 610, 700, 790, 800, 1980, 1990];
  expect(times.map(rainAt)).toEqual([0, 0.5, 1, 0.5, 0, 0, 0.5]);
});

test('rain falls where the camera looks and no farther than asked', () => {
  const box = { x0: 0, x1: 0, z0: 0, z1: 0 };
  rainFootprint(cameraAt(new Vector3(50, 20, 0), new Vector3(150, 20, 0)), 200, 30, 1, box);
  // A level view reaches its full 200 from x 50. The camera is below the layer's top at 30, so its
  // own place counts too and gives the lower edge.
  expect(box.x1).toBeCloseTo(250);
  expect(box.x0).toBe(50);
  // The target is a hair off the vertical, as lookAt has no clear up direction straight down. What
  // is seen is narrower than 24, so the least size applies around the camera.
  rainFootprint(cameraAt(new Vector3(5, 12, 7), new Vector3(5, 0, 7.001)), 200, 1, 1, box);
  expect([box.x0 + box.x1, box.z0 + box.z1].map(Math.round)).toEqual([10, 14]);
  expect(box.x1 - box.x0).toBeCloseTo(24);
});

test('both layers show in a shower from afar, one from near, none without drops', () => {
  const scene = new Scene();
  const rain = new RainFx(scene);
  const shown = (strength: number, dist: number, fogFar = 480): boolean[] => {
    const camera = cameraAt(new Vector3(0, 0.43 * dist, 0.9 * dist), new Vector3());
    rain.update(strength, 0.03, camera, new Vector3(), fogFar);
    return scene.children.map((layer) => layer.visible);
  };
  expect(shown(1, 20)).toEqual([true, true]);
  // The near layer reaches about 93 here, so fog at 100 leaves the far one too little extra
  // ground.
  expect(shown(1, 72, 100)).toEqual([true, false]);
  expect(shown(0, 72)).toEqual([false, false]);
  rain.setDensity(0);
  expect(shown(1, 72)).toEqual([false, false]);
  // Hiding keeps the geometry, so the count of the last drawn shower is still there.
  const [near] = scene.children as LineSegments[];
  expect(near?.geometry.drawRange.count).toBeGreaterThan(100);
});
