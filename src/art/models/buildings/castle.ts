/*
 * Builds the castle's geometry for a level and a look, and tells where its top and its banner
 * corners are. townhallGeometry turns the look into a palette and chooses by STONE_LEVEL between
 * the wooden fort and the stone castle; for stone, castleTier supplies the measures from which
 * keep, yard, walls and banners are laid out. The front faces +x, and y = 0 is the foot of the
 * mound or platform. castleTop and keepBannerSpots build nothing but repeat heights used in
 * building, here and in castlekeep, so a changed roof or wall height must be changed in them too.
 */
import { type BufferGeometry, DodecahedronGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, cylinderPrim, type Point3, placeParts } from '../kit';
import { roundShield, weaponRack } from './arms';
import { castleKeep, greatTower, hallAnnex } from './castlekeep';
import {
  type CastleColors,
  type CastleLook,
  castleBanner,
  castleFinial,
  castlePalette,
  DEFAULT_CASTLE_LOOK,
  gateOrnaments,
} from './castlelook';
import { castleTower, curtainWall, gatehouse, palisade, palisadeGate } from './castlewalls';
import { jitterColor, mixColor, shadeColor, TIMBER_COLOR } from './kit/color';
import { doorParts, windowParts } from './kit/openings';
import { leanToRoof, pyramidRoof } from './kit/roofs';
import { taperedBox } from './kit/solids';
import { ledgeBand, logWalls } from './kit/walls';
import { barrel, cargoStack, crate, logPile, pennantPole, torchPost, wellParts } from './props';

/** The castle in the middle of the city: a wooden fort at first, then a keep, then a walled castle. */

const { CLOTH, COBBLE, FIELD, LOG, PLANK, SLATE, SOIL } = DETAIL_MAT;

/** The first level of stone. */
const STONE_LEVEL = 3;
const WALLED_LEVEL = 5;

interface CastleTier {
  /** Curtain walls on a stone platform; before that a palisade on a mound. */
  readonly walled: boolean;
  /** Height of the ground it stands on. */
  readonly y0: number;
  /** The keep: its middle, footprint and wall height. */
  readonly dx: number;
  readonly dz: number;
  readonly KX: number;
  readonly KZ: number;
  readonly kh: number;
  /** The curtain walls: half the square's side, and height. */
  readonly E: number;
  readonly wh: number;
  /** The corner towers: height, radius, height of the roof. */
  readonly th: number;
  readonly tr: number;
  readonly roofT: number;
  /** Height of the gatehouse. */
  readonly gh: number;
}

/** For levels of stone. */
function castleTier(level: number): CastleTier {
  if (level < WALLED_LEVEL) {
    const kh = 4.3;
    // Levels 3 and 4 share these values. The wall and corner tower measures are 0 because
    // stoneCastle calls curtain only for a walled tier; gh is first used at level 4, together with
    // the gatehouse.
    return {
      walled: false,
      y0: 0.5,
      dx: -0.55,
      dz: -0.2,
      KX: 2.1,
      KZ: 2.5,
      kh,
      E: 0,
      wh: 0,
      th: 0,
      tr: 0,
      roofT: 0,
      gh: 2.3,
    };
  }
  // Steps above the first walled level. At level 7 j is 2, so the keep is 4.8 high, the walls 1.6
  // and the towers 2.44 with roofs of 1.1; at j = 0 the roof height is 0.
  const j = level - WALLED_LEVEL;
  return {
    walled: true,
    y0: 0.6,
    dx: -0.7,
    dz: -0.35,
    KX: 2.4,
    KZ: 2.8,
    kh: 4.4 + 0.2 * j,
    E: 2.72,
    wh: 1.5 + 0.05 * j,
    th: 2.2 + 0.12 * j,
    tr: 0.42,
    roofT: j ? 1 + 0.05 * j : 0,
    gh: 2.4 + 0.05 * j,
  };
}

/**
 * Measured from the mound's top: 2.6 at level 1 and 3.1 at level 2. woodenFort, castleTop and
 * keepBannerSpots share it and so agree.
 */
const fortHeight = (level: number) => 2.1 + 0.5 * level;

/**
 * Measured from the keep's foot. The tower outgrows the keep's wall by 0.75 up to level 6, by 1.85
 * at level 7 and by 0.25 more for each level after that.
 */
const greatTowerHeight = (level: number, kh: number) => kh + 0.75 + (level >= 7 ? 1.1 + 0.25 * (level - 7) : 0);

/** Ready for whatever stands above the castle: its highest roof, without the flag. */
export function castleTop(level: number): number {
  // 0.5 is the mound, and 3.1 is the 1.4 up to the roof's foot plus its rise of 1.7. Level 1 gives
  // 6.2, and anything lower counts as 1.
  if (level < STONE_LEVEL) return 0.5 + fortHeight(Math.max(1, level)) + 3.1;
  const { y0, kh } = castleTier(level);
  // At level 3 there is no great tower yet, so the top is the keep's ridge: keepRoof starts 0.2
  // above the wall and rises 1.75 plus 0.07 for each level, 6.96 in all.
  if (level < 4) return y0 + kh + 0.2 + 1.75 + 0.07 * level;
  // From level 4 the great tower is highest, and the terms after its height are the roof foot and
  // rise from greatTower. Level 4 gives 0.5 + 5.05 + 0.24 + 1.7 = 7.49.
  return y0 + greatTowerHeight(level, kh) + 0.24 + 1.7 + 0.22 * (level - 4);
}

/** Where the banners of keeps won in the realm hang: the front corners of the keep's roof edge. */
export function keepBannerSpots(level: number): Point3[] {
  if (level < STONE_LEVEL) {
    const y = 0.5 + fortHeight(Math.max(1, level)) + 1.4;
    return [[0.9, y, -1.4], [0.9, y, 1.4]]; // biome-ignore format: two corners
  }
  const { y0, dx, dz, KX, KZ, kh } = castleTier(level);
  // From level 7 the timber storey widens the keep by 0.3 on each side and lifts the roof, so the
  // corners move with it. At level 7 they lie at x = 0.8, y = 6.37 and z = -2.05 or 1.35.
  const out = level >= 7 ? 0.3 : 0.1;
  const y = y0 + kh + (level >= 7 ? 0.97 : 0.5);
  return [-1, 1].map((side): Point3 => [dx + KX / 2 + out, y, dz + side * (KZ / 2 + out)]);
}

export function townhallGeometry(level: number, look: CastleLook = DEFAULT_CASTLE_LOOK): BufferGeometry[] {
  const c = castlePalette(look);
  return [...(level < STONE_LEVEL ? woodenFort(c, level) : stoneCastle(c, level)), ...gateOrnaments(1.7, 4.3, look)];
}

function mound(height: number, foot: number): BufferGeometry[] {
  return [
    coloredMesh(cylinderPrim(3.3, foot, height, 14), 0x6f6a44, { y: height / 2, m: SOIL }),
    coloredMesh(cylinderPrim(2.85, 2.85, 0.03, 14), 0x8a7a58, { y: height + 0.015, m: SOIL }),
  ];
}

/** A striped tent for the guards who are off duty. */
function yardPiece(c: CastleColors, x: number, z: number, y: number): BufferGeometry[] {
  const canvas = 0xe6dcc4;
  const stripe = (turn: number, color: number) => {
    // Both strips lean inward at the top, and the roof one narrows to 0.02 at the peak. Turned by
    // 45 degrees and then by quarter turns, they cover the diagonal sides of the eight-sided tent
    // and leave the +x side for the entrance.
    const side = taperedBox(0.02, 0.42, 0.02, 0.36, 0.52, color, { x: 0.5, y: 0.26, rz: 0.06, m: CLOTH });
    const roof = taperedBox(0.02, 0.5, 0.02, 0.02, 0.76, color, { x: 0.275, y: 0.76, rz: 0.83, m: CLOTH });
    return placeParts([side, roof], { ry: turn });
  };
  return placeParts(
    [
      coloredMesh(cylinderPrim(0.44, 0.52, 0.55, 8), shadeColor(canvas, 0.9), { y: 0.275, ry: Math.PI / 8, m: CLOTH }),
      coloredMesh(cylinderPrim(0.02, 0.58, 0.55, 8), canvas, { y: 0.8, ry: Math.PI / 8, m: CLOTH }),
      ...Array.from({ length: 4 }, (_, k) => stripe((k + 0.5) * (Math.PI / 2), c.banner)).flat(),
      coloredMesh(boxPrim(0.06, 0.42, 0.22), c.dark, { x: 0.465, y: 0.21 }),
      ...pennantPole(0, 1, 0, c.banner, 0.5, 0.28),
    ],
    { x, y, z },
  );
}

// Levels 1 and 2

function woodenFort(c: CastleColors, level: number): BufferGeometry[] {
  const x = -0.6;
  const height = fortHeight(level);
  const top = 0.5 + height;
  // From level 2 a stone base surrounds the foot of the walls, with its front at -0.6 + 1.35 =
  // 0.75. The door moves out to 0.78 so that the base doesn't bury it.
  const front = level < 2 ? 0.66 : 0.78;
  const window = () =>
    windowParts({ w: 0.42, h: 0.5, frame: 0x5a3a20, shutter: c.roofD, sill: 0x6a4a2a, cross: false });
  const parts = [
    ...mound(0.5, 3.6),
    ...palisade(3.05, 0.5, 0.36),
    ...palisadeGate(c, 3.05, 0.5),
    ...placeParts(logWalls(2.4, 2.4, height, 0x8a6240, x), { y: 0.5 }),
    coloredMesh(boxPrim(3, 0.18, 3), 0x6a4a2a, { x, y: top, m: PLANK }),
    coloredMesh(boxPrim(3, 0.7, 3), 0x8a5a33, { x, y: top + 0.43, m: PLANK }),
    ...pyramidRoof(2.8, 2.8, 1.7, top + 1.4, c.roofD, { x, rows: 4, over: 0.2, m: SLATE }),
    ...castleFinial(c, x, top + 3.1, 0),
    ...pennantPole(x, top + 3, 0, c.banner, 0.7, 0.5),
    ...placeParts(doorParts({ w: 0.8, h: 1.4, color: TIMBER_COLOR, frame: 0x5a3a20, frameM: PLANK, step: false }), {
      x: front,
      y: 0.5,
    }),
    ...placeParts(window(), { x: 0.66, y: 0.5 + 0.7 * height }),
    ...placeParts(window(), { x, y: 0.5 + 0.7 * height, z: 1.26, ry: -Math.PI / 2 }),
    ...placeParts(window(), { x, y: 0.5 + 0.7 * height, z: -1.26, ry: Math.PI / 2 }),
  ];
  for (const sx of [-1, 1]) {
    for (const sz of [-1, 1]) {
      // The brace leans outward as it rises, from the log wall at 1.2 toward the storey that
      // overhangs it to 1.5; the post stands on the corner of that storey's floor.
      parts.push(
        coloredMesh(boxPrim(0.12, 0.6, 0.12), 0x5a3a20, {
          x: x + 1.25 * sx,
          y: top - 0.3,
          z: 1.25 * sz,
          rz: -0.6 * sx,
          m: PLANK,
        }),
        coloredMesh(boxPrim(0.18, 1.45, 0.18), 0x6a4a2a, { x: x + 1.4 * sx, y: top + 0.725, z: 1.4 * sz, m: LOG }),
      );
    }
  }
  for (const z of [-0.65, 0.65])
    parts.push(...placeParts(roundShield(0.22, c.banner, c.gold), { x: 0.91, y: top + 0.43, z }));
  // Made as if the ground were at 0 and lifted by 0.5 on return. Pieces that take their own ground
  // height, such as the tent, go into parts instead, or they would be lifted twice.
  const yard = [
    ...cargoStack(1.75, -1.5, 0.4),
    ...barrel(2.2, -0.85),
    ...crate(1.25, -2.05, 0.42, { ry: 0.3 }),
    ...placeParts(weaponRack(0.9, 'spear'), { x: 0.7, z: -2.45, ry: Math.PI / 2 + 0.4 }),
    ...torchPost(1.9, 0.75, 0.75),
  ];
  if (level >= 2) {
    parts.push(coloredMesh(boxPrim(2.7, 1, 2.7), 0x8f897e, { x, y: 1, m: FIELD }), ...yardPiece(c, -0.65, 1.95, 0.5));
    yard.push(...wellParts(1.5, 1.55, 0.85, c.roofD), ...logPile(0.6, 2.35, 0.8));
  }
  return [...parts, ...placeParts(yard, { y: 0.5 })];
}

// Level 3 and above

function stoneCastle(c: CastleColors, level: number): BufferGeometry[] {
  const tier = castleTier(level);
  const { y0, dx, dz, KX, KZ, kh } = tier;
  const parts = [
    ...(tier.walled ? platform(c, y0) : mound(y0, 3.62)),
    ...castleKeep(c, level, dx, dz, KX, KZ, y0, kh),
    ...(tier.walled ? walledYard(c, level, y0) : openYard(c, level, y0)),
  ];
  if (level >= 4) {
    // The tower stands on the keep's corner toward +x and +z, the one that bartizans leaves free.
    // It gets a gallery only from level 7, close to where the keep's raised roof begins.
    parts.push(
      ...greatTower(
        c,
        level,
        dx + KX / 2,
        dz + KZ / 2,
        y0,
        greatTowerHeight(level, kh),
        level >= 7 ? kh + 0.97 : undefined,
      ),
      ...gatehouse(c, level, 2.7, y0, tier.gh),
    );
  }
  if (tier.walled) parts.push(...curtain(c, level, tier));
  if (level >= 8) parts.push(...keepBanners(c, level, tier));
  if (level >= 9)
    parts.push(ledgeBand(KX + 0.6, KZ + 0.6, y0 + kh + 0.91, c.gold, { x: dx, z: dz, t: 0.05, out: 0.03, m: 0 }));
  return parts;
}

function platform(c: CastleColors, y0: number): BufferGeometry[] {
  // Each boulder is squashed to 0.7 and centred only 0.12 up, so even the smallest, with r = 0.34,
  // reaches below 0 and looks sunk in the ground.
  const boulders = [[0.42, 3.4, -3], [0.5, -3.3, 2.2], [0.4, -2, -3.4], [0.34, 0.9, 3.45]] as const; // biome-ignore format: size, x, z
  return [
    taperedBox(7, 7, 6.5, 6.5, y0, c.base, { y: y0 / 2, m: FIELD }),
    coloredMesh(boxPrim(5.2, 0.03, 5.2), c.cobble, { y: y0 + 0.015, m: COBBLE }),
    ...boulders.map(([r, x, z], k) =>
      coloredMesh(new DodecahedronGeometry(r), jitterColor(0x8f897e, k, 0.08), {
        x,
        y: 0.12,
        z,
        ry: k,
        sy: 0.7,
        m: FIELD,
      }),
    ),
  ];
}

function openYard(c: CastleColors, level: number, y0: number): BufferGeometry[] {
  // Serves levels 3 and 4. At level 4 the timber gate is left out, because stoneCastle adds the
  // gatehouse there.
  return [
    ...palisade(3.05, y0, level >= 4 ? 0.52 : 0.36),
    ...(level < 4 ? palisadeGate(c, 3.05, y0) : []),
    ...yardPiece(c, -0.65, 1.95, y0),
    ...placeParts(
      [
        ...wellParts(1.45, 1.55, 0.85, c.roofD),
        ...cargoStack(1.7, -1.6, 0.4),
        ...crate(1.2, -2.15, 0.42, { ry: 0.3 }),
        ...barrel(1.8, -1),
      ],
      { y: y0 },
    ),
  ];
}

function walledYard(c: CastleColors, level: number, y0: number): BufferGeometry[] {
  const yard = [
    ...wellParts(1.45, 1.5, 0.85, c.roofD),
    coloredMesh(boxPrim(1.7, 0.03, 0.8), mixColor(c.cobble, 0xffffff, 0.12), { x: 1.35, y: 0.04, m: COBBLE }),
  ];
  if (level >= 6) {
    yard.push(
      ...leanToRoof(0.72, 1.35, 0.38, 1.35, 0x6a4a2e, { x: 1.4, z: -2.48, ry: -Math.PI / 2, kind: 'shingle' }),
      ...[0.8, 2].map((x) => coloredMesh(boxPrim(0.1, 1, 0.1), 0x5a3a20, { x, y: 0.5, z: -1.8, m: PLANK })),
      ...cargoStack(1.15, -2.18, 0),
      ...cargoStack(1.7, -2.2, 0.1),
      ...logPile(0.85, -1.75, 0.7, 2),
    );
  } else yard.push(...cargoStack(1.4, -2.05, 0.4), ...crate(0.95, -2.2, 0.42, { ry: 0.3 }));
  // hallAnnex lifts itself by y0, while the yard pieces are made at 0 and lifted here.
  return [...hallAnnex(c, level, -1.2, 1.9, y0), ...placeParts(yard, { y: y0 })];
}

function curtain(c: CastleColors, level: number, { y0, E, wh, th, tr, roofT }: CastleTier): BufferGeometry[] {
  // Each front piece runs from 1.52 to 2.72 in z, so 3.04 stays open between the two.
  const parts = [
    ...curtainWall(c, [0, y0, E], 2 * E, wh, '+z'),
    ...curtainWall(c, [0, y0, -E], 2 * E, wh, '-z'),
    // The front leaves room for the gatehouse.
    ...curtainWall(c, [E, y0, 2.12], 1.2, wh, '+x'),
    ...curtainWall(c, [E, y0, -2.12], 1.2, wh, '+x'),
    ...curtainWall(c, [-E, y0, 0], 2 * E, wh, '-x'),
  ];
  for (const x of level >= 6 ? [E, -E] : [E]) {
    for (const z of [-E, E]) {
      // The angle turns +x outward along the diagonal: a positive turn about y swings +x toward
      // -z, so the corner at x = 2.72 and z = -2.72 gets pi / 4. Only the front towers carry
      // flags.
      const options = { roofH: roofT, face: Math.atan2(-z, x), flag: level >= 6 && x > 0, gold: level >= 9 };
      parts.push(...castleTower(c, [x, y0, z], tr, th, options));
    }
  }
  if (level >= 8) {
    for (const side of [-1, 1]) {
      parts.push(
        ...castleBanner(c, E + tr + 0.02, y0 + 0.58 * th, side * E, 1, 0.45),
        ...castleBanner(c, 0.6, y0 + 0.6 * wh, side * (E + 0.23), 0.85, 0.45, (-side * Math.PI) / 2),
      );
    }
  }
  return parts;
}

function keepBanners(c: CastleColors, level: number, { y0, dx, dz, KX, KZ, kh }: CastleTier): BufferGeometry[] {
  const great = level >= 10;
  const [length, width] = great ? [1.6, 0.6] : [1.25, 0.48];
  const banner = (x: number, z: number, ry: number, lower = 0) =>
    castleBanner(c, x, y0 + 0.6 * kh - lower, z, length, width, ry);
  // The front banner is centred on the width left after 0.55 is set aside at the great tower's
  // corner: with KZ = 2.8 it hangs 0.275 from the keep's middle, toward -z. The back one hangs 0.6
  // lower, on a wall with a window in its middle.
  return [
    ...banner(dx + KX / 2 + 0.01, dz - KZ / 2 + 0.5 * (KZ - 0.55), 0),
    ...banner(dx - 0.45, dz + KZ / 2 + 0.01, -Math.PI / 2),
    ...banner(dx - 0.45, dz - KZ / 2 - 0.01, Math.PI / 2),
    ...(great ? banner(dx - KX / 2 - 0.01, dz, Math.PI, 0.6) : []),
  ];
}
