/*
 * Checks the draw hook against fake renderers that record what reaches them instead of drawing.
 * Meshes go through the replaced `renderBufferDirect`, and the tests look at which material or
 * object comes out at the other end. The timing tests also replace `performance.now` by a counter
 * that the fake draw moves on, so the milliseconds of a frame are exact and don't depend on the
 * machine. The counter has to be put back at the end of such a test, or later ones would see a
 * clock that stands still.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  DoubleSide,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
  type RenderItem,
  Scene,
  Texture,
  type WebGLRenderer,
} from 'three';
import { expect, test, vi } from 'vitest';
import { byProgram, drawInTime, installDrawHook, registerVariants, type ShaderPatch } from './variants';

/** Answers the material with which the renderer would draw. */
function hookedRenderer() {
  let drawn: Material | undefined;
  const renderer = {
    renderBufferDirect: (_camera: unknown, _scene: unknown, _geometry: unknown, material: Material) => {
      drawn = material;
    },
  } as unknown as WebGLRenderer;
  // The hook keeps the function that it finds here and puts its own in place, so the recording one
  // must be there before.
  installDrawHook(renderer);
  const scene: Scene | null = new Scene();
  return (object: Object3D & { geometry: BufferGeometry }, material: Material, shadowPass = false): Material => {
    // Shadow passes are told by a missing scene, which the types don't allow for; hence the casts.
    const inScene = (shadowPass ? null : scene) as Scene;
    renderer.renderBufferDirect(new PerspectiveCamera(), inScene, object.geometry, material, object, null as never);
    return drawn as Material;
  };
}

/**
 * Makes a new patch object on each call. Two meshes with the same key still share a kind, because
 * patches are numbered by key and not by identity.
 */
const patched = (key: string): Mesh => {
  const geometry = new BoxGeometry();
  const patch: ShaderPatch = { key, fn: () => {} };
  geometry.userData.patch = patch;
  return new Mesh(geometry);
};

test('each kind of mesh keeps a material of its own, which follows the shared one', () => {
  const draw = hookedRenderer();
  const shared = registerVariants(new MeshBasicMaterial());
  const plain = new Mesh(new BoxGeometry());
  const many = new InstancedMesh(new BoxGeometry(), shared, 2);

  // The patched mesh comes first on purpose: a kind with a patch can't claim the shared material.
  // That falls to the instanced mesh, the first kind without a patch, and so the plain mesh gets a
  // clone.
  const bent = draw(patched('bend'), shared);
  expect(bent).not.toBe(shared);
  expect(draw(many, shared)).toBe(shared);
  const clone = draw(plain, shared) as MeshBasicMaterial;
  expect(clone).not.toBe(shared);
  expect(draw(plain, shared, true)).toBe(shared);
  expect(draw(patched('bend'), shared)).toBe(bent);
  expect(draw(patched('twist'), shared)).not.toBe(bent);
  expect(bent.customProgramCacheKey()).toContain('|bend');

  // Colour and opacity are copied on every draw, so they arrive without a new version. `wireframe`
  // is copied with the rest when the version has changed, which is what `needsUpdate` brings about
  // below.
  shared.color.set(0x123456);
  shared.opacity = 0.5;
  expect(draw(plain, shared)).toBe(clone);
  expect([clone.color.getHex(), clone.opacity, clone.wireframe]).toEqual([0x123456, 0.5, false]);
  shared.wireframe = true;
  shared.needsUpdate = true;
  draw(plain, shared);
  expect(clone.wireframe).toBe(true);

  const gone = vi.fn();
  clone.addEventListener('dispose', gone);
  shared.dispose();
  expect(gone).toHaveBeenCalledOnce();

  // A material that was never registered has no table and is handed through as it is, whatever the
  // kind of mesh.
  const stranger = new MeshBasicMaterial();
  expect(draw(plain, stranger)).toBe(stranger);
  expect(draw(many, stranger)).toBe(stranger);
});

test('meshes that need the same program are drawn one after the other, the nearest first', () => {
  const draw = hookedRenderer();
  const material = registerVariants(new MeshBasicMaterial());
  const items = [patched('bend'), new Mesh(new BoxGeometry()), patched('bend'), new Mesh(new BoxGeometry())].map(
    (object, z): RenderItem => {
      // Drawing notes the number of the material that was used, and the sort reads it. All four
      // items name the same shared material, so without this step just `z` would be left to order
      // them.
      draw(object, material);
      const { id, geometry } = object;
      return { id, object, geometry, material, materialVariant: 0, groupOrder: 0, renderOrder: 0, z, group: null };
    },
  );
  // The plain meshes, 1 and 3, use the shared material itself. The bent ones, 0 and 2, use a clone
  // made later, whose number is higher, so they follow.
  expect(items.sort(byProgram).map(({ z }) => z)).toEqual([1, 3, 0, 2]);
});

test('light and plain colour are drawn in one pass, pictures in two', () => {
  const glass = { transparent: true, depthWrite: false, side: DoubleSide } as const;
  const map = new Texture();
  const light = new MeshBasicMaterial({ ...glass, map, blending: AdditiveBlending });
  const picture = new MeshBasicMaterial({ ...glass, map });
  expect([light.forceSinglePass, picture.forceSinglePass]).toEqual([true, false]);
  // Setting true pins the answer. Setting false takes the pin away and lets the rule decide again,
  // which says false for a normally blended picture.
  picture.forceSinglePass = true;
  expect(picture.forceSinglePass).toBe(true);
  picture.forceSinglePass = false;
  expect(picture.forceSinglePass).toBe(false);
});

test.each([
  ['a land that comes into view at once is', new Scene()],
  ['the shadows of a land that comes into view at once are', null],
])('%s drawn over several frames, and what was there before in each of them', (_, scene) => {
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const seen: Object3D[] = [];
  const renderer = {
    renderBufferDirect: (
      _camera: unknown,
      _scene: unknown,
      _geometry: unknown,
      _material: unknown,
      object: Object3D,
    ) => {
      seen.push(object);
      // Every draw takes 4 ms of the pretended clock.
      now += 4;
    },
  } as unknown as WebGLRenderer;
  installDrawHook(renderer);
  const land = Array.from({ length: 6 }, () => new Mesh(new BoxGeometry(), new MeshBasicMaterial()));
  // It draws heroes who were there all the time.
  Object.assign(land[5]?.userData ?? {}, { neverWaits: true });
  const frame = (): readonly [more: boolean, drawn: number] => {
    seen.length = 0;
    const more = drawInTime(6, () => {
      for (const object of land) {
        const { geometry, material } = object;
        renderer.renderBufferDirect(new PerspectiveCamera(), scene as Scene, geometry, material, object, null as never);
      }
    });
    return [more, seen.length];
  };
  // With 6 ms, a new mesh starts at 6 and another at 2, then the rest wait: two, and the one that
  // never waits, make 3. Known meshes aren't charged, so the next frame draws 2 + 2 + 1 = 5, and
  // the third has time for the last one.
  expect([frame(), frame(), frame(), frame()]).toEqual([
    [true, 3],
    [true, 5],
    [false, 6],
    [false, 6],
  ]);
  vi.restoreAllMocks();
});

test('what comes last is drawn even if each frame brings something new before it', () => {
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const seen = new Set<Object3D>();
  // Takes just the fifth argument, the object. One draw costs 8 ms, more than the whole 6 of a
  // frame.
  const renderBufferDirect = (...[, , , , object]: Parameters<WebGLRenderer['renderBufferDirect']>): void => {
    seen.add(object);
    now += 8;
  };
  const renderer = { renderBufferDirect } as unknown as WebGLRenderer;
  installDrawHook(renderer);
  // Called anew in each frame, so the mesh before the lamp is always unknown and uses up the time.
  const made = () => new Mesh(new BoxGeometry(), new MeshBasicMaterial());
  const lamp = made();
  const frame = (): void => {
    drawInTime(6, () => {
      for (const object of [made(), lamp]) {
        const { geometry, material } = object;
        renderer.renderBufferDirect(new PerspectiveCamera(), new Scene(), geometry, material, object, null as never);
      }
    });
  };
  frame();
  expect(seen.has(lamp)).toBe(false);
  // The lamp's wait is counted per frame. In the sixth it exceeds the patience of 5 and is drawn
  // without time left, so 20 more frames are plenty.
  for (let i = 0; i < 20; i++) frame();
  expect(seen.has(lamp)).toBe(true);
  vi.restoreAllMocks();
});
