/*
 * Keeps the pennants beside the towers in step with the job in favour. A step does its work only
 * when the job differs from the one last shown; then it swaps the shared material and moves each
 * sprite into place. A tower without a sprite is passed over.
 */
import type { Sprite } from 'three';
import type { Spot } from '../../art/models/kit';
import type { CubeRoundResult } from '../../core/types/cube';
import { CUBE_JOBS } from '../../game/cube/record';
import { favourMaterials } from './emblems';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';

/** The job that the lord pays for, shown as a pennant beside every tower. */

export class Favour {
  /** The job, -1 for none, -2 to be looked at again. */
  job = -1;
  readonly looks = favourMaterials();
  /** By tower. */
  pennants: Sprite[] = [];
}

const PENNANT_HEIGHT = 3.3;
const NONE = -1;

export function pennantSpot({ x, z, bearing, cubes }: TowerView): Spot {
  // A quarter turn from the bearing, 1.5 beyond the wall: with bearing π/2 and half 2 it stands
  // 3.5 along +x.
  const [angle, far] = [bearing - Math.PI / 2, cubes.half + 1.5];
  return [x + Math.cos(angle) * far, z + Math.sin(angle) * far];
}

export function stepFavour(view: CubeRealmView, round: CubeRoundResult | null): void {
  const chosen = round?.foc ?? view.city.kup?.foc ?? NONE;
  const foc = chosen in CUBE_JOBS ? chosen : NONE;
  // foc is a key of CUBE_JOBS or -1, so a stored -2 never matches and forces a refresh.
  if (foc === view.favour.job) return;
  view.favour.job = foc;
  view.site.decoStale = true;
  // For -1 there is no material, which hides the pennants below.
  const material = view.favour.looks[foc];
  for (const tower of view.towers) {
    const sprite = view.favour.pennants[tower.place];
    if (!sprite) continue;
    sprite.visible = material !== undefined;
    if (!material) continue;
    const [x, z] = pennantSpot(tower);
    sprite.material = material;
    sprite.position.set(x, PENNANT_HEIGHT, z);
  }
}
