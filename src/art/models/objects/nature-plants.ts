/*
 * Builds the low plants of the forest as lists of parts: bushes, grass, flowers, mushrooms, ferns,
 * reeds and water lilies. Some functions take colours or sizes and return a builder that wants
 * only the random source; the others are builders themselves. Random numbers are drawn while the
 * parts are put together, so adding, removing or moving a draw changes everything that is drawn
 * after it from the same source.
 */
import type { Point3 } from '../kit';
import { ballGeo, bladeGeometry, cylGeo, facetGeo, flatDisc, noisyRock, petalFan } from '../shapes/geo';
import type { PartList } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter } from '../shapes/paint';
import { cylSpan, leafSpan, shapePart, times } from '../shapes/parts';
import { type MushroomColors, mushroomCluster } from './nature-kit';
import type { Foliage } from './nature-trees';

/** What grows on the forest's floor and in its water. */

/** Bushes with a berry colour carry four berries on every clump. */
export function bushBuilder({ lo, hi }: Foliage, berry?: number): (rng: Rng) => PartList {
  return (rng) => {
    const count = 3 + rng.int(2);
    return times(count, (k): PartList => {
      // Clumps share the circle evenly and then stray by up to 0.3 radians. The first one ignores
      // the angle, since its distance is 0, and is the largest.
      const angle = (k / count) * Math.PI * 2 + rng.range(-0.3, 0.3);
      const out = k ? rng.range(0.3, 0.55) : 0;
      const r = k ? rng.range(0.32, 0.46) : rng.range(0.5, 0.62);
      const at: Point3 = [Math.cos(angle) * out, 0.62 * r, Math.sin(angle) * out];
      const clump = shapePart(noisyRock(r, rng, { jitter: 0.24, squash: 0.8 }), hi, at, [0, 0, 0], {
        wind: [0.1, 0.5],
        paint: gradientPainter(lo, hi, 4.1 * k),
      });
      if (berry === undefined) return clump;
      const berries = times(4, () => {
        const turn = rng.range(0, 6.28);
        // Rise is the berry's angle above the clump's middle, in radians, so berries stay on the
        // upper half. At rise 1 a berry sits about 0.51 * r out and 0.66 * r up. The factors 0.95
        // and 0.78 follow the clump's squash of 0.8, which keeps berries close to its leaves.
        const rise = rng.range(0.1, 1);
        const side = Math.cos(rise) * 0.95 * r;
        const on: Point3 = [
          at[0] + Math.cos(turn) * side,
          at[1] + Math.sin(rise) * 0.78 * r,
          at[2] + Math.sin(turn) * side,
        ];
        return shapePart(ballGeo(0.055, 0), berry, on, [0, 0, 0], { glow: 0.15, wind: 0.4 });
      });
      return [clump, berries];
    });
  };
}

interface GrassColors {
  readonly base: number;
  readonly tip: number;
  /** Of about every third blade. */
  readonly tip2: number;
}

export function grassClump(height: number, count: number, { base, tip, tip2 }: GrassColors): (rng: Rng) => PartList {
  return (rng) =>
    times(count, (k) => {
      const angle = rng.range(0, 6.28);
      // Drawn for the first blade too, so that the others keep their places.
      const offset = rng.range(0, 0.2);
      const out = k ? offset : 0;
      const tall = height * rng.range(0.6, 1.15);
      // The second argument comes from the clump's height and not from the blade's own, so it is
      // the same for short and tall blades.
      return shapePart(
        bladeGeometry(tall, 0.17 * height, tall * rng.range(0.25, 0.6)),
        rng() < 0.3 ? tip2 : tip,
        [Math.sin(angle) * out, 0, Math.cos(angle) * out],
        [0, angle + rng.range(-0.5, 0.5), 0],
        { to: base, wind: [0, 1] },
      );
    });
}

/**
 * Picked by variant in flowerClump, whose modulo is the literal 5. A palette added here is not
 * chosen until that number grows with the list.
 */
const FLOWER_PALETTES = [
  { petal: 0xffffff, heart: 0xffd65a, petals: 7 },
  { petal: 0xffd23f, heart: 0xd9772b, petals: 6 },
  { petal: 0xb07cff, heart: 0xfff0a8, petals: 5 },
  { petal: 0xff5a4a, heart: 0x2a2020, petals: 5 },
  { petal: 0x6fc4ff, heart: 0xffffff, petals: 5 },
] as const;

/**
 * The variant picks only the colours and the number of petals; the layout comes from the random
 * source. Variant 6 takes the palette at index 1. A negative variant finds no entry and falls back
 * to the first palette.
 */
export function flowerClump(rng: Rng, variant: number): PartList {
  const { petal, heart, petals } = FLOWER_PALETTES[variant % 5] ?? FLOWER_PALETTES[0];
  const stems = times(3 + rng.int(3), () => {
    const angle = rng.range(0, 6.28);
    const out = rng.range(0.05, 0.32);
    const height = rng.range(0.28, 0.5);
    const lean = rng.range(0.02, 0.12);
    const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
    // The stem is turned by the same angle and leans outwards by lean, so its end lies at out +
    // lean. With out 0.2 and lean 0.1 the petals sit 0.3 from the middle. Change the stem's height
    // or lean here as well, or the flower comes off it.
    const tip: Point3 = [sin * (out + lean), height, cos * (out + lean)];
    return [
      shapePart(bladeGeometry(height, 0.035, lean), 0x6aa84a, [sin * out, 0, cos * out], [0, angle, 0], {
        to: 0x3d7a34,
        wind: [0, 1],
      }),
      shapePart(
        petalFan(rng.range(0.085, 0.11), petals),
        petal,
        tip,
        [rng.range(-0.3, 0.3), rng.range(0, 3), rng.range(-0.3, 0.3)],
        { wind: 1, glow: 0.08 },
      ),
      shapePart(facetGeo(0.03), heart, [tip[0], height + 0.015, tip[2]], [0, 0, 0], { wind: 1 }),
    ];
  });
  // Four short blades from the very middle fill the foot of the clump between the stems.
  const leaves = times(4, () => {
    const angle = rng.range(0, 6.28);
    return shapePart(bladeGeometry(rng.range(0.14, 0.24), 0.07, 0.1), 0x7ab648, [0, 0, 0], [0, angle, 0], {
      to: 0x3d7a34,
      wind: [0, 0.8],
    });
  });
  return [stems, leaves];
}

/**
 * The size is drawn before the cluster draws anything, because arguments are evaluated first.
 */
export function mushroomBuilder(colors: MushroomColors, smallest = 1.2, largest = 1.6): (rng: Rng) => PartList {
  return (rng) => mushroomCluster(rng, [0, 0, 0], rng.range(smallest, largest), colors);
}

export function fernClump(rng: Rng): PartList {
  const count = 7 + rng.int(3);
  return times(count, (k) => {
    // Fronds share the circle evenly, with up to 0.2 radians of stray. With 8 fronds that is one
    // about every 45 degrees, give or take 11.
    const angle = (k / count) * Math.PI * 2 + rng.range(-0.2, 0.2);
    const reach = rng.range(0.5, 0.8);
    const tip: Point3 = [Math.sin(angle) * reach, rng.range(0.25, 0.5), Math.cos(angle) * reach];
    return leafSpan([0, 0.03, 0], tip, 0.24, 0x86c05a, { to: 0x3d7a34, roll: angle, d: 0.012, wind: [0, 0.7] });
  });
}

/** How far below the water's surface reeds are rooted. */
const REED_ROOT = -0.3;

/**
 * Height 0 is the water's surface. A leaf's height counts from its root, so one of 0.9 ends near
 * 0.6. A cattail's height is where its stalk ends above the water, so the stalk is longer than
 * that by the 0.3 below.
 */
export function reedClump(rng: Rng): PartList {
  const leaves = times(7, () => {
    const angle = rng.range(0, 6.28);
    const out = rng.range(0, 0.35);
    const height = rng.range(0.9, 1.7);
    return shapePart(
      bladeGeometry(height, 0.07, height * rng.range(0.1, 0.3)),
      0xa9c85a,
      [Math.sin(angle) * out, REED_ROOT, Math.cos(angle) * out],
      [0, rng.range(0, 6.28), 0],
      { to: 0x4f7a34, wind: [0, 1] },
    );
  });
  const cattails = times(3, () => {
    const angle = rng.range(0, 6.28);
    const out = rng.range(0.05, 0.3);
    const height = rng.range(1.3, 1.9);
    // Cattails lean along x only, which is why the head needs a tilt about z alone to follow the
    // stalk.
    const lean = rng.range(-0.12, 0.12);
    const [x, z] = [Math.sin(angle) * out, Math.cos(angle) * out];
    return [
      cylSpan([x, REED_ROOT, z], [x + lean, height, z], 0.015, 0x7a9a3e, { seg: 4, wind: [0, 0.9] }),
      shapePart(cylGeo(0.045, 0.045, 0.26, 6), 0x6b4423, [x + lean, height - 0.1, z], [0, 0, -0.5 * lean], {
        wind: 0.9,
      }),
    ];
  });
  return [leaves, cattails];
}

export function waterLily(rng: Rng): PartList {
  return times(2 + rng.int(2), (k): PartList => {
    const angle = rng.range(0, 6.28);
    const out = k ? rng.range(0.5, 0.8) : 0;
    const r = k ? rng.range(0.22, 0.34) : 0.42;
    const [x, z] = [Math.cos(angle) * out, Math.sin(angle) * out];
    // Every pad lies 0.002 higher than the one before it. Pads can overlap, and two in the same
    // plane would flicker.
    const pad = shapePart(
      flatDisc(r, 9, 0.55),
      k % 2 ? 0x5fa84a : 0x4f9a48,
      [x, 0.012 + 0.002 * k, z],
      [0, rng.range(0, 6.28), 0],
    );
    // Only the first and largest pad carries a flower, made of two petal rings and a heart stacked
    // at heights 0.03, 0.05 and 0.1.
    if (k) return pad;
    const bloom = x + 0.05;
    return [
      pad,
      shapePart(petalFan(0.17, 7, 0.55, 0.7), 0xffb0d0, [bloom, 0.03, z], [0, 0, 0], { glow: 0.15 }),
      shapePart(petalFan(0.11, 6, 1, 0.7), 0xfff0f6, [bloom, 0.05, z], [0, 0.5, 0], { glow: 0.2 }),
      shapePart(ballGeo(0.035, 0), 0xffd65a, [bloom, 0.1, z], [0, 0, 0], { glow: 0.4 }),
    ];
  });
}
