/*
 * Supplies the pieces from which the monument is assembled: bases, basin, flower bed, ornaments,
 * braziers, trophies and colonnade. Each builder returns new geometry, mostly around its own
 * origin with the ground at y = 0, and leaves the final place to the caller. Repeated pieces are
 * modelled once facing +x and spread over a circle with ringSet. The two raised bases also return
 * the height of their upper side, so that the caller can stack the next piece without knowing
 * their measures.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { roundShield, spearParts } from './arms';
import { hashPair, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { cylinderAt, flatNormals } from './kit/solids';
import { columnParts } from './kit/walls';
import {
  MONUMENT_BASE,
  MONUMENT_BRONZE,
  MONUMENT_CLOTH,
  MONUMENT_COLUMN,
  MONUMENT_DARK,
  MONUMENT_GEM_A,
  MONUMENT_GEM_B,
  MONUMENT_GEM_C,
  MONUMENT_GOLD,
  MONUMENT_LEAF,
  MONUMENT_LEAF_LIGHT,
  MONUMENT_LIGHT,
  MONUMENT_MARBLE,
  MONUMENT_RIPPLE,
  MONUMENT_STATUE,
  MONUMENT_STATUE_LIGHT,
  MONUMENT_STEP,
  MONUMENT_TRIM,
  MONUMENT_WATER,
} from './monumentcolors';
import { ringSet } from './towerdeck';
import { ringPoint } from './towerkit';

/** What stands around the monument. What has a front looks along +x. */

const { CLOTH, MARBLE, PLANK, STONE } = DETAIL_MAT;

/** A round slab and a flat ring, both standing on `y`. */
export const roundSlab = (radius: number, high: number, color: number, y: number, m: number = STONE): BufferGeometry =>
  drumAt(radius, radius, high, 28, color, 0, y + high / 2, 0, { m });
/**
 * The height goes to cylinderAt unchanged, whereas roundSlab adds half its thickness because
 * drumAt is placed by its middle. The default material differs too: marble here, stone there.
 */
export const ringSlab = (
  inner: number,
  outer: number,
  high: number,
  color: number,
  y: number,
  m: number = MARBLE,
): BufferGeometry => cylinderAt(inner, outer, high, color, { y, seg: 28, m });

interface Raised {
  /**
   * Only the field is readonly. The fountain's caller appends its own pieces to this list, so
   * every call has to return a fresh one.
   */
  readonly parts: BufferGeometry[];
  /** Height of its upper side, or of its water. */
  readonly top: number;
}

/**
 * The size is the radius of the lowest step; each further step is 0.15 higher and 0.2 narrower. A
 * size of 2.6 with three steps gives radii of 2.6, 2.4 and 2.2 and a top of 0.45. At least one
 * step is needed, since the paving takes its radius from the last.
 */
export function steppedBase(size: number, steps: number): Raised {
  const parts: BufferGeometry[] = [];
  for (let k = 0; k < steps; k++) {
    const radius = size - 0.2 * k;
    const edge = k === steps - 1 ? MONUMENT_TRIM : shadeColor(MONUMENT_BASE, 0.9);
    // The edge band begins 0.02 below the upper side of its step and stands 0.015 above it, hiding
    // the sharp rim.
    parts.push(
      roundSlab(radius, 0.15, jitterColor(k ? MONUMENT_STEP : MONUMENT_BASE, 5 * k, 0.03), 0.15 * k),
      ringSlab(radius - 0.02, radius + 0.02, 0.035, edge, 0.15 * k + 0.13, STONE),
    );
  }
  const top = 0.15 * steps;
  const radius = size - 0.2 * (steps - 1);
  parts.push(ringSlab(radius - 0.22, radius - 0.02, 0.025, MONUMENT_MARBLE, top));
  for (let k = 0; k < 8; k++) {
    // Centred at 0.55 of the radius and just as long, so a line runs from 0.275 to 0.825 of the
    // radius and stays clear of the marble ring.
    const line = [boxAt(0.55 * radius, 0.012, 0.035, shadeColor(MONUMENT_STEP, 0.93), 0, 0.006, 0)];
    parts.push(...ringSet(line, Math.PI / 8 + (k * Math.PI) / 4, 0.55 * radius, top));
  }
  return { parts, top };
}

export function fountainBasin(radius: number, y: number): Raised {
  // The wall is 0.36 high, so the water stays 0.08 below its upper side. The water slab is 0.01
  // wider than the opening and tucks into the wall, leaving no gap.
  const water = y + 0.28;
  const ripples = [[0.62, 0.66], [0.86, 0.89]] as const; // biome-ignore format: two rings
  const parts = [
    ringSlab(radius, radius + 0.2, 0.36, MONUMENT_MARBLE, y),
    ringSlab(radius - 0.04, radius + 0.26, 0.07, MONUMENT_TRIM, y + 0.36),
    roundSlab(radius + 0.01, 0.04, MONUMENT_WATER, water - 0.04, 0),
    ...ripples.map(([from, to]) => ringSlab(from * radius, to * radius, 0.012, MONUMENT_RIPPLE, water, 0)),
  ];
  for (let k = 0; k < 8; k++) {
    const block = [boxAt(0.16, 0.1, 0.16, MONUMENT_COLUMN, 0, 0, 0, { m: MARBLE })];
    // The blocks sit over the middle of the wall. The rim ends at 0.43 and a block is 0.1 high,
    // hence 0.48 for its centre.
    parts.push(...ringSet(block, Math.PI / 8 + (k * Math.PI) / 4, radius + 0.1, y + 0.48));
  }
  return { parts, top: water };
}

const BLOSSOMS = [0xe0505a, 0xf2d24a, 0xf4f0f4, 0xb070d8, 0xf08a3a] as const;

/**
 * The planting is inside the inner radius, on soil that ends at 0.18. Callers add the same 0.18 to
 * place the slab or plinth, so the two must change together.
 */
export function flowerRing(inner: number, outer: number, count: number): BufferGeometry[] {
  const parts = [
    cylinderAt(inner, outer, 0.24, MONUMENT_BASE, { seg: 16, m: STONE }),
    cylinderAt(inner - 0.02, outer + 0.03, 0.04, MONUMENT_TRIM, { y: 0.24, seg: 16, m: MARBLE }),
    drumAt(inner, inner, 0.18, 16, 0x6a4a30, 0, 0.09, 0, { m: DETAIL_MAT.SOIL }),
  ];
  for (let k = 0; k < count; k++) {
    // The distance from the wall varies with the index, so the plants do not form a perfect circle
    // yet a plant's place does not depend on the count of the others, apart from its angle.
    const [x, y, z] = ringPoint((2 * Math.PI * k) / count + 0.2, inner - 0.17 - 0.06 * hashPair(k, 2), 0.22);
    parts.push(
      ballAt(0.13, jitterColor(MONUMENT_LEAF, k, 0.12), x, y, z, { sy: 0.6 }),
      ballAt(0.065, BLOSSOMS[k % BLOSSOMS.length] ?? 0xffffff, x + 0.03, 0.3, z),
    );
  }
  return parts;
}

// Ornaments

export function reliefPanel(w: number, h: number, frame = MONUMENT_BRONZE): BufferGeometry[] {
  const blade = (tilt: number) =>
    boxAt(0.025, 0.62 * h, 0.05 * w, MONUMENT_STATUE_LIGHT, 0.035, 0.1 * h, 0, { rx: tilt });
  // Depths along x are staggered so that the layers do not fight for the same plane: the dark
  // panel ends at 0.025, the lines below at 0.035, the disc at 0.04 and the blades at 0.0475. The
  // back of the panel reaches 0.005 behind the origin and so sinks into the wall it hangs on.
  return [
    boxAt(0.03, h, w, MONUMENT_DARK, 0.01, 0, 0),
    ...SIDES.flatMap((side) => [
      boxAt(0.04, h + 0.04, 0.04, frame, 0.02, 0, (side * w) / 2),
      boxAt(0.04, 0.04, w, frame, 0.02, (side * h) / 2, 0),
    ]),
    drumAt(0.2 * w, 0.2 * w, 0.02, 12, MONUMENT_STATUE, 0.03, 0.1 * h, 0, { rz: -RIGHT_ANGLE }),
    ballAt(0.06 * w, MONUMENT_STATUE_LIGHT, 0.05, 0.1 * h, 0),
    blade(0.75),
    blade(-0.75),
    boxAt(0.02, 0.025, 0.6 * w, MONUMENT_STATUE_LIGHT, 0.025, -0.32 * h, 0),
    boxAt(0.02, 0.025, 0.4 * w, MONUMENT_STATUE_LIGHT, 0.025, -0.32 * h - 0.06, 0),
  ];
}

export function laurelWreath(r: number, gilded = false): BufferGeometry[] {
  // A three.js torus lies in the xy plane; the quarter turn makes it face +x.
  const ring = new TorusGeometry(r, 0.2 * r, 5, 14).rotateY(RIGHT_ANGLE);
  const leaf = (k: number) => {
    const angle = (k * Math.PI) / 4 + 0.3;
    const color = gilded ? MONUMENT_BRONZE : MONUMENT_LEAF_LIGHT;
    // A turn of -angle alone would lay the long side of the leaf along the ring. The further 0.5
    // radians makes its tip stand off.
    return ballAt(0.2 * r, color, 0.06 * r, 1.1 * r * Math.sin(angle), 1.1 * r * Math.cos(angle), {
      sx: 0.6,
      sy: 1.5,
      rx: -angle - 0.5,
    });
  };
  return [
    coloredMesh(ring, gilded ? MONUMENT_GOLD : MONUMENT_LEAF),
    ...[0, 1, 2, 3, 4, 5, 6, 7].map(leaf),
    ...SIDES.map((side) =>
      boxAt(0.04, 0.7 * r, 0.18 * r, MONUMENT_CLOTH, 0.02, -1.45 * r, 0.14 * r * side, { rx: -0.3 * side, m: CLOTH }),
    ),
    ballAt(0.16 * r, MONUMENT_CLOTH, 0.05, -r, 0),
  ];
}

/** A square of metal on its corner, facing +x. */
export const diamond = (size: number, color: number, x: number, y: number, z = 0): BufferGeometry =>
  boxAt(0.02, size, size, color, x, y, z, { rx: Math.PI / 4 });

export function bannerStandard(h: number, w: number, color: number, emblem = MONUMENT_GOLD): BufferGeometry[] {
  const cloth = 0.48 * h;
  const bar = h - 0.1;
  // The cloth hangs down from the bar. For a height of 2.4 the bar is at 2.3 and the cloth 1.152
  // long, so its middle is at 1.724. The two flattened cones below, each half as wide as the
  // cloth, overlap it by 0.01 and form the swallowtail.
  const middle = bar - cloth / 2;
  return [
    drumAt(0.18, 0.22, 0.12, 8, MONUMENT_BASE, 0, 0.06, 0, { m: STONE }),
    drumAt(0.03, 0.04, h, 6, 0x4a3a2a, 0, h / 2, 0, { m: PLANK }),
    coneAt(0.06, 0.18, 5, MONUMENT_GOLD, 0, h + 0.12, 0),
    ballAt(0.05, MONUMENT_GOLD, 0, h, 0),
    drumAt(0.022, 0.022, w + 0.14, 6, MONUMENT_GOLD, 0.04, bar, 0, { rx: RIGHT_ANGLE }),
    boxAt(0.03, cloth, w, color, 0.05, middle, 0, { m: CLOTH }),
    ...SIDES.flatMap((side) => [
      coneAt(w / 4, 0.26, 4, color, 0.05, middle - cloth / 2 - 0.12, (side * w) / 4, {
        rx: Math.PI,
        sx: 0.1,
        m: CLOTH,
      }),
      boxAt(0.034, cloth, 0.03, MONUMENT_GOLD, 0.05, middle, side * (w / 2 - 0.015)),
    ]),
    boxAt(0.036, 0.05, w, MONUMENT_GOLD, 0.05, bar - 0.06, 0),
    diamond(0.36 * w, emblem, 0.062, middle + 0.02),
  ];
}

// Braziers full of gems

function gemCluster(size: number, tall = 1): BufferGeometry[] {
  // Heights are given for a size of 0.3 and scaled from there. The brazier's 0.27 with a stretch
  // of 1.05 makes the tallest crystal about 0.59 high.
  const high = (0.62 * tall * size) / 0.3;
  const parts = [
    drumAt(0.9 * size, 0.9 * size, 0.04, 8, MONUMENT_GEM_A, 0, 0.02, 0),
    coneAt(0.52 * size, high, 7, MONUMENT_GEM_C, 0, high / 2, 0),
    coneAt(0.3 * size, 0.8 * high, 6, MONUMENT_GEM_A, 0.04 * size, 0.4 * high, 0.1 * size, { rz: -0.12 }),
  ];
  for (let k = 0; k < 4; k++) {
    const tip = ((0.3 + 0.12 * (k % 2)) * tall * size) / 0.3;
    // The shard leans towards +x, which ringSet turns into outwards, so the cluster opens like a
    // crown.
    const shard = coneAt(0.38 * size, tip, 5, k % 2 ? MONUMENT_GEM_B : MONUMENT_GEM_C, 0, tip / 2, 0, { rz: -0.3 });
    parts.push(...ringSet([shard], (k * Math.PI) / 2 + 0.4, 0.45 * size, 0));
  }
  // Flat normals keep the facets crisp; smoothed ones would make the crystals look round.
  return parts.map(flatNormals);
}

export function tripodBrazier(k = 1, gilded = false): BufferGeometry[] {
  // The bowl's drum reaches from 0.08 below this height to 0.14 above it, times k. The legs end at
  // its underside and the upper hoop lies on its rim, so these offsets belong together.
  const bowl = 0.95 * k;
  const metal = gilded ? MONUMENT_GOLD : MONUMENT_BRONZE;
  const hoopAt = (radius: number, y: number) =>
    coloredMesh(new TorusGeometry(radius, 0.022 * k, 4, 14).rotateX(RIGHT_ANGLE), metal, { y });
  return [
    ...[30, 150, 270].flatMap((degrees) => {
      const angle = (degrees * Math.PI) / 180;
      const foot = ringPoint(angle, 0.3 * k, 0.03 * k);
      return [
        tubeBetween(foot, ringPoint(angle, 0.1 * k, bowl - 0.08 * k), 0.03 * k, 0.022 * k, IRON_COLOR, 4),
        ballAt(0.045 * k, metal, ...foot),
      ];
    }),
    hoopAt(0.17 * k, 0.45 * bowl),
    drumAt(0.3 * k, 0.12 * k, 0.22 * k, 12, MONUMENT_DARK, 0, bowl + 0.03 * k, 0),
    hoopAt(0.3 * k, bowl + 0.14 * k),
    ...placeParts(gemCluster(0.27 * k, 1.05), { y: bowl + 0.1 * k }),
  ];
}

/** A low bowl of gems on a short column, where later the braziers stand. */
export const frontStand = (size: number): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.34, 0.08, 0.34, MONUMENT_BASE, 0, 0.04, 0, { m: STONE }),
      drumAt(0.09, 0.12, 0.3, 8, MONUMENT_COLUMN, 0, 0.23, 0, { m: MARBLE }),
      drumAt(0.2, 0.1, 0.1, 10, MONUMENT_BRONZE, 0, 0.43, 0),
      ...placeParts(gemCluster(0.15, 0.9), { y: 0.46 }),
    ],
    { s: size },
  );

// Trophies

const TROPHY_FLAGS = [0x34508a, 0x3a7a46, 0x6a3a8a] as const;
/**
 * Picked by the same index as the flags. Stands 0 and 2 share a shield colour but differ in their
 * flag.
 */
const TROPHY_SHIELDS = [MONUMENT_CLOTH, 0x3a6ab0, MONUMENT_CLOTH] as const;

/** Captured arms on a pedestal. */
export function trophyStand(k: number, helmet: boolean, withBase = true): BufferGeometry[] {
  // Upper side of the pedestal, whose last slab is centred at 0.67 and 0.1 thick. Without a
  // pedestal the arms start at the ground.
  const foot = withBase ? 0.72 : 0;
  const flag = TROPHY_FLAGS[k % 3] ?? TROPHY_FLAGS[0];
  const lean = 0.5;
  const top = foot + 1.35 * Math.cos(lean);
  // Finds the tip of the spear that starts at z = 0.3 and leans across: 0.3 - 0.647 is -0.347. A
  // further 0.2 puts the flag, 0.36 wide, just beyond the shaft. Length and lean must match the
  // spears below.
  const z = 0.3 - 1.35 * Math.sin(lean) - 0.2;
  const parts = [
    ...SIDES.flatMap((side) =>
      placeParts(spearParts(1.35, 0xd8dce0), { x: -0.08, y: foot, z: 0.3 * side, rx: -lean * side }),
    ),
    boxAt(0.025, 0.4, 0.36, flag, -0.08, top - 0.3, z, { m: CLOTH }),
    ...SIDES.map((side) =>
      coneAt(0.09, 0.14, 4, flag, -0.08, top - 0.56, z + 0.09 * side, { rx: Math.PI, sx: 0.12, m: CLOTH }),
    ),
    diamond(0.12, MONUMENT_GOLD, -0.062, top - 0.3, z),
    drumAt(0.1, 0.14, 0.14, 6, MONUMENT_DARK, 0, foot + 0.07, 0),
    ...placeParts(roundShield(0.3, TROPHY_SHIELDS[k % 3] ?? MONUMENT_CLOTH, MONUMENT_GOLD), { y: foot + 0.36 }),
  ];
  if (withBase) {
    parts.push(
      boxAt(0.6, 0.12, 0.6, MONUMENT_BASE, 0, 0.06, 0, { m: STONE }),
      boxAt(0.48, 0.5, 0.48, MONUMENT_MARBLE, 0, 0.37, 0, { m: MARBLE }),
      boxAt(0.02, 0.26, 0.3, MONUMENT_DARK, 0.245, 0.37, 0),
      diamond(0.11, MONUMENT_GOLD, 0.255, 0.37),
      boxAt(0.58, 0.1, 0.58, MONUMENT_TRIM, 0, 0.67, 0, { m: MARBLE }),
    );
  }
  if (helmet) {
    parts.push(
      drumAt(0.03, 0.03, 0.3, 5, MONUMENT_DARK, -0.04, foot + 0.58, 0),
      coloredMesh(domePrim(0.17), 0xb8bcc4, { y: foot + 0.7, sy: 1.15 }),
      drumAt(0.17, 0.15, 0.04, 10, 0xa0a4ac, 0, foot + 0.69, 0),
      boxAt(0.3, 0.1, 0.04, MONUMENT_CLOTH, 0, foot + 0.92, 0),
      boxAt(0.03, 0.16, 0.03, 0xb8bcc4, 0.17, foot + 0.7, 0),
    );
  }
  return parts;
}

// The colonnade behind the statue

const ARC_FROM = (126 * Math.PI) / 180;
/**
 * From 126 degrees this reaches 234, so its middle is at 180, straight behind a statue that looks
 * along +x.
 */
const ARC = (108 * Math.PI) / 180;

export function colonnadeArc(r: number, y: number, columns: number, level: number): BufferGeometry[] {
  // Underside of the beam. Here columns is the height of a column, not how many there are; they
  // stand on two courses that are 0.22 high together.
  const beam = y + 0.22 + columns;
  // Ring sectors count from +z toward +x, places on the circle from +x toward +z.
  const arc = ARC + 0.16;
  // A place at angle a on the circle is 90 degrees minus a for a ring sector, so the far end at
  // 234 becomes the start at -144. The 0.08 radians added at either end let the masonry reach past
  // the outer columns.
  const sector = (inner: number, outer: number, high: number, color: number, at: number, m: number = MARBLE) =>
    cylinderAt(r + inner, r + outer, high, color, {
      y: at,
      seg: 12,
      m,
      arc,
      start: RIGHT_ANGLE - ARC_FROM - ARC - 0.08,
    });
  const parts = [
    sector(-0.3, 0.26, 0.14, MONUMENT_BASE, y, STONE),
    sector(-0.24, 0.2, 0.08, MONUMENT_TRIM, y + 0.14),
    sector(0.02, 0.2, 0.62, MONUMENT_MARBLE, y + 0.22),
    sector(-0.12, 0.22, 0.06, MONUMENT_TRIM, y + 0.84),
    sector(-0.16, 0.16, 0.14, MONUMENT_TRIM, beam),
    sector(-0.13, 0.13, 0.14, MONUMENT_DARK, beam + 0.14),
    sector(-0.2, 0.2, 0.08, MONUMENT_MARBLE, beam + 0.28),
  ];
  // Places count columns from 0 to 4, 27 degrees apart, and fractions fall between them: 0.5 is
  // the middle of the first gap, at 139.5 degrees.
  const angleOf = (place: number) => ARC_FROM + (ARC * place) / 4;
  for (let k = 0; k < 5; k++) {
    const column = columnParts(columns, 0.13, MONUMENT_COLUMN, { cap: MONUMENT_TRIM, base: MONUMENT_TRIM, m: MARBLE });
    parts.push(...ringSet(column, angleOf(k), r, y + 0.22));
  }
  /** They hang on the inside and look at the statue. */
  const inside = (parts2: BufferGeometry[], place: number, at: number, out = 0.17) =>
    ringSet(placeParts(parts2, { ry: Math.PI }), angleOf(place), r - out, at);
  for (const place of [0.5, 3.5]) {
    const cloth = [
      boxAt(0.025, 0.7, 0.4, MONUMENT_CLOTH, 0, -0.35, 0, { m: CLOTH }),
      coneAt(0.2, 0.2, 4, MONUMENT_CLOTH, 0, -0.79, 0, { rx: Math.PI, sx: 0.07, m: CLOTH }),
      drumAt(0.02, 0.02, 0.48, 6, MONUMENT_GOLD, 0, 0, 0, { rx: RIGHT_ANGLE }),
      diamond(0.16, MONUMENT_GOLD, 0.016, -0.34),
    ];
    parts.push(...inside(cloth, place, beam + 0.02));
  }
  if (level >= 9) {
    // Places run from 0.25 to 3.75 in halves, which puts two diamonds in each gap and none in
    // front of a column.
    for (let k = 0; k < 8; k++)
      parts.push(...inside([diamond(0.08, MONUMENT_GOLD, 0, 0)], 0.25 + k / 2, beam + 0.21, 0.135));
    for (const k of [1, 2, 3]) {
      const light = [drumAt(0.04, 0.07, 0.1, 6, MONUMENT_GOLD, 0, 0.05, 0), ballAt(0.08, MONUMENT_LIGHT, 0, 0.17, 0)];
      // The beam's three layers end 0.36 above its underside, so the lamps stand on top, over the
      // inner columns.
      parts.push(...ringSet(light, angleOf(k), r, beam + 0.36));
    }
  }
  return parts;
}

/** An obelisk with a golden tip, for the far corners of the plot. */
export const cornerPiece = (high: number): BufferGeometry[] => [
  boxAt(0.5, 0.16, 0.5, MONUMENT_BASE, 0, 0.08, 0, { m: STONE }),
  boxAt(0.4, 0.26, 0.4, MONUMENT_MARBLE, 0, 0.29, 0, { m: MARBLE }),
  boxAt(0.46, 0.06, 0.46, MONUMENT_TRIM, 0, 0.45, 0, { m: MARBLE }),
  flatNormals(
    drumAt(0.13, 0.21, high - 0.8, 4, MONUMENT_COLUMN, 0, 0.48 + (high - 0.8) / 2, 0, { ry: Math.PI / 4, m: MARBLE }),
  ),
  flatNormals(coneAt(0.135, 0.32, 4, MONUMENT_GOLD, 0, high - 0.16, 0, { ry: Math.PI / 4 })),
  ...[0, 1, 2, 3].flatMap((k) => ringSet([diamond(0.13, MONUMENT_GOLD, 0, 0)], k * RIGHT_ANGLE, 0.205, 0.29)),
];
