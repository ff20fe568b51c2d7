/*
 * Holds the arena's palette, helpers that bend or place geometry round its circle, and small props
 * modelled about their own origin. ringSweep, placeOnRing and awningBay share one angle
 * convention, so a single angle means the same spot for all three. An awning starts as plain
 * corner points, which bothSides doubles into two-faced triangles and clothPart turns into
 * coloured geometry. The props come back as lists of parts for the caller to place.
 */
import { BufferAttribute, BufferGeometry, LatheGeometry, Vector2 } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GOLD_COLOR, IRON_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals, prismPart } from './kit/solids';
import { ringSet } from './towerdeck';

/** Colours and pieces of the arena. Angles run from +z toward +x: its gate is at a quarter turn. */

const { CLOTH, PLANK, STONE } = DETAIL_MAT;

export const ARENA_STONE = 0xd9c8a4;
export const ARENA_STONE_ALT = 0xc6b28c;
export const ARENA_TRIM = 0xe8dcc0;
export const ARENA_PLINTH = 0xa28e70;
/**
 * Also colours the arch ring and the tower roofs of the stone gate, so a change here reaches
 * further than the caps.
 */
export const ARENA_CAP = 0xb86448;
export const ARENA_MARBLE = 0xf6f0e6;
export const ARENA_PLASTER = 0xd6a67c;
export const ARENA_OPENING = 0x2e2622;
export const ARENA_SAND = 0xe8d29c;
export const ARENA_SAND_WOOD = 0xdcc08c;
export const ARENA_PATH = 0xccb27e;
export const ARENA_PLANK = 0xac7c48;
export const ARENA_PLANK_ALT = 0x966a3e;
export const ARENA_TIMBER = 0x6e4a2a;
export const ARENA_BENCH = 0x9c7046;
export const ARENA_BANNER = 0xbc362c;
export const ARENA_BANNER_ALT = 0x2e5e9e;
export const ARENA_AWNING = 0xf4ead6;
const GONG = 0xe0a83a;
/**
 * The first two repeat the values of ARENA_BANNER and ARENA_BANNER_ALT as literals, so a new
 * banner colour has to be entered here as well.
 */
export const ARENA_CLOTHS = [0xbc362c, 0x2e5e9e, 0xe0a628, 0x4c8c4e] as const;

type RingProfile = readonly (readonly [radius: number, height: number])[];

/** A profile turned about the middle over a part of the circle; one that rises looks outward. */
export function ringSweep(
  profile: RingProfile,
  color: number,
  start: number,
  sweep: number,
  segments: number,
  m: number = STONE,
): BufferGeometry {
  // LatheGeometry reads x as the distance from the axis and y as the height, so each pair passes
  // straight through.
  const points = profile.map(([radius, height]) => new Vector2(radius, height));
  // The segments divide the sweep and not the full circle: 6 segments over a quarter turn give
  // facets of 15 degrees.
  return flatNormals(coloredMesh(new LatheGeometry(points, segments, start, sweep), color, { m }));
}

/** Sets parts that face +x onto the circle, facing outward. */
export const placeOnRing = <T extends BufferGeometry[]>(parts: T, angle: number, radius: number, height = 0): T =>
  ringSet(parts, RIGHT_ANGLE - angle, radius, height);

// Awnings

interface Slope {
  /**
   * The cloth's edge at t = 0, away from the middle.
   */
  readonly outer: readonly [radius: number, height: number];
  /**
   * The edge at t = 1, where the flap hangs.
   */
  readonly inner: readonly [radius: number, height: number];
}

/** Two stripes of cloth over a part of the circle, sagging toward the middle, each with a flap in the other's colour. */
export function awningBay(
  from: number,
  to: number,
  { outer, inner }: Slope,
  colors: readonly [number, number],
): BufferGeometry[] {
  // A point on the cloth: t runs from the outer edge to the inner one. The sag is zero at both
  // edges and 0.13 halfway, so edges at heights 2 and 1.6 give 1.8 - 0.13 = 1.67 at t = 0.5. The
  // drop lowers a point without moving it sideways.
  const at = (angle: number, t: number, drop = 0): Point3 => {
    const radius = outer[0] + (inner[0] - outer[0]) * t;
    const height = outer[1] + (inner[1] - outer[1]) * t - 0.13 * Math.sin(Math.PI * t);
    // Sine for x and cosine for z match LatheGeometry, so awnings line up with ringSweep; a
    // quarter turn lands on +x.
    return [radius * Math.sin(angle), height - drop, radius * Math.cos(angle)];
  };
  const half = (to - from) / 2;
  return [0, 1].flatMap((stripe) => {
    // Each stripe takes half the bay: from 0 to 0.4 they cover 0 to 0.2 and 0.2 to 0.4, and meet
    // on the same angle.
    const [a, b] = [from + stripe * half, from + (stripe + 1) * half];
    const sheet: Point3[] = [];
    // Three flat strips stand in for the curve. One strip's far edge is the next one's near edge,
    // so no gap opens between them.
    for (let step = 0; step < 3; step++) {
      const [near, far] = [step / 3, (step + 1) / 3];
      sheet.push(...bothSides(at(a, near), at(b, near), at(b, far), at(a, far)));
    }
    // Hangs from the inner edge, 0.15 deep at one end and 0.11 at the other, which gives
    // neighbouring flaps a jagged lower line.
    const flap = bothSides(at(a, 1), at(b, 1), at(b, 1, 0.11), at(a, 1, 0.15));
    return [clothPart(sheet, colors[stripe] ?? colors[0]), clothPart(flap, colors[1 - stripe] ?? colors[1])];
  });
}

/**
 * Splits a four-cornered sheet into two triangles and repeats them with the winding reversed, so
 * the cloth shows from above and below even when back faces are culled. The corners must go round
 * the edge in order.
 */
const bothSides = (a: Point3, b: Point3, c: Point3, d: Point3): Point3[] => [a, b, c, a, c, d, a, c, b, a, d, c];

/**
 * There is no index, so every three corners in a row form one triangle and the number of corners
 * must be a multiple of three.
 */
function clothPart(corners: readonly Point3[], color: number): BufferGeometry {
  const raw = new BufferGeometry();
  raw.setAttribute('position', new BufferAttribute(new Float32Array(corners.flat()), 3));
  return coloredMesh(flatNormals(raw), color, { m: CLOTH });
}

/**
 * Stands on the ground at the origin; the tip starts 0.01 below the top of the pole, so no gap
 * shows.
 */
export const awningPole = (high: number, color: number): BufferGeometry[] => [
  drumAt(0.03, 0.04, high, 6, color, 0, high / 2, 0, { m: PLANK }),
  coneAt(0.05, 0.12, 5, ARENA_BANNER, 0, high + 0.05, 0),
];

// Furniture

/** A small hanging with a point, facing +x. */
export const podiumBanner = (color: number): BufferGeometry[] => [
  boxAt(0.02, 0.02, 0.24, GOLD_COLOR, 0.015, 0.11, 0),
  prismPart([[-0.1, 0.1], [-0.1, -0.06], [0, -0.13], [0.1, -0.06], [0.1, 0.1]], 0.015, color, { x: 0.012, ry: RIGHT_ANGLE, m: CLOTH }), // biome-ignore format: one cloth
  boxAt(0.02, 0.05, 0.05, GOLD_COLOR, 0.018, 0, 0, { rx: Math.PI / 4 }),
];

/** A bale of straw, tied twice. */
export const hayBale = (x: number, z: number, ry: number): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.34, 0.28, 0.5, 0xd8b45c, 0, 0.14, 0, { m: DETAIL_MAT.THATCH }),
      ...SIDES.map((side) => boxAt(0.35, 0.29, 0.03, 0x8a6234, 0, 0.142, 0.13 * side)),
    ],
    { x, y: 0.06, z, ry },
  );

/**
 * Faces +x, with the discs tipped over from lying flat. The cord spans 0.89 to 1.03 and so joins
 * the disc's upper rim, 0.64 + 0.25, to the beam; moving the disc means moving the cord too. The
 * beater leans beside the post on the +z side.
 */
export const arenaGong = (): BufferGeometry[] => [
  ...SIDES.flatMap((side) => [
    boxAt(0.07, 1.05, 0.07, ARENA_TIMBER, 0, 0.525, 0.32 * side, { m: PLANK }),
    boxAt(0.2, 0.06, 0.12, ARENA_TIMBER, 0, 0.03, 0.32 * side, { m: PLANK }),
  ]),
  boxAt(0.09, 0.08, 0.82, ARENA_BANNER, 0, 1.06, 0),
  boxAt(0.12, 0.04, 0.88, GOLD_COLOR, 0, 1.11, 0),
  drumAt(0.008, 0.008, 0.14, 4, IRON_COLOR, 0, 0.96, 0),
  drumAt(0.25, 0.25, 0.035, 14, GONG, 0, 0.64, 0, { rz: -RIGHT_ANGLE }),
  drumAt(0.12, 0.12, 0.04, 12, 0xd8a848, 0.01, 0.64, 0, { rz: -RIGHT_ANGLE }),
  drumAt(0.02, 0.02, 0.5, 5, ARENA_TIMBER, 0.12, 0.25, 0.42, { rz: -0.25 }),
  ballAt(0.06, ARENA_AWNING, 0.18, 0.48, 0.42),
];

/** A bronze fighter who greets the crowd with his sword. */
export const gateStatue = (): BufferGeometry[] => [
  boxAt(0.22, 0.1, 0.22, ARENA_MARBLE, 0, 0.05, 0, { m: DETAIL_MAT.MARBLE }),
  ...SIDES.map((side) => drumAt(0.035, 0.04, 0.2, 5, GOLD_COLOR, 0, 0.2, 0.05 * side)),
  drumAt(0.1, 0.07, 0.2, 7, GOLD_COLOR, 0, 0.38, 0, { sx: 0.8 }),
  ballAt(0.06, GOLD_COLOR, 0, 0.54, 0),
  boxAt(0.12, 0.05, 0.02, ARENA_BANNER, -0.01, 0.61, 0),
  drumAt(0.022, 0.022, 0.2, 5, GOLD_COLOR, 0, 0.54, 0.12, { rx: 0.25 }),
  boxAt(0.015, 0.3, 0.035, ARENA_MARBLE, 0, 0.78, 0.15),
  drumAt(0.09, 0.09, 0.02, 9, GOLD_COLOR, 0.06, 0.37, -0.1, { rz: -RIGHT_ANGLE }),
];
