/*
 * Draws one box of a town as a solid seen from above at a slant: heights are subtracted from y, so
 * higher parts move up the page. The entry at the end paints the visible walls first, then lays a
 * gable roof or a flat top over them. Both parts derive their corners from the same turned
 * rectangle, and the box's kind picks colours and extras such as windows, an arch or battlements.
 * Finer details appear as the scale grows, and the smallest houses and stalls shrink to a single
 * patch.
 */
import type { Rgb } from '../../core/color';
import { type KeepTheme, STALL_COLORS, WOOD_COLOR } from '../../core/tables/keepcolors';
import { latticeHash } from './lattice';
import {
  addShape,
  DARK,
  drawMerlons,
  type Edge,
  edgesOf,
  faceLight,
  fillFace,
  fillShape,
  fillWindows,
  frameRect,
  inFrame,
  isSeen,
  shade,
  strokePath,
  type TownBrush,
} from './townbrush';
import type { TownBox } from './towntypes';

/** Whatever has four walls: gatehouses, houses, barns, halls, stalls, piers and steps. */

const BARN: Rgb = [150, 84, 58];
const CHIMNEY: Rgb = [150, 110, 90];

/**
 * Gates, halls and steps fall through to stone.
 */
function wallColour(T: KeepTheme, { kind }: TownBox): Rgb {
  if (kind === 'house') return T.plaster;
  if (kind === 'dock' || kind === 'stall') return WOOD_COLOR;
  return kind === 'barn' ? BARN : T.stone;
}

/**
 * A roof of -2 means the theme's main roof colour. Other values index a list, and one without an
 * entry, such as -1, gets the colour of wall tops.
 */
function roofColour(T: KeepTheme, { kind, roof }: TownBox): Rgb {
  if (roof === -2) return T.roof;
  return (kind === 'stall' ? STALL_COLORS : T.roofs)[roof] ?? T.top;
}

/** Points on an upright face: so far along it from its middle, and up from its foot. */
function onFace({ ax, ay, bx, by }: Edge, z: number): (u: number, v: number) => [number, number] {
  // For a foot from (0, 0) to (10, 0) at z = 2, the point (3, 4) lands on (8, -6). The edge must
  // have a length, since it is divided by it.
  const length = Math.hypot(bx - ax, by - ay);
  const [dx, dy] = [(bx - ax) / length, (by - ay) / length];
  return (u, v) => [(ax + bx) / 2 + u * dx, (ay + by) / 2 + u * dy - z - v];
}

/** A gate's opening with its portcullis, and the keep's banner above it. */
function drawArch(brush: TownBrush, edge: Edge, z: number, h: number): void {
  const { g, s, p, T } = brush;
  const at = onFace(edge, z);
  // A wall 16 long gives a half width of 2.72; from 20 on it stays at 3.4.
  const half = Math.min(0.17 * Math.hypot(edge.bx - edge.ax, edge.by - edge.ay), 3.4);
  const top = 0.58 * h;
  // Eleven points run over a half circle from left to right. With h = 10 and a half width of 2.72
  // the curve starts at 3.08 and peaks at 5.8, which is `top`.
  const curve = Array.from({ length: 11 }, (_, i) => Math.PI * (1 - i / 10)).flatMap((a) =>
    at(half * Math.cos(a), top - half + half * Math.sin(a)),
  );
  g.beginPath();
  addShape(g, [...at(-half, 0), ...curve, ...at(half, 0)]);
  g.fillStyle = shade(DARK);
  g.fill();
  strokePath(g, shade(T.top, 0.95), Math.max(p, 0.35));
  if (s > 2.2) {
    g.beginPath();
    // The bars begin at 0.45 of the opening's height, so the portcullis looks raised and the way
    // below it stays open.
    for (let u = 0.6 - half; u < half - 0.3; u += 0.75) {
      g.moveTo(...at(u, 0.45 * top));
      g.lineTo(...at(u, top - 0.4));
    }
    for (let v = 0.45 * top; v < top - 0.5; v += 0.8) {
      g.moveTo(...at(-half, v));
      g.lineTo(...at(half, v));
    }
    strokePath(g, 'rgba(96, 96, 104, 0.95)', 0.16);
  }
  // The banner hangs between arch and wall top: h = 10 gives 6.4 to 9.2. With h = 5 just 0.7 would
  // be left, so there is none.
  const [low, high] = [top + 0.6, Math.min(h - 0.8, top + 4.2)];
  if (s <= 1.3 || high - low <= 1) return;
  g.beginPath();
  addShape(g, [...at(-1.1, high), ...at(1.1, high), ...at(1.1, low + 0.6), ...at(0, low), ...at(-1.1, low + 0.6)]);
  g.fillStyle = T.ban;
  g.fill();
  strokePath(g, shade(T.trim), 0.18);
}

/** Beams that carry a pier. */
function drawStruts({ g }: TownBrush, edge: Edge, z: number): void {
  const at = onFace(edge, z);
  const length = Math.hypot(edge.bx - edge.ax, edge.by - edge.ay);
  g.beginPath();
  // Here u counts from the end of the edge, hence the shift by half the length for `at`. A side 12
  // long gets beams at 2 and 6.5.
  for (let u = 2; u < length - 1; u += 4.5) {
    g.moveTo(...at(u - length / 2, 0));
    g.lineTo(...at(u - 2.2 - length / 2, -4.5));
  }
  strokePath(g, shade(WOOD_COLOR, 0.55), 0.55);
}

function drawFaces(brush: TownBrush, box: TownBox): void {
  const { s, T } = brush;
  const { kind, z, h, rh } = box;
  const colour = wallColour(T, box);
  edgesOf(frameRect(box, box.w, box.d)).forEach((edge, i) => {
    if (!isSeen(edge)) return;
    const light = faceLight(edge.nx);
    // frameRect lists its corners so that sides 0 and 2 run along the width, and 1 and 3 are the
    // ends that carry the gables.
    const gable = i % 2 === 1;
    fillFace(brush, edge, z, z + h, shade(colour, light));
    if (gable && rh > 0) {
      const at = onFace(edge, z + h);
      const half = box.d / 2;
      fillShape(brush, [...at(-half, 0), ...at(half, 0), ...at(0, rh)], shade(colour, 0.97 * light));
    }
    if (kind === 'gate') {
      // Stricter than isSeen: on a wall seen nearly end-on, the arch would be squeezed to a
      // sliver.
      if (!gable && edge.ny > 0.25) drawArch(brush, edge, z, h);
    } else if (kind === 'hall') {
      if (!gable && s > 1.6) fillWindows(brush, edge, z + 0.25 * h, 0.5 * h, 2.6, 0.75, 'rgba(26, 30, 52, 0.85)');
    } else if (kind === 'house' || kind === 'barn') {
      if (s > 4) fillWindows(brush, edge, z + 0.35 * h, 0.32 * h, 1.8, 0.5, 'rgba(40, 30, 24, 0.75)');
    } else if (kind === 'dock' && s > 1.4) drawStruts(brush, edge, z);
  });
}

function drawChimney({ g }: TownBrush, box: TownBox): void {
  const [x, y] = inFrame(box, 0.225 * box.w, -0.15 * box.d);
  // The foot is at three quarters of the roof's rise. The rectangles follow the page and not the
  // box, so a chimney stands upright however the house is turned.
  const foot = y - box.z - box.h - 0.75 * box.rh;
  g.fillStyle = shade(CHIMNEY, 0.75);
  g.fillRect(x - 0.3, foot - 1.1, 0.6, 1.1);
  g.fillStyle = shade(CHIMNEY, 1.05);
  g.fillRect(x - 0.3, foot - 1.1, 0.6, 0.3);
}

/** One slope of a gable roof; `side` is that of the box's axis. */
function drawSlope(brush: TownBrush, box: TownBox, side: -1 | 1, colour: Rgb): void {
  const { g, s, p, T } = brush;
  const { kind, w, d, ca, sa, rh } = box;
  const over = kind === 'stall' ? 0.15 : 0.38;
  const half = w / 2 + over;
  const eave = side * (d / 2 + over);
  const top = box.z + box.h;
  /** From the ridge (0) to the eave (1). */
  const at = (u: number, down: number): [number, number] => {
    const [x, y] = inFrame(box, u, eave * down);
    // With walls up to 10 and a rise of 4, the ridge is at 14 and the eave at 9.85, a little below
    // the wall's top so that no gap shows.
    return [x, y - top - rh + (rh + 0.15) * down];
  };
  // The slope's normal, not yet of length 1, which is why the light is divided by its length. For
  // an unturned box with rh = d / 2, the far slope gets a brightness of about 1.11 and the near
  // one 0.76.
  const [nx, ny, nz] = [-side * rh * sa, side * rh * ca, d / 2];
  const light = (-0.35 * nx - 0.45 * ny + 0.82 * nz) / Math.hypot(nx, ny, nz);
  const bright = (0.62 + 0.55 * light) * (kind === 'hall' ? 1.3 : 1);
  fillShape(brush, [...at(-half, 0), ...at(half, 0), ...at(half, 1), ...at(-half, 1)], shade(colour, bright));
  if (kind === 'hall' && s > 1.4) {
    g.beginPath();
    for (let u = 1.2 - w / 2; u < w / 2; u += 1.5) {
      g.moveTo(...at(u, 0));
      g.lineTo(...at(u, 1));
    }
    strokePath(g, shade(colour, 1.9, 0.4), Math.max(p, 0.18));
    g.beginPath();
    g.moveTo(...at(-half, 1));
    g.lineTo(...at(half, 1));
    strokePath(g, shade(T.trim), 0.4);
  }
  // Depth in pixels decides, not scale alone: a roof 6 deep shows its courses above 1.5 pixels to
  // a unit.
  if (s * d <= 9) return;
  g.beginPath();
  for (const down of [0.3, 0.55, 0.8]) {
    g.moveTo(...at(-half, down));
    g.lineTo(...at(half, down));
  }
  strokePath(g, shade(colour, 0.55, 0.45), p);
}

function drawGableRoof(brush: TownBrush, box: TownBox, colour: Rgb): void {
  const { g, s, p, T } = brush;
  const { kind, x, y, w, ca } = box;
  // The far slope first.
  const far = ca >= 0 ? -1 : 1;
  // On a steep roof the far eave lies below the ridge on the page: a depth of 6 and a rise of 4
  // put it 0.77 lower. The near slope has to cover that part.
  drawSlope(brush, box, far, colour);
  drawSlope(brush, box, far < 0 ? 1 : -1, colour);
  // The overhang must match the one in drawSlope, or the ridge line would end short of the roof or
  // stick out.
  const half = w / 2 + (kind === 'stall' ? 0.15 : 0.38);
  const ridge = box.z + box.h + box.rh;
  const [ax, ay] = inFrame(box, -half, 0);
  const [bx, by] = inFrame(box, half, 0);
  g.beginPath();
  g.moveTo(ax, ay - ridge);
  g.lineTo(bx, by - ridge);
  if (kind === 'hall') strokePath(g, shade(T.trim), 0.5);
  else strokePath(g, shade(colour, 0.5), Math.max(p, 0.2));
  // The house's place decides about the chimney, not chance, so strips that share a house can
  // agree on it.
  if (kind === 'house' && s > 3.5 && latticeHash(10 * x, 10 * y, 1) < 0.55) drawChimney(brush, box);
}

function drawFlatTop(brush: TownBrush, box: TownBox, colour: Rgb): void {
  const { g, s, p, T } = brush;
  const { kind, w, d } = box;
  const top = box.z + box.h;
  const foot = frameRect(box, w, d);
  const tops = { dock: shade(WOOD_COLOR, 1.25), stall: shade(colour), step: shade(T.pave, 1.02) } as const;
  fillShape(brush, foot, kind === 'dock' || kind === 'stall' || kind === 'step' ? tops[kind] : shade(T.top), top);
  const line = (u0: number, v0: number, u1: number, v1: number): void => {
    const [ax, ay] = inFrame(box, u0, v0);
    const [bx, by] = inFrame(box, u1, v1);
    g.moveTo(ax, ay - top);
    g.lineTo(bx, by - top);
  };
  if (kind === 'dock' && s > 1.6) {
    g.beginPath();
    // Planks are one unit wide: a depth of 5 gives joints at -1.5, -0.5, 0.5 and 1.5.
    for (let v = 1 - d / 2; v < d / 2; v++) line(-w / 2, v, w / 2, v);
    strokePath(g, shade(WOOD_COLOR, 0.75, 0.6), p);
  } else if (kind === 'stall' && s > 2) {
    g.beginPath();
    for (const u of [-0.25 * w, 0.25 * w]) line(u, -d / 2, u, d / 2);
    strokePath(g, 'rgba(255, 255, 255, 0.8)', 0.4);
  } else if (kind === 'gate' && s > 1.1) drawMerlons(brush, edgesOf(foot), top);
}

export function drawBox(brush: TownBrush, box: TownBox): void {
  const { kind, w, d, z, h, rh } = box;
  const colour = roofColour(brush.T, box);
  // At half a pixel to a unit, a house of 6 by 4 is 2 pixels deep and becomes one flat patch in
  // its roof colour, raised to the top of its walls.
  if ((kind === 'house' || kind === 'stall') && brush.s * Math.min(w, d) < 2.4) {
    fillShape(brush, frameRect(box, w, d), shade(colour, 0.95), z + h);
    return;
  }
  // Walls go first, because the roof's overhang has to cover their upper edges and the gables.
  drawFaces(brush, box);
  if (rh > 0) drawGableRoof(brush, box, colour);
  else drawFlatTop(brush, box, colour);
}
