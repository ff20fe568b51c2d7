/*
 * Builds the mech factory for a level as one list of geometries. mechworksLayout first turns the
 * level into a plan of fixed points and sizes, and the builders for hall, roof, gate and yard read
 * that plan, so parts that must meet share its numbers. mechworksGeometry joins their lists,
 * adding or swapping parts as the level grows, and ends by picking either the shining parts or the
 * others. Parts are mostly placed in the building's own space, with x toward the gate and the
 * hall's axis along z = cz; smaller pieces are built at the origin, facing +x, and then mounted.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { bakeMechUnit } from '../mech/bake';
import { mechShoulderPoint } from '../mech/rig';
import { BRASS_COLOR, GOLD_COLOR, hashPair, IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { markGlow, mountOnFace, ofGlow } from './kit/place';
import { archRing, halfDisc, prismPart } from './kit/solids';
import { ledgeBand, pavedPad, plinthStones, signBoard } from './kit/walls';
import { WORKS } from './mechworkscolors';
import {
  archedWindow,
  assemblyRig,
  bandedPost,
  forgeBlock,
  gantryCrane,
  gearWheel,
  MECH_STATUE_SCALE,
  pipeRun,
  steamTank,
  waterTower,
  workbench,
  yardLight,
  yardRail,
} from './mechworksparts';
import { barrel, crate, lampPost } from './props';
import { hangingCable } from './researchparts';

/** A factory on two plots: the hall on the -z half, its gate at +x, and the yard where a mech stands on the other. */

const { BRICK, PLANK, SLATE, STONE } = DETAIL_MAT;
const brick = { m: BRICK };

/**
 * The measures that several builders must agree on. Points are in the building's own space, with y
 * up.
 */
interface MechworksLayout {
  /**
   * The level after clamping, from 1 to 5.
   */
  readonly k: number;
  /**
   * The x of the hall's two end walls; front is the larger and holds the gate.
   */
  readonly front: number;
  readonly back: number;
  /** The hall's depth along z, and its axis. */
  readonly D: number;
  readonly cz: number;
  /**
   * Height of the long walls; the ridge lies rise above it.
   */
  readonly h: number;
  readonly rise: number;
  /** The middle of the yard. */
  readonly ax: number;
  readonly az: number;
  readonly top: number;
  /** Where smoke rises. */
  readonly chimneys: readonly Point3[];
  /**
   * Centre of the gear on the front gable; the disc and rim behind it are placed from this point.
   */
  readonly gear: Point3;
  readonly beacons: readonly Point3[];
  /**
   * Where the mech stands, with y as the height of its feet, and mk as its mark.
   */
  readonly statue: { readonly x: number; readonly y: number; readonly z: number; readonly mk: number };
  /** Where it is welded. */
  readonly socket: Point3;
  readonly gantryTop: number;
  /**
   * The hand wheel above the second steam tank.
   */
  readonly valve: Point3;
}

export function mechworksLayout(level: number): MechworksLayout {
  // Levels outside the range take the nearest end: 0 builds as 1, and 8 builds as 5.
  const k = Math.min(5, Math.max(1, level));
  const statue = { x: -1, y: 0.15, z: 2.95, mk: k };
  // The shoulder is an offset from the mech's own origin, so the socket adds it to the statue's
  // position. That holds from level 3, when a baked mech stands there unscaled. Below that the
  // socket is worked out from the assembly rig's scale, and its literals -1 and 2.95 repeat ax and
  // az.
  const [sx, sy, sz] = mechShoulderPoint(k, -1);
  const s = MECH_STATUE_SCALE;
  // The height is that of the smoke, not of the brickwork: the first chimney gives 6.85 at level 1
  // and 7.85 at level 5. The second one waits for level 2 because its x of -3.15 lies behind the
  // short hall, which ends at -2.35.
  const chimney = (x: number, high: number): Point3 => [x, high + 0.25 * k, -4.3];
  return {
    k,
    front: 0.95,
    back: k === 1 ? -2.35 : -3.95,
    D: 4.9,
    cz: -2.75,
    h: 2.55,
    rise: 1.45,
    ax: -1,
    az: 2.95,
    top: 4.9,
    statue,
    chimneys: [chimney(-1.15, 6.6), ...(k >= 2 ? [chimney(-3.15, 6)] : [])],
    gear: [1.11, 3.15, -2.75],
    beacons: [-5.22, -0.28].map((z): Point3 => [1.01, 2.75, z]),
    socket: k >= 3 ? [statue.x + sx, statue.y + sy, statue.z + sz] : [-1 + 0.05 * s, 2 * s, 2.95 - 0.44 * s],
    gantryTop: k === 5 ? 5 : 4.35 + 0.1 * k,
    valve: [-3.45, 2.66, 2.25],
  };
}

/** What shines by itself is asked for apart from the rest. */
export function mechworksGeometry(level: number, glow = false): BufferGeometry[] {
  const plan = mechworksLayout(level);
  const { k, cz } = plan;
  // Level 1 has a workbench and scrap on the ground behind the short hall; from level 2 the hall
  // reaches back over that ground and the yard gets its tanks instead. The mech under its gantry
  // replaces the assembly rig at level 3, the water tower comes at 4 and the finery at 5.
  const parts = [
    ...ground(plan),
    ...hall(plan),
    ...longWalls(plan),
    ...sideDoor(plan),
    ...roof(plan),
    ...monitor(plan),
    ...gate(plan),
    ...gableGear(plan),
    ...plan.beacons.flatMap(beacon),
    ...plan.chimneys.flatMap((top) => stack(top, plan)),
    ...(k < 3 ? assemblyRig(plan.ax, plan.az) : gantryScene(plan)),
    ...(k === 1 ? [...workbench(-3.3, cz - 0.55), ...scrapHeap(cz)] : yardWorks(plan)),
    ...(k >= 4 ? waterTower(-3.45, 4.75) : []),
    ...(k >= 5 ? finery(plan) : []),
    ...clutter(cz),
  ];
  // The whole list is built whichever half is asked for, so a new shining part belongs in the same
  // builder as its neighbours and only needs markGlow.
  return ofGlow(parts, glow);
}

const lengthOf = ({ front, back }: MechworksLayout): number => front - back;
const middleOf = ({ front, back }: MechworksLayout): number => (front + back) / 2;

// The ground

function ground({ front, cz }: MechworksLayout): BufferGeometry[] {
  // The strip between the gate and the edge of the plot at x = 2.45.
  const road = 2.45 - front;
  // Sleepers start 0.2 out from the gate and follow every 0.32. With a road of 1.5 that is
  // floor(1.2 / 0.32) + 1 = 4, the last one at 1.16.
  const ties = Math.floor((road - 0.3) / 0.32) + 1;
  // The two rails run from 0.6 inside the hall to the edge of the plot, so they seem to come out
  // from under the gate.
  return [
    ...pavedPad(6.55, 11, WORKS.ground, { x: -0.8, tile: 1.1, m: STONE }),
    boxAt(2.9, 0.03, 3.9, WORKS.slab, -1, 0.125, 2.95, stone),
    yardRail(-2.45, 1, 0.45, 1),
    yardRail(-2.45, 4.9, 0.45, 4.9),
    yardRail(0.45, 1, 0.45, 4.9),
    boxAt(road, 0.04, 3, WORKS.slab, front + road / 2, 0.08, cz, stone),
    ...[-1.25, -4.25].map((z) => yardRail(front, z, 2.45, z)),
    ...Array.from({ length: ties }, (_, k) =>
      boxAt(0.14, 0.04, 1.2, 0x5a3a22, front + 0.2 + 0.32 * k, 0.12, cz, { m: PLANK }),
    ),
    ...SIDES.map((side) => boxAt(road + 0.6, 0.05, 0.06, WORKS.rail, (front - 0.6 + 2.45) / 2, 0.16, cz + 0.45 * side)),
  ];
}

// The hall

function hall(plan: MechworksLayout): BufferGeometry[] {
  const { cz, D, h, rise } = plan;
  const [length, x] = [lengthOf(plan), middleOf(plan)];
  // Drawn in the z-y plane and pushed out along x by the quarter turn. The triangle is symmetric,
  // so it does not matter which way the turn swaps its ends. Its slope must stay that of roofAt
  // and roof.
  const gable = [[-D / 2, 0], [D / 2, 0], [0, rise]] as const; // biome-ignore format: a triangle
  return [
    ...plinthStones(length + 0.1, 5, 0.38, WORKS.plinth, { x, z: cz }),
    boxAt(length, h, D, WORKS.brick, x, h / 2, cz, brick),
    prismPart(gable, length, WORKS.brick, { x, y: h, z: cz, ry: RIGHT_ANGLE, ...brick }),
    ledgeBand(length, D, h - 0.15, WORKS.trim, { x, z: cz, t: 0.16, out: 0.11 }),
    ledgeBand(length, D, 0.95, WORKS.plinth, { x, z: cz, t: 0.1, out: 0.05 }),
  ];
}

/**
 * Bays are about 1.3 long: the hall of 3.3 gets 3 and the one of 4.9 gets 4. There must be at
 * least two, since the side door takes bay number bays - 2.
 */
const bayCount = (plan: MechworksLayout): number => Math.max(2, Math.round(lengthOf(plan) / 1.3));

/** Where a bay of the long walls begins. */
const bayLine = (plan: MechworksLayout, k: number): number => plan.back + (k * lengthOf(plan)) / bayCount(plan);

/**
 * Sets piers on the bay lines of both long walls and an arched window in each bay between them,
 * except where the side door goes. Walls and door share bayLine, so they stay in step when the
 * hall grows.
 */
function longWalls(plan: MechworksLayout): BufferGeometry[] {
  const { cz, D, h, front, back } = plan;
  const bays = bayCount(plan);
  const parts: BufferGeometry[] = [];
  for (const side of SIDES) {
    // One more pier than there are bays, hence the inclusive bound; the last pass sets a pier and
    // no window.
    for (let k = 0; k <= bays; k++) {
      const end = k === 0 || k === bays;
      // Only the two end piers are affected: they are moved 0.33 inward so that their width of
      // 0.42 stays within the end walls.
      const x = Math.min(front - 0.33, Math.max(back + 0.33, bayLine(plan, k)));
      const at = [x, (h + 0.05) / 2, cz + side * (D / 2 + 0.02)] as const;
      parts.push(boxAt(end ? 0.42 : 0.3, h + 0.05, 0.22, WORKS.pier, ...at, brick));
      // The side door has the last bay but one of the yard's wall.
      if (k === bays || (side > 0 && k === bays - 2)) continue;
      const middle = (bayLine(plan, k) + bayLine(plan, k + 1)) / 2;
      const window = archedWindow(0.74, 1.35);
      // The window is made to face +x, mounted on the wall at z = D / 2 or its opposite, and only
      // then shifted to its bay and to the hall's axis.
      parts.push(...placeParts(mountOnFace(window, side > 0 ? 'r' : 'l', D / 2 + 0.01, 0, 1.08), { x: middle, z: cz }));
    }
  }
  return parts;
}

function sideDoor(plan: MechworksLayout): BufferGeometry[] {
  const bays = bayCount(plan);
  // The middle of the bay that longWalls leaves empty. At level 2 it lies between -1.5 and -0.275,
  // so x is about -0.89.
  const x = (bayLine(plan, bays - 2) + bayLine(plan, bays - 1)) / 2;
  const wall = plan.cz + plan.D / 2;
  // Built facing +x around the origin; the negative quarter turn below makes it face +z, toward
  // the yard.
  const leaf = [
    markGlow(boxAt(0.04, 0.7, 0.7, WORKS.furnace, 0, 0.43, 0)),
    markGlow(halfDisc(0.36, 0.04, WORKS.glass, { y: 0.78 })),
    boxAt(0.05, 0.8, 0.04, IRON_COLOR, 0.01, 0.46, 0),
    archRing(0.4, 0.06, WORKS.trim, { x: 0.01, y: 0.78, ...stone }),
  ];
  // The porch is a solid block whose front lies at wall + 0.39. The door is centred at wall + 0.4,
  // so it shows in front without an opening in the brick.
  return [
    boxAt(1.25, 1.75, 0.42, WORKS.pier, x, 0.875, wall + 0.18, brick),
    boxAt(1.4, 0.14, 0.52, WORKS.trim, x, 1.8, wall + 0.2, stone),
    ...placeParts(leaf, { x, z: wall + 0.4, ry: -RIGHT_ANGLE }),
    boxAt(0.5, 0.7, 0.05, 0x7a5a3a, x + 0.86, 0.42, wall + 0.3, { ry: 0.3, rx: -0.15, m: PLANK }),
    ...forgeBlock(x - 0.95, wall + 0.42, 0.8),
  ];
}

// The roof

const roofAt = ({ h, rise, D }: MechworksLayout, z: number): number => h + rise * (1 - Math.abs(z) / (D / 2));

/**
 * Covers both slopes with slate strips, battens, a gutter and copings at the two ends. The strips
 * of one slope are laid flat around the origin and then tilted together, so spacing along x is
 * settled before the pitch matters.
 */
function roof(plan: MechworksLayout): BufferGeometry[] {
  const { back, front, cz, D, h, rise } = plan;
  const half = D / 2;
  const pitch = Math.atan2(rise, half);
  // The slope's length is its horizontal run, 2.45 plus 0.28 of overhang, divided by the cosine of
  // the pitch: about 3.17.
  const slope = (half + 0.28) / Math.cos(pitch);
  const [long, x] = [lengthOf(plan) + 0.3, middleOf(plan)];
  // Strips are about 0.46 wide, and the width is then stretched or shrunk to fill the length: 3.6
  // gives 8 strips of 0.45.
  const strips = Math.max(4, Math.round(long / 0.46));
  const wide = long / strips;
  const parts = [boxAt(long + 0.06, 0.16, 0.34, WORKS.ridge, x, h + rise + 0.09, cz)];
  for (const side of SIDES) {
    const boards: BufferGeometry[] = [];
    for (let t = 0; t < strips; t++) {
      const at = x - long / 2 + (t + 0.5) * wide;
      boards.push(boxAt(wide, 0.08, slope, jitterColor(WORKS.slate, 7 * t + 3 * side, 0.1), at, 0.04, 0, { m: SLATE }));
      // A batten covers each joint between two strips. The first strip has no joint before it, and
      // its outer edge lies under the coping.
      if (t) boards.push(boxAt(0.05, 0.11, slope, WORKS.batten, at - wide / 2, 0.05, 0));
    }
    // Horizontal distance from the ridge to the centre of the tilted sheet; its height drops by
    // that distance times the tangent. A positive turn about x lowers the +z end, so side * pitch
    // slopes both sheets down from the ridge.
    const middle = (half + 0.28) / 2;
    parts.push(
      ...placeParts(boards, { y: h + rise - middle * Math.tan(pitch) + 0.02, z: cz + side * middle, rx: side * pitch }),
      drumAt(0.07, 0.07, long, 6, WORKS.pipe, x, h - 0.1, cz + side * (half + 0.32), { rz: RIGHT_ANGLE }),
      ...[back, front].map((end) => {
        const coping = boxAt(0.26, 0.14, slope, WORKS.trim, 0, 0.11, 0, stone);
        // The same height and tilt as the strips, so the coping lies on them; change both
        // together.
        const y = h + rise - middle * Math.tan(pitch) + 0.02;
        return placeParts([coping], { x: end, y, z: cz + side * middle, rx: side * pitch })[0] ?? coping;
      }),
    );
  }
  return parts;
}

/** A long lantern on the ridge lets light and smoke out. */
function monitor(plan: MechworksLayout): BufferGeometry[] {
  const { cz, k } = plan;
  const [from, to] = [plan.back + 0.55, plan.front - 0.6];
  const [long, x] = [to - from, (from + to) / 2];
  // The lantern is 1.36 wide, so its walls meet the roof 0.68 from the ridge. That is a distance
  // from the axis, as roofAt expects, not a z. Sinking the foot by 0.1 leaves no gap above the
  // slates.
  const foot = roofAt(plan, 0.68) - 0.1;
  const bars = Math.max(3, Math.round(long / 0.5));
  const top = 4.5;
  // Each lid falls 0.26 over a run of 0.88; dividing 0.88 by the cosine below gives its length
  // along the slope.
  const pitch = Math.atan2(0.26, 0.88);
  return [
    boxAt(long, top - foot, 1.36, WORKS.ridge, x, (top + foot) / 2, cz),
    ...SIDES.flatMap((side) => [
      markGlow(boxAt(long - 0.16, 0.34, 0.02, WORKS.glass, x, 4.14, cz + 0.685 * side)),
      ...Array.from({ length: bars + 1 }, (_, j) =>
        boxAt(0.04, 0.4, 0.05, IRON_COLOR, from + 0.08 + (j * (long - 0.16)) / bars, 4.14, cz + 0.69 * side),
      ),
      boxAt(long, 0.05, 0.06, IRON_COLOR, x, 4.34, cz + 0.69 * side),
      boxAt(long + 0.2, 0.07, 0.88 / Math.cos(pitch), WORKS.slate, x, top + 0.14, cz + 0.44 * side, {
        rx: side * pitch,
        m: SLATE,
      }),
    ]),
    boxAt(long + 0.24, 0.1, 0.16, WORKS.batten, x, top + 0.3, cz),
    ...(k >= 4
      ? [0.22, 0.5, 0.78].flatMap((share) => {
          // Three vents from level 4, spaced by share so that they follow the lantern's length.
          const at = from + share * long;
          return [
            drumAt(0.13, 0.15, 0.36, 10, WORKS.mid, at, 4.98, cz),
            drumAt(0.18, 0.18, 0.05, 10, WORKS.pipe, at, 5.08, cz),
            coneAt(0.22, 0.16, 10, WORKS.dark, at, 5.24, cz),
          ];
        })
      : []),
  ];
}

// The front

function gate({ front: x, cz }: MechworksLayout): BufferGeometry[] {
  // The window lamps hang from short brackets on the front, and only the bulb is marked to shine.
  const lamp = (z: number): BufferGeometry[] => [
    boxAt(0.26, 0.03, 0.03, IRON_COLOR, x + 0.13, 2.33, z),
    coneAt(0.11, 0.1, 8, WORKS.dark, x + 0.26, 2.28, z),
    markGlow(ballAt(0.05, WORKS.lamp, x + 0.26, 2.21, z)),
  ];
  // The view into the hall is a pile of thin plates on a dark slab. Each layer reaches a little
  // further out along x than the one behind it, since two faces in the same plane would flicker.
  const parts = [
    boxAt(0.08, 2.05, 2.5, 0x141416, x, 1.1, cz),
    markGlow(boxAt(0.03, 0.95, 2.4, 0xd06a2a, x + 0.035, 0.58, cz)),
    markGlow(boxAt(0.03, 0.5, 0.7, WORKS.furnace, x + 0.045, 0.5, cz - 0.6)),
    markGlow(halfDisc(0.45, 0.03, WORKS.glass, { x: x + 0.05, y: 0.2, z: cz - 0.6 })),
    // Somebody at work
    boxAt(0.02, 0.46, 0.2, 0x2a2622, x + 0.06, 0.36, cz + 0.55),
    ballAt(0.1, 0x2a2622, x + 0.06, 0.68, cz + 0.55, { sx: 0.3 }),
    boxAt(0.02, 0.06, 0.3, 0x2a2622, x + 0.06, 0.5, cz + 0.4, { rx: 0.5 }),
    ...bandedPost(x + 0.14, cz - 1.36, 2.35, 0.22, 6),
    ...bandedPost(x + 0.14, cz + 1.36, 2.35, 0.22, 6),
    boxAt(0.26, 0.24, 3, WORKS.mid, x + 0.08, 2.23, cz),
    drumAt(0.15, 0.15, 2.7, 10, WORKS.dark, x + 0.1, 2.5, cz, { rx: RIGHT_ANGLE }),
    ...Array.from({ length: 9 }, (_, k) => ballAt(0.035, 0x8c8a86, x + 0.22, 2.23, cz - 1.2 + 0.3 * k)),
    ...Array.from({ length: 8 }, (_, k) =>
      boxAt(0.07, 0.08, 0.3, WORKS.warning[k % 2] ?? WORKS.warning[0], x + 0.07, 0.99, cz - 1.05 + 0.3 * k),
    ),
  ];
  // The half-raised shutter: nine slats from 1.08 to 2.04. The lowest one ends at 1.03, which is
  // the top of the striped bar at its foot. Rounding 50 * y gives whole seeds despite the small
  // errors that build up in y.
  for (let y = 1.08; y < 2.12; y += 0.12) {
    parts.push(boxAt(0.05, 0.1, 2.44, jitterColor(0x8a8e94, Math.round(50 * y), 0.06), x + 0.06, y, cz));
  }
  // The corner piers stand at 2.33 from the axis; the signs of finery hang on them and use the
  // same number.
  for (const side of SIDES) {
    parts.push(
      boxAt(0.22, 2.6, 0.44, WORKS.pier, x + 0.02, 1.3, cz + 2.33 * side, brick),
      ...placeParts(archedWindow(0.42, 1.2), { x: x + 0.01, y: 1.08, z: cz + 1.84 * side }),
      ...lamp(cz + 1.67 * side),
    );
  }
  return parts;
}

/** The live gear turns in front of this. */
const gableGear = ({ gear: [x, y, z], k }: MechworksLayout): BufferGeometry[] => [
  drumAt(0.78, 0.78, 0.06, 20, WORKS.dark, x - 0.12, y, z, { rz: RIGHT_ANGLE }),
  coloredMesh(new TorusGeometry(0.8, 0.05, 6, 28).rotateY(RIGHT_ANGLE), k >= 5 ? GOLD_COLOR : BRASS_COLOR, {
    x: x - 0.09,
    y,
    z,
  }),
];

/**
 * The point is the underside of the lamp's base; the shining ball sits between base and cap.
 */
const beacon = ([x, y, z]: Point3): BufferGeometry[] => [
  drumAt(0.1, 0.12, 0.1, 8, WORKS.dark, x, y + 0.05, z),
  markGlow(ballAt(0.1, WORKS.beacon, x, y + 0.17, z, { sy: 1.2 })),
  coneAt(0.09, 0.07, 8, WORKS.dark, x, y + 0.31, z),
];

/**
 * Builds a tapering chimney down from the point where its smoke starts. The brickwork ends 0.3
 * below that point, which leaves room for the collar and the dark disc that stands for the flue.
 */
function stack([x, smoke, z]: Point3, plan: MechworksLayout): BufferGeometry[] {
  const top = smoke - 0.3;
  const from = plan.h + plan.rise - 0.4;
  // Radius of the shaft at height y: 0.46 on the ground and 0.30 at the top. It has to match the
  // drum below, or the bands and rungs would float or sink in.
  const radius = (y: number) => 0.46 - (0.16 * y) / top;
  // Rungs start at 3.6, above the slates at the chimney's foot, and stop at least 0.15 below the
  // top. With a top of 6.55 that is floor(2.8 / 0.42) + 1 = 7.
  const rungs = Math.floor((top - 0.15 - from) / 0.42) + 1;
  return [
    drumAt(0.3, 0.46, top, 10, WORKS.brick, x, top / 2, z, brick),
    ...[0.55, 0.78].map((share) =>
      drumAt(radius(share * top) + 0.03, radius(share * top) + 0.03, 0.1, 10, WORKS.pier, x, share * top, z, brick),
    ),
    drumAt(0.38, 0.3, 0.22, 10, WORKS.pier, x, top - 0.12, z, brick),
    drumAt(0.36, 0.36, 0.06, 10, IRON_COLOR, x, top + 0.02, z),
    drumAt(0.24, 0.24, 0.02, 10, 0x0e0e10, x, top + 0.05, z),
    ...Array.from({ length: rungs }, (_, k) =>
      boxAt(0.06, 0.03, 0.24, IRON_COLOR, x + radius(from + 0.42 * k) + 0.03, from + 0.42 * k, z),
    ),
  ];
}

// The yard

function gantryScene({ k, gantryTop, statue, socket }: MechworksLayout): BufferGeometry[] {
  const { x, y, z } = statue;
  // Only the body is used. It is placed without scaling, which is what lets the plan find the
  // socket by adding the shoulder's offset to the statue's position.
  const mech = bakeMechUnit('brawler', k, { lid: k === 5 ? 0 : 1.95, noArm: 0, arms: [0.1, -0.25] });
  return [
    ...gantryCrane(gantryTop, socket, [x, y, z]),
    ...placeParts(mech.body, { x, y, z }),
    boxAt(0.6, 0.5, 0.44, 0x3a5a4a, -2.1, 0.4, 1.75),
    boxAt(0.02, 0.2, 0.26, BRASS_COLOR, -1.79, 0.46, 1.75),
    ...hangingCable([-2.1, 0.66, 1.75], [socket[0], socket[1] - 0.1, socket[2]], 0.4),
  ];
}

/**
 * Fills the yard from level 2. The cart stands on the gate's rails, and its deck ends at 0.4,
 * where the crate begins. The valve's stem rises from the pipe that joins the tanks, so the plan's
 * valve point has to follow if the second tank is moved.
 */
function yardWorks({ cz, valve: [x, y, z] }: MechworksLayout): BufferGeometry[] {
  return [
    ...yardLight(0.75, 1.2, 2.6, -0.75 * Math.PI),
    ...yardLight(0.75, 4.7, 2.6, 0.75 * Math.PI),
    // A tool cart
    boxAt(0.9, 0.08, 0.84, WORKS.mid, 1.75, 0.36, cz),
    ...SIDES.flatMap((a) =>
      SIDES.map((b) =>
        drumAt(0.12, 0.12, 0.07, 10, WORKS.dark, 1.75 + 0.32 * a, 0.28, cz + 0.42 * b, { rx: RIGHT_ANGLE }),
      ),
    ),
    ...crate(1.75, cz, 0.42, { y: 0.4, ry: 0.2 }),
    ...steamTank(-3.45, 1),
    ...steamTank(-3.45, 2.25),
    ...pipeRun([[-3.45, 2.2, 1], [-3.45, 2.2, 2.25]], 0.07, WORKS.pipe), // biome-ignore format: one pipe
    drumAt(0.05, 0.06, 0.4, 7, WORKS.dark, x, y - 0.22, z),
    coloredMesh(new TorusGeometry(0.13, 0.02, 5, 14).rotateX(RIGHT_ANGLE), 0xb03a2a, { x, y: y - 0.04, z }),
  ];
}

/** Plates that may still be of use. */
function scrapHeap(cz: number): BufferGeometry[] {
  const colors = [0x6c291e, WORKS.mid, WORKS.steel, 0x8a6a4a] as const;
  return Array.from({ length: 8 }, (_, k) => {
    // The second argument of hashPair differs for each property, so that size, place and turn are
    // drawn apart from one another.
    const size = 0.3 + 0.3 * hashPair(k, 1);
    // Each plate lies 0.07 higher than the one before, which makes a heap and keeps the plates
    // from sharing one plane.
    const at = [-3.2 + 0.5 * (hashPair(k, 2) - 0.5), 0.1 + 0.07 * k, 1.4 + cz + 0.6 * (hashPair(k, 3) - 0.5)] as const;
    const turn = { ry: 6 * hashPair(k, 4), rz: 0.3 * (hashPair(k, 5) - 0.5) };
    return boxAt(size, 0.06 + 0.05 * hashPair(k, 6), 0.7 * size, colors[k % 4] ?? WORKS.mid, ...at, turn);
  });
}

/**
 * The small crate's height of 0.53 is the 0.05 of the ground plus the 0.48 of the crate it stands
 * on. The zeros in the barrel list are defaults for the type checker, as both rows are complete.
 */
const clutter = (cz: number): BufferGeometry[] => [
  ...placeParts([...crate(1.9, 4.85, 0.48, { ry: 0.2 }), ...crate(2.2, 4.45, 0.42, { ry: -0.3 })], { y: 0.05 }),
  ...crate(1.92, 4.82, 0.36, { y: 0.53, ry: 0.6 }),
  ...[
    [2.2, 4, 0x2a3a5a],
    [1.85, 3.85, 0x3a2a24],
  ].flatMap(([x = 0, z = 0, color = 0]) => [
    // biome-ignore format: two barrels
    ...barrel(x, z, { r: 0.19, h: 0.55, color, y: 0.05 }),
    drumAt(0.2, 0.2, 0.05, 10, WORKS.warning[0], x, 0.45, z),
  ]),
  ...placeParts(gearWheel(0.5, 12, 0.12, WORKS.gear), { x: 1.55, y: 0.14, z: 1.5, rz: RIGHT_ANGLE }),
  ...placeParts(gearWheel(0.3, 9, 0.1, WORKS.steel), { x: 2.05, y: 0.22, z: 1.7, rz: RIGHT_ANGLE - 0.2 }),
  ...SIDES.flatMap((side) => lampPost(2.3, cz + 1.75 * side, 1.95, WORKS.lamp)),
];

/** Level 5. */
function finery(plan: MechworksLayout): BufferGeometry[] {
  const { front: x, back, cz, D, h, rise } = plan;
  // The same pitch as in roof, so skylights and gilding lie flat on the slopes.
  const pitch = Math.atan2(rise, D / 2);
  // Skylights sit 55 percent of the way from ridge to wall; roofAt gives the height there, about
  // 3.2. Their glass stands 0.012 above the frame, so it stays visible.
  const down = 0.55 * (D / 2);
  // The gold bars are centred halfway down each slope of the front gable, at D / 4 and rise / 2.
  // Their length of 2.8 nearly fills the slope's 2.85.
  return [
    ...SIDES.flatMap((side) => [
      ...[0.3, 0.7].flatMap((share) =>
        placeParts(
          [boxAt(0.5, 0.22, 0.4, WORKS.dark, 0, 0.05, 0), markGlow(boxAt(0.4, 0.22, 0.3, WORKS.glass, 0, 0.062, 0))],
          { x: back + share * (x - back), y: roofAt(plan, down) + 0.1, z: cz + side * down, rx: side * pitch },
        ),
      ),
      ...placeParts([boxAt(0.06, 0.05, 2.8, GOLD_COLOR, 0, 0.2, 0)], {
        x: x + 0.1,
        y: h + rise / 2 + 0.02,
        z: cz + side * (D / 4),
        rx: side * pitch,
      }),
      ...placeParts(signBoard(1.3, 0.48, 0x7a1a1a, GOLD_COLOR), { x: x + 0.14, y: 1.7, z: cz + 2.33 * side }),
    ]),
  ];
}
