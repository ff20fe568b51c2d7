/*
 * Assembles a domed marble hall as a flat list of geometries, growing richer with its level. The
 * level is first turned into a plan of shared measures, and the part builders read that plan, so
 * walls, towers, door and dome stay joined when a size changes. The hall and the crown are
 * modelled around their own axis and then moved to HALL_X, while the way in is set directly in the
 * model's coordinates, with +x as the front. Levels switch whole parts as well as sizes: the porch
 * gives way to a portico at 2, the windowed drum and guardians come at 3, kiosks and ornaments at
 * 4, banners, halo and carpet at 5.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, marble } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  EPIC_BANNER,
  EPIC_CARPET,
  EPIC_COLUMN,
  EPIC_DOME,
  EPIC_DOOR,
  EPIC_FOUNDATION,
  EPIC_GEMS,
  EPIC_GLASS,
  EPIC_METAL,
  EPIC_PALE,
  EPIC_TRIM,
  EPIC_WALL,
} from './epiccolors';
import {
  cornerOrnament,
  DOME_HEIGHT,
  displayCase,
  domeFinial,
  gem,
  guardianStatue,
  kiosk,
  ribbedDome,
  towerCap,
  towerShaft,
  windowBay,
} from './epicparts';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { mountOnFace } from './kit/place';
import { archRing, flatNormals, prismPart } from './kit/solids';
import { ledgeBand, pavedPad, signBoard, stepParts } from './kit/walls';
import { lampPost } from './props';
import { ringSet } from './towerdeck';

/** The paragon market: a domed hall of marble whose treasures only the best can buy. */

const { CLOTH, MARBLE, STONE, TILE } = DETAIL_MAT;
/**
 * The hall stands behind the origin, which leaves room on the +x side for terrace, steps and
 * lamps.
 */
const HALL_X = -0.7;
/**
 * Top of the upper podium slab (0.32 + 0.2 / 2) and also three steps of 0.14. The podium, the
 * stairs and the carpet's slope all rest on this number, partly as literals, so they have to
 * change together.
 */
const FLOOR = 0.42;

interface EpicPlan {
  readonly level: number;
  /** Half the hall's width. */
  readonly half: number;
  /**
   * The x of the hall's front face, not a distance from the hall's centre.
   */
  readonly front: number;
  readonly walls: number;
  /**
   * Height of the wall top above the ground, with the podium included.
   */
  readonly top: number;
  /**
   * Radius of a corner tower. Bays and door plate subtract it twice to stay clear of the towers.
   */
  readonly tower: number;
  /**
   * The x where the terrace ends and the steps begin. Level 1 gives 0.25 + 0.55 = 0.8, which
   * smallPorch repeats as a literal; later levels use 1.75, repeated in portico and carpet.
   */
  readonly terrace: number;
  /**
   * Radius of the main dome; its height follows through DOME_HEIGHT.
   */
  readonly dome: number;
}

/**
 * Levels count from 1. The short tables cover levels 1 and 2, and the fallback after ?? serves 3
 * and up, so from there only the walls keep growing. Level 3 gives half 1.2, walls 2.26, front
 * 0.5, top 2.68 and tower 0.26.
 */
function epicPlan(level: number): EpicPlan {
  const half = [0.95, 1.08][level - 1] ?? 1.2;
  const walls = 1.6 + 0.22 * level;
  const front = HALL_X + half;
  return {
    level,
    half,
    walls,
    front,
    top: FLOOR + walls,
    tower: 0.2 + 0.05 * half,
    terrace: level === 1 ? front + 0.55 : 1.75,
    dome: [0.78, 0.9][level - 1] ?? 1,
  };
}

export function epicGeometry(level: number): BufferGeometry[] {
  const plan = epicPlan(level);
  return [
    ...pavedPad(level === 1 ? 4 : 4.8, level === 1 ? 3.6 : 4.8, 0xd6ccbc, {
      x: level === 1 ? -0.2 : 0,
      tile: 0.7,
      m: MARBLE,
    }),
    ...podium(plan),
    ...hall(plan),
    ...frontDoor(plan),
    ...cornerTowers(plan),
    ...crown(plan),
    ...(level === 1 ? smallPorch() : portico(plan)),
    ...(level >= 3
      ? SIDES.flatMap((side) => placeParts(guardianStatue(side), { x: 1.95, y: 0.05, z: 1.95 * side }))
      : []),
    ...(level >= 4 ? ornaments() : []),
  ];
}

// The hall

function podium({ level, half, front, terrace }: EpicPlan): BufferGeometry[] {
  // The terrace overlaps the podium slabs, so its top is kept 0.01 below FLOOR; at equal height
  // the two faces would share a plane and flicker.
  const wide = level === 1 ? 1.3 : 2.5;
  const [long, x] = [terrace - front, (terrace + front) / 2];
  return [
    boxAt(2 * half + 0.8, 0.22, 2 * half + 0.8, EPIC_FOUNDATION, HALL_X, 0.11, 0, { m: STONE }),
    boxAt(2 * half + 0.5, 0.2, 2 * half + 0.5, EPIC_PALE, HALL_X, 0.32, 0, marble),
    boxAt(long, FLOOR - 0.01, wide, EPIC_PALE, x, (FLOOR - 0.01) / 2, 0, marble),
    boxAt(long + 0.02, 0.04, wide + 0.04, EPIC_TRIM, x, FLOOR - 0.05, 0),
  ];
}

/**
 * Everything here is placed around x = 0 and moved to HALL_X in the last step. Adding HALL_X to a
 * single part would shift it twice.
 */
function hall({ level, half, walls, top, tower }: EpicPlan): BufferGeometry[] {
  const wide = 2 * half;
  const band = (y: number, color: number, t: number, out: number, m: number) =>
    ledgeBand(wide, wide, y, color, { t, out, m });
  // Wall left between two corner towers, less a margin of 0.15 at each end. Level 1 leaves 1.105
  // and so gets one window per bay; level 2 leaves 1.352, which is past the 1.3 where windowBay
  // changes to two.
  const bay = wide - 2 * tower - 0.3;
  const parts = [
    boxAt(wide, walls, wide, EPIC_WALL, 0, FLOOR + walls / 2, 0, marble),
    band(0.52, EPIC_PALE, 0.2, 0.05, MARBLE),
    band(top - 0.1, EPIC_COLUMN, 0.2, 0.08, MARBLE),
    band(top - 0.24, EPIC_TRIM, 0.05, 0.06, 0),
    band(top - 0.42, EPIC_DOME, 0.2, 0.02, TILE),
    band(top + 0.1, EPIC_WALL, 0.2, 0.02, MARBLE),
    boxAt(wide - 0.1, 0.06, wide - 0.1, EPIC_PALE, 0, top + 0.19, 0, marble),
    ...mountOnFace(windowBay(bay, walls - 0.66, 1), 'l', half, 0, 0.52),
    ...mountOnFace(windowBay(bay, walls - 0.66, 1), 'r', half, 0, 0.52),
    ...mountOnFace(windowBay(bay, walls - 0.66, 0), 'b', half, 0, 0.52),
  ];
  const merlons = level < 3 ? 3 : 4;
  for (const side of ['f', 'r', 'b', 'l'] as const) {
    for (let k = 0; k < merlons; k++) {
      // The four-sided cone is turned by an eighth of a circle so that its flat sides, not its
      // edges, run along the wall. The merlons sit in the middle of equal shares of the wall less
      // 1: with three on a wall of 1.9 they stand at -0.3, 0 and 0.3, clear of the towers.
      const merlon = flatNormals(coneAt(0.09, 0.22, 4, EPIC_COLUMN, 0, 0, 0, { ry: Math.PI / 4, m: MARBLE }));
      parts.push(...mountOnFace([merlon], side, half - 0.06, ((k + 0.5) / merlons - 0.5) * (wide - 1), top + 0.31));
    }
  }
  return placeParts(parts, { x: HALL_X });
}

function frontDoor({ level, half, front, walls, tower }: EpicPlan): BufferGeometry[] {
  // Same height and same foot at 0.52 as the window bays, so the plates line up around the hall.
  const high = walls - 0.66;
  const plate = Math.min(1.3, 2 * half - 2 * tower - 0.3);
  const w = level < 2 ? 0.62 : 0.74;
  // The first limit keeps the door's top 0.18 below the plate's top on low walls. Level 1 is held
  // to 1.82 - 0.66 - 0.08 = 1.08 instead of 1.31, while level 3 gets its full 1.43.
  const h = Math.min(high - 0.08, 1.25 + 0.06 * level);
  const door = { w, h, arch: true, double: true, color: EPIC_DOOR, frame: EPIC_COLUMN, frameM: MARBLE, step: false };
  return [
    boxAt(0.06, high, plate, EPIC_COLUMN, front + 0.03, 0.52 + high / 2, 0, marble),
    boxAt(0.07, 0.05, plate + 0.04, EPIC_TRIM, front + 0.035, 0.49 + high, 0),
    ...placeParts(doorParts(door), { x: front + 0.06, y: FLOOR }),
    archRing(w / 2 + 0.17, 0.03, EPIC_TRIM, { x: front + 0.14, y: FLOOR + h - w / 2 }, 8),
    gem(0.08, EPIC_GEMS[0], { x: front + 0.16, y: FLOOR + h + 0.25, sy: 1.2 }),
  ];
}

function cornerTowers({ level, half, walls, tower, front, top }: EpicPlan): BufferGeometry[] {
  const high = walls + 0.32;
  const parts = SIDES.flatMap((a) =>
    SIDES.flatMap((b) => {
      // Both kinds of cap are built from y = 0 up and then lifted by high + 0.12, the upper face
      // of the slab that ends towerShaft. A change to that slab has to be repeated here.
      const cap = level >= 4 ? kiosk(tower + 0.04) : towerCap(level === 3 ? tower + 0.04 : tower);
      const shaft = [...towerShaft(high, tower), ...placeParts(cap, { y: high + 0.12 })];
      return placeParts(shaft, { x: HALL_X + half * a, y: FLOOR, z: half * b });
    }),
  );
  if (level < 5) return parts;
  // A function, so that each side gets a newly built sign.
  const banner = () => signBoard(1.1, 0.36, EPIC_BANNER, EPIC_GEMS[0]);
  return [
    ...parts,
    ...SIDES.flatMap((side) => placeParts(banner(), { x: front + tower + 0.02, y: top - 0.62, z: half * side })),
  ];
}

// The dome

function crown({ level, top, dome }: EpicPlan): BufferGeometry[] {
  const drum = level >= 3;
  // Height where the dome starts, equal to the top of the drum in use: 0.98 + 0.12 / 2 = 1.04 for
  // the windowed one, 0.22 for the low one. The finial and the halo are measured from the tip that
  // follows from it.
  const foot = drum ? 1.04 : 0.22;
  const tip = foot + DOME_HEIGHT * dome;
  const parts = [
    ...(drum ? windowedDrum() : lowDrum(dome)),
    ...placeParts(ribbedDome(dome, 8, drum ? 16 : 14), { y: foot }),
    ...placeParts(domeFinial(0.9 + 0.12 * level), { y: tip - 0.04 }),
    ...(level >= 5 ? halo(foot, tip) : []),
  ];
  return placeParts(parts, { x: HALL_X, y: top + 0.2 });
}

/**
 * Scales with the dome, unlike windowedDrum. That one has fixed radii and fits because the plan's
 * dome is 1 at every level that uses it.
 */
const lowDrum = (dome: number): BufferGeometry[] => [
  drumAt(0.92 * dome, 0.98 * dome, 0.22, 12, EPIC_COLUMN, 0, 0.11, 0, marble),
  drumAt(0.95 * dome, 0.95 * dome, 0.04, 12, EPIC_TRIM, 0, 0.18, 0),
];

function windowedDrum(): BufferGeometry[] {
  // The turn by half a side brings flat faces, not corners, onto the axes. A flat face lies nearer
  // the middle than a corner, 0.98 * cos(22.5°) or about 0.905, and the windows need that smaller
  // distance to sit on the wall.
  const ry = Math.PI / 8;
  const face = 0.98 * Math.cos(ry);
  const octagon = (top: number, bottom: number, high: number, color: number, y: number, m: number) =>
    flatNormals(drumAt(top, bottom, high, 8, color, 0, y, 0, { ry, m }));
  const parts = [
    octagon(1.08, 1.1, 0.14, EPIC_PALE, 0.07, MARBLE),
    octagon(0.98, 0.98, 0.78, EPIC_WALL, 0.53, MARBLE),
    octagon(1.08, 1.08, 0.04, EPIC_TRIM, 0.92, 0),
    octagon(1.07, 1, 0.12, EPIC_COLUMN, 0.98, MARBLE),
  ];
  for (let k = 0; k < 8; k++) {
    const window = windowParts({
      w: 0.28,
      h: 0.36,
      arch: true,
      cross: false,
      frame: EPIC_TRIM,
      sill: EPIC_PALE,
      glass: EPIC_GLASS[k % 2 ? 1 : 0],
    });
    // Windows go on the eight faces at full steps of 45 degrees; the marble posts go on the
    // corners, half a step further and at the full radius of 0.98.
    parts.push(
      ...ringSet(window, (k * Math.PI) / 4, face, 0.491),
      ...ringSet([boxAt(0.1, 0.78, 0.1, EPIC_COLUMN, 0, 0, 0, marble)], ry + (k * Math.PI) / 4, 0.98, 0.53),
    );
  }
  return parts;
}

/** A ring around the dome that carries four gems, and another that floats above the tip. */
function halo(foot: number, tip: number): BufferGeometry[] {
  // A torus is created upright in the xy plane, so it is laid flat before it is moved.
  const ring = (r: number, tube: number, color: number, y: number) =>
    coloredMesh(new TorusGeometry(r, tube, 5, 36).rotateX(RIGHT_ANGLE), color, { y });
  const parts = [ring(1.5, 0.035, EPIC_TRIM, foot + 0.55), ring(0.42, 0.025, 0xfff2b0, tip + 1.08)];
  for (let k = 0; k < 4; k++) {
    const holder = coneAt(0.09, 0.12, 6, EPIC_TRIM, 0, 0, 0, { rx: Math.PI });
    // The spokes run on the diagonals from 1.035 to 1.515, ending inside the ring's tube at 1.5.
    // The gems stand between them: each reaches 0.32 below its centre, which puts its lower point
    // into the upturned cone that holds it.
    parts.push(
      ...ringSet([boxAt(0.48, 0.03, 0.03, EPIC_TRIM, 0, 0, 0)], Math.PI / 4 + k * RIGHT_ANGLE, 1.275, foot + 0.55),
      ...ringSet([gem(0.2, EPIC_GEMS[k] ?? EPIC_GEMS[0], { sy: 1.6 })], k * RIGHT_ANGLE, 1.5, foot + 0.95),
      ...ringSet([holder], k * RIGHT_ANGLE, 1.5, foot + 0.6),
    );
  }
  return parts;
}

// The way in

const smallPorch = (): BufferGeometry[] => [
  ...SIDES.flatMap((side) => [
    drumAt(0.07, 0.08, 1.33, 8, EPIC_COLUMN, 0.7, FLOOR + 0.665, 0.5 * side, marble),
    boxAt(0.18, 0.06, 0.18, EPIC_TRIM, 0.7, FLOOR + 1.33, 0.5 * side),
  ]),
  boxAt(0.62, 0.12, 1.3, EPIC_COLUMN, 0.52, 1.83, 0, marble),
  ...placeParts(ribbedDome(0.3, 4, 10), { x: 0.52, y: 1.89 }),
  ...placeParts(displayCase('blade'), { x: 1.2, y: 0.05, z: 1 }),
  ...placeParts(stepParts(3, 1.1, 0.14, 0.2, EPIC_PALE, MARBLE), { x: 0.8 }),
];

function portico(plan: EpicPlan): BufferGeometry[] {
  const { level, front, walls } = plan;
  const high = 0.78 * walls;
  const top = FLOOR + high;
  // The roof runs from 0.05 inside the wall to x = 1.8. At level 3, deep is 1.35 and middle 1.125,
  // which spans 0.45 to 1.8; the overlap closes the seam with the hall.
  const deep = 1.85 - front;
  const middle = front - 0.05 + deep / 2;
  const parts = [
    boxAt(deep, 0.24, 2.4, EPIC_COLUMN, middle, top + 0.12, 0, marble),
    boxAt(deep + 0.02, 0.05, 2.42, EPIC_TRIM, middle, top + 0.02, 0),
    ...[-0.66, 0, 0.66].map((z) => archRing(0.28, 0.03, EPIC_TRIM, { x: 1.65, y: top - 0.26, z }, 8)),
    boxAt(0.04, 0.12, 2.3, EPIC_DOME, 1.81, top + 0.12, 0, { m: TILE }),
    drumAt(0.16, 0.16, 0.04, 14, EPIC_TRIM, 1.84, top + 0.12, 0, { rz: -RIGHT_ANGLE }),
    gem(0.1, EPIC_GEMS[0], { x: 1.88, y: top + 0.12, sy: 1.2 }),
    boxAt(deep - 0.1, 0.05, 2.3, EPIC_PALE, middle, top + 0.265, 0, marble),
    ...[-1.05, -0.75, 0.75, 1.05].map((z) =>
      flatNormals(coneAt(0.08, 0.2, 4, EPIC_COLUMN, 1.6, top + 0.38, z, { ry: Math.PI / 4, m: MARBLE })),
    ),
    ...pediment(top),
    ...porticoDome(front + deep / 2 - 0.15, top),
    ...placeParts(displayCase('blade'), { x: front + 0.55, y: FLOOR, z: -0.68 }),
    ...placeParts(displayCase(level >= 4 ? 'crown' : 'orb'), { x: front + 0.55, y: FLOOR, z: 0.68 }),
    ...placeParts(stepParts(3, level >= 5 ? 2.6 : 1.5, 0.14, 0.22, EPIC_PALE, MARBLE), { x: 1.75 }),
    ...SIDES.flatMap((side) => lampPost(2.25, (level >= 5 ? 1.5 : 1) * side, 1.55, 0xffe7a0)),
  ];
  // Four columns, with the three arch rings above centred between neighbours: (-0.98 - 0.34) / 2 =
  // -0.66. Each shaft is 0.2 shorter than the opening, leaving 0.1 for the base and 0.1 for the
  // capital, which overlaps it by 0.02.
  for (const z of [-0.98, -0.34, 0.34, 0.98]) {
    parts.push(
      boxAt(0.3, 0.1, 0.3, EPIC_PALE, 1.55, FLOOR + 0.05, z, marble),
      flatNormals(drumAt(0.1, 0.12, high - 0.2, 8, EPIC_COLUMN, 1.55, FLOOR + high / 2, z, marble)),
      drumAt(0.16, 0.1, 0.12, 8, EPIC_TRIM, 1.55, top - 0.06, z),
    );
  }
  return level >= 5 ? [...parts, ...carpet(front)] : parts;
}

function pediment(top: number): BufferGeometry[] {
  // The gold backing is larger than this outline and sits behind it, so it shows as a rim of about
  // 0.05 at the peak and 0.06 at the sides. Change both outlines together.
  const outline = [[-0.6, 0], [0.6, 0], [0.6, 0.22], [0.32, 0.4], [0, 0.62], [-0.32, 0.4], [-0.6, 0.22]] as const; // biome-ignore format: one pediment
  const backing = [[-0.66, 0], [0.66, 0], [0.66, 0.25], [0.35, 0.45], [0, 0.69], [-0.35, 0.45], [-0.66, 0.25]] as const; // biome-ignore format: one pediment
  return [
    prismPart(outline, 0.12, EPIC_COLUMN, { x: 1.7, y: top + 0.24, ry: RIGHT_ANGLE, m: MARBLE }),
    prismPart(backing, 0.06, EPIC_TRIM, { x: 1.63, y: top + 0.22, ry: RIGHT_ANGLE }),
    drumAt(0.13, 0.13, 0.04, 12, EPIC_METAL, 1.78, top + 0.48, 0, { rz: -RIGHT_ANGLE }),
    gem(0.09, EPIC_GEMS[0], { x: 1.82, y: top + 0.48, sy: 1.25 }),
    ballAt(0.06, EPIC_METAL, 1.66, top + 0.94, 0),
  ];
}

/**
 * The little drum ends at top + 0.43, where the dome begins; the ball sits 0.03 above the dome's
 * tip.
 */
const porticoDome = (x: number, top: number): BufferGeometry[] => [
  flatNormals(drumAt(0.34, 0.38, 0.14, 8, EPIC_COLUMN, x, top + 0.36, 0, { ry: Math.PI / 8, m: MARBLE })),
  ...placeParts(ribbedDome(0.36, 4, 10), { x, y: top + 0.43 }),
  ballAt(0.05, EPIC_METAL, x, top + 0.46 + 0.36 * DOME_HEIGHT, 0),
];

function carpet(front: number): BufferGeometry[] {
  const long = 1.75 - front;
  // The fall of the three steps, 3 * 0.14 down over 3 * 0.22 out. The sloping cloth is centred a
  // little above and beyond the middle of the flight, so that it lies over the steps and not in
  // them.
  const down = { rz: -Math.atan2(0.42, 0.66) };
  const slope = Math.hypot(0.42, 0.66) + 0.04;
  return [
    boxAt(long, 0.02, 0.64, EPIC_CARPET, front + long / 2, FLOOR + 0.01, 0, { m: CLOTH }),
    boxAt(slope, 0.02, 0.64, EPIC_CARPET, 2.12, 0.29, 0, { ...down, m: CLOTH }),
    ...SIDES.flatMap((side) => [
      boxAt(long, 0.025, 0.05, EPIC_TRIM, front + long / 2, FLOOR + 0.012, 0.34 * side),
      boxAt(slope, 0.025, 0.05, EPIC_TRIM, 2.12, 0.292, 0.34 * side, down),
    ]),
  ];
}

/**
 * The index k also chooses the gem, so the order of the corners decides their colours.
 */
const ornaments = (): BufferGeometry[] =>
  [
    [-2.2, -2.2],
    [-2.2, 2.2],
    [0.75, -2.15],
    [0.75, 2.15],
  ].flatMap(
    (
      [x = 0, z = 0],
      k, // biome-ignore format: four corners
    ) => placeParts(cornerOrnament(1.05, k), { x, y: 0.05, z }),
  );
