/*
 * Builds the missile and its launcher tower, and tells where the missiles leave it. The tower is
 * assembled from pieces that each hold two lists, one of lit parts and one of glowing parts; these
 * are merged and then scaled, turned and lifted onto the pedestal in one step. The muzzle
 * functions use the same scale, height and pod offset as that step, so shots stay lined up with
 * the model at each level. Higher levels load more tubes and add to what lower levels have.
 */
import { type BufferGeometry, CatmullRomCurve3, TorusGeometry, TubeGeometry, Vector3 } from 'three';
import { DETAIL_MAT } from '../detail';
import { lathePart } from '../heroes/parts';
import { coloredMesh, joinParts, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { shadeColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { type Outline, prismPart } from './kit/solids';
import { ringSet } from './towerdeck';
import { hoop, type LitAndGlow, type Muzzle } from './towerkit';

/** A launcher with two pods of six tubes. It is built looking along +z and turned toward the field at -x. */

const { COBBLE, STONE } = DETAIL_MAT;

const ARMOUR = 0x7c8a6a;
const FRAME = 0x33383e;
const GLOW = 0x5cf0ff;
const EMPTY = 0x1c2024;
const BODY = 0xe8e4d8;
const BAND = 0x52565e;
const TRIM = 0xd8402c;
const BEACON = 0xff4a3a;
const GROUND = 0x8c867a;
const PEDESTAL = 0x9a968c;
const INLAY = 0xd8b050;

/** Of a pod's middle from the launcher's. */
const POD_OUT = 0.78;
/**
 * Height of a pod's middle before scaling; the muzzle is worked out from it too, so moving the
 * pods moves the shots.
 */
const POD_HEIGHT = 1.085;
/** Row and column of the tubes, in the order in which higher levels load them. */
const POD_LOAD_ORDER = [[0, 1], [1, 1], [0, 0], [1, 2], [1, 0], [0, 2]] as const; // biome-ignore format: one pod

const launcherScale = (level: number): number => 0.8 + 0.04 * Math.min(5, level);
/**
 * Grows from 0.08, the thickness of the ground disc alone, to 0.56 at level 5, and stays there.
 * The scale above has the same cap, going from 0.84 to 1.
 */
const pedestalHeight = (level: number): number => 0.08 + 0.12 * (Math.min(5, level) - 1);

/**
 * Repeats what the tower does to the pods: scale first, then lift. Level 1 gives a height of 0.08
 * + 1.085 * 0.84 = 0.991 and a second value of 0.353; level 5 gives 1.645 and 0.42.
 */
export function missileMuzzle(level: number): Muzzle {
  return [pedestalHeight(level) + POD_HEIGHT * launcherScale(level), 0.42 * launcherScale(level)];
}

/** How far to the side of the tower's middle the pods shoot. */
export const missileSpread = (level: number): number => POD_OUT * launcherScale(level);

// The missile

const MISSILE_PROFILE = [
  [0.05, 0], [0.055, 0.012], [0.07, 0.12], [0.083, 0.3], [0.083, 0.615], [0.083, 0.635], [0.078, 0.735], [0.056, 0.832], [0, 0.9],
] as const; // biome-ignore format: one outline
const FIN: Outline = [[0.053, 0.034], [0.151, 0.037], [0.159, 0.073], [0.075, 0.265]]; // biome-ignore format: one outline
const FIN_TRIM: Outline = [[0.133, 0.04], [0.149, 0.042], [0.154, 0.068]]; // biome-ignore format: one outline

/** Stands on its tail, 0.9 high. */
export function missileParts(): BufferGeometry[] {
  // The bands are a hair wider than the body's 0.083, and the fin trims 0.001 thicker than the
  // fins on each face, so that their surfaces don't coincide and flicker. The nozzle reaches 0.045
  // below the origin.
  return [
    lathePart(MISSILE_PROFILE, 10, BODY),
    drumAt(0.0845, 0.0845, 0.022, 10, BAND, 0, 0.625, 0),
    drumAt(0.0846, 0.0846, 0.014, 10, TRIM, 0, 0.588, 0),
    drumAt(0.05, 0.038, 0.05, 10, BAND, 0, -0.02, 0),
    ...[0, 1, 2, 3].flatMap((k) => [
      prismPart(FIN, 0.012, BODY, { ry: k * RIGHT_ANGLE }),
      prismPart(FIN_TRIM, 0.014, TRIM, { ry: k * RIGHT_ANGLE }),
    ]),
  ];
}

/**
 * One joined geometry for a missile by itself; the spare on the tower takes the loose parts
 * instead, to sort them with the lit ones.
 */
export const missileGeometry = (): BufferGeometry => joinParts(missileParts());

// The tower

export const missileTowerLit = (level: number): BufferGeometry[] => missileTower(Math.max(1, level)).lit;
/**
 * Like the function above, it builds the whole tower and keeps one of the two lists. A level below
 * 1 is treated as 1.
 */
export const missileTowerGlow = (level: number): BufferGeometry[] => missileTower(Math.max(1, level)).glow;

/**
 * Lit and glowing parts must go through the same transform, or the lights drift off their mounts.
 * The quarter turn brings +z round to -x. The pedestal is left out of it, since it is already
 * given in final size, and it has nothing that glows.
 */
function missileTower(level: number): LitAndGlow {
  const pieces = [launcherBody(), ...SIDES.map((side) => pod(level, side)), ...outfit(level)];
  const turned = (parts: BufferGeometry[]) =>
    placeParts(parts, { s: launcherScale(level), ry: -RIGHT_ANGLE, y: pedestalHeight(level) });
  return {
    lit: [...pedestal(level), ...turned(pieces.flatMap(({ lit }) => lit))],
    glow: turned(pieces.flatMap(({ glow }) => glow)),
  };
}

function pedestal(level: number): BufferGeometry[] {
  const parts = [drumAt(1.16, 1.2, 0.08, 18, GROUND, 0, 0.04, 0, { m: COBBLE })];
  const top = pedestalHeight(level);
  // Turns the octagon by half a side, so that flat sides and not corners face along the axes. The
  // rim and inlays share the turn to stay in line with it.
  const ry = Math.PI / 8;
  // At level 1 the top is that of the ground disc, 0.08, and the block would have no height. At
  // level 2 it is 0.2 - 0.08 = 0.12 high.
  if (level >= 2) {
    parts.push(
      drumAt(1.04, 1.06, top - 0.08, 8, PEDESTAL, 0, (top + 0.08) / 2, 0, { ry, m: STONE }),
      coloredMesh(new TorusGeometry(1, 0.025, 4, 8).rotateX(RIGHT_ANGLE), shadeColor(PEDESTAL, 0.7), { y: top, ry }),
    );
  }
  if (level >= 5) {
    // Eight inlays, one toward each corner of the octagon, raised by half their thickness so that
    // they lie on the top surface.
    for (let k = 0; k < 8; k++) {
      const inlay = boxAt(0.07, 0.012, 0.24, INLAY, 0, 0, 0);
      parts.push(...ringSet([inlay], (k * Math.PI) / 4 + ry, 0.88, top + 0.006));
    }
  }
  return parts;
}

/**
 * The launcher lays this outline flat with a right angle about x, which turns its second
 * coordinate into depth: the edge at 0.48 is the front.
 */
const BASE_PLATE: Outline = [
  [-0.63, -0.44], [0.63, -0.44], [0.71, -0.22], [0.71, 0.3], [0.5, 0.48], [-0.5, 0.48], [-0.71, 0.3], [-0.71, -0.22],
]; // biome-ignore format: one outline
const TORSO: Outline = [[-0.22, -0.25], [0.22, -0.25], [0.28, 0.17], [0.18, 0.36], [-0.18, 0.36], [-0.28, 0.17]]; // biome-ignore format: one outline
const POD: Outline = [
  [-0.29, -0.31], [0.29, -0.31], [0.35, -0.18], [0.35, 0.23], [0.24, 0.34], [-0.24, 0.34], [-0.35, 0.23], [-0.35, -0.18],
]; // biome-ignore format: one outline

/** The head of a bolt that faces +z. */
const boltFront = (radius: number, x: number, y: number, z: number): BufferGeometry =>
  drumAt(0.88 * radius, radius, 0.014, 8, FRAME, x, y, z, { rx: RIGHT_ANGLE });
const boltTop = (radius: number, x: number, y: number, z: number): BufferGeometry =>
  drumAt(0.88 * radius, radius, 0.014, 8, FRAME, x, y, z);

function launcherBody(): LitAndGlow {
  // The two lenses differ in radius and sit on the head's front plate, whose face is at 0.171 +
  // 0.01 = 0.181.
  const lens = (radius: number, x: number) =>
    drumAt(radius, radius, 0.018, 14, GLOW, x, 1.38, 0.191, { rx: RIGHT_ANGLE });
  const feet = SIDES.flatMap((a) =>
    SIDES.flatMap((b) => {
      const [x, z] = [0.58 * a, 0.31 * b];
      return [
        boxAt(0.29, 0.12, 0.26, FRAME, x, 0.07, z),
        boxAt(0.23, 0.06, 0.2, ARMOUR, x, 0.19, z),
        boltTop(0.025, x, 0.231, z),
      ];
    }),
  );
  return {
    lit: [
      prismPart(BASE_PLATE, 0.17, ARMOUR, { y: 0.12, rx: RIGHT_ANGLE }),
      ...feet,
      drumAt(0.34, 0.43, 0.2, 24, FRAME, 0, 0.32, 0),
      drumAt(0.39, 0.39, 0.075, 24, ARMOUR, 0, 0.46, 0),
      prismPart(TORSO, 0.47, ARMOUR, { y: 0.8, z: -0.045 }),
      boxAt(0.39, 0.15, 0.33, FRAME, 0, 1.18, -0.045),
      boxAt(0.22, 0.15, 0.24, ARMOUR, 0, 1.37, 0.04),
      // The neck between the two.
      boxAt(0.16, 0.08, 0.18, FRAME, 0, 1.27, 0.02),
      boxAt(0.16, 0.105, 0.02, FRAME, 0, 1.375, 0.171),
    ],
    glow: [hoop(0.34, 0.014, GLOW, 0.51, {}, 28), lens(0.03, -0.045), lens(0.022, 0.045)],
  };
}

/** Which of a pod's tubes hold a missile, by row and column; the two pods mirror each other. */
function loadedTubes(level: number, side: number): Set<number> {
  // Level 1 loads two tubes per pod and each level adds one, up to six at level 5. The column is
  // flipped for the -x pod: at level 3 the +x pod fills 1, 4, 0 and 5, the other 1, 4, 2 and 3.
  const loaded = POD_LOAD_ORDER.slice(0, Math.min(6, level + 1));
  return new Set(loaded.map(([row, column]) => row * 3 + (side > 0 ? column : 2 - column)));
}

/**
 * The profile ends where it starts, so turning it gives a closed ring with a hole. Its inner
 * radius of 0.055 is that of the dark tube behind it.
 */
const COLLAR = [[0.055, -0.043], [0.079, -0.043], [0.079, 0.043], [0.055, 0.043], [0.055, -0.043]] as const; // biome-ignore format: one outline
const NOSE = [
  [0, -0.045], [0.051, -0.045], [0.051, 0.015], [0.045, 0.05], [0.027, 0.088], [0.008, 0.112], [0, 0.117],
] as const; // biome-ignore format: one outline

function pod(level: number, side: number): LitAndGlow {
  const x = side * POD_OUT;
  const lit = [
    tubeBetween([0.2 * side, 0.89, -0.02], [0.56 * side, 1.06, -0.02], 0.095, 0.095, FRAME, 16),
    drumAt(0.155, 0.155, 0.075, 16, ARMOUR, 0.35 * side, 1.03, -0.04, { rz: RIGHT_ANGLE }),
    prismPart(POD, 0.66, ARMOUR, { x, y: POD_HEIGHT, z: -0.08 }),
    boxAt(0.56, 0.53, 0.035, FRAME, x, POD_HEIGHT, 0.275),
  ];
  const glow = [boxAt(0.12, 0.035, 0.02, GLOW, x, 0.84, 0.302)];
  const loaded = loadedTubes(level, side);
  for (let row = 0; row < 2; row++) {
    for (let column = 0; column < 3; column++) {
      // The middle column lies on the pod's axis with the others 0.176 to either side; row 0 is
      // 0.12 below the middle and row 1 as far above.
      const tube = { x: x + (column - 1) * 0.176, y: POD_HEIGHT + (row - 0.5) * 0.24 };
      lit.push(
        lathePart(COLLAR, 10, ARMOUR, { ...tube, z: 0.3, rx: RIGHT_ANGLE }),
        drumAt(0.055, 0.055, 0.11, 10, FRAME, tube.x, tube.y, 0.32, { rx: RIGHT_ANGLE }),
      );
      // This number has to be formed as in `loadedTubes`, three columns to a row.
      if (loaded.has(row * 3 + column)) {
        // The right angle about x points the profile's upward axis out of the tube. The glowing
        // ring needs no turn, because a torus already faces +z. An empty tube gets a dark disc
        // instead.
        lit.push(lathePart(NOSE, 10, BODY, { ...tube, z: 0.365, rx: RIGHT_ANGLE }));
        glow.push(coloredMesh(new TorusGeometry(0.052, 0.007, 5, 10), GLOW, { ...tube, z: 0.372 }));
      } else lit.push(drumAt(0.05, 0.05, 0.012, 8, EMPTY, tube.x, tube.y, 0.372, { rx: RIGHT_ANGLE }));
    }
  }
  for (const dx of [-0.3, 0.3]) for (const y of [0.83, 1.34]) lit.push(boltFront(0.016, x + dx, y, 0.275));
  // The plates stack on the pod's roof, at 1.085 + 0.34 = 1.425, each just above the one below.
  if (level >= 2) {
    lit.push(
      boxAt(0.49, 0.032, 0.4, FRAME, x, 1.443, -0.08),
      boxAt(0.27, 0.028, 0.22, ARMOUR, x, 1.473, -0.08),
      ...[-0.16, 0].map((z) => boltTop(0.015, x, 1.493, z)),
    );
  }
  if (level >= 3) lit.push(...podArmour(x, side));
  return { lit, glow };
}

function podArmour(x: number, side: number): BufferGeometry[] {
  // Runs from the torso round to the pod's back, mirrored by `side`. The last point, at z -0.4,
  // lies inside the pod, whose back is at -0.41, so the cable's open end is hidden.
  const cable = [[0.2 * side, 0.67, -0.21], [0.36 * side, 0.69, -0.32], [0.45 * side, 0.92, -0.4], [x, 1, -0.4]] as const; // biome-ignore format: one cable
  const curve = new CatmullRomCurve3(cable.map(([px, py, pz]) => new Vector3(px, py, pz)));
  // The cooling ribs go on the outer flank and the back, since the inner flank faces the torso and
  // the front holds the tubes.
  return [
    boxAt(0.035, 0.42, 0.44, FRAME, x + 0.36 * side, POD_HEIGHT, -0.08),
    ...[0, 1, 2, 3].map((k) => boxAt(0.045, 0.043, 0.31, ARMOUR, x + 0.386 * side, 0.94 + 0.09 * k, -0.08)),
    boxAt(0.46, 0.28, 0.022, FRAME, x, POD_HEIGHT, -0.429),
    ...[0, 1, 2, 3, 4].map((k) => boxAt(0.05, 0.22, 0.026, ARMOUR, x - 0.16 + 0.08 * k, POD_HEIGHT, -0.453)),
    coloredMesh(new TubeGeometry(curve, 14, 0.027, 6), FRAME),
  ];
}

/** What the levels add around the launcher. */
function outfit(level: number): LitAndGlow[] {
  // Each test adds to the ones before it, and level 1 gets an empty list. The beacon of level 5
  // relies on this: it sits on the tip of the mast that level 2 puts up.
  const pieces: LitAndGlow[] = [];
  if (level >= 2) {
    pieces.push({
      lit: [
        tubeBetween([0, 1.44, -0.045], [0, 1.72, -0.045], 0.012, 0.007, FRAME, 6),
        drumAt(0.018, 0.018, 0.04, 8, FRAME, 0, 1.67, -0.045),
        boxAt(0.2, 0.25, 0.035, FRAME, 0, 0.79, 0.209),
        ...[0.72, 0.785, 0.85].map((y) => boxAt(0.12, 0.018, 0.012, ARMOUR, 0, y, 0.232)),
      ],
      glow: [boxAt(0.16, 0.027, 0.015, GLOW, 0, 0.96, 0.2)],
    });
  }
  if (level >= 4) pieces.push(ammunition());
  if (level >= 5) {
    // Used for the bowl and for the foot of its feed. The feed's end must lie along the bowl's
    // axis, which a turn of 0.95 tips forward and up.
    const dish: Point3 = [0, 1.55, -0.36];
    pieces.push({
      lit: [
        tubeBetween([0, 0.95, -0.28], [0, 1.5, -0.34], 0.03, 0.022, FRAME, 8),
        drumAt(0.2, 0.05, 0.07, 14, ARMOUR, ...dish, { rx: 0.95 }),
        tubeBetween(dish, [0, 1.64, -0.24], 0.008, 0.008, FRAME, 5),
      ],
      glow: [ballAt(0.032, BEACON, 0, 1.75, -0.045), ballAt(0.018, GLOW, 0, 1.645, -0.235)],
    });
  }
  return pieces;
}

function ammunition(): LitAndGlow {
  const z = -0.66;
  // Laid on its side first, nose toward +x, and moved afterwards. Scaled to 0.85 it is 0.765 long,
  // so a tail at -0.38 puts the nose at 0.385 and centres it over the two boxes.
  const spare = placeParts(missileParts(), { rz: -RIGHT_ANGLE });
  return {
    lit: [
      ...SIDES.flatMap((side) => [
        boxAt(0.34, 0.2, 0.22, ARMOUR, 0.46 * side, 0.1, z),
        boxAt(0.36, 0.03, 0.24, FRAME, 0.46 * side, 0.215, z),
        boxAt(0.05, 0.3, 0.14, FRAME, 0.24 * side, 0.15, z),
      ]),
      ...placeParts(spare, { x: -0.38, y: 0.38, z, s: 0.85 }),
    ],
    glow: SIDES.map((side) => boxAt(0.26, 0.03, 0.012, GLOW, 0.46 * side, 0.12, -0.546)),
  };
}
