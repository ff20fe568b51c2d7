/*
 * Assembles a stepped altar from simple solids, laid out by hand in metres around the y axis with
 * its front toward +z. `fireAltar` joins the stones, the fire running down the front, the glowing
 * runes, the spikes behind and a brazier on each side. The groups share no state but repeat the
 * same heights and depths as plain numbers: step tops at 0.3, 0.6 and 0.9, the block up to 1.65
 * and the slab up to 1.82. Whoever moves a stone must move the strips, runes and chain ends that
 * lie on it.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boxGeo, coneGeo, cylGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { mirrored, placeGroup, radial, shapePart, times } from '../shapes/parts';
import {
  aroundY,
  columnGeometry,
  obsidianSheenPainter,
  saggingChain,
  shardGeometry,
  VOLCANO_EMBER,
  VOLCANO_IRON,
  VOLCANO_IRON_LIGHT,
  VOLCANO_LAVA_HOT,
  VOLCANO_OBSIDIAN,
} from './volcano-kit';

/** A stepped altar of dark glass; fire runs from its dish down the front. */

const polished = (seed: number): VertexPainter =>
  obsidianSheenPainter(seed, { top: 0x4a4268, topK: 1, dark: 0x1a1624 });

const lit = (geo: ShapePart['geo'], at: Point3, rot: Point3 = [0, 0, 0], color = VOLCANO_EMBER): ShapePart =>
  shapePart(geo, color, at, rot, { glow: 1 });

/**
 * Half the angle that one side of an octagon spans. Turning the steps by it brings a flat side to
 * the front instead of a corner, which the runnel and the runes rely on.
 */
const EIGHTH = Math.PI / 8;

/** Radii of the octagonal steps, each 0.3 m high, and how far their flat sides stand out. */
const STEPS = [2.9, 2.15, 1.45];
/**
 * The distance from the middle to a flat side is the radius times cos 22.5°, here about 2.68, 1.99
 * and 1.34. The cast to a tuple lets `altarRunes` take the first two as plain numbers.
 */
const SIDES = STEPS.map((radius) => radius * Math.cos(EIGHTH)) as [number, number, number];

/**
 * Stacked without gaps: the steps end at 0.9, the block fills 0.9 to 1.65 and the slab 1.65 to
 * 1.82. The iron dish sinks 0.01 into the slab, and the fire in it ends at 1.88, which is 0.02
 * above the iron.
 */
function altarStones(): PartList {
  return [
    STEPS.map((radius, j) =>
      shapePart(cylGeo(radius, radius, 0.3, 8), VOLCANO_OBSIDIAN, [0, 0.3 * j + 0.15, 0], [0, EIGHTH, 0], {
        paint: polished(9 * j + 2),
      }),
    ),
    shapePart(boxGeo(1.7, 0.75, 0.95), VOLCANO_OBSIDIAN, [0, 1.275, 0], [0, 0, 0], { paint: polished(31) }),
    shapePart(boxGeo(2.05, 0.17, 1.22), VOLCANO_OBSIDIAN, [0, 1.735, 0], [0, 0, 0], { paint: polished(40) }),
    shapePart(cylGeo(0.44, 0.44, 0.05, 8), VOLCANO_IRON, [0, 1.835, 0]),
    lit(cylGeo(0.37, 0.37, 0.04, 8), [0, 1.86, 0], [0, 0, 0], VOLCANO_LAVA_HOT),
  ];
}

/** From the dish over the block's edge and down all steps. */
function fireRunnel(): PartList {
  const steps = [2, 1, 0].map((j) => {
    // The top step has no step above it, so its tread starts at 0.475, half the depth of the
    // block. For the bottom step the tread runs from 1.99 to 2.68.
    const from = SIDES[j + 1] ?? 0.475;
    const to = SIDES[j] as number;
    // One strip lies on the tread and one hangs down the riser. Both centres are shifted 0.005 out
    // of the stone, so the 0.025 thick strips stand about 0.018 proud and don't flicker against
    // the surface beneath.
    return [
      lit(boxGeo(0.11, 0.025, to - from), [0, 0.3 * j + 0.305, (to + from) / 2]),
      lit(boxGeo(0.11, 0.3, 0.025), [0, 0.3 * j + 0.15, to + 0.005]),
    ];
  });
  // Starts at the fire's edge, z 0.37, and runs to the slab's edge at 0.61. The slab overhangs the
  // block, so the strip down the block steps back from 0.615 to 0.48.
  return [
    lit(boxGeo(0.11, 0.025, 0.24), [0, 1.825, 0.49]),
    lit(boxGeo(0.11, 0.17, 0.025), [0, 1.735, 0.615]),
    lit(boxGeo(0.11, 0.75, 0.025), [0, 1.275, 0.48]),
    steps,
  ];
}

/** Bars of each rune: x, y, width, height and tilt. */
const RUNES: readonly (readonly (readonly [x: number, y: number, w: number, h: number, tilt: number])[])[] = [
  [
    [0, 0, 0.05, 0.2, 0],
    [0.09, 0.03, 0.045, 0.13, 0.7],
    [-0.09, 0.03, 0.045, 0.13, -0.7],
  ],
  [
    [-0.07, 0, 0.045, 0.2, 0.35],
    [0.07, 0, 0.045, 0.2, -0.35],
    [0, -0.06, 0.16, 0.04, 0],
  ],
  [
    [0, 0.04, 0.2, 0.045, 0],
    [0, -0.05, 0.045, 0.14, 0],
    [0.13, -0.04, 0.045, 0.1, 0.5],
  ],
  [
    [-0.08, 0, 0.045, 0.2, 0],
    [0.08, 0, 0.045, 0.2, 0],
    [0, 0, 0.045, 0.2, 0.9],
  ],
];

/** Onto a side of the altar that looks along an angle. */
const onSide = (parts: PartList, angle: number, out: number, y: number): PartList =>
  placeGroup(parts, [0, angle, 0], aroundY(angle, out, y));

/**
 * Builds the bars flat, facing +z, and then lets `onSide` turn and carry them out. The index wraps
 * at 4, so 8 gives the first rune again. `size` scales the bars and their offsets but not their
 * depth of 0.03.
 */
function rune(index: number, angle: number, out: number, height: number, size = 1): PartList {
  const bars = RUNES[index % 4]?.map(([x, y, w, h, tilt]) =>
    lit(boxGeo(w * size, h * size, 0.03), [x * size, y * size, 0], [0, 0, tilt]),
  );
  return onSide(bars, angle, out, height);
}

function altarRunes(): PartList {
  const [bottom, middle] = SIDES;
  // Side length of an octagon whose sides lie 2.34 out, about 1.94, plus the strip's own width of
  // 0.07 so that neighbours overlap at the corners.
  const line = 2 * 2.34 * Math.tan(EIGHTH) + 0.07;
  const ring = radial(8, (_sin, _cos, _i, angle) => {
    const corner = angle + EIGHTH;
    // The ring lies on the bottom tread, between 1.99 and 2.68. The short spokes reach from 2.44
    // to 2.80, which fits only at the corners, where the step extends to 2.9.
    return [
      lit(boxGeo(line, 0.025, 0.07), aroundY(angle, 2.34, 0.305), [0, angle, 0]),
      lit(boxGeo(0.06, 0.025, 0.36), aroundY(corner, 2.62, 0.305), [0, corner, 0]),
    ];
  });
  // The front belongs to the runnel.
  const sides = times(7, (i) => {
    const k = i + 1;
    const angle = (k * Math.PI) / 4;
    // Each side gets a rune between two bars on the middle riser. Sides 2, 4 and 6 also get a
    // larger one on the bottom riser; the others leave `false` in the list.
    return [
      rune(k, angle, middle + 0.005, 0.45),
      onSide(
        [-0.42, 0.42].map((x) => lit(boxGeo(0.04, 0.13, 0.03), [x, 0, 0])),
        angle,
        middle + 0.005,
        0.45,
      ),
      k % 2 === 0 && rune(k + 2, angle, bottom + 0.005, 0.15, 1.1),
    ];
  });
  return [
    ring,
    sides,
    rune(3, RIGHT_ANGLE, 0.855, 1.3, 1.6),
    rune(1, -RIGHT_ANGLE, 0.855, 1.3, 1.6),
    mirrored((side) => [
      lit(boxGeo(0.05, 0.36, 0.03), [0.45 * side, 1.3, 0.48]),
      lit(boxGeo(0.2, 0.05, 0.03), [0.45 * side, 1.42, 0.48], [0, 0, 0.5 * side]),
      lit(boxGeo(0.05, 0.05, 0.03), [0.62 * side, 1.2, 0.48]),
    ]),
  ];
}

/** x, z, radius, height and where the tip leans. */
const SPIKES = [
  [0, -1.95, 0.52, 4.5, [0, -0.5]],
  [-1.05, -1.75, 0.42, 3.5, [-0.45, -0.5]],
  [1.1, -1.7, 0.44, 3.7, [0.5, -0.45]],
  [-1.95, -1.2, 0.36, 2.6, [-0.7, -0.3]],
  [2, -1.15, 0.34, 2.4, [0.7, -0.3]],
  [-2.45, -0.3, 0.26, 1.5, [-0.5, 0]],
  [2.5, -0.25, 0.26, 1.4, [0.5, 0]],
] as const;

/** x, z, radius, height and the colour at the foot. */
const FLAMES = [
  [0, 0, 0.26, 0.9, 0xff8a2a],
  [0.1, 0.06, 0.16, 0.62, 0xffb23a],
  [-0.09, -0.05, 0.15, 0.56, 0xff6a1a],
  [0, 0.03, 0.1, 0.5, 0xffe27a],
] as const;

function flameTongues([x, y, z]: Point3, size = 1): ShapePart[] {
  return FLAMES.map(([dx, dz, r, height, to]) => {
    // The cone is centred on its own height, so half of that is added to keep every flame's foot
    // at y, however tall it is.
    const at: Point3 = [x + dx * size, y + (height * size) / 2, z + dz * size];
    return shapePart(coneGeo(r * size, height * size, 5), 0xfff0a8, at, [0, 0, 0], { to, glow: 1, wind: [0.2, 2.2] });
  });
}

/**
 * `side` is 1 or -1 and flips x. The pillar stands on the bottom step at 0.3 and the bowl's rim
 * ends at 2.24. One chain hangs from that rim, the other starts near a tall spike at the back, and
 * both end close to an eyelet at the slab, so these points belong together.
 */
function brazier(side: number): PartList {
  const at = (y: number): Point3 => [2.2 * side, y, 0.85];
  const eyelet = (x: number, z: number): ShapePart =>
    shapePart(torusArcGeo(0.07, 0.022, Math.PI * 2, 6), VOLCANO_IRON_LIGHT, [x * side, 1.74, z], [0, RIGHT_ANGLE, 0]);
  return [
    shapePart(cylGeo(0.3, 0.38, 0.16, 6), VOLCANO_OBSIDIAN, at(0.38), [0, 0, 0], { paint: polished(5) }),
    shapePart(columnGeometry(0.2, 1.36, { y0: 0, taper: 0.86 }), VOLCANO_OBSIDIAN, at(0.46), [0, 0, 0], {
      paint: obsidianSheenPainter(3 * side + 8, { topK: 0.3 }),
    }),
    shapePart(cylGeo(0.3, 0.18, 0.12, 6), VOLCANO_OBSIDIAN, at(1.88), [0, 0, 0], { paint: polished(6) }),
    shapePart(cylGeo(0.55, 0.26, 0.3, 8), VOLCANO_IRON_LIGHT, at(2.09), [0, 0, 0], { to: 0x8a3a1c, glow: 0.18 }),
    shapePart(torusArcGeo(0.55, 0.04, Math.PI * 2, 8), VOLCANO_IRON, at(2.24), [RIGHT_ANGLE, 0, 0]),
    lit(cylGeo(0.48, 0.48, 0.05, 8), at(2.23)),
    flameTongues(at(2.23), 1.15),
    saggingChain([1.7 * side, 2.16, 0.75], [1.02 * side, 1.74, 0.35], 0.3, 9),
    saggingChain([1.08 * side, 2.25, -1.6], [0.95 * side, 1.74, -0.5], 0.22, 9),
    eyelet(1.03, 0.35),
    eyelet(0.96, -0.5),
  ];
}

export function fireAltar(rng: Rng): PartList {
  // The spikes are the one group that draws from `rng`, in table order. Adding or moving an entry
  // changes the shape of those after it.
  const spikes = SPIKES.map(([x, z, r, height, lean], i) =>
    shapePart(shardGeometry(r, height, rng, { lean, n: 5, shoulder: 0.5 }), VOLCANO_OBSIDIAN, [x, 0, z], [0, 0, 0], {
      glow: 0.14,
      paint: obsidianSheenPainter(5 * i),
    }),
  );
  return [altarStones(), fireRunnel(), altarRunes(), spikes, mirrored(brazier)];
}
