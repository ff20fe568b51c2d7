/*
 * Paints the level parts of a town, one plan piece per call, onto a context that already maps map
 * units to pixels. The dispatcher at the end picks a painter by the piece's tag, and the painters
 * set their own colours and widths. Coordinates and widths are in map units, so detail is gated by
 * the brush's pixels per unit, and thin lines are held to about a pixel. Costly outlines are
 * cached per plan piece and outlive a single picture. The context is shared with whatever is drawn
 * next, so dash and cap settings must be put back.
 */
import { isleRadius, type SkyIsle } from '../../core/map/isles';
import { TAU } from '../../core/math';
import { FIELD_COLORS } from '../../core/tables/keepcolors';
import {
  addShape,
  type Frame,
  fillDisc,
  fillShape,
  frameRect,
  HEDGE,
  inFrame,
  ringPath,
  shade,
  strokePath,
  strokeShape,
  type TownBrush,
} from './townbrush';
import { ringPoint, ringPolygon } from './townshape';
import type {
  TownBridge,
  TownDisc,
  TownField,
  TownGarden,
  TownGround,
  TownPaving,
  TownRoad,
  TownWater,
} from './towntypes';

/** The flat ground of a keep town: paving, moat, streets, fields and gardens. */

const joints = new WeakMap<TownPaving, Path2D>();
/**
 * Keyed by the plan's own objects, so strips and later pictures share a path at whatever scale. A
 * piece must not change its points once it has been drawn.
 */
const lines = new WeakMap<TownRoad, Path2D>();

/** Rings and spokes between the paving stones. */
function jointPath(isle: SkyIsle, paving: TownPaving): Path2D {
  let path = joints.get(paving);
  if (path) return path;
  path = new Path2D();
  const { f0, f1 } = paving;
  // The mean of four radii turns a spacing of 3.6 map units into a fraction of the isle: a reach
  // of 90 gives steps of 0.04.
  const reach = [0, 0.25, 0.5, 0.75].reduce((sum, part) => sum + isleRadius(isle, part * TAU), 0) / 4;
  const step = 3.6 / reach;
  // With f0 = 0 and a step of 0.04 the first ring lies at 0.12, which spares the crowded middle.
  // The last stays at least half a step inside f1, so no sliver of a course is left there.
  for (let f = Math.max(f0, 2 * step) + step; f < f1 - 0.5 * step; f += step) addShape(path, ringPolygon(isle, f, 120));
  for (let i = 0; i < 120; i++) {
    const a = (TAU * i) / 120;
    // Odd spokes start further out than even ones, so the joints don't run together near the
    // middle.
    path.moveTo(...ringPoint(isle, Math.max(f0, i % 2 ? 0.3 : 0.12), a));
    path.lineTo(...ringPoint(isle, f1, a));
  }
  joints.set(paving, path);
  return path;
}

function drawPaving({ g, s, p, T }: TownBrush, isle: SkyIsle, paving: TownPaving): void {
  g.fillStyle = shade(T.pave);
  // Both outlines are in one path, and the even-odd rule leaves the inner one empty whichever way
  // they run.
  g.fill(ringPath(isle, paving.f1, paving.f0), 'evenodd');
  if (s <= 1.3) return;
  g.strokeStyle = shade(T.pave, 0.84, 0.6);
  g.lineWidth = 0.9 * p;
  g.stroke(jointPath(isle, paving));
}

function drawMoat({ g, p, T }: TownBrush, isle: SkyIsle, { f0, f1, glow }: TownWater): void {
  g.fillStyle = shade(T.water, glow ? 1 : 0.92);
  g.fill(ringPath(isle, f1, f0), 'evenodd');
  const ring = (f: number, colour: string, width: number): void => {
    g.strokeStyle = colour;
    g.lineWidth = width;
    g.stroke(ringPath(isle, f));
  };
  // Offsets are fractions of the radius, widths are map units: a moat from 0.8 to 0.9 gets its
  // glint at 0.854.
  ring((f0 + f1) / 2 + 0.004, glow ? 'rgba(230, 255, 255, 0.55)' : 'rgba(220, 240, 255, 0.35)', 1.1);
  ring(f0 + 0.004, 'rgba(20, 40, 70, 0.3)', 1.3);
  // The banks come last and cover the edges of the water. At half a pixel to a unit, p is 2 and
  // the line grows to 3 units, still 1.5 pixels.
  for (const f of [f0, f1]) ring(f, shade(T.stone, 0.82), Math.max(1.5 * p, 1.2));
}

function drawRoad({ g, s, T }: TownBrush, road: TownRoad): void {
  let path = lines.get(road);
  if (!path) {
    path = new Path2D();
    const { pts, closed } = road;
    // An open road needs no moveTo, since the first lineTo on an empty path only sets its start.
    if (closed) addShape(path, pts);
    else for (let i = 0; i < pts.length; i += 2) path.lineTo(pts[i] as number, pts[i + 1] as number);
    lines.set(road, path);
  }
  const stroke = (colour: string, width: number): void => {
    g.strokeStyle = colour;
    g.lineWidth = width;
    g.stroke(path);
  };
  stroke(shade(T.road, 0.64), road.w + 1.1);
  stroke(shade(T.road), road.w);
  if (s <= 2.2) return;
  // Cobbles.
  g.setLineDash([0.55, 0.5]);
  // Round caps would lengthen the dashes by half the road's width at both ends and close the gaps.
  // The cap goes back to round below because it is set just once for a whole strip.
  g.lineCap = 'butt';
  stroke('rgba(70, 50, 26, 0.14)', 0.86 * road.w);
  g.setLineDash([]);
  g.lineCap = 'round';
}

function drawFountain({ g, T }: TownBrush, x: number, y: number, r: number): void {
  fillDisc(g, x, y, r, shade(T.stone, 0.95));
  fillDisc(g, x, y, 0.7 * r, shade(T.water, 1.1));
  fillDisc(g, x - 0.15 * r, y - 0.15 * r, 0.28 * r, 'rgba(255, 255, 255, 0.85)');
}

function drawDisc(brush: TownBrush, { x, y, r, c }: TownDisc): void {
  const { g, s, p, T } = brush;
  if (c === 'fount') {
    drawFountain(brush, x, y, r);
    return;
  }
  fillDisc(g, x, y, r, shade(T.pave, 1.03));
  // Strokes the circle that fillDisc has left as the current path.
  strokePath(g, shade(T.road, 0.7), 0.9);
  if (s <= 1.8) return;
  g.beginPath();
  g.arc(x, y, 0.62 * r, 0, TAU);
  strokePath(g, shade(T.road, 0.8, 0.6), p);
}

function line(g: CanvasRenderingContext2D, from: readonly [number, number], to: readonly [number, number]): void {
  g.moveTo(...from);
  g.lineTo(...to);
}

function drawField(brush: TownBrush, field: TownField): void {
  const { g, s, p } = brush;
  const { w, d, v } = field;
  const crop = FIELD_COLORS[v % FIELD_COLORS.length] ?? HEDGE;
  const rect = frameRect(field, w, d);
  fillShape(brush, rect, shade(crop));
  if (s > 1.1) {
    g.beginPath();
    // Furrows run along the width: a depth of 4 gives four, at -1.4, -0.55, 0.3 and 1.15.
    for (let at = 0.6 - d / 2; at < d / 2 - 0.3; at += 0.85)
      line(g, inFrame(field, -w / 2, at), inFrame(field, w / 2, at));
    strokePath(g, shade(crop, 0.8, 0.75), Math.max(p, 0.28));
  }
  if (s > 1.6) strokeShape(brush, rect, shade(HEDGE, 1, 0.65), 0.45);
}

function drawGarden(brush: TownBrush, garden: TownGarden): void {
  const { g, s, T } = brush;
  const { x, y, w, d } = garden;
  fillShape(brush, frameRect(garden, w, d), shade(T.grass));
  g.beginPath();
  line(g, inFrame(garden, -w / 2, 0), inFrame(garden, w / 2, 0));
  line(g, inFrame(garden, 0, -d / 2), inFrame(garden, 0, d / 2));
  strokePath(g, shade(T.pave), 1.2);
  // Drawn after the paths, so that the hedge crosses their ends; the inset keeps nearly all of its
  // width inside the garden.
  strokeShape(brush, frameRect(garden, w - 0.8, d - 0.8), shade(HEDGE), 0.9);
  if (s > 1.2) {
    for (const [u, v] of [
      [-1, -1],
      [-1, 1],
      [1, -1],
      [1, 1],
    ] as const) {
      const [bx, by] = inFrame(garden, 0.27 * w * u, 0.26 * d * v);
      fillDisc(g, bx + 0.35, by + 0.45, 0.95, 'rgba(20, 40, 30, 0.35)');
      fillDisc(g, bx, by - 0.6, 0.95, shade(HEDGE, 1.1));
      // The highlight sits up and left of the bush's middle, the shadow below and right of it, to
      // suit light from the upper left.
      fillDisc(g, bx - 0.285, by - 0.885, 0.4275, shade(T.grass, 1.2));
    }
  }
  drawFountain(brush, x, y, 1.7);
}

function drawBridge(brush: TownBrush, { x0, y0, x1, y1, w }: TownBridge): void {
  const { g, s, p, T } = brush;
  const length = Math.hypot(x1 - x0, y1 - y0);
  // The ends must lie apart, as the direction is divided by the length.
  const deck: Frame = { x: (x0 + x1) / 2, y: (y0 + y1) / 2, ca: (x1 - x0) / length, sa: (y1 - y0) / length };
  // Bridges toward the viewer hide their sides.
  if (Math.abs(deck.ca) > 0.3) {
    // Picks the long side that is lower on the page: across the deck, y grows with the sign of ca.
    const edge = (deck.ca > 0 ? w : -w) / 2;
    const [ax, ay] = inFrame(deck, -length / 2, edge);
    const [bx, by] = inFrame(deck, length / 2, edge);
    fillShape(brush, [ax, ay, bx, by, bx, by + 2.2, ax, ay + 2.2], shade(T.stone, 0.6));
    if (s > 1.4) {
      g.beginPath();
      for (const at of [-0.3, 0, 0.3]) {
        const [x, y] = inFrame(deck, at * length, edge);
        g.moveTo(x - 0.11 * length, y + 2.2);
        // The upper half of an ellipse on the foot of the side. Arches are 0.22 of the length wide
        // and 0.3 apart, which leaves piers of 0.08 between them.
        g.ellipse(x, y + 2.2, 0.11 * length, 1.5, 0, Math.PI, TAU);
      }
      g.fillStyle = 'rgba(20, 30, 46, 0.75)';
      g.fill();
    }
  }
  const rect = frameRect(deck, length, w);
  fillShape(brush, rect, shade(T.road, 0.98));
  strokeShape(brush, rect, shade(T.stone, 0.55), Math.max(p, 0.3));
  g.beginPath();
  for (const side of [0.45 - w / 2, w / 2 - 0.45]) {
    const [ax, ay] = inFrame(deck, -length / 2, side);
    const [bx, by] = inFrame(deck, length / 2, side);
    line(g, [ax, ay - 0.5], [bx, by - 0.5]);
  }
  strokePath(g, shade(T.top, 1.02), 0.9);
}

/**
 * Paving and water need the isle because their outlines are fractions of its radius. The last
 * branch takes what is left as a bridge, so a new kind of ground needs a branch before it.
 */
export function drawGround(brush: TownBrush, isle: SkyIsle, piece: TownGround): void {
  if (piece.g === 'pave') drawPaving(brush, isle, piece);
  else if (piece.g === 'water') drawMoat(brush, isle, piece);
  else if (piece.g === 'road') drawRoad(brush, piece);
  else if (piece.g === 'disc') drawDisc(brush, piece);
  else if (piece.g === 'field') drawField(brush, piece);
  else if (piece.g === 'garden') drawGarden(brush, piece);
  else drawBridge(brush, piece);
}
