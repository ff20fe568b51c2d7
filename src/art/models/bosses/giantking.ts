/*
 * Assembles a walking giant from many small coloured geometries gathered in one list, which the
 * RigBuilder shares. The part functions place their pieces in absolute model coordinates, x ahead
 * and y up, so neighbours fit because their numbers agree. giantkingModel works out a palette from
 * one colour, sets up the bones, then pushes the parts inside rig callbacks that give them a bone
 * or a motion channel. One seeded generator serves torso, mantle and menhirs in that order, so an
 * extra draw in one reshapes the ones after it.
 */
import type { BufferGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  lerpPoint,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
} from '../kit';
import { addScaled } from '../points';
import { chainLinks, glowing, hash2, recolorVertices, rockLump, spikeCone, torusArc } from './bosskit';
import { GIANT_CLIPS } from './clips';
import { FIST, giantArm, knuckles, runeHammer } from './giantgear';
import {
  BRASS,
  BRONZE,
  BRONZE_DARK,
  EYE,
  FUR,
  FUR_DARK,
  FUR_LIGHT,
  GRASS,
  HEATHER,
  IRIS,
  LEATHER,
  type Look,
  MOSS,
  RUNE,
  STONE,
  TOOTH,
  WOAD,
} from './giantkingcolors';
import { armSwing, hemChannels, legChannels, RigBuilder, ROOT, turnChannel } from './rig';
import { ballPart, blockPart, discPart, ellipsoidPart, ellipsoidPoint } from './solids';
import {
  coilPart,
  lathePart,
  limbTube,
  resampleProfile,
  sheetGrid,
  splineFrames,
  tubeOnFrames,
  tubeThrough,
} from './tubes';

/** The giant king of the highlands: woad on his skin, standing stones for a crown, a rune hammer in his fist. */

// Below the belt

function leg({ shade, light, limb }: Look, s: number): BufferGeometry[] {
  const hip: Point3 = [0, 1.25, 0.32 * s];
  const knee: Point3 = [0.08, 0.7, 0.36 * s];
  const ankle: Point3 = [0, 0.16, 0.36 * s];
  // The fur wrap runs from 0.1 above the ankle to 0.08 below the knee, that is from y 0.26 to
  // 0.62, which leaves both joints free.
  const low = addScaled(ankle, [0, 0.1, 0]);
  const high = addScaled(knee, [0, -0.08, 0]);
  const wrap = tubeThrough(
    [low, lerpPoint(low, high, 0.5), high],
    (u) => 0.165 + 0.03 * Math.sin(Math.PI * u),
    (u, a) =>
      hexMix(
        FUR_DARK,
        FUR_LIGHT,
        (Math.sin(11 * a + 9 * u) + 1) * 0.3 + hash2(Math.floor(6 * a), Math.floor(8 * u)) * 0.25,
      ),
    10,
    14,
  );
  return [
    limbTube([hip, lerpPoint(hip, knee, 0.5), knee], 0.25, 0.17, 0.03, limb),
    limbTube([knee, lerpPoint(knee, ankle, 0.5), ankle], 0.17, 0.12, 0.02, limb),
    ballPart(0.15, light, addScaled(knee, [0.04, 0, 0])),
    wrap,
    ...[0.2, 0.5, 0.8].map((f) => {
      // A ring of radius 0.19 and thickness 0.02 reaches 0.21, past the wrap's widest 0.195 at
      // mid-shin, so the brass is not buried in the fur.
      const [x, y, z] = lerpPoint(low, high, f);
      return torusArc(0.19, 0.02, BRASS, { x, y, z, rx: RIGHT_ANGLE });
    }),
    ellipsoidPart([0.12, 0.09, 0.36 * s], [0.3, 0.1, 0.17], shade),
    ...[0, 1, 2, 3].map((k) => ballPart(0.045, shade, [0.38, 0.05, 0.36 * s + 0.075 * (k - 1.5)], 8, 6)),
    ellipsoidPart([0.02, 0.16, 0.36 * s], [0.2, 0.08, 0.2], FUR),
  ];
}

function kilt(): BufferGeometry[] {
  const skirt = lathePart(
    resampleProfile(
      [
        [0.56, 0.85],
        [0.48, 1.15],
        [0.42, 1.38],
      ],
      12,
    ),
    80,
    (x, y, z) => {
      // Bands 0.2 rad wide alternate around the kilt. An angle of 0.1 gives floor(4.1 * 5) = 20,
      // even, so it is shaded; 0.3 gives 21 and stays plain leather. The shaded bands darken
      // towards the hem.
      const pleat = Math.floor((Math.atan2(z, x) + 4) * 5) % 2 === 0;
      return pleat ? hexMix(hexScale(LEATHER, 0.7), LEATHER, smoothstep(0.85, 1.3, y)) : LEATHER;
    },
  );
  // The fringe starts at radius 0.56 and height 0.86, just over the lowest point of the skirt's
  // profile, so change them together. Lengths repeat in threes to make the edge uneven without
  // drawing random numbers.
  const fringe = Array.from({ length: 32 }, (_, k) => {
    const a = (TAU * k) / 32;
    const way: Point3 = [0.25 * Math.cos(a), -1, 0.25 * Math.sin(a)];
    const at: Point3 = [0.56 * Math.cos(a), 0.86, 0.56 * Math.sin(a)];
    return spikeCone(at, way, 0.025, [0.08, 0.11, 0.14][k % 3] as number, hexScale(LEATHER, 0.75), 3);
  });
  // Seven plates cover the front from -0.9 to 0.9 rad. They are turned before being moved out; the
  // other way round, the turn would swing them about the model's origin and double their angle or
  // cancel it.
  const plates = Array.from({ length: 7 }, (_, k) => {
    const a = -0.9 + 0.3 * k;
    return coloredMesh(boxPrim(0.02, 0.12, 0.08), k % 2 ? BRONZE_DARK : BRONZE, { rz: 0.15 })
      .rotateY(-a)
      .translate(0.53 * Math.cos(a), 1, 0.53 * Math.sin(a));
  });
  const belt = torusArc(0.45, 0.055, hexScale(LEATHER, 0.8), { y: 1.38, rx: RIGHT_ANGLE });
  // The stretch along z applies to the cloth, plates and belt as one group, so they keep fitting
  // one another. The buckle stays outside it and remains round.
  return [
    // His thighs need the room.
    ...[skirt, ...fringe, ...plates, belt].map((part) => part.scale(1, 1, 1.3)),
    discPart([0.46, 1.38, 0], [1, 0, 0], 0.11, BRONZE, 0.05),
    coilPart([0.49, 1.38, 0], [1, 0, 0], 0.085, 2.5, BRONZE_DARK, 0.01),
  ];
}

// Torso

const CHEST: Point3 = [0.04, 2, 0];
const CHEST_SIZE: Point3 = [0.42, 0.38, 0.6];

function torso({ skin, shade, light, hair }: Look, random: () => number): BufferGeometry[] {
  const belly = recolorVertices(ellipsoidPart([0.05, 1.6, 0], [0.42, 0.4, 0.52], skin), (x) =>
    hexMix(shade, skin, smoothstep(-0.2, 0.3, x)),
  );
  const chest = recolorVertices(ellipsoidPart(CHEST, CHEST_SIZE, skin), (x) =>
    hexMix(shade, light, smoothstep(-0.2, 0.4, x)),
  );
  const woad = SIDES.flatMap((s) => [
    ellipsoidPart([0.3, 2.04, 0.22 * s], [0.15, 0.16, 0.24], light, { ry: -0.3 * s }),
    coilPart([0.455, 2.04, 0.24 * s], [1, 0.05, 0.35 * s], 0.09, 2.2, WOAD, 0.011),
    coilPart([0.44, 1.62, 0.2 * s], [1, -0.1, 0.45 * s], 0.07, 1.8, WOAD, 0.01),
  ]);
  const bars = [0, 1, 2, 3].map((k) =>
    coloredMesh(boxPrim(0.01, 0.012, 0.18), WOAD, { x: 0.455 + 0.005 * k, y: 1.86 - 0.04 * k }),
  );
  // Each curl draws three numbers, 48 in total, before the mantle takes its own from the same
  // generator.
  const curls = Array.from({ length: 16 }, () => {
    const at = ellipsoidPoint(CHEST, CHEST_SIZE, 0.36 * (random() - 0.5), -0.32 + 0.68 * random());
    return spikeCone(at, [1, -1.2, random() - 0.5], 0.012, 0.05, hair, 4);
  });
  return [belly, chest, ...woad, ...bars, ...curls];
}

function necklace(): BufferGeometry[] {
  const points = Array.from({ length: 13 }, (_, k): Point3 => {
    const z = -0.32 + (0.64 * k) / 12;
    const y = 2.1 + 0.2 * (z / 0.32) ** 2;
    const [cx, cy] = CHEST;
    const [rx, ry, rz] = CHEST_SIZE;
    // Solves the chest ellipsoid for x at this height and side. In the middle, z 0 and y 2.1 leave
    // 0.93, so x is 0.04 + 0.42 * 0.965 + 0.05 = 0.495, a little in front of the skin. The floor
    // of 0.02 keeps the square root real should a point fall outside the chest.
    const inside = 1 - ((y - cy) / ry) ** 2 - (z / rz) ** 2;
    return [cx + rx * Math.sqrt(Math.max(0.02, inside)) + 0.05, y, z];
  });
  const hung = points.slice(1, -1).map((at, i) => {
    // Restores the index that slice shifted by one. Odd places carry teeth, 4 and 8 a rune stone,
    // and 2, 6 and 10 a plain one; the two ends hang nothing.
    const k = i + 1;
    if (k % 2) return spikeCone(at, [0.1, -1, 0], 0.025, 0.11, TOOTH, 6);
    return rockLump(at, 0.03, k % 4 ? STONE : RUNE, { sx: 1, sy: 1, sz: 0.6 });
  });
  return [
    tubeThrough(
      points,
      () => 0.012,
      () => BRASS,
      24,
      5,
    ),
    ...hung,
  ];
}

/**
 * Pairs of radius and height from the lower edge up to the neck. The radius is the one across z,
 * since depth along x is later cut to 0.7 of it.
 */
const MANTLE = [
  [0.7, 1.95],
  [0.86, 2.2],
  [0.84, 2.4],
  [0.5, 2.52],
  [0.22, 2.56],
] as const;
/**
 * Half of the gap at the front, in radians. The lathe gets twice this value, and the tufts are
 * spread over the remaining angle so that none hangs in the opening.
 */
const OPEN = 0.72;

function mantle(random: () => number): BufferGeometry[] {
  const furry = (_x: number, y: number, _z: number, a: number): number =>
    hexMix(FUR_DARK, FUR_LIGHT, hash2(Math.floor(14 * a), Math.floor(16 * y)) * 0.6 + smoothstep(2.2, 2.45, y) * 0.2);
  const outline = resampleProfile(MANTLE, 20);
  const tufts = Array.from({ length: 70 }, (_, k) => {
    // The index stays within the outline as long as random stays below 1; the fallback to the
    // first profile point also satisfies the type of an indexed read.
    const [r, y] = outline[Math.floor(random() * outline.length)] ?? MANTLE[0];
    const a = OPEN + random() * (TAU - 2 * OPEN);
    const way: Point3 = [0.7 * Math.cos(a), y < 2.1 ? -0.9 : 0.15, Math.sin(a)];
    const color = [FUR, FUR_DARK, FUR_LIGHT][k % 3] as number;
    return spikeCone([0.7 * r * Math.cos(a), y, r * Math.sin(a)], way, 0.04, 0.1 + 0.08 * random(), color, 4);
  });
  // 0.588 is 0.84 * 0.7, the mantle's radius after its flattening along x, so the clasps land on
  // the edges of the opening. A change to the scale below has to be carried over here and into the
  // tufts.
  const corner = (s: number): Point3 => [0.588 * Math.cos(OPEN) + 0.03, 2.26, 0.84 * Math.sin(OPEN) * s];
  const clasps = SIDES.flatMap((s) => [
    discPart(corner(s), [1, 0.1, 0.3 * s], 0.07, BRONZE, 0.025),
    coilPart(addScaled(corner(s), [0.018, 0, 0.005 * s]), [1, 0.1, 0.3 * s], 0.05, 2, BRONZE_DARK, 0.009),
  ]);
  return [
    lathePart(outline, 36, furry, { open: 2 * OPEN }).scale(0.7, 1, 1),
    ...tufts,
    ...clasps,
    ...chainLinks(corner(-1), corner(1), 0.12, 10, BRONZE_DARK),
  ];
}

// Head

function face({ skin, shade, light, hair }: Look): BufferGeometry[] {
  const skull = recolorVertices(ellipsoidPart([0.24, 2.74, 0], [0.24, 0.264, 0.24], skin), (x) =>
    hexMix(shade, light, smoothstep(0.1, 0.42, x)),
  );
  // Both sides come from one set of numbers with z multiplied by s. The iris ends at x 0.498 and
  // the eyeball at 0.48, so 0.018 of it shows in front.
  const halves = SIDES.flatMap((s) => [
    ballPart(0.05, EYE, [0.43, 2.76, 0.09 * s], 8, 6),
    ballPart(0.028, IRIS, [0.47, 2.76, 0.09 * s], 8, 6),
    ...[0, 1, 2, 3, 4].map((k) =>
      spikeCone(
        [0.485, 2.83, (0.03 + 0.032 * k) * s],
        [0.8, 0.25 - 0.12 * k, 0.6 * s],
        0.016,
        0.07 + 0.0075 * k,
        hair,
        4,
      ),
    ),
    ellipsoidPart([0.22, 2.74, 0.25 * s], [0.06, 0.1, 0.05], skin),
    torusArc(0.03, 0.008, BRONZE, { x: 0.22, y: 2.62, z: 0.27 * s }, 12),
    tubeThrough(
      [
        [0.5, 2.63, 0.01 * s],
        [0.52, 2.6, 0.1 * s],
        [0.47, 2.52, 0.18 * s],
        [0.43, 2.42, 0.2 * s],
      ],
      (u) => 0.04 * (1 - 0.7 * u),
      () => hair,
      14,
      7,
    ),
  ]);
  return [
    coloredMesh(cylinderPrim(0.18, 0.22, 0.2, 12), skin, { x: 0.18, y: 2.48 }),
    skull,
    coloredMesh(boxPrim(0.1, 0.07, 0.36), shade, { x: 0.44, y: 2.82, rz: -0.2 }),
    ...halves,
    ellipsoidPart([0.5, 2.7, 0], [0.1, 0.12, 0.07], skin),
    ellipsoidPart([0.55, 2.66, 0], [0.06, 0.05, 0.08], light),
  ];
}

function beardAndHair({ hair }: Look): BufferGeometry[] {
  const dark = hexScale(hair, 0.72);
  const frames = splineFrames(
    [
      [0.44, 2.62, 0],
      [0.5, 2.42, 0],
      [0.49, 2.18, 0],
      [0.44, 1.98, 0],
      [0.41, 1.82, 0],
    ],
    26,
    [1, 0, 0],
  );
  // The beard swells early: at u 0.25 the sine is 1 and the radius about 0.17. From u 0.61 on,
  // Math.min holds the sine at zero and the radius rests at 0.07; without that limit the sine
  // would turn negative and the radius at the tip would drop below zero.
  const beard = tubeOnFrames(
    frames,
    (u) => 0.07 + 0.11 * Math.sin(Math.PI * Math.min(1, 0.15 + 1.4 * u)) * (1 - 0.3 * u),
    (u, a) => hexMix(hair, dark, (Math.sin(9 * a + 4 * u) + 1) * 0.3 + smoothstep(0.85, 1, u) * 0.2),
    16,
    1.4,
  );
  const braids = SIDES.flatMap((s) => [
    ...Array.from({ length: 8 }, (_, k) =>
      ballPart(
        0.04,
        k % 2 ? hexScale(hair, 0.85) : hair,
        lerpPoint([0.46, 2.3, 0.14 * s], [0.48, 1.7, 0.16 * s], k / 7),
        8,
        6,
      ),
    ),
    coloredMesh(cylinderPrim(0.035, 0.035, 0.06, 8), BRONZE, { x: 0.48, y: 1.66, z: 0.16 * s }),
  ]);
  const locks = Array.from({ length: 9 }, (_, k) => {
    // Sideways place of the lock, from -0.22 to 0.22. The later points multiply it by up to 1.5,
    // so the hair fans out to 0.33 on either side as it falls.
    const w = (k - 4) * 0.055;
    return tubeThrough(
      [
        [0.12, 2.9, w],
        [-0.08, 2.72, 1.3 * w],
        [-0.2, 2.45, 1.45 * w],
        [-0.26, 2.2, 1.5 * w],
      ],
      (u) => 0.045 * (1 - 0.5 * u),
      (u) => hexMix(hair, hexScale(hair, 0.75), 0.5 * u + (k % 2 ? 0.15 : 0)),
      14,
      6,
    );
  });
  return [beard, ...braids, coloredMesh(cylinderPrim(0.05, 0.05, 0.06, 8), BRONZE, { x: 0.41, y: 1.86 }), ...locks];
}

/** A ring of standing stones, some with a lintel across. */
function stoneCrown(): BufferGeometry[] {
  // Stone 0 stands at the front and is the tallest at 0.22. Its face lies at x 0.24 + 0.23 + 0.03
  // = 0.5, which is where the rune bar in the returned list is set.
  const height = (k: number): number => (k === 0 ? 0.22 : 0.12 + 0.05 * hash2(k, 3));
  const place = (k: number): { a: number; x: number; z: number } => {
    const a = (TAU * k) / 9;
    return { a, x: 0.24 + 0.23 * Math.cos(a), z: 0.23 * Math.sin(a) };
  };
  const uprights = Array.from({ length: 9 }, (_, k) => {
    const { a, x, z } = place(k);
    return blockPart([x, 2.92 + height(k) / 2, z], [0.06, height(k), 0.05], STONE, { ry: -a }, 1, k + 1);
  });
  // Joins stones 1 and 2, 4 and 5, 7 and 8, leaving 0, 3 and 6 bare. The lintel rests on the
  // taller of its pair: 0.015 is half its own thickness.
  const lintels = [1, 4, 7].map((k) => {
    const from = place(k);
    const to = place(k + 1);
    const y = 2.92 + Math.max(height(k), height(k + 1)) + 0.015;
    const turn = { ry: -(from.a + to.a) / 2 };
    return blockPart([(from.x + to.x) / 2, y, (from.z + to.z) / 2], [0.04, 0.03, 0.2], STONE, turn, 1, k + 20);
  });
  return [
    torusArc(0.23, 0.03, BRONZE, { x: 0.24, y: 2.92, rx: RIGHT_ANGLE }, 28),
    ...uprights,
    ...lintels,
    coloredMesh(boxPrim(0.012, 0.1, 0.03), RUNE, { x: 0.505, y: 3.04 }),
  ];
}

function cape(): BufferGeometry {
  const rows = Array.from({ length: 8 }, (_, i) =>
    Array.from({ length: 9 }, (_, j): Point3 => {
      const c = j / 8;
      // How far this point has fallen. The hash depends on the column alone, so a whole column is
      // shortened evenly and the hem comes out ragged while the top row stays level at y 2.3.
      const d = (i / 7) * (0.85 + 0.15 * hash2(j, 5));
      return [-0.38 - 0.25 * d - 0.04 * Math.sin(4 * Math.PI * c), 2.3 - 1.45 * d, (c - 0.5) * 1.2 * (1 + 0.3 * d)];
    }),
  );
  return sheetGrid(rows, (u, v) => hexMix(FUR, FUR_DARK, (Math.sin(40 * v) + 1) * 0.2 + smoothstep(0.8, 1, u) * 0.4));
}

function menhirs(random: () => number): BufferGeometry[] {
  const stones = [0, 1, 2, 3].flatMap((k) => {
    // The angles run from 1.9 to 4.45 rad, where the cosine is negative, so the four stones stand
    // behind him and leave the front open.
    const a = 1.9 + 0.85 * k;
    const height = 0.35 + 0.2 * random();
    const [x, z] = [1.65 * Math.cos(a), 1.65 * Math.sin(a)];
    const turn = { rx: 0.15 * (random() - 0.5), ry: TAU * random(), rz: 0.15 * (random() - 0.5) };
    return [
      blockPart([x, height / 2, z], [0.16, height, 0.13], STONE, turn, 2, k + 40),
      rockLump([x, height, z], 0.05, MOSS, { sx: 1, sy: 0.4, sz: 1 }),
    ];
  });
  const tufts = Array.from({ length: 12 }, () => {
    const a = TAU * random();
    const r = 1.1 + 0.7 * random();
    // The two bits of k set the blades on the corners of a square 0.03 wide.
    return [0, 1, 2, 3].map((k) =>
      spikeCone(
        [r * Math.cos(a) + 0.03 * (k % 2), 0, r * Math.sin(a) + 0.03 * (k >> 1)],
        [random() - 0.5, 1.4, random() - 0.5],
        0.02,
        0.08 + 0.06 * random(),
        k % 2 ? GRASS : HEATHER,
        3,
      ),
    );
  });
  return [...stones, ...tufts.flat()];
}

export function giantkingModel(color: number): BufferGeometry {
  const skin = hexMix(color, 0xc09078, 0.55);
  const shade = hexScale(skin, 0.75);
  const look: Look = {
    skin,
    shade,
    light: hexLighten(skin, 0.12),
    hair: hexMix(0xd8d4cc, color, 0.2),
    limb: (_u, a) => hexMix(shade, skin, 0.6 + 0.4 * Math.cos(a)),
  };
  const random = seededRandom(89);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const right: Point3 = [0, 2.25, 0.68];
  const left: Point3 = [0, 2.25, -0.68];
  const neck: Point3 = [0.18, 2.42, 0];
  // The waist comes before the skull and arms because they take it as their parent.
  const waist = rig.bone('govde', [0.04, 1.42, 0], ROOT, 0.3);
  const skull = rig.bone('bas', neck, waist, 0.1);
  const armR = rig.bone('kolR', right, waist);
  const armL = rig.bone('kolL', left, waist);

  // The right leg goes with phase 'A' and the left with 'B', so the two do not step together. The
  // pivot repeats the hip point used in leg.
  for (const s of SIDES) {
    const step = legChannels([0, 1.25, 0.32 * s], 0, s > 0 ? 'A' : 'B', 0.26, 0.2);
    rig.limb(step, () => parts.push(...leg(look, s)));
  }
  rig.limb(hemChannels(1.3, 0.85, 0.06), () => parts.push(...kilt()));
  // At this moment the list holds the legs and the kilt and nothing else, so counting from index 0
  // gives exactly those to the root. Pushing the torso earlier would include it as well.
  rig.onSince(0, ROOT);

  parts.push(...torso(look, random), ...necklace(), ...mantle(random));
  rig.limb(armSwing(left, 'B', 0.16), () =>
    rig.on(armL, () => {
      const fist: Point3 = [0.18, 0.84, -1.04];
      parts.push(...giantArm(look, -1, [0.1, 1.55, -1.02], [0.16, 0.98, -1.04]));
      parts.push(ellipsoidPart(fist, [0.15, 0.165, 0.15], skin));
      parts.push(...knuckles(addScaled(fist, [0.11, -0.06, 0]), 0.045, shade, 1));
    }),
  );
  // The hammer is pushed within the arm's callback so that it shares the arm's bone and swing;
  // outside it, hand and handle would part.
  rig.limb(armSwing(right, 'A', 0.05), () =>
    rig.on(armR, () => {
      parts.push(...giantArm(look, 1, [0.38, 1.72, 1.02], [0.74, 1.62, 0.98]));
      parts.push(ballPart(0.16, skin, FIST), ...knuckles(addScaled(FIST, [0.13, 0, 0]), 0.048, shade, 0));
      parts.push(runeHammer());
    }),
  );
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.05)], () =>
    rig.on(skull, () => parts.push(...face(look), ...beardAndHair(look), ...stoneCrown())),
  );
  rig.limb(hemChannels(2.2, 0.85, 0.14), () => parts.push(cape()));
  // Comes after the cape and before the menhirs: the stones and grass belong to the ground and are
  // not yet in the list when the remaining parts go to the waist.
  rig.rest(waist);
  parts.push(...menhirs(random));
  // RUNE is the colour handed over for the glow. The hammer's coils, two necklace stones and the
  // bar on the crown carry it unmixed.
  return glowing(rig.merge({ kind: 'walk', bob: 0.06, roll: 0.05, pitch: 0.02, atk: GIANT_CLIPS }, [], 0.8), [RUNE]);
}
