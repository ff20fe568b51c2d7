import { moveByKeys } from '../../art/drawing/orbit';
import { clamp } from '../../core/math';
import { isElite } from './hud';
import type { DungeonView } from './types';

/** The camera circles a point: the heroes' middle, or wherever a visitor has wandered. */

/** A visitor moves the ground; at a run the camera keeps to the heroes. */
export const REACH = { near: 8, far: 40, flat: 0.32, steep: 1.35, pan: 0 } as const;
export const TOUR_REACH = { ...REACH, far: 70, pan: 0.0028 } as const;

/** Metres around the heroes that no crown or roof may hide. */
const OPEN = { least: 3, most: 7, air: 1 } as const;

function wanderFocus(view: DungeonView, dt: number): void {
  moveByKeys(view, dt);
  const { goal, focus, half } = view;
  if (goal) {
    const k = Math.min(1, 3 * dt);
    focus.x += (goal.x - focus.x) * k;
    focus.z += (goal.z - focus.z) * k;
    if (Math.hypot(goal.x - focus.x, goal.z - focus.z) < 0.05) view.goal = null;
  }
  focus.x = clamp(focus.x, -half[0], half[0]);
  focus.z = clamp(focus.z, -half[1], half[1]);
}

function followHeroes(view: DungeonView, dt: number): void {
  const { heroes, focus, dungeon, run } = view;
  const standing = heroes.some(({ u }) => !u.down);
  let [x, z, n] = [0, 0, 0];
  for (const { u, vx, vz } of heroes) {
    if (standing && u.down) continue;
    x += vx;
    z += vz;
    n++;
  }
  const k = view.snapCam ? 1 : Math.min(1, 2.5 * dt);
  if (n > 0) {
    focus.x += (x / n - focus.x) * k;
    focus.z += (z / n + 2 - focus.z) * k;
  }
  // Great creatures need room in the picture.
  const { rooms } = dungeon;
  const great = run.room === rooms.length - 1 || isElite(rooms[run.room]);
  view.zoom += ((run.fight && great ? 1.35 : 1) - view.zoom) * Math.min(1, 1.5 * dt);
}

/** As far as the heroes stand apart, so that no more of the land opens than hides them. */
function openAround(view: DungeonView, dt: number): number {
  let wide: number = OPEN.least;
  for (const { u, vx, vz } of view.heroes) {
    if (!u.down) wide = Math.max(wide, Math.hypot(vx - view.focus.x, vz - view.focus.z) + OPEN.air);
  }
  view.open += (Math.min(OPEN.most, wide) - view.open) * Math.min(1, 3 * dt);
  return view.open;
}

export function cameraStep(view: DungeonView, dt: number): void {
  const leaps = view.snapCam;
  if (view.tour) wanderFocus(view, dt);
  else followHeroes(view, dt);
  view.snapCam = false;
  const { focus, land, fxRoot } = view;
  const lift = land?.tierAt(focus.x, focus.z) ?? 0;
  view.lift += (lift - view.lift) * (leaps ? 1 : Math.min(1, 3 * dt));
  fxRoot.position.y = view.lift;
  placeCamera(view);
  if (view.aside > 0) stepAside(view, dt);
  if (!view.tour) land?.keepInSight(view.camera, focus, openAround(view, dt));
  view.shake = Math.max(0, view.shake - 1.8 * dt);
}

/** Heroes and chest stay in sight beside the slip that tells of them. */
function stepAside({ camera, aside, width, height }: DungeonView, dt: number): void {
  const now = (camera.view?.offsetX ?? 0) / width;
  if (aside - now <= 0.001) return;
  camera.setViewOffset(width, height, width * (now + (aside - now) * Math.min(1, 3 * dt)), 0, width, height);
}

function placeCamera({ camera, focus, lift, yaw, pitch, dist, zoom, shake }: DungeonView): void {
  const far = dist * zoom;
  const flat = far * Math.cos(pitch);
  const s = (Math.random() - 0.5) * shake;
  const y = lift + 1 + far * Math.sin(pitch) + s / 2;
  camera.position.set(focus.x + Math.sin(yaw) * flat + s, y, focus.z - Math.cos(yaw) * flat);
  camera.lookAt(focus.x, lift + 0.8, focus.z);
}
