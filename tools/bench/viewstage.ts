import { loadEffectModule } from '../../src/art/combat/settings';
import { loadBuildings } from '../../src/city/buildings/models';
import { CityView } from '../../src/city/city';
import { showSkill } from '../../src/city/heroes/skills';
import { SKILL_BY_ID } from '../../src/core/tables/skills';
import { viewEvents } from '../../src/game/step/events';
import { stepWorld } from '../../src/game/step/step';
import { countDrawn } from './drawn';
import { grownCity } from './growncity';

/** Runs in the page, at `site=x,y` in the address one of the New Realm: a full city whose pictures are prepared but never painted, so only our own work takes time. */

const TICK = 0.05;
document.body.innerHTML = '<canvas id="game"></canvas><div id="fx"></div><div id="labels"></div>';
const [canvas, fx, labels] = [...document.body.children] as [HTMLCanvasElement, HTMLElement, HTMLElement];
const [x, y] = (new URLSearchParams(location.search).get('site') ?? '').split(',').map(Number);
const city = grownCity(40, 6, x && y ? { x, y } : undefined);
const drawn = countDrawn();
await loadBuildings();
const view = new CityView(canvas, fx, labels, city.world, city.sky);

const middle = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;

/** Answers what something's frame costs from now on, in milliseconds since it was last asked. */
function clock(target: { update(...args: never[]): void }): () => number {
  const work = target.update.bind(target);
  let spent = 0;
  target.update = (...args: never[]) => {
    const start = performance.now();
    work(...args);
    spent += performance.now() - start;
  };
  return () => {
    const sum = spent;
    spent = 0;
    return sum;
  };
}

const bench = {
  heroes: city.heroes.length,
  monsters: () => city.monsters.length,
  /** Lets the land around the walls grow; answers the longest time between two frames, in milliseconds. */
  async grow(): Promise<number> {
    let longest = 0;
    let last = 0;
    while (view.wilds.state !== 'grown') {
      const now = await new Promise(requestAnimationFrame);
      if (last) longest = Math.max(longest, now - last);
      view.update(city, TICK, []);
      // The first picture awaits its programs.
      last = view.wilds.state === 'bare' ? 0 : now;
    }
    return longest;
  },
  /** Looks at the middle of the city from so far away. */
  stand(distance: number): void {
    view.focus(0, 0, distance);
  },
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
  /** Heroes in the streets show one skill after the other, each of them in its turn. */
  async skills(seconds: number, perSecond: number, casts: number): Promise<{ ms: number; calls: number }> {
    await loadEffectModule();
    const skills = Object.keys(SKILL_BY_ID);
    const heroes = [...view.people.heroes.values()];
    const frameCost = clock(view.skfx);
    const frames = seconds * perSecond;
    const times: number[] = [];
    let [cast, calls] = [0, 0];
    for (let frame = 0; frame < frames; frame++) {
      const start = performance.now();
      for (; cast < (casts * frame) / frames; cast++) {
        const hero = heroes[cast % heroes.length];
        const at = { x: view.cam.target.x + (cast % 7) - 3, z: view.cam.target.z + (cast % 5) - 2 };
        const sk = skills[(cast * 7) % skills.length] ?? '';
        showSkill(view, { t: 'skill', id: hero?.id ?? 0, sk, ...at, tx: at.x + 4, tz: at.z }, hero);
      }
      const castCost = performance.now() - start;
      view.update(city, 1 / perSecond, []);
      times.push(castCost + frameCost());
      const pools = view.scene.getObjectsByProperty('name', 'VFX').flatMap(({ children }) => children);
      calls = Math.max(calls, pools.filter(({ visible }) => visible).length);
    }
    times.sort((a, b) => a - b);
    return { ms: times[Math.floor(0.95 * times.length)] ?? 0, calls };
  },
};

declare global {
  interface Window {
    bench: typeof bench;
  }
}
window.bench = bench;
