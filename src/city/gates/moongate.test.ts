/*
 * Checks the gate's bolts, its tint of the sky, its light on the land and its drift around a ring,
 * without a renderer. A stubbed canvas lets the textures be made, and a frustum wide enough for
 * everything keeps sight from deciding the results. Time passes only through the dt given to
 * `update`, so lifetimes can be stepped exactly.
 */
import { Frustum, Matrix4, OrthographicCamera } from 'three';
import { beforeAll, expect, test, vi } from 'vitest';
import { LandLook } from '../../art/models/landlook';
import { beltPoint, sectorPoint } from '../../core/map/zonegeo';
import { REALM_ZONES, ZONES, type Zone } from '../../core/tables/zones';
import { ValeGate } from './moongate';

const HIGHLANDS = ZONES[6] as Zone;
const RIFT = REALM_ZONES[5] as Zone;
/** Sees everything. */
const all = new Frustum().setFromProjectionMatrix(
  new Matrix4().copy(new OrthographicCamera(-999, 999, 999, -999, -999, 999).projectionMatrix),
);

// The constructor paints its glow textures through `document`, so the stub must stand before any
// gate is made. It offers just the pen calls that are needed.
beforeAll(() => {
  const pen = { createRadialGradient: () => ({ addColorStop: () => {} }), fillRect: () => {} };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
});

test('lightning strikes only under an open moon, six bolts at most, and goes with the moon', () => {
  const gate = new ValeGate(HIGHLANDS);
  gate.bolt(0, 0, true);
  expect(gate.bolts).toHaveLength(0);
  gate.setOpen(true);
  const { x, z } = gate.anchor.position;
  gate.bolt(x + 100, z, false);
  gate.bolt(x, z + 50, true);
  const starts = gate.bolts.map(({ start }) => [start.x - x, start.y, start.z - z].map((v) => Math.round(v)));
  // The first strike is 100 from the moon and starts 45 from its target, hence 55 from the moon.
  // The second is 50 away, within 70, and starts at the moon itself.
  expect(starts).toEqual([[55, 58, 0], [0, 58, 0]]); // biome-ignore format: places
  const [first] = gate.bolts;
  // Two bolts are there already, so the fifth of these is the seventh and pushes out the first.
  for (let i = 0; i < 5; i++) gate.bolt(x, z, true);
  expect(gate.bolts).toHaveLength(6);
  expect(gate.bolts).not.toContain(first);
  // The small bolt is gone, so all six live 1.1 seconds: still there at 0.7, over at 1.2.
  gate.update(0.7, x, z, all);
  expect(gate.bolts).toHaveLength(6);
  gate.update(0.5, x, z, all);
  expect(gate.bolts).toHaveLength(0);
  gate.bolt(x, z, true);
  gate.setOpen(false);
  expect([gate.bolts.length, gate.live(all), gate.update(0.1, x, z, all)]).toEqual([0, false, 0]);
});

test('the sky is red over the hunting ground and clears on the way out', () => {
  const gate = new ValeGate(HIGHLANDS);
  gate.setOpen(true);
  const tint = (depth: number) => gate.update(0, ...sectorPoint(HIGHLANDS, depth, 0), all);
  expect(tint(0.5)).toBe(1);
  const near = tint(-0.1);
  expect(near).toBeGreaterThan(0);
  expect(near).toBeLessThan(1);
  expect(tint(-0.5)).toBe(0);
});

test('the land shines red while the moon is up, most at night and when lightning strikes', () => {
  const gate = new ValeGate(HIGHLANDS);
  const land = new LandLook();
  const light = (daylight: number): number => {
    gate.shineOn(land, daylight);
    return land.uniforms.uLandMoon.value.w;
  };
  expect(light(0)).toBe(0);
  gate.setOpen(true);
  const [noon, night] = [light(1), light(0)];
  expect(noon).toBeGreaterThan(0);
  expect(night).toBeGreaterThan(noon);
  gate.bolt(0, 0, true);
  expect(light(0)).toBeGreaterThan(night);
  gate.setOpen(false);
  expect(light(0)).toBe(0);
});

test('over a ring around the city it drifts to where the camera looks, whichever way is shorter', () => {
  const gate = new ValeGate(RIFT);
  gate.setOpen(true);
  const [x, z] = beltPoint(RIFT, 0.5, -150);
  const angle = () => (Math.atan2(gate.anchor.position.z, gate.anchor.position.x) * 180) / Math.PI;
  // This camera is about 14 from the middle, too near to lead the moon, which stays at the zone's
  // own angle.
  gate.update(1, 10, 10, all);
  expect(angle()).toBeCloseTo(165, 0);
  gate.update(0.1, x, z, all);
  // From 165 to -150 the short way is 45 degrees upwards through 180, so the first step must raise
  // the angle.
  expect(angle()).toBeGreaterThan(165);
  // Each step closes 6 percent of the gap, and the moon rests once it is within half a degree.
  for (let i = 0; i < 100; i++) gate.update(0.1, x, z, all);
  expect(angle()).toBeCloseTo(-150, 0);
});
