/*
 * Builds a seeded city inside the browser page, runs its rules for a chosen stretch of play and
 * hangs a live GameUi over it. The query parameters min, hall and gold shape the city before the
 * interface first draws it. At the end the interface, the city and a set of panel helpers are put
 * on window, where a script that drives the page can reach them.
 */
import { GameUi } from '../../src/app/gameui';
import { newCity } from '../../src/core/city';
import { plotFree } from '../../src/core/layout';
import { armPromise, showOffline, showPromise } from '../../src/panels/dialogs/offline';
import { openModal } from '../../src/panels/dialogs/frame';
import { horizonHtml, hallCardHtml, horizonSilhouettes, tourCardsHtml } from '../../src/panels/horizon';
import { welcomeCardHtml } from '../../src/panels/intro';
import { buildAdvice } from '../../src/panels/advisor';
import { goalStatus, nextGoal, quickAction, idleJobs } from '../../src/panels/goal';
import { dispatchCommand } from '../../src/rules/commands';
import { gameTick } from '../../src/rules/tick';

import { loadStyles } from '../../tools/gallery/styles';
await loadStyles();
const q = new URLSearchParams(location.search);
document.body.innerHTML = '<canvas id="game" style="position:fixed;inset:0;width:100%;height:100%;background:#2f4a2c"></canvas><div id="ui"></div>';
const city = newCity(7);
const minutes = Number(q.get('min') ?? 10);
const hall = Number(q.get('hall') ?? 3);
city.treasury = 3e5;
if (hall > 1 && city.plots[0]) city.plots[0].level = hall;
const kinds = ['inn', 'blacksmith', 'alchemist', 'armorer', 'market', 'temple', 'tavern', 'house', 'house', 'arena', 'academy', 'house'];
if (minutes > 0) for (const kind of kinds) {
  // The arena takes a plot above index 5. The check below drops both -1, when nothing is free, and
  // plot 0.
  const plot = city.plots.findIndex((_, i) => plotFree(city, i) && (kind !== 'arena' || i > 5));
  if (plot > 0) city.plots[plot] = { type: kind, level: Math.min(hall, 3), revenue: 0, builtAt: 0 };
}
// Twenty ticks make one second, so min=10 runs 12000 of them and min=0 leaves the city unbuilt.
for (let i = 0; i < minutes * 60 * 20; i++) gameTick(city, i, true);
// Set after the ticks, so that they cannot change the amount asked for.
city.treasury = Number(q.get('gold') ?? city.treasury);
const view = { selected: null, follow: null, inputLocked: false, focus() {}, invalidate() {} };
const ui = new GameUi(document.querySelector('#ui') as HTMLElement, city, view);
ui.exec = (w, name, args) => dispatchCommand(city, w, name, args);
ui.update(0.05);
Object.assign(window, { ui, city, x: { showOffline, showPromise, armPromise, openModal, horizonHtml, hallCardHtml, horizonSilhouettes, tourCardsHtml, welcomeCardHtml, buildAdvice, goalStatus, nextGoal, quickAction, idleJobs } });
