import type { BattleWave } from '../core/types/battlerecord';
import { BANNER_COLORS } from '../rules/pvp';

/** The flags of allied lords whose troops attack one after another. */

/** Of his alliance's banner, or one that his number gives him. */
export const bannerColor = ({ bn, u = 0 }: Pick<BattleWave, 'bn' | 'u'>): string =>
  BANNER_COLORS[Number(bn ?? 0)] || `hsl(${(u * 47) % 360}, 55%, 52%)`;
