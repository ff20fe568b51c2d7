import { t } from '../i18n';
import { WALL_SECTIONS } from '../map/layout';
import { isRealm } from '../state/city';
import { WALLS } from '../tables/zones';
import type { City, WallRecord } from '../types/city';
import { noGold } from './income';

/** The city wall: its gates, and in the New Realm its six sections, moat and spikes. */

export const WALL_MAX_LEVEL = 5;
/** By level. Home walls meet beasts of level 1 to 90, those of the New Realm stronger ones from the start. */
const MAX_HP = [
  [1000, 3000, 8000, 20_000, 40_000],
  [40_000, 80_000, 130_000, 200_000, 300_000],
] as const;
const UPGRADE_COST = [
  [0, 5000, 40_000, 300_000, 2_000_000],
  [0, 1_000_000, 4_000_000, 15_000_000, 50_000_000],
] as const;

const atLevel = (row: readonly number[], level: number): number =>
  row[Math.max(1, Math.min(WALL_MAX_LEVEL, level)) - 1] ?? 0;
export const wallMaxHp = (level: number, realm: boolean): number => atLevel(MAX_HP[realm ? 1 : 0], level);
export const wallUpgradeCost = (level: number, realm: boolean): number => atLevel(UPGRADE_COST[realm ? 1 : 0], level);
export const wallName = (level: number) => t(`wall.lv.${level}`);

// The wall as it stands

export function wallRecord(city: City): WallRecord {
  city.wall ??= { lv: 1, hp: wallMaxHp(1, isRealm(city)) };
  return city.wall;
}

export const wallLevel = (city: City): number => city.wall?.lv ?? 1;
const fullHp = (city: City): number => wallMaxHp(wallLevel(city), isRealm(city));
export const wallHp = (city: City): number => city.wall?.hp ?? fullHp(city);
export const gateBroken = (city: City): boolean => Boolean(city.wall?.broke);
/** Whether it still keeps anybody out. */
export const hasWall = (city: City): boolean => !gateBroken(city) && wallHp(city) > 0;

/** Raiders or besiegers are at the walls. */
export function wallUnderAttack(city: City): boolean {
  for (const monster of city.monsters) if (monster.zone === WALLS && monster.hp > 0) return true;
  return false;
}

/** A horde has broken out of the field. */
export const wallAssaultOn = (city: City): boolean => city.horde?.on !== undefined;
export const embattled = (city: City): boolean => wallAssaultOn(city) || wallUnderAttack(city);
export const gatesShut = (city: City): boolean => city.wall?.shut === true || wallUnderAttack(city);

/** What the wall adds to the defence against other lords' raids, as a share. */
export const wallRaidDefenseMax = (level: number): number => 0.05 * level;
export function wallRaidDefense(city: City): number {
  if (gateBroken(city)) return 0;
  const manned = city.wall?.shut ? 1 : 0.5;
  return (manned * wallRaidDefenseMax(wallLevel(city)) * wallHp(city)) / fullHp(city);
}

// Sections

export const sectionMaxHp = (level: number): number => Math.round(wallMaxHp(level, true) / WALL_SECTIONS);
export const sectionHp = (city: City, section: number): number =>
  city.wall?.sec?.[section] ?? sectionMaxHp(wallLevel(city));
export const sectorOpen = (wall: WallRecord | undefined, section: number): boolean =>
  (((wall?.gap ?? 0) >> section) & 1) === 1;

/** The health of every section; the first question makes the list. */
export function wallSectorHp(city: City): number[] {
  const wall = wallRecord(city);
  const full = sectionMaxHp(wall.lv);
  wall.sec ??= [];
  while (wall.sec.length < WALL_SECTIONS) wall.sec.push(full);
  return wall.sec;
}

/** Share of its full health that the wall, and each of its sections, regains in a minute of peace. */
export const WALL_REPAIR_SHARE = 0.05;
// Upgrades

export function wallUpgradeError(city: City): string | null {
  const level = wallLevel(city);
  if (level >= WALL_MAX_LEVEL) return t('wall.err.max');
  if (embattled(city)) return t('wall.err.attack');
  const cost = wallUpgradeCost(level + 1, isRealm(city));
  return city.treasury < cost ? noGold(cost) : null;
}

// Repairs

/** What repairs cost more while somebody attacks. */
export const EMBATTLED_PRICE = 2;

/** A wall of the first level is repaired at the price of the second. */
function mendCost(city: City, missing: number): number {
  const price = 0.25 * wallUpgradeCost(Math.max(2, wallLevel(city)), isRealm(city));
  return Math.ceil(price * Math.max(0, missing)) * (embattled(city) ? EMBATTLED_PRICE : 1);
}

/** What a section lacks, as a share of them all. */
const sectionMissing = (city: City, section: number): number =>
  (1 - sectionHp(city, section) / sectionMaxHp(wallLevel(city))) / WALL_SECTIONS;

/** The gates, and in the New Realm every section. */
function wallMissing(city: City): number {
  let missing = 1 - wallHp(city) / fullHp(city);
  if (isRealm(city)) for (let i = 0; i < WALL_SECTIONS; i++) missing += sectionMissing(city, i);
  return missing;
}

export const wallRepairCost = (city: City): number => mendCost(city, wallMissing(city));

export function wallRepairError(city: City): string | null {
  if (wallMissing(city) <= 0) return t('wall.err.full');
  const cost = wallRepairCost(city);
  return city.treasury < cost ? noGold(cost) : null;
}

export const sectionRepairCost = (city: City, section: number): number => mendCost(city, sectionMissing(city, section));

export function sectionRepairError(city: City, section: number): string | null {
  if (!isRealm(city)) return t('def.err.realm');
  if (!(section >= 0 && section < WALL_SECTIONS)) return t('net.cmd.bad');
  if (sectionHp(city, section) >= sectionMaxHp(wallLevel(city))) return t('def.err.secFull');
  const cost = sectionRepairCost(city, section);
  return city.treasury < cost ? noGold(cost) : null;
}

// Moat and spikes

export type WallAddon = 'moat' | 'spike';
export const WALL_ADDON_MAX = 3;
/** Speed of attackers in the strip before the wall, by level. */
export const MOAT_MULS = [1, 0.85, 0.7, 0.55] as const;
/** Share of its full health that an attacker loses with each blow at the wall or a gate, by level. */
export const SPIKE_DAMAGE = [0, 0.01, 0.015, 0.025] as const;
const ADDON_COST: Readonly<Record<WallAddon, readonly number[]>> = {
  moat: [2_000_000, 8_000_000, 30_000_000],
  spike: [1_500_000, 6_000_000, 24_000_000],
};

/** Gold of a level from 1 to 3. */
export const wallAddonCost = (kind: WallAddon, level: number): number => ADDON_COST[kind][level - 1] ?? 0;
/** The wall level that each level of an add-on needs. */
export const wallAddonNeed = (level: number): number => level + 1;

export function wallAddonError(city: City, kind: WallAddon): string | null {
  if (!isRealm(city)) return t('def.err.realm');
  const next = (city.wall?.[kind] ?? 0) + 1;
  if (next > WALL_ADDON_MAX) return t('def.err.addonMax');
  if (wallLevel(city) < wallAddonNeed(next)) return t('def.err.addonWall', { n: wallAddonNeed(next) });
  const cost = wallAddonCost(kind, next);
  return city.treasury < cost ? noGold(cost) : null;
}
