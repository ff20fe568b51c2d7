/*
 * Strews the ground at a broken gate with debris. The generator wreck goes through fixed and
 * scattered places, checks them with the yard's free, and lets the helpers add shapes to one mesh
 * builder and flames to one shared list. Helpers reckon in aside and out and turn these into world
 * points through at. Chance comes from hash01 on fixed seeds, so the same yard gives the same
 * wreck. It pauses between pieces, and the fires arrive as its return value once it has run to its
 * end.
 */
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { TAU } from '../../core/math';
import { KEEP_WORLD_THEMES, WOOD_COLOR } from '../../core/tables/keepcolors';
import { hash01, type KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import { stoneOf } from './pieces';
import { FIELD } from './siegeearth';
import type { Fire } from './siegesmoke';

/** What lies behind a broken gate: its stones and beams, a burning cart, stakes, braziers, shields and arrows. */

const WOOD = toColour(WOOD_COLOR);
const PALE = toColour([176, 132, 84]);
const CHARRED = toColour([52, 38, 32]);
const IRON = toColour([74, 68, 66]);
const FEATHER = toColour([236, 226, 206]);
/**
 * The order counts: shields pick by seed, but the leaning shield takes the second and the fallen
 * banner's stripe the third.
 */
const TABARDS = [toColour([58, 104, 190]), toColour([196, 56, 44]), toColour([214, 170, 72])] as const;

/** So far aside and out, from the fight's middle; `free` tells whether a thing so wide can stand there. */
export interface Yard {
  readonly k: 0 | 1;
  /** The keep's own roads, from corner to corner. */
  readonly roads: readonly {
    readonly way: readonly (readonly [aside: number, out: number])[];
    readonly wide: number;
  }[];
  /** The middle of the gate's inner face. */
  readonly gate: readonly [aside: number, out: number];
  at(aside: number, out: number, y?: number): Point3;
  free(aside: number, out: number, r: number): boolean;
}

interface Work extends Yard {
  readonly solid: KeepMeshBuilder;
  readonly fires: Fire[];
}

/**
 * Takes just x and z from the mapped point; the height is y plus 0.3 of the radius, so bigger
 * stones sit higher.
 */
function stone({ solid, at }: Work, aside: number, out: number, y: number, r: number, tone: Rgb, seed: number): void {
  const [x, , z] = at(aside, out);
  solid.gem(x, y + 0.3 * r, z, r, 0.62 * r, tone, 5 + (Math.floor(9 * seed) % 2), 0.5 * r, 9 * seed);
}

/** A heap of the gatehouse's blocks with beams that stick out of it. */
function heap(work: Work, aside: number, out: number, wide: number, seed: number): void {
  const { k, solid, at } = work;
  const block = stoneOf(KEEP_WORLD_THEMES[k]);
  for (let i = 0; i < 13; i++) {
    // The root spreads the blocks evenly over the ellipse, where a plain hash would crowd them in
    // the middle: 0.25 becomes 0.5.
    const [a, far] = [TAU * hash01(seed + 1.9 * i), Math.sqrt(hash01(seed + 3.3 * i))];
    // Blocks shrink outward: 0.85 in the middle and 0.35 at the edge, times a factor from 0.6 to
    // 1.2.
    const r = (0.85 - 0.5 * far) * (0.6 + 0.6 * hash01(seed + 5.7 * i));
    const tone = scaleColour(block, 0.72 + 0.34 * hash01(seed + i));
    // Raises the inner blocks by up to 0.99; from 0.9 of the way out they lie on the ground.
    const high = Math.max(0, 0.9 - far) * 1.1 * hash01(seed + 2.1 * i);
    stone(
      work,
      aside + wide * far * Math.cos(a),
      out + 0.7 * wide * far * Math.sin(a),
      high,
      r,
      tone,
      hash01(i + seed),
    );
  }
  for (let i = 0; i < 4; i++) {
    const a = TAU * hash01(seed + 7.7 * i);
    const long = 1.8 + 1.6 * hash01(seed + 4.1 * i);
    const foot = at(aside + 0.4 * i - 0.8, out, 0.1);
    const head = at(aside + long * Math.cos(a), out + 0.6 * long * Math.sin(a), 1.2 + 1.5 * hash01(seed + 8.3 * i));
    solid.beam(foot, head, 0.24, 0.24, i % 2 ? WOOD : CHARRED);
  }
}

/** A leaf of the gate, thrown down over stones. */
function fallenLeaf({ solid, at }: Work, aside: number, out: number): void {
  for (let i = 0; i < 5; i++) {
    const u = aside + 0.66 * i;
    // Cuts the lower ends of some planks short, so that the leaf looks broken; the fourth ends 1.1
    // early.
    const short = [0, 0.5, 0, 1.1, 0.3][i] as number;
    solid.beam(
      at(u, out + 1.7, 0.95),
      at(u + 0.25, out - 2.1 + short, 0.12),
      0.6,
      0.18,
      i % 2 ? WOOD : scaleColour(WOOD, 0.82),
    );
  }
  for (const v of [-1, 0.9]) {
    // An uncut plank rises 0.83 over 3.8, about 0.22 for each unit of out, and is 0.58 high at v =
    // 0. The irons follow that slope from 0.63, so they lie along the leaf; change one and the
    // other must follow.
    const y = 0.63 + 0.22 * v;
    solid.beam(at(aside - 0.3, out + v, y), at(aside + 3.1, out + v, y), 0.26, 0.1, IRON);
  }
}

/** Crossed stakes on a log. */
function stakes({ solid, at }: Work, aside: number, out: number, long: number, turn: number): void {
  const [c, s] = [Math.cos(turn), Math.sin(turn)];
  // The log's own frame, turned by turn: u runs along it, v across.
  const on = (u: number, v: number, y: number): Point3 => at(aside + u * c - v * s, out + u * s + v * c, y);
  solid.beam(on(-long / 2, 0, 0.75), on(long / 2, 0, 0.75), 0.3, 0.3, WOOD);
  // A log of 4.6 gets seven stakes, from u = -1.95 to 1.77. Their sides alternate, so neighbours
  // cross. A stake climbs from 0 to 1.75 over 1.9 and is about 0.69 high above the log's axis,
  // which lies at 0.75, so it seems to rest in the log.
  for (let u = -long / 2 + 0.35, i = 0; u < long / 2; u += 0.62, i++) {
    const side = i % 2 ? 1 : -1;
    const tip = on(u, 1.15 * side, 1.75);
    solid.beam(on(u, -0.75 * side, 0), tip, 0.17, 0.17, i % 3 ? PALE : WOOD);
  }
}

/**
 * Draws a circle in the plane of u and v, which are directions in the world. They aren't
 * normalised here, so their lengths scale the wheel, and it is round only if they are equally long
 * and at right angles.
 */
function wheel({ solid }: Work, middle: Point3, u: Point3, v: Point3, r: number, tone: Rgb): void {
  const on = (a: number, far = r): Point3 => [
    middle[0] + far * (u[0] * Math.cos(a) + v[0] * Math.sin(a)),
    middle[1] + far * (u[1] * Math.cos(a) + v[1] * Math.sin(a)),
    middle[2] + far * (u[2] * Math.cos(a) + v[2] * Math.sin(a)),
  ];
  for (let i = 0; i < 10; i++) solid.beam(on((i / 10) * TAU), on(((i + 1) / 10) * TAU), 0.17, 0.17, tone);
  // Three beams across the whole wheel make six spokes.
  for (let i = 0; i < 3; i++) solid.beam(on((i / 6) * TAU), on((i / 6 + 0.5) * TAU), 0.1, 0.1, tone);
}

/** A cart lies on one wheel and burns. */
function cart(work: Work, aside: number, out: number, way: 1 | -1): void {
  const { solid, at, fires } = work;
  // Mirrors the cart by way and tilts it: height grows by 0.28 for each unit of v, so the side at
  // v = -1.1 stays low while the one at 1.1 is lifted by 0.59.
  const on = (u: number, v: number, y: number): Point3 => at(aside + way * u, out + v, y + 0.28 * (v + 1));
  for (let i = 0; i < 5; i++) {
    const v = -0.9 + 0.45 * i;
    solid.beam(on(-1.7, v, 0.7), on(1.7, v, 0.7), 0.42, 0.12, i % 2 ? CHARRED : scaleColour(WOOD, 0.6));
  }
  for (const v of [-1.1, 1.1]) {
    for (const y of [1, 1.4]) solid.beam(on(-1.7, v, y), on(1.5 - 0.5 * y, v, y), 0.1, 0.26, CHARRED);
    for (const u of [-1.6, 0, 1.2]) solid.beam(on(u, v, 0.6), on(u, v, 1.7), 0.13, 0.13, scaleColour(WOOD, 0.7));
  }
  solid.beam(on(1.6, 0, 0.7), on(3.6, 0.3, 0), 0.16, 0.16, scaleColour(WOOD, 0.7));
  // The wheels need directions, but at gives places, so a direction is the difference of two
  // mapped points.
  const [origin, along] = [at(0, 0), at(way, 0)];
  const u: Point3 = [along[0] - origin[0], 0, along[2] - origin[2]];
  wheel(work, on(-0.7, 1.35, 0.75), u, [0, 1, 0], 0.85, CHARRED);
  // The other has come off.
  const far = at(0, 1);
  // With just 0.12 of height in its second direction it lies almost flat: its rim runs from about
  // 0.04 to 0.24 above the ground.
  wheel(work, at(aside + way * 2.5, out - 1.9, 0.14), u, [far[0] - origin[0], 0.12, far[2] - origin[2]], 0.85, WOOD);
  fires.push(
    { at: at(aside - 0.5 * way, out, 1.1), size: 1.25 },
    { at: at(aside + 0.8 * way, out + 0.2, 1), size: 0.9 },
  );
}

function brazier({ solid, at, fires }: Work, aside: number, out: number): void {
  const [x, , z] = at(aside, out);
  // The legs lean inward past the axis and cross at a height of about 1.02, just under the bowl,
  // which begins at 1.15.
  for (let i = 0; i < 3; i++) {
    const a = (i / 3) * TAU + 0.4;
    solid.beam(
      [x + 0.62 * Math.cos(a), 0, z + 0.62 * Math.sin(a)],
      [x - 0.2 * Math.cos(a), 1.35, z - 0.2 * Math.sin(a)],
      0.1,
      0.1,
      IRON,
    );
  }
  solid.frustum(x, z, 0.28, 0.66, 1.15, 0.5, IRON, 8);
  // The bowl's rim is at 1.65, so the fire starts a little inside it.
  fires.push({ at: [x, 1.55, z], size: 0.62 });
}

/** Thrown down by who fled or fell: a round face with a rim and a boss. */
function shield({ solid, at }: Work, aside: number, out: number, seed: number): void {
  const tone = scaleColour(TABARDS[Math.floor(3 * seed) % 3] as Rgb, 0.7);
  const [turn, lean] = [TAU * seed, 0.12 + 0.35 * hash01(9 * seed)];
  const r = 0.52;
  // Tilts the disc about its lowest point, which stays at 0.08; with the greatest lean of 0.47 the
  // opposite edge reaches 0.57. The turn changes the place but not the height, so it sets which
  // way the shield leans.
  const on = (a: number, far: number, up = 0): Point3 => {
    const [p, q] = [far * Math.cos(a + turn), far * Math.sin(a + turn)];
    return at(aside + p, out + q, 0.08 + lean * (r + far * Math.cos(a)) + up);
  };
  const up: Point3 = [0, 1, 0];
  for (let i = 0; i < 9; i++) {
    // A piece is broken out.
    if (seed > 0.5 && i === 2) continue;
    const [a, b] = [(i / 9) * TAU, ((i + 1) / 9) * TAU];
    solid.triN(on(a, 0.8 * r), on(b, 0.8 * r), on(0, 0, 0.08), up, i % 4 < 2 ? tone : scaleColour(WOOD, 0.9));
    solid.quadN(on(a, 0.8 * r), on(b, 0.8 * r), on(b, r), on(a, r), up, IRON);
  }
}

/** Stuck in the ground, as the volley came. */
function arrow({ solid, at }: Work, aside: number, out: number, seed: number): void {
  const [u, v] = [0.28 + 0.25 * seed, 0.3 * hash01(7 * seed) - 0.1];
  const long = 0.8;
  solid.beam(at(aside, out), at(aside + u, out + v, long), 0.045, 0.045, WOOD);
  // Two feathers cross on the shaft, one wide along aside and one along out. They run from 0.78 to
  // 1.02 of its length, a little past the end, and are laid twice with opposite normals to face
  // both ways.
  for (const [p, q] of [
    [0.055, 0],
    [0, 0.055],
  ] as const) {
    const [low, high] = [0.78, 1.02];
    const corner = (k: number, side: number): Point3 => at(aside + k * u + side * p, out + k * v + side * q, k * long);
    solid.quadN(corner(low, -1), corner(low, 1), corner(high, 1), corner(high, -1), [0.4, 0.5, 0.4], FEATHER);
    solid.quadN(corner(low, -1), corner(low, 1), corner(high, 1), corner(high, -1), [-0.4, -0.5, -0.4], FEATHER);
  }
}

/** A banner that still stands, in rags, on a pole that leans. */
function rags({ solid, at }: Work, aside: number, out: number, tone: Rgb): void {
  // The pole leans by 0.16 aside for each unit of height, so its top is 0.8 off its foot. The
  // cloth's points below repeat this lean and would leave the pole without it.
  const on = (u: number, y: number): Point3 => at(aside + u + 0.16 * y, out - 0.05 * u, y);
  solid.beam(on(0, 0), on(0, 5), 0.13, 0.13, WOOD);
  solid.beam(on(-0.1, 4.75), on(2, 4.6), 0.1, 0.1, WOOD);
  // Heights of the lower hem at the five edges of four strips. Neighbours share an edge, here and
  // in sway, so the cloth stays joined while odd edges swing out into folds.
  const torn = [2.1, 3.1, 1.7, 2.7, 3.5];
  const sway = (i: number): number => 0.16 * (i % 2);
  for (let i = 0; i < 4; i++) {
    const [u, w] = [0.1 + 0.46 * i, 0.1 + 0.46 * (i + 1)];
    const point = (x: number, y: number, n: number): Point3 => at(aside + x + 0.16 * y, out - 0.05 * x + sway(n), y);
    const face = [
      point(u, 4.7, i),
      point(w, 4.65, i + 1),
      point(w, torn[i + 1] as number, i + 1),
      point(u, torn[i] as number, i),
    ] as const;
    const [n, back] = [at(0, 1), at(0, 0)];
    const hint: Point3 = [n[0] - back[0], 0, n[2] - back[2]];
    const shade = scaleColour(tone, i % 2 ? 1 : 0.8);
    solid.quadN(...face, hint, shade);
    solid.quadN(...face, [-hint[0], 0, -hint[2]], shade);
  }
}

/** How far the heaps are from the gate's middle, so that one comes through, and how near to the fight at most. */
const BESIDE = 5.6;
const LEAST = 11;
/** Left standing in the ground by those who took up swords. */
function spears({ solid, at }: Work, aside: number, out: number): void {
  for (let i = 0; i < 6; i++) {
    // No seed comes in, so both groups of spears have the same spacing and lean.
    const [u, v] = [aside + 0.55 * (i - 2.5), out + 0.5 * hash01(3.1 * i)];
    const [lean, back, long] = [0.9 * (hash01(5.3 * i) - 0.5), 0.5 * hash01(7.9 * i), 2.5 + 0.5 * hash01(2.7 * i)];
    const head = at(u + lean, v + back, long);
    solid.beam(at(u, v), head, 0.1, 0.1, i % 2 ? PALE : WOOD);
    solid.gem(head[0], head[1] + 0.15, head[2], 0.13, 0.4, scaleColour(IRON, 2), 4, 0.15);
  }
}

/** It fell with who bore it: the pole on the ground, the cloth in folds beside it. */
function fallenBanner({ k, solid, at }: Work, aside: number, out: number, way: 1 | -1): void {
  const tone = toColour(KEEP_WORLD_THEMES[k].roof, 1.35);
  // A skewed frame: u runs along the pole and v across it, with negative v on the cloth's side;
  // way mirrors it.
  const on = (u: number, v: number, y: number): Point3 => at(aside + way * (u + 0.25 * v), out + v - 0.28 * u, y);
  solid.beam(on(-3.4, 0, 0.12), on(2.6, 0, 0.42), 0.18, 0.18, WOOD);
  const head = on(2.85, 0, 0.44);
  solid.gem(head[0], head[1], head[2], 0.24, 0.22, FEATHER, 4);
  // Both tables hold seven edges for six strips. Folds alternate between high and low, and the
  // values in torn must stay below -0.8, where the coloured stripe ends, or the last band would
  // fold back over it.
  const folds = [0.36, 0.14, 0.46, 0.12, 0.38, 0.1, 0.26];
  const torn = [-2.7, -2.2, -3, -2.5, -3.2, -2.1, -2.8];
  const up: Point3 = [0, 1, 0];
  for (let i = 0; i < 6; i++) {
    const [u, w] = [-1.2 + 0.6 * i, -0.6 + 0.6 * i];
    const [y, z] = [folds[i], folds[i + 1]] as [number, number];
    const [low, deep] = [torn[i], torn[i + 1]] as [number, number];
    const shade = i % 2 ? 1 : 0.74;
    solid.quadN(on(u, 0, y), on(w, 0, z), on(w, -0.5, z), on(u, -0.5, y), up, scaleColour(tone, shade));
    solid.quadN(on(u, -0.5, y), on(w, -0.5, z), on(w, -0.8, z), on(u, -0.8, y), up, scaleColour(TABARDS[2], shade));
    solid.quadN(on(u, -0.8, y), on(w, -0.8, z), on(w, deep, 0.1), on(u, low, 0.1), up, scaleColour(tone, shade));
  }
}

/** A barrel that still stands, and a great shield that leans on it. */
function barrel({ solid, at }: Work, aside: number, out: number): void {
  const [x, , z] = at(aside, out);
  const stave = scaleColour(WOOD, 1.45);
  // Two halves, 0.62 wide at the ends and 0.78 in the middle, make the belly. The lid ends at
  // 1.52, below the rim at 1.6, and hoops of 0.74 stand out from staves of about 0.68 to 0.71.
  solid.frustum(x, z, 0.62, 0.78, 0, 0.8, stave, 10);
  solid.frustum(x, z, 0.78, 0.62, 0.8, 0.8, stave, 10);
  solid.cyl(x, z, 0.6, 1.4, 0.12, stave, 10, scaleColour(WOOD, 0.7));
  for (const y of [0.3, 1.15]) solid.cyl(x, z, 0.74, y, 0.14, IRON, 10, IRON);
  // The shield's own plane: for each unit of v it rises 0.88 and goes 0.42 back toward the barrel.
  const on = (u: number, v: number): Point3 => at(aside - 1.5 + u + 0.1 * v, out - 1.7 + 0.42 * v, 0.04 + 0.88 * v);
  const [near, far] = [at(0, -1), at(0, 0)];
  const toward: Point3 = [near[0] - far[0], 0.5, near[2] - far[2]];
  const rim = [
    [0, 0],
    [0.62, 0.42],
    [0.86, 1],
    [0.86, 1.7],
    [0, 1.86],
    [-0.86, 1.7],
    [-0.86, 1],
    [-0.62, 0.42],
  ] as const;
  const middle = on(0, 0.95);
  for (let i = 0; i < rim.length; i++) {
    const [[au, av], [bu, bv]] = [rim[i], rim[(i + 1) % rim.length]] as [
      readonly [number, number],
      readonly [number, number],
    ];
    // Quarters the shield: an edge counts as right if its middle has u above 0 and as upper if v
    // is above 1, hence the sum above 2. Right and upper, or left and lower, take the tabard's
    // colour, the others the pale one.
    const tone = au + bu > 0 === av + bv > 2 ? TABARDS[1] : FEATHER;
    solid.triN(on(au, av), on(bu, bv), middle, toward, tone);
    solid.beam(on(au, av), on(bu, bv), 0.11, 0.11, IRON);
  }
}

/** Places beside the fight, the wanted ones first. */
const CARTS = [
  [-23, -4, -1],
  [23, -4, 1],
  [-25, 3, -1],
  [25, 3, 1],
] as const;
/** Near the camera, at the picture's edges. */
const BANNERS = [[-23.5, -9]] as const;
/** In the picture's lower corners, below everybody's place. */
export const FRAME = [
  [-14.3, -13.4],
  [15.8, -15],
] as const;
const SPEARS = [
  [21, -13.5],
  [-17, 9.5],
] as const;
/**
 * Aside, out, the log's length and its turn in radians.
 */
const STAKES = [
  [-21.5, 6.5, 4.6, 0.3],
  [22, 7, 4.6, -0.35],
  [21.5, -7.5, 4, 0.5],
  [-19, -10, 4, -0.5],
] as const;
const BRAZIERS = [
  [-10.5, 13.2],
  [10.5, 13.2],
  [20.5, 0.5],
] as const;

/** Answers what burns. */
export function* wreck(yard: Yard, solid: KeepMeshBuilder): Generator<void, readonly Fire[]> {
  const fires: Fire[] = [];
  // The spread copies own properties and the helpers call at and free detached, so a yard has to
  // be a plain object whose functions do without this.
  const work: Work = { ...yard, solid, fires };
  const { gate, at, free, k } = yard;
  const [middle, face] = gate;
  for (const side of [-1, 1]) {
    // Before the gate's towers.
    const aside = middle + BESIDE * side;
    let out = face;
    // Moves from the gate's face toward the fight until the heap has room. From a face at 14 it
    // tries 14 to 11.5 in halves, then settles at 11 without asking; a face at 11 or nearer is
    // taken as it is.
    while (out > LEAST && !free(aside, out, 1.5)) out -= 0.5;
    heap(work, aside, out, 2.4, 3.1 + side);
    if (side < 0) rags(work, aside - 0.6, out + 0.4, toColour(KEEP_WORLD_THEMES[k].roof, 1.3));
    fires.push({ at: at(aside + 0.5 * side, out, 0.8), size: 1.1, cold: side < 0 });
    yield;
  }
  // The leaf reaches from 0.3 before its start to 3.1 after it, so starting 1.5 aside puts it
  // roughly in the middle of the passage.
  fallenLeaf(work, middle - 1.5, face - 1.5);
  yield;
  for (const [aside, out] of BANNERS) {
    if (free(aside, out, 0.5)) rags(work, aside, out, toColour(KEEP_WORLD_THEMES[k].roof, 1.3));
  }
  for (const [aside, out] of SPEARS) if (free(aside, out, 1)) spears(work, aside, out);
  // One cart at most: the first place with room wins, and without one there is neither cart nor
  // its fires.
  const place = CARTS.find(([aside, out]) => free(aside, out, 2.2));
  if (place) cart(work, place[0], place[1], place[2]);
  yield;
  for (const [aside, out, long, turn] of STAKES) if (free(aside, out, 1.8)) stakes(work, aside, out, long, turn);
  yield;
  for (const [aside, out] of BRAZIERS) if (free(aside, out, 0.8)) brazier(work, aside, out);
  yield;
  // The order in FRAME matters: the banner goes to the first place, the barrel to the second.
  const [left, right] = FRAME;
  if (free(left[0], left[1], 2)) fallenBanner(work, left[0], left[1], 1);
  if (free(right[0], right[1], 1)) barrel(work, right[0], right[1]);
  // The index decides what falls where: of 46 places 6 are for shields, 12 for stones and 28 for
  // pairs of arrows, less those that aren't free.
  for (let i = 0; i < 46; i++) {
    const [a, far] = [TAU * hash01(2.7 * i + 1), Math.sqrt(hash01(4.9 * i + 2))];
    const [aside, out] = [FIELD.wide * far * Math.cos(a), FIELD.deep * far * Math.sin(a)];
    const seed = hash01(8.3 * i);
    if (!free(aside, out, 0.3)) continue;
    if (i % 8 === 0) shield(work, aside, out, seed);
    else if (i % 4 === 1)
      stone(work, aside, out, -0.1, 0.16 + 0.3 * seed, scaleColour(stoneOf(KEEP_WORLD_THEMES[k]), 0.75), seed);
    else {
      // A volley falls close together.
      for (let n = 0; n < 2; n++) arrow(work, aside + 0.9 * n * seed, out + 0.7 * n, hash01(3 * i + n));
    }
    if (i % 12 === 0) yield;
  }
  return fires;
}
