/*
 * Builds real isles through the terrain code, one for each biome and one without a site, and
 * checks where their builders put things. Plants and islets are collected by a stage that only
 * records what it is handed, so nothing is rendered. The last test runs a single hand-made rock
 * through floatIslets and asks the batch whether it is shown.
 */
import {
  BatchedMesh,
  BoxGeometry,
  type BufferGeometry,
  Frustum,
  MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
} from 'three';
import { expect, test } from 'vitest';
import { skySite } from '../../core/map/skysites';
import { beltAt } from '../../core/map/zonegeo';
import { REALM_ZONES } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import { zoneRoads } from '../../game/land/isleterrain';
import { buildFlora, buildPeaks } from './flora';
import { RealmIsle } from './isle';
import { buildIslets, buildRimIslets, floatIslets } from './islets';
import type { IsleItem, IsleStage, Islet } from './stage';

const roads = zoneRoads(REALM_ZONES);

/** Places with a cliff, a river that falls over it and a ley line, one for each biome; and one without anything. */
const SITES = { cloud: [168, 525], crystal: [259, 672], bloom: [812, 1106], frost: [322, 245], ember: [119, 1064] };
const isles = Object.entries(SITES).map(
  ([name, [x = 0, y = 0]]) => [name, new RealmIsle(skySite(x, y), roads)] as const,
);
const plain = new RealmIsle(null, roads);

/**
 * Runs the scattering builders in the order RealmIsle.build uses, on a stage with just the two
 * members they need here. The rim islets get a constant 0.5 for their random source, so their
 * shapes and heights carry no roughness.
 */
function planted(isle: RealmIsle) {
  const items: IsleItem[] = [];
  const islets: Islet[] = [];
  const stage = {
    islets,
    inst: (_: BufferGeometry, list: readonly IsleItem[]) => items.push(...list),
  } as unknown as IsleStage;
  buildFlora(isle, stage);
  if (isle.peak) buildPeaks(isle, stage, isle.peak);
  buildIslets(isle, stage);
  if (isle.rim) buildRimIslets(isle, stage, () => 0.5);
  return { items, islets };
}

test.each([...isles, ['none', plain] as const])(
  'the wild land keeps off water, light, roads and cliff (%s)',
  (_, isle) => {
    const { items, islets } = planted(isle);
    expect(items.length).toBeGreaterThan(500);
    // A margin of 7 means at least 7 m to the cliff and no river, ley line or road bit at that
    // spot.
    const wrong = items.filter(({ x, z }) => !isle.clear(x, z, 7) || beltAt(x, z) <= 6);
    expect(wrong).toEqual([]);
    expect(islets.length).toBeGreaterThan(15);
    for (const { geometry } of islets) {
      for (const name of ['position', 'normal', 'color']) {
        expect(geometry.getAttribute(name).array.every(Number.isFinite), name).toBe(true);
      }
    }
  },
);

test.each(isles)('river and ley line stay free, and the cliff ends the land (%s)', (_, isle) => {
  const { river, fall } = isle;
  if (!river || !fall) throw new Error('this place should have a waterfall');
  for (const [x, z] of river.filter((_, i) => i % 10 === 0)) {
    if (Math.hypot(x, z) < 500) expect(isle.clear(x, z, 0)).toBe(false);
  }
  const at = (along: number, out: number): Point => isle.linePt(along, out);
  for (const along of [-300, -40, 0, 170]) {
    expect(isle.edge(...at(along, 0))).toBeCloseTo(0);
    // Negative distances lead inland: 8 m from the cliff must fail a margin of 9, and 11 m one of
    // 12.
    expect(isle.clear(...at(along, -8), 9)).toBe(false);
    expect(isle.clear(...at(along, -11), 12)).toBe(false);
  }
  expect(isle.fallDist(fall.x, fall.z)).toBeCloseTo(0);
  // fallDist gives up beyond 40 m from the fall, so 41 m has to be endless.
  expect(isle.fallDist(fall.x + 41, fall.z)).toBe(Number.POSITIVE_INFINITY);
});

test('without a place on the map the land has no end', () => {
  expect([plain.edge(900, 900), plain.mapVoid, plain.mapLey]).toEqual([Number.POSITIVE_INFINITY, null, null]);
});

test.each([
  ['far above', true, 320, 0.78],
  ['below, where it would be a shade without a thing', false, 80, 0.78],
  ['below that sees the sky', true, 255, 0.16],
])('a rock that hangs over the land is drawn for a camera %s: %s', (_, drawn, dist, pitch) => {
  let batch: BatchedMesh | undefined;
  const add = <T extends Object3D>(thing: T): T => {
    if (thing instanceof BatchedMesh) batch = thing;
    return thing;
  };
  // The box is made non-indexed because floatIslets reserves no room for indices.
  const rock = {
    x: -145,
    y: 61,
    z: 93,
    r: 10,
    ph: 0,
    ry: 0,
    spin: 0,
    near: 110,
    geometry: new BoxGeometry().toNonIndexed(),
  };
  const piece = floatIslets({ add, lambert: new MeshBasicMaterial(), islets: [rock] } as unknown as IsleStage);
  const camera = new PerspectiveCamera(40);
  // With pitch 0.78 the upper corners look down by about 0.40, so the eye must be over 110 * 0.40
  // = 43 m above the rock's foot at 61 - 20 = 41. A distance of 320 puts it at 225 and passes; 80
  // puts it at 56 and fails. With pitch 0.16 the corners look upward, which passes at once.
  camera.position.set(0, dist * Math.sin(pitch), dist * Math.cos(pitch));
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  piece.update?.({ dt: 0, t: 0, camera, frustum: new Frustum(), daylight: 1, night: 0 });
  expect(batch?.getVisibleAt(0)).toBe(drawn);
});
