/*
 * Builds rocks with smaller stones beside them, loose pebbles and a standing stone with a glowing
 * rune. The natural stones are boulder shapes with a rock painter, while the standing stone is a
 * four-sided pillar with a pointed cap and boxes for the strokes. Sizes and places come from the
 * random source, so the order of draws is part of the result.
 */
import { boulderGeometry, boxGeo, coneGeo, cylGeo } from '../shapes/geo';
import type { PartList } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter, rockPainter } from '../shapes/paint';
import { shapePart, times } from '../shapes/parts';
import { NATURE_ROCK_DARK, NATURE_ROCK_LIGHT } from './nature-kit';

/** Rocks, pebbles and the standing stones that someone carved once. */

export function natureRock(moss: number): (rng: Rng) => PartList {
  return (rng) => {
    const sx = rng.range(0.8, 1.1);
    const sy = rng.range(0.6, 0.9);
    const sz = rng.range(0.7, 1);
    const rock = shapePart(
      boulderGeometry(rng, { sx, sy, sz, rough: 0.32 }),
      NATURE_ROCK_LIGHT,
      [0, 0.42 * sy, 0],
      [0, rng.range(0, 6), 0],
      { paint: rockPainter(NATURE_ROCK_DARK, NATURE_ROCK_LIGHT, { moss, seed: rng.range(0, 50) }) },
    );
    // The small stones lie about as far out as the big rock is wide, so they lean against it or
    // stand just beside it. They take 0.7 of its moss: 1 becomes 0.7, and 0 stays bare.
    const beside = times(1 + rng.int(2), () => {
      const angle = rng.range(0, 6.28);
      const s = rng.range(0.28, 0.48);
      const out = rng.range(0.85, 1.15);
      return shapePart(
        boulderGeometry(rng, { sx: s, sy: 0.8 * s, sz: s * rng.range(0.8, 1.1), rough: 0.3 }),
        NATURE_ROCK_LIGHT,
        [Math.cos(angle) * out, 0.3 * s, Math.sin(angle) * out],
        [0, 0, 0],
        { paint: rockPainter(NATURE_ROCK_DARK, NATURE_ROCK_LIGHT, { moss: moss * 0.7, seed: rng.range(0, 50) }) },
      );
    });
    return [rock, beside];
  };
}

export function pebbleScatter(rng: Rng): PartList {
  return times(4 + rng.int(3), () => {
    const angle = rng.range(0, 6.28);
    const out = rng.range(0, 0.7);
    const s = rng.range(0.09, 0.22);
    return shapePart(
      boulderGeometry(rng, { sx: s, sy: 0.7 * s, sz: s * rng.range(0.7, 1.2), rough: 0.25, detail: 0 }),
      NATURE_ROCK_LIGHT,
      [Math.cos(angle) * out, 0.25 * s, Math.sin(angle) * out],
      [0, 0, 0],
      { paint: rockPainter(0x6b706c, 0xb4b8ae) },
    );
  });
}

/** Strokes of the rune: share of the stone's height, what is added to it, width, height, x. */
const RUNE_STROKES = [
  [0.72, 0, 0.2, 0.035, 0],
  [0.72, 0, 0.035, 0.22, 0],
  [0.52, 0, 0.16, 0.035, -0.03],
  [0.52, -0.09, 0.035, 0.16, 0.05],
  [0.35, 0, 0.035, 0.2, -0.07],
  [0.35, 0, 0.035, 0.2, 0.07],
  [0.35, 0.1, 0.17, 0.035, 0],
] as const;

export function standingStone(rng: Rng): PartList {
  const height = rng.range(2.3, 2.8);
  // A cylinder with four sides has its corners on the axes. An eighth of a full turn brings a flat
  // side to face z, where the rune goes; cap and pillar need the same turn for their edges to
  // meet.
  const quarter = Math.PI / 4;
  const pillar = shapePart(cylGeo(0.34, 0.52, height, 4), 0x8d948e, [0, height / 2 - 0.1, 0], [0, quarter, 0], {
    to: 0x6a716c,
    paint: noisePainter(0.16, rng.range(0, 30), { moss: 1.4, mossTop: 1.5 }),
  });
  // The cap is as wide as the pillar's top and starts 0.02 below it, so no gap shows.
  const cap = shapePart(coneGeo(0.34, 0.4, 4), 0x8d948e, [0, height + 0.08, 0], [0, quarter, 0], {
    paint: noisePainter(0.16, 3),
  });
  const rune = RUNE_STROKES.map(([share, more, w, h, x]) => {
    const y = share * height + more;
    // Distance from the axis to the flat side at height y. The corner radius shrinks from 0.52
    // towards 0.34, and the middle of a square's side is that radius times the root of one half.
    // With height 2.5 and share 0.72, y is 1.8, the radius about 0.39 and the face about 0.276.
    // New pillar radii must be carried over to this line.
    const face = Math.SQRT1_2 * (0.52 - (0.18 * y) / height);
    return shapePart(boxGeo(w, h, 0.03), 0x7ff0ff, [x, y, face + 0.012], [-0.075, 0, 0], { glow: 1 });
  });
  const paint = rockPainter(NATURE_ROCK_DARK, NATURE_ROCK_LIGHT, { moss: 0.6 });
  return [
    pillar,
    cap,
    rune,
    shapePart(
      boulderGeometry(rng, { sx: 0.4, sy: 0.3, sz: 0.35, rough: 0.3 }),
      NATURE_ROCK_LIGHT,
      [0.6, 0.1, -0.3],
      [0, 0, 0],
      { paint },
    ),
    shapePart(
      boulderGeometry(rng, { sx: 0.3, sy: 0.22, sz: 0.3, rough: 0.3 }),
      NATURE_ROCK_LIGHT,
      [-0.55, 0.08, 0.35],
      [0, 0, 0],
      { paint },
    ),
  ];
}
