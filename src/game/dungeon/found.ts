import { called, said, type Words } from '../../core/said';
import { ARTIFACT_BY_ID } from '../../core/tables/materials';
import type { DungeonRunRecord } from '../../core/types/dungeon';

/** The Ancient item that a team has found, and what the city got for it when nobody had a use for it. */
export function foundItem({ art = '', sold }: DungeonRunRecord): { icon: string; name: Words } | undefined {
  const item = Object.hasOwn(ARTIFACT_BY_ID, art) ? ARTIFACT_BY_ID[art] : undefined;
  if (!item) return undefined;
  const name = called(item);
  return { icon: item.icon, name: sold === undefined ? name : said('tz.found.sold', { name, gold: sold }) };
}
