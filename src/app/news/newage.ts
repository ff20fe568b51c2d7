import { portrait } from '../../city/portrait';
import { fmtNum, t } from '../../core/i18n';
import { cityAge } from '../../core/tables/ages';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import { LEGENDS_PER_AGE } from '../../game/town/newage';
import { readSetting, writeSetting } from '../../settings/store';
import type { Result } from '../../windows/dialogs/result';
import { levelLabel } from '../../windows/kit/kit';
import type { Shell } from '../context';

/** A New Age starts the page again, and the first thing that its lord sees is what he has left behind. */

const PICTURE = 'vd_oldcity';
/** For so many seconds of the new city it is told of, also where no picture could be kept. */
const NEWS_S = 20;

/** The last look at the old city, for the page that comes after it. */
export function keepOldCity({ view, root, shownCity }: Shell): void {
  try {
    writeSetting(PICTURE, JSON.stringify({ at: Math.round(root.time), picture: portrait(view, shownCity) }));
  } catch {
    // The New Age begins without a picture, too.
  }
}

/** Once: the picture of the city that ended then. */
function takePicture(at: number): string | null {
  const kept = JSON.parse(readSetting(PICTURE) || 'null') as { at: number; picture: string } | null;
  if (kept?.at !== at) return null;
  writeSetting(PICTURE, '');
  return kept.picture;
}

/** Who became a legend in the age that has ended; its last and greatest ones by name. */
function legendRows({ legends, ageHist = [] }: City): [string, string][] {
  const fresh = legends.slice(ageHist.at(-2)?.legends ?? 0);
  const named = fresh.slice(-LEGENDS_PER_AGE);
  const rows = named.map(({ name, cls, level }): [string, string] => [
    `${CLASS_BY_ID[cls]?.icon ?? ''} ${name} · ${levelLabel(level)}`,
    t('age.begun.legend'),
  ]);
  const more = fresh.length - named.length;
  return more > 0 ? [...rows, [t('age.begun.more', { n: more }), '']] : rows;
}

/** Nothing unless an age has just ended. */
export function newAgeResult({ root, ui }: Shell): Result | null {
  const ended = root.ageHist?.at(-1);
  if (!ended) return null;
  const picture = takePicture(ended.time);
  if (picture === null && root.time - ended.time >= NEWS_S) return null;
  return {
    won: true,
    picture: picture ? `<img class="eppic" src="${picture}" alt="">` : '',
    title: t('age.begun.title', { n: cityAge(root) }),
    text: t('age.begun.text', ended),
    gains: [{ icon: '✨', text: t('age.begun.points', { n: fmtNum(ended.pts) }) }],
    rows: legendRows(root),
    go: { label: t('age.begun.go'), run: () => ui.act('mtab', 'age') },
  };
}
