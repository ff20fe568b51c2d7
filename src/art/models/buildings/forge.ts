/*
 * Builds a smithy as lists of geometry: a house with a burning hearth, a chimney with smoke, a
 * flame emblem and a rail of tools. forgeBlock fixes the arch's half-width and the height of its
 * curve and hands both to the helpers for trim, fire and platform, so that the hole and what
 * surrounds it agree. Those helpers work with the wall's face at x = 0, and placeParts then moves
 * their parts to the real wall. The chimney takes its own position, while the emblem and the rail
 * are built around the origin.
 */
import { type BufferAttribute, type BufferGeometry, Color, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, rodBetween, tagSmoke } from '../kit';
import { hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { halfDisc, type Outline, prismPart } from './kit/solids';
import { ledgeBand, plinthStones } from './kit/walls';
import {
  SMITH_BOARD,
  SMITH_BRAZIER,
  SMITH_DRESSED,
  SMITH_EMBER,
  SMITH_FLAME,
  SMITH_FOOT,
  SMITH_IRON,
  SMITH_SOOT,
  SMITH_WALL,
  SMITH_WHITE_HOT,
  YARD_PAVING,
} from './smithcolors';

/** The smithy's fire: the hearth in its arch, the bellows, and chimneys that smoke. */

const { CLOTH, FIELD, PLANK, STONE } = DETAIL_MAT;

/** Height of the hearth. */
const HEARTH = 0.72;

/** A forge house from x0 to x1 whose arch opens to +x; `big` from level 4. */
export function forgeBlock(
  x0: number,
  x1: number,
  zc: number,
  depth: number,
  height: number,
  big: boolean,
): BufferGeometry[] {
  // Half the arch's width is also the radius of its curve, which starts at `centre`. The crown
  // lies at centre + half: 1.3 + 0.55 = 1.85 for the small house and 1.42 + 0.6 = 2.02 for the big
  // one. `height` has to be greater, or the hole would cut through the top of the front.
  const half = big ? 0.6 : 0.55;
  const centre = HEARTH + (big ? 0.7 : 0.58);
  const span = x1 - x0;
  // Traced anticlockwise: along the sill, then from the curve's right end (k = 0) over the crown
  // (k = 5) to its left end. The upright sides are simply the edges that join sill and curve.
  const arch: [number, number][] = [[-half, HEARTH], [half, HEARTH]]; // biome-ignore format: the sill
  for (let k = 0; k <= 10; k++) {
    const angle = (k / 10) * Math.PI;
    arch.push([half * Math.cos(angle), centre + half * Math.sin(angle)]);
  }
  // The hole is in this slab alone. The solid box behind it stops 0.3 short of x1, so the arch
  // becomes a niche with a closed back: with x0 = 0 and x1 = 4 the box is 3.7 long and centred on
  // 1.85.
  const front: Outline = [[-depth / 2, 0], [depth / 2, 0], [depth / 2, height], [-depth / 2, height]]; // biome-ignore format: a wall
  return [
    boxAt(span - 0.3, height, depth, SMITH_WALL, (x0 + x1 - 0.3) / 2, height / 2, zc, { m: FIELD }),
    ...plinthStones(span, depth, 0.32, SMITH_FOOT, { x: (x0 + x1) / 2, z: zc }),
    prismPart(front, 0.3, SMITH_WALL, { x: x1 - 0.15, z: zc, ry: RIGHT_ANGLE, m: FIELD }, [arch]),
    ledgeBand(span, depth, height - 0.06, SMITH_DRESSED, { x: (x0 + x1) / 2, z: zc, t: 0.14, out: 0.06 }),
    ...placeParts([...archAndFire(half, centre), ...hearthPlatform(half, centre, big ? 1.2 : 1)], { x: x1, z: zc }),
  ];
}

/** The wall's face is at x = 0. */
function archAndFire(half: number, centre: number): BufferGeometry[] {
  // The upright stones reach from the hearth to the start of the curve. Each is 0.2 wide and
  // overlaps the opening by 0.02, which hides the cut edge.
  const parts = [-1, 1].map((side) =>
    boxAt(
      0.1,
      centre - HEARTH,
      0.2,
      jitterColor(SMITH_DRESSED, side, 0.06),
      0.03,
      (centre + HEARTH) / 2,
      side * (half + 0.08),
      {
        m: STONE,
      },
    ),
  );
  for (let k = 0; k < 9; k++) {
    // The half step puts each stone in the middle of its 20 degree share, so k = 4 lands on
    // exactly 90 degrees and can be the keystone. The tilt of RIGHT_ANGLE - angle keeps a stone's
    // long side pointing away from the curve's centre.
    const angle = ((k + 0.5) / 9) * Math.PI;
    const keystone = k === 4;
    const radius = half + (keystone ? 0.14 : 0.1);
    parts.push(
      boxAt(
        keystone ? 0.14 : 0.1,
        keystone ? 0.3 : 0.2,
        0.25,
        jitterColor(SMITH_DRESSED, 3 * k, 0.06),
        0.03,
        centre + radius * Math.sin(angle),
        radius * Math.cos(angle),
        { rx: RIGHT_ANGLE - angle, m: STONE },
      ),
    );
  }
  // The soot sheets lie just in front of the niche's back at -0.3, and the fire in front of them.
  // A flame's height is given at its middle, about HEARTH plus half its length: 0.72 + 0.2 = 0.92
  // for the first ember cone. These are plain numbers, so they have to follow if HEARTH changes.
  parts.push(
    boxAt(0.02, centre - HEARTH, 2 * half, SMITH_SOOT, -0.28, (centre + HEARTH) / 2, 0),
    halfDisc(half, 0.02, SMITH_SOOT, { x: -0.28, y: centre }),
    boxAt(0.025, 0.32, 1.7 * half, SMITH_EMBER, -0.25, 0.88, 0),
    coneAt(0.2, 0.62, 6, SMITH_FLAME, -0.14, 1.02, -0.05),
    coneAt(0.11, 0.44, 6, SMITH_WHITE_HOT, -0.04, 0.95, -0.05),
    coneAt(0.13, 0.4, 5, SMITH_EMBER, -0.18, 0.92, 0.24),
    coneAt(0.1, 0.32, 5, SMITH_EMBER, -0.2, 0.88, -0.3),
  );
  return parts;
}

/** Reaches `length` out from the arch; its front holds the ash door, its +z side the bellows. */
function hearthPlatform(half: number, centre: number, length: number): BufferGeometry[] {
  // 0.18 more than the arch on either side, which is where the upright stones end.
  const width = 2 * half + 0.36;
  const middle = length / 2;
  // The ember bed is longer than the platform and shifted back by half the extra, so it runs from
  // -0.18, inside the arch, to the front edge. The small ground glow lies 0.005 above the large
  // one to keep their faces from flickering.
  const parts = [
    boxAt(length, HEARTH, width, SMITH_FOOT, middle, HEARTH / 2, 0, { m: STONE }),
    boxAt(0.16, 0.1, width + 0.08, SMITH_DRESSED, length - 0.05, 0.75, 0, { m: STONE }),
    boxAt(length + 0.18, 0.05, width - 0.3, SMITH_EMBER, middle - 0.09, 0.73, 0),
    boxAt(0.62, 0.06, 0.55, SMITH_WHITE_HOT, 0.2, 0.74, -0.04),
    boxAt(0.8, 0.08, 0.1, SMITH_WHITE_HOT, 0.3, 0.8, 0.22, { ry: 0.25 }),
    drumAt(0.018, 0.018, 0.5, 5, SMITH_IRON, 0.62, 0.86, 0.12, { rx: RIGHT_ANGLE }),
    groundGlow(0.95, 0xc0703a, length + 0.35, 0.075),
    groundGlow(0.55, 0xe08a44, length + 0.2, 0.08),
    boxAt(0.02, 0.2, 0.36, SMITH_EMBER, length + 0.01, 0.2, 0),
    halfDisc(0.18, 0.02, SMITH_EMBER, { x: length + 0.01, y: 0.3 }),
    boxAt(0.05, 0.05, 0.46, SMITH_IRON, length + 0.02, 0.1, 0),
    ...placeParts(bellows(), { x: middle - 0.05, z: width / 2 + 0.2 }),
  ];
  for (const side of [-1, 1]) {
    // Firelit strips on the upright stones climb past the start of the curve: 0.7 + 0.36 = 1.06 in
    // the big house.
    const strip = centre - HEARTH + 0.6 * half;
    parts.push(
      boxAt(length + 0.02, 0.1, 0.16, SMITH_DRESSED, middle, 0.75, side * (width / 2 - 0.04), { m: STONE }),
      boxAt(0.03, strip, 0.12, 0xd07a3a, 0.09, HEARTH + strip / 2, side * (half + 0.03)),
    );
  }
  for (let k = 0; k < 9; k++) {
    // Nine coals in three rows of three. With a length of 1 the x values are -0.2, 0.35 and 0.9,
    // and the flame-coloured coals, those with k % 3 = 0, are the ones inside the arch.
    const x = ((k % 3) * (length + 0.1)) / 2 - 0.2;
    const z = 0.24 - width / 2 + (Math.floor(k / 3) * (width - 0.48)) / 2 + 0.06 * hashPair(k, 2);
    parts.push(ballAt(0.07, k % 3 ? 0x3a2a26 : SMITH_FLAME, x, 0.77, z));
  }
  return parts;
}

/** Firelight on the yard, which fades into the paving. */
function groundGlow(radius: number, color: number, x: number, y: number): BufferGeometry {
  // Made at the origin, because the loop below tells the centre from the rim by distance; moving
  // the disc first would spoil that test. The centre keeps the fire's colour, the rim is
  // repainted, and the blend across each triangle makes the fade.
  const pool = drumAt(radius, radius, 0.012, 20, color, 0, 0, 0, { sz: 0.85 });
  const places = pool.getAttribute('position');
  const colors = pool.getAttribute('color') as BufferAttribute;
  // The small pool lies on the large one, so its rim takes a mix of paving and the large pool's
  // colour instead of bare paving.
  const paving = new Color(radius > 0.6 ? YARD_PAVING : mixColor(YARD_PAVING, 0xc0703a, 0.45));
  for (let i = 0; i < places.count; i++) {
    if (Math.hypot(places.getX(i), places.getZ(i)) > 0.1) colors.setXYZ(i, paving.r, paving.g, paving.b);
  }
  return placeParts([pool], { x, y })[0] ?? pool;
}

/**
 * Stands on y = 0: the legs carry the lower board, and the flattened ball fills the gap up to the
 * tilted upper board.
 */
function bellows(): BufferGeometry[] {
  return [
    boxAt(0.75, 0.05, 0.3, SMITH_BOARD, 0, 0.5, 0, { m: PLANK }),
    boxAt(0.7, 0.05, 0.28, SMITH_BOARD, 0, 0.72, 0, { rz: 0.1, m: PLANK }),
    ballAt(0.22, 0x6a3a22, 0, 0.61, 0, { sx: 1.4, sy: 0.45, sz: 0.62, m: CLOTH }),
    coneAt(0.06, 0.3, 7, SMITH_IRON, 0.48, 0.56, 0, { rz: -RIGHT_ANGLE }),
    ...[-0.25, 0.25].map((x) => boxAt(0.06, 0.48, 0.06, SMITH_BOARD, x, 0.24, 0, { m: PLANK })),
    drumAt(0.025, 0.025, 0.9, 5, 0x6a4a2a, -0.55, 1, 0, { rz: 0.55 }),
  ];
}

// Chimneys

/** A stack from `foot` to `top` that ends in a fire basket with sparks and smoke. */
export function forgeChimney(
  x: number,
  z: number,
  foot: number,
  top: number,
  width: number,
  seed: number,
  count: number,
  scale = 1,
): BufferGeometry[] {
  // The basket's walls rise 0.29 above its origin, so their rim ends exactly at `top`. `top` has
  // to be more than 0.29 above `foot`, or the stack has no height.
  const basket = top - 0.29;
  const high = basket - foot;
  // Rounded to whole courses, which then share the height without a gap: from 2 to 4.5 the stack
  // is 2.21 high and gets 5 courses of 0.442.
  const courses = Math.max(2, Math.round(high / 0.42));
  const parts = Array.from({ length: courses }, (_, k) => {
    // Every second course stands a little proud, so that the stack isn't a plain box.
    const wide = width - (k % 2 ? 0.05 : 0);
    const share = high / courses;
    const shade = jitterColor(SMITH_WALL, 5 * k + seed, 0.08);
    return boxAt(wide, share, wide, shade, x, foot + (k + 0.5) * share, z, { m: FIELD });
  });
  return [
    ...parts,
    boxAt(width + 0.1, 0.1, width + 0.1, SMITH_DRESSED, x, foot + 0.05, z, { m: STONE }),
    ...brazierBox(x, z, basket, width - 0.12),
    ...sparkSmoke(x, top, z, seed, count, scale),
  ];
}

/** An open stone box with embers in it. */
function brazierBox(x: number, z: number, y: number, size: number): BufferGeometry[] {
  // `wall` is the middle of a side 0.13 thick whose outer face lies at outer / 2. Two sides run
  // the full length and the other two are 0.26 shorter to fit between them, so `size` must exceed
  // 0.18.
  const outer = size + 0.08;
  const wall = (outer - 0.13) / 2;
  const parts = [
    boxAt(size + 0.22, 0.14, size + 0.22, SMITH_DRESSED, 0, -0.02, 0, { m: STONE }),
    boxAt(size - 0.1, 0.02, size - 0.1, SMITH_SOOT, 0, 0.12, 0),
    drumAt(0.15 * size, 0.15 * size, 0.02, 8, 0xe0541a, 0, 0.14, 0, { sx: 2, sz: 2 }),
    drumAt(0.07 * size, 0.07 * size, 0.02, 8, SMITH_FLAME, 0, 0.155, 0, { sx: 2, sz: 2 }),
  ];
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.13, 0.24, outer, SMITH_BRAZIER, side * wall, 0.17, 0, { m: STONE }),
      boxAt(outer - 0.26, 0.24, 0.13, shadeColor(SMITH_BRAZIER, 0.95), 0, 0.17, side * wall, { m: STONE }),
    );
  }
  return placeParts(parts, { x, y, z });
}

/** Sparks, and three puffs that drift toward the yard. */
function sparkSmoke(x: number, y: number, z: number, seed: number, count: number, scale = 1): BufferGeometry[] {
  const parts = Array.from({ length: count }, (_, k) => {
    const angle = 2 * Math.PI * hashPair(k, seed);
    const radius = 0.1 + 0.25 * hashPair(seed, k);
    const up = 0.1 + 0.6 * hashPair(k + 3, seed);
    const place = [x + radius * Math.cos(angle), y + up, z + radius * Math.sin(angle)] as const;
    return boxAt(0.05, 0.05, 0.05, k % 2 ? SMITH_WHITE_HOT : SMITH_FLAME, ...place, { rx: angle, rz: angle });
  });
  // `scale` changes the puffs' size and height but not their sideways steps, so a larger plume
  // climbs more steeply. Only the lowest puff goes through tagSmoke.
  const drift = { sx: 1.2, sy: 0.88, ry: -0.45 };
  return [
    ...parts,
    tagSmoke(ballAt(0.22 * scale, 0x8a8480, x + 0.08, y + 0.27 * scale, z + 0.05, drift)),
    ballAt(0.19 * scale, 0xaaa49e, x + 0.26, y + 0.52 * scale, z + 0.14, drift),
    ballAt(0.14 * scale, 0xcac4be, x + 0.44, y + 0.72 * scale, z + 0.22, drift),
  ];
}

/** A flame on an iron plate, facing +x. */
export function chimneyEmblem(scale: number, size: number, color: number): BufferGeometry[] {
  // The outline stays within the ring's inner radius of 0.42. The half-size flame is 0.13 thick
  // against 0.1, so it shows through the face of the larger one.
  const flame: Outline = [[0, -0.34], [0.2, -0.24], [0.25, -0.02], [0.14, 0.14], [0.12, 0.02], [0.02, 0.4], [-0.1, 0.16], [-0.16, 0.2], [-0.25, -0.06], [-0.18, -0.26]]; // biome-ignore format: a flame
  return placeParts(
    [
      drumAt(0.5, 0.5, 0.05, 8, SMITH_IRON, 0.02, 0, 0, { rz: RIGHT_ANGLE }),
      coloredMesh(new TorusGeometry(0.47, 0.05, 5, 16).rotateY(RIGHT_ANGLE), SMITH_DRESSED, { x: 0.04 }),
      prismPart(flame, 0.1, color, { x: 0.03, ry: RIGHT_ANGLE }),
      prismPart(flame, 0.13, SMITH_FLAME, { x: 0.03, y: -0.08, ry: RIGHT_ANGLE, sx: 0.5, sy: 0.5 }),
    ],
    { s: scale * size },
  );
}

/** Hammers and tongs on a rail along a wall that faces +x; the big one has a horseshoe in its middle. */
export function toolRail(length: number, big: boolean): BufferGeometry[] {
  const slots = big ? 4 : 3;
  const parts = [boxAt(0.05, 0.05, length, SMITH_IRON, 0.06, 0.3, 0)];
  for (let k = 0; k < slots; k++) {
    // The four slots still set the spacing, so the outer tools stay 0.12 from the ends while the
    // middle is free for the horseshoe.
    if (big && (k === 1 || k === 2)) continue;
    const z = 0.12 - length / 2 + ((length - 0.24) * k) / (slots - 1);
    // The big rail ends in tongs.
    const tongs = k % 2 === 1;
    // The two arms of the tongs lean apart by 0.1 each, so they nearly meet at the bottom and open
    // upward.
    parts.push(
      ...(tongs
        ? [-0.1, 0.1].map((splay) => boxAt(0.025, 0.5, 0.025, SMITH_IRON, 0.09, 0.06, z + 0.3 * splay, { rx: splay }))
        : [
            boxAt(0.03, 0.42, 0.04, 0x7a5a3a, 0.09, 0.12, z, { m: PLANK }),
            boxAt(0.06, 0.08, 0.18, SMITH_IRON, 0.09, -0.1, z),
          ]),
    );
  }
  if (big) parts.push(...placeParts(railCentrePiece(), { x: 0.02 }));
  return parts;
}

/** A horseshoe on a nail. */
function railCentrePiece(): BufferGeometry[] {
  // The ring covers 270 degrees. A turn of -45 degrees brings the gap to the bottom, and it has to
  // come before the turn toward +x, while the ring still lies in its own plane.
  const shoe = new TorusGeometry(0.12, 0.028, 5, 14, 1.5 * Math.PI).rotateZ(-0.25 * Math.PI).rotateY(RIGHT_ANGLE);
  return [
    coloredMesh(shoe, 0x8a8e98, { x: 0.07, y: 0.13, sx: 0.7, sy: 1.15 }),
    rodBetween([0, 0.26, 0], [0.12, 0.27, 0], 0.014, IRON_COLOR),
  ];
}
