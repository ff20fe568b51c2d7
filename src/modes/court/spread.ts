import { COURT_SIDE } from '../../core/tables/courtgrid';
import type { CourtState } from '../../game/court/siege/types';
import type { UnitView } from './figure';

/**
 * The siege packs its points as closely as it likes: who marches together may stand on one spot. Their figures keep
 * apart, as far as there is room beside the point where each belongs.
 */

const { hypot, min, max, cos, sin, floor } = Math;
/** Between the middles of two heroes; engines need more. */
const ROOM = { hero: 1.05, engine: 2 } as const;
/** How far aside one stands at most, and how quickly he gets there and comes back. */
const FARTHEST = 1.35;
const [AWAY, HOME] = [7, 0.8];

const standing: UnitView[] = [];

/** Nobody is pushed into a wall or a house, nor up onto one. */
function solid({ occ, b }: CourtState, x: number, z: number): boolean {
  const over = b[occ[floor(z) * COURT_SIDE + floor(x)] ?? -1];
  return over !== undefined && !over.dead && over.mx > 1 && over.k !== 'moat';
}

function push(state: CourtState, view: UnitView, dx: number, dz: number): void {
  // Together with how far he leans toward a foe.
  const x = view.ax + view.sx + dx;
  const z = view.az + view.sz + dz;
  const k = min(1, FARTHEST / max(FARTHEST, hypot(x, z)));
  if (solid(state, view.x + x * k, view.z + z * k)) return;
  view.sx = x * k - view.ax;
  view.sz = z * k - view.az;
}

export function keepApart(state: CourtState, views: readonly (UnitView | undefined)[], dt: number): void {
  standing.length = 0;
  const back = max(0, 1 - HOME * dt);
  for (const view of views) {
    if (!view) continue;
    view.sx *= back;
    view.sz *= back;
    const unit = state.u[view.i];
    if (view.root.visible && view.down <= 0 && unit?.dep && unit.top < 0 && unit.hid !== 1) standing.push(view);
  }
  const share = min(0.5, AWAY * dt);
  for (let i = 0; i < standing.length; i++) {
    const a = standing[i] as UnitView;
    for (let j = i + 1; j < standing.length; j++) {
      const b = standing[j] as UnitView;
      const room = a.er || b.er ? (a.er && b.er ? ROOM.engine : (ROOM.hero + ROOM.engine) / 2) : ROOM.hero;
      let dx = b.rx - a.rx;
      let dz = b.rz - a.rz;
      if (dx > room || dx < -room || dz > room || dz < -room) continue;
      let far = hypot(dx, dz);
      if (far >= room) continue;
      const gap = (room - far) * share;
      if (far < 0.02) {
        // On one spot: each pair parts another way.
        const turn = 2.4 * (a.i + 3 * b.i);
        dx = cos(turn);
        dz = sin(turn);
        far = 1;
      }
      const way = gap / far;
      push(state, a, -dx * way, -dz * way);
      push(state, b, dx * way, dz * way);
    }
  }
}
