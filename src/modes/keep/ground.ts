/*
 * Paints the whole ground of an isle onto one canvas, seen from above, in short steps between
 * which the caller gets control back. The picture's box comes from the isle's rim, and one
 * transform set at the start lets the painters draw in map units instead of pixels. The layers
 * follow in a fixed order, meadow, ground pieces, worn lawn and shadows, and each covers what lies
 * below it. The painters share one pen, so clips, dashes and moved frames have to be undone before
 * the next piece. The scatter is drawn from hash01 of loop counters and not from a random source.
 */
import { canvasPen } from '../../art/drawing/paint';
import type { Rgb } from '../../core/color';
import { isleRadius } from '../../core/map/isles';
import { TAU } from '../../core/math';
import {
  FIELD_COLORS,
  KEEP_WORLD_THEMES,
  type KeepTheme,
  STALL_COLORS,
  WOOD_COLOR,
} from '../../core/tables/keepcolors';
import { ringPolygon } from '../skymap/townshape';
import type {
  TownBridge,
  TownDisc,
  TownField,
  TownGarden,
  TownItem,
  TownPaving,
  TownRoad,
  TownWater,
} from '../skymap/towntypes';
import { hash01 } from './meshbuilder';
import type { KeepSpace } from './space';
import { courtSpots, givesWay } from './spots';

/** The ground of a keep's isle, painted once: meadows, streets, fields, water, and soft shadows below the town. */

/** Pixels for a metre, and for the longer side. */
const FINE = { scale: 4.2, side: 2048 } as const;
/**
 * Both sets bound the picture twice: scale caps the pixels for a map unit, side caps the longer
 * edge in pixels. The smaller result wins in paintGround.
 */
const COARSE = { scale: 2.6, side: 1400 } as const;
const FLOWERS: readonly Rgb[] = [
  [250, 246, 230],
  [246, 214, 96],
  [232, 136, 170],
  [176, 150, 230],
];
/** So many are painted at a stretch. */
const TUFTS = 200;
/**
 * Side of a paving slab. The slabs in paving are 2.96 wide and set in by 0.12, which leaves 0.12
 * free on either side, so those numbers have to change together with this one.
 */
const PAVER = 3.2;
/** So far around a fight for the court no flowers are painted. */
const TRODDEN = 34;

/** What the ground is painted with: the pen works in units of the Sky Isles map. */
interface Brush {
  /**
   * Its transform is already set to map units, and a painter has to leave it as it was found.
   */
  readonly g: CanvasRenderingContext2D;
  readonly T: KeepTheme;
  /**
   * K.x and K.y are the isle's middle on the map. Spots and rings are given relative to that
   * middle, so the painters add both before they draw.
   */
  readonly space: KeepSpace;
}
/**
 * Bounds relative to the isle's middle, not map coordinates; paintGround adds K.x and K.y where it
 * needs the latter.
 */
export interface GroundBox {
  readonly minX: number;
  readonly minZ: number;
  readonly maxX: number;
  readonly maxZ: number;
}

/**
 * A factor k above 1 brightens and below 1 darkens. Channels are rounded down and capped at 255:
 * 246 gives 211 with 0.86, and 258.3 becomes 255 with 1.05. There is no lower cap, so k must not
 * be negative.
 */
function tone([r, g, b]: Rgb, k = 1, alpha = 1): string {
  const channel = (v: number): number => Math.min(255, Math.floor(v * k));
  return `rgba(${channel(r)},${channel(g)},${channel(b)},${alpha})`;
}

/**
 * Takes a flat list of x and y in turn and adds to the current path without beginning a new one.
 * Callers can thus gather many lines and stroke them once, but have to call beginPath themselves.
 */
function trace(g: CanvasRenderingContext2D, pts: readonly number[], closed: boolean): void {
  for (let i = 0; i < pts.length; i += 2) {
    if (i) g.lineTo(pts[i] as number, pts[i + 1] as number);
    else g.moveTo(pts[i] as number, pts[i + 1] as number);
  }
  if (closed) g.closePath();
}

/**
 * Stroking keeps the path, so callers stroke the same one again with a narrower width to get an
 * edge on both sides.
 */
function stroke(g: CanvasRenderingContext2D, style: string, width: number): void {
  g.strokeStyle = style;
  g.lineWidth = width;
  g.stroke();
}

function disc(g: CanvasRenderingContext2D, x: number, y: number, r: number): void {
  g.beginPath();
  g.arc(x, y, r, 0, TAU);
}

/** Draws in a frame of its own, whose x runs along the piece. */
function inPlace(g: CanvasRenderingContext2D, x: number, y: number, ca: number, sa: number, draw: () => void): void {
  g.save();
  // A rotation given by its cosine and sine, then a shift: the local point (u, v) lands on (x +
  // ca·u − sa·v, y + sa·u + ca·v). Pieces can therefore be drawn around 0, 0 as if they were not
  // turned.
  g.transform(ca, sa, -sa, ca, x, y);
  draw();
  g.restore();
}

function* meadow({ g, T, space }: Brush, left: number, top: number, width: number, depth: number): Generator<void> {
  g.fillStyle = tone(T.grass);
  g.fillRect(left, top, width, depth);
  for (let n = 0; n < 2600; n++) {
    // Pauses before the first tuft and then after every 200, which makes 13 pauses for the 2600.
    if (n % TUFTS === 0) yield;
    disc(g, left + hash01(1.7 * n) * width, top + hash01(2.9 * n + 5) * depth, 1.5 + 4 * hash01(6.3 * n));
    g.fillStyle = tone(T.grass, 0.86 + 0.26 * hash01(4.1 * n), 0.5);
    g.fill();
  }
  const yards = courtSpots(space);
  for (let n = 0; n < 1400; n++) {
    const [x, y] = [left + hash01(3.3 * n + 1) * width, top + hash01(5.1 * n + 7) * depth];
    // None where one fights: from near by they are smudges.
    if (yards.some((at) => Math.hypot(at.x + space.K.x - x, at.z + space.K.y - y) < TRODDEN)) continue;
    g.fillStyle = tone(FLOWERS[n % FLOWERS.length] as Rgb, 1, 0.75);
    g.fillRect(x, y, 0.45, 0.45);
  }
}

function paving({ g, T, space }: Brush, { f1, bb }: TownPaving): void {
  const [x0, y0, x1, y1] = bb;
  const [width, depth] = [x1 - x0, y1 - y0];
  g.save();
  g.beginPath();
  trace(g, ringPolygon(space.K, f1, 120), true);
  g.fillStyle = tone(T.pave);
  g.fill();
  // The slabs and joints below are laid over the whole bounding box, and the clip cuts them to the
  // ring. The restore at the end lifts it again; otherwise later pieces would be cut too.
  g.clip();
  for (let e = 0; e < 260; e++) {
    // Snaps to the slab grid that starts at x0: with a width of 40 and a hash of 0.5, 20 / 3.2 is
    // 6.25, so the slab begins 6 · 3.2 = 19.2 from the edge. A slab may be picked more than once.
    const x = x0 + Math.floor((hash01(2.7 * e) * width) / PAVER) * PAVER;
    const y = y0 + Math.floor((hash01(4.9 * e + 3) * depth) / PAVER) * PAVER;
    g.fillStyle = tone(T.pave, e % 2 ? 0.93 : 1.05, 0.7);
    g.fillRect(x + 0.12, y + 0.12, 2.96, 2.96);
  }
  g.beginPath();
  // The joints start from the same corner as the slabs and use the same step, so they run through
  // the gaps between them.
  for (let x = x0; x <= x1; x += PAVER) trace(g, [x, y0, x, y1], false);
  for (let y = y0; y <= y1; y += PAVER) trace(g, [x0, y, x1, y], false);
  stroke(g, tone(T.pave, 0.86, 0.55), 0.22);
  g.restore();
}

function water({ g, T, space }: Brush, { f0, f1 }: TownWater): void {
  const ring = (f: number): void => trace(g, ringPolygon(space.K, f, 120), true);
  g.beginPath();
  ring(f0);
  ring(f1);
  g.fillStyle = tone(T.water);
  // Both rings lie in one path, and the even-odd rule leaves the inner one empty whichever way the
  // rings are wound.
  g.fill('evenodd');
  stroke(g, tone(T.stone, 0.8), 1);
  g.beginPath();
  // Pale lines just inside both banks. The inset is in the units of f0 and f1, not in map units.
  ring(f1 - 0.0035);
  ring(f0 + 0.0035);
  stroke(g, 'rgba(255,255,255,0.28)', 0.5);
  for (let t = 0; t < 70; t++) {
    const a = TAU * hash01(1.9 * t + 4);
    // The ripples keep to the middle half between the banks, from 0.25 to 0.75 of the way across.
    const [x, z] = space.ring(f0 + (f1 - f0) * (0.25 + 0.5 * hash01(3.1 * t)), a);
    g.beginPath();
    g.arc(x + space.K.x, z + space.K.y, 0.8 + 1.2 * hash01(5.3 * t), a + 0.3, a + 1.9);
    stroke(g, 'rgba(255,255,255,0.22)', 0.35);
  }
}

function road({ g, T }: Brush, { pts, w, closed }: TownRoad): void {
  g.lineJoin = g.lineCap = 'round';
  g.beginPath();
  trace(g, pts, closed);
  // One path is stroked three times: a dark edge that stands out 0.55 on each side, the surface,
  // and faint cross bars over it.
  stroke(g, tone(T.road, 0.7), w + 1.1);
  stroke(g, tone(T.road), w);
  // Round caps would lengthen each dash by half the line's width and close the gaps between the
  // bars.
  g.lineCap = 'butt';
  g.setLineDash([0.35, 0.75]);
  stroke(g, tone(T.road, 0.88, 0.55), 0.82 * w);
  // The dash pattern stays with the pen, so without this the strokes of later pieces would be
  // dashed as well.
  g.setLineDash([]);
}

function plaza({ g, T }: Brush, { x, y, r, c }: TownDisc): void {
  disc(g, x, y, r);
  // Discs of another kind are basins: water with a stone edge, and none of the rings and spokes
  // below.
  if (c !== 'plaza') {
    g.fillStyle = tone(T.water, 1.1);
    g.fill();
    stroke(g, tone(T.stone), 0.6);
    return;
  }
  g.fillStyle = tone(T.pave, 1.03);
  g.fill();
  stroke(g, tone(T.road, 0.7), 0.9);
  const line = tone(T.road, 0.82, 0.7);
  for (const share of [0.38, 0.68]) {
    disc(g, x, y, share * r);
    stroke(g, line, 0.3);
  }
  g.beginPath();
  for (let i = 0; i < 12; i++) {
    const [c0, s0] = [Math.cos((i / 12) * TAU), Math.sin((i / 12) * TAU)];
    trace(g, [x + 0.38 * r * c0, y + 0.38 * r * s0, x + 0.96 * r * c0, y + 0.96 * r * s0], false);
  }
  stroke(g, line, 0.3);
}

function field({ g, T }: Brush, { x, y, w, d, ca, sa, v }: TownField): void {
  const crop = FIELD_COLORS[v % FIELD_COLORS.length] as Rgb;
  inPlace(g, x, y, ca, sa, () => {
    g.fillStyle = tone(crop);
    g.fillRect(-w / 2, -d / 2, w, d);
    g.beginPath();
    // Furrows lie 1.1 apart and start 0.9 inside the edge: a field 10 wide has them from -4.1 to
    // 4.7.
    for (let u = 0.9 - w / 2; u < w / 2; u += 1.1) trace(g, [u, -d / 2, u, d / 2], false);
    stroke(g, tone(crop, 0.8), 0.35);
    g.strokeStyle = tone(T.grass, 0.68, 0.9);
    g.lineWidth = 0.7;
    g.strokeRect(-w / 2, -d / 2, w, d);
  });
}

function garden({ g, T }: Brush, { x, y, w, d, ca, sa }: TownGarden): void {
  inPlace(g, x, y, ca, sa, () => {
    g.fillStyle = tone(T.grass, 1.15);
    g.fillRect(-w / 2, -d / 2, w, d);
    g.strokeStyle = tone(T.pave, 0.9);
    g.lineWidth = 0.5;
    g.strokeRect(-w / 2, -d / 2, w, d);
    g.fillStyle = tone(T.pave, 0.97);
    g.fillRect(-w / 2, -0.7, w, 1.4);
    g.fillRect(-0.7, -d / 2, 1.4, d);
    for (let t = 0; t < 90; t++) {
      // The garden's own place is mixed into the hash, so gardens differ in their flowers. Taking
      // 1.4 off the size keeps the flowers' middles 0.7 away from the edge.
      const u = (hash01(2.1 * t + x) - 0.5) * (w - 1.4);
      const v = (hash01(3.7 * t + y) - 0.5) * (d - 1.4);
      // The paths reach 0.7 to each side and a flower 0.2, so flowers nearer than 1 to a middle
      // line are left out.
      if (Math.abs(u) < 1 || Math.abs(v) < 1) continue;
      g.fillStyle = tone(STALL_COLORS[t % 3] as Rgb, 1.1, 0.9);
      g.fillRect(u - 0.2, v - 0.2, 0.4, 0.4);
    }
  });
}

function bridge({ g }: Brush, { x0, y0, x1, y1, w }: TownBridge): void {
  const length = Math.hypot(x1 - x0, y1 - y0);
  // Unit vector along the bridge; the planks below run across it, along (-dy, dx). The two ends
  // have to differ, or there is no direction.
  const [dx, dy] = [(x1 - x0) / length, (y1 - y0) / length];
  g.lineCap = 'butt';
  g.beginPath();
  trace(g, [x0, y0, x1, y1], false);
  stroke(g, tone(WOOD_COLOR, 0.8), w + 0.8);
  stroke(g, tone(WOOD_COLOR, 1.2), w);
  g.beginPath();
  for (let u = 0.6; u < length; u += 0.9) {
    const [x, y] = [x0 + u * dx, y0 + u * dy];
    trace(g, [x - (dy * w) / 2, y + (dx * w) / 2, x + (dy * w) / 2, y - (dx * w) / 2], false);
  }
  stroke(g, tone(WOOD_COLOR, 0.75, 0.8), 0.14);
}

function* groundItems(brush: Brush): Generator<void> {
  // Pieces are painted in list order, so a later one covers an earlier one. Whatever matches no
  // test is drawn as a bridge; a new kind needs its own branch before that.
  for (const piece of brush.space.P.ground) {
    yield;
    if (piece.g === 'pave') paving(brush, piece);
    else if (piece.g === 'water') water(brush, piece);
    else if (piece.g === 'road') road(brush, piece);
    else if (piece.g === 'disc') plaza(brush, piece);
    else if (piece.g === 'field') field(brush, piece);
    else if (piece.g === 'garden') garden(brush, piece);
    else bridge(brush, piece);
  }
}

/** Where many feet have fought the lawn is worn, most in the middle. */
function* worn({ g, T, space }: Brush): Generator<void> {
  for (const { x, z, nx, nz } of courtSpots(space)) {
    yield;
    for (let n = 0; n < 130; n++) {
      // The distance is spread evenly over the radius and not over the area, so the spots crowd
      // towards the middle.
      const [a, far] = [TAU * hash01(2.3 * n + x), hash01(4.7 * n + z)];
      // An oval 17 to each side and 7.5 along the spot's normal, pushed out by 1.
      const [aside, out] = [17 * far * Math.cos(a), 7.5 * far * Math.sin(a) + 1];
      disc(
        g,
        x + out * nx - aside * nz + space.K.x,
        z + out * nz + aside * nx + space.K.y,
        0.8 + 2.2 * hash01(3.1 * n),
      );
      // Each spot is nearly clear at 0.1; the worn look comes from many of them overlapping.
      g.fillStyle = tone(T.road, 0.72 + 0.14 * hash01(1.9 * n), 0.1);
      g.fill();
    }
  }
}

/** A soft dark rim around everything that stands on the ground. */
function shadow({ g, space }: Brush, item: TownItem): void {
  // Slabs cast no shadow themselves, nor does anything that starts more than 0.5 above the ground
  // or gives way to a court.
  if (item.t === 'slab' || item.z > 0.5 || givesWay(space, item)) return;
  if (item.t === 'wall') {
    g.lineJoin = 'round';
    g.beginPath();
    trace(g, item.pts, false);
    stroke(g, 'rgba(20,16,12,0.16)', item.th + 3.4);
    stroke(g, 'rgba(20,16,12,0.2)', item.th + 1.4);
  } else if (item.t === 'tower' || item.t === 'dome') {
    disc(g, item.x, item.y, (item.t === 'tower' && item.roof === 'obel' ? 1.2 * item.r : item.r) + 1.5);
    g.fillStyle = 'rgba(20,16,12,0.18)';
    g.fill();
  } else if (item.t === 'box' && item.kind !== 'dock' && item.kind !== 'step') {
    const { x, y, w, d, ca, sa } = item;
    inPlace(g, x, y, ca, sa, () => {
      g.fillStyle = 'rgba(20,16,12,0.15)';
      g.fillRect(-w / 2 - 0.9, -d / 2 - 0.9, w + 1.8, d + 1.8);
    });
  }
}

function* shadows(brush: Brush, items: readonly TownItem[]): Generator<void> {
  for (const item of items) {
    yield;
    shadow(brush, item);
    // What stands on a slab is walked in turn, however deep slabs are nested.
    if (item.t === 'slab') yield* shadows(brush, item.kids);
  }
}

type Rim = readonly (readonly [x: number, z: number])[];

/** The isle's rim around its middle. */
export function rimOf({ K }: KeepSpace, low: boolean): Rim {
  // One point for every 3.75 degrees when low, else for every 2.25.
  const n = low ? 96 : 160;
  return Array.from({ length: n }, (_, i) => {
    const a = (i / n) * TAU;
    const r = isleRadius(K, a);
    return [r * Math.cos(a), r * Math.sin(a)] as const;
  });
}

/** What the picture of the ground covers. */
export function boxOf(rim: Rim): GroundBox {
  const [xs, zs] = [rim.map(([x]) => x), rim.map(([, z]) => z)];
  return {
    minX: Math.min(...xs) - 4,
    minZ: Math.min(...zs) - 4,
    maxX: Math.max(...xs) + 4,
    maxZ: Math.max(...zs) + 4,
  };
}

/**
 * The canvas is the generator's return value, so it is there only once the caller has run it to
 * the end.
 */
export function* paintGround(space: KeepSpace, low: boolean): Generator<void, HTMLCanvasElement> {
  const { minX, minZ, maxX, maxZ } = boxOf(rimOf(space, low));
  const [width, depth] = [maxX - minX, maxZ - minZ];
  const { scale, side } = low ? COARSE : FINE;
  // At FINE a box 400 long would allow 5.12 pixels a unit but gets 4.2, so 1680 pixels; one 800
  // long gets 2.56 and fills the 2048.
  const p = Math.min(scale, side / Math.max(width, depth));
  const g = canvasPen(Math.ceil(width * p), Math.ceil(depth * p));
  const [left, top] = [minX + space.K.x, minZ + space.K.y];
  // Puts the map point (left, top) on the canvas corner and scales by p, so the painters can use
  // map coordinates as they are.
  g.setTransform(p, 0, 0, p, -left * p, -top * p);
  const brush: Brush = { g, T: KEEP_WORLD_THEMES[space.k], space };
  yield* meadow(brush, left, top, width, depth);
  yield* groundItems(brush);
  yield* worn(brush);
  yield* shadows(brush, space.P.items);
  return g.canvas;
}
