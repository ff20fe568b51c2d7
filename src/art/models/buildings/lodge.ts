/*
 * Builds a log hall whose door looks along +x, with a fire circle in front of it, as a flat list
 * of geometries in three growing sizes. lodgeGeometry turns the level into one LodgePlan and hands
 * it to separate functions for ground, hall, openings, entrance and yard, then spreads their
 * arrays into one list. These functions pass nothing to each other, so what they agree on is the
 * plan, the constants below and some repeated coordinates. Parts are mostly modelled around their
 * own origin and then moved by placeParts. The porch posts, the loft deck and the garland's ends
 * meet only because their numbers match, so change those together.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { lerpPoint, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { weaponRack } from './arms';
import { GLASS_COLOR, hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { mountOnFace, type Side } from './kit/place';
import { gableRoof } from './kit/roofs';
import { prismPart, taperedBox } from './kit/solids';
import { plinthStones } from './kit/walls';
import {
  LODGE_ACCENT,
  LODGE_CARVED,
  LODGE_FLAG,
  LODGE_GROUND,
  LODGE_LOG,
  LODGE_RIDGE,
  LODGE_ROOF,
  LODGE_SHUTTER,
  LODGE_STEP,
  LODGE_STONE,
  LODGE_TRIM,
} from './lodgecolors';
import {
  firePit,
  gableBargeBoards,
  lodgeBanner,
  logSeat,
  partyBoard,
  partyColor,
  partyShield,
  ropeLantern,
  ropeSpan,
  roundLogWalls,
  totemPole,
  trophyPost,
  yardClutter,
} from './lodgeparts';
import { lanternParts, logPile } from './props';
import { ringSet } from './towerdeck';

/** The fellowship's log hall, with a fire circle where heroes find their parties. */

const { CLOTH, FIELD, LOG, PLANK, SLATE, SOIL, STONE } = DETAIL_MAT;
/**
 * Centre of the hall on x. It is centred on z = 0, so hall parts need no z shift.
 */
const HALL_X = -1.45;
/**
 * Height of the slab's top. The log walls, the door and the porch posts all start here.
 */
const FLOOR = 0.16;
/**
 * Centre of the fire circle on x, at z = 0. The paving, the pit and the seats are all placed from
 * it.
 */
const FIRE_X = 1.3;
/**
 * Accent for the barge boards below level 3; level 3 uses LODGE_ACCENT instead.
 */
const OLD_GOLD = 0xd8c070;
/**
 * Rim colour of the shields on the hall walls. trophyPost repeats the same value as a literal.
 */
const STEEL = 0xb8b0a0;

/**
 * Measures shared by the building functions. walls and rise are heights of their own, while eaves
 * is measured from the ground and already contains FLOOR; front is the x of the front wall's
 * plane, not a distance from HALL_X.
 */
interface LodgePlan {
  readonly level: number;
  readonly width: number;
  readonly length: number;
  readonly walls: number;
  readonly rise: number;
  readonly eaves: number;
  readonly front: number;
}

/**
 * Each row holds width (x), length (z), wall height and roof rise, in the order in which
 * lodgeGeometry destructures it.
 */
const SIZES = [[1.75, 2.3, 1.3, 1.2], [1.9, 3.5, 1.6, 1.45], [1.95, 3.7, 1.75, 1.5]] as const; // biome-ignore format: by level

export function lodgeGeometry(level: number): BufferGeometry[] {
  // Levels above 3 build the level 3 lodge. The level checks below assume a whole number from 1
  // upward: the size fallback covers an index outside the table but leaves plan.level as it is.
  const grown = Math.min(3, level);
  const [width, length, walls, rise] = SIZES[grown - 1] ?? SIZES[2];
  // For level 2 this gives eaves = 0.16 + 1.6 = 1.76 and front = -1.45 + 0.95 = -0.5. Since front
  // moves with the width, everything at the entrance follows it.
  const plan = { level: grown, width, length, walls, rise, eaves: FLOOR + walls, front: HALL_X + width / 2 };
  // Level 1 gets the small entrance and higher levels the porch. What covers the porch differs: a
  // roof of its own at level 2, the loft at level 3, so porchRoof and loft are never built
  // together.
  return [
    ...fireCircle(plan),
    ...hall(plan),
    ...hallOpenings(plan),
    ...(grown === 1 ? smallEntrance(plan) : porch(plan)),
    ...(grown === 2 ? porchRoof(plan) : []),
    ...(grown === 3 ? [...loft(plan), ...garland(plan)] : []),
    ...yard(plan),
  ];
}

/**
 * Mounts parts on a face of a hall centred on the origin, then shifts them to HALL_X. distance
 * therefore counts from the hall's centre, as in width / 2 + 0.09. Parts for the front wall skip
 * this helper and use front directly.
 */
const onHall = (parts: BufferGeometry[], side: Side, distance: number, offset: number, y: number) =>
  placeParts(mountOnFace(parts, side, distance, offset, y), { x: HALL_X });

// The ground

function fireCircle({ level, front }: LodgePlan): BufferGeometry[] {
  const earth = mixColor(LODGE_GROUND, LODGE_FLAG, 0.4);
  // Each flag is modelled at the origin and moved onto the ring by ringSet. hashPair gets a
  // different second number for size, twist, angle and radius, so these don't all vary in step for
  // the same k.
  const flags = Array.from({ length: 14 }, (_, k) => {
    const flag = boxAt(0.36 + 0.1 * hashPair(k, 6), 0.05, 0.28, jitterColor(LODGE_FLAG, k, 0.1), 0, 0, 0, {
      ry: 0.3 * hashPair(k, 8),
      m: STONE,
    });
    // The even step is 2π / 14, about 0.449 rad; the hash terms only nudge angle and radius, so
    // the ring looks laid by hand yet comes out the same for the same k.
    return ringSet([flag], (2 * Math.PI * k) / 14 + 0.1 * hashPair(k, 2), 0.98 + 0.12 * hashPair(k, 4), 0.11);
  }).flat();
  const stones = [[front + 0.45, 0.06], [front + 0.82, -0.08], [2.32, 0.1]] as const; // biome-ignore format: three stones
  return [
    taperedBox(4.85, 4.85, 4.6, 4.6, 0.08, LODGE_GROUND, { y: 0.04, m: SOIL }),
    ...placeParts([drumAt(1.42, 1.45, 0.03, 20, earth, 0, 0.095, 0, { m: SOIL }), ...flags], { x: FIRE_X }),
    ...stones
      .slice(level === 1 ? 1 : 0)
      .map(([x, z], k) =>
        drumAt(0.2, 0.22, 0.05, 7, jitterColor(LODGE_FLAG, k + 30, 0.1), x, 0.115, z, { ry: k, m: STONE }),
      ),
    ...[0, 1, 2, 3, 4, 5].map((k) => {
      const radius = 0.1 + 0.05 * hashPair(k, 3);
      return ballAt(radius, jitterColor(0x5a8a3a, k, 0.12), k % 2 ? -2.22 : -2.32, 0.1, -2.1 + 0.84 * k, { sy: 0.6 });
    }),
    ...[
      [2.2, 2.25, 1],
      [-0.1, 2.25, 0.8],
      [2.25, -2.25, 0.85],
      [-0.2, -2.3, 0.7],
    ].flatMap(([x = 0, z = 0, s = 1]) => [
      // biome-ignore format: four bushes
      ballAt(0.22 * s, 0x4a8a3a, x, 0.06 + 0.16 * s, z, { sy: 0.8 }),
      ballAt(0.16 * s, 0x5a9a44, x + 0.14 * s, 0.06 + 0.14 * s, z - 0.1 * s),
    ]),
  ];
}

// The hall

function hall({ level, width, length, walls, rise, eaves }: LodgePlan): BufferGeometry[] {
  // Height gained per unit of run from eave to ridge, for example 1.2 / 0.875 = 1.371 at level 1.
  // It extends the barge boards without changing their pitch.
  const slope = rise / (width / 2);
  const ridge = eaves + rise;
  const chimney = level >= 2 ? -0.95 : -0.45;
  // The boards follow the roof's 0.22 overhang: the span grows by 0.22 on each side and the rise
  // by 0.22 * slope, so the pitch stays that of the roof. At level 1 that is 1.502 / 1.095 = 1.371
  // again. Their foot is lowered below by the same 0.22 * slope; change the overhang in all of
  // these places.
  const boards = {
    span: width + 0.44,
    rise: rise + 0.22 * slope,
    over: level >= 2 ? 0.34 : 0.26,
    carved: level >= 2,
    accent: level >= 3 ? LODGE_ACCENT : OLD_GOLD,
  };
  // Smoke vent modelled around the ridge point and lifted there at the end. The smoke puffs grow
  // with k, and their x offset uses k * k (0.06, 0.10, 0.22, 0.42), so the plume rises steeply
  // first and then bends towards +x.
  const vent = [
    boxAt(0.36, 0.42, 0.42, shadeColor(LODGE_LOG, 0.8), 0, 0.1, 0, { m: LOG }),
    ...SIDES.map((side) => boxAt(0.04, 0.16, 0.3, 0x1a120c, 0.18 * side, 0.2, 0)),
    ...gableRoof(0.5, 0.42, 0.2, 0.31, shadeColor(LODGE_ROOF, 0.9), { kind: 'shingle', over: 0.06 }),
    ...[0, 1, 2, 3].map((k) =>
      ballAt(0.07 + 0.026 * k, mixColor(0xa8a29a, 0xdedad4, k / 3), 0.06 + 0.04 * k * k, 0.58 + 0.19 * k, 0.06 * k, {
        sx: 1.15,
        sy: 0.8,
      }),
    ),
  ];
  // The slab is centred at FLOOR / 2, which puts its top at FLOOR, where the logs begin.
  // gableBargeBoards is called once per side, so each gable has its own geometries, and ry of
  // -side * RIGHT_ANGLE turns their front from +x to that gable's outward z.
  return [
    ...plinthStones(width, length, 0.22, LODGE_STONE, { x: HALL_X, out: 0.1, m: FIELD }),
    boxAt(width, FLOOR, length, shadeColor(LODGE_STONE, 0.8), HALL_X, FLOOR / 2, 0),
    ...roundLogWalls(width, length, walls, FLOOR, LODGE_LOG, { x: HALL_X }),
    ...gableRoof(width, length, rise, eaves, LODGE_ROOF, {
      x: HALL_X,
      kind: 'shingle',
      over: 0.22,
      fill: LODGE_LOG,
      fillM: LOG,
      ridge: LODGE_RIDGE,
    }),
    ...SIDES.flatMap((side) => [
      boxAt(0.1, 0.1, length + 0.2, LODGE_TRIM, HALL_X + side * (width / 2 + 0.02), eaves - 0.02, 0, { m: PLANK }),
      ...placeParts(gableBargeBoards(boards), {
        x: HALL_X,
        y: eaves - 0.22 * slope + 0.08,
        z: side * (length / 2 + 0.206),
        ry: -side * RIGHT_ANGLE,
      }),
    ]),
    ...placeParts(vent, { x: HALL_X, y: ridge, z: chimney }),
  ];
}

/**
 * Without shutters the shutter colour is passed as undefined; the loft's small side windows use
 * this.
 */
const lodgeWindow = (w = 0.36, h = 0.38, shutters = true): BufferGeometry[] =>
  windowParts({ w, h, frame: LODGE_TRIM, glass: GLASS_COLOR, shutter: shutters ? LODGE_SHUTTER : undefined });

function hallOpenings({ level, width, length, walls, front }: LodgePlan): BufferGeometry[] {
  // A little above half the wall height, so windows and shields rise with the walls: 0.875 at
  // level 1, 1.04 at level 2.
  const y = FLOOR + 0.55 * walls;
  const grown = level >= 2;
  // The extra 0.09 brings the windows out to the bulge of the logs. At level 2 a log has radius
  // 0.147 and its axis 0.06 inside the wall plane, so it reaches 0.087 beyond it.
  const parts = [
    ...onHall(lodgeWindow(), 'b', width / 2 + 0.09, 0, y),
    ...placeParts(doorParts({ w: 0.66, h: 1.08, color: 0x6a3a1e, frame: LODGE_TRIM, frameM: PLANK, step: false }), {
      x: front + 0.07,
      y: FLOOR,
    }),
  ];
  for (const side of ['l', 'r'] as const) {
    // Level 1 has the window alone in the middle of the wall. From level 2 it moves to -0.35,
    // which makes room for the shield at 0.4.
    parts.push(...onHall(lodgeWindow(), side, length / 2 + 0.09, grown ? -0.35 : 0, y));
    if (!grown) continue;
    const shield = partyShield(0.17, partyColor(side === 'l' ? 1 : 2), STEEL);
    parts.push(...onHall(shield, side, length / 2 + 0.1, 0.4, y));
  }
  // These pieces need the longer hall. At z of about ±1.15 they stand beside the porch, whose deck
  // reaches only 0.73 to each side, while the level 1 wall would already end at 1.15.
  if (grown) {
    parts.push(
      ...onHall(partyShield(0.17, partyColor(0), STEEL), 'b', width / 2 + 0.1, -1.1, y),
      ...onHall(partyShield(0.17, partyColor(3), STEEL), 'b', width / 2 + 0.1, 1.1, y),
      ...placeParts(lodgeWindow(), { x: front + 0.09, y, z: -1.15 }),
      ...placeParts(partyShield(0.17, partyColor(2), STEEL), { x: front + 0.1, y: FLOOR + 0.72 * walls, z: 1.2 }),
    );
  }
  return parts;
}

// The way in

const smallEntrance = ({ front }: LodgePlan): BufferGeometry[] => [
  boxAt(0.3, 0.12, 0.6, LODGE_STEP, front + 0.2, 0.12, 0, { m: STONE }),
  ...SIDES.flatMap((side) => [
    boxAt(0.5, 0.04, 0.5, LODGE_ROOF, front + 0.3, 1.5, 0.22 * side, { rx: 0.35 * side, m: SLATE }),
    boxAt(0.4, 0.06, 0.06, LODGE_TRIM, front + 0.2, 1.28, 0.36 * side, { rz: 0.6, m: PLANK }),
  ]),
  ...placeParts(partyShield(0.15, partyColor(0), STEEL), { x: front + 0.09, y: 0.86, z: 0.62 }),
];

/**
 * Beam height shared by porch and porchRoof. At level 3 the beams top out at 1.80 to 1.81 and the
 * loft's deck starts at 1.77, so the deck sits on them; loft keeps its floor height as a separate
 * number that must move along with this one.
 */
const porchBeam = (level: number): number => (level >= 3 ? 1.78 : 1.66);

function porch({ level, front }: LodgePlan): BufferGeometry[] {
  const beam = porchBeam(level);
  const wood = { m: PLANK };
  // The deck spans y 0.08 to 0.20, so the posts, which start at FLOOR = 0.16, stand slightly sunk
  // into it.
  const parts = [
    boxAt(0.95, 0.12, 1.46, 0x7a5232, front + 0.425, 0.14, 0, wood),
    boxAt(0.3, 0.08, 1.16, LODGE_STEP, front + 0.97, 0.12, 0, { m: STONE }),
    boxAt(0.12, 0.12, 1.46, LODGE_CARVED, front + 0.78, beam - 0.03, 0, wood),
  ];
  for (const side of SIDES) {
    const z = 0.6 * side;
    parts.push(boxAt(0.95, 0.1, 0.1, LODGE_CARVED, front + 0.42, beam - 0.03, z, wood));
    // The outer pair, at front + 0.78 and z = ±0.6, also carries the ends of the level 3 garland,
    // which repeats these coordinates. Each post is centred halfway between FLOOR and beam: at
    // level 3 it is 1.62 tall around y = 0.97.
    for (const x of [front + 0.1, front + 0.78]) {
      parts.push(
        drumAt(0.065, 0.075, beam - FLOOR, 6, LODGE_CARVED, x, (beam + FLOOR) / 2, z, { m: LOG }),
        ...[0.51, beam - 0.3].map((y) => drumAt(0.085, 0.085, 0.08, 6, partyColor(side < 0 ? 0 : 2), x, y, z)),
        boxAt(0.06, 0.45, 0.06, LODGE_CARVED, x, beam - 0.2, z - 0.16 * side, { rx: -0.75 * -side, m: PLANK }),
      );
    }
  }
  return parts;
}

function porchRoof({ level, front }: LodgePlan): BufferGeometry[] {
  const beam = porchBeam(level);
  // Matched to the roof below: its slope is 0.85 / 0.68 = 1.25, and the boards keep it with 1 /
  // 0.8 after adding the 0.12 overhang on each side. Changing the roof's width, rise or overhang
  // means recomputing these numbers and the boards' y.
  const boards = gableBargeBoards({ span: 1.6, rise: 1, over: 0.38, carved: true, accent: OLD_GOLD });
  // The roof is 1.35 long and centred at front + 0.175, so it starts 0.5 behind the wall plane and
  // runs into the hall's own roof instead of ending at the wall. Its ridge lies along x, which
  // puts the gable above the entrance.
  return [
    ...gableRoof(1.36, 1.35, 0.85, beam + 0.04, LODGE_ROOF, {
      x: front + 0.175,
      ridgeX: true,
      over: 0.12,
      kind: 'shingle',
      ridge: LODGE_RIDGE,
    }),
    prismPart([[-0.63, 0], [0.63, 0], [0, 0.8]], 0.05, LODGE_LOG, { x: front + 0.82, y: beam + 0.04, ry: RIGHT_ANGLE, m: LOG }), // biome-ignore format: one gable
    ...placeParts(boards, { x: front + 0.976, y: beam - 0.03 }),
    ...placeParts(partyShield(0.16, partyColor(0), LODGE_ACCENT), { x: front + 0.85, y: beam + 0.28 }),
  ];
}

/** A small storey over the porch, with crossed spears on its gable. */
function loft({ front }: LodgePlan): BufferGeometry[] {
  // Heights here are final, measured from the ground, while x is local to the loft until the last
  // line moves it.
  const floor = 1.84;
  const wood = mixColor(LODGE_LOG, 0xc89060, 0.2);
  // Height at which the spears cross, behind the shield. Each tip is set 0.4 along its tilted
  // shaft, by 0.4 * cos(0.8) = 0.279 up and 0.4 * sin(0.8) = 0.287 sideways, so changing the tilt
  // of 0.8 means changing all four uses.
  const crest = floor + 1.52;
  const gable = 0.858;
  // The logs are laid with flush because this ridge runs along x: the top logs along z would
  // otherwise poke through the slopes. The barge boards repeat the roof's slope, 1.45 / 0.63 =
  // 2.302, so the 0.16 overhang adds 0.368 to the rise and takes 0.368 off their foot.
  const parts = [
    boxAt(1.48, 0.1, 1.44, 0x7a5232, 0, floor - 0.02, 0, { m: PLANK }),
    ...roundLogWalls(1.4, 1.26, 1.1, floor + 0.03, wood, { flush: true }),
    ...gableRoof(1.26, 1.4, 1.45, floor + 1.1, LODGE_ROOF, {
      ridgeX: true,
      over: 0.16,
      kind: 'shingle',
      fill: wood,
      fillM: LOG,
      ridge: LODGE_RIDGE,
    }),
    ...placeParts(gableBargeBoards({ span: 1.58, rise: 1.818, over: 0.5, carved: true, accent: LODGE_ACCENT }), {
      x: gable,
      y: floor + 1.1 - 0.368 + 0.08,
    }),
    ...placeParts(lodgeWindow(0.42, 0.42), { x: 0.79, y: floor + 0.572 }),
    ...SIDES.flatMap((side) => [
      ...placeParts(lodgeWindow(0.3, 0.32, false), { y: floor + 0.572, z: 0.72 * side, ry: -side * RIGHT_ANGLE }),
      drumAt(0.015, 0.015, 0.75, 5, 0x8a6a44, gable - 0.06, crest, 0, { rx: 0.8 * side }),
      coneAt(0.035, 0.12, 4, 0xd8dce0, gable - 0.06, crest + 0.4 * Math.cos(0.8), 0.4 * Math.sin(0.8) * side, {
        rx: 0.8 * side,
      }),
    ]),
    ...placeParts(partyShield(0.24, partyColor(0), LODGE_ACCENT), { x: gable - 0.06, y: crest }),
    boxAt(0.04, 0.14, 0.14, LODGE_ACCENT, gable - 0.01, crest, 0, { rx: Math.PI / 4 }),
    boxAt(0.25, 0.04, 0.04, IRON_COLOR, 0.84, floor - 0.12, 0.45),
    drumAt(0.006, 0.006, 0.12, 4, IRON_COLOR, 0.95, floor - 0.18, 0.45),
    ...lanternParts(0.95, floor - 0.56, 0.45, 0xffd070, 0.9),
  ];
  // Only x moves. The front log wall, at local 0.7, comes to front + 0.87, just beyond the outer
  // porch posts.
  return placeParts(parts, { x: front + 0.17 });
}

/** Pennants and lanterns between the porch and three poles around the fire. */
function garland({ front }: LodgePlan): BufferGeometry[] {
  const post = front + 0.78;
  // The first and last points lie on the outer porch posts, below their tops. The three between
  // are free poles, which is why only slice(1, 4) gets a pole and a knob.
  const points: Point3[] = [[post, 1.66, 0.6], [1.45, 1.8, 1.3], [2.45, 1.8, 0], [1.45, 1.8, -1.3], [post, 1.66, -0.6]]; // biome-ignore format: one garland
  const parts = points
    .slice(1, 4)
    .flatMap(([x, , z]) => [
      drumAt(0.04, 0.05, 1.85, 6, LODGE_TRIM, x, 0.925, z, { m: LOG }),
      ballAt(0.05, LODGE_ACCENT, x, 1.88, z),
    ]);
  // Five points give four spans. The loop stops one short of the end, so points[s + 1] exists and
  // the casts hold.
  for (let s = 0; s < points.length - 1; s++) {
    const [a, b] = [points[s] as Point3, points[s + 1] as Point3];
    const [x, y, z] = lerpPoint(a, b, 0.5);
    // Two straight ropes meeting 0.22 below the middle stand in for a sagging one. In the first
    // span the middle is at y = 1.73, so the low point is at 1.51 and the lantern hangs from 1.41,
    // at the end of its 0.1 cord.
    const low: Point3 = [x, y - 0.22, z];
    parts.push(
      ropeSpan(a, low),
      ropeSpan(low, b),
      drumAt(0.004, 0.004, 0.1, 3, 0x3a2a1a, x, low[1] - 0.05, z),
      ...ropeLantern(x, low[1] - 0.1, z),
    );
    // atan2(dx, dz) turns local z along the rope. The pennants are flattened in x, so their broad
    // side then follows the rope.
    const turn = Math.atan2(b[0] - a[0], b[2] - a[2]);
    for (const half of [0, 1]) {
      const at = half ? lerpPoint(low, b, 0.5) : lerpPoint(a, low, 0.5);
      // Turned upside down by rx and centred at -0.08, half its height, so the wide end touches
      // the rope and the point hangs down. 2 * s + half runs from 0 to 7, which goes through the
      // four party colours twice.
      const pennant = coneAt(0.06, 0.16, 3, partyColor(2 * s + half), 0, -0.08, 0, { rx: Math.PI, sx: 0.25, m: CLOTH });
      parts.push(...placeParts([pennant], { x: at[0], y: at[1], z: at[2], ry: turn }));
    }
  }
  return parts;
}

// Around the fire

function yard({ level, length, front }: LodgePlan): BufferGeometry[] {
  const grown = level >= 2;
  const parts = [
    ...placeParts(firePit(grown), { x: FIRE_X, y: 0.03 }),
    ...(grown ? [36, 108, 252, 324] : [108, 252]).flatMap((degrees, n) => {
      const angle = (degrees * Math.PI) / 180;
      return placeParts(logSeat(FIRE_X + Math.cos(angle), Math.sin(angle), -angle, n, grown || n === 0), { y: 0.08 });
    }),
    ...placeParts(logPile(0, 0, 1, grown ? 3 : 2), { x: -1.65, y: 0.06, z: -(length / 2 + 0.36), ry: RIGHT_ANGLE }),
    ...placeParts(yardClutter(-0.73, -(length / 2 + 0.38)), { y: 0.06 }),
  ];
  // Level 1 ends here with a stump, its pale cut face on top at y = 0.42, and one banner; nothing
  // further down is built for it.
  if (!grown) {
    return [
      ...parts,
      drumAt(0.16, 0.18, 0.34, 9, 0x6a4a2a, 2.25, 0.25, 0, { m: LOG }),
      drumAt(0.15, 0.15, 0.02, 9, 0xc8a070, 2.25, 0.42, 0),
      ...lodgeBanner(2.25, 2, partyColor(0), 2),
    ];
  }
  // The first banner grows from 2.3 at level 2 to 2.6 at level 3. The second exists only at level
  // 2; at level 3 the totem pole is added on that same -z side.
  return [
    ...parts,
    ...lodgeBanner(2.28, 2.05, partyColor(1), 2.3 + 0.3 * (level - 2)),
    ...(level === 2 ? lodgeBanner(2.28, -2.05, partyColor(0), 2.3) : []),
    ...placeParts(partyBoard(), { x: 1.25, y: 0.06, z: -2.08, ry: -1.25 }),
    ...placeParts(weaponRack(0.85, 'mix', LODGE_TRIM), { x: front + 0.25, y: 0.06, z: 1.25 }),
    ...placeParts(trophyPost(), { x: 0.35, y: 0.06, z: 2 }),
    ...(level >= 3 ? placeParts(totemPole(), { x: -0.08, y: 0.06, z: -2.12 }) : []),
  ];
}
