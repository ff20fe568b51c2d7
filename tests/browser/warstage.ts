import { readyFight } from '../../src/city/battles/fights';
import { CityView } from '../../src/city/city';
import { mulberry32 } from '../../src/core/rand';
import { newCity } from '../../src/core/state/newcity';
import type { FieldFighter } from '../../src/core/types/battle';
import type { BattleRecord } from '../../src/core/types/battlerecord';
import { battleSummary } from '../../src/game/battles/summary';
import { twoTeamBattle } from '../../src/game/battles/twoteam';

/** Runs in the page: a city, and a fight that can be watched on any ground. */

document.body.innerHTML = '<canvas id="game"></canvas><div id="fx"></div><div id="labels"></div>';
const [canvas, fx, labels] = [...document.body.children] as [HTMLCanvasElement, HTMLElement, HTMLElement];
const city = newCity(7);
const view = new CityView(canvas, fx, labels);

const team = (name: string): FieldFighter[] =>
  ['warrior', 'ranger', 'mage', 'priest'].map((cls, i) => ({
    name: `${name} ${i}`,
    cls,
    level: 20,
    hp: 800,
    atk: 60,
    cd: 1,
    mk: i % 2,
  }));
const [ours, theirs] = [team('Friend'), team('Foe')];
const fight: BattleRecord = { title: 'Fight', ours, theirs, ...twoTeamBattle(mulberry32(3), ours, theirs) };

const everybody = (): boolean => true;
const sum = battleSummary([ours, theirs], fight.timeline, { heroes: [everybody, everybody], fell: [0, 4], good: true });
const epic = (kind: 'raid' | 'field') => ({ kind, names: ['We', 'They'], att: 0, gold: 900, sum }) as const;
const SIEGE = 9;
/** The last picture, a few pixels wide. */
const small = Object.assign(document.createElement('canvas'), { width: 32, height: 18 }).getContext('2d', {
  willReadFrequently: true,
}) as CanvasRenderingContext2D;

const stage = {
  view,
  /** Without a ground it is fought before the city's gate. */
  async watch(lair?: number, more: Partial<BattleRecord> = {}): Promise<void> {
    const show = await readyFight(view, { ...fight, ...(lair !== undefined && { lair }), ...more });
    await show?.();
  },
  /** A great battle, skipped to its card and left. */
  async whole(lair?: number): Promise<boolean> {
    await stage.watch(lair, { epic: epic(lair === SIEGE ? 'raid' : 'field') });
    stage.run(3);
    document.querySelector<HTMLElement>('.epskip')?.click();
    stage.run(2.5);
    const share = document.querySelector('.epres .epshare');
    document.querySelector<HTMLElement>('.epclose')?.click();
    document.querySelector<HTMLElement>('.epexit')?.click();
    // Its last words fade.
    stage.run(3);
    return share !== null && !document.querySelector('.epres, .lairbar');
  },
  /** What is shown by chance is from here on the same as the last time. */
  sameLuck(): void {
    Math.random = mulberry32(3);
  },
  /** Runs it on for some seconds, and draws the last moment. */
  run(seconds: number): void {
    for (let t = 0; t < seconds; t += 0.05) {
      if (view.shows.lair) view.shows.lair.update(0.05, view.w, view.h);
      else {
        view.shows.gate?.update(0.05);
        view.fx.update(0.05, view.w, view.h);
      }
    }
    view.update(city, 1 / 30, []);
  },
  /** Draws this moment once more; its pixels. */
  look(): number[] {
    // What was never drawn before comes over several frames.
    do {
      view.invalidate();
      view.update(city, 0, []);
    } while (view.drawing.dirty);
    small.drawImage(canvas, 0, 0, 32, 18);
    return [...small.getImageData(0, 0, 32, 18).data];
  },
  /** The graphics card forgets everything, a frame passes without it, and it comes back. */
  async loseCard(): Promise<void> {
    const { renderer, drawing } = view;
    const next = (event: string): Promise<unknown> =>
      new Promise((done) => canvas.addEventListener(event, done, { once: true }));
    const lost = next('webglcontextlost');
    renderer.forceContextLoss();
    await lost;
    stage.run(0);
    // The browser gives nothing back before everybody has heard of the loss.
    await new Promise((done) => setTimeout(done));
    const back = next('webglcontextrestored');
    renderer.forceContextRestore();
    await back;
    while (drawing.warm !== 'yes') {
      stage.run(0);
      await new Promise((done) => setTimeout(done, 20));
    }
  },
  /** What the graphics card and the page hold. */
  held: () => ({ ...view.renderer.info.memory, elements: document.querySelectorAll('*').length }),
};

declare global {
  interface Window {
    war: typeof stage;
  }
}
// The woods around the city grow while it is seen, and what they take is none of the battles' business.
const { render } = view.renderer;
view.renderer.render = () => {};
while (view.wilds.state !== 'grown') {
  view.invalidate();
  view.update(city, 1 / 30, []);
  await new Promise((done) => setTimeout(done));
}
view.renderer.render = render;
// Once it is drawn, it comes up out of the ground.
do {
  view.invalidate();
  view.update(city, 1 / 30, []);
  await new Promise((done) => setTimeout(done));
} while (view.drawing.dirty);
window.war = stage;
