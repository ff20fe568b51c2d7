import type { CityView } from './city';

/**
 * A program takes the graphics card some time to make. All those of a city are ordered at once, and its first picture
 * waits for them without holding up the page; otherwise that picture would order and await them one by one.
 */

/** A card that can't say when it is done gets no longer than this. */
const LONGEST_MS = 4000;

/** Whether the programs of the city are ready for its first picture; orders them when first asked. */
export function isWarm(view: CityView): boolean {
  const { drawing, post, renderer, scene, camera } = view;
  if (drawing.warm === 'no') {
    drawing.warm = 'soon';
    const done = (): void => {
      drawing.warm = 'yes';
    };
    view.syncBatch();
    scene.updateMatrixWorld();
    const ready = post ? post.prepare(scene, scene, camera) : renderer.compileAsync(scene, camera);
    void ready.catch(() => {}).then(done);
    setTimeout(done, LONGEST_MS);
  }
  return drawing.warm === 'yes';
}
