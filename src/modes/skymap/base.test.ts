import { expect, test, vi } from 'vitest';
import { forgetSkyBase, skyBaseImage } from './base';

const store = new Map<string, Blob>();
vi.mock('../../settings/gfx', () => ({ isTouchDevice: () => true }));
vi.mock('../../net/imgcache', () => ({
  imgCacheGet: async (key: string) => store.get(key) ?? null,
  imgCacheRenew: async (images: object) => {
    for (const [key, image] of Object.entries(images)) store.set(key, image);
  },
}));
vi.mock('./paintsky', () => ({ paintSky: async () => null }));
vi.mock('../mapkit/strips', () => ({
  Strips: class {
    readonly all: readonly { readonly key: string }[];
    constructor(_: unknown, __: unknown, key: string) {
      this.all = [{ key }];
    }
    put(): void {}
    load = async (): Promise<boolean> => false;
    files = async (): Promise<object> => Object.fromEntries(this.all.map(({ key }) => [key, new Blob()]));
  },
}));

test('on a phone a sky map that was closed while it was being painted keeps no pictures once they are stored', async () => {
  const first = skyBaseImage(() => {});
  forgetSkyBase();
  // Whoever comes back before finds it as it was.
  expect(skyBaseImage(() => {})).toBe(first);
  forgetSkyBase();
  await first;
  await vi.waitFor(() => expect(store.size).toBe(2));
  await new Promise((done) => setTimeout(done));
  expect(skyBaseImage(() => {})).not.toBe(first);
});
