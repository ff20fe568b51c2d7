import { Mesh, type Object3D } from 'three';
import { type Drawing, orderSeen, ordersReady, readyPrograms } from '../art/drawing/programs';
import { kindOf } from '../art/drawing/variants';
import { atOnce } from '../settings/slices';
import type { CityView } from './city';
import { prepare } from './hang';

/**
 * A program takes the graphics card some time to make. Those of the first picture are ordered while the city is built, and it
 * waits for them without holding up the page; otherwise it would order and await them one by one. The others follow behind it.
 */

/** A card that can't say when it is done gets no longer than this. */
const LONGEST_MS = 4000;

const drawingOf = ({ renderer: R, scene, camera, post }: CityView): Drawing => ({
  R,
  scene,
  camera,
  target: post?.target,
});

/** Orders the programs of what stands so far. */
export function* orderCity(view: CityView): Generator<void> {
  view.syncBatch();
  yield* orderSeen(drawingOf(view), view.drawing.ordered);
}

/** Settles once all that can be seen now can be drawn without waiting. `soon`: nobody needs the page until then. */
export function makeReady(view: CityView, soon: boolean): Promise<void> {
  // All at once: the page has more to do in the next moments, and the card can begin.
  atOnce(orderCity(view));
  view.scene.updateMatrixWorld();
  return ordersReady(drawingOf(view), soon).catch(() => {});
}

/** Whether the programs are ready for the first picture; orders the last of them when first asked. */
export function isWarm(view: CityView): boolean {
  const { drawing } = view;
  if (drawing.warm === 'no') {
    drawing.warm = 'soon';
    const done = (): void => {
      drawing.warm = 'yes';
    };
    void makeReady(view, true).then(done);
    setTimeout(done, LONGEST_MS);
    void view.shown.then(() => readyPrograms(drawingOf(view), undefined, undefined, drawing.ordered));
  }
  return drawing.warm === 'yes';
}

/** What decides on its programs. */
const lookOf = (mesh: Mesh): string =>
  [mesh.material]
    .flat()
    .map((material) => `${material.id} ${kindOf(mesh, mesh.geometry, material)}`)
    .join();

/**
 * Brings a new figure into the city. One that looks like nobody before is seen a moment later: its programs would hold up
 * the frame that needs them.
 */
export function debut(view: CityView, body: Object3D): void {
  const { looks, warm } = view.drawing;
  view.scene.add(body);
  // The first picture waits for all who are there.
  if (warm === 'no') return;
  const fresh: Mesh[] = [];
  body.traverse((part) => void (part instanceof Mesh && !looks.has(lookOf(part)) && fresh.push(part)));
  if (!fresh.length) return;
  for (const { layers } of fresh) layers.disableAll();
  void prepare(view, body).then(() => {
    for (const part of fresh) {
      looks.add(lookOf(part));
      // Somebody else may draw it by now.
      if (part.layers.mask === 0) part.layers.set(0);
    }
    view.invalidate();
  });
}
