import { fmtNum } from '../../src/core/i18n';
import { citiesOf, sumOf } from '../../src/core/state/city';
import type { City } from '../../src/core/types/city';
import { fmtDuration } from '../../src/game/town/build';
import { type Page, type PageButton, panelsOf } from './page';

/** Holds what can be read in the panels of a city against what a press does in a copy of it. */

/** What no player should ever read: a value that isn't there, a place that nobody has filled, a text's name. */
const FAULTY = /undefined|\bNaN\b|\[object|\{[a-z]\w*\}|(?<![\w./@-])[a-z]{2,}(?:\.[a-z]\w*)+\.\w+(?![\w./-])/;
const GOLD = /💰/u;
const TIME = /\d ?(?:s|m|h|d|sn|dk|sa|g)\b/;
/** What lies there has long been read. */
const SEEN_MS = 2500;

/** Words and tips, without markup. */
const readable = (html: string): string =>
  html
    .replace(/title="([^"]*)"/g, '> $1 <')
    .replace(/<[^>]*>/g, ' ')
    .replace(/[\u00a0\u202f]/g, ' ');

const goldIn = (root: City): number => sumOf(root, ({ treasury }) => treasury);

/** How long each building site needs yet. */
const worksIn = (root: City): Map<string, string> =>
  new Map(
    citiesOf(root).flatMap(({ plots, time }, w) =>
      plots.flatMap(({ build }, i) =>
        build ? [[`${w} ${i} ${build.to}`, readable(fmtDuration(build.end - time))] as const] : [],
      ),
    ),
  );

/** What a press has done otherwise than promised. */
function breach(page: Page, { place, textContent, tip, dim }: PageButton): string | null {
  const { home, orders } = page;
  const [gold, works] = [goldIn(home), worksIn(home)];
  const own = readable(`${textContent} ${tip}`);
  const all = readable(page.html);
  // What the button names itself is its word; what it doesn't may stand beside it.
  const says = (named: RegExp, what: string): boolean => (named.test(own) ? own : all).includes(what);
  if (!page.tap(place) || orders.length === 0) return null;
  const refusal = orders.find((order) => order.refusal !== undefined)?.refusal;
  // A dim button says in its answer what it lacks.
  if (refusal !== undefined) return dim ? null : `is refused: ${refusal}`;
  const change = Math.round(goldIn(home) - gold);
  if (change !== 0 && !says(GOLD, fmtNum(Math.abs(change)))) return `${fmtNum(change)} gold, which stands nowhere`;
  for (const [work, left] of worksIn(home)) {
    if (!works.has(work) && !says(TIME, left)) return `takes ${left}, which stands nowhere`;
  }
  return null;
}

/** Each panel of both cities, and each kind of press that costs something there. */
export function brokenPromises(root: City): string[] {
  const found: string[] = [];
  for (const { w, name, html, ordering, grey, show } of panelsOf(root)) {
    const [fault] = FAULTY.exec(readable(html)) ?? [];
    if (fault) found.push(`${w} ${name} says "${fault}"`);
    for (const button of ordering) {
      const page = show();
      page.wait(SEEN_MS);
      const what = breach(page, button);
      if (what) found.push(`${w} ${name}: "${button.textContent}" ${what}`);
    }
    for (const { place, textContent } of grey) {
      const page = show();
      page.wait(SEEN_MS);
      page.tap(place);
      const done = page.orders.some(({ refusal }) => refusal === undefined);
      if (done) found.push(`${w} ${name}: "${textContent}" is grey, and works`);
    }
  }
  return found;
}
