/*
 * Builds a pirate hero's egg-shaped body from one base colour, and a pistol separately, both as
 * lists of coloured geometries. `pirateBody` derives the coat from that colour, then gathers skin,
 * clothes, limbs, face, headgear and parrot; `lash` swaps beard and tricorn for curls and a plumed
 * hat. The front is +x and the weapon side +z. Face parts are set by elevation and azimuth on the
 * egg, clothes by polar angle and azimuth on the wider coat, both in radians. Hats, parrot and
 * pistol are modelled around origins of their own, and `placeParts` moves the first two into
 * place.
 */
import { type BufferGeometry, CircleGeometry, TorusGeometry, Vector3 } from 'three';
import { clamp } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexScale,
  lerpPoint,
  type PartColor,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { swayAlong, swayHanging } from '../vertexkit';
import { slyLid } from './body';
import {
  alongX,
  at,
  cuffedHand,
  eggBox,
  eggEye,
  eggFoot,
  eggGrin,
  eggPoint,
  eggShell,
  eggSpot,
  facingX,
  GREY,
  hslColor,
  hslOf,
  shellZone,
} from './egg';
import { arcTorus, type BodyBuild, EGG_BODY, EGG_HAND, LIMB_FEET, openCylinderPrim } from './parts';
import { gridSurfaceByNormals } from './surfaces';

/** A long coat, a peg leg, a patch, and a parrot that has seen it all. */

export const SKIN = 0xdcae78;
const BLACK = 0x1e1c22;
export const GOLD = 0xf2c23e;
const RED = 0xcc2a2c;
const BONE = 0xfaf6ea;
const BEARD = 0x231a16;
const HAIR = 0x2a1a12;
const WOOD = 0x8a5a2b;
const LEATHER = 0x2c201a;
const HILT = 0x3a2418;
const LASH = 0x241812;
/**
 * Lower and further out than the point of the same name in `parts`, so mind which one is imported.
 * It lies just above the end of the grip in `cutlassHilt`; move both together, or the hand lets go
 * of the cutlass.
 */
export const OFF_HAND: Point3 = [0.32, 0.56, -0.52];

/** The coat: navy for the grey. */
export function pirateTrim(color: number): number {
  const { h, s, l } = hslOf(color);
  // Hue means little at such low saturation, so a grey gets a fixed hue instead of its own.
  const grey = s < GREY;
  // The clamps keep a coat from going black or pale. With a lightness of 0.5, 0.8 * l gives 0.4: a
  // coloured coat keeps that, a grey one is held at 0.36.
  return grey
    ? hslColor(0.62, 0.58, clamp(0.8 * l, 0.25, 0.36))
    : hslColor(h, clamp(s, 0.45, 0.85), clamp(0.8 * l, 0.28, 0.44));
}

/** Dark red, or gold on a red coat. */
function sashColor(color: number): number {
  const { h, s } = hslOf(color);
  // Hue is a circle with red at both ends, hence the two limits. The saturation test keeps greyish
  // colours, whose hue may land there by chance, on the dark red sash.
  return s > 0.25 && (h < 0.07 || h > 0.9) ? 0xd89a2a : 0x9e1c26;
}

/** On the long coat; polar 0 is the top. */
export function coatPoint(polar: number, azimuth: number, offset = 0): Point3 {
  // An ellipsoid around the egg's centre, 1.21 times as tall as wide, the same factor that
  // `clothes` gives the coat shell; change them together, or buttons, lapels and sash leave the
  // cloth. Polar π / 2 at azimuth 0 gives [0.6, 0.78, 0], the foremost point. The offset grows the
  // whole ellipsoid, so upward it counts 1.21 times.
  const reach = 0.6 + offset;
  return [
    reach * Math.sin(polar) * Math.cos(azimuth),
    EGG_BODY.y + reach * 1.21 * Math.cos(polar),
    reach * Math.sin(polar) * Math.sin(azimuth),
  ];
}

// Hats

/** Radius and height of each ring of a brim, from the crown outward. */
export type BrimProfile = (azimuth: number) => readonly (readonly [radius: number, height: number])[];

/**
 * A brim that may be turned up anywhere around. The colours are of the bands between the profile's rings, seen from
 * above; `under` names the rings that shape the underside.
 */
export function tricornBrim(
  profile: BrimProfile,
  steps: number,
  thickness: number,
  bands: readonly PartColor[],
  underside: PartColor,
  edge: PartColor,
  under: readonly number[],
  piping = 0.8,
): BufferGeometry[] {
  // One more entry than there are steps, and the modulo makes the last azimuth exactly 0 again, so
  // that the brim closes without a slit.
  const azimuths = Array.from({ length: steps + 1 }, (_, k) => ((k % steps) / steps) * 2 * Math.PI);
  const swing = (azimuth: number, radius: number, height: number): Point3 => [
    radius * Math.cos(azimuth),
    height,
    radius * Math.sin(azimuth),
  ];
  /** Along the profile, away from the crown. */
  const slope = (azimuth: number, ring: number): readonly [number, number] => {
    // The direction from the ring before to the ring after, as a unit vector of outward and upward
    // parts. At the first and last ring the missing neighbour is replaced by the ring itself.
    // Should both points coincide, the length of 1 avoids a division by zero.
    const rings = profile(azimuth);
    const [from, to] = [rings[Math.max(0, ring - 1)] ?? [0, 0], rings[Math.min(rings.length - 1, ring + 1)] ?? [1, 0]];
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1;
    return [(to[0] - from[0]) / length, (to[1] - from[1]) / length];
  };
  // The slope turned by a right angle: a flat brim has slope (1, 0), which gives straight up for
  // side 1 and straight down for side -1. Only the slope away from the crown counts, not the rise
  // and fall around it.
  const normals = (ring: number, side: number): Point3[] =>
    azimuths.map((azimuth) => {
      const [out, up] = slope(azimuth, ring);
      return swing(azimuth, -up * side, out * side);
    });
  // Sinking moves a ring against its upper normal: straight down where the brim is flat, outward
  // where it stands upright. So the brim keeps its thickness where it is turned up.
  const points = (ring: number, sink = 0): Point3[] =>
    azimuths.map((azimuth) => {
      const [radius, height] = profile(azimuth)[ring] ?? [0, 0];
      const [out, up] = slope(azimuth, ring);
      return swing(azimuth, radius + up * sink, height - out * sink);
    });
  // Index of the outermost ring, so a profile must return one ring more than there are bands.
  const last = bands.length;
  // The narrow side of the brim faces along the slope, away from the crown.
  const outward = azimuths.map((azimuth) => swing(azimuth, ...slope(azimuth, last)));
  const rim = points(last, thickness);
  // The last entry of `under` is dropped because `rim` stands in for it. With [0, 1, 3], rings 0
  // and 1 are sunk and ring 2 is left out, which saves a row of faces below.
  const covered = under.slice(0, -1).map((ring) => points(ring, thickness));
  const coveredNormals = under.slice(0, -1).map((ring) => normals(ring, -1));
  // The piping starts at the hem, this share of the way from the last covered ring to the rim: 0.8
  // leaves a narrow border, 0.3 colours the outer seven tenths of that stretch.
  const outerNormals = normals(last, -1);
  // The piping folds around the edge.
  const hem = (covered.at(-1) ?? rim).map((point, k) => lerpPoint(point, rim[k] ?? point, piping));
  // From the top bands to the underside, its piping and the narrow side. Neighbouring strips take
  // the same points where they meet, so no gap opens; separate strips keep the colours sharp.
  return [
    ...bands.map((color, ring) =>
      gridSurfaceByNormals([points(ring), points(ring + 1)], [normals(ring, 1), normals(ring + 1, 1)], color),
    ),
    gridSurfaceByNormals([...covered, hem], [...coveredNormals, outerNormals], underside),
    gridSurfaceByNormals([hem, rim], [outerNormals, outerNormals], edge),
    gridSurfaceByNormals([points(last), rim], [outward, outward], edge),
  ];
}

/**
 * The radius of 0.4 reaches past the innermost brim ring at 0.36, so the brim starts hidden inside
 * the crown.
 */
const hatCrown = (height: number): BufferGeometry =>
  coloredMesh(shellZone(0.4, [18, 6], [0, RIGHT_ANGLE]), BLACK, { sy: height });

/** Low and wide at three corners, short and turned up between them. */
const tricornProfile: BrimProfile = (azimuth) => {
  // Runs from 1 at a corner to 0 halfway between two. Corners are at azimuth 0 and a third of a
  // turn to either side, so one points forward. It can't fall below 0, which the fractional powers
  // below rely on.
  const corner = (1 + Math.cos(3 * azimuth)) / 2;
  const reach = 0.5 + 0.24 * corner ** 0.6;
  const rise = 0.05 + 0.25 * (1 - corner) ** 0.8;
  // At a corner the edge comes to radius 0.77 and height 0.05. Between corners it is 0.46 and 0.3,
  // inside the second ring at 0.47, so the turned-up side leans towards the crown.
  const edge = reach + 0.03 * corner - 0.04 * (1 - corner);
  return [
    [0.36, 0],
    [reach - 0.03, 0.02 + 0.06 * rise],
    [edge - 0.012 * (1 - corner), rise - 0.045],
    [edge, rise],
  ];
};

function skullAndBones(): BufferGeometry[] {
  // The knobs sit 0.16 from the middle of a bone that leans by 0.75: 0.16 * sin 0.75 = 0.1091 and
  // 0.16 * cos 0.75 = 0.1171. A new lean needs new values for both.
  const bones = SIDES.flatMap((lean) => [
    coloredMesh(boxPrim(0.03, 0.04, 0.3), BONE, { x: -0.02, y: -0.01, rx: 0.75 * lean }),
    ...SIDES.map((end) =>
      coloredMesh(spherePrim(0.042, 6, 4), BONE, {
        x: -0.02,
        y: -0.01 - 0.1091 * lean * end,
        z: 0.1171 * end,
        rx: 0.75 * lean,
        sx: 0.45,
        sy: 1.15,
        sz: 1,
      }),
    ),
  ]);
  const parts = [
    coloredMesh(spherePrim(0.105, 10, 7), BONE, { y: 0.02, sx: 0.5, sy: 1, sz: 0.95 }),
    coloredMesh(boxPrim(0.05, 0.06, 0.12), BONE, { x: 0.005, y: -0.08 }),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.034, 7, 5), BLACK, { x: 0.046, y: 0.025, z: 0.042 * side, sx: 0.5 }),
    ),
    coloredMesh(boxPrim(0.02, 0.022, 0.08), BLACK, { x: 0.035, y: -0.085 }),
    ...bones,
  ];
  // Just outside the front of the crown, tipped back with its curve. The front corner of the brim
  // rises only to 0.05 and leaves the emblem in view.
  return placeParts(parts, { x: 0.356, y: 0.187, rz: 0.4 });
}

export function tricornHat(): BufferGeometry[] {
  return [
    hatCrown(0.98),
    ...tricornBrim(tricornProfile, 36, 0.03, [BLACK, BLACK, GOLD], BLACK, GOLD, [0, 1, 2, 3], 0.3),
    ...skullAndBones(),
  ];
}

/** Flat, but turned up on the weapon side. */
const plumedProfile: BrimProfile = (azimuth) => {
  // Cutting off the negative half is needed, since a negative number to the power 2.5 is NaN. The
  // result is 1 at azimuth π / 2, the weapon side, and 0 on the whole off side.
  const up = Math.max(0, Math.sin(azimuth)) ** 2.5;
  const edge = 0.63 - 0.03 * up;
  // The square keeps the brim level near the crown and bends it towards the edge. On the weapon
  // side the edge is at radius 0.6 and height 0.5; on the off side it droops to -0.06 at radius
  // 0.63.
  return [0, 0.45, 0.85, 1].map((u) => [0.36 + (edge - 0.36) * u, u * u * (0.5 * up - 0.06 * (1 - up))] as const);
};

function plume(tip: PartColor): BufferGeometry[] {
  // The plume starts on the off side, away from the turned-up brim, and sweeps backward.
  const [root, bend, end]: readonly [Point3, Point3, Point3] = [
    [0.1, 0.1, -0.34],
    [-0.22, 0.54, -0.6],
    [-0.72, 0.3, -0.52],
  ];
  // Blending the two blends gives a quadratic curve: it starts at `root`, ends at `end` and is
  // only drawn towards `bend`.
  const curve = (t: number): Vector3 => new Vector3(...lerpPoint(lerpPoint(root, bend, t), lerpPoint(bend, end, t), t));
  // The way the plume's upper face should look. The two cross products below take from it what is
  // at right angles to the path, so it must not run parallel to the path anywhere.
  const lean = new Vector3(-0.15, 0.6, -1).normalize();
  const spine = Array.from({ length: 15 }, (_, k) => {
    const t = k / 14;
    // Direction of the path from two points close by. The limits keep both on the curve, so at the
    // ends the difference is one-sided; normalizing evens out the shorter step.
    const along = curve(Math.min(1, t + 0.01))
      .sub(curve(Math.max(0, t - 0.01)))
      .normalize();
    const across = along.clone().cross(lean).normalize();
    const up = across.clone().cross(along).normalize();
    // The sine's argument stays between 0.06π and 0.96π, so the power is safe from negative values
    // and the ends stay blunt: half the width is about 0.07 at the root, 0.17 near the middle and
    // 0.05 at the tip.
    return { t, at: curve(t), across, up, half: 0.17 * Math.sin(Math.PI * (0.06 + 0.9 * t)) ** 0.55 };
  });
  const edge = (side: number, sink: number, from: number, to: number): Point3[] =>
    spine.slice(from, to + 1).map(({ t, at: centre, across, up, half }) => {
      // The middle row lies above the two side rows, which arches the feather; the arch gets
      // flatter towards the tip.
      const rise = (side ? -0.02 : 0.02 * (1 - 0.7 * t)) - sink;
      // The clone matters: `addScaledVector` changes its vector, and the same centres serve
      // several rows, both faces and both stretches.
      return centre
        .clone()
        .addScaledVector(across, half * side)
        .addScaledVector(up, rise)
        .toArray();
    });
  const stretch = (from: number, to: number, color: PartColor): BufferGeometry[] =>
    [1, -1].map((face) => {
      // The lower face uses the same rows, 0.012 further down, with its normals reversed.
      const normals = spine.slice(from, to + 1).map(({ up }): Point3 => [up.x * face, up.y * face, up.z * face]);
      const rows = [-1, 0, 1].map((side) => edge(side, face > 0 ? 0 : 0.012, from, to));
      return gridSurfaceByNormals(rows, [normals, normals, normals], color);
    });
  // Both stretches include sample 8, so the pale part and the coloured tip meet without a gap.
  return swayAlong([...stretch(0, 8, 0xf8f2e4), ...stretch(8, 14, tip)], root, end, 1.5);
}

export function plumedHat(band: PartColor, tip: PartColor): BufferGeometry[] {
  return [
    hatCrown(0.85),
    coloredMesh(openCylinderPrim(0.405, 0.415, 0.09, 20), band, { y: 0.05 }),
    ...tricornBrim(plumedProfile, 24, 0.024, [BLACK, BLACK, GOLD], BLACK, GOLD, [0, 1, 3]),
    ...plume(tip),
  ];
}

// Parrot

export function parrot(): BufferGeometry[] {
  const [green, blue, red] = [0x2fb04a, 0x2a6ad8, 0xe0302a];
  const feather = (): BufferGeometry => conePrim(0.055, 0.42, 5);
  // Kept apart from the body because only the tail goes through `swayHanging`. The turn of 2.55
  // points the feathers down and backward.
  const tail = [
    coloredMesh(feather(), blue, { x: -0.2, y: -0.08, z: -0.035, rz: 2.55, sx: 1, sy: 1, sz: 0.5 }),
    coloredMesh(feather(), 0x1aa6a0, { x: -0.2, y: -0.05, z: 0.035, rz: 2.55, sx: 1, sy: 1, sz: 0.5 }),
  ];
  return [
    coloredMesh(spherePrim(0.15, 10, 7), green, { x: -0.02, y: 0.17, sy: 1.3, rz: 0.25 }),
    coloredMesh(spherePrim(0.125, 10, 7), red, { x: 0.04, y: 0.38 }),
    coloredMesh(conePrim(0.05, 0.12, 6), 0xf6e6a0, { x: 0.17, y: 0.36, rz: -2 }),
    coloredMesh(spherePrim(0.035, 6, 4), 0x3a3030, { x: 0.135, y: 0.32 }),
    ...SIDES.flatMap((side) => [
      coloredMesh(spherePrim(0.045, 7, 5), 0xffffff, { x: 0.1, y: 0.42, z: 0.07 * side }),
      coloredMesh(spherePrim(0.024, 5, 4), 0x111111, { x: 0.13, y: 0.425, z: 0.08 * side }),
      coloredMesh(spherePrim(0.11, 8, 5), blue, {
        x: -0.05,
        y: 0.15,
        z: 0.11 * side,
        sx: 0.6,
        sy: 1.25,
        sz: 0.3,
        rz: 0.3,
      }),
    ]),
    ...swayHanging(tail, 1.2),
  ];
}

// Face

const EYE = 0.135;
/**
 * An elevation in radians, whereas `EYE` is a length. Dividing a length by `EGG_BODY.r` turns it
 * into an angle, as the `unit` constants below do: 0.135 / 0.58 is about 0.23.
 */
const EYE_UP = 0.34;

/** A black thread over the head, through spots on the egg. */
function patchStrap(
  path: readonly (readonly [elevation: number, azimuth: number])[],
  pieces: number,
): BufferGeometry[] {
  // Turns a share of the whole path into a leg and a position on it: with four points, 0.5 falls
  // halfway along the second leg. The limit on `i` lets 1 land on the last point. Blending angles
  // rather than positions makes the thread follow the egg. A path needs at least two points.
  const spot = (f: number): Point3 => {
    const u = f * (path.length - 1);
    const i = Math.min(path.length - 2, Math.floor(u));
    const [from = [0, 0], to = [0, 0]] = [path[i], path[i + 1]];
    return eggPoint(from[0] + (to[0] - from[0]) * (u - i), from[1] + (to[1] - from[1]) * (u - i), 0.012);
  };
  // Straight tubes that share their end points. Let `pieces` be a multiple of the number of legs,
  // as 6 is for 3, so that the path's corners fall on joints and aren't cut off.
  return Array.from({ length: pieces }, (_, k) =>
    tubeBetween(spot(k / pieces), spot((k + 1) / pieces), 0.016, 0.016, BLACK, 5),
  );
}

function eyePatch(): BufferGeometry[] {
  const unit = EYE / EGG_BODY.r;
  const patch = alongX(cylinderPrim(1.05 * EYE, 0.95 * EYE, 0.04, 12));
  // The patch mirrors the open eye at azimuth 0.36. One thread runs up across the brow, the other
  // around the off side to the back, and both end at elevation 0.8.
  return [
    coloredMesh(patch, BLACK, { ...eggSpot(EYE_UP, -0.36, 0.005), sy: 1.05 }),
    ...patchStrap(
      [
        [EYE_UP + 0.7 * unit, -0.36 + 0.5 * unit],
        [0.8, 0.2],
      ],
      4,
    ),
    ...patchStrap(
      [
        [EYE_UP + 0.1 * unit, -0.36 - 0.95 * unit],
        [0.5, -1.25],
        [0.66, -1.9],
        [0.8, -2.5],
      ],
      6,
    ),
  ];
}

function pirateMouth(lash: boolean): BufferGeometry[] {
  const up = lash ? 0.05 : 0.02;
  const width = lash ? 0.1 : 0.115;
  const unit = 1 / EGG_BODY.r;
  // Elevation, azimuth and distance from the egg, derived from the width so that the gold tooth
  // keeps its place in the wider and the narrower grin. The positive azimuth puts it on the weapon
  // side.
  const tooth: Point3 = [up - 0.17 * width * unit, 0.45 * width * unit, 0.32 * width - 0.006];
  const parts = [
    ...eggGrin(up, width, lash ? 0x8a1c26 : 0x5a1e1e),
    eggBox([0.026, 0.3 * width, 0.3 * width], GOLD, tooth),
  ];
  if (!lash) return parts;
  const lips = eggSpot(up - 0.05 * width * unit, 0, 0.006);
  return [
    ...parts,
    arcTorus(0.95 * width, 0.018, 0xc0283a, lips, true, 0.85 * Math.PI),
    coloredMesh(spherePrim(0.016, 5, 4), LASH, eggSpot(0.1, 0.32, 0.004)),
  ];
}

/** One eye, on the weapon side. */
export function pirateFace(lash: boolean): BufferGeometry[] {
  const unit = EYE / EGG_BODY.r;
  const browSize: Point3 = [0.4 * EYE, 0.34 * (lash ? 0.75 : 1.15) * EYE, 1.7 * EYE];
  const browColor = lash ? HILT : BEARD;
  // The factor `k` moves a lash outward: the one at 0.9 sits further from the nose, lower and more
  // tilted than the one at 0.55.
  const lashes = [0.55, 0.9].map((k) =>
    eggBox(
      [0.014, 0.36 * EYE, 0.022],
      LASH,
      [EYE_UP + unit * (0.82 - 0.3 * k), 0.36 + 0.8 * k * unit, 0.12 * EYE],
      0.5 + 0.7 * k,
    ),
  );
  // Flattened balls sunk into the egg: 0.081 * 0.12 is a depth of about 0.01, of which 0.006 is
  // below the surface, so only a thin oval stands out.
  const blush = SIDES.map((side) =>
    coloredMesh(spherePrim(0.6 * EYE, 8, 5), 0xf08a7a, {
      ...eggSpot(EYE_UP - 1.6 * unit, side * (0.36 + 1.3 * unit), -0.006),
      sx: 0.12,
      sy: 0.6,
      sz: 1.35,
    }),
  );
  return [
    ...eggEye({ up: EYE_UP, around: 0.36, eye: EYE, iris: 0x1a1410, gaze: [-0.2, -0.1], glint: [-0.2, -0.28] }),
    slyLid(EGG_BODY, EYE_UP, 0.36, EYE, SKIN, 0.2, 0.05),
    ...eyePatch(),
    eggBox(browSize, browColor, [EYE_UP + 1.5 * unit, 0.36, 0.05 * EYE], -0.35),
    eggBox(browSize, browColor, [EYE_UP + 1.75 * unit, -0.36, 0.05 * EYE], -0.15),
    ...(lash ? [...lashes, ...blush] : []),
    coloredMesh(spherePrim(0.075, 8, 6), hexScale(SKIN, 0.92), eggSpot(0.17, 0, 0.01)),
    ...pirateMouth(lash),
  ];
}

/** Beads on its two braids, the weapon side first. */
export function pirateBeard(
  color: PartColor,
  beads: readonly [PartColor, PartColor],
  [radius, length, y]: Point3 = [0.145, 0.3, 0.475],
): BufferGeometry[] {
  return [
    coloredMesh(conePrim(radius, length, 12).rotateZ(Math.PI), color, { x: 0.555, y, sx: 0.5, sy: 1, sz: 0.92 }),
    coloredMesh(spherePrim(1, 14, 9), color, { x: 0.55, y: 0.585, sx: 0.1, sy: 0.115, sz: 0.17 }),
    ...SIDES.flatMap((side) => {
      // Shape and tilt go into the geometry itself, since the placement is left to `eggSpot`.
      // Multiplying by `side` makes the two halves of the moustache mirror each other.
      const lock = spherePrim(0.1, 8, 5)
        .scale(0.5, 0.55, 1.5)
        .rotateX(-0.45 * side);
      return [
        tubeBetween([0.6, 0.5, 0.07 * side], [0.625, 0.41, 0.08 * side], 0.028, 0.022, color, 6),
        coloredMesh(spherePrim(0.032, 6, 4), beads[side > 0 ? 0 : 1], { x: 0.63, y: 0.395, z: 0.08 * side }),
        coloredMesh(lock, color, eggSpot(0.09, 0.15 * side)),
      ];
    }),
  ];
}

export function pirateCurls(color: PartColor): BufferGeometry[] {
  // Elevation, radius and extra azimuth of the curls on one side, from the top down; they get
  // smaller as they descend, and `side` mirrors them.
  const curls: readonly Point3[] = [
    [0.3, 0.115, 0],
    [0.08, 0.1, 0.05],
    [-0.12, 0.082, 0.02],
  ];
  // Hair over the back of the head, 1.15 to either side of straight back. It ends at polar 1.7,
  // the angle at which the coat begins.
  return [
    eggShell(0.6, [12, 5], color, [0.75, 1.7], [Math.PI - 1.15, Math.PI + 1.15]),
    ...SIDES.flatMap((side) =>
      curls.map(([up, radius, around]) =>
        coloredMesh(spherePrim(radius, 8, 6), color, {
          ...eggSpot(up, side * (1.95 + around), 0.5 * radius),
          sy: 1.12,
        }),
      ),
    ),
  ];
}

// Clothes

export function lapel(side: number, color: PartColor): BufferGeometry {
  const cuts: readonly (readonly [polar: number, width: number])[] = [
    [1.68, 0.36],
    [1.9, 0.24],
    [2.15, 0.1],
    [2.36, 0],
  ];
  // Taken midway between the inner edge at 0.46 and the outer at 0.5 + width, and shared by both.
  // On an ellipsoid 1.21 times as tall, the normal's upward part shrinks by 1 / 1.21², about 0.7.
  const normals = cuts.map(([polar, width]): Point3 => {
    const [x, y, z] = coatPoint(polar, (side * (0.96 + width)) / 2);
    return [x, (y - EGG_BODY.y) * 0.7, z];
  });
  // The small offsets lift the lapel off the coat, so that the two surfaces don't flicker through
  // each other.
  const inner = cuts.map(([polar]) => coatPoint(polar, 0.46 * side, 0.016));
  const outer = cuts.map(([polar, width]) => coatPoint(polar, (0.5 + width) * side, 0.018));
  return gridSurfaceByNormals([inner, outer], [normals, normals], color);
}

/** Knotted on the off side. */
export function waistSash(color: PartColor): BufferGeometry[] {
  const knot = coatPoint(2.1877, -0.75, 0.07);
  return [
    coloredMesh(new TorusGeometry(0.515, 0.058, 6, 22), color, { y: 0.36, rx: RIGHT_ANGLE, sx: 1, sy: 1, sz: 1.2 }),
    coloredMesh(spherePrim(0.065, 7, 5), color, at(knot)),
    ...[0.2, -0.22].map((turn) =>
      tubeBetween([knot[0], knot[1] - 0.03, knot[2]], coatPoint(2.3377, -0.75 + turn, 0.05), 0.042, 0.026, color, 6),
    ),
  ];
}

function clothes(coat: number, sash: number): BufferGeometry[] {
  const light = hexLighten(coat, 0.2);
  // Reaches to azimuth 0.55 while the coat opens at 0.5, and has a smaller radius, so its borders
  // are tucked under the coat. Shirt and trousers meet at polar 2.37.
  const front = (radius: number, color: number, polar: readonly [number, number]): BufferGeometry =>
    eggShell(radius, [6, 4], color, polar, [-0.55, 0.55], 1.21);
  // Half the collar's gap at the front. A cylinder counts its angle from +z towards +x, so the
  // start of 0.95 - 1.5π is azimuth -0.95; the sweep then goes around the back to +0.95.
  const open = 0.95;
  return [
    eggShell(0.6, [18, 7], coat, [1.7, Math.PI], [0.5, 2 * Math.PI - 0.5], 1.21),
    front(0.59, 0xf6f0e2, [1.75, 2.37]),
    front(0.585, 0x3a2c26, [2.37, Math.PI]),
    ...SIDES.flatMap((side) => [
      lapel(side, light),
      coloredMesh(spherePrim(0.032, 7, 5), GOLD, at(coatPoint(2, 0.82 * side, 0.012))),
    ]),
    coloredMesh(
      openCylinderPrim(0.635, 0.6, 0.13, 18, open - 1.5 * Math.PI, 2 * (Math.PI - open)),
      hexScale(coat, 0.75),
      { y: 0.71 },
    ),
    ...waistSash(sash),
  ];
}

export function cutlassHilt(sheath: PartColor, guard: PartColor, grip: PartColor): BufferGeometry[] {
  // Sheath, guard and grip follow one slanting line on the off side, near z = -0.52.
  return [
    tubeBetween([0.24, 0.44, -0.52], [-0.22, 0.2, -0.53], 0.045, 0.032, sheath, 7),
    coloredMesh(shellZone(0.075, [10, 3], [0, RIGHT_ANGLE]), guard, { x: 0.25, y: 0.45, z: -0.52, rz: -0.95 }),
    tubeBetween([0.27, 0.47, -0.52], [0.35, 0.53, -0.52], 0.025, 0.025, grip, 6),
  ];
}

export function bandana(color: PartColor): BufferGeometry[] {
  const tails: readonly (readonly [number, number])[] = [
    [-0.03, 0.35],
    [0.04, 0.15],
  ];
  // The egg's radius is about 0.35 at the band's upper edge and 0.44 at its lower one, so the
  // cloth stands some 0.02 clear of the skin.
  return [
    coloredMesh(openCylinderPrim(0.372, 0.456, 0.1, 22), color, { y: 1.285 }),
    coloredMesh(spherePrim(0.07, 7, 5), color, { x: -0.3, y: 1.27, z: -0.3 }),
    ...tails.map(([dz, rz]) =>
      coloredMesh(boxPrim(0.025, 0.22, 0.075), color, { x: -0.36, y: 1.15, z: -0.3 + dz, rz, rx: -4 * dz }),
    ),
  ];
}

/** A boot, and a peg with a ring. */
export function pirateLegs(boot: PartColor, ring: PartColor, peg: PartColor): BufferGeometry[] {
  const pegLeg = [
    tubeBetween([0.05, 0, 0.25], [0.05, 0.3, 0.25], 0.045, 0.075, peg, 8),
    coloredMesh(openCylinderPrim(0.055, 0.055, 0.04, 8), ring, { x: 0.05, y: 0.035, z: 0.25 }),
  ];
  // The peg stands on the weapon side and needs the feet's tag to move with them when the hero
  // walks.
  return [eggFoot(-1, boot), ...tagLimb(LIMB_FEET, pegLeg)];
}

export function pirateEarring(lash: boolean, color: PartColor): BufferGeometry {
  const ring = facingX(new TorusGeometry(lash ? 0.085 : 0.075, 0.018, 5, 14));
  // `ry` comes after the spread on purpose: it replaces the turn that `eggSpot` may bring, so the
  // ring looks further forward than the spot at azimuth -1.42 does.
  return coloredMesh(ring, color, { ...eggSpot(-0.02, -1.42, 0.03), ry: 1.07 });
}

export function pirateBody(color: number, lash = false): BodyBuild {
  const coat = pirateTrim(color);
  // The same lightening as for the lapels in `clothes`, so that the cuffs match them; change both
  // together.
  const light = hexLighten(coat, 0.2);
  const p = [
    eggShell(0.58, [16, 7], SKIN, [0.55, 1.95]),
    ...clothes(coat, sashColor(color)),
    ...cutlassHilt(LEATHER, GOLD, HILT),
    ...pirateLegs(LEATHER, 0x8a929e, WOOD),
    ...cuffedHand(EGG_HAND, SKIN, light, [0.12, 0.1]),
    ...cuffedHand(OFF_HAND, SKIN, light, [0.12, 0.1]),
    ...pirateFace(lash),
    ...(lash ? pirateCurls(HAIR) : pirateBeard(BEARD, [GOLD, RED])),
    pirateEarring(lash, GOLD),
    ...bandana(RED),
    ...placeParts(lash ? plumedHat(light, coat) : tricornHat(), { y: 1.325, rz: lash ? 0.06 : 0.04 }),
    ...placeParts(parrot(), { x: 0.02, y: 0.83, z: 0.6, rx: 0.12 }),
  ];
  // Hands that a view draws anew get the same skin and cuff colours as those built here.
  return { p, hands: { c: SKIN, s: light } };
}

// Weapon

export function pistolMesh(): BufferGeometry[] {
  const [brass, wood, iron] = [0xd8a840, 0x8a5226, 0x3a3f48];
  // One height for barrel, bands, muzzle and its rim, so that they stay on a common axis.
  const bore = { y: 0.015 };
  // The flare spans x 0.595 to 0.725 and overlaps the barrel's end at 0.61. The dark disc at 0.7
  // lies a little inside the mouth and passes for the bore, while the brass ring covers the
  // flare's edge.
  return [
    coloredMesh(alongX(cylinderPrim(0.034, 0.04, 0.5, 10)), iron, { ...bore, x: 0.36 }),
    coloredMesh(alongX(openCylinderPrim(0.085, 0.038, 0.13, 12)), brass, { ...bore, x: 0.66 }),
    coloredMesh(facingX(new TorusGeometry(0.08, 0.014, 5, 14)), brass, { ...bore, x: 0.725 }),
    coloredMesh(facingX(new CircleGeometry(0.07, 12)), 0x15151a, { ...bore, x: 0.7 }),
    ...[0.27, 0.48].map((x) => coloredMesh(alongX(openCylinderPrim(0.047, 0.047, 0.03, 10)), brass, { ...bore, x })),
    coloredMesh(boxPrim(0.34, 0.06, 0.07), wood, { x: 0.14, y: -0.02 }),
    coloredMesh(boxPrim(0.12, 0.24, 0.075), wood, { x: -0.06, y: -0.1, rz: -0.6 }),
    coloredMesh(boxPrim(0.08, 0.1, 0.07), 0x5a3418, { x: -0.13, y: -0.2, rz: -0.9 }),
    coloredMesh(spherePrim(0.06, 8, 5), brass, { x: -0.16, y: -0.22 }),
    coloredMesh(boxPrim(0.12, 0.05, 0.08), 0x8a929e, { x: 0.04, y: 0.02 }),
    coloredMesh(boxPrim(0.03, 0.09, 0.025), iron, { y: 0.08, rz: 0.5 }),
    coloredMesh(boxPrim(0.035, 0.025, 0.03), 0x9a8a70, { x: 0.035, y: 0.11 }),
    coloredMesh(new TorusGeometry(0.045, 0.01, 5, 10, Math.PI), brass, { x: 0.07, y: -0.05, rz: Math.PI }),
  ];
}
