import { Color, Matrix4 } from 'three';
import { gradeStrength } from '../art/drawing/ultra';
import { drawInTime } from '../art/drawing/variants';
import { CITY_RADII } from '../core/map/layout';
import { isRealm } from '../core/state/city';
import { moonZone } from '../core/tables/moon';
import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import { zoneTension } from '../game/hunt/tension';
import { leaveLair } from './battles/fights';
import { growPlots, showDepths, syncMine, syncPlots, updateBldLive } from './buildings/plots';
import { shadeHouses } from './buildings/shades';
import { swingGates, syncWall } from './buildings/wall';
import { updateGate } from './buildings/warp';
import { updateCamera } from './camera';
import type { CityView } from './city';
import { handleEvents, runLater, slamPins } from './events';
import { lookForHeroes } from './ground/sight';
import { tendWilds } from './ground/wilds';
import { grownParts } from './grown';
import { syncGuards, syncGuest } from './heroes/guards';
import { syncHeroes } from './heroes/heroes';
import { syncFrontBar } from './labels/frontbar';
import { updateLabels } from './labels/labels';
import { updateSelection } from './labels/rings';
import { syncFestival } from './life/festival';
import { syncMonsters } from './monsters/monsters';
import { needsDraw, refreshShadows, startAct } from './redraw';
import { updateDaylight } from './sky/daylight';
import { isWarm } from './warmup';

/** One frame of the city: everything follows the record, moves on, and is drawn if anything changed. */

const MAX_RATE = 8;
/** While the game stands still, too, the city looks at its records in one of so many frames. */
const STEPPED_EVERY = 8;
/** From farther away people in the streets are too small to be worth a picture of their own. */
const FOLK_SEEN = 160;
/** What follows the first picture leaves it that long to itself. */
const FIRST_LOOK_MS = 1500;
/** So many seconds the city may stay behind its record while a battle elsewhere hides it. */
const UNSEEN_EVERY = 0.5;
const BUILT_EVERY = 0.1;
/** Milliseconds of a frame for those who are made and what is drawn for the first time. */
const NEW_MS = 6;
const viewMatrix = new Matrix4();

/** How fast the game runs; pauses, stalls and jumps through lost time don't count. */
function measureRate(view: CityView, city: City, dt: number): void {
  const now = performance.now();
  const game = view.simT < 0 ? -1 : city.time - view.simT;
  const real = view.filming ? (game <= 12 * dt ? dt : 0) : view.updAt < 0 ? 0 : (now - view.updAt) / 1000;
  view.updAt = now;
  view.simT = city.time;
  if (game !== 0 || view.frameNo % STEPPED_EVERY === 0) view.stepped = true;
  if (real <= 0 || real >= 0.5 || game < 0 || game >= 20) return;
  const rate = Math.min(MAX_RATE, game / Math.max(real, 0.001));
  view.gRate += (rate - view.gRate) * Math.min(1, 3 * real);
}

function updateCull(view: CityView): void {
  const { camera, cullFrustum, cullMatrix } = view;
  viewMatrix.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
  if (viewMatrix.equals(cullMatrix)) return;
  view.swept = true;
  cullFrustum.setFromProjectionMatrix(cullMatrix.copy(viewMatrix));
}

/** The gates of the side modes are built once their city has them. */
function updateGates(view: CityView, city: City, dt: number): void {
  const { scene, pickables, time } = view;
  const { tzg, cubeGate } = view.places;
  if (tzg && isRealm(city)) {
    if (!tzg.built) {
      tzg.build(scene, city);
      pickables.push(...tzg.group.children.filter((child) => child.userData.pick));
    }
    tzg.update(city, time, dt);
  }
  if (!cubeGate) return;
  if (!cubeGate.built && !isRealm(city)) {
    cubeGate.build(scene, city);
    pickables.push(cubeGate.group);
  }
  cubeGate.update(city, time, dt);
}

function updateVale(view: CityView, city: City): void {
  const { zones } = view;
  const { vale } = view.places;
  if (!vale) return;
  const place = moonZone(city);
  const zone = zones[place];
  // Without a moon it may change from minute to minute where the next one will stand.
  if (zone && place !== view.places.valeZone && (view.places.valeZone < 0 || city.zones[place]?.moon)) {
    view.places.valeZone = place;
    vale.retarget(zone);
  }
  vale.setOpen(city.zones[view.places.valeZone]?.moon === true);
}

function updateLand(view: CityView, city: City, dt: number): void {
  const { isle, camera } = view;
  const { lair } = view.shows;
  const { great } = view.places;
  if (!lair) isle?.update(dt, camera, view.cullFrustum, view.light.daylight, view.light.sky);
  if (!great) return;
  if (lair) {
    great.hideMoon();
    return;
  }
  const tension = zoneTension(city, view.places.greatZone);
  const ratio = view.renderer.getPixelRatio();
  if (great.update(view.time, dt, tension, view.fxLow, ratio, camera, view.cullFrustum, view.light.daylight)) {
    view.drawing.act.anim = true;
  }
}

/** What is built is compared with the record a few times a second; what moves on it moves in every frame. */
function syncBuilt(view: CityView, city: City, dt: number): void {
  const { drawing, time } = view;
  if (time >= drawing.compareAt) {
    drawing.compareAt = time + BUILT_EVERY;
    syncPlots(view, city);
    syncWall(view, city);
    grownParts()?.syncAddons(view, city);
    syncMine(view, city);
  }
  showDepths(view, city);
  growPlots(view, dt);
  view.wall.gateShow = view.inBattle && !view.inLair;
  swingGates(view, city, dt);
}

/** Everything that stands or walks in the city follows its record. */
function syncThings(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
  syncBuilt(view, city, dt);
  syncHeroes(view, city, dt);
  lookForHeroes(view);
  if (city.visitor || view.people.guest) syncGuest(view, city, dt);
  syncMonsters(view, city, dt, events);
  syncGuards(view, city, dt);
  view.town.cstone?.sync(city, view.time, view.fxLow, view.scene);
  view.stepped = view.swept = false;
}

function syncCity(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
  const { drawing } = view;
  slamPins(view, city, events);
  drawing.behind += dt;
  if (!view.shows.lair || drawing.behind >= UNSEEN_EVERY) {
    syncThings(view, city, drawing.behind, events);
    drawing.behind = 0;
  }
  handleEvents(view, city, events);
  runLater(view);
  updateGate(view, dt);
  updateBldLive(view, city, dt);
  updateSelection(view, city);
  // The streets rest as long as a battle elsewhere is watched.
  if (view.shows.lair) return;
  syncFestival(view, city, dt);
  view.folk.update(city, dt, view.light.daylight, view.weather.rain);
  view.folk.crowd.castShadow = view.cam.dist < FOLK_SEEN;
  if (view.folk.moving > 0 && view.cam.dist < FOLK_SEEN && view.inView(0, 1, 0, CITY_RADII.wallR)) {
    view.drawing.act.anim = true;
  }
  const { ambient, camera, cullFrustum } = view;
  const { daylight } = view.light;
  const { rain } = view.weather;
  const lively = ambient.update(city, dt, daylight, rain, camera, cullFrustum);
  if (lively) view.drawing.act.anim = true;
}

function updateArena(view: CityView, dt: number): void {
  const { shows } = view;
  const { gate: show } = shows;
  if (!show) return;
  // Its effects stay as long as it needs them.
  if (show.active) grownParts()?.wbFx(view);
  show.update(show.epic ? dt * shows.showRate : dt);
  shows.arenaSeen = show.active && !show.frozen && view.inView(show.ax, 1, show.az, 7);
  if (shows.arenaSeen) view.drawing.act.anim = true;
  if (!show.active) shows.veilAt = null;
}

/** Arrows and blows of a boss fight before the gate keep step with its fighters, in slow motion and at double speed. */
function effectPace({ shows: { gate, showRate } }: CityView): number {
  return gate?.active && gate.epic ? showRate * gate.rate : 1;
}

function updateEffects(view: CityView, dt: number): void {
  const { beasts } = view;
  const { cullFrustum: frustum, mechs, beam, fx, loot, skfx } = view;
  const { act } = view.drawing;
  const { lair } = view.shows;
  const { dust, cubeGate } = view.places;
  const stir = (live: boolean | undefined): void => {
    if (live) act.anim = true;
  };
  dust?.update(dt, view.light.daylight);
  if (!lair) {
    stir(dust?.live(frustum));
    if (!act.anim) stir(view.isle?.live(view.camera, frustum));
    if (!act.anim) stir(view.places.vale?.live(frustum));
    if (!act.anim && cubeGate?.group.visible) stir(cubeGate.open > 0.01 && view.inView(cubeGate.x, 6, cubeGate.z, 8));
  }
  mechs?.update(dt, view.time, view.canvas.height, view.camera.fov);
  stir(mechs?.live);
  beam.update(dt);
  stir(beam.live);
  fx.update(dt, view.w, view.h, frustum);
  loot.update(dt);
  stir(loot.count > 0 && loot.live(frustum));
  skfx.update(dt, view.cam.target, view.filming);
  view.comboprops?.update(dt);
  view.relics?.update(dt);
  if (!lair) stir(skfx.live || view.comboprops?.live || view.relics?.live);
  if (!beasts.bfx || beasts.bfxT <= 0) return;
  beasts.bfx.update(dt);
  if (!lair) act.anim = true;
  beasts.bfxT -= dt;
  if (beasts.bfxT > 0) return;
  beasts.bfx.clear();
  beasts.bfx.dispose();
}

function updateLair(view: CityView, dt: number): void {
  const { lair, unready } = view.shows;
  if (!lair || lair === unready) return;
  lair.update(lair.show.epic ? dt * view.shows.showRate : dt, view.w, view.h);
  if (!lair.show.active) leaveLair(view);
}

function draw(view: CityView): void {
  const { renderer, camera, post } = view;
  const { lair } = view.shows;
  const scene = lair?.scene ?? view.scene;
  view.drawing.drawn++;
  view.drawing.scene = scene;
  if (post) {
    const back = lair?.scene.background;
    post.render(scene, camera, back instanceof Color ? gradeStrength(back) : view.light.daylight);
  } else renderer.render(scene, camera);
  view.onRendered?.();
  // The second one begins when the first has been seen: until then the graphics card may have been busy for long.
  if (view.drawing.drawn === 2) setTimeout(view.tellShown, FIRST_LOOK_MS);
}

/** Everything in the city follows its record and moves on. */
export function follow(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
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
  tendWilds(view);
  syncCity(view, city, dt, events);
  updateArena(view, dt);
  updateEffects(view, dt * effectPace(view));
}

export function updateFrame(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
  const whole = view.filming || view.post !== null || view.drawing.drawn < view.drawing.whole;
  const live = (): void => liveFrame(view, city, dt, events);
  if (drawInTime(whole ? Number.POSITIVE_INFINITY : NEW_MS, live)) view.invalidate();
}

function liveFrame(view: CityView, city: City, dt: number, events: readonly ViewEvent[]): void {
  const { drawing } = view;
  follow(view, city, dt, events);
  if (!view.shows.lair) updateLabels(view, city, dt);
  const watched = view.shows.lair;
  updateLair(view, dt);
  grownParts()?.syncEpicBar(view);
  const resumed = drawing.skipRun > 0;
  const { lair, unready } = view.shows;
  // After a battle elsewhere the camera is back in the city only with the next frame.
  if (!isWarm(view) || (lair && lair === unready) || (watched && !lair)) return;
  if (!needsDraw(view)) {
    drawing.skipped++;
    drawing.skipRun++;
    return;
  }
  drawing.skipRun = 0;
  refreshShadows(view, resumed || drawing.act.still);
  if (!lair) shadeHouses(view);
  draw(view);
}
