/*
 * Prepares one of three cities in the browser page and shows it under a live GameUi. The default
 * is a small town, grown asks for a bigger one, and realm replaces either of them with a realm
 * full of hired heroes. The interface is made last, because it is bound to whichever city was
 * chosen. It ends on window together with the city and setTension, for scripts that act on the
 * page.
 */
import { GameUi } from '../../src/app/gameui';
import { newHero } from '../../src/core/hero';
import { dispatchCommand } from '../../src/rules/commands';
import { gameTick } from '../../src/rules/tick';
import { newCity } from '../../src/core/city';
import { plotFree } from '../../src/core/layout';
import { loadStyles } from '../../tools/gallery/styles';
import { grownCity } from '../../tools/bench/growncity';
import { SKY_ISLES } from '../../src/core/map/isles';
import { setTension } from '../../src/sim/tension';
await loadStyles();
const q = new URLSearchParams(location.search);
document.body.innerHTML = '<canvas id="game" style="position:fixed;inset:0;width:100%;height:100%;background:linear-gradient(#6f8f4c,#4b6b35)"></canvas><div id="ui"></div>';
let city = newCity(7);
const kinds = ['inn', 'blacksmith', 'alchemist', 'armorer', 'market', 'temple', 'tavern', 'house', 'house', 'guild', 'academy', 'house', 'arena', 'bank'];
if (q.get('grown')) city = grownCity(40, 3);
else {
  city.treasury = 3e5;
  if (city.plots[0]) city.plots[0].level = 4;
  for (const kind of kinds) {
    const plot = city.plots.findIndex((_, i) => plotFree(city, i));
    if (plot > 0) city.plots[plot] = { type: kind, level: 2, revenue: 340, builtAt: 0 };
  }
  // Six minutes at 20 ticks a second, 7200 in all. The treasury is set afterwards, so the amount
  // shown does not depend on what the run earned or spent.
  for (let i = 0; i < 6 * 60 * 20; i++) gameTick(city, i, true);
  city.treasury = 12000;
}
if (q.get('realm')) {
  const realm = newCity(9, 1);
  realm.treasury = 4e6;
  if (realm.plots[0]) realm.plots[0].level = 7;
  for (const kind of [...kinds, 'school', 'anvil', 'workshop', 'merc']) {
    const plot = realm.plots.findIndex((_, i) => plotFree(realm, i));
    if (plot > 0) realm.plots[plot] = { type: kind, level: 2, revenue: 340, builtAt: 0 };
  }
  // Written without asking whether the plot is free, so it replaces whatever the loop above put on
  // plot 18.
  realm.plots[18] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  for (let i = 0; i < 9; i++) {
    const h = newHero(realm, 86 + i);
    Object.assign(h, { weapon: 6, armor: 6, plus: 3, rune: 4, art: 'tide', leg: 'warhorn', rank: 2, x: 3 + i, z: 5, merc: { p: 1, end: 1e6, hp: 400, max: 800 } });
    // The list of skills is known for warriors only, and heroes of another class get an empty one.
    h.sk = ({ warrior: ['wa_lunge', 'wa_whirl'] } as Record<string, string[]>)[h.cls] ?? [];
    realm.heroes.push(h);
  }
  realm.sky = { x: SKY_ISLES[4]!.x, y: SKY_ISLES[4]!.y };
  for (let i = 0; i < 3 * 60 * 20; i++) gameTick(realm, i, true);
  city = realm;
}
const view = { selected: null, follow: null, inputLocked: false, focus() {}, invalidate() {} };
const ui = new GameUi(document.querySelector('#ui') as HTMLElement, city, view);
ui.exec = (w, name, args) => dispatchCommand(city, w, name, args);
ui.update(0.05);
Object.assign(window, { ui, city, setTension });
