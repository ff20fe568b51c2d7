/*
 * Turns taps, keys and clicks into changes of the view. Taps on the scene and camera moves go
 * through steerOrbit, while one click listener on the root element serves the buttons and panels.
 * Its target is sorted by the panel it lies in first and by its data attributes second.
 */
import { steerOrbit } from '../../art/drawing/orbit';
import { shutAfter } from './after';
import { squadUnder, zoneUnder } from './camera';
import { leaveZone, restart } from './fight';
import { chooseZone, paintPanel, tapPanel, togglePanel } from './panel';
import { replayButton, togglePlay } from './replaybar';
import { paintSquad, tapSquadCard, toMine } from './squadcard';
import { type KeepLiveView, sceneOf, sfx } from './view';

/** What taps, keys and buttons do. */

/** These have clicks and a wheel of their own. */
const PANELS = '.klv-pn, .klv-sh, .klv-rp, .klv-sq, .klv-after';

function tap(view: KeepLiveView, clientX: number, clientY: number): void {
  const { left, top } = view.R.domElement.getBoundingClientRect();
  const [x, y] = [clientX - left, clientY - top];
  // Set even when no squad is hit, so a tap elsewhere clears the last choice. The squad card is
  // painted after the zone has been dealt with.
  view.beside.squad = squadUnder(view, x, y);
  const zone = zoneUnder(view, x, y);
  if (zone !== null) chooseZone(view, zone);
  else if (view.beside.squad !== null) sfx(view, 'click');
  paintSquad(view, sceneOf(view));
}

function steer(view: KeepLiveView): void {
  const { host, replay } = view.cfg;
  const room = {
    ownTouch: `button, .klv-feed, ${PANELS}`,
    ownWheel: PANELS,
    tap: (x: number, y: number) => tap(view, x, y),
    // Once the viewer moves the camera, its goal and automatic guidance are given up.
    taken: () => {
      view.goal = null;
      view.auto = false;
      view.free = true;
    },
    // True tells the caller that the key was used; that happens only for the space bar in a
    // replay.
    press: (key: string) => {
      if (key !== ' ' || !replay) return false;
      togglePlay(view);
      return true;
    },
  };
  steerOrbit(view, room, host.signal);
}

// Buttons

/** The tour's clock runs faster, or its fight begins anew. */
function tourButton(view: KeepLiveView, button: HTMLElement): void {
  const { sp } = button.dataset;
  if (sp !== undefined) {
    view.speed = Number(sp) || 1;
    for (const one of view.el.querySelectorAll('[data-sp]')) one.classList.toggle('on', one === button);
  } else {
    // Back to the start of the shown wave, or no jump without one. What was told and noted is
    // forgotten, so it can be told again.
    view.vt = view.fight.wave?.at ?? view.vt;
    view.after.watched = view.after.shut = null;
    view.news.told.clear();
    view.gates.told.clear();
    view.gates.was.clear();
  }
  restart(view);
  sfx(view, 'click');
}

function click(view: KeepLiveView, target: Element): void {
  const button = target.closest<HTMLElement>('button');
  // Panels go first: their buttons would otherwise reach press and could end up as tour buttons.
  if (target.closest('.klv-pn, .klv-sh')) tapPanel(view, target);
  else if (target.closest('.klv-sq')) tapSquadCard(view, target);
  else if (button) press(view, button);
}

function press(view: KeepLiveView, button: HTMLElement): void {
  const { leave, z, mine, pnb, home, rp, shut, order } = button.dataset;
  // Leaving is not acted on here, and the return keeps it from falling through to tourButton.
  if (leave !== undefined) return;
  if (z !== undefined) chooseZone(view, Number(z));
  else if (mine !== undefined) toMine(view);
  else if (pnb !== undefined) togglePanel(view);
  else if (rp !== undefined) replayButton(view, button);
  else if (shut !== undefined || order !== undefined) {
    shutAfter(view);
    if (order !== undefined) view.cfg.panel?.press(order, `${view.cfg.k}`);
    paintPanel(view);
    sfx(view, 'click');
  } else if (home !== undefined) {
    leaveZone(view);
    paintPanel(view);
    sfx(view, 'click');
  } else tourButton(view, button);
}

export function listen(view: KeepLiveView): void {
  const { signal } = view.cfg.host;
  steer(view);
  // Needed only for the first touch, so the listener removes itself; the signal ends both
  // listeners with the host.
  view.el.addEventListener('pointerdown', () => view.el.classList.add('touched'), { signal, once: true });
  view.el.addEventListener('click', ({ target }) => target instanceof Element && click(view, target), {
    signal,
  });
}
