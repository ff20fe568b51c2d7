import type { CubeRoundResult } from '../../core/types/cube';
import { CUBE_JOBS } from '../../game/cube/record';
import type { CubeRealmView, TowerView, Xz } from './types';

/** The job that the lord pays for, shown as a pennant beside every tower. */

const PENNANT_HEIGHT = 3.3;
const NONE = -1;

export function focSpot({ x, z, a, bd }: TowerView): Xz {
  const [angle, far] = [a - Math.PI / 2, bd.half + 1.5];
  return [x + Math.cos(angle) * far, z + Math.sin(angle) * far];
}

export function stepFoc(view: CubeRealmView, round: CubeRoundResult | null): void {
  const chosen = round?.foc ?? view.s.kup?.foc ?? NONE;
  const foc = chosen in CUBE_JOBS ? chosen : NONE;
  if (foc === view.foc) return;
  view.foc = foc;
  view.decoDirty = true;
  const material = view.focMats[foc];
  for (const tv of view.towers) {
    const sprite = view.focSp[tv.k];
    if (!sprite) continue;
    sprite.visible = material !== undefined;
    if (!material) continue;
    const [x, z] = focSpot(tv);
    sprite.material = material;
    sprite.position.set(x, PENNANT_HEIGHT, z);
  }
}
