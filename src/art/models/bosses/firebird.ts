import type { BufferGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  hexLighten,
  hexMix,
  hexScale,
  lerpPoint,
  type Point3,
  SIDES,
  toVec3,
  tubeBetween,
} from '../kit';
import { addScaled, unitVec } from '../points';
import { directionTo, eyeParts, glowing, recolorVertices, spikeCone, toArray3 } from './bosskit';
import { FIREBIRD_CLIPS } from './clips';
import { flapChannel, RigBuilder, swayChannel, turnChannel } from './rig';
import { ballPart, discPart, ellipsoidPart } from './solids';
import {
  type Feather,
  type Frame,
  featherFrame,
  featherPart,
  featherPoint,
  framePoint,
  frameRadial,
  splineFrames,
  tubeOnFrames,
  tubeThrough,
} from './tubes';

/** The brood mother of the crags: a bird of fire, nothing but feathers and flames. */

const FLAME = 0xff6a1a;
const GOLD = 0xffc030;
const PALE = 0xfff0a0;
const BEAK = 0xe8b030;
const CLAW = 0x3a2010;

// Body

/** From the tail up to the neck, in 40 steps. */
const SPINE: readonly Point3[] = [
  [-0.75, 0.5, 0],
  [-0.35, 0.56, 0],
  [0.1, 0.62, 0],
  [0.45, 0.8, 0],
  [0.66, 1.02, 0],
  [0.8, 1.22, 0],
];
type Spine = readonly Frame[];
const girth = (u: number): number => 0.07 + 0.25 * smoothstep(0, 0.32, u) - 0.12 * smoothstep(0.55, 0.85, u);

function body(spine: Spine, plumage: number): BufferGeometry {
  return tubeOnFrames(
    spine,
    girth,
    (u, a) => {
      const above = Math.cos(a);
      let color = hexMix(FLAME, plumage, smoothstep(-0.4, 0.4, above));
      if (above < -0.4) color = hexMix(color, GOLD, 0.5);
      return Math.sin(60 * u + 6 * Math.abs(Math.sin(a))) > 0.6 ? hexLighten(color, 0.15) : color;
    },
    16,
  );
}

/** A feather on the body: `back` and `out` tell how flat it lies. */
function scaleFeather(frame: Frame, k: number, a: number, depth: number, back: number, out: number, look: Feather) {
  const radial = frameRadial(frame, a);
  const root = toArray3(framePoint(frame, a, depth * girth(k / 40)));
  const way = radial.clone().multiplyScalar(out).addScaledVector(frame.t, -back);
  return featherPart(root, toArray3(way), toArray3(radial.cross(frame.t)), look);
}

function plumes(spine: Spine, plumage: number): BufferGeometry[] {
  const warm = hexMix(FLAME, GOLD, 0.4);
  const ruff = (
    [
      [30, 16, 0.28],
      [24, 14, 0.24],
    ] as const
  ).flatMap(([k, count, length]) =>
    Array.from({ length: count }, (_, i) =>
      scaleFeather(spine[k] as Frame, k, (TAU * i) / count, 0.92, 0.8, 0.55, {
        length,
        width: 0.065,
        base: plumage,
        tip: warm,
        rows: 4,
      }),
    ),
  );
  const scales = [8, 13, 18, 23].flatMap((k) =>
    Array.from({ length: 6 }, (_, i) =>
      scaleFeather(spine[k] as Frame, k, -1.2 + 0.48 * i, 0.95, 1, 0.25, {
        length: 0.24,
        width: 0.07,
        base: plumage,
        tip: FLAME,
        rows: 4,
      }),
    ),
  );
  return [...ruff, ...scales];
}

// Head

function head(plumage: number): BufferGeometry[] {
  const skull = recolorVertices(ellipsoidPart([0.9, 1.3, 0], [0.1955, 0.17, 0.17], plumage), (x, y) =>
    hexMix(plumage, FLAME, smoothstep(0.95, 1.06, x) * 0.6 + smoothstep(1.38, 1.47, y) * 0.3),
  );
  const beak = tubeOnFrames(
    splineFrames(
      [
        [1.02, 1.3, 0],
        [1.16, 1.27, 0],
        [1.27, 1.2, 0],
        [1.31, 1.11, 0],
      ],
      14,
    ),
    (u) => 0.06 * (1 - 0.85 * u),
    (u) => hexMix(BEAK, hexScale(BEAK, 0.55), smoothstep(0.5, 1, u)),
    8,
    0.75,
  );
  const cheeks = SIDES.flatMap((s) => [
    ...eyeParts([1, 1.35, 0.11 * s], 0.035, 0xfff8c0, s, 0x401000, 0x501008),
    featherPart([1, 1.4, 0.1 * s], [-1, 0.25, 0.5 * s], [0, 1, 0], {
      length: 0.22,
      width: 0.03,
      base: plumage,
      tip: GOLD,
      rows: 4,
    }),
  ]);
  const crest = [-3, -2, -1, 0, 1, 2, 3].flatMap((n) => {
    const far = Math.abs(n);
    const root: Point3 = [0.86, 1.44, 0.03 * n];
    const way: Point3 = [-0.55 - 0.08 * far, 0.85, 0.16 * n];
    const length = 0.6 - 0.05 * far;
    const bead = featherPoint(root, way, [0, 0, 1], length, -0.25, 0.94);
    return [
      featherPart(root, way, [0, 0, 1], { length, width: 0.04, base: plumage, tip: GOLD, curl: -0.25 }),
      ballPart(0.032, GOLD, bead, 8, 6),
      ballPart(0.018, PALE, addScaled(bead, [0.024, 0.01, 0]), 6, 5),
    ];
  });
  const under = coloredMesh(boxPrim(0.1, 0.01, 0.07), hexScale(BEAK, 0.4), { x: 1.1, y: 1.24 });
  return [skull, beak, under, ...cheeks, ...crest];
}

// Wings

function wing(plumage: number, s: number): BufferGeometry[] {
  const shoulder: Point3 = [0.3, 0.86, 0.2 * s];
  const elbow: Point3 = [0.08, 1.32, 0.85 * s];
  const wrist: Point3 = [0.22, 1.72, 1.55 * s];
  const tip: Point3 = [0.08, 2.02, 2.3 * s];
  const step = unitVec([0, 0.9, -0.4 * s]);
  /** A place on the arm and the arm's direction there. */
  const arm = (f: number): readonly [Point3, Point3] =>
    f < 0.5
      ? [lerpPoint(shoulder, elbow, 2 * f), directionTo(shoulder, elbow)]
      : [lerpPoint(elbow, wrist, 2 * f - 1), directionTo(elbow, wrist)];
  const onArm = (f: number, off: number, way: Point3, look: Feather): BufferGeometry => {
    const [at, side] = arm(f);
    return featherPart(addScaled(at, step, off), way, side, look);
  };

  const inner = Array.from({ length: 6 }, (_, k) =>
    onArm(0.02 + 0.05 * k, -0.004 * k, [-1, -0.35, 0.05 * s], {
      length: 0.62 - 0.02 * k,
      width: 0.085,
      base: plumage,
      tip: FLAME,
      rows: 5,
    }),
  );
  const secondaries = Array.from({ length: 11 }, (_, k) =>
    onArm(0.3 + 0.065 * k, -0.004 * k, [-1, -0.12, 0.12 * s], {
      length: 0.86 + 0.08 * Math.sin((Math.PI * k) / 10),
      width: 0.095,
      base: plumage,
      tip: hexMix(FLAME, GOLD, k / 10),
    }),
  );
  const hand = directionTo(wrist, tip);
  const primaries = Array.from({ length: 10 }, (_, j) => {
    const f = j / 9;
    const at = addScaled(lerpPoint(wrist, tip, 0.92 * f), step, -(0.05 + 0.004 * j));
    return featherPart(at, unitVec(lerpPoint([-1, -0.1, 0.2 * s], [-0.15, 0.5, s], f)), hand, {
      length: 1 + 0.3 * Math.sin(2.4 * f),
      width: 0.085,
      base: FLAME,
      tip: f > 0.5 ? PALE : GOLD,
      curl: 0.06,
      rows: 7,
    });
  });
  const coverts = (count: number, length: number, off: number, end: number): BufferGeometry[] =>
    Array.from({ length: count }, (_, k) =>
      onArm(0.04 + (0.92 * k) / (count - 1), off, [-1, -0.15, 0.1 * s], {
        length,
        width: 0.07,
        base: plumage,
        tip: end,
        rows: 4,
      }),
    );
  return [
    tubeThrough(
      [shoulder, elbow, wrist, tip],
      (u) => 0.08 - 0.05 * u,
      (u) => hexMix(plumage, FLAME, 0.5 * u),
      24,
      8,
    ),
    ...inner,
    ...secondaries,
    ...primaries,
    ...coverts(12, 0.4, 0.02, FLAME),
    ...coverts(14, 0.24, 0.04, plumage),
  ];
}

// Tail, talons, flames

/** Nine long feathers in a fan, each with an eye near its tip. */
function tail(plumage: number): BufferGeometry[] {
  return [-4, -3, -2, -1, 0, 1, 2, 3, 4].flatMap((n) => {
    const far = Math.abs(n);
    const root: Point3 = [-0.72, 0.52 + 0.005 * far, 0.03 * n];
    const way: Point3 = [-1, -0.3, 0.22 * n];
    const side = toArray3(toVec3([0, 1, 0]).cross(toVec3(way)));
    const length = 2 - 0.12 * far;
    const { N } = featherFrame(way, side);
    const normal = toArray3(N);
    const spot = addScaled(featherPoint(root, way, side, length, 0.25, 0.86), normal, 0.01);
    return [
      featherPart(root, way, side, { length, width: 0.095, base: plumage, tip: GOLD, curl: 0.25, rows: 9 }),
      discPart(spot, normal, 0.075, GOLD, 0.01),
      discPart(addScaled(spot, normal, 0.006), normal, 0.045, plumage, 0.01),
      discPart(addScaled(spot, normal, 0.012), normal, 0.02, PALE, 0.01),
    ];
  });
}

const talons = (s: number): BufferGeometry[] => [
  tubeBetween([0.05, 0.42, 0.15 * s], [-0.22, 0.28, 0.15 * s], 0.04, 0.03, GOLD, 7),
  ...[-0.4, 0, 0.4].map((k) => spikeCone([-0.22, 0.28, 0.15 * s], [0.6, -0.5, k + 0.1 * s], 0.018, 0.1, CLAW, 5)),
];

function flames(spine: Spine, random: () => number): BufferGeometry[] {
  const back = [6, 10, 14, 18, 22, 26, 30].map((k) => {
    const frame = spine[k] as Frame;
    const way = frame.n.clone().addScaledVector(frame.t, -0.8);
    const at = toArray3(framePoint(frame, 0, girth(k / 40)));
    return spikeCone(at, toArray3(way), 0.05, 0.25 + 0.12 * random(), FLAME, 5, PALE);
  });
  const embers = Array.from({ length: 16 }, (_, k) => {
    const a = TAU * random();
    const r = 0.5 + 1.4 * random();
    const at: Point3 = [-0.3 + r * Math.cos(a), 0.2 + 1.8 * random(), r * Math.sin(a)];
    return ballPart(0.02 + 0.025 * random(), k % 2 ? GOLD : FLAME, at, 6, 5);
  });
  return [...back, ...embers];
}

export function broodmotherModel(color: number): BufferGeometry {
  const random = seededRandom(79);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const neck: Point3 = [0.75, 1.15, 0];
  const rump: Point3 = [-0.72, 0.52, 0];
  const skull = rig.bone('bas', neck, 0, 0.1);
  const right = rig.bone('kanatR', [0.3, 0.86, 0.2], 0, 0.15);
  const left = rig.bone('kanatL', [0.3, 0.86, -0.2], 0, 0.15);
  const feet = rig.bone('pence', [0.05, 0.45, 0]);
  const fan = rig.bone('kuyruk', rump, 0, 0.1);

  const spine = splineFrames(SPINE, 40);
  parts.push(body(spine, color), ...plumes(spine, color));
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.08)], () => rig.on(skull, () => parts.push(...head(color))));
  for (const s of SIDES) {
    const flap = flapChannel([0.3, 0.86, 0.2 * s], s, 0.55, 2.3);
    rig.limb(flap, () => rig.on(s > 0 ? right : left, () => parts.push(...wing(color, s))));
  }
  // When the head dips, the tail lifts.
  const sway = [...swayChannel(rump, [0, 1, 0], 0.12, 2), turnChannel('nod', rump, [0, 0, 1], 0.05)];
  rig.limb(sway, () => rig.on(fan, () => parts.push(...tail(color))));
  rig.on(feet, () => parts.push(...talons(1), ...talons(-1)));
  parts.push(...flames(spine, random));
  return glowing(rig.merge({ kind: 'fly', bob: 0.12, flapHz: 0.8, atk: FIREBIRD_CLIPS }, [], 0.8), [FLAME, GOLD, PALE]);
}
