/*
 * Assembles three heroes in colours of their own, the engineer and the gambler on the plain human
 * and the bard on the plain egg. Each builder ignores the class colour, collects clothes, hair,
 * props and face in one flat list and returns it with the matching hand colours. Hats, feather,
 * cards and notes are made around the origin and then moved as a whole, so their inner numbers are
 * local to the piece. The rest is placed on the body directly and relies on the measures of the
 * plain figures. The `lash` flag also decides whether gambler and bard have a moustache.
 */
import type { BufferGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  headPoint,
  hexScale,
  type PartColor,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  surfacePointArray,
  tagLimb,
  tubeBetween,
} from '../kit';
import {
  eggBody,
  FACE_ARC,
  type FaceOptions,
  gearRing,
  heroFace,
  heroTorso,
  moustache,
  type TorsoOptions,
  torsoHands,
} from './body';
import { at } from './egg';
import {
  arcTorus,
  type BodyBuild,
  EGG_BODY,
  type HandColors,
  HEAD_ANCHOR,
  hairAround,
  hoop,
  LIMB_FEET,
  LIMB_HANDS,
  LIMB_LEFT_LEG,
  LIMB_OFF_ITEM,
  LIMB_RIGHT_LEG,
  lens,
  OFF_HAND,
  sphereZone,
} from './parts';
import { bodyRadiusAt } from './surfaces';

/** Heroes in fixed colours, dressed from the plain human and the plain egg. */

const GOLD = 0xf0c040;

// Engineer

const OVERALLS = 0xec962a;
const LEATHER = 0x7a5232;
const BRASS = 0xd0a040;
const COPPER = 0xc87533;
const DARK_METAL = 0x3a3a3a;
export const GINGER = 0xc0602a;
/**
 * An anchor like the head's, so that headPoint can set the goggles on the cap's surface.
 */
const CAP = { y: 1.58, r: 0.445 };

/**
 * Serves both heroTorso and torsoHands. The skin colours head and ears here, while engineerBody
 * hands the same value to the face for the shade of the nose, so the two change together.
 */
const ENGINEER_TORSO: TorsoOptions = {
  shirt: OVERALLS,
  belly: 0xf6b450,
  sleeve: 0x5a7aa8,
  pants: OVERALLS,
  boots: 0x4a3a2a,
  skin: 0xf0c090,
  glove: LEATHER,
  belt: LEATHER,
  buckle: 0x9aa4ae,
};

/**
 * The options are spread last and override any setting above them, skin and lashes included. The
 * lift of -0.5 brings the brows down from 1.55 to 1.05 eye radii above the eye.
 */
export function engineerFace(lash: boolean, skin: number, browC: number, options: FaceOptions = {}): BufferGeometry[] {
  return heroFace(HEAD_ANCHOR, {
    skin,
    lash,
    up: 0.06,
    brow: 0.05,
    browLift: [-0.5, -0.5],
    browC,
    browW: 1.2,
    mouth: 'grin',
    gap: true,
    noseR: 0.08,
    ...options,
  });
}

function gogglesCap(): BufferGeometry[] {
  // Cylinders stand upright; the turn lays their axis along x, so that they look forward.
  const barrel = (radius: number, length: number): BufferGeometry =>
    cylinderPrim(radius, radius, length, 12).rotateZ(RIGHT_ANGLE);
  return [
    coloredMesh(domePrim(CAP.r), LEATHER, { y: CAP.y }),
    // Flaps over the ears.
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.15, 8, 6), LEATHER, { x: -0.02, y: 1.44, z: 0.43 * side, sy: 1.15, sz: 0.65 }),
    ),
    coloredMesh(hoop(0.44, 0.03, 4, 18), 0x3a2a1a, { y: 1.71, rx: RIGHT_ANGLE }),
    ...[-0.3, 0.3].flatMap((side) => [
      coloredMesh(barrel(0.11, 0.07), BRASS, headPoint(CAP, 0.32, side, 0.02)),
      coloredMesh(barrel(0.08, 0.08), 0x8fe4ff, headPoint(CAP, 0.32, side, 0.025)),
    ]),
  ];
}

/**
 * The tank's axis is at x -0.56 and z -0.08, which dome, bands, pipe and gauge repeat, so moving
 * the tank means moving them all. The gauge lies at -0.715 because the tank's back ends at -0.71,
 * and the needle sits a little behind that to stay visible.
 */
function steamBackpack(): BufferGeometry[] {
  // Position and radius of each cloud; they grow as they rise.
  const puffs: readonly (readonly [number, number, number, number])[] = [
    [-0.62, 1.66, -0.06, 0.07],
    [-0.7, 1.8, -0.02, 0.09],
    [-0.82, 1.96, 0.04, 0.11],
  ];
  return [
    coloredMesh(boxPrim(0.22, 0.5, 0.46), LEATHER, { x: -0.42, y: 0.82 }),
    coloredMesh(cylinderPrim(0.15, 0.15, 0.5, 10), COPPER, at([-0.56, 0.84, -0.08])),
    ...[0.7, 0.98].map((y) => coloredMesh(cylinderPrim(0.157, 0.157, 0.04, 10), BRASS, at([-0.56, y, -0.08]))),
    coloredMesh(domePrim(0.15), COPPER, at([-0.56, 1.09, -0.08])),
    tubeBetween([-0.56, 1.15, -0.08], [-0.6, 1.5, -0.08], 0.045, 0.04, DARK_METAL, 6),
    coloredMesh(cylinderPrim(0.07, 0.05, 0.06, 6), DARK_METAL, at([-0.6, 1.53, -0.08])),
    ...puffs.map(([x, y, z, radius]) => coloredMesh(spherePrim(radius, 7, 5), 0xd8d8d8, { x, y, z })),
    ...placeParts(gearRing(0.13, 8, BRASS), { x: -0.45, y: 0.86, z: 0.26, rx: RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.06, 0.06, 0.02, 10), 0xf4f0e0, at([-0.715, 0.86, -0.08], { rz: RIGHT_ANGLE })),
    coloredMesh(boxPrim(0.01, 0.05, 0.01), 0xe02020, at([-0.728, 0.875, -0.08], { rx: 0.6 })),
  ];
}

export function engineerBody(_color: number, lash = false): BodyBuild {
  const tufts = [-1.5, -1.05, -0.6, -0.2, 0.2, 0.6, 1.05, 1.5].map((turn, i) => {
    // Just the position is taken from headPoint, so that the half turn below leaves every cone
    // pointing straight down. The angles spread around the back of the head, and two heights in
    // turn make the hair ragged.
    const { x, y, z } = headPoint(HEAD_ANCHOR, i % 2 ? -0.36 : -0.28, Math.PI + turn, 0);
    return coloredMesh(conePrim(0.085, 0.2, 5), GINGER, { x, y, z, rx: Math.PI });
  });
  // A negative `sink` pushes the flattened ball into the skin, so that a thin spot is left to see.
  const soot = (radius: number, up: number, side: number, sink: number): BufferGeometry =>
    coloredMesh(spherePrim(radius, 6, 4), 0x6a5a50, { ...headPoint(HEAD_ANCHOR, up, side, sink), sx: 0.3 });
  const p = [
    ...heroTorso(ENGINEER_TORSO),
    ...gogglesCap(),
    hairAround(0.437, 1, 1.8, 1.35, GINGER),
    ...tufts,
    ...steamBackpack(),
    ...[-0.24, 0.24].map((z) => coloredMesh(boxPrim(0.1, 0.13, 0.1), LEATHER, { x: 0.27, y: 0.42, z })),
    tubeBetween([0.28, 0.48, -0.24], [0.31, 0.68, -0.28], 0.022, 0.022, 0xe03030, 5),
    ...engineerFace(lash, 0xf0c090, 0x6a3a1a),
    soot(0.06, -0.18, 0.62, -0.015),
    soot(0.04, -0.05, -0.7, -0.012),
  ];
  return { p, hands: torsoHands(ENGINEER_TORSO) };
}

// Gambler

export const BLACK = 0x1a1a1e;
export const RED = 0xd02030;
export const CARD = 0xfdfdf6;
const GAMBLER_SKIN = 0x8d5a3c;

/**
 * Without a belt the shirt front stays free for the buttons and the watch chain.
 */
const GAMBLER_TORSO: TorsoOptions = {
  shirt: 0x2aa8a8,
  belly: 0xf4f0e6,
  pants: 0x2a2a38,
  boots: BLACK,
  skin: GAMBLER_SKIN,
  glove: 0xf4f4f4,
  belt: null,
};

/** Sets a hat made at the origin on the head, a little askew. */
export function placeTopHat(parts: BufferGeometry[]): BufferGeometry[] {
  return placeParts(parts, { x: -0.02, y: 1.78, rx: 0.12, rz: 0.12 });
}

function topHat(): BufferGeometry[] {
  // The brim lies at height 0 and the crown stands on it from 0 to 0.48. The hat band is 0.005
  // wider than the crown, so it shows all around.
  return placeTopHat([
    coloredMesh(cylinderPrim(0.44, 0.44, 0.04, 16), BLACK),
    coloredMesh(cylinderPrim(0.27, 0.26, 0.48, 12), BLACK, { y: 0.24 }),
    coloredMesh(cylinderPrim(0.275, 0.275, 0.09, 12), RED, { y: 0.07 }),
    coloredMesh(boxPrim(0.015, 0.2, 0.14), CARD, at([0.25, 0.14, 0.12], { ry: -0.45, rz: 0.2 })),
    coloredMesh(spherePrim(0.025, 4, 3), RED, at([0.262, 0.15, 0.12])),
  ]);
}

function cardFan(): BufferGeometry[] {
  const cards = [0, 1, 2, 3].flatMap((n) => {
    // Four cards lean by -0.525, -0.175, 0.175 and 0.525 radians.
    const rx = 0.35 * (n - 1.5);
    // Shifting each card along its own turned axis makes them all pivot on the origin, where the
    // hand will be. Card 0 has a cosine of 0.87 and a sine of -0.50, so its centre lands at y
    // 0.104 and z -0.060. The step of 0.006 in x keeps the overlapping faces from lying in one
    // plane.
    const [up, side] = [Math.cos(rx), Math.sin(rx)];
    return [
      coloredMesh(boxPrim(0.015, 0.22, 0.15), CARD, at([0.006 * n, 0.12 * up, 0.12 * side], { rx })),
      coloredMesh(
        boxPrim(0.01, 0.04, 0.04),
        n % 2 ? RED : BLACK,
        at([0.01 + 0.006 * n, 0.15 * up, 0.15 * side], { rx }),
      ),
    ];
  });
  // The fan moves to the left hand and is tagged as the item held there.
  const [x, y, z] = OFF_HAND;
  return tagLimb(LIMB_OFF_ITEM, placeParts(cards, { x: x + 0.05, y, z, ry: -0.3 }));
}

function pencilMoustache(): BufferGeometry[] {
  return [
    coloredMesh(boxPrim(0.03, 0.03, 0.2), BLACK, headPoint(HEAD_ANCHOR, -0.245, 0, 0.02)),
    ...SIDES.map((side) => {
      // The ring is turned to face forward, so that it reads as a curled end.
      const curl = hoop(0.035, 0.012, 4, 8).rotateY(RIGHT_ANGLE);
      return coloredMesh(curl, BLACK, headPoint(HEAD_ANCHOR, -0.2, 0.3 * side, 0.015));
    }),
  ];
}

export function gamblerBody(_color: number, lash = false): BodyBuild {
  // Sits over the cuff of the trouser leg. Its z must stay at the 0.17 that the legs use, and it
  // carries the leg's tag so that it belongs to the same limb.
  const spat = (z: number): BufferGeometry =>
    coloredMesh(cylinderPrim(0.125, 0.13, 0.08, 8), 0xf4f4f4, { x: 0.02, y: 0.2, z });
  // The x values follow the swell of the shirt front, which reaches 0.392 at height 0.68; the
  // middle button is centred just beyond it.
  const buttons: Point3[] = [
    [0.38, 0.55, 0],
    [0.395, 0.68, 0],
    [0.38, 0.81, 0],
  ];
  // The eyeglass uses 0.1 and 0.34, the default place of the right eye in FaceOptions. If the face
  // below is given its own `up` or `side`, the glass and its cord have to follow. The cones of the
  // bow tie are turned by opposite quarter turns, so that both tips meet at the knot.
  const p = [
    ...heroTorso(GAMBLER_TORSO),
    ...tagLimb(LIMB_LEFT_LEG, [spat(-0.17)]),
    ...tagLimb(LIMB_RIGHT_LEG, [spat(0.17)]),
    ...buttons.map((point) => coloredMesh(spherePrim(0.025, 4, 3), GOLD, at(point))),
    // A watch chain that hangs across the belly.
    tubeBetween([0.395, 0.66, 0.1], [0.405, 0.6, 0], 0.01, 0.01, GOLD, 4),
    tubeBetween([0.405, 0.6, 0], [0.375, 0.65, -0.16], 0.01, 0.01, GOLD, 4),
    ...SIDES.map((side) =>
      coloredMesh(conePrim(0.065, 0.13, 6), RED, at([0.33, 1.1, 0.075 * side], { rx: -side * RIGHT_ANGLE })),
    ),
    coloredMesh(spherePrim(0.04, 6, 4), RED, { x: 0.35, y: 1.1 }),
    ...topHat(),
    coloredMesh(lens(0.125, 0.018), GOLD, headPoint(HEAD_ANCHOR, 0.1, 0.34, 0.04)),
    tubeBetween(surfacePointArray(HEAD_ANCHOR, -0.12, 0.44, 0.04), [0.3, 0.98, 0.28], 0.008, 0.008, GOLD, 3),
    hairAround(0.435, 0.6, 1.75, 1.2, BLACK),
    ...(lash ? [] : pencilMoustache()),
    ...heroFace(HEAD_ANCHOR, {
      skin: GAMBLER_SKIN,
      lash,
      look: 'sly',
      brow: [-0.25, 0.2],
      browLift: [0.5, 0],
      browC: BLACK,
      mouth: 'grin',
      mouthUp: -0.36,
      mouthW: 0.09,
      goldTooth: true,
    }),
    ...cardFan(),
  ];
  return { p, hands: torsoHands(GAMBLER_TORSO) };
}

// Bard

const BARD_SKIN = 0xf0c08e;
const SASH = 0xcc3038;
const BERET = 0x8a2440;
const NOTE = 0x30244a;
const BARD_BOOTS = 0x7a3e22;
const BARD_HAIR = 0x6a3a1a;

/** What the bard wears; a skin brings its own. */
export interface BardCloth {
  readonly shirt: number;
  readonly vest: number;
  readonly trousers: number;
  readonly shoes: number;
  /** Buttons. */
  readonly gold: number;
}

const BLUE_CLOTH: BardCloth = {
  shirt: 0xf6f1e6,
  vest: 0x2a64b4,
  trousers: 0x3a2c4a,
  shoes: BARD_BOOTS,
  gold: GOLD,
};

/** The egg in its clothes; the vest also by itself, for whoever paints on its cells. */
export function bardDress(
  { shirt, vest, trousers, shoes, gold }: BardCloth,
  cells: readonly [around: number, down: number] = [18, 6],
): { p: BufferGeometry[]; vest: BufferGeometry } {
  // Slightly taller than the egg's own 1.2. The layers of cloth are told apart by radius: shirt
  // 0.6, trousers 0.612, vest 0.616, so the outer one covers the inner one where they overlap.
  const onBelly = { y: EGG_BODY.y, sy: 1.21 };
  // Upper edge of shirt and vest, as an angle from the top pole. The vest runs on for 0.58 to 0.72
  // below the middle, and the trousers begin at 0.7, so no shirt shows between them.
  const chest = RIGHT_ANGLE + 0.14;
  // Open at the front.
  const openVest = sphereZone(0.616, ...cells, chest, 0.58, Math.PI + 0.42, 2 * Math.PI - 0.84);
  // The vest leaves 0.42 radians free on each side of the front; the buttons at 0.47 therefore sit
  // just inside its edges.
  const vestPart = coloredMesh(openVest, vest, onBelly);
  const p = [
    ...eggBody(BARD_SKIN, { hands: null, feet: shoes }),
    coloredMesh(sphereZone(0.6, 18, 8, chest, Math.PI - chest), shirt, onBelly),
    vestPart,
    coloredMesh(sphereZone(0.612, 18, 5, RIGHT_ANGLE + 0.7, RIGHT_ANGLE - 0.7), trousers, onBelly),
    ...SIDES.flatMap((side) => [
      coloredMesh(conePrim(0.05, 0.12, 4), shirt, {
        ...headPoint(EGG_BODY, -0.18, 0.16 * side, 0.03),
        rx: 0.5 * side,
      }),
      ...[-0.24, -0.4, -0.56].map((up) =>
        coloredMesh(spherePrim(0.026, 6, 4), gold, headPoint(EGG_BODY, up, 0.47 * side, 0.035)),
      ),
    ]),
    // Both play the lute, free of the body.
    ...tagLimb(LIMB_HANDS, [
      coloredMesh(spherePrim(0.115, 7, 5), BARD_SKIN, at([0.6, 0.64, -0.3])),
      coloredMesh(spherePrim(0.115, 7, 5), BARD_SKIN, at([0.72, 0.5, 0.26])),
    ]),
  ];
  // The same object that is already in the list, not a copy: what is painted on it shows on the
  // body, and adding it again would double it.
  return { p, vest: vestPart };
}

/** A cord loop on the side of the vest. */
export const vestLoop = (up: number, side: number, color: number, flip = false): BufferGeometry =>
  arcTorus(0.055, 0.011, color, headPoint(EGG_BODY, up, 1.05 * side, 0.04), flip, 1.2 * Math.PI, FACE_ARC);

/** With or without a cord around it. */
export function bardSash(width: number, cloth: number, cord?: number): BufferGeometry[] {
  // The height of 0.31 appears here and in the ring below; they must agree for the sash to fit the
  // belly.
  const radius = bodyRadiusAt(0.31, 0.04);
  const ring = (r: number, tube: number, sides: number, color: number): BufferGeometry =>
    coloredMesh(hoop(r, tube, sides, 24), color, { y: 0.31, rx: RIGHT_ANGLE });
  // The cord runs along the outer edge of the sash. The test is for undefined, so a black cord
  // with the value 0 is still drawn.
  return [ring(radius, width, 6, cloth), ...(cord === undefined ? [] : [ring(radius + width, 0.014, 4, cord)])];
}

/**
 * The cone leans forward by one radian, which brings its point to about x 0.42 and y 0.18, where
 * the ball is placed. The z values are those of the feet in eggBody.
 */
export const pointedToes = (shoes: number, tip: PartColor): BufferGeometry[] =>
  tagLimb(
    LIMB_FEET,
    [-0.25, 0.25].flatMap((z) => [
      coloredMesh(conePrim(0.055, 0.15, 6), shoes, { x: 0.36, y: 0.14, z, rz: -1 }),
      coloredMesh(spherePrim(0.022, 5, 4), tip, { x: 0.42, y: 0.18, z }),
    ]),
  );

/**
 * On each side one loop lies above the button and a flipped one below it, both 0.1 radians away.
 */
function bardTrimmings(): BufferGeometry[] {
  return [
    ...SIDES.flatMap((side) => [
      vestLoop(-0.3, side, GOLD),
      vestLoop(-0.5, side, GOLD, true),
      coloredMesh(spherePrim(0.03, 6, 4), GOLD, headPoint(EGG_BODY, -0.4, 1.05 * side, 0.04)),
    ]),
    ...bardSash(0.055, SASH, GOLD),
    ...sashKnot(SASH, GOLD),
    ...pointedToes(BARD_BOOTS, GOLD),
  ];
}

/**
 * The knot is fixed to the surface of the egg on the left, and ribbons and fringe are placed
 * relative to it.
 */
export function sashKnot(cloth: number, fringe: number): BufferGeometry[] {
  const [x, y, z] = surfacePointArray(EGG_BODY, -0.66, -0.75, 0.06);
  const ribbons: readonly (readonly [number, number, number])[] = [
    [0.04, -0.02, -0.25],
    [-0.04, 0.03, 0.15],
  ];
  return [
    coloredMesh(spherePrim(0.075, 7, 5), cloth, { x, y, z }),
    ...ribbons.flatMap(([dx, dz, rx]) => [
      coloredMesh(boxPrim(0.03, 0.24, 0.08), cloth, { x: x + dx, y: y - 0.14, z: z + dz, rx }),
      ...[-0.025, 0, 0.025].map((k) =>
        coloredMesh(boxPrim(0.01, 0.05, 0.01), fringe, { x: x + dx, y: y - 0.28, z: z + dz + k + 0.24 * rx }),
      ),
    ]),
  ];
}

function beretFeather(): BufferGeometry[] {
  // The vanes are 0.08 apart but over 0.13 long, so they overlap into one blade, which narrows
  // from a width factor of 1.25 to 0.53.
  const vanes = Array.from({ length: 7 }, (_, k) =>
    coloredMesh(spherePrim(0.06, 6, 4), k % 2 ? 0xe8742a : 0xb8401a, {
      y: 0.1 + 0.08 * k,
      sx: 0.22,
      sy: 1.1,
      sz: 1.25 - 0.12 * k,
    }),
  );
  const bars = [0, 1, 2].map((k) =>
    coloredMesh(boxPrim(0.008, 0.008, 0.1 - 0.02 * k), 0x3a2418, { y: 0.16 + 0.17 * k }),
  );
  return [
    tubeBetween([0, -0.04, 0], [0, 0.6, 0], 0.012, 0.006, 0xf0e0c0, 4),
    ...vanes,
    ...bars,
    coloredMesh(spherePrim(0.03, 5, 4), 0x2a6a8a, { y: 0.6, sx: 0.3, sz: 0.8 }),
  ];
}

/** A wide beret that sits askew, with what is pinned to its back. */
export function bardBeret(cloth: number, band: number, gold: number, pinned: BufferGeometry[]): BufferGeometry[] {
  // Pinned parts are given in the hat's own coordinates and take part in its tilt. The last gold
  // ball sits where bardBody puts the foot of the feather and covers it.
  const parts = [
    coloredMesh(spherePrim(0.5, 18, 10), cloth, { y: 0.07, sy: 0.32 }),
    coloredMesh(hoop(0.4, 0.045, 6, 24), band, { rx: RIGHT_ANGLE }),
    coloredMesh(hoop(0.41, 0.014, 4, 24), gold, { y: 0.035, rx: RIGHT_ANGLE }),
    coloredMesh(spherePrim(0.045, 6, 4), cloth, { y: 0.24 }),
    ...pinned,
    coloredMesh(spherePrim(0.04, 6, 4), gold, at([-0.3, 0.06, -0.24])),
  ];
  // Moves hat and pins together; the pins must not be placed on the head beforehand.
  return placeParts(parts, { x: -0.04, y: 1.33, z: 0.05, rx: 0.22, rz: 0.12 });
}

export function musicNote(scale: number, beamed: boolean, place: Point3, color: PartColor = NOTE): BufferGeometry[] {
  const head = (y: number, z: number): BufferGeometry =>
    coloredMesh(spherePrim(0.05, 8, 6), color, { y, z, sy: 0.75, sz: 1.25, rx: 0.5 });
  const bar = (size: Point3, y: number, z: number, rx = 0): BufferGeometry =>
    coloredMesh(boxPrim(...size), color, { y, z, rx });
  // A pair gets a second head 0.03 lower, its own stem and a beam that slopes down towards it. A
  // single note gets a short flag.
  const rest = beamed
    ? [head(-0.03, 0.16), bar([0.012, 0.21, 0.012], 0.075, 0.21), bar([0.014, 0.03, 0.17], 0.18, 0.13, 0.2)]
    : [bar([0.012, 0.08, 0.035], 0.15, 0.075, -0.6)];
  return placeParts([head(0, 0), bar([0.012, 0.19, 0.012], 0.095, 0.05), ...rest], at(place, { s: scale, ry: -0.5 }));
}

function curls(color: PartColor, tips: PartColor): BufferGeometry[] {
  // Elevation, angle to the side and radius of each curl. They are sunk by 0.4 of their radius, so
  // a curl of 0.12 goes 0.048 deeper and seems to grow from the head.
  const spots: readonly (readonly [number, number, number])[] = [
    [0.42, 1.2, 0.12],
    [0.22, 1.32, 0.11],
    [0.02, 1.4, 0.1],
    [0.4, 1.7, 0.13],
  ];
  return SIDES.flatMap((side) =>
    spots.map(([up, around, radius], k) =>
      coloredMesh(
        spherePrim(radius, 7, 5),
        k % 2 ? tips : color,
        headPoint(EGG_BODY, up, side * around, -0.4 * radius),
      ),
    ),
  );
}

/** Behind the ears; below it long curls, or a moustache in front. */
export function bardHair(lash: boolean, hair: number, beard: number, tips: PartColor = hair): BufferGeometry[] {
  // The sweep leaves 1.15 radians free on each side of the front for the face. At 0.597 the hair
  // lies just under the shirt's radius of 0.6.
  const back = sphereZone(0.597, 18, 4, 0.4, lash ? 1 : 0.75, Math.PI + 1.15, 2 * Math.PI - 2.3);
  return [
    coloredMesh(back, hair, { y: EGG_BODY.y, sy: 1.2 }),
    ...(lash ? curls(hair, tips) : moustache(EGG_BODY, 0.08, beard, 1.15, -0.5)),
  ];
}

/**
 * The wink closes the left eye, so lashes appear on the right one alone. The brows differ as well:
 * the right one is raised by 0.35 eye radii and its outer end drops.
 */
export function bardFace(lash: boolean, browC: number, freckles = false): BufferGeometry[] {
  return heroFace(EGG_BODY, {
    eye: 0.13,
    up: 0.32,
    side: 0.36,
    look: 'wink',
    skin: BARD_SKIN,
    lash,
    brow: [0.15, -0.35],
    browLift: [0, 0.35],
    browC,
    mouth: 'grin',
    mouthUp: 0,
    mouthW: 0.12,
    noseR: 0.065,
    noseUp: 0.16,
    cheek: true,
    freckles,
  });
}

export const BARD_HANDS: HandColors = { c: BARD_SKIN };

export function bardBody(_color: number, lash = false): BodyBuild {
  // This places the feather on the beret, lying backwards; bardBeret then moves it a second time,
  // along with the hat.
  const feather = placeParts(beretFeather(), { x: -0.3, y: 0.05, z: -0.22, rx: -1.05, rz: 0.45 });
  const p = [
    ...bardDress(BLUE_CLOTH).p,
    ...bardTrimmings(),
    ...bardBeret(BERET, hexScale(BERET, 0.78), GOLD, feather),
    ...musicNote(1, false, [0.08, 1.58, -0.66]),
    ...musicNote(0.75, true, [-0.05, 1.85, -0.5]),
    ...bardFace(lash, 0x5a3418, true),
    ...bardHair(lash, BARD_HAIR, 0x5a3418),
  ];
  return { p, hands: BARD_HANDS };
}
