/*
 * Builds the pieces of a temple as lists of coloured three.js geometries, with y pointing up and
 * fronts facing +x. Sizes come in as arguments or are fixed numbers, and some pieces are scaled as
 * a whole at the end. Small pieces go into larger ones: the fire bowl and the altar take their
 * fire from sacredFlame, the statue and the altar their sun from templeEmblem. The functions keep
 * no state between calls, so their order doesn't matter.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, cylinderPrim, placeParts, RIGHT_ANGLE } from '../kit';
import { BRASS_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { halfDisc } from './kit/solids';
import {
  TEMPLE_ACCENT,
  TEMPLE_BASE,
  TEMPLE_BRONZE,
  TEMPLE_FLAME,
  TEMPLE_FLAME_CORE,
  TEMPLE_FLAME_TONGUE,
  TEMPLE_GLASS,
  TEMPLE_GOLD,
  TEMPLE_MARBLE,
  TEMPLE_PLINTH,
  TEMPLE_PODIUM,
  TEMPLE_SHAFT,
  TEMPLE_TRIM,
} from './templecolors';

/** What the temple is built of: columns, friezes, flames and signs of the sun. */

const { CLOTH, GLASS, MARBLE, STONE } = DETAIL_MAT;

// Structure

export function templePodium(x0: number, x1: number, z0: number, z1: number, height: number): BufferGeometry[] {
  const [x, z] = [(x0 + x1) / 2, (z0 + z1) / 2];
  const [long, wide] = [x1 - x0, z1 - z0];
  // One panel for about every 0.7 of width, but at least two: a width of 4.2 gives 6 panels, each
  // 0.64 wide with 0.06 between them. They go on the x1 face alone.
  const panels = Math.max(2, Math.round(wide / 0.7));
  // Centre of a wall that starts on the base at 0.2 and ends under the slab at height - 0.08. The
  // height has to exceed 0.34, or the panels get no positive size.
  const middle = (height + 0.12) / 2;
  return [
    boxAt(long + 0.16, 0.2, wide + 0.16, TEMPLE_BASE, x, 0.1, z, { m: STONE }),
    boxAt(long, height - 0.28, wide, TEMPLE_PODIUM, x, middle, z, { m: STONE }),
    boxAt(long + 0.08, 0.08, wide + 0.08, TEMPLE_TRIM, x, height - 0.04, z, { m: MARBLE }),
    ...Array.from({ length: panels }, (_, k) =>
      boxAt(
        0.04,
        height - 0.34,
        wide / panels - 0.06,
        jitterColor(TEMPLE_PODIUM, 7 * k, 0.08),
        x1 + 0.01,
        middle,
        z0 + ((k + 0.5) * wide) / panels,
        { m: STONE },
      ),
    ),
  ];
}

/** `radius` is the shaft's at its foot; the abacus ends at `height`. */
export function templeColumn(height: number, radius: number, goldRing = false): BufferGeometry[] {
  const plate = 2.8 * radius;
  // Radii are shares of the shaft's foot, while heights are absolute, so a thicker column keeps
  // its mouldings equally high. At height 3 the shaft is 2.5 long and runs from 0.24 to 2.74.
  const drum = (top: number, bottom: number, high: number, color: number, y: number) =>
    drumAt(top * radius, bottom * radius, high, 10, color, 0, y, 0, { m: MARBLE });
  const parts = [
    boxAt(plate, 0.12, plate, TEMPLE_PLINTH, 0, 0.06, 0, { m: MARBLE }),
    drum(1.15, 1.32, 0.12, TEMPLE_TRIM, 0.18),
    drum(0.86, 1, height - 0.5, TEMPLE_SHAFT, height / 2 - 0.01),
    drum(1.4, 0.88, 0.14, TEMPLE_TRIM, height - 0.18),
    boxAt(plate, 0.1, plate, TEMPLE_MARBLE, 0, height - 0.05, 0, { m: MARBLE }),
  ];
  // At 0.95 of the radius the ring stands out from the shaft, which has narrowed to 0.86 at its
  // top.
  if (goldRing) parts.push(drumAt(0.95 * radius, 0.95 * radius, 0.06, 10, TEMPLE_GOLD, 0, height - 0.28, 0));
  return parts;
}

/** Architrave, coloured band and cornice, 0.56 high; `y` is the top of the walls. */
export function templeFrieze(
  x: number,
  width: number,
  depth: number,
  y: number,
  gold: boolean,
  front = true,
): BufferGeometry[] {
  // The band is 0.03 further in than the architrave on all sides, which leaves a recess for the
  // blocks and lozenges.
  const parts = [
    boxAt(width, 0.2, depth, TEMPLE_TRIM, x, y + 0.1, 0, { m: MARBLE }),
    boxAt(width - 0.06, 0.24, depth - 0.06, TEMPLE_ACCENT, x, y + 0.32, 0),
    boxAt(width + 0.18, 0.12, depth + 0.18, TEMPLE_MARBLE, x, y + 0.5, 0, { m: MARBLE }),
  ];
  // Spreads blocks evenly from 0.06 inside one end to 0.06 inside the other, so there is one more
  // block than there are steps. A length of 4.2 gives 10 steps of 0.408 and 11 blocks, from -2.04
  // to 2.04.
  const row = (length: number, put: (along: number, lozenge: boolean) => BufferGeometry) => {
    const count = Math.max(3, Math.round(length / 0.42));
    const step = (length - 0.12) / count;
    for (let k = 0; k <= count; k++) {
      const along = 0.06 - length / 2 + k * step;
      parts.push(put(along, false));
      // A lozenge sits halfway to the next block, so the last block has none after it.
      if (gold && k < count) parts.push(put(along + step / 2, true));
    }
  };
  for (const side of [-1, 1]) {
    const z = side * (depth / 2 - 0.02);
    row(width, (along, lozenge) =>
      lozenge
        ? boxAt(0.09, 0.09, 0.03, TEMPLE_GOLD, x + along, y + 0.32, z, { rz: Math.PI / 4 })
        : boxAt(0.09, 0.22, 0.04, TEMPLE_TRIM, x + along, y + 0.32, z, { m: MARBLE }),
    );
  }
  // The long sides always get their rows; this one is for the +x end and can be left out. The -x
  // end stays plain.
  if (front) {
    const face = x + width / 2 - 0.02;
    row(depth, (along, lozenge) =>
      lozenge
        ? boxAt(0.03, 0.09, 0.09, TEMPLE_GOLD, face, y + 0.32, along, { rx: Math.PI / 4 })
        : boxAt(0.04, 0.22, 0.09, TEMPLE_TRIM, face, y + 0.32, along, { m: MARBLE }),
    );
  }
  return parts;
}

/** A block beside the steps that runs toward +x, with a slab for what stands on it. */
export function stairCheek(length: number, height: number): BufferGeometry[] {
  // The block begins at x = 0, where the stairs meet the building, and the slab's upper face is
  // exactly at `height`, so an ornament can be set there.
  return [
    boxAt(length + 0.04, 0.16, 0.5, TEMPLE_BASE, length / 2 + 0.02, 0.08, 0, { m: STONE }),
    boxAt(length, height - 0.08, 0.42, TEMPLE_PODIUM, length / 2, height / 2 - 0.04, 0, { m: STONE }),
    boxAt(length + 0.05, 0.08, 0.48, TEMPLE_TRIM, length / 2 + 0.02, height - 0.04, 0, { m: MARBLE }),
  ];
}

/** Round-headed, facing +x; the origin is the middle of the upright part. */
export function templeWindow(width: number, height: number): BufferGeometry[] {
  // Narrow windows get a thinner border: a width of 0.25 gives 0.06, and from a third of a unit on
  // it stays at 0.08.
  const border = Math.min(0.08, 0.24 * width);
  // Frame, glass and bars are stacked along x, with front faces at 0.045, 0.06 and 0.075, so that
  // none of them flickers against another. The upright bar ends at 0.45 of the width above the
  // springing, just inside the round head.
  return [
    boxAt(0.05, height, width + 2 * border, TEMPLE_TRIM, 0.02, 0, 0, { m: MARBLE }),
    halfDisc(width / 2 + border, 0.05, TEMPLE_TRIM, { x: 0.02, y: height / 2, m: MARBLE }),
    boxAt(0.05, height, width, TEMPLE_GLASS, 0.035, 0, 0, { m: GLASS }),
    halfDisc(width / 2, 0.05, TEMPLE_GLASS, { x: 0.035, y: height / 2, m: GLASS }),
    boxAt(0.03, height + 0.45 * width, 0.03, TEMPLE_GOLD, 0.06, 0.225 * width, 0),
    boxAt(0.03, 0.03, width, TEMPLE_GOLD, 0.06, height / 2, 0),
    boxAt(0.12, 0.07, width + 2 * border + 0.08, TEMPLE_TRIM, 0.05, -height / 2 - 0.03, 0, { m: MARBLE }),
  ];
}

// Signs and ornaments

/** A sun that faces +x, with a ray for each segment. */
export function templeEmblem(radius: number, segments: number): BufferGeometry[] {
  const disc = (r: number) => cylinderPrim(r, r, 0.035, 14).rotateZ(RIGHT_ANGLE);
  // The smaller a disc, the further forward it lies, by 0.01 a step, so the larger ones show as
  // rings around it.
  return [
    coloredMesh(disc(0.62 * radius), TEMPLE_GOLD, { x: 0.02 }),
    coloredMesh(disc(0.44 * radius), TEMPLE_BRONZE, { x: 0.03 }),
    coloredMesh(disc(0.3 * radius), TEMPLE_GOLD, { x: 0.04 }),
    ...Array.from({ length: segments }, (_, k) => {
      // Angle 0 points up, and the same angle in `rx` turns the ray's tip outward. Rays reach from
      // 0.56 to 1 radius, so their feet hide behind the disc of 0.62, and they get slimmer as
      // `segments` grows.
      const angle = (k / segments) * Math.PI * 2;
      const out = 0.78 * radius;
      return coneAt(
        (1.5 * radius) / segments,
        0.44 * radius,
        4,
        TEMPLE_GOLD,
        0.02,
        out * Math.cos(angle),
        out * Math.sin(angle),
        { rx: angle, sx: 0.35 },
      );
    }),
  ];
}

/** A golden palm leaf on a gable's apex, spread across it. */
export function ridgeOrnament(x: number, y: number, scale: number): BufferGeometry[] {
  // Lengths are 1.06, 1.28, 1.5, 1.28 and 1.06. Lifting a ball by half its length puts its foot at
  // the origin, so the turn by 0.5 radians a leaf fans them out from one point.
  const leaves = [-2, -1, 0, 1, 2].map((k) => {
    const length = 1.5 - 0.22 * Math.abs(k);
    const leaf = ballAt(0.5, TEMPLE_GOLD, 0, length / 2, 0, { sx: 0.22, sy: length, sz: 0.36 });
    return placeParts([leaf], { y: 0.2, rx: 0.5 * k });
  });
  return placeParts(
    [
      boxAt(0.5, 0.4, 1.1, TEMPLE_TRIM, 0, 0.1, 0, { m: MARBLE }),
      ...leaves.flat(),
      ballAt(0.2, TEMPLE_BRONZE, 0.08, 0.32, 0),
    ],
    { x, y, s: scale },
  );
}

/** A fire bowl on a slender foot, about a metre high at scale 1. */
export function templeOrnament(scale: number): BufferGeometry[] {
  // The flame is set on the rim before the whole is scaled, so bowl and fire keep their
  // proportions. With its middle cone 0.279 high, it ends at about 1.02.
  return placeParts(
    [
      boxAt(0.36, 0.1, 0.36, TEMPLE_BASE, 0, 0.05, 0, { m: STONE }),
      boxAt(0.26, 0.2, 0.26, TEMPLE_PLINTH, 0, 0.2, 0, { m: MARBLE }),
      drumAt(0.07, 0.11, 0.26, 8, TEMPLE_SHAFT, 0, 0.43, 0, { m: MARBLE }),
      drumAt(0.2, 0.08, 0.18, 10, TEMPLE_TRIM, 0, 0.64, 0, { m: MARBLE }),
      drumAt(0.215, 0.215, 0.04, 10, TEMPLE_GOLD, 0, 0.73, 0),
      ...placeParts(sacredFlame(0.15, 0.9), { y: 0.74 }),
    ],
    { s: scale },
  );
}

/**
 * A marble figure on a pedestal that lifts a sun above its head, about 1.65 high in all. The arms'
 * tilt has the opposite sign on the two sides, so that both lean inward to the emblem.
 */
export function templeStatue(): BufferGeometry[] {
  return [
    boxAt(0.42, 0.14, 0.42, TEMPLE_BASE, 0, 0.07, 0, { m: STONE }),
    boxAt(0.34, 0.36, 0.34, TEMPLE_TRIM, 0, 0.32, 0, { m: MARBLE }),
    boxAt(0.38, 0.06, 0.38, TEMPLE_MARBLE, 0, 0.53, 0, { m: MARBLE }),
    drumAt(0.08, 0.18, 0.5, 10, TEMPLE_SHAFT, 0, 0.81, 0, { m: MARBLE }),
    ballAt(0.12, TEMPLE_SHAFT, 0, 1.04, 0, { sx: 0.75, sy: 0.8, sz: 1.2, m: MARBLE }),
    ballAt(0.085, TEMPLE_SHAFT, 0.01, 1.2, 0, { sy: 1.15, m: MARBLE }),
    ballAt(0.095, TEMPLE_TRIM, -0.02, 1.22, 0, { sy: 1.1, m: MARBLE }),
    ...[-1, 1].map((side) =>
      boxAt(0.055, 0.42, 0.06, TEMPLE_SHAFT, 0.01, 1.24, 0.11 * side, { rx: -0.12 * side, m: MARBLE }),
    ),
    ...placeParts(templeEmblem(0.13, 8), { x: -0.01, y: 1.52 }),
  ];
}

/** Hangs on a wall that faces +x; the origin is the middle of the cloth. */
export function templeBanner(): BufferGeometry[] {
  // The cone is turned upside down and pressed flat to make the cloth's point; its base of 2 ×
  // 0.19 matches the cloth's width of 0.38, and it starts where the cloth ends, at -0.525.
  return [
    drumAt(0.025, 0.025, 0.54, 6, TEMPLE_GOLD, 0.05, 0.525, 0, { rx: RIGHT_ANGLE }),
    boxAt(0.03, 1.05, 0.38, TEMPLE_ACCENT, 0.03, 0, 0, { m: CLOTH }),
    coneAt(0.19, 0.24, 4, TEMPLE_ACCENT, 0.03, -0.645, 0, { rx: Math.PI, sx: 0.08, m: CLOTH }),
    ...[-0.17, 0.17].map((z) => boxAt(0.035, 1.05, 0.035, TEMPLE_GOLD, 0.032, 0, z)),
    boxAt(0.035, 0.2, 0.2, TEMPLE_GOLD, 0.035, 0.126, 0, { rx: Math.PI / 4 }),
    drumAt(0.065, 0.065, 0.03, 10, TEMPLE_BRONZE, 0.055, 0.126, 0, { rz: RIGHT_ANGLE }),
  ];
}

// Fire

/** `radius` is the bed's; a factor of 1 gives a flame about twice as high as the bed is wide. */
export function sacredFlame(radius: number, factor: number): BufferGeometry[] {
  // A measure from which the cones take their shares, not the flame's own height: radius 0.15 and
  // factor 0.9 give 0.45, and a middle cone of 0.279.
  const high = (factor * radius) / 0.3;
  const tongues = [0, 1, 2, 3, 4].flatMap((k) => {
    const length = high * (k % 2 ? 0.44 : 0.32);
    const tongue = coneAt(0.36 * radius, length, 5, k % 2 ? TEMPLE_FLAME_TONGUE : TEMPLE_FLAME, 0, length / 2, 0);
    // Takes two steps: the first moves the tongue off the middle and leans it outward, the second
    // swings it around the flame's axis. A single turn with the offset would not carry it around
    // the bed.
    return placeParts(placeParts([tongue], { x: 0.5 * radius, rz: -0.3 }), { ry: (k / 5) * Math.PI * 2 + 0.3 });
  });
  return [
    drumAt(0.92 * radius, 0.92 * radius, 0.04, 10, TEMPLE_FLAME_CORE, 0, 0.02, 0),
    ...tongues,
    coneAt(0.5 * radius, 0.62 * high, 7, TEMPLE_FLAME, 0, 0.31 * high, 0),
    coneAt(0.3 * radius, 0.496 * high, 6, TEMPLE_FLAME_CORE, 0, 0.248 * high, 0),
  ];
}

/** A lying ring, for the rims of bowls and bells. */
export function flatRing(radius: number, tube: number, color: number, y: number): BufferGeometry {
  // A torus from three.js stands upright around the z axis, so a quarter turn about x lays it
  // flat.
  return coloredMesh(new TorusGeometry(radius, tube, 5, 14).rotateX(RIGHT_ANGLE), color, { y });
}

export function flameAltar(scale: number): BufferGeometry[] {
  // The corners are about 0.34 from the middle, which keeps the candles clear of the bowl's rim at
  // 0.285.
  const candles = [-0.24, 0.24].flatMap((x) =>
    [-0.24, 0.24].flatMap((z) => [
      drumAt(0.025, 0.025, 0.12, 6, 0xfaf2dc, x, 0.69, z),
      coneAt(0.02, 0.06, 5, TEMPLE_FLAME_CORE, x, 0.78, z),
    ]),
  );
  // The emblem sits on the body's front face at x = 0.25, and its rays end at 0.39, just under the
  // coloured band that begins at 0.40.
  return placeParts(
    [
      boxAt(0.62, 0.14, 0.62, TEMPLE_BASE, 0, 0.07, 0, { m: STONE }),
      boxAt(0.5, 0.44, 0.5, TEMPLE_PLINTH, 0, 0.35, 0, { m: MARBLE }),
      boxAt(0.52, 0.08, 0.52, TEMPLE_ACCENT, 0, 0.44, 0),
      boxAt(0.6, 0.07, 0.6, TEMPLE_MARBLE, 0, 0.6, 0, { m: MARBLE }),
      drumAt(0.26, 0.14, 0.16, 10, BRASS_COLOR, 0, 0.71, 0),
      flatRing(0.26, 0.025, TEMPLE_GOLD, 0.79),
      ...placeParts(sacredFlame(0.24, 1.1), { y: 0.76 }),
      ...placeParts(templeEmblem(0.09, 8), { x: 0.25, y: 0.3 }),
      ...candles,
    ],
    { s: scale },
  );
}
