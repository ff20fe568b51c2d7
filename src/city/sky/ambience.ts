import { zoneDist } from '../../core/map/zonegeo';
import { clamp } from '../../core/math';
import type { CityView } from '../city';

/** Metres over which the sound of a land comes up at its border. */
const BORDER = 24;
/** From this far above, and higher, a land is no longer heard. */
const HEARD = { full: 110, gone: 240 } as const;

/** The land under the camera and how fully one is in it, for its sounds. */
export function ambZone({ zones, cam: { target, dist, inDeepCam } }: CityView): { key: string; w: number } {
  if (inDeepCam) return { key: 'cave', w: 1 };
  let key = '';
  let depth = 0;
  for (const zone of zones) {
    const inside = BORDER / 2 - zoneDist(zone, target.x, target.z);
    if (inside <= depth) continue;
    depth = inside;
    key = zone.deco;
  }
  const near = clamp((HEARD.gone - dist) / (HEARD.gone - HEARD.full), 0, 1);
  return { key, w: clamp(depth / BORDER, 0, 1) * near };
}
