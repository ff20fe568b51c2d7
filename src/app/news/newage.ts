import { keepOldCity, oldCityPicture } from '../../art/pictures/oldcity';
import { portrait } from '../../city/portrait';
import { said, type Words, words } from '../../core/said';
import { ageTreeCost, cityAge } from '../../core/tables/ages';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { NewsRow } from '../../core/types/news';
import { forgetLosses } from '../../game/news/desk';
import { LEGENDS_PER_AGE } from '../../game/town/newage';
import type { Shell } from '../context';

/** A New Age starts the page again, and the first thing that its lord sees is what he has left behind. */

/** For so many seconds it is told of; with the picture of the old city for a day. */
const NEWS_S = 20;
const PICTURE_S = 86_400;

/** The last look at the old city, for the page that comes after it. */
export function keepLastLook({ view, root, shownCity, ui }: Shell): void {
  // Neither the report of a time away nor what he has lost there is news in the next one. Gifts and prizes go along with him.
  for (const { k, report, loss } of ui.desk.list) if (report || loss) ui.heard(k);
  forgetLosses(ui.desk, ui.serverNow(), ({ w }) => w !== undefined);
  try {
    keepOldCity(root.time, portrait(view, shownCity));
  } catch {
    // The New Age begins without a picture, too.
  }
}

/** Who became a legend in the age that has ended; its last and greatest ones by name. */
function legendRows({ legends, ageHist = [] }: City): NewsRow<Words>[] {
  const fresh = legends.slice(ageHist.at(-2)?.legends ?? 0);
  const named = fresh.slice(-LEGENDS_PER_AGE);
  const rows = named.map(
    ({ name, cls, level }): NewsRow<Words> => [
      words`${CLASS_BY_ID[cls]?.icon ?? ''} ${name} · ${said('ui.common.lv', { n: level })}`,
      said('age.begun.legend'),
    ],
  );
  const more = fresh.length - named.length;
  return more > 0 ? [...rows, [said('age.begun.more', { n: more }), '']] : rows;
}

/** Nothing unless an age has just ended. */
export function tellNewAge({ root, ui }: Shell): void {
  const ended = root.ageHist?.at(-1);
  if (!ended || root.time - ended.time >= (oldCityPicture(ended.time) ? PICTURE_S : NEWS_S)) return;
  const gifts = ageTreeCost(root) > 0;
  ui.tell({
    k: `age ${cityAge(root)}`,
    rank: 'moment',
    weight: Number.MAX_SAFE_INTEGER,
    picture: `oldcity ${ended.time}`,
    title: said('age.begun.title', { n: cityAge(root) }),
    text: said('age.begun.text', ended),
    ...(gifts && { gains: [{ icon: '✨', text: said('age.begun.points', { n: ended.pts }) }] }),
    rows: legendRows(root),
    ...(gifts && { go: { label: said('age.begun.go'), act: 'mtab', v: 'age' } }),
  });
}
