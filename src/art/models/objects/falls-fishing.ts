/*
 * Builds fishing props as lists of shape parts. Small pieces are placed by coordinates, and two
 * drying racks around the origin combine fish with poles, trays or a bucket; fishRack picks
 * between them. The racks return nested lists, one group per post set, row or tray. Their random
 * draws set the fish lengths, so the order of the draws matters.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boxGeo, coneGeo, cylGeo, facetGeo, torusArcGeo, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { cylSpan } from '../shapes/parts';
import { FALLS_IRON, FALLS_ROPE, FALLS_WINDOW, grassTuft, ribbonGeometry } from './falls-kit';

/** What people who live off the river leave about: planks, fish, pails, lanterns, a stand to dry the catch. */

export const FISH_SILVER = 0xb4cede;
export const FISH_COPPER = 0xdc8c46;

const PLANKS = [0xb39468, 0x9a7c54, 0xc4a678] as const;

/**
 * Takes whole numbers from 0 up: -1 % 3 is -1, which finds no entry.
 */
export const plankColor = (i: number): number => PLANKS[i % 3] as number;

/** Head down, by its tail. */
export function hangingFish(x: number, y: number, z: number, length: number, color: number): ShapePart[] {
  // y is the point it hangs from, and length covers the body alone. With length 0.4 the body is
  // centred at y - 0.36 and starts at y - 0.16; the fin reaches down to y - 0.2, so the two
  // overlap.
  const string: Point3[] = [
    [x, y, z],
    [x, y - 0.1, z],
  ];
  const fin = trianglesGeometry([
    [
      [x - 0.07, y - 0.07, z],
      [x + 0.07, y - 0.07, z],
      [x, y - 0.2, z],
    ],
  ]);
  // The body's second colour hangs on an exact match: FISH_SILVER gets the blue-grey, any other
  // colour the brown.
  return [
    { geo: ribbonGeometry(string, 0.016, 0.016), color: FALLS_ROPE },
    { geo: fin, color, wind: [0.35, 0.1] },
    {
      geo: facetGeo(1),
      color,
      to: color === FISH_SILVER ? 0x6f8fa8 : 0x9a5226,
      pos: [x, y - 0.16 - length / 2, z],
      scale: [0.095, length / 2, 0.045],
      wind: [0.5, 0.2],
    },
  ];
}

/**
 * y is the middle of the fish, so it must lie slightly above the surface below. At yaw 0 the long
 * side runs along x.
 */
export function lyingFish(x: number, y: number, z: number, yaw: number, color: number): ShapePart {
  return { geo: facetGeo(1), color, pos: [x, y, z], rot: [0, yaw, 0], scale: [0.19, 0.035, 0.07] };
}

export function woodenBucket(x: number, y: number, z: number, radius: number, height: number): ShapePart[] {
  const rim = torusArcGeo(radius, 0.03, Math.PI * 2, 8);
  return [
    { geo: cylGeo(radius, 0.75 * radius, height, 8), color: 0xc49a5a, to: 0x8a6a3a, pos: [x, y + height / 2, z] },
    { geo: rim, color: 0x8a6a3a, pos: [x, y + height, z], rot: [RIGHT_ANGLE, 0, 0] },
  ];
}

/** From where its chain hangs down to its base. */
type LanternHeights = readonly [hook: number, chainEnd: number, cap: number, pane: number, base: number];

/**
 * The heights are absolute and used as given, so the caller must list them from top to bottom. The
 * 0.78 turn is about 45 degrees and sets the four-sided cap against the square pane.
 */
export function hangingLantern(x: number, z: number, [hook, chainEnd, cap, pane, base]: LanternHeights): ShapePart[] {
  return [
    cylSpan([x, hook, z], [x, chainEnd, z], 0.012, FALLS_IRON, { seg: 3 }),
    { geo: coneGeo(0.17, 0.12, 4), color: FALLS_IRON, pos: [x, cap, z], rot: [0, 0.78, 0] },
    { geo: boxGeo(0.19, 0.25, 0.19), color: FALLS_WINDOW, pos: [x, pane, z], glow: 1 },
    { geo: boxGeo(0.22, 0.03, 0.22), color: FALLS_IRON, pos: [x, base, z] },
  ];
}

const POLE = { seg: 5, to: 0x8f8040 } as const;
const SIDES = [1, -1] as const;

function crossedRack(rng: Rng): PartList {
  // Paired legs cross where z passes 0, which is 0.5 / 0.6 of the way up: 1.5, the height of the
  // rope binding. The pole at 1.58 rests in the fork above.
  const legs = SIDES.map((x) => [
    cylSpan([x, 0, 0.5], [x, 1.8, -0.1], 0.045, 0xd0bc68, POLE),
    cylSpan([x, 0, -0.5], [x, 1.8, 0.1], 0.045, 0xd0bc68, POLE),
    { geo: boxGeo(0.15, 0.1, 0.15), color: FALLS_ROPE, pos: [x, 1.5, 0] } as const,
  ]);
  return [
    legs,
    cylSpan([-1.3, 1.58, 0], [1.3, 1.58, 0], 0.04, 0xdcc878, { seg: 5 }),
    Array.from({ length: 6 }, (_, t) =>
      hangingFish(-0.75 + 0.3 * t, 1.56, 0, rng.range(0.34, 0.5), t % 3 === 1 ? FISH_COPPER : FISH_SILVER),
    ),
    woodenBucket(0.45, 0, 0.62, 0.3, 0.3),
    lyingFish(0.4, 0.31, 0.6, 0.4, FISH_SILVER),
    lyingFish(0.52, 0.33, 0.68, 1.3, FISH_SILVER),
    lyingFish(0.42, 0.34, 0.55, 2.2, FISH_COPPER),
    grassTuft(rng, [-1.1, 0, -0.5], 4, 0.4),
  ];
}

function doubleRack(rng: Rng): PartList {
  const posts = SIDES.map((x) =>
    SIDES.map((z) => cylSpan([0.8 * x, 0, 0.42 * z], [0.8 * x, 1.78, 0.42 * z], 0.05, 0xd0bc68, POLE)),
  );
  const rows = SIDES.map((side) => {
    const z = 0.42 * side;
    // Shifts the second row by 0.1 and starts it with the other colour, so the rows do not line
    // up.
    const back = side > 0 ? 0 : 1;
    return [
      cylSpan([-0.95, 1.68, z], [0.95, 1.68, z], 0.035, 0xdcc878, { seg: 4 }),
      cylSpan([-0.85, 0.85, z], [0.85, 0.85, z], 0.035, 0x8f8040, { seg: 4 }),
      [0, 1, 2, 3].map((r) => {
        const color = (r + back) % 2 ? FISH_COPPER : FISH_SILVER;
        // The longest fish, 0.42, ends at 1.66 - 0.16 - 0.42 = 1.08, clear of those lying on the
        // trays at 0.955.
        return hangingFish(-0.5 + 0.33 * r + 0.1 * back, 1.66, z, rng.range(0.3, 0.42), color);
      }),
    ];
  });
  // A tray's underside, 0.91 - 0.025 = 0.885, is level with the top of the lower poles, 0.85 +
  // 0.035.
  const trays = SIDES.map((side) => [
    {
      geo: cylGeo(0.37, 0.37, 0.05, 8),
      color: 0xc9a25e,
      to: 0x8a6a3a,
      pos: [0.4 * side, 0.91, 0],
      rot: [0, 0.2, 0],
    } as const,
    [-1, 0, 1].map((t) =>
      lyingFish(0.4 * side + 0.04 * t, 0.955, 0.19 * t, 0.2 * t, t === 0 ? FISH_SILVER : FISH_COPPER),
    ),
  ]);
  const drape = trianglesGeometry([
    [
      [0.84, 1.72, -0.42],
      [0.84, 1.72, 0.42],
      [1.3, 0.04, 0.55],
    ],
    [
      [0.84, 1.72, -0.42],
      [1.3, 0.04, 0.55],
      [1.25, 0.04, -0.5],
    ],
  ]);
  return [
    posts,
    rows,
    SIDES.map((x) => cylSpan([0.8 * x, 1.74, -0.5], [0.8 * x, 1.74, 0.5], 0.035, 0x8f8040, { seg: 4 })),
    trays,
    { geo: drape, color: 0xe0d6b0, to: 0xa8a080 },
    [-0.4, 0, 0.42].map((z): ShapePart => ({ geo: facetGeo(0.07), color: 0xff7a3a, pos: [1.3, 0.08, z] })),
  ];
}

export function fishRack(rng: Rng, variant: number): PartList {
  return variant === 0 ? crossedRack(rng) : doubleRack(rng);
}
