/*
 * Builds the fittings the inn is put together from: windows, dormers, lights, the sign post,
 * tables, the bell and the stable door. Most builders model a piece around its own origin and
 * leave the final place to the caller or to placeParts. Some only bind shared builders to the
 * inn's colours, so that windows in walls and in dormers match. The plan type here carries the
 * measurements between the modules, and nothing in it changes once it is made.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, conePrim, cylinderPrim, type Point3, placeParts, RIGHT_ANGLE } from '../kit';
import { BLOSSOM_COLORS, type GuestWindow, guestWindow, lightString, roofDormer, smallMug } from './hostel';
import {
  INN_DOOR,
  INN_DRESSED,
  INN_FOAM,
  INN_FOOTING,
  INN_HORSE,
  INN_LEAVES,
  INN_LIGHT,
  INN_PLANK,
  INN_PLASTER,
  INN_ROOF,
  INN_SHUTTER,
  INN_SIGN,
  INN_TANKARD,
  INN_TIMBER,
} from './inncolors';
import { GLASS_COLOR, GOLD_COLOR, IRON_COLOR, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { roundWindow } from './kit/openings';
import { pyramidRoof, roofFinial } from './kit/roofs';
import { bench } from './props';

/** The inn's own furniture and fittings. */

export interface InnPlan {
  /**
   * Kept beside the tier because the forecourt also changes at levels 2 and 3, which are both tier
   * 0.
   */
  readonly level: number;
  /** 0 to 4, at levels 1, 4, 6, 8 and 10. */
  readonly tier: number;
  /**
   * Upper storeys only: 0 at tier 0, 1 at tiers 1 to 3, 2 at tier 4.
   */
  readonly storeys: number;
  /** Height of the ground storey. */
  readonly ground: number;
  /**
   * Where the topmost wall ends and the roof begins.
   */
  readonly eaves: number;
  /**
   * From the eaves to the ridge, so eaves + rise is the ridge height.
   */
  readonly rise: number;
  /** Front wall and half depth of the topmost storey. */
  readonly front: number;
  /**
   * The topmost walls stand at z = -half and z = half; the ground storey stays at 1.25.
   */
  readonly half: number;
}

const { PLANK, PLASTER, STONE, TILE } = DETAIL_MAT;

const WINDOW_COLORS = { timber: INN_TIMBER, sill: INN_DRESSED, shutter: INN_SHUTTER, leaves: INN_LEAVES } as const;

/**
 * Shutters are on unless the caller passes false. Here it is a switch, since the colour comes from
 * WINDOW_COLORS, unlike the shutter of windowParts, which is the colour itself.
 */
export function innWindow({ shutter = true, ...more }: GuestWindow = {}): BufferGeometry[] {
  return guestWindow(WINDOW_COLORS, { shutter, ...more });
}

/**
 * Faces +x like other openings, so the back gable has to turn it by half a circle. The 4 is the
 * number of spokes.
 */
export function gableRoundel(radius: number): BufferGeometry[] {
  return roundWindow(radius, INN_TIMBER, GLASS_COLOR, 4);
}

export function innDormer(x: number, distance: number, side: number, height: number): BufferGeometry[] {
  const look = { wall: INN_PLASTER, roof: INN_ROOF, window: WINDOW_COLORS, w: 0.64, h: 0.38, rise: 0.22 };
  return roofDormer(x, distance, side, height, look);
}

export function stringLights(from: Point3, to: Point3, segments: number): BufferGeometry[] {
  return lightString(from, to, segments, 0.2, [INN_LIGHT, 0xffa858, 0xfff0b0]);
}

/** Hangs from the end of a bracket at that point. */
export function hangingBasket(x: number, y: number, z: number): BufferGeometry[] {
  // The rod ends at -0.2, where the leaves have their middle and hide the rim of the pot. Blossoms
  // stand at 0 to 5 radians, nearly a full circle, and alternate between two heights.
  return placeParts(
    [
      drumAt(0.01, 0.01, 0.2, 4, IRON_COLOR, 0, -0.1, 0),
      drumAt(0.16, 0.09, 0.13, 8, 0x7a4a2a, 0, -0.28, 0, { m: PLANK }),
      ballAt(0.18, INN_LEAVES, 0, -0.2, 0, { sy: 0.7 }),
      ...[0, 1, 2, 3, 4, 5].map((k) =>
        ballAt(0.05, BLOSSOM_COLORS[k % 3] ?? 0xffffff, 0.15 * Math.cos(k), k % 2 ? -0.14 : -0.2, 0.15 * Math.sin(k)),
      ),
    ],
    { x, y, z },
  );
}

/** A full tankard, half a metre high at scale 1. */
function tankard(scale: number): BufferGeometry[] {
  // Each row is radius, x, y, z. The first three balls heap up over the rim at 0.46; the last two
  // sit lower, at the edge of the drum, as foam running down the side.
  const foam = [
    [0.17, 0.03, 0.49, -0.02],
    [0.12, -0.08, 0.53, 0.07],
    [0.1, -0.05, 0.55, -0.09],
    [0.08, 0.13, 0.42, -0.12],
    [0.06, 0.17, 0.34, 0.06],
  ] as const;
  // Half a ring that starts out bulging upward. The first turn points the bulge to +x, the second
  // to +z, where it meets the side of the drum. In the other order the handle would lie flat.
  const handle = new TorusGeometry(0.13, 0.045, 5, 8, Math.PI).rotateZ(-RIGHT_ANGLE).rotateY(-RIGHT_ANGLE);
  return placeParts(
    [
      drumAt(0.2, 0.22, 0.46, 10, INN_TANKARD, 0, 0.23, 0, { m: PLANK }),
      drumAt(0.225, 0.225, 0.04, 10, IRON_COLOR, 0, 0.07, 0),
      drumAt(0.21, 0.21, 0.04, 10, IRON_COLOR, 0, 0.39, 0),
      ...foam.map(([r, x, y, z]) => ballAt(r, INN_FOAM, x, y, z)),
      coloredMesh(handle, shadeColor(INN_TANKARD, 0.8), { y: 0.25, z: 0.2 }),
    ],
    { s: scale },
  );
}

/** The moon and star hang from an arm toward +z; a tankard crowns the post. */
export function innSignPost(height: number, scale: number): BufferGeometry[] {
  const k = scale;
  // Width and height of the board, which grow with the scale while the post's thickness does not.
  const [wide, high] = [0.78 * k, 0.6 * k];
  const middle = 0.62 * 0.8 * k;
  // Middle of the board. Its upper edge lies 0.22 + 0.12 * k under the top of the post: for height
  // 2.75 and scale 1.2 the middle is at 2.026 and the edge at 2.386. The rods hang from 2.54 down
  // to 2.38, so they just touch it.
  const y = height - 0.22 - 0.12 * k - 0.3 * k;
  const disc = (radius: number) => cylinderPrim(radius, radius, 0.02, 12).rotateZ(RIGHT_ANGLE);
  const parts = [
    boxAt(0.3, 0.22, 0.3, INN_FOOTING, 0, 0.11, 0, { m: STONE }),
    boxAt(0.13, height, 0.13, INN_TIMBER, 0, height / 2, 0, { m: PLANK }),
    boxAt(0.2, 0.08, 0.2, INN_TIMBER, 0, height + 0.04, 0, { m: PLANK }),
    boxAt(0.08, 0.1, 0.8 * k + 0.1, INN_TIMBER, 0, height - 0.16, 0.4 * k + 0.05, { m: PLANK }),
    boxAt(0.06, 0.5, 0.06, INN_TIMBER, 0, height - 0.4, 0.2, { rx: 0.78, m: PLANK }),
    ballAt(0.05, GOLD_COLOR, 0, height - 0.16, 0.8 * k + 0.12),
    ...placeParts(tankard(1.15 * k), { y: height + 0.08 }),
    boxAt(0.06, high, wide, INN_SIGN, 0, y, middle, { m: PLANK }),
  ];
  // The side serves twice: as an end of the board for rods and gold edging, and as one of its two
  // faces, along x, for the moon and star.
  for (const side of [-1, 1]) {
    parts.push(
      drumAt(0.01, 0.01, 0.16, 4, IRON_COLOR, 0, height - 0.29, middle + side * 0.4 * wide),
      boxAt(0.08, 0.05, wide + 0.05, GOLD_COLOR, 0, y + (side * high) / 2, middle),
      boxAt(0.08, high, 0.05, GOLD_COLOR, 0, y, middle + (side * wide) / 2),
      coloredMesh(disc(0.17 * k), GOLD_COLOR, { x: side * 0.035, y: y + 0.02, z: middle - 0.1 * k }),
      coloredMesh(disc(0.15 * k), INN_SIGN, { x: side * 0.043, y: y + 0.07 * k, z: middle - 0.02 * k }),
    );
    // Four flat cones make the star. Each is turned by its angle and pushed out by half its
    // length, 0.065 of 0.13, so the bases meet in the middle and the tips point outward.
    for (let ray = 0; ray < 4; ray++) {
      const angle = ray * RIGHT_ANGLE;
      parts.push(
        coloredMesh(conePrim(0.045 * k, 0.13 * k, 4), GOLD_COLOR, {
          x: side * 0.04,
          y: y + 0.06 * k + 0.065 * k * Math.cos(angle),
          z: middle + 0.19 * k + 0.065 * k * Math.sin(angle),
          rx: angle,
          sx: 0.35,
        }),
      );
    }
  }
  return parts;
}

/** Laid for three, its length along x. */
export function innTable(x: number, z: number, length: number): BufferGeometry[] {
  // Places along the table are shares of this length, while heights are fixed: the legs end at
  // 0.63 under the top, and mugs and plate stand on its surface at 0.69.
  const n = length;
  const seat = shadeColor(INN_PLANK, 0.9);
  const mugs = [[-0.3 * n, -0.1], [0.05 * n, 0.12], [0.32 * n, -0.08]] as const; // biome-ignore format: places at the table
  return placeParts(
    [
      boxAt(n, 0.06, 0.46, INN_PLANK, 0, 0.66, 0, { m: PLANK }),
      ...[-1, 1].flatMap((side) => [
        boxAt(0.07, 0.63, 0.36, shadeColor(INN_PLANK, 0.72), side * (n / 2 - 0.12), 0.315, 0, { m: PLANK }),
        ...bench(0, side * 0.42, 0.92 * n, RIGHT_ANGLE, seat),
      ]),
      ...mugs.flatMap(([mx, mz]) => smallMug(mx, 0.69, mz, INN_TANKARD, INN_FOAM)),
      drumAt(0.11, 0.11, 0.02, 10, 0xece4d4, -0.05 * n, 0.7, -0.08),
      ballAt(0.07, 0xc0703a, -0.05 * n, 0.75, -0.08, { sx: 1.4 }),
    ],
    { x, z },
  );
}

/** Neck and head as they look out over a half-door. */
function horseHead(): BufferGeometry[] {
  // A negative turn about z tips the neck toward +x and the muzzle down. The mane and the blaze
  // share the tilt of the part they lie on, so a change to one needs the other.
  return [
    boxAt(0.2, 0.42, 0.17, INN_HORSE, 0.02, 0.12, 0, { rz: -0.45 }),
    boxAt(0.4, 0.17, 0.15, INN_HORSE, 0.24, 0.3, 0, { rz: -0.4 }),
    boxAt(0.14, 0.14, 0.14, shadeColor(INN_HORSE, 0.7), 0.42, 0.2, 0, { rz: -0.4 }),
    boxAt(0.07, 0.4, 0.05, 0x2a1a12, -0.06, 0.24, 0, { rz: -0.45 }),
    boxAt(0.26, 0.02, 0.05, 0xf0e8dc, 0.27, 0.377, 0, { rz: -0.4 }),
    ...[-1, 1].flatMap((side) => [
      coneAt(0.035, 0.12, 4, INN_HORSE, 0.1, 0.47, 0.05 * side),
      ballAt(0.025, 0x111111, 0.22, 0.36, 0.075 * side),
    ]),
  ];
}

/** Straddles the ridge; `y` lies a little below it. */
export function bellCupola(x: number, y: number, z: number): BufferGeometry[] {
  // Posts reach from 0.44, inside the timber ledge, up to 1, the height given to the roof. The
  // bell hangs open to view between them.
  const posts = [-0.26, 0.26].flatMap((px) =>
    [-0.26, 0.26].map((pz) => boxAt(0.08, 0.56, 0.08, INN_TIMBER, px, 0.72, pz, { m: PLANK })),
  );
  return placeParts(
    [
      boxAt(0.62, 0.7, 0.62, INN_PLASTER, 0, 0.05, 0, { m: PLASTER }),
      boxAt(0.72, 0.08, 0.72, INN_TIMBER, 0, 0.42, 0, { m: PLANK }),
      ...posts,
      drumAt(0.09, 0.18, 0.26, 8, 0xd0983a, 0, 0.74, 0),
      ballAt(0.06, 0xd0983a, 0, 0.89, 0),
      ...pyramidRoof(0.62, 0.62, 0.62, 1, INN_ROOF, { rows: 3, over: 0.1, m: TILE }),
      ...roofFinial(0, 1.6, 0, GOLD_COLOR, 0.8),
    ],
    { x, y, z },
  );
}

/** The stable's doorway, facing +x, with the horse behind its half-door. */
export function stableDoor(): BufferGeometry[] {
  // A dark panel stands in for the opening, so no hole is cut in the wall. The half-door ends at
  // 0.57, and the horse is placed at 0.62 and slightly behind it, so that neck and head show
  // above.
  return [
    boxAt(0.04, 1, 0.56, 0x1a120c, 0.01, 0.55, 0),
    boxAt(0.06, 0.52, 0.56, INN_DOOR, 0.04, 0.31, 0, { m: PLANK }),
    boxAt(0.07, 0.05, 0.58, 0x2e2a2a, 0.04, 0.31, 0, { rx: 0.7 }),
    ...[-0.32, 0.32].map((z) => boxAt(0.1, 1.1, 0.08, INN_TIMBER, 0.01, 0.55, z, { m: PLANK })),
    boxAt(0.12, 0.1, 0.76, INN_TIMBER, 0.01, 1.12, 0, { m: PLANK }),
    ...placeParts(horseHead(), { x: -0.02, y: 0.62 }),
  ];
}
