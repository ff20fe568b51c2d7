/*
 * Turns a lord's chosen cosmetics into colours and into the geometry of cloths, roof tips, the
 * banner pole and the gate ornaments. A record first becomes a look, and the look becomes a
 * palette that still carries it, so wall banners can read both paint and pattern from one
 * argument. The pole and the ornaments skip the palette and take their colours straight from the
 * look's skin. Parts are modelled around their own origin with the front toward +x and are turned
 * or moved afterwards. No state is kept between calls.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { bannerColorOf, keepSkinOf, selectedCosmetic } from '../../../core/formulas/cosmrules';
import { DEFAULT_KEEP_COLORS, type KeepColors } from '../../../core/tables/cosmetics';
import type { CosmeticsRecord } from '../../../core/types/city';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, joinParts, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { mixColor, shadeColor } from './kit/color';
import { roofFinial } from './kit/roofs';
import { prismPart } from './kit/solids';

/** The player's taste in castles: stone, roofs, banners and what stands beside the gate. */

export interface CastleLook {
  readonly skin: KeepColors;
  /**
   * Packed as 0xRRGGBB; `brightness` takes the channels apart by shifting.
   */
  readonly banner: number;
  /** Banner pattern and gate ornament, as the wardrobe names them. */
  readonly pat: string;
  /**
   * Key into `ORNAMENTS`; a name without an entry there leaves the gate bare.
   */
  readonly orn: string;
}

/**
 * 'plain' matches no case in `bannerPattern` and 'none' has no entry in `ORNAMENTS`, so this look
 * gives a bare cloth and an empty gate.
 */
export const DEFAULT_CASTLE_LOOK: CastleLook = {
  skin: DEFAULT_KEEP_COLORS,
  banner: 0xb8382c,
  pat: 'plain',
  orn: 'none',
};

/** What a lord has chosen. */
export const castleLook = (cosm: CosmeticsRecord): CastleLook => ({
  skin: keepSkinOf(cosm),
  banner: bannerColorOf(cosm),
  pat: selectedCosmetic(cosm, 'pattern').pat ?? 'plain',
  orn: selectedCosmetic(cosm, 'keepOrn').orn ?? 'none',
});

const { CLOTH, PLANK, STONE } = DETAIL_MAT;

/** A look, worked out to what each part of the castle is painted in. */
export function castlePalette(look: CastleLook) {
  // The word trim changes meaning here: the palette's `trim` is the stone shade `stoneD`, while
  // the skin's `trim` goes on as `gold`. Code that takes a skin and code that takes a palette must
  // not swap the two.
  const { stone, stoneD, roof, roofD, trim, gem } = look.skin;
  return {
    look,
    wall: stone,
    tower: mixColor(stone, stoneD, 0.3),
    trim: stoneD,
    base: shadeColor(stoneD, 0.72),
    quoin: shadeColor(stoneD, 0.86),
    roof,
    roofD,
    gold: trim,
    gem,
    banner: look.banner,
    timber: 0x5e4128,
    plaster: 0xeadfc6,
    cobble: shadeColor(stoneD, 0.8),
    shadow: shadeColor(stoneD, 0.42),
    /** Gate openings and arrow loops. */
    dark: 0x26242a,
  } as const;
}

/**
 * Derived from the return value, so a colour added to the palette reaches its users without a
 * second declaration.
 */
export type CastleColors = ReturnType<typeof castlePalette>;

// Banners

function brightness(color: number): number {
  // The weights add up to 1, so the result runs from 0 for black to 1 for white. The default
  // banner 0xb8382c has channels 184, 56 and 44, which gives 93.08 / 255, about 0.37.
  return (0.3 * ((color >> 16) & 255) + 0.59 * ((color >> 8) & 255) + 0.11 * (color & 255)) / 255;
}

/** The pattern on a cloth that faces +x at `x`, centred at (y, z), `h` high and `w` wide. */
export function bannerPattern(
  x: number,
  y: number,
  z: number,
  h: number,
  w: number,
  look: CastleLook,
): BufferGeometry[] {
  // The pattern has to contrast with the cloth: dark on a bright banner, pale on the rest. The
  // default banner, at about 0.37, gets the pale one.
  const color = brightness(look.banner) > 0.5 ? 0x2a2228 : 0xf2e8cc;
  // Sizes and offsets are fractions of the cloth, `high` and `up` of its height, `wide` and
  // `aside` of its width, so one pattern fits cloths of different sizes.
  const piece = (high: number, wide: number, up = 0, aside = 0, turn = 0) =>
    coloredMesh(boxPrim(0.02, high * h, wide * w), color, {
      x: x + 0.025,
      y: y + up * h,
      z: z + aside * w,
      rx: turn,
      m: CLOTH,
    });
  // Both sides scale with `w`, which keeps it square on a long cloth. The unturned one is 0.002
  // thicker: in the star two squares share a centre, and equal thickness would put their front
  // faces in one plane and make them flicker.
  const square = (side: number, up: number, turn: number) =>
    coloredMesh(boxPrim(turn ? 0.02 : 0.022, side * w, side * w), color, {
      x: x + 0.025,
      y: y + up * h,
      z,
      rx: turn,
      m: CLOTH,
    });
  switch (look.pat) {
    case 'stripe':
      return [piece(0.92, 0.24)];
    case 'cross':
      return [piece(0.92, 0.2), piece(0.16, 0.9, 0.14)];
    case 'chevron':
      // Each bar reaches 0.31 * cos(0.55), about 0.26 of the width, to either side of its centre
      // at 0.2, so the two overlap in the middle and close the angle.
      return [piece(0.12, 0.62, 0.12, 0.2, -0.55), piece(0.12, 0.62, 0.12, -0.2, 0.55)];
    case 'diamond':
      return [square(0.62, 0.08, Math.PI / 4)];
    case 'sun': {
      // A cylinder stands along y; the turn about z lays its axis along x so that the flat face
      // looks outward. The radius comes from `w` alone to keep the disc round.
      const disc = cylinderPrim(0.3 * w, 0.3 * w, 0.02, 12);
      return [coloredMesh(disc, color, { x: x + 0.025, y: y + 0.1 * h, z, rz: RIGHT_ANGLE, m: CLOTH })];
    }
    case 'star':
      return [square(0.6, 0.1, 0), square(0.6, 0.1, Math.PI / 4)];
    default:
      // Covers 'plain' and unknown names. `gateEmblem` relies on the empty list to know that it
      // should draw its own cross.
      return [];
  }
}

/** A cloth in the city's colours on a wall, facing +x before the turn; (x, y, z) is its middle. */
export function castleBanner(
  c: CastleColors,
  x: number,
  y: number,
  z: number,
  length: number,
  width: number,
  ry = 0,
): BufferGeometry[] {
  // Everything is laid out around the middle of the cloth and turned at the end, so the small x
  // offsets stay layers in front of the wall whatever `ry` is. The rod is 0.12 longer than the
  // cloth, which puts its ends at w + 0.06, where the knobs sit.
  const [h, w] = [length / 2, width / 2];
  // How far the tail is cut in. A cloth 0.95 long and 0.42 wide has its lower corners at -0.475
  // and the tip of the cut at about -0.383; the pattern gets 0.78 of the length, raised by 0.03,
  // to stay above it.
  const notch = 0.22 * width;
  const cloth = [[-w, h], [-w, -h], [0, notch - h], [w, -h], [w, h]] as const; // biome-ignore format: a swallow tail
  return placeParts(
    [
      prismPart(cloth, 0.025, c.banner, { x: 0.03, ry: RIGHT_ANGLE, m: CLOTH }),
      coloredMesh(boxPrim(0.03, 0.05, width), c.gold, { x: 0.033, y: h - 0.07 }),
      coloredMesh(cylinderPrim(0.022, 0.022, width + 0.12, 6).rotateX(RIGHT_ANGLE), c.timber, {
        x: 0.035,
        y: h + 0.01,
      }),
      ...[-1, 1].map((side) =>
        coloredMesh(spherePrim(0.035, 6, 5), c.gold, { x: 0.035, y: h + 0.01, z: side * (w + 0.06) }),
      ),
      ...bannerPattern(0.03, 0.03, 0, 0.78 * length, width, c.look),
    ],
    { x, y, z, ry },
  );
}

/**
 * Callers pass the tip of the roof as `y`; starting 0.04 lower sinks the foot of the finial into
 * it.
 */
export function castleFinial(c: CastleColors, x: number, y: number, z: number, gold = false): BufferGeometry[] {
  return roofFinial(x, y - 0.04, z, gold ? c.gold : 0x4a4a52, gold ? 1.1 : 0.9);
}

/** Height of the middle of the cloth on `bannerPole`. */
export const clothY = 2.2;
/**
 * With `clothY` at 2.2 the cloth spans 1.35 to 3.05, just below the yard at 3.1. Pole, yard,
 * ribbons and crown use fixed heights, so a change here or to `clothY` means moving them too.
 */
const CLOTH_HEIGHT = 1.7;
const CLOTH_WIDTH = 0.95;

/** What each level of the Age Banner adds: a golden hem, ribbons from the yard, and a crown on top. */
function ageTrim({ trim, gem }: KeepColors, tier: number): BufferGeometry[] {
  // Thicker and wider than the cloth by 0.02, so each band stands 0.01 proud on both faces and at
  // the edges.
  const hem = [-0.74, 0.74].map((up) =>
    coloredMesh(boxPrim(0.07, 0.09, CLOTH_WIDTH + 0.02), trim, { y: clothY + up, m: CLOTH }),
  );
  // The ribbons run from 1.58 to 3.08, their tops inside the yard. At 0.6 from the pole they clear
  // the cloth, whose edge is at 0.475. The cones are flipped to end them in points.
  const ribbons = [-1, 1].flatMap((side) => [
    coloredMesh(boxPrim(0.03, 1.5, 0.11), trim, { y: 2.33, z: 0.6 * side, m: CLOTH }),
    coloredMesh(conePrim(0.08, 0.22, 4), trim, { y: 1.5, z: 0.6 * side, rx: Math.PI, sx: 0.3, m: CLOTH }),
  ]);
  // Five points, 72 degrees apart, on a circle of 0.17, inside the band's upper radius of 0.2.
  const points = [0, 1, 2, 3, 4].map((i) => (2 * Math.PI * i) / 5);
  const crown = [
    coloredMesh(cylinderPrim(0.2, 0.16, 0.12, 10), trim, { y: 3.58 }),
    ...points.map((turn) =>
      coloredMesh(conePrim(0.05, 0.2, 4), trim, { x: 0.17 * Math.cos(turn), y: 3.73, z: 0.17 * Math.sin(turn) }),
    ),
    coloredMesh(spherePrim(0.09, 8, 6), gem, { y: 3.7 }),
  ];
  // Levels add up: 0 keeps nothing, 1 the hem, 2 the ribbons as well, 3 or more everything. A
  // negative tier would count from the end of the list, so it must not be passed.
  return [hem, ribbons, crown].slice(0, tier).flat();
}

/** The pole beside the castle that carries the city's crest; `age` is the level of its Age Banner. */
export function bannerPole({ skin, banner }: CastleLook, age = 0): BufferGeometry {
  const knob = (radius: number, y: number, z: number) => coloredMesh(spherePrim(radius, 8, 6), skin.trim, { y, z });
  // The shaft is two pieces, 0.15 to 1.35 and 3.05 to 3.45, that leave open exactly the span of
  // the cloth. Unlike the other builders, this one returns a single joined geometry.
  return joinParts([
    coloredMesh(cylinderPrim(0.2, 0.26, 0.3, 8), skin.stoneD, { y: 0.15, m: STONE }),
    // The cloth hangs on both sides of the pole and hides it.
    coloredMesh(cylinderPrim(0.055, 0.06, 1.2, 6), 0x5a3c22, { y: 0.75, m: PLANK }),
    coloredMesh(cylinderPrim(0.05, 0.05, 0.4, 6), 0x5a3c22, { y: 3.25, m: PLANK }),
    coloredMesh(boxPrim(0.07, 0.07, 1.15), skin.trim, { y: 3.1 }),
    knob(0.06, 3.1, -0.6),
    knob(0.06, 3.1, 0.6),
    knob(0.1, 3.45, 0),
    coloredMesh(boxPrim(0.05, CLOTH_HEIGHT, CLOTH_WIDTH), banner, { y: clothY, m: CLOTH }),
    coloredMesh(conePrim(CLOTH_WIDTH / 2, 0.45, 4), banner, {
      y: clothY - CLOTH_HEIGHT / 2 - 0.225,
      rx: Math.PI,
      sx: 0.1,
      m: CLOTH,
    }),
    ...ageTrim(skin, age),
  ]);
}

// Beside the gate

/** Builds the ornament at `x` on the ground, `side` to the left and right of the way. */
export function gateOrnaments(side: number, x: number, look: CastleLook): BufferGeometry[] {
  const build = ORNAMENTS[look.orn];
  // The builder runs once for each side. The second ornament is moved, not mirrored, so both look
  // toward +x.
  return build ? [side, -side].flatMap((z) => placeParts(build(look.skin), { x, z })) : [];
}

/**
 * Callers stretch it upright: radius 0.34 with `sy` 2 reaches 0.68 up and down, so the large
 * crystal at y 1 spans 0.32 to 1.68.
 */
const crystal = (radius: number) => new OctahedronGeometry(radius);
/**
 * Cones are made with the tip up; this turn brings the tip to +x.
 */
const pointing = (radius: number, length: number, sides: number) =>
  conePrim(radius, length, sides).rotateZ(-RIGHT_ANGLE);

/** Spread to +x from the shoulder. */
const DRAGON_WING = [[0, -0.1], [0.16, 0], [0.3, -0.14], [0.42, 0.02], [0.6, -0.06], [0.56, 0.38], [0.3, 0.52], [0, 0.16]] as const; // biome-ignore format: one outline

const ORNAMENTS: Readonly<Record<string, (skin: KeepColors) => BufferGeometry[]>> = {
  // Ignores the skin, so it looks the same on every castle. The flame's base at 1.65 rests on the
  // rim of the bowl.
  torch: () => [
    coloredMesh(cylinderPrim(0.07, 0.1, 1.5, 6), 0x5a3c22, { y: 0.75, m: PLANK }),
    coloredMesh(cylinderPrim(0.2, 0.12, 0.2, 8), 0x2a2a2e, { y: 1.55 }),
    coloredMesh(conePrim(0.17, 0.5, 7), 0xff7a20, { y: 1.9 }),
    coloredMesh(conePrim(0.09, 0.34, 7), 0xffd860, { y: 1.88 }),
  ],
  crystal: ({ stoneD }) => [
    coloredMesh(boxPrim(0.55, 0.3, 0.55), stoneD, { y: 0.15, m: STONE }),
    coloredMesh(crystal(0.34), 0x8ae8ff, { y: 1, sy: 2 }),
    coloredMesh(crystal(0.18), 0xc8f4ff, { x: 0.22, y: 0.55, z: 0.1, sy: 1.6 }),
  ],
  // The plinth ends at 0.5 and the forelegs start there. The head reaches further forward than the
  // flattened mane, 0.38 against about 0.31, so the face comes out of it. Paired parts are
  // mirrored by the sign of z.
  lion: ({ stoneD, trim }) => [
    coloredMesh(boxPrim(0.8, 0.5, 0.8), stoneD, { y: 0.25, m: STONE }),
    // Seated: haunches, chest, mane and head.
    coloredMesh(spherePrim(0.26, 9, 7), trim, { x: -0.16, y: 0.7, sy: 0.9, sz: 0.95 }),
    coloredMesh(cylinderPrim(0.15, 0.2, 0.5, 8), trim, { x: 0.02, y: 0.82, rz: -0.25 }),
    coloredMesh(spherePrim(0.26, 9, 7), shadeColor(trim, 0.72), { x: 0.1, y: 1.12, sx: 0.8 }),
    coloredMesh(spherePrim(0.18, 9, 7), trim, { x: 0.2, y: 1.12 }),
    coloredMesh(boxPrim(0.14, 0.11, 0.13), trim, { x: 0.38, y: 1.07 }),
    coloredMesh(boxPrim(0.04, 0.05, 0.08), 0x3a2a20, { x: 0.44, y: 1.11 }),
    coloredMesh(cylinderPrim(0.025, 0.03, 0.42, 5), trim, { x: -0.36, y: 0.72, rz: 0.45 }),
    coloredMesh(spherePrim(0.06, 6, 5), shadeColor(trim, 0.72), { x: -0.46, y: 0.93 }),
    ...[-1, 1].flatMap((z) => [
      coloredMesh(cylinderPrim(0.055, 0.07, 0.4, 6), trim, { x: 0.17, y: 0.7, z: 0.11 * z }),
      coloredMesh(boxPrim(0.18, 0.08, 0.12), trim, { x: 0.23, y: 0.54, z: 0.11 * z }),
      coloredMesh(boxPrim(0.22, 0.1, 0.12), trim, { x: 0.02, y: 0.55, z: 0.22 * z }),
      coloredMesh(spherePrim(0.05, 6, 5), trim, { x: 0.14, y: 1.3, z: 0.13 * z }),
      coloredMesh(spherePrim(0.025, 5, 4), 0x3a2a20, { x: 0.36, y: 1.17, z: 0.07 * z }),
    ]),
  ],
  // A torus lies in the xy plane; the quarter turn makes the ring face +x. The gem sits at 1.22,
  // the ring's centre at 0.8 plus its radius of 0.42.
  laurel: ({ stoneD, trim, gem }) => [
    coloredMesh(cylinderPrim(0.3, 0.36, 0.4, 8), stoneD, { y: 0.2, m: STONE }),
    coloredMesh(spherePrim(0.4, 10, 7), 0x3a8a3a, { y: 0.75, sy: 0.9 }),
    coloredMesh(new TorusGeometry(0.42, 0.06, 6, 16).rotateY(RIGHT_ANGLE), trim, { y: 0.8 }),
    coloredMesh(spherePrim(0.1, 8, 6), gem, { x: 0.05, y: 1.22 }),
  ],
  // Also independent of the skin. The wing outline runs to +x, so each copy is turned a right
  // angle to its own side and 0.5 radians more, which sweeps it backward.
  dragon: () => [
    coloredMesh(boxPrim(0.7, 0.4, 0.7), 0x3a3640, { y: 0.2, m: STONE }),
    coloredMesh(conePrim(0.3, 0.9, 8), 0xa82020, { y: 0.85 }),
    coloredMesh(cylinderPrim(0.1, 0.16, 0.4, 7), 0xa82020, { x: 0.03, y: 1.2, rz: -0.2 }),
    coloredMesh(spherePrim(0.2, 9, 7), 0xc82828, { x: 0.12, y: 1.4, sy: 0.85, sz: 0.85 }),
    coloredMesh(boxPrim(0.26, 0.1, 0.17), 0xc82828, { x: 0.34, y: 1.4, rz: -0.15 }),
    coloredMesh(boxPrim(0.22, 0.05, 0.15), 0x801818, { x: 0.3, y: 1.31, rz: -0.35 }),
    ...[-1, 1].flatMap((z) => [
      prismPart(DRAGON_WING, 0.04, 0x801818, { x: -0.1, y: 0.95, z: 0.1 * z, ry: (RIGHT_ANGLE + 0.5) * -z }),
      coloredMesh(spherePrim(0.05, 6, 5), 0xffe040, { x: 0.25, y: 1.47, z: 0.11 * z }),
      coloredMesh(conePrim(0.045, 0.28, 5), 0xe8dcc0, { x: -0.02, y: 1.58, z: 0.1 * z, rz: 0.7 }),
      coloredMesh(conePrim(0.02, 0.07, 4), 0xe8dcc0, { x: 0.44, y: 1.32, z: 0.06 * z, rx: Math.PI }),
    ]),
    coloredMesh(conePrim(0.05, 0.16, 4), 0xe8dcc0, { x: -0.2, y: 0.98, rz: 0.9 }),
    coloredMesh(conePrim(0.05, 0.16, 4), 0xe8dcc0, { x: -0.27, y: 0.74, rz: 0.9 }),
  ],
  // The outer plumes lean away from the middle by the sign of z; the middle one, with z at 0,
  // stays upright and takes the lighter colour.
  phoenix: ({ stoneD, trim }) => [
    coloredMesh(cylinderPrim(0.3, 0.36, 0.4, 8), stoneD, { y: 0.2, m: STONE }),
    coloredMesh(conePrim(0.24, 0.8, 8), trim, { y: 0.8 }),
    coloredMesh(spherePrim(0.16, 9, 7), trim, { x: 0.08, y: 1.3 }),
    coloredMesh(pointing(0.05, 0.16, 5), 0xff9a30, { x: 0.29, y: 1.28 }),
    ...[-1, 0, 1].map((z) =>
      coloredMesh(conePrim(0.1, 0.8, 5), z ? 0xff6a20 : 0xffc040, { x: -0.12, y: 1.15, z: 0.28 * z, rx: 0.45 * z }),
    ),
  ],
};
