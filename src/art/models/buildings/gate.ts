/*
 * Models a city gate, intact and fallen, from one set of measures. A single scale is turned into
 * heights and an arch circle, and the arch, portcullis, leaves, gallery and side walls read those,
 * so that they still fit when the scale changes. The wall runs along x, centred on the opening, y
 * is up, and the field lies toward -z. Functions that build parts return loose lists, and the
 * geometry functions join such lists into one geometry for each separately placed piece. The
 * rubble takes no scale and has fixed measures.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, conePrim, joinParts, type Parts, RIGHT_ANGLE } from '../kit';
import { hashPair, jitterColor, shadeColor } from './kit/color';
import { boxAt } from './kit/forms';
import { type Outline, prismPart } from './kit/solids';
import { machicolationGallery, stoneScale, WALK_COBBLE, WALL_CAP, WALL_STONE, wallBody, wallTop } from './wall';

/** The city's gates: an arch over the road, two leaves on their hinges, and what is left of them after an attack. */

const { COBBLE, PLANK, STONE } = DETAIL_MAT;

const GATE_IRON = 0x35383f;
const LEAF_BACKING = 0x3a2a1c;
const LEAF_WOOD = 0x7a5232;
/**
 * Also half of the opening, so two leaves side by side fill its 6.6 exactly.
 */
export const GATE_LEAF_WIDTH = 3.3;
const ARCH_RISE = 0.6;
/** The side walls end under the towers that flank the gate. */
const GATE_HALF_WIDTH = 6.5;

interface GateDims {
  /**
   * Stone size factor from stoneScale; it sizes courses, merlons and ironwork, while the heights
   * of opening and arch follow the plain scale.
   */
  readonly k: number;
  /** Height of the leaves, where the arch begins. */
  readonly LH: number;
  /** Height of the walk over the gate. */
  readonly yA: number;
  readonly half: number;
  readonly r: number;
  /**
   * Height of the arch circle's centre, which lies below the ground for a flat arch.
   */
  readonly cy: number;
  arcY(x: number): number;
}

function gateDims(scale: number): GateDims {
  const k = stoneScale(scale);
  const half = GATE_LEAF_WIDTH;
  const LH = 1.35 * scale;
  const rise = ARCH_RISE * scale;
  // Radius of the circle through both feet and the crown. At scale 1, (10.89 + 0.36) / 1.2 =
  // 9.375, the centre is at -7.425 and the crown at 1.95.
  const r = (half * half + rise * rise) / (2 * rise);
  const cy = LH + rise - r;
  // The clamp keeps an x beyond the circle from giving NaN.
  const arcY = (x: number): number => cy + Math.sqrt(Math.max(0, r * r - x * x));
  // The 1.95 is the crown, 1.35 + ARCH_RISE, so the walk lies 0.7 * k above it. All three numbers
  // have to change together.
  return { k, LH, yA: 1.95 * scale + 0.7 * k, half, r, cy, arcY };
}

/** Points of the arch between its two feet. */
function archPoints({ half, arcY }: GateDims): [number, number][] {
  // The feet are left out, since the caller adds them itself: x runs from -2.75 to 2.75 in steps
  // of 0.55, with the crown in the middle.
  return Array.from({ length: 11 }, (_, j) => {
    const x = -half + (2 * half * (j + 1)) / 12;
    return [x, arcY(x)];
  });
}

function archStones({ k, LH, half, r, cy }: GateDims): Parts {
  const from = Math.atan2(LH - cy, -half);
  // The angles run from the left foot to the right one, so the step is negative, which is why the
  // stone width below takes its absolute value.
  const step = (Math.atan2(LH - cy, half) - from) / 9;
  return [-0.5, 0.5].flatMap((z, face) =>
    Array.from({ length: 9 }, (_, j) => {
      const key = j === 4;
      const angle = from + (j + 0.5) * step;
      const deep = (0.25 * k + 0.05) * (key ? 1.3 : 1);
      // Adding half the depth keeps the inner edge of every stone on the arch line, so the deeper
      // keystone grows outward only.
      const radius = r + deep / 2;
      const width = radius * Math.abs(step) * (key ? 1.1 : 0.93);
      const color = jitterColor(key || j % 2 ? WALL_CAP : WALL_STONE, 3 * j + face, 0.04);
      const [x, y] = [radius * Math.cos(angle), cy + radius * Math.sin(angle)];
      return boxAt(width, deep, 0.12, color, x, y, z, { rz: angle - Math.PI / 2, m: STONE });
    }),
  );
}

function portcullis({ k, LH, half, r, cy, arcY }: GateDims): Parts {
  const parts: Parts = [];
  const bottom = LH - 0.2 * k;
  // The limit of 3.31 allows for rounding in the repeated additions. The bars at both ends are
  // then skipped as too close to the jambs.
  for (let x = -3.3; x < 3.31; x += 0.55) {
    const top = arcY(x) - 0.02;
    if (Math.abs(x) > half - 0.05 || top <= bottom) continue;
    parts.push(
      boxAt(0.08, top - bottom, 0.08, GATE_IRON, x, (top + bottom) / 2, -0.28),
      coloredMesh(conePrim(0.055, 0.2 * k, 4), GATE_IRON, { x, y: bottom - 0.1 * k, z: -0.28, rx: Math.PI }),
    );
  }
  for (const y of [bottom + 0.1, LH + 0.3 * k, LH + 0.62 * k]) {
    // Below the springing the opening is straight, above it a bar is as long as the chord of the
    // circle. A row above the crown gets open = 0 and a width of -0.1, and is dropped by the check
    // that follows.
    const open = y < LH ? half - 0.25 : Math.sqrt(Math.max(0, r * r - (y - cy) ** 2));
    const width = 2 * (open - 0.05);
    if (width >= 0.6) parts.push(boxAt(width, 0.08, 0.09, GATE_IRON, 0, y, -0.28));
  }
  return parts;
}

/**
 * Heights stack up from the walk: the parapet to 0.24 * k, merlons to 0.56 * k, their caps to 0.62
 * * k. It stands on the city side at z = 0.32; the gallery takes the field side.
 */
function gateParapet(scale: number, { k, yA }: GateDims): Parts {
  const parts = [
    boxAt(10.2, 0.1 * k, 1.1, WALL_CAP, 0, yA - 0.3 * k, 0, { m: STONE }),
    boxAt(10, 0.04, 0.6, WALK_COBBLE, 0, yA + 0.02, -0.16, { m: COBBLE }),
    boxAt(10.2, 0.24 * k, 0.36, jitterColor(WALL_STONE, 81, 0.05), 0, yA + 0.12 * k, 0.32, { m: STONE }),
  ];
  // Merlons widen with k, so a large gate gets fewer: 5 stand 2.1 apart, 7 stand 1.4 apart, over
  // the same 8.4.
  const merlons = scale > 1.5 ? 5 : 7;
  for (let j = 0; j < merlons; j++) {
    const x = -4.2 + (8.4 * j) / (merlons - 1);
    const color = jitterColor(WALL_STONE, 5 * j + 90, 0.05);
    parts.push(
      boxAt(0.55 * k, 0.32 * k, 0.36, color, x, yA + 0.4 * k, 0.32, { m: STONE }),
      boxAt(0.55 * k + 0.08, 0.06 * k, 0.42, WALL_CAP, x, yA + 0.59 * k, 0.32, { m: STONE }),
    );
  }
  return parts;
}

/** The wall over the passage. */
export function gateArchParts(scale = 1): Parts {
  const dims = gateDims(scale);
  const { LH, yA, half } = dims;
  const arch = archPoints(dims);
  const feet: [Outline[number], Outline[number]] = [
    [-half, LH],
    [half, LH],
  ];
  // The outline goes along the bottom, up and over the arch, then back along the top, so the
  // opening is a notch in the lower edge and not a hole.
  const panel: Outline = [[-5.1, LH], feet[0], ...arch, feet[1], [5.1, LH], [5.1, yA], [-5.1, yA]];
  return [
    prismPart(panel, 1, WALL_STONE, { m: STONE }),
    prismPart([feet[0], ...arch, feet[1]], 0.12, 0x241e1a, { z: 0.22 }),
    ...archStones(dims),
    ...portcullis(dims),
    ...gateParapet(scale, dims),
  ];
}

/** One leaf, with its outer face toward the field. */
export function gateLeafParts(width: number, scale = 1): Parts {
  // The leaf is centred on x = 0 with its foot at y = 0, so whoever hangs it has to shift it by
  // half its width to turn it about a hinge.
  const { k, LH } = gateDims(scale);
  const plank = width / 6;
  // The backing is thinner than the planks, 0.16 against 0.24, and shows as dark lines in the
  // 0.035 gaps between them.
  const parts = [boxAt(width - 0.04, LH - 0.02, 0.16, LEAF_BACKING, 0, LH / 2, 0, { m: PLANK })];
  for (let i = 0; i < 6; i++) {
    const high = LH - (i % 2 ? 0.04 : 0);
    const x = -width / 2 + (i + 0.5) * plank;
    const color = jitterColor(LEAF_WOOD, 7 * i + 2, 0.1);
    parts.push(boxAt(plank - 0.035, high, 0.24, color, x, high / 2, 0, { m: PLANK }));
  }
  const bands = (scale > 1.5 ? [0.1, 0.37, 0.64, 0.9] : [0.2, 0.78]).map((share) => share * LH);
  for (const y of bands) {
    parts.push(boxAt(width - 0.08, 0.11 * k, 0.3, GATE_IRON, 0, y, 0));
    for (let i = 0; i < 6; i++) {
      const x = -width / 2 + 0.25 + ((width - 0.5) * i) / 5;
      parts.push(boxAt(0.08 * k, 0.08 * k, 0.04, 0x5a5a62, x, y, -0.16));
    }
  }
  // Bands are taken in pairs, so four bands give two braces and two give one. At scale 1 and width
  // 3.3 the bands lie at 0.27 and 1.053, and the brace is about 2.91 long at 15.6 degrees.
  for (let i = 0; i + 1 < bands.length; i += 2) {
    const [low = 0, high = 0] = bands.slice(i);
    const [across, up] = [width - 0.5, high - low];
    const brace = { m: PLANK, rz: Math.atan2(up, across) };
    const color = shadeColor(LEAF_WOOD, 0.8);
    parts.push(boxAt(Math.hypot(across, up), 0.16 * k, 0.06, color, 0, (low + high) / 2, 0.15, brace));
  }
  const y = 0.48 * LH;
  parts.push(
    boxAt(0.3 * k, 0.3 * k, 0.03, GATE_IRON, 0, y, -0.135),
    coloredMesh(new TorusGeometry(0.17 * k, 0.03 * k, 6, 12), 0x6a6a72, { y: y - 0.14 * k, z: -0.17 }),
  );
  return parts;
}

export function gateRubbleParts(): Parts {
  const parts: Parts = [];
  const planks = [
    [-2.4, 0.6, 0.5],
    [-0.8, 1.4, -0.4],
    [1.2, 0.9, 1.2],
    [2.6, 1.8, -0.9],
    [0.3, 2.2, 2],
    [-1.7, 2.6, 2.6],
  ] as const;
  planks.forEach(([x, z, ry], i) => {
    const lie = { ry, rz: 0.08 * ry };
    const length = [2.2, 1.9, 1.6][i % 3] ?? 1.6;
    parts.push(boxAt(length, 0.18, 0.5, jitterColor(LEAF_WOOD, 7 * i, 0.1), x, 0.12, z, { ...lie, m: PLANK }));
    if (i % 2) {
      // A turn by ry carries local +x to (cos, -sin) in x and z, so the strap stays 0.4 along its
      // plank. For the second plank, with ry = -0.4, it lands at about (-0.43, 1.56).
      parts.push(boxAt(0.14, 0.2, 0.54, GATE_IRON, x + 0.4 * Math.cos(ry), 0.12, z - 0.4 * Math.sin(ry), lie));
    }
  });
  const blocks = [
    [-3.4, -0.3, 0.45],
    [-1.6, -0.6, 0.35],
    [0.8, -0.2, 0.5],
    [3.3, 0.2, 0.4],
    [2, 2.8, 0.3],
    [-2.8, 2.1, 0.3],
    [-0.4, -1.2, 0.25],
    [1.9, -1, 0.32],
  ] as const;
  blocks.forEach(([x, z, f], i) => {
    // The x position doubles as the turn, which gives each block a different angle without another
    // column in the table.
    const lie = { ry: x, rz: (hashPair(i, 2) - 0.5) * 0.4, m: STONE };
    parts.push(boxAt(1.6 * f, f, 1.3 * f, i % 3 ? WALL_STONE : WALL_CAP, x, f / 2 - 0.03, z, lie));
  });
  for (let j = 0; j < 4; j++) parts.push(boxAt(0.08, 0.08, 1.6, GATE_IRON, -0.6 + 0.4 * j, 0.06, 0.7, { ry: 0.5 }));
  parts.push(boxAt(1.4, 0.08, 0.08, GATE_IRON, -0.1, 0.1, 0.9, { ry: 0.5 }));
  return parts;
}

/** What fell out before the gate, beside the road: a piece of its parapet, the stump of an arch, and large stones. */
function gateFallParts(): Parts {
  const parapet = { ry: 0.45, rz: 0.2, m: STONE } as const;
  const parts = [boxAt(3.6, 1, 0.9, WALL_STONE, 4.3, 0.5, -3.2, parapet)];
  for (const along of [-1.3, 0, 1.3]) {
    // The merlons follow the fallen block: they move along its turn of 0.45, rise by 0.2 * along
    // for its tilt of 0.2, and shift by -0.16 because they sit above its middle.
    const [x, z] = [4.3 + along * Math.cos(0.45), -3.2 - along * Math.sin(0.45)];
    parts.push(boxAt(0.75, 0.65, 0.6, WALL_CAP, x - 0.16, 1.25 + 0.2 * along, z, parapet));
  }
  for (let j = 0; j < 5; j++) {
    // The stones climb a circle of radius 1.8 from 7 to 103 degrees, so the stump breaks off just
    // past its crown.
    const angle = 0.12 + 0.42 * j;
    const [x, y] = [-4.9 + 1.8 * Math.cos(angle), 1.8 * Math.sin(angle)];
    const color = jitterColor(j % 2 ? WALL_CAP : WALL_STONE, 7 * j, 0.05);
    parts.push(boxAt(0.76, 0.7, 1.1, color, x, y, -3, { rz: angle - RIGHT_ANGLE, m: STONE }));
  }
  for (let i = 0; i < 22; i++) {
    // Squaring the hash favours small stones: 0.5 gives 0.3 + 0.65 * 0.25, about 0.46.
    const size = 0.3 + 0.65 * hashPair(i, 3) ** 2;
    // The offset of 1.3 and the alternating sign put the stones to both sides and keep their
    // centres off the middle of the road.
    const aside = (1.3 + 3.9 * hashPair(i, 1)) * (i % 2 ? 1 : -1);
    const z = -1.2 - 5 * hashPair(i, 2);
    const lie = { ry: 6 * hashPair(i, 5), rz: 0.7 * (hashPair(i, 7) - 0.5), m: STONE };
    const color = jitterColor(i % 3 ? WALL_STONE : WALL_CAP, i, 0.06);
    parts.push(boxAt(1.4 * size, size, 1.15 * size, color, aside, 0.4 * size, z, lie));
  }
  return parts;
}

// What the city view places at each gate

const galleryOf = (scale: number) => {
  // One source for both the gallery's mesh and the oil points, so they cannot drift apart.
  const { k, yA } = gateDims(scale);
  return { width: 8.4, bays: 7, height: yA, face: -0.5, size: 0.62 * k };
};

/** The arch, and the wall beside the opening up to the gate's towers. */
export function gateBodyGeometry(scale: number): BufferGeometry {
  const { half, yA, LH } = gateDims(scale);
  const parts = gateArchParts(scale);
  const length = GATE_HALF_WIDTH - half;
  for (const side of [-1, 1]) {
    const wall: Parts = [];
    wallBody(wall, length, scale, 1.8 * scale - 0.2 * stoneScale(scale));
    wallTop(wall, length, scale);
    // The wall helpers fill a list centred on x = 0, and translate moves those geometries in
    // place. A fresh list per side keeps the arch parts and the other wall from being shifted too.
    for (const part of wall) parts.push(part.translate(side * (half + length / 2), 0, 0));
    // Carries the panel over the arch.
    const pier = jitterColor(WALL_STONE, 71 + side, 0.04);
    // The pier is centred on the panel's end at 5.1 and is slightly deeper, 1.04 against 1, so it
    // covers the edge.
    parts.push(boxAt(0.9, yA - LH, 1.04, pier, side * 5.1, (yA + LH) / 2, 0, { m: STONE }));
  }
  return joinParts(parts);
}

export function gateTopGeometry(scale: number): BufferGeometry {
  const { width, bays, height, face, size } = galleryOf(scale);
  const parts: Parts = [];
  machicolationGallery(parts, width, bays, height, face, size);
  return joinParts(parts);
}

export const gateLeafGeometry = (scale: number): BufferGeometry => joinParts(gateLeafParts(GATE_LEAF_WIDTH, scale));
export const gateRubbleGeometry = (): BufferGeometry => joinParts([...gateRubbleParts(), ...gateFallParts()]);

/** Where the gate's gallery lets burning oil down. */
export function machicolationLayout(scale: number): { xs: number[]; y: number; s: number; z: number } {
  const { width, bays, height, face, size } = galleryOf(scale);
  // One point in the middle of each bay: bays are 1.2 wide, so x runs from -3.6 to 3.6.
  const xs = Array.from({ length: bays }, (_, j) => -width / 2 + ((j + 0.5) * width) / bays);
  return { xs, y: height, s: size, z: face - 0.275 * size };
}
