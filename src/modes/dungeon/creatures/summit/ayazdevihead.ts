/*
 * Builds the head and the jaw as two separate part lists, which the body puts on two different
 * bones. What must open with the mouth, namely the lower teeth and the beard, belongs to the jaw;
 * the face, hair, moustache and crown stay with the head. The skull's ellipsoid also serves as the
 * surface on which the hair is rooted. Skin and the crown's metal come from the shared pelt, so
 * their order affects its counter.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, VertexPainter } from '../../../../art/models/shapes/merge';
import { coneSpan, limbChain, mirrored, shapePart, times } from '../../../../art/models/shapes/parts';
import { type Ellipsoid, surfaceFrame, surfaceStrip } from '../kit';
import { type GiantPelt, IRON, SHADOW, SKIN_SHADE, TOOTH } from './ayazdevifur';
import { ball, bladeSpan, frostGradientPainter, ICE_BRIGHT, icicle, ringPart, shardSpan } from './kit';

/** The frost giant's head, with a crown and a beard of ice. */

const HEAD: Ellipsoid = { centre: [0, 7.2, 0.32], radii: [0.55, 0.64, 0.58] };
const HAIR = 0x3b4358;

const hairPainter = (seed: number): VertexPainter => frostGradientPainter(HAIR, 0x171b26, seed, { frost: 0.5 });

/**
 * One half of the face. The glowing eye sits 0.05 in front of its dark socket and is flattened, so
 * the shadow shows around it.
 */
function face(s: 1 | -1, { skin }: GiantPelt): PartList {
  return [
    ball(0.1, SHADOW, [0.22 * s, 7.32, 0.8]),
    { geo: ballGeo(0.06), color: ICE_BRIGHT, pos: [0.22 * s, 7.32, 0.85], scale: [1.5, 0.8, 0.6], glow: 1 },
    skin(ballGeo(1, 0), [0.3 * s, 7.12, 0.76], [0.16, 0.1, 0.12]),
    skin(cylGeo(0, 0.16, 0.5, 4), [0.58 * s, 7.38, 0.2], [1, 1, 0.4], [-0.5, 0, -1.1 * s]),
  ];
}

/** Locks down the sides and the back of the head, and a braid before each ear. */
function hair(): PartList {
  // Three rows from high to low, with 9, 8 and 7 locks.
  const locks = [0.55, 0.15, -0.25].map((elevation, k) =>
    times(9 - k, (j) => {
      // The row runs from 1.5 to 2π - 1.5, round the back, and so leaves the face free. In the top
      // row the first lock stands at about 1.68, half a slice in.
      const azimuth = 1.5 + ((Math.PI * 2 - 3) * (j + 0.5)) / (9 - k);
      const { pos, n } = surfaceFrame(HEAD.centre, HEAD.radii, azimuth, elevation, -0.04);
      // Lower rows hang longer, by 0.12 each, and the locks fall slightly backward, away from the
      // shoulders' front.
      const tip = addScaled(pos, [0.15 * Math.sin(azimuth), -0.65 - 0.12 * k, -0.18]);
      // Nine seeds are set aside per row, so no two locks share one: 0 to 8, 9 to 16 and 18 to 24.
      return bladeSpan(pos, tip, 0.32, HAIR, n, { paint: hairPainter(j + 9 * k) });
    }),
  );
  const braids = mirrored((s) => {
    // From beside the head down onto the chest, coming forward at the end. The two iron rings are
    // placed by hand near the third and fourth points and have to follow if the braid is moved.
    const points: readonly Point3[] = [
      [0.42 * s, 7.1, 0],
      [0.55 * s, 6.6, 0],
      [0.6 * s, 6.1, 0.08],
      [0.56 * s, 5.6, 0.18],
    ];
    return [
      limbChain(points, 0.11, 0.06, HAIR, { seg: 5, paint: hairPainter(30 + s) }),
      ringPart([0.6 * s, 6.15, 0.07], [0, 1, 0.1], 0.12, 0.035, IRON),
      ringPart([0.58 * s, 5.8, 0.12], [0, 1, 0.1], 0.1, 0.03, IRON),
    ];
  });
  return [locks, braids];
}

function crown({ plate }: GiantPelt): PartList {
  return [
    plate(torusArcGeo(0.6, 0.07, Math.PI * 2, 14), [0, 7.66, 0.3], undefined, [RIGHT_ANGLE + 0.12, 0, 0]),
    times(6, (i) => {
      // Six spikes, 60 degrees apart; the added 0.3 turns the circle so that none stands exactly
      // in front.
      const c = (Math.PI * 2 * i) / 6 + 0.3;
      const [sin, cos] = [Math.sin(c), Math.cos(c)];
      // One spike is broken off.
      const height = i === 2 ? 0.14 : i % 2 ? 0.48 : 0.36;
      const base: Point3 = [0.6 * sin, 7.66 + 0.07 * cos, 0.3 + 0.6 * cos];
      return shardSpan(base, addScaled(base, [0.08 * sin, height, 0.08 * cos]), 0.08, ICE_BRIGHT, { seg: 4 });
    }),
  ];
}

/**
 * Upper teeth hang from the head while the lower ones move with the jaw, so the mouth really
 * opens. The two outer teeth reach down to 6.78 and the inner two to 6.84, which gives the giant
 * longer fangs at the sides.
 */
export function giantHead(pelt: GiantPelt): PartList {
  const { skin } = pelt;
  return [
    skin(ballGeo(1, 2), HEAD.centre, HEAD.radii, undefined, 0.1),
    skin(boxGeo(0.95, 0.18, 0.3), [0, 7.48, 0.76], undefined, [0.35, 0, 0]),
    mirrored((s) => face(s, pelt)),
    skin(cylGeo(0.06, 0.16, 0.36, 5), [0, 7.18, 0.9], undefined, [-0.35, 0, 0]),
    { geo: ballGeo(0.09, 0), color: SKIN_SHADE, pos: [0, 7.02, 0.98], scale: [1.4, 0.7, 0.9] },
    shapePart(boxGeo(0.5, 0.06, 0.1), SHADOW, [0, 6.88, 0.8]),
    [-0.18, -0.06, 0.06, 0.18].map((x) =>
      coneSpan([x, 6.92, 0.84], [x, Math.abs(x) > 0.1 ? 6.78 : 6.84, 0.85], 0.035, TOOTH, { seg: 4 }),
    ),
    surfaceStrip([0.3, 7.25, 0.82], [0.3, 0, 1], [0.3, -1, 0], 0.55, 0.035, ICE_BRIGHT, { h: 0.025, glow: 0.8 }),
    mirrored((s) => [
      shardSpan([0.1 * s, 6.95, 0.92], [0.38 * s, 6.72, 0.86], 0.06, ICE_BRIGHT, { seg: 4, glow: 0.6 }),
      shardSpan([0.16 * s, 6.94, 0.9], [0.42 * s, 6.86, 0.8], 0.045, ICE_BRIGHT, { seg: 4, glow: 0.6 }),
    ]),
    hair(),
    crown(pelt),
  ];
}

/** Where each shard of the beard grows, and how long it is. */
const BEARD: readonly (readonly [x: number, y: number, z: number, length: number])[] = [
  [-0.4, 6.8, 0.48, 0.7],
  [-0.28, 6.68, 0.7, 1],
  [-0.12, 6.62, 0.86, 1.25],
  [0, 6.6, 0.9, 1.4],
  [0.13, 6.62, 0.86, 1.2],
  [0.28, 6.68, 0.7, 1.05],
  [0.4, 6.8, 0.48, 0.75],
  [-0.2, 6.6, 0.75, 0.9],
  [0.2, 6.6, 0.75, 0.85],
];

/**
 * The whole beard swings when the pose turns the jaw. The last icicle hangs by the tip of the
 * longest shard, so it has to be moved if that shard's length changes.
 */
export const giantJaw = ({ skin }: GiantPelt): PartList => [
  skin(ballGeo(1), [0, 6.78, 0.6], [0.42, 0.22, 0.36]),
  [-0.12, 0, 0.12].map((x) => coneSpan([x, 6.82, 0.86], [x, 6.88, 0.87], 0.03, TOOTH, { seg: 4 })),
  BEARD.map(([x, y, z, length], i) => {
    // The tips fan out by 15 per cent and lean forward, with odd shards 0.05 further out so that
    // neighbours do not lie in one sheet. The longest, [0, 6.6, 0.9] with length 1.4, has index 3
    // and ends at [0, 5.2, 1.17].
    const tip: Point3 = [1.15 * x, y - length, z + 0.22 + 0.05 * (i % 2)];
    // The root lies 0.1 above the listed point, up in the chin. Shards longer than 1 are thicker;
    // the one of exactly 1 still gets the thin width.
    return shardSpan([x, y + 0.1, z], tip, length > 1 ? 0.13 : 0.1, ICE_BRIGHT, { belt: 0.15, glow: 0.6 });
  }),
  icicle([0.05, 5.3, 1.15], 0.25, 0.04),
];
