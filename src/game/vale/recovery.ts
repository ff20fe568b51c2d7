import { REVIVE, STEP, TIME_EPS } from './numbers';
import { heroAt, isActive, pushEvent } from './state';
import { healUnit } from './status';
import type { HeroUnit, TitanState } from './types';

/** How heroes come back to their feet and to their strength. */

/** Share of full health that everybody gets when a fight is over, and once more when a titan has fallen. */
const AFTER_FIGHT = 0.2;
const AFTER_BOSS = 0.4;
/** Out of harm's way for this long, heroes catch their breath. */
const CALM = 5;
const REST = 0.04;

function standUp(run: TitanState, unit: HeroUnit, share: number): void {
  unit.hp = unit.maxHp * share;
  unit.hero.down = false;
  unit.hero.downT = 0;
  unit.hero.rev = 0;
  pushEvent(run, { k: 'revive', id: unit.id });
}

/** A friend who stands over him brings a fallen hero back; alone, what was won is lost again. */
export function tickDowned(run: TitanState, unit: HeroUnit): void {
  const { hero } = unit;
  let helped = false;
  for (let slot = 0; slot < 4 && !helped; slot++) {
    const friend = heroAt(run, slot);
    if (!friend || !isActive(friend) || friend.st.stun > 0) continue;
    const d = (friend.x - unit.x) * (friend.x - unit.x) + (friend.z - unit.z) * (friend.z - unit.z);
    helped = d <= REVIVE.r * REVIVE.r;
  }
  hero.rev = Math.max(0, hero.rev + (helped ? 1 : -1) * (STEP / REVIVE.t));
  if (hero.rev >= 1 - TIME_EPS) standUp(run, unit, REVIVE.hp);
}

/** What a hero wins back by himself. */
export function regenerate(run: TitanState, unit: HeroUnit): void {
  if (unit.hp >= unit.maxHp) return;
  const { spec, gm, calmT } = unit.hero;
  // Nobody rests in a keep's passage.
  const rest = !run.kr && !run.fight && calmT >= CALM ? REST : 0;
  unit.hp = Math.min(unit.maxHp, unit.hp + unit.maxHp * (spec.regen + gm.regen + rest) * STEP);
}

function recover(run: TitanState, share: number): void {
  for (let slot = 0; slot < 4; slot++) {
    const unit = heroAt(run, slot);
    if (!unit) continue;
    if (unit.hero.down) standUp(run, unit, share);
    else healUnit(run, undefined, unit, unit.maxHp * share);
  }
}

export const recoverAfterFight = (run: TitanState): void => recover(run, AFTER_FIGHT);
export const recoverAfterBoss = (run: TitanState): void => recover(run, AFTER_BOSS);
