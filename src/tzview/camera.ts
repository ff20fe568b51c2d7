/*
 * Moves the dungeon camera and its point of focus. Once per frame cameraStep moves the focus, by
 * keys and goal on a tour or after the heroes otherwise, then eases the height of the ground and
 * places the camera. Input changes the same view between frames through zoomBy and pan, so the
 * effect shows at the next step.
 */
import { clamp } from '../core/math';
import { isElite } from './hud';
import type { DungeonView } from './types';

/** The camera circles a point: the heroes' middle, or wherever a visitor has wandered. */

export const NEAREST = 8;
const FARTHEST = 40;
const TOUR_FARTHEST = 70;
const KEY_PAN = 520;
const KEY_TURN = 1.6;

export function zoomBy(view: DungeonView, factor: number): void {
  view.dist = clamp(view.dist * factor, NEAREST, view.tour ? TOUR_FARTHEST : FARTHEST);
}

/** Moves the ground with the finger. */
export function pan({ dist, yaw, focus }: DungeonView, dx: number, dy: number): void {
  // The shift grows with the distance, so the ground keeps pace with the finger at any zoom: a
  // pixel is worth 0.028 at distance 10 and 0.112 at 40, before the factors for each axis.
  const n = 0.0028 * dist;
  const [across, along] = [1.35 * dx, 0.95 * dy];
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  focus.x += (-cos * across + sin * along) * n;
  focus.z += (-sin * across - cos * along) * n;
}

function keyMove(view: DungeonView, dt: number): void {
  const { keys } = view;
  // Two keys for one direction count once, and opposite directions cancel out.
  const held = (a: string, b: string): number => (keys.has(a) || keys.has(b) ? 1 : 0);
  const n = KEY_PAN * dt;
  const x = n * (held('d', 'arrowright') - held('a', 'arrowleft'));
  const y = n * (held('s', 'arrowdown') - held('w', 'arrowup'));
  if (x || y) {
    view.goal = null;
    pan(view, x, y);
  }
  if (keys.has('q')) view.yaw += KEY_TURN * dt;
  if (keys.has('e')) view.yaw -= KEY_TURN * dt;
}

function wanderFocus(view: DungeonView, dt: number): void {
  keyMove(view, dt);
  const { goal, focus, half } = view;
  if (goal) {
    // The cap keeps a long frame from overshooting the goal; a step of 0.1 s covers 30% of what is
    // left.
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
    // Fallen heroes are left out while anyone stands; when all are down they all count, so the
    // focus still has a middle.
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

export function cameraStep(view: DungeonView, dt: number): void {
  // Remembered here because the flag is cleared before the height is set. It must stay set until
  // followHeroes has read it, or the focus would glide instead of leaping.
  const leaps = view.snapCam;
  if (view.tour) wanderFocus(view, dt);
  else followHeroes(view, dt);
  view.snapCam = false;
  const { focus, land, fxRoot } = view;
  const lift = land?.tierAt(focus.x, focus.z) ?? 0;
  view.lift += (lift - view.lift) * (leaps ? 1 : Math.min(1, 3 * dt));
  fxRoot.position.y = view.lift;
  placeCamera(view);
  view.shake = Math.max(0, view.shake - 1.8 * dt);
}

function placeCamera({ camera, focus, lift, yaw, pitch, dist, zoom, shake }: DungeonView): void {
  const far = dist * zoom;
  const flat = far * Math.cos(pitch);
  // Only the position trembles, by up to half of shake sideways; the point looked at stays still.
  const s = (Math.random() - 0.5) * shake;
  const y = lift + 1 + far * Math.sin(pitch) + s / 2;
  camera.position.set(focus.x + Math.sin(yaw) * flat + s, y, focus.z - Math.cos(yaw) * flat);
  camera.lookAt(focus.x, lift + 0.8, focus.z);
}
