import { loadEffectModule } from '../art/combat/settings';
import { paintDetailAfter } from '../art/models/detailtex';
import { keepShapes, recallShapes } from '../art/models/keptshapes';
import { CityView } from '../city/city';
import { GroundPictures, recallGround } from '../city/ground/pictures';
import { isGrown, loadGrown, needGrown } from '../city/grown';
import { hangGrown } from '../city/hang';
import { heroGeometry, heroWeapon } from '../city/heroes/herogeo';
import { loadBossModels } from '../city/monsters/bossmodels';
import { loadFinish } from '../city/quality';
import { rehearse } from '../city/rehearsal';
import { orderCity } from '../city/warmup';
import { knowSite } from '../core/map/sites';
import { districtOpen, isRealm } from '../core/state/city';
import { CLASS_BY_ID } from '../core/tables/classes';
import type { City } from '../core/types/city';
import type { GameSession } from '../net/session';
import { quality } from '../settings/gfx';
import { atOnce, inSlices } from '../settings/slices';
import type { CityPlace, Crossing, WatchTarget } from './restart';

/** The city in 3D, which begins to build itself up while the interface is still on its way. */

/** The first seconds have enough to do. */
const KEEP_AFTER_MS = 5000;

/** This device can't draw the city. */
class NoGraphics extends Error {
  override name = 'NoGraphics';
}

export function layer(id: string): HTMLElement {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no #${id}.`);
  return element;
}

export const cityOnScreen = (root: City): City => (root.active === 1 && root.realm ? root.realm : root);

/** All that its land depends on. */
export const placeOf = (city: City): CityPlace => ({
  world: city.world,
  sky: city.sky,
  district: districtOpen(city),
});

function makeView({ world, sky }: CityPlace, pictures: GroundPictures): CityView {
  try {
    const [fx, labels] = [layer('fx'), layer('labels')];
    return new CityView(layer('game') as HTMLCanvasElement, fx, labels, world, sky, pictures, true);
  } catch (error) {
    const able = document.createElement('canvas').getContext('webgl2');
    throw able ? error : new NoGraphics();
  }
}

/** A city's land and what always stands on it, on its way up. */
interface Raising {
  readonly view: CityView;
  readonly work: Generator<void>;
  /** Begins once the pictures of it are there that somebody else has painted. */
  readonly ground: Generator<void>;
}

function* groundOf(view: CityView): Generator<void> {
  yield* view.paintGround();
}

/** `own`: its lord comes back, so the pictures of its ground are kept. */
async function begin(place: CityPlace, own = true): Promise<Raising> {
  const { world = 0, sky = null, district = false } = place;
  const pictures = own ? recallGround(world, sky, district) : new GroundPictures();
  const realm = isRealm(place);
  // The isles before its gate are raised with their picture.
  await Promise.all([recallShapes(realm), realm && needGrown(), realm && pictures.ready]);
  const view = makeView(place, pictures);
  view.town.districtShown = district;
  void view.shown.then(() => setTimeout(() => void keepShapes().then(() => pictures.keep()), KEEP_AFTER_MS));
  return { view, work: view.raise(), ground: groundOf(view) };
}

// Ahead of its lord

let ahead: Promise<Raising> | null = null;
const isAhead = (): boolean => ahead !== null;

/** The founders and the programs of the graphics card, as far as there is time for them. */
function* prepareFounders(view: CityView): Generator<void> {
  for (const female of [false, true]) {
    for (const cls of ['warrior', 'ranger', 'mage']) {
      if (!isAhead()) return;
      heroGeometry(view, cls, female);
      heroWeapon(view, CLASS_BY_ID[cls]?.weapon ?? '');
      yield;
    }
  }
  for (const _ of view.q.ultra ? [] : orderCity(view)) {
    if (!isAhead()) return;
    yield;
  }
}

/** One that has failed half way is begun anew, unless its lord has it already. */
async function raise(land: Raising): Promise<void> {
  try {
    await inSlices(land.work);
  } catch (error) {
    if (isAhead()) drop(land);
    ahead = null;
    throw error;
  }
}

/** Every lord's first city stands on the same land: it rises while he types his name. */
export async function raiseFirst(): Promise<void> {
  ahead = begin({});
  const land = await ahead;
  const { view, ground } = land;
  let rest = (): void => {};
  const raised = new Promise<void>((done) => {
    rest = done;
  });
  paintDetailAfter(Promise.race([raised, view.shown]));
  await raise(land);
  await inSlices(prepareFounders(view));
  await view.pictures.ready;
  await inSlices(ground);
  if (isAhead()) await rehearse(view, isAhead);
  // There is time for the finest things too.
  if (isAhead()) rest();
}

/** For whoever comes through the portal: his land rises while the record of his city, which he has `asked` for, is on its way. */
export async function raiseBeyond({ site, ...place }: Crossing, asked: Promise<void>): Promise<void> {
  if (site) knowSite(site.x, site.y, site.traits);
  void loadGrown();
  ahead = asked.then(() => begin(place));
  await raise(await ahead);
}

/** Somebody has signed in whose city lies elsewhere. */
function drop({ view: { renderer, canvas }, work }: Raising): void {
  work.return(undefined);
  renderer.dispose();
  renderer.forceContextLoss();
  canvas.replaceWith(canvas.cloneNode());
  for (const id of ['fx', 'labels']) layer(id).replaceChildren();
}

const liesAt = ({ wd, site }: CityView, { world = 0, sky }: City): boolean =>
  wd.id === world && site?.x === sky?.x && site?.y === sky?.y;

/** The land of this city, raised as far as there was time for it. */
async function landOf(city: City, own: boolean): Promise<Raising> {
  // What failed ahead of time is tried again.
  const raised = await ahead?.catch(() => null);
  ahead = null;
  if (raised && liesAt(raised.view, city)) return raised;
  if (raised) drop(raised);
  return begin(placeOf(city), own);
}

/** What the view asks for after its first picture. */
export const loadRest = (): Promise<unknown> =>
  Promise.all([import('../art/models/objects/registry'), loadGrown(), loadBossModels(), loadEffectModule()]);

export async function openPicture(session: GameSession, target: WatchTarget | null): Promise<CityView> {
  const { root, watch } = session;
  if (watch !== null) session.pinCity(target?.w ?? (root.active === 1 ? 1 : 0));
  const city = cityOnScreen(root);
  const grown = isGrown(city);
  const [{ view, work, ground }] = await Promise.all([
    landOf(city, watch === null),
    // What it still lacks then comes into the picture later.
    grown && needGrown().catch(() => {}),
    quality().ultra && loadFinish(),
  ]);
  paintDetailAfter(view.shown);
  atOnce(work);
  view.listen();
  if (grown) hangGrown(view);
  // The first step orders the programs of the graphics card, which take it longer than the rest.
  view.update(city, 0, []);
  await view.pictures.ready;
  atOnce(ground);
  return view;
}
