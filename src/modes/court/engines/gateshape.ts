import { CircleGeometry, RingGeometry } from 'three';
import { mixColor } from '../../../art/models/buildings/kit/color';
import { boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, joinParts, placeParts, RIGHT_ANGLE, SIDES } from '../../../art/models/kit';
import { touch } from '../../../settings/gfx';
import { sineHash, tintJitter } from './chance';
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
/** The towers stand forward, their middles here. */
const TOWER_Z = -0.315;
/** The portcullis hangs just behind the outer face. */
const PORTCULLIS_Z = -0.455;
/** Cracks and arches lie on the faces of the house, this far from its middle: a hair in front of the stone. */
const CRACK_Z = 0.583;
const ARCH_Z = 0.581;
const { CLOTH, FIELD, PLANK, STONE, COBBLE: PAVED } = DETAIL_MAT;

/** Inside the passage: its walls, what is over it, what one walks on, and the dark under its arch. */
const SHADED = 0x4a4238;
const CEILING = 0x2a241e;
const FLOOR = 0x8a8270;
const DEEP_DARK = 0x14100c;
/** On the leaves. */
const NAIL = 0x6a6a72;
const HANDLE = 0x8a7a40;

interface GateDims {
  /** The passage. */
  readonly width: number;
  readonly height: number;
  /** The towers beside it, and how far they stand from the middle. */
  readonly towerRadius: number;
  readonly towerX: number;
}

export function gateDims(length: number): GateDims {
  const width = Math.min(0.95, 0.32 + 0.2 * length);
  const towerRadius = 0.36 + 0.09 * length;
  const towerX = Math.max(length / 2 - 0.02, width / 2 + towerRadius + 0.02);
  return { width, height: 0.7 + 0.15 * length, towerRadius, towerX };
}

function passage(length: number, { width, height }: GateDims): Part[] {
  const pier = (length - width) / 2;
  const piers = SIDES.flatMap((side) => [
    boxAt(pier + 0.06, 0.32, 1.29, mixColor(EARTH, MOSS, 0.15), side * (width / 2 + pier / 2 + 0.03), 0.12, 0, {
      m: FIELD,
    }),
    block(pier, 2.02, DEPTH, stoneTint(side + 2, 0.04), [side * (width / 2 + pier / 2), 1.29, 0]),
    boxAt(0.015, height, 1.13, SHADED, side * (width / 2 - 0.006), height / 2, 0),
  ]);
  return [
    ...piers,
    block(width + 0.01, HEIGHT - height, DEPTH, stoneTint(9, 0.04), [0, (HEIGHT + height) / 2, 0]),
    boxAt(width, 0.02, 1.13, CEILING, 0, height - 0.01, 0),
    boxAt(width, 0.02, 1.25, FLOOR, 0, 0.01, 0, { m: PAVED }),
  ];
}

/** The dark half round over the passage, its ring of stones and the keystone. */
function arch({ width, height }: GateDims, side: number): Part[] {
  const z = ARCH_Z * side;
  const ry = side < 0 ? Math.PI : 0;
  const radius = width / 2;
  return [
    coloredMesh(new CircleGeometry(radius, 12, 0, Math.PI), DEEP_DARK, { y: height, z, ry }),
    coloredMesh(new RingGeometry(radius, radius + 0.09, 12, 1, 0, Math.PI), TRIM, {
      y: height,
      z: 1.003 * z,
      ry,
      m: STONE,
    }),
    block(0.11, 0.15, 0.03, TRIM, [0, height + radius + 0.05, 1.006 * z]),
  ];
}

/** Raised; only its foot shows. In a breached gate it hangs askew, and a third of its bars are gone. */
function portcullis(stage: number, { width, height }: GateDims): Part[] {
  const breached = stage >= 3;
  const gaps = Math.max(3, Math.round(width / 0.11));
  const rz = breached ? 0.15 : 0;
  return [
    boxAt(width, 0.03, 0.03, IRON, 0, height - 0.06, PORTCULLIS_Z),
    ...times(gaps + 1, (k) => {
      if (breached && k < gaps / 3) return [];
      const x = 0.03 - width / 2 + (k * (width - 0.06)) / gaps;
      return [
        boxAt(0.025, 0.22, 0.025, IRON, x, height - 0.11, PORTCULLIS_Z, { rz }),
        coneAt(0.018, 0.06, 4, IRON, x, height - 0.25, PORTCULLIS_Z, { rx: Math.PI }),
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
function machicolation(stage: number, dims: GateDims, cloth: number): Part[] {
  const width = dims.width + 0.34;
  return [
    ...times(4, (k) =>
      block(0.1, 0.22, 0.2, tintJitter(TRIM, k + 30, 0.04), [0.05 - width / 2 + (k * (width - 0.1)) / 3, 1.8, -0.675]),
    ),
    block(width, 0.4, 0.24, stoneTint(40, 0.04), [0, 2.1, -0.695]),
    block(width - 0.1, 0.025, 0.2, BLACK, [0, 1.89, -0.695]),
    block(width + 0.04, 0.04, 0.28, TRIM, [0, 2.32, -0.695]),
    ...SIDES.map((side, k) => block(0.24, 0.24, 0.18, stoneTint(k + 45, 0.05), [0.3 * side * width, 2.46, -0.695])),
    ...(stage < 3 ? shield(cloth) : []),
  ];
}

function battlements(length: number, stage: number): Part[] {
  const count = Math.max(2, Math.round(2 * length));
  const tops = times(count, (k) => {
    const x = ((k + 0.5) * length) / count - length / 2;
    const down = (stage >= 2 && k % 3 === 1) || (stage >= 3 && k % 2 === 0);
    if (down) return [block(0.2, 0.1, 0.16, stoneTint(k + 30, 0.1), [x, 2.66, -0.485], { rz: 0.3 })];
    return merlon(x, 2.74, -0.485, [0.24, 0.24, 0.18], stoneTint(7 * k + 5, 0.05));
  });
  return [
    block(length, 0.3, 0.18, stoneTint(22, 0.04), [0, 2.43, -0.485]),
    block(length, 0.04, 0.22, TRIM, [0, 2.6, -0.485]),
    ...tops.flat(),
    boxAt(length, 0.02, 0.83, COBBLE, 0, HEIGHT, 0.04, { m: PAVED }),
    block(length, 0.15, 0.1, stoneTint(23, 0.04), [0, 2.375, 0.525]),
  ];
}

/** Cracks down both piers, on both faces; they grow when the gate is battered. */
function cracks(stage: number, pier: number): Part[] {
  const lines: (readonly [x1: number, y1: number, x2: number, y2: number, width: number])[] = [
    [-pier, 2.1, 0.08 - pier, 1.65, 0.035],
    [0.08 - pier, 1.65, -pier - 0.04, 1.2, 0.03],
    [pier, 2.2, pier - 0.1, 1.75, 0.035],
  ];
  if (stage >= 2) lines.push([pier - 0.1, 1.75, pier + 0.04, 1.1, 0.04], [-0.1, 2.25, 0.05, 1.9, 0.04]);
  return lines.flatMap(([x1, y1, x2, y2, width]) =>
    SIDES.map((side) => crackSegment(x1, y1, x2, y2, width, CRACK_Z * side)),
  );
}

/** Stones that fell before the gate. */
const fallenStones = (length: number, stage: number): Part[] =>
  times(touch ? 4 : 7, (k) => {
    const size = 0.1 + 0.14 * sineHash(k, stage);
    const at = [(sineHash(k, 8) - 0.5) * (length + 0.8), 0.4 * size, -0.875 - 0.6 * sineHash(k, 9)] as const;
    return fallen(size, stoneTint(k + 60, 0.12), at, { ry: 3 * sineHash(k, 10) });
  });

function damage(length: number, stage: number, { width, height }: GateDims): Part[] {
  /** The middle of a pier. */
  const pier = width / 2 + (length - width) / 4;
  const parts = cracks(stage, pier);
  if (stage >= 2) {
    parts.push(...stainPatch(0, height + width / 2 + 0.16, -0.584, 3), ...fallenStones(length, stage));
  }
  if (stage >= 3) {
    parts.push(
      boxAt(0.3, 0.22, 0.06, BLACK, 0.7 * pier, 1.8, -0.585),
      boxAt(0.22, 0.18, 0.06, BLACK, -0.7 * pier, 1.5, 0.585),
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

/** By the gate's stage, that of its right tower, which holds out longer. */
const LAGGING = [0, 1, 1, 2] as const;

export function gateGeometry(length: number, stage: number, cloth: number, rank: WallRank): Part {
  const dims = gateDims(length);
  const { width, height, towerRadius, towerX } = dims;
  // From a fortress on the gate's towers have roofs, which fly their own flags.
  const roofed = rank.id > 1;
  const tower = (towerStage: number, x: number): Part[] => {
    const shape = wallTowerGeometry(towerStage, !roofed, TOWER_HEIGHT, towerRadius, roofed ? cloth : null, rank);
    return placeParts([shape], { x, z: TOWER_Z });
  };
  const house = joinParts([
    ...passage(length, dims),
    ...SIDES.flatMap((side) => arch(dims, side)),
    ...portcullis(stage, dims),
    block(length + 0.06, 0.07, 1.23, TRIM, [0, Math.max(1.55, height + width / 2 + 0.2), 0]),
    ...machicolation(stage, dims, cloth),
    ...battlements(length, stage),
    ...(stage >= 1 ? damage(length, stage, dims) : []),
  ]);
  return joinParts([
    inStone(house, rank),
    ...tower(stage, -towerX),
    ...tower(LAGGING[stage] ?? 2, towerX),
    ...(stage < 2 && !roofed ? SIDES.flatMap((side) => flagParts(side * towerX, cloth)) : []),
  ]);
}

/** For a passage of that size. Hinged at the origin, it runs toward -x; the other leaf is its mirror image. */
export function gateLeafGeometry(passageWidth: number, passageHeight: number): Part {
  const [width, height] = [passageWidth / 2 - 0.01, passageHeight - 0.03];
  /** The middle of each of three planks. */
  const plankX = (k: number): number => (-(k + 0.5) * width) / 3;
  return joinParts([
    ...times(3, (k) =>
      boxAt(width / 3 - 0.008, height, 0.07, tintJitter(WOOD_DARK, k, 0.1), plankX(k), height / 2, 0, { m: PLANK }),
    ),
    ...[0.18, 0.52, 0.86].flatMap((share) => [
      boxAt(width, 0.055, 0.09, IRON, -width / 2, share * height, 0),
      ...times(3, (k) => mound(0.018, 5, 4, NAIL, [plankX(k), share * height, -0.05])),
    ]),
    drumAt(0.025, 0.025, 0.08, 6, HANDLE, -0.8 * width, 0.48 * height, -0.06, { rx: RIGHT_ANGLE }),
  ]);
}
