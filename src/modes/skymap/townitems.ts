/*
 * Paints the standing parts of a town onto a canvas, one item at a time, through drawItem, which
 * picks the painter by the item's tag. Height is shown by moving a point up the screen, so a point
 * at height z lands at y - z. Nothing is sorted here: later strokes cover earlier ones, so items
 * must arrive from back to front, and each painter goes from body to details to top. A slab hands
 * its kids back to drawItem, which lets terraces nest. The brush's scale s decides which details
 * are drawn, and its p keeps lines from getting too thin.
 */
import type { Rgb } from '../../core/color';
import { CRYSTAL_COLORS } from '../../core/tables/keepcolors';
import {
  addShape,
  alongEdges,
  COURSE,
  DARK,
  drawMerlons,
  type Edge,
  edgesOf,
  faceLight,
  fillDisc,
  fillFace,
  fillShape,
  fillWindows,
  frontArc,
  isSeen,
  MORTAR,
  shade,
  strokeCourses,
  strokePath,
  strokeShape,
  type TownBrush,
} from './townbrush';
import { drawBox } from './townhouse';
import type { TownCrystal, TownDome, TownItem, TownSlab, TownTower, TownWall } from './towntypes';

/** Everything that rises from the ground of a keep town, from back to front. */

const FOOT_LINE = 'rgba(30, 22, 14, 0.4)';

// Walls

/** Both long sides of a wall, each edge with its outward normal. */
function wallSides({ pts, nrm, th }: TownWall): { outer: Edge[]; inner: Edge[] } {
  // pts and nrm are flat lists of x, y pairs that run in step, one normal for each point. Every
  // corner is shifted by half the thickness along its own normal, so neighbouring edges share
  // their corners and the wall has no gaps at bends. Both lists get one edge per segment, and
  // drawWall relies on equal indexes meaning the same segment.
  const outer: Edge[] = [];
  const inner: Edge[] = [];
  for (let i = 0; i + 3 < pts.length; i += 2) {
    const [ax, ay, bx, by] = pts.slice(i, i + 4) as [number, number, number, number];
    const [mx, my, ox, oy] = nrm.slice(i, i + 4) as [number, number, number, number];
    // Two opposite normals add up to zero; dividing by 1 then gives a zero normal instead of NaN.
    const length = Math.hypot(mx + ox, my + oy) || 1;
    const [nx, ny] = [(mx + ox) / length, (my + oy) / length];
    const h = th / 2;
    outer.push({ ax: ax + h * mx, ay: ay + h * my, bx: bx + h * ox, by: by + h * oy, nx, ny });
    inner.push({ ax: ax - h * mx, ay: ay - h * my, bx: bx - h * ox, by: by - h * oy, nx: -nx, ny: -ny });
  }
  return { outer, inner };
}

/**
 * All edges go into one path and are stroked once, each lifted by z.
 */
function strokeEdges({ g }: TownBrush, edges: readonly Edge[], z: number, colour: string, width: number): void {
  g.beginPath();
  for (const { ax, ay, bx, by } of edges) {
    g.moveTo(ax, ay - z);
    g.lineTo(bx, by - z);
  }
  strokePath(g, colour, width);
}

function drawWallStones(brush: TownBrush, seen: readonly Edge[], z0: number, z1: number): void {
  const { g, s, p } = brush;
  // Detail comes with scale: above 1.6 only the arrow slits, above 2.4 the courses too, and above
  // 5 also the upright joints.
  if (s > 2.4) strokeCourses(brush, seen, z0, z1, MORTAR);
  if (s > 5) {
    g.beginPath();
    // Every other course starts 1.2 further along, half the joint spacing of 2.4, so that joints
    // don't line up from one course to the next.
    for (let z = z0, odd = false; z < z1 - 1; z += COURSE, odd = !odd) {
      alongEdges(seen, odd ? 1.2 : 0, 2.4, (x, y) => {
        g.moveTo(x, y - z);
        g.lineTo(x, y - z - COURSE);
      });
    }
    strokePath(g, 'rgba(56, 42, 26, 0.13)', p);
  }
  if (s <= 1.6) return;
  // Arrow slits.
  const middle = z0 + 0.62 * (z1 - z0);
  // Each slit is 1.8 high and centred on the middle height. For a wall from 0 to 10 that is 6.2,
  // so the slit spans 5.3 to 7.1.
  g.beginPath();
  alongEdges(seen, 2, 6, (x, y) => g.rect(x - 0.22, y - middle - 0.9, 0.44, 1.8));
  g.fillStyle = shade(DARK);
  g.fill();
}

function drawWall(brush: TownBrush, wall: TownWall): void {
  const { s, p, T } = brush;
  const { outer, inner } = wallSides(wall);
  const [z0, z1] = [wall.z, wall.z + wall.h];
  // Where the ring curves around the back, its inner side is seen.
  const seen = outer.map((edge, i) => (edge.ny > 0 ? edge : (inner[i] ?? edge)));
  // Each segment shows just one long face, so the other one is never painted. The top comes after
  // the faces and covers their upper rim, and the merlons come last because they stand on it.
  for (const edge of seen) fillFace(brush, edge, z0, z1, shade(T.stone, faceLight(edge.nx)));
  drawWallStones(brush, seen, z0, z1);
  strokeEdges(brush, seen, z0, FOOT_LINE, Math.max(p, 0.3));
  // An edge list gives only the start of each edge, so the end of the last one has to be added.
  // With outer corners P0, P1, P2 and inner corners Q0, Q1, Q2, the top becomes P0 P1 P2 Q2 Q1 Q0:
  // out along one side and back along the other, without crossing itself.
  const last = (edges: readonly Edge[]): number[] => edges.slice(-1).flatMap(({ bx, by }) => [bx, by]);
  const there = [...outer.flatMap(({ ax, ay }) => [ax, ay]), ...last(outer)];
  const back = [...last(inner), ...[...inner].reverse().flatMap(({ ax, ay }) => [ax, ay])];
  fillShape(brush, [...there, ...back], shade(T.top), z1);
  if (s > 1.2) strokeEdges(brush, inner, z1, 'rgba(60, 46, 30, 0.35)', Math.max(p, 0.25));
  // From far away the merlons give way to one thick line, raised by 0.6 to stand in for their
  // height.
  if (s > 1.1) drawMerlons(brush, outer, z1);
  else strokeEdges(brush, outer, z1 + 0.6, shade(T.stone, 0.92), 1.3);
}

// Towers

/** Fills the current path like a round tower: lit from the left. */
function fillRound(g: CanvasRenderingContext2D, x: number, r: number, colour: Rgb): void {
  // The gradient is laid across the full width, from x - r to x + r, so the caller's path must be
  // centred on x with that radius.
  const light = g.createLinearGradient(x - r, 0, x + r, 0);
  light.addColorStop(0, shade(colour, 1.1));
  light.addColorStop(0.32, shade(colour, 0.96));
  light.addColorStop(0.78, shade(colour, 0.6));
  light.addColorStop(1, shade(colour, 0.5));
  g.fillStyle = light;
  g.fill();
}

/**
 * Only builds the path; fillRound must follow before another path begins. The arc runs
 * anticlockwise from the left, which on a canvas with y pointing down is the lower half, so the
 * foot bulges towards the viewer. The top stays straight, for a roof or disc to cover.
 */
function roundBody(g: CanvasRenderingContext2D, x: number, base: number, top: number, r: number): void {
  g.beginPath();
  g.moveTo(x - r, top);
  g.lineTo(x - r, base);
  g.arc(x, base, r, Math.PI, 0, true);
  g.lineTo(x + r, top);
  g.closePath();
}

function drawTowerStones({ g, s, p }: TownBrush, { x, r, h }: TownTower, base: number): void {
  if (s > 2.4) {
    g.beginPath();
    for (let z = COURSE; z < h - 0.4; z += COURSE) frontArc(g, x, base - z, r);
    strokePath(g, 'rgba(56, 42, 26, 0.18)', p);
  }
  g.beginPath();
  for (const share of [0.42, 0.72]) {
    // An opening needs more than 2 units of wall above its height. With h at 6, the share 0.42
    // leaves 3.48 and is drawn, while 0.72 leaves 1.68 and is skipped.
    if (h * (1 - share) > 2) g.rect(x - 0.12 * r - 0.2, base - share * h - 0.9 + 0.6 * r, 0.4 + 0.08 * r, 1.8);
  }
  // The outer slits are lowered by 0.45 * r and the middle ones by 0.6 * r, since the round front
  // comes nearest to the viewer in the middle.
  if (s > 2) for (const side of [-0.62, 0.62]) g.rect(x + side * r - 0.15, base - 0.58 * h + 0.45 * r, 0.3, 1.4);
  g.fillStyle = shade(DARK);
  g.fill();
  g.beginPath();
  frontArc(g, x, base, r);
  strokePath(g, FOOT_LINE, Math.max(p, 0.3));
}

function drawRoof({ g, s, p, T }: TownBrush, { x, r, roof, rh }: TownTower, top: number): void {
  const spire = roof === 'spire';
  // The eave is wider than the tower, so the roof overhangs and hides the straight top of the
  // body.
  const eave = (spire ? 1.12 : 1.2) * r;
  g.beginPath();
  frontArc(g, x, top, eave);
  g.lineTo(x, top - rh);
  g.closePath();
  const light = g.createLinearGradient(x - eave, 0, x + eave, 0);
  light.addColorStop(0, shade(T.roof, 1.5));
  light.addColorStop(0.36, shade(T.roof, 1.05));
  light.addColorStop(1, shade(T.roof, 0.45));
  g.fillStyle = light;
  g.fill();
  if (s * eave > 3) {
    g.beginPath();
    // Six ribs split the front half circle into seven parts; the angles 0 and PI are left out
    // because the outline already runs there.
    for (let e = 1; e <= 6; e++) {
      const a = (e * Math.PI) / 7;
      g.moveTo(x, top - rh);
      g.lineTo(x + eave * Math.cos(a), top + eave * Math.sin(a));
    }
    // A cone narrows evenly, so a ring at share e of the height has the radius eave * (1 - e):
    // halfway up it is half as wide.
    if (s > 3.2) for (const e of [0.18, 0.34, 0.5, 0.66, 0.82]) frontArc(g, x, top - rh * e, eave * (1 - e));
    strokePath(g, shade(T.roof, 0.5, 0.45), p);
  }
  g.beginPath();
  frontArc(g, x, top, eave);
  strokePath(g, 'rgba(20, 16, 24, 0.55)', Math.max(p, 0.3));
  if (spire) {
    g.beginPath();
    frontArc(g, x, top - 0.5, 0.98 * eave);
    strokePath(g, shade(T.trim), 0.45);
  }
  const pole = spire ? 3.6 : 2;
  g.beginPath();
  g.moveTo(x, top - rh);
  g.lineTo(x, top - rh - pole);
  strokePath(g, shade(T.trim, 0.85), Math.max(1.2 * p, 0.35));
  fillDisc(g, x, top - rh - 0.45 * pole, Math.max(1.2 * p, 0.45), shade(T.trim, 1.1));
}

function drawObelisk({ g, T }: TownBrush, { x, r, h, rh }: TownTower, base: number): void {
  const top = base - h;
  // The two halves differ only in side and light, bright on the left and dark on the right, which
  // makes a flat shape look like an edge turned to the viewer.
  const half = (side: -1 | 1, stone: number, tip: number): void => {
    g.fillStyle = shade(T.stone, stone);
    g.fillRect(side < 0 ? x - r : x, top, r, h);
    g.beginPath();
    addShape(g, [x, top, x + side * r, top, x, top - rh]);
    g.fillStyle = shade(T.trim, tip);
    g.fill();
  };
  half(-1, 1.05, 1.1);
  half(1, 0.62, 0.7);
  g.fillStyle = shade(T.stone, 0.75);
  g.fillRect(x - 1.5 * r, base - 0.7, 3 * r, 0.7);
}

function drawTower(brush: TownBrush, tower: TownTower): void {
  const { g, s, T } = brush;
  const { x, y, z, r, h, roof } = tower;
  const base = y - z;
  if (roof === 'obel') {
    drawObelisk(brush, tower, base);
    return;
  }
  const top = base - h;
  // The body's path has to be filled at once, as the stones begin paths of their own.
  roundBody(g, x, base, top, r);
  fillRound(g, x, r, T.stone);
  if (s * r > 3) drawTowerStones(brush, tower, base);
  if (roof !== 'flat') {
    drawRoof(brush, tower, top);
    return;
  }
  // A flat top is two discs; the smaller, darker one makes the floor look sunk behind a rim.
  fillDisc(g, x, top, r, shade(T.top));
  fillDisc(g, x, top, 0.68 * r, shade(T.stone, 0.72));
}

// Terraces, pavilions, crystals

function drawStar({ g, p, T }: TownBrush, mx: number, my: number, r: number): void {
  g.beginPath();
  for (let e = 0; e < 8; e++) {
    // Each line joins a point to the third one after it. Over all eight starts this closes into a
    // star with eight tips.
    const [a, b] = [(e * Math.PI) / 4, ((e + 3) * Math.PI) / 4];
    g.moveTo(mx + r * Math.cos(a), my + r * Math.sin(a));
    g.lineTo(mx + r * Math.cos(b), my + r * Math.sin(b));
  }
  strokePath(g, shade(T.trim, 1, 0.9), Math.max(1.2 * p, 0.3));
}

function drawSlab(brush: TownBrush, slab: TownSlab): void {
  const { s, p, T } = brush;
  const { pts, z, h, kids } = slab;
  const hall = slab.top === 'hall';
  const top = z + h;
  const edges = edgesOf(pts);
  const seen = edges.filter(isSeen);
  for (const edge of seen) fillFace(brush, edge, z, top, shade(T.stone, faceLight(edge.nx) * (hall ? 1.05 : 0.96)));
  if (s > 2.2) strokeCourses(brush, seen, z, top, MORTAR);
  if (hall && s > 1.2) {
    for (const edge of seen) fillWindows(brush, edge, z + 0.25 * h, 0.48 * h, 2.2, 0.8, shade(T.glow, 0.9, 0.85));
  }
  fillShape(brush, pts, hall ? shade(T.stone, 0.82) : shade(T.pave, 1.04), top);
  if (s > 1.1) {
    const n = pts.length / 2;
    // The average of the corners, x from the even places and y from the odd ones. The square 0 0 4
    // 0 4 4 0 4 gives 8 / 4 = 2 for both.
    const middle = [0, 1].map((odd) => pts.reduce((sum, v, i) => (i % 2 === odd ? sum + v : sum), 0) / n);
    const [mx, my] = middle as [number, number];
    const [colour, width] = hall ? [shade(T.trim, 1, 0.9), Math.max(1.2 * p, 0.3)] : [shade(T.pave, 0.8, 0.6), p];
    for (const f of hall ? [0.72, 0.5] : [0.8, 0.6, 0.4]) {
      // Shrinks the outline towards the middle: with the middle at 2 and f at 0.5, a corner at 4
      // moves to 3.
      const inner = pts.map((v, i) => (i % 2 ? my + (v - my) * f : mx + (v - mx) * f));
      strokeShape(brush, inner, colour, width, top);
    }
    // drawStar knows no height, so the lift by top is taken off here, while strokeShape gets it as
    // an argument. The factor 0.72 sets the tips at the distance of the outer trim line's first
    // corner.
    if (hall) drawStar(brush, mx, my - top, 0.72 * Math.hypot((pts[0] as number) - mx, (pts[1] as number) - my));
  }
  if (slab.cren && s > 1.1) drawMerlons(brush, edges, top);
  else if (slab.cren) strokeShape(brush, pts, shade(T.stone, 0.9), 1.2, top + 0.6);
  // The kids stand on this slab, so they come after its top and merlons; they are drawn in the
  // order of the list.
  for (const kid of kids) drawItem(brush, kid);
}

function drawDome({ g, s, p, T }: TownBrush, { x, y, z, r, h }: TownDome): void {
  const top = y - z - h;
  roundBody(g, x, y - z, top, r);
  fillRound(g, x, r, T.stone);
  if (s > 1.5) {
    g.fillStyle = shade(DARK);
    for (const n of [-0.55, 0, 0.55]) {
      // The middle window hangs lower, following the round front: with r at 4 it drops by 2, the
      // outer ones by 0.9.
      g.fillRect(x + n * r - 0.3, top + 0.22 * h + 0.5 * r * (1 - Math.abs(n)), 0.6, 0.42 * h);
    }
  }
  g.beginPath();
  frontArc(g, x, top, r);
  g.ellipse(x, top, r, 1.15 * r, 0, 0, Math.PI, true);
  g.closePath();
  const light = g.createRadialGradient(x - 0.4 * r, top - 0.75 * r, 0, x - 0.2 * r, top - 0.4 * r, 1.5 * r);
  light.addColorStop(0, shade(T.dome, 1.45));
  light.addColorStop(0.45, shade(T.dome));
  light.addColorStop(1, shade(T.dome, 0.5));
  g.fillStyle = light;
  g.fill();
  if (s * r > 4) {
    g.beginPath();
    for (const e of [-0.6, -0.2, 0.2, 0.6]) {
      g.moveTo(x, top - 1.15 * r);
      // Each line is a quarter ellipse from the apex down to the rim, turning left for a negative
      // e and right for a positive one. The moveTo starts at the same apex, so no stray line joins
      // them.
      g.ellipse(x, top, Math.abs(e) * r, 1.15 * r, 0, -Math.PI / 2, e < 0 ? -Math.PI : 0, e < 0);
    }
    strokePath(g, shade(T.dome, 0.6, 0.6), p);
  }
  const cap = top - 1.15 * r;
  g.beginPath();
  g.moveTo(x, cap);
  g.lineTo(x, cap - 2.2);
  strokePath(g, shade(T.trim), Math.max(p, 0.3));
  fillDisc(g, x, cap - 1.2, 0.45, shade(T.trim, 1.1));
}

function drawCrystal(brush: TownBrush, { x, y, z, r, h, c }: TownCrystal): void {
  const { g, p } = brush;
  const colour = CRYSTAL_COLORS[c] ?? brush.T.glow;
  const base = y - z;
  // The height at which the sides end and the tip begins; the facets keep their order only while h
  // is greater than 2.2 * r.
  const shaft = h - 2.2 * r;
  const l = 0.35 * r;
  // Facet points are relative to the middle of the foot, with up as negative y; even places get x
  // added and odd places base.
  const facet = (pts: readonly number[], tint: Rgb, k: number): void =>
    fillShape(
      brush,
      pts.map((v, i) => v + (i % 2 ? base : x)),
      shade(tint, k),
    );
  // Moves each channel 35% of the way to white: 100 becomes 154.25.
  const pale = colour.map((v) => v + 0.35 * (255 - v)) as [number, number, number];
  facet([-r, 0, -l, l, -l, l - shaft, 0, -h, -r, -shaft], pale, 1.05);
  facet([-l, l, l, l, l, l - shaft, 0, -h, -l, l - shaft], colour, 0.95);
  facet([l, l, r, 0, r, -shaft, 0, -h, l, l - shaft], colour, 0.58);
  g.beginPath();
  g.moveTo(x - 0.75 * r, base - 0.15 * shaft);
  g.lineTo(x - 0.75 * r, base - 0.85 * shaft);
  strokePath(g, 'rgba(255, 255, 255, 0.6)', Math.max(p, 0.12 * r));
}

/**
 * The last branch takes whatever is left, so a new kind of item needs its own branch before it.
 */
export function drawItem(brush: TownBrush, item: TownItem): void {
  if (item.t === 'wall') drawWall(brush, item);
  else if (item.t === 'tower') drawTower(brush, item);
  else if (item.t === 'box') drawBox(brush, item);
  else if (item.t === 'slab') drawSlab(brush, item);
  else if (item.t === 'dome') drawDome(brush, item);
  else drawCrystal(brush, item);
}
