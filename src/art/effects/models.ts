/*
 * Builds the low-poly models that effects throw, out of three's basic shapes. Each builder lists
 * parts with a colour and a pose, and `mergeColored` bakes them into one geometry with position,
 * normal and colour, the three attributes the projectile shader reads. Crystal and rock then pass
 * through `facet`, which relies on the merged result having no index, so that each run of three
 * corners is one triangle. Every call builds a new geometry, which then belongs to the caller.
 */
import {
  BoxGeometry,
  BufferGeometry,
  CircleGeometry,
  Color,
  ConeGeometry,
  CylinderGeometry,
  Euler,
  Float32BufferAttribute,
  IcosahedronGeometry,
  Matrix4,
  Quaternion,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from 'three';
import { RIGHT_ANGLE } from '../models/kit';

/** What flies: small models that look along +z, their tip at the origin, a colour at each corner. */

type Triple = readonly [x: number, y: number, z: number];

interface ColoredPart {
  /**
   * Only copied, never changed, so several parts may share one shape, as the vanes of the arrow
   * do.
   */
  readonly geo: BufferGeometry;
  readonly color: number;
  /**
   * Applied last, after scale and rotation, in the axes of the finished model.
   */
  readonly position?: Triple;
  /** Radians around x, y and z. */
  readonly rotation?: Triple;
  /**
   * Applied first, along the shape's own axes. The dagger's 0.3 on z therefore squeezes the
   * upright cone, and the turn around x then makes that its thin, vertical direction.
   */
  readonly scale?: Triple;
}

const THIRD = (2 * Math.PI) / 3;

/** One geometry of all parts, each triangle flat. */
function mergeColored(parts: readonly ColoredPart[]): BufferGeometry {
  const positions: number[] = [];
  const normals: number[] = [];
  const colors: number[] = [];
  const tone = new Color();
  const matrix = new Matrix4();
  for (const { geo, color, position = [0, 0, 0], rotation = [0, 0, 0], scale = [1, 1, 1] } of parts) {
    // Either way the result is a copy, since the matrix is applied in place and a shared shape
    // would carry its pose into the next part. Unsharing the corners is also what makes triangles
    // flat: `computeVertexNormals` averages over shared corners and has nothing to average here.
    const copy = geo.index ? geo.toNonIndexed() : geo.clone();
    const turn = new Quaternion().setFromEuler(new Euler(...rotation));
    copy.applyMatrix4(matrix.compose(new Vector3(...position), turn, new Vector3(...scale)));
    copy.deleteAttribute('normal');
    copy.computeVertexNormals();
    const [place, normal] = [copy.getAttribute('position'), copy.getAttribute('normal')];
    // With three's colour management on, this turns the sRGB hex value into linear components, as
    // the lighting in the shader expects.
    tone.set(color);
    for (let i = 0; i < place.count; i++) {
      positions.push(place.getX(i), place.getY(i), place.getZ(i));
      normals.push(normal.getX(i), normal.getY(i), normal.getZ(i));
      colors.push(tone.r, tone.g, tone.b);
    }
    // Its numbers are already in the lists; the source shape is left alone because a later part
    // may still need it.
    copy.dispose();
  }
  const merged = new BufferGeometry();
  merged.setAttribute('position', new Float32BufferAttribute(positions, 3));
  merged.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  merged.setAttribute('color', new Float32BufferAttribute(colors, 3));
  return merged;
}

/** Gives each triangle a shade of its own, so that one colour looks cut from stone or ice. */
function facet(geometry: BufferGeometry, seed: number, amount: number): BufferGeometry {
  const colors = geometry.getAttribute('color');
  for (let i = 0; i < colors.count; i += 3) {
    // A sine hash, not `Math.random`, so the same seed gives the same pattern on each build.
    const noise = Math.sin((i / 3 + 1) * 127.1 + seed * 311.7) * 43758.5453;
    // The fraction from 0 to 1 is spread over -1 to 1 and scaled. With an amount of 0.16 shades
    // lie between 0.84 and 1.16; a fraction of 0.75 gives 1 + 0.16 * 0.5 = 1.08.
    const shade = 1 + amount * (2 * (noise - Math.floor(noise)) - 1);
    for (let k = i; k < i + 3; k++) {
      colors.setXYZ(k, colors.getX(k) * shade, colors.getY(k) * shade, colors.getZ(k) * shade);
    }
  }
  return geometry;
}

/**
 * Cones and cylinders stand along y; a right angle around x lays them along +z. Positions are
 * centres, so a part's length and place must change together: the head, 0.2 long at -0.1, has its
 * tip at 0 and its base at -0.2, and the shaft, 0.86 long at -0.55, reaches forward to -0.12,
 * inside the head.
 */
export function arrowGeometry(): BufferGeometry {
  const vane = new BoxGeometry(0.006, 0.09, 0.2);
  return mergeColored([
    {
      geo: new CylinderGeometry(0.018, 0.018, 0.86, 5),
      color: 0x8a5a32,
      rotation: [RIGHT_ANGLE, 0, 0],
      position: [0, 0, -0.55],
    },
    { geo: new ConeGeometry(0.055, 0.2, 4), color: 0xd8dde6, rotation: [RIGHT_ANGLE, 0, 0], position: [0, 0, -0.1] },
    { geo: vane, color: 0xf2efe6, position: [0, 0.045, -0.88] },
    { geo: vane, color: 0xe24b4b, rotation: [0, 0, THIRD], position: [0.039, -0.022, -0.88] },
    { geo: vane, color: 0xe24b4b, rotation: [0, 0, -THIRD], position: [-0.039, -0.022, -0.88] },
  ]);
}

export function crystalGeometry(): BufferGeometry {
  // Two cones of equal radius meet base to base at z = -0.74: the long one runs forward to 0, the
  // short one back to -1. The two smaller ones are side shoots.
  const spike = mergeColored([
    { geo: new ConeGeometry(0.13, 0.74, 5), color: 0xffffff, rotation: [RIGHT_ANGLE, 0, 0], position: [0, 0, -0.37] },
    { geo: new ConeGeometry(0.13, 0.26, 5), color: 0xdfe6ee, rotation: [-RIGHT_ANGLE, 0, 0], position: [0, 0, -0.87] },
    {
      geo: new ConeGeometry(0.06, 0.34, 4),
      color: 0xf2f6fa,
      rotation: [RIGHT_ANGLE, 0, 0.5],
      position: [0.1, 0.03, -0.62],
    },
    {
      geo: new ConeGeometry(0.05, 0.28, 4),
      color: 0xeaf0f6,
      rotation: [RIGHT_ANGLE, 0, -0.4],
      position: [-0.09, -0.05, -0.68],
    },
  ]);
  return facet(spike, 7, 0.16);
}

/** A flat double-edged blade, a guard, a wrapped grip and a pommel. */
export const daggerGeometry = (): BufferGeometry =>
  mergeColored([
    {
      geo: new ConeGeometry(0.075, 0.26, 4),
      color: 0xf0f4fa,
      rotation: [RIGHT_ANGLE, 0, 0],
      position: [0, 0, -0.13],
      scale: [1, 1, 0.3],
    },
    {
      geo: new CylinderGeometry(0.075, 0.06, 0.34, 4),
      color: 0xc4ccd8,
      rotation: [RIGHT_ANGLE, 0, 0],
      position: [0, 0, -0.43],
      scale: [1, 1, 0.3],
    },
    { geo: new BoxGeometry(0.24, 0.05, 0.05), color: 0xc8963c, position: [0, 0, -0.62] },
    {
      geo: new CylinderGeometry(0.026, 0.03, 0.22, 6),
      color: 0x5a3626,
      rotation: [RIGHT_ANGLE, 0, 0],
      position: [0, 0, -0.75],
    },
    { geo: new SphereGeometry(0.042, 6, 4), color: 0xc8963c, position: [0, 0, -0.88] },
  ]);

/** A ball with a band and a short fuse. */
export const bombGeometry = (): BufferGeometry =>
  mergeColored([
    { geo: new SphereGeometry(0.3, 12, 8), color: 0x3a3e48, position: [0, 0, -0.3] },
    {
      geo: new TorusGeometry(0.3, 0.025, 5, 14),
      color: 0x7c8494,
      rotation: [RIGHT_ANGLE, 0, 0],
      position: [0, 0, -0.3],
    },
    { geo: new CylinderGeometry(0.07, 0.08, 0.09, 8), color: 0x7c8494, position: [0, 0.32, -0.3] },
    {
      geo: new CylinderGeometry(0.014, 0.014, 0.16, 5),
      color: 0xd8b078,
      rotation: [0, 0, -0.35],
      position: [0.03, 0.43, -0.3],
    },
    { geo: new IcosahedronGeometry(0.04), color: 0xffc860, position: [0.06, 0.51, -0.3] },
  ]);

/**
 * Pip offsets on a face that reaches 0.25 from its centre. With a pip radius of 0.055 the outer
 * ones end at 0.185, clear of the edge.
 */
const [LOW, MID, HIGH] = [-0.13, 0, 0.13];
const DIAGONAL = [
  [LOW, LOW],
  [HIGH, HIGH],
] as const;
const CORNERS = [...DIAGONAL, [LOW, HIGH], [HIGH, LOW]] as const;
/**
 * A list of one pip, so that it can be spread into a face like the other sets.
 */
const CENTRE = [[MID, MID]] as const;

/** Where the pips of each face lie, and how the face is turned from looking along +z; opposite faces make seven. */
const DIE_FACES: readonly (readonly [pips: readonly (readonly [x: number, y: number])[], turn: Triple])[] = [
  [CENTRE, [0, 0, 0]],
  [
    [...CORNERS, [LOW, MID], [HIGH, MID]],
    [0, Math.PI, 0],
  ],
  [DIAGONAL, [0, RIGHT_ANGLE, 0]],
  [
    [...CORNERS, ...CENTRE],
    [0, -RIGHT_ANGLE, 0],
  ],
  [
    [...DIAGONAL, ...CENTRE],
    [RIGHT_ANGLE, 0, 0],
  ],
  [CORNERS, [-RIGHT_ANGLE, 0, 0]],
];

/** Half a unit wide, its centre at the origin, so that it tumbles around itself. */
export function dieGeometry(): BufferGeometry {
  const pip = new CircleGeometry(0.055, 7);
  const spots = DIE_FACES.flatMap(([pips, rotation]) =>
    pips.map(([x, y]): ColoredPart => {
      // The same turn moves the pip and tilts its disc, so the disc ends up facing outward. The
      // 0.003 above the box surface at 0.25 keeps the two from flickering through each other. For
      // the face turned by +90 degrees around y, the pip (-0.13, -0.13) lands at (0.253, -0.13,
      // 0.13).
      const spot = new Vector3(x, y, 0.253).applyEuler(new Euler(...rotation));
      return { geo: pip, color: 0x1c1a20, rotation, position: [spot.x, spot.y, spot.z] };
    }),
  );
  return mergeColored([{ geo: new BoxGeometry(0.5, 0.5, 0.5), color: 0xfff4e2 }, ...spots]);
}

/** A playing card that lies flat as it flies; a diamond on both sides. */
export function cardGeometry(): BufferGeometry {
  // Four segments make a square standing on its corner, which the scale below stretches to a
  // lozenge. A disc shows only its front, hence one for each side of the card, 0.002 off its
  // surface.
  const diamond = new CircleGeometry(0.08, 4);
  const scale = [0.8, 1.3, 1] as const;
  return mergeColored([
    { geo: new BoxGeometry(0.32, 0.012, 0.46), color: 0xfffdf6, position: [0, 0, -0.23] },
    { geo: diamond, color: 0xd8283a, rotation: [-RIGHT_ANGLE, 0, 0], position: [0, 0.008, -0.23], scale },
    { geo: diamond, color: 0xd8283a, rotation: [RIGHT_ANGLE, 0, 0], position: [0, -0.008, -0.23], scale },
  ]);
}

const STAVES = 0x8a5a30;
const HOOP = 0x5c626c;

/** A small barrel that tumbles around its middle. */
export const kegGeometry = (): BufferGeometry =>
  mergeColored([
    { geo: new CylinderGeometry(0.27, 0.21, 0.28, 10), color: STAVES, position: [0, -0.14, 0] },
    { geo: new CylinderGeometry(0.21, 0.27, 0.28, 10), color: STAVES, position: [0, 0.14, 0] },
    { geo: new CylinderGeometry(0.275, 0.265, 0.06, 10), color: HOOP, position: [0, -0.06, 0] },
    { geo: new CylinderGeometry(0.265, 0.275, 0.06, 10), color: HOOP, position: [0, 0.06, 0] },
    { geo: new CylinderGeometry(0.225, 0.235, 0.05, 10), color: HOOP, position: [0, 0.24, 0] },
    { geo: new CylinderGeometry(0.235, 0.225, 0.05, 10), color: HOOP, position: [0, -0.24, 0] },
  ]);

const IRON = 0x6f7c8a;

/** Its crown leads, its ring comes last. */
export function anchorGeometry(): BufferGeometry {
  // `side` is 1 or -1 and mirrors both place and tilt. In three's default Euler order the z turn
  // acts before the x turn, so the cone first leans sideways and is then laid down, its tip
  // pointing back and outward.
  const fluke = (side: number): ColoredPart => ({
    geo: new ConeGeometry(0.09, 0.2, 4),
    color: IRON,
    position: [0.35 * side, 0, -0.4],
    rotation: [-RIGHT_ANGLE, 0, -0.35 * side],
  });
  // The half ring bulges toward +z: its centre at -0.38 plus the radius 0.34 puts the crown at
  // -0.04, close to the origin. Its two ends lie at z = -0.38, where the flukes sit.
  return mergeColored([
    {
      geo: new CylinderGeometry(0.045, 0.055, 0.9, 6),
      color: IRON,
      rotation: [RIGHT_ANGLE, 0, 0],
      position: [0, 0, -0.47],
    },
    {
      geo: new TorusGeometry(0.34, 0.05, 5, 12, Math.PI),
      color: IRON,
      rotation: [RIGHT_ANGLE, 0, 0],
      position: [0, 0, -0.38],
    },
    fluke(1),
    fluke(-1),
    {
      geo: new CylinderGeometry(0.035, 0.035, 0.5, 6),
      color: 0x7a5230,
      rotation: [0, 0, RIGHT_ANGLE],
      position: [0, 0, -0.8],
    },
    { geo: new TorusGeometry(0.09, 0.025, 5, 10), color: IRON, rotation: [RIGHT_ANGLE, 0, 0], position: [0, 0, -1] },
  ]);
}

/** A lump of two stones grown together. */
export function rockGeometry(): BufferGeometry {
  const stone = mergeColored([
    {
      geo: new IcosahedronGeometry(0.42, 1),
      color: 0xa8a094,
      position: [0, 0, -0.42],
      scale: [1, 0.84, 0.95],
      rotation: [0.4, 0.2, 0],
    },
    { geo: new IcosahedronGeometry(0.24), color: 0x978f84, position: [0.24, 0.14, -0.5], rotation: [0.2, 0.7, 0.4] },
    { geo: new IcosahedronGeometry(0.2), color: 0xb4ac9e, position: [-0.22, -0.16, -0.3], rotation: [0.9, 0.1, 0.2] },
  ]);
  // Corners moved by where they are, so that neighbouring triangles stay together.
  const places = stone.getAttribute('position');
  for (let i = 0; i < places.count; i++) {
    const [x, y, z] = [places.getX(i), places.getY(i), places.getZ(i)];
    // The two waves add up to at most 0.2, so the factor stays between 0.8 and 1.2 and cannot turn
    // a triangle inside out through the centre.
    const bump = 1 + 0.13 * Math.sin(9 * x + 4) * Math.cos(8 * y + 1) + 0.07 * Math.sin(13 * z);
    // Scaled around z = -0.42, the middle of the big stone, rather than around the origin at the
    // tip. A corner at z = 0 with a bump of 1.1 moves to -0.42 + 0.42 * 1.1 = 0.042.
    places.setXYZ(i, x * bump, y * bump, -0.42 + (z + 0.42) * bump);
  }
  // The normals from the merge belong to the old corners. With no index the new ones are flat
  // again.
  stone.computeVertexNormals();
  return facet(stone, 3, 0.12);
}
