/*
 * Builds two complete bodies for the mage: a brown one with cogwheels, a watch and an hourglass on
 * the hat, and a dark blue one with constellations and a ring of planets. Both start from
 * sageRobe, which makes torso, sleeves, hair or beard, glasses and face from a Palette, and then
 * add their own ornaments and hat. Things on the skirt take position and lean from robePlace, so
 * they follow its cone. Hats are modelled with the brim at height 0 and lifted to 1.74 as one
 * group.
 */
import { type BufferGeometry, ExtrudeGeometry, OctahedronGeometry, Shape, TorusGeometry } from 'three';
import { TAU } from '../../../core/math';
import { gearRing, heroFace, heroTorso, moustache } from '../heroes/body';
import {
  type BodyBuild,
  type BodyBuilder,
  HEAD_ANCHOR,
  hairBow,
  LIMB_OFF_ARM,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  OFF_HAND,
  openCylinderPrim,
  SHOULDER_Z,
  sphereZone,
  ultraGlow,
  WEAPON_HAND,
} from '../heroes/parts';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  headPoint,
  lerpPoint,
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

/** The mage as a sage of time under an hourglass, and as a sage of the stars with planets around his hat. */

/** What the robe of both is made of. */
interface Palette {
  readonly robe: number;
  readonly belt: number;
  readonly buckle: number;
  readonly hem: number;
  readonly cuff: number;
  readonly skin: number;
  /**
   * Colours the brows as well, even with `lash`, when no beard is drawn.
   */
  readonly beard: number;
  readonly hair: number;
  readonly frame: number;
}

// The robe

const BEARD: readonly (readonly [x: number, y: number, z: number, r: number])[] = [
  [0.3, 1.2, 0.2, 0.15],
  [0.3, 1.2, -0.2, 0.15],
  [0.36, 1.14, 0, 0.17],
  [0.38, 0.98, 0.1, 0.15],
  [0.38, 0.98, -0.1, 0.15],
  [0.42, 0.83, 0, 0.13],
  [0.45, 0.7, 0.03, 0.09],
];

function sleeve(side: number, { robe, cuff }: Palette): Parts {
  const shoulder: Point3 = [0, 1, SHOULDER_Z * side];
  const hand = side > 0 ? WEAPON_HAND : OFF_HAND;
  // `from` and `to` are fractions of the way from shoulder to hand. The cuff starts at 0.855,
  // where the sleeve has flared to about 0.156, with a radius of 0.163, so it wraps the sleeve's
  // end instead of vanishing in it.
  const on = (from: number, to: number, a: number, b: number, color: number): BufferGeometry =>
    tubeBetween(lerpPoint(shoulder, hand, from), lerpPoint(shoulder, hand, to), a, b, color, 8);
  return tagLimb(side > 0 ? LIMB_WEAPON_ARM : LIMB_OFF_ARM, [
    on(0.55, 0.88, 0.11, 0.16, robe),
    on(0.855, 0.895, 0.163, 0.169, cuff),
  ]);
}

function hairOrBeard({ hair, beard }: Palette, lash: boolean): Parts {
  if (lash) {
    // The last two angles leave a gap of 2.1 radians centred on π, which keeps the face free of
    // hair.
    const cap = sphereZone(0.445, 12, 8, 0, 2.3, Math.PI + 1.05, TAU - 2.1);
    return [
      coloredMesh(cap, hair, { y: HEAD_ANCHOR.y }),
      tubeBetween([-0.3, 1.4, 0], [-0.42, 0.72, 0], 0.32, 0.18, hair, 10),
    ];
  }
  // The pointed tip starts at the centre of the last beard ball, and its radius of 0.07 is hidden
  // in the ball's 0.09; move both together.
  return [
    ...BEARD.map(([x, y, z, r]) => coloredMesh(spherePrim(r, 8, 6), beard, { x, y, z })),
    tubeBetween([0.45, 0.7, 0.03], [0.5, 0.56, 0.08], 0.07, 0, beard, 6),
    ...moustache(HEAD_ANCHOR, -0.2, beard, 1.2),
  ];
}

function sageRobe(palette: Palette, lash: boolean): Parts {
  const { robe, belt, buckle, hem, skin, beard, frame } = palette;
  const glass = (side: number): BufferGeometry =>
    coloredMesh(
      new TorusGeometry(0.12, 0.016, 3, 10).rotateY(RIGHT_ANGLE),
      frame,
      headPoint(HEAD_ANCHOR, 0.1, 0.34 * side, 0.04),
    );
  return [
    ...heroTorso({ shirt: robe, robe, skin, belt, buckle, belly: null }),
    ...tagLimb(LIMB_ROBE, [coloredMesh(new TorusGeometry(0.5, 0.035, 3, 16), hem, { y: 0.07, rx: RIGHT_ANGLE })]),
    ...SIDES.flatMap((side) => sleeve(side, palette)),
    ...hairOrBeard(palette, lash),
    ...SIDES.map(glass),
    coloredMesh(boxPrim(0.02, 0.02, 0.06), frame, headPoint(HEAD_ANCHOR, 0.12, 0, 0.05)),
    ...heroFace(HEAD_ANCHOR, {
      skin,
      lash,
      brow: -0.25,
      browC: beard,
      browW: lash ? 1 : 1.4,
      cheek: true,
      nose: 0xf0a090,
      noseR: lash ? 0.06 : 0.085,
      mouth: lash ? 'smile' : 'none',
    }),
  ];
}

/** Radius of the robe's skirt at a height. */
const skirtAt = (y: number): number => 0.5 - (0.16 * (y - 0.05)) / 0.62;

/** Where a thing hangs on the skirt; its +x looks outward. */
function robePlace(azimuth: number, y: number, offset = 0): Placement {
  // The 0.008 keeps things from sinking into the cloth. At height 0.2 the skirt's radius is 0.461,
  // so an ornament without offset sits at 0.469.
  const r = skirtAt(y) + offset + 0.008;
  // A turn by -azimuth brings +x to the outward direction, since a positive turn about y carries
  // +x toward -z. The lean of 0.25 matches the skirt, which narrows by 0.16 over a height of 0.62;
  // a new slope in skirtAt needs a new lean here.
  return { x: r * Math.cos(azimuth), y, z: r * Math.sin(azimuth), ry: -azimuth, rz: 0.25 };
}
function robePoint(azimuth: number, y: number, offset: number): Point3 {
  const { x = 0, z = 0 } = robePlace(azimuth, y, offset);
  return [x, y, z];
}

/** A cogwheel that faces +x. */
const gearParts = (radius: number, teeth: number, color: number, hub = color): Parts => [
  ...placeParts(gearRing(radius, teeth, color), { rz: RIGHT_ANGLE, sx: 1, sy: 0.7, sz: 1 }),
  coloredMesh(new OctahedronGeometry(0.32 * radius), hub, { x: 0.025, sx: 0.6 }),
];

const lashAccessory = (color: number, own: number): Parts =>
  hairBow([-0.33, 1.42, 0.3], 2.3, color, own, [0.05, 0.08, 0.14, 0.08]);

// Time

const TIME = {
  trim: 0xe8b440,
  gear: 0x8a5a2a,
  small: 0xc88a3a,
  hat: 0xa8682a,
  glass: 0xcfe8f0,
  sand: 0xffd070,
} as const;
const TIME_ROBE: Palette = {
  robe: 0x7a4e2e,
  belt: 0x4e321c,
  buckle: TIME.trim,
  hem: TIME.trim,
  cuff: TIME.trim,
  skin: 0xf0c8a0,
  beard: 0xe8e0d0,
  hair: 0xb06a3a,
  frame: TIME.trim,
};

function hourglass(): Parts {
  const { trim, gear, glass, sand } = TIME;
  // The posts stand at 60, 180 and 300 degrees, so none blocks the view of the glass from the
  // front at +x. They run from 0.395 to 0.735, exactly between the inner faces of the two plates.
  const posts = [1, 3, 5].map((k) => {
    const a = (k * Math.PI) / 3;
    const on = (y: number): Point3 => [0.175 * Math.cos(a), y, 0.175 * Math.sin(a)];
    return tubeBetween(on(0.395), on(0.735), 0.016, 0.016, gear, 4);
  });
  const grain = ultraGlow(sand, 1.5);
  // The cones are 0.17 high, so centred at 0.48 and 0.65 their tips meet at 0.565. The sand is a
  // little wider than the glass around it, for example 0.058 against 0.053 at height 0.625, and so
  // shows on the outside.
  return [
    ...[0.3775, 0.7525].map((y) => coloredMesh(cylinderPrim(0.2, 0.2, 0.035, 8), trim, { y })),
    ...posts,
    coloredMesh(conePrim(0.15, 0.17, 8), glass, { y: 0.48 }),
    coloredMesh(conePrim(0.15, 0.17, 8), glass, { y: 0.65, rx: Math.PI }),
    coloredMesh(cylinderPrim(0.084, 0.157, 0.08, 8), grain, { y: 0.435 }),
    coloredMesh(cylinderPrim(0.058, 0.006, 0.06, 8), grain, { y: 0.595 }),
    coloredMesh(spherePrim(0.045, 5, 3), trim, { y: 0.805 }),
  ];
}

function hourglassHat(color: number): Parts {
  // The hat's wall goes in by 0.1 over a height of 0.36, a lean of about 0.27 radians, which lays
  // the gears flat against it.
  const slope = Math.atan2(0.1, 0.36);
  // Radius of the wall at height 0.2, plus 0.006 of clearance: 0.39 - 0.056 + 0.006 = 0.34. The
  // 0.36 here is the crown's height, but in the next line it is an azimuth; the two are
  // independent.
  const r = 0.39 - (0.1 * 0.2) / 0.36 + 0.006;
  const beside = { x: r * Math.cos(0.36), y: 0.2, z: r * Math.sin(0.36), ry: -0.36, rz: slope };
  return [
    coloredMesh(cylinderPrim(0.62, 0.64, 0.05, 14), TIME.hat),
    tubeBetween([0, 0, 0], [0, 0.36, 0], 0.39, 0.29, TIME.hat, 12),
    tubeBetween([0, 0.03, 0], [0, 0.13, 0], 0.396, 0.372, color, 12),
    ...placeParts(gearParts(0.085, 6, TIME.trim, TIME.gear), { x: 0.392, y: 0.085, rz: slope }),
    ...placeParts(gearParts(0.055, 5, TIME.small), beside),
    ...hourglass(),
  ];
}

/**
 * The dial is 0.04 thick in a case of 0.035, so it stands out by 0.0025 on either face. The hands
 * reach from x = 0.018 to 0.026 and thus rise out of the dial, which ends at 0.02.
 */
const pocketWatch = (): Parts => [
  coloredMesh(cylinderPrim(0.075, 0.075, 0.035, 12), TIME.trim, { rz: RIGHT_ANGLE }),
  coloredMesh(cylinderPrim(0.058, 0.058, 0.04, 12), 0xfaf4e4, { rz: RIGHT_ANGLE }),
  coloredMesh(boxPrim(0.008, 0.042, 0.009), 0x2a1a14, { x: 0.022, y: 0.018 }),
  coloredMesh(boxPrim(0.008, 0.009, 0.032), 0x2a1a14, { x: 0.022, z: 0.014 }),
  coloredMesh(new TorusGeometry(0.016, 0.006, 3, 7).rotateY(RIGHT_ANGLE), TIME.small, { y: 0.09 }),
];

function watchAndChain(): Parts {
  const place = robePlace(-0.5, 0.27, 0.02);
  // A tiny box serves as a probe: it goes through the same placement as the watch, and one of its
  // corners then tells where the watch's ring ended up. It is never added to the body, and its
  // size of 0.001 makes the choice of corner irrelevant.
  const top = placeParts([coloredMesh(boxPrim(0.001, 0.001, 0.001), 0, { y: 0.098 })], place)[0] as BufferGeometry;
  const at = top.getAttribute('position');
  const ring: Point3 = [at.getX(0), at.getY(0), at.getZ(0)];
  const hook: Point3 = [0.392 * Math.cos(-0.28), 0.47, 0.35 * Math.sin(-0.28)];
  // The chain's middle point. It lies slightly below the halfway height between the hook at 0.47
  // and the ring at about 0.365, so the two straight pieces seem to hang.
  const sag = robePoint(-0.4, 0.41, 0.028);
  return [
    ...placeParts(pocketWatch(), place),
    tubeBetween(hook, sag, 0.01, 0.01, TIME.small, 3),
    tubeBetween(sag, ring, 0.01, 0.01, TIME.small, 3),
  ];
}

function timeSage(color: number, lash = false): BodyBuild {
  // Each small gear sits 0.21 radians further round and 0.05 lower than its large one. That is
  // about 0.11 away, less than their radii of 0.075 and 0.05 together, so they appear to mesh. The
  // wide gap between -1.45 and 0.2 leaves room for the watch at -0.5.
  const gears = [0.2, 1.3, 2.45, -2.55, -1.45].flatMap((azimuth) => [
    ...placeParts(gearParts(0.075, 6, TIME.trim, TIME.gear), robePlace(azimuth, 0.2)),
    ...placeParts(gearParts(0.05, 5, TIME.small), robePlace(azimuth + 0.21, 0.15)),
  ]);
  const brooch = placeParts(gearParts(0.07, 6, TIME.trim, TIME.small), { x: 0.36, y: 0.98, rz: 0.12 });
  const p = [
    ...sageRobe(TIME_ROBE, lash),
    ...tagLimb(LIMB_ROBE, [...gears, ...watchAndChain()]),
    ...(lash ? [...brooch, ...lashAccessory(TIME.trim, color)] : []),
    ...placeParts(hourglassHat(color), { y: 1.74, rz: 0.05 }),
  ];
  return { p, hands: { c: TIME_ROBE.skin, s: TIME_ROBE.robe } };
}

// Stars

const SKY = { trim: 0xc8b8f0, cuff: 0x7a5ad8, hat: 0x232a66, star: 0xfff2b0, moon: 0xffe8a0, orbit: 0x9ab8f0 } as const;
const SKY_ROBE: Palette = {
  robe: 0x1c2250,
  belt: SKY.trim,
  buckle: SKY.trim,
  hem: SKY.trim,
  cuff: SKY.cuff,
  skin: 0xe8c0a0,
  beard: 0xd8dcf0,
  hair: 0x3a2a6a,
  frame: SKY.trim,
};

/** Facing +x; four long points and four short ones. */
function starPart(size: number, factor: number, at: Placement): BufferGeometry {
  const shape = new Shape();
  for (let k = 0; k < 8; k++) {
    // Corners come every 45 degrees and alternate between full size and 0.42 of it. A straight
    // edge between two points would pass at 0.71, so the outline draws in between them: for size
    // 0.1 it goes from (0, 0.1) to (0.03, 0.03).
    const [a, r] = [(k * Math.PI) / 4, k % 2 ? 0.42 * size : size];
    if (k) shape.lineTo(r * Math.sin(a), r * Math.cos(a));
    else shape.moveTo(0, r);
  }
  // Extrusion runs from 0 to the full depth, so moving back by half of it centres the star on the
  // point where it is placed.
  const star = new ExtrudeGeometry(shape, { depth: 0.6 * size, bevelEnabled: false }).translate(0, 0, -0.3 * size);
  return coloredMesh(star.rotateY(RIGHT_ANGLE), ultraGlow(SKY.star, factor), at);
}

type Edge = readonly [from: number, to: number];
/**
 * Joins neighbours in a row: 4 gives [0, 1], [1, 2], [2, 3]. A count of 0 or 1 gives no edges.
 */
const chainEdges = (count: number): Edge[] => Array.from({ length: count - 1 }, (_, k) => [k, k + 1]);

function constellation(points: readonly (readonly [azimuth: number, y: number])[], edges: readonly Edge[]): Parts {
  // Edges refer to these points by index, and stars use the same offset, so lines end in the
  // middle of their stars. An edge whose index has no point is left out.
  const at = points.map(([azimuth, y]) => robePoint(azimuth, y, 0.012));
  const lines = edges.flatMap(([from, to]) => {
    const [a, b] = [at[from], at[to]];
    return a && b ? [tubeBetween(a, b, 0.006, 0.006, SKY.orbit, 3)] : [];
  });
  const stars = points.map(([azimuth, y], k) =>
    starPart(k % 2 ? 0.032 : 0.042, 1.8, { ...robePlace(azimuth, y, 0.012), sx: 0.45, sy: 1, sz: 1 }),
  );
  return [...lines, ...stars];
}

/**
 * Rows hold the stars as azimuth and height, then the edges between them. In the first, star 1 is
 * a fork that links to 0, 2 and 3.
 */
const CONSTELLATIONS = [
  [[[0.22, 0.42], [0.45, 0.33], [0.38, 0.18], [0.72, 0.24], [0.88, 0.4]], [[0, 1], [1, 2], [1, 3], [3, 4]]],
  [[[-0.32, 0.3], [-0.58, 0.43], [-0.85, 0.32], [-1.05, 0.17]], chainEdges(4)],
  // A dipper, whose bowl closes on its fourth star
  [[[2.6, 0.42], [2.85, 0.38], [3.1, 0.4], [3.35, 0.33], [3.4, 0.17], [3.75, 0.16], [3.75, 0.31]], [...chainEdges(7), [6, 3]]],
] as const satisfies readonly (readonly [readonly (readonly [number, number])[], readonly Edge[]])[]; // biome-ignore format: one a line

/** A moon that opens upward, facing ±x; the inner circle is moved up by `offset`. */
function crescentShape(outer: number, inner: number, offset: number, depth: number, segments = 8): BufferGeometry {
  // Height at which the two circles cross; `h` is the crossing's distance from the middle. For
  // 0.15, 0.12 and 0.08 that is 0.0145 / 0.16 = 0.091, with `h` about 0.12. `offset` must not be
  // 0, as it is a divisor.
  const a = (outer ** 2 - inner ** 2 + offset ** 2) / (2 * offset);
  // The lower bound of 0 keeps the root from becoming NaN when the circles don't cross.
  const h = Math.sqrt(Math.max(0, outer ** 2 - a ** 2));
  const [from, turn] = [Math.atan2(a, h), Math.atan2(a - offset, h)];
  const shape = new Shape();
  for (let i = 0; i <= segments; i++) {
    // Runs clockwise from the right horn through the bottom to the left horn, ending at -π - from.
    const angle = from + ((-Math.PI - 2 * from) * i) / segments;
    shape[i ? 'lineTo' : 'moveTo'](outer * Math.cos(angle), outer * Math.sin(angle));
  }
  for (let i = 0; i <= segments; i++) {
    // Returns from the left horn to the right one along the underside of the inner circle, so the
    // outline closes where it began. Running the other way would trace the inner circle's top
    // instead.
    const angle = -Math.PI - turn + ((Math.PI + 2 * turn) * i) / segments;
    shape.lineTo(inner * Math.cos(angle), offset + inner * Math.sin(angle));
  }
  const moon = new ExtrudeGeometry(shape, { depth, bevelEnabled: false, curveSegments: 1 });
  return moon.translate(0, 0, -depth / 2).rotateY(RIGHT_ANGLE);
}

function planetRing(radius: number): Parts {
  const on = (azimuth: number): Point3 => [radius * Math.cos(azimuth), 0, radius * Math.sin(azimuth)];
  const planet = (r: number, color: number, factor: number, [x, y, z]: Point3): BufferGeometry =>
    coloredMesh(spherePrim(r, 6, 4), ultraGlow(color, factor), { x, y, z });
  // The ring is laid flat in its own geometry, before the placement applies. So `sy` in `tilted`
  // squashes its thickness and not its outline.
  const flat = (ring: number, tube: number, segments: number, color: PartColor, at: Placement = {}): BufferGeometry =>
    coloredMesh(new TorusGeometry(ring, tube, 3, segments).rotateX(RIGHT_ANGLE), color, at);
  // Kept by name because each is needed twice: for the planet, and for the ring or moon that goes
  // with it. The moon is 0.112 from its planet's centre, clear of their joint radii of 0.087.
  const [saturn, blue] = [on(-2.3), on(-0.75)];
  const tilted = { x: saturn[0], z: saturn[2], rx: 0.35, rz: 0.2, sx: 1, sy: 0.3, sz: 1 };
  return [
    flat(radius, 0.011, 24, ultraGlow(SKY.orbit, 1.2)),
    planet(0.085, 0xe8c07a, 1.25, saturn),
    flat(0.135, 0.022, 12, ultraGlow(0xf4e0b0, 1.25), tilted),
    planet(0.055, 0xe0603a, 1.3, on(2.2)),
    planet(0.065, 0x3ab0e0, 1.3, blue),
    planet(0.022, 0xe8ecf4, 1.4, [blue[0] + 0.03, 0.09, blue[2] - 0.06]),
  ];
}

function cosmosHat(color: number): Parts {
  const { hat, trim } = SKY;
  const thin = { sx: 0.5, sy: 1, sz: 1 };
  const moon = crescentShape(0.15, 0.12, 0.08, 0.04);
  // The crown bends where its two tubes meet, and a ball of the same radius, 0.21, fills the notch
  // there; another of 0.055 rounds off the tip. Where `sx` follows `...thin` it replaces the 0.5.
  return [
    coloredMesh(cylinderPrim(0.66, 0.68, 0.05, 16), hat),
    coloredMesh(openCylinderPrim(0.69, 0.69, 0.06, 16), trim),
    tubeBetween([0, 0, 0], [-0.05, 0.46, 0], 0.4, 0.21, hat, 12),
    coloredMesh(spherePrim(0.21, 8, 4), hat, { x: -0.05, y: 0.46 }),
    tubeBetween([-0.05, 0.46, 0], [-0.22, 0.74, 0], 0.21, 0.055, hat, 10),
    coloredMesh(spherePrim(0.055, 5, 3), hat, { x: -0.22, y: 0.74 }),
    tubeBetween([0, 0.03, 0], [0, 0.13, 0], 0.398, 0.376, color, 12),
    starPart(0.06, 1.8, { x: 0.4, y: 0.08, ...thin, sx: 0.45 }),
    starPart(0.05, 1.6, { x: 0.3, y: 0.28, z: 0.14, ...thin }),
    starPart(0.04, 1.6, { x: 0.16, y: 0.45, z: -0.14, ...thin }),
    starPart(0.035, 1.6, { x: -0.15, y: 0.6, z: 0.13, ...thin }),
    coloredMesh(moon, ultraGlow(SKY.moon, 1.5), { x: -0.25, y: 0.85, rz: 0.35 }),
    ...placeParts(planetRing(0.58), { x: -0.03, y: 0.3, rx: 0.28, rz: 0.12 }),
  ];
}

function starSage(color: number, lash = false): BodyBuild {
  const thin = { sx: 0.5, sy: 1, sz: 1 };
  // Built in either case but worn only with `lash`. `thin` comes after the head point in each
  // spread, so its scales hold.
  const worn = [
    starPart(0.045, 1.8, { ...headPoint(HEAD_ANCHOR, 0.55, -0.9, 0.035), ...thin }),
    starPart(0.035, 1.8, { ...headPoint(HEAD_ANCHOR, 0.35, -1.25, 0.035), ...thin }),
    starPart(0.07, 1.8, { x: 0.36, y: 0.98, ...thin, sx: 0.45 }),
    ...lashAccessory(SKY.cuff, color),
  ];
  const p = [
    ...sageRobe(SKY_ROBE, lash),
    starPart(0.065, 1.8, { x: 0.47, y: 0.5, ...thin, sx: 0.45 }),
    ...tagLimb(
      LIMB_ROBE,
      CONSTELLATIONS.flatMap(([points, edges]) => constellation(points, edges)),
    ),
    ...(lash ? worn : []),
    ...placeParts(cosmosHat(color), { y: 1.74, rz: 0.04 }),
  ];
  return { p, hands: { c: SKY_ROBE.skin, s: SKY_ROBE.robe } };
}

/**
 * The keys are plain strings to the type checker, so a misspelt one compiles and finds no builder
 * at run time.
 */
export const MAGE_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'mage.time': timeSage,
  'mage.cosmos': starSage,
};
