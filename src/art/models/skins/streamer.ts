/*
 * Assembles two outfits for one character as flat lists of coloured geometry. Both builders fill
 * in an Outfit for the shared base of skin, hair, jacket, hands and shoes, then lay their own
 * eyewear, headphones and ornaments over it. Most pieces are positioned on the egg-shaped body by
 * angles plus an offset from its surface, and larger offsets put one layer in front of another.
 * Compound pieces such as headphone cups and the hovering camera are built around the origin
 * facing +x and then moved as a group. Glow colours are created once per builder and handed down
 * to the helpers.
 */
import { type BufferGeometry, OctahedronGeometry, RingGeometry, TorusGeometry } from 'three';
import { EGG_OFF_HAND } from '../heroes/body';
import {
  alongX,
  at,
  cuffedHand,
  eggBlush,
  eggBox,
  eggPoint,
  eggShell,
  eggSpot,
  facingX,
  finePath,
  shellZone,
} from '../heroes/egg';
import {
  type BodyBuild,
  type BodyBuilder,
  EGG_BODY,
  EGG_HAND,
  extrudedProfile,
  LIMB_FEET,
  openCylinderPrim,
  SURF_KIND,
  ultraGlow,
} from '../heroes/parts';
import {
  catEar,
  foldedHood,
  headphoneBand,
  MAGENTA,
  microphoneBoom,
  playButton,
  SKIN,
  streamerMouth,
  streamerTrim,
} from '../heroes/streamer';
import { bodyRadiusAt, flatPolygon, pathStrip } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexScale,
  type PartColor,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { hash3 } from '../vertexkit';
import { FLAT, tagSurf } from './kit';

/** The streamer live at night under neon light, and on stage in gold sequins. */

const CROWN = EGG_BODY.y + EGG_BODY.ry;
/** Where the camera hovers. */
const DRONE: Point3 = [-0.27, 1.42, -0.9];

/**
 * The coarse default suits tiny lamps and pearls; larger balls pass more segments.
 */
const ball = (radius: number, color: PartColor, place: Placement, around = 5, down = 3): BufferGeometry =>
  coloredMesh(spherePrim(radius, around, down), color, place);
const ring = (radius: number, tube: number, steps: number, color: PartColor, place: Placement = {}): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, tube, 3, steps), color, place);
/**
 * A torus is built facing z; this turns it to face x, the forward direction of the pieces here.
 */
const facingRing = (radius: number, tube: number, steps: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(facingX(new TorusGeometry(radius, tube, 3, steps)), color, place);
/**
 * Three sides and one radius at both ends: enough for thin wires, and without taper.
 */
const cord = (a: Point3, b: Point3, radius: number, color: PartColor): BufferGeometry =>
  tubeBetween(a, b, radius, radius, color, 3, true);

// What both wear

interface Outfit {
  readonly jacket: number;
  /**
   * Also sets how fine the sequins are, since brightness varies per triangle: the gold jacket uses
   * 18 by 9, the neon one 14 by 6.
   */
  readonly jacketSegments: readonly [around: number, down: number];
  readonly collar: PartColor;
  readonly hem: PartColor;
  readonly cuff: PartColor;
  readonly shoe: PartColor;
  readonly sole: PartColor;
  readonly hoodRim: number;
  /**
   * Colours the upright strip at the back of the jacket.
   */
  readonly hoodSeam: PartColor;
  readonly hair: number;
  /**
   * Strength of the brightness variation. Absent or 0 leaves the cloth plain.
   */
  readonly sequins?: number;
}

/** Every sequin catches the light at its own angle. */
function sparkling(part: BufferGeometry, strength: number): BufferGeometry {
  // Changes the colours of the given geometry in place and returns that same geometry with a
  // surface tag.
  const colors = part.getAttribute('color');
  for (let i = 0; i < colors.count; i++) {
    // Three vertices in a row are taken as one triangle and get the same factor, so each facet has
    // one brightness. This holds only for geometry without shared, indexed vertices.
    const triangle = Math.floor(i / 3);
    // At strength 0.35 a hash of 0 gives 0.65 and a hash of 1 gives 1.35. Strength also feeds the
    // hash, so the hood, with 0.7 of it, gets a different pattern from the jacket.
    const light = 1 + strength * (2 * hash3(triangle, 7, strength) - 1);
    colors.setXYZ(i, colors.getX(i) * light, colors.getY(i) * light, colors.getZ(i) * light);
  }
  return tagSurf(part, SURF_KIND.GOLD);
}

/**
 * Covers the lower egg from a tilted neckline down, and adds collar, hood, hem and back strip.
 */
function jacket(outfit: Outfit): Parts {
  // The neckline is given by its cosine, 0.075, which puts it about 1.496 radians from the top,
  // just above the widest part. The negative tilt lowers it at the front and raises it at the
  // back.
  const [neck, tilt] = [Math.acos(0.075), -0.275];
  // Shared by cloth and collar, so that both are stretched and lifted alike after tilting.
  const onEgg = { y: EGG_BODY.y, sy: 1.2 };
  const cloth = coloredMesh(shellZone(0.6, outfit.jacketSegments, [neck, Math.PI]).rotateZ(tilt), outfit.jacket, onEgg);
  // The radius is that of the neckline circle plus 0.01. Its height, 0.6 * 0.075 = 0.045, is
  // written out in the translate below, so changing the cosine or the 0.6 means changing that too.
  const collar = new TorusGeometry(0.6 * Math.sin(neck) + 0.01, 0.045, 3, 14).rotateX(RIGHT_ANGLE);
  // The first part is the hood's cloth and may receive sequins; the remaining parts stay plain.
  const [bag, ...opening] = foldedHood(outfit.jacket, outfit.hoodRim);
  const sewn = outfit.sequins ? [sparkling(cloth, outfit.sequins)] : [cloth];
  // The check covers an empty result from foldedHood. Weaker sparkle is used here than on the
  // jacket.
  if (bag) sewn.push(outfit.sequins ? sparkling(bag, 0.7 * outfit.sequins) : bag);
  return [
    ...sewn,
    ...opening,
    coloredMesh(collar.translate(0, 0.045, 0).rotateZ(tilt), outfit.collar, onEgg),
    ring(bodyRadiusAt(0.2, 0.03), 0.045, 12, outfit.hem, { y: 0.2, ...FLAT }),
    coloredMesh(boxPrim(0.06, 0.4, 0.1), outfit.hoodSeam, { x: -0.68, y: 0.8, rz: 0.12 }),
  ];
}

/**
 * Builds what both outfits have in common, coloured by the outfit.
 */
function streamerBase(outfit: Outfit): Parts {
  // The shoes are tagged as feet before joining the list, unlike the body parts around them.
  const shoes = SIDES.flatMap((s) => [
    ball(0.17, outfit.shoe, { x: 0.1, y: 0.1, z: 0.25 * s, sx: 1.45, sy: 0.6, sz: 1 }, 8, 5),
    coloredMesh(boxPrim(0.44, 0.05, 0.24), outfit.sole, { x: 0.11, y: 0.03, z: 0.25 * s }),
  ]);
  // Skin has radius 0.58 and lies under hair and cloth at 0.6. It reaches 1.95 from the top, past
  // the front of the neckline at about 1.496 + 0.275 = 1.77, so no gap opens there. The back hair
  // skips 1.15 radians on either side of the front to leave the face free.
  return [
    eggShell(0.58, [14, 5], SKIN, [0.6, 1.95]),
    ...tagLimb(LIMB_FEET, shoes),
    ...jacket(outfit),
    ...cuffedHand(EGG_HAND, SKIN, outfit.cuff, [0.11, 0.09]),
    ...cuffedHand(EGG_OFF_HAND, SKIN, outfit.cuff, [0.11, 0.09]),
    ...SIDES.map((s) => eggBlush(-0.1, 0.7 * s, 0.09)),
    eggShell(0.6, [12, 2], outfit.hair, [0.7, 1.25], [1.15, 2 * Math.PI - 1.15]),
    eggShell(0.6, [14, 3], outfit.hair, [0, 0.74]),
  ];
}

/** Four puffs over the forehead. */
const fringe = (colors: readonly [number, number]): Parts =>
  [-0.45, -0.15, 0.15, 0.45].map((azimuth, k) =>
    ball(
      0.12,
      colors[k % 2 ? 1 : 0],
      { ...eggSpot(0.9 - 0.1 * Math.abs(azimuth), azimuth, -0.005), sx: 0.38, sy: 1, sz: 1.1 },
      6,
      4,
    ),
  );

/**
 * Each row holds height, angle from the middle and turn. The side flips the last two, so one list
 * serves both eyes.
 */
const lashBoxes = (rows: readonly Point3[], size: Point3, offset: number, color: PartColor): Parts =>
  SIDES.flatMap((s) => rows.map(([up, around, turn]) => eggBox(size, color, [up, around * s, offset], turn * s)));

/** The bridge of the headphones lies higher on the thicker hair of the female look. */
const bridgeLift = (lash: boolean): number => (lash ? 0.085 : 0.055);
/**
 * Stays 0.01 below bridgeLift in both looks. Change the two together to keep band and bridge
 * joined.
 */
const bandOffset = (lash: boolean): number => (lash ? 0.075 : 0.045);

// Neon

const CYAN = 0x2ee8ff;
const VIOLET = 0xa05aff;

/**
 * Colours that neonNight makes once for its helpers: a is cyan, b magenta and c a weaker violet.
 */
interface Neon {
  readonly a: PartColor;
  readonly b: PartColor;
  readonly c: PartColor;
}

/**
 * Glowing wires down the front and sides of the jacket, mirrored by side.
 */
function lightTubes({ a, b, c }: Neon): Parts {
  return SIDES.flatMap((s) => {
    // Kept because both the cord's end and the lamp just below it use this point. The longer side
    // wire is likewise two cords meeting at one point, since a single straight one would follow
    // the curve less well.
    const end = eggPoint(-0.5, 0.24 * s, 0.05);
    return [
      cord(eggPoint(-0.45, 0.54 * s, 0.04), eggPoint(-0.82, 0.6 * s, 0.035), 0.014, a),
      cord(eggPoint(-0.05, 1.05 * s, 0.03), eggPoint(-0.34, 1.08 * s, 0.04), 0.014, c),
      cord(eggPoint(-0.34, 1.08 * s, 0.04), eggPoint(-0.6, 1.12 * s, 0.03), 0.014, c),
      cord(eggPoint(-0.22, 0.2 * s, 0.05), end, 0.016, a),
      ball(0.03, b, { x: end[0], y: end[1] - 0.03, z: end[2] }, 4, 2),
    ];
  });
}

/**
 * A dark screen with glowing edges, round eyes on it and, with lash, two lashes per eye.
 */
function ledVisor({ a, b }: Neon, lash: boolean): Parts {
  // Stops at 1.42 radians to each side, a little before the headphone cups at a right angle.
  const band = (radius: number, color: PartColor, from: number, to: number): BufferGeometry =>
    eggShell(radius, [14, 1], color, [from, to], [-1.42, 1.42]);
  // The three bands share their borders, 1.0708 and 1.4708, so there is no slit between them; the
  // edges stand 0.006 further out than the screen. Eye, pupil and glint have rising offsets, 0.05,
  // 0.083 and 0.092, to be seen in front of one another.
  return [
    band(0.622, b, 1.0258, 1.0708),
    band(0.616, 0x120e1c, 1.0708, 1.4708),
    band(0.622, a, 1.4708, 1.5158),
    ...SIDES.flatMap((s) => [
      ball(0.12, a, { ...eggSpot(0.3, 0.36 * s, 0.05), sx: 0.3, sy: 1.05, sz: 1 }, 8, 5),
      ball(0.07, 0x0e3a4a, { ...eggSpot(0.28, 0.33 * s, 0.083), sx: 0.2 }, 6, 4),
      // Both glints sit on the same side of their eye.
      ball(0.03, 0xffffff, { ...eggSpot(0.36, 0.36 * s - 0.05, 0.092), sx: 0.3 }, 5, 3),
    ]),
    ...(lash
      ? lashBoxes(
          [
            [0.48, 0.5, 0.7],
            [0.43, 0.56, 1.1],
          ],
          [0.016, 0.07, 0.024],
          0.05,
          b,
        )
      : []),
  ];
}

/**
 * Bridge, bands, cups and microphone, with cat ears added for lash.
 */
function neonHeadphones({ a, b }: Neon, lash: boolean): Parts {
  const shell = 0x1a1626;
  const y = CROWN + bridgeLift(lash);
  return [
    coloredMesh(boxPrim(0.13, 0.05, 0.32), 0x2a2638, { y }),
    coloredMesh(boxPrim(0.135, 0.02, 0.26), b, { y: y + 0.03 }),
    ...SIDES.flatMap((s) => {
      // The two glow colours swap places between left and right.
      const [outer, inner] = s < 0 ? [a, b] : [b, a];
      // Built around the origin with local x pointing away from the head. The shell is 0.18 * 0.55
      // = 0.099 deep on that axis, so the disc at x 0.1 just clears it; a deeper shell would
      // swallow the disc.
      const cup = [
        ball(0.18, shell, { sx: 0.55, sy: 1, sz: 1 }, 8, 6),
        facingRing(0.15, 0.024, 12, outer, { x: 0.07 }),
        coloredMesh(facingX(new RingGeometry(0.05, 0.085, 8)), inner, { x: 0.1 }),
      ];
      return [
        ...headphoneBand(s, bandOffset(lash), shell),
        ...placeParts(cup, eggSpot(0.3, RIGHT_ANGLE * s, 0.07)),
        ...(lash ? catEar(s, shell, a) : []),
      ];
    }),
    ...microphoneBoom(shell, b),
  ];
}

/**
 * A small hull with lens, red lamp and a rotor ring on either side.
 */
function cameraDrone({ a, b }: Neon): Parts {
  const hull = 0x2a2438;
  // The lens looks along +x here; direction and position come from the final placement.
  const parts = [
    coloredMesh(new OctahedronGeometry(0.11), hull, { sx: 1.1, sy: 0.7, sz: 1.2 }),
    coloredMesh(alongX(cylinderPrim(0.05, 0.05, 0.04, 6)), a, { x: 0.1 }),
    ball(0.025, 0xffffff, { x: 0.125, y: 0.015 }, 4, 2),
    ball(0.03, ultraGlow(0xff2a3a, 2.2), { y: 0.085 }, 4, 2),
    ...SIDES.flatMap((s) => [
      coloredMesh(boxPrim(0.03, 0.025, 0.14), hull, { z: 0.12 * s }),
      ring(0.075, 0.014, 8, b, { y: 0.02, z: 0.2 * s, ...FLAT }),
    ]),
  ];
  // The negative turn about y swings the lens from +x toward +z, which is inward from its place at
  // z -0.9.
  return placeParts(parts, at(DRONE, { ry: -0.3, rx: 0.1 }));
}

/**
 * Puts together the neon look.
 */
function neonNight(color: number, lash = false): BodyBuild {
  const cloth = lash ? 0x3a1c66 : 0x2a1450;
  // The colour argument shows in two places: the hood's strip and the chest panel.
  const trim = streamerTrim(color);
  const neon: Neon = { a: ultraGlow(CYAN, 1.8), b: ultraGlow(MAGENTA, 1.8), c: ultraGlow(VIOLET, 1.5) };
  const { a, b } = neon;
  // Shifting the cone by half its height puts its base on the origin, so it leans about its base
  // and the placement sets that base on the hair.
  const spike = conePrim(0.08, 0.2, 5).translate(0, 0.1, 0).rotateZ(-0.9);
  // With lash the forehead gets the fringe, otherwise a glowing tuft and one spike.
  const front = lash
    ? fringe([0x9ae8ff, 0xb89aff])
    : [
        ball(0.19, ultraGlow(VIOLET, 1.3), { ...eggSpot(0.82, -0.1, -0.02), sx: 0.55, sy: 0.75, sz: 1.5 }, 8, 5),
        coloredMesh(spike, b, eggSpot(0.8, 0.3, 0.02)),
      ];
  // The chest panel at radius 0.614 covers the jacket at 0.6. Its glowing upper border, at 0.624,
  // overlaps the panel's start by 0.01 radians, so no cloth shows between them.
  const p = [
    ...streamerBase({
      jacket: cloth,
      jacketSegments: [14, 6],
      collar: b,
      hem: a,
      cuff: a,
      shoe: 0x1c1a26,
      sole: a,
      hoodRim: hexScale(cloth, 0.7),
      hoodSeam: trim,
      hair: lash ? 0xd8c8ff : 0x1e1a3a,
    }),
    eggShell(0.614, [7, 3], trim, [RIGHT_ANGLE + 0.36, RIGHT_ANGLE + 0.96], [-0.66, 0.66]),
    eggShell(0.624, [7, 1], a, [RIGHT_ANGLE + 0.33, RIGHT_ANGLE + 0.37], [-0.66, 0.66]),
    ...lightTubes(neon),
    ...playButton(0x14101e, b),
    ...streamerMouth(lash),
    ...ledVisor(neon, lash),
    ...front,
    ...neonHeadphones(neon, lash),
    ...cameraDrone(neon),
  ];
  return { p, hands: { c: SKIN } };
}

// Idol

const GOLD = 0xf2c23e;
const EDGE = 0xb0701c;
const PEARL = 0xfff2f8;
const PINK = 0xff5ab0;
const STAR = 0xffe46a;

/**
 * Ten points, 36 degrees apart, alternate between the full radius and radius * ratio, starting at
 * the top. For radius 0.1 and ratio 0.5 the first is (0, 0.1) and the second about (-0.029, 0.04).
 */
const starOutline = (radius: number, ratio: number): [x: number, y: number][] =>
  Array.from({ length: 10 }, (_, k) => {
    const [a, r] = [(k / 5) * Math.PI, k % 2 ? radius * ratio : radius];
    return [-r * Math.sin(a), r * Math.cos(a)];
  });

/** Flat, facing forward, and seen from behind as well. */
function flatStar(radius: number, ratio: number, color: PartColor, place: Placement): Parts {
  // The outline's first coordinate becomes z and x stays 0, which makes the star face forward.
  const points = starOutline(radius, ratio).map(([z, y]): Point3 => [0, y, z]);
  // The centre comes first and the top point is repeated at the end, so the last ray closes onto
  // the first.
  return placeParts([flatPolygon([[0, 0, 0], ...points, [0, radius, 0]], color)], place);
}

/**
 * The star with thickness, for the shades' frames and the winged star's body.
 */
const starPlate = (radius: number, thickness: number, ratio: number, color: PartColor, place: Placement = {}) =>
  coloredMesh(facingX(extrudedProfile(starOutline(radius, ratio), thickness, 0xffffff)), color, place);

/** A glint with four rays. */
const twinkle = (size: number, color: PartColor, point: Point3): Parts =>
  placeParts(
    [0, 1].map((k) =>
      coloredMesh(new OctahedronGeometry(size), color, { sx: 0.22, sy: k ? 0.22 : 1.5, sz: k ? 1.5 : 0.22 }),
    ),
    at(point, { ry: 0.5 }),
  );

/**
 * The path runs diagonally over the front. The star badge in goldenStar, at -0.4 and -0.42, lies
 * almost on it between the third and fourth pairs, so move them together.
 */
const SASH = [
  [0.18, -1.3],
  [-0.06, -1],
  [-0.3, -0.62],
  [-0.52, -0.15],
  [-0.66, 0.35],
  [-0.74, 0.85],
] as const;

/**
 * A smaller dark star lies in front of each frame star, leaving a glowing rim. The side arms are
 * two cords meeting at one point, to bend around the head.
 */
function starShades(frame: PartColor, lash: boolean): Parts {
  return [
    coloredMesh(boxPrim(0.03, 0.03, 0.12), frame, eggSpot(0.33, 0, 0.04)),
    ...SIDES.flatMap((s) => [
      starPlate(0.19, 0.04, 0.5, frame, eggSpot(0.3, 0.36 * s, 0.03)),
      ...flatStar(0.145, 0.5, 0x2a0e3a, eggSpot(0.3, 0.36 * s, 0.053)),
      eggBox([0.012, 0.05, 0.022], 0xffffff, [0.36, 0.36 * s - 0.05, 0.055], 0.6),
      cord(eggPoint(0.32, 0.66 * s, 0.04), eggPoint(0.32, s, 0.045), 0.014, GOLD),
      cord(eggPoint(0.32, s, 0.045), eggPoint(0.32, 1.32 * s, 0.04), 0.014, GOLD),
    ]),
    ...(lash
      ? lashBoxes(
          [
            [0.5, 0.56, 0.8],
            [0.44, 0.63, 1.2],
          ],
          [0.02, 0.075, 0.03],
          0.04,
          0x2a1a14,
        )
      : []),
  ];
}

/**
 * Adds to the base hair: swept tufts without lash; a fringe, bunches and a star clip with it.
 */
function idolHair(color: number, lash: boolean, star: PartColor): Parts {
  if (!lash) {
    return [
      ball(0.22, 0xfff6d0, { ...eggSpot(0.84, -0.05, -0.01), sx: 0.6, sy: 0.85, sz: 1.6 }, 8, 5),
      ball(0.16, 0xffe68a, { ...eggSpot(0.98, 0.1, 0), sx: 0.6, sy: 0.7, sz: 1.3 }, 7, 4),
      coloredMesh(conePrim(0.09, 0.22, 5).translate(0, 0.11, 0).rotateZ(-1), 0xfff6d0, eggSpot(0.78, 0.36, 0.03)),
    ];
  }
  return [
    ...fringe([color, color]),
    ...SIDES.flatMap((s) => {
      // An angle of 2.2 is past a right angle, so the bunches sit toward the back. The lower puff
      // is slightly darker and hangs below the upper one.
      const [x, y, z] = eggPoint(0.55, 2.2 * s, 0.1);
      return [
        ball(0.15, color, { x, y: y - 0.05, z, sx: 1, sy: 1.25, sz: 1 }, 8, 5),
        ball(0.1, hexScale(color, 0.9), { x: x - 0.02, y: y - 0.24, z: 1.02 * z, sx: 1, sy: 1.4, sz: 1 }, 7, 4),
      ];
    }),
    ...flatStar(0.08, 0.5, star, eggSpot(0.72, 0.62, 0.05)),
  ];
}

/**
 * Follows the neon headphones in layout, with fixed gold and pearl and a star on each cup.
 */
function idolHeadphones(lash: boolean, glow: PartColor, star: PartColor): Parts {
  return [
    coloredMesh(boxPrim(0.13, 0.05, 0.32), EDGE, { y: CROWN + bridgeLift(lash) }),
    ...SIDES.flatMap((s) => {
      // As the shell is 0.099 deep at its middle, the star at x 0.1 stays just outside it.
      const cup = [
        ball(0.18, PEARL, { sx: 0.55, sy: 1, sz: 1 }, 8, 6),
        facingRing(0.15, 0.022, 10, GOLD, { x: 0.065 }),
        coloredMesh(facingX(new RingGeometry(0.075, 0.12, 8)), glow, { x: 0.096 }),
        ...flatStar(0.065, 0.5, star, { x: 0.1 }),
      ];
      return [
        ...headphoneBand(s, bandOffset(lash), GOLD),
        ...placeParts(cup, eggSpot(0.3, RIGHT_ANGLE * s, 0.07)),
        ...(lash ? catEar(s, GOLD, glow) : []),
      ];
    }),
    ...microphoneBoom(GOLD, glow),
  ];
}

/**
 * The base height includes the bridge's lift, so the crown rises with the headphones when lash
 * thickens the hair.
 */
function idolCrown(lash: boolean, glow: PartColor): Parts {
  const y = CROWN + bridgeLift(lash) + 0.07;
  const gold = ultraGlow(GOLD, 1.25);
  return [
    coloredMesh(openCylinderPrim(0.15, 0.138, 0.09, 10), gold, { y }),
    coloredMesh(cylinderPrim(0.13, 0.13, 0.02, 10), EDGE, { y: y + 0.02 }),
    ...[0, 1, 2, 3, 4].flatMap((k) => {
      // Five spikes, 72 degrees apart. Jewels alternate by k, but with an odd count k = 4 and k =
      // 0 are neighbours of the same colour.
      const a = (2 * Math.PI * k) / 5;
      // Equals the band's upper radius, so the spikes stand on its rim. The band's top is at y +
      // 0.045 and the cones begin at y + 0.04, a small overlap that hides the seam.
      const spot = { x: 0.15 * Math.cos(a), z: 0.15 * Math.sin(a) };
      return [
        coloredMesh(conePrim(0.04, 0.12, 4), gold, { ...spot, y: y + 0.1 }),
        ball(0.025, k % 2 ? ultraGlow(CYAN, 1.4) : glow, { ...spot, y: y + 0.17 }, 4, 2),
      ];
    }),
    coloredMesh(new OctahedronGeometry(0.04), glow, { x: 0.16, y, sx: 0.5, sy: 1, sz: 1 }),
  ];
}

/**
 * Position, radius and turn about y for each star.
 */
const FLOATING_STARS: readonly (readonly [point: Point3, size: number, turn: number])[] = [
  [[0.25, 1.78, 0.55], 0.075, 0.3],
  [[-0.2, 1.92, -0.35], 0.06, -0.4],
  [[0.5, 1.6, -0.62], 0.055, 0.6],
  [[-0.45, 1.65, 0.6], 0.05, 0.1],
];

/**
 * Hovers near where the neon look has its camera, with the same turn, and carries its own lens and
 * red lamp.
 */
function wingedStar(glow: PartColor): Parts {
  // Modelled facing +x around the origin; the side mirrors one wing outline into two.
  const parts = [
    starPlate(0.15, 0.08, 0.5, GOLD),
    facingRing(0.055, 0.018, 8, glow, { x: 0.045 }),
    coloredMesh(alongX(cylinderPrim(0.045, 0.045, 0.02, 6)), 0x1a2a4a, { x: 0.05 }),
    ball(0.035, ultraGlow(0xff2a3a, 2.2), { y: 0.17 }, 4, 3),
    ...SIDES.map((s) =>
      flatPolygon(
        [
          [-0.02, 0.02, 0.08 * s],
          [-0.05, 0.2, 0.34 * s],
          [-0.04, 0.08, 0.36 * s],
          [-0.03, 0, 0.26 * s],
          [-0.02, -0.03, 0.14 * s],
        ],
        PEARL,
      ),
    ),
  ];
  return placeParts(parts, { x: DRONE[0] + 0.05, y: DRONE[1] + 0.06, z: DRONE[2], ry: -0.3 });
}

/**
 * Puts together the gold look. The colour argument appears only in the sash's inner strip;
 * everything else is fixed.
 */
function goldenStar(color: number, lash = false): BodyBuild {
  const glow = ultraGlow(PINK, 1.5);
  const star = ultraGlow(STAR, 1.7);
  const hair = lash ? 0xffb6d8 : 0xfff0b8;
  // Refined once and used for both strips below, which therefore run exactly along each other.
  const sash = finePath(SASH, 14);
  // The trim strip is narrower, 0.075 against 0.1, and 0.007 further out than the gold one, so
  // gold remains visible as an edge on both sides.
  const p = [
    ...streamerBase({
      jacket: GOLD,
      jacketSegments: [18, 9],
      collar: PEARL,
      hem: EDGE,
      cuff: PEARL,
      shoe: PEARL,
      sole: ultraGlow(GOLD, 1.25),
      hoodRim: EDGE,
      hoodSeam: PINK,
      hair,
      sequins: 0.35,
    }),
    pathStrip(sash, 0.1, 0.04, GOLD),
    pathStrip(sash, 0.075, 0.047, streamerTrim(color)),
    ...flatStar(0.08, 0.5, star, eggSpot(-0.4, -0.42, 0.075)),
    ball(0.028, PEARL, eggSpot(-0.2, 0.35, 0.04), 4, 3),
    ball(0.028, PEARL, eggSpot(-0.42, 0.42, 0.04), 4, 3),
    ...streamerMouth(lash),
    ...starShades(glow, lash),
    ...idolHair(hair, lash, star),
    ...idolHeadphones(lash, glow, star),
    ...idolCrown(lash, glow),
    ...FLOATING_STARS.flatMap(([point, size, ry]) => flatStar(size, 0.45, star, at(point, { ry }))),
    ...twinkle(0.06, ultraGlow(0xffffff, 1.6), [0.05, 2, 0.25]),
    ...twinkle(0.05, ultraGlow(0xffd0f0, 1.6), [0.55, 1.4, 0.72]),
    ...twinkle(0.045, ultraGlow(0xfff2a0, 1.6), [-0.5, 1.9, 0.15]),
    ...wingedStar(glow),
  ];
  return { p, hands: { c: SKIN } };
}

/**
 * Ids start with the class name and a dot, which the skin tests use to find a class's builders.
 */
export const STREAMER_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'streamer.neon': neonNight,
  'streamer.idol': goldenStar,
};
