/*
 * Makes small scenery pieces as lists of shapes: stones, roots, bands, moss, grass, lotus flowers,
 * drops and sheets of falling water. Pieces without variation are plain functions, while those
 * that must differ come from springs(), whose makers close over one random generator and one
 * counter. Shape noise draws on the generator and paint seeds on the counter, so the order of
 * calls decides how each piece looks. Adding or moving a call changes the pieces made after it.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import {
  ballGeo,
  bladeGeometry,
  boulderGeometry,
  flatDisc,
  noisyRock,
  petalFan,
  torusArcGeo,
} from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { gradientPainter, rockPainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan } from '../../../../art/models/shapes/parts';
import { orientedLeaf, shadePainter } from '../kit';
import { grainPainter, rowSurface, streakPainter } from '../tubes';

/** What the mother of the falls is made of: river stones, roots, moss and falling water. */

export const ROOT = 0x8f6238;
export const ROOT_GRAIN = 0x5b3b20;
export const BAND = 0xd2a75e;
export const DEEP = 0x2a9cea;
export const FOAM = 0xecfcff;
export const WATER = 0x6ad0f6;
export const DARK_WATER = 0x1d68b4;
const MOSS = 0x7eba48;
const MOSS_SHADE = 0x3e7a34;
const LOTUS = 0xff7ebb;

/** In the shade, and in the light. */
const STONES = [
  [0x5c686e, 0x9ba8ac],
  [0x526070, 0x8c9cab],
  [0x656f68, 0xa6afa2],
  [0x62666a, 0xb4b6b0],
  [0x4c5a68, 0x8293a2],
] as const;

interface StoneOptions {
  /** Which of the five kinds of stone. */
  readonly c?: number;
  readonly rough?: number;
  readonly detail?: number;
  readonly flatTop?: number;
  readonly moss?: number;
  readonly rot?: Point3;
}

interface BandOptions {
  readonly t?: number;
  readonly seg?: number;
  readonly rot?: Point3;
  readonly scale?: number | Point3;
}

/**
 * Shapes and colours a sheet of water: bulge is how far the middle bows along dir, crease scales
 * the ripple between neighbouring columns, and streak is the amount of foam painted over it.
 */
interface SheetOptions {
  /** Where it bows out to. */
  readonly dir?: Point3;
  readonly bulge?: number;
  readonly crease?: number;
  readonly color?: number;
  readonly to?: number;
  readonly glow?: number;
  readonly wind?: number | readonly [number, number];
  readonly streak?: number;
}

interface DropOptions {
  readonly color?: number;
  readonly wind?: number;
  /** Small and far away: no glint. */
  readonly lite?: boolean;
}

export function orb(pos: Point3, radius: number): ShapePart[] {
  return [
    { geo: ballGeo(radius, 1), color: DEEP, pos, glow: 0.85 },
    { geo: ballGeo(0.5 * radius, 0), color: FOAM, pos, rot: [0.4, 0.3, 0], glow: 1 },
  ];
}

/**
 * The three rings of petals shrink, rise by about a hundredth and turn by 0.4 and 0.9, so that the
 * petals do not coincide. Those small lifts are fixed, while the other sizes follow the radius.
 */
export function lotus(x: number, y: number, z: number, radius = 0.2, turn = 0): ShapePart[] {
  return [
    {
      geo: flatDisc(1.25 * radius, 9, 0.5),
      color: 0x66b84e,
      pos: [x + 0.7 * radius, y - 0.01, z - 0.3 * radius],
      rot: [0.08, turn, -0.1],
    },
    { geo: petalFan(radius, 7, 0.5), color: LOTUS, pos: [x, y, z], rot: [0, turn, 0] },
    { geo: petalFan(0.68 * radius, 6, 1), color: 0xffb4dc, pos: [x, y + 0.012, z], rot: [0, turn + 0.4, 0] },
    { geo: petalFan(0.4 * radius, 5, 1.8), color: 0xfff0f8, pos: [x, y + 0.02, z], rot: [0, turn + 0.9, 0] },
    { geo: ballGeo(0.2 * radius, 0), color: 0xffd84a, pos: [x, y + 0.34 * radius, z], glow: 0.9 },
  ];
}

export function drop(pos: Point3, radius: number, { color = WATER, wind = 0, lite }: DropOptions = {}): PartList {
  // Heights are counted in radii above the centre. With a radius of 0.1 the tail of the drop runs
  // from 0.07 to 0.25 above it, starting inside the ball so that no seam shows.
  const up = (y: number): Point3 => addScaled(pos, [0, y, 0], radius);
  return [
    { geo: ballGeo(radius, lite ? 0 : 1), color, pos, scale: [1, 1.12, 1], glow: 0.9, wind },
    coneSpan(up(0.7), up(2.5), 0.72 * radius, color, { glow: 0.9, wind }),
    !lite && {
      geo: ballGeo(0.3 * radius, 0),
      color: FOAM,
      pos: addScaled(pos, [-0.4, 0.35, 0.6], radius),
      glow: 1,
      wind,
    },
  ];
}

export const leaf = (from: Point3, to: Point3, width: number, color = 0x9ccc5a, up: Point3 = [0, 1, 0]): ShapePart =>
  orientedLeaf(from, to, width, color, up, { to: 0x4a7a34, wind: [0, 0.6] });

/**
 * Taken from what springs() returns, so a new maker shows up here by itself.
 */
export type Springs = ReturnType<typeof springs>;

/** Makers that share one chance and one count, so that no two stones look the same. */
export function springs() {
  // Every call of springs() starts from the same number and a count of zero, so two sets of makers
  // used in the same order give matching pieces.
  const rng = makeRng(907);
  let count = 0;

  // The generator shapes the boulder and the counter seeds its paint: 3.7 for the first piece
  // made, 7.4 for a stone that comes second. The kind c must be from 0 to 4, as there is no
  // fallback for a missing pair of colours.
  function stone(pos: Point3, size: Point3, options: StoneOptions = {}): ShapePart {
    const { c = 0, rough = 0.15, detail = 1, flatTop = 0.9, moss = 0.2, rot } = options;
    const [sx, sy, sz] = size;
    const [low, color] = STONES[c] as (typeof STONES)[number];
    const geo = boulderGeometry(rng, { sx, sy, sz, rough, detail, flatTop });
    return { geo, color, pos, rot, paint: rockPainter(low, color, { moss, seed: 3.7 * ++count }) };
  }

  // Leaves the generator alone and only raises the count. Without r1 it tapers towards its end,
  // from 0.2 to 0.17 for instance.
  function root(from: Point3, to: Point3, radius: number, r1 = 0.85 * radius): ShapePart {
    return cylSpan(from, to, radius, ROOT, { r1, paint: grainPainter(ROOT_GRAIN, ROOT, { seed: ++count }) });
  }

  // A given rot replaces the default quarter turn about x as a whole, so callers who still want
  // that turn must include it.
  function band(pos: Point3, radius: number, options: BandOptions = {}): ShapePart {
    const { t = 0.035, seg = 10, rot = [RIGHT_ANGLE, 0, 0], scale } = options;
    const geo = torusArcGeo(radius, t, Math.PI * 2, seg);
    return { geo, color: BAND, pos, rot, scale, paint: shadePainter(0.14, ++count, 9) };
  }

  function mossMound(pos: Point3, radius: number, squash = 0.36): ShapePart {
    const geo = noisyRock(radius, rng, { jitter: 0.2, squash });
    return { geo, color: MOSS, pos, paint: gradientPainter(MOSS_SHADE, MOSS, ++count) };
  }

  // Five blades stand in a small ring, 1.26 apart, which is about a fifth of a circle. Adding x to
  // the turn makes tufts at different places face differently. Each blade draws once from the
  // generator for its height.
  function grass(x: number, y: number, z: number, size = 1): ShapePart[] {
    return Array.from({ length: 5 }, (_, j) => {
      const turn = 1.26 * j;
      return {
        geo: bladeGeometry(0.34 * size * (0.8 + 0.4 * rng()), 0.08 * size, 0.13 * size),
        color: 0xb8d86a,
        to: 0x4f8f3a,
        pos: [x + 0.05 * Math.cos(turn), y, z + 0.05 * Math.sin(turn)],
        rot: [0, turn + x, 0],
        wind: [0, 0.9],
      };
    });
  }

  // Reads the count without raising it, so a bead is turned according to how many counted pieces
  // came before, and adding beads leaves the paint of later pieces unchanged.
  function bead(pos: Point3, radius: number, wind = 0.5): ShapePart {
    return { geo: ballGeo(radius, 0), color: FOAM, pos, rot: [0.7 * count, 1.3 * count, 0], glow: 0.8, wind };
  }

  /** Falls from one row of points to another, bowed in its middle and rippled across. */
  function waterSheet(
    top: readonly Point3[],
    bottom: readonly Point3[],
    steps: number,
    options: SheetOptions = {},
  ): ShapePart {
    const { dir = [0, 0, -1], bulge = 0.15, crease = 1, color = WATER, to = DEEP } = options;
    const { glow = 0.45, wind = [0.8, 0.05], streak = 0.7 } = options;
    // There is one row more than steps, so that f reaches both 0 and 1; steps must be at least 1,
    // or f is not a number. The bow vanishes at both ends, which keeps the edges on the given
    // points.
    const rows = Array.from({ length: steps + 1 }, (_, row) => {
      const f = row / steps;
      const bow = Math.sin(Math.PI * f);
      return top.map((point, k) => {
        // Odd columns stand out and even ones sink in. Halfway down, with the default bulge of
        // 0.15, they bow by 0.21 and 0.12. Each top point also needs a partner in bottom.
        const ripple = crease * (k % 2 ? 0.06 : -0.03);
        return addScaled(lerpPoint(point, bottom[k] as Point3, f), dir, bow * (bulge + ripple));
      });
    });
    const paint = streakPainter(FOAM, { seed: ++count, amount: streak });
    return { geo: rowSurface(rows), color, to, glow, wind, paint };
  }

  // The generator is handed out too, so a caller's own draws come from the same sequence and shift
  // the shapes made later.
  return { rng, stone, root, band, mossMound, grass, bead, waterSheet };
}
