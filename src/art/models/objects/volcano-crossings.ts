/*
 * Builds two walkable landmarks as nested lists of shape parts: a ragged stone arch with blocks
 * and columns around it, and a curved plank bridge with posts, chains and lamps. The arch comes
 * from a fixed centre line that a tube follows, and its dressing is placed from tables of literal
 * coordinates. The bridge hangs together through one height curve, which places planks, beams,
 * piers, posts and chains. Random draws come from the caller's generator in the order the parts
 * are built, so adding or moving a draw changes the pieces drawn after it.
 */
import { Color } from 'three';
import { smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { boulderGeometry, boxGeo, coneGeo, cylGeo, facetGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter, rockPainter } from '../shapes/paint';
import { boxSpan, mirrored, shapePart, times } from '../shapes/parts';
import {
  BASALT_BRIDGE_DECK,
  basaltBoulder,
  basaltColumn,
  basaltPainter,
  columnGeometry,
  crackedLavaRock,
  saggingChain,
  twistTubeGeometry,
  VOLCANO_BASALT,
  VOLCANO_EMBER,
  VOLCANO_IRON,
  VOLCANO_LAVA_HOT,
} from './volcano-kit';

/** An arch to walk under and a bridge to walk over. */

const ARCH_LINE: readonly (readonly [x: number, y: number])[] = [
  [-3.5, -0.4],
  [-3.25, 1.4],
  [-2.8, 2.95],
  [-1.95, 4.2],
  [-0.8, 4.9],
  [0.45, 5.05],
  [1.65, 4.7],
  [2.55, 3.85],
  [3.05, 2.6],
  [3.35, 1.2],
  [3.6, -0.4],
];

/** Size, place, detail and flatness of the blocks on and around the arch. */
const ARCH_BLOCKS: readonly (readonly [size: Point3, at: Point3, detail: number, flatTop?: number])[] = [
  [[1.45, 0.6, 0.85], [0.4, 5.25, 0], 0, 0.35],
  [[0.85, 0.7, 0.9], [-2.55, 3.45, 0.1], 0],
  [[0.8, 0.65, 0.85], [2.75, 3.1, -0.1], 0],
  [[0.85, 0.75, 0.8], [-4.3, 0.35, 0.45], 1],
  [[0.5, 0.42, 0.5], [-3.7, 0.18, -1.3], 0],
  [[0.8, 0.7, 0.75], [4.4, 0.32, -0.4], 1],
  [[0.45, 0.4, 0.45], [3.4, 0.16, 1.3], 0],
];

/** x, z, radius and height. */
const ARCH_COLUMNS = [
  [-4.25, -0.65, 0.37, 2.3],
  [-4.6, -0.1, 0.33, 1.4],
  [-3.9, -1.15, 0.33, 0.9],
  [4.5, 0.45, 0.36, 2],
  [4.2, 1, 0.32, 1.1],
  [4.8, -0.1, 0.3, 0.8],
] as const;

/** Darker and redder near the ground. */
function archPainter(): VertexPainter {
  // The rock painter has to run first, because the scaling and the rust blend below work on the
  // colour it leaves behind.
  const rock = rockPainter(0x2f292b, 0x9a9092, { seed: 3 });
  const rust = new Color(0x7a4a36);
  return (color, n, c) => {
    rock(color, n, c);
    // Brightness climbs from 0.86 at y = 0.5 to 1.06 at y = 5. The rust edges are given high to
    // low, so the blend is 30% at the ground, 15% at y = 0.8 and gone from 1.6 up.
    color.multiplyScalar(0.86 + 0.2 * smoothstep(0.5, 5, c.y)).lerp(rust, smoothstep(1.6, 0, c.y) * 0.3);
  };
}

export function rockArch(rng: Rng): PartList {
  const paint = archPainter();
  // A small sine sway in z, at most 0.22, keeps the arch from lying in one flat plane. It depends
  // only on the index, so it uses up no random draw.
  const line = ARCH_LINE.map(([x, y], i): Point3 => [x, y, 0.22 * Math.sin(1.7 * i + 0.5)]);
  const thickness = (u: number): [number, number] => {
    // Squaring the distance from the middle keeps the crown slim and thickens mostly the legs: q
    // is 0 at u = 0.5, 0.25 at u = 0.25 and 1 at both ends, which takes the radii from 0.74 and
    // 0.58 up to 1.14 and 1.02.
    const q = (2 * Math.abs(u - 0.5)) ** 2;
    return [0.74 + 0.4 * q, 0.58 + 0.44 * q];
  };
  // The first radius runs roughly along z, the tube's default `up`, and the second lies in the
  // plane of the arch. No caps are requested, so both ends are open and rely on the line starting
  // and ending at y = -0.4 to stay buried.
  const arch = twistTubeGeometry(line, thickness, 6, { jit: () => rng.range(0.82, 1.22), twist: 0.26 });
  // Blocks share the arch's painter, so they shade by the same height rules. The two short columns
  // are given a half turn about x, which makes them hang: they start near y = 4.4 and point down,
  // narrowing to 0.75 of their width.
  return [
    shapePart(arch, VOLCANO_BASALT, [0, 0, 0], [0, 0, 0], { paint }),
    ARCH_BLOCKS.map(([[sx, sy, sz], at, detail, flatTop]) =>
      shapePart(
        boulderGeometry(rng, { sx, sy, sz, rough: 0.3, detail, flatTop }),
        VOLCANO_BASALT,
        at,
        [0, rng.range(-0.3, 0.3), 0],
        { paint },
      ),
    ),
    ARCH_COLUMNS.map(([x, z, r, height]) => basaltColumn(x, z, r, height, rng)),
    [-0.6, 0.9].map((x, i) =>
      shapePart(
        columnGeometry(0.22, 0.75 + 0.3 * i, { y0: 0, sx: 0.3, taper: 0.75 }),
        VOLCANO_BASALT,
        i ? [x, 4.45, -0.2] : [x, 4.4, 0.1],
        [Math.PI, i, 0],
        { paint: basaltPainter(3 * i, { cap: 0.2 }) },
      ),
    ),
    crackedLavaRock(
      rng,
      { sx: 0.55, sy: 0.5, sz: 0.5, rough: 0.32, detail: 1, warmY: 0.3 },
      [-2.85, 0.24, 1.35],
      [0, 1.2, 0],
    ),
  ];
}

const { L, W, H } = BASALT_BRIDGE_DECK;
const END = L / 2;
/**
 * A parabola that is H at the middle and 0 at both ends: with L = 8 and H = 0.5, x = 2 gives
 * 0.375. Beyond END it turns negative, so whatever stands on the deck must keep |x| within END.
 */
const deckHeight = (x: number): number => H * (1 - (x / END) ** 2);
/**
 * Literal positions that don't follow L. The index matters as well as the place: the first and
 * last of these five are the tall posts with lamps.
 */
const POSTS = [-3.85, -1.95, 0, 1.95, 3.85];

export function basaltBridge(rng: Rng): PartList {
  const planks = times(10, (k) => {
    const x = -END + (L * (k + 0.5)) / 10;
    // Each plank is 0.035 shorter than its tenth of the deck, which leaves a thin gap to its
    // neighbour. The random extra width makes the edges uneven.
    const plank = boxGeo(L / 10 - 0.035, 0.26, W + 0.1 + rng.range(0, 0.22));
    const at: Point3 = [x, deckHeight(x) - 0.03, rng.range(-0.04, 0.04)];
    // The angle of the deck curve's tangent, from its derivative -2Hx / END². The first plank, at
    // x = -3.6, gets atan(0.225), about 0.22 radians, and so rises toward the middle.
    const slope = Math.atan((-2 * H * x) / END ** 2);
    return shapePart(plank, k % 2 ? 0x7a7072 : 0x655c5e, at, [0, rng.range(-0.025, 0.025), slope], {
      to: 0x7a3a22,
      paint: noisePainter(0.13, k),
    });
  });
  return [planks, mirrored((side) => bridgeSide(rng, side))];
}

function bridgeSide(rng: Rng, side: number): PartList {
  // Posts, chains and beams run 0.1 inside the nominal deck edge, at 1.2 from the centre line for
  // W = 2.6.
  const z = side * (W / 2 - 0.1);
  const along = (x: number, up: number): Point3 => [x, deckHeight(x) + up, z];
  const beams = times(8, (k) => {
    const x0 = -END + (L * k) / 8;
    const x1 = -END + (L * (k + 1)) / 8;
    // Neighbouring beams share an end point on the curve, so eight straight spans follow the bend
    // without a break.
    return boxSpan(along(x0, -0.2), along(x1, -0.2), 0.24, 0x3a3436, { d: 0.3, to: 0x6a2e1a });
  });
  const piers = mirrored((end) => {
    const x = 1.7 * end;
    const pier = columnGeometry(0.36, 2.1, { y0: 0, taper: 1.12 });
    // The 2.1 tall pier starts 2.25 below the curve, so its top stops 0.15 under the deck line at
    // that x.
    return shapePart(pier, VOLCANO_BASALT, [x, deckHeight(x) - 2.25, 0.95 * side], [0, 0, 0], {
      paint: basaltPainter(x + side, { warm: 0xb04a1e, warmY: 0.4 }),
    });
  });
  return [
    beams,
    POSTS.map((x, i) => bridgePost(x, i, side, along)),
    piers,
    mirrored((end) => basaltBoulder(rng, 0.5, 0.5, 0.45, [4.15 * end, 0.12, 1.62 * side])),
  ];
}

/**
 * Gives 1 for indexes 0 and 4 and 0.78 for those between. It is a function of the index so that a
 * post can also work out how high its neighbour's chain is fixed.
 */
const postHeight = (i: number): number => (i % 4 ? 0.78 : 1);

/** With the chain to the next post; the outer posts carry lamps. */
function bridgePost(x: number, i: number, side: number, along: (x: number, up: number) => Point3): PartList {
  const outer = i % 4 === 0;
  const r = outer ? 0.17 : 0.13;
  const height = postHeight(i);
  const next = POSTS[i + 1];
  // Both the iron ring and the chain ends use this point, so they meet: 0.8 above the deck on an
  // outer post and about 0.64 on an inner one.
  const rail = (at: number, post: number): Point3 => along(at, 0.08 + 0.72 * postHeight(post));
  const lamp = (): ShapePart[] => [
    shapePart(facetGeo(0.11), VOLCANO_LAVA_HOT, along(x, height + 0.18), [0, 0.6, 0], {
      scale: [1, 1.5, 1],
      glow: 1,
      to: VOLCANO_EMBER,
    }),
    shapePart(coneGeo(0.16, 0.12, 6), VOLCANO_IRON, along(x, height + 0.08)),
  ];
  // The column reaches 0.3 below its origin, sinking its open foot into the planks. The last post
  // has no next one and adds no chain, and inner posts leave `false` in place of a lamp.
  return [
    shapePart(columnGeometry(r, height, { y0: -0.3, taper: 0.85 }), VOLCANO_BASALT, along(x, 0.08), [0, 0, 0], {
      paint: basaltPainter(i + side, { tone: 1.1 }),
    }),
    shapePart(cylGeo(1.25 * r, 1.25 * r, 0.07, 6), VOLCANO_IRON, rail(x, i)),
    outer && lamp(),
    next !== undefined && saggingChain(rail(x, i), rail(next, i + 1), 0.17, 8),
  ];
}
