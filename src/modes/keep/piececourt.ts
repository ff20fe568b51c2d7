/*
 * Plants the lawns around each spot of `courtSpots` and sets at most one well beside it.
 * `courtPieces` walks a jittered grid, drops points that are too far out, not free in the town
 * plan or near the armies' ways, and lets `plant` choose what grows at the rest. The choices come
 * from hashes of positions instead of random numbers, so the same keep gets the same garden each
 * time. The work is a generator that pauses between columns, so its caller must run it to the end
 * to get the whole court.
 */
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { keepTownFree } from '../skymap/townplan';
import { hash01, type KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import { tiledRoof } from './piecehouse';
import type { KeepPieceBuilder } from './pieces';
import { courtSpots, type KeepSpot } from './spots';

/** What grows and stands on the lawns behind the outer gates, where the outer court is fought for. */

const PETALS: readonly Rgb[] = [toColour([255, 250, 236]), toColour([255, 214, 84]), toColour([244, 132, 168])];
const LEAF = toColour([96, 148, 58]);
const BUSH = toColour([70, 118, 50]);
const ROCK = toColour([168, 160, 146]);

/** From one plant to the next, and how far from a fighting place they are. */
const STEP = 2.3;
const WIDE = 36;

function flowers(near: KeepMeshBuilder, x: number, z: number, seed: number): void {
  // The hash takes the cell of 7 by 7 that the flower stands in, so neighbours share a colour: x =
  // 8 and x = 13 both fall in cell 1.
  const petals = PETALS[Math.floor(3 * hash01(0.11 * Math.floor(x / 7) + 0.37 * Math.floor(z / 7)))] as Rgb;
  near.cone(x, z, 0.5, 0, 0.22, LEAF, 5);
  for (let i = 0; i < 4; i++) {
    // Steps of 1.57 are about a quarter turn, which spreads the four blossoms around the stem; the
    // seed turns the whole group.
    const a = 1.57 * i + 6 * seed;
    const away = 0.25 + 0.3 * hash01(seed + i);
    near.gem(x + away * Math.cos(a), 0.34 + 0.1 * (i % 2), z + away * Math.sin(a), 0.17, 0.08, petals, 4, 0.14, a);
  }
}

/** Blades that lean away from one foot, lighter toward their tips. */
function grass(near: KeepMeshBuilder, x: number, z: number, seed: number): void {
  // `plant` passes twice its own seed, which is below 0.45 there, so the factor runs from 0.85 to
  // just under 1.21.
  const tone = scaleColour(LEAF, 0.85 + 0.4 * seed);
  for (let i = 0; i < 5; i++) {
    const a = 1.26 * i + 6 * seed;
    const [c, s] = [Math.cos(a), Math.sin(a)];
    const [far, high] = [0.45 + 0.2 * hash01(seed + i), 0.5 + 0.3 * hash01(seed + 2 * i)];
    const [left, right]: [Point3, Point3] = [
      [x + 0.12 * s, 0, z - 0.12 * c],
      [x - 0.12 * s, 0, z + 0.12 * c],
    ];
    near.tri3(left, right, [x + far * c, high, z + far * s], scaleColour(tone, 0.6), scaleColour(tone, 0.6), tone);
  }
}

function plant(deco: KeepPieceBuilder, x: number, z: number): void {
  // `seed` differs from plant to plant, while `drift` below is shared by a cell of 6 by 6, which
  // is what gathers flowers into patches.
  const seed = hash01(1.7 * x - 2.9 * z);
  const near = deco.near(x, z);
  // Flowers grow in drifts.
  const drift = hash01(0.53 * Math.floor(x / 6) - 0.71 * Math.floor(z / 6));
  // The order of the cases matters. With a high drift, seeds under 0.75 are flowers; otherwise
  // seeds under 0.45 are grass, those above 0.955 rocks and those from 0.925 up to there bushes.
  // What is left stays bare: drift 0.3 with seed 0.6 plants nothing.
  if (drift > 0.45 && seed < 0.75) {
    flowers(near, x, z, seed);
  } else if (seed < 0.45) grass(near, x, z, 2 * seed);
  else if (seed > 0.955) {
    const r = 0.35 + 8 * (seed - 0.955);
    near.gem(x, 0.12, z, r, 0.7 * r, ROCK, 6, 0.2, 9 * seed);
    near.gem(x + r, 0.08, z + 0.4 * r, 0.5 * r, 0.4 * r, scaleColour(ROCK, 0.9), 5, 0.2, seed);
  } else if (seed > 0.925) near.gem(x, 0.45, z, 0.95, 0.6, BUSH, 7, 0.5, 9 * seed);
}

/** A well under a small roof, and barrels beside it. */
function well(deco: KeepPieceBuilder, x: number, z: number, ca: number, sa: number): void {
  const { base, stone, top, wood, dark } = deco;
  // Turns the well's own frame into the ground's: `u` runs along the ridge of the roof, `v` across
  // it.
  const at = (u: number, v: number): [number, number] => [x + u * ca - v * sa, z + u * sa + v * ca];
  base.cyl(x, z, 1.35, 0, 1, stone, 10, top);
  base.cyl(x, z, 0.95, 1, 0.03, dark, 10, toColour(deco.T.water, 0.7));
  for (const side of [-1, 1]) base.box(...at(1.2 * side, 0), 0.22, 0.22, ca, sa, 0, 3, wood, null);
  const [[ax, az], [bx, bz]] = [at(-1.2, 0), at(1.2, 0)];
  base.beam([ax, 2.3, az], [bx, 2.3, bz], 0.16, 0.16, wood);
  const tone = toColour(deco.T.roofs[4] as Rgb, 0.9);
  base.gable(x, z, 3.2, 2.4, ca, sa, 2.9, 1.1, tone, wood, 0.2);
  tiledRoof(
    deco.near(x, z),
    { x, z, w: 3.2, d: 2.4, ca, sa, y: 2.9, h: 1.1, over: 0.2 },
    tone,
    scaleColour(wood, 1.35),
    true,
  );
  for (const [u, v] of [
    [2.6, 0.3],
    [3.3, -0.5],
  ] as const) {
    base.cyl(...at(u, v), 0.42, 0, 1, scaleColour(wood, 1.25), 8, dark);
    base.cyl(...at(u, v), 0.45, 0.62, 0.1, deco.iron, 8);
  }
}

/** Places aside of the fight, and in toward the hall, where a well may stand. */
const WELLS = [
  [21, 3],
  [-21, 3],
  [23, -3],
  [-23, -3],
  [26, 6],
  [-26, 6],
  [20, -8],
  [-20, -8],
] as const;

function digWell(deco: KeepPieceBuilder, { x, z, nx, nz }: KeepSpot): void {
  const { H } = deco;
  for (const [aside, out] of WELLS) {
    // `out` follows the spot's normal and `aside` runs square to it, so [21, 3] lies 21 to the
    // side and 3 forward.
    const [px, pz] = [x + out * nx - aside * nz, z + out * nz + aside * nx];
    const free = (dx: number, dz: number): boolean => keepTownFree(H.k, px + dx + H.K.x, pz + dz + H.K.y);
    // The middle and four points 2.5 away from it must be free. The first place that passes gets
    // the well; if none does, the spot goes without.
    if (![-2.5, 0, 2.5].every((d) => free(d, 0) && free(0, d))) continue;
    well(deco, px, pz, -nz, nx);
    return;
  }
}

export function* courtPieces(deco: KeepPieceBuilder): Generator<void> {
  const { H } = deco;
  for (const at of courtSpots(H)) {
    digWell(deco, at);
    for (let u = -WIDE; u <= WIDE; u += STEP) {
      // One pause for each column of the grid, 32 to a spot, lets the caller spread the work.
      yield;
      for (let v = -WIDE; v <= WIDE; v += STEP) {
        // Shifts the point by up to 0.85 either way, so that the rows of the grid don't show.
        const x = at.x + u + 1.7 * (hash01(0.7 * u + 1.9 * v) - 0.5);
        const z = at.z + v + 1.7 * (hash01(1.3 * u - 0.6 * v) - 0.5);
        // The circle is measured on the unshifted grid, but the town plan is asked about the
        // shifted point, where the plant will really stand. The plan counts from another origin,
        // hence `H.K`.
        if (Math.hypot(u, v) > WIDE || !keepTownFree(H.k, x + H.K.x, z + H.K.y)) continue;
        // Nothing is left where armies tread.
        if (!H.near(x, z)) plant(deco, x, z);
      }
    }
  }
}
