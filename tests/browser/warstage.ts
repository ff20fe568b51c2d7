import { newCity } from '../../src/core/newcity';
import { mulberry32 } from '../../src/core/rand';
import type { FieldFighter } from '../../src/core/types/battle';
import type { BattleRecord } from '../../src/core/types/battlerecord';
import { twoTeamBattle } from '../../src/rules/field/twoteam';
import { CityView } from '../../src/view/city';
import { watchFight } from '../../src/view/fights';

/** Runs in the page: a city, and a fight that can be watched on any ground. */

document.body.innerHTML = '<canvas id="game"></canvas><div id="fx"></div><div id="labels"></div>';
const [canvas, fx, labels] = [...document.body.children] as [HTMLCanvasElement, HTMLElement, HTMLElement];
const city = newCity(7);
const view = new CityView(canvas, fx, labels);

const team = (name: string): FieldFighter[] =>
  ['warrior', 'ranger', 'mage', 'priest'].map((cls, i) => ({
    ...{ name: `${name} ${i}`, cls, level: 20, hp: 800, atk: 60, cd: 1, mk: i % 2 },
  }));
const [ours, theirs] = [team('Friend'), team('Foe')];
const fight: BattleRecord = { title: 'Fight', ours, theirs, ...twoTeamBattle(mulberry32(3), ours, theirs) };

const stage = {
  view,
  watch: (lair: number, more: Partial<BattleRecord> = {}): Promise<void> =>
    watchFight(view, { ...fight, lair, ...more }),
  /** Runs it on for some seconds, and draws the last moment. */
  run(seconds: number): void {
    for (let t = 0; t < seconds; t += 0.05) view.shows.lair?.update(0.05, view.w, view.h);
    view.update(city, 1 / 30, []);
  },
  /** What the graphics card holds. */
  held: (): number => view.renderer.info.memory.geometries + view.renderer.info.memory.textures,
};

declare global {
  interface Window {
    war: typeof stage;
  }
}
window.war = stage;
