/*
 * Checks how shapes are gathered into groves, which of their copies are drawn and when they lose
 * their shadows. Rows of things go through a `DecoCuller` into `Groves`, and each look updates the
 * matrices, then the culler, before it reads the grove's draw lists. No graphics card is needed:
 * the tests call the render hooks themselves, in the renderer's order, and a fake extension
 * records the draw. Since the `ask` given to `Groves` does nothing, there are no lighter forms and
 * each count is that of the whole shape.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  InstancedMesh,
  type Material,
  Matrix4,
  type Mesh,
  MeshBasicMaterial,
  PerspectiveCamera,
  Scene,
  SphereGeometry,
  type Vector2,
  type WebGLRenderer,
} from 'three';
import { expect, test } from 'vitest';
import { DecoCuller } from './culler';
import { Groves } from './grove';

/**
 * Shared on purpose: `Groves.suits` compares materials by identity.
 */
const material = new MeshBasicMaterial();

/** A row of things 10 m apart, along which the camera looks from its start. */
function row(shape: BufferGeometry, count: number): InstancedMesh {
  const mesh = new InstancedMesh(shape.toNonIndexed(), material, count);
  for (let i = 0; i < count; i++) mesh.setMatrixAt(i, new Matrix4().makeTranslation(i * 10, 0, 0));
  return mesh;
}

test('all shapes of a land are drawn in one call, each at the places that are seen', () => {
  const scene = new Scene();
  const [boxes, balls] = [row(new BoxGeometry(), 100), row(new SphereGeometry(1, 4, 2), 3)];
  const culler = new DecoCuller(scene, null, new Groves(scene, material, () => {}));
  for (const mesh of [boxes, balls]) {
    scene.add(mesh);
    culler.add(mesh);
  }
  const camera = new PerspectiveCamera(40, 1, 0.5, 300);
  const drawn: (readonly number[])[] = [];
  const multi = {
    // Reached only if the grove hasn't put its instanced call in place; the empty entry would then
    // fail the expectations.
    multiDrawElementsWEBGL: () => drawn.push([]),
    multiDrawElementsInstancedWEBGL: (...[, counts, , , , , copies, , length]: readonly Int32Array[]) => {
      // The lists have room for 256 shapes, so only the first `length` entries count. Each shape
      // gives a pair: its corners, then its copies.
      const all = Array.from({ length: Number(length) }, (_, i) => [counts?.[i] ?? 0, copies?.[i] ?? 0]);
      drawn.push(all.flat());
    },
  };
  const renderer = {
    getDrawingBufferSize: (size: Vector2) => size.set(400, 400),
    extensions: { get: () => multi },
  } as unknown as WebGLRenderer;
  const look = (x: number, toward: number): readonly number[] => {
    camera.position.set(x, 1, 0);
    camera.lookAt(toward, 1, 0);
    // The camera isn't in the scene, so updating the scene would not reach it.
    camera.updateMatrixWorld();
    scene.updateMatrixWorld();
    culler.update(camera, null);
    const groves = scene.children.filter((thing) => thing !== boxes && thing !== balls && thing.visible) as Mesh[];
    if (!groves.length) return [];
    expect(groves).toHaveLength(1);
    const [grove] = groves as [Mesh];
    grove.onBeforeRender(renderer, scene, camera, grove.geometry, material as Material, null as never);
    // Has to be looked up after `onBeforeRender`, which swaps this method for one that repeats
    // each shape; `onAfterRender` puts the old one back.
    (multi.multiDrawElementsWEBGL as (...all: unknown[]) => void)(4, ...callOf(grove));
    grove.onAfterRender(renderer, scene, camera, grove.geometry, material as Material, null as never);
    return drawn.at(-1) ?? [];
  };
  const [round, near, corners, ahead] = look(-1, 1);
  // The ball has 8 triangles, so 24 corners, and the box 12, so 36.
  expect([round, near, corners]).toEqual([24, 3, 36]);
  // The view ends 300 m away and the boxes stand 10 m apart, so about 30 of the 100 are in reach.
  expect(ahead).toBeGreaterThan(25);
  expect(ahead).toBeLessThan(40);
  // The balls at 0, 10 and 20 m are behind the camera, and a shape without seen copies gets no
  // entry.
  expect(look(500, 501)).toEqual([36, expect.any(Number)]);
  scene.remove(boxes);
  expect(look(-1, 1)).toEqual([24, 3]);
  expect(look(-20, -30)).toEqual([]);
  scene.remove(balls);
  look(-1, 1);
  // The look before this is only for its update: a grove that has lost its last shape is disposed
  // of and leaves the scene.
  expect(scene.children).toHaveLength(0);
});

test('a land seen from afar loses its shadows and stays in its grove', () => {
  const scene = new Scene();
  const culler = new DecoCuller(scene, null, new Groves(scene, material, () => {}));
  const [boxes, balls] = [row(new BoxGeometry(), 2), row(new SphereGeometry(1, 4, 2), 2)];
  boxes.castShadow = true;
  scene.add(boxes, balls);
  for (const mesh of [boxes, balls]) culler.add(mesh);
  const camera = new PerspectiveCamera(40, 1, 0.5, 300);
  camera.position.set(5, 60, 0);
  camera.lookAt(5, 0, 0);
  // A new object each time, so the method swapped by `onBeforeShadow` doesn't carry over to the
  // next look.
  const renderer = { extensions: { get: () => ({}) } } as unknown as WebGLRenderer;
  const look = (): readonly [grove: Mesh, shades: boolean, corners: readonly unknown[]] => {
    scene.updateMatrixWorld();
    camera.updateMatrixWorld();
    culler.update(camera, null);
    const [grove, ...others] = scene.children.slice(2) as [Mesh, ...Mesh[]];
    expect(others).toEqual([]);
    grove.onBeforeShadow(renderer, scene, camera, camera, grove.geometry, material, null as never);
    const [counts] = callOf(grove) as [Int32Array];
    // Copied, because the grove writes the next look into the same array; sorted, because the
    // order of the shapes doesn't matter here.
    return [grove, grove.castShadow, [...counts.slice(0, 2)].sort((a, b) => b - a)];
  };
  const [near, ...shaded] = look();
  // The balls cast nothing: they keep their entry in the shadow pass, but with 0 corners.
  expect(shaded).toEqual([true, [36, 0]]);
  boxes.castShadow = false;
  const [afar, ...bare] = look();
  expect(bare).toEqual([false, [0, 0]]);
  expect(afar).toBe(near);
});

test('what brings a change of the shader along is drawn apart from what has none', () => {
  const scene = new Scene();
  const culler = new DecoCuller(scene, null, new Groves(scene, material, () => {}));
  const patch = { key: 'apart', fn: () => {} };
  const rows = [1, 2, 3].map((size) => row(new BoxGeometry(size), 2));
  // The very same object for both, as a grove compares patches by identity; so these two rows
  // share one grove despite their sizes.
  for (const one of rows.slice(1)) one.geometry.userData.patch = patch;
  scene.add(...rows);
  for (const one of rows) culler.add(one);
  scene.updateMatrixWorld();
  culler.update(new PerspectiveCamera(), null);
  const groves = scene.children.slice(rows.length) as Mesh[];
  expect(groves.map(({ geometry }) => geometry.userData.patch)).toEqual([patch, undefined]);
});

/** What the library hands over to draw a batch. */
function callOf(grove: Mesh): readonly unknown[] {
  // Must keep the order of arguments of `multiDrawElementsWEBGL` after the mode, since the grove
  // passes them on by position.
  const {
    _multiDrawStarts: starts,
    _multiDrawCounts: counts,
    _multiDrawCount: length,
  } = grove as Mesh & Record<'_multiDrawStarts' | '_multiDrawCounts' | '_multiDrawCount', unknown>;
  return [counts, 0, 5125, starts, 0, length];
}
