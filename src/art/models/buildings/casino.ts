/*
 * Builds a gambling hall whose shape follows its level. One plan fixes the hall's position, wall
 * height and roof line, and each builder places its parts relative to that plan, mostly to the
 * front wall. The first level has its own roof and porch; later levels share an entrance and a
 * sloped roof with a flat deck, and then gain wings, a balcony and a domed top. Some features give
 * way to others as the level rises, so the conditions in different builders must be changed
 * together. The front faces +x and the hall is centred on z = 0.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  HALL_BLACK,
  HALL_BULB_B,
  HALL_CARPET,
  HALL_DARK_MARBLE,
  HALL_DOME,
  HALL_FIRST_SLATE,
  HALL_FORECOURT,
  HALL_GOLD,
  HALL_LIT,
  HALL_MARBLE,
  HALL_PLASTER,
  HALL_RIM,
  HALL_SLATE,
  HALL_VELVET,
  HALL_YARD,
} from './casinocolors';
import {
  archedHallWindow,
  balustradeAround,
  bulbString,
  crestPediment,
  entrancePost,
  hallCupola,
  hallDormer,
  hallOrnament,
  hallPlinth,
  marqueeBulbs,
  suitOrnament,
} from './casinoparts';
import { cardFan, cardTable, dieParts, fortuneBooth, rouletteWheel, suitSymbol } from './gaming';
import { TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { mountOnFace, type Side } from './kit/place';
import { leanToRoof, pyramidRoof } from './kit/roofs';
import { taperedBox } from './kit/solids';
import { chimney, cornerQuoins, ledgeBand, pavedPad, stepParts } from './kit/walls';
import { barrel, crate, lanternParts, pennantPole } from './props';
import { ringSet } from './towerdeck';

/** The gambling hall: a small house of luck at first, a marble palace with a roulette wheel on its dome in the end. */

const { CLOTH, GLASS, MARBLE, PLANK, PLASTER, SLATE } = DETAIL_MAT;
/**
 * Walls and main door start at this height. The three entrance steps of 0.047 climb 0.141, so they
 * end level with it.
 */
const FLOOR = 0.14;

/**
 * `x` is the hall's middle and `front` the position of its front wall; the other measurements are
 * sizes, apart from `roof`, which is a height above the ground.
 */
interface HallPlan {
  readonly level: number;
  readonly x: number;
  readonly width: number;
  readonly depth: number;
  readonly front: number;
  /**
   * Counted from the floor, not from the ground.
   */
  readonly walls: number;
  /** Where the roof begins. */
  readonly roof: number;
  /**
   * Height of the sloping part between `roof` and the flat deck; level 1 does not use it.
   */
  readonly mansard: number;
}

function hallPlan(level: number): HallPlan {
  // Both rows put the back wall at x -2.05, so the hall grows toward the street: the front moves
  // from 0.15 to 0.35.
  const [x, width, depth] = level === 1 ? [-0.95, 2.2, 2.4] : [-0.85, 2.4, 2.6];
  const walls = level === 1 ? 1.75 : level < 4 ? 2 : 2.9;
  // The 0.04 in `roof` leaves room for the gold band on top of the wall: 0.14 + 1.75 + 0.04 = 1.93
  // at level 1 and 3.08 from level 4.
  return {
    level,
    x,
    width,
    depth,
    walls,
    front: x + width / 2,
    roof: FLOOR + walls + 0.04,
    mansard: level >= 4 ? 0.85 : 0.78,
  };
}

/**
 * Level 1 swaps in its own roof and porch, whereas the later conditions add to what is there.
 * `pastimes` checks the level again, because its pieces disappear later on.
 */
export function casinoGeometry(level: number): BufferGeometry[] {
  const plan = hallPlan(level);
  return [
    ...hallGround(plan),
    ...hallBody(plan),
    ...(level === 1 ? [...firstRoof(plan), ...firstPorch(plan)] : [...entrance(plan), ...upperWorks(plan)]),
    ...(level >= 3 ? [...SIDES.flatMap((side) => sideWing(plan, side)), ...queueLines(plan), ...pastimes(plan)] : []),
    ...(level >= 4 ? balconyCanopy(plan) : []),
    ...(level >= 5 ? coinFountain(plan) : []),
  ];
}

/**
 * Faces are mounted around the origin, and moving along x is enough because the hall's middle is
 * at z = 0.
 */
const onHall = ({ x }: HallPlan, parts: BufferGeometry[], side: Side, distance: number, offset: number, y: number) =>
  placeParts(mountOnFace(parts, side, distance, offset, y), { x });

// The hall

function hallGround({ level, front }: HallPlan): BufferGeometry[] {
  if (level === 1) return pavedPad(4.8, 4.8, HALL_YARD, { tile: 0.96 });
  // From level 2 the ground is split at the front wall: plain yard from -2.4 to 0.35, then a
  // marble forecourt from there to 2.4.
  const deep = 2.4 - front;
  return [
    ...pavedPad(front + 2.4, 4.8, HALL_YARD, { x: (front - 2.4) / 2, tile: 0.96 }),
    ...pavedPad(deep, 4.8, HALL_FORECOURT, { x: front + deep / 2, tile: 0.68, m: MARBLE }),
    ...SIDES.map((side) => boxAt(deep - 0.2, 0.03, 0.08, HALL_PLASTER, front + deep / 2, 0.065, 2.04 * side)),
    boxAt(0.08, 0.03, 4.16, HALL_PLASTER, 2.22, 0.065, 0),
  ];
}

function hallBody(plan: HallPlan): BufferGeometry[] {
  const { level, x, width, depth, front, walls } = plan;
  // Top of the wall itself, 0.04 below the plan's `roof`.
  const top = FLOOR + walls;
  const door = level === 1 ? 0.62 : 0.74;
  const parts = [
    ...hallPlinth(width, depth, 0.42, x, 0, door + 0.3),
    boxAt(width, walls, depth, HALL_PLASTER, x, FLOOR + walls / 2, 0, { m: PLASTER }),
    ledgeBand(width, depth, top - 0.08, HALL_MARBLE, { x, t: 0.16, out: 0.08, m: MARBLE }),
    ledgeBand(width, depth, top + 0.02, HALL_GOLD, { x, t: 0.035, out: 0.1, m: 0 }),
    ...cornerQuoins(width, depth, 0.48, walls - 0.5, HALL_MARBLE, { x }),
    ...placeParts(
      level === 1
        ? doorParts({ w: door, h: 1.15, color: 0x6a3a1e, frame: HALL_DARK_MARBLE, double: true, step: false })
        : doorParts({
            w: door,
            h: 1.42,
            arch: true,
            color: 0x3e1610,
            frame: HALL_MARBLE,
            frameM: MARBLE,
            double: true,
            step: false,
          }),
      { x: front, y: FLOOR },
    ),
  ];
  // Separates the two rows of windows, which are mounted at 0.64 and 1.94.
  if (level >= 4) parts.push(ledgeBand(width, depth, 1.76, HALL_MARBLE, { x, t: 0.1, out: 0.05, m: MARBLE }));
  for (const side of SIDES) {
    // Adds windows for one half of the hall; the loop over SIDES mirrors them. On the front they
    // keep 0.45 from the corner, at 0.85 from the middle when the depth is 2.6, which leaves room
    // for the door.
    const row = (w: number, h: number, y: number, sides: boolean) => {
      parts.push(
        ...onHall(plan, archedHallWindow(w, h), 'f', width / 2, side * (depth / 2 - 0.45), y),
        ...onHall(plan, archedHallWindow(w, h), 'b', width / 2, 0.6 * side, y),
      );
      // Leaves only this helper, after front and back are done; the loop goes on.
      if (!sides) return;
      for (const face of ['l', 'r'] as const)
        parts.push(...onHall(plan, archedHallWindow(w, h), face, depth / 2, 0.55 * side, y));
    };
    // From level 3 the wings stand against the lower side walls.
    row(0.46, level === 1 ? 0.92 : 1.05, 0.64, level < 3);
    // The upper row can go on all four faces, since the wings' railings end at 1.89.
    if (level >= 4) row(0.42, 0.8, 1.94, true);
  }
  return parts;
}

// Level 1

function firstRoof({ x, front, roof }: HallPlan): BufferGeometry[] {
  // Undoes the 0.04 of the plan, to hang the front ornaments from the true top of the wall.
  const eave = roof - 0.04;
  // The roof is 1.96 wide and set back by 0.12, so it starts at the back wall, x -2.05, and stops
  // 0.24 short of the front, behind the pediment.
  return [
    ...pyramidRoof(1.96, 2.4, 0.72, roof, HALL_FIRST_SLATE, { x: x - 0.12, rows: 4, over: 0.18, m: SLATE }),
    ...placeParts(hallCupola(0.24, 0.3), { x: x - 0.12, y: roof + 0.4 }),
    ...placeParts(crestPediment(2.56, 0.5, 0.58, 0.32), { x: front + 0.08, y: eave - 0.12 }),
    ...chimney(x - 0.75, -0.7, roof - 0.2, 0.95, 0x7a4a3a),
    ...placeParts(suitOrnament('heart', 'diamond', 0.56), { x: front + 0.08, y: eave + 0.18, z: -0.88 }),
    ...placeParts(suitOrnament('spade', 'club', 0.56), { x: front + 0.08, y: eave + 0.18, z: 0.88 }),
  ];
}

function firstPorch({ front }: HallPlan): BufferGeometry[] {
  const wood = { m: PLANK };
  // The post height 1.3967 is 1.62 - 0.24 * 0.8 / 0.86, the roof's height 0.8 out from its upper
  // edge, and the braces are centred 0.15 below it. A change to the roof's measurements means
  // working out both again.
  return [
    ...leanToRoof(0.86, 1.8, 0.24, 1.62, 0x5a3e2a, { x: front + 0.01, kind: 'shingle' }),
    boxAt(0.95, 0.06, 1.9, WOOD_COLOR, front + 0.47, 0.11, 0, wood),
    ...SIDES.flatMap((side) => [
      boxAt(0.08, 1.3967, 0.08, TIMBER_COLOR, front + 0.8, 0.698, 0.82 * side, wood),
      boxAt(0.06, 0.3, 0.06, TIMBER_COLOR, front + 0.8, 1.2467, 0.7 * side, { rx: 0.7 * side }),
      ...lanternParts(front + 0.62, 0.96, 0.55 * side, HALL_LIT, 0.9),
      drumAt(0.008, 0.008, 0.25, 4, HALL_BLACK, front + 0.62, 1.4, 0.55 * side),
    ]),
    ...barrel(front + 1.6, -1.45, { r: 0.22, h: 0.5 }),
    ...placeParts(dieParts(0.24, 0.3, 0.5), { x: front + 1.6, y: 0.66, z: -1.45 }),
    ...crate(front + 1.05, -1.8, 0.36, { ry: 0.4 }),
    ...barrel(front + 1.55, 1.3, { r: 0.2, h: 0.48 }),
    ...placeParts(hallOrnament(), { x: front + 1.05, z: 1.15, s: 0.8 }),
    ...placeParts(hallOrnament(), { x: front + 1.05, z: -0.9, s: 0.8 }),
  ];
}

// From level 2

function entrance({ front }: HallPlan): BufferGeometry[] {
  // The 0.39 is the depth of three treads of 0.13. The carpet covers what is left up to x 2.3, a
  // length of 1.56.
  const runner = 2.3 - front - 0.39;
  const middle = front + 0.39 + runner / 2;
  const cloth = { m: CLOTH };
  // The strips on the treads count down from the door: the top one lies at 0.151, the lowest at
  // 0.057, each 0.01 above its stone.
  return [
    ...placeParts(stepParts(3, 1.3, 0.047, 0.13, HALL_FORECOURT, MARBLE), { x: front }),
    boxAt(runner, 0.02, 0.62, HALL_CARPET, middle, 0.068, 0, cloth),
    ...[0, 1, 2].map((k) =>
      boxAt(0.13, 0.012, 0.62, HALL_CARPET, front + 0.065 + 0.13 * k, 0.047 * (3 - k) + 0.01, 0, cloth),
    ),
    ...SIDES.flatMap((side) => [
      boxAt(runner, 0.022, 0.04, 0x6a0e18, middle, 0.07, 0.33 * side),
      ...placeParts(entrancePost(), { x: front + 0.42, z: 0.95 * side }),
      ...placeParts(hallOrnament(), { x: 2.15, z: 0.78 * side }),
    ]),
  ];
}

function upperWorks(plan: HallPlan): BufferGeometry[] {
  const { level, x, width, depth, front, roof, mansard } = plan;
  // `rotunda` repeats this 0.52 for its own floor and railing, so the two must stay equal.
  const [deckWidth, deckDepth] = [width - 0.52, depth - 0.52];
  // Level 2 gives 2.18 + 0.78 = 2.96, level 5 gives 3.08 + 0.85 = 3.93.
  const deck = roof + mansard;
  const parts = [
    taperedBox(width + 0.1, depth + 0.1, deckWidth, deckDepth, mansard, HALL_SLATE, {
      x,
      y: roof + mansard / 2,
      m: SLATE,
    }),
    boxAt(width - 0.38, 0.06, depth - 0.38, HALL_MARBLE, x, deck + 0.02, 0, { m: MARBLE }),
    ...placeParts(crestPediment(1.5, 0.42, 0.56, 0.75), { x: front + 0.14, y: roof - 0.06 }),
  ];
  // One dormer per face at level 2 and two from level 3. The front has none, as the pediment and
  // later the card fan stand there.
  for (const offset of level >= 3 ? [-0.5, 0.5] : [0]) {
    for (const side of ['l', 'r', 'b'] as const) {
      // The back is half a width away, the sides half a depth. The 0.12 sets the dormers into the
      // slope.
      const distance = (side === 'b' ? width : depth) / 2 - 0.12;
      parts.push(...onHall(plan, hallDormer(), side, distance, offset, roof + 0.08));
    }
  }
  if (level >= 3) parts.push(...placeParts(cardFan(0.72), { x: front - 0.05, y: roof + 0.82 }));
  // Returns early, so the rotunda replaces the low pyramid and cupola that the lower levels get.
  if (level >= 5) {
    return [...parts, ...rotunda(plan, deck), ...placeParts(marqueeBulbs(0.66), { x: front + 0.2, y: roof + 0.36 })];
  }
  const cupola = level >= 4 ? hallCupola(0.3, 0.38) : hallCupola(0.26, 0.32);
  return [
    ...parts,
    ...pyramidRoof(width - 0.58, depth - 0.58, 0.62, deck + 0.04, HALL_SLATE, { x, rows: 3, over: 0.03, m: SLATE }),
    ...placeParts(cupola, { x, y: deck + 0.3 }),
  ];
}

/** A domed hall with a wheel of roulette on top. */
function rotunda({ x, width, depth }: HallPlan, deck: number): BufferGeometry[] {
  const [halfX, halfZ] = [(width - 0.52) / 2, (depth - 0.52) / 2];
  // The dark slab is 0.06 thick and centred at deck + 0.05, so its top is here.
  const base = deck + 0.08;
  // The dome starts at 0.68 and is 0.58 * 1.2 = 0.696 high; the wheel's stand sits on this point.
  // Change it along with the dome's radius or stretch.
  const top = base + 0.68 + 0.696;
  // Heights are relative to `base`. The drums rest on each other: 0 to 0.12, to 0.58, then to
  // 0.66, with the gold band under the dome's foot.
  const round = (a: number, b: number, high: number, color: number, y: number, m: number = MARBLE) =>
    drumAt(a, b, high, 16, color, x, base + y, 0, { m });
  const parts = [
    boxAt(2 * halfX, 0.06, 2 * halfZ, HALL_DARK_MARBLE, x, deck + 0.05, 0, { m: MARBLE }),
    ...balustradeAround([x - halfX + 0.06, x + halfX - 0.06, 0.06 - halfZ, halfZ - 0.06], base, 0.26, 'fblr', 0.8),
    round(0.68, 0.72, 0.12, HALL_DARK_MARBLE, 0.06),
    round(0.58, 0.58, 0.46, HALL_MARBLE, 0.35),
    round(0.65, 0.62, 0.08, HALL_DARK_MARBLE, 0.62),
    round(0.655, 0.655, 0.025, HALL_GOLD, 0.67, 0),
    coloredMesh(domePrim(0.58), HALL_DOME, { x, y: base + 0.68, sy: 1.2, m: SLATE }),
    drumAt(0.1, 0.15, 0.2, 10, HALL_MARBLE, x, top + 0.06, 0),
    ...placeParts(rouletteWheel(0.3, 0, true), { x, y: top + 0.18, rz: -0.55 }),
  ];
  // Eight ribs and eight lit panels share their angles, starting at 22.5 degrees. A rib is a
  // quarter circle with the dome's radius and stretch, so it follows the curve from foot to top.
  // Both geometries are made anew on each turn because placing moves them.
  for (let k = 0; k < 8; k++) {
    const angle = Math.PI / 8 + (k * Math.PI) / 4;
    const rib = coloredMesh(new TorusGeometry(0.58, 0.022, 4, 6, RIGHT_ANGLE), HALL_RIM);
    const pilaster = boxAt(0.03, 0.26, 0.14, HALL_LIT, 0, 0, 0, { m: GLASS });
    parts.push(
      ...placeParts(ringSet([pilaster], angle, 0.585, base + 0.35), { x }),
      ...placeParts([rib], { x, y: base + 0.68, sy: 1.2, ry: angle }),
    );
  }
  return parts;
}

// From level 3

function sideWing({ level, x, depth }: HallPlan, side: number): BufferGeometry[] {
  // The wing is 0.95 deep, so from 1.775 it reaches inward to 1.3, exactly the side wall of the
  // 2.6 deep hall.
  const [wingX, z] = [-1, 1.775 * side];
  const inner = (depth / 2) * side;
  // The railing takes its bounds from low to high, so the inner and outer edges trade places on
  // the negative side.
  const [from, to] = side > 0 ? [inner, 2.2] : [-2.2, inner];
  const outward = side > 0 ? 'r' : 'l';
  // Mounted around the wing's own middle, at half its width and half its depth, and moved into
  // place below.
  const wall = [
    ...mountOnFace(archedHallWindow(0.42, 0.85), 'f', 0.95, 0, 0.64),
    ...mountOnFace(archedHallWindow(0.42, 0.85), outward, 0.475, 0, 0.64),
  ];
  const flag = pennantPole(0, 0, 0, HALL_VELVET, 1.3, 0.48);
  // The heights build on each other: walls from 0.14 to 1.59, a slab around 1.61, the railing from
  // 1.63. The side against the hall gets no railing.
  return [
    ...hallPlinth(1.9, 0.95, 0.42, wingX, z, 0),
    boxAt(1.9, 1.45, 0.95, HALL_PLASTER, wingX, 0.865, z, { m: PLASTER }),
    ledgeBand(1.9, 0.95, 1.52, HALL_MARBLE, { x: wingX, z, t: 0.14, out: 0.07, m: MARBLE }),
    boxAt(2, 0.05, 1.05, HALL_DARK_MARBLE, wingX, 1.61, z, { m: MARBLE }),
    ...balustradeAround([-1.9, -0.1, from, to], 1.63, 0.26, `fb${outward}`),
    ...placeParts(wall, { x: wingX, z }),
    ...(level >= 5
      ? placeParts(flag, { x, y: 1.63, z: 2.09 * side, ry: side > 0 ? Math.PI : 0 })
      : placeParts(hallOrnament(), { x: -0.33, y: 1.63, z: 1.925 * side, s: 0.6 })),
  ];
}

const queueLines = ({ front }: HallPlan): BufferGeometry[] =>
  SIDES.flatMap((side) => [
    ...[0.95, 1.6].flatMap((dx) => [
      drumAt(0.07, 0.08, 0.05, 7, HALL_GOLD, front + dx, 0.08, 0.5 * side),
      drumAt(0.025, 0.035, 0.5, 6, HALL_GOLD, front + dx, 0.36, 0.5 * side),
      ballAt(0.045, HALL_GOLD, front + dx, 0.63, 0.5 * side),
    ]),
    drumAt(0.02, 0.02, 0.66, 5, HALL_CARPET, front + 1.275, 0.56, 0.5 * side, { rz: RIGHT_ANGLE, m: CLOTH }),
  ]);

function pastimes({ level, front }: HallPlan): BufferGeometry[] {
  // The marble die stands here at level 3 only, since the fortune booth comes to this corner at
  // level 4. The card table stays until the fountain takes its place at level 5.
  const x = front + 1.3;
  return [
    ...(level < 5 ? placeParts(cardTable(), { x: front + 1.25, y: 0.05, z: -1.6 }) : []),
    ...(level === 3
      ? [
          boxAt(0.5, 0.36, 0.5, HALL_MARBLE, x, 0.18, 1.55, { m: MARBLE }),
          boxAt(0.58, 0.06, 0.58, HALL_DARK_MARBLE, x, 0.39, 1.55, { m: MARBLE }),
          ...placeParts(dieParts(0.46, 0.35, 0.5), { x, y: 0.76, z: 1.55 }),
        ]
      : []),
  ];
}

// From level 4

function balconyCanopy({ front }: HallPlan): BufferGeometry[] {
  // Half of the 1.1 depth, so the canopy starts flush with the wall.
  const middle = front + 0.55;
  const door = { w: 0.56, h: 0.95, arch: true, color: 0x3e1610, frame: HALL_MARBLE, frameM: MARBLE, double: true };
  // Stacked from below: the lit sheet under the cloth at 1.795, the cloth up to 1.94, the marble
  // up to 1.98. Railing and balcony door stand on that 1.98, and the railing stays open toward the
  // door. The four suits sit 0.36 apart from -0.54 to 0.54, centred on the sign.
  return [
    boxAt(1.1, 0.14, 1.5, HALL_VELVET, middle, 1.87, 0, { m: CLOTH }),
    boxAt(1.06, 0.02, 1.46, HALL_BULB_B, middle, 1.795, 0),
    boxAt(1.14, 0.04, 1.54, HALL_MARBLE, middle, 1.96, 0, { m: MARBLE }),
    boxAt(0.9, 0.012, 1.26, HALL_CARPET, front + 0.51, 1.985, 0, { m: CLOTH }),
    boxAt(0.05, 0.32, 1.5, HALL_BLACK, front + 1.08, 1.87, 0),
    boxAt(0.06, 0.28, 1.4, HALL_PLASTER, front + 1.11, 1.87, 0),
    ...(['diamond', 'spade', 'heart', 'club'] as const).flatMap((suit, k) =>
      placeParts(suitSymbol(suit, 0.7), { x: front + 1.15, y: 1.87, z: -0.54 + 0.36 * k }),
    ),
    ...SIDES.flatMap((side) => bulbString([front + 0.1, 1.82, 0.77 * side], [front + 1.1, 1.82, 0.77 * side], 7)),
    ...bulbString([front + 1.14, 1.7, -0.75], [front + 1.14, 1.7, 0.75], 11),
    ...balustradeAround([front + 0.02, front + 1.04, -0.69, 0.69], 1.98, 0.26, 'flr'),
    ...placeParts(doorParts({ ...door, step: false }), { x: front, y: 1.98 }),
    ...placeParts(fortuneBooth(), { x: front + 1.35, z: 1.62, s: 0.85 }),
  ];
}

// Level 5

function coinFountain({ front }: HallPlan): BufferGeometry[] {
  // The coins lie on an oval within the basin, just above the water, whose surface is at 0.32.
  const coins = Array.from({ length: 7 }, (_, k) =>
    drumAt(0.035, 0.035, 0.012, 6, HALL_RIM, 0.27 * Math.cos(2.1 * k), 0.33, 0.24 * Math.sin(2.1 * k)),
  );
  // Modelled around the origin and moved as a whole: the basin ends at 0.27, the stem carries the
  // bowl at 0.64, and the die stands above it.
  return placeParts(
    [
      drumAt(0.5, 0.54, 0.22, 16, HALL_MARBLE, 0, 0.16, 0, { m: MARBLE }),
      drumAt(0.44, 0.44, 0.04, 16, 0x4a9ab8, 0, 0.3, 0),
      ...coins,
      drumAt(0.08, 0.11, 0.32, 8, HALL_MARBLE, 0, 0.46, 0, { m: MARBLE }),
      drumAt(0.2, 0.08, 0.06, 10, HALL_DARK_MARBLE, 0, 0.64, 0, { m: MARBLE }),
      ...placeParts(dieParts(0.24, 0.6, 0.6), { y: 0.84 }),
    ],
    { x: front + 1.3, z: -1.6 },
  );
}
