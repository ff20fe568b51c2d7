/*
 * Moves a siege on by one fixed step: due orders first, then defences and shells, then units, then
 * collapses, and last the verdict. Time is worked out from the tick count rather than added up, so
 * rounding errors don't gather. An order that ends the siege stops the step before anything else
 * acts.
 */
import { isScored, SIEGE_DT, SIEGE_HZ, SIEGE_TIME } from '../../../core/tables/courtgrid';
import { defenceStep } from './defence';
import { collapseBroken } from './fall';
import { applyOrder } from './orders';
import { landShells } from './towers';
import type { CourtEnd, CourtState } from './types';
import { unitStep } from './units';

/** Advances a siege. Server, replay and battle all go through here, and always in this order. */

const LAST_STEP = SIEGE_TIME * SIEGE_HZ;

function carryOutOrders(state: CourtState): void {
  while (state.evi < state.evq.length) {
    const event = state.evq[state.evi];
    // Orders run in the sequence they were queued: one for step 50 holds back one for step 40
    // behind it.
    if (!event || event.t > state.tick) return;
    state.evi++;
    if (!applyOrder(state, event)) state.bad++;
  }
}

function allDown({ b }: CourtState): boolean {
  for (const { k, dead } of b) if (!dead && isScored(k)) return false;
  return true;
}

function endOf(state: CourtState): CourtEnd {
  if (allDown(state)) return 'all';
  let landed = false;
  // A single landed attacker still in the field keeps the siege open until time is up.
  for (let i = 0; i < state.nAtt; i++) {
    const unit = state.u[i];
    if (unit?.dep && unit.out === 0) return state.tick >= LAST_STEP ? 'time' : '';
    landed ||= unit?.dep === true;
  }
  // A drop still to come also rules out 'out'.
  const more = state.evq.some(({ k }, i) => i >= state.evi && k === 'drop');
  if (landed && !more) return 'out';
  return state.tick >= LAST_STEP ? 'time' : '';
}

export function siegeStep(state: CourtState): void {
  state.fx = [];
  state.tick++;
  state.t = state.tick * SIEGE_DT;
  carryOutOrders(state);
  if (state.end) return;
  defenceStep(state);
  landShells(state);
  // Soldiers who come out meanwhile wait for the next step.
  for (let i = 0, n = state.u.length; i < n; i++) {
    const unit = state.u[i];
    if (unit) unitStep(state, unit);
  }
  collapseBroken(state);
  state.end = endOf(state);
}
