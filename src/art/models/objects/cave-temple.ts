/*
 * Assembles an underground temple from simple solids in fixed places. Three stacked terraces form
 * the base, with their tops at 0.25, 0.5 and 0.75, and the heights of altar, obelisk, pillars and
 * braziers are written out to match, so a change to the steps must be carried through by hand. The
 * stone painters take fixed seeds. Only the stalagmites and loose rocks draw from the generator,
 * so the building itself comes out the same each time.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boxGeo, coneGeo, cylGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { mirrored, shapePart } from '../shapes/parts';
import {
  CAVE_COLORS,
  CRYSTAL_PALETTES,
  caveRockPart,
  coats,
  crystalCorePart,
  crystalPart,
  stalagmitePart,
  tintPainter,
} from './cave-kit';

/** A stepped ruin with an altar, an obelisk, pillars and a sealed gate. */

const { rune } = CAVE_COLORS;
const STONE = 0x6e7682;
const STONE_FOOT = 0x3a404a;
const LIGHT_STONE = 0xaab2bc;
const EIGHTH = Math.PI / 4;

/** Mossy near the ground, light on top. */
function templePainter(seed: number): VertexPainter {
  // Faces whose normal has a y above 0.6 take 0.45 of the light tint; steeper ones keep the mossy
  // noise alone.
  return coats(
    noisePainter(0.16, seed, { moss: 0.9, mossColor: 0x2f8a6a, mossTop: 0.7 }),
    tintPainter(LIGHT_STONE, (n) => (n.y > 0.6 ? 0.45 : 0)),
  );
}

const stone = (geo: BufferGeometry, at: Point3, seed: number, turn?: Point3): ShapePart =>
  shapePart(geo, STONE, at, turn, { to: STONE_FOOT, paint: templePainter(seed) });
const lightStone = (geo: BufferGeometry, at: Point3, seed: number, turn?: Point3): ShapePart =>
  shapePart(geo, LIGHT_STONE, at, turn, { paint: templePainter(seed) });
const runeMark = (geo: BufferGeometry, at: Point3, turn?: Point3, glow = 1): ShapePart =>
  shapePart(geo, rune, at, turn, { glow });

/** [dx, dy, turn, height] of the strokes of a glyph. */
const GLYPH = [
  [0, 0, 0, 0.15],
  [0.06, 0.02, 0.8, 0.09],
  [-0.06, -0.02, 0.8, 0.09],
] as const;

/**
 * The caller's map passes its index as level, so the sizes must be listed from the bottom up.
 * Level 2 is centred at 0.625 and fills 0.5 to 0.75.
 */
function terrace(size: number, level: number): PartList {
  const y = 0.125 + 0.25 * level;
  return [
    stone(boxGeo(size, 0.25, size), [0, y, 0], 3 * level),
    Array.from({ length: 5 - level }, (_, n) => {
      // Centres the row of 5 - level glyphs: level 1 has four, at -2.25, -0.75, 0.75 and 2.25.
      const x = 1.5 * (n - (4 - level) / 2);
      return GLYPH.map(([dx, dy, turn, height]) =>
        runeMark(boxGeo(0.035, height, 0.02), [x + dx, y + dy, size / 2 + 0.01], [0, 0, turn]),
      );
    }),
  ];
}

/** Strips of light around the top terrace. */
function inlay(): PartList {
  // Strips 0.02 high around this y reach 0.765, just above the top step at 0.75; level with it,
  // the two surfaces would flicker.
  const y = 0.755;
  return mirrored((s) => [
    runeMark(boxGeo(4.2, 0.02, 0.07), [0, y, 2.1 * s], undefined, 0.9),
    runeMark(boxGeo(0.07, 0.02, 4.2), [2.1 * s, y, 0], undefined, 0.9),
    mirrored((u) => runeMark(boxGeo(0.5, 0.02, 0.06), [2.35 * s, y, 2.35 * u], [0, s * u * EIGHTH, 0])),
  ]);
}

/**
 * Stacked from the top step upward: the block ends at 1.505, the slab at 1.625 and the bowl at
 * 1.845. The glowing disc reaches 1.85, so it shows just above the bowl's rim. Raising one piece
 * means raising those above it.
 */
function altar(): PartList {
  const z = 0.6;
  const ring = { scale: [1.4, 0.7, 1], glow: 1 } as const;
  return [
    stone(boxGeo(1.5, 0.75, 0.95), [0, 1.13, z], 5),
    lightStone(boxGeo(1.7, 0.14, 1.1), [0, 1.555, z], 6),
    shapePart(cylGeo(0.38, 0.22, 0.22, 8), 0x4a5058, [0, 1.735, z]),
    shapePart(cylGeo(0.32, 0.32, 0.03, 8), 0xb8fff0, [0, 1.835, z], undefined, { glow: 1 }),
    crystalCorePart([0, 1.805, z], [0.05, 2.355, 0.62], 0.1, { core: 0xe8fff8, mid: rune }),
    shapePart(torusArcGeo(0.2, 0.025, TAU, 10), rune, [0, 1.155, 1.08], undefined, ring),
    runeMark(cylGeo(0.07, 0.07, 0.02, 6), [0, 1.155, 1.09], [RIGHT_ANGLE, 0, 0]),
  ];
}

/**
 * The eighth of a turn brings a flat side of the four-sided shaft to the front, where the marks
 * are. The shaft ends at 2.555 + 1.8 = 4.355, exactly where the cone begins.
 */
function obelisk(): PartList {
  return [
    stone(cylGeo(0.42, 0.62, 3.6, 4), [0, 2.555, -1.5], 8, [0, EIGHTH, 0]),
    lightStone(coneGeo(0.45, 0.6, 4), [0, 4.655, -1.5], 9, [0, EIGHTH, 0]),
    [0, 1, 2, 3, 4].map((k) => {
      const side = k % 2 ? 1 : -1;
      // The shaft narrows upward, so each higher mark sits a little further back.
      return runeMark(boxGeo(0.08, 0.32, 0.02), [0.05 * side, 1.555 + 0.5 * k, -1 - 0.012 * k], [0, 0, 0.3 * side]);
    }),
  ];
}

/** [x, z, height]; the low ones are broken. */
export const TEMPLE_PILLARS = [
  [-3.1, 2.9, 4.2],
  [3.1, 2.9, 1.6],
  [-3.4, 0, 2.4],
  [3.4, 0, 4],
  [-3.1, -2.9, 4.2],
  [3.1, -2.9, 1.1],
] as const;

/**
 * The foot stands on the second step, from 0.5 to 0.74, and the shaft starts there. Above a height
 * of 3 a pillar counts as whole and gets a capital and a rune; otherwise it gets a slanted stump
 * and a fallen drum on its outer side. The index c only varies the seeds and the turn.
 */
function pillar(c: number, x: number, z: number, height: number): PartList {
  const top = 0.74 + height;
  const side = Math.sign(x);
  return [
    stone(boxGeo(0.95, 0.24, 0.95), [x, 0.62, z], c + 10),
    stone(cylGeo(0.34, 0.4, height, 8), [x, 0.74 + height / 2, z], c + 20, [0, 0.3 * c, 0]),
    height > 3
      ? [
          lightStone(boxGeo(0.9, 0.3, 0.9), [x, top + 0.15, z], c + 30),
          runeMark(boxGeo(0.05, 0.6, 0.02), [x, 2.1, z + (z < 0 ? -0.39 : 0.39)]),
        ]
      : [
          lightStone(coneGeo(0.36, 0.3, 8), [x, top + 0.12, z], c + 40, [0.3, 0, 0.2]),
          stone(cylGeo(0.36, 0.36, 0.9, 8), [x + 1.7 * side, 0.36, z + 0.6], c + 50, [RIGHT_ANGLE, 0, 0.5 * side]),
        ],
  ];
}

/** Between two piers, sealed by a portal that still glows. */
function backGate(): PartList {
  const z = -4.2;
  const pier = (x: number, height: number): ShapePart =>
    stone(boxGeo(1.6, height, 0.7), [x, 0.5 + height / 2, z], 3 * x);
  // Depth order matters here: the front of the dark sheet is at z = -4.4, the rings sit at -4.38
  // and the small marks at -4.37, so the glow is not swallowed. The two slabs behind cover the
  // sheet's back.
  return [
    pier(-2.6, 2.6),
    pier(2.6, 2.1),
    shapePart(boxGeo(3.6, 0.7, 0.7), STONE, [0, 3.35, z], [0, 0, 0.04], { paint: templePainter(70) }),
    lightStone(boxGeo(1.2, 0.5, 0.72), [-1.5, 3.95, z], 71, [0, 0, -0.1]),
    shapePart(boxGeo(3.6, 2.8, 0.1), 0x1a1e24, [0, 1.9, -4.45]),
    // Where it stands in the open it is seen from behind, too.
    stone(boxGeo(3.7, 1.5, 0.3), [0, 1.25, -4.63], 72),
    lightStone(boxGeo(3.6, 1.3, 0.24), [0, 2.62, -4.6], 73),
    runeMark(torusArcGeo(0.85, 0.05, TAU, 14), [0, 1.95, -4.38]),
    runeMark(torusArcGeo(0.5, 0.035, TAU, 10), [0, 1.95, -4.38], [0, 0, 0.4], 0.8),
    Array.from({ length: 6 }, (_, k) => {
      // Six marks, 60 degrees apart, on a circle outside the larger ring. Turning each by its own
      // angle lays its long side along the circle.
      const angle = (TAU * k) / 6;
      const at: Point3 = [1.1 * Math.cos(angle), 1.95 + 1.1 * Math.sin(angle), -4.37];
      return runeMark(boxGeo(0.05, 0.22, 0.02), at, [0, 0, angle]);
    }),
  ];
}

/** [dx, dz, radius, height] */
const COLD_FLAMES = [
  [0, 0, 0.17, 0.6],
  [0.08, 0.05, 0.1, 0.42],
  [-0.07, -0.04, 0.1, 0.38],
] as const;

/**
 * The side is 1 or -1 and sets x. The bowl's rim ends at 1.125, and half its height is added to
 * each flame so that its base rests there.
 */
function brazier(side: number): PartList {
  const [x, z] = [1.6 * side, 3.3];
  const fire = { to: 0x3fe0c0, glow: 1, wind: [0.1, 1.5] } as const;
  return [
    stone(cylGeo(0.32, 0.22, 0.5, 6), [x, 0.755, z], 80 + side),
    lightStone(cylGeo(0.38, 0.32, 0.12, 6), [x, 1.065, z], 80 + side),
    COLD_FLAMES.map(([dx, dz, r, height]) =>
      shapePart(coneGeo(r, height, 5), 0xe8fffa, [x + dx, 1.125 + height / 2, z + dz], undefined, fire),
    ),
  ];
}

/** [x, z, radius, height] */
const TEMPLE_CRYSTALS = [
  [3.7, -3.7, 0.3, 1.6],
  [3.3, -3.4, 0.2, 1],
  [3.9, -3.2, 0.16, 0.8],
] as const;

/** [x, z, size] */
const TEMPLE_ROCKS = [
  [4.6, 2, 0.4],
  [4.9, 1.2, 0.3],
  [-4.8, -1.5, 0.35],
  [1.5, 4.9, 0.3],
  [-2.8, -4.95, 0.28],
] as const;

export function undergroundTemple(rng: Rng): PartList {
  return [
    [9.6, 7.6, 5.6].map(terrace),
    inlay(),
    altar(),
    obelisk(),
    TEMPLE_PILLARS.map(([x, z, height], c) => pillar(c, x, z, height)),
    lightStone(boxGeo(3.6, 0.4, 0.6), [-3.25, 4.1, 0.9], 60, [0, RIGHT_ANGLE, 0]),
    lightStone(boxGeo(2.2, 0.4, 0.6), [-2, 0.9, 4.6], 61, [0.15, 0.4, 0.42]),
    backGate(),
    mirrored(brazier),
    stalagmitePart(rng, 4.4, -4.3, 2.2, 0.4),
    stalagmitePart(rng, 4, -4.6, 1.2, 0.26),
    stalagmitePart(rng, -4.5, 4.3, 1.5, 0.32),
    stalagmitePart(rng, -4.4, -4.4, 3, 0.45),
    TEMPLE_CRYSTALS.map(([x, z, radius, height], spin) => {
      // The tips spread away from the point x = 3.6, z = -3.5, with a lean of 0.25 to the front.
      // The crystal at x = 3.3 ends at 3.3 - 0.42 = 2.88, the one at 3.9 ends at 4.32.
      const tip: Point3 = [x + 1.4 * (x - 3.6), 0.4 + height, z + 1.4 * (z + 3.5) + 0.25];
      return crystalPart([x, 0.4, z], tip, radius, CRYSTAL_PALETTES.mor, { spin });
    }),
    TEMPLE_ROCKS.map(([x, z, s]) => caveRockPart(rng, s, 0.7 * s, s, [x, 0.08, z], { paint: { cap: 0.9 } })),
  ];
}
