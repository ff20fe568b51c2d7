import { ANCIENT_RECIPES } from './ancient';
import { BARD_RECIPES } from './bard';
import { BERSERKER_RECIPES } from './berserker';
import { CYBORG_RECIPES } from './cyborg';
import { ENGINEER_RECIPES } from './engineer';
import { FARMER_RECIPES } from './farmer';
import { GAMBLER_RECIPES } from './gambler';
import { GHOST_RECIPES } from './ghost';
import { GOLEM_RECIPES } from './golem';
import { MAGE_RECIPES } from './mage';
import { MEDIC_RECIPES } from './medic';
import { PIRATE_RECIPES } from './pirate';
import { PRIEST_RECIPES } from './priest';
import { ROGUE_RECIPES } from './rogue';
import { SHAMAN_RECIPES } from './shaman';
import { STREAMER_RECIPES } from './streamer';
import { TANK_RECIPES } from './tank';
import type { RecipeTable } from './types';
import { WARRIOR_RECIPES } from './warrior';
import { WISP_RECIPES } from './wisp';

/** Every skill that has a show of its own. */
export const SKILL_RECIPES: RecipeTable = {
  ...WARRIOR_RECIPES,
  ...MAGE_RECIPES,
  ...TANK_RECIPES,
  ...ROGUE_RECIPES,
  ...ENGINEER_RECIPES,
  ...MEDIC_RECIPES,
  ...GAMBLER_RECIPES,
  ...STREAMER_RECIPES,
  ...GOLEM_RECIPES,
  ...BERSERKER_RECIPES,
  ...CYBORG_RECIPES,
  ...FARMER_RECIPES,
  ...PIRATE_RECIPES,
  ...GHOST_RECIPES,
  ...WISP_RECIPES,
  ...PRIEST_RECIPES,
  ...BARD_RECIPES,
  ...SHAMAN_RECIPES,
  ...ANCIENT_RECIPES,
};
