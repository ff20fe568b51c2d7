import { loadEffectModule } from '../art/combat/settings';
import { CityView } from '../city/city';
import { isGrown, loadGrown } from '../city/grown';
import { hangGrown, prepare } from '../city/hang';
import { heroGeometry, heroWeapon } from '../city/heroes/herogeo';
import { loadBossModels } from '../city/monsters/bossmodels';
import { loadFinish } from '../city/quality';
import { isRealm } from '../core/state/city';
import { CLASS_BY_ID } from '../core/tables/classes';
import type { City } from '../core/types/city';
import type { GameSession } from '../net/session';
import { quality } from '../settings/gfx';
import { atOnce, inSlices } from '../settings/slices';
import type { WatchTarget } from './restart';

/** The city in 3D, which begins to build itself up while the interface is still on its way. */

/** This device can't draw the city. */
export class NoGraphics extends Error {
  override name = 'NoGraphics';
}

export function layer(id: string): HTMLElement {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no #${id}.`);
  return element;
}

export const cityOnScreen = (root: City): City => (root.active === 1 && root.realm ? root.realm : root);

function makeView({ world, sky }: Pick<City, 'world' | 'sky'>, inPieces = false): CityView {
  try {
    return new CityView(layer('game') as HTMLCanvasElement, layer('fx'), layer('labels'), world ?? 0, sky, inPieces);
  } catch (error) {
    const able = document.createElement('canvas').getContext('webgl2');
    throw able ? error : new NoGraphics();
  }
}

// Ahead of its lord

interface Raising {
  readonly view: CityView;
  readonly work: Generator<void>;
}

let ahead: Raising | null = null;

/** The founders and the programs of the graphics card, as far as there is time for them. */
function* prepareFounders(view: CityView): Generator<void> {
  for (const female of [false, true]) {
    for (const cls of ['warrior', 'ranger', 'mage']) {
      if (!ahead) return;
      heroGeometry(view, cls, female);
      heroWeapon(view, CLASS_BY_ID[cls]?.weapon ?? '');
      yield;
    }
  }
  for (const part of view.q.ultra ? [] : [...view.scene.children]) {
    if (!ahead) return;
    void prepare(view, part);
    yield;
  }
}

/** Every lord's first city stands on the same land: it rises while he types his name. */
export async function raiseAhead(): Promise<void> {
  const view = makeView({}, true);
  ahead = { view, work: view.raise() };
  await inSlices(ahead.work);
  await inSlices(prepareFounders(view));
}

/** Somebody has signed in whose city lies elsewhere. */
function drop({ renderer, canvas }: CityView): void {
  renderer.dispose();
  renderer.forceContextLoss();
  canvas.replaceWith(canvas.cloneNode());
  for (const id of ['fx', 'labels']) layer(id).replaceChildren();
}

function takeView(city: City): CityView {
  const raised = ahead;
  ahead = null;
  if (raised && !isRealm(city)) {
    atOnce(raised.work);
    raised.view.listen();
    if (isGrown(city)) hangGrown(raised.view);
    return raised.view;
  }
  if (raised) drop(raised.view);
  return makeView(city);
}

/** What the view asks for after its first picture. */
export const loadRest = (): Promise<unknown> =>
  Promise.all([import('../art/models/objects/registry'), loadGrown(), loadBossModels(), loadEffectModule()]);

export async function openPicture(session: GameSession, target: WatchTarget | null): Promise<CityView> {
  const { root, watch } = session;
  if (watch !== null) session.pinCity(target?.w ?? (root.active === 1 ? 1 : 0));
  const city = cityOnScreen(root);
  await Promise.all([isGrown(city) && loadGrown(), quality().ultra && loadFinish()]);
  const view = takeView(city);
  // The first step orders the programs of the graphics card, which take it longer than the rest.
  view.update(city, 0, []);
  return view;
}
