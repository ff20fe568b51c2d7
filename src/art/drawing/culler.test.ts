import {
  BoxGeometry,
  BufferAttribute,
  type BufferGeometry,
  Color,
  DirectionalLight,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  PerspectiveCamera,
  Scene,
  type Vector2,
  type WebGLRenderer,
} from 'three';
import { expect, test } from 'vitest';
import { DecoCuller } from './culler';
import type { askForms } from './forms';
import { drawInTime } from './variants';

/** A row of boxes 10 m apart, and a camera that looks along it from its start. */
function stage(count = 100, ask: typeof askForms | null = null) {
  const scene = new Scene();
  // Handed to the culler but not yet to the scene: each test adds it when it wants it drawn, since
  // an update draws nothing for a source outside the scene.
  const trees = new InstancedMesh(new BoxGeometry().toNonIndexed(), new MeshBasicMaterial(), count);
  for (let i = 0; i < count; i++) trees.setMatrixAt(i, new Matrix4().makeTranslation(i * 10, 0, 0));
  const camera = new PerspectiveCamera(40, 1, 0.5, 300);
  const culler = new DecoCuller(scene, ask);
  culler.add(trees);
  const look = (x: number, toward: number): number => {
    camera.position.set(x, 1, 0);
    camera.lookAt(toward, 1, 0);
    // The culler reads world matrices and doesn't refresh them, so both must be up to date before
    // the update.
    camera.updateMatrixWorld();
    scene.updateMatrixWorld();
    culler.update(camera, null);
    return culler.drawn;
  };
  return { scene, trees, culler, look };
}

test('only tiles in view are drawn, and the rest comes back when the camera turns', () => {
  const { scene, trees, culler, look } = stage();
  expect(look(0, 1)).toBe(0);
  scene.add(trees);
  const ahead = look(0, 1);
  // Whole tiles count: with the far plane at 300 m the last tile in view spans 288 to 312 m, so
  // the boxes from 0 to 310 m are drawn, 32 in all.
  expect(ahead).toBeGreaterThan(25);
  expect(ahead).toBeLessThan(40);
  expect(culler.total).toBe(100);
  expect(look(-20, -30)).toBe(0);
  expect(look(0, 1)).toBe(ahead);
  trees.visible = false;
  expect(look(0, 1)).toBe(0);
});

test('moved and dropped instances are followed, and a mesh that leaves the scene gets its own face back', () => {
  const { scene, trees, look } = stage(10);
  scene.add(trees);
  expect(look(0, 1)).toBe(10);
  trees.count = 4;
  expect(look(0, 1)).toBe(4);
  trees.setMatrixAt(0, new Matrix4().makeTranslation(-200, 0, 0));
  // Raises the version of the matrices, by which the culler notices the edit. The moved box lands
  // in a tile of its own behind the camera, which leaves three of four.
  trees.instanceMatrix.needsUpdate = true;
  expect(look(0, 1)).toBe(3);
  scene.remove(trees);
  look(0, 1);
  expect([trees.layers.mask, scene.children.length]).toEqual([1, 0]);
});

test('in a frame without time a newcomer waits, and whoever was seen before stays in sight with his new colours', () => {
  const { scene, trees, culler, look } = stage(10);
  const inHaste = (): number => {
    drawInTime(0, () => look(0, 1));
    return culler.drawn;
  };
  scene.add(trees);
  expect([inHaste(), look(0, 1)]).toEqual([0, 10]);
  for (let i = 0; i < 10; i++) trees.setColorAt(i, new Color(0xff0000));
  expect(inHaste()).toBe(10);
});

test.each([
  ['in front of the viewer', -30, 1],
  ['behind him', 30, 0],
])('a tree at his back is drawn while its shadow falls %s', (_, from, drawn) => {
  const { scene, trees, culler, look } = stage(1);
  // The tree reaches 20 m up, 22 with the tile's margin. A sun at x -30 and 30 m high shifts the
  // shadow by 1 m for each metre of height, so the box stretches from -9.5 to 12.5 m and enters
  // the view; from the other side it stretches away.
  trees.setMatrixAt(0, new Matrix4().makeScale(1, 40, 1).setPosition(-12, 0, 0));
  trees.castShadow = true;
  scene.add(trees);
  expect(look(0, 1)).toBe(0);
  const sun = new DirectionalLight();
  sun.position.set(from, 30, 0);
  Object.assign(sun.shadow.camera, { left: -50, right: 50, top: 50, bottom: -50 }).updateProjectionMatrix();
  sun.updateMatrixWorld();
  const camera = new PerspectiveCamera(40, 1, 0.5, 300);
  camera.position.set(0, 1, 0);
  camera.lookAt(1, 1, 0);
  camera.updateMatrixWorld();
  culler.update(camera, sun);
  expect(culler.drawn).toBe(drawn);
});

test('what is far away is drawn in a lighter form, and its shadow in a form of its own', () => {
  const shape = new BoxGeometry().toNonIndexed();
  const form = (corners: number): BufferGeometry => {
    const part = shape.clone();
    for (const name in part.attributes) {
      const { array, itemSize } = part.getAttribute(name) as BufferAttribute;
      part.setAttribute(name, new BufferAttribute(array.slice(0, corners * itemSize), itemSize));
    }
    return part;
  };
  // The lighter forms arrive at once, while the mesh is being added; the full box has 36 corners.
  const { scene, trees, look } = stage(1, (_, take) => take([30, 24, 21, 18, 15, 12, 6, 3].map(form)));
  scene.add(trees);
  const renderer = { getDrawingBufferSize: (size: Vector2) => size.set(400, 400) } as WebGLRenderer;
  const corners = (x: number): number[] => {
    look(x, 0);
    const drawn = scene.children.at(-1) as InstancedMesh;
    drawn.onBeforeRender(renderer, scene, camera, drawn.geometry, trees.material as Material, null as never);
    const seen = drawn.geometry.drawRange.count;
    // Comes after the render hook, because the shadow's form follows from the one the eye saw
    // last.
    drawn.onBeforeShadow(renderer, scene, camera, camera, drawn.geometry, trees.material as Material, null as never);
    return [seen, drawn.geometry.drawRange.count];
  };
  const camera = new PerspectiveCamera(40, 1, 0.5, 300);
  expect([corners(-5), corners(-250)]).toEqual([[36, 6], [15, 3]]); // biome-ignore format: near and far
});

test('what grows comes up whenever it comes into sight, and then stands', () => {
  const { scene, camera } = { scene: new Scene(), camera: new PerspectiveCamera(40, 1, 0.5, 300) };
  const tree = new InstancedMesh(new BoxGeometry().toNonIndexed(), new MeshBasicMaterial(), 1);
  tree.setMatrixAt(0, new Matrix4().setPosition(0, 0, -10));
  scene.add(tree);
  const culler = new DecoCuller(scene);
  culler.add(tree, true);
  const height = (seconds: number): number => {
    culler.update(camera, null, seconds);
    return (scene.children.at(-1) as InstancedMesh).matrixWorld.elements[13];
  };
  const grow = (): void => {
    expect(height(0.3)).toBeLessThan(-0.5);
    expect(culler.rising).toBe(true);
    expect(height(1)).toBe(0);
    expect(culler.rising).toBe(false);
  };
  grow();
  tree.visible = false;
  // An update has to see the tree hidden, as that is what sets its growth back to zero.
  height(1);
  tree.visible = true;
  grow();
});
