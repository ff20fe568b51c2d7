/*
 * Builds one merged, rigged geometry from small coloured parts, facing +x with y up and the right
 * hand at +z. The helper functions return parts already placed in model space and know nothing of
 * bones; wbReaperModel calls them, ties the groups to bones or to the ground, and merges the lot.
 * Several helpers agree only through equal numbers, such as the shoulder, hand and waist points,
 * so a change in one must be carried to the others. One seeded random sequence runs through the
 * robe and the graves, which makes the order of those calls part of the shape.
 */
import { type BufferGeometry, CatmullRomCurve3, SphereGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexMix,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  toVec3,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { chainLinks, directionTo, glowing, hash2, recolorVertices, spikeCone, standAlong, torusArc } from './bosskit';
import type { Robe } from './lichcolors';
import { armSwing, type Channel, hemChannels, RigBuilder, ROOT, riseChannel, STILL, turnChannel } from './rig';
import { skullParts } from './skull';
import { ballPart, ellipsoidPart } from './solids';
import { lathePart, resampleProfile, sheetGrid, tubeThrough } from './tubes';
import { REAPER_CLIPS } from './worldclips';

/** The reaper that comes for the city's heroes: an empty hood, a scythe, and a lantern for lost souls. */

const VIOLET = 0xb8a0ff;
const WHITE = 0xf0eaff;
const DEEP = 0x4a3a8a;
const BONE = 0xd8d0c0;
const OLD_BONE = 0x9a9080;
const IRON = 0x2e2a34;
const IRON_LIGHT = 0x6a6478;
const WOOD = 0x241a14;
/**
 * Nearly black, so that a plain surface reads as a hole: the sleeve mouths and the inside of the
 * hood are closed with it.
 */
const VOID = 0x05040a;
const GRAVE = 0x4a4652;

// Robe and ground

function lowerRobe({ dark, light }: Robe, random: () => number): BufferGeometry[] {
  const robe = lathePart(
    resampleProfile(
      [
        [0.72, 0.3],
        [0.66, 0.5],
        [0.52, 0.9],
        [0.42, 1.2],
        [0.36, 1.42],
      ],
      40,
    ),
    44,
    (_x, y, _z, a) =>
      hexMix(
        hexMix(dark, light, (Math.sin(7 * a) + 1) * 0.3 + smoothstep(0.4, 1.4, y) * 0.2),
        DEEP,
        smoothstep(0.62, 0.3, y) * 0.7,
      ),
    { fold: (a) => 1 + 0.08 * Math.sin(7 * a) + 0.04 * Math.sin(17 * a) },
  );
  // The radius swings between 0.64 and 0.72 with the same seven waves as the robe's fold, so the
  // rags follow the hem.
  const tatters = Array.from({ length: 26 }, (_, k) => {
    const a = (TAU * k) / 26;
    const r = 0.68 + 0.04 * Math.sin(7 * a);
    const at: Point3 = [r * Math.cos(a), 0.34, r * Math.sin(a)];
    return spikeCone(at, [0.12 * Math.cos(a), -1, 0.12 * Math.sin(a)], 0.085, 0.2 + 0.3 * random(), DEEP, 3, VIOLET);
  });
  // Each wisp climbs from 0.12 to 0.92 while it turns 2 radians and closes in from 0.82 to 0.67.
  // The sine swells the tube to 0.034 halfway and leaves 0.004 at both ends.
  const wisps = Array.from({ length: 6 }, (_, k) => {
    const start = (TAU * k) / 6 + random();
    const points = Array.from({ length: 6 }, (_, i): Point3 => {
      const a = start + 0.4 * i;
      const r = 0.82 - 0.03 * i;
      return [r * Math.cos(a), 0.12 + 0.16 * i, r * Math.sin(a)];
    });
    return tubeThrough(
      points,
      (u) => 0.03 * Math.sin(Math.PI * u) + 0.004,
      (u) => hexMix(DEEP, VIOLET, u),
      16,
      5,
    );
  });
  return [robe, ...tatters, ...wisps];
}

function graveyard(random: () => number): BufferGeometry[] {
  const runes = Array.from({ length: 12 }, (_, k) => {
    const a = (TAU * k) / 12;
    // Turning by -a points the local x axis outwards, so the long side lies along the radius; odd
    // runes are twisted half a radian further. Radius 1.2 is midway between the two rings.
    const at = { x: 1.2 * Math.cos(a), y: 0.012, z: 1.2 * Math.sin(a), ry: -a + (k % 2 ? 0.5 : 0) };
    return coloredMesh(boxPrim(0.11, 0.01, 0.025), WHITE, at);
  });
  // These angles all have a negative cosine, which keeps the stones behind the figure.
  const stones = [2.2, 3.2, -2.2].flatMap((a, k) => {
    const slab = [
      coloredMesh(boxPrim(0.09, 0.44, 0.32), GRAVE, { y: 0.2 }),
      ellipsoidPart([0, 0.42, 0], [0.045, 0.16, 0.16], GRAVE),
      coloredMesh(boxPrim(0.02, 0.18, 0.04), IRON_LIGHT, { x: 0.05, y: 0.3 }),
      coloredMesh(boxPrim(0.02, 0.04, 0.13), IRON_LIGHT, { x: 0.05, y: 0.33 }),
    ];
    // The slab leans while its foot is still at the origin; moved first, it would swing around the
    // centre of the ground instead. The second placement turns its +x face, which carries the
    // cross, towards the reaper.
    const leaning = placeParts(slab, { rz: [0.15, -0.2, 0.1][k] as number, rx: 0.12 * (k - 1) });
    return placeParts(leaning, { x: 1.65 * Math.cos(a), z: 1.65 * Math.sin(a), ry: Math.PI - a });
  });
  const skulls = Array.from({ length: 5 }, () => {
    const a = TAU * random();
    const r = 0.95 + 0.5 * random();
    return placeParts(skullParts(0.07, OLD_BONE, VOID), {
      x: r * Math.cos(a),
      y: 0.07,
      z: r * Math.sin(a),
      ry: TAU * random(),
    });
  });
  return [
    torusArc(1.3, 0.02, VIOLET, { y: 0.01, rx: RIGHT_ANGLE }, 64),
    torusArc(1.1, 0.015, VIOLET, { y: 0.01, rx: RIGHT_ANGLE }, 56),
    ...runes,
    ...stones,
    ...skulls.flat(),
  ];
}

function upperRobe({ dark, light }: Robe): BufferGeometry[] {
  // Begins at radius 0.36 and height 1.42, exactly where the profile of lowerRobe ends. The iron
  // belt at 1.46 lies over that seam, so all three have to move together.
  const robe = lathePart(
    resampleProfile(
      [
        [0.36, 1.42],
        [0.38, 1.7],
        [0.43, 2],
        [0.42, 2.16],
        [0.28, 2.3],
        [0.14, 2.36],
      ],
      22,
    ),
    32,
    (_x, y, _z, a) => hexMix(dark, light, (Math.sin(7 * a) + 1) * 0.2 + smoothstep(1.5, 2.3, y) * 0.35),
  );
  const skulls = Array.from({ length: 6 }, (_, k) => {
    const a = (TAU * k) / 6;
    return placeParts(skullParts(0.055, BONE, VIOLET), {
      x: 0.41 * Math.cos(a),
      y: 1.45,
      z: 0.41 * Math.sin(a),
      ry: -a,
    });
  });
  // The collar spikes are rooted in the cloth: the robe is about 0.34 wide at height 2.24, and
  // they start at 0.32.
  const spikes = Array.from({ length: 9 }, (_, k) => {
    const a = (TAU * k) / 9;
    const at: Point3 = [0.32 * Math.cos(a), 2.24, 0.32 * Math.sin(a)];
    return spikeCone(at, [0.7 * Math.cos(a), 0.8, 0.7 * Math.sin(a)], 0.035, 0.24, BONE, 5, OLD_BONE);
  });
  return [robe, torusArc(0.39, 0.04, IRON, { y: 1.46, rx: RIGHT_ANGLE }), ...skulls.flat(), ...spikes];
}

// Arms and what they hold

function sleeveArm({ dark, light }: Robe, s: number, elbow: Point3, hand: Point3): BufferGeometry[] {
  const shoulder: Point3 = [0, 2.2, 0.42 * s];
  const way = directionTo(shoulder, elbow);
  // The sleeve runs 0.1 past the elbow. For the right arm the distance is about 0.435, so the
  // sleeve is about 0.535 long, and a thin bone covers the rest of the way to the hand.
  const length = toVec3(elbow).distanceTo(toVec3(shoulder)) + 0.1;
  // Shaded while it still stands upright on the origin, because the gradient reads y as the
  // distance from the shoulder. After standAlong has tilted it, y would no longer mean that.
  const sleeve = recolorVertices(coloredMesh(cylinderPrim(0.2, 0.08, length, 14), dark, { y: length / 2 }), (_x, y) =>
    hexMix(dark, light, smoothstep(0, length, y)),
  );
  const end = addScaled(shoulder, way, length);
  const rags = Array.from({ length: 6 }, (_, k) => {
    const a = (TAU * k) / 6;
    const rag = spikeCone(
      [0.17 * Math.cos(a), 0, 0.17 * Math.sin(a)],
      [0, 1, 0],
      0.07,
      0.14 + 0.05 * (k % 3),
      light,
      3,
    );
    // Set back 0.02 along the arm so that the rags overlap the sleeve and leave no gap at its
    // edge.
    return standAlong(rag, addScaled(end, way, -0.02), way);
  });
  return [
    ballPart(0.13, dark, shoulder),
    standAlong(sleeve, shoulder, way),
    standAlong(coloredMesh(cylinderPrim(0.17, 0.17, 0.02, 14), VOID), end, way),
    ...rags,
    tubeBetween(end, hand, 0.03, 0.022, BONE, 6),
    ballPart(0.045, BONE, hand, 8, 6),
  ];
}

/**
 * Runs from foot to head. The wraps, the right hand and the root of the blade are separate numbers
 * read off this line, so bending it means moving them too.
 */
const SHAFT: readonly Point3[] = [
  [0.42, 0.25, 0.55],
  [0.48, 0.9, 0.53],
  [0.46, 1.6, 0.54],
  [0.5, 2.3, 0.53],
  [0.6, 2.9, 0.54],
  [0.72, 3.25, 0.55],
];
const BLADE: readonly Point3[] = [
  [0.66, 3.05, 0.55],
  [1, 3.2, 0.55],
  [1.38, 3.18, 0.55],
  [1.7, 2.98, 0.55],
  [1.88, 2.68, 0.55],
  [1.92, 2.34, 0.55],
];

function blade(): BufferGeometry[] {
  const curve = new CatmullRomCurve3(BLADE.map(toVec3));
  // Gives a point on the blade's back and the unit direction towards its edge, which is the
  // tangent turned clockwise. Where the curve heads along +x the edge lies below it; where it
  // drops at the tip, (0, -1) becomes (-1, 0), back towards the shaft. The points share one z, so
  // the direction can stay in that plane.
  const at = (f: number): readonly [Point3, Point3] => {
    const { x, y, z } = curve.getPointAt(f);
    const d = curve.getTangentAt(f);
    const k = Math.hypot(d.x, d.y);
    return [
      [x, y, z],
      [d.y / k, -d.x / k, 0],
    ];
  };
  // Shrinks from 0.31 at the shaft through about 0.195 halfway to 0.01 at the tip, so the last row
  // keeps a little width.
  const width = (f: number): number => 0.3 * (1 - f) ** 0.7 + 0.01;
  // Rows go from back to edge. The middle point is lifted in z to form a ridge, which flattens to
  // nothing at the tip.
  const rows = Array.from({ length: 23 }, (_, i): Point3[] => {
    const f = i / 22;
    const [p, w] = at(f);
    const middle = addScaled(p, w, 0.45 * width(f));
    return [p, [middle[0], middle[1], middle[2] + 0.022 * (1 - f)], addScaled(p, w, width(f))];
  });
  const teeth = [0.15, 0.3, 0.45, 0.6, 0.75].map((f) => {
    const [p, w] = at(f);
    return spikeCone(addScaled(p, w, width(f) - 0.015), w, 0.03, 0.09, VIOLET, 4, WHITE);
  });
  return [
    sheetGrid(rows, (_u, v) => {
      // Here v crosses the blade from back to edge, so this test picks out the bright cutting
      // edge.
      if (v > 0.9) return hexMix(VIOLET, WHITE, 0.5);
      return hexMix(hexMix(IRON, IRON_LIGHT, 0.4), VIOLET, smoothstep(0.3, 0.9, v) * 0.8);
    }),
    tubeThrough(
      rows.map(([p]) => p as Point3),
      (u) => 0.032 * (1 - u) + 0.007,
      (u) => hexMix(IRON_LIGHT, IRON, u),
      24,
      6,
    ),
    ...teeth,
    spikeCone([0.62, 3.05, 0.55], [-1, 0.3, 0], 0.05, 0.34, IRON, 5, IRON_LIGHT),
    standAlong(torusArc(0.06, 0.024, IRON_LIGHT, { rx: RIGHT_ANGLE }, 14), [0.64, 3.02, 0.545], [0.12, 0.35, 0]),
  ];
}

function scythe(): BufferGeometry[] {
  // The radii passed in exceed the shaft's 0.04, or the bands would vanish inside the wood. The
  // nine grip bands run from 1.56 to 1.92, centred on the right hand's height of 1.74.
  const wrap = (x: number, y: number, z: number, r: number, color: number): BufferGeometry =>
    coloredMesh(cylinderPrim(r, r, 0.035, 10), color, { x, y, z });
  return [
    tubeThrough(
      SHAFT,
      (u) => 0.04 - 0.01 * u,
      (u, a) => (Math.sin(3 * a + 26 * u) > 0.55 ? hexLighten(WOOD, 0.08) : WOOD),
      36,
      7,
    ),
    ...[0, 1, 2].map((k) => wrap(0.47, 0.95 + 0.08 * k, 0.532, 0.048, IRON_LIGHT)),
    ...Array.from({ length: 9 }, (_, k) => wrap(0.462, 1.56 + 0.045 * k, 0.54, 0.046, k % 2 ? DEEP : IRON)),
    ...placeParts(skullParts(0.1, BONE, WHITE), { x: 0.74, y: 3.36, z: 0.55 }),
    ...blade(),
  ];
}

function lantern(): BufferGeometry[] {
  // Must equal the hand point that wbReaperModel gives the left sleeve, or the fingers and chain
  // come loose from the arm.
  const hand: Point3 = [0.44, 1.92, -0.6];
  const ring: Point3 = [0.6, 1.5, -0.6];
  const [x, y, z] = [ring[0], 1.24, ring[2]];
  const bars = Array.from({ length: 6 }, (_, k) => {
    const a = (TAU * k) / 6;
    return coloredMesh(cylinderPrim(0.01, 0.01, 0.22, 4), IRON, {
      x: x + 0.1 * Math.cos(a),
      y,
      z: z + 0.1 * Math.sin(a),
    });
  });
  return [
    ...[-0.3, -0.1, 0.1, 0.3].map((a) =>
      tubeBetween(hand, addScaled(hand, [0.12, -0.07, a * 0.3]), 0.012, 0.009, BONE, 5),
    ),
    ...chainLinks(addScaled(hand, [0.08, -0.06, 0]), ring, 0, 5, IRON_LIGHT),
    coloredMesh(conePrim(0.14, 0.13, 6), IRON, { x, y: y + 0.17, z }),
    coloredMesh(cylinderPrim(0.12, 0.13, 0.035, 6), IRON, { x, y: y - 0.12, z }),
    ...bars,
    ellipsoidPart([x, y, z], [0.07, 0.09, 0.07], VIOLET),
    ballPart(0.04, WHITE, [x + 0.045, y, z], 8, 6),
    spikeCone([x, y + 0.05, z], [0, 1, 0], 0.035, 0.1, VIOLET, 5, WHITE),
  ];
}

// Head and cape

function hood({ dark, light }: Robe): BufferGeometry[] {
  // A shell that is open to the front.
  const shell = new SphereGeometry(0.3, 20, 12, 0, TAU, 0.62, Math.PI - 0.62).rotateZ(-RIGHT_ANGLE).scale(1, 1.25, 1);
  // The missing cap of the sphere has a radius of 0.3 * sin(0.62), about 0.174, and lies 0.244
  // ahead of its centre. With the shift of 0.04 that is x 0.284, where the torus below forms the
  // rim. Both are stretched before being moved, since scaling afterwards would raise them as well.
  const cowl = recolorVertices(coloredMesh(shell, dark), (_x, y) => hexMix(dark, light, smoothstep(-0.3, 0.35, y)));
  const eyes = SIDES.flatMap((s) => [
    ballPart(0.035, VIOLET, [0.25, 2.6, 0.075 * s], 8, 6),
    ballPart(0.018, WHITE, [0.278, 2.6, 0.075 * s], 6, 5),
    spikeCone([0.25, 2.61, 0.085 * s], [-0.3, 0.5, s], 0.018, 0.1, VIOLET, 4, WHITE),
  ]);
  return [
    cowl.translate(0.04, 2.58, 0),
    spikeCone([-0.06, 2.64, 0], [-1, -0.22, 0], 0.27, 0.56, dark, 10),
    ellipsoidPart([0.04, 2.58, 0], [0.2, 0.34, 0.27], VOID),
    ...eyes,
    ...[-2, -1, 0, 1, 2].map((k) =>
      coloredMesh(boxPrim(0.015, 0.035, 0.022), BONE, { x: 0.242, y: 2.48, z: 0.028 * k }),
    ),
    torusArc(0.18, 0.025, light, { ry: RIGHT_ANGLE }, 22).scale(1, 1.25, 1).translate(0.285, 2.58, 0),
  ];
}

function cape({ dark, light }: Robe): BufferGeometry {
  const rows = Array.from({ length: 9 }, (_, i) =>
    Array.from({ length: 9 }, (_, j): Point3 => {
      const c = j / 8;
      // The factor depends on the column alone and is multiplied by the row, so the top edge stays
      // level at 2.25 and the unevenness grows towards the hem. With a hash of 0 a column ends at
      // 0.69, with 1 at 0.35.
      const d = (i / 8) * (0.82 + 0.18 * hash2(3.3 * j, 4));
      const back = -0.41 - 0.4 * d - 0.05 * Math.sin(5 * TAU * c);
      return [back, 2.25 - 1.9 * d, (c - 0.5) * 0.8 * (1 + 0.6 * d)];
    }),
  );
  return sheetGrid(rows, (u, v) =>
    hexMix(hexMix(dark, light, (Math.sin(5 * TAU * v) + 1) * 0.25), DEEP, smoothstep(0.7, 1, u)),
  );
}

function ghosts(): BufferGeometry[] {
  return [0, 1, 2, 3].flatMap((k) => {
    const a = (TAU * k) / 4 + 0.8;
    const r = 1.15 + 0.05 * k;
    const y = 1.1 + 0.33 * k;
    // A point on the ghost's own circle, behind it by an angle and below it by a drop. The tail
    // takes five of these, up to 0.52 radians back and 0.18 down; the eyes are turned the opposite
    // way, so the ghost looks ahead.
    const on = (turn: number, low: number): Point3 => [r * Math.cos(a - turn), y - low, r * Math.sin(a - turn)];
    const [x, , z] = on(0, 0);
    const eyes = SIDES.map((s) => ballPart(0.02, VOID, [0.075, 0.015, 0.035 * s], 6, 5));
    return [
      ballPart(0.09, WHITE, [x, y, z], 10, 8),
      ...placeParts(eyes, { x, y, z, ry: -a - RIGHT_ANGLE }),
      tubeThrough(
        [0, 1, 2, 3, 4].map((i) => on(0.13 * i, 0.045 * i)),
        (u) => 0.075 * (1 - u) + 0.004,
        (u) => hexMix(WHITE, DEEP, u),
        14,
        6,
      ),
    ];
  });
}

export function wbReaperModel(color: number): BufferGeometry {
  const dark = hexMix(0x0c0910, color, 0.45);
  const robe: Robe = { dark, light: hexMix(dark, hexLighten(color, 0.2), 0.55) };
  // Shared on purpose of order: lowerRobe takes 26 draws for tatters and 6 for wisps, then
  // graveyard takes three per skull. One more tatter, or the two calls swapped, would move the
  // skulls.
  const random = seededRandom(211);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  // These pivots serve both the bones and the idle swing. The shoulders repeat the point that
  // sleeveArm works out from its side, so that an arm turns about its own ball joint.
  const right: Point3 = [0, 2.2, 0.42];
  const left: Point3 = [0, 2.2, -0.42];
  const neck: Point3 = [0.04, 2.36, 0];
  const torso = rig.bone('govde', [0, 1.4, 0], ROOT, 0.35);
  const armR = rig.bone('kolR', right, torso);
  const armL = rig.bone('kolL', left, torso);
  const skull = rig.bone('bas', neck, torso);
  // The same channel goes to the limbs and to the final merge, so arms and hood lift in step with
  // the robe; separate amounts would pull them apart.
  const rise = riseChannel(0.1);

  /** A limb that rises with the body. */
  const limb = (bone: number, channels: readonly Channel[], built: () => BufferGeometry[]): void => {
    rig.limb([rise, ...channels], () => rig.on(bone, () => parts.push(...built())));
  };

  rig.on(ROOT, () => parts.push(...lowerRobe(robe, random)));
  // The graves are added under STILL and without the rise, as they belong to the ground and not to
  // the hovering body.
  rig.add(STILL, () => parts.push(...graveyard(random)));
  parts.push(...upperRobe(robe));
  limb(armR, armSwing(right, 'A', 0.06), () => [
    ...sleeveArm(robe, 1, [0.2, 1.84, 0.56], [0.42, 1.74, 0.54]),
    ...scythe(),
  ]);
  limb(armL, armSwing(left, 'B', 0.08), () => [
    ...sleeveArm(robe, -1, [0.22, 1.9, -0.6], [0.44, 1.92, -0.6]),
    ...lantern(),
  ]);
  limb(skull, [turnChannel('nod', neck, [0, 0, 1], -0.06)], () => hood(robe));
  parts.push(cape(robe), ...ghosts());
  // The upper robe, cape and ghosts were pushed without a bone of their own, so this call comes
  // after the last push and before the merge.
  rig.rest(torso);
  return glowing(
    rig.merge({ kind: 'hover', lean: 0, atk: REAPER_CLIPS }, [rise, ...hemChannels(1.35, 0.3, 0.12)], 0.88),
    [VIOLET, WHITE],
  );
}
