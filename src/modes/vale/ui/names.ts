import { beastPicture } from '../../../art/pictures/lord';
import { t } from '../../../core/i18n';
import { type BossId, isBossId, TITAN_BOSSES } from '../../../game/vale/foes';
import type { TitanState } from '../../../game/vale/types';

/** What titans and those who guard a passage are called. */

/** Other players' heroes, or the keep's own wardens. */
export const guardsName = (run: TitanState) => t(run.gs[0]?.u ? 'axk.guards' : 'axk.npc');

/** In the order in which one meets them. */
const TITAN_SIGNS: Readonly<Record<BossId, string>> = { giant: '👹', frost: '❄️', wyrm: '🐉', void: '🌌' };

/** For the medal of a titan. */
export const titanPicture = (boss: BossId): string => beastPicture(TITAN_SIGNS[boss], TITAN_BOSSES[boss].look);

export function bossName(run: TitanState, kind: string) {
  if (kind === 'guards' || kind === 'guard') return guardsName(run);
  return isBossId(kind) ? t(`axb.boss.${kind}`) : '';
}
