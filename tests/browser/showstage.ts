import { Vector3 } from 'three';
import { readyFight } from '../../src/city/battles/fights';
import { CityView } from '../../src/city/city';
import { newHero } from '../../src/core/state/hero';
import { newCity } from '../../src/core/state/newcity';
import type { BattleRecord } from '../../src/core/types/battlerecord';
import { arenaFight } from '../../src/game/battles/arena';
import { arenaBattle } from '../../src/game/battles/arenabattle';

/** Runs in the page: a city whose heroes have just fought in the arena. */

document.body.innerHTML = '<canvas id="game"></canvas><div id="fx"></div><div id="labels"></div>';
const [canvas, fx, labels] = [...document.body.children] as [HTMLCanvasElement, HTMLElement, HTMLElement];
const city = newCity(7);
for (const cls of ['warrior', 'ranger', 'mage', 'priest']) city.heroes.push(newHero(city, 20, cls));
const plot = city.plots.find(({ type }) => type === null);
if (plot) Object.assign(plot, { type: 'arena', level: 3 });
arenaFight(city);
const view = new CityView(canvas, fx, labels);
const last = city.arena.last;
const watch = async (record: BattleRecord): Promise<void> => (await readyFight(view, record))?.();

const stage = {
  view,
  won: last?.won,
  async arena(): Promise<void> {
    if (city.arena.last) await watch(arenaBattle(city.arena.last));
  },
  /** The same blows as a raid that allies could watch. */
  raid(): void {
    if (!last) return;
    const { ours, theirs, timeline, won } = last;
    const epic = { kind: 'raid', names: ['We', 'They'], att: 1, gold: 900 } as const;
    void watch({ title: 'Raid', ours, theirs, timeline, won, epic });
  },
  /** Runs the battle on for some seconds, and draws the last moment. */
  run(seconds: number): void {
    const { renderer } = view;
    const { render } = renderer;
    renderer.render = () => {};
    for (let t = 0.05; t < seconds; t += 0.05) view.update(city, 0.05, []);
    renderer.render = render;
    view.update(city, 0.05, []);
  },
  /** The share of the picture that those who fight take, and how many of them are cut off. */
  spread() {
    const seen: Vector3[] = [];
    view.shows.lair?.show.eachSeen((x, y, z) => seen.push(new Vector3(x, y, z).project(view.camera)));
    const range = (list: number[]): number => (Math.max(...list) - Math.min(...list)) / 2;
    const cut = seen.filter(({ x, y }) => Math.abs(x) > 1 || Math.abs(y) > 1).length;
    return { wide: range(seen.map(({ x }) => x)), high: range(seen.map(({ y }) => y)), cut };
  },
};

declare global {
  interface Window {
    show: typeof stage;
  }
}
window.show = stage;
