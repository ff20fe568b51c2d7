/*
 * Shifts drawn figures off their simulated points, frame by frame. Fighters and engines each work
 * out a wished offset, which then eases into the view and gives its drawn position. Without
 * anything to strike the wish is zero, so the figure glides back to its own point. The siege's
 * state is only read here; what changes is the view.
 */
import { angleDiff, clamp } from '../../core/math';
import type { CourtBuilding, CourtState, CourtUnit } from '../../game/court/siege/types';
import type { EngineFigure, FighterFigure, UnitView } from './figure';
import type { CourtUnits } from './figures';

/** The siege knows only points: figures lean from theirs toward whom they strike, and engines roll up to the wall. */

const { min, max, hypot, atan2, abs } = Math;

/** From one of a row of angles to another, the shorter way. */
export const turnBy = (face: number, to: number, share: number): number =>
  face + angleDiff(face, to) * min(1, max(0, share));

/**
 * A point within the building's square is its own nearest point, so callers must expect a distance
 * of zero.
 */
const nearestOf = ({ x: bx, z: bz, s }: CourtBuilding, x: number, z: number): [x: number, z: number] => [
  clamp(x, bx, bx + s),
  clamp(z, bz, bz + s),
];

/** Seconds after a blow for which a fighter stays at it. */
const AT_IT = 1.4;
const BODY_GAP = 0.6;
const WALL_GAP = 0.3;
const LONGEST = 1.1;

/**
 * The share is capped at 1, so a long frame lands on the wished offset instead of shooting past
 * it.
 */
function lean(view: UnitView, x: number, z: number, k: number): void {
  view.ax += (x - view.ax) * min(1, k);
  view.az += (z - view.az) * min(1, k);
  view.rx = view.x + view.ax + view.sx;
  view.rz = view.z + view.az + view.sz;
}

export function engage(units: CourtUnits, state: CourtState, unit: CourtUnit, view: FighterFigure, dt: number): void {
  const at = view.isMelee && view.down <= 0 && unit.out === 0 && unit.top < 0 && units.time - view.hitT < AT_IT;
  // Eases in at a rate of 7 and out at 3, so a fighter closes in faster than he falls back.
  view.eng += ((at ? 1 : 0) - view.eng) * min(1, dt * (at ? 7 : 3));
  let dx = 0;
  let dz = 0;
  let way = 0;
  if (view.eng > 0.01) {
    const foe = units.get(unit.tu);
    const wall = [state.b[unit.wb], state.b[unit.tb]].find((b) => b && !b.dead);
    let gap = 0;
    if (foe) {
      [dx, dz, gap] = [foe.rx - view.x, foe.rz - view.z, BODY_GAP];
    } else if (wall) {
      const [x, z] = nearestOf(wall, view.x, view.z);
      [dx, dz, gap] = [x - view.x, z - view.z, WALL_GAP];
    }
    const far = hypot(dx, dz);
    if (far > 0.001) {
      // Divided by the distance, the length becomes a share of dx and dz. A foe 2 away gives (2 -
      // 0.6) * 0.5 = 0.7, a share of 0.35 at full engagement; half is enough, since a foe can lean
      // in too. A wall doesn't come closer, so there the whole gap counts.
      way = (min(LONGEST, max(0, far - gap) * (foe ? 0.5 : 1)) * view.eng) / far;
      if (view.eng > 0.3) view.face = turnBy(view.face, atan2(dx, dz), 12 * dt);
    }
  }
  lean(view, dx * way, dz * way, 8 * dt);
}

const RAM_AT_IT = 3;
const RAM = { gap: 1.05, most: 1.2 } as const;
/** From a siege tower to the middle of the wall that it stands at. */
const TOWER_GAP = 1.08;

export function engNear(units: CourtUnits, state: CourtState, unit: CourtUnit, view: EngineFigure, dt: number): void {
  const { eng } = unit.spec;
  let to: readonly [x: number, z: number] = [0, 0];
  if (view.down <= 0 && unit.out === 0) {
    if (eng === 'ram') to = ramWay(units, state.b[unit.tb], view);
    else if (eng === 'tower' && (unit.dkT >= 0 || unit.dkS >= 0)) to = towerWay(state, unit, view, dt);
  }
  lean(view, to[0], to[1], 3 * dt);
}

function ramWay(units: CourtUnits, b: CourtBuilding | undefined, view: EngineFigure): readonly [number, number] {
  // A ram that hasn't struck for 3 seconds rolls back to its point.
  if (!b || b.dead || units.time - view.hitT > RAM_AT_IT) return [0, 0];
  const [x, z] = nearestOf(b, view.x, view.z);
  const far = hypot(x - view.x, z - view.z);
  if (far < 0.001) return [0, 0];
  // Negative when the ram stands too close: at 0.5 from the wall it backs off by 0.55.
  const way = clamp(far - RAM.gap, -RAM.most, RAM.most) / far;
  return [(x - view.x) * way, (z - view.z) * way];
}

/** Up to the middle of the section, on the side from which the tower came. */
function towerWay(state: CourtState, unit: CourtUnit, view: EngineFigure, dt: number): readonly [number, number] {
  // The section in dkS comes first; without one, that of the targeted building counts.
  const section = state.sec[unit.dkS >= 0 ? unit.dkS : (state.b[unit.tb]?.sec ?? -1)];
  const piece = state.b[section?.bs[Math.floor(section.bs.length / 2)] ?? -1];
  if (!section || section.dead || !piece) return [0, 0];
  const dx = view.x - piece.cx;
  const dz = view.z - piece.cz;
  const single = section.bs.length === 1;
  // A section of one piece has no direction of its own, so the tower's larger distance decides: at
  // dx 0.4 and dz -2 the wall counts as running along x.
  const alongX = single ? abs(dz) >= abs(dx) : section.x1 > section.x0;
  // A tower exactly in line would get a sign of 0 and end up in the middle of the wall; the 1 puts
  // it on a side.
  const x = piece.cx + (alongX ? 0 : Math.sign(dx || 1) * TOWER_GAP);
  const z = piece.cz + (alongX ? Math.sign(dz || 1) * TOWER_GAP : 0);
  view.face = turnBy(view.face, atan2(piece.cx - x, piece.cz - z), 3 * dt);
  return [x - view.x, z - view.z];
}
