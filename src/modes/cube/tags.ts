import { Vector3 } from 'three';
import { cssColor } from '../../core/csscolor';
import { esc } from '../../core/esc';
import { CUBE_TIER_FLOORS } from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import { CUBE_SIZE, SKY_TIER_COLORS } from './kit';
import type { CubeRealmView, TowerView } from './types';
import { tn } from './viewkit';

/** The name above each tower, with its way through the sky tier as a bar. */

const EDGE = 1.05;
/** The top bar takes this much of the picture. */
const TOP_BAR = 64;
const CARAVAN_HEIGHT = 3.4 * 2.2;

const at = new Vector3();

/** Puts a tag's foot on the projected point `at`. */
function pin(tag: HTMLElement, shown: boolean, width: number, height: number): void {
  const display = shown ? '' : 'none';
  if (tag.style.display !== display) tag.style.display = display;
  if (!shown) return;
  const [x, y] = [((at.x + 1) / 2) * width, ((1 - at.y) / 2) * height];
  tag.style.transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px) translate(-50%, -100%)`;
}

const inSight = (): boolean => at.z < 1 && Math.abs(at.x) < EDGE && at.y > -EDGE;

function fill(tv: TowerView, floor: number, chosen: boolean): void {
  const key = `${tv.k}:${floor}:${chosen}`;
  if (key === tv.tagKey) return;
  tv.tagKey = key;
  const tier = cubeSkyTier(floor);
  const first = CUBE_TIER_FLOORS[tier] ?? 0;
  const next = CUBE_TIER_FLOORS[tier + 1];
  const share = next === undefined ? 100 : Math.round((100 * (floor - first)) / (next - first));
  const color = cssColor(SKY_TIER_COLORS[tier] ?? SKY_TIER_COLORS[0]);
  tv.tag.classList.toggle('on', chosen);
  tv.tag.innerHTML = `<s>${esc(tn(tv))}</s> <b>${floor}</b><i><u style="width:${share}%;background:${color}"></u></i>`;
}

export function tagStep(view: CubeRealmView, width: number, height: number): void {
  const { camera, kvG, kvTag } = view;
  if (kvG && kvTag) {
    at.copy(kvG.position).setY(kvG.position.y + CARAVAN_HEIGHT);
    at.project(camera);
    pin(kvTag, kvG.visible && view.kvA > 0.6 && inSight() && at.y < 0.95, width, height);
  }
  for (const tv of view.towers) {
    const floor = Math.max(0, tv.fl);
    at.set(tv.x, floor * CUBE_SIZE + 3, tv.z).project(camera);
    const shown = inSight() && ((1 - at.y) / 2) * height > TOP_BAR;
    if (shown) fill(tv, floor, view.sel === tv.k);
    pin(tv.tag, shown, width, height);
  }
}
