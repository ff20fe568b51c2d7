import { InstancedMesh, Matrix4, MeshLambertMaterial, Scene, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { CITY_RADII, RING_ROADS, SPOKE_ANGLES } from '../../core/map/layout';
import { seededRandom } from '../../core/rand';
import { WORLDS } from '../../core/tables/zones';
import { Town } from '../buildings/plots';
import type { CityView } from '../city';
import { loadGrown } from '../grown';
import { roadTest } from './onroad';
import { buildScatter } from './scatter';
import { curbPieces } from './street';
import { Wilds } from './wilds';

await loadGrown();

function strewn(world: 0 | 1) {
  const { zones } = WORLDS[world];
  const scene = new Scene();
  const view = { zones, scene, realm: world === 1, isle: null, decoCull: null, town: new Town(), wilds: new Wilds() };
  buildScatter({ ...view, lambert: new MeshLambertMaterial() } as unknown as CityView, seededRandom(42));
  const [matrix, spot] = [new Matrix4(), new Vector3()];
  const spots: [number, number][] = [];
  for (const mesh of scene.children) {
    if (!(mesh instanceof InstancedMesh)) continue;
    for (let i = 0; i < mesh.count; i++) {
      mesh.getMatrixAt(i, matrix);
      spot.setFromMatrixPosition(matrix);
      spots.push([spot.x, spot.z]);
    }
  }
  return { spots, zones, trees: view.town.cityTrees };
}

test.each([0, 1] as const)('the first trees keep off roads and the wall (world %i)', (world) => {
  const { spots, zones, trees } = strewn(world);
  const onRoad = roadTest(zones);
  expect(trees.length).toBeGreaterThan(5);
  expect(trees.every(([x, z]) => Math.hypot(x, z) < CITY_RADII.coreR)).toBe(true);
  const outside = spots.filter(([x, z]) => Math.hypot(x, z) > CITY_RADII.coreR + 1);
  expect(outside.length).toBeGreaterThan(world ? 40 : 1000);
  expect(outside.filter(([x, z]) => onRoad(x, z) || Math.hypot(x, z) < CITY_RADII.wallR + 5)).toEqual([]);
});

test('kerbs leave every crossing open', () => {
  const pieces = curbPieces(false);
  expect(pieces.length).toBeGreaterThan(200);
  for (const angle of SPOKE_ANGLES) {
    const [cos, sin] = [Math.cos((angle * Math.PI) / 180), Math.sin((angle * Math.PI) / 180)];
    for (const ring of RING_ROADS) {
      const inWay = pieces.filter(([ax, az, bx, bz]) => {
        const [x, z] = [(ax + bx) / 2, (az + bz) / 2];
        return Math.abs(x * cos + z * sin - ring) < 1.2 && Math.abs(z * cos - x * sin) < 1.3 && x * cos + z * sin > 0;
      });
      expect(inWay, `${angle} at ${ring}`).toEqual([]);
    }
  }
});
