import { MathUtils } from 'three';
import { moveByKeys, zoom } from '../../art/drawing/orbit';
import { clamp } from '../../core/math';
import { GREAT } from './hud';
import { COMES_ROUND } from './looks';
import type { DungeonView, MobView } from './types';

/** The camera circles a point: the heroes' middle, or wherever a visitor has wandered. */

/** A visitor moves the ground; at a run the camera keeps to the heroes. */
export const REACH = { near: 8, far: 40, flat: 0.32, steep: 1.35, pan: 0 } as const;
export const TOUR_REACH = { ...REACH, far: 70, pan: 0.0028 } as const;

/** Metres around the heroes that no crown or roof may hide. */
const OPEN = { least: 3, most: 7, air: 1 } as const;

/** Metres behind the heroes, as the camera sees them, at which it looks. */
const BEYOND = 2;

/** So many metres away; a phone held upright sees little to the sides, and goes farther. */
export function standOff(view: DungeonView, far: number): void {
  view.dist = far;
  zoom(view, Math.min(1, view.camera.aspect) ** -0.7);
}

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

/** Those who stand; once none does, the one who fell last: the others may lie camps away. */
function shownHeroes({ heroes }: DungeonView): DungeonView['heroes'] {
  const standing = heroes.filter(({ u }) => !u.down);
  if (standing.length > 0) return standing;
  return [...heroes].sort((a, b) => a.downT - b.downT).slice(0, 1);
}

function comeRound(view: DungeonView, share: number): void {
  const round = COMES_ROUND[view.dungeon.id];
  if (!round || view.run.room < round.camp) return;
  const step = (round.turn - view.turned) * share;
  view.turned += step;
  view.yaw += step;
}

/**
 * A great fight: from how near and how far it is seen, in shares of the usual distance; the shares of the creature's
 * height and of the picture's width that it needs; and how far from it a hero still takes part, in metres.
 */
const FIT = { near: 1.1, far: 1.9, high: 1.1, wide: 0.85, reach: 16, passes: 6 } as const;
/** The camera looks so high above the ground. */
const EYES = 0.8;

/** Where to look, and from how far, to see a great creature and its foes between the board and the cards. */
function holdFight(view: DungeonView, { vx, vz, h, r }: MobView): [x: number, z: number, far: number] {
  const { yaw, pitch, usual, camera, height, board, foot, heroes } = view;
  const [sinY, cosY, sin, cos] = [Math.sin(yaw), Math.cos(yaw), Math.sin(pitch), Math.cos(pitch)];
  // How near something is to the camera, and how far to the right.
  const near = (x: number, z: number): number => x * sinY - z * cosY;
  const aside = (x: number, z: number): number => x * cosY + z * sinY;
  const beast = near(vx, vz);
  let front = beast + r;
  let [left, right] = [aside(vx, vz) - r, aside(vx, vz) + r];
  for (const hero of heroes) {
    if (hero.u.down || Math.hypot(hero.vx - vx, hero.vz - vz) > FIT.reach) continue;
    front = Math.max(front, near(hero.vx, hero.vz));
    left = Math.min(left, aside(hero.vx, hero.vz));
    right = Math.max(right, aside(hero.vx, hero.vz));
  }
  // Slopes at which the camera sees the free part's edges, and a point of the fight.
  const edge = Math.tan(MathUtils.degToRad(camera.fov / 2));
  const [least, most] = [edge * ((2 * foot) / height - 1), edge * (1 - (2 * board) / height)];
  const wide = (right - left) / (2 * edge * camera.aspect * FIT.wide);
  let [far, middle] = [usual, beast];
  const slope = (at: number, y: number): number =>
    (y * cos - (at - middle) * sin) / (far - (at - middle) * cos - y * sin);
  for (let i = 0; i < FIT.passes; i++) {
    const high = slope(beast, FIT.high * h - EYES) - slope(front, -EYES);
    far = clamp(Math.max(wide, (far * high) / (most - least)), FIT.near * usual, FIT.far * usual);
    const [low, top] = [slope(front, -EYES) - least, slope(beast, FIT.high * h - EYES) - most];
    // Where there isn't room for all, the heroes come first.
    middle -= (Math.min(low, (low + top) / 2) * far) / sin;
  }
  const across = (left + right) / 2;
  return [middle * sinY + across * cosY, across * sinY - middle * cosY, far];
}

function followHeroes(view: DungeonView, dt: number): void {
  const { focus, mobs, yaw, usual } = view;
  let [x, z, n] = [0, 0, 0];
  for (const { vx, vz } of shownHeroes(view)) {
    x += vx;
    z += vz;
    n++;
  }
  const great = mobs.find(({ u, mob }) => u.awake && !u.down && (mob?.r ?? 0) >= GREAT);
  // Else more is seen of the way.
  const [atX, atZ, far] = great
    ? holdFight(view, great)
    : [x / n - BEYOND * Math.sin(yaw), z / n + BEYOND * Math.cos(yaw), usual];
  const k = view.snapCam ? 1 : Math.min(1, 2.5 * dt);
  if (n > 0) {
    focus.x += (atX - focus.x) * k;
    focus.z += (atZ - focus.z) * k;
  }
  comeRound(view, view.snapCam ? 1 : Math.min(1, 1.2 * dt));
  view.zoom += (far / usual - view.zoom) * Math.min(1, 1.5 * dt);
}

/** As far as the heroes stand apart, so that no more of the land opens than hides them. */
function openAround(view: DungeonView, dt: number): number {
  let wide: number = OPEN.least;
  for (const { vx, vz } of shownHeroes(view)) {
    wide = Math.max(wide, Math.hypot(vx - view.focus.x, vz - view.focus.z) + OPEN.air);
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
  camera.lookAt(focus.x, lift + EYES, focus.z);
}
