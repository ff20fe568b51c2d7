/*
 * Advances a run by one fixed step, as a chain of passes over the shared `TitanState`. Orders and
 * timers come first, then encounters, heroes and foes set their intents, `moveUnits` carries them
 * out, and what flies or lies on the ground is worked through afterwards. The end is judged last,
 * on the outcome of the whole step. Events gather in `run.ev`, which holds those of one step only,
 * so a caller must read it before the next call.
 */
import { tickHazards, tickShots, tickTelegraphs } from './blasts';
import { bossThink } from './bosses';
import { controlHeroes, takeControl } from './control';
import { dealDamage } from './damage';
import { checkWipe, updateEncounters } from './encounters';
import { guardThink } from './guards';
import { levelOf } from './layout';
import { tickChests, tickDrops } from './loot';
import { mobThink } from './mobs';
import { moveUnits } from './move';
import { ROLE_PULSE, STEP, TIME_EPS } from './numbers';
import { rolePulse } from './skills';
import { heroAt, isActive, isFoe, isHero, pushEvent, unitById } from './state';
import type { HeroUnit, TitanState, TitanStepInput, Unit } from './types';

/** One thirtieth of a second in the Vale. The order of what happens in it decides how runs go: recordings rely on it. */

const DOT_STEPS = 15;
const FIRE_REACH = 6;
/** The dead stay for as long as anybody looks at how they fell. */
const DEAD_STAY = 8;

/**
 * A finished run still gets an empty event list, so its last events aren't told twice.
 */
export function runStep(run: TitanState, input: TitanStepInput): void {
  run.ev = [];
  if (run.done !== 0) return;
  run.tick++;
  // Derived from the tick rather than summed up, so rounding errors don't pile up over a long run.
  run.time = run.tick * STEP;
  takeOrders(run, input);
  stepTimers(run);
  updateEncounters(run);
  controlHeroes(run, input);
  think(run);
  moveUnits(run);
  buryDead(run);
  tickShots(run);
  tickTelegraphs(run);
  tickHazards(run);
  tickChests(run, STEP);
  tickDrops(run, STEP);
  lightFires(run);
  run.fight = run.encs.some(({ st }) => st === 2);
  checkWipe(run);
  checkEnd(run);
}

/** The lord has had enough. Once the last foe is beaten he has won, and leaves in a moment anyway. */
export function quitRun(run: TitanState): void {
  // While `endT` counts down the victory stands, and quitting changes nothing.
  if (run.done === 0 && run.endT === 0) run.done = 2;
}

/**
 * Negative `ctl` or `cmd` means no order. Control passes first, so that a hold order given in the
 * same step marks the place of the hero led from now on. Holding may be ordered again to move the
 * post; repeating another command does nothing.
 */
function takeOrders(run: TitanState, { ctl, cmd }: TitanStepInput): void {
  if (ctl >= 0 && ctl !== run.ctl && isActive(run.units[ctl])) takeControl(run, ctl);
  if (cmd < 0 || (cmd === run.cmd && cmd !== 1)) return;
  const leader = run.units[run.ctl];
  run.cmd = cmd;
  if (cmd === 1 && leader) {
    run.cmdX = leader.x;
    run.cmdZ = leader.z;
  }
  pushEvent(run, { k: 'cmd', cmd });
}

/**
 * Snaps the last step to exactly 0, whatever rounding has left, because `statusTimers` compares
 * with 0.
 */
const less = (seconds: number): number => (seconds > STEP + TIME_EPS ? seconds - STEP : 0);

function stepTimers(run: TitanState): void {
  const burns = run.tick % DOT_STEPS === 0;
  run.potCd = less(run.potCd);
  // Whoever a burn brings into the field waits for the next step.
  const count = run.units.length;
  // A hero who is down only counts `downT`; his cooldowns and effects stand still until he is up.
  for (let i = 0; i < count; i++) {
    const unit = run.units[i];
    if (!unit?.alive) continue;
    if (isHero(unit)) {
      if (unit.hero.down) {
        unit.hero.downT += STEP;
        continue;
      }
      heroTimers(unit);
    }
    statusTimers(unit);
    if (unit.st.dotT > 0) burn(run, unit, burns);
    if (unit.atkT > 0) unit.atkT -= STEP;
    if (unit.foe && unit.foe.aggro !== 0) unit.foe.fightT += STEP;
  }
}

function heroTimers({ hero }: HeroUnit): void {
  const { skT } = hero;
  skT[0] = less(skT[0]);
  skT[1] = less(skT[1]);
  skT[2] = less(skT[2]);
  skT[3] = less(skT[3]);
  hero.dodgeCd = less(hero.dodgeCd);
  hero.rollT = less(hero.rollT);
  hero.icd = less(hero.icd);
  hero.calmT += STEP;
  // Not stopped at 0: `think` adds the pulse interval on top, so the overshoot shortens the next
  // wait and the rhythm holds.
  hero.auraT -= STEP;
}

function statusTimers({ st }: Unit): void {
  st.stun = less(st.stun);
  st.slowT = less(st.slowT);
  st.guardT = less(st.guardT);
  st.rageT = less(st.rageT);
  st.hasteT = less(st.hasteT);
  st.tauntT = less(st.tauntT);
  st.iframe = less(st.iframe);
  // A strength must fall back with its time, or it would keep out weaker effects: after a slow of
  // 0.5 has run out, one of 0.2 has to take hold again. For the guard the neutral value is 1, as
  // all damage gets through.
  if (st.slowT === 0) st.slowF = 0;
  if (st.guardT === 0) st.guardF = 1;
  if (st.rageT === 0) st.rageF = 0;
  if (st.hasteT === 0) st.hasteF = 0;
  if (st.tauntT === 0) st.tauntBy = -1;
}

/**
 * Beats fall on ticks 15, 30, 45 for the whole run, half a second apart, so 12 a second deals 6 a
 * beat. The source is looked up anew since it may have been buried meanwhile; the damage then has
 * no source.
 */
function burn(run: TitanState, unit: Unit, beat: boolean): void {
  if (beat) dealDamage(run, unitById(run, unit.st.dotSrc), unit, unit.st.dotDps * 0.5, 'dot');
  const { st } = unit;
  st.dotT = less(st.dotT);
  if (st.dotT > 0) return;
  st.dotDps = 0;
  st.dotSrc = -1;
}

function think(run: TitanState): void {
  // Those who are called up in this step begin to think in the next.
  const count = run.units.length;
  for (let i = 0; i < count; i++) {
    const unit = run.units[i];
    if (!unit?.alive || !isFoe(unit)) continue;
    if (unit.foe.g >= 0) guardThink(run, unit);
    else if (unit.kind === 'boss') bossThink(run, unit);
    else mobThink(run, unit);
  }
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!hero || !isActive(hero) || hero.hero.auraT > TIME_EPS) continue;
    hero.hero.auraT += ROLE_PULSE.t;
    if (hero.hero.spec.role) rolePulse(run, hero);
  }
}

/**
 * The list is rebuilt only when somebody's time is up. Fallen heroes stay `alive`, which keeps the
 * first four places equal to the slots that `heroAt` reads.
 */
function buryDead(run: TitanState): void {
  let gone = false;
  for (const unit of run.units) {
    if (unit.alive) continue;
    unit.deadT += STEP;
    gone ||= unit.deadT > DEAD_STAY;
  }
  if (gone) run.units = run.units.filter((unit) => unit.alive || unit.deadT <= DEAD_STAY);
}

/**
 * Searches from the farthest fire back to the one after `cp`, so progress never goes backwards and
 * skipped fires stay behind. A fire in an arena counts only once that arena has a clearing time.
 */
function lightFires(run: TitanState): void {
  const fires = levelOf(run).cps;
  for (let i = fires.length - 1; i > run.cp; i--) {
    const fire = fires[i];
    if (!fire || (fire.arena >= 0 && (run.stats.bossT[fire.arena] ?? -1) < 0)) continue;
    for (let slot = 0; slot < 4; slot++) {
      const hero = run.units[slot];
      if (!isActive(hero)) continue;
      const d = (hero.x - fire.x) * (hero.x - fire.x) + (hero.z - fire.z) * (hero.z - fire.z);
      if (d > FIRE_REACH * FIRE_REACH) continue;
      run.cp = i;
      pushEvent(run, { k: 'cp' });
      return;
    }
  }
}

/**
 * The time limit isn't looked at while `endT` runs, so a victory just before it can't turn into a
 * defeat.
 */
function checkEnd(run: TitanState): void {
  if (run.done !== 0) return;
  if (run.endT > 0) {
    run.endT = less(run.endT);
    if (run.endT > 0) return;
    run.done = 1;
    pushEvent(run, { k: 'win' });
  } else if (run.kr && run.time >= run.kr.t - TIME_EPS) {
    run.done = 3;
    pushEvent(run, { k: 'lose', why: 'time' });
  }
}
