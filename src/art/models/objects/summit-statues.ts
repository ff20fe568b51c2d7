/*
 * Builds standing guardians, fallen pieces of them and three kinds of grave. The helm and torso
 * are modelled once in their own space and reused at different sizes and tilts through placeGroup,
 * so a change to either shows in several monuments. A guardian is put together at full size with
 * its feet at y 0, and the finished figure is then shrunk and lifted onto the plinth. Joints rely
 * on matching coordinates: a limb starts where the one before it ended, and the helm's rim sits at
 * the top of the neck.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boxGeo, coneGeo, cylGeo, domeGeo, extrudeGeo, facetGeo, type Point2 } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { coneSpan, cylSpan, mirrored, placeGroup, shapePart } from '../shapes/parts';
import {
  bronzePart,
  frostBrazier,
  LEDGE,
  LIT,
  raggedBanner,
  runeGlyph,
  SNOWY,
  type StonePaint,
  SUMMIT_BANNERS,
  SUMMIT_COLORS,
  snowBoulder,
  snowHeap,
  statuePainter,
  statuePart,
  stonePart,
  sweepPart,
} from './summit-kit';

/** Giants of stone and bronze, whole and fallen, and the graves of those who fought beside them. */

const { bronze, ember, frost, gold, leather, rune, statue, stoneDark, timber } = SUMMIT_COLORS;
/**
 * Half the angle of one side of an eight-sided cylinder, so a turn by it puts a flat where a
 * corner was.
 */
const EIGHTH = Math.PI / 8;
/** Where a statue stands on its plinth, and how large. */
const STATUE_PLINTH_TOP = 2.95;
/**
 * Applies to the figure alone; the plinth and the snow keep their size. spearPennant divides by it
 * to cancel the effect.
 */
const STATUE_SCALE = 0.85;

/**
 * Tapers from r at the first point to r1 at the second, so the order of the points matters.
 */
function limb(from: Point3, to: Point3, r: number, r1: number, seed: number, look?: StonePaint): ShapePart {
  return cylSpan(from, to, r, statue, { r1, paint: statuePainter(seed, look) });
}

/** A stride sets the legs apart. */
function statueLegs(seed: number, stride = 0): PartList {
  return mirrored((s) => {
    // One foot goes forward by the whole stride, the other back by 0.4 of it. The knees take half
    // of that and the hips none, so the body stays put: a stride of 0.6 puts the feet at 0.6 and
    // -0.24 and the knees at 0.3 and -0.12.
    const r = s > 0 ? stride : -0.4 * stride;
    return [
      statuePart(boxGeo(0.95, 0.7, 1.7), [0.8 * s, 0.35, 0.25 + r], seed + s),
      limb([0.8 * s, 0.6, r], [0.75 * s, 3.3, 0.5 * r], 0.55, 0.5, seed + s + 1),
      bronzePart(ballGeo(0.6, 0), [0.75 * s, 3.35, 0.5 * r + 0.12], s),
      limb([0.75 * s, 3.3, 0.5 * r], [0.65 * s, 5.4, 0], 0.62, 0.7, seed + s + 2),
    ];
  });
}

/** Stands on its rim and looks along +z. */
function statueHelm(seed: number, glow = 1): PartList {
  const rot: Point3 = [0, EIGHTH, 0];
  return [
    statuePart(cylGeo(0.82, 0.88, 1.7, 8), [0, 0.85, 0], seed, { rot }),
    statuePart(domeGeo(0.84, 8, 2), [0, 1.7, 0], seed + 1, { rot }),
    bronzePart(boxGeo(0.24, 0.85, 1.9), [0, 2.15, -0.05], seed),
    bronzePart(cylGeo(0.9, 0.9, 0.2, 8), [0, 1.25, 0], seed + 2, { rot }),
    shapePart(boxGeo(1, 0.15, 0.25), frost, [0, 0.95, 0.8], undefined, { to: ember, glow }),
    shapePart(boxGeo(0.12, 0.5, 0.2), frost, [0, 0.55, 0.83], undefined, { glow: 0.7 * glow }),
  ];
}

/**
 * The origin is the waist. Placed at 6.5 by guardianStatue, the neck ends at 6.5 + 3.65 = 10.15,
 * the height at which both bearers set the helm. The body is flattened along z by its scale, and
 * the belt likewise.
 */
function statueTorso(seed: number): PartList {
  const rot: Point3 = [0, EIGHTH, 0];
  return [
    statuePart(cylGeo(1.95, 1.45, 3.1, 8), [0, 1.55, 0], seed, { rot, scale: [1, 1, 0.72] }),
    statuePart(boxGeo(0.3, 2.6, 0.3), [0, 1.6, 1.12], seed + 1, { rot: [0.12, 0, 0] }),
    bronzePart(cylGeo(1.5, 1.5, 0.42, 8), [0, 0, 0], seed, { rot, scale: [1, 1, 0.76] }),
    shapePart(boxGeo(0.6, 0.5, 0.2), gold, [0, 0, 1.18]),
    mirrored((s) =>
      bronzePart(domeGeo(1.05, 8, 3), [1.95 * s, 2.75, 0], seed + s, {
        rot: [0, 0, -0.45 * s],
        scale: [1, 0.8, 1.05],
      }),
    ),
    statuePart(cylGeo(0.62, 0.75, 0.6, 6), [0, 3.35, 0], seed + 2),
    runeGlyph(3, 0.7, [0, 1.9, 1.28], 0, { tilt: 0.1 }),
  ];
}

/**
 * The layers overlap slightly as they stack. The top slab ends at 2.76 + 0.19 = 2.95, which must
 * stay equal to STATUE_PLINTH_TOP or the feet would float or sink.
 */
function statuePlinth(seed: number): PartList {
  return [
    stonePart(boxGeo(5.6, 0.8, 5.6), [0, 0.4, 0], seed, { ...SNOWY, foot: 0.8 }),
    stonePart(boxGeo(4.6, 1.85, 4.6), [0, 1.72, 0], seed + 1),
    stonePart(boxGeo(5, 0.38, 5), [0, 2.76, 0], seed + 2, LEDGE),
    bronzePart(boxGeo(2.6, 1, 0.1), [0, 1.75, 2.32], seed),
    [-1, 0, 1].map((i) => runeGlyph(seed + 2 * (i + 1), 0.55, [0.7 * i, 1.75, 2.4])),
  ];
}

/**
 * Measured downward from the shoulders, with an uneven hem. Hung at 9.6, its longest point stays
 * above the feet, and the slight tilt swings the hem backward.
 */
const CLOAK: readonly Point2[] = [
  [-1.9, 0],
  [1.9, 0],
  [2.4, -8],
  [1.2, -8.7],
  [0.2, -8.2],
  [-1.3, -8.9],
  [-2.4, -7.9],
];

const LONG_BLADE: readonly Point2[] = [
  [-0.4, 0],
  [0.4, 0],
  [0.32, -5.4],
  [0, -6.05],
  [-0.32, -5.4],
];

/** Both hands rest on a sword that points down. */
function swordBearer(): PartList {
  // Sword, grip, guard and hands share this depth in front of the body.
  const z = 1.75;
  return [
    statueLegs(0),
    placeGroup(statueHelm(2), [0.08, 0, 0], [0, 10.15, 0.05]),
    mirrored((s) => [
      limb([2 * s, 9, 0], [1.75 * s, 7.1, 0.75], 0.55, 0.5, s + 7),
      statuePart(ballGeo(0.55, 0), [1.75 * s, 7.1, 0.75], s),
      limb([1.75 * s, 7.1, 0.75], [0.45 * s, 6.95, 1.7], 0.5, 0.46, s + 8),
      bronzePart(boxGeo(0.7, 0.8, 0.8), [0.4 * s, 6.95, z], s + 3),
    ]),
    shapePart(facetGeo(0.42), rune, [0, 7.65, z], undefined, { scale: [1, 1.3, 1], glow: 0.9 }),
    cylSpan([0, 6.35, z], [0, 7.4, z], 0.19, leather, { seg: 5 }),
    bronzePart(boxGeo(2.8, 0.32, 0.4), [0, 6.2, z], 5),
    mirrored((s) => coneSpan([1.4 * s, 6.2, z], [1.75 * s, 5.6, z], 0.18, bronze, { seg: 4 })),
    statuePart(extrudeGeo(LONG_BLADE, 0.22), [0, 6.05, z], 12, { light: 0xa8b4c6 }),
    [0, 1, 2, 3].map((k) => runeGlyph(k + 1, 0.5, [0, 5.2 - 1.1 * k, 1.88])),
  ];
}

const KITE: readonly Point2[] = [
  [-1.6, 1.7],
  [1.6, 1.7],
  [1.45, -0.6],
  [0, -3.8],
  [-1.45, -0.6],
];
/**
 * Smaller than KITE on each side, which leaves a rim of stone round the bronze.
 */
const KITE_FACE: readonly Point2[] = [
  [-1.35, 1.5],
  [1.35, 1.5],
  [1.2, -0.5],
  [0, -3.4],
  [-1.2, -0.5],
];
const SPEARHEAD: readonly Point2[] = [
  [0, 0],
  [0.42, 0.5],
  [0.3, 1.5],
  [0, 2.1],
  [-0.3, 1.5],
  [-0.42, 0.5],
];

/**
 * Built round its own origin with the layers stacked toward +z, so the whole shield can be tilted
 * and moved as one.
 */
function kiteShield(): PartList {
  return [
    statuePart(extrudeGeo(KITE, 0.36), [0, 0, 0], 23),
    bronzePart(extrudeGeo(KITE_FACE, 0.1), [0, 0, 0.2], 7),
    statuePart(boxGeo(0.35, 4.2, 0.1), [0, -0.9, 0.28], 24),
    statuePart(boxGeo(2.4, 0.35, 0.1), [0, 0.6, 0.28], 25),
    shapePart(facetGeo(0.45), rune, [0, 0.6, 0.42], undefined, { glow: 1 }),
  ];
}

/** Keeps its full size on the smaller spear. */
function spearPennant(): ShapePart[] {
  const at: Point3 = [-2.55, 12.25, 1.1];
  // About 1.176. Each part is scaled by it and also moved away from the anchor by it, because
  // scaling the parts alone would leave gaps between them. A part 1 from the anchor goes to 1.176,
  // and the later 0.85 brings it back to 1.
  const grown = 1 / STATUE_SCALE;
  return raggedBanner(0.9, 3, SUMMIT_BANNERS[0], at, 0, 3, { wind: 0.7 }).map((part) => {
    // A part without a position is put at the anchor. The scale below replaces whatever scale the
    // part had.
    const [x, y, z] = part.pos ?? at;
    const pos: Point3 = [at[0] + (x - at[0]) * grown, at[1] + (y - at[1]) * grown, at[2] + (z - at[2]) * grown];
    return { ...part, pos, scale: grown };
  });
}

/** Strides behind a kite shield, a spear with a pennant in the other hand. */
function spearBearer(): PartList {
  // The spear stands upright on the plinth beside the feet. After scaling, x is about -2.17, still
  // within the 2.5 that the top slab reaches.
  const [x, z] = [-2.55, 0.95];
  const shaft = { paint: statuePainter(28, { light: 0x56607a }) };
  return [
    statueLegs(1, 0.6),
    placeGroup(statueHelm(3), [0, 0.3, 0], [0, 10.15, 0.05]),
    limb([2, 9, 0], [2.15, 7.3, 0.9], 0.55, 0.5, 21),
    limb([2.15, 7.3, 0.9], [1.2, 7, 1.9], 0.5, 0.46, 22),
    placeGroup(kiteShield(), [0.05, -0.2, 0], [1, 6.7, 2.2]),
    limb([-2, 9, 0], [-2.4, 7.2, 0.3], 0.55, 0.5, 26),
    limb([-2.4, 7.2, 0.3], [x, 6.1, 0.9], 0.5, 0.46, 27),
    bronzePart(boxGeo(0.75, 0.8, 0.8), [x, 5.95, z], 8),
    cylSpan([x, 0, z], [x, 12.6, z], 0.18, statue, shaft),
    bronzePart(extrudeGeo(SPEARHEAD, 0.14), [x, 12.5, z], 9, { rot: [0, RIGHT_ANGLE, 0] }),
    bronzePart(boxGeo(1.2, 0.2, 0.2), [x, 12.45, z], 10),
    spearPennant(),
  ];
}

export function guardianStatue(rng: Rng, variant: number): PartList {
  const cloth = { dark: 0x1f2532, light: 0x4c566a, rot: [0.09, 0, 0] } as const;
  const figure = [
    statuePart(extrudeGeo(CLOAK, 0.3), [0, 9.6, -1.25], 9, cloth),
    statuePart(cylGeo(1.45, 1.9, 2.3, 8), [0, 5.3, 0], 4, { rot: [0, EIGHTH, 0], scale: [1, 1, 0.8] }),
    placeGroup(statueTorso(5 * variant), [0, 0, 0], [0, 6.5, 0]),
    variant ? spearBearer() : swordBearer(),
  ];
  return [
    statuePlinth(3 * variant),
    placeGroup(figure, [0, 0, 0], [0, STATUE_PLINTH_TOP, 0], STATUE_SCALE),
    snowHeap(rng, 1.8, 1, 0.7, [-2.6, 0, 2.7], 0.4, 7),
    snowHeap(rng, 1.5, 1, 0.6, [2.9, 0, -2.2], 1.1, 7),
  ];
}

function gauntlet(): PartList {
  const finger = (k: number): PartList => {
    const x = -0.85 + 0.57 * k;
    // The remainder is 0 for fingers 0 and 3, so the two outer ones are shorter.
    const r = k % 3 ? 1 : 0.85;
    // The path runs forward, then up, and its last point comes back a little, so the finger curls
    // with the palm upward.
    const path: Point3[] = [
      [x, 0.5, 1.15],
      [x, 0.85, 2.1 * r],
      [x, 1.8 * r, 2.65 * r],
      [x, 2.6 * r, 2.35 * r],
    ];
    return [
      sweepPart(path, [0.3, 0.24], statue, { paint: statuePainter(32 + k) }),
      bronzePart(boxGeo(0.62, 0.3, 0.5), [x, 0.95, 2 * r], k, { rot: [0.5, 0, 0] }),
    ];
  };
  const thumb: Point3[] = [
    [1.15, 0.5, 0.2],
    [1.8, 0.9, 0.8],
    [2, 1.7, 1.4],
  ];
  return [
    statuePart(boxGeo(2.3, 0.9, 2.5), [0, 0.45, 0], 31),
    [0, 1, 2, 3].map(finger),
    sweepPart(thumb, [0.34, 0.26], statue, { paint: statuePainter(37) }),
    bronzePart(cylGeo(1.15, 1.25, 1.6, 7), [0, 0.7, -1.9], 5, { rot: [RIGHT_ANGLE, 0, 0] }),
    shapePart(cylGeo(1, 1, 0.1, 7), stoneDark, [0, 0.7, -2.72], [RIGHT_ANGLE, 0, 0]),
  ];
}

/** A half-sunk helm, a gauntlet or a torso. */
export function brokenStatue(rng: Rng, variant: number): PartList {
  if (variant === 0)
    return [
      placeGroup(statueHelm(5, 0.6), [0.35, 0.6, 0.42], [0, -1, 0], 2),
      snowHeap(rng, 3.2, 2.6, 1, [0, 0, 0], 0, 9),
      snowHeap(rng, 1.8, 1.2, 0.8, [2.2, 0, 1.6], 0.8, 7),
      statuePart(cylGeo(1.3, 1.5, 0.8, 6), [-1.6, 0.1, -1.5], 3, { dark: 0x1a1f2a, rot: [0.6, 0, 0.5] }),
      [0, 1, 2].map(() => snowBoulder(rng, 0.5, 0.4, 0.5, [rng.range(-3, 3), 0.1, rng.range(2, 3)])),
    ];
  if (variant === 1)
    return [
      placeGroup(gauntlet(), [0.05, 0.5, -0.06], [0, 0, 0], 1.2),
      snowHeap(rng, 1, 0.8, 0.45, [0.5, 0.5, 0.4], 0, 6),
      snowHeap(rng, 2.6, 1.5, 0.6, [-0.6, 0, -1.6], 0.5, 8),
    ];
  return [
    placeGroup(statueTorso(40), [-RIGHT_ANGLE + 0.12, 0.3, 0], [0, 1.3, 1.6], 1.25),
    statuePart(cylGeo(0.95, 1.05, 2.4, 6), [2.6, 0.75, 0.4], 44, { rot: [0.2, 0, RIGHT_ANGLE - 0.2] }),
    snowBoulder(rng, 1, 0.7, 0.9, [-2.4, 0.3, 2.4], { snow: 1.2 }),
    snowBoulder(rng, 0.7, 0.5, 0.6, [2.4, 0.2, -2], { snow: 1.2 }),
    snowHeap(rng, 3.4, 1.6, 0.6, [0, 0, -1.4], 0.2, 9),
  ];
}

/** A knight lies on the lid. */
function sarcophagus(): PartList {
  // The knight lies along z with his head toward -z. The group is set at 1.95, so the body's
  // underside at 1.7 sinks a little into the lid, whose top is at 1.745.
  const effigy = [
    statuePart(boxGeo(1.1, 0.5, 2.4), [0, 0, 0.3], 4),
    statuePart(cylGeo(0.38, 0.4, 0.75, 8), [0, 0.05, -1.3], 5, { rot: [RIGHT_ANGLE, 0, 0] }),
    statuePart(boxGeo(0.12, 0.08, 2.3), [0, 0.3, 0.6], 6),
    bronzePart(boxGeo(0.9, 0.08, 0.14), [0, 0.32, -0.45], 1),
    mirrored((s) => statuePart(boxGeo(0.4, 0.35, 0.8), [0.3 * s, 0.05, 1.7], s + 7)),
    runeGlyph(3, 0.35, [0, 0.36, 0.6], 0, { tilt: -RIGHT_ANGLE }),
  ];
  return [
    stonePart(boxGeo(2.8, 0.5, 4.6), [0, 0.25, 0], 1, SNOWY),
    stonePart(boxGeo(2.2, 1, 4), [0, 1, 0], 2),
    stonePart(boxGeo(2.4, 0.25, 4.2), [0, 1.62, 0], 3, LIT),
    placeGroup(effigy, [0, 0, 0], [0, 1.95, 0]),
    [0, 1, 2].map((k) => runeGlyph(k + 1, 0.5, [-0.6 + 0.6 * k, 1, 2.02])),
    mirrored((s) => [
      stonePart(cylGeo(0.3, 0.35, 0.9, 6), [1.6 * s, 0.45, -2.6], s),
      frostBrazier([1.6 * s, 0.9, -2.6], 0.55),
    ]),
  ];
}

/** [x, z, yaw] */
const GRAVE_SLABS = [
  [-1.9, 1.2, 0.2],
  [1.8, 1.4, -0.25],
  [-1.6, -1.5, 0.1],
] as const;

function graveObelisk(): PartList {
  // An eighth of a circle turns the flats of a four-sided shaft toward the axes, so the runes lie
  // before a face and not an edge.
  const rot: Point3 = [0, Math.PI / 4, 0];
  const flat: Point3 = [RIGHT_ANGLE, 0, 0];
  const shield = [
    shapePart(cylGeo(0.65, 0.65, 0.12, 10), SUMMIT_BANNERS[1][0], undefined, flat),
    shapePart(cylGeo(0.2, 0.2, 0.16, 8), gold, [0, 0, 0.04], flat),
  ];
  return [
    stonePart(boxGeo(2.2, 0.6, 2.2), [0, 0.3, 0], 1, SNOWY),
    stonePart(cylGeo(0.55, 0.85, 5.5, 4), [0, 3.35, 0], 2, { ...LIT, rot }),
    bronzePart(coneGeo(0.6, 0.9, 4), [0, 6.55, 0], 2, { rot }),
    [0, 1, 2, 3].map((k) => runeGlyph(k, 0.42, [0, 4.6 - 0.8 * k, 0.58 + 0.05 * k], 0, { tilt: 0.05 })),
    GRAVE_SLABS.map(([x, z, yaw]) =>
      stonePart(boxGeo(0.8, 1.1, 0.25), [x, 0.5, z], 5 * x, { snowAt: 0.45, rot: [0.1, yaw, 0.05] }),
    ),
    placeGroup(shield, [-0.35, 0.3, 0], [0.9, 0.7, 1.2]),
  ];
}

const HEATER: readonly Point2[] = [
  [-0.55, 0.6],
  [0.55, 0.6],
  [0.5, -0.2],
  [0, -1],
  [-0.5, -0.2],
];

/** Marked by a sword that carries the helm. */
function warriorGrave(rng: Rng): PartList {
  const [cloth, hem] = SUMMIT_BANNERS[0];
  const shield = [
    { geo: extrudeGeo(HEATER, 0.1), color: cloth, to: hem },
    shapePart(boxGeo(0.12, 1.2, 0.05), gold, [0, -0.15, 0.06]),
    shapePart(boxGeo(0.8, 0.12, 0.05), gold, [0, 0.2, 0.06]),
  ];
  return [
    stonePart(boxGeo(1.6, 0.25, 3), [0, 0.12, 0], 1, { ...SNOWY, rot: [0, 0.1, 0] }),
    [0, 1, 2, 3, 4, 5].map((k) => snowBoulder(rng, 0.35, 0.3, 0.35, [Math.cos(k), 0.1, 1.7 * Math.sin(k)])),
    shapePart(boxGeo(0.14, 2.2, 0.06), statue, [0, 1, -1.6], [0, 0, 0.05]),
    shapePart(boxGeo(1, 0.14, 0.18), gold, [0.05, 2.1, -1.6]),
    cylSpan([0.06, 2.15, -1.6], [0.08, 2.6, -1.6], 0.06, leather, { seg: 5 }),
    placeGroup(statueHelm(9, 0.8), [0.15, 0.2, 0.05], [0.1, 2.25, -1.6], 0.32),
    placeGroup(shield, [-0.3, 0.2, 0], [0.4, 0.92, -1.1]),
    shapePart(boxGeo(0.05, 2.6, 0.05), timber, [-0.9, 1.3, -1.5]),
    raggedBanner(0.7, 1.9, SUMMIT_BANNERS[2], [-0.85, 2.55, -1.45], 0.3, 2, { emblemGlow: 0.8 }),
    snowHeap(rng, 1.4, 1, 0.45, [0.6, 0, 1.4], 0.3, 7),
  ];
}

export function tombMonument(rng: Rng, variant: number): PartList {
  // The first two monuments take nothing from rng; only the grave draws from it.
  if (variant === 0) return sarcophagus();
  return variant === 1 ? graveObelisk() : warriorGrave(rng);
}
