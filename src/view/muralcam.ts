/*
 * Aims the camera at one face of a mural panel and later puts it back. lookMural leaves the lair,
 * front and deep views before it saves the camera, then sets target, lift and angles. endMural
 * restores that save and clears it. A second look before the end keeps the first save, so the way
 * back leads to where the lord was before any panel.
 */
import { clamp } from '../core/math';
import { leaveDeep, leaveFront } from './camera';
import type { CityView } from './city';
import { leaveLair } from './fights';
import { MURAL_WIDTH, MURAL_Y, muralViewSpot } from './mural/spots';

/** Takes the camera to the wall while its pictures are painted, and back. */

const PITCH = 0.38;
/** Some wall shows beside the picture. */
const FILL = 1.2;
const HALF_VIEW = Math.tan(Math.PI / 9);

export function lookMural(view: CityView, panel: number, face: 0 | 1): void {
  leaveLair(view, false);
  leaveFront(view);
  leaveDeep(view);
  const { target } = view;
  view.camSave ??= { x: target.x, z: target.z, yaw: view.yaw, pitch: view.pitch, dist: view.dist };
  const { x, z, a } = muralViewSpot(view.realm ? 1 : 0, panel, face);
  const side = face ? 1 : -1;
  view.follow = null;
  target.set(x, target.y, z);
  view.camLift = MURAL_Y * view.wallH;
  view.yaw = Math.atan2(side * Math.cos(a), side * Math.sin(a));
  view.pitch = PITCH;
  // The wider the view, the nearer the camera: a square one gives about 23.3, while 16:9 gives
  // 13.1, which is raised to 14.
  view.dist = clamp(MURAL_WIDTH / ((FILL * HALF_VIEW * view.w) / Math.max(1, view.h)), 14, 60);
  view.invalidate(400);
}

export function endMural(view: CityView): void {
  const saved = view.camSave;
  view.camSave = null;
  view.camLift = 0;
  // Without a save only the lift is reset, and the camera stays where it is.
  if (!saved) return;
  view.target.set(saved.x, view.target.y, saved.z);
  view.yaw = saved.yaw;
  view.pitch = saved.pitch;
  view.dist = saved.dist;
  view.invalidate(400);
}
