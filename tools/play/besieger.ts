import { dist2 } from '../../src/core/math';
import { SIEGE_HZ, SIEGE_TIME } from '../../src/core/tables/courtgrid';
import type { CourtEvent, CourtSetup } from '../../src/core/types/siege';
import { courtTerrain } from '../../src/game/court/court';
import { autoPlan, type CourtPlanMode } from '../../src/game/court/courtgen';
import { newKk, queueOrders } from '../../src/game/court/siege/state';
import { siegeStep } from '../../src/game/court/siege/step';
import type { CourtState, CourtUnit } from '../../src/game/court/siege/types';

/** Lords who besiege courts by themselves. A plain one lands his squad and watches; a keen one gives orders, too. */

export type Lord = 'plain' | 'keen';

/** Seconds before the end in which nothing is worth saving any more. */
const FINALE = 25;

/** Whoever has used his big skill turns back when he is badly hurt: it is best spent just before. */
function worthIt({ u, t }: CourtState, unit: CourtUnit): boolean {
  const { role } = unit.spec;
  const last = unit.hp < 0.3 * unit.mx || t > SIEGE_TIME - FINALE;
  if (role === 'heal' || role === 'ward') {
    const near = u.filter((one) => one.side === 0 && one.dep && !one.out && dist2(unit.x, unit.z, one.x, one.z) <= 36);
    return last || near.filter(({ hp, mx }) => hp < 0.5 * mx).length > 1;
  }
  return last || (role === 'buff' && t - unit.depT > 8);
}

function flags(state: CourtState): CourtEvent[] {
  return state.tick === 0 && state.stone >= 0 ? [{ t: 0, k: 'flag', b: state.stone }] : [];
}

function ordersOf(state: CourtState): CourtEvent[] {
  const t = state.tick;
  const skills = state.u
    .slice(0, state.nHero)
    .filter((unit) => unit.dep && !unit.out && !unit.ult && !unit.wantUlt && worthIt(state, unit))
    .map(({ i }): CourtEvent => ({ t, k: 'ult', u: i }));
  return [...flags(state), ...skills];
}

/** Fights a whole siege; `su` is given the lord's own groups and aims, and `watch` sees the state after each step. */
export function besiege(
  su: CourtSetup,
  lord: Lord,
  mode: CourtPlanMode,
  watch?: (state: CourtState) => void,
): CourtState {
  const { grp, pri, evs } = autoPlan(su, courtTerrain(su.terr), mode);
  const state = newKk({ ...su, grp, pri }, evs);
  while (!state.end) {
    if (lord === 'keen' && state.tick % (SIEGE_HZ / 2) === 0) queueOrders(state, ordersOf(state));
    siegeStep(state);
    watch?.(state);
  }
  return state;
}
