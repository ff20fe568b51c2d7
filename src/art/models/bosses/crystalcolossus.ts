/*
 * Builds the colossus from lumps of rock, horn-shaped crystals and thin glowing veins, and returns
 * it as one merged, rigged geometry. A single Quarry carries the random generator through the body
 * helpers, so the order in which they are called is part of the shape. Legs and hips are pushed
 * first and bound to ROOT as a block; trunk, arms, head, ground and floating gems follow. After
 * rest and merge, the light colours are found again by their value in the finished model and
 * brightened.
 */
import { type BufferGeometry, DodecahedronGeometry } from 'three';
import { TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import { coloredMesh, hexMix, type Placement, type Point3, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { glowing, hornCluster, hornPart, rockLump, torusArc } from './bosskit';
import { COLOSSUS_CLIPS } from './realmclips';
import { armSwing, legChannels, RigBuilder, ROOT, riseChannel, STILL, turnChannel } from './rig';
import { ballPart, boxPart, gemPart } from './solids';

/** The colossus of the crystal caverns: stone, and light that has grown out of it. */

const STONE = 0x6a6484;
const STONE_LIGHT = 0x847c9c;
const DARK = 0x423c56;
const CRYSTAL = 0x2f90c8;
const CRYSTAL_TIP = 0xf0ffff;
const GLOW = 0x8ffaff;
/**
 * The same value as the default speck colour of rockLump, which lump leaves in place. That is why
 * the specks in the stones are brightened along with the veins; change one and the other has to
 * follow.
 */
const VEIN = 0x7fe8ff;
const SLIT = 0x0c1420;

/** Stones and crystals by the same chance every time. */
class Quarry {
  /**
   * The generator is also handed on as a bare function, by crystals and through destructuring, so
   * it must work without being called on an object.
   */
  constructor(readonly random: () => number) {}

  shade(): number {
    return hexMix(STONE, STONE_LIGHT, this.random());
  }

  /**
   * The default shade takes one draw, and it is taken when no colour or undefined is given. A lump
   * with a fixed colour takes none, so giving one lump a fixed colour changes every later random
   * shape.
   */
  lump(at: Point3, r: number, color = this.shade(), placement: Placement = {}, detail = 0, specks = 0) {
    return rockLump(at, r, color, { sx: 1, sy: 1, sz: 1, ...placement }, detail, specks);
  }

  /**
   * The first crystal follows the given direction at full length and takes no draw. The others
   * take seven draws each and reach 35 to 85 percent of the length. Without a spread, hornCluster
   * uses its own default.
   */
  crystals(at: Point3, way: Point3, count: number, length: number, r: number, spread?: number): BufferGeometry[] {
    return hornCluster(at, way, count, length, r, CRYSTAL, CRYSTAL_TIP, this.random, spread);
  }
}

/**
 * One crystal exactly as given. It takes no draw, so adding or removing one leaves the rest of the
 * model as it was.
 */
const crystal = (at: Point3, way: Point3, length: number, r: number): BufferGeometry =>
  hornPart(at, way, length, r, CRYSTAL, CRYSTAL_TIP);

const vein = (from: Point3, to: Point3, r: number, end = r): BufferGeometry => tubeBetween(from, to, r, end, VEIN, 4);

/**
 * The sign e mirrors the layout, but the second leg goes on with later draws, so the two legs
 * differ in shade. The two veins share their middle point and so read as one bent line.
 */
function leg(quarry: Quarry, e: number): BufferGeometry[] {
  const z = 0.42 * e;
  return [
    quarry.lump([0.12, 0.1, z], 0.3, DARK, { sx: 1.35, sy: 0.5 }),
    ...[-1, 0, 1].map((k) => quarry.lump([0.45, 0.08, z + 0.12 * k], 0.08, undefined, { sx: 1.3, sy: 0.8 })),
    ...quarry.crystals([0.5, 0.12, z], [1, 0.4, 0.2 * e], 2, 0.22, 0.04),
    quarry.lump([0.05, 0.45, z], 0.24, undefined, { sx: 0.95, sy: 1.25 }, 1, 0.05),
    quarry.lump([0.18, 0.66, z], 0.17, DARK, { sx: 0.8, sy: 0.9, sz: 1.1 }),
    quarry.lump([0, 0.92, z], 0.27, undefined, { sy: 1.15 }, 1, 0.06),
    crystal([-0.12, 0.85, z + 0.18 * e], [-0.3, 0.6, 0.6 * e], 0.25, 0.05),
    vein([0.22, 0.98, z + 0.06 * e], [0.25, 0.7, z + 0.1 * e], 0.014, 0.008),
    vein([0.25, 0.7, z + 0.1 * e], [0.24, 0.38, z + 0.04 * e], 0.01, 0.006),
    ...[0, 1, 2].map((k) => quarry.lump([0.2, 0.3 + 0.25 * k, z - 0.2 * e], 0.05, DARK, { rx: k, ry: 2 * k })),
  ];
}

function chest(quarry: Quarry): BufferGeometry[] {
  const { random } = quarry;
  const scree = Array.from({ length: 26 }, () => {
    const a = TAU * random();
    // The angle down from the top, 0.3 to 2.5 radians. Heights therefore run from about 2.37 to
    // 1.18, and the very top and bottom of the chest stay bare. The stretch factors nearly match
    // the big stone, so the scree sits half sunk in its surface.
    const b = 0.3 + 2.2 * random();
    const at: Point3 = [0.66 * Math.sin(b) * Math.cos(a), 1.72 + 0.68 * Math.cos(b), 0.86 * Math.sin(b) * Math.sin(a)];
    const r = 0.06 + 0.08 * random();
    // Dark stones skip the draw for a shade, so a stone uses six or seven draws depending on this
    // test.
    const color = random() < 0.3 ? DARK : quarry.shade();
    return quarry.lump(at, r, color, { rx: 3 * random(), ry: 3 * random() });
  });
  return [
    quarry.lump([0, 1.72, 0], 0.82, STONE, { sx: 0.82, sy: 0.82, sz: 1.08 }, 1, 0.07),
    ...SIDES.map((e) => quarry.lump([0.25, 1.95, 0.32 * e], 0.36, undefined, { sx: 0.7 })),
    quarry.lump([0.3, 1.45, 0], 0.4, undefined, { sx: 0.7, sz: 1.2 }, 1, 0.06),
    ...scree,
  ];
}

function core(random: () => number): BufferGeometry[] {
  const rays = Array.from({ length: 6 }, (_, k) => {
    // The offset of 0.3 turns the six rays away from the axes. Each leans forward, because its
    // direction has x = 0.5.
    const t = (TAU * k) / 6 + 0.3;
    const at: Point3 = [0.62, 1.8 + 0.12 * Math.sin(t), 0.12 * Math.cos(t)];
    return hornPart(at, [0.5, Math.sin(t), Math.cos(t)], 0.16, 0.03, GLOW, 0xffffff, 4);
  });
  const cracks = Array.from({ length: 9 }, (_, k) => {
    const t = (TAU * k) / 9;
    const n = 0.25 + 0.3 * random();
    const on = (x: number, r: number): Point3 => [x, 1.8 + r * Math.sin(t), r * Math.cos(t)];
    // Each crack starts under the ring, at radius 0.3, and runs outwards and back round the chest.
    // With n = 0.25 it ends at x = 0.38 and radius 0.55, with n = 0.55 at x = 0.26 and radius
    // 0.85, so longer cracks also reach further back.
    return vein(on(0.6, 0.3), on(0.48 - 0.4 * n, 0.3 + n), 0.022, 0.008);
  });
  return [
    torusArc(0.24, 0.07, DARK, { x: 0.62, y: 1.8, ry: RIGHT_ANGLE }, 16),
    coloredMesh(new DodecahedronGeometry(0.2), GLOW, { x: 0.62, y: 1.8 }),
    ballPart(0.12, 0xffffff, [0.7, 1.8, 0], 10, 8),
    ...rays,
    ...cracks,
  ];
}

const shoulder = (quarry: Quarry, e: number): BufferGeometry[] => [
  quarry.lump([0, 2.28, 0.86 * e], 0.42, undefined, { sy: 0.85 }, 1, 0.08),
  quarry.lump([0.12, 2.42, 0.9 * e], 0.26, DARK, { sx: 1.2, sy: 0.45, rx: 0.3 * e }),
  ...quarry.crystals([-0.05, 2.5, 0.95 * e], [-0.2, 1, 0.35 * e], 5, 0.65, 0.09, 0.5),
  ...[0, 1, 2].map((k) =>
    boxPart([0.38, 2.22 + 0.04 * k, (0.72 + 0.12 * k) * e], [0.03, 0.12 - 0.02 * k, 0.03], GLOW, {
      rx: 0.2 * e,
      rz: 0.3,
    }),
  ),
  ...quarry.crystals([0.3, 2.55, 0.26 * e], [0.1, 0.6, e], 2, 0.2, 0.035),
];

/**
 * The large middle cluster takes its draws before the two side ones. Those are given slightly
 * different sizes and angles by hand, so the back is not symmetrical.
 */
const backCrest = (quarry: Quarry): BufferGeometry[] => [
  ...quarry.crystals([-0.45, 2.15, 0], [-0.55, 1, 0], 10, 1.15, 0.15, 0.6),
  ...quarry.crystals([-0.55, 1.55, 0.3], [-1, 0.5, 0.4], 3, 0.5, 0.08),
  ...quarry.crystals([-0.55, 1.6, -0.3], [-1, 0.6, -0.4], 3, 0.45, 0.07),
];

const leftArm = (quarry: Quarry): BufferGeometry[] => [
  quarry.lump([0.02, 1.85, -1.02], 0.22, undefined, { sy: 1.5 }),
  quarry.lump([0.12, 1.5, -1.08], 0.17, DARK),
  quarry.lump([0.28, 1.17, -1.06], 0.24, undefined, { sx: 0.9, sy: 1.4, rz: -0.4 }),
  quarry.lump([0.42, 0.82, -1.05], 0.34, STONE, { sx: 1.1 }, 1, 0.1),
  ...[0, 1, 2, 3].map((k) => crystal([0.65, 0.92 - 0.07 * k, -1.18 + 0.09 * k], [1, 0.3, -0.1], 0.18, 0.04)),
  ...[0, 1, 2, 3].map((k) => vein([0.2, 1.62 - 0.12 * k, -1.14], [0.32, 1.55 - 0.12 * k, -1.19], 0.012)),
];

/** It ends in a blade of crystal. */
const rightArm = (quarry: Quarry): BufferGeometry[] => [
  quarry.lump([0.12, 1.98, 1.06], 0.22, undefined, { sy: 1.3, rx: 0.4 }),
  quarry.lump([0.35, 1.72, 1.15], 0.18, DARK),
  quarry.lump([0.62, 1.62, 1.12], 0.25, undefined, { sx: 1.5, rz: -0.2 }, 1, 0.12),
  crystal([0.82, 1.58, 1.1], [1, -0.55, 0], 1.25, 0.2),
  crystal([0.82, 1.62, 1.1], [1, -0.2, 0.25], 0.6, 0.11),
  crystal([0.78, 1.62, 1.05], [0.9, 0.2, -0.2], 0.5, 0.1),
  ...quarry.crystals([0.6, 1.75, 1.2], [0.3, 1, 0.5], 4, 0.35, 0.06),
];

const head = (quarry: Quarry): BufferGeometry[] => [
  quarry.lump([0.34, 2.5, 0], 0.3, STONE, { sy: 0.85, sz: 0.95 }, 1),
  quarry.lump([0.52, 2.58, 0], 0.18, DARK, { sx: 0.7, sy: 0.4, sz: 1.5 }),
  boxPart([0.6, 2.49, 0], [0.06, 0.05, 0.36], SLIT),
  ...SIDES.map((e) => boxPart([0.62, 2.49, 0.1 * e], [0.05, 0.04, 0.1], GLOW)),
  quarry.lump([0.55, 2.32, 0], 0.15, undefined, { sx: 0.8, sy: 0.6, sz: 1.3 }),
  ...[-2, -1, 0, 1, 2].map((k) => {
    // Spreads the five crystals of the crown into a fan. The middle one is 0.32 long and upright
    // across z; the outer ones are 0.2 long and lean outwards with a z of about 0.67.
    const t = 0.42 * k;
    const at: Point3 = [0.25, 2.7, 0.15 * Math.sin(t)];
    return crystal(at, [-0.15, 1, 0.9 * Math.sin(t)], 0.32 - 0.06 * Math.abs(k), 0.05);
  }),
];

function ground(quarry: Quarry): BufferGeometry[] {
  const { random } = quarry;
  const rubble = Array.from({ length: 12 }, () => {
    const a = TAU * random();
    // Keeps the rubble in a ring between 0.9 and 1.5 from the middle, out from under the body.
    const far = 0.9 + 0.6 * random();
    const r = 0.05 + 0.09 * random();
    const color = random() < 0.5 ? DARK : quarry.shade();
    return quarry.lump([far * Math.cos(a), 0.04, far * Math.sin(a)], r, color, { sy: 0.6, ry: 3 * random() });
  });
  // The lean is 0.3 times the position, so each cluster tilts away from the colossus: the one at x
  // = 0.9, z = -0.7 points along [0.27, 1, -0.21].
  const clusters = (
    [
      [0.9, -0.7, 0.4],
      [-0.8, 0.85, 0.35],
      [-0.95, -0.55, 0.3],
      [0.75, 0.9, 0.28],
    ] as const
  ).flatMap(([x, z, length]) => quarry.crystals([x, 0, z], [0.3 * x, 1, 0.3 * z], 3, length, 0.06));
  return [...rubble, ...clusters];
}

/**
 * The colour passed in tints just the floating gems; stone and crystal keep the constants above.
 */
export function crystalcolossusModel(color: number): BufferGeometry {
  const quarry = new Quarry(seededRandom(11));
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const neck: Point3 = [0.3, 2.32, 0];
  const waist = rig.bone('govde', [0, 1.2, 0], ROOT, 0.3);
  const armR = rig.bone('kolR', [0, 2.12, 1], waist);
  const armL = rig.bone('kolL', [0, 2.12, -0.98], waist);
  const skull = rig.bone('bas', neck, waist, 0.15);

  for (const e of SIDES) {
    const step = legChannels([0, 1.05, 0.42 * e], 0, e > 0 ? 'A' : 'B', 0.22, 0.16);
    rig.limb(step, () => parts.push(...leg(quarry, e)));
  }
  parts.push(quarry.lump([0, 1.12, 0], 0.48, DARK, { sx: 0.78, sy: 0.5, sz: 1.15 }));
  // Binds all that has been pushed so far, from index 0: both legs and the hip stone. It has to
  // run before the chest is pushed, or the trunk would be bound to ROOT as well.
  rig.onSince(0, ROOT);

  parts.push(...chest(quarry), ...core(quarry.random), ...shoulder(quarry, -1), ...shoulder(quarry, 1));
  parts.push(...backCrest(quarry));
  // Each arm is pushed under its own bone. The swing amount of this arm is 0.14, twice the 0.07 of
  // the arm with the blade.
  rig.limb(armSwing([0, 2.15, -0.95], 'B', 0.14), () => rig.on(armL, () => parts.push(...leftArm(quarry))));
  rig.limb(armSwing([0, 2.15, 1], 'A', 0.07), () => rig.on(armR, () => parts.push(...rightArm(quarry))));
  rig.limb([turnChannel('nod', [0.3, 2.3, 0], [0, 0, 1], -0.04)], () =>
    rig.on(skull, () => parts.push(...head(quarry))),
  );
  rig.add(STILL, () => parts.push(...ground(quarry)));
  rig.limb([riseChannel(0.08)], () => {
    for (let k = 0; k < 5; k++) {
      const n = (TAU * k) / 5;
      // Five gems on an oval round the head. The doubled angle makes their height rise and fall
      // twice round the ring, between 2.73 and 2.97 at most.
      const at: Point3 = [-0.1 + 0.95 * Math.cos(n), 2.85 + 0.12 * Math.sin(2 * n), 1.1 * Math.sin(n)];
      parts.push(gemPart(0.07, color, at, { sy: 1.8, rz: n }));
    }
  });
  rig.rest(waist);
  // The const assertion keeps kind as the literal 'walk'; without it the type would widen to
  // string once the object stands on its own.
  const gait = { kind: 'walk', bob: 0.05, roll: 0.05, pitch: 0.02 } as const;
  // Runs on the merged model, so one pass reaches all parts. A vertex counts if its channels
  // differ by less than 0.04 in sum from a listed light. On a crystal that leaves the pale tip,
  // while the blue shaft keeps its brightness.
  return glowing(rig.merge({ ...gait, atk: COLOSSUS_CLIPS }, [], 0.93), [GLOW, VEIN, CRYSTAL_TIP], 1.4);
}
