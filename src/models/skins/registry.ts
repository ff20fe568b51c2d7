import type { BodyBuilder } from '../heroes/parts';
import { RANGER_SKINS } from './ranger';
import { WARRIOR_SKINS } from './warrior';

/** Bodies that a player bought for a hero, by skin id; a class adds its two as one table. */
export const SKIN_BUILDERS: Readonly<Record<string, BodyBuilder>> = {
  ...WARRIOR_SKINS,
  ...RANGER_SKINS,
};

export function findSkinBuilder(skinId: string | null | undefined): BodyBuilder | null {
  return skinId && Object.hasOwn(SKIN_BUILDERS, skinId) ? (SKIN_BUILDERS[skinId] ?? null) : null;
}
