/*
 * Builds the heap as one joined geometry: a flattened mound on a low disc, strewn with stones and
 * larger blocks, plus wall stumps or gate planks where they apply. Scatter comes from hashes of an
 * index and fixed salts, not from a running random state. `buildSection` caches the result by
 * gate, length and rank, so any new input that shapes it must join that key.
 */
import { boxAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, cylinderPrim, joinParts } from '../../../art/models/kit';
import { touch } from '../../../settings/gfx';
import { sineHash as H } from './chance';
import { block, IRON, mound, type Part, RUBBLE, stoneTint, times, WOOD, WOOD_DARK } from './masonry';
import { inStone, type WallRank } from './rank';

/** The heap that a fallen wall or gate leaves. */

const GREY = 0x8e887c;
const { PLANK, SOIL } = DETAIL_MAT;

/** What is left of a wall's ends. */
const stumps = (half: number): Part[] =>
  [-1, 1].flatMap((e) => [
    block(0.42, 0.55, 0.86, stoneTint(e + 3, 0.08), [e * (half - 0.21), 0.27, 0], { rz: 0.06 * e }),
    block(0.3, 0.2, 0.7, stoneTint(e + 7, 0.1), [e * (half - 0.3), 0.62, 0], { rz: 0.3 * e }),
  ]);

const brokenGate = (): Part[] => [
  boxAt(0.6, 0.05, 0.14, WOOD, 0.05, 0.32, -0.25, { ry: 0.5, rz: 0.2, m: PLANK }),
  boxAt(0.5, 0.05, 0.12, WOOD_DARK, -0.2, 0.26, 0.2, { ry: -0.9, rz: -0.12, m: PLANK }),
  boxAt(0.32, 0.03, 0.05, IRON, 0.12, 0.36, -0.2, { ry: 0.5, rz: 0.2 }),
];

export function rubbleGeometry(L: number, gate: boolean, rank: WallRank): Part {
  const half = L / 2;
  // Follows the mound below, whose crown is at 0.34 - 0.04 = 0.3; change both together. Outside
  // its outline the clamp gives 0 instead of NaN, so stones there lie on the ground.
  const heapAt = (x: number, z: number): number =>
    0.3 * Math.sqrt(Math.max(0, 1 - (x / (0.95 * half)) ** 2 - (z / 0.62) ** 2));
  const stones = times(Math.round((touch ? 4 : 6) * L) + 2, (k) => {
    const x = (H(k, L) - 0.5) * (L - 0.1);
    const z = 1.75 * H(k, 2) - 0.95;
    const q = 0.1 + 0.22 * H(k, 3);
    const turns = { rx: (H(k, 5) - 0.5) * 0.6, ry: 3 * H(k, 4), rz: (H(k, 6) - 0.5) * 0.6 };
    // The centre is 0.3q up but half the height is 0.4q, so an untilted stone sinks 0.1q into the
    // heap.
    return block(1.4 * q, 0.8 * q, 1.1 * q, k % 3 ? stoneTint(k, 0.14) : GREY, [x, heapAt(x, z) + 0.3 * q, z], turns);
  });
  const blocks = times(Math.max(1, L), (k) => {
    const x = (H(k, 11) - 0.5) * (L - 0.3);
    const z = (k % 2 ? -0.7 : 0.55) + (H(k, 12) - 0.5) * 0.3;
    const turns = { rx: 2 * H(k, 13), ry: 3 * H(k, 14), rz: H(k, 15) };
    return block(0.32, 0.28, 0.26, stoneTint(k + 20), [x, heapAt(x, z) + 0.14, z], turns);
  });
  // Stumps need two cells: at length 1 they would leave a gap of just 0.16 between them.
  const parts = [
    mound(1, 12, 6, RUBBLE, [0, -0.04, 0], [0.95 * half, 0.34, 0.62], SOIL),
    coloredMesh(cylinderPrim(1, 1.08, 0.04, 14), 0x9a8c74, { y: 0.02, sx: half + 0.2, sy: 1, sz: 0.95, m: SOIL }),
    ...(L >= 2 ? stumps(half) : []),
    ...stones,
    ...blocks,
    ...(gate ? brokenGate() : []),
  ];
  // Recolouring goes by each vertex's material, so it can run once over the joined heap and still
  // spare planks and soil.
  return inStone(joinParts(parts), rank);
}
