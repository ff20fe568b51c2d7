import { Vector3 } from 'three';
import { buildingSpot, PLOT_SLOTS } from '../core/layout';
import type { Selection } from '../panels/uitypes';
import { placeCamera } from '../view/camera';
import type { CityView } from '../view/city';

/** Upright, a panel rises over the lower half of the city, and often over the very thing that it tells of. */
const upright = matchMedia('(orientation: portrait) and (max-width: 600px)');
/** Where that thing should stand, as a share of the height left free. */
const FREE_SHARE = 0.65;
const EDGE = 60;

const point = new Vector3();

const spotOf = ({ kind, id, at }: Selection): readonly [x: number, z: number] | undefined =>
  at ?? (kind === 'plot' && PLOT_SLOTS[id] ? buildingSpot(id) : undefined);

/** Moves the city up until the chosen thing stands above its panel. */
export function clearOfPanel(view: CityView, side: HTMLElement): void {
  const { selected, target, camera } = view;
  const spot = upright.matches && selected ? spotOf(selected) : undefined;
  if (!spot) return;
  const { top, height } = side.getBoundingClientRect();
  if (height < 1) return;
  // The camera may have been sent here a moment ago.
  placeCamera(view);
  const heightAt = (x: number, z: number): number =>
    ((1 - point.set(x, 0, z).project(camera).y) / 2) * globalThis.innerHeight;
  const [x, z] = spot;
  const y = heightAt(x, z);
  if (y < top - EDGE) return;
  const away = Math.hypot(target.x - camera.position.x, target.z - camera.position.z) || 1;
  const dx = (target.x - camera.position.x) / away;
  const dz = (target.z - camera.position.z) / away;
  const pixels = y - heightAt(x + dx, z + dz);
  if (pixels < 1) return;
  const back = (y - top * FREE_SHARE) / pixels;
  view.focus(target.x - dx * back, target.z - dz * back);
}
