/*
 * Builds and animates a serpent whose body is a chain of tubes and balls laid along SPINE, each
 * piece filed under the bone that moves it. Spine indices are the shared coordinate: the tail runs
 * from 0 to COIL, the coil on to NECK, the neck on to LAST, where the head sits. Bone pivots and
 * geometry read the same spine and head points, so a part turns about the place where it is
 * attached. The pose first reduces time, gait, alertness, attack, hit and death to a few amounts
 * such as rear, blow and drop, then spreads these over the bones through tables matched by
 * position.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled, subVec, unitVec } from '../../../../art/models/points';
import { ballGeo, boxGeo, facetGeo, petalFan, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, limbChain, mirrored } from '../../../../art/models/shapes/parts';
import { WHITE } from '../../../../core/color';
import { boneGroup } from '../bind';
import { defineCreature } from '../def';
import { perpUnit } from '../kit';
import { curve, sideName } from '../motion';
import { hitShake } from '../track';
import {
  type BellyPaint,
  bellyPainter,
  fanSurface,
  pathPoint,
  pathSlice,
  type Ring,
  rowSurface,
  sweptTube,
} from '../tubes';
import {
  COIL,
  HEAD_UP,
  headPoint,
  LAST,
  NECK,
  SPINE,
  spineAxis,
  spineColor,
  spinePoint,
  spineRadius,
  spineRing,
} from './spine';

/** A sea-serpent that rears out of its own coil; it strikes from above, or whips around. */

const BELLY = 0xfbe9b8;
const DARK = 0x1b3b8c;
const FIN_INNER = 0x35c6ea;
const FIN_OUTER = 0xb4f8ff;
const FIN_RAY = 0x1d5cb4;
const GLOW = 0x8ffcf2;
const HEAD = 0x28a8cc;
const THIRD_EYE = 0xffd65a;
const EYE = 0xffb22e;
const WHISKER = 0xffe6a0;
const TONGUE = 0xff6a7a;

/** Of the frill, segment by segment up the neck. */
const FRILL = [0, 0.12, 0.3, 0.44, 0.52, 0.52, 0.46, 0.42, 0.42] as const;

/**
 * Chooses how a stretch of body is swept: neck switches the belly side and the up direction, and
 * sub is handed to pathSlice as its subdivision.
 */
interface Segment {
  readonly neck?: boolean;
  readonly sub?: number;
}

/** The neck shows its belly to the front, the coil lies on it. */
function scales(axis: Point3, neck: boolean, seed: number, bands: Pick<BellyPaint, 'axis' | 'band'>): VertexPainter {
  // A neck stretch gets a belly direction worked out from its own axis, since the neck curves; the
  // coil lies flat enough for straight down to serve everywhere.
  const belly = neck ? perpUnit([0, -0.3, 1], axis) : ([0, -1, 0] as const);
  const border = neck ? { lo: 0.3, hi: 0.6 } : { lo: 0.08, hi: 0.42 };
  return bellyPainter(BELLY, belly, { dark: DARK, seed, ...border, ...bands });
}

/**
 * Colour and axis come from the middle of the stretch, the axis at the nearest whole index. From 5
 * to 10 the middle is 7.5, so the colour is read at 7.5 and the axis at 8.
 */
function segment(from: number, to: number, { neck = false, sub = 2 }: Segment = {}, capA = false): ShapePart {
  const middle = (from + to) / 2;
  const geo = sweptTube(pathSlice(SPINE, from, to, sub), 8, { up: neck ? [0, 0, 1] : [0, 1, 0], capA });
  const axis = spineAxis(Math.round(middle));
  return { geo, color: spineColor(middle), paint: scales(axis, neck, 1.7 * from, { axis, band: 0.17 }) };
}

/**
 * A ball at the pivot between two stretches, which fills the wedge that opens when their bones
 * bend apart. At 0.985 of the spine radius it stays just under the skin of the tubes. In coil and
 * neck it shares its paint seed, 1.7 times the index, with the stretch that starts there.
 */
function joint(index: number, neck = false): ShapePart {
  const paint = scales(spineAxis(index), neck, 1.7 * index, {});
  const geo = ballGeo(0.985 * spineRadius(index), 1);
  return { geo, color: spineColor(index), pos: spinePoint(index), paint };
}

const ray = (from: Point3, to: Point3, r0: number, r1: number, color = FIN_RAY, glow = 0.65): ShapePart =>
  cylSpan(from, to, r0, color, { r1, seg: 3, glow });

const bead = (pos: Point3, radius: number, color = FIN_OUTER, glow = 0.9): ShapePart => {
  return { geo: ballGeo(radius, 0), color, pos, glow };
};

/** A skin in two tones from a root to its rim. */
function membrane(root: Point3, rim: readonly Point3[], share = 0.68): ShapePart[] {
  // Each inner point lies the given share of the way from the root to its rim point. The fan ends
  // on these points and the outer strip starts on them, so the two tones meet without a gap.
  const inner = rim.map((point) => addScaled(root, subVec(point, root), share));
  return [
    { geo: fanSurface(root, inner), color: FIN_INNER, glow: 0.45 },
    { geo: rowSurface([inner, rim]), color: FIN_OUTER, glow: 0.55 },
  ];
}

function tailFin(): PartList {
  const tip = spinePoint(0);
  // The height is dropped from the direction, so the fin spreads level with the ground as a
  // continuation of the last tail stretch.
  const [dx, , dz] = unitVec(subVec(tip, spinePoint(1)));
  // Angles are radians either side of straight back. The middle ray reaches 0.42 and its
  // neighbours 0.5, which notches the fin, and every second point is lifted by 0.03 to pleat it.
  const rim = [-1, -0.5, 0, 0.5, 1].map((angle, k): Point3 => {
    const far = [0.36, 0.5, 0.42, 0.5, 0.36][k] as number;
    const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
    return [tip[0] + (dx * cos + dz * sin) * far, 0.06 + 0.03 * (k % 2), tip[2] + (dz * cos - dx * sin) * far];
  });
  return [membrane(tip, rim, 0.66), rim.map((point) => ray(tip, point, 0.012, 0.012, FIN_RAY, 0.6))];
}

/**
 * Each group begins with a ball at its own bone's pivot: 5, 3 and 1. Only the last stretch is
 * capped at its start, because the others run on into the next piece. Moving a split means
 * changing the pivots in the bone list as well.
 */
const tail = (): PartList => [
  boneGroup('kuyruk1', [joint(COIL), segment(3, COIL)]),
  boneGroup('kuyruk2', [joint(3), segment(1, 3)]),
  boneGroup('kuyruk3', [joint(1), segment(0, 1, {}, true), tailFin()]),
];

/** Scales along the back, and lights on the outer turn. */
function coilDress(index: number): PartList {
  const [x, y, z, radius] = spineRing(index);
  const [mx, my, mz, mr] = pathPoint(SPINE, index, 0.5);
  // The spine is laid out with x as sine and z as cosine, so this order of arguments gives back
  // the angle around the vertical axis, with 0 at the front.
  const turn = Math.atan2(x, z);
  // Odd entries take the lighter scale, and those less than 9 past COIL also carry a light. That
  // puts lights at 5, 7, 9, 11 and 13, on the outer turn only.
  const odd = index % 2 === 1;
  const out = 0.95 * radius;
  return [
    {
      geo: facetGeo(0.1),
      color: odd ? 0x58dccc : 0x2f7fd8,
      pos: [mx, my + 0.97 * mr, mz],
      rot: [0, turn + RIGHT_ANGLE, 0],
      scale: [1.5, 0.22, 0.9],
    },
    odd && index - COIL < 9 && bead([x + out * Math.sin(turn), y + 0.06, z + out * Math.cos(turn)], 0.04, GLOW, 0.85),
  ];
}

const coil = (): PartList =>
  [0, 1, 2, 3].map((n) => {
    // Four bones of five entries each start at 5, 10, 15 and 20 and end exactly at NECK. The first
    // gets no ball, since the tail already places one at COIL.
    const from = COIL + 5 * n;
    return boneGroup(`kangal${n + 1}`, [
      segment(from, from + 5, { sub: 1 }),
      n > 0 && joint(from),
      [0, 1, 2, 3, 4].map((k) => coilDress(from + k)),
    ]);
  });

/**
 * One rib of the frill: base is sunk slightly into the neck, tip is the outer edge, and height
 * decides whether a ray is drawn at all.
 */
interface FrillPoint {
  readonly base: Point3;
  readonly tip: Point3;
  readonly height: number;
}

function frillPoint(index: number): FrillPoint {
  const at = spinePoint(index);
  const radius = spineRadius(index);
  // The direction is taken across a short span around the index, so it also works halfway between
  // two entries, where the frill has its middle rib.
  const along = unitVec(subVec(spinePoint(index + 0.08), spinePoint(index - 0.08)));
  const back = perpUnit([0, 0.35, -1], along);
  // The cap just under 8 keeps entry at 7 or below, so entry + 1 still finds the last of the nine
  // heights. At index 27.5 the place is 2.5, and the height lies halfway between 0.3 and 0.44, at
  // 0.37.
  const place = Math.min(7.999, Math.max(0, index - NECK));
  const entry = Math.floor(place);
  const [low, high] = [FRILL[entry], FRILL[entry + 1]] as [number, number];
  const height = low + (high - low) * (place - entry);
  return {
    base: addScaled(at, back, 0.9 * radius),
    tip: addScaled(addScaled(at, back, radius + height), along, -0.4 * height),
    height,
  };
}

function frill(from: number): PartList {
  // The last point of one stretch is the first of the next, so neighbouring frills join at rest.
  // Rays and beads are drawn for the first two only, or the shared rib would be doubled.
  const points = [0, 0.5, 1].map((f) => frillPoint(from + f));
  const bases = points.map(({ base }) => base);
  const tips = points.map(({ tip }) => tip);
  const inner = points.map(({ base, tip }) => addScaled(base, subVec(tip, base), 0.7));
  return [
    { geo: rowSurface([bases, inner]), color: FIN_INNER, glow: 0.45 },
    { geo: rowSurface([inner, tips]), color: FIN_OUTER, glow: 0.55 },
    points
      .slice(0, 2)
      .map(({ base, tip, height }) => height > 0.05 && [ray(base, tip, 0.016, 0.008), bead(tip, 0.028)]),
  ];
}

/**
 * A pair of lights halfway along the stretch, set out to 0.92 of the radius at each side and
 * nudged towards the belly so that they show from the front.
 */
function throatLights(from: number): PartList {
  const [x, y, z, radius] = pathPoint(SPINE, from, 0.5);
  const ahead = perpUnit([0, -0.3, 1], spineAxis(from));
  return mirrored((s) => bead(addScaled([x + s * 0.92 * radius, y, z], ahead, 0.03), 0.036, GLOW, 0.85));
}

function neckFin(from: number, s: 1 | -1): PartList {
  const root = addScaled(spinePoint(from), [0.24 * s, 0.1, 0.08]);
  // The points run from the top down, and each sits a further 0.05 back, which sweeps the lower
  // edge behind the upper one.
  const rim = [0.5, 0, -0.5].map((angle, k) =>
    addScaled(root, [s * 0.42 * Math.cos(angle), 0.36 * Math.sin(angle) - 0.12, -0.12 - 0.05 * k]),
  );
  return [
    { geo: fanSurface(root, rim), color: FIN_INNER, glow: 0.45 },
    rim.map((point) => ray(root, point, 0.012, 0.012, FIN_OUTER, 0.6)),
  ];
}

/**
 * Makes bones g1 to g8, one for each stretch from NECK to LAST. The first still lies with the
 * coil, so it keeps the coil's belly and up direction and has no frill or throat lights.
 */
const neck = (): PartList =>
  Array.from({ length: LAST - NECK }, (_, n) => {
    const from = NECK + n;
    const upright = n > 0;
    return boneGroup(`g${n + 1}`, [
      joint(from, upright),
      segment(from, from + 1, { neck: upright, sub: 3 }),
      upright && [frill(from), throatLights(from)],
      n === 3 && mirrored((s) => neckFin(from, s)),
    ]);
  });

/**
 * Equals the pivot of g7, the bone that carries both fins. If this moves to another stretch, the
 * parent of the fin bones has to move with it.
 */
const FIN_AT = NECK + 6;

/**
 * Serves as both the start of the fin's skin and the pivot of its bone, so the fin swings about
 * its root instead of sliding off the neck.
 */
function finRoot(s: 1 | -1): Point3 {
  const [x, y, z, radius] = spineRing(FIN_AT);
  return [x + 0.8 * s * radius, y, z];
}

function fin(s: 1 | -1): PartList {
  const root = finRoot(s);
  // Angles run from up to down and the longest reach, 0.82, is near the level. The last term pulls
  // points further back the more they turn from level, so the fin is cupped.
  const rim = [1, 0.5, 0.05, -0.4, -0.85].map((angle, k) => {
    const reach = [0.5, 0.72, 0.82, 0.74, 0.52][k] as number;
    return addScaled(root, [s * reach * Math.cos(angle), reach * Math.sin(angle), -0.1 - 0.12 * Math.abs(angle)]);
  });
  return [
    membrane(root, rim),
    rim.map((point) => [ray(root, point, 0.018, 0.008), bead(point, 0.03)]),
    { geo: ballGeo(0.07, 0), color: HEAD, pos: root },
  ];
}

const headPaint = (seed: number): VertexPainter =>
  bellyPainter(BELLY, [0, -1, -0.15], { dark: DARK, seed, lo: 0.25, hi: 0.6 });

/**
 * Turns a point in the head's frame into a ring for sweptTube, so snout and chin follow the head's
 * pitch.
 */
const headRing = (x: number, y: number, z: number, radius: number): Ring => [...headPoint(x, y, z), radius];

/**
 * Everything sideways is multiplied by s, so one description serves both halves; turns about y and
 * z change sign with it, while the pitch about x does not.
 */
function face(s: 1 | -1): PartList {
  const horn = [headPoint(0.17 * s, 0.17, 0.14), headPoint(0.27 * s, 0.3, -0.08), headPoint(0.33 * s, 0.36, -0.36)];
  const cheek = headPoint(0.25 * s, 0, 0.14);
  const rim = [headPoint(0.56 * s, 0.3, -0.16), headPoint(0.68 * s, 0.06, -0.3), headPoint(0.56 * s, -0.2, -0.2)];
  return [
    { geo: ballGeo(0.066, 1), color: EYE, pos: headPoint(0.232 * s, 0.1, 0.47), glow: 0.95 },
    { geo: ballGeo(0.034, 0), color: 0x150a12, pos: headPoint(0.275 * s, 0.1, 0.5), scale: [0.5, 1.4, 0.6] },
    {
      geo: boxGeo(0.07, 0.05, 0.26),
      color: DARK,
      pos: headPoint(0.225 * s, 0.175, 0.44),
      rot: [0.17, 0.25 * s, 0.35 * s],
    },
    limbChain(horn, 0.05, 0.03, DARK, { seg: 5 }),
    coneSpan(horn[2] as Point3, headPoint(0.34 * s, 0.34, -0.58), 0.03, GLOW, { glow: 0.3 }),
    { geo: ballGeo(0.02, 0), color: DARK, pos: headPoint(0.07 * s, 0.06, 0.98) },
    coneSpan(headPoint(0.1 * s, -0.05, 0.9), headPoint(0.1 * s, -0.21, 0.93), 0.03, WHITE, { seg: 4 }),
    [0.55, 0.68, 0.8].map((z) =>
      coneSpan(headPoint(0.17 * s, -0.04, z), headPoint(0.17 * s, -0.1, z), 0.016, WHITE, { seg: 3 }),
    ),
    { geo: fanSurface(cheek, rim), color: FIN_INNER, glow: 0.45 },
    rim.map((point) => ray(cheek, point, 0.014, 0.007, FIN_OUTER)),
  ];
}

function napeFrill(): PartList {
  // Bases and tips are paired by position to form the strip. Only the first two pairs get a ray
  // and a bead.
  const bases = [headPoint(0, 0.16, -0.12), headPoint(0, 0.2, 0.08), headPoint(0, 0.2, 0.2)];
  const tips = [headPoint(0, 0.5, -0.5), headPoint(0, 0.56, -0.22), headPoint(0, 0.34, 0.12)];
  return [
    { geo: rowSurface([bases, tips]), color: FIN_INNER, glow: 0.45 },
    [0, 1].map((k) => [ray(bases[k] as Point3, tips[k] as Point3, 0.016, 0.008), bead(tips[k] as Point3, 0.03)]),
  ];
}

/**
 * headPoint tilts positions but not the meshes placed there, so stretched or flat pieces repeat
 * the 0.17 pitch in their own rotation. Without it they would sit level on a tilted head.
 */
function head(): PartList {
  // Only the front end is capped. The open back starts at 0.46 along the head, inside the skull,
  // which reaches to about 0.66.
  const snout = sweptTube(
    [
      headRing(0, 0.035, 0.46, 0.165),
      headRing(0, 0.01, 0.76, 0.13),
      headRing(0, -0.01, 0.98, 0.09),
      headRing(0, -0.02, 1.08, 0.045),
    ],
    8,
    { up: HEAD_UP, w: 1.5, capB: true },
  );
  return [
    { geo: ballGeo(0.225, 1), color: HEAD, pos: headPoint(0, 0, 0), paint: headPaint(1) },
    {
      geo: ballGeo(1, 2),
      color: HEAD,
      pos: headPoint(0, 0.04, 0.3),
      rot: [0.17, 0, 0],
      scale: [0.29, 0.19, 0.36],
      paint: headPaint(2),
    },
    { geo: snout, color: HEAD, paint: headPaint(3) },
    { geo: petalFan(0.17, 6, 0.35), color: GLOW, pos: headPoint(0, 0.2, 0.3), rot: [0.17, 0.3, 0], glow: 0.3 },
    {
      geo: torusArcGeo(0.092, 0.024, Math.PI * 2, 10),
      color: GLOW,
      pos: headPoint(0, 0.225, 0.3),
      rot: [RIGHT_ANGLE + 0.17, 0, 0],
      glow: 0.3,
    },
    { geo: ballGeo(0.085, 1), color: THIRD_EYE, pos: headPoint(0, 0.26, 0.3), glow: 1 },
    mirrored(face),
    napeFrill(),
  ];
}

/**
 * Kept apart from the head because its bone hinges near the back of the skull; lower teeth, mouth
 * lining and tongue are in here so that they drop with the chin.
 */
function jaw(): PartList {
  const chin = sweptTube(
    [
      headRing(0, -0.09, 0.12, 0.15),
      headRing(0, -0.115, 0.48, 0.125),
      headRing(0, -0.115, 0.8, 0.085),
      headRing(0, -0.1, 0.98, 0.04),
    ],
    8,
    { up: HEAD_UP, w: 1.5, capB: true },
  );
  return [
    { geo: chin, color: BELLY },
    {
      geo: ballGeo(1, 1),
      color: 0x7a1630,
      pos: headPoint(0, -0.05, 0.52),
      rot: [0.17, 0, 0],
      scale: [0.17, 0.03, 0.3],
    },
    mirrored((s) => [
      coneSpan(headPoint(0.085 * s, -0.07, 0.86), headPoint(0.085 * s, 0.03, 0.88), 0.024, WHITE, { seg: 4 }),
      [0.5, 0.64, 0.76].map((z) =>
        coneSpan(headPoint(0.15 * s, -0.06, z), headPoint(0.15 * s, -0.01, z), 0.014, WHITE, { seg: 3 }),
      ),
      coneSpan(headPoint(0, -0.045, 0.96), headPoint(0.05 * s, -0.04, 1.13), 0.014, TONGUE, { seg: 3 }),
    ]),
    cylSpan(headPoint(0, -0.05, 0.6), headPoint(0, -0.045, 0.98), 0.02, TONGUE, { seg: 4 }),
  ];
}

function whisker(s: 1 | -1): PartList {
  // The first point matches the pivot of the whisker's bone. Moving one without the other would
  // make the whisker swing loose from the snout.
  const points = [
    headPoint(0.13 * s, -0.02, 0.9),
    headPoint(0.34 * s, -0.06, 1.08),
    headPoint(0.5 * s, -0.28, 1.02),
    headPoint(0.57 * s, -0.58, 0.84),
    headPoint(0.55 * s, -0.84, 0.64),
  ];
  return [
    limbChain(points, 0.028, 0.012, WHISKER, { seg: 4, glow: 0.3 }),
    bead(headPoint(0.55 * s, -0.87, 0.62), 0.04, FIN_INNER, 1),
  ];
}

/**
 * Keyed by the share of the attack that has passed. The turn winds up to 0.7, then whips the other
 * way and ends on a full circle, which looks the same as 0, so there is no jump when the attack
 * ends. The hit falls at 1.072 of 2, or 0.536, the key in the middle of the whip.
 */
const SPIN = {
  turn: curve([0, 0], [0.36, 0.7], [0.536, -1.4, 'hizli'], [0.9, -2 * Math.PI, 'yavas'], [1, -2 * Math.PI]),
  coil: curve([0, 0], [0.36, 0.5], [0.5, 1], [0.7, 1], [1, 0]),
  rear: curve([0, 0], [0.36, 0.9], [0.7, 0.6], [1, 0]),
  jaw: curve([0, 0.03], [0.36, 0.5], [0.8, 0.4], [1, 0.03]),
  height: curve([0, 0], [0.36, 0], [0.5, 0.12], [0.7, 0.05], [1, 0]),
};

/**
 * The neck draws back until 0.41, then rear drops to 0 while blow climbs to 1 at 0.5. That is the
 * moment of the hit, 0.7 of 1.4, so a change to hitAt or duration needs these keys moved too.
 */
const STRIKE = {
  rear: curve([0, 0], [0.34, 1.6, 'yavas'], [0.41, 1.7], [0.5, 0, 'hizli'], [1, 0]),
  blow: curve([0, 0], [0.41, 0], [0.5, 1, 'hizli'], [0.62, 0.93], [1, 0]),
  jaw: curve([0, 0.03], [0.34, 0.8], [0.47, 0.9], [0.53, 0.04, 'hizli'], [0.72, 0.12], [1, 0.03]),
  fins: curve([0, 0], [0.34, 1.1], [0.5, -0.4, 'hizli'], [0.7, 0.2], [1, 0]),
  still: curve([0, 0], [0.3, 1], [0.7, 1], [1, 0]),
  ahead: curve([0, 0], [0.36, -0.12], [0.5, 0.4, 'hizli'], [0.72, 0.3], [1, 0]),
};

const FALL = {
  rear: curve([0, 0], [0.24, 1], [0.5, 0.3], [1, 0]),
  drop: curve([0, 0], [0.22, 0], [0.66, 1, 'hizli'], [0.76, 0.95], [0.88, 1], [1, 1]),
};

/**
 * The order from the root up matters: the bend tables below are read by the same position and need
 * one entry for each of these bones.
 */
const NECK_BONES = ['g1', 'g2', 'g3', 'g4', 'g5', 'g6', 'g7', 'g8'] as const;
const COIL_BONES = ['kangal1', 'kangal2', 'kangal3', 'kangal4'] as const;
const TAIL_BONES = ['kuyruk1', 'kuyruk2', 'kuyruk3'] as const;

/** How far each segment of the neck bends when it rears, strikes and falls. */
const REARS = [0, -0.06, -0.06, -0.06, -0.06, 0, 0.07, 0.07] as const;
/**
 * A positive bend tips forward and bends add up along the chain. The lower neck lunges by 1.65 in
 * all and the top takes back 0.8, so the head comes down without rolling under.
 */
const STRIKES = [0.2, 0.4, 0.45, 0.4, 0.2, 0, -0.3, -0.5] as const;
/**
 * The lower four bend forward by 2.55 and the upper four back by 2.45. The neck folds to the
 * ground while the head ends only 0.1 from its resting pitch.
 */
const FALLS = [0.75, 0.8, 0.7, 0.3, -0.2, -0.7, -0.8, -0.75] as const;
/** What the tail does when the coil tightens. */
const WHIP = [0.85, 0.7, 0.6] as const;

export const caglayanYilani = defineCreature({
  name: 'Çağlayan Yılanı',
  tier: 'seçkin',
  desc: 'Çağlayanın dibindeki çukurda halkalanıp uyur. Uyanınca yelesi ışıldar, üçüncü gözü açılır.',
  color: 0x2a8fd0,
  edge: 0xa4f6ff,
  radius: 1.3,
  height: 3.2,
  hp: 560,
  speed: 2.2,
  stride: 3,
  dissolveScale: 1.8,
  attacks: [
    { name: 'Tepeden Isırma', duration: 1.4, hitAt: 0.7, range: 3.2, damage: 40, area: 1.4 },
    { name: 'Girdap', duration: 2, hitAt: 1.072, range: 3.2, damage: 48, area: 3.2 },
  ],
  death: 2,
  bones: [
    ['kok', null, [0, 0, 0]],
    // The coil turns about its middle, so that it slides along itself.
    ['kangal1', 'kok', [0, 0, 0]],
    ['kangal2', 'kok', [0, 0, 0]],
    ['kangal3', 'kok', [0, 0, 0]],
    ['kangal4', 'kok', [0, 0, 0]],
    ['kuyruk1', 'kangal1', spinePoint(COIL)],
    ['kuyruk2', 'kuyruk1', spinePoint(3)],
    ['kuyruk3', 'kuyruk2', spinePoint(1)],
    ['g1', 'kangal4', spinePoint(NECK)],
    ['g2', 'g1', spinePoint(NECK + 1)],
    ['g3', 'g2', spinePoint(NECK + 2)],
    ['g4', 'g3', spinePoint(NECK + 3)],
    ['g5', 'g4', spinePoint(NECK + 4)],
    ['g6', 'g5', spinePoint(NECK + 5)],
    ['g7', 'g6', spinePoint(NECK + 6)],
    ['g8', 'g7', spinePoint(NECK + 7)],
    ['yuzgecSol', 'g7', finRoot(1)],
    ['yuzgecSag', 'g7', finRoot(-1)],
    ['kafa', 'g8', spinePoint(LAST)],
    ['cene', 'kafa', headPoint(0, -0.06, 0.14)],
    ['biyikSol', 'kafa', headPoint(0.13, -0.02, 0.9)],
    ['biyikSag', 'kafa', headPoint(-0.13, -0.02, 0.9)],
  ],
  // The group names have to match the bone list above, and the shapes are given in the same model
  // space as the pivots there.
  build: () => [
    tail(),
    coil(),
    neck(),
    mirrored((s) => boneGroup(`yuzgec${sideName(s)}`, fin(s))),
    boneGroup('kafa', head()),
    boneGroup('cene', jaw()),
    mirrored((s) => boneGroup(`biyik${sideName(s)}`, whisker(s))),
  ],
  // Order matters here: idle values are set first, an attack replaces them, a hit adds to the
  // result, and death then overrides most of it. Only after that are the amounts spread over the
  // bones.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, kafa, yuzgecSol, yuzgecSag, biyikSol, biyikSag } = bones;
    let rear = 0.5 * alert;
    let blow = 0;
    let drop = 0;
    // The last term opens the mouth now and then: the sine passes 0.93 only briefly in each cycle
    // of about 10.5, adding at most 0.21.
    let gape = 0.03 + 0.28 * alert + 3 * Math.max(0, Math.sin(0.6 * t) - 0.93);
    let fins = 0.75 * alert + 0.1 * Math.sin(1.3 * t);
    let tight = 0;
    let sway = 1;
    let look = 0.3 * Math.sin(0.4 * t) * (1 - alert) * (1 - walk);
    let tilt = 0;
    // Kind 1 is the second entry in the attack list, the whirl; any other kind plays the bite.
    if (atk > 0 && atkKind === 1) {
      // This sets the root's turn outright, so it has to come before the walking sway, which is
      // added to it further down.
      kok.rotation.y = SPIN.turn(atk);
      tight = SPIN.coil(atk);
      rear = SPIN.rear(atk);
      fins = 1;
      gape = SPIN.jaw(atk);
      sway = 0.3;
      look = 0;
      kok.position.y += SPIN.height(atk);
    } else if (atk > 0) {
      rear = STRIKE.rear(atk);
      blow = STRIKE.blow(atk);
      gape = STRIKE.jaw(atk);
      fins = STRIKE.fins(atk);
      sway = 1 - STRIKE.still(atk);
      look = 0;
      kok.position.z += STRIKE.ahead(atk);
    }
    if (hit > 0) {
      rear += 0.8 * hit;
      tilt += 0.35 * hitShake(hit, 13);
      gape += 0.3 * hit;
    }
    if (dead > 0) {
      const last = FALL.rear(dead);
      drop = FALL.drop(dead);
      rear = 1.3 * last;
      sway = 1 - drop;
      gape = 0.1 + 0.15 * drop;
      fins = -0.6 * drop;
      look = 0;
      tilt = 0.7 * drop + 0.2 * last * Math.sin(14 * dead);
      tight = 0.5 * drop;
    }
    // Gathers the sideways lean of all neck bones, so that the head can roll back against it and
    // stay nearly upright.
    let leaning = 0;
    for (let n = 0; n < NECK_BONES.length; n++) {
      const bone = bones[NECK_BONES[n] as (typeof NECK_BONES)[number]];
      // The upper neck turns where the lower one leans.
      const share = n < 5 ? 1 : 0.35;
      // The growing lag in n makes the lean travel up the neck as a wave, in the idle part and in
      // the walking part alike.
      const lean = (0.03 * Math.sin(0.9 * t - 0.5 * n) + 0.085 * walk * Math.sin(phase - 0.75 * n)) * sway;
      const bend =
        (REARS[n] as number) * rear +
        (STRIKES[n] as number) * blow +
        (FALLS[n] as number) * drop +
        (n === 1 ? 0.1 * walk : 0);
      // The lower five bones put the whole lean into roll. The upper three keep 0.35 of it as roll
      // and turn the other 0.65, times 1.6, into yaw, which snakes the neck without tipping the
      // head far.
      bone.rotation.set(0.012 * sway * Math.sin(1.1 * t + 0.3 * n) + bend, 1.6 * lean * (1 - share), lean * share);
      leaning += lean * share;
    }
    kafa.rotation.set(-0.2 * blow - 0.12 * drop + 0.06 * alert, look, -0.7 * leaning + tilt);
    bones.cene.rotation.x = gape;
    // At 0 the fins are turned by 0.6, at 1 they pass slightly beyond straight to -0.1. The right
    // one takes the opposite signs, so both open together.
    yuzgecSol.rotation.set(0, 0.6 - 0.7 * fins, 0.15 * fins);
    yuzgecSag.rotation.set(0, -0.6 + 0.7 * fins, -0.15 * fins);
    // Whiskers lag behind the head: they swing one way in the strike and further the other way in
    // the fall.
    const trail = -0.5 * blow + 1.45 * drop;
    biyikSol.rotation.set(0.1 * Math.sin(1.1 * t) + trail, 0, 0.1 * Math.sin(1.4 * t) + 0.15 * fins);
    biyikSag.rotation.set(0.1 * Math.sin(1.1 * t + 1) + trail, 0, -0.1 * Math.sin(1.4 * t + 0.5) - 0.15 * fins);
    for (let n = 0; n < COIL_BONES.length; n++) {
      // The four coil bones hang side by side from the root and turn about the middle, so unequal
      // angles make the coils creep along their own ring instead of pulling apart.
      const slide = 0.02 * Math.sin(0.6 * t - 0.8 * n) + 0.12 * walk * Math.sin(phase - 1.1 * n);
      bones[COIL_BONES[n] as (typeof COIL_BONES)[number]].rotation.y = slide;
    }
    kok.position.x += 0.1 * walk * Math.sin(phase);
    kok.rotation.y += 0.07 * walk * Math.sin(phase + 1);
    for (let n = 0; n < TAIL_BONES.length; n++) {
      // The base of the tail has no idle wag and the tip has the most. The wag fades as the coil
      // tightens, and WHIP takes over; its angles add up, as each tail bone hangs from the one
      // before.
      const wag = n === 0 ? 0 : n === 1 ? 0.12 * Math.sin(1.5 * t - 0.8) : 0.28 * Math.sin(1.5 * t);
      bones[TAIL_BONES[n] as (typeof TAIL_BONES)[number]].rotation.y =
        wag * (1 - tight) + 0.28 * walk * Math.sin(phase - 2 - 0.9 * n) + tight * (WHIP[n] as number);
    }
    // The other tail bones hang from this one, so the whole tail swells with it: by 1.25 when the
    // whirl is tightest, by 1.125 at the end of a fall.
    if (tight > 0) bones.kuyruk1.scale.setScalar(1 + 0.25 * tight);
  },
});
