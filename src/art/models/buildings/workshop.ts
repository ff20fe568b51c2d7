/*
 * Builds the geometry of one workshop at a given level. Numbers shared by the house and its yard
 * are worked out once in a HousePlan, and the builders for walls, roof, openings and yard read it,
 * so parts that meet agree on where they meet. Each builder returns a list of geometries already
 * at their final spot, and workshopGeometry joins the lists, choosing yard, entrance and tower by
 * level. The door looks along +x, y = 0 is the ground, and the yard lies toward +x and +z of the
 * house.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { BRASS_COLOR, IRON_COLOR, mixColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { doorParts, roundWindow, windowParts } from './kit/openings';
import { mountOnFace, type Side } from './kit/place';
import { gableRoof, leanToRoof } from './kit/roofs';
import { cornerQuoins, halfTimbering, ledgeBand, pavedPad, plinthStones, signBoard, stripedAwning } from './kit/walls';
import { barrel, crate, crystalShard, lampPost, lanternParts } from './props';
import { barBetween } from './towerdeck';
import {
  WORKSHOP_AWNING_A,
  WORKSHOP_AWNING_B,
  WORKSHOP_BARGE,
  WORKSHOP_BASE,
  WORKSHOP_COPPER,
  WORKSHOP_CORE,
  WORKSHOP_CRYSTAL,
  WORKSHOP_DARK_WOOD,
  WORKSHOP_GLASS,
  WORKSHOP_GLOW,
  WORKSHOP_PLASTER,
  WORKSHOP_SHUTTER,
  WORKSHOP_SLATE,
  WORKSHOP_STONE,
  WORKSHOP_TRIM,
  WORKSHOP_WOOD,
} from './workshopcolors';
import {
  CRYSTALS,
  crystalCart,
  crystalHeap,
  crystalKiln,
  crystalTower,
  gearEmblem,
  glassCupola,
  liftingCrane,
  pipeRun,
  tipGlow,
  workbench,
  workshopAnvil,
  workshopDormer,
} from './workshopparts';

/** The house of the crystal smiths: a kiln in its yard, and from level 4 a tower of crystal light. */

const { FIELD, PLANK, PLASTER, SLATE, STONE } = DETAIL_MAT;
const LANTERN = 0x9ff8ea;

/**
 * The shared measurements of the house. x and z are the middle of its footprint; front and side
 * are not lengths but the x and z at which the ground floor's +x and +z walls stand.
 */
interface HousePlan {
  readonly level: number;
  readonly width: number;
  readonly depth: number;
  readonly x: number;
  readonly z: number;
  readonly ground: number;
  readonly upper: number;
  /**
   * How far the upper storey overhangs the ground floor on each side, so a full width grows by
   * twice this. It is 0 without an upper storey, which lets the roof code use it at all levels.
   */
  readonly jetty: number;
  readonly rise: number;
  readonly front: number;
  readonly side: number;
  readonly eave: number;
}

/**
 * Turns a level into measurements. Level 1 has the small footprint, level 2 the full one, and from
 * level 3 an upper storey stands on a lower ground floor and grows by 0.12 per level. For level 3,
 * front is -0.95 + 1.25 = 0.3, side is -0.35 + 1.25 = 0.9, and eave is 1.5 + 0.08 + 1.15 = 2.73.
 */
function housePlan(level: number): HousePlan {
  const storeyed = level >= 3;
  const [width, depth, x, z] = level === 1 ? [2.1, 2.2, -1, -0.45] : [2.5, 2.5, -0.95, -0.35];
  const ground = storeyed ? 1.5 : level === 2 ? 1.75 : 1.55;
  const upper = storeyed ? 1.15 + 0.12 * (level - 3) : 0;
  return {
    level,
    width,
    depth,
    x,
    z,
    ground,
    upper,
    jetty: storeyed ? 0.07 : 0,
    rise: level === 1 ? 0.85 : 1,
    front: x + width / 2,
    side: z + depth / 2,
    eave: ground + (storeyed ? 0.08 : 0) + upper,
  };
}

/** Places parts that face +x on a face of the house. */
function onHouseFace(plan: HousePlan, parts: BufferGeometry[], face: Side, half: number, offset: number, y: number) {
  return placeParts(mountOnFace(parts, face, half, offset, y), { x: plan.x, z: plan.z });
}

/**
 * The level switches must stay paired. The two yards replace each other at level 3. The front
 * heaps give way to the tower at level 4 because both stand on the same ground, near x 1.45 and z
 * -1.7. Level 3 is therefore the one level with both the great yard and the heaps.
 */
export function workshopGeometry(level: number): BufferGeometry[] {
  const plan = housePlan(level);
  return [
    ...houseWalls(plan),
    ...houseRoof(plan),
    ...houseOpenings(plan),
    ...forecourt(plan),
    ...crystalKiln(
      0.45,
      1.72,
      level >= 3 ? 1.25 : level === 2 ? 1.1 : 1,
      2.25 + 0.24 * (level - 1),
      level >= 3 ? 5 : 3,
      0.3 - RIGHT_ANGLE,
    ),
    ...(level >= 3 ? greatYard(plan) : smallYard()),
    ...(level >= 2 ? sideEntrance(plan) : []),
    ...(level <= 3 ? frontHeaps(level) : towerOfLight(plan)),
  ];
}

// The house

function houseWalls(plan: HousePlan): BufferGeometry[] {
  const { level, width, depth, x, z, ground, upper, jetty } = plan;
  const parts = [
    boxAt(width, ground, depth, WORKSHOP_STONE, x, ground / 2, z, { m: FIELD }),
    ...plinthStones(width, depth, 0.35, WORKSHOP_BASE, { x, z }),
    ...cornerQuoins(width, depth, 0.35, ground - 0.35, WORKSHOP_TRIM, { x, z }),
  ];
  if (level < 3) return parts;
  // The upper storey starts 0.08 above the ground floor, and the ledge band hides the step. The
  // same 0.08 is counted in the plan's eave and in the height of the upper windows, so all three
  // have to change together; then foot + upper equals eave and the roof sits on the wall.
  const foot = ground + 0.08;
  parts.push(
    ledgeBand(width, depth, ground + 0.02, WORKSHOP_BASE, { x, z, t: 0.12, out: 0.08 }),
    boxAt(width + 2 * jetty, upper, depth + 2 * jetty, WORKSHOP_PLASTER, x, foot + upper / 2, z, { m: PLASTER }),
  );
  for (const face of ['f', 'b', 'l', 'r'] as const) {
    // The front and back walls run along z, so their length is the depth and they stand half a
    // width from the middle. For the other two it is the other way round.
    const [long, half] = face === 'f' || face === 'b' ? [depth, width / 2] : [width, depth / 2];
    const timber = halfTimbering(
      long + 2 * jetty,
      upper,
      0,
      WORKSHOP_DARK_WOOD,
      face === 'b' ? 0.9 : 0.8,
      face !== 'b',
    );
    parts.push(...onHouseFace(plan, timber, face, half + jetty, 0, foot));
  }
  return parts;
}

function houseRoof(plan: HousePlan): BufferGeometry[] {
  const { level, width, depth, x, z, jetty, rise, front, eave } = plan;
  const ridge = eave + rise;
  const storeyed = level >= 3;
  // The roof is passed depth before width because its ridge runs along x, which puts the gable
  // over the door. The gable fill follows the wall below it: plaster over an upper storey, stone
  // otherwise.
  const parts = [
    ...gableRoof(depth + 2 * jetty, width + 2 * jetty, rise, eave, WORKSHOP_SLATE, {
      x,
      z,
      ridgeX: true,
      kind: 'slate',
      over: 0.4,
      barge: WORKSHOP_BARGE,
      ridge: WORKSHOP_COPPER,
      fill: storeyed ? WORKSHOP_PLASTER : WORKSHOP_STONE,
      fillM: storeyed ? PLASTER : FIELD,
    }),
    boxAt(0.12, 0.12, depth + 2 * jetty, WORKSHOP_DARK_WOOD, front + jetty + 0.04, eave + 0.04, z, { m: PLANK }),
    ...skylight(plan),
  ];
  // The dormer's front stands 0.62 of the half span plus 0.3 out from the ridge. At level 3 that
  // is 0.62 * 1.32 + 0.3 = 1.12, where the slope is about 0.15 above the eave; the dormer's foot
  // is at 0.36 - 0.2 = 0.16, so it meets the slates. Changing one of these factors alone makes it
  // float or sink.
  if (level >= 2) {
    parts.push(
      ...onHouseFace(plan, workshopDormer(), 'r', 0.62 * (depth / 2 + jetty) + 0.3, -0.62, eave + 0.36 * rise - 0.2),
    );
  }
  if (level >= 5) {
    parts.push(...glassCupola(x - 0.25, ridge - 0.08, z));
    for (const side of SIDES) {
      const cloth = signBoard(0.85, 0.26, WORKSHOP_AWNING_A, WORKSHOP_GLOW);
      parts.push(...placeParts(cloth, { x: front + jetty + 0.06, y: eave - 0.45, z: z + 1.18 * side }));
    }
  } else {
    // Below level 5 a small slate turret takes the cupola's place. Its glowing slits are centred
    // at 0.185, just beyond the box's half depth of 0.18, so they show on the surface. The
    // four-sided cap needs the eighth turn because its corners would otherwise point along the
    // axes; turned, it reaches 0.34 * cos 45° = 0.24 to each side and covers the box.
    parts.push(
      boxAt(0.36, 0.34, 0.36, WORKSHOP_SLATE, x - 0.35, ridge + 0.1, z, { m: SLATE }),
      ...SIDES.map((side) => boxAt(0.26, 0.12, 0.02, WORKSHOP_GLOW, x - 0.35, ridge + 0.16, z + 0.185 * side)),
      drumAt(0.04, 0.34, 0.2, 4, WORKSHOP_COPPER, x - 0.35, ridge + 0.37, z, { ry: Math.PI / 4 }),
    );
  }
  return parts;
}

/** A pane that lies on the slope toward +z. */
function skylight({ level, depth, x, z, jetty, rise, eave }: HousePlan): BufferGeometry[] {
  // Half the roof's span, from under the ridge to the wall line. Together with rise it gives the
  // pitch of the slates, so the pane tilts with the roof at every level.
  const span = depth / 2 + jetty;
  const pitch = Math.atan2(rise, span);
  // Both ends are measured down the slope from the ridge, not along the ground. At level 1 the
  // middle is at 0.62 and the pitch is about 38°, so the pane sits 0.38 below the ridge and 0.49
  // out from it before the small offsets that lift it clear of the slates.
  const [from, to, wide] = level === 1 ? [0.32, 0.92, 0.62] : [0.32, 1.08, 0.78];
  const long = to - from;
  const along = (from + to) / 2;
  const pane = [
    boxAt(wide + 0.12, 0.05, long + 0.12, WORKSHOP_DARK_WOOD, 0, 0, 0, { m: PLANK }),
    boxAt(wide, 0.06, long, mixColor(WORKSHOP_GLOW, WORKSHOP_GLASS, 0.5), 0, 0.01, 0),
    boxAt(0.04, 0.075, long, WORKSHOP_DARK_WOOD, 0, 0.01, 0),
    boxAt(wide, 0.075, 0.04, WORKSHOP_DARK_WOOD, 0, 0.01, 0),
  ];
  return placeParts(pane, {
    x: x - (level >= 2 ? 0.38 : 0),
    rx: pitch,
    y: eave + rise - along * Math.sin(pitch) + 0.1,
    z: z + along * Math.cos(pitch) + 0.05,
  });
}

function houseOpenings(plan: HousePlan): BufferGeometry[] {
  const { level, width, depth, z, ground, upper, jetty, rise, front, eave } = plan;
  const door = doorParts({
    w: 0.9,
    h: 1.35,
    double: true,
    arch: true,
    color: WORKSHOP_DARK_WOOD,
    frame: WORKSHOP_TRIM,
  });
  const window = (w: number, h: number) =>
    windowParts({
      w,
      h,
      glass: WORKSHOP_GLASS,
      frame: WORKSHOP_DARK_WOOD,
      shutter: WORKSHOP_SHUTTER,
      sill: WORKSHOP_TRIM,
    });
  // The door already faces +x, so it needs only a shift to the front wall. It uses front without
  // the jetty, because it belongs to the ground floor.
  const parts = placeParts(door, { x: front, z });
  for (const side of SIDES) {
    parts.push(
      boxAt(0.22, 0.03, 0.03, IRON_COLOR, front + 0.11, 1.66, z + 0.66 * side),
      ...lanternParts(front + 0.2, 1.25, z + 0.66 * side, LANTERN, 1.1),
    );
  }
  for (const offset of level >= 3 ? [-0.6] : level === 2 ? [-0.6, 0.6] : [0]) {
    parts.push(...onHouseFace(plan, window(0.42, 0.5), 'r', depth / 2, offset, 0.95));
  }
  parts.push(...onHouseFace(plan, window(0.42, 0.5), 'l', depth / 2, 0, 0.95));
  if (level >= 3) {
    const y = ground + 0.08 + upper / 2;
    // Upper windows hang on the overhanging wall, so the jetty counts here, unlike for the windows
    // below. The extra 0.02 brings them forward of the plane on which the timbering is mounted.
    const [wide, deep] = [width / 2 + jetty + 0.02, depth / 2 + jetty + 0.02];
    for (const [
      face,
      half,
      offset,
    ] of [['f', wide, -0.6], ['f', wide, 0.6], ['r', deep, -0.5], ['l', deep, 0]] as const) // biome-ignore format: four windows
      parts.push(...onHouseFace(plan, window(0.36, 0.46), face, half, offset, y));
  }
  const emblem =
    level >= 4
      ? gearEmblem(0.46, 14)
      : level >= 2
        ? gearEmblem(0.4, 12)
        : roundWindow(0.2, WORKSHOP_DARK_WOOD, WORKSHOP_GLASS);
  // The emblem sits in the gable, 0.38 of the way up from eave to ridge, and moves up with the
  // eave as the house grows. A gear stands further out than the round window of level 1.
  return [...parts, ...placeParts(emblem, { x: front + jetty + (level >= 2 ? 0.06 : 0.01), y: eave + 0.38 * rise, z })];
}

// Around the house

function forecourt({ z, front }: HousePlan): BufferGeometry[] {
  // The path from the door always ends at x = 2.45: its length is what remains from the front
  // wall, and its middle is the mean of both ends. At level 2 that is 2.15 long around 1.375. The
  // barrel's disc lies at 0.51 to cover the rim of a barrel 0.5 high.
  return [
    ...pavedPad(2.45 - front, 0.95, 0xa49c8e, { x: (front + 2.45) / 2, z, tile: 0.6 }),
    ...barrel(front + 0.3, z - 0.82, { color: WORKSHOP_WOOD, r: 0.2, h: 0.5 }),
    drumAt(0.17, 0.17, 0.03, 10, mixColor(WORKSHOP_GLOW, 0x2a4a5a, 0.4), front + 0.3, 0.51, z - 0.82),
    ...pavedPad(2.6, 1.3, 0x9a9284, { x: -0.25, z: 1.7, tile: 0.65 }),
  ];
}

const smallYard = (): BufferGeometry[] => [
  ...workshopAnvil(1.45, 1.55, 0.4),
  ...placeParts(crystalHeap(0.42, 0.25, CRYSTALS), { x: 1.35, z: 2.1 }),
];

/** A larger anvil with its trough, and a shed against the house. */
function greatYard({ side }: HousePlan): BufferGeometry[] {
  // The post's centre is half its height, so it stands on the ground and ends at 1.55, exactly
  // where the underside of the cross beam lies (1.6 less half of 0.1). The posts' x positions, -2
  // and -0.98, recur in the beam and the braces and must move with them.
  const post = (x: number) => boxAt(0.1, 1.55, 0.1, WORKSHOP_DARK_WOOD, x, 0.775, 2.17, { m: PLANK });
  return [
    ...workshopAnvil(1.7, 1.5, 0.5, 1.15),
    boxAt(0.9, 0.36, 0.45, WORKSHOP_BASE, 1.65, 0.18, 2.13, { m: STONE }),
    boxAt(0.78, 0.02, 0.33, mixColor(WORKSHOP_GLOW, 0x24505a, 0.35), 1.65, 0.365, 2.13),
    ...leanToRoof(2.4 - side, 1.5, 0.55, 2.15, 0x8a5a3c, { x: -1.5, z: side, ry: -RIGHT_ANGLE, kind: 'shingle' }),
    post(-2),
    post(-0.98),
    boxAt(1.3, 0.1, 0.1, WORKSHOP_DARK_WOOD, -1.49, 1.6, 2.17, { m: PLANK }),
    ...[-2, -0.98].map((x) => barBetween([x, 1.35, 2.17], [x, 1.85, side + 0.05], 0.04, WORKSHOP_DARK_WOOD, 5, PLANK)),
    ...placeParts(workbench(0.95), { x: -1.3, z: 1.85, ry: -RIGHT_ANGLE }),
    ...placeParts(crystalHeap(0.4, 0.3, [WORKSHOP_CRYSTAL, WORKSHOP_GLOW]), { x: -1.95, z: 1.5 }),
    boxAt(0.9, 0.04, 0.18, WORKSHOP_WOOD, -1.5, 1.35, side + 0.09, { m: PLANK }),
    ...[0, 1, 2].flatMap((k) =>
      crystalShard(-1.8 + 0.3 * k, 1.37, side + 0.1, 0.2, 0.045, CRYSTALS[k % 2] ?? WORKSHOP_GLOW),
    ),
    ...crystalCart(1.95, 0.72),
  ];
}

/** An awning with a bench on the right of the door. */
function sideEntrance({ level, z, jetty, front }: HousePlan): BufferGeometry[] {
  // The awning hangs from the overhanging wall, while its post and the bench are measured from the
  // ground floor's front. The lamp post is left out at level 5, when the crane's load hangs at x
  // 2.25, z -0.55, only 0.4 away from it.
  const wall = front + jetty;
  return [
    ...placeParts(stripedAwning(1, 0.8, [WORKSHOP_AWNING_A, WORKSHOP_AWNING_B], 0.3), {
      x: wall,
      y: 1.95,
      z: z + 0.98,
    }),
    boxAt(0.07, 0.07, 1, WORKSHOP_DARK_WOOD, wall + 0.03, 1.95, z + 0.98, { m: PLANK }),
    boxAt(0.07, 1.65, 0.07, WORKSHOP_DARK_WOOD, front + 0.78, 0.825, z + 1.4, { m: PLANK }),
    ...placeParts(workbench(0.7), { x: front + 0.3, z: z + 1.02 }),
    ...(level < 5 ? lampPost(2.3, z - 0.6, 1.75, LANTERN) : []),
  ];
}

function frontHeaps(level: number): BufferGeometry[] {
  return [
    ...placeParts(crystalHeap(0.45, 0.2, CRYSTALS), { x: 1.45, z: -1.7 }),
    ...placeParts(crystalHeap(0.38, -0.4, [WORKSHOP_GLOW]), { x: 1.05, z: -1.85 }),
    ...(level === 3
      ? [
          ...crate(1.85, -1.5, 0.4, { ry: 0.5, color: 0xa87a48 }),
          ...placeParts(crystalHeap(0.26, 0.6, CRYSTALS), { x: 1.85, y: 0.4, z: -1.5 }),
        ]
      : []),
  ];
}

/** The tower's pipes bring its light into the house. */
function towerOfLight({ level, front }: HousePlan): BufferGeometry[] {
  const high = 3.7 + 0.3 * (level - 4);
  const [x, z] = [1.45, -1.68];
  const { parts, tip } = crystalTower(x, z, high);
  const wall = front + 0.03;
  // Halfway between the house wall and 0.9, near the tower. The upright that links both pipes
  // stands here and carries the gauge, whose discs and needle each reach slightly further toward
  // +x so that none hides the next. The pipes end at 0.95 because the tower's curved wall is about
  // there at z = -1.4.
  const middle = (0.9 + wall) / 2;
  for (const [y, radius] of [
    [2.65, 0.08],
    [1.45, 0.065],
  ] as const) {
    // biome-ignore format: two pipes
    parts.push(
      ...pipeRun([[wall, y, -1.4], [0.95, y, -1.4]], radius), // biome-ignore format: one pipe
      drumAt(1.7 * radius, 1.7 * radius, 0.05, 10, BRASS_COLOR, wall + 0.05, y, -1.4, { rz: RIGHT_ANGLE }),
    );
  }
  parts.push(
    barBetween([middle, 1.45, -1.4], [middle, 2.65, -1.4], 0.05, WORKSHOP_COPPER, 8, 0),
    drumAt(0.14, 0.14, 0.06, 14, BRASS_COLOR, middle + 0.06, 2.05, -1.4, { rz: -RIGHT_ANGLE }),
    drumAt(0.105, 0.105, 0.07, 14, WORKSHOP_AWNING_B, middle + 0.065, 2.05, -1.4, { rz: -RIGHT_ANGLE }),
    boxAt(0.01, 0.09, 0.02, 0x8a2a2a, middle + 0.105, 2.08, -1.38, { rx: 0.5 }),
  );
  if (level >= 5) {
    // The crane starts 0.46 from the tower's axis, inside a wall of radius 0.56 or more, so the
    // jib comes out of the stone without a gap. The large shard and the sparks are placed from
    // tip, so they follow the tower's height.
    parts.push(
      ...liftingCrane([1.75, high - 0.25, -1.33], [2.25, -0.55], 1.6),
      ...crystalShard(x, tip - 0.42, z, 0.62, 0.13, WORKSHOP_CORE),
      ...tipGlow(x, tip - 0.15, z),
    );
  }
  return parts;
}
