import type { BufferGeometry } from 'three';
import { smooth, smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  coloredMesh,
  cylinderPrim,
  hexMix,
  hexScale,
  lerpPoint,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { chainLinks, directionTo, glowing, recolorVertices, rockLump, spikeCone, toArray3, torusArc } from './bosskit';
import {
  AMBER,
  BONE,
  BRONZE,
  BROWN,
  ball,
  CLAW,
  COLLAR,
  EMBER,
  GOLD,
  gem,
  type Hide,
  HORN,
  SAIL,
  SAIL_EDGE,
  WHITE_HOT,
} from './dragoncolors';
import { head, jaw } from './dragonhead';
import { flapChannel, legChannels, RigBuilder, ROOT, STILL, swayChannel, turnChannel } from './rig';
import {
  type Frame,
  framePoint,
  frameRadial,
  membrane,
  sheetGrid,
  splineFrames,
  type TubePaint,
  tubeOnFrames,
} from './tubes';
import { DRAGON_CLIPS } from './worldclips';

/** The fire dragon that comes for the whole land: four legs, sails for wings, and embers between its scales. */

/** Belly plates, a dark back, a checker of scales, and embers on the flanks; `k` sets the number of rows. */
const scales =
  ({ body, dark }: Hide, k: number): TubePaint =>
  (u, a) => {
    const c = Math.cos(a);
    let color = hexMix(GOLD, body, smoothstep(-0.75, -0.35, c));
    if (c < -0.55 && Math.sin(k * u) > 0.15) color = hexMix(color, BROWN, 0.65);
    color = hexMix(color, dark, smoothstep(0.2, 0.95, c));
    if (c > -0.35 && (Math.floor(0.7 * k * u) + Math.floor(2.6 * (a + 7))) % 2 === 0) color = hexScale(color, 0.76);
    return Math.abs(c) < 0.4 && Math.sin(0.45 * k * u + 5 * a) > 0.96 ? EMBER : color;
  };

/** Two rows of raked spines along a tube, with flames between them. */
function dorsalSpines(
  frames: readonly Frame[],
  radius: (u: number) => number,
  first: number,
  end: number,
  step: number,
  size: number,
): BufferGeometry[] {
  const spines: BufferGeometry[] = [];
  for (let i = first, k = 0; i < end; i += step, k++) {
    const { p, t, n, b } = frames[i] as Frame;
    const share = i / (frames.length - 1);
    const s = size * (0.6 + 0.4 * Math.sin(Math.PI * share));
    const r = radius(share);
    const raked = (back: number): Point3 => toArray3(n.clone().addScaledVector(t, -back));
    for (const side of [-1, 1]) {
      const at = p
        .clone()
        .addScaledVector(n, 0.86 * r)
        .addScaledVector(b, 0.22 * r * side);
      spines.push(spikeCone(toArray3(at), raked(0.7), 0.03 + 0.16 * s, s, HORN, 5, BONE));
    }
    if (k % 2) continue;
    const at = p
      .clone()
      .addScaledVector(n, 0.86 * r)
      .addScaledVector(t, 0.06);
    spines.push(spikeCone(toArray3(at), raked(1.1), 0.02 + 0.08 * s, 1.25 * s, EMBER, 4, WHITE_HOT));
  }
  return spines;
}

// Tail and legs

function tail(hide: Hide): BufferGeometry[] {
  const frames = splineFrames(
    [
      [-0.35, 1.38, 0],
      [-0.95, 1.28, 0],
      [-1.5, 1, 0.05],
      [-2.05, 0.6, 0.3],
      [-2.5, 0.32, 0.75],
      [-2.7, 0.22, 1.3],
      [-2.55, 0.2, 1.85],
      [-2.2, 0.22, 2.2],
    ],
    120,
  );
  const radius = (u: number): number => 0.03 + 0.47 * (1 - smoothstep(0.05, 1, u)) ** 1.15;
  const { p, t, b } = frames.at(-1) as Frame;
  const tip = toArray3(p);
  const along = toArray3(t);
  const side = toArray3(b);
  const fins = [-1, 1].map((s) => {
    const edge: Point3[] = [0, 0.18, 0.36, 0.5].map((f, i) =>
      addScaled(addScaled(tip, along, f), side, s * ([0.03, 0.2, 0.13, 0][i] as number)),
    );
    const middle: Point3[] = [0, 0.18, 0.36, 0.5].map((f) => addScaled(tip, along, f));
    return sheetGrid(
      middle.map((at, i) => [at, edge[i] as Point3]),
      (u, v) => hexMix(HORN, EMBER, Math.max(u, v)),
    );
  });
  const flames = Array.from({ length: 7 }, (_, k) => {
    const a = (TAU * k) / 7;
    const way = frameRadial(frames.at(-1) as Frame, a).add(t);
    return spikeCone(addScaled(tip, along, 0.05), toArray3(way), 0.025, 0.16, EMBER, 4, WHITE_HOT);
  });
  return [
    tubeOnFrames(frames, radius, scales(hide, 150), 16, 0.92),
    ...dorsalSpines(frames, radius, 6, 112, 6, 0.22),
    spikeCone(tip, along, 0.07, 0.55, HORN, 6, BONE),
    ...fins,
    ...flames,
  ];
}

const rump = ({ body, dark }: Hide): BufferGeometry =>
  recolorVertices(ball(0.55, body, [-0.75, 1.32, 0], 1.25, 0.95, 1), (_x, y) =>
    hexMix(hexMix(GOLD, body, smoothstep(0.82, 0.98, y)), dark, smoothstep(1.3, 1.75, y)),
  );

const claws = ([x, y, z]: Point3, count: number, reach: number): BufferGeometry[] =>
  Array.from({ length: count }, (_, k) => {
    const side = count > 1 ? (2 * k) / (count - 1) - 1 : 0;
    return spikeCone([x + reach, y, z + 0.11 * side], [1, -0.22, 0.35 * side], 0.035, 0.2, CLAW, 6, BONE);
  });

function hindLeg({ body, dark }: Hide, s: number): BufferGeometry[] {
  const hip: Point3 = [-0.78, 1.2, 0.5 * s];
  const knee: Point3 = [-0.42, 0.72, 0.62 * s];
  const ankle: Point3 = [-0.98, 0.38, 0.62 * s];
  const foot: Point3 = [-0.78, 0.08, 0.62 * s];
  return [
    ball(0.36, body, hip, 1.25, 1.15, 0.8),
    tubeBetween(hip, knee, 0.26, 0.17, body, 10),
    ball(0.17, body, knee),
    tubeBetween(knee, ankle, 0.15, 0.11, body, 8),
    ball(0.11, dark, ankle),
    tubeBetween(ankle, foot, 0.11, 0.1, dark, 8),
    ball(0.14, dark, foot, 1.5, 0.6, 1.1),
    ...claws(foot, 4, 0.15),
    spikeCone([-0.96, 0.1, 0.62 * s], [-1, -0.15, 0], 0.03, 0.15, CLAW, 5, BONE),
    ...[-1, 0, 1].map((k) =>
      spikeCone(addScaled(knee, [0.1, 0.07 * k, 0.05 * s]), [1, 0.5 * k, 0.4 * s], 0.03, 0.16, HORN, 5, BONE),
    ),
  ];
}

function frontLeg({ body, dark }: Hide, s: number): BufferGeometry[] {
  const shoulder: Point3 = [0.42, 1.38, 0.44 * s];
  const elbow: Point3 = [0.58, 0.86, 0.54 * s];
  const wrist: Point3 = [0.56, 0.32, 0.54 * s];
  const foot: Point3 = [0.7, 0.08, 0.54 * s];
  return [
    ball(0.3, body, shoulder, 1, 1.15, 0.85),
    tubeBetween(shoulder, elbow, 0.21, 0.15, body, 10),
    ball(0.15, body, elbow),
    tubeBetween(elbow, wrist, 0.14, 0.11, body, 8),
    ball(0.11, dark, wrist),
    tubeBetween(wrist, foot, 0.11, 0.1, dark, 8),
    spikeCone(addScaled(elbow, [-0.1, 0.02, 0]), [-1, 0.4, 0], 0.045, 0.24, HORN, 5, BONE),
    ball(0.15, dark, foot, 1.5, 0.6, 1.2),
    ...claws(foot, 5, 0.16),
  ];
}

// Chest and neck

function chest(hide: Hide): BufferGeometry[] {
  const frames = splineFrames(
    [
      [-0.85, 1.3, 0],
      [-0.3, 1.42, 0],
      [0.2, 1.55, 0],
      [0.62, 1.6, 0],
    ],
    60,
  );
  const radius = (u: number): number => 0.46 + 0.1 * Math.sin(Math.PI * u) - 0.06 * smoothstep(0.7, 1, u);
  const plate = recolorVertices(ball(0.42, GOLD, [0.5, 1.44, 0], 0.85, 1, 0.95), (_x, y, z) => {
    if (Math.abs(z) < 0.04 && y < 1.62) return EMBER;
    return Math.sin(26 * y) > 0.55 ? BROWN : GOLD;
  });
  return [
    tubeOnFrames(frames, radius, scales(hide, 70), 18, 0.92),
    ...dorsalSpines(frames, radius, 4, 58, 6, 0.3),
    plate,
  ];
}

function amulet(): BufferGeometry[] {
  const at: Point3 = [0.88, 1.38, 0];
  const rays = Array.from({ length: 9 }, (_, k) => {
    const a = (TAU * k) / 9;
    const way: Point3 = [0.15, Math.cos(a), Math.sin(a)];
    return spikeCone(addScaled(at, way, 0.19), way, 0.02, 0.1, EMBER, 4, WHITE_HOT);
  });
  return [
    gem(0.13, AMBER, at, 1.4),
    ball(0.05, WHITE_HOT, [0.98, 1.38, 0]),
    torusArc(0.17, 0.035, BRONZE, { x: at[0], y: at[1], ry: RIGHT_ANGLE }),
    ...rays,
  ];
}

function neck(hide: Hide): BufferGeometry[] {
  const frames = splineFrames(
    [
      [0.3, 1.5, 0],
      [0.72, 1.82, 0],
      [0.98, 2.26, 0],
      [1.14, 2.66, 0],
      [1.3, 2.93, 0],
      [1.5, 3.03, 0],
    ],
    70,
  );
  const radius = (u: number): number => 0.4 - 0.2 * smooth(u);
  const at = frames[22] as Frame;
  const r = radius(22 / 70) + 0.04;
  const around = Array.from({ length: 25 }, (_, k) => toArray3(framePoint(at, (TAU * k) / 24, r)));
  const band = around.slice(1).map((to, k) => tubeBetween(around[k] as Point3, to, 0.06, 0.06, COLLAR, 7));
  const studs = Array.from({ length: 8 }, (_, k) => {
    const a = (TAU * k) / 8;
    const [x, y, z] = toArray3(framePoint(at, a, r + 0.05));
    return coloredMesh(spherePrim(0.04, 8, 6), k % 2 ? COLLAR : AMBER, { x, y, z });
  });
  const chains = [-1, 1].flatMap((s) => {
    const hung = toArray3(framePoint(at, Math.PI - 0.7 * s, r + 0.03));
    return chainLinks(hung, addScaled(hung, [0.06, -0.4, 0.05 * s]), 0, 5, 0x2a2422);
  });
  return [
    tubeOnFrames(frames, radius, scales(hide, 90), 16, 0.95),
    ...dorsalSpines(frames, radius, 8, 66, 5, 0.22),
    ...band,
    ...studs,
    ...chains,
  ];
}

// Wings

function wing({ dark }: Hide, s: number): BufferGeometry[] {
  const root: Point3 = [0.05, 1.95, 0.32 * s];
  const elbow: Point3 = [-0.35, 2.85, 1.05 * s];
  const wrist: Point3 = [-0.7, 3.4, 1.95 * s];
  const hip: Point3 = [-1, 1.6, 0.36 * s];
  const tips: readonly Point3[] = [
    [-0.45, 2.95, 3.05 * s],
    [-1.15, 2.35, 3 * s],
    [-1.65, 1.78, 2.5 * s],
    [-1.78, 1.48, 1.65 * s],
  ];
  const last = tips[3] as Point3;
  const sail = { inner: SAIL, outer: SAIL_EDGE };
  const vein = hexScale(SAIL, 0.6);
  return [
    tubeBetween(root, elbow, 0.13, 0.09, dark, 8),
    tubeBetween(elbow, wrist, 0.09, 0.06, dark, 8),
    ball(0.1, dark, elbow),
    ball(0.09, HORN, wrist),
    spikeCone(wrist, [0.5, 1, 0.15 * s], 0.05, 0.34, HORN, 6, BONE),
    spikeCone(elbow, [0.6, 1, -0.2 * s], 0.04, 0.22, HORN, 5, BONE),
    ...[-1, 0, 1].map((k) => spikeCone(wrist, [0.2 + 0.4 * k, 0.7, 0.6 * s - 0.3 * k], 0.03, 0.2, EMBER, 4, WHITE_HOT)),
    ...membrane(wrist, tips, { ...sail, sag: 0.26, vein, bone: 0.04, boneColor: dark, columns: 8, rows: 8 }),
    ...membrane(root, [elbow, wrist], { ...sail, sag: 0 }),
    ...membrane(wrist, [last, hip], { ...sail, sag: 0.18, columns: 7 }),
    ...membrane(wrist, [hip, root], { inner: SAIL, outer: SAIL, sag: 0.05 }),
    ...tips.map((tip) => spikeCone(tip, directionTo(wrist, tip), 0.03, 0.2, HORN, 5, BONE)),
    ...[0, 1, 2].map((k) => {
      const middle = lerpPoint(tips[k] as Point3, tips[k + 1] as Point3, 0.5);
      return gem(0.05, AMBER, lerpPoint(wrist, middle, 0.42));
    }),
  ];
}

// The ground that it has burned

function lavaCrack(start: number, random: () => number): BufferGeometry[] {
  const beams: BufferGeometry[] = [];
  let angle = start;
  let r = 0.35;
  const place = (): Point3 => [-0.3 + r * Math.cos(angle), 0.035, r * Math.sin(angle)];
  let from = place();
  for (let k = 0; k < 4 && r < 1.7; k++) {
    r = Math.min(1.7, r + 0.25 + 0.2 * random());
    angle += 0.5 * (random() - 0.5);
    const to = place();
    const width = 0.022 * (1 - 0.18 * k);
    beams.push(tubeBetween(from, to, width, 0.8 * width, k < 2 ? AMBER : EMBER, 4));
    from = to;
  }
  return beams;
}

function scorchedGround(random: () => number): BufferGeometry[] {
  const spot = (near: number, far: number): readonly [x: number, z: number] => {
    const a = TAU * random();
    const r = near + (far - near) * random();
    return [-0.3 + r * Math.cos(a), r * Math.sin(a)];
  };
  const rocks = Array.from({ length: 16 }, () => {
    const [x, z] = spot(1.2, 1.9);
    return rockLump([x, 0.05, z], 0.05 + 0.08 * random(), 0x2a201c, { ry: TAU * random() }, 0, 0.3, EMBER);
  });
  const embers = Array.from({ length: 18 }, (_, k) => {
    const [x, z] = spot(0.8, 1.9);
    return gem(0.02 + 0.025 * random(), k % 2 ? EMBER : AMBER, [x, 0.4 + 2.6 * random(), z]);
  });
  return [
    coloredMesh(cylinderPrim(1.75, 1.85, 0.02, 36), 0x2a1c16, { x: -0.3, y: 0.01 }),
    coloredMesh(cylinderPrim(1.25, 1.3, 0.02, 30), 0x1c120e, { x: -0.3, y: 0.024 }),
    ...Array.from({ length: 12 }, (_, k) => lavaCrack((TAU * k) / 12, random)).flat(),
    ...rocks,
    ...embers,
  ];
}

export function worldbossModel(color: number): BufferGeometry {
  const hide: Hide = {
    body: hexMix(color, 0x7a1a1c, 0.55),
    dark: hexScale(hexMix(color, 0x2a0a0c, 0.5), 0.7),
  };
  const random = seededRandom(337);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const torso = rig.bone('govde', [-0.7, 1.3, 0], ROOT, 0.3);
  const throat = rig.bone('boyun', [0.6, 1.72, 0], torso, 0.3);
  const nape: Point3 = [1.42, 2.98, 0];
  const skull = rig.bone('bas', nape, throat, 0.12);
  const mouth = rig.bone('cene', [1.58, 2.88, 0], skull);
  const wings = SIDES.map((s) => {
    const root: Point3 = [0.05, 1.95, 0.32 * s];
    return { s, root, bone: rig.bone(s > 0 ? 'kanatR' : 'kanatL', root, torso) };
  });

  rig.limb(swayChannel([-0.9, 1.25, 0], [0, 1, 0], 0.16, 2.6), () => parts.push(...tail(hide)));
  parts.push(rump(hide));
  for (const s of SIDES) {
    const step = legChannels([-0.78, 1.2, 0.5 * s], 0.06, s > 0 ? 'B' : 'A', 0.26, 0.16);
    rig.limb(step, () => parts.push(...hindLeg(hide, s)));
  }
  rig.onSince(0, ROOT);

  rig.on(torso, () => {
    parts.push(...chest(hide), ...amulet());
    for (const s of SIDES) {
      const step = legChannels([0.42, 1.38, 0.44 * s], 0.06, s > 0 ? 'A' : 'B', 0.24, 0.16);
      rig.limb(step, () => parts.push(...frontLeg(hide, s)));
    }
  });
  for (const { s, root, bone } of wings) {
    rig.limb(flapChannel(root, s, 0.32, 3), () => rig.on(bone, () => parts.push(...wing(hide, s))));
  }
  rig.on(throat, () => parts.push(...neck(hide)));
  rig.limb([turnChannel('nod', nape, [0, 0, 1], -0.06)], () => {
    rig.on(mouth, () => parts.push(...jaw(hide)));
    rig.on(skull, () => parts.push(...head(hide)));
  });
  rig.add(STILL, () => parts.push(...scorchedGround(random)));
  const gait = { kind: 'walk', bob: 0.05, roll: 0.03, pitch: 0.02, flapHz: 0.35, flapIdle: 0.3 } as const;
  return glowing(rig.merge({ ...gait, atk: DRAGON_CLIPS }, [], 0.86), [EMBER, AMBER, WHITE_HOT]);
}
