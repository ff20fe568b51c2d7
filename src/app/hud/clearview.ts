import { Vector3 } from 'three';
import { clampTarget, inSameLand, leadTo, placeCamera } from '../../city/camera';
import type { CityView } from '../../city/city';
import { buildingSpot, PLOT_SLOTS } from '../../core/map/layout';
import type { Selection } from '../../core/types/selection';

/** Upright, a panel rises over the lower half of the city, and often over the very thing that it tells of. */
const upright = matchMedia('(orientation: portrait) and (max-width: 600px)');
/** Where that thing should stand, as a share of the height left free. */
const FREE_SHARE = 0.65;
/** So far from its middle it reaches, as a share of the screen's height. */
const REACH_SHARE = 0.07;
/** Pixels at the top of the screen where a building stands behind gold, heroes and goal. */
const PLATES = 64;

const point = new Vector3();

/** Where it stands; whoever walks was seen somewhere else when he was chosen. */
function spotOf({ cam: { chosen } }: CityView, picked: Selection): readonly [x: number, z: number] | undefined {
  if (chosen?.who === picked) return [chosen.x, chosen.z];
  const { kind, id, at } = picked;
  return at ?? (kind === 'plot' && PLOT_SLOTS[id] ? buildingSpot(id) : undefined);
}

/** Moves the city until the spot is seen at a place of the screen, from -1 to 1 across and up. */
function bringTo(view: CityView, [x, z]: readonly [x: number, z: number], across: number, up: number): void {
  const { camera } = view;
  const { target } = view.cam;
  // The piece of ground that is seen there now is where the thing has to be.
  const { x: fromX, y: high, z: fromZ } = camera.position;
  const ray = point.set(across, up, 0.5).unproject(camera).sub(camera.position);
  if (ray.y >= 0) return;
  const far = -high / ray.y;
  target.x += x - (fromX + ray.x * far);
  target.z += z - (fromZ + ray.z * far);
  // Beyond the edge of a land lies another one.
  clampTarget(view);
  view.focus(target.x, target.z);
}

/** A list has given way to the city: its plot comes to the middle. */
function backToMiddle(view: CityView, { id }: Selection): void {
  const { selected } = view;
  if (!selected || (selected.kind === 'plot' && selected.id === id)) view.focus(...buildingSpot(id));
}

/** The panel beside a monster to which he was led has closed: it has the whole picture, and the camera goes on with it. */
function wholeView(view: CityView, { kind, id, at }: Selection): void {
  const monster = kind === 'monster' && at ? view.beasts.mons.get(id) : undefined;
  // When it falls the picture stands still.
  if (monster && monster.who.hp > 0) leadTo(view, { id, x: monster.x, z: monster.z }, view.cam.dist);
}

/** Moves the city until the chosen thing stands above its panel or buttons and below the plates, or beside its panel. */
function makeRoom(view: CityView, panel: DOMRect, bar: HTMLElement): void {
  const { selected, camera } = view;
  const spot = selected ? spotOf(view, selected) : undefined;
  // Whoever has gone through a tunnel or over a pass looks at that land now.
  if (!spot || !inSameLand(view, ...spot)) return;
  const beside = panel.height >= 1 && !upright.matches;
  const { left, right, top, height } = panel.height < 1 ? bar.getBoundingClientRect() : panel;
  if (height < 1 || (beside && !selected?.at)) return;
  // The camera may have been sent here a moment ago.
  placeCamera(view);
  if (beside) {
    bringTo(view, spot, left / innerWidth - 1, 0);
    return;
  }
  const seen = point.set(spot[0], 0, spot[1]).project(camera);
  const reach = REACH_SHARE * innerHeight;
  const x = ((1 + seen.x) / 2) * innerWidth;
  const y = ((1 - seen.y) / 2) * innerHeight;
  if (y < PLATES || (y >= top - reach && x >= left - reach && x <= right + reach)) {
    bringTo(view, spot, seen.x, 1 - (2 * top * FREE_SHARE) / innerHeight);
  }
}

/** A panel has opened or closed: the city makes room for it, but not once the player has moved it himself, nor while he follows somebody. */
export function clearOfPanel(view: CityView, side: HTMLElement, bar: HTMLElement): void {
  const { cam, selected, follow } = view;
  const { cleared } = cam;
  const panel = side.getBoundingClientRect();
  const open = panel.height >= 1;
  const moved = cleared !== null && cleared.since !== cam.camUser;
  if (cleared?.list && !moved && !open) backToMiddle(view, cleared.who);
  if (cleared && !selected && follow === null && !moved && !open) wholeView(view, cleared.who);
  if (follow !== null || (moved && cleared.who === selected)) return;
  makeRoom(view, panel, bar);
  // Whoever walks stays in the picture from here on, too.
  if (cam.chosen) cam.chosen = { ...cam.chosen, since: cam.camUser };
  const list = upright.matches && open && selected?.kind === 'plot' && selected.mouth === undefined;
  cam.cleared = selected && { who: selected, since: cam.camUser, list };
}
