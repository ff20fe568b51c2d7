/*
 * Builds the demon's arms and what they carry, already positioned for the two fixed poses that
 * demonModel uses. demonArm takes its elbow and hand as arguments, while swordHand and
 * fireballHand hold their own coordinates, so a changed pose needs changes on both sides. The
 * sword is modelled upright around its own origin and then stood along a direction in the fist.
 * Flames take their variation from the caller's random stream.
 */
import type { BufferGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexLighten,
  hexScale,
  joinParts,
  lerpPoint,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { chainLinks, directionTo, recolorVertices, spikeCone, standAlong, torusArc } from './bosskit';
import { GOLD, IRON, LEATHER, OBSIDIAN, ORANGE, type Skin, WHITE_HOT, YELLOW } from './demoncolors';
import { ballPart, ellipsoidPart } from './solids';
import { limbTube, sheetGrid, tubeThrough } from './tubes';

/** The demon's arms, its burning sword and its fireball. */

// Arms and what they hold

export function demonArm({ base, limb }: Skin, s: number, elbow: Point3, hand: Point3): BufferGeometry[] {
  const joint: Point3 = [0, 2.24, 0.5 * s];
  // The forearm must not be exactly vertical: x and z of this direction would both be 0 and leave
  // nothing to build `out` from.
  const way = directionTo(elbow, hand);
  // Away from the body, across the forearm.
  const out = directionTo([0, 0, 0], [way[2] * s, 0, -way[0] * s]);
  // `out` is negated here. For the right arm it comes to about (-0.31, 0, -0.95), so the spikes
  // point along (0.01, 0.2, 0.95), to the outer side and slightly up.
  const outward: Point3 = [-out[0] - 0.3, 0.2, -out[2]];
  // The bracer covers 30 to 85 percent of the forearm and is a little thicker than it; the three
  // spikes at 0.4, 0.58 and 0.76 stay within that stretch.
  return [
    limbTube([joint, lerpPoint(joint, elbow, 0.5), elbow], 0.14, 0.1, 0.035, limb),
    limbTube([elbow, lerpPoint(elbow, hand, 0.5), hand], 0.1, 0.075, 0.02, limb),
    ballPart(0.1, base, elbow),
    tubeBetween(lerpPoint(elbow, hand, 0.3), lerpPoint(elbow, hand, 0.85), 0.105, 0.09, OBSIDIAN, 8),
    ...[0.4, 0.58, 0.76].map((f) =>
      spikeCone(addScaled(lerpPoint(elbow, hand, f), outward, 0.07), outward, 0.03, 0.12, OBSIDIAN, 4, ORANGE),
    ),
    standAlong(coloredMesh(cylinderPrim(0.1, 0.1, 0.06, 12), IRON), hand, way),
    ...chainLinks(addScaled(hand, [0, -0.05, 0]), addScaled(hand, [-0.12, -0.42, 0.04 * s]), 0.05, 6, IRON),
  ];
}

/**
 * Length of the blade from guard to tip; the taper is computed from it.
 */
const BLADE = 1.45;

/** One side of the blade; its edge is serrated where the offset is positive. */
function bladeFace(side: number): BufferGeometry {
  const offsets = [-1, -0.8, -0.4, 0, 0.4, 0.8, 1];
  // The half width tapers from 0.1 at the guard to 0.02 at the tip, about 0.074 halfway. Odd rows
  // are notches: lowered by 0.03, less than the row spacing of 0.08, so rows never cross, and
  // pushed out by 0.035 on one edge. Depth falls to 0 at both edges, where the two faces meet.
  const rows = Array.from({ length: 19 }, (_, i) => {
    const notch = i % 2 === 1 && i < 18;
    const y = (BLADE * i) / 18;
    const half = 0.1 * (1 - 0.8 * (y / BLADE) ** 1.6);
    const row = offsets.map((o): Point3 => {
      const tooth = notch && o === 1 ? 0.035 : 0;
      return [o * half + tooth, notch ? y - 0.03 : y, side * (1 - Math.abs(o)) * 0.022];
    });
    return row;
  });
  return sheetGrid(rows, (_u, v) => {
    // 0 along the middle ridge and 1 at either edge, so the colours go from hot edges to a dark
    // flat with a lighter ridge.
    const d = Math.abs(2 * v - 1);
    if (d > 0.85) return YELLOW;
    if (d > 0.65) return ORANGE;
    return d < 0.1 ? hexLighten(IRON, 0.25) : IRON;
  });
}

function flamingSword(random: () => number): BufferGeometry {
  const grip = recolorVertices(tubeBetween([0, -0.32, 0], [0, -0.03, 0], 0.032, 0.03, LEATHER, 8), (_x, y) =>
    Math.sin(70 * y) > 0.5 ? hexScale(LEATHER, 0.6) : LEATHER,
  );
  // Repeats the taper of bladeFace so that each lick is rooted on the edge; the two formulas have
  // to change together. The highest one is at y 1.22, short of the tip.
  const licks = Array.from({ length: 7 }, (_, k) => {
    const side = k % 2 ? 1 : -1;
    const y = 0.2 + 0.17 * k;
    const half = 0.1 * (1 - 0.8 * (y / BLADE) ** 1.6);
    return spikeCone([side * half, y, 0], [side, -0.8, 0], 0.022, 0.07 + 0.05 * random(), ORANGE, 5, YELLOW);
  });
  // The glowing lines lie at z 0.023, barely above the ridge at 0.022. They end at 1.0875, three
  // quarters of BLADE, but as a plain number that doesn't follow the constant.
  return joinParts([
    bladeFace(1),
    bladeFace(-1),
    ...SIDES.map((s) => tubeBetween([0, 0.05, 0.023 * s], [0, 1.0875, 0.023 * s], 0.008, 0.004, ORANGE, 5)),
    coloredMesh(boxPrim(0.36, 0.06, 0.08), OBSIDIAN, { y: -0.01 }),
    ...SIDES.map((s) => spikeCone([0.17 * s, 0, 0], [0.5 * s, 1, 0], 0.035, 0.16, OBSIDIAN, 6, ORANGE)),
    grip,
    ballPart(0.05, GOLD, [0, -0.36, 0]),
    ballPart(0.025, ORANGE, [0, -0.36, 0.04]),
    spikeCone([0, -0.4, 0], [0, -1, 0], 0.025, 0.08, GOLD),
    ...licks,
  ]);
}

export function swordHand({ base }: Skin, random: () => number): BufferGeometry[] {
  const fist: Point3 = [0.53, 1.48, 0.56];
  const way = directionTo([0, 0, 0], [0.53, -1.35, 0.05]);
  // Turned about its own length first, while it still stands upright, which swings the flat of the
  // blade round before the sword is aimed.
  const sword = flamingSword(random).rotateY(RIGHT_ANGLE);
  // Shifting the origin 0.15 along the blade puts the fist in the middle of the grip, which spans
  // -0.32 to -0.03.
  return [ellipsoidPart(fist, [0.11, 0.1, 0.1], base), standAlong(sword, addScaled(fist, way, 0.15), way)];
}

export function fireballHand({ base }: Skin, random: () => number): BufferGeometry[] {
  const ball: Point3 = [0.55, 2.5, -0.95];
  // Four fingers fan out around +x and curl up to y 2.41, past the underside of the ball at 2.33,
  // so they cradle it.
  const fingers = [-1.2, -0.4, 0.4, 1.2].flatMap((a) => {
    const out: Point3 = [Math.cos(a), 0, Math.sin(a)];
    const root = addScaled([0.47, 2.27, -0.93], out, 0.06);
    const middle = addScaled(addScaled(root, out, 0.08), [0, 0.05, 0]);
    const tip = addScaled(addScaled(root, out, 0.1), [0, 0.14, 0]);
    const finger = tubeThrough(
      [root, middle, tip],
      (u) => 0.02 - 0.008 * u,
      () => base,
      8,
      6,
    );
    return [finger, spikeCone(tip, [-0.25 * out[0], 1, -0.25 * out[2]], 0.012, 0.04, OBSIDIAN, 5)];
  });
  const thumb = tubeThrough(
    [
      [0.41, 2.26, -0.9],
      [0.35, 2.32, -0.86],
      [0.37, 2.4, -0.87],
    ],
    (u) => 0.022 - 0.008 * u,
    () => base,
    8,
    6,
  );
  const flames = Array.from({ length: 14 }, () => {
    // The upward part is at least 0.4, so the direction is never zero and no flame points down.
    const way = directionTo([0, 0, 0], [2 * random() - 1, 0.4 + random(), 2 * random() - 1]);
    return spikeCone(addScaled(ball, way, 0.12), way, 0.05, 0.14 + 0.16 * random(), ORANGE, 5, YELLOW);
  });
  const [x, y, z] = ball;
  // Each inner ball is smaller but shifted further forward, reaching 0.17, 0.19 and 0.21 from the
  // centre, so the hotter colours show through at the front.
  return [
    ellipsoidPart([0.45, 2.27, -0.93], [0.08, 0.05, 0.09], base),
    ...fingers,
    thumb,
    ballPart(0.17, ORANGE, ball),
    ballPart(0.11, YELLOW, addScaled(ball, [0.08, 0.02, 0])),
    ballPart(0.05, WHITE_HOT, addScaled(ball, [0.16, 0.03, 0])),
    ...flames,
    torusArc(0.24, 0.012, YELLOW, { x, y, z, rx: 1.2, ry: 0.3 }, 28),
    torusArc(0.22, 0.01, ORANGE, { x, y, z, rx: 0.6, ry: -0.7 }, 28),
  ];
}
