/*
 * Assembles coloured geometry for an armoured figure with a shield, and separately for its hammer.
 * The body faces +x with y up, and paired parts are mirrored by multiplying z by a side. Outlines
 * do double duty: a list of [radius, height] points is turned into a surface, and the same list is
 * read back to find where bands, slots and ridges must sit just clear of it. Builders return plain
 * arrays, which the body function joins into one list after limbs and shield have been tagged.
 * Some pieces are placed from HEAD_ANCHOR and others at absolute heights, so the two must be kept
 * in step.
 */
import { type BufferGeometry, OctahedronGeometry } from 'three';
import { clamp01 } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  hexLighten,
  hexScale,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { swayHanging, swayStanding } from '../vertexkit';
import { braidBeads, curveTube } from './cloth';
import {
  type BodyBuild,
  extrudedProfile,
  HEAD_ANCHOR,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_OFF_ITEM,
  LIMB_RIGHT_LEG,
  LIMB_WEAPON_ARM,
  lathePart,
  openCylinderPrim,
  type Profile,
  retone,
  sphereZone,
  WEAPON_HAND,
} from './parts';

/** A knight in full plate behind a kite shield; the great helm hides the whole head. */

const STEEL = 0xc9c6c0;
const DARK_STEEL = 0x84827e;
const BRIGHT_STEEL = 0xe8e4dc;
const GOLD = 0xe2b23a;
const LEATHER = 0x6a4428;
export const MAIL = 0x6e6c6a;
export const GAUNTLET = 0x9a9690;
const BLACK = 0x15171c;
const HAIR = 0x8a4a22;

/** Radius of a profile at a height, between its points. */
export function profileRadiusAt(profile: Profile, height: number): number {
  // The points must run from low to high, because the first segment whose upper end reaches the
  // height is used. For HELMET at height 0 that is the one from -0.08 to 0.1: 0.49 - 0.01 * 0.08 /
  // 0.18 = 0.4856. Below the first point the first segment is extended in a straight line; above
  // the last point the last radius is returned, and an empty profile gives 0. The first two points
  // need different heights, or the division has a zero divisor.
  for (let i = 1; i < profile.length; i++) {
    const [[r0, y0], [r1, y1]] = [profile[i - 1] ?? [0, 0], profile[i] ?? [0, 0]];
    if (y1 >= height) return r0 + ((r1 - r0) * (height - y0)) / (y1 - y0);
  }
  return profile.at(-1)?.[0] ?? 0;
}

// Armour

/** The plate is flatter in front than at the sides. */
export const CHEST = { sx: 0.86, sz: 1.08 } as const;

/**
 * With `lash` the two lowest radii shrink, 0.36 becoming 0.3096, while the chest from 0.76 upward
 * is unchanged. Heights must keep rising, since torso() reads this list through profileRadiusAt
 * and takes its first five points for the panels.
 */
export function breastplate(lash: boolean): Profile {
  const waist = lash ? 0.86 : 1;
  return [
    [0.36 * waist, 0.5],
    [0.37 * waist, 0.6],
    [0.43, 0.76],
    [0.48, 0.92],
    [0.47, 1.02],
    [0.36, 1.11],
    [0.18, 1.17],
  ];
}

/**
 * The upper tube leans inward, from z = 0.19 at its foot to 0.92 * 0.19 = 0.175 at the hip. The
 * sign of `side` picks the tag, so the three pieces of a leg share one limb.
 */
function legs(): BufferGeometry[] {
  return SIDES.flatMap((side) => {
    const z = 0.19 * side;
    return tagLimb(side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [
      tubeBetween([0.02, 0.24, z], [0, 0.48, 0.92 * z], 0.11, 0.12, MAIL, 6),
      coloredMesh(cylinderPrim(0.135, 0.12, 0.2, 8), STEEL, { x: 0.02, y: 0.2, z }),
      coloredMesh(spherePrim(0.165, 8, 5), DARK_STEEL, { x: 0.09, y: 0.09, z, sx: 1.55, sy: 0.66, sz: 1.08 }),
    ]);
  });
}

function torso(color: number, lash: boolean): BufferGeometry[] {
  const plate = breastplate(lash);
  // Fits a band to the sloping plate by reading the radius at its upper and lower edge. For y =
  // 0.62, half = 0.015 and offset = 0.008 without `lash`, the edges lie at 0.635 and 0.605 and the
  // radii come to about 0.391 and 0.380. It takes the same CHEST scale as the plate; without it
  // the band would sink in at one place and stand off at another.
  const around = (y: number, half: number, offset: number, tint: number): BufferGeometry => {
    const [top, bottom] = [profileRadiusAt(plate, y + half) + offset, profileRadiusAt(plate, y - half) + offset];
    return coloredMesh(openCylinderPrim(top, bottom, 2 * half, 12), tint, { y, ...CHEST });
  };
  // Copies the plate from the waist to height 1.02 and pushes it outward, leaving out the two
  // points that close in toward the neck.
  const raised = (offset: number): Profile => plate.slice(0, 5).map(([radius, height]) => [radius + offset, height]);
  const ring = (top: number, bottom: number, height: number, y: number, tint: number, sz = 1): BufferGeometry =>
    coloredMesh(openCylinderPrim(top, bottom, height, 12), tint, { y, sz });
  // The coloured panels start 0.34 before their middle and sweep 0.68, so they are centred on the
  // front and the back. The narrow gold strips are centred on the two edges of the front panel and
  // lie further out, 0.02 against 0.014, so they cover those edges.
  return [
    ring(0.38, 0.43, 0.11, 0.55, STEEL, 1.06),
    ring(0.42, 0.47, 0.11, 0.46, DARK_STEEL, 1.06),
    ring(0.47, 0.475, 0.025, 0.4, GOLD, 1.06),
    lathePart(plate, 12, STEEL, CHEST),
    around(0.62, 0.015, 0.008, DARK_STEEL),
    around(0.7, 0.015, 0.008, DARK_STEEL),
    ...[RIGHT_ANGLE, 3 * RIGHT_ANGLE].map((t) => lathePart(raised(0.014), 3, color, CHEST, t - 0.34, 0.68)),
    ...SIDES.map((side) => lathePart(raised(0.02), 1, GOLD, CHEST, RIGHT_ANGLE + 0.34 * side - 0.03, 0.06)),
    around(0.52, 0.035, 0.025, LEATHER),
    coloredMesh(boxPrim(0.05, 0.11, 0.13), GOLD, { x: 0.33 * (lash ? 0.86 : 1) + 0.02, y: 0.52 }),
    ring(0.23, 0.31, 0.09, 1.13, DARK_STEEL),
    ring(0.21, 0.24, 0.06, 1.19, STEEL),
  ];
}

/** Three domes on a shoulder, the lowest the largest. */
export function pauldronPlates(
  side: number,
  [low, middle, top]: readonly [number, number, number],
  segments = 12,
): BufferGeometry[] {
  // Direction of the tilted shoulder axis. A plate's `drop` moves it down this line rather than
  // straight down, so the three domes stay coaxial. For side 1 the lowest, with drop 0.09, has its
  // centre at y = 0.977 and z = 0.465.
  const [up, out] = [Math.cos(0.4), side * Math.sin(0.4)];
  // Each plate comes out from under the rim of the one above.
  const dome = (radius: number, drop: number, sweep: number, color: number): BufferGeometry =>
    coloredMesh(sphereZone(radius, segments, 3, 0, sweep), color, {
      y: 1.06 - drop * up,
      z: 0.5 * side - drop * out,
      rx: 0.4 * side,
      sy: 0.92,
    });
  // Radius, drop and sweep grow together from the top plate to the lowest, which leaves a strip of
  // each lower plate showing. The order matches the colour tuple.
  return [dome(0.295, 0.09, 1.55, low), dome(0.267, 0.045, 1.35, middle), dome(0.24, 0, 1.25, top)];
}

/** On the uppermost dome of a shoulder. */
export function pauldronPoint(side: number, polar: number, azimuth: number, radius = 0.245): Point3 {
  // Works in the dome's own frame first, including its 0.92 flattening, then applies the tilt and
  // centre used by pauldronPlates; change those numbers in both places. The default radius is
  // 0.005 more than the top dome's 0.24, which keeps ornaments on the surface. Polar 0 on side 1
  // gives about [0, 1.268, 0.588].
  const [x, y, z] = [
    radius * Math.sin(polar) * Math.cos(azimuth),
    0.92 * radius * Math.cos(polar),
    radius * Math.sin(polar) * Math.sin(azimuth),
  ];
  const [c, s] = [Math.cos(0.4 * side), Math.sin(0.4 * side)];
  return [x, 1.06 + y * c - z * s, 0.5 * side + y * s + z * c];
}

function shoulders(color: number): BufferGeometry[] {
  return SIDES.flatMap((side) => [
    ...pauldronPlates(side, [color, hexLighten(STEEL, 0.12), STEEL]),
    ...[-0.45, 0.45].map((azimuth) => {
      const [x, y, z] = pauldronPoint(side, 0.95, azimuth);
      return coloredMesh(new OctahedronGeometry(0.026), GOLD, { x, y, z });
    }),
  ]);
}

function arms(): BufferGeometry[] {
  // Builds from shoulder to elbow to hand, with the gold ball hiding the joint between mail and
  // steel. The off hand has its own position here, behind the shield, so moving the shield in
  // placeShield means moving that point too.
  const arm = (side: number, elbow: Point3, hand: Point3): BufferGeometry[] => [
    tubeBetween([0, 0.98, 0.44 * side], elbow, 0.11, 0.1, MAIL, 6),
    coloredMesh(spherePrim(0.075, 6, 4), GOLD, { x: elbow[0] - 0.03, y: elbow[1], z: elbow[2] + 0.02 * side }),
    tubeBetween(elbow, hand, 0.105, 0.12, STEEL, 6),
    coloredMesh(spherePrim(0.12, 7, 5), GAUNTLET, { x: hand[0], y: hand[1], z: hand[2], sx: 1.15 }),
  ];
  return [
    ...tagLimb(LIMB_WEAPON_ARM, arm(1, [0.08, 0.83, 0.52], WEAPON_HAND)),
    ...tagLimb(LIMB_OFF_ARM, arm(-1, [0.06, 0.8, -0.5], [0.4, 0.8, -0.34])),
  ];
}

// Shield

export const KITE = [
  [-0.31, 0.4],
  [-0.16, 0.46],
  [0, 0.48],
  [0.16, 0.46],
  [0.31, 0.4],
  [0.31, -0.26],
  [0.2, -0.42],
  [0, -0.5],
  [-0.2, -0.42],
  [-0.31, -0.26],
].map(([x = 0, y = 0]) => [1.12 * x, 1.12 * y] as const);

export function shieldStraps(): BufferGeometry[] {
  return [0.1, -0.16].map((y) => coloredMesh(boxPrim(0.26, 0.05, 0.03), LEATHER, { y, z: -0.065 }));
}

/** Puts a shield that faces +z into the off hand. */
export function placeShield(parts: BufferGeometry[]): BufferGeometry[] {
  // The quarter turn brings the shield's +z face round to +x, and the further 0.38 turns it toward
  // the off-hand side. Parts must be built around the shield's own origin, since this one
  // placement moves them together before they are tagged.
  return tagLimb(LIMB_OFF_ITEM, placeParts(parts, { x: 0.6, y: 0.74, z: -0.3, ry: RIGHT_ANGLE + 0.38 }));
}

function tankShield(color: number): BufferGeometry[] {
  // `b` is the height of the lower outer corners; the point rises 0.27 above them and the band is
  // 0.12 tall. With b = 0.02 the tip reaches 0.41, with b = -0.28 it reaches 0.11. The half width
  // of 0.34 stays just inside the 0.347 of KITE.
  const chevron = (b: number, tint: number): BufferGeometry => {
    const outline = [
      [-0.34, b],
      [0, b + 0.27],
      [0.34, b],
      [0.34, b + 0.12],
      [0, b + 0.39],
      [-0.34, b + 0.12],
    ] as const;
    return extrudedProfile(outline, 0.02, tint, { z: 0.036 });
  };
  // A larger outline set behind the coloured face, so its edge shows as a border. At the sides it
  // runs from 0.347 to 0.382, which is where the studs at 0.36 sit.
  const rim = KITE.map(([x, y]) => [1.1 * x, 1.07 * y] as const);
  return placeShield([
    extrudedProfile(rim, 0.06, DARK_STEEL, { z: -0.02 }),
    extrudedProfile(KITE, 0.05, color, { z: 0.006 }),
    chevron(0.02, GOLD),
    chevron(-0.28, BRIGHT_STEEL),
    coloredMesh(cylinderPrim(0.12, 0.13, 0.03, 10), GOLD, { y: -0.08, z: 0.045, rx: RIGHT_ANGLE }),
    coloredMesh(domePrim(0.095), BRIGHT_STEEL, { y: -0.08, z: 0.055, rx: RIGHT_ANGLE, sy: 0.7 }),
    ...SIDES.flatMap((side) =>
      [0.38, -0.24].map((y) => coloredMesh(new OctahedronGeometry(0.03), GOLD, { x: 0.36 * side, y, z: 0.02 })),
    ),
    ...shieldStraps(),
  ]);
}

// Helmet

/** Heights from the middle of the head. */
const HELMET: Profile = [
  [0.43, -0.37],
  [0.475, -0.26],
  [0.49, -0.08],
  [0.48, 0.1],
  [0.44, 0.25],
  [0.34, 0.38],
  [0.18, 0.46],
  [0, 0.49],
];

function helmetPoint(height: number, azimuth: number, offset: number): Placement {
  // Azimuth 0 is the front, +x, and positive values turn toward +z. The negative `ry` turns a
  // part's own x axis to point straight out of the helmet.
  const r = profileRadiusAt(HELMET, height) + offset;
  return { x: r * Math.cos(azimuth), y: HEAD_ANCHOR.y + height, z: r * Math.sin(azimuth), ry: -azimuth };
}

/** Over the top, from the visor to the neck. */
function ridge(): BufferGeometry {
  const over = (height: number, side: number): Point3 => [
    side * (profileRadiusAt(HELMET, height) + 0.004),
    HEAD_ANCHOR.y + height,
    0,
  ];
  // The points must follow one another from front to back, as the tube is drawn through them in
  // order. The crown is given as an absolute height, so it has to be changed by hand if
  // HEAD_ANCHOR.y moves.
  const path = [
    ...[-0.1, 0.1, 0.25, 0.38, 0.46].map((height) => over(height, 1)),
    [0, 1.945, 0] as const,
    ...[0.46, 0.38, 0.25, 0.1].map((height) => over(height, -1)),
  ];
  return curveTube(path, 0.022, BRIGHT_STEEL, { steps: 14, sides: 4 });
}

function visor(): BufferGeometry[] {
  // Takes angles as helmetPoint does, but the cylinder measures its own from +z toward +x, hence
  // the subtraction. A slot from 0.28 to 0.52 starts at RIGHT_ANGLE - 0.52 and sweeps 0.24. The
  // extra 0.004 keeps the black strip from flickering against the steel.
  const slot = (height: number, from: number, to: number): BufferGeometry => {
    const radius = profileRadiusAt(HELMET, height) + 0.004;
    const strip = openCylinderPrim(radius, radius, 0.026, 5, RIGHT_ANGLE - to, to - from);
    return coloredMesh(strip, BLACK, { y: HEAD_ANCHOR.y + height });
  };
  return [
    coloredMesh(openCylinderPrim(0.493, 0.495, 0.065, 8, RIGHT_ANGLE - 0.62, 1.24), BLACK, { y: 1.47 }),
    coloredMesh(boxPrim(0.03, 0.27, 0.06), BLACK, { x: 0.483, y: 1.38 }),
    ...SIDES.flatMap((side) => {
      // Finds the angle at which a circle of radius 0.495 passes through z = 0.15: about 0.308,
      // giving x = 0.472. The light then lies on the curve of the visor and turns with it.
      const azimuth = Math.asin((0.15 * side) / 0.495);
      const light = { x: 0.495 * Math.cos(azimuth), y: 1.47, z: 0.15 * side, ry: -azimuth, rx: 0.135 * side };
      return [
        coloredMesh(boxPrim(0.02, 0.042, 0.11), 0xfff2b8, light),
        coloredMesh(boxPrim(0.022, 0.24, 0.03), BRIGHT_STEEL, helmetPoint(-0.08, 0.11 * side, 0.004)),
      ];
    }),
    slot(-0.17, 0.28, 0.52),
    slot(-0.24, 0.28, 0.52),
    slot(-0.17, -0.52, -0.38),
  ];
}

/** A second shade for the plume: darker for pale colours, lighter and fuller for the others. */
function plumeAccent(color: number): number {
  // Set inside the callback and read after it, so this depends on retone running the callback
  // before it returns. A lightness of 0.5 with saturation 0.8 becomes 0.66 and 0.97; above 0.55
  // the lightened result is dropped and the darker shade is used.
  let pale = false;
  const lighter = retone(color, (saturation, lightness) => {
    pale = lightness > 0.55;
    return [Math.min(1, 1.15 * saturation + 0.05), lightness + 0.16];
  });
  return pale ? hexScale(color, 0.72) : lighter;
}

/** From the forehead over the top and down to the neck, then back along the helmet. */
const PLUME: readonly (readonly [number, number])[] = [
  [0.2, 0.42],
  [0.29, 0.58],
  [0.28, 0.72],
  [0.21, 0.84],
  [0.1, 0.92],
  [-0.04, 0.95],
  [-0.18, 0.92],
  [-0.3, 0.84],
  [-0.4, 0.72],
  [-0.48, 0.58],
  [-0.53, 0.42],
  [-0.54, 0.26],
  [-0.5, 0.15],
  ...[0.18, 0.28, 0.36, 0.42].map((height) => [0.015 - profileRadiusAt(HELMET, height), height] as const),
  [-0.18, 0.45],
];

/** Makes a plate thicker or thinner toward its top. */
function taperDepth(part: BufferGeometry, y0: number, y1: number, low: number, high: number): BufferGeometry {
  // Scales z about 0 in place, so the part must still be centred there. Heights outside y0 to y1
  // take the end factors. In plume(), a vertex at 0.685 is halfway from 0.42 to 0.95 and gets 0.75
  // + 1.15 * 0.5 = 1.325. Moving vertices leaves the old normals wrong, so they are computed
  // again.
  const position = part.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    const t = clamp01((position.getY(i) - y0) / (y1 - y0));
    position.setZ(i, position.getZ(i) * (low + (high - low) * t));
  }
  part.computeVertexNormals();
  return part;
}

function plume(color: number, lash: boolean): BufferGeometry[] {
  // Shrinks the upper outline and makes it deeper than the outer layer, 0.155 against 0.11, so the
  // accent colour stands out on both flat sides. The top point [-0.04, 0.95] moves to about
  // [-0.054, 0.885].
  const inner = PLUME.slice(1, 11).map(([x, y]) => [0.86 * x - 0.02, 0.84 * (y - 0.42) + 0.44] as const);
  const layers = [extrudedProfile(PLUME, 0.11, color), extrudedProfile(inner, 0.155, plumeAccent(color))];
  // Has to come before placeParts, because the limits 0.42 and 0.95 are heights in PLUME, measured
  // from the middle of the head.
  for (const layer of layers) taperDepth(layer, 0.42, 0.95, 0.75, 1.9);
  return swayStanding(placeParts(layers, { y: HEAD_ANCHOR.y, sy: lash ? 1.08 : 1 }), 1.5, 1.95);
}

/** Flared plates that leave a gap for the braid. */
function neckPlates(): BufferGeometry[] {
  // The last point repeats the first, closing the cross-section so that the plates have thickness
  // and an inner face.
  const plate: Profile = [
    [0.475, -0.33],
    [0.435, -0.34],
    [0.505, -0.515],
    [0.54, -0.5],
    [0.475, -0.33],
  ];
  // The plates cover 0.17 to 0.95 to either side of the back, leaving a gap 0.34 wide in the
  // middle.
  const back = 3 * RIGHT_ANGLE;
  return [back - 0.95, back + 0.17].flatMap((start) => [
    lathePart(plate, 3, STEEL, { y: HEAD_ANCHOR.y }, start, 0.78),
    coloredMesh(openCylinderPrim(0.545, 0.55, 0.03, 3, start, 0.78), GOLD, { y: 0.955 }),
  ]);
}

function tankHelmet(color: number, lash: boolean): BufferGeometry[] {
  // The shell hangs on HEAD_ANCHOR.y, but the gold and dark bands and the plume socket have
  // absolute heights that must be moved with it.
  return [
    lathePart(HELMET, 16, STEEL, { y: HEAD_ANCHOR.y }),
    coloredMesh(openCylinderPrim(0.482, 0.44, 0.06, 16), GOLD, { y: 1.115 }),
    coloredMesh(openCylinderPrim(0.4813, 0.4931, 0.06, 16), DARK_STEEL, { y: 1.56 }),
    ridge(),
    ...visor(),
    coloredMesh(cylinderPrim(0.065, 0.08, 0.08, 6), GOLD, { y: 1.95 }),
    ...plume(color, lash),
    ...(lash ? neckPlates() : []),
  ];
}

/** Hangs from under the helmet; `drop` lowers it. */
export function tankBraid(bead: number, ring: number, drop = 0): BufferGeometry[] {
  // Steps down and slightly backward, swinging from side to side: [-0.5, 1.17, -0.02], [-0.53,
  // 1.02, 0.02], [-0.56, 0.87, -0.02]. `drop` is also taken from the ring and the end cone, so the
  // braid stays in one piece.
  const path = [0, 1, 2].map((k): Point3 => [-0.5 - 0.03 * k, 1.17 - 0.15 * k - drop, k % 2 ? 0.02 : -0.02]);
  const beads = { radius: 0.08, taper: 0.008, stretch: 1.95, lean: 0.35, ry: RIGHT_ANGLE / 2 };
  return swayHanging(
    [
      ...braidBeads(path, [bead, hexScale(bead, 0.85)], beads),
      coloredMesh(openCylinderPrim(0.045, 0.045, 0.05, 6), ring, { x: -0.57, y: 0.78 - drop }),
      coloredMesh(conePrim(0.06, 0.13, 6), bead, { x: -0.575, y: 0.69 - drop, rx: Math.PI }),
    ],
    0.7,
  );
}

export function tankBody(color: number, lash = false): BodyBuild {
  // `lash` narrows the waist, stretches the plume and adds neck plates and braid; limbs and shield
  // are the same either way.
  const p = [
    ...legs(),
    ...torso(color, lash),
    ...shoulders(color),
    ...arms(),
    ...tankShield(color),
    ...tankHelmet(color, lash),
    ...(lash ? tankBraid(HAIR, GOLD) : []),
  ];
  return { p, hands: { c: GAUNTLET, s: MAIL } };
}

// War hammer

export function hammerMesh(): BufferGeometry[] {
  // Cylinders stand along y, so a quarter turn about z lays them along the shaft. `radius` ends up
  // at the pommel end and `back` at the head end.
  const rod = (radius: number, length: number, x: number, color: number, back = radius): BufferGeometry =>
    coloredMesh(cylinderPrim(radius, back, length, 6), color, { x, rz: RIGHT_ANGLE });
  const disc = (radius: number, length: number, z: number, color: number, back = radius): BufferGeometry =>
    coloredMesh(cylinderPrim(radius, back, length, 8), color, { x: 0.74, z, rx: RIGHT_ANGLE });
  // The origin lies inside the leather grip, which spans -0.13 to 0.11, with a gold collar beyond
  // either end. The shaft runs from -0.29 to 0.77 and so ends inside the head block centred at
  // 0.74. The discs start at the block's faces, z = -0.13 and 0.13; change its depth and they need
  // to move.
  return [
    rod(0.032, 1.06, 0.24, 0x6a4426, 0.036),
    rod(0.044, 0.24, -0.01, LEATHER),
    rod(0.05, 0.03, 0.13, GOLD),
    rod(0.05, 0.03, -0.14, GOLD),
    coloredMesh(spherePrim(0.055, 6, 4), GOLD, { x: -0.31 }),
    coloredMesh(boxPrim(0.2, 0.075, 0.075), DARK_STEEL, { x: 0.57 }),
    coloredMesh(boxPrim(0.2, 0.18, 0.26), 0x4c4f56, { x: 0.74 }),
    coloredMesh(boxPrim(0.21, 0.19, 0.05), GOLD, { x: 0.74 }),
    disc(0.1, 0.06, -0.16, BRIGHT_STEEL, 0.11),
    disc(0.11, 0.04, -0.2, STEEL),
    disc(0.085, 0.04, 0.15, STEEL),
    coloredMesh(conePrim(0.075, 0.28, 6), BRIGHT_STEEL, { x: 0.72, z: 0.3, rx: RIGHT_ANGLE, rz: -0.12 }),
    coloredMesh(conePrim(0.05, 0.2, 6), BRIGHT_STEEL, { x: 0.94, rz: -RIGHT_ANGLE }),
  ];
}
