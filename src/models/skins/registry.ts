import type { BodyBuilder } from '../heroes/parts';
import { BERSERKER_SKINS } from './berserker';
import { CYBORG_SKINS } from './cyborg';
import { ENGINEER_SKINS } from './engineer';
import { GAMBLER_SKINS } from './gambler';
import { MAGE_SKINS } from './mage';
import { MEDIC_SKINS } from './medic';
import { RANGER_SKINS } from './ranger';
import { ROGUE_SKINS } from './rogue';
import { TANK_SKINS } from './tank';
import { WARRIOR_SKINS } from './warrior';

/** Bodies that a player bought for a hero, by skin id; a class adds its two as one table. */
export const SKIN_BUILDERS: Readonly<Record<string, BodyBuilder>> = {
  ...WARRIOR_SKINS,
  ...RANGER_SKINS,
  ...MAGE_SKINS,
  ...TANK_SKINS,
  ...ROGUE_SKINS,
  ...ENGINEER_SKINS,
  ...MEDIC_SKINS,
  ...GAMBLER_SKINS,
  ...BERSERKER_SKINS,
  ...CYBORG_SKINS,
};

export function findSkinBuilder(skinId: string | null | undefined): BodyBuilder | null {
  return skinId && Object.hasOwn(SKIN_BUILDERS, skinId) ? (SKIN_BUILDERS[skinId] ?? null) : null;
}
