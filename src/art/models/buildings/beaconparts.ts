/*
 * Builds lists of coloured geometry for a beacon's fire, its horn and its wood store, which the
 * caller places or merges. The basket works out its rim and radius once and hands them to the
 * flames, so fire and iron stay aligned when the scale `s` changes. Flames are bent tongues of
 * three pieces each, and their uneven look comes from helpers fed with loop indices, with no
 * random call here. The woodshed joins a roof, posts, a log stack and a chopping block around one
 * shared back edge.
 */
import { type BufferGeometry, CylinderGeometry, IcosahedronGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, plank } from '../detail';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  distanceBetween,
  domePrim,
  layBetween,
  lerpPoint,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  tubeBetween,
} from '../kit';
import { BEACON, BEACON_FIRE } from './beaconcolors';
import { BRASS_COLOR, hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { leanToRoof } from './kit/roofs';
import { logPile } from './props';
import { hoop, ringPoint, squareBeam } from './towerkit';

/** What a beacon calls with, its fire and its horns, and the wood that it burns. */

const { GLASS, LOG, PLANK } = DETAIL_MAT;

// Fire

/** Leans out and curls back at its tip. */
function curledTongue(
  foot: Point3,
  width: number,
  height: number,
  angle: number,
  lean: number,
  color: number,
  twist: number,
): BufferGeometry[] {
  // `out` and `up` are shares of the full height, counted from the point passed in, and `lean`
  // scales the sideways share alone.
  const step = ([x, y, z]: Point3, out: number, up: number): Point3 => [
    x + Math.cos(angle) * lean * height * out,
    y + height * up,
    z + Math.sin(angle) * lean * height * out,
  ];
  // The rises 0.4, 0.32 and 0.28 add up to 1, so the tip ends exactly `height` above the foot.
  // Sideways it goes 0.35, then 0.6, then back to 0.4 of `lean * height`.
  const knee = step(foot, 0.35, 0.4);
  const neck = step(knee, 0.25, 0.32);
  const tip = step(neck, -0.2, 0.28);
  // A zero upper width picks the cone that closes the tip. The flattening to 0.62 must come before
  // the twist: the other way round, the flat side would face the same way whatever the twist.
  const piece = (a: Point3, b: Point3, low: number, high: number) => {
    const long = distanceBetween(a, b);
    const shape = high > 0 ? cylinderPrim(high, low, long, 6, true) : conePrim(low, long, 6);
    return coloredMesh(layBetween(shape.scale(1, 1, 0.62).rotateY(twist), a, b), color, { m: GLASS });
  };
  // Each piece begins with the width at which the one below ends, so the joints show no step.
  return [
    piece(foot, knee, width, 0.8 * width),
    piece(knee, neck, 0.8 * width, 0.5 * width),
    piece(neck, tip, 0.5 * width, 0),
  ];
}

export function fireBasketParts(base: number, s: number): BufferGeometry[] {
  // The drum is 0.36 * s high and centred at half that, so its top meets this rim; prongs, embers
  // and flames are measured from here.
  const rim = base + 0.36 * s;
  const radius = 0.56 * s;
  const parts = [
    drumAt(radius, 0.3 * s, 0.36 * s, 10, BEACON.basket, 0, base + 0.18 * s, 0),
    hoop(radius, 0.035 * s, IRON_COLOR, rim),
    hoop(0.42 * s, 0.03 * s, IRON_COLOR, base + 0.1 * s),
    coloredMesh(domePrim(0.92 * radius), 0xc8341a, { y: rim - 0.05 * s, sy: 0.35, m: GLASS }),
    ...[0.4, 2.1].map((ry) =>
      drumAt(0.06 * s, 0.06 * s, 1.5 * radius, 7, 0x3a2418, 0, rim + 0.1 * s, 0, { rz: RIGHT_ANGLE, ry, m: LOG }),
    ),
  ];
  // Eight prongs, 45 degrees apart, swing out to 1.18 of the radius and return to 1.08 at their
  // ends.
  for (let j = 0; j < 8; j++) {
    const angle = (j * Math.PI) / 4 + 0.2;
    const bend = ringPoint(angle, 1.18 * radius, rim + 0.24 * s);
    const end = ringPoint(angle, 1.08 * radius, rim + 0.42 * s);
    parts.push(
      tubeBetween(ringPoint(angle, radius, rim), bend, 0.022 * s, 0.022 * s, IRON_COLOR, 5),
      tubeBetween(bend, end, 0.022 * s, 0.014 * s, IRON_COLOR, 5),
      ballAt(0.035 * s, IRON_COLOR, ...end),
    );
  }
  return [...parts, ...basketFlames(rim, radius, s)];
}

function basketFlames(rim: number, radius: number, s: number): BufferGeometry[] {
  const { outer, middle, inner, core, spark } = BEACON_FIRE;
  const foot = rim + 0.02 * s;
  const at = (angle: number, share: number) => ringPoint(angle, share * radius, foot);
  const parts = curledTongue([0, foot, 0], 0.08 * s, 0.72 * s, 1.2, 0.25, core, 0.5);
  // The three rings stand at 0.62, 0.32 and 0.14 of the radius, with taller and paler flames
  // toward the middle. The offset on the lean angle, + 0.5 here and - 0.7 in the next ring, makes
  // them lean askew instead of straight outward.
  for (let j = 0; j < 6; j++) {
    const a = (j * Math.PI) / 3 + 0.5 * hashPair(j, 4);
    const high = (0.5 + 0.22 * hashPair(j, 9)) * s;
    parts.push(...curledTongue(at(a, 0.62), 0.16 * s, high, a + 0.5, 0.55, jitterColor(outer, j, 0.06), a));
  }
  for (let j = 0; j < 4; j++) {
    const a = j * RIGHT_ANGLE + 0.8;
    parts.push(...curledTongue(at(a, 0.32), 0.17 * s, (0.78 + 0.2 * hashPair(j, 2)) * s, a - 0.7, 0.4, middle, a + 1));
  }
  for (let j = 0; j < 3; j++) {
    const a = (2 * Math.PI * j) / 3 + 0.3;
    parts.push(...curledTongue(at(a, 0.14), 0.13 * s, (0.98 + 0.08 * j) * s, a + 2.2, 0.32, inner, a));
  }
  // Angle, distance, height and size take different second arguments to `hashPair`, so that they
  // do not vary in step. Sparks 0, 3 and 6 get the paler inner colour.
  for (let j = 0; j < 7; j++) {
    const high = rim + (0.95 + 0.4 * hashPair(j, 14)) * s;
    const [x, y, z] = ringPoint(2 * Math.PI * hashPair(j, 11), (0.15 + 0.45 * hashPair(j, 12)) * s, high);
    const size = (0.028 + 0.02 * hashPair(j, 13)) * s;
    parts.push(coloredMesh(new IcosahedronGeometry(size), j % 3 ? spark : inner, { x, y, z, m: GLASS }));
  }
  return parts;
}

// Horns

/** Blown at the origin, it calls toward +x; its post stands 0.7 below. */
export function signalHornParts(length: number, bell: number): BufferGeometry[] {
  // A parabola that dips slightly behind the mouthpiece and then climbs: at length 1 it is 0.065
  // high halfway and 0.34 at the throat.
  const line = (u: number): Point3 => [length * u, length * (0.42 * u * u - 0.08 * u), 0];
  // Runs from 0.03 to 0.09 at j = 6, which is the narrow radius of the bell's cone, so tube and
  // bell meet flush.
  const width = (j: number) => 0.03 + (0.06 * j) / 6;
  const dull = shadeColor(BRASS_COLOR, 0.82);
  const ring = shadeColor(BRASS_COLOR, 0.6);
  const parts = [ballAt(0.045, shadeColor(BRASS_COLOR, 0.7), -0.02, 0, 0)];
  for (let j = 0; j < 6; j++) {
    const [a, b] = [line(j / 6), line((j + 1) / 6)];
    parts.push(tubeBetween(a, b, width(j), width(j + 1), mixColor(dull, BRASS_COLOR, j / 6), 8));
    if (j !== 2 && j !== 4) continue;
    const [x, y] = lerpPoint(a, b, 0.5);
    // The torus is first turned to face along x; this slope then tilts it square to its piece of
    // the tube.
    const turn = Math.atan2(b[1] - a[1], b[0] - a[0]);
    parts.push(
      coloredMesh(new TorusGeometry(width(j) + 0.012, 0.018, 5, 12).rotateY(RIGHT_ANGLE), ring, { x, y, rz: turn }),
    );
  }
  const [before, throat] = [line(5 / 6), line(1)];
  const turn = Math.atan2(throat[1] - before[1], throat[0] - before[0]);
  // Both sides of its wall are seen: the cone, and once more inside out.
  const cone = () => new CylinderGeometry(bell, 0.09, 0.32, 12, 1, true).rotateZ(-RIGHT_ANGLE).translate(0.16, 0, 0);
  // Built along +x with the throat at the origin, so one placement with the last piece's slope
  // tilts cone, rim and disc together.
  const mouth = [
    coloredMesh(cone(), 0xe0b450),
    coloredMesh(new TorusGeometry(bell, 0.035, 5, 16).rotateY(RIGHT_ANGLE), 0xf0cc6a, { x: 0.32 }),
    drumAt(0.92 * bell, 0.92 * bell, 0.02, 12, 0x3a2410, 0.29, 0, 0, { rz: -RIGHT_ANGLE }),
  ];
  // The grip lies 0.1 below the tube's middle line and the fork rises 0.12 from it. Its arms are
  // 0.075 out, wider than the tube's radius there, so they pass on both sides.
  const grip: Point3 = [0.45 * length, line(0.45)[1] - 0.1, 0];
  return [
    ...parts,
    ...placeParts(mouth, { x: throat[0], y: throat[1], rz: turn }),
    tubeBetween([grip[0], -0.7, 0], grip, 0.035, 0.03, IRON_COLOR, 5),
    ...[-1, 1].map((side) => tubeBetween(grip, [grip[0], grip[1] + 0.12, 0.075 * side], 0.018, 0.014, IRON_COLOR, 5)),
  ];
}

// Wood

/** Logs along x that lie on a height. */
export const firewoodStack = (x: number, z: number, length: number, rows: number, y: number, count: number) =>
  placeParts(logPile(0, 0, length, count, rows), { x, y, z, ry: RIGHT_ANGLE });

/**
 * Distance of the shed's back edge from the origin, on the negative z side; posts and rafters end
 * just inside it.
 */
const YARD_EDGE = 2.25;

/** It leans on the tower at `front` and falls toward the back; a chopping block stands beside it. */
export function woodshedParts(x0: number, width: number, front: number, height: number): BufferGeometry[] {
  // `front` is a position along z: -1 gives a depth of 1.25.
  const deep = front + YARD_EDGE;
  const middle = x0 + width / 2;
  // The 0.5 is also the fall given to the roof, so change both together or the posts will miss the
  // low eave.
  const post = height - 0.5;
  const roof = leanToRoof(deep, width + 0.2, 0.5, height, BEACON.slate, {
    x: middle,
    z: front,
    ry: RIGHT_ANGLE,
    kind: 'slate',
  });
  return [
    ...roof,
    ...[0, 0.5, 1].flatMap((share) => {
      const x = x0 + share * width;
      return [
        boxAt(0.11, post, 0.11, BEACON.timber, x, post / 2, -2.17, plank),
        squareBeam([x, height - 0.08, front], [x, post - 0.03, -2.2], 0.09, 0.1, BEACON.rail, PLANK),
      ];
    }),
    boxAt(width + 0.1, 0.1, 0.1, BEACON.rail, middle, height - 0.58, -2.17, plank),
    ...firewoodStack(middle, (front - YARD_EDGE) / 2 - 0.05, width - 0.15, 3, 0, 4),
    ...choppingBlock(x0 + width + 0.45, -1.95),
  ];
}

/**
 * The block's top is at 0.38 and the pale cut face straddles it. Handle and axe head share one
 * tilt, which keeps them in line.
 */
const choppingBlock = (x: number, z: number): BufferGeometry[] => [
  drumAt(0.2, 0.22, 0.38, 9, 0x8a6040, x, 0.19, z, { m: LOG }),
  drumAt(0.18, 0.18, 0.02, 9, 0xd8b080, x, 0.385, z),
  drumAt(0.022, 0.022, 0.6, 5, BEACON.timber, x + 0.05, 0.62, z, { rz: -0.35 }),
  boxAt(0.05, 0.13, 0.17, 0x9aa0a8, x - 0.05, 0.42, z + 0.03, { rz: -0.35 }),
  ...[0, 1, 2].map((j) =>
    boxAt(0.1, 0.1, 0.32, jitterColor(0xc89a6a, j, 0.1), x + 0.25 + 0.05 * j, 0.05, z - 0.1 + 0.13 * j, {
      ry: 0.7 * j + 0.3,
      ...plank,
    }),
  ),
];
