/*
 * Plays several page loads in one process, to check that stored geometries come back unchanged
 * without being built and that another edition drops them. A round is `recallShapes`, some
 * `keptShape` calls, then `keepShapes`, which empties the module's state so that the next round
 * has only the mocked store to read from.
 */
import { type BufferGeometry, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { constructionSite } from './buildings/cityprops';
import { buildHeroGeometry } from './heroes/assembly';
import { keepShapes, keptShape, recallShapes } from './keptshapes';
import { TIMELESS_PROPS } from './timeless';

/**
 * `vi.mock` is lifted above the imports, so the map that its factory uses has to be lifted with
 * it.
 */
const store = vi.hoisted(() => new Map<string, Blob>());
vi.mock('../../net/imgcache', () => ({
  imgCacheGet: async (key: string) => store.get(key) ?? null,
  imgCachePut: async (key: string, image: Blob) => void store.set(key, image),
  imgCacheForget: async (old: (key: string) => boolean) => {
    for (const key of [...store.keys()]) if (old(key)) store.delete(key);
  },
}));

/**
 * The clone matters: `translate` below changes arrays in place, and a told shape must not change
 * along with them.
 */
const told = ({ attributes, morphAttributes, index, userData, boundingSphere }: BufferGeometry): unknown =>
  structuredClone({
    attributes: Object.entries(attributes).map(([name, { array, itemSize }]) => [name, array, itemSize]),
    morphs: Object.entries(morphAttributes).map(([name, targets]) => [name, targets.map(({ array }) => array)]),
    index: index?.array,
    radius: boundingSphere?.radius,
    userData,
  });

const BUILDS: readonly [string, () => BufferGeometry][] = [
  ['a hero with morphs', () => buildHeroGeometry('warrior', 0x8a8a8a, undefined, true)],
  ['a relic', TIMELESS_PROPS.floaters.build],
  ['a scaffold', () => constructionSite(true)],
];

test('the next page gets the shapes of the one before, each time as good as new, and another edition builds its own', async () => {
  const never = (): BufferGeometry => {
    throw new Error('built again');
  };
  await recallShapes(false, 'a');
  const built = BUILDS.map(([name, build]) => told(keptShape(name, build)));
  await keepShapes();

  // The new city of the same lord begins with them.
  for (const realm of [false, true]) {
    // Only the home key was written, so the second turn, with `realm` true, finds its shapes
    // through the fallback to the other city.
    await recallShapes(realm, 'a');
    for (const [i, [name]] of BUILDS.entries()) {
      const first = keptShape(name, never);
      expect(told(first), name).toEqual(built[i]);
      // Its owner adds what only he can use.
      first.translate(1, 2, 3);
      for (const own of Object.values(first.userData)) if (own) Object.assign(own, { arm: new Vector3() });
      expect(told(keptShape(name, never)), name).toEqual(built[i]);
    }
    await keepShapes();
  }

  // Nothing is stored for 'b', so the builder runs and throws before a shape is noted.
  // `keepShapes` then writes nothing, yet still forgets the keys of 'a'.
  await recallShapes(false, 'b');
  expect(() => keptShape('a relic', never)).toThrow('built again');
  await keepShapes();
  expect([...store.keys()]).toEqual([]);
});
