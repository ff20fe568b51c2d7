/*
 * Carries out the lord's orders for the Cube Realm. An order is checked first and written last, so
 * a refusal comes back as a translated text before anything is changed here, and undefined means
 * that it has taken effect. Upgrades and the bridge are paid from the pool and need a running
 * event. Looks and cosmetics are paid in medals, `nis`, and can be bought between events too.
 */
import { grantCosmetic, ownsCosmetic } from '../../core/formulas/cosmrules';
import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { line, pushLog } from '../../core/state/log';
import { COSMETIC_BY_ID } from '../../core/tables/cosmetics';
import type { City } from '../../core/types/city';
import type { CubeState } from '../../core/types/cube';
import type { Refusal } from '../orders/order';
import { pushEvent } from '../step/events';
import { cubeGoalAsked, cubeGoalsOffered } from './cycle';
import {
  CLOUD_FLOOR,
  CUBE_BRIDGE_PRICE,
  CUBE_DAYS,
  CUBE_DEFENCES,
  CUBE_JOBS,
  CUBE_LOOKS,
  CUBE_MEDAL_SHOP,
  CUBE_MIN_TEAM,
  CUBE_PICKS,
  CUBE_SCHEMA_PRICE,
  CUBE_SMITH_PRICE,
  CUBE_WARD_PRICE,
  type CubeLook,
  caravanHere,
  cubeDefenceCalled,
  cubeGoalDay,
  cubeQuotaMax,
  cubeSchemaLevel,
  cubeState,
} from './record';

/** What the lord can do for the Cube Realm: limits, incentives, and what the city's pool and medals buy. */

const bad = () => t('net.cmd.bad');

/** The record while an event runs. */
const runningCube = (city: City): CubeState | undefined => (city.kup?.run ? city.kup : undefined);

/** Why the pool can't pay for the next step; a step without a price doesn't exist. */
function poolRefusal({ pool }: CubeState, price: number | undefined): Refusal {
  // The callers look the price up by level, so a level past the end of its table arrives here as
  // undefined and reads as "at its highest".
  if (price === undefined) return t('kups.err.max');
  return pool < price ? t('kups.err.pool', { n: price }) : undefined;
}

export function setCubeQuota(city: City, n: number): Refusal {
  // -1 and 0 pass on to the upper limit; the next line refuses 1 up to CUBE_MIN_TEAM - 1, too few
  // for a team.
  if (!Number.isInteger(n) || n < -1) return bad();
  if (n > 0 && n < CUBE_MIN_TEAM) return t('kups.err.quotaMin', { n: CUBE_MIN_TEAM });
  const most = cubeQuotaMax(city);
  if (n > most) return t('kups.err.quotaMax', { n: most });
  cubeState(city).q = n;
}

export function setCubeFocus(city: City, job: number): Refusal {
  // -1 means no focus, the value that closeCubeRun puts back when an event ends.
  if (job !== -1 && !CUBE_JOBS[job]) return bad();
  cubeState(city).foc = job;
}

export function raiseCubeSmith(city: City): Refusal {
  const kup = runningCube(city);
  if (!kup) return t('kups.err.closed');
  const tier = kup.wt + 1;
  // This table is read at the tier to be reached: going from 0 to 1 costs entry 1. The ward and
  // the schemas read theirs at the level already held.
  const price = CUBE_SMITH_PRICE[tier];
  const refusal = poolRefusal(kup, price);
  // poolRefusal has already turned down a missing price; the second test narrows the type for the
  // subtraction below.
  if (refusal || price === undefined) return refusal;
  kup.pool -= price;
  kup.wt = tier;
  pushLog(city, line('kups.log.smith', { tier: said(`kups.wpn.${CUBE_PICKS[tier]}`) }), 'info');
}

export function raiseCubeWard(city: City): Refusal {
  const kup = runningCube(city);
  if (!kup) return t('kups.err.closed');
  const price = CUBE_WARD_PRICE[kup.ward];
  const refusal = poolRefusal(kup, price);
  if (refusal || price === undefined) return refusal;
  kup.pool -= price;
  kup.ward++;
}

export function raiseCubeSchema(city: City, kind: number): Refusal {
  if (!CUBE_DEFENCES[kind]) return bad();
  const kup = runningCube(city);
  if (!kup) return t('kups.err.closed');
  // Spelled out for every defence, since `kup.sc` is left out of the record while no schema has a
  // level. With [0, 2, 0] and kind 1 the price is entry 2, and [0, 3, 0] is stored.
  const levels = CUBE_DEFENCES.map((_, each) => cubeSchemaLevel(kup.sc, each));
  const price = CUBE_SCHEMA_PRICE[levels[kind] ?? 0];
  const refusal = poolRefusal(kup, price);
  if (refusal || price === undefined) return refusal;
  const n = (levels[kind] ?? 0) + 1;
  levels[kind] = n;
  kup.pool -= price;
  kup.sc = levels;
  pushLog(city, line('kups.log.schema', { p: cubeDefenceCalled(kind), n }), 'info');
  pushEvent({ t: 'kup', k: 'schema', i: kind, n });
}

export function openCubeBridge(city: City): Refusal {
  const kup = runningCube(city);
  if (!kup) return t('kups.err.closed');
  // A bridge that is already open has no next step, so it is passed without a price and refused
  // like a top level.
  const refusal = poolRefusal(kup, kup.bs ? undefined : CUBE_BRIDGE_PRICE);
  if (refusal) return refusal;
  kup.pool -= CUBE_BRIDGE_PRICE;
  kup.bs = 1;
  pushLog(city, line('kups.log.bridgeOpen', { fl: CLOUD_FLOOR }), 'info');
}

/** Picks a goal for the next day, or drops the pick. */
export function pickCubeGoal(city: City, goal: number): Refusal {
  if (!Number.isInteger(goal)) return bad();
  const kup = runningCube(city);
  if (!kup?.run) return t('kups.err.closed');
  // Comes before the check of the day, so a pick can still be dropped when no further goal can be
  // chosen.
  if (goal === -1) {
    delete kup.gq;
    delete kup.gn;
    return undefined;
  }
  const day = cubeGoalDay(kup.run);
  if (day >= CUBE_DAYS) return t('kups.err.goalEnd');
  if (!cubeGoalsOffered(kup.run, day).includes(goal)) return t('kups.err.goal');
  kup.gq = goal;
  // The amount asked is worked out now and kept beside the pick, and both fields are dropped
  // together.
  kup.gn = cubeGoalAsked(kup.run, goal, day);
}

// Looks

function buyLook(city: City, { id, k, kv, cost }: CubeLook): Refusal {
  const { kup } = city;
  if (kup?.own?.includes(id)) return t('kups.err.owned');
  if (kv && !caravanHere(city)) return t('kups.err.caravan');
  if (!kup || kup.nis < cost) return t('kups.err.nis', { n: cost });
  kup.nis -= cost;
  kup.own = [...(kup.own ?? []), id];
  // `k` names the slot of the record that the look belongs to, so a new purchase is worn at once
  // in place of the former look.
  kup[k] = id;
  pushLog(city, line('kups.log.look', { name: said(`kup.look.${id}`) }), 'good');
}

/** Medals buy looks for the Cube Realm, and cosmetics for the city. */
export function buyCubeItem(root: City, city: City, id: string): Refusal {
  const look = CUBE_LOOKS.find((one) => one.id === id);
  if (look) return buyLook(city, look);
  const item = CUBE_MEDAL_SHOP.find((one) => one.id === id);
  if (!item || !COSMETIC_BY_ID[id]) return bad();
  // Ownership is asked of and granted to `root`, while the medals come out of `city`; swapping the
  // two would charge or reward the wrong record.
  if (ownsCosmetic(root, id)) return t('kups.err.owned');
  const { kup } = city;
  if (!kup || kup.nis < item.cost) return t('kups.err.nis', { n: item.cost });
  kup.nis -= item.cost;
  grantCosmetic(root, id);
}

export function wearCubeLook(city: City, id: string): Refusal {
  const look = CUBE_LOOKS.find((one) => one.id === id);
  // Cosmetics from the medal shop aren't in CUBE_LOOKS and so can't be worn here, nor can a look
  // that hasn't been bought.
  if (!look || !city.kup?.own?.includes(id)) return bad();
  city.kup[look.k] = id;
}
