import type { RecipeTable } from './types';

/** Fire, a leap through space, orbs and a meteor. */

export const MAGE_RECIPES: RecipeTable = {};
