/*
 * Turns the plain rogue into two other figures by swapping its colours entry by entry and adding
 * new parts. The raven hangs rows of feathers on the existing cloak, whose heights steer their
 * sway, and adds a beak, a strap and buckles. The lotus first removes the pouch, then gains a
 * veil, a flower on the hood and a pair of fans. Both look up plain colours in the body, so parts
 * are filtered before they are dyed.
 */
import type { BufferGeometry } from 'three';
import { reshape } from '../heroes/cloth';
import {
  type BodyBuild,
  type BodyBuilder,
  boxBetween,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  OFF_HAND,
  openCylinderPrim,
  WEAPON_HAND,
} from '../heroes/parts';
import { hoodPoint, rogueAccent, rogueBody } from '../heroes/rogue';
import { twoSidedTris } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  lerpPoint,
  type Parts,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
} from '../kit';
import { unitVec } from '../points';
import { heightRange, swayAlong, swayHanging } from '../vertexkit';
import { hasColor, orientedBlade, type Swap, swapColors } from './kit';

/** The rogue as a raven under a cloak of feathers, and veiled among lotus flowers with two fans on the back. */

const GOLD = 0xe6b640;

// What the plain rogue wears: torso, leather, coat, sleeves, lining, trousers, wraps, the dark of the hood, braid
const WORN = [0x4a4240, 0x2c2726, 0x6e5874, 0x5a4862, 0x3e2e46, 0x4e4252, 0x8c7c84, 0x1c1620, 0x5e2c1e] as const;
/**
 * Has to keep the order of the list above, because colours are paired by position. Entries 1 and 3
 * also colour the hands.
 */
const RAVEN = [0x34303a, 0x1a181e, 0x26242e, 0x2e2b36, 0x15131a, 0x2a2730, 0x5a5664, 0x1c1620, 0x1a1620] as const;
const LOTUS = [0xc0508e, 0x3c1c4c, 0x7c3cb0, 0x9a5cc8, 0xf08cc4, 0x4e2470, 0xf6b4d8, 0x28122e, 0x2a1a34] as const;
/**
 * Makes pairs of old and new colour: for the raven, the torso's 0x4a4240 becomes 0x34303a. A
 * missing entry leaves its colour as it was.
 */
const dyed = (colors: readonly number[]): Swap[] => WORN.map((from, i) => [from, colors[i] ?? from]);

// Raven

const FEATHERS = [0x1c1a24, 0x2a2e40, 0x221e2a] as const;
const STRAP = 0x1a181e;
const SILVER = 0xe0e6f0;
/** Height, feathers, shift of the row, and length. */
const ROWS = [
  [0.58, 7, 0.5, 0.28],
  [0.3, 8, 0, 0.3],
] as const;

function plumage(k: number, cloak: readonly BufferGeometry[]): Parts {
  const feathers = ROWS.flatMap(([y, count, shift, length], row) =>
    Array.from({ length: count }, (_, j) => {
      // Spreads 2.76 radians around the back. Both rows divide by 7, so their feathers are equally
      // far apart, about 0.39, and the half shift sets the upper ones over the gaps of the lower.
      const b = 1.5 * Math.PI - 1.38 + (2.76 * (j + shift)) / (count - 1 + 2 * shift);
      const [x, z] = [Math.sin(b), Math.cos(b)];
      // The radius grows downwards with the cloak: for a factor of 1 it is about 0.557 at height
      // 0.58 and 0.603 at 0.3. The last 0.012 is clearance.
      const away = k * (0.43 + (0.13 * (1.09 - y)) / 0.86) * 1.075 + 0.012;
      const color = FEATHERS[(j + (row ? 0 : 1)) % 3] ?? STRAP;
      return orientedBlade([away * x, y, away * z], [x, 0.15, z], [0.15 * x, -1, 0.15 * z], length, 0.12, 0.024, color);
    }),
  );
  // Measured on the cloak and not on the feathers, so both swing over the same range of height.
  const [low, high] = heightRange([...cloak]);
  return swayAlong(tagLimb(LIMB_ROBE, feathers), [0, high, 0], [0, low, 0]);
}

function buckles(k: number, lash: boolean): Parts {
  const box = (w: number, h: number, d: number, [x, y, z]: Point3, rx = 0): BufferGeometry =>
    coloredMesh(boxPrim(w, h, d), SILVER, { x, y, z, rx });
  const onStraps = SIDES.map((s) => {
    // Runs along the same line as the strap's upper piece, so these end points and those in the
    // raven builder belong together.
    const [x, y, z] = lerpPoint([0.12, 1.02, 0.25 * s], [0.345 * k, 0.82, 0.04 * s], 0.45);
    return box(0.03, 0.065, 0.075, [x + 0.03, y, z], 0.75 * s);
  });
  const onArms = SIDES.flatMap((s) => {
    const shoulder: Point3 = [0, 0.98, s * (lash ? 0.29 : 0.31)];
    // Lies 0.72 of the way from shoulder to hand. The limb tag makes the buckle follow the arm.
    const [x, y, z] = lerpPoint(shoulder, s > 0 ? WEAPON_HAND : OFF_HAND, 0.72);
    return tagLimb(s > 0 ? LIMB_WEAPON_ARM : LIMB_OFF_ARM, [box(0.05, 0.045, 0.02, [x, y, z + 0.095 * s])]);
  });
  return [
    box(0.035, 0.1, 0.12, [0.375 * k, 0.82, 0]),
    ...onStraps,
    ...tagLimb(LIMB_LEFT_LEG, [box(0.02, 0.05, 0.05, [0.115, 0.33, -0.16])]),
    ...onArms,
  ];
}

function raven(color: number, lash = false): BodyBuild {
  const k = lash ? 0.88 : 1;
  const body = rogueBody(color, lash).p;
  const cloak = body.filter(({ userData }) => userData.limb === LIMB_ROBE);
  // Each point after the first is joined to the one before it, so three points give two boxes.
  const strap: readonly Point3[] = [
    [0.12, 1.02, -0.25],
    [0.345 * k, 0.82, -0.04],
    [0.31 * k, 0.58, 0.19],
  ];
  const p = [
    ...swapColors(body, dyed(RAVEN)),
    coloredMesh(conePrim(0.085, 0.36, 5), 0x34323e, {
      x: 0.59,
      y: 1.36,
      rz: -RIGHT_ANGLE - 0.3,
      sx: 1,
      sy: 1,
      sz: 0.72,
    }),
    coloredMesh(conePrim(0.05, 0.2, 4), 0x1e1c24, { x: 0.5, y: 1.325, rz: -RIGHT_ANGLE - 0.45, sx: 1, sy: 1, sz: 0.7 }),
    ...plumage(k, cloak),
    ...strap.slice(1).map((to, i) => boxBetween(strap[i] as Point3, to, 0.03, 0.07, STRAP)),
    ...buckles(k, lash),
  ];
  return { p, hands: { c: RAVEN[1], s: RAVEN[3] } };
}

// Lotus

const PETAL = 0xffd8ec;
const INNER_PETAL = 0xff7ab8;

/**
 * A weighted sum of two vectors; the weights need not add up to 1.
 */
const mix = (a: Point3, p: number, b: Point3, q: number): Point3 => [
  a[0] * p + b[0] * q,
  a[1] * p + b[1] * q,
  a[2] * p + b[2] * q,
];

/** Opens towards a direction. */
function lotusFlower(position: Point3, direction: Point3, scale = 1): Parts {
  const [tx, ty, tz] = direction;
  // First of two axes across the direction, which must have length 1 and not point along z, where
  // this vector would be zero.
  const i = unitVec([ty, -tx, 0]);
  const a: Point3 = [i[1] * tz - i[2] * ty, i[2] * tx - i[0] * tz, i[0] * ty - i[1] * tx];
  // Count, tilt, size, colour and phase. The six outer petals lean out by 0.95 radians, about 54
  // degrees; the three inner ones by 0.4, about 23.
  const rings = [
    [6, 0.95, 0.16, PETAL, 0],
    [3, 0.4, 0.13, INNER_PETAL, 0.5],
  ] as const;
  const petals = rings.flatMap(([count, tilt, size, color, phase]) =>
    Array.from({ length: count }, (_, j) => {
      const f = phase + (2 * Math.PI * j) / count;
      const out = mix(i, Math.cos(f), a, Math.sin(f));
      const along = mix(direction, Math.cos(tilt), out, Math.sin(tilt));
      const length = size * scale;
      // The petal's own direction turned by a quarter, which keeps the face at right angles to its
      // length for every tilt.
      const normal = mix(out, Math.cos(tilt), direction, -Math.sin(tilt));
      const at = mix(position, 1, along, 0.45 * length);
      return orientedBlade(at, normal, along, length, 0.5 * length, 0.022 * scale, color);
    }),
  );
  const [x, y, z] = mix(position, 1, direction, 0.02);
  return [...petals, coloredMesh(spherePrim(0.032 * scale, 4, 2), GOLD, { x, y, z })];
}

/** Stands in the yz plane; angle 0 is straight up. */
function foldingFan(from: number, to: number): Parts {
  const on = (angle: number, radius: number): Point3 => [0, radius * Math.cos(angle), radius * Math.sin(angle)];
  const colored: [Point3, Point3, Point3][][] = [[], []];
  const scallops: [Point3, Point3, Point3][] = [];
  for (let j = 0; j < 6; j++) {
    const [l, u] = [from + ((to - from) * j) / 6, from + ((to - from) * (j + 1)) / 6];
    // Each of the six folds is a quad cut into two triangles. Even and odd folds go to separate
    // lists because each list is drawn in one colour.
    colored[j % 2]?.push([on(l, 0.08), on(l, 0.42), on(u, 0.42)], [on(l, 0.08), on(u, 0.42), on(u, 0.08)]);
    scallops.push([on(l, 0.42), on((l + u) / 2, 0.51), on(u, 0.42)]);
  }
  return [
    twoSidedTris(colored[0] ?? [], 0xa050d8),
    twoSidedTris(colored[1] ?? [], 0xf6a0d0),
    twoSidedTris(scallops, 0xeef2fa),
    ...[from, to].map((angle) => boxBetween([0, 0, 0], on(angle, 0.45), 0.03, 0.03, 0x3c1c4c)),
    coloredMesh(spherePrim(0.045, 4, 2), GOLD, { sx: 1.4 }),
  ];
}

function veil(): Parts {
  const cloth = reshape(openCylinderPrim(0.445, 0.425, 0.4, 8, RIGHT_ANGLE - 1, 2), (vertex, i) => {
    // With 8 columns the lower edge begins at vertex 9. Every other vertex there drops by 0.06,
    // which gives the hem its points.
    if (i > 8 && (i - 9) % 2 === 0) vertex.y -= 0.06;
  });
  // Fanned out from straight up; the middle petal, at angle 0, is larger and has the deeper pink.
  const petals = [-0.95, -0.48, 0, 0.48, 0.95].map((angle) => {
    const [up, side, size] = [Math.cos(angle), Math.sin(angle), angle ? 0.075 : 0.09];
    const at: Point3 = [0.445, 1.18 + 0.5 * size * up, 0.5 * size * side];
    return orientedBlade(at, [1, 0, 0], [0, up, side], size, 0.42 * size, 0.012, angle ? PETAL : INNER_PETAL);
  });
  const line = coloredMesh(spherePrim(0.5, 4, 2), GOLD, { x: 0.445, y: 1.175, sx: 0.014, sy: 0.03, sz: 0.09 });
  return swayHanging([coloredMesh(cloth, 0xf4a6cf, { y: 1.21 }), ...petals, line], 0.35);
}

function isPouch(part: BufferGeometry, accent: number): boolean {
  part.computeBoundingBox();
  // Without a box the centre falls on the origin, which fails the test for x, so the part is kept.
  const { min, max } = part.boundingBox ?? { min: { x: 0, y: 0, z: 0 }, max: { x: 0, y: 0, z: 0 } };
  const [x, y, z] = [(min.x + max.x) / 2, (min.y + max.y) / 2, (min.z + max.z) / 2];
  // Place comes before colour, as gold and the accent may occur elsewhere on the body.
  if (Math.abs(x - 0.17) > 0.08 || y < 0.33 || y > 0.58 || z > -0.2) return false;
  return [0x7a5232, accent, GOLD].some((color) => hasColor(part, color));
}

function lotus(color: number, lash = false): BodyBuild {
  const accent = rogueAccent(color);
  // The pouch is sought by its plain colours, so this has to happen before the dyeing.
  const body = rogueBody(color, lash).p.filter((part) => !isPouch(part, accent));
  const { at, n } = hoodPoint([0.25, 0.97, 0]);
  const p = [
    ...swapColors(body, dyed(LOTUS)),
    ...veil(),
    ...lotusFlower(at, n),
    ...SIDES.flatMap((s) =>
      placeParts(s > 0 ? foldingFan(0.2, 1.6) : foldingFan(-1.6, -0.2), {
        x: -0.53,
        y: 1,
        z: 0.06 * s,
        rz: 0.35,
        ry: -0.3 * s,
      }),
    ),
  ];
  return { p, hands: { c: LOTUS[1], s: LOTUS[3] } };
}

export const ROGUE_SKINS: Readonly<Record<string, BodyBuilder>> = { 'rogue.raven': raven, 'rogue.lotus': lotus };
