import { HEX_W } from '../../core/map/terrain';

/** Hexes on screen. */

/** Width of a hex in CSS pixels. */
export const hexPx = (scale: number): number => HEX_W * scale;

const CORNERS = Array.from({ length: 6 }, (_, k) => {
  const angle = (k * Math.PI) / 3 - Math.PI / 2;
  return [Math.cos(angle), Math.sin(angle)] as const;
});

/** From the centre to a corner, in map units. */
export const HEX_RADIUS = HEX_W / Math.sqrt(3);

/** Adds a hex around a point to a path. */
export function hexPath(path: CanvasPath, x: number, y: number, scale: number, factor = 1): void {
  const radius = HEX_RADIUS * scale * factor;
  CORNERS.forEach(([cx, cy], k) => {
    if (k === 0) path.moveTo(x + radius * cx, y + radius * cy);
    else path.lineTo(x + radius * cx, y + radius * cy);
  });
  path.closePath();
}

/** The two ends of the side toward each neighbour, in the order of `HEX_DIRS`. */
export const SIDE_ENDS = [
  [1, 2],
  [0, 1],
  [5, 0],
  [4, 5],
  [3, 4],
  [2, 3],
].map(([a, b]) => [CORNERS[a as number], CORNERS[b as number]] as [(typeof CORNERS)[number], (typeof CORNERS)[number]]);
