/*
 * Turns sizes and colours into lists of coloured parts for timbering, masonry, chimneys, steps,
 * paving, battlements and wall fittings. No function keeps state: each shapes primitives or the
 * solids of solids.ts, places them through coloredMesh and hands the parts back. Repeated pieces
 * mostly follow one pattern, in which a wished size is rounded to a whole count and the length is
 * then shared out evenly, so that a row ends where its wall does. Loop indices serve as seeds for
 * the shades. Timbering and fittings face +x with the wall's plane at x = 0, the pose that
 * mountOnFace in place.ts starts from.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../../detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, RIGHT_ANGLE, spherePrim, tagSmoke } from '../../kit';
import { hashPair, IRON_COLOR, jitterColor, shadeColor } from './color';
import { cylinderAt, prismPart } from './solids';

/** What stands in, on and before walls. */

const { BRICK, CLOTH, COBBLE, GLASS, LOG, PLANK, STONE } = DETAIL_MAT;

/**
 * The middle of a footprint or row. Height is left out because each function takes it in its own
 * way, as an underside, a middle or a base.
 */
interface Spot {
  x?: number;
  z?: number;
}

// Walls

/** Posts, rails and braces on a wall that faces +x, from the base up. */
export function halfTimbering(
  width: number,
  height: number,
  base: number,
  color = 0x5a3a20,
  spacing = 0.9,
  braces = true,
): BufferGeometry[] {
  // The spacing is only a wish: a width of 4 at 0.9 gives 4.44, so 4 bays of 1. At least one bay
  // keeps the division below sound on a narrow wall.
  const bays = Math.max(1, Math.round(width / spacing));
  const bay = width / bays;
  const middle = base + height / 2;
  const parts: BufferGeometry[] = [];
  // There is one post more than bays. The outer two are centred on the wall's ends and reach 0.05
  // past them, which is why the rails are 0.1 longer than the wall.
  for (let k = 0; k <= bays; k++) {
    const z = k * bay - width / 2;
    parts.push(
      coloredMesh(boxPrim(0.06, height, 0.1), jitterColor(color, k, 0.06), { x: 0.03, y: middle, z, m: PLANK }),
    );
  }
  // The rails end flush with the posts above and below. Posts, rails and braces all have their
  // backs at x = 0 but are 0.06, 0.07 and 0.05 thick, so that their fronts never share a plane.
  for (const y of [base + 0.05, base + height - 0.05])
    parts.push(coloredMesh(boxPrim(0.07, 0.1, width + 0.1), color, { x: 0.035, y, m: PLANK }));
  if (braces) {
    // One or two bays all get a brace, more bays only every second one. In steps of two, k % 4 is
    // 0 and 2 in turn, so the lean alternates; with two bays, k is 0 and 1 and both lean alike.
    for (let k = 0; k < bays; k += bays > 2 ? 2 : 1) {
      parts.push(
        coloredMesh(boxPrim(0.05, 0.92 * Math.hypot(bay, height), 0.08), shadeColor(color, 0.95), {
          x: 0.025,
          y: middle,
          z: (k + 0.5) * bay - width / 2,
          rx: Math.atan2(bay, height) * (k % 4 < 2 ? 1 : -1),
          m: PLANK,
        }),
      );
    }
  }
  return parts;
}

/** Round logs whose ends cross at the corners. */
export function logWalls(width: number, depth: number, height: number, color: number, x = 0, z = 0): BufferGeometry[] {
  // A solid core behind the logs closes the grooves between them; it is slightly smaller than the
  // house so that the logs stand out from it.
  const core = boxPrim(width - 0.1, height, depth - 0.1);
  const parts = [coloredMesh(core, shadeColor(color, 0.85), { x, y: height / 2, z, m: LOG })];
  const courses = Math.round(height / 0.27);
  const course = height / courses;
  // The radius is more than half a course, so logs that lie on each other overlap by a tenth of a
  // course and leave no slit.
  const log = (length: number) => cylinderPrim(0.55 * course, 0.55 * course, length, 6);
  for (let k = 0; k < courses; k++) {
    const y = (k + 0.5) * course;
    [-1, 1].forEach((toward, side) => {
      // The four logs of a course take the seeds 4k to 4k + 3, so no two logs share one. Each is
      // 0.35 longer than its wall, which makes the ends stick out past the crossing logs.
      parts.push(
        coloredMesh(log(depth + 0.35).rotateX(RIGHT_ANGLE), jitterColor(color, 4 * k + side, 0.1), {
          x: x + toward * (width / 2 - 0.06),
          y,
          z,
          m: LOG,
        }),
        coloredMesh(log(width + 0.35).rotateZ(RIGHT_ANGLE), jitterColor(color, 4 * k + side + 2, 0.1), {
          x,
          y,
          z: z + toward * (depth / 2 - 0.06),
          m: LOG,
        }),
      );
    });
  }
  return parts;
}

/** A course of blocks around a house's foot, `out` proud of its walls. */
export function plinthStones(
  width: number,
  depth: number,
  height: number,
  color: number,
  { out = 0.08, m = STONE, x = 0, z = 0 }: Spot & { out?: number; m?: number } = {},
): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  const row = (length: number, alongX: boolean, toward: number, side: number) => {
    const count = Math.max(2, Math.round(length / 0.55));
    const share = length / count;
    // With the default `out` the stones are centred on the wall's plane, half of their 0.2 hidden
    // inside it.
    const across = toward * ((alongX ? depth : width) / 2 + out - 0.08);
    for (let k = 0; k < count; k++) {
      const along = (k + 0.5) * share - length / 2;
      // The middle stays at height / 2, so a stone that differs from `height` does so equally at
      // its top and its foot.
      const high = height * (0.9 + 0.2 * hashPair(k, alongX ? side : side + 5));
      const shade = jitterColor(color, alongX ? 7 * k + side : 11 * k + 3 * side, 0.1);
      parts.push(
        alongX
          ? coloredMesh(boxPrim(0.96 * share, high, 0.2), shade, { x: x + along, y: height / 2, z: z + across, m })
          : coloredMesh(boxPrim(0.2, high, 0.96 * share), shade, { x: x + across, y: height / 2, z: z + along, m }),
      );
    }
  };
  // The rows along x are longer by `out` at both ends and fill the corners; the rows along z keep
  // to the plain depth.
  [-1, 1].forEach((toward, side) => {
    row(width + 2 * out, true, toward, side);
    row(depth, false, toward, side);
  });
  return parts;
}

/** Dressed stones up the four corners, long and short in turn. */
export function cornerQuoins(
  width: number,
  depth: number,
  base: number,
  height: number,
  color: number,
  { x = 0, z = 0 }: Spot = {},
): BufferGeometry[] {
  const count = Math.max(1, Math.round(height / 0.27));
  const share = height / count;
  // On a small house the long side shrinks to width / 2.4, so that two long stones never meet in
  // the middle of a wall.
  const long = Math.min(0.34, width / 2.4, depth / 2.4);
  const short = long * 0.6;
  const proud = 0.03;
  const parts: BufferGeometry[] = [];
  [
    [1, 1],
    [1, -1],
    [-1, -1],
    [-1, 1],
  ].forEach(([sx = 1, sz = 1], corner) => {
    // biome-ignore format: the corners
    for (let k = 0; k < count; k++) {
      // The corners are listed in order around the house, so adding the corner's index makes
      // neighbours start differently: at any level, a long face at one end of a wall has a short
      // one at the other.
      const [alongX, alongZ] = (k + corner) % 2 ? [short, long] : [long, short];
      parts.push(
        coloredMesh(boxPrim(alongX, 0.92 * share, alongZ), jitterColor(color, 5 * k + corner, 0.07), {
          x: x + sx * (width / 2 + proud - alongX / 2),
          y: base + (k + 0.5) * share,
          z: z + sz * (depth / 2 + proud - alongZ / 2),
          m: STONE,
        }),
      );
    }
  });
  return parts;
}

/** A band around a footprint; the height is that of its middle. */
export function ledgeBand(
  width: number,
  depth: number,
  height: number,
  color: number,
  { x = 0, z = 0, t = 0.12, out = 0.06, m = STONE }: Spot & { t?: number; out?: number; m?: number } = {},
): BufferGeometry {
  // This is one solid slab through the whole footprint, not a hollow hoop.
  return coloredMesh(boxPrim(width + 2 * out, t, depth + 2 * out), color, { x, y: height, z, m });
}

// Chimneys

export function chimney(
  x: number,
  z: number,
  base: number,
  height: number,
  color = 0x8a5040,
  ember?: number,
): BufferGeometry[] {
  // The top of the shaft, not of the whole chimney. The cap slab reaches 0.06 above it, and both
  // pots begin slightly lower than that, so they sit in the slab without a gap.
  const top = base + height;
  const pot = 0xa8603a;
  const parts = [
    coloredMesh(boxPrim(0.5, height, 0.5), color, { x, y: base + height / 2, z, m: BRICK }),
    coloredMesh(boxPrim(0.62, 0.12, 0.62), shadeColor(color, 0.8), { x, y: top - 0.15, z, m: STONE }),
    coloredMesh(boxPrim(0.58, 0.08, 0.58), shadeColor(color, 0.7), { x, y: top + 0.02, z, m: STONE }),
    coloredMesh(cylinderPrim(0.08, 0.1, 0.25, 6), pot, { x: x + 0.1, y: top + 0.18, z: z + 0.08 }),
    coloredMesh(cylinderPrim(0.07, 0.09, 0.2, 6), pot, { x: x - 0.1, y: top + 0.15, z: z - 0.08 }),
  ];
  // Compared with undefined so that black, which is 0, still counts as a colour. The disc is
  // narrower than the taller pot and rises 0.01 above its rim.
  if (ember !== undefined)
    parts.push(coloredMesh(cylinderPrim(0.06, 0.06, 0.03, 6), ember, { x: x + 0.1, y: top + 0.3, z: z + 0.08 }));
  return parts;
}

/** A wisp above a chimney's mouth. */
export function chimneySmoke(x: number, y: number, z: number): BufferGeometry[] {
  const puff = (radius: number, aside: number, up: number, along: number) =>
    coloredMesh(spherePrim(radius, 7, 5), 0xdcdcdc, { x: x + aside, y: y + up, z: z + along });
  // Only the first and lowest puff goes through tagSmoke. Each puff overlaps the next, so the wisp
  // holds together while it drifts toward +x.
  return [
    tagSmoke(puff(0.1, 0.01, 0.08, 0)),
    puff(0.13, 0.07, 0.22, 0.03),
    puff(0.11, 0.02, 0.32, -0.05),
    puff(0.16, 0.19, 0.38, 0.04),
    puff(0.12, 0.34, 0.48, 0.1),
  ];
}

// Steps, columns and paving

/** Steps run out along +x from a door at x = 0, the highest at the door. */
export function stepParts(
  count: number,
  width: number,
  rise: number,
  run: number,
  color: number,
  m: number = STONE,
): BufferGeometry[] {
  return Array.from({ length: count }, (_, k) => {
    // Every step is a block down to the ground, so the flight is closed from the side. Three steps
    // with a rise of 0.2 are 0.6, 0.4 and 0.2 high.
    const high = (count - k) * rise;
    const shade = jitterColor(color, 3 * k + 1, 0.05);
    return coloredMesh(boxPrim(run, high, width), shade, { x: (k + 0.5) * run, y: high / 2, m });
  });
}

interface ColumnOptions {
  /** Colours of the capital and the foot. */
  cap?: number;
  /**
   * A colour, unlike the `base` of halfTimbering, cornerQuoins and chimney, which is a height.
   */
  base?: number;
  sides?: number;
  m?: number;
}

export function columnParts(
  height: number,
  radius: number,
  color: number,
  { cap = shadeColor(color, 0.95), base = shadeColor(color, 0.9), sides = 10, m = STONE }: ColumnOptions = {},
): BufferGeometry[] {
  // The plate is at most 6% of the height, so plates and rings together take under a quarter and
  // the shaft stays positive. Height 3 and radius 0.25 give a plate of 0.18, a ring of 0.162 and a
  // shaft of 2.316.
  const plate = Math.min(0.9 * radius, height * 0.06);
  const ring = plate * 0.9;
  const shaft = height - 2 * (plate + ring);
  return [
    coloredMesh(boxPrim(2.7 * radius, plate, 2.7 * radius), base, { y: plate / 2, m }),
    coloredMesh(cylinderPrim(1.1 * radius, 1.28 * radius, ring, sides), base, { y: plate + ring / 2, m }),
    coloredMesh(cylinderPrim(0.86 * radius, radius, shaft, sides), color, { y: height / 2, m }),
    coloredMesh(cylinderPrim(1.28 * radius, 0.92 * radius, ring, sides), cap, { y: height - plate - ring / 2, m }),
    coloredMesh(boxPrim(2.6 * radius, plate, 2.6 * radius), cap, { y: height - plate / 2, m }),
  ];
}

/** Flagstones about `tile` across; `y` is their underside. */
export function pavedPad(
  width: number,
  depth: number,
  color: number,
  { x = 0, y = 0, z = 0, tile = 0.5, m = COBBLE }: Spot & { y?: number; tile?: number; m?: number } = {},
): BufferGeometry[] {
  const rows = Math.max(1, Math.round(depth / tile));
  const deep = depth / rows;
  // A darker bed under the whole pad shows through the joints, which are 0.04 wide.
  const parts = [coloredMesh(boxPrim(width, 0.03, depth), shadeColor(color, 0.72), { x, y: y + 0.015, z, m })];
  for (let row = 0; row < rows; row++) {
    const stones = Math.max(1, Math.round(width / tile));
    // Every second row starts with a shorter stone, so that the joints don't line up.
    const shift = stones > 1 && row % 2 ? 0.35 : 0;
    for (let k = 0; k < stones; k++) {
      // The first and last stones are held to the pad's edges, and the last takes up the shift.
      // Four stones in a shifted row have their joints at 0.1625, 0.4125 and 0.6625 of the width,
      // against 0.25, 0.5 and 0.75 in a plain row.
      const from = k === 0 ? 0 : (k - shift) / stones;
      const to = k === stones - 1 ? 1 : (k + 1 - shift) / stones;
      const high = 0.05 + 0.012 * hashPair(row, k);
      parts.push(
        coloredMesh(boxPrim((to - from) * width - 0.04, high, deep - 0.04), jitterColor(color, 9 * row + k, 0.08), {
          x: x + ((from + to) / 2 - 0.5) * width,
          y: y + high / 2,
          z: z + ((row + 0.5) / rows - 0.5) * depth,
          m,
        }),
      );
    }
  }
  return parts;
}

// Battlements

export function merlonRow(
  length: number,
  axis: 'x' | 'z',
  height: number,
  thickness: number,
  color: number,
  { x = 0, z = 0, size = 0.3, h = 0.34 }: Spot & { size?: number; h?: number } = {},
): BufferGeometry[] {
  // Gaps are meant to be 0.8 of a merlon, and there is one gap fewer than merlons. Length 3 and
  // size 0.3 give 3.24 / 0.54 = 6. At least two are needed, since the next step divides by count -
  // 1.
  const count = Math.max(2, Math.round((length + 0.8 * size) / (1.8 * size)));
  return Array.from({ length: count }, (_, k) => {
    // The centres span length - size, so the outer merlons end flush with the row.
    const along = (k / (count - 1) - 0.5) * (length - size);
    const shade = jitterColor(color, 7 * k + 2, 0.07);
    const y = height + h / 2;
    return axis === 'x'
      ? coloredMesh(boxPrim(size, h, thickness), shade, { x: x + along, y, z, m: STONE })
      : coloredMesh(boxPrim(thickness, h, size), shade, { x, y, z: z + along, m: STONE });
  });
}

export function merlonRing(
  radius: number,
  height: number,
  color: number,
  count: number,
  { x = 0, z = 0, h = 0.34, t = 0.18 }: Spot & { h?: number; t?: number } = {},
): BufferGeometry[] {
  // Each merlon fills 58% of its share and is centred on k * share, counted from +z. With 8 of
  // them a share is 45 degrees, the merlon about 26 and the gap about 19.
  const share = (Math.PI * 2) / count;
  return Array.from({ length: count }, (_, k) =>
    cylinderAt(radius - t / 2, radius + t / 2, h, jitterColor(color, 7 * k + 2, 0.07), {
      x,
      y: height,
      z,
      seg: 2,
      m: STONE,
      arc: 0.58 * share,
      start: (k - 0.29) * share,
    }),
  );
}

/** Brackets that carry the wider crown of a tower; the height is that of their middle. */
export function corbelRing(
  radius: number,
  height: number,
  color: number,
  count: number,
  { x = 0, z = 0 }: Spot = {},
): BufferGeometry[] {
  // In the profile x points outward: the back lies 0.08 inside the radius, and the underside
  // slopes out to 0.09 beneath a flat top.
  const profile = [[-0.08, 0.12], [-0.08, -0.12], [-0.02, -0.12], [0.09, 0.02], [0.09, 0.12]] as const; // biome-ignore format: a bracket
  return Array.from({ length: count }, (_, k) => {
    // Counted from +x toward +z, hence the negative turn that points the profile outward. The half
    // step puts 8 brackets under the gaps of a merlonRing of 8.
    const angle = ((k + 0.5) / count) * Math.PI * 2;
    return prismPart(profile, Math.min(0.14, radius * 0.28), jitterColor(color, k, 0.05), {
      x: x + radius * Math.cos(angle),
      y: height,
      z: z + radius * Math.sin(angle),
      ry: -angle,
      m: STONE,
    });
  });
}

// What hangs on walls, facing +x

/** A lantern on an iron arm; its plate is at the origin. */
export function wallLamp(): BufferGeometry[] {
  // Four-sided cones have their corners on the axes, so the hood is turned by an eighth to line up
  // with the square glass. Its tip just touches the underside of the arm.
  return [
    coloredMesh(boxPrim(0.03, 0.2, 0.08), IRON_COLOR, { x: 0.015 }),
    coloredMesh(boxPrim(0.22, 0.03, 0.03), IRON_COLOR, { x: 0.12, y: 0.07 }),
    coloredMesh(boxPrim(0.16, 0.022, 0.022), IRON_COLOR, { x: 0.08, rz: 0.75 }),
    coloredMesh(conePrim(0.085, 0.07, 4).rotateY(Math.PI / 4), IRON_COLOR, { x: 0.2, y: 0.02 }),
    coloredMesh(boxPrim(0.085, 0.13, 0.085), 0xffd070, { x: 0.2, y: -0.075, m: GLASS }),
    coloredMesh(boxPrim(0.11, 0.025, 0.11), IRON_COLOR, { x: 0.2, y: -0.15 }),
  ];
}

/** A hanging of `length` from rod to point, with a lozenge in the trim's colour. */
export function signBoard(length: number, width: number, board: number, trim: number): BufferGeometry[] {
  const half = length / 2;
  const w = width / 2;
  const point = Math.min(0.35 * width, 0.3 * length);
  // The turn lays the outline's x along the wall and its depth away from it. All layers share the
  // middle x = 0.03, so the thicker trim stands out from the 0.03 board on both faces.
  const turned = (outline: readonly (readonly [number, number])[], depth: number, color: number, x: number) =>
    prismPart(outline, depth, color, { x, ry: RIGHT_ANGLE, m: CLOTH });
  const hem: [number, number][] = [[-w, point - half], [0, -half], [w, point - half]]; // biome-ignore format: a point
  const gem = 0.3 * width;
  return [
    turned([[-w, half], ...hem, [w, half]], 0.03, board, 0.03),
    turned([...hem, [w, point - half + 0.05], [0, 0.05 - half], [-w, point - half + 0.05]], 0.04, trim, 0.03),
    turned(
      [
        [-gem, 0.05],
        [0, 0.05 - gem * 1.3],
        [gem, 0.05],
        [0, 0.05 + gem * 1.3],
      ],
      0.045,
      trim,
      0.03,
    ),
    coloredMesh(cylinderPrim(0.022, 0.022, width + 0.1, 6).rotateX(RIGHT_ANGLE), shadeColor(trim, 0.8), {
      x: 0.035,
      y: half,
    }),
    ...[-1, 1].map((side) => coloredMesh(spherePrim(0.035, 6, 5), trim, { x: 0.035, y: half, z: side * (w + 0.05) })),
  ];
}

/** Cloth that falls from the wall at the origin: `run` out, `drop` down, with a scalloped edge. */
export function stripedAwning(
  width: number,
  run: number,
  colors: readonly [number, number],
  drop: number,
): BufferGeometry[] {
  // Setting the lowest bit makes the count odd, so both outer stripes get the first colour: a
  // width of 2 gives 10, which becomes 11.
  const stripes = Math.max(3, Math.round(width / 0.2) | 1);
  const stripe = width / stripes;
  // The cloth is the long side of a triangle: run 0.4 and drop 0.3 make 0.5. Placed at half of
  // both and tilted by the pitch, it starts at the wall's origin and ends at the hem.
  const slope = Math.hypot(run, drop);
  const pitch = Math.atan2(drop, run);
  const lappet = Math.min(0.13, stripe * 0.7);
  const edge = [[-stripe / 2, 0], [-stripe / 2, -lappet * 0.5], [0, -lappet], [stripe / 2, -lappet * 0.5], [stripe / 2, 0]] as const; // biome-ignore format: a lappet
  const parts = Array.from({ length: stripes }, (_, k) => {
    const color = colors[k % 2] ?? colors[0];
    const z = (k + 0.5) * stripe - width / 2;
    return [
      coloredMesh(boxPrim(slope, 0.03, stripe), color, { x: run / 2, y: -drop / 2, z, rz: -pitch, m: CLOTH }),
      prismPart(edge, 0.025, shadeColor(color, 0.92), { x: run, y: 0.015 - drop, z, ry: RIGHT_ANGLE, m: CLOTH }),
    ];
  }).flat();
  // An iron rod under each side edge, set in by 0.02 and slightly shorter than the cloth so that
  // it doesn't stick out.
  for (const side of [-1, 1]) {
    parts.push(
      coloredMesh(boxPrim(slope * 0.98, 0.025, 0.025), IRON_COLOR, {
        x: run / 2,
        y: -drop / 2 - 0.03,
        z: side * (width / 2 - 0.02),
        rz: -pitch,
      }),
    );
  }
  return parts;
}
