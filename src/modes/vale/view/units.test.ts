/*
 * Checks that a titan stays unseen while his body is prepared, that a hero is shown meanwhile, and
 * that the titan appears afterwards. The test holds the preparation open with a promise of its own
 * and looks at the views before and after it settles.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { neutralInput } from '../../../game/vale/input';
import { levelOf, setLevel } from '../../../game/vale/layout';
import { newRun } from '../../../game/vale/newrun';
import { heroAt } from '../../../game/vale/state';
import { runStep } from '../../../game/vale/step';
import { PARTY } from '../../../game/vale/testparty';
import { atOnce } from '../../../settings/slices';
import { type FigurePlace, TitanUnitViews } from './units';

beforeAll(() => {
  // Just enough of a pen for soft round textures; nothing is really drawn.
  const pen = { createRadialGradient: () => ({ addColorStop() {} }), fillRect() {}, canvas: {} };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
});

test('a titan shows himself once he is made, and nobody waits for him', async () => {
  const run = newRun({ seed: 3, diff: 0, party: PARTY });
  setLevel(levelOf(run));
  const { x = 0, z = 0 } = levelOf(run).arenas[0] ?? {};
  for (let slot = 0; slot < PARTY.length; slot++) Object.assign(heroAt(run, slot) ?? {}, { x, z });
  runStep(run, neutralInput());
  const titan = run.units.find(({ kind }) => kind === 'boss');
  // No other foe's body has to be built for this test.
  run.units = run.units.filter((unit) => unit.hero || unit === titan);
  const views = new TitanUnitViews(undefined, false, false, () => undefined);
  const place: FigurePlace = { x: 0, y: 0, z: 0, top: 0, r: 0, vis: false };
  const seen = (): boolean[] => {
    // The camera looks at the arena, so that nobody is hidden merely for being too far away.
    views.sync(run, { dt: 0, time: 0, alpha: 1 }, x, z);
    // `pos` gives null for a unit without a figure, which counts as unseen here.
    return [heroAt(run, 0), titan].map((unit) => views.pos(unit?.id ?? -1, place)?.vis === true);
  };
  let prepared = (): void => {};
  const made = new Promise<void>((tell) => {
    // Called once the body is raised and its figure staged: `made` settles then, but the returned
    // promise stays open until `prepared` is called.
    const prepare = (): Promise<void> => {
      tell();
      return new Promise((done) => (prepared = done));
    };
    views.expect([titan?.look ?? ''], prepare);
  });
  // `expect` has already noted the titan as coming, so `welcome` passes over him.
  atOnce(views.welcome(run));
  await made;
  expect(seen()).toEqual([true, false]);
  prepared();
  // Only after the preparation does he go into the pool, where the next `sync` finds him.
  await views.arrived(run);
  expect(seen()).toEqual([true, true]);
});
