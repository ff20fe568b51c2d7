import { fmtNum, t } from '../../core/i18n';
import { ARTIFACT_BY_ID } from '../../core/tables/materials';
import type { DungeonRunRecord } from '../../core/types/dungeon';

/** The Ancient item that a team has found, and what the city got for it when nobody had a use for it. */
export function foundItem({ art = '', sold }: DungeonRunRecord): { icon: string; name: string } | undefined {
  const item = Object.hasOwn(ARTIFACT_BY_ID, art) ? ARTIFACT_BY_ID[art] : undefined;
  if (!item || sold === undefined) return item;
  return { icon: item.icon, name: t('tz.found.sold', { name: item.name, gold: fmtNum(sold) }) };
}
