/*
 * Puts together the whole body as a list of bone groups, which the creature definition uses as its
 * builder. Legs, hips and trunk are made here, while head, jaw, arms, bell and mace come from
 * their own modules. One pelt is made per build and handed through them, so that they share its
 * random numbers and its counter. Coordinates are those of the standing model, with z pointing
 * forward and the giant's left at positive x. The group names must agree with the bones of the
 * skeleton.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, domeGeo, type Point2, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import {
  boxSpan,
  coneSpan,
  cylSpan,
  limbChain,
  mirrored,
  shapePart,
  standAlong,
  times,
} from '../../../../art/models/shapes/parts';
import { TAU } from '../../../../core/math';
import { boneGroup } from '../bind';
import { type Ellipsoid, surfaceFrame, surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { castleBell, giantArm, glacierMace } from './ayazdeviarms';
import {
  DARK_IRON,
  DARK_LEATHER,
  furPainter,
  type GiantPelt,
  giantPelt,
  IRON,
  LEATHER,
  RED,
  STEEL,
  WOOD,
} from './ayazdevifur';
import { giantHead, giantJaw } from './ayazdevihead';
import {
  ball,
  chainLinks,
  frostClothPainter,
  ICE_BRIGHT,
  icicle,
  outlinePart,
  RUNE_GLOW,
  ringPart,
  striatedIcePainter,
} from './kit';

/** The frost giant's trunk and legs, and what it carries home from its fights. */

type Side = 1 | -1;

const BANDED = 0x3b414e;
/**
 * Shared by the chest's ball and the chain across it, so the chain follows when the chest is
 * reshaped.
 */
const CHEST: Ellipsoid = { centre: [0, 5.6, 0.12], radii: [1.25, 1, 0.86] };
/**
 * The shoulder fur's ball and its rows of tufts both use this shape.
 */
const MANTLE: Ellipsoid = { centre: [0, 6.15, -0.05], radii: [1.42, 0.5, 1] };

/**
 * A blade stuck in the left thigh. Its tip is about 0.5 from the thigh's axis, where the radius is
 * 0.54, so the point is hidden in the leg; a strip of ice marks the place where it enters.
 */
const dagger = ({ rime }: GiantPelt): PartList => [
  boxSpan([0.98, 2.95, 0.42], [1.55, 3.3, 1.25], 0.06, STEEL, { d: 0.015, paint: rime({ frost: 0.2 }) }),
  boxSpan([1.5, 3.27, 1.18], [1.62, 3.33, 1.34], 0.035, LEATHER),
  shapePart(boxGeo(0.3, 0.04, 0.05), DARK_IRON, [1.5, 3.27, 1.18], [0, -0.6, 0.55]),
  ball(0.035, DARK_IRON, [1.64, 3.34, 1.37]),
  surfaceStrip([0.98, 2.92, 0.44], [0.6, 0.2, 0.8], [0, 1, 0], 0.35, 0.03, ICE_BRIGHT, { glow: 0.7 }),
];

/**
 * The sign also goes into the paint seeds, which therefore differ between the legs. The left leg
 * alone carries the dagger.
 */
function leg(s: Side, pelt: GiantPelt): PartList {
  const { limb, plate, furRings } = pelt;
  // Hip, knee and ankle repeat the bone positions, so that the parts turn about the joints.
  const hip: Point3 = [0.62 * s, 3.6, 0];
  const knee: Point3 = [0.68 * s, 2, 0.12];
  const ankle: Point3 = [0.7 * s, 0.45, 0];
  const x = 0.7 * s;
  const side = sideName(s);
  // The straps on the thigh follow its taper from 0.6 to 0.46: at f = 0.3 the ring's radius is 0.6
  // - 0.042 = 0.558. If the thigh is made thicker, the straps vanish in it unless this changes
  // too.
  return [
    boneGroup(`bacak${side}`, [
      { geo: ballGeo(0.62), color: LEATHER, pos: [0.62 * s, 3.55, 0], paint: frostClothPainter(s + 3) },
      cylSpan(hip, knee, 0.6, LEATHER, { r1: 0.46, seg: 9, paint: frostClothPainter(s + 5) }),
      plate(ballGeo(1), addScaled(knee, [0, 0.05, 0.36]), [0.42, 0.42, 0.25]),
      coneSpan(addScaled(knee, [0, 0.05, 0.56]), addScaled(knee, [0, 0, 0.88]), 0.12, DARK_IRON, { seg: 4 }),
      [0.3, 0.62].map((f) =>
        ringPart(lerpPoint(hip, knee, f), [0.04 * s, -1, 0.07], 0.6 - 0.14 * f, 0.05, DARK_LEATHER, { seg: 10 }),
      ),
      s === 1 && dagger(pelt),
    ]),
    boneGroup(`bacak${side}Alt`, [
      limb(knee, ankle, 0.46, 0.38),
      furRings(addScaled(knee, [0, -0.25, 0]), ankle, { radius: 0.42, rows: 3, count: 9, length: 0.55, width: 0.36 }),
      [0.35, 0.7].map((f) =>
        ringPart(lerpPoint(knee, ankle, f), [0, -1, 0.05], 0.47, 0.045, DARK_LEATHER, { seg: 10 }),
      ),
      icicle(addScaled(lerpPoint(knee, ankle, 0.5), [0.3 * s, 0, 0.3]), 0.3, 0.05),
    ]),
    boneGroup(`ayak${side}`, [
      {
        geo: ballGeo(1),
        color: LEATHER,
        pos: [x, 0.34, 0.32],
        scale: [0.52, 0.34, 0.9],
        paint: frostClothPainter(s + 9),
      },
      shapePart(boxGeo(0.95, 0.12, 1.6), DARK_LEATHER, [x, 0.06, 0.34]),
      plate(ballGeo(1), [x, 0.3, 0.98], [0.46, 0.26, 0.34]),
      ringPart([x, 0.45, 0.2], [0, 0.6, 1], 0.48, 0.05, DARK_LEATHER, { seg: 10 }),
      furRings([x, 0.8, 0], [x, 0.3, 0], { radius: 0.46, rows: 1, count: 10, length: 0.4, width: 0.36 }),
    ]),
  ];
}

/**
 * Seen from the front, with y measured down from the belt. The uneven lower points make a torn
 * hem.
 */
const LOINCLOTH: readonly Point2[] = [
  [-0.42, 0],
  [0.42, 0],
  [0.38, -1.3],
  [0.12, -1.55],
  [-0.1, -1.32],
  [-0.36, -1.45],
];

/**
 * Azimuth 0 is the front and positive values go to the giant's left. The index lowers and tilts
 * every second helmet, so that the row does not look regular.
 */
function trophyHelmet(azimuth: number, i: number, { rime }: GiantPelt): PartList {
  const [sin, cos] = [Math.sin(azimuth), Math.cos(azimuth)];
  // An oval about the hips, wider at the sides (1.16) than at front and back (0.98).
  const at: Point3 = [1.16 * sin, 3.42 - 0.12 * (i % 2), 0.98 * cos + 0.08];
  const turn: Point3 = [0.2, azimuth, i % 2 ? 0.1 : -0.1];
  // The constant assertion keeps the scale a triple instead of a plain array of numbers.
  const look = { scale: [1, 1.1, 1], paint: rime({ frost: 0.4 }) } as const;
  // The cord runs from belt height to just above the helmet's middle.
  return [
    cylSpan([1.08 * sin, 3.92, 0.9 * cos + 0.08], addScaled(at, [0, 0.18, 0]), 0.018, DARK_LEATHER, { seg: 4 }),
    shapePart(domeGeo(0.17, 7, 2), STEEL, at, turn, look),
    // On the side that looks away from the hip.
    shapePart(boxGeo(0.05, 0.16, 0.03), DARK_IRON, addScaled(at, [0.16 * sin, -0.06, 0.16 * cos]), turn),
  ];
}

/** A round shield that lies flat on the right hip. */
function buckler(): PartList {
  // Faces the giant's right and a little forward: the sine is about -0.98 and the cosine 0.2.
  const angle = -1.37;
  // Discs and ring need different turns to face the same way. A cylinder's axis is y and has to be
  // stood along the direction, while a torus's axis is z, for which a turn about y is enough.
  const quat = standAlong([Math.sin(angle), 0, Math.cos(angle)]);
  const turn: Point3 = [0, angle, 0];
  const wood = cylGeo(0.42, 0.42, 0.06, 12);
  // The middles step outward in x, from -1.22 for the wood to -1.26 for the boss, so that no layer
  // hides in the one beneath.
  return [
    { geo: wood, color: WOOD, pos: [-1.22, 3.25, -0.25], quat, paint: frostClothPainter(8) },
    shapePart(torusArcGeo(0.42, 0.035), IRON, [-1.25, 3.25, -0.25], turn),
    { geo: cylGeo(0.1, 0.1, 0.06, 8), color: IRON, pos: [-1.26, 3.25, -0.25], quat },
    shapePart(boxGeo(0.06, 0.6, 0.02), RED, [-1.255, 3.25, -0.25], [0, angle, 0.6]),
  ];
}

function hips(pelt: GiantPelt): PartList {
  const { plate } = pelt;
  // The belt's ring is flattened in its own y before it is laid down, and that axis then runs from
  // front to back, so the belt is oval like the waist. The helmets get their index from the list,
  // which sets their alternation.
  return [
    { geo: cylGeo(1, 1.22, 1.15, 12), color: BANDED, pos: [0, 3.35, 0.05], paint: striatedIcePainter(1) },
    { geo: ballGeo(1), color: BANDED, pos: [0, 3.85, 0.05], scale: [1, 0.45, 0.78], paint: striatedIcePainter(2) },
    outlinePart(LOINCLOTH, [0, 3.95, 0.86], [0, 1, -0.05], [0, 0, 1], LEATHER, {
      to: DARK_LEATHER,
      d: 0.06,
      paint: frostClothPainter(4, { frostY: 2.7 }),
    }),
    {
      geo: torusArcGeo(1.04, 0.13, TAU, 16),
      color: LEATHER,
      pos: [0, 4, 0.08],
      rot: [RIGHT_ANGLE, 0, 0],
      scale: [1, 0.82, 1],
    },
    plate(boxGeo(0.5, 0.42, 0.12), [0, 4, 0.92]),
    { geo: ballGeo(0.11, 0), color: ICE_BRIGHT, pos: [0, 4, 0.99], glow: 0.9 },
    [0.6, 1, 1.4, -0.8, -1.3].map((azimuth, i) => trophyHelmet(azimuth, i, pelt)),
    buckler(),
  ];
}

/**
 * The first and last points, at x 0, lie against the shaft; the other three form the ragged free
 * edge.
 */
const PENNANT: readonly Point2[] = [
  [0, 0],
  [0.5, -0.05],
  [0.42, -0.2],
  [0.55, -0.4],
  [0, -0.36],
];
/**
 * The base lies at the back's surface, and the end sticks out behind and above.
 */
const SPEARS: readonly (readonly [base: Point3, end: Point3])[] = [
  [
    [0.35, 5.3, -0.8],
    [1, 6.9, -1.9],
  ],
  [
    [-0.5, 4.8, -0.85],
    [-1.1, 6, -2.2],
  ],
  [
    [0.1, 4.4, -0.8],
    [0.5, 5.2, -2.2],
  ],
];

/**
 * Interpolating from end to base by 1.12 goes past the base, so the iron head points on into the
 * body. For the first spear it reaches about [0.27, 5.11, -0.67]. Only that spear flies a pennant.
 */
const spears = (): PartList =>
  SPEARS.map(([base, end], i) => [
    cylSpan(base, end, 0.04, WOOD, { seg: 5 }),
    coneSpan(base, lerpPoint(end, base, 1.12), 0.05, DARK_IRON, { seg: 4 }),
    i === 0 &&
      outlinePart(PENNANT, addScaled(end, [0, -0.12, 0]), [0, 1, 0], [1, 0, 0.3], RED, { d: 0.02, wind: [0.3, 0.8] }),
  ]);

function chestRune(): PartList {
  const look = { h: 0.03, glow: 0.85 };
  const strip = (pos: Point3, normal: Point3, along: Point3, length: number): ShapePart =>
    surfaceStrip(pos, normal, along, length, 0.05, RUNE_GLOW, look);
  // One upright stroke with two shorter ones that slope down and outward from near its top, one on
  // each side.
  return [
    strip([0, 6.05, 0.93], [0, 0.2, 1], [0, 1, 0], 0.5),
    mirrored((s) => strip([0.14 * s, 6, 0.92], [0.2 * s, 0.2, 1], [1, -0.5 * s, 0], 0.3)),
  ];
}

/** A strap one way, a chain the other. */
function harness(): PartList {
  // Goes from the right shoulder to the left hip. The studs below follow its straight middle part,
  // set slightly further forward so that they show.
  const strap: readonly Point3[] = [
    [-1, 6.3, 0.4],
    [-0.3, 5.8, 0.95],
    [0.45, 5, 1],
    [0.95, 4.2, 0.72],
  ];
  const chain = times(7, (k) => {
    const u = k / 6;
    // The links run from the giant's upper left to its lower right. The sine term makes the chain
    // sag most in the middle: at k = 3 the elevation is 0.62 - 0.475 - 0.12 = 0.025, while both
    // ends stay where they are.
    const elevation = 0.62 - 0.95 * u - 0.12 * Math.sin(Math.PI * u);
    return surfaceFrame(CHEST.centre, CHEST.radii, 0.95 - 1.9 * u, elevation, 0.08).pos;
  });
  return [
    limbChain(strap, 0.1, 0.1, LEATHER, { seg: 5 }),
    [0.25, 0.5, 0.75].map((f) => ball(0.07, IRON, lerpPoint([-0.3, 5.8, 1.02], [0.95, 4.2, 0.8], f))),
    chainLinks(chain, 0.32, 0.05, DARK_IRON),
  ];
}

/**
 * The two upper rows go right round. The third starts at 1.4 and stops as far short of a full
 * turn, which leaves the front open for the chest with its rune and straps.
 */
function fur({ furBand }: GiantPelt): PartList {
  const around = { from: -Math.PI, to: Math.PI };
  return [
    { geo: ballGeo(1), color: 0x6e625a, pos: MANTLE.centre, scale: MANTLE.radii, paint: furPainter(2) },
    furBand(MANTLE, { ...around, elevation: 0.7, count: 12, length: 0.8, width: 0.6 }),
    furBand(MANTLE, { ...around, elevation: 0.25, count: 16, length: 0.95, width: 0.62 }),
    furBand(MANTLE, { from: 1.4, to: TAU - 1.4, elevation: -0.2, count: 12, length: 1.2, width: 0.66 }),
    times(3, (k) => {
      // Three rows step down the back, 0.7 apart, on slightly narrower shapes, with 8, 9 and 10
      // tufts.
      const back: Ellipsoid = { centre: [0, 5.4 - 0.7 * k, -0.25], radii: [1.2 - 0.08 * k, 0.6, 0.85] };
      return furBand(back, { from: 1.9, to: TAU - 1.9, elevation: 0.1, count: 8 + k, length: 1.05, width: 0.62 });
    }),
  ];
}

/**
 * The fur takes random numbers from the pelt and the skin parts advance its counter, so moving
 * entries in this list changes the look of later ones.
 */
function torso(pelt: GiantPelt): PartList {
  const { skin, limb } = pelt;
  return [
    { geo: ballGeo(1, 2), color: BANDED, pos: CHEST.centre, scale: CHEST.radii, paint: striatedIcePainter(3) },
    { geo: ballGeo(1), color: BANDED, pos: [0, 4.62, 0.2], scale: [1.05, 0.88, 0.82], paint: striatedIcePainter(4) },
    skin(ballGeo(1), [0, 6.05, 0.62], [0.62, 0.42, 0.3]),
    chestRune(),
    harness(),
    fur(pelt),
    spears(),
    limb([0, 6.3, 0.1], [0, 6.85, 0.25], 0.48, 0.42),
  ];
}

/**
 * The pelt begins from a fixed seed, so each build yields the same giant. If the mace were built
 * before the trunk, for instance, its stone would take the numbers that now shape the fur.
 */
export function giantBody(): PartList {
  const pelt = giantPelt();
  // In this order: each draws on what the one before it left.
  return [
    mirrored((s) => leg(s, pelt)),
    boneGroup('kalca', hips(pelt)),
    boneGroup('govde', torso(pelt)),
    boneGroup('kafa', giantHead(pelt)),
    boneGroup('cene', giantJaw(pelt)),
    boneGroup('can', castleBell()),
    boneGroup('gurz', glacierMace(pelt)),
    mirrored((s) => giantArm(s, pelt)),
  ];
}
