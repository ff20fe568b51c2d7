import { newCity } from '../core/state/newcity';
import type { City } from '../core/types/city';
import type { CityView } from './city';
import { follow } from './frame';
import { applyQuality } from './quality';
import { refreshShadows } from './redraw';
import { makeReady } from './warmup';

/**
 * Every lord's first city begins with the same castle and the same three founders. While he types his name they are set up
 * and drawn once behind the start screen: his own city finds everything built, and all that it needs with the graphics card.
 */

/** Things that join the picture at a time: between two of them the page answers whoever types. */
const AT_A_TIME = 12;

/** Nobody in a real city has such a number: whoever stands in for a founder leaves as soon as one comes. */
const standIn = (place: number): number => -1 - place;

function stageCity(): City {
  const city = newCity(1);
  city.heroes.forEach((hero, place) => {
    hero.id = standIn(place);
  });
  return city;
}

/** `goesOn`: nobody waits for the real city yet. */
export async function rehearse(view: CityView, goesOn: () => boolean): Promise<void> {
  const { renderer, scene, camera } = view;
  applyQuality(view, view.q);
  follow(view, stageCity(), 0, []);
  await makeReady(view, false);
  for (let most = AT_A_TIME; goesOn(); most += AT_A_TIME) {
    const whole = most >= scene.children.length;
    if (whole) refreshShadows(view, true);
    scene.most = whole ? Number.POSITIVE_INFINITY : most;
    renderer.render(scene, camera);
    scene.most = Number.POSITIVE_INFINITY;
    if (whole) break;
    await new Promise(requestAnimationFrame);
  }
}
