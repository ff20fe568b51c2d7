/*
 * Runs the batcher over small three.js scenes and judges it by its counts, by the layers of the
 * meshes and by what the batched mesh is about to draw. No graphics card takes part: the render
 * and shadow hooks are called by hand with a stub renderer. One helper updates world matrices and
 * then the batcher for a whole group; the other feeds in lighter forms whose corner counts tell
 * which one was picked. A moved or edited mesh needs an update before the batch knows of it, and a
 * form is chosen when a hook runs.
 */
import {
  type BatchedMesh,
  BoxGeometry,
  BufferGeometry,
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
  const batch = new InstanceBatcher(scene, [material]);
  const pass = (times = 1): void => {
    for (let i = 0; i < times; i++) {
      // World matrices come first, because the batcher takes them as they are and would otherwise
      // place a moved mesh where it stood before.
      scene.updateMatrixWorld();
      batch.update([root]);
    }
  };
  pass();
  return { scene, root, meshes, batch, pass, first: meshes[0] as Mesh };
}

/**
 * That layer and no other: a mesh still on layer 0 too would be drawn by itself as well as by the
 * batch.
 */
const isTaken = (mesh: Mesh): boolean => mesh.layers.mask === 2 ** HIDDEN_LAYER;
/** A box of one material, as the mesh kit makes them. */
function boxOf(segments = 1): BufferGeometry {
  const geometry = new BoxGeometry(1, 1, 1, segments, segments, segments);
  // A BoxGeometry comes with a draw group for each side, and a mesh whose geometry has groups is
  // given back.
  geometry.clearGroups();
  return geometry;
}
/**
 * Shared by tests that leave its shape alone; those that edit a geometry make their own, or the
 * edit would carry over.
 */
const box = boxOf();

test('meshes of one layout share a batch, whatever their shape, and leave it with their building', () => {
  const { batch, meshes, root, pass, scene } = stage(box, box, new SphereGeometry());
  // Box and sphere both have the signature |normal3F|position3F|uv2F, so two different geometries
  // still make a single draw.
  expect([batch.count, batch.draws, meshes.every(isTaken)]).toEqual([3, 1, true]);
  // Receiving shadows is a property of a whole mesh in three.js, not of an instance, so this one
  // can't stay in the same draw.
  (meshes[1] as Mesh).receiveShadow = true;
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

test('what never rests gets a batch of its own; what rests in between stays', () => {
  const { batch, meshes, pass } = stage(box, box, box);
  const [walker, ...runners] = meshes;
  const run = (frames: number): void => {
    for (let i = 0; i < frames; i++) {
      for (const runner of runners) runner.position.x += 1;
      // It moves in every second frame and so rests in between, while the runners move in each
      // one.
      if (walker && i % 2) walker.position.x += 1;
      pass();
    }
  };
  run(85);
  expect(batch.draws).toBe(1);
  run(100);
  expect([batch.count, batch.draws, meshes.every(isTaken)]).toEqual([3, 2, true]);
});

test('a herd is drawn together however long it walks', () => {
  const scene = new Scene();
  const herd = [new Mesh(box, material), new Mesh(box, material)];
  scene.add(...herd);
  const batch = new InstanceBatcher(scene, [material], null, true);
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
  // A box of 4 segments has 6 * 25 = 150 positions where the slot holds 24, so refresh returns
  // false.
  first.geometry.setAttribute('position', large.getAttribute('position'));
  pass(2);
  expect(isTaken(first)).toBe(false);
});

/** Boxes with so many segments along an edge, drawn in one batch whose lighter forms lack all but the first of them. */
function lightened(...segments: readonly number[]) {
  const scene = new Scene();
  // Without an index a box of n segments has 36 * n² vertices, 2916 for 9, so the root of a count
  // over 36 gives its segments back.
  const meshes = segments.map((count) => new Mesh(boxOf(count).toNonIndexed(), material));
  for (const mesh of meshes) mesh.castShadow = true;
  const batch = new InstanceBatcher(scene, [material], (_shape, take) => {
    // Place 0 holds form 1 with 8 segments and place 7 form 8 with one, so form f shows 9 - f
    // segments. Each corner is number 7, which lets a test look up the very vertex it should find.
    take([8, 7, 6, 5, 4, 3, 2, 1].map((count) => new BufferGeometry().setIndex(Array(36 * count ** 2).fill(7))));
  });
  const show = (...shown: readonly Mesh[]): void => {
    scene.add(...shown);
    batch.update(shown);
  };
  show(...meshes);
  const drawn = scene.children.find((child): child is BatchedMesh => 'isBatchedMesh' in child) as BatchedMesh;
  const camera = new PerspectiveCamera(40);
  const renderer = { getDrawingBufferSize: (size: Vector2) => size.set(800, 400) } as unknown as WebGLRenderer;
  const range = (instance: number) => drawn.getGeometryRangeAt(drawn.getGeometryIdAt(instance));
  const look = (distance: number): void => {
    camera.position.z = distance;
    // Also fills matrixWorldInverse, which the render hook reads and no renderer updates here.
    camera.updateMatrixWorld();
    drawn.onBeforeRender(renderer, scene, camera, drawn.geometry, material, null as never);
  };
  /** Segments along an edge of a box as it is drawn from so far. */
  const from = (distance: number, instance = 0): number => {
    look(distance);
    return Math.sqrt(range(instance).count / 36);
  };
  const shadow = (): number => {
    drawn.onBeforeShadow(renderer, scene, camera, camera, drawn.geometry, material, null as never);
    const segments = Math.sqrt(range(0).count / 36);
    // Gives the eye its own draw lists back; without it the next look would find those of the sun.
    drawn.onAfterShadow(renderer, scene, camera, camera, drawn.geometry, material, null as never);
    return segments;
  };
  /** What the card gets to draw for an eye at this distance: segments along an edge of each box. */
  const seen = (distance: number): readonly number[] => {
    look(distance);
    const { _multiDrawCounts: counts, _multiDrawCount: length } = drawn as BatchedMesh & {
      readonly _multiDrawCounts: Int32Array;
      readonly _multiDrawCount: number;
    };
    // The list has room for more instances than are drawn, and what lies past the length is no
    // part of this pass.
    return Array.from(counts.slice(0, length), (count) => Math.sqrt(count / 36));
  };
  /** Where the first corner of what is drawn lies. */
  const corner = (instance: number): readonly number[] => {
    // The index of the batch counts vertices from its own start, so this finds the shape wherever
    // it lies.
    const at = drawn.geometry.index?.getX(range(instance).start) ?? 0;
    return Array.from(drawn.geometry.getAttribute('position').array.slice(3 * at, 3 * at + 3));
  };
  return { meshes, batch, show, from, shadow, corner, seen };
}

test('what is far away or throws a shadow is drawn in its lighter form, and an edited shape in none of the old ones', () => {
  const { meshes, batch, from, shadow } = lightened(9);
  expect([400, 200, 120, 70, 45, 25, 5].map((distance) => from(distance))).toEqual([3, 4, 5, 6, 7, 8, 9]);
  // The eye last stood at 5 and saw form 0, yet the shadow takes form 7; from 400 it goes from
  // form 6 to form 8.
  expect(shadow()).toBe(2);
  from(400);
  expect(shadow()).toBe(1);
  (meshes[0] as Mesh).geometry.getAttribute('position').needsUpdate = true;
  batch.update(meshes);
  // Refresh drops the old forms and asks for no new ones, so the full shape is drawn even from
  // afar.
  expect(from(400)).toBe(9);
});

test('lighter forms are made of corners of their own shape, also when that moves up into the room of another one', () => {
  const { meshes, show, from, corner } = lightened(9, 10);
  const [leaving, staying] = [meshes[0] as Mesh, meshes[1] as Mesh];
  // A copy, since the array is by now a view into the batch, whose contents may move.
  const seventh = Array.from(staying.geometry.getAttribute('position').array.slice(21, 24));
  from(400);
  expect(corner(1)).toEqual(seventh);
  leaving.removeFromParent();
  // Releases the leaving shape first, so that its room counts as dead when the box of 12 asks for
  // 5184 vertices. If the batch is full, closeUp moves the shapes and rebuilds their forms for the
  // new distances.
  show(staying);
  show(staying, new Mesh(boxOf(12).toNonIndexed(), material));
  expect(from(400, 1)).toBe(3);
  expect(corner(1)).toEqual(seventh);
});

test('a resting eye keeps what it sees while shadows are drawn, and notices who moves away or leaves', () => {
  const { meshes, show, seen, shadow } = lightened(9, 9);
  const [still, mover] = [meshes[0] as Mesh, meshes[1] as Mesh];
  // Of the two only one throws a shadow.
  mover.castShadow = false;
  show(still, mover);
  expect(seen(45)).toEqual([7, 7]);
  shadow();
  // The eye hasn't moved, so the hook returns early and the lists must still be its own, not the
  // sun's with one caster.
  expect(seen(45)).toEqual([7, 7]);
  // Behind the eye at 45, which looks towards negative z. Setting the matrix marks the batch as
  // changed, so even a resting eye sorts anew.
  mover.matrixWorld.setPosition(0, 0, 90);
  show(still, mover);
  expect(seen(45)).toEqual([7]);
  still.removeFromParent();
  show(mover);
  expect(seen(45)).toEqual([]);
});

test('a place that has been calm for long is looked through less often, but not when its building makes room for another', () => {
  const { root, first, batch, pass } = stage(box);
  pass(60);
  expect([root.layers.mask, isTaken(first)]).toEqual([2 ** HIDDEN_LAYER, true]);
  root.clear();
  const next = new Mesh(box, material);
  root.add(next);
  pass();
  expect([batch.count, isTaken(first), isTaken(next)]).toEqual([1, false, true]);
  // What moves again is followed within a few pictures, and what a batch can't draw is met by the renderer.
  pass(60);
  next.material = new MeshBasicMaterial();
  // Several passes, as a calm place isn't looked through in each one.
  pass(5);
  expect([batch.count, root.layers.mask]).toEqual([0, 1]);
});

test('lighter forms that come late are drawn also where nothing moves', () => {
  const scene = new Scene();
  const mesh = new Mesh(boxOf(9).toNonIndexed(), material);
  let bring = (): void => {};
  const batch = new InstanceBatcher(scene, [material], (_shape, take) => {
    // All eight forms have 36 corners, so the result doesn't depend on which of them the distance
    // picks.
    bring = () => take(Array.from({ length: 8 }, () => new BufferGeometry().setIndex(Array(36).fill(7))));
  });
  scene.add(mesh);
  batch.update([mesh]);
  const drawn = scene.children.find((child): child is BatchedMesh => 'isBatchedMesh' in child) as BatchedMesh;
  const camera = new PerspectiveCamera(40);
  camera.position.z = 400;
  camera.updateMatrixWorld();
  const renderer = { getDrawingBufferSize: (size: Vector2) => size.set(800, 400) } as unknown as WebGLRenderer;
  const corners = (): number => {
    drawn.onBeforeRender(renderer, scene, camera, drawn.geometry, material, null as never);
    return drawn.getGeometryRangeAt(drawn.getGeometryIdAt(0)).count;
  };
  expect(corners()).toBe(36 * 81);
  bring();
  // The camera is where it was, so only the mark that take leaves on the mesh makes the hook
  // choose again.
  expect(corners()).toBe(36);
});

test('a shape keeps its numbers wherever they lie: in the batch, moved there, and on its own again', () => {
  const shapes = [3, 20, 4, 5, 24].map(boxOf);
  // Copied before any batch exists, because lodging swaps each array for a view into the batch.
  const numbers = shapes.map((shape) => Array.from(shape.getAttribute('position').array));
  const { root, meshes, pass, scene } = stage(...shapes.slice(0, 3));
  const keep = (): boolean[] =>
    shapes.map((shape, i) => shape.getAttribute('position').array.every((value, at) => value === numbers[i]?.[at]));
  const inBatch = (): boolean[] => {
    const batch = scene.children.find((one) => 'isBatchedMesh' in one) as BatchedMesh;
    // Looked up at each call, since a batch that grows gets new arrays.
    const { buffer } = batch.geometry.getAttribute('position').array;
    return shapes.map((shape) => shape.getAttribute('position').array.buffer === buffer);
  };
  const all = shapes.map(() => true);
  expect([keep(), inBatch()]).toEqual([all, [true, true, true, false, false]]);
  // The second one leaves a gap, and the last one needs more room than there is.
  root.remove(meshes[1] as Mesh);
  pass();
  root.add(...shapes.slice(3).map((shape) => new Mesh(shape, material)));
  pass();
  // The shapes left need 96 + 150 + 216 + 3750 = 4212 vertices, above the 4096 that a batch has at
  // least. The removed one was given a copy of its numbers before its place was freed.
  expect([keep(), inBatch()]).toEqual([all, [true, false, true, true, true]]);
});
