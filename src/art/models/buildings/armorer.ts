/*
 * Assembles the armour shop for a given level as one flat list of geometries. The level first
 * picks one of three sizes, whose wall height and roof rise drive the walls, gable and chimney;
 * the level itself then adds smaller extras. The smallest size returns early with its own little
 * yard, while the larger two share a stall, wall shields and a yard, and the largest gains a
 * balcony and a round tower. The front faces +x and the body's measurements are shared constants,
 * but many props use fixed positions fitted to them, so a change of size has to be carried through
 * by hand.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, type Point3, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import {
  ARMORER_ACCENT,
  ARMORER_CORNICE,
  ARMORER_DOOR,
  ARMORER_DRESSED,
  ARMORER_FOOTING,
  ARMORER_FRAME,
  ARMORER_HERALD,
  ARMORER_IRONWORK,
  ARMORER_ROOF,
  ARMORER_STONE,
  ARMOUR_METAL_A,
  ARMOUR_METAL_B,
  ARMOUR_METAL_C,
} from './armorercolors';
import { armourSuit, benchGrindstone, helmetParts, heraldicShield, type ShieldPattern } from './armorerwares';
import { swordParts, trainingDummy } from './arms';
import { GOLD_COLOR, jitterColor, TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { arrowSlit, doorParts, type WindowOptions, windowParts } from './kit/openings';
import { sideWallPlace } from './kit/place';
import { gableFill, gableRoof, leanToRoof, pyramidRoof, roofFinial } from './kit/roofs';
import {
  chimney,
  chimneySmoke,
  cornerQuoins,
  ledgeBand,
  pavedPad,
  plinthStones,
  signBoard,
  wallLamp,
} from './kit/walls';
import { barrel, crate, handcart, pennantPole, torchPost } from './props';
import { shopSign } from './shopsign';

/** A stone shop behind a stepped gable; its wares hang on the walls and stand in the yard. */

const { CLOTH, PLANK, SLATE, STONE } = DETAIL_MAT;

/**
 * What a size of the shop fixes; single levels within it only add details.
 */
interface Armory {
  /**
   * Also the entry's index in TIERS, and it selects the row in SHIELD_SPOTS.
   */
  readonly tier: number;
  readonly wall: number;
  /**
   * Height of the roof above the walls; the stepped front divides it into four.
   */
  readonly rise: number;
  /** High edge of the stall's roof. */
  readonly stall: number;
}

/**
 * Ordered by tier, as armoryOf picks by index. The first stall height is never used, because the
 * small shop returns before its stall would be built. The last is lower than the second so that
 * the stall's roof stays under the balcony, whose floor starts at 1.97.
 */
const TIERS: readonly Armory[] = [
  { tier: 0, wall: 2, rise: 1.45, stall: 0 },
  { tier: 1, wall: 2.6, rise: 1.6, stall: 2.15 },
  { tier: 2, wall: 3.5, rise: 1.75, stall: 1.92 },
];
/**
 * Fallback for armoryOf; the cast holds as long as TIERS has a first entry.
 */
const SMALL = TIERS[0] as Armory;

const LENGTH = 2.7;
const DEPTH = 3.4;
/**
 * Centre of the body along x: it reaches from -0.85 - 1.35 = -2.2 at the back to 0.5 at the front.
 */
const MIDDLE = -0.85;
/**
 * Equals MIDDLE + LENGTH / 2 but is written out, so it has to be updated along with them.
 */
const FRONT = 0.5;
const SIDE = DEPTH / 2;
/**
 * Centre of the stepped front. Its slabs are 0.3 thick and end at 0.52, which is 0.02 proud of the
 * wall and avoids two faces in one plane.
 */
const GABLE_X = 0.37;

/**
 * Levels below 4 give tier 0, 4 to 6 give tier 1, and 7 upward give tier 2.
 */
const armoryOf = (level: number): Armory => TIERS[level >= 7 ? 2 : level >= 4 ? 1 : 0] ?? SMALL;

/** On the stepped front's highest stone. */
export function armorerRoofPoint(level: number): Point3 {
  // Repeats steppedFront's sum: the last step ends 0.25 above wall + rise, and its coping adds
  // 0.08. At level 1 that is 2 + 1.45 + 0.33 = 3.78. Change one and the other must follow.
  const { wall, rise } = armoryOf(level);
  return [GABLE_X, wall + rise + 0.33, 0];
}

export function armorerGeometry(level: number): BufferGeometry[] {
  const armory = armoryOf(level);
  const parts = [
    ...shopWalls(armory),
    ...steppedFront(armory, level),
    ...frontWall(armory, level),
    ...sideWindows(armory),
    ...chimney(-1.65, 0.85, armory.wall + 0.2, armory.rise + 0.3, 0x8a6656, 0xff8a3a),
  ];
  // The small shop ends here, so the functions called below can rely on tier 1 or 2.
  if (armory.tier === 0) return [...parts, ...smallYard(level)];
  parts.push(
    ...chimneySmoke(-1.6, armory.wall + armory.rise + 0.9, 0.9),
    ...stall(armory.stall),
    ...shieldWall(armory.tier, level),
    ...armouryYard(level),
    ...backWindows(armory.tier),
  );
  // The banner takes the place of the small shop's second front window; in tier 2 the corner tower
  // stands on that side instead.
  if (armory.tier === 1) {
    parts.push(...placeParts(signBoard(1, 0.42, ARMORER_HERALD, GOLD_COLOR), { x: FRONT, y: 1.85, z: -0.98 }));
  } else {
    parts.push(...balcony(), ...cornerTower(armory.wall, level), ...grandYard(level));
  }
  return parts;
}

// The shop

const PANE: WindowOptions = { w: 0.44, h: 0.66, frame: ARMORER_FRAME, sill: ARMORER_DRESSED };

function shopWalls({ tier, wall, rise }: Armory): BufferGeometry[] {
  const at = { x: MIDDLE };
  // Roof and gable filling share the centre -1.095 and the length 2.358, so change them together.
  // Their front end falls at 0.084, and the 0.22 overhang carries it to 0.304, between the slab
  // faces at 0.22 and 0.52.
  const parts = [
    boxAt(LENGTH, wall, DEPTH, ARMORER_STONE, MIDDLE, wall / 2, 0, { m: STONE }),
    // Low enough not to hide the door's foot.
    ...plinthStones(LENGTH, DEPTH, 0.4, ARMORER_FOOTING, { ...at, out: 0.03 }),
    ...cornerQuoins(LENGTH, DEPTH, 0.4, wall - 0.4, ARMORER_DRESSED, at),
    ledgeBand(LENGTH, DEPTH, wall - 0.07, ARMORER_CORNICE, { ...at, t: 0.14, out: 0.07 }),
    // It ends inside the stepped front.
    ...gableRoof(DEPTH, 2.358, rise, wall, ARMORER_ROOF, {
      kind: 'slate',
      ridgeX: true,
      x: -1.095,
      over: 0.22,
    }),
    gableFill(DEPTH, 2.358, rise, wall, ARMORER_STONE, { x: -1.095, ridgeX: true }),
  ];
  // Marks the upper storey; the corner tower carries a ring at the same height, 1.95.
  if (tier === 2) parts.push(ledgeBand(LENGTH, DEPTH, 1.95, ARMORER_CORNICE, { ...at, t: 0.1, out: 0.05 }));
  return parts;
}

/** Four steps up each side of the front, with the shop's arms in the middle. */
function steppedFront({ tier, wall, rise }: Armory, level: number): BufferGeometry[] {
  // The foot is half the width of the lowest step. At 1.94 it is just wider than the wall's half
  // depth plus the roof's overhang, 1.7 + 0.22, so the roof's edge stays hidden from the front.
  const [x, foot, steps] = [GABLE_X, 1.94, 4];
  const parts: BufferGeometry[] = [];
  // Top of step k, counted from 0. In the small shop the steps end at about 2.61, 2.98, 3.34 and
  // 3.7.
  const topOf = (k: number) => wall + (rise * (k + 1)) / steps + 0.25;
  for (let k = 0; k < steps; k++) {
    // Half widths shrink evenly: 1.94, 1.455, 0.97 and 0.485. The next one shows how much of this
    // step stays uncovered.
    const half = foot * (1 - k / steps);
    const next = foot * (1 - (k + 1) / steps);
    // Each slab starts where the one below ends; the first begins 0.05 under the wall's top, so no
    // seam opens there.
    const [low, top] = [k === 0 ? wall - 0.05 : topOf(k - 1), topOf(k)];
    const slab = jitterColor(ARMORER_STONE, 3 * k, 0.03);
    parts.push(boxAt(0.3, top - low, 2 * half, slab, x, (low + top) / 2, 0, { m: STONE }));
    for (const side of [-1, 1]) {
      // The seed differs for every step and side, so no two coping stones are given the same one.
      const coping = jitterColor(ARMORER_CORNICE, 5 * k + side, 0.05);
      parts.push(
        boxAt(0.38, 0.08, half - next + 0.07, coping, x, top + 0.04, (side * (half + next)) / 2, { m: STONE }),
      );
      // Gold points go on the lowest step alone, near its outer ends.
      if (k === 0 && level >= 10)
        parts.push(coneAt(0.08, 0.3, 4, GOLD_COLOR, x, top + 0.23, 1.82 * side, { ry: Math.PI / 4 }));
    }
  }
  parts.push(...roofFinial(x, topOf(steps - 1) + 0.08, 0, GOLD_COLOR, 0.9));

  const size = tier === 0 ? 0.82 : 0.98;
  const y = wall + 0.42 * rise;
  for (const lean of [-0.78, 0.78]) {
    // The sword is shifted down before it is leaned, so both turn about a point along their length
    // and cross behind the shield. Doing it the other way round would swing them apart.
    const sword = placeParts(swordParts(2 * size, 0xa8b4c6, GOLD_COLOR), { y: -0.86 * size, sx: 1, sy: 1, sz: 1.5 });
    parts.push(...placeParts(sword, { x: 0.55, y, rx: lean }));
  }
  parts.push(...placeParts(heraldicShield(0.8 * size, size, ARMORER_HERALD, GOLD_COLOR), { x: 0.57, y }));
  return parts;
}

function frontWall({ tier }: Armory, level: number): BufferGeometry[] {
  const door = { w: 0.95, h: 1.6, arch: true, double: true, color: ARMORER_DOOR, frame: ARMORER_DRESSED };
  const parts = [
    ...placeParts(doorParts(door), { x: FRONT }),
    ...pavedPad(1.9, 0.9, 0xb8ab94, { x: 1.55, tile: 0.45 }),
  ];
  // Larger shops keep one window, as a banner or the tower takes the other side.
  for (const z of tier === 0 ? [0.98, -0.98] : [0.98])
    parts.push(...placeParts(windowParts({ ...PANE, h: 0.7 }), { x: FRONT, y: 1.05, z }));
  if (level >= 2) {
    // Between the door's edge at 0.475 and the window's at 0.76.
    for (const z of [-0.645, 0.645]) parts.push(...placeParts(wallLamp(), { x: FRONT, y: 1.15, z }));
  }
  return parts;
}

function sideWindows({ tier }: Armory): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (const side of [-1, 1]) {
    // Shields hang on the rest of the left wall.
    for (const x of side < 0 && tier > 0 ? [-1.6] : [-1.6, -0.5]) {
      const pane = { ...PANE, shutter: ARMORER_ACCENT };
      parts.push(...placeParts(windowParts({ ...pane, arch: true }), sideWallPlace(side, x, side * SIDE, 0.95)));
      // The upper row sits above the ledge at 1.95, without arches.
      if (tier === 2) parts.push(...placeParts(windowParts(pane), sideWallPlace(side, x, side * SIDE, 2.75)));
    }
  }
  return parts;
}

/**
 * Called from tier 1 upward. A half turn makes the windows, built facing +x, look out of the back
 * wall at x = -2.2.
 */
function backWindows(tier: number): BufferGeometry[] {
  const spots = tier === 2 ? [[0, 1.05], [-0.9, 2.65], [0.9, 2.65]] : [[0, 1.4]]; // biome-ignore format: z and height
  return spots.flatMap(([z = 0, y = 0]) =>
    placeParts(windowParts({ ...PANE, arch: true }), { x: MIDDLE - LENGTH / 2, y, z, ry: Math.PI }),
  );
}

// Wares on show

function smallYard(level: number): BufferGeometry[] {
  const parts = armourSuit(1.15, 1.15, ARMOUR_METAL_A, ARMORER_HERALD, { ry: 0.25 });
  if (level >= 2) {
    // Shares the crate's x and z and sits at its height, 0.42; move the two together.
    const helmet = placeParts(helmetParts(ARMOUR_METAL_B, ARMORER_HERALD), { x: 1, y: 0.42, z: 2.05 });
    parts.push(...crate(1, 2.05, 0.42), ...helmet);
  }
  if (level >= 3) parts.push(...placeParts(shopSign(ARMORER_HERALD, 'shield'), { x: FRONT, y: 1.95, z: -1.35 }));
  return parts;
}

/** A roofed floor before the right half of the front, with armour and a shelf of helmets. */
function stall(top: number): BufferGeometry[] {
  // Middle of the floor, which runs from 0.55 to 1.9 along z and leaves the door clear.
  const z = 1.225;
  // Ends inside the beam, which spans top - 0.44 to top - 0.3. For a top of 2.15 the posts are 1.8
  // high.
  const post = top - 0.35;
  const parts = [
    boxAt(1.1, 0.1, 1.35, 0x8a6a4a, 1.05, 0.05, z, { m: PLANK }),
    boxAt(0.14, 0.14, 1.45, TIMBER_COLOR, 1.5, top - 0.37, z, { m: PLANK }),
    boxAt(0.24, 0.05, 1.1, WOOD_COLOR, 0.62, 1.55, z, { m: PLANK }),
    ...leanToRoof(1.1, 1.55, 0.35, top, ARMORER_ROOF, { kind: 'slate', x: FRONT, z }),
    ...armourSuit(1.05, 0.925, ARMOUR_METAL_B, ARMORER_ACCENT, { y: 0.1, s: 0.88 }),
    ...armourSuit(2, 1.375, ARMOUR_METAL_A, ARMORER_HERALD, { ry: 0.3 }),
  ];
  for (const [side, field, pattern] of [
    [-1, ARMORER_ACCENT, 'cross'],
    [1, ARMORER_HERALD, 'pale'],
  ] as const) {
    // biome-ignore format: the two posts
    const at = z + 0.615 * side;
    // Hung at x = 1.56, the front face of a post 0.12 thick centred on 1.5.
    const shield = heraldicShield(0.34, 0.44, field, GOLD_COLOR, pattern);
    parts.push(
      boxAt(0.12, post, 0.12, TIMBER_COLOR, 1.5, post / 2, at, { m: PLANK }),
      boxAt(0.06, 0.4, 0.06, TIMBER_COLOR, 1.5, top - 0.57, at - 0.13 * side, { rx: -0.75 * side, m: PLANK }),
      boxAt(0.04, 0.16, 0.04, ARMORER_IRONWORK, 0.62, 1.45, z + 0.45 * side),
      ...placeParts(shield, { x: 1.56, y: 1.2, z: at }),
    );
  }
  const helmets = [[ARMOUR_METAL_A, ARMORER_HERALD], [ARMOUR_METAL_B, ARMORER_ACCENT], [ARMOUR_METAL_C, ARMORER_HERALD]] as const; // biome-ignore format: from left to right
  helmets.forEach(([metal, accent], k) => {
    // The shelf's upper face is at 1.55 + 0.025 = 1.575, and k - 1 spreads the three helmets
    // evenly about the stall's middle.
    parts.push(...placeParts(helmetParts(metal, accent), { x: 0.64, y: 1.575, z: z + 0.35 * (k - 1) }));
  });
  return parts;
}

/**
 * Paired by index with the spots below, so this order is also the order in which shields appear.
 */
const WALL_SHIELDS: readonly (readonly [field: number, charge: number, pattern: ShieldPattern])[] = [
  [ARMORER_HERALD, GOLD_COLOR, 'chev'],
  [ARMORER_ACCENT, 0xd8dce4, 'pale'],
  [0x2f6a44, GOLD_COLOR, 'cross'],
  [GOLD_COLOR, ARMORER_HERALD, 'fess'],
  [0xe8e0d0, ARMORER_ACCENT, 'chev'],
  [0x5a2a7a, GOLD_COLOR, 'pale'],
];
/** Where they hang on the left wall, by tier: x and height. */
const SHIELD_SPOTS = [
  [],
  [[-0.95, 1.6], [-0.42, 1.6], [0.11, 1.6], [-0.68, 1.05], [-0.15, 1.05]],
  [[-0.87, 1.55], [-0.47, 1.55], [-0.87, 1], [-0.47, 1], [-0.87, 2.7], [-0.47, 2.7]],
] as const; // biome-ignore format: the spots

/** One more with every level. */
function shieldWall(tier: number, level: number): BufferGeometry[] {
  // Tier 1 shows 3, 4 and 5 shields at levels 4 to 6. Tier 2 starts with 4 at level 7 and has all
  // six from level 9, since slice stops at the end of the list.
  const spots = (SHIELD_SPOTS[tier] ?? []).slice(0, level - (tier === 1 ? 1 : 3));
  return spots.flatMap(([x, y], k) => {
    // The default would serve only if a tier had more spots than the six shields listed.
    const [field, charge, pattern] = WALL_SHIELDS[k] ?? [ARMORER_HERALD, GOLD_COLOR, 'chev'];
    return placeParts(heraldicShield(0.32, 0.42, field, charge, pattern), sideWallPlace(-1, x, -SIDE, y));
  });
}

function armouryYard(level: number): BufferGeometry[] {
  // The dummy is dressed by laying a breastplate and a helmet over it. They repeat its position
  // instead of being attached, so moving the dummy means moving all of them. The dome sits at
  // 1.49, exactly on the helmet's band.
  const parts = [
    ...trainingDummy(2.1, -1.4, Math.PI),
    coloredMesh(spherePrim(0.21, 9, 7), ARMOUR_METAL_A, { x: 2.08, y: 1.03, z: -1.4, sx: 0.9, sy: 1.15, sz: 1 }),
    drumAt(0.16, 0.17, 0.1, 8, ARMOUR_METAL_C, 2.1, 1.44, -1.4),
    coloredMesh(domePrim(0.16), ARMOUR_METAL_C, { x: 2.1, y: 1.49, z: -1.4 }),
  ];
  // Everything added here stays at higher levels, as the large shop uses this yard too.
  if (level >= 5) {
    parts.push(
      ...benchGrindstone(1.55, -2, 0.2),
      ...barrel(2.3, 2.1, { r: 0.22 }),
      ...crate(1.7, 2.2, 0.42, { ry: 0.3 }),
    );
  }
  if (level >= 6) parts.push(...barrel(2.25, -2.2, { r: 0.22, color: 0x7a5232 }));
  return parts;
}

// The great shop

/** Over the door, with the shop's colours on its railing. */
function balcony(): BufferGeometry[] {
  // No step, because the door opens onto the balcony's floor.
  const door = { w: 0.62, h: 1.05, arch: true, color: ARMORER_DOOR, frame: ARMORER_DRESSED, step: false };
  // Heights build on each other: the floor ends at 2.07, where the door and the balusters start,
  // and the balusters reach 2.49, just inside the handrail.
  const parts = [
    boxAt(0.55, 0.1, 1.4, 0x7a5a3a, 0.77, 2.02, 0, { m: PLANK }),
    boxAt(0.07, 0.06, 1.4, TIMBER_COLOR, 1, 2.51, 0, { m: PLANK }),
    boxAt(0.03, 0.42, 0.62, ARMORER_HERALD, 1.035, 2.25, 0, { m: CLOTH }),
    drumAt(0.015, 0.015, 0.66, 6, GOLD_COLOR, 1.035, 2.05, 0, { rx: RIGHT_ANGLE }),
    ...placeParts(doorParts(door), { x: FRONT, y: 2.07 }),
    ...placeParts(windowParts({ ...PANE, w: 0.5, arch: true }), { x: FRONT, y: 2.75, z: 1 }),
  ];
  // Close to the middle, clear of the stall's roof.
  for (const z of [-0.38, 0, 0.38]) parts.push(boxAt(0.4, 0.14, 0.1, ARMORER_CORNICE, 0.68, 1.9, z, { m: STONE }));
  // Eight balusters leave seven gaps, hence the division by 7: they run from -0.65 to 0.65, about
  // 0.19 apart.
  for (let k = 0; k < 8; k++)
    parts.push(boxAt(0.04, 0.42, 0.04, TIMBER_COLOR, 1, 2.28, (1.3 * k) / 7 - 0.65, { m: PLANK }));
  for (const [side, field] of [
    [-1, ARMORER_ACCENT],
    [1, ARMORER_HERALD],
  ] as const) {
    // biome-ignore format: both sides
    parts.push(
      boxAt(0.5, 0.06, 0.06, TIMBER_COLOR, 0.77, 2.51, 0.67 * side, { m: PLANK }),
      ...placeParts(heraldicShield(0.24, 0.32, field, GOLD_COLOR), { x: 1.03, y: 2.31, z: 0.5 * side }),
    );
  }
  return parts;
}

/** Round, on the front's left corner. */
function cornerTower(wall: number, level: number): BufferGeometry[] {
  // Close to the body's corner at (0.5, -1.7), so the tower swallows it.
  const [x, z] = [0.4, -1.75];
  // Fixes the tower's axis and its 12 sides, leaving only radii, height, colour and surface to
  // give.
  const drum = (top: number, bottom: number, tall: number, color: number, y: number, m: number = STONE) =>
    drumAt(top, bottom, tall, 12, color, x, y, z, { m });
  // The shaft is 4.5 high whatever the wall measures, and the roof starts on it. The roof's tip
  // comes to 6.4, so the finial at 6.35 is seated in it; a taller shaft means raising the roof,
  // finial and pennant by hand.
  const parts = [
    drum(0.7, 0.74, 0.4, ARMORER_FOOTING, 0.2),
    drum(0.62, 0.65, 4.5, jitterColor(ARMORER_STONE, 9, 0.03), 2.25),
    drum(0.69, 0.69, 0.12, ARMORER_CORNICE, 1.95),
    drum(0.69, 0.69, 0.12, ARMORER_CORNICE, 4.42),
    ...pyramidRoof(1.4, 1.4, 1.9, 4.5, ARMORER_ROOF, { sides: 12, rows: 5, over: 0.06, m: SLATE, x, z }),
    ...roofFinial(x, 6.35, z, GOLD_COLOR, 0.8),
    ...pennantPole(x, 6.6, z, ARMORER_HERALD, 0.9, 0.5),
  ];
  // Wider than the upper ring by 0.005, so the gold stays visible where the two overlap. The 0 is
  // passed on purpose, as leaving it out would give the STONE default.
  if (level >= 10) parts.push(drum(0.695, 0.695, 0.05, GOLD_COLOR, 4.34, 0));
  // Angle 0 looks along +x and a negative one turns toward -z. A positive turn about y goes from
  // +x to -z, so the rotation below needs the opposite sign: at -90 degrees the slit sits at z =
  // -2.37 and faces outward.
  const slits = [[0, 1.2], [-RIGHT_ANGLE, 1.3], [-Math.PI / 4, 2.8], [(-3 * Math.PI) / 4, 2.8]] as const; // biome-ignore format: angle and height
  for (const [angle, y] of slits)
    parts.push(...placeParts(arrowSlit(0.5), { x: x + 0.62 * Math.cos(angle), y, z: z + 0.62 * Math.sin(angle), ry: -angle })); // biome-ignore format: one slit
  if (level >= 8)
    parts.push(...placeParts(signBoard(1.1, 0.4, ARMORER_HERALD, GOLD_COLOR), { x: 1.02, y: wall - 0.55, z }));
  return parts;
}

function grandYard(level: number): BufferGeometry[] {
  const shield = heraldicShield(0.3, 0.4, ARMORER_ACCENT, GOLD_COLOR, 'cross');
  // Helmet and shield are placed in the yard's coordinates and not the cart's, so they must be
  // moved along with it.
  const parts = [
    ...torchPost(2.25, -0.75, 0.8),
    ...torchPost(2.25, 0.75, 0.8),
    ...placeParts(handcart(0, 0, 0, 0x9aa4b4), { x: -1.2, z: 2.12, s: 0.85 }),
    ...placeParts(helmetParts(ARMOUR_METAL_A, ARMORER_HERALD), { x: -1.35, y: 0.74, z: 2.12 }),
    ...placeParts(shield, { x: -1.67, y: 0.62, z: 2.12, ry: Math.PI }),
  ];
  // Halfway between the upper windows at x = -1.6 and -0.5.
  if (level >= 9)
    parts.push(...placeParts(signBoard(1.1, 0.4, ARMORER_HERALD, GOLD_COLOR), sideWallPlace(1, -1.05, SIDE, 2.85)));
  return parts;
}
