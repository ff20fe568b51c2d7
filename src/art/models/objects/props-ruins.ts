/*
 * Builds columns, an arch, a wall and a slab as nested part lists of stone blocks. Its stone
 * colours are also used by the camp and wood props. Loose stones around the broken column and the
 * wall come from one helper, while blocks of a structure mostly share one painter, so that their
 * weathering matches. The order of random draws decides the shape a seed gives.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boulderGeometry, boxGeo, cylGeo } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter, rockPainter } from '../shapes/paint';
import { leafSpan, mirrored, shapePart, times } from '../shapes/parts';

/** What is left of stone buildings. */

export const PROPS_STONE = 0xb5b0a2;
export const PROPS_STONE_DARK = 0x8a877c;
/** Of single blocks among the others. */
export const PROPS_STONE_PALE = 0xc4bfb0;

/**
 * The place comes as a function so that it is drawn after the boulder has taken its random
 * numbers. Passing a finished point would swap that order and change the stones of every seed.
 */
function rubble(rng: Rng, r: number, at: () => Point3): ShapePart {
  const stone = boulderGeometry(rng, { sx: r, sy: 0.7 * r, sz: r, rough: 0.3, detail: 0 });
  const paint = rockPainter(PROPS_STONE_DARK, PROPS_STONE, { moss: 0.5 });
  return shapePart(stone, PROPS_STONE, at(), [0, 0, 0], { paint });
}

/**
 * Takes the choice once, when the object table is made, and returns the builder that later gets
 * the generator. Only the broken kind draws a height, so the same seed gives the two kinds
 * different paint seeds.
 */
export function stoneColumn(broken: boolean): (rng: Rng) => PartList {
  return (rng) => {
    const height = broken ? rng.range(0.9, 1.6) : 2.7;
    const seed = rng.range(0, 40);
    // The plinth is 0.24 high and the ring on it 0.2, so the shaft starts at 0.44. A whole column
    // has its shaft top at 3.14, the capital up to 3.36 and the slab up to 3.56.
    const top = 0.44 + height;
    const paint = noisePainter(0.13, seed, { moss: 1.3, mossTop: broken ? 2 : 1.3 });
    const shaded = { to: PROPS_STONE_DARK, paint };
    const standing = [
      shapePart(boxGeo(1, 0.24, 1), PROPS_STONE, [0, 0.12, 0], [0, 0, 0], shaded),
      shapePart(cylGeo(0.42, 0.47, 0.2, 10), PROPS_STONE, [0, 0.34, 0], [0, 0, 0], { paint }),
      shapePart(cylGeo(0.33, 0.38, height, 10), PROPS_STONE, [0, 0.44 + height / 2, 0], [0, 0, 0], shaded),
    ];
    if (broken) return [standing, fallenDrum(rng, top, seed)];
    const twist: Point3 = [0, rng.range(-0.05, 0.05), 0];
    return [
      standing,
      shapePart(cylGeo(0.46, 0.35, 0.22, 10), PROPS_STONE, [0, top + 0.11, 0], [0, 0, 0], { paint }),
      shapePart(boxGeo(1, 0.2, 1), PROPS_STONE, [0, top + 0.32, 0], twist, { paint }),
    ];
  };
}

/**
 * The boulder at the shaft's top is wider than the shaft, 0.36 against 0.33, and hides the flat
 * cut. The right angle about x lays the drum on its side.
 */
function fallenDrum(rng: Rng, top: number, seed: number): PartList {
  const jagged = boulderGeometry(rng, { sx: 0.36, sy: 0.3, sz: 0.36, rough: 0.35, detail: 0 });
  const angle = rng.range(0, 6.28);
  const lies: Point3 = [Math.cos(angle) * 1.25, 0.31, Math.sin(angle) * 1.25];
  return [
    shapePart(jagged, PROPS_STONE, [0, top, 0], [0, 0, 0], { paint: rockPainter(PROPS_STONE_DARK, PROPS_STONE) }),
    shapePart(cylGeo(0.33, 0.35, 0.9, 10), PROPS_STONE, lies, [RIGHT_ANGLE, 0, angle + 0.4], {
      to: PROPS_STONE_DARK,
      paint: noisePainter(0.13, seed + 5, { moss: 1.6, mossTop: 2 }),
    }),
    times(3, () => {
      // Keeps the stones off the drum: 1 to 5 radians further on leaves at least 1 radian on one
      // side and 6.28 - 5 = 1.28 on the other.
      const turn = angle + rng.range(1, 5);
      const r = rng.range(0.14, 0.26);
      return rubble(rng, r, () => [
        Math.cos(turn) * rng.range(0.7, 1.2),
        0.3 * r,
        Math.sin(turn) * rng.range(0.7, 1.2),
      ]);
    }),
  ];
}

export function ruinArch(rng: Rng): PartList {
  const paint = noisePainter(0.13, rng.range(0, 40), { moss: 1.2, mossTop: 1.6 });
  // Shared by piers and arch, so the arch springs from the middle of each pier. The colliders in
  // the object table repeat this 1.55 by hand.
  const radius = 1.55;
  const piers = mirrored((side) => {
    const x = radius * side;
    return [
      shapePart(boxGeo(0.8, 2.3, 0.8), PROPS_STONE, [x, 1.15, 0], [0, 0, 0], { to: PROPS_STONE_DARK, paint }),
      shapePart(boxGeo(0.95, 0.22, 0.95), PROPS_STONE, [x, 0.11, 0], [0, 0, 0], { paint }),
      shapePart(boxGeo(0.92, 0.16, 0.92), PROPS_STONE, [x, 2.36, 0], [0, 0, 0], { paint }),
    ];
  });
  const arch = times(9, (k) => {
    // Half a step in, so nine blocks lie evenly over the half circle and k = 4 lands on exactly 90
    // degrees as the keystone. Taking a right angle off the turn leaves the keystone upright. The
    // arc starts at 2.44, the top of the pier's cap.
    const angle = (Math.PI * (k + 0.5)) / 9;
    const at: Point3 = [Math.cos(angle) * radius, 2.44 + Math.sin(angle) * radius, 0];
    const keystone = k === 4;
    const block = keystone ? boxGeo(0.62, 0.72, 0.78) : boxGeo(0.56, 0.6, 0.78);
    return shapePart(block, keystone ? 0xcfc9b8 : PROPS_STONE, at, [0, 0, angle - RIGHT_ANGLE], { paint });
  });
  const ivy = times(6, () => {
    // Ivy grows on the pier at -x alone; z = 0.42 is just in front of its face at 0.4.
    const x = -radius + rng.range(-0.3, 0.3);
    const y = rng.range(1.2, 2.4);
    const tip: Point3 = [x + rng.range(-0.15, 0.15), y - rng.range(0.35, 0.7), 0.46];
    return leafSpan([x, y, 0.42], tip, 0.2, 0x86c05a, { to: 0x3d7a34, wind: [0.5, 0] });
  });
  return [piers, arch, ivy];
}

/**
 * Blocks in each course, from the ground up.
 */
const COURSES = [6, 5, 4, 2];

export function ruinedWall(rng: Rng): PartList {
  const paint = noisePainter(0.15, rng.range(0, 40), { moss: 1.3, mossTop: 1.2 });
  const courses = COURSES.map((blocks, i) => {
    // Odd courses move by about half a block so that the joints don't line up. The two blocks of
    // the top course also slide by whole slots of 0.52: with slots = 1 the first lies at -1.3 +
    // 0.25 + 0.52 = -0.53.
    const shift = i % 2 ? 0.25 : 0;
    const slots = i === 3 ? rng.int(3) : 0;
    return times(blocks, (j): PartList => {
      // Gaps occur in the upper two courses only, for about 22 blocks in 100. The index is tested
      // first, so the lower courses use up no random number here.
      if (i >= 2 && rng() < 0.22) return null;
      const width = rng.range(0.44, 0.54);
      return shapePart(
        boxGeo(width, 0.4, rng.range(0.5, 0.58)),
        rng() < 0.3 ? PROPS_STONE_PALE : PROPS_STONE,
        [-1.3 + shift + (j + slots) * 0.52, 0.2 + 0.4 * i, rng.range(-0.03, 0.03)],
        [0, rng.range(-0.05, 0.05), rng.range(-0.02, 0.02)],
        { to: PROPS_STONE_DARK, paint },
      );
    });
  });
  const fallen = times(3, () => {
    const r = rng.range(0.16, 0.28);
    return rubble(rng, r, () => [rng.range(-1.6, 1.6), 0.3 * r, rng.range(0.5, 0.9) * rng.sign()]);
  });
  return [courses, fallen];
}

export function stoneSlab(rng: Rng): PartList {
  const slab = boulderGeometry(rng, {
    sx: rng.range(0.6, 0.9),
    sy: 0.14,
    sz: rng.range(0.5, 0.8),
    rough: 0.18,
    flatTop: 0.2,
  });
  const paint = rockPainter(PROPS_STONE_DARK, PROPS_STONE_PALE, { moss: 0.15 });
  return shapePart(slab, PROPS_STONE, [0, 0.03, 0], [0, 0, 0], { paint });
}
