import { InstancedMesh, Line, type Material, Mesh, type Object3D, Points, Sprite } from 'three';
import { learnNames } from '../art/drawing/programs';
import { inSlices } from '../settings/slices';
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

/** What decides on a thing's program; nothing for what isn't drawn. */
function look(thing: Object3D): string {
  if (!(thing instanceof Mesh || thing instanceof Points || thing instanceof Sprite || thing instanceof Line))
    return '';
  const material: Material | Material[] = thing.material;
  const many = thing instanceof InstancedMesh ? (thing.instanceColor ? 'tinted' : 'many') : thing.type;
  return `${many} ${Array.isArray(material) ? material.map(({ id }) => id) : material.id}`;
}

/** One thing for each look that nothing in sight has yet. */
function hidden(scene: Object3D): Object3D[] {
  const known = new Set(['']);
  scene.traverseVisible((thing) => known.add(look(thing)));
  const things: Object3D[] = [];
  scene.traverse((thing) => {
    const own = look(thing);
    if (known.has(own)) return;
    known.add(own);
    things.push(thing);
  });
  return things;
}

function* orderHidden(view: CityView): Generator<void> {
  for (const thing of hidden(view.scene)) {
    void prepare(view, thing);
    yield;
  }
}

/** Whether the programs are ready for the first picture; orders them when first asked. */
export function isWarm(view: CityView): boolean {
  const { drawing, post, renderer, scene, camera } = view;
  if (drawing.warm === 'no') {
    drawing.warm = 'soon';
    const done = (): void => {
      drawing.warm = 'yes';
    };
    view.syncBatch();
    scene.updateMatrixWorld();
    const ready = post ? post.prepare(scene, scene, camera) : renderer.compileAsync(shownOf(scene), camera, scene);
    void ready
      .then(() => learnNames(renderer))
      .catch(() => {})
      .then(done);
    setTimeout(done, LONGEST_MS);
    if (!post) void view.shown.then(() => inSlices(orderHidden(view)));
  }
  return drawing.warm === 'yes';
}
