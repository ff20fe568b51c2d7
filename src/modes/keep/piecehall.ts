/*
 * Decorates the hall and its stairs with shapes added to the shared builders of `deco`.
 * `hallPiece` turns the outline into sides, each with a normal and an `at` for stepping along and
 * away from the wall; one side gets the door, the others a window. The stair pieces work in the
 * same way from a direction and offsets to both sides. Sizes on the walls mostly follow the hall's
 * height `h`, while the door has a fixed one.
 */
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import type { TownSlab } from '../skymap/towntypes';
import { scaleColour, toColour } from './meshbuilder';
import { CLOTH, type KeepPieceBuilder } from './pieces';
import { grown } from './piecewalls';
import { FRONT_STAIR, UPPER_TERRACE } from './space';

/** Ornament of the hall with the Dominion Stone, and of the stairs that lead to it. */

const DOOR = toColour([170, 120, 60]);

/** One side of the hall; `out` steps away from the wall. */
interface Side {
  readonly nx: number;
  readonly nz: number;
  readonly at: (aside: number, out: number) => [x: number, z: number];
}

function hallDoor(deco: KeepPieceBuilder, { nx, nz, at }: Side, z: number, h: number): void {
  const { base, cloth, trim, dark } = deco;
  // Trim, dark opening and door leaves lie 0.05 apart, each narrower and lower than the one behind
  // it, so that a border of that one stays visible.
  base.panel(...at(0, 0.35), nx, nz, 4.2, z, z + 5.6, trim, 1.6);
  base.panel(...at(0, 0.4), nx, nz, 3.4, z, z + 5.2, dark, 1.3);
  for (const side of [-0.8, 0.8]) base.panel(...at(side, 0.45), nx, nz, 1.5, z, z + 4.9, DOOR);
  for (const side of [-3, 3]) {
    cloth.pennon(...at(side, 0.5), nx, nz, 1.2, z + 0.2 * h, z + h - 0.3, CLOTH);
    const [a, b] = [at(side - 0.8, 0.55), at(side + 0.8, 0.55)];
    base.beam([a[0], z + h - 0.25, a[1]], [b[0], z + h - 0.25, b[1]], 0.16, 0.16, trim);
  }
}

function hallWindow(deco: KeepPieceBuilder, { nx, nz, at }: Side, z: number, h: number): void {
  const { base, glow, trim, glowC } = deco;
  base.panel(...at(0, 0.06), nx, nz, 2, z + 0.22 * h, z + 0.6 * h, trim, 1);
  glow.panel(...at(0, 0.1), nx, nz, 1.5, z + 0.24 * h, z + 0.58 * h, glowC, 0.75);
  // The bar ends at 0.64 of the height, just where the band that `hallPiece` lays around the hall
  // begins.
  base.panel(...at(0, 0.14), nx, nz, 0.12, z + 0.24 * h, z + 0.64 * h, trim);
  const [x, w] = at(0, 0);
  glow.gem(x, z + 0.8 * h, w, 0.55, 0.55, glowC, 8);
}

/** `pts` is the hall's outline in the keep's own frame, `r` its largest radius. */
export function hallPiece(deco: KeepPieceBuilder, { z, h }: TownSlab, pts: readonly number[], r: number): void {
  const { base, H, stone, top, trim } = deco;
  const [mx, mz] = H.w(H.P.stone.x, H.P.stone.y);
  base.prism(grown(pts, 0.055), z, z + 1.1, scaleColour(stone, 0.8), top);
  base.prism(grown(pts, 0.03), z + 0.64 * h, z + 0.64 * h + 0.38, trim, trim);
  const n = pts.length;
  const sides: Side[] = [];
  // `pts` is a flat list of x and z in turn, so a corner takes two entries. The modulo joins the
  // last corner to the first and closes the outline.
  for (let i = 0; i < n; i += 2) {
    const [ax, az] = [pts[i] as number, pts[i + 1] as number];
    const [bx, bz] = [pts[(i + 2) % n] as number, pts[(i + 3) % n] as number];
    const [px, pz] = [(ax + bx) / 2, (az + bz) / 2];
    const away = Math.hypot(px - mx, pz - mz);
    // The normal is the direction from the stone to the middle of the side. It is square to the
    // wall if the stone lies opposite that middle, as in a regular outline, and the two points
    // must not coincide.
    const [nx, nz] = [(px - mx) / away, (pz - mz) / away];
    sides.push({ nx, nz, at: (aside, out) => [px + out * nx + aside * nz, pz + out * nz - aside * nx] });
    const a = Math.atan2(az - mz, ax - mx);
    // Each corner gets a pillar turned toward the stone, with a small spire on top.
    base.box(ax, az, 1.2, 1.2, Math.cos(a), Math.sin(a), z, 0.84 * h, stone, null);
    base.cone(ax, az, 0.95, z + 0.84 * h, 1.6, trim, 4);
  }
  // The door goes to the side whose middle has the greatest z; of two equal ones the earlier in
  // the outline keeps it.
  const front = sides.reduce((best, side) => (side.at(0, 0)[1] > best.at(0, 0)[1] ? side : best));
  for (const side of sides) (side === front ? hallDoor : hallWindow)(deco, side, z, h);
  // The ribs rise by 0.75 of the hall's height: for z = 10 and h = 8 they start at 18.8 and meet
  // at 24.8.
  const [foot, apex] = [z + h + 0.8, z + h + 0.8 + 0.75 * h];
  for (let i = 0; i < 8; i++) {
    const a = (i / 8) * 2 * Math.PI;
    // Starting 3% outside the largest radius keeps the feet of the ribs beyond the corners of the
    // outline.
    const rib: Point3 = [mx + 1.03 * r * Math.cos(a), foot, mz + 1.03 * r * Math.sin(a)];
    base.beam(rib, [mx, apex, mz], 0.3, 0.3, trim);
  }
  deco.finial(mx, apex, mz, 1.8);
}

/** Sloping rails between posts, on both sides of a flight of stairs. */
export function stairRailPiece(
  { base, top, trim }: KeepPieceBuilder,
  [x0, z0]: readonly [number, number],
  [x1, z1]: readonly [number, number],
  width: number,
  y: number,
  rise: number,
): void {
  // The two ends must differ on the ground, since the direction is divided by this length.
  const length = Math.hypot(x1 - x0, z1 - z0);
  const [dx, dz] = [(x1 - x0) / length, (z1 - z0) / length];
  const rail = scaleColour(top, 0.97);
  for (const side of [-1, 1]) {
    // The rails stand 0.2 inside the edges: on stairs 6 wide they run 2.8 to either side of the
    // middle.
    const v = side * (width / 2 - 0.2);
    const [ox, oz] = [-dz * v, dx * v];
    base.beam([x0 + ox, y + 0.75, z0 + oz], [x1 + ox, y + rise + 0.75, z1 + oz], 0.42, 1, rail);
    for (const [px, pz, foot] of [
      [x0, z0, y],
      [x1, z1, y + rise],
    ] as const) {
      // The post at the far end stands higher by `rise`, as the rail does, so both posts overtop
      // it by the same amount.
      base.box(px + ox, pz + oz, 0.85, 0.85, dx, dz, foot, 1.75, top, top);
      base.gem(px + ox, foot + 2.1, pz + oz, 0.34, 0.34, trim, 6);
    }
  }
}

/** A stone guard with shield and spear. */
function statue({ base, stone, top, trim }: KeepPieceBuilder, x: number, z: number, y: number, a: number): void {
  const [c, s] = [Math.cos(a), Math.sin(a)];
  const body: Rgb = scaleColour(top, 0.98);
  base.box(x, z, 1.7, 1.7, c, s, y, 1.2, scaleColour(stone, 0.85), top);
  base.cyl(x, z, 0.62, y + 1.2, 1.9, body, 8);
  base.frustum(x, z, 0.62, 0.42, y + 3.1, 0.5, body, 8);
  base.gem(x, y + 4.05, z, 0.48, 0.5, body, 8);
  // The shield is held out along the facing angle `a`, while the spear below stands to the side,
  // square to it.
  base.box(x + 0.72 * c, z + 0.72 * s, 1.2, 0.18, -s, c, y + 1.4, 1.6, body, body);
  const [px, pz] = [x - 0.75 * s, z + 0.75 * c];
  base.beam([px, y + 1.2, pz], [px, y + 5.6, pz], 0.14, 0.14, body);
  base.gem(px, y + 5.75, pz, 0.16, 0.45, trim, 4, 0.2);
}

/** Guards and fires at the head of the front stair. */
export function stairHeadPiece(deco: KeepPieceBuilder): void {
  const { H } = deco;
  const { a, hw } = FRONT_STAIR;
  const [x, z] = H.ring(UPPER_TERRACE.f, a);
  const [c, s] = [Math.cos(a), Math.sin(a)];
  for (const side of [-1, 1]) {
    // `back` leads in toward the keep's middle and `aside` along the terrace. `side` mirrors the
    // place but not the statue, so both guards carry their spear in the same hand.
    const place = (aside: number, back: number): [number, number] => [
      x - back * c - side * aside * s,
      z - back * s + side * aside * c,
    ];
    statue(deco, ...place(hw + 1.9, 1.7), UPPER_TERRACE.z, a);
    deco.brazier(...place(hw + 4.6, 1.5), UPPER_TERRACE.z);
  }
}
