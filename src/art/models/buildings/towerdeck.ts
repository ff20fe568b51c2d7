import { type BufferGeometry, LatheGeometry, Vector2 } from 'three';
import { DETAIL_MAT } from '../detail';
import {
  coloredMesh,
  cylinderPrim,
  distanceBetween,
  layBetween,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  rodBetween,
} from '../kit';
import { BRASS_COLOR, GOLD_COLOR, IRON_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals } from './kit/solids';
import { barrel, crate } from './props';
import { TOWER_BANNER_B, TOWER_DARK_LOG, TOWER_PLANK } from './towercolors';

/** What round towers are put together from, and what their lookouts keep at hand. */

const { CLOTH, LOG, PLANK } = DETAIL_MAT;

/** Sets parts onto a circle, their +x turned outward; the angle runs from +x toward +z. */
export function ringSet<T extends BufferGeometry[]>(parts: T, angle: number, radius: number, y: number): T {
  return placeParts(parts, { x: radius * Math.cos(angle), y, z: radius * Math.sin(angle), ry: -angle });
}

/** A round bar that may taper toward its end. */
export function barBetween(
  a: Point3,
  b: Point3,
  radius: number,
  color: number,
  sides = 6,
  m: number = LOG,
  end = radius,
): BufferGeometry {
  return coloredMesh(layBetween(cylinderPrim(end, radius, distanceBetween(a, b), sides), a, b), color, { m });
}

/** A ring of roof that falls from its inner edge to the outer one. */
export function ringRoof(
  inner: number,
  innerHeight: number,
  outer: number,
  outerHeight: number,
  thickness: number,
  color: number,
  sides: number,
  m: number,
): BufferGeometry {
  const profile = [
    [outer, outerHeight],
    [outer, outerHeight + thickness],
    [inner, innerHeight + thickness],
    [inner, innerHeight],
    [outer, outerHeight],
  ].map(([radius = 0, height = 0]) => new Vector2(radius, height));
  return flatNormals(coloredMesh(new LatheGeometry(profile, sides), color, { m }));
}

/** Arrows in a bucket that stands on a deck at y. */
export function arrowBucket(x: number, y: number, z: number, count = 5): BufferGeometry[] {
  const parts = [drumAt(0.16, 0.13, 0.32, 7, 0x8a6a3a, 0, 0.16, 0, { m: PLANK })];
  for (let k = 0; k < count; k++) {
    const arrow = [
      drumAt(0.012, 0.012, 0.55, 4, 0xc8a060, 0, 0.4, 0),
      boxAt(0.025, 0.1, 0.06, k % 2 ? 0xf2ece0 : TOWER_BANNER_B, 0, 0.66, 0),
    ];
    const angle = (2 * Math.PI * k) / count;
    parts.push(...ringSet(placeParts(arrow, { rz: -0.12 }), angle, 0.07, 0));
  }
  return placeParts(parts, { x, y, z });
}

/** A brass bell in a frame, rung when monsters come. */
export function alarmBell(at: Placement): BufferGeometry[] {
  return placeParts(
    [
      ...[-0.26, 0.26].flatMap((z) => [
        boxAt(0.08, 0.95, 0.08, TOWER_DARK_LOG, 0, 0.475, z, { m: LOG }),
        boxAt(0.34, 0.07, 0.1, TOWER_DARK_LOG, 0, 0.035, z, { m: LOG }),
      ]),
      boxAt(0.1, 0.09, 0.72, TOWER_DARK_LOG, 0, 0.95, 0, { m: LOG }),
      drumAt(0.03, 0.03, 0.08, 6, IRON_COLOR, 0, 0.88, 0),
      drumAt(0.06, 0.12, 0.14, 10, BRASS_COLOR, 0, 0.78, 0),
      drumAt(0.12, 0.18, 0.1, 10, BRASS_COLOR, 0, 0.66, 0),
      ballAt(0.045, IRON_COLOR, 0, 0.6, 0),
      drumAt(0.01, 0.01, 0.24, 4, 0xd8c8a0, 0, 0.47, 0),
    ],
    at,
  );
}

/** A spyglass that looks out along +x; its tripod reaches 0.35 down to the deck. */
export function spyglass(): BufferGeometry[] {
  const legs = [0, 1, 2].map((k) => {
    const angle = (2 * Math.PI * k) / 3;
    return rodBetween([0.16 * Math.cos(angle), -0.35, 0.16 * Math.sin(angle)], [0, 0.32, 0], 0.016, TOWER_DARK_LOG);
  });
  const tube = [
    drumAt(0.045, 0.04, 0.26, 8, BRASS_COLOR, 0.13, 0, 0, { rz: -RIGHT_ANGLE }),
    drumAt(0.032, 0.032, 0.22, 8, 0x6a3a22, -0.1, 0, 0, { rz: -RIGHT_ANGLE }),
    drumAt(0.055, 0.055, 0.03, 8, GOLD_COLOR, 0.26, 0, 0, { rz: -RIGHT_ANGLE }),
  ];
  return [...legs, ...placeParts(tube, { y: 0.36, rz: 0.08 })];
}

/** A crate, and a keg toward the wall. */
export function deckStores(x: number, z: number, size: number): BufferGeometry[] {
  return [
    ...crate(x, z, 0.6 * size, { ry: 0.3 }),
    ...barrel(x + 0.4 * size, z + Math.sign(z) * 0.35 * size, { r: 0.24 * size, h: 0.7 * size }),
  ];
}

/** A pole on a parapet with a long banner on its outer side, facing +x. */
export function towerBannerPole(color: number, height: number): BufferGeometry[] {
  const cloth = 0.62 * height;
  const hang = height - 0.1;
  return [
    drumAt(0.028, 0.035, height, 6, TOWER_DARK_LOG, 0, height / 2, 0),
    ballAt(0.055, GOLD_COLOR, 0, height + 0.03, 0),
    drumAt(0.018, 0.018, 0.44, 5, TOWER_DARK_LOG, 0.04, hang, 0, { rx: RIGHT_ANGLE }),
    boxAt(0.02, cloth, 0.36, color, 0.055, hang - cloth / 2, 0, { m: CLOTH }),
    boxAt(0.026, 0.07, 0.36, GOLD_COLOR, 0.055, hang - cloth + 0.1, 0, { m: CLOTH }),
    ...[-0.09, 0.09].map((z) =>
      coneAt(0.09, 0.16, 4, color, 0.055, hang - cloth - 0.075, z, { rx: Math.PI, sx: 0.12, m: CLOTH }),
    ),
  ];
}

/** Its upper side is at y. */
export function deckDisc(radius: number, y: number, sides = 14): BufferGeometry {
  return drumAt(radius, radius, 0.1, sides, TOWER_PLANK, 0, y - 0.05, 0, { m: PLANK });
}
