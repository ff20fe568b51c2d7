/*
 * Builds the parts that hang from the two arm chains: shoulder turrets, arm plates, the shield and
 * the sword. Coordinates are in model space, and small local `by` functions turn offsets from a
 * turret, shield or fist into such points. `grip` ties it together, since the hands, the sword and
 * the two weapon bones of the skeleton take their place from it. Plates and stones come from the
 * shared `CastleWorks` makers, whose count moves on with each call, so reordering pieces changes
 * how later ones look.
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
import { sideName } from '../motion';
import {
  BRIGHT,
  type CastleWorks,
  DARK_WOOD,
  GLOW,
  INDIGO,
  INDIGO_SHADE,
  IRON,
  rivets,
  STEEL,
  stuckArrow,
  WOOD,
} from './bekcistone';
import { frostClothPainter, ICE_BRIGHT, icicle, outlinePart, RUNE_GLOW, shardSpan } from './kit';

/** The castle keeper's arms with a turret on each shoulder, its tower shield and its sword. */

type Side = 1 | -1;

const UP: Point3 = [0, 1, 0];

/** Where it holds its shield (left) and its sword. */
export const grip = (s: Side): Point3 => [2.35 * s, 4.35, 0.45];

/**
 * The notch at x 0.32 between two tips at 0.45 gives the flag its swallowtail.
 */
const PENNANT: readonly Point2[] = [
  [0, 0],
  [0.45, -0.04],
  [0.32, -0.14],
  [0.45, -0.26],
  [0, -0.24],
];

/**
 * `by` takes offsets from the turret's centre. The ice and the loose stone fill the top of the
 * left turret, where part of the parapet is gone.
 */
function brokenTop(by: (x: number, y: number, z: number) => Point3, { wall }: CastleWorks): PartList {
  return [
    wall(boxGeo(0.3, 0.22, 0.25), by(0.25, 0.85, 0.45), [0.4, 0.3, 0.6]),
    shardSpan(by(0.1, 0.4, 0.2), by(0.4, 1.4, 0.5), 0.16, ICE_BRIGHT, { glow: 0.9 }),
    shardSpan(by(-0.1, 0.4, 0.1), by(-0.2, 1.15, 0.3), 0.1, ICE_BRIGHT, { seg: 4 }),
    icicle(by(0.5, -0.5, 0.4), 0.45, 0.06),
  ];
}

function roofedTop(by: (x: number, y: number, z: number) => Point3, { plain }: CastleWorks): PartList {
  // Turns the thin side of the door and its iron bar to face -x. That is outward only on the right
  // shoulder, the one that gets this top.
  const sideways: Point3 = [0, -RIGHT_ANGLE, 0];
  const cloth = { to: INDIGO_SHADE, d: 0.02, wind: [0.4, 1.4], paint: frostClothPainter(4) } as const;
  return [
    plain(coneGeo(0.72, 0.9, 9), 0x272a3e, by(0, 1.2, 0), undefined, 0.8),
    cylSpan(by(0, 1.6, 0), by(0, 2.35, 0), 0.025, DARK_WOOD, { seg: 4 }),
    outlinePart(PENNANT, by(0, 2.32, 0), UP, [0, 0, 1], INDIGO, cloth),
    shapePart(boxGeo(0.3, 0.48, 0.05), WOOD, by(-0.62, -0.15, 0), sideways),
    shapePart(boxGeo(0.03, 0.46, 0.06), IRON, by(-0.64, -0.15, 0.08), sideways),
    { geo: ballGeo(0.07, 0), color: GLOW, pos: by(-0.7, 0.2, 0.25), glow: 1.2 },
  ];
}

function turret(s: Side, works: CastleWorks): PartList {
  const { wall } = works;
  // The centre is mirrored but the offsets are not: +x points away from the body on the left and
  // toward it on the right.
  const by = (x: number, y: number, z: number): Point3 => [2.1 * s + x, 8.6 + y, z - 0.1];
  const slit = (height: number, pos: Point3, turn = 0): ShapePart =>
    shapePart(boxGeo(0.08, height, 0.06), GLOW, pos, [0, turn, 0], { glow: 1 });
  // Half a turn moves the right turret's paired slits to its back. For 0.6 they sit at about
  // (0.34, 0.50) on the left and (-0.34, -0.50) on the right. Their own rotation needs no such
  // change, because a box looks the same after half a turn.
  const behind = s === 1 ? 0 : Math.PI;
  return [
    wall(cylGeo(0.6, 0.66, 1.5, 9), by(0, 0, 0)),
    wall(cylGeo(0.68, 0.68, 0.14, 9), by(0, 0.64, 0)),
    shapePart(cylGeo(0.68, 0.68, 0.1, 9), IRON, by(0, -0.4, 0)),
    radial(8, (sin, cos, k, angle) => {
      // Three neighbouring merlons of eight are left out on the left turret; returning false adds
      // no part.
      const fallen = s === 1 && k >= 1 && k <= 3;
      return !fallen && wall(boxGeo(0.24, 0.3, 0.16), by(0.58 * sin, 0.82, 0.58 * cos), [0, angle, 0]);
    }),
    [0.6, -0.4].map((a) => slit(0.36, by(0.61 * Math.sin(a + behind), 0.1, 0.61 * Math.cos(a + behind)), a)),
    slit(0.3, by(0, 0.2, 0.62)),
    s === 1 ? brokenTop(by, works) : roofedTop(by, works),
  ];
}

/**
 * `shoulder` and `elbow` repeat the joints of `kol` and `onKol` in BONES. If they differ, the limb
 * turns about a point outside its own joint. Pieces between joints are placed by share of the way,
 * so they follow when a joint is moved.
 */
export function keeperArm(s: Side, works: CastleWorks): PartList {
  const { block, armour } = works;
  const shoulder: Point3 = [1.95 * s, 7.4, 0];
  const elbow: Point3 = [2.25 * s, 5.75, 0.12];
  const hand = grip(s);
  const side = sideName(s);
  return [
    boneGroup(`kol${side}`, [
      armour(ballGeo(1), [2.05 * s, 7.55, -0.05], { scale: [0.95, 0.65, 0.9] }),
      times(2, (k) => {
        // The lower ring is 0.08 narrower and sits 0.3 further down, so the plates step in toward
        // the arm.
        const geo = cylGeo(0.95 - 0.08 * k, 1.05 - 0.08 * k, 0.28, 9);
        return armour(geo, [2.15 * s, 7.05 - 0.3 * k, -0.05], { rot: [0, 0, 0.25 * s] });
      }),
      turret(s, works),
      block(lerpPoint(shoulder, elbow, 0.5), [0.5, 0.95, 0.5]),
      shapePart(cylGeo(0.5, 0.5, 0.18, 8), IRON, lerpPoint(shoulder, elbow, 0.62), [0, 0, 0.18 * s]),
    ]),
    boneGroup(`onKol${side}`, [
      armour(ballGeo(0.45), elbow),
      shapePart(torusArcGeo(0.36, 0.045, Math.PI * 2, 10), GLOW, elbow, [0, RIGHT_ANGLE, 0.2 * s], { glow: 0.8 }),
      block(lerpPoint(elbow, hand, 0.45), [0.42, 0.8, 0.45]),
      armour(cylGeo(0.48, 0.42, 0.85, 8), lerpPoint(elbow, hand, 0.55), { rot: [0.2, 0, 0.12 * s] }),
      armour(boxGeo(0.62, 0.55, 0.62), hand),
      times(4, (k) => {
        // Four fingers in a row from front to back, at z 0.25, 0.1, -0.05 and -0.2 from the fist,
        // along the line of the sword's handle.
        const pos = addScaled(hand, [0, -0.38, 0.25 - 0.15 * k]);
        return armour(boxGeo(0.14, 0.32, 0.18), pos, { rot: [0.3, 0, 0], color: BRIGHT });
      }),
    ]),
  ];
}

/** The shield's face looks toward +x: across it, then up. */
const SHIELD: readonly Point2[] = [
  [-0.95, 1.9],
  [0.95, 1.9],
  [1, -1.2],
  [0, -1.9],
  [-1, -1.2],
];
/**
 * In the same axes as SHIELD: across, then up. Across becomes -z when they are placed.
 */
const SHIELD_RIVETS: readonly Point2[] = [
  [-0.7, 1.5],
  [0.7, 1.5],
  [-0.75, -0.9],
  [0.75, -0.9],
  [0, 1.6],
  [0, -1.5],
];

export function towerShield({ rime }: CastleWorks): PartList {
  // The shield's centre lies 0.38 further out than the fist, but its bone sits at `grip(1)`, so it
  // swings about the hand and not about its own middle.
  const by = (x: number, y: number, z: number): Point3 => [2.73 + x, 4.4 + y, 0.6 + z];
  const emblem = (h: number, w: number, y: number, z: number, glow = 1): ShapePart => {
    return { geo: boxGeo(0.06, h, w), color: RUNE_GLOW, pos: by(0.15, y, z), glow };
  };
  return [
    outlinePart(SHIELD, by(0, 0, 0), UP, [1, 0, 0], STEEL, { to: IRON, d: 0.24, paint: rime(0.65) }),
    SHIELD.map(([a, b], k) => {
      // The remainder closes the rim: after the fifth corner comes the first again. Edge 0 runs
      // along the top from z -0.95 to 0.95, as across is negated.
      const [c, d] = SHIELD[(k + 1) % SHIELD.length] as Point2;
      return boxSpan(by(0.14, b, -a), by(0.14, d, -c), 0.14, BRIGHT, { d: 0.1, paint: rime() });
    }),
    emblem(1.1, 0.5, 0, 0),
    [-0.18, 0, 0.18].map((z) => emblem(0.2, 0.12, 0.62, z)),
    emblem(0.12, 1.1, -0.45, 0, 0.9),
    rivets(
      SHIELD_RIVETS.map(([u, v]) => by(0.15, v, -u)),
      0.07,
    ),
    { geo: ballGeo(0.16, 0), color: IRON, pos: by(0.13, 1.1, -0.55), scale: [0.4, 1, 1] },
    stuckArrow(by(0.14, 0.9, 0.6), [0.9, 0.2, 0.3], 0.55),
    stuckArrow(by(0.14, -0.2, -0.7), [0.85, -0.1, -0.4], 0.5),
    shardSpan(by(0.15, -1, 0.6), by(0.45, -0.6, 0.75), 0.12, ICE_BRIGHT, { seg: 4 }),
    [-0.6, -0.2, 0.4].map((z, k) => icicle(by(0.1, -1.25 - 0.4 * Math.abs(z), z), 0.3 + 0.12 * (k % 2), 0.05)),
    shapePart(boxGeo(0.12, 0.25, 0.9), DARK_WOOD, by(-0.2, 0, 0)),
  ];
}

/**
 * Across, then along. With the tip at 5.4 and the base 0.65 ahead of the fist, the sword reaches
 * 6.05 from the hand.
 */
const BLADE: readonly Point2[] = [
  [-0.32, 0],
  [0.32, 0],
  [0.3, 4.8],
  [0, 5.4],
  [-0.3, 4.8],
];
const RIBBON: readonly Point2[] = [
  [0, 0],
  [0.18, -0.05],
  [0.1, -0.5],
  [0.02, -0.6],
];

/** Lies along +z from the fist, its flat up. */
export function greatSword({ rime, plain }: CastleWorks): PartList {
  // Offsets start at the right fist, which is also the place of the `kilic` bone, so the sword
  // turns about the hand that holds it.
  const by = (x: number, y: number, z: number): Point3 => addScaled(grip(-1), [x, y, z]);
  const blade = { to: STEEL, d: 0.12, paint: rime(0.35) };
  // The glowing strip is 4.2 long around z 2.95, so it runs from 0.85 to 5.05 and stays within the
  // blade, which starts at 0.65 and narrows to its point from 5.45.
  return [
    cylSpan(by(0, 0, -0.55), by(0, 0, 0.45), 0.13, DARK_WOOD),
    [0.05, 0.25, -0.15, -0.35].map((z) =>
      shapePart(cylGeo(0.15, 0.15, 0.06, 6), IRON, by(0, 0, z), [RIGHT_ANGLE, 0, 0]),
    ),
    plain(ballGeo(0.24), STEEL, by(0, 0, -0.7)),
    { geo: facetGeo(0.15), color: GLOW, pos: by(0, 0, -0.88), glow: 1.1 },
    { ...plain(boxGeo(1.6, 0.22, 0.24), STEEL, by(0, 0, 0.58)), to: IRON },
    mirrored((s) => coneSpan(by(0.78 * s, 0, 0.58), by(s, -0.2, 0.75), 0.12, STEEL, { seg: 4 })),
    { geo: facetGeo(0.14), color: GLOW, pos: by(0, 0, 0.62), scale: [1, 1, 0.6], glow: 1.1 },
    outlinePart(BLADE, by(0, 0, 0.65), [0, 0, 1], UP, BRIGHT, blade),
    { geo: boxGeo(0.1, 0.14, 4.2), color: GLOW, pos: by(0, 0, 2.95), glow: 0.95 },
    [1.6, 3.1].map((z) => shapePart(boxGeo(0.1, 0.16, 0.16), IRON, by(0.3, 0, 0.65 + z), [0, 0, Math.PI / 4])),
    shardSpan(by(-0.2, 0.05, 3), by(-0.45, 0.15, 3.6), 0.08, ICE_BRIGHT, { seg: 4 }),
    shardSpan(by(0.2, -0.05, 4.2), by(0.42, -0.1, 4.6), 0.06, ICE_BRIGHT, { seg: 4 }),
    outlinePart(RIBBON, by(0.12, 0, 0.2), UP, [1, 0, 0], 0x7a1f2a, { d: 0.015, wind: [0.4, 1.6] }),
  ];
}
