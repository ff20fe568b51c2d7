import { Raycaster, Vector2, Vector3 } from 'three';
import { moveByKeys } from '../../art/drawing/orbit';
import { clamp } from '../../core/math';
import { touch } from '../../settings/gfx';
import { CUBE_SIZE } from './kit';
import type { CubeRealmView, TowerView } from './types';
import { sfx } from './viewkit';

/** The camera circles a point of the island; it flies to whatever tower is chosen. */

export const REACH = { near: 6, far: 330, flat: 0.18, steep: 1.4, pan: 0.0024 } as const;
const RIM = 144;
/** A tap this near to a tower's foot still means the tower. */
const TAP_REACH = 4;

const look = new Vector3();
const ray = new Raycaster();
const pointer = new Vector2();

/** Height that the camera looks at to have a tower in the picture. */
const heart = ({ top }: TowerView): number => Math.max(1.2, top * CUBE_SIZE * 0.55);

export function focusTower(view: CubeRealmView, k: number): void {
  const tv = view.towers[k];
  if (!tv) return;
  view.sel = k;
  view.pitchGoal = null;
  view.goal = new Vector3(tv.x, heart(tv), tv.z);
  view.distGoal = clamp(9 + tv.top * CUBE_SIZE * 1.5 + tv.bd.d.w * CUBE_SIZE * 1.6, 10, 60);
  view.yaw = tv.a + Math.PI / 8 + Math.PI / 2;
  view.hudT = 0;
}

export function focusHome(view: CubeRealmView): void {
  const tallest = (view.run?.t ?? []).reduce((most, { fl }) => Math.max(most, fl), 0) * CUBE_SIZE;
  const shape = innerWidth / Math.max(1, innerHeight);
  view.sel = -1;
  view.goal = new Vector3(0, 2 + tallest * 0.3, 0);
  // A picture higher than wide holds all towers only from far away.
  const far = (touch ? 180 : 165) + tallest - (shape > 1.9 ? 20 : 0);
  view.distGoal = clamp(shape < 1 ? far / shape : far, 130, REACH.far);
  view.pitchGoal = 0.5;
  view.hudT = 0;
}

/** Ends a flight where it leads. */
export function arrive(view: CubeRealmView): void {
  const { goal } = view;
  if (!goal) return;
  view.focus.set(goal.x, 0, goal.z);
  view.fy = goal.y;
  view.dist = view.distGoal;
  view.pitch = view.pitchGoal ?? view.pitch;
  view.goal = null;
  view.pitchGoal = null;
}

// Each frame

function ease(view: CubeRealmView, dt: number): void {
  const { goal, focus } = view;
  if (!goal) {
    const tv = view.towers[view.sel];
    const wanted = tv ? heart(tv) : Math.min(view.fy, 2 + 0.01 * view.dist);
    view.fy += (wanted - view.fy) * Math.min(1, 2 * dt);
    return;
  }
  const k = Math.min(1, 3 * dt);
  focus.x += (goal.x - focus.x) * k;
  focus.z += (goal.z - focus.z) * k;
  view.fy += (goal.y - view.fy) * k;
  view.dist += (view.distGoal - view.dist) * k;
  if (view.pitchGoal !== null) view.pitch += (view.pitchGoal - view.pitch) * k;
  const near = Math.hypot(goal.x - focus.x, goal.z - focus.z) < 0.05;
  if (!near || Math.abs(view.distGoal - view.dist) >= 0.2) return;
  view.goal = null;
  view.pitchGoal = null;
}

export function camStep(view: CubeRealmView, dt: number): void {
  moveByKeys(view, dt);
  ease(view, dt);
  const { focus, fy, yaw, pitch, dist, camera, sun, dusk } = view;
  const out = Math.hypot(focus.x, focus.z);
  if (out > RIM) focus.multiplyScalar(RIM / out);
  const shake = view.shake > 0 ? (Math.random() - 0.5) * view.shake : 0;
  view.shake = Math.max(0, view.shake - 1.8 * dt);
  const flat = dist * Math.cos(pitch);
  camera.position.set(
    focus.x + Math.sin(yaw) * flat + shake,
    fy + dist * Math.sin(pitch) + 0.5 * shake,
    focus.z - Math.cos(yaw) * flat,
  );
  camera.lookAt(look.set(focus.x, fy, focus.z));
  camera.updateMatrixWorld();
  sun.position.set(focus.x + 40 + 70 * dusk, 70 - 50 * dusk, focus.z + 25 + 10 * dusk);
  sun.target.position.set(focus.x, 0, focus.z);
}

// Choosing a tower

/** The tower whose foot is nearest to the point of the ground under the pointer. */
function towerOnGround({ towers }: CubeRealmView): number {
  const { origin, direction } = ray.ray;
  if (direction.y >= -0.001) return -1;
  const far = -origin.y / direction.y;
  const [x, z] = [origin.x + direction.x * far, origin.z + direction.z * far];
  let best = -1;
  let least = TAP_REACH;
  for (const tv of towers) {
    const gap = Math.hypot(tv.x - x, tv.z - z) - tv.bd.half;
    if (gap >= least) continue;
    least = gap;
    best = tv.k;
  }
  return best;
}

export function tap(view: CubeRealmView, x: number, y: number): void {
  const { left, top, width, height } = view.R.domElement.getBoundingClientRect();
  pointer.set((2 * (x - left)) / width - 1, 1 - (2 * (y - top)) / height);
  ray.setFromCamera(pointer, view.camera);
  const shown = view.towers.filter(({ bd }) => bd.shown > 0).map(({ bd }) => bd.mesh);
  const hit = ray.intersectObjects(shown, false)[0]?.object.userData.tower;
  const k = typeof hit === 'number' ? hit : towerOnGround(view);
  if (k < 0) return;
  focusTower(view, k);
  sfx(view, 'click');
}
