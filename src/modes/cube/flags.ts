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
function hangCrown({ x, z, bearing }: TowerView, y: number, solid: Layer, glow: Layer): void {
  const [cos, sin] = [Math.cos(bearing), Math.sin(bearing)];
  const at = (out: number, aside: number): [number, number] => [
    x + cos * out - sin * aside,
    z + sin * out + cos * aside,
  ];
  for (const s of [-1, 1]) {
    const [lx, lz] = at(0.2 * s, 0);
    solid.box(lx, y, lz, [0.08, 0.16, 0.48], GOLD, -bearing);
    const [ax, az] = at(0, 0.2 * s);
    solid.box(ax, y, az, [0.48, 0.16, 0.08], GOLD, -bearing);
    for (const r of [-1, 1]) {
      const [px, pz] = at(0.2 * s, 0.2 * r);
      solid.box(px, y + 0.15, pz, [0.11, 0.14, 0.11], BRIGHT, -bearing);
    }
  }
  const [gx, gz] = at(-0.25, 0);
  glow.box(gx, y, gz, [0.04, 0.1, 0.1], 0xff4a3a, -bearing);
}

export function raiseFlag(tower: TowerView, solid: Layer, glow: Layer): void {
  const { x, z, bearing, color, team } = tower;
  const y = Math.floor(Math.max(0, tower.top)) * CUBE_SIZE;
  const [dx, dz] = [Math.cos(bearing + Math.PI / 2), Math.sin(bearing + Math.PI / 2)];
  const [fx, fy, fz] = [x + 0.45 * dx, y + 1.85, z + 0.45 * dz];
  solid.box(x, y + 1.1, z, [0.1, 2.2, 0.1], POLE, -bearing);
  solid.box(fx, fy, fz, [0.06, 0.55, 0.9], color, -bearing);
  solid.box(x, y + 2.25, z, [0.2, 0.2, 0.2], GOLD, -bearing);
  solid.box(x + 0.36 * dx, y + 1.43, z + 0.36 * dz, [0.05, 0.28, 0.72], tierColor(tower.floors), -bearing);
  const ink = isLight(color) ? 0x2a2630 : 0xf4efe2;
  for (const [along, up, high, long, tilt = 0] of PATTERNS[Math.min(5, team.pat ?? 0)] ?? []) {
    solid.box(fx + along * dx, fy + up, fz + along * dz, [PRINT, high, long], ink, -bearing, tilt);
  }
  if (tower.star) for (const tilt of [0, Math.PI / 4]) glow.box(fx, fy, fz, [0.1, 0.27, 0.27], BRIGHT, -bearing, tilt);
  if (tower.held) hangCrown(tower, y + 2.5, solid, glow);
}

/** Width of the wall that a banner hangs on. */
function wallAt({ cubes }: TowerView, floor: number): number {
  if (cubes.blueprint.shape === SHAPE.castle) return castleRow(floor).width;
  return cubes.blueprint.shape === SHAPE.spiral ? 1 : cubes.blueprint.width;
}

/** They hang flat on the side that looks towards the middle of the island. */
export function hangBanners(tower: TowerView, solid: Layer): void {
  const { x, z, bearing, color: col, floors } = tower;
  const side = Math.round((bearing + Math.PI) / (Math.PI / 2)) * (Math.PI / 2);
  const [dx, dz] = [Math.cos(side), Math.sin(side)];
  for (let tier = 1; tier < CUBE_TIER_FLOORS.length; tier++) {
    const floor = CUBE_TIER_FLOORS[tier] ?? 0;
    if (floors <= floor) return;
    const far = wallAt(tower, floor - 1) * (CUBE_SIZE / 2) + 0.04;
    const y = floor * CUBE_SIZE - 0.62;
    const hang = (out: number, up: number, size: readonly [number, number, number], color: number): void =>
      solid.box(x + dx * (far + out), y + up, z + dz * (far + out), size, color, -side);
    hang(0, 0, [0.05, 0.9, 0.5], col);
    hang(0.01, -0.38, [0.05, 0.14, 0.5], SKY_TIER_COLORS[tier] ?? SKY_TIER_COLORS[0]);
    hang(0, 0.48, [0.08, 0.07, 0.62], GOLD);
  }
}
