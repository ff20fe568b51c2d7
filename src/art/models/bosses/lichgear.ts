/*
 * Builds the arms, the staff and its head, the scythe blade and the open book as lists of coloured
 * geometries. They are written in one set of model coordinates and meet only because their numbers
 * agree: shaft, skull, orb and blade root all stand near x 0.45, z 0.52, so moving one means
 * moving the others. The book is the exception, built flat about its spine and set into place
 * last.
 */
import { type BufferGeometry, CatmullRomCurve3 } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexMix,
  hexScale,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
  toVec3,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { directionTo, recolorVertices, spikeCone, standAlong, torusArc } from './bosskit';
import {
  BONE,
  GOLD,
  IRON,
  IRON_LIGHT,
  LEATHER,
  OLD_BONE,
  PAGES,
  PALE,
  type Robe,
  SOUL,
  VOID,
  WOOD,
} from './lichcolors';
import { skullParts } from './skull';
import { sheetGrid, tubeThrough } from './tubes';

/** The arms of the Black Lich, its scythe and its book. */

// Arms and what they hold

/** A wide sleeve that looks empty, and two bones that come out of it. */
export function lichArm({ dark, light }: Robe, s: number, elbow: Point3, hand: Point3): BufferGeometry[] {
  const shoulder: Point3 = [0, 2.22, 0.42 * s];
  const way = directionTo(shoulder, elbow);
  // The extra 0.12 carries the sleeve past the elbow and hides the joint in the cloth. Ring, dark
  // disc and bones all start from the end found with this length.
  const length = toVec3(elbow).distanceTo(toVec3(shoulder)) + 0.12;
  const sleeve = recolorVertices(coloredMesh(cylinderPrim(0.17, 0.07, length, 14), dark, { y: length / 2 }), (_x, y) =>
    hexMix(dark, light, smoothstep(0, length, y) * 0.5),
  );
  const end = addScaled(shoulder, way, length);
  const ring = standAlong(torusArc(0.17, 0.018, GOLD, { rx: RIGHT_ANGLE }, 20), end, way);
  // The disc sits 0.002 beyond the sleeve's end so that the two surfaces don't flicker through
  // each other; its near-black makes the sleeve look hollow.
  const dark2 = standAlong(coloredMesh(cylinderPrim(0.14, 0.14, 0.02, 14), VOID), addScaled(end, way, 0.002), way);
  // Called with 1 and -1, it shifts both ends to opposite sides of one line: the bones start about
  // 0.057 apart in the sleeve and close to 0.03 at the hand.
  const forearm = (k: number, color: number): BufferGeometry =>
    tubeBetween(addScaled(end, [0, 0.02, 0.02], k), addScaled(hand, [0, 0.015, 0], k), 0.022, 0.018, color, 6);
  return [
    standAlong(sleeve, shoulder, way),
    ring,
    dark2,
    forearm(1, BONE),
    forearm(-1, OLD_BONE),
    coloredMesh(spherePrim(0.03, 8, 6), BONE, { x: hand[0], y: hand[1], z: hand[2] }),
  ];
}

const SHAFT: readonly Point3[] = [
  [0.45, 0.2, 0.52],
  [0.47, 0.8, 0.5],
  [0.43, 1.4, 0.54],
  [0.46, 2, 0.5],
  [0.44, 2.5, 0.53],
  [0.45, 2.76, 0.52],
];

export function staff(): BufferGeometry[] {
  const shaft = tubeThrough(
    SHAFT,
    (u) => 0.035 - 0.008 * u + 0.008 * Math.sin(40 * u),
    (u, a) => (Math.sin(3 * a + 30 * u) > 0.6 ? hexScale(WOOD, 0.6) : WOOD),
    40,
    7,
  );
  const fingers = [0, 1, 2, 3].map((k) => {
    const y = 1.72 + 0.04 * k;
    // The angles span 4.4 radians of a full 6.28, so each finger curls round the wood but stays
    // open.
    const loop = [-0.2, 0.9, 2, 3.1, 4.2].map(
      (a): Point3 => [0.445 + 0.05 * Math.cos(a), y, 0.525 + 0.05 * Math.sin(a)],
    );
    return tubeThrough(
      loop,
      () => 0.012,
      () => BONE,
      8,
      5,
    );
  });
  const knots = [SHAFT[1], SHAFT[2], SHAFT[3]].map((at) => {
    const [x, y, z] = at as Point3;
    return coloredMesh(spherePrim(0.045, 7, 5), WOOD, { x, y, z });
  });
  const thorns = [0, 1, 2].map((k) =>
    spikeCone([0.44, 2.45 + 0.1 * k, 0.53], [k % 2 ? 0.6 : -1, 0.7, k - 1], 0.015, 0.14, WOOD, 5),
  );
  return [shaft, ...fingers, ...knots, ...thorns];
}

/** A horned skull, and over it the orb that its curses come from. */
export function staffHead(): BufferGeometry[] {
  // The skull's centre stands 0.12 above the last point of SHAFT, at 2.76; a longer shaft needs a
  // higher head.
  const [x, y, z] = [0.45, 2.88, 0.52];
  const horns = [-1, 1].map((s) =>
    tubeThrough(
      [
        [x - 0.02, y + 0.05, z + 0.07 * s],
        [x - 0.07, y + 0.13, z + 0.17 * s],
        [x - 0.03, y + 0.24, z + 0.21 * s],
        [x + 0.05, y + 0.31, z + 0.17 * s],
      ],
      (u) => 0.025 * (1 - 0.8 * u),
      () => OLD_BONE,
      12,
      6,
    ),
  );
  const orb = { x, y: 3.12, z };
  const flames = [0, 1, 2, 3, 4].map((k) => {
    const a = (TAU * k) / 5;
    const way: Point3 = [0.5 * Math.cos(a), 1, 0.5 * Math.sin(a)];
    return spikeCone(addScaled([x, orb.y + 0.03, z], way, 0.06), way, 0.025, k % 2 ? 0.18 : 0.12, SOUL, 5, PALE);
  });
  return [
    ...placeParts(skullParts(0.09, BONE, SOUL), { x, y, z }),
    ...horns,
    coloredMesh(spherePrim(0.09, 12, 9), SOUL, orb),
    coloredMesh(spherePrim(0.05, 8, 6), PALE, { ...orb, x: x + 0.05, y: orb.y + 0.02 }),
    torusArc(0.15, 0.008, PALE, { ...orb, rx: 1.2, ry: 0.4 }),
    torusArc(0.13, 0.008, SOUL, { ...orb, rx: 0.5, ry: -0.6 }),
    ...flames,
  ];
}

const BLADE: readonly Point3[] = [
  [0.47, 2.62, 0.52],
  [0.74, 2.78, 0.53],
  [1.02, 2.8, 0.53],
  [1.27, 2.67, 0.52],
  [1.43, 2.44, 0.51],
  [1.5, 2.18, 0.5],
];

export function scytheBlade(): BufferGeometry[] {
  const curve = new CatmullRomCurve3(BLADE.map(toVec3));
  // Points are taken by length along the curve, so the rows come evenly spaced. The vector w is
  // the tangent turned a quarter clockwise in x and y: at the root it points mostly down, near the
  // tip back towards the shaft, which is the cutting side both times. A curve running straight
  // along z would make k zero.
  const at = (f: number): { p: Point3; w: Point3; angle: number } => {
    const { x, y, z } = curve.getPointAt(f);
    const d = curve.getTangentAt(f);
    const k = Math.hypot(d.x, d.y);
    return { p: [x, y, z], w: [d.y / k, -d.x / k, 0], angle: Math.atan2(d.y, d.x) };
  };
  const rows = Array.from({ length: 19 }, (_, i): Point3[] => {
    const f = i / 18;
    const { p, w } = at(f);
    // Width from back to edge: 0.228 at the root, about 0.139 halfway and 0.008 at the tip, where
    // the added 0.008 keeps the sheet from closing to nothing.
    const o = 0.22 * (1 - f) ** 0.75 + 0.008;
    const middle = addScaled(p, w, 0.45 * o);
    // The order is back, raised middle, edge: the colouring takes high v for the edge, and the
    // spine tube takes the first point of each row.
    return [p, [middle[0], middle[1], middle[2] + 0.018 * (1 - f)], addScaled(p, w, o)];
  });
  const blade = sheetGrid(rows, (u, v) => {
    if (v > 0.9) return hexMix(PALE, SOUL, 0.5 * u);
    const iron = hexMix(IRON, IRON_LIGHT, (1 - u) * 0.4);
    return hexMix(iron, SOUL, smoothstep(0.35, 0.9, v) * (0.55 + 0.35 * Math.sin(20 * u) ** 2));
  });
  const spine = tubeThrough(
    rows.map(([p]) => p as Point3),
    (u) => 0.026 * (1 - u) + 0.006,
    (u) => hexMix(IRON_LIGHT, IRON, u),
    24,
    6,
  );
  const teeth = [0.18, 0.34, 0.5, 0.66].map((f, k) => {
    const { p, w, angle } = at(f);
    // The minus sign sets the teeth outside the back, and each stands off 0.82 times as far as the
    // one before: 0.06, 0.049, 0.040, 0.033.
    const [x, y, z] = addScaled(p, w, -0.06 * 0.82 ** k);
    return coloredMesh(boxPrim(0.05, 0.016, 0.05), PALE, { x, y, z, rz: angle });
  });
  const joint = { x: 0.46, z: 0.52 };
  return [
    blade,
    spine,
    ...teeth,
    torusArc(0.055, 0.02, IRON, { ...joint, y: 2.56, rx: RIGHT_ANGLE }, 14),
    torusArc(0.05, 0.016, OLD_BONE, { ...joint, y: 2.68, rx: RIGHT_ANGLE }, 14),
    coloredMesh(boxPrim(0.12, 0.08, 0.07), IRON, { ...joint, y: 2.62 }),
    coloredMesh(spherePrim(0.03, 8, 6), PALE, { x: 0.52, y: 2.62, z: 0.55 }),
  ];
}

function bookHalf(s: number): BufferGeometry[] {
  // The page's top face lies at 0.022 + 0.0125 = 0.0345 and the lines' undersides at 0.036, just
  // clear of it.
  const lines = [0, 1, 2, 3, 4].map((k) =>
    coloredMesh(boxPrim(0.12, 0.004, 0.012), SOUL, { x: 0.12 * s, y: 0.038, z: 0.045 * (k - 2) }),
  );
  const half = [
    coloredMesh(boxPrim(0.24, 0.02, 0.3), LEATHER, { x: 0.12 * s }),
    coloredMesh(boxPrim(0.22, 0.025, 0.28), PAGES, { x: 0.115 * s, y: 0.022 }),
    ...lines,
  ];
  return placeParts(half, { rz: 0.22 * s });
}

export function spellbook(random: () => number): BufferGeometry[] {
  const palm = { x: 0.47, y: 2.03, z: -0.58 };
  const fingers = [-0.9, -0.45, 0, 0.45, 0.9].flatMap((a) => {
    const way = directionTo([0, 0, 0], [Math.cos(a), 0.6, Math.sin(a)]);
    const root: Point3 = [palm.x, palm.y, palm.z];
    const tip = addScaled(root, way, 0.1);
    return [tubeBetween(root, tip, 0.012, 0.008, BONE, 5), spikeCone(tip, way, 0.008, 0.035, OLD_BONE, 5)];
  });
  const spine = coloredMesh(cylinderPrim(0.02, 0.02, 0.3, 8), LEATHER, { rx: RIGHT_ANGLE });
  // Each glyph draws four numbers, for x, y, z and turn in that order. Another order or count
  // changes the look, and also what later users of the same random get. The glyphs join the book
  // before it is placed, so they tilt with it.
  const glyphs = Array.from({ length: 4 }, () =>
    coloredMesh(boxPrim(0.03, 0.03, 0.004), PALE, {
      x: 0.34 * (random() - 0.5),
      y: 0.12 + 0.14 * random(),
      z: 0.24 * (random() - 0.5),
      ry: TAU * random(),
    }),
  );
  const book = [...bookHalf(1), ...bookHalf(-1), spine, ...glyphs];
  return [
    coloredMesh(spherePrim(1, 8, 6), BONE, { ...palm, sx: 0.05, sy: 0.02, sz: 0.06 }),
    ...fingers,
    ...placeParts(book, { x: 0.66, y: 2.2, z: -0.56, rz: 0.5 }),
  ];
}
