/*
 * Checks when `watchCrown` lets rockets rise and where the camera then looks. Each test has its
 * own view, made of `viewState` and the few parts these calls touch, and the owner's tag changes
 * from call to call.
 */
import { expect, test, vi } from 'vitest';
import { followFight } from './camera';
import type { KeepScene } from './records';
import { watchCrown } from './triumph';
import { type KeepLiveView, viewState } from './view';

// Has to come before `viewState`, which asks for the screen's size; as a phone it leaves the panel
// off without reading the stored setting.
vi.stubGlobal('matchMedia', () => ({ matches: true }));

const list = { add: () => {}, toggle: () => {} };
const cfg = { k: 0, ally: 'WLF', host: { sfx: () => {} } };
const hud = { after: {}, ban: { textContent: '', classList: list } };
const world = { P: { hallTop: 14 }, stone: {}, zones: [] };
/** In the hall the last fight is still cheered over. */
const battle = {
  fight: { zone: 6, wave: { zone: 6 } },
  show: { active: true, sides: [[{ x: 0, z: 18, groundY: 14, fall: 0 }], []], front: { places: new Map() } },
};

function watch(): { readonly view: KeepLiveView; see(tag: string, ended?: boolean): number } {
  const view = { ...viewState(0), cfg, hud, world, ...battle } as unknown as KeepLiveView;
  return {
    view,
    see(tag, ended = false) {
      // Cleared first, so that the answer counts what this one call has set.
      view.triumph.rockets = 0;
      watchCrown(view, { owner: { tag, name: '', color: 0 } } as unknown as KeepScene, ended);
      return view.triumph.rockets;
    },
  };
}

// The first owner seen is no change, as `lord` is still null.
test("rockets rise when the keep becomes the player's own before his eyes, and when it is his at the end", () => {
  const { see } = watch();
  expect(see('SUN')).toBe(0);
  expect(see('OAK')).toBe(0);
  expect(see('WLF')).toBeGreaterThan(0);
  expect(see('WLF')).toBe(0);
  expect(see('WLF', true)).toBeGreaterThan(0);
});

test('the camera looks up to the rockets and not at those who cheer', () => {
  const { view, see } = watch();
  see('SUN');
  followFight(view);
  expect(view.goal?.z).toBeGreaterThan(5);
  see('WLF');
  followFight(view);
  expect(view.goal?.y).toBeGreaterThan(world.P.hallTop);
});
