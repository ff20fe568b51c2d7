/*
 * Turns the record of a finished run into translated lines: `lostRows` for a team that turned
 * back, `lootRows` for one that won. The record holds mostly ids, which are looked up in the
 * tables, and a find whose id is unknown is left out.
 */
import { fmtNum, t } from '../../core/i18n';
import { spoken } from '../../core/said';
import { DUNGEON_KEY_BY_ID, DUNGEON_LV_PAY, DUNGEON_MOBS, DUNGEONS } from '../../core/tables/dungeons';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { MATERIAL_BY_ID } from '../../core/tables/materials';
import { fmtClock } from '../../core/timefmt';
import type { DungeonRunRecord } from '../../core/types/dungeon';
import { foundItem } from '../../game/dungeon/found';

/** What a won run has brought, as the chest tells it. */

interface LootRow {
  /** For the panel. */
  readonly text: string;
  /** Rises from the chest; nothing for what one can't hold. */
  readonly short: string;
}

type Named = { readonly icon: string; readonly name: string };
/**
 * Asks for own keys only, so an id such as `toString` can't fetch something inherited from the
 * table's prototype.
 */
const named = (table: Readonly<Record<string, Named>>, id: string | undefined): Named | undefined =>
  id !== undefined && Object.hasOwn(table, id) ? table[id] : undefined;

/** What a team brings home that had to turn back. */
export function lostRows({ xp, fallen, room, d, late }: DungeonRunRecord): string[] {
  // Being late comes first and replaces the line about the room. Rooms count from 0, so room 6 is
  // told as 7.
  const why = late
    ? [t('tz.v.late', { foe: DUNGEON_MOBS[late.mob]?.name ?? '', left: late.left }), t('tz.v.lateTip')]
    : [t('tz.v.lost', { n: room + 1, m: DUNGEONS[d]?.rooms.length })];
  const rows = [...why, t('tz.v.lootXp', { n: fmtNum(xp) })];
  return fallen > 0 ? [...rows, t('tz.v.wounded', { n: fallen })] : rows;
}

export function lootRows(record: DungeonRunRecord): LootRow[] {
  const { gold, cut, xp, mat, mn = 1, good, key, nk, rec, dur, d, set } = record;
  const rows: LootRow[] = [
    { text: t('tz.v.lootGold', { n: fmtNum(gold), c: fmtNum(cut) }), short: `💰 ${fmtNum(gold)}` },
    { text: t('tz.v.lootXp', { n: fmtNum(xp) }), short: `⭐ ${fmtNum(xp)}` },
  ];
  // Takes undefined, so callers can pass on a failed lookup without a check.
  const add = (found: Named | undefined, text: string): void => {
    if (found)
      rows.push({ text: t(text, { icon: found.icon, name: found.name }), short: `${found.icon} ${found.name}` });
  };
  const item = foundItem(record);
  add(item && { icon: item.icon, name: spoken(item.name) }, 'tz.v.lootArt');
  // Doesn't go through `add`, because both of its texts carry the count.
  const material = named(MATERIAL_BY_ID, mat);
  if (material) {
    const { icon, name } = material;
    rows.push({ text: t('tz.v.lootMat', { icon, name, n: mn }), short: `${icon} ×${mn}` });
  }
  add(named(GOOD_BY_ID, good), 'tz.v.lootGood');
  // `key` only says that one was found; which one follows from the dungeon. `nk` is an id itself.
  if (key) add(named(DUNGEON_KEY_BY_ID, DUNGEONS[d]?.key), 'tz.v.lootKey');
  add(named(DUNGEON_KEY_BY_ID, nk), 'tz.v.lootNext');
  if (rec) rows.push({ text: t('tz.v.lootRec', { time: fmtClock(dur) }), short: `🏆 ${fmtClock(dur)}` });
  // A record without a level counts as level 1, which pays nothing extra and gets no row.
  const lv = set.lv ?? 1;
  if (lv > 1) rows.push({ text: t('tz.v.lootPow', { lv, p: Math.round(100 * DUNGEON_LV_PAY * (lv - 1)) }), short: '' });
  return rows;
}
