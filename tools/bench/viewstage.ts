import { viewEvents } from '../../src/sim/events';
import { stepWorld } from '../../src/sim/step';
import { CityView } from '../../src/view/city';
import { grownCity } from './growncity';

/** Runs in the page: a full city whose pictures are prepared but never painted, so only our own work takes time. */

const TICK = 0.05;
const SIZES = { 4: 1, 5: 2, 6: 2 } as const;

document.body.innerHTML = '<canvas id="game"></canvas><div id="fx"></div><div id="labels"></div>';
const [canvas, fx, labels] = [...document.body.children] as [HTMLCanvasElement, HTMLElement, HTMLElement];
const city = grownCity(40);
const view = new CityView(canvas, fx, labels);

const drawn = { calls: 0, triangles: 0 };
/** Counts triangles by the drawing mode: lists have three corners each, strips and fans share two. */
function count(mode: number, corners: number, copies = 1): void {
  drawn.calls += 1;
  if (mode in SIZES)
    drawn.triangles += (mode === 4 ? corners / 3 : corners - SIZES[mode as keyof typeof SIZES]) * copies;
}
function paintNothing(): void {
  const gl = view.renderer.getContext() as WebGL2RenderingContext;
  gl.drawElements = (mode, corners) => count(mode, corners);
  gl.drawArrays = (mode, _first, corners) => count(mode, corners);
  gl.drawElementsInstanced = (mode, corners, _type, _at, copies) => count(mode, corners, copies);
  gl.drawArraysInstanced = (mode, _first, corners, copies) => count(mode, corners, copies);
}

const middle = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;

const bench = {
  heroes: city.heroes.length,
  monsters: () => city.monsters.length,
  /** Lives and draws through that many seconds of play. */
  play(seconds: number, perSecond: number): { ms: number; calls: number; triangles: number } {
    const times: number[] = [];
    const calls: number[] = [];
    const triangles: number[] = [];
    for (let frame = 0; frame < seconds * perSecond; frame++) {
      for (let tick = 0; tick < 1 / TICK / perSecond; tick++) stepWorld(city, TICK);
      drawn.calls = drawn.triangles = 0;
      const start = performance.now();
      view.update(city, 1 / perSecond, viewEvents);
      times.push(performance.now() - start);
      viewEvents.length = 0;
      if (!drawn.calls) continue;
      calls.push(drawn.calls);
      triangles.push(drawn.triangles);
    }
    return { ms: middle(times), calls: middle(calls), triangles: middle(triangles) };
  },
  paintNothing,
};

declare global {
  interface Window {
    bench: typeof bench;
  }
}
window.bench = bench;
