import { drawnSky, SKY_MAP, type SkyIsle } from '../../core/map/isles';
import { lordSeats } from '../../core/map/skysites';
import { clamp } from '../../core/math';
import type { MapArea } from './areas';

/** What the map of the Sky Isles shows besides the isles: where it stands, and how large it is on screen. */

export const VIEW_BOUNDS: MapArea = {
  x0: Math.min(...drawnSky().isles.map(({ x, rho }) => x - rho)),
  y0: Math.min(...drawnSky().isles.map(({ y, rho }) => y - rho)),
  x1: Math.max(...drawnSky().isles.map(({ x, rho }) => x + rho)),
  y1: Math.max(...drawnSky().isles.map(({ y, rho, hang, r }) => y + rho + hang * r * 0.5)),
};

/** Death broods on the isle farthest from the middle that no lord rules. */
export const BOSS_ISLE: SkyIsle = drawnSky()
  .isles.filter(({ id }) => lordSeats().every(({ isle }) => isle !== id))
  .reduce((far, isle) => (fromMiddle(isle) > fromMiddle(far) ? isle : far));
export const BOSS_SPOT = { x: BOSS_ISLE.x, y: BOSS_ISLE.y - 0.45 * BOSS_ISLE.r } as const;

function fromMiddle({ x, y }: SkyIsle): number {
  return Math.hypot(x - SKY_MAP / 2, y - SKY_MAP / 2);
}

// Radii in pixels
export const markRadius = (scale: number): number => clamp(5 + 9 * scale, 9, 15);
export const bossRadius = (scale: number): number => clamp(8 + 12 * scale, 14, 24);
