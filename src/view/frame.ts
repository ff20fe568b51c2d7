/*
 * Moves the view on by one frame and draws it only when that is needed. The camera and daylight go
 * first, the cull frustum is then taken from the moved camera, and the land, the city, battles and
 * effects follow with their tests of what is in sight. On the way these steps raise view.act.anim
 * when something visible moves, and needsDraw gives its verdict after them. While a battle runs in
 * view.lair, the city is still kept up to date, but much of its movement no longer asks for a
 * picture.
 */
import { Color, Matrix4 } from 'three';
import { isRealm } from '../core/city';
import { CITY_RADII } from '../core/layout';
import { moonZone } from '../core/moon';
import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import { zoneTension } from '../sim/tension';
import { updateCamera } from './camera';
import type { CityView } from './city';
import { updateDaylight } from './daylight';
import { syncEpicBar } from './epicbar';
import { handleEvents, runLater, slamPins } from './events';
import { leaveLair } from './fights';
import { syncFrontBar } from './frontbar';
import { syncGuards, syncGuest } from './guards';
import { syncHeroes } from './heroes';
import { updateLabels } from './labels';
import { syncMonsters } from './monsters';
import { syncMine, syncPlots, updateBldLive } from './plots';
import { gradeStrength } from './post';
import { needsDraw, refreshShadows, startAct } from './redraw';
import { updateSelection } from './rings';
import { syncWall } from './wall';
import { syncAddons } from './walladdons';
import { updateGate } from './warp';

/** One frame of the city: everything follows the record, moves on, and is drawn if anything changed. */

const MAX_RATE = 8;
/** From farther away people in the streets are too small to be worth a picture of their own. */
const FOLK_SEEN = 160;
/**
 * Scratch space for updateCull, so that no frame has to allocate a matrix; its content means
 * nothing between calls.
 */
const viewMatrix = new Matrix4();

/** How fast the game runs; pauses, stalls and jumps through lost time don't count. */
function measureRate(view: CityView, city: City, dt: number): void {
  const now = performance.now();
  const game = view.simT < 0 ? -1 : city.time - view.simT;
  // While filming, the frame's own dt stands for real time, and a game step of more than 12 such
  // dt gives 0, which is dropped below. Otherwise the clock counts, with 0 on the first call.
  const real = view.filming ? (game <= 12 * dt ? dt : 0) : view.updAt < 0 ? 0 : (now - view.updAt) / 1000;
  // Both marks move on even when the sample is dropped below; otherwise the next frame would
  // measure across the whole gap.
  view.updAt = now;
  view.simT = city.time;
  if (real <= 0 || real >= 0.5 || game < 0 || game >= 20) return;
  const rate = Math.min(MAX_RATE, game / Math.max(real, 0.001));
  // Smoothed by real time: 0.1 s of game in 0.05 s gives a rate of 2, and a gRate of 1 then moves
  // 15% of the way, to 1.15.
  view.gRate += (rate - view.gRate) * Math.min(1, 3 * real);
}

/**
 * Must follow updateCamera and come before the effects, which test against this frustum; an older
 * one would cull by the last frame's view.
 */
function updateCull({ camera, cullFrustum }: CityView): void {
  cullFrustum.setFromProjectionMatrix(viewMatrix.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse));
}

/** The gates of the side modes are built once their city has them. */
function updateGates(view: CityView, city: City, dt: number): void {
  const { tzg, kupg, scene, pickables, time } = view;
  if (tzg && isRealm(city)) {
    if (!tzg.built) {
      tzg.build(scene, city);
      // Children become pickable only after build has made them, and only those marked with
      // userData.pick.
      pickables.push(...tzg.group.children.filter((child) => child.userData.pick));
    }
    tzg.update(city, time, dt);
  }
  if (!kupg) return;
  if (!kupg.built && !isRealm(city)) {
    kupg.build(scene, city);
    pickables.push(kupg.group);
  }
  kupg.update(city, time, dt);
}

function updateVale(view: CityView, city: City): void {
  const { vale, zones } = view;
  if (!vale) return;
  const place = moonZone(city);
  const zone = zones[place];
  // Retargets only when the moon's place changes; an index without a zone leaves the vale where it
  // was, and valeZone with it.
  if (zone && place !== view.valeZone) {
    view.valeZone = place;
    vale.retarget(zone);
  }
  vale.setOpen(city.zones[view.valeZone]?.moon === true);
}

function updateLand(view: CityView, city: City, dt: number): void {
  const { lair, isle, great, camera } = view;
  // The isle rests during a battle in the lair, while the great gate must be told to hide its
  // moon.
  if (!lair) isle?.update(dt, camera, view.daylight, view.sky);
  if (!great) return;
  if (lair) great.hideMoon();
  else
    great.update(view.time, dt, zoneTension(city, view.greatZone), view.fxLow, view.renderer.getPixelRatio(), camera);
}

function syncCity(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
  syncMine(view, city);
  syncPlots(view, city, dt);
  slamPins(view, city, events);
  syncHeroes(view, city, dt);
  if (city.visitor || view.guest) syncGuest(view, city, dt);
  syncMonsters(view, city, dt, events);
  syncGuards(view, city, dt);
  syncWall(view, city, dt);
  syncAddons(view, city);
  view.cstone?.sync(city, view.time, view.fxLow, view.scene);
  handleEvents(view, city, events);
  runLater(view);
  updateGate(view, dt);
  updateBldLive(view, city, dt);
  updateSelection(view, city);
  view.folk.update(city, dt, view.daylight, view.rain);
  // People force a redraw only if some of them walk, no lair covers the city, the camera is near
  // enough and the ring of the wall is in view.
  if (view.folk.moving > 0 && !view.lair && view.dist < FOLK_SEEN && view.inView(0, 1, 0, CITY_RADII.wallR)) {
    view.act.anim = true;
  }
  const { ambient, camera, cullFrustum, daylight, rain } = view;
  const lively = ambient.update(city, dt, daylight, rain, camera, cullFrustum);
  if (lively && !view.lair) view.act.anim = true;
}

function updateArena(view: CityView, dt: number): void {
  const { arenaShow: show } = view;
  show.update(show.epic ? dt * view.showRate : dt);
  view.arenaSeen = show.active && !show.frozen && view.inView(show.ax, 1, show.az, 7);
  if (view.arenaSeen) view.act.anim = true;
  // The veil set by watchFight lasts as long as its show.
  if (!show.active) view.veilAt = null;
}

function updateEffects(view: CityView, dt: number): void {
  const { act, cullFrustum: frustum, lair, dust, mechs, beam, fx, loot, skfx } = view;
  // Can only raise the flag, never lower it, so the costlier tests of isle and vale are skipped
  // once something else has asked for a picture.
  const stir = (live: boolean | undefined): void => {
    if (live) act.anim = true;
  };
  dust?.update(dt, view.daylight);
  if (!lair) {
    stir(dust?.live(frustum));
    if (!act.anim) stir(view.isle?.live(view.camera, frustum));
    if (!act.anim) stir(view.vale?.live(frustum));
  }
  mechs.update(dt, view.time, view.canvas.height, view.camera.fov);
  stir(mechs.live);
  beam.update(dt);
  stir(beam.live);
  fx.update(dt, view.w, view.h, frustum);
  loot.update(dt);
  stir(loot.count > 0 && loot.live(frustum));
  skfx.update(dt, view.target, view.filming);
  view.combofx.update(dt);
  view.comboprops.update(dt);
  if (!lair) stir(skfx.live || view.combofx.live || view.comboprops.live);
  if (!view.bfx) return;
  view.bfx.update(dt);
  if (!lair) act.anim = true;
  // bfxT is the time left to this effect; when it runs out, the effect is cleared, disposed of and
  // dropped, so that the next frame returns early.
  view.bfxT -= dt;
  if (view.bfxT > 0) return;
  view.bfx.clear();
  view.bfx.dispose();
  view.bfx = null;
}

function updateLair(view: CityView, dt: number): void {
  const { lair } = view;
  if (!lair) return;
  lair.update(lair.show.epic ? dt * view.showRate : dt, view.w, view.h);
  // Tested after the update, so a battle that ends in this frame is left at once. That sets
  // view.lair to null, and syncEpicBar then goes by the arena's show.
  if (!lair.show.active) leaveLair(view);
}

function draw(view: CityView): void {
  const { renderer, camera, post, lair } = view;
  const scene = lair?.scene ?? view.scene;
  view.drawn++;
  if (post) {
    // Only a plain colour can tell the grading strength; with another background, or without a
    // lair, daylight decides.
    const back = lair?.scene.background;
    post.render(scene, camera, back instanceof Color ? gradeStrength(back) : view.daylight);
  } else renderer.render(scene, camera);
  view.onRendered?.();
}

export function updateFrame(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
  view.time += dt;
  view.frameNo++;
  measureRate(view, city, dt);
  view.onFrame?.(dt);
  updateGates(view, city, dt);
  updateCamera(view, city, dt);
  updateDaylight(view, city, dt);
  syncFrontBar(view);
  updateCull(view);
  updateVale(view, city);
  startAct(view);
  updateLand(view, city, dt);
  syncCity(view, city, dt, events);
  updateArena(view, dt);
  updateEffects(view, dt);
  updateLabels(view, city, dt);
  updateLair(view, dt);
  syncEpicBar(view);
  // Read before skipRun is reset below: the first picture after skipped frames has to refresh its
  // shadows too.
  const resumed = view.skipRun > 0;
  if (!needsDraw(view)) {
    view.skipped++;
    view.skipRun++;
    return;
  }
  view.skipRun = 0;
  refreshShadows(view, resumed || view.act.still);
  draw(view);
}
