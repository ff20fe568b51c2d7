import { t } from '../../core/i18n';
import { SIEGE_DT } from '../../core/tables/courtgrid';
import type { CourtEvent } from '../../core/types/siege';
import { newKk, queueOrders } from '../../game/court/siege/state';
import { siegeStep } from '../../game/court/siege/step';
import type { CourtBattle } from './battle';
import { landEverybody, openingOrders, planSetup } from './plan';

/** Runs the simulation in fixed steps, and writes down what it is told. */

const MOST_STEPS = 6;
/** Seconds that a slow frame may owe. */
const MOST_DEBT = 0.25;

function begin(battle: CourtBattle, orders: CourtEvent[]): void {
  battle.st = newKk(battle.su);
  battle.pending = orders;
  battle.pi = 0;
  battle.queue = [];
  battle.acc = 0;
  battle.sel = -1;
  battle.host.quiet(false);
  const { scene } = battle;
  scene?.eye.planView();
  scene?.eye.followFight();
  scene?.clearLabels();
  scene?.setAims(battle.st, []);
  scene?.showStrip(false);
  battle.enterPhase('fight');
  battle.sfx('horn');
}

/** The attack begins as it was planned. */
export function go(battle: CourtBattle): void {
  const chosen = battle.drops.size;
  const added = landEverybody(battle);
  if (chosen && added) battle.say(t('kk.v.fillRest', { n: added }));
  battle.su = planSetup(battle);
  battle.scene?.eye.skipFly();
  begin(
    battle,
    openingOrders(battle).map((order) => ({ ...order, t: 0 })),
  );
}

export function watch(battle: CourtBattle): void {
  begin(
    battle,
    [...(battle.cfg.replay ?? [])].sort((a, b) => a.t - b.t),
  );
}

/** Hands over all orders that are due; the recording keeps the step at which they came. */
function feed(battle: CourtBattle): void {
  const { st, pending, evs, live } = battle;
  const due: CourtEvent[] = [];
  for (let next = pending[battle.pi]; next && next.t <= st.tick; next = pending[battle.pi]) {
    battle.pi++;
    if (next.k !== 'drop' || !st.u[next.u]?.dep) due.push({ ...next, t: st.tick });
  }
  if (live) for (const order of battle.queue) due.push({ ...order, t: st.tick });
  battle.queue.length = 0;
  if (due.length === 0) return;
  evs.push(...due);
  battle.cfg.ordered?.(evs, battle.su);
  queueOrders(st, due);
}

/** One frame of the fight; true once it is decided. */
export function fightFrame(battle: CourtBattle, dt: number): boolean {
  const { st, speed, fxBuf } = battle;
  if (document.hidden) {
    battle.acc = 0;
    return false;
  }
  battle.acc = Math.min(MOST_DEBT * speed, battle.acc + dt * speed);
  for (let steps = MOST_STEPS * speed; steps > 0 && battle.acc >= SIEGE_DT && !st.end; steps--) {
    feed(battle);
    siegeStep(st);
    for (const fx of st.fx) fxBuf.push(fx);
    battle.acc -= SIEGE_DT;
  }
  battle.acc = Math.min(battle.acc, SIEGE_DT);
  return st.end !== '';
}
