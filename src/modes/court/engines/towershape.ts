/*
 * Builds one merged tower shape from drums, blocks and lathed roofs around the y axis, its foot
 * just under y = 0. The damage stage picks the route: from stage 3 on a shortened shaft gets a
 * jagged rim, before that a widened crown carries either merlons or a roof. The rank chooses the
 * kind of roof, and its stone is applied once the parts are joined. Heights build on each other,
 * so a part that moves must take along what rests on it. Uneven details come from hashes of fixed
 * numbers, not from chance, so equal arguments give an equal tower.
 */
import { LatheGeometry, Vector2 } from 'three';
import { mixColor } from '../../../art/models/buildings/kit/color';
import { boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, joinParts } from '../../../art/models/kit';
import { touch } from '../../../settings/gfx';
import { sineHash as H, tintJitter } from './chance';
import {
  BLACK,
  EARTH,
  GOLD,
  MOSS,
  mound,
  type Part,
  ringPart,
  SLATE,
  SOOT,
  STAIN,
  stoneTint,
  TRIM,
  times,
  WOOD,
  WOOD_DARK,
} from './masonry';
import { inStone, type WallRank } from './rank';

/** The round towers of the court's walls and gates, with a roof or open for those who stand on them. */

const SIDES = touch ? 10 : 14;
const STEP = (2 * Math.PI) / SIDES;
const { STONE, FIELD, SLATE: TILES, CLOTH, PLANK, TILE } = DETAIL_MAT;

/**
 * `y` is the middle of the drum, not its foot: a drum 0.5 high at 0.2 reaches from -0.05 to 0.45.
 */
const round = (top: number, bottom: number, h: number, color: number, y: number, m = 0): Part =>
  drumAt(top, bottom, h, SIDES, color, 0, y, 0, { m });

/**
 * The foot ends at 0.45, and two drums share what is left up to `top`. With `n` and `top` at 2.75
 * they meet at 1.6, both with radius r - 0.01 there, so the taper shows no step.
 */
function shaft(s: number, n: number, r: number, top: number): Part[] {
  const middle = (0.45 + top) / 2;
  // A band closer than 0.12 to the top is dropped, so that none hangs in the air over a shortened
  // shaft. At n = 2.75 the third lies at 2.09 and still fits under a ruin's top of 2.3.
  const bands = [0.64, 1.2, 0.76 * n].filter((y) => y < top - 0.12);
  return [
    round(r + 0.03, r + 0.15, 0.5, mixColor(EARTH, MOSS, 0.2), 0.2, FIELD),
    round(r - 0.01, r + 0.02, middle - 0.45, mixColor(stoneTint(51), MOSS, 0.08), (0.45 + middle) / 2, STONE),
    round(r - 0.03, r - 0.01, top - middle, stoneTint(55, 0.04), (middle + top) / 2, STONE),
    ...bands.map((y) => round(r + 0.02, r + 0.02, 0.06, TRIM, y, STONE)),
    ...times(4, (k) => ringPart([0.05, 0.22, 0.03], BLACK, ((k + 0.5) * Math.PI) / 2, r - 0.005, 0.95)),
    ...(0.64 * n < top - 0.25
      ? times(4, (k) => ringPart([0.05, 0.2, 0.03], BLACK, (k * Math.PI) / 2, r - 0.02, 0.64 * n))
      : []),
    ...(s >= 2 ? soot(r, top) : []),
  ];
}

/**
 * Both patches are measured down from `top`, so they follow the shaft when it is cut short. The
 * second lies 0.004 further out, which keeps the two from flickering where they overlap.
 */
const soot = (r: number, top: number): Part[] => [
  ringPart([0.3, 0.34, 0.02], STAIN, 0.3 * Math.PI, r - 0.01, top - 0.32, 0, (H(0, 3) - 0.5) * 0.6),
  ringPart(
    [0.18, 0.22, 0.02],
    mixColor(STAIN, SOOT, 0.5),
    0.42 * Math.PI,
    r - 0.006,
    top - 0.26,
    0,
    (H(1, 3) - 0.5) * 0.6,
  ),
];

/** All that is left of the top: a jagged rim around a dark floor. */
function ruin(r: number, top: number): Part[] {
  const rim = times(SIDES, (k) => {
    // About a third of the places stay empty and make the notches of the rim.
    if (H(k, 41) < 0.35) return [];
    // The height runs from 0.12 to 0.42. Half of it goes into the block's middle, so each foot
    // sits 0.04 below the top however high the block is.
    const q = 0.12 + 0.3 * H(k, 42);
    const tone = stoneTint(k + 80, 0.08);
    return [
      ringPart([0.3, q, 0.16], tone, (k + 0.5) * STEP, r - 0.08, top + q / 2 - 0.04, STONE, (H(k, 43) - 0.5) * 0.3),
    ];
  });
  return [...rim.flat(), round(r - 0.12, r - 0.12, 0.02, SOOT, top - 0.05)];
}

/** The widened top with its corbels; `y` is its radius. */
function crown(n: number, r: number, y: number): Part[] {
  // The corbels stack without a gap, from n - 0.24 to n - 0.12 and on to n. The drum over them
  // starts at n - 0.02 and the trim ends at n + 0.36, which is the `b` that merlons and roofs
  // stand on.
  return [
    ...times(SIDES, (k) => {
      const a = (k + 0.5) * STEP;
      return [
        ringPart([0.11, 0.12, 0.08], stoneTint(k + 60, 0.04), a, r - 0.01, n - 0.18, STONE),
        ringPart([0.12, 0.12, 0.16], tintJitter(TRIM, k + 61, 0.04), a, r - 0.01, n - 0.06, STONE),
      ];
    }).flat(),
    round(y, y - 0.02, 0.34, stoneTint(70, 0.04), n + 0.15, STONE),
    round(y + 0.03, y + 0.03, 0.04, TRIM, n + 0.34, STONE),
  ];
}

function turret(s: number, y: number, b: number): Part[] {
  return times(8, (k) => {
    // From stage 2 on the merlons 1, 4 and 7 are gone, which leaves five of eight.
    if (s >= 2 && k % 3 === 1) return [];
    const a = ((k + 0.5) * Math.PI) / 4;
    return [
      ringPart([0.24, 0.24, 0.14], stoneTint(k + 90, 0.05), a, y - 0.07, b + 0.12, STONE),
      ringPart([0.28, 0.035, 0.17], TRIM, a, y - 0.07, b + 0.255, STONE),
    ];
  }).flat();
}

/** Turned around the tower's axis from a line of (radius, height) points above `b`. */
const turned = (line: readonly (readonly [r: number, h: number])[], b: number, color: number, m: number): Part =>
  coloredMesh(
    new LatheGeometry(
      line.map(([r, h]) => new Vector2(r, h)),
      SIDES,
    ),
    color,
    { y: b, m },
  );

/** A slender roof, bent outward at its eaves, that is `h` high. */
const spire = (y: number, h: number): readonly (readonly [number, number])[] => [
  [y + 0.13, 0],
  [y + 0.03, 0.05 * h],
  [0.8 * y, 0.27 * h],
  [0.54 * y, 0.55 * h],
  [0.27 * y, 0.8 * h],
  [0.02, h],
];

/** A knob and a flag at the very top. */
const finial = (t: number, cloth: number): Part[] => [
  drumAt(0.025, 0.04, 0.16, 6, 0x8a6a2a, 0, t + 0.05, 0),
  mound(0.055, 8, 6, GOLD, [0, t + 0.15, 0]),
  drumAt(0.013, 0.016, 0.44, 5, 0x4a3a2a, 0, t + 0.38, 0),
  boxAt(0.42, 0.2, 0.012, cloth, 0.22, t + 0.5, 0, { m: CLOTH }),
];

/**
 * A lathed roof line starts at its outer rim and not at the axis, so the roof is open below. This
 * flat disc closes it.
 */
const eaves = (y: number, b: number, color: number): Part => round(y + 0.14, y + 0.14, 0.04, color, b + 0.01);

/** Planks over a gallery of wood. */
const lodge = (y: number, b: number): Part[] => [
  round(y + 0.1, y + 0.06, 0.36, WOOD, b - 0.2, PLANK),
  ...times(SIDES, (k) => ringPart([0.05, 0.4, 0.05], WOOD_DARK, k * STEP, y + 0.09, b - 0.2)),
  ...times(4, (k) => ringPart([0.24, 0.1, 0.03], BLACK, ((k + 0.5) * Math.PI) / 2, y + 0.08, b - 0.14)),
  turned(
    [
      [y + 0.26, 0],
      [0.55 * y, 0.42],
      [0.02, 0.8],
    ],
    b,
    WOOD,
    PLANK,
  ),
  drumAt(0.03, 0.04, 0.3, 5, WOOD_DARK, 0, b + 0.9, 0),
];

/** Small turrets around a steep roof. */
const turrets = (y: number, b: number, tiles: number): Part[] =>
  times(4, (k) => {
    // The half step puts the four turrets at 45, 135, 225 and 315 degrees.
    const a = (k + 0.5) * (Math.PI / 2);
    const [x, z] = [(y + 0.02) * Math.cos(a), (y + 0.02) * Math.sin(a)];
    return [
      drumAt(0.15, 0.12, 0.5, 7, stoneTint(k + 20, 0.04), x, b, z, { m: STONE }),
      coneAt(0.2, 0.46, 7, tiles, x, b + 0.47, z, { m: TILE }),
      mound(0.035, 5, 4, GOLD, [x, b + 0.72, z]),
    ];
  }).flat();

/** A lantern over a lower roof, under a gilded spire. */
const lantern = (y: number, b: number, cloth: number, gold: number): Part[] => [
  turned(
    [
      [y + 0.15, 0],
      [y + 0.02, 0.1],
      [0.56 * y, 0.5],
    ],
    b,
    cloth,
    TILES,
  ),
  round(0.56 * y, 0.56 * y, 0.5, stoneTint(31, 0.03), b + 0.68, STONE),
  ...times(6, (k) => ringPart([0.1, 0.28, 0.02], 0xffdf8a, (k * Math.PI) / 3, 0.56 * y, b + 0.7, DETAIL_MAT.GLASS)),
  round(0.56 * y + 0.06, 0.56 * y + 0.06, 0.05, GOLD, b + 0.93),
  turned(spire(0.56 * y, 1.2), b + 0.94, gold, 0),
];

/**
 * Rank 0 gets the wooden gallery and rank 3 the lantern; the others share a spire, higher and with
 * turrets for rank 2. The finial has to start at the tip: for the lantern that is 0.94 + 1.2 =
 * 2.14 above `b`, so a change to its spire must be repeated here.
 */
function roof(y: number, b: number, cloth: number, { id, roof: tiles }: WallRank): Part[] {
  if (id === 0) return lodge(y, b);
  if (id === 3) return [...lantern(y, b, cloth, tiles), eaves(y, b, GOLD), ...finial(b + 2.14, cloth)];
  const high = id === 2 ? 1.7 : 1.32;
  return [
    turned(spire(y, high), b, tintJitter(tiles, 3, 0.04), id === 2 ? TILE : TILES),
    eaves(y, b, 0x223450),
    ...(id === 2 ? turrets(y, b, tiles) : []),
    ...finial(b + high, cloth),
  ];
}

/** The roof has fallen in. */
const burntRoof = (y: number, b: number): Part[] => [
  coneAt(0.9 * y, 0.45, SIDES, SOOT, 0, b + 0.22, 0),
  ...times(4, (k) => ringPart([0.05, 0.62, 0.05], 0x2a2018, (k * Math.PI) / 2 + 0.4, 0.42 * y, b + 0.38, 0, 0.35)),
];

/**
 * The cloth is 0.9 high around 0.62 * n, so its upper edge lies 0.01 under the middle of the rod.
 * Being 0.012 thick and set 0.006 outside `r`, its back just clears the shaft.
 */
const bannerParts = (n: number, r: number, cloth: number): Part[] => [
  boxAt(0.34, 0.9, 0.012, cloth, 0, 0.62 * n, -(r + 0.006), { m: CLOTH }),
  boxAt(0.4, 0.035, 0.03, GOLD, 0, 0.62 * n + 0.46, -(r + 0.012)),
  mound(0.05, 6, 4, GOLD, [0, 0.64 * n, -(r + 0.015)], [1, 1, 0.4]),
];

/** `n` is its height, `r` its radius; a banner of `cloth` hangs on its -z side, none where it is null. */
export function wallTowerGeometry(
  s: number,
  open: boolean,
  n: number,
  r: number,
  cloth: number | null,
  rank: WallRank,
): Part {
  // A ruin loses 0.45 of its height: 2.75 becomes 2.3.
  const top = s >= 3 ? n - 0.45 : n;
  const parts = shaft(s, n, r, top);
  // Leaves before crown, roof and banner, since these are placed by the full height `n` and would
  // float over the ruin.
  if (s >= 3) return inStone(joinParts([...parts, ...ruin(r, top)]), rank);
  // Here `y` is the radius of the crown, and `b` the height of its upper face.
  const [y, b] = [r + 0.11, n + 0.36];
  parts.push(...crown(n, r, y));
  if (open) parts.push(...turret(s, y, b));
  else {
    parts.push(
      ...times(4, (k) => ringPart([0.05, 0.16, 0.02], BLACK, ((k + 0.25) * Math.PI) / 2, y - 0.005, n + 0.15)),
    );
    // At stage 2 the roof is burnt whatever the rank. Rank 3 covers its lower roof in the cloth's
    // colour, so a tower without a banner needs SLATE in its place.
    parts.push(...(s < 2 ? roof(y, b, cloth ?? SLATE, rank) : burntRoof(y, b)));
  }
  // The banner goes at stage 2 together with the roof, and rank 0 never has one.
  if (cloth !== null && s < 2 && rank.id > 0) parts.push(...bannerParts(n, r, cloth));
  return inStone(joinParts(parts), rank);
}
