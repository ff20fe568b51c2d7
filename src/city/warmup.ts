import { Mesh, type Object3D } from 'three';
import { kindOf } from '../art/drawing/variants';
import type { CityView } from './city';
import { prepare } from './hang';

/**
 * A program takes the graphics card some time to make. Those of the first picture are ordered at once, and it waits for
 * them without holding up the page; otherwise it would order and await them one by one. The others follow behind it.
 */

/** A card that can't say when it is done gets no longer than this. */
const LONGEST_MS = 4000;

/** What can be seen of a scene, to order programs for; its lights count as those of the scene. */
export const shownOf = (scene: Object3D): Object3D =>
  ({ traverse: (visit) => scene.traverseVisible(visit), traverseVisible: () => {} }) as Pick<
    Object3D,
    'traverse' | 'traverseVisible'
  > as Object3D;

/** Whether the programs are ready for the first picture; orders them when first asked. */
export function isWarm(view: CityView): boolean {
  const { drawing, scene } = view;
  if (drawing.warm === 'no') {
    drawing.warm = 'soon';
    const done = (): void => {
      drawing.warm = 'yes';
    };
    view.syncBatch();
    scene.updateMatrixWorld();
    void prepare(view, shownOf(scene)).then(done);
    setTimeout(done, LONGEST_MS);
    void view.shown.then(() => prepare(view, scene));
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
