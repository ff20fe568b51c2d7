import { CircleGeometry, RingGeometry } from 'three';
import { mixColor } from '../../../art/models/buildings/kit/color';
import { boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, joinParts, placeParts, RIGHT_ANGLE, SIDES } from '../../../art/models/kit';
import { touch } from '../../../settings/gfx';
import { sineHash as H, tintJitter } from './chance';
import {
  BLACK,
  block,
  COBBLE,
  crackSegment,
  EARTH,
  fallen,
  GOLD,
  IRON,
  MOSS,
  merlon,
  mound,
  type Part,
  stainPatch,
  stoneTint,
  TRIM,
  times,
  WOOD_DARK,
} from './masonry';
import { inStone, type WallRank } from './rank';
import { wallTowerGeometry } from './towershape';

/** A gatehouse between two towers, one to three cells long, and the leaves of its gate. */

const DEPTH = 1.15;
const HEIGHT = 2.3;
const TOWER_HEIGHT = 2.9;
const TOWER_Z = -0.315;
const { CLOTH, FIELD, PLANK, STONE, COBBLE: PAVED } = DETAIL_MAT;

interface GateDims {
  /** Width and height of the passage. */
  readonly pw: number;
  readonly ph: number;
  /** Radius of the towers beside it, and how far they stand from the middle. */
  readonly rt: number;
  readonly tx: number;
}

export function gateDims(L: number): GateDims {
  const pw = Math.min(0.95, 0.32 + 0.2 * L);
  const rt = 0.36 + 0.09 * L;
  return { pw, ph: 0.7 + 0.15 * L, rt, tx: Math.max(L / 2 - 0.02, pw / 2 + rt + 0.02) };
}

function passage(L: number, { pw, ph }: GateDims): Part[] {
  const b = (L - pw) / 2;
  const piers = SIDES.flatMap((e) => [
    boxAt(b + 0.06, 0.32, 1.29, mixColor(EARTH, MOSS, 0.15), e * (pw / 2 + b / 2 + 0.03), 0.12, 0, { m: FIELD }),
    block(b, 2.02, DEPTH, stoneTint(e + 2, 0.04), [e * (pw / 2 + b / 2), 1.29, 0]),
    boxAt(0.015, ph, 1.13, 0x4a4238, e * (pw / 2 - 0.006), ph / 2, 0),
  ]);
  return [
    ...piers,
    block(pw + 0.01, HEIGHT - ph, DEPTH, stoneTint(9, 0.04), [0, (HEIGHT + ph) / 2, 0]),
    boxAt(pw, 0.02, 1.13, 0x2a241e, 0, ph - 0.01, 0),
    boxAt(pw, 0.02, 1.25, 0x8a8270, 0, 0.01, 0, { m: PAVED }),
  ];
}

/** The dark half round over the passage, its ring of stones and the keystone. */
function arch({ pw, ph }: GateDims, side: number): Part[] {
  const z = 0.581 * side;
  const ry = side < 0 ? Math.PI : 0;
  const r = pw / 2;
  return [
    coloredMesh(new CircleGeometry(r, 12, 0, Math.PI), 0x14100c, { y: ph, z, ry }),
    coloredMesh(new RingGeometry(r, r + 0.09, 12, 1, 0, Math.PI), TRIM, { y: ph, z: 1.003 * z, ry, m: STONE }),
    block(0.11, 0.15, 0.03, TRIM, [0, ph + r + 0.05, 1.006 * z]),
  ];
}

/** Raised; only its foot shows. */
function portcullis(s: number, { pw, ph }: GateDims): Part[] {
  const bars = Math.max(3, Math.round(pw / 0.11));
  const rz = s >= 3 ? 0.15 : 0;
  return [
    boxAt(pw, 0.03, 0.03, IRON, 0, ph - 0.06, -0.455),
    ...times(bars + 1, (k) => {
      if (s >= 3 && k < bars / 3) return [];
      const x = 0.03 - pw / 2 + (k * (pw - 0.06)) / bars;
      return [
        boxAt(0.025, 0.22, 0.025, IRON, x, ph - 0.11, -0.455, { rz }),
        coneAt(0.018, 0.06, 4, IRON, x, ph - 0.25, -0.455, { rx: Math.PI }),
      ];
    }).flat(),
  ];
}

function shield(cloth: number): Part[] {
  return [
    boxAt(0.24, 0.22, 0.03, cloth, 0, 2.12, -0.825, { m: CLOTH }),
    ...placeParts([coneAt(0.12, 0.12, 4, cloth, 0, 0, 0, { rx: Math.PI, ry: Math.PI / 4, m: CLOTH })], {
      y: 1.96,
      z: -0.825,
      sx: 1,
      sy: 1,
      sz: 0.25,
    }),
    boxAt(0.28, 0.03, 0.04, GOLD, 0, 2.24, -0.83),
    mound(0.045, 6, 4, GOLD, [0, 2.1, -0.845], [1, 1, 0.4]),
  ];
}

/** The box over the passage from which the defenders pour and throw. */
function machicolation(s: number, { pw }: GateDims, cloth: number): Part[] {
  const S = pw + 0.34;
  return [
    ...times(4, (k) =>
      block(0.1, 0.22, 0.2, tintJitter(TRIM, k + 30, 0.04), [0.05 - S / 2 + (k * (S - 0.1)) / 3, 1.8, -0.675]),
    ),
    block(S, 0.4, 0.24, stoneTint(40, 0.04), [0, 2.1, -0.695]),
    block(S - 0.1, 0.025, 0.2, BLACK, [0, 1.89, -0.695]),
    block(S + 0.04, 0.04, 0.28, TRIM, [0, 2.32, -0.695]),
    ...SIDES.map((e, k) => block(0.24, 0.24, 0.18, stoneTint(k + 45, 0.05), [0.3 * e * S, 2.46, -0.695])),
    ...(s < 3 ? shield(cloth) : []),
  ];
}

function battlements(L: number, s: number): Part[] {
  const count = Math.max(2, Math.round(2 * L));
  const tops = times(count, (k) => {
    const x = ((k + 0.5) * L) / count - L / 2;
    const down = (s >= 2 && k % 3 === 1) || (s >= 3 && k % 2 === 0);
    if (down) return [block(0.2, 0.1, 0.16, stoneTint(k + 30, 0.1), [x, 2.66, -0.485], { rz: 0.3 })];
    return merlon(x, 2.74, -0.485, [0.24, 0.24, 0.18], stoneTint(7 * k + 5, 0.05));
  });
  return [
    block(L, 0.3, 0.18, stoneTint(22, 0.04), [0, 2.43, -0.485]),
    block(L, 0.04, 0.22, TRIM, [0, 2.6, -0.485]),
    ...tops.flat(),
    boxAt(L, 0.02, 0.83, COBBLE, 0, HEIGHT, 0.04, { m: PAVED }),
    block(L, 0.15, 0.1, stoneTint(23, 0.04), [0, 2.375, 0.525]),
  ];
}

function damage(L: number, s: number, { pw, ph }: GateDims): Part[] {
  const p = pw / 2 + (L - pw) / 4;
  const lines: (readonly [number, number, number, number, number])[] = [
    [-p, 2.1, 0.08 - p, 1.65, 0.035],
    [0.08 - p, 1.65, -p - 0.04, 1.2, 0.03],
    [p, 2.2, p - 0.1, 1.75, 0.035],
  ];
  if (s >= 2) lines.push([p - 0.1, 1.75, p + 0.04, 1.1, 0.04], [-0.1, 2.25, 0.05, 1.9, 0.04]);
  const parts = lines.flatMap(([x1, y1, x2, y2, width]) =>
    SIDES.map((side) => crackSegment(x1, y1, x2, y2, width, 0.583 * side)),
  );
  if (s >= 2) {
    parts.push(...stainPatch(0, ph + pw / 2 + 0.16, -0.584, 3));
    const stones = times(touch ? 4 : 7, (k) => {
      const q = 0.1 + 0.14 * H(k, s);
      const at = [(H(k, 8) - 0.5) * (L + 0.8), 0.4 * q, -0.875 - 0.6 * H(k, 9)] as const;
      return fallen(q, stoneTint(k + 60, 0.12), at, { ry: 3 * H(k, 10) });
    });
    parts.push(...stones);
  }
  if (s >= 3) {
    parts.push(
      boxAt(0.3, 0.22, 0.06, BLACK, 0.7 * p, 1.8, -0.585),
      boxAt(0.22, 0.18, 0.06, BLACK, -0.7 * p, 1.5, 0.585),
    );
  }
  return parts;
}

const flagParts = (x: number, cloth: number): Part[] => [
  drumAt(0.016, 0.02, 0.9, 5, 0x4a3a2a, x, 3.71, TOWER_Z),
  boxAt(0.42, 0.24, 0.014, cloth, x + 0.22, 4, TOWER_Z, { m: CLOTH }),
  boxAt(0.1, 0.1, 0.018, GOLD, x + 0.22, 4, TOWER_Z, { rz: Math.PI / 4 }),
  mound(0.035, 6, 4, GOLD, [x, 4.18, TOWER_Z]),
];

/** The right tower holds out longer. */
const LAGGING = [0, 1, 1, 2] as const;

export function gateGeometry(L: number, s: number, cloth: number, rank: WallRank): Part {
  const dims = gateDims(L);
  const { pw, ph, rt, tx } = dims;
  // From a fortress on the gate's towers have roofs, which fly their own flags.
  const roofed = rank.id > 1;
  const tower = (stage: number, x: number): Part[] =>
    placeParts([wallTowerGeometry(stage, !roofed, TOWER_HEIGHT, rt, roofed ? cloth : null, rank)], { x, z: TOWER_Z });
  const house = joinParts([
    ...passage(L, dims),
    ...SIDES.flatMap((side) => arch(dims, side)),
    ...portcullis(s, dims),
    block(L + 0.06, 0.07, 1.23, TRIM, [0, Math.max(1.55, ph + pw / 2 + 0.2), 0]),
    ...machicolation(s, dims, cloth),
    ...battlements(L, s),
    ...(s >= 1 ? damage(L, s, dims) : []),
  ]);
  return joinParts([
    inStone(house, rank),
    ...tower(s, -tx),
    ...tower(LAGGING[s] ?? 2, tx),
    ...(s < 2 && !roofed ? SIDES.flatMap((side) => flagParts(side * tx, cloth)) : []),
  ]);
}

/** Hinged at the origin, it runs toward -x; the other leaf is its mirror image. */
export function gateLeafGeometry(pw: number, ph: number): Part {
  const [w, h] = [pw / 2 - 0.01, ph - 0.03];
  const across = (k: number): number => (-(k + 0.5) * w) / 3;
  return joinParts([
    ...times(3, (k) => boxAt(w / 3 - 0.008, h, 0.07, tintJitter(WOOD_DARK, k, 0.1), across(k), h / 2, 0, { m: PLANK })),
    ...[0.18, 0.52, 0.86].flatMap((share) => [
      boxAt(w, 0.055, 0.09, IRON, -w / 2, share * h, 0),
      ...times(3, (k) => mound(0.018, 5, 4, 0x6a6a72, [across(k), share * h, -0.05])),
    ]),
    drumAt(0.025, 0.025, 0.08, 6, 0x8a7a40, -0.8 * w, 0.48 * h, -0.06, { rx: RIGHT_ANGLE }),
  ]);
}
