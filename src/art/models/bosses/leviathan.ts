import { type BufferGeometry, Vector3 } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexMix,
  hexScale,
  joinParts,
  lerpPoint,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { eyeParts, hash2, recolorVertices, shiftParts, spikeCone, standAlong, toArray3, torusArc } from './bosskit';
import { LEVIATHAN_CLIPS } from './realmclips';
import { RigBuilder, STILL, turnChannel, waveChannels } from './rig';
import { ballPart } from './solids';
import {
  type Frame,
  framePoint,
  frameRadial,
  membrane,
  sheetGrid,
  splineFrames,
  tubeOnFrames,
  tubeThrough,
} from './tubes';

/** The leviathan of the mist shore: a sea serpent that dives through the water and rears its head over it. */

const BELLY = 0xdfe8cf;
const FIN = 0x2a6a84;
const FIN_EDGE = 0x86dde0;
const RAY = 0x17323f;
const TOOTH = 0xf6f0dc;
const FOAM = 0xf0fafc;

interface Scales {
  readonly body: number;
  readonly back: number;
}

const SEGMENTS = 132;
const PATH: readonly Point3[] = [
  [-2.05, 0.62, 1],
  [-1.75, 0.45, 0.98],
  [-1.4, -0.2, 0.82],
  [-1, -0.4, 0.42],
  [-0.8, 0.48, 0.04],
  [-0.5, 0.74, -0.4],
  [-0.14, 0.1, -0.72],
  [0.2, -0.36, -0.56],
  [0.42, 0.32, -0.2],
  [0.42, 1.2, -0.03],
  [0.52, 1.92, 0.02],
  [0.82, 2.38, 0],
];

/** On the rising neck the back faces backward. */
const backAt = (u: number): Vector3 => {
  const k = smoothstep(0.6, 0.76, u);
  return new Vector3(-k, 1 - 0.75 * k, 0);
};

const girth = (u: number): number =>
  0.035 + 0.3 * smoothstep(0, 0.42, u) + 0.05 * smoothstep(0.55, 0.7, u) - 0.13 * smoothstep(0.8, 1, u);

function body(spine: readonly Frame[], { body: color, back }: Scales): BufferGeometry {
  return tubeOnFrames(
    spine,
    girth,
    (u, angle) => {
      const a = Math.cos(angle);
      let c = hexMix(hexMix(BELLY, color, smoothstep(-0.8, -0.25, a)), back, smoothstep(0.1, 0.85, a));
      if (a < -0.45 && Math.sin(280 * u) > 0.45) c = hexScale(c, 0.8);
      if (a > -0.35 && hash2(Math.floor(110 * u), Math.floor(3 * (angle + 7))) > 0.84) c = hexMix(c, 0xa8e8ee, 0.55);
      return Math.abs(a) < 0.25 && Math.sin(140 * u + angle) > 0.8 ? hexMix(c, 0x1a3a4a, 0.35) : c;
    },
    18,
    0.92,
  );
}

function dorsalFin(spine: readonly Frame[]): BufferGeometry[] {
  const at = (f: number, up: number, back: number): Point3 => {
    const { p, n, t } = spine[f] as Frame;
    return toArray3(
      p
        .clone()
        .addScaledVector(n, 0.9 * girth(f / SEGMENTS) + up)
        .addScaledVector(t, -back),
    );
  };
  const frames = Array.from({ length: 105 }, (_, k) => 22 + k);
  const height = (f: number): number => {
    const u = f / SEGMENTS;
    return (0.27 + 0.12 * Math.sin(9 * u)) * (1 - 0.45 * smoothstep(0.88, 1, u));
  };
  const scallop = (f: number): number => 0.62 + 0.38 * Math.cos((Math.PI * ((f - 22) % 6)) / 6) ** 2;
  const bases = frames.map((f) => at(f, 0, 0));
  const tips = frames.map((f) => at(f, height(f) * scallop(f), 0.35 * height(f)));
  const middles = bases.map((base, i) => lerpPoint(base, tips[i] as Point3, 0.5));
  const skin = sheetGrid([bases, middles, tips], (r, v) => {
    const color = hexMix(0x3a8aa4, 0xb4f6f4, smoothstep(0.1, 1, r));
    return Math.sin(220 * v) > 0.6 ? hexMix(color, FIN, 0.45) : color;
  });
  const rays = frames
    .filter((f) => (f - 22) % 6 === 0 && f <= 124)
    .map((f) => tubeBetween(at(f, 0, 0), at(f, 1.18 * height(f), 0.42 * height(f)), 0.026, 0.005, RAY, 5));
  return [skin, ...rays];
}

/** Barnacles and weed, wherever the body stands out of the water. */
function growth(spine: readonly Frame[], random: () => number): BufferGeometry[] {
  const side = (): number => (random() < 0.5 ? -1 : 1);
  const barnacles = Array.from({ length: 26 }, () => {
    const f = Math.floor(30 + 52 * random());
    const g = side() * (0.45 + 0.8 * random());
    const frame = spine[f] as Frame;
    if (frame.p.y < 0.05) return [];
    const z = 0.018 + 0.022 * random();
    const shell = joinParts([
      coloredMesh(cylinderPrim(0.7 * z, z, 1.3 * z, 7), 0xbab3a2, { y: 0.65 * z }),
      coloredMesh(cylinderPrim(0.35 * z, 0.35 * z, 0.2 * z, 6), 0x3a3830, { y: 1.35 * z }),
    ]);
    const at = framePoint(frame, g, 0.97 * girth(f / SEGMENTS), 0.92);
    return [standAlong(shell, toArray3(at), toArray3(frameRadial(frame, g)))];
  });
  const weed = Array.from({ length: 7 }, () => {
    const f = Math.floor(38 + 40 * random());
    const frame = spine[f] as Frame;
    if (frame.p.y < 0.15) return [];
    const g = side() * (1.2 + 0.5 * random());
    const root = framePoint(frame, g, girth(f / SEGMENTS), 0.92);
    const away = Math.sign(root.z - frame.p.z) || 1;
    const length = 0.25 + 0.25 * random();
    const hang = (x: number, y: number, z: number): Point3 => [root.x + x, root.y + y, root.z + away * z];
    return [
      tubeThrough(
        [hang(0, 0, 0), hang(0.04, -0.5 * length, 0.05), hang(-0.03, -length, 0.07)],
        (u) => 0.022 * (1 - 0.8 * u),
        (u) => hexMix(0x3a7a4a, 0x8ac060, u),
        6,
        4,
      ),
    ];
  });
  return [...barnacles.flat(), ...weed.flat()];
}

/** Rings and foam where it dives and where it comes up. */
function water(spine: readonly Frame[], random: () => number): BufferGeometry[] {
  return spine.slice(1).flatMap(({ p }, i) => {
    const before = (spine[i] as Frame).p;
    if (before.y > 0 === p.y > 0) return [];
    const { x, z } = before.clone().lerp(p, before.y / (before.y - p.y));
    const r = girth((i + 1) / SEGMENTS);
    const ring = (size: number, tube: number, color: number, y: number, segments: number): BufferGeometry =>
      torusArc(size * r, tube, color, { rx: RIGHT_ANGLE }, segments)
        .scale(1, 1, 1.15)
        .translate(x, y, z);
    const foam = Array.from({ length: 5 }, () => {
      const a = TAU * random();
      const far = r * (1.3 + 0.6 * random());
      const drop = 0.03 + 0.03 * random();
      return ballPart(drop, FOAM, [x + far * Math.cos(a), 0.08 + 0.22 * random(), z + far * Math.sin(a)], 6, 4);
    });
    return [
      ring(1.25, 0.045, FOAM, 0.03, 20),
      ring(1.9, 0.018, 0xc6e4ec, 0.015, 24),
      ring(2.6, 0.012, 0x9ec8d8, 0.01, 28),
      ...foam,
    ];
  });
}

const FIN_LOOK = { inner: FIN, outer: FIN_EDGE, boneColor: RAY };

function fins(spine: readonly Frame[]): BufferGeometry[] {
  const flippers = SIDES.flatMap((e) => {
    const root = framePoint(spine[94] as Frame, e * RIGHT_ANGLE, 0.95 * girth(0.71), 0.92);
    const [x, y, z] = toArray3(root);
    const out = Math.sign(z) || e;
    const tips = [0, 1, 2, 3, 4].map(
      (k): Point3 => [x - 0.2 - 0.1 * k, y - 0.05 - 0.12 * k, z + out * (0.55 - 0.04 * k)],
    );
    return membrane([x, y, z], tips, { ...FIN_LOOK, sag: 0.25, bone: 0.022, rows: 5 });
  });
  const { p, t, n } = spine[0] as Frame;
  const fluke = [-2, -1, 0, 1, 2].map((r) =>
    toArray3(
      p
        .clone()
        .addScaledVector(t, -(0.42 - 0.06 * Math.abs(r)))
        .addScaledVector(n, 0.2 * r),
    ),
  );
  return [...flippers, ...membrane(toArray3(p), fluke, { ...FIN_LOOK, sag: 0.3, bone: 0.02 })];
}

// Head: built about the origin

const ball = (r: number, color: number, at: Placement, w = 12, h = 8): BufferGeometry =>
  coloredMesh(spherePrim(r, w, h), color, { sx: 1, sy: 1, sz: 1, ...at });

function jaw({ body: color, back }: Scales): BufferGeometry[] {
  const barbels = [0, 1].flatMap((n) =>
    SIDES.map((e) =>
      tubeThrough(
        [
          [0.55 + 0.12 * n, -0.22, 0.07 * e],
          [0.52 + 0.12 * n, -0.35, 0.09 * e],
          [0.46 + 0.12 * n, -0.46, 0.1 * e],
        ],
        (u) => 0.014 * (1 - 0.8 * u),
        (u) => hexMix(back, 0x9fe0e0, u),
        8,
        4,
      ),
    ),
  );
  const teeth = SIDES.flatMap((e) =>
    Array.from({ length: 7 }, (_, k) => {
      const x = 0.3 + 0.068 * k;
      const y = -0.13 - 0.29 * (x - 0.3) + 0.06;
      return coloredMesh(conePrim(0.018, 0.07, 5), TOOTH, { x: x + 0.02, y, z: e * (0.14 - 0.014 * k) });
    }),
  );
  return [
    ball(0.24, hexMix(BELLY, color, 0.25), { x: 0.47, y: -0.17, sx: 1.4, sy: 0.35, sz: 0.72, rz: -0.28 }, 16, 10),
    ball(0.1, 0xc04a5a, { x: 0.52, y: -0.12, sx: 1.5, sy: 0.25, sz: 0.5, rz: -0.2 }),
    ...teeth,
    ...barbels,
  ];
}

function headSide({ back }: Scales, e: number): BufferGeometry[] {
  const teeth = Array.from({ length: 8 }, (_, k) => {
    const f = k === 6 ? 1.6 : 1;
    const at = { x: 0.3 + 0.075 * k, y: -0.08 - 0.03 * f, z: e * (0.17 - 0.013 * k), rx: Math.PI };
    return coloredMesh(conePrim(0.02 * f, 0.085 * f, 5), TOOTH, at);
  });
  const frill: readonly Point3[] = [
    [-0.25, 0.32, 0.42 * e],
    [-0.4, 0.15, 0.55 * e],
    [-0.42, -0.06, 0.55 * e],
    [-0.3, -0.24, 0.45 * e],
  ];
  return [
    ball(0.12, back, { x: 0.33, y: 0.2, z: 0.14 * e, sx: 1.6, sy: 0.6, sz: 0.8, rx: -0.2 * e }, 10, 8),
    ball(0.028, 0x0c1a20, { x: 0.86, y: 0.07, z: 0.065 * e }, 6, 5),
    ...teeth,
    ...eyeParts([0.37, 0.13, 0.2 * e], 0.075, 0x9ffbe6, e, 0x08100c, 0x0e2a30),
    tubeThrough(
      [
        [0.25, 0.22, 0.11 * e],
        [0.05, 0.36, 0.19 * e],
        [-0.22, 0.42, 0.27 * e],
        [-0.42, 0.38, 0.3 * e],
      ],
      (u) => 0.05 * (1 - 0.85 * u),
      (u) => hexMix(0x1c3040, 0xdfe6d6, smoothstep(0.4, 1, u)),
      16,
      7,
    ),
    ...membrane([0.08, 0.06, 0.24 * e], frill, { ...FIN_LOOK, sag: 0.28, bone: 0.016, rows: 5 }),
    tubeThrough(
      [
        [0.8, -0.02, 0.15 * e],
        [0.95, -0.15, 0.32 * e],
        [0.8, -0.42, 0.5 * e],
        [0.55, -0.62, 0.56 * e],
        [0.4, -0.7, 0.5 * e],
      ],
      (u) => 0.022 * (1 - 0.85 * u),
      (u) => hexMix(back, FIN_EDGE, u),
      20,
      5,
    ),
    ...[0, 1, 2].map((k) =>
      coloredMesh(boxPrim(0.025, 0.12, 0.02), 0x0e2830, { x: -0.08 - 0.07 * k, y: -0.05, z: 0.22 * e, rz: 0.25 }),
    ),
  ];
}

function head(scales: Scales): BufferGeometry[] {
  const { body: color, back } = scales;
  const shaded = (part: BufferGeometry, low: number, high: number): BufferGeometry =>
    recolorVertices(part, (_x, y) => hexMix(BELLY, hexMix(color, back, 0.5), smoothstep(low, high, y)));
  return [
    shaded(ball(0.3, color, { x: 0.2, y: 0.06, sx: 1.25, sy: 0.82, sz: 0.95 }, 18, 14), -0.15, 0.25),
    shaded(ball(0.26, color, { x: 0.55, sx: 1.45, sy: 0.55, sz: 0.8 }, 18, 12), -0.1, 0.12),
    ...[0, 1, 2, 3].map((k) =>
      ball(0.07 - 0.01 * k, back, { x: 0.42 + 0.12 * k, y: 0.11 - 0.012 * k, sx: 1.4, sy: 0.4 }, 8, 6),
    ),
    ball(0.2, 0x5a1a26, { x: 0.47, y: -0.08, sx: 1.3, sy: 0.35, sz: 0.6, rz: -0.14 }),
    ...headSide(scales, -1),
    ...headSide(scales, 1),
    ...[0, 1, 2, 3].map((k) =>
      spikeCone([0.3 - 0.13 * k, 0.27 - 0.02 * k, 0], [-0.6, 1, 0], 0.035, 0.22 - 0.03 * k, RAY, 5, FIN_EDGE),
    ),
  ];
}

export function leviathanModel(color: number): BufferGeometry {
  const scales: Scales = { body: color, back: hexScale(color, 0.48) };
  const random = seededRandom(7);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const throat = rig.bone('boyun', [0.36, 0.05, -0.3]);
  const skull = rig.bone('bas', [0.8, 2.3, 0], throat, 0.2);
  const mouth = rig.bone('cene', [0.92, 2.28, 0], skull);
  const spine = splineFrames(PATH, SEGMENTS, [0, 1, 0], backAt);
  const { x, y, z } = (spine.at(-1) as Frame).p;
  const at: Point3 = [x - 0.05, y, z];

  parts.push(body(spine, scales), ...dorsalFin(spine), ...growth(spine, random));
  rig.add(STILL, () => parts.push(...water(spine, random)));
  parts.push(...fins(spine));
  const root: Point3 = [0.42, 0.6, -0.1];
  const looks = [
    turnChannel('sway', root, [0, 1, 0], 0.14),
    turnChannel('nod', [at[0], at[1] - 0.05, at[2]], [0, 0, 1], -0.06),
  ];
  rig.limb(looks, () => {
    rig.on(mouth, () => parts.push(...shiftParts(jaw(scales), ...at)));
    rig.on(skull, () => parts.push(...shiftParts(head(scales), ...at)));
  });
  return rig.merge({ kind: 'swim', bob: 0.03, atk: LEVIATHAN_CLIPS }, [
    ...waveChannels(2.4, 0.07, (_x, h) => 1 - smoothstep(0.8, 1.9, h)),
    turnChannel('sway', root, [0, 1, 0], 0.14, (_x, h) => smoothstep(0.9, 2.35, h)),
    turnChannel(
      'rear',
      [0.36, 0.05, -0.3],
      [0, 0, 1],
      1,
      (ahead, h) => smoothstep(-0.1, 0.3, ahead) * smoothstep(0.05, 1.95, h),
    ),
  ]);
}
