import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Shell } from '../context';
import { wireCubeRealm } from './cuberealm';

vi.mock('../../modes/cube/open', () => ({
  loadIsland: async () => ({}),
  openKupView: ({ s }: { readonly s: () => City }) => s(),
}));

test("whoever hears of the Cube Realm in the New Realm watches his home city's towers", async () => {
  const root = newCity(5);
  const cube: { watch?: () => void } = {};
  const seen = new Promise((show) => {
    const open = async <T>(load: () => Promise<T>, make: (loaded: T, host: object) => unknown) =>
      show(make(await load(), {}));
    const shell = { root, shownCity: newCity(6), ui: { windows: { cube } }, session: {}, stage: { open } };
    wireCubeRealm(shell as unknown as Shell);
  });
  cube.watch?.();
  expect(await seen).toBe(root);
});
