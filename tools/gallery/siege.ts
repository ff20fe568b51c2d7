/*
 * Plays sieges without a visible game and lays out still pictures of them, one tile for each pair
 * of level and moment. For each level the generator siege steps the battle forward, draws at each
 * moment and yields the picture with its cost. showSiege makes a tile of it while the generator
 * waits. One renderer and one label layer serve all the levels, so each siege must leave both fit
 * for the next.
 */
import { PCFSoftShadowMap, WebGLRenderer } from 'three';
import { loadEffectModule } from '../../src/art/combat/settings';
import { CLASSES } from '../../src/core/tables/classes';
import { COURT_TOWER_ORDER, SIEGE_HZ } from '../../src/core/tables/courtgrid';
import type { CourtSetup } from '../../src/core/types/siege';
import { courtTerrain, workshopEngines, workshopSlots } from '../../src/game/court/court';
import { autoPlan, courtLayout } from '../../src/game/court/courtgen';
import { newKk, queueOrders } from '../../src/game/court/siege/state';
import { siegeStep } from '../../src/game/court/siege/step';
import { fighter, REF } from '../../src/game/court/siege/testcourt';
import type { CourtFx } from '../../src/game/court/siege/types';
import { raiseCourt } from '../../src/modes/court/scene';
import { atOnce } from '../../src/settings/slices';

/** Sieges of the largest courts of some levels at several moments, with what their pictures cost. */

interface SiegeShot {
  /** Seconds of the battle, with commas; `0` is the planning. */
  readonly at: string;
  /** Levels of the court, with commas. */
  readonly levels: string;
  /** Point of the grid and zoom: `28,28,0.4`. */
  readonly cam: string;
}

/**
 * Seconds of one step of the battle, and so also of one frame of the scene.
 */
const DT = 1 / SIEGE_HZ;
const TERRAIN = 12;
const HEROES = 12;
const GUARDS = 8;
const sexOf = (unit: number): boolean => unit % 2 > 0;
const WORKSHOP = 10;
/** Second at which the heroes use their big skills. */
const SKILLS_AT = 20;

/** As much as a court of that level and an army can hold. */
function largest(lv: number): CourtSetup {
  // Goes through the classes in steps of 3 and starts again at the end, so that neighbours differ;
  // the second fighter alone gets a 2 as last argument.
  const party = (n: number, from: number, strength: number) =>
    Array.from({ length: n }, (_, i) =>
      fighter(CLASSES[(from + 3 * i) % CLASSES.length]?.id ?? '', i, strength, i === 1 ? 2 : 0),
    );
  // Level 3 has 4 guards; from level 7 on the limit of 8 holds.
  const guards = party(Math.min(GUARDS, 1 + lv), 1, 1);
  const att = party(HEROES, 0, 1.6);
  const eng = workshopEngines(WORKSHOP).slice(0, workshopSlots(WORKSHOP));
  return {
    terr: TERRAIN,
    ref: REF,
    guards,
    att,
    fill: 0.8,
    look: 0,
    seed: 5,
    layout: courtLayout('ring', lv, courtTerrain(TERRAIN), COURT_TOWER_ORDER, guards.length, lv, 3),
    eng: eng.map((k) => ({ k, lv: WORKSHOP })),
    grp: att.map((_, i) => i % 4),
    pri: att.map(() => 'near'),
  };
}

export async function showSiege({ at, levels, cam }: SiegeShot): Promise<void> {
  const moments = at.split(',').map(Number);
  const courts = levels.split(',').map(Number);
  const tiles = moments.length * courts.length;
  // Two levels at four moments are 8 tiles: 3 columns and 3 rows, so a page of 1200 × 900 gives
  // tiles of 400 × 300.
  const columns = Math.ceil(Math.sqrt(tiles));
  const [width = 0, height = 0] = [innerWidth / columns, innerHeight / Math.ceil(tiles / columns)].map(Math.floor);
  // A page too small for a whole pixel per tile shows nothing.
  if (!width || !height) return;
  await Promise.all([loadEffectModule(), import('../../src/modes/court/court.css')]);
  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFSoftShadowMap;
  renderer.shadowMap.autoUpdate = false;
  renderer.setSize(width, height);
  const { domElement: canvas } = renderer;
  // The canvas stays in the page unseen; what one sees are the copies taken from it.
  canvas.style.cssText += 'position:fixed;left:0;top:0;opacity:0;pointer-events:none';
  const layer = document.createElement('div');
  document.body.append(canvas, layer);
  for (const lv of courts) {
    // The tile must be made before the generator goes on, because the next moment clears the
    // labels that it copies.
    for (const [words, picture] of siege(renderer, layer, largest(lv), moments, cam)) {
      document.body.append(tile(picture, layer, [width, height], `${lv} · ${words}`));
    }
  }
  canvas.remove();
  layer.remove();
}

/** Draws the moments one after the other, each with what it cost. */
function* siege(
  renderer: WebGLRenderer,
  layer: HTMLElement,
  setup: CourtSetup,
  moments: readonly number[],
  cam: string,
): Generator<[words: string, picture: string]> {
  const { evs, cells } = landing(setup);
  const state = newKk(setup, evs);
  // The skills come 5 ticks apart: hero 0 at second 20, hero 3 fifteen ticks later.
  const skills = setup.att.map((_, u) => ({ t: SKILLS_AT * SIEGE_HZ + 5 * u, k: 'ult', u }) as const);
  queueOrders(state, skills);
  const scene = atOnce(raiseCourt(renderer, layer, state, { showTraps: true, palette: undefined, sexOf }));
  scene.eye.resize();
  scene.setPlan(state, cells);
  scene.showStrip(true);
  const [x, z, zoom] = cam.split(',').map(Number);
  // An empty `cam` has no zoom, and the scene keeps its own view.
  if (zoom) scene.eye.lookAt(x ?? 0, z ?? 0, zoom, 0.01);

  // Only the moments themselves are drawn: the frames between them tell what the script costs.
  const draw = renderer.render.bind(renderer);
  renderer.render = () => {};
  const frame = (fx: readonly CourtFx[]): void => scene.frame(state, DT, fx, -1, state.tick > 0, sexOf);
  // Moments should ascend: the battle only runs forward, and an earlier one would show the state
  // already reached.
  for (const moment of moments) {
    if (moment > 0) {
      scene.clearLabels();
      scene.showStrip(false);
    }
    const script: number[] = [];
    // Nothing of what flew and burned earlier is still in the air.
    while (state.t < moment && !state.end) {
      siegeStep(state);
      // For moment 30 the steps up to second 27 run without a frame; the last three seconds run
      // with them, so that effects are under way in the picture.
      if (state.t < moment - 3) continue;
      const from = performance.now();
      frame(state.fx);
      script.push(performance.now() - from);
    }
    // Real drawing is on for this one frame, which gets no new effects.
    renderer.render = draw;
    frame([]);
    renderer.render = () => {};
    // Read after the real draw: the empty function leaves these counts alone.
    const { calls, triangles } = renderer.info.render;
    // The middle of the sorted times, so that one slow frame does not count; 0 when no step was
    // taken, as at moment 0.
    const usual = script.sort((a, b) => a - b)[script.length >> 1] ?? 0;
    const cost = `${calls} calls · ${Math.round(triangles / 1000)}k · ${usual.toFixed(1)} ms`;
    yield [`${state.t.toFixed(0)} s ${state.end} · ${cost}`, renderer.domElement.toDataURL()];
  }
  // The next siege binds whatever render it finds here, and would otherwise draw with the empty
  // function.
  renderer.render = draw;
  scene.dispose();
}

/** The landing that the game itself would choose. */
function landing(setup: CourtSetup) {
  const { evs } = autoPlan(setup, courtTerrain(setup.terr), 'flat');
  // Keeps the drop events alone, each under its unit's number; a later drop of the same unit would
  // replace the earlier.
  const cells = new Map(evs.flatMap((event) => (event.k === 'drop' ? [[event.u, event] as const] : [])));
  return { evs, cells };
}

function tile(source: string, layer: HTMLElement, [w, h]: readonly [number, number], words: string): HTMLElement {
  const box = document.createElement('div');
  box.style.cssText = `position:relative;float:left;overflow:hidden;width:${w}px;height:${h}px`;
  const picture = document.createElement('img');
  picture.src = source;
  // A copy, since the layer itself goes on changing and is removed at the end.
  const over = layer.cloneNode(true) as HTMLElement;
  over.style.cssText = 'position:absolute;inset:0';
  const label = document.createElement('div');
  label.className = 'shelf-label';
  label.style.cssText = 'position:absolute;left:6px;top:4px';
  label.textContent = words;
  box.append(picture, over, label);
  return box;
}
