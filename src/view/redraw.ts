import { Vector2 } from 'three';
import { clamp } from '../core/math';
import type { CityView } from './city';
import { fpsCap } from './pace/gfx';
import { setGovernorScene } from './pace/governor';

/** Whether this frame shows anything new, and whether its shadows must be drawn anew. */

/** A still city is drawn this often all the same, for the slow turn of the day. */
const STILL_REDRAW_MS = 1000;
const LIGHT_CHANGE_EPSILON = 0.002;
/** Daylight at which shadows begin to show, and over which they grow to their full strength. */
const SHADOW_DAWN = 0.2;
const SHADOW_RISE = 0.15;
/** Frames between two shadow maps. */
const MOVING_FRAMES = 3;
const RESTING_FRAMES = 6;

const buffer = new Vector2();

export function startAct(view: CityView): void {
  const { act } = view;
  act.anim = false;
  act.movers = act.fight = act.big = 0;
}

function pictureMoved(view: CityView, now: number): boolean {
  const { camera, bufSeen } = view;
  return (
    view.dirty ||
    now < view.drawUntil ||
    view.filming ||
    view.inputLocked ||
    (view.lair !== null && !view.lair.show.frozen) ||
    Math.abs(view.rain - view.rainSeen) > LIGHT_CHANGE_EPSILON ||
    Math.abs(view.daylight - view.daySeen) > LIGHT_CHANGE_EPSILON ||
    buffer.x !== bufSeen[0] ||
    buffer.y !== bufSeen[1] ||
    !camera.matrixWorld.equals(view.camSeen) ||
    !camera.projectionMatrix.equals(view.projSeen)
  );
}

export function needsDraw(view: CityView): boolean {
  const { act, fx } = view;
  const now = performance.now();
  act.fight += fx.shots;
  const busy = act.movers > 0 || act.fight > 0 || act.anim || fx.seen || (view.q.rain && view.rain > 0);
  // One more frame after a busy one shows where everything came to rest.
  const before = view.wasBusy;
  view.wasBusy = busy;
  view.renderer.getDrawingBufferSize(buffer);
  act.still = !busy && !before && !pictureMoved(view, now);
  if (act.still && now - view.drewAt < STILL_REDRAW_MS && !view.shadowLag) return false;
  view.dirty = false;
  view.drewAt = now;
  view.rainSeen = view.rain;
  view.daySeen = view.daylight;
  view.bufSeen[0] = buffer.x;
  view.bufSeen[1] = buffer.y;
  view.camSeen.copy(view.camera.matrixWorld);
  view.projSeen.copy(view.camera.projectionMatrix);
  return true;
}

function shadowStrength(view: CityView, dim: boolean): number {
  if (view.filming) return 1;
  if (dim) return 0;
  return view.lair ? 1 : clamp((view.daylight - SHADOW_DAWN) / SHADOW_RISE, 0, 1);
}

/** Called for drawn frames only; `force` after a pause in drawing. */
export function refreshShadows(view: CityView, force: boolean): void {
  const { sun, target, shadowAt, lair, q } = view;
  const { shadowMap } = view.renderer;
  setGovernorScene(view.rain > 0, lair !== null || view.daylight > SHADOW_DAWN);
  view.shadowLag = false;
  if (!q.shadows) return;
  const dim = q.shadowDim && !view.filming;
  lair?.setShadowVis(dim ? 0 : 1);
  const strength = shadowStrength(view, dim);
  if (!lair) {
    sun.shadow.intensity = strength;
    if (!sun.shadow.map) shadowMap.needsUpdate = true;
  }
  if (strength <= 0) {
    view.shadowNight = true;
    return;
  }
  if (view.shadowNight) {
    view.shadowNight = false;
    view.shadowT = -1e9;
  }
  const moved = !lair && (target.x !== shadowAt.x || target.z !== shadowAt.z || view.dist !== shadowAt.d);
  const interval = (lair || moved ? MOVING_FRAMES : RESTING_FRAMES) / fpsCap();
  if (view.filming || force || view.time - view.shadowT >= 0.9 * interval) {
    shadowMap.needsUpdate = true;
    view.shadowT = view.time;
    shadowAt.x = target.x;
    shadowAt.z = target.z;
    shadowAt.d = view.dist;
  } else view.shadowLag = true;
}
