import { Matrix4, type Scene, Vector2 } from 'three';
import { clamp } from '../core/math';
import { fpsCap } from '../settings/gfx';
import { setGovernorScene } from '../settings/governor';
import type { CityView } from './city';
import { BUSH_DIST } from './ground/wildplan';
import type { ActivityRecord } from './types';

/** Whether this frame shows anything new, and whether its shadows must be drawn anew. */

/** What the last drawn frame showed, and until when all of them are drawn. */
export class Drawing {
  /** Whether the programs of the first picture are there. */
  warm: 'no' | 'soon' | 'yes' = 'no';
  /** Looks of figures that can be drawn without waiting for a program. */
  readonly looks = new Set<string>();
  /** Looks whose programs have been ordered for it. */
  readonly ordered = new Set<string>();
  readonly act: ActivityRecord = { anim: false, movers: 0, fight: 0, big: 0, still: false };
  dirty = true;
  drawUntil = 0;
  drewAt = 0;
  wasBusy = false;
  rainSeen = 0;
  daySeen = 0;
  readonly bufSeen: [width: number, height: number] = [0, 0];
  readonly camSeen = new Matrix4();
  readonly projSeen = new Matrix4();
  shadowLag = false;
  shadowNight = false;
  shadowT = -1e9;
  /** The number of the frame with the last shadow map. */
  shadowFrame = 0;
  readonly shadowAt = { x: 0, z: 0, d: 0 };
  /** Seconds since the city last followed its record, and when its buildings are next compared with theirs. */
  behind = 0;
  compareAt = 0;
  drawn = 0;
  /** What the canvas shows, the city or a battle ground; nothing once a room has drawn on it or it was emptied. */
  scene: Scene | null = null;
  /** So many pictures show all that stands in them, however long that takes: nobody sees the page before. */
  whole = 1;
  skipped = 0;
  skipRun = 0;
}

/** A still city is drawn this often all the same, for the slow turn of the day. */
const STILL_REDRAW_MS = 1000;
const LIGHT_CHANGE_EPSILON = 0.002;
/** Daylight at which shadows begin to show, and over which they grow to their full strength. */
const SHADOW_DAWN = 0.2;
const SHADOW_RISE = 0.15;
/** Frames between two shadow maps. */
const MOVING_FRAMES = 3;
const RESTING_FRAMES = 6;
/** From high up nobody sees what walks, and the sun takes its time. */
const HIGH_FRAMES = 30;

const buffer = new Vector2();

export function startAct(view: CityView): void {
  const { act } = view.drawing;
  act.anim = false;
  act.movers = act.fight = act.big = 0;
}

function pictureMoved(view: CityView, now: number): boolean {
  const { camera } = view;
  const { bufSeen } = view.drawing;
  return (
    view.drawing.dirty ||
    now < view.drawing.drawUntil ||
    view.filming ||
    view.inputLocked ||
    (view.shows.lair !== null && !view.shows.lair.show.frozen) ||
    Math.abs(view.weather.rain - view.drawing.rainSeen) > LIGHT_CHANGE_EPSILON ||
    Math.abs(view.light.daylight - view.drawing.daySeen) > LIGHT_CHANGE_EPSILON ||
    buffer.x !== bufSeen[0] ||
    buffer.y !== bufSeen[1] ||
    !camera.matrixWorld.equals(view.drawing.camSeen) ||
    !camera.projectionMatrix.equals(view.drawing.projSeen)
  );
}

export function needsDraw(view: CityView): boolean {
  const { fx } = view;
  const { act } = view.drawing;
  const now = performance.now();
  act.fight += fx.shots;
  const busy = act.movers > 0 || act.fight > 0 || act.anim || fx.seen || (view.q.rain && view.weather.rain > 0);
  // One more frame after a busy one shows where everything came to rest.
  const before = view.drawing.wasBusy;
  view.drawing.wasBusy = busy;
  view.renderer.getDrawingBufferSize(buffer);
  act.still = !busy && !before && !pictureMoved(view, now);
  if (act.still && now - view.drawing.drewAt < STILL_REDRAW_MS && !view.drawing.shadowLag) return false;
  view.drawing.dirty = false;
  view.drawing.drewAt = now;
  view.drawing.rainSeen = view.weather.rain;
  view.drawing.daySeen = view.light.daylight;
  view.drawing.bufSeen[0] = buffer.x;
  view.drawing.bufSeen[1] = buffer.y;
  view.drawing.camSeen.copy(view.camera.matrixWorld);
  view.drawing.projSeen.copy(view.camera.projectionMatrix);
  return true;
}

/** How strong the shadows are that the sun casts in the city. */
export const sunStrength = (daylight: number): number => clamp((daylight - SHADOW_DAWN) / SHADOW_RISE, 0, 1);

function shadowStrength(view: CityView, dim: boolean): number {
  if (view.filming) return 1;
  if (dim) return 0;
  return view.shows.lair ? 1 : sunStrength(view.light.daylight);
}

/** Called for drawn frames only; `force` after a pause in drawing. */
export function refreshShadows(view: CityView, force: boolean): void {
  const { sun, q } = view;
  const { target } = view.cam;
  const { shadowAt } = view.drawing;
  const { lair } = view.shows;
  const { shadowMap } = view.renderer;
  setGovernorScene(view.weather.rain > 0, lair !== null || view.light.daylight > SHADOW_DAWN);
  view.drawing.shadowLag = false;
  if (!q.shadows) return;
  const dim = q.shadowDim && !view.filming;
  lair?.setShadowVis(dim ? 0 : 1);
  const strength = shadowStrength(view, dim);
  if (!lair) {
    sun.shadow.intensity = strength;
    if (!sun.shadow.map) shadowMap.needsUpdate = true;
  }
  if (strength <= 0) {
    view.drawing.shadowNight = true;
    return;
  }
  if (view.drawing.shadowNight) {
    view.drawing.shadowNight = false;
    view.drawing.shadowT = -1e9;
  }
  const moved = !lair && (target.x !== shadowAt.x || target.z !== shadowAt.z || view.cam.dist !== shadowAt.d);
  const resting = view.cam.dist > BUSH_DIST ? HIGH_FRAMES : RESTING_FRAMES;
  const interval = (lair || moved ? MOVING_FRAMES : resting) / fpsCap();
  // However slowly they come, every second frame goes without.
  const rested = view.frameNo > view.drawing.shadowFrame + 1;
  if (view.filming || force || (rested && view.time - view.drawing.shadowT >= 0.9 * interval)) {
    shadowMap.needsUpdate = true;
    view.drawing.shadowT = view.time;
    view.drawing.shadowFrame = view.frameNo;
    shadowAt.x = target.x;
    shadowAt.z = target.z;
    shadowAt.d = view.cam.dist;
  } else view.drawing.shadowLag = true;
}
