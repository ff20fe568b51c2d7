/*
 * Assembles the demon into one merged, animated geometry from a single base colour. demonModel
 * derives the skin tones, then calls a builder for each body region and pushes the results into
 * one `parts` list, which the rig builder shares. The rig calls woven between the pushes tie the
 * parts to bones and motion channels, so the order of statements matters. All scattered detail
 * draws from one seeded random stream, so an extra draw in an early builder changes whatever is
 * drawn after it. Builders work in the coordinates of the whole body, with +x forward, y up and s
 * choosing the side.
 */
import { type BufferGeometry, IcosahedronGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import {
  eyeParts,
  glowing,
  hash2,
  recolorFaces,
  recolorVertices,
  rockLump,
  spikeCone,
  standAlong,
  toArray3,
  torusArc,
} from './bosskit';
import { DEMON_CLIPS } from './clips';
import {
  FANG,
  FUR,
  GOLD,
  HOOF,
  HORN,
  HORN_TIP,
  LEATHER,
  MOUTH,
  OBSIDIAN,
  ORANGE,
  PUPIL,
  SKULL,
  type Skin,
  SLATE,
  WHITE_HOT,
  YELLOW,
} from './demoncolors';
import { demonArm, fireballHand, swordHand } from './demongear';
import { armSwing, flapChannel, legChannels, RigBuilder, ROOT, swayChannel, turnChannel } from './rig';
import { skullParts } from './skull';
import { ballPart, ellipsoidPart, ellipsoidPoint, gemPart } from './solids';
import { limbTube, membrane, sheetGrid, splineFrames, tubeOnFrames, tubeThrough } from './tubes';

/** The demon of the Ash Fields: hoofs, wings, a burning sword in one hand and fire in the other. */

// Below the belt

function leg({ light, limb }: Skin, s: number, random: () => number): BufferGeometry[] {
  // The knee is in front of the hip and the ankle behind it, which gives the leg of a hoofed
  // animal. The hip has to agree with the pivot that demonModel passes to legChannels, or the leg
  // swings about a point outside its own joint.
  const hip: Point3 = [0, 1.3, 0.26 * s];
  const knee: Point3 = [0.24, 0.86, 0.3 * s];
  const ankle: Point3 = [-0.12, 0.42, 0.3 * s];
  const foot: Point3 = [0, 0.12, 0.3 * s];
  const fetlock = tubeThrough(
    [ankle, [-0.06, 0.26, 0.3 * s], foot],
    (u) => 0.11 - 0.03 * u,
    (u, a) => hexMix(FUR, hexScale(FUR, 0.6), (Math.sin(7 * a + 20 * u) + 1) * 0.3),
    10,
    10,
  );
  // Nine tufts in a ring around the ankle, pointing outward and down, cover the joint between the
  // shin and the fetlock.
  const fur = Array.from({ length: 9 }, (_, k) => {
    const a = (TAU * k) / 9;
    const way: Point3 = [Math.cos(a), -0.9, Math.sin(a)];
    return spikeCone(addScaled(ankle, [0.1 * Math.cos(a), -0.02, 0.1 * Math.sin(a)]), way, 0.03, 0.12, FUR, 4);
  });
  // Each flame takes two draws, first its angle and then its height of 0.1 to 0.22, so a leg uses
  // ten.
  const flames = Array.from({ length: 5 }, () => {
    const a = TAU * random();
    const at = addScaled([0, 0.02, 0.3 * s], [Math.cos(a), 0, Math.sin(a)], 0.14);
    return spikeCone(at, [0, 1, 0], 0.035, 0.1 + 0.12 * random(), ORANGE, 4, YELLOW);
  });
  // The ball at the knee hides the joint between the two limb tubes. The hoof is two boxes 0.09
  // wide at 0.055 either side of the middle, which leaves a cleft of about 0.02.
  return [
    limbTube([hip, [0.16, 1.1, 0.29 * s], knee], 0.21, 0.12, 0.05, limb),
    limbTube([knee, [0.06, 0.62, 0.3 * s], ankle], 0.12, 0.08, 0.02, limb),
    ballPart(0.12, light, addScaled(knee, [0.03, 0, 0])),
    fetlock,
    ...fur,
    ...SIDES.map((k) =>
      coloredMesh(boxPrim(0.2, 0.12, 0.09), HOOF, { x: 0.05, y: 0.06, z: 0.3 * s + 0.055 * k, ry: -0.12 * k }),
    ),
    ...flames,
  ];
}

function belt({ shade }: Skin): BufferGeometry[] {
  // The half step keeps the front free: the nearest studs are 22.5 degrees to either side, and the
  // skull buckle sits between them.
  const studs = Array.from({ length: 8 }, (_, k) => {
    const a = (TAU * (k + 0.5)) / 8;
    const way: Point3 = [Math.cos(a), 0, Math.sin(a)];
    return spikeCone([0.36 * way[0], 1.38, 0.42 * way[2]], way, 0.025, 0.07, SLATE, 5);
  });
  return [
    ellipsoidPart([0, 1.3, 0], [0.32, 0.26, 0.42], shade),
    torusArc(0.38, 0.045, LEATHER, { rx: RIGHT_ANGLE }).scale(0.85, 1, 1).translate(0, 1.38, 0),
    ...studs,
    ...placeParts(skullParts(0.075, SKULL, ORANGE), { x: 0.34, y: 1.38 }),
  ];
}

/** A flap of leather at the front (1) or back (-1), torn at its hem. */
function loincloth(front: number): BufferGeometry {
  // Six rows of five points from y 1.34 down to 0.84, widening from 0.3 to 0.375. Only the last
  // row is shifted by the hash, and `front` is part of its input, so the two flaps tear
  // differently.
  const rows = Array.from({ length: 6 }, (_, n) => {
    const r = n / 5;
    return Array.from({ length: 5 }, (_, c): Point3 => {
      const torn = n === 5 ? (hash2(3.1 * c, front) - 0.5) * 0.12 : 0;
      return [front * (0.32 + 0.08 * r), 1.34 - 0.5 * r + torn, (c / 4 - 0.5) * 0.3 * (1 + 0.25 * r)];
    });
  });
  return sheetGrid(rows, (u, v) => {
    if (u > 0.85) return hexScale(LEATHER, 0.6);
    return Math.abs(v - 0.5) < 0.1 ? hexLighten(LEATHER, 0.12) : LEATHER;
  });
}

// Torso

const CHEST: Point3 = [0.04, 2, 0];
/**
 * Centre and size go both to the ellipsoid and to the lava veins laid on it, so the cracks follow
 * when the body is reshaped.
 */
const CHEST_SIZE: Point3 = [0.36, 0.34, 0.52];
const BELLY: Point3 = [0.02, 1.62, 0];
const BELLY_SIZE: Point3 = [0.3, 0.3, 0.4];

/** A crack full of lava that runs down the front of the body. */
function lavaVein(middle: Point3, size: Point3, random: () => number): BufferGeometry[] {
  // Two percent larger than the body, so the veins lie at the skin and aren't swallowed by it.
  const proud: Point3 = [1.02 * size[0], 1.02 * size[1], 1.02 * size[2]];
  // Starts within 1.1 radians of straight ahead, at an elevation between -0.18 and 0.72.
  let azimuth = (random() - 0.5) * 2.2;
  let elevation = (random() - 0.2) * 0.9;
  let from = ellipsoidPoint(middle, proud, azimuth, elevation);
  // Each step begins where the one before ended, through the `from` variable outside the callback,
  // so the segments have to be made in order. Elevation drops by 0.12 to 0.24 a step, which makes
  // the vein run downward, and the radius shrinks to 0.46 of its start by the fourth. One vein
  // takes ten draws.
  return [0, 1, 2, 3].map((k) => {
    azimuth += (random() - 0.5) * 0.5;
    elevation -= 0.12 + 0.12 * random();
    const to = ellipsoidPoint(middle, proud, azimuth, elevation);
    const thin = 1 - 0.18 * k;
    const vein = tubeBetween(from, to, 0.016 * thin, 0.012 * thin, k === 0 ? YELLOW : ORANGE, 4);
    from = to;
    return vein;
  });
}

function torso({ base, shade, light }: Skin, random: () => number): BufferGeometry[] {
  const belly = recolorVertices(ellipsoidPart(BELLY, BELLY_SIZE, base), (x) =>
    hexMix(shade, base, smoothstep(-0.2, 0.25, x)),
  );
  // The two weights add up to 0.9 at most, so even the upper front of the chest stays a little
  // short of `light`.
  const chest = recolorVertices(ellipsoidPart(CHEST, CHEST_SIZE, base), (x, y) =>
    hexMix(shade, light, smoothstep(-0.2, 0.35, x) * 0.7 + smoothstep(2.1, 2.3, y) * 0.2),
  );
  const muscles = SIDES.flatMap((s) => [
    ellipsoidPart([0.27, 2.04, 0.2 * s], [0.14, 0.15, 0.2], light, { ry: -0.3 * s }),
    ...[0, 1, 2].map((row) =>
      ellipsoidPart([0.27 - 0.005 * row, 1.5 + 0.14 * row, 0.085 * s], [0.055, 0.065, 0.075], light),
    ),
  ]);
  // Six veins on the chest and four on the belly take 100 draws together. Changing either count
  // shifts the random detail of everything built later.
  return [
    belly,
    chest,
    ...muscles,
    ...Array.from({ length: 6 }, () => lavaVein(CHEST, CHEST_SIZE, random)).flat(),
    ...Array.from({ length: 4 }, () => lavaVein(BELLY, BELLY_SIZE, random)).flat(),
    coloredMesh(cylinderPrim(0.14, 0.19, 0.3, 12), base, { x: 0.06, y: 2.36 }),
  ];
}

function shoulder({ base }: Skin, s: number): BufferGeometry[] {
  const pad = coloredMesh(new IcosahedronGeometry(0.21, 1), OBSIDIAN, { sx: 1, sy: 0.75, sz: 1 });
  pad.computeVertexNormals();
  // translate moves `pad` itself, so the pad returned below is already in place. Painting after
  // the move lets the hash see the final y and z, and with s as its second input the two pads get
  // different patterns.
  recolorFaces(pad.translate(0, 2.32, 0.5 * s), (_x, y, z) => (hash2(40 * y + 13 * z, s) > 0.8 ? SLATE : OBSIDIAN));
  return [
    ellipsoidPart([-0.02, 2.3, 0.22 * s], [0.2, 0.12, 0.2], base),
    pad,
    ...[0.22, 0.18, 0.14].map((height, k) =>
      spikeCone(
        [0.1 - 0.1 * k, 2.42, (0.52 + 0.05 * k) * s],
        [0.1 - 0.1 * k, 1, 0.45 * s],
        0.045,
        height,
        OBSIDIAN,
        5,
        ORANGE,
      ),
    ),
  ];
}

// Head

function headSide({ base, shade }: Skin, s: number): BufferGeometry[] {
  // The horn winds through 1.7 pi, about 306 degrees, while its radius shrinks from 0.17 to 0.0765
  // and it drifts outward from z 0.2 to 0.32. That drift keeps the coil from running into itself.
  const ram = Array.from({ length: 17 }, (_, i): Point3 => {
    const f = i / 16;
    const a = 1.2 + 1.7 * Math.PI * f;
    const r = 0.17 * (1 - 0.55 * f);
    return [r * Math.cos(a), 2.72 + r * Math.sin(a), (0.2 + 0.12 * f) * s];
  });
  // The upper fang points down and the smaller lower one up. On the ram horn, sin(70 * u) goes
  // through about eleven periods, which gives as many dark rings.
  return [
    spikeCone([0.33, 2.57, 0.07 * s], [0, -1, 0], 0.018, 0.08, FANG, 5),
    spikeCone([0.31, 2.5, 0.05 * s], [0.1, 1, 0], 0.014, 0.05, FANG, 5),
    ...eyeParts([0.29, 2.69, 0.085 * s], 0.034, YELLOW, s, PUPIL, MOUTH),
    spikeCone([0.1, 2.72, 0.18 * s], [-0.5, 0.45, s], 0.045, 0.18, base),
    coloredMesh(boxPrim(0.08, 0.04, 0.12), shade, { x: 0.29, y: 2.75, z: 0.09 * s, rz: -0.2, rx: 0.25 * s }),
    tubeThrough(
      ram,
      (u) => 0.06 * (1 - 0.72 * u),
      (u) => (Math.sin(70 * u) > 0.2 ? HORN : hexMix(HORN, HORN_TIP, 0.35)),
      40,
      8,
    ),
    tubeThrough(
      [
        [0.12, 2.82, 0.1 * s],
        [0.09, 3, 0.18 * s],
        [0, 3.2, 0.24 * s],
        [-0.13, 3.36, 0.22 * s],
      ],
      (u) => 0.055 * (1 - 0.85 * u),
      (u) => hexMix(HORN, HORN_TIP, smoothstep(0.5, 1, u)),
      20,
      8,
    ),
  ];
}

function head(skin: Skin): BufferGeometry[] {
  const { base, shade, light } = skin;
  const skull = recolorVertices(ellipsoidPart([0.12, 2.66, 0], [0.2, 0.21, 0.2], base), (x, y) =>
    hexMix(shade, light, smoothstep(0.05, 0.3, x) * 0.6 + smoothstep(2.7, 2.86, y) * 0.2),
  );
  // The circlet is tilted about its own centre before it is moved. The tilt lifts its front to
  // about y 2.79 at x 0.32, where the gem sits; changing the angle means moving the gem.
  return [
    skull,
    ellipsoidPart([0.2, 2.55, 0], [0.17, 0.11, 0.15], base),
    ellipsoidPart([0.32, 2.55, 0], [0.05, 0.045, 0.09], MOUTH),
    ellipsoidPart([0.35, 2.55, 0], [0.03, 0.02, 0.06], ORANGE),
    ...headSide(skin, 1),
    ...headSide(skin, -1),
    spikeCone([0.26, 2.47, 0], [0.25, -1, 0], 0.04, 0.16, FUR, 5),
    torusArc(0.2, 0.016, GOLD, { rx: RIGHT_ANGLE }, 26).rotateZ(0.15).translate(0.12, 2.76, 0),
    gemPart(0.035, ORANGE, [0.33, 2.8, 0], { sx: 0.5 }),
  ];
}

// Wings and tail

function wing({ base, shade }: Skin, s: number): BufferGeometry[] {
  // Must equal the pivot given to flapChannel in demonModel, otherwise the wing comes loose from
  // the back as it beats.
  const root: Point3 = [-0.22, 2.25, 0.22 * s];
  const elbow: Point3 = [-0.5, 2.85, 0.75 * s];
  const wrist: Point3 = [-0.65, 3.15, 1.45 * s];
  const tips: readonly Point3[] = [
    [-0.85, 3.05, 2.3 * s],
    [-0.9, 2.2, 2.15 * s],
    [-1.15, 1.75, 1.75 * s],
    [-1.1, 1.45, 1.2 * s],
    [-0.8, 1.5, 0.6 * s],
  ];
  // The innermost tip is a corner of all four membranes, so moving it reshapes them together
  // without opening a gap. The cast holds as long as `tips` has five entries.
  const last = tips[4] as Point3;
  const dark = (k: number): number => hexScale(base, k);
  const sail = {
    inner: dark(0.38),
    outer: hexMix(dark(0.6), ORANGE, 0.25),
    vein: dark(0.25),
    sag: 0.24,
    columns: 7,
    rows: 7,
    bone: 0.03,
    boneColor: shade,
  };
  return [
    tubeBetween(root, elbow, 0.06, 0.05, shade, 8),
    tubeBetween(elbow, wrist, 0.05, 0.035, shade, 8),
    ballPart(0.06, shade, elbow),
    ...membrane(wrist, tips, sail),
    // Only the edge that hangs free curves in; the others meet their neighbours.
    ...membrane(elbow, [wrist, last], { inner: dark(0.32), outer: dark(0.42), sag: 0, columns: 5, rows: 5 }),
    ...membrane(root, [elbow, last], { inner: dark(0.3), outer: dark(0.4), sag: 0, columns: 5, rows: 5 }),
    ...membrane(root, [last, [-0.4, 1.75, 0.25 * s]], {
      inner: dark(0.3),
      outer: dark(0.4),
      sag: 0.1,
      columns: 5,
      rows: 5,
    }),
    spikeCone(wrist, [0.1, 1, 0.3 * s], 0.035, 0.16, HORN, 6, HORN_TIP),
  ];
}

function tail({ base, shade }: Skin): BufferGeometry[] {
  // The first point is also the pivot of the tail's sway in demonModel.
  const frames = splineFrames(
    [
      [-0.25, 1.25, 0],
      [-0.7, 0.9, 0.1],
      [-1, 0.42, 0.3],
      [-1.3, 0.16, 0.12],
      [-1.55, 0.3, -0.25],
    ],
    30,
  );
  const end = frames.at(-1);
  // The cone is 0.26 high and raised by half of that, so its base lies at the origin and meets the
  // end of the tail when it is stood along the last tangent.
  const spade = recolorVertices(coloredMesh(conePrim(0.11, 0.26, 4), OBSIDIAN, { y: 0.13 }), (_x, y) =>
    hexMix(OBSIDIAN, ORANGE, smoothstep(0.05, 0.26, y)),
  ).scale(1, 1, 0.35);
  const tube = tubeOnFrames(
    frames,
    (u) => 0.075 - 0.05 * u,
    (_u, a) => hexMix(shade, base, (Math.cos(a) + 1) / 2),
    8,
  );
  // at(-1) can be undefined for an empty list, in which case the tail goes without its spade.
  return end ? [tube, standAlong(spade, toArray3(end.p), toArray3(end.t))] : [tube];
}

function glowingGround(random: () => number): BufferGeometry[] {
  // Rocks lie 1.2 to 1.7 from the centre, outside the hoofs. Each takes four draws in the order
  // angle, distance, turn and size.
  const rocks = Array.from({ length: 9 }, () => {
    const a = TAU * random();
    const r = 1.2 + 0.5 * random();
    const placement = { ry: TAU * random(), sx: 1, sy: 0.7, sz: 1 };
    return rockLump(
      [r * Math.cos(a), 0.05, r * Math.sin(a)],
      0.1 + 0.12 * random(),
      OBSIDIAN,
      placement,
      0,
      0.25,
      ORANGE,
    );
  });
  const embers = Array.from({ length: 14 }, (_, k) => {
    const a = TAU * random();
    const r = 0.6 + 1.1 * random();
    const at: Point3 = [r * Math.cos(a), 0.3 + 2.6 * random(), r * Math.sin(a)];
    return ballPart(0.018 + 0.02 * random(), k % 2 ? ORANGE : YELLOW, at, 6, 5);
  });
  return [...rocks, ...embers];
}

export function demonModel(color: number): BufferGeometry {
  const shade = hexScale(color, 0.55);
  const skin: Skin = {
    base: color,
    shade,
    light: hexLighten(color, 0.06),
    // The blend runs from 1 at angle 0, the full colour, down to 0.1 on the opposite side, so the
    // dark side keeps a trace of the base colour.
    limb: (_u, a) => hexMix(shade, color, 0.55 + 0.45 * Math.cos(a)),
  };
  // With a fixed seed, the same colour gives the same demon each time.
  const random = seededRandom(73);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  // Both shoulder points repeat the joint that demonArm computes from s. They serve as bone
  // positions and as swing pivots, so the two places must change together.
  const right: Point3 = [0, 2.24, 0.5];
  const left: Point3 = [0, 2.24, -0.5];
  const neck: Point3 = [0.06, 2.45, 0];
  const waist = rig.bone('govde', [0.02, 1.45, 0], ROOT, 0.3);
  const skull = rig.bone('bas', neck, waist, 0.1);
  const armR = rig.bone('kolR', right, waist);
  const armL = rig.bone('kolL', left, waist);

  // The legs get opposite phases, A and B, so that they step in turn.
  for (const s of SIDES) {
    const step = legChannels([0, 1.3, 0.26 * s], 0, s > 0 ? 'A' : 'B', 0.3, 0.16);
    rig.limb(step, () => parts.push(...leg(skin, s, random)));
  }
  parts.push(...belt(skin), loincloth(1), loincloth(-1));
  // The list holds just the legs, belt and flaps when this runs. Torso parts are pushed after it,
  // so moving a push across this line changes what it covers.
  rig.onSince(0, ROOT);

  parts.push(...torso(skin, random), ...shoulder(skin, 1), ...shoulder(skin, -1));
  // The arm is wrapped twice: the outer call gives it the walking swing, the inner one its bone.
  rig.limb(armSwing(right, 'A', 0.1), () =>
    rig.on(armR, () =>
      parts.push(...demonArm(skin, 1, [0.15, 1.78, 0.66], [0.46, 1.52, 0.56]), ...swordHand(skin, random)),
    ),
  );
  rig.limb(armSwing(left, 'B', 0.1), () =>
    rig.on(armL, () =>
      parts.push(...demonArm(skin, -1, [0.14, 1.94, -0.86], [0.4, 2.2, -0.92]), ...fireballHand(skin, random)),
    ),
  );
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.05)], () => rig.on(skull, () => parts.push(...head(skin))));
  for (const s of SIDES) {
    rig.limb(flapChannel([-0.22, 2.25, 0.22 * s], s, 0.28, 2), () => parts.push(...wing(skin, s)));
  }
  rig.limb(swayChannel([-0.25, 1.25, 0], [0, 1, 0], 0.3, 1.5), () => rig.on(ROOT, () => parts.push(...tail(skin))));
  rig.rest(waist);
  // Pushed after rig.rest has run, so rocks and embers aren't among the parts present when the
  // waist takes the rest.
  parts.push(...glowingGround(random));
  const gait = { kind: 'walk', bob: 0.05, roll: 0.04, pitch: 0.02, flapHz: 0.5, flapIdle: 0.4 } as const;
  return glowing(rig.merge({ ...gait, atk: DEMON_CLIPS }, [], 0.82), [ORANGE, YELLOW, WHITE_HOT]);
}
