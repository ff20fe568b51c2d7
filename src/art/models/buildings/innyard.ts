/*
 * Furnishes the ground around the inn. The forecourt depends on both level and tier, because
 * awning, second table and lights arrive before the first rebuilding at level 4; the yard depends
 * on the tier alone. Positions are fixed numbers that match the ground storey and the stable, so a
 * change to those walls has to be carried over here.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE } from '../kit';
import { INN_AWNING_A, INN_AWNING_B, INN_LIGHT, INN_PLANK, INN_ROOF, INN_TIMBER } from './inncolors';
import { type InnPlan, innSignPost, innTable, stringLights } from './innparts';
import { IRON_COLOR, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { leanToRoof } from './kit/roofs';
import { stripedAwning } from './kit/walls';
import { barrel, crate, handcart, lanternParts, logPile, pottedPlant, sack, wellParts } from './props';

/** What stands around the inn: the terrace before its door and the yards on both sides. */

const { PLANK } = DETAIL_MAT;
const KEG_WOOD = 0x9a6638;

/** Guests sit here; the awning comes with level 2, more tables and lights with level 3. */
export function innForecourt({ level, tier }: InnPlan): BufferGeometry[] {
  // The deck is 0.08 high and starts just in front of the wall. Five dark lines divide it into six
  // boards and rise a hair above the surface, or they would not show. Bracket and lantern both
  // drop by 0.14 under the awning, which keeps them 0.32 apart.
  const parts = [
    boxAt(1.86, 0.08, 2.5, INN_PLANK, 1.45, 0.04, 0, { m: PLANK }),
    ...[1, 2, 3, 4, 5].map((k) =>
      boxAt(1.86, 0.012, 0.02, shadeColor(INN_PLANK, 0.7), 1.45, 0.082, (k / 6 - 0.5) * 2.5),
    ),
    ...[-1.25, 1.25].map((z) => boxAt(1.86, 0.1, 0.07, shadeColor(INN_PLANK, 0.68), 1.45, 0.05, z, { m: PLANK })),
    ...innTable(1.72, -0.72, 1),
    ...(level > 2 ? innTable(1.72, 0.72, 1) : []),
    ...barrel(0.72, -1.05, { r: 0.2 }),
    ...barrel(1.05, -0.84, { r: 0.18, h: 0.46, color: KEG_WOOD }),
    ...pottedPlant(2.25, -1.45, 0.9),
    ...pottedPlant(0.75, 1.08, 0.85, 0xa86a3a),
    ...placeParts(innSignPost(tier ? 2.75 : 2.35, tier > 2 ? 1.2 : 1.1), { x: 2.18, z: 1.4 }),
    // Hangs lower once there is an awning above it.
    boxAt(0.22, 0.04, 0.04, IRON_COLOR, 0.61, level > 1 ? 1.36 : 1.5, 0.52),
    ...lanternParts(0.7, level > 1 ? 1.04 : 1.18, 0.52, INN_LIGHT, 0.85),
  ];
  // Level 1 has a small tiled roof over the door in place of the awning and ends here, so what
  // follows can count on level 2 or more.
  if (level < 2) {
    parts.push(...leanToRoof(0.42, 1.1, 0.22, 1.55, INN_ROOF, { kind: 'tile', x: 0.5 }));
    return parts;
  }

  // Kept a little under the ground storey's height of 1.6 or 1.7. The awning falls by 0.28, so
  // posts and rail end at that lower edge: 1.26 from tier 1 on.
  const height = tier ? 1.54 : 1.62;
  parts.push(
    ...placeParts(stripedAwning(2.2, 0.72, [INN_AWNING_A, INN_AWNING_B], 0.28), { x: 0.5, y: height }),
    ...[-1.05, 1.05].map((z) =>
      boxAt(0.07, height - 0.28, 0.07, INN_TIMBER, 1.22, (height - 0.28) / 2, z, { m: PLANK }),
    ),
    boxAt(0.06, 0.06, 2.2, INN_TIMBER, 1.22, height - 0.31, 0, { m: PLANK }),
    ...barrel(0.73, -1.04, { y: 0.55, r: 0.18, h: 0.42, color: KEG_WOOD }),
    drumAt(0.035, 0.045, 1.25, 5, 0x2a2a30, 2.28, 0.625, -1.18),
    ...lanternParts(2.28, 1.25, -1.18, INN_LIGHT, 1.2),
  );
  if (level > 2) {
    // Ends of the light strings: the two awning posts, the sign post and the lamp post. They
    // repeat the x and z used above, so a moved post needs its row changed too.
    const [left, right, sign, lamp] = [[1.22, 1.3, -1.05], [1.22, 1.3, 1.05], [2.18, 2.1, 1.4], [2.28, 1.5, -1.18]] as const; // biome-ignore format: four posts
    parts.push(...stringLights(right, sign, 5), ...stringLights(left, lamp, 5));
    // Crosses over to the far posts, so four strings span the terrace from tier 3.
    if (tier > 2) parts.push(...stringLights(right, lamp, 4), ...stringLights(left, sign, 4));
  }
  return parts;
}

/** Goods, wood and water on the right, behind and, until the stable stands there, on the left. */
export function innYard({ tier }: InnPlan): BufferGeometry[] {
  // Stands behind the back wall at x = -1.9, which no tier moves.
  const parts = logPile(-2.2, 0.2, 1.1, tier ? 3 : 2);
  // These lie where the stable is built from tier 2, so the condition must match the one in
  // innGeometry.
  if (tier < 2) {
    parts.push(
      ...placeParts(logPile(0, 0, 1, 3), { x: -0.4, z: -1.66, ry: RIGHT_ANGLE }),
      ...crate(-1.35, -1.75, 0.45, { ry: 0.4 }),
    );
  }
  // The small crate stands on the one above: its y of 0.45 is the size of that crate.
  if (tier === 1) parts.push(...crate(-1.35, -1.75, 0.34, { y: 0.45, ry: 0.9 }), ...sack(0.35, -1.7));
  // The right side has one of three sets: loose goods at tier 0, the well at tiers 1 and 2, the
  // loaded yard with the handcart from tier 3.
  if (tier < 1) {
    parts.push(...barrel(-0.6, 1.72), ...crate(-1.2, 1.75, 0.42, { ry: 0.3 }), ...sack(-0.15, 1.7));
  } else if (tier < 3) {
    parts.push(
      ...wellParts(-1.2, 1.92, 0.72, INN_ROOF),
      ...crate(0, 1.85, 0.42, { ry: 0.25 }),
      ...barrel(-0.5, 1.9, { r: 0.21, h: 0.48 }),
    );
  } else {
    // The cart is built at the origin and then placed, so that the scale of 0.78 does not shift
    // its position.
    parts.push(
      ...placeParts(handcart(0, 0, 0, 0xd8b860), { x: 0.05, z: 1.98, s: 0.78 }),
      ...sack(-0.75, 2.2, { s: 0.85 }),
      ...crate(-0.7, 1.72, 0.36, { ry: 0.5 }),
      ...logPile(-1.45, 1.95, 0.8, 2),
    );
  }
  return parts;
}
