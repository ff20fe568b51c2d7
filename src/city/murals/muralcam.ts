import { clamp } from '../../core/math';
import { leaveLair } from '../battles/fights';
import { enterLand, standAgain, whereItStands } from '../camera';
import type { CityView } from '../city';
import { hidesMural, MURAL_WIDTH, MURAL_Y, muralViewSpot } from './spots';

/** Takes the camera to the wall while its pictures are painted, and back. */

const PITCH = 0.38;
/** Some wall shows beside the picture. */
const FILL = 1.2;
const HALF_VIEW = Math.tan(Math.PI / 9);

/** The houses before the wall are out of the painter's way until he is done. */
function clearSight({ town }: CityView, hides: (house: { x: number; z: number }) => boolean): void {
  for (const { group } of town.plots) group.visible = !hides(group.position);
}

export function lookMural(view: CityView, panel: number, face: 0 | 1): void {
  const { cam } = view;
  const world = view.realm ? 1 : 0;
  clearSight(view, (house) => hidesMural(world, panel, face, house));
  leaveLair(view, false);
  cam.camSave ??= whereItStands(view);
  const { target } = cam;
  const { x, z, a } = muralViewSpot(world, panel, face);
  enterLand(view, x, z);
  const side = face ? 1 : -1;
  view.follow = null;
  target.set(x, target.y, z);
  cam.camLift = MURAL_Y * view.wall.wallH;
  cam.yaw = Math.atan2(side * Math.cos(a), side * Math.sin(a));
  cam.pitch = PITCH;
  cam.dist = clamp(MURAL_WIDTH / ((FILL * HALF_VIEW * view.w) / Math.max(1, view.h)), 14, 60);
  view.invalidate(400);
}

export function endMural(view: CityView): void {
  const { cam } = view;
  const saved = cam.camSave;
  cam.camSave = null;
  cam.camLift = 0;
  clearSight(view, () => false);
  if (saved) standAgain(view, saved);
}
