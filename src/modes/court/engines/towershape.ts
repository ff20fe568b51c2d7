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
} from './masonry';

/** The round towers of the court's walls and gates, with a roof or open for those who stand on them. */

const SIDES = touch ? 10 : 14;
const STEP = (2 * Math.PI) / SIDES;
const { STONE, FIELD, SLATE: TILES, CLOTH } = DETAIL_MAT;

const round = (top: number, bottom: number, h: number, color: number, y: number, m = 0): Part =>
  drumAt(top, bottom, h, SIDES, color, 0, y, 0, { m });

function shaft(s: number, n: number, r: number, top: number): Part[] {
  const middle = (0.45 + top) / 2;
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
    if (H(k, 41) < 0.35) return [];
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
    if (s >= 2 && k % 3 === 1) return [];
    const a = ((k + 0.5) * Math.PI) / 4;
    return [
      ringPart([0.24, 0.24, 0.14], stoneTint(k + 90, 0.05), a, y - 0.07, b + 0.12, STONE),
      ringPart([0.28, 0.035, 0.17], TRIM, a, y - 0.07, b + 0.255, STONE),
    ];
  }).flat();
}

function roof(y: number, b: number, cloth: number): Part[] {
  const outline = [
    [y + 0.13, 0],
    [y + 0.03, 0.07],
    [0.8 * y, 0.36],
    [0.54 * y, 0.72],
    [0.27 * y, 1.06],
    [0.02, 1.32],
  ].map(([r, h]) => new Vector2(r, h));
  const t = b + 1.32;
  return [
    coloredMesh(new LatheGeometry(outline, SIDES), tintJitter(SLATE, 3, 0.04), { y: b, m: TILES }),
    round(y + 0.14, y + 0.14, 0.04, 0x223450, b + 0.01),
    drumAt(0.025, 0.04, 0.16, 6, 0x8a6a2a, 0, t + 0.05, 0),
    mound(0.055, 8, 6, GOLD, [0, t + 0.15, 0]),
    drumAt(0.013, 0.016, 0.44, 5, 0x4a3a2a, 0, t + 0.38, 0),
    boxAt(0.42, 0.2, 0.012, cloth, 0.22, t + 0.5, 0, { m: CLOTH }),
  ];
}

/** The roof has fallen in. */
const burntRoof = (y: number, b: number): Part[] => [
  coneAt(0.9 * y, 0.45, SIDES, SOOT, 0, b + 0.22, 0),
  ...times(4, (k) => ringPart([0.05, 0.62, 0.05], 0x2a2018, (k * Math.PI) / 2 + 0.4, 0.42 * y, b + 0.38, 0, 0.35)),
];

const bannerParts = (n: number, r: number, cloth: number): Part[] => [
  boxAt(0.34, 0.9, 0.012, cloth, 0, 0.62 * n, -(r + 0.006), { m: CLOTH }),
  boxAt(0.4, 0.035, 0.03, GOLD, 0, 0.62 * n + 0.46, -(r + 0.012)),
  mound(0.05, 6, 4, GOLD, [0, 0.64 * n, -(r + 0.015)], [1, 1, 0.4]),
];

/** `n` is its height, `r` its radius; a banner of `cloth` hangs on its -z side, none where it is null. */
export function wallTowerGeometry(s: number, open: boolean, n: number, r: number, cloth: number | null): Part {
  const top = s >= 3 ? n - 0.45 : n;
  const parts = shaft(s, n, r, top);
  if (s >= 3) return joinParts([...parts, ...ruin(r, top)]);
  const [y, b] = [r + 0.11, n + 0.36];
  parts.push(...crown(n, r, y));
  if (open) parts.push(...turret(s, y, b));
  else {
    parts.push(
      ...times(4, (k) => ringPart([0.05, 0.16, 0.02], BLACK, ((k + 0.25) * Math.PI) / 2, y - 0.005, n + 0.15)),
    );
    parts.push(...(s < 2 ? roof(y, b, cloth ?? SLATE) : burntRoof(y, b)));
  }
  if (cloth !== null && s < 2) parts.push(...bannerParts(n, r, cloth));
  return joinParts(parts);
}
