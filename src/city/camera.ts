import { Vector3 } from 'three';
import { CITY_RADII, polarPoint } from '../core/map/layout';
import { sectorPoint } from '../core/map/zonegeo';
import { clamp, DEGREE } from '../core/math';
import { DEPTHS_CENTER, depthsPos, inDepths } from '../core/tables/depths';
import type { Zone } from '../core/tables/zones';
import type { City } from '../core/types/city';
import type { Selection } from '../core/types/selection';
import { farthestLook, lookAtShow } from './battles/showeye';
import { WAR_CENTER } from './battles/warground';
import type { CityView } from './city';
import type { ShownBattle } from './types';

/** The camera circles a point on the ground: where that may go, and how it gets there. */

/** The New Realm is seen from another side: its gate, which everything there begins with, stands clear of the cards. */
export const REALM_YAW = 2.2;

/** Where the player looks from, and where he was before he looked into the Depths or at a front. */
export class CityCam {
  readonly target = new Vector3();
  dist = HOME_DIST;
  yaw = 0.55;
  pitch = 0.78;
  camLift = 0;
  /** View time at which the player last moved the camera, or was last sent somewhere. */
  camUser = 0;
  /** Whom it was sent to and stays with while his panel is open: where he stood last, and since when. */
  chosen: { readonly who: Selection; readonly since: number; x: number; z: number } | null = null;
  /** The monster or the traveler to whom he was led, and where that left the picture: it stays there until anything else moves it. */
  led: { readonly id: number | 'guest'; x: number; z: number } | null = null;
  /** Beside whose panel or buttons it was placed, and when it was last moved; `list`: they lay over an upright phone. */
  cleared: { readonly who: Selection; readonly since: number; readonly list: boolean } | null = null;
  readonly keys = new Set<string>();
  shake = 0;
  inFront: Zone | null = null;
  inDeepCam = false;
  /** Where he stood before he went below; nothing above ground. */
  deepSave: Stand | null = null;
  /** Where he stood before he went to a painted wall. */
  camSave: Stand | null = null;
  twist: 'off' | 'normal' | 'invert' = 'normal';
  /** Pixels by which the picture moves up. */
  viewShift = 0;

  /** It shakes at least this much. */
  rock(amount: number): void {
    this.shake = Math.max(this.shake, amount);
  }
}

export const ZOOM = { min: 14, max: 320 } as const;
export const TILT = { min: 0.45, max: 1.35 } as const;

const LAND_HALF = 305;
const DEPTHS_VIEW_HALF = 306;
const LAIR_RADIUS = 16;
/** Where a battle's camera goes, its distance follows more slowly. */
const ZOOM_LAG = 0.8;
/** Seconds without a touch after which a battle moves the camera again. */
const HANDS_OFF = 4;
const FOLLOW_JUMP = 150;
/** So fast it keeps up with a fight, and never farther behind than this, however rare the frames are. */
const LED_PACE = 2.5;
const LED_OFF = 5;
const KEY_PAN = 0.9;
const KEY_TURN = 1.5;

export const HOME_DIST = 72;
const FRONT_DIST = 95;
const DEEP_DIST = 60;
/** The gate at which battles are shown and caravans arrive. */
const SHOW_GATE = 100;

function clampFront(target: { x: number; z: number }, { front, angle, near, far, w1 }: Zone): void {
  if (!front) return;
  const cos = Math.cos(angle * DEGREE);
  const sin = Math.sin(angle * DEGREE);
  const dx = target.x - front.ox;
  const dz = target.z - front.oz;
  const along = clamp(dx * cos + dz * sin, near - 30, far + 15);
  const across = clamp(dz * cos - dx * sin, -(w1 + 25), w1 + 25);
  target.x = front.ox + along * cos - across * sin;
  target.z = front.oz + along * sin + across * cos;
}

/** Nothing else lies so near a front: whoever points beside it on the map means its edge. */
const BESIDE_FRONT = 900;

function frontHas(zone: Zone, x: number, z: number): boolean {
  const spot = { x, z };
  clampFront(spot, zone);
  return Math.hypot(spot.x - x, spot.z - z) < BESIDE_FRONT;
}

const DEEP = 'deep';

/** The Depths, a front, or nothing for the city's own land. */
const landOf = ({ zones }: CityView, x: number, z: number): typeof DEEP | Zone | null =>
  inDepths(x, z) ? DEEP : (zones.find((zone) => zone.front && frontHas(zone, x, z)) ?? null);

const seenLand = ({ inDeepCam, inFront }: CityCam): ReturnType<typeof landOf> => (inDeepCam ? DEEP : inFront);

/** The point lies in the land that is looked at. */
export const inSameLand = (view: CityView, x: number, z: number): boolean => landOf(view, x, z) === seenLand(view.cam);

/** Whatever takes the camera to a point enters that point's land first: its light, its borders and its way back. Tells whether it is another one. */
export function enterLand(view: CityView, x: number, z: number): boolean {
  const { cam } = view;
  const land = landOf(view, x, z);
  if (land === seenLand(cam)) return false;
  const deep = land === DEEP;
  cam.deepSave = deep ? whereItStands(view) : null;
  cam.inDeepCam = view.depths.deepOn = deep;
  cam.inFront = deep ? null : land;
  return true;
}

/** Keeps the camera's target where there is something to see. */
export function clampTarget(view: CityView): void {
  const { cam } = view;
  const { target } = cam;
  if (view.shows.lair) {
    const dx = target.x - WAR_CENTER.x;
    const dz = target.z - WAR_CENTER.z;
    const pull = Math.min(1, LAIR_RADIUS / Math.max(LAIR_RADIUS, Math.hypot(dx, dz)));
    target.x = WAR_CENTER.x + dx * pull;
    target.z = WAR_CENTER.z + dz * pull;
  } else if (cam.inDeepCam) {
    const [x, z] = DEPTHS_CENTER;
    target.x = clamp(target.x, x - DEPTHS_VIEW_HALF, x + DEPTHS_VIEW_HALF);
    target.z = clamp(target.z, z - DEPTHS_VIEW_HALF, z + DEPTHS_VIEW_HALF);
  } else if (cam.inFront) clampFront(target, cam.inFront);
  else {
    target.x = clamp(target.x, -LAND_HALF, LAND_HALF);
    target.z = clamp(target.z, -LAND_HALF, LAND_HALF);
  }
}

/** So far from the middle nothing of the city is in sight. */
const AWAY_R = CITY_RADII.wallR + 40;

/** The player looks at something outside the city. */
export const isAway = ({ inFront, deepSave, target }: Pick<Stand, 'inFront' | 'deepSave' | 'target'>): boolean =>
  inFront !== null || deepSave !== null || Math.hypot(target.x, target.z) > AWAY_R;

export function panBy(view: CityView, right: number, back: number): void {
  const { cam } = view;
  const cos = Math.cos(cam.yaw);
  const sin = Math.sin(cam.yaw);
  cam.target.x += right * cos + back * sin;
  cam.target.z += back * cos - right * sin;
  view.follow = null;
  clampTarget(view);
}

function moveByKeys(view: CityView, dt: number): void {
  const { cam } = view;
  const { keys } = cam;
  if (view.inputLocked) keys.clear();
  if (!keys.size) return;
  const held = (one: string, other: string): number => (keys.has(one) || keys.has(other) ? 1 : 0);
  const back = held('s', 'arrowdown') - held('w', 'arrowup');
  const right = held('d', 'arrowright') - held('a', 'arrowleft');
  const turn = (keys.has('q') ? 1 : 0) - (keys.has('e') ? 1 : 0);
  if (!back && !right && !turn) return;
  cam.camUser = view.time;
  cam.yaw += turn * KEY_TURN * dt;
  const speed = KEY_PAN * cam.dist * dt;
  if (back || right) panBy(view, right * speed, back * speed);
}

export interface Stand {
  readonly target: Vector3;
  readonly dist: number;
  readonly yaw: number;
  readonly pitch: number;
  readonly follow: number | null;
  readonly inFront: Zone | null;
  readonly deepSave: Stand | null;
}

export function whereItStands({ cam, follow }: CityView): Stand {
  const { target, dist, yaw, pitch, inFront, deepSave } = cam;
  return { target: target.clone(), dist, yaw, pitch, follow, inFront, deepSave };
}

/** Puts the camera back to where it stood. */
export function standAgain(view: CityView, stand: Stand): void {
  const { cam } = view;
  const { target, dist, yaw, pitch, follow, inFront, deepSave } = stand;
  cam.target.copy(target);
  Object.assign(cam, { dist, yaw, pitch, inFront, deepSave });
  cam.inDeepCam = view.depths.deepOn = deepSave !== null;
  view.follow = follow;
  view.invalidate(400);
}

/** After a battle the player sees again what he saw before it. */
export function stepBack(view: CityView): void {
  const { shows } = view;
  if (!shows.before) return;
  standAgain(view, shows.before);
  shows.before = null;
}

/** The battle that leads the eye: on its own ground while the player keeps his hands off, in the city until he moves. */
function leadingShow(view: CityView): ShownBattle | null {
  const { cam, shows, time } = view;
  // Whoever paints a wall looks at that.
  if (cam.camSave) return null;
  if (shows.lair) return time - cam.camUser > HANDS_OFF ? shows.lair.show : null;
  shows.gateLeads &&= cam.camUser <= shows.gateSince;
  if (!shows.gateLeads) shows.before = null;
  else if (!shows.gate?.active) {
    shows.gateLeads = false;
    stepBack(view);
  }
  return shows.gateLeads && !shows.gate?.frozen ? shows.gate : null;
}

function followShow(view: CityView, dt: number): void {
  const { cam, shows } = view;
  if (shows.lair) {
    view.follow = null;
    cam.dist = Math.min(cam.dist, farthestLook(view));
  }
  const show = leadingShow(view);
  if (!show) return;
  const { x, z, dist } = lookAtShow(view, show);
  const step = Math.min(1, dt * (show.cam?.k ?? 1));
  cam.target.x += (x - cam.target.x) * step;
  cam.target.z += (z - cam.target.z) * step;
  cam.dist += (dist - cam.dist) * ZOOM_LAG * step;
  clampTarget(view);
}

function followHero(view: CityView, dt: number): void {
  const { target } = view.cam;
  const hero = view.follow === null ? undefined : view.people.heroes.get(view.follow);
  if (!hero) view.follow = null;
  else {
    const far = Math.hypot(hero.x - target.x, hero.z - target.z) > FOLLOW_JUMP;
    if (far) enterLand(view, hero.x, hero.z);
    const step = far ? 1 : Math.min(1, 5 * dt);
    target.x += (hero.x - target.x) * step;
    target.z += (hero.z - target.z) * step;
  }
  const lift = hero ? (hero.lift ?? 0) : view.cam.camLift;
  if (target.y === lift) return;
  if (Math.abs(lift - target.y) < 0.05) target.y = lift;
  else target.y += (lift - target.y) * Math.min(1, 4 * dt);
}

/** To a monster that is being fought, or to the traveler, and on with him. */
export function leadTo(
  view: CityView,
  { id, x, z }: { id: number | 'guest'; x: number; z: number },
  distance: number,
): void {
  focus(view, x, z, distance);
  const { target } = view.cam;
  view.cam.led = { id, x: target.x, z: target.z };
}

/** From here the traveler's mech and his prey share the picture. */
const GUEST_DIST = 34;

export function lookAtGuest(view: CityView): void {
  const { guest } = view.people;
  if (guest) leadTo(view, { id: 'guest', x: guest.x, z: guest.z }, GUEST_DIST);
}

function keepLed(view: CityView, dt: number): void {
  const { led, target } = view.cam;
  if (!led) return;
  const still = target.x === led.x && target.z === led.z;
  const one = led.id === 'guest' ? view.people.guest : view.beasts.mons.get(led.id);
  if (!one || !still || view.selected) {
    view.cam.led = null;
    return;
  }
  const [dx, dz] = [one.x - target.x, one.z - target.z];
  const step = Math.max(Math.min(1, LED_PACE * dt), 1 - LED_OFF / Math.max(LED_OFF, Math.hypot(dx, dz)));
  led.x = target.x += dx * step;
  led.z = target.z += dz * step;
}

/** Whoever's panel is open doesn't walk out of the picture, unless the player has moved it since. */
function keepChosen(view: CityView): void {
  const { cam, selected, people, beasts, follow } = view;
  const figures = selected?.kind === 'monster' ? beasts.mons : selected?.kind === 'hero' ? people.heroes : null;
  const one = selected?.at && follow === null ? figures?.get(selected.id) : undefined;
  const { chosen } = cam;
  if (!one || !selected) cam.chosen = null;
  else if (chosen?.who !== selected) {
    // Whoever is in another land isn't followed from here, and so the view stays when he comes back.
    const isHere = inSameLand(view, one.x, one.z);
    cam.chosen = isHere ? { who: selected, since: cam.camUser, x: one.x, z: one.z } : null;
  } else if (cam.camUser === chosen.since) {
    const [dx, dz] = [one.x - chosen.x, one.z - chosen.z];
    // Below the land or in another one only who is led there sees anything.
    if (Math.hypot(dx, dz) > FOLLOW_JUMP) return;
    cam.target.x += dx;
    cam.target.z += dz;
    chosen.x = one.x;
    chosen.z = one.z;
  }
}

/** Puts the camera where its target, angle and distance say. */
export function placeCamera(view: CityView): void {
  const { camera } = view;
  const { target, pitch } = view.cam;
  const flat = Math.cos(pitch) * view.cam.dist;
  camera.position.set(
    target.x + Math.sin(view.cam.yaw) * flat,
    target.y + Math.sin(pitch) * view.cam.dist,
    target.z + Math.cos(view.cam.yaw) * flat,
  );
  if (view.cam.shake > 0) {
    camera.position.x += (Math.random() - 0.5) * view.cam.shake;
    camera.position.y += (Math.random() - 0.5) * view.cam.shake;
  }
  camera.lookAt(target);
  camera.updateMatrixWorld();
}

/** Moves the camera by keys, battles and the followed hero, and places it. */
export function updateCamera(view: CityView, _city: City, dt: number): void {
  followShow(view, dt);
  moveByKeys(view, dt);
  followHero(view, dt);
  keepChosen(view);
  keepLed(view, dt);
  placeCamera(view);
  view.cam.shake = Math.max(0, view.cam.shake - 2 * dt);
}

/** Shows a point of any land, from a distance and a side when they are given. */
export function focus(view: CityView, x: number, z: number, distance?: number, yaw?: number): void {
  const { cam } = view;
  if (enterLand(view, x, z)) distance ??= cam.inDeepCam ? DEEP_DIST : HOME_DIST;
  cam.camUser = view.time;
  view.follow = null;
  view.shows.gateLeads = false;
  cam.camLift = 0;
  cam.target.set(x, 0, z);
  if (distance !== undefined) cam.dist = distance;
  if (yaw !== undefined) cam.yaw = yaw;
  clampTarget(view);
  view.invalidate(400);
}

/** To the gate where caravans arrive. */
export function lookGate(view: CityView): void {
  const [x, z] = polarPoint(CITY_RADII.wallR + 4, SHOW_GATE);
  focus(view, x, z, 44);
}

export function goFront(view: CityView, zone: Zone): void {
  const [x, z] = sectorPoint(zone, 0.2, 0);
  focus(view, x, z, FRONT_DIST);
}

export const leaveFront = (view: CityView): void => focus(view, 0, 0, HOME_DIST);

/** Below the land, at the foot of a tunnel. */
export function goDeep(view: CityView, mouth = 0): void {
  const [x, z] = depthsPos(...(view.depths.mouthAt[mouth] ?? [0, 0]));
  focus(view, x, z, DEEP_DIST);
}

/** Up again, to where he stood before. */
export function leaveDeep(view: CityView): void {
  const { cam } = view;
  if (!cam.deepSave) return;
  const { target, yaw, pitch, dist } = cam.deepSave;
  Object.assign(cam, { yaw, pitch });
  focus(view, target.x, target.z, dist);
}

export function toggleDeep(view: CityView): void {
  if (view.cam.inDeepCam) leaveDeep(view);
  else goDeep(view);
}

/** Moves the picture up, so that a window below doesn't hide its middle. */
export function setViewShift(view: CityView, pixels: number): void {
  if (view.cam.viewShift === pixels) return;
  view.cam.viewShift = pixels;
  view.resize();
}
