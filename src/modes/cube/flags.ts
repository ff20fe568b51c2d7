import { CUBE_TIER_FLOORS } from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import { castleRow, SHAPE } from './blueprint';
import { CUBE_SIZE, SKY_TIER_COLORS } from './kit';
import type { Layer } from './layer';
import type { TowerView } from './types';

/** A team's colours: the flag on top of its tower, and a banner for each sky tier that it has reached. */

const GOLD = 0xe8b830;
const BRIGHT = 0xffd84a;
const POLE = 0x5a4030;
/** Thicker than the flag, so that it shows on both sides. */
const PRINT = 0.075;
const SLANT = Math.atan2(0.55, 0.9);

/** A piece of a pattern: place along the flag and up, height, length, and tilt. */
type Print = readonly [along: number, up: number, high: number, long: number, tilt?: number];

/** By banner pattern; the first is a plain flag. */
const PATTERNS: readonly (readonly Print[])[] = [
  [],
  [[0, 0, 0.14, 0.9]],
  [[0, 0, 0.55, 0.2]],
  [[0, 0, 0.1, 0.98, SLANT]],
  [
    [-0.225, 0.1375, 0.275, 0.45],
    [0.225, -0.1375, 0.275, 0.45],
  ],
  [
    [0, 0, 0.17, 0.17],
    [0, 0, 0.17, 0.17, Math.PI / 4],
  ],
];

export const tierColor = (floor: number): number => SKY_TIER_COLORS[cubeSkyTier(floor)] ?? SKY_TIER_COLORS[0];

const isLight = (color: number): boolean =>
  (0.3 * (color >> 16) + 0.59 * ((color >> 8) & 255) + 0.11 * (color & 255)) / 255 > 0.62;

/** The King's crown, for a team that stood firm against him. */
function hangCrown({ x, z, a }: TowerView, y: number, solid: Layer, glow: Layer): void {
  const [cos, sin] = [Math.cos(a), Math.sin(a)];
  const at = (out: number, aside: number): [number, number] => [
    x + cos * out - sin * aside,
    z + sin * out + cos * aside,
  ];
  for (const s of [-1, 1]) {
    const [lx, lz] = at(0.2 * s, 0);
    solid.box(lx, y, lz, [0.08, 0.16, 0.48], GOLD, -a);
    const [ax, az] = at(0, 0.2 * s);
    solid.box(ax, y, az, [0.48, 0.16, 0.08], GOLD, -a);
    for (const r of [-1, 1]) {
      const [px, pz] = at(0.2 * s, 0.2 * r);
      solid.box(px, y + 0.15, pz, [0.11, 0.14, 0.11], BRIGHT, -a);
    }
  }
  const [gx, gz] = at(-0.25, 0);
  glow.box(gx, y, gz, [0.04, 0.1, 0.1], 0xff4a3a, -a);
}

export function raiseFlag(tv: TowerView, solid: Layer, glow: Layer): void {
  const { x, z, a, col, team } = tv;
  const y = Math.floor(Math.max(0, tv.top)) * CUBE_SIZE;
  const [dx, dz] = [Math.cos(a + Math.PI / 2), Math.sin(a + Math.PI / 2)];
  const [fx, fy, fz] = [x + 0.45 * dx, y + 1.85, z + 0.45 * dz];
  solid.box(x, y + 1.1, z, [0.1, 2.2, 0.1], POLE, -a);
  solid.box(fx, fy, fz, [0.06, 0.55, 0.9], col, -a);
  solid.box(x, y + 2.25, z, [0.2, 0.2, 0.2], GOLD, -a);
  solid.box(x + 0.36 * dx, y + 1.43, z + 0.36 * dz, [0.05, 0.28, 0.72], tierColor(tv.fl), -a);
  const ink = isLight(col) ? 0x2a2630 : 0xf4efe2;
  for (const [along, up, high, long, tilt = 0] of PATTERNS[Math.min(5, team.pat ?? 0)] ?? []) {
    solid.box(fx + along * dx, fy + up, fz + along * dz, [PRINT, high, long], ink, -a, tilt);
  }
  if (tv.star) for (const tilt of [0, Math.PI / 4]) glow.box(fx, fy, fz, [0.1, 0.27, 0.27], BRIGHT, -a, tilt);
  if (tv.hold) hangCrown(tv, y + 2.5, solid, glow);
}

/** Width of the wall that a banner hangs on. */
function wallAt({ bd }: TowerView, floor: number): number {
  if (bd.d.sh === SHAPE.castle) return castleRow(floor).w;
  return bd.d.sh === SHAPE.spiral ? 1 : bd.d.w;
}

/** They hang flat on the side that looks towards the middle of the island. */
export function hangBanners(tv: TowerView, solid: Layer): void {
  const { x, z, a, col, fl } = tv;
  const side = Math.round((a + Math.PI) / (Math.PI / 2)) * (Math.PI / 2);
  const [dx, dz] = [Math.cos(side), Math.sin(side)];
  for (let tier = 1; tier < CUBE_TIER_FLOORS.length; tier++) {
    const floor = CUBE_TIER_FLOORS[tier] ?? 0;
    if (fl <= floor) return;
    const far = wallAt(tv, floor - 1) * (CUBE_SIZE / 2) + 0.04;
    const y = floor * CUBE_SIZE - 0.62;
    const hang = (out: number, up: number, size: readonly [number, number, number], color: number): void =>
      solid.box(x + dx * (far + out), y + up, z + dz * (far + out), size, color, -side);
    hang(0, 0, [0.05, 0.9, 0.5], col);
    hang(0.01, -0.38, [0.05, 0.14, 0.5], SKY_TIER_COLORS[tier] ?? SKY_TIER_COLORS[0]);
    hang(0, 0.48, [0.08, 0.07, 0.62], GOLD);
  }
}
