/*
 * Assembles the whole body as groups of parts, one group for each bone that carries something.
 * `keeperBody` makes one set of `CastleWorks` and hands it to the builders in turn, so they share
 * a random stream and a count, and their order is part of the look. Positions are in model space
 * with +z to the front and the ground at y 0. They have to fit the joints in BONES, because a
 * group moves with its bone: a piece put in the wrong group would stay behind when the limb moves.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import {
  ballGeo,
  boxGeo,
  coneGeo,
  cylGeo,
  facetGeo,
  type Point2,
  torusArcGeo,
} from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { boxSpan, coneSpan, cylSpan, mirrored, radial, shapePart, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { greatSword, keeperArm, towerShield } from './bekciarms';
import {
  BRASS,
  BRIGHT,
  bannerPanel,
  type CastleWorks,
  castleWorks,
  DARK_WOOD,
  GLOW,
  IRON,
  rivets,
  runeCross,
  STEEL,
  stuckArrow,
  WOOD,
} from './bekcistone';
import { chainLinks, ICE_BRIGHT, icicle, outlinePart, RUNE_GLOW, ringPart, shardSpan } from './kit';

/** The castle keeper: living stone in dark steel, with a frost core, a crowned helm and the castle's banner. */

type Side = 1 | -1;

/**
 * Middle of the core, at the front of the chest. `frostCore` measures from here, but the chest
 * plates do not, so moving it means moving them too.
 */
const CORE: Point3 = [0, 6.55, 1.05];

/**
 * Hangs link by link: the chain ends at y 4.2, the ring lies around 4.1 with a radius of 0.08, and
 * the shaft starts at its lower edge, 4.02.
 */
const castleKey = (): PartList => [
  chainLinks([[0.25, 4.75, 1.02] as const, [0.32, 4.2, 1.08] as const], 0.1, 0.02, IRON),
  ringPart([0.33, 4.1, 1.08], [0, 0, 1], 0.08, 0.02, BRASS),
  boxSpan([0.33, 4.02, 1.08], [0.33, 3.7, 1.08], 0.03, BRASS),
  shapePart(boxGeo(0.08, 0.06, 0.02), BRASS, [0.37, 3.73, 1.08]),
];

/**
 * Everything here belongs to `kalca`, the skirt plates too, so they stay with the hips while the
 * thighs swing beneath them.
 */
function hips({ block, armour, plain }: CastleWorks): PartList {
  return [
    block([0, 4.55, 0], [1.25, 0.7, 0.85]),
    armour(cylGeo(1.32, 1.26, 0.36, 10), [0, 4.95, 0], { scale: [1, 1, 0.72] }),
    plain(boxGeo(0.55, 0.45, 0.14), BRIGHT, [0, 4.95, 0.95]),
    shapePart(facetGeo(0.16), GLOW, [0, 4.95, 1.03], [0, 0, Math.PI / 4], { glow: 1 }),
    [-1, 1].map((e) =>
      times(3, (k) => {
        // Each plate is 0.42 high but only 0.32 below the last, so they overlap by 0.1 and leave
        // no gap. They also narrow, from 0.95 to 0.87 to 0.79.
        const pos: Point3 = [0.62 * e, 4.55 - 0.32 * k, 0.78 - 0.02 * k];
        return armour(boxGeo(0.95 - 0.08 * k, 0.42, 0.1), pos, { rot: [-0.18, 0.25 * e, 0.08 * e] });
      }),
    ),
    [-1, 1].map((e) =>
      times(2, (k) => armour(boxGeo(0.7, 0.45, 0.1), [1.2 * e, 4.5 - 0.34 * k, 0.1], { rot: [0, 1.45 * e, 0.15 * e] })),
    ),
    times(2, (k) => armour(boxGeo(1.4 - 0.15 * k, 0.4, 0.1), [0, 4.55 - 0.3 * k, -0.82], { rot: [0.15, 0, 0] })),
    castleKey(),
  ];
}

/** What stuck in the thigh: a spear in the right one, arrows in the left. */
function thighWounds(s: Side, x: number): PartList {
  // `x` is the leg's signed centre, so outward is plus on the left and minus on the right.
  if (s === 1) {
    return [
      stuckArrow([x + 0.55, 3.2, 0.3], [0.8, 0.15, 0.55]),
      stuckArrow([x + 0.5, 3.5, 0.45], [0.75, 0.3, 0.6], 0.6),
      stuckArrow([x + 0.6, 2.95, 0.1], [0.9, 0.1, 0.2], 0.7),
    ];
  }
  // The shaft starts inside the thigh armour and leans out to the front. The head points the other
  // way, toward the middle of the leg.
  return [
    cylSpan([x - 0.4, 3, 0.4], [x - 1.4, 3.6, 1.5], 0.04, DARK_WOOD, { seg: 4 }),
    coneSpan([x - 0.35, 2.97, 0.35], [x - 0.1, 2.85, 0.08], 0.06, 0x5a3a2a, { seg: 4 }),
  ];
}

/**
 * The three groups are the thigh, the shin and the foot, each named after its bone by side. `x` is
 * the same 0.82 as in BONES; the knee pieces sit 0.03 further out.
 */
function leg(s: Side, { block, armour, plain }: CastleWorks): PartList {
  const side = sideName(s);
  const x = 0.82 * s;
  const kneeX = x + 0.03 * s;
  return [
    boneGroup(`bacak${side}`, [
      block([x, 3.45, 0], [0.62, 1.2, 0.62]),
      armour(cylGeo(0.68, 0.6, 1.3, 8), [x, 3.35, 0.05], { scale: [1, 1, 0.95] }),
      plain(cylGeo(0.7, 0.7, 0.12, 8), BRIGHT, [x, 3.95, 0.05]),
      rivets(
        times(4, (k): Point3 => {
          // Puts the four rivets on the diagonals. At 0.66 from the middle with a radius of 0.06
          // they reach 0.72, just beyond the band's 0.7.
          const a = Math.PI / 4 + k * RIGHT_ANGLE;
          return [x + 0.66 * Math.sin(a), 3.95, 0.05 + 0.66 * Math.cos(a)];
        }),
      ),
      thighWounds(s, x),
    ]),
    boneGroup(`bacak${side}Alt`, [
      armour(ballGeo(0.48), [kneeX, 2.3, 0.35], { scale: [1, 1, 0.9] }),
      armour(coneGeo(0.26, 0.5, 5), [kneeX, 2.3, 0.85], { rot: [RIGHT_ANGLE, 0, 0], color: BRIGHT }),
      { geo: torusArcGeo(0.42, 0.05), color: GLOW, pos: [kneeX, 2.3, 0.33], glow: 0.85 },
      block([x, 1.45, 0.02], [0.5, 1, 0.52]),
      armour(cylGeo(0.58, 0.48, 1.55, 8), [x, 1.45, 0.08], { rot: [0.05, 0, 0], scale: [1, 1, 0.9] }),
      armour(boxGeo(0.5, 1.2, 0.12), [x, 1.5, 0.58], { rot: [0.06, 0, 0], color: BRIGHT }),
      [0.9, 1.5, 2].map((y) =>
        shapePart(boxGeo(0.1, 0.18, 0.06), RUNE_GLOW, [x, y, 0.66], [0.06, 0, Math.PI / 4], { glow: 0.9 }),
      ),
      icicle([x + 0.4 * s, 1, 0.3], 0.35, 0.05),
      icicle([x - 0.3 * s, 0.95, -0.35], 0.25, 0.05),
    ]),
    boneGroup(`ayak${side}`, [
      armour(boxGeo(0.95, 0.5, 1.1), [x, 0.25, 0.1]),
      times(3, (k) => {
        // The toe plates step down and forward: y 0.4, 0.33, 0.26 and z 0.65, 0.97, 1.29. Each is
        // 0.4 long for a step of 0.32, so they overlap like scales.
        const pos: Point3 = [x, 0.4 - 0.07 * k, 0.65 + 0.32 * k];
        return armour(boxGeo(0.9 - 0.1 * k, 0.18, 0.4), pos, { rot: [0.25, 0, 0], color: k === 1 ? STEEL : BRIGHT });
      }),
      armour(boxGeo(0.75, 0.28, 0.35), [x, 0.14, 1.45]),
      armour(boxGeo(0.8, 0.45, 0.4), [x, 0.3, -0.5]),
      coneSpan([x, 0.35, -0.7], [x, 0.4, -1.05], 0.1, IRON, { seg: 4 }),
    ]),
  ];
}

/** Across and up from the core. */
const CRACKS: readonly Point2[] = [
  [0.9, 0.55],
  [-0.85, 0.7],
  [0.8, -0.6],
  [-0.6, -0.85],
  [0.15, 1.05],
];

function frostCore({ plain }: CastleWorks): PartList {
  const by = (x: number, y: number, z: number): Point3 => addScaled(CORE, [x, y, z]);
  // Sine goes to x and cosine to y, so these circles stand upright and face the front. The four
  // bars begin on the iron ring, at radius 0.62, and close in to 0.15 at z 0.6, beyond the ball's
  // 0.42, which makes a cage over the core. The last argument turns them by an eighth, onto the
  // diagonals.
  return [
    { geo: ballGeo(0.42), color: GLOW, pos: CORE, glow: 1.3 },
    radial(6, (sin, cos) =>
      shardSpan(by(0.15 * sin, 0.15 * cos, 0.05), by(0.7 * sin, 0.7 * cos, 0.3), 0.12, ICE_BRIGHT, {
        seg: 4,
        glow: 1.1,
      }),
    ),
    plain(torusArcGeo(0.62, 0.09, Math.PI * 2, 14), IRON, by(0, 0, 0.1), undefined, 0.2),
    radial(
      4,
      (sin, cos) =>
        boxSpan(by(0.62 * sin, 0.62 * cos, 0.12), by(0.15 * sin, 0.15 * cos, 0.6), 0.08, STEEL, { to: IRON }),
      Math.PI / 4,
    ),
    CRACKS.map(([u, v]) =>
      surfaceStrip(by(0.95 * u, 0.95 * v, -0.12), [0.25 * u, 0.25 * v, 1], [u, v, 0], 0.65, 0.07, ICE_BRIGHT, {
        h: 0.04,
        glow: 0.95,
      }),
    ),
  ];
}

function siegeLadder(): PartList {
  // Leans against the body: the top is further left of the picture's middle, at x -1.65, and 0.25
  // further back than the foot.
  const foot: Point3 = [-1.25, 4.9, 1];
  const top: Point3 = [-1.65, 7.4, 0.75];
  return [
    mirrored((s) => {
      const off: Point3 = [0.18 * s, 0, 0];
      return cylSpan(addScaled(foot, off), addScaled(top, off), 0.035, WOOD, { seg: 4 });
    }),
    times(6, (k) => {
      // Sevenths leave a space at both ends, so no rung sits on the tip of a rail. The first is at
      // 1/7 of the way, about y 5.26. Rungs reach 0.18 to each side, right to the middle of the
      // rails.
      const at = lerpPoint(foot, top, (k + 1) / 7);
      return cylSpan(addScaled(at, [-0.18, 0, 0]), addScaled(at, [0.18, 0, 0]), 0.025, DARK_WOOD, { seg: 4 });
    }),
  ];
}

/**
 * The left half, as x outward from its inner edge and y up from its middle. The slanted top near x
 * 0 leaves the neckline open.
 */
const CHEST_PLATE: readonly Point2[] = [
  [0, -1.1],
  [1.05, -0.9],
  [1.15, 0.2],
  [0.9, 0.95],
  [0.25, 1.05],
  [0, 0.7],
];

function chestPlate(s: Side, { rime }: CastleWorks): PartList {
  // Flips the half for the right side. With both inner edges at 0.62 from the middle, the plates
  // leave a gap as wide as the core's iron ring.
  const outline = CHEST_PLATE.map(([x, y]): Point2 => [x * s, y]);
  const look = { to: IRON, d: 0.16, paint: rime() };
  return [
    outlinePart(outline, [0.62 * s, 6.65, 1], [0, 1, 0.12], [0.25 * s, 0, 1], STEEL, look),
    rivets(
      [
        [1.4 * s, 7.4, 0.85],
        [1.55 * s, 6.3, 0.85],
        [1.3 * s, 5.7, 0.95],
        [0.85 * s, 7.6, 1],
      ],
      0.07,
    ),
  ];
}

function torso(works: CastleWorks): PartList {
  const { block, wall, plain } = works;
  // Built before the list below, so its ring takes its count ahead of the torso's stones. Moving
  // the call into the list would change the pattern of the pieces before it.
  const core = frostCore(works);
  const chain: readonly Point3[] = [
    [1.5, 5, 0.7],
    [1.9, 4.3, 0.8],
    [1.75, 3.7, 0.55],
  ];
  // Cut stones show on the back as two courses, four blocks near y 6.9 and three at 6.3, with
  // their joints staggered. The collar keeps only odd steps of ten, which gives five merlons with
  // a gap after each.
  return [
    block([0, 6.4, 0], [1.75, 1.45, 1.05], 2),
    block([0, 5.4, 0], [1.3, 0.75, 0.9]),
    mirrored((s) => chestPlate(s, works)),
    core,
    [-1.1, -0.35, 0.4, 1.15].map((x, k) => wall(boxGeo(0.7, 0.55, 0.4), [x, 6.9 - 0.1 * (k % 2), -0.95], [0.1, 0, 0])),
    [-0.7, 0.05, 0.8].map((x) => wall(boxGeo(0.7, 0.5, 0.4), [x, 6.3, -1], [0.05, 0, 0])),
    { ...plain(cylGeo(0.95, 1.15, 0.5, 10), STEEL, [0, 7.95, 0.05]), to: IRON },
    radial(
      10,
      (sin, cos, k, angle) =>
        k % 2 === 1 && plain(boxGeo(0.28, 0.28, 0.22), STEEL, [0.95 * sin, 8.3, 0.05 + 0.95 * cos], [0, angle, 0]),
    ),
    mirrored((s) => [
      runeCross([1.2 * s, 7.05, 1.12], -0.12, 0.3 * s),
      runeCross([1.25 * s, 6, 1.08], 0, 0.3 * s, 0.12, 0.25),
    ]),
    siegeLadder(),
    stuckArrow([1.55, 5.5, 0.75], [0.6, 0.2, 0.75]),
    stuckArrow([1.65, 5.9, 0.5], [0.8, 0.3, 0.5], 0.6),
    chainLinks(chain, 0.16, 0.035, IRON),
    plain(boxGeo(0.5, 0.25, 0.3), IRON, [0, 7.55, -1.05]),
    icicle([1.3, 5.1, 0.75], 0.35, 0.06),
    icicle([-0.9, 5.05, 0.95], 0.45, 0.06),
    icicle([0.6, 5.25, 1.05], 0.55, 0.06),
  ];
}

function helm({ armour, plain }: CastleWorks): PartList {
  // A wide slit at y 8.9 and a tall one at 8.6 together form the lit cross of the visor.
  const slit = (w: number, h: number, y: number, z: number, glow: number): ShapePart => {
    return { geo: boxGeo(w, h, 0.2), color: GLOW, pos: [0, y, z], glow };
  };
  return [
    armour(cylGeo(0.56, 0.66, 1.05, 10), [0, 8.75, 0.15], { scale: [1, 1, 1.05] }),
    armour(coneGeo(0.58, 0.35, 10), [0, 9.45, 0.15], { color: BRIGHT }),
    slit(0.85, 0.08, 8.9, 0.76, 1.2),
    slit(0.12, 0.4, 8.6, 0.78, 1),
    mirrored((s) =>
      times(3, (k) => {
        // Three holes on each side, at 0.18, 0.28 and 0.38 from the middle. Each is set 0.04
        // further back than the last to follow the round of the helm.
        const pos: Point3 = [s * (0.18 + 0.1 * k), 8.45, 0.73 - 0.04 * k];
        return shapePart(boxGeo(0.05, 0.12, 0.1), GLOW, pos, [0, 0.2 * s, 0], { glow: 0.7 });
      }),
    ),
    armour(boxGeo(0.95, 0.1, 0.3), [0, 9, 0.7], { rot: [0.2, 0, 0], color: BRIGHT }),
    radial(8, (sin, cos, _, angle) =>
      plain(boxGeo(0.2, 0.2, 0.14), STEEL, [0.58 * sin, 9.3, 0.15 + 0.6 * cos], [0, angle, 0]),
    ),
    shardSpan([0, 9.55, 0.15], [0, 10.2, 0], 0.14, ICE_BRIGHT, { glow: 0.9 }),
    shardSpan([0.1, 9.5, 0], [0.3, 9.95, -0.35], 0.09, ICE_BRIGHT, { seg: 4 }),
    shardSpan([-0.1, 9.5, 0.05], [-0.25, 9.85, -0.3], 0.08, ICE_BRIGHT, { seg: 4 }),
    surfaceStrip([0.55, 8.7, 0.45], [1, 0, 0.6], [0.2, 1, 0], 0.5, 0.05, ICE_BRIGHT, { h: 0.03, glow: 0.9 }),
    { geo: ballGeo(0.14, 0), color: IRON, pos: [-0.6, 8.95, 0.35], scale: [0.5, 1, 1] },
  ];
}

/**
 * A wall 0.7 wide and 0.5 high with two merlons on top, the emblem on the back of the cloak. It is
 * symmetric, so it reads the same from behind, where it is seen.
 */
const BATTLEMENT: readonly Point2[] = [
  [-0.35, 0],
  [0.35, 0],
  [0.35, 0.5],
  [0.22, 0.5],
  [0.22, 0.65],
  [0.08, 0.65],
  [0.08, 0.5],
  [-0.08, 0.5],
  [-0.08, 0.65],
  [-0.22, 0.65],
  [-0.22, 0.5],
  [-0.35, 0.5],
];

/**
 * The panels meet at x -0.5 and 0.5, and the middle one hangs slightly behind its neighbours.
 * Different seeds and tears keep them from looking alike.
 */
const upperBanner = (): PartList => [
  cylSpan([-1.6, 7.75, -1.15], [1.6, 7.75, -1.15], 0.07, DARK_WOOD),
  mirrored((s) => ({ geo: ballGeo(0.12, 0), color: BRASS, pos: [1.65 * s, 7.75, -1.15] })),
  bannerPanel({ x: [-1.5, -0.5], y: [7.7, 4.7], z: [-1.2, -1.32], seed: 1, torn: 0.3 }),
  bannerPanel({ x: [-0.5, 0.5], y: [7.7, 4.6], z: [-1.22, -1.35], seed: 2, torn: 0.8 }),
  bannerPanel({ x: [0.5, 1.5], y: [7.7, 4.75], z: [-1.2, -1.32], seed: 3, torn: 0.5 }),
  outlinePart(BATTLEMENT, [0, 6.1, -1.33], [0, 1, -0.04], [0, 0.15, -1], BRASS, { d: 0.02 }),
  icicle([-1.1, 4.75, -1.35], 0.35, 0.05),
  icicle([0.9, 4.8, -1.33], 0.3, 0.05),
];

const HEM_ICE: readonly Point2[] = [
  [-0.9, 2.85],
  [-0.1, 2.25],
  [0.6, 2.35],
  [1.1, 3.35],
];

/**
 * Each panel begins 0.05 above the lower end of the one over it, at the same depth: 4.75 against
 * 4.7 at z -1.32 for the first. The `pelerinAlt` joint lies in that seam, at y 4.7, so the cloak
 * folds there.
 */
const lowerBanner = (): PartList => [
  bannerPanel({ x: [-1.5, -0.5], y: [4.75, 2.7], z: [-1.32, -1.5], seed: 4, torn: 0.9 }),
  bannerPanel({ x: [-0.5, 0.5], y: [4.65, 2.1], z: [-1.35, -1.55], seed: 5, torn: 0.2 }),
  bannerPanel({ x: [0.5, 1.4], y: [4.8, 3.2], z: [-1.32, -1.48], seed: 6, torn: 1 }),
  HEM_ICE.map(([x, y]) => icicle([x, y, -1.5], 0.4, 0.06)),
];

/**
 * A new set of makers for each call means each build starts from the same seed and a count of 0.
 * The group names have to match those in BONES.
 */
export function keeperBody(): PartList {
  const works = castleWorks();
  // In this order: each draws on what the one before it left.
  return [
    boneGroup('kalca', hips(works)),
    mirrored((s) => leg(s, works)),
    boneGroup('govde', torso(works)),
    boneGroup('kafa', helm(works)),
    boneGroup('kalkan', towerShield(works)),
    boneGroup('kilic', greatSword(works)),
    boneGroup('pelerin', upperBanner()),
    boneGroup('pelerinAlt', lowerBanner()),
    mirrored((s) => keeperArm(s, works)),
  ];
}
