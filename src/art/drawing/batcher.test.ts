import {
  type BatchedMesh,
  BoxGeometry,
  type BufferGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  PerspectiveCamera,
  Scene,
  SphereGeometry,
  type Vector2,
  type WebGLRenderer,
} from 'three';
import { expect, test } from 'vitest';
import { InstanceBatcher } from './batcher';
import { HIDDEN_LAYER } from './variants';

const material = new MeshBasicMaterial();

function stage(...geometries: BufferGeometry[]) {
  const scene = new Scene();
  const root = new Group();
  const meshes = geometries.map((geometry) => new Mesh(geometry, material));
  root.add(...meshes);
  scene.add(root);
  const batch = new InstanceBatcher(scene, material);
  const pass = (times = 1): void => {
    for (let i = 0; i < times; i++) {
      scene.updateMatrixWorld();
      batch.update([root]);
    }
  };
  pass();
  return { scene, root, meshes, batch, pass, first: meshes[0] as Mesh };
}

const isTaken = (mesh: Mesh): boolean => mesh.layers.mask === 2 ** HIDDEN_LAYER;
/** A box of one material, as the mesh kit makes them. */
function boxOf(segments = 1): BufferGeometry {
  const geometry = new BoxGeometry(1, 1, 1, segments, segments, segments);
  geometry.clearGroups();
  return geometry;
}
const box = boxOf();

test('meshes of one layout share a batch, whatever their shape, and leave it with their building', () => {
  const { batch, meshes, root, pass, scene } = stage(box, box, new SphereGeometry());
  expect([batch.count, batch.draws, meshes.every(isTaken)]).toEqual([3, 1, true]);
  (meshes[1] as Mesh).castShadow = true;
  pass();
  expect([batch.count, batch.draws]).toEqual([3, 2]);
  scene.remove(root);
  pass();
  expect([batch.count, meshes.some(isTaken)]).toEqual([0, false]);
  scene.add(root);
  pass();
  expect(batch.count).toBe(3);
});

test.each<[string, (mesh: Mesh) => void]>([
  [
    'another material',
    (mesh) => {
      mesh.material = new MeshBasicMaterial();
    },
  ],
  ['a draw group', (mesh) => mesh.geometry.addGroup(0, 3)],
  [
    'a branch that asks to be left alone',
    (mesh) => {
      mesh.userData.noBatch = true;
    },
  ],
])('%s gives a mesh back', (_name, change) => {
  const { first, pass, batch } = stage(boxOf());
  change(first);
  pass();
  expect([batch.count, isTaken(first)]).toEqual([0, false]);
});

test('what never rests is drawn on its own for good; what rests in between stays', () => {
  const { meshes, first: runner, pass } = stage(box, box);
  const walker = meshes[1] as Mesh;
  for (let i = 0; i < 95; i++) {
    runner.position.x += 1;
    if (i % 2) walker.position.x += 1;
    pass();
  }
  expect([isTaken(runner), isTaken(walker)]).toEqual([false, true]);
  pass(5);
  expect(isTaken(runner)).toBe(false);
});

test('a herd is drawn together however long it walks', () => {
  const scene = new Scene();
  const herd = [new Mesh(box, material), new Mesh(box, material)];
  scene.add(...herd);
  const batch = new InstanceBatcher(scene, material, null, true);
  for (let i = 0; i < 200; i++) {
    for (const one of herd) one.position.x += 0.1;
    scene.updateMatrixWorld();
    batch.update(herd);
  }
  expect([batch.count, batch.draws, herd.every(isTaken)]).toEqual([2, 1, true]);
});

test('an edited geometry is taken again as long as it fits', () => {
  const { first, pass } = stage(boxOf());
  first.geometry.getAttribute('position').needsUpdate = true;
  pass();
  expect(isTaken(first)).toBe(true);
  const large = boxOf(4);
  first.geometry.setAttribute('position', large.getAttribute('position'));
  pass(2);
  expect(isTaken(first)).toBe(false);
});

test('what is far away or throws a shadow is drawn in its lighter form, and an edited shape in none of the old ones', () => {
  const scene = new Scene();
  const loose = (segments: number): BufferGeometry => boxOf(segments).toNonIndexed();
  const mesh = new Mesh(loose(9), material);
  scene.add(mesh);
  const batch = new InstanceBatcher(scene, material, (_geometry, take) => take([8, 7, 6, 5, 4, 3, 2, 1].map(loose)));
  batch.update([mesh]);
  const drawn = scene.children.find((child): child is BatchedMesh => 'isBatchedMesh' in child) as BatchedMesh;
  const camera = new PerspectiveCamera(40);
  const renderer = { getDrawingBufferSize: (size: Vector2) => size.set(800, 400) } as unknown as WebGLRenderer;
  /** Segments along an edge of the box as it is drawn from so far. */
  const segments = (): number => Math.sqrt((drawn.getGeometryRangeAt(drawn.getGeometryIdAt(0))?.vertexCount ?? 0) / 36);
  const from = (distance: number): number => {
    camera.position.z = distance;
    camera.updateMatrixWorld();
    drawn.onBeforeRender(renderer, scene, camera, drawn.geometry, material, null as never);
    return segments();
  };
  const shadow = (): number => {
    drawn.onBeforeShadow(renderer, scene, camera, camera, drawn.geometry, material, null as never);
    return segments();
  };
  expect([400, 200, 120, 70, 45, 25, 5].map(from)).toEqual([3, 4, 5, 6, 7, 8, 9]);
  expect(shadow()).toBe(2);
  from(400);
  expect(shadow()).toBe(1);
  mesh.geometry.getAttribute('position').needsUpdate = true;
  batch.update([mesh]);
  expect(from(400)).toBe(9);
});
