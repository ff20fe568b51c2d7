import { Raycaster, Vector2, Vector3 } from 'three';
import type { Orbit } from '../../art/drawing/orbit';
import { moveByKeys } from '../../art/drawing/orbit';
import { angleDiff, clamp } from '../../core/math';
import { touch } from '../../settings/gfx';
import { CUBE_SIZE } from './kit';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';
import { play } from './viewkit';

/** The camera circles a point of the island; it flies to whatever tower is chosen. */

const REACH = { near: 6, far: 330, flat: 0.18, steep: 1.4, pan: 0.0024 } as const;

/** Where the camera flies by itself; what it doesn't name stays as it is. */
interface Flight {
  readonly to: Vector3;
  readonly dist: number;
  readonly yaw?: number;
  readonly pitch?: number;
}

/** Where the player looks from, and what at. */
export class IslandCam implements Orbit {
  readonly focus = new Vector3();
  /** The height that it looks at. */
  height = 2;
  yaw = 0.35;
  pitch = 0.5;
  dist = 200;
  goal: Flight | null = null;
  readonly keys = new Set<string>();
  readonly reach = REACH;
  /** The chosen tower, -1 for none. */
  chosen = -1;
  shake = 0;

  constructor(readonly el: HTMLElement) {}
}

const RIM = 144;
/** A tap this near to a tower's foot still means the tower. */
const TAP_REACH = 4;

/** Who comes near the ground looks at it; from afar the towers stay in the middle of the picture. A share of the distance. */
const HIGHEST_LOOK = 0.2;

/** The camera looks at the way from the middle of the island to a tower, or at its foot. */
const FIGHT = { way: { out: -20, dist: 52 }, foot: { out: -8, dist: 42 }, aside: 0.33, up: 2, pitch: 0.2 } as const;
/**
 * Near enough to see what a hero carries; up to `tall` metres of tower take the camera back. By day it looks so many
 * metres below a high tower's top.
 */
const WORK = {
  below: 3.5,
  foot: 2.2,
  day: { out: 0, dist: 10, tall: 7, turn: -1.07, pitch: 0.24 },
  night: { out: 4, dist: 9, tall: 3, turn: -0.45, pitch: 0.26 },
} as const;
/** How fast the picture turns by itself around what it shows, in radians a second. */
const DRIFT = 0.025;

const look = new Vector3();
const ray = new Raycaster();
const pointer = new Vector2();

/** Height that the camera looks at to have a tower in the picture. */
const heart = ({ top }: TowerView): number => Math.max(1.2, top * CUBE_SIZE * 0.55);

export function focusTower(view: CubeRealmView, k: number): void {
  const tower = view.towers[k];
  if (!tower) return;
  view.cam.chosen = k;
  view.cam.goal = {
    to: new Vector3(tower.x, heart(tower), tower.z),
    dist: clamp(9 + tower.top * CUBE_SIZE * 1.5 + tower.cubes.blueprint.width * CUBE_SIZE * 1.6, 10, 60),
    yaw: tower.bearing + Math.PI / 8 + Math.PI / 2,
  };
  view.hud.wait = 0;
}

/** A tower at work: by day its top from the side of the piles, by night its foot, where those arrive who come from the rim. */
export function focusWork(view: CubeRealmView, place: number, when: 'day' | 'night'): void {
  const tower = view.towers[place];
  if (!tower) return;
  const { x, z, bearing, top, cubes } = tower;
  const { out, dist, tall, turn: aside, pitch } = WORK[when];
  const high = top * CUBE_SIZE;
  const height = when === 'day' ? Math.max(heart(tower), high - WORK.below) : WORK.foot;
  view.cam.chosen = place;
  view.cam.goal = {
    to: new Vector3(x + out * Math.cos(bearing), height, z + out * Math.sin(bearing)),
    dist: dist + cubes.half + Math.min(tall, high),
    yaw: bearing + aside,
    pitch,
  };
  view.hud.wait = 0;
}

/** Beside a tower: it stands on one side of the picture, and the King comes from the other. */
export function focusFight(view: CubeRealmView, place: number, near: 'way' | 'foot'): void {
  const tower = view.towers[place];
  if (!tower) return;
  const { x, z, bearing } = tower;
  const { out, dist } = FIGHT[near];
  const to = new Vector3(x + out * Math.cos(bearing), heart(tower) + FIGHT.up, z + out * Math.sin(bearing));
  view.cam.chosen = -1;
  view.cam.goal = { to, dist, yaw: bearing + FIGHT.aside, pitch: FIGHT.pitch };
  view.hud.wait = 0;
}

export function focusHome(view: CubeRealmView): void {
  const tallest = (view.run?.t ?? []).reduce((most, { fl }) => Math.max(most, fl), 0) * CUBE_SIZE;
  const shape = innerWidth / Math.max(1, innerHeight);
  // A picture higher than wide holds all towers only from far away.
  const far = (touch ? 180 : 165) + tallest - (shape > 1.9 ? 20 : 0);
  view.cam.chosen = -1;
  view.cam.goal = {
    to: new Vector3(0, 2 + tallest * 0.3, 0),
    dist: clamp(shape < 1 ? far / shape : far, 130, REACH.far),
    pitch: 0.5,
  };
  view.hud.wait = 0;
}

/** Turns the picture, also while the camera flies. */
export function turn({ cam }: CubeRealmView, angle: number): void {
  if (cam.goal) cam.goal = { ...cam.goal, yaw: (cam.goal.yaw ?? cam.yaw) + angle };
  else cam.yaw += angle;
}

/** Ends a flight where it leads. */
export function arrive({ cam }: CubeRealmView): void {
  if (!cam.goal) return;
  const { to, dist, yaw = cam.yaw, pitch = cam.pitch } = cam.goal;
  cam.focus.set(to.x, 0, to.z);
  Object.assign(cam, { height: to.y, dist, yaw, pitch, goal: null });
}

// Each frame

function fly({ cam }: CubeRealmView, { to, dist, yaw = cam.yaw, pitch = cam.pitch }: Flight, dt: number): void {
  const { focus } = cam;
  const k = Math.min(1, 3 * dt);
  focus.x += (to.x - focus.x) * k;
  focus.z += (to.z - focus.z) * k;
  cam.height += (to.y - cam.height) * k;
  cam.dist += (dist - cam.dist) * k;
  cam.pitch += (pitch - cam.pitch) * k;
  const left = angleDiff(cam.yaw, yaw);
  cam.yaw += left * k;
  const near = Math.hypot(to.x - focus.x, to.z - focus.z) < 0.05 && Math.abs(left) < 0.01;
  if (near && Math.abs(dist - cam.dist) < 0.2) cam.goal = null;
}

function ease(view: CubeRealmView, dt: number): void {
  const { cam } = view;
  const tower = view.towers[cam.chosen];
  if (cam.goal) fly(view, cam.goal, dt);
  else if (view.guide.on && tower) cam.yaw += DRIFT * dt;
  else {
    const wanted = tower ? heart(tower) : Math.min(cam.height, Math.max(2, HIGHEST_LOOK * cam.dist));
    cam.height += (wanted - cam.height) * Math.min(1, 2 * dt);
  }
}

export function stepCamera(view: CubeRealmView, dt: number): void {
  moveByKeys(view.cam, dt);
  ease(view, dt);
  const { focus, height, yaw, pitch, dist } = view.cam;
  const { camera } = view;
  const { sun, dusk } = view.light;
  const out = Math.hypot(focus.x, focus.z);
  if (out > RIM) focus.multiplyScalar(RIM / out);
  const shake = view.cam.shake > 0 ? (Math.random() - 0.5) * view.cam.shake : 0;
  view.cam.shake = Math.max(0, view.cam.shake - 1.8 * dt);
  const flat = dist * Math.cos(pitch);
  camera.position.set(
    focus.x + Math.sin(yaw) * flat + shake,
    height + dist * Math.sin(pitch) + 0.5 * shake,
    focus.z - Math.cos(yaw) * flat,
  );
  camera.lookAt(look.set(focus.x, height, focus.z));
  camera.updateMatrixWorld();
  // When it is low it shines on the sides that are seen first.
  sun.position.set(focus.x + 40 + 50 * dusk, 70 - 24 * dusk, focus.z + 25 - 110 * dusk);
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
  for (const tower of towers) {
    const gap = Math.hypot(tower.x - x, tower.z - z) - tower.cubes.half;
    if (gap >= least) continue;
    least = gap;
    best = tower.place;
  }
  return best;
}

export function tap(view: CubeRealmView, x: number, y: number): void {
  view.guide.on = false;
  const { left, top, width, height } = view.R.domElement.getBoundingClientRect();
  pointer.set((2 * (x - left)) / width - 1, 1 - (2 * (y - top)) / height);
  ray.setFromCamera(pointer, view.camera);
  const shown = view.towers.filter(({ cubes }) => cubes.shown > 0).map(({ cubes }) => cubes.mesh);
  const hit = ray.intersectObjects(shown, false)[0]?.object.userData.tower;
  const k = typeof hit === 'number' ? hit : towerOnGround(view);
  if (k < 0) return;
  focusTower(view, k);
  play(view, 'click');
}
