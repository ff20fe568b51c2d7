/*
 * Assembles two bodies as flat lists of coloured geometry. Each builder turns its colour argument
 * into a trim colour, puts that into a cloth palette for the shared dress, then spreads its own
 * headgear, ornaments and face into one list, returned with the shared hands. Helpers mostly
 * return pieces already placed in body space, where y is up and +x is forward; the wolf head is
 * modelled around its own origin and moved afterwards. The lash flag selects the second look, for
 * instance braids, a shorter snout and other horns. The two looks share constants and small
 * helpers but no changing state.
 */
import { type BufferGeometry, Euler, TorusGeometry, Vector3 } from 'three';
import { clamp01 } from '../../../core/math';
import { curveTube } from '../heroes/cloth';
import { alongX, at, eggBox } from '../heroes/egg';
import { type BodyBuild, type BodyBuilder, glowColor, lathePart, openCylinderPrim } from '../heroes/parts';
import {
  beadBraid,
  crownFeathers,
  hangingFeather,
  SHAMAN_HANDS,
  type ShamanCloth,
  shamanDress,
  shamanFace,
  shamanTrim,
  shellPoint,
  shellRadiusAt,
} from '../heroes/shaman';
import { beadRing, gridSurface } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  lerpPoint,
  linearColor,
  type PartColor,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
} from '../kit';

import { paintPlaces } from './kit';

/** The shaman under a horned skull, and with the spirit of a wolf above the head. */

const mix = (from: PartColor, to: PartColor, t: number): Point3 =>
  lerpPoint(linearColor(from), linearColor(to), clamp01(t));

const ball = (radius: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(spherePrim(radius, 6, 4), color, place);

/** A tooth that points down. */
const fang = (radius: number, height: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(conePrim(radius, height, 4).rotateX(Math.PI), color, place);

/** Lies forward, narrower at the tip. */
const snoutPrim = (tip: number, root: number, length: number): BufferGeometry =>
  alongX(cylinderPrim(tip, root, length, 6));

// Bone

const BONE = 0xf2e8cc;
const SHADE = 0xa88c62;
const PAINT = 0xd23a22;
const SOCKET = 0x20120c;
const HORN_TIP = 0x3a2418;
const KILT = 0x6e3a20;
const CORD = 0x5a361e;
const TOOTH = 0xfffaf0;

/**
 * The colour argument reaches the cloth through the hem and the drum ring here; the rest of the
 * palette is fixed.
 */
const boneCloth = (deep: number): ShamanCloth => ({
  hide: 0x8a5632,
  belt: CORD,
  buckle: BONE,
  ribbons: [PAINT, BONE, 0xe8a632, CORD],
  boots: CORD,
  nape: 0x3e2816,
  tunic: KILT,
  hem: deep,
  sleeve: KILT,
  cuff: BONE,
  collar: null,
  drum: { frame: 0x6a4024, face: 0xecd8aa, back: 0xd8c090, star: PAINT, centre: SOCKET, ring: deep, bells: BONE },
  stiff: true,
});

/** Claws painted above the hem of the kilt, and three beads at the back. */
function kiltPaint(): Parts {
  // Fourteen claws ring the kilt. The polar angle follows the azimuth, from 2.06 straight ahead to
  // 2.26 at the back, so the row is not level.
  const claws = Array.from({ length: 14 }, (_, k) => {
    // The offset is about half the step of 2π/14 ≈ 0.449, so claws straddle the front instead of
    // one sitting on it: k = 0 lands at 0.22 and k = 13 at about -0.23.
    const azimuth = (2 * Math.PI * k) / 14 + 0.22;
    const spot = shellPoint(2.06 + 0.1 * (1 - Math.cos(azimuth)), azimuth, 0.045);
    // A positive turn about y carries +x toward -z, so -azimuth is what points local x outward.
    // With that, sx 0.3 thins the claw against the cloth and not sideways.
    return coloredMesh(openCylinderPrim(0, 0.035, 0.07, 3), PAINT, at(spot, { ry: -azimuth, sx: 0.3 }));
  });
  const beads = (
    [
      [1.95, Math.PI],
      [2, Math.PI - 0.35],
      [2, Math.PI + 0.35],
    ] as const
  ).map(([polar, azimuth]) => ball(0.03, 0xf6f0e0, at(shellPoint(polar, azimuth, 0.04), { ry: -azimuth, sx: 0.3 })));
  return [...claws, ...beads];
}

/**
 * Hangs teeth and beads on a cord and fills the gap at the front with a tiny skull.
 */
function boneNecklace(): Parts {
  // Taken from the body at y 0.6, the height at which the cord's torus is placed below. Change
  // both heights together, or the cord no longer fits the body.
  const radius = shellRadiusAt(0.6, 0.035);
  // Zero is left out on purpose: azimuth 0 is the place of the little skull. The others span -1.25
  // to 1.25 radians, so the back of the cord stays bare.
  const strung = [-5, -4, -3, -2, -1, 1, 2, 3, 4, 5].map((k) => {
    const azimuth = 0.25 * k;
    const [x, z] = [(radius + 0.03) * Math.cos(azimuth), (radius + 0.03) * Math.sin(azimuth)];
    // Odd steps get a tooth, even ones a bead. For negative odd k the remainder is -1, which is
    // still truthy, so both sides match.
    return k % 2 ? fang(0.024, 0.11, BONE, { x, y: 0.54, z, ry: -azimuth }) : ball(0.028, PAINT, { x, y: 0.57, z });
  });
  // The last three entries make up the little skull. Its front surface reaches radius + 0.05 + 0.8
  // * 0.06 = radius + 0.098, so sockets centred at radius + 0.095 show on it.
  return [
    coloredMesh(new TorusGeometry(radius, 0.035, 4, 18), CORD, { y: 0.6, rx: RIGHT_ANGLE }),
    ...strung,
    ball(0.06, BONE, { x: radius + 0.05, y: 0.53, sx: 0.8 }),
    ...SIDES.map((side) => ball(0.018, SOCKET, { x: radius + 0.095, y: 0.54, z: 0.022 * side })),
    coloredMesh(boxPrim(0.03, 0.025, 0.05), SHADE, { x: radius + 0.085, y: 0.48 }),
  ];
}

/**
 * The dome of the skull with a trim band, glowing eyes in dark sockets and painted ridges. The
 * snout and the horns are built separately and rely on these dimensions to meet the dome.
 */
function skullCap(deep: number): Parts {
  // Pairs of radius and height, from the open rim up to radius 0 on the axis, which closes the
  // top.
  const dome = lathePart(
    [
      [0.455, 1.22],
      [0.49, 1.34],
      [0.47, 1.5],
      [0.37, 1.62],
      [0.19, 1.7],
      [0, 1.72],
    ],
    12,
    BONE,
  );
  // Position x, y and turn about z. The turn grows from 0.75 to 1.35 as the ridges climb toward
  // the middle, because the dome gets flatter there.
  const ridges = [
    [0.38, 1.6, 0.75],
    [0.26, 1.68, 1.05],
    [0.12, 1.72, 1.35],
  ] as const;
  // Shading runs from dark at the rim, y 1.22, to plain bone at y 1.47; a vertex at y 1.34 gets
  // 0.12 / 0.25 = 0.48. Higher vertices exceed 1 and are clamped by mix.
  return [
    paintPlaces(dome, (_x, y) => mix(SHADE, BONE, (y - 1.22) / 0.25)),
    coloredMesh(openCylinderPrim(0.475, 0.472, 0.075, 12), deep, { y: 1.25 }),
    ...SIDES.flatMap((side) => [
      ball(0.085, SOCKET, { x: 0.43, y: 1.47, z: 0.17 * side, rx: 0.3 * side, sx: 0.5 }),
      ball(0.026, glowColor(0xff5a1e, 1.4), { x: 0.465, y: 1.46, z: 0.165 * side }),
    ]),
    ...ridges.map(([x, y, rz]) => coloredMesh(boxPrim(0.02, 0.09, 0.05), PAINT, { x, y, rz })),
  ];
}

/** The upper jaw of the beast juts out over the face. */
function skullSnout(lash: boolean): Parts {
  // Nostrils and teeth are placed from this length, so they follow when it changes.
  const length = lash ? 0.2 : 0.3;
  // The snout's root is at x 0.4, inside the dome, which is about 0.49 wide at that height; this
  // hides the joint.
  const tip = 0.4 + length;
  // Tilted while still centred on the origin, so the tip dips. The placement then shifts it by
  // half its length to bring the root to x 0.4.
  const bone = snoutPrim(lash ? 0.07 : 0.085, 0.13, length).rotateZ(-0.12);
  // The small teeth close in as the snout narrows: with length 0.3 they sit at x 0.49, z 0.0675
  // and at x 0.64, z 0.055. The long fang belongs to the look without lash.
  return [
    coloredMesh(bone, BONE, { x: 0.4 + length / 2, y: 1.36, sy: 0.75 }),
    ...SIDES.flatMap((side) => [
      ball(0.022, SOCKET, { x: tip + 0.005, y: 1.33, z: 0.03 * side }),
      ...[0.3, 0.8].map((f) =>
        fang(0.017, 0.05, TOOTH, { x: 0.4 + length * f, y: 1.28 - 0.03 * f, z: side * (0.075 - 0.025 * f) }),
      ),
      ...(lash ? [] : [fang(0.024, 0.11, TOOTH, { x: 0.4 + 0.62 * length, y: 1.23, z: 0.07 * side })]),
    ]),
  ];
}

/**
 * Sweeps a tapering tube through four points, then colours it by position from pale root to dark
 * tip. The side, 1 or -1, mirrors the path in z.
 */
function skullHorn(side: number, lash: boolean): BufferGeometry {
  // Root radius, tip radius and number of steps. The radius falls evenly: the large horn has 0.08
  // at step 0, 0.047 at step 3 and 0.014 at step 6.
  const [from, to, steps] = lash ? [0.06, 0.012, 5] : [0.08, 0.014, 6];
  const small: Point3[] = [
    [0.02, 1.52, 0.36 * side],
    [-0.04, 1.68, 0.44 * side],
    [-0.18, 1.76, 0.46 * side],
    [-0.28, 1.7, 0.46 * side],
  ];
  // Spreads wide and curls forward up to y 1.96, while the small horn leans back and stays close
  // to the dome.
  const tall: Point3[] = [
    [0, 1.46, 0.42 * side],
    [0.02, 1.56, 0.66 * side],
    [0.08, 1.78, 0.8 * side],
    [0.16, 1.96, 0.74 * side],
  ];
  // Either path must have exactly four points, since index 3 is read as the tip below and the cast
  // would hide a missing one.
  const path = lash ? small : tall;
  const horn = curveTube(path, (step) => from + ((to - from) * step) / steps, BONE, { steps, sides: 5 });
  const [root, end] = [path[0] as Point3, path[3] as Point3];
  const [dx, dy, dz] = [end[0] - root[0], end[1] - root[1], end[2] - root[2]];
  // The dot product divided by this squared length gives the fraction along the line from root to
  // tip, with no square root needed. It cannot be zero while the two ends differ.
  const length2 = dx * dx + dy * dy + dz * dz;
  return paintPlaces(horn, (x, y, z) => {
    // Measured on the straight line between the ends, not along the curve. The tube's thickness
    // can push vertices past either end, hence the clamp.
    const along = clamp01(((x - root[0]) * dx + (y - root[1]) * dy + (z - root[2]) * dz) / length2);
    // The power keeps the horn pale for longer: halfway along, the mix is 0.5 ** 1.6 ≈ 0.33.
    return mix(0xf4ead2, HORN_TIP, along ** 1.6);
  });
}

/**
 * Hangs from a braid's end point: the bone tube spans 0.095 to 0.165 below it, and the tooth
 * starts at 0.16, so the two overlap slightly.
 */
const boneTip = ([x, y, z]: Point3): Parts => [
  coloredMesh(cylinderPrim(0.022, 0.022, 0.07, 5), BONE, { x, y: y - 0.13, z }),
  fang(0.02, 0.08, BONE, { x, y: y - 0.2, z }),
];

/**
 * Combines the bone pieces; the braids appear only with lash.
 */
function boneMask(color: number, lash = false): BodyBuild {
  const deep = shamanTrim(color);
  // The braids differ on purpose: the side above zero is tied in red, the other in the trim
  // colour.
  const braid = (side: number): Parts => beadBraid(side, [0x2e1e12, 0x433021], side > 0 ? PAINT : deep, boneTip);
  const p = [
    ...shamanDress(boneCloth(deep)),
    ...kiltPaint(),
    ...boneNecklace(),
    ...shamanFace(lash),
    ...skullCap(deep),
    ...skullSnout(lash),
    ...SIDES.map((side) => skullHorn(side, lash)),
    ...crownFeathers(0.45, 1.05, 0xf6f2e8, PAINT),
    ...(lash ? SIDES.flatMap(braid) : []),
  ];
  return { p, hands: SHAMAN_HANDS };
}

// Spirit

const SPIRIT = 0x38e0f4;
const VIOLET = 0xa878ff;
const CLOAK = 0x2c3a78;
const WOLF = 0xb4dcf4;
const MUZZLE = 0xe4f6ff;
const FUR = 0xf0fbff;
const FUR_GAP = 0x9ccfe0;

/**
 * Here the colour argument shows in the belt and the drum ring, while the hem glows in a fixed
 * colour.
 */
const spiritCloth = (deep: number): ShamanCloth => ({
  hide: 0x3c4c84,
  belt: deep,
  buckle: glowColor(SPIRIT, 1.3),
  ribbons: [SPIRIT, VIOLET, 0x9ab0d8, FUR],
  boots: 0x1e2440,
  nape: 0xc8d8e4,
  tunic: CLOAK,
  hem: glowColor(SPIRIT, 1.25),
  sleeve: CLOAK,
  cuff: FUR,
  collar: [FUR, FUR_GAP],
  drum: {
    frame: 0x3a4470,
    face: 0x1e2a4a,
    back: 0x2a3658,
    ring: deep,
    bells: 0xc8d8e8,
    star: glowColor(SPIRIT, 1.35),
    centre: glowColor(VIOLET, 1.4),
  },
  stiff: true,
});

/**
 * Two glowing strokes on one cheek, at 0.61 and 0.69 radians from the middle, the outer one
 * slightly lower. Multiplying both position and turn by the side mirrors them.
 */
const facePaint = (side: number): Parts =>
  [0, 1].map((k) =>
    eggBox(
      [0.012, 0.08, 0.02],
      glowColor(SPIRIT, 1.3),
      [0.02 - 0.015 * k, side * (0.61 + 0.08 * k), 0.002],
      0.35 * side,
    ),
  );

/**
 * A closed hood whose lower edge, at y 1.22, is wrapped by the thick fur ring at y 1.25.
 */
function furHood(deep: number): Parts {
  const hood = lathePart(
    [
      [0.452, 1.22],
      [0.478, 1.34],
      [0.44, 1.48],
      [0.3, 1.59],
      [0, 1.63],
    ],
    12,
    CLOAK,
  );
  return [
    hood,
    coloredMesh(openCylinderPrim(0.477, 0.478, 0.08, 12), deep, { y: 1.36 }),
    beadRing(0.47, 0.085, 1.25, 6, FUR, FUR_GAP, { sides: 5, steps: 24, squash: 0.85 }),
  ];
}

/** Falls from the hood down the back, lighter toward its ragged end. */
function backMantle(): BufferGeometry {
  // One row of nine points across the back, 0.8 radians to either side of π. Radius is a function
  // of height because the last row has two heights.
  const row = (radius: (y: number) => number, height: (i: number) => number): Point3[] =>
    Array.from({ length: 9 }, (_, i) => {
      const azimuth = Math.PI - 0.8 + 0.2 * i;
      const y = height(i);
      return [radius(y) * Math.cos(azimuth), y, radius(y) * Math.sin(azimuth)];
    });
  // Above y 1.2 the mantle must clear the hood, not the body, so the top row uses a fixed 0.52 +
  // 0.05. Each lower row stands 0.012 further out.
  const rows = [1.36, 1.05, 0.78, 0.5].map((height, j) =>
    row(
      (y) => (y > 1.2 ? 0.52 : shellRadiusAt(y)) + 0.05 + 0.012 * j,
      () => height,
    ),
  );
  // Even points drop to 0.28 and odd ones stop at 0.4, which makes five rags. It needs nine points
  // like the other rows to join the same grid.
  const end = row(
    (y) => shellRadiusAt(y, 0.1),
    (i) => (i % 2 ? 0.4 : 0.28),
  );
  const mantle = gridSurface([...rows, end], CLOAK, ([x, , z]) => [x, 0, z]);
  // The lightest blue is reached at y 0.3 and pure cloak colour at y 1.2; the clamp covers the rag
  // tips at 0.28.
  return paintPlaces(mantle, (_x, y) => mix(0x5aa8d8, CLOAK, (y - 0.3) / 0.9));
}

/** Looks forward, around its own middle. */
function spiritWolfHead(): Parts {
  const sides = SIDES.flatMap((side) => [
    coloredMesh(conePrim(0.09, 0.24, 4), WOLF, { x: -0.04, y: 0.24, z: 0.15 * side, rx: -0.3 * side }),
    coloredMesh(conePrim(0.05, 0.15, 3), glowColor(SPIRIT, 1.2), {
      x: -0.015,
      y: 0.22,
      z: 0.155 * side,
      rx: -0.3 * side,
    }),
    ball(0.04, glowColor(SPIRIT, 1.6), {
      x: 0.19,
      y: 0.05,
      z: 0.12 * side,
      rx: 0.35 * side,
      sx: 0.5,
      sy: 0.6,
      sz: 1.3,
    }),
    fang(0.016, 0.07, 0xffffff, { x: 0.37, y: -0.14, z: 0.04 * side }),
    coloredMesh(conePrim(0.08, 0.26, 4).rotateZ(RIGHT_ANGLE + 0.5), WOLF, {
      x: -0.12,
      y: -0.1,
      z: 0.19 * side,
      ry: 0.35 * side,
    }),
  ]);
  // Height, sideways offset and length of three spikes behind the head.
  const mane = (
    [
      [0.1, 0, 0.36],
      [0.02, 0.11, 0.3],
      [0.02, -0.11, 0.3],
    ] as const
  ).map(([y, z, length]) => {
    // The centre moves back by half the length, so spikes of different length start near the same
    // x. The turn past a right angle points them backward and a little down.
    const spike = coloredMesh(conePrim(0.085, length, 5), WOLF, {
      x: -0.24 - length / 2,
      y,
      z,
      rz: RIGHT_ANGLE + 0.25,
    });
    // Painted after placement, so x is in the head's space and falls toward the tip, where the
    // spike glows.
    return paintPlaces(spike, (x) => mix(WOLF, glowColor(SPIRIT, 1.2), (-0.22 - x) / length));
  });
  return [
    coloredMesh(spherePrim(0.24, 8, 6), WOLF, { sx: 1.15, sy: 0.85 }),
    coloredMesh(snoutPrim(0.075, 0.13, 0.3), MUZZLE, { x: 0.27, y: -0.07, sy: 0.8 }),
    coloredMesh(snoutPrim(0.05, 0.085, 0.22).rotateZ(0.15), WOLF, { x: 0.23, y: -0.17, sy: 0.7 }),
    ball(0.045, 0x24305a, { x: 0.43, y: -0.04, sz: 1.2 }),
    ...sides,
    ...mane,
  ];
}

/** A ring around the legs, with three orbs on it. */
function spiritRing(): Parts {
  // Used for both the ring and its orbs; separate angles would let the orbs leave the ring.
  const tilt = { rx: RIGHT_ANGLE, ry: 0.1 };
  const turn = new Euler(tilt.rx, tilt.ry, 0);
  const orbs = [0.9, 2.9, 4.6].map((angle) => {
    // The point starts on the untilted circle, with the torus's own radius of 0.8, then gets the
    // ring's turn and its lift of 0.32. At angle 0.9 the orb ends near y 0.37, at 2.9 near y 0.24.
    const { x, y, z } = new Vector3(0.8 * Math.cos(angle), 0.8 * Math.sin(angle), 0).applyEuler(turn);
    return ball(0.05, glowColor(VIOLET, 1.6), { x, y: y + 0.32, z });
  });
  return [coloredMesh(new TorusGeometry(0.8, 0.02, 4, 28), glowColor(SPIRIT, 1.45), { y: 0.32, ...tilt }), ...orbs];
}

/**
 * Combines the spirit pieces. The glowing ring at y 1.69 floats between the hood's top at 1.63 and
 * the wolf head, which is placed around y 1.88 and tipped forward.
 */
function spiritWolf(color: number, lash = false): BodyBuild {
  const deep = shamanTrim(color);
  // Crown feathers and braid feathers share these two colours.
  const [vane, tip] = [glowColor(SPIRIT, 1.25), glowColor(VIOLET, 1.5)];
  const braid = (side: number): Parts =>
    beadBraid(side, [0xc8d4e4, 0xeef4fa], side > 0 ? glowColor(SPIRIT, 1.3) : deep, (end) =>
      hangingFeather(end, vane, tip),
    );
  const p = [
    ...shamanDress(spiritCloth(deep)),
    ...shamanFace(lash, glowColor(0x3ad8f0, 1.3), facePaint),
    ...furHood(deep),
    backMantle(),
    ...crownFeathers(0.5, 1.08, vane, tip),
    coloredMesh(new TorusGeometry(0.2, 0.014, 4, 14), glowColor(SPIRIT, 1.5), { y: 1.69, rx: RIGHT_ANGLE }),
    ...placeParts(spiritWolfHead(), { x: 0.06, y: 1.88, rz: -0.12 }),
    ...spiritRing(),
    ball(0.035, glowColor(VIOLET, 1.6), { x: -0.2, y: 2.15, z: 0.42 }),
    ball(0.028, glowColor(SPIRIT, 1.6), { x: 0.1, y: 1.4, z: -0.66 }),
    ...(lash ? SIDES.flatMap(braid) : []),
  ];
  return { p, hands: SHAMAN_HANDS };
}

/**
 * Keys must match ids in the skin table, with the class before the dot; the skin tests check both.
 */
export const SHAMAN_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'shaman.bone': boneMask,
  'shaman.spirit': spiritWolf,
};
