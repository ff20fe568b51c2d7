/*
 * Makes the furnishings of the log hall and its yard: log walls, carved gable boards, shields, the
 * fire, seats, poles and banners. Each function returns new geometries, in most cases modelled
 * around a local origin at the foot or centre of the piece, so that the caller can move and turn
 * them with placeParts. Larger pieces are put together from smaller ones here, as when the trophy
 * post takes shields and a horned skull. Variation comes from hashPair and jitterColor, fed with
 * loop indices and fixed seeds, so no state is carried from one call to the next.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { cylinderAt } from './kit/solids';
import {
  LODGE_ACCENT,
  LODGE_BONE,
  LODGE_CARVED,
  LODGE_FLAMES,
  LODGE_ROOF,
  LODGE_STEP,
  LODGE_STONE,
  LODGE_TRIM,
  PARTY_COLORS,
  PELT_COLORS,
} from './lodgecolors';
import { crate } from './props';
import { ringSet } from './towerdeck';

/** Logs, carvings and a fire to sit around. What has a front looks along +x. */

const { CLOTH, FIELD, LOG, PLANK, SLATE, STONE } = DETAIL_MAT;

/**
 * Wraps the index, so 5 gives colour 1. A negative k leaves a negative remainder, finds nothing
 * and falls back to the first colour.
 */
export const partyColor = (k: number): number => PARTY_COLORS[k % PARTY_COLORS.length] ?? PARTY_COLORS[0];

/** Walls of crossing logs; the topmost leave the gables free, or the long sides when `flush`. */
export function roundLogWalls(
  width: number,
  depth: number,
  high: number,
  base: number,
  color: number,
  { x = 0, flush = false }: { x?: number; flush?: boolean } = {},
): BufferGeometry[] {
  // The nearest whole number of courses, whose height is then stretched or squeezed to fill the
  // wall exactly: 1.3 gives 5 courses of 0.26, and 1.1 gives 4 of 0.275.
  const courses = Math.round(high / 0.27);
  const course = high / courses;
  // A darker core, 0.05 inside each wall plane, closes the gaps that would show between the round
  // logs.
  const parts = [boxAt(width - 0.1, high, depth - 0.1, shadeColor(color, 0.85), x, base + high / 2, 0, { m: LOG })];
  for (let k = 0; k < courses; k++) {
    // The last two courses lie where the roof comes down.
    const top = k >= courses - 2;
    // Logs normally run 0.175 past each corner so that they cross. In the top courses the pair
    // that would stick out through the roof slopes is cut just short of the wall: the logs along x
    // when the ridge runs along z, those along z when flush is set.
    const [alongZ, alongX] = [top && flush ? depth - 0.05 : depth + 0.35, top && !flush ? width - 0.05 : width + 0.35];
    const y = base + (k + 0.5) * course;
    // side is the index 0 or 1 and serves as a seed, while toward is the sign that picks the wall.
    for (const [side, toward] of SIDES.entries()) {
      // A diameter of 1.1 courses makes stacked logs overlap slightly, so no slit opens between
      // them.
      const log = (long: number, seed: number, px: number, pz: number, turn: { rx?: number; rz?: number }) =>
        drumAt(0.55 * course, 0.55 * course, long, 6, jitterColor(color, seed, 0.1), px, y, pz, { ...turn, m: LOG });
      // The seeds 4 * k + side and 4 * k + side + 2 give the four logs of a course four different
      // numbers, for example 4 to 7 for k = 1, so no two logs share a tint seed.
      parts.push(
        log(alongZ, 4 * k + side, x + toward * (width / 2 - 0.06), 0, { rx: RIGHT_ANGLE }),
        log(alongX, 4 * k + side + 2, x, toward * (depth / 2 - 0.06), { rz: RIGHT_ANGLE }),
      );
    }
  }
  return parts;
}

// Carvings

function beastHead(color: number, eye: number): BufferGeometry[] {
  // The neck stands on the origin and the snout points along +z; gableBargeBoards relies on this
  // when it turns the head on one of its boards.
  return [
    boxAt(0.1, 0.24, 0.13, color, 0, 0.1, 0, { m: PLANK }),
    boxAt(0.12, 0.17, 0.2, color, 0, 0.28, 0.05, { m: PLANK }),
    boxAt(0.1, 0.07, 0.2, color, 0, 0.34, 0.22),
    boxAt(0.08, 0.04, 0.16, 0xb83a2a, 0, 0.29, 0.22),
    boxAt(0.09, 0.05, 0.18, shadeColor(color, 0.85), 0, 0.24, 0.2, { rx: 0.25 }),
    ...SIDES.map((side) => coneAt(0.04, 0.2, 4, color, 0.04 * side, 0.4, -0.06, { rx: -0.6 })),
    boxAt(0.13, 0.04, 0.04, eye, 0, 0.32, 0.1),
  ];
}

/**
 * span is the full width between the feet of the boards, rise the height from there to the point
 * where they cross, and over the length each board continues beyond it, measured along the board.
 */
interface BargeBoards {
  readonly span: number;
  readonly rise: number;
  readonly over: number;
  readonly carved: boolean;
  readonly accent: number;
}

/** Two boards that cross above the gable, with a medallion where they meet. */
export function gableBargeBoards({ span, rise, over, carved, accent }: BargeBoards): BufferGeometry[] {
  // The slope length is half the span divided by cos(pitch). With span 1.6 and rise 1 the pitch is
  // 0.896 rad and the slope 1.281, so an over of 0.38 makes a board 1.661 long. A span of zero or
  // less has no meaningful pitch.
  const pitch = Math.atan2(rise, span / 2);
  const long = span / 2 / Math.cos(pitch) + over;
  const parts = [
    drumAt(0.11, 0.11, 0.04, 12, accent, 0.05, rise - 0.32, 0, { rz: -RIGHT_ANGLE }),
    drumAt(0.06, 0.06, 0.05, 10, LODGE_CARVED, 0.06, rise - 0.32, 0, { rz: -RIGHT_ANGLE }),
  ];
  for (const side of SIDES) {
    // A board climbs from its eave corner past the ridge.
    const board = [boxAt(0.07, long, 0.16, LODGE_CARVED, 0, long / 2, 0, { m: PLANK })];
    const end = carved ? beastHead(LODGE_CARVED, accent) : [ballAt(0.06, LODGE_CARVED, 0, 0.04, 0)];
    // The half turn on the positive side is needed because that board leans towards -z: both heads
    // then look outward, away from the crossing.
    board.push(...placeParts(end, { y: long - 0.04, ...(side > 0 && { ry: Math.PI }) }));
    // The angle from upright, signed so that each board leans towards the middle.
    const lean = (RIGHT_ANGLE - pitch) * -side;
    // The x offsets, 0.057 and 0.033, keep the faces of the two boards out of one plane where they
    // cross; sharing a plane would make them flicker.
    parts.push(...placeParts(board, { x: 0.045 + 0.012 * side, z: (side * span) / 2, rx: lean }));
  }
  return parts;
}

function hornedSkull(s: number): BufferGeometry[] {
  // Each horn is three pieces with falling tilt, 1.2, then 0.35, then -0.25, so it leaves the
  // skull sideways, turns up and curls back in. s scales the whole head about its centre.
  return placeParts(
    [
      ballAt(0.13, LODGE_BONE, 0, 0, 0, { sy: 0.9 }),
      boxAt(0.16, 0.1, 0.12, LODGE_BONE, 0.1, -0.07, 0),
      ...SIDES.flatMap((side) => [
        ballAt(0.035, 0x2a1a10, 0.1, 0.02, 0.06 * side),
        drumAt(0.035, 0.05, 0.22, 6, 0xd8ccae, 0, 0.06, 0.18 * side, { rx: 1.2 * side }),
        drumAt(0.025, 0.035, 0.2, 6, 0xc8bc9e, 0, 0.2, 0.3 * side, { rx: 0.35 * side }),
        coneAt(0.025, 0.16, 6, 0x8a7a5a, 0, 0.36, 0.31 * side, { rx: -0.25 * side }),
      ]),
    ],
    { s },
  );
}

/**
 * The drums are turned so that their axis lies along x. The field is narrower but reaches x = 0.04
 * against 0.03 for the rim, so the rim shows only as a border. Thickness doesn't grow with size.
 */
export const partyShield = (size: number, field: number, rim: number): BufferGeometry[] => [
  drumAt(size, size, 0.04, 14, rim, 0.01, 0, 0, { rz: -RIGHT_ANGLE }),
  drumAt(0.84 * size, 0.84 * size, 0.05, 14, field, 0.015, 0, 0, { rz: -RIGHT_ANGLE, m: PLANK }),
  ballAt(0.24 * size, rim, 0.04, 0, 0, { sx: 0.6 }),
];

// Fire

function campfireFlames(s: number): BufferGeometry[] {
  const { outer, inner, core, tongue } = LODGE_FLAMES;
  // A base value plus a hashed extra, both scaled by s. The seed keeps different uses for the same
  // k apart.
  const tall = (k: number, from: number, more: number, seed: number) => (from + more * hashPair(k, seed)) * s;
  const ring = (flame: BufferGeometry, angle: number, radius: number, y: number) => ringSet([flame], angle, radius, y);
  // The upright core, about 1.25 * s high, is the axis around which the outer, inner and loose
  // flames are set.
  const parts = [coneAt(0.1 * s, 1.25 * s, 6, core, 0, 0.62 * s, 0, { rz: 0.06 })];
  for (let k = 0; k < 6; k++) {
    const h = tall(k, 0.5, 0.2, 4);
    // Centring at h / 2 keeps the foot at ground level whatever height was drawn, before the tilt.
    const flame = coneAt(0.15 * s, h, 6, jitterColor(outer, k, 0.08), 0, h / 2, 0, { rz: -0.32 });
    const ember = ballAt(tall(k, 0.024, 0.015, 3), k % 3 ? 0xffd060 : 0xff8a30, 0, 0, 0);
    // Sparks float from 1.3 * s up to 2.1 * s, all above the top of the core. Steps of 2.3 rad
    // scatter them around the fire instead of lining them up with the flames.
    parts.push(
      ...ring(flame, (k * Math.PI) / 3 + 0.4, 0.17 * s, 0),
      ...ring(ember, 2.3 * k, tall(k, 0.1, 0.25, 7), (1.3 + 0.16 * k) * s),
    );
  }
  // Three taller flames, closer in and less tilted than the outer six, fill the space between
  // those and the core.
  for (let k = 0; k < 3; k++) {
    const h = tall(k, 0.85, 0.25, 9);
    const flame = coneAt(0.15 * s, h, 6, jitterColor(inner, k + 3, 0.05), 0, h / 2, 0, { rz: -0.12 });
    parts.push(...ring(flame, (2 * Math.PI * k) / 3 + 1.1, 0.07 * s, 0));
  }
  for (let k = 0; k < 4; k++) {
    const lick = coneAt(0.05 * s, 0.3 * s, 4, tongue, 0, 0, 0, { rz: -0.4 });
    parts.push(...ring(lick, 1.9 * k + 0.3, 0.14 * s, tall(k, 0.72, 0.25, 2)));
  }
  return parts;
}

/** Ringed by stones on the ground, or raised in a wall of stone. */
export function firePit(raised: boolean): BufferGeometry[] {
  // Height of the coal bed, scale of logs and flames, and radius of the bed. All that burns is
  // placed from y, so the raised pit lifts the fire as a whole.
  const [y, size, coals] = raised ? [0.36, 1.2, 0.4] : [0.08, 0.72, 0.36];
  const parts = [drumAt(coals, coals, 0.05, 14, 0x3a1a0c, 0, y, 0)];
  // Adds straight to parts and returns nothing. from turns the whole ring, and seed shifts the
  // tints so that rings can differ.
  const stones = (count: number, radius: number, high: number, flat: number, seed: number, from = 0) => {
    for (let k = 0; k < count; k++) {
      const stone = ballAt(0.13, jitterColor(LODGE_STONE, k + seed, 0.12), 0, 0, 0, { sy: flat, m: STONE });
      parts.push(...ringSet([stone], from + (2 * Math.PI * k) / count, radius, high));
    }
  };
  if (raised) {
    parts.push(cylinderAt(0.38, 0.68, 0.32, LODGE_STONE, { y: 0.04, seg: 14, m: FIELD }));
    for (let k = 0; k < 10; k++) {
      const cap = boxAt(0.36, 0.09, 0.32, jitterColor(LODGE_STEP, k, 0.1), 0, 0, 0, { m: STONE });
      parts.push(...ringSet([cap], (k * Math.PI) / 5, 0.53, 0.39));
    }
    stones(8, 0.72, 0.08, 0.55, 20, 0.2);
  } else stones(10, 0.46, 0.12, 0.7, 0);
  for (let k = 0; k < 7; k++) {
    const ember = ballAt(0.05, k % 3 ? LODGE_FLAMES.ember : 0xffb040, 0, 0, 0, { sy: 0.6 });
    // While hashPair stays between 0 and 1, the radius ends at coals - 0.04, so the centres of the
    // embers stay on the bed: at most 0.36 of 0.4 in the raised pit.
    parts.push(...ringSet([ember], 2.2 * k, 0.1 + hashPair(k, 11) * (coals - 0.14), y + 0.03));
  }
  for (let k = 0; k < 5; k++) {
    const [thin, thick] = [0.045 * size + 0.01, 0.06 * size + 0.01];
    // The tilt has the opposite sign to that of the flames, so logs and flames lean opposite ways
    // within the ring.
    const log = drumAt(thin, thick, 0.75 * size, 5, jitterColor(0x4a2e1a, k, 0.15), 0, 0, 0, { rz: 0.45, m: LOG });
    parts.push(...ringSet([log], (2 * Math.PI * k) / 5 + 0.3, 0.16 * size, y + 0.3 * size));
  }
  return [...parts, ...placeParts(campfireFlames(size), { y: y + 0.02 })];
}

export function logSeat(x: number, z: number, turn: number, n: number, pelt: boolean): BufferGeometry[] {
  // n picks both the fur and the tint of the log, so the four seats of a grown yard get four
  // different pelts.
  const fur = PELT_COLORS[n % PELT_COLORS.length] ?? PELT_COLORS[0];
  // The log lies along z before the turn. Its ends are at ±0.45, so the pale disc at 0.455 sits
  // just outside one of them as the cut face.
  return placeParts(
    [
      drumAt(0.14, 0.14, 0.9, 7, jitterColor(0x6a4424, n, 0.1), 0, 0.34, 0, { rx: RIGHT_ANGLE, m: LOG }),
      ...SIDES.map((side) => drumAt(0.1, 0.11, 0.22, 7, 0x5a3a20, 0, 0.11, 0.3 * side, { m: LOG })),
      drumAt(0.12, 0.12, 0.01, 7, 0xc8a070, 0, 0.34, 0.455, { rx: RIGHT_ANGLE }),
      ...(pelt
        ? [
            ballAt(0.25, fur, 0, 0.42, 0.08, { sx: 0.78, sy: 0.3, sz: 1.15, m: CLOTH }),
            ballAt(0.07, shadeColor(fur, 0.8), 0.17, 0.34, 0.36, { sy: 0.6 }),
          ]
        : []),
    ],
    { x, z, ry: turn },
  );
}

// Around the fire

/** Where parties look for members. */
export function partyBoard(): BufferGeometry[] {
  const wood = { m: PLANK };
  // Each entry holds z, y and the index of a party colour.
  const notes = [[0.15, 1.1, 0], [-0.22, 1.12, 2], [0.28, 0.82, 1], [-0.08, 0.8, 3], [0, 1.05, 0]] as const; // biome-ignore format: five notes
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.09, 1.45, 0.09, LODGE_TRIM, 0, 0.725, 0.45 * side, wood),
      boxAt(0.32, 0.04, 0.6, LODGE_ROOF, 0.02, 1.5, 0.26 * side, { rx: 0.5 * side, m: SLATE }),
    ]),
    boxAt(0.06, 0.7, 0.9, 0x8a6a44, 0, 0.95, 0, wood),
    ...[0.58, 1.32].map((y) => boxAt(0.08, 0.06, 1, LODGE_TRIM, 0, y, 0, wood)),
    ...notes.flatMap(([z, y, k], i) => {
      // The first four notes take a tint of their party's colour. The last stays plain paper and
      // uses its index only for the pin.
      const paper = i < 4 ? mixColor(partyColor(k), 0xf4ecd8, 0.45) : 0xf2e8cc;
      // Each note lies 0.006 further out than the one before, so overlapping notes don't share a
      // plane.
      const x = 0.035 + 0.006 * i;
      return [
        boxAt(0.02, 0.2, 0.16, paper, x, y, z, { rx: (hashPair(i, 5) - 0.5) * 0.3 }),
        ballAt(0.018, partyColor(k), x + 0.015, y + 0.08, z),
      ];
    }),
    ...placeParts(partyShield(0.13, partyColor(0), LODGE_ACCENT), { y: 0.38 }),
  ];
}

export function trophyPost(): BufferGeometry[] {
  // The cords run from y = 1.71 down to 1.41 and so end behind the shields, whose tops are at
  // 1.54. The skull, centred at 2.2, rests on the post's top at 2.1.
  return [
    drumAt(0.16, 0.2, 0.14, 8, LODGE_STONE, 0, 0.07, 0, { m: STONE }),
    drumAt(0.05, 0.065, 2.1, 7, LODGE_CARVED, 0, 1.05, 0, { m: LOG }),
    boxAt(0.07, 0.07, 0.7, LODGE_CARVED, 0, 1.65, 0, { m: PLANK }),
    ...SIDES.flatMap((side) => [
      drumAt(0.004, 0.004, 0.3, 3, 0xc8b088, 0.04, 1.56, 0.3 * side),
      ...placeParts(partyShield(0.12, partyColor(side < 0 ? 1 : 3), 0xb8b0a0), { x: 0.03, y: 1.42, z: 0.3 * side }),
    ]),
    ...placeParts(hornedSkull(1.1), { x: 0.04, y: 2.2 }),
  ];
}

export function totemPole(): BufferGeometry[] {
  // Three carved blocks 0.56 high at steps of 0.6, which leaves a gap of 0.04 between them where
  // the thin pole shows.
  const faces = [0.55, 1.15, 1.75].flatMap((y, k) => [
    drumAt(0.2, 0.22, 0.56, 8, jitterColor(LODGE_CARVED, k, 0.1), 0, y, 0, { m: PLANK }),
    boxAt(0.05, 0.1, 0.26, partyColor([0, 1, 3][k] ?? 0), 0.2, y + 0.12, 0),
    boxAt(0.05, 0.08, 0.18, LODGE_ACCENT, 0.2, y - 0.14, 0),
    ...SIDES.map((side) => ballAt(0.035, LODGE_BONE, 0.21, y + 0.02, 0.08 * side)),
  ]);
  // The pole reaches from 0.2 to 4.7. The hanging cloth ends at 2.655 and the upside-down cone
  // below it starts at 2.66, so the two read as one pointed banner; the cone's radius of 0.31 is
  // half the cloth's width.
  return [
    drumAt(0.26, 0.32, 0.2, 8, LODGE_STONE, 0, 0.1, 0, { m: STONE }),
    drumAt(0.07, 0.09, 4.5, 7, LODGE_CARVED, 0, 2.45, 0, { m: LOG }),
    ...faces,
    ...SIDES.map((side) => boxAt(0.06, 0.08, 0.34, LODGE_CARVED, 0, 1.85, 0.32 * side, { rx: -0.4 * side, m: PLANK })),
    boxAt(0.07, 0.07, 0.8, LODGE_CARVED, 0, 4.15, 0, { m: PLANK }),
    ...SIDES.map((side) => ballAt(0.05, LODGE_ACCENT, 0, 4.15, 0.42 * side)),
    boxAt(0.03, 1.45, 0.62, partyColor(0), 0.05, 3.38, 0, { m: CLOTH }),
    coneAt(0.31, 0.32, 3, partyColor(0), 0.05, 2.5, 0, { rx: Math.PI, sx: 0.08, m: CLOTH }),
    ...SIDES.map((side) => boxAt(0.035, 1.45, 0.04, LODGE_ACCENT, 0.05, 3.38, 0.29 * side)),
    drumAt(0.16, 0.16, 0.02, 14, LODGE_ACCENT, 0.07, 3.55, 0, { rz: -RIGHT_ANGLE }),
    boxAt(0.02, 0.14, 0.14, partyColor(0), 0.08, 3.55, 0, { rx: Math.PI / 4 }),
    ...placeParts(hornedSkull(1.35), { x: 0.04, y: 4.6 }),
  ];
}

/**
 * Cloth, bar and trim are measured down from high, and the point of the cloth ends 1.35 below it,
 * so high has to be greater than that. With 2.3 the point hangs at 0.95.
 */
export const lodgeBanner = (x: number, z: number, color: number, high: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.13, 0.16, 0.14, 8, LODGE_STONE, 0, 0.07, 0, { m: STONE }),
      drumAt(0.04, 0.05, high, 6, LODGE_TRIM, 0, high / 2, 0, { m: LOG }),
      ballAt(0.07, LODGE_ACCENT, 0, high + 0.05, 0),
      boxAt(0.05, 0.05, 0.55, LODGE_TRIM, 0, high - 0.12, 0),
      boxAt(0.03, 0.95, 0.5, color, 0.04, high - 0.62, 0, { m: CLOTH }),
      coneAt(0.25, 0.28, 3, color, 0.04, high - 1.21, 0, { rx: Math.PI, sx: 0.1, m: CLOTH }),
      boxAt(0.035, 0.12, 0.5, LODGE_ACCENT, 0.04, high - 0.24, 0),
    ],
    { x, z },
  );

/** A straight, thin rope. */
export const ropeSpan = (a: Point3, b: Point3): BufferGeometry => tubeBetween(a, b, 0.008, 0.008, 0x3a2a1a, 3);

/** Hangs from its point. */
export const ropeLantern = (x: number, y: number, z: number): BufferGeometry[] => [
  coneAt(0.06, 0.06, 6, IRON_COLOR, x, y - 0.03, z),
  drumAt(0.05, 0.04, 0.11, 6, 0xffd070, x, y - 0.11, z, { m: DETAIL_MAT.GLASS }),
  drumAt(0.05, 0.05, 0.015, 6, IRON_COLOR, x, y - 0.17, z),
];

/** A crate with packs that wait for the next hunt. */
export const yardClutter = (x: number, z: number): BufferGeometry[] => [
  ...crate(x, z, 0.36, { ry: 0.3 }),
  ballAt(0.15, 0x8a5a34, x + 0.36, 0.14, z + 0.04, { sy: 1.1, m: CLOTH }),
  drumAt(0.05, 0.05, 0.3, 6, 0xb84a34, x + 0.36, 0.31, z + 0.04, { rx: RIGHT_ANGLE, m: CLOTH }),
];
