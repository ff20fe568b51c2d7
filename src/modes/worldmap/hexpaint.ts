import type { Rgb } from '../../core/color';
import { HEX_W, hexAt, hexCenter, hexClass, type TerrainClass } from '../../core/map/terrain';
import { clamp } from '../../core/math';
import { cellHash, pen, penScale } from '../mapkit/pen';

/** The hexes of the map, woven into its land: a tint for each kind of ground, and fine lines between them. */

const CLASS_COLOURS: Readonly<Record<TerrainClass, Rgb>> = {
  water: [0, 0, 0],
  desert: [214, 184, 120],
  steppe: [176, 166, 102],
  meadow: [146, 172, 92],
  grass: [112, 150, 78],
  forest: [62, 108, 60],
  hills: [138, 132, 92],
  mountain: [124, 112, 100],
  snow: [236, 238, 242],
};
const TINT = 0.45;
/** From the centre of a hex to its sides. */
const APOTHEM = HEX_W / 2;
/** Coarser pixels than this show no lines. */
const LINE_CELL = 0.65;

const brightness = (r: number, g: number, b: number): number => 0.3 * r + 0.59 * g + 0.11 * b;

/** The directions to the sides, each with the hexes on its two ends. */
const AXES = [0, Math.PI / 3, (2 * Math.PI) / 3].map((a) => [Math.cos(a), Math.sin(a)] as const);
const ACROSS = [
  [
    [1, 0],
    [-1, 0],
  ],
  [
    [0, 1],
    [0, -1],
  ],
  [
    [-1, 1],
    [1, -1],
  ],
] as const;

function paintLines(x: number, y: number, q: number, r: number, cls: TerrainClass, cell: number): void {
  const centre = hexCenter(q, r);
  let far = 0;
  let side: readonly [number, number] = [0, 0];
  for (let i = 0; i < AXES.length; i++) {
    const [ax, ay] = AXES[i] as readonly [number, number];
    const p = (x - centre.x) * ax + (y - centre.y) * ay;
    if (Math.abs(p) < Math.abs(far)) continue;
    far = p;
    side = (ACROSS[i] as (typeof ACROSS)[number])[p >= 0 ? 0 : 1];
  }
  const away = (APOTHEM - Math.abs(far)) / cell;
  if (away >= 3.2) return;
  const edge = hexClass(q + side[0], r + side[1]) !== cls;
  const weak = cell > 0.5 ? 0.6 : 1;
  if (away < (edge ? 1.3 : 0.8)) {
    penScale(1 - (edge ? 0.38 : 0.14) * weak);
    return;
  }
  if (away >= (edge ? 3.2 : 2)) return;
  const f = (edge ? 0.12 : 0.05) * weak;
  pen.r += (255 - pen.r) * f;
  pen.g += (250 - pen.g) * f;
  pen.b += (230 - pen.b) * 0.8 * f;
}

export function paintHexTint(x: number, y: number, cell: number): void {
  const { q, r } = hexAt(x, y);
  const cls = hexClass(q, r);
  if (cls === 'water') return;
  const [cr, cg, cb] = CLASS_COLOURS[cls];
  const k = cls === 'snow' ? TINT / 2 : TINT;
  // The ground keeps most of its own light.
  const ratio = brightness(pen.r, pen.g, pen.b) / brightness(cr, cg, cb);
  const f = clamp(1 + (ratio - 1) * 0.8, 0.55, 1.35) * (0.95 + 0.1 * cellHash(q, r, 21));
  pen.r += (cr * f - pen.r) * k;
  pen.g += (cg * f - pen.g) * k;
  pen.b += (cb * f - pen.b) * k;
  if (cell <= LINE_CELL) paintLines(x, y, q, r, cls, cell);
}
