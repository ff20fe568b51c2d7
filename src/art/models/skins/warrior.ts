/*
 * Builds two alternative looks for the warrior in the same way as the tank skins: the plain body
 * is built by warriorBody, filtered down to its arms and legs, recoloured through a table, and
 * completed with new armour, helm and shield. silverKnight and dragonGuard share the torso
 * profile, the shield outline, the placing of the shield and the braid for lash. The model faces
 * +x. Drums and lathes take π/2 as the front, while helmSkirt and the scales of dragonTorso
 * compute their points with angle 0 in front, so angles cannot be carried over between them
 * unchanged.
 */
import { type BufferGeometry, OctahedronGeometry } from 'three';
import { smoothstep } from '../../../core/math';
import type { Outline } from '../buildings/kit/solids';
import { heroFace } from '../heroes/body';
import { braidBeads } from '../heroes/cloth';
import {
  type BodyBuild,
  type BodyBuilder,
  colorTriangles,
  extrudedProfile,
  HEAD_ANCHOR,
  LIMB_LEFT_LEG,
  LIMB_OFF_ITEM,
  LIMB_RIGHT_LEG,
  latheBands,
  lathePart,
  openCylinderPrim,
  type Profile,
  SURF_KIND,
  sphereZone,
  ultraGlow,
} from '../heroes/parts';
import { gridSurface } from '../heroes/surfaces';
import { profileRadiusAt } from '../heroes/tank';
import { DOME, PAULDRON, warriorBody } from '../heroes/warrior';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  headPoint,
  hexLighten,
  hexScale,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { swayHanging, swayStanding } from '../vertexkit';
import { cellColors, type Swap, swapColors, tagSurf } from './kit';
import { KEPT_LIMBS } from './tank';

/** The warrior as a knight in polished silver, and as a guard in the scales of a dragon. */

const HEAD_Y = HEAD_ANCHOR.y;
const BACK = 3 * RIGHT_ANGLE;

// What the plain warrior wears on arms and legs
const THIGH = 0x5a4a3c;
const BOOT = 0x7a828e;
/**
 * Besides being a key of the swap tables, this colour is drawn as it is: the silver skin keeps it
 * on the upper arm through a row that maps it to itself, and uses it for one of the hand colours.
 */
const UPPER_ARM = 0x9aa2ac;
const FOREARM = 0xc4ccd6;
const HAND = 0x6a4428;

function warriorSkinLimbs(color: number, lash: boolean, table: readonly Swap[]): Parts {
  return swapColors(
    warriorBody(color, lash).p.filter(({ userData }) => KEPT_LIMBS.includes(userData.limb)),
    table,
  );
}

/** On both knees, each of which moves with its leg. */
const onKnees = (make: (z: number) => BufferGeometry): Parts =>
  SIDES.flatMap((side) => tagLimb(side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [make(0.17 * side)]));

/**
 * The lash build narrows one point, the waist at 0.56, to 88 percent of 0.33. From 0.72 upward the
 * two builds are equal, so what is fixed to the chest there fits both without its own case.
 */
const warriorTorsoProfile = (lash: boolean): Profile => [
  [0.3, 0.44],
  [lash ? 0.2904 : 0.33, 0.56],
  [0.37, 0.72],
  [0.41, 0.88],
  [0.4, 1],
  [0.3, 1.09],
  [0.16, 1.14],
];

/**
 * The shift is horizontal and the heights stay, so layers made from one profile keep their corners
 * level. Where the profile slopes, as at the shoulders, the real gap is smaller than out.
 */
const pushed = (profile: Profile, out: number): Profile => profile.map(([radius, height]) => [radius + out, height]);

const drum = (top: number, bottom: number, height: number, y: number, color: number, segments = 10): BufferGeometry =>
  coloredMesh(openCylinderPrim(top, bottom, height, segments), color, { y });

/** A piece of a drum around the body; azimuth π/2 is the front. */
function strip(
  [top, bottom]: readonly [number, number],
  height: number,
  y: number,
  color: number,
  [from, sweep]: readonly [number, number],
  segments = 4,
): BufferGeometry {
  return coloredMesh(openCylinderPrim(top, bottom, height, segments, from, sweep), color, { y });
}

const flatShapePart = (outline: Outline, color: number, at: Placement): BufferGeometry =>
  extrudedProfile(outline, 0.022, color, at);

/** The left half of an outline that is given for x ≥ 0, from top to bottom. */
const mirrorOutline = (half: Outline): Outline => [
  ...half,
  ...half
    .slice()
    .reverse()
    .flatMap(([x, y]) => (x > 0 ? [[-x, y] as const] : [])),
];

/** Hangs from under the helm. */
function skinBraid(bead: number, ring: number, size: number): Parts {
  // size stretches the braid downward from a fixed top at 1.28. With 1.22 the second bead is at
  // about 1.07 and the ring at about 0.91, with the tip turned over by π so that it points down.
  const beads: Point3[] = [
    [-0.55, 1.28, -0.02],
    [-0.59, 1.28 - 0.17 * size, 0.02],
  ];
  const end = 1.28 - 0.3 * size;
  return swayHanging(
    [
      ...braidBeads(beads, [bead, hexScale(bead, 0.85)], {
        radius: 0.072 * size,
        taper: 0.008,
        stretch: 2.1,
        lean: 0.35,
      }),
      coloredMesh(openCylinderPrim(0.05, 0.05, 0.05, 6), ring, { x: -0.61, y: end }),
      coloredMesh(conePrim(0.062, 0.15, 6), bead, { x: -0.61, y: end - 0.09, rx: Math.PI }),
    ],
    0.6,
  );
}

/** Carried by the off hand; it is built facing +z. */
const placeCrest = (parts: Parts): Parts =>
  tagLimb(LIMB_OFF_ITEM, placeParts(parts, { x: 0.2, y: 0.74, z: -0.58, ry: Math.PI - 0.85 }));

// Silver

const SILVER = {
  under: 0x4a5468,
  plate: 0xdce4ee,
  accent: 0xf6fafe,
  skirt: 0x9aa8ba,
  front: 0xf0ece0,
  back: 0xd8d4c8,
  belt: 0x5a3820,
  band: 0x3a4456,
  dark: 0x6a7688,
} as const;

const SILVER_TABLE: readonly Swap[] = [
  [THIGH, SILVER.under],
  [BOOT, SILVER.plate],
  [UPPER_ARM, UPPER_ARM],
  [FOREARM, SILVER.plate],
  [HAND, SILVER.under],
];

const SILVER_DOME: Profile = [
  [0.33, -0.44],
  [0.43, -0.36],
  [0.47, -0.2],
  [0.49, -0.02],
  [0.483, 0.14],
  [0.44, 0.29],
  [0.34, 0.42],
  [0.18, 0.51],
  [0, 0.54],
];
const VISOR: Profile = [
  [0.44, -0.34],
  [0.5, -0.24],
  [0.545, -0.12],
  [0.53, 0],
  [0.505, 0.075],
];
/**
 * The columns are x, height, stretch and turn. The turn grows from 0.3 to 1.85 as the lobes move
 * back and down, so they follow the curve of the helm and form one plume.
 */
const LOBES = [
  [0, 2.15, 2.3, 0.3],
  [-0.17, 2.17, 2.1, 0.85],
  [-0.34, 2.08, 1.9, 1.35],
  [-0.47, 1.92, 1.6, 1.85],
] as const;

function silverPlume(color: number, lash: boolean): Parts {
  const wide = lash ? 0.75 : 1;
  const lobes = LOBES.map(([x, y, stretch, turn], i) =>
    coloredMesh(spherePrim(0.1, 5, 3), i % 2 ? hexLighten(color, 0.35) : color, {
      x,
      y: y - (lash ? 0.03 : 0),
      rz: turn,
      sx: wide,
      sy: stretch * (lash ? 0.9 : 1),
      sz: wide,
    }),
  );
  const holder = coloredMesh(cylinderPrim(0.05, 0.065, 0.1, 6), SILVER.dark, { x: -0.06, y: HEAD_Y + 0.56 });
  return swayStanding([holder, ...lobes], 1.5, HEAD_Y + 0.55);
}

function silverHelm(color: number, lash: boolean): Parts {
  // The radii are read from the visor at the slit's own edges, plus 0.006, so the strip leans with
  // the metal and stays in front of it. The sweep runs from 0.62 to 0.26 before the front, so both
  // slits are on the weapon side.
  const slit = (d: number): BufferGeometry => {
    const radius = (height: number): number => profileRadiusAt(VISOR, height) + 0.006;
    const ends = [radius(d + 0.011), radius(d - 0.011)] as const;
    return strip(ends, 0.022, HEAD_Y + d, SILVER.band, [RIGHT_ANGLE - 0.62, 0.36], 3);
  };
  // The eye band reaches from 0.076 to 0.124 above HEAD_Y, just over the visor, whose top is at
  // 0.075. Moving one without the other would cover the band or open a gap. The partial sweeps are
  // centred by starting half their width before RIGHT_ANGLE.
  return [
    lathePart(SILVER_DOME, 10, SILVER.plate, { y: HEAD_Y }),
    drum(0.44, 0.35, 0.05, HEAD_Y - 0.41, SILVER.dark),
    lathePart(VISOR, 6, SILVER.accent, { y: HEAD_Y }, RIGHT_ANGLE - 0.95, 1.9),
    coloredMesh(boxPrim(0.03, 0.36, 0.035), SILVER.skirt, { x: 0.548, y: HEAD_Y - 0.13, rz: 0.08 }),
    strip([0.494, 0.49], 0.048, HEAD_Y + 0.1, SILVER.band, [RIGHT_ANGLE - 0.78, 1.56], 8),
    strip([0.49, 0.494], 0.035, HEAD_Y + 0.155, SILVER.dark, [RIGHT_ANGLE - 0.82, 1.64], 8),
    slit(-0.13),
    slit(-0.2),
    ...silverPlume(color, lash),
  ];
}

/** A star of four points. */
const STAR: Outline = [0, 1, 2, 3].flatMap((k) => {
  // The corners start at the top and go clockwise, since sine gives x and cosine gives y. After a
  // tip at 0.1 comes a notch at 0.035, an eighth of a turn further on, which makes eight corners.
  const a = k * RIGHT_ANGLE;
  const inner = a + RIGHT_ANGLE / 2;
  return [[0.1 * Math.sin(a), 0.1 * Math.cos(a)] as const, [0.035 * Math.sin(inner), 0.035 * Math.cos(inner)] as const];
});

/**
 * The six corners are the half with x ≥ 0. The two on the middle line are not mirrored, so the
 * closed outline has ten corners and no doubled ones.
 */
const SHIELD: Outline = mirrorOutline([
  [0, 0.31],
  [0.25, 0.27],
  [0.24, 0.02],
  [0.18, -0.16],
  [0.08, -0.29],
  [0, -0.35],
]);
const scaled = (outline: Outline, sx: number, sy: number, drop: number): Outline =>
  outline.map(([x, y]) => [sx * x, sy * y - drop]);

/**
 * The layers get smaller as they come forward in z, so the lower ones show as borders: dark at
 * 1.1, silver at full size, and color on the inner 0.8.
 */
const silverShield = (color: number): Parts =>
  placeCrest([
    extrudedProfile(scaled(SHIELD, 1.1, 1.09, 0.003), 0.04, SILVER.dark, { z: -0.014 }),
    extrudedProfile(SHIELD, 0.045, SILVER.plate),
    extrudedProfile(scaled(SHIELD, 0.8, 0.8, 0.006), 0.05, color, { z: 0.01 }),
    flatShapePart(STAR, SILVER.accent, { y: 0.02, z: 0.04, s: 1.6 }),
  ]);

function silverTabard(color: number, plate: Profile): Parts {
  const skirt = [RIGHT_ANGLE, BACK].flatMap((a) => [
    strip([0.385, 0.44], 0.3, 0.37, SILVER.front, [a - 0.5, 1]),
    strip([0.442, 0.445], 0.035, 0.235, color, [a - 0.5, 1]),
  ]);
  // slice(1, 6) takes the heights from 0.56 to 1.09. The cloth stands 0.014 off the plate and its
  // edge another 0.005, so the edge lies on top. Both need the same sx of 0.92 as the plate, or
  // the steel would come through at the front.
  const cloth = pushed(plate.slice(1, 6), 0.014);
  const edge = pushed(cloth.slice(0, 4), 0.005);
  const narrow = { sx: 0.92 };
  return [
    ...skirt,
    lathePart(cloth, 4, SILVER.front, narrow, RIGHT_ANGLE - 0.62, 1.24),
    lathePart(cloth, 4, SILVER.back, narrow, BACK - 0.62, 1.24),
    ...SIDES.map((side) => lathePart(edge, 1, color, narrow, RIGHT_ANGLE + 0.62 * side - 0.035, 0.07)),
  ];
}

function silverKnight(color: number, lash = false): BodyBuild {
  const plate = warriorTorsoProfile(lash);
  const bands = [SILVER.under, color, SILVER.front, SILVER.dark, SILVER.accent, SILVER.accent];
  // The plate's radius at 0.8 is 0.39, halfway between its corners at 0.72 and 0.88. Squeezed by
  // 0.92 and moved out by 0.03 it gives about 0.389. The quarter turn about y makes the star,
  // which is built facing +z, look forward.
  const emblem = { x: 0.92 * profileRadiusAt(plate, 0.8) + 0.03, y: 0.8, ry: RIGHT_ANGLE, s: 1.25 };
  const p = [
    ...warriorSkinLimbs(color, lash, SILVER_TABLE),
    ...onKnees((z) => coloredMesh(spherePrim(0.075, 5, 3), SILVER.accent, { x: 0.09, y: 0.33, z: 0.95 * z, sx: 0.6 })),
    drum(0.31, 0.38, 0.2, 0.44, SILVER.skirt),
    drum(0.38, 0.43, 0.1, 0.3, SILVER.under),
    lathePart(plate, 10, SILVER.plate, { sx: 0.92 }),
    ...silverTabard(color, plate),
    flatShapePart(STAR, SILVER.accent, emblem),
    drum(0.36, 0.36, 0.065, 0.52, SILVER.belt),
    coloredMesh(boxPrim(0.05, 0.1, 0.12), SILVER.dark, { x: 0.355, y: 0.52 }),
    drum(0.2, 0.27, 0.08, 1.1, SILVER.skirt),
    ...SIDES.flatMap((side) => [
      latheBands(PAULDRON, bands, 8, { y: 1.1, z: 0.44 * side, rx: 0.38 * side, s: 1.08 }),
      coloredMesh(boxPrim(0.24, 0.12, 0.025), SILVER.accent, { x: -0.01, y: 1.31, z: 0.31 * side, rx: 0.3 * side }),
    ]),
    ...silverShield(color),
    ...silverHelm(color, lash),
    ...(lash ? skinBraid(0xc89a52, SILVER.dark, 1.22) : []),
  ];
  return { p, hands: { c: SILVER.under, s: UPPER_ARM } };
}

// Dragon

const DRAGON = {
  dark: 0x3a2a30,
  gold: 0xd89a30,
  scale: 0xb02828,
  scale2: 0x7a1820,
  horn: 0x2c2430,
  horn2: 0x6a5058,
  band: 0xe0a838,
  eye: 0xffb020,
  boots: 0x3a1418,
  leather: 0x2c2726,
  cape: 0x4a0e14,
  gem: 0xff3020,
} as const;

const DRAGON_TABLE: readonly Swap[] = [
  [THIGH, DRAGON.gold, SURF_KIND.GOLD],
  [BOOT, DRAGON.boots, SURF_KIND.IRON],
  [UPPER_ARM, DRAGON.gold, SURF_KIND.GOLD],
  [FOREARM, DRAGON.dark],
  [HAND, DRAGON.leather],
];

const gem = (radius: number, at: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius), ultraGlow(DRAGON.gem, 1.6), at);

/** Open at the face, wider and higher over the neck. */
function helmSkirt(from: number, to: number, segments: number, color: number): BufferGeometry {
  const angles = Array.from({ length: segments + 1 }, (_, i) => from + ((to - from) * i) / segments);
  // The inner term is the distance from the front, which is 0 there and π at the back, so both
  // sides of the helm come out alike. Up to 1.7 the result is 0 and from 2.5 it is 1; at 2.1 it is
  // 0.5, which gives the lower edge a radius of 0.505 and a height of 1.32.
  const neck = (a: number): number => smoothstep(1.7, 2.5, Math.PI - Math.abs(Math.PI - a));
  const top = angles.map((a): Point3 => [0.448 * Math.cos(a), 1.585, 0.448 * Math.sin(a)]);
  const bottom = angles.map((a): Point3 => {
    const radius = 0.47 + 0.07 * neck(a);
    return [radius * Math.cos(a), 1.27 + 0.1 * neck(a), radius * Math.sin(a)];
  });
  return gridSurface([top, bottom], color, ([x, , z]) => [x, 0, z]);
}

function dragonFace(lash: boolean, hair: number): Parts {
  const face = heroFace(HEAD_ANCHOR, {
    up: 0.05,
    lash,
    brow: 0.5,
    browC: hexScale(hair, 0.8),
    cheek: true,
    mouth: 'grin',
    mouthUp: lash ? -0.36 : -0.4,
    mouthW: lash ? 0.085 : 0.1,
  });
  if (lash) return face;
  // The sphere is first stretched along z and then tilted, so that the outer ends of the moustache
  // droop on both sides. Tilting it before the stretch would skew it. A body with lash has
  // returned by now and gets none.
  const whiskers = SIDES.map((side) => {
    const lock = spherePrim(0.11, 5, 3)
      .scale(0.5, 0.55, 1.55)
      .rotateX(0.5 * side);
    // Dividing the sideways distance of 0.082 by the head's radius turns it into an angle, so the
    // halves keep their spacing if the head changes its size.
    return coloredMesh(lock, hair, headPoint(HEAD_ANCHOR, -0.2, (0.082 * side) / HEAD_ANCHOR.r));
  });
  return [...face, ...whiskers];
}

/**
 * Built around the origin and looking along +x, so that dragonShoulder can turn the whole head
 * outward and place it with a single placement for either side.
 */
function pauldronDragonHead(): Parts {
  return [
    coloredMesh(spherePrim(1, 5, 3), DRAGON.scale, { x: 0.04, sx: 0.15, sy: 0.12, sz: 0.13 }),
    coloredMesh(boxPrim(0.2, 0.085, 0.12), DRAGON.scale2, { x: 0.2, y: -0.005, rz: -0.08 }),
    coloredMesh(boxPrim(0.17, 0.04, 0.1), DRAGON.gold, { x: 0.17, y: -0.075, rz: -0.3 }),
    ...SIDES.flatMap((side) => [
      coloredMesh(conePrim(0.016, 0.06, 3), 0xfaf2e0, { x: 0.27, y: -0.06, z: 0.04 * side, rx: Math.PI }),
      coloredMesh(conePrim(0.035, 0.2, 3), DRAGON.dark, {
        x: -0.07,
        y: 0.1,
        z: 0.07 * side,
        rz: 1.15,
        rx: 0.25 * side,
      }),
      coloredMesh(spherePrim(0.026, 4, 2), ultraGlow(DRAGON.eye, 1.8), { x: 0.1, y: 0.055, z: 0.07 * side }),
    ]),
  ];
}

/**
 * Seen from the side, with x forward. These are heights in the model and not above HEAD_Y, so the
 * fin does not follow the head anchor. The last three corners curve the lower edge over the top of
 * the helm.
 */
const FIN: Outline = [
  [0.38, 1.74],
  [0.3, 1.97],
  [0.16, 2.03],
  [0.06, 2.22],
  [-0.06, 2.09],
  [-0.2, 2.27],
  [-0.31, 2.05],
  [-0.47, 2.06],
  [-0.42, 1.74],
  [-0.2, 1.93],
  [0, 1.96],
  [0.2, 1.93],
];

/**
 * The factor k thins the horn and its ring but leaves the path alone, so a horn at 0.8 is as long
 * as one at 1. It is a second parameter, so flatMap has to call this through an arrow function, or
 * k would be the index.
 */
function dragonHorn(side: number, k: number): Parts {
  const points: Point3[] = [
    [0.02, 1.68, 0.42 * side],
    [0.02, 1.76, 0.66 * side],
    [-0.06, 1.95, 0.8 * side],
    [-0.2, 2.14, 0.78 * side],
    [-0.38, 2.26, 0.64 * side],
  ];
  const radii = [0.105, 0.088, 0.066, 0.04, 0].map((radius) => radius * k);
  const colors = [DRAGON.horn, DRAGON.horn2, DRAGON.horn2, DRAGON.horn];
  const ring = { x: 0.02, y: 1.7, z: 0.5 * side, rx: side * RIGHT_ANGLE };
  return [
    ...colors.map((color, i) =>
      tubeBetween(points[i] as Point3, points[i + 1] as Point3, radii[i] ?? 0, radii[i + 1] ?? 0, color, 4),
    ),
    coloredMesh(openCylinderPrim(0.11 * k, 0.11 * k, 0.06, 7), DRAGON.dark, ring),
  ];
}

/**
 * The band covers heights 1.56 to 1.64 at radius 0.49. The neck guard begins at 1.585 with radius
 * 0.448, so its upper edge is hidden behind the band.
 */
function dragonHelm(lash: boolean): Parts {
  return [
    lathePart(DOME, 10, DRAGON.dark, { y: HEAD_Y }),
    drum(0.49, 0.49, 0.08, 1.6, DRAGON.band),
    gem(0.05, { x: 0.495, y: 1.61, sx: 0.5, sy: 1.3, sz: 1 }),
    coloredMesh(boxPrim(0.045, 0.2, 0.065), DRAGON.band, { x: 0.475, y: 1.5, rz: 0.12 }),
    helmSkirt(0.85, 2 * Math.PI - 0.85, 10, DRAGON.dark),
    tagSurf(extrudedProfile(FIN, 0.045, DRAGON.scale), SURF_KIND.GOLD),
    ...SIDES.flatMap((side) => dragonHorn(side, lash ? 0.8 : 1)),
  ];
}

const DRAGON_HEAD: Outline = mirrorOutline([
  [0, 0.07],
  [0.04, 0.085],
  [0.13, 0.19],
  [0.07, 0.04],
  [0.14, 0.03],
  [0.075, -0.03],
  [0.05, -0.11],
  [0, -0.16],
]);

/**
 * The same stack as in silverShield, but here color is the middle layer, and the scales at 0.88
 * leave a narrow border of it in view.
 */
const dragonCrest = (color: number): Parts =>
  placeCrest([
    extrudedProfile(scaled(SHIELD, 1.1, 1.09, 0.003), 0.04, DRAGON.dark, { z: -0.014 }),
    extrudedProfile(SHIELD, 0.045, color),
    tagSurf(extrudedProfile(scaled(SHIELD, 0.88, 0.88, 0.006), 0.05, DRAGON.scale, { z: 0.01 }), SURF_KIND.GOLD),
    flatShapePart(DRAGON_HEAD, DRAGON.dark, { y: 0.02, z: 0.037, s: 1.25 }),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.022, 4, 2), ultraGlow(DRAGON.eye, 1.8), { x: 0.04 * side, y: 0.04, z: 0.05 }),
    ),
  ]);

/**
 * Used for the torso and for the skirt, both with ten segments. An odd number would put two equal
 * colours side by side at the seam.
 */
const check = (segment: number, step: number): number => ((segment + step) % 2 ? DRAGON.scale : DRAGON.gold);

function dragonTorso(lash: boolean): Parts {
  const plate = warriorTorsoProfile(lash);
  const rows = [
    [0.68, 0],
    [0.84, 0.5],
  ] as const;
  const scales = rows.flatMap(([y, offset]) =>
    Array.from({ length: 10 }, (_, k) => {
      // Ten scales make steps of 36 degrees, and the offset of 0.5 turns the upper row by 18, so
      // its scales hang over the gaps of the lower one. x is squeezed by 0.92 like the plate, and
      // the turn by -a points the thin side of a scale outward.
      const a = (2 * Math.PI * (k + offset)) / 10;
      const r = profileRadiusAt(plate, y);
      // A scale is a drop that hangs from its upper end.
      const tile = spherePrim(0.5, 5, 3).scale(0.045, 0.1, 0.09);
      return coloredMesh(tile, k % 2 ? DRAGON.scale2 : DRAGON.scale, {
        x: 0.92 * r * Math.cos(a),
        y,
        z: r * Math.sin(a),
        ry: -a,
      });
    }),
  );
  const lathe = cellColors(lathePart(plate, 10, DRAGON.gold, { sx: 0.92 }), plate.length - 1, check);
  return [tagSurf(lathe, SURF_KIND.GOLD), ...scales];
}

function dragonCape(color: number): Parts {
  const profile: Profile = [
    [0.6, 0.22],
    [0.5, 0.62],
    [0.43, 1],
    [0.3, 1.13],
  ];
  // Centred on the back with 0.95 to either side. The hem strip repeats the start, sweep and six
  // segments, so its facets match the cloth 0.005 beneath it, and both go through swayHanging
  // together so that the hem moves with the cape.
  const cape = lathePart(profile, 6, DRAGON.cape, {}, BACK - 0.95, 1.9);
  return swayHanging([cape, strip([0.605, 0.605], 0.05, 0.245, color, [BACK - 0.95, 1.9], 6)], 0.6);
}

function dragonShoulder(side: number): Parts {
  const dome = coloredMesh(sphereZone(0.26, 7, 2, 0, 1.25), DRAGON.scale, {
    y: 1.08,
    z: 0.46 * side,
    rx: 0.42 * side,
    sx: 1,
    sy: 0.9,
    sz: 1,
  });
  const rim = { y: 1.01, z: 0.54 * side, rx: 0.42 * side };
  return [
    dome,
    coloredMesh(openCylinderPrim(0.25, 0.25, 0.04, 7), DRAGON.dark, rim),
    ...placeParts(pauldronDragonHead(), { x: 0.02, y: 1.22, z: 0.5 * side, ry: -1.05 * side, rz: -0.3 }),
  ];
}

/** Skin in front, and hair where it shows behind the ears. */
function dragonHead(hair: number): BufferGeometry {
  const part = coloredMesh(sphereZone(HEAD_ANCHOR.r, 7, 4, 0.6, Math.PI - 0.6), 0xffd6a8, { y: HEAD_Y });
  const at = part.getAttribute('position');
  return colorTriangles(part, (triangle) => {
    // Relies on three vertices in a row for a triangle, without an index. The sum of their x is
    // compared with -0.12, so a triangle becomes hair when its middle lies more than 0.04 behind
    // the centre of the head.
    const i = 3 * triangle;
    return at.getX(i) + at.getX(i + 1) + at.getX(i + 2) < -0.12 ? hair : 0xffd6a8;
  });
}

function dragonGuard(color: number, lash = false): BodyBuild {
  // Chosen once here, since the head, brows, whiskers and braid must agree in colour.
  const hair = lash ? 0x2a1410 : 0x3a2016;
  const skirt = cellColors(drum(0.31, 0.4, 0.22, 0.42, DRAGON.gold), 1, check);
  const p = [
    ...warriorSkinLimbs(color, lash, DRAGON_TABLE),
    ...onKnees((z) => coloredMesh(conePrim(0.04, 0.12, 4), DRAGON.dark, { x: 0.12, y: 0.34, z: 0.95 * z, rz: -1.2 })),
    tagSurf(skirt, SURF_KIND.GOLD),
    drum(0.405, 0.41, 0.03, 0.31, DRAGON.dark),
    coloredMesh(boxPrim(0.03, 0.28, 0.2), color, { x: 0.4, y: 0.33, rz: 0.12 }),
    coloredMesh(boxPrim(0.034, 0.03, 0.2), DRAGON.dark, { x: 0.385, y: 0.2, rz: 0.12 }),
    ...dragonTorso(lash),
    drum(0.36, 0.36, 0.065, 0.52, DRAGON.leather),
    coloredMesh(boxPrim(0.05, 0.11, 0.13), DRAGON.dark, { x: 0.355, y: 0.52 }),
    gem(0.035, { x: 0.385, y: 0.52 }),
    drum(0.2, 0.27, 0.08, 1.1, DRAGON.dark),
    ...dragonCape(color),
    ...SIDES.flatMap(dragonShoulder),
    ...dragonCrest(color),
    dragonHead(hair),
    ...dragonFace(lash, hair),
    ...dragonHelm(lash),
    ...(lash ? skinBraid(hair, DRAGON.dark, 1.26) : []),
  ];
  return { p, hands: { c: DRAGON.leather, s: DRAGON.gold } };
}

/**
 * The keys are the skin ids, and the builders share the signature of color and an optional lash.
 * Looking up an id that is not listed gives undefined.
 */
export const WARRIOR_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'warrior.silver': silverKnight,
  'warrior.dragon': dragonGuard,
};
