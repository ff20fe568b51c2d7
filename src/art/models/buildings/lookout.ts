/*
 * Builds the meshes of a watchtower and its yard for one level, as flat lists of geometries that
 * are joined at the end. The level picks a height and a platform half width, and these two numbers
 * run through the tower, its openings and the platform, so the storeys meet without further
 * checks. Tower pieces are modelled around the origin and then shifted by AXIS, while yard pieces
 * use plot coordinates from the start; a piece must therefore be shifted exactly once. The front
 * of the plot is +x.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { GLASS_COLOR, GOLD_COLOR, IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { arrowSlit, doorParts, windowParts } from './kit/openings';
import { mountOnFace, type Side } from './kit/place';
import { gableRoof, leanToRoof } from './kit/roofs';
import { taperedBox } from './kit/solids';
import { cornerQuoins, ledgeBand, pavedPad, signBoard, stepParts, wallLamp } from './kit/walls';
import {
  AXIS,
  cornerTurret,
  LOOKOUT_BEAM,
  LOOKOUT_DECK,
  LOOKOUT_FLAG,
  LOOKOUT_LOG,
  LOOKOUT_LOWER,
  LOOKOUT_PLINTH,
  LOOKOUT_RAIL,
  LOOKOUT_SLATE,
  LOOKOUT_TIMBER,
  LOOKOUT_TRIM,
  LOOKOUT_UPPER,
  towerBunting,
  watchPlatform,
} from './lookoutparts';
import { barrel, bench, cargoStack, crate, logPile, picketFence } from './props';
import { barBetween } from './towerdeck';

/** The realm's watchmen look out for the lords of the zones: from a trestle at first, then from a tower of stone. */

const { CLOTH, FIELD, GRASS, LOG, PLANK, STONE } = DETAIL_MAT;
const PALE_TRIM = 0xf0e6cc;

/** Height of the tower, and half the width of the platform on it, by level. */
const TOWERS = [[3.2, 0.92], [3.6, 1.15], [4.1, 1.2], [4.6, 1.25], [5.1, 1.3]] as const; // biome-ignore format: by level

export function* lookoutGeometry(level: number): Generator<void, BufferGeometry[]> {
  // Levels above 5 keep the last row. A level of 0 gives index -1, which finds nothing and falls
  // back to that same row.
  const [top, half] = TOWERS[Math.min(5, level) - 1] ?? TOWERS[4];
  const parts = yard(level);
  // The two pauses let the caller spread the building over several steps. The finished list is the
  // generator's return value, so a plain for...of loop would run the work but drop the result.
  yield;
  parts.push(...(level === 1 ? timberTrestle(top) : stoneTower(level, top, half)));
  yield;
  parts.push(...watchPlatform(level, top, half));
  // 1.42 is the platform's floor lift of 0.12 plus the roof posts' 1.3, so the lines start at the
  // height of the roof beams. It has to follow if either number changes in the platform.
  if (level >= 3) parts.push(...towerBunting(top + 1.42));
  return parts;
}

/**
 * Mounts parts on a face of a tower still centred on the origin, then moves them to the plot; the
 * distance is counted from the tower's axis to the wall.
 */
const onTower = (parts: BufferGeometry[], side: Side, distance: number, offset: number, y: number) =>
  placeParts(mountOnFace(parts, side, distance, offset, y), AXIS);

// The yard

function yard(level: number): BufferGeometry[] {
  return [
    boxAt(4.8, 0.08, 4.8, 0x6a9a4a, 0, 0.04, 0, { m: GRASS }),
    ...gatehouse(),
    ...mapTable(),
    drumAt(0.07, 0.08, 1, 7, LOOKOUT_LOG, 1.85, 0.5, -1.75, { m: LOG }),
    drumAt(0.09, 0.09, 0.03, 8, IRON_COLOR, 1.93, 0.85, -1.75, { rz: RIGHT_ANGLE }),
    boxAt(0.95, 0.3, 0.42, LOOKOUT_BEAM, 1.15, 0.23, -2.05, { m: PLANK }),
    boxAt(0.85, 0.03, 0.32, 0x5aa0cc, 1.15, 0.37, -2.05),
    ...cargoStack(1.95, -1.05, 0.3),
    ...crate(0.45, -2.08, 0.42, { ry: 0.2 }),
    ...crate(0.45, -2.08, 0.3, { y: 0.42, ry: 0.7 }),
    ...(level >= 3 ? shed() : cargoStack(-0.65, 1.55, 0.2)),
    ...logPile(-2, -1.6, 0.9, 3),
    ...barrel(-1.9, 0.55, { color: 0x6a4a3a }),
    ...barrel(-2.05, 1.05, { color: 0x7a5a3a }),
    ...picketFence(-2.3, 0.5, 3.6, 0.55, LOOKOUT_BEAM, 'z'),
    ...picketFence(-0.5, 2.3, 3.6, 0.55, LOOKOUT_BEAM, 'x'),
  ];
}

function gatehouse(): BufferGeometry[] {
  // The wall is 0.72 deep around x = 1.03, so its outer face lies at 1.03 + 0.36 = 1.39, where
  // door, lamps and steps are set. Three steps of 0.12 climb from the grass at 0.08 to the door
  // sill at 0.44. The paving covers x from 2.11 to 2.4, the edge of the plot.
  const [x, z, front] = [1.03, AXIS.z, 1.39];
  return [
    boxAt(0.72, 1.72, 1.3, LOOKOUT_LOWER, x, 0.94, z, { m: STONE }),
    ...cornerQuoins(0.72, 1.3, 0.08, 1.72, LOOKOUT_TRIM, { x, z }),
    ledgeBand(0.72, 1.3, 1.8, LOOKOUT_TRIM, { x, z, t: 0.1, out: 0.05 }),
    ...gableRoof(1.3, 0.82, 0.5, 1.85, LOOKOUT_SLATE, {
      x: 1.01,
      z,
      ridgeX: true,
      kind: 'slate',
      over: 0.14,
      fill: LOOKOUT_LOWER,
      fillM: STONE,
    }),
    ...placeParts(doorParts({ w: 0.6, h: 1.12, arch: true, color: 0x5a3420, frame: LOOKOUT_TRIM, step: false }), {
      x: front,
      y: 0.44,
      z,
    }),
    ...SIDES.flatMap((side) => placeParts(wallLamp(), { x: front, y: 1.19, z: z + 0.55 * side })),
    ...placeParts(stepParts(3, 1, 0.12, 0.24, 0xa89c88), { x: front, y: 0.08, z }),
    ...pavedPad(0.29, 1, 0xb4a890, { x: 2.255, y: 0.06, z, tile: 0.34 }),
  ];
}

function mapTable(): BufferGeometry[] {
  const at = { x: 1.55, z: 1.25 };
  // Positions are relative to the table's middle. The heights are stacked finely: the map's
  // surface ends at 0.826, the lands at 0.829 and the markers stand at 0.83, so no two of these
  // faces coincide and flicker.
  const lands = [[-0.18, -0.08, 0x4a7ab8], [-0.05, 0.14, 0x4a7ab8], [0.12, 0.1, 0x6a9a4a], [0.2, -0.12, 0x6a9a4a]] as const; // biome-ignore format: one map
  const markers = [[-0.1, 0.02, 0xd03030], [0.16, -0.02, 0xd03030], [0.25, 0.15, 0x2a2a30]] as const; // biome-ignore format: three markers
  return [
    ...placeParts(
      [
        boxAt(0.95, 0.07, 0.62, LOOKOUT_BEAM, 0, 0.78, 0, { m: PLANK }),
        ...SIDES.flatMap((a) =>
          SIDES.map((b) => boxAt(0.07, 0.72, 0.07, LOOKOUT_TIMBER, 0.4 * a, 0.4, 0.24 * b, { m: PLANK })),
        ),
        boxAt(0.7, 0.012, 0.46, 0xf0dfb0, 0, 0.82, 0, { ry: 0.08, m: CLOTH }),
        ...lands.map(([x, z, color]) => boxAt(0.16, 0.014, 0.1, color, x, 0.822, z, { ry: 3 * x })),
        ...markers.map(([x, z, color]) => coneAt(0.035, 0.1, 5, color, x, 0.88, z)),
        drumAt(0.025, 0.025, 0.5, 6, 0xe8d8b0, -0.38, 0.86, -0.05, { rx: RIGHT_ANGLE, ry: 0.2 }),
      ],
      at,
    ),
    ...bench(1.55, 1.87, 0.9, RIGHT_ANGLE, LOOKOUT_BEAM),
  ];
}

/**
 * The posts at -1.39 and 0.19 are centred on the roof's x of -0.6. Two stacks stand on the ground
 * and the third is raised by 0.4 to rest between them.
 */
const shed = (): BufferGeometry[] => [
  ...leanToRoof(1.2, 1.7, 0.55, 1.95, 0x8a5a33, { x: -0.6, z: 0.6, ry: -RIGHT_ANGLE, kind: 'shingle' }),
  ...[-1.39, 0.19].map((x) => boxAt(0.11, 1.4, 0.11, LOOKOUT_TIMBER, x, 0.75, 1.72, { m: PLANK })),
  ...cargoStack(-0.95, 1.2, 0),
  ...cargoStack(-0.2, 1.2, 0),
  ...placeParts(cargoStack(-0.6, 1.2, 0), { y: 0.4 }),
];

// Level 1

function timberTrestle(top: number): BufferGeometry[] {
  const foot = 1.42;
  // Half the trestle's width at height y: 0.68 on the plinth and 0.9 at the top, so the legs
  // spread upward and still end within the platform's 0.92.
  const half = (y: number) => 0.68 + (0.22 * (y - foot)) / (top - foot);
  // Corners run around the square and wrap, so corner k + 1 is the neighbour even for the last
  // side, where 4 becomes 0 again.
  const corner = (k: number, y: number) => {
    const [a, b] = [[1, 1], [1, -1], [-1, -1], [-1, 1]][k % 4] as [number, number]; // biome-ignore format: four corners
    return [a * half(y), y, b * half(y)] as const;
  };
  // With a top of 3.2 these are 1.57, 2.31 and 2.95. The lowest marks just the start of the
  // braces; cross beams are laid at the upper two.
  const levels = [1.57, (foot + top) / 2, top - 0.25] as const;
  const parts = [
    taperedBox(2.2, 2.2, 1.75, 1.75, 1.34, LOOKOUT_PLINTH, { y: 0.75, m: FIELD }),
    ledgeBand(1.75, 1.75, foot, LOOKOUT_TRIM, { t: 0.12, out: 0.04 }),
  ];
  for (let k = 0; k < 4; k++) {
    parts.push(barBetween(corner(k, foot), corner(k, top - 0.1), 0.095, LOOKOUT_LOG));
    for (const y of levels.slice(1)) parts.push(barBetween(corner(k, y), corner(k + 1, y), 0.05, LOOKOUT_BEAM, 5));
    for (const bay of [0, 1]) {
      // Each bay's crossed braces stop 0.05 short of the levels, here 1.62 to 2.26 and 2.36 to
      // 2.9, which keeps their ends off the beams.
      const [low, high] = [(levels[bay] ?? 0) + 0.05, (levels[bay + 1] ?? 0) - 0.05];
      parts.push(
        barBetween(corner(k, low), corner(k + 1, high), 0.04, LOOKOUT_TIMBER, 4, 0),
        barBetween(corner(k + 1, low), corner(k, high), 0.04, LOOKOUT_TIMBER, 4, 0),
      );
    }
  }
  // The result is not used, so this step counts on placeParts moving the given geometries
  // themselves. The ladder is added afterwards because its coordinates already belong to the plot.
  placeParts(parts, AXIS);
  const [x, climb] = [-0.55, top + 0.6 - foot];
  // For a top of 3.2 this gives 7 intervals and so 6 rungs, 0.34 apart. Each rung takes the same
  // share of the rise and of the inward lean as the rails, which keeps it on their line.
  const rungs = Math.round((top + 0.4 - foot) / 0.32);
  return [
    ...parts,
    ...SIDES.map((side) =>
      barBetween([x + 0.2 * side, foot, 0.7], [x + 0.2 * side, top + 0.6, 0.57], 0.035, LOOKOUT_RAIL, 4, 0),
    ),
    ...Array.from({ length: rungs - 1 }, (_, k) => {
      const share = (k + 1) / rungs;
      return boxAt(0.42, 0.04, 0.04, LOOKOUT_BEAM, x, foot + share * climb, 0.7 - 0.13 * share);
    }),
  ];
}

// From level 2

function stoneTower(level: number, top: number, half: number): BufferGeometry[] {
  const foot = 1.2;
  // The tower narrows halfway up: 1.9 wide below this height and 1.62 above. Half of these, 0.95
  // and 0.81, return as the mounting distances for everything fixed to the walls.
  const step = foot + (top - foot) / 2;
  const stone = { m: STONE };
  const parts = placeParts(
    [
      taperedBox(2.55, 2.55, 2.06, 2.06, 1.12, LOOKOUT_PLINTH, { y: 0.64, m: FIELD }),
      ledgeBand(2, 2, foot, LOOKOUT_TRIM, { t: 0.14, out: 0.05 }),
      boxAt(1.9, step - foot, 1.9, LOOKOUT_LOWER, 0, (step + foot) / 2, 0, stone),
      ...cornerQuoins(1.9, 1.9, 1.27, step - 1.27, LOOKOUT_TRIM),
      ledgeBand(1.9, 1.9, step, LOOKOUT_TRIM, { t: 0.16, out: 0.07 }),
      boxAt(1.62, top - step, 1.62, LOOKOUT_UPPER, 0, (top + step) / 2, 0, stone),
      ...cornerQuoins(1.62, 1.62, step + 0.08, top - step - 0.08, PALE_TRIM),
    ],
    AXIS,
  );
  parts.push(...towerOpenings(level, top, step, foot));
  for (const [face, side] of (['f', 'r', 'b', 'l'] as const).entries()) {
    for (const offset of [-0.48, 0.48]) {
      // Runs from the wall, one unit down, out to 0.81 + half - 0.99, which is 0.18 inside the
      // platform's edge at each level. The shoe covers its lower end.
      const strut = barBetween([0, -1, 0], [half - 0.99, 0, (offset > 0 ? 1 : -1) * 0.12], 0.062, LOOKOUT_TIMBER, 5);
      const shoe = boxAt(0.18, 0.12, 0.18, IRON_COLOR, 0.04, -1, 0);
      parts.push(...onTower([strut, shoe], side, 0.81, offset, top - 0.16));
    }
    if (level < 3) continue;
    for (const offset of [-0.6, -0.2, 0.2, 0.6]) {
      // The face's number spreads the index so that no two of the sixteen stones share one; face 0
      // uses -6, -2, 2 and 6, face 1 uses -1, 3, 7 and 11.
      const color = jitterColor(LOOKOUT_TRIM, 5 * face + Math.round(10 * offset), 0.06);
      parts.push(...onTower([boxAt(0.2, 0.28, 0.18, color, 0, 0, 0, stone)], side, 0.9, offset, top - 0.36));
    }
  }
  if (level >= 4) {
    // Both turrets sit on the front corners of the wider lower storey. AXIS is added by hand here,
    // so they must not go through onTower as well.
    for (const side of SIDES) {
      parts.push(
        ...placeParts(cornerTurret((side * Math.PI) / 4), {
          x: AXIS.x + 0.97,
          y: step + 0.06,
          z: AXIS.z + 0.97 * side,
        }),
      );
    }
  }
  if (level >= 5)
    parts.push(
      ...balcony(step + 0.1),
      ...onTower(signBoard(0.9, 0.4, LOOKOUT_FLAG, GOLD_COLOR), 'r', 0.83, -0.45, step + 0.75),
    );
  return parts;
}

function towerOpenings(level: number, top: number, step: number, foot: number): BufferGeometry[] {
  // Sets the height of the lower openings at 60 percent of the lower storey and of the upper ones
  // in the middle of theirs. For a top of 3.6 that is 1.92 and 3.0.
  const low = foot + 0.6 * (step - foot);
  const high = step + (top - step) / 2;
  const window = (w: number, h: number, frame: number, shutter?: number) =>
    windowParts({ w, h, arch: true, frame, shutter, sill: LOOKOUT_TRIM, glass: GLASS_COLOR });
  const parts = [
    ...onTower(window(0.34, 0.5, LOOKOUT_TRIM), 'f', 0.95, 0, low + 0.12),
    ...onTower(window(0.34, 0.5, LOOKOUT_TRIM), 'r', 0.95, 0.2, low),
    ...onTower(window(0.36, 0.58, PALE_TRIM, 0x2f7a74), 'f', 0.81, 0, high),
    ...onTower(window(0.32, 0.5, PALE_TRIM), 'r', 0.81, 0, high),
  ];
  for (const side of ['l', 'b'] as const) {
    parts.push(...onTower(arrowSlit(0.5), side, 0.95, 0, low), ...onTower(arrowSlit(0.5), side, 0.81, 0, high));
  }
  if (level >= 3) {
    parts.push(
      ...onTower(arrowSlit(0.4), 'f', 0.81, 0.45, top - 0.75),
      ...onTower(arrowSlit(0.4), 'r', 0.81, -0.45, top - 0.75),
    );
  }
  return parts;
}

function balcony(floor: number): BufferGeometry[] {
  // The floor starts at x = 0.81, flush with the upper wall. The struts begin at 0.85 and half a
  // unit lower, inside the thicker lower storey, so their ends stay hidden.
  const wood = { m: PLANK };
  return placeParts(
    [
      boxAt(0.55, 0.1, 1.15, LOOKOUT_DECK, 1.085, 0, 0, wood),
      ...SIDES.flatMap((side) => [
        tubeBetween([0.85, -0.5, 0.42 * side], [1.3, -0.05, 0.42 * side], 0.04, 0.04, LOOKOUT_TIMBER, 5),
        boxAt(0.55, 0.054, 0.05, LOOKOUT_BEAM, 1.085, 0.28, 0.545 * side),
        boxAt(0.55, 0.07, 0.07, LOOKOUT_RAIL, 1.085, 0.52, 0.545 * side),
      ]),
      ...[0, 1, 2, 3, 4].map((k) => boxAt(0.05, 0.45, 0.05, LOOKOUT_TIMBER, 1.33, 0.27, -0.545 + 0.2725 * k, wood)),
      boxAt(0.08, 0.07, 1.15, LOOKOUT_RAIL, 1.33, 0.52, 0),
      ballAt(0.05, GOLD_COLOR, 1.33, 0.6, 0.545),
      ballAt(0.05, GOLD_COLOR, 1.33, 0.6, -0.545),
    ],
    { ...AXIS, y: floor },
  );
}
