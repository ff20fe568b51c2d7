/*
 * Builds the winged king as a single geometry, from a lathe-turned robe up to crown and halo. Part
 * functions return pieces in model space with +x forward; guardianKing attaches them to bones,
 * with the staff below the right arm, and merges them with a hovering motion. The robe's radius,
 * the pleat count and the staff's position are shared values that keep separately built pieces in
 * contact. The generator is used by the skirt alone.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../../../core/math';
import { seededRandom } from '../../../../core/rand';
import { ballAt, boxAt, drumAt } from '../../buildings/kit/forms';
import { hexLighten, hexMix, hexScale, type Parts, type Point3, RIGHT_ANGLE, SIDES, tubeBetween } from '../../kit';
import { eyeParts, spikeCone, torusArc } from '../bosskit';
import { RigBuilder } from '../rig';
import { ballPart, ellipsoidPart, gemPart } from '../solids';
import { featherPart, lathePart, membrane, type ProfilePoint } from '../tubes';
import { KING_CLIPS } from './clips';

/** The winged king of the Stone Hall: an old ruler in a robe of stars, under his own light. */

const ROYAL = 0x2a3a8a;
const NIGHT = 0x1a2456;
const SKIN = 0xd8b89a;
const BEARD = 0xf4f4f0;
const HALO = 0xfff0a0;
const GOLD = 0xe8b83a;
const BLUE_GEM = 0x3a8ae0;
const RED_GEM = 0xe03a3a;
/**
 * Must be a whole number, so that the cosine of PLEATS * a meets itself where the cloth closes.
 */
const PLEATS = 16;
/**
 * Read by the staff, the right hand and the staff's bone, so the grip holds when this moves.
 */
const STAFF: readonly [x: number, z: number] = [0.45, 0.66];

/** Radius of the robe at a height. */
const robeAt = (y: number): number => 1.02 - 0.24 * y;

function skirt(random: () => number): Parts {
  // The robe narrows in a straight line, from about 1.0 at y = 0.08 to 0.444 at y = 2.4. Pairs are
  // radius first, then height.
  const profile: ProfilePoint[] = [0.08, 0.5, 1, 1.5, 2, 2.4].map((y) => [robeAt(y), y]);
  const cloth = lathePart(
    profile,
    48,
    (_x, y, _z, a) => hexMix(Math.cos(PLEATS * a) > 0 ? ROYAL : NIGHT, NIGHT, 0.12 * y),
    {
      // The colour above uses the same cosine, so ridges are ROYAL and hollows NIGHT. The folds
      // flatten towards the waist: their depth is about 0.044 at the hem and 0.006 at y = 2.4.
      fold: (a, y) => 1 + 0.045 * Math.cos(PLEATS * a) * (1 - y / 2.8),
    },
  );
  const hem = Array.from({ length: PLEATS }, (_, k) => {
    // At these angles the pleat cosine is exactly 1, so each gem sits on a ridge and none falls
    // into a hollow.
    const a = (TAU * k) / PLEATS;
    return gemPart(0.06, k % 2 ? RED_GEM : BLUE_GEM, [1.08 * Math.cos(a), 0.22, 1.08 * Math.sin(a)]);
  });
  const stars = Array.from({ length: 22 }, () => {
    // Each star draws angle, height and then size; changing that order rearranges the whole sky on
    // the robe.
    const [a, y] = [TAU * random(), 0.5 + 1.7 * random()];
    // The deepest fold widens the cloth by less than 0.045, so 1.045 times the plain radius keeps
    // a star's centre outside the ridges at its height.
    const r = 1.045 * robeAt(y);
    return gemPart(0.035 + 0.02 * random(), hexLighten(GOLD, 0.3), [r * Math.cos(a), y, r * Math.sin(a)], { sy: 1.5 });
  });
  return [cloth, torusArc(1.05, 0.06, GOLD, { y: 0.1, rx: RIGHT_ANGLE }, 40), ...hem, ...stars];
}

function torso(): Parts {
  // The chest begins at y = 2.2, below the skirt's upper edge at 2.4; the overlap hides the join.
  // Its colour goes from NIGHT to ROYAL and is halfway at y = 2.65.
  const chest = lathePart(
    [
      [0.5, 2.2],
      [0.52, 2.5],
      [0.58, 2.85],
      [0.4, 3.08],
      [0.12, 3.16],
    ],
    24,
    (_x, y) => hexMix(NIGHT, ROYAL, (y - 2.2) / 0.9),
  );
  const spots = Array.from({ length: 18 }, (_, k) => {
    const a = (TAU * k) / 18;
    // Odd spots lie further out and lower, even ones closer and higher, which gives two staggered
    // rows of nine on the fur collar.
    const r = k % 2 ? 0.62 : 0.56;
    return ballAt(0.032, 0x16120e, r * Math.cos(a), k % 2 ? 2.98 : 3.1, r * Math.sin(a));
  });
  return [
    chest,
    ellipsoidPart([0, 3.02, 0], [0.6, 0.15, 0.66], WHITE_FUR),
    ...spots,
    torusArc(0.52, 0.05, GOLD, { y: 2.3, rx: RIGHT_ANGLE }),
    gemPart(0.1, RED_GEM, [0.56, 2.86, 0], { sx: 0.6 }),
  ];
}
/**
 * Declared after torso but read inside it. This works because torso runs when the king is built,
 * after the module has loaded; a call during loading, above this line, would throw.
 */
const WHITE_FUR = 0xfaf6ee;

function crown(): Parts {
  const points = Array.from({ length: 8 }, (_, k) => {
    const a = (TAU * k) / 8;
    // Serves for places and for directions: on(0.2, 1) is a vector that points mostly up and leans
    // outwards, so the crown's points flare.
    const on = (r: number, y: number): Point3 => [r * Math.cos(a), y, r * Math.sin(a)];
    return [
      spikeCone(on(0.27, 3.86), on(0.2, 1), 0.06, 0.24, GOLD, 4),
      gemPart(0.035, k % 2 ? BLUE_GEM : RED_GEM, on(0.3, 3.82)),
    ];
  });
  return [drumAt(0.29, 0.27, 0.14, 16, GOLD, 0, 3.82, 0), ...points.flat()];
}

/** It stands behind his head. */
function halo(): Parts {
  // Behind the head, whose pieces reach back to -0.06 - 0.26 = -0.32, so rings and rays do not cut
  // through the face.
  const x = -0.32;
  const rays = Array.from({ length: 12 }, (_, k) => {
    const a = (TAU * k) / 12;
    // The same vector gives a ray's place and its direction. Starting at 0.72, just past the outer
    // ring of 0.7, long rays of 0.34 alternate with short ones of 0.2, and k = 0 points straight
    // up.
    const way: Point3 = [0, Math.cos(a), Math.sin(a)];
    return spikeCone([x, 3.62 + 0.72 * way[1], 0.72 * way[2]], way, 0.035, k % 2 ? 0.2 : 0.34, HALO, 4);
  });
  return [
    torusArc(0.6, 0.025, HALO, { x, y: 3.62, ry: RIGHT_ANGLE }, 36),
    torusArc(0.7, 0.018, HALO, { x, y: 3.62, ry: RIGHT_ANGLE }, 36),
    ...rays,
  ];
}

function head(): Parts {
  // The middle lock is longest at 0.72 and the outermost are 0.52, so the beard ends in a point.
  const locks = [-2, -1, 0, 1, 2].map((k) =>
    spikeCone(
      [0.2 - 0.02 * Math.abs(k), 3.42, 0.075 * k],
      [0.35, -1, 0.08 * k],
      0.085,
      0.72 - 0.1 * Math.abs(k),
      BEARD,
      6,
    ),
  );
  // Hair and face are overlapping ellipsoids. The skin reaches x = 0.28 and the hair just 0.20, so
  // the face shows in front and white hair covers the rest; pushing the hair forward would bury
  // the face.
  return [
    ellipsoidPart([0.03, 3.55, 0], [0.25, 0.3, 0.23], SKIN),
    ellipsoidPart([-0.06, 3.58, 0], [0.26, 0.32, 0.26], BEARD),
    ellipsoidPart([0.12, 3.4, 0], [0.19, 0.14, 0.19], BEARD),
    ellipsoidPart([0.29, 3.54, 0], [0.07, 0.1, 0.05], hexScale(SKIN, 0.94)),
    ...SIDES.flatMap((s) => [
      ...eyeParts([0.22, 3.61, 0.1 * s], 0.04, HALO, s),
      boxAt(0.05, 0.035, 0.13, BEARD, 0.27, 3.69, 0.1 * s, { rx: 0.2 * s }),
    ]),
    ...locks,
    ...crown(),
    ...halo(),
  ];
}

function arm(side: number): Parts {
  // The right hand is placed on the staff, at the height of the staff's joint; the left is simply
  // held out in front.
  const hand: Point3 = side > 0 ? [STAFF[0], 2.12, STAFF[1]] : [0.5, 2.3, -0.72];
  const elbow: Point3 = [0.12, 2.42, 0.82 * side];
  return [
    ballPart(0.2, ROYAL, [0, 2.95, 0.56 * side], 10, 8),
    tubeBetween([0, 2.95, 0.58 * side], elbow, 0.17, 0.19, ROYAL, 10),
    tubeBetween(elbow, hand, 0.19, 0.24, ROYAL, 10),
    tubeBetween(hand, [hand[0] + 0.03, hand[1], hand[2]], 0.25, 0.25, GOLD, 10),
    ballPart(0.11, SKIN, [hand[0] + 0.08, hand[1], hand[2]], 8, 6),
  ];
}

/**
 * The upper ring is closed by half only: the last argument, Math.PI, makes an arc of a half turn
 * around the globe.
 */
function staff(): Parts {
  const [x, z] = STAFF;
  return [
    tubeBetween([x, 0.1, z], [x, 4, z], 0.045, 0.045, GOLD, 8),
    ...[0.6, 1.8, 2.6, 3.6].map((y) => drumAt(0.07, 0.07, 0.08, 8, hexLighten(GOLD, 0.3), x, y, z)),
    ballPart(0.17, HALO, [x, 4.15, z], 14, 10),
    torusArc(0.27, 0.035, GOLD, { x, y: 4.15, z, ry: RIGHT_ANGLE }, 18, Math.PI),
    spikeCone([x, 4.42, z], [0, 1, 0], 0.05, 0.24, GOLD, 5),
  ];
}

function wing(side: number): Parts {
  // One layer of the wing, hung at a height and scaled by s. For 2.9 and 1.1 the first tip rises
  // to 2.9 + 1.43 = 4.33 and the fourth drops to 2.9 - 0.385 = 2.515.
  const layer = (height: number, s: number): Parts => {
    const root: Point3 = [-0.35, height, 0.35 * side];
    const tips = [0, 1, 2, 3].map(
      (k): Point3 => [-0.6 - 0.18 * k * s, height + (1.3 - 0.55 * k) * s, side * (0.9 + 0.35 * k) * s],
    );
    const skin = {
      inner: 0xfff8e8,
      outer: 0xe8d8a0,
      vein: 0xd0b060,
      sag: 0.1,
      columns: 7,
      rows: 5,
      bone: 0.03,
      boneColor: GOLD,
    };
    const feathers = Array.from({ length: 5 }, (_, k) => {
      // Roots use the same height and s as the skin, so feathers stay on their layer when either
      // is changed. Length and width scale too, the direction does not.
      const from: Point3 = [-0.5 - 0.05 * k, height + (0.7 - 0.28 * k) * s, side * (0.6 + 0.3 * k) * s];
      const way: Point3 = [-0.35, -0.5 - 0.12 * k, side * (0.9 - 0.1 * k)];
      return featherPart(from, way, [1, 0, 0], {
        length: 0.85 * s,
        width: 0.16 * s,
        base: 0xfffaf0,
        tip: 0xf0e0b0,
        curl: 0.1,
      });
    });
    return [...membrane(root, tips, skin), ...feathers];
  };
  // The large layer's root is the joint of the wing bone. The smaller one hangs 0.45 lower and
  // turns about that same joint.
  return [...layer(2.9, 1.1), ...layer(2.45, 0.8)];
}

export function guardianKing(): BufferGeometry {
  const parts: Parts = [];
  const rig = new RigBuilder(parts);
  const add = (more: Parts) => (): void => void parts.push(...more);
  const body = rig.bone('govde', [0, 2.3, 0], undefined, 0.35);
  const neck = rig.bone('bas', [0.02, 3.3, 0], body, 0.1);
  const right = rig.bone('kolR', [0, 3, 0.6], body);
  const left = rig.bone('kolL', [0, 3, -0.6], body);
  const wings = {
    1: rig.bone('kanatR', [-0.35, 2.9, 0.35], body),
    [-1]: rig.bone('kanatL', [-0.35, 2.9, -0.35], body),
  };
  // A child of the right arm's bone, so the staff follows the arm and can still turn about the
  // grip.
  const rod = rig.bone('asa', [STAFF[0], 2.12, STAFF[1]], right);
  // The skirt is pushed outside rig.on and hangs on no bone made here, so it does not tilt with
  // the torso.
  add(skirt(seededRandom(71)))();
  rig.on(body, add(torso()));
  rig.on(neck, add(head()));
  rig.on(right, add(arm(1)));
  rig.on(left, add(arm(-1)));
  for (const side of SIDES) rig.on(wings[side], add(wing(side)));
  rig.on(rod, add(staff()));
  return rig.merge({ kind: 'hover', lean: 0, bob: 0.05, atk: KING_CLIPS });
}
