import { drawnSky, SKY_MAP, type SkyBody } from '../../core/map/isles';

/** What the pictures of the sky cover, in map units. */

export interface MapArea {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
}

const grown = ({ x0, y0, x1, y1 }: MapArea, by: number): MapArea => ({
  x0: x0 - by,
  y0: y0 - by,
  x1: x1 + by,
  y1: y1 + by,
});

function extentOf(bodies: readonly SkyBody[]): MapArea {
  const extent = { x0: SKY_MAP, y0: SKY_MAP, x1: 0, y1: 0 };
  for (const { x, y, r, rho, hang } of bodies) {
    extent.x0 = Math.min(extent.x0, x - rho);
    extent.y0 = Math.min(extent.y0, y - rho);
    extent.x1 = Math.max(extent.x1, x + rho);
    extent.y1 = Math.max(extent.y1, y + rho + hang * r * 0.6);
  }
  return extent;
}
/** The isles of the game with their rocks. */
const ISLE_EXTENT: MapArea = extentOf(drawnSky().bodies);

/** How far a point lies outside the isles of the game. */
export function extentDistance(x: number, y: number): number {
  const { x0, y0, x1, y1 } = ISLE_EXTENT;
  return Math.hypot(Math.max(0, x0 - x, x - x1), Math.max(0, y0 - y, y - y1));
}

function roundedOut({ x0, y0, x1, y1 }: MapArea): MapArea {
  return { x0: Math.floor(x0), y0: Math.floor(y0), x1: Math.ceil(x1), y1: Math.ceil(y1) };
}
/** What the picture of the isles covers. */
export const PAINT_AREA: MapArea = roundedOut(grown(ISLE_EXTENT, 530));
/** What the clouds behind it cover. */
export const FAR_AREA: MapArea = grown(PAINT_AREA, 2300);
