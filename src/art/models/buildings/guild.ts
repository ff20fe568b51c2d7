/*
 * Assembles a guild hall whose size and ornament grow with its level, as a list of geometries that
 * is returned unjoined. The level is first reduced to a tier and a set of measures, and then to a
 * look with colours and flags; the builders of hall, roof, front and yard receive both and add
 * their parts independently. The entrance looks toward +x, the long side of the hall runs along z,
 * and the ground is at y = 0. Steps in level switch features on, while the tier alters the
 * measures themselves.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { type Point3, placeParts, RIGHT_ANGLE } from '../kit';
import {
  GUILD_DOOR,
  GUILD_PLASTER,
  GUILD_PLINTH,
  GUILD_ROOF_BASE,
  GUILD_SANDSTONE,
  GUILD_STONE,
  GUILD_TIMBER,
  GUILD_TRIM,
  GUILD_YARD,
} from './guildcolors';
import {
  archedWindow,
  guildBanner,
  guildCrest,
  guildDormer,
  guildSign,
  steppedGable,
  timberWall,
  upperBay,
  yardBannerPole,
} from './guildparts';
import { guildAnnex, guildTower, loggiaParts } from './guildtower';
import { brazierParts, classYard } from './guildyard';
import { GOLD_COLOR, IRON_COLOR, jitterColor, mixColor, shadeColor, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, roundWindow } from './kit/openings';
import { mountOnFace } from './kit/place';
import { gableFill, gableRoof, roofFinial } from './kit/roofs';
import { cornerQuoins, ledgeBand, pavedPad, wallLamp } from './kit/walls';
import { barrel, crate, picketFence, pottedPlant } from './props';

/** A hall for one discipline: its colour is on the roof and banners, its training in the yard. */

const { PLANK, PLASTER, SOIL, STONE } = DETAIL_MAT;

/**
 * Measures that depend on the tier alone, so levels within one tier share the same shell.
 */
interface GuildDims {
  readonly tier: number;
  readonly ground: number;
  readonly upper: number;
  /**
   * Height at which the walls end and both roofs begin: ground plus upper.
   */
  readonly eave: number;
  /** Rise of the stepped gable, and where it ends. */
  readonly gable: number;
  readonly gableTop: number;
  /** Half of the hall, along z. */
  readonly half: number;
}

/**
 * What the builders need beyond measures: the level for single features, and colours worked out
 * once so that roof and ridge match across them.
 */
interface GuildLook {
  readonly level: number;
  readonly color: number;
  readonly kind: string;
  readonly roof: number;
  readonly ridge: number;
  /**
   * Set from level 10 on; it turns the spikes to gold and puts braziers on the gate pillars.
   */
  readonly dark: boolean;
}

/** The front block's face and the stepped gable's middle. */
const FRONT = 0.12;
const GABLE_X = -0.03;
/**
 * Middle of the hall along x. With a depth of 1.8 the hall reaches from -2.3 to -0.5, and the
 * front block overlaps it by 0.3.
 */
const HALL_X = -1.4;
const HALL = 1.8;
/** Half of the front block, along z. */
const BLOCK = 0.76;
/**
 * Shared by the roofs of the hall and the front block, so that both ridges end at the same height
 * above the eave.
 */
const RISE = 1.2;
/**
 * Where the fenced yard begins and ends along x. The side kerbs and fences use plain numbers
 * worked out from these, which have to be changed with them.
 */
const [YARD_BACK, YARD_FRONT] = [0.32, 2.42];

function guildDims(level: number): GuildDims {
  // Levels up to 3 give tier 0, 4 to 6 tier 1, and 7 or more tier 2. Level 5 has ground 1.53,
  // upper 1.2, eave 2.73 and a gable that ends at 4.51.
  const tier = level >= 7 ? 2 : level >= 4 ? 1 : 0;
  const ground = 1.45 + 0.08 * tier;
  const upper = 1.1 + 0.1 * tier;
  const eave = ground + upper;
  const gable = 1.4 + 0.1 * tier;
  // The 0.06 is the same lift that frontBlock gives the foot of the stepped gable; if one changes,
  // guildRoofPoint no longer fits the model.
  return { tier, ground, upper, eave, gable, gableTop: eave + 0.06 + gable + 0.22, half: tier ? 1.55 : 1.3 };
}

/**
 * A point just above the stepped gable, found from the measures alone, without building any
 * geometry. For level 5 it is at y = 4.59.
 */
export function guildRoofPoint(level: number): Point3 {
  return [GABLE_X, guildDims(level).gableTop + 0.08, 0];
}

export function guildGeometry(level: number, color: number, kind: string): BufferGeometry[] {
  const dims = guildDims(level);
  const { tier, ground, eave, half } = dims;
  const dark = level >= 10;
  // The guild's colour is only a small share of the main roof, 0.06; the ridge takes it almost in
  // full, slightly darkened.
  const roof = mixColor(GUILD_ROOF_BASE, color, 0.06);
  const look: GuildLook = { level, color, kind, roof, ridge: shadeColor(color, 0.85), dark };
  const parts = [
    ...hallWalls(dims, look),
    ...hallRoof(dims, look),
    ...besideEntrance(dims, look),
    ...frontBlock(dims, look),
    ...frontSigns(dims, look),
    ...trainingYard(dims, look),
  ];
  // Only tier 2 has these, and hallWalls leaves out windows and the banner at the same tier, so
  // the two conditions belong together.
  if (tier === 2) {
    parts.push(
      ...guildTower(look, [-1.06, -(half + 0.42)], { storey: ground, eave, rise: RISE }),
      ...guildAnnex(look, [-2.3, -0.5], half, ground),
    );
  }
  if (level >= 6)
    parts.push(...barrel(-0.12, half + 0.6, { r: 0.18, h: 0.42 }), ...crate(-0.2, half + 0.25, 0.34, { ry: 0.3 }));
  return parts;
}

// The hall

function hallWalls({ tier, ground, upper, eave, half }: GuildDims, look: GuildLook): BufferGeometry[] {
  const { color, kind, ridge, dark } = look;
  // The hall is built around x = 0 and moved to HALL_X by the last line, so nothing added to this
  // list may include that offset itself.
  const deep = 2 * half;
  const parts = [
    boxAt(HALL, ground, deep, GUILD_STONE, 0, ground / 2, 0, { m: STONE }),
    boxAt(HALL + 0.14, 0.34, deep + 0.14, GUILD_PLINTH, 0, 0.17, 0, { m: STONE }),
    boxAt(HALL + 0.18, 0.06, deep + 0.18, GUILD_TRIM, 0, 0.36, 0, { m: STONE }),
    ...cornerQuoins(HALL, deep, 0.39, ground - 0.39, GUILD_TRIM),
    boxAt(HALL, upper, deep, GUILD_PLASTER, 0, ground + upper / 2, 0, { m: PLASTER }),
    ledgeBand(HALL, deep, ground + 0.02, GUILD_TIMBER, { t: 0.14, out: 0.05, m: PLANK }),
    ledgeBand(HALL, deep, eave - 0.05, GUILD_TIMBER, { t: 0.1, out: 0.04, m: PLANK }),
    ...mountOnFace(timberWall(deep, upper, 3, false), 'b', HALL / 2, 0, ground),
    ...mountOnFace(archedWindow(0.32, 0.6), 'b', HALL / 2, -0.6, 0.56 * ground),
    ...mountOnFace(archedWindow(0.32, 0.6), 'b', HALL / 2, 0.6, 0.56 * ground),
    ...mountOnFace(guildCrest(0.6, 0.7, color, kind, false), 'r', half + 0.01, 0, eave + 0.42),
  ];
  // Later the tower and the annex stand before most of the two ends.
  if (tier < 2) parts.push(...mountOnFace(guildBanner(0.62, 0.3, color, dark), 'l', half + 0.01, 0, eave + 0.42));
  for (const side of ['l', 'r'] as const) {
    parts.push(...mountOnFace(timberWall(HALL, upper, 3, false), side, half, 0, ground));
    // Two windows per end at first. At tier 2 one end keeps a single window, moved aside, and the
    // other has none.
    const spots = tier < 2 ? [-0.46, 0.46] : side === 'l' ? [-0.55] : [];
    for (const along of spots) {
      const pane = archedWindow(0.26, 0.62, GUILD_TRIM, ridge);
      parts.push(...mountOnFace(pane, side, half, along, 0.56 * ground));
    }
  }
  return placeParts(parts, { x: HALL_X });
}

function hallRoof({ tier, eave, half }: GuildDims, { level, color, roof, ridge, dark }: GuildLook): BufferGeometry[] {
  // The chimney ends 0.5 above the ridge, which lies RISE above the eave, and starts 0.4 above the
  // eave.
  const top = eave + 1.7;
  const [cx, cz] = [-1.85, half - 0.5];
  const parts = [
    ...gableRoof(HALL, 2 * half, RISE, eave, roof, {
      x: HALL_X,
      over: 0.22,
      kind: 'slate',
      ridge,
      barge: GUILD_TIMBER,
    }),
    gableFill(HALL, 2 * half, RISE, eave, GUILD_PLASTER, { x: HALL_X, m: PLASTER }),
    boxAt(0.42, top - eave - 0.4, 0.42, GUILD_STONE, cx, (top + eave + 0.4) / 2, cz, { m: STONE }),
    boxAt(0.54, 0.1, 0.54, GUILD_TRIM, cx, top - 0.12, cz, { m: STONE }),
    boxAt(0.48, 0.08, 0.48, GUILD_PLINTH, cx, top + 0.02, cz, { m: STONE }),
    drumAt(0.07, 0.09, 0.22, 6, 0xa8603a, cx + 0.08, top + 0.15, cz + 0.06),
    drumAt(0.06, 0.08, 0.17, 6, 0xa8603a, cx - 0.1, top + 0.12, cz - 0.07),
  ];
  if (tier > 0) {
    // With half at 1.55 this gives 9 steps and so 10 places along the ridge.
    const spikes = Math.round((2 * half) / 0.34);
    for (let k = 0; k <= spikes; k++) {
      const z = ((2 * k) / spikes - 1) * half;
      // The two places nearest the middle, at about -0.17 and 0.17, are skipped, because the front
      // block's ridge arrives there at the same height. Eight spikes remain.
      if (Math.abs(z) >= 0.2) parts.push(coneAt(0.04, 0.2, 4, dark ? GOLD_COLOR : IRON_COLOR, HALL_X, eave + 1.37, z));
    }
    for (const side of [-1, 1])
      parts.push(...roofFinial(HALL_X, eave + 1.28, side * (half + 0.14), dark ? GOLD_COLOR : GUILD_TRIM, 0.7));
  }
  if (level >= 5) {
    for (const side of [-1, 1]) {
      const dormer = guildDormer(0, 0, eave + 0.2, roof, color);
      // The dormers sit halfway between the front block and the end of the hall, at z = 1.155 on
      // either side, directly above the bays of besideEntrance.
      parts.push(...placeParts(dormer, { x: -0.72, z: (side * (BLOCK + half)) / 2, ry: RIGHT_ANGLE }));
    }
  }
  return parts;
}

/** What the hall shows on both sides of the front block. */
function besideEntrance(dims: GuildDims, look: GuildLook): BufferGeometry[] {
  const { tier, ground, upper, half } = dims;
  const x = HALL_X + HALL / 2;
  return [-1, 1].flatMap((side) => {
    // Middle of the strip of hall left free by the front block. It is 0.54 wide at tier 0 and 0.79
    // from tier 1 on, when a loggia replaces the ground floor window.
    const z = (side * (BLOCK + half)) / 2;
    return [
      ...placeParts(upperBay(half - BLOCK, upper, tier > 0), { x, y: ground, z }),
      ...(tier > 0
        ? loggiaParts(look, side, { x: [x, 0.08], z: [BLOCK, half], storey: ground })
        : placeParts(archedWindow(0.3, 0.62), { x, y: 0.56 * ground, z })),
    ];
  });
}

// The front block

function frontBlock({ ground, upper, eave, gable }: GuildDims, { roof, ridge, dark }: GuildLook): BufferGeometry[] {
  // Here wide runs along x and deep along z. Centred on -0.34, the block ends at 0.12, which is
  // FRONT, so signs and door placed there meet its face.
  const [wide, deep, x] = [0.92, 2 * BLOCK, -0.34];
  const parts = [
    boxAt(wide, ground, deep, GUILD_STONE, x, ground / 2, 0, { m: STONE }),
    boxAt(wide, upper, deep, GUILD_SANDSTONE, x, ground + upper / 2, 0, { m: STONE }),
    ledgeBand(wide, deep, ground + 0.02, GUILD_TRIM, { x, t: 0.12, out: 0.06 }),
    ledgeBand(wide, deep, eave, GUILD_TRIM, { x, t: 0.12, out: 0.07 }),
    // From the hall's ridge to inside the stepped gable.
    ...gableRoof(deep, 0.96, RISE, eave, roof, {
      x: -0.72,
      ridgeX: true,
      over: 0.2,
      kind: 'slate',
      ridge,
      barge: GUILD_TIMBER,
    }),
    ...placeParts(steppedGable(0.82, eave + 0.06, gable, 4, 0.3, dark), { x: GABLE_X }),
  ];
  // Rounding to whole courses and then dividing makes the corner stones end exactly at the eave:
  // 2.55 gives 7 courses of 0.364, and 2.73 gives 8 of 0.341.
  const stones = Math.round(eave / 0.36);
  const share = eave / stones;
  [-1, 1].forEach((side) => {
    // The plinth leaves the door free.
    parts.push(boxAt(0.99, 0.34, 0.26, GUILD_PLINTH, -0.305, 0.17, 0.7 * side, { m: STONE }));
    for (let j = 0; j < stones; j++) {
      // Long and short stones alternate. Subtracting half the length below holds the outer edge at
      // BLOCK + 0.03, so only the inner edge steps in and out.
      const long = j % 2 ? 0.2 : 0.28;
      const stone = jitterColor(GUILD_TRIM, 5 * j + side, 0.06);
      parts.push(
        boxAt(0.38, 0.9 * share, long, stone, -0.04, (j + 0.5) * share, side * (BLOCK + 0.03 - long / 2), { m: STONE }),
      );
    }
  });
  return parts;
}

function frontSigns({ tier, ground, eave }: GuildDims, { level, color, kind, dark }: GuildLook): BufferGeometry[] {
  const door = { w: 0.86, h: 1.32, arch: true, double: true, color: GUILD_DOOR, frame: GUILD_TRIM };
  const parts = [
    // The crest stands on a block, clear of the cornice.
    boxAt(0.1, 0.8, 0.7, GUILD_TRIM, 0.16, eave - 0.06, 0, { m: STONE }),
    ...placeParts(guildCrest(1.04, 1.22, color, kind, dark), { x: 0.2, y: eave - 0.06 }),
    ...placeParts(roundWindow(0.18, GUILD_TRIM), { x: FRONT, y: eave + 1.06 }),
    ...placeParts(doorParts(door), { x: FRONT }),
    ...placeParts(guildSign(color, kind), { x: 0.15, y: ground - 0.05, z: -0.66 }),
  ];
  if (level >= 2) {
    for (const z of [-0.66, 0.66]) parts.push(...placeParts(wallLamp(), { x: 0.14, y: 1, z }));
    // Inside the level check, so the plants appear at levels 2 and 3 only.
    if (tier === 0) {
      for (const z of [-0.92, 0.92]) parts.push(...pottedPlant(0.42, z, 0.9, 0xb0603a, 0x3e7a34));
    }
  }
  return parts;
}

// The yard

function trainingYard({ tier }: GuildDims, { level, color, kind, dark }: GuildLook): BufferGeometry[] {
  const walled = tier > 0;
  // Banner poles grow by 0.08 per level up to 10, with a jump at 9: level 8 gives 2.84, level 9
  // gives 3.42, and from level 10 the height stays at 3.5.
  const height = 2.2 + 0.08 * Math.min(10, level) + (level >= 9 ? 0.5 : 0);
  const parts = [
    boxAt(2.4, 0.05, 4.72, GUILD_YARD, 1.22, 0.025, 0, { m: SOIL }),
    ...pavedPad(2, 0.76, 0xcdbd9e, { x: 1.42, y: 0.03, tile: 0.38, m: STONE }),
    ...classYard(level, tier, kind, color, YARD_BACK, YARD_FRONT),
  ];
  for (const side of [-1, 1]) {
    const pole = yardBannerPole(height, color, dark);
    // With a fence the poles move further in, to x = 2.12. At the unfenced 2.3 they would stand in
    // the gate pillars, which begin at 2.27.
    parts.push(...placeParts(pole, { x: YARD_FRONT - (walled ? 0.3 : 0.12), z: 0.62 * side }));
    if (walled) parts.push(...yardWall(side, dark));
  }
  return parts;
}

/** Kerb, fence and gate pillar of one half. */
function yardWall(side: number, dark: boolean): BufferGeometry[] {
  // The fence is built from y = 0 and then lifted by 0.14, so its foot sinks 0.02 into the kerb,
  // whose top is at 0.16.
  const fence = [
    ...picketFence(YARD_FRONT, 1.455 * side, 1.66, 0.5, WOOD_COLOR, 'z'),
    ...picketFence(1.37, 2.36 * side, 1.9, 0.5, WOOD_COLOR, 'x'),
  ];
  // The pillars are 0.3 wide around z = 0.55, which leaves a gateway 0.8 wide between the two
  // halves.
  const at = { x: YARD_FRONT, z: 0.55 * side };
  // The front kerb runs from the pillar's middle at z = 0.55 to the corner at 2.36, and the side
  // kerb from YARD_BACK to YARD_FRONT. The pillar's cap ends at 1.03, where the brazier stands;
  // the ball sits 0.03 deep in it.
  return [
    boxAt(0.14, 0.16, 1.81, GUILD_TRIM, YARD_FRONT, 0.08, 1.455 * side, { m: STONE }),
    boxAt(2.1, 0.16, 0.14, GUILD_TRIM, 1.37, 0.08, 2.36 * side, { m: STONE }),
    ...placeParts(fence, { y: 0.14 }),
    boxAt(0.3, 0.95, 0.3, GUILD_TRIM, at.x, 0.475, at.z, { m: STONE }),
    boxAt(0.38, 0.08, 0.38, GUILD_STONE, at.x, 0.99, at.z, { m: STONE }),
    ...(dark
      ? placeParts(brazierParts(), { ...at, y: 1.03 })
      : [ballAt(0.13, GUILD_TRIM, at.x, 1.13, at.z, { m: STONE })]),
  ];
}
