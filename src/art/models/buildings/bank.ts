/*
 * Builds the bank for a level: a half-timbered house with an outdoor counter, then a stone hall,
 * then whatever bankPalace returns. The bodies of house and hall are modelled around their own
 * centre and pushed back to HOUSE_X or HALL_X, while porch, counter and yard pieces are given in
 * the coordinates of the plot; the front faces +x. Many heights are plain numbers that fit the
 * part beneath, so a change to a wall or slab has to be carried on to what rests on it.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  BANK_DOOR,
  BANK_FIELDSTONE,
  BANK_FOOT,
  BANK_GLASS,
  BANK_PLASTER,
  BANK_PLINTH,
  BANK_ROOF,
  BANK_ROOF_DARK,
  BANK_STEEL_DARK,
  BANK_STEP,
  BANK_TERRACE,
  BANK_TIMBER,
  BANK_TRIM,
  BANK_TRIM_DARK,
  BANK_WALL,
} from './bankcolors';
import { bankPalace, domeTop, roofDeck } from './bankpalace';
import {
  balustradeRun,
  bankArchedWindow,
  bankBalustrade,
  bankColumn,
  bankOculus,
  bankPilaster,
  bankSignPost,
  bankWindow,
  coinPediment,
} from './bankparts';
import { balanceScales, coinStack, moneySack, sentryBox, treasureChest } from './bankprops';
import { GOLD_COLOR, shadeColor, TIMBER_COLOR } from './kit/color';
import { ballAt, boxAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { mountOnFace } from './kit/place';
import { gableRoof, pyramidRoof } from './kit/roofs';
import {
  chimney,
  cornerQuoins,
  halfTimbering,
  ledgeBand,
  pavedPad,
  plinthStones,
  stepParts,
  stripedAwning,
  wallLamp,
} from './kit/walls';
import { lampPost, pottedPlant } from './props';

/** A money-changer's house at first, from level 3 a bank of stone, from level 5 a palace with a dome. */

const { FIELD, MARBLE, PLANK, PLASTER, STONE } = DETAIL_MAT;

export const bankGeometry = (level: number): BufferGeometry[] =>
  level < 3 ? countingHouse(level) : level < 5 ? bankHall(level) : bankPalace(level);

/**
 * The level limits are those of bankGeometry and have to change with them. The point lies a little
 * under the top of the roof: 2.85 below a ridge at 2.95, and at level 3 2.67 + 0.7 = 3.37 below a
 * peak at 3.51.
 */
export const bankRoofPoint = (level: number): Point3 =>
  level < 3 ? [-1.15, 2.85, 0] : level < 5 ? [-0.6, hallEave(level) + 0.7, 0] : domeTop(level);

// Levels 1 and 2

const HOUSE_X = -1.15;
/**
 * HOUSE_X + 0.95, the front of the ground floor, written out; it places the door, the awning and
 * its beam.
 */
const HOUSE_FRONT = -0.2;

/**
 * Level 2 adds the annex and raises the sign's 0.36 to 0.4. The small chest stands at y = 0.08, on
 * top of the counter's deck.
 */
function countingHouse(level: number): BufferGeometry[] {
  return [
    ...placeParts(houseBody(), { x: HOUSE_X }),
    ...placeParts(doorParts({ w: 0.6, h: 0.98, color: BANK_DOOR, frame: BANK_TRIM_DARK }), {
      x: HOUSE_FRONT,
      z: -0.72,
    }),
    ...chimney(-2.22, -0.45, 0, 2.855, 0x8a6a5a),
    ...moneyCounter(),
    ...placeParts(treasureChest(0.6), { x: 0.12, y: 0.08 }),
    ...placeParts(bankSignPost(2.55, 0.36 + 0.04 * (level - 1), 0.95), { x: 0.05, z: 1.75 }),
    ...pavedPad(0.6, 0.8, 0xa89c88, { x: 0.1, z: -0.75, tile: 0.4 }),
    ...placeParts(treasureChest(), { x: 0.55, z: -1.55 }),
    coinStack(3, 0.85, -1.3),
    ...(level >= 2 ? vaultAnnex() : []),
  ];
}

/** Stone below, timber and plaster above, its front at x = .95. */
function houseBody(): BufferGeometry[] {
  // The stone storey ends at 1.1 and the plaster one at 2, where the roof begins. The upper storey
  // juts out by 0.1 on all four sides, so pieces on its walls are mounted at 1.05 and 1.25,
  // against 0.95 and 1.15 for the stone.
  const parts = [
    boxAt(1.9, 1.1, 2.3, BANK_FIELDSTONE, 0, 0.55, 0, { m: FIELD }),
    ...plinthStones(1.9, 2.3, 0.28, BANK_FOOT),
    ...cornerQuoins(1.9, 2.3, 0.28, 0.82, BANK_TRIM_DARK),
    boxAt(2.1, 0.9, 2.5, BANK_PLASTER, 0, 1.55, 0, { m: PLASTER }),
    ledgeBand(2, 2.4, 1.14, BANK_TIMBER, { t: 0.14, out: 0.08, m: PLANK }),
    ...gableRoof(2.1, 2.5, 0.95, 2, BANK_ROOF, {
      kind: 'slate',
      fill: BANK_PLASTER,
      barge: BANK_TIMBER,
      over: 0.3,
      ridge: BANK_ROOF_DARK,
    }),
  ];
  for (const side of ['f', 'b'] as const) {
    parts.push(...mountOnFace(halfTimbering(2.5, 0.9, 0, BANK_TIMBER), side, 1.05, 0, 1.1));
  }
  // The barred window sits at 1.15 on the stone and the shuttered one at 1.25 on the plaster.
  // Pieces in the gable go out to 1.27 so that they stand in front of the wall.
  for (const side of ['l', 'r'] as const) {
    const barred = windowParts({ w: 0.34, h: 0.42, frame: 0x5a5a62, glass: BANK_GLASS, bars: true });
    const shuttered = windowParts({ w: 0.38, h: 0.46, shutter: BANK_ROOF_DARK });
    parts.push(
      ...mountOnFace(halfTimbering(2.1, 0.9, 0, BANK_TIMBER), side, 1.25, 0, 1.1),
      ...mountOnFace(barred, side, 1.15, 0, 0.7),
      ...mountOnFace(shuttered, side, 1.25, -0.35, 1.55),
      // In the gable.
      ...mountOnFace([boxAt(0.06, 0.83, 0.1, BANK_TIMBER, 0, 0, 0, { m: PLANK })], side, 1.27, 0, 2.415),
      ...mountOnFace([boxAt(0.07, 0.1, 1.9, BANK_TIMBER, 0, 0, 0, { m: PLANK })], side, 1.27, 0, 2.05),
      ...mountOnFace(bankOculus(0.15), side, 1.27, side === 'r' ? -0.42 : 0.42, 2.36),
    );
  }
  for (const z of [-0.6, 0.6]) {
    const window = windowParts({ w: 0.42, h: 0.48, shutter: BANK_ROOF_DARK, flowers: true });
    parts.push(...mountOnFace(window, 'f', 1.05, z, 1.55));
  }
  return parts;
}

/** A deck under an awning, with money on its counter. */
function moneyCounter(): BufferGeometry[] {
  // Both counters end at 0.71 + 0.03 = 0.74, the height at which the scales and coins are set. The
  // paper is 0.03 thick, so its centre lies at 0.755.
  const wood = shadeColor(TIMBER_COLOR, 0.85);
  const top = shadeColor(TIMBER_COLOR, 1.25);
  // Entries hold the number of coins, then x and z. These stand along the front counter, the next
  // ones along the short counter at its side.
  const front = [[7, 1.07, 0.1], [4, 0.95, 0.2], [10, 1.05, 0.3], [5, 0.89, 0.4], [8, 1.09, 0.5]] as const; // biome-ignore format: coins
  const side = [[6, 0.15, 1.26], [9, 0.3, 1.26], [4, 0.45, 1.26]] as const; // biome-ignore format: coins
  return [
    boxAt(1.5, 0.08, 1.6, 0x8a6a48, 0.55, 0.04, 0.45, { m: PLANK }),
    ...placeParts(stripedAwning(1.7, 1, [BANK_ROOF, BANK_TRIM], 0.4), { x: HOUSE_FRONT, y: 1.7, z: 0.45 }),
    boxAt(0.08, 0.08, 1.7, BANK_TIMBER, HOUSE_FRONT + 0.04, 1.7, 0.45, { m: PLANK }),
    ...[-0.32, 1.22].map((z) => boxAt(0.08, 1.3, 0.08, BANK_TIMBER, 0.76, 0.69, z, { m: PLANK })),
    boxAt(0.36, 0.68, 1.4, wood, 0.93, 0.34, 0.45, { m: PLANK }),
    ...[-0.45, 0, 0.45].map((dz) => boxAt(0.03, 0.6, 0.06, TIMBER_COLOR, 1.12, 0.36, 0.45 + dz)),
    boxAt(0.5, 0.06, 1.5, top, 0.93, 0.71, 0.45, { m: PLANK }),
    boxAt(0.75, 0.68, 0.34, wood, 0.38, 0.34, 1.15, { m: PLANK }),
    boxAt(0.8, 0.06, 0.46, top, 0.38, 0.71, 1.15, { m: PLANK }),
    ...placeParts(balanceScales(), { x: 1, y: 0.74, z: 0.9, s: 1.8 }),
    ...[...front, ...side].map(([count, x, z]) => coinStack(count, x, z, 0.74, 0.065)),
    ...placeParts([boxAt(0.24, 0.03, 0.32, 0xf0e6cc, 0, 0, 0), boxAt(0.245, 0.034, 0.03, 0x7a2a22, 0, 0, 0.02)], {
      x: 0.91,
      y: 0.755,
      z: -0.08,
      ry: 0.2,
    }),
  ];
}

function vaultAnnex(): BufferGeometry[] {
  // The limits given to roofDeck are this centre give or take half the terrace slab, -1.1 ± 0.6
  // and -1.82 ± 0.425, written out, so moving the annex means changing them too. The layers stack:
  // walls to 1.25, cap to 1.37, slab to 1.4, where the deck begins.
  const [x, z] = [-1.1, -1.82];
  return [
    boxAt(1.3, 1.25, 0.95, BANK_FIELDSTONE, x, 0.625, z, { m: FIELD }),
    ...cornerQuoins(1.3, 0.95, 0, 1.25, BANK_TRIM_DARK, { x, z }),
    boxAt(1.46, 0.12, 1.11, BANK_TRIM_DARK, x, 1.31, z, { m: STONE }),
    boxAt(1.2, 0.03, 0.85, BANK_TERRACE, x, 1.385, z, { m: STONE }),
    ...roofDeck(-1.7, -0.5, -2.245, -1.395, 1.4, 0.45),
    ...placeParts(doorParts({ w: 0.45, h: 0.8, color: BANK_STEEL_DARK, frame: BANK_TRIM_DARK, step: false }), {
      x: -0.45,
      z,
    }),
    ...placeParts(moneySack(0.55), { x: -0.9, y: 1.44, z: -1.92 }),
    ...placeParts(moneySack(0.45), { x: -1.35, y: 1.44, z: -1.67 }),
    ...lampPost(1.4, -0.95, 1.7),
    ...placeParts(moneySack(0.75), { x: 1.1, z: -1.9 }),
    ...placeParts(moneySack(0.62), { x: 1.4, z: -1.7 }),
    ...pottedPlant(0, -1.2, 0.85, 0xa85a3a, 0x4a8a3a),
  ];
}

// Levels 3 and 4

const HALL_X = -0.6;
/**
 * Top of the stone base. The hall's walls, the door, the pilasters and the porch columns start
 * from it.
 */
const PLINTH = 0.32;
/**
 * 2.35 at level 3 and 2.55 at level 4, which puts the eaves at 2.67 and 2.87.
 */
const hallWalls = (level: number): number => 2.35 + 0.2 * (level - 3);
const hallEave = (level: number): number => PLINTH + hallWalls(level);

/**
 * Of the building's main pieces only the body is shifted here: roof, frontispiece and porch place
 * themselves on the plot, and hallOpenings shifts part of its own list. Shifting those again would
 * pull them 0.6 away from the walls.
 */
function bankHall(level: number): BufferGeometry[] {
  const eave = hallEave(level);
  const grown = level >= 4;
  return [
    ...placeParts(hallBody(hallWalls(level)), { x: HALL_X }),
    ...hallRoof(eave, grown),
    ...frontispiece(level, eave),
    ...hallPorch(),
    ...hallOpenings(),
    ...chimney(-1.89, 0.75, 0, eave + 0.75, 0x9a8a78),
    ...SIDES.flatMap((side) => pottedPlant(1.97, 0.8 * side, 1, 0x9a8a78, 0x3e7a34)),
    ...placeParts(bankSignPost(2.6, 0.4, 0.9), { x: 2, z: -1.25, ry: -RIGHT_ANGLE }),
    ...placeParts(treasureChest(), { x: 1.85, z: 1.85 }),
    ...placeParts(moneySack(0.7), { x: 1.4, z: 2.05 }),
    ...(grown
      ? [
          ...SIDES.flatMap((side) => lampPost(2.25, 0.75 * side, 1.65)),
          ...placeParts(sentryBox(), { x: 1.05, z: -1.95 }),
          ...placeParts(moneySack(0.6), { x: 2.2, z: 1.55 }),
          ...placeParts(treasureChest(0.8), { x: 0.9, z: 2.05 }),
        ]
      : []),
  ];
}

function hallBody(walls: number): BufferGeometry[] {
  // The same sum as hallEave, so the top bands meet the roof. The quoins fill the space from 1.59,
  // the top of the middle band, to eave - 0.13, the underside of the upper one: 0.95 at level 3.
  // The lower bands stay put when the walls grow.
  const eave = PLINTH + walls;
  const band = (y: number, color: number, t: number, out: number) => ledgeBand(2.3, 2.7, y, color, { t, out });
  return [
    boxAt(2.66, PLINTH, 3.06, BANK_PLINTH, 0, PLINTH / 2, 0, { m: STONE }),
    boxAt(2.76, 0.12, 3.16, BANK_FOOT, 0, 0.06, 0, { m: STONE }),
    boxAt(2.3, walls, 2.7, BANK_WALL, 0, PLINTH + walls / 2, 0, { m: STONE }),
    ...[0.62, 0.92, 1.22].map((y) => band(y, BANK_TRIM_DARK, 0.035, 0.015)),
    band(1.54, BANK_TRIM, 0.1, 0.06),
    ...cornerQuoins(2.3, 2.7, 1.59, eave - 0.13 - 1.59, BANK_TRIM),
    band(eave - 0.08, BANK_TRIM_DARK, 0.1, 0.05),
    band(eave + 0.02, BANK_TRIM, 0.1, 0.12),
  ];
}

function hallRoof(eave: number, grown: boolean): BufferGeometry[] {
  // The front is left out of the run because the frontispiece's gable rises there. The two short
  // pieces fill in beside it: centred at 1.06 and 0.4 long, they begin at z = 0.86, where its
  // cornice ends.
  return [
    ...balustradeRun([-1.77, 0.57, -1.37, 1.37], eave + 0.07, ['b', 'l', 'r'], grown ? 'plain' : 'none'),
    ...SIDES.flatMap((side) => placeParts(bankBalustrade(0.4), { x: 0.57, y: eave + 0.07, z: 1.06 * side })),
    ...pyramidRoof(1.8, 2.2, 0.78, eave + 0.06, BANK_ROOF, {
      x: HALL_X,
      sides: 4,
      rows: 3,
      m: DETAIL_MAT.SLATE,
      over: 0.06,
    }),
    ballAt(0.08, GOLD_COLOR, HALL_X, eave + 0.9, 0),
  ];
}

function frontispiece(level: number, eave: number): BufferGeometry[] {
  // The slab reaches from x = 0.53, just inside the hall's front at 0.55, to 0.77, the face that
  // carries pilasters, door and lamps. It stops at eave + 0.12 and the cornice fills the rest up
  // to the gable's foot, 2.91 at level 3.
  const walls = hallWalls(level);
  const top = eave + 0.24;
  return [
    boxAt(0.24, walls + 0.12, 1.56, BANK_TRIM, 0.65, PLINTH + (walls + 0.12) / 2, 0, { m: STONE }),
    ...SIDES.flatMap((side) => placeParts(bankPilaster(walls + 0.1), { x: 0.77, y: PLINTH, z: 0.68 * side })),
    boxAt(0.36, 0.12, 1.72, BANK_TRIM, 0.65, top - 0.06, 0, { m: STONE }),
    ...gableRoof(1.66, 0.37, 0.62, top, BANK_ROOF, {
      x: 0.585,
      ridgeX: true,
      kind: 'slate',
      fill: BANK_TRIM_DARK,
      fillM: MARBLE,
      over: 0.06,
      ridge: BANK_ROOF_DARK,
    }),
    ...coinPediment(0.79, 1.66, top, 0.62, level >= 4),
  ];
}

function hallPorch(): BufferGeometry[] {
  // The floor runs from the frontispiece's face at 0.77 to 1.52, where the steps are set. The
  // columns rise from 0.32 to 1.62, the underside of the beam, and the slab on it ends at 1.89,
  // the foot of the balustrade. None of this depends on the level.
  return [
    boxAt(0.75, PLINTH, 1.5, BANK_PLINTH, 1.145, PLINTH / 2, 0, { m: STONE }),
    ...placeParts(stepParts(2, 1.3, 0.16, 0.2, BANK_STEP), { x: 1.52 }),
    ...SIDES.flatMap((side) => placeParts(bankColumn(1.3, 0.1), { x: 1.38, y: PLINTH, z: 0.6 * side })),
    boxAt(0.79, 0.2, 1.42, BANK_WALL, 1.165, 1.72, 0, { m: STONE }),
    boxAt(0.87, 0.07, 1.5, BANK_TRIM, 1.165, 1.855, 0, { m: STONE }),
    ...balustradeRun([0.81, 1.54, -0.72, 0.72], 1.89, ['f', 'l', 'r']),
  ];
}

function hallOpenings(): BufferGeometry[] {
  // No step of its own, since it opens onto the porch floor at the height of the plinth.
  const door = doorParts({
    w: 0.72,
    h: 1.12,
    color: BANK_DOOR,
    frame: BANK_TRIM,
    step: false,
    double: true,
    arch: true,
  });
  // These sit on the frontispiece and are already in plot coordinates, so they stay out of the
  // shift at the end.
  const parts = [
    ...placeParts(door, { x: 0.77, y: PLINTH }),
    ...placeParts(bankWindow(0.46, 0.78), { x: 0.77, y: 2.14 }),
    ...SIDES.flatMap((side) => placeParts(wallLamp(), { x: 0.77, y: 1.22, z: 0.5 * side })),
  ];
  // Mounted around the hall's centre, at half its depth (1.15) or half its width (1.35), and moved
  // to HALL_X in one go. A piece added here in plot coordinates would end up 0.6 too far back.
  const onHall: BufferGeometry[] = [];
  // The front windows at 1.05 are 0.34 and 0.38 wide, so they clear the frontispiece, which ends
  // at 0.78. The back gets upper windows only.
  for (const side of SIDES) {
    onHall.push(
      ...mountOnFace(bankArchedWindow(0.34, 0.56), 'f', 1.15, 1.05 * side, 0.94),
      ...mountOnFace(bankWindow(0.38, 0.58), 'f', 1.15, 1.05 * side, 2.14),
      ...mountOnFace(bankWindow(0.38, 0.58), 'b', 1.15, 0.7 * side, 2.14),
    );
    // Runs once for either value of the outer loop, which gives these faces two columns of
    // windows, 0.55 to both sides of the middle.
    for (const face of ['l', 'r'] as const) {
      onHall.push(
        ...mountOnFace(bankArchedWindow(0.34, 0.56), face, 1.35, 0.55 * side, 0.94),
        ...mountOnFace(bankWindow(0.38, 0.58), face, 1.35, 0.55 * side, 2.14),
      );
    }
  }
  return [...parts, ...placeParts(onHall, { x: HALL_X })];
}
