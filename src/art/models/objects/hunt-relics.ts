/*
 * Builds the carved relics of the forest: a standing stone with glowing glyphs, an altar with
 * offerings and the fallen head of a statue. The exported builders return nested part lists, put
 * together from small local helpers that place one shape or one themed group. Random sizes and
 * offsets come from the `rng` that is passed in, one draw after another, so adding, dropping or
 * reordering a draw changes the shapes that are drawn after it. The statue's head and the altar's
 * stones, runes and offerings take no `rng` and come out the same in each build. Colours are
 * shared with the rest of the hunting set through the kit and the moss tones of the woods.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  bladeGeometry,
  boulderGeometry,
  boxGeo,
  cylGeo,
  facetGeo,
  noisyRock,
  petalFan,
  torusArcGeo,
} from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter, noisePainter, rockPainter } from '../shapes/paint';
import { coneSpan, leafSpan, limbChain, mirrored, placeGroup, radial, shapePart, times } from '../shapes/parts';
import { HUNT_LAMP, HUNT_RUNE, HUNT_STONE, HUNT_STONE_DARK } from './hunt-kit';
import { MOSS, MOSS_DARK } from './hunt-woods';

/** Stones that an old people carved and left to the forest. */

const footStone = (
  rng: Rng,
  [sx, sy, sz]: Point3,
  at: Point3,
  moss: number,
  { rough = 0.3, light = HUNT_STONE } = {},
): ShapePart =>
  shapePart(boulderGeometry(rng, { sx, sy, sz, rough }), HUNT_STONE, at, [0, 0, 0], {
    paint: rockPainter(HUNT_STONE_DARK, light, { moss }),
  });

/**
 * The blade is turned about the vertical axis alone. Callers step `turn` by 1.9 or 1.7 radians
 * from blade to blade, so that neighbours face different ways.
 */
const grassBlade = (height: number, width: number, lean: number, at: Point3, turn: number): ShapePart =>
  shapePart(bladeGeometry(height, width, lean), 0xb8d86a, at, [0, turn, 0], { to: 0x4f8f3a, wind: [0, 0.9] });

/**
 * Stacks two blocks and a capping boulder, with proportions taken from `height`. At a height of 3
 * the lower block runs from -0.15 to 1.71 and the upper one from 1.59 to 2.91, so they overlap by
 * 0.12 and the small random tilt of the upper block opens no gap at the joint. The first 0.15 is
 * sunk in the ground.
 */
export function runeStone(rng: Rng, variant: number): PartList {
  const height = rng.range(2.5, 3.3);
  const width = rng.range(0.95, 1.2);
  // Tied to the fixed z of 0.312 in `runeGlyphs`: half of this depth is 0.3, the front face of the
  // lower block. A deeper stone would swallow the glyphs.
  const depth = 0.6;
  // Shared by the painter of the blocks and that of the boulder on top.
  const seed = rng.range(0, 40);
  const paint = noisePainter(0.17, seed, { moss: 1.5, mossTop: 2.2 });
  // The glyphs are placed in the same group as the blocks, so they follow the stone's small random
  // placement and stay on its face. The foot stones and the grass are left out of the group and
  // keep their own places on the ground.
  const stone = placeGroup(
    [
      shapePart(boxGeo(width, 0.62 * height, depth), HUNT_STONE, [0, 0.31 * height - 0.15, 0], [0, 0, 0], {
        to: HUNT_STONE_DARK,
        paint,
      }),
      shapePart(
        boxGeo(0.86 * width, 0.44 * height, 0.88 * depth),
        HUNT_STONE,
        [rng.range(-0.04, 0.04), 0.8 * height - 0.15, 0],
        [0, 0, rng.range(-0.04, 0.04)],
        { paint },
      ),
      shapePart(
        boulderGeometry(rng, { sx: 0.42 * width, sy: 0.3, sz: 0.44 * depth, rough: 0.35, detail: 0 }),
        HUNT_STONE,
        [rng.range(-0.1, 0.1), height + 0.02, 0],
        [0, 0, 0],
        { paint: rockPainter(HUNT_STONE_DARK, HUNT_STONE, { moss: 0.9, seed }) },
      ),
      runeGlyphs(variant, 0.5 * height),
    ],
    [rng.range(-0.07, 0.03), 0, rng.range(-0.08, 0.08)],
    [0, 0, 0],
  );
  // The foot stones follow `width` and stand just past the sides: at a width of 1 they are centred
  // on 0.6 and -0.62, while the block ends at 0.5. The grass stands at z 0.38, in front of the
  // face at 0.3.
  return [
    stone,
    footStone(rng, [0.4, 0.3, 0.36], [0.6 * width, 0.1, 0.3], 0.7),
    footStone(rng, [0.3, 0.22, 0.3], [-0.62 * width, 0.08, -0.25], 0.7),
    times(3, (j) => grassBlade(0.4, 0.07, 0.14, [-0.3 * width + 0.12 * j, 0, 0.38], 1.9 * j)),
  ];
}

/** On the stone's front, around the height `y`. */
function runeGlyphs(variant: number, y: number): PartList {
  // `up` is measured from the height `y`. A bar 0.03 thick, centred on z 0.312, reaches from 0.297
  // to 0.327: its back is sunk in the lower block's face, so the two surfaces do not flicker
  // against each other.
  const lit = (geo: ShapePart['geo'], x: number, up: number, tilt = 0): ShapePart =>
    shapePart(geo, HUNT_RUNE, [x, y + up, 0.312], [0, 0, tilt], { glow: 1 });
  const bar = (w: number, h: number, x: number, up: number, tilt = 0): ShapePart =>
    lit(boxGeo(w, h, 0.03), x, up, tilt);
  if (variant === 0) {
    return [
      lit(torusArcGeo(0.2, 0.026, Math.PI * 2, 10), 0, 0.15),
      bar(0.045, 0.78, 0, 0.05),
      mirrored((side) => lit(ballGeo(0.04, 0), 0.26 * side, -0.3)),
    ];
  }
  // Three chevrons that point up, above a dot. A bar's half length of 0.17, tilted by 0.7, spans
  // 0.17 * sin(0.7) = 0.11 sideways, which equals its x offset, so the two bars of a pair meet on
  // the centre line.
  if (variant === 1) {
    return [
      times(3, (j) => mirrored((side) => bar(0.045, 0.34, 0.11 * side, 0.4 - 0.34 * j, 0.7 * side))),
      lit(ballGeo(0.045, 0), 0, -0.62),
    ];
  }
  // Any variant besides 0 and 1 ends here: an upright with two pairs of branches. The negative
  // tilt leans their tops outward while their lower ends touch the upright, since 0.17 * sin(0.85)
  // is about 0.13. The short bars carry on from the tips of the upper pair.
  return [
    bar(0.045, 0.9, 0, 0),
    mirrored((side) => [
      bar(0.04, 0.34, 0.13 * side, 0.3, -0.85 * side),
      bar(0.04, 0.26, 0.1 * side, 0.02, -0.85 * side),
      bar(0.04, 0.16, 0.27 * side, 0.46, 0.3 * side),
    ]),
  ];
}

/** x, z and colour. */
const OFFERED_FLOWERS = [
  [0.75, 0.3, 0xffb7d0],
  [0.95, 0.05, 0xffffff],
  [0.7, -0.2, 0xffe27a],
] as const;

/** x, z and height. */
const CANDLES = [
  [1.08, -0.45, 0.2],
  [-1.1, -0.42, 0.13],
  [-0.95, -0.52, 0.24],
] as const;

export function forestAltar(rng: Rng): PartList {
  return [altarStones(), altarRunes(), altarOfferings(), altarMoss(rng)];
}

/**
 * The side blocks end at 0.72 and the slab begins at 0.70, so it rests slightly sunk in them. Its
 * top at 0.94 is the level on which the runes, candles and flowers are laid; move them along when
 * the slab changes.
 */
function altarStones(): PartList {
  const paint = noisePainter(0.15, 7, { moss: 1.3, mossTop: 9 });
  const shaded = { to: HUNT_STONE_DARK, paint };
  return [
    mirrored((side) =>
      shapePart(boxGeo(0.6, 0.72, 1.05), HUNT_STONE, [0.8 * side, 0.36, 0], [0, 0.06 * side, 0], shaded),
    ),
    shapePart(boxGeo(2.5, 0.24, 1.35), HUNT_STONE, [0, 0.82, 0], [0, 0.03, 0.015], { paint }),
    shapePart(boxGeo(1.5, 0.16, 0.7), HUNT_STONE, [0, 0.08, 1.05], [0, -0.04, 0], shaded),
  ];
}

/**
 * The ring is turned by a right angle to lie flat on the slab. The six strokes around it are
 * centred 0.53 out and 0.14 long, so they run from 0.46 to 0.6, clear of the ring at 0.4. Turning
 * each stroke by its own `angle` makes its long side point away from the middle.
 */
function altarRunes(): PartList {
  const lit = { glow: 1 };
  return [
    shapePart(torusArcGeo(0.4, 0.024, Math.PI * 2, 14), HUNT_RUNE, [0, 0.95, 0], [RIGHT_ANGLE, 0, 0], lit),
    radial(6, (sin, cos, _, angle) =>
      shapePart(boxGeo(0.03, 0.02, 0.14), HUNT_RUNE, [sin * 0.53, 0.95, cos * 0.53], [0, angle, 0], lit),
    ),
    shapePart(cylGeo(0.27, 0.15, 0.15, 9), HUNT_STONE_DARK, [0, 1.02, 0]),
    shapePart(cylGeo(0.23, 0.23, 0.02, 9), HUNT_RUNE, [0, 1.09, 0], [0, 0, 0], lit),
    shapePart(ballGeo(0.05, 0), 0xeafff6, [0.05, 1.28, 0.02], [0, 0, 0], { glow: 1, wind: 1.2 }),
    shapePart(ballGeo(0.035, 0), 0xeafff6, [-0.08, 1.46, -0.04], [0, 0, 0], { glow: 1, wind: 1.4 }),
  ];
}

function altarOfferings(): PartList {
  // Both the bent branch and its side shoot use this point, which keeps the fork joined.
  const twig: Point3 = [-0.8, 1, 0.05];
  // Candles stand on the slab's top at 0.94, so half their height is added to find the middle. One
  // of height 0.2 ends at 1.14 and its flame is centred at 1.19, 0.05 above the wax.
  return [
    limbChain([[-1.05, 0.98, 0.25], twig, [-0.55, 1.02, 0.2]], 0.04, 0.015, 0x5a4030, { seg: 5, point: true }),
    coneSpan(twig, [-0.72, 1.04, -0.25], 0.025, 0x5a4030, { seg: 4 }),
    OFFERED_FLOWERS.map(([x, z, color]) => [
      shapePart(petalFan(0.1, 6, 0.4), color, [x, 0.955, z], [0, 7 * x, 0]),
      shapePart(ballGeo(0.03, 0), 0xffd84a, [x, 0.975, z]),
    ]),
    CANDLES.map(([x, z, height]) => [
      shapePart(cylGeo(0.045, 0.055, height, 6), 0xf2ead0, [x, 0.94 + height / 2, z]),
      shapePart(facetGeo(0.045), HUNT_LAMP, [x, 0.99 + height, z], [0, 0, 0], {
        scale: [0.8, 1.6, 0.8],
        glow: 1,
        wind: 0.25,
      }),
    ]),
  ];
}

const altarMoss = (rng: Rng): PartList =>
  shapePart(noisyRock(0.34, rng, { squash: 0.35 }), MOSS, [1.05, 0.93, 0.5], [0, 0, 0], {
    paint: gradientPainter(MOSS_DARK, MOSS),
  });

/** The head of a giant that lies half on its side. */
export function toppledStatue(rng: Rng): PartList {
  // The same tone as the light colour of the head's own painter, so that the stones around it look
  // like pieces broken off. Change both together.
  const pale = 0xbab7a8;
  // `statueHead` is modelled around its own origin and placed here as one group. The moss, stones
  // and leaves are given in the object's space, so they do not follow when the head is moved.
  return [
    placeGroup(statueHead(), [-0.32, 0.25, 0.62], [0, 0.72, 0], 1.25),
    shapePart(noisyRock(0.7, rng, { squash: 0.35 }), MOSS, [-0.75, 1.75, -0.2], [0, 0, 0], {
      paint: gradientPainter(MOSS_DARK, 0x9acb58),
    }),
    footStone(rng, [0.7, 0.5, 0.6], [1.7, 0.2, 0.6], 0.7, { rough: 0.32, light: pale }),
    footStone(rng, [0.45, 0.34, 0.5], [-1.7, 0.14, 1], 0.7, { rough: 0.32, light: pale }),
    footStone(rng, [0.5, 0.6, 0.5], [0.6, 0.2, -1.6], 0.9, { light: pale }),
    times(5, (e) =>
      leafSpan(
        [-1.2 + 0.12 * e, 1.5 - 0.1 * e, 0.55 + 0.1 * e],
        [-1.5 + 0.1 * e, 0.9 - 0.12 * e, 0.9 + 0.12 * e],
        0.2,
        e % 2 ? 0x8ecb5a : 0x6aa84a,
        { to: 0x2f6238, wind: [0, 0.5] },
      ),
    ),
    times(4, (e) => grassBlade(0.45, 0.08, 0.16, [1.2 + 0.1 * e, 0, 1.3 - 0.14 * e], 1.7 * e)),
  ];
}

/**
 * The face looks along +z. The skull is a ball stretched to half axes of 1, 1.25 and 1.05, and the
 * features are set by hand against that surface: at x 0.44 and y 0.15 it lies at z 0.93, which is
 * where the eye sockets are centred. The glowing eye sits in the socket on the +x side alone; the
 * long cracks run down the other half.
 */
function statueHead(): PartList {
  const paint = noisePainter(0.16, 9);
  const block = (size: Point3, color: number, pos: Point3, rot: Point3 = [0, 0, 0]): ShapePart =>
    shapePart(boxGeo(...size), color, pos, rot, { paint });
  // Takes no painter, so that sockets, mouth and cracks stay evenly dark against the mottled
  // stone.
  const hollow = (size: Point3, color: number, pos: Point3, rot: Point3): ShapePart =>
    shapePart(boxGeo(...size), color, pos, rot);
  return [
    shapePart(ballGeo(1, 2), 0xb5b0a2, [0, 0, 0], [0, 0, 0], {
      scale: [1, 1.25, 1.05],
      paint: rockPainter(0x7a7d76, 0xbab7a8, { moss: 1, seed: 3 }),
    }),
    block([2.1, 0.3, 2.2], 0xa7a294, [0, 0.62, 0]),
    block([0.34, 0.6, 1.5], 0xa7a294, [0, 1.25, -0.1]),
    block([1.5, 0.22, 0.3], 0xc2bdae, [0, 0.36, 0.95], [0.15, 0, 0]),
    block([0.3, 0.7, 0.4], 0xc2bdae, [0, 0, 1.06], [-0.2, 0, 0]),
    hollow([0.7, 0.07, 0.1], 0x4a4a46, [0, -0.52, 0.92], [0.2, 0, 0]),
    block([0.9, 0.34, 0.5], 0xb5b0a2, [0, -0.86, 0.66], [0.35, 0, 0]),
    mirrored((side) => [
      hollow([0.44, 0.2, 0.12], 0x33332f, [0.44 * side, 0.15, 0.93], [0.05, 0.2 * side, 0]),
      block([0.5, 0.75, 0.3], 0xaaa698, [side, -0.1, 0.2], [0, 0, 0.08 * side]),
    ]),
    shapePart(ballGeo(0.1, 1), 0x6fe6ff, [0.44, 0.15, 0.97], [0, 0, 0], { scale: [1.4, 0.8, 0.6], glow: 1 }),
    hollow([0.05, 1.3, 0.06], 0x33332f, [-0.38, -0.1, 0.96], [0.1, 0, 0.5]),
    hollow([0.04, 0.6, 0.06], 0x33332f, [-0.7, 0.2, 0.78], [0.1, -0.4, -0.3]),
  ];
}
