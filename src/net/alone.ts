import { MINUTE_MS } from '../core/spans';
import { citiesOf } from '../core/state/city';
import type { City } from '../core/types/city';
import type { PlayerOrderName } from '../game/orders/commands';
import { CALM_MINUTES, FEW_MINUTES, goOnAs, type Shown } from '../game/step/alone';
import { power } from '../settings/power';
import { SideThread } from '../settings/sidethread';
import { save } from './save';
import type { GameSession } from './session';

/**
 * While a lord plays, a thread beside his page tries how each of his cities lives without him. The page gives it a copy, and has
 * it live on a minute at a time: nothing is tried for long that doesn't hold any more.
 */

/** A copy of both cities, of which the one at that place begins to live alone; without one the last goes on. */
export type AloneJob = { readonly root: City; readonly place: number } | null;

/** The first moments belong to the page, and who changes his prices often does so twice. */
const SOON_MS = 3000;
/**
 * How long the thread rests after each city: 30 seconds at `least`. A large city changes less meanwhile, so with 20 heroes it rests
 * as long as it has worked, with 100 five times as long. While the device saves power, it rests four times as long.
 */
const REST = { least: 30_000, heroes: 1 / 20, saving: 4 } as const;
/** A young city is tried again so soon that its thread is kept: another one would have to read the rules anew. */
const KEPT_MS = MINUTE_MS;

/** After these a city lives otherwise at once; houses and heroes are in the next trial anyway. */
const NEW_WAYS: readonly PlayerOrderName[] = ['price', 'tax', 'gates', 'unlock', 'found', 'newAge'];

const hire = (): SideThread<AloneJob, Shown> =>
  new SideThread(() => new Worker(new URL('./alone.worker.ts', import.meta.url), { type: 'module' }), 1, null, KEPT_MS);
let thread = hire();
/** After a fault another thread begins: it may only have been without a line when it asked for its files. */
const AGAIN_MS = 5 * MINUTE_MS;

function plan(session: GameSession, wait: number): void {
  clearTimeout(session.trial);
  session.trial = undefined;
  if (!session.watching && !thread.broken) session.trial = setTimeout(() => tryNext(session), wait);
}

/** Begins the trials anew: the page has another city now, or its city lives differently from now on. */
export function renewTrial(session: GameSession): void {
  session.turns = [];
  plan(session, SOON_MS);
}

/** When the lord comes back to the page: goes on with the trials if the page's sleep has ended them. */
export function goOnTrying(session: GameSession): void {
  if (!session.trial) plan(session, SOON_MS);
}

export function renewAfter(session: GameSession, order: PlayerOrderName): void {
  if (NEW_WAYS.includes(order)) renewTrial(session);
}

/** The New Realm comes first: it grows faster, and a trial of it is soon over. */
const nextOf = (cities: readonly City[], [home = 0, realm = 0]: readonly number[]): number =>
  cities.length > 1 && realm <= home ? 1 : 0;

async function tryNext(session: GameSession): Promise<void> {
  const { trial, turns, hiddenAt, live } = session;
  // A page that seeks its line out of sight stands still, too.
  if (session.halted || session.asleep || (hiddenAt && !live)) {
    session.trial = undefined;
    return;
  }
  // Time goes by and no frame has noticed: the page is still loading.
  if (!session.inStep && !session.lagSince && !hiddenAt) return plan(session, SOON_MS);
  const cities = citiesOf(session.root);
  const place = nextOf(cities, turns);
  const wait = (turns[place] ?? 0) - performance.now();
  if (wait > 0) return plan(session, wait);
  const began = performance.now();
  if (!(await tryCity(session, place))) {
    if (session.trial === trial) session.trial = undefined;
    if (!thread.broken) return;
    thread = hire();
    return plan(session, AGAIN_MS);
  }
  const now = performance.now();
  const work = (now - began) * REST.heroes * (cities[place]?.heroes.length ?? 0);
  const rest = Math.max(REST.least, work) * (power.saveMode ? REST.saving : 1);
  session.turns = cities.map((_, i) => (i === place ? now + rest : (turns[i] ?? 0)));
  plan(session, Math.max(0, Math.min(...session.turns) - now));
}

/** False when nothing more comes of it. */
async function tryCity(session: GameSession, place: number): Promise<boolean> {
  const { root, trial } = session;
  for (let job: AloneJob = { root, place }; ; job = null) {
    const shown = await thread.ask(job);
    const city = citiesOf(root)[place];
    if (!shown || !city || session.trial !== trial || session.halted || session.asleep) return false;
    goOnAs(city, shown);
    // A phone may stop the page at any moment now.
    if (session.hiddenAt && shown.minutes.length === FEW_MINUTES) save(session);
    if (shown.minutes.length === CALM_MINUTES) return true;
  }
}
