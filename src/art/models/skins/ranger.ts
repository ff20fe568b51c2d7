/*
 * Builds two outfits for the ranger by editing the plain body instead of modelling a new one.
 * Parts are recognised by colour, height or limb, then dropped, recoloured or given a mottled
 * finish, so the order of these steps matters: a part that has been recoloured no longer answers
 * to its old colour. The plain quiver is cut out and a new one built from two end points, and a
 * pleated cloak is hung at the back. Each outfit then adds its own pieces: leaves and moss, or
 * fur, a tail and ice.
 */
import { type BufferGeometry, CylinderGeometry, TorusGeometry, Vector3 } from 'three';
import { curveTube, flipWinding, reshape } from '../heroes/cloth';
import {
  type BodyBuild,
  type BodyBuilder,
  colorTriangles,
  LIMB_LEFT_LEG,
  LIMB_RIGHT_LEG,
  LIMB_ROBE,
  openCylinderPrim,
  sphereZone,
  ultraGlow,
} from '../heroes/parts';
import { DARK_LEATHER, HAIR, HOOD, HOOD_OPENING, HOOD_RADIUS, LACE, LEATHER, rangerBody } from '../heroes/ranger';
import {
  coloredMesh,
  hexLighten,
  hexScale,
  lerpPoint,
  type Parts,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { addScaled, crossVec, unitVec } from '../points';
import { hashAt, swayHanging } from '../vertexkit';
import { hasColor, highestOf, orientedBlade, type Swap, swapColors } from './kit';

/** The ranger as a warden in leaves and moss, and as a winter hunter under the hood of a snow fox. */

const BACK = 3 * RIGHT_ANGLE;

// What the plain ranger wears
const FEATHER = 0xf4ead0;
/**
 * Most of these are search keys. They must equal the colours that rangerBody paints, or the swaps
 * find nothing to change.
 */
const QUILL = 0x8a5a36;
const BOOTS = 0x5a3820;
const TROUSERS = 0x5e4a34;
const BUCKLE = 0xd8a840;
const QUIVER = 0x8a5a30;
/**
 * Paints the shafts of the new arrows and is not used as a search key.
 */
const SHAFT = 0xc8a070;

// Vectors

/** Moss and fur: no two faces of quite the same tone. */
function finishPart(part: BufferGeometry, amount: number): BufferGeometry {
  // Needs a part that already has its colour attribute, which is why coloredMesh or recolor runs
  // first.
  const [color, at] = [part.getAttribute('color'), part.getAttribute('position')];
  const spot = new Vector3();
  return colorTriangles(part, (triangle) => {
    // Reads the first corner of each triangle, which supposes three vertices per face and no
    // index.
    const i = 3 * triangle;
    // The position of the corner picks the tone, so neighbouring faces differ. For a hash between
    // 0 and 1, an amount of 0.1 gives factors from 0.9 to 1.1.
    const tone = 1 + 2 * amount * (hashAt(spot.fromBufferAttribute(at, i)) - 0.5);
    return [color.getX(i) * tone, color.getY(i) * tone, color.getZ(i) * tone];
  });
}

/** All of the plain ranger but his quiver. */
function rangerClassParts(color: number, lash: boolean): Parts {
  const { p } = rangerBody(color, lash);
  // The quiver is dropped by position and not by colour: one body, two bands and three times three
  // arrow parts make 12 in a row. This relies on the order in which rangerBody lists them, with
  // the quiver body first.
  const from = p.findIndex((part) => hasColor(part, QUIVER));
  // Body, two bands, and three arrows of a shaft and two vanes each.
  return p.filter((_part, i) => i < from || i >= from + 12);
}

/**
 * Callers here often ignore the result and count on the part itself being changed.
 */
const recolor = (part: BufferGeometry, from: number, to: number): BufferGeometry => swapColors(part, [[from, to]]);

// Quiver and cloak

type Arrow = readonly [dz: number, dx: number, length: number, fletching: number];

/**
 * The arrow list gives the sideways offset first and the forward one second, the reverse of their
 * order in a point. Bands and arrows are placed along the line from bottom to top, so moving the
 * end points carries everything along.
 */
function quiver(
  bottom: Point3,
  top: Point3,
  body: number,
  band: number,
  arrows: readonly Arrow[],
  vane: number,
): Parts {
  const axis = unitVec(addScaled(top, bottom, -1));
  // Two unit vectors at right angles to the axis and to each other; they make the two vanes of an
  // arrow cross. The axis must not run along x, as the first cross product would then be zero.
  const [c, l] = [unitVec(crossVec(axis, [1, 0, 0])), crossVec(unitVec(crossVec(axis, [1, 0, 0])), axis)];
  const ring = (from: number, to: number, radius: number): BufferGeometry =>
    tubeBetween(lerpPoint(bottom, top, from), lerpPoint(bottom, top, to), radius, radius, band, 7);
  return [
    tubeBetween(bottom, top, 0.095, 0.11, body, 7),
    ring(0.97, 1.03, 0.125),
    ring(0.2, 0.26, 0.11),
    ...arrows.flatMap(([dz, dx, length, fletching]) => {
      // Starts 0.04 below the rim, so the shaft seems to come out of the quiver.
      const foot = addScaled(top, [dx, -0.04, dz]);
      const end = addScaled(foot, axis, length);
      // Sits 0.45 of a vane before the end of the shaft. With a vane of 0.17 and a length of 0.36
      // that is 0.0765 from the end, or 0.7875 of the way.
      const at = lerpPoint(foot, end, 1 - (0.45 * vane) / length);
      return [
        tubeBetween(foot, end, 0.014, 0.014, SHAFT, 3),
        ...[c, l].map((normal) => orientedBlade(at, normal, axis, vane, 0.085, 0.014, fletching)),
      ];
    }),
  ];
}

/** Every other column stands out. */
const pleated = (cloth: BufferGeometry, columns: number, rows: number, flare: number): BufferGeometry =>
  reshape(cloth, (vertex, i) => {
    // The wall of a cylinder is numbered row by row with one more vertex than columns, because the
    // seam has a vertex at both ends. With 10 columns, vertex 12 is row 1, column 1.
    const [row, column] = [Math.floor(i / (columns + 1)), i % (columns + 1)];
    // Row 0 stays smooth at the shoulders, and even columns stay in place, so the folds open below
    // the top edge.
    if (row < 1 || row > rows || column % 2 === 0) return;
    vertex.x *= flare;
    vertex.z *= flare;
  });

/**
 * Heights are measured in the body's own space, the arc is in radians, and each pair is given from
 * top to bottom.
 */
interface Cloak {
  readonly radii: readonly [top: number, bottom: number];
  readonly heights: readonly [top: number, bottom: number];
  readonly columns: number;
  readonly rows: number;
  readonly arc: number;
  readonly color: number;
  readonly lining: number;
  readonly flare?: number;
}

function cloakShell({ radii, heights, columns, rows, arc, color, lining, flare = 1.06 }: Cloak): Parts {
  const [top, bottom] = heights;
  // Cylinder angles start at +z and pass through +x, so three right angles point to the back. An
  // arc of 2.7 runs from about 3.36 to 6.06, with the gap in front.
  const shell = new CylinderGeometry(...radii, top - bottom, columns, rows, true, BACK - arc / 2, arc);
  const cloth = pleated(shell, columns, rows, flare);
  // Cloned after pleating, so the lining has the same folds. It is drawn in by 3.5 percent to keep
  // it off the outer cloth, and its faces are turned to be seen from within.
  const inside = flipWinding(cloth.clone().scale(0.965, 1, 0.965));
  const y = (top + bottom) / 2;
  return [coloredMesh(cloth, color, { y }), coloredMesh(inside, lining, { y })];
}

// Leaves

const LEAF = {
  hood: 0x4e7a34,
  cloak: 0x3c5a2c,
  a: 0x6a9a3c,
  b: 0x8ab84a,
  c: 0xd8b04a,
  quill: 0x5a4426,
  tail: 0x35592a,
  sleeve: 0x7a6a3a,
  glove: 0x5a3c22,
  moss: 0x6a8a3a,
  quiver: 0x6a5030,
  fletching: 0xe8dcae,
} as const;

/** Where a direction from its middle leaves the hood. */
const hoodPoint = (direction: Point3): { at: Point3; n: Point3 } => {
  // Directions may have any length, since they are brought to 1 before the hood radius is applied.
  // The extra 0.01 keeps leaves above the cloth.
  const n = unitVec(direction);
  return { at: addScaled(HOOD, n, HOOD_RADIUS + 0.01), n };
};

/**
 * Mirrored pairs: z and tilt change sign together, so the leaves sweep back alike on both sides.
 */
const STITCHED: readonly (readonly [direction: Point3, tilt: number])[] = [
  [[0.2, 0.95, 0.28], 0.2],
  [[0.2, 0.95, -0.28], -0.2],
  [[0, 0.62, 0.8], 0.35],
  [[0, 0.62, -0.8], -0.35],
  [[-0.35, 0.3, 0.88], 0.1],
  [[-0.35, 0.3, -0.88], -0.1],
];

function leaves(): Parts {
  const on = STITCHED.map(([direction, tilt], i) => {
    const { at, n } = hoodPoint(direction);
    // Even entries get the lighter green and odd ones the darker, so the two leaves of a pair
    // differ.
    return orientedBlade(at, n, [-0.7, -0.5, tilt], 0.17, 0.09, 0.022, i % 2 ? LEAF.a : LEAF.b);
  });
  return [...on, orientedBlade([-0.425, 0.92, -0.255], [-1, 0, -0.4], [0, -1, 0], 0.15, 0.08, 0.02, LEAF.b)];
}

/**
 * The first number is an angle around the neck, where 0 is the front. At 1.75 a tuft sits almost
 * straight out to the side; at 2.55 it lies further back and is smaller.
 */
const mossTufts = (): Parts =>
  (
    [
      [1.75, 1, LEAF.cloak],
      [-1.75, 1, LEAF.cloak],
      [2.55, 0.85, LEAF.moss],
      [-2.55, 0.85, LEAF.moss],
    ] as const
  ).map(([a, k, color]) =>
    coloredMesh(spherePrim(0.085 * k, 5, 2), color, {
      x: -0.02 + 0.36 * Math.cos(a),
      y: 1.06,
      z: 0.36 * Math.sin(a),
      sx: 1,
      sy: 0.5,
      sz: 1,
    }),
  );

function leafCloak(color: number): Parts {
  const shell = cloakShell({
    radii: [0.34, 0.5],
    heights: [1.05, 0.47],
    columns: 10,
    rows: 1,
    arc: 2.7,
    color: LEAF.cloak,
    lining: hexScale(color, 0.75),
  });
  const hem = Array.from({ length: 9 }, (_, k) => {
    // Repeats the cloak's arc of 2.7 around the back; both have to change together. The half step
    // centres each leaf in its ninth, 0.15 from the edge for the first one.
    const t = BACK - 1.35 + (2.7 * (k + 0.5)) / 9;
    // Even leaves stand at 0.525 and odd ones at 0.51, so neighbours overlap without sharing a
    // plane.
    const radius = 0.5 * (k % 2 ? 1 : 1.03) + 0.01;
    const [x, z] = [Math.sin(t), Math.cos(t)];
    const tint = [LEAF.b, LEAF.a, LEAF.hood][k % 3] ?? LEAF.b;
    return orientedBlade(
      [radius * x, 0.42, radius * z],
      [x, 0.25, z],
      [0.25 * x, -1, 0.25 * z],
      0.17,
      0.1,
      0.022,
      tint,
    );
  });
  return swayHanging(tagLimb(LIMB_ROBE, [...shell, ...hem]), 0.8);
}

function leafWarden(color: number, lash = false): BodyBuild {
  // Shades worked out from the player's colour in order to find the cloth and sleeves of the plain
  // body.
  const [cloth, sleeve] = [hexScale(color, 0.6), hexScale(color, 0.82)];
  const body = rangerClassParts(color, lash);
  for (const part of body) {
    if (!hasColor(part, cloth)) continue;
    // Hood and lower cloth share one colour, so height tells them apart: a part that reaches above
    // 1.6 is the hood.
    const high = highestOf(part);
    recolor(part, cloth, high > 1.6 ? LEAF.hood : LEAF.cloak);
    // Comes after the recolouring, because a mottled part no longer has one exact colour to match.
    if (high < 1.3) finishPart(part, 0.1);
  }
  swapColors(body, [
    [FEATHER, LEAF.c],
    [QUILL, LEAF.quill],
    [hexScale(cloth, 0.78), LEAF.tail],
    [sleeve, LEAF.sleeve],
    [LEATHER, LEAF.glove],
  ]);
  const bow = SIDES.map((side) =>
    orientedBlade([0.405, 0.88, -0.31], [1, 0, 0.3], [0, 0.5, side], 0.12, 0.06, 0.018, side > 0 ? LEAF.b : LEAF.c),
  );
  // Two of the four arrows carry the player's colour, which the leaf palette covers elsewhere on
  // the cloth.
  const arrows: Arrow[] = [
    [-0.06, 0.02, 0.36, color],
    [0.05, -0.02, 0.42, LEAF.fletching],
    [0, 0.05, 0.3, LEAF.c],
    [0.02, -0.05, 0.38, color],
  ];
  const p = [
    ...body,
    ...leaves(),
    ...mossTufts(),
    ...leafCloak(color),
    ...(lash ? bow : []),
    ...quiver([-0.56, 0.58, -0.16], [-0.47, 1.22, 0.3], LEAF.quiver, DARK_LEATHER, arrows, 0.17),
  ];
  return { p, hands: { c: LEAF.glove, s: LEAF.sleeve } };
}

// Frost

const FROST = {
  fur: 0xf6f8fc,
  ear: 0xe8b8c0,
  nose: 0x2a2c38,
  ice: 0x9ae8ff,
  cloak: 0x6aa8d8,
  cuff: 0xc8d4e4,
  sleeve: 0x4a7aa8,
  glove: 0x3a5878,
  hair: 0xd8dce8,
  strap: 0x35506e,
  boots: 0x2e4a66,
  trousers: 0x4a6078,
  buckle: 0xc8e8f8,
  lace: 0xeaf4fc,
  quiver: 0x5a7a98,
} as const;
const SHORT_ICE = 0xd8f6ff;

/**
 * Hair comes in two tones, the plain one and a darker one, and each has its own entry so that the
 * shading survives the swap.
 */
const FROST_SWAPS: readonly Swap[] = [
  [LEATHER, FROST.glove],
  [DARK_LEATHER, FROST.strap],
  [BOOTS, FROST.boots],
  [TROUSERS, FROST.trousers],
  [BUCKLE, FROST.buckle],
  [LACE, FROST.lace],
  [HAIR, FROST.hair],
  [hexScale(HAIR, 0.82), hexScale(FROST.hair, 0.85)],
];

function foxHood(): Parts {
  // The quarter turn brings the pole of the sphere from +y to +x, so the opening looks forward.
  const ball = sphereZone(HOOD_RADIUS, 12, 6, HOOD_OPENING, Math.PI - HOOD_OPENING).rotateZ(-RIGHT_ANGLE);
  const shell = reshape(ball, (vertex) => {
    // Height on a unit ball, from -1 to 1. Above 0.2 the hood swells by up to 4.8 percent; below
    // -0.3 it widens by up to 12 percent. Both factors start at 1, so no step shows where they set
    // in.
    const y = vertex.y / vertex.length();
    if (y > 0.2) vertex.multiplyScalar(1 + 0.06 * (y - 0.2));
    if (y >= -0.3) return;
    const flare = 1 + (0.12 * (-0.3 - y)) / 0.7;
    vertex.x *= flare;
    vertex.z *= flare;
  });
  const ears = SIDES.flatMap((side) => {
    const n = unitVec([-0.2, 0.86, 0.42 * side]);
    const base = addScaled(HOOD, n, 1.02 * HOOD_RADIUS);
    // Adding height to the surface direction makes the ears stand more upright than the hood
    // beneath them.
    const high = unitVec(addScaled(n, [0, 0.5, 0]));
    return [
      orientedBlade(addScaled(base, high, 0.03), [1, 0, 0], high, 0.34, 0.2, 0.08, FROST.fur),
      orientedBlade(
        addScaled(addScaled(base, high, 0.05), [0.035, 0, 0]),
        [1, 0, 0],
        high,
        0.22,
        0.11,
        0.04,
        FROST.ear,
      ),
    ];
  });
  const snout = { x: 0.25, y: 1.9, sx: 1.45, sy: 0.55, sz: 0.75, rz: -0.18 };
  return [
    finishPart(coloredMesh(shell, FROST.fur, { x: HOOD[0], y: HOOD[1], z: HOOD[2] }), 0.08),
    ...ears,
    finishPart(coloredMesh(spherePrim(0.13, 6, 3), FROST.fur, snout), 0.08),
    coloredMesh(spherePrim(0.036, 4, 2), FROST.nose, { x: 0.43, y: 1.86 }),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.028, 4, 2), ultraGlow(FROST.ice, 1.6), { x: 0.26, y: 1.95, z: 0.075 * side, sx: 0.7 }),
    ),
  ];
}

function foxTail(): Parts {
  const path: Point3[] = [
    [-0.4, 1.33, -0.14],
    [-0.53, 1.08, -0.2],
    [-0.55, 0.84, -0.22],
    [-0.6, 0.6, -0.2],
    [-0.62, 0.4, -0.16],
  ];
  const thick = (step: number): number => {
    // The 8 is the number of steps given to curveTube, so this runs from 0 at the root to 1 at the
    // tip.
    const f = step / 8;
    // About 0.07 at the root, 0.143 in the middle and 0.05 at the tip, the radius of the ball that
    // closes it. The cap at 1 keeps the sine from going negative over the last stretch.
    return 0.05 + 0.085 * Math.sin(Math.PI * Math.min(1, 1.15 * f)) + 0.02 * (1 - f);
  };
  const [x, y, z] = path.at(-1) as Point3;
  return swayHanging(
    [
      finishPart(curveTube(path, thick, FROST.fur, { steps: 8, sides: 5 }), 0.1),
      coloredMesh(spherePrim(0.05, 5, 3), FROST.cuff, { x, y, z }),
    ],
    0.6,
  );
}

function frostCloak(color: number): Parts {
  const arc = 2.7;
  const shell = cloakShell({
    radii: [0.34, 0.56],
    heights: [1.05, 0.25],
    columns: 12,
    rows: 2,
    arc,
    color: FROST.cloak,
    lining: color,
  });
  const hem = reshape(openCylinderPrim(0.56 * 1.025, 0.56 * 1.035, 0.08, 12, BACK - arc / 2, arc), (vertex, i) => {
    // Twelve columns have 13 vertices to a row. The odd ones go out by 1.06, the default flare of
    // the cloak, so the fur follows its folds.
    if ((i % 13) % 2 === 0) return;
    vertex.x *= 1.06;
    vertex.z *= 1.06;
  });
  return swayHanging(tagLimb(LIMB_ROBE, [...shell, finishPart(coloredMesh(hem, FROST.fur, { y: 0.28 }), 0.1)]), 1);
}

/** Ice grows around the mouth of the quiver and out of its side. */
function crystals(bottom: Point3, top: Point3): Parts {
  const h = unitVec(addScaled(top, bottom, -1));
  const g = unitVec(crossVec(h, [1, 0, 0]));
  const q = crossVec(g, h);
  // A unit vector at right angles to the quiver, turned by an angle around it.
  const around = (t: number): Point3 =>
    addScaled([g[0] * Math.cos(t), g[1] * Math.cos(t), g[2] * Math.cos(t)], q, Math.sin(t));
  const mouth = lerpPoint(bottom, top, 0.98);
  const crown = Array.from({ length: 5 }, (_, k) => {
    const n = around((2 * Math.PI * k) / 5 + 0.4);
    // The two directions are perpendicular, so the weights 0.8 and 0.6 give a length of 1: mostly
    // outwards, partly along the quiver.
    const way = unitVec([0.8 * n[0] + 0.6 * h[0], 0.8 * n[1] + 0.6 * h[1], 0.8 * n[2] + 0.6 * h[2]]);
    const ice = k % 2 ? ultraGlow(SHORT_ICE, 1.5) : ultraGlow(FROST.ice, 1.5);
    const at = addScaled(addScaled(mouth, n, 0.1), way, 0.08);
    return { at, normal: crossVec(n, way), way, length: k % 2 ? 0.15 : 0.21, ice, wide: 0.06 };
  });
  // Place along the quiver, angle around it and length. The start at 0.12 from the axis lies just
  // outside the wall.
  const beside = (
    [
      [0.45, -0.6, 0.16],
      [0.65, 0.9, 0.13],
    ] as const
  ).map(([f, t, length]) => {
    const r = around(t);
    const way = unitVec(addScaled(r, h, 0.4));
    const at = addScaled(lerpPoint(bottom, top, f), r, 0.12);
    return { at, normal: crossVec(r, way), way, length, ice: ultraGlow(FROST.ice, 1.5), wide: 0.05 };
  });
  return [...crown, ...beside].map(({ at, normal, way, length, ice, wide }) =>
    orientedBlade(at, normal, way, length, wide, wide, ice),
  );
}

function winterHunter(color: number, lash = false): BodyBuild {
  const [cloth, sleeve] = [hexScale(color, 0.6), hexScale(color, 0.82)];
  const dropped = [hexScale(cloth, 0.78), FEATHER, QUILL, hexScale(cloth, 0.3), hexLighten(color, 0.18)];
  const isHood = (part: BufferGeometry): boolean => hasColor(part, cloth) && highestOf(part) > 1.6;
  // Runs before any recolouring, as the tests look for plain colours. The limit of 0.95 spares
  // lower parts that share a dropped colour.
  const body = rangerClassParts(color, lash).filter(
    (part) => !isHood(part) && !(highestOf(part) > 0.95 && dropped.some((own) => hasColor(part, own))),
  );
  // With the hood gone, the first part left in the cloth colour is taken as the collar. If none is
  // left, the step is skipped.
  const collar = body.find((part) => hasColor(part, cloth));
  if (collar) finishPart(recolor(collar, cloth, FROST.fur), 0.1);
  // Leather on the legs turns into pale cuffs first; the general swap below would otherwise give
  // it the glove colour.
  for (const part of body) {
    const leg = part.userData.limb === LIMB_LEFT_LEG || part.userData.limb === LIMB_RIGHT_LEG;
    if (leg && hasColor(part, LEATHER)) recolor(part, LEATHER, FROST.cuff);
  }
  swapColors(body, [[sleeve, FROST.sleeve], ...FROST_SWAPS]);
  // Half a ring, turned so that it bows towards +x. The later quarter turn about x lays it flat
  // around the front of the neck, and the stretch of 1.2 then widens it sideways.
  const ruff = new TorusGeometry(0.3, 0.075, 3, 6, Math.PI).rotateZ(-RIGHT_ANGLE);
  // Shared by the quiver and its ice, so the crystals stay attached when it is moved.
  const [bottom, top]: [Point3, Point3] = [
    [-0.6, 0.5, 0.08],
    [-0.47, 1.22, 0.32],
  ];
  const arrows: Arrow[] = [
    [-0.05, 0.02, 0.36, color],
    [0.045, -0.02, 0.42, 0xf4f8ff],
    [0, 0.05, 0.3, color],
  ];
  const pompom = [
    finishPart(coloredMesh(spherePrim(0.055, 5, 3), FROST.fur, { x: 0.4, y: 0.89, z: -0.31 }), 0.08),
    orientedBlade([0.43, 0.9, -0.29], [1, 0, 0.4], [0, 1, 0.3], 0.1, 0.035, 0.035, ultraGlow(FROST.ice, 1.5)),
  ];
  const p = [
    ...body,
    ...foxHood(),
    ...foxTail(),
    ...(lash ? pompom : []),
    finishPart(coloredMesh(ruff, FROST.fur, { y: 1.15, rx: RIGHT_ANGLE, sx: 1, sy: 1.2, sz: 1 }), 0.1),
    ...frostCloak(color),
    ...quiver(bottom, top, FROST.quiver, FROST.buckle, arrows, 0.15),
    ...crystals(bottom, top),
  ];
  return { p, hands: { c: FROST.glove, s: FROST.sleeve } };
}

export const RANGER_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'ranger.leaf': leafWarden,
  'ranger.frost': winterHunter,
};
