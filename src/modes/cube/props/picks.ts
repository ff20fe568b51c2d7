import { SIDES } from '../../../art/models/kit';
import { clamp } from '../../../core/math';
import type { Look } from '../look';
import type { SolidGlow } from '../types';
import { addBox, type Boxes, solidGlow } from './boxes';

/** The heroes' pickaxes: six tiers of the Cube Smith, and looks that dress all of them alike. */

interface PickShape {
  /** Length of the handle, reach of the front blade, width of the handle. */
  readonly long: number;
  readonly reach: number;
  readonly wide: number;
  readonly wood: number;
  readonly head: number;
  readonly dark: number;
  /** Reach of the back blade, as a share of the front one's. */
  readonly back: number;
}

// biome-ignore format: one tier a line
const PICKS: readonly [PickShape, ...PickShape[]] = [
  { long: 0.45, reach: 0.15, wide: 0.035, wood: 0x9a6a3a, head: 0x8c8c8c, dark: 0x6a6a6a, back: 0.6 },
  { long: 0.6,  reach: 0.2,  wide: 0.04,  wood: 0x8a5a30, head: 0xb0b4b8, dark: 0x80848a, back: 0.75 },
  { long: 0.8,  reach: 0.28, wide: 0.055, wood: 0x6e4626, head: 0x7a7e84, dark: 0x55595e, back: 0.6 },
  { long: 0.55, reach: 0.19, wide: 0.04,  wood: 0x8a5a30, head: 0xa8acb0, dark: 0x7e8288, back: 0.6 },
  { long: 0.7,  reach: 0.24, wide: 0.045, wood: 0x3a2a22, head: 0x2a2426, dark: 0x1a1416, back: 0.75 },
  { long: 0.78, reach: 0.27, wide: 0.045, wood: 0xe8d8b0, head: 0x6ae8e0, dark: 0x3aa8b0, back: 1 },
];
const TWIN = 3;
const FIRE = 4;
const SKY = 5;
const GOLD = 0xe8b84a;

interface PickLook {
  readonly wood: number;
  readonly head: number;
  readonly dark: number;
  readonly band: number;
  /** Shining blade tips, and a shining core in the head. */
  readonly tip?: number;
  readonly glow?: number;
}

// biome-ignore format: one look a line
const PICK_LOOKS: Readonly<Record<string, PickLook>> = {
  'pk.candy':   { wood: 0xf8f2f2, head: 0xf06aa0, dark: 0xc84a80, band: 0xf06aa0 },
  'pk.bone':    { wood: 0xe6dcc4, head: 0xd8ceb4, dark: 0xb0a488, band: 0x8a7a60 },
  'pk.crystal': { wood: 0x4a3a6a, head: 0x8ae4ff, dark: 0x5aa8d8, band: 0xb8f0ff, tip: 0xd8fbff },
  'pk.star':    { wood: 0x24244e, head: 0xffd86a, dark: 0xc8962e, band: 0xfff0a0, tip: 0xfff4b8, glow: 0xfff0a0 },
};
const lookOf = (key: string): PickLook | undefined => (Object.hasOwn(PICK_LOOKS, key) ? PICK_LOOKS[key] : undefined);

const tierOf = (tier: number): number => clamp(Math.trunc(tier), 0, SKY);

/** A pair, one for each hand. */
export const isTwinTier = (tier: number): boolean => tier === TWIN;

/** Whether anything on it shines; `look` is empty for the plain one. */
export function pickGlows(tier: number, look: string): boolean {
  const own = lookOf(look);
  return own ? own.tip !== undefined || own.glow !== undefined : tier >= FIRE;
}

function addHandle(solid: Boxes, tier: number, { long, wide }: PickShape, wood: number, dark: number, key: string) {
  const look = lookOf(key);
  addBox(solid, wide, long + 0.1, wide, wood, { y: long / 2 - 0.05 });
  addBox(solid, 1.6 * wide, 0.06, 1.6 * wide, dark, { y: -0.08 });
  if (tier > 0 || look) {
    addBox(solid, 1.3 * wide, 0.12, 1.3 * wide, look?.band ?? (tier === SKY ? GOLD : 0x3a2a1a), { y: 0.05 });
  }
  if (key === 'pk.candy') {
    for (let k = 0; k < 4; k++) {
      addBox(solid, 1.12 * wide, 0.035, 1.12 * wide, 0xf06aa0, { y: 0.16 + (k * (long - 0.2)) / 4, rz: 0.35 });
    }
  }
  if (key === 'pk.bone') {
    for (let k = 0; k < 3; k++) {
      addBox(solid, 1.35 * wide, 0.045, 1.35 * wide, 0xf2ead6, { y: 0.18 + (k * (long - 0.2)) / 3 });
    }
  }
}

/** What the forge left burning in the two best ones. */
function addHeat(glow: Boxes, tier: number, { long, reach, wide }: PickShape, size: number, y: number): void {
  if (tier === FIRE) {
    addBox(glow, 1.6 * reach, 0.025, 0.9 * size, 0xff6a1a, { y: y + 0.45 * size });
    addBox(glow, 0.6 * size, 0.6 * size, 1.02 * size, 0xff9a2a, { y });
    addBox(glow, 0.5 * wide, 0.5 * long, 1.05 * wide, 0xff5a1a, { y: 0.6 * long });
  }
  if (tier === SKY) addBox(glow, 0.55 * size, 0.55 * size, 1.02 * size, 0xffffff, { y });
}

/** Stands along +y from the hand; its front blade points along +x. */
function pickGeometry(level: number, key = ''): SolidGlow {
  const tier = tierOf(level);
  const shape = PICKS[tier] ?? PICKS[0];
  const look = lookOf(key);
  const { wood, head, dark } = look ?? shape;
  const { long, reach, wide, back } = shape;
  const size = 2.4 * wide;
  const y = long - 0.02;
  const solid: Boxes = [];
  const glow: Boxes = [];
  addHandle(solid, tier, shape, wood, dark, key);
  addBox(solid, size, 1.2 * size, size, dark, { y });
  if (tier === 2 || tier === SKY || look) {
    const collar = look?.band ?? (tier === SKY ? GOLD : 0x3a3e44);
    addBox(solid, 1.15 * size, 0.03, 1.15 * size, collar, { y: y - 0.4 * size });
  }
  for (const side of SIDES) {
    const t = side > 0 ? reach : reach * back;
    for (let k = 0; k < 3; k++) {
      const f = (k + 0.5) / 3;
      const thin = 1 - 0.65 * f;
      const at = { x: side * (size / 2 + t * f), y: y - 0.45 * reach * f * f, rz: -0.55 * side * f };
      addBox(solid, t / 3 + 0.01, size * thin, 0.85 * size * thin, head, at);
    }
    const end = { x: side * (size / 2 + t), y: y - 0.45 * reach };
    if (look?.tip !== undefined) addBox(glow, 0.06, 0.09, 0.06, look.tip, { ...end, rz: 0.5 * side });
    else if (!look && tier === FIRE) addBox(glow, 0.05, 0.05, 0.05, 0xffb040, { ...end, rz: 0.6 });
    else if (!look && tier === SKY) addBox(glow, 0.06, 0.09, 0.06, 0xb8fff8, { ...end, rz: 0.5 * side });
  }
  if (look?.glow !== undefined) {
    addBox(glow, 0.55 * size, 0.55 * size, 1.02 * size, look.glow, { y, ry: 0.78 });
  } else if (!look) addHeat(glow, tier, shape, size, y);
  return solidGlow(solid, glow);
}

/** The pickaxe of a tier in the look that the city has chosen; made once for each. */
export function pickParts({ shapes }: Look, pickLook: string, tier: number): SolidGlow {
  const key = `p${tier}|${pickLook}|`;
  const [solid, glow] = [shapes.get(`${key}0`), shapes.get(`${key}1`)];
  if (solid && glow) return [solid, glow];
  const made = pickGeometry(tier, pickLook);
  shapes.set(`${key}0`, made[0]).set(`${key}1`, made[1]);
  return made;
}
