/*
 * Lays ornament on and around the pieces of a town. Exported functions take the shared builder and
 * one placed item, turn its map position into world coordinates with `H.w`, and add shapes; oblong
 * items get a frame turned by their `ca` and `sa`, while temples and crystals are laid around
 * their centre. Solid parts go to `base`, banners to `cloth`, crystals to `glow`, and straw and
 * hedges to a `near` chunk that can be hidden from afar. Nothing is returned, and no function
 * needs another to run first.
 */
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import type { TownBox, TownCrystal, TownDome, TownField, TownGarden } from '../skymap/towntypes';
import { hash01, scaleColour, toColour } from './meshbuilder';
import { CLOTH, type Frame, frameAt, type KeepPieceBuilder } from './pieces';

/** Ornament of the town between the walls: halls, temples, crystals, houses, barns, trees, fields and gardens. */

const STRAW = toColour([214, 182, 96]);
const HEDGE = toColour([70, 112, 52]);
const HALL_GLASS = toColour([52, 62, 86]);

/** A long side of a house: 1 looks across its length as the axis turns, -1 the other way. */
interface Face {
  readonly nx: number;
  readonly nz: number;
  /**
   * `u` runs along the house from its middle, `out` is the distance before the wall: with d = 8 on
   * side -1, an `out` of 0.05 lies at v = -4.05. Flat panels need a little of it, or they would
   * share the wall's plane.
   */
  readonly at: (u: number, out: number) => [x: number, z: number];
}
function faceOf({ d, ca, sa }: TownBox, at: Frame, side: 1 | -1): Face {
  return { nx: -side * sa, nz: side * ca, at: (u, out) => at(u, side * (d / 2 + out)) };
}

const frameOf = (deco: KeepPieceBuilder, { x, y, ca, sa }: TownBox | TownField | TownGarden): Frame =>
  frameAt(...deco.H.w(x, y), ca, sa);

/** Columns under a gable before the door. */
function portico(deco: KeepPieceBuilder, box: TownBox, at: Frame, face: Face): void {
  const { base, cloth, stone, top, trim, dark } = deco;
  const { w, d, ca, sa, z, h } = box;
  // Columns keep 2 clear of the wall's ends until w reaches 14.4, where 5.2 caps them; w = 12
  // gives 4. The cap keeps them inside the stretch that `palacePiece` leaves without lower
  // windows.
  const half = Math.min(5.2, w / 2 - 2);
  const tall = 0.6 * h;
  const out = 1.9;
  base.box(...face.at(0, 1.7), 2 * half + 1.6, 3.4, ca, sa, z, 0.3, scaleColour(stone, 0.9), top);
  for (let i = 0; i < 6; i++) {
    // An even number of columns leaves the middle open for the door: with half = 5 they stand at
    // -5, -3, -1, 1, 3 and 5.
    const [x, y] = face.at(-half + (i / 5) * 2 * half, out);
    // The shaft starts on the 0.3 step and ends at tall - 0.3; the capital fills the rest up to
    // the beam, so these heights must change together.
    base.cyl(x, y, 0.36, z + 0.3, tall - 0.6, top, 8);
    base.box(x, y, 0.95, 0.95, ca, sa, z + tall - 0.3, 0.3, top, null);
  }
  base.box(...face.at(0, 1.3), 2 * half + 1.4, 2.6, ca, sa, z + tall, 0.9, top, top);
  // Its ridge runs out from the wall.
  base.gable(
    ...at(0, d / 2 + 1.3),
    2.6,
    2 * half + 1.4,
    -sa,
    ca,
    z + tall + 0.9,
    1.5,
    toColour(deco.T.roof),
    top,
    0.15,
  );
  base.panel(...face.at(0, 0.05), face.nx, face.nz, 2, z, z + 3.6, dark, 0.8);
  for (const side of [-1, 1]) {
    const [x, y] = face.at(side * (half + 1.6), 0.1);
    cloth.pennon(x, y, face.nx, face.nz, 1.1, z + 0.25 * h, z + 0.9 * h, CLOTH);
  }
  base.panel(...face.at(0, 2.66), face.nx, face.nz, 2 * half + 1.4, z + tall + 0.3, z + tall + 0.6, trim);
}

export function palacePiece(deco: KeepPieceBuilder, box: TownBox): void {
  const { base, H, stone, top, trim, dark } = deco;
  const { w, d, ca, sa, z, h, rh } = box;
  const at = frameOf(deco, box);
  for (const side of [1, -1] as const) {
    const face = faceOf(box, at, side);
    const { nx, nz } = face;
    for (const [storey, share] of [0.2, 0.58].entries()) {
      // Windows stand 2.5 apart, starting 1.6 inside one end: w = 20 gives -8.4, -5.9, -3.4, -0.9,
      // 1.6, 4.1 and 6.6, as the next, 9.1, is beyond 8.8.
      for (let u = 1.6 - w / 2; u <= w / 2 - 1.2; u += 2.5) {
        // Room for the portico, on the front's lower row alone; of those seven, -8.4, -5.9 and 6.6
        // remain.
        if (side === 1 && storey === 0 && Math.abs(u) < 5.6) continue;
        const y = z + share * h;
        base.panel(...face.at(u, 0.04), nx, nz, 1.05, y, y + 0.22 * h, top, 0.45);
        base.panel(...face.at(u, 0.08), nx, nz, 0.75, y + 0.12, y + 0.21 * h, HALL_GLASS, 0.3);
      }
    }
  }
  const front = faceOf(box, at, 1);
  if (!H.near(...front.at(0, 2))) portico(deco, box, at, front);
  const ridge = z + h + rh;
  const ends = [-w / 2 - 0.3, w / 2 + 0.3].map((u) => at(u, 0));
  const [a, b] = ends as [[number, number], [number, number]];
  base.beam([a[0], ridge, a[1]], [b[0], ridge, b[1]], 0.34, 0.34, trim);
  // `at` answers with world x and z, so this `y` is a depth, and the height goes between the two.
  for (const [x, y] of ends) deco.finial(x, ridge, y, 0.9);
  for (const u of [-0.28 * w, 0.28 * w]) {
    // Under a straight gable the slope at 0.22 * d from the ridge is 0.56 * rh high, so a foot at
    // 0.4 * rh is sunk in the roof. The top comes out 1.1 above the ridge whatever `rh` is.
    base.box(...at(u, -0.22 * d), 0.8, 0.8, ca, sa, z + h + 0.4 * rh, 0.6 * rh + 1.1, scaleColour(stone, 0.78), dark);
  }
}

export function templePiece(deco: KeepPieceBuilder, dome: TownDome): void {
  const { base, H, stone, top, trim } = deco;
  const [x, z] = H.w(dome.x, dome.y);
  const { r, h } = dome;
  base.cyl(x, z, r + 1.8, dome.z, 0.45, scaleColour(stone, 0.9), 16, top);
  for (let i = 0; i < 10; i++) {
    const a = (i / 10) * 2 * Math.PI;
    // From the top of the step to 0.6 below the wall's top, where the ring on the columns begins.
    base.cyl(x + (r + 1.1) * Math.cos(a), z + (r + 1.1) * Math.sin(a), 0.28, dome.z + 0.45, h - 1.05, top, 6);
  }
  base.cyl(x, z, r + 1.55, dome.z + h - 0.6, 0.6, top, 16, top);
  base.frustum(x, z, 1.06 * r, 1.12 * r, dome.z + h, 0.35, trim, 12);
  const crown = dome.z + h + 1.05 * r;
  // Starts 0.1 below the crown, so no gap shows, and ends at crown + 0.8, where the finial is set.
  base.cyl(x, z, 0.65, crown - 0.1, 0.9, top, 8, trim);
  deco.finial(x, crown + 0.8, z, 1.1);
}

export function crystalPiece({ H, glow }: KeepPieceBuilder, crystal: TownCrystal, tone: Rgb): void {
  const [x, z] = H.w(crystal.x, crystal.y);
  const { r, h } = crystal;
  const bright = scaleColour(tone, 1.25);
  glow.cone(x, z, 0.63 * r, crystal.z + 0.868 * h, 0.132 * h + 0.08, bright, 6);
  for (let i = 0; i < 3; i++) {
    const a = 2 * Math.PI * hash01(1.3 * x + 2.1 * i);
    const away = 1.9 * r + 0.6;
    const y = crystal.z + (0.35 + 0.22 * i) * h;
    const long = 0.5 + 0.12 * r;
    glow.gem(x + away * Math.cos(a), y, z + away * Math.sin(a), 0.22 + 0.06 * r, long, bright, 4, long, a);
  }
}

export function barnPiece(deco: KeepPieceBuilder, box: TownBox): void {
  const { base, H, wood } = deco;
  const { w, d, ca, sa, z } = box;
  const [x, y] = H.w(box.x, box.y);
  const at = frameOf(deco, box);
  const brace = scaleColour(wood, 1.35);
  for (const side of [1, -1] as const) {
    const face = faceOf(box, at, side);
    base.panel(...face.at(0, 0.05), face.nx, face.nz, 2.6, z, z + 2.9, scaleColour(wood, 0.7));
    const [left, right] = [face.at(-1.15, 0.1), face.at(1.15, 0.1)];
    const point = ([px, pz]: readonly [number, number], up: number): Point3 => [px, z + up, pz];
    base.beam(point(left, 0.15), point(right, 2.75), 0.1, 0.2, brace);
    base.beam(point(right, 0.15), point(left, 2.75), 0.1, 0.2, brace);
  }
  const near = deco.near(x, y);
  const bale = (u: number, v: number, up: number): void =>
    near.box(...at(u, v), 1.2, 1, ca, sa, z + up, 0.85, scaleColour(STRAW, 0.92), STRAW);
  const end = w / 2 + 1;
  // A barn less than 4 deep pulls its bales together: d = 3 puts the outer ones at 0.86 instead of
  // 1.15.
  for (const v of [-1.15, 0, 1.15]) bale(end, v * Math.min(1, d / 4), 0);
  if (hash01(x + y) > 0.4) bale(end, 0, 0.85);
}

/** Haystacks on some of the fields. */
export function fieldPiece(deco: KeepPieceBuilder, field: TownField): void {
  const [x, z] = deco.H.w(field.x, field.y);
  if (hash01(0.17 * x + 0.43 * z) < 0.55) return;
  const at = frameOf(deco, field);
  const near = deco.near(x, z);
  // One to three stacks: a hash of 0.3 gives 1, 0.5 gives 2 and 0.9 gives 3.
  const count = 1 + Math.floor(2.5 * hash01(x + 2 * z));
  for (let i = 0; i < count; i++) {
    // The 2.5 taken off leaves 1.25 at each end, more than a stack's radius of 0.98, so none hangs
    // over the field's edge.
    const u = (hash01(3 * x + i) - 0.5) * (field.w - 2.5);
    const [px, pz] = at(u, (hash01(3 * z + i) - 0.5) * (field.d - 2.2));
    // Asked for each stack, not once for the field, so the others can still stand.
    if (deco.H.near(px, pz)) continue;
    near.cyl(px, pz, 0.85, 0, 0.7, scaleColour(STRAW, 0.92), 7);
    near.cone(px, pz, 0.98, 0.7, 1.15, STRAW, 7);
  }
}

/** Hedges with a way through, and round trees at the corners. */
export function gardenPiece(deco: KeepPieceBuilder, garden: TownGarden): void {
  const { H, wood } = deco;
  const { w, d, ca, sa } = garden;
  const [x, z] = H.w(garden.x, garden.y);
  if (H.near(x, z)) return;
  const at = frameOf(deco, garden);
  const near = deco.near(x, z);
  const top = scaleColour(HEDGE, 1.12);
  const hedge = (u: number, v: number, long: number, deep: number): void =>
    near.box(...at(u, v), long, deep, ca, sa, 0, 0.75, HEDGE, top);
  const piece = w / 2 - 2;
  for (const side of [-1, 1]) {
    // Each piece runs from 1.5 to w / 2 - 0.5, which leaves a way 3 wide in the middle: w = 12
    // gives two pieces of 4. A garden must be wider than 4 for a piece to have any length.
    for (const half of [-1, 1]) hedge(half * (1.5 + piece / 2), side * (d / 2 - 0.35), piece, 0.7);
    hedge(side * (w / 2 - 0.35), 0, 0.7, d - 1.4);
    for (const half of [-1, 1]) {
      const [px, pz] = at(half * (w / 2 - 1.4), side * (d / 2 - 1.4));
      near.cyl(px, pz, 0.1, 0, 0.8, wood, 5);
      near.gem(px, 1.4, pz, 0.75, 0.75, scaleColour(HEDGE, 1.05), 7);
    }
  }
}
