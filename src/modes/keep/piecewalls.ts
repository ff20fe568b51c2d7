/*
 * Adds stonework and fittings to walls, towers, obelisks, docks and door leaves. Most functions
 * take a placed item, find its world position with `H.w` and append to the builder's shared
 * meshes; `leafPiece` instead fills a mesh handed to it, in the door's own coordinates. Relief is
 * made by standing parts slightly before the surface behind them, so those small offsets matter.
 * `grown` stands apart and only computes an outline.
 */
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { CRYSTAL_COLORS } from '../../core/tables/keepcolors';
import type { TownBox, TownTower, TownWall } from '../skymap/towntypes';
import { type KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import { CLOTH, frameAt, type KeepPieceBuilder } from './pieces';

/** Ornament of walls, towers and piers. */

/** A sloped foot and a ledge; outward arrow slits, too. */
export function wallPiece(deco: KeepPieceBuilder, wall: TownWall): void {
  const { base, H, stone, top, dark } = deco;
  const { pts, nrm, th, h, z } = wall;
  const foot = scaleColour(stone, 0.66);
  // Distance from the start of the current segment to the next slit. It is carried over corners,
  // so slits keep their spacing of 6.4 along the whole wall.
  let slitAt = 3.1;
  // `pts` and `nrm` are flat lists of pairs, read in step: a segment takes its own point and the
  // next, so fewer than two points make nothing.
  for (let i = 0; i + 3 < pts.length; i += 2) {
    const [px, pz] = H.w(pts[i] as number, pts[i + 1] as number);
    const [qx, qz] = H.w(pts[i + 2] as number, pts[i + 3] as number);
    const [pnx, pnz, qnx, qnz] = nrm.slice(i, i + 4) as [number, number, number, number];
    // Both ends move along their own normals. As neighbouring segments share a point and its
    // normal, their feet and ledges meet at corners without a gap.
    const p = (out: number, y: number): Point3 => [px + out * pnx, y, pz + out * pnz];
    const q = (out: number, y: number): Point3 => [qx + out * qnx, y, qz + out * qnz];
    for (const side of [-1, 1]) {
      const face = (side * th) / 2;
      const toe = face + 0.6 * side;
      const hint: Point3 = [side * pnx, 0.3, side * pnz];
      base.quadN(p(toe, z), q(toe, z), q(face, z + 1.9), p(face, z + 1.9), hint, foot);
    }
    const ledge = z + h - 1.25;
    for (const side of [-1, 1]) {
      const [face, lip] = [(side * th) / 2, side * (th / 2 + 0.32)];
      const out: Point3 = [side * pnx, 0, side * pnz];
      base.quadN(p(lip, ledge), q(lip, ledge), q(lip, ledge + 0.42), p(lip, ledge + 0.42), out, scaleColour(top, 0.94));
      base.quadN(
        p(face, ledge + 0.42),
        q(face, ledge + 0.42),
        q(lip, ledge + 0.42),
        p(lip, ledge + 0.42),
        [0, 1, 0],
        scaleColour(top, 1.02),
      );
      // The underside, in the darker stone of the foot, so the ledge seems to throw a shade.
      base.quadN(p(face, ledge), q(face, ledge), q(lip, ledge), p(lip, ledge), [0, -1, 0], foot);
    }
    const length = Math.hypot(qx - px, qz - pz);
    // A segment 10 long gets slits at 3.1 and 9.5; the next would be at 15.9, so it comes 5.9 into
    // the following segment. One without length never enters the loop, which also keeps `t` from
    // dividing by zero.
    for (; slitAt < length; slitAt += 6.4) {
      const t = slitAt / length;
      const [x, , w] = p(th / 2 + 0.03, 0);
      const [x1, , w1] = q(th / 2 + 0.03, 0);
      base.panel(x + (x1 - x) * t, w + (w1 - w) * t, pnx, pnz, 0.34, z + 0.36 * h, z + 0.36 * h + 1.5, dark, 0.2);
    }
    slitAt -= length;
  }
}

/** Calls for the middle of each side of a round tower, with the way out. */
function eachSide(x: number, z: number, r: number, n: number, put: (x: number, z: number, a: number) => void): void {
  // A side's middle lies closer than its corners: r = 5 with eight sides gives 4.62. At the full
  // `r` a panel would float before the wall.
  const reach = r * Math.cos(Math.PI / n);
  for (let i = 0; i < n; i++) {
    const a = ((i + 0.5) / n) * 2 * Math.PI;
    put(x + reach * Math.cos(a), z + reach * Math.sin(a), a);
  }
}

/** Most look outward, some into the courts. */
const SLIT_TURNS = [-0.9, 0, 0.9, Math.PI - 0.5, Math.PI + 0.5] as const;
/**
 * The limits belong to the lower class: a height of exactly 25 has two rows, exactly 12 has one.
 */
const slitRows = (h: number): readonly number[] => (h > 25 ? [0.3, 0.52, 0.74] : h > 12 ? [0.36, 0.68] : [0.5]);

/**
 * The radius and number of sides come from the caller and must match the tower's body, or slits
 * and corbels won't lie on its sides.
 */
export function towerPiece(deco: KeepPieceBuilder, tower: TownTower, r: number, n: number): void {
  const { base, H, stone, top, trim, dark } = deco;
  const [x, z] = H.w(tower.x, tower.y);
  const { h, roof, rh } = tower;
  const crown = tower.z + h;
  const corbel = scaleColour(stone, 0.72);
  const corbels = (wide: number, from: number, to: number): void =>
    eachSide(x, z, r + 0.2, n, (px, pz, a) => base.panel(px, pz, Math.cos(a), Math.sin(a), wide, from, to, corbel));
  corbels(0.42, crown - 2.1, crown - 1.3);
  base.cyl(x, z, r + 0.45, crown - 1.3, 1.36, stone, n, top);
  // The direction away from the world's origin, which counts as outward here.
  const facing = Math.atan2(z, x);
  slitRows(h).forEach((share, row) => {
    for (const turn of SLIT_TURNS) {
      // Snaps the wanted direction to a whole side, so a flat slit never crosses a corner. With n
      // = 8, facing 0 and turn 0.9 this is 1.15, so side 1, whose middle is at 1.18 radians.
      // Negative sides do no harm, as only their sine and cosine are used.
      const side = Math.floor(((facing + turn + (row % 2 ? 0.45 : 0)) / (2 * Math.PI)) * n);
      const a = ((side + 0.5) / n) * 2 * Math.PI;
      const reach = r * Math.cos(Math.PI / n) + 0.03;
      const [c, s] = [Math.cos(a), Math.sin(a)];
      const y = tower.z + share * h;
      base.panel(x + reach * c, z + reach * s, c, s, 0.34, y, y + 1.45, dark, 0.2);
    }
  });
  if (h > 12 && h <= 25) base.cyl(x, z, r + 0.22, tower.z + 0.52 * h, 0.5, top, n, top);
  if (h > 25) {
    const y = tower.z + 0.6 * h;
    corbels(0.4, y - 0.6, y);
    base.cyl(x, z, r + 0.6, y, 0.7, stone, n, top);
    eachSide(x, z, r + 0.35, n, (px, pz, a) => {
      // `a` stands for i + 0.5 sides, so rounding down gives `i` back without trouble from inexact
      // fractions; odd ones stay open between the blocks.
      if (Math.floor((a / (2 * Math.PI)) * n) % 2) return;
      base.box(px, pz, 0.8, 0.4, -Math.sin(a), Math.cos(a), y + 0.7, 0.8, stone, top);
    });
  }
  // Other roofs get neither band nor finial. The finial's size holds at 0.8 until `r` passes about
  // 3.6.
  if (roof === 'cone') {
    base.cyl(x, z, 1.22 * r, crown + 0.42, 0.3, trim, n, trim);
    deco.finial(x, crown + 0.6 + rh, z, Math.max(0.8, 0.22 * r));
  } else if (roof === 'spire') {
    base.cyl(x, z, 0.9 * r, crown + 1.45, 0.25, trim, n, trim);
    deco.finial(x, crown + 3.6 + rh, z, Math.max(0.8, 0.22 * r));
  }
}

/** Its corners lie on the axes, as those of the pyramid on top. */
export const OBELISK_TURN = Math.SQRT1_2;

export function obeliskPiece({ base, H, stone, top, trim }: KeepPieceBuilder, tower: TownTower): void {
  const [x, z] = H.w(tower.x, tower.y);
  const { r, h, rh } = tower;
  base.box(x, z, 2.5 * r, 2.5 * r, OBELISK_TURN, OBELISK_TURN, tower.z, 0.55, scaleColour(stone, 0.86), top);
  // A cap over the upper 0.42 of a pyramid 1.1 * r in radius and `rh` high. The extra 0.06 keeps
  // it outside that pyramid's faces.
  base.cone(x, z, 0.42 * 1.1 * r + 0.06, tower.z + h + 0.58 * rh, 0.42 * rh + 0.06, trim, 4);
}

function lantern(deco: KeepPieceBuilder, x: number, z: number): void {
  const { base, glow, iron, glowC } = deco;
  base.cyl(x, z, 0.085, 0, 3.4, iron, 4);
  base.box(x, z, 0.56, 0.56, 1, 0, 3.3, 0.12, iron, iron);
  // Fills the space between the plate, which ends at 3.42, and the hood, which starts at 4.
  glow.box(x, z, 0.46, 0.46, 1, 0, 3.42, 0.58, glowC, null);
  base.cone(x, z, 0.5, 4, 0.4, iron, 4);
}

/** Rails, lamps, struts, a runner in the owner's colour, and the crystal that holds the pier up. */
export function dockPiece(deco: KeepPieceBuilder, dock: TownBox): void {
  const { base, glow, cloth, H, wood, stone } = deco;
  const { w, d, ca, sa } = dock;
  const at = frameAt(...H.w(dock.x, dock.y), ca, sa);
  const point = (u: number, v: number, y: number): Point3 => {
    const [x, z] = at(u, v);
    return [x, y, z];
  };
  for (const side of [-1, 1]) {
    const v = side * (d / 2 - 0.25);
    // Heights here are absolute, with the deck at 0. For w = 20 the posts stand at -7.8, -4.9, -2,
    // 0.9, 3.8 and 6.7.
    for (let u = 2.2 - w / 2; u <= w / 2 - 1.8; u += 2.9) base.box(...at(u, v), 0.4, 0.4, ca, sa, 0, 1.15, wood, wood);
    const rail = (y: number, wide: number, high: number): void =>
      base.beam(point(2 - w / 2, v, y), point(w / 2 - 1.4, v, y), wide, high, wood);
    rail(1.15, 0.32, 0.22);
    rail(0.55, 0.16, 0.16);
    lantern(deco, ...at(w / 2 - 0.7, v));
    const strut = scaleColour(stone, 0.78);
    base.beam(point(0.6 - w / 2, 2.6 * side, -4.6), point(7.5 - w / 2, 2.6 * side, -3.45), 0.8, 0.8, strut);
  }
  const [x, z] = at(w / 2 - 3, 0);
  const crystal: Rgb = H.k ? toColour(CRYSTAL_COLORS[1] as Rgb, 1.1) : scaleColour(deco.glowC, 0.95);
  glow.gem(x, -5.2, z, 1.1, 0.7, crystal, 6, 2.6, 0.3);
  const [from, to] = [0.3 - w / 2, w / 2 - 0.5];
  // The runner lies 0.08 above the deck's level, or the two would flicker through each other.
  const corners = [point(from, -0.85, 0.08), point(to, -0.85, 0.08), point(to, 0.85, 0.08), point(from, 0.85, 0.08)];
  cloth.quadN(...(corners as [Point3, Point3, Point3, Point3]), [0, 1, 0], CLOTH);
}

/** A door's ironwork, in the door's own frame: its outer face looks to -z. */
export function leafPiece(
  { wood, iron }: KeepPieceBuilder,
  leaf: KeepMeshBuilder,
  width: number,
  height: number,
  thick: number,
  bands: readonly number[],
): void {
  const [u, v, face] = [width / 2, height / 2, thick / 2];
  const seam = scaleColour(wood, 0.62);
  const stud = toColour([96, 90, 84]);
  // The frame's origin is the middle of the leaf. A width of 4 puts seams at -1.15, -0.3, 0.55 and
  // 1.4, on both faces.
  for (let x = 0.85 - u; x < u; x += 0.85) {
    for (const side of [-1, 1]) leaf.panel(x, side * (face + 0.02), 0, side, 0.07, -v, v, seam);
  }
  const outer = -face - 0.06;
  for (const band of bands) {
    // Bands are heights from the leaf's middle, not from its foot.
    for (let x = 0.4 - u; x < u - 0.2; x += 1.15) leaf.box(x, outer, 0.18, 0.12, 1, 0, band + 0.09, 0.18, stud, stud);
  }
  for (const x of [-0.9, 0.9]) {
    leaf.box(x, -face - 0.1, 0.12, 0.2, 1, 0, -0.75, 0.7, iron, iron);
    leaf.box(x, -face - 0.1, 0.5, 0.2, 1, 0, -0.46, 0.12, iron, iron);
  }
  const inner = face + 0.06;
  leaf.beam([0.3 - u, 0.3 - v, inner], [u - 0.3, v - 0.3, inner], 0.12, 0.42, scaleColour(wood, 0.95));
}

/** An outline so much larger around its middle. */
export function grown(pts: readonly number[], share: number): number[] {
  const n = pts.length / 2;
  // The mean of the points, x at even places and y at odd ones. A square from 0 to 2 has its
  // middle at 1, and a share of 0.5 stretches it from -0.5 to 2.5. Repeating the first point at
  // the end would pull the middle toward it.
  const middle = [0, 1].map((k) => pts.reduce((sum, v, i) => (i % 2 === k ? sum + v / n : sum), 0));
  return pts.map((v, i) => (middle[i % 2] as number) + (v - (middle[i % 2] as number)) * (1 + share));
}
