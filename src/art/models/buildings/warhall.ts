/*
 * Builds the geometry of a warriors' hall for a given level, as a list of separate parts. A plan
 * of heights, angles and colours is worked out once from the level, and walls, roof, smoke outlet
 * and entrance take their sizes from it. The generator pauses between stages so that the work can
 * be spread out, and hands over the list when it finishes; warhallGeometry gives the same list
 * from one call. The ridge runs along x and the door faces +x. From level 3 on, a stone footing,
 * shingles and a porch replace the thatched form.
 */
import type { BufferGeometry } from 'three';
import { atOnce } from '../../../settings/slices';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES, tagSmoke } from '../kit';
import { weaponRack } from './arms';
import { jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { gableRoof } from './kit/roofs';
import { plinthStones, signBoard, stepParts, wallLamp } from './kit/walls';
import { barrel, crate, logPile, picketFence, sackHeap } from './props';
import { ringPoint } from './towerkit';
import {
  WAR_CLOTH,
  WAR_DARK_STONE,
  WAR_GLASS,
  WAR_IRON,
  WAR_PLANK,
  WAR_PLASTER,
  WAR_SHIELDS,
  WAR_SHINGLE,
  WAR_SOIL,
  WAR_STONE,
  WAR_THATCH,
  WAR_TIMBER,
} from './warhallcolors';
import {
  armouredDummy,
  beastCrest,
  crestRing,
  greatAxe,
  hallFrame,
  smokePuff,
  warBrazier,
  warDrum,
  warFlag,
  warShield,
  watchTower,
} from './warhallparts';

/** A long hall of warriors under crossed beasts. */

const { LOG, PLANK, PLASTER, SOIL, STONE, THATCH } = DETAIL_MAT;
/**
 * Centre of the hall, whose body is 3.3 by 2.5. The next three constants repeat those sizes: FRONT
 * and BACK are -0.48 plus and minus 1.65, and HALF is half of 2.5. Change them together, since the
 * trims are placed by them.
 */
const HALL = { x: -0.48, z: -0.72 } as const;
const FRONT = 1.17;
const BACK = -2.13;
const HALF = 1.25;
const RIDGE_CAP = 0x6a4228;

interface WarPlan {
  readonly level: number;
  readonly grown: boolean;
  readonly eave: number;
  readonly rise: number;
  readonly ridge: number;
  /**
   * Height where the stonework ends and the corner posts and wall frame begin.
   */
  readonly base: number;
  readonly over: number;
  readonly pitch: number;
  readonly head: number;
}

function warPlan(level: number): WarPlan {
  // Levels count from 1. Outside 1 to 4 the lookup misses and 2.65 applies, which is how level 5
  // gets its height. Level 3 gives an eave of 2.35, a rise of 1.7 and so a ridge at 4.05.
  const eave = [2.05, 2.1, 2.35, 2.5][level - 1] ?? 2.65;
  const rise = 1.55 + 0.05 * level;
  const grown = level >= 3;
  return {
    level,
    grown,
    eave,
    rise,
    ridge: eave + rise,
    pitch: Math.atan2(rise, HALF),
    base: grown ? 0.95 : 0.3,
    over: grown ? 0.26 : 0.16,
    head: level >= 4 ? WAR_IRON : 0x8a2a20,
  };
}

/** The richest of all houses comes piece by piece. */
export function* raiseWarhall(level: number): Generator<void, BufferGeometry[]> {
  // The body is built before the first pause, and each later resume adds a stage. The yields carry
  // nothing and the list is the return value, so a caller has to run the generator to its end to
  // get the parts.
  const plan = warPlan(level);
  const parts = hallBody(plan);
  for (const side of SIDES) {
    yield;
    parts.push(...longWall(plan, side));
  }
  yield;
  parts.push(...roof(plan));
  yield;
  // Level 1 has no outlet, levels 2 and 3 get the chimney, and higher ones the lantern at nearly
  // the same place on the ridge.
  if (level > 1) parts.push(...(level < 4 ? chimney(plan) : smokeLantern(plan)));
  if (level >= 5) parts.push(...ridgeCrest(plan));
  yield;
  parts.push(...entrance(plan));
  yield;
  parts.push(...flagPoles(level), ...yard(plan));
  // The tower and the drum start at level 5, so lower levels finish here without another pause.
  if (level < 5) return parts;
  yield;
  parts.push(...placeParts(watchTower(level), { x: -1.83, z: -1.92 }));
  parts.push(...placeParts(warDrum(), { x: 1.62, z: 0.62 }));
  return parts;
}

export const warhallGeometry = (level: number): BufferGeometry[] => atOnce(raiseWarhall(level));

/** Hangs parts that face +x on a long wall: -1 is the one at -z. */
const onWall = (parts: BufferGeometry[], side: number, distance: number, along: number, y: number) =>
  placeParts(parts, { x: HALL.x + along, y, z: HALL.z + side * distance, ry: -side * RIGHT_ANGLE });

// The hall

function hallBody({ grown, eave, base }: WarPlan): BufferGeometry[] {
  const parts = [
    boxAt(3.3, eave, 2.5, WAR_PLASTER, HALL.x, eave / 2, HALL.z, { m: PLASTER }),
    ...plinthStones(3.3, 2.5, 0.3, WAR_STONE, HALL),
  ];
  // The stone skin is 0.08 larger than the plaster box in both directions, so it covers the
  // plaster by 0.04 a side up to 0.95, the same height that base has in a grown plan.
  if (grown) {
    parts.push(
      boxAt(3.38, 0.95, 2.58, WAR_DARK_STONE, HALL.x, 0.475, HALL.z, { m: STONE }),
      boxAt(3.46, 0.1, 2.66, WAR_STONE, HALL.x, 0.95, HALL.z, { m: STONE }),
    );
  }
  // Posts run 0.05 past the eave into the roof. At level 1 that is 2.05 - 0.3 + 0.05 = 1.8,
  // standing on 0.3.
  const high = eave - base + 0.05;
  for (const x of [FRONT - 0.05, BACK + 0.05]) {
    for (const side of SIDES) {
      parts.push(boxAt(0.18, high, 0.18, WAR_TIMBER, x, base + high / 2, HALL.z + side * (HALF - 0.05), { m: PLANK }));
    }
  }
  return parts;
}

const shieldColor = (k: number): number => WAR_SHIELDS[k % WAR_SHIELDS.length] ?? WAR_SHIELDS[0];

function longWall({ level, grown, eave, base }: WarPlan, side: number): BufferGeometry[] {
  const parts = onWall(hallFrame(3.2, eave - base, 0, level), side, HALF, 0, base);
  // Shifts the colour sequence by one on the -z wall, so the two long walls do not repeat each
  // other.
  const first = side < 0 ? 1 : 0;
  if (!grown) {
    const emblem = [boxAt(0.05, 0.5, 0.1, WAR_IRON, 0.03, 0, 0, { rx: 0.6 }), boxAt(0.05, 0.5, 0.1, WAR_IRON, 0.03, 0, 0, { rx: -0.6 })]; // biome-ignore format: one emblem
    parts.push(...onWall(emblem, side, 1.27, 0, 1.2));
    for (const along of SIDES) {
      const window = windowParts({ w: 0.36, h: 0.5, glass: WAR_GLASS, frame: WAR_TIMBER, sill: WAR_STONE });
      const shield = warShield(0.27, shieldColor((along > 0 ? 2 : 1) + first), 1);
      parts.push(
        ...onWall(window, side, HALF, 0.8 * along, 0.75),
        ...onWall(shield, side, 1.27, (level === 1 ? 1.2 : 1.35) * along, 1.25),
      );
    }
    return parts;
  }
  for (const along of [-1.1, 0, 1.1]) {
    const buttress = [
      boxAt(0.26, 1.3, 0.3, WAR_STONE, 0.1, 0.65, 0, { m: STONE }),
      boxAt(0.26, 0.3, 0.3, WAR_STONE, 0.02, 1.33, 0, { rz: 0.6, m: STONE }),
    ];
    parts.push(...onWall(buttress, side, HALF, along, 0));
  }
  for (const along of SIDES) {
    // At level 3 the half toward -x gets a barred window; the other half, and both halves from
    // level 4, carry a cloth board. The window hangs at 1.29, the surface of the 2.58 deep stone
    // skin, instead of the plaster's 1.25.
    const barred = level === 3 && along < 0;
    const slot = barred
      ? windowParts({
          w: 0.26,
          h: 0.42,
          arch: true,
          cross: false,
          bars: true,
          glass: WAR_GLASS,
          frame: WAR_TIMBER,
          sill: WAR_STONE,
        })
      : signBoard(0.55, 0.36, WAR_CLOTH, WAR_IRON);
    const upper = windowParts({ w: 0.3, h: 0.36, glass: WAR_GLASS, frame: WAR_TIMBER, sill: WAR_TIMBER });
    parts.push(
      ...onWall(slot, side, barred ? 1.29 : 1.31, 0.55 * along, barred ? 0.45 : 0.58),
      ...onWall(upper, side, HALF, 0.55 * along, 1.78),
    );
  }
  for (let k = 0; k < 5; k++) {
    parts.push(...onWall(warShield(0.25, shieldColor(k + first), k), side, 1.3, -1.3 + 0.65 * k, 1.31));
  }
  return parts;
}

function roof({ level, grown, eave, rise, ridge, over, pitch, head }: WarPlan): BufferGeometry[] {
  const at = { x: HALL.x, z: HALL.z, ridgeX: true, over } as const;
  const parts = grown
    ? gableRoof(2.5, 3.3, rise, eave, WAR_SHINGLE, {
        ...at,
        kind: 'shingle',
        fill: WAR_PLANK,
        fillM: PLANK,
        barge: WAR_TIMBER,
        ridge: RIDGE_CAP,
      })
    : gableRoof(2.5, 3.3, rise, eave, WAR_THATCH, { ...at, kind: 'thatch', fill: WAR_PLASTER });
  // Timber on both gables. The collar at 0.38 of the rise is 1.55 long because the gable there is
  // 2.5 * (1 - 0.38) = 1.55 wide, so moving it up or down means changing its length.
  for (const end of SIDES) {
    const x = end > 0 ? FRONT + 0.03 : BACK - 0.03;
    parts.push(
      boxAt(0.06, 0.8 * rise, 0.1, WAR_TIMBER, x, eave + 0.4 * rise, HALL.z, { m: PLANK }),
      boxAt(0.06, 0.1, 1.55, WAR_TIMBER, x, eave + 0.38 * rise, HALL.z, { m: PLANK }),
      boxAt(0.08, 0.12, 2.8, WAR_TIMBER, x, eave + 0.02, HALL.z, { m: PLANK }),
    );
    const tip = end > 0 ? FRONT + 0.8 * over + 0.02 : BACK - 0.8 * over - 0.02;
    if (level >= 2) parts.push(...placeParts(beastCrest(pitch, 0.75, head), { x: tip, y: ridge - 0.02, z: HALL.z }));
    else {
      for (const side of SIDES) {
        // This angle from the vertical carries a roof slope on past the ridge, so the two boards
        // look like crossed rafter ends. The 0.02 shift in x keeps their faces out of one plane.
        const lean = side * (RIGHT_ANGLE - pitch);
        parts.push(
          boxAt(0.08, 0.6, 0.12, WAR_TIMBER, tip + 0.02 * side, ridge + 0.2, HALL.z + 0.12 * side, {
            rx: lean,
            m: PLANK,
          }),
        );
      }
    }
  }
  if (grown) {
    const y = eave + 0.42 * rise;
    parts.push(
      ...placeParts(warShield(0.42, WAR_CLOTH, 0), { x: FRONT + 0.07, y, z: HALL.z }),
      boxAt(0.03, 0.62, 0.12, WAR_IRON, FRONT + 0.13, y, HALL.z),
      boxAt(0.03, 0.12, 0.62, WAR_IRON, FRONT + 0.13, y, HALL.z),
    );
  } else
    parts.push(
      boxAt(0.06, 0.3, 0.3, WAR_GLASS, FRONT + 0.05, eave + 0.6 * rise, HALL.z, {
        rx: Math.PI / 4,
        m: DETAIL_MAT.GLASS,
      }),
    );
  return parts;
}

// Smoke

const chimney = ({ ridge }: WarPlan): BufferGeometry[] => [
  boxAt(0.3, 0.35, 0.3, WAR_STONE, -1.08, ridge + 0.05, HALL.z, { m: STONE }),
  tagSmoke(smokePuff(0.16, 0xdcdcdc, -1.08, ridge + 0.4, HALL.z)),
];

/** A small roof with louvres over the hearth. */
function smokeLantern({ ridge }: WarPlan): BufferGeometry[] {
  const x = -1.03;
  // The lantern's box fills the 0.8 between foot and top. The stone saddle below it is 0.5 high
  // around ridge + 0.03, so it ends at foot and reaches 0.22 down over the ridge.
  const [foot, top] = [ridge + 0.28, ridge + 1.08];
  const parts = [
    boxAt(1.3, 0.5, 0.72, WAR_STONE, x, ridge + 0.03, HALL.z, { m: STONE }),
    boxAt(1.2, 0.8, 0.6, 0x2a1a12, x, foot + 0.4, HALL.z),
    boxAt(1.1, 0.68, 0.61, WAR_GLASS, x, foot + 0.4, HALL.z, { m: DETAIL_MAT.GLASS }),
    ...gableRoof(0.6, 1.2, 0.42, top, WAR_SHINGLE, {
      x,
      z: HALL.z,
      ridgeX: true,
      kind: 'shingle',
      over: 0.1,
      barge: WAR_TIMBER,
      ridge: RIDGE_CAP,
      fill: WAR_PLANK,
      fillM: PLANK,
    }),
    tagSmoke(smokePuff(0.2, 0xd8d8d8, -1.33, top + 0.75, -0.62)),
    smokePuff(0.15, 0xe6e6e6, -1.18, top + 1.05, -0.52),
  ];
  for (const side of SIDES) {
    parts.push(boxAt(0.04, 0.72, 0.5, WAR_PLANK, x + 0.61 * side, foot + 0.4, HALL.z, { m: PLANK }));
    for (const end of SIDES)
      parts.push(boxAt(0.09, 0.8, 0.09, WAR_TIMBER, x + 0.57 * end, foot + 0.4, HALL.z + 0.28 * side, { m: PLANK }));
    // Four slats, 0.17 apart. The sign of side mirrors the tilt, so the outer edge hangs lower on
    // both faces.
    for (let k = 0; k < 4; k++) {
      const board = jitterColor(WAR_PLANK, 4 * k, 0.08);
      parts.push(
        boxAt(1.08, 0.06, 0.2, board, x, foot + 0.14 + 0.17 * k, HALL.z + 0.34 * side, { rx: 0.6 * side, m: PLANK }),
      );
    }
  }
  return parts;
}

/** Two crossed axes over shields in a ring. */
function ridgeCrest({ ridge }: WarPlan): BufferGeometry[] {
  // Two nested moves, in this order: the axe is first turned about y and then tilted about z, so
  // the tilt lies in the upright plane along the ridge. The small z offsets set the two axes
  // slightly apart where they cross.
  const axe = (tilt: number, z: number) =>
    placeParts(placeParts(greatAxe(1.9), { ry: RIGHT_ANGLE }), { rz: tilt, y: 0.62, z });
  return placeParts(
    [
      boxAt(0.5, 0.24, 0.5, WAR_STONE, 0, 0.06, 0, { m: STONE }),
      ...axe(0.6, 0.02),
      ...axe(-0.6, -0.02),
      ...SIDES.flatMap((side) => [
        ...placeParts(warShield(0.48, WAR_CLOTH, 0), { y: 0.72, z: 0.05 * side, ry: -side * RIGHT_ANGLE }),
        ballAt(0.13, WAR_IRON, 0, 0.72, 0.1 * side, { sz: 0.6 }),
      ]),
      ...placeParts([crestRing(0.5)], { y: 0.72 }),
    ],
    { x: 0.27, y: ridge, z: HALL.z },
  );
}

// The way in

function entrance({ level, grown, head }: WarPlan): BufferGeometry[] {
  const door = { w: 1, h: 1.5, double: true, color: 0x5a3018, frame: WAR_TIMBER, frameM: PLANK, step: false };
  // On grown halls the stone skin stands 0.04 in front of the wall, so the door moves out by 0.05
  // to clear it, and up toward the porch floor.
  const parts = [
    ...placeParts(doorParts(door), { x: grown ? FRONT + 0.05 : FRONT, y: grown ? 0.12 : 0, z: HALL.z }),
    ...[0.3, 0.65, 1, 1.35].map((y, k) =>
      boxAt(0.05, 0.08, 0.08, WAR_IRON, FRONT + 0.12, y, HALL.z + (k % 2 ? 0.6 : -0.6)),
    ),
  ];
  if (level >= 2) {
    const [long, y] = grown ? [0.75, 1.55] : [0.6, 1.05];
    for (const side of SIDES) {
      parts.push(
        ...placeParts(signBoard(long, 0.34, WAR_CLOTH, WAR_IRON), { x: FRONT + 0.03, y, z: HALL.z + 0.95 * side }),
      );
    }
  }
  return [...parts, ...(grown ? porch(head) : canopy(level))];
}

function canopy(level: number): BufferGeometry[] {
  // The negative tilt lets the outer edge of the thatch fall away from the wall, by about 0.16
  // over its 0.55. Braziers stand here at level 2; from level 3 the porch brings its own.
  return [
    boxAt(0.55, 0.08, 1.4, WAR_THATCH, 1.42, 1.74, HALL.z, { rz: -0.3, m: THATCH }),
    ...SIDES.flatMap((side) => [
      boxAt(0.05, 0.5, 0.05, WAR_TIMBER, 1.4, 1.48, HALL.z + 0.6 * side, { rz: -0.8 }),
      ...placeParts(wallLamp(), { x: FRONT, y: 1, z: HALL.z + 0.75 * side }),
      ...(level === 2 ? placeParts(warBrazier(0.85), { x: 1.92, z: HALL.z + 0.9 * side }) : []),
    ]),
  ];
}

function porch(head: number): BufferGeometry[] {
  // The deck spans x from 1.12 to 2.07: it starts 0.05 inside the wall's front, and the steps
  // begin at its outer edge. The small roof starts at 1.97 and rises 0.8, hence the crest at 2.77
  // with a pitch of 0.8 over half of 1.95. These sizes are not in the plan and must be changed
  // together.
  return [
    boxAt(0.95, 0.16, 1.9, WAR_PLANK, 1.595, 0.08, HALL.z, { m: PLANK }),
    ...placeParts(stepParts(2, 1.3, 0.08, 0.2, WAR_STONE), { x: 2.07, z: HALL.z }),
    ...SIDES.flatMap((side) => {
      const z = HALL.z + 0.82 * side;
      return [
        drumAt(0.11, 0.13, 1.85, 8, WAR_TIMBER, 1.96, 0.925, z, { m: LOG }),
        ...[0.35, 1.5].map((y) => drumAt(0.135, 0.135, 0.07, 8, WAR_IRON, 1.96, y, z)),
        boxAt(0.3, 0.14, 0.3, WAR_TIMBER, 1.96, 1.8, z, { m: PLANK }),
        boxAt(0.08, 0.5, 0.08, WAR_TIMBER, 1.76, 1.6, z, { rz: -0.7 }),
        ...placeParts(warBrazier(0.95), { x: 2.44, z: HALL.z + 0.95 * side }),
      ];
    }),
    boxAt(0.95, 0.14, 1.95, WAR_TIMBER, 1.595, 1.91, HALL.z, { m: PLANK }),
    ...gableRoof(1.95, 0.95, 0.8, 1.97, WAR_SHINGLE, {
      x: 1.595,
      z: HALL.z,
      ridgeX: true,
      kind: 'shingle',
      over: 0.2,
      fill: WAR_PLASTER,
      barge: WAR_TIMBER,
      ridge: RIDGE_CAP,
    }),
    ...placeParts(beastCrest(Math.atan2(0.8, 0.975), 0.45, head), { x: 2.24, y: 2.77, z: HALL.z }),
    ...placeParts(warShield(0.24, 0xd8a838, 1), { x: 2.09, y: 2.25, z: HALL.z }),
  ];
}

function flagPoles(level: number): BufferGeometry[] {
  const high = 2.6 + 0.15 * level;
  // From level 4 two poles flank the door, 1.4 to either side of the hall's z of -0.72. Below that
  // a single one stands on the +z side.
  const places = level < 4 ? [[2.12, 0.28]] : [[2.17, -2.12], [2.17, 0.68]]; // biome-ignore format: one or two
  return places.flatMap(([x = 0, z = 0]) =>
    placeParts(
      [
        drumAt(0.12, 0.15, 0.2, 6, WAR_STONE, 0, 0.1, 0, { m: STONE }),
        drumAt(0.035, 0.045, high, 6, 0x4a4a52, 0, high / 2, 0),
        ballAt(0.07, WAR_IRON, 0, high, 0),
        ...warFlag(high - 0.3, 0.5, 0.18),
        boxAt(0.035, 0.18, 0.18, WAR_IRON, 0.03, high - 0.3, 0.37, { rx: Math.PI / 4 }),
      ],
      { x, z },
    ),
  );
}

// The yard

function yard({ level, grown }: WarPlan): BufferGeometry[] {
  // The barrel in the back corner is there for levels 2 to 4; at level 5 the watch tower stands
  // close to that spot.
  const parts = [
    ...placeParts(weaponRack(1.2, 'mix'), { x: 0.67, z: -2.37, ry: RIGHT_ANGLE }),
    ...(level >= 2 && level <= 4 ? barrel(-1.83, -2.37, { color: 0x5a3a2a }) : []),
  ];
  if (!grown) {
    return [
      ...parts,
      ...logPile(0.2, 1.4, 0.9, 3),
      ...barrel(1.2, 1.2, { color: 0x6a4a3a }),
      ...crate(1, 1.95, 0.42, { ry: 0.4 }),
      ...(level === 2 ? sackHeap(1.65, 1.75, -0.4, 0xc8a868) : []),
    ];
  }
  return [
    ...parts,
    ...placeParts(sparringCircle(), { x: 0.55, z: 1.62 }),
    ...sackHeap(0.85, 1.47, 0.4, 0xc8a868),
    ...sackHeap(0.25, 1.87, -0.6, 0xb89868),
    ...(level >= 4
      ? placeParts(armouredDummy(), { x: 2.05, z: 1.92, ry: -0.3 })
      : crate(1.85, 1.12, 0.42, { ry: 0.3 })),
    ...picketFence(-1.95, 1.5, 1.6, 0.55, WAR_PLANK, 'z'),
    ...placeParts(warShield(0.22, WAR_CLOTH, 3), { x: -1.9, y: 0.5, z: 1.2 }),
    ...barrel(-1.4, 1.95, { color: 0x5a3a2a }),
  ];
}

/** Fenced, with its way in on the side of the hall's back. */
function sparringCircle(): BufferGeometry[] {
  const parts = [
    drumAt(0.74, 0.78, 0.06, 16, WAR_SOIL, 0, 0.03, 0, { m: SOIL }),
    drumAt(0.333, 0.333, 0.07, 14, shadeColor(WAR_SOIL, 0.9), 0, 0.035, 0, { m: SOIL }),
  ];
  const step = Math.PI / 6;
  // Posts stand 30 degrees apart, and rail k runs from post k to the next. Leaving out post 6 also
  // drops the rail after it, and the test for 5 drops the one before, so the opening reaches from
  // post 5 to post 7.
  for (let k = 0; k < 12; k++) {
    if (k === 6) continue;
    const [x, , z] = ringPoint(k * step, 0.79, 0);
    parts.push(boxAt(0.07, 0.5, 0.07, jitterColor(WAR_PLANK, k, 0.08), x, 0.25, z, { m: PLANK }));
    // Middle of the chord between two posts, 0.79 * cos(15 degrees) or about 0.763 from the
    // centre. The rail length 0.409 is that chord, 2 * 0.79 * sin(15 degrees), so a new radius or
    // post count needs a new length.
    const [mx, , mz] = ringPoint((k + 0.5) * step, 0.79 * Math.cos(step / 2), 0);
    if (k !== 5) parts.push(boxAt(0.04, 0.05, 0.409, WAR_TIMBER, mx, 0.42, mz, { ry: -(k + 0.5) * step }));
  }
  return parts;
}
