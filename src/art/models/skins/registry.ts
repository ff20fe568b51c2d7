/*
 * Merges the skin tables of the hero classes into one lookup from skin id to body builder. The
 * tables are spread in order, so an id that occurs twice would keep the later builder.
 */
import type { BodyBuilder } from '../heroes/parts';
import { BARD_SKINS } from './bard';
import { BERSERKER_SKINS } from './berserker';
import { CYBORG_SKINS } from './cyborg';
import { ENGINEER_SKINS } from './engineer';
import { FARMER_SKINS } from './farmer';
import { GAMBLER_SKINS } from './gambler';
import { GOLEM_SKINS } from './golem';
import { MAGE_SKINS } from './mage';
import { MEDIC_SKINS } from './medic';
import { PIRATE_SKINS } from './pirate';
import { PRIEST_SKINS } from './priest';
import { RANGER_SKINS } from './ranger';
import { ROGUE_SKINS } from './rogue';
import { SHAMAN_SKINS } from './shaman';
import { STREAMER_SKINS } from './streamer';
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
  ...STREAMER_SKINS,
  ...GOLEM_SKINS,
  ...FARMER_SKINS,
  ...PIRATE_SKINS,
  ...PRIEST_SKINS,
  ...BARD_SKINS,
  ...SHAMAN_SKINS,
};

export function findSkinBuilder(skinId: string | null | undefined): BodyBuilder | null {
  // Null, undefined, an empty id and an unknown id give null, so the caller needs a body of its
  // own to fall back on. The own-property test keeps inherited names such as "toString" from
  // passing as skins.
  return skinId && Object.hasOwn(SKIN_BUILDERS, skinId) ? (SKIN_BUILDERS[skinId] ?? null) : null;
}
