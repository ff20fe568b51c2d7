/*
 * Turns the page's address into a picture: `show` picks one branch by the query's keys and hands
 * the parsed values to the module that draws it. Without a known key it lists links, whose
 * addresses lead back here with such a key. The styles are added first, so that lists, stages and
 * errors can use them. The outcome is left in `data-shown` on the body: `yes` once `show` has
 * finished, else the error's message.
 */
import { esc } from '../../src/core/esc';
import { COURT_MAX_LV } from '../../src/core/tables/courtgrid';
import { showBattle } from './battle';
import { dungeonShelf, showDungeonThings } from './dungeon';
import { playableEffects, showEffects } from './effects';
import { findShowable, listShowables, loadFunction, MODELS, PANELS, type Shelf } from './exports';
import { showGrounds } from './ground';
import { showLand } from './land';
import { isMob, showMobs } from './mobs';
import { showPanel } from './panel';
import { showScene } from './scene';
import { showSiege } from './siege';
import { showSounds } from './sounds';
import { showOnStage, type ViewSide } from './stage';
import { loadStyles } from './styles';
import { variantsOf } from './variants';

/** The page `/gallery.html`: a list of all that can be shown, or what its address names. */

const STYLE = `
  html, body { margin: 0; height: 100%; }
  .shelf-stage { background: #bfd3de; overflow: hidden; }
  .shelf-label { position: fixed; font: 12px/1.4 system-ui, sans-serif; color: #26323a; }
  .shelf-error { white-space: pre-wrap; font: 14px/1.5 ui-monospace, monospace; color: #8d1f1f; margin: 24px; }
  .shelf-list { font: 15px/1.7 system-ui, sans-serif; margin: 24px; columns: 22rem; }
  .shelf-list h2 { font-size: 18px; margin: 0 0 4px; }
  .shelf-list section { break-inside: avoid; margin-bottom: 16px; }
`;

/**
 * Groups the showables of a shelf by file, in the order in which they are found, and links each as
 * `file:name`, the form that `findShowable` resolves without guessing.
 */
async function list(title: string, kind: string, shelf: Shelf): Promise<string> {
  const files = new Map<string, string[]>();
  for (const { file, name } of await listShowables(shelf)) {
    // `set` returns the map, so the second `get` yields the array just stored and the push below
    // reaches the map.
    const links = files.get(file) ?? files.set(file, []).get(file);
    const address = `?${kind}=${encodeURIComponent(`${file}:${name}`)}`;
    // Only `showModel` reads `level`, so panels get no such link.
    const all = kind === 'model' ? ` <a href="${address}&level=all">all</a>` : '';
    links?.push(`<div><a href="${address}">${esc(name)}</a>${all}</div>`);
  }
  const sections = [...files].map(([file, links]) => `<section><b>${esc(file)}</b>${links.join('')}</section>`);
  return `<h2>${title}</h2>${sections.join('') || '<p>none yet</p>'}`;
}

async function showModel(wish: string, level: string, side: ViewSide): Promise<void> {
  // The wish may be short or unclear; `findShowable` then throws with suggestions, which the page
  // shows as its error text.
  const what = await findShowable(MODELS, wish);
  const build = await loadFunction(MODELS, what);
  document.body.className = 'shelf-stage';
  showOnStage(await variantsOf(what, build, level), side);
}

/**
 * A missing number reads as 0, since `Number(null)` is 0. `moments` and `width` replace it by 8
 * and 16, while `until` and `speed` are passed on as 0. `night` and `lite` count by being there,
 * whatever their value.
 */
const showEffect = (names: string, query: URLSearchParams): Promise<void> =>
  showEffects({
    names,
    moments: Number(query.get('moments')) || 8,
    until: Number(query.get('until')),
    width: Number(query.get('width')) || 16,
    speed: Number(query.get('speed')),
    night: query.has('night'),
    lite: query.has('lite'),
  });

/** Each plays again and again; the second link slows it down. */
function listEffects(): string {
  const sections = Object.entries(playableEffects()).map(([group, names]) => {
    const links = names.map((name) => {
      // Ends in an open `speed=`, to which the two links add 1 and 0.2.
      const address = `?effect=${encodeURIComponent(name)}&speed=`;
      return `<div><a href="${address}1">${esc(name)}</a> <a href="${address}0.2">slowly</a></div>`;
    });
    return `<section><b>${group}</b>${links.join('')}</section>`;
  });
  return `<h2>Effects</h2>${sections.join('')}`;
}

/**
 * The first branch that fits wins, so the order decides when an address holds several keys:
 * `sounds` goes before `model`. Keys asked with `has` work without a value, as in `?siege`; those
 * asked with `get` need one, and an empty `?model=` falls through to the later branches.
 */
async function show(query: URLSearchParams): Promise<void> {
  const model = query.get('model');
  const panel = query.get('panel');
  const effect = query.get('effect');
  const battle = query.get('battle');
  const fixture = query.get('with') ?? '';
  if (query.has('sounds')) showSounds();
  else if (effect) await showEffect(effect, query);
  else if (battle) {
    // Waits for the styles before the battle is shown.
    await loadStyles();
    const at = query.get('moments') || '1,4,8,12,16,end';
    await showBattle({ kind: battle, at, many: Number(query.get('many')) || 6 });
  } else if (query.has('siege')) {
    await loadStyles();
    const levels = query.get('levels') || String(COURT_MAX_LV);
    await showSiege({ at: query.get('siege') || '0,12,22,60', levels, cam: query.get('cam') ?? '' });
  } else if (model) await showModel(model, query.get('level') ?? '', (query.get('view') ?? 'three') as ViewSide);
  else if (query.has('object') || query.has('creature')) {
    document.body.className = 'shelf-stage';
    // `creature` is tried as a mob first; if it is none, it goes on to the dungeon things together
    // with `object`.
    const [creature, how] = [query.get('creature') ?? '', query.get('how') ?? ''];
    if (isMob(creature)) await showMobs(creature, how);
    else showDungeonThings(query.get('object') ?? '', creature, how);
  } else if (panel) await showPanel(panel, fixture, query.get('in') ?? '');
  else if (query.get('ground')) await showGrounds(query.get('ground') ?? '');
  else if (query.get('land')) {
    await showLand({ map: query.get('land') ?? '', views: query.get('views') ?? '', hour: query.get('hour') ?? '' });
  } else if (query.has('scene')) {
    // A missing or empty `cam` becomes the list [0], not an empty one.
    const cam = (query.get('cam') || '0').split(',').map(Number);
    // The default is chosen on the text, before it becomes a number: `?scene` alone means 12, but
    // `?scene=0` stays 0, because the string `0` is truthy.
    await showScene(Number(query.get('scene') || 12), fixture, { cam, rain: Number(query.get('rain')) });
  } else {
    const hours = [0, 6, 9, 12, 18, 21].map((hour) => `<a href="?scene=${hour}">${hour}:00</a>`).join(' ');
    // The two awaited lists are built one after the other, and the page is filled only when all
    // four parts are ready.
    const shelves = [
      await list('Models', 'model', MODELS),
      await list('Panels', 'panel', PANELS),
      listEffects(),
      dungeonShelf(),
    ];
    document.body.innerHTML = `<div class="shelf-list"><p><a href="?sounds">Sounds and music</a></p><h2>The city at</h2><p>${hours}</p>${shelves.join('')}</div>`;
  }
}

const style = document.createElement('style');
style.textContent = STYLE;
document.head.append(style);
try {
  // If `show` throws or rejects, the line below is skipped, so `yes` never stands over a failed
  // picture.
  await show(new URLSearchParams(location.search));
  document.body.dataset.shown = 'yes';
} catch (error) {
  const text = document.createElement('pre');
  text.className = 'shelf-error';
  // Set as text, so markup within a message is shown and not interpreted. Thrown values that are
  // no `Error` have no stack and are only turned into a string.
  text.textContent = error instanceof Error ? `${error.message}\n\n${error.stack ?? ''}` : String(error);
  // Clears whatever was drawn before the failure, so that the error stands alone.
  document.body.replaceChildren(text);
  document.body.dataset.shown = error instanceof Error ? error.message : 'error';
}
