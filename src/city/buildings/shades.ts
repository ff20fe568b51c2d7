import { ShadowDecals } from '../../art/models/herolook';
import { isDoublePlot, isWallSlot, PORTAL_PLOT } from '../../core/map/layout';
import { smoothstep } from '../../core/math';
import type { CityView } from '../city';
import { sunStrength } from '../redraw';

/** While the sun casts no shadows, to save power, one soft, painted shadow lies beside each house. */

/** Half a shadow's width, in metres. */
const WIDTH = { house: 3, big: 5 } as const;
/** The top of a house is narrow, and what it shades pale: so much of its height counts. */
const SEEN = 0.75;
/** However low the sun: metres from one to the next house are few. */
const LONGEST = 1.7;
/** Light from the sky is blue: stone and grass look as they do where the sun casts shadows itself. */
const COLOR = 0x16345a;
const EDGE = 0.22;

/** That of a gable: as wide as the house, and narrow at its tip. */
function gable(x: number, y: number): number {
  const half = 1 - 0.75 * Math.max(0, x - 0.2);
  return smoothstep(0, EDGE, half - Math.abs(y)) * smoothstep(0, EDGE, 1 - x);
}

export function shadeHouses(view: CityView): void {
  const { town, light, filming, q } = view;
  const strength = !filming && (q.shadowDim || !q.shadows) ? sunStrength(light.daylight) : 0;
  if (strength === 0 && !town.shades) return;
  town.shades ??= new ShadowDecals(view.scene, town.plots.length, COLOR, gable);
  town.shades.begin();
  const { x, y, z } = light.sunDir;
  const long = (SEEN * Math.min(LONGEST, Math.hypot(x, z) / Math.max(0.01, y))) / Math.hypot(x, z);
  for (let id = 0; id < town.plots.length && strength > 0; id++) {
    const site = town.plots[id];
    // Free plots cast none.
    if (!site?.group.parent || isWallSlot(id) || !site.group.children[0]?.castShadow) continue;
    const radius = id === 0 || id === PORTAL_PLOT || isDoublePlot(id) ? WIDTH.big : WIDTH.house;
    const { position } = site.group;
    town.shades.cast(position.x, position.z, radius, -x * long * site.top, -z * long * site.top);
  }
  town.shades.end(strength);
}
