import { loadEffectModule } from '../art/combat/settings';
import { isGrown, loadBuildings } from '../city/buildings/models';
import { CityView } from '../city/city';
import { loadBossModels } from '../city/monsters/bossmodels';
import type { City } from '../core/types/city';
import type { GameSession } from '../net/session';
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

function makeView({ world, sky }: City): CityView {
  try {
    return new CityView(layer('game') as HTMLCanvasElement, layer('fx'), layer('labels'), world ?? 0, sky);
  } catch (error) {
    const able = document.createElement('canvas').getContext('webgl2');
    throw able ? error : new NoGraphics();
  }
}

/** What the view asks for after its first picture. */
export const loadRest = (): Promise<unknown> =>
  Promise.all([import('../art/models/objects/registry'), loadBuildings(), loadBossModels(), loadEffectModule()]);

export async function openPicture(session: GameSession, target: WatchTarget | null): Promise<CityView> {
  const { root, watch } = session;
  if (watch !== null) session.pinCity(target?.w ?? (root.active === 1 ? 1 : 0));
  const city = cityOnScreen(root);
  if (isGrown(city)) await loadBuildings();
  const view = makeView(city);
  // The first step orders the programs of the graphics card, which take it longer than the rest.
  view.update(city, 0, []);
  return view;
}
