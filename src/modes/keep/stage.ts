/*
 * Puts together the DOM root, the three.js scene and the helpers of a live keep view, and returns
 * them as one `view` object. The graphics settings are boiled down to two flags, `lo` and `cast`,
 * which several of the parts take. Order matters: the markup has to be in place before elements
 * are looked up in it, and the world has to exist before the tokens and route marks that are built
 * on it.
 */
import { DirectionalLight, HemisphereLight, PerspectiveCamera, Scene } from 'three';
import { EffectsEngine } from '../../art/combat/engine';
import { KEEP_PICTURES } from '../../art/pictures/keeps';
import { SkyDome } from '../../city/sky/sky';
import { getLowGfx, quality, touch } from '../../settings/gfx';
import { BattleShow } from '../battles/show';
import { makeAir } from './air';
import { SmoothEdges } from './edges';
import { figureMaker } from './figures';
import { hudMarkup, hudParts } from './hudparts';
import { KeepRouteMarks } from './routemarks';
import { makeSides } from './sides';
import { makeYard } from './siegeyard';
import { makeSigns } from './signs';
import { KeepTokens } from './tokens';
import { type KeepLiveView, type KeepViewOptions, loud, viewState } from './view';
import { KeepWorld } from './world';

/** Everything that stands before the war is asked for the first time. */

/** Sounds are heard from so far, and only while the camera is near the ground. */
const EARSHOT = 70;
const HIGH = 160;

function makeSun(scene: Scene, cast: boolean): DirectionalLight {
  const sun = new DirectionalLight(0xfff2dc);
  if (cast) {
    sun.castShadow = true;
    sun.shadow.mapSize.setScalar(touch ? 1024 : 2048);
    sun.shadow.bias = -0.0006;
    // The shadow box is 140 units wide, so a map of 2048 gives about 0.07 units per texel and one
    // of 1024 about 0.14. A wider box makes shadows coarser.
    Object.assign(sun.shadow.camera, { left: -70, right: 70, top: 70, bottom: -70, near: 10, far: 320 });
  }
  // The target is added as well, because three.js then updates its world matrix along with the
  // scene; otherwise moving it wouldn't turn the light.
  scene.add(sun, sun.target);
  return sun;
}

export function makeView(cfg: KeepViewOptions): KeepLiveView {
  const { saver, shadows } = quality();
  const lo = getLowGfx() || saver;
  const cast = shadows && !lo;
  const el = document.createElement('div');
  el.id = 'klv';
  el.className = 'watch loading';
  el.classList.toggle('rp', cfg.replay !== undefined);
  // Whose war is seen as it happens: of the others one still has to be told.
  if (!cfg.replay && !cfg.demo) el.dataset.war = String(cfg.k);
  el.style.setProperty('--painted', `url("${KEEP_PICTURES[cfg.k]}")`);
  el.innerHTML = hudMarkup(cfg);
  const scene = new Scene();
  const air = makeAir();
  scene.background = air.fog;
  scene.fog = air.haze;
  const camera = new PerspectiveCamera(42, 1, 1, 2400);
  const sky = new HemisphereLight(0xffffff, 0x6a5a48);
  scene.add(sky);
  const sun = makeSun(scene, cast);
  const dome = new SkyDome(false);
  scene.add(dome.mesh);
  const world = new KeepWorld(cfg.k);
  // The tour's one small battle shows people instead of pawns on a weak device, too.
  const tokens = new KeepTokens(world, lo && !cfg.demo, touch || lo);
  // Null without a panel, so code that uses `view.marks` has to allow for that.
  const marks = cfg.panel ? new KeepRouteMarks(world) : null;
  const sides = makeSides();
  const yard = makeYard();
  const edges = new SmoothEdges(lo);
  scene.add(world.root, yard.root, tokens.root, sides.bases, sides.spots, sides.standards);
  if (marks) scene.add(marks.root);
  const fx = new EffectsEngine(scene, camera, el.querySelector<HTMLElement>('.klv-fx') ?? el);
  const figures = figureMaker(cast, cfg.makeFighter);
  const state = viewState(cfg.now());
  // This and `shake` read `view`, which is declared further down. They may be handed over before
  // `view` is assigned, but a call that early would throw.
  const audible = (x: number, z: number): boolean =>
    loud(view) && view.dist < HIGH && Math.hypot(x - view.focus.x, z - view.focus.z) < EARSHOT;
  // Keeps the stronger of the two: a shake of 0.2 during one of 0.5 leaves 0.5.
  const shake = (amount: number): void => {
    view.shake = Math.max(view.shake, amount);
  };
  const view: KeepLiveView = {
    cfg,
    el,
    scene,
    camera,
    sun,
    sky,
    dome,
    air,
    world,
    tokens,
    sides,
    yard,
    edges,
    marks,
    fx,
    lo,
    cast,
    figures,
    hud: hudParts(el),
    signs: makeSigns(el.querySelector<HTMLElement>('.klv-signs') ?? el),
    R: cfg.host.renderer,
    show: new BattleShow(scene, fx, figures.make, audible, shake),
    ...state,
  };
  return view;
}
