/*
 * Checks upgrades, repairs, gaps and the moat on fresh cities, with the second argument of
 * `newCity` set to 1 where the wall has sections. Each test writes damage and gold straight into
 * the city, then expects null for an order carried out or the exact message for one refused.
 */
import { expect, it } from 'vitest';
import {
  gateBroken,
  sectionHp,
  sectionMaxHp,
  sectorOpen,
  wallHp,
  wallMaxHp,
  wallRaidDefense,
  wallRecord,
  wallRepairCost,
} from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import type { Monster } from '../../core/types/monster';
import { buildWallAddon, repairSection, repairWall, upgradeWall } from './wall';

const raider = { zone: -1, hp: 5 } as Monster;

it('keeps the damage when it grows, and refuses to grow under attack', () => {
  const city = newCity(1);
  const wall = wallRecord(city);
  wall.hp = 400;
  city.treasury = 100_000;
  city.monsters = [raider];
  expect(upgradeWall(city)).toBe(t('wall.err.attack'));
  city.monsters = [];
  expect(upgradeWall(city)).toBeNull();
  // The missing hp is compared, not the hp: the wall gains just what its maximum gains.
  expect(wallMaxHp(2, false) - wall.hp).toBe(wallMaxHp(1, false) - 400);
  // Only the 5,000 for level 2 are gone, so the refused attempt cost nothing.
  expect(city.treasury).toBe(95_000);
});

it('is repaired at twice the price while raiders stand before it, gate and all', () => {
  const city = newCity(1);
  expect(repairWall(city)).toBe(t('wall.err.full'));
  Object.assign(wallRecord(city), { hp: 0, broke: 1 });
  expect(wallRaidDefense(city)).toBe(0);
  const cost = wallRepairCost(city);
  city.monsters = [raider];
  expect(wallRepairCost(city)).toBe(2 * cost);
  // One gold short of the doubled price, which would be plenty for the normal one.
  city.treasury = 2 * cost - 1;
  expect(repairWall(city)).toBe(t('game.err.noGoldCost', { cost: 2 * cost }));
  city.treasury = 2 * cost;
  expect(repairWall(city)).toBeNull();
  expect([wallHp(city), gateBroken(city), city.treasury]).toEqual([wallMaxHp(1, false), false, 0]);
});

it('is whole in the New Realm when its sections are, too', () => {
  const city = newCity(1, 1);
  city.treasury = 1e9;
  const wall = wallRecord(city);
  wall.sec = Array.from({ length: 6 }, (_, i) => (i === 2 ? 0 : sectionMaxHp(1)));
  // Bit 2 stands for the section at index 2, the one with no hp.
  wall.gap = 0b100;
  expect(repairWall(city)).toBeNull();
  expect([sectionHp(city, 2), sectorOpen(wall, 2)]).toEqual([sectionMaxHp(1), false]);
  expect(repairWall(city)).toBe(t('wall.err.full'));
});

it('closes the gap of a repaired section and of one that an upgrade lifts over its half', () => {
  const city = newCity(1, 1);
  city.treasury = 1e9;
  const wall = wallRecord(city);
  const full = sectionMaxHp(1);
  wall.sec = [full, 0, full, 500, full, full];
  // Bits 1 and 3 are set, so sections 1 and 3 are open.
  wall.gap = 0b1010;
  expect(repairSection(city, 1)).toBeNull();
  expect(repairSection(city, 1)).toBe(t('def.err.secFull'));
  expect(repairSection(city, 6)).toBe(t('net.cmd.bad'));
  expect(repairSection(newCity(1), 1)).toBe(t('def.err.realm'));
  // Mending section 1 clears its own bit only: 0b1010 becomes 0b1000.
  expect([1, 3].map((i) => sectorOpen(wall, i))).toEqual([false, true]);
  upgradeWall(city);
  // Section 3 gains the rise in the maximum, which brings it to at least half of the new one and
  // shuts its gap.
  expect(sectionHp(city, 3)).toBe(500 + sectionMaxHp(2) - full);
  expect(sectorOpen(wall, 3)).toBe(false);
});

it('carries a moat as deep as the wall is high', () => {
  const city = newCity(1, 1);
  city.treasury = 1e9;
  expect(buildWallAddon(newCity(1), 'moat')).toBe(t('def.err.realm'));
  expect(buildWallAddon(city, 'moat')).toBe(t('def.err.addonWall', { n: 2 }));
  // At wall level 1 even the first moat is refused. Level 5 leaves room for three, so the fourth
  // fails on the moat's own maximum.
  wallRecord(city).lv = 5;
  for (let lv = 1; lv <= 3; lv++) expect(buildWallAddon(city, 'moat')).toBeNull();
  expect(city.wall?.moat).toBe(3);
  expect(buildWallAddon(city, 'moat')).toBe(t('def.err.addonMax'));
});
