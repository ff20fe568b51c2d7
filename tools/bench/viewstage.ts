import { loadEffectModule } from '../../src/art/combat/settings';
import { CityView } from '../../src/city/city';
import { loadGrown } from '../../src/city/grown';
import { showSkill } from '../../src/city/heroes/skills';
import { SKILL_BY_ID } from '../../src/core/tables/skills';
import { viewEvents } from '../../src/game/step/events';
import { stepWorld } from '../../src/game/step/step';
import { countDrawn } from './drawn';
import { grownCity } from './growncity';

/** Runs in the page: a full city whose pictures are prepared but never painted, so only our own work takes time. */

const TICK = 0.05;
document.body.innerHTML = '<canvas id="game"></canvas><div id="fx"></div><div id="labels"></div>';
const [canvas, fx, labels] = [...document.body.children] as [HTMLCanvasElement, HTMLElement, HTMLElement];
const city = grownCity(40, 6);
countDrawn();
await loadGrown();
const view = new CityView(canvas, fx, labels, city.world, city.sky);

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
  /** Lets the land around the walls grow. */
  async grow(): Promise<void> {
    while (view.wilds.state !== 'grown') {
      await new Promise(requestAnimationFrame);
      view.update(city, TICK, []);
    }
  },
  /** Lives through that many seconds of play, and draws two frames of each. */
  play(seconds: number): void {
    for (let frame = 0; frame < 2 * seconds; frame++) {
      for (let tick = 0; tick < 0.5 / TICK; tick++) stepWorld(city, TICK);
      view.update(city, 0.5, viewEvents);
      viewEvents.length = 0;
    }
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
