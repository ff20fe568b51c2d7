/*
 * Builds small outdoor props from coloured primitives and returns each as a flat list of
 * geometries that a building can spread into its own parts. A prop is usually modelled around the
 * origin with its foot at height 0, and a last placeParts call turns, scales and moves the whole,
 * so the offsets inside it do not depend on where it stands. barrel and crate are modelled around
 * their centres instead and lifted at the end, and lampPost joins a post to a lantern that has
 * already placed itself. No state is kept between calls; varied shades take their seeds from loop
 * counters, fixed numbers or the position.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  type Placement,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
} from '../kit';
import {
  BRASS_COLOR,
  GOLD_COLOR,
  hashPair,
  IRON_COLOR,
  jitterColor,
  shadeColor,
  TIMBER_COLOR,
  WOOD_COLOR,
} from './kit/color';
import { gableRoof } from './kit/roofs';
import { flatNormals } from './kit/solids';

/** What stands about in yards and before doors. Things with a spot stand there on the ground. */

const { CLOTH, GLASS, LOG, PLANK, STONE, THATCH } = DETAIL_MAT;
const IRON_DARK = 0x2a2a30;

// Goods

interface BarrelOptions {
  r?: number;
  h?: number;
  color?: number;
  /**
   * Height of the surface beneath the barrel, not of its centre; the top of a crate can be given
   * here to stack on it.
   */
  y?: number;
  /**
   * Tips the axis from upright to along x, which also changes the resting height from h / 2 to r.
   */
  lying?: boolean;
  /** Turns a lying barrel. */
  ry?: number;
}

/**
 * The bulge comes from a shorter, wider cylinder around the middle of a full-height one. There is
 * one lid, at the upper end, and it faces -x once the barrel lies with `ry` 0.
 */
export function barrel(
  x: number,
  z: number,
  { r = 0.24, h = 0.55, color = 0x8a5a33, y = 0, lying = false, ry = 0 }: BarrelOptions = {},
): BufferGeometry[] {
  const parts = [
    coloredMesh(cylinderPrim(0.9 * r, 0.9 * r, h, 10), color, { m: PLANK }),
    coloredMesh(cylinderPrim(r, r, 0.55 * h, 10), color, { m: PLANK }),
    coloredMesh(cylinderPrim(0.82 * r, 0.82 * r, 0.02, 10), shadeColor(color, 0.8), { y: h / 2 }),
    ...[-0.36, 0, 0.36].map((up) => {
      // The middle hoop has to clear the belly of radius r. The outer two sit at 0.36 h, past the
      // belly's end at 0.275 h, and need only clear the body of 0.9 r.
      const hoop = up ? 0.96 * r : 1.03 * r;
      return coloredMesh(cylinderPrim(hoop, hoop, 0.04, 10), 0x3a3434, { y: up * h });
    }),
  ];
  // Two nested calls fix the order: tip first, then turn about the upright axis. The result is
  // dropped, so this counts on placeParts changing the very geometries it is given.
  if (lying) placeParts(placeParts(parts, { rz: RIGHT_ANGLE }), { ry });
  // With the default sizes the centre is lifted by 0.275 when standing and by 0.24 when lying.
  return placeParts(parts, { x, y: y + (lying ? r : h / 2), z });
}

export function crate(
  x: number,
  z: number,
  size = 0.45,
  { color = 0xa8783e, y = 0, ry = 0 }: { color?: number; y?: number; ry?: number } = {},
): BufferGeometry[] {
  const batten = shadeColor(color, 0.72);
  const b = 0.12 * size;
  // Centre line of the battens, chosen so that their outer faces lie exactly at size / 2. For size
  // 0.45, b is 0.054 and e is 0.198, and 0.198 + 0.027 gives 0.225; the core ends at 0.2115, so
  // the battens stand proud of it.
  const e = (size - b) / 2;
  const parts = [coloredMesh(boxPrim(0.94 * size, 0.94 * size, 0.94 * size), color, { m: PLANK })];
  // Each pair of signs picks one edge along each axis, so the four passes cover all twelve edges
  // once.
  for (const p of [-e, e]) {
    for (const q of [-e, e]) {
      parts.push(
        coloredMesh(boxPrim(size, b, b), batten, { y: p, z: q }),
        coloredMesh(boxPrim(b, size, b), batten, { x: p, z: q }),
        coloredMesh(boxPrim(b, b, size), batten, { x: p, y: q }),
      );
    }
  }
  return placeParts(parts, { x, y: y + size / 2, z, ry });
}

export function sack(
  x: number,
  z: number,
  { color = 0xb89c70, s = 1, y = 0, ry = 0 }: { color?: number; s?: number; y?: number; ry?: number } = {},
): BufferGeometry[] {
  // Body, neck, tie and opening are stacked along y. The last cone is turned over by half a turn,
  // so the cloth widens again above the tie and ends at 0.545.
  return placeParts(
    [
      coloredMesh(spherePrim(0.2, 9, 6), color, { y: 0.17, sx: 1.08, sy: 0.92, sz: 0.86, m: CLOTH }),
      coloredMesh(cylinderPrim(0.07, 0.15, 0.16, 8), color, { y: 0.36, m: CLOTH }),
      coloredMesh(cylinderPrim(0.062, 0.062, 0.035, 7), shadeColor(color, 0.6), { y: 0.43 }),
      coloredMesh(conePrim(0.11, 0.11, 7), shadeColor(color, 1.06), { y: 0.49, rx: Math.PI, m: CLOTH }),
    ],
    { x, y, z, ry, s },
  );
}

/** Two full sacks lying, a third across them. */
export function sackHeap(x: number, z: number, ry: number, color = 0xc8a868): BufferGeometry[] {
  // The tied end is modelled at x 0.29 and then placed with the same `at` as the body, so it
  // follows the sack's turn. The stretch belongs to the body alone; if it were put into `at`, it
  // would distort the end as well.
  const lying = (seed: number, at: Placement) => [
    coloredMesh(spherePrim(0.19, 9, 6), jitterColor(color, seed, 0.08), {
      ...at,
      sx: 1.35,
      sy: 0.68,
      sz: 0.9,
      m: CLOTH,
    }),
    ...placeParts([coloredMesh(conePrim(0.08, 0.12, 6), shadeColor(color, 0.85), { x: 0.29, rz: RIGHT_ANGLE })], at),
  ];
  // The third sack's underside is near 0.20 while the lower two reach about 0.25, so it sinks into
  // them and leaves no gap.
  return placeParts(
    [
      ...lying(1, { y: 0.12, z: -0.18, ry: 0.1 }),
      ...lying(2, { y: 0.12, z: 0.18, ry: -0.15 }),
      ...lying(3, { x: -0.03, y: 0.33, ry: 0.5 }),
    ],
    { x, z, ry },
  );
}

/** A bound bale, 0.4 high. */
export function cargoStack(x: number, z: number, ry: number): BufferGeometry[] {
  // The two straw boxes overlap on purpose: the darker one is wider and longer, the lighter one
  // 0.02 higher, so the lighter shows on top and the other around the sides. The bands exceed both
  // in width and height to stay visible.
  const straw = 0xd0ae5c;
  return placeParts(
    [
      coloredMesh(boxPrim(0.4, 0.38, 0.62), jitterColor(straw, 10 * x + z, 0.06), { y: 0.19, m: THATCH }),
      coloredMesh(boxPrim(0.34, 0.4, 0.56), shadeColor(straw, 1.08), { y: 0.2, m: THATCH }),
      ...[-0.17, 0.17].map((along) => coloredMesh(boxPrim(0.42, 0.41, 0.035), 0x7a5a34, { y: 0.2, z: along })),
    ],
    { x, z, ry },
  );
}

/** Logs along z, `count` in the lowest row and one less in each above. */
export function logPile(x: number, z: number, length: number, count = 3, rows = 3): BufferGeometry[] {
  const r = 0.085;
  const parts: BufferGeometry[] = [];
  // The smaller of the two limits stops the pile at a single log; a higher row would have none.
  // Count 3 with 3 rows gives 3 + 2 + 1 logs.
  for (let row = 0; row < Math.min(count, rows); row++) {
    for (let k = 0; k < count - row; k++) {
      // Each row is centred on its own, which shifts it by one radius against the row below: three
      // logs lie at -0.17, 0 and 0.17, the next two at -0.085 and 0.085. A rise of 1.74 r, close
      // to the square root of 3, lets round logs rest in those gaps.
      const spot = { x: (k - (count - row - 1) / 2) * 2 * r, y: r + row * 1.74 * r };
      const seed = 5 * row + k;
      // The pale core takes this same length plus 0.012, so it shows 0.006 beyond the bark at both
      // ends as the cut face.
      const long = length * (0.94 + 0.06 * hashPair(seed, 1));
      parts.push(
        coloredMesh(cylinderPrim(r, r, long, 8).rotateX(RIGHT_ANGLE), jitterColor(0x7a5432, seed, 0.12), {
          ...spot,
          m: LOG,
        }),
        coloredMesh(
          cylinderPrim(0.76 * r, 0.76 * r, long + 0.012, 8).rotateX(RIGHT_ANGLE),
          jitterColor(0xcfa468, seed, 0.08),
          spot,
        ),
      );
    }
  }
  return placeParts(parts, { x, z });
}

// Light

export function lanternParts(x: number, y: number, z: number, glow = 0xffd070, scale = 1): BufferGeometry[] {
  // Here y is the underside of the lantern, and the ring on top ends near 0.4 times the scale
  // above it. The four-sided roof is turned by an eighth so that its edges run parallel to the
  // square base; its radius of 0.1 then gives a half width of 0.07, the same as the base.
  const parts = [
    coloredMesh(boxPrim(0.14, 0.03, 0.14), IRON_DARK, { y: 0.015 }),
    coloredMesh(boxPrim(0.1, 0.18, 0.1), glow, { y: 0.12, m: GLASS }),
    flatNormals(coloredMesh(conePrim(0.1, 0.12, 4), IRON_DARK, { y: 0.28, ry: Math.PI / 4 })),
    coloredMesh(new TorusGeometry(0.03, 0.008, 4, 8), IRON_DARK, { y: 0.36 }),
  ];
  for (const px of [-0.06, 0.06]) {
    for (const pz of [-0.06, 0.06])
      parts.push(coloredMesh(boxPrim(0.02, 0.2, 0.02), IRON_DARK, { x: px, y: 0.12, z: pz }));
  }
  return placeParts(parts, { x, y, z, s: scale });
}

export function torchPost(x: number, z: number, scale = 1, flame = 0xff7a20): BufferGeometry[] {
  // `flame` colours the outer cone only; the inner one stays yellow. The outer cone starts at
  // 0.975, below the bowl's rim at 1.01, so no gap shows under the fire.
  return placeParts(
    [
      coloredMesh(cylinderPrim(0.22, 0.28, 0.14, 8), 0x7a746a, { y: 0.07, m: STONE }),
      coloredMesh(cylinderPrim(0.06, 0.1, 0.7, 6), IRON_COLOR, { y: 0.48 }),
      coloredMesh(cylinderPrim(0.3, 0.14, 0.22, 8), 0x2a2a2e, { y: 0.9 }),
      coloredMesh(new TorusGeometry(0.3, 0.03, 5, 12).rotateX(RIGHT_ANGLE), BRASS_COLOR, { y: 1 }),
      coloredMesh(conePrim(0.24, 0.55, 7), flame, { y: 1.25, m: GLASS }),
      coloredMesh(conePrim(0.12, 0.38, 7), 0xffd860, { y: 1.2, m: GLASS }),
    ],
    { x, z, s: scale },
  );
}

/** An iron post with a lantern on top, `height` in all. */
export function lampPost(x: number, z: number, height: number, light = 0xffd070): BufferGeometry[] {
  // Height of the lantern's foot: a post for height 1.7 ends at 1.4. The lantern is added outside
  // placeParts because lanternParts already moves itself to x and z, and a second move would
  // double them.
  const post = height - 0.3;
  return [
    ...placeParts(
      [
        coloredMesh(cylinderPrim(0.1, 0.13, 0.12, 8), 0x7a746a, { y: 0.06, m: STONE }),
        coloredMesh(cylinderPrim(0.03, 0.045, post, 6), IRON_COLOR, { y: post / 2 }),
        coloredMesh(cylinderPrim(0.05, 0.05, 0.05, 8), IRON_COLOR, { y: 0.32 * height }),
        coloredMesh(cylinderPrim(0.075, 0.03, 0.06, 8), IRON_COLOR, { y: post - 0.02 }),
      ],
      { x, z },
    ),
    ...lanternParts(x, post, z, light, 0.95),
  ];
}

// Green

export function bush(x: number, z: number, scale = 1, color = 0x4a8a3a, flower?: number): BufferGeometry[] {
  const parts = [
    coloredMesh(spherePrim(0.32, 9, 6), color, { y: 0.24, sy: 0.85 }),
    coloredMesh(spherePrim(0.24, 8, 5), jitterColor(color, 10 * x + z, 0.12), { x: 0.22, y: 0.2, z: 0.12 }),
    coloredMesh(spherePrim(0.22, 8, 5), jitterColor(color, 10 * z - x, 0.12), { x: -0.18, y: 0.18, z: -0.16 }),
  ];
  // Compared with undefined so that a black flower, colour 0, still counts as given.
  if (flower !== undefined) {
    for (let k = 0; k < 5; k++) {
      // Steps of 2.4 radians, near the golden angle, scatter the blossoms without lining them up,
      // and odd ones sit higher.
      const at = { x: 0.24 * Math.cos(2.4 * k), y: k % 2 ? 0.42 : 0.32, z: 0.24 * Math.sin(2.4 * k) };
      parts.push(coloredMesh(spherePrim(0.05, 5, 4), flower, at));
    }
  }
  return placeParts(parts, { x, z, s: scale });
}

export function pottedPlant(x: number, z: number, scale = 1, pot = 0xa86a3a, leaf = 0x4a8a3a): BufferGeometry[] {
  return placeParts(
    [
      coloredMesh(cylinderPrim(0.16, 0.11, 0.24, 8), pot, { y: 0.12 }),
      coloredMesh(cylinderPrim(0.18, 0.18, 0.05, 8), shadeColor(pot, 0.85), { y: 0.24 }),
      coloredMesh(spherePrim(0.2, 8, 6), leaf, { y: 0.42, sy: 1.1 }),
      coloredMesh(spherePrim(0.13, 7, 5), shadeColor(leaf, 1.15), { x: 0.09, y: 0.55, z: 0.06 }),
      coloredMesh(spherePrim(0.12, 7, 5), shadeColor(leaf, 0.88), { x: -0.1, y: 0.36, z: -0.1 }),
    ],
    { x, z, s: scale },
  );
}

/** About 1.7 high at scale 1. */
export function smallTree(x: number, z: number, scale = 1, leaf = 0x5a9a3a): BufferGeometry[] {
  // Shade factors grow toward the top, from 0.9 for the big lower ball to 1.12 for the highest, as
  // if lit from above.
  const crown = (r: number, shade: number, at: Placement) =>
    coloredMesh(spherePrim(r, 9, 7), shadeColor(leaf, shade), at);
  return placeParts(
    [
      coloredMesh(cylinderPrim(0.05, 0.09, 0.8, 6), 0x6a4a2c, { y: 0.4, m: LOG }),
      crown(0.42, 0.9, { y: 0.98, sy: 0.88 }),
      crown(0.3, 1.04, { x: 0.2, y: 1.2, z: 0.12 }),
      crown(0.28, 0.97, { x: -0.2, y: 1.14, z: -0.12 }),
      crown(0.25, 1.12, { x: -0.02, y: 1.44, z: 0.04 }),
    ],
    { x, z, s: scale },
  );
}

// Yard

export function picketFence(
  x: number,
  z: number,
  length: number,
  height = 0.6,
  color = WOOD_COLOR,
  axis: 'x' | 'z' = 'z',
  pointed = false,
): BufferGeometry[] {
  // Spacing is rounded to fit the length: 3 long gives 6 plain pickets or 15 pointed ones. At
  // least two are needed, since the next step divides by pickets - 1.
  const pickets = Math.max(2, Math.round(length / (pointed ? 0.22 : 0.6)) + 1);
  const parts: BufferGeometry[] = [];
  for (let k = 0; k < pickets; k++) {
    // Runs from -length / 2 to length / 2, so a picket stands at both ends and (x, z) is the
    // middle of the fence.
    const along = (k / (pickets - 1) - 0.5) * length;
    const shade = jitterColor(color, 3 * k, 0.08);
    parts.push(coloredMesh(boxPrim(0.07, height, 0.07), shade, { y: height / 2, z: along, m: PLANK }));
    if (pointed)
      parts.push(coloredMesh(conePrim(0.05, 0.1, 4), shade, { y: height + 0.05, z: along, ry: Math.PI / 4 }));
  }
  for (const up of [0.35, 0.78])
    parts.push(coloredMesh(boxPrim(0.04, 0.05, length), shadeColor(color, 0.9), { y: up * height, m: PLANK }));
  // The fence is modelled along z; the axis only decides this last turn.
  return placeParts(parts, { x, z, ry: axis === 'x' ? RIGHT_ANGLE : 0 });
}

/** A pole with a rippling flag toward +z. */
export function pennantPole(
  x: number,
  y: number,
  z: number,
  cloth: number,
  height = 1.6,
  flag = 0.6,
): BufferGeometry[] {
  // The cloth's drop follows the pole's height but stops at 0.5, which is reached at a height of
  // about 1.67.
  const strip = Math.min(0.5, 0.3 * height);
  // Centre of the cloth, leaving 0.08 of bare pole above it. A height of 1.6 gives a strip of 0.48
  // and a centre at 1.28. The strips shift sideways along a sine, and the tip uses sin(4.2), the
  // shift of the last strip at 1.4 * 3, so the two join.
  const hang = height - strip / 2 - 0.08;
  return placeParts(
    [
      coloredMesh(cylinderPrim(0.035, 0.045, height, 6), 0x4a4a52, { y: height / 2 }),
      coloredMesh(spherePrim(0.06, 7, 5), GOLD_COLOR, { y: height + 0.04 }),
      ...[0, 1, 2, 3].map((k) =>
        coloredMesh(boxPrim(0.03, strip, flag / 4), jitterColor(cloth, 3 * k, 0.06), {
          x: 0.04 * Math.sin(1.4 * k),
          y: hang,
          z: 0.06 + ((k + 0.5) * flag) / 4,
          m: CLOTH,
        }),
      ),
      coloredMesh(conePrim(strip / 2, 0.22, 3).rotateX(RIGHT_ANGLE), cloth, {
        x: 0.04 * Math.sin(4.2),
        y: hang,
        z: 0.06 + flag + 0.1,
        sx: 0.1,
        m: CLOTH,
      }),
    ],
    { x, y, z },
  );
}

/** Along z at `ry` 0, its front toward +x. */
export function bench(x: number, z: number, length: number, ry = 0, color = WOOD_COLOR): BufferGeometry[] {
  // Distance of each leg from the middle. The length has to exceed 0.24, or the legs would swap
  // sides and the bar between them would have no length.
  const leg = length / 2 - 0.12;
  return placeParts(
    [
      coloredMesh(boxPrim(0.14, 0.045, length), color, { x: 0.075, y: 0.34, m: PLANK }),
      coloredMesh(boxPrim(0.14, 0.045, length), shadeColor(color, 0.94), { x: -0.075, y: 0.34, m: PLANK }),
      ...[-leg, leg].map((along) =>
        coloredMesh(boxPrim(0.24, 0.32, 0.06), TIMBER_COLOR, { y: 0.16, z: along, m: PLANK }),
      ),
      coloredMesh(boxPrim(0.05, 0.06, 2 * leg), TIMBER_COLOR, { y: 0.16, m: PLANK }),
    ],
    { x, z, ry },
  );
}

export function wellParts(x: number, z: number, scale = 1, roof = 0x8a4a2a): BufferGeometry[] {
  // The scale goes into each measure here instead of the last placeParts call, so the roof's
  // overhang of 0.08 keeps its size at any scale.
  const n = scale;
  const parts: BufferGeometry[] = [];
  for (let k = 0; k < 10; k++) {
    // The stone's own turn by -angle points its x side outward. At scale 1 the centres are about
    // 0.25 apart for stones 0.24 wide, which closes the ring.
    const angle = (k / 10) * Math.PI * 2;
    parts.push(
      coloredMesh(boxPrim(0.2, 0.5, 0.24), jitterColor(0x9a948a, k, 0.1), {
        x: 0.4 * n * Math.cos(angle),
        y: 0.25 * n,
        z: 0.4 * n * Math.sin(angle),
        ry: -angle,
        s: n,
        m: STONE,
      }),
    );
  }
  // The water's radius of 0.34 reaches past the stones' inner faces at 0.3, so its rim is hidden;
  // it lies 0.1 below their top.
  parts.push(coloredMesh(cylinderPrim(0.34 * n, 0.34 * n, 0.02, 10), 0x2a4a6a, { y: 0.4 * n }));
  for (const side of [-0.45, 0.45])
    parts.push(coloredMesh(boxPrim(0.08 * n, 1.1 * n, 0.08 * n), WOOD_COLOR, { y: 0.75 * n, z: side * n, m: PLANK }));
  // Beam, rope and bucket are tied by height: the rope spans 0.84 to 1.1, from inside the bucket
  // to the beam's centre. The roof starts at 1.3, where the posts end.
  parts.push(
    coloredMesh(cylinderPrim(0.05 * n, 0.05 * n, 0.95 * n, 6).rotateX(RIGHT_ANGLE), TIMBER_COLOR, { y: 1.1 * n }),
    coloredMesh(cylinderPrim(0.008 * n, 0.008 * n, 0.26 * n, 3), 0xc8b48a, { y: 0.97 * n }),
    coloredMesh(cylinderPrim(0.07 * n, 0.06 * n, 0.12 * n, 6), 0x7a5a3a, { y: 0.8 * n }),
    ...gableRoof(0.9 * n, n, 0.4 * n, 1.3 * n, roof, { kind: 'shingle', over: 0.08 }),
  );
  return placeParts(parts, { x, z });
}

export function handcart(x: number, z: number, ry = 0, load?: number): BufferGeometry[] {
  const board = shadeColor(WOOD_COLOR, 0.9);
  const parts = [
    coloredMesh(boxPrim(1.1, 0.08, 0.7), WOOD_COLOR, { y: 0.5, m: PLANK }),
    coloredMesh(boxPrim(0.05, 0.25, 0.7), board, { x: -0.53, y: 0.66, m: PLANK }),
    coloredMesh(cylinderPrim(0.04, 0.04, 0.9, 6).rotateX(RIGHT_ANGLE), IRON_COLOR, { y: 0.32 }),
  ];
  // Three bars through each hub, 60 degrees apart, make six spokes. The shafts drop slightly
  // toward +x, the end without a board.
  for (const side of [-1, 1]) {
    parts.push(
      coloredMesh(boxPrim(1.1, 0.25, 0.05), board, { y: 0.66, z: 0.33 * side, m: PLANK }),
      coloredMesh(boxPrim(0.14, 0.14, 0.08), board, { y: 0.4, z: 0.26 * side, m: PLANK }),
      coloredMesh(boxPrim(1, 0.05, 0.05), WOOD_COLOR, { x: 0.95, y: 0.42, z: 0.25 * side, rz: -0.12, m: PLANK }),
      coloredMesh(new TorusGeometry(0.3, 0.04, 5, 14), 0x5a3a20, { y: 0.32, z: 0.42 * side }),
      ...[0, 1, 2].map((k) =>
        coloredMesh(boxPrim(0.03, 0.56, 0.03), 0x6a4a2a, { y: 0.32, z: 0.42 * side, rz: (k * Math.PI) / 3 }),
      ),
    );
  }
  // The load is a colour; without one the cart stays empty.
  if (load !== undefined) {
    parts.push(
      coloredMesh(spherePrim(0.3, 9, 6), load, { x: -0.15, y: 0.72, sx: 1.4, sy: 0.6, m: CLOTH }),
      coloredMesh(spherePrim(0.2, 8, 5), jitterColor(load, 3, 0.15), { x: 0.25, y: 0.72, z: 0.1, m: CLOTH }),
    );
  }
  return placeParts(parts, { x, z, ry });
}

/** A five-sided crystal; its foot reaches a little below (x, y, z). */
export function crystalShard(
  x: number,
  y: number,
  z: number,
  length: number,
  radius: number,
  color: number,
  { rx = 0, rz = 0 }: { rx?: number; rz?: number } = {},
): BufferGeometry[] {
  // The shaft widens upward to `radius`, where the point takes over with the same radius. Length 1
  // gives a shaft from -0.02 to 0.66 and a tip at 0.98. Tilting turns the crystal about its foot,
  // so it stays rooted.
  const shaft = 0.68 * length;
  const point = length - shaft;
  return placeParts(
    [
      flatNormals(coloredMesh(cylinderPrim(radius, 0.7 * radius, shaft, 5), color, { y: shaft / 2 - 0.02 })),
      flatNormals(coloredMesh(conePrim(radius, point, 5), shadeColor(color, 1.12), { y: shaft + point / 2 - 0.02 })),
    ],
    { x, y, z, rx, rz },
  );
}
