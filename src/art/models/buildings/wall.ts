/*
 * Builds the city's ring wall: straight segments with footing, courses, walk and battlements, a
 * gallery that juts out from them, and round towers. The piece builders append to a list the
 * caller passes in or return a new one, and the functions at the end merge such a list into a
 * single geometry. Main heights grow with the scale while stone sizes follow the slower stone
 * scale, so many sums mix the two. The body and top of a segment meet only if the body is given
 * the height at which the top lays its walk.
 */
import { type BufferGeometry, LatheGeometry, Vector2 } from 'three';
import { DEGREE } from '../../../core/math';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, cylinderPrim, joinParts, type Parts, placeParts, spherePrim } from '../kit';
import { hashPair, jitterColor, mixColor, shadeColor } from './kit/color';
import { boxAt } from './kit/forms';
import { arrowSlit } from './kit/openings';
import { type Outline, prismPart } from './kit/solids';

/** Pieces of the city's ring wall: they run along x, with the field at -z and the town at +z. */

const { COBBLE, CLOTH, FIELD, SLATE, SOIL, STONE } = DETAIL_MAT;

export const WALL_STONE = 0xa8a296;
export const WALL_CAP = 0xc2bba9;
export const WALL_FILL = 0x857e70;
const WALL_GRIME = 0x4c5236;
const BERM_SOIL = 0x6b5f3f;
export const WALK_COBBLE = 0x8e8779;
const SLIT_DARK = 0x1b1a20;
const TOWER_ROOF = 0x4d5f7d;
const GALLERY_DEPTH = 0.55;

/** Sizes of stones grow only half as fast as the wall. */
export const stoneScale = (scale: number): number => (1 + scale) / 2;

const block: typeof boxAt = (w, h, d, color, x, y, z, more) => boxAt(w, h, d, color, x, y, z, { m: STONE, ...more });

/** A cross-section given as (z, y), drawn out along x. */
const profilePrism = (outline: Outline, length: number, color: number, m: number): BufferGeometry =>
  prismPart(
    outline.map(([z, y]) => [-z, y] as const),
    length,
    color,
    { ry: Math.PI / 2, m },
  );

export function wallBody(parts: Parts, length: number, scale: number, top: number): void {
  const k = stoneScale(scale);
  const foot = 0.42 * k;
  for (const side of [-1, 1]) {
    const berm: Outline = [
      [side * 0.55, -0.06],
      [side, -0.06],
      [side * 0.55, 0.2 * k],
    ];
    parts.push(profilePrism(berm, length, BERM_SOIL, SOIL));
  }
  const footing: Outline = [
    [-0.58, -0.06],
    [0.58, -0.06],
    [0.58, 0.45 * foot],
    [0.47, foot],
    [-0.47, foot],
    [-0.58, 0.45 * foot],
  ];
  parts.push(profilePrism(footing, length, mixColor(WALL_FILL, WALL_GRIME, 0.18), FIELD));

  // Courses aim at a height of 0.85 and are then fitted to the space: at scale 1, with top 1.6 and
  // foot 0.42, 1.18 / 0.85 rounds to one course of 1.18. The minimum of one keeps the next line
  // from dividing by zero.
  const courses = Math.max(1, Math.round((top - foot) / 0.85));
  const high = (top - foot) / courses;
  for (let i = 0; i < courses; i++) {
    // Moves the seam between the two stones of a course off the middle. Their widths still add up
    // to the length: with length 4 and joint 0.5 they are 2.5 and 1.5, centred at -0.75 and 1.25.
    // The hash takes only the course number, so equal segments come out alike.
    const joint = (hashPair(i, 3.1) - 0.5) * 0.6 * length;
    const y = foot + (i + 0.5) * high;
    [length / 2 + joint, length / 2 - joint].forEach((width, j) => {
      const x = j === 0 ? (joint - length / 2) / 2 : (joint + length / 2) / 2;
      let color = jitterColor(WALL_STONE, 5 * i + 3 * j + 1, 0.05);
      if (i === 0) color = shadeColor(mixColor(color, WALL_GRIME, 0.28), 0.88);
      if (i === 1) color = mixColor(color, WALL_GRIME, 0.1);
      parts.push(block(width, high, 0.9, color, x, y, 0));
    });
  }
}

/**
 * A merlon takes 56 percent of its pitch and stands in the middle of it, so half a gap is left at
 * each end and the rhythm carries on into an equal neighbour. Length 4 at scale 1 gives four
 * merlons 0.56 wide with gaps of 0.44.
 */
function merlonLayout(length: number, scale: number): { n: number; w: number } {
  const n = Math.max(2, Math.round(length / (0.95 * stoneScale(scale))));
  return { n, w: (length / n) * 0.56 };
}

/** `broken` leaves only a stump of the last merlon. */
export function wallTop(parts: Parts, length: number, scale: number, broken = false): void {
  const k = stoneScale(scale);
  const top = 1.8 * scale;
  // At scale 1 the walk lies at 1.6 and the solid part of the parapet ends at 1.85. The segment
  // builder repeats this formula for the top of the wall's body, so the two have to change
  // together.
  const walk = top - 0.2 * k;
  const base = top + 0.05 * k;
  parts.push(
    block(length, 0.12 * k, 1.03, WALL_CAP, 0, 0.8 * top, 0),
    block(length, 0.05, 0.48, WALK_COBBLE, 0, walk + 0.025, 0.14, { m: COBBLE }),
    block(length, 0.2 * k, 0.1, jitterColor(WALL_STONE, 21, 0.05), 0, walk + 0.1 * k, 0.42),
    block(length, 0.06 * k, 0.14, WALL_CAP, 0, walk + 0.23 * k, 0.42),
    block(length, base - walk, 0.38, jitterColor(WALL_STONE, 22, 0.04), 0, (base + walk) / 2, -0.28),
    block(length, 0.06 * k, 0.44, WALL_CAP, 0, base + 0.03 * k, -0.28),
  );
  const { n, w } = merlonLayout(length, scale);
  const foot = base + 0.06 * k;
  const high = 0.34 * k;
  for (let i = 0; i < n; i++) {
    const x = -length / 2 + ((i + 0.5) * length) / n;
    const color = jitterColor(WALL_STONE, 7 * i + 3, 0.05);
    if (broken && i === n - 1) {
      parts.push(block(0.86 * w, 0.55 * high, 0.36, color, x + 0.05, foot + 0.25 * high, -0.28, { rz: 0.16 }));
      continue;
    }
    parts.push(
      block(w, high, 0.38, color, x, foot + high / 2, -0.28),
      block(w + 0.08, 0.06 * k, 0.44, WALL_CAP, x, foot + high + 0.03 * k, -0.28),
    );
    // One slit per segment, standing 0.016 out from the merlon's face at -0.47, since it would be
    // hidden inside the stone otherwise.
    if (i === 0) parts.push(block(0.07 * k, 0.2 * k, 0.02, SLIT_DARK, x, foot + 0.48 * high, -0.476, { m: 0 }));
  }
}

/** A gallery that hangs out over the field from the wall's face, with holes in its floor. */
export function machicolationGallery(
  parts: Parts,
  width: number,
  bays: number,
  height: number,
  face: number,
  size: number,
): void {
  const deep = GALLERY_DEPTH * size;
  const bay = width / bays;
  const corbel = 0.28 * size;
  for (let j = 0; j <= bays; j++) {
    const x = -width / 2 + j * bay;
    // Three corbels stacked without gaps, each 0.3 * size high and reaching further out than the
    // one below. There is one more stack than there are bays, and the outer two are centred on the
    // gallery's ends, which is why the parapet is longer by a corbel's width.
    [0.35 * deep, 0.65 * deep, deep + 0.12 * size].forEach((out, tier) => {
      const color = jitterColor(tier === 2 ? WALL_CAP : WALL_STONE, 3 * j + tier, 0.05);
      const y = height - (0.8 - 0.3 * tier) * size;
      parts.push(block(corbel, 0.3 * size, out, color, x, y, face - out / 2));
    });
  }
  for (let j = 0; j < bays; j++) {
    const x = -width / 2 + (j + 0.5) * bay;
    const open = bay - corbel;
    // Flat dark slabs between the corbels give the look of floor holes and of shadow on the wall;
    // nothing is cut out.
    parts.push(
      block(open, 0.04, 0.92 * deep, 0x15100c, x, height - 0.06 * size, face - deep / 2, { m: 0 }),
      block(open, 0.9 * size, 0.03, 0x2a221c, x, height - 0.5 * size, face - 0.016, { m: 0 }),
    );
  }
  const front = face - deep - 0.05 * size;
  const bottom = height - 0.3 * size;
  const top = bottom + 1.05 * size;
  const long = width + corbel;
  parts.push(
    block(long, 1.05 * size, 0.22 * size, jitterColor(WALL_STONE, 31, 0.05), 0, bottom + 0.525 * size, front),
    block(long + 0.06 * size, 0.07 * size, 0.3 * size, WALL_CAP, 0, top + 0.035 * size, front),
  );
  const merlons = Math.max(2, Math.round(width / (1.2 * size)));
  for (let i = 0; i < merlons; i++) {
    const x = -width / 2 + ((i + 0.5) * width) / merlons;
    const y = top + 0.07 * size;
    parts.push(
      block(0.45 * size, 0.3 * size, 0.24 * size, jitterColor(WALL_STONE, 5 * i + 40, 0.05), x, y + 0.15 * size, front),
      block(0.5 * size, 0.05 * size, 0.28 * size, WALL_CAP, x, y + 0.325 * size, front),
    );
  }
  for (const side of [-1, 1]) {
    const color = jitterColor(WALL_STONE, 33 + side, 0.05);
    parts.push(
      block(0.18 * size, 1.05 * size, deep, color, (side * width) / 2, bottom + 0.525 * size, face - deep / 2),
    );
  }
}

/** Sets pieces on a circle: their +x turns outward. */
export const ringSet = (parts: Parts, angle: number, radius: number, y: number): Parts =>
  placeParts(parts, { x: radius * Math.cos(angle), y, z: -radius * Math.sin(angle), ry: angle });

function towerRoof(y: number, k: number): Parts {
  // Only the heights follow k; the radii are fixed, as those of the tower are. The profile grows
  // steeper toward the tip, which makes the eaves flare.
  const u = 0.5 * k;
  const profile: readonly (readonly [number, number])[] = [
    [1.58, 0],
    [1.36, 0.1],
    [1.08, 0.42],
    [0.78, 0.92],
    [0.48, 1.52],
    [0.2, 2.15],
    [0.02, 2.62],
  ];
  const lathe = new LatheGeometry(
    profile.map(([r, h]) => new Vector2(r, h * u)),
    12,
  );
  const apex = y + 2.62 * u;
  const flag: Outline = [
    [0, 0],
    [0.45 * k, -0.14 * k],
    [0, -0.28 * k],
  ];
  return [
    coloredMesh(cylinderPrim(1.6, 1.6, 0.06 * k, 12), shadeColor(TOWER_ROOF, 0.62), { y, m: SLATE }),
    coloredMesh(lathe, TOWER_ROOF, { y, m: SLATE }),
    coloredMesh(cylinderPrim(0.05, 0.08, 0.3 * k, 8), 0x8a6a2a, { y: apex + 0.1 * k }),
    coloredMesh(spherePrim(0.1, 8, 6), 0xd8a838, { y: apex + 0.28 * k }),
    coloredMesh(cylinderPrim(0.02, 0.025, 0.6 * k, 5), 0x4a3a2a, { y: apex + 0.62 * k }),
    prismPart(flag, 0.03, 0xb8342a, { y: apex + 0.92 * k, m: CLOTH }),
  ];
}

/** A round tower with a tall slate cap, two of which flank each gate. */
export function wallTowerParts(scale = 1): Parts {
  const k = stoneScale(scale);
  const top = 3.6 * scale;
  const radius = (y: number): number => 1.04 - (0.04 * y) / top;
  const drum = (r1: number, r0: number, from: number, high: number, color: number, m: number = STONE) =>
    coloredMesh(cylinderPrim(r1, r0, high, 12), color, { y: from + high / 2, m });
  const parts: Parts = [
    drum(1.14, 1.28, -0.06, 0.44 * k, mixColor(WALL_FILL, WALL_GRIME, 0.2), FIELD),
    drum(1.04, 1.14, 0.44 * k - 0.06, 0.18 * k, WALL_FILL, FIELD),
  ];
  // Four edges bound three drums, and each pass reads its own edge and the next. At scale 1 they
  // are 0.5, 1.296, 2.448 and 3.6; the lowest is hidden inside the footing, which reaches up to
  // 0.56.
  const heights = [0.5 * k, 0.36 * top, 0.68 * top, top];
  const colors = [
    mixColor(WALL_STONE, WALL_GRIME, 0.12),
    jitterColor(WALL_STONE, 55, 0.05),
    jitterColor(WALL_STONE, 59, 0.05),
  ];
  colors.forEach((color, i) => {
    const [from = 0, to = top] = heights.slice(i);
    parts.push(drum(radius(to), radius(from), from, to - from, color));
  });
  for (const y of [1.44 * scale, 2.6 * scale]) parts.push(drum(1.08, 1.08, y - 0.06 * k, 0.12 * k, WALL_CAP));

  // Distance from the axis to the middle of a face: for a twelve-sided drum of radius 1 it is cos
  // 15 degrees, about 0.966, and 0.012 is added. The angles of the slits are 15 plus multiples of
  // 30, where the faces have their middles; at a corner this radius would bury them.
  const flat = Math.cos(15 * DEGREE) + 0.012;
  for (const angle of [45, 135, 225, 315]) parts.push(...ringSet(arrowSlit(0.32 * k), angle * DEGREE, flat, 2 * scale));
  for (const angle of [15, 105, 195, 285]) {
    parts.push(...ringSet(arrowSlit(0.28 * k), angle * DEGREE, 0.99 * flat, 3 * scale));
  }
  for (let j = 0; j < 12; j++) {
    const corbels = [
      block(0.16, 0.18 * k, 0.2, WALL_STONE, 0.06, -0.32 * k, 0),
      block(0.3, 0.2 * k, 0.24, WALL_CAP, 0.13, -0.13 * k, 0),
    ];
    // One pair per face of the drum. The two step outward to 1.11 and 1.25, and the upper one ends
    // where the parapet begins, at 0.03 * k below the top.
    parts.push(...ringSet(corbels, (15 + 30 * j) * DEGREE, 0.97, top));
  }
  const parapet = top - 0.03 * k;
  parts.push(drum(1.24, 1.22, parapet, 0.46 * k, jitterColor(WALL_STONE, 61, 0.04)));
  for (let j = 0; j < 6; j++) {
    const slit = [block(0.06, 0.24 * k, 0.3, SLIT_DARK, 0, 0, 0, { m: 0 })];
    parts.push(...ringSet(slit, (15 + 60 * j) * DEGREE, 1.23 * Math.cos(15 * DEGREE), top + 0.22 * k));
  }
  const coping = parapet + 0.46 * k;
  parts.push(drum(1.3, 1.3, coping, 0.07 * k, WALL_CAP), ...towerRoof(coping + 0.07 * k, k));
  return parts;
}

// What the city view instances around the ring

export function wallSegmentGeometry(length: number, scale: number): BufferGeometry {
  const parts: Parts = [];
  wallBody(parts, length, scale, 1.8 * scale - 0.2 * stoneScale(scale));
  wallTop(parts, length, scale);
  return joinParts(parts);
}

/**
 * The gallery takes up the middle 72 percent of a segment's length and grows out from z -0.5 on
 * the field side. It is built around the same origin as the segment, so it fits one of equal
 * length and scale without being moved.
 */
export function wallMachGeometry(length: number, scale: number): BufferGeometry {
  const parts: Parts = [];
  const k = stoneScale(scale);
  machicolationGallery(parts, length * 0.72, 3, 1.8 * scale, -0.5, 0.62 * k);
  return joinParts(parts);
}

export const wallTowerGeometry = (scale: number): BufferGeometry => joinParts(wallTowerParts(scale));
