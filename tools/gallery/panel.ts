/*
 * Builds a piece of the game's markup outside the game and puts it on the page in a copy of its
 * usual frame. The wish picks the function, the fixture or a fresh city supplies its arguments,
 * and the folder of its file picks the frame unless one is given.
 */
import { newCity } from '../../src/core/state/newcity';
import { findShowable, loadFunction, PANELS } from './exports';
import { fromFixture } from './fixture';
import { loadStyles } from './styles';

/** The places where the game puts markup. */
const FRAMES: Readonly<Record<string, string>> = {
  side: '<div id="side" class="panel show"><button class="close">✕</button><div class="body" data-here></div></div>',
  left: '<div id="left" class="show"><div class="win panel"><div class="tabs"></div><div class="sub"></div><div class="body"><div class="bin cols" data-here></div></div></div></div>',
  modal: '<div id="modal" class="show"><div class="box panel" data-here></div></div>',
  page: '<div data-here></div>',
};

/** Where the windows of a folder stand, unless told. */
const PLACES: readonly (readonly [folder: string, place: string])[] = [
  ['/selection/', 'side'],
  ['/manage/', 'left'],
];

/** Shows the markup of one `...Html` function in the frame where the game puts it. */
export async function showPanel(wish: string, fixture: string, frame: string): Promise<void> {
  await loadStyles();
  const what = await findShowable(PANELS, wish);
  const build = await loadFunction(PANELS, what);
  // An export named like the function goes before the general `args`, so one fixture can serve
  // several panels.
  const given = fixture ? ((await fromFixture(fixture, what.name)) ?? (await fromFixture(fixture, 'args'))) : undefined;
  if (fixture && !Array.isArray(given)) throw new Error(`${fixture} exports no list ${what.name} or args.`);
  // Without a fixture, parameters with one of these names get a new city and the others undefined.
  const args = Array.isArray(given)
    ? given
    : what.params.map((param) => (/^(city|state|root|home|lord|s)$/.test(param.name) ? newCity(7) : undefined));
  // Awaiting also takes a plain string, so the function may be async or not.
  const markup = String(await build(...args));
  const place = frame || (PLACES.find(([folder]) => what.file.includes(folder))?.[1] ?? 'modal');
  const ui = document.createElement('div');
  ui.id = 'ui';
  ui.innerHTML = FRAMES[place] ?? FRAMES.page ?? '';
  const here = ui.querySelector('[data-here]');
  if (here) here.innerHTML = markup;
  document.body.append(ui);
  // Resolves only when the fonts are there, so that text no longer changes its width afterwards.
  await document.fonts.ready;
}
