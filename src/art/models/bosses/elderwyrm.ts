import type { BufferGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  hexMix,
  hexScale,
  type Placement,
  type Point3,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { directionTo, eyeParts, glowing, recolorVertices, shiftParts, spikeCone, toArray3 } from './bosskit';
import { WYRM_CLIPS } from './realmclips';
import { flapChannel, RigBuilder, STILL, turnChannel, waveChannels } from './rig';
import { ballPart, ellipsoidPart, gemPart } from './solids';
import { type Frame, membrane, sheetGrid, splineFrames, tubeOnFrames, tubeThrough } from './tubes';

/** The ancient dragon of the ridge: long, golden below, and always in the air. */

const GOLD = 0xf0b45a;
const PLATE = 0xc88a3a;
const SAIL = 0x8a2010;
const SAIL_EDGE = 0xe0603a;
const SAIL_BONE = 0x3a140a;
const HORN = 0x2a1a14;
const BONE = 0xeadcb8;
const TALON = 0x1c1010;
const EMBER = 0xff8a20;
const FIRE = 0xffd040;
const TOOTH = 0xfff4dc;

interface Hide {
  readonly body: number;
  readonly back: number;
}

const SEGMENTS = 140;
const PATH: readonly Point3[] = [
  [-2.35, 0.15, 0.55],
  [-1.95, 0.08, 0.38],
  [-1.45, 0.32, 0.05],
  [-0.85, 0.62, -0.06],
  [-0.25, 0.8, 0],
  [0.32, 0.84, 0],
  [0.68, 1.12, 0],
  [0.92, 1.5, 0],
  [1.22, 1.76, 0],
];

const girth = (u: number): number =>
  0.03 + 0.39 * smoothstep(0, 0.62, u) - 0.25 * smoothstep(0.66, 0.86, u) - 0.02 * smoothstep(0.9, 1, u);

function body(spine: readonly Frame[], { body: color, back }: Hide): BufferGeometry[] {
  const tube = tubeOnFrames(
    spine,
    girth,
    (u, angle) => {
      const a = Math.cos(angle);
      let c = hexMix(GOLD, color, smoothstep(-0.7, -0.3, a));
      if (a < -0.5 && Math.sin(240 * u) > 0.3) c = hexMix(c, PLATE, 0.6);
      c = hexMix(c, back, smoothstep(0.3, 0.95, a));
      if (a > -0.3 && (Math.floor(160 * u) + Math.floor(2.5 * (angle + 7))) % 2 === 0) c = hexScale(c, 0.82);
      const ember = Math.abs(a) < 0.35 && Math.sin(60 * u + 5 * angle) > 0.93 && u > 0.2 && u < 0.75;
      return ember ? EMBER : c;
    },
    18,
    0.86,
  );
  const spines = Array.from({ length: 34 }, (_, k) => {
    const { p, n, t } = spine[4 + 4 * k] as Frame;
    const u = (4 + 4 * k) / SEGMENTS;
    const h = 0.06 + 0.18 * Math.sin(Math.PI * Math.min(1, 1.25 * u)) * (u > 0.85 ? 0.5 : 1);
    const at = toArray3(p.clone().addScaledVector(n, 0.82 * girth(u)));
    return spikeCone(at, toArray3(n.clone().addScaledVector(t, -0.75)), 0.03 + 0.18 * h, h, HORN, 5, BONE);
  });
  const { p, t, b } = spine[0] as Frame;
  const from = toArray3(p);
  const away = toArray3(t.clone().negate());
  const blades = SIDES.map((s) => {
    const edge = addScaled(addScaled(from, away, 0.12), toArray3(b), 0.17 * s);
    const tip = addScaled(from, away, 0.38);
    return sheetGrid(
      [
        [from, from],
        [edge, addScaled(from, away, 0.16)],
        [tip, tip],
      ],
      (r) => hexMix(back, HORN, r),
    );
  });
  return [tube, ...spines, ...blades, spikeCone(from, away, 0.04, 0.42, HORN, 6, BONE)];
}

function wing({ back }: Hide, e: number): BufferGeometry[] {
  const shoulder: Point3 = [0.22, 1.12, 0.26 * e];
  const elbow: Point3 = [-0.02, 1.72, 0.98 * e];
  const wrist: Point3 = [-0.25, 2.02, 1.82 * e];
  const hip: Point3 = [-0.7, 0.82, 0.3 * e];
  const tips: readonly Point3[] = [
    [-0.45, 1.25, 2.68 * e],
    [-0.95, 1.05, 2.38 * e],
    [-1.25, 0.92, 1.78 * e],
    [-1.18, 0.84, 1.08 * e],
  ];
  const sail = { inner: SAIL, outer: SAIL_EDGE };
  const ribs = { vein: hexScale(SAIL, 0.7), bone: 0.032, boneColor: SAIL_BONE, columns: 7, rows: 7 };
  return [
    tubeBetween(shoulder, elbow, 0.1, 0.07, back, 8),
    tubeBetween(elbow, wrist, 0.07, 0.05, back, 8),
    ballPart(0.08, back, elbow, 8, 6),
    ballPart(0.06, SAIL_BONE, wrist, 8, 6),
    spikeCone(wrist, [0.6, 0.6, 0.2 * e], 0.03, 0.18, TALON, 6, BONE),
    ...membrane(wrist, tips, { ...sail, ...ribs, sag: 0.24 }),
    ...membrane(shoulder, [elbow, wrist], { ...sail, sag: 0 }),
    ...membrane(wrist, [tips[3] as Point3, hip], { ...sail, sag: 0.18, rows: 7 }),
    ...membrane(wrist, [hip, shoulder], { inner: SAIL, outer: SAIL, sag: 0.05 }),
    ...tips.map((tip) => spikeCone(tip, directionTo(wrist, tip), 0.02, 0.12, TALON, 4)),
  ];
}

function hindLeg({ body: color, back }: Hide, r: number): BufferGeometry[] {
  const thigh: Point3 = [-0.42, 0.6, 0.3 * r];
  const knee: Point3 = [-0.15, 0.32, 0.4 * r];
  const ankle: Point3 = [-0.42, 0.12, 0.38 * r];
  const foot: Point3 = [-0.3, 0.02, 0.38 * r];
  return [
    recolorVertices(ellipsoidPart(thigh, [0.286, 0.22, 0.22], color), (_x, y) =>
      hexMix(GOLD, color, smoothstep(0.45, 0.7, y)),
    ),
    tubeBetween(thigh, knee, 0.16, 0.1, color, 8),
    tubeBetween(knee, ankle, 0.09, 0.06, back, 8),
    tubeBetween(ankle, foot, 0.06, 0.05, back, 6),
    ...[-1, 0, 1].map((k) => spikeCone(foot, [0.6, -0.5, 0.4 * k], 0.025, 0.14, TALON)),
  ];
}

function foreleg({ body: color, back }: Hide, r: number): BufferGeometry[] {
  const elbow: Point3 = [0.66, 0.55, 0.28 * r];
  const hand: Point3 = [0.8, 0.66, 0.2 * r];
  return [
    tubeBetween([0.48, 0.78, 0.22 * r], elbow, 0.08, 0.06, color, 7),
    ballPart(0.06, back, elbow, 8, 6),
    tubeBetween(elbow, hand, 0.055, 0.045, back, 6),
    ...[-1, 0, 1].map((k) => spikeCone(hand, [0.5, -0.6, 0.5 * k], 0.018, 0.1, TALON)),
  ];
}

// Head: built about the origin

const ball = (color: number, at: Placement, w = 12, h = 8): BufferGeometry =>
  coloredMesh(spherePrim(1, w, h), color, at);

function jaw({ body: color }: Hide): BufferGeometry[] {
  const bone = ball(color, { x: 0.44, y: -0.15, sx: 0.28, sy: 0.06, sz: 0.13, rz: -0.32 }, 16, 10);
  const teeth = SIDES.flatMap((e) =>
    Array.from({ length: 7 }, (_, k) => {
      const x = 0.3 + 0.058 * k;
      const at = { x: x + 0.015, y: -0.07 - 0.33 * (x - 0.3), z: e * (0.1 - 0.01 * k) };
      return coloredMesh(conePrim(0.014, 0.05, 4), TOOTH, at);
    }),
  );
  const chin = [0, 1, 2, 3].map((k) =>
    spikeCone(
      [0.38 - 0.05 * k, -0.2 + 0.01 * k, 0.04 * (k - 1.5)],
      [-0.3, -1, 0.3 * (k - 1.5)],
      0.02,
      0.15,
      HORN,
      4,
      BONE,
    ),
  );
  return [recolorVertices(bone, (_x, y) => hexMix(PLATE, color, smoothstep(-0.2, -0.12, y))), ...teeth, ...chin];
}

function headSide({ back }: Hide, e: number): BufferGeometry[] {
  return [
    ...Array.from({ length: 7 }, (_, k) => {
      const at = { x: 0.3 + 0.065 * k, y: -0.07, z: e * (0.12 - 0.008 * k), rx: Math.PI };
      return coloredMesh(conePrim(0.016, k === 5 ? 0.11 : 0.07, 4), TOOTH, at);
    }),
    ...[0, 1, 2].map((k) =>
      spikeCone(
        [0.52 + 0.06 * k, -0.08, 0.1 * e],
        [0.3, 1, (0.5 + 0.2 * k) * e],
        0.028 - 0.005 * k,
        0.13 - 0.025 * k,
        EMBER,
        5,
        FIRE,
      ),
    ),
    ballPart(0.018, 0x1a0806, [0.745, 0.072, 0.045 * e], 6, 5),
    ballPart(0.024, 0xa89a90, [0.7, 0.095, 0.05 * e], 6, 5),
    ballPart(0.017, 0xc8beb6, [0.62, 0.115, 0.06 * e], 6, 5),
    ...eyeParts([0.38, 0.11, 0.15 * e], 0.045, 0xffe24a, e, 0x200400, 0x1a0806),
    coloredMesh(boxPrim(0.2, 0.04, 0.06), back, { x: 0.36, y: 0.17, z: 0.15 * e, ry: 0.3 * e, rz: -0.2 }),
    tubeThrough(
      [
        [0.18, 0.18, 0.1 * e],
        [-0.05, 0.3, 0.18 * e],
        [-0.32, 0.34, 0.24 * e],
        [-0.5, 0.48, 0.26 * e],
        [-0.55, 0.68, 0.22 * e],
      ],
      (u) => 0.065 * (1 - 0.9 * u),
      (u) => hexMix(HORN, BONE, smoothstep(0.45, 1, u)),
      24,
      8,
    ),
    tubeThrough(
      [
        [0.12, 0.08, 0.17 * e],
        [-0.1, 0.1, 0.28 * e],
        [-0.28, 0.05, 0.34 * e],
      ],
      (u) => 0.035 * (1 - 0.9 * u),
      (u) => hexMix(HORN, BONE, u),
      12,
      6,
    ),
    ...[0, 1, 2].map((k) =>
      spikeCone(
        [0.12 - 0.08 * k, -0.05 - 0.02 * k, 0.17 * e],
        [-0.6, -0.2, 0.7 * e],
        0.02,
        0.12 - 0.02 * k,
        HORN,
        4,
        BONE,
      ),
    ),
  ];
}

function head(hide: Hide): BufferGeometry[] {
  const { body: color, back } = hide;
  const shaded = (part: BufferGeometry): BufferGeometry =>
    recolorVertices(part, (_x, y) => hexMix(GOLD, hexMix(color, back, 0.4), smoothstep(-0.12, 0.12, y)));
  return [
    shaded(ball(color, { x: 0.2, y: 0.06, sx: 0.32, sy: 0.2, sz: 0.22 }, 18, 14)),
    shaded(ball(color, { x: 0.5, sx: 0.32, sy: 0.12, sz: 0.15 }, 18, 12)),
    ball(0x4a0a08, { x: 0.42, y: -0.08, sx: 0.25, sy: 0.06, sz: 0.11, rz: -0.15 }),
    ball(EMBER, { x: 0.36, y: -0.07, sx: 0.12, sy: 0.04, sz: 0.07 }),
    ball(FIRE, { x: 0.5, y: -0.09, sx: 0.14, sy: 0.035, sz: 0.06 }),
    ...headSide(hide, -1),
    ...headSide(hide, 1),
    ...[0, 1, 2].map((k) => spikeCone([0.32 - 0.12 * k, 0.24 - 0.02 * k, 0], [-0.7, 1, 0], 0.03, 0.12, HORN, 4, BONE)),
  ];
}

function embers(random: () => number): BufferGeometry[] {
  return Array.from({ length: 12 }, () => {
    const a = TAU * random();
    const far = 0.6 + random();
    const r = 0.025 + 0.02 * random();
    const color = random() < 0.5 ? EMBER : FIRE;
    return gemPart(r, color, [far * Math.cos(a), 0.3 + 1.8 * random(), far * Math.sin(a)]);
  });
}

export function elderwyrmModel(color: number): BufferGeometry {
  const hide: Hide = { body: color, back: hexScale(color, 0.5) };
  const random = seededRandom(31);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const chest: Point3 = [0.6, 1, 0];
  const throat = rig.bone('boyun', chest);
  const skull = rig.bone('bas', [1.12, 1.74, 0], throat, 0.15);
  const mouth = rig.bone('cene', [1.3, 1.7, 0], skull);
  const right = rig.bone('kanatR', [0.22, 1.12, 0.26]);
  const left = rig.bone('kanatL', [0.22, 1.12, -0.26]);
  const spine = splineFrames(PATH, SEGMENTS);

  for (const e of SIDES) {
    const flap = flapChannel([0.22, 1.12, 0.26 * e], e, 0.5, 2.5);
    rig.limb(flap, () => rig.on(e > 0 ? right : left, () => parts.push(...wing(hide, e))));
  }
  parts.push(...body(spine, hide));
  for (const r of SIDES) {
    const dangle = [turnChannel('sway', [-0.42, 0.6, 0.3 * r], [0, 0, 1], 0.14 * r)];
    rig.limb(dangle, () => parts.push(...hindLeg(hide, r)));
    parts.push(...foreleg(hide, r));
  }
  const { x, y, z } = (spine.at(-1) as Frame).p;
  rig.limb([turnChannel('nod', chest, [0, 0, 1], -0.07)], () => {
    rig.on(mouth, () => parts.push(...shiftParts(jaw(hide), x - 0.08, y, z)));
    rig.on(skull, () => parts.push(...shiftParts(head(hide), x - 0.08, y, z)));
  });
  rig.add(STILL, () => parts.push(...embers(random)));
  const neck = (ahead: number): number => smoothstep(0.55, 1.2, ahead);
  const gait = { kind: 'fly', flapHz: 0.7, bob: 0.15, atk: WYRM_CLIPS } as const;
  const model = rig.merge(gait, [
    ...waveChannels(2.6, 0.12, (ahead) => smoothstep(-0.5, -2.3, ahead)),
    turnChannel('nod', chest, [0, 0, 1], -0.07, neck),
    turnChannel('rear', chest, [0, 0, 1], 1, neck),
  ]);
  return glowing(model, [EMBER, FIRE]);
}
