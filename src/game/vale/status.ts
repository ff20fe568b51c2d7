import { isHero, pushEvent } from './state';
import type { BuffKind, TitanState, Unit } from './types';

/**
 * What lasts on a unit. Of two effects of a kind the stronger holds; an equal one renews the time. Only what begins is
 * told, so that a field that slows at every step doesn't flood the news.
 */

function tell(run: TitanState, unit: Unit, what: BuffKind, running: number): void {
  if (running <= 0) pushEvent(run, { k: 'buff', dst: unit.id, what });
}

export function applyStun(run: TitanState, unit: Unit, seconds: number): void {
  if (seconds <= 0) return;
  tell(run, unit, 'stun', unit.st.stun);
  unit.st.stun = Math.max(unit.st.stun, seconds);
}

export function applySlow(run: TitanState, unit: Unit, fraction: number, seconds: number): void {
  const { st } = unit;
  if (seconds <= 0 || fraction < st.slowF) return;
  tell(run, unit, 'slow', st.slowT);
  st.slowT = fraction > st.slowF ? seconds : Math.max(st.slowT, seconds);
  st.slowF = fraction;
}

/** `factor` is the share of damage that still gets through. */
export function applyGuard(run: TitanState, unit: Unit, factor: number, seconds: number): void {
  const { st } = unit;
  if (seconds <= 0 || factor > st.guardF) return;
  tell(run, unit, 'guard', st.guardT);
  st.guardT = factor < st.guardF ? seconds : Math.max(st.guardT, seconds);
  st.guardF = factor;
}

export function applyRage(run: TitanState, unit: Unit, bonus: number, seconds: number): void {
  const { st } = unit;
  if (seconds <= 0 || bonus < st.rageF) return;
  tell(run, unit, 'rage', st.rageT);
  st.rageT = bonus > st.rageF ? seconds : Math.max(st.rageT, seconds);
  st.rageF = bonus;
}

/** The last one who taunts is the one attacked. */
export function applyTaunt(run: TitanState, unit: Unit, by: number, seconds: number): void {
  if (seconds <= 0) return;
  tell(run, unit, 'taunt', unit.st.tauntT);
  unit.st.tauntT = seconds;
  unit.st.tauntBy = by;
}

/** Burns don't add up; the stronger one goes on. */
export function applyDot(unit: Unit, dps: number, seconds: number, src: number): void {
  const { st } = unit;
  if (seconds <= 0 || (st.dotT > 0 && dps < st.dotDps)) return;
  st.dotT = seconds;
  st.dotDps = dps;
  st.dotSrc = src;
}

/** Bosses stand firm. */
export function knockBack(unit: Unit, fromX: number, fromZ: number, strength: number): void {
  if (unit.kind === 'boss') return;
  const dx = unit.x - fromX;
  const dz = unit.z - fromZ;
  const d = Math.sqrt(dx * dx + dz * dz);
  unit.kx += d > 1e-6 ? (dx / d) * strength : strength;
  unit.kz += d > 1e-6 ? (dz / d) * strength : 0;
}

/** Heals up to full health; gives what was really healed, and credits it to the healer. */
export function healUnit(run: TitanState, src: Unit | undefined, unit: Unit, amount: number): number {
  const healed = Math.min(amount, unit.maxHp - unit.hp);
  if (healed <= 0) return 0;
  unit.hp += healed;
  if (src && isHero(src)) run.stats.heal[src.hero.slot] = (run.stats.heal[src.hero.slot] ?? 0) + healed;
  pushEvent(run, { k: 'heal', dst: unit.id, amt: healed });
  return healed;
}
