/*
 * Builds a ghost's body as a list of coloured geometry parts, plus the colours of its two hands.
 * The class colour is turned into a pale sheet tone and a stronger accent, which are handed down
 * to the builders of sheet, hat, arms and face. Curved surfaces are described as rings of vertices
 * and stitched into triangles by one shared routine. Sheet dome and face are both placed from the
 * same body ellipsoid, so changing it moves them together. Nothing is kept between calls.
 */
import { BufferAttribute, BufferGeometry, TorusGeometry, Vector3 } from 'three';
import { clamp01, smoothstep } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  headPoint,
  layBetween,
  lerpPoint,
  linearColor,
  loosened,
  type PartColor,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { blinkMark, swayAlong, swayHanging } from '../vertexkit';
import {
  type BodyBuild,
  extrudedProfile,
  GHOST_BODY,
  LIMB_HANDS,
  openCylinderPrim,
  type Profile,
  retone,
  ultraGlow,
} from './parts';

/** A bed sheet that haunts: a bent witch's hat, and an iron ball on the wrist. */

const HAT = 0x6a34c0;
const HAT_UNDERSIDE = 0x4e2496;
const GOLD = 0xf2c23e;
const IRON = 0x4a4a56;
const INK = 0x1a1426;
const GLOW = 1.6;

// Smooth bodies of rings

interface RingVertex {
  readonly at: Point3;
  readonly color: PartColor;
}

/** Joins rings of equal counts, or of one vertex for a tip, into one smoothly shaded part. */
export function joinRings(rings: readonly (readonly RingVertex[])[]): BufferGeometry {
  const vertices = rings.flat();
  const order: number[] = [];
  let start = 0;
  for (let k = 0; k + 1 < rings.length; k++) {
    // Each step j spans a quad between two rings, and the modulo closes the last one onto the
    // first without a seam. A ring of one vertex would flatten one of the two triangles, so that
    // one is skipped: a tip beside 24 vertices gives 24 triangles, two rings of 24 give 48.
    const [near, far] = [rings[k]?.length ?? 0, rings[k + 1]?.length ?? 0];
    const next = start + near;
    for (let j = 0; j < Math.max(near, far); j++) {
      const [a, a1] = [start + (j % near), start + ((j + 1) % near)];
      const [b, b1] = [next + (j % far), next + ((j + 1) % far)];
      if (near > 1) order.push(a, a1, b);
      if (far > 1) order.push(a1, b1, b);
    }
    start = next;
  }
  const floats = (values: number[]): BufferAttribute => new BufferAttribute(new Float32Array(values), 3);
  const surface = new BufferGeometry().setIndex(order);
  surface.setAttribute('position', floats(vertices.flatMap(({ at }) => at)));
  surface.setAttribute('color', floats(vertices.flatMap(({ color }) => linearColor(color))));
  // Has to run while the triangles still share vertices through the index, since that sharing is
  // what averages the normals into smooth shading.
  surface.computeVertexNormals();
  const part = loosened(surface);
  // One zero for each index entry, as the loosened part has a vertex of its own for every triangle
  // corner.
  return part.setAttribute('mat', new BufferAttribute(new Float32Array(order.length), 1));
}

/** A profile from the top down, turned around the y axis; both functions get the ring and the azimuth. */
export function ringSurface(
  profile: Profile,
  around: number,
  position: (ring: number, azimuth: number) => Point3,
  color: (ring: number, azimuth: number, height: number) => PartColor,
): BufferGeometry {
  return joinRings(
    profile.map(([radius], k) =>
      Array.from({ length: radius === 0 ? 1 : around }, (_, j) => {
        // A radius of exactly 0 gives a single vertex at azimuth 0. Colour is asked for after
        // position, so it sees the height the vertex was moved to, not the one in the profile.
        const azimuth = (2 * Math.PI * j) / around;
        const at = position(k, azimuth);
        return { at, color: color(k, azimuth, at[1]) };
      }),
    ),
  );
}

/** A ring across a path; `flat` presses it from above. */
export function ringAcross(centre: Point3, along: Vector3, radius: number, sides: number, flat = 1): Point3[] {
  if (radius === 0) return [centre];
  const side = new Vector3().crossVectors(along, new Vector3(0, 0, 1));
  // A path running along z has no cross product with z, so x stands in; normalizing the zero
  // vector would collapse the ring's width.
  if (side.lengthSq() < 1e-6) side.set(1, 0, 0);
  side.normalize();
  const up = new Vector3().crossVectors(along, side).normalize();
  return Array.from({ length: sides }, (_, j): Point3 => {
    const a = (2 * Math.PI * j) / sides;
    const [u, v] = [radius * Math.cos(a), radius * Math.sin(a) * flat];
    return [centre[0] + side.x * u + up.x * v, centre[1] + side.y * u + up.y * v, centre[2] + side.z * u + up.z * v];
  });
}

export function multiplyColor(a: PartColor, b: PartColor): Point3 {
  // Multiplies linear channels, so a white tint leaves the colour as it is.
  const [[r, g, bl], [r2, g2, b2]] = [linearColor(a), linearColor(b)];
  return [r * r2, g * g2, bl * b2];
}

/** The difference of its strongest and weakest channel: near 0 for greys. */
export function colorSpread(color: PartColor): number {
  const channels = linearColor(color);
  return Math.max(...channels) - Math.min(...channels);
}

// Sheet

/** Moves the lower rings back, so that the sheet trails. */
function lean(y: number): number {
  // t is 0 from y 0.95 upwards and 1 at y 0.1. The sine first bulges the sheet slightly towards
  // +x, about 0.018 at y 0.525, before the square term wins and gives -0.13 at y 0.1.
  const t = Math.min(1.2, Math.max(0, (0.95 - y) / 0.85));
  return 0.05 * Math.sin(Math.PI * Math.min(t, 1)) - 0.13 * t * t;
}

/** How deep in a fold an azimuth is. */
function foldAt(azimuth: number): number {
  const depth = [0.8, -0.8, 2.25, -2.25, Math.PI].map((fold) => {
    // Wraps the difference into -π to π, so that the fold at π reaches evenly to both sides of the
    // seam. An azimuth 0.16 away from a fold still has about 0.37 of its depth.
    const off = Math.atan2(Math.sin(azimuth - fold), Math.cos(azimuth - fold));
    return Math.exp(-((off / 0.16) ** 2));
  });
  return Math.max(...depth);
}

/**
 * Index in the sheet profile of the widest ring, the lower edge. Rings after it form the
 * underside, so adding or removing a ring above it means changing this number too.
 */
const HEM = 8;

function sheetProfile(lash: boolean): Profile {
  // Angles from the pole of the body ellipsoid, so the dome follows the surface on which the face
  // is placed. The profile's last point lies above the hem, which leaves the sheet hollow below.
  const dome = [56, 73, 89].map((degrees) => {
    const a = (degrees * Math.PI) / 180;
    return [GHOST_BODY.r * Math.sin(a), GHOST_BODY.y + GHOST_BODY.ry * Math.cos(a)] as const;
  });
  const hem: Profile = lash
    ? [
        [0.56, 0.45],
        [0.63, 0.28],
        [0.69, 0.13],
        [0.6, 0.11],
      ]
    : [
        [0.55, 0.45],
        [0.64, 0.27],
        [0.73, 0.12],
        [0.62, 0.1],
      ];
  return [[0, 1.63], ...dome, [0.53, 0.88], [0.5, 0.66], ...hem, [0, 0.26]];
}

function ghostSheet(color: PartColor, lash: boolean): BufferGeometry {
  const profile = sheetProfile(lash);
  // The scallop count must suit the number of vertices around: 20 for 10 scallops alternates wave
  // between 0 and 1, and 24 for 8 repeats 0, 0.75, 0.75. A count equal to the vertices would
  // sample the same phase everywhere and show no scallops.
  const [scallops, swing, drop] = lash ? [10, 0.03, 0.02] : [8, 0.075, 0.075];
  const hemWeight = (k: number): number => (k === HEM ? 1 : k === HEM - 1 ? 0.35 : k === HEM + 1 ? 0.8 : 0);
  // Folds fade in from y 0.95 and reach full depth at 0.55, which keeps the head smooth.
  const foldDepth = (azimuth: number, y: number): number => foldAt(azimuth) * clamp01((0.95 - y) / 0.4);
  const [plain, shade, underside, fold] = [0xffffff, 0xd6dff4, 0xa8b4d8, 0xc4cee8].map((tint) =>
    multiplyColor(color, tint),
  ) as [Point3, Point3, Point3, Point3];
  return ringSurface(
    profile,
    lash ? 20 : 24,
    (k, azimuth) => {
      const [r = 0, y = 0] = profile[k] ?? [];
      const wave = (Math.cos(scallops * azimuth + Math.PI) + 1) / 2;
      const u = hemWeight(k);
      const folded = k <= HEM ? foldDepth(azimuth, y) : 0;
      // Without lash, the hem at azimuth 0 has wave 0 and shrinks from 0.73 to about 0.675 at y
      // 0.12. The next vertex has wave 0.75, so it flares to about 0.757 before folds and hangs
      // down to about 0.071.
      const radius = r * (1 + swing * u * (2 * wave - 1)) * (1 - 0.045 * folded);
      return [radius * Math.cos(azimuth) + lean(y), y - drop * u * wave ** 1.5, radius * Math.sin(azimuth)];
    },
    (k, azimuth, y) => {
      if (k > HEM) return underside;
      // Shade begins below y 0.9 and is complete at 0.15; the fold tint is laid over it.
      const shaded = lerpPoint(plain, shade, smoothstep(0, 0.75, 0.9 - y));
      const g = foldDepth(azimuth, y);
      return g > 0.05 ? lerpPoint(shaded, fold, 0.8 * g) : shaded;
    },
  );
}

function ruffle(): BufferGeometry {
  // Starts at 0.615, just outside the lash sheet at that height, and uses the same lean so that it
  // follows the sheet back.
  const profile: Profile = [
    [0.615, 0.33],
    [0.73, 0.19],
    [0.8, 0.08],
  ];
  return ringSurface(
    profile,
    32,
    (k, azimuth) => {
      const [r = 0, y = 0] = profile[k] ?? [];
      // The waves grow from nothing at the top ring to full strength at the lowest, so the ruffle
      // joins the sheet evenly.
      const [out, wave] = [k / 2, Math.cos(8 * azimuth)];
      const radius = r + 0.04 * out * wave;
      return [radius * Math.cos(azimuth) + lean(y), y - 0.025 * out * (wave / 2 + 0.5), radius * Math.sin(azimuth)];
    },
    (k) => (k < 2 ? 0xd8c6f4 : 0xc6b0ea),
  );
}

// Hat

function star(radius: number, depth: number, color: PartColor): BufferGeometry {
  const outline = Array.from({ length: 10 }, (_, i) => {
    // Ten points switch between the full and 0.45 of the radius, beginning at a right angle so
    // that one tip points up.
    const [r, a] = [i % 2 ? 0.45 * radius : radius, RIGHT_ANGLE + (i * Math.PI) / 5];
    return [r * Math.cos(a), r * Math.sin(a)] as const;
  });
  return extrudedProfile(outline, depth, color, { ry: RIGHT_ANGLE });
}

function crown(): BufferGeometry {
  // The path rises, then bends over towards -x and droops; the final radius of 0 closes it in a
  // point.
  const path: readonly (readonly [...Point3, radius: number])[] = [
    [0, 0, 0, 0.43],
    [-0.01, 0.2, 0, 0.35],
    [-0.04, 0.38, 0.01, 0.27],
    [-0.1, 0.53, 0.02, 0.2],
    [-0.21, 0.62, 0.03, 0.14],
    [-0.34, 0.6, 0.04, 0.09],
    [-0.43, 0.5, 0.05, 0],
  ];
  return joinRings(
    path.map(([x, y, z, radius], i) => {
      // Each ring faces along the line between its neighbours, which makes the bend even. At the
      // ends the clamped index uses the point itself, so the first direction runs from point 0 to
      // point 1.
      const [from, to] = [path[Math.max(0, i - 1)], path[Math.min(path.length - 1, i + 1)]];
      if (!from || !to) return [];
      const along = new Vector3(to[0] - from[0], to[1] - from[1], to[2] - from[2]).normalize();
      return ringAcross([x, y, z], along, radius, 12).map((at) => ({ at, color: HAT }));
    }),
  );
}

/** Top and underside apart, so that the edge between them stays sharp. */
function brim(): BufferGeometry[] {
  const side = (profile: Profile, color: number): BufferGeometry =>
    ringSurface(
      profile,
      20,
      (k, azimuth) => {
        const [r = 0, y = 0] = profile[k] ?? [];
        // The ripple is 0 at radius 0.41, where the brim meets the crown, and reaches 0.03 at 0.7,
        // since 0.7 - 0.41 = 0.29.
        const wave = (0.03 * Math.sin(3 * azimuth + 0.6) * (r - 0.41)) / 0.29;
        return [r * Math.cos(azimuth), y + wave, r * Math.sin(azimuth)];
      },
      () => color,
    );
  // Both sides use this ring and the same ripple, so they meet without a gap. The underside lists
  // it first, running inwards, which turns its faces downwards.
  const edge = [0.7, -0.045] as const;
  return [side([[0.41, 0.035], [0.62, 0.015], edge], HAT), side([edge, [0.41, -0.005]], HAT_UNDERSIDE)];
}

function flower(): BufferGeometry[] {
  const petals = [0, 1, 2, 3, 4].map((k) => {
    const a = (2 * Math.PI * k) / 5;
    // Turning by the same angle that places the petal points its longer y axis away from the
    // middle.
    const at = { y: 0.05 * Math.cos(a), z: 0.05 * Math.sin(a), rx: a, sx: 0.35, sy: 1.25 };
    return coloredMesh(spherePrim(0.042, 6, 4), 0xfff4fa, at);
  });
  // Sits on the brim at azimuth -0.75; a turn of +0.75 about y faces the blossom outwards there.
  return placeParts([coloredMesh(spherePrim(0.03, 6, 4), 0xffcc40, { x: 0.02 }), ...petals], {
    x: 0.45 * Math.cos(-0.75),
    y: 0.08,
    z: 0.45 * Math.sin(-0.75),
    ry: 0.75,
  });
}

function ghostHat(accent: PartColor, lash: boolean): BufferGeometry[] {
  const gold = ultraGlow(GOLD, GLOW);
  const tip: Point3 = [-0.44, 0.47, 0.05];
  const bobble = coloredMesh(spherePrim(0.055, 7, 5), gold, { x: tip[0], y: tip[1], z: tip[2] });
  const ribbon = (side: number): BufferGeometry => {
    const at = { x: -0.45, y: -0.03, z: 0.07 * side, rz: -0.25, rx: 0.2 * side };
    return swayHanging(coloredMesh(boxPrim(0.025, 0.24, 0.085), accent, at), 1.5);
  };
  return [
    ...brim(),
    ...swayAlong([crown(), bobble], [0, 0.45, 0], tip, 1.5),
    coloredMesh(openCylinderPrim(0.405, 0.44, 0.11, 18), accent, { y: 0.075 }),
    ...SIDES.map(ribbon),
    ...placeParts([star(0.085, 0.03, gold)], { x: 0.44, y: 0.075, rx: 0.1 }),
    ...placeParts([star(0.05, 0.02, GOLD)], { x: 0.24, y: 0.33, z: 0.2, ry: -0.7, rz: 0.15 }),
    ...(lash ? flower() : []),
  ];
}

// Arms

const SHOULDER: Point3 = [0.02, 0.9, 0.36];

/** The off arm drags a ball that rests half in the ground. */
function ballAndChain(shoulder: Point3, hand: Point3): BufferGeometry[] {
  const ball: Point3 = [0.46, -0.05, -0.78];
  // The chain ends 0.18 above the centre of a ball of radius 0.15, just clear of its top, where a
  // small ring takes it up.
  const end: Point3 = [ball[0], ball[1] + 0.18, ball[2]];
  // The middle of the shackle, which spans 0.7 to 0.9 of the arm; the chain hangs from just below
  // it.
  const wrist = lerpPoint(shoulder, hand, 0.8);
  const start: Point3 = [wrist[0] + 0.02, wrist[1] - 0.12, wrist[2] - 0.04];
  const shackle = new TorusGeometry(0.105, 0.035, 5, 12).rotateX(RIGHT_ANGLE);
  const links = [0, 1, 2, 3].map((i) => {
    // Every second link is turned a quarter so that neighbours interlock. Each covers a quarter of
    // the chain and begins where the last one ended.
    const link = new TorusGeometry(0.05, 0.017, 4, 8).scale(1, 1.45, 1).rotateY(i % 2 ? RIGHT_ANGLE : 0);
    return coloredMesh(
      layBetween(link, lerpPoint(start, end, i / 4), lerpPoint(start, end, (i + 1) / 4)),
      i % 2 ? 0x6a6a78 : IRON,
    );
  });
  return [
    coloredMesh(layBetween(shackle, lerpPoint(shoulder, hand, 0.7), lerpPoint(shoulder, hand, 0.9)), IRON),
    ...links,
    coloredMesh(spherePrim(0.15, 10, 8), 0x34343e, { x: ball[0], y: ball[1], z: ball[2] }),
    coloredMesh(new TorusGeometry(0.04, 0.014, 4, 8), IRON, {
      x: end[0],
      y: end[1] - 0.01,
      z: end[2],
      ry: RIGHT_ANGLE,
    }),
  ];
}

function arms(color: PartColor): BufferGeometry[] {
  const offShoulder: Point3 = [SHOULDER[0], SHOULDER[1], -SHOULDER[2]];
  // Not a mirror of the other hand: it hangs lower, on the side of the ball.
  const offHand: Point3 = [0.24, 0.66, -0.58];
  const arm = (shoulder: Point3, hand: Point3): BufferGeometry[] => [
    tubeBetween(shoulder, hand, 0.17, 0.095, color, 10),
    coloredMesh(spherePrim(0.105, 8, 6), color, { x: hand[0], y: hand[1], z: hand[2] }),
  ];
  // The ball and chain carry the same limb tag as the arms, so they belong to whatever moves the
  // hands.
  return tagLimb(LIMB_HANDS, [
    ...arm(SHOULDER, [0.3, 0.8, 0.48]),
    ...arm(offShoulder, offHand),
    ...ballAndChain(offShoulder, offHand),
  ]);
}

// Face

interface GhostEye {
  readonly up: number;
  readonly radius: number;
  readonly height: number;
  readonly color: number;
}

/** Tall dark eyes with two highlights, as ghost and wisp have them. */
export function ghostEyes({ up, radius, height, color }: GhostEye): BufferGeometry[] {
  // Each eye is marked together with its highlights, so they blink as one. The highlight offsets
  // are not multiplied by side, so both eyes seem lit from the same direction.
  return SIDES.flatMap((side) =>
    blinkMark([
      coloredMesh(spherePrim(radius, 10, 7), color, {
        ...headPoint(GHOST_BODY, up, 0.3 * side, -0.02),
        sx: 0.5,
        sy: height,
      }),
      coloredMesh(spherePrim(0.033, 6, 4), 0xffffff, headPoint(GHOST_BODY, up + 0.095, 0.3 * side - 0.045, 0.03)),
      coloredMesh(spherePrim(0.016, 5, 4), 0xffffff, headPoint(GHOST_BODY, up - 0.075, 0.3 * side + 0.04, 0.03)),
    ]),
  );
}

function face(lash: boolean): BufferGeometry[] {
  // The tilt changes sign with the side, so the two lashes mirror each other.
  const lashTick = (side: number): BufferGeometry =>
    coloredMesh(boxPrim(0.02, 0.09, 0.018), INK, {
      ...headPoint(GHOST_BODY, 0.37, 0.43 * side, 0.008),
      rx: 0.8 * side,
    });
  return [
    ...ghostEyes({ up: 0.15, radius: 0.105, height: 1.45, color: INK }),
    ...(lash ? SIDES.map(lashTick) : []),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.075, 7, 5), 0xffb0c8, { ...headPoint(GHOST_BODY, -0.1, 0.56 * side, -0.02), sx: 0.3 }),
    ),
    coloredMesh(spherePrim(0.085, 8, 6), 0x3a1a34, { ...headPoint(GHOST_BODY, -0.22, 0, -0.012), sx: 0.4, sy: 1.25 }),
    coloredMesh(spherePrim(0.045, 7, 5), 0xff7a90, { ...headPoint(GHOST_BODY, -0.29, 0, 0.005), sx: 0.4, sz: 1.2 }),
  ];
}

export function ghostBody(color: number, lash = false): BodyBuild {
  // Keeps the saturation but lifts lightness to at least 0.86, so even a dark class colour gives a
  // pale sheet.
  const pale = retone(color, (saturation, lightness) => [saturation, Math.max(0.86, lightness)]);
  // A near grey has hardly any hue to strengthen, so it gets a fixed accent. Other colours are
  // held to a lightness of 0.42 to 0.58 and a saturation of at least 0.6: a lightness of 0.3
  // becomes 0.42.
  const accent =
    colorSpread(color) < 0.15
      ? 0x3fb8d0
      : retone(color, (saturation, lightness) => [
          Math.max(0.6, saturation),
          Math.min(0.58, Math.max(0.42, lightness)),
        ]);
  // Sheet and ruffle go through one sway call with the same two end points, so the ruffle stays on
  // the hem as it moves.
  const trailing = [ghostSheet(pale, lash), ...(lash ? [ruffle()] : [])];
  const p = [
    ...swayAlong(trailing, [0, 0.6, 0], [0, 0.08, 0]),
    ...placeParts(ghostHat(accent, lash), { x: -0.02, y: 1.42, rz: 0.1, rx: -0.07 }),
    ...arms(pale),
    ...face(lash),
  ];
  return { p, hands: { c: pale, s: pale } };
}
