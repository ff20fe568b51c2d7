import { TorusGeometry } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { archRing, prismPart } from '../../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, hexScale, placeParts, type Spot } from '../../../art/models/kit';
import {
  bannerParts,
  crestPart,
  eachStep,
  GOLD,
  hangingBanner,
  IRON,
  type KeepBuild,
  LIT_WINDOW,
  ridgePrism,
  TIMBER,
  TIMBER_DARK,
  wallBeam,
} from './keepkit';
import { sentryFigure, wallTorch } from './keepprops';
import { gemGeo, pickOne, turned } from './kit';

/** Towers, walls and gates of the Sky Keeps, and the hall that crowns them. */

const { CLOTH, PLANK, SLATE, STONE } = DETAIL_MAT;
const SLIT = 0x1b1a20;

interface TowerLook {
  readonly square?: boolean;
  readonly roof?: boolean;
  readonly flag?: boolean;
}

export function zoneTower(
  keep: KeepBuild,
  x: number,
  z: number,
  r: number,
  h: number,
  { square = false, roof = true, flag = true }: TowerLook = {},
): void {
  const { solid, glow, stone, dark, colors } = keep;
  const sides = square ? 4 : 12;
  const corner = square ? Math.SQRT2 : 1;
  const face = { ry: square ? Math.PI / 4 : 0, m: STONE };
  const drum = (top: number, foot: number, high: number, y: number, color: number, m: number = STONE): void => {
    solid.push(drumAt(top * r * corner, foot * r * corner, high, sides, color, x, y, z, { ...face, m }));
  };
  /** Where a direction leaves the tower. */
  const out = (k: number, share: number): [x: number, z: number, ry: number] => {
    const angle = (k * Math.PI) / 6;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const far = (share * r) / (square ? Math.max(Math.abs(cos), Math.abs(sin)) : 1);
    return [x + far * cos, z + far * sin, square ? 0 : -angle];
  };
  drum(1.14, 1.26, 2.2, 1.1, dark);
  drum(1, 1.08, h, h / 2, stone);
  drum(1.1, 1.1, 0.4, 0.48 * h, hexScale(stone, 1.08));
  drum(1.2, 1.04, 1, h + 0.5, hexScale(stone, 0.94));
  for (let k = 0; k < 12; k += 2) {
    const [mx, mz, ry] = out(k, 1.1);
    solid.push(boxAt(0.7, 1, 0.8, stone, mx, h + 1.5, mz, { ry, m: STONE }));
  }
  for (let k = 0; k < 12; k += 3) {
    for (const share of [0.3, 0.66]) {
      const [sx, sz, ry] = out(k, 1.06);
      solid.push(boxAt(0.12, 1.3, 0.28, SLIT, sx, share * h, sz, { ry }));
    }
    if (!roof) continue;
    const [wx, wz, ry] = out(k, 1.02);
    glow.push(boxAt(0.12, 1.1, 0.6, LIT_WINDOW, wx, h - 2, wz, { ry }));
  }
  if (!roof) {
    drum(1, 1, 0.2, h + 1.05, dark);
    return;
  }
  drum(0.86, 0.86, 1.1, h + 1.5, dark);
  const high = 2.6 * r;
  const apex = h + 2 + high;
  solid.push(coneAt(1.34 * r * corner, high, sides, keep.roof, x, h + 2 + high / 2, z, { ...face, m: SLATE }));
  solid.push(ballAt(0.2, GOLD, x, apex, z));
  if (!flag) return;
  solid.push(
    drumAt(0.05, 0.06, 2.6, 5, TIMBER_DARK, x, apex + 1.3, z),
    boxAt(0.05, 1.1, 2.4, colors.ban, x, apex + 2, z + 1.2, { m: CLOTH }),
  );
}

interface WalkLook {
  readonly guards?: boolean;
  /** Chance of a banner at each buttress. */
  readonly banners?: number;
}

/** A wall along a way; `side` 1 has the field where a left turn of the way points. */
export function wallWalk(
  keep: KeepBuild,
  way: readonly Spot[],
  h: number,
  t: number,
  side: 1 | -1,
  { guards = false, banners = 0 }: WalkLook = {},
): void {
  const { solid, random, stone, dark } = keep;
  const shades = [stone, hexScale(stone, 0.94), hexScale(stone, 1.05)];
  for (let i = 1; i < way.length; i++) {
    const [from, to] = [way[i - 1] as Spot, way[i] as Spot];
    solid.push(
      wallBeam(from, to, [1.35 * t, 1.8, 0], dark),
      wallBeam(from, to, [t, h, 0], shades[i % 3] as number),
      wallBeam(from, to, [1.08 * t, 0.34, 0.62 * h], hexScale(stone, 1.08)),
      wallBeam(from, to, [1.14 * t, 0.36, h - 0.2], hexScale(stone, 1.12)),
    );
  }
  const edge = (side * t) / 2;
  const put = (
    at: Spot,
    ry: number,
    across: number,
    [w, high, d]: readonly [number, number, number],
    y: number,
    color: number,
  ): void => {
    const [x, z] = turned(at, ry, across, 0);
    solid.push(boxAt(w, high, d, color, x, y, z, { ry, m: color === SLIT ? 0 : STONE }));
  };
  eachStep(way, 0.75, 1.5, (at, ry, i) => {
    const [wide, high] = i % 2 ? [1.5, 0.5] : [1, 1.1];
    put(at, ry, 0.92 * edge, [0.5, high, wide], h + 0.16 + high / 2, shades[i % 3] as number);
    put(at, ry, -0.95 * edge, [0.3, 0.4, 1.5], h + 0.36, stone);
  });
  eachStep(way, 2.2, 4.4, (at, ry) => put(at, ry, edge, [0.16, 1.4, 0.26], 0.5 * h, SLIT));
  eachStep(way, 4.4, 8.8, (at, ry) => {
    put(at, ry, edge + 0.4 * side, [1.1, 0.84 * h, 1.3], 0.42 * h, hexScale(stone, 0.9));
    const facing = side > 0 ? ry : ry + Math.PI;
    if (guards && random() < 0.7) sentryFigure(keep, turned(at, ry, 0.2 * edge, 0), h + 0.16, facing);
    if (random() >= banners) return;
    const [x, z] = turned(at, ry, edge + 0.1 * side, 1.9);
    hangingBanner(keep, [x, 0.88 * h, z], 0.45 * h, facing);
  });
}

interface Gatehouse {
  /** Half the width of its opening, and the height of its wall. */
  readonly half: number;
  readonly h: number;
  readonly towers: readonly [radius: number, height: number];
  readonly open: boolean;
  readonly square?: boolean;
}

/** A gate that looks toward +x. */
export function gatehousePart(
  keep: KeepBuild,
  x: number,
  { half, h, towers: [r, high], open, square = false }: Gatehouse,
): void {
  const { solid, stone, dark } = keep;
  const crown = 0.72 * h;
  const spring = crown - half;
  const arcY = (z: number): number => spring + Math.sqrt(Math.max(0, half * half - z * z));
  for (const side of [-1, 1]) {
    const z = side * (half + r);
    zoneTower(keep, x, z, r, high, { square });
    solid.push(boxAt(10, h - 1, 1.6, dark, x - 5, (h - 1) / 2, side * (half + 0.8), { m: STONE }));
    for (const back of [3.2, 5.8]) wallTorch(keep, [x - back, 4.4, side * half], side > 0 ? Math.PI / 2 : -Math.PI / 2);
    const front = bannerParts(0.36 * h, 1.9, keep.colors.ban);
    solid.push(...placeParts(front, { x: x + 1.12 * r, y: 0.82 * high, z }));
  }
  const arch = Array.from({ length: 15 }, (_, i): Spot => {
    const z = -half + (half * (i + 1)) / 8;
    return [z, arcY(z)];
  });
  const panel: Spot[] = [[-half, Math.max(0, spring)], ...arch, [half, Math.max(0, spring)], [half, h], [-half, h]];
  solid.push(
    prismPart(panel, 2.2, stone, { x, ry: Math.PI / 2, m: STONE }),
    archRing(half - 0.1, 0.34, hexScale(stone, 1.12), { x: x + 1.1, y: spring }, 18),
    boxAt(0.7, 1.7, 1.2, hexScale(stone, 1.18), x + 1.15, crown + 0.4, 0, { m: STONE }),
    boxAt(3, 0.5, 2 * half, hexScale(stone, 1.1), x + 0.3, h + 0.25, 0, { m: STONE }),
  );
  for (let z = -half + 0.7; z < half; z += 1.4)
    solid.push(boxAt(0.9, 0.8, 0.5, dark, x + 1.4, h - 0.4, z, { m: STONE }));
  for (let z = -half + 0.8; z < half; z += 1.6)
    solid.push(boxAt(0.6, 1.1, 0.95, stone, x + 1.5, h + 1, z, { m: STONE }));
  crestPart(keep, [x + 1.35, (crown + h) / 2 + 0.9, 0], 1.6);
  if (open) portcullis(keep, x, half, crown, arcY);
  else gateDoors(keep, x - 0.7, half, crown);
}

function portcullis({ solid }: KeepBuild, x: number, half: number, crown: number, arcY: (z: number) => number): void {
  const foot = crown - 3;
  for (let z = -half + 0.42; z < half; z += 0.85) {
    const high = arcY(z) - foot;
    if (high < 0.3) continue;
    solid.push(
      boxAt(0.2, high, 0.2, IRON, x - 0.4, foot + high / 2, z),
      coneAt(0.16, 0.6, 4, IRON, x - 0.4, foot - 0.3, z, { rx: Math.PI }),
    );
  }
  const reach = Math.sqrt(Math.max(0, half * half - (half - 2.4) ** 2));
  for (const up of [0.6, 1.6]) solid.push(boxAt(0.24, 0.2, 2 * reach * (1 - 0.12 * up), IRON, x - 0.4, foot + up, 0));
}

function gateDoors({ solid }: KeepBuild, x: number, half: number, h: number): void {
  for (const side of [-1, 1]) {
    const planks = 7;
    const wide = half / planks;
    for (let i = 0; i < planks; i++) {
      const color = hexScale(TIMBER, 0.9 + 0.08 * ((3 * i) % 4));
      solid.push(boxAt(0.4, h, wide - 0.04, color, x, h / 2, side * (i + 0.5) * wide, { m: PLANK }));
    }
    for (const y of [0.18, 0.48, 0.78]) {
      solid.push(boxAt(0.5, 0.5, half - 0.4, IRON, x, y * h, (side * half) / 2));
      for (let i = 0; i < 6; i++)
        solid.push(ballAt(0.12, 0x5a5c66, x + 0.26, y * h, side * (0.7 + ((half - 1.4) * i) / 5)));
    }
    const ring = new TorusGeometry(0.5, 0.09, 6, 14).rotateY(Math.PI / 2);
    solid.push(coloredMesh(ring, GOLD, { x: x + 0.32, y: 0.36 * h, z: 1.1 * side }));
  }
  solid.push(boxAt(0.56, h, 0.4, TIMBER_DARK, x, h / 2, 0, { m: PLANK }));
}

/** What all of a keep looks up to; a crystal hangs above it. */
export function keepHallPart(keep: KeepBuild, x: number, z: number, s: number): void {
  const { solid, glow, stone, dark, roof } = keep;
  const box = (w: number, h: number, d: number, y: number, color: number): void => {
    solid.push(boxAt(w * s, h * s, d * s, color, x, y * s, z, { m: STONE }));
  };
  box(17.4, 2, 23.4, 1, dark);
  box(16, 15, 22, 7.5, stone);
  box(17, 0.8, 23, 15.2, hexScale(stone, 1.12));
  solid.push(ridgePrism(22 * s, 16 * s, 7 * s, roof, [x, 15.5 * s, z]));
  for (const dx of [-8, 8]) {
    for (const dz of [-11, 11]) {
      const at = [x + dx * s, z + dz * s] as const;
      solid.push(
        drumAt(2 * s, 2.2 * s, 22 * s, 10, hexScale(stone, 0.96), at[0], 11 * s, at[1], { m: STONE }),
        drumAt(2.4 * s, 2 * s, 0.9 * s, 10, hexScale(stone, 1.1), at[0], 22 * s, at[1], { m: STONE }),
        coneAt(2.7 * s, 6 * s, 10, roof, at[0], 25.4 * s, at[1], { m: SLATE }),
      );
      if (dx > 0) glow.push(boxAt(0.3, 1.6 * s, 0.7 * s, LIT_WINDOW, at[0] + 2.08 * s, 18 * s, at[1]));
    }
  }
  for (const dz of [-7, -3.5, 3.5, 7]) {
    glow.push(
      boxAt(0.3, 3.4 * s, 1.3 * s, pickOne(keep.random, [LIT_WINDOW, 0xffd090]), x + 8.05 * s, 9.5 * s, z + dz * s),
    );
  }
  solid.push(
    drumAt(3.4 * s, 4 * s, 14 * s, 12, stone, x, 26 * s, z, { m: STONE }),
    drumAt(4 * s, 3.4 * s, 1.2 * s, 12, hexScale(stone, 1.1), x, 33 * s, z, { m: STONE }),
    coneAt(4.3 * s, 6 * s, 12, roof, x, 36.6 * s, z, { m: SLATE }),
  );
  for (let k = 0; k < 6; k++) {
    const angle = (k * Math.PI) / 3;
    const [wx, wz] = [x + 3.6 * s * Math.cos(angle), z + 3.6 * s * Math.sin(angle)];
    glow.push(boxAt(0.3, 1.8 * s, 0.8 * s, LIT_WINDOW, wx, 29 * s, wz, { ry: -angle }));
  }
  crystalCrown(keep, [x, 41 * s, z], 3.2 * s, 2 * s);
}

/** A ring of light with a slowly turning crystal above it. */
export function crystalCrown(
  { glow, float, colors }: Pick<KeepBuild, 'glow' | 'float' | 'colors'>,
  [x, y, z]: readonly [number, number, number],
  ring: number,
  size: number,
): void {
  glow.push(coloredMesh(new TorusGeometry(ring, 0.14, 6, 32).rotateX(Math.PI / 2), colors.crystal, { x, y, z }));
  const geo = coloredMesh(gemGeo(size), colors.crystal, { sy: 1.9 });
  float.push({ geo, x, y: y + 1, z, speed: 0.6, phase: 0, spin: 0.35 });
}
