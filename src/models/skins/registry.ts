/*
 * Gathers the skin tables of fourteen hero classes into one flat record of body builders, keyed by
 * skin id, and looks ids up in it. The spreads run in order, so if two tables shared an id the
 * later one would win.
 */
import type { BodyBuilder } from '../heroes/parts';
import { BERSERKER_SKINS } from './berserker';
import { CYBORG_SKINS } from './cyborg';
import { ENGINEER_SKINS } from './engineer';
import { FARMER_SKINS } from './farmer';
import { GAMBLER_SKINS } from './gambler';
import { GOLEM_SKINS } from './golem';
import { MAGE_SKINS } from './mage';
import { MEDIC_SKINS } from './medic';
import { PIRATE_SKINS } from './pirate';
import { RANGER_SKINS } from './ranger';
import { ROGUE_SKINS } from './rogue';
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
};

/**
 * A null, undefined or empty id gives null, as does an unknown one. The own-key test keeps
 * inherited names such as `toString` from passing as skins.
 */
export function findSkinBuilder(skinId: string | null | undefined): BodyBuilder | null {
  return skinId && Object.hasOwn(SKIN_BUILDERS, skinId) ? (SKIN_BUILDERS[skinId] ?? null) : null;
}
