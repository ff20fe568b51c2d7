/*
 * Builds the tavern as a flat list of geometries, with y up from the ground and the front toward
 * +x. The two lowest levels use a cottage with fixed coordinates; from level 3 on, tavernLayout
 * turns the level into a plan of walls, storeys and roof. The inn's builders read that plan, so a
 * change there moves walls, roof and sign together, while much of the yard stands at fixed points.
 * Many groups are made around their own origin and moved into place as a whole. The roof point
 * comes from the same plan and so follows the inn's ridge.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { type Point3, placeParts, RIGHT_ANGLE } from '../kit';
import { tileGableRoof } from './hostel';
import { GOLD_COLOR, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { sideWallPlace } from './kit/place';
import { gableRoof } from './kit/roofs';
import { prismPart } from './kit/solids';
import { cornerQuoins, logWalls, plinthStones, signBoard, wallLamp } from './kit/walls';
import { barrel, bush, crate, lampPost, logPile, pottedPlant, sack, smallTree } from './props';
import {
  TAVERN_CLOTH,
  TAVERN_DOOR,
  TAVERN_DRESSED,
  TAVERN_FIELDSTONE,
  TAVERN_FOAM,
  TAVERN_LOGS,
  TAVERN_MUG,
  TAVERN_PLASTER,
  TAVERN_PLINTH,
  TAVERN_ROOF,
  TAVERN_SECOND_CLOTH,
  TAVERN_SLATE,
  TAVERN_TABLE,
  TAVERN_TIMBER,
} from './taverncolors';
import {
  bayCount,
  bayOffsets,
  dormerParts,
  frameBrace,
  gableFrameParts,
  roofPatch,
  smokePuffs,
  tavernChimney,
  tavernWindow,
  thatchEyebrow,
  thatchHipRoof,
  timberStorey,
} from './tavernkit';
import {
  brewKettle,
  kegTable,
  longTable,
  mugSign,
  musicStage,
  pennantLine,
  pergolaParts,
  roundTable,
  tavernLights,
} from './tavernyard';

/** Where heroes drink: a thatched log house, then a timbered inn that grows storeys, a brewhouse and a stage. */

const { FIELD, LOG, PLANK, SLATE } = DETAIL_MAT;

/**
 * There is no clamp, but the thresholds have the same effect: below 1 gives the level 1 cottage,
 * and above 10 gives the same inn as 10.
 */
export function tavernGeometry(level: number): BufferGeometry[] {
  return level < 3 ? tavernCottageParts(level) : tavernInnParts(level);
}

/** On the main ridge, between chimney and weathervane. */
export function tavernRoofPoint(level: number): Point3 {
  // The x and z here repeat the centre of the cottage's walls and thatch, so they have to move
  // together.
  if (level < 3) return [-0.75, 3.1, -0.45];
  // At level 3 this gives 2.52 + 1.45 = 3.97 high, at level 8 it gives 3.62 + 1.5 = 5.12. The
  // roof's slight turn is about this very centre, so the point needs no correction.
  const { tcx, tcz, e, rh } = tavernLayout(level);
  return [tcx, e + rh, tcz];
}

const hungSign = (x: number, y: number, z: number, arm: number, scale: number, gold: boolean) =>
  placeParts(mugSign(arm, scale, gold), { x, y, z });

// The cottage

function tavernCottageParts(level: number): BufferGeometry[] {
  const wood = { frame: TAVERN_TIMBER, frameM: PLANK };
  // The walls measure 1.9 by 2.4 about (-0.75, -0.45), which puts the front at x 0.2 and the side
  // at z 0.75. Doors and windows sit 0.08 further out, at 0.28 and 0.83, to clear the logs.
  // Changing the size or centre means changing those numbers too.
  const parts = [
    ...logWalls(1.9, 2.4, 1.55, TAVERN_LOGS, -0.75, -0.45),
    ...plinthStones(1.9, 2.4, 0.22, TAVERN_PLINTH, { x: -0.75, z: -0.45 }),
    ...thatchHipRoof(2.5, 3, 1.5, 1.55, 1, { x: -0.75, z: -0.45 }),
    ...tavernChimney(-1, -1.91, 0, 3.5, 1.3, { w: 0.78, d: 0.5 }),
    ...smokePuffs(-0.95, 3.85, -1.85, 0.9),
    ...placeParts(doorParts({ w: 0.8, h: 1.25, color: TAVERN_DOOR, ...wood }), { x: 0.28, z: -0.65 }),
    ...placeParts(tavernWindow({ w: 0.42, h: 0.5, shutter: true, flowers: true }), { x: 0.28, y: 0.95, z: 0.22 }),
    ...placeParts(tavernWindow({ w: 0.42, h: 0.5, shutter: true, flowers: true }), sideWallPlace(1, -0.65, 0.83, 0.95)),
    ...placeParts(tavernWindow({ w: 0.4, h: 0.46 }), { x: -1.78, y: 0.95, z: -0.05, ry: Math.PI }),
    ...placeParts(wallLamp(), { x: 0.28, y: 1.42, z: -1.3 }),
    ...hungSign(0.26, 1.42, 0.81, 1, 0.92, false),
    ...longTable(1.4, -0.85, 1),
    ...bush(0.75, 1.75, 0.95),
    ...barrel(1.25, 1.95, { r: 0.2, h: 0.46 }),
    ...crate(1.3, 1.45, 0.4, { ry: 0.4 }),
    ...logPile(-2.12, -0.85, 1.2, 2),
  ];
  // Level 2 only adds to the cottage. The string of lights ends at the head of the lamp post, so
  // the post's x, z and height appear twice and must agree.
  if (level > 1) {
    parts.push(
      ...placeParts(thatchEyebrow(0.32), { x: 0.147, y: 1.72, z: -0.65 }),
      ...kegTable(1.55, 0.35),
      ...lampPost(2.3, -1.75, 1.8),
      ...pottedPlant(0.55, -1.2, 0.8),
      ...pottedPlant(0.55, -0.1, 0.8, 0xa86a3a),
      ...tavernLights([0.3, 1.5, -1], [2.3, 1.8, -1.75], 5, 0.18),
      ...sack(-0.45, 1.17),
      ...crate(-1.05, 1.15, 0.42, { ry: 0.2 }),
    );
  }
  return parts;
}

// The inn

interface Rect {
  /**
   * Here x runs from back to front and z along the front, with x0 below x1 and z0 below z1, as the
   * sizes are taken by subtraction.
   */
  readonly x0: number;
  readonly x1: number;
  readonly z0: number;
  readonly z1: number;
}

interface TavernLayout {
  /** 1 to 3, at levels 3, 5 and 8. */
  readonly T: number;
  /** Back, front and sides of the stone ground floor. */
  readonly xb: number;
  readonly xg: number;
  readonly zl: number;
  readonly zr: number;
  /** Heights of the ground floor and of the storeys. */
  readonly g: number;
  /**
   * Filled in at each level, but the second storey, u2 and s2, is built only when T is 3.
   */
  readonly u1: number;
  readonly u2: number;
  readonly s1: Rect;
  readonly s2: Rect;
  /** What the main roof covers, its eaves, rise and centre. */
  readonly top: Rect;
  readonly e: number;
  readonly rh: number;
  readonly tcx: number;
  readonly tcz: number;
}

function tavernLayout(level: number): TavernLayout {
  const T = level < 5 ? 1 : level < 8 ? 2 : 3;
  // From T 2 the house is 2.1 deep instead of 1.87, and its wall at zr moves to 0.62, where it
  // meets the brewhouse wall that spans 0.6 to 0.8.
  const [xb, xg, zl, zr] = T > 1 ? [-2.15, -0.05, -1.68, 0.62] : [-1.92, -0.05, -1.6, 0.7];
  const [g, u1, u2] = [1.5, T > 1 ? 1.12 : 1.02, 1];
  // The storeys jut out to the front and both sides but stay flush at the back: the first by 0.2
  // and 0.12 over the stone floor, the second by a further 0.14 and 0.1.
  const s1 = { x0: xb, x1: xg + 0.2, z0: zl - 0.12, z1: zr + 0.12 };
  const s2 = { x0: xb, x1: s1.x1 + 0.14, z0: s1.z0 - 0.1, z1: s1.z1 + 0.1 };
  // The roof sits on the uppermost storey that is built, so this choice and the sum for e must use
  // the same condition.
  const top = T > 2 ? s2 : s1;
  return {
    T,
    xb,
    xg,
    zl,
    zr,
    g,
    u1,
    u2,
    s1,
    s2,
    top,
    e: g + u1 + (T > 2 ? u2 : 0),
    rh: T > 2 ? 1.5 : 1.45,
    tcx: (top.x0 + top.x1) / 2,
    tcz: (top.z0 + top.z1) / 2,
  };
}

function tavernInnParts(level: number): BufferGeometry[] {
  const plan = tavernLayout(level);
  const { T, g, u1, u2, s1, s2 } = plan;
  const flowers = level > 3;
  // When T is 3, bay 3 of the first storey is left without its window, because balcony sets a door
  // there; balcony looks up the same index, so the two must change together. The value -1 matches
  // no bay. The brewhouse and the back yard take the same ground beside the house, so only one of
  // them is built.
  const parts = [
    ...stoneFloor(plan, flowers),
    ...timberStorey(s1, g, u1, { jx: true, jz: true, flowers, skipF: T > 2 ? 3 : -1 }),
    ...mainRoof(plan, level),
    ...hungSign(s1.x1, g + 0.7 * u1, s1.z1 - 0.08, T > 2 ? 1.3 : 1.15, T > 2 ? 1.4 : 1.22, T > 2),
    ...innForecourt(plan, level),
    ...(T > 1 ? brewhouse(plan, flowers) : backYard(plan)),
    ...firewood(plan.zl),
  ];
  if (T > 2) {
    // The storey is made around its own middle, so that the turn of 0.025 leaves it centred over
    // the floor below. Turned around the world origin instead, it would slide sideways.
    const [x, z] = [(s2.x0 + s2.x1) / 2, (s2.z0 + s2.z1) / 2];
    const about = { x0: s2.x0 - x, x1: s2.x1 - x, z0: s2.z0 - z, z1: s2.z1 - z };
    // A little askew, as old houses grow.
    parts.push(...placeParts(timberStorey(about, g + u1, u2, { jx: true, bay: 0.8 }), { x, z, ry: 0.025 }));
    parts.push(...balcony(plan), ...festival(plan));
  }
  return parts;
}

function stoneFloor({ T, xb, xg, zl, zr, g }: TavernLayout, flowers: boolean): BufferGeometry[] {
  const [long, deep] = [xg - xb, zr - zl];
  const [x, z] = [(xb + xg) / 2, (zl + zr) / 2];
  // A little off the middle of the wall. innForecourt works out the same spot for its flower pots,
  // so both sums must stay equal: -0.33 at T 1, -0.41 above.
  const door = z + 0.12;
  const pane = { w: 0.44, h: 0.54, arch: true };
  const stone = { frame: TAVERN_DRESSED, arch: true, double: true };
  const parts = [
    boxAt(long, g, deep, TAVERN_FIELDSTONE, x, g / 2, z, { m: FIELD }),
    ...plinthStones(long, deep, 0.35, TAVERN_PLINTH, { x, z }),
    ...cornerQuoins(long, deep, 0.35, g - 0.35, TAVERN_DRESSED, { x, z }),
    ...placeParts(doorParts({ w: 0.9, h: 1.3, color: TAVERN_DOOR, ...stone }), { x: xg, z: door }),
    ...[zl + 0.42, zr - 0.38].flatMap((at) =>
      placeParts(tavernWindow({ w: 0.42, h: 0.52, arch: true, flowers }), { x: xg, y: 0.85, z: at }),
    ),
    ...[-0.66, 0.66].flatMap((side) => placeParts(wallLamp(), { x: xg, y: 1.32, z: door + side })),
    ...placeParts(tavernWindow(pane), sideWallPlace(-1, -0.7, zl, 0.85)),
    ...placeParts(tavernWindow(pane), { x: xb, y: 0.85, z: -0.5, ry: Math.PI }),
  ];
  // The brewhouse stands before these.
  if (T < 2) {
    parts.push(
      ...placeParts(tavernWindow({ ...pane, shutter: true }), sideWallPlace(1, -0.65, zr, 0.85)),
      ...placeParts(tavernWindow(pane), sideWallPlace(1, -1.55, zr, 0.85)),
    );
  }
  // Made flat so that the straps lie on the boards and lean with them.
  const hatch = [
    boxAt(0.72, 0.06, 0.42, shadeColor(TAVERN_TABLE, 0.7), 0, 0, 0, { m: PLANK }),
    ...[-0.2, 0.2].map((strap) => boxAt(0.04, 0.03, 0.44, IRON_COLOR, strap, 0.03, 0)),
  ];
  // The lean raises the edge next to the house to about 0.41 and leaves the outer edge near 0.07,
  // so the hatch slopes down away from the wall.
  parts.push(...placeParts(hatch, { x: xb + 0.45, y: 0.24, z: zl - 0.23, rx: -0.95 }));
  return parts;
}

/** Built about the middle of the roof. */
function mainRoof({ T, top, e, rh, tcx, tcz }: TavernLayout, level: number): BufferGeometry[] {
  // The ridge runs along x, so span is measured along z and the gables look to the front and the
  // back.
  const [span, long] = [top.z1 - top.z0, top.x1 - top.x0];
  // Height of the slope at a distance from the ridge: e + rh at 0, e at half the span. At level 3
  // the span is 2.54, so 0.26 of it uses up 0.52 of the rise and gives 2.52 + 0.48 * 1.45, about
  // 3.22.
  const roofAt = (z: number) => e + rh * (1 - Math.abs(z) / (span / 2));
  const slope = Math.atan2(rh, span / 2);
  // Patches are given as shares of half the length and half the span, so they keep their place
  // when the roof grows. The sign of b picks the slope and with it the tilt; the extra 0.1 lifts
  // them off the surface.
  const parts = [
    ...gableRoof(span, long, rh, e, TAVERN_ROOF, {
      ridgeX: true,
      over: 0.26,
      fill: TAVERN_PLASTER,
      barge: TAVERN_TIMBER,
      ridge: shadeColor(TAVERN_ROOF, 0.7),
    }),
    ...placeParts(gableFrameParts(span, rh, e, T > 2 ? 0.24 : 0.2), { x: long / 2 }),
    ...placeParts(gableFrameParts(span, rh, e, 0.17), { x: -long / 2, ry: Math.PI }),
    ...([[0.55, 0.78, 1], [-0.7, 0.62, 0.8], [-0.2, -0.75, 0.9], [0.8, -0.55, 0.7]] as const).flatMap(([a, b, size]) => roofPatch((a * long) / 2, roofAt((b * span) / 2) + 0.1, (b * span) / 2, b > 0 ? slope : -slope, size)), // biome-ignore format: four places
    ...tavernChimney(0.55 - long / 2, 0.28, e + 0.3, e + rh + 1, rh - 0.1, { w: 0.66, d: 0.5 }),
    ...smokePuffs(0.6 - long / 2, e + rh + 1.35, 0.33, 0.85),
  ];
  // One dormer from T 2 and another on the opposite slope at T 3, both set at the height roofAt
  // gives for their distance from the ridge.
  if (T > 1) parts.push(...dormerParts(0.25, 0.26 * span, 1, roofAt(0.26 * span)));
  if (T > 2) parts.push(...dormerParts(-0.35, 0.26 * span, -1, roofAt(0.26 * span)));
  if (level > 9) parts.push(...placeParts(weathervane(), { x: long / 2 - 0.25, y: e + rh + 0.12 }));
  // Heights are already absolute, so only x and z are moved. The turn at T 3 goes the other way
  // from that of the storey below.
  return placeParts(parts, { x: tcx, z: tcz, ry: T > 2 ? -0.02 : 0 });
}

function weathervane(): BufferGeometry[] {
  // The pole starts at -0.02, sunk a little into whatever it stands on. A quarter turn points the
  // cone along +z as the arrow's head, and a mug rides on the bar.
  return [
    drumAt(0.025, 0.03, 0.9, 6, IRON_COLOR, 0, 0.43, 0),
    ballAt(0.06, GOLD_COLOR, 0, 0.5, 0),
    boxAt(0.03, 0.03, 0.55, GOLD_COLOR, 0, 0.74, 0),
    coneAt(0.06, 0.14, 6, GOLD_COLOR, 0, 0.74, 0.3, { rx: RIGHT_ANGLE }),
    drumAt(0.08, 0.07, 0.18, 8, GOLD_COLOR, 0, 0.97, -0.08),
    drumAt(0.085, 0.085, 0.05, 8, TAVERN_FOAM, 0, 1.08, -0.08),
    boxAt(0.02, 0.1, 0.05, TAVERN_MUG, 0, 0.97, -0.17),
  ];
}

/** Tables before the house; the pergola comes with level 4, lights with level 5. */
function innForecourt({ T, xg, zl, zr, g, u1, s1 }: TavernLayout, level: number): BufferGeometry[] {
  const door = (zl + zr) / 2 + 0.12;
  const parts = [
    ...roundTable(0.95, -0.55),
    ...roundTable(1.75, 0.42, TAVERN_SECOND_CLOTH),
    ...bush(0.3, -1.85, 0.9),
    ...(T < 3 ? kegTable(0.45, 0.75) : []),
  ];
  if (level < 4) return [...parts, ...longTable(1.45, -1.85, 1.2)];
  // The long table stands at the middle of the pergola's bounds: (0.55 + 2.32) / 2 is 1.435, and
  // (-2.3 - 1.38) / 2 is -1.84.
  parts.push(
    ...pergolaParts(0.55, 2.32, -2.3, -1.38, 1.95, level > 6 ? 2 : 1),
    ...longTable(1.435, -1.84, 1.3),
    ...pottedPlant(xg + 0.3, door - 0.95, 0.85),
    ...pottedPlant(xg + 0.3, door + 0.9, 0.85, 0xa86a3a),
    ...pottedPlant(2.3, 0.12, 0.8),
  );
  if (level > 4) {
    const eye = g + 0.86 * u1;
    // The strings meet at shared ends: corner is the pergola's front corner, and pole lies just
    // above the lamp post at (2.36, -0.2). Move either one and its point here has to follow.
    const [wall, middle, corner, pole] = [[s1.x1 + 0.02, eye, -0.75], [s1.x1 + 0.02, eye, -0.2], [2.32, 2.05, -1.38], [2.36, 2.1, -0.2]] as const; // biome-ignore format: four ends
    parts.push(
      ...lampPost(2.36, -0.2, 2.05),
      ...tavernLights(wall, corner, 6, 0.22),
      ...tavernLights(middle, pole, 6, 0.26),
      ...tavernLights(corner, pole, 6),
    );
    // At T 3 festival hangs pennants from nearly the same spot on the brewhouse, so this string is
    // left out.
    if (T < 3) parts.push(...tavernLights([-0.62, 1.45, 1.225], pole, 6, 0.24));
  }
  return parts;
}

function backYard({ zr }: TavernLayout): BufferGeometry[] {
  const z = zr + 0.62;
  // Two barrels lie side by side and the third rests halfway between them, raised to 0.37.
  return [
    ...barrel(-1.62, z, { r: 0.2, h: 0.5, lying: true }),
    ...barrel(-1.08, z, { r: 0.2, h: 0.5, lying: true }),
    ...barrel(-1.35, z, { r: 0.2, h: 0.5, lying: true, y: 0.37 }),
    ...smallTree(-0.2, 1.75, 0.9),
    ...crate(-1.95, 1.8, 0.44, { ry: 0.3 }),
    ...sack(-1.4, 1.95),
    ...logPile(-2.2, 0.7, 1.1, 2),
  ];
}

function firewood(wall: number): BufferGeometry[] {
  // Distance from the wall and height. The lower logs are 0.14 apart and the upper one sits about
  // 0.148 from each, just under two radii of 0.075, so they touch without gaps.
  const logs = [[0.17, 0], [0.31, 0], [0.24, 0.13]] as const; // biome-ignore format: two and one
  return [
    ...logs.map(([out, up]) => {
      const z = wall - out;
      // Seeding with the log's own position gives the three different shades.
      const shade = jitterColor(0x7a5232, 9 * z + up, 0.12);
      return drumAt(0.075, 0.075, 0.75, 8, shade, -0.95, 0.075 + up, z, { rz: RIGHT_ANGLE, m: LOG });
    }),
    ...crate(-0.35, wall - 0.28, 0.32),
  ];
}

/** Open toward the street, so that passers-by see the kettle. */
function brewhouse({ T, xb }: TavernLayout, flowers: boolean): BufferGeometry[] {
  // The front stays at x -0.6, so only the back follows the house; with xb at -2.15 the length is
  // 1.55.
  const long = -0.6 - xb;
  const [x, z] = [(xb - 0.6) / 2, 1.425];
  // Stone to 0.85 and planks above to 1.5, which is the height where the roof starts.
  const wall = (w: number, d: number, px: number, pz: number) => [
    boxAt(w, 0.85, d, TAVERN_FIELDSTONE, px, 0.425, pz, { m: FIELD }),
    boxAt(w, 0.65, d, TAVERN_TABLE, px, 1.175, pz, { m: PLANK }),
  ];
  // Half of the 1.65 width and the 0.95 rise given to the roof below; if either changes, the
  // triangle no longer fills the back gable.
  const gable = [[-0.825, 0], [0.825, 0], [0, 0.95]] as const; // biome-ignore format: a triangle
  const parts = [
    ...plinthStones(long, 1.65, 0.28, TAVERN_PLINTH, { x, z }),
    ...wall(0.2, 1.65, xb + 0.1, z),
    ...wall(long, 0.2, x, 2.15),
    ...wall(long, 0.2, x, 0.7),
    boxAt(long, 0.05, 1.65, shadeColor(TAVERN_TABLE, 0.5), x, 0.025, z, { m: PLANK }),
    ...[0.68, 2.17].map((post) => boxAt(0.15, 1.5, 0.15, TAVERN_TIMBER, -0.67, 0.75, post, { m: PLANK })),
    boxAt(0.15, 0.16, 1.65, TAVERN_TIMBER, -0.67, 1.42, z, { m: PLANK }),
    ...[-0.42, 0.38].flatMap((at) =>
      placeParts(tavernWindow({ w: 0.34, h: 0.4, shutter: true, flowers }), sideWallPlace(1, x + at, 2.25, 1.05)),
    ),
    ...tileGableRoof(1.65, long, 0.95, 1.5, TAVERN_SLATE, SLATE, {
      x,
      z,
      ridgeX: true,
      over: 0.22,
      barge: TAVERN_TIMBER,
    }),
    prismPart(gable, 0.12, TAVERN_TABLE, { x: xb + 0.06, y: 1.5, z, ry: RIGHT_ANGLE, m: PLANK }),
    boxAt(0.08, 0.86, 0.09, TAVERN_TIMBER, -0.67, 1.93, z, { m: PLANK }),
    ...[-1, 1].map((side) => frameBrace(-0.67, z + side * 0.693, 1.55, z + side * 0.06, 2.12)),
    ...placeParts(brewKettle(2.85), { x: -1.22, z: 1.525 }),
    ...barrel(xb + 0.41, 1.2, { r: 0.21, h: 0.7 }),
    ...crate(-0.25, 1.25, 0.4, { ry: 0.5 }),
    ...sack(-0.3, 1.8),
  ];
  if (T > 2) {
    parts.push(
      ...tavernChimney(xb + 0.32, 1.95, 0, 3.15, 2, { w: 0.56, d: 0.5 }),
      ...smokePuffs(xb + 0.37, 3.5, 2, 0.7),
    );
  } else {
    parts.push(...bush(0.05, 2.05, 0.9), ...roundTable(0.95, 1.55));
  }
  return parts;
}

/** Before the door that takes the place of a window in the first storey. */
function balcony({ g, s1 }: TavernLayout): BufferGeometry[] {
  const deep = s1.z1 - s1.z0;
  // Finds the bay that the storey left free. With fewer than four bays it falls back on the
  // middle, which would no longer match that gap. The first storey is not askew, so plain
  // coordinates fit.
  const z = (s1.z0 + s1.z1) / 2 + (bayOffsets(deep, bayCount(deep))[3] ?? 0);
  const blooms = [0xe8384a, 0x4a8a3a, 0xffd040] as const;
  const door = doorParts({ w: 0.48, h: 0.86, color: TAVERN_DOOR, frame: TAVERN_TIMBER, frameM: PLANK, step: false });
  // Made with the wall at x 0 and the floor at y 0, then moved to the storey's front.
  const parts = [
    boxAt(0.55, 0.09, 1, TAVERN_TABLE, 0.275, 0.04, 0, { m: PLANK }),
    boxAt(0.07, 0.06, 1, TAVERN_TIMBER, 0.52, 0.54, 0, { m: PLANK }),
    boxAt(0.16, 0.13, 0.88, 0x7a4a2a, 0.52, 0.63, 0, { m: PLANK }),
    ...blooms.map((color, k) => ballAt(0.085, color, 0.52, 0.72, 0.3 * (k - 1), { sz: 1.4 })),
    ...placeParts(door, { x: 0.02, y: 0.09 }),
  ];
  for (const side of [-1, 1]) {
    // The strut leans outward as it rises, from the wall below to the underside of the floor near
    // -0.005.
    parts.push(
      boxAt(0.07, 0.42, 0.07, TAVERN_TIMBER, 0.17, -0.16, side * 0.4, { rz: -0.75, m: PLANK }),
      boxAt(0.51, 0.06, 0.06, TAVERN_TIMBER, 0.27, 0.54, side * 0.47, { m: PLANK }),
    );
  }
  // Balusters run from 0.07 to 0.53, ending slightly inside the floor and the rail, so no gap
  // shows.
  for (let k = 0; k < 6; k++)
    parts.push(boxAt(0.04, 0.46, 0.04, TAVERN_TIMBER, 0.52, 0.3, 0.18 * k - 0.45, { m: PLANK }));
  return placeParts(parts, { x: s1.x1, y: g, z });
}

/** Banners, a stage and pennants for the best house in town. */
function festival({ g, u1, u2, s2 }: TavernLayout): BufferGeometry[] {
  const y = g + u1 + 0.5 * u2;
  // The banners hang 0.04 before the storey. Its turn of 0.025 shifts the front by about 0.026
  // where they hang, 1.05 from the middle, so they stay clear of that plane. The second row of
  // pennants starts above the lamp post of innForecourt.
  return [
    ...[s2.z0 + 0.32, s2.z1 - 0.32].flatMap((z) =>
      placeParts(signBoard(0.85, 0.34, TAVERN_CLOTH, GOLD_COLOR), { x: s2.x1 + 0.04, y, z }),
    ),
    ...placeParts(musicStage(), { x: 1.75, z: 1.84, ry: 0.15 }),
    ...pennantLine([-0.58, 1.45, 1.05], [1.21, 1.85, 2.2], 5),
    ...pennantLine([2.36, 2.15, -0.2], [2.41, 1.85, 2.01], 4),
  ];
}
