import type { Shell } from '../../src/app/context';
import { pvpBattles } from '../../src/app/doors/pvp';
import { GameUi } from '../../src/app/gameui';
import { Stage } from '../../src/app/stage';
import { newCity } from '../../src/core/state/newcity';
import type {} from './warstage';

/** Runs in the page after the war's stage: an interface over its city, and the views that may take the screen from it. */

document.body.insertAdjacentHTML('beforeend', '<div id="ui"></div>');
const { view } = window.war;
const city = newCity(7);
const ui = new GameUi(document.querySelector('#ui') as HTMLElement, city, view);
const session = { news: { last: {} }, serverNow: Date.now, listen() {} };
const stage = new Stage({ view, ui, root: city, shownCity: city });
const shell = { view, ui, session, stage, root: city, shownCity: city, watchId: null } as unknown as Shell;
pvpBattles(shell);

function frame(): void {
  requestAnimationFrame(frame);
  stage.frame(1 / 30);
}
requestAnimationFrame(frame);

declare global {
  interface Window {
    shell: Shell;
  }
}
window.shell = shell;
