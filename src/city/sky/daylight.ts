/*
 * Each update turns the clock into a phase, the phase into sky colours, and writes these over fog,
 * hemisphere light and sun. The later steps change those values in place: the valley's tint, the
 * rain, the light of the depths, the ultra factors. Because applySky starts afresh each time,
 * their factors never pile up from frame to frame. The dome comes last, since it takes its colours
 * from what the others left in the sky and the fog. The colours at module level are scratch space,
 * overwritten by each update.
 */
import { Color, Vector3 } from 'three';
import { ULTRA_LIGHT } from '../../art/drawing/ultra';
import { setDetailSun, setWindowLight } from '../../art/models/detail';
import { setHeroLook, setHeroSway } from '../../art/models/herolook';
import { clamp, smoothstep } from '../../core/math';
import type { City } from '../../core/types/city';
import { getLowGfx } from '../../settings/gfx';
import type { CityView } from '../city';
import { burning } from '../ground/lamps';
import { redHaze, redSky } from './redsky';
import { updateRain } from './showers';
import { daylightAt, isMorning, type SkyColors, skyColorsAt } from './sky';
import { inTwilight } from './twilight';

/** Turns the city's clock into sky, fog, sun and lamps. */

/** Light of the open sky by day. */
export const HEMI_DAY = 0xdbe8ff;

/** The hour of the day and its colours. */
export class Daylight {
  /**
   * When false, the phase stays at noon unless dayPhase holds another.
   */
  dayNight = true;
  /** Holds the day at this phase: 0.25 noon, 0.75 midnight. */
  dayPhase: number | null = null;
  daylight = 1;
  readonly skyDay = new Color();
  readonly hemiDay = new Color(HEMI_DAY);
  readonly sky = new Color();
  /**
   * Unit vector from the camera's target towards the sun.
   */
  readonly sunDir = new Vector3(0, 1, 0);
}

/** Seconds from one noon to the next. */
const DAY = 720;
const NOON = 0.25;
/** Seconds that the light stays as it is: nobody sees a smaller step, and each one goes to the card for all that is drawn. */
const LIGHT_STEP = 0.25;
const SUN_DISTANCE = 95;
const SHADOW_BOX = { min: 30, max: 120, perDist: 0.95 } as const;
const VALE_FOG = 90;
const FAR_HILL_FOG = 0.26;
/** From farther up than this the haze moves back with the camera, so that the land below stays clear. */
const CLEAR_HEIGHT = 130;

const LAMP_DAY = new Color(0xc8a868);
const LAMP_NIGHT = new Color(0xffd890);
const HILL_TINT = new Color(0x3f5a4a);
const NEAR_HILL = new Color(0.78, 1.1, 0.8);
/** Under the land only lamps and ore give light. */
const DEEP_AIR = new Color(0x1a1714);

const zenith = new Color();
const horizon = new Color();
const hill = new Color();
const plainHorizon = new Color();
const warm = new Color(...ULTRA_LIGHT.warm);

const ease = (v: number): number => smoothstep(0, 1, v);

/**
 * Fits the shadow camera to what is seen: at distance 72 the box reaches 68.4 to each side, at 20
 * the lower limit of 30 holds, at 200 the upper one of 120. The right edge serves as the memory of
 * the last size, so the projection is rebuilt only when that changes.
 */
function fitShadowBox({ sun, cam: { dist } }: CityView): void {
  const half = clamp(SHADOW_BOX.perDist * dist, SHADOW_BOX.min, SHADOW_BOX.max);
  const { camera } = sun.shadow;
  if (camera.right === half) return;
  camera.left = camera.bottom = -half;
  camera.right = camera.top = half;
  camera.near = 1;
  camera.far = 260;
  camera.updateProjectionMatrix();
}

function applySky(view: CityView, state: SkyColors): void {
  const { fog, hemi, sun } = view;
  const { sky } = view.light;
  // A copy, because deepLight overwrites the sky, while updateDome still needs state.hor as it
  // was.
  sky.copy(state.hor);
  fog.color.copy(sky);
  // Near and far move by the same amount, so the fog keeps its depth: at distance 180 both lie 50
  // farther out.
  const back = Math.max(0, view.cam.dist - CLEAR_HEIGHT);
  fog.near = state.near + back;
  fog.far = state.far + back;
  hemi.color.copy(state.hemiSky);
  hemi.groundColor.copy(state.hemiGround);
  hemi.intensity = state.hemiI;
  sun.color.copy(state.sun);
  sun.intensity = state.sunI;
}

/** The Crimson Moon colours everything near its valley. */
function tintNearVale(view: CityView, dt: number): void {
  const { fog } = view;
  const { vale } = view.places;
  const { target } = view.cam;
  if (!vale) return;
  const amount = vale.update(dt, target.x, target.z, view.cullFrustum);
  const { sky, daylight } = view.light;
  redSky(amount, sky, fog, view.sun, view.hemi);
  redHaze(vale.shineOn(view.land, daylight), sky, fog);
  fog.near -= VALE_FOG * amount;
}

/**
 * The sun's bearing runs along an ellipse whose z stays between 10 and 50, so it keeps to one side
 * of the target and the division by the hypotenuse never meets zero. The flat part is then scaled
 * so that the sun stands exactly 95 from the target at any height: at 30 degrees it is 82.3 out
 * and 47.5 up.
 */
function placeSun({ sun, cam: { target } }: CityView, angle: number, height: number): void {
  const x = 70 * Math.cos(angle);
  const z = 30 + 20 * Math.sin(angle);
  const flat = (SUN_DISTANCE * Math.cos(height)) / Math.hypot(x, z);
  sun.position.set(target.x + x * flat, target.y + SUN_DISTANCE * Math.sin(height), target.z + z * flat);
  // Three takes the light's direction from the world matrices of sun and target, so both are
  // brought up to date here.
  sun.target.position.copy(target);
  sun.target.updateMatrixWorld();
  sun.updateMatrixWorld();
}

/** How far the lamps have taken over from the day, 0 to 1. */
function lightLamps(view: CityView): number {
  const { post } = view;
  const { daylight: d } = view.light;
  const { lampGlow, lampPool, lampGlass } = view.town;
  // Lamps come on in turn as daylight falls: glass from 0.58 to 0.23, glow from 0.52 to 0.24,
  // pools from 0.46 to 0.20. At 0.405 the glass is half lit.
  const glass = clamp((0.58 - d) / 0.35, 0, 1);
  setWindowLight(glass);
  burning.glow.value = ease((0.52 - d) / 0.28);
  burning.pool.value = ease((0.46 - d) / 0.26);
  if (lampGlow) lampGlow.opacity = 0.8 * burning.glow.value;
  if (lampPool) lampPool.opacity = (post ? 0.55 : 0.85) * burning.pool.value;
  // lerpColors writes the colour anew before it is scaled, so the factor, up to 3.6 with post and
  // 1.25 without, does not build up.
  lampGlass?.color.lerpColors(LAMP_DAY, LAMP_NIGHT, glass).multiplyScalar(1 + glass * (post ? 2.6 : 0.25));
  return glass;
}

function deepLight(view: CityView): void {
  // Must run after applySky and lightLamps, whose fog, lights and window light it replaces.
  if (!view.depths.deepOn) return;
  const { fog, hemi, sun } = view;
  const { sky } = view.light;
  sky.copy(DEEP_AIR);
  fog.color.copy(DEEP_AIR);
  fog.near = 60;
  fog.far = 260;
  hemi.color.set(0xb4bccc);
  hemi.intensity = 2.6;
  sun.color.set(0xffd8a0);
  sun.intensity = 1.5;
  setWindowLight(1);
}

/**
 * Multiplies in place, so it relies on intensities and sun colour having been set earlier in the
 * same update.
 */
function ultraLight({ hemi, sun }: CityView): void {
  hemi.intensity *= ULTRA_LIGHT.hemi;
  sun.intensity *= ULTRA_LIGHT.sun;
  sun.color.multiply(warm);
}

function updateDome(view: CityView, state: SkyColors, lamps: number): void {
  const { dome, fog } = view;
  const { sky, daylight } = view.light;
  dome.mesh.visible = !view.depths.deepOn && !getLowGfx();
  if (!dome.mesh.visible) return;
  // The zenith shifts by as much as the horizon was changed since applySky. With zen.r 0.2, hor.r
  // 0.6 and sky.r 0.5 it becomes 0.1; a larger drop stops at zero.
  zenith.setRGB(
    Math.max(0, state.zen.r + sky.r - state.hor.r),
    Math.max(0, state.zen.g + sky.g - state.hor.g),
    Math.max(0, state.zen.b + sky.b - state.hor.b),
  );
  hill
    .copy(sky)
    .multiplyScalar(0.62)
    .lerp(HILL_TINT, 0.18 + 0.2 * (1 - lamps));
  // Kept before the fog takes on the colour of the hills, so that the dome's horizon stays that of
  // the open sky.
  horizon.copy(fog.color);
  plainHorizon.copy(horizon);
  if (dome.hillsOn) fog.color.copy(hill).multiply(NEAR_HILL).lerp(plainHorizon, FAR_HILL_FOG);
  // Stars of the night value rise from 0 at daylight 0.2 to 1 at 0.05. Full rain removes them and
  // leaves a fifth of the glow.
  dome.update(view.camera.position, {
    zen: zenith,
    hor: horizon,
    fog: fog.color,
    sunDir: view.light.sunDir,
    sun: state.sun,
    glow: state.glow * (1 - 0.8 * view.weather.rain),
    night: clamp((0.2 - daylight) / 0.15, 0, 1) * (1 - view.weather.rain),
    hill,
    time: view.time,
  });
}

/** Lights the scene for this moment of the day, right after the camera has moved. */
export function updateDaylight(view: CityView, city: City, dt: number): void {
  const { light } = view;
  fitShadowBox(view);
  const time = LIGHT_STEP * Math.floor(city.time / LIGHT_STEP);
  // A held phase wins, even 0. Otherwise the clock wraps: at 900 seconds it gives 1.25, hence
  // 0.25, which is noon.
  const phase = light.dayPhase ?? (light.dayNight ? (time / DAY) % 1 : NOON);
  const angle = 2 * Math.PI * phase;
  light.daylight = daylightAt(phase);
  const rosy = isMorning(phase) || view.isle?.tones.snow !== undefined;
  const state = inTwilight(skyColorsAt(light.daylight, rosy, light.skyDay, light.hemiDay), light.daylight, rosy);
  applySky(view, state);
  tintNearVale(view, dt);
  placeSun(view, angle, state.elev);
  // Needs the position that placeSun has just set.
  light.sunDir.copy(view.sun.position).sub(view.cam.target).normalize();
  setDetailSun(light.sunDir.x, light.sunDir.z);
  const lamps = lightLamps(view);
  updateRain(view, city, dt);
  deepLight(view);
  if (view.post) {
    view.post.dawn = rosy;
    ultraLight(view);
  }
  if (view.heroFx) {
    setHeroLook(state.hemiSky, state.hemiGround, state.hemiI / 1.5, state.elev, light.sunDir);
    setHeroSway(view.time);
  }
  // A background that is empty or a texture is left alone.
  if (view.scene.background instanceof Color) view.scene.background.copy(light.sky);
  updateDome(view, state, lamps);
}
