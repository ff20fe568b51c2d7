import { type BufferGeometry, SphereGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexMix,
  hexScale,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
  tubeBetween,
} from '../kit';
import { directionTo, glowing, hash2, recolorFaces, recolorVertices, rockLump, spikeCone, torusArc } from './bosskit';
import { LICH_CLIPS } from './clips';
import {
  BONE,
  GOLD,
  GRAVE,
  gem,
  IRON,
  IRON_LIGHT,
  OLD_BONE,
  PALE,
  RED_GEM,
  type Robe,
  SOUL,
  VOID,
  WAX,
} from './lichcolors';
import { lichArm, scytheBlade, spellbook, staff, staffHead } from './lichgear';
import { armSwing, type Channel, hemChannels, RigBuilder, ROOT, riseChannel, STILL, turnChannel } from './rig';
import { skullParts } from './skull';
import { lathePart, membrane, resampleProfile, sheetGrid, tubeThrough } from './tubes';

/** The Black Lich: a robed skeleton that hovers over its summoning circle, with a scythe and an open book. */

// What hangs below the belt

/** Nine folds, a broken band of runes and a gold trim above it. */
function lowerRobe({ dark, light }: Robe): BufferGeometry {
  const outline = resampleProfile(
    [
      [0.64, 0.32],
      [0.6, 0.45],
      [0.5, 0.78],
      [0.41, 1.08],
      [0.33, 1.36],
      [0.3, 1.5],
    ],
    60,
  );
  const color = (_x: number, y: number, _z: number, a: number): number => {
    if (y > 0.34 && y < 0.42 && hash2(Math.floor(12 * a)) > 0.4) return SOUL;
    if (y > 0.43 && y < 0.48) return GOLD;
    return hexMix(dark, light, (Math.sin(9 * a) + 1) * 0.25 + smoothstep(0.4, 1.4, y) * 0.2);
  };
  return lathePart(outline, 48, color, { fold: (a) => 1 + 0.06 * Math.sin(9 * a) });
}

function tatters({ dark }: Robe, random: () => number): BufferGeometry[] {
  const shreds = Array.from({ length: 22 }, (_, k) => {
    const angle = (TAU * k) / 22;
    const length = 0.18 + 0.22 * random();
    const r = 0.6 + 0.04 * random();
    const shred = coloredMesh(conePrim(0.07, length, 3), dark, {
      x: r * Math.cos(angle),
      y: 0.33 - length / 2,
      z: r * Math.sin(angle),
      rx: Math.PI,
      ry: angle,
    });
    return recolorVertices(shred, (_x, y) => hexMix(dark, SOUL, smoothstep(0.25, 0, y) * 0.55));
  });
  const drips = Array.from({ length: 9 }, () => {
    const angle = TAU * random();
    const r = 0.15 + 0.4 * random();
    const at: Point3 = [r * Math.cos(angle), 0.36, r * Math.sin(angle)];
    return spikeCone(at, [0, -1, 0], 0.06, 0.2 + 0.15 * random(), hexScale(SOUL, 0.5), 5, PALE);
  });
  return [...shreds, ...drips];
}

function candle(angle: number, random: () => number): BufferGeometry[] {
  const x = 1.3 * Math.cos(angle);
  const z = 1.3 * Math.sin(angle);
  const height = 0.12 + 0.12 * random();
  return [
    coloredMesh(cylinderPrim(0.035, 0.04, height, 8), WAX, { x, y: height / 2, z }),
    coloredMesh(spherePrim(0.014, 5, 4), WAX, { x: x + 0.036, y: 0.7 * height, z, sx: 1, sy: 2.4, sz: 1 }),
    spikeCone([x, height, z], [0, 1, 0], 0.022, 0.08, SOUL, 6, PALE),
  ];
}

function gravestone(angle: number, lean: number): BufferGeometry[] {
  const slab = recolorFaces(coloredMesh(boxPrim(0.08, 0.42, 0.32), GRAVE, { y: 0.2 }), (x, y, z) =>
    hash2(40 * x + z * 13, 30 * y) > 0.85 ? hexScale(GRAVE, 0.6) : null,
  );
  const stone = placeParts([slab, coloredMesh(spherePrim(0.16, 12, 8), GRAVE, { y: 0.41, sx: 0.25, sy: 1, sz: 1 })], {
    rz: lean,
  });
  // Turned to the middle of the circle.
  placeParts(stone, { x: 1.6 * Math.cos(angle), z: 1.6 * Math.sin(angle), ry: Math.PI - angle });
  const foot: Point3 = [1.48 * Math.cos(angle + 0.14), 0.03, 1.48 * Math.sin(angle + 0.14)];
  return [...stone, rockLump(foot, 0.08, GRAVE, { sx: 1, sy: 0.7, sz: 1 })];
}

function summoningCircle(random: () => number): BufferGeometry[] {
  const star = (k: number): Point3 => {
    const angle = (TAU * 2 * k) / 5;
    return [1.05 * Math.cos(angle), 0.012, 1.05 * Math.sin(angle)];
  };
  const graves = [
    [2.3, 0.2],
    [-2.1, -0.25],
    [3.1, 0.1],
  ] as const;
  return [
    torusArc(1.25, 0.018, SOUL, { y: 0.01, rx: RIGHT_ANGLE }, 64),
    torusArc(1.05, 0.014, SOUL, { y: 0.01, rx: RIGHT_ANGLE }, 56),
    ...Array.from({ length: 20 }, (_, k) => {
      const angle = (TAU * k) / 20;
      const at = { x: 1.15 * Math.cos(angle), y: 0.012, z: 1.15 * Math.sin(angle), ry: -angle };
      return coloredMesh(boxPrim(0.08, 0.01, 0.02), PALE, at);
    }),
    ...[0, 1, 2, 3, 4].map((k) => tubeBetween(star(k), star(k + 1), 0.012, 0.012, SOUL, 5)),
    ...[0, 1, 2, 3, 4].flatMap((k) => candle((TAU * k) / 5 + 0.15, random)),
    ...graves.flatMap(([angle, lean]) => gravestone(angle, lean)),
  ];
}

// The torso

const CHEST = [
  [0.3, 1.5],
  [0.34, 1.7],
  [0.4, 1.95],
  [0.44, 2.15],
  [0.3, 2.3],
  [0.12, 2.38],
] as const;
const OPEN = 1.1;

function chest({ dark, light }: Robe): BufferGeometry[] {
  const robe = lathePart(
    resampleProfile(CHEST, 24),
    32,
    (x, y) => hexMix(dark, light, smoothstep(1.5, 2.3, y) * 0.4 + smoothstep(0, -0.3, x) * 0.1),
    { open: OPEN },
  );
  const edge = (s: number): BufferGeometry => {
    const a = (s * OPEN) / 2;
    const points = CHEST.map(([r, y]): Point3 => [r * Math.cos(a), y, r * Math.sin(a)]);
    return tubeThrough(
      points,
      () => 0.022,
      () => GOLD,
      20,
      5,
    );
  };
  const ribs = [0, 1, 2, 3, 4].map((k) =>
    torusArc(0.25 - 0.012 * k, 0.016, BONE, { rz: -1 }, 20, 2)
      .rotateX(RIGHT_ANGLE)
      .scale(1.05, 1, 1)
      .translate(0.02, 2.15 - 0.11 * k, 0),
  );
  return [
    robe,
    coloredMesh(spherePrim(1, 14, 10), VOID, { x: -0.12, y: 1.95, sx: 0.24, sy: 0.42, sz: 0.32 }),
    ...ribs,
    coloredMesh(boxPrim(0.03, 0.42, 0.05), BONE, { x: 0.265, y: 1.95 }),
    edge(1),
    edge(-1),
  ];
}

/** The vessel of its soul, open to all who dare to look. */
function phylactery(): BufferGeometry[] {
  const at = { x: 0.19, y: 1.93 };
  return [
    gem(0.075, SOUL, { ...at, sx: 1, sy: 1.4, sz: 1 }),
    coloredMesh(spherePrim(0.035, 8, 6), PALE, { x: at.x + 0.05, y: at.y }),
    torusArc(0.1, 0.008, PALE, { ...at, ry: RIGHT_ANGLE }, 20),
  ];
}

function belt(): BufferGeometry[] {
  return [
    torusArc(0.33, 0.035, IRON, { y: 1.52, rx: RIGHT_ANGLE }),
    ...placeParts(skullParts(0.07, BONE, SOUL), { x: 0.33, y: 1.52 }),
  ];
}

/** A high fan behind the head, a spike at each of its points. */
function collar({ dark, light }: Robe): BufferGeometry[] {
  const root: Point3 = [0, 2.3, 0];
  const tips = Array.from({ length: 7 }, (_, k): Point3 => {
    const w = -1.9 + (3.8 * k) / 6;
    return [0.05 - 0.42 * Math.cos(w), 2.74 + 0.1 * Math.cos(w), 0.42 * Math.sin(w)];
  });
  return [
    ...membrane(root, tips, { inner: dark, outer: light, vein: GOLD, sag: 0.18, columns: 5, rows: 5 }),
    ...tips.map((tip) => spikeCone(tip, directionTo(root, tip), 0.025, 0.12, IRON, 6, IRON_LIGHT)),
  ];
}

function pauldron(s: number): BufferGeometry[] {
  const pad = new SphereGeometry(0.19, 14, 6, 0, TAU, 0, RIGHT_ANGLE);
  return [
    coloredMesh(pad, IRON, { y: 2.24, z: 0.42 * s, sx: 1, sy: 0.75, sz: 1 }),
    torusArc(0.19, 0.015, IRON_LIGHT, { y: 2.24, z: 0.42 * s, rx: RIGHT_ANGLE }),
    ...placeParts(skullParts(0.075, BONE, SOUL), { x: 0.02, y: 2.3, z: 0.56 * s, ry: -RIGHT_ANGLE * s }),
    ...[-1, 0, 1].map((k) =>
      spikeCone([0.1 * k, 2.36, 0.42 * s], [0.35 * k, 1, 0.5 * s], 0.03, 0.16, IRON, 6, IRON_LIGHT),
    ),
  ];
}

function cape({ dark, light }: Robe): BufferGeometry {
  const rows = Array.from({ length: 9 }, (_, i) =>
    Array.from({ length: 9 }, (_, j): Point3 => {
      const c = j / 8;
      const d = (i / 8) * (0.78 + 0.22 * hash2(2.7 * j, 9));
      // Outside the robe, which widens as well.
      const back = -0.41 - 0.34 * d - 0.05 * Math.sin(5 * Math.PI * c);
      return [back, 2.25 - 1.85 * d, (c - 0.5) * 0.8 * (1 + 0.55 * d)];
    }),
  );
  return sheetGrid(rows, (u, v) => {
    const fold = hexMix(dark, light, (Math.sin(5 * Math.PI * v) + 1) * 0.2);
    return hexMix(fold, SOUL, smoothstep(0.85, 1, u) * 0.25);
  });
}

/** Three skulls circle it, each with a streak behind. */
function orbitingSkulls(): BufferGeometry[] {
  return [1.3, 1.75, 2.2].flatMap((y, k) => {
    const angle = (TAU * k) / 3 + 2.2;
    const on = (a: number, h: number): Point3 => [1.2 * Math.cos(a), h, 1.2 * Math.sin(a)];
    const [x, , z] = on(angle, y);
    const streak = Array.from({ length: 7 }, (_, i) => on(angle - 0.1 * i, y - 0.015 * i));
    return [
      ...placeParts(skullParts(0.07, BONE, SOUL), { x, y, z, ry: -angle - RIGHT_ANGLE }),
      tubeThrough(
        streak,
        (u) => 0.022 * (1 - u) + 0.002,
        (u) => hexMix(PALE, hexScale(SOUL, 0.4), u),
        14,
        4,
      ),
    ];
  });
}

function wisps(random: () => number): BufferGeometry[] {
  return [0, 1, 2, 3].map((k) => {
    const start = (TAU * k) / 4 + random();
    const points = Array.from({ length: 6 }, (_, i): Point3 => {
      const angle = start + 0.35 * i;
      const r = 0.7 + 0.05 * i;
      return [r * Math.cos(angle), 0.4 + 0.25 * i + 0.1 * random(), r * Math.sin(angle)];
    });
    return tubeThrough(
      points,
      (u) => 0.018 * Math.sin(Math.PI * u) + 0.003,
      (u) => hexMix(SOUL, PALE, 0.5 * Math.sin(Math.PI * u)),
      16,
      4,
    );
  });
}

// The head

function crownedSkull(): BufferGeometry[] {
  const crown = Array.from({ length: 7 }, (_, k) => {
    const a = (TAU * k) / 7;
    const at: Point3 = [0.08 + 0.16 * Math.cos(a), 2.64, 0.16 * Math.sin(a)];
    const way: Point3 = [0.25 * Math.cos(a), 1, 0.25 * Math.sin(a)];
    const spike = spikeCone(at, way, 0.03, k === 0 ? 0.22 : 0.13, IRON, 5, IRON_LIGHT);
    if (k % 2) return [spike];
    const stone = { x: 0.08 + 0.185 * Math.cos(a), y: 2.64, z: 0.185 * Math.sin(a) };
    return [spike, gem(0.022, k === 0 ? SOUL : RED_GEM, stone)];
  });
  return [
    ...[0, 1, 2].map((k) => coloredMesh(spherePrim(0.035, 8, 6), OLD_BONE, { x: 0.02, y: 2.3 + 0.04 * k })),
    ...placeParts(skullParts(0.17, BONE, SOUL), { x: 0.08, y: 2.52 }),
    ...[-1, 1].map((s) => spikeCone([0.23, 2.52, 0.06 * s], [-0.4, 1, 0.15 * s], 0.03, 0.18, SOUL, 6, PALE)),
    torusArc(0.16, 0.025, IRON, { x: 0.08, y: 2.64, rx: RIGHT_ANGLE }),
    ...crown.flat(),
  ];
}

export function lichModel(color: number): BufferGeometry {
  const dark = hexMix(0x121216, color, 0.35);
  const robe: Robe = { dark, light: hexMix(dark, color, 0.6) };
  const random = seededRandom(83);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const torso = rig.bone('govde', [0, 1.5, 0], ROOT, 0.35);
  const right: Point3 = [0, 2.22, 0.42];
  const left: Point3 = [0, 2.22, -0.42];
  const neck: Point3 = [0.04, 2.32, 0];
  const armR = rig.bone('kolR', right, torso);
  const armL = rig.bone('kolL', left, torso);
  const head = rig.bone('bas', neck, torso);
  const rise = riseChannel(0.08);

  /** A limb that rises with the body. */
  const limb = (bone: number, channels: readonly Channel[], built: () => BufferGeometry[]): void => {
    rig.limb([rise, ...channels], () => rig.on(bone, () => parts.push(...built())));
  };

  rig.on(ROOT, () => parts.push(lowerRobe(robe), ...tatters(robe, random)));
  rig.add(STILL, () => parts.push(...summoningCircle(random)));
  parts.push(...chest(robe), ...phylactery(), ...belt(), ...collar(robe), ...pauldron(1), ...pauldron(-1));
  limb(armR, armSwing(right, 'A', 0.06), () => [
    ...lichArm(robe, 1, [0.18, 1.85, 0.55], [0.4, 1.76, 0.52]),
    ...staff(),
    ...staffHead(),
    ...scytheBlade(),
  ]);
  limb(armL, armSwing(left, 'B', 0.08), () => [
    ...lichArm(robe, -1, [0.2, 1.97, -0.6], [0.44, 2.02, -0.58]),
    ...spellbook(random),
  ]);
  limb(head, [turnChannel('nod', neck, [0, 0, 1], -0.06)], crownedSkull);
  parts.push(cape(robe), ...orbitingSkulls(), ...wisps(random));
  rig.rest(torso);
  return glowing(rig.merge({ kind: 'hover', lean: 0, atk: LICH_CLIPS }, [rise, ...hemChannels(1.4, 0.3, 0.1)], 0.9), [
    SOUL,
    PALE,
  ]);
}
