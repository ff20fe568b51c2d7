import { colorHex, type Pen, parseRgb } from '../../../art/drawing/paint';
import { boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { prismPart } from '../../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../../art/models/detail';
import {
  coloredMesh,
  hexScale,
  joinParts,
  type Parts,
  placeParts,
  type Spot,
  spherePrim,
} from '../../../art/models/kit';
import { cssColor } from '../../../core/color';
import type { Random } from '../../../core/rand';
import { KEEP_WORLD_THEMES } from '../../../core/tables/keepcolors';
import {
  anyTurn,
  type BackdropParts,
  between,
  eachLeg,
  gemGeo,
  jitter,
  paintGlow,
  paintSlab,
  pickOne,
  rock,
  turned,
} from './kit';
import { roundTree } from './woods';

/** Words in which the Sky Keeps are written: colours, paving, prisms and beams, banners, and the sky around them. */

const { CLOTH, SLATE, STONE } = DETAIL_MAT;
export const TIMBER = 0x6a4428;
export const TIMBER_DARK = 0x4a3020;
export const IRON = 0x3a3c44;
export const GOLD = 0xe0b040;
export const BRONZE = 0xa87436;
export const HEDGE = 0x3f6a34;
export const MARBLE = 0xe6e0d2;
export const LIT_WINDOW = 0xffc070;

export interface KeepColors {
  readonly stone: number;
  readonly crystal: number;
  readonly ban: number;
  readonly trim: number;
}

/** By keep. */
export const KEEP_COLORS: readonly KeepColors[] = KEEP_WORLD_THEMES.map(({ stone, glow, ban, trim }) => ({
  stone: colorHex(stone),
  crystal: colorHex(glow),
  ban: colorHex(parseRgb(ban)),
  trim: colorHex(trim),
}));

/** A ground of a keep while it is built: what it is made of goes into the lists. */
export interface KeepBuild extends BackdropParts {
  readonly random: Random;
  readonly pen: Pen;
  readonly light: Pen | null;
  readonly colors: KeepColors;
  readonly stone: number;
  readonly dark: number;
  readonly roof: number;
}

// Shapes

/** A roof of two slopes whose ridge runs along x or z. */
export function ridgePrism(
  length: number,
  width: number,
  height: number,
  color: number,
  [x, y, z]: readonly [number, number, number],
  alongX = false,
  m: number = SLATE,
): Parts[number] {
  const half = width / 2;
  const outline = [[-half, 0], [half, 0], [0, height]] as const; // biome-ignore format: a gable
  return prismPart(outline, length, color, { x, y, z, ry: alongX ? Math.PI / 2 : 0, m });
}

/** Stands upright between two points of the ground. */
export function wallBeam(
  [x0, z0]: Spot,
  [x1, z1]: Spot,
  [thick, high, y]: readonly [number, number, number],
  color: number,
  m: number = STONE,
): Parts[number] {
  const [dx, dz] = [x1 - x0, z1 - z0];
  const place = { ry: Math.atan2(dx, dz), m };
  return boxAt(thick, high, Math.hypot(dx, dz), color, (x0 + x1) / 2, y + high / 2, (z0 + z1) / 2, place);
}

/** Visits a way at equal steps; the turn lays the z axis along it. */
export function eachStep(
  way: readonly Spot[],
  first: number,
  step: number,
  visit: (at: Spot, ry: number, index: number) => void,
): void {
  let next = first;
  let index = 0;
  eachLeg(way, (from, _to, length, ry) => {
    for (; next <= length; next += step) visit(turned(from, ry, 0, next), ry, index++);
    next -= length;
  });
}

// The ground

/** Solid in the middle, gone at the rim; the colour ends with its alpha. */
export function softBlot(pen: Pen, x: number, z: number, radius: number, color: string): void {
  const clear = color.replace(/[\d.]+\)$/, '0)');
  paintGlow(pen, x, z, radius, [0, color], [0.55, color], [1, clear]);
}

interface Paving {
  /** Corners, and the size of a stone. */
  readonly x: readonly [number, number];
  readonly z: readonly [number, number];
  readonly size: readonly [length: number, depth: number];
  /** Leaves stones out. */
  readonly mask?: (x: number, z: number) => boolean;
  readonly shade?: readonly [number, number];
}

export function paving(
  { pen, random, stone }: Pick<KeepBuild, 'pen' | 'random' | 'stone'>,
  { x: [x0, x1], z: [z0, z1], size: [long, deep], mask, shade: [low, high] = [0.82, 1.08] }: Paving,
): void {
  for (let z = z0, row = 0; z < z1 - 0.01; z += deep, row++) {
    for (let x = x0 - (row % 2 ? long / 2 : 0); x < x1; x += long) {
      if (mask && !mask(x + long / 2, z + deep / 2)) continue;
      paintSlab(pen, x, z, long, deep, cssColor(hexScale(stone, between(random, low, high))));
    }
  }
}

// Banners and arms, seen from +x

export function bannerParts(long: number, width: number, color: number): Parts {
  return [
    drumAt(0.05, 0.05, width + 0.4, 6, GOLD, 0, 0, 0, { rx: Math.PI / 2 }),
    boxAt(0.06, long, width, color, 0, -long / 2, 0, { m: CLOTH }),
    boxAt(0.08, 0.14, width + 0.04, GOLD, 0, 0.3 - long, 0),
    coloredMesh(gemGeo(width / 2), color, { y: -long, sx: 0.05, sy: 0.6, m: CLOTH }),
    coloredMesh(gemGeo(0.26 * width), GOLD, { x: 0.04, y: -0.4 * long, sx: 0.14 }),
  ];
}

export function hangingBanner(
  { solid, colors }: KeepBuild,
  [x, y, z]: readonly [number, number, number],
  long: number,
  ry = 0,
  width = 1.6,
  color: number = colors.ban,
): void {
  solid.push(...placeParts(bannerParts(long, width, color), { x, y, z, ry }));
}

/** The keep's arms on a golden plate. */
export function crestPart(
  { solid, colors }: KeepBuild,
  [x, y, z]: readonly [number, number, number],
  scale: number,
  ry = 0,
): void {
  const shield = (size: number) =>
    [[-0.6, 0.7], [-0.6, -0.1], [0, -0.95], [0.6, -0.1], [0.6, 0.7]].map(([a = 0, b = 0]) => [a * size, b * size] as const); // biome-ignore format: its outline
  const parts = [
    prismPart(shield(1.16), 0.16, GOLD, { ry: Math.PI / 2 }),
    prismPart(shield(0.92), 0.26, colors.ban, { ry: Math.PI / 2 }),
    coloredMesh(gemGeo(0.24), colors.trim, { x: 0.14, y: -0.05, sx: 0.4, sy: 1.4 }),
    boxAt(0.2, 0.16, 0.9, GOLD, 0, 0.95, 0),
    ...[-0.34, 0, 0.34].map((at) => boxAt(0.16, at ? 0.3 : 0.42, 0.16, GOLD, 0, at ? 1.16 : 1.22, at)),
  ];
  solid.push(...placeParts(parts, { x, y, z, ry, s: scale }));
}

// The sky around a keep

function floatingIsle(random: Random): Parts {
  const r = between(random, 2, 5);
  const parts = [
    drumAt(r, 0.1 * r, 1.5 * r, 7, 0x6a6258, 0, -0.75 * r, 0),
    drumAt(0.94 * r, r, 0.35, 7, 0x5e8a4a, 0, 0.15, 0),
    rock(0.3 * r, 0x7a7266, { x: 0.5 * r, y: 0.2, z: -0.3 * r, sy: 0.8 }),
  ];
  if (random() < 0.7)
    parts.push(...placeParts(roundTree(between(random, 0.7, 1.1)), { x: -0.25 * r, y: 0.3, z: 0.2 * r }));
  return parts;
}

function cloud(random: Random): Parts {
  return Array.from({ length: 6 }, (_, i) => {
    const r = between(random, 1.4, 3);
    const at = { x: jitter(random, 3.6), y: jitter(random, 0.4), z: (i - 2.5) * 1.9, sy: 0.42 };
    return coloredMesh(spherePrim(r, 9, 6), pickOne(random, [0xffffff, 0xf2f6ff, 0xfaf6f0]), at);
  });
}

type SkySpot = () => Spot;

/** Isles with the range of their heights, and clouds: how many, and where. */
export function skyThings(
  { float, random }: Pick<KeepBuild, 'float' | 'random'>,
  [isles, isleSpot, isleHeight]: readonly [number, SkySpot, readonly [number, number]],
  [clouds, cloudSpot]: readonly [number, SkySpot],
): void {
  const put = (parts: Parts, [x, z]: Spot, y: number, speed: number, spin: number): void => {
    float.push({ geo: joinParts(parts), x, y, z, speed, phase: anyTurn(random), spin });
  };
  for (let i = 0; i < isles; i++)
    put(floatingIsle(random), isleSpot(), between(random, ...isleHeight), between(random, 0.3, 0.6), 0.04 * random());
  for (let i = 0; i < clouds; i++)
    put(cloud(random), cloudSpot(), between(random, 3, 20), between(random, 0.15, 0.35), 0.01);
}
