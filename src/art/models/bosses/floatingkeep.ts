/*
 * Builds one sky keep as two geometries: the joined stone body, and the crystal over its central
 * tower. The number passed in picks the colours, the size and the seed for the rock's random
 * shapes. Rock, ring wall and castle are made separately but share one frame: y = 0 is the grass,
 * with rock below it and masonry above.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { seededRandom } from '../../../core/rand';
import { DETAIL_MAT } from '../detail';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexScale,
  joinParts,
  type Placement,
  RIGHT_ANGLE,
} from '../kit';
import { KEEP_THEMES, type KeepTheme, keepBlock, stoneShade } from './keeps';

/** A whole Sky Keep on its floating rock, to be seen from afar. */

const GOLD = 0xe8b83a;
const { STONE } = DETAIL_MAT;

const drum = (top: number, bottom: number, h: number, sides: number, color: number, at: Placement): BufferGeometry =>
  stoneShade(coloredMesh(cylinderPrim(top, bottom, h, sides), color, { ...at, m: STONE }));

/**
 * Takes three draws for a hanging stone, in the order angle, distance, depth, so reordering them
 * reshapes the rock. For r = 30 the main cone is 45 tall and, turned over, has its flat end at y =
 * -1.5, hidden inside the grass disc.
 */
function rock(r: number, random: () => number): BufferGeometry[] {
  const hanging = (radius: number, height: number, sides: number, color: number, at: Placement): BufferGeometry =>
    coloredMesh(conePrim(radius, height, sides), color, { ...at, rx: Math.PI, m: STONE });
  const parts = [stoneShade(hanging(r, 1.5 * r, 14, 0x6a6258, { y: -0.75 * r - 1.5 }), 0.35)];
  for (let i = 0; i < 10; i++) {
    const [angle, away] = [2 * Math.PI * random(), r * (0.4 + 0.5 * random())];
    const at = { x: Math.cos(angle) * away, y: -0.35 * r - 1.5 - 0.2 * r * random(), z: Math.sin(angle) * away };
    parts.push(stoneShade(hanging(0.18 * r, 0.5 * r, 6, 0x5a544c, at), 0.3));
  }
  parts.push(coloredMesh(cylinderPrim(r, 0.98 * r, 3, 20), 0x5e8a4a, { y: -1.5, m: DETAIL_MAT.GRASS }));
  return parts;
}

function ringWall(radius: number, towers: number, { stone, ban }: KeepTheme): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  // One 28th of the circle plus 0.4, so that neighbouring blocks overlap at the joints: radius
  // 24.6 gives 5.52 + 0.4 = 5.92.
  const length = (2 * Math.PI * radius) / 28 + 0.4;
  for (let k = 0; k < 28; k++) {
    const a = (2 * Math.PI * k) / 28;
    // Turning by -a points a block's x side outward, which makes its first size the wall's
    // thickness.
    const at = (r: number, y: number): Placement => ({ x: Math.cos(a) * r, y, z: Math.sin(a) * r, ry: -a });
    parts.push(keepBlock(1.6, 6, length, stone, at(radius, 3)), keepBlock(0.8, 1, 1, stone, at(radius + 0.4, 6.5)));
  }
  for (let k = 0; k < towers; k++) {
    // The quarter turn back puts the first tower at -z.
    const a = -RIGHT_ANGLE + (2 * Math.PI * k) / towers;
    const [x, z] = [Math.cos(a) * radius, Math.sin(a) * radius];
    parts.push(drum(2.6, 2.9, 10, 10, stone, { x, y: 5, z }), coloredMesh(conePrim(3.1, 4.5), ban, { x, y: 12.2, z }));
  }
  return parts;
}

function castle(half: number, { stone, ban, trim }: KeepTheme): BufferGeometry[] {
  // Each piece begins where the one below ends: walls up to 14, slab to 15, drum to 25, roof to
  // 34.
  const parts = [
    keepBlock(2 * half, 14, 2 * half, stone, { y: 7 }),
    keepBlock(2 * half + 1, 1, 2 * half + 1, hexScale(stone, 0.75), { y: 14.5 }),
    drum(4, 4.6, 10, 12, hexLighten(stone, 0.05), { y: 20 }),
    coloredMesh(conePrim(5, 9, 12), ban, { y: 29.5 }),
    coloredMesh(new TorusGeometry(3.4, 0.25, 8, 24), GOLD, { y: 38, rx: RIGHT_ANGLE }),
  ];
  for (const x of [-half, half]) {
    for (const z of [-half, half]) {
      parts.push(
        drum(2.2, 2.4, 20, 10, stone, { x, y: 10, z }),
        coloredMesh(conePrim(2.7, 6), ban, { x, y: 23, z }),
        coloredMesh(cylinderPrim(0.12, 0.12, 3, 4), 0x5a4026, { x, y: 27.5, z }),
        coloredMesh(boxPrim(0.1, 1.2, 2.2), trim, { x, y: 28.2, z: z + 1.1 }),
      );
    }
  }
  return parts;
}

/** The castle, and its crystal alone, which is drawn unlit. */
export function floatingRockBase(keep: number): { readonly solid: BufferGeometry; readonly glow: BufferGeometry } {
  // A number without a theme borrows the colours of keep 0 but stays small, as the size depends on
  // the number itself.
  const theme = KEEP_THEMES[keep] ?? KEEP_THEMES[0];
  const great = keep === 0;
  const radius = great ? 30 : 22;
  const parts = [
    ...rock(radius, seededRandom(101 + keep)),
    ...ringWall(0.82 * radius, great ? 4 : 3, theme),
    ...castle(great ? 9 : 7, theme),
  ];
  return {
    solid: joinParts(parts),
    glow: coloredMesh(new OctahedronGeometry(2.4), theme.crystal, { y: 38, sy: 1.8, sx: 1, sz: 1 }),
  };
}
