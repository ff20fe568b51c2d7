/*
 * Paints the ground of the court onto a canvas, seen from above, with x to the right and z
 * downward. There are two passes: `paintLand` needs only the terrain and pauses between its steps,
 * and `paintBuilt` goes on top with all that depends on buildings and ways. Within a pass later
 * strokes cover earlier ones, so the order of calls is the order of layers. Chance comes from
 * fixed seeds or from `chance`, so the same court gives the same picture.
 */
import { canvasPen, glowBlot, type Pen } from '../../../art/drawing/paint';
import type { Spot } from '../../../art/models/kit';
import { seededRandom } from '../../../core/rand';
import { COURT_EDGE, COURT_SIDE, isTrap, T_BOG, T_FLAT, T_HILL, T_ROCK } from '../../../core/tables/courtgrid';
import type { CourtBuilding, CourtState } from '../../../game/court/siege/types';
import type { CourtWays } from './ways';

/** The picture of the court's ground. Whoever looks down on it sees what lies where, and where people walk. */

const GRASS = '#86a04e';
/** Soft patches over all grass, as `r,g,b`, each with its share. */
const PATCHES = [
  ['82,122,58', 0.42],
  ['190,186,98', 0.34],
  ['124,152,72', 0.3],
  ['158,150,88', 0.26],
] as const;
const FLOWERS = ['#f4efe0', '#f2d35c', '#d9a0d8', '#e98a6a'] as const;
const LAND = {
  hill: { foot: '#74904a', rim: '#8da653', top: '#a5b562' },
  bog: { rim: '#8a8a54', reeds: '#5f7342', mud: '#5b6a4c', water: '#3f7f8c', light: 'rgba(160,214,214,0.5)' },
  rock: { rim: '#7f8168', top: '#8f8b7c' },
} as const;
const STRIP = {
  sand: '#c9b483',
  worn: ['140,116,76', '228,212,168'],
  line: 'rgba(112,92,58,0.35)',
  pebble: 'rgba(242,228,190,0.7)',
} as const;
const TRAMPLED = { wide: '#93925a', near: '#a08a58' } as const;
/** What shells have left before the walls. */
const CRATER = { rim: '#ab9664', pit: '#7c6644', floor: '#65523a' } as const;
const YARD = { earth: '#a99a72', slabs: ['#c6b994', '#bdae88', '#cfc4a4', '#b3a57f'] } as const;
const ROAD = { bed: '#8d8064', stone: '#cbbd9a', middle: 'rgba(104,90,62,0.5)' } as const;
const WAY = { rim: 'rgba(104,84,52,0.55)', earth: '#cdb787', rut: 'rgba(128,104,66,0.22)' } as const;
const PLAZA = { rim: '#8a7f6a', stone: '#bdb29b', joint: 'rgba(92,84,70,0.5)' } as const;
const PAD = 'rgba(120,98,62,0.5)';
const BANK = { far: '#7d7a4c', near: '#4a5a4c' } as const;

/** The same cell is always as large and lies as far aside. */
const chance = (cell: number, n: number): number => {
  const wave = Math.sin(12.9898 * (cell + 1) + 78.233 * n) * 43758.5453;
  // Subtracting the floor keeps the result from 0 up to 1 for negative waves too: -0.25 gives
  // 0.75. Different `n` give one cell several unrelated values.
  return wave - Math.floor(wave);
};

const DISC = 48;
/**
 * One stamp per colour, kept for good. That stays small because the callers pass a fixed handful
 * of colours; computed ones would pile up canvases.
 */
const discs = new Map<string, HTMLCanvasElement>();

/** A full circle; stamped, since a path of hundreds of them takes a phone's breath away. */
function disc(pen: Pen, fill: string, x: number, z: number, r: number): void {
  let stamp = discs.get(fill);
  if (!stamp) {
    const own = canvasPen(DISC);
    own.fillStyle = fill;
    // One pixel of margin keeps the smoothed rim from being cut off at the canvas edge.
    own.arc(DISC / 2, DISC / 2, DISC / 2 - 1, 0, 2 * Math.PI);
    own.fill();
    stamp = own.canvas;
    discs.set(fill, stamp);
  }
  // The stamp is scaled to the wanted size, so the same 48 pixels serve a clod and a wide patch.
  pen.drawImage(stamp, x - r, z - r, 2 * r, 2 * r);
}

/** One shape with a soft, lumpy outline around many cells. */
function lumps(pen: Pen, cells: readonly number[], radius: number, rough: number, fill: string): void {
  for (const cell of cells) {
    // A `rough` of 0.25 moves the centre by up to 0.125 of a cell and changes the radius by up to
    // 12.5 percent. The draws 1, 2 and 3 depend on the cell alone, so two layers with the same
    // `rough` share their centres and the smaller one leaves an even border of the larger.
    const x = (cell % COURT_SIDE) + 0.5 + (chance(cell, 1) - 0.5) * rough;
    const z = Math.floor(cell / COURT_SIDE) + 0.5 + (chance(cell, 2) - 0.5) * rough;
    disc(pen, fill, x, z, radius * (1 + (chance(cell, 3) - 0.5) * rough));
  }
}

const cellsWhere = (test: (cell: number) => boolean): number[] => {
  const cells: number[] = [];
  for (let cell = 0; cell < COURT_SIDE * COURT_SIDE; cell++) if (test(cell)) cells.push(cell);
  return cells;
};

// What never changes

/** Broad patches are as soft when they are painted small. */
const COARSE = 160;

function paintGrass(pen: Pen, random: () => number): void {
  const broad = canvasPen(COARSE);
  // From here on this small canvas is measured in cells as well, like the main one.
  broad.scale(COARSE / COURT_SIDE, COARSE / COURT_SIDE);
  broad.fillStyle = GRASS;
  broad.fillRect(0, 0, COURT_SIDE, COURT_SIDE);
  for (const [rgb, share] of PATCHES) {
    for (let i = 0; i < 44; i++)
      glowBlot(broad, COURT_SIDE * random(), COURT_SIDE * random(), 2 + 5 * random(), rgb, share);
  }
  // Stretched over the whole court; only the finer blots below are painted at full sharpness.
  pen.drawImage(broad.canvas, 0, 0, COURT_SIDE, COURT_SIDE);
  for (let i = 0; i < 320; i++) {
    const [rgb] = PATCHES[i % PATCHES.length] ?? PATCHES[0];
    glowBlot(pen, COURT_SIDE * random(), COURT_SIDE * random(), 0.25 + 0.7 * random(), rgb, 0.5);
  }
  // Flowers grow together, each kind in a place of its own.
  for (let i = 0; i < 46; i++) {
    const [x, z, wide] = [COURT_SIDE * random(), COURT_SIDE * random(), 0.8 + 1.6 * random()];
    pen.fillStyle = FLOWERS[i % FLOWERS.length] ?? FLOWERS[0];
    for (let k = 0; k < 16; k++) {
      // An even draw of the distance, not of the area, makes the flowers thicker toward the middle
      // of their patch.
      const [turn, far, size] = [6.28 * random(), wide * random(), 0.07 + 0.06 * random()];
      pen.fillRect(x + far * Math.cos(turn), z + far * Math.sin(turn), size, size);
    }
  }
}

function paintTerrain(pen: Pen, terr: Uint8Array): void {
  const of = (kind: number): number[] => cellsWhere((cell) => terr[cell] === kind);
  const [hill, bog, rock] = [of(T_HILL), of(T_BOG), of(T_ROCK)];
  /** Those that their own kind surrounds. */
  const inner = (cells: readonly number[]): number[] =>
    cells.filter((cell) =>
      [cell - 1, cell + 1, cell - COURT_SIDE, cell + COURT_SIDE].every((one) => terr[one] === terr[cell]),
    );
  // From wide to narrow, so that each colour leaves a border of the one before. Only cells with
  // their own kind on all four sides get the top, so a lone hill cell shows just foot and rim.
  lumps(pen, hill, 1.1, 0.25, LAND.hill.foot);
  lumps(pen, hill, 0.9, 0.25, LAND.hill.rim);
  lumps(pen, inner(hill), 0.8, 0.25, LAND.hill.top);
  lumps(pen, bog, 1.2, 0.3, LAND.bog.rim);
  lumps(pen, bog, 0.95, 0.3, LAND.bog.reeds);
  // Water needs the same four neighbours; a bog two cells wide stays reeds.
  const pond = inner(bog);
  lumps(pen, pond, 1.02, 0.2, LAND.bog.mud);
  lumps(pen, pond, 0.84, 0.2, LAND.bog.water);
  pen.fillStyle = LAND.bog.light;
  for (const cell of pond) {
    // About half of the pond's cells get a glint.
    if (chance(cell, 4) > 0.5) continue;
    pen.fillRect((cell % COURT_SIDE) + chance(cell, 5), Math.floor(cell / COURT_SIDE) + chance(cell, 6), 0.5, 0.06);
  }
  lumps(pen, rock, 1, 0.3, LAND.rock.rim);
  lumps(pen, rock, 0.75, 0.3, LAND.rock.top);
}

/** Sand along the edge, where attackers land; its inner side wanders. */
function paintStrip(pen: Pen, random: () => number): void {
  const far = COURT_SIDE - COURT_EDGE;
  const inner: Spot[] = [];
  const wave = (): number => (random() - 0.5) * 0.5;
  // The four loops walk once around in one direction, and each stops short of the corner with
  // which the next begins. Out of order, the outline would cross itself.
  for (let a = COURT_EDGE; a < far; a++) inner.push([a, COURT_EDGE + wave()]);
  for (let a = COURT_EDGE; a < far; a++) inner.push([far + wave(), a]);
  for (let a = far; a > COURT_EDGE; a--) inner.push([a, far + wave()]);
  for (let a = far; a > COURT_EDGE; a--) inner.push([COURT_EDGE + wave(), a]);
  const outline = new Path2D();
  // On an empty path the first `lineTo` only sets the starting point.
  for (const [x, z] of inner) outline.lineTo(x, z);
  outline.closePath();
  // The wandering outline plus the full square: the even-odd rule fills what lies between them and
  // leaves the middle open.
  const ring = new Path2D(outline);
  ring.rect(0, 0, COURT_SIDE, COURT_SIDE);
  pen.globalAlpha = 0.86;
  pen.fillStyle = STRIP.sand;
  pen.fill(ring, 'evenodd');
  // Without this, all that follows would be painted faint as well.
  pen.globalAlpha = 1;
  for (let i = 0; i < 180; i++) {
    const [a, edge, far] = [COURT_SIDE * random(), (COURT_EDGE - 0.8) * random(), random() < 0.5];
    const across = far ? COURT_SIDE - edge : edge;
    // Half of the patches lie along the sides in x, half along those in z.
    const [x, z] = random() < 0.5 ? [a, across] : [across, a];
    glowBlot(pen, x, z, 0.3 + 0.9 * random() ** 2, STRIP.worn[i % 2] ?? STRIP.worn[0], 0.35);
  }
  pen.lineWidth = 0.28;
  pen.strokeStyle = STRIP.line;
  pen.stroke(outline);
  pen.fillStyle = STRIP.pebble;
  for (const [x, z] of inner) pen.fillRect(x - 0.12 + wave(), z - 0.12 + wave(), 0.2, 0.17);
}

// What is built

/** Beyond the edge a way goes on to its bridge. */
const onward = (v: number): number => (v < 1 ? -1 : v > COURT_SIDE - 1 ? COURT_SIDE + 1 : v);

/** Runs through the middles of its cells in soft bends. */
function trace(way: readonly number[]): Path2D {
  const line = new Path2D();
  const spots = way.map(
    (cell): Spot => [onward((cell % COURT_SIDE) + 0.5), onward(Math.floor(cell / COURT_SIDE) + 0.5)],
  );
  // Every third cell is enough, and leaving out the others smooths the stairs of a path on a grid.
  // The last one is kept so that the way still reaches its goal.
  const bends = spots.filter((_, i) => i % 3 === 0 || i === spots.length - 1);
  bends.forEach(([x, z], i) => {
    // The kept points pull the curve, which itself ends halfway to the next one, so the pieces
    // join without a kink. The last point has no next and stands in for it, so the line ends
    // exactly there.
    const [nx, nz] = bends[i + 1] ?? [x, z];
    if (i === 0) line.moveTo(x, z);
    else line.quadraticCurveTo(x, z, (x + nx) / 2, (z + nz) / 2);
  });
  return line;
}

/** Slabs in two rows, from the bridges to the stone. */
function paintRoads(pen: Pen, roads: readonly Path2D[]): void {
  // The stone leaves 0.15 of the bed on either side, the gaps of 0.09 let it through as joints,
  // and the thin middle line splits the slabs into two rows.
  for (const [style, width, dash] of [
    [ROAD.bed, 1.75, []],
    [ROAD.stone, 1.45, [0.62, 0.09]],
    [ROAD.middle, 0.09, []],
  ] as const) {
    pen.strokeStyle = style;
    pen.lineWidth = width;
    // Rounded ends would stick out of each dash by half the line's width, 0.725, and close the
    // gaps.
    pen.lineCap = dash.length ? 'butt' : 'round';
    // The last round has no dashes, which leaves the pen with solid lines for the plaza's joints.
    pen.setLineDash([...dash]);
    for (const road of roads) pen.stroke(road);
  }
}

function paintWays(pen: Pen, { ways, roads }: CourtWays): void {
  // The first `roads` entries of `ways` are the paved ones; the rest are paths of earth.
  const lines = ways.slice(roads).map(trace);
  for (const [style, width] of [
    [WAY.rim, 1.5],
    [WAY.earth, 1.1],
  ] as const) {
    pen.strokeStyle = style;
    pen.lineWidth = width;
    // All rims come before any earth, so that crossing paths run into each other without a border
    // between them.
    for (const line of lines) pen.stroke(line);
  }
  pen.strokeStyle = WAY.rut;
  pen.lineWidth = 0.4;
  for (const line of lines) pen.stroke(line);
  // The paved roads come last and cover the paths that meet them.
  paintRoads(pen, ways.slice(0, roads).map(trace));
}

/** Shells fall between the strip and the walls. */
function paintCraters(pen: Pen, { terr, occ }: CourtState, yard: Uint8Array): void {
  for (let i = 0; i < 20; i++) {
    // The spots depend on the crater's number alone. A new building removes a crater but doesn't
    // move the others.
    const [x, z] = [
      COURT_EDGE + chance(i, 7) * (COURT_SIDE - 2 * COURT_EDGE),
      COURT_EDGE + chance(i, 8) * (COURT_SIDE - 2 * COURT_EDGE),
    ];
    const cell = Math.floor(z) * COURT_SIDE + Math.floor(x);
    if (terr[cell] !== T_FLAT || yard[cell] || occ[cell] !== -1) continue;
    const r = 0.3 + 0.35 * chance(i, 9);
    disc(pen, CRATER.rim, x, z, 1.5 * r);
    disc(pen, CRATER.pit, x, z, r);
    disc(pen, CRATER.floor, x - 0.1, z - 0.1, 0.72 * r);
    for (let k = 0; k < 6; k++) {
      // Clods thrown out to between 1.5 and 2.4 radii. The offsets 10, 20 and 30 keep the three
      // draws of the six clods apart.
      const [turn, far] = [6.28 * chance(i, 10 + k), r * (1.5 + 0.9 * chance(i, 20 + k))];
      disc(pen, CRATER.rim, x + far * Math.cos(turn), z + far * Math.sin(turn), 0.12 + 0.12 * chance(i, 30 + k));
    }
  }
}

/** Earth that sieges have worn bare, most of all before the gates. */
function paintTrampled(pen: Pen, { b }: CourtState, yard: Uint8Array): void {
  const outside = (x: number, z: number): boolean => !yard[z * COURT_SIDE + x];
  // For each wall piece, one spot on every side that isn't yard. A gate reaches 2.6 cells out with
  // a radius of 1.95, a plain piece 1.7 with 1.275.
  const before = b.flatMap(({ sec, k, x, z }) => {
    if (sec < 0) return [];
    const away = k === 'gate' ? 2.6 : 1.7;
    const sides = [
      [1, 0],
      [-1, 0],
      [0, 1],
      [0, -1],
    ] as const;
    return sides.flatMap(([dx, dz]) =>
      outside(x + dx, z + dz) ? [{ x: x + 0.5 + away * dx, z: z + 0.5 + away * dz, r: 0.75 * away, n: x + 9 * z }] : [],
    );
  });
  for (const [style, size] of [
    [TRAMPLED.wide, 1.7],
    [TRAMPLED.near, 1],
  ] as const) {
    // `n` is the same for both colours, so the worn middle keeps its proportion to the wide patch
    // around it.
    for (const { x, z, r, n } of before) disc(pen, style, x, z, r * size * (0.75 + 0.5 * chance(n, 5)));
  }
}

/** Under the walls it goes on. */
const YARD_RIM = 0.4;

function paintYard(pen: Pen, yard: Uint8Array, random: () => number): void {
  const cells = cellsWhere((cell) => yard[cell] === 1);
  // A square of 1.8 on each cell: neighbours overlap, and the outer ones reach 0.4 beyond the
  // yard.
  const side = 1 + 2 * YARD_RIM;
  pen.fillStyle = YARD.earth;
  for (const cell of cells)
    pen.fillRect((cell % COURT_SIDE) - YARD_RIM, Math.floor(cell / COURT_SIDE) - YARD_RIM, side, side);
  // Paved, but for where a slab is missing; every second row begins half a slab later.
  for (const cell of cells) {
    // A loop of its own after all the earth, since the shifted slabs reach to x + 1.37, into the
    // next cell, whose earth would otherwise cover them.
    const [x, z] = [cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)];
    for (const half of [0, 0.5]) {
      if (random() < 0.16) continue;
      pen.fillStyle = YARD.slabs[Math.floor(4 * random())] ?? YARD.slabs[0];
      pen.fillRect(x + 0.03 + (half ? 0.4 : 0), z + half + 0.03, 0.94, 0.44);
    }
  }
}

/**
 * Radii from the outside in; the first is also the largest the plaza can be.
 */
const RINGS = [5.1, 4.1, 3.1] as const;

/** As wide as the walls leave it. */
function plazaRadius({ cx, cz }: CourtBuilding, b: readonly CourtBuilding[]): number {
  let least: number = RINGS[0];
  // A wall piece 4.9 from the stone leaves 4.9 - 0.7 = 4.2, so the rings at 4.1 and 3.1 are drawn
  // and the one at 5.1 is left out.
  for (const { sec, cx: x, cz: z } of b) if (sec >= 0) least = Math.min(least, Math.hypot(x - cx, z - cz) - 0.7);
  return least;
}

/** Flagstones in rings around the City Stone. */
function paintPlaza(pen: Pen, { cx, cz }: CourtBuilding, rim: number): void {
  for (const [fill, r] of [
    [PLAZA.rim, rim + 0.25],
    [PLAZA.stone, rim],
  ] as const) {
    pen.fillStyle = fill;
    pen.beginPath();
    pen.arc(cx, cz, r, 0, 2 * Math.PI);
    pen.fill();
  }
  pen.strokeStyle = PLAZA.joint;
  pen.lineWidth = 0.1;
  RINGS.forEach((r, ring) => {
    if (r > rim) return;
    // 22, 17 and 12 stones: fewer on the shorter rings, so that they stay of similar width.
    const stones = 22 - 5 * ring;
    pen.beginPath();
    pen.arc(cx, cz, r, 0, 2 * Math.PI);
    for (let i = 0; i < stones; i++) {
      // Every second ring is turned by half a stone, so that joints don't line up from ring to
      // ring.
      const a = (2 * Math.PI * (i + 0.5 * (ring % 2))) / stones;
      pen.moveTo(cx + r * Math.cos(a), cz + r * Math.sin(a));
      pen.lineTo(cx + (r - 1) * Math.cos(a), cz + (r - 1) * Math.sin(a));
    }
    pen.stroke();
  });
}

function paintPads(pen: Pen, b: readonly CourtBuilding[]): void {
  pen.fillStyle = PAD;
  pen.beginPath();
  for (const { k, sec, cx, cz, s } of b) {
    // Walls and traps get no pad, nor do the moat and the stone, which have their banks and their
    // plaza.
    if (sec >= 0 || k === 'moat' || k === 'hq' || isTrap(k)) continue;
    // Moves to where the ellipse begins; otherwise a line from the previous pad would join them
    // and be filled too.
    pen.moveTo(cx + 0.72 * s, cz);
    pen.ellipse(cx, cz, 0.72 * s, 0.68 * s, 0, 0, 2 * Math.PI);
  }
  // One fill for all pads, so that the half-clear colour doesn't darken where two overlap.
  pen.fill();
}

function paintBanks(pen: Pen, b: readonly CourtBuilding[]): void {
  const moats = b.filter(({ k }) => k === 'moat').map(({ x, z }) => z * COURT_SIDE + x);
  // The soft far bank goes first; the square below reaches 0.14 past its cell, so it borders the
  // water closely.
  lumps(pen, moats, 1, 0.2, BANK.far);
  pen.fillStyle = BANK.near;
  for (const cell of moats) pen.fillRect((cell % COURT_SIDE) - 0.14, Math.floor(cell / COURT_SIDE) - 0.14, 1.28, 1.28);
}

/** What lies there before anybody builds. One unit of the pen is a cell. */
export function* paintLand(pen: Pen, terr: Uint8Array): Generator<void> {
  // Grass and strip draw from the same sequence: one more draw in `paintGrass` changes the strip
  // too. `paintTerrain` takes none.
  const random = seededRandom(7);
  paintGrass(pen, random);
  yield;
  paintTerrain(pen, terr);
  yield;
  paintStrip(pen, random);
}

/** What people have made of it. */
export function paintBuilt(pen: Pen, state: CourtState, ways: CourtWays): void {
  const { b, stone } = state;
  // Paths and joints rely on this; `paintRoads` changes the cap for its slabs and ends with a
  // round one again.
  pen.lineCap = pen.lineJoin = 'round';
  // The yard must follow the trampled earth, whose wide patches spill over the walls into it.
  paintTrampled(pen, state, ways.yard);
  paintYard(pen, ways.yard, seededRandom(8));
  paintCraters(pen, state, ways.yard);
  paintWays(pen, ways);
  paintPads(pen, b);
  // Without a stone there is no plaza, and the rest is painted all the same.
  const hq = b[stone];
  if (hq) paintPlaza(pen, hq, plazaRadius(hq, b));
  paintBanks(pen, b);
}
