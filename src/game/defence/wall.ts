/*
 * Carries out orders for the city's wall. The paid ones first ask for an error and return it with
 * nothing changed; otherwise they settle the price, pay, change the wall record, log it and return
 * null. Where the wall has sections, `sec` holds their hp and `gap` one bit for each fallen one,
 * so a change to hp must be followed by a look at the gaps.
 */
import { payGold } from '../../core/formulas/income';
import {
  sectionHp,
  sectionMaxHp,
  sectionRepairCost,
  sectionRepairError,
  sectorOpen,
  type WallAddon,
  wallAddonCost,
  wallAddonError,
  wallMaxHp,
  wallRecord,
  wallRepairCost,
  wallRepairError,
  wallSectorHp,
  wallUpgradeCost,
  wallUpgradeError,
} from '../../core/formulas/wall';
import { WALL_SECTIONS } from '../../core/map/layout';
import { said } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { City, WallRecord } from '../../core/types/city';

/** What a lord does with the city's wall: raises it, mends it, shuts its gates. */

/** A fallen section keeps raiders out again once half of it stands. */
const GAP_CLOSED_SHARE = 0.5;

/**
 * Closes each open section that has at least half of its full hp at the wall's present level;
 * weaker ones stay open.
 */
export function closeMendedGaps(city: City): void {
  const { wall } = city;
  if (!wall?.gap) return;
  const enough = GAP_CLOSED_SHARE * sectionMaxHp(wall.lv);
  for (let i = 0; i < WALL_SECTIONS; i++) {
    if (!sectorOpen(wall, i) || sectionHp(city, i) < enough) continue;
    closeGap(wall, i);
    pushLog(city, line('def.log.gapFixed', { n: i + 1 }), 'good');
  }
}

function closeGap(wall: WallRecord, section: number): void {
  // Clears one bit and keeps the rest: 0b1010 without section 1 is 0b1000. When none is left the
  // field goes, so a missing `gap` means no gaps.
  const gap = (wall.gap ?? 0) & ~(1 << section);
  if (gap) wall.gap = gap;
  else delete wall.gap;
}

export function upgradeWall(city: City): string | null {
  const error = wallUpgradeError(city);
  if (error) return error;
  const realm = isRealm(city);
  const wall = wallRecord(city);
  const was = wall.lv;
  const lv = was + 1;
  const cost = wallUpgradeCost(lv, realm);
  payGold(city, cost);
  const max = wallMaxHp(lv, realm);
  wall.lv = lv;
  // Adds the rise in the maximum, so the damage stays the same: 400 of 1000 would become 900 of
  // 1500.
  wall.hp = Math.min(max, wall.hp + max - wallMaxHp(was, realm));
  if (wall.sec) {
    const full = sectionMaxHp(lv);
    const more = full - sectionMaxHp(was);
    wall.sec = wall.sec.map((hp) => Math.min(full, hp + more));
    // Must come after both the new level and the new hp are set, as half is measured against the
    // new maximum.
    closeMendedGaps(city);
  }
  pushLog(city, line('wall.log.up', { lv, name: said(`wall.lv.${lv}`), gold: cost }), 'build');
  return null;
}

export function repairWall(city: City): string | null {
  const error = wallRepairError(city);
  if (error) return error;
  // Read before the hp is restored, because the price depends on the damage.
  const cost = wallRepairCost(city);
  const wall = wallRecord(city);
  payGold(city, cost);
  wall.hp = wallMaxHp(wall.lv, isRealm(city));
  // A full repair also mends the gate and shuts all gaps at once, without a log line for each.
  delete wall.broke;
  delete wall.gap;
  if (wall.sec) wall.sec = wall.sec.map(() => sectionMaxHp(wall.lv));
  pushLog(city, line('wall.log.repaired', { gold: cost }), 'build');
  return null;
}

export function repairSection(city: City, section: number): string | null {
  const error = sectionRepairError(city, section);
  if (error) return error;
  const cost = sectionRepairCost(city, section);
  payGold(city, cost);
  const wall = wallRecord(city);
  // Writes into the array that `wallSectorHp` returns, so that must be the wall's own and not a
  // copy.
  wallSectorHp(city)[section] = sectionMaxHp(wall.lv);
  closeGap(wall, section);
  pushLog(city, line('def.log.secFixed', { n: section + 1, gold: cost }), 'build');
  return null;
}

export function toggleGates(city: City): null {
  const wall = wallRecord(city);
  // An open order is stored as a missing field, not as false; the log below reads the state after
  // the switch.
  if (wall.shut) delete wall.shut;
  else wall.shut = true;
  pushLog(city, line(wall.shut ? 'wall.log.shut' : 'wall.log.auto'), 'info');
  return null;
}

export function buildWallAddon(city: City, kind: WallAddon): string | null {
  const error = wallAddonError(city, kind);
  if (error) return error;
  const wall = wallRecord(city);
  // A missing addon counts as level 0, and the price is that of the level to be built: going from
  // 2 to 3 pays for 3.
  const lv = (wall[kind] ?? 0) + 1;
  const cost = wallAddonCost(kind, lv);
  payGold(city, cost);
  wall[kind] = lv;
  pushLog(city, line(`def.log.${kind}`, { lv, gold: cost }), 'build');
  return null;
}
