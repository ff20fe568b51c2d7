import { DETAIL_MAT } from '../../../art/models/detail';
import { linearColor } from '../../../art/models/kit';
import { courtRank } from '../../../core/tables/courtgrid';
import { GOLD, type Part, SLATE, STONE, WOOD } from './masonry';

/** How a court's walls are built: from rank to rank higher, of better stone, and with another crown. */
export interface WallRank {
  readonly id: number;
  readonly stone: number;
  /** Height, as a share of the common wall's. */
  readonly high: number;
  /** Tiles of the towers' roofs. */
  readonly roof: number;
}

/** A palisade on a stone foot, a town's wall, a fortress, a king's court. */
export const WALL_RANKS: readonly [WallRank, WallRank, WallRank, WallRank] = [
  { id: 0, stone: 0xa3957c, high: 0.9, roof: WOOD },
  { id: 1, stone: STONE, high: 1, roof: SLATE },
  { id: 2, stone: 0xa2a8b0, high: 1.08, roof: 0x9c3526 },
  { id: 3, stone: 0xf4ead6, high: 1.16, roof: GOLD },
];

export const wallRank = (level: number): WallRank => WALL_RANKS[courtRank(level)];

const CUT: readonly number[] = [DETAIL_MAT.STONE, DETAIL_MAT.FIELD];

/** The same masonry of a rank's own stone; wood, cloth and metal stay as they are. */
export function inStone(part: Part, { stone }: WallRank): Part {
  const usual = linearColor(STONE);
  const [r, g, b] = linearColor(stone).map((light, i) => light / (usual[i] ?? 1));
  const color = part.getAttribute('color');
  const material = part.getAttribute('mat');
  for (let i = 0; i < color.count; i++) {
    if (!CUT.includes(material.getX(i))) continue;
    color.setXYZ(i, color.getX(i) * (r ?? 1), color.getY(i) * (g ?? 1), color.getZ(i) * (b ?? 1));
  }
  return part;
}
