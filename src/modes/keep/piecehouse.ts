import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import type { TownBox } from '../skymap/towntypes';
import { hash01, type KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import { frameAt, type KeepPieceBuilder } from './pieces';

/** What makes a house of a plain box under a plain roof: rows of tiles, timber, lit windows, a door and a chimney. */

const LIT = toColour([255, 186, 84]);
const GLASS = toColour([58, 70, 92]);
const FRAME = toColour([240, 226, 196]);
const SHUTTERS: readonly Rgb[] = [toColour([74, 116, 128]), toColour([150, 62, 46]), toColour([92, 118, 62])];
const BRICK = toColour([158, 104, 82]);
/** Walls stand on so much stone. */
const FOOT = 0.42;

/** A rectangle under a gable whose ridge runs along its length, as the mesh builder makes it. */
interface Gabled {
  readonly x: number;
  readonly z: number;
  readonly w: number;
  readonly d: number;
  readonly ca: number;
  readonly sa: number;
  /** Where the roof begins, and how high it is. */
  readonly y: number;
  readonly h: number;
  readonly over: number;
}

/** Rows of tiles, and how wide a tile is; farther away there are fewer rows, each in one piece. */
const ROWS = 5;
const FAR_ROWS = 3;
const TILE = 1.05;
/** The lowest row hangs so far over the plain roof's edge, as a share of its slope, and lies flatter. */
const FLARE = 0.2;
/** Tiles lie so high over the plain roof, and each row so high over the one below it. */
const LIFT = 0.12;
const STEP = 0.13;
const ENDS = 0.22;

/** A point of a tiled roof: along the ridge, on one of its sides, from 0 at the ridge to 1 at the plain roof's edge. */
type Slope = (along: number, side: number, down: number, up: number) => Point3;
function slopeOf({ x, z, d, ca, sa, y, h, over }: Gabled): Slope {
  return (along, side, down, up) => {
    const across = side * (d / 2 + over) * down;
    const high = y + h * (down > 1 ? 0.45 * (1 - down) : 1.08 * (1 - down)) + LIFT + up;
    return [x + along * ca - across * sa, high, z + along * sa + across * ca];
  };
}

/** Each tile is lighter toward its lower edge, and hangs a little lower than its neighbour. */
function tiles(on: KeepMeshBuilder, at: Slope, side: number, row: number, u: number, fine: boolean, tone: Rgb): void {
  const rows = fine ? ROWS : FAR_ROWS;
  const columns = fine ? Math.round((2 * u) / TILE) : 1;
  const low = row ? 1 - row / rows : 1 + FLARE;
  // Its head lies below the next row.
  const high = Math.max(0, 1 - (row + 1) / rows - 0.07);
  const shift = fine && row % 2 ? 0.5 : 0;
  for (let i = 0; i < columns + 2 * shift; i++) {
    const [a, b] = [Math.max(0, i - shift), Math.min(columns, i - shift + 1)];
    const [q, p] = [side * ((2 * a) / columns - 1) * u, side * ((2 * b) / columns - 1) * u];
    const chance = hash01(3.7 * i + 1.3 * row + side + u);
    const tile = scaleColour(tone, fine ? 0.8 + 0.42 * chance : 1);
    const edge = low + (i % 2 ? 0.035 : 0);
    on.quadV(
      at(p, side, edge, STEP),
      at(p, side, high, 0),
      at(q, side, high, 0),
      at(q, side, edge, STEP),
      scaleColour(tile, 1.14),
      scaleColour(tile, 0.74),
    );
  }
}

/** Over a plain roof; a `fine` one shows its single tiles. */
export function tiledRoof(on: KeepMeshBuilder, roof: Gabled, tone: Rgb, wood: Rgb, fine: boolean): void {
  const { w, ca, sa, over } = roof;
  const at = slopeOf(roof);
  const u = w / 2 + over + ENDS;
  const rows = fine ? ROWS : FAR_ROWS;
  const dark = scaleColour(tone, 0.42);
  for (const side of [-1, 1]) {
    const aside: Point3 = [-side * sa, 0, side * ca];
    for (let row = 0; row < rows; row++) tiles(on, at, side, row, u, fine, tone);
    // The eaves are thick.
    const eave = (along: number, up: number): Point3 => at(along, side, 1 + FLARE, up);
    on.quadN(eave(-u, STEP), eave(u, STEP), eave(u, -0.08), eave(-u, -0.08), aside, dark);
    // Boards along both ends.
    for (const end of [-1, 1]) {
      const face: Point3 = [end * ca, 0, end * sa];
      const edge = (down: number, up: number): Point3 => at(end * (u + 0.02), side, down, up);
      on.quadN(edge(0, STEP), edge(1, STEP), edge(1, -0.26), edge(0, -0.3), face, wood);
      on.quadN(edge(1, STEP), edge(1 + FLARE, STEP), edge(1 + FLARE, -0.14), edge(1, -0.26), face, wood);
    }
  }
  const [r, g, b] = tone;
  const ridge: Rgb = [0.85 * r + 0.08, 0.85 * g + 0.06, 0.85 * b + 0.04];
  on.beam(at(-u - 0.1, 1, 0, 0.14), at(u + 0.1, 1, 0, 0.14), 0.36, 0.22, ridge);
}

/** A window under a small gable of its own, halfway up the roof. */
function dormer(
  deco: KeepPieceBuilder,
  on: KeepMeshBuilder,
  roof: Gabled,
  along: number,
  side: number,
  tone: Rgb,
): void {
  const at = slopeOf(roof);
  const [nx, nz] = [-side * roof.sa, side * roof.ca];
  const [x, y, z] = at(along, side, 0.8, 0);
  const [eave, peak] = [y + 0.75, y + 1.3];
  on.panel(x, z, nx, nz, 1.2, y - 0.1, eave, FRAME, peak - eave);
  deco.glow.panel(x + 0.04 * nx, z + 0.04 * nz, nx, nz, 0.62, y + 0.12, y + 0.72, LIT);
  on.panel(x + 0.07 * nx, z + 0.07 * nz, nx, nz, 0.08, y + 0.12, y + 0.72, deco.dark);
  // Back to where it meets the slope.
  const back = (up: number): number => 0.8 - up / (1.08 * roof.h);
  const level = (p: Point3, high: number): Point3 => [p[0], high, p[2]];
  const [front, end] = [
    level(at(along, side, 0.92, 0), peak + 0.08),
    level(at(along, side, back(1.4), 0), peak + 0.08),
  ];
  for (const way of [-1, 1]) {
    const [p, q] = [at(along + 0.85 * way, side, 0.92, 0), at(along + 0.85 * way, side, back(0.7), 0)];
    const up: Point3 = [way * roof.ca, 1, way * roof.sa];
    on.quadN(front, end, level(q, eave - 0.1), level(p, eave - 0.1), up, scaleColour(tone, way < 0 ? 0.9 : 1.12));
    const [near, far] = [at(along + 0.6 * way, side, 0.8, 0), at(along + 0.6 * way, side, back(0.7), 0)];
    on.triN(level(near, eave), near, level(far, eave), [way * roof.ca, 0, way * roof.sa], scaleColour(FRAME, 0.8));
  }
}

/** One of four walls: `half` as long to both sides of its middle. */
interface Wall {
  readonly nx: number;
  readonly nz: number;
  readonly half: number;
  readonly at: (along: number, out: number) => [x: number, z: number];
}

function wallsOf({ w, d, ca, sa }: TownBox, x: number, z: number): readonly Wall[] {
  const at = frameAt(x, z, ca, sa);
  return [1, -1].flatMap((side): Wall[] => [
    { nx: -side * sa, nz: side * ca, half: w / 2, at: (along, out) => at(along, side * (d / 2 + out)) },
    { nx: side * ca, nz: side * sa, half: d / 2, at: (along, out) => at(side * (w / 2 + out), along) },
  ]);
}

/** A slanting beam. */
function brace(
  on: KeepMeshBuilder,
  { nx, nz, at }: Wall,
  [from, low]: readonly [along: number, y: number],
  [to, high]: readonly [along: number, y: number],
  tone: Rgb,
): void {
  const point = (along: number, y: number): Point3 => {
    const [x, z] = at(along, 0.05);
    return [x, y, z];
  };
  on.quadN(
    point(from - 0.1, low),
    point(from + 0.1, low),
    point(to + 0.1, high),
    point(to - 0.1, high),
    [nx, 0, nz],
    tone,
  );
}

function pane(
  deco: KeepPieceBuilder,
  on: KeepMeshBuilder,
  wall: Wall,
  along: number,
  y: number,
  wide: number,
  shutter?: Rgb,
): void {
  const { nx, nz, at } = wall;
  const tall = 1.15 * wide;
  const lit = hash01(along + 1.7 * nx + 0.3 * at(0, 0)[0]) < 0.72;
  if (shutter) on.panel(...at(along, 0.07), nx, nz, 2.05 * wide, y + 0.04, y + tall - 0.04, shutter);
  on.panel(...at(along, 0.1), nx, nz, wide + 0.2, y - 0.1, y + tall + 0.1, FRAME);
  (lit ? deco.glow : on).panel(...at(along, 0.13), nx, nz, wide, y, y + tall, lit ? LIT : GLASS);
  on.panel(...at(along, 0.16), nx, nz, 0.09, y, y + tall, deco.dark);
}

/** A door and a window under the eaves; a window in each gable. */
function walls(deco: KeepPieceBuilder, on: KeepMeshBuilder, box: TownBox, seed: number, fine: boolean): void {
  const { w, z, h } = box;
  const timber = scaleColour(deco.wood, 0.72);
  const paint = SHUTTERS[Math.floor(SHUTTERS.length * seed)] as Rgb;
  wallsOf(box, ...deco.H.w(box.x, box.y)).forEach((wall, n) => {
    const { nx, nz, half, at } = wall;
    const board = (along: number, wide: number, from: number, to: number): void =>
      on.panel(...at(along, 0.05), nx, nz, wide, z + from, z + to, timber);
    if (fine) on.panel(...at(0, 0.08), nx, nz, 2 * half + 0.16, z, z + FOOT, scaleColour(deco.stone, 0.72));
    for (const side of [-1, 1]) board(side * (half - 0.11), 0.24, 0, h);
    board(0, 2 * half, h - 0.26, h);
    const middle = 0.42 * h;
    if (n % 2) {
      board(0, 2 * half, middle, middle + 0.2);
      for (const side of fine ? [-1, 1] : []) {
        brace(on, wall, [side * (half - 0.2), z + FOOT], [side * 0.35 * half, z + middle], timber);
      }
      pane(deco, on, wall, 0, z + h - 0.05, 0.62);
      return;
    }
    const door = (n ? -1 : 1) * (seed < 0.5 ? 0.24 : -0.24) * w;
    on.panel(...at(door, 0.07), nx, nz, 1.25, z, z + 1.85, FRAME);
    on.panel(...at(door, 0.1), nx, nz, 0.95, z, z + 1.7, paint);
    pane(deco, on, wall, -door, z + middle, 0.78, paint);
  });
}

export function housePiece(deco: KeepPieceBuilder, box: TownBox, roof: Rgb): void {
  const { H, stone, dark, wood } = deco;
  const { w, d, ca, sa, h, rh } = box;
  const [x, z] = H.w(box.x, box.y);
  const seed = hash01(0.71 * x + 1.37 * z);
  const fine = deco.beside(x, z);
  const on = deco.near(x, z);
  walls(deco, on, box, seed, fine);
  // No two roofs were fired alike.
  const tone: Rgb = [roof[0] * (0.84 + 0.3 * seed), roof[1] * (1.4 - 0.5 * seed), roof[2]];
  const gabled: Gabled = { x, z, w, d, ca, sa, y: box.z + h, h: rh, over: 0.35 };
  tiledRoof(on, gabled, tone, scaleColour(wood, 1.35), fine);
  const end = seed < 0.5 ? -1 : 1;
  if (fine && hash01(7 * seed) < 0.5) for (const side of [-1, 1]) dormer(deco, on, gabled, -0.18 * end * w, side, tone);
  const stack = frameAt(x, z, ca, sa)(end * (w / 2 - 0.9), 0.2 * d);
  const foot = box.z + h + 0.3 * rh;
  const top = box.z + h + rh + 0.75;
  on.box(...stack, 0.75, 0.75, ca, sa, foot, top - foot, BRICK, dark);
  if (fine) on.box(...stack, 1.02, 1.02, ca, sa, top - 0.24, 0.26, scaleColour(stone, 0.9), dark);
}
