/*
 * Builds two alternative bodies for the pirate, a spectral captain and an admiral, by dressing an
 * egg-shaped body in nested shells. Places on the coat are given by a polar angle that grows
 * downward and an azimuth that is 0 at the front; coatPoint turns such a pair into a point, from
 * which coatNormal derives the outward direction. Shared pieces such as the face are reused, some
 * of them recoloured by swapping colour values. The two builders join everything into one list,
 * and the table at the end gives access to them.
 */
import { type BufferGeometry, CircleGeometry, Matrix4, TorusGeometry, Vector3 } from 'three';
import { alongX, at, cuffedHand, eggShell, eggSpot, facingX, type Span, shellZone } from '../heroes/egg';
import {
  type BodyBuild,
  type BodyBuilder,
  EGG_BODY,
  EGG_HAND,
  extrudedProfile,
  LIMB_HANDS,
  openCylinderPrim,
  ultraGlow,
} from '../heroes/parts';
import {
  type BrimProfile,
  bandana,
  coatPoint,
  cutlassHilt,
  GOLD,
  lapel,
  OFF_HAND,
  parrot,
  pirateBeard,
  pirateCurls,
  pirateEarring,
  pirateFace,
  pirateLegs,
  pirateTrim,
  plumedHat,
  SKIN,
  tricornBrim,
  tricornHat,
  waistSash,
} from '../heroes/pirate';
import { gridSurfaceByNormals } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexMix,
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
import { swapColors } from './kit';

/** The captain who went down with the ship and came back, and the one who was made an admiral. */

const COAT_STRETCH = 1.21;
const COAT_TOP = 1.7;
/** Half of the gap at the front. */
const COAT_OPENING = 0.5;
/**
 * Starts and ends at the opening, going round the back. The shirt span below reaches 0.05 further
 * than the opening on both sides, so it tucks under the coat's edges.
 */
const AROUND: Span = [COAT_OPENING, 2 * Math.PI - COAT_OPENING];
const FRONT: Span = [-0.55, 0.55];

const ball = (radius: number, color: PartColor, place: Placement, around = 6, down = 4): BufferGeometry =>
  coloredMesh(spherePrim(radius, around, down), color, place);

/**
 * The height above the body's centre is weighted down to 0.7, which flattens the direction. The
 * result isn't of unit length, so code that measures with it has to normalize.
 */
const coatNormal = ([x, y, z]: Point3): Point3 => [x, (y - EGG_BODY.y) * 0.7, z];

const coatShell = (radius: number, segments: readonly [number, number], color: number, polar: Span, span: Span) =>
  eggShell(radius, segments, color, polar, span, COAT_STRETCH);

/** Open at the front like the coat under it. */
function beltBand(radiusTop: number, radiusBottom: number, height: number, color: PartColor, y: number) {
  // This half gap is wider than the coat's 0.5. On the cylinder the front is at half pi, the same
  // direction as -1.5 pi, so the band starts 0.95 past it and stops 0.95 before it.
  const open = 0.95;
  const band = openCylinderPrim(radiusTop, radiusBottom, height, 14, open - 1.5 * Math.PI, 2 * (Math.PI - open));
  return coloredMesh(band, color, { y });
}

/** A ribbon that lies on the coat. */
function coatTrim(
  path: readonly (readonly [polar: number, azimuth: number])[],
  half: number,
  out: number,
  color: PartColor,
) {
  const points = path.map(([polar, azimuth]) => new Vector3(...coatPoint(polar, azimuth, out)));
  const normals = points.map(({ x, y, z }) => coatNormal([x, y, z]));
  const edge = (side: number): Point3[] =>
    points.map((point, k) => {
      // The direction runs from the previous point to the next; the clamped indices make the ends
      // use themselves and their one neighbour. Its cross product with the normal points sideways,
      // at right angles to the path. A path of one point would have no direction.
      const along = new Vector3().subVectors(
        points[Math.min(points.length - 1, k + 1)] ?? point,
        points[Math.max(0, k - 1)] ?? point,
      );
      const across = along.cross(new Vector3(...(normals[k] ?? [1, 0, 0]))).normalize();
      return point
        .clone()
        .addScaledVector(across, half * side)
        .toArray();
    });
  return gridSurfaceByNormals([edge(-1), edge(1)], [normals, normals], color);
}

// Ghost

const GHOST_SKIN = 0xa4e6c8;
const GHOST_COAT = 0x2c6a56;
const GHOST_HEM = 0x3c7a64;
const GHOST_LAPEL = 0x5cb492;
const GHOST_HAT = 0x1c3a34;
const GHOST_BEARD = 0xd4f6e6;
const GHOST_HAIR = 0x8adcc0;
const GHOST_GOLD = 0xb4bc5a;
const BONE = 0xeceeda;
const IRON = 0x6c7a7c;

const ghostGlow = (): PartColor => ultraGlow(0x6affb0, 1.7);

/** Drops of the torn hem, around from the weapon side. */
const TATTERS = [0.42, 0.14, 0.3, 0.08, 0.46, 0.18, 0.36, 0.1, 0.44, 0.16, 0.28, 0.06, 0.4, 0.12, 0.34];

function tornHem(): BufferGeometry {
  // Spreads the drops evenly, with the first and last exactly on the coat's front edges: 15 values
  // give 14 steps of about 0.377 radians.
  const azimuths = TATTERS.map((_, k) => COAT_OPENING + ((AROUND[1] - AROUND[0]) * k) / (TATTERS.length - 1));
  // The coat shell ends at 1.7 + 0.72 = 2.42, so starting at 2.41 hides the seam. A drop of 0.42
  // brings the lower edge to 2.84, one of 0.06 to 2.48.
  const top = azimuths.map((azimuth) => coatPoint(2.41, azimuth));
  const low = azimuths.map((azimuth, k) => coatPoint(2.42 + (TATTERS[k] ?? 0), azimuth, 0.012));
  return gridSurfaceByNormals([top, low], [top.map(coatNormal), low.map(coatNormal)], GHOST_HEM);
}

/** Long along the chain; a flat one lies on what is under it, the others stand on edge. */
function chainLink(point: Point3, tangent: Vector3, normal: Vector3, flat: boolean): BufferGeometry {
  const along = tangent.clone().normalize();
  const across = normal.clone().cross(along).normalize();
  const out = along.clone().cross(across);
  const link = coloredMesh(new TorusGeometry(0.05, 0.016, 4, 8), IRON, { sx: 1.5, sy: 1, sz: 1 });
  // The torus lies in its xy plane, so the third column is the axis of the ring: outward for a
  // flat link, sideways for one on edge. The negated column keeps that second basis right-handed,
  // as along cross out is minus across.
  const turn = flat
    ? new Matrix4().makeBasis(along, across, out)
    : new Matrix4().makeBasis(along, out, across.negate());
  return link.applyMatrix4(turn.setPosition(...point));
}

function coatChain(): Parts {
  const points = Array.from({ length: 6 }, (_, k) => coatPoint(1.72 + 0.128 * k, -0.62 - 0.24 * k, 0.03));
  return points.map((point, k) => {
    const [from, to] = [points[Math.max(0, k - 1)] ?? point, points[Math.min(5, k + 1)] ?? point];
    const tangent = new Vector3(...to).sub(new Vector3(...from));
    return chainLink(point, tangent, new Vector3(...coatNormal(point)), k % 2 === 0);
  });
}

function wristShackle(): Parts {
  const [x, y, z]: Point3 = [0.24, 0.54, -0.6];
  const [down, out] = [new Vector3(0, 1, 0), new Vector3(0, 0, -1)];
  // The links are 2 * 1.5 * 0.066 = 0.198 long and hang 0.12 apart, so the two overlap and, being
  // turned against each other, seem threaded.
  return tagLimb(LIMB_HANDS, [
    coloredMesh(openCylinderPrim(0.118, 0.118, 0.06, 9), IRON, { x: x + 0.03, y: y + 0.02, z, rx: -RIGHT_ANGLE }),
    chainLink([x - 0.02, y - 0.13, z - 0.03], down, out, true),
    chainLink([x - 0.03, y - 0.25, z - 0.03], down, out, false),
  ]);
}

function ghostFace(lash: boolean): Parts {
  // The left values have to match the colours that pirateFace paints with, including the darker
  // skin shade, which is computed again here. White turns dark while the near-black 0x1a1410
  // starts to glow.
  const face = swapColors(pirateFace(lash), [
    [SKIN, GHOST_SKIN],
    [hexScale(SKIN, 0.92), hexScale(GHOST_SKIN, 0.9)],
    [0xffffff, 0x1c2a26],
    [0x1a1410, ghostGlow()],
    [0x5a1e1e, 0x1e3a32],
    [0x8a1c26, 0x3a2a4a],
    [0xc0283a, 0x6a4a8a],
    [0x231a16, GHOST_BEARD],
    [0x3a2418, GHOST_HAIR],
    [0xfffaf0, 0xd8e4c8],
  ]);
  return [...face, ball(0.03, ghostGlow(), eggSpot(0.34, 0.35, 0.06), 5, 3)];
}

function ghostTricorn(): Parts {
  const hat = swapColors(tricornHat(), [
    [0x1e1c22, GHOST_HAT],
    [0xf2c23e, GHOST_GOLD],
    [0xfaf6ea, BONE],
  ]);
  const pupils = SIDES.map((s) => ball(0.019, ghostGlow(), { x: 0.06, y: 0.025, z: 0.042 * s }, 5, 3));
  return [...hat, ...placeParts(pupils, { x: 0.356, y: 0.187, rz: 0.4 })];
}

/**
 * Built upright around its own spine, skull at y 0.36, and moved to the shoulder by ghostCaptain.
 * The glowing eyes reach x 0.148 against 0.136 for the dark balls around them, so they show in
 * front.
 */
function boneParrot(): Parts {
  const bone = (radius: number, length: number, place: Placement): BufferGeometry =>
    coloredMesh(conePrim(radius, length, 4), BONE, place);
  return [
    ball(0.105, BONE, { x: 0.03, y: 0.36 }, 8, 6),
    bone(0.045, 0.12, { x: 0.15, y: 0.33, rz: -2 }),
    tubeBetween([0, 0.08, 0], [0.02, 0.3, 0], 0.022, 0.02, BONE, 5),
    ...[0.14, 0.2, 0.26].map((y) =>
      coloredMesh(new TorusGeometry(0.075, 0.014, 3, 8), BONE, { y, rx: RIGHT_ANGLE, sx: 1.2, sy: 1, sz: 1 }),
    ),
    coloredMesh(boxPrim(0.025, 0.14, 0.025), BONE, { x: 0.085, y: 0.19, rz: 0.15 }),
    bone(0.025, 0.24, { x: -0.13, z: -0.02, rz: 2.5 }),
    bone(0.022, 0.2, { x: -0.12, y: 0.02, z: 0.03, rz: 2.3 }),
    ...SIDES.flatMap((s) => [
      ball(0.036, 0x1a2420, { x: 0.1, y: 0.39, z: 0.055 * s }, 5, 3),
      ball(0.02, ghostGlow(), { x: 0.128, y: 0.39, z: 0.064 * s }, 4, 3),
      tubeBetween([0.02, 0.24, 0.08 * s], [-0.1, 0.18, 0.17 * s], 0.016, 0.013, BONE, 4),
      bone(0.018, 0.2, { x: -0.17, y: 0.14, z: 0.17 * s, rx: 0.2 * s, rz: 2.1 }),
    ]),
  ];
}

function ghostHat(lash: boolean, trim: number): Parts {
  if (!lash) return placeParts(ghostTricorn(), { y: 1.325, rz: 0.04 });
  const hat = swapColors(plumedHat(GHOST_LAPEL, trim), [
    [0x1e1c22, GHOST_HAT],
    [0xf2c23e, GHOST_GOLD],
    [0xf8f2e4, 0xcfeee0],
  ]);
  return placeParts(hat, { y: 1.325, rz: 0.06 });
}

function ghostCaptain(color: number, lash = false): BodyBuild {
  const trim = hexMix(pirateTrim(color), 0x6affb0, 0.2);
  const sleeve = hexScale(GHOST_LAPEL, 0.8);
  // The shells are nested by radius, coat 0.6, shirt 0.59, underlayer 0.585 and skin 0.58, so they
  // don't fight for the same surface. Their ranges overlap too: the underlayer starts at 2.32,
  // before the shirt ends at 2.37 and the coat at 2.42.
  const p = [
    eggShell(0.58, [14, 6], GHOST_SKIN, [0.55, 1.95]),
    coatShell(0.6, [14, 4], GHOST_COAT, [COAT_TOP, COAT_TOP + 0.72], AROUND),
    tornHem(),
    coatShell(0.59, [5, 4], 0xc4e6d4, [1.75, 2.37], FRONT),
    coatShell(0.585, [12, 3], 0x20423a, [2.32, Math.PI], [-Math.PI, Math.PI]),
    ...SIDES.flatMap((s) => [lapel(s, GHOST_LAPEL), ball(0.032, GHOST_GOLD, at(coatPoint(2, 0.82 * s, 0.012)))]),
    beltBand(0.635, 0.6, 0.13, hexScale(GHOST_COAT, 0.72), 0.71),
    ...waistSash(trim),
    ...coatChain(),
    ...pirateLegs(0x1e2622, GHOST_GOLD, 0x2a2a20),
    ...cutlassHilt(0x8a9284, IRON, 0x1c2622),
    ...cuffedHand(EGG_HAND, GHOST_SKIN, sleeve, [0.12, 0.1]),
    ...cuffedHand(OFF_HAND, GHOST_SKIN, sleeve, [0.12, 0.1]),
    ...wristShackle(),
    ...ghostFace(lash),
    ...(lash ? pirateCurls(GHOST_HAIR) : pirateBeard(GHOST_BEARD, [GHOST_GOLD, trim], [0.165, 0.38, 0.4725])),
    pirateEarring(lash, GHOST_GOLD),
    ...bandana(trim),
    ...ghostHat(lash, trim),
    ...placeParts(boneParrot(), { x: 0.02, y: 0.83, z: 0.6, rx: 0.12 }),
  ];
  return { p, hands: { c: GHOST_SKIN, s: sleeve } };
}

// Admiral

const NAVY = 0x1c3078;
const WHITE = 0xf6f4ee;
const SILVER = 0xdfe4ea;
const HAT = 0x141f4c;

/** High before and behind, pointed at the sides. */
const bicorneProfile: BrimProfile = (azimuth) => {
  // Equals the squared sine of the azimuth: 0 at the front and back, 1 at the sides. In front the
  // rim is at radius 0.38 and height 0.45, at the sides at 0.81 and 0.05. As it stays within 0 to
  // 1, the fractional powers below never get a negative base.
  const point = (1 - Math.cos(2 * azimuth)) / 2;
  const reach = 0.42 + 0.36 * point ** 0.6;
  const rise = 0.05 + 0.4 * (1 - point) ** 0.8;
  const edge = reach + 0.03 * point - 0.04 * (1 - point);
  return [
    [0.36, 0],
    [reach - 0.03, 0.02 + 0.06 * rise],
    [edge - 0.012 * (1 - point), rise - 0.045],
    [edge, rise],
  ];
};

function cockade(color: number, lash: boolean): Parts {
  const [azimuth, y] = [-0.28, 0.22];
  const [, low = [0, 0], high = [0, 1]] = bicorneProfile(azimuth);
  // Finds the brim's radius at the cockade's height by interpolating between the profile's second
  // and third points, about 0.46 here, and adds 0.03 to stand clear. The cockade follows when the
  // profile changes.
  const radius = low[0] + ((high[0] - low[0]) * (y - low[1])) / (high[1] - low[1]) + 0.03;
  const spot = (out: number, up = 0): Placement => ({
    x: (radius + out) * Math.cos(azimuth),
    y: y + up,
    z: (radius + out) * Math.sin(azimuth),
    ry: -azimuth,
  });
  return [
    coloredMesh(alongX(cylinderPrim(0.075, 0.075, 0.02, 9)), color, spot(0)),
    coloredMesh(facingX(new CircleGeometry(0.045, 9)), WHITE, spot(0.012)),
    ball(0.024, GOLD, spot(0.02), 5, 3),
    coloredMesh(boxPrim(0.016, 0.2, 0.035), GOLD, spot(0, 0.06)),
    ...(lash ? [ball(0.075, 0xffffff, { ...spot(0, 0.17), sx: 0.7, sy: 1.3, sz: 1 }, 7, 5)] : []),
  ];
}

function bicorne(color: number, lash: boolean): Parts {
  const parts = [
    coloredMesh(shellZone(0.4, [14, 4], [0, RIGHT_ANGLE]), HAT, { sy: 0.95 }),
    ...tricornBrim(bicorneProfile, 28, 0.03, [HAT, HAT, GOLD], HAT, GOLD, [0, 1, 2, 3], 0.3),
    ...SIDES.map((s) => coloredMesh(conePrim(0.04, 0.12, 5), GOLD, { z: 0.8 * s, rx: 1.9 * s })),
    ...cockade(color, lash),
  ];
  return placeParts(parts, { y: 1.325, rz: 0.05 });
}

/** Points outward along +x, its tassels hang over the edge. */
function epaulette(): Parts {
  // Nine tassels cover the outer half circle from -1.6 to 1.6 radians. Their lower ends are 1.12
  // times as far out, which makes them flare.
  const tassels = Array.from({ length: 9 }, (_, k) => {
    const a = -1.6 + 0.4 * k;
    const [x, z] = [0.165 * Math.cos(a), 0.165 * Math.sin(a)];
    return tubeBetween([x, 0.01, z], [1.12 * x, -0.11, 1.12 * z], 0.022, 0.018, k % 2 ? GOLD : 0xd8a02e, 4);
  });
  return [
    coloredMesh(shellZone(0.17, [10, 3], [0, RIGHT_ANGLE]), GOLD, { sx: 1, sy: 0.4, sz: 1 }),
    coloredMesh(new TorusGeometry(0.165, 0.026, 4, 14), 0xffe08a, { rx: RIGHT_ANGLE }),
    ...tassels,
  ];
}

function medals(): Parts {
  const rows: readonly (readonly [ribbon: number, medal: number])[] = [
    [0xd83a3a, GOLD],
    [0x3a6ad8, SILVER],
    [0xf0f0f0, GOLD],
  ];
  // Ten corners alternate between radius 0.075 and 0.032, a tenth of a turn apart, which gives a
  // five-pointed star with a point up.
  const star = Array.from({ length: 10 }, (_, k): [number, number] => {
    const [a, r] = [(k * Math.PI) / 5, k % 2 ? 0.032 : 0.075];
    return [r * Math.sin(a), r * Math.cos(a)];
  });
  return [
    ...rows.flatMap(([ribbon, medal], k) => {
      // The rows sit at -0.62, -0.75 and -0.88, beyond the coat's edge at -0.5. Each part turns by
      // the opposite angle to face outward; the star below shares the middle one.
      const azimuth = -(0.62 + 0.13 * k);
      return [
        coloredMesh(
          boxPrim(0.02, 0.07, 0.06),
          ribbon,
          at(coatPoint(1.94, azimuth, 0.022), { ry: -azimuth, rz: -0.25 }),
        ),
        coloredMesh(
          alongX(cylinderPrim(0.034, 0.034, 0.012, 8)),
          medal,
          at(coatPoint(2.06, azimuth, 0.026), { ry: -azimuth, rz: -0.4 }),
        ),
      ];
    }),
    coloredMesh(
      facingX(extrudedProfile(star, 0.014, SILVER)),
      SILVER,
      at(coatPoint(2.28, -0.75, 0.026), { ry: 0.75, rz: -0.45 }),
    ),
  ];
}

/**
 * Polar angle and azimuth of the points along the sash: it starts high on the weapon side, crosses
 * the front at 2.18 and ends low on the other side.
 */
const SASH = [
  [1.65, 1.25],
  [1.82, 0.85],
  [2, 0.42],
  [2.18, 0],
  [2.34, -0.42],
  [2.48, -0.85],
  [2.56, -1.2],
] as const;

function admiralCoat(trim: number): Parts {
  const lapelEdge = (s: number): (readonly [number, number])[] => [
    [1.68, (COAT_OPENING + 0.37) * s],
    [1.9, (COAT_OPENING + 0.25) * s],
    [2.15, (COAT_OPENING + 0.11) * s],
  ];
  return [
    coatShell(0.6, [16, 6], NAVY, [COAT_TOP, Math.PI], AROUND),
    coatShell(0.59, [5, 4], WHITE, [1.75, 2.37], FRONT),
    coatShell(0.585, [5, 3], 0xe6e2d8, [2.37, Math.PI], FRONT),
    ...SIDES.flatMap((s) => [
      lapel(s, WHITE),
      coatTrim(lapelEdge(s), 0.016, 0.02, GOLD),
      ...[2.06, 2.22, 2.38].map((polar) => ball(0.03, GOLD, at(coatPoint(polar, 0.6 * s, 0.014)), 5, 3)),
    ]),
    beltBand(0.635, 0.6, 0.13, hexScale(NAVY, 0.7), 0.71),
    beltBand(0.64, 0.64, 0.03, GOLD, 0.78),
    coatTrim(SASH, 0.05, 0.03, trim),
    coloredMesh(new TorusGeometry(0.535, 0.035, 4, 18), GOLD, { y: 0.36, rx: RIGHT_ANGLE, sx: 1, sy: 1, sz: 1.15 }),
    coloredMesh(boxPrim(0.04, 0.1, 0.12), 0xffe08a, { x: 0.56, y: 0.36 }),
    ...medals(),
  ];
}

/**
 * For the epaulettes, eggSpot gives the place, while the rz and rx written after it override its
 * tilt. In the face one colour becomes silver, the same one that ghostFace turns into its beard
 * colour.
 */
function admiral(color: number, lash = false): BodyBuild {
  const trim = pirateTrim(color);
  const p = [
    eggShell(0.58, [14, 6], SKIN, [0.55, 1.95]),
    ...admiralCoat(trim),
    ...pirateLegs(0x101528, GOLD, WHITE),
    ...cutlassHilt(0x6a3a1a, GOLD, 0x121218),
    ...cuffedHand(EGG_HAND, WHITE, GOLD, [0.12, 0.1]),
    ...cuffedHand(OFF_HAND, WHITE, GOLD, [0.12, 0.1]),
    ...SIDES.flatMap((s) => placeParts(epaulette(), { ...eggSpot(0.22, 1.42 * s, 0.03), rz: 0, rx: 0.25 * s })),
    ...swapColors(pirateFace(lash), [[0x231a16, SILVER]]),
    ...(lash ? pirateCurls(0x2a1a12) : pirateBeard(SILVER, [GOLD, GOLD], [0.165, 0.28, 0.5175])),
    pirateEarring(lash, GOLD),
    ...bicorne(trim, lash),
    ...placeParts(parrot(), { y: 0.9, z: 0.62, rx: 0.12 }),
  ];
  return { p, hands: { c: WHITE, s: GOLD } };
}

export const PIRATE_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'pirate.ghost': ghostCaptain,
  'pirate.admiral': admiral,
};
