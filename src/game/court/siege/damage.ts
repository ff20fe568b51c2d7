import { squareDist } from '../../../core/formulas/courtterrain';
import { COURT_TUNING, type CourtTowerKind, isTrap } from '../../../core/tables/courtgrid';
import type { CourtBuilding, CourtState, CourtUnit } from './types';

/** Blows, and what stands between them and whoever they hit. */

/** Stage of a section by the share of health that it has lost. */
const STAGES = [0.25, 0.5, 0.75] as const;

/** Times add up from steps, so a hair is granted. */
export const hasCome = ({ t }: CourtState, time: number): boolean => time <= t + 1e-9;

/** One of a list by its place. Reading place -1 itself would cost more than everything else that a unit does. */
export const placed = <T>(list: readonly T[], place: number): T | undefined => (place < 0 ? undefined : list[place]);

export const isActive = ({ dep, out, hp }: CourtUnit): boolean => dep && out === 0 && hp > 0;
export const isTarget = (unit: CourtUnit): boolean => isActive(unit) && unit.hid === 0;
export const isStanding = (b: CourtBuilding | undefined): b is CourtBuilding => b !== undefined && !b.dead;
/** Walls, gates and houses: what can be broken. */
export const isBreakable = (b: CourtBuilding | undefined): b is CourtBuilding =>
  isStanding(b) && b.mx > 0 && !isTrap(b.k);

export function fell(state: CourtState, unit: CourtUnit): void {
  unit.hp = 0;
  unit.out = 2;
  state.fx.push({ k: 'die', u: unit.i });
}

/** `by` is the unit that dealt it, -1 for towers and traps. */
export function hurt(state: CourtState, unit: CourtUnit, amount: number, by: number): void {
  if (!isActive(unit)) return;
  unit.hp -= unit.shield > state.t ? amount * unit.shieldF : amount;
  if (by >= 0) {
    unit.byT = state.t;
    unit.byU = by;
  }
  if (unit.hp <= 0) fell(state, unit);
}

/** A section breaks as one: all its pieces share its health. */
export function damageBuilding(state: CourtState, b: CourtBuilding, amount: number): void {
  if (!isBreakable(b)) return;
  const section = state.sec[b.sec];
  if (!section) {
    b.hp -= amount;
    return;
  }
  section.hp -= amount;
  for (const piece of section.bs) {
    const other = state.b[piece];
    if (other) other.hp = section.hp;
  }
  const lost = 1 - section.hp / section.mx;
  const stage = STAGES.filter((share) => lost >= share).length;
  if (stage <= section.st || section.hp <= 0) return;
  section.st = stage;
  state.ver++;
  state.fx.push({ k: 'sec', s: section.id, st: stage });
}

/** Breaks everything around a point; of a section only the piece that is hit hardest counts. */
export function damageAround(
  state: CourtState,
  x: number,
  z: number,
  r: number,
  amount: (b: CourtBuilding) => number,
): void {
  const sections = new Map<number, { b: CourtBuilding; most: number }>();
  for (const b of state.b) {
    if (!isBreakable(b) || squareDist(x, z, b.x, b.z, b.s) > r) continue;
    if (b.sec < 0) {
      damageBuilding(state, b, amount(b));
      continue;
    }
    const dealt = amount(b);
    if (dealt > (sections.get(b.sec)?.most ?? 0)) sections.set(b.sec, { b, most: dealt });
  }
  for (const { b, most } of sections.values()) damageBuilding(state, b, most);
}

// Factors

/** What the moment does to somebody's attack. */
export const rageFactor = ({ t }: CourtState, { rage, rageF }: CourtUnit): number => (rage > t ? rageF : 1);

/** A wall covers whoever stands on it from those below. */
export const unitFactor = (a: CourtUnit, b: CourtUnit): number => (b.top >= 0 && a.top < 0 ? COURT_TUNING.topCover : 1);

/** Whoever fights at arm's length. */
export const isClose = ({ spec }: CourtUnit): boolean => spec.range <= 2.5;

/** A bounty flag spurs the attackers on. */
const flagFactor = (flag: boolean): number => (flag ? 1 + COURT_TUNING.flag : 1);

export const breakFactor = (unit: CourtUnit, { flag }: CourtBuilding): number =>
  (isClose(unit) ? COURT_TUNING.breakClose : COURT_TUNING.breakFar) * (unit.side === 0 ? flagFactor(flag) : 1);

const ARROWS: readonly CourtTowerKind[] = ['watch', 'ballista'];

export function towerFactor({ spec }: CourtUnit, tower: CourtTowerKind): number {
  if (spec.eng !== 'ram') return 1;
  return tower === 'flame' ? COURT_TUNING.fireRam : ARROWS.includes(tower) ? COURT_TUNING.arrowRam : 1;
}

export const engineFactor = ({ sec, flag }: CourtBuilding): number =>
  (sec >= 0 ? COURT_TUNING.engineWall : COURT_TUNING.engineHouse) * flagFactor(flag);
