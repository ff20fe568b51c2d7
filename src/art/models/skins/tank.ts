/*
 * Builds two alternative looks for the tank, as lists of coloured geometries plus two hand
 * colours. bronzeBastion and obsidianGiant take the same path: they build the plain tank with
 * tankBody, keep its arms and legs, recolour those through a swap table, and add a torso,
 * shoulders, shield and helm of their own. The model faces +x, y is up and the weapon side is +z.
 * The chest layers are small offsets from one breastplate profile, so which layer lies on top
 * depends on numbers that must be changed together. The lash flag is passed on to the breastplate
 * and adds a braid.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import {
  type BodyBuild,
  type BodyBuilder,
  extrudedProfile,
  HEAD_ANCHOR,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_RIGHT_LEG,
  LIMB_WEAPON_ARM,
  lathePart,
  openCylinderPrim,
  type Profile,
  SURF_KIND,
  ultraGlow,
} from '../heroes/parts';
import { twoSidedTris } from '../heroes/surfaces';
import {
  breastplate,
  CHEST,
  GAUNTLET,
  KITE,
  MAIL,
  pauldronPlates,
  pauldronPoint,
  placeShield,
  profileRadiusAt,
  shieldStraps,
  tankBody,
  tankBraid,
} from '../heroes/tank';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  layBetween,
  type PartColor,
  type Parts,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { crossVec, subVec, unitVec } from '../points';
import { cellColors, type Swap, smoothNormals, swapColors, tagSurf } from './kit';

/** The tank in riveted bronze with a lion on his shield, and as a giant of obsidian that glows through its cracks. */

const HEAD_Y = HEAD_ANCHOR.y;
/**
 * Lathes and drums count their angle from +z towards +x, so a quarter turn is the front and three
 * quarters are the back. slit and torsoPoint take an azimuth counted from the front instead.
 */
const FRONT = RIGHT_ANGLE;
const BACK = 3 * RIGHT_ANGLE;

// What the plain tank wears on arms and legs
const PLATE = 0xc9c6c0;
const BOOT = 0x84827e;
/**
 * The swap tables look up PLATE, BOOT and ELBOW among the colours of the plain limbs, so the
 * values must stay equal to what tankBody paints there. ELBOW is also drawn directly, as the ring
 * under the lion's muzzle.
 */
const ELBOW = 0xe2b23a;

/**
 * A part is recognised by the limb number in its userData. LIMB_OFF_ITEM is not listed, so a part
 * with that tag is dropped and the skin has to supply its own. The warrior skins filter with this
 * list too.
 */
export const KEPT_LIMBS: readonly number[] = [LIMB_LEFT_LEG, LIMB_RIGHT_LEG, LIMB_OFF_ARM, LIMB_WEAPON_ARM];

const recolorTankLimbs = (color: number, lash: boolean, table: readonly Swap[]): Parts =>
  swapColors(
    tankBody(color, lash).p.filter(({ userData }) => KEPT_LIMBS.includes(userData.limb)),
    table,
  );

// Shapes of both

const band = (top: number, bottom: number, height: number, segments: number, color: PartColor, at: Placement) =>
  coloredMesh(openCylinderPrim(top, bottom, height, segments), color, at);

/** A strip of a drum; azimuth 0 is the front, and positive ones are on the weapon's side. */
function slit(top: number, bottom: number, height: number, from: number, to: number, color: PartColor, y: number) {
  // About six segments per radian, but at least three so that a narrow strip stays curved: the eye
  // slit of 1.4 radians gets 8, while a breathing slot of 0.28 rounds to 2 and is raised to 3.
  const segments = Math.max(3, Math.round(6 * (to - from)));
  // The drum's angle runs against the azimuth, so the strip has to start at its far end: -0.5 to
  // -0.22 becomes a start of π/2 + 0.22 and a sweep of 0.28.
  return coloredMesh(openCylinderPrim(top, bottom, height, segments, FRONT - to, to - from), color, { y });
}

/** On the armour of the chest. */
function torsoPoint(plate: Profile, height: number, azimuth: number, offset = 0): Point3 {
  const r = profileRadiusAt(plate, height);
  // The radius is scaled like the chest lathe, which makes an ellipse seen from above. The offset
  // is added after the scaling, so that it stays a true distance at the front and at the sides. A
  // negative offset sinks the point into the armour.
  return [(CHEST.sx * r + offset) * Math.cos(azimuth), height, (CHEST.sz * r + offset) * Math.sin(azimuth)];
}

const at = ([x, y, z]: Point3, more: Omit<Placement, 'x' | 'y' | 'z'> = {}): Placement => ({ x, y, z, ...more });
const rivet = (radius: number, color: number, place: Point3): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius), color, at(place));
const raised = (plate: Profile, points: number, offset: number): Profile =>
  plate.slice(0, points).map(([radius, height]) => [radius + offset, height]);

const belt = (plate: Profile, segments: number, color: number): BufferGeometry => {
  // The gap of 0.025 is wider than that of the panels, trims and cracks on both torsos, which lie
  // between 0.014 and 0.022, so the belt covers what runs down behind it. The two heights used
  // below are its edges, 0.52 plus and minus half of 0.07.
  const radius = (height: number): number => profileRadiusAt(plate, height) + 0.025;
  return band(radius(0.555), radius(0.485), 0.07, segments, color, { y: 0.52, ...CHEST });
};

// Bronze

const BRONZE = {
  plate: 0xc8903a,
  dark: 0xa8782a,
  bright: 0xd8a640,
  deep: 0x7a5e3a,
  lion: 0xe8b440,
  eye: 0x4a3a2c,
  slit: 0x15171c,
  leather: 0x6a4428,
} as const;

const BRONZE_TABLE: readonly Swap[] = [
  [MAIL, BRONZE.deep],
  [PLATE, BRONZE.plate],
  [BOOT, BRONZE.dark],
  [ELBOW, BRONZE.bright],
  [GAUNTLET, BRONZE.dark],
];

/** Like a bell that reaches over the neck. */
const BRONZE_HELM: Profile = [
  [0.49, -0.4],
  [0.565, -0.375],
  [0.56, -0.335],
  [0.5, -0.29],
  [0.46, -0.16],
  [0.44, 0],
  [0.43, 0.14],
  [0.4, 0.27],
  [0.32, 0.38],
  [0.18, 0.45],
  [0, 0.47],
];

function bronzeHelm(color: number): Parts {
  const { plate, dark, bright } = BRONZE;
  // One colour for each step of the profile, from the rim up: eleven points make ten steps, and
  // color lands between heights 0.27 and 0.38. A point added to BRONZE_HELM needs a colour at the
  // same place here, or the bands above it shift.
  const steps = [dark, bright, bright, plate, plate, plate, plate, color, plate, plate];
  const bell = lathePart(BRONZE_HELM, 10, plate, { y: HEAD_Y });
  const dome = BRONZE_HELM.slice(3);
  const r = (height: number): number => profileRadiusAt(dome, height) + 0.005;
  // The radii are taken at the upper and lower edge of the slot, so it leans with the wall of the
  // bell, and r keeps it 0.005 outside so that it is not buried.
  const breath = (height: number, from: number): BufferGeometry =>
    slit(r(height + 0.012), r(height - 0.012), 0.024, from, from + 0.28, BRONZE.slit, HEAD_Y + height);
  const rivets = Array.from({ length: 8 }, (_, k) => {
    const a = ((k + 0.5) / 8) * 2 * Math.PI;
    return rivet(0.026, bright, [0.505 * Math.cos(a), 1.18, 0.505 * Math.sin(a)]);
  });
  // The bell and the breathing slots follow HEAD_Y. The eye slit, nose bar, rivets, knob and ring
  // stand at fixed heights and must be moved by hand if the head anchor changes.
  return [
    tagSurf(
      cellColors(bell, steps.length, (_segment, step) => steps[step] ?? plate),
      SURF_KIND.GOLD,
    ),
    slit(r(0.06), r(0), 0.06, -0.7, 0.7, BRONZE.slit, 1.48),
    coloredMesh(boxPrim(0.03, 0.16, 0.055), BRONZE.slit, { x: r(-0.06), y: 1.39 }),
    breath(-0.14, -0.5),
    breath(-0.2, -0.5),
    breath(-0.14, 0.22),
    ...rivets,
    coloredMesh(spherePrim(0.07, 6, 3), bright, { y: 1.93, sx: 1, sy: 0.7, sz: 1 }),
    coloredMesh(new TorusGeometry(0.085, 0.028, 3, 7), dark, { y: 2.05, ry: RIGHT_ANGLE }),
  ];
}

const rim = KITE.map(([x, y]) => [1.1 * x, 1.07 * y] as const);

function lion(): Parts {
  const { dark, bright, eye } = BRONZE;
  // The corners alternate between radius 0.25 and 0.19, which gives nine tips around the face.
  // Their number has to stay even, or two long corners would meet where the ring closes at the
  // top.
  const mane = Array.from({ length: 18 }, (_, k) => {
    const [a, r] = [(k / 18) * 2 * Math.PI, k % 2 ? 0.19 : 0.25];
    return [r * Math.sin(a), 0.05 + r * Math.cos(a)] as const;
  });
  const sides = SIDES.flatMap((s) => [
    coloredMesh(spherePrim(0.055, 5, 2), bright, { x: 0.042 * s, y: -0.03, z: 0.115, sx: 1, sy: 1, sz: 0.7 }),
    coloredMesh(new OctahedronGeometry(0.02), eye, { x: 0.05 * s, y: 0.08, z: 0.12, sx: 1.4 }),
    coloredMesh(boxPrim(0.07, 0.022, 0.03), dark, { x: 0.05 * s, y: 0.115, z: 0.115, rz: 0.35 * s }),
    coloredMesh(spherePrim(0.04, 4, 2), dark, { x: 0.115 * s, y: 0.17, z: 0.075, sx: 1, sy: 1, sz: 0.5 }),
  ]);
  return [
    extrudedProfile(mane.slice().reverse(), 0.03, dark, { z: 0.045 }),
    coloredMesh(spherePrim(0.135, 6, 3), BRONZE.lion, { y: 0.05, z: 0.065, sx: 1, sy: 1.05, sz: 0.45 }),
    ...sides,
    coloredMesh(new OctahedronGeometry(0.035), eye, { y: 0.015, z: 0.13, sx: 1, sy: 0.7, sz: 1 }),
    coloredMesh(new TorusGeometry(0.075, 0.017, 3, 7), ELBOW, { y: -0.13, z: 0.115 }),
  ];
}

const bronzeShield = (color: number): Parts =>
  placeShield([
    extrudedProfile(rim, 0.06, BRONZE.deep, { z: -0.02 }),
    extrudedProfile(KITE, 0.05, color, { z: 0.006 }),
    ...shieldStraps(),
    ...SIDES.flatMap((s) => [0.42, -0.28].map((y) => rivet(0.03, BRONZE.bright, [0.36 * s, y, 0.025]))),
    ...lion(),
  ]);

function bronzeTorso(color: number, lash: boolean): Parts {
  const { plate: bronze, dark, bright, deep } = BRONZE;
  const plate = breastplate(lash);
  const bands = [0.62, 0.7].map((y) => {
    const radius = (height: number): number => profileRadiusAt(plate, height) + 0.008;
    return band(radius(y + 0.015), radius(y - 0.015), 0.03, 10, deep, { y, ...CHEST });
  });
  // A trim is 0.06 wide and centred on an edge of the front panel, which reaches 0.34 to either
  // side. It stands out by 0.02 against the panel's 0.014, so it hides the cut edge.
  const trims = SIDES.map((s) => lathePart(raised(plate, 5, 0.02), 1, bright, CHEST, FRONT + 0.34 * s - 0.03, 0.06));
  const studs = [
    ...[-1.25, -0.85, -0.5, 0.5, 0.85, 1.25].map((a) => rivet(0.024, bright, torsoPoint(plate, 0.94, a, 0.012))),
    ...[-1, -0.6, 0.6, 1].map((a) => rivet(0.02, bright, torsoPoint(plate, 0.66, a, 0.02))),
  ];
  // The upper skirt ring ends at height 0.495 with radius 0.43, and the next one begins at 0.515
  // with radius 0.42. They overlap by 0.02 with the upper one outside, so no gap shows between
  // them.
  return [
    band(0.38, 0.43, 0.11, 10, bronze, { y: 0.55, sz: 1.06 }),
    band(0.42, 0.47, 0.11, 10, dark, { y: 0.46, sz: 1.06 }),
    band(0.47, 0.475, 0.025, 10, bright, { y: 0.4, sz: 1.06 }),
    lathePart(plate, 10, bronze, CHEST),
    ...bands,
    ...[FRONT, BACK].map((a) => lathePart(raised(plate, 5, 0.014), 3, color, CHEST, a - 0.34, 0.68)),
    ...trims,
    ...studs,
    belt(plate, 10, BRONZE.leather),
    coloredMesh(boxPrim(0.05, 0.11, 0.13), bright, { x: lash ? 0.33 : 0.38, y: 0.52 }),
    band(0.23, 0.31, 0.09, 10, dark, { y: 1.13 }),
    band(0.21, 0.24, 0.06, 10, bronze, { y: 1.19 }),
  ];
}

function bronzeBastion(color: number, lash = false): BodyBuild {
  const shoulders = SIDES.flatMap((s) => [
    ...pauldronPlates(s, [color, BRONZE.dark, BRONZE.plate], 7),
    ...[-0.9, -0.3, 0.3, 0.9].map((a) => rivet(0.026, BRONZE.bright, pauldronPoint(s, 0.95, a))),
  ]);
  const p = [
    ...recolorTankLimbs(color, lash, BRONZE_TABLE),
    ...bronzeTorso(color, lash),
    ...shoulders,
    ...bronzeShield(color),
    ...bronzeHelm(color),
    ...(lash ? tankBraid(0xb0562a, BRONZE.bright) : []),
  ];
  return { p, hands: { c: BRONZE.dark, s: BRONZE.deep } };
}

// Obsidian

const { GEM, IRON } = SURF_KIND;
const ROCK = { black: 0x1c1824, dark: 0x2a2434, grey: 0x463c58, violet: 0x6a2aa8, glow: 0xa050ff } as const;

/**
 * The optional third entry also gives the recoloured part a surface kind; the elbow row goes
 * without.
 */
const OBSIDIAN_TABLE: readonly Swap[] = [
  [MAIL, ROCK.dark, IRON],
  [PLATE, ROCK.black, GEM],
  [BOOT, ROCK.grey, GEM],
  [ELBOW, ROCK.violet],
  [GAUNTLET, ROCK.dark, GEM],
];

const glow = (factor: number): PartColor => ultraGlow(ROCK.glow, factor);
const flatGemPart = (shape: BufferGeometry, color: number, place: Placement): BufferGeometry =>
  tagSurf(coloredMesh(shape, color, place), GEM);
const gemPart = (shape: BufferGeometry, color: number, place: Placement): BufferGeometry =>
  smoothNormals(flatGemPart(shape, color, place));

/** A glowing crack on a surface, which narrows to its end. */
function taperedRibbon(points: readonly Point3[], width: number, normal: (point: Point3) => Point3): BufferGeometry {
  // Needs at least two points: with one, last is 0 and the taper below would divide 0 by 0.
  const last = points.length - 1;
  const edges = points.map((point, i): readonly [Point3, Point3] => {
    // The direction comes from the two neighbours of a corner, so both pieces that meet there
    // share one edge. At the ends the index is clamped and the corner itself stands in for the
    // missing neighbour.
    const along = unitVec(subVec(points[Math.min(last, i + 1)] as Point3, points[Math.max(0, i - 1)] as Point3));
    // Full width at the first corner and 40 percent at the last: a width of 0.035 gives halves of
    // 0.0175 and 0.007.
    const half = (width * (1 - (0.6 * i) / last)) / 2;
    // The cross product is at right angles to both the normal and the path, so the ribbon lies
    // flat on the surface. The path must not run along the normal, as the product would then be
    // zero and have no direction.
    const [x, y, z] = unitVec(crossVec(normal(point), along)).map((v) => v * half) as [number, number, number];
    return [
      [point[0] - x, point[1] - y, point[2] - z],
      [point[0] + x, point[1] + y, point[2] + z],
    ];
  });
  // slice(1) shifts the index, so edges[i] is the edge before the current one. Two edges span a
  // quad, cut into two triangles; a crack of four corners becomes six triangles.
  const triangles = edges.slice(1).flatMap(([c3, c2], i) => {
    const [c0, c1] = edges[i] as readonly [Point3, Point3];
    return [[c0, c1, c2] as const, [c0, c2, c3] as const];
  });
  return twoSidedTris(triangles, glow(1.9));
}

const outward = ([x, , z]: Point3): Point3 => unitVec([x, 0, z]);
const toFront = (): Point3 => [1, 0, 0];

const OBSIDIAN_HELM: Profile = [
  [0.44, -0.37],
  [0.49, -0.24],
  [0.505, -0.06],
  [0.49, 0.12],
  [0.43, 0.28],
  [0.31, 0.4],
  [0.13, 0.48],
  [0, 0.5],
];

/**
 * Handed directly to SIDES.flatMap, which also passes an index, so a second parameter added here
 * would receive that index.
 */
function horn(side: number): Parts {
  const points: Point3[] = [
    [0.02, 1.62, 0.44 * side],
    [-0.08, 1.74, 0.66 * side],
    [-0.3, 1.92, 0.74 * side],
    [-0.56, 2.04, 0.64 * side],
  ];
  const radii = [0.1, 0.075, 0.045, 0] as const;
  return [ROCK.dark, ROCK.dark, ROCK.violet].map((color, i) => {
    const ends = [points[i] as Point3, points[i + 1] as Point3, radii[i] ?? 0, radii[i + 1] ?? 0] as const;
    return tagSurf(smoothNormals(tubeBetween(...ends, color, 4)), GEM);
  });
}

function obsidianHelm(color: number): Parts {
  const steps = [ROCK.grey, ROCK.black, ROCK.dark, ROCK.black, color, ROCK.dark, ROCK.black];
  const body = cellColors(lathePart(OBSIDIAN_HELM, 8, ROCK.black, { y: HEAD_Y }), 7, (_s, step) => steps[step] ?? 0);
  const r = (height: number): number => profileRadiusAt(OBSIDIAN_HELM, height) + 0.006;
  // The columns are x, foot height, length and tilt. A positive tilt leans backward, so the row
  // fans from slightly forward to nearly flat. The centre is lifted by 0.3 of the length instead
  // of half, which sinks the base into the helm: the spike of 0.4 at 1.95 is centred at 2.07.
  const crest = (
    [
      [0.22, 1.82, 0.2, -0.1],
      [0.1, 1.9, 0.3, 0.15],
      [-0.06, 1.95, 0.4, 0.45],
      [-0.23, 1.88, 0.32, 0.85],
      [-0.36, 1.76, 0.22, 1.2],
    ] as const
  ).map(([x, y, high, rz]) =>
    gemPart(conePrim(0.07, high, 4), ROCK.dark, { x, y: y + 0.3 * high, rz, sx: 1, sy: 1, sz: 0.6 }),
  );
  return [
    tagSurf(smoothNormals(body), GEM),
    slit(r(0.05), r(-0.01), 0.06, -0.66, 0.66, glow(2), 1.47),
    coloredMesh(boxPrim(0.03, 0.22, 0.05), glow(2), { x: r(-0.1), y: 1.35 }),
    band(0.445, 0.44, 0.03, 8, glow(1.5), { y: 1.065 }),
    ...crest,
    ...SIDES.flatMap(horn),
  ];
}

const CHEVRON = [
  [-0.3, 0.14],
  [0, 0.34],
  [0.3, 0.14],
  [0.3, 0.24],
  [0, 0.44],
  [-0.3, 0.24],
] as const;

const FACE_CRACKS = [
  [[0, -0.08], [0.1, -0.2], [0.07, -0.32], [0.16, -0.44]],
  [[0, -0.08], [-0.13, -0.15], [-0.18, -0.3], [-0.3, -0.36]],
  [[0, -0.08], [-0.08, 0.06], [-0.2, 0.1]],
] as const; // biome-ignore format: one crack a line

function obsidianShield(color: number): Parts {
  const slab = (part: BufferGeometry): BufferGeometry => tagSurf(smoothNormals(part), GEM);
  const spikes = KITE.map(([x, y]) => {
    const [dx, dy] = unitVec([x, y + 0.02, 0]);
    // A cone points along +y, so a quarter turn is taken off the outward angle: a corner straight
    // to the right has angle 0, and its spike turns by -90 degrees. The factors 1.1 and 1.07
    // repeat those of rim and must change with it.
    const place = { x: 1.1 * x + 0.07 * dx, y: 1.07 * y + 0.07 * dy, rz: Math.atan2(dy, dx) - RIGHT_ANGLE };
    return gemPart(conePrim(0.045, 0.18, 4), ROCK.dark, place);
  });
  const cracks = FACE_CRACKS.map((crack) =>
    taperedRibbon(
      crack.map(([x, y]): Point3 => [x, y, 0.034]),
      0.035,
      () => [0, 0, 1],
    ),
  );
  return placeShield([
    slab(extrudedProfile(rim, 0.06, ROCK.grey, { z: -0.02 })),
    slab(extrudedProfile(KITE, 0.05, ROCK.black, { z: 0.006 })),
    ...shieldStraps(),
    ...spikes,
    extrudedProfile(CHEVRON, 0.02, color, { z: 0.036 }),
    ...cracks,
    coloredMesh(cylinderPrim(0.11, 0.12, 0.03, 8), glow(1.8), { y: -0.08, z: 0.045, rx: RIGHT_ANGLE }),
    gemPart(conePrim(0.09, 0.26, 6), ROCK.dark, { y: -0.08, z: 0.17, rx: RIGHT_ANGLE }),
  ]);
}

/** Height and azimuth of each corner; the heart is in front. */
const BODY_CRACKS = [
  [[0.8, 0], [0.9, 0.12], [0.97, 0.07], [1.05, 0.28]],
  [[0.8, 0], [0.72, -0.16], [0.65, -0.08], [0.57, -0.3]],
  [[0.8, 0], [0.87, -0.22], [0.95, -0.2], [1.02, -0.45]],
  [[0.8, 0], [0.7, 0.2], [0.62, 0.32]],
  [[0.98, Math.PI + 0.3], [0.86, Math.PI + 0.1], [0.76, Math.PI + 0.25], [0.6, Math.PI - 0.05]],
  [[0.9, Math.PI - 0.45], [0.78, Math.PI - 0.3], [0.68, Math.PI - 0.5]],
] as const; // biome-ignore format: one crack a line

function backSpikes(plate: Profile, lash: boolean): Parts {
  const rows = [
    [Math.PI - 0.38, 0.46, 0.35],
    [Math.PI, 0.6, 0],
    [Math.PI + 0.38, 0.46, -0.35],
  ] as const;
  // The middle spike has tilt 0, which counts as false, so with lash it is left out, and
  // obsidianGiant adds the braid in that case. Giving that spike a tilt would bring it back.
  return rows
    .filter(([, , tilt]) => tilt || !lash)
    .flatMap(([azimuth, length, tilt]) => {
      const [x, y, z] = torsoPoint(plate, 0.98, azimuth, -0.04);
      const foot = { x: x - 0.02, y: y + 0.06, z, sx: 1, sy: 1.4, sz: 1 };
      return [
        gemPart(conePrim(0.1, length, 5), ROCK.dark, { x: x - 0.04, y: y + 0.42 * length, z, rz: 0.55, rx: tilt }),
        coloredMesh(new OctahedronGeometry(0.06), glow(1.8), foot),
      ];
    });
}

function obsidianTorso(color: number, lash: boolean): Parts {
  const plate = breastplate(lash);
  // A checkerboard of two dark tones. The number of segments around is even, so the pattern also
  // closes at the seam. The step count must be one less than the number of profile points.
  const shell = cellColors(lathePart(plate, 8, ROCK.dark, CHEST), plate.length - 1, (segment, step) =>
    (segment + step) % 2 ? ROCK.black : ROCK.dark,
  );
  const crystals = SIDES.flatMap((s) => [
    gemPart(new OctahedronGeometry(0.2), ROCK.grey, {
      ...at(torsoPoint(plate, 0.9, 0.42 * s, -0.02)),
      ry: -0.42 * s,
      sx: 0.25,
      sy: 0.7,
      sz: 0.85,
    }),
    gemPart(new OctahedronGeometry(0.16), ROCK.grey, {
      ...at(torsoPoint(plate, 0.64, 0.5 * s, -0.02)),
      ry: -0.5 * s,
      sx: 0.22,
      sy: 0.55,
      sz: 0.8,
    }),
  ]);
  // At 0.022 the cracks lie over the coloured panels at 0.016, and their lowest corner at 0.57
  // stays above the belt's edge at 0.555. The first four start at height 0.8 and azimuth 0, where
  // the heart covers their wide ends.
  const cracks = BODY_CRACKS.map((crack) =>
    taperedRibbon(
      crack.map(([height, azimuth]) => torsoPoint(plate, height, azimuth, 0.022)),
      0.035,
      outward,
    ),
  );
  const heart = at(torsoPoint(plate, 0.8, 0, 0.03), { sx: 0.6, sy: 1.3, sz: 1 });
  return [
    flatGemPart(openCylinderPrim(0.38, 0.43, 0.11, 8), ROCK.dark, { y: 0.55, sz: 1.06 }),
    flatGemPart(openCylinderPrim(0.42, 0.47, 0.11, 8), ROCK.black, { y: 0.46, sz: 1.06 }),
    band(0.47, 0.475, 0.025, 8, glow(1.5), { y: 0.4, sz: 1.06 }),
    tagSurf(smoothNormals(shell), GEM),
    ...[FRONT, BACK].map((a) => lathePart(raised(plate, 4, 0.016), 3, color, CHEST, a - 0.3, 0.6)),
    ...crystals,
    coloredMesh(new OctahedronGeometry(0.075), glow(2), heart),
    ...cracks,
    ...backSpikes(plate, lash),
    tagSurf(belt(plate, 8, ROCK.grey), GEM),
    coloredMesh(new OctahedronGeometry(0.05), glow(1.8), { x: lash ? 0.34 : 0.39, y: 0.52, sx: 0.6 }),
    flatGemPart(openCylinderPrim(0.23, 0.31, 0.09, 8), ROCK.dark, { y: 1.13 }),
    flatGemPart(openCylinderPrim(0.21, 0.24, 0.06, 8), ROCK.black, { y: 1.19 }),
  ];
}

function obsidianShoulder(side: number, color: number): Parts {
  const middle: Point3 = [0, 1.06, 0.5 * side];
  const away = (point: Point3): Point3 => unitVec(subVec(point, middle));
  const [low, ...upper] = pauldronPlates(side, [color, ROCK.dark, ROCK.black], 6);
  const spikes = (
    [
      [0.25, 0, 0.46],
      [0.7, -0.75, 0.32],
      [0.7, 0.75, 0.32],
      [0.75, 2.3, 0.26],
    ] as const
  ).map(([polar, azimuth, length]) => {
    const a = pauldronPoint(side, polar, azimuth);
    const [x, y, z] = away(a);
    // Walks outward in units of the spike's length. From -0.1 to 0.9 is exactly one length, which
    // matches the cone, and a tenth stays buried in the shoulder: 0.046 of the longest spike's
    // 0.46.
    const on = (f: number): Point3 => [a[0] + f * length * x, a[1] + f * length * y, a[2] + f * length * z];
    return gemPart(layBetween(conePrim(0.07, length, 4), on(-0.1), on(0.9)), ROCK.dark, {});
  });
  const crack = (
    [
      [0.6, -0.15],
      [0.85, 0.15],
      [1.1, -0.05],
    ] as const
  ).map(([polar, azimuth]) => pauldronPoint(side, polar, azimuth, 0.25));
  return [
    ...(low ? [low] : []),
    ...upper.map((plate) => tagSurf(smoothNormals(plate), GEM)),
    ...spikes,
    taperedRibbon(crack, 0.03, away),
  ];
}

function obsidianLimbs(): Parts {
  const legs = SIDES.flatMap((side) => {
    const s = 0.19 * side;
    const crack: Point3[] = [
      [0.15, 0.3, 1.05 * s],
      [0.16, 0.22, 0.95 * s],
      [0.155, 0.13, 1.08 * s],
    ];
    // Added parts need the tag of the limb they sit on, or they would not belong to it when it
    // moves. Their z is a multiple of s, which mirrors them between the legs.
    return tagLimb(side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [
      taperedRibbon(crack, 0.03, toFront),
      gemPart(conePrim(0.045, 0.14, 4), ROCK.dark, { x: 0.13, y: 0.38, z: 0.95 * s, rz: -1.1 }),
    ]);
  });
  const arm = [0.35, 0.7].map((f) =>
    gemPart(conePrim(0.04, 0.15, 4), ROCK.dark, {
      x: 0.08 + 0.17 * f,
      y: 0.88 - 0.05 * f,
      z: 0.59 - 0.07 * f,
      rx: 0.9,
    }),
  );
  return [...legs, ...tagLimb(LIMB_WEAPON_ARM, arm)];
}

function obsidianGiant(color: number, lash = false): BodyBuild {
  const p = [
    ...recolorTankLimbs(color, lash, OBSIDIAN_TABLE),
    ...obsidianLimbs(),
    ...obsidianTorso(color, lash),
    ...SIDES.flatMap((side) => obsidianShoulder(side, color)),
    ...obsidianShield(color),
    ...obsidianHelm(color),
    ...(lash ? tankBraid(0x2e2238, hexLighten(ROCK.violet, 0.2)) : []),
  ];
  return { p, hands: { c: ROCK.dark, s: ROCK.dark } };
}

export const TANK_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'tank.bronze': bronzeBastion,
  'tank.obsidian': obsidianGiant,
};
