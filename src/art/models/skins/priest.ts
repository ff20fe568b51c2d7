/*
 * Builds two bodies for the priest by laying ornaments over the shared dress. Each builder hands
 * its palette and a chest seal to priestDress, then adds its own decorations, and returns one flat
 * list of parts together with the shared hand colours. Compound ornaments such as the halos and
 * medallion are modelled around the origin and moved into place as a group, so their inner offsets
 * are local. The lash switch swaps the neck clasp for a veil and head jewel and is passed on to
 * the dress and the back emblem. The table at the end ties skin ids to the builders.
 */
import { type BufferGeometry, ExtrudeGeometry, Path, Shape, ShapeGeometry, TorusGeometry, Vector2 } from 'three';
import { TAU } from '../../../core/math';
import { flipWinding } from '../heroes/cloth';
import { alongX, eggSpot, facingX } from '../heroes/egg';
import { type BodyBuild, type BodyBuilder, openCylinderPrim, ultraGlow } from '../heroes/parts';
import {
  circlet,
  copePoint,
  neckClasp,
  PRIEST_HANDS,
  type PriestCloth,
  placeBackEmblem,
  priestDress,
  priestGem,
  priestVeil,
  robeRadius,
  stoleStrip,
  sunburstShape,
} from '../heroes/priest';
import {
  coloredMesh,
  cylinderPrim,
  loosened,
  type PartColor,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  SIDES,
  tubeBetween,
} from '../kit';

/** The priest under a crescent moon, in navy and silver, and as an oracle in front of the sun. */

/** The points of a wheel whose radius goes through a list again and again. */
const wheel = (radii: readonly number[], times: number, turn = 0): Vector2[] =>
  Array.from({ length: times * radii.length }, (_, k) => {
    // The full turn is split evenly over all points, so two radii taken 5 times give 10 points 36
    // degrees apart, alternating between tip and valley.
    const angle = turn + (TAU * k) / (times * radii.length);
    const radius = radii[k % radii.length] ?? 0;
    return new Vector2(radius * Math.cos(angle), radius * Math.sin(angle));
  });

/** Flat, five rays; faces forward. */
const star = (size: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(facingX(new ShapeGeometry(new Shape(wheel([1.8 * size, 0.8 * size], 5, Math.PI / 2)))), color, at);

const disc = (radius: number, segments: number): BufferGeometry => alongX(cylinderPrim(radius, radius, 0.03, segments));

// Moon

/** What a circle leaves of a larger one when it stands `shift` higher: horns up, flat, facing forward. */
function crescent(outer: number, inner: number, shift: number, steps = 9): BufferGeometry {
  // Height above the outer centre at which the two circles cross. For 0.27, 0.235 and 0.11 it is
  // about 0.135, with the horns 0.234 to either side. The shift is a divisor, so it must not be
  // zero.
  const meet = (outer ** 2 - inner ** 2 + shift ** 2) / (2 * shift);
  const half = Math.sqrt(Math.max(0, outer ** 2 - meet ** 2));
  // Both angles belong to the right horn, seen from the outer and from the inner centre: about 30
  // and 6 degrees in that example.
  const [low, high] = [Math.atan2(meet, half), Math.atan2(meet - shift, half)];
  const arc = (radius: number, y: number, from: number, sweep: number): Vector2[] =>
    Array.from({ length: steps + 1 }, (_, i) => {
      const angle = from + (i / steps) * sweep;
      return new Vector2(radius * Math.cos(angle), y + radius * Math.sin(angle));
    });
  // The outer arc runs clockwise from the right horn under the moon to the left one, 240 degrees
  // in the example. The inner arc returns the other way, so the outline closes without crossing
  // itself.
  const outline = [
    ...arc(outer, 0, low, -(Math.PI + 2 * low)),
    // The horns are in the outer arc already.
    ...arc(inner, shift, -Math.PI - high, Math.PI + 2 * high).slice(1, -1),
  ];
  return facingX(new ShapeGeometry(new Shape(outline)));
}

/** Seen from both sides, and as bright as if it lay under the sky. */
function hangingCrescent(color: PartColor): Parts {
  const face = crescent(0.27, 0.235, 0.11);
  const sides = [loosened(face), flipWinding(loosened(face))];
  return sides.map((side, i) => {
    const normal = side.getAttribute('normal');
    // Upward normals on both faces make the shading independent of which side is seen. The faces
    // stand 0.04 apart so that they do not flicker through each other.
    for (let k = 0; k < normal.count; k++) normal.setXYZ(k, 0, 1, 0);
    return coloredMesh(side, color, { x: i ? -0.02 : 0.02 });
  });
}

const SILVER = 0xccd6ea;
const MIDNIGHT = 0x1c2a62;
const MOON_SETTING = 0x8f9cc4;
const MOON_GEM = 0x8fd0ff;
const STAR = 0xffdc6a;
const PALE_STAR = 0xe6eeff;

const MOON_CLOTH: PriestCloth = {
  robe: 0x34489a,
  cope: MIDNIGHT,
  sleeve: MIDNIGHT,
  rim: SILVER,
  bands: [SILVER, MIDNIGHT, MIDNIGHT],
  buckle: MOON_SETTING,
  gem: MOON_GEM,
  sandal: 0x5a5a78,
  stole: [0x151a40, SILVER],
  hair: 0xd4d6ec,
};

/**
 * Height, angle around the body and size. The angle is mirrored for the other side, and sizes
 * above 0.9 take the warmer of the two star colours.
 */
const STOLE_STARS: readonly Point3[] = [
  [0.02, 1, 1],
  [-0.2, 0.77, 0.8],
  [-0.4, 0.645, 1.1],
  [-0.58, 0.57, 0.85],
];

const stoleStars = (): Parts =>
  SIDES.flatMap((side) =>
    STOLE_STARS.map(([up, around, size]) => {
      const color = ultraGlow(size > 0.9 ? STAR : PALE_STAR, 1.3);
      return star(0.03 * size, color, { ...eggSpot(up, around * side, 0.062), rx: 0.4 * side });
    }),
  );

/**
 * Row and column in the grid of points that priestVeil returns. A pair has to name a point off the
 * vertical axis, because the distance from that axis is a divisor below.
 */
const VEIL_STARS = [
  [1, 3],
  [2, 6],
  [3, 2],
  [3, 5],
  [4, 4],
] as const;

function starryVeil(): Parts {
  const { p, rows } = priestVeil(0xd6dbf6, SILVER);
  const stars = VEIL_STARS.map(([row, column]) => {
    const [x, y, z] = rows[row]?.[column] ?? [0, 0, 0];
    // Pushes the star 0.012 outwards whatever its distance from the axis: at 0.4 the factor is
    // 1.03, which gives 0.412. Without the gap it would lie in the cloth.
    const out = 1 + 0.012 / Math.hypot(x, z);
    // A positive turn about y carries +x towards -z, hence the minus sign that makes the star look
    // away from the axis.
    return star(0.026, ultraGlow(STAR, 1.3), { x: x * out, y, z: z * out, ry: -Math.atan2(z, x) });
  });
  return [...p, ...stars];
}

function moonPriest(color: number, lash = false): BodyBuild {
  const seal = [
    coloredMesh(crescent(0.06, 0.05, 0.03, 6), SILVER, { x: 0.045 }),
    star(0.022, ultraGlow(STAR, 1.6), { x: 0.046, y: 0.07, z: 0.05 }),
  ];
  const emblem = [
    // The veil is as pale as silver.
    coloredMesh(crescent(0.13, 0.11, 0.06, 8), lash ? MIDNIGHT : SILVER),
    star(0.035, ultraGlow(STAR, 1.6), { x: 0.004, y: 0.1, z: 0.08 }),
  ];
  // Modelled around the origin and lifted above the head as one piece further down, where it also
  // gets its tilt of 0.42 radians.
  const halo = [
    ...hangingCrescent(ultraGlow(PALE_STAR, 1.45)),
    // Seen from behind as well.
    ...[0, Math.PI].flatMap((ry) => [
      star(0.05, ultraGlow(STAR, 1.5), { y: 0.3, z: 0.24, ry }),
      star(0.035, ultraGlow(STAR, 1.5), { y: 0.36, z: -0.2, ry }),
    ]),
  ];
  const p = [
    ...priestDress(color, lash, MOON_CLOTH, seal),
    ...stoleStars(),
    ...placeBackEmblem(emblem, lash),
    ...(lash ? [...circlet(SILVER, MOON_GEM), ...starryVeil()] : neckClasp(MOON_SETTING, MOON_GEM)),
    ...placeParts(halo, { x: -0.16, y: 1.9, rz: 0.42 }),
  ];
  return { p, hands: PRIEST_HANDS };
}

// Sun

const SUN_GOLD = 0xf6b42c;
const SUN_GEM = 0xff6a28;
const RAY = 0xffe27a;

const SUN_CLOTH: PriestCloth = {
  robe: 0xfff4dc,
  cope: 0xfff8ea,
  sleeve: SUN_GOLD,
  rim: SUN_GOLD,
  bands: [SUN_GOLD, SUN_GOLD, SUN_GOLD],
  buckle: 0xb8741a,
  gem: SUN_GEM,
  sandal: 0xc8922a,
  stole: [SUN_GOLD, SUN_GEM],
  hair: 0xc8842e,
};

const sunDisc = (radius: number, glow: number, x: number): BufferGeometry =>
  coloredMesh(disc(radius, 8), ultraGlow(SUN_GEM, glow), { x });

/**
 * The second number stays 0, so the strip runs straight down while the first falls from -0.12 to
 * -1.
 */
const FRONT_BAND = [
  [-0.12, 0],
  [-0.27, 0],
  [-0.4, 0],
  [-0.55, 0],
  [-0.7, 0],
  [-0.85, 0],
  [-1, 0],
] as const;

function sunRobe(): Parts {
  const medallion = [coloredMesh(sunburstShape(0.12, 0.085, 0.06, 0.02), SUN_GOLD), sunDisc(0.045, 1.5, 0.012)];
  const hemRays = Array.from({ length: 12 }, (_, k) => {
    // The half step puts the rays at 15, 45, 75 degrees and so on, which leaves the front line at
    // angle 0 free for the gold band.
    const azimuth = (TAU * (k + 0.5)) / 12;
    const radius = robeRadius(0.26, 0.014);
    // A top radius of 0 makes a three-sided spike. Squeezing it along x before the turn flattens
    // it against the robe.
    return coloredMesh(openCylinderPrim(0, 0.05, 0.13, 3), SUN_GOLD, {
      x: radius * Math.cos(azimuth),
      y: 0.265,
      z: radius * Math.sin(azimuth),
      ry: -azimuth,
      sx: 0.3,
    });
  });
  return [stoleStrip(FRONT_BAND, 0.07, 0.036, SUN_GOLD), ...placeParts(medallion, eggSpot(-0.3, 0, 0.055)), ...hemRays];
}

/** Stands on the hood: a band and ten rays, the longest in front. */
function sunCrown(): Parts {
  const [top, bottom] = [copePoint(0.5, Math.PI)[1], copePoint(0.62, Math.PI)[1]];
  // Follows a sphere of radius 0.625 with 0.02 to spare, so the band is about 0.32 wide at its
  // upper edge and 0.38 at its lower one, measured from the axis.
  const radius = (polar: number): number => 0.625 * Math.sin(polar) + 0.02;
  const band = openCylinderPrim(radius(0.5), radius(0.62), top - bottom + 0.02, 14);
  const rays = Array.from({ length: 10 }, (_, k) => {
    const azimuth = (TAU * k) / 10;
    const [x, y, z] = copePoint(0.54, azimuth, 0.02);
    // The front ray is 0.36 long; behind it, odd rays of 0.17 alternate with even ones of 0.26.
    const [wide, long] = k === 0 ? [0.07, 0.36] : [0.05, k % 2 ? 0.17 : 0.26];
    // Each ray leans out by half of what it climbs. Dividing by the length of (0.5, 1), about
    // 1.118, keeps the ray at its full length: 0.36 climbs 0.322 and leans out 0.161.
    const reach = long / Math.hypot(0.5, 1);
    const tip: Point3 = [x + 0.5 * reach * Math.cos(azimuth), y + reach, z + 0.5 * reach * Math.sin(azimuth)];
    return tubeBetween([x, y, z], tip, wide, 0, k % 2 ? RAY : SUN_GOLD, 4, true);
  });
  const [x, y] = copePoint(0.52, 0, 0.05);
  return [
    coloredMesh(band, SUN_GOLD, { x: -0.003, y: (top + bottom) / 2 }),
    ...rays,
    priestGem(0.06, { x, y: y + 0.03, rz: 0.4, sx: 0.5, sy: 1.3 }, SUN_GEM, 1.5),
  ];
}

/** A flat wheel of rays with a round hole. */
function sunburstRing(rays: number, outer: number, valley: number, inner: number, turn = 0): BufferGeometry {
  const shape = new Shape(wheel([outer, valley], rays, turn));
  // The hole has to stay smaller than the valley radius, or it would cut through the outline
  // between the rays.
  shape.holes.push(new Path(wheel([inner], 16)));
  // Extrusion runs from 0 to 0.03, so half the depth is taken back to centre the wheel before it
  // is turned to the front.
  return facingX(new ExtrudeGeometry(shape, { depth: 0.03, bevelEnabled: false }).translate(0, 0, -0.015));
}

/**
 * Four layers that cover each other's edges, stepping forward along x. The turn of a sixteenth of
 * pi sets the eight inner rays over valleys of the sixteen outer ones. The gold ring hides the rim
 * of the inner hole, and its inside radius of 0.24 is that of the pale disc.
 */
function sunHalo(): Parts {
  const parts = [
    coloredMesh(sunburstRing(16, 0.6, 0.47, 0.32), ultraGlow(0xffb43a, 1.25)),
    coloredMesh(sunburstRing(8, 0.44, 0.38, 0.27, Math.PI / 16), ultraGlow(RAY, 1.35), { x: 0.02 }),
    coloredMesh(facingX(new TorusGeometry(0.27, 0.03, 3, 16)), SUN_GOLD, { x: 0.035 }),
    coloredMesh(disc(0.24, 12), ultraGlow(0xfff4c4, 1.5), { x: 0.035 }),
  ];
  return placeParts(parts, { x: -0.66, y: 1.64, rz: 0.3 });
}

function sunOracle(color: number, lash = false): BodyBuild {
  const seal = [
    coloredMesh(sunburstShape(0.075, 0.05, 0.035), SUN_GOLD, { x: 0.045 }),
    priestGem(0.028, { x: 0.05, sx: 0.5 }, SUN_GEM, 1.6),
  ];
  const emblem = [coloredMesh(sunburstShape(0.15, 0.1, 0.07), SUN_GOLD), sunDisc(0.05, 1.3, 0.005)];
  // The spread keeps the position and turn from eggSpot and adds a narrow, tall shape for the
  // jewel.
  const forehead = { ...eggSpot(0.63, 0, 0.02), sx: 0.5, sy: 1.5 };
  const p = [
    ...priestDress(color, lash, SUN_CLOTH, seal),
    ...sunRobe(),
    ...placeBackEmblem(emblem, lash),
    ...sunCrown(),
    ...(lash
      ? [priestGem(0.04, forehead, SUN_GEM, 1.4), ...priestVeil(0xfff0c8, SUN_GOLD).p]
      : neckClasp(SUN_CLOTH.buckle, SUN_GEM)),
    ...sunHalo(),
  ];
  return { p, hands: PRIEST_HANDS };
}

/**
 * Both functions share the BodyBuilder signature, so a caller can build either from its id alone.
 */
export const PRIEST_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'priest.moon': moonPriest,
  'priest.sun': sunOracle,
};
