/*
 * Builds the whole arena for a given level as one list of geometries. arenaGeometry first derives
 * an ArenaPlan, and the builders read their radii, heights and gaps from it, so that floor, seats,
 * wall and awnings fit each other. Curved pieces are swept as rings or built at the origin and set
 * down by placeOnRing with an angle, a radius and a height. Angles are in radians with a quarter
 * turn at the gate on +x and BACK on the far side. Levels change the result in steps: stone at 4,
 * a second storey at 7, spectators at 8 and the royal box at 10.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE } from '../kit';
import { stoneGate, woodenGate } from './arenagate';
import {
  ARENA_AWNING,
  ARENA_BANNER,
  ARENA_BANNER_ALT,
  ARENA_BENCH,
  ARENA_CAP,
  ARENA_CLOTHS,
  ARENA_MARBLE,
  ARENA_OPENING,
  ARENA_PATH,
  ARENA_PLANK,
  ARENA_PLANK_ALT,
  ARENA_PLASTER,
  ARENA_PLINTH,
  ARENA_SAND,
  ARENA_SAND_WOOD,
  ARENA_STONE,
  ARENA_STONE_ALT,
  ARENA_TIMBER,
  ARENA_TRIM,
  arenaGong,
  awningBay,
  awningPole,
  hayBale,
  placeOnRing,
  podiumBanner,
  ringSweep,
} from './arenaparts';
import { trainingDummy, weaponRack } from './arms';
import { GOLD_COLOR, hashPair, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { roofFinial } from './kit/roofs';
import { archRing, cylinderAt, halfDisc, prismPart } from './kit/solids';
import { signBoard } from './kit/walls';
import { barrel, pennantPole } from './props';

/** A round theatre for fights: a palisade around sand at first, of stone from level 4. Its gate faces +x. */

const { CLOTH, LOG, MARBLE, PLANK, PLASTER, SOIL, STONE } = DETAIL_MAT;

/**
 * Outer face of the wall. The ring profiles below spell out 2.5 themselves, so a change here has
 * to be carried over to them.
 */
const WALL_RADIUS = 2.5;
/**
 * The point of the ring opposite the gate, at -x. Awnings and the royal box are centred on it.
 */
const BACK = 1.5 * Math.PI;
const GOLD_PENNANT = 0xe0a628;
const SPECTATOR_CLOTHES = [0xc84a3a, 0x3a6ab0, 0x4c8c4e, 0xd8a83a, 0x8a4a9a, 0xe8e0d0] as const;
const SPECTATOR_SKINS = [0xf0c8a0, 0xd8a070, 0xa87048, 0x7a4c30] as const;

/**
 * Measures that the builders share. Rows count from 1 to rows; row 0 stands for the podium's own
 * top, so radiusOf(0) is floor, heightOf(0) is podium and radiusOf(rows + 1) is inner.
 */
export interface ArenaPlan {
  readonly level: number;
  readonly stone: boolean;
  /** Radii of the floor, and of the wall's inner face. */
  readonly floor: number;
  readonly inner: number;
  /** Height of the wall's lower storey, and of all of it. */
  readonly storey: number;
  /**
   * Equal to storey below level 7, where there is only one storey.
   */
  readonly wall: number;
  readonly podium: number;
  readonly rows: number;
  /** Half of the gap toward the gate, in the seats and in the wall. */
  readonly seatGap: number;
  /**
   * Both gaps are angles in radians to each side of the gate's middle, not widths.
   */
  readonly wallGap: number;
  /** Radius at which row k begins, and the height of its seat. */
  radiusOf(row: number): number;
  /**
   * Row rows lies a little under the wall's top, so a parapet remains behind the last seats.
   */
  heightOf(row: number): number;
}

/**
 * At level 5 the wall is 1.25 high with 4 rows: each row is (2.24 - 1.22) / 5 = 0.204 deep and
 * rises (1.25 - 0.3 - 0.4) / 4 = 0.1375, which puts the last row at 0.95.
 */
function arenaPlan(level: number): ArenaPlan {
  const stone = level >= 4;
  const tall = level >= 7;
  // The lower storey grows to 1.3 at level 6 and goes back to 1.2 at level 7, when the upper
  // storey adds at least 0.8 to the total.
  const storey = tall ? 1.2 : stone ? 1.2 + 0.05 * (level - 4) : 0.95 + 0.05 * (level - 1);
  // Growth stops at level 10, where the wall is 1.2 + 0.8 + 0.12 = 2.12 high.
  const wall = tall ? storey + 0.8 + 0.04 * (Math.min(10, level) - 7) : storey;
  const [floor, inner, podium] = stone ? [1.22, 2.24, 0.4] : [1.35, 2.36, 0.3];
  const rows = tall ? 5 : stone ? 4 : 3;
  // One share more than there are rows, because the walk on top of the podium takes the first.
  const deep = (inner - floor) / (rows + 1);
  const rise = (wall - (stone ? 0.3 : 0.16) - podium) / rows;
  return {
    level,
    stone,
    floor,
    inner,
    storey,
    wall,
    podium,
    rows,
    seatGap: stone ? 0.34 : 0.3,
    wallGap: stone ? 0.38 : 0.3,
    // These two close over local values and do not use this, so builders can destructure them from
    // the plan and call them bare.
    radiusOf: (row) => floor + row * deep,
    heightOf: (row) => podium + row * rise,
  };
}

/**
 * Exactly one kind of wall and gate is built. Benches come with the stone arena only, and the
 * later extras add to what is there without replacing it.
 */
export function arenaGeometry(level: number): BufferGeometry[] {
  const plan = arenaPlan(level);
  return [
    ...arenaFloor(plan),
    ...trainingGear(plan),
    ...seating(plan),
    ...(plan.stone
      ? [...benches(plan), ...arcadeWall(plan), ...stoneGate(plan)]
      : [...palisade(plan), ...woodenGate(level)]),
    ...awnings(plan),
    ...(level >= 6 ? podiumBanners(plan) : []),
    ...(level >= 8 ? spectators(plan) : []),
    ...(level >= 10 ? royalBox(plan) : []),
  ];
}

// The floor

function arenaFloor({ level, stone, floor }: ArenaPlan): BufferGeometry[] {
  // Outer end of the path through the gate. The strip reaches 0.1 beyond both ends and its top at
  // 0.05 stays under the sand's 0.06, so the overlap with the round floor is hidden.
  const end = stone ? 2.76 : 2.58;
  const parts = [
    drumAt(floor, floor, 0.06, 32, stone ? ARENA_SAND : ARENA_SAND_WOOD, 0, 0.03, 0, { m: SOIL }),
    boxAt(
      end - floor + 0.2,
      0.05,
      stone ? 0.86 : 0.8,
      stone ? ARENA_PATH : ARENA_SAND_WOOD,
      (end + floor) / 2,
      0.025,
      0,
      {
        m: SOIL,
      },
    ),
  ];
  if (level < 5) {
    parts.push(cylinderAt(0.56, 0.63, 0.014, stone ? ARENA_PATH : 0xd8c49a, { y: 0.06, seg: 24, m: SOIL }));
  } else {
    // The two discs end at heights 0.072 and 0.075, both above the sand, so the smaller one shows
    // on top of the larger without flicker.
    parts.push(
      cylinderAt(0.6, 0.7, 0.07, ARENA_TRIM, { y: 0.03, seg: 24, m: STONE }),
      drumAt(0.34, 0.34, 0.012, 20, ARENA_BANNER, 0, 0.066, 0),
      drumAt(0.2, 0.2, 0.014, 20, ARENA_AWNING, 0, 0.068, 0),
    );
  }
  return parts;
}

/**
 * Pieces are built at the origin and set on the sand's surface at 0.06. From level 3 a gong takes
 * the place of one barrel; its turn of atan2(0.9, -0.66) points its +x side at the middle of the
 * arena.
 */
function trainingGear({ level, stone }: ArenaPlan): BufferGeometry[] {
  const dummy = (z: number, ry: number) => placeParts(trainingDummy(0, 0), { x: -0.2, y: 0.06, z, ry, s: 0.8 });
  return [
    ...placeParts(weaponRack(0.9, 'mix', ARENA_PLANK), { x: -0.98, y: 0.06 }),
    ...dummy(0.88, 0.4),
    ...(level >= 2 ? dummy(-0.88, -0.5) : []),
    ...(level >= 3
      ? placeParts(arenaGong(), { x: 0.66, y: 0.06, z: 0.9, ry: Math.atan2(0.9, -0.66) })
      : barrel(0.82, 0.86, { r: 0.18, y: 0.06 })),
    ...(stone
      ? [...barrel(0.86, -0.84, { r: 0.17, y: 0.06 }), ...barrel(0.62, -1, { r: 0.15, y: 0.06 })]
      : hayBale(0.72, -0.92, 0.9)),
  ];
}

// Seats

/** Between the aisles the seats form five sectors. */
function sector({ seatGap }: ArenaPlan, k: number): readonly [from: number, to: number] {
  // Takes k from 0 to 4. Each inner end gives up 0.06 radians, so neighbours leave an aisle of
  // 0.12, while the two ends at the gate keep their full length. With a gap of 0.34, sector 0 runs
  // from 1.91 to 2.97 and sector 1 starts at 3.09.
  const start = RIGHT_ANGLE + seatGap;
  const share = (2 * Math.PI - 2 * seatGap) / 5;
  return [start + k * share + (k > 0 ? 0.06 : 0), start + (k + 1) * share - (k < 4 ? 0.06 : 0)];
}

/**
 * Sweeps the podium and one tread with its riser for each row, sets steps in the aisles, and
 * collects the same outline in section to close the cut ends beside the gate.
 */
function seating(plan: ArenaPlan): BufferGeometry[] {
  const { level, stone, floor, inner, podium, rows, seatGap, radiusOf, heightOf } = plan;
  const start = RIGHT_ANGLE + seatGap;
  const sweep = 2 * Math.PI - 2 * seatGap;
  const m = stone ? STONE : PLANK;
  const [odd, even] = stone ? [ARENA_STONE, ARENA_STONE_ALT] : [ARENA_PLANK, ARENA_PLANK_ALT];
  const ring = (profile: Parameters<typeof ringSweep>[0], color: number, material: number = m) =>
    ringSweep(profile, color, start, sweep, 30, material);
  const first = radiusOf(1);
  // Overhangs the podium's face by 0.04. Profiles here run up outer faces, inward across tops and
  // down inner faces; a new band should keep that direction.
  const coping = [[first, podium + 0.05], [floor - 0.04, podium + 0.05], [floor - 0.04, podium - 0.04]] as const; // biome-ignore format: one edge
  const parts = [
    ring([[floor, podium], [floor, 0]], stone ? ARENA_PLASTER : ARENA_TIMBER, stone ? PLASTER : PLANK), // biome-ignore format: one wall
    ring(coping, level >= 10 ? ARENA_MARBLE : even),
  ];
  // Side view of the stand, from the sand upward. The loop appends to it, so rows have to be
  // visited from the lowest to the highest.
  const section: [number, number][] = [[floor - 0.04, 0], [floor - 0.04, podium + 0.05], [first, podium + 0.05]]; // biome-ignore format: a stair
  for (let k = 1; k <= rows; k++) {
    const [near, far, top] = [radiusOf(k), radiusOf(k + 1), heightOf(k)];
    parts.push(ring([[far, top], [near, top], [near, heightOf(k - 1)]], k % 2 ? odd : even)); // biome-ignore format: one row
    section.push([near, top], [far, top]);
    for (let aisle = 1; aisle <= 4; aisle++) {
      // Half as deep and half as high as the row it leads to, placed against the lower half of the
      // riser. At level 5 that is a block 0.102 deep and 0.069 high, so each row is climbed in two
      // equal steps.
      const step = boxAt((near - radiusOf(k - 1)) / 2, (top - heightOf(k - 1)) / 2, 0.17, even, 0, 0, 0, { m });
      const radius = near - (near - radiusOf(k - 1)) / 4;
      parts.push(
        ...placeOnRing([step], start + (aisle * sweep) / 5, radius, heightOf(k - 1) + (top - heightOf(k - 1)) / 4),
      );
    }
  }
  // Goes 0.02 into the wall to leave no slit, then drops to the ground to complete the outline.
  section.push([inner + 0.02, heightOf(rows)], [inner + 0.02, 0]);
  // Mirrored turns by seatGap bring one copy to each side of the gate, where the ring sweeps begin
  // and end.
  for (const side of [-1, 1]) {
    parts.push(prismPart(section, 0.08, stone ? ARENA_TRIM : ARENA_TIMBER, { ry: side * seatGap, m }));
  }
  return parts;
}

function benches(plan: ArenaPlan): BufferGeometry[] {
  const { level, rows, radiusOf, heightOf } = plan;
  const parts: BufferGeometry[] = [];
  for (let row = 1; row <= rows; row++) {
    // Before level 6 only odd rows have benches. Spectators sit at bench height in any row, which
    // works because they first come at level 8, when all rows have one.
    if (level < 6 && row % 2 === 0) continue;
    const cushioned = level >= 6 && row <= 2;
    // Stops 0.005 short of the next riser so that the two faces do not coincide.
    const [back, top] = [radiusOf(row + 1) - 0.005, heightOf(row)];
    for (let k = 0; k < 5; k++) {
      const color = cushioned ? ARENA_CLOTHS[(k + row) % 4] : row % 2 ? ARENA_BENCH : ARENA_PLANK_ALT;
      const [from, to] = sector(plan, k);
      const profile = [[back, top + 0.075], [back - 0.1, top + 0.075], [back - 0.1, top]] as const; // biome-ignore format: one bench
      parts.push(ringSweep(profile, color ?? ARENA_BENCH, from, to - from, 5, cushioned ? CLOTH : PLANK));
    }
  }
  return parts;
}

/**
 * Two cloths for each sector, at 30% and 70% of its arc, clear of the aisles. They are turned by
 * half a circle to face the sand and hang just in front of the podium.
 */
function podiumBanners(plan: ArenaPlan): BufferGeometry[] {
  return [0, 1, 2, 3, 4].flatMap((k) => {
    const [from, to] = sector(plan, k);
    return [0.3, 0.7].flatMap((share, i) => {
      const cloth = placeParts(podiumBanner(ARENA_CLOTHS[(2 * k + i) % 4] ?? ARENA_BANNER), { ry: Math.PI });
      return placeOnRing(cloth, from + share * (to - from), plan.floor - 0.02, 0.55 * plan.podium);
    });
  });
}

/**
 * Seats are drawn by hashing the index with a different number for each choice, so row, sector,
 * angle and colours do not follow one another. The counts are attempts: at level 10 those that
 * land by the royal box are dropped, so fewer than 38 may be seen.
 */
function spectators(plan: ArenaPlan): BufferGeometry[] {
  const { level, rows, radiusOf, heightOf } = plan;
  const parts: BufferGeometry[] = [];
  for (let i = 0; i < (level >= 10 ? 38 : level === 9 ? 30 : 22); i++) {
    const row = 1 + Math.floor(hashPair(i, 3) * rows);
    const [from, to] = sector(plan, Math.floor(hashPair(i, 5) * 5));
    // Keeps 0.05 radians free at both ends of the sector, so nobody sits on the edge of an aisle.
    const angle = from + 0.05 + hashPair(i, 9) * (to - from - 0.1);
    // These seats belong to the royal box.
    if (level >= 10 && row >= rows - 2 && Math.abs(angle - BACK) < 0.32) continue;
    const clothes = SPECTATOR_CLOTHES[Math.floor(hashPair(i, 11) * SPECTATOR_CLOTHES.length)] ?? 0xffffff;
    const skin = SPECTATOR_SKINS[Math.floor(hashPair(i, 13) * SPECTATOR_SKINS.length)] ?? 0xf0c8a0;
    const person = [coneAt(0.075, 0.18, 5, clothes, 0, 0.09, 0), ballAt(0.042, skin, 0, 0.2, 0)];
    // The seat's radius and height repeat the figures in benches: 0.07 in front of the next riser
    // and 0.075 above the row.
    parts.push(...placeOnRing(person, angle, radiusOf(row + 1) - 0.07, heightOf(row) + 0.075));
  }
  return parts;
}

// The wall of stone: eighteen bays

const BAYS = 18;

/**
 * The wall is swept with one flat segment for each bay, so the openings sit on flat panels and the
 * piers cover the corners between them.
 */
function arcadeWall(plan: ArenaPlan): BufferGeometry[] {
  const { level, inner, storey, wall, rows, heightOf, wallGap } = plan;
  const tall = level >= 7;
  const start = RIGHT_ANGLE + wallGap;
  const sweep = 2 * Math.PI - 2 * wallGap;
  const ring = (profile: Parameters<typeof ringSweep>[0], color: number, m: number = STONE) =>
    ringSweep(profile, color, start, sweep, BAYS, m);
  const [crown, crownM] = level >= 10 ? [ARENA_MARBLE, MARBLE] : [ARENA_CAP, STONE];
  const parts = [
    ring([[2.5, 0], [2.5, wall]], ARENA_STONE), // biome-ignore format: one band
    ring([[2.58, 0], [2.58, 0.24], [2.5, 0.24]], ARENA_PLINTH), // biome-ignore format: one band
    ring([[2.58, wall - 0.12], [2.58, wall + 0.12], [2.37, wall + 0.12], [2.37, wall]], crown, crownM), // biome-ignore format: one band
    ring([[2.5, wall - 0.12], [2.58, wall - 0.12]], crown, crownM), // biome-ignore format: one band
    ring([[2.37, wall], [inner, wall]], ARENA_TRIM), // biome-ignore format: one band
    ring([[inner, wall], [inner, heightOf(rows)]], ARENA_STONE), // biome-ignore format: one band
  ];
  if (tall) parts.push(ring([[2.5, storey - 0.1], [2.56, storey - 0.1], [2.56, storey], [2.5, storey]], ARENA_CAP)); // biome-ignore format: one band
  const bay = sweep / BAYS;
  // A flat panel lies nearer the centre at its middle than at its corners: here 2.5 * cos(0.153)
  // is about 2.47. Placed at 2.5, the arches would float in front of the wall.
  const face = WALL_RADIUS * Math.cos(bay / 2) + 0.012;
  for (let k = 0; k < BAYS; k++) parts.push(...placeOnRing(arcadeBay(plan, k), start + (k + 0.5) * bay, face));
  // Starts at 1 and stops before BAYS, since the two ends belong to the gate.
  for (let k = 1; k < BAYS; k++) parts.push(...placeOnRing(bayPier(plan, k), start + k * bay, 2.51));
  if (level >= 5) {
    for (let k = 3; k <= 15; k += 3) {
      const angle = start + k * bay;
      // Leaves out poles that would stand in the awnings. At levels 5 to 8 only k 9 is skipped,
      // right at the back; from level 9 only k 3 and 15 remain.
      if (Math.abs(angle - BACK) <= awnedHalf(level) + 0.08) continue;
      const color = [ARENA_BANNER, GOLD_PENNANT, ARENA_BANNER_ALT][(k / 3) % 3] ?? ARENA_BANNER;
      parts.push(...placeOnRing(pennantPole(0, 0, 0, color, 0.85, 0.32), angle, 2.46, wall + 0.12));
    }
  }
  return parts;
}

/** An arch below, and above it a window or a banner. */
function arcadeBay({ level, storey }: ArenaPlan, k: number): BufferGeometry[] {
  // Height at which the arch begins, midway between the plinth's top at 0.24 and the top of the
  // storey: 0.72 when storey is 1.2.
  const spring = 0.24 + (storey - 0.24) / 2;
  const parts = [
    boxAt(0.04, spring - 0.24, 0.336, ARENA_OPENING, 0, (spring + 0.24) / 2, 0),
    halfDisc(0.168, 0.04, ARENA_OPENING, { y: spring }, 6),
    archRing(0.198, 0.03, ARENA_STONE_ALT, { y: spring }, 6),
    boxAt(0.06, 0.09, 0.07, ARENA_CAP, 0.01, spring + 0.198, 0),
  ];
  if (level < 7) return parts;
  // Bays 1, 4, 7, 10, 13 and 16 carry a cloth instead of a window. Those numbers alternate between
  // odd and even, and so do the colours.
  if (level >= 9 && k % 3 === 1) {
    const cloth = signBoard(0.46, 0.24, k % 2 ? ARENA_BANNER_ALT : ARENA_BANNER, GOLD_COLOR);
    return [...parts, ...placeParts(cloth, { y: storey + 0.4 })];
  }
  return [
    ...parts,
    boxAt(0.04, 0.3, 0.229, ARENA_OPENING, 0, storey + 0.21, 0),
    halfDisc(0.115, 0.04, ARENA_OPENING, { y: storey + 0.36 }, 6),
  ];
}

function bayPier({ level, storey, wall }: ArenaPlan, k: number): BufferGeometry[] {
  // Runs from the plinth at 0.24 to storey - 0.1, where the band between the storeys starts.
  const parts = [boxAt(0.08, storey - 0.34, 0.12, ARENA_TRIM, 0, 0.24 + (storey - 0.34) / 2, 0, { m: STONE })];
  if (level >= 7)
    parts.push(boxAt(0.07, wall - storey - 0.12, 0.1, ARENA_TRIM, 0, (wall + storey - 0.12) / 2, 0, { m: STONE }));
  // Gold discs on every second pier, laid on their sides so that the flat face looks outward.
  if (level >= 10 && k % 2 === 0) {
    parts.push(drumAt(0.065, 0.065, 0.03, 9, GOLD_COLOR, 0.04, storey + 0.6, 0, { rz: -RIGHT_ANGLE }));
  }
  return parts;
}

// The palisade

function palisade({ level, inner, wall, rows, heightOf, wallGap }: ArenaPlan): BufferGeometry[] {
  const start = RIGHT_ANGLE + wallGap;
  const sweep = 2 * Math.PI - 2 * wallGap;
  const ring = (profile: Parameters<typeof ringSweep>[0], color: number) =>
    ringSweep(profile, color, start, sweep, 32, PLANK);
  const parts = [
    ring([[2.5, 0], [2.5, wall]], ARENA_PLANK), // biome-ignore format: one band
    ring([[2.5, wall], [inner, wall]], ARENA_TIMBER), // biome-ignore format: one band
    ring([[inner, wall], [inner, heightOf(rows)]], ARENA_PLANK), // biome-ignore format: one band
    ...[0.3, wall - 0.18].map((y) => ring([[2.5, y - 0.07], [2.54, y - 0.07], [2.54, y], [2.5, y]], ARENA_TIMBER)), // biome-ignore format: one rail
  ];
  // Two stakes for each of the 32 wall segments, at radius 2.43, the middle of the wall's
  // thickness. Their tips start at the wall's top.
  for (let k = 0; k < 64; k++) {
    const tip = coneAt(0.065, 0.2, 4, jitterColor(ARENA_PLANK_ALT, k, 0.08), 0, 0.1, 0, { ry: Math.PI / 4 });
    parts.push(...placeOnRing([tip], start + ((k + 0.5) / 64) * sweep, 2.43, wall));
  }
  for (let k = 1; k <= 13; k++) {
    const post = [drumAt(0.085, 0.1, wall + 0.3, 6, ARENA_TIMBER, 0, (wall + 0.3) / 2, 0, { m: LOG })];
    // Posts 1, 4, 7, 10 and 13 get a pennant. It joins the post's own list before placement, so
    // both are turned and moved together.
    if (level >= 2 && k % 3 === 1)
      post.push(...pennantPole(0, wall + 0.3, 0, k % 2 ? ARENA_BANNER : GOLD_PENNANT, 0.55, 0.28));
    parts.push(...placeOnRing(post, start + (k / 14) * sweep, 2.52));
  }
  return parts;
}

// Awnings over the back

const awningBays = (level: number): readonly number[] =>
  level < 3 ? [] : level < 9 ? [-1, 0, 1] : level === 9 ? [-2, -1, 0, 1, 2] : [-3, -2, -1, 1, 2, 3];

/** Half of the arc that lies under cloth. */
const awnedHalf = (level: number): number => ((awningBays(level).at(-1) ?? 0) + 0.5) * (Math.PI / 7);

/**
 * The cloth falls 0.3 from its outer edge toward the sand. Bay numbers count from BACK, so at
 * level 10 the missing bay 0 leaves room for the royal box and its own canopy.
 */
function awnings({ level, stone, wall }: ArenaPlan): BufferGeometry[] {
  const bays = awningBays(level);
  const outer = wall + (stone ? 0.95 : 0.8);
  const slope = { outer: [2.42, outer], inner: [stone ? 1.85 : 1.9, outer - 0.3] } as const;
  // Turns a bay number into an angle, with π / 7 for each bay; halves give the seams between bays.
  const edge = (n: number) => BACK + (n * Math.PI) / 7;
  const parts = bays.flatMap((n) =>
    awningBay(edge(n - 0.5), edge(n + 0.5), slope, n % 2 ? [ARENA_BANNER, ARENA_AWNING] : [ARENA_AWNING, ARENA_BANNER]),
  );
  // Neighbouring bays share a seam, and the set keeps one pole for it: bays -1, 0 and 1 give four
  // poles, not six. Halves are exact numbers, so equal seams do compare equal.
  for (const n of new Set(bays.flatMap((bay) => [bay - 0.5, bay + 0.5]))) {
    const pole = awningPole(outer - wall + 0.12, stone ? 0x5a4a3a : ARENA_TIMBER);
    parts.push(...placeOnRing(pole, edge(n), 2.45, wall + (stone ? 0.08 : 0)));
  }
  return parts;
}

// The royal box, high up at the back

function royalBox({ inner, rows, radiusOf, heightOf }: ArenaPlan): BufferGeometry[] {
  // With five rows this is -(1.9 + 0.02) = -1.92, and the box is 0.34 deep, so its back ends 0.02
  // inside the wall.
  const front = -(radiusOf(rows - 1) + 0.02);
  const deep = inner - radiusOf(rows - 1);
  const middle = front - deep / 2;
  const foot = heightOf(rows - 3);
  const floor = heightOf(rows) + 0.06;
  const cloth = { m: CLOTH };
  // The hangings on the front end at growing distances, from 0.035 to 0.0545, so each emblem
  // covers the one behind it. The four-sided cone of the canopy has sides of 0.58 * √2, or 0.82,
  // hence the division by 0.82 to stretch it to the wanted size; it is turned before it is
  // stretched, which keeps its corners square.
  return [
    boxAt(deep, floor - foot, 0.82, ARENA_STONE_ALT, middle, (floor + foot) / 2, 0, { m: MARBLE }),
    boxAt(deep + 0.04, 0.06, 0.88, ARENA_MARBLE, middle, floor, 0, { m: MARBLE }),
    boxAt(0.03, 0.42, 0.86, ARENA_BANNER, front + 0.02, floor - 0.21, 0, cloth),
    boxAt(0.035, 0.05, 0.88, GOLD_COLOR, front + 0.022, floor - 0.42, 0),
    boxAt(0.04, 0.24, 0.3, GOLD_COLOR, front + 0.03, floor - 0.18, 0),
    boxAt(0.045, 0.16, 0.2, ARENA_BANNER_ALT, front + 0.032, floor - 0.18, 0),
    boxAt(0.2, 0.12, 0.24, ARENA_BANNER, front - deep + 0.18, floor + 0.1, 0, cloth),
    boxAt(0.06, 0.38, 0.28, GOLD_COLOR, front - deep + 0.06, floor + 0.22, 0),
    ...[-0.37, 0.37].map((z) => drumAt(0.035, 0.04, 0.62, 6, GOLD_COLOR, front - 0.04, floor + 0.34, z)),
    boxAt(deep + 0.12, 0.05, 0.94, ARENA_BANNER, middle, floor + 0.66, 0, cloth),
    ...placeParts([coneAt(0.58, 0.32, 4, ARENA_BANNER, 0, 0, 0, { ry: Math.PI / 4, m: CLOTH })], {
      x: middle,
      y: floor + 0.85,
      sx: (deep + 0.12) / 0.82,
      sz: 0.94 / 0.82,
    }),
    ...roofFinial(middle, floor + 0.98, 0, GOLD_COLOR, 0.55),
    boxAt(0.04, 0.06, 0.96, GOLD_COLOR, front + 0.04, floor + 0.64, 0),
  ];
}
