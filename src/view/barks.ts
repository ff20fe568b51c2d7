import type { CityView } from './city';
import { followLabel } from './labelkit';

/** Keeps the speech bubbles over their heroes and takes them away in time. */
export function updateBarks(view: CityView): void {
  for (const [id, { el, until }] of view.barks) {
    const hero = view.heroes.get(id);
    if (view.time >= until || !hero) {
      el.remove();
      view.barks.delete(id);
      continue;
    }
    const shown = !(hero.inside || hero.veil || hero.away) && view.showHeroLabels;
    followLabel(view, el, hero.x + hero.kx, hero.group.position.y + 3.1, hero.z + hero.kz, shown);
  }
}
