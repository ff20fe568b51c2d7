import type { InstancedMesh, MeshBasicMaterial } from 'three';
import type { CityView } from '../city';
import { BUSH_DIST } from './wildplan';

/** What grows outside the walls. */

interface Grown {
  readonly mesh: InstancedMesh;
  /** Metres of camera distance up to which it is drawn. */
  readonly upTo: number;
  readonly casts: boolean;
}

export class Wilds {
  state: 'bare' | 'growing' | 'grown' = 'bare';
  readonly meshes: Grown[] = [];
  /** How many of them were last looked at, and from how far away. */
  tended = 0;
  tendedFrom = 0;
  /** Looks whose programs are there. */
  readonly known = new Set<string>();
  /** Light on the ground that isn't from a fire. */
  coldLight: MeshBasicMaterial | null = null;
  /** Corners that came since the last frame. */
  fresh = 0;
}

/** Leaves out the shadows of scenery that always stands as soon as nobody sees them. */
export function shadeNearby({ wilds }: CityView, mesh: InstancedMesh): void {
  wilds.meshes.push({ mesh, upTo: Number.POSITIVE_INFINITY, casts: true });
}

/** The city's first pictures have enough to do with the city; a flight that begins far away needs the woods at once. */
const FIRST_PICTURES = 10;
/** Seconds until its code and catalogues are asked for again. */
const RETRY = 30;

async function grow(view: CityView): Promise<void> {
  const { wilds } = view;
  wilds.state = 'growing';
  const loaded = await Promise.all([import('./wildgrowth'), import('../../art/models/objects/registry')]).catch(
    () => null,
  );
  if (!loaded) {
    view.after(RETRY, () => {
      wilds.state = 'bare';
    });
    return;
  }
  const [{ growWilds }, catalogue] = loaded;
  await growWilds(view, catalogue);
  wilds.state = 'grown';
}

/**
 * Each frame: begins to grow once the city stands, and hides what is too small to be seen. From high up
 * woods cast no shadows, which pays for them.
 */
export function tendWilds(view: CityView): void {
  const { wilds, town } = view;
  const { dist } = view.cam;
  if (wilds.state === 'bare' && view.drawing.drawn > (view.onFrame ? 0 : FIRST_PICTURES)) void grow(view);
  if (wilds.coldLight) wilds.coldLight.opacity = 0.6 * (town.lampPool?.opacity ?? 0);
  if (wilds.tended === wilds.meshes.length && wilds.tendedFrom === dist) return;
  wilds.tended = wilds.meshes.length;
  wilds.tendedFrom = dist;
  for (const { mesh, upTo, casts } of wilds.meshes) {
    mesh.visible = dist < upTo;
    mesh.castShadow = casts && dist < BUSH_DIST;
  }
}
