/*
 * Builds a rope bridge, a fishing pier and two kinds of boat as nested lists of shape parts, each
 * with its geometry, colour, place and paint. The bridge hangs on two height curves that its
 * boards, ropes and pennants sample, so they stay in line with each other. The boats grow from one
 * table of cross-sections, which sets the hull, floor, rails, benches and trading cargo. Random
 * variation comes from a single generator handed down through the calls, so the order in which
 * parts are built decides the numbers each receives.
 */
import type { BufferGeometry } from 'three';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  boxGeo,
  cylGeo,
  facetGeo,
  noisyRock,
  type Triangle,
  torusArcGeo,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter, noisePainter } from '../shapes/paint';
import { boxSpan, coneSpan, cylSpan, mirrored } from '../shapes/parts';
import { hangingLantern, plankColor } from './falls-fishing';
import {
  FALLS_FOAM,
  FALLS_POST,
  FALLS_POST_DARK,
  FALLS_ROPE,
  FALLS_TEAL,
  FALLS_THATCH,
  FALLS_THATCH_DARK,
  grassTuft,
  mossCushion,
} from './falls-kit';

/** Over the water, to it and on it: a rope bridge, a pier, boats. */

const SIDES = [1, -1] as const;
/**
 * The deck is a parabola: 0.5 high at x = 0, 0 at x = ±5 and about -0.04 at the posts, x = ±5.2.
 * Its slope is -x / 25, which bridgePlank uses to tilt the boards, so a new curve needs a new
 * formula there too.
 */
const deckHeight = (x: number): number => 0.5 * (1 - (x / 5) ** 2);
/**
 * The clearance over the deck grows from 1.05 in the middle to 1.77 at the posts, so the hand rope
 * sags: y is 1.55 at x = 0 and about 1.73 at x = ±5.2.
 */
const handHeight = (x: number): number => deckHeight(x) + 1.05 + 0.72 * (x / 5.2) ** 2;

function bridgePlank(rng: Rng, i: number): ShapePart {
  // Each board sits in the middle of its 1/26 share of the deck: board 0 at about -4.81, board 25
  // at 4.81. The box is 0.05 shorter than that share, which leaves the gap between boards.
  const x = -5 + (10 * (i + 0.5)) / 26;
  // Boards 9 and 18 are snapped short. Shifted by 0.45, board 9 covers z from -1.055 to 0.155, so
  // its outer end stays about level with the full boards and a hole opens on the other side; board
  // 18 mirrors it. Both skip the draws for width and z, so breaking more boards shifts later
  // random numbers.
  const broken = i === 9 || i === 18;
  const width = broken ? 1.21 : 2.1 + rng.range(-0.1, 0.06);
  const z = broken ? 0.45 * (i === 9 ? -1 : 1) : rng.range(-0.04, 0.04);
  const yaw = rng.range(-0.05, 0.05);
  return {
    geo: boxGeo(10 / 26 - 0.05, 0.08, width),
    color: plankColor(i),
    pos: [x, deckHeight(x) + 0.06, z],
    rot: [0, yaw, Math.atan(-x / 25) + rng.range(-0.03, 0.03)],
    paint: noisePainter(0.14, i),
  };
}

/**
 * Approximates a curved rope by straight cylinders between points sampled from the height
 * function, from x = -5.2 to 5.2. Neighbouring pieces share an end point, so the rope has no
 * breaks; with 8 pieces each covers 1.3 in x.
 */
function ropeRun(
  height: (x: number) => number,
  z: number,
  pieces: number,
  radius: number,
  color = FALLS_ROPE,
): ShapePart[] {
  const at = (k: number): Point3 => {
    const x = -5.2 + (10.4 * k) / pieces;
    return [x, height(x), z];
  };
  return Array.from({ length: pieces }, (_, k) => cylSpan(at(k), at(k + 1), radius, color, { seg: 3 }));
}

const PENNANTS = [0xff4fa8, FALLS_TEAL, 0xff9a2a, 0xfff4fb] as const;

/**
 * The side is the sign of z. Multiplying z by it, and x by the end's sign below, lets one
 * description serve all four corners of the bridge.
 */
function bridgeSide(side: 1 | -1): PartList {
  const z = 1.06 * side;
  // The hangers stand from x = -4.2 to 4.2 in steps of 1.05 and take both ends from the height
  // curves, so they meet the deck and the hand rope and get longer towards the posts.
  const suspenders = [-4, -3, -2, -1, 0, 1, 2, 3, 4].map((k) => {
    const x = 1.05 * k;
    return cylSpan([x, deckHeight(x) + 0.04, z], [x, handHeight(x), z], 0.018, 0xb8a67a, { seg: 3 });
  });
  const ends = SIDES.map((end): PartList => {
    const x = 5.2 * end;
    const stake: Point3 = [6.7 * end, -0.1, 1.45 * side];
    return [
      cylSpan([x, -0.3, z], [x, 2.25, z], 0.12, FALLS_POST, { seg: 6, r1: 0.09, to: FALLS_POST_DARK }),
      { geo: cylGeo(0.125, 0.13, 0.16, 6), color: FALLS_ROPE, pos: [x, handHeight(x), z] },
      { geo: cylGeo(0.135, 0.14, 0.12, 6), color: 0x8f7a54, pos: [x, 0.12, z] },
      cylSpan([x, 2, z], [6.7 * end, 0.05, 1.45 * side], 0.022, FALLS_ROPE, { seg: 3 }),
      cylSpan(stake, [6.82 * end, 0.3, 1.48 * side], 0.05, FALLS_POST_DARK, { seg: 4 }),
    ];
  });
  const pennants = [-3.4, -1.3, 0.9, 2.8].map((x, j): ShapePart => {
    const y = handHeight(x);
    const cloth: Triangle = [
      [x - 0.11, y, z],
      [x + 0.11, y, z],
      [x + 0.03 * side, y - 0.38, z + 0.02 * side],
    ];
    // The offset of two on the negative side gives facing pennants different colours: the first
    // pair takes entries 0 and 2.
    const color = PENNANTS[(j + (side > 0 ? 0 : 2)) % 4] as number;
    return { geo: trianglesGeometry([cloth]), color, wind: [0.8, 0] };
  });
  return [
    ropeRun((x) => deckHeight(x) - 0.01, 0.88 * side, 6, 0.05, 0x8f7a54),
    ropeRun(handHeight, z, 8, 0.035),
    ropeRun((x) => (handHeight(x) + deckHeight(x) + 0.1) / 2, z, 6, 0.025, 0xb8a67a),
    suspenders,
    ends,
    pennants,
  ];
}

/**
 * Only the boards draw from rng; the sides and gates are fixed, so changing those leaves the
 * random look of the boards as it was.
 */
export function ropeBridge(rng: Rng): PartList {
  const gates = SIDES.map((end): PartList => {
    const x = 5.2 * end;
    return [
      cylSpan([x, 2.12, -1.3], [x, 2.12, 1.3], 0.07, FALLS_POST_DARK, { seg: 5 }),
      cylSpan([x, 2.1, 0], [x, 1.85, 0], 0.012, FALLS_ROPE, { seg: 3, wind: [0.3, 0] }),
      {
        geo: facetGeo(0.09),
        color: FALLS_TEAL,
        pos: [x, 1.74, 0],
        rot: [0, 0.5, 0],
        scale: [1, 1.5, 1],
        glow: 0.5,
        wind: 0.3,
      },
    ];
  });
  return [Array.from({ length: 26 }, (_, i) => bridgePlank(rng, i)), mirrored(bridgeSide), gates];
}

function pile(rng: Rng, x: number, z: number, top: number): ShapePart[] {
  const head: Point3 = [x + rng.range(-0.04, 0.04), top, z];
  return [
    cylSpan([x, -1.15, z], head, 0.1, FALLS_POST, { seg: 5, r1: 0.085, to: 0x4f4a40 }),
    { geo: cylGeo(0.1, 0.1, 0.03, 5), color: 0xd8c8a4, pos: [x, top + 0.005, z] },
  ];
}

function pierPlank(rng: Rng, n: number): ShapePart {
  // The last four boards, from z = 4.2 on, turn the pier into an L: 2.5 wide around x = 0.45, they
  // cover -0.8 to 1.7, while the others span roughly -0.8 to 0.8. Each board has 0.35 of the
  // length and is 0.31 deep, leaving gaps of 0.04.
  const crossing = n >= 12;
  const geo = boxGeo(crossing ? 2.5 : 1.6 + rng.range(-0.08, 0.08), 0.07, 0.31);
  const x = crossing ? 0.45 : rng.range(-0.03, 0.03);
  return {
    geo,
    color: plankColor(2 * n),
    pos: [x, 0.465, (5.6 * (n + 0.5)) / 16],
    rot: [0, rng.range(-0.04, 0.04), 0],
    paint: noisePainter(0.14, n),
  };
}

/**
 * These positions assume the deck top at y = 0.5 and the pile that fishingPier sets at x = 1.68, z
 * = 5.45, where the coil's loose end is wrapped. Move either and these numbers must follow.
 */
function onPier(): PartList {
  return [
    [0, 1, 2].map(
      (e): ShapePart => ({
        geo: torusArcGeo(0.25 - 0.035 * e, 0.05, Math.PI * 2, 7),
        color: e === 1 ? 0xc9b888 : FALLS_ROPE,
        pos: [1.05, 0.55 + 0.075 * e, 4.75],
        rot: [RIGHT_ANGLE, 0, 0.5 * e],
      }),
    ),
    cylSpan([1.25, 0.56, 4.9], [1.68, 0.8, 5.42], 0.03, FALLS_ROPE, { seg: 3 }),
    { geo: cylGeo(0.125, 0.125, 0.14, 6), color: FALLS_ROPE, pos: [1.68, 0.8, 5.45] },
    cylSpan([-0.7, 0.5, 2.3], [-1.75, 2.35, 3], 0.02, 0xc9a86a, { seg: 3, r1: 0.008 }),
    cylSpan([-1.75, 2.35, 3], [-1.8, -0.02, 3.05], 0.006, FALLS_FOAM, { seg: 3 }),
    { geo: ballGeo(0.05, 0), color: 0xff5a3a, pos: [-1.8, 0, 3.05] },
    { geo: cylGeo(0.17, 0.13, 0.27, 7), color: 0x8a6844, to: 0x5a4430, pos: [-0.45, 0.635, 3.3] },
    { geo: cylGeo(0.15, 0.15, 0.02, 7), color: FALLS_TEAL, pos: [-0.45, 0.75, 3.3], glow: 0.2 },
    { geo: cylGeo(0.26, 0.2, 0.3, 8), color: 0xc49a5a, to: 0x8a6a3a, pos: [0.3, 0.65, 4.2] },
    { geo: torusArcGeo(0.26, 0.03, Math.PI * 2, 8), color: 0x8a6a3a, pos: [0.3, 0.8, 4.2], rot: [RIGHT_ANGLE, 0, 0] },
    { geo: ballGeo(0.2, 0), color: 0xb8c8d0, pos: [0.3, 0.74, 4.2], scale: [1, 0.4, 1] },
  ];
}

/**
 * The boards are 0.07 thick around y = 0.465, so their underside is at 0.43, exactly where the
 * beams end (0.36 plus half of 0.14). The tilted first box is a ramp, climbing from about y = 0.01
 * at z = -0.94 to 0.48 at z = 0. Entries are evaluated in order, so moving one that uses rng
 * changes those after it.
 */
export function fishingPier(rng: Rng): PartList {
  return [
    {
      geo: boxGeo(1.5, 0.07, 1.05),
      color: 0xa88a62,
      pos: [0, 0.245, -0.47],
      rot: [-0.47, 0, 0],
      paint: noisePainter(0.14, 1),
    },
    Array.from({ length: 16 }, (_, n) => pierPlank(rng, n)),
    SIDES.map((x): ShapePart => ({ geo: boxGeo(0.12, 0.14, 5.7), color: FALLS_POST_DARK, pos: [0.6 * x, 0.36, 2.8] })),
    { geo: boxGeo(0.12, 0.14, 1.5), color: FALLS_POST_DARK, pos: [1.5, 0.36, 4.85] },
    [0.35, 2.1, 3.8].map((z) => [
      pile(rng, -0.78, z, z === 2.1 ? 1.15 : 0.72),
      pile(rng, 0.78, z, z === 3.8 ? 0.72 : 0.6),
      boxSpan([-0.78, 0.2, z], [0.78, 0.2, z], 0.09, FALLS_POST_DARK, { d: 0.07 }),
    ]),
    pile(rng, -0.78, 5.45, 0.72),
    pile(rng, 1.68, 5.45, 1),
    pile(rng, 1.68, 4.2, 0.62),
    cylSpan([-0.78, 0.6, 5.45], [-0.78, 2.5, 5.45], 0.06, FALLS_POST, { seg: 5, to: FALLS_POST_DARK }),
    boxSpan([-0.82, 2.4, 5.45], [-0.25, 2.52, 5.45], 0.06, FALLS_POST_DARK),
    hangingLantern(-0.32, 5.45, [2.5, 2.3, 2.27, 2.08, 1.95]),
    onPier(),
    mossCushion(rng, [0.78, 0.63, 0.35], 0.16, { detail: 0, squash: 0.5 }),
    grassTuft(rng, [-1, 0, -0.5], 5, 0.5),
    grassTuft(rng, [1, 0, -0.35], 5, 0.45),
  ];
}

/** A cross-section of a boat, stern first. */
interface Station {
  readonly z: number;
  /**
   * Half the width at the rail, measured from the centre line; 0 at the stem, where both sides
   * meet.
   */
  readonly beam: number;
  readonly gunwale: number;
  readonly keel: number;
  /**
   * Height of the bend between bottom and side, 35% of the way up from keel to gunwale.
   */
  readonly chine: number;
}

const STATION_Z = [-1.45, -1, -0.2, 0.7, 1.35, 1.78] as const;
const STATION_BEAM = [0.42, 0.57, 0.63, 0.53, 0.3, 0] as const;
const STATION_GUNWALE = [0.36, 0.31, 0.28, 0.31, 0.4, 0.54] as const;
const STATION_KEEL = [-0.1, -0.17, -0.2, -0.17, -0.07, 0.34] as const;

type Stations = readonly [Station, Station, Station, Station, Station, Station];

/**
 * The covered boat is 1.18 times as long and 1.08 times as wide, but heights stay the same, so one
 * floor level suits both. At the third station, keel -0.2 and gunwale 0.28 put the chine at -0.2 +
 * 0.35 * 0.48 = -0.032.
 */
function boatStations(covered: boolean): Stations {
  const station = (k: 0 | 1 | 2 | 3 | 4 | 5): Station => {
    const [gunwale, keel] = [STATION_GUNWALE[k], STATION_KEEL[k]];
    return {
      z: STATION_Z[k] * (covered ? 1.18 : 1),
      beam: STATION_BEAM[k] * (covered ? 1.08 : 1),
      gunwale,
      keel,
      chine: keel + 0.35 * (gunwale - keel),
    };
  };
  return [station(0), station(1), station(2), station(3), station(4), station(5)];
}

function hullGeometry(stations: Stations): BufferGeometry {
  // Five points run from rail to rail by way of the keel. The chine points lie at 0.72 of the
  // beam, a share that boatFloor repeats, so the two must change together.
  const sections = stations.map(({ z, beam, gunwale, keel, chine }): Point3[] => [
    [-beam, gunwale, z],
    [-0.72 * beam, chine, z],
    [0, keel, z],
    [0.72 * beam, chine, z],
    [beam, gunwale, z],
  ]);
  const at = (k: number, j: number): Point3 => (sections[k] as Point3[])[j] as Point3;
  const triangles: Triangle[] = [];
  for (let k = 0; k < 5; k++) {
    for (let j = 0; j < 4; j++) {
      if (k === 4) triangles.push([at(4, j), at(4, j + 1), at(5, j)]);
      else triangles.push([at(k, j), at(k, j + 1), at(k + 1, j + 1)], [at(k, j), at(k + 1, j + 1), at(k + 1, j)]);
    }
  }
  triangles.push([at(0, 0), at(0, 1), at(0, 2)], [at(0, 0), at(0, 2), at(0, 4)], [at(0, 2), at(0, 3), at(0, 4)]);
  return trianglesGeometry(triangles);
}

/**
 * It has to lie between keel and gunwale at the first five stations, where the highest keel is
 * -0.07 and the lowest gunwale 0.28.
 */
const FLOOR = 0.045;

function boatFloor(stations: Stations): BufferGeometry {
  const halfWidth = ({ beam, gunwale, keel, chine }: Station): number => {
    // Finds where the cross-section reaches the floor's height, as a share of the beam: 0 to 0.72
    // below the chine, 0.72 to 1 above it. At the third station this is 0.72 + 0.28 * 0.077 /
    // 0.312 = 0.789, or about 0.497 for a beam of 0.63.
    const share =
      FLOOR > chine ? 0.72 + (0.28 * (FLOOR - chine)) / (gunwale - chine) : (0.72 * (FLOOR - keel)) / (chine - keel);
    // The extra 0.008 pushes the edge slightly into the hull, so no slit shows along the side.
    return beam * share + 0.008;
  };
  const triangles: Triangle[] = [];
  // Stops at the fifth station, because the keel at the stem is at 0.34, well above the floor.
  for (let k = 0; k < 4; k++) {
    const [from, to] = [stations[k], stations[k + 1]] as [Station, Station];
    const [w, next] = [halfWidth(from), halfWidth(to)];
    const end: Point3 = [next, FLOOR, to.z];
    triangles.push([[-w, FLOOR, from.z], [w, FLOOR, from.z], end], [[-w, FLOOR, from.z], end, [-next, FLOOR, to.z]]);
  }
  return trianglesGeometry(triangles);
}

const oarBlade = (pos: Point3, rot: Point3): ShapePart => ({
  geo: boxGeo(0.16, 0.025, 0.46),
  color: FALLS_POST,
  pos,
  rot,
});

/**
 * Fixed coordinates that fit the unscaled hull, the only one rowBoat puts them in. One oar lies
 * along the boat, the other reaches out over the +x side.
 */
function rowingGear(): PartList {
  return [
    cylSpan([-0.16, 0.3, -1.25], [-0.3, 0.33, 0.95], 0.028, FALLS_POST, { seg: 4 }),
    oarBlade([-0.32, 0.33, 1.15], [0, -0.06, 0]),
    cylSpan([0.3, 0.26, 0.2], [1.25, 0.12, -0.75], 0.028, FALLS_POST, { seg: 4 }),
    oarBlade([1.4, 0.1, -0.9], [0.1, -0.9, 0]),
    { geo: cylGeo(0.14, 0.11, 0.22, 7), color: 0x8a6844, to: 0x5a4430, pos: [0.15, 0.16, -0.75] },
    cylSpan([0.05, 0.1, 0.3], [-0.5, 1.5, 1.5], 0.016, 0xc9a86a, { seg: 3, r1: 0.006 }),
  ];
}

function canopy({ z, beam }: Station): PartList {
  const at = (e: number, end: number): Point3 => {
    // Six points, 36 degrees apart, draw half an ellipse from one rail over to the other, rising
    // from y = 0.3 to a little under 1.08, since no point falls on the very top.
    const angle = (Math.PI * e) / 5;
    return [1.02 * beam * Math.cos(angle), 0.3 + 0.78 * Math.sin(angle), end];
  };
  const [back, front] = [z - 0.55, z + 0.75];
  const facets = [0, 1, 2, 3, 4];
  const cover = facets.flatMap((e): Triangle[] => [
    [at(e, back), at(e + 1, back), at(e + 1, front)],
    [at(e, back), at(e + 1, front), at(e, front)],
  ]);
  return [
    { geo: trianglesGeometry(cover), color: FALLS_THATCH, to: FALLS_THATCH_DARK, paint: noisePainter(0.14, 2) },
    facets.map((e) => cylSpan(at(e, front), at(e + 1, front), 0.03, 0xb8c85a, { seg: 3 })),
  ];
}

function tradingGear(rng: Rng, stations: Stations): PartList {
  // Here fore is the fifth station, while rowBoat gives that name to the fourth. Cargo is placed
  // relative to these stations, so it moves along when the hull's length changes.
  const [stern, { z: aft }, middle, , { z: fore }] = stations;
  const fruit = (x: number, y: number, back: number): ShapePart => ({
    geo: facetGeo(0.07),
    color: 0xff7a3a,
    pos: [x, y, fore - back],
  });
  return [
    canopy(middle),
    {
      geo: noisyRock(0.36, rng, { squash: 0.45, jitter: 0.3, detail: 0 }),
      color: 0xd8cca0,
      pos: [0.05, 0.2, fore - 0.45],
      paint: gradientPainter(0x7a8a6a, 0xd8d4a8, 2),
    },
    fruit(-0.2, 0.36, 0.4),
    fruit(0.25, 0.33, 0.55),
    fruit(0.05, 0.38, 0.23),
    { geo: cylGeo(0.21, 0.16, 0.26, 7), color: 0xc49a5a, to: 0x8a6a3a, pos: [-0.1, 0.18, aft - 0.12] },
    { geo: ballGeo(0.17, 0), color: 0xb8c8d0, pos: [-0.1, 0.27, aft - 0.12], scale: [1, 0.45, 1] },
    cylSpan([0.28, 0.3, stern.z + 0.1], [0.75, 0.2, stern.z - 1], 0.03, FALLS_POST, { seg: 4 }),
    { geo: boxGeo(0.17, 0.025, 0.5), color: FALLS_POST, pos: [0.83, 0.17, stern.z - 1.2], rot: [0.1, -0.4, 0] },
  ];
}

/**
 * Variant 1 is the covered trading boat; any other number gives the open one, which takes nothing
 * from rng.
 */
export function rowBoat(rng: Rng, variant: number): PartList {
  const covered = variant === 1;
  const stations = boatStations(covered);
  const [stern, aft, , fore, , stem] = stations;
  const trim = covered ? 0x2fa8a0 : 0xd8503a;
  // Both rails end at the same point at the stem, because the beam there is 0.
  const rail = (side: number, { beam, gunwale, z }: Station): Point3 => [side * beam, gunwale + 0.01, z];
  return [
    {
      geo: hullGeometry(stations),
      color: covered ? 0x8f7450 : 0xa8845a,
      to: 0x5a4a3a,
      paint: noisePainter(0.12, 3 + variant),
    },
    { geo: boatFloor(stations), color: 0x7a6248, paint: noisePainter(0.16, 5) },
    SIDES.map((side) =>
      stations
        .slice(1)
        .map((next, k) => cylSpan(rail(side, stations[k] as Station), rail(side, next), 0.04, trim, { seg: 3 })),
    ),
    cylSpan(rail(-1, stern), rail(1, stern), 0.04, trim, { seg: 3 }),
    {
      geo: boxGeo(1.9 * aft.beam, 0.05, 0.24),
      color: 0xc4a678,
      pos: [0, 0.24, aft.z + 0.15 * (covered ? 1.18 : 1)],
    },
    { geo: boxGeo(1.9 * fore.beam, 0.05, 0.24), color: 0xc4a678, pos: [0, 0.25, fore.z - 0.1] },
    coneSpan([0, 0.5, stem.z - 0.06], [0, 0.78, stem.z + 0.1], 0.05, trim, { seg: 4 }),
    cylSpan([0, 0.46, stem.z - 0.1], [0.3, 0, stem.z + 0.35], 0.018, FALLS_ROPE, { seg: 3 }),
    covered ? tradingGear(rng, stations) : rowingGear(),
  ];
}
