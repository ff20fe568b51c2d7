import type { Shell } from '../../src/app/context';
import { makeHost } from '../../src/app/doors/hosts';
import { pvpBattles } from '../../src/app/doors/pvp';
import { GameUi } from '../../src/app/gameui';
import { newCity } from '../../src/core/state/newcity';
import type {} from './warstage';

/** Runs in the page after the war's stage: an interface over its city, and the views that may take the screen from it. */

document.body.insertAdjacentHTML('beforeend', '<div id="ui"></div>');
const { view } = window.war;
const city = newCity(7);
const ui = new GameUi(document.querySelector('#ui') as HTMLElement, city, view);
const session = { news: { last: {} }, serverNow: Date.now, listen() {} };
const shell = { view, ui, session, root: city, shownCity: city, watchId: null, heldFrame: null } as unknown as Shell;
shell.host = makeHost(shell);
pvpBattles(shell);

function frame(now: number): void {
  requestAnimationFrame(frame);
  shell.heldFrame?.(1 / 30, now);
}
requestAnimationFrame(frame);

declare global {
  interface Window {
    shell: Shell;
  }
}
window.shell = shell;
