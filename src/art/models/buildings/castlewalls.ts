/*
 * Builds the defences of a castle as flat lists of coloured geometry, from single merlons up to a
 * complete gatehouse. Small builders work around a local origin with the outside toward +x, and
 * the larger ones set the results in place, so the order of turning and moving matters. The
 * gatehouse draws most of this together: parapet, flanking towers, banners and lights, with richer
 * parts at higher levels. Unevenness in stones and stakes comes from an index and a seed passed to
 * the hash and tint helpers, and no state is shared between calls.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, type Point3, placeParts } from '../kit';
import { bannerPattern, type CastleColors, castleBanner, castleFinial } from './castlelook';
import { hashPair, IRON_COLOR, jitterColor } from './kit/color';
import { archStones, arrowSlit } from './kit/openings';
import { gableRoof, pyramidRoof } from './kit/roofs';
import { halfDisc, prismPart, taperedBox } from './kit/solids';
import { corbelRing, merlonRing, stepParts, wallLamp } from './kit/walls';
import { lampPost, pennantPole, torchPost } from './props';

/** What guards a castle: battlements, towers, the curtain wall, the palisade and the gatehouse. */

const { FIELD, LOG, PLANK, STONE } = DETAIL_MAT;
const BEAM = 0x6a4a2a;
const STRUT = 0x5a3a20;

// Battlements

interface Battlement {
  /**
   * Outer length of the row: the end merlons finish flush with it.
   */
  readonly length: number;
  readonly axis: 'x' | 'z';
  /** The middle of the row, on top of the wall. */
  readonly at: Point3;
  /**
   * Measured across the row, whichever axis it follows.
   */
  readonly thickness: number;
  readonly color: number;
  /** The other row of a corner has the merlon there. */
  readonly ends: boolean;
  /**
   * Enters both height and tint, so rows with different seeds do not repeat each other.
   */
  readonly seed: number;
}

/** Merlons of uneven height; the ends get stout ones. */
function battlementRow({ length, axis, at, thickness, color, ends, seed }: Battlement): BufferGeometry[] {
  const [x, y, z] = at;
  // Spacing is fitted to about 0.7, with at least two intervals. A length of 4 gives 6 intervals
  // and so 7 merlons, because the loop includes both ends.
  const intervals = Math.max(2, Math.round(length / 0.7));
  const parts: BufferGeometry[] = [];
  for (let i = 0; i <= intervals; i++) {
    const last = i === 0 || i === intervals;
    // Where two rows meet, one of them leaves its ends out; otherwise two blocks would fill the
    // same corner.
    if (last && !ends) continue;
    const wide = last ? 0.36 : i % 2 ? 0.28 : 0.34;
    const high = last ? 0.5 : 0.36 + 0.08 * hashPair(i, seed);
    // Shifts an end merlon inward by half its width. On a row of 4 the first centre moves from -2
    // to -1.82, and the block covers -2 to -1.64 without overhanging.
    const inset = last ? (i ? -wide / 2 : wide / 2) : 0;
    const along = (i / intervals - 0.5) * length + inset;
    const size = axis === 'x' ? boxPrim(wide, high, thickness) : boxPrim(thickness, high, wide);
    parts.push(
      coloredMesh(size, jitterColor(color, 7 * i + seed, 0.07), {
        x: x + (axis === 'x' ? along : 0),
        y: y + high / 2,
        z: z + (axis === 'z' ? along : 0),
        m: STONE,
      }),
    );
  }
  return parts;
}

interface ParapetLook {
  /** How far it stands out over the wall. */
  readonly out?: number;
  /**
   * Height of the solid parapet wall, without the merlons.
   */
  readonly ph?: number;
  /**
   * False leaves a plain parapet without merlons.
   */
  readonly teeth?: boolean;
}

/** A walk on top of a square tower, carried by corbels; it begins at the middle of the wall's top. */
export function crenellatedParapet(
  c: CastleColors,
  [cx, y, cz]: Point3,
  width: number,
  depth: number,
  { out = 0.18, ph = 0.4, teeth = true }: ParapetLook = {},
): BufferGeometry[] {
  // Outer size, with the overhang on both sides: a width of 1.1 with `out` 0.16 becomes 1.42.
  const [wide, deep] = [width + 2 * out, depth + 2 * out];
  // The dark band stands 0.015 out from the wall right below the slab and reads as shade between
  // the corbels.
  const parts = [
    coloredMesh(boxPrim(width + 0.03, 0.26, depth + 0.03), c.shadow, { x: cx, y: y - 0.13, z: cz }),
    coloredMesh(boxPrim(wide, 0.12, deep), c.trim, { x: cx, y: y + 0.06, z: cz, m: STONE }),
  ];
  // Offsets from the middle of a side, about 0.46 apart and half a step in from its ends. A side
  // of 1.55 gets three, at -0.52, 0 and 0.52.
  const corbels = (length: number) => {
    const count = Math.max(2, Math.round(length / 0.46));
    return Array.from({ length: count }, (_, k) => ((k + 0.5) / count - 0.5) * length);
  };
  for (const side of [-1, 1]) {
    for (const z of corbels(depth)) {
      // Centred under the overhang and 0.04 longer than it, so a corbel bites 0.02 into the wall
      // and shows 0.02 beyond the slab.
      const x = cx + side * (width / 2 + out / 2);
      parts.push(coloredMesh(boxPrim(out + 0.04, 0.28, 0.12), c.trim, { x, y: y - 0.14, z: cz + z, m: STONE }));
    }
    for (const x of corbels(width)) {
      const z = cz + side * (depth / 2 + out / 2);
      parts.push(coloredMesh(boxPrim(0.12, 0.28, out + 0.04), c.trim, { x: cx + x, y: y - 0.14, z, m: STONE }));
    }
    // Centre lines of walls 0.16 thick, set 0.08 in so that their outer faces are flush with the
    // slab. The walls along z are 0.32 shorter, to fit between the other two without overlapping.
    const [edgeX, edgeZ] = [cx + side * (wide / 2 - 0.08), cz + side * (deep / 2 - 0.08)];
    const middle = y + 0.12 + ph / 2;
    parts.push(
      coloredMesh(boxPrim(wide, ph, 0.16), c.wall, { x: cx, y: middle, z: edgeZ, m: STONE }),
      coloredMesh(boxPrim(0.16, ph, deep - 0.32), c.wall, { x: edgeX, y: middle, z: cz, m: STONE }),
    );
    if (teeth) {
      const top = y + 0.12 + ph;
      const row = { thickness: 0.18, color: c.wall };
      // The rows along x own the corners, so those along z are built without ends. The seeds come
      // out as -1, 1, 3 and 5, a different one for each side.
      parts.push(
        ...battlementRow({ ...row, axis: 'x', length: wide, at: [cx, top, edgeZ], ends: true, seed: side }),
        ...battlementRow({ ...row, axis: 'z', length: deep, at: [edgeX, top, cz], ends: false, seed: side + 4 }),
      );
    }
  }
  return parts;
}

// Towers and walls

/** A round stone shaft, its foot at the origin, with single stones that stand out of it. */
export function towerShaft(top: number, bottom: number, height: number, color: number): BufferGeometry[] {
  const parts = [coloredMesh(cylinderPrim(top, bottom, height, 12), color, { y: height / 2, m: STONE })];
  // The number grows with height and radius: 3 high with a top radius of 0.55 gives 8. A very
  // small shaft may round to 0 and stay smooth.
  const stones = Math.round(height * 5 * top);
  for (let k = 0; k < stones; k++) {
    // The second arguments 11, 12 and 13 keep angle, height and width of one stone from following
    // the same value.
    const angle = hashPair(k, 11) * Math.PI * 2;
    // Each stone has its own band of the height, so they spread from foot to top instead of
    // bunching. With a hash between 0 and 1 it lies between 0.3 and 0.7 of the band.
    const up = (k + 0.3 + 0.4 * hashPair(k, 12)) / stones;
    // Follows the taper. The box is 0.07 deep and centred 0.02 inside the surface, which leaves
    // 0.015 standing out.
    const r = bottom + (top - bottom) * up - 0.02;
    // The turn is minus the angle because a positive turn about y takes +x toward -z; this way the
    // box's depth points outward.
    parts.push(
      coloredMesh(boxPrim(0.07, 0.13, 0.2 + 0.08 * hashPair(k, 13)), jitterColor(color, k, 0.1), {
        x: r * Math.cos(angle),
        y: up * height,
        z: r * Math.sin(angle),
        ry: -angle,
        m: STONE,
      }),
    );
  }
  return parts;
}

interface TowerOptions {
  /** Which way its arrow slit looks, as a turn about y. */
  face?: number;
  /** Without a roof it has merlons. */
  roofH?: number;
  /**
   * Has an effect only together with a roof.
   */
  flag?: boolean;
  /**
   * Gilds the finial, so it too needs a roof.
   */
  gold?: boolean;
}

/**
 * Assembled with its foot at the origin and moved to its place last; `height` is measured from
 * that foot to the top of the shaft, below cap and roof.
 */
export function castleTower(
  c: CastleColors,
  [x, y, z]: Point3,
  r: number,
  height: number,
  { face = 0, roofH = 0, flag = false, gold = false }: TowerOptions = {},
): BufferGeometry[] {
  // The shaft starts at 0.5, inside the footing that ends at 0.55, so no gap shows. The arrow slit
  // is first moved out to the radius and then turned in a second step; doing both at once would
  // turn it on the spot instead of carrying it round the tower.
  const parts = [
    coloredMesh(cylinderPrim(1.03 * r, 1.2 * r, 0.55, 10), c.base, { y: 0.275, m: FIELD }),
    ...placeParts(towerShaft(r, 1.03 * r, height - 0.5, c.tower), { y: 0.5 }),
    coloredMesh(cylinderPrim(r + 0.035, r + 0.035, 0.09, 12), c.trim, { y: 0.55 * height, m: STONE }),
    ...corbelRing(r + 0.05, height - 0.12, c.trim, 8),
    coloredMesh(cylinderPrim(r + 0.17, r + 0.13, 0.34, 10), c.trim, { y: height + 0.12, m: STONE }),
    ...placeParts(placeParts(arrowSlit(0.42), { x: r, y: 0.72 * height }), { ry: face }),
  ];
  if (roofH) {
    const options = { sides: 10, rows: 3, over: 0.06, m: DETAIL_MAT.SLATE };
    // The roof starts at height + 0.26, just inside the cap, whose top is at height + 0.29. The
    // finial gets the tip of the roof, `roofH` higher.
    parts.push(
      ...pyramidRoof(2 * (r + 0.14), 0, roofH, height + 0.26, c.roof, options),
      ...castleFinial(c, 0, height + 0.26 + roofH, 0, gold),
    );
    if (flag) parts.push(...pennantPole(0, height + 0.2 + roofH, 0, c.banner, 1, 0.5));
  } else {
    // At least six, so a thin tower still looks crowned: a radius of 0.55 would give 5 and gets 6,
    // a radius of 1 gets 9.
    const count = Math.max(6, Math.round(9 * r));
    parts.push(...merlonRing(r + 0.08, height + 0.29, c.tower, count, { h: 0.38, t: 0.2 }));
  }
  return placeParts(parts, { x, y, z });
}

/** Turns a wall whose outer face looks toward +x. */
const FACING = { '+x': 0, '-x': Math.PI, '+z': -Math.PI / 2, '-z': Math.PI / 2 } as const;

/**
 * The point is the middle of the wall's foot. The wall is modelled along z with its outside toward
 * +x, and must be taller than the 0.45 of its footing.
 */
export function curtainWall(
  c: CastleColors,
  [x, y, z]: Point3,
  length: number,
  height: number,
  outside: keyof typeof FACING,
): BufferGeometry[] {
  // About one slit for every 2.2 of length and at least one. A wall of 5 gets two, at -1.25 and
  // 1.25.
  const slits = Math.max(1, Math.round(length / 2.2));
  // Stacked from the ground: footing to 0.45, wall to `height`, then the walk, whose top at height
  // + 0.05 carries the merlons. They stand near the outer edge, with a low kerb on the inner one.
  // Opposite walls get different seeds.
  const parts = [
    taperedBox(0.66, length, 0.42, length, 0.45, c.base, { y: 0.225, m: FIELD }),
    coloredMesh(boxPrim(0.42, height - 0.45, length), c.wall, { y: (height + 0.45) / 2, m: STONE }),
    coloredMesh(boxPrim(0.54, 0.1, length), c.trim, { y: height, m: STONE }),
    coloredMesh(boxPrim(0.1, 0.18, length), c.trim, { x: -0.22, y: height + 0.14, m: STONE }),
    ...battlementRow({
      length,
      axis: 'z',
      at: [0.19, height + 0.05, 0],
      thickness: 0.16,
      color: c.wall,
      ends: true,
      seed: outside.startsWith('+') ? 4 : 2,
    }),
  ];
  for (let k = 0; k < slits; k++)
    parts.push(...placeParts(arrowSlit(0.4), { x: 0.2, y: 0.62 * height, z: ((k + 0.5) / slits - 0.5) * length }));
  return placeParts(parts, { x, y, z, ry: FACING[outside] });
}

// The palisade

const STAKES = 32;

/** Pointed stakes around the mound; `gap` is half the opening toward +x, in radians. */
export function palisade(radius: number, y: number, gap: number): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (let i = 0; i < STAKES; i++) {
    const angle = (i / STAKES) * Math.PI * 2;
    // Measures the distance from +x in either direction, so the opening is symmetric. With 32
    // stakes 11.25 degrees apart and a gap of 0.3 radians, stakes 0, 1 and 31 drop out.
    if (Math.min(angle, Math.PI * 2 - angle) < gap) continue;
    const at = { x: radius * Math.cos(angle), z: radius * Math.sin(angle) };
    const high = 1.2 + 0.12 * (i % 3) + 0.08 * hashPair(i, 3);
    parts.push(
      coloredMesh(cylinderPrim(0.14, 0.15, high, 5), jitterColor(0x84603c, i, 0.1), { ...at, y: y + high / 2, m: LOG }),
      coloredMesh(conePrim(0.14, 0.3, 5), 0x9a7248, { ...at, y: y + high + 0.15 }),
    );
  }
  const rails = 12;
  // The rails stop 0.1 radians further from the opening than `gap`, leaving its edge free.
  const start = gap + 0.1;
  const share = (Math.PI * 2 - 2 * start) / rails;
  for (let i = 0; i < rails; i++) {
    const angle = start + (i + 0.5) * share;
    // Each rail is a chord of a circle 0.18 inside the stakes: its middle lies at the cosine of
    // half its share and its length is twice the sine, so neighbouring rails meet end to end.
    const r = (radius - 0.18) * Math.cos(share / 2);
    parts.push(
      coloredMesh(boxPrim(0.08, 0.1, 2 * (radius - 0.18) * Math.sin(share / 2)), BEAM, {
        x: r * Math.cos(angle),
        y: y + 0.75,
        z: r * Math.sin(angle),
        ry: -angle,
        m: PLANK,
      }),
    );
  }
  return parts;
}

export function palisadeGate(c: CastleColors, x: number, y: number): BufferGeometry[] {
  const parts = [
    coloredMesh(boxPrim(0.38, 0.26, 2.7), BEAM, { x, y: y + 2.3, m: LOG }),
    ...gableRoof(0.75, 2.7, 0.45, y + 2.43, c.roofD, { x, kind: 'shingle', over: 0.15, fill: BEAM, fillM: PLANK }),
    ...castleBanner(c, x + 0.18, y + 1.94, 0, 0.55, 0.45),
  ];
  for (const side of [-1, 1]) {
    // The turn changes sign with the side, so the top of each strut leans toward the middle and
    // braces the beam from its post.
    parts.push(
      coloredMesh(boxPrim(0.34, 2.5, 0.34), BEAM, { x, y: y + 1.25, z: 1.05 * side, m: LOG }),
      coloredMesh(boxPrim(0.12, 0.7, 0.12), STRUT, { x, y: y + 1.95, z: 0.72 * side, rx: 0.75 * -side, m: PLANK }),
      ...placeParts(wallLamp(), { x: x + 0.17, y: y + 1.45, z: 1.05 * side }),
    );
  }
  return parts;
}

// The gatehouse

/** A heater shield over the gate in the banner's colour, with its pattern. */
function gateEmblem(c: CastleColors): BufferGeometry[] {
  // Outline at scale `s`. The gold copy is 1.16 times as large but thinner, so it shows as a rim
  // around the shield in the banner's colour.
  const shield = (s: number) => [[-0.2 * s, 0.22 * s], [-0.2 * s, -0.04 * s], [0, -0.28 * s], [0.2 * s, -0.04 * s], [0.2 * s, 0.22 * s]] as const; // biome-ignore format: a shield
  const flat = (s: number, thick: number, color: number) =>
    prismPart(shield(s), thick, color, { x: 0.03, ry: Math.PI / 2 });
  const pattern = bannerPattern(0.05, -0.01, 0, 0.38, 0.36, c.look);
  const cross = [
    coloredMesh(boxPrim(0.03, 0.36, 0.07), c.gold, { x: 0.07, y: -0.02 }),
    coloredMesh(boxPrim(0.03, 0.07, 0.34), c.gold, { x: 0.07, y: 0.08 }),
  ];
  // A look without a pattern gets a gold cross, so the shield is not left blank.
  return [flat(1.16, 0.06, c.gold), flat(1, 0.09, c.banner), ...(pattern.length ? pattern : cross)];
}

function raisedPortcullis(): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (let k = 0; k < 5; k++) {
    const z = -0.33 + 0.165 * k;
    // Follows the arch, a circle of 0.43 around y 1.12, staying 0.03 below it: the middle bar ends
    // at 1.52, the outer ones at about 1.37. A bar further out than 0.43 would make the root NaN.
    const top = 1.12 + Math.sqrt(0.43 ** 2 - z ** 2) - 0.03;
    parts.push(
      coloredMesh(boxPrim(0.035, top - 0.72, 0.04), IRON_COLOR, { y: (top + 0.72) / 2, z }),
      coloredMesh(conePrim(0.03, 0.1, 4), IRON_COLOR, { y: 0.67, z, rx: Math.PI }),
    );
  }
  for (const y of [0.82, 1.12]) parts.push(coloredMesh(boxPrim(0.03, 0.04, 0.8), IRON_COLOR, { y }));
  return parts;
}

/** Stands across the way at `x`, its front toward +x; `height` is that of its walls. */
export function gatehouse(c: CastleColors, level: number, x: number, y0: number, height: number): BufferGeometry[] {
  // Half of the 1.1 depth in front of `x`. Door, arch, emblem and steps are placed relative to
  // this face and to `y0`, the other parts in the caller's coordinates.
  const front = x + 0.55;
  // `y0` is the height of the mound, and the rock below fills the space from 0 up to it. The three
  // steps are each a third of `y0` high and are lowered by `y0`, so they climb from the ground to
  // the sill.
  const parts = [
    // The towers reach over the edge of the mound: the rock below them comes forward.
    taperedBox(1.9, 3.7, 1.7, 3.5, y0 - 0.01, c.base, { x, y: (y0 - 0.01) / 2, m: FIELD }),
    taperedBox(1.3, 1.75, 1.1, 1.55, 0.5, c.base, { x, y: y0 + 0.25, m: FIELD }),
    coloredMesh(boxPrim(1.1, height - 0.4, 1.55), c.wall, { x, y: y0 + (height + 0.4) / 2, m: STONE }),
    ...crenellatedParapet(c, [x, y0 + height, 0], 1.1, 1.55, { out: 0.16 }),
    ...placeParts(
      [
        // The plinth stands 10 cm out at its foot: the gate's panel covers it.
        coloredMesh(boxPrim(0.2, 1.12, 0.86), c.dark, { x: 0.02, y: 0.56 }),
        halfDisc(0.43, 0.08, c.dark, { x: 0.08, y: 1.12 }),
        ...placeParts(archStones(0.51, c.quoin, 1.12, [0.2, 0.15, 0.24]), { x: 0.04 }),
        ...[-1, 1].map((side) =>
          coloredMesh(boxPrim(0.26, 1.12, 0.15), c.quoin, { x: 0.05, y: 0.56, z: 0.51 * side, m: STONE }),
        ),
        ...placeParts(raisedPortcullis(), { x: 0.14 }),
        ...placeParts(gateEmblem(c), { y: 1.97 }),
        ...[-0.62, 0.62].flatMap((z) => placeParts(wallLamp(), { y: 1.15, z })),
        ...stepParts(3, 1.15, y0 / 3, 0.22, c.base).flatMap((step) => placeParts([step], { x: 0.1, y: -y0 })),
      ],
      { x: front, y: y0 },
    ),
  ];
  for (const side of [-1, 1]) {
    const z = 0.98 * side;
    // Roofs come at level 6, a flag at 8 and gold finials at 9, so the roof that flag and finial
    // need is already there. The flag flies on the +z tower alone, and `face` turns each slit away
    // from the gate.
    parts.push(
      ...castleTower(c, [x + 0.15, y0, z], 0.55, height + 0.55, {
        roofH: level >= 6 ? 1.25 : 0,
        face: -0.6 * side,
        flag: level >= 8 && side > 0,
        gold: level >= 9,
      }),
      coloredMesh(boxPrim(0.66, y0 + 0.08, 0.14), c.trim, {
        x: front + 0.43,
        y: (y0 + 0.08) / 2,
        z: 0.64 * side,
        m: STONE,
      }),
    );
    // The tower's axis is at x + 0.15 and its radius 0.55, so x + 0.71 puts the cloth right at its
    // front.
    if (level >= 6) parts.push(...castleBanner(c, x + 0.71, y0 + 0.6 * (height + 0.55), z, 0.95, 0.42));
    // From level 7 torches replace the lamp posts.
    parts.push(...(level >= 7 ? torchPost(front + 0.9, 0.92 * side, 0.7) : lampPost(front + 0.85, 0.85 * side, 1.5)));
  }
  return parts;
}
