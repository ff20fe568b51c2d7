import { BoxGeometry, Mesh } from 'three';
import { playIntro } from '../../src/app/tutor/film';
import { introScript } from '../../src/app/tutor/filmshots';
import { CityView } from '../../src/city/city';
import { cameraPose } from '../../src/city/flight';
import { newCity } from '../../src/core/state/newcity';
import type { ViewEvent } from '../../src/core/types/events';
import type { Selection } from '../../src/core/types/selection';

/** Runs in the page: a new city on screen, which moves only when it is told to. */

document.body.innerHTML = '<canvas id="game"></canvas><div id="fx"></div><div id="labels"></div>';
const [canvas, fx, labels] = [...document.body.children] as [HTMLCanvasElement, HTMLElement, HTMLElement];
const city = newCity(7);
const view = new CityView(canvas, fx, labels);
view.light.dayNight = false;
// Signs of empty plots would catch clicks, wherever they happen to hang.
view.labels.showLabels = false;
const picks: (Selection | null)[] = [];
view.onPick = (pick) => picks.push(pick);

/** A sign high above the roofs, so that nothing stands before it. */
const sign = new Mesh(new BoxGeometry(3, 3, 3), view.lambert);
sign.position.set(6, 20, 12);
sign.userData.pick = { kind: 'tz', id: 3 };
view.scene.add(sign);
view.pickables.push(sign);

/** What decides how the land is seen, by its names. */
function fields(): Map<string, unknown> {
  const { cam, light, weather, labels, depths } = view;
  const { x, z } = cam.target;
  const areas = { view, cam, target: { x, z }, light, weather, labels, depths };
  return new Map(
    Object.entries(areas).flatMap(([area, owner]) =>
      Object.entries(owner)
        .filter(([, value]) => typeof value !== 'object' || value === null)
        .map(([name, value]) => [`${area}.${name}`, value]),
    ),
  );
}

const changed = (before: Map<string, unknown>): string[] => {
  const after = fields();
  // Parts that were fetched meanwhile take the place of nothing.
  return [...before].flatMap(([name, value]) => (after.has(name) && !Object.is(after.get(name), value) ? [name] : []));
};

const stage = {
  view,
  picks,
  /** Runs some frames and answers how many of them were drawn. */
  frames(count: number, events: ViewEvent[] = []): number {
    const before = view.drawing.drawn;
    for (let i = 0; i < count; i++) view.update(city, 1 / 30, i ? [] : events);
    return view.drawing.drawn - before;
  },
  /** Plays the opening film, or skips it, and answers which fields it has left changed that a city at rest doesn't change. */
  async film(skip: boolean): Promise<string[]> {
    const idle = fields();
    stage.frames(60);
    const restless = changed(idle);
    stage.frames(7);
    restless.push(...changed(idle));
    const before = fields();
    let over = false;
    const film = playIntro(view, city, introScript(city, cameraPose(view), true), () => true).then((seen) => {
      over = seen !== null;
    });
    while (!over) {
      view.update(city, 0.2, []);
      if (skip) dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
      await new Promise((done) => setTimeout(done));
    }
    await film;
    stage.frames(3);
    return changed(before).filter((name) => !restless.includes(name));
  },
  /** Where the sign hangs on the screen. */
  sign(): { x: number; y: number } {
    const spot = sign.position.clone().project(view.camera);
    return { x: (0.5 + 0.5 * spot.x) * view.w, y: (0.5 - 0.5 * spot.y) * view.h };
  },
};

declare global {
  interface Window {
    stage: typeof stage;
  }
}
// Nothing is drawn before the programs of the first picture are there.
while (view.drawing.warm !== 'yes') {
  view.update(city, 1 / 30, []);
  await new Promise((done) => setTimeout(done, 20));
}
window.stage = stage;
