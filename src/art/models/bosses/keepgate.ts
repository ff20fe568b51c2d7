import { type BufferGeometry, OctahedronGeometry } from 'three';
import { clamp } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import { ballAt, boxAt, coneAt, drumAt } from '../buildings/kit/forms';
import { coloredMesh, hexLighten, hexMix, hexScale, joinParts, type Parts, RIGHT_ANGLE, SIDES } from '../kit';
import { hornPart, recolorFaces, torusArc } from './bosskit';
import { KEEP_THEMES, type KeepTheme, keepBlock, stoneShade } from './keeps';

/** What the armies fight over: the gate of a keep and its Dominion Stone. */

const WOOD = 0x6a4526;
const IRON = 0x3a3c44;
const GOLD = 0xe8b83a;
const EIGHTH = RIGHT_ANGLE / 2;

const themeOf = (keep: number): KeepTheme => KEEP_THEMES[keep] ?? KEEP_THEMES[0];

// The gate

function tower(side: number, { stone }: KeepTheme): Parts {
  const z = 1.85 * side;
  const dark = hexScale(stone, 0.7);
  const merlons = SIDES.flatMap((x) =>
    SIDES.map((k) => keepBlock(0.36, 0.42, 0.36, stone, { x: 0.6 * x, y: 5, z: z + 0.5 * k })),
  );
  const courses = Array.from({ length: 6 }, (_, k) =>
    keepBlock(1.5, 0.7, 1.3, k % 2 ? stone : hexLighten(stone, 0.06), { y: 0.85 + 0.7 * k, z }),
  );
  return [
    keepBlock(1.7, 0.5, 1.5, dark, { y: 0.25, z }),
    ...courses,
    keepBlock(1.66, 0.18, 1.46, dark, { y: 4.7, z }),
    ...merlons,
  ];
}

function banner(side: number, { ban, trim }: KeepTheme): Parts {
  const z = 1.85 * side;
  const tail = coneAt(0.4, 0.3, 4, ban, 0, 0, 0).rotateY(EIGHTH).scale(0.1, 1, 1).rotateX(Math.PI);
  return [
    boxAt(0.06, 0.6, 0.12, 0x16120e, 0.76, 3, z),
    boxAt(0.04, 1.5, 0.8, ban, 0.78, 2, z),
    boxAt(0.05, 0.12, 0.8, trim, 0.79, 1.3, z),
    tail.translate(0.78, 1.1, z),
    ballAt(0.17, trim, 0.81, 2.25, z, { sx: 0.3, sy: 1, sz: 1 }),
  ];
}

function lintel({ stone, trim }: KeepTheme): Parts {
  return [
    keepBlock(1.25, 1.1, 2.4, stone, { y: 3.85 }),
    keepBlock(1.35, 0.16, 2.5, hexScale(stone, 0.7), { y: 4.45 }),
    ...[-0.8, 0, 0.8].map((z) => keepBlock(0.34, 0.4, 0.34, stone, { x: 0.45, y: 4.73, z })),
    boxAt(0.08, 0.5, 0.5, trim, 0.64, 3.8, 0, { rx: EIGHTH }),
  ];
}

function leaf(side: number): Parts {
  const z = 0.56 * side;
  const seams = [1, 2, 3].map((k) => boxAt(0.26, 3.3, 0.03, hexScale(WOOD, 0.6), 0.1, 1.65, z - 0.54 + 0.27 * k));
  const bands = [0.55, 1.6, 2.65].flatMap((y) => [
    boxAt(0.28, 0.15, 1.1, IRON, 0.1, y, z),
    ...[0, 1, 2, 3].map((n) => ballAt(0.045, 0x9a9aa2, 0.25, y, z - 0.4 + 0.27 * n)),
  ]);
  const ring = torusArc(0.12, 0.025, 0x8a8a92, { x: 0.27, y: 1.5, z: z - 0.3 * side, ry: RIGHT_ANGLE }, 12);
  return [boxAt(0.24, 3.3, 1.08, WOOD, 0.1, 1.65, z), ...seams, ...bands, ring];
}

export function keepGateModel(keep: number): BufferGeometry {
  const theme = themeOf(keep);
  return joinParts([
    ...SIDES.flatMap((side) => [...tower(side, theme), ...banner(side, theme), ...leaf(side)]),
    ...lintel(theme),
  ]);
}

// The stone

const stoneDisc = (top: number, bottom: number, y: number, color: number): BufferGeometry =>
  stoneShade(drumAt(top, bottom, 0.35, 10, color, 0, y, 0));

const gemOf = (r: number, color: number): BufferGeometry => coloredMesh(new OctahedronGeometry(r), color);

function crystal(color: number): BufferGeometry {
  const stone = gemOf(0.72, color).scale(1, 1.95, 1).translate(0, 2.55, 0);
  stone.computeVertexNormals();
  const [dark, bright] = [hexScale(color, 0.75), hexLighten(color, 0.45)];
  return recolorFaces(stone, (_x, y, _z, face) =>
    hexMix(dark, bright, clamp(0.7 * clamp((y - 1.2) / 2.8, 0, 1) + (face % 2 ? 0.25 : 0), 0, 1)),
  );
}

export function dominionStoneModel(keep: number): BufferGeometry {
  const { stone, crystal: light } = themeOf(keep);
  const random = seededRandom(31 + keep);
  const teeth = Array.from({ length: 10 }, (_, k) => {
    const a = (2 * Math.PI * k) / 10;
    return boxAt(0.05, 0.16, 0.12, light, 1.21 * Math.cos(a), 0.53, 1.21 * Math.sin(a), { ry: -a });
  });
  const spires = [0, 1, 2, 3].map((k) => {
    const a = EIGHTH + k * RIGHT_ANGLE;
    const foot = [1.42 * Math.cos(a), 0.35, 1.42 * Math.sin(a)] as const;
    return hornPart(foot, [0, 1, 0], 1.3, 0.16, hexScale(stone, 0.85), hexLighten(light, 0.2), 4);
  });
  const shards = Array.from({ length: 6 }, (_, k) => {
    const a = (2 * Math.PI * k) / 6 + random();
    const away = 1.15 + 0.25 * random();
    const shard = gemOf(0.1 + 0.07 * random(), hexLighten(light, 0.3)).scale(1, 1.6, 1);
    return shard.translate(Math.cos(a) * away, 1.8 + 1.6 * random(), Math.sin(a) * away);
  });
  return joinParts([
    stoneDisc(1.5, 1.7, 0.175, hexScale(stone, 0.8)),
    stoneDisc(1.12, 1.3, 0.525, stone),
    torusArc(1.31, 0.035, light, { y: 0.71, rx: RIGHT_ANGLE }, 30),
    ...teeth,
    ...spires,
    crystal(light),
    torusArc(1, 0.045, GOLD, { y: 2.55, rx: RIGHT_ANGLE + 0.35 }, 32),
    torusArc(1.08, 0.04, GOLD, { y: 2.55, rx: RIGHT_ANGLE - 0.3, ry: 1.1 }, 32),
    ...shards,
  ]);
}
