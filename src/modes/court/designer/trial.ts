/*
 * Runs practice sieges against the lord's own court. trialSetup gathers both sides or gives the
 * reason for refusing; startTrial then plans the attack and fights it frame by frame inside the
 * designer, while fullTrial hands the setup to a separate view. The running trial lives in
 * designer.trial, which also tells old frames to stop.
 */
import { t } from '../../../core/i18n';
import { SIEGE_DT } from '../../../core/tables/courtgrid';
import type { CourtSetup } from '../../../core/types/siege';
import { courtTerrain, teamEngines } from '../../../game/court/court';
import { attackerFighters, courtDefence, courtRef, courtTeam, makeCourtSetup } from '../../../game/court/courtarmy';
import { autoPlan } from '../../../game/court/courtgen';
import { newKk } from '../../../game/court/siege/state';
import { siegeStep } from '../../../game/court/siege/step';
import type { CourtState } from '../../../game/court/siege/types';
import type { CourtDesigner } from './designer';
import { collectTrialFx, newTrialFx, type TrialFx } from './drawsiege';

/** Attacks of the lord's own heroes on his own court: nobody is hurt, nothing is won. */

export interface Trial {
  readonly st: CourtState;
  readonly su: CourtSetup;
  readonly fx: TrialFx;
  speed: number;
  /** Seconds of the battle that are still to be fought. */
  owed: number;
  /** Time of the last frame. */
  last: number;
}

export const TRIAL_SPEEDS = [1, 2, 4, 8] as const;
const LONGEST_FRAME = 0.25;
const SEEDS = 2 ** 31;

/** The attack as it would be now, or why there can be none. */
function trialSetup({ plan, host }: CourtDesigner): CourtSetup | string {
  const { court } = plan;
  const city = plan.city();
  if (!city || !court) return t('kk.err.none');
  if (plan.draft) return t('kk.ui.saveFirst');
  const now = host.now();
  const defence = courtDefence(city, now);
  const squad = courtTeam(city, now);
  if (!defence) return t('kk.err.none');
  if (squad.length === 0) return t('kk.ui.noTeam');
  // A whole number from 0 to 2^31 - 1. The 3D view also uses it to tell one trial from the next.
  const seed = Math.floor(Math.random() * SEEDS);
  return makeCourtSetup(defence, attackerFighters(city, squad), seed, teamEngines(court, now), courtRef(city));
}

/** Lets a trial run for a frame of so many seconds. */
function runTrial({ d3 }: CourtDesigner, trial: Trial, dt: number): void {
  const { st, fx } = trial;
  // The frame is cut before the speed is applied: after a pause of 10 seconds at speed 8, just 2
  // seconds of battle are owed.
  trial.owed += Math.min(LONGEST_FRAME, dt) * trial.speed;
  // The battle moves in fixed steps of SIEGE_DT, and what is left over waits for the next frame.
  // Effects are passed on after each step, as one frame can hold several.
  while (trial.owed >= SIEGE_DT && !st.end) {
    trial.owed -= SIEGE_DT;
    siegeStep(st);
    if (d3) d3.effects(st.fx);
    else for (const shown of st.fx) collectTrialFx(st, shown, fx);
  }
}

function nextFrame(designer: CourtDesigner, trial: Trial): void {
  designer.raf = requestAnimationFrame((now) => {
    // Compared by object, so a frame left over from a replaced trial ends here and doesn't drive
    // the new one.
    if (designer.trial !== trial || !designer.isOpen) return;
    runTrial(designer, trial, (now - trial.last) / 1000);
    trial.last = now;
    designer.draw();
    if (trial.st.end) designer.render();
    else nextFrame(designer, trial);
  });
}

export function startTrial(designer: CourtDesigner): void {
  const setup = trialSetup(designer);
  if (typeof setup === 'string') {
    designer.say(setup, 'err');
    return;
  }
  // Comes after the check, so a refused start leaves a running trial alone.
  stopTrial(designer);
  const { grp, pri, evs } = autoPlan(setup, courtTerrain(setup.terr), designer.planMode);
  const su = { ...setup, grp, pri };
  const trial: Trial = { st: newKk(su, evs), su, fx: newTrialFx(), speed: 2, owed: 0, last: performance.now() };
  designer.trial = trial;
  designer.fitView();
  nextFrame(designer, trial);
}

export function stopTrial(designer: CourtDesigner): void {
  cancelAnimationFrame(designer.raf);
  designer.trial = null;
}

/** The whole siege, in 3D. */
export function fullTrial(designer: CourtDesigner): void {
  const setup = trialSetup(designer);
  if (typeof setup === 'string') {
    if (!designer.isOpen) designer.open();
    designer.say(setup, 'err');
    return;
  }
  // The setup is complete before the designer closes; where the host has no trial view, nothing
  // follows.
  designer.close();
  designer.host.views.trial?.(setup);
}
